// Whatever a user does to a document, a save keeps it.
#include <gtest/gtest.h>

#include <functional>
#include <random>

#include "engine/common/scoped_value.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/char_format.h"
#include "engine/xwp/format/links_bookmarks.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/text/style_list.h"
#include "engine/xwp/view/cmd_engine.h"
#include "tests/docx/docx_document.h"
#include "tests/saving/random_runs.h"
#include "tests/saving/transcript.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

class RandomUser {
public:
    RandomUser(CWpDocument& document, uint32_t seed) : m_document(document), m_random(seed) {}

    // Answers what it was.
    std::string edit(const std::string& only) {
        struct Command {
            const char* name;
            std::function<bool()> run;
        };
        const auto on = [this](auto command) {
            return [this, command] { return goTo(pickPlace()) && command(); };
        };
        const auto over = [this](int32_t most, auto command) {
            return [this, most, command] { return select(most) && command(); };
        };
        CWpDocument& d = m_document;
        const Command commands[] = {
            {"type", on([&] { return insertText(d, word()); })},
            {"type2", on([&] { return insertText(d, word()); })},
            {"enter", on([&] { return typeChar(d, u'\n'); })},
            {"backspace", on([&] { return deleteChar(d, Side::before); })},
            {"delete", on([&] { return deleteChar(d, Side::after); })},
            {"cut", over(20, [&] { return deleteSelection(d); })},
            {"cutmore", over(300, [&] { return deleteSelection(d); })},
            {"overwrite", over(10, [&] { return insertText(d, word()); })},
            {"bold", over(30, [&] { return change(kMaskBold, [](CCharAttr& a) { a.effects = kBold; }); })},
            {"underline",
             over(30, [&] { return change(kMaskUnderline, [](CCharAttr& a) { a.effects = kUnderline; }); })},
            {"plain",
             over(30, [&] { return change(kMaskBold | kMaskItalic | kMaskUnderline, [](CCharAttr&) {}); })},
            {"color", over(30, [&] { return setTextColour(d, 0x2030F0, below(2)); })},
            {"size", over(30, [&] { return setFontSize(d, static_cast<uint16_t>(200 + 20 * below(10))); })},
            {"latinsize", over(30,
                               [&] {
                                   return setFontSize(d, static_cast<uint16_t>(200 + 20 * below(10)),
                                                      kMaskSizeLatin);
                               })},
            {"align", over(30, [&] { return setAlignment(d, static_cast<ParaAlign>(below(4))); })},
            {"indent", over(30,
                            [&] {
                                CParaFormat format;
                                format.attr.leftIndent = 100 + 100 * below(9);
                                format.mask = kMaskLeftIndent;
                                return applyParagraphChange(d, format);
                            })},
            {"spacing", over(30, [&] { return setLineSpacingRule(d, static_cast<LineRule>(below(4))); })},
            {"style", over(30, [&] { return applyStyleByIndex(d, below(10)); })},
            {"bullets", over(60, [&] { return setBullets(d, 1 + below(5)); })},
            {"numbers", over(60, [&] { return setNumbering(d, 1 + below(5), below(2)); })},
            {"nolist", over(60, [&] { return removeNumbering(d); })},
            {"deeper", over(60, [&] { return increaseListLevel(d); })},
            {"link",
             over(15, [&] { return insertHyperlink(d, "http://new.example/", Utf8ToRefString("link")); })},
            {"unlink", on([&] { return removeHyperlink(d); })},
            {"bookmark",
             over(15, [&] { return addBookmark(d, Utf8ToRefString("m" + std::to_string(m_random()))); })},
            {"copy", over(200, [&] { return copySelection(d) && goTo(pickPlace()) && PasteClipboard(d); })},
            {"move", over(200,
                          [&] {
                              return copySelection(d) && deleteSelection(d) && goTo(pickPlace()) &&
                                     PasteClipboard(d);
                          })},
            {"table", on([&] { return insertTable(d, 1 + below(3), 1 + below(3), 1); })},
            {"insertrow", onCell([&] { return insertRowsOrColumns(d, static_cast<InsertSide>(below(4))); })},
            {"deleterow",
             onCell([&] { return deleteRowsOrColumns(d, below(4) ? Band::rows : Band::columns); })},
            {"splitcell", onCell([&] { return splitCells(d, 1 + below(2), 1 + below(2)); })},
            {"pagebreak", on([&] { return insertPageBreak(d); })},
            {"textbox", on([&] { return insertObject(d, {ObjectKind::textBox}) && insertText(d, word()); })},
            {"deleteframe", [&] { return pickFrame() && deleteSelectedFrames(d); }},
            {"undo", [&] { return undo(d); }},
            {"undo3", [&] { return undo(d) && undo(d) && undo(d); }},
            {"redo", [&] { return redo(d); }},
        };
        for (int32_t tries = 0; tries < 200; ++tries) {
            const Command& command = commands[below(std::size(commands))];
            if (!only.empty() && (',' + only + ',').find(',' + std::string(command.name) + ',') == only.npos)
                continue;
            if (command.run()) return std::string(command.name) + m_where;
        }
        return "nothing";
    }

private:
    int32_t below(size_t limit) { return static_cast<int32_t>(m_random() % limit); }

