/*
 * Fills the rows and cells of a sheet from the events of its data. A `row` sets position and
 * format, a `c` makes the current cell, and the elements within it store a formula, a result or a
 * text there. A formula that is shared or repeats the one above is taken from one already read,
 * and an array formula stays open until reading has passed its block. These steps share m_at,
 * m_cell and the details of the current cell, so events must come in document order.
 */
#include "engine/ooxml/xlsx_reader/sheet_data.h"

#include <utility>

#include <charconv>

#include "engine/common/numbers.h"
#include "engine/common/task/task.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/style_names.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/formula/reference_change.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/cells/stored_formula.h"
#include "engine/sheet/text/reference_text.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::xlsx {

using namespace sheet;

namespace {

using CellType = XlsxCellHandler::CellType;

constexpr Named<CellType> kCellTypes[] = {{"s", CellType::sharedString}, {"n", CellType::number},
                                          {"str", CellType::text},       {"inlineStr", CellType::text},
                                          {"b", CellType::boolean},      {"e", CellType::error},
                                          {"d", CellType::date}};
constexpr size_t kRowsPerStep = 50;
constexpr int32_t kHighestRow = 8190;
constexpr int32_t kDeepestLevel = 7;

// -1 where it is none.
int32_t ParseIndex(std::string_view text) {
    int32_t index = -1;
    // This takes the usual digits quickly. What it refuses goes to ParseBounded, and -1 is left
    // for what that refuses too.
    if (std::from_chars(text.data(), text.data() + text.size(), index).ec == std::errc()) return index;
    return ParseBounded(text).value_or(-1);
}

// ISO 8601: a date, a time, or both with a "T" between them.
std::optional<double> ParseIsoDate(std::string_view text, DateSystem dates) {
    std::u16string typed = DecodeXstring(text);
    // The scanner reads dates as a user types them, so "T10:30Z" has to become " 10:30" first.
    std::ranges::replace(typed, u'T', u' ');
    std::erase(typed, 'Z');
    xlsString scanner(typed);
    std::optional<TypedDateTime> time = parseDateTime(scanner);
    return time ? time->value.toSerial(dates) : std::nullopt;
}

// What does not hold what its type says stays as the text that it is.
xlsOperand ParseValue(CellType type, std::string_view text, DateSystem dates) {
    // A boolean never becomes text: "2" is true as a number other than 0, and a word that is
    // neither is false.
    if (type == CellType::boolean) return ParseBoolean(text).value_or(ParseReal(text).value_or(0) != 0);
    std::optional<double> number = type == CellType::number ? ParseReal(text)
                                   : type == CellType::date ? ParseIsoDate(text, dates)
                                                            : std::nullopt;
    if (number) return *number;
    RefString string = Utf8ToEngineString(text);
    std::optional<CellError> error = type == CellType::error ? parseErrorText(string.view()) : std::nullopt;
    if (error) return *error;
    // A number that is blank leaves the cell empty rather than with a text of spaces.
    return type == CellType::number && string.trimmed().isEmpty() ? xlsOperand() : xlsOperand(string);
}

}  // namespace

void XlsxCellHandler::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "c") {
        beginCell(event.attributes);
    } else if (name == "row") {
        readRow(AttributeReader(event));
    } else if (name == "ext") {
        event.skip = AttributeReader(event).text("uri") != kHeadingContentExtension;
    } else if (name == "content") {
        // The extension's content takes the place of the value read before, and its own type
        // applies to the `v` that follows.
        if (m_cell) m_cell->clearValue();
        m_type = ValueOfName(kCellTypes, AttributeReader(event).text("t")).value_or(CellType::number);
    } else if (name == "extLst") {
        event.skip = !m_cell;
    } else if (name != "v" && name != "f" && name != "is") {
        event.skip = true;
    } else if (!m_cell) {
        // There is no cell here if its position was invalid or the guard refused it. Its content
        // is lost, and the workbook is told so.
        m_file.workbook.wasCutOnReading = event.skip = true;
    } else if (name == "f") {
        beginFormula(AttributeReader(event));
        // The end matters even without text, since an empty `f` is how a cell repeats a shared
        // formula.
        event.wantEnd = true;
    } else if (name == "is") {
        HandChildrenTo(m_inlineText, event);
        event.wantEnd = true;
    } else {
        event.wantEnd = m_type == CellType::text;
    }
}

