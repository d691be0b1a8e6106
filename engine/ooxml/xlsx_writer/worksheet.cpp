// ECMA-376 18.3.1.99: a worksheet, its elements in the order that the standard asks for.

#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/xlsx_reader/style_names.h"
#include "engine/ooxml/xlsx_writer/save_state.h"
#include "engine/ooxml/xlsx_writer/source/source_sheet.h"
#include "engine/ooxml/xlsx_writer/values.h"
#include "engine/ooxml/xlsx_writer/xls_rules.h"
#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/model/partial_source.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

// Merges three origins into sheetPr: the flags of the model, what the source has besides them, and
// the rules of an XLS file. The attributes named in the list are left to the model, so a stale
// value of the source cannot come back. The children have a fixed order: tabColor, outlinePr,
// pageSetUpPr.
void writeProperties(XmlElementNode& element, const xlsSheet& sheet, const SourceSheetPart& source,
                     const XlsRules& rules) {
    AddFlag(element, "transitionEvaluation", sheet.altExprEval);
    AddFlag(element, "filterMode", sheet.autoFilterInfo && sheet.autoFilterInfo->filterMode);
    source.addOtherAttributes(element, "transitionEvaluation filterMode syncRef");
    rules.writeProperties(element);
    source.addOtherChildren(element, {"tabColor", "outlinePr"});
    // The element stays if the source had one, even when the sheet no longer fits to the page,
    // because it may carry other attributes. The flag itself comes from the model.
    if (!sheet.pageSetup.fitToPage && !source.find("pageSetUpPr")) return;
    XmlElementNode& page = element.addChildElement("pageSetUpPr");
    AddFlag(page, "fitToPage", sheet.pageSetup.fitToPage);
    source.addOtherAttributes(page, "fitToPage");
}

// For a sheet that is protected now; the caller checks that. A hash of 0 stands for no password
// and is not written.
void writeProtection(XmlElementNode& element, const xlsSheet& sheet) {
    element.addAttribute("sheet", "1");
    for (const auto& [name, value] : sheet.protectionOptions) element.addAttribute(name, value);
    if (sheet.protectionHash != 0) element.addAttribute("password", HashText(sheet.protectionHash));
}

// ---- Merged cells and links

void writeMergedCells(XmlElementNode& root, std::span<const xlsCellRange> ranges) {
    // The texts are collected first because the count is known only after ranges have been cut or
    // dropped, and because a list without entries must not be written.
    std::vector<std::string> written;
    for (const xlsCellRange& range : ranges) {
        // Of a block at the last column, one cell may be left.
        std::string text = IsOnSheet(range) ? RangeText(range) : "";
        if (text.find(':') != text.npos) written.push_back(std::move(text));
    }
    if (written.empty()) return;
    XmlElementNode& list = root.addChildElement("mergeCells").addIntAttribute("count", std::ssize(written));
    for (const std::string& range : written) list.addChildElement("mergeCell").addAttribute("ref", range);
}

// For a link within the workbook: the text that the file has, as long as it goes to the same place.
std::string ShownTextOf(const xlsHyperlink& link, const std::map<CellPosition, XmlSource>& sources) {
    // The escaped form is compared with the attribute of the source, and the same text serves as
    // the fallback. A location "Sheet2!A1" that is new or changed is shown as "#Sheet2!A1".
    const std::string location = EscapedText(link.location);
    const auto source = sources.find(link.range.topLeft());
    // A source link without a location counts as one with an empty location.
    const bool isSame =
        source != sources.end() && AttributeText(source->second, "location").value_or("") == location;
    return (isSame ? AttributeText(source->second, "display") : std::nullopt).value_or('#' + location);
}

void writeHyperlinks(XmlElementNode& root, XlsxWriter& save, const xlsSheet& sheet, const std::string& part,
                     const SourceSheetPart& source) {
    const std::map<CellPosition, XmlSource> sources = source.links();
    // The list is built apart from the root, since links beyond the last column are skipped and
    // perhaps none is left. It joins the root only if it has children.
    auto list = std::make_unique<XmlElementNode>("hyperlinks");
    for (const xlsHyperlink& link : sheet.hyperlinks) {
        if (!IsOnSheet(link.range)) continue;
        XmlElementNode& element =
            list->addChildElement("hyperlink").addAttribute("ref", RangeText(link.range));
        // The address itself goes into a relationship of the part, and the element holds just its
        // id. A link may have both an address and a location, so the two are tested separately.
        if (!link.address.isEmpty()) element.addAttribute("r:id", save.relateAddress(part, link));
        if (!link.location.isEmpty()) element.addAttribute("location", EscapedText(link.location));
        if (link.address.isEmpty()) element.addAttribute("display", ShownTextOf(link, sources));
        if (!link.tooltip.isEmpty()) element.addAttribute("tooltip", EscapedText(link.tooltip));
    }
    if (!list->children().empty()) root.appendChild(std::move(list));
}

