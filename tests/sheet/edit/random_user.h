// Somebody who does anything at all to a workbook, and the same again for the same seed.
#pragma once

#include <random>
#include <regex>

#include "engine/api/protocol/events_objects.h"
#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/edit/find_replace.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "tests/sheet/edit/edited_book.h"

namespace kx::sheet {

// Plays random edits on a workbook through the same commands a user would send. Each choice, from
// the command down to its arguments, draws on the one generator, so the sequence hangs on every
// draw: one more or one fewer changes all that follows for a seed. edit() picks a command from its
// table, selects a range, runs the command and then brings the frame back to a known state for the
// next. savedDump() strips from a dump what need not survive being written to a file and read
// again, so that two dumps can be compared.
class RandomUser : public EditedBook {
protected:
    // What a file keeps of it, and without what a file says in another way.
    static std::string savedDump(xlsWorkbook& workbook) {
        // The pairs are applied in this order, and the order matters: a line such as "columns
        // 8-32767 1080" must go as a usual size before the next pattern turns 32767 into "end",
        // which the first one would no longer match. The table is static because compiling the
        // expressions is slow.
        static const std::pair<std::regex, const char*> normalised[] = {
            {std::regex("  (rows [0-9-]+ 300|columns [0-9-]+ 1080)\n"), ""},  // the usual sizes
            {std::regex("(columns [0-9]+-)327[0-9]+"), "$1end"},              // beyond those of XLS files
            {std::regex("(shape [0-9]+) \"(Chart|Picture|Rectangle|AutoShape) [0-9]+\""), "$1 \"\""},
            {std::regex("(comment [A-Z]+[0-9]+) \" \""), "$1 \"\""},  // in XLS an author has a letter
            {std::regex("(sheet \"[^\"]*\") chart"), "$1"},           // with cells it is like any other
            {std::regex("cut on reading\n|name [^=\n]+=\n"), ""},
        };
        std::string text = DumpOf(workbook);
        for (const auto& [pattern, replacement] : normalised)
            text = std::regex_replace(text, pattern, replacement);
        return text;
    }

    // A number from 0 to limit - 1. The limit must not be 0, so a caller that picks from a list
    // has to know that it is not empty.
    int32_t below(size_t limit) { return static_cast<int32_t>(random() % limit); }
    bool coin() { return below(2); }
    template <typename T>
    T oneOf(std::initializer_list<T> choices) {
        // The whole list is built before one is picked, so draws made inside the list happen
        // whichever is chosen. This keeps the number of draws independent of the choice.
        return choices.begin()[below(choices.size())];
    }
    // Braces fix the order of the draws, the row before the column.
    xlsCellRange anyCell() { return {below(extent.row), below(extent.col)}; }
    xlsCellRange anyRange() {
        const xlsCellRange cell = anyCell();
        // From 1 to 4 rows and 1 to 3 columns. Only the first cell is kept within the extent; from
        // row 13 the range may reach row 16.
        const xlsCellRange range(cell.firstRow, cell.firstCol, cell.firstRow + below(4),
                                 cell.firstCol + below(3));
        // One in twelve becomes whole rows and one in twelve whole columns, with the same first
        // and last lines as the block.
        const int32_t kind = below(12);
        return kind == 0   ? xlsCellRange::wholeRows(range.firstRow, range.lastRow)
               : kind == 1 ? xlsCellRange::wholeColumns(range.firstCol, range.lastCol)
                           : range;
    }
    VxPoint anyPoint() { return {below(600), below(320)}; }

    std::string anyEntry() {
        const std::string cell = NameOf(anyCell()), range = NameOf(anyCell().united(anyCell()));
        // Small numbers stand in the list twice to be likelier, 2 in 13. Some entries are
        // unfinished on purpose: "=SUM(" lacks its closing bracket and "=1+" its second operand,
        // so typing can also end in a refusal, which edit() then clears up.
        return oneOf<std::string>({std::to_string(below(20)), std::to_string(below(20)), "Mon", "two\nlines",
                                   "12%", "2024-05-06", "", "=" + cell + "+1", "=SUM(" + range,
                                   "=Sheet2!" + cell, "=SUBTOTAL(109," + range + ")", "=SUM(Area)", "=1+"});
    }

