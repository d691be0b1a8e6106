#include "engine/note/writer/line_writer.h"

#include <algorithm>

#include "engine/common/text/characters.h"
#include "engine/common/text/utf8.h"
#include "engine/note/format/exact_values.h"
#include "engine/note/writer/object_writer.h"
#include "engine/note/writer/table_writer.h"
#include "engine/office/word/file_marks.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"

namespace kx::note {

namespace {

using Cells = std::span<const CTextChar>;

// How many cells from the first on are text that XML allows, with the same attributes.
size_t CountText(Cells cells) {
    size_t count = 0;
    const auto unitAt = [&](size_t i) {
        return i < cells.size() && cells[i].withCode(0) == cells[0].withCode(0)
                   ? static_cast<char16_t>(cells[i].code)
                   : u'\0';
    };
    for (;;) {
        const char16_t unit = unitAt(count);
        const bool isPair = IsHighSurrogate(unit) && IsLowSurrogate(unitAt(count + 1));
        if (!isPair && (unit < ' ' || unit >= 0xFFFE || IsHighSurrogate(unit) || IsLowSurrogate(unit)))
            return count;
        count += isPair ? 2 : 1;
    }
}

// Null for other cells, and for the later parts of a divided table, which is written completely at its first
// part.
CFrame* FrameAt(const CWpDocument& document, const CTextChar& cell) {
    CFrame* frame = cell.getAnchoredFrame(&document);
    return frame && frame->getTable() && GetPrevTablePart(*frame->getTable()) ? nullptr : frame;
}

class LineWriter {
public:
    LineWriter(TvkWriteContext& context, const WritePlace& place, XmlElementNode& element)
        : m_context(context), m_place(place), m_element(element) {}

    void writeFormat(const CLine& line) {
        CLine known;
        if (line.m_nParaAttr >= 0 || line.m_nBulletId != 0) {
            const int32_t format = m_context.styles.paraAttrs.numberOf(line.m_nParaAttr);
            m_element.addAttribute("tv:sStyle", "Style" + std::to_string(line.m_nStyleId))
                .addAttribute("tv:pStyle", "Para" + std::to_string(format));
        }
        if (line.m_nBulletId != 0) {
            m_context.package.require(kNumberingPart);
            m_element.addIntAttribute("tv:bulletID", line.m_nBulletId)
                .addIntAttribute("tv:bulletItem", known.m_nLevel = line.m_nLevel)
                .addIntAttribute("tv:outlineOrder", known.m_nOutlineOrder = line.m_nOutlineOrder);
        }
        WriteFields(m_element, line, known);
        if (line.m_pSection) m_context.writeSection(m_element, *line.m_pSection);
    }

    // Returns how many cells it has written.
    size_t writeNext(Cells cells) {
        const CTextChar& cell = cells.front();
        if (IsPlainTextCharacter(cell)) {
            if (const size_t count = CountText(cells)) return writeText(cells, count);
            writeControl(cell);
        } else if (cell.getKind() == CharKind::anchor) {
            writeAnchor(cell);
        } else if (cell.getKind() == CharKind::note) {
            writeNoteMark(cell);
        } else {
            writeMark(cell);
        }
        return 1;
    }

private:
    XmlElementNode& withLook(XmlElementNode& element, const CTextChar& cell) {
        return element.addIntAttribute("tv:rStyle", m_context.styles.charAttrs.numberOf(cell.withCode(0)));
    }
    XmlElementNode& startRun(const CTextChar& cell) {
        return withLook(m_element.addChildElement("tv:r"), cell);
    }

    // An ordinary list label, which is followed by a tab, is written as an element of its own.
    size_t writeText(Cells cells, size_t count) {
        std::u16string text;
        for (const CTextChar& cell : cells.first(count)) text += static_cast<char16_t>(cell.code);
        const bool isLabel = cells[0].getKind() == CharKind::text && cells[0].getSubKind() == kListLabel &&
                             count < cells.size() && cells[count] == cells[0].withCode('\t');
        XmlElementNode& element = startRun(cells[0]).addChildElement(isLabel ? "tv:bulletText" : "tv:t");
        if (std::ranges::any_of(text, IsSpaceUnit)) element.addAttribute("xml:space", "preserve");
        element.addText(std::u16string_view(text));
        return count + isLabel;
    }

