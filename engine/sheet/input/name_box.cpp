#include "engine/sheet/input/name_box.h"

#include "engine/common/platform_java.h"
#include "engine/common/text/utf8.h"
#include "engine/sheet/edit/auto_sum.h"
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/shapes/shape_base.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::sheet {

namespace {

constexpr size_t kMostCharacters = 128;
constexpr int32_t kFirstWordArt = 136, kLastWordArt = 175;

xlsStringBuffer FunctionOf(std::u16string_view formula) {
    for (std::u16string_view name : kAutoSumFunctions) {
        if (equalsIgnoreCase(formula.substr(1, name.size()), name)) return xlsStringBuffer(name);
    }
    return {};
}

xlsStringBuffer NameOf(const xlsShapeBase& shape) {
    static constexpr std::pair<int32_t, std::u16string_view> kNames[] = {
        {kEllipseShape, u"Oval "},        {kLineShape, u"Line "},         {kStraightConnectorShape, u"Line "},
        {kRectangleShape, u"Rectangle "}, {kTextBoxShape, u"Rectangle "}, {kPictureShape, u"Picture "}};
    if (!shape.name.isEmpty()) return xlsStringBuffer(shape.name.view());
    xlsStringBuffer text =
        shape.kind >= kFirstWordArt && shape.kind <= kLastWordArt ? u"WordArt " : u"AutoShape ";
    for (const auto& [kind, name] : kNames) {
        if (kind == shape.kind) text = name;
    }
    appendInt(text, shape.objectId);
    return text;
}

const xlsDefinedName* findNameFor(const xlsSheet& sheet, const xlsCellRange& range) {
    const xlsWorkbook& workbook = sheet.workbook();
    for (int32_t index = 0; index < workbook.getNameCount(); ++index) {
        const xlsDefinedName& name = *workbook.getName(index);
        const TokenReference* reference = name.getFormula() ? name.getFormula()->singleReference() : nullptr;
        if (!reference || reference->rangeFrom(0, 0) != range || name.options.hidden || !name.isUsable())
            continue;
        const xlsExternSheet* sheets = reference->externSheet;
        const bool isHere =
            !sheets || (sheets->book->workbook() == &workbook && sheets->firstSheet == sheet.index() &&
                        sheets->lastSheet == sheet.index());
        if (isHere && (name.getSheet() == xlsDefinedName::kWholeWorkbook || name.isLocalTo(sheet.index())))
            return &name;
    }
    return nullptr;
}

xlsStringBuffer TextOf(const xlsFrame& frame) {
    const xlsSheet& sheet = frame.getActiveSheet();
    const xlsSelection& selection = frame.selection();
    if (!selection.shapes().empty()) return NameOf(*selection.shapes().front());

    xlsCellRange range = selection.activeRange();
    for (const xlsCellRange& other : selection.ranges()) range = range.united(other);
    if (const xlsDefinedName* name = selection.ranges().size() == 1 ? findNameFor(sheet, range) : nullptr)
        return xlsStringBuffer(name->getNameText().view());
    if (frame.controller.isFormulaMode()) return FunctionOf(frame.controller.field().getText());
    const xlsCellRange active = sheet.merged.enclose(xlsCellRange(selection.activeCell()));
    const bool showsSize = (frame.pointer.isDragging() || frame.isShiftHeld) && !range.spansAllRows() &&
                           !range.spansAllColumns() && !active.containsRange(range);
    xlsStringBuffer text;
    AppendSelectionSize(text, showsSize ? sheet.merged.enclose(range) : active, showsSize);
    return text;
}

}  // namespace

void xlsNameBoxView::update(const xlsFrame& frame) {
    xlsStringBuffer text = TextOf(frame).substr(0, kMostCharacters);
    if (text == m_shownText) return;
    m_shownText = std::move(text);
    BOnSetNameBoxText(Utf16ToUtf8(*m_shownText));
}

}  // namespace kx::sheet
