// A document built the way a reader builds one: all text in the first column, and nothing laid out. Its
// letters are 120 twips wide and its lines 200 high.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/page_columns.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/lookups.h"

namespace kx {

// A test sets look and para, adds paragraphs, marks, frames and tables, calls layOut and then
// reads pages and columns back as plain strings. The building methods return references to what
// they have added, so that a test can change details before the layout. They lay nothing out
// themselves: a paragraph stays one line, however long, until layOut breaks it.
class FlowDocument : public CWpDocument {
public:
    static constexpr int32_t kLetter = 120, kLine = 200, kMargin = 1000;
    using Texts = std::vector<std::u16string>;

    // The text area of a page holds so many letters and lines.
    explicit FlowDocument(int32_t letters = 20, int32_t lines = 10) {
        // Courier New gives all letters one width, so a line holds exactly the number asked for.
        // With the defaults the page is 20 * 120 + 2 * 1000 = 4400 twips wide and 10 * 200 + 2 *
        // 1000 = 4000 high. The column frames are made last, because they need the size and the
        // margins.
        m_bCompatLayout = true;
        m_FootnoteSettings.suffix = m_EndnoteSettings.suffix = RefString();
        look.fontIdFar = look.fontIdLatin = m_FontTable->addFontByName("Courier New");
        para.lineValue = 100;
        CPage& first = page(1);
        first.m_Size = {letters * kLetter + 2 * kMargin, lines * kLine + 2 * kMargin};
        first.m_Setup.setMargins(first.m_Size, kMargin, kMargin, kMargin, kMargin);
        makeColumnFrames(first);
    }

    // What is added next looks like these.
    CCharAttr look;
    // Both are looked up in the pools when something is added. A later change leaves the text that
    // is there already as it is.
    CParaAttr para;

    CPage& page(int32_t number) { return *m_Pages.getPage(number); }
    void layOut() { layoutDocument(*this); }
    // For the continuous view, with the width of the first page.
    void moveToEndlessPage() {
        // The lines are moved, not copied: the column of the first page gives up its list to that
        // of the endless page. Text has to be added before this call to be among them.
        CPage& endless = *m_AltPages.getPage(1);
        endless.m_Size = page(1).m_Size;
        endless.m_Size.height = 1683800;
        endless.m_Setup.setMargins(endless.m_Size, kMargin, kMargin, kMargin, kMargin);
        makeColumnFrames(endless)->setLineList(column().takeLineList());
        m_bContinuousView = true;
    }

    // ---- Building. Without a frame, at the end of the document's text.

    CTextCharArray cellsOf(std::u16string_view text) {
        return {text.data(), static_cast<int32_t>(text.size()), m_CharAttrPool.findOrAdd(look)};
    }
    // The paragraph mark is a cell of its own, so "ab" makes three cells and an empty text still
    // makes one. The one line is both the start and the end of its paragraph, as nothing has
    // broken it yet.
    std::unique_ptr<CLine> makeParagraph(std::u16string_view text) {
        auto line = std::make_unique<CLine>(cellsOf(std::u16string(text) + u'\n'));
        line->m_nParaAttr = m_ParaAttrPool.findOrAdd(para);
        line->m_bParaStart = line->m_bParaEnd = true;
        return line;
    }
    // The list of the frame takes the line over; the reference is for further changes.
    CLine& add(std::u16string_view text, CFrame* frame = nullptr) {
        return *(frame ? frame : findLastFrame(*this))->getLineList()->append(makeParagraph(text));
    }
    // Of one line each: "p1", "p2" and so on.
    void addFillers(int32_t count) {
        for (int32_t i = 1; i <= count; ++i) add(u"p" + Digits(i));
    }
    // The index counts cells, earlier marks included. A second mark behind one at 0 goes to 1. The
    // insertion shifts the cells behind it, so the anchors of the line have to be bound again.
    void insertMark(CLine& line, int32_t index, int32_t code, CharKind kind, uint8_t subKind) {
        line.m_Chars.insertAt(index, CTextChar::make(code, m_CharAttrPool.findOrAdd(look), kind, subKind));
        line.m_bNeedsLayout = true;
        rebindAnchors(*this, line);
    }

