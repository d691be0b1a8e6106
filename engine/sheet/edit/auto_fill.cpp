/*
 * Extends a seed range into a target beside it, by copying it or by continuing its series.
 * fillMode chooses between the two from the kinds of the seed's values, and autoFill carries the
 * choice out. It pastes the seed over the target first, because a series only overwrites constants
 * that are already there. Then each column or row is continued by itself: as a run of a custom
 * list, else as dates whole months apart, else number by number.
 */
#include "engine/sheet/edit/auto_fill.h"

#include <cmath>

#include "engine/sheet/edit/cell_block.h"
#include "engine/sheet/edit/custom_lists.h"
#include "engine/sheet/formula/numeric.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {

namespace {

// Dates and times are counted in days, so an hour is 1/24.
constexpr double kOneHour = 1.0 / 24, kOneSecond = kOneHour / 3600;
constexpr int32_t kSignificantDigits = 15;

// Equal columns mean a fill up or down. Anything else counts as horizontal, and fillMode rejects
// it if the rows differ.
bool IsVertical(const xlsCellRange& seed, const xlsCellRange& target) {
    return seed.firstCol == target.firstCol && seed.lastCol == target.lastCol;
}

// One column or row of a fill, counted in its direction: first the seed, then the target.
struct FillLine {
    xlsSheet& sheet;
    // The seed's cell that is farthest from the target. For a seed in rows 5 and 6 filled upwards
    // it is row 6, so index 2 is row 4, the first of the target.
    CellPosition origin;
    CellPosition step;
    int32_t seedLength;
    int32_t length;

    // One part of the step is 0, so the sum is the direction.
    bool isBackwards() const { return step.row + step.col < 0; }
    CellPosition at(int32_t index) const {
        return {origin.row + index * step.row, origin.col + index * step.col};
    }
    // Null where there is no cell, or a formula.
    xlsCell* constantAt(int32_t index) const {
        xlsCell* cell = sheet.getCell(at(index).row, at(index).col);
        return cell && !cell->hasFormula() && !cell->storedFormula() ? cell : nullptr;
    }
};

// All numbers that are neither dates nor times count as general.
FormatCategory KindOfNumber(const xlsSheet& sheet, CellPosition at) {
    const FormatCategory category = sheet.getNumberFormatCategory(at.row, at.col);
    return category == FormatCategory::date || category == FormatCategory::time ? category
                                                                                : FormatCategory::general;
}

// Returns false before anything is written, so the next method starts from the pasted values. The
// seed must consist of texts without a gap or a formula.
bool fillList(const FillLine& line) {
    std::vector<RefString> texts;
    for (int32_t index = 0; index < line.seedLength; ++index) {
        const xlsCell* cell = line.constantAt(index);
        if (!cell || !cell->value().isText()) return false;
        texts.push_back(cell->value().getText());
    }
    std::optional<ListSeries> series = ListSeries::findListRun(texts, line.isBackwards());
    // The target's cells are used without a check: they must already hold constants, which is what
    // the paste in autoFill is for.
    for (int32_t index = line.seedLength; series && index < line.length; ++index)
        line.constantAt(index)->setValue(series->next());
    return series.has_value();
}

// Rounds away the error of repeated additions, so that steps of 0.1 do not drift.
double WithoutNoise(double number) {
    // 0.1 + 0.2 is stored as 0.30000000000000004 and comes back as 0.3. Zero has no leading digit
    // to count from and is returned as it is.
    return number == 0 ? 0 : roundToDecimals(number, kSignificantDigits - xlsDecimalDigits(std::abs(number)));
}

// Dates that are whole months apart, on the same day or the last one of their months.
struct MonthSeries {
    double first;
    int64_t step;
    // The day wanted in each month; 31 stands for the last one, since shorter months cut it down.
    int32_t day;
    DateSystem system;

    // Nothing before 1900.
    std::optional<double> at(int32_t index) const {
        const double midnight = std::floor(first);
        std::optional<xlsDateTime> date = xlsDateTime::fromSerial(midnight, system);
        // Months are counted from 0, so division and remainder give year and month: November 2023
        // plus 3 is 24289, which is 2024 and remainder 1, February. Counting from the first date
        // rather than the previous one keeps a series on the 31st from staying at the 28th after
        // February.
        const int64_t month = date->year * 12 + date->month - 1 + step * index;
        if (month < 1900 * 12 || month >= 10000 * 12) return {};
        date->year = static_cast<int32_t>(month / 12);
        date->month = static_cast<int32_t>(month % 12) + 1;
        date->day = std::min(day, xlsDateTime::daysInMonth(date->month, date->year));
        const std::optional<double> serial = date->dateToSerial(system);
        // The time of day, cut off above, is added again.
        return serial ? std::optional(*serial + (first - midnight)) : std::nullopt;
    }
    bool contains(const std::vector<double>& dates) const {
        int32_t index = 0;
        // A date outside the calendar becomes infinite and so never matches. The tolerance absorbs
        // rounding in the times of day.
        return std::ranges::all_of(
            dates, [&](double date) { return std::abs(at(index++).value_or(INFINITY) - date) < kOneSecond; });
    }

