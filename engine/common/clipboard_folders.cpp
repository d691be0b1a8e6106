#include "engine/common/clipboard_folders.h"

#include <cstdio>

#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/stream/file.h"

namespace kx {
namespace {

constexpr int kFolderCount = 30;

std::string FindParent() {
    std::string temporary = BGetTempPath();
    temporary.pop_back();
    for (const std::string& place : {BGetClipboardDirectory(), temporary}) {
        if (MakeDirectory(place) && MakeDirectory(place + kClipboardFolders))
            return place + kClipboardFolders;
    }
    throw EngineError(kErrorCannotCreateFile, "no folder for the clipboard");
}

// The folder whose turn it is, as the last call left it: one byte, or the rotation starts again.
int ReadTurn(const std::string& counterPath) {
    CFile counter;
    uint8_t turn = 0;
    if (!counter.open(counterPath, FileMode::read) || counter.getSize() != 1) return 0;
    counter.read(&turn, 1);
    return turn < kFolderCount ? turn : 0;
}

}  // namespace

std::string NextClipboardDirectory() {
    const std::string parent = FindParent();
    const std::string counterPath = parent + "/_qdclip1_num";
    const int turn = ReadTurn(counterPath);
    CFile counter(counterPath, FileMode::create);
    const auto next = static_cast<uint8_t>((turn + 1) % kFolderCount);
    counter.write(&next, 1);
    counter.close();

    char name[8];
    std::snprintf(name, sizeof name, "/%02d", turn);
    const std::string folder = parent + name;
    if ((GetFileInfo(folder) && !DeleteDirectory(folder)) || !MakeDirectory(folder)) {
        throw EngineError(kErrorCannotCreateFile, "no folder for the clipboard");
    }
    return folder;
}

}  // namespace kx
