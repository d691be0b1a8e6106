/*
 * Carries cells from one sheet to another, together with the formats, fonts, colours and names
 * they use. `copyCell` maps the format first, then handles a formula, stored formula text or rich
 * text, and corrects dates last, which needs the mapped format. `mapNames` and `mapName` call each
 * other to follow names within definitions, and collect in `newNames` those that the target lacks;
 * an empty definition there marks a name that cannot be used. Within one workbook indexes stay as
 * they are and only positions change.
 */
#include "engine/sheet/model/edit_context.h"

#include "engine/sheet/formula/reference_change.h"
#include "engine/sheet/model/cells/stored_formula.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {

namespace {

// The block, moved by the distance between the two cells.
xlsCellRange Moved(xlsCellRange block, CellPosition from, CellPosition to) {
    block.offset(to.row - from.row, to.col - from.col);
    block.clamp();
    return block;
}

// A date stays the same in a workbook that counts the days from another year.
void KeepDate(xlsCell& cell, const xlsWorkbook& source, const xlsWorkbook& target) {
    // The number grows by the difference of the offsets: with 1462 for the source and 0 for the
    // target, 1 becomes 1463.
    const int32_t days = DayOffset(source.dateSystem) - DayOffset(target.dateSystem);
    if (days != 0 && cell.value().isNumber() &&
        target.getNumFormatOfXF(target.getXF(cell.getXFIndex())).hasDate())
        cell.setResult(cell.value().getValue() + days);
}

}  // namespace

bool xlsEditContext::needsMapping() const { return &m_source.workbook() != &m_target.workbook(); }

ColorValue xlsEditContext::mapColor(ColorValue color) {
    if (!needsMapping() || IsExplicitColor(color) || color <= kAutomaticBackground) return color;
    uint32_t rgb = m_source.workbook().palette.getColor(color);
    xlsPalette& palette = m_target.workbook().palette;
    // A standard index is kept only if it stands for the same colour in the target. Otherwise the
    // RGB value is found or added there, and the index may differ.
    return IsStandardColor(color) && palette.getColor(color) == rgb ? color : palette.findOrAppend(rgb);
}

uint16_t xlsEditContext::mapFont(uint16_t index) {
    if (!needsMapping()) return index;
    xlsFont font = m_source.workbook().fonts[index];
    font.color = mapColor(font.color);
    return m_target.workbook().addFont(font);
}

XFIndex xlsEditContext::mapXF(XFIndex index) {
    if (!needsMapping()) return index;
    // Each format is converted once per context; later cells take the index from the map.
    if (auto known = m_formats.find(index); known != m_formats.end()) return known->second;
    const xlsWorkbook& from = m_source.workbook();
    xlsWorkbook& to = m_target.workbook();
    xlsXF xf = from.getXF(index);

    xlsFill fill = from.getFillOfXF(xf);
    xlsBorder border = from.getBorderOfXF(xf);
    // These colours can be indexes into the source's palette, so they are mapped before fill and
    // border enter the target's pools.
    for (ColorValue* color : {&fill.firstColor, &fill.secondColor, &border.left.color, &border.top.color,
                              &border.right.color, &border.bottom.color, &border.diagonal.color}) {
        *color = mapColor(*color);
    }
    xlsValidationRule rule = from.getValidationRuleOfXF(xf);
    if (rule.formula) rule.formula = mapFormula(rule.formula, {});

    xf.font = mapFont(xf.font);
    xf.fill = to.addFill(fill);
    xf.border = to.addBorder(border);
    xf.numberFormat = to.addNumFormat(from.getNumFormatOfXF(xf));
    // The rule is dropped if it has no formula or `mapFormula` could not convert it.
    xf.validationRule = rule.formula ? static_cast<uint16_t>(to.validationRules.findOrAdd(rule)) : 0;
    // The parent is an index among the source's formats and would mean another format in the
    // target, so cells get 0 instead.
    xf.parentStyle = xf.isStyle ? xlsXF::kNoParent : 0;
    return m_formats[index] = to.addXF(xf);
}

// Cells of other sheets do not come along: the same address there has other contents, or none.
static bool RefersBeyond(const xlsSheet& sheet, std::u16string_view definition) {
    bool isBeyond = false;
    RewriteReferences(definition, [&](const TextReference& reference) {
        isBeyond |= reference.isElsewhere || reference.sheet != sheet.name().view();
    });
    return isBeyond;
}

