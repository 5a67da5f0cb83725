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

/// A picture that was read from a file or created by `Blank`. A worker thread reads the file, and the picture is
/// invisible until it is loaded. If it must be visible from a certain frame on, call `LoadWithDeadline`.
class Texture {
public:
    /// Returns the picture at a path in the game's content, with or without the file's ending: "Sprites/Loading". Reads
    /// only its size at first. Returns null and logs an error if there is no such picture.
    static std::shared_ptr<Texture> Load(std::string_view path);
    /// Creates a transparent picture with this size in pixels. Use `Write` to draw something into it.
    static std::shared_ptr<Texture> Blank(int width, int height, std::string name = {});
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    const std::string& Name() const { return name_; }
    void Name(std::string name) { name_ = std::move(name); }
    int Width() const { return width_; }
    int Height() const { return height_; }
    /// Returns "RGBA" if the picture has an alpha channel, else "RGB".
    std::string_view Format() const { return hasAlpha_ ? "RGBA" : "RGB"; }
    /// Returns how many bytes the picture takes in memory when it is loaded.
    std::size_t SizeInBytes() const { return static_cast<std::size_t>(width_) * height_ * 4; }

    /// Replaces a rectangle of a picture that was created by `Blank`. `x` and `y` are the rectangle's upper left
    /// corner, in pixels from the upper left corner of the picture. `pixels` contains four bytes for each pixel: red,
    /// green, blue and alpha. The rows follow each other from top to bottom.
    void Write(int x, int y, int width, int height, const std::uint8_t* pixels);

    /// Returns whether the picture shows something at a pixel, counted from the upper left corner. The result is exact
    /// to a few pixels, which is enough for touches.
    bool IsSeenAt(vec2 pixel);

    /// Starts to load the picture in the background. The game does not wait for it.
    void StartLoading();
    /// Returns whether the picture can be drawn now. If not, starts to load it.
    bool CanBeDrawn() { return RequestSdlTexture() != nullptr; }
    /// Starts to load the picture, and allows `frameCount` frames for that. If loading takes longer, the game stops and
    /// waits, so the picture can always be drawn after these frames.
    void LoadWithDeadline(int frameCount);
    /// Starts to load the picture, and allows more frames for a larger picture. If loading takes longer, the game stops
    /// and waits.
    void LoadWithDeadline();
    /// Returns whether the frames that `LoadWithDeadline` allows for loading are over. The picture can then be drawn.
    /// Stays false until then on fast machines, too, so that the game runs the same everywhere. Always false without a
    /// call of `LoadWithDeadline`.
    bool IsReady() const;

    /// Returns all textures that exist, oldest first. Some may not be loaded yet.
    static const std::vector<Texture*>& All();
    /// Takes one picture that a worker thread has read, and passes all or a part of it to the renderer. Called at most
    /// once a frame.
    static void UploadNextDecoded();
    /// Waits for the pictures that `LoadWithDeadline` must have loaded by the next frame. Called once a frame if the
    /// game has a window.
    static void FinishDueTextures();

private:
    friend class Canvas;
    struct Decoding;
    Texture(int width, int height, std::string name);
    /// Returns the renderer's copy of the picture. If the picture cannot be drawn yet, starts to load it and returns
    /// null. Without a window, waits for the picture instead.
    SDL_Texture* RequestSdlTexture();
    /// Returns whether the renderer has a copy of the picture. False before the picture has been passed to the
    /// renderer, and after the system has discarded all textures.
    bool IsSdlTextureValid() const;
    /// Returns whether there is nothing left to load. This is also true if the file is broken or if there is no
    /// renderer.
    bool IsLoaded() const;
    std::shared_ptr<Decoding> NewDecoding() const;
    void CreateSdlTexture();
    /// Passes more rows of the picture from memory to the renderer, at least `minRowCount`.
    void UploadDecodedRows(int minRowCount);
    /// Passes a rectangle of the picture to the renderer.
    void UploadArea(int x, int y, int width, int height, const std::uint8_t* pixels);

    std::string name_;
    std::filesystem::path file_;          // the picture's file; read again when the renderer has lost its textures
    std::vector<std::uint8_t> pixels_;    // the pixels of a picture that was created by `Blank`, else empty
    std::shared_ptr<Decoding> decoding_;  // the picture's data while it is being loaded, otherwise null
    /// Where the picture is visible: one value for each small square of pixels, row by row from the top. Empty until
    /// the file has been read.
    std::vector<bool> opacityMask_;
    SDL_Texture* sdlTexture_ = nullptr;
    std::uint32_t rendererGeneration_ = 0;  // `sdlTexture_` is valid only while this equals `Renderer::Generation()`
    std::uint64_t deadlineFrame_ = 0;       // from this frame on, the picture can be drawn; 0 without a deadline
    int width_ = 0, height_ = 0;
    bool hasAlpha_ = true;
    bool isBroken_ = false;  // whether the file cannot be read or drawn
};
