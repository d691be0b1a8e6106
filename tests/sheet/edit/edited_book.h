// A workbook in its frame, with an app that has a formula field, a name box and a finger. Cells are named as
// in a formula.
#pragma once

#include <gtest/gtest.h>

#include "engine/api/protocol/gui_event_record.h"
#include "engine/api/state/globals.h"
#include "engine/common/platform_java.h"
#include "engine/common/text/utf8.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/input/key_input.h"
#include "engine/sheet/input/overlay.h"
#include "engine/sheet/input/trackers.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/text/reference_text.h"
#include "engine/viewer/workbook/sheet_requests.h"
#include "tools/inspect/inspect.h"

namespace kx::sheet {

// value() is taken without a check, so tests may pass only addresses that parse as a reference.
inline xlsCellRange Cells(std::string_view address) {
    return parseRangeReference(Utf8ToUtf16(address)).value();
}

// The way back from Cells(). A range of one cell gives just "B2", so the result can be handed to
// enter() or compared with selected().
inline std::string NameOf(const xlsCellRange& range) {
    xlsStringBuffer text;
    AppendRangeRefA1(text, range);
    return Utf16ToUtf8(text);
}

// The fixture is the app as the engine sees it: the engine's calls write field, caret and nameBox
// through the private overrides below, and the tests read them. Input goes the other way through
// ask(), or straight to the selection.
class EditedBook : public testing::Test, private AppQueries {
protected:
    using Touch = TouchEvent::Kind;
    static constexpr uint16_t kShift = kShiftKey, kControl = kControlKey;

    EditedBook() {
        // Registered before open(), whose publishOverlay() may already need an app to talk to.
        SetAppQueries(this);
        open(NewBook());
    }
    // The engine must not keep a pointer to a fixture that is gone. The frame is a member, so it
    // is destroyed after this line, when no app is set any more.
    ~EditedBook() override { SetAppQueries(nullptr); }

    static std::unique_ptr<xlsWorkbook> NewBook() {
        auto workbook = std::make_unique<xlsWorkbook>(xlsWorkbook::Origin::xlsx);
        workbook->setupDefaults();
        workbook->setSheetCount(3);
        return workbook;
    }
    // Takes over the workbook and replaces the frame, and with it the selection and history of the
    // one before. The view needs a size before boxOf() and middleOf() can give points to touch.
    void open(std::unique_ptr<xlsWorkbook> workbook) {
        frame = std::make_unique<xlsFrame>(std::move(workbook), FileVersion());
        frame->view().resize({800, 600}, 96);
        publishOverlay(*frame);
    }

    // As the viewer does it.
    int32_t ask(EventCode code, AnyRecord record = {}) {
        // Cleared first, so that a test never reads what an earlier request left. The status is
        // that of the request alone; recalculation and overlay follow even when it was refused.
        result = {};
        const int32_t status =
            RunSheetRequest(*frame, {.code = static_cast<MessageCode>(code), .record = record}, result);
        frame->getWorkbook().recalculateIfAutomatic();
        publishOverlay(*frame);
        return status;
    }
    xlsSheet& sheet() { return frame->getActiveSheet(); }
    void showSheet(int32_t index) {
        // This goes past ask(), so the overlay has to be published here.
        frame->showSheet(*frame->getWorkbook().getSheet(index));
        publishOverlay(*frame);
    }

    // ---- The field
    void type(const std::string& text) {
        field = text;
        // The caret counts UTF-16 units, not bytes: after "é", two bytes in UTF-8, it stands at 1.
        // The text replaces the whole field, so a test that adds to it passes field + "...".
        caret.start = caret.end = static_cast<int32_t>(Utf8ToUtf16(text).size());
        ask(EventCode::formulaRanges);
    }
    int32_t press(FieldAction action = FieldAction::enter) {
        return ask(EventCode::inputField, NumberEvent{static_cast<int32_t>(action)});
    }
    // Returns what the final press gave. After kEntryStaysOpen the entry is still open, and most
    // tests cancel it before they go on.
    int32_t enter(std::string_view address, const std::string& text) {
        select(address);
        ask(EventCode::focusSheet);
        type(text);
        return press();
    }
    // Row by row; an empty text leaves its cell.
    void fill(std::string_view address, const std::vector<std::string>& texts) {
        const xlsCellRange range = Cells(address);
        for (int32_t i = 0; i < std::ssize(texts); ++i) {
            // The index counts along the rows: in A1:B2, text 2 goes to row 0 + 2 / 2 = 1 and
            // column 0 + 2 % 2 = 0, which is A2.
            const xlsCellRange cell(range.firstRow + i / range.getColCount(),
                                    range.firstCol + i % range.getColCount());
            if (texts[i].empty()) continue;
            EXPECT_EQ(enter(NameOf(cell), texts[i]), kDone) << texts[i];
        }
    }

