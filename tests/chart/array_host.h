// A chart's host whose values are plain arrays.
#pragma once

#include <cmath>
#include <vector>

#include "engine/sheet/chart/model/chart.h"
#include "engine/sheet/chart/model/chart_host.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::chart {

// A NaN in a series list stands for an empty cell: fillPoint turns it into an empty operand, so
// {1, kGap, 3} has three points, the middle one without a value.
constexpr double kGap = NAN;

class ArrayHost : public xlsChartHost {
public:
    struct Series {
        RefString name;
        std::vector<double> values, xs, sizes;
        std::vector<double> errorsUp, errorsDown;
    };
    std::vector<Series> series;
    std::vector<sheet::xlsOperand> categories;
    std::vector<std::vector<RefString>> outerCategories;
    std::optional<xlsNumberFormat> valueFormat, categoryFormat;
    std::optional<ThemeAccents> accents;
    // Mutable because getFormatContext is const and still has to hand out a workbook that can be
    // changed.
    mutable sheet::xlsWorkbook workbook;

    ArrayHost() { workbook.setupDefaults(); }

    void setCategories(std::initializer_list<const char*> names) {
        categories.clear();
        for (const char* name : names) categories.emplace_back(RefString(name));
    }

    int32_t getSeriesCount() const override { return static_cast<int32_t>(series.size()); }
    int32_t getPointCount(int32_t index) const override {
        return index < getSeriesCount() ? static_cast<int32_t>(series[index].values.size()) : 0;
    }
    // The lists of a series may differ in length. With three values and no xs, point 2 gets its
    // value and an empty x. The number of points comes from values alone, and index must be that
    // of an existing series, since it is not checked here.
    xlsChartPointValues fillPoint(int32_t index, int32_t point) const override {
        const auto at = [&](const std::vector<double>& list) {
            return point < std::ssize(list) && !std::isnan(list[point]) ? sheet::xlsOperand(list[point])
                                                                        : sheet::xlsOperand();
        };
        return {at(series[index].values), at(series[index].xs), at(series[index].sizes)};
    }
    sheet::xlsOperand getCategoryValue(int32_t point) const override {
        return point < std::ssize(categories) ? categories[point] : sheet::xlsOperand();
    }
    std::vector<std::vector<RefString>> getOuterCategories() const override { return outerCategories; }
    RefString getSeriesNameText(int32_t index) const override {
        return index < getSeriesCount() ? series[index].name : RefString();
    }
    // A kind other than the two error sides gives an empty list. As in fillPoint, the series must
    // exist.
    std::vector<double> getErrorAmounts(int32_t index, ValueKind side) const override {
        return side == ValueKind::errorsUp     ? series[index].errorsUp
               : side == ValueKind::errorsDown ? series[index].errorsDown
                                               : std::vector<double>();
    }
    // One format serves all series, so the index is ignored. Kinds other than values get the
    // format of the categories. The pointer leads into this host and is null while the format is
    // unset.
    const xlsNumberFormat* getSourceFormat(int32_t, ValueKind kind) const override {
        const auto& format = kind == ValueKind::values ? valueFormat : categoryFormat;
        return format ? &*format : nullptr;
    }
    sheet::xlsWorkbook& getFormatContext() const override { return workbook; }
    std::optional<ThemeAccents> getThemeAccents() const override { return accents; }
};

}  // namespace kx::chart
