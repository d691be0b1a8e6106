/*
 * Turns a workbook into UTF-8 text in two ways. TextOf gives the shown text of the cells, with
 * tabs between columns and a line for each row. DumpOf describes contents and look: WorkbookDump
 * goes from the workbook's settings through its names to its sheets, and the write methods append
 * to one shared stream. The helpers for colours, fonts and formats return strings instead, so that
 * callers can compare them or set them within a line. Many usual settings are left out to keep the
 * dump short. Both entry points load all sheets before they read any.
 */
#include "engine/sheet/model/workbook.h"

#include <sstream>

#include "engine/common/text/utf8.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/sheet/shapes/wordart.h"
#include "engine/sheet/text/reference_text.h"
#include "tools/inspect/inspect.h"

namespace kx {

using namespace sheet;

namespace {

std::string Quoted(const RefString& text) { return '"' + Utf16ToUtf8(text) + '"'; }

std::string NameOf(const xlsCellRange& range) {
    xlsStringBuffer text;
    AppendRangeRefA1(text, range);
    return Utf16ToUtf8(text);
}

// The quotes keep a text apart from a number that reads the same: the text 12 is written with
// quotes, the number 12 without.
std::string ValueText(const xlsOperand& value) {
    return value.isText() ? Quoted(value.getText()) : Utf16ToUtf8(toText(value));
}

// Without indexes, so that two workbooks that look alike give the same text.
class WorkbookDump {
public:
    explicit WorkbookDump(xlsWorkbook& workbook) : m_workbook(workbook) {}

    // Appends to m_out and never clears it, so an object serves for one run. The default format is
    // written in full near the top, because cells and runs that use it later say nothing of their
    // format.
    std::string run() {
        if (m_workbook.dateSystem == DateSystem::from1904) m_out << "dates from 1904\n";
        if (m_workbook.wasCutOnReading) m_out << "cut on reading\n";
        m_out << "default" << format(kDefaultXF) << '\n';
        for (int32_t index = 0; index < m_workbook.getNameCount(); ++index) {
            const xlsDefinedName& name = *m_workbook.getName(index);
            if (name.getSheet() != xlsDefinedName::kDeletedSheet) writeName(name);
        }
        for (const auto& sheet : m_workbook.sheets()) writeSheet(*sheet);
        return m_out.str();
    }

private:
    // Goes through the palette, so two colour values that resolve to the same RGB give the same
    // text. The buffer holds '#', six digits and the closing zero, which is enough for 24 bits:
    // 255 becomes #0000FF.
    std::string color(ColorValue value) const {
        char text[8];
        snprintf(text, sizeof text, "#%06X", m_workbook.palette.rgbOf(value));
        return text;
    }

    // Besides being written, the result serves as the font's identity in format(), so whatever is
    // left out here counts as no difference. The height is in twentieths of a point: 210 gives
    // 10.5.
    std::string font(const xlsFont& font) const {
        std::ostringstream out;
        // The two refinements of an underline are shown only together with the underline itself,
        // so flags left over on a font without one do not make it look different.
        out << Quoted(font.name) << ' ' << font.height / 20.0 << (font.bold ? " bold" : "")
            << (font.italic ? " italic" : "") << (font.underline ? " underline" : "")
            << (font.underline && font.underlineIsDouble ? " twice" : "")
            << (font.underline && font.underlineIsAccounting ? " for accounting" : "")
            << (font.strikeout ? " strikeout" : "");
        if (font.script != FontScript::normal)
            out << (font.script == FontScript::superscript ? " raised" : " lowered");
        // Black, whose RGB is 0, is taken as the usual colour and not written.
        if (m_workbook.palette.rgbOf(font.color) != 0) out << ' ' << color(font.color);
        return out.str();
    }

