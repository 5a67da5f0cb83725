#include "engine/draw/Collection.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "engine/data/Log.h"
#include "engine/data/Resources.h"
#include "engine/data/Workers.h"
#include "engine/draw/ArtResolution.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Drawable.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Pool.h"
#include "engine/scene/Scene.h"

namespace {
constexpr std::string_view FIGURE_FOLDER = "Collections/";
constexpr std::string_view HD_SUFFIX = "_HD", GROUND_FOLDER = "Grounds/";
// How much wider and higher HD pictures are than in SD. Grounds are as detailed as the figures on them.
constexpr float HD_SCALE = 2, HD_GROUND_SCALE = 1.5f;
constexpr float CUT_INSET_PIXELS = 0.2f;  // with less a seam is visible, with more the two sides do not fit together
// A third of the memory is reserved for figures that the player chooses later.
constexpr int RESERVED_MEMORY_DIVISOR = 3;
// When a postponed figure appears, other figures have been unloaded. That frees a fifth of the memory that it needs.
constexpr int FREED_MEMORY_DIVISOR = 5;

std::vector<std::shared_ptr<Collection>>& KnownCollections() {
    static std::vector<std::shared_ptr<Collection>> known;
    return known;
}

/// Files whose absence has already been reported.
std::set<std::string>& ReportedMissingFiles() {
    static std::set<std::string> paths;
    return paths;
}

/// Starts to load a page: an image file in the folder of the collection. Returns null if there is no such file, which
/// is reported only once.
std::shared_ptr<Texture> LoadPage(const std::string& collectionPath, const std::string& pageFile) {
    const std::string folder = collectionPath.substr(0, collectionPath.rfind('/') + 1);
    // `Texture::Load` adds the file's ending itself, and "_HD" before it if only the HD file exists.
    const std::string path = folder + pageFile.substr(0, pageFile.rfind('.'));
    if (ReportedMissingFiles().contains(path)) return nullptr;
    std::shared_ptr<Texture> page = Texture::Load(path);
    if (page)
        page->StartLoading();
    else
        ReportedMissingFiles().insert(path);
    return page;
}

/// Collections that worker threads are reading, by path.
std::map<std::string, std::future<std::shared_ptr<Collection>>, std::less<>>& CollectionsBeingRead() {
    static std::map<std::string, std::future<std::shared_ptr<Collection>>, std::less<>> collections;
    return collections;
}

/// Collections that `Preload` keeps in memory.
std::vector<std::shared_ptr<Collection>>& PreloadedCollections() {
    static std::vector<std::shared_ptr<Collection>> collections;
    return collections;
}

/// Paths of the figures whose textures `Preload` has postponed.
std::set<std::string, std::less<>>& PostponedFigures() {
    static std::set<std::string, std::less<>> paths;
    return paths;
}

/// Paths of the figures that use their SD version, because there is not enough memory for HD.
std::set<std::string, std::less<>>& FiguresWithoutHd() {
    static std::set<std::string, std::less<>> paths;
    return paths;
}

std::string CollectionPath(std::string_view name) {
    return std::string(name.find('/') == name.npos ? FIGURE_FOLDER : "") + std::string(name);
}

/// Returns the path of the version to show: `path` itself for SD, or the path of the HD version.
std::string HdOrSdPath(const std::string& path) {
    const std::string hdPath = path + std::string(HD_SUFFIX);
    return Screen::UsesHdArt() && !FiguresWithoutHd().contains(path) && Resources::Has(hdPath) ? hdPath : path;
}

/// Some pictures are cut into parts, which lie at different places of a page, a large image file. Reads where one part
/// is on its page, and where it belongs in the picture. `pictureSize` is the size of the whole picture in the file, in
/// pixels. `shrinkFactor` is below 1 if the page is shrunk while it is loaded.
Picture::Part ReadPart(const nlohmann::json& json, vec2 pictureSize, float shrinkFactor) {
    const auto [page, xOnPage, yOnPage, width, height, xInPicture, yInPicture] = json.get<std::array<float, 7>>();
    const vec2 size(width, height);
    const vec2 beginInPicture(xInPicture, yInPicture), endInPicture = beginInPicture + size;
    vec2 beginOnPage = vec2(xOnPage, yOnPage) * shrinkFactor, endOnPage = beginOnPage + size * shrinkFactor;

    // When a page is shrunk, the pixels at the edges of a part mix with the pixels beside the part. Where the picture
    // was cut, this would be visible as a line. So leave out a little on each side that is not an edge of the picture.
    const bool isPageShrunk = shrinkFactor < 1;
    if (isPageShrunk) {
        if (beginInPicture.x > 0) beginOnPage.x += CUT_INSET_PIXELS;
        if (beginInPicture.y > 0) beginOnPage.y += CUT_INSET_PIXELS;
        if (endInPicture.x < pictureSize.x) endOnPage.x -= CUT_INSET_PIXELS;
        if (endInPicture.y < pictureSize.y) endOnPage.y -= CUT_INSET_PIXELS;
    }

    const vec2 sizeOnPage = endOnPage - beginOnPage;
    return {.page = static_cast<int>(page),
            .area = {beginOnPage.x, beginOnPage.y, sizeOnPage.x, sizeOnPage.y},
            .from = beginInPicture * shrinkFactor,
            .to = endInPicture * shrinkFactor};
}

/// Reads where a picture is on its page. `shrinkFactor` is below 1 if pictures are shrunk while they are loaded.
Picture ReadPicture(const nlohmann::json& json, float shrinkFactor) {
    Picture picture;
    picture.name = json.at("name");
    picture.page = json.value("page", 0);
    const auto scaled = [&](const char* key) { return json.at(key).get<float>() * shrinkFactor; };
    if (const auto parts = json.find("parts"); parts != json.end()) {
        picture.area = {0, 0, scaled("w"), scaled("h")};
        const vec2 pictureSize(json["w"].get<float>(), json["h"].get<float>());
        for (const auto& part : *parts) picture.parts.push_back(ReadPart(part, pictureSize, shrinkFactor));
    } else {
        picture.area = {scaled("x"), scaled("y"), scaled("w"), scaled("h")};
    }
    // From the pivot of the picture to its upper left corner.
    picture.corner = vec2(json.value("ox", 0.0f), json.value("oy", 0.0f)) * shrinkFactor;
    // The widths of the borders that keep their size when the picture is stretched. They need no `shrinkFactor`,
    // because only pictures of the interface have such borders, and these pictures are never shrunk.
    if (json.contains("slice")) picture.slice = json["slice"].get<std::array<float, 4>>();
    return picture;
}

/// Reads an animation and its events, such as the moment of a hit. Throws if the animation cannot be played.
Clip ReadClip(const nlohmann::json& json, std::size_t pictureCount) {
    Clip clip;
    clip.name = json.at("name");
    clip.framesPerSecond = json.at("rate");
    clip.loop = json.value("loop", false);
    clip.frames = json.at("frames").get<std::vector<int>>();
    for (const int frame : clip.frames)
        if (frame < 0 || static_cast<std::size_t>(frame) >= pictureCount)
            throw std::runtime_error("clip \"" + clip.name + "\" has a frame without a picture");
    if (clip.frames.empty() || clip.framesPerSecond <= 0)
        throw std::runtime_error("clip \"" + clip.name + "\" has no frames or no speed");
    for (const auto& event : json.value("events", nlohmann::json::array()))
        clip.events.push_back({event.at("frame"), event.value("text", "")});
    return clip;
}
}  // namespace

