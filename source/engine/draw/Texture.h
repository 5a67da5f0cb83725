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

/// A picture in memory. It is shared, and freed when its last owner releases it. Loading begins when `StartLoading` or
/// `LoadWithDeadline` is called, or when the picture is to be drawn for the first time: a worker thread reads and
/// decodes the file. Until it has been loaded, the picture is invisible. The game waits for a picture only if it has a
/// deadline, or if there is no window.
class Texture {
public:
    /// Returns the picture at a path in the game's content, with or without the file's ending: "Sprites/Loading". The
    /// same path gives the same picture. Returns null and logs an error if there is no such picture.
    static std::shared_ptr<Texture> Load(std::string_view path);
    /// Creates an empty, transparent picture to write into.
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
    /// Returns how many bytes the picture takes in memory when it is loaded.
    std::size_t SizeInBytes() const { return static_cast<std::size_t>(width_) * height_ * 4; }

    /// Replaces a part of a picture that was created by `Blank`. The pixels are red, green, blue and alpha, row by row
    /// from the top.
    void Write(int x, int y, int width, int height, const std::uint8_t* pixels);

    /// Returns whether the picture shows something at this pixel, which is counted from the upper left corner. The
    /// result is exact enough for a finger and the same on every machine.
    bool IsSeenAt(vec2 pixel);

    /// Starts to load the picture, without a deadline.
    void StartLoading();
    /// Returns whether the picture can be drawn now. If not, starts to load it.
    bool CanBeDrawn() { return RequestSdlTexture() != nullptr; }
    /// Starts to load the picture. It can be drawn after this number of frames: if loading takes longer, the game
    /// waits. So the same touches have the same effect on fast and slow machines.
    void LoadWithDeadline(int frameCount);
    /// Does the same with a number of frames that is enough on nearly every machine.
    void LoadWithDeadline();
    /// Returns whether the deadline for loading has come. Unlike `CanBeDrawn`, this does not depend on the speed of the
    /// machine. Returns false if there is no deadline.
    bool IsReady() const;

    /// Returns all pictures in memory, oldest first.
    static const std::vector<Texture*>& All();
    /// Uploads one decoded picture, or a part of it, to the renderer. Called once a frame.
    static void UploadNextDecoded();
    /// Waits for the pictures whose deadline is the next frame.
    static void FinishDueTextures();

private:
    friend class Canvas;
    struct Decoding;
    Texture(int width, int height, std::string name);
    /// Returns null and starts to load the picture if it cannot be drawn yet.
    SDL_Texture* RequestSdlTexture();
    bool HasSdlTexture() const;
    bool IsLoaded() const;
    std::shared_ptr<Decoding> NewDecoding() const;
    void CreateSdlTexture();
    /// Uploads at least this number of decoded rows to the renderer.
    void UploadDecodedRows(int minRowCount);
    /// Uploads a rectangle of the picture to the renderer.
    void UploadArea(int x, int y, int width, int height, const std::uint8_t* pixels);

    std::string name_;
    std::filesystem::path file_;        // read again when the renderer has lost its textures
    std::vector<std::uint8_t> pixels_;  // only of a picture that was created by `Blank`
    std::shared_ptr<Decoding> decoding_;
    std::vector<bool> opacityMask_;  // which pixels are visible; empty until the picture has been decoded
    SDL_Texture* sdlTexture_ = nullptr;
    std::uint32_t rendererGeneration_ = 0;  // the `Renderer::Generation` to which `sdlTexture_` belongs
    std::uint64_t deadlineFrame_ = 0;       // the frame from which on the picture can be drawn; 0 without a deadline
    int width_ = 0, height_ = 0;
    bool hasAlpha_ = true;
    bool isBroken_ = false;
};
