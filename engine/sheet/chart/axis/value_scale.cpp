/*
 * Works out the bounds and the tick unit of a value axis from its data and settings, then places
 * values and ticks along it. The constructor drops unusable settings, stores the span to cover in
 * m_DataMin and m_DataMax, and picks a first unit; fitToAxis may pick again from the same span
 * once the length is known. Bounds and units are held in scale units, which on a logarithmic axis
 * are powers of the base; toScale and fromScale convert.
 */
#include "engine/sheet/chart/axis/value_scale.h"

#include <algorithm>

#include "engine/common/numbers.h"

namespace kx::chart {

namespace {

constexpr double kLargest = 1e304;
constexpr double kSmallest = 1e-295;
// In units: the rounding error that a value on a tick may have.
constexpr double kSlack = 1e-6;

// Whether a double is precise enough for ticks between them.
bool AreApart(double low, double high) {
    // The gap must exceed a billionth of the larger magnitude, so 1e9 and 1e9 + 0.5 are not apart.
    // Reversed bounds fail too.
    return high - low > std::max(std::max(std::abs(low), std::abs(high)) * 1e-9, kSmallest);
}

void DropUnless(std::optional<double>& setting, bool (*isSound)(double)) {
    if (setting && !(std::abs(*setting) <= kLargest && isSound(*setting))) setting.reset();
}

}  // namespace

void DataRange::add(double value) {
    if (!(std::abs(value) <= kLargest)) return;
    min = std::min(min, value);
    max = std::max(max, value);
    if (value > kSmallest) leastPositive = std::min(leastPositive, value);
}

ValueScale::ValueScale(const xlsChartAxis& axis, const DataRange& range, Fit fit, Formatter formatter)
    : AxisScale(axis.scale),
      m_settings(axis.valueScale),
      m_fit(fit),
      m_formatter(std::move(formatter)),
      m_Log(m_settings.logarithmic) {
    const auto isPositive = +[](double value) { return value > kSmallest; };
    const auto fitsScale = m_Log ? isPositive : +[](double) { return true; };
    for (auto* value : {&m_settings.min, &m_settings.max, &m_settings.crossValue})
        DropUnless(*value, fitsScale);
    for (auto* unit : {&m_settings.majorUnit, &m_settings.minorUnit}) DropUnless(*unit, isPositive);
    if (m_settings.min && m_settings.max && !AreApart(*m_settings.min, *m_settings.max))
        m_settings.max.reset();
    if (!(m_settings.logBase >= 2 && m_settings.logBase <= 1000)) m_settings.logBase = 10;
    if (!(m_settings.displayUnit > kSmallest && m_settings.displayUnit < kLargest))
        m_settings.displayUnit = 1;
    if (m_Log)
        findLogSpan(range);
    else
        findSpan(range);
    autoScale(kMostIntervals);
}

double ValueScale::toScale(double value) const {
    if (!m_Log) return value;
    // Zero and negative values have no logarithm and land on the start of the axis, as does the
    // default crossing value of 0.
    return value > 0 ? std::log(value) / std::log(m_settings.logBase) : m_Min;
}

double ValueScale::fromScale(double scaled) const {
    return m_Log ? std::min(std::pow(m_settings.logBase, scaled), kLargest) : scaled;
}

// ---- Linear

// An axis starts at zero unless the values all lie within the last sixth of it.
void ValueScale::findSpan(const DataRange& range) {
    constexpr double kZeroBase = 6;

    double low = m_settings.min.value_or(range.isEmpty() ? 0 : range.min);
    double high = m_settings.max.value_or(range.isEmpty() ? 0 : range.max);
    // Values from 90 to 100 give 100 / 10 = 10, so the axis may start near 90; 50 to 100 give 2,
    // so it starts at zero. AreApart also guards the division.
    const auto reachesZero = [&](double far) {
        return m_fit == Fit::percent || !AreApart(low, high) || far / (high - low) < kZeroBase;
    };
    if (!m_settings.min && low > 0 && high > 0 && reachesZero(high)) low = 0;
    if (!m_settings.max && high < 0 && low < 0 && reachesZero(-low)) high = 0;
    // Reached with nothing but zeros, without values, or where a set bound lies beyond the data: a
    // minimum of 50 over data up to 20 gives 50 to 100. autoScale takes the logarithm of the span,
    // which must be positive.
    if (!AreApart(low, high)) {
        const double bound = m_settings.max ? high : low;
        const double room = std::abs(bound) > kSmallest * 1e3 ? std::abs(bound)
                            : m_fit == Fit::percent           ? 100
                                                              : 1;
        if (m_settings.max)
            low = high - room;
        else
            high = low + room;
    }
    m_DataMin = low;
    m_DataMax = high;
    if (!range.isEmpty()) m_data = range;
}

void ValueScale::fitRange(double unit) {
    m_MajorUnit = unit;
    m_Min = m_DataMin;
    if (!m_settings.min && m_DataMin == 0 && m_fit == Fit::xValues) {
        // One interval without points is left out.
        if (std::min(m_data.min, m_DataMax) > 1.2 * unit) m_Min = unit;
    } else if (!m_settings.min && m_DataMin != 0) {
        // Points need more room beside them than the ends of bars.
        const double room = m_fit == Fit::xValues && m_DataMin > 0 ? 0.2 : kSlack;
        // The last tick before the data, not on it: with a unit of 2, 91 starts at 90 but 90 at
        // 88. With 0.2 units of room, 90.3 starts at 88 too.
        m_Min = unit * (std::ceil(m_DataMin / unit - room) - 1);
        const bool isNear = m_DataMin - m_Min <= unit / 10;
        if (m_fit == Fit::values && m_DataMin < 0 && isNear) m_Min -= unit;
        // No value is below -100.
        if (m_fit == Fit::percent) m_Min = std::max(m_Min, unit * std::floor(-100 / unit));
    }
    if (!m_settings.min && m_settings.max && m_DataMin > 0) m_Min = std::max(m_Min, 0.0);

    m_Max = m_DataMax;
    if (m_settings.max) return;
    m_Max = m_Min + unit * std::max(std::ceil((m_DataMax - m_Min) / unit - kSlack), 1.0);
    const double filled = (m_DataMax - m_Min) / (m_Max - m_Min);
    // With Fit::values and a unit of 20, data from 0 to 96 fills 0.96 of 100, so the axis goes on
    // to 120; data up to 94 leaves it at 100.
    const bool isNear = m_fit == Fit::xValues ? filled > 0.9
                        : m_DataMax > 0       ? m_DataMax / m_Max > 0.95
                                              : filled > 0.95;
    // Data that ends at zero needs no room above it. Testing m_data.max as well keeps an axis
    // without data at 0 to 1.
    const bool needsRoom =
        (m_fit == Fit::values || m_fit == Fit::xValues) && m_DataMax != 0 && m_data.max != 0;
    if (needsRoom && isNear) m_Max += unit;
}

void ValueScale::autoScale(int32_t count) {
    count = std::max(count, 1);
    if (m_Log) return autoLogScale(count);
    const double span = m_DataMax - m_DataMin;
    if (m_settings.majorUnit && span / *m_settings.majorUnit < kMostTicks)
        return fitRange(*m_settings.majorUnit);
    // Starts at the power of ten at or below span / count. Each unit needs a full fitRange, since
    // added room counts: 0 to 96 with Fit::values ends at 110 for a unit of 10, which is 11
    // intervals, so a limit of 10 leads to 20 and 120. The second test ends the loop where no unit
    // can do: -5 to 5 never fits into one interval.
    for (double decade = std::pow(10.0, std::floor(std::log10(span / count)));; decade *= 10) {
        for (double multiple : {1, 2, 5}) {
            fitRange(multiple * decade);
            if ((m_Max - m_Min) / m_MajorUnit <= count + kSlack || m_MajorUnit >= span) return;
        }
    }
}

// ---- Logarithmic

// It includes 1, as a linear one includes 0.
void ValueScale::findLogSpan(const DataRange& range) {
    const bool hasValues = range.leastPositive <= range.max;
    // With base 10, values from 20 to 3000 cover the powers 0 to 4. The slack keeps an exact power
    // from being rounded out to the next one.
    m_DataMin = m_settings.min
                    ? toScale(*m_settings.min)
                    : std::min(hasValues ? std::floor(toScale(range.leastPositive) + kSlack) : 0, 0.0);
    m_DataMax = m_settings.max ? toScale(*m_settings.max)
                               : std::max(hasValues ? std::ceil(toScale(range.max) - kSlack) : 0, 0.0);
    if (m_DataMax - m_DataMin < kSlack) {
        if (m_settings.max)
            m_DataMin = m_DataMax - 1;
        else
            m_DataMax = m_DataMin + 1;
    }
}

void ValueScale::autoLogScale(int32_t count) {
    const double span = m_DataMax - m_DataMin;
    // A set unit is a factor: 100 on base 10 means 2 powers per tick. If it rounds to less than
    // one power, the automatic unit applies: a span of 25 in 10 intervals gives 3.
    const double given = m_settings.majorUnit ? std::round(toScale(*m_settings.majorUnit)) : 0;
    m_MajorUnit =
        given >= 1 && span / given < kMostTicks ? given : std::max(std::ceil(span / count - kSlack), 1.0);
    m_Min = m_DataMin;
    m_Max = m_settings.max ? m_DataMax
                           : m_Min + m_MajorUnit * std::max(std::ceil(span / m_MajorUnit - kSlack), 1.0);
}

// ---- The finished scale

void ValueScale::fitToAxis(const AxisRoom& room) {
    constexpr double kLinesPerLabel = 1.1, kLinesPerLevelLabel = 4.7, kWidthsPerLabel = 1.3;

    if (m_isFrozen) return;
    const double lines = (room.length + room.lineHeight) / room.lineHeight;
    if (!room.isHorizontal) {
        const double fitting = std::min(lines / kLinesPerLabel, room.length / room.lineHeight);
        return autoScale(std::min(ToInt(fitting), kMostIntervals));
    }
    // The width of the labels changes with the unit, so each count is scaled and measured anew.
    // Four intervals with labels 50 pixels wide need 50 * 1.3 * 4 = 260 pixels. If none fits, one
    // interval remains.
    for (int32_t count = std::clamp(ToInt(lines / kLinesPerLevelLabel + 0.5), 2, kMostIntervals); count > 0;
         --count) {
        autoScale(count);
        int32_t widest = 0;
        for (int32_t i = 0; i < std::min(getLabelCount(), kMostIntervals + 1); ++i) {
            widest = std::max(widest, room.widthOf(getTickLabel(i)));
        }
        if (widest * kWidthsPerLabel * getMajorCount() <= room.length) return;
    }
}

int32_t ValueScale::getMajorCount() const { return ToInt((m_Max - m_Min) / m_MajorUnit + kSlack); }

double ValueScale::getTickValue(int32_t index) const {
    // In doubles, -0.3 + 3 * 0.1 is about 5.6e-17; the next line turns such a remainder into 0
    // before it reaches a label.
    const double scaled = m_Min + index * m_MajorUnit;
    return fromScale(std::abs(scaled) < m_MajorUnit * kSlack ? 0 : scaled);
}

FormattedValue ValueScale::formatTick(int32_t index) const {
    return m_formatter ? m_formatter(getTickValue(index) / m_settings.displayUnit) : FormattedValue();
}

double ValueScale::fractionOf(double value) const { return (toScale(value) - m_Min) / (m_Max - m_Min); }

double ValueScale::crossingFraction() const {
    return std::clamp(fractionOf(m_settings.crossValue.value_or(0)), 0.0, 1.0);
}

std::vector<double> ValueScale::majorTicks() const {
    std::vector<double> ticks;
    for (int32_t i = 0; i < getLabelCount(); ++i) ticks.push_back(labelPosition(i));
    return ticks;
}

std::vector<double> ValueScale::minorTicks() const {
    constexpr int32_t kPerMajor = 5;

    std::vector<double> ticks;
    // Drops what lies past the end, such as 60 to 90 on a logarithmic axis of base 10 with its
    // maximum set to 50.
    const auto add = [&](double value) {
        if (fractionOf(value) <= 1 + kSlack) ticks.push_back(position(value));
    };
    if (m_Log) {
        const int32_t base = ToInt(m_settings.logBase);
        if ((m_Max - m_Min) * base > kMostTicks) return ticks;
        for (double power = m_Min; power < m_Max; ++power) {
            for (int32_t factor = 1; factor < base; ++factor) add(fromScale(power) * factor);
        }
        return ticks;
    }
    const double span = m_Max - m_Min;
    const bool isGiven = m_settings.minorUnit && span / *m_settings.minorUnit < kMostTicks;
    const double unit = isGiven ? *m_settings.minorUnit : m_MajorUnit / kPerMajor;
    for (int32_t i = 0; i <= ToInt(span / unit + kSlack); ++i) add(m_Min + i * unit);
    return ticks;
}

}  // namespace kx::chart