const std::string* Clip::EventText(int frame) const {
    for (const Event& event : events)
        if (event.frame == frame) return &event.text;
    return nullptr;
}

/// Returns a collection, such as all pictures of a character. Chooses between its versions with high resolution (HD)
/// and low resolution (SD). Also starts to load the image files, unless the character appears only later in the battle.
std::shared_ptr<Collection> Collection::LoadByName(std::string_view name) {
    const std::string path = CollectionPath(name);
    std::shared_ptr<Collection> collection = Load(HdOrSdPath(path));
    if (!collection || collection->HasTextures()) return collection;

    // `PostponedFigures` lists the characters that appear later. `StartLoading` removes a character from the list
    // shortly before it appears, and calls this function again.
    const bool appearsLater = PostponedFigures().contains(path);
    if (appearsLater) return collection;

    collection->LoadTextures();
    onLoadingStarted(collection->name_);
    return collection;
}

std::shared_ptr<Collection> Collection::Find(const std::vector<std::shared_ptr<Collection>>& collections,
                                             std::string_view path) {
    const auto found = std::find_if(collections.begin(), collections.end(),
                                    [path](const auto& collection) { return collection->path_ == path; });
    return found == collections.end() ? nullptr : *found;
}

/// Returns the collection of pictures at this path. If the collection is not in memory yet, reads its description, but
/// not the pictures themselves. Returns null and logs an error if that fails.
std::shared_ptr<Collection> Collection::Load(std::string_view path) {
    if (std::shared_ptr<Collection> known = Find(KnownCollections(), path)) return known;

    auto collection = std::make_shared<Collection>();
    const std::string sourcePath = ArtResolution::SourcePath(path);  // another path if only HD files exist
    collection->path_ = path;
    collection->scale_ = ArtResolution::ScaleInMemory(path);  // below 1 if the pictures are shrunk when they are loaded
    try {
        if (auto beingRead = CollectionsBeingRead().extract(collection->path_)) {
            // A worker thread has already begun to read the description. Wait until the thread has created the
            // collection.
            std::future<std::shared_ptr<Collection>>& result = beingRead.mapped();
            collection = result.get();
        } else if (const std::optional<std::string> text = Resources::Text(sourcePath + ".json")) {
            // The usual case: a JSON file describes the collection.
            collection->ReadDescription(*text);
        } else if (!Resources::PathOf(sourcePath + ".png").empty()) {
            // There is only an image file. The whole image is the only picture of the collection.
            collection->LoadSinglePicture();
        } else {
            // There is no file at all. Log this only once for each path.
            const bool isFirstTime = ReportedMissingFiles().emplace(path).second;
            if (!isFirstTime) return nullptr;
            throw std::runtime_error("there is no such file");
        }
    } catch (const std::exception& error) {
        Log::Error("The pictures \"{}\" cannot be shown: {}", path, error.what());
        return nullptr;
    }
    KnownCollections().push_back(collection);
    return collection;
}

