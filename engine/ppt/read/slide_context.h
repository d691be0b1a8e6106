// The data for reading the shapes of one slide, master or notes page of a binary presentation.
#pragma once

#include <array>
#include <cstdint>

#include "engine/ppt/read/source_file.h"
#include "engine/ppt/read/text_styles.h"

namespace kx::ppt {

// [MS-PPT] 2.5.14: background, text, shadow, title, fill, and three accents.
struct ColorScheme {
    static constexpr size_t kText = 1;

    std::array<uint32_t, 8> colors{0xFFFFFF, 0, 0x808080, 0, 0xE3E0BB, 0x993333, 0x999900, 0x00CC99};

    // Black for an invalid index.
    uint32_t GetSchemeColor(size_t index) const { return index < colors.size() ? colors[index] : 0; }
    friend bool operator==(const ColorScheme&, const ColorScheme&) = default;
};

struct SlideContext {
    const PptSourceFile& document;
    const SlidePersistEntry& entry;
    const MasterTextStyles& styles;
    ColorScheme scheme;
    HeaderFooterInfo footers;
    int32_t slideNumber = 0;
};

}  // namespace kx::ppt
