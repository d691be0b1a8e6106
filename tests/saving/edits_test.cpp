// Whatever a user does to a document, a save keeps it.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <regex>
#include <set>

#include "engine/common/scoped_value.h"
#include "engine/common/stream/file.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_source.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_load.h"
#include "engine/office/doc/reader/doc_file.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/cells/cell_format.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_edges.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/char_format.h"
#include "engine/xwp/format/format_targets.h"
#include "engine/xwp/format/links_bookmarks.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/object/arrange.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/object/pictures.h"
#include "engine/xwp/page/page_format.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/undo/undo_manager.h"
#include "tests/docx/docx_document.h"
#include "tests/docx/outline.h"
#include "tests/saving/document_run.h"
#include "tests/saving/save_loss.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// A user of text documents. It adds moving and resizing of drawings to the common commands and
// offers the body, table cells, text frames, headers, footers and notes as places for the caret.
class TextUser : public DocumentUser {
public:
    using DocumentUser::DocumentUser;

protected:
    std::vector<Command> commands() override {
        CWpDocument& d = m_document;
        std::vector<Command> all = DocumentUser::commands();
        // pickDrawing() has already made the frame the selection that moveSelectedFrames works on.
        // The new place is on the page where the frame is now, from 0 to 899 in both directions.
        all.push_back({"moveframe", [&] {
                           CFrame* frame = pickDrawing();
                           return frame && moveSelectedFrames(d, *frame->m_pPage, {below(900), below(900)});
                       }});
        // Widths run from 600 to 4599 and heights from 600 to 1499, so a frame gets no size near
        // zero.
        all.push_back({"resizeframe", [&] {
                           return pickDrawing() &&
                                  setSelectedFrameSize(d, 600 + below(4000), 600 + below(900));
                       }});
        return all;
    }

    // Only these, for users who keep to one subject.
    std::vector<Command> usualCommands(std::initializer_list<std::string_view> names) {
        // The qualified name avoids the virtual call. A derived class calls this function from its
        // own commands(), so an unqualified call would come back here without end.
        std::vector<Command> some = TextUser::commands();
        // A name that no command has is not reported; it just adds nothing to the list.
        std::erase_if(some, [&](const Command& each) { return std::ranges::count(names, each.name) == 0; });
        return some;
    }

    // Picks a frame that is on a page and holds no table, and makes it the selection, so the
    // engine's functions for selected objects can follow at once. The answer is null when the
    // document has no such frame, and the selection then stays as it was.
    CFrame* pickDrawing() {
        std::vector<CFrame*> frames;
        for (CFrame& frame : m_document.m_Frames)
            if (frame.m_pPage && !frame.getTable()) frames.push_back(&frame);
        if (frames.empty()) return nullptr;
        CFrame* frame = frames[below(frames.size())];
        selectFrame(m_document, *frame);
        return frame;
    }

private:
    std::vector<CLine*> texts() override {
        // The body stands here three times for more weight. With seven texts in the list it gets
        // 2/3 of the draws as the first entry and 3/7 of the remaining third, which is 17 of 21.
        std::vector<CLine*> texts{getFirstLine(m_document), getFirstLine(m_document),
                                  getFirstLine(m_document)};
        // Cells come through their table, so a table's own frame is not taken for a text. A first
        // line may be null here, because pickPlace() drops such entries.
        for (CFrame& frame : m_document.m_Frames) {
            if (CTable* table = frame.getTable())
                for (CFrame* cell : table->getCellFrames()) texts.push_back(cell->getFirstLine());
            else if (IsTextFrame(frame.m_nType))
                texts.push_back(frame.getFirstLine());
        }
        for (const auto& page : m_document.m_Pages) {
            // Headers and footers are taken from pages 1 to 3, so that a long document does not
            // drown the body in repeated headers.
            for (const CFrame* frame : {page->getHeaderFrame(), page->getFooterFrame()})
                if (frame && page->m_nPageNumber < 4) texts.push_back(frame->getFirstLine());
            // Later pages add nothing, so the walk need not go through a long document.
            if (page->m_nPageNumber > 20) break;
        }
        // A number without a shown note gives null, which pickPlace() drops.
        for (int32_t note = 1; note <= 5; ++note)
            for (const NoteKind kind : {NoteKind::footnote, NoteKind::endnote})
                texts.push_back(findNoteLine(m_document, kind, note));
        return texts;
    }
};

// Keeps to tables: typing and cutting, rows, columns and cells, the width of columns and their
// shading, with undo and redo in between.
class TableUser : public TextUser {
public:
    using TextUser::TextUser;

private:
    std::vector<Command> commands() override {
        CWpDocument& d = m_document;
        std::vector<Command> all =
            usualCommands({"type", "cut", "insertrow", "deleterow", "splitcell", "undo", "redo"});
        // onCell has put the caret into a cell, so the caret's frame is that of the cell. The edge
        // moves by 400 down to -399, which makes columns wider as well as narrower.
        all.push_back({"widen", onCell([&] {
                           CTableCell* cell = d.m_Caret->getFrame()->m_pCell;
                           return cell && moveColumnEdge(d, *cell, 400 - below(800));
                       })});
        all.push_back({"shade", onCell([&] {
                           CellFormatRecord format;
                           format.shading = 0x80E0F0;
                           return applyCellFormat(d, format);
                       })});
        return all;
    }
};

// Keeps to objects. It inserts shapes, pictures and text boxes, changes their size, place, order,
// wrap and grouping, and types and cuts text between them, since the objects hang in that text.
class ObjectUser : public TextUser {
public:
    using TextUser::TextUser;

private:
    std::vector<Command> commands() override {
        CWpDocument& d = m_document;
        std::vector<Command> all = usualCommands(
            {"type", "cut", "textbox", "moveframe", "undo", "resizeframe", "deleteframe", "redo"});
        // Takes one of the presets 1 to 20. The pointer that insertObject gives is compared with
        // null because a command answers with a bool.
        all.push_back({"shape", on([&] {
                           return insertObject(d, {ObjectKind::preset, 1 + below(20)}) != nullptr;
                       })});
        // The commands below take a copy of this helper, since it ends with the function while the
        // list goes on. It draws the file when a command runs, so one list gives both pictures.
        const auto picture = [this] {
            constexpr const char* kFiles[] = {KX_TEST_DATA "/image/rgb8.png",
                                              KX_TEST_DATA "/image/grey8.png"};
            return LoadPictureFile(kFiles[below(std::size(kFiles))]);
        };
        all.push_back({"picture", on([=, &d] { return insertPicture(d, picture(), {}) != nullptr; })});
        // Other drawings than pictures are turned down here, which counts as no edit and leads to
        // another draw.
        all.push_back({"newpicture", [=, &d, this] {
                           CFrame* frame = pickDrawing();
                           return frame && AsPictureFrame(frame) && replacePicture(d, *frame, picture());
                       }});
        // Both draws may hit the same frame, and one frame makes no group. The second draw leaves
        // just its own frame selected, so the first one has to be added to the selection again.
        all.push_back({"group", [&] {
                           CFrame *one = pickDrawing(), *other = pickDrawing();
                           if (!one || one == other) return false;
                           addToSelection(d, *one);
                           return groupSelection(d);
                       }});
        all.push_back({"ungroup", [&] { return pickDrawing() && ungroupSelection(d); }});
        all.push_back({"front", [&] { return pickDrawing() && bringToFront(d); }});
        all.push_back({"back", [&] { return pickDrawing() && sendBackward(d); }});
        all.push_back(
            {"wrap", [&] { return pickDrawing() && setFrameWrapMode(d, static_cast<TextWrap>(below(5))); }});
        return all;
    }
};

// ---- Edits by hand

constexpr const char* kNumbering =
    "<w:abstractNum w:abstractNumId='0'>"
    "<w:lvl w:ilvl='0'><w:start w:val='1'/><w:numFmt w:val='decimal'/><w:lvlText w:val='%1.'/>"
    "<w:pPr><w:tabs><w:tab w:val='num' w:pos='700'/></w:tabs>"
    "<w:ind w:left='400' w:hanging='400'/></w:pPr></w:lvl>"
    "<w:lvl w:ilvl='1'><w:start w:val='1'/><w:numFmt w:val='lowerLetter'/><w:lvlText w:val='%2)'/>"
    "<w:pPr><w:ind w:left='900' w:hanging='400'/></w:pPr></w:lvl>"
    "<w:lvl w:ilvl='2'><w:start w:val='1'/><w:numFmt w:val='lowerRoman'/><w:lvlText w:val='%3.'/>"
    "<w:lvlJc w:val='right'/><w:pPr><w:ind w:left='2000' w:hanging='400'/></w:pPr></w:lvl></w:abstractNum>"
    "<w:abstractNum w:abstractNumId='1'><w:lvl w:ilvl='0'><w:numFmt w:val='none'/><w:suff w:val='nothing'/>"
    "<w:lvlText w:val=''/></w:lvl></w:abstractNum>"
    "<w:num w:numId='1'><w:abstractNumId w:val='0'/></w:num>"
    "<w:num w:numId='2'><w:abstractNumId w:val='1'/></w:num>";
// Style N is the default for paragraphs, S spaces and underlines its letters, and T makes the text
// of a table white. The cases below name them by these ids, so that an edit meets formats which
// come from a style and not from the text itself.
constexpr const char* kStyles =
    "<w:style w:type='paragraph' w:default='1' w:styleId='N'><w:name w:val='Normal'/></w:style>"
    "<w:style w:type='paragraph' w:styleId='S'><w:name w:val='Signs'/><w:rPr><w:spacing w:val='40'/>"
    "<w:u w:val='single'/></w:rPr></w:style>"
    "<w:style w:type='table' w:styleId='T'><w:name w:val='Dark'/><w:rPr><w:color w:val='FFFFFF'/></w:rPr>"
    "</w:style>";

// For the case of the space below a paragraph. There the 300 after one paragraph and the 200
// before the next count together instead of the larger one alone.
constexpr const char* kSettings = "<w:compat><w:doNotUseHTMLParagraphAutoSpacing/></w:compat>";
// In twentieths of a point: 10 points above and 15 below.
constexpr const char* kSpaces = "<w:spacing w:before='200' w:after='300'/>";
// Within the properties of a paragraph this ends a section there. Behind the last paragraph of the
// body it describes the last section.
constexpr const char* kSection = "<w:sectPr/>";
// Run properties inside those of a paragraph describe the mark at its end. This one therefore says
// that the end was inserted as a tracked change, and says nothing about the words before it.
constexpr const char* kInsertedEnd = "<w:rPr><w:ins w:id='7' w:author='A'/></w:rPr>";
// Whoever accepts this change joins the paragraph with the next one.
constexpr const char* kDeletedEnd = "<w:rPr><w:del w:id='8' w:author='A'/></w:rPr>";
// A hidden end lets the next paragraph go on in the same line, which is how run-in headings are
// made.
constexpr const char* kHiddenEnd = "<w:rPr><w:vanish/></w:rPr>";
// Two shapes in one pict element, so one piece of the file's markup stands for two frames of the
// document.
const std::string kTwoShapes =
    "<w:r><w:pict xmlns:v='urn:schemas-microsoft-com:vml'>"
    "<v:rect style='position:absolute;width:90pt;height:30pt'/>"
    "<v:rect style='position:absolute;margin-left:99pt;width:90pt;height:30pt'/></w:pict></w:r>";
// The ids 2 and 3 are those of the notes "a note" and "next" that the test puts into the endnotes
// part.
constexpr const char* kReference = "<w:r><w:endnoteReference w:id='2'/></w:r>";
constexpr const char* kNextReference = "<w:r><w:endnoteReference w:id='3'/></w:r>";

// Level 0 of the list with the id 1, the same that Item() gives by default. It is kept apart for
// paragraphs which need more properties beside it.
constexpr const char* kItem = "<w:numPr><w:ilvl w:val='0'/><w:numId w:val='1'/></w:numPr>";

// One of the marks of a complex field: begin, separate or end. The data goes inside the element,
// as a form field needs it for its settings at the begin mark.
std::string FieldSign(const std::string& type, const std::string& data = "") {
    return "<w:r><w:fldChar w:fldCharType='" + type + "'>" + data + "</w:fldChar></w:r>";
}
// Levels count from 0, and list 1 of kNumbering defines 0 to 2: numbers, letters and small Roman
// numerals.
std::string Item(const std::string& text, int level = 0) {
    return P(text, "<w:numPr><w:ilvl w:val='" + std::to_string(level) + "'/><w:numId w:val='1'/></w:numPr>");
}
// A table of one cell, 2000 twentieths of a point wide. The cell must hold at least one whole
// paragraph. The style text goes into the table's properties and may be something else that
// belongs there, such as the place that FloatingTable gives.
std::string Table(const std::string& cell, const std::string& style = "") {
    return "<w:tbl><w:tblPr>" + style +
           "</w:tblPr><w:tblGrid><w:gridCol w:w='2000'/></w:tblGrid><w:tr><w:tc>" +
           "<w:tcPr><w:tcW w:w='2000' w:type='dxa'/></w:tcPr>" + cell + "</w:tc></w:tr></w:tbl>";
}

// The left edge is measured from the margin. Tables at 100 and 4000 stand side by side, as the
// first one ends at 2100.
std::string FloatingTable(const std::string& cell, int left) {
    return Table(cell,
                 "<w:tblpPr w:horzAnchor='margin' w:tblpX='" + std::to_string(left) + "' w:tblpY='1'/>");
}

// Wherever it is.
CLocation PlaceOf(CWpDocument& document, std::u16string_view text) {
    // The order decides which text is found when it occurs twice: the body comes first, then the
    // first endnote, the header of page 1, and then cells and text frames in the order of their
    // frames.
    std::vector<CLine*> texts{getFirstLine(document), findNoteLine(document, NoteKind::endnote, 1)};
    if (const CFrame* header = document.m_Pages.getPage(1)->getHeaderFrame())
        texts.push_back(header->getFirstLine());
    for (CFrame& frame : document.m_Frames)
        if (CTable* table = frame.getTable())
            for (CFrame* cell : table->getCellFrames()) texts.push_back(cell->getFirstLine());
        else if (IsTextFrame(frame.m_nType))
            texts.push_back(frame.getFirstLine());
    // A missing endnote or an empty cell gives a null line, over which the inner loop runs zero
    // times. The search goes line by line, so text that the layout has broken over two lines is
    // not found.
    for (CLine* line : texts)
        for (; line; line = line->getNextLine()) {
            std::u16string all;  // with what is deleted
            // Each cell of the line gives exactly one character, with '#' for marks, fields and
            // anchors. That keeps the index in this string equal to the index in the line, which
            // the result relies on.
            for (const CTextChar& cell : line->m_Chars)
                all += IsPlainTextCharacter(cell) ? static_cast<char16_t>(cell.code) : u'#';
            if (const size_t at = all.find(text); at != all.npos) return {line, static_cast<int32_t>(at)};
        }
    // Callers use the place without a check. A text that is missing ends the test here, and some
    // tests have no other expectation than that this does not happen.
    throw std::logic_error("no such text");
}

// Selects from the beginning of `from` to the end of `to`, or just `from` when `to` is empty. With
// "first" and "sec" the selection ends within the word "second".
void Select(CWpDocument& document, std::u16string_view from, std::u16string_view to = {}) {
    const CLocation start = PlaceOf(document, from);
    CLocation end = PlaceOf(document, to.empty() ? from : to);
    end.index += static_cast<int32_t>((to.empty() ? from : to).size());
    // The caret must first go into the text that holds the place, which may be a header, a note or
    // a cell, before it can select there.
    editTextAt(document, start);
    document.m_Caret->select(start, end);
}

