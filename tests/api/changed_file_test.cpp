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
        if (CWpDocument* document = GetTextDocument(*GetEngineContext())) document->m_bModified = isEdited;
        send(EventCode::save, SaveEvent{.path = path});
        tickUntilIdle();
    }
    static std::string text() { return GetEngineContext() ? DocumentText(*GetEngineContext()) : ""; }

    bool isEdited = true;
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
        isEdited = true;
        save(own);
        const std::string shown = text();
        ASSERT_GT(shown.size(), 10u);

        WriteTestFile(own, "another program's");
        isEdited = false;
        save(copy);
        openFile(copy);
        EXPECT_EQ(text(), shown);
    }
}

TEST_F(ChangedFile, CanBeSavedElsewhereWhenAPartIsDamaged) {
    constexpr std::string_view kPart = "docProps/core.xml";
    for (const std::string ending : {".docx", ".xlsx"}) {
        SCOPED_TRACE(ending);
        const std::string own = folder / ("own" + ending), copy = folder / ("copy" + ending);
        openFile(ending == ".docx" ? KX_TEST_DATA "/doc/letter.doc" : KX_TEST_DATA "/workbook/budget.xls");
        save(own);
        std::string file = ReadTestFile(own);
        constexpr size_t kExtraField = 17;
        const size_t data = file.find(kPart) + kPart.size() + kExtraField;
        for (size_t at = data + 20; at < data + 30; ++at) file.at(at) ^= 0x55;
        WriteTestFile(own, file);

        openFile(own);
        const std::string shown = text();
        ASSERT_GT(shown.size(), 10u);
        save(copy);
        openFile(copy);
        EXPECT_EQ(text(), shown);
    }
}

}  // namespace
}  // namespace kx
