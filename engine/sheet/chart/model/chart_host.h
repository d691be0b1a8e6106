// The interface between a chart and the object that contains it: provides the values of its series, and the
// workbook with its fonts, colours and number formats. Requests for series or points that do not exist return
// empty values.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/sheet/chart/model/chart_types.h"
#include "engine/sheet/formula/formula_ptr.h"
#include "engine/sheet/formula/operand.h"

namespace kx::chart {

// Missing values are empty. Texts that are numbers have been converted; other texts count as 0, and errors as
// missing.
struct xlsChartPointValues {
    sheet::xlsOperand value;
    sheet::xlsOperand x;     // of scatter and bubble series, else its own category
    sheet::xlsOperand size;  // of bubble series only
};

using ThemeAccents = std::array<uint32_t, 6>;  // 0xRRGGBB

class xlsChartHost {
public:
    virtual ~xlsChartHost();

    // Called before the values are read.
    virtual void refreshData() {}

    virtual int32_t getSeriesCount() const = 0;
    virtual int32_t getPointCount(int32_t series) const = 0;
    // Whether the chart shows visible cells only, and all of this series are hidden: it is not in the chart.
    virtual bool isSeriesHidden(int32_t /*series*/) const { return false; }
    virtual xlsChartPointValues fillPoint(int32_t series, int32_t point) const = 0;
    // A text, or a number that the chart formats. If all are empty, categories are numbered 1, 2, 3.
    virtual sheet::xlsOperand getCategoryValue(int32_t point) const = 0;
    // Level by level, from the inner ones out, the names of groups of categories, each at the first of its
    // points.
    virtual std::vector<std::vector<RefString>> getOuterCategories() const { return {}; }
    // Empty for a series without a name.
    virtual RefString getSeriesNameText(int32_t series) const = 0;
    // The text of a cell that a title or label shows, or else its own.
    virtual RefString getCellText(const sheet::FormulaPtr& /*cell*/, const RefString& own) const {
        return own;
    }
    // What the label of a point has of the cells for labels.
    virtual RefString getLabelText(int32_t /*series*/, int32_t /*point*/) const { return {}; }
    // The amounts of custom error bars on one side.
    virtual std::vector<double> getErrorAmounts(int32_t /*series*/, ValueKind) const { return {}; }
    // The number format of the cells, for labels that are linked to them; null for General. A series without
    // categories has those of the chart. The pointer is valid until the data changes.
    virtual const xlsNumberFormat* getSourceFormat(int32_t /*series*/, ValueKind) const { return nullptr; }

    virtual sheet::xlsWorkbook& getFormatContext() const = 0;
    // The accent colours in the workbook's palette, if it contains a theme.
    virtual std::optional<ThemeAccents> getThemeAccents() const;
    virtual bool isSheetProtected() const { return false; }
};

}  // namespace kx::chart
