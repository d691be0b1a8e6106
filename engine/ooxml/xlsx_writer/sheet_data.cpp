// The grid of a worksheet: the sizes and formats of its columns and rows, and its cells. Each row goes out as
// soon as it is complete.
#include <algorithm>
#include <array>

#include "engine/common/lengths.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/xml/xml_markup.h"
#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/xlsx_reader/sheet_part.h"
#include "engine/ooxml/xlsx_reader/style_names.h"
#include "engine/ooxml/xlsx_writer/save_state.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/ooxml/xlsx_writer/source/source_parts.h"
#include "engine/ooxml/xlsx_writer/source/source_sheet.h"
#include "engine/ooxml/xlsx_writer/values.h"
#include "engine/sheet/formula/later_functions.h"
#include "engine/sheet/layout/char_metrics.h"
#include "engine/sheet/model/saved_layout.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

constexpr double kWidthUnitsPerDigit = 256;
constexpr int32_t kRowsPerStep = 50;

// An attribute that is missing or unreadable counts as not set.
bool IsSet(XmlSource source, std::string_view attribute) {
    return ParseBoolean(source.attribute(attribute).value_or("")).value_or(false);
}

// A formula that could not be compiled is kept as text, and must still be saved as a formula
// rather than as its value.
bool HasFormula(const xlsCell& cell) { return cell.hasFormula() || cell.storedFormula(); }

void addOutline(XmlElementNode& element, const RunFormat& run) {
    if (run.level != 0) element.addIntAttribute("outlineLevel", run.level);
    AddFlag(element, "collapsed", run.collapsed);
}

// Whether the first format looks like the normal style. Some programs give that style to a cell that names no
// format, instead of the first.
bool LooksLikeItsStyle(const XlsxWriter& save) {
    const XmlSource styles = save.source ? save.source->styles() : XmlSource();
    const XmlSource format = styles.child("cellXfs").child("xf"),
                    style = styles.child("cellStyleXfs").child("xf");
    // The file's own records decide where it has both; otherwise the first format of the model is
    // compared with plain defaults.
    if (format && style)
        return format.number("xfId") == 0 &&
               format.child("alignment").text == style.child("alignment").text &&
               std::ranges::all_of(
                   std::array{"numFmtId", "fontId", "fillId", "borderId"},
                   [&](const char* name) { return format.number(name) == style.number(name); });
    const xlsXF& own = save.workbook.getXF(kDefaultXF);
    return own.font == 0 && own.numberFormat == 0 && own.fill == 0 && own.border == 0 &&
           own.horizontalAlign == HorizontalAlign::general && !own.wrapText && own.rotation == 0;
}

// Writes one worksheet's grid in a single pass. Runs of alike rows come from the sheet's row runs
// and the cells from its cell table. The cells of a row are gathered as markup in m_cells and put
// into the row's element, which is flushed before the next row begins. Formats and strings get
// their numbers on the way, so the tables that hold them are complete only after the last sheet.
class GridWriter {
public:
    GridWriter(XlsxWriter& save, XmlWriter& xml, xlsSheet& sheet, const SourceSheetPart& source)
        : m_save(save),
          m_xml(xml),
          m_sheet(sheet),
          m_source(source),
          m_metrics(xlsCharMetrics::ofFile(save.workbook)),
          m_sourceColumns(source.columns()),
          m_usualRow(UsualRunOf(sheet.rowRuns)),
          m_namesDefaultFormat(!LooksLikeItsStyle(save)) {}