void XlsxCellHandler::endElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (!m_cell) return;
    if (name == "v") {
        setValue(event.text);
    } else if (name == "f") {
        setFormula(*m_cell, event.text);
        // This must follow setFormula, because the text of the formula is read back from the cell.
        if (m_cellMetadata > 0 || m_valueMetadata > 0) keepFormulaMarks();
    } else if (name == "is") {
        RichText text = m_inlineText.take();
        storeText(text);
    }
}

void XlsxCellHandler::readRow(const AttributeReader& attributes) {
    if (++m_rowsRead % kRowsPerStep == 0) YieldToNextTask();
    // Rows count from 1 in the file and from 0 here. One without a number follows the last: after
    // index 4 it is 4 + 2 - 1 = 5. The column of -1 makes the first cell without a name land in
    // column 0.
    m_at = {attributes.number("r", 1, kLargeGridRows).value_or(std::min(m_at.row + 2, kLargeGridRows)) - 1,
            -1};
    m_cell = nullptr;
    completeArraysAbove(m_at.row);

    xlsSegmentList& runs = m_sheet.rowRuns;
    RunFormat run = runs.defaultFormat();
    std::optional<int32_t> height =
        attributes.length("ht", LengthUnit::point, LengthUnit::twip, 0, kHighestRow);
    // With no height given, both this and the comparison with 0 below are false. A height of 0
    // hides the row but keeps the default size.
    if (height > 0) {
        run.size = *height;
        run.autoFlag = !attributes.flag("customHeight").value_or(false);
        // A row follows the default only if both its size and its automatic height match it.
        run.usesDefault = run.size == runs.defaultSize() && run.autoFlag == runs.autoFlag();
    }
    // A missing flag counts as true, so `s` is enough to give a row its format.
    if (attributes.flag("customFormat").value_or(true))
        run.xf = m_file.mapCellFormat(attributes.number("s").value_or(0));
    SetIfGiven(run.hidden, attributes.flag("hidden"));
    run.hidden |= height == 0;
    SetIfGiven(run.collapsed, attributes.flag("collapsed"));
    SetIfGiven(run.level, attributes.number("outlineLevel", 0, kDeepestLevel));
    // Writing only what differs keeps ordinary rows from changing the list of runs.
    if (run != runs.seek(m_at.row)) runs.setRange(m_at.row, m_at.row, run);
}

void XlsxCellHandler::completeArraysAbove(int32_t row) {
    // A block that ends above this row gets no more cells from the file, so the gaps can be filled
    // and the array closed.
    std::erase_if(m_openArrays, [&](const FormulaPtr& array) {
        if (array->arrayBlock()->lastRow >= row) return false;
        addMissingCells(array);
        return true;
    });
}

// Some programs write only the first cell of an array formula. One that claims half of the sheet is damaged,
// and must not fill the memory.
void XlsxCellHandler::addMissingCells(const FormulaPtr& array) {
    constexpr int64_t kMostCells = int64_t{1} << 20;
    const xlsCellRange& block = *array->arrayBlock();
    // The product is taken in 64 bits, as that of a large block might not fit in 32.
    if (int64_t{block.getRowCount()} * block.getColCount() > kMostCells) return;
    for (int32_t row = block.firstRow; row <= block.lastRow; ++row) {
        if (row % kRowsPerStep == 0) YieldToNextTask();
        for (int32_t col = block.firstCol; col <= block.lastCol; ++col) {
            // Cells that the file had keep their format and result.
            if (m_sheet.getCell(row, col)) continue;
            // Once the guard refuses a cell, the rest of the block is given up.
            if (!m_guard.admitsCell()) return;
            m_sheet.createCellAt(row, col).setFormula(array);
        }
    }
}

