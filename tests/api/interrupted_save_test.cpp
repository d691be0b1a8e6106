// Whatever happens while a file is saved, the old one or the new one is there, whole; and the app hears
// which.

#include <algorithm>
#include <filesystem>
#include <set>

#include "engine/api/protocol/edit_reports.h"
#include "engine/api/state/status.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_detect.h"
#include "engine/note/note_container.h"
#include "engine/office/workbook_save.h"
#include "engine/sheet/model/workbook.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/xwp/model/document.h"
#include "tests/api/disk_watch.h"
#include "tests/api/engine_fixture.h"
#include "tests/docx/docx_document.h"
#include "tests/note/note_document.h"
#include "tests/pptx/pptx_deck.h"
#include "tests/support/independent.h"
#include "tests/support/loose_parts.h"

namespace kx {
namespace {

// Each test gives expectSafety a way to save. It runs that many times under a DiskWatch, whose
// callback hears of the disk steps and can make one fail by returning false.
class InterruptedSave : public EngineTest {
protected:
    InterruptedSave() {
        SetDocumentDriver(nullptr);
        // The status of a save comes either inside a SheetActionResult or as the plain value. Both
        // end up in reported as one number, so the tests need not know which kind of document is
        // open.
        listener = [this](const ResultRecord& result) {
            if (result.code != ResultCode::saved) return;
            const int32_t status = result.data.holds<SheetActionResult>()
                                       ? result.data.as<SheetActionResult>().status
                                       : result.value;
            reported.push_back(status);
        };
        start();
    }

    void openFile(const std::string& name, std::string_view content) {
        WriteTestFile(sources / name, content);
        open((sources / name).c_str());
        tickUntilIdle();
        ASSERT_TRUE(GetEngineContext()) << name;
    }

    // Whether the app hears that it is done.
    bool save(const std::string& path) {
        // Nothing edits the document between the many saves of one test, so a text document is
        // marked as modified by hand before each.
        if (CWpDocument* document = GetTextDocument(*GetEngineContext())) document->m_bModified = true;
        reported.clear();
        send(EventCode::save, SaveEvent{.path = path});
        tickUntilIdle();
        // A failed save must report too, and just once. Silence and a second report are both
        // errors here.
        EXPECT_EQ(reported.size(), 1u);
        constexpr int32_t kSaved = 1, kSavedInPart = 16;
        return reported == std::vector{kSaved} || reported == std::vector{kSavedInPart};
    }

    // saveTo must be repeatable and return false when a step fails. The first call makes the old
    // file, the second is watched to count the steps, and the later ones have steps failed on
    // purpose. The folder must hold nothing else, because its entries are counted.
    void expectSafety(const std::string& name, const std::function<bool(const std::string& path)>& saveTo) {
        SCOPED_TRACE(name);
        const std::string path = folder / name;
        ASSERT_TRUE(saveTo(path));
        const std::string old = ReadTestFile(path);

        // What is on the disk at any moment is what a killed process leaves.
        int steps = 0, stepsUntilReplaced = 0;
        // A set keeps each distinct content once. After the old and the complete content are
        // erased, whatever remains is a state that was neither.
        std::set<std::string> seen{old};
        {
            const DiskWatch watch([&](DiskStep step) {
                ++steps;
                // A later rename overwrites the number, so the last one counts. Steps after it are
                // not failed below, since the new file is in place by then.
                if (step == DiskStep::rename) stepsUntilReplaced = steps;
                seen.insert(ReadTestFile(path));
                return true;
            });
            ASSERT_TRUE(saveTo(path));
        }
        const std::string complete = ReadTestFile(path);
        seen.erase(old), seen.erase(complete);
        EXPECT_TRUE(seen.empty()) << "the target was seen half written";

        constexpr int kMostTries = 40;
        // With staysFull, the chosen step and all after it fail, as on a full disk. Without it
        // that one step fails and later ones succeed, so a save that overlooks the error would
        // carry on and report success.
        for (const bool staysFull : {true, false}) {
            for (int attempt = 0; attempt < std::min(stepsUntilReplaced, kMostTries); ++attempt) {
                // Spreads at most 40 tries over the steps. With 100 steps, attempts 0, 1, 2 and 39
                // fail steps 0, 2, 5 and 97; with 40 or fewer, each step gets its turn. With no
                // rename seen the loop does not run, so nothing is divided by zero.
                const int failing = attempt * stepsUntilReplaced / std::min(stepsUntilReplaced, kMostTries);
                int step = 0;
                bool isSaved = false;
                {
                    const DiskWatch watch(
                        [&](DiskStep) { return staysFull ? step++ < failing : step++ != failing; });
                    isSaved = saveTo(path);
                }
                // step counts the calls made, so the failing one was reached only if step is
                // greater than failing. A save that took fewer steps this time met no failure and
                // proves nothing.
                if (step <= failing) continue;
                EXPECT_FALSE(isSaved) << "step " << failing << " of " << stepsUntilReplaced << " failed";
                EXPECT_TRUE(ReadTestFile(path) == complete) << "step " << failing;
                // The one entry is the target itself. A temporary file left behind would make it
                // two, even when the disk stays full during the clean-up.
                EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path()), {}), 1)
                    << "something is left beside the file";
            }
        }
        EXPECT_TRUE(saveTo(path)) << "afterwards";
        // The next target needs an empty folder, both for the count of entries and for its own
        // first save.
        std::filesystem::remove(path);
    }

    void expectSafeSaves(std::initializer_list<const char*> targets) {
        for (const char* target : targets)
            expectSafety(target, [this](const std::string& path) { return save(path); });
    }

    // Source files live apart from the saved ones, because expectSafety expects a single entry in
    // folder.
    TestFolder sources, folder;
    std::vector<int32_t> reported;
};

