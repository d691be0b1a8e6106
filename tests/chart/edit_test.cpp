/*
 * Plays taps and drags on a chart view and checks what is selected, where the elements end up and
 * what can be undone. A tap picks the item under it, a gesture on the selected item yields a
 * tracker, and releasing that tracker changes the chart. The view then passes an undo record to
 * its listener, which the fixture keeps in history. Positions come from the view's current layout,
 * so they are asked for again after a change.
 */
#include <gtest/gtest.h>

#include "engine/sheet/chart/edit/chart_view.h"
#include "tests/chart/gallery.h"

namespace kx::chart {
namespace {

struct ChartWindow : testing::Test, SalesChart {
    ChartWindow() {
        // The labels and the axis title have to be there before the view lays out the chart,
        // because a later test drags them.
        showLabels(kShowValue);
        data.valueAxis.setTitleText("Tons");
        view.setBounds(kWidth, kHeight);
        view.undoListener = [this](xlsChartUndoRecord record) { history.push_back(std::move(record)); };
    }

    SheetRect boundsOf(const xlsChartItem& item) { return view.getLayout().scene().boundsOf(item).value(); }
    static VxPoint middleOf(const SheetRect& rect) {
        return {rect.x + rect.width / 2, rect.y + rect.height / 2};
    }
    SheetRect selectedRect() { return view.getSelection().movableRect(view.getLayout()).value(); }
    // An ASSERT_TRUE that fails leaves just this function, and the test goes on to its own checks.
    void drag(VxPoint from, VxPoint offset) {
        const auto tracker = view.onGestureStart(from);
        ASSERT_TRUE(tracker);
        tracker->onRelease({from, {from.x + offset.x, from.y + offset.y}});
    }

    xlsChartView view{chart, painter};
    std::vector<xlsChartUndoRecord> history;
};

// The same spot is tapped twice: first the whole series is selected, then the point in it. A
// selected point cannot be dragged, so no tracker comes back.
TEST_F(ChartWindow, TapsSelectTheSeriesAndThenItsPoint) {
    const xlsChartItem point{ItemKind::point, 1, 2};
    view.onTap(middleOf(boundsOf(point)));
    EXPECT_EQ(view.getSelection().getSelectedItem(), (xlsChartItem{ItemKind::series, 1}));
    view.onTap(middleOf(boundsOf(point)));
    EXPECT_EQ(view.getSelection().getSelectedItem(), point);
    EXPECT_FALSE(view.onGestureStart(middleOf(boundsOf(point))));
}

TEST_F(ChartWindow, ElementsStayWhereTheyAreDroppedUntilThatIsUndone) {
    const xlsChartItem items[] = {{ItemKind::title},
                                  {ItemKind::legend},
                                  xlsChartItem::ofAxis(ItemKind::title, AxisId::value),
                                  {ItemKind::dataLabel, 0, 1}};
    for (const xlsChartItem& item : items) {
        SCOPED_TRACE(static_cast<int>(item.kind));
        const xlsChartModel before = chart;
        SheetRect rect = boundsOf(item);
        // A data label takes two taps, like a point in its series; for the other items the second
        // tap must leave the selection as it is.
        for (int taps = 0; taps < 2; ++taps) view.onTap(middleOf(rect));
        ASSERT_EQ(view.getSelection().getSelectedItem(), item);
        // Items in the right half move 30 to the left and the others 30 to the right, which keeps
        // them inside the chart.
        const VxPoint offset{rect.x > kWidth / 2 ? -30 : 30, 17};
        drag(middleOf(rect), offset);
        rect.offset(offset.x, offset.y);
        EXPECT_EQ(boundsOf(item), rect);

        const xlsChartModel after = chart;
        // A swap exchanges the record's state with that of the chart, so one record both undoes
        // and redoes. The third swap undoes again, and the next item starts from the untouched
        // chart.
        history.back().swap();
        EXPECT_TRUE(before == chart);
        history.back().swap();
        EXPECT_TRUE(after == chart);
        history.back().swap();
    }
}

TEST_F(ChartWindow, AHandleResizesThePlot) {
    const SheetRect plot = boundsOf({ItemKind::plot});
    view.onTap({plot.right() - 8, plot.y + 8});
    ASSERT_EQ(view.getSelection().getSelectedKind(), ItemKind::plot);
    SheetRect rect = selectedRect();
    // The drag starts at the lower right corner, so the upper left one stays put: the width falls
    // by 100 and the height by 50.
    drag({rect.right(), rect.bottom()}, {-100, -50});
    rect.width -= 100, rect.height -= 50;
    EXPECT_EQ(selectedRect(), rect);
    EXPECT_EQ(history.back().getPresentationName(), RefString("Resize Plot"));
}

}  // namespace
}  // namespace kx::chart
