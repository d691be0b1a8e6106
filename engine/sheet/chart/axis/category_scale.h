// The scales of axes with discrete steps: categories, the series of a 3-D chart, or days, months and years.
#pragma once

#include "engine/sheet/chart/axis/axis_scale.h"
#include "engine/sheet/chart/model/chart_values.h"
#include "engine/sheet/text/date_time.h"

namespace kx::chart {

class CategoryScale : public AxisScale {
public:
    using Labeller = std::function<std::u16string(int32_t)>;

    // With `between` each category is a band between two tick marks, otherwise a point on one.
    CategoryScale(const xlsChartAxis& axis, int32_t count, bool between, Labeller labeller);

    std::vector<double> majorTicks() const override;
    std::vector<double> minorTicks() const override;
    int32_t getLabelCount() const override { return m_count; }
    double labelPosition(int32_t index) const override { return position(index + 1); }
    std::u16string getTickLabel(int32_t index) const override { return m_labeller(index); }
    int32_t labelSkip() const override { return std::max(m_settings.labelSkip, 1); }

protected:
    int32_t getMajorCount() const { return std::max(m_Between ? m_count : m_count - 1, 1); }
    // Both count from 0.
    double middleOf(double slot) const { return (slot + (m_Between ? 0.5 : 0)) * bandFraction(); }
    double startOf(double slot) const { return slot * bandFraction(); }
    double fractionOf(double value) const override { return middleOf(value - 1); }
    double bandFraction() const override { return 1.0 / getMajorCount(); }
    double crossingFraction() const override;

    xlsChartCategoryScale m_settings;
    int32_t m_count;
    bool m_Between;

private:
    Labeller m_labeller;
};

// A scale whose slots are the days, months or years from the first date to the last, whether they have a
// point or not.
class DateScale : public CategoryScale {
public:
    // Whether the category axis is a date axis, and its categories are dates.
    static bool appliesTo(const xlsChartAxis& axis, const ChartCategories& categories);

    DateScale(const xlsChartAxis& axis, const ChartValues& values, const ChartCategories& categories,
              bool between);

    void fitToAxis(const AxisRoom& room) override;
    std::vector<double> majorTicks() const override { return ticksAt(m_slots); }
    std::vector<double> minorTicks() const override;
    int32_t getLabelCount() const override;
    double labelPosition(int32_t index) const override { return orient(middleOf(m_slots[index])); }
    std::u16string getTickLabel(int32_t index) const override;
    int32_t labelSkip() const override { return 1; }
    bool hasDates() const override { return true; }

private:
    using DateStep = xlsChartCategoryScale::DateStep;

    double fractionOf(double serial) const override;
    double crossingFraction() const override;
    // Since the calendar's start, in base units.
    int32_t unitOf(double serial) const;
    double serialOf(int32_t unit) const;
    // It stops when there are more than kMostTicks.
    std::vector<int32_t> slotsEvery(DateStep step) const;
    std::vector<double> ticksAt(const std::vector<int32_t>& slots) const;

    const ChartValues& m_values;
    const ChartCategories& m_categories;
    sheet::DateSystem m_system;
    DateUnit m_DateUnit;
    int32_t m_first = 0;
    std::vector<int32_t> m_slots;  // of the major ticks
};

}  // namespace kx::chart
