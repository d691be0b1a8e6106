/*
 * Reads DOC files and compares the documents they give with short outlines of text, frames, tables
 * and fields, and with the formats of characters and paragraphs. The input is a stored file, a
 * DOCX saved as DOC, or a small file that PieceFile builds from pieces of text and their
 * modifiers. Several tests then edit the document, write it with WriteDoc and read it again, so
 * that the change has to outweigh what the file or a style said. The last ones load in steps,
 * break off a load, and open protected and damaged files.
 */
#include <gtest/gtest.h>

#include <random>

#include "engine/common/stream/file.h"
#include "engine/office/crypto/decryption_context.h"
#include "engine/office/doc/reader/fields.h"
#include "engine/office/storage/compound_writer.h"
#include "engine/office/word/file_marks.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/style_list.h"
#include "tests/doc/doc_document.h"
#include "tests/docx/outline.h"
#include "tests/function_task.h"
#include "tests/support/independent.h"
#include "tools/inspect/inspect.h"

namespace kx::doc {
namespace {

// Made by another office program.
constexpr char kLetter[] = KX_TEST_DATA "/doc/letter.doc";

TEST(DocReader, ALetterHasItsListTableNotePicturesAndHeader) {
    const auto document = ReadDoc(std::make_shared<CFile>(kLetter, FileMode::read));
    // In an outline a bar ends a paragraph, braces hold a frame, brackets a row of a table and
    // angle brackets a link. A picture has no text to show, so it is an empty pair of braces.
    EXPECT_EQ(Outline(*document),
              "{}Offer|(Only 5 €)^1 at <our shop><>|1.One|2.Two|2.a)Deep|"
              "{[Tall|{[x|y|]}|z|][Low|]}|{Boxed|}한글{}|End|");
    // The picture takes position 0 of the first paragraph, so its O is character 1. In "(Only 5"
    // the digit is character 6.
    const CCharAttr &subject = document->getCharAttr(*Paragraph(*document, 0).getChar(1)),
                    &price = document->getCharAttr(*Paragraph(*document, 1).getChar(6));
    EXPECT_EQ(std::tuple(subject.size, subject.effects, FormatOf(*document, 0).align),
              std::tuple(360, kBold, ParaAlign::center));
    EXPECT_EQ(std::tuple(price.size, price.effects, price.textColor), std::tuple(240, kItalic, 0x0000A4u));
    EXPECT_EQ(document->m_FontTable->getFont(price.fontIdLatin)->faceName, "Arial");
    EXPECT_EQ(document->m_StyleList->findById(Paragraph(*document, 0).m_nStyleId)->name, "Subject");
    std::vector<RefString> targets;
    for (const auto& field : *document->m_FieldList)
        targets.push_back(static_cast<CHyperlink&>(*field).m_strTarget);
    EXPECT_EQ(targets, (std::vector<RefString>{"https://example.org/shop", "Is that so?"}));

    const std::vector<CFrame*> frames = BodyFrames(*document);
    const CTableCell& tall = *frames[1]->getTable()->getFirstCell();
    EXPECT_EQ(tall.getBottom(), frames[1]->m_rcFrame.bottom);
    EXPECT_EQ(tall.m_Borders.left, (CBorderLine{0xFF0000, 1, 1, 20}));
    EXPECT_EQ(tall.getFrame()->m_rcTextInset, (FrameInsets{100, 100, 100, 100}));

    finishLoading(*document);
    ASSERT_EQ(document->m_Pages.getCount(), 2);
    EXPECT_EQ(Outline(*document, *document->m_Pages.getPage(2)->getHeaderFrame()), "Page #|");
    EXPECT_EQ(Outline(*document, *document->m_Pages.getPage(1)->getNoteAreaFrame()), "^1Net.|");
    EXPECT_EQ(frames[0]->m_rcFrame, VxRect(8640, 1440, 10079, 2159));
    EXPECT_TRUE(AsPictureFrame(frames[0])->renderDisplayBitmap({8, 8}));
    EXPECT_TRUE(frames[3]->isInline() && AsPictureFrame(frames[3])->renderDisplayBitmap({8, 8}));
}

TEST(DocReader, ADropCapInATableLeavesTheTableInTheText) {
    const auto document =
        ReadDoc(std::make_shared<CFile>(KX_TEST_DATA "/doc/drop_cap_table.doc", FileMode::read));
    const auto table = std::ranges::find_if(document->m_Frames, &CFrame::getTable);
    ASSERT_NE(table, document->m_Frames.end());
    EXPECT_TRUE(table->isInline());
}

// A file from its pieces, which lie in the stream in the opposite order. It has no properties but theirs.
class PieceFile {
public:
    // A narrow piece has one byte for each character, another has two. With its low bit clear, prm
    // is a single modifier: the number from bit 1, the operand in the high byte. With the bit set
    // it is an index into the lists given to build: 1 is the first, 3 the second, 5 the third.
    struct Piece {
        std::u16string text;
        bool isNarrow = false;
        uint16_t prm = 0;
    };
    // Open to the tests, which set flags and places before build writes it. As build adds to
    // ccp[0], one object can build one file.
    Fib fib;
    ByteWriter table;

