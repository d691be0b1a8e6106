// The fonts of a document: character attributes name theirs by its index here.
//
// A font that the device lacks keeps its name, so that it is saved as it was read. What its characters look
// like instead, measuring and drawing decide (engine/image/font).
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/numbers.h"
#include "engine/common/text/ref_string.h"

namespace kx {

// Of a size or width. 0 percent stands for 100.
constexpr int32_t ScaleByPercent(int32_t value, int32_t percent) {
    return percent == 0 ? value : ToInt(static_cast<double>(value) * percent / 100);
}

struct FontRecord {
    RefString faceName;
    uint8_t charSet = 0;
    uint8_t pitchAndFamily = 0;
};

class CFontTable {
public:
    // With the default font, which always has index 0.
    CFontTable() { reset(); }
    void reset();

    int32_t getCount() const { return static_cast<int32_t>(m_Fonts.size()); }
    // Null outside.
    const FontRecord* getFont(int32_t index) const;
    // The index of the font with this name, whatever the case of its letters; it is added when missing.
    int32_t addFont(const FontRecord& font);
    int32_t addFontByName(const RefString& faceName) { return addFont({faceName}); }

    // For readers whose file numbers its fonts: adds it whatever its name, and answers its index.
    int32_t append(const FontRecord& font);
    // False outside.
    bool set(int32_t index, const FontRecord& font);

private:
    std::vector<FontRecord> m_Fonts;
};

}  // namespace kx
