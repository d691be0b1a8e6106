/*
 * Turns requests for fonts, colours, borders, alignment, number formats, wrapping and merging into
 * changes of cells, and reports the format of the selection back. Most commands set a few fields
 * of one xlsFormatChange, where an empty field leaves the cells as they are, and pass it to
 * applyToSelection, which goes through the frame so that the change is recorded. Queries run the
 * other way: the same type is collected from the cells, and an empty field means that they have no
 * common value. The tables and conversions at the top serve both directions, so what a query
 * reports fits what a command accepts.
 */
#include "engine/common/errors.h"
#include "engine/common/lengths.h"
#include "engine/common/text/utf8.h"
#include "engine/sheet/edit/data_region.h"
#include "engine/sheet/edit/edited_rows.h"
#include "engine/sheet/edit/filtered_rows.h"
#include "engine/sheet/edit/format_change.h"
#include "engine/sheet/edit/format_codes.h"
#include "engine/sheet/edit/object_edits.h"
#include "engine/sheet/edit/room_for_numbers.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/frame/sheet_queries.h"
#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

namespace {

using Change = xlsFormatChange;

// Stands for the lack of a colour in both directions: in requests for no or an automatic colour,
// in reports also for cells that differ.
constexpr uint32_t kNoColor = 0xFFFFFFFF;
constexpr int32_t kLargestFont = 409;  // points

// In the order of the request codes from alignLeft and from alignTop on.
constexpr HorizontalAlign kHorizontal[] = {HorizontalAlign::left, HorizontalAlign::center,
                                           HorizontalAlign::right, HorizontalAlign::justify};
constexpr VerticalAlign kVertical[] = {VerticalAlign::top, VerticalAlign::center, VerticalAlign::bottom};

// VxCellFormatInfo::fontMask has the bits of FontEvent::mask.
struct FontEffect {
    // Bit in FontEvent::flags that says whether the effect is to be on or off.
    uint32_t flag;
    // Bit in FontEvent::mask without which the flag is not looked at. In a report it says that the
    // cells agree.
    uint32_t mask;
    std::optional<bool> Change::*value;
    bool VxCellFormatInfo::*reported;
};
// Read by setFontAttributes when it fills in a change and by getFormatInfo when it reports one, so
// an effect listed here works in both.
constexpr FontEffect kFontEffects[] = {
    {FontEvent::kBold, FontEvent::kSetsBold, &Change::bold, &VxCellFormatInfo::bold},
    {FontEvent::kItalic, FontEvent::kSetsItalic, &Change::italic, &VxCellFormatInfo::italic},
    {FontEvent::kUnderline, FontEvent::kSetsUnderline, &Change::underline, &VxCellFormatInfo::underline},
    {FontEvent::kStrikeThrough, FontEvent::kSetsStrikeThrough, &Change::strikeout,
     &VxCellFormatInfo::strikeout},
};

// The app stores the styles of all sides in one word, the first side in the highest four bits.
constexpr uint32_t kMixedSide = 0xE;
// The last side is shifted by 0, the one before it by 4, and side 0 by the most.
constexpr int32_t ShiftOf(size_t side) { return 4 * static_cast<int32_t>(Change::kSideCount - 1 - side); }

// The app has red and blue in each other's place, so 0x0000FF turns into 0xFF0000. The value for
// no colour must be tested before the swap.
ColorValue FromApp(uint32_t color) {
    return color == kNoColor ? kAutomaticForeground : ExplicitColor(SwapRedBlue(color));
}
uint32_t ToApp(const xlsWorkbook& workbook, ColorValue color) {
    return SwapRedBlue(workbook.palette.rgbOf(color));
}

// Solid lines get their style from the width: 45 twips give medium, 120 give thick, and any other
// width gives thin. Other codes are numbers of BorderStyle, and for the dashed ones a width of 45
// selects the medium variant. A code without a case below gives no line.
BorderStyle StyleOf(int32_t style, int32_t twips) {
    using enum BorderStyle;
    constexpr int32_t kSolid = 15, kMediumWidth = 45, kThickWidth = 120;
    const bool isMedium = twips == kMediumWidth;
    if (style == kSolid) return isMedium ? medium : twips == kThickWidth ? thick : thin;
    // Keeps the number within 0 to 15 before the cast. It comes after the test for solid, so only
    // a code of exactly 15 counts as solid.
    switch (const auto known = static_cast<BorderStyle>(std::clamp(style, 0, kSolid))) {
        case dashed:
            return isMedium ? mediumDashed : known;
        case dashDot:
            return isMedium ? mediumDashDot : known;
        case dashDotDot:
            return isMedium ? mediumDashDotDot : known;
        case thin:
        case medium:
        case dotted:
        case doubleLine:
        case hair:
            return known;
        default:
            return none;
    }
}

// A missing line drops the requested colour, so that missing lines do not differ from each other
// by a colour that nobody sees.
BorderLine LineOf(BorderStyle style, uint32_t color) {
    return style == BorderStyle::none ? BorderLine() : BorderLine{style, FromApp(color)};
}

// Looks at the active sheet only, even when several sheets are selected.
Change Collect(const xlsFrame& frame) {
    return Change::collect(frame.getActiveSheet(), frame.selection().ranges());
}

// Includes the neighbouring cells, whose borders may change.
void RememberFormats(xlsSheet& sheet, const xlsCellRange& range, xlsSSUndoableEdit& edit) {
    // For a range in the first row or column this gives -1, which clamp brings back into the
    // sheet.
    xlsCellRange around(range.firstRow - 1, range.firstCol - 1, range.lastRow + 1, range.lastCol + 1);
    around.clamp();
    edit.rememberCells(sheet, around);
}

// The cells must be remembered before the change is applied, or undo would bring back the new
// formats. Numbers may need more room in another font or format, so that is seen to at the end and
// in the same edit.
void ApplyTo(xlsSheet& sheet, const xlsCellRange& range, const Change& change, xlsSSUndoableEdit& edit) {
    RememberFormats(sheet, range, edit);
    change.applyToRange(sheet, range);
    if (change.fontName || change.fontHeight || change.bold || change.numberFormatIndex)
        makeRoomForNumbers(sheet, range, edit);
}

// The rows that a filter hides stay as they are.
int32_t applyToSelection(xlsFrame& frame, const Change& change) {
    return frame.changeSelection([&](xlsSheet& sheet, const xlsCellRange& range, xlsSSUndoableEdit& edit) {
        // Rows and hidden are both made before the change, to see the sheet as it was. The hidden
        // rows are put back before the heights are fitted, and heights are fitted only for changes
        // that can alter how tall a text is.
        const EditedRows rows(sheet, range.firstRow, range.lastRow);
        FilteredRows hidden(sheet, range);
        ApplyTo(sheet, range, change, edit);
        hidden.putBack(sheet);
        if (change.fontName || change.fontHeight || change.wrapText) rows.refit(edit);
    });
}

// Changes the fonts of the runs in the text of an object, while the text itself stays. An object
// without text is refused before anything is remembered, so the edit stays empty.
CommandStatus ApplyToText(xlsShapeBase& object, const Change& change, xlsSSUndoableEdit& edit) {
    if (object.text.text.isEmpty()) return kNothingDone;
    rememberCopy(object, edit);
    xlsWorkbook& workbook = object.sheet().workbook();
    std::vector<RichRun>& runs = object.text.textRuns;
    // Characters before the first run have no run that could take the new font. If the first one
    // starts at 5, characters 0 to 4 would keep their look, so a default run is put in front.
    if (runs.empty() || runs.front().start > 0) runs.insert(runs.begin(), RichRun());
    for (RichRun& run : runs) {
        // Works on a copy, because other runs and cells may refer to the same font by its index.
        // The run then gets the index of the changed font.
        xlsFont font = workbook.fonts[run.font];
        if (change.applyToFont(font)) run.font = workbook.addFont(font);
    }
    return kDone;
}

// A comment stays where it is if there is another at the target.
void MoveNotes(xlsSheet& sheet, CellPosition from, CellPosition to) {
    CellCommentRecord* comment = sheet.comments.find(xlsCellRange(from));
    if (comment && !sheet.comments.find(xlsCellRange(to))) comment->cell = to;
    // Only a link on exactly this cell moves. One that covers a larger range stays where it is.
    for (xlsHyperlink& link : sheet.hyperlinks) {
        if (link.range == xlsCellRange(from)) link.range = xlsCellRange(to);
    }
}

// Moves the first content found in the block to its top left cell, discards the rest, and then
// sets the formats of the merged block. The caller has remembered the cells and the merged ranges,
// and makes sure that no merged block lies within.
void Merge(xlsSheet& sheet, const xlsCellRange& block) {
    for (xlsCellIterator at(sheet.cells, block); at.next();) {
        // Has to be a copy, since the cell in the sheet is cleared before its content is written
        // to the corner.
        xlsCell first = at.cell();
        if (!hasContent(&first)) continue;
        const CellPosition from{at.row(), at.column()};
        const auto [row, col] = block.topLeft();
        // A formula goes on to refer to the same cells.
        if (first.hasFormula())
            first.setFormula(ReferenceChange::move(sheet, xlsCellRange(from), sheet, row, col)
                                 .adjustCellFormula(first.formula(), {sheet, row, col}));
        // Must come before the corner is written, or it would wipe the moved content as well.
        clearRange(sheet, block, ClearMode::contents);
        sheet.createCellAt(row, col) = first;
        MoveNotes(sheet, from, {row, col});
        // Only the first content is kept, and the iterator must not go on over cells that were
        // cleared and created under it.
        break;
    }
    Change change{.horizontalAlign = HorizontalAlign::center, .verticalAlign = VerticalAlign::center};
    change.sides = Change::collect(sheet, {&block, 1}).sides;
    // Reverses the meaning of the collected sides. Where the cells agree on a line, the field
    // becomes empty and the line stays; where they differ, it becomes an empty line, which removes
    // the mixed ones.
    for (std::optional<BorderLine>& side : change.sides)
        side = side ? std::nullopt : std::optional(BorderLine());
    // Inner lines go even when the cells agree on them, as there is no inside left to draw them
    // in.
    change.sides[Change::kInnerVertical] = change.sides[Change::kInnerHorizontal] = BorderLine();
    change.applyToRange(sheet, block);
    sheet.merged.add(block);
    // The other cells of the block are covered now, so the active cell has to be its corner.
    sheet.window.selection().setActiveCell(block.topLeft());
    sheet.workbook().markChanged();
}

}  // namespace