    // Of all but the default itself, what differs from the default.
    std::string format(XFIndex index) const {
        // Font and alignment are held against the default format; number format, fill, borders,
        // indent, rotation and the flags are held against fixed plain values. Each part begins
        // with a blank, so the result can be appended to a line as it is, and is empty if there is
        // nothing to tell.
        const xlsXF& xf = m_workbook.getXF(index);
        const xlsXF& usual = m_workbook.getXF(kDefaultXF);
        std::ostringstream out;
        const std::string itsFont = font(m_workbook.getFontOfXF(xf));
        // Compares the written fonts and not their indexes, so a second font record that looks
        // like the default one adds nothing.
        if (index == kDefaultXF || itsFont != font(m_workbook.getFontOfXF(usual))) out << " font " << itsFont;
        if (const xlsNumberFormat& code = m_workbook.getNumFormatOfXF(xf); code != xlsNumberFormat())
            out << (code.isBadCode() ? " bad-code " : " code ")
                << Utf16ToUtf8(code.writeCode(CodeTextMode::display));
        // The unary plus makes the stream print a number even for a byte-sized type, which would
        // otherwise come out as a character. A solid fill shows one colour, so its second one is
        // left out.
        if (const xlsFill& fill = m_workbook.getFillOfXF(xf); fill.kind != xlsFill::kNone)
            out << " fill " << +fill.kind << color(fill.firstColor)
                << (fill.kind == xlsFill::kSolid ? "" : color(fill.secondColor));
        const xlsBorder& border = m_workbook.getBorderOfXF(xf);
        // Only the first entry names the pair type; the braced ones after it take it over, so it
        // has to stay first. A side without a line tests false and is skipped.
        for (auto [name, line] : {std::pair{" left ", border.left},
                                  {" top ", border.top},
                                  {" right ", border.right},
                                  {" bottom ", border.bottom},
                                  {" diagonal ", border.diagonal}}) {
            if (line) out << name << static_cast<int>(line.style) << color(line.color);
        }
        if (xf.horizontalAlign != usual.horizontalAlign || xf.verticalAlign != usual.verticalAlign)
            out << " align " << static_cast<int>(xf.horizontalAlign) << '/'
                << static_cast<int>(xf.verticalAlign);
        if (xf.indent != 0) out << " indent " << +xf.indent;
        if (xf.rotation != 0) out << " rotation " << +xf.rotation;
        out << (xf.wrapText ? " wrap" : "") << (xf.shrinkToFit ? " shrink" : "")
            << (xf.locked ? "" : " unlocked");
        return out.str();
    }
    // For cells and runs: format() would spell out the font for the default index, and that would
    // repeat it on every plain cell.
    std::string ownFormat(XFIndex index) const { return index == kDefaultXF ? "" : format(index); }

    void writeName(const xlsDefinedName& name) {
        m_out << "name " << Utf16ToUtf8(name.getNameText());
        // The sheet number in a name counts from 1, the workbook's sheets from 0. If no sheet
        // comes back, the name is written without a place.
        if (const xlsSheet* sheet = m_workbook.getSheet(name.getSheet() - 1))
            m_out << " on " << Quoted(sheet->name());
        m_out << " =" << Utf16ToUtf8(name.getFormulaText()) << '\n';
    }

    void writeSheet(xlsSheet& sheet) {
        const xlsSheetWindow& window = sheet.window;
        m_out << "sheet " << Quoted(sheet.name())
              << (sheet.sheetKind == SheetKind::chartSheet ? " chart" : "")
              << (sheet.isHidden() ? " hidden" : "") << (sheet.protectedFlag ? " protected" : "")
              << (window.rightToLeft ? " right-to-left" : "") << (window.showGridLines ? "" : " no-grid");
        // The sum lets either count suffice; both are then written, rows first: two frozen rows
        // alone give 2x0.
        if (window.frozenRowCount + window.frozenColumnCount > 0)
            m_out << " frozen " << window.frozenRowCount << 'x' << window.frozenColumnCount;
        if (window.zoom != 100) m_out << " zoom " << window.zoom;
        m_out << '\n';
        writeRuns("columns", sheet.colRuns);
        writeRuns("rows", sheet.rowRuns);
        // Runs the callback for the cells of the whole sheet; each call gives one line, so the
        // order of the visit is the order of the dump.
        sheet.cells.forEachCell(xlsCellRange::wholeSheet(),
                                [&](int32_t row, int32_t col, const xlsCell& cell) {
                                    writeCell(sheet, {row, col}, cell);
                                });
        for (const xlsCellRange& range : sheet.merged.ranges()) m_out << "  merged " << NameOf(range) << '\n';
        for (const xlsHyperlink& link : sheet.hyperlinks)
            m_out << "  link " << NameOf(link.range) << ' ' << Quoted(link.address) << ' '
                  << Quoted(link.location) << ' ' << Quoted(link.tooltip) << '\n';
        for (const CellCommentRecord& comment : sheet.comments.comments)
            m_out << "  comment " << NameOf(xlsCellRange(comment.cell)) << ' ' << Quoted(comment.author)
                  << ' ' << Quoted(comment.text()) << '\n';
        if (sheet.autoFilterInfo) writeFilter(*sheet.autoFilterInfo);
        for (const auto& object : xlsDrawingList::objectsOf(sheet)) writeObject(*object);
    }

