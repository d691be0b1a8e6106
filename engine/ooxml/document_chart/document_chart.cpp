/*
 * Keeps a chart as an object in a temporary workbook while it is drawn or changed, and turns it
 * back into a chart part in a small package. A chart starts from a chart part, a request or a
 * chart of another workbook. applyChartInfo changes it, describe reports its state in the record
 * type that requests use, and toSource writes it. New numbers pass through applyDataInfo, which
 * sets m_hasNewNumbers; that flag decides whether toSource writes the new numbers or copies the
 * embedded workbook as it was. A chart that was read keeps a pointer to its package and needs it
 * again when written.
 */
#include "engine/ooxml/document_chart/document_chart.h"

#include <algorithm>

#include "engine/common/stream/stream.h"
#include "engine/common/text/utf8.h"
#include "engine/ooxml/chart_reader/chart_reader.h"
#include "engine/ooxml/document_chart/axis_limits.h"
#include "engine/ooxml/document_chart/chart_numbers.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/ooxml/xlsx_reader/xlsx_reader.h"
#include "engine/ooxml/xlsx_writer/chart/chart_part.h"
#include "engine/ooxml/xlsx_writer/save_state.h"
#include "engine/ooxml/xlsx_writer/xlsx_writer.h"
#include "engine/sheet/chart/edit/chart_options.h"
#include "engine/sheet/chart/edit/chart_room.h"
#include "engine/sheet/chart/model/chart_style.h"
#include "engine/sheet/chart/model/chart_values.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/model/edit_context.h"

namespace kx {

using namespace chart;

namespace {

// A placeholder for the page: only its relationship to the chart is written.
constexpr char kHostPart[] = "page.xml";

std::shared_ptr<CStream> ArchiveOf(OpcWriter& package) {
    auto archive = std::make_shared<CMemStream>();
    package.write(*archive);
    // Writing leaves the position at the end, so the stream is rewound for its reader.
    archive->seek(0);
    return archive;
}

// The order of the members matters: source is constructed from package and refers to it, so
// package has to be made first and destroyed last.
struct ChartWithPackage {
    ChartWithPackage(std::shared_ptr<CStream> archive, const std::string& id, const ChartSurroundings& around)
        : package(std::move(archive)),
          source(package, kHostPart, id, std::make_shared<ChartSurroundings>(around)) {}