// ---- Commands

int32_t setAlignment(xlsFrame& frame, const SheetAlignmentEvent& request) {
    // A code below the first one wraps round to a huge unsigned number and fails the size test, so
    // it leaves this direction alone. The code alignLeft + 2 gives index 2, which is right.
    const size_t across = request.horizontal - Number(EventCode::alignLeft);
    const size_t down = request.vertical - Number(EventCode::alignTop);
    Change change;
    if (across < std::size(kHorizontal)) change.horizontalAlign = kHorizontal[across];
    if (down < std::size(kVertical)) change.verticalAlign = kVertical[down];
    return change.horizontalAlign || change.verticalAlign ? applyToSelection(frame, change) : kNothingDone;
}

// No colour means different things: for the cell it removes the fill, while for the text the
// request is ignored.
int32_t setColor(xlsFrame& frame, const SheetColorEvent& request) {
    enum Target : uint16_t { kText, kCell };
    const bool hasColor = request.color != kNoColor;
    if (request.target == kText && hasColor)
        return applyToSelection(frame, {.fontColor = FromApp(request.color)});
    if (request.target != kCell) return kNothingDone;
    return applyToSelection(
        frame, {.fill = hasColor ? xlsFill{xlsFill::kSolid, FromApp(request.color)} : xlsFill()});
}