    // Puts everything about one object on a single line, which the last statement ends;
    // writeShapeText therefore must not add a line break. Like the formats, most properties appear
    // only where they differ from a usual value.
    void writeObject(const xlsShapeBase& object) {
        // Indexed by the value of the anchor's placement, so the order here must follow that
        // enumeration, and a new placement needs an entry. The empty first entry leaves the
        // placement with value 0 unmentioned.
        constexpr const char* kPlacements[] = {"", " moves", " free"};
        const xlsFillAttr& fill = object.fill;
        const xlsLineAttr& line = object.line;
        m_out << "  shape " << object.kind << ' ' << Quoted(object.name) << ' '
              << NameOf(cornersOf(object.sheet(), object.anchor))
              << kPlacements[static_cast<int>(object.anchor.placement)]
              << (object.flipHorizontal ? " flip-x" : "") << (object.flipVertical ? " flip-y" : "")
              << (object.visible ? "" : " hidden") << (object.printable ? "" : " unprinted");
        if (object.rotation != 0) m_out << " rotation " << object.rotation;
        // A picture fill has no colour of its own to show. Patterns and gradients get their second
        // colour further down, after this one.
        if (fill.isVisible())
            m_out << " fill " << fill.kind << (fill.isPicture() ? "" : color(fill.foreColor));
        if (fill.kind == xlsFillAttr::kTiledPicture && fill.tiles != PictureTiles())
            m_out << " tiles " << fill.tiles.scaleX << 'x' << fill.tiles.scaleY;
        if (fill.isPattern() || fill.isGradient()) m_out << color(fill.backColor);
        if (fill.isGradient()) m_out << ' ' << +fill.gradientStyle << '/' << +fill.gradientVariant;
        // Full opacity, 255, is the usual case and stays out; the plus prints the byte as a
        // number.
        if (object.opacity != UINT8_MAX) m_out << " opacity " << +object.opacity;
        if (line.isVisible()) m_out << " line " << line.style << color(line.color) << ' ' << line.width;
        if (line.strokeStyle != LineJoin::round) m_out << " join " << static_cast<int>(line.strokeStyle);
        for (const auto& [name, head] : {std::pair{" start ", line.startArrow}, {" end ", line.endArrow}})
            if (head) m_out << name << static_cast<int>(head.type) << '/' << +head.size;
        if (const auto& shadow = object.shadow)
            m_out << " shadow " << color(shadow->color) << ' ' << shadow->offset.x << ',' << shadow->offset.y
                  << (shadow->blur > 0 ? " soft " + std::to_string(shadow->blur) : "");
        // Tells only that there is a crop, not its size, so two different crops of a picture read
        // alike here.
        if (const auto* picture = dynamic_cast<const xlsShapeImage*>(&object); picture && picture->look.crop)
            m_out << " cropped";
        // The text of a WordArt belongs to its effect and not to the object's text, hence its own
        // branch beside hasText().
        if (const auto* wordArt = dynamic_cast<const xlsShapeWordArt*>(&object))
            m_out << ' ' << Quoted(RefString(wordArt->effect.text)) << ' ' << font(wordArt->font());
        if (object.hasText()) writeShapeText(object.text);
        m_out << '\n';
    }

    // Only the alignment at position 0 is written, and it stands for the whole text. The runs
    // follow in brackets, each with the position where its font begins.
    void writeShapeText(const ShapeText& text) {
        m_out << ' ' << Quoted(text.text) << " align " << static_cast<int>(text.alignmentOf(0)) << '/'
              << static_cast<int>(text.vertical) << (text.wrap ? "" : " no-wrap");
        if (text.rotation != 0) m_out << " turned " << text.rotation;
        for (const RichRun& run : text.textRuns)
            m_out << " [" << run.start << ' ' << font(m_workbook.fonts[run.font]) << ']';
    }

