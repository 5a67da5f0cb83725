#include "engine/draw/Collection.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <set>

#include "engine/data/Log.h"
#include "engine/data/Resources.h"
#include "engine/draw/Screen.h"

Event<const std::string&> Collection::onLoaded;

namespace {
constexpr std::string_view FIGURES = "Collections/";
constexpr std::string_view FINE = "_HD";

std::vector<std::shared_ptr<Collection>>& Known() {
    static std::vector<std::shared_ptr<Collection>> known;
    return known;
}

/// What has been complained about already.
std::set<std::string>& Missing() {
    static std::set<std::string> missing;
    return missing;
}

Picture ReadPicture(const nlohmann::json& from) {
    Picture picture;
    picture.name = from.at("name");
    picture.page = from.value("page", 0);
    picture.area = {from.at("x"), from.at("y"), from.at("w"), from.at("h")};
    picture.corner = {from.value("ox", 0.0f), from.value("oy", 0.0f)};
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
    const std::string path = std::string(name.find('/') == name.npos ? FIGURES : "") + std::string(name);
    const std::string fine = path + std::string(FINE);
    const bool takesFine = Resources::Has(fine) && (Screen::WantsFineArt() || !Resources::Has(path));
    std::shared_ptr<Collection> collection = Load(takesFine ? fine : path);
    if (collection && !collection->HasTextures()) {
        collection->LoadTextures();
        onLoaded(collection->name_);
    }
    return collection;
}

std::shared_ptr<Collection> Collection::Load(std::string_view path) {
    for (const auto& collection : Known())
        if (collection->path_ == path) return collection;

    auto collection = std::make_shared<Collection>();
    collection->path_ = path;
    try {
        if (const std::optional<std::string> text = Resources::Text(std::string(path) + ".json"))
            collection->Read(*text);
        else if (!Resources::File(std::string(path) + ".png").empty())
            collection->TakePicture();
        else if (Missing().emplace(path).second)
            throw std::runtime_error("there is no such file");
        else
            return nullptr;
    } catch (const std::exception& error) {
        Log::Error("The pictures \"{}\" cannot be shown: {}", path, error.what());
        return nullptr;
    }
    Known().push_back(collection);
    return collection;
}

void Collection::Read(const std::string& text) {
    const nlohmann::json json = nlohmann::json::parse(text);
    name_ = json.at("name");
    scale_ = json.value("scale", 1.0f);
    files_ = json.at("pages").get<std::vector<std::string>>();
    for (const auto& frame : json.at("frames")) {
        byName_.emplace(frame.at("name"), static_cast<int>(pictures_.size()));
        pictures_.push_back(ReadPicture(frame));
    }
    for (const auto& clip : json.value("clips", nlohmann::json::array()))
        clips_.push_back(ReadClip(clip, pictures_.size()));
}

void Collection::TakePicture() {
    const bool isFine = path_.ends_with(FINE);
    name_ = path_.substr(path_.rfind('/') + 1);
    files_ = {name_ + ".png"};
    if (isFine) name_.resize(name_.size() - FINE.size());
    scale_ = isFine ? 2 : 1;
    const std::shared_ptr<Texture> page = Texture::Load(path_);
    if (!page) throw std::runtime_error("the file is no picture");
    const vec2 size(page->Width(), page->Height());
    byName_.emplace(name_, 0);
    pictures_.push_back({name_, 0, {0, 0, size.x, size.y}, size * -0.5f, {}});
}

const std::vector<std::shared_ptr<Collection>>& Collection::All() { return Known(); }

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
    const std::string folder = path_.substr(0, path_.rfind('/') + 1);
    for (const std::string& file : files_) {
        pages_.push_back(Texture::Load(folder + file.substr(0, file.rfind('.'))));
        if (pages_.back()) pages_.back()->Prepare();
    }
}

Texture* Collection::Page(int page) {
    if (pages_.empty()) {
        LoadTextures();
        if (path_.starts_with(FIGURES)) onLoaded(name_);
    }
    return page >= 0 && static_cast<std::size_t>(page) < pages_.size() ? pages_[page].get() : nullptr;
}

void Collection::UnloadUnused() {
    std::erase_if(Known(), [](const auto& collection) { return collection.use_count() == 1; });
}

void Collection::Forget() {
    Known().clear();
    Missing().clear();
    onLoaded.Clear();
}
