#pragma once
#include <map>
#include <memory>
#include <pugixml.hpp>

#include "Colour.h"
#include "Job.h"
#include "Picture.h"
#include "Shape.h"

namespace bake {

/// A picture source below content/art/: ordinary SVG, and on top of it
///
///   $gold  $gold*dark  $gold*light     in any attribute: a colour of Colours.txt, its soft shade, its light (*dark40:
///                                      40 % of it), *ink: the outline of scenery in that colour
///   {12 - 0.5*lean}                    in any attribute: a formula over named values; see Formula.h
///
///   <part d="M.." fill="$gold"         a closed shape in the house manner: soft shade, light face moved to the upper
///         shade="2.4" line="2.2"       left, what is inside the element (clipped to the shape), outline.
///         ink="$ink" dark="#..">       shade: how far the face is moved, line: width of the outline, 0 for none;
///     <path .../>                      ink: its colour; dark: another colour for the shade; rule="evenodd" for holes.
///   </part>                            In place of d measures of an ellipse, box, star or swing; see OutlineOf.
///                                      transform, opacity, clip-path, mask, filter as usual.
///
///   <rope d=".." fill="$wood"          a line with an outline: width without it, line: the outline's
///         width="3" line="2"/>
///
///   <put from="Weapons.svg" id="sword" transform="translate(10,4)" blade="$gold"/>
///                                      an element of another source (without `from`: of this one). Any further
///                                      attribute is a colour or value that holds inside: there $blade is gold.
///
///   <slot name="hat">..</slot>         in a drawing that others put on: what the drawing that is baked has with the id
///                                      "hat"; its own children where there is none.
///
/// Gradients, masks and <use> refer to ids of their own file, wherever they are inserted.
class Drawing {
public:
    /// `file` is relative to content/art/.
    Drawing(const Folders& folders, const std::filesystem::path& file);

    pugi::xml_node Root() const;
    /// The element with this id; a fault if there is none.
    pugi::xml_node Find(const std::string& id) const;

    /// Plain SVG elements for Picture::Draw. Children() leaves out the element itself and its transform, and so does
    /// Element(Root()): the whole drawing.
    std::string Element(pugi::xml_node element, const Colours& colours = {}, Turn turn = {}) const;
    std::string Children(pugi::xml_node element, const Colours& colours = {}, Turn turn = {}) const;

    /// An element of another source, its slots filled from this one.
    std::string Wearing(const std::string& from, const std::string& id, const Colours& colours) const;

    /// A colour as it may stand in an attribute ("$gold*dark", "#ffffff") as "#rrggbb".
    std::string Colour(pugi::xml_node at, const std::string& text, const Colours& colours = {}) const;

    /// A fault in this file, at the line of an element: `throw drawing.Fault(node, "...")`.
    SourceError Fault(pugi::xml_node at, const std::string& message) const;

    /// A number in an attribute; a fault when it is missing (and there is no other) or is no number.
    double Number(pugi::xml_node at, const char* attribute) const;
    double Number(pugi::xml_node at, const char* attribute, double other) const;
    std::string Text(pugi::xml_node at, const char* attribute) const;

private:
    struct Source;
    std::shared_ptr<Source> source;
};

/// Tells every file that a source draws on (itself, Colours.txt, and by `from=".."` whatever else), for Job::inputs.
/// Never fails: what is missing or broken shows when the job is baked.
class DrawingInputs {
public:
    explicit DrawingInputs(const Folders& folders) : art(folders.content / "art") {}

    std::vector<std::filesystem::path> operator()(const std::filesystem::path& file);

private:
    const std::vector<std::filesystem::path>& NamedIn(const std::filesystem::path& file);

    std::filesystem::path art;
    std::map<std::filesystem::path, std::vector<std::filesystem::path>> named;  // many sources name the same
};

}  // namespace bake
