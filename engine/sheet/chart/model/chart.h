// A chart: everything in the file except the values, which its host has.
//
//     xlsChart chart(&host);
//     chart.type = ChartType::line;
//     chart.title.text = "Sales";
//     chart.validate();
//     DrawChart(painter, chart, rect);
//
// The model is a plain value, xlsChartModel: a copy is whole, and == compares every field. It contains no
// pointers, and drawing and saving do not change it. After changing it, or the host's values, call
// invalidate(); after a change made by the user, notifyListeners().
#pragma once

#include <functional>

#include "engine/sheet/chart/model/chart_data.h"

namespace kx::chart {

class xlsChartHost;

struct xlsChartModel {
    static constexpr int32_t kDefaultStyle = 2;
    static constexpr int32_t kStyleCount = 48;

    ChartType type = ChartType::column;
    // The frame of the whole, and the font and colour of all texts that have none.
    xlsChartText chartArea{.frame = {SolidFill(sheet::kAutomaticBackground), SolidLine(kGrey, 20)}};
    xlsChartTitle title;  // shown while it has a text
    // Otherwise a chart with one series whose title is the default text shows the name of the series instead.
    bool autoTitleDeleted = false;
    xlsChartLegend legend;
    xlsChartData data;

    int32_t style = kDefaultStyle;  // ECMA-376 21.2.2.227
    // With either, the style gives series their colours even where the workbook has no theme.
    bool useStyleColors = false;
    bool styleApplied = false;

    // ---- Only carried
    SheetRect bounds{0, 0, 4000 << 16, 4000 << 16};  // points, 16.16. [MS-XLS] 2.4.45 Chart
    uint16_t zoomNumerator = 1;                      // [MS-XLS] 2.4.247 Scl
    uint16_t zoomDenominator = 1;
    bool roundedCorners = false;
    RefString language;

    // ---- Resolved from several fields

    int32_t getFontIndex(const xlsChartText& text) const {
        return text.fontIndex.value_or(chartArea.fontIndex.value_or(0));
    }
    // Nothing where the font's own colour applies.
    std::optional<ColorValue> getColor(const xlsChartText& text) const {
        return text.color ? text.color : chartArea.color;
    }

    // The type as which a series is drawn. In a combination, types that cannot be combined become columns.
    ChartType typeOf(const xlsChartSeries& series) const;
    // In a combination without groupings of its own, only columns and bars are stacked.
    Grouping groupingOf(const xlsChartSeries& series) const;
    BarSpaces spacesOf(const xlsChartSeries& series) const {
        return series.spaces.value_or(BarSpaces{data.gapWidth, data.seriesSpacing});
    }
    // Whether an automatic title names a series: the only one, or the one that a pie shows.
    bool isNamedBySeries(size_t seriesCount) const {
        return seriesCount == 1 || (type == ChartType::pie && seriesCount > 0);
    }
    // Whether the legend shows the series as a line.
    bool isLineSeries(const xlsChartSeries& series) const;
    // Never automatic, and always one that the type of the series supports.
    LabelPosition getPosition(const xlsChartDataLabel& label, const xlsChartSeries& series) const;

    bool isNotPie() const { return !IsPieOrDoughnut(type); }
    bool isBubble() const { return type == ChartType::bubble; }
    // Also true for a combination of only such series.
    bool isScatterOrBubble() const;
    // Bars turn the whole of a combination, unless it has columns too.
    bool isNotHorizontalBar() const;
    // Among horizontal bars, points on the secondary axes still have their X values from left to right.
    bool hasCrosswiseSecondary() const;
    // Only flat charts show a second category axis.
    bool hasSecondaryCategories() const;
    // For readers: some programs write one that lies on the first and repeats it.
    void dropRepeatedCategoryAxis();
    int32_t categoryGroupOf(const xlsChartSeries& series) const {
        return hasSecondaryCategories() ? data.axisGroupOf(series) : 0;
    }
    bool isValueAxis(AxisId id) const;
    bool isVertical(AxisId id) const;
    bool isStackedChart() const { return data.isStacked() && isCategoryChart(type); }
    // Only some types have a 3-D form, and a surface has no other.
    bool is3D() const;
    // Whether series are one behind the other, along a series axis.
    bool hasSeriesInDepth() const;
    bool variesColorsByPoint() const;
    // Its legend then has the points of the first series; otherwise the series.
    bool listsPoints() const { return variesColorsByPoint() || !isNotPie(); }

    // ---- Every reference to the workbook, for when its lists are renumbered or the chart moves to another

    void rebindFonts(const std::function<int32_t(int32_t)>& newIndexOf);
    void remapNumberFormats(const std::function<int32_t(int32_t)>& newIndexOf);
    void rebindColors(const std::function<ColorValue(ColorValue)>& newColorOf);
    void forEachText(const std::function<void(xlsChartText&)>& visit);
    // The titles and labels that show the text of a cell, with their own texts.
    void forEachCellText(const std::function<void(sheet::FormulaPtr& cell, RefString& own)>& visit);
    void forEachFrame(const std::function<void(xlsChartFrameFormat&)>& visit);
    // All texts get the font and colour of the chart area.
    void resetTextInheritance();

    friend bool operator==(const xlsChartModel&, const xlsChartModel&) = default;
};

class xlsChartListener {
public:
    virtual ~xlsChartListener();
    virtual void onChartChanged() = 0;
};

class xlsChart : public xlsChartModel {
public:
    // The host must outlive it. Without a host it has no values.
    explicit xlsChart(xlsChartHost* host = nullptr) : m_DataSource(host) {}
    xlsChart(const xlsChart&) = delete;
    xlsChart& operator=(const xlsChart&) = delete;

    xlsChartHost* getDataSource() const { return m_DataSource; }
    void setDataSource(xlsChartHost* host) { m_DataSource = host, invalidate(); }

    // Host and listeners stay.
    void copyFrom(const xlsChartModel& other);
    void resetFormat() { copyFrom({}); }

    // Marks existing layouts as outdated.
    void invalidate() { ++m_revision; }
    int64_t revision() const { return m_revision; }
    // Adds or removes series to match those of the host, and keeps their trendlines. Returns whether there is
    // anything to plot, and no more than a chart can hold.
    bool validate();
    // The number of points in the longest series.
    int32_t getMaxPointCount() const;

    // A listener must be removed before it is destroyed.
    void addListener(xlsChartListener& listener) { m_Listeners.push_back(&listener); }
    void removeListener(xlsChartListener& listener) { std::erase(m_Listeners, &listener); }
    // Also invalidates.
    void notifyListeners();

private:
    xlsChartHost* m_DataSource;
    int64_t m_revision = 0;
    std::vector<xlsChartListener*> m_Listeners;
};

}  // namespace kx::chart
