// What a chart needs of whoever shows it: the values of its series, and the workbook whose fonts, colours and
// number formats it names. Requests for series or points that do not exist answer nothing.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/sheet/chart/model/chart_types.h"
#include "engine/sheet/formula/operand.h"

namespace kx::chart {

// Empty for what is missing. Texts that denote numbers are numbers by now; other texts count as 0, and errors
// as missing.
struct xlsChartPointValues {
    sheet::xlsOperand value;
    sheet::xlsOperand x;     // only asked of scatter and bubble series
    sheet::xlsOperand size;  // only of bubble series
};

using ThemeAccents = std::array<uint32_t, 6>;  // 0xRRGGBB

class xlsChartHost {
public:
    virtual ~xlsChartHost();

    // Called before the values are read.
    virtual void refreshData() {}

    virtual int32_t getSeriesCount() const = 0;
    virtual int32_t getPointCount(int32_t series) const = 0;
    virtual xlsChartPointValues fillPoint(int32_t series, int32_t point) const = 0;
    // A text, or a number that the chart formats. Where all are empty, it counts 1, 2, 3.
    virtual sheet::xlsOperand getCategoryValue(int32_t point) const = 0;
    // Level by level, from the inner ones out, the names of groups of categories, each at the first of its
    // points.
    virtual std::vector<std::vector<RefString>> getOuterCategories() const { return {}; }
    // Empty for a series without a name.
    virtual RefString getSeriesNameText(int32_t series) const = 0;
    // That of the cells, for labels that are linked to them; null for General. It lives until the data
    // changes.
    virtual const xlsNumberFormat* getSourceFormat(int32_t /*series*/, ValueKind) const { return nullptr; }

    virtual sheet::xlsWorkbook& getFormatContext() const = 0;
    // Those in the workbook's palette, if it has a theme there.
    virtual std::optional<ThemeAccents> getThemeAccents() const;
    virtual bool isSheetProtected() const { return false; }
};

}  // namespace kx::chart
