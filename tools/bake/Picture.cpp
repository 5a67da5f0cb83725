/*
 * Turns SVG text and PNG files into pixels held in memory, reshapes them and writes them back as
 * PNGs. cairo and librsvg draw straight into the picture's own buffer through a short-lived
 * Canvas, while pasting, cropping and scaling work on the rows directly. Pixels stay premultiplied
 * from drawing to scaling, and are converted to plain colours just before a PNG is encoded. Both
 * ways of saving end in WritePng, which tells a palette picture from a full-colour one by whether
 * the palette is empty. Failures of librsvg, of reading and of writing leave as
 * std::runtime_error.
 */
#include "Picture.h"

#include <cairo.h>
#include <librsvg/rsvg.h>
#include <png.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <span>
#include <stdexcept>

#include "Job.h"

namespace bake {
namespace {

/// The compression level. Higher levels make files only a few percent smaller.
constexpr int PNG_COMPRESSION_LEVEL = 6;
/// ThreeQuarterSize scales this many rows as one part of its parallel work.
constexpr int ROWS_PER_PART = 64;
/// The allowed error of curves in pixels. This error is invisible and makes drawing 10 % faster.
constexpr double CURVE_TOLERANCE = 0.25;

/// A cairo context that draws directly into a picture's pixels.
class Canvas {
public:
    // The canvas borrows the buffer, so the picture must outlive it and keep its size meanwhile. A
    // row has no padding: its stride is four bytes per pixel, which suits the alignment that
    // ARGB32 needs.
    Canvas(Picture& picture)
        : surface(cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(picture.Row(0)),
                                                      CAIRO_FORMAT_ARGB32, picture.Width(), picture.Height(),
                                                      picture.Width() * 4)),
          canvas(cairo_create(surface)) {
        cairo_set_tolerance(canvas, CURVE_TOLERANCE);
    }
    ~Canvas() {
        cairo_destroy(canvas);
        cairo_surface_destroy(surface);
    }
    // A copy would release the same cairo objects a second time.
    Canvas(const Canvas&) = delete;

    operator cairo_t*() const { return canvas; }

private:
    // Declared before `canvas`, because members are initialised in this order and cairo_create
    // needs the finished surface.
    cairo_surface_t* surface;
    cairo_t* canvas;
};

/// Throws an error of librsvg as an exception.
[[noreturn]] void ThrowError(GError* error) {
    // Copied first, because g_error_free also frees the text.
    std::string message = error->message;
    g_error_free(error);
    throw std::runtime_error(message);
}

/// Writes a PNG. `pixels` contains the palette index of each pixel or, if the palette is empty, its red, green, blue
/// and alpha. PNG filters are off. They would double the loading time, but not make the files smaller, because the art
/// consists of plain colours.
void WritePng(const std::filesystem::path& file, const Picture& picture, const std::vector<std::uint8_t>& pixels,
              const std::vector<Colour>& palette) {
    // The encoded file is collected here and reaches the disk in one go at the end.
    std::string bytes;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    auto append = [](png_structp writer, png_bytep data, png_size_t size) {
        static_cast<std::string*>(png_get_io_ptr(writer))->append(reinterpret_cast<char*>(data), size);
    };
    png_set_write_fn(png, &bytes, append, nullptr);
    constexpr int BIT_DEPTH = 8;
    png_set_IHDR(png, info, picture.Width(), picture.Height(), BIT_DEPTH,
                 palette.empty() ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_PALETTE, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_set_compression_level(png, PNG_COMPRESSION_LEVEL);
    png_set_filter(png, 0, PNG_FILTER_NONE);
    if (!palette.empty()) {
        std::vector<png_color> colours;
        std::vector<png_byte> alphas;
        // PNG keeps the colours and the alphas of a palette in two separate chunks. Both lists
        // have the same order, so one index finds both.
        for (auto& [red, green, blue, alpha] : palette) {
            colours.push_back({red, green, blue});
            alphas.push_back(alpha);
        }
        png_set_PLTE(png, info, colours.data(), int(colours.size()));
        png_set_tRNS(png, info, alphas.data(), int(alphas.size()), nullptr);
    }

    // The header, palette and compression settings must be complete here, because this call writes
    // the header chunks.
    png_write_info(png, info);
    // Gives the width for palette indices and four times the width for RGBA. A picture of 10 x 5
    // has 50 indices, so 10 bytes per row, or 200 bytes, so 40 per row.
    const std::size_t rowBytes = pixels.size() / picture.Height();
    for (int y = 0; y < picture.Height(); y++) png_write_row(png, &pixels[y * rowBytes]);
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);

    std::ofstream stream(file, std::ios::binary);
    // Without the flush, a full disk might go unnoticed, because the stream would write its last
    // bytes in its destructor, which reports nothing.
    if (!(stream << bytes).flush()) throw std::runtime_error(file.generic_string() + " cannot be written");
}

}  // namespace

