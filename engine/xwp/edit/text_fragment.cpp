/*
 * Carries paragraph properties from line to line and answers questions about a fragment's cells. A
 * head is read from a paragraph's first line, may be turned into the head of a paragraph that
 * follows it, and is then written to the lines of another paragraph up to its end.
 */
#include "engine/xwp/edit/text_fragment.h"

#include <algorithm>
#include <utility>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/field_list.h"

namespace kx {

ParagraphHead::ParagraphHead(const CLine& firstLine)
    : paraAttr(firstLine.m_nParaAttr),
      styleId(firstLine.m_nStyleId),
      bulletId(firstLine.m_nBulletId),
      outlineOrder(firstLine.m_nOutlineOrder),
      level(firstLine.m_nLevel),
      restartsNumbering(firstLine.m_bRestartsNumbering),
      section(firstLine.m_pSection),
      isSectionApplied(firstLine.m_bSectionApplied) {}

ParagraphHead ParagraphHead::continued(CWpDocument& document) const {
    ParagraphHead next = *this;
    // `attr` is a copy, and findOrAdd gives the index of an entry that matches it, so paragraphs
    // that share the old index keep their page break.
    CParaAttr attr = document.m_ParaAttrPool.get(paraAttr);
    attr.pageBreakBefore = false;
    next.paraAttr = document.m_ParaAttrPool.findOrAdd(attr);
    next.takeSectionOf({});
    next.restartsNumbering = false;
    return next;
}

void ParagraphHead::takeSectionOf(const ParagraphHead& other) {
    section = other.section;
    isSectionApplied = other.isSectionApplied;
}

CLine& ParagraphHead::applyTo(CLine& firstLine) const {
    for (CLine* line = &firstLine;; line = line->getNextLine()) {
        const bool isFirst = line == &firstLine;
        // Only four bits of the level are stored, so the comparison masks it, too: level 17 leaves
        // a line that holds 1 unchanged.
        if (line->m_nParaAttr != paraAttr || line->m_nBulletId != bulletId || line->m_nLevel != (level & 15))
            line->m_bNeedsLayout = true;
        line->m_nParaAttr = paraAttr;
        line->m_nStyleId = styleId;
        line->m_nBulletId = bulletId;
        line->m_nOutlineOrder = outlineOrder;
        line->m_nLevel = level & 15;
        // Lines that began a paragraph before a join lose their restart and their section here.
        line->m_bRestartsNumbering = isFirst && restartsNumbering;
        line->m_bSectionApplied = isFirst && isSectionApplied;
        line->m_pSection = isFirst ? section : nullptr;
        if (line->m_bParaEnd || !line->getNextLine()) return *line;
    }
}

// Defined here because the header only declares CFrame and CField, and unique_ptr needs the full
// types to delete them.
TextFragment::TextFragment() = default;
TextFragment::TextFragment(CTextCharArray text) : cells(std::move(text)) {}
TextFragment::~TextFragment() = default;
TextFragment::TextFragment(TextFragment&&) noexcept = default;
TextFragment& TextFragment::operator=(TextFragment&&) noexcept = default;

bool TextFragment::hasParagraphMark() const { return std::ranges::any_of(cells, IsLineBreakChar); }

bool TextFragment::isTable(const CTextChar& cell) const {
    // Frames of a cut fragment have left the document's list, so they are looked up by id among
    // those that the fragment holds.
    return cell.getKind() == CharKind::anchor && std::ranges::any_of(frames, [&](const HeldFrame& held) {
               return held.frame->getId() == cell.code && held.frame->isInline() && held.frame->getTable();
           });
}

}  // namespace kx
