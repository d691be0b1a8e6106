// A chart of a document or a slide while it is drawn or changed: a chart object in a temporary workbook.
//
// Pages only have a picture whose source is a chart part (OpcChartSource). A change creates a new part in a
// separate small package, so that undo, the clipboard and the writers can treat all charts alike.
#pragma once

#include "engine/api/protocol/events_text.h"
#include "engine/ooxml/chart_reader/embedded_chart.h"
#include "engine/ooxml/document_chart/chart_workbook.h"
#include "engine/ooxml/package/package_chart.h"
#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/model/workbook.h"

namespace kx {

class OpcChartSource;
namespace xlsx::writer {
struct XlsxWriter;
}

class DocumentChart {
public:
    // Flags of TextChartEvent::changes.
    enum Change : uint32_t {
        kKind = 0x0C1,
        kTitle = 0x004,
        kCategoryTitle = 0x008,
        kValueTitle = 0x010,
        kLegend = 0x020,
        kData = 0x200
    };

    // Creates the chart that the request describes, for a frame of this size in twips. Null for an unknown
    // type.
    static std::unique_ptr<DocumentChart> createFromChartRecord(const TextChartEvent& request, VxPoint size);
    // The chart of a workbook, with its numbers. Null if a table of them would lose some: levels of
    // categories, and the amounts of error bars.
    static std::unique_ptr<DocumentChart> copyOf(const chart::xlsChartObject& source);
    // Null if it cannot be read. The package must outlive the chart.
    static std::unique_ptr<DocumentChart> read(const PackageChart& source);

    chart::xlsChartObject& object() { return *m_object; }
    TextChartEvent describe();
    // Applies the changes selected by `request.changes`. Throws EngineError when the numbers are in a
    // workbook that cannot be changed (ChartWorkbook); this chart is then of no more use.
    void applyChartInfo(const TextChartEvent& request);
    // Includes a workbook with its data, for other programs. Throws EngineError if temporary files cannot be
    // written, or the workbook would lose something.
    std::shared_ptr<OpcChartSource> toSource(VxPoint size);

private:
    explicit DocumentChart(ChartSurroundings surroundings);
    // Returns the id of the relationship to the new part.
    std::string writeChangedPart(xlsx::writer::XlsxWriter& save, const std::string& numbers);
    void applyDataInfo(const TextChartEvent& request, chart::ChartType type);

    ChartSurroundings m_surroundings;
    sheet::xlsWorkbook m_workbook{sheet::xlsWorkbook::Origin::xlsx};
    std::unique_ptr<chart::xlsChartObject> m_object;
    OpcPackage* m_package = nullptr;  // the package from which it was read; null for a new chart
    std::string m_part;
    bool m_hasNewNumbers = true;  // otherwise the embedded workbook of its package is kept
    std::string m_embeddedWorkbook;
    std::unique_ptr<ChartWorkbook> m_changedWorkbook;  // the same with new numbers
};

}  // namespace kx