    // Appends a structure to the table stream. The place is noted first, while the size of the
    // stream is still the offset where the bytes will begin.
    void lay(Structure structure, const ByteWriter& bytes) {
        fib[structure] = {static_cast<uint32_t>(table.size()), static_cast<uint32_t>(bytes.size())};
        table.bytes(bytes.data());
    }

    // Fills the main stream from its end towards its start, and puts the header over the first
    // bytes. So the text of all pieces must fit into 8192 bytes less the header. The order counts:
    // the pieces set ccp[0], lay sets the places of the structures, and writeFib can store both
    // only after that.
    std::shared_ptr<CStream> build(const std::vector<Piece>& pieces,
                                   std::initializer_list<PropertyBuffer> prcs = {}) {
        std::vector<uint8_t> main(8192);
        PlexBuilder plex;
        for (size_t fc = main.size(); const Piece& piece : pieces) {
            ByteWriter bytes;
            for (char16_t code : piece.text) piece.isNarrow ? bytes.u8(code) : bytes.u16(code);
            std::ranges::copy(bytes.data(), &main[fc -= bytes.size()]);
            // An entry has the position of its first character, which is ccp[0] before this piece
            // is counted. For a narrow piece bit 30 is set and the offset doubled: three narrow
            // letters at the end of the stream begin at 8189 and are stored as 16378 with that
            // bit.
            plex.add(fib.ccp[0]).u16(0).u32(piece.isNarrow ? fc * 2 | 1 << 30 : fc).u16(piece.prm);
            fib.ccp[0] += static_cast<Cp>(piece.text.size());
        }
        ByteWriter clx, head;
        for (const PropertyBuffer& prc : prcs) clx.u8(1).u16(prc.size()).bytes(prc.data());
        // The size covers n + 1 positions of four bytes and n descriptors of eight, so 4 + 12n,
        // which is 28 for two pieces. The lists of modifiers come first, each behind a 1; the 2
        // announces the piece table.
        plex.write(clx.u8(2).u32(4 + 12 * pieces.size()), fib.ccp[0]);
        lay(Structure::Clx, clx);
        for (Structure bins : {Structure::PlcfBteChpx, Structure::PlcfBtePapx})
            lay(bins, ByteWriter().u32(0));
        fib.writeFib(head);
        std::ranges::copy(head.data(), main.begin());

        CompoundFileWriter writer;
        writer.addStream(u"WordDocument", std::make_shared<CMemStream>(std::span<const uint8_t>(main)));
        writer.addStream(u"1Table", std::make_shared<CMemStream>(table.data()));
        auto file = std::make_shared<CMemStream>();
        writer.write(*file);
        return file;
    }
};

TEST(DocReader, AFastSavedFileHasPiecesOfBothWidthsWithModifiersOfTheirOwn) {
    // Apart from kFirstPrc these are single modifiers with their operands. kSizePrm has 28
    // half-points, which become 280 in the document. The 0xFA of kLoweredPrm is a signed byte, -6,
    // and becomes -60.
    constexpr uint16_t kFirstPrc = 1, kBoldPrm = 0x55 << 1 | 1 << 8, kHiddenPrm = 0x5C << 1 | 1 << 8,
                       kDeletedPrm = 0x41 << 1 | 1 << 8, kSizePrm = 0x64 << 1 | 28 << 8,
                       kLoweredPrm = 0x66 << 1 | 0xFA << 8;
    PropertyBuffer prc;
    prc.add(sprmCFItalic, 1).add(sprmPJc80, jcRight);
    const auto document = ReadDoc(PieceFile().build({{u"\x80\x99\x95", true, kBoldPrm},
                                                     {},
                                                     {u"한\U000F02EF"},
                                                     {u"un\rseen", true, kHiddenPrm},
                                                     {u"x", false, kDeletedPrm},
                                                     {u"y\r", true, kFirstPrc},
                                                     {u"z", false, kSizePrm},
                                                     {u"!\r", false, kLoweredPrm}},
                                                    {prc}));
    // The narrow bytes are read by code page 1252, so 0x80 is the euro sign. The empty piece adds
    // nothing, the surrogate pair is one character, and the hidden paragraph end does not break
    // the line: "un" and "seen" stay in the paragraph that ends behind y.
    EXPECT_EQ(Outline(*document), "€™•한□unseenxy|z!|");
    EXPECT_TRUE(document->getCharAttr(*Paragraph(*document, 0).getChar(5)).hidden);
    std::vector<uint16_t> effects;
    // Counted with the marks, "un" is at 5 and 6, the hidden end at 7 and "seen" at 8 to 11. The
    // deleted x is at 13, between its marks at 12 and 14, and y at 15.
    for (int index : {0, 3, 13, 15})  // the hidden end has a mark, a tracked change marks around it
        effects.push_back(document->getCharAttr(*Paragraph(*document, 0).getChar(index)).effects);
    EXPECT_EQ(effects, (std::vector<uint16_t>{kBold, 0, 0, kItalic}));
    EXPECT_EQ(document->getCharAttr(*Paragraph(*document, 0).getChar(13)).tracked, TrackedChange::deleted);
    EXPECT_EQ(FormatOf(*document, 0).align, ParaAlign::right);
    EXPECT_EQ(FormatOf(*document, 1).align, ParaAlign::left);
    EXPECT_EQ(document->getCharAttr(*Paragraph(*document, 1).getChar(0)).size, 280);
    EXPECT_EQ(static_cast<int16_t>(document->getCharAttr(*Paragraph(*document, 1).getChar(1)).verticalOffset),
              -60);
}

// It says that it is in a table, but ends no row.
TEST(DocReader, TextOfATableThatIsNotThereIsTextAsOther) {
    constexpr uint16_t kFirstPrc = 1, kSecondPrc = 3;
    const PropertyBuffer inTable = PropertyBuffer().add(sprmPFInTable, 1),
                         endOfRow = PropertyBuffer().add(sprmPFInTable, 1).add(sprmPFTtp, 1);
    // c is in no table, so a and b have no end of row to belong to. The lone mark with the second
    // list ends the row of d and e. No such mark follows f and g, so their cell marks count as
    // ends of paragraphs.
    auto document = ReadDoc(PieceFile().build({{u"a\rb\r", false, kFirstPrc},
                                               {u"c\r"},
                                               {u"d\re\a", false, kFirstPrc},
                                               {u"\a", false, kSecondPrc},
                                               {u"f\ag\a", false, kFirstPrc},
                                               {u"h\r"}},
                                              {inTable, endOfRow}));
    EXPECT_EQ(Outline(*document), "a|b|c|{[d|e|]}|f|g|h|");
    // Other programs would join them if they still ended like cells in the saved file.
    const CTextChar first = *Paragraph(*document, 0).getFirstChar();
    Paragraph(*document, 0).m_Chars.insertAt(0, first);
    const DocFile saved(WriteDoc(std::move(document)));
    EXPECT_TRUE(saved.textOf({0, UINT32_MAX}).ends_with(u"\af\rg\rh\r"));
}

TEST(DocReader, TextBehindTheMarkOfTheLastCellIsInThatCell) {
    constexpr uint16_t kFirstPrc = 1, kInTable = 0x18 << 1 | 1 << 8;
    const PropertyBuffer endOfRow = PropertyBuffer().add(sprmPFInTable, 1).add(sprmPFTtp, 1);
    // The mark behind b carries the end of the row, so b stands after the last mark of a cell and
    // has none of its own. It becomes the second cell of the row, and the saved text has a cell
    // mark for it before that of the row.
    auto document = ReadDoc(
        PieceFile().build({{u"a\x07", false, kInTable}, {u"b\x07", false, kFirstPrc}, {u"c\r"}}, {endOfRow}));
    EXPECT_EQ(Outline(*document), "{[a|b|]}|c|");

    CLine& text = *BodyFrames(*document)[0]->getTable()->getRowFrames()[0][1]->getFirstLine();
    text.m_Chars.insertAt(0, CTextChar(*text.getChar(0)));
    const DocFile saved(WriteDoc(std::move(document)));
    EXPECT_EQ(saved.textOf({0, UINT32_MAX}), u"a\abb\a\ac\r");
}

TEST(DocReader, ATableStandsAtTheBottomOfThePageThoughTheFileOnlyNamesItsAlignment) {
    constexpr uint16_t kFirstPrc = 1, kInTable = 0x18 << 1 | 1 << 8;
    // In these two modifiers -4 and -12 are no distances but names for the centre and the bottom,
    // so the reader must work out a position from the height of the table.
    constexpr int16_t kCentre = -4, kBottom = -12;
    PropertyBuffer row;
    row.add(sprmPFInTable, 1).add(sprmPFTtp, 1);
    encodeTableProps({.cells = {{.width = 2000}}}, row);
    row.add(sprmTDxaAbs, kCentre).add(sprmTDyaAbs, kBottom);
    const auto document = ReadDoc(
        PieceFile().build({{u"a\x07", false, kInTable}, {u"\x07", false, kFirstPrc}, {u"b\r"}}, {row}));
    ASSERT_EQ(Outline(*document), "{[a|]}b|");
    const CFrame& table = *BodyFrames(*document)[0];
    const Sep page;
    EXPECT_EQ(table.m_nVertRelative, VertRelative::page);
    EXPECT_NEAR(table.m_nPosY + table.getHeight(), page.yaPage - page.dyaBottom, 20);  // as estimated
}

TEST(DocReader, ItemsStandTogetherAlsoWhereTheFirstPagesEnd) {
    constexpr uint16_t kFirstPrc = 1;
    constexpr int32_t kItems = 300;
    PropertyBuffer prc;
    // With contextual spacing, neighbours of the same style drop the space between them. Of the
    // 200 behind each item just that of the last is seen, also where the load paused after the
    // first page.
    prc.add(sprmPDyaAfter, 200).add(sprmPFContextualSpacing, 1);
    std::u16string text;
    for (int32_t i = 0; i < kItems; ++i) text += u"a\r";
    const auto document = OpenDoc(PieceFile().build({{text, true, kFirstPrc}}, {prc}));
    loadMorePages(*document, 1);
    EXPECT_FALSE(document->m_bFullyRead);
    finishLoading(*document);
    Spaces together(kItems, {0, 0});
    together.back().second = 200;
    EXPECT_EQ(SeenSpaces(*document), together);
}

TEST(DocReader, AnIndexEntryIsAFieldThoughNoListHasIt) {
    // The entry has no separator, so all of it is instruction and shows nothing. The second begin
    // mark has no end: the mark goes and the text behind it stays. The literal is split, as the b
    // would otherwise be another hexadecimal digit of \x15.
    EXPECT_EQ(Outline(*ReadDoc(PieceFile().build({{u"a\x13 XE \"i\" \x15"
                                                   u"b\x13 or\r"}},
                                                 {}))),
              "ab or|");
}

TEST(DocReader, TextOfComplexScriptsHasItsOwnSizeAndWeight) {
    constexpr uint16_t kFirstPrc = 1;
    for (const auto& [sign, kind] :
         {std::pair(u"\u05D0\r", sprmCFBiDi), {u"\u0E01\r", sprmCFComplexScripts}}) {
        PropertyBuffer prc;
        // Both sets are given: 30 half-points and italic for common text, 44 and bold for complex
        // scripts. The modifier in kind makes the second set count, so 440 and bold are expected,
        // without italic.
        prc.add(sprmCHps, 30).add(sprmCFItalic, 1).add(kind, 1).add(sprmCHpsBi, 44).add(sprmCFBoldBi, 1);
        auto document = ReadDoc(PieceFile().build({{sign, false, kFirstPrc}}, {prc}));
        CTextChar& letter = *Paragraph(*document, 0).getChar(0);
        CCharAttr look = document->getCharAttr(letter);
        EXPECT_EQ(std::tuple(look.size, look.effects, look.rightToLeft),
                  std::tuple(440, kBold, kind == sprmCFBiDi));
        look.size = look.size2 = 500;
        letter.attrIndex = document->m_CharAttrPool.findOrAdd(look);
        const auto saved = ReadDoc(WriteDoc(std::move(document)));
        EXPECT_EQ(saved->getCharAttr(*Paragraph(*saved, 0).getFirstChar()).size, 500);
    }
}

TEST(DocReader, TextThatIsStretchedByItsLettersIsJustified) {
    constexpr uint16_t kFirstPrc = 1;
    constexpr std::pair<Justification, ParaAlign> kCases[] = {
        {jcBoth, ParaAlign::justify},          {jcDistribute, ParaAlign::distribute},
        {jcMediumKashida, ParaAlign::justify}, {jcHighKashida, ParaAlign::justify},
        {jcLowKashida, ParaAlign::justify},    {jcThaiDistribute, ParaAlign::justify}};
    for (const auto& [code, align] : kCases) {
        const auto document = ReadDoc(
            PieceFile().build({{u"\u0628\r", false, kFirstPrc}}, {PropertyBuffer().add(sprmPJc80, code)}));
        EXPECT_EQ(FormatOf(*document, 0).align, align) << code;
    }
}

TEST(DocReader, ARightToLeftTableBeginsAtTheRightUnlessItIsAlignedOtherwise) {
    constexpr uint16_t kCell = 1, kRowEnd = 3;
    // sprmTJc90 names a side of the page, sprmTJc the leading or trailing side, which a
    // right-to-left table swaps: jcLeft gives left with the first and right with the second. In
    // the first case jcCenter is just the number 1 for the direction, so no alignment is given at
    // all.
    const std::tuple<SprmCode, Justification, ParaAlign> kCases[] = {
        {sprmTFBiDi, jcCenter, ParaAlign::right},  // that is "yes"
        {sprmTJc90, jcLeft, ParaAlign::left},     {sprmTJc90, jcRight, ParaAlign::right},
        {sprmTJc, jcLeft, ParaAlign::right},      {sprmTJc, jcRight, ParaAlign::left},
        {sprmTJc90, jcCenter, ParaAlign::center}, {sprmTJc, jcCenter, ParaAlign::center}};
    for (const auto& [code, value, align] : kCases) {
        const auto document = ReadDoc(PieceFile().build(
            {{u"a\a", false, kCell}, {u"\a", false, kRowEnd}, {u"\r"}},
            {PropertyBuffer().add(sprmPFInTable, 1),
             PropertyBuffer().add(sprmPFInTable, 1).add(sprmPFTtp, 1).add(code, value).add(sprmTFBiDi, 1)}));
        ASSERT_EQ(Outline(*document), "{[a|]}||");
        EXPECT_EQ(FormatOf(*document, 0).align, align) << std::hex << code << ' ' << value;
    }
}

// Two paragraphs, "a" and "b", in a style with these modifiers. A save changes only what the user did.
std::unique_ptr<CWpDocument> ReadTextInStyle(const PropertyBuffer& papx, const PropertyBuffer& chpx = {}) {
    WrittenStyles styles;
    styles.add({std::u16string(styles.kNormal), StyleEntry::paragraph, papx, chpx});
    ByteWriter sheet;
    styles.writeStyleSheet(sheet);

    // The borders make room for the other style sheet.
    const std::string border = " w:val='single' w:sz='4'/>";
    const std::shared_ptr<CStream> file = WriteDoc(OpenDocx(
        BuildDocx({{"document", P("a") + P("b")},
                   {"styles",
                    "<w:style w:type='paragraph' w:default='1' w:styleId='N'><w:name w:val='Normal'/>"
                    "<w:pPr><w:pBdr><w:top" +
                        border + "<w:bottom" + border + "</w:pBdr></w:pPr></w:style>"}})));
    const DocFile written(file);
    ByteReader former = written.bytesOf(Structure::Stshf);
    file->seek(0);
    HeapBlock bytes = file->readRest();
    // The old sheet is found by its bytes, so it has to lie in the file in one stretch. The new
    // one goes over its start and must not be longer, as the header keeps the old place and
    // length. What is left of the old sheet stays behind it.
    const auto place = std::ranges::search(bytes.span(), former.bytes(former.left()));
    EXPECT_GE(place.size(), sheet.size());
    std::ranges::copy(sheet.data(), place.begin());
    return ReadDoc(std::make_shared<CMemStream>(std::move(bytes)));
}

TEST(DocReader, AParagraphCanHaveAnotherSpaceThanItsStyle) {
    struct Case {
        PropertyBuffer style;
        int32_t spaceAfter;
    };
    // The first style has 60 but also asks for automatic space, which wins and gives 280. The
    // second has 100, which contextual spacing drops between two paragraphs of one style.
    const Case cases[] = {
        {PropertyBuffer().add(sprmPDyaAfter, 60).add(sprmPFDyaAfterAuto, 1), 280},       // automatic
        {PropertyBuffer().add(sprmPDyaAfter, 100).add(sprmPFContextualSpacing, 1), 0}};  // dropped
    for (const auto& [style, spaceAfter] : cases) {
        auto document = ReadTextInStyle(style);
        EXPECT_EQ(SeenSpaces(*document).front().second, spaceAfter);
        CParaAttr format = FormatOf(*document, 0);
        // The number 40 alone would not be seen: what makes the space of the style automatic, or
        // drops it, has to be overruled for this paragraph and in the saved file too.
        setSeenSpace(*document, Paragraph(*document, 0), kSpaceAfter, 40, format);
        Paragraph(*document, 0).m_nParaAttr = document->m_ParaAttrPool.findOrAdd(format);
        document = ReadDoc(WriteDoc(std::move(document)));
        EXPECT_EQ(SeenSpaces(*document).front().second, 40);
    }
}

TEST(DocReader, TextGetsAnotherBackgroundThanTheHighlightOfItsStyle) {
    constexpr uint8_t kYellow = 7;
    // Colours have red in the lowest byte, so yellow is 0x00FFFF. Green is one of the fixed
    // highlight colours and 0x402010 is not, so the second has to be saved in another way, and the
    // highlight of the style must not show instead.
    constexpr uint32_t kGreen = 0x00FF00, kNoHighlighter = 0x402010;
    for (const uint32_t color : {kGreen, kNoHighlighter}) {
        auto document = ReadTextInStyle({}, PropertyBuffer().add(sprmCHighlight, kYellow));
        CTextChar& letter = *Paragraph(*document, 0).getChar(0);
        CCharAttr look = document->getCharAttr(letter);
        EXPECT_EQ(std::exchange(look.backColor, color), 0x00FFFFU);
        letter.attrIndex = document->m_CharAttrPool.findOrAdd(look);
        document = ReadDoc(WriteDoc(std::move(document)));
        EXPECT_EQ(document->getCharAttr(*Paragraph(*document, 0).getChar(0)).backColor, color);
    }
}

TEST(DocReader, AParagraphCanHaveSingleSpacingThoughItsStyleHasAnother) {
    // The low word is 480 and the high word 1, which makes it a multiple of single lines of 240
    // and not a distance: twice the single spacing.
    auto document = ReadTextInStyle(PropertyBuffer().add(sprmPDyaLine, 480 | 1 << 16));
    CParaAttr single = FormatOf(*document, 0);
    EXPECT_EQ(single.lineRule, LineRule::percent);
    const double ofStyle = std::exchange(single.lineValue, 100);
    Paragraph(*document, 0).m_nParaAttr = document->m_ParaAttrPool.findOrAdd(single);
    document = ReadDoc(WriteDoc(std::move(document)));
    EXPECT_NEAR(FormatOf(*document, 0).lineValue, 100, 1);
    EXPECT_EQ(FormatOf(*document, 1).lineValue, ofStyle);
}

// Between the items of a list, automatic ones would vanish.
TEST(DocReader, ParagraphsKeepTheSpacesOfTheirStyleWhenTheyAreNumbered) {
    auto document = ReadTextInStyle(PropertyBuffer().add(sprmPFDyaBeforeAuto, 1).add(sprmPFDyaAfterAuto, 1));
    finishLoading(*document);
    attachEditor(*document);
    CLine &first = Paragraph(*document, 0), &second = Paragraph(*document, 1);
    document->m_Caret->select({&first, 0}, {&second, second.getCharCount() - 1});
    const int32_t space = FormatOf(*document, 1).spaceBefore;
    EXPECT_GT(space, 0);
    EXPECT_TRUE(setNumbering(*document, 1, false));
    document = ReadDoc(WriteDoc(std::move(document)));
    EXPECT_NE(Paragraph(*document, 1).m_nBulletId, 0);
    EXPECT_EQ(FormatOf(*document, 1).spaceBefore, space);
}

TEST(DocReader, AListCountsItemsWithoutLabelsAndMayLeaveTheirIndents) {
    constexpr uint16_t kChapter = 1, kSection = 3, kSectionWithItsIndents = 5;
    constexpr int16_t kIndent = 700;
    const PropertyBuffer indent = PropertyBuffer().add(sprmPDxaLeft, kIndent);
    const std::vector<uint8_t> ofLevel(indent.data().begin(), indent.data().end());
    ListTables lists;
    lists.definitions.push_back({1, std::vector<ListLevel>(ListLevel::kCount)});
    // The 0 and 1 in the text stand for the numbers of those levels. Level 0 has no text, so its
    // items count but show no label: a is 1 and c is 2, which gives b the label 1.1 and d the
    // label 2.1.
    lists.definitions[0].levels[1] = {.grpprlPapx = ofLevel, .text = {0, u'.', 1}};
    lists.overrides.push_back({0});
    PieceFile file;
    ByteWriter definitions, overrides;
    lists.writeLstf(definitions);
    lists.writeLfo(overrides);
    file.lay(Structure::PlfLst, definitions);
    file.lay(Structure::PlfLfo, overrides);
    // The -1 names the same list as 1 but leaves out the indents of the level: d is numbered like
    // b, yet has an indent of 0 where b has 700.
    const auto document = ReadDoc(
        file.build({{u"a\r", false, kChapter},
                    {u"b\r", false, kSection},
                    {u"c\r", false, kChapter},
                    {u"d\r", false, kSectionWithItsIndents}},
                   {PropertyBuffer().add(sprmPIlfo, 1), PropertyBuffer().add(sprmPIlfo, 1).add(sprmPIlvl, 1),
                    PropertyBuffer().add(sprmPIlfo, -1).add(sprmPIlvl, 1)}));
    EXPECT_EQ(Outline(*document), "a|1.1\tb|c|2.1\td|");
    EXPECT_EQ(FormatOf(*document, 1).leftIndent, kIndent);
    EXPECT_EQ(FormatOf(*document, 3).leftIndent, 0);
}

TEST(DocReader, TrackedChangesThatTheAuthorHidAreShownAsAccepted) {
    constexpr uint16_t kDeletedPrm = 0x41 << 1 | 1 << 8, kInsertedPrm = 0x42 << 1 | 1 << 8;
    PieceFile file;
    file.lay(Structure::Dop, ByteWriter().zeros(8));
    const auto document =
        ReadDoc(file.build({{u"o\tld", false, kDeletedPrm}, {u"new", false, kInsertedPrm}, {u"\r"}}));
    EXPECT_EQ(Outline(*document), "new|");
    // The deleted text is kept: one mark takes its place in the paragraph, and the code of that
    // mark is the key to the change that holds the text.
    const int32_t deletion = Paragraph(*document, 0).getChar(0)->code;
    std::u16string hidden;
    for (const CTextChar& cell : word::FileMarks::of(*document)->find(deletion)->change->hiddenText)
        hidden += static_cast<char16_t>(cell.code);
    EXPECT_EQ(hidden, u"o\tld");
    EXPECT_EQ(document->getCharAttr(*Paragraph(*document, 0).getChar(0)).effects, 0);
}

TEST(DocReader, NoTextIsLostWithWhatIsDamagedBesideIt) {
    for (const Structure structure :
         {Structure::SttbfRMark, Structure::GrpXstAtnOwners, Structure::AtrdExtra, Structure::Stshf,
          Structure::Dop, Structure::PlfLst, Structure::PlfLfo, Structure::SttbfFfn, Structure::SttbfBkmk,
          Structure::PlcfBkf, Structure::PlcffndRef, Structure::PlcfandRef, Structure::PlcfHdd,
          Structure::PlcfFldMom, Structure::PlcSpaMom, Structure::DggInfo, Structure::PlcftxbxTxt}) {
        PieceFile damaged, misplaced;
        // The first file has just four bytes for the structure, which begin with the largest
        // number. The second names a place beyond the end of the table stream. Clx is not among
        // the structures, as the text itself is found through it.
        damaged.lay(structure, ByteWriter().u16(UINT16_MAX).u16(9));
        misplaced.fib[structure] = {1 << 30, 9};
        EXPECT_EQ(Outline(*ReadDoc(damaged.build({{u"a\r"}}))), "a|") << static_cast<int>(structure);
        const auto document = ReadDoc(misplaced.build({{u"a\r"}}));
        EXPECT_EQ(Outline(*document), "a|") << static_cast<int>(structure);
        EXPECT_TRUE(dynamic_cast<ContentsHolder&>(*document->m_pDocFilter).losesDamagedParts(*document))
            << static_cast<int>(structure);
    }
}

TEST(DocReader, AnOddTableOfAuthorsIsCopiedAndCostsNothing) {
    PieceFile file;
    file.lay(Structure::SttbfRMark, ByteWriter().u16(1).u16(0).u8(2).u8(65).u8(108));
    const auto document = ReadDoc(file.build({{u"a\r"}}));
    EXPECT_FALSE(dynamic_cast<ContentsHolder&>(*document->m_pDocFilter).losesDamagedParts(*document));
}

// In the texts a field is "{instruction|result}", and a letter before it its type.
std::string OutlineOfFields(std::u16string_view notation) {
    const std::map<char16_t, FieldCode> types{
        {u'H', fltHyperlink}, {u'P', fltPage}, {u'T', fltToc}, {u'M', fltMacroButton}, {u'Q', fltEq}};
    std::u16string text;
    FieldPlc plex;
    // A letter of a known type before an opening brace is skipped and gives the entry its type.
    // Without one the brace still becomes a mark in the text, but gets no entry. cp is taken
    // before the character is added, so "P{PAGE|7}" has its entries at 0, 5 and 7.
    for (size_t at = 0; at < notation.size(); ++at) {
        const auto cp = static_cast<Cp>(text.size());
        if (notation.substr(at + 1).starts_with(u'{') && types.contains(notation[at]))
            plex.addBegin(cp, types.at(notation[at++]));
        if (notation[at] == u'|') plex.addSeparator(cp);
        if (notation[at] == u'}') plex.addEnd(cp);
        const size_t mark = std::u16string_view(u"{|}").find(notation[at]);
        text += mark == text.npos ? notation[at] : static_cast<char16_t>(chFieldBegin + mark);
    }
    PieceFile file;
    ByteWriter bytes;
    plex.write(bytes, static_cast<Cp>(text.size()));
    file.lay(Structure::PlcfFldMom, bytes);
    return Outline(*ReadDoc(file.build({{text + u'\r'}})));
}

TEST(DocReader, FieldsShowTheirResults) {
    // The page field shows # and not the stored 7. A link over two paragraphs is divided between
    // them, and links inside a table of contents are plain text. The last case has a begin mark
    // without an entry and a field without an end; both keep their text.
    const std::pair<std::u16string_view, const char*> cases[] = {
        {u"a H{LINK \"x\"|b} P{PAGE|7} c", "a <b> # c|"},
        {u"T{TOC|H{LINK \\l \"_Toc1\"|one}\rH{LINK \\l \"_Toc2\"|two}}", "one|two|"},
        {u"H{LINK \"x\"|over\rtwo}", "<over>|<two>|"},
        {u"T{IF P{PAGE|1}\rmore|shown}", "shown|"},
        {u"M{BUTTON DoFieldClick here}M{BUTTON Other there}", "here|"},
        {u"Q{EQ \\o\\ac(a,b)}", "(a,b)|"},
        {u"Q{EQ \\f(\\r(b2-4ac),2a)}", "|"},
        {u"Q{EQ \\* jc2 \\o\\ad(\\s\\up 9(kan),ji)}", "kanji|"},
        {u"Q{EQ \\o(=,\\s\\up7(heat),\\s\\do7(Fe))}", "heatFe|"},
        {u"Q{EQ \\s\\up 8(a)\\s\\do 8(b)}", "|"},
        {u"{not listed, T{never ended\rrest", "not listed, never ended|rest|"}};
    for (const auto& [text, outline] : cases) EXPECT_EQ(OutlineOfFields(text), outline);

    // The tip is passed over, the place after \l is joined to the address with #, and a doubled
    // backslash in quotes counts as one. An address that begins with # is a bookmark, without that
    // sign.
    const std::tuple<std::u16string_view, LinkType, std::u16string_view> links[] = {
        {uR"( HYPERLINK \o "tip" "http://a/b c" \l "d")", LinkType::web, u"http://a/b c#d"},
        {uR"(HYPERLINK mailto:a@b \n)", LinkType::mail, u"mailto:a@b"},
        {uR"(HYPERLINK "C:\\x.doc")", LinkType::bookmark, u"C:\\x.doc"},
        {uR"(HYPERLINK \l "_top")", LinkType::documentTop, u"_top"},
        {uR"(HYPERLINK "#here")", LinkType::bookmark, u"here"}};
    for (const auto& [instruction, type, address] : links) {
        EXPECT_EQ(ParseLinkTarget(instruction).value().type, type);
        EXPECT_EQ(ParseLinkTarget(instruction).value().address, address);
    }
}

std::shared_ptr<CStream> LongFile() {
    std::string body, notes;
    for (int i = 1; i <= 400; ++i) {
        const std::string number = std::to_string(i);
        body +=
            P(R(std::string(300, 'x') + number) + "<w:r><w:footnoteReference w:id='" + number + "'/></w:r>");
        notes += "<w:footnote w:id='" + number + "'>" + P("note" + number) + "</w:footnote>";
        if (i % 10 == 0) body += "<w:tbl><w:tr><w:tc>" + P("cell" + number) + "</w:tc></w:tr></w:tbl>";
        if (i % 150 == 0) body += P("end", "<w:sectPr><w:headerReference r:id='header1'/></w:sectPr>");
    }
    return WriteDoc(OpenDocx(BuildDocx({{"document", body}, {"footnotes", notes}, {"header1", P("head")}})));
}

TEST(DocReader, ReadingInStepsGivesTheSamePagesAndCanEndAtAnyYieldPoint) {
    const std::shared_ptr<CStream> file = LongFile();
    std::string atOnce;
    // The step of 1000 comes first, since its dump is the one that the others are held against.
    // The argument is the page to reach and not a number of pages to add, so it grows in the loop.
    for (int32_t step : {1000, 3, 1}) {
        const auto document = OpenDoc(file);
        loadMorePages(*document, step);
        EXPECT_EQ(document->m_bFullyRead, step == 1000);
        for (int32_t page = step; !isLayoutFinished(*document); page += step) loadMorePages(*document, page);
        if (atOnce.empty()) atOnce = DumpOf(*document);
        EXPECT_EQ(DumpOf(*document), atOnce);
    }
    EXPECT_NE(atOnce.find("note400"), std::string::npos);

    // Breaks off a load after 1, 38, 75 and so on up to 371 yields. The task uses the document by
    // reference, so the abort has to come before the block ends and destroys it.
    for (int yields = 1; yields < 400; yields += 37) {
        auto document = OpenDoc(file);
        StartFunction(TaskSlot::pageTask,
                      [&] { document->m_pDocFilter->load(*document, DocumentFilter::kAllPages); });
        RunAsTask([&] {
            for (int i = 0; i < yields; ++i) YieldToNextTask();
            EXPECT_TRUE(AbortTaskSlot(TaskSlot::pageTask, TaskEnd::kReset));
        });
    }
}

TEST(DocReader, ProtectedFilesAskForTheirPasswordOrAreRefused) {
    const auto errorWith = [](const char* name, const char* password) {
        try {
            const auto document =
                DocumentOpenByType(KX_TEST_DATA "/office/" + std::string(name), DocumentType::doc, password);
            finishLoading(*document);
            EXPECT_NE(TextOf(*document).find("The secret text."), std::string::npos);
            return 0;
        } catch (const EngineError& error) {
            return error.code();
        }
    };
    EXPECT_EQ(errorWith("protected.doc", ""), kErrorPasswordNeeded);
    EXPECT_EQ(errorWith("protected.doc", "wrong"), kErrorWrongPassword);
    EXPECT_EQ(errorWith("protected.doc", "Sésame\u04161"), 0);
    EXPECT_EQ(errorWith("protected.docx", "Sésame\u04161"), 0);
    // The password stays in a context that outlives the call, so it is emptied here lest later
    // tests find it there.
    GetDecryptionContext().setPassword("");

    PieceFile obfuscated, reserved;
    obfuscated.fib.flags |= Fib::fEncrypted | Fib::fObfuscated;
    EXPECT_THROW(OpenDoc(obfuscated.build({{u"a\r"}})), UnknownProtection);
    reserved.fib.flags |= Fib::fWriteReservation;
    EXPECT_TRUE(ReadDoc(reserved.build({{u"a\r"}}))->m_bReadOnly);
    // The first word and the version belong to files from before Word 97. The thousand bytes
    // behind them make sure that the refusal is not for a lack of length.
    EXPECT_THROW(Fib::read(ByteReader(ByteWriter().u16(0xA5DC).u16(104).zeros(1000).data())),
                 UnsupportedFile);
}

TEST(DocReader, DamageCostsNoMoreThanTheFile) {
    const std::string letter = ReadTestFile(kLetter);
    // The fixed seed gives the same damage in each run, so a failure can be repeated. Nothing is
    // compared: ShowAndSaveDoc takes in an EngineError, while a crash, another exception or an
    // endless loop fails the test.
    std::mt19937 random(7);
    for (int round = 0; round < 300; ++round) {
        std::string damaged = letter;
        for (int change = 0; change < 12; ++change) {
            size_t at = random() % damaged.size();
            while (damaged[at] == 0) at = random() % damaged.size();
            damaged[at] = static_cast<char>(random());
        }
        ShowAndSaveDoc(BytesOf(damaged));
    }
}

}  // namespace
}  // namespace kx::doc