// One case of a table-driven test, with the name that a failure shows.
struct Edit {
    const char* name;
    // Markup for a document's body where the test builds its source, and the name of a sample file
    // where it opens one.
    std::string body;
    // Answers whether the edit was made. A case whose edit did nothing would prove nothing about
    // the save, so the tests expect true.
    std::function<bool(CWpDocument&)> run;
};

// In a file that is only updated, what the user has not touched may still give another look to what he has.
TEST(Saving, KeepsWhatAnEditShows) {
    // Two levels in turn, so that a change of one item shows in the numbers of those behind it.
    const std::string items =
        Item("one") + Item("under one", 1) + Item("two") + Item("under two", 1) + P("end");
    // In these edits the comma operator runs the steps from left to right, and the last one gives
    // the answer. Each case is a place where changed content stands beside content of the file
    // that a save may leave as it was.
    const Edit edits[] = {
        {"an item leaves its list", items,
         [](CWpDocument& d) { return Select(d, u"two"), removeNumbering(d); }},
        {"an item goes deeper", items,
         [](CWpDocument& d) { return Select(d, u"two"), increaseListLevel(d); }},
        {"the indent of an item whose label ends at its place", Item("one", 2) + Item("two", 2) + P("end"),
         [](CWpDocument& d) {
             // The mask limits the change to the left indent. The item is on level 2, whose label
             // is aligned to the right, so its label has to be placed anew.
             CParaFormat format;
             format.attr.leftIndent = 1100;
             format.mask = kMaskLeftIndent;
             return Select(d, u"two"), applyParagraphChange(d, format);
         }},
        {"the space below a paragraph when that above adds up",
         P("one", kSpaces) + P("two", kSpaces) + P("end"),
         [](CWpDocument& d) {
             // Just the space below changes. That above comes from the file and must still add up
             // with it.
             CParaFormat format;
             format.attr.spaceAfter = 100;
             format.mask = kMaskSpaceAfter;
             return Select(d, u"two"), applyParagraphChange(d, format);
         }},
        {"the end of a formula",
         P("<m:oMathPara xmlns:m='http://m/'><m:oMath><m:r><m:t>a+b</m:t></m:r></m:oMath></m:oMathPara>") +
             P("end"),
         [](CWpDocument& d) { return Select(d, u"+b"), deleteSelection(d); }},
        {"a list begins again before a table with items",
         Item("one") + Item("two") + Table(Item("three")) + P("end"),
         [](CWpDocument& d) { return Select(d, u"two"), setNumbering(d, 1, true); }},
        {"a new list that goes on in a note", P(R("one") + kReference) + P("end"),
         [](CWpDocument& d) { return Select(d, u"end", u"a note"), setNumbering(d, 1, false); }},
        {"a note gets a paragraph of another format", P(R("one") + kReference + kNextReference) + P("end"),
         [](CWpDocument& d) {
             // The note's six letters end at index + 6. The note then has a second paragraph, and
             // centring that must leave the first one as it was.
             const CLocation end = PlaceOf(d, u"a note");
             editTextAt(d, {end.line, end.index + 6});
             return insertText(d, u"\nmore") && setAlignment(d, ParaAlign::center);
         }},
        {"a page ends within an item", items,
         [](CWpDocument& d) { return editTextAt(d, PlaceOf(d, u"der two")), insertPageBreak(d); }},
        {"text in front of a page break before an item",
         Item("one") + Item("<w:r><w:br w:type='page'/></w:r>") + Item("two") + P("end"),
         [](CWpDocument& d) {
             // The second item holds nothing but a page break. Index 0 of its line is in front of
             // the break, so the new text must stay on the first page.
             return editTextAt(d, {PlaceOf(d, u"one").line->getNextLine(), 0}), insertText(d, u"new");
         }},
        {"an item without a label is divided", P("one", "<w:numPr><w:numId w:val='2'/></w:numPr>") + P("end"),
         [](CWpDocument& d) { return editTextAt(d, PlaceOf(d, u"ne")), typeChar(d, u'\n'); }},
        {"a page ends within a link", P("a link") + P("end"),
         [](CWpDocument& d) {
             // The link is made first and the page break then set inside it, so the save has to
             // carry the link over both sides of the break.
             Select(d, u"a link");
             return insertHyperlink(d, "http://new.example/", "") &&
                    (editTextAt(d, PlaceOf(d, u"link")), insertPageBreak(d));
         }},
        {"a table beside another", P("start") + Table(P("old")) + P("end"),
         [](CWpDocument& d) {
             // The caret goes from the cell to the place in the body where the table is anchored.
             // The new table gets its anchor right there, so two tables follow each other without
             // a paragraph between them.
             CFrame& table = *PlaceOf(d, u"old").line->getFrame()->m_pCell->getTableFrame();
             editTextAt(d, {table.m_pAnchorLine, table.m_nAnchorIndex});
             return insertTable(d, 1, 1, 1) && insertText(d, u"new");
         }},
        {"a link over two paragraphs", P("first") + P("second") + P("end"),
         [](CWpDocument& d) {
             // The link begins in one paragraph and ends in the middle of the next, though a
             // hyperlink element of a DOCX file cannot reach over the end of a paragraph.
             return Select(d, u"first", u"sec"), insertHyperlink(d, "http://new.example/", "");
         }},
        {"a link that begins with a page number",
         P("page") + P("<w:fldSimple w:instr='PAGE'>" + R("1") + "</w:fldSimple>" + R(" end")),
         [](CWpDocument& d) {
             // Index 0 is the field with the page number. The selection leaves out the last
             // character of the line, which is the end of the paragraph.
             const CLocation end = PlaceOf(d, u" end");
             return d.m_Caret->select({end.line, 0}, {end.line, end.line->getCharCount() - 1}),
                    insertHyperlink(d, "http://new.example/", "");
         }},
        {"a link over two sections", P("first", kSection) + P("second") + P("end"),
         [](CWpDocument& d) {
             // As above, but the first paragraph also ends a section, whose properties are kept in
             // it.
             return Select(d, u"first", u"sec"), insertHyperlink(d, "http://new.example/", "");
         }},
        {"a new paragraph between a table and the end of its section",
         Table(P("cell")) + P("", kSection) + P("end"),
         [](CWpDocument& d) {
             // The line behind the anchor is the empty paragraph that carries the section's
             // properties. Text with a line break typed there makes a paragraph before it, and the
             // section must still end with the second one.
             const CFrame& table = *PlaceOf(d, u"cell").line->getFrame()->m_pCell->getTableFrame();
             editTextAt(d, {table.m_pAnchorLine->getNextLine(), 0});
             return insertText(d, u"new\n");
         }},
        {"a bookmark from the text into an endnote", P(R("end") + kReference),
         [](CWpDocument& d) { return Select(d, u"end", u"a note"), addBookmark(d, "mark"); }},
        {"a bookmark in a header",
         P("text") + "<w:sectPr><w:headerReference w:type='default' r:id='header1'/></w:sectPr>",
         [](CWpDocument& d) { return Select(d, u"head"), addBookmark(d, "new"); }},
        {"a paragraph less in a header that another section has, too",
         P("text",
           "<w:sectPr><w:headerReference r:id='header2'/><w:pgNumType w:fmt='lowerRoman'/>"
           "</w:sectPr>") +
             P("end") + "<w:sectPr/>",
         [](CWpDocument& d) {
             // From the start of one line to the start of the next, the selection holds a whole
             // paragraph with its end. "top" goes and "line" stays, in a header that both sections
             // show.
             CLine* first = PlaceOf(d, u"top").line;
             editTextAt(d, {first, 0});
             return d.m_Caret->select({first, 0}, {first->getNextLine(), 0}), deleteSelection(d);
         }},
        {"text in a table whose style gives it a colour",
         Table(P(R("old")), "<w:tblStyle w:val='T'/>") + P("black"),
         [](CWpDocument& d) {
             // The copied word has no colour of its own. Written without one into this table it
             // would take the white of the table's style, so the save has to say the colour.
             Select(d, u"black");
             return copySelection(d) && (editTextAt(d, PlaceOf(d, u"old")), PasteClipboard(d));
         }},
        {"plain text in a paragraph of that table whose style spaces and underlines it",
         Table(P(R("old"), "<w:pStyle w:val='S'/>"), "<w:tblStyle w:val='T'/>") + P("black"),
         [](CWpDocument& d) {
             // Here the paragraph style adds spacing and an underline, which the pasted word must
             // not take on either.
             Select(d, u"black");
             return copySelection(d) && (editTextAt(d, PlaceOf(d, u"old")), PasteClipboard(d));
         }},
        {"an indented item gets another numbering", items,
         [](CWpDocument& d) { return Select(d, u"under one"), setNumbering(d, 3, true); }},
        {"text over several tracked ends of paragraphs",
         P("first", kInsertedEnd) + P("second", kDeletedEnd) + P("third", kInsertedEnd) + P("end"),
         [](CWpDocument& d) { return Select(d, u"st", u"third"), deleteSelection(d); }},
        {"a table in a paragraph that begins a page", P("start") + P("one two", "<w:pageBreakBefore/>"),
         [](CWpDocument& d) { return editTextAt(d, PlaceOf(d, u"two")), insertTable(d, 1, 2, 1); }},
        {"a table before all that is on a page", P("start") + P("one two", "<w:pageBreakBefore/>"),
         [](CWpDocument& d) { return editTextAt(d, PlaceOf(d, u"one")), insertTable(d, 1, 2, 1); }},
        {"an indent whose sides the file has in two elements",
         P("one", "<w:ind w:hanging='300'/><w:ind w:left='900'/>"),
         [](CWpDocument& d) {
             // The edit rewrites the properties of the paragraph, and both halves of the indent
             // must come through it.
             return editTextAt(d, PlaceOf(d, u"one")), setAlignment(d, ParaAlign::center);
         }},
        {"a new table behind one that floats", FloatingTable(P("f"), 3000) + P("end"),
         [](CWpDocument& d) { return editTextAt(d, PlaceOf(d, u"end")), insertTable(d, 1, 2, 1); }},
        {"a row in one of the tables that float side by side before another",
         FloatingTable(P("f"), 100) + FloatingTable(P("g"), 4000) + Table(P("i")) + P("end"),
         [](CWpDocument& d) {
             // The row is added to the second of two floating tables, with an ordinary table right
             // behind them.
             return editTextAt(d, PlaceOf(d, u"g")), insertRowsOrColumns(d, InsertSide::below);
         }},
        {"text behind a table that has come into an item", Item("one") + Table(P("i")) + Item("two"),
         [](CWpDocument& d) {
             // First text is typed right behind the table's anchor. Then the end of the item "one"
             // is deleted up to the start of the anchor's line, which brings the table into the
             // item.
             CFrame& table = *PlaceOf(d, u"i").line->getFrame()->m_pCell->getTableFrame();
             editTextAt(d, {table.m_pAnchorLine, table.m_nAnchorIndex + 1});
             CLocation itemEnd = PlaceOf(d, u"one");
             return insertText(d, u"more") && itemEnd.moveToParaEnd() &&
                    (d.m_Caret->select(itemEnd, {table.m_pAnchorLine, 0}), deleteSelection(d));
         }},
        {"a cell behind a hidden paragraph", P("start") + P("", kHiddenEnd) + Table(P("old")) + P("end"),
         [](CWpDocument& d) { return editTextAt(d, PlaceOf(d, u"old")), insertText(d, u"new"); }},
        {"text behind a numbered heading in its line",
         Item("Heading") + P("one. ", kItem + std::string(kHiddenEnd)) + P("more") + Item("two"),
         [](CWpDocument& d) { return editTextAt(d, PlaceOf(d, u"ore")), insertText(d, u"new"); }},
        {"text behind shapes of one element and a hidden end",
         P(kTwoShapes + R("one "), kHiddenEnd) + P("two"),
         [](CWpDocument& d) { return editTextAt(d, PlaceOf(d, u"wo")), insertText(d, u"new"); }},
        {"text behind a framed paragraph and a table",
         P("framed", "<w:framePr w:w='2000' w:wrap='around' w:x='3000' w:y='300'/>") + Table(P("i")) +
             P("end"),
         [](CWpDocument& d) { return editTextAt(d, PlaceOf(d, u"nd")), insertText(d, u"\nnew"); }},
        {"the look of a formula",
         P("<m:oMath xmlns:m='http://m/'><m:r><m:t>a+b</m:t></m:r></m:oMath>" + R("end")),
         [](CWpDocument& d) { return Select(d, u"a+b"), setTextColour(d, 0x2030F0, false); }},
        {"the look of a formula that joins a paragraph of another style",
         P("signs", "<w:pStyle w:val='S'/>") +
             P("<m:oMath xmlns:m='http://m/'><m:r><m:t>a+b</m:t></m:r></m:oMath>" + R("end")),
         [](CWpDocument& d) { return editTextAt(d, PlaceOf(d, u"a+b")), deleteChar(d, Side::before); }},
        {"a formula behind which the paragraph is divided",
         P("<m:oMath xmlns:m='http://m/'><m:r><m:t>a+b</m:t></m:r></m:oMath>" + R("end")),
         [](CWpDocument& d) {
             // The formula is three characters long, so index + 3 is right behind it.
             const CLocation formula = PlaceOf(d, u"a+b");
             return editTextAt(d, {formula.line, formula.index + 3}), typeChar(d, u'\n');
         }},
        {"the look of a label and the first letters behind it", Item("one") + Item("two"),
         [](CWpDocument& d) { return Select(d, u"one", u"tw"), setTextColour(d, 0x2030F0, false); }},
        {"the look of a phonetic guide and its text",
         P("<w:r><w:ruby><w:rt>" + R("guide") + "</w:rt><w:rubyBase>" + R("text") +
           "</w:rubyBase></w:ruby></w:r>" + R("end")),
         [](CWpDocument& d) { return Select(d, u"guide", u"text"), setTextColour(d, 0x2030F0, false); }},
        {"the look of a drop-down list",
         P(FieldSign("begin",
                     "<w:ffData><w:enabled/><w:ddList><w:listEntry w:val='red'/></w:ddList></w:ffData>") +
           "<w:r><w:instrText>FORMDROPDOWN</w:instrText></w:r>" + FieldSign("end") + R("end")),
         [](CWpDocument& d) { return Select(d, u"red"), setTextColour(d, 0x2030F0, false); }},
        {"a link in a table of contents",
         P(FieldSign("begin") + "<w:r><w:instrText>TOC \\o</w:instrText></w:r>" + FieldSign("separate") +
           R("entry") + FieldSign("end")) +
             P("end"),
         [](CWpDocument& d) { return Select(d, u"entry"), insertHyperlink(d, "http://new.example/", ""); }},
        {"another size for Latin letters alone", P("한글 and more") + P("end"),
         [](CWpDocument& d) { return Select(d, u"and"), setFontSize(d, 360, kMaskSizeLatin); }},
        {"text behind a cell whose end is deleted", Table(P("old", kDeletedEnd)) + P("end"),
         [](CWpDocument& d) {
             // In front of the last character of the line, which is the end of the cell's text and
             // is marked as deleted.
             const CLocation cell = PlaceOf(d, u"old");
             return editTextAt(d, {cell.line, cell.line->getCharCount() - 1}), insertText(d, u"\nnew");
         }},
        {"a part of a link that is pasted into it", P("a link") + P("end"),
         [](CWpDocument& d) {
             // The link is made in the document, then three of its letters are copied and pasted
             // back into it. The result must be one link and not one inside another.
             Select(d, u"a link");
             insertHyperlink(d, "http://new.example/", "");
             Select(d, u"lin");
             return copySelection(d) && (editTextAt(d, PlaceOf(d, u"link")), PasteClipboard(d));
         }},
        {"the format of later text in a new shape", P("one") + P("end"),
         [](CWpDocument& d) {
             // The shape is empty when it is saved. What counts is the format that its empty
             // paragraph gives to text typed later.
             return editTextAt(d, PlaceOf(d, u"one")), insertObject(d, {ObjectKind::preset, 5}) != nullptr;
         }},
        {"a table that is pasted between two words",
         P("one two", "<w:spacing w:before='200' w:after='300'/>") + Table(P("i")) + P("end"),
         [](CWpDocument& d) {
             // Selecting the cells makes the copy one of the table and not of the letter in it.
             // The paste then divides a paragraph that has space above and below.
             editTextAt(d, PlaceOf(d, u"i"));
             d.m_TableSelection->selectAllCells();
             return copySelection(d) && (editTextAt(d, PlaceOf(d, u"two")), PasteClipboard(d));
         }},
        {"a table in a framed paragraph", P("framed", "<w:framePr w:w='4000' w:wrap='around'/>") + P("end"),
         [](CWpDocument& d) { return editTextAt(d, PlaceOf(d, u"ramed")), insertTable(d, 2, 2, 1); }},
    };
    const TestFolder folder;
    // Each case runs with a DOCX and a DOC source and is saved in the format it came from, so that
    // the update of an existing file is tested and not just the writing of a new one.
    for (const auto& [name, body, run] : edits)
        for (const std::string kind : {".docx", ".doc"}) {
            const std::string path = folder / ("source" + kind);
            {
                // The body is built as a DOCX package in memory and written in the wanted format.
                // The parts beside the body are the same for each case, whether it uses them or
                // not. The inner block ends the source document before the file is opened for
                // editing.
                const auto source = OpenDocx(
                    BuildDocx({{"document", body},
                               {"numbering", kNumbering},
                               {"styles", kStyles},
                               {"settings", kSettings},
                               {"header1", P("head")},
                               {"header2", P("top") + P("line")},
                               {"endnotes", "<w:endnote w:id='2'>" + P("a note") + "</w:endnote>" +
                                                "<w:endnote w:id='3'>" + P("next") + "</w:endnote>"}},
                              {}, kDeclarations));
                SaveAsDispatch(*source, path);
            }
            const auto document = OpenForEditing(path);
            EXPECT_TRUE(run(*document)) << name << kind;
            // Saves the document and compares what is read back with it, down to the looks,
            // because the cases are about formats as much as about text.
            const std::string loss = LossOf(*document, folder / ("saved" + kind), Detail::looks);
            EXPECT_TRUE(loss.empty()) << name << kind << "\n" << loss;
        }
}