/// Reads the JSON text that describes a collection: its pages, which are large image files, the pictures on them, and
/// the clips (animations). Throws if the text contains mistakes.
///
/// A collection can have a version with high resolution, HD, and one with low resolution, SD. If there are only HD
/// files, the SD version uses the same files, and shrinks the pages while they are loaded.
void Collection::ReadDescription(const std::string& text) {
    const nlohmann::json json = nlohmann::json::parse(text);
    name_ = json.at("name");

    // The caller has set `scale_` to the factor by which the pages are shrunk. From now on, `scale_` is the resolution
    // of the pictures in memory. Example: HD files with the resolution 1.5, shrunk to 2/3, have the SD resolution 1.
    const float shrinkFactor = scale_;
    const float resolutionOfFiles = json.value("scale", 1.0f);
    scale_ = shrinkFactor * resolutionOfFiles;

    // The text names the image files, such as "Knight_HD.png". `Texture::Load` shrinks this file if it is asked for
    // "Knight", but not if it is asked for "Knight_HD". So the SD version needs the names without "_HD".
    pageFiles_ = json.at("pages").get<std::vector<std::string>>();
    const bool isSdVersion = !path_.ends_with(HD_SUFFIX);
    if (isSdVersion) {
        for (std::string& file : pageFiles_) {
            const std::size_t suffixStart = file.rfind(HD_SUFFIX);
            if (suffixStart != file.npos) file.erase(suffixStart, HD_SUFFIX.size());
        }
    }

    const auto isPageMissing = [this](int page) {
        return page < 0 || static_cast<std::size_t>(page) >= pageFiles_.size();
    };
    for (const auto& pictureInFile : json.at("frames")) {
        Picture picture = ReadPicture(pictureInFile, shrinkFactor);
        if (isPageMissing(picture.page) || std::ranges::any_of(picture.parts, isPageMissing, &Picture::Part::page))
            throw std::runtime_error("picture \"" + picture.name + "\" has no page");
        pictureIndices_.emplace(picture.name, static_cast<int>(pictures_.size()));
        pictures_.push_back(std::move(picture));
    }

    for (const auto& clip : json.value("clips", nlohmann::json::array()))
        clips_.push_back(ReadClip(clip, pictures_.size()));
}

