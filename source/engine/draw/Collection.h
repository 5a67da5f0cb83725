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

/// A picture of a collection: an area on one of its pages.
struct Picture {
    /// Pictures with much empty space are cut into parts, which take less room on the pages.
    struct Part {
        int page = 0;
        Rect area;            // in pixels of the page
        vec2 from{0}, to{0};  // the corners of this part within the picture
    };
    std::string name;
    int page = 0;
    Rect area;                // in pixels of the page, y down; if the picture is cut, only the size is valid
    std::vector<Part> parts;  // empty if the picture is not cut
    vec2 corner{0};           // from the pivot to the upper left corner, in pixels of the page, y down
    std::optional<std::array<float, 4>> slice;  // left, top, right and bottom border, if the middle can be stretched
};

/// An animation: pictures that are shown one after the other.
struct Clip {
    struct Event {
        int frame = 0;
        std::string text;
    };
    std::string name;
    float framesPerSecond = 0;  // frames a second
    bool loop = false;
    std::vector<int> frames;  // indices into the collection's pictures
    std::vector<Event> events;

    /// Returns the length in seconds.
    float Length() const { return framesPerSecond > 0 ? static_cast<float>(frames.size()) / framesPerSecond : 0; }
    /// Returns the text of the event at this frame, or null if there is no event.
    const std::string* EventText(int frame) const;
};

/// Pictures and clips that are stored together: those of a figure, or an atlas of the interface. Many collections have
/// two versions: HD for high resolutions, and SD. A single picture in the content also counts as a collection. It has
/// the name of its file, and its pivot is in the middle.
class Collection {
public:
    /// Returns the collection of a figure by its name, "Knight", or any collection by its path, "Grounds/Level 0". Also
    /// starts to load its textures. Chooses the HD version if the screen can show it. Returns null and logs an error if
    /// there is no such collection.
    static std::shared_ptr<Collection> LoadByName(std::string_view name);
    /// Returns exactly the version at a path in the game's content: "Atlas/Main_Menu/AtlasMainMenu_HD". Returns null
    /// and logs an error if there is none.
    static std::shared_ptr<Collection> Load(std::string_view path);
    /// Loads the collections of all figures that will appear, while a loading screen is shown. This takes the same
    /// number of frames on every machine: one, and another one for each figure. Textures may be complete only after
    /// twice as many frames; if loading takes even longer, the game waits. The collections stay in memory until
    /// `ReleasePreloaded`. If there is not enough memory for the HD versions of all figures, the largest ones get their
    /// SD versions. Figures in `later` can already be created, but their textures are not loaded before `StartLoading`
    /// is called or they are drawn.
    static Sequence Preload(std::vector<std::string> names, std::vector<std::string> later = {});
    /// Prepares figures that will appear soon. Starts to load the textures of those that were `later` in `Preload`, and
    /// to read the descriptions of all others.
    static void StartLoading(const std::vector<std::string>& names);
    /// Releases the collections that `Preload` has loaded. `UnloadUnused` then frees those that nothing else uses.
    static void ReleasePreloaded();
    /// Returns all collections in memory, oldest first.
    static const std::vector<std::shared_ptr<Collection>>& All();
    /// Fires with the collection's name when the game starts to load its textures.
    inline static Event<const std::string&> onLoaded;

    const std::string& Name() const { return name_; }
    const std::string& Path() const { return path_; }
    /// Returns how many pixels of a page lie along one pixel of the art: 2 in most HD versions.
    float Scale() const { return scale_; }
    const std::vector<Picture>& Pictures() const { return pictures_; }
    const std::vector<Clip>& Clips() const { return clips_; }
    /// Returns -1 if there is no such picture.
    int IndexOf(std::string_view picture) const;
    const Picture* Find(std::string_view picture) const;
    const Clip* FindClip(std::string_view name) const;

    /// Draws a picture. `corner` is the position of its upper left corner on the canvas. `right` and `down` lead from
    /// one pixel of the picture to the next.
    void Draw(const Picture& picture, Canvas& canvas, vec2 corner, vec2 right, vec2 down, std::uint32_t color,
              Blend blend);
    /// Returns whether something is visible at a pixel of a picture, exact enough for a finger.
    bool IsSeenAt(const Picture& picture, vec2 pixel);

    /// Returns null if the page's file is missing.
    Texture* Page(int pageIndex);
    bool HasTextures() const { return !pages_.empty(); }
    /// Frees the pages. They are loaded again when a new sprite uses the collection or one of its pictures is drawn.
    void UnloadTextures() { pages_.clear(); }
    /// Returns how many bytes the pages take in memory.
    std::size_t SizeInBytes() const;
    /// Returns whether the other version of this collection, HD or SD, is now used in its place. Sprites then load that
    /// one.
    bool IsReplaced() const { return isReplaced_; }
    /// Frees all collections that no sprite uses, and the pages of those that only inactive or pooled sprites use.
    static void UnloadUnused();
    /// Frees everything when the game ends.
    static void UnloadAll();

private:
    static std::shared_ptr<Collection> Find(const std::vector<std::shared_ptr<Collection>>& collections,
                                            std::string_view path);
    /// Starts to read the description of a collection in a worker thread.
    static void StartReading(const std::string& path);
    /// Decides which of these figures use their HD versions and which use SD, so that all of them fit into memory.
    static void ChooseVersions(const std::vector<std::string>& paths);
    void ReadDescription(const std::string& text);
    /// Fills this collection with the only picture that its file contains.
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
