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
#include "engine/draw/Canvas.h"
#include "engine/draw/Detail.h"
#include "engine/draw/Drawable.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Pool.h"
#include "engine/scene/Scene.h"

namespace {
constexpr std::string_view FIGURES = "Collections/";
constexpr std::string_view FINE = "_HD", GROUNDS = "Grounds/";
constexpr float SCALE_OF_FINE_GROUNDS = 1.5f;  // no finer than the figures on them; other pictures have 2
constexpr float INSIDE_OF_CUTS = 0.2f;  // with less a seam is visible, with more the two sides do not fit together
constexpr int LEFT_FOR_OTHERS = 3;      // a third of the room is kept for figures that are loaded later
constexpr int GONE_BY_THEN = 5;         // a fifth of a later figure's size is free again when it appears

std::vector<std::shared_ptr<Collection>>& KnownCollections() {
    static std::vector<std::shared_ptr<Collection>> known;
    return known;
}

/// Missing files that have already been reported.
std::set<std::string>& Missing() {
    static std::set<std::string> missing;
    return missing;
}

std::shared_ptr<Texture> LoadPage(const std::string& collection, const std::string& file) {
    const std::string path = collection.substr(0, collection.rfind('/') + 1) + file.substr(0, file.rfind('.'));
    if (Missing().contains(path)) return nullptr;
    std::shared_ptr<Texture> page = Texture::Load(path);
    if (page)
        page->Prepare();
    else
        Missing().insert(path);
    return page;
}

/// Collections that worker threads are reading, by path.
std::map<std::string, std::future<std::shared_ptr<Collection>>, std::less<>>& Coming() {
    static std::map<std::string, std::future<std::shared_ptr<Collection>>, std::less<>> coming;
    return coming;
}

/// Collections that `LoadAhead` keeps in memory.
std::vector<std::shared_ptr<Collection>>& Ahead() {
    static std::vector<std::shared_ptr<Collection>> ahead;
    return ahead;
}

/// Paths of the figures whose pictures are loaded later.
std::set<std::string, std::less<>>& Later() {
    static std::set<std::string, std::less<>> later;
    return later;
}

/// Paths of the figures that get plain pictures, because there is no room for the fine ones.
std::set<std::string, std::less<>>& Plain() {
    static std::set<std::string, std::less<>> plain;
    return plain;
}

std::string PathOf(std::string_view name) {
    return std::string(name.find('/') == name.npos ? FIGURES : "") + std::string(name);
}

/// Returns the path of the form to show, fine or plain.
std::string FormOf(const std::string& path) {
    const std::string fine = path + std::string(FINE);
    return Screen::WantsFineArt() && !Plain().contains(path) && Resources::Has(fine) ? fine : path;
}

/// Reads a part of a picture. `whole` is the size of that picture.
Picture::Part ReadPart(const nlohmann::json& from, vec2 whole, float detail) {
    const auto [page, x, y, width, height, left, top] = from.get<std::array<float, 7>>();
    const vec2 size(width, height), begin(left, top), end = begin + size;
    vec2 low = vec2(x, y) * detail, high = low + size * detail;
    // Next to a cut, the page contains one more pixel of the picture, so that the cut is invisible when the picture is
    // enlarged. On a shrunk page that is less than a pixel, so the part ends a little earlier.
    if (detail < 1) {
        low += INSIDE_OF_CUTS * vec2(glm::greaterThan(begin, vec2(0)));
        high -= INSIDE_OF_CUTS * vec2(glm::lessThan(end, whole));
    }
    return {static_cast<int>(page), {low.x, low.y, high.x - low.x, high.y - low.y}, begin * detail, end * detail};
}

Picture ReadPicture(const nlohmann::json& from, float detail) {
    Picture picture;
    picture.name = from.at("name");
    picture.page = from.value("page", 0);
    const auto kept = [&](const char* length) { return from.at(length).get<float>() * detail; };
    if (const auto parts = from.find("parts"); parts != from.end()) {
        picture.area = {0, 0, kept("w"), kept("h")};
        const vec2 whole(from["w"].get<float>(), from["h"].get<float>());
        for (const auto& part : *parts) picture.parts.push_back(ReadPart(part, whole, detail));
    } else {
        picture.area = {kept("x"), kept("y"), kept("w"), kept("h")};
    }
    picture.corner = vec2(from.value("ox", 0.0f), from.value("oy", 0.0f)) * detail;
    if (from.contains("slice")) picture.slice = from["slice"].get<std::array<float, 4>>();
    return picture;
}

Clip ReadClip(const nlohmann::json& from, std::size_t pictures) {
    Clip clip;
    clip.name = from.at("name");
    clip.rate = from.at("rate");
    clip.loop = from.value("loop", false);
    clip.frames = from.at("frames").get<std::vector<int>>();
    for (const int frame : clip.frames)
        if (frame < 0 || static_cast<std::size_t>(frame) >= pictures)
            throw std::runtime_error("clip \"" + clip.name + "\" has a frame without a picture");
    if (clip.frames.empty() || clip.rate <= 0) throw std::runtime_error("clip \"" + clip.name + "\" is empty");
    for (const auto& event : from.value("events", nlohmann::json::array()))
        clip.events.push_back({event.at("frame"), event.value("text", "")});
    return clip;
}
}  // namespace

