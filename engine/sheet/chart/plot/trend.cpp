/*
 * Fits a curve to samples and writes its equation. Exponential, logarithmic and power curves are
 * fitted as straight lines through logarithms of x, y or both, so a single least squares solution
 * serves all types. The x values are shifted and scaled first, and trendValue repeats the same
 * steps for each x. For the equation, expanded turns the coefficients back into those of x itself.
 * Moving averages have no coefficients and are computed apart.
 */
#include "engine/sheet/chart/plot/trend.h"

#include "engine/sheet/functions/linear_algebra.h"

namespace kx::chart {

namespace {

bool TakesLogOfX(TrendType type) { return type == TrendType::logarithmic || type == TrendType::power; }
bool TakesLogOfY(TrendType type) { return type == TrendType::exponential || type == TrendType::power; }

std::optional<double> InterceptOf(const xlsChartTrendline& line) {
    // The intercept is the y at x = 0, which has no logarithm, so it is ignored where x is logged.
    // Where y is logged, it must be positive: 1 becomes 0.
    if (!line.intercept || TakesLogOfX(line.type)) return {};
    if (!TakesLogOfY(line.type)) return line.intercept;
    return *line.intercept > 0 ? std::optional(std::log(*line.intercept)) : std::nullopt;
}

}  // namespace

// The small addition keeps a fitted 2 from being shown as 1.999.
double Trend::cutForLabel(double number) {
    constexpr double kNudge = 1e-6;
    // Digits are cut, not rounded: 1.2346 becomes 1.234. Adding 0.0 turns the negative zero left
    // by -0.0004 into a plain 0.
    return std::trunc(number * 1000 + std::copysign(kNudge, number)) / 1000 + 0.0;
}

std::optional<Trend> Trend::computeTrendCoefficients(const xlsChartTrendline& line,
                                                     std::span<const Point> samples) {
    if (line.type == TrendType::movingAverage) return {};
    Trend trend;
    trend.m_type = line.type;
    Polygon points;
    for (Point sample : samples) {
        if ((TakesLogOfX(line.type) && sample.x <= 0) || (TakesLogOfY(line.type) && sample.y <= 0)) continue;
        trend.m_trendMinX = points.empty() ? sample.x : std::min(trend.m_trendMinX, sample.x);
        trend.m_trendMaxX = points.empty() ? sample.x : std::max(trend.m_trendMaxX, sample.x);
        points.push_back({TakesLogOfX(line.type) ? std::log(sample.x) : sample.x,
                          TakesLogOfY(line.type) ? std::log(sample.y) : sample.y});
    }
    // This also catches an empty list, where both are still 0. From here on there are at least two
    // points, which the division by the spread and the clamp of the order rely on.
    if (trend.m_trendMinX == trend.m_trendMaxX) return {};
    const auto [first, last] = std::ranges::minmax(points, {}, &Point::x);
    const std::optional<double> intercept = InterceptOf(line);
    // Without a set intercept, x runs from -1 to 1: 45000 to 45010 have centre 45005 and spread 5.
    // With one, the centre must stay 0, so that the constant term is the value at x = 0.
    trend.m_centre = intercept ? 0 : (first.x + last.x) / 2;
    trend.m_spread = intercept ? std::max(std::abs(first.x), std::abs(last.x)) : (last.x - first.x) / 2;

    const auto count = static_cast<int32_t>(points.size());
    // A polynomial has fewer powers than there are points: 3 points allow order 2 at most.
    const int32_t order = line.type == TrendType::polynomial
                              ? std::clamp(line.order, 1, std::min(xlsChartTrendline::kMaxOrder, count - 1))
                              : 1;
    // An intercept that is set is not an unknown.
    const int32_t lowest = intercept ? 1 : 0;
    sheet::NumberMatrix design(count, order + 1 - lowest);
    std::vector<double> observed;
    for (int32_t row = 0; row < count; ++row) {
        const double x = (points[row].x - trend.m_centre) / trend.m_spread;
        // With a set intercept the constant column is dropped, so the terms start at x and the
        // intercept is taken off each y. It is put back in front after the fit, so that index and
        // power agree again.
        double term = intercept ? x : 1;
        for (int32_t column = 0; column <= order - lowest; ++column, term *= x) design(row, column) = term;
        observed.push_back(points[row].y - intercept.value_or(0));
    }
    double mean = 0, variation = 0;
    for (double value : observed) mean += value / count;
    for (double value : observed) variation += (value - mean) * (value - mean);
    const sheet::LeastSquares fitted(std::move(design), std::move(observed));
    trend.m_coefficients = fitted.coefficients;
    if (intercept) trend.m_coefficients.insert(trend.m_coefficients.begin(), *intercept);
    // Where y is logged, this measures the fit to the logarithms. Values that are all equal count
    // as fully explained.
    trend.m_determination = variation > 0 ? std::clamp(1 - fitted.residualSquares / variation, 0.0, 1.0) : 1;
    if (!std::ranges::all_of(trend.m_coefficients, [](double each) { return std::isfinite(each); }))
        return {};
    // The range is in the x of the samples, not in logarithms. With a logged x, a backcast that
    // would reach 0 is ignored as a whole: 1 less 1 stays 1.
    trend.m_trendMaxX += line.forecast();
    // There is no logarithm of 0.
    if (!TakesLogOfX(line.type) || trend.m_trendMinX > line.backcast()) trend.m_trendMinX -= line.backcast();
    return trend;
}

double Trend::trendValue(double x) const {
    x = ((TakesLogOfX(m_type) ? std::log(x) : x) - m_centre) / m_spread;
    double y = 0;
    // Horner's rule, from the highest power down.
    for (auto each = m_coefficients.rbegin(); each != m_coefficients.rend(); ++each) y = y * x + *each;
    return TakesLogOfY(m_type) ? std::exp(y) : y;
}

// Horner's rule, on polynomials.
std::vector<double> Trend::expanded() const {
    std::vector<double> plain(m_coefficients.size());
    for (auto each = m_coefficients.rbegin(); each != m_coefficients.rend(); ++each) {
        // Powers are updated from the top, since each needs the old value of the one below.
        // Coefficients {3, 2} with centre 5 and spread 2 go from {2, 0} to {-2, 1}, which is x-2.
        for (size_t power = plain.size(); power-- > 0;) {
            plain[power] = ((power ? plain[power - 1] : 0) - plain[power] * m_centre) / m_spread;
        }
        plain[0] += *each;
    }
    return plain;
}

std::u16string Trend::buildTrendEquation(const std::function<std::u16string(double)>& format) const {
    const std::vector<double> plain = expanded();
    const auto number = [&](double value) { return format(cutForLabel(value)); };
    // The fit gave ln y = a + b*x, or a + b*ln x for a power, hence e^a as the factor.
    if (m_type == TrendType::exponential)
        return u"y=" + number(std::exp(plain[0])) + u"*e^(" + number(plain[1]) + u"x)";
    if (m_type == TrendType::power) return u"y=" + number(std::exp(plain[0])) + u"*x^" + number(plain[1]);

    constexpr double kNothing = 1e-9;
    std::u16string terms;
    for (size_t power = plain.size(); power-- > 0;) {
        if (std::abs(plain[power]) <= kNothing) continue;
        // The sign is that of the number as shown: -0.0004 is written as 0 and needs a plus.
        if (!terms.empty() && cutForLabel(plain[power]) >= 0) terms += u'+';
        terms += number(plain[power]);
        if (power > 0) terms += m_type == TrendType::logarithmic ? u"*ln(x)" : u"*x";
        // A single character holds powers up to 9 only.
        if (power > 1) terms += {u'^', static_cast<char16_t>(u'0' + power)};
    }
    return u"y=" + (terms.empty() ? u"0" : terms);
}

Polygon MovingAverage(std::span<const Point> samples, int32_t period) {
    const auto length = static_cast<size_t>(std::max(period, 1));
    Polygon averages;
    double sum = 0;
    for (size_t i = 0; i < samples.size(); ++i) {
        // The running sum drops the sample that leaves the window. Period 3 over 1, 2, 3, 7 gives
        // 6 / 3 = 2, then (6 + 7 - 1) / 3 = 4. Fewer samples than the period give nothing.
        sum += samples[i].y - (i >= length ? samples[i - length].y : 0);
        if (i + 1 >= length) averages.push_back({samples[i].x, sum / static_cast<double>(length)});
    }
    return averages;
}

}  // namespace kx::chart
