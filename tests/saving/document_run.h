// Random users edit documents, save them, go on and save them again.
//
// These variables of the environment choose other runs than the tests' own: KX_FILES names a file or a
// folder, KX_SEED the first user and KX_SEEDS how many there are, KX_EDITS the edits before each save,
// KX_ONLY the commands that may be used, KX_TARGET the format (".doc"), KX_PASSWORD that of the files,
// KX_KEEP a folder for what is saved and for what a file with a loss held before and after. KX_LOOKS=1
// has the looks compared as well, and KX_LAYOUT=1 the layout after each edit with that of the whole document.
#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <vector>

#include "tests/saving/document_user.h"
#include "tests/saving/save_loss.h"
#include "tests/saving/transcript.h"

namespace kx {

struct DocumentRun {
    std::vector<std::filesystem::path> files;     // unless others are given
    bool (*takes)(const std::filesystem::path&);  // whether it is of the users' kind
    std::unique_ptr<DocumentUser> (*makeUser)(CWpDocument&, uint32_t seed);
    int32_t users = 6;
    std::vector<std::string> targets;  // endings; none for the file's own
    Detail detail = Detail::text;
    std::string (*lossOf)(CWpDocument&, const std::string& path, Detail) = LossOf;

    // Fails the test for whatever a save has lost.
    void play() const;
};

template <typename User>
std::unique_ptr<DocumentUser> MakeUser(CWpDocument& document, uint32_t seed) {
    return std::make_unique<User>(document, seed);
}

}  // namespace kx
