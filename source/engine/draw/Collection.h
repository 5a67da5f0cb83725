#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/data/Space.h"
#include "engine/draw/Texture.h"
#include "engine/scene/Event.h"
#include "engine/time/Sequence.h"

class Canvas;
enum class Blend : std::uint8_t;

/// A picture of a collection. It is an area on one of the collection's pages, which are large image files.
struct Picture {
    /// A part of a picture. Pictures with much empty space are cut into parts, which take less room in the image files
    /// of the collection.
    struct Part {
        int page = 0;  // the index of the page, an image file of the collection
        /// Where this part of the picture is in its image file, in pixels, y down.
        Rect area;
        vec2 from{0};  // the upper left corner of the part within the whole picture, in pixels, y down
        vec2 to{0};    // the lower right corner of the part within the whole picture, in pixels, y down
    };
    std::string name;
    // The index of the page, an image file of the collection. Not used if the picture is cut into parts.
    int page = 0;
    // Where the picture is on the page, in pixels, y down. If the picture is cut into parts, only the size is valid.
    Rect area;
    std::vector<Part> parts;  // the parts into which the picture is cut; empty if it is stored as a whole
    // The upper left corner of the picture, in pixels from its pivot, y down. The pivot is the point of the picture
    // that is drawn at the position of the sprite.
    vec2 corner{0};
    // The widths of the left, top, right and bottom border, if only the middle of the picture may be stretched.
    std::optional<std::array<float, 4>> slice;
};

/// An animation: pictures that are shown one after the other.
struct Clip {
    /// A named moment of the animation, such as the hit of an attack.
    struct Event {
        int frame = 0;
        std::string text;
    };
    std::string name;
    float framesPerSecond = 0;
    bool loop = false;
    std::vector<int> frames;  // indices into the collection's pictures
    std::vector<Event> events;

    /// Returns the length in seconds.
    float Length() const { return framesPerSecond > 0 ? static_cast<float>(frames.size()) / framesPerSecond : 0; }
    /// Returns the name of the event at this frame, or null if the frame has no event.
    const std::string* EventText(int frame) const;
};

/// Pictures and clips that are stored together: all those of a character, or of a part of the interface. Many
/// collections have two versions: HD with a high resolution, and SD. A single image file also counts as a collection,
/// which has the name of the file.
class Collection {
public:
    /// Returns a collection, and starts to load its textures. `name` is the name of a character, "Knight", or the path
    /// of any collection, "Grounds/Level 0". Chooses between high and low resolution. Returns null and logs an error if
    /// there is no such collection.
    static std::shared_ptr<Collection> LoadByName(std::string_view name);
    /// Returns the collection at exactly this path, such as "Atlas/Main_Menu/AtlasMainMenu_HD". The path decides
    /// whether the resolution is high ("_HD") or low. Returns null and logs an error if there is no such collection.
    static std::shared_ptr<Collection> Load(std::string_view path);
    /// Loads the collections of characters while a loading screen is shown. Keeps them in memory until
    /// `ReleasePreloaded`. If memory is short, the largest collections are loaded in a lower resolution.
    /// `postponedNames` are characters that appear later. Their textures are not loaded yet.
    static Sequence Preload(std::vector<std::string> names, std::vector<std::string> postponedNames = {});
    /// Prepares the collections of characters that will appear soon. Starts to load the textures that `Preload` has
    /// postponed. For characters that are not in memory at all, only starts to read the lists of their pictures and
    /// clips.
    static void StartLoading(const std::vector<std::string>& names);
    /// Ends the effect of `Preload`, which keeps collections in memory. The next `UnloadUnused` frees those collections
    /// that nothing else uses.
    static void ReleasePreloaded();
    /// Returns all collections of pictures that are in memory, oldest first.
    static const std::vector<std::shared_ptr<Collection>>& All();
    /// Fires when a collection starts to load all its textures. Passes the name of the collection.
    inline static Event<const std::string&> onLoadingStarted;

    const std::string& Name() const { return name_; }
    const std::string& Path() const { return path_; }
    /// Returns the resolution of the pictures, compared with the normal low resolution: 2 means twice as many pixels in
    /// width and height. Sprites divide the size of a picture by this number, so that it looks equally large in all
    /// resolutions.
    float Scale() const { return scale_; }
    const std::vector<Picture>& Pictures() const { return pictures_; }
    const std::vector<Clip>& Clips() const { return clips_; }
    /// Returns the index of a picture in `Pictures`, or -1 if there is no such picture.
    int IndexOf(std::string_view picture) const;
    const Picture* Find(std::string_view picture) const;
    const Clip* FindClip(std::string_view name) const;

    /// Draws a picture. `corner` is the position of its upper left corner on the canvas. `right` and `down` are the
    /// steps on the canvas from one pixel of the picture to the next.
    void Draw(const Picture& picture, Canvas& canvas, vec2 corner, vec2 right, vec2 down, std::uint32_t color,
              Blend blend);
    /// Returns whether something is visible at a pixel of a picture. The result is exact to a few pixels.
    bool IsSeenAt(const Picture& picture, vec2 pixel);

    /// Returns the texture of a page, which is an image file with pictures of this collection. Starts to load the
    /// texture if necessary. Returns null if the file is missing.
    Texture* Page(int pageIndex);
    bool HasTextures() const { return !pages_.empty(); }
    /// Frees the textures of this collection. They are loaded again when a new sprite uses the collection, or when one
    /// of its pictures is drawn.
    void UnloadTextures() { pages_.clear(); }
    /// Returns how many bytes of memory the textures of this collection take when all of them are loaded.
    std::size_t SizeInBytes() const;
    /// Returns whether sprites should now use this collection in another resolution, which `Preload` has chosen.
    /// Sprites check this when they are created or taken from a pool.
    bool IsReplaced() const { return isReplaced_; }
    /// Frees all collections that nothing uses. If a collection is used only by inactive sprites, or by sprites that
    /// wait in a pool, frees its textures and keeps the rest.
    static void UnloadUnused();
    /// Frees all collections. Called when the game ends.
    static void UnloadAll();

private:
    /// Returns the collection with this path from a list, or null.
    static std::shared_ptr<Collection> Find(const std::vector<std::shared_ptr<Collection>>& collections,
                                            std::string_view path);
    /// Lets a worker thread read the JSON file that lists the pages, pictures and clips of a collection.
    static void StartReading(const std::string& path);
    /// Decides which of these collections are used in high resolution and which in low resolution, so that all of them
    /// fit into memory.
    static void ChooseVersions(const std::vector<std::string>& paths);
    /// Reads the lists of pages, pictures and clips from the text of a JSON file.
    void ReadDescription(const std::string& text);
    /// Fills a collection that is a single image file: the whole image is its only picture.
    void LoadSinglePicture();
    void LoadTextures();

    std::string name_, path_;
    float scale_ = 1;
    bool isReplaced_ = false;
    std::vector<std::string> pageFiles_;
    std::vector<std::shared_ptr<Texture>> pages_;
    std::vector<Picture> pictures_;
    std::vector<Clip> clips_;
    std::unordered_map<std::string, int> pictureIndices_;
};