void XlsxCellHandler::beginCell(XmlAttributes attributes) {
    // A cell without a name goes to the next column. The bounds keep the row from being negative
    // before the first `row`, and the column from growing on and on.
    m_at = {std::max(m_at.row, 0), std::min(m_at.col + 1, kColumnCount)};
    m_type = CellType::number;
    XFIndex xf = kDefaultXF;
    m_showsPhonetics = false;
    // These belong to one cell and must not carry over from the last.
    m_cellMetadata = m_valueMetadata = 0;
    for (auto [name, value] : attributes) {
        // A name that cannot be read leaves the position that was counted above.
        if (name == "r")
            m_at = ParseCellName(value).value_or(m_at);
        else if (name == "s")
            xf = m_file.mapCellFormat(ParseIndex(value));
        else if (name == "t")
            SetIfGiven(m_type, ValueOfName(kCellTypes, value));
        else if (name == "ph")
            m_showsPhonetics = ParseBoolean(value).value_or(false);
        else if (name == "cm")
            m_cellMetadata = ParseBounded(value, 0).value_or(0);
        else if (name == "vm")
            m_valueMetadata = ParseBounded(value, 0).value_or(0);
    }
    m_file.hasContentOfItsFormat |= m_valueMetadata > 0;  // a picture in the cell, or a record of data
    // Until the new cell is made there is none, so that what follows cannot be written to the last
    // one.
    m_cell = nullptr;
    if (!m_at.isValid() || !m_guard.admitsCell()) return;
    m_cell = &m_sheet.cells.getOrCreateCell(m_at.row, m_at.col);
    m_cell->setXFIndex(xf);
    // Within an array formula's block only the first cell needs the text. The others get the
    // formula here, before their results are read.
    for (const FormulaPtr& array : m_openArrays) {
        if (array->arrayBlock()->contains(m_at)) m_cell->setFormula(array);
    }
}

void XlsxCellHandler::beginFormula(const AttributeReader& attributes) {
    // Otherwise a plain formula could take the shared index or block of the one before.
    m_formula = {};
    std::string_view type = attributes.text("t");
    m_file.hasSkippedContent |= type == "dataTable";
    if (type == "shared") m_formula.sharedIndex = attributes.number("si");
    if (type == "array") {
        std::optional<xlsCellRange> block = ParseRangeName(attributes.text("ref"));
        // The block has to begin at this cell. With a missing range, or one that begins elsewhere,
        // the array is this cell alone.
        m_formula.arrayBlock = block && block->topLeft() == m_at ? *block : xlsCellRange(m_at);
    }
}

// The one that was filled down to here.
const XlsxCellHandler::FormulaAbove* XlsxCellHandler::findFilledFormula(std::string_view text) const {
    const auto found = m_findsFilled ? m_formulasAbove.find(m_at.col) : m_formulasAbove.end();
    if (found == m_formulasAbove.end()) return nullptr;
    const FormulaAbove& above = found->second;
    // The formula may lie many rows up, because those taken from it make no entry of their own:
    // one in row 2 is checked in row 9 as filled down by 7.
    return IsFilledDown(above.text, text, m_at.row - above.row) ? &above : nullptr;
}

XlsxCellHandler::ReadFormula XlsxCellHandler::parseFormula(std::string_view utf8) {
    ReadFormula formula{.text = Utf8ToEngineString(utf8), .master = m_at};
    formula.compiled =
        parseFormulaText(formula.text.view(), FormulaSite(m_sheet, m_at.row, m_at.col),
                         {.kind = m_formula.arrayBlock ? FormulaKind::Array : FormulaKind::Cell,
                          .arrayBlock = m_formula.arrayBlock});
    // A text with a shared index becomes the master that empty ones refer to, even if it could not
    // be parsed.
    if (m_formula.sharedIndex) m_sharedFormulas[*m_formula.sharedIndex] = formula;
    return formula;
}

std::optional<XlsxCellHandler::ReadFormula> XlsxCellHandler::findSharedFormula() const {
    const auto found =
        m_formula.sharedIndex ? m_sharedFormulas.find(*m_formula.sharedIndex) : m_sharedFormulas.end();
    if (found == m_sharedFormulas.end()) return std::nullopt;
    ReadFormula formula = found->second;
    // A parsed master is copied for this cell. Otherwise the references in its text are shifted:
    // from a master in row 2 to row 5 of the same column, by 3 rows and 0 columns.
    if (formula.compiled)
        formula.compiled = CopyOfFormula(formula.compiled, formula.master, m_at);
    else
        formula.text = OffsetFormulaText(formula.text.view(), m_at.row - formula.master.row,
                                         m_at.col - formula.master.col);
    return formula;
}

