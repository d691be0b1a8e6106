/*
 * Chooses the text of the name box and sends it to the app when it has changed. TextOf() takes the
 * first that applies: the selected object, a defined name for exactly the selected ranges, the
 * function of a formula being typed, and otherwise the active cell or the size of the selection.
 * Names are matched through JoinedRanges(), which reduces a name's formula to its ranges.
 */
#include "engine/sheet/input/name_box.h"

#include "engine/common/platform_java.h"
#include "engine/common/text/utf8.h"
#include "engine/sheet/edit/auto_sum.h"
#include "engine/sheet/formula/referenced_sheet.h"
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/shapes/shape_base.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::sheet {

namespace {

constexpr size_t kMostCharacters = 128;
constexpr int32_t kFirstWordArt = 136, kLastWordArt = 175;

xlsStringBuffer FunctionOf(std::u16string_view formula) {
    for (std::u16string_view name : kAutoSumFunctions) {
        // Skips the first character, so the formula must not be empty; TextOf() calls this only in
        // formula mode. Only the beginning is compared, and the result has the spelling of the
        // list.
        if (equalsIgnoreCase(formula.substr(1, name.size()), name)) return xlsStringBuffer(name);
    }
    return {};
}

xlsStringBuffer NameOf(const xlsShapeBase& shape) {
    static constexpr std::pair<int32_t, std::u16string_view> kNames[] = {
        {kEllipseShape, u"Oval "},        {kLineShape, u"Line "},         {kStraightConnectorShape, u"Line "},
        {kRectangleShape, u"Rectangle "}, {kTextBoxShape, u"Rectangle "}, {kPictureShape, u"Picture "}};
    // A name of its own wins. Otherwise the kind and the object's number form one, such as
    // `Rectangle 3`.
    if (!shape.name.isEmpty()) return xlsStringBuffer(shape.name.view());
    xlsStringBuffer text =
        shape.kind >= kFirstWordArt && shape.kind <= kLastWordArt ? u"WordArt " : u"AutoShape ";
    for (const auto& [kind, name] : kNames) {
        if (kind == shape.kind) text = name;
    }
    appendInt(text, shape.objectId);
    return text;
}

// The ranges of this sheet that the formula joins. None if it is anything else.
std::vector<xlsCellRange> JoinedRanges(const xlsCompiledFormula& formula, const xlsSheet& sheet) {
    std::vector<xlsCellRange> ranges;
    for (const xlsFormulaToken& token : formula.tokens()) {
        if (token.ptg == Ptg::Union) continue;
        const TokenReference* reference = token.reference();
        // One token that is no reference, or refers to another sheet, rejects the whole formula.
        if (!reference || referencedSheet(*reference, &sheet) != &sheet) return {};
        ranges.push_back(reference->rangeFrom(0, 0));
    }
    return ranges;
}

const xlsDefinedName* findNameFor(const xlsSheet& sheet, std::span<const xlsCellRange> selected) {
    const xlsWorkbook& workbook = sheet.workbook();
    // Without the test for an empty selection, a name that is no reference would match it, because
    // its list of ranges is empty too.
    for (int32_t index = 0; index < workbook.getNameCount() && !selected.empty(); ++index) {
        const xlsDefinedName& name = *workbook.getName(index);
        const bool isKnownHere =
            name.getSheet() == xlsDefinedName::kWholeWorkbook || name.isLocalTo(sheet.index());
        // The ranges must also have the same order: a name for A1 and C3 does not match a
        // selection of C3 and then A1.
        if (isKnownHere && name.isUsable() && !name.options.hidden &&
            std::ranges::equal(JoinedRanges(*name.getFormula(), sheet), selected))
            return &name;
    }
    return nullptr;
}

xlsStringBuffer TextOf(const xlsFrame& frame) {
    const xlsSheet& sheet = frame.getActiveSheet();
    const xlsSelection& selection = frame.selection();
    if (!selection.shapes().empty()) return NameOf(*selection.shapes().front());

    if (const xlsDefinedName* name = findNameFor(sheet, selection.ranges()))
        return xlsStringBuffer(name->getNameText().view());
    if (frame.controller.isFormulaMode()) return FunctionOf(frame.controller.field().getText());
    xlsCellRange range = selection.activeRange();
    // The size covers all selected ranges together, including the gaps between them.
    for (const xlsCellRange& other : selection.ranges()) range = range.united(other);
    const xlsCellRange active = sheet.merged.enclose(xlsCellRange(selection.activeCell()));
    // The size appears only while the selection is being changed. Whole rows or columns and a
    // single cell or merged block show the active cell instead.
    const bool showsSize = (frame.pointer.isDragging() || frame.isShiftHeld) && !range.spansAllRows() &&
                           !range.spansAllColumns() && !active.containsRange(range);
    xlsStringBuffer text;
    AppendSelectionSize(text, showsSize ? sheet.merged.enclose(range) : active, showsSize);
    return text;
}

}  // namespace

void xlsNameBoxView::update(const xlsFrame& frame) {
    // Cut before the comparison, so m_shownText is exactly what the app has, and a difference
    // behind the limit sends nothing.
    xlsStringBuffer text = TextOf(frame).substr(0, kMostCharacters);
    if (text == m_shownText) return;
    m_shownText = std::move(text);
    BOnSetNameBoxText(Utf16ToUtf8(*m_shownText));
}

}  // namespace kx::sheet