// Only what the mask names is changed. Invalid values such as an empty font name or a size of 0
// leave their field empty, as if the mask had not named them.
int32_t setFontAttributes(xlsFrame& frame, const FontEvent& request) {
    Change change;
    if (request.mask & FontEvent::kSetsFont && !request.font.empty())
        change.fontName = Utf8ToRefString(request.font);
    // The limit is applied before the conversion, so a huge size cannot overflow. A size of 12
    // points becomes 240 twips, and 500 points count as 409.
    if (request.mask & FontEvent::kSetsSize && request.size > 0)
        change.fontHeight = std::min<int32_t>(request.size, kLargestFont) * kTwipsPerPoint;
    if (request.mask & FontEvent::kSetsTextColor && request.textColor != kNoColor)
        change.fontColor = FromApp(request.textColor);
    for (const FontEffect& effect : kFontEffects) {
        // A mask bit without its flag sets the field to false, which turns the effect off. Without
        // the mask bit the field stays empty and the cells keep what they have.
        if (request.mask & effect.mask) change.*effect.value = (request.flags & effect.flag) != 0;
    }
    // Selected objects go before cells, and only the first of them is changed.
    if (frame.selection().shapes().empty()) return applyToSelection(frame, change);
    return frame.change([&](xlsSSUndoableEdit& edit) {
        return ApplyToText(*frame.selection().shapes().front(), change, edit);
    });
}

