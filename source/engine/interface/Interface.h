#pragma once

// Includes the whole interface kit.
#include "engine/input/Collider.h"
#include "engine/interface/Touchable.h"
#include "engine/interface/UIAnchor.h"
#include "engine/interface/UIButtonColor.h"
#include "engine/interface/UIButtonSink.h"
#include "engine/interface/UIDraggablePanel.h"
#include "engine/interface/UIGrid.h"
#include "engine/interface/UILabel.h"
#include "engine/interface/UIPanel.h"
#include "engine/interface/UIQuestion.h"
#include "engine/interface/UIRoot.h"
#include "engine/interface/UISprite.h"
#include "engine/interface/UIStretch.h"
#include "engine/interface/UITexture.h"
