#pragma once

#include <atomic>

#include "engine/device/Web.h"

namespace Web {

/// Posts a form and waits for the answer. Gives up soon after `cancelled` is set. Uses HTTPS, except for a server on
/// the same machine.
Answer Send(const Request& request, const std::atomic<bool>& cancelled);

void Close();

}  // namespace Web
