// A chart on a sheet: the drawing object that owns the model, and is its host. It is updated when its cells
// change or move. Its own fill, line and text are not used; the chart area has them.
#pragma once

#include <map>

#include "engine/sheet/chart/chart_painter.h"
#include "engine/sheet/chart/model/chart.h"
#include "engine/sheet/chart/model/chart_host.h"
#include "engine/sheet/chart/model/saved_form.h"
#include "engine/sheet/chart/object/series_refs.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::chart {

class xlsChartObject final : public sheet::xlsShapeBase, public xlsChartHost, private xlsChartListener {
public:
    explicit xlsChartObject(sheet::xlsSheet& sheet);
    ~xlsChartObject() override;
    // Null for another kind of object, and for null.
    static xlsChartObject* of(sheet::xlsShapeBase* object) { return dynamic_cast<xlsChartObject*>(object); }
    static const xlsChartObject* of(const sheet::xlsShapeBase* object) {
        return dynamic_cast<const xlsChartObject*>(object);
    }

    xlsChart chart{this};
    // Indexed like the series; empty for a trendline. After a change, call markDataStale.
    std::vector<xlsChartRef> refs;
    bool seriesInRows = false;

    // The values will be read again, and the chart laid out again.
    void markDataStale();
    // Before the model or the references change.
    void remember(sheet::AdjustRecorder& recorder);
    // Adds both at the end, with the same index. Null when the chart is full.
    xlsChartSeries* appendSeries(xlsChartSeries series, xlsChartRef cells);
    // Sets one series for each, at most kMaxSeries. Existing series keep their formats and trendlines, and
    // new ones look like the last of them.
    void setSeriesRefs(std::vector<xlsChartRef> cells);
    // The present values of the formula, which writers store in the file.
    const SeriesItems& itemsOf(int32_t series, ValueKind kind) const;
    // See SavedChart.
    SavedChart savedForm(bool fixesColors) const;
    // The chart of a sheet that consists of only a chart; null for other sheets.
    static const xlsChartObject* ofChartSheet(const sheet::xlsSheet& sheet);

    // ---- The drawing object
    sheet::ObjectType getObjType() const override { return sheet::ObjectType::chart; }
    SheetRect getOuterBounds() const override;
    void draw(Painter& painter, const SheetRect& frame) const override;
    bool hitTest(const SheetRect& frame, VxPoint point) const override;
    void valuesChanged() override { m_loadedAt.reset(); }
    void adjustReferences(const sheet::ReferenceChange& change, sheet::AdjustRecorder* recorder) override;

    // ---- The host
    void refreshData() override;
    int32_t getSeriesCount() const override { return static_cast<int32_t>(refs.size()); }
    int32_t getPointCount(int32_t series) const override;
    bool isSeriesHidden(int32_t series) const override;
    xlsChartPointValues fillPoint(int32_t series, int32_t point) const override;
    sheet::xlsOperand getCategoryValue(int32_t point) const override;
    std::vector<std::vector<RefString>> getOuterCategories() const override;
    RefString getSeriesNameText(int32_t series) const override;
    RefString getCellText(const sheet::FormulaPtr& cell, const RefString& own) const override;
    RefString getLabelText(int32_t series, int32_t point) const override;
    std::vector<double> getErrorAmounts(int32_t series, ValueKind side) const override;
    const xlsNumberFormat* getSourceFormat(int32_t series, ValueKind kind) const override;
    sheet::xlsWorkbook& getFormatContext() const override;
    bool isSheetProtected() const override;

private:
    // Changes whenever cells may have changed.
    struct Stamp {
        int64_t changes = 0;
        int32_t loadedSheets = 0;
        friend bool operator==(const Stamp&, const Stamp&) = default;
    };

    void dropSeries(const std::vector<int32_t>& lost);
    xlsChartObject(const xlsChartObject& other, sheet::xlsEditContext& context);
    std::unique_ptr<sheet::xlsShapeBase> copy(sheet::xlsEditContext& context) const override;
    void onChartChanged() override;
    Stamp stamp() const;
    // Reads the values if they are stale.
    void loadAllSeries() const;
    const SeriesItems& loadedItems(int32_t series, ValueKind kind) const;
    const sheet::xlsOperand& itemAt(int32_t series, ValueKind kind, int32_t point) const;
    // The first that has any.
    int32_t seriesWithCategories() const;

    mutable std::vector<LoadedSeries> m_loaded;
    mutable std::optional<Stamp> m_loadedAt;
    // The texts of cells as they were seen last, for when the cells are gone.
    mutable std::map<sheet::FormulaPtr, RefString> m_cellTexts;
    mutable bool m_hasNewValues = false;  // the chart has not been invalidated for them yet
    mutable xlsChartPainter m_chartPainter{chart};
};

}  // namespace kx::chart
