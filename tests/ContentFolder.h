#pragma once

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <initializer_list>
#include <string>

/// A temporary content folder for one test. It is deleted with this object.
class ContentFolder {
public:
    /// Contains the process id, because the tests of other processes run at the same time.
    const std::filesystem::path path =
        std::filesystem::temp_directory_path() / ("marrowvale-test-" + std::to_string(getpid()));

    ContentFolder() { std::filesystem::create_directories(path); }
    ~ContentFolder() { std::filesystem::remove_all(path); }
    ContentFolder(const ContentFolder&) = delete;
    ContentFolder& operator=(const ContentFolder&) = delete;

    /// Writes a file such as "Prefabs/Wolf.xml", and creates its subfolders.
    void Write(const std::string& file, const std::string& text) const {
        std::filesystem::create_directories((path / file).parent_path());
        std::filesystem::remove(path / file);  // if this is a link, the game's own file must not change
        std::ofstream(path / file, std::ios::binary) << text;
    }
    /// Fills this folder with links to the game's own files in `folders`. Files that are already here stay.
    void LinkGameFolders(const std::filesystem::path& gameContent, std::initializer_list<const char*> folders) const {
        namespace fs = std::filesystem;
        const fs::path gameRoot = fs::canonical(gameContent);
        for (const char* folder : folders)
            for (const fs::path& file : fs::recursive_directory_iterator(gameRoot / folder)) {
                const fs::path link = path / fs::relative(file, gameRoot);
                fs::create_directories(link.parent_path());
                if (!fs::is_directory(file) && !fs::exists(link)) fs::create_symlink(file, link);
            }
    }
};
