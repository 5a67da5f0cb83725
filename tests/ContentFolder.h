#pragma once

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>

/// A folder for one test, gone with it.
class ContentFolder {
public:
    const std::filesystem::path path =
        std::filesystem::temp_directory_path() / ("marrowvale-test-" + std::to_string(getpid()));

    ContentFolder() { std::filesystem::create_directories(path); }
    ~ContentFolder() { std::filesystem::remove_all(path); }
    ContentFolder(const ContentFolder&) = delete;
    ContentFolder& operator=(const ContentFolder&) = delete;

    void Write(const std::string& name, const std::string& text) const {
        std::filesystem::create_directories((path / name).parent_path());
        std::ofstream(path / name, std::ios::binary) << text;
    }
};
