#pragma once
#include <map>
#include <memory>
#include <pugixml.hpp>

#include "Colour.h"
#include "Job.h"
#include "Picture.h"
#include "Shape.h"

namespace bake {

/// A picture source below content/art/. It is ordinary SVG with these additions:
///
///   $gold  $gold*dark  $gold*light     in any attribute: a colour of Colours.txt, a darker or a lighter one (*dark40:
///                                      by 40 %). *ink is the outline colour for scenery in that colour.
///   {12 - 0.5*lean}                    in any attribute: a formula with named values; see Formula.h
///
///   <part d="M.." fill="$gold"         a closed shape in the game's style. It consists of a darker shade, the lighter
///         shade="2.4" line="2.2"       face, moved to the upper left, the child elements, clipped to the shape, and an
///         ink="$ink" dark="#..">       outline. shade: how far the face is moved; line: width of the outline, 0 for
///     <path .../>                      none; ink: its colour; dark: another colour for the shade; rule="evenodd" for
///   </part>                            holes. Instead of d it can have the measures of an ellipse, box, star or swing;
///                                      see OutlineFromMeasures. transform, opacity, clip-path, mask and filter work as
///                                      in SVG.
///
///   <rope d=".." fill="$wood"          a line with an outline. width: without the outline; line: width of the outline
///         width="3" line="2"/>
///
///   <put from="Weapons.svg" id="sword" transform="translate(10,4)" blade="$gold"/>
///                                      inserts an element of another source, or of this one without from=. transform,
///                                      opacity, clip-path, mask and filter work as in SVG. All other attributes are
///                                      colours or values for the inserted element: its $blade is gold.
///
///   <slot name="hat">..</slot>         in a drawing that others insert: replaced by the element "hat" of the drawing
///                                      that is baked. If there is no such element, the slot's children are shown.
///
/// Gradients, masks and <use> refer to ids in their own file, even if they are inserted elsewhere.
class Drawing {
public:
    /// `file` is relative to content/art/.
    Drawing(const Folders& folders, const std::filesystem::path& file);

    pugi::xml_node Root() const;
    /// Returns the element with this id. Throws a SourceError if there is none.
    pugi::xml_node Find(const std::string& id) const;

    /// Return plain SVG elements for Picture::Draw. `values` are the colours and other values that the drawing can use.
    /// ChildrenToSvg leaves out the element itself and its transform. For the root, both return the whole drawing.
    /// `transform` is how the caller is going to turn or mirror the result. After that, the light on the drawing comes
    /// from the upper left.
    std::string ToSvg(pugi::xml_node element, const NamedValues& values = {}, LinearTransform transform = {}) const;
    std::string ChildrenToSvg(pugi::xml_node element, const NamedValues& values = {},
                              LinearTransform transform = {}) const;

    /// Returns an element of another file as plain SVG. Its slots are filled with elements of this drawing.
    std::string ElementOfFileToSvg(const std::string& file, const std::string& id, const NamedValues& values) const;

    /// Replaces the colours and formulas in the text of an attribute. "$gold*dark" becomes "#rrggbb", for example.
    std::string ResolveValues(pugi::xml_node node, const std::string& text, const NamedValues& values = {}) const;

    /// Returns an error with the line of an element in this file: `throw drawing.ErrorAt(node, "...")`.
    SourceError ErrorAt(pugi::xml_node node, const std::string& message) const;

    /// Returns the number in an attribute. Throws a SourceError if it is not a number, or if it is missing and there is
    /// no default value.
    double Number(pugi::xml_node node, const char* attribute) const;
    double Number(pugi::xml_node node, const char* attribute, double defaultValue) const;
    /// Returns the text of an attribute as it is written. Throws a SourceError if it is missing.
    std::string Text(pugi::xml_node node, const char* attribute) const;

private:
    struct Source;
    std::shared_ptr<Source> source;
};

/// A function object that returns all files on which a drawing depends, for Job::inputs: Colours.txt, the drawing's own
/// file, and all files from which elements are inserted, directly or through others. Does not report missing or broken
/// files. That happens when the job is baked.
class DrawingInputs {
public:
    explicit DrawingInputs(const Folders& folders) : art(folders.content / "art") {}

    /// `file` is relative to content/art/.
    std::vector<std::filesystem::path> operator()(const std::filesystem::path& file);

private:
    const std::vector<std::filesystem::path>& FilesNamedIn(const std::filesystem::path& file);

    std::filesystem::path art;
    /// The files that each file names. A cache, because many drawings use the same files.
    std::map<std::filesystem::path, std::vector<std::filesystem::path>> namedFiles;
};

}  // namespace bake
