#include <algorithm>
#include <array>
#include <cmath>
#include <set>
#include <sstream>

#include "Drawing.h"
#include "Sheet.h"
#include "WithFigures.h"

/// Bakes the pictures of the interface. The sources in all three folders are drawings (see Drawing.h). Sizes are whole
/// pixels at 1x; the pictures for large screens, with _HD in their names, have twice the size. Use even sizes for
/// sprites whose centre is on a whole pixel, or they get blurred.
///
///   art/atlases/<path>.svg    An atlas. Each top-level <svg id="btn_start" x=".." y=".." width="72" height="97"
///                             data-slice="42 28 26 35"> is a sprite. x and y only arrange the sprites in SVG editors.
///                             viewBox: the part of the drawing that the sprite shows, by default from 0, 0.
///                             data-slice: borders (left, top, right, bottom) that keep their size when stretched.
///                             data-page="end": sprites with the same word are on a separate page, which is loaded when
///                             one of them is shown.
///                             A top-level <put from="classes/Battle.svg"/> adds all sprites of that file.
///                             <each of="enemies"> (or "units") repeats a sprite for each class whose figure has a
///                             <face>. In it, {name} is a name like "DireWolf", {figure} is the figure's file, {scale},
///                             {x}, {y} and {weight} come from the face, and $sky, $skylight and $skyground are the
///                             colours of its place.
///   art/pictures/<path>.svg   A single picture.
///   art/clips/<name>.svg      A clip collection. Each top-level <svg id="Shine" .. viewBox=".." data-frames="24"
///                             data-rate="30" data-loop="true"> is a clip. The pivot is at 0, 0 of its drawing. Moving
///                             parts use formulas with {frame}, which counts from 0, and {time}, from 0 to 1.
///                             data-fine="1.5" on the root: the large pictures have 1.5 times the size, like those of
///                             figures, instead of 2.
///
/// All of them can contain the game's figures: see WithFigures.h.
namespace fs = std::filesystem;

