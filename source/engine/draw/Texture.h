#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct SDL_Texture;

/// A picture in memory. It is shared, and goes when nobody holds it any more. What it takes to draw it is made when it
/// is drawn for the first time, or beforehand by `Prepare`.
class Texture {
public:
    enum class Filter : std::uint8_t { Point, Smooth };

    /// From the bytes of a PNG file, or of a JPEG file; none if they are neither.
    static std::shared_ptr<Texture> FromPng(std::string bytes, std::string name = {}, Filter filter = Filter::Smooth);
    /// The picture of that path in the game's content, without its ending: "Sprites/Loading". Whoever asks for the same
    /// path gets the same picture. None, and a line in the log, if there is no such picture.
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

    /// Begins to decode it in the background, so that drawing it does not have to wait.
    void Prepare();
    /// Drawing it now would not have to wait. Always so without a window.
    bool IsReady() const;

    /// All pictures in memory, oldest first.
    static const std::vector<Texture*>& All();
    /// Hands over what was decoded in the background, a little in every frame.
    static void TakeOver();

private:
    friend class Canvas;
    struct Decoding;
    Texture(int width, int height, std::string name);
    /// Makes it drawable at once if it is not yet; none without a renderer.
    SDL_Texture* Handle();
    bool HasHandle() const;
    bool IsLoaded() const;
    void MakeHandle();
    /// Hands on some more rows of what was decoded.
    void Upload(int rows);
    /// Hands on the rows that were written, all at once.
    void Send();

    std::string name_;
    // Where it came from is kept, because a renderer that was lost wants it again.
    std::filesystem::path file_;
    std::shared_ptr<const std::string> bytes_;
    std::vector<std::uint8_t> pixels_;   // of a picture that is written into
    std::pair<int, int> written_{0, 0};  // rows that the renderer does not know yet
    std::shared_ptr<Decoding> decoding_;
    SDL_Texture* handle_ = nullptr;
    std::uint32_t renderer_ = 0;  // for which the handle was made
    int width_ = 0, height_ = 0;
    Filter filter_ = Filter::Smooth;
    bool hasAlpha_ = true;
    bool isBroken_ = false;
};