const std::string* Clip::EventText(int frame) const {
    for (const Event& event : events)
        if (event.frame == frame) return &event.text;
    return nullptr;
}

std::shared_ptr<Collection> Collection::Named(std::string_view name) {
    const std::string path = PathOf(name);
    std::shared_ptr<Collection> collection = Load(FormOf(path));
    if (collection && !collection->HasTextures() && !Later().contains(path)) {
        collection->LoadTextures();
        onLoaded(collection->name_);
    }
    return collection;
}

std::shared_ptr<Collection> Collection::Find(const std::vector<std::shared_ptr<Collection>>& among,
                                             std::string_view path) {
    const auto found = std::find_if(among.begin(), among.end(), [path](const auto& it) { return it->path_ == path; });
    return found == among.end() ? nullptr : *found;
}

std::shared_ptr<Collection> Collection::Load(std::string_view path) {
    if (std::shared_ptr<Collection> known = Find(KnownCollections(), path)) return known;

    auto collection = std::make_shared<Collection>();
    const std::string source = Detail::SourceOf(path);
    collection->path_ = path;
    collection->scale_ = Detail::Of(path);
    try {
        if (auto coming = Coming().extract(collection->path_))
            collection = coming.mapped().get();
        else if (const std::optional<std::string> text = Resources::Text(source + ".json"))
            collection->Read(*text);
        else if (!Resources::File(source + ".png").empty())
            collection->TakePicture();
        else if (Missing().emplace(path).second)
            throw std::runtime_error("there is no such file");
        else
            return nullptr;
    } catch (const std::exception& error) {
        Log::Error("The pictures \"{}\" cannot be shown: {}", path, error.what());
        return nullptr;
    }
    KnownCollections().push_back(collection);
    return collection;
}

void Collection::Read(const std::string& text) {
    const nlohmann::json json = nlohmann::json::parse(text);
    name_ = json.at("name");
    const float detail = scale_;  // the fraction of the drawn size that is kept in memory
    scale_ *= json.value("scale", 1.0f);
    files_ = json.at("pages").get<std::vector<std::string>>();
    for (std::string& file : files_)  // the plain "Knight.png" may be made from "Knight_HD.png"
        if (const std::size_t fine = file.rfind(FINE); fine != file.npos && !path_.ends_with(FINE))
            file.erase(fine, FINE.size());
    for (const auto& frame : json.at("frames")) {
        Picture picture = ReadPicture(frame, detail);
        const auto isMissing = [this](int page) { return page < 0 || static_cast<std::size_t>(page) >= files_.size(); };
        if (isMissing(picture.page) || std::ranges::any_of(picture.parts, isMissing, &Picture::Part::page))
            throw std::runtime_error("picture \"" + picture.name + "\" has no page");
        byName_.emplace(picture.name, static_cast<int>(pictures_.size()));
        pictures_.push_back(std::move(picture));
    }
    for (const auto& clip : json.value("clips", nlohmann::json::array()))
        clips_.push_back(ReadClip(clip, pictures_.size()));
}

