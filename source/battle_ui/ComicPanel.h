#pragma once

/// The comic pages between battles. There are none yet.
class ComicPanel {
public:
    static void CloseAll() {}
};
