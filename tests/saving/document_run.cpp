/*
 * Lets seeded random users edit sample files, saves the results and fails the running test when a
 * save loses something. For each chosen file and seed, play() opens a fresh document, applies a
 * few edits and passes it to lossOf, whose non-empty answer is the report. The same document is
 * then edited further and saved again over the first result. Afterwards, unless files or commands
 * were chosen from outside, it checks that no command of the user is idle on the sample files.
 */
#include "tests/saving/document_run.h"

#include <gtest/gtest.h>

#include <sstream>

#include "engine/api/state/globals.h"
#include "engine/common/scoped_value.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "tests/saving/random_runs.h"
#include "tests/support/independent.h"
#include "tools/inspect/inspect.h"

namespace kx {

// What an edit has left at an old place: lays out the whole document again.
static std::string OutdatedLayoutOf(CWpDocument& document) {
    // Taken once before and once after the new layout, and cut into lines because DifferenceOf
    // compares lists of lines.
    const auto dump = [&] {
        std::vector<std::string> lines;
        std::istringstream text(DumpOf(document));
        for (std::string line; std::getline(text, line);) lines.push_back(line);
        return lines;
    };
    const std::vector<std::string> before = dump();
    layoutDocument(document);
    return DifferenceOf(before, dump());
}

// A random user passes over a command that can do nothing at the moment, and so over one that never does
// anything.
static bool Works(const DocumentRun& run, const std::string& command, const std::string& file) {
    // Up to 12 users get 20 tries each. The 4 free edits between two tries may bring about what
    // the command needs, such as an undo that gives redo something to do.
    constexpr uint32_t kUsers = 12;
    constexpr int kTries = 20, kOtherEdits = 4;
    for (uint32_t seed = 1; seed <= kUsers; ++seed) {
        const auto document = OpenForEditing(file, "");
        const std::unique_ptr<DocumentUser> user = run.makeUser(*document, seed);
        for (int i = 0; i < kTries; ++i) {
            if (user->edit(command) != DocumentUser::kNoEdit) return true;
            for (int other = 0; other < kOtherEdits; ++other) user->edit("");
        }
    }
    return false;
}

static void ExpectEachCommandToWork(const DocumentRun& run) {
    const auto document = OpenForEditing(run.files.front().string(), "");
    for (const std::string& command : run.makeUser(*document, 1)->commandNames()) {
        EXPECT_TRUE(std::ranges::any_of(
            run.files,
            [&](const auto& file) { return run.takes(file) && Works(run, command, file.string()); }))
            << command << " never does anything";
    }
}

void DocumentRun::play() const {
    const Defects defects;
    const TestFolder folder;
    const int32_t first = Option("KX_SEED", 1), count = Option("KX_SEEDS", users),
                  edits = Option("KX_EDITS", 3);
    const bool checksLayout = getenv("KX_LAYOUT");
    std::vector<std::filesystem::path> chosen = FilesToEdit(files);
    std::erase_if(chosen, [&](const auto& file) { return !takes(file); });
    for (const std::filesystem::path& file : chosen)
        for (int32_t seed = first; seed < first + count; ++seed) {
            // With the targets .docx and .doc, seed 1 takes index 1 and so .doc, seed 2 takes
            // index 0 and so .docx, and so on in turn.
            const std::string own =
                targets.empty() ? file.extension().string() : targets[seed % targets.size()];
            const std::string target = folder / ("saved" + Option("KX_TARGET", own));
            const DocumentType kind = ClassifyDocumentPath(target);
            // Full detail needs a source and a target of one type. Otherwise, and for ppt, the
            // smaller of the wanted detail and sharedLooks is compared.
            const bool keepsAll = kind != DocumentType::ppt && kind == ClassifyDocumentPath(file.string());
            const Detail wanted = getenv("KX_LOOKS") ? Detail::looks : detail;
            const Detail shown = keepsAll ? wanted : std::min(wanted, Detail::sharedLooks);
            // Declared outside the try block so that the report of an exception can still list the
            // edits that led to it.
            std::string done;
            try {
                const auto document = OpenForEditing(file.string(), Option("KX_PASSWORD", ""));
                const std::unique_ptr<DocumentUser> user = makeUser(*document, static_cast<uint32_t>(seed));
                // A layout before the first edit, so that what differed already after opening is
                // not blamed on that edit.
                if (checksLayout) OutdatedLayoutOf(*document);
                // The second save replaces the file of the first.
                for (const int32_t save : {1, 2}) {
                    for (int32_t i = 0; i < edits; ++i) {
                        done += "\n  " + user->edit(Option("KX_ONLY", ""));
                        const std::string outdated = checksLayout ? OutdatedLayoutOf(*document) : "";
                        EXPECT_TRUE(outdated.empty())
                            << file.filename().string() << " seed " << seed << done << "\n"
                            << outdated;
                    }
                    const std::string loss = lossOf(*document, target, shown);
                    // This copy relies on lossOf having written the target file.
                    if (const std::filesystem::path kept = Option("KX_KEEP", ""); !kept.empty())
                        std::filesystem::copy_file(
                            target,
                            kept /
                                (file.stem().string() + '-' + std::to_string(seed) + '-' +
                                 std::to_string(save) + std::filesystem::path(target).extension().string()),
                            std::filesystem::copy_options::overwrite_existing);
                    EXPECT_TRUE(loss.empty()) << file.filename().string() << " seed " << seed << ", save "
                                              << save << " as " << own << done << "\n"
                                              << loss;
                }
            } catch (const EngineError& error) {
                ADD_FAILURE() << file.filename() << ", seed " << seed << done << "\n  " << error.what();
            }
        }
    if (!getenv("KX_FILES") && !getenv("KX_ONLY")) ExpectEachCommandToWork(*this);
}

}  // namespace kx