/// Fills this collection with the only picture that its image file contains. The pivot of the picture is in its middle.
void Collection::LoadSinglePicture() {
    name_ = path_.substr(path_.rfind('/') + 1);
    pageFiles_ = {name_ + ".png"};
    if (path_.ends_with(HD_SUFFIX)) name_.resize(name_.size() - HD_SUFFIX.size());  // "Sky_HD" becomes "Sky"

    // Calculate how large the loaded picture is, compared with SD. If the SD version has no file, it is made from
    // the HD file, which is shrunk while it is loaded.
    const float shrinkFactor = scale_;  // until now, `scale_` contains only this factor
    const bool isHdFile = ArtResolution::SourcePath(path_).ends_with(HD_SUFFIX);
    const float hdScale = path_.starts_with(GROUND_FOLDER) ? HD_GROUND_SCALE : HD_SCALE;
    const float fileScale = isHdFile ? hdScale : 1;
    scale_ = shrinkFactor * fileScale;

    const std::shared_ptr<Texture> page = Texture::Load(path_);  // needed now for its size
    if (!page) throw std::runtime_error("the file is no picture");
    const vec2 size(page->Width(), page->Height());
    pictureIndices_.emplace(name_, 0);
    pictures_.push_back(
        {.name = name_, .area = {0, 0, size.x, size.y}, .parts = {}, .corner = size * -0.5f, .slice = {}});
}

const std::vector<std::shared_ptr<Collection>>& Collection::All() { return KnownCollections(); }

int Collection::IndexOf(std::string_view picture) const {
    const auto found = pictureIndices_.find(std::string(picture));
    return found == pictureIndices_.end() ? -1 : found->second;
}

const Picture* Collection::Find(std::string_view picture) const {
    const int index = IndexOf(picture);
    return index < 0 ? nullptr : &pictures_[index];
}

const Clip* Collection::FindClip(std::string_view name) const {
    for (const Clip& clip : clips_)
        if (clip.name == name) return &clip;
    return nullptr;
}

void Collection::LoadTextures() {
    for (const std::string& file : pageFiles_) pages_.push_back(LoadPage(path_, file));
}

/// Returns a page, which is a texture with many pictures. Starts to load it if necessary.
Texture* Collection::Page(int pageIndex) {
    if (pageIndex < 0 || static_cast<std::size_t>(pageIndex) >= pageFiles_.size()) return nullptr;
    // A figure, which is the drawn picture of a character, needs all its pages at once. Of other collections, load only
    // this page.
    const bool isUnloadedFigure = pages_.empty() && path_.starts_with(FIGURE_FOLDER);
    if (isUnloadedFigure) {
        LoadTextures();
        onLoadingStarted(name_);
    }
    pages_.resize(pageFiles_.size());
    if (!pages_[pageIndex]) pages_[pageIndex] = LoadPage(path_, pageFiles_[pageIndex]);
    return pages_[pageIndex].get();
}

/// Draws a picture, or all parts into which it was cut. `corner` is its upper left corner on the canvas. `right` and
/// `down` are the steps on the canvas from one pixel of the picture to the next.
void Collection::Draw(const Picture& picture, Canvas& canvas, vec2 corner, vec2 right, vec2 down, std::uint32_t color,
                      Blend blend) {
    const auto drawPart = [&](int pageIndex, const Rect& area, vec2 from, vec2 to) {
        Texture* page = Page(pageIndex);
        if (!page) return;
        // Each corner is calculated from its place in the whole picture. So neighbouring parts get exactly the same
        // corners, and there is no gap between them.
        const auto onCanvas = [&](float x, float y) { return corner + right * x + down * y; };
        canvas.DrawQuad(
            page, {onCanvas(from.x, from.y), onCanvas(to.x, from.y), onCanvas(to.x, to.y), onCanvas(from.x, to.y)},
            area, color, blend);
    };
    if (picture.parts.empty())
        drawPart(picture.page, picture.area, vec2(0), vec2(picture.area.width, picture.area.height));
    for (const Picture::Part& part : picture.parts) drawPart(part.page, part.area, part.from, part.to);
}

/// Returns whether something is visible at a pixel of a picture. If the picture was cut, nothing is visible between its
/// parts.
bool Collection::IsSeenAt(const Picture& picture, vec2 pixel) {
    const auto isPartSeen = [&](int pageIndex, const Rect& area, vec2 from) {
        Texture* page = Page(pageIndex);
        return !page || page->IsSeenAt(vec2(area.x, area.y) + pixel - from);  // a page without a file counts as visible
    };
    if (picture.parts.empty()) return isPartSeen(picture.page, picture.area, vec2(0));
    for (const Picture::Part& part : picture.parts) {
        const bool isInPart =
            glm::all(glm::greaterThanEqual(pixel, part.from)) && glm::all(glm::lessThan(pixel, part.to));
        if (isInPart) return isPartSeen(part.page, part.area, part.from);
    }
    return false;
}