// Formulas are converted by way of their text. Printing and parsing for the same position keeps relative
// references.
FormulaPtr xlsEditContext::mapFormula(const FormulaPtr& formula, CellPosition from) {
    if (!needsMapping()) return formula;
    const auto namesTable = [](const xlsFormulaToken& token) {
        return token.reference() && token.reference()->table.table != 0;
    };
    if (std::ranges::any_of(formula->tokens(), namesTable)) return nullptr;
    // An array formula is printed and parsed from the first cell of its block, whichever of its
    // cells is copied.
    if (formula->isArray()) from = formula->arrayBlock()->topLeft();
    RefString text =
        formulaToText(*formula, FormulaSite(const_cast<xlsSheet&>(m_source), from.row, from.col));
    // This has to come before parsing, because it adds the names that the target lacks.
    if (!mapNames(text.view())) return nullptr;
    return parseFormulaText(text.view(), FormulaSite(m_target, from.row, from.col),
                            {.kind = formula->isArray() ? FormulaKind::Array : FormulaKind::Cell,
                             .arrayBlock = formula->arrayBlock()});
}

bool xlsEditContext::mapNames(std::u16string_view formula) {
    bool areThere = true;
    // A word that the source does not know as a name is no obstacle. After the first failure no
    // more names are added.
    ForEachNameIn(formula, [&](std::u16string_view word) {
        const xlsDefinedName* name = m_source.workbook().findName(word, &m_source);
        areThere = areThere && (!name || mapName(*name));
    });
    return areThere;
}

bool xlsEditContext::mapName(const xlsDefinedName& name) {
    xlsWorkbook& workbook = m_target.workbook();
    xlsDefinedName* there = workbook.findName(name.getNameText().view(), &m_target);
    // A definition that the target already has wins, even if it differs from that of the source.
    if (there && !there->getFormulaText().isEmpty()) return true;
    const auto known = std::ranges::find(newNames, there, &NewName::name);
    // The name was met before in this context. Its definition is empty if it failed, and also
    // while it is still being worked on, so a name defined by way of itself is refused instead of
    // recursing without end.
    if (there && known != newNames.end()) return !known->definition.isEmpty();

    if (!there) (there = &workbook.appendName())->setNameText(name.getNameText());
    // An index, not a reference, since the calls below can add entries and so move the vector.
    const size_t index = newNames.size();
    newNames.push_back({there});  // before the names in its definition, which may be the same
    NewName added{there, name.getFormulaText(false), m_source.name()};
    // On failure the entry stays in the list with its empty definition, so later formulas with
    // this name are refused too.
    if (!mapNames(added.definition.view()) || RefersBeyond(m_source, added.definition.view()) ||
        !parseFormulaText(added.definitionOn(m_target, {}).view(), FormulaSite(workbook),
                          {.kind = FormulaKind::Reference}))
        return false;
    newNames[index] = std::move(added);
    return true;
}

RefString xlsEditContext::NewName::definitionOn(const xlsSheet& sheet, CellPosition shift) const {
    return RewriteReferences(definition.view(), [&](TextReference& reference) {
        // References to other sheets stay as they are. With a shift of 3 rows and no columns, B2
        // on the source sheet becomes B5 on `sheet`.
        if (reference.isElsewhere || reference.sheet != source.view()) return;
        reference.sheet = sheet.name().view();
        reference.cells.range.offset(shift.row, shift.col);
    });
}

xlsCell xlsEditContext::copyCell(const xlsCell& cell, CellPosition from, CellPosition to) {
    xlsCell copy = cell;
    copy.setXFIndex(mapXF(cell.getXFIndex()));
    if (cell.hasFormula()) {
        FormulaPtr formula = mapFormula(cell.formula(), from);
        if (formula && from != to) formula = CopyOfFormula(formula, from, to);
        // The block of an array formula is in absolute positions and has to move by the same
        // distance as the cell.
        if (formula && formula->isArray() && from != to)
            formula = formula->withArrayBlock(Moved(*formula->arrayBlock(), from, to));
        // If the formula could not be converted it is null here; the value remains, and the date
        // correction below then applies to it.
        copy.setFormula(std::move(formula));
    } else if (const StoredFormula* stored = cell.storedFormula();
               stored && needsMapping() &&
               (stored->text.view().find_first_of(u"![") != stored->text.view().npos ||
                !mapNames(stored->text.view()))) {
        // Between workbooks, stored text with "!" or "[", or with a name that the target cannot
        // get, is given up for the value.
        copy.setValue(cell.value());
    } else if (stored) {
        m_target.workbook().hasStoredArrays |= stored->arrayBlock && !stored->arrayBlock->isSingleCell();
        copy.setStoredFormula(
            {OffsetFormulaText(stored->text.view(), to.row - from.row, to.col - from.col),
             stored->arrayBlock ? std::optional(Moved(*stored->arrayBlock, from, to)) : std::nullopt});
    } else if (needsMapping() && !cell.richRuns().empty()) {
        // A copy of the runs, because they are shared and constant, while their fonts need indexes
        // of the target.
        std::vector<RichRun> runs = *cell.sharedRichRuns();
        for (RichRun& run : runs) run.font = mapFont(run.font);
        copy.setRichText(cell.value().getText(),
                         std::make_shared<const std::vector<RichRun>>(std::move(runs)));
    }
    if (!copy.hasFormula()) KeepDate(copy, m_source.workbook(), m_target.workbook());
    return copy;
}

}  // namespace kx::sheet
