#include "engine/ooxml/xlsx_reader/sheet_part.h"

#include <utility>

#include "engine/common/numbers.h"
#include "engine/common/text/utf8.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/filter_elements.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::xlsx {

using namespace sheet;

namespace {

constexpr intptr_t kWithinFilter = 1;
// Their children are read as if they were the sheet's own.
constexpr std::string_view kContainers[] = {"worksheet",    "chartsheet", "dialogsheet", "macrosheet",
                                            "cols",         "sheetViews", "mergeCells",  "hyperlinks",
                                            "headerFooter", "oddHeader",  "oddFooter",   "tableParts",
                                            "oleObjects",   "extLst",     "ext"};

constexpr const char* kProtectionOptions[] = {
    "algorithmName", "hashValue",        "saltValue",     "spinCount",          "objects",
    "scenarios",     "formatCells",      "formatColumns", "formatRows",         "insertColumns",
    "insertRows",    "insertHyperlinks", "deleteColumns", "deleteRows",         "selectLockedCells",
    "sort",          "autoFilter",       "pivotTables",   "selectUnlockedCells"};

constexpr int32_t kLeastScale = 10, kMostScale = 400;  // percent
constexpr int32_t kHighestRow = 8190;
constexpr double kWidestColumn = 255;
constexpr int32_t kDeepestLevel = 7;

std::optional<CellPosition> CellOnSheet(std::string_view text) {
    std::optional<CellPosition> cell = ParseCellName(text);
    return cell && cell->isValid() ? cell : std::nullopt;
}

}  // namespace

void SetAddress(xlsHyperlink& link, std::string_view target) {
    constexpr std::string_view kFileUrl = "file:///";
    link.kind = xlsHyperlink::kFilePath;
    if (target.starts_with(kFileUrl)) {
        link.kind = xlsHyperlink::kNetworkPath;
        target.remove_prefix(kFileUrl.size());
    } else if (target.starts_with("mailto:")) {
        link.kind = xlsHyperlink::kMailAddress;
    } else if (target.find("://") != target.npos) {
        link.kind = xlsHyperlink::kWebAddress;
    }
    link.address = Utf8ToRefString(target);
}

int32_t ReadColumnWidth(double digits, const xlsCharMetrics& metrics) {
    const double pixels = std::clamp(digits, 0.0, kWidestColumn) * metrics.digitWidth;
    return PixelsToTwips(ToInt(pixels + 0.5), xlsCharMetrics::kStandardDpi, 100);
}

int32_t XlsxSheetHandler::widthOf(const AttributeReader& attributes, std::string_view name) const {
    return ReadColumnWidth(attributes.real(name).value_or(0), m_metrics);
}

void XlsxSheetHandler::startElement(ElementEvent& event) {
    using Self = XlsxSheetHandler;
    static constexpr Named<void (Self::*)(const AttributeReader&)> kReaders[] = {
        {"mergeCell", &Self::readMergedCells},
        {"hyperlink", &Self::readHyperlink},
        {"col", &Self::readColumns},
        {"sheetFormatPr", &Self::readDefaults},
        {"pane", &Self::readPane},
        {"selection", &Self::readSelection},
        {"pageMargins", &Self::readMargins},
        {"pageSetup", &Self::readPageSetup},
        {"sheetPr", &Self::readProperties},
        {"pageSetUpPr", &Self::readFitToPage},
        {"printOptions", &Self::readPrintOptions},
        {"brk", &Self::readBreak},
        {"picture", &Self::readBackground},
        {"sheetProtection", &Self::readProtection},
    };
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (m_part.empty()) m_part = event.partName;

    if (event.data1 == kWithinFilter) {
        ReadFilterElement(event, *m_sheet.autoFilterInfo);
    } else if (auto read = ValueOfName(kReaders, name)) {
        (this->**read)(attributes);
    } else if (name == "sheetData") {
        HandChildrenTo(m_data, event);
        event.wantEnd = true;
    } else if (name == "rowBreaks" || name == "colBreaks") {
        m_breaks = name == "rowBreaks" ? &m_sheet.pageSetup.rowBreaks : &m_sheet.pageSetup.columnBreaks;
    } else if (name == "sheetView" && !std::exchange(m_hasView, true)) {
        readView(attributes);
    } else if (auto range = name == "autoFilter" ? ParseRangeName(attributes.text("ref")) : std::nullopt) {
        m_sheet.autoFilterInfo = xlsAutoFilter{.filterRange = *range};
        event.data1 = kWithinFilter;
    } else if (name == "oleObject") {
        m_embeddedObjects.emplace_back(attributes.text("shapeId"));
        event.skip = true;
    } else if (name == "sparklineGroups" || name == "legacyDrawingHF") {  // with the pictures of headers
        m_file.hasContentOfItsFormat = true;
        event.skip = true;
    } else if (!FollowFallback(event)) {
        event.skip = std::ranges::count(kContainers, name) == 0;
    }
}