    // The document owns the frame from here on. The anchor finds it by its id, so the id must be
    // set before the call, as makeFrame does.
    CFrame& hang(std::unique_ptr<CFrame> frame, CLine& line, int32_t index) {
        CFrame& added = *m_Frames.append(std::move(frame));
        insertMark(line, index, added.getId(), CharKind::anchor, 0);
        return added;
    }
    // The frame belongs to the caller and is not part of the document until hang takes it.
    std::unique_ptr<CFrame> makeFrame(FrameType type, int32_t width = 0, int32_t height = 0) {
        auto frame = std::make_unique<CFrame>(type);
        frame->setId(newFrameId());
        frame->m_rcFrame = {0, 0, width, height};
        frame->createContent();
        return frame;
    }
    CFrame& addInline(CLine& line, int32_t index, int32_t width, int32_t height,
                      FrameType type = FrameType::rectangle) {
        CFrame& frame = hang(makeFrame(type, width, height), line, index);
        frame.m_nInlineMode = 1;
        return frame;
    }
    // The rectangle is measured from the column's left edge and the paragraph's top.
    CFrame& addFloating(CLine& line, int32_t index, const VxRect& rect, WrapMode wrap,
                        FrameType type = FrameType::rectangle, bool isPicture = false) {
        // The rectangle is split: its size goes to the frame and its corner to the position. {120,
        // 200, 360, 500} makes a frame of 240 by 300 at 120, 200.
        std::unique_ptr<CFrame> made = makeFrame(type, rect.right - rect.left, rect.bottom - rect.top);
        // This must come before hang, since the document keeps the very object it is given.
        if (isPicture) made = std::make_unique<CPictureFrame>(*made);
        CFrame& frame = hang(std::move(made), line, index);
        frame.m_nWrapMode = wrap;
        frame.m_nHorzRelative = HorzRelative::column;
        frame.m_nVertRelative = VertRelative::paragraph;
        frame.m_nPosX = rect.left;
        frame.m_nPosY = rect.top;
        return frame;
    }

    // Cells without margins or borders. One with the text "^" is merged with the cell above it.
    CTable& addTable(const std::vector<Texts>& rows, int32_t cellWidth, CFrame* frame = nullptr) {
        // The table hangs in an empty paragraph of its own, in front of the paragraph mark.
        CFrame& tableFrame = hang(createTableFrame(*this, nullptr), add(u"", frame), 0);
        tableFrame.m_nInlineMode = 1;
        CTable& table = *tableFrame.getTable();
        // Holds the latest real cell of each column, so that "^" can stretch it. A "^" in the
        // first row has no cell to stretch and is not allowed, and no row may have more texts than
        // the first.
        std::vector<CTableCell*> above(rows.front().size());
        for (int32_t y = 0; const Texts& texts : rows) {
            CTableRow& row = *table.append(std::make_unique<CTableRow>());
            for (int32_t i = 0; i < std::ssize(texts); ++i) {
                if (texts[i] != u"^") {
                    // The cell begins with no height and gets its bottom below. A cell with two
                    // "^" under it ends at 10, then 20, then 30.
                    const VxRect rect{i * cellWidth, y, (i + 1) * cellWidth, y};
                    above[i] =
                        row.appendCell(std::make_unique<CTableCell>(createCellFrame(*this, nullptr, rect)));
                    above[i]->getFrame()->m_rcTextInset = {};
                    above[i]->m_Borders = {{.width = 1}, {.width = 1}, {.width = 1}, {.width = 1}};
                    add(texts[i], above[i]->getFrame());
                }
                above[i]->setBottom(y + 10);
            }
            y += 10;
        }
        // Comes after the last row, when the cells have their final bottoms.
        table.fitFrameToCells();
        return table;
    }

