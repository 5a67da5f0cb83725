#pragma once

#include "core/Singleton.h"

/// Sends wave after wave in the endless stage. There is no battle yet.
class EndlessModeHandler : public Singleton<EndlessModeHandler> {};