    // Something that can be undone, in the selected sheet. Answers what it was; `only` names those to choose
    // from, with commas around each.
    std::string edit(std::string_view only = {}) {
        // The name serves both for matching against `only` and for the answer, so it has to be
        // unique in the table.
        struct Command {
            const char* name;
            std::function<void()> run;
        };
        using enum EventCode;
        // Listed under three names, which makes typing three times as likely as a command that is
        // listed once. Each name can still be asked for by itself.
        const auto type = [&] { enter(NameOf(anyCell()), anyEntry()); };
        // Nothing is drawn while the table is built; the draws inside a command happen when it
        // runs. Adding an entry changes which command a given number picks, and so what every seed
        // does.
        const Command commands[] = {
            {"type", type},
            {"type more", type},
            {"type again", type},
            {"clear",
             [&] {
                 ask(oneOf({clearFormats, clearContents, clearAll}));
             }},
            {"merge", [&] { ask(mergeSheetCells); }},
            {"wrap", [&] { ask(wrapText); }},
            {"page break", [&] { ask(pageBreak); }},
            {"font",
             [&] {
                 // Sizes run from 8 to 27. The mask is one of the six values and the flags are
                 // drawn apart from it, so the same attribute can be set by one call and reset by
                 // another.
                 ask(fontAttributes, FontEvent{.font = oneOf({"Courier", "Times"}),
                                               .size = uint16_t(8 + below(20)),
                                               .mask = oneOf({1u, 4u, 0x20u, 0x40u, 0x80u, 0x100u}),
                                               .flags = coin() ? 0x780u : 0});
             }},
            {"color",
             [&] {
                 // Multiples from 0 to 5 of one value, the largest being 0xA0F140, so few colors
                 // occur and cells often share one.
                 ask(sheetColor, SheetColorEvent{uint16_t(below(2)), 0x203040u * below(6)});
             }},
            {"align",
             [&] {
                 ask(oneOf({alignLeft, alignCentre, alignRight, alignTop, alignMiddle, alignBottom}));
             }},
            {"number format",
             [&] {
                 ask(sheetFormat, SheetFormatEvent{.category = int16_t(below(9)),
                                                   .decimalPlaces = uint16_t(below(4)),
                                                   .separator = coin(),
                                                   .currency = uint16_t(below(7)),
                                                   .negative = uint16_t(below(5)),
                                                   .date = uint16_t(below(9)),
                                                   .time = uint16_t(below(4)),
                                                   .fraction = uint16_t(below(9))});
             }},
            {"borders", [&] { ask(borders, BordersEvent{.styles = coin() ? 0x222210u : 0}); }},
            {"insert", [&] { shift(true); }},
            {"delete", [&] { shift(false); }},
            {"lines",
             [&] {
                 // The size is 0, 30 or 60. It is sent with the two show commands as well, so that
                 // one event suits all four.
                 ask(oneOf({showRows, showColumns, rowHeight, columnWidth}),
                     SheetLinesEvent{uint16_t(below(3) * 30), coin()});
             }},
            {"copy",
             [&] {
                 ask(oneOf({copy, cut}));
             }},
            {"paste", [&] { pasteAnything(); }},
            {"paste again", [&] { pasteAnything(); }},
            {"sort",
             [&] {
                 // Sorting works on the range kept in the frame, so this must be set before the
                 // command is sent. It is drawn apart from the selection and need not overlap it.
                 frame->sortRange = anyCell().united(anyCell());
                 ask(sort, SortEvent{coin(), {oneOf({1, -1, 2}), below(3)}});
             }},
            {"function", [&] { ask(sheetFunction, NumberEvent{below(5)}); }},
            {"comment", [&] { ask(setComment, CommentEvent{anyEntry()}); }},
            {"filter", [&] { toggleAutoFilter(*frame); }},
            {"filter by",
             [&] {
                 // The type is spelled out because it can't be deduced from nested braces. "Mon"
                 // is one of the texts that anyEntry() types, so the filter has something to find.
                 sendFilterCommand(
                     *frame, oneOf<FilterCommandEvent>(
                                 {{0, true, "All"}, {below(2), true, "Descending"}, {0, false, "Mon"}}));
             }},
            {"fill", [&] { dragHandle(); }},
            {"fill again", [&] { dragHandle(); }},
            {"move", [&] { moveCells(*frame, anyCell().united(anyCell()), anyCell().topLeft(), coin()); }},
            {"object",
             [&] {
                 // below() can't take 0, hence the check. On a sheet without objects the commands
                 // below still run, with the cells that edit() selected.
                 if (const auto objects = xlsDrawingList::objectsOf(sheet()); !objects.empty())
                     frame->selection().selectShape(*objects[below(objects.size())]);
                 coin() ? ask(oneOf({copy, cut, deleteObject}))
                        : ask(resizeObject, ObjectSizeEvent{10 + below(20), 10});
             }},
            {"chart",
             [&] {
                 ask(insertChart,
                     InsertChartEvent{.type = uint16_t(below(11)), .seriesIn = uint16_t(below(2))});
             }},
            {"chart's look", [&] { changeChart(); }},
            {"replace",
             [&] {
                 // The search looks in the entries, so it reaches into formulas too: "SUM"
                 // replaced by "~" leaves text that is no longer the same formula.
                 const xlsFindContext search(oneOf({"1", "o", "SUM"}), {.inEntries = true});
                 frame->change([&](xlsSSUndoableEdit& edit) {
                     // The number of replacements decides the result, so a search that finds
                     // nothing is reported as kNothingDone and not as an edit.
                     return search.replaceAll(sheet(), oneOf({"2", "~", ""}), edit) > 0 ? kDone
                                                                                        : kNothingDone;
                 });
             }},
            {"picture",
             [&] { ask(insertImage, ImageEvent{.path = KX_TEST_DATA "/image/color.jpg", .width = 40}); }},
            {"sheets", [&] { changeSheets(); }},
            {"other sheet",
             [&] {
                 // Hidden sheets are passed over, and only the first two visible ones are taken,
                 // so the edits gather on a few sheets and meet each other.
                 const std::vector<int32_t> tabs = frame->getWorkbook().visibleSheets();
                 showSheet(tabs[below(std::min<size_t>(tabs.size(), 2))]);
             }},
        };
        const Command* command = nullptr;
        // Draws until the name is in the list. The commas around it keep ",paste," from admitting
        // "paste again". A list such as ",type,merge," works; one without any name from the table
        // would never end.
        do command = &commands[below(std::size(commands))];
        while (!only.empty() && only.find(',' + std::string(command->name) + ',') == only.npos);
        // Drawn after the command and kept, because the command may change the selection while the
        // answer has to name where it began.
        const xlsCellRange range = anyRange();
        select(range);
        command->run();
        // An entry that was refused leaves the field open. It is pressed once more and, if that
        // isn't kDone, cancelled, so that the next command doesn't end up in the field.
        if (frame->controller.isEditing() && press() != kDone) press(FieldAction::cancel);
        // The points of anyPoint() are pixels of the view, so scrolling left over from this
        // command would change which cells they hit in the next.
        frame->view().setScrollPosition({});
        // For example "merge at B2:C4", enough to follow a failing run step by step.
        return command->name + (" at " + NameOf(range));
    }