    // The schema fixes the order of the three elements: defaults, columns, then data.
    void write() {
        writeDefaults(m_xml.root().addChildElement("sheetFormatPr"));
        writeColumns();
        XmlElementNode& sheetData = m_xml.root().addChildElement("sheetData");
        for (const xlsSegment& run : m_sheet.rowRuns.segments()) {
            const bool needsRows = !LooksAlike(run, m_usualRow);
            // A run that looks like the usual row needs no rows beyond the last one stored: with
            // 20 stored rows it stops at index 19, though the run may reach the end of the sheet.
            // Any other run must name each of its rows, also the empty ones.
            const int32_t last =
                needsRows ? run.lastIndex : std::min(run.lastIndex, m_sheet.cells.rowCount() - 1);
            for (int32_t row = run.firstIndex; row <= last; ++row) {
                const xlsRow* stored = m_sheet.cells.getRow(row);
                const auto cells =
                    stored ? stored->cells(0, kLargeGridColumns - 1) : std::span<const xlsCell>();
                if (cells.empty() && !needsRows) continue;
                writeRow(sheetData.addChildElement("row"), row, run, cells);
                m_xml.flush(sheetData);
                // Rows that were skipped above do not come here, so a step is taken only at
                // written rows with index 0, 50, 100 and so on.
                if (row % kRowsPerStep != 0) continue;
                ProgressTick();
                YieldToNextTask();
            }
        }
        m_xml.close(sheetData);
    }

private:
    // What we read in whole pixels stays in the file as it was.
    std::string widthText(int32_t twips, XmlSource source, std::string_view name) const {
        const auto digits = AttributeText(source, name);
        // The file's digits are kept only if reading them again gives the very width that the
        // model has. A changed width fails this test and is calculated from the metrics.
        if (digits && ReadColumnWidth(ParseReal(*digits).value_or(0), m_metrics) == twips) return *digits;
        return NumberText(m_metrics.toCharUnits(twips) / kWidthUnitsPerDigit);
    }

    void writeDefaults(XmlElementNode& element) const {
        // A file may leave it to the program that opens it.
        const XmlSource source = m_source.find("sheetFormatPr");
        const int32_t usual = m_metrics.defaultWidthFor(static_cast<int32_t>(source.number("baseColWidth")));
        // The width is left out only if the file has the element without this attribute and the
        // model still has the width that follows from baseColWidth.
        if (!source || source.attribute("defaultColWidth") || m_sheet.colRuns.defaultSize() != usual)
            element.addAttribute("defaultColWidth",
                                 widthText(m_sheet.colRuns.defaultSize(), source, "defaultColWidth"));
        // Twenty twips make a point, so a row of 300 twips is written as 15.
        element.addAttribute("defaultRowHeight", NumberText(m_usualRow.size / double{kTwipsPerPoint}));
        AddFlag(element, "customHeight", !m_usualRow.autoFlag);
        AddFlag(element, "zeroHeight", m_usualRow.hidden);
        for (const auto& [name, runs] :
             {std::pair("outlineLevelRow", &m_sheet.rowRuns), {"outlineLevelCol", &m_sheet.colRuns}})
            if (const int32_t depth = OutlineDepthOf(*runs)) element.addIntAttribute(name, depth);
        // The names listed are those decided above. Without the list, a flag that was left out
        // because it no longer holds would come back from the file.
        m_source.addOtherAttributes(element,
                                    "defaultColWidth defaultRowHeight customHeight zeroHeight "
                                    "outlineLevelRow outlineLevelCol");
    }

    void writeColumns() {
        // Built apart from the tree, because the schema does not allow a "cols" without a "col";
        // it is appended only if some run needed one.
        auto list = std::make_unique<XmlElementNode>("cols");
        for (const xlsSegment& run : m_sheet.colRuns.segments()) {
            if (run.firstIndex >= kLargeGridColumns || LooksAlike(run, m_sheet.colRuns.defaultFormat()))
                continue;
            // The model counts columns from 0 and the file from 1: a run from 0 to 2 becomes min 1
            // and max 3.
            XmlElementNode& column = list->addChildElement("col").addIntAttribute("min", run.firstIndex + 1);
            // Finds the file's last column element that starts at or before the run. With elements
            // at 0 and 5, a run that starts at 3 gets the one at 0. It may belong to other columns
            // by now, which is why its width is compared before its flags are used.
            const auto next = m_sourceColumns.upper_bound(run.firstIndex);
            const XmlSource source = next == m_sourceColumns.begin() ? XmlSource() : std::prev(next)->second;
            const std::string width = widthText(run.size, source, "width");
            // A run may reach past the grid, so its end is cut to the last column.
            column.addIntAttribute("max", std::min(run.lastIndex + 1, kLargeGridColumns))
                .addAttribute("width", width);
            if (run.xf != kDefaultXF) column.addIntAttribute("style", m_save.formats.numberOf(run.xf));
            AddFlag(column, "hidden", run.shownSize() <= 0);
            // The same text means that the width has not changed since it was read. Only then does
            // the file's word on customWidth count, and only then can bestFit still hold; a new
            // width is always marked as custom.
            const bool isAsRead = source.attribute("width") == width;
            AddFlag(column, "customWidth", !isAsRead || IsSet(source, "customWidth"));
            AddFlag(column, "bestFit", isAsRead && IsSet(source, "bestFit"));
            addOutline(column, run);
        }
        if (!list->children().empty()) m_xml.root().appendChild(std::move(list));
    }

