// An entry costs the same however many values the sheet has, and with formulas one pass over them; a sort
// costs a small multiple of sorting its keys.
#include <random>

#include "bench/ratio.h"
#include "engine/api/loop/gui_event.h"
#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/results.h"
#include "engine/common/platform.h"
#include "engine/common/platform_java.h"
#include "engine/sheet/frame/commands.h"

namespace kx::sheet {
namespace {

constexpr int32_t kManyRows = 60000, kColumns = 8;

// From the app's request to the picture.
class TypingApp : AppQueries {
public:
    TypingApp() {
        isShown = false;
        SetAppQueries(this);
        impNativeSetHeapSize(512);
        send(EventCode::initialise, InitialiseEvent{.screenWidth = 720, .screenHeight = 1280});
        send(EventCode::newDocument,
             NewDocumentEvent{.path = "new.xlsx", .screenWidth = 720, .screenHeight = 1280});
        while (!isShown) send(EventCode::timer);
    }
    // The engine is shut down while its queries can still reach this object; only then is the
    // pointer taken back.
    ~TypingApp() override {
        send(EventCode::finalise, FinaliseEvent{true});
        SetAppQueries(nullptr);
    }

    // Stores a fresh number first, because the engine fetches the text through
    // BNativeOnGetFormulaFieldText, and clears isShown before the event, so that only a picture
    // drawn after it ends the wait. The count rises with each call, so no entry repeats the one
    // before.
    void enterValue() {
        GetSheetFrame()->selection().selectCell({});
        m_typed = std::to_string(++m_count);
        isShown = false;
        send(EventCode::inputField, NumberEvent{0});
        while (!isShown) send(EventCode::timer);
    }

private:
    static void send(EventCode code, AnyRecord record = {}) {
        VxSetGUIEvent({code, std::move(record)},
                      [](const ResultRecord& result) { isShown |= result.code == ResultCode::drawn; });
    }
    std::string BNativeOnGetFormulaFieldText() override { return m_typed; }

    // Static because the result callback captures nothing; it is set with |=, so a later result of
    // another kind doesn't undo it.
    static inline bool isShown = false;
    std::string m_typed;
    int32_t m_count = 0;
};

// The generator starts from its default seed in each call, so every fill gives the same values:
// quarters from 0 to 24,999.75. A larger sheet begins with the very rows of a smaller one.
void FillValues(xlsSheet& sheet, int32_t rows) {
    std::mt19937 random;
    sheet.cells.clear();
    for (int32_t row = 0; row < rows; ++row) {
        for (int32_t col = 0; col < kColumns; ++col)
            sheet.cells.getOrCreateCell(row, col).setValue(random() % 100000 / 4.0);
    }
}

// Both have the same ten rows on the screen.
void EnterValueAmongManyRows(benchmark::State& state) {
    TypingApp app;
    xlsSheet& sheet = GetSheetFrame()->getActiveSheet();
    const auto enter = [&] { app.enterValue(); };
    CompareTimes(state, enter, enter, [&](bool many) {
        FillValues(sheet, many ? kManyRows : 10);
        sheet.cells.removeCells(xlsCellRange::wholeRows(10, 99));
        GetSheetFrame()->noteChange();
        // This entry is not timed: it takes up whatever work the refill left behind, so that the
        // timed one meets a sheet already drawn.
        enter();
    });
}
BENCHMARK(EnterValueAmongManyRows)->UseManualTime()->Iterations(25)->Unit(benchmark::kMillisecond);

// Against one pass over a chain that is ready.
void EnterValueAmongManyFormulas(benchmark::State& state) {
    TypingApp app;
    xlsSheet& sheet = GetSheetFrame()->getActiveSheet();
    FillValues(sheet, kManyRows);
    // Every formula refers to the same one cell, so a change there concerns all 60,000.
    for (int32_t row = 0; row < kManyRows; ++row) sheet.setFormulaText(row, kColumns, u"$A$1*2+1");
    sheet.workbook().recalculate();
    CompareTimes(
        state, [&] { app.enterValue(); }, [&] { sheet.workbook().recalculateNow(); });
}
BENCHMARK(EnterValueAmongManyFormulas)->UseManualTime()->Iterations(25)->Unit(benchmark::kMillisecond);

void SortManyRows(benchmark::State& state) {
    auto workbook = std::make_unique<xlsWorkbook>();
    workbook->setupDefaults();
    xlsFrame frame(std::move(workbook), {});
    frame.sortRange = xlsCellRange(0, 0, kManyRows - 1, kColumns - 1);
    std::vector<double> keys;
    const int32_t firstColumn[] = {1};
    CompareTimes(
        state, [&] { sortCells(frame, true, firstColumn); }, [&] { std::ranges::stable_sort(keys); },
        [&](bool) {
            // Both sorts leave their data in order, so sheet and keys are filled anew before each,
            // whichever is next; the fixed seed gives them the same unsorted values every time.
            FillValues(frame.getActiveSheet(), kManyRows);
            keys.clear();
            for (int32_t row = 0; row < kManyRows; ++row)
                keys.push_back(frame.getActiveSheet().valueAt(row, 0).getValue());
        });
}
BENCHMARK(SortManyRows)->UseManualTime()->Iterations(9)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kx::sheet
