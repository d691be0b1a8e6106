/*
 * Reads a chart's theme accents from six neighbouring palette entries, and gives nothing unless
 * the workbook came from xlsx and its palette reaches at least to the last of the six.
 */
#include "engine/sheet/chart/model/chart_host.h"

#include "engine/sheet/model/workbook.h"

namespace kx::chart {

xlsChartHost::~xlsChartHost() = default;

std::optional<ThemeAccents> xlsChartHost::getThemeAccents() const {
    // After the two light and the two dark colours.
    constexpr int32_t kFirstAccent = sheet::xlsPalette::kFirstThemeColor + 4;

    const sheet::xlsWorkbook& workbook = getFormatContext();
    ThemeAccents accents;
    if (workbook.origin() != sheet::xlsWorkbook::Origin::xlsx ||
        workbook.palette.size() < kFirstAccent + std::ssize(accents)) {
        return {};
    }
    for (size_t i = 0; i < accents.size(); ++i) accents[i] = workbook.palette.getColor(kFirstAccent + i);
    return accents;
}

}  // namespace kx::chart
