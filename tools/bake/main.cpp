#include <malloc.h>

#include <iostream>

#include "Job.h"

/// `bake CONTENT OUT [WORD..]` builds OUT, the content folder that the game loads, from the sources in CONTENT. If
/// there are words, only jobs whose name contains one of them are baked.
int main(int argumentCount, char** arguments) {
    if (argumentCount < 3) {
        std::cerr << "usage: bake CONTENT OUT [WORD..]\n"
                     "Builds OUT, the content folder that the game loads, from the sources in CONTENT.\n"
                     "If there are words, bakes only jobs whose name contains one of them, such as Knight.\n";
        return 2;
    }
    const bake::Folders folders{arguments[1], arguments[2]};

    // Thousands of pictures are created and freed. Baking is 20 % faster if the process keeps their memory for the next
    // ones and does not return it to the system.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_TOP_PAD, 64 << 20);

    try {
        // Music comes first, because it takes longest. At the end it would leave the other cores idle. This order
        // counts only for new jobs: RunJobs sorts the others by the time that they took before.
        std::vector<bake::Job> jobs;
        for (auto createJobs :
             {bake::MusicJobs, bake::GroundJobs, bake::TrailJobs, bake::FigureJobs, bake::InterfaceJobs,
              bake::SoundJobs, bake::BookJobs, bake::LevelJobs, bake::StageJobs, bake::TextJobs}) {
            for (auto& job : createJobs(folders)) jobs.push_back(std::move(job));
        }
        return bake::RunJobs(jobs, folders, {arguments + 3, arguments + argumentCount});
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
