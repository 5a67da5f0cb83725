#pragma once

#include <atomic>

#include "engine/device/Web.h"

namespace Web {

/// Posts a form and waits for the answer. Stops soon after `cancelled` becomes true. Uses HTTPS, except for a server on
/// the same machine.
Answer Send(const Request& request, const std::atomic<bool>& cancelled);

/// Cancels all requests and waits for their threads.
void Close();

}  // namespace Web
