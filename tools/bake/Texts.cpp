#include <algorithm>

#include "Job.h"

namespace fs = std::filesystem;

namespace bake {

/// Everything that is no source of pictures or sound goes to the game as it is.
std::vector<Job> TextJobs(const Folders& folders) {
    std::vector<fs::path> files;
    std::error_code missing;
    for (auto& entry : fs::recursive_directory_iterator(folders.content, missing)) {
        auto path = entry.path().lexically_relative(folders.content);
        auto top = *path.begin();
        bool isSource = top == "art" || top == "sounds" || top == "music" || path.filename().string()[0] == '.';
        if (entry.is_regular_file() && !isSource) files.push_back(path);
    }
    std::sort(files.begin(), files.end());

    std::vector<Job> jobs;
    for (auto& file : files) {
        auto from = folders.content / file, to = folders.out / file;
        jobs.push_back({"Text " + file.generic_string(), {from}, {to}, "", [from, to] {
                            fs::copy_file(from, to, fs::copy_options::overwrite_existing);
                        }});
    }
    return jobs;
}

}  // namespace bake
