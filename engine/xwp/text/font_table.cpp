/*
 * Keeps the fonts of a document in a table where the index stands for the font, so entries are
 * added at the end or replaced in place, and only reset drops them.
 */
#include "engine/xwp/text/font_table.h"

#include <algorithm>

#include "engine/image/font/font_manager.h"

namespace kx {

FontLook FontRecord::look() const {
    constexpr uint8_t kPitch = 0x03, kFixedPitch = 0x01, kFamily = 0x70, kRoman = 0x10;
    constexpr uint8_t kFirstFarCharSet = 128, kLastFarCharSet = 136;  // from Japan to Taiwan
    // Pitch goes before family: 0x11 is fixed pitch although its family is roman. With character
    // set 129 it gives halfWidth, with 0 fixedPitch.
    if ((pitchAndFamily & kPitch) == kFixedPitch)
        return charSet >= kFirstFarCharSet && charSet <= kLastFarCharSet ? FontLook::halfWidth
                                                                         : FontLook::fixedPitch;
    return (pitchAndFamily & kFamily) == kRoman ? FontLook::serif : FontLook::unknown;
}

void CFontTable::reset() { m_Fonts = {{kDefaultFaceNames[0]}}; }

const FontRecord* CFontTable::getFont(int32_t index) const {
    return index >= 0 && index < getCount() ? &m_Fonts[index] : nullptr;
}

int32_t CFontTable::addFont(const FontRecord& font) {
    auto found = std::find_if(m_Fonts.begin(), m_Fonts.end(), [&](const FontRecord& other) {
        return other.faceName.compareNoCase(font.faceName) == 0;
    });
    // A face name known in other case keeps its record, and the rest of the new one is dropped.
    if (found == m_Fonts.end()) found = m_Fonts.insert(found, font);
    return static_cast<int32_t>(found - m_Fonts.begin());
}

int32_t CFontTable::append(const FontRecord& font) {
    // Without a search for the name, so that indexes follow the order of the calls even with
    // duplicates.
    m_Fonts.push_back(font);
    return getCount() - 1;
}

bool CFontTable::set(int32_t index, const FontRecord& font) {
    if (!getFont(index)) return false;
    m_Fonts[index] = font;
    return true;
}

}  // namespace kx