// ---- Printing

// The headers and grid lines that a new sheet has by itself are for XLS files only.
xlsPageSetup PageSetupOf(const xlsSheet& sheet) {
    xlsPageSetup setup = sheet.pageSetup;
    if (IsOfFile(sheet)) return setup;
    // These three fields alone are replaced in the copy. Margins, paper, scale and the rest stay
    // as the sheet has them, and the sheet itself is not changed.
    const xlsPageSetup plain = xlsPageSetup::ofFile();
    setup.printGridlines = plain.printGridlines;
    setup.headerText = plain.headerText;
    setup.footerText = plain.footerText;
    return setup;
}

// Writes what differs from the default, except for the orientation, which is always there.
// writePageSetup counts on that when it looks for more than one attribute.
void writePaper(XmlElementNode& element, const xlsPageSetup& setup) {
    if (!setup.noPrinterSettings) element.addIntAttribute("paperSize", setup.paperSize);
    // The format allows 10 to 400 percent, so a scale of 5 is written as 10.
    if (setup.scale != 100) element.addIntAttribute("scale", std::clamp<int32_t>(setup.scale, 10, 400));
    // The number has no effect without the second attribute, so the two go together.
    if (!setup.autoPageStart)
        element.addIntAttribute("firstPageNumber", setup.pageStart).addAttribute("useFirstPageNumber", "1");
    // A 0 differs from the default of 1 and is therefore written too.
    if (setup.fitWidth != 1) element.addIntAttribute("fitToWidth", setup.fitWidth);
    if (setup.fitHeight != 1) element.addIntAttribute("fitToHeight", setup.fitHeight);
    if (setup.leftToRight) element.addAttribute("pageOrder", "overThenDown");
    element.addAttribute("orientation", setup.landscape ? "landscape" : "portrait");
    AddFlag(element, "blackAndWhite", setup.blackAndWhite);
    if (setup.copies > 1) element.addIntAttribute("copies", setup.copies);
}

// Every break is written as a manual one, so both counts are the same. `lastAcross` is the index,
// from 0, of the last column that a row break crosses, or of the last row that a column break
// crosses.
void writeBreaks(XmlElementNode& root, std::string_view name, const BreakList& breaks, int32_t lastAcross) {
    if (breaks.empty()) return;
    XmlElementNode& list = root.addChildElement(name)
                               .addIntAttribute("count", std::ssize(breaks))
                               .addIntAttribute("manualBreakCount", std::ssize(breaks));
    for (int32_t index : breaks)
        list.addChildElement("brk")
            .addIntAttribute("id", index)
            .addIntAttribute("max", lastAcross)
            .addAttribute("man", "1");
}

void writeMargins(XmlElementNode& root, const xlsPageSetup& setup) {
    XmlElementNode& margins = root.addChildElement("pageMargins");
    // The schema requires all six margins, so none is left out, whatever its value.
    for (const auto& [name, inches] : {std::pair("left", setup.leftMargin),
                                       {"right", setup.rightMargin},
                                       {"top", setup.topMargin},
                                       {"bottom", setup.bottomMargin},
                                       {"header", setup.headerMargin},
                                       {"footer", setup.footerMargin}})
        margins.addAttribute(name, NumberText(inches));
}

void writeHeaderFooter(XmlElementNode& root, const xlsPageSetup& setup, const SourceSheetPart& source,
                       const XlsRules& rules) {
    XmlElementNode& texts = root.addChildElement("headerFooter");
    // With an empty list of names, no attribute of the source is held back.
    source.addOtherAttributes(texts, "");
    if (!setup.headerText.isEmpty())
        texts.addChildElement("oddHeader").addText(EscapedText(setup.headerText));
    if (!setup.footerText.isEmpty())
        texts.addChildElement("oddFooter").addText(EscapedText(setup.footerText));
    // The schema wants the odd header and footer first. The further ones follow in the order of
    // kOtherHeaders, from the source here and from an XLS file in writeHeaders.
    for (const char* name : kOtherHeaders) source.addOtherChildren(texts, {name});
    rules.writeHeaders(texts);
}