    static std::optional<MonthSeries> find(const std::vector<double>& dates, DateSystem system) {
        constexpr int32_t kLastDay = 31;
        constexpr double kLongestDuration = 366;  // rather than a date in the first year of the calendar
        // A single date has no step and is left to FillNumbers, which goes on by days.
        if (dates.size() < 2 || std::ranges::min(dates) <= kLongestDuration) return {};
        const auto first = xlsDateTime::fromSerial(dates[0], system),
                   second = xlsDateTime::fromSerial(dates[1], system);
        if (!first || !second) return {};
        const int32_t step = (second->year - first->year) * 12 + second->month - first->month;
        // The first date's own day is tried before the end of the month. February 28 and March 31,
        // 2023 fail with day 28, which would give March 28, but match with 31.
        for (const int32_t day : {first->day, kLastDay}) {
            const MonthSeries series{dates[0], step, day, system};
            // A step of 0 means that both dates are in the same month, so they are a matter of
            // days and not of months.
            if (step != 0 && series.contains(dates)) return series;
        }
        return {};
    }
};

bool fillMonths(const FillLine& line) {
    std::vector<double> dates;
    for (int32_t index = 0; index < line.seedLength; ++index) {
        const xlsCell* cell = line.constantAt(index);
        if (!cell || !cell->value().isNumber()) return false;
        if (KindOfNumber(line.sheet, line.at(index)) == FormatCategory::general) return false;
        dates.push_back(cell->value().getValue());
    }
    const auto series = MonthSeries::find(dates, line.sheet.workbook().dateSystem);
    for (int32_t index = line.seedLength; series && index < line.length; ++index) {
        const std::optional<double> date = series->at(index);
        // Dates beyond the calendar become errors, and the rest of the line is still filled.
        line.constantAt(index)->setValue(date ? xlsOperand(*date) : xlsOperand(CellError::Num));
    }
    return series.has_value();
}

// The steps between the seed's numbers are repeated in turn, starting from its last number.
void FillNumbers(const FillLine& line) {
    struct Number {
        xlsCell& cell;
        FormatCategory kind;
    };
    std::vector<Number> numbers;
    size_t inSeed = 0;
    for (int32_t index = 0; index < line.length; ++index) {
        xlsCell* cell = line.constantAt(index);
        if (!cell || !cell->value().isNumber()) continue;
        // Texts and formulas are skipped. As the target repeats the seed, its numbers follow in
        // the same order, each `inSeed` places after its source.
        numbers.push_back({*cell, KindOfNumber(line.sheet, line.at(index))});
        inSeed += index < line.seedLength;
    }
    // The target may have the values of a part of an array formula.
    if (inSeed == 0) return;
    // Kept for each kind, so that in a seed of a date and the number 5 the dates go on by days and
    // the numbers with 6, each from its own last value.
    std::map<FormatCategory, double> lastOf;
    for (size_t i = 0; i < numbers.size(); ++i) {
        const auto& [cell, kind] = numbers[i];
        if (i >= inSeed) {
            // A seed of 1, 3, 10 has the steps 2 and 7 and continues with 12, 19, 21, 28. From the
            // third new number on, the step is read from cells that this loop has already
            // overwritten, so it must run in order.
            const Number& source = numbers[i - inSeed];
            const Number& following = numbers[i - inSeed + 1];
            // Without a usable step, times advance by an hour and other numbers by 1. Only this
            // unit needs a sign for backward fills, because the differences are already taken in
            // the direction of the fill.
            const double unit = (kind == FormatCategory::time ? kOneHour : 1) * (line.isBackwards() ? -1 : 1);
            // With one number in the seed, `following` would be the cell being filled, and not a
            // second value to compare with.
            const bool hasStep = inSeed > 1 && following.kind == kind;
            const double next =
                lastOf[kind] +
                (hasStep ? following.cell.value().getValue() - source.cell.value().getValue() : unit);
            const double shown = kind == FormatCategory::general ? WithoutNoise(next) : next;
            cell.setValue(std::isfinite(shown) ? xlsOperand(shown) : xlsOperand(CellError::Num));
        }
        // The seed's numbers pass here too, so the last one of each kind is known when the target
        // begins.
        lastOf[kind] = cell.value().getValue();
    }
}

void FillSeries(xlsSheet& sheet, const xlsCellRange& seed, const xlsCellRange& target) {
    const bool isVertical = IsVertical(seed, target);
    const bool isBackwards = target.topLeft() < seed.topLeft();
    const int32_t way = isBackwards ? -1 : 1;
    // Counting starts at the end away from the target and runs through the seed, so the target
    // must adjoin it.
    const CellPosition corner = isBackwards ? seed.bottomRight() : seed.topLeft();
    const auto lengthOf = [&](const xlsCellRange& range) {
        return isVertical ? range.getRowCount() : range.getColCount();
    };

    // Only lines in which the seed has a cell can be continued.
    std::set<int32_t> lines;
    sheet.cells.forEachCell(
        seed, [&](int32_t row, int32_t col, const xlsCell&) { lines.insert(isVertical ? col : row); });
    for (int32_t index : lines) {
        const FillLine line{sheet,
                            isVertical ? CellPosition{corner.row, index} : CellPosition{index, corner.col},
                            isVertical ? CellPosition{way, 0} : CellPosition{0, way}, lengthOf(seed),
                            lengthOf(seed) + lengthOf(target)};
        // The order matters: FillNumbers accepts any line, so it must come last. The other two
        // write nothing unless they return true.
        if (!fillList(line) && !fillMonths(line)) FillNumbers(line);
    }
}

// Texts that are in no list count as mixed, as do ranges of unlike cells. What is neither text nor
// number is other.
enum class SeedKind : uint8_t { other, listItems, numbers, dates, mixed };

SeedKind fillKindOfCell(const xlsSheet& sheet, CellPosition at) {
    const xlsOperand& value = sheet.valueAt(at.row, at.col);
    if (value.isText())
        return ListSeries::findListRun({&value.getText(), 1}) ? SeedKind::listItems : SeedKind::mixed;
    if (!value.isNumber()) return SeedKind::other;
    return KindOfNumber(sheet, at) == FormatCategory::general ? SeedKind::numbers : SeedKind::dates;
}

// The first cell decides which kind all the others must have.
SeedKind fillKindOfRange(const xlsSheet& sheet, const xlsCellRange& seed) {
    const SeedKind first = fillKindOfCell(sheet, seed.topLeft());
    int64_t alike = 0;
    sheet.cells.forEachCell(seed, [&](int32_t row, int32_t col, const xlsCell& cell) {
        alike += first == SeedKind::other ||
                 (first == SeedKind::numbers ? cell.value().isNumber()
                                             : fillKindOfCell(sheet, {row, col}) == first);
    });
    // Cells that do not exist are not visited, so a gap leaves the count short and the range is
    // mixed.
    return alike == seed.cellCount() ? first : SeedKind::mixed;
}

}  // namespace