    void writeControl(const CTextChar& cell) {
        XmlElementNode& run = startRun(cell);
        const char* breakType = IsPageBreakChar(cell)     ? "page"
                                : IsColumnBreakChar(cell) ? "column"
                                : cell.code == kLineBreak ? "textWrapping"
                                                          : nullptr;
        if (breakType) {
            run.addChildElement("tv:br").addAttribute("tv:type", breakType);
        } else if (cell.code == kParagraphMark || cell.code == '\t') {
            run.addChildElement(cell.code == '\t' ? "tv:tab" : "tv:paraend");
        } else {
            AddValue(run, "tv:char", cell.code);
        }
    }

    void writeAnchor(const CTextChar& cell) {
        CFrame* frame = FrameAt(m_context.document, cell);
        if (!frame) return;
        XmlElementNode& run = startRun(cell);
        if (frame->getTable()) {
            run.addChildElement("tv:tableAnchor").addIntAttribute("tv:id", getLastingId(*frame));
        } else {
            writeNoteObject(m_context, m_place, run, *frame);
        }
    }

    void writeNoteMark(const CTextChar& cell) {
        const uint8_t kind = cell.getSubKind();
        const std::string name = kind & (kFootnoteRef | kFootnoteNumber) ? "tv:footnote" : "tv:endnote";
        if (kind & (kFootnoteRef | kEndnoteRef)) {
            startRun(cell).addChildElement(name + "Reference").addIntAttribute("tv:id", cell.code);
        } else {
            startRun(cell).addChildElement(name + "Ref");
        }
    }

    void writeMark(const CTextChar& cell) {
        static_assert(int{kBookmarkStart} == kFieldStart && int{kBookmarkEnd} == kFieldEnd);
        const bool isField = cell.getKind() == CharKind::field;
        const bool isOfOtherFile = !isField && word::FileMarks::isId(cell.code);
        if (isOfOtherFile || !(cell.getSubKind() & (kFieldStart | kFieldEnd))) return;
        const std::string name = std::string(isField ? "tv:field" : "tv:bookmark") +
                                 (cell.getSubKind() & kFieldStart ? "Start" : "End");
        if (isField)
            m_context.useField(cell.code);
        else
            m_context.package.require(kBookmarkPart);
        withLook(m_element.addChildElement(name).addIntAttribute("tv:id", cell.code), cell);
    }

    TvkWriteContext& m_context;
    const WritePlace& m_place;
    XmlElementNode& m_element;
};

}  // namespace

void writeLine(TvkWriteContext& context, const WritePlace& place, XmlElementNode& parent, const CLine& line) {
    bool hasContent = false;
    for (const CTextChar& cell : line.m_Chars) {
        CFrame* frame = FrameAt(context.document, cell);
        if (frame && frame->getTable()) writeTable(context, place, parent, *frame);
        hasContent |= frame || cell.getKind() != CharKind::anchor;
    }
    if (!hasContent) return;

    LineWriter writer(context, place, parent.addChildElement("tv:l"));
    writer.writeFormat(line);
    for (Cells cells(line.m_Chars.begin(), line.m_Chars.end()); !cells.empty();)
        cells = cells.subspan(writer.writeNext(cells));
}

void WriteText(TvkWriteContext& context, const WritePlace& place, XmlElementNode& parent,
               const CFrame& frame) {
    for (const CFrame* piece = &frame; piece;
         piece = piece->m_pCell ? piece->getNextLinkedFrame() : nullptr) {
        if (!piece->getLineList()) continue;
        for (const CLine& line : *piece->getLineList()) writeLine(context, place, parent, line);
    }
}

}  // namespace kx::note