// The cast makes the multiplication run in size_t instead of int. All pixels start as 0, which is
// fully transparent.
Picture::Picture(int width, int height) : width(width), height(height), pixels(std::size_t(width) * height) {}

void Picture::Draw(const std::string& elements, double scale, double left, double top) {
    // An empty picture has no buffer to draw into.
    if (pixels.empty()) return;
    char svgStart[300];
    // The viewBox maps the drawing to pixels. With a width of 200 and a scale of 2, it shows 100
    // units of the drawing, beginning at `left`.
    std::snprintf(svgStart, sizeof svgStart,
                  "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' width='%d' "
                  "height='%d' viewBox='%.6f %.6f %.6f %.6f'>",
                  width, height, left, top, width / scale, height / scale);
    std::string text = svgStart + elements + "</svg>";

    GError* error = nullptr;
    RsvgHandle* svg = rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), text.size(), &error);
    if (!svg) ThrowError(error);
    RsvgRectangle area{0, 0, double(width), double(height)};
    // The temporary Canvas lives until the end of this statement, so it is still there while
    // librsvg draws.
    bool isDrawn = rsvg_handle_render_document(svg, Canvas(*this), &area, &error);
    // Released before the result is checked, so that the handle does not leak when ThrowError
    // leaves.
    g_object_unref(svg);
    if (!isDrawn) ThrowError(error);
}

void Picture::Paste(const Picture& source, int x, int y) {
    // The bounds clip the source to this picture. With y = -3, the loop starts at row 3 of the
    // source, which lands in row 0.
    for (int row = std::max(0, -y); row < std::min(source.height, height - y); row++) {
        for (int column = std::max(0, -x); column < std::min(source.width, width - x); column++) {
            const std::uint32_t sourcePixel = source.Row(row)[column], transparency = 255 - (sourcePixel >> 24);
            std::uint32_t &pixel = Row(y + row)[x + column], blended = 0;
            if (!sourcePixel) continue;
            // An opaque source pixel hides what is below, and an empty target has nothing to mix,
            // so the source can be copied unchanged.
            if (!transparency || !pixel) {
                pixel = sourcePixel;
                continue;
            }
            for (int shift = 0; shift < 32; shift += 8) {
                // Premultiplied source colours are added as they are, and the target is weakened
                // by the transparency, with rounding. Half-transparent red 0x80800000 over white
                // has a transparency of 127. White adds (255 * 127 + 127) / 255 = 127 to each
                // channel, which gives 0xffff7f7f.
                std::uint32_t sum = (sourcePixel >> shift & 255) + ((pixel >> shift & 255) * transparency + 127) / 255;
                blended |= std::min(sum, 255u) << shift;
            }
            pixel = blended;
        }
    }
}

Box Picture::VisibleBox() const {
    // The limits start inside out, so that the first visible pixel sets all four. If `right` is
    // still -1 at the end, no pixel was visible.
    int left = width, right = -1, top = height, bottom = -1;
    for (int y = 0; y < height; y++) {
        const std::uint32_t* row = Row(y);
        for (int x = 0; x < width; x++) {
            if (row[x] >> 24 == 0) continue;
            left = std::min(left, x), right = std::max(right, x);
            top = std::min(top, y), bottom = std::max(bottom, y);
        }
    }
    return right < 0 ? Box{} : Box{left, top, right - left + 1, bottom - top + 1};
}

// The box must lie within the picture, as the one from VisibleBox does. An empty box gives an
// empty picture.
Picture Picture::Crop(const Box& box) const {
    Picture cropped(box.width, box.height);
    for (int y = 0; y < box.height; y++) std::copy_n(Row(box.y + y) + box.x, box.width, cropped.Row(y));
    return cropped;
}

Picture Picture::HalfSize() const {
    if (width % 2 || height % 2) throw std::runtime_error("the width and height of a picture at 2x must be even");
    Picture half(width / 2, height / 2);
    for (int y = 0; y < half.height; y++) {
        const std::uint32_t *upper = Row(2 * y), *lower = Row(2 * y + 1);
        for (int x = 0; x < half.width; x++) {
            std::uint32_t mean = 0;
            for (int shift = 0; shift < 32; shift += 8) {
                // Premultiplied channels can be averaged directly, since a transparent pixel adds
                // no colour. Two pixels with 255 and two with 0 give (510 + 2) / 4 = 128.
                std::uint32_t sum = (upper[2 * x] >> shift & 255) + (upper[2 * x + 1] >> shift & 255) +
                                    (lower[2 * x] >> shift & 255) + (lower[2 * x + 1] >> shift & 255);
                mean |= (sum + 2) / 4 << shift;
            }
            half.Row(y)[x] = mean;
        }
    }
    return half;
}

