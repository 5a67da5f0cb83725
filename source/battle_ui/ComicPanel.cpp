#include "battle_ui/ComicPanel.h"

#include <algorithm>

#include "core/Helper.h"
#include "core/MainController.h"
#include "core/UiMenuController.h"
#include "engine/interface/UISprite.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(ComicPanel);

namespace {
constexpr float SECONDS_BETWEEN_PICTURES = 1, PICTURE_FADE_SECONDS = 1;
}

ComicPanel* ComicPanel::Find(const std::string& id) {
    for (ComicPanel* page : comicPanels.All())
        if (page->id == id) return page;
    return nullptr;
}

void ComicPanel::CloseAll() {
    if (UISprite* background = UiMenuController::ComicBG()) background->Alpha(0);
    for (ComicPanel* page : comicPanels.All()) {
        page->Stop(&ComicPanel::WaitThenShowComic);
        page->Enabled(false);
    }
}

void ComicPanel::PlayMusic() const { MainController::PlayAudio_Music(comicAudio); }

ComicPanel* ComicPanel::GoToNextPage() const { return nextPage == id ? nullptr : Find(nextPage); }

void ComicPanel::ElementCount(int shownPictures) {
    _elementCount = std::clamp(shownPictures, 0, static_cast<int>(elements.size()));
}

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

/// Fades in one picture of the page. Then the pause before the next one begins.
void ComicPanel::ShowComic(int pictureIndex) {
    UISprite* sprite = elements[pictureIndex].sprite;
    Tween::CancelAll(sprite->object);
    TweenOptions realTimeOptions{.isRealTime = true};  // pictures also fade in while the game is paused
    realTimeOptions.then = WhileAlive(this, &ComicPanel::ShowNextComic);
    Helper::AlphaTween(sprite, 0, 1, PICTURE_FADE_SECONDS, realTimeOptions);
}

/// Called when a picture has faded in, and when the player taps. Begins the pause before the next picture, if
/// there is one. If this pause is running already, ends the pause and shows the next picture at once.
void ComicPanel::ShowNextComic() {
    if (isWaiting) {
        Stop(&ComicPanel::WaitThenShowComic);   // ends the pause
        const int nextPicture = _elementCount;  // counted from 0: after 3 pictures, the next one has the index 3
        ShowComic(nextPicture);
        return;
    }

    ElementCount(_elementCount + 1);  // one more picture has been shown
    const bool isPageOver = ElementCountIsMax();
    if (isPageOver) return;
    const int nextPicture = _elementCount;
    Start(WaitThenShowComic(nextPicture));
}

Sequence ComicPanel::WaitThenShowComic(int pictureIndex) {
    Hold waiting(this, &ComicPanel::isWaiting);
    co_await Seconds(SECONDS_BETWEEN_PICTURES);
    ShowComic(pictureIndex);
}
