/*
 * Keeps small numbered options, each cut to the bits that Mask grants it. A number without a mask
 * reads as 0 and ignores writes, so m_values is indexed only by known options, 18 being the
 * highest.
 */
#include "engine/html/text/packed_options.h"

namespace kx {

namespace {

// The bits that an option has; none where there is no option.
int Mask(int option) {
    switch (option) {
        case 1:
        case 4:
        case 5:
        case 6:
        case 9:
        case 10:
        case 12:
        case 18:
            return 1;
        case 11:
        case 13:
        case 14:
            return 15;
        default:
            return 0;
    }
}

}  // namespace

int PackedOptions::get(int option) const { return Mask(option) != 0 ? m_values[option] : 0; }

void PackedOptions::set(int option, int value) {
    // Excess bits are dropped, not clamped: 18 for option 11 is stored as 18 & 15 = 2.
    if (int mask = Mask(option)) m_values[option] = static_cast<uint8_t>(value & mask);
}

PackedOptions PackedOptions::minimalDefaults() {
    PackedOptions options;
    options.set(kShowParagraphMarks, 1);
    options.set(kShowPictures, 1);
    return options;
}

PackedOptions PackedOptions::viewDefaults() {
    PackedOptions options = minimalDefaults();
    options.set(kOption6, 1);
    options.set(kGridMillimetres, 2);
    return options;
}

}  // namespace kx