/// Returns how much memory all pages of the collection take. Calculates the size of each page from the pictures on it,
/// so that no page must be loaded.
std::size_t Collection::SizeInBytes() const {
    std::vector<vec2> pageSizes(pageFiles_.size(), vec2(0));
    const auto extendPage = [&pageSizes](int pageIndex, const Rect& area) {
        pageSizes.at(pageIndex) = glm::max(pageSizes.at(pageIndex), vec2(area.x + area.width, area.y + area.height));
    };
    for (const Picture& picture : pictures_) {
        if (picture.parts.empty()) extendPage(picture.page, picture.area);
        for (const Picture::Part& part : picture.parts) extendPage(part.page, part.area);
    }
    std::size_t bytes = 0;
    // Each pixel takes 4 bytes.
    for (const vec2 pageSize : pageSizes) bytes += static_cast<std::size_t>(pageSize.x * pageSize.y) * 4;
    return bytes;
}

// ---- loading ahead

/// Loads the figures of a battle while a loading screen is shown. Of those in `postponedNames`, loads only the
/// descriptions.
Sequence Collection::Preload(std::vector<std::string> names, std::vector<std::string> postponedNames) {
    // Read the descriptions of the figures that are still missing.
    std::vector<std::string> paths;
    const auto startReading = [&paths](const std::string& name) {
        const std::string path = CollectionPath(name);
        const std::shared_ptr<Collection> preloaded = Find(PreloadedCollections(), HdOrSdPath(path));
        const bool isLoaded = preloaded && preloaded->HasTextures(), isInList = std::ranges::count(paths, path) > 0;
        if (isLoaded || isInList) return;
        paths.push_back(path);
        // Both versions, HD and SD: `ChooseVersions` compares their sizes.
        StartReading(HdOrSdPath(path));
        StartReading(path);
    };
    for (const std::string& name : names) startReading(name);
    const std::size_t loadedNowCount = paths.size();
    for (const std::string& name : postponedNames) startReading(name);
    co_await Screen::NextFrameWithoutDelay();

    // Choose between HD and SD, and start to load the textures, except those of postponed figures.
    for (std::size_t i = 0; i < paths.size(); ++i)
        if (i < loadedNowCount)
            PostponedFigures().erase(paths[i]);
        else
            PostponedFigures().insert(paths[i]);
    ChooseVersions(paths);
    std::vector<std::shared_ptr<Collection>> newCollections;
    for (const std::string& path : paths) {
        const std::shared_ptr<Collection> collection = LoadByName(path);
        if (!collection) continue;
        if (!Find(PreloadedCollections(), collection->path_)) PreloadedCollections().push_back(collection);
        newCollections.push_back(collection);
    }
    // Wait for one frame per figure, so that loading takes the same number of frames on every machine. The textures may
    // take twice as long, because nothing is drawn before the caller has created the figures.
    int frameCount = static_cast<int>(newCollections.size());
    for (const std::shared_ptr<Collection>& collection : newCollections)
        for (const std::shared_ptr<Texture>& page : collection->pages_)
            if (page) page->LoadWithDeadline(2 * frameCount);
    CollectionsBeingRead().clear();  // frees the versions that were read but not chosen
    for (; frameCount > 0; --frameCount) co_await Screen::NextFrameWithoutDelay();
}

/// Prepares the pictures of characters that will appear soon.
void Collection::StartLoading(const std::vector<std::string>& names) {
    for (const std::string& name : names) {
        const std::string path = CollectionPath(name);
        const bool wasPostponed = PostponedFigures().erase(path) > 0;
        if (wasPostponed) {
            LoadByName(path);  // starts to load the textures; `Preload` has only read the description
        } else if (!Find(KnownCollections(), HdOrSdPath(path))) {
            // Read the descriptions of HD and SD, because `Preload` compares their sizes before it chooses one.
            StartReading(HdOrSdPath(path));
            StartReading(path);
        }
    }
}

/// Starts to read the description of a collection in a worker thread. `Load` waits for the result.
void Collection::StartReading(const std::string& path) {
    const std::filesystem::path file = Resources::PathOf(ArtResolution::SourcePath(path) + ".json");
    const bool isReadAlready = CollectionsBeingRead().contains(path) || Find(KnownCollections(), path);
    if (file.empty() || isReadAlready) return;
    CollectionsBeingRead()[path] = Workers::Submit([path, file, shrinkFactor = ArtResolution::ScaleInMemory(path)] {
        std::ifstream stream(file, std::ios::binary);
        auto collection = std::make_shared<Collection>();
        collection->path_ = path;
        collection->scale_ = shrinkFactor;
        collection->ReadDescription({std::istreambuf_iterator<char>(stream), {}});
        return collection;
    });
}