namespace bake {
namespace {

/// Large pictures are painted in bands of this height, in parallel. BAND_OVERLAP is the number of rows around a band
/// that are painted, too, because soft shadows reach into the band from there. Both are in pixels at 2x.
constexpr int BAND_HEIGHT = 384, BAND_OVERLAP = 96;

/// The size of an <svg> in pixels at 1x, and the part of its drawing that it shows: the upper left corner, and the
/// scale.
struct View {
    int width, height;
    double left, top, scale;
};

/// Reads an attribute that contains `count` numbers, separated by blanks. Throws a SourceError if it contains anything
/// else.
std::vector<double> ReadNumbers(const Drawing& drawing, pugi::xml_node node, const char* attribute, std::size_t count) {
    std::istringstream words(drawing.Text(node, attribute));
    std::vector<double> numbers;
    for (double number; words >> number;) numbers.push_back(number);
    if (!words.eof() || numbers.size() != count) {
        throw drawing.ErrorAt(
            node, std::string(attribute) + " needs " + std::to_string(count) + " numbers, separated by blanks");
    }
    return numbers;
}

/// Reads the size of an <svg> and the part of its drawing that it shows.
View ReadView(const Drawing& drawing, pugi::xml_node svg) {
    const double width = drawing.Number(svg, "width"), height = drawing.Number(svg, "height");
    if (width < 1 || height < 1 || width != std::floor(width) || height != std::floor(height)) {
        throw drawing.ErrorAt(svg, "width and height are whole pixels");
    }
    View view{int(width), int(height), 0, 0, 1};
    if (svg.attribute("viewBox")) {
        const auto box = ReadNumbers(drawing, svg, "viewBox", 4);
        view.left = box[0], view.top = box[1], view.scale = width / box[2];
        if (std::abs(box[3] * view.scale - height) > 0.01)
            throw drawing.ErrorAt(svg, "the viewBox has other proportions than width and height");
    }
    return view;
}

/// A drawing with all that is needed to convert it to plain SVG.
struct DrawingSource {
    Folders folders;
    std::shared_ptr<FigureInserter> figureInserter;
    Drawing drawing;
};

/// The content of an <svg> as plain SVG, ready to be painted.
struct Sketch {
    View view;
    std::string elements;
};

/// Converts the content of an <svg> to plain SVG, including the figures in it.
Sketch ReadSketch(const DrawingSource& source, pugi::xml_node svg, const NamedValues& values = {}) {
    try {
        return {ReadView(source.drawing, svg),
                source.figureInserter->ReplaceFigureElements(source.drawing.ChildrenToSvg(svg, values))};
    } catch (const std::invalid_argument& error) {
        throw source.drawing.ErrorAt(svg, error.what());
    }
}

/// Returns an empty picture with the size of a sketch at 2x.
Picture BlankPicture(const Sketch& sketch) { return {2 * sketch.view.width, 2 * sketch.view.height}; }

/// Paints all sketches at 2x, in parallel. Large ones are split into bands. The pictures of empty sketches stay blank.
std::vector<Picture> PaintSketches(const std::vector<Sketch>& sketches) {
    struct Band {
        std::size_t pictureIndex;
        int top, bottom;
    };
    std::vector<Picture> pictures;
    std::vector<Band> bands;
    pictures.reserve(sketches.size());
    for (auto& sketch : sketches) {
        const int height = sketch.elements.empty() ? 0 : 2 * sketch.view.height;
        for (int top = 0; top < height; top += BAND_HEIGHT) {
            bands.push_back({pictures.size(), top, std::min(top + BAND_HEIGHT, height)});
        }
        pictures.push_back(BlankPicture(sketch));
    }
    RunInParallel(bands.size(), [&](std::size_t i) {
        const Band& band = bands[i];
        const auto& [view, elements] = sketches[band.pictureIndex];
        Picture& picture = pictures[band.pictureIndex];
        const int paintedTop = std::max(0, band.top - BAND_OVERLAP),
                  paintedBottom = std::min(picture.Height(), band.bottom + BAND_OVERLAP);
        Picture painted(picture.Width(), paintedBottom - paintedTop);
        painted.Draw(elements, 2 * view.scale, view.left, view.top + paintedTop / (2 * view.scale));
        for (int y = band.top; y < band.bottom; y++) {
            std::copy_n(painted.Row(y - paintedTop), picture.Width(), picture.Row(y));
        }
    });
    return pictures;
}

/// An <svg> that is a sprite or a clip, with its name and the values that it can use.
struct NamedSvg {
    pugi::xml_node svg;
    std::string name;
    NamedValues values;
};

/// Returns the sprites or clips of a drawing, which are its top-level <svg> elements. Those in an <each> are repeated
/// for each portrait. Adds their names to `names`. Throws a SourceError if a name is taken already.
std::vector<NamedSvg> ReadNamedSvgs(const DrawingSource& source, std::set<std::string>& names) {
    const Drawing& drawing = source.drawing;
    std::vector<NamedSvg> items;
    const auto add = [&](pugi::xml_node svg, const NamedValues& values) {
        const std::string name = drawing.ResolveValues(svg, drawing.Text(svg, "id"), values);
        if (!names.insert(name).second) throw drawing.ErrorAt(svg, "a second \"" + name + "\"");
        items.push_back({svg, name, values});
    };
    for (auto node : drawing.Root().children()) {
        if (std::string_view(node.name()) == "svg") add(node, {});
        if (std::string_view(node.name()) != "each") continue;
        for (auto& face : ReadFaces(source.folders, drawing.Text(node, "of") == "units"))
            for (auto svg : node.children("svg")) add(svg, face);
    }
    return items;
}

/// Reads the borders that keep their size when a sprite is stretched: left, top, right, bottom. They are optional.
std::optional<std::array<int, 4>> ReadSlice(const Drawing& drawing, pugi::xml_node svg) {
    if (!svg.attribute("data-slice")) return {};
    const auto borders = ReadNumbers(drawing, svg, "data-slice", 4);
    const View view = ReadView(drawing, svg);
    if (borders[0] + borders[2] > view.width || borders[1] + borders[3] > view.height) {
        throw drawing.ErrorAt(svg, "the borders of data-slice are larger than the sprite");
    }
    return std::array{int(borders[0]), int(borders[1]), int(borders[2]), int(borders[3])};
}

/// Returns an atlas and the drawings whose sprites it includes with <put>.
std::vector<DrawingSource> IncludedSources(const DrawingSource& source) {
    std::vector<DrawingSource> parts = {source};
    for (auto put : source.drawing.Root().children("put")) {
        parts.push_back(
            {source.folders, source.figureInserter, Drawing(source.folders, source.drawing.Text(put, "from"))});
    }
    return parts;
}

/// A sheet that has not been painted yet: its frames with blank pictures or none, a sketch for each frame, and the page
/// on which each frame will be. By default, the whole sheet counts as one page.
struct SheetDesign {
    Sheet sheet;
    std::vector<Sketch> sketches;
    std::vector<int> pageOfFrame = std::vector<int>(sketches.size());
};

/// Returns a text for each page that changes whenever the picture of the page changes. Each text contains the sizes of
/// all sprites, because they decide where the sprites are placed.
std::vector<std::string> DescribePages(const SheetDesign& design) {
    std::ostringstream text;
    text << design.sheet.highResolutionScale;
    for (auto& clip : design.sheet.clips) {
        text << '\n' << clip.name << ' ' << clip.frameRate << ' ' << clip.isLoop << ' ' << clip.frames.size();
    }
    for (auto& frame : design.sheet.frames) {
        text << '\n' << frame.name << ' ' << frame.page;
        for (int border : frame.slice.value_or(std::array<int, 4>{})) text << ' ' << border;
    }
    for (auto& [view, elements] : design.sketches) {
        text << '\n' << view.width << ' ' << view.height << ' ' << view.left << ' ' << view.top << ' ' << view.scale;
    }
    std::vector<std::string> texts = {text.str()};
    for (std::size_t i = 0; i < design.pageOfFrame.size(); i++) {
        const std::size_t page = design.pageOfFrame[i];
        if (texts.size() <= page) texts.resize(page + 1, text.str());
        texts[page] += '\n' + std::to_string(i) + design.sketches[i].elements;
    }
    return texts;
}

/// Reads an atlas: its own sprites, those of the drawings that it includes, and the page for each of them.
SheetDesign DesignAtlas(const DrawingSource& source, const std::string& name) {
    Sheet sheet{name, {}, {}};
    const std::vector<DrawingSource> parts = IncludedSources(source);
    std::vector<std::pair<const DrawingSource*, NamedSvg>> items;
    std::set<std::string> names;
    for (auto& part : parts) {
        for (auto& item : ReadNamedSvgs(part, names)) {
            const std::string page =
                part.drawing.ResolveValues(item.svg, item.svg.attribute("data-page").value(), item.values);
            sheet.frames.push_back({item.name, {}, {}, ReadSlice(part.drawing, item.svg), page});
            items.emplace_back(&part, std::move(item));
        }
    }
    std::vector<Sketch> sketches(items.size());
    RunInParallel(items.size(), [&](std::size_t i) {  // in parallel, because calculating a figure's pose takes time
        auto& [part, item] = items[i];
        sketches[i] = ReadSketch(*part, item.svg, item.values);
        sheet.frames[i].picture = BlankPicture(sketches[i]);
    });
    const auto pages = PageIndices(sheet);
    return {std::move(sheet), std::move(sketches), pages};
}

/// Reads a collection of clips. Its drawing is converted once for each frame, with the frame's number and time as
/// values.
SheetDesign DesignClips(const DrawingSource& source, const std::string& collection) {
    const Drawing& drawing = source.drawing;
    Sheet sheet{collection, {}, {}, drawing.Number(drawing.Root(), "data-fine", 2)};
    std::vector<std::pair<pugi::xml_node, NamedValues>> frameValues;
    std::set<std::string> names;
    for (auto& [svg, name, values] : ReadNamedSvgs(source, names)) {
        const View view = ReadView(drawing, svg);
        const int frameCount = int(drawing.Number(svg, "data-frames", 1));
        Clip clip{name, drawing.Number(svg, "data-rate", 24), svg.attribute("data-loop").as_bool(), {}, {}};
        for (int i = 0; i < frameCount; i++) {
            frameValues.emplace_back(svg,
                                     NamedValues{{"frame", std::to_string(i)},
                                                 {"time", std::to_string(double(i) / std::max(1, frameCount - 1))}});
            clip.frames.push_back(int(sheet.frames.size()));
            sheet.frames.push_back({frameCount == 1 ? clip.name : clip.name + " " + std::to_string(i),
                                    {},
                                    {int(2 * view.left * view.scale), int(2 * view.top * view.scale)},
                                    {}});
        }
        sheet.clips.push_back(std::move(clip));
    }
    std::vector<Sketch> sketches(frameValues.size());
    RunInParallel(frameValues.size(), [&](std::size_t i) {
        sketches[i] = ReadSketch(source, frameValues[i].first, frameValues[i].second);
    });
    return {std::move(sheet), std::move(sketches)};
}

SheetDesign DesignPicture(const DrawingSource& source, const std::string&) {
    return {{}, {ReadSketch(source, source.drawing.Root())}};
}

/// Paints a sheet and writes its files. Pages that are false in `pagesToPaint` need not be painted.
void PaintSheet(SheetDesign design, const fs::path& basePath, const std::vector<bool>& pagesToPaint) {
    Sheet& sheet = design.sheet;
    for (std::size_t i = 0; i < design.pageOfFrame.size(); i++) {
        if (!pagesToPaint[design.pageOfFrame[i]]) design.sketches[i].elements.clear();
    }
    auto pictures = PaintSketches(design.sketches);
    for (std::size_t i = 0; i < pictures.size(); i++) {
        sheet.frames[i].picture = std::move(pictures[i]);
        if (!sheet.clips.empty()) TrimToVisible(sheet.frames[i], sheet.highResolutionScale == 2 ? 2 : 4);
    }
    WriteSheet(std::move(sheet), basePath, pagesToPaint);
}

void PaintPicture(const SheetDesign& design, const fs::path& basePath, const std::vector<bool>&) {
    WritePicture(PaintSketches(design.sketches).front(), basePath);
}

/// Creates the draft of a job. `paint` receives the design, the path of the output without its extension, and the pages
/// to paint.
template <class Paint>
Draft CreateDraft(SheetDesign design, const fs::path& basePath, Paint paint) {
    const auto sharedDesign = std::make_shared<SheetDesign>(std::move(design));
    return {DescribePages(*sharedDesign),
            [=](auto& pagesToPaint) { paint(std::move(*sharedDesign), basePath, pagesToPaint); }};
}

/// Each enemy has these pictures, for example "Sprites/Collection/Enemy/Enemy_DireWolf". An enemy without a drawing of
/// its own gets them from the drawing given here, which shows its portrait.
constexpr std::pair<const char*, const char*> ENEMY_PICTURES[] = {
    {"Sprites/Collection/Enemy/Enemy_", "classes/Page.svg"}, {"Sprites/Tutorials/tut_", "classes/Notice.svg"}};

/// Returns the jobs for the pictures that exist for each enemy. Leaves out pictures that have a drawing of their own.
std::vector<Job> EnemyPictureJobs(const Folders& folders, const std::shared_ptr<FigureInserter>& figureInserter,
                                  DrawingInputs& inputsOf) {
    std::vector<Job> jobs;
    std::vector<NamedValues> faces;
    try {
        faces = ReadFaces(folders, /*ofUnits=*/false);
    } catch (const SourceError&) {  // reported when the atlases are baked
    }
    for (auto& [path, sourceFile] : ENEMY_PICTURES) {
        if (!fs::exists(folders.content / "art" / sourceFile)) continue;
        for (auto& face : faces) {
            const std::string picture = path + face.at("name");
            if (fs::exists(folders.content / "art" / "pictures" / (picture + ".svg"))) continue;
            std::string values;
            for (auto& [name, value] : face) values += name + "=" + value + " ";
            auto inputs = inputsOf(sourceFile);
            for (auto& input : inputsOf(face.at("figure"))) inputs.push_back(input);
            const fs::path basePath = folders.out / picture;
            jobs.push_back({picture, inputs, PictureFiles(basePath), values, {}, [=, source = std::string(sourceFile)] {
                                const DrawingSource drawingSource{folders, figureInserter, Drawing(folders, source)};
                                return CreateDraft(
                                    {{}, {ReadSketch(drawingSource, drawingSource.drawing.Root(), face)}}, basePath,
                                    PaintPicture);
                            }});
        }
    }
    return jobs;
}

}  // namespace

/// Returns the jobs for all pictures of the interface.
std::vector<Job> InterfaceJobs(const Folders& folders) {
    const fs::path art = folders.content / "art";
    const auto figureInserter = std::make_shared<FigureInserter>(folders);
    DrawingInputs inputsOf(folders);
    std::vector<Job> jobs;
    // Adds a job for each drawing in a folder. `readDesign` reads the drawing, and `paint` paints what it returns.
    auto addJobs = [&](const char* sourceFolder, const fs::path& outputFolder, auto outputFiles, auto readDesign,
                       auto paint) {
        for (auto& file : FilesBelow(art / sourceFolder, ".svg")) {
            const fs::path source = file.lexically_relative(art);
            const fs::path path = outputFolder / source.lexically_relative(sourceFolder).replace_extension();
            const fs::path basePath = folders.out / path;
            jobs.push_back({source.generic_string(), inputsOf(source), outputFiles(basePath), "", {}, [=] {
                                const DrawingSource drawingSource{folders, figureInserter, Drawing(folders, source)};
                                return CreateDraft(readDesign(drawingSource, basePath.filename().string()), basePath,
                                                   paint);
                            }});
        }
    };
    addJobs("atlases", "", AtlasFiles, DesignAtlas, PaintSheet);
    addJobs("pictures", "", PictureFiles, DesignPicture, PaintPicture);
    addJobs("clips", "Collections", FigureFiles, DesignClips, PaintSheet);
    for (auto& job : EnemyPictureJobs(folders, figureInserter, inputsOf)) jobs.push_back(std::move(job));
    return jobs;
}

}  // namespace bake
