// The formatted text of a value, with the parts that depend on character widths and are completed by the
// painter.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/sheet/style/color.h"
#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

struct xlsFormattedText {
    // A gap as wide as the character, in front of text[position].
    struct Spacer {
        char16_t character = 0;
        int32_t position = 0;
        friend bool operator==(const Spacer&, const Spacer&) = default;
    };
    static constexpr int32_t kGeneralWidth = 10;

    xlsStringBuffer text;
    std::vector<Spacer> spacers;
    std::optional<ColorValue> colour;  // in place of the font's
    char16_t fillChar = 0;             // repeated at fillPos until the cell is full; 0 for none
    int32_t fillPos = 0;

    // Where the digits of a number in General form are, which fitGeneral can shorten.
    bool isGeneralNumber = false;
    int32_t generalStart = 0;
    int32_t generalEnd = 0;
    int32_t generalWidth = 0;
    double generalValue = 0;  // without its sign

    bool fourDigitYears = false;  // a setting: reset keeps it

    void reset();
    void addSpacer(char16_t character) { spacers.push_back({character, static_cast<int32_t>(text.size())}); }
    void insertFill(int32_t count);
    // Drops digits of the General number until the text is shorter. False when none can go.
    bool fitGeneral();
    // With a blank for each spacer.
    xlsStringBuffer withBlanks() const;

private:
    void shiftPositions(int32_t from, int32_t delta);
};

}  // namespace kx::sheet