Picture Picture::Load(const std::filesystem::path& file) {
    cairo_surface_t* surface = cairo_image_surface_create_from_png(file.c_str());
    // cairo reports a failure in the status of the surface and does not return null.
    if (cairo_surface_status(surface)) throw std::runtime_error(file.generic_string() + " cannot be read as a PNG");
    Picture picture(cairo_image_surface_get_width(surface), cairo_image_surface_get_height(surface));
    Canvas canvas(picture);
    // Painting converts the surface to ARGB32, whatever format cairo chose for the file.
    cairo_set_source_surface(canvas, surface, 0, 0);
    cairo_paint(canvas);
    cairo_surface_destroy(surface);
    return picture;
}

Picture Picture::ThreeQuarterSize() const {
    if (width % 4 || height % 4)
        throw std::runtime_error("the width and height of a picture at 2x must be multiples of 4");
    // Four pixels become three. Each row of this table has the weights of four neighbouring pixels for one new pixel.
    constexpr float WEIGHTS[3][4] = {{-0.0579f, 0.9375f, 0.1320f, -0.0116f},
                                     {-0.0625f, 0.5625f, 0.5625f, -0.0625f},
                                     {-0.0116f, 0.1320f, 0.9375f, -0.0579f}};
    Picture smaller(width / 4 * 3, height / 4 * 3);
    // Rounds up, so that the last part may be shorter. A height of 150 gives 3 parts, with 64, 64
    // and 22 rows.
    const int partCount = (smaller.height + ROWS_PER_PART - 1) / ROWS_PER_PART;
    // Each part has its own `mixedRow` and writes its own rows of `smaller`, so the parts need no
    // lock.
    RunInParallel(partCount, [&](std::size_t part) {
        const int top = int(part) * ROWS_PER_PART, bottom = std::min(top + ROWS_PER_PART, smaller.height);
        std::vector<float> mixedRow(std::size_t(width + 2) * 4);  // with an empty pixel at both ends
        for (int y = top; y < bottom; y++) {
            // Mix four neighbouring rows into one.
            std::fill(mixedRow.begin(), mixedRow.end(), 0.0f);
            for (int i = 0; i < 4; i++) {
                // Finds the four source rows around a new row. Row 4 is the middle one of the
                // second group of three, so it mixes rows 4 to 7. Row 0 would begin at -1, and
                // rows outside the picture count as empty.
                const int sourceY = y / 3 * 4 + y % 3 - 1 + i;
                if (sourceY < 0 || sourceY >= height) continue;
                const float weight = WEIGHTS[y % 3][i];
                float* mixedPixel = &mixedRow[4];
                for (const std::uint32_t pixel : std::span(Row(sourceY), std::size_t(width))) {
                    if (pixel) {
                        for (int channel = 0; channel < 4; channel++)
                            mixedPixel[channel] += weight * float(pixel >> 8 * channel & 255);
                    }
                    mixedPixel += 4;
                }
            }

            // Mix four neighbouring pixels of this row into one.
            for (int x = 0; x < smaller.width; x++) {
                // The empty pixel at the start shifts all indices by one, which replaces the -1 of
                // the row formula. The first new pixel thus reads the empty one and pixels 0 to 2.
                const float* source = &mixedRow[std::size_t(x / 3 * 4 + x % 3) * 4];
                const float* weights = WEIGHTS[x % 3];
                int channels[4];
                for (int channel = 0; channel < 4; channel++) {
                    const float sum = weights[0] * source[channel] + weights[1] * source[4 + channel] +
                                      weights[2] * source[8 + channel] + weights[3] * source[12 + channel];
                    // The negative weights can push a sum below 0 or above 255 next to hard edges.
                    channels[channel] = int(std::clamp(sum + 0.5f, 0.0f, 255.0f));
                }
                // In premultiplied pixels, no colour may be higher than alpha, which is the last channel.
                std::uint32_t pixel = std::uint32_t(channels[3]) << 24;
                for (int channel = 0; channel < 3; channel++)
                    pixel |= std::uint32_t(std::min(channels[channel], channels[3])) << 8 * channel;
                smaller.Row(y)[x] = pixel;
            }
        }
    });
    return smaller;
}

void Picture::Save(const std::filesystem::path& file, ArtKind art) const {
    // WritePng divides by the height, and a PNG cannot have a side of 0.
    if (pixels.empty()) throw std::runtime_error("an empty picture cannot be saved");
    const IndexedPicture indexed = ReduceColours(pixels, width, art);
    WritePng(file, *this, indexed.colourIndices, indexed.colours);
}

void Picture::SaveWithoutPalette(const std::filesystem::path& file) const {
    std::vector<std::uint8_t> bytes;
    bytes.reserve(pixels.size() * 4);
    for (const std::uint32_t pixel : pixels) {
        // PNG stores colours that are not multiplied by alpha.
        const auto [red, green, blue, alpha] = Unpremultiply(pixel);
        bytes.insert(bytes.end(), {red, green, blue, alpha});
    }
    WritePng(file, *this, bytes, {});
}

}  // namespace bake
