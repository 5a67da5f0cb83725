#pragma once

#include <exception>

#include "core/SelfCreatedSingleton.h"

/// An empty placeholder for a cloud storage that the game does not support yet.
class iCloudManager : public SelfCreatedSingleton<iCloudManager> {};

// Errors of the cloud storage.
struct iCloudKeyNotFoundException : std::exception {};
struct iCloudNotConnectedException : std::exception {};
struct iCloudFailedToWriteFileException : std::exception {};
struct iCloudNotInitException : std::exception {};
