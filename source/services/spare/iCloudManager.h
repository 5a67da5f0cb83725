#pragma once

#include <exception>

#include "core/SelfCreatedSingleton.h"

/// Holds the place of a cloud that the game does not use yet.
class iCloudManager : public SelfCreatedSingleton<iCloudManager> {};

// What may go wrong there.
struct iCloudKeyNotFoundException : std::exception {};
struct iCloudNotConnectedException : std::exception {};
struct iCloudFailedToWriteFileException : std::exception {};
struct iCloudNotInitException : std::exception {};