    std::u16string word() {
        constexpr std::u16string_view kWords[] = {u"new ",  u"x",          u"longer words ",
                                                  u"한글 ", u"two\nlines", u"\t"};
        return std::u16string(kWords[below(std::size(kWords))]);
    }

    template <typename Set>
    bool change(uint32_t mask, Set set) {
        CCharFormat format;
        set(format.attr);
        format.mask = mask;
        return applyCharFormat(m_document, format);
    }

    std::function<bool()> onCell(std::function<bool()> command) {
        return [this, command] {
            std::vector<CFrame*> cells;
            for (CFrame& frame : m_document.m_Frames)
                if (CTable* table = frame.getTable())
                    for (CFrame* cell : table->getCellFrames())
                        if (cell->getFirstLine()) cells.push_back(cell);
            return !cells.empty() && goTo({cells[below(cells.size())]->getFirstLine(), 0}) && command();
        };
    }

    bool pickFrame() {
        std::vector<CFrame*> frames;
        for (CFrame& frame : m_document.m_Frames)
            if (frame.m_pPage && !frame.getTable()) frames.push_back(&frame);
        if (frames.empty()) return false;
        selectFrame(m_document, *frames[below(frames.size())]);
        return true;
    }

    bool goTo(const CLocation& place) {
        if (!place.line) return false;
        m_where = " at '" +
                  Utf16ToUtf8(CRange({place.line, 0}, {place.line, place.line->getCharCount()}).getText())
                      .substr(0, 30) +
                  "'";
        editTextAt(m_document, place);
        return m_document.m_Caret->isInText();
    }

    bool select(int32_t most) {
        CLocation place = pickPlace();
        if (!goTo(place)) return false;
        const CLocation start = m_document.m_Caret->getLocation();
        CLocation end = start;
        for (int32_t count = 1 + below(most); count > 0 && end.moveForward(false) != Moved::no; --count) {
        }
        m_document.m_Caret->select(start, end);
        return m_document.m_Caret->hasSelection();
    }

    CLocation pickPlace() {
        std::vector<CLine*> texts{getFirstLine(m_document), getFirstLine(m_document),
                                  getFirstLine(m_document)};
        for (CFrame& frame : m_document.m_Frames) {
            if (CTable* table = frame.getTable())
                for (CFrame* cell : table->getCellFrames()) texts.push_back(cell->getFirstLine());
            else if (IsTextFrame(frame.m_nType))
                texts.push_back(frame.getFirstLine());
        }
        for (const auto& page : m_document.m_Pages) {
            for (const CFrame* frame : {page->getHeaderFrame(), page->getFooterFrame()})
                if (frame && page->m_nPageNumber < 4) texts.push_back(frame->getFirstLine());
            if (page->m_nPageNumber > 20) break;
        }
        for (int32_t note = 1; note <= 5; ++note)
            for (const NoteKind kind : {NoteKind::footnote, NoteKind::endnote})
                texts.push_back(findNoteLine(m_document, kind, note));
        std::erase(texts, nullptr);
        if (texts.empty()) return {};
        CLine* line = texts[below(3) ? 0 : below(texts.size())];
        if (!line) return {};
        int32_t count = 0;
        for (const CLine* next = line; next && count < 3000; next = next->getNextLine()) ++count;
        for (int32_t skip = below(count); skip > 0; --skip) line = line->getNextLine();
        return {line, below(std::max(line->getCharCount(), 1))};
    }

    CWpDocument& m_document;
    std::mt19937 m_random;
    std::string m_where;
};

std::unique_ptr<CWpDocument> OpenForEditing(const std::string& path, const std::string& password = "") {
    auto document = DocumentOpenByType(path, ClassifyDocumentPath(path), password);
    document->m_CmdEngine->m_szView = {480, 800};
    finishLoading(*document);
    document->m_CmdEngine->updatePages();
    return document;
}

