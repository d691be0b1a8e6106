/*
 * Builds small documents for tests and writes them out as text that can be compared. The
 * constructor of EditedDocument lays out an empty document, inserts the given text and sets the
 * caret or selection from marks in it; the Add functions then insert notes, tables and boxes at
 * the caret. ShownText gives the characters with the caret among them, while ModelDump gives the
 * content and attributes of the model. For the dump, DumpText and DumpFrame call each other: text
 * leads to the frames anchored in it, and a frame leads to its members, its table cells and its
 * own text.
 */
#include "tests/xwp/edited_document.h"

#include <set>

#include "engine/common/text/utf8.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/note_texts.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/page_frames.h"
#include "engine/xwp/frame/table_seams.h"
#include "engine/xwp/host/document_init.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

// A plain character stands for itself and the other kinds get a sign of their own. A note sign
// carries its code as digits, so one cell can give several characters: code 12 gives "^12".
std::u16string SignOf(const CTextChar& cell) {
    if (IsPageBreakChar(cell)) return u"\f";
    if (IsPlainTextCharacter(cell)) return {static_cast<char16_t>(cell.code)};
    // Fields and bookmarks share this bit for telling their start from their end.
    const bool opens = cell.getSubKind() & kFieldStart;
    switch (cell.getKind()) {
        case CharKind::field:
            return opens ? u"{" : u"}";
        case CharKind::bookmark:
            return opens ? u"<" : u">";
        case CharKind::note:
            return u"^" + Utf8ToUtf16(std::to_string(cell.code));
        default:
            return u"@";
    }
}

void DumpFrame(CWpDocument& document, const CFrame& frame, std::string& dump);

// Up to the end of the text, or with `oneNote` of the note.
void DumpText(CWpDocument& document, CLine* line, std::string& dump, bool oneNote = false) {
    // The note of the first line sets the limit: with `oneNote` the walk ends at the first line
    // that belongs to another note. A null line gives an empty dump.
    const int32_t note = line ? line->m_nNoteId : 0;
    int32_t look = -1;
    for (; line && (!oneNote || line->m_nNoteId == note); line = line->getNextLine()) {
        // Paragraph values are written where a paragraph starts, and nothing marks the other
        // lines. The same paragraph therefore gives the same text whether it wraps into two lines
        // or five.
        if (line->m_bParaStart) {
            for (int32_t value :
                 {line->m_nParaAttr, line->m_nStyleId, line->m_nBulletId, line->m_nOutlineOrder,
                  int32_t{line->m_nLevel}, int32_t{line->m_bRestartsNumbering}, line->m_nNoteId}) {
                dump += std::to_string(value) + ",";
            }
        }
        for (int32_t i = 0; i < line->getCharCount(); ++i) {
            const CTextChar& cell = *line->getChar(i);
            // A cell skipped here leaves neither its sign nor its attributes in the dump.
            if (isBetweenTableParts({line, i})) continue;
            if (std::exchange(look, cell.attrIndex) != look) dump += "(" + std::to_string(look) + ")";
            dump += Utf16ToUtf8(SignOf(cell));
            // The frame is written right behind its anchor character, so its place in the text is
            // part of the dump.
            if (const CFrame* frame = cell.getAnchoredFrame(&document)) DumpFrame(document, *frame, dump);
            // The text of a footnote is written where its reference stands. The number at the
            // beginning of the note has another subkind, so it does not lead back into the same
            // note.
            if (cell.getKind() == CharKind::note && cell.getSubKind() == kFootnoteRef) {
                DumpText(document, getNoteRange(document, cell).start.line, dump, true);
            }
        }
    }
}

// A frame that is neither a cell nor a table writes its geometry, a cell writes its width and
// minimum height, and a table frame writes no numbers. Members, cells and text follow in that
// order, between guillemets that keep nested frames apart.
void DumpFrame(CWpDocument& document, const CFrame& frame, std::string& dump) {
    dump += "«";
    if (!frame.m_pCell && !frame.getTable()) {
        // The place of an inline frame is left out, so a move of the text around it does not
        // change the dump.
        const VxPoint place = frame.isInline() ? VxPoint() : VxPoint(frame.m_nPosX, frame.m_nPosY);
        // The height of a frame that grows with its text is written as 0 once it has a line, since
        // it follows from the text. Without a line the real height is written.
        const int32_t height =
            frame.m_Fit.rule != Autofit::growFrame || !frame.getFirstLine() ? frame.getHeight() : 0;
        for (int32_t value :
             {place.x, place.y, frame.getWidth(), height, frame.getRotation(), int32_t{frame.m_nInlineMode},
              static_cast<int32_t>(frame.m_nWrapMode), int32_t{frame.m_bBehindText}}) {
            dump += std::to_string(value) + " ";
        }
    }
    if (frame.m_pCell)
        dump += std::to_string(frame.getWidth()) + " " + std::to_string(frame.m_pCell->m_nMinHeight) + " ";
    if (const CFrameList* members = frame.getChildren()) {
        for (const CFrame& member : *members) DumpFrame(document, member, dump);
    }
    // Starts at the table of this frame and goes on through its later parts, so a table divided
    // over pages is written as one. A cell that continues an earlier piece is passed over, which
    // keeps a divided cell from appearing twice.
    for (const CTable* part = frame.getTable(); part; part = GetNextTablePart(*part)) {
        for (const CTableCell* cell : part->getCells()) {
            if (!cell->hasPrevPiece()) DumpFrame(document, *cell->getFrame(), dump);
        }
    }
    const CFrame* piece = &frame;  // of a divided cell, the one in which the text begins
    while (piece && !piece->getFirstLine()) piece = piece->getNextLinkedFrame();
    if (piece) DumpText(document, piece->getFirstLine(), dump);
    dump += "»";
}

