/*
 * Maps categories or dates to positions from 0 to 1 by dividing the axis into equal slots, counted
 * from 0. DateScale has a slot for each day, month or year in its range. Its constructor settles
 * the base unit, then the first unit, the count and the tick slots, each of which needs those
 * before it. fitToAxis picks the tick slots again for a given length, and major ticks and labels
 * are read from them.
 */
#include "engine/sheet/chart/axis/category_scale.h"

#include <algorithm>

#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::chart {

using sheet::xlsDateTime;

// ---- Categories

CategoryScale::CategoryScale(const xlsChartAxis& axis, int32_t count, bool between, Labeller labeller)
    : AxisScale(axis.scale),
      m_settings(axis.categoryScale),
      m_count(std::max(count, 1)),
      m_Between(between || m_count == 1),
      m_labeller(std::move(labeller)) {}

double CategoryScale::crossingFraction() const {
    // crossCategory counts from 1: category 3 of 4 bands is slot 2, at 0.5.
    return std::clamp(startOf(m_settings.crossCategory - 1.0), 0.0, 1.0);
}

std::vector<double> CategoryScale::majorTicks() const {
    // The lower limit keeps the number of ticks within kMostTicks. With 5 bands and a skip of 2
    // they are at slots 0, 2 and 4, and the end of the axis has none.
    const int32_t skip = std::clamp(m_settings.markSkip, getMajorCount() / kMostTicks + 1, kMaxPoints);
    std::vector<double> ticks;
    for (int32_t slot = 0; slot <= getMajorCount(); slot += skip) ticks.push_back(orient(startOf(slot)));
    return ticks;
}

std::vector<double> CategoryScale::minorTicks() const {
    std::vector<double> ticks = majorTicks();
    // The count is taken first because the vector grows in the loop. Ticks at 0, 0.5 and 1 gain
    // 0.25 and 0.75 at the end, hence the sort.
    for (size_t i = 1, count = ticks.size(); i < count; ++i) ticks.push_back((ticks[i - 1] + ticks[i]) / 2);
    std::ranges::sort(ticks);
    return ticks;
}

// ---- Dates

namespace {

constexpr int32_t kLastSerial = 2957003;  // the last day that both date systems have
constexpr int32_t kDaysOfYear = 365, kMonthsOfYear = 12;

std::vector<double> SortedDates(const ChartCategories& categories) {
    std::vector<double> dates;
    for (const sheet::xlsOperand& category : categories.items) {
        // The time of day is dropped, so two times on one day become one date and gaps are at
        // least 1.
        if (category.isNumber()) dates.push_back(std::floor(category.getValue()));
    }
    std::ranges::sort(dates);
    dates.erase(std::unique(dates.begin(), dates.end()), dates.end());
    return dates;
}

// The longest unit that is no longer than the time between any two dates.
DateUnit BaseUnitOf(const std::vector<double>& dates) {
    constexpr double kShortestMonth = 28;
    // A single date has no gap and gets days. Serials 10, 40 and 400 have a closest gap of 30,
    // which gives months.
    double closest = dates.size() > 1 ? kLastSerial : 1;
    for (size_t i = 1; i < dates.size(); ++i) closest = std::min(closest, dates[i] - dates[i - 1]);
    return closest >= kDaysOfYear      ? DateUnit::years
           : closest >= kShortestMonth ? DateUnit::months
                                       : DateUnit::days;
}

}  // namespace

bool DateScale::appliesTo(const xlsChartAxis& axis, const ChartCategories& categories) {
    const xlsNumberFormat* format = categories.sourceFormat;
    const bool looksLikeDates = axis.categoryScale.autoDateAxis && format && format->hasDate();
    if (!(axis.categoryScale.isDateAxis || looksLikeDates) || categories.areNumbered ||
        !categories.groups.empty())
        return false;
    // One text or one number out of range is enough to turn the date axis down, but empty
    // categories are let through.
    return std::ranges::all_of(categories.items, [](const sheet::xlsOperand& category) {
        const bool isDate =
            category.isNumber() && category.getValue() >= 0 && category.getValue() <= kLastSerial;
        return isDate || category.isEmpty();
    });
}

DateScale::DateScale(const xlsChartAxis& axis, const ChartValues& values, const ChartCategories& categories,
                     bool between)
    : CategoryScale(axis, 1, between, {}),
      m_values(values),
      m_categories(categories),
      m_system(values.workbook().dateSystem) {
    // The base class was given a count of 1 and no labeller: the count follows from the dates
    // below, and getTickLabel is overridden.
    const std::vector<double> dates = SortedDates(categories);
    m_DateUnit = m_settings.baseUnit.value_or(BaseUnitOf(dates));
    // 1 and 31 January are as far apart as dates of two months can be.
    const auto coincide = [&] {
        return std::ranges::adjacent_find(dates, {}, [&](double date) { return unitOf(date); }) !=
               dates.end();
    };
    // A gap of 365 days can lie within one leap year, from 1 January to 31 December, and then
    // years become months. A base unit that is set stays, even if dates coincide.
    while (!m_settings.baseUnit && m_DateUnit != DateUnit::days && coincide())
        m_DateUnit = m_DateUnit == DateUnit::years ? DateUnit::months : DateUnit::days;
    m_first = unitOf(m_settings.dateMin ? *m_settings.dateMin : dates.front());
    m_count = std::max(unitOf(m_settings.dateMax ? *m_settings.dateMax : dates.back()) - m_first + 1, 1);
    // The base class saw a count of 1 and set this to true, so it is worked out again.
    m_Between = between || m_count == 1;
    // Fills m_slots at once, since getLabelCount reads the last slot even if the axis is never
    // fitted.
    fitToAxis({.length = kMostTicks});
}