void XlsxSheetHandler::endElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "sheetData") m_data.finish();
    if (name == "oddHeader") m_sheet.pageSetup.headerText = Utf8ToEngineString(event.text);
    if (name == "oddFooter") m_sheet.pageSetup.footerText = Utf8ToEngineString(event.text);
}

void XlsxSheetHandler::readProperties(const AttributeReader& attributes) {
    SetIfGiven(m_sheet.altExprEval, attributes.flag("transitionEvaluation"));
}

void XlsxSheetHandler::readDefaults(const AttributeReader& attributes) {
    int32_t height =
        attributes.length("defaultRowHeight", LengthUnit::point, LengthUnit::twip, 0, kHighestRow)
            .value_or(0);
    int32_t width = widthOf(attributes, "defaultColWidth");
    m_sheet.rowRuns.init(height > 0 ? height : xlsSegmentList::kDefaultRowHeight,
                         !attributes.flag("customHeight").value_or(false));
    if (width <= 0) width = m_metrics.defaultWidthFor(attributes.number("baseColWidth").value_or(0));
    m_sheet.colRuns.setDefault(width, false);
    if (attributes.flag("zeroHeight").value_or(false)) m_sheet.rowRuns.setHidden(0, kLastRow, true);
}

void XlsxSheetHandler::readColumns(const AttributeReader& attributes) {
    int32_t first = attributes.number("min", 1, kColumnCount).value_or(1);
    int32_t last = attributes.number("max", first, kColumnCount).value_or(first);
    RunFormat run = m_sheet.colRuns.defaultFormat();
    const int32_t width = widthOf(attributes, "width");
    if (width > 0) {
        run.size = width;
        run.usesDefault = false;
    }
    run.xf = m_file.mapCellFormat(attributes.number("style").value_or(0));
    SetIfGiven(run.hidden, attributes.flag("hidden"));
    run.hidden |= width == 0 && attributes.find("width");  // some programs hide a column only by its width
    SetIfGiven(run.collapsed, attributes.flag("collapsed"));
    SetIfGiven(run.level, attributes.number("outlineLevel", 0, kDeepestLevel));
    m_sheet.colRuns.setRange(first - 1, last == kLargeGridColumns ? kLastColumn : last - 1, run);
}

void XlsxSheetHandler::readView(const AttributeReader& attributes) {
    xlsSheetWindow& window = m_sheet.window;
    if (attributes.number("zoomScale") > 0)
        SetIfGiven(window.zoom, attributes.number("zoomScale", kLeastScale, kMostScale));
    window.showRowHeadings = window.showColumnHeadings = attributes.flag("showRowColHeaders").value_or(true);
    SetIfGiven(window.showGridLines, attributes.flag("showGridLines"));
    SetIfGiven(window.showZeros, attributes.flag("showZeros"));
    SetIfGiven(window.showFormulas, attributes.flag("showFormulas"));
    SetIfGiven(window.showOutlineSymbols, attributes.flag("showOutlineSymbols"));
    SetIfGiven(window.rightToLeft, attributes.flag("rightToLeft"));
    SetIfGiven(window.firstVisible, CellOnSheet(attributes.text("topLeftCell")));
}

void XlsxSheetHandler::readPane(const AttributeReader& attributes) {
    if (auto pane = attributes.find("activePane")) m_activePane = *pane;
    if (!attributes.text("state").starts_with("frozen")) return;
    m_sheet.window.freezeAtScrollPosition(
        attributes.number("ySplit").value_or(0), attributes.number("xSplit").value_or(0),
        CellOnSheet(attributes.text("topLeftCell")).value_or(CellPosition()));
}

void XlsxSheetHandler::readSelection(const AttributeReader& attributes) {
    if (attributes.find("pane").value_or("topLeft") != m_activePane) return;
    std::vector<xlsCellRange> ranges = parseRangeList(attributes.text("sqref"));
    CellPosition active = CellOnSheet(attributes.text("activeCell"))
                              .value_or(ranges.empty() ? CellPosition() : ranges[0].topLeft());
    m_sheet.window.selection().restore(ranges, active, attributes.number("activeCellId").value_or(0));
}

