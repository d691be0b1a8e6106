/*
 * Supplies default texts in Korean or English, and handles showing and placing the legend.
 */
#include "engine/sheet/chart/model/text_element.h"

#include "engine/common/platform.h"

namespace kx::chart {

namespace {

RefString InDeviceLanguage(std::u16string_view english, std::u16string_view korean) {
    // Chosen at each call, so isDefaultText does not recognise a default that was stored in the
    // other language.
    return BGetLocale() == kKoreanLocale ? korean : english;
}

}  // namespace

RefString xlsChartTitle::getDefaultText() {
    return InDeviceLanguage(u"Chart Title", u"\uCC28\uD2B8 \uC81C\uBAA9");
}

RefString xlsChartAxisTitle::getDefaultText() {
    return InDeviceLanguage(u"Axis Title", u"\uCD95 \uC81C\uBAA9");
}

RefString getDefaultName(int32_t index) {
    return InDeviceLanguage(u"series", u"\uACC4\uC5F4") + RefString::number(index + 1);
}

void xlsChartLegend::setShown(bool show) {
    // Showing a legend that is already shown keeps its side and manual layout.
    if (show && !shown) setPosition(LegendPosition::right);
    shown = show;
}

void xlsChartLegend::setPosition(LegendPosition side) {
    position = side;
    layout.reset();
}

}  // namespace kx::chart
