/*
 * Turns the data of one point into the text of its label. FactsOf gathers what a label can show
 * but leaves the share and percentage of a pie unset; WholePercentages computes the latter for a
 * whole series. buildLabelText then either joins the contents chosen by the label's bits or fills
 * them into the label's pattern. Both ways take their pieces from one lambda, so number formats
 * are chosen in a single place.
 */
#include "engine/sheet/chart/view/label_text.h"

#include <algorithm>
#include <functional>

#include "engine/sheet/chart/model/label_fields.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::chart {

namespace {

bool IsPercentFormat(const xlsNumberFormat* format) {
    return format && format->getCategory() == sheet::FormatCategory::percent;
}

// A label of which nothing is available for its point shows the value, as the cell does.
void normalizeLabelContent(uint16_t& show, LabelNumberFormat& format, const LabelFacts& facts) {
    // The combined bit is split first, so that the next line can drop the percentage alone:
    // without a share, category and percent together become just the category.
    if (show & kShowCategoryAndPercent) show |= kShowCategory | kShowPercent;
    if (!facts.share) show &= ~kShowPercent;
    if (!facts.size) show &= ~kShowBubbleSize;
    show &= kLabelContent & ~kShowCategoryAndPercent;
    if (show != 0) return;
    show = kShowValue;
    format = {};
}

// `contentOf` returns the text of one of the LabelBits.
std::u16string FilledIn(std::u16string text, const std::function<std::u16string(LabelBits)>& contentOf) {
    // The search resumes behind the inserted content, so a series name that itself contains a
    // field is not expanded. A bracket that starts no field is replaced by itself and passed over;
    // otherwise the loop would find it forever.
    for (size_t at = text.find(u'['); at != text.npos; at = text.find(u'[', at)) {
        const LabelField* const field = FieldAtStart(std::u16string_view(text).substr(at));
        const std::u16string content = field ? contentOf(field->content) : u"[";
        text.replace(at, field ? field->name.size() : 1, content);
        at += content.size();
    }
    return text;
}

}  // namespace

LabelFacts FactsOf(const ChartValues& values, const SeriesValues& series, int32_t point) {
    // The point must be a valid index into y. With a display unit of 1000, a value of 2500 is
    // stored as 2.5.
    LabelFacts facts{series.y[point] / values.displayUnitOf(series)};
    facts.category = series.x.empty() ? values.categoryText(point, series.categoryGroup)
                                      : values.format(series.x[point],
                                                      values.categories(series.categoryGroup).sourceFormat);
    if (!series.sizes.empty()) facts.size = series.sizes[point];
    facts.cell = values.labelText(series, point).view();
    return facts;
}

FormattedValue buildLabelText(const ChartValues& values, const SeriesValues& series,
                              const xlsChartDataLabel& label, const LabelFacts& facts) {
    if (label.hasText() || !label.hasContent())
        return {std::u16string(values.textOf(label, label.text).view())};
    uint16_t show = label.show;
    LabelNumberFormat own = label.numFmt == LabelNumberFormat() ? series.model.label.numFmt : label.numFmt;
    normalizeLabelContent(show, own, facts);
    const xlsNumberFormat* format = values.formatOf(own, series.sourceFormat);
    // If the label also shows a percentage, a percent format applies only to that, even in a chart that has
    // no shares.
    const bool asksForShare = label.show & (kShowPercent | kShowCategoryAndPercent);
    const bool formatsShare = asksForShare && !own.linked && IsPercentFormat(format);

    std::optional<ColorValue> color;
    const auto contentOf = [&](LabelBits content) -> std::u16string {
        switch (content) {
            case kShowSeriesName:
                return std::u16string(series.name.view());
            case kShowCategory:
                return facts.category;
            case kShowCell:
                return facts.cell;
            case kShowValue: {
                FormattedValue shown =
                    values.formatValue(facts.value, formatsShare ? series.sourceFormat : format);
                color = shown.color;
                return std::move(shown.text);
            }
            case kShowPercent: {
                // formatsShare implies that format is not null, so it has to be tested before the
                // dereference.
                const bool hasDecimals = formatsShare && *format != xlsNumberFormat::builtIn(9);
                return hasDecimals ? values.format(facts.share.value_or(0), format)
                                   : values.format(facts.percent, nullptr) + u"%";
            }
            default:
                return values.format(facts.size.value_or(0), own.linked ? nullptr : format);
        }
    };
    // A pattern bypasses show, so its fields can ask for facts that are absent; the lambda then
    // formats 0 for them.
    if (!label.pattern.isEmpty()) return {FilledIn(std::u16string(label.pattern.view()), contentOf)};
    std::u16string text;
    for (LabelBits content : {kShowSeriesName, kShowCategory, kShowValue, kShowPercent, kShowBubbleSize}) {
        const std::u16string part = show & content ? contentOf(content) : std::u16string();
        // An empty part adds no separator, so a series without a name does not leave one at the
        // start.
        if (!text.empty() && !part.empty()) text += label.separator.view();
        text += part;
    }
    // The colour from the number format would apply to the whole text, so it is passed on only if
    // the value stands alone.
    return {std::move(text), show == kShowValue ? color : std::nullopt};
}

std::vector<int32_t> WholePercentages(const SeriesValues& series) {
    constexpr double kRoundedUp = 0.525;

    std::vector<int32_t> percentages(series.count());
    const double total = series.sumValues();
    if (total <= 0) return percentages;

    int32_t missing = 100;
    std::vector<std::pair<double, int32_t>> losses;
    for (int32_t point = 0; point < series.count(); ++point) {
        if (!series.has(point)) continue;
        const double exact = std::abs(series.y[point]) / total * 100;
        percentages[point] = ToInt(exact + 1 - kRoundedUp);
        missing -= ToInt(exact + 0.5);
        losses.emplace_back(percentages[point] - exact, point);
    }
    // Pairs sort by loss and then by index, so among equal losses the earlier point gets the extra
    // one. A negative count of missing ones changes nothing.
    std::ranges::sort(losses);
    for (int32_t i = 0; i < std::min<int32_t>(missing, std::ssize(losses)); ++i)
        ++percentages[losses[i].second];
    return percentages;
}

}  // namespace kx::chart
