#pragma once

// The headers that nearly every file of the game uses.
#include "engine/data/Chance.h"
#include "engine/data/Describe.h"
#include "engine/data/DescribedBehaviour.h"
#include "engine/data/Log.h"
#include "engine/data/Space.h"
#include "engine/scene/Behaviour.h"
#include "engine/scene/Event.h"
#include "engine/scene/Object.h"
#include "engine/scene/Ref.h"
#include "engine/scene/Registry.h"
#include "engine/scene/Scene.h"
#include "engine/time/Sequence.h"
#include "engine/time/Time.h"
#include "engine/time/Tween.h"
