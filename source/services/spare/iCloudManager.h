#pragma once

#include <exception>

#include "core/SelfCreatedSingleton.h"

/// A placeholder for another cloud storage, which the game does not use yet.
class iCloudManager : public SelfCreatedSingleton<iCloudManager> {};

// Errors of the cloud storage.
struct iCloudKeyNotFoundException : std::exception {};
struct iCloudNotConnectedException : std::exception {};
struct iCloudFailedToWriteFileException : std::exception {};
struct iCloudNotInitException : std::exception {};