// Without styles.
void WriteDocx(const std::string& path, const std::string& body) {
    // The package is written byte for byte as it was built, and not by the engine's own writer, so
    // the file holds just what the test says.
    const auto file = BuildDocx({{"document", body}}, {}, kDeclarations);
    // readRest() begins at the current position, so the stream must go back to its start.
    file->seek(0);
    WriteTestFile(path, TextOf(file->readRest()));
}

// A text box that grows with its words must still do so after a save. Short additions make it
// wider on one line, and longer ones break the line when the page sets a limit.
TEST(Saving, ATextBoxGoesOnGrowingWithItsWords) {
    const TestFolder folder;
    WriteDocx(folder / "source.docx", P("letter"));
    for (const std::string kind : {".docx", ".doc"}) {
        SCOPED_TRACE(kind);
        const auto made = OpenForEditing(folder / "source.docx");
        // The reference stays good for the whole round, because the document that owns the frame
        // lives on beside the reopened one.
        const CFrame& added = *insertObject(*made, {ObjectKind::textBox});
        insertText(*made, u"Call Ben");
        SaveAsDispatch(*made, folder / ("saved" + kind));

        const auto document = OpenForEditing(folder / ("saved" + kind));
        const CFrame& box = *document->m_Frames.getLast();
        EXPECT_NEAR(box.getWidth(), added.getWidth(), 20);
        // Typing goes on at the end of the text in the box, as if the user had just left it.
        editTextAt(*document, getWholeText(box).end);
        insertText(*document, u" at nine");
        EXPECT_EQ(box.getFirstLine(), box.getLastLine());
        // Eight more letters in the same line must have widened the box. Without the setting for
        // growth in the file, the width would have stayed.
        EXPECT_GT(box.getWidth(), added.getWidth() + 500);
        // Sixty-three more characters are too many for one line, so the box has to break the line
        // and may not reach past the right edge of the page.
        for (int i = 0; i < 9; ++i) insertText(*document, u" or ten");
        EXPECT_NE(box.getFirstLine(), box.getLastLine());
        EXPECT_LE(box.m_rcFrame.right, box.m_pPage->m_Size.width);
    }
}

TEST(Saving, ATextBoxAtTheEdgeMovesBackForItsWordsInItsFileToo) {
    const TestFolder folder;
    WriteDocx(folder / "source.docx", P("letter"));
    for (const std::string kind : {".docx", ".doc", ".tvk"})
        for (const TextAnchor anchor : {TextAnchor::top, TextAnchor::middle}) {
            SCOPED_TRACE(kind + std::to_string(static_cast<int>(anchor)));
            const auto made = OpenForEditing(folder / "source.docx");
            const CPageSize& page = made->m_Pages.getPage(1)->m_Size;
            CFrame& added = *insertObject(*made, {ObjectKind::textBox});
            // Puts the right edge of the box on that of the page, so the words typed next leave no
            // room to grow to the right.
            added.moveTo(VxRect(added.m_rcFrame).offsetBy(page.width - added.m_rcFrame.right, 0));
            // The frame was moved directly and not by an editing command, so the offsets from its
            // anchor have to follow before a save or a new layout uses them.
            updateAnchorOffsets(added);
            insertText(*made, u"Hi");
            setFrameVerticalAlignment(*made, anchor);
            SaveAsDispatch(*made, folder / ("saved" + kind));

            const auto document = OpenForEditing(folder / ("saved" + kind));
            const CFrame& box = *document->m_Frames.getLast();
            // A copy, since the frame itself changes as soon as something is typed. It is what the
            // undo at the end must bring back.
            const VxRect asRead = box.m_rcFrame;
            EXPECT_NEAR(asRead.left, added.m_rcFrame.left, 20);
            editTextAt(*document, getWholeText(box).end);
            insertText(*document, u" and something");
            EXPECT_EQ(box.getFirstLine(), box.getLastLine());
            EXPECT_LE(box.m_rcFrame.right, page.width);
            const VxRect grown = box.m_rcFrame;
            // The box moved to the left while it grew. The second file must have that new place,
            // and not the one of the first file.
            SaveAsDispatch(*document, folder / ("again" + kind));
            EXPECT_NEAR(OpenForEditing(folder / ("again" + kind))->m_Frames.getLast()->m_rcFrame.left,
                        grown.left, 20);
            // A single undo takes back the words together with the growth and the move that they
            // caused.
            ASSERT_TRUE(undo(*document));
            EXPECT_EQ(box.m_rcFrame, asRead);
        }
}

// Half the width breaks the words into several lines, which makes the box higher. At the end of
// the page there is no room below, so the box has to move up.
TEST(Saving, ATextBoxAtThePagesEndMovesUpWhenItIsMadeNarrower) {
    const TestFolder folder;
    WriteDocx(folder / "source.docx", P("letter"));
    const auto made = OpenForEditing(folder / "source.docx");
    const int32_t end = made->m_Pages.getPage(1)->m_Size.height;
    CFrame& added = *insertObject(*made, {ObjectKind::textBox});
    insertText(*made, u"Ask Ben about the large table");
    // Puts the bottom edge of the box on that of the page.
    added.moveTo(VxRect(added.m_rcFrame).offsetBy(0, end - added.m_rcFrame.bottom));
    updateAnchorOffsets(added);
    SaveAsDispatch(*made, folder / "saved.docx");

    const auto document = OpenForEditing(folder / "saved.docx");
    CFrame& box = *document->m_Frames.getLast();
    addToSelection(*document, box);
    // The height is given unchanged, so what the box gains in height comes from its text alone.
    ASSERT_TRUE(
        resizeSelectedFrames(*document, box, {box.getWidth() / 2, box.getHeight()}, FrameHandle::topLeft));
    EXPECT_NE(box.getFirstLine(), box.getLastLine());
    EXPECT_LE(box.m_rcFrame.bottom, end);
}

TEST(Saving, ATextBoxBesideANarrowCellIsAsWideAsItsWords) {
    // The shape is 200 points wide and does not wrap its text, while the cell it hangs in is 100
    // points wide. The words must be laid out on the width of their box and not on that of the
    // cell.
    const std::string box =
        "<w:r><w:pict><v:shape style='position:absolute;margin-left:99pt;margin-top:99pt;width:200pt;"
        "height:30pt;mso-wrap-style:none'><v:textbox style='mso-fit-shape-to-text:t'><w:txbxContent>" +
        P("Remember to ask about this") + "</w:txbxContent></v:textbox></v:shape></w:pict></w:r>";
    const TestFolder folder;
    WriteDocx(folder / "a.docx", Table("<w:p>" + box + "</w:p>") + P("end"));
    // The DOC file is made from the DOCX, so both are checked with the same content.
    SaveAsDispatch(*OpenForEditing(folder / "a.docx"), folder / "a.doc");
    for (const std::string file : {"a.docx", "a.doc"}) {
        const auto document = OpenForEditing(folder / file);
        // The box is found by its whole text, which ends with a paragraph end as "\r\n".
        const auto text = std::ranges::find(document->m_Frames, u"Remember to ask about this\r\n",
                                            [](const CFrame& frame) { return frame.getPlainText(); });
        ASSERT_NE(text, document->m_Frames.end()) << file;
        // The first line is also the last one, so the words were not broken.
        EXPECT_EQ((*text).getFirstLine(), (*text).getLastLine()) << file;
    }
}

// The package has no styles part. A word typed into it must keep its look although the file
// defines no default for it.
TEST(Saving, TextOfAFileWithoutStylesKeepsItsLook) {
    const TestFolder folder;
    WriteDocx(folder / "source.docx", P("old") + P("end"));
    const auto document = OpenForEditing(folder / "source.docx");
    editTextAt(*document, PlaceOf(*document, u"end"));
    EXPECT_TRUE(insertText(*document, u"new "));
    EXPECT_EQ(LossOf(*document, folder / "saved.docx", Detail::looks), "");
}

// In front of a table it joins nothing, but now the new one is there.
TEST(Saving, AParagraphBehindOneWhoseEndIsHiddenStaysApart) {
    const TestFolder folder;
    // The table behind the first paragraph keeps its hidden end from joining anything.
    WriteDocx(folder / "source.docx", P("one", kHiddenEnd) + Table(P("old")) + P("end"));
    SaveAsDispatch(*OpenForEditing(folder / "source.docx"), folder / "source.doc");
    for (const std::string kind : {".docx", ".doc"}) {
        const auto document = OpenForEditing(folder / ("source" + kind));
        const CLocation one = PlaceOf(*document, u"one");
        // Right behind the three letters and in front of the hidden end. The new paragraph now
        // follows an end that has something to join, so a hidden mark in the file would bring both
        // into one line.
        editTextAt(*document, {one.line, one.index + 3});
        EXPECT_TRUE(insertText(*document, u"\nnew"));
        EXPECT_EQ(LossOf(*document, folder / ("saved" + kind), Detail::text), "") << kind;
    }
}

TEST(Saving, ItemsBehindAParagraphWhoseEndWasHiddenAsTheLastOneStayApart) {
    const TestFolder folder;
    // The hidden end is that of the last paragraph, where nothing follows to be joined with it.
    // The paragraphs typed later change that.
    WriteDocx(folder / "source.docx", Table(P("old")) + P("one", kHiddenEnd));
    SaveAsDispatch(*OpenForEditing(folder / "source.docx"), folder / "source.doc");
    for (const std::string kind : {".docx", ".doc"}) {
        const auto document = OpenForEditing(folder / ("source" + kind));
        editTextAt(*document, PlaceOf(*document, u"one"));
        EXPECT_TRUE(setNumbering(*document, 1, true));
        // Looked up again, because the label that setNumbering has added stands among the
        // characters of the line and shifts the index.
        const CLocation one = PlaceOf(*document, u"one");
        editTextAt(*document, {one.line, one.index + 3});
        EXPECT_TRUE(insertText(*document, u"\ntwo\nthree"));
        EXPECT_EQ(LossOf(*document, folder / ("saved" + kind), Detail::text), "") << kind;
    }
}

// Word processors show nothing that stands in such a field.
TEST(Saving, TextTypedWithinTheMarksOfAnIndexEntryStaysBesideIt) {
    // An index entry is a field of instructions without a result, so nothing of it is seen in the
    // text.
    const std::string entry =
        FieldSign("begin") + "<w:r><w:instrText>XE \"b\"</w:instrText></w:r>" + FieldSign("end");
    const TestFolder folder;
    for (const std::string kind : {".docx", ".doc"}) {
        const std::string path = folder / ("entry" + kind);
        SaveAsDispatch(*OpenDocx(BuildDocx({{"document", P(entry + R("b"))}}, {}, kDeclarations)), path);
        auto document = OpenForEditing(path);
        // The entry leaves two marks without width in front of the letter. Index 1 is between
        // them, a place that a tap can reach as well as that behind them.
        editTextAt(*document, {PlaceOf(*document, u"b").line, 1});
        EXPECT_TRUE(insertText(*document, u"a")) << kind;
        SaveAsDispatch(*document, path);
        document = OpenForEditing(path);
        // In the saved file the typed letter must stand behind both marks. The second character of
        // the line is then still the closing mark, and "ab" follows without anything in between.
        const CTextChar& second = *PlaceOf(*document, u"ab").line->m_Chars.getAt(1);
        EXPECT_TRUE(second.getKind() == CharKind::bookmark && (second.getSubKind() & kBookmarkEnd)) << kind;
    }
}

TEST(Saving, ALinkGoesOnOverParagraphsThatWerePastedIntoIt) {
    const TestFolder folder;
    for (const std::string kind : {".docx", ".doc"}) {
        // Three paragraphs are copied, of which the middle one is pasted as a whole while the
        // outer two join the halves of "link".
        const std::string body = P("link") + P("one") + P("middle") + P("two") + P("end");
        SaveAsDispatch(*OpenDocx(BuildDocx({{"document", body}}, {}, kDeclarations)),
                       folder / ("source" + kind));
        const auto document = OpenForEditing(folder / ("source" + kind));
        Select(*document, u"link");
        EXPECT_TRUE(insertHyperlink(*document, "http://new.example/", ""));
        Select(*document, u"one", u"two");
        EXPECT_TRUE(copySelection(*document));
        // The caret is in the middle of the link, so all that is pasted comes to lie between "li"
        // and "nk".
        editTextAt(*document, PlaceOf(*document, u"nk"));
        EXPECT_TRUE(PasteClipboard(*document));
        EXPECT_EQ(LossOf(*document, folder / ("saved" + kind), Detail::text), "");
    }
}

