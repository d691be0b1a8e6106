/*
 * Sends text files through a document and back: bytes are decoded into lines, laid out or edited,
 * and saved again, and the result is compared with the bytes or the text that went in. The fixture
 * writes in.txt, gives a new document a filter for it, and completes the loading before it saves,
 * as text that is still unread could not be saved. Tests that expect untouched bytes back also
 * give the filter a FileVersion of in.txt. The StepLoad tests replace the filter by SlowReader,
 * whose count of reads shows how far the loading went.
 */
#include "engine/xwp/host/plain_text.h"

#include <gtest/gtest.h>

#include "engine/common/errors.h"
#include "engine/common/memory/heap_account.h"
#include "engine/common/scoped_value.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/utf8.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/host/text_encoding.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/lookups.h"
#include "tests/support/independent.h"
#include "tests/xwp/edited_document.h"
#include "tests/xwp/painted_document.h"

namespace kx {
namespace {

using namespace std::string_view_literals;

class PlainTextFile : public testing::Test {
protected:
    // Replaces the document of an earlier call, so that one test can run several inputs through
    // the same folder. The document is initialized before it gets its filter, and owns the filter
    // from then on. Nothing is loaded here beyond what OpenTextDocument does itself.
    void open(std::string_view bytes) {
        WriteTestFile(folder / "in.txt", bytes);
        document = std::make_unique<CWpDocument>();
        initDocument(*document, DocumentType::plainText);
        document->m_pDocFilter = OpenTextDocument(*document, folder / "in.txt", "");
    }
    // Marks the document as modified, since an unmodified one may be copied from its file without
    // being encoded, and the tests that call this are about the encoding.
    std::string savedBytes() {
        finishLoading(*document);
        document->m_bModified = true;
        SavePlainText(*document, folder / "out.txt");
        return ReadTestFile(folder / "out.txt");
    }
    std::u16string saved() { return DecodePlainText(BytesOf(savedBytes())); }