TextFragment OneCell(int32_t code, CharKind kind, uint8_t subKind) {
    TextFragment fragment;
    fragment.cells.add(CTextChar::make(code, 0, kind, subKind));
    return fragment;
}

// The outermost frame decides, so a box inside a header counts as well.
bool IsInHeaderOrFooter(const CFrame& frame) {
    const FrameType outermost = getOutermostFrame(frame).m_nType;
    return outermost == FrameType::header || outermost == FrameType::footer;
}

// The later parts of a table.
bool IsMadeByLayout(const CFrame& frame) {
    if (const CTable* table = frame.getTable(); table && GetPrevTablePart(*table)) return true;
    const CFrame* holder = frame.m_pAnchorLine ? frame.m_pAnchorLine->getFrame() : nullptr;
    if (!holder) return false;
    if (holder->m_pCell) holder = holder->m_pCell->getTableFrame();
    return !(holder->getTable() && GetPrevTablePart(*holder->getTable())) && IsMadeByLayout(*holder);
}

}  // namespace

// Without `first` the text is shown from the beginning of the document. A caret behind "ab" in
// "abc" gives "ab|c", and a selection of the "b" gives "a[b]c".
std::string ShownText(CWpDocument& document, const CLine* first) {
    const CRange range = document.m_Caret->getRange();
    std::u16string text;
    for (const CLine* line = first ? first : getFirstLine(document); line; line = line->getNextLine()) {
        // Goes one step past the last character, because the caret can stand at the end of a line.
        // There is no character at that index, hence the test before SignOf.
        for (int32_t i = 0; i <= line->getCharCount(); ++i) {
            if (range.start.line == line && range.start.index == i)
                text += document.m_Caret->hasSelection() ? u'[' : u'|';
            if (range.end.line == line && range.end.index == i && document.m_Caret->hasSelection())
                text += u']';
            if (line->getChar(i)) text += SignOf(*line->getChar(i));
        }
    }
    if (text.ends_with(u'\n')) text.pop_back();
    return Utf16ToUtf8(text);
}

// The text comes first with all it leads to, then the list of frames, the headers and footers, the
// fields and the bookmarks. Sets are used where the order or the number of copies must not make
// two dumps differ.
std::string ModelDump(CWpDocument& document) {
    std::string dump;
    DumpText(document, getFirstLine(document), dump);
    std::set<int32_t> inlineFrames;  // they cover nothing, so their order does not matter
    int32_t copied = 0;
    for (const CFrame& frame : document.m_Frames) {
        // The cells of later parts are already written with the first part, so the number of parts
        // leaves no trace.
        if (IsMadeByLayout(frame)) continue;
        // The pages' copies of one lie at one place.
        if (IsInHeaderOrFooter(frame)) {
            // Copies that follow each other in the list share an order number, so a run of them is
            // written once.
            if (!frame.isInline() && std::exchange(copied, frame.m_nOrderId) != frame.m_nOrderId)
                dump += " copies of " + std::to_string(copied);
            continue;
        }
        if (frame.isInline() && frame.m_pAnchorLine)
            inlineFrames.insert(frame.getId());
        else
            dump += " frame " + std::to_string(frame.getId());
        // A frame with an anchor line is reached through its character in DumpText. One without
        // would be missing from the dump if it were not written here.
        if (!frame.m_pAnchorLine) DumpFrame(document, frame, dump);
    }
    for (const int32_t id : inlineFrames) dump += " inline " + std::to_string(id);
    std::set<std::string> furniture;  // copies of one are the same
    for (const auto& page : document.m_Pages) {
        // A page without a header or footer adds an empty text. Ten pages with the same header and
        // no footer thus give two entries.
        for (const CFrame* frame : {page->getHeaderFrame(), page->getFooterFrame()}) {
            std::string text;
            if (frame) DumpFrame(document, *frame, text);
            furniture.insert(text);
        }
    }
    for (const std::string& text : furniture) dump += "\nfurniture " + text;
    for (const auto& field : *document.m_FieldList) {
        const auto* link = dynamic_cast<const CHyperlink*>(field.get());
        dump += " field " + std::to_string(field->m_nId) + (link ? Utf16ToUtf8(link->m_strTarget) : "");
    }
    std::set<std::string> names;
    for (const auto& bookmark : *document.m_BookmarkList) names.insert(Utf16ToUtf8(bookmark->m_strName));
    for (const std::string& name : names) dump += " bookmark " + name;
    return dump;
}

