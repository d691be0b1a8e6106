// An axis as the file or the user has set it. Automatic values are calculated for each layout (../axis) and
// never stored.
#pragma once

#include "engine/sheet/chart/model/text_element.h"

namespace kx::chart {

struct xlsChartTickMark {
    TickType type = TickType::none;
    int32_t length = 0;  // twips
    friend bool operator==(const xlsChartTickMark&, const xlsChartTickMark&) = default;
};

// Common to both kinds of scale. As in XLS, the crossing point is stored on the axis that is crossed;
// ECMA-376 has it on the axis that crosses.
struct xlsChartScale {
    bool reverse = false;
    bool crossAtMax = false;  // the other axis crosses this one at its end
    friend bool operator==(const xlsChartScale&, const xlsChartScale&) = default;
};

// [MS-XLS] 2.4.39 CatSerRange, 2.4.9 AxcExt
struct xlsChartCategoryScale {
    // A label, or a tick mark, every so many categories. Labels that have no room are thinned out further.
    int32_t labelSkip = 1;
    int32_t markSkip = 1;
    int32_t crossCategory = 1;  // counted from 1
    // Each category is a band between two tick marks, else a point on one. Columns always have bands.
    bool between = true;
    // The label of a category includes the names of its groups, instead of those having labels of their own.
    bool joinsLevels = false;

    // Points are placed by the dates of their categories. Without numeric categories it has no effect.
    bool isDateAxis = false;
    // The same, when the categories' cells are formatted as dates.
    bool autoDateAxis = false;
    // Serial days.
    std::optional<int32_t> dateMin, dateMax, dateCross;
    std::optional<DateUnit> baseUnit;
    struct DateStep {
        int32_t count = 1;
        DateUnit unit = DateUnit::days;
        friend bool operator==(const DateStep&, const DateStep&) = default;
    };
    std::optional<DateStep> dateMajor, dateMinor;

    friend bool operator==(const xlsChartCategoryScale&, const xlsChartCategoryScale&) = default;
};

// [MS-XLS] 2.4.341 ValueRange, 2.4.356 YMult. All are plain values, also on a logarithmic scale, where the
// major unit is the factor from one tick to the next. A chart stacked to 100 percent counts to 100, not to 1.
struct xlsChartValueScale {
    static constexpr double kCrossAtMin = -1e300;  // a crossValue below every scale

    // What is missing is automatic.
    std::optional<double> min, max, majorUnit, minorUnit, crossValue;
    bool logarithmic = false;
    double logBase = 10;

    double displayUnit = 1;  // tick labels show their value divided by it
    // Without a text it reads "x " and the unit.
    std::optional<xlsChartTitle> displayUnitsLabel;

    friend bool operator==(const xlsChartValueScale&, const xlsChartValueScale&) = default;
};

struct xlsChartAxis {
    // The axis is not drawn, except for its gridlines and title. It still scales its series.
    bool deleted = false;
    xlsLineAttr line = SolidLine(kGrey, 1);
    xlsChartTickMark majorTicks{TickType::outside, 60};
    xlsChartTickMark minorTicks{TickType::none, 30};
    xlsChartLines majorGrid, minorGrid;

    xlsChartScale scale;
    // Which of the two counts depends on the chart (xlsChart::isValueAxis), so that each survives a change of
    // its type.
    xlsChartCategoryScale categoryScale;
    xlsChartValueScale valueScale;

    TickLabelPosition labelPosition = TickLabelPosition::nextToAxis;
    xlsChartText tickLabels;  // their font, colour, rotation and frame
    LabelNumberFormat numFmt;
    int32_t labelOffset = 100;  // percent of the usual distance from the axis
    HorizontalAlignment labelAlignment = HorizontalAlignment::centre;

    std::optional<xlsChartAxisTitle> title;

    bool hasTickLabels() const { return !deleted && labelPosition != TickLabelPosition::none; }
    bool hasTitleText() const { return title && title->hasText(); }
    RefString getTitleText() const { return title ? title->text : RefString(); }
    // An empty text removes the title.
    void setTitleText(const RefString& text) {
        if (text.isEmpty()) return title.reset();
        (title ? *title : title.emplace()).text = text;
        title->cell = nullptr;
    }

    friend bool operator==(const xlsChartAxis&, const xlsChartAxis&) = default;
};

}  // namespace kx::chart