    // ---- The finger
    void select(const xlsCellRange& range) {
        // Sets the selection directly instead of by touches, with the top left cell as the active
        // one.
        frame->selection().select(range.topLeft(), range.bottomRight(), range.topLeft());
        publishOverlay(*frame);
    }
    void select(std::string_view address) { select(Cells(address)); }
    // Read from the layout at the time of the call, so a box has to be asked for again after
    // scrolling or a change of size.
    SheetRect boxOf(std::string_view address) { return frame->view().getLayout().cellRect(Cells(address)); }
    VxPoint middleOf(std::string_view address) {
        return {boxOf(address).centerX(), boxOf(address).centerY()};
    }
    VxPoint handle() { return getSelectionHandle(frame->view().getLayout()).value(); }
    void touch(Touch kind, VxPoint point, uint16_t modifier = 0) {
        ask(EventCode::touch, TouchEvent{kind, point, modifier});
    }
    // The move in the middle goes to the point halfway, so one drag is three requests, each with
    // its own recalculation and overlay.
    void drag(VxPoint from, VxPoint to, uint16_t modifier = 0) {
        touch(Touch::down, from, modifier);
        touch(Touch::move, {(from.x + to.x) / 2, (from.y + to.y) / 2}, modifier);
        touch(Touch::up, to, modifier);
    }
    // A drag that ends where it began, so a tap also sends a move, of no distance.
    void tap(std::string_view address, uint16_t modifier = 0) {
        drag(middleOf(address), middleOf(address), modifier);
    }

    // ---- What is there, with " " between cells, "|" between rows, and "_" for an empty one
    std::string shown(std::string_view address) {
        return table(address, [&](int32_t row, int32_t col) { return getDisplayText(sheet(), row, col); });
    }
    // What the field would show for each cell, where shown() gives what the sheet displays:
    // "=SUM(1,2)" here is "3" there.
    std::string entries(std::string_view address) {
        return table(address, [&](int32_t row, int32_t col) { return getEditText(sheet(), row, col, true); });
    }
    // Only the active range; others selected along with it are left out.
    std::string selected() { return NameOf(frame->selection().activeRange()); }
    std::string dump() { return DumpOf(frame->getWorkbook()); }

    std::unique_ptr<xlsFrame> frame;
    SheetActionResult result;
    std::string field, nameBox;
    FormulaFieldSelection caret;

private:
    std::string table(std::string_view address, const auto& textAt) {
        const xlsCellRange range = Cells(address);
        std::string all;
        for (int32_t row = range.firstRow; row <= range.lastRow; ++row) {
            for (int32_t col = range.firstCol; col <= range.lastCol; ++col) {
                const std::string text = Utf16ToUtf8(textAt(row, col));
                // Each cell adds at least "_", so the text is empty only before the first one.
                // A1:B2 with just a 3 in B2 gives "_ _|_ 3".
                all += (all.empty() ? "" : col == range.firstCol ? "|" : " ") + (text.empty() ? "_" : text);
            }
        }
        return all;
    }

    // The engine moves the caret or selects part of the field here, for instance a day it offers;
    // the getter gives back whatever was set last, by it or by type().
    void BNativeOnSetFormulaFieldSelection(FormulaFieldSelection selection) override { caret = selection; }
    std::optional<FormulaFieldSelection> BNativeOnGetFormulaFieldSelection() override { return caret; }
    void BNativeOnSetFormulaFieldText(const std::string& text) override { field = text; }
    std::string BNativeOnGetFormulaFieldText() override { return field; }
    void BNativeOnSetNameBoxText(const std::string& text) override { nameBox = text; }
};

}  // namespace kx::sheet
