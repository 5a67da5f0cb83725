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
constexpr int PNG_LEVEL = 6;
/// The number of rows that are scaled as one part.
constexpr int BAND = 64;
/// The allowed error of curves in pixels. It is invisible and makes drawing 10 % faster.
constexpr double TOLERANCE = 0.25;

/// A cairo context that draws directly into a picture's pixels.
class Canvas {
public:
    Canvas(Picture& picture)
        : surface(cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(picture.Row(0)),
                                                      CAIRO_FORMAT_ARGB32, picture.Width(), picture.Height(),
                                                      picture.Width() * 4)),
          pen(cairo_create(surface)) {
        cairo_set_tolerance(pen, TOLERANCE);
    }
    ~Canvas() {
        cairo_destroy(pen);
        cairo_surface_destroy(surface);
    }
    Canvas(const Canvas&) = delete;

    operator cairo_t*() const { return pen; }

private:
    cairo_surface_t* surface;
    cairo_t* pen;
};

[[noreturn]] void Fail(GError* error) {
    std::string message = error->message;
    g_error_free(error);
    throw std::runtime_error(message);
}

/// Writes a PNG. Without a palette, `pixels` contains red, green, blue and alpha of each pixel. PNG filters are off:
/// they would not make the files smaller, because the art consists of plain colours, but would double the loading time.
void WritePng(const std::filesystem::path& file, const Picture& picture, const std::vector<std::uint8_t>& pixels,
              const std::vector<Colour>& palette) {
    std::string bytes;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    auto append = [](png_structp png, png_bytep data, png_size_t size) {
        static_cast<std::string*>(png_get_io_ptr(png))->append(reinterpret_cast<char*>(data), size);
    };
    png_set_write_fn(png, &bytes, append, nullptr);
    png_set_IHDR(png, info, picture.Width(), picture.Height(), 8,
                 palette.empty() ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_PALETTE, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_set_compression_level(png, PNG_LEVEL);
    png_set_filter(png, 0, PNG_FILTER_NONE);
    if (!palette.empty()) {
        std::vector<png_color> colours;
        std::vector<png_byte> alphas;
        for (auto& [red, green, blue, alpha] : palette) {
            colours.push_back({red, green, blue});
            alphas.push_back(alpha);
        }
        png_set_PLTE(png, info, colours.data(), int(colours.size()));
        png_set_tRNS(png, info, alphas.data(), int(alphas.size()), nullptr);
    }
    png_write_info(png, info);
    const std::size_t row = pixels.size() / picture.Height();
    for (int y = 0; y < picture.Height(); y++) png_write_row(png, &pixels[y * row]);
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
    std::ofstream stream(file, std::ios::binary);
    if (!(stream << bytes).flush()) throw std::runtime_error(file.generic_string() + " cannot be written");
}

}  // namespace

Picture::Picture(int width, int height) : width(width), height(height), pixels(std::size_t(width) * height) {}

void Picture::Draw(const std::string& elements, double scale, double left, double top) {
    if (pixels.empty()) return;
    char head[300];
    std::snprintf(head, sizeof head,
                  "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' width='%d' "
                  "height='%d' viewBox='%.6f %.6f %.6f %.6f'>",
                  width, height, left, top, width / scale, height / scale);
    std::string text = head + elements + "</svg>";

    GError* error = nullptr;
    RsvgHandle* drawing = rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), text.size(), &error);
    if (!drawing) Fail(error);
    RsvgRectangle area{0, 0, double(width), double(height)};
    bool isDrawn = rsvg_handle_render_document(drawing, Canvas(*this), &area, &error);
    g_object_unref(drawing);
    if (!isDrawn) Fail(error);
}

void Picture::Paste(const Picture& other, int x, int y) {
    for (int row = std::max(0, -y); row < std::min(other.height, height - y); row++) {
        for (int column = std::max(0, -x); column < std::min(other.width, width - x); column++) {
            const std::uint32_t over = other.Row(row)[column], rest = 255 - (over >> 24);
            std::uint32_t &pixel = Row(y + row)[x + column], mixed = 0;
            if (!over) continue;
            if (!rest || !pixel) {
                pixel = over;
                continue;
            }
            for (int shift = 0; shift < 32; shift += 8) {
                std::uint32_t sum = (over >> shift & 255) + ((pixel >> shift & 255) * rest + 127) / 255;
                mixed |= std::min(sum, 255u) << shift;
            }
            pixel = mixed;
        }
    }
}