TEST(Saving, APageNumberThatWasPastedIntoTheTextIsThatOfItsPage) {
    const TestFolder folder;
    // The second paragraph begins page 2, where the number from the header of page 1 has to show
    // another value.
    const std::string body = P("one") + P("two", "<w:pageBreakBefore/>") +
                             "<w:sectPr><w:headerReference r:id='header1'/></w:sectPr>";
    const std::string number = P("<w:fldSimple w:instr='PAGE'>" + R("1") + "</w:fldSimple>");
    SaveAsDispatch(*OpenDocx(BuildDocx({{"document", body}, {"header1", number}}, {}, kDeclarations)),
                   folder / "source.docx");
    const auto document = OpenForEditing(folder / "source.docx");
    CLine* header = document->m_Pages.getPage(1)->getHeaderFrame()->getFirstLine();
    editTextAt(*document, {header, 0});
    // The field is a single character of the line, so the range from 0 to 1 selects the number and
    // nothing else.
    document->m_Caret->select({header, 0}, {header, 1});
    EXPECT_TRUE(copySelection(*document));
    editTextAt(*document, PlaceOf(*document, u"two"));
    EXPECT_TRUE(PasteClipboard(*document));
    SaveAsDispatch(*document, folder / "saved.docx");
    // PlaceOf throws when the text is missing. The digit 2 occurs nowhere in the source, so it can
    // only be the page number counted anew.
    EXPECT_NO_THROW(PlaceOf(*OpenForEditing(folder / "saved.docx"), u"2"));
}

TEST(Saving, LettersTypedAmongSmallCapitalsStayWhatTheyAre) {
    const TestFolder folder;
    for (const std::string kind : {".docx", ".doc"}) {
        // The two letters are stored as "Ab" with small capitals, and what is shown for the
        // lower-case letter is a smaller capital.
        SaveAsDispatch(*OpenDocx(BuildDocx({{"document", P(R("Ab", "<w:smallCaps/>"))}}, {}, kDeclarations)),
                       folder / ("source" + kind));
        auto document = OpenForEditing(folder / ("source" + kind));
        // Behind both letters, where typed text takes over the small capitals.
        editTextAt(*document, {getFirstLine(*document), 2});
        EXPECT_TRUE(insertText(*document, u"Cd"));
        // Leaves out the last letter, so that it keeps its old size and shows whether sizes are
        // mixed up between the letters.
        Select(*document, u"AbC");
        EXPECT_TRUE(setFontSize(*document, 400));
        SaveAsDispatch(*document, folder / ("saved" + kind));
        document = OpenForEditing(folder / ("saved" + kind));
        std::u16string text;
        std::vector<int32_t> sizes;
        for (const CTextChar& cell : getFirstLine(*document)->m_Chars) {
            // Leaves out spaces, the end of the paragraph and other control characters.
            if (cell.code <= u' ') continue;
            text += static_cast<char16_t>(cell.code);
            sizes.push_back(document->getCharAttr(cell).size2);
        }
        EXPECT_EQ(text, u"AbCd") << kind;
        // Lower-case letters are shown at 80 percent. The selected "b" has 320 of 400, and "d",
        // which was not selected, has 160 of the 200 it began with. The capitals "A" and "C" have
        // the full 400.
        EXPECT_EQ(sizes, (std::vector{400, 320, 400, 160})) << kind;
    }
}

TEST(Saving, ANewLevelOfAListLooksLikeTheOthers) {
    const TestFolder folder;
    for (const std::string kind : {".docx", ".doc"}) {
        const std::string path = folder / ("list" + kind);
        SaveAsDispatch(*OpenDocx(BuildDocx({{"document", P("one") + P("two")}}, {}, kDeclarations)), path);
        // The list is made, saved and read again before it gets a new level, so the level has to
        // fit a list that comes from the file.
        auto document = OpenForEditing(path);
        Select(*document, u"one", u"two");
        EXPECT_TRUE(setNumbering(*document, 1, false));
        SaveAsDispatch(*document, path);
        document = OpenForEditing(path);
        Select(*document, u"two");
        EXPECT_TRUE(increaseListLevel(*document));
        // The label is part of the line's characters, so the line's text begins with it.
        std::u16string text;
        for (const CTextChar& cell : PlaceOf(*document, u"two").line->m_Chars)
            text += static_cast<char16_t>(cell.code);
        // The second level numbers itself within the first, as "1.1.", in the manner of the first
        // level's own label.
        EXPECT_TRUE(text.starts_with(u"1.1. two")) << kind;

        Select(*document, u"one", u"two");
        EXPECT_TRUE(setBullets(*document, 1));
        SaveAsDispatch(*document, path);
        document = OpenForEditing(path);
        // The line holds an index into the pool of paragraph formats. Line and index may both
        // change with an edit, so they are looked up at each call.
        const auto getIndent = [&] {
            return document->m_ParaAttrPool.get(PlaceOf(*document, u"two").line->m_nParaAttr).leftIndent;
        };
        const int32_t before = getIndent();
        Select(*document, u"two");
        EXPECT_TRUE(increaseListLevel(*document));
        // Bullets of a deeper level show no number to compare, so the indent tells whether the
        // level looks deeper.
        EXPECT_GT(getIndent(), before) << kind;
    }
}

TEST(Saving, NumbersThatNeverBeginAgainGoOnAfterAnEdit) {
    // Ends in the middle of an attribute, which the pieces that follow complete with "decimal" or
    // "lowerLetter".
    const std::string level = "<w:start w:val='1'/><w:numFmt w:val='";
    // The second level has a restart of 0, which means that its letters go on through the whole
    // list instead of beginning again below each number.
    const std::string lists =
        "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'>" + level +
        "decimal'/><w:lvlText w:val='%1.'/></w:lvl><w:lvl w:ilvl='1'>" + level +
        "lowerLetter'/><w:lvlRestart w:val='0'/><w:lvlText w:val='%2)'/></w:lvl></w:abstractNum>"
        "<w:num w:numId='1'><w:abstractNumId w:val='0'/></w:num>";
    std::string body;
    // The items go up and down between the levels: one, x, two, y. With letters that go on, x is
    // "a)" and y is "b)" before the edit.
    for (const auto& [text, ilvl] : {std::pair("one", "0"), {"x", "1"}, {"two", "0"}, {"y", "1"}})
        body += P(text, "<w:numPr><w:ilvl w:val='" + std::string(ilvl) + "'/><w:numId w:val='1'/></w:numPr>");
    const TestFolder folder;
    const auto file = BuildDocx({{"document", body}, {"numbering", lists}}, {}, kDeclarations);
    file->seek(0);
    WriteTestFile(folder / "source.docx", TextOf(file->readRest()));
    SaveAsDispatch(*OpenForEditing(folder / "source.docx"), folder / "source.doc");
    // Two sources and three targets make six ways for the setting to get lost.
    for (const std::string source : {"source.docx", "source.doc"}) {
        for (const std::string target : {".docx", ".doc", ".tvk"}) {
            const auto document = OpenForEditing(folder / source);
            editTextAt(*document, PlaceOf(*document, u"x"));
            // Typed at the start of "x", this makes a new item of the same level in front of it.
            // The new item takes "a)", x becomes "b)" and y becomes "c)" although "two" stands
            // between them. With a restart y would be "a)" again.
            EXPECT_TRUE(insertText(*document, u"new\n"));
            SaveAsDispatch(*document, folder / ("target" + target));
            EXPECT_EQ(Outline(*OpenForEditing(folder / ("target" + target))),
                      "1.\tone|a)\tnew|b)\tx|2.\ttwo|c)\ty|")
                << source << target;
        }
    }
}

// A DOC file that shows its tracked changes, which no other format does.
void WriteDocThatShowsChanges(const std::string& path, const std::string& source) {
    // The place of the flag within the settings structure. The structure itself lies somewhere in
    // the file, so its bytes are read first and then searched for in the whole file.
    constexpr size_t kSettingsAt = 6;
    constexpr char kShowsChanges = 0x08;
    SaveAsDispatch(*OpenForEditing(source), path);
    std::string file = ReadTestFile(path);
    // Opened at the level of the file's structures, since the document model gives no access to
    // the bytes of the settings.
    const doc::DocFile written(std::make_shared<CFile>(path, FileMode::read));
    ByteReader settings = written.bytesOf(doc::Structure::Dop);
    const auto bytes = settings.bytes(settings.left());
    const size_t place = file.find(std::string(bytes.begin(), bytes.end()));
    // A failure here leaves this helper but not the test that called it, which then goes on with
    // the unchanged file.
    ASSERT_NE(place, file.npos);
    // Sets one bit and keeps the others of the byte.
    file[place + kSettingsAt + 1] |= kShowsChanges;
    WriteTestFile(path, file);
}

// Gives the tracked changes that are open at a text. It walks from the start of the line to the
// place; a start mark adds its code and an end mark takes it away, so what is left encloses the
// text. Marks on earlier lines are not seen, so the tests keep a change and its text on one line.
std::set<int32_t> ChangesAround(CWpDocument& document, std::u16string_view text) {
    const CLocation place = PlaceOf(document, text);
    std::set<int32_t> open;
    for (int32_t i = 0; i < place.index; ++i) {
        const CTextChar& cell = *place.line->getChar(i);
        const bool isMark = cell.getKind() == CharKind::bookmark;
        // Other bookmarks use the same kind of character. The filter that read the document knows
        // what a code stands for.
        const MarkedText meaning = isMark ? document.m_pDocFilter->meaningOf(cell.code) : MarkedText::other;
        if (meaning != MarkedText::insertion && meaning != MarkedText::deletion) continue;
        if (cell.getSubKind() & kBookmarkStart)
            open.insert(cell.code);
        else
            open.erase(cell.code);
    }
    return open;
}

// Whoever accepts or rejects them later must not lose it.
TEST(Saving, TextTypedAmongTrackedChangesIsInNone) {
    const TestFolder folder;
    // Plain, deleted and inserted words follow each other directly, so both ends of a change are
    // places for typing.
    WriteDocx(folder / "source.docx",
              P(R("kept") + "<w:del w:id='1' w:author='A'><w:r><w:delText>lost</w:delText></w:r></w:del>" +
                "<w:ins w:id='2' w:author='A'>" + R("more") + "</w:ins>"));
    WriteDocThatShowsChanges(folder / "source.doc", folder / "source.docx");
    // The look of the first letter of a text.
    const auto lookOf = [](CWpDocument& document, std::u16string_view text) {
        const CLocation place = PlaceOf(document, text);
        return document.getCharAttr(*place.line->getChar(place.index));
    };
    struct Case {
        std::string source, target;
        std::u16string change;
    };
    // A deleted word is edited in the DOC file alone, as just that one shows it. With three places
    // and three looks the six cases make 54 rounds.
    for (const auto& [source, target, change] : {Case{".doc", ".doc", u"lost"},
                                                 {".doc", ".docx", u"lost"},
                                                 {".doc", ".doc", u"more"},
                                                 {".doc", ".docx", u"more"},
                                                 {".docx", ".docx", u"more"},
                                                 {".docx", ".doc", u"more"}})
        for (const int32_t index : {0, 2, 4})
            for (const uint16_t effects : {0, int{kStrikeThrough}, int{kUnderline}}) {
                SCOPED_TRACE(source + target + " " + Utf16ToUtf8(change) + std::to_string(index));
                const auto document = OpenForEditing(folder / ("source" + source));
                const CLocation place = PlaceOf(*document, change);
                // Places 0, 2 and 4 are in front of, within and behind the four letters of the
                // changed word.
                editTextAt(*document, {place.line, place.index + index});
                EXPECT_TRUE(insertText(*document, u"new"));
                const CLocation typed = PlaceOf(*document, u"new");
                // The typed word gets no format, a strike or an underline of its own. These must
                // be kept as what the user chose and not be taken for signs of a change.
                document->m_Caret->select(typed, {typed.line, typed.index + 3});
                if (effects != 0)
                    applyCharFormat(*document, {{.effects = effects}, kMaskStrikeThrough | kMaskUnderline});

                SaveAsDispatch(*document, folder / ("saved" + target));
                const auto saved = OpenForEditing(folder / ("saved" + target));
                // Checked in the edited document and in the reopened one, so a failure tells
                // whether the typing or the save went wrong.
                for (CWpDocument* each : {document.get(), saved.get()}) {
                    const CCharAttr look = lookOf(*each, u"new");
                    // The word has just the chosen effect and no colour, so it has taken over
                    // nothing of the look that the change around it has.
                    EXPECT_EQ(std::pair(look.effects, look.textColor), std::pair(effects, 0u));
                    EXPECT_TRUE(ChangesAround(*each, u"new").empty());
                }
                // A DOCX file does not show deleted words when it is opened again, so PlaceOf
                // would throw. The condition is tested first and keeps it from being called.
                const bool isHidden = change == u"lost" && target == ".docx";
                // Typing at index 2 divides the word, as in "lo", "new", "st", so the second half
                // is looked for. It must still lie in one change. At 0 and 4 the word is whole.
                const std::u16string rest = change.substr(index == 2 ? 2 : 0);
                EXPECT_TRUE(isHidden || ChangesAround(*saved, rest).size() == 1);
            }
}

// The whole flow of the body, paragraphs separated by line breaks. It includes deleted text where
// the document shows it.
std::string TextOf(CWpDocument& document) {
    return Utf16ToUtf8(getFlowAt({getFirstLine(document), 0}).getText());
}

// A sentence with a deleted and an inserted word, an item and a paragraph that are deleted, and one whose end
// is.
std::string ChangedText() {
    // The space is preserved explicitly, since " two" begins with one that would otherwise be
    // dropped.
    const auto deleted = [](const std::string& text) {
        return "<w:del w:id='1' w:author='A'><w:r><w:delText xml:space='preserve'>" + text +
               "</w:delText></w:r></w:del>";
    };
    const std::string end = "<w:rPr><w:del w:id='2' w:author='A'/></w:rPr>";
    // With the changes accepted this reads "lazy frog!", "one three" and "end". The second
    // paragraph goes together with its end, and the third, whose end alone is deleted, joins the
    // fourth.
    return P(R("lazy ") + deleted("dog") + "<w:ins w:id='3' w:author='A'>" + R("frog") + "</w:ins>" +
             R("!")) +
           P(deleted("all gone"), end) + P(R("one") + deleted(" two"), end) + P(R(" three")) + P(R("end"));
}

TEST(Saving, TextWithTrackedChangesThatGetsAnotherSizeKeepsThem) {
    const TestFolder folder;
    WriteDocx(folder / "source.docx", ChangedText());
    WriteDocThatShowsChanges(folder / "source.doc", folder / "source.docx");
    const auto document = OpenForEditing(folder / "source.doc");
    editTextAt(*document, PlaceOf(*document, u"lazy"));
    // Selects the whole flow, so the range runs over starts and ends of changes, and over deleted
    // paragraph ends.
    document->m_Caret->select(getFlowAt(document->m_Caret->getLocation()));
    EXPECT_TRUE(setFontSize(*document, 600, kMaskSizes));
    // Taken after the change of size, so that the comparison below is about the save alone.
    const std::string text = TextOf(*document);
    for (const std::string name : {"saved.doc", "saved.docx"}) {
        SaveAsDispatch(*document, folder / name);
        const auto saved = OpenForEditing(folder / name);
        const CLocation place = PlaceOf(*saved, u"frog");
        const CCharAttr look = saved->getCharAttr(*place.line->getChar(place.index));
        // The new size is there, but neither effects nor a colour. The look with which changes are
        // shown must not get into the file as a format of the words.
        EXPECT_EQ(std::tuple(look.size, look.effects, look.textColor), std::tuple(600, 0, 0u)) << name;
        EXPECT_EQ(ChangesAround(*saved, u"frog").size(), 1) << name;
        EXPECT_EQ(TextOf(*saved), text) << name;
    }
}