    OpcPackage package;
    OpcChartSource source;
};

// Codes that are only sent to the app.
constexpr uint16_t kStockType = 12, kNoSubType = 3;

// There is no chart type for stocks in the model; a flat line chart with high-low lines counts as
// one.
bool IsStock(const xlsChartModel& chart) {
    return chart.type == ChartType::line && chart.data.hasHighLowLines() && !chart.is3D();
}

// A barType above percentStacked is not a grouping and gives the standard one. A dimension of 1
// means 3D, which is also what describe stores there for a 3D chart.
ChartKind KindOf(const TextChartEvent& request, ChartType type) {
    const bool isGrouping = request.barType <= static_cast<uint16_t>(Grouping::percentStacked);
    return {type, isGrouping ? Grouping(request.barType) : Grouping::standard, request.dimension == 1};
}

// Goes the other way from KindOf: stock charts, and types without categories, report kNoSubType
// instead of a grouping.
uint16_t SubTypeOf(const xlsChartModel& chart) {
    return isCategoryChart(chart.type) && !IsStock(chart) ? static_cast<uint16_t>(chart.data.grouping)
                                                          : kNoSubType;
}

// Whether they fit into one table. Error bars and labels may have cells of their own, and categories levels.
bool HasPlainNumbers(const xlsChartObject& object) {
    for (int32_t series = 0; series < object.getSeriesCount(); ++series) {
        const auto hasOwn = [&](ValueKind kind) { return !object.itemsOf(series, kind).items.empty(); };
        if (!object.itemsOf(series, ValueKind::categories).outerLevels.empty() ||
            std::ranges::any_of(kErrorKinds, hasOwn) || hasOwn(ValueKind::labelTexts))
            return false;
    }
    return true;
}

}  // namespace

DocumentChart::DocumentChart(ChartSurroundings surroundings) : m_surroundings(std::move(surroundings)) {
    xlsx::AppendThemeColors(m_surroundings.theme, m_workbook.palette);
    sheet::xlsSheet& cells = m_workbook.addSheet();
    cells.setName("Sheet1");
    m_workbook.setupDefaults();
    // The chart object lives on a sheet of m_workbook, which is declared before m_object and
    // therefore outlives it.
    m_object = std::make_unique<xlsChartObject>(cells);
}

std::unique_ptr<DocumentChart> DocumentChart::read(const PackageChart& source) {
    ChartSurroundings around = source.surroundings;
    // An override is used only if it can be parsed; otherwise the theme of the surroundings stays.
    // This has to be settled before the constructor runs, because that puts the theme's colours
    // into the palette.
    if (dml::DmlTheme own;
        source.package.parseItem(source.package.findPart(source.part, {{"themeOverride"}}), {&own}))
        around.theme = own;
    std::unique_ptr<DocumentChart> made(new DocumentChart(std::move(around)));
    // These names refer to the members of made, not to the local copy, which has been moved from
    // by now.
    const auto& [theme, colorMap, size, isOnSlide] = made->m_surroundings;
    const ChartPart part{
        source.package, source.part, {theme, &colorMap}, isOnSlide ? ChartHome::slide : ChartHome::document};
    made->m_package = &source.package;
    made->m_part = source.part;
    // Until applyDataInfo sets this again, toSource keeps the embedded workbook instead of writing
    // one.
    made->m_hasNewNumbers = false;
    made->m_embeddedWorkbook = source.package.findPart(source.part, {{"package"}});
    return ReadChartPart(part, made->object()) ? std::move(made) : nullptr;
}

std::unique_ptr<DocumentChart> DocumentChart::createFromChartRecord(const TextChartEvent& request,
                                                                    VxPoint size) {
    const std::optional<ChartType> type = TypeOfAppCode(request.type);
    if (!type) return nullptr;
    std::unique_ptr<DocumentChart> made(new DocumentChart({.size = size}));
    xlsChart& model = made->object().chart;
    made->applyDataInfo(request, *type);
    StartNewChart(model, KindOf(request, *type), made->m_workbook);
    model.data.varyColors = true;
    if (request.style != model.style) setStyle(model, request.style);
    // The numbers and the kind are already set, so only texts and the legend are left. The four
    // flags add up to 0x03C, which shares no bit with kKind (0x0C1) or kData (0x200), so
    // applyChartInfo skips both of those steps. The flags of the caller don't count here.
    TextChartEvent texts = request;
    texts.changes = kTitle | kCategoryTitle | kValueTitle | kLegend;
    made->applyChartInfo(texts);
    return made;
}

std::unique_ptr<DocumentChart> DocumentChart::copyOf(const xlsChartObject& source) {
    if (!HasPlainNumbers(source)) return nullptr;
    std::unique_ptr<DocumentChart> made(new DocumentChart({}));
    sheet::xlsEditContext context(source.sheet(), made->m_object->sheet());
    std::unique_ptr<sheet::xlsShapeBase> copy = source.clone(context);
    // The clone of a chart object is a chart object too, so the static cast holds. Ownership
    // passes to m_object, which drops the one made by the constructor.
    made->m_object.reset(static_cast<xlsChartObject*>(copy.release()));
    // describe reads the numbers out of the clone as texts, and applyDataInfo below sets them
    // again as the data of the chart in its new workbook.
    TextChartEvent numbers = made->describe();
    // Three points without names become "1", "2" and "3". A single name is enough to leave the
    // whole list as it is, with its blanks.
    if (std::ranges::all_of(numbers.itemNames, &std::string::empty))  // such points are counted
        for (int32_t point = 0; std::string & name : numbers.itemNames) name = std::to_string(++point);
    made->applyDataInfo(numbers, made->m_object->chart.type);
    return made;
}

void DocumentChart::applyDataInfo(const TextChartEvent& request, ChartType type) {
    // takeNumbers needs the references as they were, together with the items they stood for, so
    // both are saved before SetChartNumbers replaces them.
    std::vector<xlsChartRef> before = m_object->refs;
    for (size_t series = 0; series < before.size(); ++series)
        for (const ValueKind kind :
             {ValueKind::name, ValueKind::values, ValueKind::categories, ValueKind::bubbleSizes})
            before[series][kind].cache = m_object->itemsOf(static_cast<int32_t>(series), kind);
    SetChartNumbers(*m_object, request, type);
    m_hasNewNumbers = true;
    // The embedded workbook is opened once, at the first new numbers, and later changes build on
    // it. If it is damaged, m_changedWorkbook stays null and toSource makes a workbook from
    // m_workbook. Other errors go on to the caller.
    try {
        if (!m_changedWorkbook && m_package && m_package->hasItem(m_embeddedWorkbook))
            m_changedWorkbook = std::make_unique<ChartWorkbook>(*m_package, m_embeddedWorkbook);
    } catch (const DamagedData&) {
        NoteCaughtError("chart");  // it gets a new one
    }
    if (m_changedWorkbook) m_changedWorkbook->takeNumbers(*m_object, before);
}

void DocumentChart::applyChartInfo(const TextChartEvent& request) {
    xlsChart& model = m_object->chart;
    // Takes note of the model before any change; dropOutgrownPlaces compares it with the result,
    // so it has to be the last step.
    const ChartRoom room(model);
    // One of the bits of kKind is enough, and an unknown type code keeps the current type.
    const ChartType type =
        request.changes & kKind ? TypeOfAppCode(request.type).value_or(model.type) : model.type;
    if (request.changes & kData) {
        // A shown title that differs from the stored text is taken to come from the series. This
        // has to be asked before the new numbers can change the names or the count of series.
        const bool isNamedBySeries = ChartValues(model).titleText() != model.title.text;
        // Made from the model with its old numbers, so that follow can adapt the axes once the new
        // ones are in.
        const AxisLimits limits(model);
        applyDataInfo(request, type);
        // Among others, its name is in the legend.
        if (isNamedBySeries && m_object->getSeriesCount() > 1) model.title.text = {};
        limits.follow(model);
    } else if (type == ChartType::bubble && !model.isBubble()) {
        // Bubbles need sizes that other types do not have. Without new data in the request, the
        // chart's present numbers are therefore set again under the new type, which also makes
        // them count as new numbers for toSource.
        applyDataInfo(describe(), type);
    }
    if (request.changes & kKind) SetChartKind(model, KindOf(request, type), false);
    if (request.changes & kTitle) SetTitleText(model, Utf8ToRefString(request.title), m_workbook);
    if (request.changes & kCategoryTitle)
        model.data.categoryAxis.setTitleText(Utf8ToRefString(request.xAxisTitle));
    if (request.changes & kValueTitle) model.data.valueAxis.setTitleText(Utf8ToRefString(request.yAxisTitle));
    if (request.changes & kLegend) SetLegendByCode(model.legend, request.legend);
    model.invalidate();
    room.dropOutgrownPlaces(model);
}

TextChartEvent DocumentChart::describe() {
    const xlsChart& model = m_object->chart;
    // The title, names and values below depend on the data, so it is refreshed before they are
    // read.
    m_object->refreshData();
    TextChartEvent answer{.type = IsStock(model) ? kStockType : AppCodeOf(model.type),
                          .title = Utf16ToUtf8(ChartValues(model).titleText().view()),
                          .xAxisTitle = Utf16ToUtf8(model.data.categoryAxis.getTitleText().view()),
                          .yAxisTitle = Utf16ToUtf8(model.data.valueAxis.getTitleText().view()),
                          .legend = LegendCodeOf(model.legend),
                          .dimension = model.is3D(),
                          .barType = SubTypeOf(model),
                          .style = static_cast<uint16_t>(model.style)};
    // The largest point count of the model is used for every series, so that all rows of values
    // have the same length.
    const int32_t count = model.getMaxPointCount();
    // The categories of the first series name the points for all series.
    const SeriesItems& categories = m_object->itemsOf(0, ValueKind::categories);
    for (int32_t point = 0; point < count; ++point)
        answer.itemNames.push_back(Utf16ToUtf8(categories.textOf(m_object->getCategoryValue(point)).view()));
    for (int32_t series = 0; series < m_object->getSeriesCount(); ++series) {
        // Items with a trendline get neither a name nor a row. The other rows follow each other
        // without gaps: with 3 points, the values of the second row start at index 3.
        if (model.data.findItem(series)->trendline) continue;
        answer.seriesNames.push_back(Utf16ToUtf8(m_object->getSeriesNameText(series).view()));
        for (int32_t point = 0; point < count; ++point)
            answer.values.push_back(Utf16ToUtf8(toText(m_object->fillPoint(series, point).value).view()));
    }
    return answer;
}

// Content that the model does not support, such as shapes within the chart, is copied from the original part,
// including related parts.
std::string DocumentChart::writeChangedPart(xlsx::writer::XlsxWriter& save, const std::string& numbers) {
    using namespace xlsx::writer;
    OpcWriter& package = save.packageWriter;
    const std::string part = NewChartPart(save), workbookType = OfficeRelationshipType("package");
    std::string workbookId;
    // Relationships keep their ids, because text taken over from the original part refers to them.
    // Only the workbook link gets a new target, if there are numbers for it; a link to an item
    // that the package does not have is left out.
    for (const OpcRelationship& link : m_package->relationshipsOf(m_part).all()) {
        const bool isWorkbook = link.type == workbookType && !numbers.empty();
        if (isWorkbook)
            workbookId = package.relate(part, link.type, numbers, link.id);
        else if (link.isExternal)
            package.relateExternal(part, link.type, link.target, link.id);
        else if (m_package->hasItem(link.target))
            package.relate(part, link.type, package.copyPart(*m_package, link.target, "xl/charts/part"),
                           link.id);
    }
    const auto textOf = [&](const xlsChartObject& state, const std::string& ofWorkbook) {
        CMemStream text;
        WriteChartSpace(save, state, part, text, ofWorkbook);
        return std::string(text.getBuffer().begin(), text.getBuffer().end());
    };
    // The original chart is read again and written by the same writer as the changed one.
    // Differences between the two texts then come from the change and not from the writer, and
    // MergeChart can carry them over to the original text.
    const std::string before = textOf(read({*m_package, m_part, m_surroundings})->object(), workbookId);
    // If the original had no workbook link, one is added only now. Its id is then missing in the
    // text before the change and present in the one after it, so the merge sees it as a change.
    if (workbookId.empty() && !numbers.empty()) workbookId = package.relate(part, workbookType, numbers);
    const std::string after = textOf(*m_object, workbookId), source = ReadXmlPart(*m_package, m_part);
    const XmlSource root = XmlSource::RootOf(source);
    // Whatever lies outside the range of root.text stays as it is in the original part.
    const std::string text =
        Replaced(source, root.text, MergeChart(root, XmlSource::RootOf(before), XmlSource::RootOf(after)));
    package.openPart(part, ChartPartType()).write(text.data(), text.size());
    return package.relate(kHostPart, OfficeRelationshipType("chart"), part);
}

std::shared_ptr<OpcChartSource> DocumentChart::toSource(VxPoint size) {
    xlsx::writer::XlsxWriter save(m_workbook);
    std::string numbers;
    // Only read turns this flag off, and it sets m_package as well, so the pointer is not null in
    // the branch without new numbers. If that package has no workbook either, numbers stays empty
    // and no workbook is linked.
    if (m_hasNewNumbers) {
        numbers = m_changedWorkbook ? m_changedWorkbook->addTo(save.packageWriter)
                                    : AddChartWorkbook(save.packageWriter, m_workbook);
    } else if (m_package->hasItem(m_embeddedWorkbook)) {
        numbers = save.packageWriter.copyPart(*m_package, m_embeddedWorkbook, "embeddings/numbers");
    }
    const std::string id =
        m_package ? writeChangedPart(save, numbers) : writeChartPart(save, *m_object, kHostPart, numbers);
    // A package without package relationships is treated as damaged.
    save.packageWriter.relate("", OfficeRelationshipType("drawing"), kHostPart);
    m_surroundings.size = size;
    // The archive is a snapshot, so every part and relationship has to be in the package by now.
    const auto made = std::make_shared<ChartWithPackage>(ArchiveOf(save.packageWriter), id, m_surroundings);
    // The pointer leads to the source but shares ownership of the whole struct, so the package
    // lives as long as the source is in use.
    return {made, &made->source};
}

std::shared_ptr<PictureSource> CopyPackageChart(const PackageChart& source) {
    // Copying is reading and writing without a change between them. The result has its own archive
    // in memory and no longer needs the source package; it is null if the chart cannot be read.
    const std::unique_ptr<DocumentChart> chart = DocumentChart::read(source);
    return chart ? chart->toSource(source.surroundings.size) : nullptr;
}

}  // namespace kx
