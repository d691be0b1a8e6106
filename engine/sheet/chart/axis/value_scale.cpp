#include "engine/sheet/chart/axis/value_scale.h"

#include <algorithm>

#include "engine/common/numbers.h"

namespace kx::chart {

namespace {

constexpr double kLargest = 1e304;
constexpr double kSmallest = 1e-295;
// Of a unit: what rounding may have added to a value that lies on a tick.
constexpr double kSlack = 1e-6;

// Whether a double has digits enough for ticks between them.
bool AreApart(double low, double high) {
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
      m_isLog(m_settings.logarithmic) {
    const auto isPositive = +[](double value) { return value > kSmallest; };
    const auto fitsScale = m_isLog ? isPositive : +[](double) { return true; };
    for (auto* value : {&m_settings.min, &m_settings.max, &m_settings.crossValue})
        DropUnless(*value, fitsScale);
    for (auto* unit : {&m_settings.majorUnit, &m_settings.minorUnit}) DropUnless(*unit, isPositive);
    if (m_settings.min && m_settings.max && !AreApart(*m_settings.min, *m_settings.max))
        m_settings.max.reset();
    if (!(m_settings.logBase >= 2 && m_settings.logBase <= 1000)) m_settings.logBase = 10;
    if (!(m_settings.displayUnit > kSmallest && m_settings.displayUnit < kLargest))
        m_settings.displayUnit = 1;
    m_isLog ? findLogSpan(range) : findSpan(range);
    autoScale(kMostIntervals);
}

double ValueScale::toScale(double value) const {
    if (!m_isLog) return value;
    return value > 0 ? std::log(value) / std::log(m_settings.logBase) : m_min;
}

double ValueScale::fromScale(double scaled) const {
    return m_isLog ? std::min(std::pow(m_settings.logBase, scaled), kLargest) : scaled;
}

// ---- Linear

// An axis starts at zero unless the values all lie within the last sixth of it.
void ValueScale::findSpan(const DataRange& range) {
    constexpr double kZeroBase = 6;

    double low = m_settings.min.value_or(range.isEmpty() ? 0 : range.min);
    double high = m_settings.max.value_or(range.isEmpty() ? 0 : range.max);
    const auto reachesZero = [&](double far) {
        return m_fit == Fit::percent || !AreApart(low, high) || far / (high - low) < kZeroBase;
    };
    if (!m_settings.min && low > 0 && high > 0 && reachesZero(high)) low = 0;
    if (!m_settings.max && high < 0 && low < 0 && reachesZero(-low)) high = 0;
    if (!AreApart(low, high)) {
        const double bound = m_settings.max ? high : low;
        const double room = std::abs(bound) > kSmallest * 1e3 ? std::abs(bound)
                            : m_fit == Fit::percent           ? 100
                                                              : 1;
        m_settings.max ? low = high - room : high = low + room;
    }
    m_dataMin = low;
    m_dataMax = high;
}

void ValueScale::fitRange(double unit) {
    m_unit = unit;
    m_min = m_dataMin;
    if (!m_settings.min && m_dataMin != 0) {
        const double units = m_dataMin / unit;
        const bool mayTouch = m_fit == Fit::percent || m_fit == Fit::tight;
        m_min = unit * (mayTouch ? std::floor(units + kSlack) : std::ceil(units - kSlack) - 1);
        const bool isNear = m_dataMin - m_min <= unit / 10;
        if (m_fit == Fit::values && m_dataMin < 0 && isNear) m_min -= unit;
    }
    if (!m_settings.min && m_settings.max && m_dataMin > 0) m_min = std::max(m_min, 0.0);

    m_max = m_dataMax;
    if (m_settings.max) return;
    m_max = m_min + unit * std::max(std::ceil((m_dataMax - m_min) / unit - kSlack), 1.0);
    const double filled = (m_dataMax - m_min) / (m_max - m_min);
    const bool isNear = m_fit == Fit::xValues ? filled > 0.9
                        : m_dataMax > 0       ? m_dataMax / m_max > 0.95
                                              : filled > 0.95;
    if ((m_fit == Fit::values || m_fit == Fit::xValues) && m_dataMax != 0 && isNear) m_max += unit;
}

void ValueScale::autoScale(int32_t count) {
    count = std::max(count, 1);
    if (m_isLog) return autoLogScale(count);
    const double span = m_dataMax - m_dataMin;
    if (m_settings.majorUnit && span / *m_settings.majorUnit < kMostTicks)
        return fitRange(*m_settings.majorUnit);
    for (double decade = std::pow(10.0, std::floor(std::log10(span / count)));; decade *= 10) {
        for (double multiple : {1, 2, 5}) {
            fitRange(multiple * decade);
            if ((m_max - m_min) / m_unit <= count + kSlack || m_unit >= span) return;
        }
    }
}

// ---- Logarithmic

// It takes 1 in, as a linear one does 0.
void ValueScale::findLogSpan(const DataRange& range) {
    const bool hasValues = range.leastPositive <= range.max;
    m_dataMin = m_settings.min
                    ? toScale(*m_settings.min)
                    : std::min(hasValues ? std::floor(toScale(range.leastPositive) + kSlack) : 0, 0.0);
    m_dataMax = m_settings.max ? toScale(*m_settings.max)
                               : std::max(hasValues ? std::ceil(toScale(range.max) - kSlack) : 0, 0.0);
    if (m_dataMax - m_dataMin < kSlack)
        m_settings.max ? m_dataMin = m_dataMax - 1 : m_dataMax = m_dataMin + 1;
}

void ValueScale::autoLogScale(int32_t count) {
    const double span = m_dataMax - m_dataMin;
    const double given = m_settings.majorUnit ? std::round(toScale(*m_settings.majorUnit)) : 0;
    m_unit =
        given >= 1 && span / given < kMostTicks ? given : std::max(std::ceil(span / count - kSlack), 1.0);
    m_min = m_dataMin;
    m_max = m_settings.max ? m_dataMax : m_min + m_unit * std::max(std::ceil(span / m_unit - kSlack), 1.0);
}

// ---- Using it

void ValueScale::fitToAxis(const AxisRoom& room) {
    constexpr double kLinesPerLabel = 1.1, kLinesPerLevelLabel = 4.7, kWidthsPerLabel = 1.3;

    if (m_isFrozen) return;
    const double lines = (room.length + room.lineHeight) / room.lineHeight;
    if (!room.isHorizontal) return autoScale(std::min(ToInt(lines / kLinesPerLabel) - 1, kMostIntervals));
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

int32_t ValueScale::getMajorCount() const { return ToInt((m_max - m_min) / m_unit + kSlack); }

double ValueScale::getTickValue(int32_t index) const {
    const double scaled = m_min + index * m_unit;
    return fromScale(std::abs(scaled) < m_unit * kSlack ? 0 : scaled);
}

std::u16string ValueScale::getTickLabel(int32_t index) const {
    return m_formatter ? m_formatter(getTickValue(index) / m_settings.displayUnit) : std::u16string();
}

double ValueScale::fractionOf(double value) const { return (toScale(value) - m_min) / (m_max - m_min); }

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
    const auto add = [&](double value) {
        if (fractionOf(value) <= 1 + kSlack) ticks.push_back(position(value));
    };
    if (m_isLog) {
        const int32_t base = ToInt(m_settings.logBase);
        if ((m_max - m_min) * base > kMostTicks) return ticks;
        for (double power = m_min; power < m_max; ++power) {
            for (int32_t factor = 1; factor < base; ++factor) add(fromScale(power) * factor);
        }
        return ticks;
    }
    const double span = m_max - m_min;
    const bool isGiven = m_settings.minorUnit && span / *m_settings.minorUnit < kMostTicks;
    const double unit = isGiven ? *m_settings.minorUnit : m_unit / kPerMajor;
    for (int32_t i = 0; i <= ToInt(span / unit + kSlack); ++i) add(m_min + i * unit);
    return ticks;
}

}  // namespace kx::chart