TEST(Saving, WhatIsDeletedComesIntoNothingThatKnowsNoTrackedChanges) {
    const TestFolder folder;
    WriteDocx(folder / "source.docx", ChangedText());
    WriteDocThatShowsChanges(folder / "source.doc", folder / "source.docx");
    const auto document = OpenForEditing(folder / "source.doc");
    for (const std::string name : {"saved.tvk", "saved.mht", "saved.txt"}) {
        SaveAsDispatch(*document, folder / name);
        // Leaving out the deleted text is a matter of the written file. The open document must
        // still have it, and PlaceOf would throw if it were gone.
        EXPECT_NE(PlaceOf(*document, u"all gone").line, nullptr);
        EXPECT_EQ(TextOf(*OpenForEditing(folder / name)), "lazy frog!\none three\nend") << name;
    }
    editTextAt(*document, PlaceOf(*document, u"lazy"));
    // The same must hold for a copy into another document, so the whole text is taken along with
    // its deleted parts.
    document->m_Caret->select(getFlowAt(document->m_Caret->getLocation()));
    EXPECT_TRUE(copySelection(*document));
    WriteDocx(folder / "other.docx", P(R("x")));
    const auto other = OpenForEditing(folder / "other.docx");
    editTextAt(*other, PlaceOf(*other, u"x"));
    EXPECT_TRUE(PasteClipboard(*other));
    // Pasted in front of "x", the text ends with a paragraph end that leaves "x" in its own
    // paragraph.
    EXPECT_EQ(TextOf(*other), "lazy frog!\none three\nend\nx");
    // Nine characters of "one three" and the end of the paragraph. A deleted word or a mark that
    // came along unseen would make it more.
    EXPECT_EQ(getFirstLine(*other)->getNextLine()->getCharCount(), 10);
}

TEST(Saving, WholeSectionsBringTheirHeadersIntoAnotherDocument) {
    const TestFolder folder;
    // The properties stand in the last paragraph of a section, so each call gives a section of one
    // paragraph with its own header.
    const auto endSection = [](const std::string& text, const std::string& header) {
        return P(text, "<w:sectPr><w:headerReference r:id='" + header + "'/></w:sectPr>");
    };
    // Lists the header of each page, ended by a slash, with "none" for a page without one. If the
    // header begins with an anchored table, the text of its first cell is taken, since the flow of
    // the header does not contain it.
    const auto headersOf = [](CWpDocument& document) {
        std::string headers;
        for (const auto& page : document.m_Pages) {
            const CFrame* header = page->getHeaderFrame();
            const CFrame* table =
                header ? header->getFirstLine()->getChar(0)->getAnchoredFrame(&document) : nullptr;
            const CFrame* text = table ? table->getTable()->getFirstCell()->getFrame() : header;
            headers += text ? Utf16ToUtf8(getFlowAt({text->getFirstLine(), 0}).getText()) : "none";
            headers += '/';
        }
        return headers;
    };
    // The headers hold a table each, so frames inside frames have to come along, too.
    SaveAsDispatch(
        *OpenDocx(BuildDocx({{"document", endSection("one", "header1") + endSection("two", "header2") +
                                              endSection("three", "header1") + P("end")},
                             {"header1", Table(P("a")) + P("")},
                             {"header2", Table(P("b")) + P("")}})),
        folder / "source.docx");
    {
        const auto source = OpenForEditing(folder / "source.docx");
        // The last section names no header and so goes on with that of the section before, which
        // gives the second "a" at the end.
        EXPECT_EQ(headersOf(*source), "a/b/a/a/");
        editTextAt(*source, {getFirstLine(*source), 0});
        source->m_Caret->select(getFlowAt(source->m_Caret->getLocation()));
        // The source closes right after this. The clipboard must therefore hold all that the paste
        // needs, headers included.
        ASSERT_TRUE(copySelection(*source));
    }
    for (const std::string name : {"other.docx", "other.doc"}) {
        WriteDocx(folder / "plain.docx", P(R("x")));
        SaveAsDispatch(*OpenForEditing(folder / "plain.docx"), folder / name);
        const auto document = OpenForEditing(folder / name);
        // Counted before the paste, to find frames that an undo leaves behind.
        const auto count = std::ranges::distance(document->m_Frames);
        editTextAt(*document, {getFirstLine(*document), 0});
        ASSERT_TRUE(PasteClipboard(*document));
        // The first three sections are compared. What header the page behind them has is left
        // open.
        EXPECT_EQ(headersOf(*document).substr(0, 6), "a/b/a/") << name;
        SaveAsDispatch(*document, folder / name);
        // The save above already holds the pasted state, so taking it back here does not touch the
        // file that is checked at the end.
        EXPECT_TRUE(document->m_Undo->undo(*document));
        // Dropped before the count, so that steps which could be redone keep no frames.
        document->m_Undo->clear();
        EXPECT_EQ(headersOf(*document), "none/");
        EXPECT_EQ(std::ranges::distance(document->m_Frames), count);
        EXPECT_EQ(headersOf(*OpenForEditing(folder / name)).substr(0, 6), "a/b/a/") << name;
    }
}

TEST(Saving, APartOfAChangedWordIsChangedWhereverItIsMoved) {
    const TestFolder folder;
    WriteDocx(folder / "source.docx", ChangedText());
    WriteDocThatShowsChanges(folder / "source.doc", folder / "source.docx");
    // The parts are the end of a deleted word, the beginning of an inserted one and its middle.
    // "og" is in both words, and the search meets that of "dog" first.
    for (const auto& [word, part] : {std::pair(u"dog", u"og"), {u"frog", u"fr"}, {u"frog", u"ro"}}) {
        const auto document = OpenForEditing(folder / "source.doc");
        const std::string text = TextOf(*document);
        const CLocation start = PlaceOf(*document, part);
        editTextAt(*document, start);
        // The parts have two letters each.
        document->m_Caret->select(start, {start.line, start.index + 2});
        // Cut and pasted back at the same place, so the text must be the same as before. The marks
        // of the change have been divided and must fit together again.
        EXPECT_TRUE(copySelection(*document) && deleteSelection(*document) && PasteClipboard(*document));
        EXPECT_EQ(TextOf(*document), text);
        SaveAsDispatch(*document, folder / "saved.doc");
        const auto saved = OpenForEditing(folder / "saved.doc");
        EXPECT_EQ(TextOf(*saved), text);
        for (CWpDocument* each : {document.get(), saved.get()}) {
            // Exactly one change: none would make the part plain text, and two would put a change
            // into itself.
            EXPECT_EQ(ChangesAround(*each, part).size(), 1) << Utf16ToUtf8(part);
            // The exclamation mark stands behind both changes. A mark that was left open by the
            // paste would reach it.
            EXPECT_TRUE(ChangesAround(*each, u"!").empty());
        }
    }
}

// Three items, of which the second is deleted with its end. As long as changes are shown it is
// counted, so "three" has the number 3; without it the number is 2.
std::string NumberedText() {
    const std::string item = "<w:numPr><w:ilvl w:val='0'/><w:numId w:val='1'/></w:numPr>";
    return P(R("one"), item) +
           P("<w:del w:id='2' w:author='A'><w:r><w:delText>two</w:delText></w:r></w:del>",
             item + "<w:rPr><w:del w:id='9' w:author='A'/></w:rPr>") +
           P(R("three"), item);
}
// A list with a single level, counted in decimal numbers from 1.
const std::string kNumbers =
    "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'><w:start w:val='1'/>"
    "<w:numFmt w:val='decimal'/><w:lvlText w:val='%1.'/><w:pPr><w:ind w:left='500' w:hanging='500'/></w:pPr>"
    "</w:lvl></w:abstractNum><w:num w:numId='1'><w:abstractNumId w:val='0'/></w:num>";

TEST(Saving, ListsAreCountedWithoutTheirDeletedItemsWhereNoChangesAreTracked) {
    const TestFolder folder;
    const auto file = BuildDocx({{"document", NumberedText()}, {"numbering", kNumbers}}, {}, kDeclarations);
    // Written by hand and not with WriteDocx, because the package needs a numbering part.
    file->seek(0);
    WriteTestFile(folder / "source.docx", TextOf(file->readRest()));
    WriteDocThatShowsChanges(folder / "source.doc", folder / "source.docx");
    const auto document = OpenForEditing(folder / "source.doc");
    const std::string shown = Outline(*document);
    EXPECT_EQ(shown, "1.\tone|2.\ttwo|3.\tthree|");
    for (const std::string name : {"saved.tvk", "saved.mht", "saved.txt"}) {
        SaveAsDispatch(*document, folder / name);
        // The numbers without the deleted item belong to the written file. The open document must
        // still count it.
        EXPECT_EQ(Outline(*document), shown);
        EXPECT_EQ(Outline(*OpenForEditing(folder / name)), "1.\tone|2.\tthree|") << name;
    }
}

// Whoever rejects the deletion later must find the note again.
TEST(Saving, AFootnoteInDeletedTextStaysWithItInEachFormat) {
    const TestFolder folder;
    // The reference stands between the two halves of a deleted word, so the note belongs to the
    // deletion as much as the letters do.
    const std::string deleted =
        "<w:del w:id='1' w:author='A'><w:r><w:delText>go</w:delText></w:r>"
        "<w:r><w:footnoteReference w:id='2'/></w:r><w:r><w:delText>ne</w:delText></w:r></w:del>";
    std::unique_ptr<CWpDocument> document = OpenDocx(
        BuildDocx({{"document", P(deleted + R("kept"))},
                   {"footnotes", "<w:footnote w:id='2'>" + P("first") + P("second") + "</w:footnote>"}}));
    // A chain: each round saves what the round before has read. The second DOC file therefore has
    // to keep something that its document does not show, and the DOCX at the end has to get it
    // from there.
    for (const std::string name : {"once.doc", "twice.doc", "last.docx"}) {
        SaveAsDispatch(*document, folder / name);
        document = OpenForEditing(folder / name);
        EXPECT_EQ(findNoteLine(*document, NoteKind::footnote, 1), nullptr) << name;  // it is not shown
        editTextAt(*document, PlaceOf(*document, u"kept"));
        // An edit in the same paragraph, so that the next save has to write it anew and cannot
        // just keep the old one. The edit of the last round is not saved, so two letters arrive.
        EXPECT_TRUE(insertText(*document, u"x"));
    }
    const OpcPackage saved(folder / "last.docx");
    // The word, the reference and the rest of the word stand in one deletion, and the two typed
    // letters behind it in plain text.
    EXPECT_TRUE(std::regex_search(
        ReadXmlPart(saved, "word/document.xml"),
        std::regex("<w:del .*go</w:delText>.*<w:footnoteReference .*ne</w:delText>.*</w:del>.*xxkept")));
    // Both paragraphs of the note are there, and still apart.
    EXPECT_TRUE(
        std::regex_search(ReadXmlPart(saved, "word/footnotes.xml"), std::regex("first<.*</w:p>.*second<")));
}

// A DOCX source does not show what is deleted, yet its look, its list and its comment must get
// into the DOC file. They are read there at the level of the file's own structures, and afterwards
// once more from a DOCX made of it.
TEST(Saving, DeletedTextKeepsItsLookListAndCommentsInADoc) {
    const TestFolder folder;
    const auto document = OpenDocx(
        BuildDocx({{"document",
                    P("<w:del w:id='1' w:author='A'><w:commentRangeStart w:id='3'/><w:r><w:rPr><w:b/></w:rPr>"
                      "<w:delText>bold</w:delText></w:r><w:commentRangeEnd w:id='3'/></w:del>" +
                      R("kept")) +
                        NumberedText()},
                   {"comments", "<w:comment w:id='3' w:author='B'>" + P(R("why?")) + "</w:comment>"},
                   {"numbering", kNumbers}}));
    SaveAsDispatch(*document, folder / "saved.doc");
    const doc::DocFile saved(std::make_shared<CFile>(folder / "saved.doc", FileMode::read));
    const std::u16string text(saved.textOf(saved.rangeOf(doc::TextPart::main)));
    // Positions in the main text begin at 0, so the index in the string can be used as a position
    // in the file.
    const auto lookAt = [&](std::u16string_view word) {
        return saved.findChpxRun(static_cast<doc::Cp>(text.find(word)), 0).chp;
    };
    // The word is marked as deleted and still bold, and the word behind it is not marked.
    EXPECT_TRUE(lookAt(u"bold").fRMarkDel && lookAt(u"bold").fBold && !lookAt(u"kept").fRMarkDel);
    // Gives the number of the list format that the paragraph at a word refers to, where 0 means
    // none.
    const auto listAt = [&](std::u16string_view word) {
        return saved
            .findParagraph({static_cast<doc::Cp>(text.find(word)), saved.rangeOf(doc::TextPart::main).end})
            .pap.ilfo;
    };
    EXPECT_NE(listAt(u"two"), 0);
    // The deleted item is in the same list as its neighbours, so it falls into place again when
    // the deletion is rejected.
    EXPECT_EQ(listAt(u"two"), listAt(u"one"));
    EXPECT_EQ(listAt(u"three"), listAt(u"one"));
    EXPECT_NE(saved.textOf(saved.rangeOf(doc::TextPart::comments)).find(u"why?"), std::u16string_view::npos);

    SaveAsDispatch(*OpenForEditing(folder / "saved.doc"), folder / "back.docx");
    const std::string markup = ReadXmlPart(OpcPackage(folder / "back.docx"), "word/document.xml");
    // Goes back from the word to the start of its paragraph.
    const size_t item = markup.rfind("<w:p>", markup.find(">two<"));
    // The list must be named between that start and the word. If it were missing there, the search
    // would run on to the next item and give a place behind the word.
    EXPECT_LT(markup.find("<w:numId ", item), markup.find(">two<")) << "also in a DOCX";
}

TEST(Saving, TextBehindACopyFromTrackedChangesIsInNone) {
    const TestFolder folder;
    WriteDocx(folder / "source.docx",
              P("<w:ins w:id='1' w:author='A'>" + R("inserted") + "</w:ins>") + P("here") + P("end"));
    const auto document = OpenForEditing(folder / "source.docx");
    // Typing divides the tracked insertion into "inser" and "ted" with an untracked "new" between
    // them.
    editTextAt(*document, PlaceOf(*document, u"ted"));
    EXPECT_TRUE(insertText(*document, u"new"));
    const CLocation typed = PlaceOf(*document, u"new"), behind = PlaceOf(*document, u"ted");
    // From within the first half over the typed word into the second. The copy thus has an end and
    // a start of an insertion without their partners.
    document->m_Caret->select({typed.line, typed.index - 2}, {behind.line, behind.index + 1});
    EXPECT_TRUE(copySelection(*document));
    editTextAt(*document, PlaceOf(*document, u"here"));
    EXPECT_TRUE(PasteClipboard(*document));
    SaveAsDispatch(*document, folder / "saved.docx");
    // What the copy opens must be closed behind it, or "here" would become part of the insertion.
    EXPECT_TRUE(ChangesAround(*OpenForEditing(folder / "saved.docx"), u"here").empty());
}