int32_t setBorder(xlsFrame& frame, const BordersEvent& request) {
    Change change;
    for (size_t side = 0; side < Change::kSideCount; ++side) {
        // Takes the four bits of this side out of the word. The two highest values, 0xE and 0xF,
        // leave the side as it is, so the mixed sides of a report can be sent back unchanged. A
        // mask of 0 selects all sides.
        const uint32_t style = request.styles >> ShiftOf(side) & 0xF;
        if (style < kMixedSide && (request.mask == 0 || request.mask >> side & 1))
            change.sides[side] = LineOf(static_cast<BorderStyle>(style), request.edgeColors[side]);
    }
    return applyToSelection(frame, change);
}

int32_t setBorder(xlsFrame& frame, const CellBordersEvent& request) {
    Change change;
    for (size_t side = 0; side < Change::kSideCount; ++side) {
        // Style 0 is applied to all sides whatever the mask says. For other styles one line goes
        // to the sides in the mask.
        if (request.style == 0 || request.mask >> side & 1)
            change.sides[side] = LineOf(StyleOf(request.style, request.width), request.lineColor);
    }
    return applyToSelection(frame, change);
}

int32_t setNumberFormat(xlsFrame& frame, const SheetFormatEvent& request) {
    constexpr int32_t kNoSuchFormat = -3;
    if (request.category < 0) return kNothingDone;
    // Tested here although applyToSelection tests it too, because by then the format would already
    // have been added to the workbook.
    if (frame.isAnySelectedSheetProtected()) return kSheetIsProtected;
    const std::optional<uint16_t> current = Collect(frame).numberFormatIndex;
    // Only cells with one common format can have it rebuilt for the request. In other cases, or
    // when that gives nothing, the code is built from the request alone.
    const std::optional<xlsStringBuffer> rebuilt =
        current ? rebuildCurrencyFormat(frame.getWorkbook().getNumFormat(*current), request) : std::nullopt;
    const xlsStringBuffer code = rebuilt.value_or(buildFormatCode(request));
    const std::optional<xlsNumberFormat> format = xlsNumberFormat::parse(code);
    if (code.empty() || !format) return kNoSuchFormat;
    const Change change{.numberFormatIndex = frame.getWorkbook().addNumFormat(*format)};
    // A single cell that already has this format needs no step in the history.
    if (change.numberFormatIndex == current && frame.selection().activeRange().isSingleCell()) return kDone;
    return applyToSelection(frame, change);
}

