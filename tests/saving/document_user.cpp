/*
 * Turns random numbers into edits of a document, made through the engine's own editing functions.
 * edit() draws from the list that commands() builds and draws again when a command answers that it
 * had nothing to do. Commands that need a place are wrapped by on(), over() or onCell(), which put
 * the caret or a selection there first. The places come from pickPlace(), which chooses among the
 * lines that a derived class gives through texts(). The choices are drawn from m_random, so the
 * seed that started it is what a run is repeated with.
 */
#include "tests/saving/document_user.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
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
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/table/table.h"

namespace kx {

std::string DocumentUser::edit(const std::string& only) {
    const std::vector<Command> all = commands();
    // A name that is not allowed uses up a try, too. With one allowed name among the 37 commands
    // below, 200 draws hit it about five times.
    for (int32_t tries = 0; tries < 200; ++tries) {
        const Command& command = all[below(all.size())];
        // The commas around both strings make whole names match: "undo" is not found when `only`
        // is "undo3", since ",undo," does not occur in ",undo3,".
        if (!only.empty() && (',' + only + ',').find(',' + std::string(command.name) + ',') == only.npos)
            continue;
        // Commands such as undo go to no place, and would otherwise be reported with that of an
        // earlier command.
        m_where.clear();
        if (command.run()) return std::string(command.name) + m_where;
    }
    return kNoEdit;
}

std::vector<std::string> DocumentUser::commandNames() {
    std::vector<std::string> names;
    for (const Command& command : commands()) names.push_back(command.name);
    return names;
}

std::vector<DocumentUser::Command> DocumentUser::commands() {
    CWpDocument& d = m_document;
    // The list outlives this call. Commands that use the local helpers therefore hold copies of
    // them, while d may be captured by reference because it is bound to the document itself. The
    // sizes run from 200 to 380 in steps of 20.
    const auto size = [this] { return static_cast<uint16_t>(200 + 20 * below(10)); };
    const auto indent = [&] {
        CParaFormat format;
        format.attr.leftIndent = 100 + 100 * below(9);
        format.mask = kMaskLeftIndent;
        return applyParagraphChange(d, format);
    };
    const auto plain = [](CCharAttr&) {};
    const auto link = [&] { return insertHyperlink(d, "http://new.example/", Utf8ToRefString("link")); };
    // The place is picked when the paste runs. For "move" that is after the deletion, so the place
    // is one that still exists.
    const auto paste = [&] { return goTo(pickPlace()) && PasteClipboard(d); };
    // "type" stands here under two names, which doubles the chance of typed text. In a chain of
    // steps the first one that answers false ends the command.
    return {
        {"type", on([&] { return insertText(d, word()); })},
        {"type2", on([&] { return insertText(d, word()); })},
        {"enter", on([&] { return typeChar(d, u'\n'); })},
        {"backspace", on([&] { return deleteChar(d, Side::before); })},
        {"delete", on([&] { return deleteChar(d, Side::after); })},
        {"cut", over(20, [&] { return deleteSelection(d); })},
        {"cutmore", over(300, [&] { return deleteSelection(d); })},
        {"overwrite", over(10, [&] { return insertText(d, word()); })},
        {"bold", over(30, [this] { return change(kMaskBold, [](CCharAttr& a) { a.effects = kBold; }); })},
        {"underline",
         over(30, [this] { return change(kMaskUnderline, [](CCharAttr& a) { a.effects = kUnderline; }); })},
        {"plain", over(30, [=, this] { return change(kMaskBold | kMaskItalic | kMaskUnderline, plain); })},
        {"color", over(30, [&] { return setTextColour(d, 0x2030F0, below(2)); })},
        {"size", over(30, [=, &d] { return setFontSize(d, size()); })},
        {"latinsize", over(30, [=, &d] { return setFontSize(d, size(), kMaskSizeLatin); })},
        {"align", over(30, [&] { return setAlignment(d, static_cast<ParaAlign>(below(4))); })},
        {"indent", over(30, indent)},
        {"spacing", over(30, [&] { return setLineSpacingRule(d, static_cast<LineRule>(below(4))); })},
        {"style", over(30, [&] { return applyStyleByIndex(d, below(10)); })},
        {"bullets", over(60, [&] { return setBullets(d, 1 + below(5)); })},
        {"numbers", over(60, [&] { return setNumbering(d, 1 + below(5), below(2)); })},
        {"nolist", over(60, [&] { return removeNumbering(d); })},
        {"deeper", over(60, [&] { return increaseListLevel(d); })},
        {"link", over(15, link)},
        {"unlink", on([&] { return removeHyperlink(d); })},
        {"bookmark",
         over(15, [&] { return addBookmark(d, Utf8ToRefString("m" + std::to_string(m_random()))); })},
        {"copy", over(200, [=, &d] { return copySelection(d) && paste(); })},
        {"move", over(200, [=, &d] { return copySelection(d) && deleteSelection(d) && paste(); })},
        {"table", on([&] { return insertTable(d, 1 + below(3), 1 + below(3), 1); })},
        {"insertrow", onCell([&] { return insertRowsOrColumns(d, static_cast<InsertSide>(below(4))); })},
        {"deleterow", onCell([&] { return deleteRowsOrColumns(d, below(4) ? Band::rows : Band::columns); })},
        {"splitcell", onCell([&] { return splitCells(d, 1 + below(2), 1 + below(2)); })},
        {"pagebreak", on([&] { return insertPageBreak(d); })},
        {"textbox", on([&] { return insertObject(d, {ObjectKind::textBox}) && insertText(d, word()); })},
        {"deleteframe", [&] { return pickFrame() && deleteSelectedFrames(d); }},
        {"undo", [&] { return undo(d); }},
        {"undo3", [&] { return undo(d) && undo(d) && undo(d); }},
        {"redo", [&] { return redo(d); }},
    };
}

std::function<bool()> DocumentUser::on(std::function<bool()> command) {
    // The place is drawn anew at each run of the command, not when the list is built.
    return [this, command] { return goTo(pickPlace()) && command(); };
}

std::function<bool()> DocumentUser::over(int32_t most, std::function<bool()> command) {
    return [this, most, command] { return select(most) && command(); };
}

std::function<bool()> DocumentUser::onCell(std::function<bool()> command) {
    return [this, command] {
        // Gathered at each run, since earlier edits may have added or removed cells. Tables
        // without a page and cells without a line are passed over, as the caret could not go
        // there.
        std::vector<CFrame*> cells;
        for (CFrame& frame : m_document.m_Frames)
            if (CTable* table = frame.m_pPage ? frame.getTable() : nullptr)
                for (CFrame* cell : table->getCellFrames())
                    if (cell->getFirstLine()) cells.push_back(cell);
        return !cells.empty() && goTo({cells[below(cells.size())]->getFirstLine(), 0}) && command();
    };
}

// Tables are left out here. The chosen frame becomes the selection, on which deleteSelectedFrames
// then works.
bool DocumentUser::pickFrame() {
    std::vector<CFrame*> frames;
    for (CFrame& frame : m_document.m_Frames)
        if (frame.m_pPage && !frame.getTable()) frames.push_back(&frame);
    if (frames.empty()) return false;
    selectFrame(m_document, *frames[below(frames.size())]);
    return true;
}

std::u16string DocumentUser::word() {
    constexpr std::u16string_view kWords[] = {u"new ",  u"x",          u"longer words ",
                                              u"한글 ", u"two\nlines", u"\t"};
    return std::u16string(kWords[below(std::size(kWords))]);
}

bool DocumentUser::change(uint32_t mask, const std::function<void(CCharAttr&)>& set) {
    // The setter fills in the values and the mask says which of them count. "plain" sets nothing
    // but names three effects in its mask, so these get their default.
    CCharFormat format;
    set(format.attr);
    format.mask = mask;
    return applyCharFormat(m_document, format);
}

bool DocumentUser::goTo(const CLocation& place) {
    if (!place.line) return false;
    const CRange line({place.line, 0}, {place.line, place.line->getCharCount()});
    // The cut counts bytes of UTF-8, so ten Korean syllables of three bytes fill it.
    m_where = " at '" + Utf16ToUtf8(line.getText()).substr(0, 30) + "'";
    editTextAt(m_document, place);
    return m_document.m_Caret->isInText();
}

bool DocumentUser::select(int32_t most) {
    if (!goTo(pickPlace())) return false;
    const CLocation start = m_document.m_Caret->getLocation();
    CLocation end = start;
    // Goes 1 to `most` steps forward, or fewer when the text ends first.
    for (int32_t count = 1 + below(most); count > 0 && end.moveForward() != Moved::no; --count) {
    }
    m_document.m_Caret->select(start, end);
    return m_document.m_Caret->hasSelection();
}

CLocation DocumentUser::pickPlace() {
    std::vector<CLine*> all = texts();
    std::erase(all, nullptr);
    if (all.empty()) return {};
    // Two draws out of three take the first text, and the third takes one from the whole list,
    // which has the first one in it again.
    CLine* line = all[below(3) ? 0 : below(all.size())];
    int32_t count = 0;
    // At least 1, since the line itself counts, so below() gets no zero. The limit keeps the walk
    // short in long documents.
    for (const CLine* next = line; next && count < 3000; next = next->getNextLine()) ++count;
    for (int32_t skip = below(count); skip > 0; --skip) line = line->getNextLine();
    // A line without characters gives index 0 instead of a division by zero.
    return {line, below(std::max(line->getCharCount(), 1))};
}

}  // namespace kx
