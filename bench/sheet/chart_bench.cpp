// What a point costs in a line of 32,000, as a multiple of its cost in one of 1,000.
#include "bench/ratio.h"
#include "engine/sheet/chart/chart_painter.h"
#include "tests/chart/gallery.h"

namespace kx::chart {
namespace {

constexpr int32_t kFew = 1000;

void Fill(SalesChart& sales, int32_t count) {
    sales.host.series = {{"Readings", {}}};
    sales.host.categories.clear();
    for (int32_t i = 0; i < count; ++i)
        sales.host.series[0].values.push_back(std::sin(i * 20.0 / count) + i % 7 * 0.1);
    sales.chart.validate();
}

void LongLineChart(benchmark::State& state) {
    SalesChart few(ChartType::line), many(ChartType::line);
    Fill(few, kFew);
    Fill(many, kMaxPoints);
    const auto draw = [](SalesChart& sales, int32_t times) {
        for (int32_t i = 0; i < times; ++i)
            DrawChart(sales.painter, sales.chart, {0, 0, sales.kWidth, sales.kHeight});
    };
    CompareTimes(
        state, [&] { draw(many, 1); }, [&] { draw(few, kMaxPoints / kFew); });
}
BENCHMARK(LongLineChart)->UseManualTime()->Iterations(9)->Unit(benchmark::kMillisecond);

// A doughnut with a label for each of its many slices, for most of which there is no room, against one whose
// slices have none.
void LabelledDoughnut(benchmark::State& state) {
    SalesChart plain(ChartType::doughnut), labelled(ChartType::doughnut);
    Fill(plain, kMaxPoints);
    Fill(labelled, kMaxPoints);
    labelled.showLabels(kShowValue | kShowCategory);
    CompareTimes(
        state, [&] { labelled.layOut(); }, [&] { plain.layOut(); });
}
BENCHMARK(LabelledDoughnut)->UseManualTime()->Iterations(9)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kx::chart
