// The switches and small numbers that tell the word processor how to show and edit a document, by their
// numbers.
#pragma once

#include <cstdint>

namespace kx {

class PackedOptions {
public:
    enum Option : int {
        kShowParagraphMarks = 4,
        kShowPictures = 5,
        kOption6 = 6,
        kSnapToGrid = 9,
        kGridMillimetres = 11,  // 0 to 15, like the next two
        kKeepPagePosition = 12,
        kOption13 = 13,
        kZoomMode = 14,
        kShowOtherMarks = 18,
    };

    // What the model's objects start with; the command engine and the drawing parameters start with the
    // view's.
    static PackedOptions minimalDefaults();
    static PackedOptions viewDefaults();

    // 0 for a number that stands for no option.
    friend int GetPackedOption(const PackedOptions& options, int option);
    // Keeps the low bit, or the low four of a number; without effect where there is no option.
    friend void SetPackedOption(PackedOptions& options, int option, int value);

    friend bool operator==(const PackedOptions&, const PackedOptions&) = default;

private:
    uint8_t m_values[19] = {};
};

}  // namespace kx
