#pragma once

#include <string>
#include <vector>

#include "battle_ui/BattleOpening.h"
#include "core/CachedTransformObject.h"

class UISprite;

/// A page of the comic that is shown before or after a battle. Its pictures appear one after another, and a tap shows
/// the next one at once. BattleOpening opens the pages and turns them.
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
    /// Returns the page after this one, or null after the last page. Does not open it.
    ComicPanel* GoToNextPage() const;
    /// The index of the picture that appears now or next, or -1 while the page is closed. Not the number of pictures.
    int ElementCount() const { return _elementCount; }
    void ElementCount(int pictureIndex);
    /// Whether all pictures of the page have been shown.
    bool ElementCountIsMax() const { return _elementCount >= static_cast<int>(elements.size()); }
    /// Shows the next picture after a pause. If that pause is already running, shows the picture at once.
    void ShowNextComic();
    /// Not used yet (spare/ComicPanel.cpp). Helps to set up a new page: fills `elements` with the sprites below it
    /// whose names are numbers, sorted by number.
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
    std::string nextPage;  // the id of the next page; on the last page its own id or an unknown one
    int _elementCount = -1;
    Flag isWaiting;  // the pause before the next picture is running

    inline static Registry<ComicPanel> comicPanels;
    DESCRIBE(ComicPanel, (CachedTransformObject), id, comicAudio, elements, nextPage, _elementCount, AcquireElements)
};