Box Picture::Used() const {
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

Picture Picture::Cut(const Box& box) const {
    Picture cut(box.width, box.height);
    for (int y = 0; y < box.height; y++) std::copy_n(Row(box.y + y) + box.x, box.width, cut.Row(y));
    return cut;
}

Picture Picture::Half() const {
    if (width % 2 || height % 2) throw std::runtime_error("a picture at 2x needs even sides");
    Picture half(width / 2, height / 2);
    for (int y = 0; y < half.height; y++) {
        const std::uint32_t *upper = Row(2 * y), *lower = Row(2 * y + 1);
        for (int x = 0; x < half.width; x++) {
            std::uint32_t mean = 0;
            for (int shift = 0; shift < 32; shift += 8) {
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
    if (cairo_surface_status(surface)) throw std::runtime_error(file.generic_string() + " is no PNG");
    Picture picture(cairo_image_surface_get_width(surface), cairo_image_surface_get_height(surface));
    Canvas pen(picture);
    cairo_set_source_surface(pen, surface, 0, 0);
    cairo_paint(pen);
    cairo_surface_destroy(surface);
    return picture;
}

Picture Picture::ThreeQuarters() const {
    if (width % 4 || height % 4) throw std::runtime_error("a picture at 2x needs sides of whole fours");
    // Four pixels become three. Each row has the shares of four neighbouring pixels in one of the new pixels.
    constexpr float SHARES[3][4] = {{-0.0579f, 0.9375f, 0.1320f, -0.0116f},
                                    {-0.0625f, 0.5625f, 0.5625f, -0.0625f},
                                    {-0.0116f, 0.1320f, 0.9375f, -0.0579f}};
    Picture smaller(width / 4 * 3, height / 4 * 3);
    ShareOut((smaller.height + BAND - 1) / BAND, [&](std::size_t band) {
        const int top = int(band) * BAND, bottom = std::min(top + BAND, smaller.height);
        std::vector<float> line(std::size_t(width + 2) * 4);  // with an empty pixel at both ends
        for (int y = top; y < bottom; y++) {
            std::fill(line.begin(), line.end(), 0.0f);
            for (int i = 0; i < 4; i++) {
                const int from = y / 3 * 4 + y % 3 - 1 + i;
                if (from < 0 || from >= height) continue;
                const float share = SHARES[y % 3][i];
                float* sum = &line[4];
                for (const std::uint32_t pixel : std::span(Row(from), std::size_t(width))) {
                    if (pixel) {
                        for (int part = 0; part < 4; part++) sum[part] += share * float(pixel >> 8 * part & 255);
                    }
                    sum += 4;
                }
            }
            for (int x = 0; x < smaller.width; x++) {
                const float* from = &line[std::size_t(x / 3 * 4 + x % 3) * 4];
                const float* shares = SHARES[x % 3];
                int parts[4];
                for (int part = 0; part < 4; part++) {
                    const float sum = shares[0] * from[part] + shares[1] * from[4 + part] + shares[2] * from[8 + part] +
                                      shares[3] * from[12 + part];
                    parts[part] = int(std::clamp(sum + 0.5f, 0.0f, 255.0f));
                }
                std::uint32_t pixel = std::uint32_t(parts[3]) << 24;
                for (int part = 0; part < 3; part++)
                    pixel |= std::uint32_t(std::min(parts[part], parts[3])) << 8 * part;
                smaller.Row(y)[x] = pixel;
            }
        }
    });
    return smaller;
}

void Picture::Save(const std::filesystem::path& file, Art art) const {
    if (pixels.empty()) throw std::runtime_error("an empty picture cannot be saved");
    const Indexed indexed = Reduce(pixels, width, art);
    WritePng(file, *this, indexed.pixels, indexed.colours);
}

void Picture::SaveAllColours(const std::filesystem::path& file) const {
    std::vector<std::uint8_t> bytes;
    bytes.reserve(pixels.size() * 4);
    for (const std::uint32_t pixel : pixels) {
        const auto [red, green, blue, alpha] = Straight(pixel);
        bytes.insert(bytes.end(), {red, green, blue, alpha});
    }
    WritePng(file, *this, bytes, {});
}

}  // namespace bake
