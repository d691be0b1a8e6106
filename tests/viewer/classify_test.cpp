/*
 * Checks which engine and format a file name leads to, and which error a name without a known
 * extension gives.
 */
#include "engine/viewer/open/classify.h"

#include <gtest/gtest.h>

#include "engine/common/errors.h"

namespace kx {
namespace {

// Capitals make no difference, and of several extensions the last one counts: "report.backup.doc"
// is a doc.
TEST(Classify, FilesByTheirNames) {
    struct {
        const char* path;
        EngineKind kind;
        int format;
    } cases[] = {
        {"/sdcard/A.PDF", EngineKind::pdf, 6},
        {"/sdcard/picture.JPEG", EngineKind::picture, 22},
        {"scan.pcx", EngineKind::picture, 31},
        {"report.backup.doc", EngineKind::text, 2},
        {"note.tvk", EngineKind::text, 39},
        {"table.xltx", EngineKind::xlsx, 20},
        {"pages.xmv", EngineKind::memo, 0},
    };
    for (const auto& c : cases) {
        const FileClass file = ClassifyFileByExtension(c.path);
        EXPECT_EQ(file.kind, c.kind) << c.path;
        EXPECT_EQ(static_cast<int>(file.format), c.format) << c.path;
    }
}

// A dot in a folder name does not begin an extension, and a blank behind "docx" makes it unknown.
// An empty path has an error code of its own.
TEST(Classify, OthersAreRefused) {
    const std::pair<const char*, int> cases[] = {
        {"", kErrorCannotOpen},
        {"/folder.d/name", kErrorUnknownFileKind},
        {"archive.zip", kErrorUnknownFileKind},
        {"a.docx ", kErrorUnknownFileKind},
        {"a.somewhere", kErrorUnknownFileKind},
    };
    for (const auto& [path, code] : cases) {
        try {
            ClassifyFileByExtension(path);
            // Reached if nothing was thrown, which would otherwise pass unnoticed.
            ADD_FAILURE() << path;
        } catch (const EngineError& error) {
            EXPECT_EQ(error.code(), code) << path;
        }
    }
}

}  // namespace
}  // namespace kx