void writePageSetup(XmlElementNode& root, const xlsPageSetup& setup, const SourceSheetPart& source,
                    const XlsRules& rules) {
    XmlElementNode& options = root.addChildElement("printOptions");
    AddFlag(options, "horizontalCentered", setup.centerHorizontally);
    AddFlag(options, "verticalCentered", setup.centerVertically);
    // Either flag is enough to print the headings.
    AddFlag(options, "headings", setup.printHeadings || setup.printHeadingsForced);
    AddFlag(options, "gridLines", setup.printGridlines);

    writeMargins(root, setup);
    // The element is filled before it is known whether it is needed, because what the source adds
    // counts as well. By then the margins are in the root, as they must come before it.
    auto page = std::make_unique<XmlElementNode>("pageSetup");
    writePaper(*page, setup);
    source.addOtherAttributes(*page,
                              "paperSize scale firstPageNumber useFirstPageNumber fitToWidth fitToHeight "
                              "pageOrder orientation blackAndWhite copies");
    // Without this element, other programs take the usual paper of the country, and with it Letter.
    const bool saysMoreThanPortrait = setup.landscape || page->attributes().size() > 1;
    // One attribute is the orientation alone, so a portrait sheet with nothing else to say gets no
    // element unless the source had one. Paper size, scale or an attribute of the source makes it
    // two or more.
    if (saysMoreThanPortrait || source.find("pageSetup")) root.appendChild(std::move(page));

    writeHeaderFooter(root, setup, source, rules);
    // Row breaks run across the columns and column breaks down the rows, so each takes its limit
    // from the other direction.
    writeBreaks(root, "rowBreaks", setup.rowBreaks, kLargeGridColumns - 1);
    writeBreaks(root, "colBreaks", setup.columnBreaks, kLargeGridRows - 1);
}

// As in writePageSetup, but there are fewer attributes, which nobody can change.
void writePaperOfChart(XmlElementNode& root, const xlsPageSetup& setup, const SourceSheetPart& source) {
    const bool isInSource = bool(source.find("pageSetup"));
    // Without printer settings the paper size means nothing, and there is no source to keep.
    if (!isInSource && setup.noPrinterSettings) return;
    XmlElementNode& page = root.addChildElement("pageSetup");
    source.addOtherAttributes(page, "");
    // An element of the source keeps its own paper size, or its lack of one. The setup is asked
    // only when there is no such element.
    if (!isInSource) page.addIntAttribute("paperSize", setup.paperSize);
    // The source may have brought its own orientation, which wins. If it had the element but named
    // none, landscape is written whatever the setup says.
    if (!page.findAttribute("orientation"))
        page.addAttribute("orientation", setup.landscape || isInSource ? "landscape" : "portrait");
}

// ECMA-376 18.3.1.12
std::string writeChartSheet(XlsxWriter& save, const xlsSheet& sheet) {
    // The number is that of the sheet among all sheets, from 1. If the second sheet of a workbook
    // is a chart, it becomes chartsheets/sheet2.xml, and no worksheet has the number 2.
    const std::string part = "xl/chartsheets/sheet" + std::to_string(sheet.index() + 1) + ".xml";
    return save.writePart(kWorkbookPart, part, "chartsheet", "chartsheet", [&](XmlWriter& xml) {
        const SourceSheetPart source(save.source.get(), sheet, part);
        source.addNamespaces(xml.root());
        // A chart sheet has no properties of the model to add here, so the element appears only if
        // the source had it.
        if (source.find("sheetPr")) {
            XmlElementNode& properties = xml.root().addChildElement("sheetPr");
            source.addOtherAttributes(properties, "");
            source.addOtherChildren(properties, {"tabColor"});
        }
        XmlElementNode& view = xml.root().addChildElement("sheetViews").addChildElement("sheetView");
        AddFlag(view, "tabSelected", save.workbook.window.isSheetSelected(sheet.index()));
        // The zoom is held to the 10 to 400 percent that the format allows. The view belongs to
        // the first workbook view, number 0.
        view.addIntAttribute("zoomScale", std::clamp(sheet.window.zoom, 10, 400))
            .addAttribute("workbookViewId", "0");
        source.addElements(xml.root(), {"sheetProtection", "customSheetViews"});
        writeMargins(xml.root(), sheet.pageSetup);
        writePaperOfChart(xml.root(), sheet.pageSetup, source);
        // Margins and paper come straight from the sheet, but the header and footer go through
        // PageSetupOf, so that a new chart sheet does not get the texts meant for XLS.
        writeHeaderFooter(xml.root(), PageSetupOf(sheet), source, XlsRules(sheet));
        // The chart is the whole content of such a sheet, so the drawing is written without asking
        // whether there is one, unlike in writeWorksheet.
        xml.root().addChildElement("drawing").addAttribute(
            "r:id", writeDrawing(save, sheet, part, source.legacyShapes()));
        source.addElements(xml.root(), {"legacyDrawingHF", "webPublishItems", "extLst"});
    });
}

}  // namespace

