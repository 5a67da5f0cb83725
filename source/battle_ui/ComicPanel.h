#pragma once

#include <string>
#include <vector>

#include "battle_ui/BattleOpening.h"
#include "core/CachedTransformObject.h"

class UISprite;

/// A page of the comic that is shown before and after a battle. Its pictures appear one after another, or sooner when
/// the player taps. BattleOpening opens the pages and turns them.
class ComicPanel : public CachedTransformObject {
public:
    struct Element {
        Ref<UISprite> sprite;
        DESCRIBE(Element, (), sprite)
    };

    /// Returns null if there is no page with this id.
    static ComicPanel* Find(const std::string& id);
    static void CloseAll();

    void PlayMusic() const;
    /// Returns the next page, or null after the last one.
    ComicPanel* GoToNextPage() const;
    /// The index of the current picture, or -1 while the page is closed.
    int ElementCount() const { return _elementCount; }
    void ElementCount(int pictureIndex);
    bool ElementCountIsMax() const { return _elementCount >= static_cast<int>(elements.size()); }
    /// Starts the pause before the next picture. If that pause is already running, shows the picture at once.
    void ShowNextComic();
    /// For later, to set up new pages (spare/ComicPanel.cpp): fills `elements` with the pictures whose names are
    /// numbers, sorted by number.
    void AcquireElements();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void ShowComic(int pictureIndex);
    Sequence WaitThenShowComic(int pictureIndex);

    std::string id;
    std::string comicAudio;  // music for this page and the following ones
    std::vector<Element> elements;
    std::string nextPage;
    int _elementCount = -1;
    Flag isWaiting;

    inline static Registry<ComicPanel> comicPanels;
    DESCRIBE(ComicPanel, (CachedTransformObject), id, comicAudio, elements, nextPage, _elementCount, AcquireElements)
};