void XlsxCellHandler::setFormula(xlsCell& cell, std::string_view utf8) {
    if (utf8.starts_with('=')) utf8.remove_prefix(1);  // as the user would type it
    const bool isOrdinary = !utf8.empty() && !m_formula.arrayBlock && !m_formula.sharedIndex;
    if (isOrdinary) {
        // The parsed form above is used again. If there is none, the text above could not be
        // parsed, and this one is stored as text without another attempt.
        if (const FormulaAbove* filled = findFilledFormula(utf8))
            return filled->compiled ? cell.setFormula(filled->compiled)
                                    : cell.setStoredFormula({Utf8ToEngineString(utf8)});
    }
    // An empty text without a known shared formula leaves the cell as it is.
    std::optional<ReadFormula> formula = utf8.empty() ? findSharedFormula() : parseFormula(utf8);
    if (!formula) return;

    // This comes before the formula is remembered, so that cells further down take the shared one
    // as well.
    if (formula->compiled) formula->compiled = m_sheet.cells.sharedWithCellAbove(m_at, formula->compiled);
    // It is remembered even if parsing failed, which spares the cells below the same failure.
    if (isOrdinary) m_formulasAbove[m_at.col] = {std::string(utf8), m_at.row, formula->compiled};

    const bool fillsBlock = m_formula.arrayBlock && !m_formula.arrayBlock->isSingleCell();
    if (!formula->compiled) {
        m_file.workbook.hasStoredArrays |= fillsBlock;
        return cell.setStoredFormula({formula->text, m_formula.arrayBlock});
    }
    cell.setFormula(formula->compiled);
    m_file.workbook.getFormulaEngine();
    // From here on, cells read within the block take this formula, until completeArraysAbove
    // closes it.
    if (fillsBlock) m_openArrays.push_back(formula->compiled);
}

void XlsxCellHandler::setValue(std::string_view text) {
    // An index that cannot be read is -1, which turns into a huge size and so counts as a string
    // that is not there.
    if (m_type == CellType::sharedString) return setSharedString(static_cast<size_t>(ParseIndex(text)));
    // The text is made anew even if other cells have the same letters, since marks go by its place
    // in memory and would otherwise reach those cells. Empty texts are all one and so cannot be
    // marked.
    if (m_valueMetadata > 0 && !text.empty() && !m_cell->hasFormula() && !m_cell->storedFormula()) {
        const RefString own = Utf8ToEngineString(text);
        m_file.markedTexts.marksOf(own).valueMetadata = m_valueMetadata;
        m_file.hasSkippedContent |= m_type != CellType::error;
        return m_cell->setResult(own);
    }
    m_cell->setResult(ParseValue(m_type, text, m_file.workbook.dateSystem));
}

void XlsxCellHandler::setSharedString(size_t number) {
    if (const auto rich = m_file.richTexts.find(number); rich != m_file.richTexts.end())
        return storeText(rich->second);
    // A cell with a number beyond the list gets an empty text, and the file is marked as having
    // skipped content.
    const bool isThere = number < m_file.sharedStrings.size();
    m_file.hasSkippedContent |= !isThere;
    m_cell->setResult(isThere ? m_file.sharedStrings[number] : RefString());
}

void XlsxCellHandler::storeText(RichText& text) {
    // A formula's result is stored without its runs. The font that fills open runs is that of the
    // cell's format, which beginCell has set by now.
    if (text.runs && !m_cell->hasFormula() && !m_cell->storedFormula())
        m_cell->setRichText(text.text, text.runsInCell(m_file.workbook.getXF(m_cell->getXFIndex()).font));
    else
        m_cell->setResult(text.text);
    if (!text.phonetics || text.text.isEmpty()) return;
    TextMarks& marks = m_file.markedTexts.marksOf(text.text);
    marks.phonetics = text.phonetics;
    // Cells with the same shared string have the same marks, so once one of them shows its sounds,
    // a later one must not turn that off.
    marks.showsPhonetics |= m_showsPhonetics;
}

void XlsxCellHandler::keepFormulaMarks() {
    m_file.markedFormulas.push_back({m_file.cells.find(m_sheet), m_at,
                                     getFormulaText(m_sheet, m_at.row, m_at.col), m_cellMetadata,
                                     m_valueMetadata});
}

}  // namespace kx::xlsx
