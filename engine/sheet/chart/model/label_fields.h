// The fields in the pattern of a data label, as in u"Sum: [VALUE]", and the contents that they stand for.
#pragma once

#include <algorithm>
#include <iterator>
#include <string_view>

#include "engine/sheet/chart/model/text_element.h"

namespace kx::chart {

struct LabelField {
    std::u16string_view name;
    LabelBits content;
};

constexpr LabelField kLabelFields[] = {{xlsChartDataLabel::kCellField, kShowCell},
                                       {u"[SERIESNAME]", kShowSeriesName},
                                       {u"[CATEGORYNAME]", kShowCategory},
                                       {u"[XVALUE]", kShowCategory},
                                       {u"[VALUE]", kShowValue},
                                       {u"[YVALUE]", kShowValue},
                                       {u"[PERCENTAGE]", kShowPercent},
                                       {u"[BUBBLESIZE]", kShowBubbleSize}};

// The field that the text starts with, or null.
inline const LabelField* FieldAtStart(std::u16string_view text) {
    const auto* const field = std::ranges::find_if(
        kLabelFields, [&](const LabelField& each) { return text.starts_with(each.name); });
    return field == std::end(kLabelFields) ? nullptr : field;
}

}  // namespace kx::chart