FillMode fillMode(const xlsSheet& sheet, const xlsCellRange& seed, const xlsCellRange& target,
                  bool inverted) {
    const bool isVertical = IsVertical(seed, target);
    if (seed.intersects(target) ||
        (!isVertical && (seed.firstRow != target.firstRow || seed.lastRow != target.lastRow)))
        return FillMode::none;
    // Counts along the fill only: three cells side by side are single when filled downwards.
    const bool isSingle = (isVertical ? seed.getRowCount() : seed.getColCount()) == 1;
    const SeedKind kind = fillKindOfRange(sheet, seed);
    // A lone number is copied and a lone date or list item goes on, while `inverted` swaps this: 5
    // then gives 6, 7, and a date is repeated. Longer seeds go on unless they are of the kind
    // other, and with `inverted` they are copied.
    const bool goesOn = inverted   ? isSingle && kind == SeedKind::numbers
                        : isSingle ? kind == SeedKind::listItems || kind == SeedKind::dates
                                   : kind != SeedKind::other;
    return goesOn ? FillMode::series : FillMode::copy;
}

bool autoFill(xlsSheet& sheet, const xlsCellRange& seed, const xlsCellRange& target, FillMode mode,
              xlsSSUndoableEdit& edit) {
    const CellBlock block(sheet, seed);
    // Checked before the first change, so a refused fill leaves the sheet as it was.
    if (mode == FillMode::none || !block.fits(sheet, target)) return false;
    block.pasteOver(sheet, target, seed.topLeft(), CopyMode::cells, edit);
    // FillSeries is not given the edit, so it must stay within the cells that the paste has
    // covered.
    if (mode == FillMode::series) FillSeries(sheet, seed, target);
    return true;
}

}  // namespace kx::sheet
