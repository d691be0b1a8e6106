// The numbered options for showing and editing a word-processor document: switches and small numbers.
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

    // The defaults of model objects, and those of the view.
    static PackedOptions minimalDefaults();
    static PackedOptions viewDefaults();

    // 0 for an unknown option.
    friend int GetPackedOption(const PackedOptions& options, int option);
    // Stores the lowest bit of a switch, or the lowest four of a number. Does nothing for an unknown option.
    friend void SetPackedOption(PackedOptions& options, int option, int value);

    friend bool operator==(const PackedOptions&, const PackedOptions&) = default;

private:
    uint8_t m_values[19] = {};
};

}  // namespace kx
