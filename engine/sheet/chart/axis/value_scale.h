// The scale of an axis of values: round bounds and units for what is automatic, linear or logarithmic.
#pragma once

#include <cmath>

#include "engine/sheet/chart/axis/axis_scale.h"
#include "engine/sheet/chart/model/chart_values.h"

namespace kx::chart {

struct DataRange {
    double min = INFINITY;
    double max = -INFINITY;
    double leastPositive = INFINITY;

    // Ignores NaN and values too large for a chart.
    void add(double value);
    bool isEmpty() const { return min > max; }
};

class ValueScale : public AxisScale {
public:
    static constexpr int32_t kMostIntervals = 10;  // of an automatic unit

    // How much room is left beyond the data.
    enum class Fit : uint8_t {
        tight,    // 3-D charts and radars
        values,   // a unit more where the data comes near a bound
        xValues,  // the same, sooner
        percent,  // never beyond 100
    };
    using Formatter = std::function<FormattedValue(double)>;

    ValueScale(const xlsChartAxis& axis, const DataRange& range, Fit fit, Formatter formatter = {});

    // With at most so many intervals, unless the unit is set.
    void autoScale(int32_t count);
    void fitToAxis(const AxisRoom& room) override;
    // fitToAxis changes nothing from now on.
    void freeze() { m_isFrozen = true; }

    double min() const { return fromScale(m_Min); }
    double max() const { return fromScale(m_Max); }
    // On a logarithmic scale, in powers of its base.
    double majorUnit() const { return m_MajorUnit; }
    int32_t getMajorCount() const;
    double getTickValue(int32_t index) const;
    // A logarithmic scale has no position for 0 and negative values.
    bool canShow(double value) const override { return !m_Log || value > 0; }

    std::vector<double> majorTicks() const override;
    std::vector<double> minorTicks() const override;
    int32_t getLabelCount() const override { return getMajorCount() + 1; }
    double labelPosition(int32_t index) const override { return position(getTickValue(index)); }
    std::u16string getTickLabel(int32_t index) const override { return formatTick(index).text; }
    std::optional<ColorValue> getLabelColor(int32_t index) const override { return formatTick(index).color; }
    bool hasNumbers() const override { return true; }

private:
    FormattedValue formatTick(int32_t index) const;
    double fractionOf(double value) const override;
    double crossingFraction() const override;
    double toScale(double value) const;
    double fromScale(double scaled) const;
    void findSpan(const DataRange& range);
    void findLogSpan(const DataRange& range);
    void fitRange(double unit);
    void autoLogScale(int32_t count);

    xlsChartValueScale m_settings;  // without invalid values
    Fit m_fit;
    Formatter m_formatter;
    bool m_Log;
    bool m_isFrozen = false;
    DataRange m_data{0, 0};
    // The range that the axis has to cover, and its own, in scale units.
    double m_DataMin = 0, m_DataMax = 1;
    double m_Min = 0, m_Max = 1, m_MajorUnit = 1;
};

}  // namespace kx::chart
