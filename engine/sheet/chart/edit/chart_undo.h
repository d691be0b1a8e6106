// One undoable change of a chart: a copy of its whole model before the change.
#pragma once

#include "engine/sheet/chart/model/chart.h"

namespace kx::chart {

class xlsChartUndoRecord {
public:
    // To be created before the change. The chart must outlive it.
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