int32_t toggleWrap(xlsFrame& frame) {
    // Cells that differ count as not wrapped, so the first call wraps all of them and the next one
    // takes it back.
    return applyToSelection(frame, {.wrapText = !Collect(frame).wrapText.value_or(false)});
}

int32_t toggleMerge(xlsFrame& frame) {
    xlsSheet& sheet = frame.getActiveSheet();
    // The selection grows to hold the merged blocks it touches, so that the formats remembered
    // below include those blocks as a whole.
    const xlsCellRange range = sheet.merged.enclose(frame.selection().activeRange());
    return frame.change([&](xlsSSUndoableEdit& edit) {
        // One merged block in the range is enough to make this a split. Array formulas and
        // filtered rows stand in the way of merging only.
        const std::vector<xlsCellRange> blocks = sheet.merged.intersecting(range);
        if (frame.selectedRanges().empty() || range.isSingleCell() ||
            (blocks.empty() && (hasArrayBlock(sheet, range) || !rowsHiddenByFilter(sheet, range).empty())))
            return kNothingDone;
        RememberFormats(sheet, range, edit);
        edit.rememberRanges(sheet);
        if (blocks.empty()) Merge(sheet, range);
        for (const xlsCellRange& block : blocks) {
            Change{.horizontalAlign = HorizontalAlign::general, .verticalAlign = VerticalAlign::center}
                .applyToRange(sheet, block);
            sheet.merged.remove(block);
        }
        return kDone;
    });
}

int32_t clearCells(xlsFrame& frame, ClearMode mode) {
    if (frame.isAnySelectedSheetProtected()) return kSheetIsProtected;
    // No cell ranges are selected while objects are, so clearing everything then means deleting
    // those objects.
    if (mode == ClearMode::everything && frame.selectedRanges().empty()) return deleteSelectedObjects(frame);
    // Clearing formats alone leaves the contents in place, so it skips this check.
    if (mode != ClearMode::formats && !checkSelection(frame.getSheetGroup(), frame.selectedRanges()))
        return kNothingDone;
    return frame.changeSelection([&](xlsSheet& sheet, const xlsCellRange& range, xlsSSUndoableEdit& edit) {
        clearSeenCells(sheet, range, mode, edit);
    });
}

// ---- Queries

namespace {

// The reverse of the lookup in setAlignment. A value without a request code, and an empty one from
// cells that differ, give 0.
uint16_t RequestOf(const auto& choices, auto value, EventCode first) {
    const auto found = std::ranges::find(choices, value);
    return found == std::end(choices) ? 0
                                      : static_cast<uint16_t>(Number(first) + (found - std::begin(choices)));
}

// The content type of the cells if it is the same for all, and whether some are merged or hidden.
uint32_t CellTypeOf(const xlsSheet& sheet, const xlsCellRange& range) {
    // The kinds up to kFormula exclude one another, while the states after them add up. Texts in a
    // range with hidden rows give 2 + 64 = 66.
    enum : uint32_t {
        kNumber = 1,
        kText = 2,
        kBoolean = 4,
        kError = 8,
        kFormula = 16,
        kMerged = 32,
        kHiddenRows = 64,
        kHiddenColumns = 128,
        kMixed = 0xFFFFFFFF
    };
    uint32_t kind = 0;
    sheet.cells.forEachCell(range, [&](int32_t, int32_t, const xlsCell& cell) {
        const xlsOperand& value = cell.value();
        // Cells that have only a format do not count, so an empty range keeps the kind 0.
        if (value.isEmpty()) return;
        const bool isFormula = cell.hasFormula() || cell.storedFormula();
        const uint32_t own = isFormula           ? kFormula
                             : value.isNumber()  ? kNumber
                             : value.isText()    ? kText
                             : value.isBoolean() ? kBoolean
                                                 : kError;
        // Once mixed it stays mixed, because no single kind equals kMixed.
        kind = kind == 0 || kind == own ? own : kMixed;
    });
    uint32_t state = 0;
    if (!sheet.merged.intersecting(range).empty()) state |= kMerged;
    if (sheet.rowRuns.hasHidden(range.firstRow, range.lastRow)) state |= kHiddenRows;
    if (sheet.colRuns.hasHidden(range.firstCol, range.lastCol)) state |= kHiddenColumns;
    // kMixed has all bits set, so a state added to it would be lost. With mixed contents the state
    // is therefore returned alone.
    return kind == kMixed && state != 0 ? state : kind | state;
}

}  // namespace

