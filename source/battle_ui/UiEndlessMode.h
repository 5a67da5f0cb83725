#pragma once

#include "core/Singleton.h"

/// Shows the score of the endless stage. There is no battle yet.
class UiEndlessMode : public Singleton<UiEndlessMode> {};