// What a save of the edited document has lost; nothing when it is whole.
std::string LossOf(CWpDocument& document, const std::string& path, Detail detail) {
    resetEditState(document);
    const std::vector<std::string> edited = TranscriptOf(document, detail);
    document.m_bModified = true;
    SaveAsDispatch(document, path);
    const std::string change = DifferenceOf(edited, TranscriptOf(document, detail));
    if (!change.empty()) return "the save has changed the open document\n" + change;
    document.m_Name = Utf8ToRefString(path);
    const std::string password = Utf16ToUtf8(document.m_LockPassword);
    const ScopedValue current(g_pCurrentDocument, &document);
    return DifferenceOf(edited, TranscriptOf(*OpenForEditing(path, password), detail));
}

// ---- Edits by hand

constexpr const char* kNumbering =
    "<w:abstractNum w:abstractNumId='0'>"
    "<w:lvl w:ilvl='0'><w:start w:val='1'/><w:numFmt w:val='decimal'/><w:lvlText w:val='%1.'/>"
    "<w:pPr><w:ind w:left='400' w:hanging='400'/></w:pPr></w:lvl>"
    "<w:lvl w:ilvl='1'><w:start w:val='1'/><w:numFmt w:val='lowerLetter'/><w:lvlText w:val='%2)'/>"
    "<w:pPr><w:ind w:left='900' w:hanging='400'/></w:pPr></w:lvl>"
    "<w:lvl w:ilvl='2'><w:start w:val='1'/><w:numFmt w:val='lowerRoman'/><w:lvlText w:val='%3.'/>"
    "<w:lvlJc w:val='right'/><w:pPr><w:ind w:left='2000' w:hanging='400'/></w:pPr></w:lvl></w:abstractNum>"
    "<w:num w:numId='1'><w:abstractNumId w:val='0'/></w:num>";
constexpr const char* kStyles =
    "<w:style w:type='paragraph' w:default='1' w:styleId='N'><w:name w:val='Normal'/></w:style>"
    "<w:style w:type='table' w:styleId='T'><w:name w:val='Dark'/><w:rPr><w:color w:val='FFFFFF'/></w:rPr>"
    "</w:style>";

constexpr const char* kSettings = "<w:compat><w:doNotUseHTMLParagraphAutoSpacing/></w:compat>";
constexpr const char* kSpaces = "<w:spacing w:before='200' w:after='300'/>";
constexpr const char* kReference = "<w:r><w:endnoteReference w:id='2'/></w:r>";

std::string Item(const std::string& text, int level = 0) {
    return P(text, "<w:numPr><w:ilvl w:val='" + std::to_string(level) + "'/><w:numId w:val='1'/></w:numPr>");
}
std::string Table(const std::string& cell, const std::string& style = "") {
    return "<w:tbl><w:tblPr>" + style +
           "</w:tblPr><w:tblGrid><w:gridCol w:w='2000'/></w:tblGrid><w:tr><w:tc>" +
           "<w:tcPr><w:tcW w:w='2000' w:type='dxa'/></w:tcPr>" + cell + "</w:tc></w:tr></w:tbl>";
}

// In the body, a cell or a note.
CLocation PlaceOf(CWpDocument& document, std::u16string_view text) {
    std::vector<CLine*> texts{getFirstLine(document), findNoteLine(document, NoteKind::endnote, 1)};
    for (CFrame& frame : document.m_Frames)
        if (CTable* table = frame.getTable())
            for (CFrame* cell : table->getCellFrames()) texts.push_back(cell->getFirstLine());
    for (CLine* line : texts)
        for (; line; line = line->getNextLine()) {
            const std::u16string all = CRange({line, 0}, {line, line->getCharCount()}).getText(u'#', true);
            if (const size_t at = all.find(text); at != all.npos) return {line, static_cast<int32_t>(at)};
        }
    throw std::logic_error("no such text");
}

void Select(CWpDocument& document, std::u16string_view from, std::u16string_view to = {}) {
    const CLocation start = PlaceOf(document, from);
    CLocation end = PlaceOf(document, to.empty() ? from : to);
    end.index += static_cast<int32_t>((to.empty() ? from : to).size());
    editTextAt(document, start);
    document.m_Caret->select(start, end);
}

struct Edit {
    const char* name;
    std::string body;
    std::function<bool(CWpDocument&)> run;
};

