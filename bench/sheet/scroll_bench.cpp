// A step of scrolling, with its picture, costs the same wherever in a long sheet it is.
#include "bench/ratio.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/view/sheet_view.h"

namespace kx::sheet {
namespace {

void ScrollStepFarDownASheet(benchmark::State& state) {
    xlsWorkbook workbook;
    workbook.setupDefaults();
    xlsSheet& sheet = *workbook.getSheet(0);
    // Values repeat every 100 rows, heights every 2 and merges every 10. Row 60,000 is a multiple
    // of all three, so the far view begins on the same pattern as the top and paints like content;
    // 1,000 rows remain from there on.
    for (int32_t row = 0; row < 61000; ++row) {
        for (int32_t col = 0; col < 12; ++col) sheet.setCellValue(row, col, row % 100 * 12.5 + col);
        if (row % 2) sheet.rowRuns.setSize(row, row, 330);
        if (row % 10 == 0) sheet.merged.add({row, 2, row, 3});
    }
    EngineBitmap screen;
    screen.create(720, 1280);
    SheetView top(sheet), far(sheet);
    for (SheetView* view : {&top, &far}) view->resize({screen.width(), screen.height()}, 96);
    far.setScrollPosition({60000, 0});
    // Each closure keeps its own way: 30, then -30, then 30 again, so a view swings about its
    // start instead of drifting.
    const auto stepOf = [&](SheetView& view) {
        return [&view, &screen, way = 30]() mutable {
            view.scrollByPixels({0, std::exchange(way, -way)});
            view.paint(screen);
        };
    };
    CompareTimes(state, stepOf(far), stepOf(top));
}
BENCHMARK(ScrollStepFarDownASheet)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kx::sheet
