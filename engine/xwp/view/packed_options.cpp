/*
 * Stores small option values, with Mask as the one place that says which numbers are options and
 * how many bits they keep. Values are cut by AND and not clamped, so writing 2 to a switch stores
 * 0, and 17 in a four-bit option becomes 1.
 */
#include "engine/xwp/view/packed_options.h"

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

int GetPackedOption(const PackedOptions& options, int option) {
    // A nonzero mask also proves the index: the largest option is 18 and m_values has 19 entries.
    return Mask(option) != 0 ? options.m_values[option] : 0;
}

void SetPackedOption(PackedOptions& options, int option, int value) {
    if (int mask = Mask(option)) options.m_values[option] = static_cast<uint8_t>(value & mask);
}

PackedOptions PackedOptions::minimalDefaults() {
    PackedOptions options;
    SetPackedOption(options, kShowParagraphMarks, 1);
    SetPackedOption(options, kShowPictures, 1);
    return options;
}

PackedOptions PackedOptions::viewDefaults() {
    PackedOptions options = minimalDefaults();
    SetPackedOption(options, kOption6, 1);
    SetPackedOption(options, kGridMillimetres, 2);
    return options;
}

}  // namespace kx
