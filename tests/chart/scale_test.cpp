/*
 * Checks the arithmetic behind a drawn chart: bounds and steps of value and date axes, stacking,
 * label texts and trend curves. ScaleOver builds a value axis straight from two numbers, whereas
 * the other chart tests start from a SalesChart, change its host or settings and build ChartValues
 * from it. The trend tests need no chart and work on plain points.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "engine/sheet/chart/axis/category_scale.h"
#include "engine/sheet/chart/axis/value_scale.h"
#include "engine/sheet/chart/plot/trend.h"
#include "engine/sheet/chart/view/label_text.h"
#include "tests/chart/gallery.h"

namespace kx::chart {
namespace {

using testing::DoubleNear;
using testing::ElementsAre;
using Fit = ValueScale::Fit;

// The scale sees just the ends of the data, so two numbers can stand for a whole series.
ValueScale ScaleOver(double low, double high, xlsChartValueScale settings = {}, Fit fit = Fit::values) {
    DataRange range;
    range.add(low);
    range.add(high);
    return {{.valueScale = std::move(settings)}, range, fit};
}

TEST(ChartValueScale, BoundsAndUnitsAreRound) {
    // The fit decides how much room is left: 3 to 97 ends at 120 with Fit::values and at 100 with
    // Fit::tight. A narrow range far from zero, such as 50 to 55, does not start at 0. The rule is
    // not symmetric, for -97 to -3 ends at -100. In percent, a low end of -40 that falls on a step
    // gets one more, to -60, but -100 stays.
    const struct {
        double low, high;
        xlsChartValueScale settings;
        Fit fit;
        double min, max, unit;
    } cases[] = {
        {3, 97, {}, Fit::values, 0, 120, 20},
        {3, 97, {}, Fit::tight, 0, 100, 10},
        {50, 55, {}, Fit::values, 49, 56, 1},
        {0, 0, {}, Fit::values, 0, 1, 0.1},
        {7, 7, {}, Fit::values, 0, 8, 1},
        {-97, -3, {}, Fit::values, -100, 0, 10},
        {-18, 123, {}, Fit::values, -40, 140, 20},
        {0.001, 0.0042, {}, Fit::values, 0, 0.0045, 0.0005},
        {0, 0, {}, Fit::percent, 0, 100, 10},
        {-25, 100, {}, Fit::percent, -40, 100, 20},
        {-40, 100, {}, Fit::percent, -60, 100, 20},
        {-100, 100, {}, Fit::percent, -100, 100, 20},
        {-100, 100, {.majorUnit = 30}, Fit::percent, -120, 120, 30},
        {8, 8.5, {}, Fit::tight, 7.9, 8.5, 0.1},
        {1755, 5878, {}, Fit::xValues, 1000, 7000, 1000},
        {10, 60, {}, Fit::xValues, 0, 70, 10},
        {3410, 3616, {}, Fit::xValues, 3350, 3650, 50},
        {13, 19, {.max = 8, .majorUnit = 10}, Fit::xValues, 0, 8, 10},
        {3, 97, {.majorUnit = 4}, Fit::values, 0, 104, 4},
        {3, 97, {.majorUnit = 1e-9}, Fit::values, 0, 120, 20},
        {3, 97, {.min = 15, .max = 60}, Fit::values, 15, 60, 5},
        {3, 90, {.min = 40, .max = 40}, Fit::values, 40, 100, 10},
        {1, 1000, {.logarithmic = true}, Fit::values, 1, 1000, 1},
        {-5, 30, {.min = -1, .logarithmic = true, .logBase = 2}, Fit::values, 1, 32, 1},
    };
    // Fixed settings win where they can be used. A maximum of 8 below the data and a unit of 10
    // wider than the axis are kept, and a unit of 30 widens percent to -120 and 120. A unit of
    // 1e-9 is ignored, as is a maximum equal to the minimum. A logarithmic axis cannot start at -1
    // and starts at 1; its unit counts powers of the base.
    for (const auto& [low, high, settings, fit, min, max, unit] : cases) {
        const ValueScale scale = ScaleOver(low, high, settings, fit);
        EXPECT_THAT((std::array{scale.min(), scale.max(), scale.majorUnit()}),
                    ElementsAre(DoubleNear(min, 1e-9), DoubleNear(max, 1e-9), DoubleNear(unit, 1e-9)))
            << low << " to " << high;
    }
}

TEST(ChartValueScale, AnyRangeIsCoveredByAFewTicks) {
    std::mt19937 random(1);
    // Magnitudes go from about 1e-290 to 1e292, close to the ends of double but still finite.
    const auto any = [&] { return (random() % 2001 - 1000.0) * std::pow(10.0, random() % 580 - 290.0); };
    for (int round = 0; round < 5000; ++round) {
        // Two rounds in three take a second value within 10 percent of the first, since narrow
        // ranges far from zero strain the rounding most; the others are unrelated.
        const double first = any(), second = round % 3 ? first * (1 + random() % 1000 * 1e-4) : any();
        // std::minmax returns references, so both arguments have to be named variables that live
        // on.
        const auto [low, high] = std::minmax(first, second);
        ValueScale scale = ScaleOver(low, high, {.logarithmic = round % 7 == 0 && low > 0});
        const int32_t count = 1 + round % 10;
        scale.autoScale(count);
        ASSERT_GE(scale.position(low), -1e-5) << low << " to " << high;
        ASSERT_LE(scale.position(high), 1 + 1e-5) << low << " to " << high;
        // Round steps cannot meet a very small count, so up to four intervals are accepted even
        // where one was asked for.
        ASSERT_LE(scale.getMajorCount(), std::max(count, 4)) << low << " to " << high;
        ASSERT_GE(scale.getMajorCount(), 1);
    }
}

TEST(ChartDateScale, StepsAreMonthsOfTheCalendar) {
    SalesChart sales(ChartType::line);
    sales.host.categories = {45322, 45323, 45350, 45400, 45420};  // 31 January to 8 May 2024
    xlsChartAxis& axis = sales.data.categoryAxis;
    axis.categoryScale = {.isDateAxis = true, .dateMajor = {{1, DateUnit::months}}};
    const ChartValues values(sales.chart);
    ASSERT_TRUE(DateScale::appliesTo(axis, values.categories()));
    const DateScale scale(axis, values, values.categories(), false);
    std::vector<std::u16string> labels;
    for (int32_t i = 0; i < scale.getLabelCount(); ++i) labels.push_back(scale.getTickLabel(i));
    // Months are counted from the first date, not from the label before, so the day returns to 31
    // in March after 29 February. 31 May would lie beyond the last date, 8 May.
    EXPECT_THAT(labels, ElementsAre(u"2024-01-31", u"2024-02-29", u"2024-03-31", u"2024-04-30"));
    // Positions go by days: (45371 - 45322) / (45420 - 45322) = 49 / 98.
    EXPECT_DOUBLE_EQ(scale.position(45371), 0.5);

    axis.categoryScale.dateMajor.reset();
    sales.host.categories = {45292, 45322, 45352};  // 1 and 31 January, 1 March
    const ChartValues apart(sales.chart);
    // The dates are 30 days apart, but counting in months would put 1 and 31 January on one spot.
    // In days, 31 January is 30 of 60.
    EXPECT_DOUBLE_EQ(DateScale(axis, apart, apart.categories(), false).position(45322), 0.5);
}

TEST(ChartValues, ColumnsStackEachSignApartAndAreasDoNot) {
    SalesChart sales;
    sales.host.series = {{"a", {1}}, {"b", {-2}}, {"c", {3}}};
    const auto rangeOf = [&](ChartType type, Grouping grouping, int32_t series) {
        sales.chart.type = type;
        sales.data.grouping = grouping;
        const auto [base, top] = ChartValues(sales.chart).find(series)->stack[0];
        // Rounding turns shares such as -33.3 into whole percent and leaves the plain stacks as
        // they are.
        return std::pair(std::round(base), std::round(top));
    };
    EXPECT_EQ(rangeOf(ChartType::column, Grouping::stacked, 1), std::pair(0.0, -2.0));
    // Columns add up each sign by itself, so c stands on a and goes from 1 to 4, skipping b. Areas
    // use the running sum 1 - 2 = -1 and go from there to 2.
    EXPECT_EQ(rangeOf(ChartType::column, Grouping::stacked, 2), std::pair(1.0, 4.0));
    EXPECT_EQ(rangeOf(ChartType::area, Grouping::stacked, 2), std::pair(-1.0, 2.0));
    // Shares are taken of the sum of magnitudes, 1 + 2 + 3 = 6: b is -2 / 6, and c goes from 1 / 6
    // to 4 / 6.
    EXPECT_EQ(rangeOf(ChartType::bar, Grouping::percentStacked, 1), std::pair(0.0, -33.0));
    EXPECT_EQ(rangeOf(ChartType::bar, Grouping::percentStacked, 2), std::pair(17.0, 67.0));
}

TEST(ChartLabelText, ShowsWhatIsAskedForAndWhatThePointHas) {
    SalesChart sales(ChartType::pie);
    sales.host.series = {{"North", {1, 1, 1}}};
    sales.host.valueFormat = xlsNumberFormat::fromFile(u"0.00");
    const ChartValues values(sales.chart);
    const SeriesValues& series = *values.find(0);
    // Three thirds round to 99, so the first is raised to reach 100. Six sixths below round to 17
    // each, and that excess, 102 in all, is left.
    EXPECT_THAT(WholePercentages(series), ElementsAre(34, 33, 33));
    sales.host.series[0].values = {1, 1, 1, 1, 1, 1};
    EXPECT_THAT(WholePercentages(*ChartValues(sales.chart).find(0)), testing::Each(17));
    sales.host.series[0].values = {1, 1, 1};

    // The two sets of facts differ in the percentage: plain has none to show, slice has a third,
    // with 33 as its whole number.
    const LabelFacts plain = FactsOf(values, series, 1), slice{1, u"Pears", 1 / 3.0, 33};
    const auto textOf = [&](uint16_t show, const LabelFacts& facts, LabelNumberFormat format = {}) {
        return buildLabelText(values, series, {.show = show, .numFmt = format, .separator = "; "}, facts)
            .text;
    };
    EXPECT_EQ(textOf(kShowSeriesName | kShowCategory | kShowValue, plain), u"North; Pears; 1.00");
    constexpr LabelNumberFormat kPercent{10, false};
    // Where a percentage is asked for but missing, the value takes its place in its own format,
    // and just once even if the value was asked for as well.
    EXPECT_EQ(textOf(kShowPercent, plain, kPercent), u"1.00");
    EXPECT_EQ(textOf(kShowValue | kShowPercent, plain, kPercent), u"1.00");
    EXPECT_EQ(textOf(kShowCategoryAndPercent, slice), u"Pears; 33%");
    // With both parts shown, the label's percent format goes to the percentage and the value keeps
    // that of its cells.
    EXPECT_EQ(textOf(kShowValue | kShowPercent, slice, kPercent), u"1.00; 33.33%");
    EXPECT_EQ(textOf(kShowValue | kLabelDeleted, slice), u"");
    const xlsChartDataLabel filledIn{.show = kShowValue,
                                     .pattern = "[of] [CATEGORYNAME]: [VALUE] [PERCENTAGE]"};
    // A pattern decides alone: its fields appear even if show does not ask for them, and a bracket
    // that is no known field, like [of], stays as text.
    EXPECT_EQ(buildLabelText(values, series, filledIn, slice).text, u"[of] Pears: 1.00 33%");
}

TEST(ChartTrend, FindsTheCurveThatThePointsLieOn) {
    const struct {
        xlsChartTrendline line;
        double (*curve)(double);
        std::u16string equation;
    } cases[] = {
        {{.type = TrendType::linear}, [](double x) { return 2 * x; }, u"y=2*x"},
        {{.type = TrendType::linear}, [](double x) { return 1.23456 * x - 7; }, u"y=1.234*x-7"},
        {{.type = TrendType::polynomial, .order = 200},
         [](double x) { return x * x * x - 4 * x + 1; },
         u"y=1*x^3-4*x+1"},
        {{.type = TrendType::exponential}, [](double x) { return 3 * std::exp(0.5 * x); }, u"y=3*e^(0.5x)"},
        {{.type = TrendType::logarithmic}, [](double x) { return 2 * std::log(x) + 5; }, u"y=2*ln(x)+5"},
        {{.type = TrendType::exponential, .intercept = 3},
         [](double x) { return 3 * std::exp(0.5 * x); },
         u"y=3*e^(0.5x)"},
        {{.type = TrendType::power}, [](double x) { return 4 * std::pow(x, 1.5); }, u"y=4*x^1.5"},
    };
    for (const auto& [line, curve, equation] : cases) {
        Polygon samples;
        // Nine points lie exactly on the curve. An order of 200 is far more than they can
        // determine, yet the cubic must come back without stray terms.
        for (double x = 1; x <= 9; ++x) samples.push_back({x, curve(x)});
        const std::optional<Trend> trend = Trend::computeTrendCoefficients(line, samples);
        ASSERT_TRUE(trend);
        EXPECT_NEAR(trend->trendValue(4.5), curve(4.5), 1e-6);
        // Coefficients are cut to the digits shown, not rounded: 1.23456 appears as 1.234. Terms
        // that vanish are left out, and a factor of 1 is written.
        EXPECT_EQ(trend->buildTrendEquation(
                      [](double value) { return std::u16string(RefString::numberDouble(value).view()); }),
                  equation);
        EXPECT_NEAR(trend->determination(), 1, 1e-9);
    }
    const std::optional<Trend> loose =
        Trend::computeTrendCoefficients({.forward = 2, .backward = 0.5}, Polygon{{1, 1}, {2, 3}, {3, 2}});
    // The line is 0.5 * x + 1. It is drawn from 1 - 0.5 to 3 + 2, and with residuals of 1.5
    // against a spread of 2 the determination is 1 - 0.75.
    EXPECT_THAT((std::array{loose->minX(), loose->maxX(), loose->determination()}),
                ElementsAre(DoubleNear(0.5, 1e-9), DoubleNear(5, 1e-9), DoubleNear(0.25, 1e-9)));
    const std::optional<Trend> fromZero =
        Trend::computeTrendCoefficients({.intercept = 0}, Polygon{{1, 1}, {2, 3}});
    EXPECT_NEAR(fromZero->trendValue(0), 0, 1e-9);
    // Through the origin the slope is (1 * 1 + 2 * 3) / (1 + 4) = 1.4.
    EXPECT_NEAR(fromZero->trendValue(10), 14, 1e-9);
    // Both points share one x, so no slope exists and there is no trend.
    EXPECT_FALSE(Trend::computeTrendCoefficients({}, Polygon{{1, 2}, {1, 3}}));
    // A period of 3 has its first average at the third point, (3 + 6 + 9) / 3 = 6, then (6 + 9 +
    // 0) / 3 = 5.
    EXPECT_EQ(MovingAverage(Polygon{{1, 3}, {2, 6}, {3, 9}, {4, 0}}, 3), (Polygon{{3, 6}, {4, 5}}));
}

}  // namespace
}  // namespace kx::chart