/// Chooses HD or SD for each figure. Adds up the memory that all figures need in HD. If it is too much, the largest
/// ones use SD.
void Collection::ChooseVersions(const std::vector<std::string>& paths) {
    // The first call reserves memory for the figures that the player chooses afterwards.
    const bool isFirstCall = PreloadedCollections().empty();
    std::size_t bytes = isFirstCall ? Screen::FigureMemoryLimitInBytes() / RESERVED_MEMORY_DIVISOR : 0;

    // Figures that are in memory already.
    for (const auto& collection : PreloadedCollections())
        if (collection->HasTextures()) bytes += collection->SizeInBytes();
    // When a postponed figure appears, others have been unloaded. So only a part of its memory counts.
    const auto countedBytes = [](const std::string& path, std::size_t figureBytes) {
        return PostponedFigures().contains(path) ? figureBytes - figureBytes / FREED_MEMORY_DIVISOR : figureBytes;
    };
    for (const std::string& path : PostponedFigures())
        if (const auto waitingFigure = Find(KnownCollections(), HdOrSdPath(path));
            waitingFigure && std::ranges::count(paths, path) == 0)
            bytes += countedBytes(path, waitingFigure->SizeInBytes());

    // The new figures.
    std::vector<std::pair<std::size_t, std::string>> reducible;
    for (const std::string& path : paths) {
        const std::shared_ptr<Collection> chosen = Load(HdOrSdPath(path));
        if (!chosen) continue;
        bytes += countedBytes(path, chosen->SizeInBytes());
        const bool isHd = chosen->path_ != path;
        // The first figure keeps its HD version. At the start of a battle, this is the Summoner, who is always visible.
        const bool alwaysKeepsHd = path == paths.front() && paths.size() > 1;
        if (isHd && !alwaysKeepsHd) reducible.emplace_back(chosen->SizeInBytes(), path);
    }

    // Use SD for the largest ones until the rest fits.
    std::sort(reducible.rbegin(), reducible.rend());
    for (const auto& [hdBytes, path] : reducible) {
        if (bytes <= Screen::FigureMemoryLimitInBytes()) break;
        FiguresWithoutHd().insert(path);
        const std::shared_ptr<Collection> sdVersion = Load(path);
        bytes -= countedBytes(path, hdBytes - (sdVersion ? std::min(sdVersion->SizeInBytes(), hdBytes) : 0));
    }
    // Sprites that wait in pools load the chosen version when they are used again.
    for (const std::string& path : paths)
        for (const std::string& version : {path, path + std::string(HD_SUFFIX)})
            if (const std::shared_ptr<Collection> known = Find(KnownCollections(), version))
                known->isReplaced_ = version != HdOrSdPath(path);
}

void Collection::ReleasePreloaded() {
    PreloadedCollections().clear();
    PostponedFigures().clear();
    FiguresWithoutHd().clear();
}

/// Frees all collections that nothing uses. If a collection is used only by inactive objects or objects in a pool,
/// frees its textures.
void Collection::UnloadUnused() {
    std::map<const Collection*, long> inactiveUserCounts;
    for (const Drawable* drawable : Scene::All<Drawable>(Inactive::Include))
        if (Pool::IsInPool(drawable->object) || !drawable->object->ActiveWithParents())
            ++inactiveUserCounts[drawable->UsedCollection()];

    // `use_count` also counts the list `KnownCollections`, so it is 1 if nothing else uses the collection.
    std::erase_if(KnownCollections(), [](const auto& collection) { return collection.use_count() == 1; });
    for (const auto& collection : KnownCollections()) {
        const long userCount = collection.use_count() - 1;  // without the list
        const bool hasOnlyInactiveUsers = userCount == inactiveUserCounts[collection.get()];
        if (hasOnlyInactiveUsers) collection->UnloadTextures();
    }
}

void Collection::UnloadAll() {
    ReleasePreloaded();
    CollectionsBeingRead().clear();
    KnownCollections().clear();
    ReportedMissingFiles().clear();
    onLoadingStarted.Clear();
}
