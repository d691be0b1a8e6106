// Drags that change a reference of the formula being typed, by the handle of its frame.
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/input/trackers.h"
#include "engine/sheet/text/reference_text.h"
#include "engine/sheet/text/text_scanner.h"
#include "engine/sheet/view/sheet_painter.h"

namespace kx::sheet {

namespace {

// Keeps the top left cell of the reference fixed, lets the other corner follow the finger, and
// rewrites the reference in the formula at each step.
class xlsRangeHandleTracker final : public MouseTrackerBase {
public:
    xlsRangeHandleTracker(xlsFrame& frame, const ParsedFormula::Span& reference, VxPoint corner)
        : m_frame(frame),
          m_first(reference.range.topLeft()),
          m_span{reference.textStart, reference.textEnd},
          m_corner(corner) {
        const xlsStringBuffer written =
            frame.controller.field().getText().substr(m_span.start, m_span.end - m_span.start);
        xlsString scanner(written);
        // Text that cannot be parsed falls back to a default reference.
        m_written = parseReference(scanner).value_or(xlsRefParse());
    }

    void onDrag(const PointerState& pointer) override {
        xlsSheetController& controller = m_frame.controller;
        // The offset is applied to the corner, as the finger is on the handle and not on the last
        // cell.
        const CellPosition cell = m_frame.view().getLayout().nearestCell(
            {m_corner.x + pointer.offset().x, m_corner.y + pointer.offset().y});
        xlsCellRange range(m_first, cell);
        // The moving corner may pass the fixed one: from C3 to A1 gives A1:C3.
        range.normalize();
        // Such a range would make the formula refer to its own cell, so the last permitted range
        // stays.
        if (range.contains(controller.editState()->cell)) return;
        xlsStringBuffer text;
        // A single reference lends its signs to both corners: $B$2 drawn to C4 becomes $B$2:$C$4.
        AppendRangeRefA1(text, range, m_written.first, m_written.isRange ? m_written.last : m_written.first);
        controller.pointAt(m_span, text);
        // The next step replaces the text just written. If A1 at 5 to 7 becomes A1:B3, the end
        // moves to 10.
        m_span.end = m_span.start + text.size();
        m_frame.selection().select(m_first, cell, m_first);
        m_frame.view().ensureCellVisible(cell);
    }

private:
    xlsFrame& m_frame;
    CellPosition m_first;
    xlsFormulaField::Span m_span;
    VxPoint m_corner;
    xlsRefParse m_written;  // with its "$" signs
};

}  // namespace

SheetRect handleRect(const SheetRect& range) {
    // For a range ending at 200, 100 the handle starts at 190, 90 and reaches 30 pixels beyond the
    // corner.
    constexpr int32_t kInside = 10, kSize = 40;
    return {range.right() - kInside, range.bottom() - kInside, kSize, kSize};
}

std::unique_ptr<MouseTrackerBase> hitRangeHandle(xlsFrame& frame, const PointerState& pointer) {
    const xlsSheetLayout& layout = frame.view().getLayout();
    for (const ParsedFormula::Span& reference : frame.controller.formulaRanges()) {
        const SheetRect box = layout.cellRect(reference.range);
        const VxPoint corner(layout.isRightToLeft() ? box.x : box.right() - 1, box.bottom() - 1);
        if (isEndVisible(layout, reference.range) &&
            handleRect(box).containsPoint(pointer.press.x, pointer.press.y))
            return std::make_unique<xlsRangeHandleTracker>(frame, reference, corner);
    }
    return nullptr;
}

}  // namespace kx::sheet