// In a file that is only updated, what the user has not touched may still give another look to what he has.
TEST(Saving, KeepsWhatAnEditShows) {
    const std::string items =
        Item("one") + Item("under one", 1) + Item("two") + Item("under two", 1) + P("end");
    const Edit edits[] = {
        {"an item leaves its list", items,
         [](CWpDocument& d) { return Select(d, u"two"), removeNumbering(d); }},
        {"an item goes deeper", items,
         [](CWpDocument& d) { return Select(d, u"two"), increaseListLevel(d); }},
        {"the indent of an item whose label ends at its place", Item("one", 2) + Item("two", 2) + P("end"),
         [](CWpDocument& d) {
             CParaFormat format;
             format.attr.leftIndent = 1100;
             format.mask = kMaskLeftIndent;
             return Select(d, u"two"), applyParagraphChange(d, format);
         }},
        {"the space below a paragraph when that above adds up",
         P("one", kSpaces) + P("two", kSpaces) + P("end"),
         [](CWpDocument& d) {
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
        {"a page ends within an item", items,
         [](CWpDocument& d) { return editTextAt(d, PlaceOf(d, u"der two")), insertPageBreak(d); }},
        {"a table beside another", P("start") + Table(P("old")) + P("end"),
         [](CWpDocument& d) {
             CFrame& table = *PlaceOf(d, u"old").line->getFrame()->m_pCell->getTableFrame();
             editTextAt(d, {table.m_pAnchorLine, table.m_nAnchorIndex});
             return insertTable(d, 1, 1, 1) && insertText(d, u"new");
         }},
        {"a link over two paragraphs", P("first") + P("second") + P("end"),
         [](CWpDocument& d) {
             return Select(d, u"first", u"sec"), insertHyperlink(d, "http://new.example/", "");
         }},
        {"text in a table whose style gives it a colour",
         Table(P(R("old")), "<w:tblStyle w:val='T'/>") + P("black"),
         [](CWpDocument& d) {
             Select(d, u"black");
             return copySelection(d) && (editTextAt(d, PlaceOf(d, u"old")), PasteClipboard(d));
         }},
        {"another size for Latin letters alone", P("한글 and more") + P("end"),
         [](CWpDocument& d) { return Select(d, u"and"), setFontSize(d, 360, kMaskSizeLatin); }},
    };
    const TestFolder folder;
    for (const auto& [name, body, run] : edits)
        for (const std::string kind : {".docx", ".doc"}) {
            const std::string path = folder / ("source" + kind);
            {
                const auto source =
                    OpenDocx(BuildDocx({{"document", body},
                                        {"numbering", kNumbering},
                                        {"styles", kStyles},
                                        {"settings", kSettings},
                                        {"endnotes", "<w:endnote w:id='2'>" + P("a note") + "</w:endnote>"}},
                                       {}, kDeclarations));
                SaveAsDispatch(*source, path);
            }
            const auto document = OpenForEditing(path);
            EXPECT_TRUE(run(*document)) << name << kind;
            const std::string loss = LossOf(*document, folder / ("saved" + kind), Detail::looks);
            EXPECT_TRUE(loss.empty()) << name << kind << "\n" << loss;
        }
}

// A package with a password looks like a DOC file from outside.
TEST(Saving, WritesTheFormatThatTheNameSays) {
    const TestFolder folder;
    const auto document = OpenForEditing(KX_TEST_DATA "/doc/kept.doc");
    document->m_LockPassword = "secret";
    for (const std::string name : {"package.docx", "binary.doc"}) {
        SaveAsDispatch(*document, folder / name);
        document->m_Name = Utf8ToRefString(folder / name);
    }
    EXPECT_EQ(OpenForEditing(folder / "binary.doc", "secret")->m_nTypeCode, DocumentType::doc);
}

// ---- Any edits

TEST(Saving, KeepsWhateverTheUserDoes) {
    const Defects defects;
    const TestFolder folder;
    const auto files = FilesToEdit({KX_TEST_DATA "/doc/kept.doc", KX_TEST_DATA "/doc/letter.doc"});
    const int32_t first = Option("KX_SEED", 1), count = Option("KX_SEEDS", 6), edits = Option("KX_EDITS", 3);
    const Detail detail = getenv("KX_LOOKS") ? Detail::looks : Detail::text;
    const std::string only = Option("KX_ONLY", "");
    for (const auto& file : files)
        for (int32_t seed = first; seed < first + count; ++seed) {
            std::string done;
            try {
                const std::string kind = Option("KX_TARGET", file.extension().string());
                const auto document = OpenForEditing(file.string(), Option("KX_PASSWORD", ""));
                RandomUser user(*document, static_cast<uint32_t>(seed));
                // The second save replaces the file of the first.
                for (const int32_t save : {1, 2}) {
                    for (int32_t i = 0; i < edits; ++i) done += "\n  " + user.edit(only);
                    const std::string loss = LossOf(*document, folder / ("saved" + kind), detail);
                    EXPECT_TRUE(loss.empty())
                        << file.filename().string() << " seed " << seed << ", save " << save << done << "\n"
                        << loss;
                }
            } catch (const EngineError& error) {
                ADD_FAILURE() << file.filename() << ", seed " << seed << done << "\n  " << error.what();
            }
        }
}

}  // namespace
}  // namespace kx
