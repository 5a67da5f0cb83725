#pragma once

#include <atomic>

#include "engine/device/Web.h"

namespace Web {

/// Posts a form and waits for the answer; gives up soon after `cancelled` is set. HTTPS only, but for a server on this
/// very machine, which may do without.
Answer Send(const Request& request, const std::atomic<bool>& cancelled);

void Close();

}  // namespace Web