void Collection::TakePicture() {
    name_ = path_.substr(path_.rfind('/') + 1);
    files_ = {name_ + ".png"};
    if (path_.ends_with(FINE)) name_.resize(name_.size() - FINE.size());
    if (Detail::SourceOf(path_).ends_with(FINE)) scale_ *= path_.starts_with(GROUNDS) ? SCALE_OF_FINE_GROUNDS : 2;
    const std::shared_ptr<Texture> page = Texture::Load(path_);
    if (!page) throw std::runtime_error("the file is no picture");
    const vec2 size(page->Width(), page->Height());
    byName_.emplace(name_, 0);
    pictures_.push_back(
        {.name = name_, .area = {0, 0, size.x, size.y}, .parts = {}, .corner = size * -0.5f, .slice = {}});
}

const std::vector<std::shared_ptr<Collection>>& Collection::All() { return KnownCollections(); }

int Collection::IndexOf(std::string_view picture) const {
    const auto found = byName_.find(std::string(picture));
    return found == byName_.end() ? -1 : found->second;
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
    for (const std::string& file : files_) pages_.push_back(LoadPage(path_, file));
}

Texture* Collection::Page(int page) {
    if (page < 0 || static_cast<std::size_t>(page) >= files_.size()) return nullptr;
    if (pages_.empty() && path_.starts_with(FIGURES)) {
        LoadTextures();
        onLoaded(name_);
    }
    pages_.resize(files_.size());  // the pages of an atlas are loaded one by one
    if (!pages_[page]) pages_[page] = LoadPage(path_, files_[page]);
    return pages_[page].get();
}

void Collection::Draw(const Picture& picture, Canvas& canvas, vec2 corner, vec2 right, vec2 down, std::uint32_t color,
                      Blend blend) {
    const auto draw = [&](int number, const Rect& area, vec2 from, vec2 to) {
        Texture* page = Page(number);
        if (!page) return;
        // Neighbouring parts must have exactly the same corners, otherwise there is a gap between them.
        const auto at = [&](float x, float y) { return corner + right * x + down * y; };
        canvas.Quad(page, {at(from.x, from.y), at(to.x, from.y), at(to.x, to.y), at(from.x, to.y)}, area, color, blend);
    };
    if (picture.parts.empty()) draw(picture.page, picture.area, vec2(0), vec2(picture.area.width, picture.area.height));
    for (const Picture::Part& part : picture.parts) draw(part.page, part.area, part.from, part.to);
}

bool Collection::IsSeenAt(const Picture& picture, vec2 pixel) {
    const auto isSeen = [&](int number, const Rect& area, vec2 from) {
        Texture* page = Page(number);
        return !page || page->IsSeenAt(vec2(area.x, area.y) + pixel - from);
    };
    if (picture.parts.empty()) return isSeen(picture.page, picture.area, vec2(0));
    for (const Picture::Part& part : picture.parts)
        if (glm::all(glm::greaterThanEqual(pixel, part.from)) && glm::all(glm::lessThan(pixel, part.to)))
            return isSeen(part.page, part.area, part.from);
    return false;
}

std::size_t Collection::Size() const {
    std::vector<vec2> pages(files_.size(), vec2(0));
    const auto reach = [&pages](int number, const Rect& area) {
        pages.at(number) = glm::max(pages.at(number), vec2(area.x + area.width, area.y + area.height));
    };
    for (const Picture& picture : pictures_) {
        if (picture.parts.empty()) reach(picture.page, picture.area);
        for (const Picture::Part& part : picture.parts) reach(part.page, part.area);
    }
    std::size_t size = 0;
    for (const vec2 page : pages) size += static_cast<std::size_t>(page.x * page.y) * 4;
    return size;
}

// ---- loading ahead

Sequence Collection::LoadAhead(std::vector<std::string> names, std::vector<std::string> later) {
    std::vector<std::string> paths;
    const auto read = [&paths](const std::string& name) {
        const std::string path = PathOf(name);
        const std::shared_ptr<Collection> there = Find(Ahead(), FormOf(path));
        if ((there && there->HasTextures()) || std::find(paths.begin(), paths.end(), path) != paths.end()) return;
        paths.push_back(path);
        ReadAhead(FormOf(path));
        ReadAhead(path);
    };
    for (const std::string& name : names) read(name);
    const std::size_t now = paths.size();
    for (const std::string& name : later) read(name);
    co_await Screen::Hurry();

    for (std::size_t i = 0; i < paths.size(); ++i)
        if (i < now)
            Later().erase(paths[i]);
        else
            Later().insert(paths[i]);
    ChooseForms(paths);
    std::vector<std::shared_ptr<Collection>> coming;
    for (const std::string& path : paths) {
        const std::shared_ptr<Collection> collection = Named(path);
        if (!collection) continue;
        if (!Find(Ahead(), collection->path_)) Ahead().push_back(collection);
        coming.push_back(collection);
    }
    // The caller creates its copies after this sequence has ended, so the last pictures may arrive that much later.
    int frames = static_cast<int>(coming.size());
    for (const std::shared_ptr<Collection>& collection : coming)
        for (const std::shared_ptr<Texture>& page : collection->pages_)
            if (page) page->Expect(2 * frames);
    Coming().clear();  // frees the forms that were read but not chosen
    for (; frames > 0; --frames) co_await Screen::Hurry();
}

