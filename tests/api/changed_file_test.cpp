// The document's file may change on the disk while it is open, by the hand of another program.

#include <gmock/gmock.h>

#include <filesystem>

#include "engine/api/protocol/app_codes.h"
#include "engine/api/protocol/edit_reports.h"
#include "engine/api/protocol/events_objects.h"
#include "engine/api/protocol/events_text.h"
#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/stream/base64.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/queries/note_pages.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/xwp/model/document.h"
#include "tests/api/engine_fixture.h"
#include "tests/docx/docx_document.h"
#include "tests/image/test_picture.h"
#include "tests/note/note_document.h"
#include "tests/pptx/pptx_deck.h"
#include "tests/support/independent.h"
#include "tests/support/loose_parts.h"
#include "tools/inspect/inspect.h"

namespace kx {
namespace {

// Opens and saves real files in a folder of its own. Between the two, the tests change the file
// behind the engine's back, and then look at the status of the save and at what is on the disk.
class ChangedFile : public EngineTest {
protected:
    ChangedFile() {
        SetDocumentDriver(nullptr);
        listener = [this](const ResultRecord& result) {
            if (result.code != ResultCode::saved) return;
            // Spreadsheets send their status within a record, other documents as the plain value.
            saved = result.data.holds<SheetActionResult>() ? result.data.as<SheetActionResult>().status
                                                           : result.value;
        };
        start();
    }

    void openFile(const std::string& path) {
        open(path.c_str());
        tickUntilIdle();
    }
    int32_t save(const std::string& path) {
        // The engine may treat a document without changes differently, so the flag is set from
        // `isEdited` before each save. It exists only for text documents.
        if (CWpDocument* document = GetTextDocument(*GetEngineContext())) document->m_bModified = isEdited;
        // Cleared before sending, so that 0 means that no answer came, and an earlier status
        // cannot be mistaken for the new one.
        saved = 0;
        send(EventCode::save, SaveEvent{.path = path});
        tickUntilIdle();
        return saved;
    }
    static std::string text() { return GetEngineContext() ? DocumentText(*GetEngineContext()) : ""; }

