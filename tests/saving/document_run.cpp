#include "tests/saving/document_run.h"

#include <gtest/gtest.h>

#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/model/document.h"
#include "tests/saving/random_runs.h"
#include "tests/support/independent.h"

namespace kx {

void DocumentRun::play() const {
    const Defects defects;
    const TestFolder folder;
    const int32_t first = Option("KX_SEED", 1), count = Option("KX_SEEDS", users),
                  edits = Option("KX_EDITS", 3);
    std::vector<std::filesystem::path> chosen = FilesToEdit(files);
    std::erase_if(chosen, [&](const auto& file) { return !takes(file); });
    for (const std::filesystem::path& file : chosen)
        for (int32_t seed = first; seed < first + count; ++seed) {
            const std::string own =
                targets.empty() ? file.extension().string() : targets[seed % targets.size()];
            const std::string target = folder / ("saved" + Option("KX_TARGET", own));
            const DocumentType kind = ClassifyDocumentPath(target);
            const bool keepsAll = kind != DocumentType::ppt && kind == ClassifyDocumentPath(file.string());
            const Detail wanted = getenv("KX_LOOKS") ? Detail::looks : detail;
            const Detail shown = keepsAll ? wanted : std::min(wanted, Detail::sharedLooks);
            std::string done;
            try {
                const auto document = OpenForEditing(file.string(), Option("KX_PASSWORD", ""));
                const std::unique_ptr<DocumentUser> user = makeUser(*document, static_cast<uint32_t>(seed));
                // The second save replaces the file of the first.
                for (const int32_t save : {1, 2}) {
                    for (int32_t i = 0; i < edits; ++i) done += "\n  " + user->edit(Option("KX_ONLY", ""));
                    const std::string loss = lossOf(*document, target, shown);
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
}

}  // namespace kx
