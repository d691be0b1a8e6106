// One step of a chart's history: all of its model as it was before.
#pragma once

#include "engine/sheet/chart/model/chart.h"

namespace kx::chart {

class xlsChartUndoRecord {
public:
    // Before the change. The chart outlives it.
    xlsChartUndoRecord(xlsChart& chart, RefString name)
        : m_pChart(&chart), m_snapshot(chart), m_Name(std::move(name)) {}

    const RefString& getPresentationName() const { return m_Name; }
    // Undoes and redoes in turn: it is the `exchange` of AdjustRecorder::willChange.
    void swap() {
        std::swap<xlsChartModel>(*m_pChart, m_snapshot);
        m_pChart->notifyListeners();
    }

private:
    xlsChart* m_pChart;
    xlsChartModel m_snapshot;
    RefString m_Name;
};

}  // namespace kx::chart
