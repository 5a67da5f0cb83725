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

/// A part of one of a collection's pages.
struct Picture {
    /// Figures with much air around them are cut: what can be seen takes less room on the pages in parts.
    struct Part {
        int page = 0;
        Rect area;            // pixels of the page
        vec2 from{0}, to{0};  // the corners of that part of the picture
    };
    std::string name;
    int page = 0;
    Rect area;                                  // pixels of the page, y down; of one that was cut, only its size counts
    std::vector<Part> parts;                    // none if it is whole
    vec2 corner{0};                             // from the pivot to the upper left corner, y down
    std::optional<std::array<float, 4>> slice;  // the left, top, right and bottom border, if it stretches
};

/// Pictures that are shown one after the other.
struct Clip {
    struct Event {
        int frame = 0;
        std::string text;
    };
    std::string name;
    float rate = 0;  // frames a second
    bool loop = false;
    std::vector<int> frames;  // which pictures of the collection
    std::vector<Event> events;

    /// Seconds.
    float Length() const { return rate > 0 ? static_cast<float>(frames.size()) / rate : 0; }
    /// What a frame has to tell; none if it tells nothing.
    const std::string* EventText(int frame) const;
};

/// Pictures and clips that were baked together: a figure, or an atlas of the interface. A picture that stands alone in
/// the content counts as a collection of one, named like its file, with its pivot in the middle.
class Collection {
public:
    /// That of a figure by its name, "Knight", or any by its path, "Grounds/Level 0"; with fine pictures where the
    /// screen can show them. None, and a line in the log, if there is no such collection.
    static std::shared_ptr<Collection> Named(std::string_view name);
    /// By the path in the game's content: "Atlas/Main_Menu/AtlasMainMenu_HD".
    static std::shared_ptr<Collection> Load(std::string_view path);
    /// Brings everybody who will appear into memory, behind a loading picture. It takes one frame to read what there is
    /// and one for each name, on every machine; the last pictures may come in as many frames after it. Where a figure
    /// is late, the game waits with it. They stay until `GiveBack`. If the fine pictures are more than the device has
    /// room for, the largest are plain. Those who come later may already be created, but their pictures wait until
    /// somebody expects them.
    static Sequence LoadAhead(std::vector<std::string> names, std::vector<std::string> later = {});
    /// They come soon: what tells how they look is read beside the game, and the pictures of those who waited for that.
    static void Expect(const std::vector<std::string>& names);
    /// Those who were loaded ahead stay only where something else needs them.
    static void GiveBack();
    /// All that are in memory, oldest first.
    static const std::vector<std::shared_ptr<Collection>>& All();
    /// Raised with its name whenever a figure's pictures come into memory.
    inline static Event<const std::string&> onLoaded;

    const std::string& Name() const { return name_; }
    const std::string& Path() const { return path_; }
    /// How many pixels of its pages make one pixel of the art: 2 with fine pictures.
    float Scale() const { return scale_; }
    const std::vector<Picture>& Pictures() const { return pictures_; }
    const std::vector<Clip>& Clips() const { return clips_; }
    /// -1 if there is no such picture.
    int IndexOf(std::string_view picture) const;
    const Picture* Find(std::string_view picture) const;
    const Clip* FindClip(std::string_view name) const;

    /// Draws one of the pictures: where its upper left corner is, and the ways of a pixel to the right and down.
    void Draw(const Picture& picture, Canvas& canvas, vec2 corner, vec2 right, vec2 down, std::uint32_t color,
              Blend blend);
    /// Whether one sees something of a picture at one of its pixels, as far as a finger can tell.
    bool IsSeenAt(const Picture& picture, vec2 pixel);

    /// None if the page's file is missing.
    Texture* Page(int page);
    bool HasTextures() const { return !pages_.empty(); }
    /// Takes the pages out of memory; they come back when something new uses them or they are drawn.
    void UnloadTextures() { pages_.clear(); }
    /// What its pages take in memory.
    std::size_t Size() const;
    /// Another form of it, fine or plain, is shown in its place from now on.
    bool IsReplaced() const { return isReplaced_; }
    /// Takes all collections out of memory that no sprite has, and the pages of those that only sleep in pools.
    static void UnloadUnused();
    static void Forget();

private:
    static std::shared_ptr<Collection> Find(const std::vector<std::shared_ptr<Collection>>& among,
                                            std::string_view path);
    /// Has a worker read its file.
    static void ReadAhead(const std::string& path);
    /// Fine pictures for as many as there is room for.
    static void ChooseForms(const std::vector<std::string>& paths);
    void Read(const std::string& text);
    void TakePicture();
    void LoadTextures();

    std::string name_, path_;
    float scale_ = 1;
    bool isReplaced_ = false;
    std::vector<std::string> files_;
    std::vector<std::shared_ptr<Texture>> pages_;
    std::vector<Picture> pictures_;
    std::vector<Clip> clips_;
    std::unordered_map<std::string, int> byName_;
};