void Collection::Expect(const std::vector<std::string>& names) {
    for (const std::string& name : names) {
        const std::string path = PathOf(name);
        if (Later().erase(path) > 0) {
            Named(path);
        } else if (!Find(KnownCollections(), FormOf(path))) {
            ReadAhead(FormOf(path));
            ReadAhead(path);
        }
    }
}

void Collection::ReadAhead(const std::string& path) {
    const std::filesystem::path file = Resources::File(Detail::SourceOf(path) + ".json");
    if (file.empty() || Coming().contains(path) || Find(KnownCollections(), path)) return;
    Coming()[path] = Workers::Ask([path, file, detail = Detail::Of(path)] {
        std::ifstream stream(file, std::ios::binary);
        auto collection = std::make_shared<Collection>();
        collection->path_ = path;
        collection->scale_ = detail;
        collection->Read({std::istreambuf_iterator<char>(stream), {}});
        return collection;
    });
}

void Collection::ChooseForms(const std::vector<std::string>& paths) {
    // The first call leaves room for the figures that the player chooses afterwards.
    std::size_t size = Ahead().empty() ? Screen::RoomForFigures() / LEFT_FOR_OTHERS : 0;
    for (const auto& collection : Ahead())
        if (collection->HasTextures()) size += collection->Size();
    const auto counted = [](const std::string& path, std::size_t itsSize) {
        return Later().contains(path) ? itsSize - itsSize / GONE_BY_THEN : itsSize;
    };
    for (const std::string& path : Later())
        if (const auto waiting = Find(KnownCollections(), FormOf(path));
            waiting && std::ranges::count(paths, path) == 0)
            size += counted(path, waiting->Size());
    std::vector<std::pair<std::size_t, std::string>> fine;
    for (const std::string& path : paths) {
        const std::shared_ptr<Collection> form = Load(FormOf(path));
        if (!form) continue;
        size += counted(path, form->Size());
        const bool isHero = path == paths.front() && paths.size() > 1;  // always visible, so it keeps its fine pictures
        if (form->path_ != path && !isHero) fine.emplace_back(form->Size(), path);
    }
    std::sort(fine.rbegin(), fine.rend());
    for (const auto& [saved, path] : fine) {
        if (size <= Screen::RoomForFigures()) break;
        Plain().insert(path);
        const std::shared_ptr<Collection> plain = Load(path);
        size -= counted(path, saved - (plain ? std::min(plain->Size(), saved) : 0));
    }
    // Sprites that wait in pools take the chosen form when they are used again.
    for (const std::string& path : paths)
        for (const std::string& form : {path, path + std::string(FINE)})
            if (const std::shared_ptr<Collection> known = Find(KnownCollections(), form))
                known->isReplaced_ = form != FormOf(path);
}

void Collection::GiveBack() {
    Ahead().clear();
    Later().clear();
    Plain().clear();
}

void Collection::UnloadUnused() {
    std::map<const Collection*, long> sleepers;
    for (const Drawable* drawable : Scene::All<Drawable>(Inactive::Include))
        if (Pool::Rests(drawable->object) || !drawable->object->ActiveWithParents()) ++sleepers[drawable->DrawsFrom()];
    std::erase_if(KnownCollections(), [](const auto& collection) { return collection.use_count() == 1; });
    for (const auto& collection : KnownCollections())
        if (collection.use_count() == 1 + sleepers[collection.get()]) collection->UnloadTextures();
}

void Collection::Forget() {
    GiveBack();
    Coming().clear();
    KnownCollections().clear();
    Missing().clear();
    onLoaded.Clear();
}
