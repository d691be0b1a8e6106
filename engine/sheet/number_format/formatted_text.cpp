#include "engine/sheet/number_format/formatted_text.h"

#include "engine/sheet/number_format/number_digits.h"

namespace kx::sheet {

void xlsFormattedText::reset() {
    text.clear();
    spacers.clear();
    colour.reset();
    fillChar = 0;
    fillPos = 0;
    isGeneralNumber = false;
}

void xlsFormattedText::insertFill(int32_t count) {
    if (fillChar == 0 || count <= 0) return;
    // A number that ends at the fill position stays before the fill.
    bool numberEndsHere = generalEnd == fillPos;
    text.insert(fillPos, count, fillChar);
    int32_t at = fillPos;
    shiftPositions(at, count);
    if (numberEndsHere) generalEnd = at;
}

bool xlsFormattedText::fitGeneral() {
    while (isGeneralNumber && generalWidth > 1) {
        --generalWidth;
        xlsStringBuffer shorter;
        NumberDigits::general(generalValue, generalWidth, generalWidth).appendTo(shorter);
        int32_t saved = generalEnd - generalStart - static_cast<int32_t>(shorter.size());
        if (saved <= 0) continue;
        text.replace(generalStart, generalEnd - generalStart, shorter);
        shiftPositions(generalEnd, -saved);
        return true;
    }
    return false;
}

xlsStringBuffer xlsFormattedText::withBlanks() const {
    xlsStringBuffer result = text;
    for (size_t i = spacers.size(); i-- > 0;) result.insert(spacers[i].position, 1, ' ');
    return result;
}

void xlsFormattedText::shiftPositions(int32_t from, int32_t delta) {
    auto shift = [&](int32_t& position) { position += position >= from ? delta : 0; };
    for (Spacer& spacer : spacers) shift(spacer.position);
    shift(generalStart);
    shift(generalEnd);
    shift(fillPos);
}

}  // namespace kx::sheet