    // Left unseeded it starts from the fixed default of std::mt19937, so even then runs repeat.
    std::mt19937 random;
    // Exclusive limits: rows 0 to 13 and columns 0 to 6, that is A1 to G14. A small area makes
    // edits overlap.
    CellPosition extent{14, 7};  // where things are done

private:
    void shift(bool inserts) {
        using enum EventCode;
        ask(oneOf({insertRows, insertColumns, shiftCells}), SheetInsertEvent{uint16_t(below(3)), inserts});
    }
    void pasteAnything() {
        // A few cells would be repeated to the end of whole rows or columns.
        if (frame->selection().activeRange().cellCount() > 100)
            select(xlsCellRange(frame->selection().activeCell()));
        // Two in three are plain pastes. One in five brings a text of its own, two lines with two
        // cells in the first and one in the second; the others send an empty text.
        ask(below(3) ? EventCode::paste : EventCode::pasteSpecial,
            ClipboardEvent{.text = below(5) ? "" : "1\tx\n2"});
    }
    void changeSheets() {
        using enum EditSheetsEvent::Action;
        // An empty name, a plain one, and one whose apostrophe has to be doubled where a formula
        // quotes it.
        static const char* const names[] = {"", "Costs", "Ann's"};
        const auto tab = [&] { return uint16_t(below(frame->getTabCount())); };
        // With more than four sheets the action is always to remove one, which keeps a long run
        // from piling them up. The other fields are filled whatever the action, so each call draws
        // them all.
        ask(EventCode::editSheets,
            EditSheetsEvent{
                .action = frame->getTabCount() > 4 ? remove : oneOf({insert, remove, rename, move}),
                .name = names[below(3)],
                .position = tab(),
                .target = uint16_t(1 + below(2)),
                .destination = tab(),
                .copy = coin()});
    }
    void changeChart() {
        // The setters below work on the selected object, so a chart has to be selected first.
        // Without one there is nothing to change and no further draw is made.
        for (const auto& object : xlsDrawingList::objectsOf(sheet()))
            if (chart::xlsChartObject::of(object.get())) frame->selection().selectShape(*object);
        if (frame->selection().shapes().empty()) return;
        const auto options = [&] { return uint8_t(below(8)); };
        switch (below(5)) {
            case 0:
                // The command that inserts charts, sent while one is selected and with -1 for each
                // bound of its range, unlike the "chart" command, which gives no range at all.
                ask(EventCode::insertChart, InsertChartEvent{.type = uint16_t(below(11)),
                                                             .range = {-1, -1, -1, -1},
                                                             .seriesIn = uint16_t(below(2)),
                                                             .title = coin() ? "Title" : "",
                                                             .xAxisTitle = coin() ? "x" : "",
                                                             .legend = uint16_t(below(6)),
                                                             .dimension = uint16_t(below(2)),
                                                             .stacked = coin(),
                                                             .percent = coin()});
                break;
            case 1:
                setChartTitleInfo(
                    *frame, {.style = uint16_t(1 + below(48)), .showTitle = coin(), .showBorder = coin()});
                break;
            case 2:
                setChartAxesInfo(*frame, {.exists = {1, 1, 0, 0, 1}, .info = {options(), options()}});
                break;
            case 3:
                setChartDataLabels(*frame, {.position = int16_t(below(11))});
                break;
            default:
                setChartFont(*frame, {coin() ? "Serif" : "", 8 + below(12)});
        }
    }
    void dragHandle() {
        // Set before the drag, as a finger that has rested would have done it; a drag of the
        // handle without a hold just extends the selection.
        frame->pointer.setHoldFlag(true);
        // value_or() takes its argument ready made, so a point is drawn even when there is a
        // handle. The drag starts at that point if there is none. One drag in four has the control
        // key.
        drag(getSelectionHandle(frame->view().getLayout()).value_or(anyPoint()), anyPoint(),
             below(4) ? 0 : kControl);
    }
};

}  // namespace kx::sheet
