// What a formula costs in a workbook of 200,000, as a multiple of its cost in one of 2,000.
#include "bench/ratio.h"
#include "engine/common/memory/heap.h"
#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {
namespace {

constexpr int32_t kColumns = 10;
constexpr int32_t kFew = 2'000;
constexpr int32_t kMany = 200'000;

// Each cell has a formula of its own; the last of a row has the second text.
void Fill(xlsWorkbook& workbook, int32_t count, std::u16string_view text, std::u16string_view atRowEnd) {
    workbook.setupDefaults();
    xlsSheet& sheet = *workbook.getSheet(0);
    for (int32_t i = 0; i < count; ++i) {
        const int32_t column = i % kColumns;
        const FormulaPtr formula =
            parseFormulaText(column + 1 < kColumns ? text : atRowEnd, FormulaSite(sheet, 1, 0));
        sheet.setCellFormula(1 + i / kColumns, column, formula);
    }
}

// From the start each time: the order of the cells has to be found too.
void Calculation(benchmark::State& state, std::u16string_view text, std::u16string_view atRowEnd) {
    SetEngineHeapLimit(512 << 20);  // a benchmark before may have left less
    xlsWorkbook few, many;
    Fill(few, kFew, text, atRowEnd);
    Fill(many, kMany, text, atRowEnd);
    const auto calculate = [](xlsWorkbook& workbook, int32_t times) {
        for (int32_t i = 0; i < times; ++i) {
            workbook.markChanged();
            workbook.recalculate();
        }
    };
    CompareTimes(
        state, [&] { calculate(many, 1); }, [&] { calculate(few, kMany / kFew); });
}

BENCHMARK_CAPTURE(Calculation, InOrder, u"IF(A1>5,A1/2,A1+3)", u"SUM($A2:$I2)")
    ->UseManualTime()
    ->Iterations(9);
BENCHMARK_CAPTURE(Calculation, OneChainBackwards, u"B2+1", u"$A3+1")->UseManualTime()->Iterations(9);

}  // namespace
}  // namespace kx::sheet