    void writeRow(XmlElementNode& element, int32_t row, const RunFormat& run,
                  std::span<const xlsCell> cells) {
        element.addIntAttribute("r", row + 1);
        // Asking for the number also enters a format that the file does not have into the table of
        // formats. The "s" of a row has no effect without customFormat.
        if (run.xf != kDefaultXF)
            element.addIntAttribute("s", m_save.formats.numberOf(run.xf)).addAttribute("customFormat", "1");
        // A row may leave out its height only if it has the usual one, sized automatically, and
        // usual rows are not hidden.
        if (run.size != m_usualRow.size || !run.autoFlag || m_usualRow.hidden) {
            element.addAttribute("ht", NumberText(run.size / double{kTwipsPerPoint}));
            AddFlag(element, "customHeight", !run.autoFlag);
        }
        AddFlag(element, "hidden", run.shownSize() <= 0);
        addOutline(element, run);
        // The buffer is shared by all rows, so it must be emptied before the first cell.
        m_cells.clear();
        for (const xlsCell& cell : cells) writeCell({row, cell.column()}, cell, run);
        AddSource(element, m_cells.str());
    }

    void writeCell(CellPosition at, const xlsCell& cell, const RunFormat& row) {
        m_cells.start("c").attribute("r", CellText(at));
        // Some programs give a cell without a format that of its row or column.
        const bool isAmongPlainOnes = row.xf == kDefaultXF && m_sheet.colRuns.seek(at.col).xf == kDefaultXF;
        // The format is left out only if three things hold: the cell has the default one, neither
        // its row nor its column has another, and the default looks like the normal style.
        // Otherwise a reader that fills the gap in its own way would show the cell differently.
        if (cell.getXFIndex() != kDefaultXF || m_namesDefaultFormat || !isAmongPlainOnes)
            m_cells.attribute("s", std::to_string(m_save.formats.numberOf(cell.getXFIndex())));
        const auto heading = m_source.headings().find(at);
        if (heading != m_source.headings().end())
            writeHeading(at, cell, heading->second);
        else
            writeContent(at, cell);
        m_cells.end("c");
    }

    void writeContent(CellPosition at, const xlsCell& cell) {
        if (HasFormula(cell))
            writeFormula(at, cell);
        else if (cell.value().isText())
            writeText(cell);
        else if (!cell.value().isEmpty())
            writeValue(ValueTextOf(cell.value()));
    }

    // The cell itself shows the heading's text as a shared string, and its real content follows in
    // an extension. An attribute goes to the element that was started last, so writeContent puts
    // the type of the content on "kx:content" and not on the cell.
    void writeHeading(CellPosition at, const xlsCell& cell, const RefString& text) {
        writeString({{text}});
        m_cells.start("extLst").start("ext").attribute("uri", kHeadingContentExtension);
        m_cells.start("kx:content").attribute("xmlns:kx", kHeadingContentExtension);
        writeContent(at, cell);
        m_cells.end("kx:content").end("ext").end("extLst");
    }

    void writeValue(const ValueText& value) {
        if (!value.type.empty()) m_cells.attribute("t", value.type);
        writeValueElement(value);
    }

    // Separate from writeValue because a formula must set its type before "f" is started, while
    // the value comes after it.
    void writeValueElement(const ValueText& value) {
        m_cells.start("v");
        // Without this mark an XML reader may drop spaces at the ends of the text.
        if (MustKeepSpaces(value.content)) m_cells.attribute("xml:space", "preserve");
        m_cells.text(value.content).end("v");
    }

