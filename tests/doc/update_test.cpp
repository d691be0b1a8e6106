/*
 * Saves documents that were read from DOC files and then edited, and checks that the edits arrive
 * while the rest stays as it was. A test typically reads a file, changes its lines and attribute
 * pools directly, keeps an outline of the result, and compares it with the outline after saving
 * and reading again. WriteDoc takes the document over, so whatever is compared later has to be
 * taken before. Where more than the outline matters, the saved file is opened as a DocFile to see
 * its raw structures, or walked by ExpectSoundDocFile. Some sources are patched in their bytes to
 * get unusual files.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>
#include <functional>

#include "engine/common/stream/file.h"
#include "engine/office/doc/reader/doc_file.h"
#include "engine/office/doc/update/carry_changes.h"
#include "engine/office/doc/update/moved_text.h"
#include "engine/office/doc/update/part_match.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_marks.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/style_list.h"
#include "tests/doc/doc_document.h"
#include "tests/doc/strict_walker.h"
#include "tests/docx/outline.h"

namespace kx {
namespace {

// Has a character border, a coloured double underline, languages, outline levels, a list, a footnote and a
// table.
constexpr char kSource[] = KX_TEST_DATA "/doc/kept.doc";
// Indexes of paragraphs in kSource, as Paragraph() takes them. They hold until an edit adds or
// removes a paragraph, so an edit that divides two of them has to begin with the later one.
constexpr int32_t kHeading = 0, kText = 1, kOutline = 2, kSecondItem = 4, kNote = 5, kLast = 7;

std::unique_ptr<CWpDocument> ReadSource() {
    return ReadDoc(std::make_shared<CFile>(kSource, FileMode::read));
}

// A typed character takes the look of the one before it, as in an editor. At index 0 there is
// none, and the character that stands there lends its look; in an empty paragraph that is the
// mark.
void Type(CLine& line, int32_t index, std::u16string_view text) {
    for (const char16_t code : text) {
        const CTextChar typed{line.getChar(std::max(index - 1, 0))->attrIndex, code};
        line.m_Chars.insertAt(index++, typed);
    }
}

// Dividing "abc" at 2 gives the paragraphs "ab" and "c". The tail that is split off takes the mark
// along, so a copy of the mark is made before and added to the first half, because each of the two
// needs one at its end. Format, style and list are handed on, which makes the rest of a list item
// an item too.
void Divide(CLine& line, int32_t index) {
    const CTextChar mark = *line.getLastChar();
    CLine& rest =
        *line.getOwnerList()->insertAfter(&line, std::make_unique<CLine>(line.m_Chars.splitOff(index)));
    line.m_Chars.add(mark);
    rest.m_nParaAttr = line.m_nParaAttr;
    rest.m_nStyleId = line.m_nStyleId;
    rest.m_nBulletId = line.m_nBulletId;
    rest.m_bParaStart = rest.m_bParaEnd = true;
}

// Flips the effect: a character that has it loses it. The attributes are copied and looked up in
// the pool again, because characters with the same look share an entry and a change in place would
// reach them as well.
void Restyle(CWpDocument& document, CLine& line, int32_t index, uint16_t effect) {
    CCharAttr look = document.getCharAttr(*line.getChar(index));
    look.effects ^= effect;
    line.getChar(index)->attrIndex = document.m_CharAttrPool.findOrAdd(look);
}

// Copies the bytes, so that the result can outlive the DocFile that the reader came from.
std::vector<uint8_t> Bytes(ByteReader reader) {
    const std::span<const uint8_t> bytes = reader.bytes(reader.left());
    return {bytes.begin(), bytes.end()};
}

// These are the modifiers that the text has by itself, as raw bytes, so that a comparison also
// notices what the document model does not know.
std::vector<uint8_t> LookAt(const doc::DocFile& file, doc::Cp cp) {
    const doc::Grpprl own = file.findCharacterModifiers(cp).own;
    return {own.begin(), own.end()};
}

// Gives the layout as text: a page with lines of 2 and 5 characters is "2 5 / ", and a line that
// holds a table has a "t" behind its number. The chain of lines goes on into the next page, hence
// the check of the page in the loop.
std::string LinesOfPages(CWpDocument& document) {
    std::string lines;
    for (const auto& page : document.m_Pages) {
        for (CLine* line = page->getFirstLine(); line && line->getPage() == page.get();
             line = line->getNextLine())
            lines += std::to_string(line->getCharCount()) + (line->m_Holds.table ? "t " : " ");
        lines += "/ ";
    }
    return lines;
}

// Its letters may be tiny.
TEST(DocUpdate, TypedTextHasNothingInCommonWithAnInstruction) {
    // The same words stand in the instruction of a field before and as plain text afterwards.
    // Taking them for kept text would tie typed text to an instruction, so the ten letters have to
    // be new and just the paragraph mark is matched.
    doc::PartText former, present;
    former.writeFieldBegin(doc::fltMacroButton, u" some words ", {});
    former.append(u"or", {});
    former.writeFieldEnd({});
    former.endParagraph(doc::chParagraph, {}, {});
    present.append(u"some words", {});
    present.endParagraph(doc::chParagraph, {}, {});
    const doc::PartMatch match(former, present);
    std::string seen;
    for (doc::Cp cp = 0; cp < present.end(); ++cp) seen += match.isNew(cp) ? '+' : '=';
    EXPECT_EQ(seen, "++++++++++=");
}

TEST(DocUpdate, TextTypedIntoACellWithADeletedMarkIsNotDeleted) {
    // These run properties are those of the paragraph mark, so the mark of the cell is what counts
    // as deleted.
    const std::string deleted = "<w:rPr><w:del w:id='1' w:author='A'/></w:rPr>";
    const std::shared_ptr<CStream> source = WriteDoc(OpenDocx(BuildDocx(
        {{"document", "<w:tbl><w:tr><w:tc>" + P("", deleted) + "</w:tc></w:tr></w:tbl>" + P("end")}})));
    // Makes sure that the source has the deleted mark at all, without which the checks below would
    // prove nothing.
    ASSERT_TRUE(doc::DocFile(source).findChpxRun(0, 0).chp.fRMarkDel);
    auto document = ReadDoc(source);
    // The cell is empty, so the typed letters copy the attributes of the deleted mark. That must
    // not make them deleted text.
    Type(*BodyFrames(*document)[0]->getTable()->getRowFrames()[0][0]->getFirstLine(), 0, u"new");
    const doc::DocFile saved(WriteDoc(std::move(document)));
    EXPECT_EQ(saved.textOf({0, 4}), u"new\a");
    EXPECT_FALSE(saved.findChpxRun(0, 0).chp.fRMarkDel);
    // The mark has moved from 0 to 3 behind the three letters, and is still deleted.
    EXPECT_TRUE(saved.findChpxRun(3, 0).chp.fRMarkDel);
}

TEST(DocUpdate, NothingChangesButTheTypedText) {
    using doc::Structure;
    auto document = ReadSource();
    constexpr int32_t kInDouble = 8;
    Type(Paragraph(*document, kText), kInDouble, u"xy");
    const std::shared_ptr<CStream> saved = WriteDoc(std::move(document));
    ExpectSoundDocFile(saved);

    const doc::DocFile before(std::make_shared<CFile>(kSource, FileMode::read)), after(saved);
    const std::vector<uint8_t> settings = Bytes(after.bytesOf(Structure::Dop));
    const std::vector<uint8_t> former = Bytes(before.bytesOf(Structure::Dop));
    // The comparison runs over the length of the former settings, so that the new ones may have
    // something more at their end.
    EXPECT_TRUE(std::equal(former.begin(), former.end(), settings.begin()));
    // Typing must not touch styles, fonts or lists, so these structures have to be equal byte for
    // byte.
    for (Structure structure :
         {Structure::Stshf, Structure::SttbfFfn, Structure::PlfLst, Structure::PlfLfo, Structure::SttbfAssoc})
        EXPECT_EQ(Bytes(before.bytesOf(structure)), Bytes(after.bytesOf(structure)));
    const std::u16string was(before.textOf({0, UINT32_MAX})), is(after.textOf({0, UINT32_MAX}));
    const size_t typed = is.find(u"xy");
    ASSERT_NE(typed, is.npos);
    // The former text with the two letters put in must be the whole new text, which rules out
    // changes elsewhere.
    EXPECT_EQ(is, std::u16string(was).insert(typed, u"xy"));
    for (doc::Cp cp = 0; cp < was.size(); ++cp) {
        // Positions before the typed letters stay, and those from there on move by 2.
        const doc::Cp now = cp < typed ? cp : cp + 2;
        EXPECT_EQ(LookAt(before, cp), LookAt(after, now)) << cp;
        // There is a format only where a paragraph ends, so this compares once for each paragraph.
        const std::optional<doc::Papx> format = before.findParagraphEnd(cp);
        if (format) {
            EXPECT_TRUE(std::ranges::equal(format->own, after.findParagraphEnd(now)->own)) << cp;
        }
    }
    // The new letters have exactly the modifiers of the character before them.
    EXPECT_EQ(LookAt(after, static_cast<doc::Cp>(typed)), LookAt(before, static_cast<doc::Cp>(typed - 1)));
}

TEST(DocUpdate, EveryEditArrivesAndTheRestStays) {
    const std::pair<const char*, std::function<void(CWpDocument&)>> edits[] = {
        {"typed at ends",
         [](CWpDocument& document) {
             Type(Paragraph(document, kHeading), 0, u"a");
             CLine& last = Paragraph(document, kLast);
             Type(last, last.getCharCount() - 1, u"b");
         }},
        {"new paragraphs",
         [](CWpDocument& document) {
             // The later paragraph goes first. Dividing kText before it would move the note from 5
             // to 6.
             Divide(Paragraph(document, kNote), 9);
             Divide(Paragraph(document, kText), 5);
         }},
        {"a paragraph less",
         [](CWpDocument& document) {
             CLine& line = Paragraph(document, kOutline);
             line.getOwnerList()->unlink(line);
         }},
        {"other looks",
         [](CWpDocument& document) {
             // The three characters lie around the place in the double underline, so the change of
             // looks has to be carried into modifiers that the file already has there.
             for (int32_t index : {7, 8, 9}) Restyle(document, Paragraph(document, kText), index, kItalic);
             CParaAttr format = FormatOf(document, kNote);
             format.align = ParaAlign::center;
             Paragraph(document, kNote).m_nParaAttr = document.m_ParaAttrPool.findOrAdd(format);
         }},
        {"in a cell",
         [](CWpDocument& document) {
             Type(*BodyFrames(document)[0]->getTable()->getRowFrames()[1][0]->getFirstLine(), 1, u"c");
         }},
        {"before and behind a note", [](CWpDocument& document) {
             // From back to front again: the letter at 7 does not shift the place at 4.
             Type(Paragraph(document, kNote), 7, u"d");
             Type(Paragraph(document, kNote), 4, u"e");
         }}};
    for (const auto& [what, edit] : edits) {
        // Each edit starts from a fresh document, so they do not build on each other and their
        // order is free.
        auto document = ReadSource();
        edit(*document);
        const std::string outline = Outline(*document);
        const std::shared_ptr<CStream> saved = WriteDoc(std::move(document));
        ExpectSoundDocFile(saved);
        const doc::DocFile file(saved);
        // The raw modifier is searched in addition to the outline: code 0x2A3E with its low byte
        // first, then the value 3. It has to survive each of the edits.
        constexpr uint8_t kDoubleUnderline[] = {0x3E, 0x2A, 0x03};
        const size_t marked = std::u16string_view(file.textOf({0, UINT32_MAX})).find(u"ouble");
        const doc::Grpprl look = file.findCharacterModifiers(static_cast<doc::Cp>(marked)).own;
        EXPECT_FALSE(std::ranges::search(look, kDoubleUnderline).empty()) << what;
        EXPECT_EQ(Outline(*ReadDoc(saved)), outline) << what;
    }
}

TEST(DocUpdate, NewRightToLeftTextLooksLikeTheTextBesideIt) {
    auto document = ReadDoc(std::make_shared<CFile>(KX_TEST_DATA "/doc/letter.doc", FileMode::read));
    // The letter before this index is italic and nothing else, which the check below makes sure
    // of.
    constexpr int32_t kInPrice = 7;
    CLine& line = Paragraph(*document, 1);
    CCharAttr look = document->getCharAttr(*line.getChar(kInPrice - 1));
    EXPECT_EQ(look.effects, kItalic);
    // The new letter differs from its neighbour in direction alone. DOC files have separate
    // modifiers for size and italics of right-to-left text, so the look has to be written in those
    // to come back the same.
    look.rightToLeft = true;
    line.m_Chars.insertAt(kInPrice, CTextChar{document->m_CharAttrPool.findOrAdd(look), u'\u05D0'});
    document = ReadDoc(WriteDoc(std::move(document)));
    const CCharAttr& read = document->getCharAttr(*Paragraph(*document, 1).getChar(kInPrice));
    EXPECT_EQ(std::tuple(read.size, read.effects, read.rightToLeft), std::tuple(look.size, kItalic, true));
}

// Which has a font for its own script, and another one for Latin text.
TEST(DocUpdate, LatinTextLooksLikeTheHebrewTextBesideIt) {
    // The bytes of code 0x4A4F, low byte first, as they stand in the file. The index of the font
    // follows them.
    constexpr uint8_t kLatinFont[] = {0x4F, 0x4A};
    const std::shared_ptr<CStream> sound = WriteDoc(OpenDocx(
        BuildDocx({{"document",
                    P("<w:r><w:rPr><w:b/><w:bCs/><w:rFonts w:cs='Arial'/><w:szCs w:val='40'/><w:rtl/></w:rPr>"
                      "<w:t>\u05D0\u05D1</w:t></w:r>")}})));
    // The stream has to go back to its start, because readRest() begins at the current position.
    sound->seek(0);
    HeapBlock block = sound->readRest();
    const auto code = std::ranges::search(block.span(), kLatinFont);
    ASSERT_FALSE(code.empty());
    // Sets the low byte of the index behind the code to 0, so that the Latin font is font 0 while
    // the Hebrew text keeps its own. The length stays the same, so no offset in the file changes.
    code.data()[sizeof(kLatinFont)] = 0;

    auto document = ReadDoc(std::make_shared<CMemStream>(std::move(block)));
    CLine& line = Paragraph(*document, 0);
    CCharAttr look = document->getCharAttr(*line.getChar(1));
    // Compares the name of the font instead of its id, because the two documents have font tables
    // of their own.
    const auto looksOf = [](const CWpDocument& in, const CCharAttr& attr) {
        const std::u16string font(in.m_FontTable->getFont(attr.fontIdLatin)->faceName.view());
        return std::tuple(font, attr.size, attr.effects);
    };
    const auto wanted = looksOf(*document, look);
    EXPECT_EQ(std::get<0>(wanted), u"Arial");
    look.rightToLeft = false;
    // The Latin letter goes behind the two Hebrew ones. It asks for the font that these show, not
    // for the Latin font that their modifiers name.
    line.m_Chars.insertAt(2, CTextChar{document->m_CharAttrPool.findOrAdd(look), u'a'});
    document = ReadDoc(WriteDoc(std::move(document)));
    EXPECT_EQ(looksOf(*document, document->getCharAttr(*Paragraph(*document, 0).getChar(2))), wanted);
}

TEST(DocUpdate, AStyleThatTheFileLacksIsAddedToIt) {
    auto document = ReadSource();
    // Applying a style by hand takes three steps: the id, the format of the paragraph, and the
    // look of the characters, including the mark. The last two come from the style, so nothing
    // differs from it.
    const CStyle& style = *document->m_StyleList->findByName("Heading5");
    CLine& line = Paragraph(*document, kText);
    line.m_nStyleId = style.id;
    line.m_nParaAttr = document->m_ParaAttrPool.findOrAdd(style.paraFormat.attr);
    const int32_t look = document->m_CharAttrPool.findOrAdd(style.charFormat.attr);
    for (CTextChar& cell : line.m_Chars) cell.attrIndex = look;
    const std::shared_ptr<CStream> saved = WriteDoc(std::move(document));
    ExpectSoundDocFile(saved);

    constexpr size_t kHeading5 = 5;  // the place of the built-in style, by whatever name the app has it
    EXPECT_EQ(doc::DocFile(std::make_shared<CFile>(kSource, FileMode::read)).styles.get(kHeading5).name, u"");
    // The style must land in the slot reserved for it and under the name that the format has for
    // it, not under the name used in the app.
    EXPECT_EQ(doc::DocFile(saved).styles.get(kHeading5).name, u"heading 5");
    document = ReadDoc(saved);
    const CStyle& added = *document->m_StyleList->findById(Paragraph(*document, kText).m_nStyleId);
    EXPECT_EQ(added.name.view(), u"heading 5");
    EXPECT_EQ(document->getCharAttr(*Paragraph(*document, kText).getChar(0)).size,
              added.charFormat.attr.size);
    // The looks come back through the new style, which therefore has to bring its formats along
    // and not just its name.
    EXPECT_EQ(document->getCharAttr(*Paragraph(*document, kText).getChar(0)).effects, kBold | kItalic);
}

TEST(DocUpdate, ANewItemJoinsTheListOfTheFile) {
    auto document = ReadSource();
    CLine& item = Paragraph(*document, kSecondItem);
    // Dividing right before the mark makes an empty item behind the second one. The test types no
    // label for it; the "3." below must come from the list when the file is read.
    Divide(item, item.getCharCount() - 1);
    const auto saved = ReadDoc(WriteDoc(std::move(document)));
    EXPECT_THAT(Outline(*saved), testing::HasSubstr("|1.\tone|2.\ttwo|3.\t|note"));
}

TEST(DocUpdate, ItemsWithOtherNumbersStayItemsBelowThoseOfTheFile) {
    // Two levels, of which the second shows the number of the first as well. The four paragraphs
    // are labelled "1.", "1.1", "2." and "2.1" at first.
    std::string levels, body;
    for (const auto& [ilvl, text] : {std::pair("0", "%1."), {"1", "%1.%2"}})
        levels += "<w:lvl w:ilvl='" + std::string(ilvl) + "'><w:start w:val='1'/><w:lvlText w:val='" + text +
                  "'/></w:lvl>";
    for (const std::string ilvl : {"0", "1", "0", "1"})
        body += P("x", "<w:numPr><w:ilvl w:val='" + ilvl + "'/><w:numId w:val='1'/></w:numPr>");
    auto document = ReadDoc(WriteDoc(OpenDocx(BuildDocx(
        {{"numbering", "<w:abstractNum w:abstractNumId='0'>" + levels +
                           "</w:abstractNum><w:num w:numId='1'><w:abstractNumId w:val='0'/></w:num>"},
         {"document", body}}))));
    constexpr int32_t kOwnDigit = 2;
    // The items of the second level get the numbers 5 and 6. The label is part of the text of the
    // line, so its digit at index 2 is changed along with the number: "1.1" becomes "1.5".
    for (const auto& [index, number] : {std::pair(1, 5), {3, 6}}) {
        CLine& item = Paragraph(*document, index);
        item.m_nOutlineOrder = number;
        item.m_bRestartsNumbering = true;
        item.getChar(kOwnDigit)->code = u'0' + number;
    }
    document = ReadDoc(WriteDoc(std::move(document)));
    // The first level still counts 1 and 2, so the items with new numbers have stayed below their
    // parents instead of becoming a list of their own.
    EXPECT_EQ(Outline(*document), "1.\tx|1.5\tx|2.\tx|2.6\tx|");
    EXPECT_EQ(Paragraph(*document, 3).m_nOutlineOrder, 6);
}

TEST(DocUpdate, AnItemMovesToANewListWhereverTheFileHasItsLabel) {
    const std::string list = "<w:numPr><w:ilvl w:val='0'/><w:numId w:val='1'/></w:numPr>";
    const std::string box =
        "<w:r><w:pict><v:rect style='position:absolute;width:90pt;height:60pt'><v:textbox>" + P("y", list) +
        "</v:textbox></v:rect></w:pict></w:r>";
    // In each case the label of the list is also found at a second place: in a header, in a
    // paragraph that follows a hidden mark, or in a box that hangs in the item itself. The item
    // must change without being mistaken for one of those.
    const std::pair<const char*, std::string> cases[] = {
        {"beside a header with another",
         P("x", list) + "<w:sectPr><w:headerReference r:id='header1'/></w:sectPr>"},
        {"before text that has joined it", P("x", list + "<w:rPr><w:vanish/></w:rPr>") + P("y")},
        {"counted behind that in its box", P(R("x") + box, list)}};
    for (const auto& [what, body] : cases) {
        auto document = ReadDoc(WriteDoc(OpenDocx(
            BuildDocx({{"numbering",
                        "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'><w:start w:val='1'/><w:lvlText "
                        "w:val='%1.'/></w:lvl></w:abstractNum><w:num w:numId='1'><w:abstractNumId "
                        "w:val='0'/></w:num>"},
                       {"header1", P("x", list)},
                       {"document", body}}))));
        CLine& item = Paragraph(*document, 0);
        // m_nBulletId is one more than the index in the numbering, hence the - 1 here and the + 1
        // below. The definition is copied, because other items still use the former one.
        CNumberingDef other = *document->m_Numbering->getAt(item.m_nBulletId - 1);
        other.levels.front().suffix = ")";
        item.m_nBulletId = document->m_Numbering->findOrAdd(other) + 1;
        // The visible label has to follow the new definition by hand: "1." becomes "1)".
        item.getChar(1)->code = u')';
        const std::string outline = Outline(*document);
        EXPECT_EQ(Outline(*ReadDoc(WriteDoc(std::move(document)))), outline) << what;
    }
}

// Some programs give the size of the lists with that of their levels.
TEST(DocUpdate, ListsKeepTheirLabelsWhateverTheFileCountsToThem) {
    const std::string list = "<w:numPr><w:ilvl w:val='0'/><w:numId w:val='1'/></w:numPr>";
    const auto written = WriteDoc(OpenDocx(BuildDocx(
        {{"numbering",
          "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'><w:start w:val='1'/><w:lvlText "
          "w:val='%1.'/></w:lvl></w:abstractNum><w:num w:numId='1'><w:abstractNumId w:val='0'/></w:num>"},
         {"document", P("a", list) + P("b", list)}})));
    const doc::DocFile file(written);
    const auto lists = file.fib[doc::Structure::PlfLst];
    written->seek(0);
    const HeapBlock bytes = written->readRest();
    std::vector<uint8_t> changed(bytes.span().begin(), bytes.span().end());
    // Offset and size are searched as a pair of eight bytes, since a single number could turn up
    // elsewhere by chance.
    const auto pair = std::ranges::search(changed, ByteWriter().u32(lists.fc).u32(lists.lcb).data());
    ASSERT_FALSE(pair.empty());
    // The offset stays and the size becomes the larger one that includes the levels, which is what
    // those programs write.
    std::ranges::copy(ByteWriter().u32(lists.fc).u32(file.lists.sizeInFile).data(), pair.begin());

    auto document = ReadDoc(std::make_shared<CMemStream>(std::span<const uint8_t>(changed)));
    CLine& item = Paragraph(*document, 1);
    CNumberingDef other = *document->m_Numbering->getAt(item.m_nBulletId - 1);
    other.levels.front().suffix = ")";
    item.m_nBulletId = document->m_Numbering->findOrAdd(other) + 1;
    item.getChar(1)->code = u')';
    // The second item keeps its number 2 although it is in another list now, and the first one
    // keeps its label.
    EXPECT_EQ(Outline(*ReadDoc(WriteDoc(std::move(document)))), "1.\ta|2)\tb|");
}

TEST(DocUpdate, ListsInNotesDoNotCountThoseOfTheText) {
    const std::string list = "<w:numPr><w:ilvl w:val='0'/><w:numId w:val='1'/></w:numPr>";
    auto document = ReadDoc(WriteDoc(OpenDocx(BuildDocx(
        {{"numbering",
          "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'><w:start w:val='1'/><w:lvlText "
          "w:val='%1.'/></w:lvl></w:abstractNum><w:num w:numId='1'><w:abstractNumId w:val='0'/></w:num>"},
         {"footnotes", "<w:footnote w:id='2'>" + P("x", list) + P("y", list) + "</w:footnote>"},
         {"document",
          P("a", list) + P(R("b") + "<w:r><w:footnoteReference w:id='2'/></w:r>", list) + P("c", list)}}))));
    const std::string outline = "1.\ta|2.\tb^1|3.\tc|";
    EXPECT_EQ(Outline(*document), outline);
    EXPECT_EQ(Outline(*ReadDoc(WriteDoc(std::move(document)))), outline);
}

TEST(DocUpdate, ThaiTextCanGetTheSizeThatOtherTextOfItsStyleHas) {
    // The emboss is in the text just to be overwritten: its modifier takes three bytes, as many as
    // the one that replaces it below.
    const auto file = WriteDoc(OpenDocx(
        BuildDocx({{"styles",
                    "<w:style w:type='paragraph' w:default='1' w:styleId='a'><w:name w:val='Normal'/><w:rPr>"
                    "<w:sz w:val='22'/></w:rPr></w:style>"},
                   {"document", P(R("\u0E01", "<w:emboss/><w:sz w:val='28'/>"))}})));
    file->seek(0);
    HeapBlock block = file->readRest();
    // Overwrites the first place where the bytes are found. The new modifier has to be as long as
    // the old one, because offsets and lengths in the file are not adjusted.
    const auto replace = [&](std::span<const uint8_t> modifier, std::span<const uint8_t> other) {
        const auto found = std::ranges::search(block.span(), modifier);
        ASSERT_FALSE(found.empty());
        std::ranges::copy(other, found.begin());
    };
    constexpr uint8_t kHpsBi22[] = {0x61, 0x4A, 22, 0}, kHpsBi28[] = {0x61, 0x4A, 28, 0},
                      kEmboss[] = {0x58, 0x08, 1}, kComplexScripts[] = {0x82, 0x08, 1};
    // The style now has 28 half points for complex scripts and still 22 for other text. The Thai
    // letter is marked as complex script, so the 28 applies to it.
    replace(kHpsBi22, kHpsBi28);
    replace(kEmboss, kComplexScripts);
    auto document = ReadDoc(std::make_shared<CMemStream>(std::move(block)));
    CTextChar& letter = *Paragraph(*document, 0).getChar(0);
    CCharAttr look = document->getCharAttr(letter);
    // Sizes in the document are ten times the half points of the file: 28 becomes 280.
    EXPECT_EQ(look.size, 280);
    // 220 is what the style gives to other text. If it were left out as equal to the style, the
    // letter would fall back to 280.
    look.size = look.size2 = 220;
    letter.attrIndex = document->m_CharAttrPool.findOrAdd(look);
    const auto saved = ReadDoc(WriteDoc(std::move(document)));
    EXPECT_EQ(saved->getCharAttr(*Paragraph(*saved, 0).getFirstChar()).size, 220);
}

TEST(DocUpdate, RaisedTextComesDownAlsoWhereAnOlderModifierRaisedIt) {
    // The three lists are what the file has, what the unedited document amounts to, and what the
    // edited one amounts to. The file raises the text with another modifier than the document
    // would use.
    doc::PropertyBuffer inFile, former, present;
    inFile.add(doc::sprmCHpsPosAdj, 6).add(doc::sprmCFBold, 1);
    former.add(doc::sprmCHpsPos, 6).add(doc::sprmCFBold, 1);
    present.add(doc::sprmCFBold, 1);
    const doc::PropertyBuffer carried = doc::CarryChanges(inFile.data(), former.data(), present.data());
    // The position is gone from the present list, so the older modifier has to go too. Looking for
    // just sprmCHpsPos in the file would leave the text raised.
    EXPECT_TRUE(std::ranges::equal(carried.data(), present.data()));
}

TEST(DocUpdate, UnderlinesAndBordersGetFromFormatToFormat) {
    const std::string look =
        "<w:u w:val='wave' w:color='FF0000'/><w:bdr w:val='double' w:sz='6' w:space='1' w:color='0000FF'/>"
        "<w:em w:val='dot'/>";
    const std::shared_ptr<CStream> saved =
        WriteDoc(OpenDocx(BuildDocx({{"document", P(R("told", look) + R("struck", "<w:dstrike/>"))}})));
    const doc::DocFile file(saved);
    // "told" takes the positions 0 to 3, so "struck" starts at 4.
    const doc::Chp told = file.findChpxRun(0, 0).chp, struck = file.findChpxRun(4, 0).chp;
    // The file has red in the lowest byte of a colour, so FF0000 of the XML is 0x0000FF here and
    // 0000FF is 0xFF0000.
    EXPECT_EQ(std::tuple(told.kul, told.underlineColour, told.border.type, told.border.colour, told.kcd),
              std::tuple(11, 0x0000FFu, 3, 0xFF0000u, 1));
    EXPECT_TRUE(struck.fDStrike && !struck.fStrike);
    const auto document = ReadDoc(saved);
    // The formats come back as pieces of XML under negative numbers, -1 for the first run and -2
    // for the second.
    const word::FileMarks& marks = *word::FileMarks::of(*document);
    EXPECT_THAT(marks.find(-1)->content, testing::HasSubstr("<w:u w:val=\"wave\" w:color=\"FF0000\"/>"));
    EXPECT_EQ(marks.find(-2)->content, "<w:dstrike/>");
}

// A picture in the line, a floating shape, two sections, a bookmark and a note with a sign of its own.
std::unique_ptr<CWpDocument> ReadMixedSource() {
    const std::string bookmark =
        "<w:bookmarkStart w:id='1' w:name='here'/>" + R("marked") + "<w:bookmarkEnd w:id='1'/>";
    // The document is written as DOC and read again, so that a later save has a DOC file to
    // update. The section properties in the paragraph "wide" hold for the text up to its end,
    // those at the end of the body for "narrow".
    return ReadDoc(WriteDoc(OpenDocx(BuildDocx(
        {{"document",
          P("first") + P(bookmark) +
              P("<w:r><w:pict><v:rect style='position:absolute;width:90pt;height:60pt'/></w:pict></w:r>" +
                R("anchor")) +
              P(R("noted") +
                "<w:r><w:footnoteReference w:customMarkFollows='1' w:id='1'/><w:t>*</w:t></w:r>") +
              P("wide", "<w:sectPr><w:pgSz w:w='16000' w:h='9000'/></w:sectPr>") + P("narrow") +
              "<w:sectPr><w:pgSz w:w='9000' w:h='16000'/></w:sectPr>"},
         {"footnotes", "<w:footnote w:id='1'>" + P("* own") + "</w:footnote>"}}))));
}

TEST(DocUpdate, WhatIsTiedToTheTextMovesWithIt) {
    constexpr int32_t kFirst = 0, kMarked = 1, kAnchor = 2, kNoted = 3, kNarrow = 5;
    const std::pair<const char*, std::function<void(CWpDocument&)>> edits[] = {
        {"all looks different",
         [](CWpDocument& document) {
             // Goes through the marks as well as the letters, so that no character of the body
             // keeps its modifiers.
             for (CLine& line : *findLastFrame(document)->getLineList())
                 for (int32_t index = 0; index < line.getCharCount(); ++index)
                     Restyle(document, line, index, kItalic);
         }},
        {"a bookmark moved",
         [](CWpDocument& document) {
             CLine &from = Paragraph(document, kMarked), &to = Paragraph(document, kFirst);
             // Takes the first character again and again and puts it one place further, which
             // keeps the order and brings the marks of the bookmark along. The loop ends when just
             // the paragraph mark is left.
             for (int32_t index = 0; from.getCharCount() > 1; ++index) {
                 to.m_Chars.insertAt(index, *from.getChar(0));
                 from.m_Chars.removeAt(0);
             }
         }},
        {"a shape moved",
         [](CWpDocument& document) {
             CFrame& shape = *Paragraph(document, kAnchor).getChar(0)->getAnchoredFrame(&document);
             shape.m_nPosX += 1000;
             // The frame is changed directly here, so the flag has to be set by hand to show that
             // it was edited.
             shape.m_nEditFlags |= kObjectEdited;
         }},
        {"a note deleted", [](CWpDocument& document) {
             // "noted" fills the indexes 0 to 4. What stands from 5 on, the reference and its
             // sign, is removed until the five letters and the paragraph mark are left.
             CLine& line = Paragraph(document, kNoted);
             while (line.getCharCount() > 6) line.m_Chars.removeAt(5);
         }}};
    // The outline is joined by what the edits could disturb besides the text: the position of the
    // shape and the widths of both pages. kFirst and kNarrow are the first paragraphs of their
    // sections, where the section is attached.
    const auto describe = [&](CWpDocument& document) {
        const CFrame& shape = *BodyFrames(document)[0];
        return std::tuple(Outline(document), shape.m_nPosX,
                          Paragraph(document, kFirst).m_pSection->pageSize.width,
                          Paragraph(document, kNarrow).m_pSection->pageSize.width);
    };
    for (const auto& [what, edit] : edits) {
        auto document = ReadMixedSource();
        edit(*document);
        const auto edited = describe(*document);
        const std::shared_ptr<CStream> saved = WriteDoc(std::move(document));
        ExpectSoundDocFile(saved);
        EXPECT_EQ(describe(*ReadDoc(saved)), edited) << what;
    }
}

// Needs a document that has a first page, so the tests call finishLoading() before it. The box
// belongs to the document, and the reference is good as long as that lives.
CFrame& AddBox(CWpDocument& document, std::u16string_view text) {
    CPage& page = *document.m_Pages.getPage(1);
    CFrame& box = insertFrame(document, page, createTextFrame(document, page, {3000, 3000, 6000, 4000}));
    Type(*box.getFirstLine(), 0, text);
    return box;
}

// Drawings, bookmarks and notes come, change and go. What the document does not know stays in the file.
TEST(DocUpdate, ThingsComeAndGoInAFileThatStaysAsItIs) {
    // The order matters: each edit works on the file that the one before has saved. The boxes that
    // are moved, emptied and removed are those added by the first edit.
    const std::pair<const char*, std::function<void(CWpDocument&)>> edits[] = {
        {"two boxes",
         [](CWpDocument& document) {
             AddBox(document, u"first");
             AddBox(document, u"second");
         }},
        {"a bookmark",
         [](CWpDocument& document) {
             const int32_t id = document.m_BookmarkList->create(RefString(u"new")).m_nId;
             // The end goes in first, because the start at 2 would shift the place of the end.
             Paragraph(document, kText).m_Chars.insertAt(5, BookmarkMark(id, kBookmarkEnd));
             Paragraph(document, kText).m_Chars.insertAt(2, BookmarkMark(id, kBookmarkStart));
         }},
        {"a box that moved, and one without its text",
         [](CWpDocument& document) {
             // The first box moves and keeps its text, while the second loses its letters and
             // keeps its mark.
             CFrame &first = *BodyFrames(document)[0], &second = *BodyFrames(document)[1];
             first.m_nPosX += 1000;
             first.m_nEditFlags |= kObjectEdited;
             while (second.getFirstLine()->getCharCount() > 1) second.getFirstLine()->m_Chars.removeAt(0);
         }},
        {"a box less",
         [](CWpDocument& document) {
             CLine& anchor = *BodyFrames(document)[0]->m_pAnchorLine;
             // A box goes away with the character that anchors it.
             anchor.m_Chars.removeAt(BodyFrames(document)[0]->m_nAnchorIndex);
         }},
        {"a note less",
         [](CWpDocument& document) {
             CTextCharArray& text = Paragraph(document, kNote).m_Chars;
             // Runs backwards, so that removing a character does not shift those still to be
             // looked at.
             for (int32_t index = text.getCount(); index-- > 0;)
                 if (text.getAt(index)->getKind() == CharKind::note) text.removeAt(index);
         }},
        {"a paragraph more at the end", [](CWpDocument& document) {
             CLine& last = Paragraph(document, kLast);
             Divide(last, last.getCharCount() - 1);
         }}};
    std::shared_ptr<CStream> file = std::make_shared<CFile>(kSource, FileMode::read);
    // The styles of the very first file. If they are still the same bytes after a save, the file
    // was updated and not written anew.
    const std::vector<uint8_t> styles = Bytes(doc::DocFile(file).bytesOf(doc::Structure::Stshf));
    for (const auto& [what, edit] : edits) {
        auto document = ReadDoc(file);
        finishLoading(*document);
        edit(*document);
        const std::string outline = Outline(*document);
        file = WriteDoc(std::move(document));
        ExpectSoundDocFile(file);
        EXPECT_EQ(Bytes(doc::DocFile(file).bytesOf(doc::Structure::Stshf)), styles) << what;
        // New boxes are on the page alone, and hang in its first paragraph from then on.
        EXPECT_THAT(Outline(*ReadDoc(file)), testing::EndsWith(outline)) << what;
    }
}

TEST(DocUpdate, TextTypedAtTheEdgeOfABookmarkLinkOrCommentStaysOnItsSide) {
    const std::shared_ptr<CStream> file = WriteDoc(OpenDocx(BuildDocx(
        {{"document", P(R("a") + "<w:bookmarkStart w:id='1' w:name='m'/>" + R("b") +
                        "<w:bookmarkEnd w:id='1'/>" + R("c") + "<w:hyperlink r:id='hyperlink1'>" + R("de") +
                        "</w:hyperlink>" + R("f") + "<w:commentRangeStart w:id='1'/>" + R("gh") +
                        "<w:commentRangeEnd w:id='1'/><w:r><w:commentReference w:id='1'/></w:r>" + R("i"))},
         {"comments", "<w:comment w:id='1'>" + P("why?") + "</w:comment>"},
         {"hyperlink1", "http://a/"}})));
    // Shows how to read the outline: round brackets for the bookmark, angle brackets for the link
    // and for the comment.
    ASSERT_EQ(Outline(*ReadDoc(file)), "a(b)c<de>f<gh>i|");
    const int32_t length = Paragraph(*ReadDoc(file), 0).getCharCount();
    // The marks are characters of the line too, so this loop types once at each side of each of
    // them. An x before a mark must not be behind it after the save.
    for (int32_t index = 1; index < length; ++index) {
        auto document = ReadDoc(file);
        CLine& line = Paragraph(*document, 0);
        line.m_Chars.insertAt(index, CTextChar{line.getChar(0)->attrIndex, u'x'});
        const std::string edited = Outline(*document);
        const std::shared_ptr<CStream> saved = WriteDoc(std::move(document));
        ExpectSoundDocFile(saved);
        EXPECT_EQ(Outline(*ReadDoc(saved)), edited);
    }
}

TEST(DocUpdate, TheTextOfALinkCanChangeInAFileThatStaysAsItIs) {
    auto document = ReadSource();
    // Gives the text a link first, end before start as the start would shift the end. After the
    // save and the new reading, the link is part of a file and can be edited there.
    CField& link = document->m_FieldList->addField(
        std::make_unique<CHyperlink>(LinkType::web, RefString(), RefString(u"http://a/"), "_blank"));
    Paragraph(*document, kText).m_Chars.insertAt(5, FieldMark(link, kFieldEnd));
    Paragraph(*document, kText).m_Chars.insertAt(2, FieldMark(link, kFieldStart));
    document = ReadDoc(WriteDoc(std::move(document)));
    // The start mark is at 2 and the end mark has moved from 5 to 6, so 4 lies inside the text of
    // the link.
    Type(Paragraph(*document, kText), 4, u"xy");
    const std::string edited = Outline(*document);
    const std::shared_ptr<CStream> saved = WriteDoc(std::move(document));
    EXPECT_EQ(Outline(*ReadDoc(saved)), edited);
    const doc::DocFile before(std::make_shared<CFile>(kSource, FileMode::read)), after(saved);
    // Equal styles tell that the file of the source has been carried through both saves.
    EXPECT_EQ(Bytes(before.bytesOf(doc::Structure::Stshf)), Bytes(after.bytesOf(doc::Structure::Stshf)));
}

TEST(DocUpdate, ANewBoxKeepsABookmarkInItsText) {
    auto document = ReadSource();
    finishLoading(*document);
    // The box is new, so its text has no counterpart in the file, and the bookmark has to be
    // written along with it. The marks at 1 and 3 enclose "ox".
    CTextCharArray& text = AddBox(*document, u"boxed").getFirstLine()->m_Chars;
    const int32_t id = document->m_BookmarkList->create(RefString(u"new")).m_nId;
    text.insertAt(3, BookmarkMark(id, kBookmarkEnd));
    text.insertAt(1, BookmarkMark(id, kBookmarkStart));
    const std::shared_ptr<CStream> saved = WriteDoc(std::move(document));
    ExpectSoundDocFile(saved);
    EXPECT_THAT(Outline(*ReadDoc(saved)), testing::HasSubstr("{b(ox)ed|}"));
}

TEST(DocUpdate, APictureStaysWhenAllTextAroundItIsNew) {
    auto document = ReadDoc(std::make_shared<CFile>(KX_TEST_DATA "/doc/letter.doc", FileMode::read));
    constexpr size_t kInline = 3;
    // Looks the picture up again at each call, because `document` is another one after the save. A
    // frame that is no picture counts as 0.
    const auto pictureSize = [&] {
        CPictureFrame* picture = AsPictureFrame(BodyFrames(*document)[kInline]);
        return picture ? picture->getEncodedData().size() : 0;
    };
    const size_t size = pictureSize();
    for (CLine& line : *findLastFrame(*document)->getLineList())
        for (int32_t index = line.getCharCount() - 1; index >= 0; --index)
            if (line.getChar(index)->getAnchoredFrame(document.get()) == BodyFrames(*document)[kInline]) {
                // The letter behind goes first, since the one in front shifts the picture. The
                // line has changed by then, so the loop over its characters has to stop.
                Type(line, index + 1, u"y");
                Type(line, index, u"x");
                break;
            }
    document = ReadDoc(WriteDoc(std::move(document)));
    EXPECT_EQ(pictureSize(), size);
}

TEST(DocUpdate, ManyEditsAtOnePlaceEachKeepTheirOrder) {
    std::string body;
    constexpr int32_t kCount = 40;
    for (int32_t index = 0; index < kCount; ++index) body += P("p" + std::to_string(index));
    auto document = ReadDoc(WriteDoc(OpenDocx(BuildDocx({{"document", body}}))));
    // From the last paragraph to the first, because each division adds a paragraph and would shift
    // those behind it.
    for (int32_t index = kCount; index-- > 0;) {
        CLine& line = Paragraph(*document, index);
        Type(line, line.getCharCount() - 1, u"typed");
        Type(line, line.getCharCount() - 1, u"new");
        // The last 4 characters are "new" and the mark, so paragraph 0 becomes "p0typed" and
        // "new". Three edits thus meet at the place before the former mark and must come out in
        // this order.
        Divide(line, line.getCharCount() - 4);
    }
    const std::string outline = Outline(*document);
    EXPECT_EQ(Outline(*ReadDoc(WriteDoc(std::move(document)))), outline);
}

TEST(DocUpdate, ANewPageBreakNeedsNoLineOfItsOwn) {
    // The sets cover a break in the first paragraph, in the empty one, in several in a row, and in
    // the one right before the table.
    for (const std::vector<int32_t>& breaks : {std::vector{0}, {0, 1}, {0, 1, 2}, {1, 3}, {3}}) {
        auto document = ReadDoc(WriteDoc(
            OpenDocx(BuildDocx({{"document", P("a") + P("") + P("b") + P("c") + "<w:tbl><w:tr><w:tc>" +
                                                 P("d") + "</w:tc></w:tr></w:tbl>" + P("e")}}))));
        for (const int32_t index : breaks) {
            CTextChar& mark = *Paragraph(*document, index).m_Chars.getLast();
            mark.setSubKind(kPageBreak);
        }
        // The pages exist after the layout, so both documents have to be finished before their
        // lines are compared.
        finishLoading(*document);
        const std::string pages = LinesOfPages(*document);
        const auto saved = ReadDoc(WriteDoc(std::move(document)));
        finishLoading(*saved);
        EXPECT_EQ(LinesOfPages(*saved), pages);
    }
}

TEST(DocUpdate, ASectionEndsWhereItDidThoughTheSameTextBeforeEndsAPage) {
    auto document =
        ReadDoc(WriteDoc(OpenDocx(BuildDocx({{"document", P("a") + P("b", "<w:sectPr/>") + P("c")}}))));
    CLine& last = Paragraph(*document, 1);
    // The copy has the same letters and format as the last paragraph of the section but ends with
    // a page break. A comparison of text alone could take it for the former paragraph and end the
    // section too early.
    auto copy = std::make_unique<CLine>(last.m_Chars);
    copy->m_nParaAttr = last.m_nParaAttr;
    copy->m_bParaStart = copy->m_bParaEnd = true;
    copy->m_Chars.getLast()->setSubKind(kPageBreak);
    last.getOwnerList()->insertBefore(&last, std::move(copy));
    const auto saved = ReadDoc(WriteDoc(std::move(document)));
    std::string textOfSections;
    for (const CLine* line = &Paragraph(*saved, 0); line; line = line->getNextLine()) {
        // A line has a section where one begins, so the slash marks its start, and control
        // characters are left out. Both "b" must be in the first section.
        if (line->m_pSection) textOfSections += '/';
        for (const CTextChar& cell : line->m_Chars)
            if (cell.code > ' ') textOfSections += static_cast<char>(cell.code);
    }
    EXPECT_EQ(textOfSections, "/abb/c");
}

TEST(DocUpdate, AHiddenParagraphBeforeTheEndOfASectionAddsNoPage) {
    auto document = ReadDoc(WriteDoc(OpenDocx(BuildDocx(
        {{"document", P("a") + P("", "<w:rPr><w:vanish/></w:rPr>") + P("", "<w:sectPr/>") + P("b")}}))));
    CLine& line = Paragraph(*document, 0);
    // Removes the hidden paragraph, which is the one behind "a". The empty paragraph that ends the
    // section is left between the texts.
    line.getOwnerList()->unlink(*line.getNextLine());
    const std::string outline = Outline(*document);
    EXPECT_EQ(Outline(*ReadDoc(WriteDoc(std::move(document)))), outline);
}

// A number in all entries of one of its tables is overwritten.
struct Damage {
    const char* path;
    doc::Structure table;
    // `place` is where the number starts within an entry, and `entrySize` does not count the
    // position that belongs to the entry.
    size_t entrySize, place;
};

std::unique_ptr<CWpDocument> ReadDamaged(const Damage& damage) {
    CFile source(damage.path, FileMode::read);
    HeapBlock block = source.readRest();
    const std::span<uint8_t> bytes = block.span();
    const std::vector<uint8_t> wanted =
        Bytes(doc::DocFile(std::make_shared<CMemStream>(bytes)).bytesOf(damage.table));
    // The table is found by its content. `wanted` is a copy, so overwriting the block does not
    // change it.
    const auto inFile = std::ranges::search(bytes, wanted);
    EXPECT_FALSE(wanted.empty() || inFile.empty());
    const size_t count = (inFile.size() - sizeof(doc::Cp)) / (sizeof(doc::Cp) + damage.entrySize);
    // The entries stand behind the positions, so it is easiest to count from the end. With 2
    // entries of 22 bytes the table has 56, the first entry starts at 56 - 44 = 12, and its number
    // at place 14 is at 26.
    for (size_t entry = 1; entry <= count; ++entry)
        std::fill_n(inFile.end() - entry * damage.entrySize + damage.place, sizeof(uint32_t), 0xFF);
    return ReadDoc(std::make_shared<CMemStream>(std::move(block)));
}

TEST(DocUpdate, ADamagedFileCanBeReadAgainAfterASave) {
    const Damage damages[] = {
        {kSource, doc::Structure::PlcfBtePapx, 4, 0},  // where its pages of properties are
        {KX_TEST_DATA "/doc/other_boxes.doc", doc::Structure::PlcftxbxTxt, 22, 14}};  // the shapes of texts
    for (const Damage& damage : damages) {
        auto document = ReadDamaged(damage);
        Type(Paragraph(*document, kHeading), 0, u"typed");
        // The outline is that of the damaged document as it was read. The test does not ask what
        // the damage has cost, just that saving loses nothing more.
        const std::string outline = Outline(*document);
        EXPECT_EQ(Outline(*ReadDoc(WriteDoc(std::move(document)))), outline) << damage.path;
    }
}

// The FIB of this file gives the last mark of the main text to the text of the box.
TEST(DocUpdate, TextThatLacksItsLastMarkCanBeReadAgainWhenNothingElseIsLeft) {
    constexpr uint8_t kFib[] = {0xEC, 0xA5, 0xC1, 0x00};
    // The lengths of the parts begin 76 bytes behind the start of the FIB, four bytes for each
    // part.
    constexpr size_t kLengthsAt = 0x4C;
    auto document = OpenDocx(BuildDocx({{"document", P("ab")}}));
    finishLoading(*document);
    AddBox(*document, u"c");
    const std::shared_ptr<CStream> sound = WriteDoc(std::move(document));
    sound->seek(0);
    HeapBlock block = sound->readRest();
    uint8_t* lengths = std::ranges::search(block.span(), kFib).data() + kLengthsAt;
    // One character goes from the main text to the boxes. The sum stays the same, so the text as a
    // whole still fits.
    --lengths[static_cast<size_t>(doc::TextPart::main) * sizeof(doc::Cp)];
    ++lengths[static_cast<size_t>(doc::TextPart::textBoxes) * sizeof(doc::Cp)];

    document = ReadDoc(std::make_shared<CMemStream>(std::move(block)));
    finishLoading(*document);
    const CFrame& box = *BodyFrames(*document)[0];
    // Removing the anchor takes the box away, and with it the part that the mark was counted to.
    // The main text has to get a last mark all the same.
    box.m_pAnchorLine->m_Chars.removeAt(box.m_nAnchorIndex);
    EXPECT_EQ(Outline(*ReadDoc(WriteDoc(std::move(document)))), "ab|");
}

// Other programs give each section its own, whereas a new file has equal ones once. That tells here that the
// file is updated, also when text in a frame of its paragraphs is edited.
TEST(DocUpdate, HeadersOfOneTextStayThoseOfTheirSections) {
    constexpr std::u16string_view kOne = u"header one", kTwo = u"header two";
    const auto section = [](const std::string& header) {
        return "<w:sectPr><w:headerReference r:id='" + header + "'/></w:sectPr>";
    };
    const std::string framed =
        P("address", "<w:framePr w:w='3000' w:h='800' w:hRule='atLeast' w:x='5500' w:y='1'/>");
    const std::shared_ptr<CStream> source = WriteDoc(
        OpenDocx(BuildDocx({{"document", P("a", section("header1")) + framed + P("b") + section("header2")},
                            {"header1", P("header one")},
                            {"header2", P("header two")}})));
    source->seek(0);
    HeapBlock block = source->readRest();
    // Both headers have ten letters, so one can be written over the other in its 20 bytes without
    // changing any length.
    const std::span<const uint8_t> two(reinterpret_cast<const uint8_t*>(kTwo.data()), kTwo.size() * 2);
    const auto place = std::ranges::search(block.span(), two);
    ASSERT_FALSE(place.empty());
    std::memcpy(place.data(), kOne.data(), two.size());

    for (const bool isInFrame : {false, true}) {
        auto document = ReadDoc(std::make_shared<CMemStream>(block.span()));
        CFrame& frame = *BodyFrames(*document).front();
        Type(isInFrame ? *frame.getFirstLine() : Paragraph(*document, 0), 0, u"typed ");
        // The flag is set for the edit in the frame alone, as the other edit is in the text of the
        // body.
        if (isInFrame) frame.m_nEditFlags = kTextEdited;
        const doc::DocFile saved(WriteDoc(std::move(document)));
        const std::u16string text(saved.textOf({0, UINT32_MAX}));
        EXPECT_NE(text.find(isInFrame ? u"typed address" : u"typed a\f"), text.npos);
        // The first and the last place of the text differ, so the header is there twice, once for
        // each section.
        EXPECT_NE(text.find(kOne), text.rfind(kOne)) << isInFrame;
    }
}

TEST(DocUpdate, StoriesKeepTheirTextWhereItChangesAtTheirEnds) {
    doc::MovedText moved;  // "ab|cd|ef" becomes "aX|cdY|Zf"
    // The bars are not characters: the stories start at 0, 2 and 4 and end at 6. "b" becomes "X",
    // "Y" is inserted at 4, "e" becomes "Z", and "f" moves from 5 to 6.
    moved.addKept({0, 1}, 0);
    moved.addChange({1, 2}, {1, 2}, false);
    moved.addKept({2, 4}, 2);
    moved.addChange({4, 4}, {4, 5}, true);
    moved.addChange({4, 5}, {5, 6}, false);
    moved.addKept({5, 6}, 6);
    // The inserted "Y" belongs to the story before it, so the third story starts at 5 and not at
    // 4. The end moves from 6 to 7.
    EXPECT_EQ(std::tuple(moved.findStart(0), moved.findStart(2), moved.findStart(4), moved.findStart(6)),
              std::tuple(0u, 2u, 5u, 7u));
    // A character that was replaced is not kept, and its position 1 leads to the end of what
    // replaced it, which is 2.
    EXPECT_EQ(std::tuple(moved.isKept(1), moved.find(1), moved.find(3), moved.find(6)),
              std::tuple(false, 2u, 3u, 7u));
}

}  // namespace
}  // namespace kx
