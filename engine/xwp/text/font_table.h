// The fonts of a document. Character attributes have the index of their font in this table.
//
// A font that the device does not have keeps its name, so that it is saved unchanged. Its replacement is
// chosen when text is measured and drawn (engine/image/font).
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/numbers.h"
#include "engine/common/text/ref_string.h"
#include "engine/image/font/text_measure.h"

namespace kx {

// Of a size or width. 0 percent stands for 100.
constexpr int32_t ScaleByPercent(int32_t value, int32_t percent) {
    return percent == 0 ? value : ToInt(static_cast<double>(value) * percent / 100);
}

struct FontRecord {
    RefString faceName;
    uint8_t charSet = 0;
    uint8_t pitchAndFamily = 0;  // as in a LOGFONT; 0 if the file does not tell

    FontLook look() const;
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

    // For readers of files with numbered fonts: always adds the font, even if there is one of this name, and
    // returns its index.
    int32_t append(const FontRecord& font);
    // False outside.
    bool set(int32_t index, const FontRecord& font);

private:
    std::vector<FontRecord> m_Fonts;
};

}  // namespace kx
