// While a protected document is open, edited and saved, neither its text nor its password is on the disk or
// in the log.

#include <filesystem>

#include "engine/api/protocol/events_text.h"
#include "engine/common/platform.h"
#include "engine/office/storage/compound_file.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/xwp/model/document.h"
#include "tests/api/disk_watch.h"
#include "tests/api/engine_fixture.h"
#include "tests/note/note_document.h"
#include "tests/support/independent.h"
#include "tools/inspect/inspect.h"

namespace kx {
namespace {

constexpr char kPassword[] = "Sésame";  // or begins with it

// Works on real protected files in a folder of its own, which also holds the temporary files and
// the clipboard, so that one search through the folder covers them all.
class Secrets : public EngineTest {
protected:
    Secrets() {
        SetDocumentDriver(nullptr);
        std::filesystem::create_directory(temporary);
        impNativeSetTempPath(temporary);
        impNativeSetClipboardDirectory(folder / "clipboard");
        listener = [this](const ResultRecord& result) {
            if (result.code == ResultCode::terminated) ADD_FAILURE() << "terminated";
            if (result.code == ResultCode::saved) ++saves;
        };
        start();
    }

    void ask(EventCode code, AnyRecord record = {}) {
        send(code, std::move(record));
        tickUntilIdle();
    }

    // A package that is no longer enciphered shows its parts' names.
    void lookForSecrets(const std::string& text) {
        // Widens each byte to 16 bits, which is how ASCII text looks where a file stores it in
        // two-byte characters.
        const std::u16string wide(text.begin(), text.end());
        const std::string words[] = {
            text, {reinterpret_cast<const char*>(wide.data()), 2 * wide.size()}, kPassword, "_rels/"};
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path())) {
            if (!entry.is_regular_file()) continue;
            const std::string content = ReadTestFile(entry.path());
            for (const std::string& word : words)
                EXPECT_EQ(content.find(word), content.npos) << entry.path() << " holds " << word;
        }
    }

    void workOn(const std::string& name, const std::string& password) {
        SCOPED_TRACE(name);
        const std::string path = folder / name;
        std::filesystem::copy_file(KX_TEST_DATA "/office/" + name, path);
        ask(EventCode::openWithPassword, OpenWithPasswordEvent{.path = path, .password = password});
        ASSERT_TRUE(GetEngineContext());
        const std::string text = DocumentText(*GetEngineContext());
        // Leaves out the first letter, so that the word is found with a capital and without.
        const std::string secret = text.substr(text.find("ecret"), 5);
        ASSERT_EQ(secret, "ecret") << text;
        {
            // The comma runs the search first and then returns true, at each step that the watch
            // reports.
            const DiskWatch watch([&](DiskStep) { return lookForSecrets(secret), true; });
            // Marked as changed, so that there is something to save. Documents that are no text
            // have no such object here.
            if (CWpDocument* document = GetTextDocument(*GetEngineContext())) document->m_bModified = true;
            ask(EventCode::save, SaveEvent{.path = path});
            ask(EventCode::print, PrintEvent{.firstPage = 1, .lastPage = 1});
            ask(EventCode::selectAll);
            ask(EventCode::copy, ClipboardEvent{});
        }
        // Sets the counter back to 0 for the next file.
        EXPECT_EQ(std::exchange(saves, 0), 1);
        ask(EventCode::close);
        lookForSecrets(secret);
        EXPECT_TRUE(std::filesystem::is_empty(temporary));
    }

    TestFolder folder;
    const std::string temporary = folder / "temporary";
    int saves = 0;
};

TEST_F(Secrets, AreNeitherOnTheDiskNorInTheLog) {
    // In this style the child process runs the test anew from its start instead of going on from a
    // fork.
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    setenv("KX_LOG", "1", true);
    const auto work = [this] {
        // The escape takes exactly four digits, so the final 1 is a character of its own.
        for (const char* name : {"protected.docx", "protected.doc", "protected.xls"})
            workOn(name, kPassword + std::string("\u04161"));
        workOn("protected.pptx", kPassword);
        // Failures noted in the child do not reach the parent by themselves; the exit code carries
        // them over.
        std::exit(HasFailure());
    };
    // Matches what the child wrote to its error output. Looking for the common beginning covers
    // both passwords.
    EXPECT_EXIT(work(), testing::ExitedWithCode(0), testing::Not(testing::HasSubstr(kPassword)));
}

}  // namespace
}  // namespace kx
