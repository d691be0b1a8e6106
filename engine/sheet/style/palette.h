// The colours of a workbook by index, each 0xRRGGBB. 0 to 7 and 64 on are for the window, 8 to 63 are the
// standard colours of XLS. An XLSX workbook has its theme colours from 66 on, followed by all other colours
// that it uses.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "engine/sheet/style/color.h"

namespace kx::sheet {

class xlsPalette {
public:
    enum class Kind : uint8_t { binary, xlsx };
    static constexpr ColorValue kFirstThemeColor = 66;

    explicit xlsPalette(Kind kind = Kind::binary);

    int32_t size() const { return static_cast<int32_t>(m_colors.size()); }
    // Black beyond the end.
    uint32_t getColor(ColorValue index) const { return index < m_colors.size() ? m_colors[index] : 0; }
    // Does nothing beyond the end.
    void setColor(ColorValue index, uint32_t rgb);
    // 0xRRGGBB of an index or an explicit colour.
    uint32_t rgbOf(ColorValue color) const {
        return IsExplicitColor(color) ? SwapRedBlue(color & 0xFFFFFF) : getColor(color);
    }
    // The colour for the painter, with red in the low byte.
    uint32_t colorRef(ColorValue color) const {
        return IsExplicitColor(color) ? color : SwapRedBlue(getColor(color));
    }

    // From entry 8 on. `preferred` wins when it is none of the standard entries and matches exactly.
    ColorValue findNearestIndex(uint32_t rgb, ColorValue preferred = kFirstStandardColor,
                                bool standardOnly = true) const;
    ColorValue toStandardIndex(ColorValue color) const;
    ColorValue append(uint32_t rgb);
    // The last entry of this colour, else a new one.
    ColorValue findOrAppend(uint32_t rgb);
    // Whether the standard entries are unchanged.
    bool isDefault() const;

private:
    void rebuildIndex();

    Kind m_kind;
    std::vector<uint32_t> m_colors;
    std::unordered_map<uint32_t, ColorValue> m_lastIndexOf;  // empty until it is needed
};

}  // namespace kx::sheet
