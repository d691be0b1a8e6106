/*
 * Gives clipboard content one of 30 numbered folders in turn. NextClipboardDirectory takes the
 * first parent that can be made, reads the turn from a small counter file there, stores the next
 * one and returns the folder newly made, so earlier content stays until the rotation comes round
 * to it again.
 */
#include "engine/common/clipboard_folders.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>
#include <string_view>

#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/stream/file.h"

namespace kx {
namespace {

constexpr int kFolderCount = 30;

std::string FindParent() {
    for (const std::string& parent : ClipboardParents()) {
        if (MakeDirectory(parent.substr(0, parent.rfind('/'))) && MakeDirectory(parent)) return parent;
    }
    throw EngineError(kErrorCannotCreateFile, "no folder for the clipboard");
}

// The folder whose turn it is, as the last call left it: one byte, or the rotation starts again.
int ReadTurn(const std::string& counterPath) {
    CFile counter;
    uint8_t turn = 0;
    if (!counter.open(counterPath, FileMode::read) || counter.getSize() != 1) return 0;
    counter.read(&turn, 1);
    // A stored value of 30 or more also starts the rotation again.
    return turn < kFolderCount ? turn : 0;
}

}  // namespace

std::array<std::string, 2> ClipboardParents() {
    constexpr std::string_view kName = "qdclip1";
    return {BGetClipboardDirectory() + '/' + std::string(kName), BGetTempPath() + std::string(kName)};
}

std::string NextClipboardDirectory() {
    const std::string parent = FindParent();
    const std::string counterPath = parent + "/_qdclip1_num";
    const int turn = ReadTurn(counterPath);
    const auto next = static_cast<uint8_t>((turn + 1) % kFolderCount);
    // Turn 29 is followed by 0. The counter is written before the folder is made, so if that fails
    // the next call tries another folder.
    WriteClipboardFile(counterPath, &next, 1);

    char name[8];
    std::snprintf(name, sizeof name, "/%02d", turn);
    const std::string folder = parent + name;
    if ((GetFileInfo(folder) && !DeleteDirectory(folder)) || !MakeDirectory(folder)) {
        throw EngineError(kErrorCannotCreateFile, "no folder for the clipboard");
    }
    return folder;
}

void WriteClipboardFile(const std::string& path, const void* bytes, size_t size) {
    // Others may write to this folder, and a link that they put there must not be followed.
    RemoveFile(path);
    // O_EXCL makes this fail if anything, even a link, has appeared at the path since the removal.
    const int made = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (made < 0) throw EngineError(kErrorCannotCreateFile, "cannot create " + path);
    close(made);
    CFile file(path, FileMode::create);
    file.write(bytes, size);
    file.close();
}

}  // namespace kx
