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

/// Draws the game's figures in pictures of the interface. Keeps all figures that it has read or drawn, because many
/// pictures show the same ones. Thread-safe.
///
/// An element like this
///
///   <figure from="figures/Knight.xml" clip="Attack" frame="8" mood="cheer" transform="scale(2)" weight=".8"/>
///
/// is replaced by the figure at that frame of the clip, with its feet at the origin. Frames are counted from 0.
/// weight: a factor for the thickness of the lines, for enlarged figures. All other attributes, such as mood, change
/// values of the figure's pose or look.
class FigureInserter {
public:
    explicit FigureInserter(const Folders& folders) : folders(folders) {}

    /// Replaces the <figure> elements in this SVG by drawings of the figures. Throws std::invalid_argument if a figure
    /// does not have the clip, frame or value that its element names.
    std::string ReplaceFigureElements(const std::string& elements);

private:
    /// A cached item. The first thread that needs it creates its value, and others wait.
    template <class T>
    struct CachedItem {
        std::mutex mutex;
        std::shared_ptr<const T> value;
    };
    template <class T>
    using Cache = std::map<std::string, CachedItem<T>>;

    template <class T, class Make>
    const T& FindOrCreate(Cache<T>& cache, const std::string& name, Make create);
    /// Returns the figure that a <figure> element describes, as plain SVG.
    std::string DrawFigure(pugi::xml_node figureElement);

    Folders folders;
    std::mutex cacheMutex;  // protects both caches, but not the items in them
    Cache<FigureRig> rigs;
    Cache<std::string> drawnFigures;
};

/// Returns the portraits of all units or of all enemies. Each is given by the values of its <face> element, for use in
/// drawings. See Interface.cpp.
std::vector<NamedValues> ReadFaces(const Folders& folders, bool ofUnits);

}  // namespace bake