void XlsxSheetHandler::readMergedCells(const AttributeReader& attributes) {
    std::optional<xlsCellRange> range = ParseRangeName(attributes.text("ref"));
    if (range && !range->isSingleCell()) m_sheet.merged.add(*range);
}

void XlsxSheetHandler::readProtection(const AttributeReader& attributes) {
    SetIfGiven(m_sheet.protectedFlag, attributes.flag("sheet"));
    SetIfGiven(m_sheet.protectionHash, attributes.hex("password"));
    for (const char* name : kProtectionOptions) {
        if (const auto value = attributes.find(name)) m_sheet.protectionOptions[name] = *value;
    }
}

void XlsxSheetHandler::readMargins(const AttributeReader& attributes) {
    constexpr Named<double xlsPageSetup::*> kMargins[] = {
        {"left", &xlsPageSetup::leftMargin},     {"right", &xlsPageSetup::rightMargin},
        {"top", &xlsPageSetup::topMargin},       {"bottom", &xlsPageSetup::bottomMargin},
        {"header", &xlsPageSetup::headerMargin}, {"footer", &xlsPageSetup::footerMargin},
    };
    for (auto [name, margin] : kMargins) SetIfGiven(m_sheet.pageSetup.*margin, attributes.real(name));
}

void XlsxSheetHandler::readPageSetup(const AttributeReader& attributes) {
    xlsPageSetup& page = m_sheet.pageSetup;
    std::optional<int32_t> paper = attributes.number("paperSize", 0, UINT16_MAX);
    SetIfGiven(page.paperSize, paper);
    page.landscape = attributes.text("orientation") == "landscape";
    page.noPrinterSettings = !paper && !page.landscape;
    page.leftToRight = attributes.text("pageOrder") == "overThenDown";
    page.autoPageStart = !attributes.flag("useFirstPageNumber").value_or(false);
    SetIfGiven(page.blackAndWhite, attributes.flag("blackAndWhite"));
    if (attributes.number("scale") > 0)
        SetIfGiven(page.scale, attributes.number("scale", kLeastScale, kMostScale));
    constexpr Named<uint16_t xlsPageSetup::*> kCounts[] = {{"firstPageNumber", &xlsPageSetup::pageStart},
                                                           {"fitToWidth", &xlsPageSetup::fitWidth},
                                                           {"fitToHeight", &xlsPageSetup::fitHeight},
                                                           {"copies", &xlsPageSetup::copies}};
    for (auto [name, count] : kCounts) SetIfGiven(page.*count, attributes.number(name, 0, INT16_MAX));
}

void XlsxSheetHandler::readFitToPage(const AttributeReader& attributes) {
    SetIfGiven(m_sheet.pageSetup.fitToPage, attributes.flag("fitToPage"));
}

void XlsxSheetHandler::readPrintOptions(const AttributeReader& attributes) {
    xlsPageSetup& page = m_sheet.pageSetup;
    SetIfGiven(page.centerHorizontally, attributes.flag("horizontalCentered"));
    SetIfGiven(page.centerVertically, attributes.flag("verticalCentered"));
    SetIfGiven(page.printHeadings, attributes.flag("headings"));
    SetIfGiven(page.printGridlines, attributes.flag("gridLines"));
}

void XlsxSheetHandler::readBreak(const AttributeReader& attributes) {
    const int32_t index = attributes.number("id").value_or(0);
    if (m_breaks && index > 0 && index <= kLastRow && attributes.flag("man").value_or(false))
        m_breaks->insert(index);
}

void XlsxSheetHandler::readHyperlink(const AttributeReader& attributes) {
    std::vector<xlsCellRange> ranges = parseRangeList(attributes.text("ref"));
    if (ranges.empty()) return;
    xlsHyperlink& link = m_sheet.hyperlinks.emplace_back(
        xlsHyperlink{.range = ranges[0], .kind = xlsHyperlink::kLocationOnly});
    if (auto id = attributes.find("r:id")) SetAddress(link, m_file.package->getHyperlinkTarget(m_part, *id));
    link.location = Utf8ToEngineString(attributes.text("location"));
    link.tooltip = Utf8ToEngineString(attributes.text("tooltip"));
}

void XlsxSheetHandler::readBackground(const AttributeReader& attributes) {
    m_sheet.backgroundPicture = m_file.pictureIndexOf(m_part, attributes.text("r:id"));
}

}  // namespace kx::xlsx