// The marks that stand in it are not characters of it.
TEST(Saving, AnInputMethodReplacesAWholeWordWithMarksInIt) {
    const TestFolder folder;
    // The same word twice: once with marks of a tracked insertion around it, and once with a
    // bookmark that begins in its middle.
    for (const std::string& word :
         {"<w:ins w:id='1' w:author='A'>" + R("work") + "</w:ins>",
          R("wo") + "<w:bookmarkStart w:id='1' w:name='b'/>" + R("rk") + "<w:bookmarkEnd w:id='1'/>"})
        for (const bool pauses : {false, true}) {
            WriteDocx(folder / "source.docx", P(R("my") + word + R("place")) + P("end"));
            const auto document = OpenForEditing(folder / "source.docx");
            CWpDocument& d = *document;
            editTextAt(d, PlaceOf(d, u"place"));
            // The 4 is the number of letters in "work". If marks were counted as well, some letter
            // of the old word would be left over.
            EXPECT_TRUE(composeText(d, u"e", 4, pauses) && composeText(d, u"r", pauses ? 5 : 4, false));
            // The last step of the input fixes the word.
            EXPECT_TRUE(composeText(d, u"labour", 0, true));
            SaveAsDispatch(d, folder / "saved.docx");
            const std::string saved = ReadXmlPart(OpcPackage(folder / "saved.docx"), "word/document.xml");
            // The word may be spread over several runs, so the pieces of text are put together
            // before the comparison.
            std::string text;
            for (const XmlSource& piece : XmlSource::RootOf(saved).descendants("t"))
                text += piece.characters();
            // Neither "my" nor "place" has lost a letter, and nothing of "work" is left.
            EXPECT_EQ(text, "mylabourplaceend") << word;
        }
}

// Without a width, the marks of what the file has are all at the place that a tap finds.
TEST(Saving, TypingBesideWhatADocxHasLeavesThatAsItIs) {
    const std::string sign = "<w:r><w:fldChar w:fldCharType='",
                      control = "<w:sdt><w:sdtPr><w:alias w:val='c'/>";
    // Each case types beside something else that stands at the border of a paragraph or a line: a
    // formula and a deletion in a box, a table of contents, a content control, a drop cap and a
    // tracked end of a paragraph.
    const struct {
        std::string body;
        std::u16string line;
        int32_t index;  // from the line's end for a negative one
        std::u16string typed;
        // A pattern for the saved markup. The order in it tells on which side of the old content
        // the new text has come to stand.
        const char* saved;
    } cases[] = {
        {"<w:p><w:r><w:pict xmlns:v='urn:schemas-microsoft-com:vml'><v:rect style='width:90pt;height:30pt'>"
         "<v:textbox><w:txbxContent><w:p><m:oMath "
         "xmlns:m='http://schemas.openxmlformats.org/officeDocument/2006/math'>"
         "<m:r><m:t>f</m:t></m:r></m:oMath>" +
             R("box") +
             "<w:del w:id='1' w:author='A'><w:r><w:delText>gone</w:delText></w:r></w:del></w:p>"
             "</w:txbxContent></v:textbox></v:rect></w:pict></w:r></w:p>",
         u"box", -1, u"new", "<m:oMath[ >].*box.*gone.*new"},
        {P(sign + "begin'/></w:r><w:r><w:instrText>TOC</w:instrText></w:r>" + sign + "separate'/></w:r>" +
           R("entry") + sign + "end'/></w:r>"),
         u"entry", 1, u"\n", "instrText.*TOC.*separate.*entry.*\"end\""},
        {control + "</w:sdtPr><w:sdtContent>" + P("in") + "</w:sdtContent></w:sdt>" + P("after"), u"after", 0,
         u"new", "in<.*</w:sdt>.*newafter"},
        {P("D", "<w:framePr w:dropCap='drop' w:lines='2' w:wrap='around'/>") + P("rop"), u"rop", 0, u"new",
         "w:dropCap.*D<.*newrop"},
        {P("last", "<w:rPr><w:ins w:id='1' w:author='A'/></w:rPr>"), u"last", -1, u"new", "<w:ins .*lastnew"},
    };
    const TestFolder folder;
    for (const auto& [body, text, index, typed, saved] : cases) {
        WriteDocx(folder / "source.docx", body + P("end"));
        const auto document = OpenForEditing(folder / "source.docx");
        CLine* line = PlaceOf(*document, text).line;
        // With -1 the caret goes in front of the last character, which is the end of the
        // paragraph, and so behind the visible text.
        editTextAt(*document, {line, index < 0 ? line->getCharCount() + index : index});
        EXPECT_TRUE(insertText(*document, typed));
        SaveAsDispatch(*document, folder / "saved.docx");
        const std::string written = ReadXmlPart(OpcPackage(folder / "saved.docx"), "word/document.xml");
        EXPECT_TRUE(std::regex_search(written, std::regex(saved))) << saved << "\n" << written;
    }
}

TEST(Saving, WhatIsCutAcrossTheEndOfALinkOrFieldAndPastedBackIsNotInIt) {
    const auto sign = [](const std::string& type) {
        return "<w:r><w:fldChar w:fldCharType='" + type + "'/></w:r>";
    };
    const TestFolder folder;
    // The link and the date each end within their paragraph, and text or a paragraph follows, so a
    // selection can cross that end.
    WriteDocx(folder / "source.docx",
              P("<w:hyperlink w:anchor='a'>" + R("link") + "</w:hyperlink>" + R("rest")) + P("next") +
                  P(sign("begin") + "<w:r><w:instrText>DATE</w:instrText></w:r>" + sign("separate") +
                    R("today") + sign("end")) +
                  P("end"));
    const auto document = OpenForEditing(folder / "source.docx");
    // The first selection goes from inside the link into the next paragraph, the second from the
    // result of the field over its end. Both are cut and pasted back at once.
    for (const auto& [from, to] : {std::pair(u"nk", u"next"), {u"today", u"end"}}) {
        Select(*document, from, to);
        EXPECT_TRUE(copySelection(*document) && deleteSelection(*document) && PasteClipboard(*document));
    }
    SaveAsDispatch(*document, folder / "saved.docx");
    const std::string saved = ReadXmlPart(OpcPackage(folder / "saved.docx"), "word/document.xml");
    // Puts together what still stands in links. "nk" has left the link with the cut and is plain
    // text after the paste, so two letters remain.
    std::string linked;
    for (const XmlSource& link : XmlSource::RootOf(saved).descendants("hyperlink"))
        for (const XmlSource& text : link.descendants("t")) linked += text.characters();
    EXPECT_EQ(linked, "li") << saved;
    // Counts a begin as one up and an end as one down. Signs of a field that lost their partner
    // would leave a sum other than 0.
    int32_t open = 0;
    for (const XmlSource& character : XmlSource::RootOf(saved).descendants("fldChar"))
        open += character.attribute("w:fldCharType") == "begin" ? 1
                : character.attribute("w:fldCharType") == "end" ? -1
                                                                : 0;
    EXPECT_EQ(open, 0) << saved;
}

TEST(Saving, ADateThatSomebodyCorrectedIsPlainText) {
    // The same date twice. One is corrected and must become text, while the other shows that
    // fields are not given up in general.
    const std::string date = "<w:fldSimple w:instr=' DATE '>" + R("1.5.2020") + "</w:fldSimple>";
    const TestFolder folder;
    for (const std::string kind : {".docx", ".doc"}) {
        SaveAsDispatch(*OpenDocx(BuildDocx({{"document", P(date) + P(date)}}, {}, kDeclarations)),
                       folder / ("source" + kind));
        const auto document = OpenForEditing(folder / ("source" + kind));
        // The search finds the year of the first date.
        const CLocation year = PlaceOf(*document, u"2020");
        document->m_Caret->select(year, {year.line, year.index + 4});
        EXPECT_TRUE(insertText(*document, u"2021"));
        SaveAsDispatch(*document, folder / "saved.docx");
        const std::string saved = ReadXmlPart(OpcPackage(folder / "saved.docx"), "word/document.xml");
        // Just the end of the new year is looked for, as a run may begin within the number. It
        // must come before the field that is left.
        const size_t corrected = saved.find("21<"), field = saved.find("DATE");
        EXPECT_TRUE(corrected < field && field != saved.npos) << saved;
        // There is no second field, so the corrected date is no longer one. As a field it could be
        // set back to the current date by a word processor.
        EXPECT_EQ(saved.find("DATE", field + 1), saved.npos) << saved;
    }
}

TEST(Saving, AnEquationOfADocFileGoesIntoADocx) {
    const auto equation = [](const std::string& code) {
        return "<w:r><w:fldChar w:fldCharType='begin'/></w:r><w:r><w:instrText>EQ " + code +
               "</w:instrText></w:r><w:r><w:fldChar w:fldCharType='end'/></w:r>";
    };
    // Field codes of a fraction and of a text with small letters above it.
    const std::string fraction = R"(\f(1,2))", guide = R"(\o(\s\up 9(kan),ji))";
    const TestFolder folder;
    // The DOC file stores the equations as fields with these codes. They are read from there, so
    // this first step decides what the saves below can keep.
    SaveAsDispatch(*OpenDocx(BuildDocx({{"document", P(R("a") + equation(fraction) + equation(guide))}}, {},
                                       kDeclarations)),
                   folder / "first.doc");
    // Opens the DOC file anew, replaces one letter with "x" and gives the markup of the DOCX it
    // was saved to.
    const auto saveAgain = [&](const std::string& name, std::u16string_view replaced) {
        const auto document = OpenForEditing(folder / "first.doc");
        const CLocation place = PlaceOf(*document, replaced);
        document->m_Caret->select(place, {place.line, place.index + 1});
        EXPECT_TRUE(insertText(*document, u"x"));
        SaveAsDispatch(*document, folder / name);
        return ReadXmlPart(OpcPackage(folder / name), "word/document.xml");
    };
    // The "a" stands beside the equations, while the "j" is part of what the second one shows.
    const std::string kept = saveAgain("kept.docx", u"a"), corrected = saveAgain("corrected.docx", u"j");
    // An edit beside them leaves both codes as they were.
    for (const std::string& each : {fraction, guide}) EXPECT_NE(kept.find(each), kept.npos) << kept;
    // The equation that was not touched keeps its code even when the other one is changed.
    EXPECT_NE(corrected.find(fraction), kept.npos) << corrected;
    EXPECT_EQ(corrected.find(guide), kept.npos) << "it would hide what was typed: " << corrected;
}

TEST(Saving, WhatIsTypedTakesThePlaceOfAPrompt) {
    const TestFolder folder;
    // A content control that shows its prompt, which has a grey character style. The typed text
    // must take over neither the words nor the colour.
    const std::string prompt = "<w:sdt><w:sdtPr><w:showingPlcHdr/></w:sdtPr><w:sdtContent>" +
                               R("Tap here.", "<w:rStyle w:val='Prompt'/>") + "</w:sdtContent></w:sdt>",
                      style =
                          "<w:style w:type='character' w:styleId='Prompt'><w:name w:val='Placeholder Text'/>"
                          "<w:rPr><w:color w:val='808080'/></w:rPr></w:style>";
    const auto write = [&](const std::string& name, const std::string& behind) {
        SaveAsDispatch(
            *OpenDocx(BuildDocx({{"document", P(R("Dear ") + prompt + R(behind))}, {"styles", style}}, {},
                                kDeclarations)),
            folder / name);
    };
    write("source.docx", " Bye");
    // Types in two steps. The first takes the place of the prompt, and the second must add to the
    // first instead of replacing it again.
    const auto types = [](CWpDocument& d) { return insertText(d, u"Ann") && insertText(d, u"a"); };
    // The ways to begin: typing, deleting first and then typing, and the composed input of a
    // keyboard. The last one also undoes and repeats it, with a look at whether the prompt was
    // back in between.
    const std::function<bool(CWpDocument&)> ways[] = {
        types,
        [&](CWpDocument& d) { return deleteChar(d, Side::before) && types(d); },
        // A keyboard takes up the word at the caret.
        [](CWpDocument& d) {
            return composeText(d, u"", 3, false) && composeText(d, u"Ann", 0, false) &&
                   composeText(d, u"Anna", 0, true) && undo(d) && PlaceOf(d, u"Tap here.").isValid() &&
                   redo(d);
        },
    };
    for (const auto& way : ways) {
        const auto document = OpenForEditing(folder / "source.docx");
        // The caret stands within the prompt and not at its start, yet the whole prompt must go.
        editTextAt(*document, PlaceOf(*document, u"here"));
        EXPECT_TRUE(way(*document));
        const CLocation typed = PlaceOf(*document, u"Anna");
        // No colour: the grey belongs to the prompt.
        EXPECT_EQ(document->getCharAttr(*typed.line->getChar(typed.index)).textColor, 0u);
        SaveAsDispatch(*document, folder / "saved.docx");
        const std::string saved = ReadXmlPart(OpcPackage(folder / "saved.docx"), "word/document.xml");
        // The name is still inside the control and the text around it has stayed.
        EXPECT_TRUE(std::regex_search(saved, std::regex("Dear <.*Anna<.*</w:sdt>.* Bye<"))) << saved;
        EXPECT_EQ(saved.find("Tap"), saved.npos) << saved;
        // If the control still said that it shows a prompt, a word processor would throw the name
        // away at the next touch.
        EXPECT_EQ(saved.find("showingPlcHdr"), saved.npos) << saved;
    }

    // A word of which only a part is the prompt keeps it, and what is before it.
    write("part.docx", "s Bye");
    // The "s" behind the control joins its last word, which makes "here.s" for a keyboard.
    const auto document = OpenForEditing(folder / "part.docx");
    CLocation end = PlaceOf(*document, u"s Bye");
    // Behind the "s", at the end of the word.
    ++end.index;
    editTextAt(*document, end);
    // Takes up the six characters of "here.s", five from the prompt and one from behind it.
    composeText(*document, u"", 6, false);
    for (const char16_t* written : {u"here.As", u"here.Abs"}) composeText(*document, written, 0, false);
    EXPECT_TRUE(PlaceOf(*document, u"Dear ").isValid());
    EXPECT_TRUE(PlaceOf(*document, u"Abs Bye").isValid());
}

TEST(Saving, AKeyboardCorrectsTheLastWordOfAPromptThatLooksLikeAHeading) {
    const TestFolder folder;
    // The words have no style of a placeholder, which sets this prompt apart from that in the test
    // before.
    const std::string prompt = "<w:sdt><w:sdtPr><w:showingPlcHdr/></w:sdtPr><w:sdtContent>" + R("Your name") +
                               "</w:sdtContent></w:sdt>";
    SaveAsDispatch(*OpenDocx(BuildDocx({{"document", P(prompt)}}, {}, kDeclarations)), folder / "a.docx");
    const auto document = OpenForEditing(folder / "a.docx");
    CLocation end = PlaceOf(*document, u"name");
    end.index += 4;
    editTextAt(*document, end);
    // Takes up the four letters of "name" and puts a longer word in their place. "Your" is not
    // part of it and must stay.
    EXPECT_TRUE(composeText(*document, u"", 4, false) && composeText(*document, u"names", 0, true));
    EXPECT_TRUE(PlaceOf(*document, u"Your names").isValid());
}

