#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/data/Space.h"

struct SDL_Texture;

/// A picture in memory. It is shared, and goes when nobody holds it any more. Its file is read and decoded beside the
/// game, when somebody expects it or it is to be drawn for the first time. No frame waits for that: until it is there
/// it does not show. Pictures that are taken without a window wait for all that they need.
class Texture {
public:
    /// The picture of that path in the game's content, with or without its ending: "Sprites/Loading". Whoever asks for
    /// the same path gets the same picture. None, and a line in the log, if there is no such picture.
    static std::shared_ptr<Texture> Load(std::string_view path);
    /// An empty, transparent picture to write into.
    static std::shared_ptr<Texture> Blank(int width, int height, std::string name = {});
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    const std::string& Name() const { return name_; }
    void Name(std::string name) { name_ = std::move(name); }
    int Width() const { return width_; }
    int Height() const { return height_; }
    /// "RGBA" or "RGB"
    std::string_view Format() const { return hasAlpha_ ? "RGBA" : "RGB"; }
    /// What it takes in memory once it can be drawn.
    std::size_t Size() const { return static_cast<std::size_t>(width_) * height_ * 4; }

    /// Replaces a part of a blank picture: red, green, blue and alpha, row by row from the top.
    void Write(int x, int y, int width, int height, const std::uint8_t* pixels);

    /// Whether one sees something of it at that pixel, y down. So fine as a finger can tell, on every machine alike.
    bool IsSeenAt(vec2 pixel);

    /// Begins to load it.
    void Prepare();
    /// Whether it can be drawn now. If not, it begins to load.
    bool IsThere() { return Handle() != nullptr; }
    /// Begins to load it, and promises that it can be drawn after so many frames. They are the same on every machine,
    /// so that the same touches meet the same game: where it takes longer, that frame begins later.
    void Expect(int frames);
    /// As many frames as hardly any machine needs to load it.
    void Expect();
    /// The promised frame has come. Without a promise it never does.
    bool IsReady() const;

    /// All pictures in memory, oldest first.
    static const std::vector<Texture*>& All();
    /// Hands over what was decoded, a little in every frame.
    static void TakeOver();
    /// Waits for what is promised for the next frame.
    static void KeepPromises();

private:
    friend class Canvas;
    struct Decoding;
    Texture(int width, int height, std::string name);
    /// None while it cannot be drawn.
    SDL_Texture* Handle();
    bool HasHandle() const;
    bool IsLoaded() const;
    std::shared_ptr<Decoding> Decode() const;
    void MakeHandle();
    /// Hands on some more rows of what was decoded.
    void Upload(int rows);
    /// Hands on the rows that were written, all at once.
    void Send();

    std::string name_;
    std::filesystem::path file_;         // read anew for a renderer that was lost
    std::vector<std::uint8_t> pixels_;   // of a picture that is written into
    std::pair<int, int> written_{0, 0};  // rows that the renderer does not know yet
    std::shared_ptr<Decoding> decoding_;
    std::vector<bool> shape_;  // where one sees something of it; empty until it has been decoded once
    SDL_Texture* handle_ = nullptr;
    std::uint32_t renderer_ = 0;  // for which the handle was made
    std::uint64_t promised_ = 0;  // the frame; 0 for none
    int width_ = 0, height_ = 0;
    bool hasAlpha_ = true;
    bool isBroken_ = false;
};
