#pragma once

#include <optional>

#include "engine/Engine.h"

class UIDraggablePanel;
class UISprite;
class UITexture;

// Small behaviours that layouts put on single objects.

/// The bar beside a list, on its sprite: its length and place show how much of the list is seen, and which part. A list
/// that can be seen whole has none, and no trough.
class UIScrollBar : public Behaviour {
public:
    void OnStarted() override;

private:
    void Follow();
    void Fit();

    Ref<UIDraggablePanel> list;
    Ref<UISprite> trough;
    float length = 0, top = 0;      // as authored: those of the whole list
    std::optional<float> shownFor;  // where the list was
    DESCRIBE(UIScrollBar, (), list, trough)
};

/// Shows the picture of another widget. Beside it and turned round, it carries that on to the edges of a wide screen.
class SamePicture : public Behaviour {
public:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Ref<UITexture> as;
    DESCRIBE(SamePicture, (), as)
};
