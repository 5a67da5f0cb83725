#include "battle_ui/ComicPanel.h"

#include <algorithm>

#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "core/UiMenuController.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(ComicPanel);

namespace {
constexpr float waitNextComicTime = 1, fadeComicTime = 1;
}

ComicPanel* ComicPanel::Find(const std::string& id) {
    for (ComicPanel* page : comicPanels.All())
        if (page->id == id) return page;
    return nullptr;
}

void ComicPanel::CloseAll() {
    if (UISprite* ground = UiMenuController::ComicBG()) ground->Alpha(0);
    for (ComicPanel* page : comicPanels.All()) {
        page->Stop(&ComicPanel::WaitThenShowComic);
        page->Enabled(false);
    }
}

void ComicPanel::PlayMusic() const { MainController::PlayAudio_Music(comicAudio); }

ComicPanel* ComicPanel::GoToNextPage() const { return nextPage == id ? nullptr : Find(nextPage); }

void ComicPanel::ElementCount(int count) { _elementCount = std::clamp(count, 0, static_cast<int>(elements.size())); }

void ComicPanel::OnCreated() {
    if (!elements.empty()) comicPanels.Add(this);
    Enabled(false);
}

void ComicPanel::OnEnabled() {
    ElementCount(0);
    ShowComic(0);
    PlayMusic();
}

void ComicPanel::OnDisabled() {
    _elementCount = -1;
    for (const Element& element : elements) {
        Tween::CancelAll(element.sprite->object);
        element.sprite->Alpha(0);
    }
}

void ComicPanel::ShowComic(int element) {
    UISprite* picture = elements[element].sprite;
    Tween::CancelAll(picture->object);
    TweenOptions options = Instant::HashEST();
    options.then = WhileAlive(this, &ComicPanel::ShowNextComic);
    Helper::AlphaTween(picture, 0, 1, fadeComicTime, options);
}

void ComicPanel::ShowNextComic() {
    if (isWaiting) {
        Stop(&ComicPanel::WaitThenShowComic);
        ShowComic(_elementCount);
        return;
    }
    ElementCount(_elementCount + 1);
    if (!ElementCountIsMax()) Start(WaitThenShowComic(_elementCount));
}

Sequence ComicPanel::WaitThenShowComic(int element) {
    Hold waiting(this, &ComicPanel::isWaiting);
    co_await Seconds(waitNextComicTime);
    ShowComic(element);
}