// The stream must be gone before a document is opened: it is in the engine's heap.
std::string BytesOfStream(std::shared_ptr<CStream> stream) {
    // Rewinding makes the rest of the stream the whole of it.
    stream->seek(0);
    return TextOf(stream->readRest());
}

TEST_F(InterruptedSave, OfATextDocument) {
    const std::string parts = ReadTestFile(KX_TEST_DATA "/docx/drawings.docx_parts");
    const std::string file = BytesOfStream(BuildDocx(SplitLooseParts(parts)));
    openFile("a.docx", file);
    expectSafeSaves({"a.tvk", "a.docx", "a.doc", "a.mht", "a.txt", "a.pdf"});
}

TEST_F(InterruptedSave, OfAPresentation) {
    const std::string parts = ReadTestFile(KX_TEST_DATA "/pptx/slide.pptx_parts");
    const std::string file = BytesOfStream(pptx::BuildDeck(SplitLooseParts(parts)));
    openFile("a.pptx", file);
    expectSafeSaves({"a.pptx", "a.ppt", "a.pdf"});
}

TEST_F(InterruptedSave, OfAWorkbook) {
    openFile("a.xlsx", ReadTestFile(KX_TEST_DATA "/workbook/budget.xlsx"));
    expectSafeSaves({"a.xlsx", "a.xls"});
}

// Their files are updated. They are not written anew, with less in them, for want of room.
TEST_F(InterruptedSave, OfAnOlderFormat) {
    openFile("a.doc", ReadTestFile(KX_TEST_DATA "/doc/kept.doc"));
    expectSafeSaves({"a.doc"});
    openFile("a.xls", ReadTestFile(KX_TEST_DATA "/workbook/controls.xls"));
    expectSafeSaves({"a.xls"});
}

// A cancelled save still answers with the saved code, once, but with a status of its own, and
// leaves no target behind.
TEST_F(InterruptedSave, ThatIsCancelledIsNoFailure) {
    constexpr int32_t kEnded = 48;
    constexpr int32_t kRows = 20000;  // too many for three ticks, however fast the machine
    std::string text;
    for (int32_t row = 0; row < kRows; ++row) text += "line\n";
    const std::string book = sources / "book.xls";
    {
        sheet::xlsWorkbook workbook;
        workbook.setupDefaults();
        workbook.addSheet();
        // One cell in row 20000 makes the sheet long without filling the rows above it.
        workbook.getSheet(0)->setCellText(kRows, 0, "end");
        WorkbookSave(workbook, book, WorkbookFormat::xls);
    }
    for (const auto& [name, content] : {std::pair("a.txt", text), {"a.xls", ReadTestFile(book)}}) {
        openFile(name, content);
        reported.clear();
        // Sent directly, as save() would tick until idle and leave nothing to cancel.
        send(EventCode::save, SaveEvent{.path = folder / "a.pdf"});
        while (Status().save.state != SaveState::saving) tick();
        for (int ticks = 0; ticks < 3; ++ticks) tick();
        send(EventCode::cancel);
        tickUntilIdle();
        EXPECT_EQ(reported, std::vector{kEnded}) << name;
        EXPECT_FALSE(std::filesystem::exists(folder / "a.pdf")) << name;
    }
}

TEST_F(InterruptedSave, OfOtherFiles) {
    // Turns an EngineError into the false that expectSafety expects. Other exceptions pass through
    // and fail the test.
    const auto succeeds = [](const auto& write) {
        try {
            write();
            return true;
        } catch (const EngineError&) {
            return false;
        }
    };
    EngineBitmap bitmap;
    ASSERT_TRUE(bitmap.create(40, 30));
    for (const int32_t format : {int32_t{kFormatPng}, int32_t{kFormatJpeg}, int32_t{kFormatBmp}})
        expectSafety("picture", [&](const std::string& path) { return bitmap.saveToFile(path, format); });

    sheet::xlsWorkbook workbook;
    workbook.setupDefaults();
    workbook.addSheet();
    workbook.getSheet(0)->setCellText(0, 0, "text");
    expectSafety("sheet.txt", [&](const std::string& path) {
        return succeeds([&] { SaveSheetAsText(*workbook.getSheet(0), path); });
    });

    const std::string cover = sources / "cover.png", note = sources / "a.tvk";
    ASSERT_TRUE(bitmap.saveToFile(cover, kFormatPng));
    BuildNote(note, {});
    expectSafety("a.tvk", [&](const std::string& path) {
        // ReplaceImage works on an existing note, so the first call puts a copy there. That call
        // is not watched, and later ones find the file, so the copying is never among the counted
        // steps.
        if (!std::filesystem::exists(path)) std::filesystem::copy_file(note, path);
        return succeeds([&] { note::ReplaceImage(path, {note::kCover, 1}, cover); });
    });
}

}  // namespace
}  // namespace kx
