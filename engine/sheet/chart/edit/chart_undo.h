// One step of a chart's history: all of its model as it was before.
#pragma once

#include "engine/sheet/chart/model/chart.h"

namespace kx::chart {

class xlsChartUndoRecord {
public:
    // Before the change. The chart outlives it.
    xlsChartUndoRecord(xlsChart& chart, RefString name)
        : m_chart(&chart), m_snapshot(chart), m_name(std::move(name)) {}

    const RefString& getPresentationName() const { return m_name; }
    // Undoes and redoes in turn: it is the `exchange` of AdjustRecorder::willChange.
    void swap() {
        std::swap<xlsChartModel>(*m_chart, m_snapshot);
        m_chart->notifyListeners();
    }

private:
    xlsChart* m_chart;
    xlsChartModel m_snapshot;
    RefString m_name;
};

}  // namespace kx::chart
