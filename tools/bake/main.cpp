#include <malloc.h>

#include <iostream>

#include "Job.h"

/// bake CONTENT OUT [WORD..]: makes OUT, the game's content folder, out of the sources in CONTENT.
/// With words, only jobs whose name holds one of them are looked at.
int main(int count, char** arguments) {
    if (count < 3) {
        std::cerr << "bake CONTENT OUT [WORD..]\n";
        return 2;
    }
    const bake::Folders folders{arguments[1], arguments[2]};

    // Pictures come and go by the thousand: keeping their memory saves a fifth of the time.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_TOP_PAD, 64 << 20);

    try {
        // Music first: its pieces take longest, and nothing else could fill the cores at the end.
        std::vector<bake::Job> jobs;
        for (auto list : {bake::MusicJobs, bake::GroundJobs, bake::TrailJobs, bake::FigureJobs, bake::InterfaceJobs,
                          bake::SoundJobs, bake::BookJobs, bake::LevelJobs, bake::StageJobs, bake::TextJobs}) {
            for (auto& job : list(folders)) jobs.push_back(std::move(job));
        }
        return bake::Run(jobs, folders, {arguments + 3, arguments + count});
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
