/*
 * Keeps fill, text color and bold type of cells in step with the kind of row they are in when a
 * table changes. The constructor records the kind of each cell and the usual look of each kind, so
 * it has to run before the change. Afterwards restore() compares the recorded kinds with those of
 * the new places, while adopt() fits in copied cells, whose earlier looks the caller supplies.
 * Both change cells through Exchange(), which touches only what still has the earlier look.
 */
#include "engine/xwp/cells/row_looks.h"

#include <algorithm>
#include <iterator>

#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"

namespace kx {

namespace {

void SetFill(CFrame& cell, const CFillAttr& fill) {
    // The shading is given just a color, so the complete fill, with its opacity, is put in after
    // it.
    setCellShading(cell, fill.isVisible() ? fill.color : kNoColor);
    if (fill.isVisible()) cell.m_pShapeAttr->m_Fill = fill;
}

RowLook LookOf(const CWpDocument& document, const CTableCell& cell) {
    const CPresetShape* shape = cell.getFrame()->m_pShapeAttr.get();
    // The first letter stands for the text of the whole cell. A cell without one counts as having
    // the default attributes.
    const CLine* line = cell.getFrame()->getFirstLine();
    const CTextChar* letter = line ? line->m_Chars.getAt(0) : nullptr;
    const CCharAttr text = letter ? document.getCharAttr(*letter) : CCharAttr();
    return {shape && shape->m_Fill.isVisible() ? shape->m_Fill : CFillAttr(), text.textColor,
            (text.effects & kBold) != 0};
}

// Formats that the cell has of its own stay.
void Exchange(CWpDocument& document, const CTableCell& cell, const RowLook& before, const RowLook& now) {
    if (LookOf(document, cell).hasFillOf(before)) SetFill(*cell.getFrame(), now.fill);
    // Without a difference in the text, the letters need no pass and the lines no new layout.
    if (before.textColor == now.textColor && before.isBold == now.isBold) return;
    for (CLine* line = cell.getFrame()->getFirstLine(); line; line = line->getNextInList()) {
        for (CTextChar& letter : line->m_Chars) {
            CCharAttr attr = document.getCharAttr(letter);
            // Color and bold type are judged separately, letter by letter. If a bold white look
            // gives way to a plain black one, a bold red letter stays red but is no longer bold.
            if (attr.textColor == before.textColor) attr.textColor = now.textColor;
            if (((attr.effects & kBold) != 0) == before.isBold)
                attr.effects = static_cast<uint16_t>((attr.effects & ~kBold) | (now.isBold ? kBold : 0));
            // Letters refer to attributes in a pool by index, so a changed set is looked up or
            // added there, and other letters with the old index are unaffected.
            letter.attrIndex = document.m_CharAttrPool.findOrAdd(attr);
        }
        line->m_bNeedsLayout = true;
    }
}

}  // namespace

RowLook RowLooks::LookIn(const CTableStyle& preset, RowKind kind) {
    const auto& own = kind == header      ? preset.headerRow
                      : kind == firstCell ? preset.firstColumn
                      : kind == evenRow   ? preset.evenBands
                                          : preset.oddBands;
    // A part of its own replaces that for the whole table altogether: what it leaves unset is not
    // looked up there, but keeps the default of RowLook.
    const CTableStylePart& part = own ? *own : preset.whole;
    RowLook look;
    if (part.fill != kNoColor) look.fill.setColor(part.fill);
    if (part.text.mask & kMaskTextColor) look.textColor = part.text.attr.textColor;
    look.isBold = (part.text.mask & kMaskBold) && (part.text.attr.effects & kBold);
    return look;
}

RowLooks::RowLooks(CWpDocument& document, const CTable& table, const std::vector<GridCell>& cells)
    : m_plain{.textColor = document.m_bSlides ? NewTextColorOn(document, table.getFrame().m_pPage) : 0},
      m_styled(StyledRows::fromStyleId(table.m_nStyleId)) {
    // m_kinds stays empty here, by which restore() knows that it has nothing to do and adopt()
    // that m_plain applies.
    if (!m_styled.isBanded && !m_styled.hasHeader && !m_styled.hasTotal) return;
    const CTableStyle* preset = FindTableStyle(table.m_nStyleId);
    m_hasFirstColumn = preset && preset->firstColumn;
    const std::map<int32_t, RowKind> kinds = findKinds(cells);
    std::array<std::vector<RowLook>, kKinds> looks;
    for (const auto& [cell, rect] : cells) {
        const RowKind kind = m_kinds[cell] = kindOf(kinds.at(rect.top), rect.left == 0);
        // The first column often has a look of its own.
        if (rect.left > 0 || kind == firstCell || cell->getRow()->getCellCount() == 1)
            looks[kind].push_back(LookOf(document, *cell));
    }
    for (size_t kind = 0; kind < kKinds; ++kind) {
        const std::vector<RowLook>& all = looks[kind];
        // If two looks are equally frequent, a cell without a fill is more likely to be the exception.
        const auto usual = std::ranges::max_element(all, {}, [&](const RowLook& look) {
            // The count decides first, then the fill: of two looks found once each, the one with a
            // visible fill wins.
            return std::pair(std::ranges::count(all, look), look.fill.isVisible());
        });
        // A kind that no cell showed takes its look from the preset. Without a preset it has none,
        // and users of m_looks must allow for that.
        if (usual != all.end())
            m_looks[kind] = *usual;
        else if (preset)
            m_looks[kind] = LookIn(*preset, RowKind(kind));
    }
}

RowLook RowLooks::lookOf(const CTableCell& cell) const {
    const auto kind = m_kinds.find(&cell);
    return kind == m_kinds.end() ? m_plain : m_looks[kind->second].value_or(m_plain);
}

void RowLooks::addCopy(const CTableCell& cell, const CTableCell& model) {
    // The copy counts as having been where its model was, so that restore() changes it like a cell
    // that has moved from there.
    if (const auto kind = m_kinds.find(&model); kind != m_kinds.end()) m_kinds[&cell] = RowKind(kind->second);
}

std::map<int32_t, RowLooks::RowKind> RowLooks::findKinds(const std::vector<GridCell>& cells) const {
    std::map<int32_t, RowKind> kinds;
    for (const GridCell& at : cells) kinds[at.rect.top] = oddRow;
    if (m_styled.hasTotal && !kinds.empty()) std::prev(kinds.end())->second = total;
    // Set after the total, so that a single row which could be both is the header.
    if (m_styled.hasHeader && !kinds.empty()) kinds.begin()->second = header;
    bool isOdd = true;
    for (auto& [top, kind] : kinds) {
        if (kind != oddRow) continue;
        if (!isOdd) kind = evenRow;
        // Without bands isOdd stays true and all body rows are oddRow. With bands, a header and a
        // total, five rows become header, oddRow, evenRow, oddRow, total.
        isOdd = !isOdd || !m_styled.isBanded;
    }
    return kinds;
}

void RowLooks::restore(CWpDocument& document, const std::vector<GridCell>& cells) const {
    if (m_kinds.empty()) return;
    const std::map<int32_t, RowKind> kinds = findKinds(cells);
    for (const auto& [cell, rect] : cells) {
        const auto kind = m_kinds.find(cell);
        // Cells that are neither from the time of the constructor nor known through addCopy() are
        // left alone.
        if (kind == m_kinds.end()) continue;
        // Columns that come or go leave the looks of the others.
        const bool isBody = kind->second == oddRow || kind->second == evenRow;
        // A body cell keeps its recorded answer to whether it is a first cell, even if its column
        // has moved. For other cells the present column decides.
        const RowKind present =
            kindOf(kinds.at(rect.top), kind->second == firstCell || (!isBody && rect.left == 0));
        if (kind->second == present) continue;
        const std::optional<RowLook>&before = m_looks[kind->second], &now = m_looks[present];
        if (before && now) Exchange(document, *cell, *before, *now);
    }
}

bool RowLooks::adopt(CWpDocument& document, const std::vector<GridCell>& cells,
                     const std::unordered_map<int32_t, Copy>& copies) const {
    // The kinds depend on the top and bottom rows and on the count between them, so cells must be
    // those of the whole table, not just the copies.
    const std::map<int32_t, RowKind> kinds = findKinds(cells);
    bool isChanged = false;
    for (const auto& [cell, rect] : cells) {
        const auto copy = copies.find(GetCellId(*cell));
        if (copy == copies.end()) continue;
        const auto& [before, isWhole] = copy->second;
        // A kind without a known look leaves the copy as it was.
        RowLook now =
            m_kinds.empty() ? m_plain : m_looks[kindOf(kinds.at(rect.top), rect.left == 0)].value_or(before);
        // Such a copy keeps its fill, and only its text is adapted.
        if (!isWhole) now.fill = before.fill;
        if (before == now) continue;
        Exchange(document, *cell, before, now);
        isChanged = true;
    }
    return isChanged;
}

}  // namespace kx