    TestFolder folder;
    std::unique_ptr<CWpDocument> document;
};

TEST_F(PlainTextFile, IsSavedElsewhereAlsoWhenItFillsTheMemory) {
    std::string text;
    for (int line = 0; line < 20'000; ++line) text += "line " + std::to_string(line) + " of a long text\n";
    open(text);
    document->m_pDocFilter->file = FileVersion(folder / "in.txt");
    finishLoading(*document);
    const std::u16string whole = saved();
    const SpareEngine spare;
    // Leaves room for 508,890 bytes, one for each character of the text, whereas its UTF-16 form
    // takes two bytes a character.
    const ScopedValue full(g_HeapAccount.ceiling, g_HeapAccount.used() + text.size());
    EXPECT_THROW(saved(), std::exception) << "the file stays as it is";
    // With this status the save that threw a moment ago has to succeed under the same ceiling: an
    // incomplete document cannot refer to its file for the rest, so what was read must be written
    // out.
    document->m_nLoadStatus = kErrorOutOfMemory;  // the rest of the file was not read
    document->m_bModified = true;
    SavePlainText(*document, folder / "out.txt");
    // Lifts the ceiling for the checks below. The two scoped values end in reverse order, so the
    // low ceiling comes back first and then the one from before the test.
    const ScopedValue free(g_HeapAccount.ceiling, HeapAccount::kUnlimited);
    const std::string bytes = ReadTestFile(folder / "out.txt");
    EXPECT_TRUE(DecodePlainText(BytesOf(bytes)).starts_with(u"line 0 of a long text\r\nline 1 of"));
    EXPECT_GT(bytes.size(), text.size());
}

TEST_F(PlainTextFile, KeepsItsEncodingAndLineEnds) {
    // Pairs of file bytes and the text they stand for. Literals with zero bytes need the sv
    // suffix, as a plain literal would end at its first zero. The UTF-32 mark FF FE 00 00 begins
    // with the UTF-16 mark FF FE, so the longer one has to be recognized first.
    const std::pair<std::string_view, std::u16string_view> kCases[] = {
        {"a\r\n\r\nb\r\n", u"a\r\n\r\nb\r\n"},
        {"a\rb\r", u"a\rb\r"},
        {"\xEF\xBB\xBF한\tb", u"한\tb"},
        {"ไทย (שלום) سلام لا 😀 e\u0301", u"ไทย (שלום) سلام لا 😀 e\u0301"},
        {"\xFF\xFE\x5C\xD5\x0A\0a\0"sv, u"한\na"},
        {"\xFE\xFF\xD5\x5C\0a"sv, u"한a"},
        {"\xFF\xFE\0\0\x5C\xD5\0\0\0\xF6\1\0"sv, u"한😀"},
        {"\0\0\xFE\xFF\0\0\xD5\x5C\0\1\xF6\0"sv, u"한😀"},
        {"a\0 \0\x5C\xD5"sv, u"a 한"},
        {"\0a\0 \xD5\x5C"sv, u"a 한"},
        {"Gr\xFC\xDF"
         "e aus K\xF6ln\n",
         u"Grüße aus Köln\n"},
    };
    for (const auto& [bytes, text] : kCases) {
        open(bytes);
        EXPECT_EQ(DecodePlainText(BytesOf(bytes)), text) << bytes;
        EXPECT_EQ(savedBytes(), bytes);
    }
    // This document has no FileVersion, so mixed line ends are not kept. The lines are "a", "b",
    // an empty one and "c", and each gets the "\n" that ended the first.
    open("a\nb\r\n\rc\n");  // the first line end stands for all
    EXPECT_EQ(savedBytes(), "a\nb\n\nc\n");
}

TEST_F(PlainTextFile, BecomesUtf16ForCharactersThatItsCodePageLacks) {
    // The literal is divided because a hex escape takes in all hex digits that follow: "\xDFe"
    // would be read as one number.
    open(
        "Gr\xFC\xDF"
        "e aus K\xF6ln\n");
    finishLoading(*document);
    // One arrow that the code page cannot express changes the encoding of the whole file, not of
    // its line. The line end changes with it, from "\n" to "\r\n".
    insertCharsAt(*document, *getFirstLine(*document), 0, CTextCharArray(u"→", 1, 0), Undo::unrecorded);
    EXPECT_TRUE(savedBytes().starts_with("\xFF\xFE"));
    EXPECT_EQ(saved(), u"→Grüße aus Köln\r\n");
}

// UTF-16 without a mark is recognized by its spaces and Latin letters.
TEST_F(PlainTextFile, BecomesUtf16WithAMarkWhenItsEncodingCouldNotBeGuessedAgain) {
    open("a\0"sv);
    finishLoading(*document);
    CLine& line = *getFirstLine(*document);
    // Twenty-two ideographs beside a single Latin letter, with no space among them, leave nothing
    // to recognize UTF-16 by, so the saved file needs the mark that the opened one did without.
    insertCharsAt(*document, line, 0, CTextCharArray(u"漢字漢字漢字漢字漢字漢字漢字漢字漢字漢字漢字", 22, 0),
                  Undo::unrecorded);
    EXPECT_TRUE(savedBytes().starts_with("\xFF\xFE"));
    EXPECT_EQ(saved(), u"漢字漢字漢字漢字漢字漢字漢字漢字漢字漢字漢字a");
}

TEST_F(PlainTextFile, IsReadAsJapaneseWhereItsKanaTellUtf16) {
    constexpr std::u16string_view kText = u"明日は九時に、駅で会いましょう。";
    for (const int codePage : {kCodePageUtf16BigEndian, kCodePageUtf16LittleEndian})
        EXPECT_EQ(DecodeTextFile(AsBytes(WideToMultiByte(codePage, kText))).text, kText);
    // Digits must not pass for Japanese in UTF-16: the bytes of "10", 31 30, make U+3031 in little
    // endian order, which is close to the kana. Such files still have to begin with the two
    // digits.
    for (const std::string_view prices : {"10203040", "10\x89~20\x89~", "1000\x89~"})
        EXPECT_TRUE(DecodeTextFile(AsBytes(prices)).text.starts_with(u"10")) << prices;
}

TEST_F(PlainTextFile, IsCopiedWithItsDamageWhileItIsUnchanged) {
    constexpr std::string_view kDamaged = "é caf\xC3\xA9 \xFF ü\r\nb\nc";
    open(kDamaged);
    document->m_pDocFilter->file = FileVersion(folder / "in.txt");
    finishLoading(*document);
    // savedBytes() is avoided here because it would set this flag. The byte FF is not valid in
    // UTF-8, so the decoded text alone could not give it back; a copy of the file can.
    document->m_bModified = false;
    SavePlainText(*document, folder / "out.txt");
    EXPECT_EQ(ReadTestFile(folder / "out.txt"), kDamaged);
}

// Bytes that are no characters, and line ends of several kinds, are only in the file.
TEST_F(PlainTextFile, KeepsTheBytesOfEachLineThatIsNotEdited) {
    // Each file gets an "x" at its start, behind the mark if there is one, and must otherwise keep
    // its bytes. The last one ends with U+D800, half of a surrogate pair, which has no character
    // that could be encoded again.
    const std::pair<std::string_view, std::string_view> kCases[] = {
        {"a\nb\r\n\r\nc\rd\v\r\re\n", "xa\nb\r\n\r\nc\rd\v\r\re\n"},
        {"é caf\xC3\xA9 à\r\ncaf\xE9\r\nb", "xé caf\xC3\xA9 à\r\ncaf\xE9\r\nb"},
        {"\xFF\xFE"
         "a\0\n\0b\0\r\0\n\0\0\xD8"sv,
         "\xFF\xFEx\0a\0\n\0b\0\r\0\n\0\0\xD8"sv},
    };
    for (const auto& [bytes, edited] : kCases) {
        open(bytes);
        document->m_pDocFilter->file = FileVersion(folder / "in.txt");
        finishLoading(*document);
        insertCharsAt(*document, *getFirstLine(*document), 0, CTextCharArray(u"x", 1, 0), Undo::unrecorded);
        EXPECT_EQ(savedBytes(), edited);
    }
}

// A download that was cut short ends within a character.
TEST_F(PlainTextFile, StaysInItsCodePageAroundADamagedByte) {
    const std::string korean = "\xC1\xA4\xBA\xB8 \xC0\xD4\xB4\xCF\xB4\xD9 \xB0\xFC\xB8\xAE\r\n";
    // The last byte begins a character of two bytes whose second is gone. It must neither change
    // the guess for the two good lines before it nor be dropped on saving.
    open(korean + korean + "\xC1");
    document->m_pDocFilter->file = FileVersion(folder / "in.txt");
    finishLoading(*document);
    insertCharsAt(*document, *getFirstLine(*document), 0, CTextCharArray(u"x", 1, 0), Undo::unrecorded);
    EXPECT_EQ(savedBytes(), "x" + korean + korean + "\xC1");
    // A single zero byte does not make a file UTF-16. Read in pairs, the first two letters would
    // become one character, 0x6E6F, instead of 'o'.
    open("one damaged byte\0 here"sv);
    finishLoading(*document);
    EXPECT_EQ(getFirstLine(*document)->getChar(0)->code, 'o');
}

TEST_F(PlainTextFile, IsReadAsFarAsItIsSeenAndSurvivesEveryLayout) {
    std::string text;
    for (int i = 0; i < 6000; ++i) text += "Line " + std::to_string(i) + " has some words to be broken.\r\n";
    const std::u16string wanted(text.begin(), text.end());
    open(text);
    loadMorePages(*document, 1);
    EXPECT_FALSE(document->m_bFullyRead);

    // The page list is changed while most of the file is still unread, so the rest has to flow
    // into the long page and make it grow beyond its first height.
    fitLongPage(*document, 2000);
    finishLoading(*document);
    EXPECT_GT(getComposedBottom(*document), kLongPageHeight);  // it has grown
    EXPECT_EQ(document->m_AltPages.getCount(), 1);
    // The texts are compared outside the macro, since EXPECT_EQ would print both of them, 6,000
    // lines each, on a failure.
    EXPECT_TRUE(saved() == wanted);

    switchPageList(*document, TextPages::own);
    EXPECT_TRUE(saved() == wanted);
    EXPECT_GT(document->m_Pages.getCount(), 50);
    switchPageList(*document, TextPages::endless);
    EXPECT_TRUE(saved() == wanted);
}

TEST_F(PlainTextFile, KeepsWhatWasTypedIntoShapesBesideTheText) {
    open("one\r\ntwo\r\nthree");
    finishLoading(*document);
    CPage& page = *getFirstLine(*document)->getPage();
    const auto newBox = [&](std::u16string_view text, int32_t top) {
        auto box = createTextFrame(*document, page, {3000, top, 6000, top + 500});
        CTextCharArray cells(text.data(), static_cast<int32_t>(text.size()), 0);
        insertCharsAt(*document, *box->getFirstLine(), 0, cells, Undo::unrecorded);
        return box;
    };
    const CLine& second = *getFirstLine(*document)->getNextLine();
    // A line's baseline counts from the top of its frame, so the frame's top is added to get a
    // place on the page. Twenty twips less puts the top of the box just above the baseline of
    // "two".
    const int32_t beside = second.getFrame()->m_rcFrame.top + second.m_nBaseline - 20;
    // The empty box must not leave an empty line in the saved text, while the one 5,000 twips
    // further down has to come after "three".
    document->m_Frames.append(newBox(u"", beside));
    document->m_Frames.append(newBox(u"far below", beside + 5000));
    CFrame& group = *document->m_Frames.append(std::make_unique<CFrame>(FrameType::group));
    group.createContent();
    group.getChildren()->append(newBox(u"a", beside));
    group.getChildren()->append(newBox(u"b", beside));
    group.setRect({3000, beside, 6000, beside + 500});
    group.setPage(*document, &page, kAllParts);
    EXPECT_EQ(saved(), u"one\r\ntwo\r\na\r\nb\r\nthree\r\nfar below");

    CFrame& hanging = *document->m_Frames.append(newBox(u"in two", beside));
    // The anchor decides before the list does: this box was appended after the group and has the
    // same top, yet it is saved ahead of the group's "a" and "b".
    attachAnchorAt(hanging, getFirstLine(*document)->getNextLine(), 1);
    EXPECT_EQ(saved(), u"one\r\ntwo\r\nin two\r\na\r\nb\r\nthree\r\nfar below");
}

TEST_F(PlainTextFile, HasTheSignsAndNumbersThatThePageShows) {
    open("5 mg?");
    finishLoading(*document);
    CCharAttr signs = document->m_CharAttrPool.m_Default;
    signs.fontIdLatin = document->m_FontTable->addFontByName("Symbol");
    CTextChar* cells = &*getFirstLine(*document)->m_Chars.begin();
    // In "5 mg?" cell 2 is the "m", which the Symbol font shows as "μ", and cell 4 becomes a page
    // number, which is 1 on the first page.
    cells[2].attrIndex = document->m_CharAttrPool.findOrAdd(signs);
    cells[4].setSubKind(kPageNumberText);
    EXPECT_EQ(saved(), u"5 μg1");
}

TEST_F(PlainTextFile, HasTheNotesOfALetterBehindItsText) {
    EditedDocument letter("text|");
    AddNote(letter, kFootnoteRef, u"foot");
    AddNote(letter, kEndnoteRef, u"end");
    SavePlainText(letter, folder / "out.txt");
    const std::u16string text = DecodePlainText(BytesOf(ReadTestFile(folder / "out.txt")));
    // The endnote was added second but stands first, so the saved order does not follow the order
    // of insertion.
    EXPECT_TRUE(text.starts_with(u"text") && text.find(u"end") < text.find(u"foot")) << Utf16ToUtf8(text);
    EXPECT_NE(text.find(u"foot"), text.npos);
}

// Gives ten paragraphs, which fill a page or two, at a time.
class SlowReader : public DocumentFilter {
public:
    // Reads are counted from one, so the default of 0 matches none of them and the reader does not
    // fail.
    explicit SlowReader(int failingRead = 0) : m_failingRead(failingRead) {}
    // Returns true once the text is complete, which is at the 40th read, after 400 paragraphs. A
    // failing read throws before it appends, so the document keeps just the paragraphs of the
    // reads before it.
    bool load(CWpDocument& document, int32_t) override {
        if (++reads == m_failingRead) throw DamagedData("torn");
        for (int i = 0; i < 10; ++i) {
            auto line = std::make_unique<CLine>(CTextCharArray(u"word\n", 5, 0));
            line->m_bParaStart = line->m_bParaEnd = true;
            line->setUnplaced();
            findLastFrame(document)->getLineList()->append(std::move(line));
        }
        return reads == 40;
    }
    int reads = 0;

private:
    int m_failingRead;
};

// Walks on from the first line of page 1 across the pages, and so also meets lines that were read
// but have no place yet.
int CountPlacedLines(CWpDocument& document) {
    int count = 0;
    for (const CLine* line = document.m_Pages.getPage(1)->getFirstLine(); line; line = line->getNextLine())
        count += line->isPlaced();
    return count;
}

TEST(StepLoad, ReadsNoFurtherThanThePageAskedFor) {
    PaintedDocument document;
    auto& reader = static_cast<SlowReader&>(*(document.m_pDocFilter = std::make_unique<SlowReader>()));
    loadMorePages(document, 3);
    EXPECT_GE(getLaidOutPageCount(document), 3);
    // Seven reads at most, or 70 of the 400 paragraphs, may be needed for three pages. The count
    // is taken before finishLoading() asks for the rest.
    EXPECT_LT(reader.reads, 8);
    finishLoading(document);
    EXPECT_EQ(CountPlacedLines(document), 400);
    EXPECT_EQ(getLaidOutPageCount(document), document.m_Pages.getCount());
    EXPECT_GT(document.m_CmdEngine->m_szDoc.y, 3000 * (document.m_Pages.getCount() - 1));
}

TEST(StepLoad, KeepsWhatWasReadBeforeAnError) {
    PaintedDocument document;
    document.m_pDocFilter = std::make_unique<SlowReader>(5);
    EXPECT_THROW(finishLoading(document), DamagedData);
    // The second call must return quietly. The fifth read threw, so four reads of ten lines
    // remain; the reader would go on if it were asked again, hence a count of 40 also shows that
    // it was not.
    finishLoading(document);
    EXPECT_EQ(CountPlacedLines(document), 40);
    EXPECT_EQ(document.m_nLoadStatus, kErrorCannotOpen);
}

}  // namespace
}  // namespace kx