VxCellFormatInfo getFormatInfo() {
    const xlsFrame* frame = GetSheetFrame();
    if (!frame) return {};
    const xlsWorkbook& workbook = frame->getWorkbook();
    const Change common = Collect(*frame);

    VxCellFormatInfo info;
    // Cells with different formats report the category -1, which setNumberFormat ignores if it is
    // sent back.
    info.number = common.numberFormatIndex ? describeFormat(workbook.getNumFormat(*common.numberFormatIndex))
                                           : SheetFormatEvent{.category = -1};
    // The app has no code for centring across cells, so it is shown as centred.
    const bool isAcross = common.horizontalAlign == HorizontalAlign::centerAcross;
    info.alignment = {RequestOf(kHorizontal, isAcross ? HorizontalAlign::center : common.horizontalAlign,
                                EventCode::alignLeft),
                      RequestOf(kVertical, common.verticalAlign, EventCode::alignTop)};
    info.fontColor = kNoColor;
    if (common.fontName) {
        info.font = Utf8Text(*common.fontName).str();
        info.fontMask |= FontEvent::kSetsFont;
    }
    if (common.fontHeight) {
        info.fontSize = *common.fontHeight / kTwipsPerPoint;
        info.fontMask |= FontEvent::kSetsSize;
    }
    if (common.fontColor) {
        info.fontColor = ToApp(workbook, *common.fontColor);
        info.fontMask |= FontEvent::kSetsTextColor;
    }
    for (const FontEffect& effect : kFontEffects) {
        // False can mean off as well as mixed. The mask bit set below tells the two apart.
        info.*effect.reported = (common.*effect.value).value_or(false);
        if (common.*effect.value) info.fontMask |= effect.mask;
    }
    for (size_t side = 0; side < Change::kSideCount; ++side) {
        const std::optional<BorderLine>& line = common.sides[side];
        info.borderStyles |= (line ? static_cast<uint32_t>(line->style) : kMixedSide) << ShiftOf(side);
        info.borderColors[side] = line ? ToApp(workbook, line->color) : kNoColor;
    }
    const bool isFilled = common.fill && common.fill->kind != xlsFill::kNone;
    // No fill and different fills are reported alike, as no colour.
    info.fillColor = isFilled ? ToApp(workbook, common.fill->firstColor) : kNoColor;
    info.cellType = CellTypeOf(frame->getActiveSheet(), frame->selection().activeRange());
    info.wrap = common.wrapText.value_or(false);
    return info;
}

VxBorderInfo getBorderInfo() {
    const VxCellFormatInfo format = getFormatInfo();
    VxBorderInfo info{
        .styles = format.borderStyles, .edgeColors = format.borderColors, .fillColor = format.fillColor};
    for (size_t side = 0; side < Change::kSideCount; ++side) {
        // A side counts as soon as its four bits are not 0, so mixed sides are in the mask too.
        if (info.styles >> ShiftOf(side) & 0xF) info.mask |= 1u << side;
    }
    return info;
}

}  // namespace kx::sheet
