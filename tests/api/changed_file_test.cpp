// The document's file may change on the disk while it is open, by the hand of another program.

#include <filesystem>

#include "engine/viewer/text_document/document_host.h"
#include "engine/xwp/model/document.h"
#include "tests/api/engine_fixture.h"
#include "tests/pptx/pptx_deck.h"
#include "tests/support/independent.h"
#include "tests/support/loose_parts.h"
#include "tools/inspect/inspect.h"

namespace kx {
namespace {

class ChangedFile : public EngineTest {
protected:
    ChangedFile() {
        SetDocumentDriver(nullptr);
        start();
    }

    void openFile(const std::string& path) {
        open(path.c_str());
        tickUntilIdle();
    }
    void save(const std::string& path) {
        answers();
        send(EventCode::save, SaveEvent{.path = path});
        tickUntilIdle();
        const Answers heard = answers();
        EXPECT_EQ(std::ranges::count(heard, "262:261 1"), 1) << path;
    }
    static std::string text() { return DocumentText(*GetEngineContext()); }

    TestFolder folder;
};

// The stream must be gone before a document is opened: it is in the engine's heap.
std::string DeckFile() {
    const std::string parts = ReadTestFile(KX_TEST_DATA "/pptx/slide.pptx_parts");
    const auto file = pptx::BuildDeck(SplitLooseParts(parts));
    file->seek(0);
    return TextOf(file->readRest());
}

TEST_F(ChangedFile, IsNotTakenForTheUnchangedDocument) {
    WriteTestFile(folder / "deck.pptx", DeckFile());
    for (const std::string ending : {".docx", ".doc", ".pptx", ".ppt", ".tvk"}) {
        SCOPED_TRACE(ending);
        const bool isSlides = ending.starts_with(".pp");
        const std::string own = folder / ("own" + ending), copy = folder / ("copy" + ending);
        openFile(isSlides ? folder / "deck.pptx" : KX_TEST_DATA "/doc/letter.doc");
        save(own);
        openFile(own);
        GetTextDocument(*GetEngineContext())->m_bModified = true;
        save(own);
        const std::string shown = text();
        ASSERT_GT(shown.size(), 10u);

        WriteTestFile(own, "another program's");
        save(copy);
        openFile(copy);
        EXPECT_EQ(text(), shown);
    }
}

}  // namespace
}  // namespace kx