int32_t DateScale::unitOf(double serial) const {
    const int32_t day = std::clamp(ToInt(serial), 0, kLastSerial);
    if (m_DateUnit == DateUnit::days) return day;
    const xlsDateTime date = *xlsDateTime::fromSerial(day, m_system);
    // Months are numbered on through the years: March 2024 is 2024 * 12 + 2 = 24290, which
    // serialOf turns back into 1 March.
    return m_DateUnit == DateUnit::years ? date.year : date.year * kMonthsOfYear + date.month - 1;
}

double DateScale::serialOf(int32_t unit) const {
    if (m_DateUnit == DateUnit::days) return unit;
    const int32_t months = m_DateUnit == DateUnit::years ? unit * kMonthsOfYear : unit;
    return xlsDateTime{months / kMonthsOfYear, months % kMonthsOfYear + 1, 1}.dateToSerial(m_system).value_or(
        0);
}

// Months and years are those of the calendar: from 31 January the next step is the last of February.
std::vector<int32_t> DateScale::slotsEvery(DateStep step) const {
    const int32_t count = std::clamp(step.count, 1, kMaxPoints);
    const xlsDateTime first = *xlsDateTime::fromSerial(serialOf(m_first), m_system);
    const auto slotOf = [&](int32_t index) {
        if (step.unit <= m_DateUnit) return index * count;
        const int32_t months =
            first.month - 1 + index * count * (step.unit == DateUnit::years ? kMonthsOfYear : 1);
        xlsDateTime date{first.year + months / kMonthsOfYear, months % kMonthsOfYear + 1};
        // The day comes from the first date each time, not from the slot before, so 31 January
        // leads to the end of February and then to 31 March.
        date.day = std::min(first.day, xlsDateTime::daysInMonth(date.month, date.year));
        const std::optional<double> serial = date.dateToSerial(m_system);
        // m_count + 1 is beyond the last slot and ends the loop below.
        return serial && *serial <= kLastSerial ? unitOf(*serial) - m_first : m_count + 1;
    };
    std::vector<int32_t> slots{0};
    // The loop can go past kMostTicks, by which callers see that the step is too short.
    for (int32_t index = 1; index <= kMostTicks + 1 && slotOf(index) <= getMajorCount(); ++index) {
        slots.push_back(slotOf(index));
    }
    return slots;
}

void DateScale::fitToAxis(const AxisRoom& room) {
    using enum DateUnit;
    constexpr DateStep kSteps[] = {{1, days},    {2, days},    {7, days},   {14, days},  {1, months},
                                   {2, months},  {3, months},  {6, months}, {1, years},  {2, years},
                                   {5, years},   {10, years},  {20, years}, {50, years}, {100, years},
                                   {500, years}, {5000, years}};
    constexpr double kLinesPerSlantedLabel = 1.6, kLinesPerLabel = 1.1;

    if (m_settings.dateMajor) m_slots = slotsEvery(*m_settings.dateMajor);
    // A major step that is set wins unless it gives too many ticks; then the search below replaces
    // its slots.
    if (m_settings.dateMajor && std::ssize(m_slots) <= kMostTicks) return;
    // A length of 300 and a line height of 15 have room for 12.5 labels on a horizontal axis and
    // about 18 on another.
    const double fitting =
        room.length / room.lineHeight / (room.isHorizontal ? kLinesPerSlantedLabel : kLinesPerLabel);
    for (const DateStep& step : kSteps) {
        // slotsEvery counts such steps in base units, so 7 days would become 7 months.
        if (step.unit < m_DateUnit) continue;
        m_slots = slotsEvery(step);
        // If no step fits, the slots of the longest one stay.
        if (std::ssize(m_slots) <= std::clamp<double>(fitting, 2, kMostTicks)) return;
    }
}

double DateScale::fractionOf(double serial) const { return middleOf(unitOf(serial) - m_first); }

double DateScale::crossingFraction() const {
    return m_settings.dateCross ? std::clamp(startOf(unitOf(*m_settings.dateCross) - m_first), 0.0, 1.0) : 0;
}

std::vector<double> DateScale::ticksAt(const std::vector<int32_t>& slots) const {
    std::vector<double> ticks;
    for (int32_t slot : slots) ticks.push_back(orient(startOf(slot)));
    return ticks;
}

std::vector<double> DateScale::minorTicks() const {
    const std::vector<int32_t> slots = slotsEvery(m_settings.dateMinor.value_or(DateStep{1, m_DateUnit}));
    // Too many minor ticks are left out altogether, not thinned.
    return std::ssize(slots) <= kMostTicks ? ticksAt(slots) : std::vector<double>();
}

// The tick mark that ends the last band has no label.
int32_t DateScale::getLabelCount() const {
    // With 3 bands the slots 0, 1, 2 and 3 give 3 labels.
    return static_cast<int32_t>(m_slots.size()) - (m_slots.back() >= m_count);
}

std::u16string DateScale::getTickLabel(int32_t index) const {
    static const xlsNumberFormat kPlainDate = xlsNumberFormat::fromFile(u"yyyy\\-mm\\-dd");
    return m_values.format(serialOf(m_first + m_slots[index]),
                           m_categories.format ? m_categories.format : &kPlainDate);
}

}  // namespace kx::chart