    bool isEdited = true;
    int32_t saved = 0;
    TestFolder folder;
};

// The stream must be gone before a document is opened: it is in the engine's heap.
std::string DeckFile() {
    const std::string parts = ReadTestFile(KX_TEST_DATA "/pptx/slide.pptx_parts");
    const auto file = pptx::BuildDeck(SplitLooseParts(parts));
    // readRest starts at the current position, which has to be the beginning for the whole file.
    file->seek(0);
    return TextOf(file->readRest());
}

TEST_F(ChangedFile, IsNotTakenForTheUnchangedDocument) {
    WriteTestFile(folder / "deck.pptx", DeckFile());
    for (const std::string ending : {".docx", ".doc", ".pptx", ".ppt", ".tvk", ".xlsx", ".xls"}) {
        SCOPED_TRACE(ending);
        const std::string own = folder / ("own" + ending), copy = folder / ("copy" + ending);
        // ".pp" covers both presentation formats and ".xls" both workbook formats; the remaining
        // endings start from the letter.
        openFile(ending.starts_with(".pp")    ? folder / "deck.pptx"
                 : ending.starts_with(".xls") ? KX_TEST_DATA "/workbook/budget.xls"
                                              : KX_TEST_DATA "/doc/letter.doc");
        // Converts the source to the format under test. Opening the result makes `own` the
        // document's own file, which the following saves write over.
        save(own);
        openFile(own);
        // The previous round has left this false.
        isEdited = true;
        save(own);
        const std::string shown = text();
        // Otherwise two empty texts could pass as equal at the end.
        ASSERT_GT(shown.size(), 10u);

        WriteTestFile(own, "another program's");
        // Without changes, a save could be taken for done already. It has to notice that the file
        // on the disk is no longer the one it knows.
        isEdited = false;
        EXPECT_EQ(save(own), kErrorCannotWriteFile) << "nothing was written, and the file is another one";
        EXPECT_EQ(ReadTestFile(own), "another program's");
        // The refused save must not harm the open document: a copy still receives the complete
        // text.
        save(copy);
        openFile(copy);
        EXPECT_EQ(text(), shown);
    }
}

// Pictures are read when they are needed. A file that was replaced is still there for that.
TEST_F(ChangedFile, IsNotSavedOverWithoutThePicturesThatItHad) {
    constexpr int32_t kSaved = 1, kSavedInPart = 16;
    const std::string parts = ReadTestFile(KX_TEST_DATA "/docx/drawings.docx_parts"),
                      own = folder / "own.docx";
    const std::string file = [&] {
        const auto docx = BuildDocx(SplitLooseParts(parts));
        docx->seek(0);
        return TextOf(docx->readRest());
    }();
    impNativeSetHeapSize(0);  // as for a file that is too large to be kept in memory
    for (const bool isReplaced : {false, true}) {
        WriteTestFile(own, file);
        openFile(own);
        // Two ways to change a file. Writing to `own` directly changes the bytes that the engine
        // still wants to read. Renaming another file over it gives the name to a new file, while
        // the old one remains readable for whoever has it open.
        const std::string theirs = isReplaced ? folder / "theirs" : own;
        WriteTestFile(theirs, "another program's");
        if (isReplaced) std::filesystem::rename(theirs, own);
        // After the direct write the pictures can no longer be read, and the copy is saved without
        // them.
        EXPECT_EQ(save(folder / "copy.docx"), isReplaced ? kSaved : kSavedInPart);
        openFile(folder / "copy.docx");
        // The open document is now the copy, so `own` is an ordinary target and may be replaced,
        // whatever it contains.
        EXPECT_EQ(save(own), kSaved) << "as another file";

        // Starts again from the same file, this time to save over the document's own file.
        WriteTestFile(own, file);
        openFile(own);
        WriteTestFile(theirs, "another program's");
        if (isReplaced) std::filesystem::rename(theirs, own);
        // Only a save that still has its pictures may replace the file; otherwise the other
        // program's content stays.
        EXPECT_EQ(save(own), isReplaced ? kSaved : int32_t{kErrorCannotWriteFile});
        EXPECT_EQ(ReadTestFile(own) == "another program's", !isReplaced);
    }
    // The heap size is not part of the fixture, so it is set again for what follows.
    impNativeSetHeapSize(60);
}

TEST_F(ChangedFile, IsSavedElsewhereAndNeverOverItselfWhenAPartIsDamaged) {
    constexpr int32_t kSavedInPart = 16;
    const auto letters = [] {  // a new slide may have an empty title
        std::string all = text();
        std::erase(all, '\n');
        return all;
    };
    const std::string deck = folder / "deck.pptx";
    WriteTestFile(deck, DeckFile());
    const struct {
        std::string source, ending;
        std::string_view part;
    } cases[] = {{KX_TEST_DATA "/doc/letter.doc", ".docx", "docProps/core.xml"},
                 {KX_TEST_DATA "/workbook/budget.xls", ".xlsx", "docProps/core.xml"},
                 {deck, ".pptx", "theme1"}};
    for (const auto& [source, ending, part] : cases) {
        SCOPED_TRACE(ending);
        const std::string own = folder / ("own" + ending), copy = folder / ("copy" + ending);
        openFile(source);
        save(own);
        std::string file = ReadTestFile(own);
        constexpr size_t kExtraField = 17;
        // Finds the data of a part within the ZIP file: its local header ends with the name and an
        // extra field, and the data follows. "theme1" is only a piece of a name, so the result is
        // a little too early there; the 20 bytes added below make up for it.
        const size_t data = file.find(part) + part.size() + kExtraField;
        // Exclusive or with a value other than 0 is sure to change each of the ten bytes.
        for (size_t at = data + 20; at < data + 30; ++at) file.at(at) ^= 0x55;
        WriteTestFile(own, file);

        openFile(own);
        const std::string shown = letters();
        ASSERT_GT(shown.size(), 10u);
        // Part of the file could not be read, so a save would lose it for good. The file has to
        // stay as it is, byte for byte.
        EXPECT_EQ(save(own), kErrorReadInPart);
        EXPECT_EQ(ReadTestFile(own), file);
        // Elsewhere nothing can be lost, so the same document is saved, with a status that tells
        // of the gap.
        EXPECT_EQ(save(copy), kSavedInPart);
        openFile(copy);
        // The damaged parts contain none of the text, so it has to be complete.
        EXPECT_EQ(letters(), shown);
    }
}

// The app saves notes all the time. Of a locked photo or recording, what stands before the damage can be
// deciphered.
TEST_F(ChangedFile, ANoteWithADamagedPhotoOrRecordingIsSavedWithAllThatCanBeHad) {
    constexpr int32_t kSaved = 1, kSavedInPart = 16;
    const std::string own = folder / "own.tvk", password = "open sesame", photo = "tavlo/media/color.jpg",
                      recording = "tavlo/media/voice.3gp";
    WriteTestFile(folder / "voice.3gp", std::string(1000, 'v'));
    // What the parts hold when undamaged, for the comparison at the end.
    const std::map<std::string, std::string> contents = {
        {photo, ReadTestFile(KX_TEST_DATA "/image/color.jpg")}, {recording, std::string(1000, 'v')}};
    // The fixed part of a local ZIP header takes 30 bytes and stands before the name, so kHeader
    // hits its first byte. Both names are 21 bytes long, so kData hits a place 79 bytes behind
    // them.
    enum Place { kHeader = -30, kData = 100 };  // from the part's name
    const struct {
        std::string part;
        bool isLocked;
        Place damage;
        // How many bytes must survive at least. With a damaged header the part is lost as a whole.
        size_t kept;
    } cases[] = {{photo, false, kHeader, 0},
                 {recording, false, kHeader, 0},
                 {photo, true, kData, 50},
                 {recording, true, kData, 50}};
    for (const auto& [part, isLocked, damage, kept] : cases) {
        SCOPED_TRACE(part + (isLocked ? " of a locked note" : ""));
        send(EventCode::newDocument, NewDocumentEvent{.path = own});
        tickUntilIdle();
        send(EventCode::insertText, InsertTextEvent{.text = "Holiday", .committed = 1});
        send(EventCode::insertImage, ImageEvent{.path = KX_TEST_DATA "/image/color.jpg"});
        tickUntilIdle();
        CWpDocument& document = *GetTextDocument(*GetEngineContext());
        // The recording is attached directly to the document, without an event.
        SetRecordDataPath(document, folder / "voice.3gp", 1);
        document.m_bLocked = isLocked;
        document.m_LockPassword = Utf8ToRefString(isLocked ? password : "");
        ASSERT_EQ(save(own), kSaved);
        std::string file = ReadTestFile(own);
        // The negative offset wraps around in the unsigned sum, which still comes out 30 lower.
        file.at(file.find(part) + damage) ^= 0x55;
        WriteTestFile(own, file);

        // The first round opens the damaged note and saves over it, which the other formats
        // refuse. The second round opens the result, which has to be whole again.
        for (const int32_t expected : {kSavedInPart, kSaved}) {
            send(EventCode::openWithPassword,
                 OpenWithPasswordEvent{.path = own, .password = isLocked ? password : ""});
            tickUntilIdle();
            EXPECT_EQ(text(), "Holiday\n");
            EXPECT_EQ(save(own), expected);
            // save() has set the flag before. It is cleared only by a complete save, so after a
            // partial one the note still counts as changed.
            EXPECT_EQ(GetTextDocument(*GetEngineContext())->m_bModified, expected == kSavedInPart);
        }
        const auto items = ItemsOf(own, isLocked ? password : "");
        for (const auto& [name, whole] : contents) {
            // Only the damaged part may be shorter; the other one has to be there in full.
            const size_t size = name == part ? kept : whole.size();
            // A part of which nothing could be kept must be missing altogether, not present and
            // empty.
            EXPECT_TRUE(size == 0 ? !items.contains(name) : items.at(name).starts_with(whole.substr(0, size)))
                << name;
        }
    }
}

TEST_F(ChangedFile, AMessageIsNotReplacedWithoutAPhotoForWhichThereWasNoRoom) {
    constexpr int32_t kSavedInPart = 16;
    constexpr char kUpsideDown = 3;
    // At four bytes a pixel, 12000 x 9000 pixels would take 432 million bytes.
    const std::string own = folder / "own.mht", copy = folder / "copy.mht",
                      photo = AsPhoto(PlainJpeg({12000, 9000}), kUpsideDown),
                      page =
                          "MIME-Version: 1.0\r\nContent-Type: text/html\r\n\r\n<p>Holiday"
                          "<img src='data:image/jpeg;base64," +
                          Base64Encode(BytesOf(photo)) + "'>";
    WriteTestFile(own, page);
    openFile(own);
    EXPECT_EQ(save(own), kErrorReadInPart);
    // Compared within EXPECT_TRUE, since EXPECT_EQ would print the long page on a failure.
    EXPECT_TRUE(ReadTestFile(own) == page);
    EXPECT_EQ(save(copy), kSavedInPart);
    openFile(copy);
    // The message is still readable in the copy, though its photo is gone.
    EXPECT_THAT(text(), testing::HasSubstr("Holiday"));
}

TEST_F(ChangedFile, IsNotReplacedByATextThatLacksWhatStandsBehindDamage) {
    constexpr int32_t kSavedInPart = 16;
    // The run is not closed before its paragraph ends, so this is not well-formed XML.
    const std::string own = folder / "own.docx", copy = folder / "copy.docx", damage = "<w:p><w:r></w:p>";
    // The main document is sound in each case, and one other part is damaged. The footnotes and
    // the header are referred to from the text, the comments and the styles are not; the result
    // has to be the same.
    const DocxParts cases[] = {
        {{"footnotes", damage}, {"document", P(R("text") + "<w:r><w:footnoteReference w:id='2'/></w:r>")}},
        {{"comments", damage}, {"document", P("text")}},
        {{"styles", damage}, {"document", P("text")}},
        {{"header1", damage},
         {"document",
          P("text") + "<w:sectPr><w:headerReference w:type='default' r:id='header1'/></w:sectPr>"}}};
    for (const DocxParts& parts : cases) {
        SCOPED_TRACE(parts.begin()->first);
        const std::string file = [&] {
            const auto docx = BuildDocx(parts);
            docx->seek(0);
            return TextOf(docx->readRest());
        }();
        // Written anew for each case, so `own` holds the damage of the current one.
        WriteTestFile(own, file);
        openFile(own);
        EXPECT_EQ(save(own), kErrorReadInPart);
        EXPECT_EQ(ReadTestFile(own), file);
        // The same document may be saved under another name, with the status for a partial save.
        EXPECT_EQ(save(copy), kSavedInPart);
    }
}

}  // namespace
}  // namespace kx