    // Neighbours that look the same are one run here, whatever else says so of them.
    void writeRuns(const char* what, const xlsSegmentList& runs) {
        // The look is compared as text, just as it will be written, so runs with different format
        // indexes merge if their formats read the same.
        const auto look = [&](const xlsSegment& run) {
            return ' ' + std::to_string(run.size) + (run.hidden ? " hidden" : "") + ownFormat(run.xf);
        };
        // What look() gives for a run of default size that is shown and has the default format.
        // Such runs are not written, but a hidden run of default size is.
        const std::string usual = ' ' + std::to_string(runs.defaultSize());
        const std::span<const xlsSegment> segments = runs.segments();
        for (auto run = segments.begin(); run != segments.end();) {
            const std::string shown = look(*run);
            const int32_t first = run->firstIndex + 1;
            int32_t last = first;
            // The first pass always holds, since shown comes from this very run, so the outer loop
            // moves on each time. Indexes from 0 become numbers from 1: alike runs over 0-2 and
            // 3-4 are written as 1-5.
            for (; run != segments.end() && look(*run) == shown; ++run) last = run->lastIndex + 1;
            if (shown != usual) m_out << "  " << what << ' ' << first << '-' << last << shown << '\n';
        }
    }

    // A cell that has neither formula nor value still gets its line, with its place and any format
    // of its own.
    void writeCell(xlsSheet& sheet, CellPosition at, const xlsCell& cell) {
        m_out << "  " << NameOf(xlsCellRange(at));
        // A stored formula takes precedence in the label: a cell that has one is marked as stored
        // even if it is an array formula too. The value follows separately, so a formula and its
        // result can both be seen.
        if (cell.hasFormula() || cell.storedFormula())
            m_out << (cell.storedFormula()    ? " stored="
                      : cell.isArrayFormula() ? " array="
                                              : " =")
                  << Utf16ToUtf8(getFormulaText(sheet, at.row, at.col));
        if (cell.hasValue()) m_out << ' ' << ValueText(cell.value());
        for (const RichRun& run : cell.richRuns())
            m_out << " [" << run.start << ' ' << font(m_workbook.fonts[run.font]) << ']';
        m_out << ownFormat(cell.getXFIndex()) << '\n';
    }

    void writeFilter(const xlsAutoFilter& filter) {
        // Indexed by the operator's value, so the signs must keep the order of that enumeration.
        // The empty first entry writes the value without a sign.
        constexpr const char* kSigns[] = {"", "=", "<>", ">", ">=", "<", "<="};
        m_out << "  filter " << NameOf(filter.filterRange);
        for (const xlsFilterColumn& column : filter.columns) {
            // Whether both conditions are needed matters only if there are at least two, so with a
            // single one the flag is not shown and makes no difference in the dump.
            m_out << " | " << column.columnId
                  << (column.needsBoth && column.customFilters.size() > 1 ? " both" : "")
                  << (column.showsBlanks ? " blanks" : "") << (column.hidesButton ? " no button" : "");
            for (const RefString& value : column.values) m_out << ' ' << Quoted(value);
            for (const xlsCustomFilter& custom : column.customFilters)
                m_out << ' ' << kSigns[static_cast<int>(custom.op)] << ValueText(custom.value);
        }
        if (filter.sortState && filter.sortState->condition)
            m_out << " | sorted " << NameOf(filter.sortState->condition->range)
                  << (filter.sortState->condition->descending ? " descending" : "");
        m_out << '\n';
    }

    xlsWorkbook& m_workbook;
    std::ostringstream m_out;
};

}  // namespace

std::string TextOf(xlsWorkbook& workbook) {
    workbook.loadAllSheets();
    std::u16string text;
    xlsFormattedText shown;
    for (const auto& sheet : workbook.sheets()) {
        for (int32_t row = 0; row < sheet->cells.rowCount(); ++row) {
            int32_t col = 0;
            // The cells must come in ascending order of column: the number of tabs below is a
            // difference, and a negative one would turn into a huge count. A skipped cell leaves
            // col alone, so the next one makes up for its tabs.
            for (const xlsCell& cell : sheet->cells.getRow(row)->cells()) {
                if (!cell.hasValue()) continue;
                formatCell(workbook, cell, shown);
                // Adds as many tabs as columns passed since the last written cell: values in
                // columns 0 and 3 give the first text, three tabs and the second text. No tabs
                // follow the last value of a row.
                text.append(cell.column() - col, '\t').append(shown.withBlanks());
                col = cell.column();
            }
            text += '\n';
        }
    }
    return Utf16ToUtf8(text);
}

std::string DumpOf(xlsWorkbook& workbook) {
    workbook.loadAllSheets();
    return WorkbookDump(workbook).run();
}

}  // namespace kx
