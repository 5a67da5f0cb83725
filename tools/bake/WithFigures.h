#pragma once
#include <map>
#include <memory>
#include <mutex>
#include <pugixml.hpp>
#include <string>

#include "Colour.h"
#include "Job.h"

namespace bake {

class Rig;

/// The game's figures in the drawings of the interface. Each is read once and strikes each of its poses once, however
/// many drawings show it. Many threads may ask.
///
/// Wherever such a drawing has
///
///   <figure from="figures/Knight.xml" clip="Attack" frame="8" mood="cheer" transform="scale(2)" weight=".8"/>
///
/// the puppet of the battle stands, feet at the origin, in that moment of the clip; further attributes change values of
/// its rig. weight: how thick its lines stay when it is drawn large.
class Figures {
public:
    explicit Figures(const Folders& folders) : folders(folders) {}

    /// Puts them into a drawing's plain SVG; throws std::invalid_argument on what a figure does not have.
    std::string In(const std::string& elements);

private:
    /// Whoever asks first makes it, and the others wait.
    template <class T>
    struct Once {
        std::mutex guard;
        std::shared_ptr<const T> made;
    };
    template <class T>
    using Shelf = std::map<std::string, Once<T>>;

    template <class T, class Make>
    const T& Take(Shelf<T>& shelf, const std::string& name, Make make);
    /// Its attributes tell who it is and what he does.
    std::string Strike(pugi::xml_node pose);

    Folders folders;
    std::mutex guard;  // of the shelves
    Shelf<Rig> rigs;
    Shelf<std::string> struck;
};

/// What the figures of one side say of their faces, each as values for a drawing: see Interface.cpp.
std::vector<Colours> FacesOf(const Folders& folders, bool ofUnits);

}  // namespace bake
