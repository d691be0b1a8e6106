/*
 * Checks what a chart looks like by asking its layout instead of comparing pictures. A test builds
 * a SalesChart, changes its host or model, calls layOut and then looks through the figures of the
 * scene: their bounds, their texts, their point counts and the chart item that each stands for.
 * Expected places are worked out from the plot area the layout reports, mostly to within a pixel,
 * so they hold whatever room the fonts take. The last tests draw on the page and read its pixels,
 * or feed extreme values and counts into the gallery's variants. Since a layout is made from the
 * state at the time of the call, changes have to come before it.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "engine/sheet/chart/chart_painter.h"
#include "engine/sheet/chart/pie/slice.h"
#include "engine/sheet/chart/solid/surface_facets.h"
#include "tests/chart/gallery.h"

namespace kx::chart {
namespace {

using testing::ElementsAre;

// Edges may coincide. Staying put when moved into outer is not taken as enough: the right and
// lower edges are compared as well, so that a rectangle larger than outer fails.
bool Contains(const SheetRect& outer, SheetRect inner) {
    return MovedInto(inner, outer) == inner && inner.right() <= outer.right() &&
           inner.bottom() <= outer.bottom();
}

// Gives the texts in the order in which the scene holds them, which the tests rely on when they
// compare whole lists or take the first or last. The item has to match in full, with its series,
// point or axis. Without a match the list is empty, so front and back need a text to be there.
std::vector<std::u16string> TextsOf(const xlsChartLayout& layout, const xlsChartItem& item) {
    std::vector<std::u16string> texts;
    for (const Scene::Figure& figure : layout.scene().figures()) {
        if (figure.shape == Scene::Shape::text && figure.item == item)
            texts.push_back(layout.scene().textOf(figure).text());
    }
    return texts;
}

// Without the room above and below their letters.
void ExpectNoTextOverAnother(const xlsChartLayout& layout) {
    std::vector<std::pair<std::u16string, Polygon>> texts;
    for (const Scene::Figure& figure : layout.scene().figures()) {
        if (figure.shape != Scene::Shape::text) continue;
        const TextBlock& text = layout.scene().textOf(figure);
        // Corners rather than bounds, because slanted texts have bounds that overlap although
        // their letters do not.
        const Polygon corners = text.corners(CentreOf(figure.bounds), -2);
        for (const auto& [other, around] : texts) {
            // Tests the corners of one text and its middle, halfway between two opposite corners.
            // The middle catches texts of the same size in the same place, whose corners only
            // touch the edges of each other. It is asked both ways, as a small text within a large
            // one has corners inside but contains none.
            const auto reachesInto = [](const Polygon& a, const Polygon& b) {
                return std::ranges::any_of(a, [&](Point corner) { return PolygonContains(b, corner); }) ||
                       PolygonContains(b, (a[0] + a[2]) * 0.5);
            };
            EXPECT_FALSE(reachesInto(corners, around) || reachesInto(around, corners))
                << RefString(text.text()).cStr() << " and " << RefString(other).cStr();
        }
        // Added only after the comparison, so a text never meets itself and each pair is looked at
        // once.
        texts.emplace_back(text.text(), corners);
    }
}

TEST(ChartLayout, EveryVariantShowsItsSeriesWithinItselfAndStaysAsItWas) {
    for (const Variant& variant : Variants()) {
        SCOPED_TRACE(variant.name);
        SalesChart sales(variant.type);
        variant.change(sales);
        // Layout and drawing have to leave the model as it was, and must not add fonts to the
        // workbook either: both would change a document that is merely looked at.
        const xlsChartModel before = sales.chart;
        const int32_t fonts = sales.host.workbook.fonts.size();
        const xlsChartLayout layout = sales.layOut();
        layout.draw(sales.painter, {0, 0});
        EXPECT_EQ(sales.chart, before);
        EXPECT_EQ(sales.host.workbook.fonts.size(), fonts);

        EXPECT_TRUE(std::ranges::any_of(layout.scene().figures(),
                                        [](const auto& figure) { return figure.item.series == 0; }));
        for (const Scene::Figure& figure : layout.scene().figures())
            EXPECT_TRUE(Contains(layout.area(), figure.bounds));
        ExpectNoTextOverAnother(layout);
    }
}

// The axis runs from -20 to 80, so 30 lies halfway along it and -10 at a tenth, or at nine tenths
// if reversed. The four values stand for a normal one, a missing one, one below zero and one
// beyond the end of the axis.
TEST(ChartLayout, BarsAndMarkersStandWhereTheAxisPutsTheirValues) {
    for (ChartType type : {ChartType::column, ChartType::bar, ChartType::line, ChartType::scatter}) {
        for (bool reverse : {false, true}) {
            SalesChart sales(type);
            sales.host.series = {{"a", {30, kGap, -10, 500}, {1, 2, 3, 4}}};
            sales.data.valueAxis.valueScale = {.min = -20, .max = 80};
            sales.data.valueAxis.scale.reverse = reverse;
            sales.data.categoryAxis.labelPosition = TickLabelPosition::low;
            const xlsChartLayout layout = sales.layOut();
            const SheetRect plot = layout.plotArea();
            const auto pixelOf = [&](double value) {
                // Share of the axis from its left or lower end. For -10 it is (-10 + 20) / 100 =
                // 0.1, and reversed (80 + 10) / 100 = 0.9.
                const double share = reverse ? (80 - value) / 100 : (value + 20) / 100;
                return type == ChartType::bar ? plot.x + share * plot.width
                                              : plot.bottom() - share * plot.height;
            };
            const auto boundsOf = [&](int32_t point) {
                return layout.scene().boundsOf({ItemKind::point, 0, point});
            };
            EXPECT_FALSE(boundsOf(1));
            // The value 500 is beyond the axis: a bar is cut off at the edge and still seen, a
            // marker out there is not.
            EXPECT_EQ(boundsOf(3).has_value(), IsColumnOrBar(type));
            // The last pair expects 80 for the value 500, the end of the axis where its bar is cut
            // off. Point 1 is left out, as it has no value.
            for (const auto& [point, value] : {std::pair(0, 30), {2, -10}, {3, 80}}) {
                const SheetRect rect = boundsOf(point).value_or(SheetRect());
                if (!IsColumnOrBar(type)) {
                    // Only bars have something to measure at point 3; for lines and scatter its
                    // rectangle is the empty fallback.
                    if (point < 3) {
                        EXPECT_NEAR(rect.centerY(), pixelOf(value), 1);
                    }
                    continue;
                }
                // A bar reaches from zero to its value, and which end comes first depends on the
                // sign, the direction of the axis and whether bars are upright. Taking the smaller
                // and the larger pixel covers all of these. For -10 in a bar chart that is 0.1 to
                // 0.2 of the width.
                EXPECT_NEAR(type == ChartType::bar ? rect.x : rect.y, std::min(pixelOf(0), pixelOf(value)),
                            1);
                EXPECT_NEAR(type == ChartType::bar ? rect.right() : rect.bottom(),
                            std::max(pixelOf(0), pixelOf(value)), 1);
                EXPECT_EQ(layout.scene().hitTest(CentreOf(rect)), (xlsChartItem{ItemKind::point, 0, point}));
            }
        }
    }
}

// Bars swap the axes for the line, whose values 20 and 60 then run along the horizontal axis of 0
// to 100. The points keep x horizontal, with 20 and 60 on that same axis, and their values 1 and 3
// go up the second axis of 0 to 4. Both series therefore have to meet in the same two places.
TEST(ChartLayout, BarsTurnLinesAndPointsKeepTheirXValuesLevel) {
    SalesChart sales(ChartType::stock);
    sales.host.series = {{"bars", {80, 40}}, {"line", {20, 60}}, {"points", {1, 3}, {20, 60}}};
    sales.series(0).chartType = ChartType::bar;
    sales.series(1).chartType = ChartType::line;
    sales.series(2).chartType = ChartType::scatter;
    sales.data.setAxisGroup(sales.series(2), 1);
    sales.data.valueAxis.valueScale = {.min = 0, .max = 100};
    sales.data.secondaryValueAxis->valueScale = {.min = 0, .max = 4};
    const xlsChartLayout layout = sales.layOut();
    const SheetRect plot = layout.plotArea();
    // Two categories have their middles at 0.25 and 0.75 of the height, just where 1 and 3 lie
    // between 0 and 4.
    for (int32_t point : {0, 1}) {
        const double x = plot.x + plot.width * (point == 0 ? 0.2 : 0.6),
                     y = plot.bottom() - plot.height * (point == 0 ? 0.25 : 0.75);
        for (int32_t series : {1, 2}) {
            const SheetRect marker =
                layout.scene().boundsOf({ItemKind::point, series, point}).value_or(SheetRect());
            EXPECT_NEAR(marker.centerX(), x, 1) << series;
            EXPECT_NEAR(marker.centerY(), y, 1) << series;
        }
    }
}

TEST(ChartLayout, ASecondCategoryAxisHasTheCategoriesOfItsSeries) {
    SalesChart sales(ChartType::stock);
    // Columns without x values show the names of the chart on the first axis; the scatter series
    // keeps its x values for the second.
    sales.host.series[0].xs = sales.host.series[1].xs = {};
    sales.series(2).chartType = ChartType::scatter;
    sales.data.setAxisGroup(sales.series(2), 1);
    sales.data.secondaryCategoryAxis.emplace().labelPosition = TickLabelPosition::high;
    sales.data.secondaryCategoryAxis->valueScale = {.min = 0, .max = 10};
    const xlsChartLayout layout = sales.layOut();
    const auto textsOf = [&](AxisId id) { return TextsOf(layout, xlsChartItem::ofAxis(ItemKind::axis, id)); };
    EXPECT_THAT(textsOf(AxisId::category), ElementsAre(u"Apples", u"Pears", u"Plums", u"Cherries", u"Figs"));
    EXPECT_EQ(textsOf(AxisId::secondaryCategory).back(), u"10");
    const SheetRect plot = layout.plotArea(), point = *layout.scene().boundsOf({ItemKind::point, 2, 4});
    // The last x value of the third series is 8, on an axis from 0 to 10.
    EXPECT_NEAR(point.centerX(), plot.x + plot.width * 0.8, 1);
}

// The series on the second axis comes first in the list, so an axis that took the categories of
// the first series, and not of the first series in its group, would show the wrong ones.
TEST(ChartLayout, EachCategoryAxisHasItsOwnWhateverTheOrderOfTheSeries) {
    SalesChart sales(ChartType::stock);
    sales.host.series = {{"above", {1, 2}, {7, 8}}, {"below", {3, 4, 5}, {4, 5, 6}}};
    sales.chart.validate();
    sales.data.setAxisGroup(sales.series(0), 1);
    sales.data.secondaryCategoryAxis.emplace();
    // Lays the chart out anew each time, so that the changes between the expectations take effect.
    const auto textsOf = [&](AxisId id) {
        return TextsOf(sales.layOut(), xlsChartItem::ofAxis(ItemKind::axis, id));
    };
    // Without its value axis, it is opposite the first.
    sales.data.secondaryValueAxis->deleted = true;
    EXPECT_THAT(textsOf(AxisId::category), ElementsAre(u"4", u"5", u"6"));
    EXPECT_THAT(textsOf(AxisId::secondaryCategory), ElementsAre(u"7", u"8"));
    // Series without categories have those of the chart.
    sales.host.series[0].xs = {};
    // Two names only, as the series has two values.
    EXPECT_THAT(textsOf(AxisId::secondaryCategory), ElementsAre(u"Apples", u"Pears"));
    sales.data.setAxisGroup(sales.series(1), 1);
    // Now no series is left in the first group, and its axis shows the names of the chart, three
    // of them like the values of the longer series.
    EXPECT_THAT(textsOf(AxisId::category), ElementsAre(u"Apples", u"Pears", u"Plums"));
}

// In units of a bar's width, the overlap of 50 percent lets the second bar start half a width
// after the first, so the two span 1.5. The gap of 100 percent adds one more, half at each side.
// The only category is thus 2.5 widths wide and the bars start at 0.5 and 1.
TEST(ChartLayout, BarsShareTheirCategoryByGapAndOverlap) {
    SalesChart sales;
    sales.host.series = {{"a", {1}}, {"b", {2}}};
    sales.data.gapWidth = 100;
    sales.data.seriesSpacing = -50;
    const xlsChartLayout layout = sales.layOut();
    const double width = layout.plotArea().width / 2.5;
    for (int32_t series : {0, 1}) {
        const SheetRect bar = *layout.scene().boundsOf({ItemKind::point, series, 0});
        EXPECT_NEAR(bar.x, layout.plotArea().x + width * (0.5 + 0.5 * series), 1);
        EXPECT_NEAR(bar.width, width, 1);
    }
    // In groups of their own the bars no longer share the room. A gap of 100 percent leaves the
    // first 1 / (1 + 1) of the category, a gap of 300 percent leaves the second 1 / (1 + 3).
    sales.series(1).axisGroup = 1;
    sales.series(1).spaces = {300, 0};
    sales.data.setAxisCount(2);
    const xlsChartLayout apart = sales.layOut();
    EXPECT_NEAR(apart.scene().boundsOf({ItemKind::point, 0, 0})->width, apart.plotArea().width / 2, 1);
    EXPECT_NEAR(apart.scene().boundsOf({ItemKind::point, 1, 0})->width, apart.plotArea().width / 4, 1);
}

// The numbers are the points in each piece of the line for 1, 2, missing, 4, 5. Left as a gap it
// gives two pieces of two, bridged one piece of four, and as zero one piece of all five. The
// second series is complete and must stay whole, even when it is stacked on the one with the gap.
TEST(ChartLayout, AMissingValueBreaksALineOrIsBridgedOrIsZero) {
    for (const auto& [blanks, pieces] : {std::pair(BlanksAs::gaps, std::vector<uint32_t>{2, 2}),
                                         {BlanksAs::interpolated, {4}},
                                         {BlanksAs::zero, {5}}}) {
        for (const Grouping grouping : {Grouping::standard, Grouping::stacked}) {
            SalesChart sales(ChartType::line);
            sales.host.series = {{"a", {1, 2, kGap, 4, 5}}, {"b", {1, 2, 3, 4, 5}}};
            sales.data.blanksAs = blanks;
            sales.data.grouping = grouping;
            const xlsChartLayout layout = sales.layOut();
            std::array<std::vector<uint32_t>, 2> found;
            for (const Scene::Figure& figure : layout.scene().figures()) {
                // Lines belong to the series as a whole, while markers carry the kind of a point
                // and are not counted.
                if (figure.item.kind == ItemKind::series) found[figure.item.series].push_back(figure.count);
            }
            EXPECT_EQ(found[0], pieces);
            EXPECT_EQ(found[1], (std::vector<uint32_t>{5}));
        }
    }
}

// A scatter point without an x value has no place and is left out, unless blanks count as zero,
// which gives it one.
TEST(ChartLayout, AMissingXValueIsZeroWhereBlanksAre) {
    for (const BlanksAs blanks : {BlanksAs::gaps, BlanksAs::zero}) {
        SalesChart sales(ChartType::scatter);
        sales.host.series = {{"a", {1, 2, 3}, {4, kGap, 6}}};
        sales.data.blanksAs = blanks;
        const xlsChartLayout layout = sales.layOut();
        EXPECT_EQ(layout.scene().boundsOf({ItemKind::point, 0, 1}).has_value(), blanks == BlanksAs::zero);
    }
}

// A full ring of five has six points, as it returns to the first. A gap opens it but the line
// still runs on from the last spoke to the first: 4, 5, 1, 2 make one piece of four. In the last
// case only 3 and 4 are neighbours, and the 1 between two gaps has nothing to be joined to.
TEST(ChartLayout, TheRingOfARadarIsOpenOnlyWhereValuesAreMissing) {
    const std::pair<std::vector<double>, std::vector<uint32_t>> cases[] = {
        {{1, 2, 3, 4, 5}, {6}},
        {{1, 2, kGap, 4, 5}, {4}},
        {{kGap, 2, 3, 4, 5}, {4}},
        {{1, kGap, 3, 4, kGap}, {2}},
    };
    for (const auto& [values, pieces] : cases) {
        SalesChart sales(ChartType::radar);
        sales.host.series = {{"a", values}};
        const xlsChartLayout layout = sales.layOut();
        std::vector<uint32_t> found;
        for (const Scene::Figure& figure : layout.scene().figures()) {
            if (figure.item.kind == ItemKind::series) found.push_back(figure.count);
        }
        EXPECT_EQ(found, pieces);
    }
}

// From a single label to 900, far more than the pixels of the width, with names from bare numbers
// to ones longer than the chart has room for. Labels have to be dropped, turned, broken or
// shortened before they touch, and the plot still keeps more than a fifth of each side, 96 by 60
// pixels.
TEST(ChartLayout, LabelsFindRoomHoweverManyAndLongTheyAre) {
    for (ChartType type : {ChartType::column, ChartType::bar, ChartType::pie, ChartType::radar}) {
        for (int32_t count : {1, 7, 13, 40, 900}) {
            for (const char* name : {"", "Quarter ", "A name that goes on and on and on and on and on "}) {
                SCOPED_TRACE(testing::Message() << static_cast<int>(type) << ", " << count << " of " << name);
                SalesChart sales(type);
                sales.host.series = {{"a", {}}};
                sales.host.categories.clear();
                for (int32_t i = 0; i < count; ++i) {
                    sales.host.series[0].values.push_back(i % 5 + 1);
                    sales.host.categories.emplace_back(RefString(name) + RefString::number(i));
                }
                sales.showLabels(kShowValue);
                const xlsChartLayout layout = sales.layOut();
                ExpectNoTextOverAnother(layout);
                EXPECT_GT(layout.plotArea().width, SalesChart::kWidth / 5);
                EXPECT_GT(layout.plotArea().height, SalesChart::kHeight / 5);
            }
        }
    }
}

// Labels of value and name are wide for a chart of 320 pixels. Each point has to keep exactly one
// label, so dropping those that do not fit on the left is no way out.
TEST(ChartLayout, ALabelWithoutRoomAtItsSideGoesToTheOther) {
    SalesChart sales(ChartType::line);
    sales.host.series = {{"a", {12, 18, 9, 25, 7}}};
    sales.series(0).label.position = LabelPosition::left;
    sales.showLabels(kShowValue | kShowCategory);
    const xlsChartLayout layout = sales.layOut(320, 250);
    for (int32_t point = 0; point < 5; ++point)
        EXPECT_EQ(TextsOf(layout, {ItemKind::dataLabel, 0, point}).size(), 1u) << point;
    ExpectNoTextOverAnother(layout);
}

// Often only their last word tells them apart.
TEST(ChartLayout, NamesThatFitInAFewLinesAreWhole) {
    SalesChart sales;
    sales.host.setCategories({"A rather long name of one", "A rather long name of two",
                              "A rather long name of three", "A rather long name of four",
                              "A rather long name of five"});
    const std::vector<std::u16string> names =
        TextsOf(sales.layOut(330, 280), xlsChartItem::ofAxis(ItemKind::axis, AxisId::category));
    EXPECT_EQ(names.size(), 5u);
    // A shortened name ends in dots, so a full stop at the end gives it away.
    for (const std::u16string& name : names) EXPECT_FALSE(name.ends_with(u'.'));
}

TEST(ChartLayout, LongNamesBesideBarsTakeLinesRatherThanThePlot) {
    SalesChart sales(ChartType::bar);
    sales.host.setCategories({"Research and development of fruit", "Pears"});
    // Keeps the values in step with the two names; otherwise there would be further categories
    // without one.
    for (ArrayHost::Series& series : sales.host.series) series.values.resize(2);
    const xlsChartLayout layout = sales.layOut();
    EXPECT_GT(layout.plotArea().width, SalesChart::kWidth / 2);
    EXPECT_EQ(TextsOf(layout, xlsChartItem::ofAxis(ItemKind::axis, AxisId::category)).front(),
              u"Research and development of fruit");
}

// The series axis lies beside the plot in depth, so a long name there could squeeze it. The name
// has to be whole and the plot still wider than half the chart.
TEST(Chart3D, TheNameOfTheOnlySeriesLeavesRoomForThePlot) {
    SalesChart sales(ChartType::line);
    sales.host.series = {{"Research and development of fruit", {1, 2, 3}}};
    sales.data.is3D = true;
    sales.data.seriesAxis.emplace();
    sales.chart.legend.setShown(false);
    const xlsChartLayout layout = sales.layOut();
    EXPECT_GT(layout.plotArea().width, SalesChart::kWidth / 2);
    EXPECT_EQ(TextsOf(layout, xlsChartItem::ofAxis(ItemKind::axis, AxisId::series)).front(),
              u"Research and development of fruit");
}

// On an axis from 20 to 50 the values 10 and -5 lie below the visible part and get no label. The
// 20 on its edge counts as seen, and so does the 60, whose bar is cut off at 50.
TEST(ChartLayout, OnlyBarsThatAreSeenHaveLabels) {
    for (const ChartType type : {ChartType::column, ChartType::bar}) {
        SalesChart sales(type);
        sales.host.series = {{"a", {10, 20, 30, 60, -5}}};
        sales.data.valueAxis.valueScale = {.min = 20, .max = 50};
        sales.showLabels(kShowValue);
        const xlsChartLayout layout = sales.layOut();
        std::vector<size_t> labels;
        for (int32_t point = 0; point < 5; ++point)
            labels.push_back(TextsOf(layout, {ItemKind::dataLabel, 0, point}).size());
        EXPECT_THAT(labels, ElementsAre(0, 1, 1, 1, 0));
    }
}

TEST(ChartLayout, DatesAndNamesAroundARadarAreNotBrokenWithinThemselves) {
    for (const ChartType type : {ChartType::column, ChartType::radar}) {
        SalesChart sales(type);
        sales.host.categories = {45322, 45351, 45382, 45412, 45443};
        sales.host.categoryFormat = xlsNumberFormat::fromFile(u"mmm yyyy");
        sales.data.categoryAxis.categoryScale.isDateAxis = true;
        // Replaces the dates for the radar, so the format set above matters to the columns only.
        if (type == ChartType::radar) sales.host.setCategories({"Nectarines", "Mirabelles", "Gooseberries"});
        for (const int32_t width : {240, 270, 300, 360, 420}) {
            const xlsChartLayout layout = sales.layOut(width, 250);
            for (const Scene::Figure& figure : layout.scene().figures()) {
                const bool isLabel = figure.shape == Scene::Shape::text &&
                                     figure.item == xlsChartItem::ofAxis(ItemKind::axis, AxisId::category);
                // Other texts, such as the title, may break; only those of the category axis are
                // held to one line. The widths go from cramped to roomy, as a break may appear at
                // just one of them.
                EXPECT_TRUE(!isLabel || layout.scene().textOf(figure).lineCount() == 1) << width;
            }
        }
    }
}

TEST(ChartLayout, LargeNumbersOfARadarDoNotCoverItsNames) {
    SalesChart sales(ChartType::radar);
    sales.host.series = {{"a", std::vector<double>(12, 930000)}};
    sales.host.categories.assign(12, RefString("Name"));
    ExpectNoTextOverAnother(sales.layOut(480, 290));
}

// The values fall by 2 for each category, so going on for 20 more would lead from 2 down to -38.
// The axis must not follow: its first label stays 0.
TEST(ChartLayout, WhatATrendlineForetellsBeyondTheCategoriesTakesNoRoom) {
    SalesChart sales;
    sales.host.series = {{"a", {10, 8, 6, 4, 2}}};
    sales.data.insertSeries({.trendline = xlsChartTrendline{.parent = 0, .forward = 20}}, -1);
    EXPECT_EQ(TextsOf(sales.layOut(), xlsChartItem::ofAxis(ItemKind::axis, AxisId::value)).front(), u"0");
}

// Both trendlines are appended, so their parents keep the indices 0 and 1. Two equations and the
// labels of all values compete for the room of one small plot.
TEST(ChartLayout, TheEquationsOfTwoTrendlinesAreSideBySide) {
    SalesChart sales(ChartType::line);
    for (const int32_t parent : {0, 1}) {
        sales.data.insertSeries(
            {.trendline =
                 xlsChartTrendline{.parent = parent, .displayEquation = true, .displayRSquared = true}},
            -1);
    }
    sales.showLabels(kShowValue);
    ExpectNoTextOverAnother(sales.layOut(400, 280));
}

// Chart and fonts grow together, yet rounding to pixels could tip the choice of the unit. The
// sizes come out whole at each of these zooms, 357 by 238 at 85 percent for instance, so they add
// no rounding of their own.
TEST(ChartLayout, AxesKeepTheirUnitsWhileTheUserZooms) {
    for (const Variant& variant : Variants()) {
        SCOPED_TRACE(variant.name);
        SalesChart sales(variant.type);
        variant.change(sales);
        const auto unitsAt = [&](int32_t zoom) {
            sales.painter.setZoom(zoom);
            return TextsOf(sales.layOut(420 * zoom / 100, 280 * zoom / 100),
                           xlsChartItem::ofAxis(ItemKind::axis, AxisId::value));
        };
        for (const int32_t zoom : {85, 110, 125, 150, 200, 300})
            EXPECT_EQ(unitsAt(zoom), unitsAt(100)) << zoom;
    }
}

// The length of 240 comes to 16 pixels here, 15 units for each. A tick that crosses the axis has
// the same length in all, 8 pixels to each side.
TEST(ChartLayout, TickMarksLieOnTheSidesOfTheirType) {
    for (const auto& [type, inside, outside] :
         {std::tuple(TickType::inside, 16, 0), {TickType::outside, 0, 16}, {TickType::cross, 8, 8}}) {
        SalesChart sales;
        sales.data.valueAxis.majorTicks = {type, 240};
        const xlsChartLayout layout = sales.layOut();
        const SheetRect axis = *layout.scene().boundsOf(xlsChartItem::ofAxis(ItemKind::axis, AxisId::value));
        // Starts at the edge of the plot, where the axis stands, and widens by its lines alone.
        // Its labels are skipped, as they reach further left than the ticks; the last expectation
        // checks just that.
        int32_t left = layout.plotArea().x, right = left;
        for (const Scene::Figure& figure : layout.scene().figures()) {
            if (figure.item != xlsChartItem::ofAxis(ItemKind::axis, AxisId::value) ||
                figure.shape != Scene::Shape::polyline)
                continue;
            left = std::min(left, figure.bounds.x);
            right = std::max(right, figure.bounds.right());
        }
        EXPECT_EQ(right - layout.plotArea().x, inside);
        EXPECT_EQ(layout.plotArea().x - left, outside);
        EXPECT_LT(axis.x, left);
    }
}

// The names are single words, so a second line could only come from breaking one of them.
TEST(ChartLayout, ATableBelowThePlotBreaksNamesBetweenWordsOnly) {
    SalesChart sales;
    sales.data.dataTable.emplace();
    const xlsChartLayout layout = sales.layOut(360, 280);
    for (const Scene::Figure& figure : layout.scene().figures()) {
        if (figure.shape != Scene::Shape::text) continue;
        EXPECT_EQ(layout.scene().textOf(figure).lineCount(), 1);
    }
}

// Ordered by date, the values are 1, 2, 3, 4, 5, though the host gives them mixed up. The line has
// to go right all the time and, as pixels count downwards, its y has to fall while the values
// rise.
TEST(ChartLayout, ALineThroughDatesNeverGoesBack) {
    for (const ChartType type : {ChartType::line, ChartType::area}) {
        SalesChart sales(type);
        sales.host.series = {{"a", {4, 1, 3, 5, 2}}};
        sales.host.categories = {45412, 45322, 45382, 45443, 45351};
        sales.data.categoryAxis.categoryScale.isDateAxis = true;
        const xlsChartLayout layout = sales.layOut();
        const auto& figures = layout.scene().figures();
        const auto figure =
            std::ranges::find(figures, xlsChartItem{ItemKind::series, 0}, &Scene::Figure::item);
        ASSERT_NE(figure, figures.end());
        // An area goes on after its five values to close its outline, and those further points do
        // run back.
        const std::span<const Point> line = layout.scene().pointsOf(*figure).first(5);
        EXPECT_TRUE(std::ranges::is_sorted(line, {}, &Point::x));
        EXPECT_TRUE(std::ranges::is_sorted(line, std::greater(), &Point::y)) << "the values rise";
    }
}

// A date written in full has 10 characters here, so a shorter or longer text means that it was cut
// or run together. The plot is very flat, but more than two dates still have to fit below it.
TEST(ChartLayout, DatesBelowAFlatPlotAreWhole) {
    SalesChart sales(ChartType::line);
    sales.host.categories = {45292, 45323, 45383, 45536, 45658};
    sales.data.categoryAxis.categoryScale.isDateAxis = true;
    const auto dates =
        TextsOf(sales.layOut(700, 140), xlsChartItem::ofAxis(ItemKind::axis, AxisId::category));
    EXPECT_GT(dates.size(), 2u);
    for (const std::u16string& date : dates) EXPECT_EQ(date.size(), 10u);
}

// Both the names and the legend ask for more than the whole chart of 375 by 228 pixels has.
// Neither may push the other out of the chart or onto it.
TEST(ChartLayout, LongLabelsKeepClearOfALargeLegend) {
    for (LegendPosition position : {LegendPosition::bottom, LegendPosition::top}) {
        SalesChart sales;
        sales.host.categories.clear();
        for (int32_t i = 0; i < 60; ++i)
            sales.host.categories.emplace_back(RefString("Category number ") + RefString::number(i));
        sales.host.series.clear();
        for (int32_t i = 0; i < 25; ++i) {
            sales.host.series.push_back({RefString("A series with a long name ") + RefString::number(i),
                                         std::vector<double>(60, i + 1.0)});
        }
        sales.chart.legend.setPosition(position);
        const xlsChartLayout layout = sales.layOut(375, 228);
        ExpectNoTextOverAnother(layout);
        for (const Scene::Figure& figure : layout.scene().figures())
            EXPECT_TRUE(Contains(layout.area(), figure.bounds));
    }
}

// Each category has at most 300 / 5 = 60 pixels, and turning the labels is switched off. The long
// names can use what the single letters beside them leave free, so none needs to be dropped.
TEST(ChartLayout, AWideLabelMayReachIntoTheRoomOfItsNeighbours) {
    SalesChart sales;
    sales.host.setCategories({"a", "Nectarines", "b", "Nectarines", "c"});
    sales.data.categoryAxis.tickLabels.autoRotate = false;
    EXPECT_EQ(TextsOf(sales.layOut(300, 200), xlsChartItem::ofAxis(ItemKind::axis, AxisId::category)).size(),
              5u);
}

// The first part tries each position from a tiny chart of 180 by 120 pixels to one of 1350 by 900.
// The second checks the entries: deleted ones are missing, and the trendline comes after the
// series.
TEST(ChartLayout, TheLegendKeepsClearOfThePlotAndListsWhatIsSeen) {
    const xlsChartItem legend{ItemKind::legend};
    SalesChart sales;
    for (int position = 0; position <= 4; ++position) {
        sales.chart.legend.setPosition(static_cast<LegendPosition>(position));
        for (int32_t size : {120, 300, 900}) {
            const xlsChartLayout layout = sales.layOut(size * 3 / 2, size);
            const SheetRect box = *layout.scene().boundsOf(legend);
            EXPECT_TRUE(Contains(layout.area(), box));
            EXPECT_FALSE(box.intersects(layout.plotArea())) << position << " at " << size;
        }
    }
    // South is deleted from the legend, so it is missing from the next two lists.
    sales.series(1).legendEntries.push_back({.deleted = true});
    sales.data.insertSeries({.trendline = xlsChartTrendline{2, TrendType::movingAverage}}, 3);
    sales.data.grouping = Grouping::stacked;
    // Stacked columns are listed from the top of the stack down, West before North. Bars side by
    // side, below, have the same reversed order.
    EXPECT_THAT(TextsOf(sales.layOut(900), legend), ElementsAre(u"West", u"North", u"2 per.Mov.Avg.(West)"));
    sales.chart.type = ChartType::bar;
    sales.data.grouping = Grouping::standard;
    EXPECT_THAT(TextsOf(sales.layOut(900), legend), ElementsAre(u"West", u"North", u"2 per.Mov.Avg.(West)"));
    sales.chart.type = ChartType::pie;
    // A pie lists its categories, so the index is that of a point: 3 takes out Cherries.
    sales.series(0).legendEntries.push_back({.index = 3, .deleted = true});
    EXPECT_THAT(TextsOf(sales.layOut(), legend), ElementsAre(u"Apples", u"Pears", u"Plums", u"Figs"));
}

// Some writers give the size where the format has the places of the right and lower edge.
TEST(ChartLayout, ALegendWhosePlaceIsGivenWithoutAUsableSizeIsAsLargeAsItsEntries) {
    SalesChart sales;
    xlsChartManualLayout& place = sales.chart.legend.layout;
    place.x = {LayoutMode::edge, 0.7};
    place.y = {LayoutMode::edge, 0.5};
    const SheetRect automatic = *sales.layOut().scene().boundsOf({ItemKind::legend});
    place.width = {LayoutMode::edge, 0.2};
    // Taken as edges, a right one at 0.2 lies before the left one at 0.7, so the width is of no
    // use. The same goes for a lower edge at 0.3 under an upper one at 0.5, but 0.9 leaves 0.4 of
    // 300, or 120 pixels, and that height is kept.
    for (const double bottom : {0.3, 0.9}) {
        place.height = {LayoutMode::edge, bottom};
        const SheetRect box = *sales.layOut().scene().boundsOf({ItemKind::legend});
        EXPECT_EQ(box.x, automatic.x);
        EXPECT_EQ(box.y, automatic.y);
        EXPECT_EQ(box.width, automatic.width);
        EXPECT_EQ(box.height > automatic.height, bottom > 0.5);
    }
}

TEST(ChartLayout, ALegendBelowThePlotNamesAllSeries) {
    for (const size_t count : {8, 20}) {
        SalesChart sales;
        sales.host.series.clear();
        for (size_t i = 0; i < count; ++i)
            sales.host.series.push_back({RefString("A series with a rather long name"), {1, 2}});
        sales.chart.validate();
        sales.chart.legend.setPosition(LegendPosition::bottom);
        const xlsChartLayout layout = sales.layOut(360, 250);
        EXPECT_EQ(TextsOf(layout, {ItemKind::legend}).size(), count);
        EXPECT_GT(layout.plotArea().height, 250 / 5);
    }
}

// The border of 60 is 4 pixels wide, much for a small legend key. It has to be drawn thinner
// there, so that the fill keeps more than half of the width.
TEST(ChartLayout, ASliceWithAWideBorderHasALegendKeyThatShowsItsColour) {
    SalesChart sales(ChartType::pie);
    sales.series(0).frame.line = SolidLine(kWhite, 60);
    const xlsChartLayout layout = sales.layOut();
    int32_t keys = 0;
    for (const Scene::Figure& figure : layout.scene().figures()) {
        if (figure.item.kind != ItemKind::legend || figure.shape != Scene::Shape::rect) continue;
        const xlsChartFrameFormat& look = layout.scene().lookOf(figure);
        // Skips rectangles without both a fill and a border, which are not keys of slices. The
        // count at the end makes sure that this did not skip the keys too.
        if (!look.fill.isVisible() || !look.line.isVisible()) continue;
        EXPECT_GT(figure.bounds.width - sales.painter.twipToPixel(look.line.width), figure.bounds.width / 2);
        ++keys;
    }
    EXPECT_EQ(keys, 5);
}

TEST(ChartLayout, GroupsOfCategoriesAreNamedBeyondThemOrInTheLegend) {
    SalesChart sales;
    // An empty entry belongs to the group begun before it: Stone-free covers Apples and Pears,
    // Stone starts at Plums, Soft is Figs alone. In the outer level, Sweet starts at Cherries and
    // goes on to Figs. The inner level comes first here and also in the texts of the axis.
    sales.host.outerCategories = {{"Stone-free", "", "Stone", "", "Soft"}, {"", "", "", "Sweet"}};
    for (const ChartType type : {ChartType::column, ChartType::bar}) {
        sales.chart.type = type;
        const xlsChartLayout layout = sales.layOut();
        ExpectNoTextOverAnother(layout);
        const std::vector<std::u16string> texts =
            TextsOf(layout, xlsChartItem::ofAxis(ItemKind::axis, AxisId::category));
        EXPECT_THAT(texts, ElementsAre(u"Apples", u"Pears", u"Plums", u"Cherries", u"Figs", u"Stone-free",
                                       u"Stone", u"Soft", u"Sweet"));
    }
    EXPECT_EQ(ChartValues(sales.chart).categoryText(4), u"Sweet Soft Figs");
    // Where the outer group ends, the inner one does.
    EXPECT_EQ(ChartValues(sales.chart).categoryText(3), u"Sweet Cherries");

    // Slanted names would reach across the lines between the groups.
    sales.host.setCategories({"Nectarines", "Mirabelles", "Gooseberries", "Strawberries", "Figs"});
    sales.chart.type = ChartType::column;
    const xlsChartLayout narrow = sales.layOut(360, 300);
    for (const Scene::Figure& figure : narrow.scene().figures()) {
        const bool isName = figure.shape == Scene::Shape::text && figure.item.axis == AxisId::category;
        EXPECT_TRUE(!isName || narrow.scene().textOf(figure).degrees() % 90 == 0);
    }
}

// The plot must be the same with a title and legend lying over it as with none at all.
TEST(ChartLayout, WhatOverlaysThePlotLeavesItTheRoom) {
    SalesChart sales;
    sales.chart.title.overlay = sales.chart.legend.overlay = true;
    const SheetRect under = sales.layOut().plotArea();
    sales.chart.title.text = {};
    sales.chart.legend.setShown(false);
    EXPECT_EQ(sales.layOut().plotArea(), under);
}

TEST(ChartLayout, ATitleOverThePlotLeavesTheLegendLegible) {
    SalesChart sales;
    sales.chart.title.overlay = true;
    sales.chart.legend.setPosition(LegendPosition::top);
    ExpectNoTextOverAnother(sales.layOut());
}

// On 400 by 300 pixels the plot starts at 0.25 and 0.2, that is 100 and 60. Its width is given as
// a share, 0.5 or 200 pixels; its height as the place of the lower edge, 0.8 or 240, which leaves
// 180. The legend's rectangle counts in 4000ths of the chart: 3000 is 300 pixels across, 1000 is
// 75 down.
TEST(ChartLayout, WhatWasPlacedByHandIsThere) {
    SalesChart sales;
    const auto edge = [](double value) { return xlsChartManualLayout::Fraction{LayoutMode::edge, value}; };
    sales.data.plotLayout = {edge(0.25), edge(0.2), {LayoutMode::factor, 0.5}, edge(0.8)};
    sales.data.plotLayout.innerPlotArea = true;
    sales.chart.title.layout = {edge(0.1), edge(0.05)};
    sales.chart.legend.layout = {.rect = {3000, 1000, 1000, 2000}, .autoPosition = false, .autoSize = false};
    const xlsChartLayout layout = sales.layOut(400, 300);
    EXPECT_EQ(layout.plotArea(), (SheetRect{100, 60, 200, 180}));
    EXPECT_EQ(layout.scene().boundsOf({ItemKind::legend}), (SheetRect{300, 75, 100, 150}));
    EXPECT_EQ(layout.scene().boundsOf({ItemKind::title})->x, 40);

    // Its texts are not cut for a legend that is too narrow.
    sales.chart.legend.layout.rect = {3800, 1000, 200, 2000};
    EXPECT_EQ(TextsOf(sales.layOut(400, 300), {ItemKind::legend}),
              TextsOf(SalesChart().layOut(400, 300), {ItemKind::legend}));

    // Nor do its numbers lose their first digits.
    sales.data.plotLayout.x = edge(0.03);
    const auto numbers =
        sales.layOut(400, 300).scene().boundsOf(xlsChartItem::ofAxis(ItemKind::axis, AxisId::value));
    EXPECT_GE(numbers->x, 0);
}

// The title is moved up to 0.84 of the height, 252 pixels, so the tick labels have to fit above it
// and the plot has to end before 240.
TEST(ChartLayout, TickLabelsKeepClearOfAnAxisTitleThatWasMovedInwards) {
    SalesChart sales;
    sales.data.categoryAxis.setTitleText("The kinds of fruit");
    sales.data.categoryAxis.title->layout = {{LayoutMode::edge, 0.3}, {LayoutMode::edge, 0.84}};
    const xlsChartLayout layout = sales.layOut();
    ExpectNoTextOverAnother(layout);
    EXPECT_LT(layout.plotArea().bottom(), SalesChart::kHeight * 0.8);
}

// A slice goes by the size of its value without the sign, so the total is 1 + 2 + 0 + 1 = 4. The
// missing value has no slice at all. From 90 degrees on, the others take 90, 180, 0 and 90 and end
// at 180, 360, 360 and 450.
TEST(ChartPie, SlicesFillTheCircleAndExplodedOnesStayInThePlot) {
    SalesChart sales(ChartType::pie);
    sales.host.series = {{"a", {1, kGap, -2, 0, 1}}};
    sales.data.firstSliceAngle = 90;
    const ChartValues values(sales.chart);
    const std::vector<Slice> slices = CutSlices(*values.find(0), PointsWithValues(*values.find(0)), 90);
    EXPECT_THAT((std::array{slices[0].end(), slices[1].end(), slices[3].end()}), ElementsAre(180, 360, 450));

    sales.series(0).getPoint(0)->setExplosion(500);
    const xlsChartLayout layout = sales.layOut();
    const SheetRect exploded = *layout.scene().boundsOf({ItemKind::point, 0, 0});
    EXPECT_TRUE(Contains(layout.plotArea(), exploded));
    // Angles run clockwise from the top, so the slice from 90 to 180 degrees is the lower right
    // quarter and moves out that way. It has to clear the middle by more than its own size and
    // still stay in the plot.
    EXPECT_GT(exploded.x, layout.plotArea().centerX() + exploded.width);
    EXPECT_GT(exploded.y, layout.plotArea().centerY() + exploded.height);
}

TEST(ChartPie, TheLabelsOfThinSlicesAreAroundIt) {
    SalesChart sales(ChartType::pie);
    sales.host.series = {{"a", {100, 50, 30, 4, 3, 2, 2, 1, 1, 1, 1, 1}}};
    sales.showLabels(kShowValue);
    const xlsChartLayout layout = sales.layOut();
    // The circle has no figure of its own; the union of its slices gives its bounds.
    SheetRect pie = *layout.scene().boundsOf({ItemKind::point, 0, 0});
    for (int32_t point = 1; point < 12; ++point)
        pie.unionWith(*layout.scene().boundsOf({ItemKind::point, 0, point}));
    // These slices have 4 or less of a total of 196, about 2 percent at most. Their labels have to
    // be centred further from the middle than the radius.
    for (int32_t point = 3; point < 12; ++point) {
        const auto label = layout.scene().boundsOf({ItemKind::dataLabel, 0, point});
        ASSERT_TRUE(label) << point;
        EXPECT_GT((CentreOf(*label) - CentreOf(pie)).length(), pie.width / 2.0) << point;
    }
}

TEST(ChartPie, EverySliceHasItsLabelHoweverLong) {
    for (const ChartType type : {ChartType::pie, ChartType::doughnut}) {
        for (const OfPieKind kind : {OfPieKind::none, OfPieKind::pie, OfPieKind::bar}) {
            SalesChart sales(type);
            sales.host.series.resize(1);
            sales.host.setCategories({"Food and drinks", "Rent and heating", "Clothes and shoes",
                                      "Leisure, travel and culture", "Everything else that costs money"});
            sales.data.ofPie.kind = kind;
            sales.chart.legend.setShown(false);
            sales.showLabels(kShowCategory | kShowPercent);
            const xlsChartLayout layout = sales.layOut(400, 280);
            for (int32_t point = 0; point < 5; ++point)
                EXPECT_TRUE(layout.scene().boundsOf({ItemKind::dataLabel, 0, point})) << point;
            ExpectNoTextOverAnother(layout);
        }
    }
}

// The slice of 4 percent ends at the top, so its label needs room above only. The circle should
// give way downwards to the edge of the plot instead of shrinking on both sides.
TEST(ChartPie, ALabelOnOneSideLeavesItLarge) {
    SalesChart sales(ChartType::pie);
    sales.host.series = {{"a", {96, 4}}};
    sales.showLabels(kShowCategory | kShowPercent);
    const xlsChartLayout layout = sales.layOut();
    const SheetRect pie = *layout.scene().boundsOf({ItemKind::point, 0, 0}), plot = layout.plotArea();
    EXPECT_GT(pie.height, plot.height * 0.8);
    EXPECT_NEAR(pie.bottom(), plot.bottom(), 8);
}

// A gap of 100 percent is half the average of both widths, hence their sum divided by 4. One point
// goes to the second plot, number 4. The slice that stands for it in the main one has the index
// after the last point, 5.
TEST(ChartPie, TheGapToTheSecondPlotGoesByBothWidths) {
    for (const OfPieKind kind : {OfPieKind::pie, OfPieKind::bar}) {
        SalesChart sales(ChartType::pie);
        sales.data.ofPie = {.kind = kind, .splitPosition = 1, .secondPlotSize = 100, .gapWidth = 100};
        const xlsChartLayout layout = sales.layOut();
        SheetRect main = *layout.scene().boundsOf({ItemKind::point, 0, 0});
        for (const int32_t point : {1, 2, 3, 5})
            main.unionWith(*layout.scene().boundsOf({ItemKind::point, 0, point}));
        const SheetRect second = *layout.scene().boundsOf({ItemKind::point, 0, 4});
        EXPECT_NEAR(second.x - main.right(), (main.width + second.width) / 4, 3);
    }
}

// Only the first of the two pies is shown. Its values in the thousands must not stretch the axis,
// which ends at 50 for the columns with their highest value of 45.
TEST(ChartPie, AmongColumnsThereIsOnePieThatLeavesTheAxisToThem) {
    SalesChart sales(ChartType::stock);
    sales.series(1).chartType = sales.series(2).chartType = ChartType::pie;
    sales.host.series[1].values = {1000, 2000, 3000};
    const xlsChartLayout layout = sales.layOut();
    EXPECT_EQ(TextsOf(layout, xlsChartItem::ofAxis(ItemKind::axis, AxisId::value)).back(), u"50");
    EXPECT_TRUE(layout.scene().boundsOf({ItemKind::point, 1, 0}));
    EXPECT_FALSE(layout.scene().boundsOf({ItemKind::point, 2, 0}));
}

// The values are 43, 25, 35, 45 and 12, 160 in all. Without settings the last two go. By value,
// those below 35 go, 25 and 12, but not 35 itself. By percent, only 12 is below 10, with 7.5. A
// custom split names its points.
TEST(ChartPie, EachWayOfSplittingSendsItsPointsToTheSecondPlot) {
    for (const auto& [ofPie, second] : {std::pair<xlsChartOfPie, std::vector<int32_t>>{{}, {3, 4}},
                                        {{.splitPosition = 1}, {4}},
                                        {{.splitType = SplitType::value, .splitValue = 35}, {1, 4}},
                                        {{.splitType = SplitType::percent, .splitPercent = 10}, {4}},
                                        {{.splitType = SplitType::custom, .customSplit = {0, 2}}, {0, 2}}}) {
        SalesChart sales(ChartType::pie);
        sales.data.ofPie = ofPie;
        // Set after the whole assignment above, which would otherwise put the kind back to its
        // default.
        sales.data.ofPie.kind = OfPieKind::bar;
        const xlsChartLayout layout = sales.layOut();
        std::vector<int32_t> inBar;
        for (const Scene::Figure& figure : layout.scene().figures()) {
            // The second plot is a bar, so its parts are rectangles; the slices of the main one
            // have other shapes.
            if (figure.item.kind == ItemKind::point && figure.shape == Scene::Shape::rect)
                inBar.push_back(figure.item.point);
        }
        EXPECT_EQ(inBar, second);
    }
}

TEST(Chart3D, FromAnySideTheBoxFitsAndNearColumnsCoverFarOnes) {
    for (int32_t rotation = 0; rotation < 360; rotation += 45) {
        for (int32_t elevation : {-40, 0, 15, 90}) {
            for (bool perspective : {false, true}) {
                xlsChart3DProjection projection({rotation, elevation, perspective});
                projection.setupBox({1, 0.7, 0.4}, {10, 20, 300, 200});
                for (int corner = 0; corner < 8; ++corner) {
                    // The three bits of the number are x, y and z, so 0 to 7 visits each corner of
                    // the box once. A tenth of a pixel is allowed for rounding.
                    const Point seen = projection.toDevice(
                        Point3{1.0 * (corner & 1), 1.0 * (corner >> 1 & 1), 1.0 * (corner >> 2)});
                    EXPECT_TRUE(seen.x > 9.9 && seen.x < 310.1 && seen.y > 19.9 && seen.y < 220.1);
                }
            }
        }
    }
    // Two columns of the same height, one behind the other and seen level, cover each other. A
    // click on the middle of the first has to find it from the front, and the second once the
    // chart is turned by 180 degrees.
    for (const auto& [rotation, nearest] : {std::pair(0, 0), {180, 1}}) {
        SalesChart sales;
        sales.host.series = {{"front", {5}}, {"back", {5}}};
        sales.data.is3D = true;
        sales.data.view3D = {rotation, 0, true};
        const xlsChartLayout layout = sales.layOut();
        EXPECT_EQ(layout.scene().hitTest(CentreOf(*layout.scene().boundsOf({ItemKind::point, 0, 0}))).series,
                  nearest);
    }
}

TEST(Chart3D, AConeOfZeroIsNotSeen) {
    SalesChart sales;
    sales.host.series = {{"a", {5, 0}}};
    sales.data.is3D = true;
    sales.data.barShape = BarShape::cone;
    const xlsChartLayout layout = sales.layOut();
    EXPECT_TRUE(layout.scene().boundsOf({ItemKind::point, 0, 0}));
    EXPECT_FALSE(layout.scene().boundsOf({ItemKind::point, 0, 1}));
}

TEST(Chart3D, WhereTwoAxesMeetBothHaveTheirLabels) {
    SalesChart sales(ChartType::area);
    sales.data.is3D = sales.data.view3D.perspectiveMode = true;
    // Puts the first category right at the edge, where the value axis starts too, so Apples and 0
    // compete for the same corner.
    sales.data.categoryAxis.categoryScale.between = false;
    sales.data.categoryAxis.majorTicks.type = TickType::none;
    const xlsChartLayout layout = sales.layOut();
    for (const auto& [axis, first] : {std::pair(AxisId::value, u"0"), {AxisId::category, u"Apples"}})
        EXPECT_THAT(TextsOf(layout, xlsChartItem::ofAxis(ItemKind::axis, axis)), testing::Contains(first));
}

// Reversing the category axis moves its start to the right and the value axis with it; reversing
// the value axis moves the names to the top. Labels at the high end are on the opposite side, so
// the last expectation is the other way round.
TEST(Chart3D, AnAxisIsAtTheStartOfTheOneThatItCrosses) {
    const auto middleOf = [](SalesChart& sales, AxisId axis) {
        const xlsChartLayout layout = sales.layOut();
        return CentreOf(*layout.scene().boundsOf(xlsChartItem::ofAxis(ItemKind::axis, axis)));
    };
    for (const bool isReversed : {false, true}) {
        SalesChart sales;
        sales.data.is3D = true;
        sales.data.categoryAxis.scale.reverse = sales.data.valueAxis.scale.reverse = isReversed;
        EXPECT_EQ(middleOf(sales, AxisId::value).x > SalesChart::kWidth / 2, isReversed);
        EXPECT_EQ(middleOf(sales, AxisId::category).y < SalesChart::kHeight / 2, isReversed);
        sales.data.categoryAxis.labelPosition = TickLabelPosition::high;
        // The line stays where the axes cross and would pull the middle of the bounds back to it.
        // Without it the labels decide.
        sales.data.categoryAxis.line = NoLine();
        EXPECT_EQ(middleOf(sales, AxisId::category).y > SalesChart::kHeight / 2, isReversed);
    }
}

TEST(Chart3D, TheSlabsOfATriangleCoverItExactly) {
    // Sums the cross products along the outline as seen from above, in x and z. The area has a
    // sign that depends on the direction of the corners, so a slab has to keep that of its
    // triangle. A facet without corners has none.
    const auto areaOf = [](const Facet& facet) {
        double twice = 0;
        for (size_t i = 0; i < facet.size(); ++i) {
            const Point3 from = facet[i].place, to = facet[(i + 1) % facet.size()].place;
            twice += from.x * to.z - from.z * to.x;
        }
        return twice / 2;
    };
    // One corner lies at 0.5, exactly between two of the four slabs, and must neither be lost nor
    // counted twice. Seen from above the triangle has an area of 0.5.
    const Facet triangle{{{0, 0.05, 0}}, {{1, 0.5, 0}}, {{1, 0.93, 1}}};
    double sum = 0;
    for (int band = 0; band < 4; ++band) sum += areaOf(SlabOf(triangle, band / 4.0, (band + 1) / 4.0));
    EXPECT_NEAR(sum, areaOf(triangle), 1e-12);
}

TEST(ChartPainting, DrawsOnlyInItsRectangleAndFollowsTheValuesOnceInvalidated) {
    SalesChart sales;
    xlsChartPainter painter(sales.chart);
    sales.painter.origin = {7, 9};
    const auto draw = [&] {
        painter.draw(sales.painter, {20, 30, 300, 200});
        return sales.page.pixels();
    };
    const auto first = draw();
    for (int32_t y = 0; y < SalesChart::kHeight; ++y) {
        for (int32_t x = 0; x < SalesChart::kWidth; ++x) {
            // The painter's origin is added to the rectangle: 20 + 7 and 30 + 9. The border is one
            // pixel wide, so the second rectangle is smaller by one on each side.
            const bool isInside = SheetRect{27, 39, 300, 200}.containsPoint(x, y);
            const bool isBorder = isInside && !SheetRect{28, 40, 298, 198}.containsPoint(x, y);
            if (!isInside || isBorder) {
                // White is a pixel left alone. Outside all have to be white and on the border
                // none; what is within depends on the chart and is not asked.
                ASSERT_EQ(sales.page.at(x, y) == 0xFFFF, !isInside) << x << ", " << y;
            }
        }
    }
    EXPECT_EQ(sales.painter.origin, VxPoint(7, 9));
    sales.host.series[0].values[0] = 5;
    // The painter goes by the chart, which cannot know that a number in the host was changed
    // directly, so it has to be told.
    sales.chart.invalidate();
    EXPECT_NE(draw(), first);
}

TEST(ChartPainting, LabelsHaveTheColoursOfTheirNumberFormats) {
    SalesChart sales;
    sales.host.series = {{"a", {-5, 3}}};
    const auto countRed = [&](const char16_t* format) {
        sales.host.valueFormat = xlsNumberFormat::fromFile(format);
        sales.chart.invalidate();
        // Wipes what the previous call left, so that only the red of this drawing is counted.
        sales.page.bitmap.fill(kx::kWhite);
        sales.layOut().draw(sales.painter, {0, 0});
        return std::ranges::count(sales.page.pixels(), RgbToRgb565(255, 0, 0));
    };
    // Shows that nothing else in the chart is pure red. With the second format the negative
    // numbers of the axis are, and the label of -5 then adds to them.
    EXPECT_EQ(countRed(u"0"), 0);
    const auto onAxis = countRed(u"0;[Red]-0");
    EXPECT_GT(onAxis, 0);
    sales.showLabels(kShowValue);
    EXPECT_GT(countRed(u"0;[Red]-0"), onAxis);
}

TEST(ChartPainting, OddValuesSizesAndSettingsDrawSomethingSane) {
    const std::vector<std::vector<double>> odd = {{},
                                                  {0},
                                                  {0, 0, 0},
                                                  {-3, -3},
                                                  {kGap, kGap},
                                                  {1e308, -1e308, 1e-320},
                                                  {INFINITY, 1},
                                                  {1e15, 1e15 + 1},
                                                  {1, kGap, 2}};
    // The fixed seed makes a failure come back in the same round, as long as the order of the
    // variants and of the random draws stays the same.
    std::mt19937 random(3);
    const auto any = [&] { return std::array{INT32_MIN, -1, 0, 1, 90, 255, INT32_MAX}[random() % 7]; };
    for (const Variant& variant : Variants()) {
        // The first nine rounds vary only the values, the other nine the settings as well, so a
        // failure tells which of the two it takes.
        for (size_t i = 0; i < 2 * odd.size(); ++i) {
            SCOPED_TRACE(testing::Message() << variant.name << ' ' << i);
            SalesChart sales(variant.type);
            variant.change(sales);
            sales.showLabels(kLabelContent);
            for (auto& series : sales.host.series)
                series = {"", odd[i % odd.size()], odd[random() % odd.size()], odd[random() % odd.size()]};
            // Gives the second series a list of its own in odd rounds, so that the series may
            // differ in length.
            if (i % 2) sales.host.series[1].values = odd[random() % odd.size()];
            if (i >= odd.size()) {
                xlsChartData& data = sales.data;
                for (int32_t* setting :
                     {&data.gapWidth, &data.seriesSpacing, &data.holeSize, &data.firstSliceAngle,
                      &data.bubbleScale, &data.ofPie.secondPlotSize, &data.view3D.rotation,
                      &data.view3D.elevation, &data.view3D.perspective, &data.view3D.depthPercent,
                      &data.categoryAxis.categoryScale.labelSkip, &data.categoryAxis.categoryScale.markSkip,
                      &data.categoryAxis.categoryScale.crossCategory, &data.categoryAxis.labelOffset,
                      &sales.series(0).explosion, &sales.series(0).formatIndex, &sales.chart.style}) {
                    *setting = any();
                }
                // The cast keeps the lower 16 bits, so INT32_MIN becomes 0 and INT32_MAX becomes
                // -1.
                data.categoryAxis.tickLabels.rotation = static_cast<int16_t>(any());
                data.categoryAxis.categoryScale.dateMin = any();
                data.categoryAxis.categoryScale.dateMajor = {any(), DateUnit::years};
                data.valueAxis.valueScale = {any(), any(), any(), any(), any(), any() > 0};
                sales.chart.legend.layout = {
                    .rect = {any(), any(), any(), any()}, .autoPosition = false, .autoSize = false};
            }
            for (const auto& [width, height] : {std::pair(1, 1), {9, 200}, {160, 120}}) {
                const xlsChartLayout layout = sales.layOut(width, height);
                for (const Scene::Figure& figure : layout.scene().figures()) {
                    // Bounds both coordinates before anything is drawn, as a scale gone wrong
                    // would send figures far off the chart.
                    ASSERT_LT(std::max(std::abs(figure.bounds.x), std::abs(figure.bounds.y)), 100000);
                }
                layout.draw(sales.painter, {0, 0});
            }
        }
    }
}

TEST(ChartPainting, TheFiguresOfTheLargestChartsAreBoundedByThePixels) {
    for (const Variant& variant : Variants()) {
        for (const auto& [seriesCount, pointCount] : {std::pair(3, kMaxPoints), {kMaxSeries - 1, 300}}) {
            SalesChart sales(variant.type);
            variant.change(sales);
            // Resized only after the change of the variant, so that the short lists some variants
            // give are filled up as well.
            sales.host.series.resize(seriesCount);
            for (auto& series : sales.host.series) {
                series.values.resize(pointCount);
                std::ranges::generate(series.values,
                                      std::minstd_rand(&series - sales.host.series.data() + 1));
                series.xs = series.sizes = series.values;
            }
            // Three series with the most points have far more values than the chart has pixels.
            // The limit is the same for both counts, so points that fall together have to share
            // figures.
            EXPECT_LT(sales.layOut().scene().figures().size(), 150000u) << variant.name << ' ' << seriesCount;
        }
    }
}

}  // namespace
}  // namespace kx::chart