// Makes a fragment of one reference cell that carries the text of its note. That text is built as
// number, `text` and paragraph mark, and must be complete before the fragment is moved into the
// document.
void AddNote(CWpDocument& document, NoteSubKind kind, std::u16string_view text) {
    TextFragment reference = OneCell(0, CharKind::note, kind);
    NoteText& note = reference.notes.emplace_back();
    note.text = OneCell(0, CharKind::note, kind == kFootnoteRef ? kFootnoteNumber : kEndnoteNumber);
    note.text.cells.append({text.data(), static_cast<int32_t>(text.size()), 0});
    note.text.cells.add({0, kParagraphMark});
    insertAtCaret(document, std::move(reference));
    // Clears the history, so that an undo in the test does not take back the preparation.
    document.m_Undo->clear(CUndoManager::Notice::none);
}

CTable& AddTable(CWpDocument& document, int32_t rows, int32_t columns) {
    const TrackedPlace place(document.m_Caret->getLocation());
    NewTableRequest request{.rows = rows, .columns = columns};
    CTable& table = *insertTableAt(document, place, request);
    // The layout runs before the table is handed out, so the caller gets one that already has its
    // place.
    layoutDocument(document);
    document.m_Undo->clear(CUndoManager::Notice::none);
    return table;
}

CFrame& AddTextBox(CWpDocument& document, std::u16string_view text) {
    // `box` stays valid after `made` is moved, because the frame itself stays where it is and just
    // its owner changes.
    std::unique_ptr<CFrame> made = createTextFrame(document, *document.m_Caret->getPage(), {0, 0, 1500, 700});
    CFrame& box = *made;
    box.m_nInlineMode = 1;
    box.getFirstLine()->m_Chars.insertAllAt(0, {text.data(), static_cast<int32_t>(text.size()), 0});
    // The code of an anchor character is the id of its frame, which is how the text finds the box.
    TextFragment anchor = OneCell(box.getId(), CharKind::anchor, 0);
    anchor.frames.push_back({std::move(made), {}});
    insertAtCaret(document, std::move(anchor));
    // The text was put into the first line directly, without an editing command, so the lines of
    // the box are set here.
    reflowFrameText(document, box);
    document.m_Undo->clear(CUndoManager::Notice::none);
    return box;
}

// The first "|" or "[" in `text` sets the caret or the start of the selection, and the first "]"
// its end; the marks are not inserted. "ab[cd]e" inserts "abcde" and selects from 2 to 4. Without
// marks the caret stands at the beginning.
EditedDocument::EditedDocument(std::string_view text) {
    initDocument(*this, DocumentType::docx, PageDefaults::always);
    m_nDocKind = DocumentKind::text;
    CPage& page = *m_Pages.getPage(1);
    page.m_Size = {4400, 3400};
    page.m_Setup.setMargins(page.m_Size, 200, 200, 200, 200);
    // The body frames must follow the new size and margins, which leave 4000 x 3000 for the text,
    // before the layout uses them.
    rebuildPageBodyFrames(page);
    layoutDocument(*this);
    m_CmdEngine->m_szView = {480, 800};
    m_CmdEngine->updatePages();
    m_CmdEngine->clampViewOrigin();

    std::u16string plain = Utf8ToUtf16(text);
    const auto take = [&](const char16_t* signs) {
        const size_t found = plain.find_first_of(signs);
        if (found != plain.npos) plain.erase(found, 1);
        return found == plain.npos ? -1 : static_cast<int32_t>(found);
    };
    // The opening mark has to go first, so that the index of "]" no longer counts it. In "ab[cd]e"
    // the "]" is then found at 4 and not at 5.
    const int32_t anchor = std::max(take(u"|["), 0);
    const int32_t end = take(u"]");
    insertText(*this, plain);
    // Without "]" `end` is -1, and the larger of the two makes an empty selection at the anchor.
    select(anchor, std::max(anchor, end));
    m_Undo->clear(CUndoManager::Notice::none);
}

CLocation EditedDocument::at(int32_t offset) { return rangeOfLength({getFirstLine(*this), 0}, offset).end; }

// The places are looked up again after editTextAt instead of being kept across it.
void EditedDocument::select(int32_t anchor, int32_t end) {
    editTextAt(*this, at(anchor));
    caret().select(at(anchor), at(end));
}

// A backspace deletes the character before the caret, and other keys go through typeChar one by
// one.
void EditedDocument::type(std::u16string_view keys) {
    for (char16_t key : keys) key == u'\b' ? deleteChar(*this, Side::before) : typeChar(*this, key);
}

}  // namespace kx