    // Add them in the order of the text.
    void addFootnote(CLine& line, int32_t index, std::u16string_view text) {
        // The mark in the text and the number in the note carry the same value, one more than the
        // notes so far. The note is built in a loose list and gets its mark there, before the
        // document takes it over.
        const int32_t number = m_FootnoteSettings.noteCount + 1;
        insertMark(line, index, number, CharKind::note, kFootnoteRef);
        CLineList lines;
        CLine& note = *lines.append(makeParagraph(text));
        note.m_nNoteId = number;
        insertMark(note, 0, number, CharKind::note, kFootnoteNumber);
        appendFootnoteText(*this, lines);
    }

    // With the format of the first page.
    CSectionBreak& beginSection(CLine& line, BreakKind kind = BreakKind::page, int32_t columns = 1) {
        // The section starts from the size of the first page, with margins of 1000 and a gap of
        // two letters, 240 twips, between columns. The reference lets a test change what it needs.
        line.m_pSection = std::make_shared<CSectionBreak>();
        CSectionBreak& section = *line.m_pSection;
        section.pageSize = page(1).m_Size;
        section.marginLeft = section.marginTop = section.marginRight = section.marginBottom = kMargin;
        section.headerDistance = section.footerDistance = kMargin / 2;
        section.kind = kind;
        section.columnCount = columns;
        section.columnGap = 2 * kLetter;
        return section;
    }
    // A '#' in its text is the page's number.
    std::shared_ptr<CFrame> makeFurniture(FrameType type, std::u16string_view text) {
        // The frame is not added to the frames of the document; the pointer that comes back is its
        // only owner. The '#' keeps its code and only gets the sub-kind of a page number.
        std::shared_ptr<CFrame> frame = makeFrame(type);
        for (CTextChar& cell : add(text, frame.get()).m_Chars) {
            if (cell.code == '#') cell.setSubKind(kPageNumberText);
        }
        return frame;
    }

    // ---- Looking

    static std::u16string Digits(int32_t number) {
        const std::string digits = std::to_string(number);
        return {digits.begin(), digits.end()};
    }
    // Without its paragraph mark; '*' for a note's mark, '@' for an anchor.
    static std::u16string TextOf(const CLine& line) {
        // The code of a note's mark or an anchor is a number or an id, not a letter, so a sign
        // stands in for it. "ab" with a note behind the a reads "a*b".
        std::u16string text;
        for (const CTextChar& cell : line.m_Chars) {
            if (cell.getKind() == CharKind::note) text += u'*';
            if (cell.getKind() == CharKind::anchor) text += u'@';
            if (IsPlainTextCharacter(cell) && !IsLineBreakChar(cell))
                text += static_cast<char16_t>(cell.code);
        }
        return text;
    }
    // Without a frame the result is empty.
    static Texts LinesOf(const CFrame* frame) {
        Texts texts;
        for (const CLine* line = frame ? frame->getFirstLine() : nullptr; line;
             line = line->getNextInList()) {
            texts.push_back(TextOf(*line));
        }
        return texts;
    }
    // Pages count from one and columns from zero. A column that the page does not have must not be
    // asked for.
    CFrame& column(int32_t pageNumber = 1, int32_t index = 0) {
        return *std::next(page(pageNumber).m_pColumns->begin(), index);
    }
    Texts linesOn(int32_t pageNumber, int32_t columnIndex = 0) {
        return LinesOf(&column(pageNumber, columnIndex));
    }
    // The first line of every page.
    Texts pageStarts() {
        // A page without text gives an empty string, so the number of entries is the number of
        // pages and entry 0 is page 1.
        Texts texts;
        for (const auto& at : m_Pages)
            texts.push_back(at->getFirstLine() ? TextOf(*at->getFirstLine()) : u"");
        return texts;
    }
    CLine& line(int32_t number, int32_t pageNumber = 1) {
        return *column(pageNumber).getLineList()->getNth(number);
    }
};

}  // namespace kx