TEST(Saving, AWholeParagraphOrCellThatIsAPromptGivesWayToWhatIsTyped) {
    const TestFolder folder;
    // The control encloses whole paragraphs or a whole cell here, and not a piece of a line.
    const auto prompt = [](const std::string& content) {
        return "<w:sdt><w:sdtPr><w:showingPlcHdr/></w:sdtPr><w:sdtContent>" + content +
               "</w:sdtContent></w:sdt>";
    };
    // Two paragraphs, the first of them an item, so the prompt has a label and an end of a
    // paragraph inside it. Both must go with it.
    const std::string paragraphs = P("Tap here.", kItem) + P("Or there.");
    const std::string row =
        "<w:tbl><w:tblPr/><w:tr>" + prompt("<w:tc>" + paragraphs + "</w:tc>") + "</w:tr></w:tbl>";
    // The control stands once between paragraphs and once around the cell of a row, and each is
    // touched in its first and in its second paragraph.
    for (const std::string& form : {prompt(paragraphs), row}) {
        SaveAsDispatch(
            *OpenDocx(BuildDocx({{"document", P("Hello") + form + P("Bye")}, {"numbering", kNumbering}}, {},
                                kDeclarations)),
            folder / "source.docx");
        for (const char16_t* touched : {u"here", u"there"}) {
            const auto document = OpenForEditing(folder / "source.docx");
            editTextAt(*document, PlaceOf(*document, touched));
            EXPECT_TRUE(insertText(*document, u"Ann") && insertText(*document, u"a"));
            SaveAsDispatch(*document, folder / "saved.docx");
            const std::string saved = ReadXmlPart(OpcPackage(folder / "saved.docx"), "word/document.xml");
            // One name inside the control, between the paragraphs before and behind it.
            EXPECT_TRUE(std::regex_search(saved, std::regex(">Hello<.*<w:sdt>.*>Anna<.*</w:sdt>.*>Bye<")))
                << saved;
            // Touching one paragraph must remove the other, too, as both belong to one prompt.
            for (const char* gone : {"Tap", "there", "showingPlcHdr"})
                EXPECT_EQ(saved.find(gone), saved.npos) << saved;
        }
    }
}

// In the file's own plain style, and in none of the heading's formats.
TEST(Saving, PlainTextFollowsAHeadingInEveryFormat) {
    // The heading names the plain style as the one that follows it. The two differ in alignment,
    // size and capitals, so a format that was carried over would show.
    const std::string styles =
        "<w:style w:type='paragraph' w:default='1' w:styleId='N'><w:name w:val='Normal'/><w:pPr>"
        "<w:spacing w:after='160' w:line='360' w:lineRule='auto'/></w:pPr><w:rPr><w:sz w:val='23'/></w:rPr>"
        "</w:style><w:style w:type='paragraph' w:styleId='H'><w:name w:val='heading 1'/><w:next w:val='N'/>"
        "<w:pPr><w:keepNext/><w:jc w:val='center'/></w:pPr><w:rPr><w:caps/><w:sz "
        "w:val='40'/></w:rPr></w:style>";
    const TestFolder folder;
    SaveAsDispatch(*OpenDocx(BuildDocx(
                       {{"document", P("Title", "<w:pStyle w:val='H'/>" + std::string(kItem)) + P("text")},
                        {"styles", styles},
                        {"numbering", kNumbering}},
                       {}, kDeclarations)),
                   folder / "first.docx");
    // The second file is made from the first and the third from the second, so the third tells
    // whether the link between the styles has come through a DOC file.
    SaveAsDispatch(*OpenForEditing(folder / "first.docx"), folder / "second.doc");
    SaveAsDispatch(*OpenForEditing(folder / "second.doc"), folder / "third.docx");
    for (const char* name : {"first.docx", "second.doc", "third.docx"}) {
        SCOPED_TRACE(name);
        const auto document = OpenForEditing(folder / name);
        // Goes a number of characters behind the start of a text, ends the paragraph there and
        // types.
        const auto typeAt = [&](std::u16string_view place, int32_t behind, std::u16string_view text) {
            CLocation at = PlaceOf(*document, place);
            at.index += behind;
            editTextAt(*document, at);
            EXPECT_TRUE(typeChar(*document, u'\r') && insertText(*document, text));
        };
        // At the end of the heading, five letters behind its start, the new paragraph takes the
        // style that follows.
        typeAt(u"Title", 5, u"new");
        const CLocation typed = PlaceOf(*document, u"new"), model = PlaceOf(*document, u"text");
        // The existing paragraph is the model. Formats are kept in a pool, so equal indexes mean
        // equal formats.
        EXPECT_EQ(typed.line->m_nParaAttr, model.line->m_nParaAttr);
        // The heading is an item of a list, and the new paragraph is none.
        EXPECT_EQ(typed.line->m_nBulletId, 0);
        EXPECT_EQ(document->getCharAttr(*typed.getChar()).size, document->getCharAttr(*model.getChar()).size);
        EXPECT_FALSE(document->getCharAttr(*typed.getChar()).allCaps);

        // Within the heading, two letters behind its start, both halves stay headings. The style
        // that follows is just for a new paragraph at the end.
        typeAt(u"Title", 2, u"-");
        const CLine &upper = *PlaceOf(*document, u"Ti").line, &lower = *PlaceOf(*document, u"-tle").line;
        EXPECT_EQ(upper.m_nStyleId, lower.m_nStyleId);
        EXPECT_EQ(upper.m_nBulletId, lower.m_nBulletId);
        while (document->m_Undo->undo(*document)) continue;
        // With all steps taken back the heading is one line again, directly in front of the text.
        EXPECT_EQ(PlaceOf(*document, u"Title").line->getNextLine(), PlaceOf(*document, u"text").line);
    }
}

TEST(Saving, WordsThatWereDeletedAreNoPlainText) {
    const TestFolder folder;
    WriteDocx(folder / "source.docx",
              P(R("costs ") + "<w:del w:id='1' w:author='A'><w:r><w:delText>100</w:delText></w:r></w:del>" +
                "<w:ins w:id='2' w:author='A'>" + R("120") + "</w:ins>"));
    WriteDocThatShowsChanges(folder / "source.doc", folder / "source.docx");
    SaveAsDispatch(*OpenForEditing(folder / "source.doc"), folder / "saved.txt");
    std::string saved = ReadTestFile(folder / "saved.txt");
    // Takes out the zero bytes, so that letters written with two bytes each can be compared as
    // plain ones.
    std::erase(saved, '\0');
    // The new price follows the word directly, so the deleted one has left nothing between them.
    EXPECT_THAT(saved, testing::HasSubstr("costs 120"));
}

TEST(Saving, HiddenWordsAreNeitherPlainTextNorInACopy) {
    const TestFolder folder;
    // The space in front of the hidden word is hidden with it, so that one space remains between
    // the others.
    WriteDocx(folder / "source.docx", P(R("seen") + R(" secret", "<w:vanish/>") + R(" too")));
    WriteDocx(folder / "other.docx", P(""));
    const auto document = OpenForEditing(folder / "source.docx");
    SaveAsDispatch(*document, folder / "saved.txt");
    { EXPECT_EQ(TextOf(*OpenForEditing(folder / "saved.txt")), "seen too"); }
    editTextAt(*document, {getFirstLine(*document), 0});
    document->m_Caret->select(getFlowAt(document->m_Caret->getLocation()));
    // Cut and pasted within one document, the hidden word must come back. Leaving it out is meant
    // for other documents, and here it would lose text.
    EXPECT_TRUE(copySelection(*document) && deleteSelection(*document) && PasteClipboard(*document));
    EXPECT_NE(PlaceOf(*document, u"secret").line, nullptr) << "moved within its document";
    const auto other = OpenForEditing(folder / "other.docx");
    editTextAt(*other, {getFirstLine(*other), 0});
    EXPECT_TRUE(PasteClipboard(*other));
    EXPECT_EQ(TextOf(*other), "seen too");
    // Eight characters and the end of the paragraph. A hidden word that came along would not show
    // in the text but in this count.
    EXPECT_EQ(getFirstLine(*other)->getCharCount(), 9);
}

TEST(Saving, WhatIsWrittenBehindALastPageBreakStaysThere) {
    const TestFolder folder;
    WriteDocx(folder / "source.docx", P(R("one") + "<w:r><w:br w:type='page'/></w:r>"));
    // For the DOC file a sign holds the place of the break, since the test wants the break as a
    // bare character and not as the engine would write it.
    WriteDocx(folder / "sign.docx", P("one#"));
    SaveAsDispatch(*OpenForEditing(folder / "sign.docx"), folder / "source.doc");
    std::string file = ReadTestFile(folder / "source.doc");
    // The text is stored with two bytes a character, the lower one first. The length of 3 is given
    // because the string has a zero inside, and the sign is 2 bytes behind the "e".
    file.at(file.find(std::string("e\0#", 3)) + 2) = '\f';
    WriteTestFile(folder / "source.doc", file);
    for (const std::string kind : {".docx", ".doc"}) {
        const auto document = OpenForEditing(folder / ("source" + kind));
        // The end of the document is behind the break, which is the last thing in it.
        CLocation end;
        end.jumpDocEnd(*document);
        editTextAt(*document, end);
        EXPECT_TRUE(insertText(*document, u"two"));
        // Text that came in front of the break would be on page 1.
        EXPECT_EQ(PlaceOf(*document, u"two").line->getPage()->m_nPageNumber, 2) << kind;
        EXPECT_EQ(LossOf(*document, folder / ("saved" + kind), Detail::text), "") << kind;
    }
}

// Puts the caret into an empty box, counted from 0. An empty one has a single character, the end
// of its paragraph. The number goes down for empty boxes alone and is below 0 after the hit, so
// the rest of the loop finds nothing more. With too few boxes the caret stays where it was.
void GoToEmptyBox(CWpDocument& document, int32_t number) {
    for (CFrame& frame : document.m_Frames) {
        const CLine* first = IsTextFrame(frame.m_nType) ? frame.getFirstLine() : nullptr;
        if (first && first->getCharCount() == 1 && number-- == 0)
            editTextAt(document, {frame.getFirstLine(), 0});
    }
}

TEST(Saving, KeepsEditsOfADocxInADoc) {
    // The run that holds the shape is hidden, but the box and its text are not part of the hidden
    // text itself.
    const std::string shape =
        "<w:r><w:rPr><w:vanish/></w:rPr><w:pict xmlns:v='urn:schemas-microsoft-com:vml'>"
        "<v:rect style='position:absolute;width:90pt;height:30pt'><v:textbox><w:txbxContent>" +
        P("box") + "</w:txbxContent></v:textbox></v:rect></w:pict></w:r>";
    // The source is a DOCX and the target a DOC, so nothing of the old file can be taken over and
    // the writer has to state the whole content anew.
    const Edit edits[] = {
        {"text behind some that was moved away",
         P("<w:moveFrom w:id='9' w:author='A'>" + R("gone") + "</w:moveFrom>" + R("rest")) + P("end"),
         [](CWpDocument& d) {
             // The moved words are not shown, but something of them stands at the beginning of the
             // line, so the index is given and not searched for.
             return editTextAt(d, {getFirstLine(d), 1}), insertText(d, u"new");
         }},
        {"text in a shape that hangs in hidden text", P(shape + R("shown")) + P("end"),
         [](CWpDocument& d) { return editTextAt(d, PlaceOf(d, u"box")), insertText(d, u"new"); }},
    };
    const TestFolder folder;
    for (const auto& [name, body, run] : edits) {
        WriteDocx(folder / "source.docx", body);
        const auto document = OpenForEditing(folder / "source.docx");
        EXPECT_TRUE(run(*document)) << name;
        EXPECT_EQ(LossOf(*document, folder / "saved.doc", Detail::text), "") << name;
    }
}

TEST(Saving, ARowOfACentredTableBeginsWhereItDidInADoc) {
    // Columns of 2000 each. The first row leaves out one of them, so "late" begins 2000 to the
    // right of the table's edge, above "b".
    const std::string column = "<w:gridCol w:w='2000'/>",
                      cell = "<w:tc><w:tcPr><w:tcW w:w='2000' w:type='dxa'/></w:tcPr>";
    const TestFolder folder;
    WriteDocx(folder / "source.docx", "<w:tbl><w:tblPr><w:jc w:val='center'/></w:tblPr><w:tblGrid>" + column +
                                          column +
                                          "</w:tblGrid><w:tr><w:trPr><w:gridBefore w:val='1'/></w:trPr>" +
                                          cell + P("late") + "</w:tc></w:tr><w:tr>" + cell + P("a") +
                                          "</w:tc>" + cell + P("b") + "</w:tc></w:tr></w:tbl>" + P("end"));
    const auto document = OpenForEditing(folder / "source.docx");
    SaveAsDispatch(*document, folder / "saved.doc");
    const auto saved = OpenForEditing(folder / "saved.doc");
    const auto leftOf = [](CWpDocument& d) { return PlaceOf(d, u"late").line->getFrame()->m_rcFrame.left; };
    // If the row were centred by itself or began at the table's edge, the cell would be off by far
    // more than 20.
    EXPECT_NEAR(leftOf(*saved), leftOf(*document), 20);
}

// A run-in heading joins the item behind it by a hidden end, which stays in the text.
TEST(Saving, AnItemWithoutItsTextIsStillLabelledOnce) {
    // A heading with a hidden end, the item that it runs into, and one more item.
    const std::string body =
        P("start") + P("one ", kItem + std::string(kHiddenEnd)) + Item("two") + Item("three");
    const TestFolder folder;
    for (const std::string kind : {".docx", ".doc"}) {
        SaveAsDispatch(
            *OpenDocx(BuildDocx({{"document", body}, {"numbering", kNumbering}}, {}, kDeclarations)),
            folder / ("source" + kind));
        const auto document = OpenForEditing(folder / ("source" + kind));
        const CLocation last = PlaceOf(*document, u"three");
        editTextAt(*document, last);
        // Both ends are at index 0 of their lines, because a label stands among the characters and
        // comes before the words that PlaceOf finds.
        document->m_Caret->select({PlaceOf(*document, u"one ").line, 0}, {last.line, 0});
        EXPECT_TRUE(deleteSelection(*document));
        EXPECT_EQ(LossOf(*document, folder / ("saved" + kind), Detail::text), "") << kind;
    }
}

// Which gives several paragraphs one run of formats, and empty boxes a single mark.
TEST(Saving, KeepsEditsOfAnotherProgramsFile) {
    // The second value is the name of a sample file here, not markup.
    const Edit edits[] = {
        {"a table", "other_program",
         [](CWpDocument& d) {
             // The line behind the one with the field, at its start.
             editTextAt(d, {PlaceOf(d, u"in a field").line->getNextLine(), 0});
             return insertTable(d, 2, 2, 1);
         }},
        {"a bookmark in a box", "other_program",
         [](CWpDocument& d) { return Select(d, u"second"), addBookmark(d, "new"); }},
        {"another look of a shape in the line", "other_boxes",
         [](CWpDocument& d) { return Select(d, u"line", u"end"), setFontSize(d, 360, kMaskSizes); }},
        {"a paragraph in the empty box before another", "other_boxes",
         [](CWpDocument& d) { return GoToEmptyBox(d, 1), typeChar(d, u'\n'); }},
        {"paragraphs in an empty box and in another one", "other_boxes",
         [](CWpDocument& d) {
             // Two edits in one case, so the save has to change the texts of two boxes that the
             // file keeps close together.
             GoToEmptyBox(d, 1), typeChar(d, u'\n');
             return editTextAt(d, PlaceOf(d, u"ape")), typeChar(d, u'\n');
         }},
        {"a paragraph in an empty box whose text is elsewhere in the file", "other_boxes",
         [](CWpDocument& d) { return GoToEmptyBox(d, 0), typeChar(d, u'\n'); }},
        {"another style on both sides of a drop cap", "drop_cap",
         [](CWpDocument& d) { return Select(d, u"first", u"rop"), applyStyleByIndex(d, 1); }},
        {"a paragraph that joins one with a drop cap", "drop_cap",
         [](CWpDocument& d) {
             // From the second letter of one paragraph to the start of the line beside the drop
             // cap, so the end between the two paragraphs goes.
             const CLocation first = PlaceOf(d, u"irst");
             editTextAt(d, first);
             d.m_Caret->select(first, {PlaceOf(d, u"rop").line, 0});
             return deleteSelection(d);
         }},
        {"text behind a drop cap", "drop_cap",
         [](CWpDocument& d) { return editTextAt(d, PlaceOf(d, u"rop")), insertText(d, u"new "); }},
        {"a paragraph between a table and a drop cap", "drop_cap_table",
         [](CWpDocument& d) {
             // Index 0 of that line is the anchor of the table, so 1 is the place between the
             // table and what follows it.
             editTextAt(d, {PlaceOf(d, u"before").line->getNextLine(), 1});
             return typeChar(d, u'\n');
         }},
        {"a label in front of a table that begins with a drop cap", "drop_cap_table",
         [](CWpDocument& d) {
             // In front of the anchor, so the label comes to stand before the table.
             editTextAt(d, {PlaceOf(d, u"before").line->getNextLine(), 0});
             return setNumbering(d, 1, true);
         }},
    };
    const TestFolder folder;
    for (const auto& [name, file, run] : edits) {
        const auto document = OpenForEditing(KX_TEST_DATA "/doc/" + file + ".doc");
        // The edit must have taken place, or a save without loss would say nothing.
        EXPECT_TRUE(run(*document)) << name;
        EXPECT_EQ(LossOf(*document, folder / "saved.doc", Detail::text), "") << name;
    }
}

