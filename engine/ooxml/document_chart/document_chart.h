// A chart of a document or a slide, while it is drawn or changed: a chart object in a workbook of its own.
//
// Pages hold no such thing, only a picture whose source is a chart part (OpcChartSource). A change makes a
// new part, in a small package of its own; so undo, the clipboard and the writers treat all charts alike.
#pragma once

#include "engine/api/protocol/events_text.h"
#include "engine/ooxml/chart_reader/embedded_chart.h"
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
    // Of TextChartEvent::changes.
    enum Change : uint32_t {
        kKind = 0x0C1,
        kTitle = 0x004,
        kCategoryTitle = 0x008,
        kValueTitle = 0x010,
        kLegend = 0x020,
        kData = 0x200
    };

    // With all that the request says, for a frame of so many twips. Null for an unknown type.
    static std::unique_ptr<DocumentChart> createFromChartRecord(const TextChartEvent& request, VxPoint size);
    // Null where it cannot be read. The package outlives it.
    static std::unique_ptr<DocumentChart> read(const PackageChart& source);

    chart::xlsChartObject& object() { return *m_object; }
    TextChartEvent describe();
    // What its `changes` name.
    void applyChartInfo(const TextChartEvent& request);
    // With the workbook of its numbers, for other programs. Throws EngineError without room for temporary
    // files.
    std::shared_ptr<OpcChartSource> toSource(VxPoint size);

private:
    explicit DocumentChart(ChartSurroundings surroundings);
    // Answers the id of the relationship to the new part.
    std::string writeChangedPart(xlsx::writer::XlsxWriter& save, const std::string& numbers);
    void applyDataInfo(const TextChartEvent& request, chart::ChartType type);

    ChartSurroundings m_surroundings;
    sheet::xlsWorkbook m_workbook{sheet::xlsWorkbook::Origin::xlsx};
    std::optional<chart::xlsChartObject> m_object;
    OpcPackage* m_package = nullptr;  // that it was read from; null for a new chart
    std::string m_part;
    bool m_hasNewNumbers = true;  // else those of its file hold
    std::string m_embeddedWorkbook;
};

}  // namespace kx
