#pragma once
#include <map>
#include <memory>
#include <mutex>
#include <pugixml.hpp>
#include <string>

#include "Colour.h"
#include "Job.h"

namespace bake {

class FigureRig;

/// Draws the game's figures in pictures of the interface. Caches the figures and their poses, because many pictures
/// show the same. Thread-safe.
///
/// An element like this
///
///   <figure from="figures/Knight.xml" clip="Attack" frame="8" mood="cheer" transform="scale(2)" weight=".8"/>
///
/// is replaced by the figure at that frame of the clip, with its feet at the origin. All other attributes change values
/// of its rig. weight: a factor for the thickness of its lines, for enlarged figures.
class FigureInserter {
public:
    explicit FigureInserter(const Folders& folders) : folders(folders) {}

    /// Replaces the <figure> elements in plain SVG. Throws std::invalid_argument if a figure does not have the clip,
    /// frame or value.
    std::string ReplaceFigureElements(const std::string& elements);

private:
    /// A cached item. The first thread that needs it creates it, and others wait.
    template <class T>
    struct CachedItem {
        std::mutex mutex;
        std::shared_ptr<const T> value;
    };
    template <class T>
    using Cache = std::map<std::string, CachedItem<T>>;

    template <class T, class Make>
    const T& FindOrCreate(Cache<T>& cache, const std::string& name, Make create);
    /// Draws a figure in the pose that the attributes of a <figure> element describe.
    std::string DrawFigure(pugi::xml_node figureElement);

    Folders folders;
    std::mutex cacheMutex;  // protects the shelves
    Cache<FigureRig> rigs;
    Cache<std::string> drawnFigures;
};

/// Returns the values of all <face> elements of units or enemies, for use in drawings. See Interface.cpp.
std::vector<NamedValues> ReadFaces(const Folders& folders, bool ofUnits);

}  // namespace bake
