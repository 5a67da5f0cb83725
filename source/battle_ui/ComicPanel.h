#pragma once

#include <string>
#include <vector>

#include "battle_ui/BattleOpening.h"
#include "core/CachedTransformObject.h"

class UISprite;

/// A page of the tale that is told before and after a battle. Its pictures come one after the other, or as soon as the
/// player taps. `BattleOpening::ShowComic` opens a page and turns to the next.
class ComicPanel : public CachedTransformObject {
public:
    struct Element {
        Ref<UISprite> sprite;
        DESCRIBE(Element, (), sprite)
    };

    /// None if there is no such page.
    static ComicPanel* Find(const std::string& id);
    static void CloseAll();

    void PlayMusic() const;
    /// None after the last one.
    ComicPanel* GoToNextPage() const;
    /// The picture that comes now; -1 while the page is closed.
    int ElementCount() const { return _elementCount; }
    void ElementCount(int count);
    bool ElementCountIsMax() const { return _elementCount >= static_cast<int>(elements.size()); }
    /// The next picture, or the one that waits.
    void ShowNextComic();
    /// For whoever builds a page: its pictures are those that are named by numbers, in their order.
    void AcquireElements();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void ShowComic(int element);
    Sequence WaitThenShowComic(int element);

    std::string id;
    std::string comicAudio;  // music for this page and those behind it
    std::vector<Element> elements;
    std::string nextPage;
    int _elementCount = -1;
    Flag isWaiting;

    inline static Registry<ComicPanel> comicPanels;
    DESCRIBE(ComicPanel, (CachedTransformObject), id, comicAudio, elements, nextPage, _elementCount, AcquireElements)
};
