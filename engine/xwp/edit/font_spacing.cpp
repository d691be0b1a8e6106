/*
 * The line spacing that paragraphs have from their file is adapted when an edit changes their
 * letters. The constructor measures each paragraph's largest visible letter and its natural line
 * height into m_before, so it must run before the edit; follow() measures again afterwards and
 * converts the file's spacing for the new letters. A paragraph whose attribute does not match the
 * file's spacing for an earlier measure is left alone. Without m_bCompatLayout nothing is
 * measured, and follow() returns at once.
 */
#include "engine/xwp/edit/font_spacing.h"

#include <algorithm>
#include <span>
#include <utility>

#include "engine/common/text/scripts.h"
#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/page.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/undo/format_records.h"

namespace kx {

namespace {

// As readers measure it: the letters that are seen, or the mark of an empty paragraph.
LineMeasure MeasureParagraph(const CWpDocument& document, const CLine& first) {
    const CCharAttr* largest = nullptr;
    const CCharAttr* mark = nullptr;
    FontScript script = FontScript::latin;
    // No attribute index yet, so the first letter is always looked up.
    int32_t previous = -1;
    for (const CLine* line = &first; line; line = line->m_bParaEnd ? nullptr : line->getNextLine()) {
        for (const CTextChar& cell : line->m_Chars) {
            if (!IsPlainTextCharacter(cell) || IsListLabelChar(cell)) continue;
            if (IsLineBreakChar(cell)) {
                // Its font counts only if the paragraph turns out to have no visible letter.
                mark = &document.getCharAttr(cell);
                continue;
            }
            // Must come before the shortcut below, as letters with the same attribute can differ
            // in script. One East Asian letter decides for the whole paragraph.
            if (UsesEastAsianFont(cell.code)) script = FontScript::eastAsian;
            // Runs of letters with one attribute are looked up once.
            if (std::exchange(previous, cell.attrIndex) == cell.attrIndex) continue;
            const CCharAttr& look = document.getCharAttr(cell);
            if (!look.hidden && (!largest || look.size > largest->size)) largest = &look;
        }
    }
    if (!largest) largest = mark;
    // Without a usable size the measure stays empty, and follow() passes over such a paragraph.
    if (!largest || largest->size <= 0) return {};
    return {largest->size, NaturalLineHeightPercent(document, *largest, script)};
}

// Whether the text divides paragraphs, or has another font, size or script than the letter in front of it.
bool ChangesParagraphs(const CLocation& place, const CTextCharArray& text) {
    const auto isLetter = [](const CTextChar& cell) {
        return IsPlainTextCharacter(cell) && !IsLineBreakChar(cell);
    };
    const CTextChar* before = place.getCharAround(Side::before);
    // A line break or an object in front has no look to compare with, so any letter of the text
    // then counts as a change.
    if (before && !isLetter(*before)) before = nullptr;
    return std::ranges::any_of(text, [&](const CTextChar& cell) {
        if (IsPlainTextCharacter(cell) && IsLineBreakChar(cell)) return true;
        return isLetter(cell) && (!before || before->attrIndex != cell.attrIndex ||
                                  UsesEastAsianFont(before->code) != UsesEastAsianFont(cell.code));
    });
}

// The paragraph's attribute with the spacing for its present letters; its own if it was not spaced as the
// file says, for any of the measures before.
int32_t SpacedFor(CWpDocument& document, const CLine& first, std::span<const LineMeasure> before,
                  const LineMeasure& after) {
    const CParaAttr& attr = document.m_ParaAttrPool.get(first.m_nParaAttr);
    const CPage* page = first.getPage();
    // The grid counts only for paragraphs that snap to it in a section; 0 stands for no grid.
    const int32_t pitch = attr.snapToGrid && page && page->m_pSection ? page->m_pSection->linePitch : 0;
    const FileLineSpacing inFile{static_cast<FileLineSpacing::Rule>(attr.importedSpacing.rule),
                                 attr.importedSpacing.value, pitch};
    const auto spacedFor = [&](const LineMeasure& measure) {
        CParaAttr spaced = attr;
        convertLineSpacing(inFile, measure, spaced);
        return spaced;
    };
    const auto isSpacedFor = [&](const LineMeasure& measure) {
        // The whole attribute is compared, so the spacing counts as the file's only if the
        // conversion gives exactly what the paragraph has now.
        return measure.fontSize > 0 && spacedFor(measure) == attr;
    };
    // If letters grow from 20 to 40 and the present attribute is what the file's spacing gives for
    // 20, the one for 40 replaces it. If the user has set another spacing, no earlier measure
    // matches and it stays.
    if (isSpacedFor(after) || std::ranges::none_of(before, isSpacedFor)) return first.m_nParaAttr;
    return document.m_ParaAttrPool.findOrAdd(spacedFor(after));
}

}  // namespace

FontSpacing::FontSpacing(CWpDocument& document, const CRange& range) : m_document(document) {
    if (!document.m_bCompatLayout) return;
    for (const CLine* first : getParagraphs(range)) m_before.push_back(MeasureParagraph(document, *first));
}

// An empty range leaves m_before empty, which spares ordinary typing the measuring and makes
// follow() do nothing.
FontSpacing::FontSpacing(CWpDocument& document, const CRange& range, const CTextCharArray& text)
    : FontSpacing(document, ChangesParagraphs(range.start, text) ? range : CRange()) {}

void FontSpacing::follow(const CRange& range) const {
    if (m_before.empty()) return;
    const std::vector<CLine*> paragraphs = getParagraphs(range);
    const std::span before(m_before);
    // With equal numbers each paragraph is compared with its own earlier measure. If one was
    // divided into two, both are checked against all earlier measures.
    const bool areSame = paragraphs.size() == m_before.size();
    std::vector<std::pair<CLine*, int32_t>> changed;
    for (size_t i = 0; i < paragraphs.size(); ++i) {
        CLine& first = *paragraphs[i];
        const LineMeasure now = MeasureParagraph(m_document, first);
        const bool isSpacedByFile = m_document.m_ParaAttrPool.get(first.m_nParaAttr).importedSpacing.present;
        if (!isSpacedByFile || now.fontSize == 0 || (areSame && now == m_before[i])) continue;
        const int32_t attr = SpacedFor(m_document, first, areSame ? before.subspan(i, 1) : before, now);
        if (attr != first.m_nParaAttr) changed.emplace_back(&first, attr);
    }
    if (changed.empty()) return;
    // The changes are collected first, so that the record is made before any head is applied. It
    // spans the first to the last changed paragraph, including unchanged ones between.
    recordParagraphs(m_document, UndoType::paraFormat, *changed.front().first, *changed.back().first);
    for (const auto& [first, attr] : changed) {
        ParagraphHead head(*first);
        head.paraAttr = attr;
        head.applyTo(*first);
    }
}

}  // namespace kx