// Children are appended in the order of the calls, and the schema fixes that order, so a new
// element has to go in at its place and not at the end. What the model knows is written from the
// model; the addElements calls in between carry over elements of the source that the model does
// not write.
std::string writeWorksheet(XlsxWriter& save, xlsSheet& sheet) {
    if (chart::xlsChartObject::ofChartSheet(sheet)) return writeChartSheet(save, sheet);
    const std::string part = "xl/worksheets/sheet" + std::to_string(sheet.index() + 1) + ".xml";
    return save.writePart(kWorkbookPart, part, "worksheet", "worksheet", [&](XmlWriter& xml) {
        const SourceSheetPart source(save.source.get(), sheet, part);
        XmlElementNode& root = xml.root();
        source.addNamespaces(root);
        // The constructor reads the rules of an XLS file, so one object serves the properties, the
        // headers and the rules further down.
        const XlsRules rules(sheet);
        writeProperties(root.addChildElement("sheetPr"), sheet, source, rules);
        root.addChildElement("dimension").addAttribute("ref", RangeText(sheet.cells.getUsedRange()));
        writeSheetViews(root, sheet, source);
        writeSheetData(save, xml, sheet, source);
        source.addElements(root, {"sheetCalcPr"});
        // There are three cases. A protected sheet is written from the model. If the source was
        // protected and the sheet is not, the protection has been taken off and its element is
        // dropped. If the source had the element without switching it on, it is kept.
        if (sheet.protectedFlag)
            writeProtection(root.addChildElement("sheetProtection"), sheet);
        else if (!ParseBoolean(source.find("sheetProtection").attribute("sheet").value_or(""))
                      .value_or(false))
            source.addElements(root, {"sheetProtection"});  // what it would allow
        source.addElements(root, {"protectedRanges", "scenarios"});
        // A filter that the source keeps in a table is not written a second time for the sheet,
        // and gets no name either.
        if (sheet.autoFilterInfo && sheet.autoFilterInfo->hasFilterRange() && !source.hasFilterInTable()) {
            writeAutoFilter(root.addChildElement("autoFilter"), *sheet.autoFilterInfo,
                            source.find("autoFilter"), source.filterColumns());
            defineFilterDatabase(sheet, sheet.autoFilterInfo->filterRange);  // the names are written later
        }
        source.addElements(root, {"sortState", "dataConsolidate", "customSheetViews"});
        writeMergedCells(root, sheet.merged.ranges());
        source.addElements(root, {"phoneticPr", "conditionalFormatting", "dataValidations"});
        // Conditional formats and validations of an XLS file take the same place as those of the
        // source just above, before the links.
        rules.write(root, save);
        writeHyperlinks(root, save, sheet, part, source);
        writePageSetup(root, PageSetupOf(sheet), source, rules);
        source.addElements(root, {"customProperties", "cellWatches", "ignoredErrors", "smartTags"});
        // An empty id means that the sheet has no drawing, and then there must be no element that
        // points to one.
        if (const std::string drawing = writeDrawing(save, sheet, part, source.legacyShapes());
            !drawing.empty())
            root.addChildElement("drawing").addAttribute("r:id", drawing);
        // Old shapes need this part even if there are no comments, so either of them is enough.
        if (!sheet.comments.comments.empty() || !source.legacyShapes().isEmpty())
            root.addChildElement("legacyDrawing")
                .addAttribute("r:id", writeComments(save, sheet, part, source.legacyShapes()));
        source.addElements(root, {"legacyDrawingHF"});
        // The background picture has to stand after the drawings and before the embedded objects.
        if (const std::string picture = save.relatePicture(part, sheet.backgroundPicture); !picture.empty())
            root.addChildElement("picture").addAttribute("r:id", picture);
        source.addElements(root, {"oleObjects", "controls", "webPublishItems", "tableParts", "extLst"});
    });
}

}  // namespace kx::xlsx::writer
