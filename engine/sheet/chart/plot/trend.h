// A curve fitted to points by least squares, and its equation.
#pragma once

#include <span>
#include <string>

#include "engine/sheet/chart/model/chart_values.h"
#include "engine/sheet/chart/view/geometry.h"

namespace kx::chart {

class Trend {
public:
    // Points that are invalid for the type, such as those without a logarithm, are ignored. Nothing for fewer
    // than two that differ in x, and for a moving average.
    static std::optional<Trend> computeTrendCoefficients(const xlsChartTrendline& line,
                                                         std::span<const Point> samples);

    double trendValue(double x) const;
    // The range in which it is drawn, including the forecast.
    double minX() const { return m_trendMinX; }
    double maxX() const { return m_trendMaxX; }
    // R squared: how much of the points' variation it explains, from 0 to 1.
    double determination() const { return m_determination; }
    // A number as labels show it, cut to three decimals.
    static double cutForLabel(double number);
    // "y=2*x+1". `format` writes a number.
    std::u16string buildTrendEquation(const std::function<std::u16string(double)>& format) const;

private:
    // The coefficients of a polynomial in x itself, by rising powers.
    std::vector<double> expanded() const;

    TrendType m_type = TrendType::linear;
    // The coefficients of a polynomial in (x - m_centre) / m_spread, which keeps the powers of dates apart.
    // For some types x or y are their logarithms.
    std::vector<double> m_coefficients;
    double m_centre = 0, m_spread = 1;
    double m_trendMinX = 0, m_trendMaxX = 0;
    double m_determination = 0;
};

// Each average is at the x of its last point.
Polygon MovingAverage(std::span<const Point> samples, int32_t period);

}  // namespace kx::chart