// Word processors write a page break into its paragraph, which is one item then.
TEST(Saving, TheTextBehindAPageBreakBecomesAnItem) {
    const TestFolder folder;
    WriteDocx(folder / "source.docx", P("one#two") + P("end"));
    SaveAsDispatch(*OpenForEditing(folder / "source.docx"), folder / "source.doc");
    std::string file = ReadTestFile(folder / "source.doc");
    // As in the test of the last page break, the sign between the words becomes a break in the
    // stored text. The pattern begins with the sign, so no offset is needed.
    file.at(file.find(std::string("#\0t", 3))) = '\f';
    WriteTestFile(folder / "source.doc", file);
    const auto document = OpenForEditing(folder / "source.doc");
    // Just the text behind the break is selected, but in the file both words are one paragraph.
    // The numbering has to come out the same in the document and after the save.
    Select(*document, u"two");
    EXPECT_TRUE(setNumbering(*document, 1, true));
    EXPECT_EQ(LossOf(*document, folder / "saved.doc", Detail::text), "");
}

// The file says that the table is in the middle, and the document only where that is.
TEST(Saving, ANewRowJoinsATableWhosePlaceIsAnAlignment) {
    constexpr std::string_view kCentre = "\xFC\xFF";
    const TestFolder folder;
    // The paragraph between the tables keeps them apart, and just the second one floats and so has
    // a place of its own.
    const std::string body = Table(P("i")) + P("between") + FloatingTable(P("f"), 3000) + P("end");
    SaveAsDispatch(*OpenDocx(BuildDocx({{"document", body}}, {}, kDeclarations)), folder / "source.doc");
    std::string file = ReadTestFile(folder / "source.doc");
    for (const std::string_view code : {"\x18\x84", "\x0E\x94"}) {  // sprmPDxaAbs, sprmTDxaAbs
        const size_t place = file.find(code);
        // Each code must occur exactly once, or the bytes of something else might be overwritten.
        // First and last hit are the same then.
        ASSERT_TRUE(place != file.npos && place == file.rfind(code));
        // Replaces the two bytes behind the code, which hold the position. The file keeps its
        // length, so the offsets within it stay right.
        file.replace(place + code.size(), kCentre.size(), kCentre);
    }
    WriteTestFile(folder / "source.doc", file);
    const auto document = OpenForEditing(folder / "source.doc");
    editTextAt(*document, PlaceOf(*document, u"f"));
    // The new row gets the position that the document knows, while the old row has the alignment
    // in the file. If the two were written differently, the rows would no longer be one table.
    EXPECT_TRUE(insertRowsOrColumns(*document, InsertSide::above));
    EXPECT_EQ(LossOf(*document, folder / "saved.doc", Detail::text), "");
}

TEST(Saving, ATableAtTheFootOfThePageStaysThereOnLowerPaperAndWhenItGrows) {
    const TestFolder folder;
    // The table is aligned to the bottom of the area within the margins, and has no position in
    // numbers.
    WriteDocx(folder / "source.docx",
              "<w:tbl><w:tblPr><w:tblpPr w:vertAnchor='margin' w:tblpYSpec='bottom'/></w:tblPr><w:tr><w:tc>" +
                  P("b") + "</w:tc></w:tr></w:tbl>" + P("a"));
    const auto document = OpenForEditing(folder / "source.docx");
    // A copy and no reference, since the page gets a new size below.
    const CPageSize paper = document->m_Pages.getPage(1)->m_Size;
    // Checks the bottom edge of the table against that of the text area of its page. A table
    // without a page would have no area to compare with.
    const auto expectAtFoot = [](CWpDocument& in) {
        const CFrame& table = *PlaceOf(in, u"b").line->getFrame()->m_pCell->getTableFrame();
        ASSERT_TRUE(table.m_pPage);
        EXPECT_NEAR(table.m_rcFrame.bottom, table.m_pPage->getBodyRect().bottom, 20);
    };
    // Swaps the sides of the paper, so the foot of the page is at another height than when the
    // file was opened.
    ASSERT_TRUE(setPageSetup(*document, {.paper = CPageSize{paper.height, paper.width}}));
    editTextAt(*document, PlaceOf(*document, u"b"));
    // Two more paragraphs make the table higher. It has to grow upwards to keep its bottom edge
    // where it is.
    ASSERT_TRUE(insertText(*document, u"c\nd\n"));
    expectAtFoot(*document);
    SaveAsDispatch(*document, folder / "saved.docx");
    const auto saved = OpenForEditing(folder / "saved.docx");
    expectAtFoot(*saved);
}

// The second save is an edit of the first one's file.
TEST(Saving, AGroupThatWasTurnedCanBeTurnedBack) {
    const TestFolder folder;
    WriteDocx(folder / "source.docx", P("text"));
    for (const std::string target : {".docx", ".doc"})
        for (const int32_t angle : {30, 100}) {
            auto document = OpenForEditing(folder / "source.docx");
            std::vector<CFrame*> shapes;
            // The corners differ in both directions, so shapes that swap their places or lose an
            // offset show up in the comparison.
            for (const VxPoint corner : {VxPoint(200, 250), {300, 270}, {300, 400}})
                shapes.push_back(insertObject(
                    *document, {.kind = ObjectKind::rectangle, .point = corner, .size = {1050, 600}}));
            // Inserting leaves its mark in the selection, which must hold just the shapes of the
            // inner group.
            document->m_ObjectSelection.clear();
            for (CFrame* shape : {shapes[0], shapes[1]}) document->m_ObjectSelection.append(shape);
            ASSERT_TRUE(groupSelection(*document));
            // The inner group is still selected, and the third shape is added to it. The result is
            // a group within a group.
            document->m_ObjectSelection.append(shapes[2]);
            ASSERT_TRUE(groupSelection(*document));
            const CFrame& group = *document->m_ObjectSelection.getFirstFrame();
            // Copies of the rectangles before the turn. The document is replaced in the loop
            // below, and the frames go with it.
            const VxRect upright = group.m_rcFrame, low = shapes[2]->m_rcFrame;
            ASSERT_TRUE(rotateFrame(*document, angle));
            // In the first round the saved group is turned, and is turned back after the checks.
            // The second round saves that and expects an angle of 0.
            for (const int32_t turned : {angle, 0}) {
                SaveAsDispatch(*document, folder / ("saved" + target));
                document = OpenForEditing(folder / ("saved" + target));
                CFrame& saved = *document->m_Frames.begin();
                // The angle is kept apart from the rectangle, which stays the upright one. That is
                // why the edges are compared with those from before the turn in both rounds.
                EXPECT_EQ(saved.getRotation(), turned) << target;
                EXPECT_NEAR(saved.m_rcFrame.left, upright.left, 3) << target << angle;
                EXPECT_NEAR(saved.m_rcFrame.bottom, upright.bottom, 3) << target << angle;
                selectFrame(*document, saved);
                // Does nothing in the second round, where the group is already upright.
                ASSERT_TRUE(turned == 0 || rotateFrame(*document, -angle));
                // The third shape was added last. Its place is compared after the group was turned
                // back, so an error in turning the children would remain here. The tolerance
                // leaves room for rounding.
                const CFrame& last = *saved.getChildren()->getLast();
                EXPECT_NEAR(last.m_rcFrame.left, low.left, 4) << target << angle;
                EXPECT_NEAR(last.m_rcFrame.top, low.top, 4) << target << angle;
            }
        }
}

// Such as a signature. It stays there when the box gets another colour.
TEST(Saving, APictureThatIsPutIntoABoxLeavesItItsFill) {
    constexpr uint32_t kYellow = 0xFFEE88;
    const TestFolder folder;
    WriteDocx(folder / "source.docx", P("text"));
    // Without a fill the box must stay clear around the picture, and with one the colour must
    // survive, so both are tested.
    for (const FillKind kind : {FillKind::none, FillKind::solid}) {
        const auto document = OpenForEditing(folder / "source.docx");
        CFrame& box = *insertObject(*document, {ObjectKind::textBox});
        box.m_pShapeAttr->m_Fill.kind = kind;
        box.m_pShapeAttr->m_Fill.color = kYellow;
        ASSERT_TRUE(replacePicture(*document, box, LoadPictureFile(KX_TEST_DATA "/image/rgb8.png")));
        SaveAsDispatch(*document, folder / "saved.docx");
        const auto saved = OpenForEditing(folder / "saved.docx");
        const CFrame& reopened = *saved->m_Frames.begin();
        // The box has become a picture but still has the attributes of a shape, where the fill is
        // kept.
        ASSERT_TRUE(reopened.m_bPictureFrame && reopened.m_pShapeAttr);
        EXPECT_EQ(reopened.m_pShapeAttr->m_Fill.kind, kind);
        // The colour counts for a solid fill alone. Without one there is nothing that could show
        // it.
        EXPECT_TRUE(kind == FillKind::none || reopened.m_pShapeAttr->m_Fill.color == kYellow);
    }
}

// A DOC file has one fill for a box, and that is the picture.
TEST(Saving, TheColourOfABoxShowsThroughItsPictureInDocFiles) {
    constexpr uint32_t kYellow = 0xFFEE88;
    const TestFolder folder;
    WriteDocx(folder / "source.docx", P("text"));
    const auto document = OpenForEditing(folder / "source.docx");
    CFrame& box = *insertObject(*document, {ObjectKind::textBox});
    box.m_pShapeAttr->m_Fill.kind = FillKind::solid;
    box.m_pShapeAttr->m_Fill.color = kYellow;
    // This picture has transparent parts, through which the yellow of the box is seen.
    ASSERT_TRUE(replacePicture(*document, box, LoadPictureFile(KX_TEST_DATA "/image/rgba8.png")));
    SaveAsDispatch(*document, folder / "saved.doc");
    const auto saved = OpenForEditing(folder / "saved.doc");
    CPictureFrame* picture = AsPictureFrame(&*saved->m_Frames.begin());
    ASSERT_TRUE(picture);
    EngineBitmap shown;
    // Decodes the picture as it is stored in the reopened file, and not as the screen shows it.
    ASSERT_TRUE(shown.decodeMemory(picture->getEncodedData().span(), {}));
    // No mask means that nothing is transparent any more, so the colour has been drawn into the
    // picture.
    EXPECT_FALSE(shown.mask());
}

TEST(Saving, ABoxWhosePictureIsMissingKeepsItsFill) {
    // The same colour as 88EEFF in the markup below: the file names red first, while the engine
    // keeps red in the lowest byte.
    constexpr uint32_t kYellow = 0xFFEE88;
    const TestFolder folder;
    // The picture refers to an id that the package does not define, so the frame has a fill but no
    // image to show.
    WriteDocx(folder / "source.docx",
              P("<w:r><w:drawing><wp:anchor><wp:extent cx='914400' cy='914400'/><pic:pic><pic:blipFill>"
                "<a:blip r:embed='gone'/></pic:blipFill><pic:spPr><a:solidFill><a:srgbClr val='88EEFF'/>"
                "</a:solidFill></pic:spPr></pic:pic></wp:anchor></w:drawing></w:r>"));
    // The DOC file is made from the source, and the last DOCX from that DOC, so the fill has to
    // pass through both writers.
    std::string from = "source.docx";
    for (const std::string target : {"saved.doc", "saved.docx"}) {  // a DOCX file keeps its own drawings
        SaveAsDispatch(*OpenForEditing(folder / from), folder / target);
        const auto saved = OpenForEditing(folder / target);
        const CDrawObject& drawing = *saved->m_Frames.begin()->getDrawObject();
        EXPECT_EQ(drawing.m_Fill.kind, FillKind::solid) << target;
        EXPECT_EQ(drawing.m_Fill.color, kYellow) << target;
        from = target;
    }
}

// A package with a password looks like a DOC file from outside.
TEST(Saving, WritesTheFormatThatTheNameSays) {
    const TestFolder folder;
    const auto document = OpenForEditing(KX_TEST_DATA "/doc/kept.doc");
    // With a password the DOCX package is wrapped into a container of the kind that DOC files use.
    document->m_LockPassword = "secret";
    for (const std::string name : {"package.docx", "binary.doc"}) {
        SaveAsDispatch(*document, folder / name);
        // The document now goes by the name it was saved under, as after a save by the user. The
        // second save thus starts from a name with another ending than its target.
        document->m_Name = Utf8ToRefString(folder / name);
    }
    // The type is that found on opening, which shows that the content is a DOC file and not just
    // its name.
    EXPECT_EQ(OpenForEditing(folder / "binary.doc", "secret")->m_nTypeCode, DocumentType::doc);
}

// ---- Any edits

bool IsText(const std::filesystem::path& file) {
    // Plain text keeps none of the formats that the commands set, and presentations need a user of
    // another kind. The type is told from the path alone.
    const DocumentType type = ClassifyDocumentPath(file.string());
    return type != DocumentType::plainText && type != DocumentType::ppt && type != DocumentType::pptx;
}

TEST(Saving, KeepsWhateverTheUserDoes) {
    // No targets are given, so both files are saved as DOC, the format they have. Six users with
    // three edits before each of two saves make 36 edits in each file.
    DocumentRun{.files = {KX_TEST_DATA "/doc/kept.doc", KX_TEST_DATA "/doc/letter.doc"},
                .takes = IsText,
                .makeUser = MakeUser<TextUser>}
        .play();
}

TEST(Saving, KeepsWhateverIsDoneToTables) {
    // TableUser has no command that makes a table. The sample file must therefore contain one, or
    // the check at the end of play() would report the commands for cells as idle.
    DocumentRun{.files = {KX_TEST_DATA "/doc/letter.doc"},
                .takes = IsText,
                .makeUser = MakeUser<TableUser>,
                .targets = {".docx", ".doc"}}
        .play();
}

TEST(Saving, KeepsWhateverIsDoneToObjects) {
    // Here the objects may come from the user itself, as "shape", "picture" and "textbox" insert
    // them. Commands like "group" get their chance after such edits.
    DocumentRun{.files = {KX_TEST_DATA "/doc/letter.doc"},
                .takes = IsText,
                .makeUser = MakeUser<ObjectUser>,
                .targets = {".docx", ".doc"}}
        .play();
}

}  // namespace
}  // namespace kx
