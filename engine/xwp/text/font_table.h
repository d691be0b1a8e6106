// The fonts of a document: character attributes name theirs by its index here.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/ref_string.h"

namespace kx {

struct FontRecord {
    RefString faceName;  // as the file has it, also when the device lacks it
    uint8_t charSet = 0;
    uint8_t pitchAndFamily = 0;
};

class CFontTable {
public:
    int32_t getCount() const { return static_cast<int32_t>(m_Fonts.size()); }
    // Null outside.
    const FontRecord* getFont(int32_t index) const;
    // The index of the font with this name, whatever the case of its letters; it is added when missing.
    int32_t addFont(const FontRecord& font);
    int32_t addFontByName(const RefString& faceName) { return addFont({faceName}); }

private:
    std::vector<FontRecord> m_Fonts;
};

}  // namespace kx
