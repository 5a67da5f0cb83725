#pragma once

#include <string>
#include <vector>

#include "battle_ui/BattleOpening.h"
#include "core/CachedTransformObject.h"

class UISprite;

/// A page of the comic that is shown before or after a battle. Its pictures appear one after another. Taps shorten the
/// pauses between the pictures. BattleOpening opens the pages and turns them.
class ComicPanel : public CachedTransformObject {
public:
    struct Element {
        Ref<UISprite> sprite;
        DESCRIBE(Element, (), sprite)
    };

    /// Returns the page with this id, or null.
    static ComicPanel* Find(const std::string& id);
    static void CloseAll();

    void PlayMusic() const;
    /// Returns the page that comes after this one, or null after the last page. The caller has to open it.
    ComicPanel* GoToNextPage() const;
    /// Returns how many pictures of this page have appeared, or -1 while the page is closed.
    int ElementCount() const { return _elementCount; }
    void ElementCount(int shownPictures);
    /// Whether all pictures of this page have been shown.
    bool ElementCountIsMax() const { return _elementCount >= static_cast<int>(elements.size()); }
    /// Shows the next picture after a pause. If that pause is already running, shows the picture at once.
    void ShowNextComic();
    /// Fills `elements` with the pictures of this page: the sprites whose names are numbers, sorted by number. This
    /// helps developers to make a new page. The game does not call it.
    void AcquireElements();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void ShowComic(int pictureIndex);
    Sequence WaitThenShowComic(int pictureIndex);

    std::string id;
    std::string comicAudio;  // the music that starts with this page
    std::vector<Element> elements;
    std::string nextPage;  // the id of the next page; empty on the last page
    int _elementCount = -1;
    Flag isWaiting;  // true during the pause before the next picture

    inline static Registry<ComicPanel> comicPanels;
    DESCRIBE(ComicPanel, (CachedTransformObject), id, comicAudio, elements, nextPage, _elementCount, AcquireElements)
};