    void writeFormula(CellPosition at, const xlsCell& cell) {
        m_save.hasKeptResults |= KeepsResultOfFile(cell);
        // All attributes of the cell, the marks and the type, must be added before "f" or "v" is
        // started, since they could not reach the cell's tag later.
        addMarksOfFormula(at, cell);
        const bool hasValue = !cell.value().isEmpty();
        const ValueText value = hasValue ? ValueTextOf(cell.value()) : ValueText();
        if (!value.type.empty()) m_cells.attribute("t", value.type);

        // For an array formula in B2:B4, B2 gets "f" with that range as "ref", and B3 and B4 get
        // only "v". A formula without a block is written in its own cell.
        const std::optional<xlsCellRange>& block =
            cell.hasFormula() ? cell.formula()->arrayBlock() : cell.storedFormula()->arrayBlock;
        // Only the first cell of an array formula has the formula; the others have just their value.
        if (!block || block->topLeft() == at) {
            m_cells.start("f");
            if (block) m_cells.attribute("t", "array").attribute("ref", RangeText(*block));
            m_cells.text(formulaText(at, cell)).end("f");
        }
        if (hasValue) writeValueElement(value);
    }

    // The numbers are those of the file, whose metadata is saved as it is.
    void addMarksOfFormula(CellPosition at, const xlsCell& cell) {
        const MarkedFormula* marks = m_save.source ? m_save.source->marksOfFormula(m_sheet, at) : nullptr;
        if (!marks) return;
        if (marks->cellMetadata > 0) m_cells.attribute("cm", std::to_string(marks->cellMetadata));
        // The mark on the value describes an error, so it is dropped once the formula gives
        // something else.
        if (marks->valueMetadata > 0 && cell.value().isError())
            m_cells.attribute("vm", std::to_string(marks->valueMetadata));
    }

    void writeText(const xlsCell& cell) {
        const RefString& text = cell.value().getText();
        const TextMarks* marks = m_save.source ? m_save.source->file().markedTexts.find(text) : nullptr;
        // A text with value metadata stands for an error value of the file. It goes back as type
        // "e" with its mark, and returns early so that it does not enter the shared strings.
        if (marks && marks->valueMetadata > 0) {
            m_cells.attribute("vm", std::to_string(marks->valueMetadata));
            return writeValue({"e", EscapedText(text)});
        }
        if (marks && marks->showsPhonetics) m_cells.attribute("ph", "1");
        // The marks are part of what makes two strings equal, so the same text with other marks
        // gets an entry of its own.
        writeString({{text, cell.sharedRichRuns()}, marks});
    }

    std::string formulaText(CellPosition at, const xlsCell& cell) {
        const FormulaSite site(m_sheet, at.row, at.col);
        return cell.hasFormula() ? m_save.formulaText(*cell.formula(), site)
                                 : m_save.formulaText(cell.storedFormula()->text, site);
    }

    // The cell holds only the string's place in the shared table. Equal strings get the same
    // number, and a new one is added at this moment.
    void writeString(const SavedText& string) {
        writeValue({"s", std::to_string(m_save.strings.numberOf(string))});
    }

    XlsxWriter& m_save;
    XmlWriter& m_xml;
    xlsSheet& m_sheet;
    const SourceSheetPart& m_source;
    const xlsCharMetrics m_metrics;
    // By the first column that each element covers, which the search in writeColumns relies on.
    const std::map<int32_t, XmlSource> m_sourceColumns;
    // The look that most rows are measured against: rows that match it and have no cells are not
    // written.
    const RunFormat m_usualRow;
    // Found once for the sheet, as it depends only on the workbook's formats.
    const bool m_namesDefaultFormat;
    XmlMarkup m_cells;  // of the row that is being written
};

}  // namespace

// The writer holds references to all four arguments and so lives only for this call.
void writeSheetData(XlsxWriter& save, XmlWriter& xml, xlsSheet& sheet, const SourceSheetPart& source) {
    GridWriter(save, xml, sheet, source).write();
}

}  // namespace kx::xlsx::writer
