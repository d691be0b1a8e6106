/*
 * Keeps the colour table of a workbook and finds entries by colour in two ways. findNearestIndex
 * scans the table and settles for the closest entry, while findOrAppend wants an exact match,
 * looks it up in a map and adds an entry if there is none. The map is built on the first such
 * lookup, so whatever changes the table must either clear it or update it.
 */
#include "engine/sheet/style/palette.h"

#include <algorithm>

#include "engine/image/bitmap/rgb.h"

namespace kx::sheet {

namespace {

// clang-format off
constexpr uint32_t kCommonColors[] = {
    0x000000, 0xFFFFFF, 0x808080, 0xC0C0C0, 0x000000, 0xFFFFFF, 0xFF0000, 0x00FF00,
    0x000000, 0xFFFFFF, 0xFF0000, 0x00FF00, 0x0000FF, 0xFFFF00, 0xFF00FF, 0x00FFFF,
    0x800000, 0x008000, 0x000080, 0x808000, 0x800080, 0x008080, 0xC0C0C0, 0x808080,
    0x9999FF, 0x993366, 0xFFFFCC, 0xCCFFFF, 0x660066, 0xFF8080, 0x0066CC, 0xCCCCFF,
    0x000080, 0xFF00FF, 0xFFFF00, 0x00FFFF, 0x800080, 0x800000, 0x008080, 0x0000FF,
    0x00CCFF, 0xCCFFFF, 0xCCFFCC, 0xFFFF99, 0x99CCFF, 0xFF99CC, 0xCC99FF, 0xFFCC99,
    0x3366FF, 0x33CCCC, 0x99CC00, 0xFFCC00, 0xFF9900, 0xFF6600, 0x666699, 0x969696,
    0x003366, 0x339966, 0x003300, 0x333300, 0x993300, 0x993366, 0x333399, 0x333333,
};
// clang-format on
constexpr std::initializer_list<uint32_t> kXlsxTail = {0x000000, 0xFFFFFF};
// The length of the tail decides where a workbook's own entries begin: 64 + 9 = 73 here, and 64 +
// 2 = 66 for XLSX, which has to equal kFirstThemeColor.
constexpr std::initializer_list<uint32_t> kBinaryTail = {0x0000FF, 0x808080, 0xC0C0C0, 0x404040, 0xFFFF00,
                                                         0x00FFFF, 0xFF00FF, 0x404040, 0x404040};

}  // namespace

int32_t colorDistance(uint32_t a, uint32_t b) {
    int32_t sum = 0;
    for (int shift : {0, 8, 16}) {
        // Both channels become signed before the subtraction, since an unsigned difference would
        // wrap below zero.
        int32_t difference =
            static_cast<int32_t>(a >> shift & 0xFF) - static_cast<int32_t>(b >> shift & 0xFF);
        sum += difference * difference;
    }
    return sum;
}

xlsPalette::xlsPalette(Kind kind)
    : m_kind(kind), m_colors(std::begin(kCommonColors), std::end(kCommonColors)) {
    m_colors.insert(m_colors.end(), kind == Kind::xlsx ? kXlsxTail : kBinaryTail);
}

void xlsPalette::setColor(ColorValue index, uint32_t rgb) {
    if (index >= m_colors.size()) return;
    m_colors[index] = RgbOf(rgb);
    // Otherwise the old colour would still lead to this entry. The next findOrAppend builds the
    // map anew.
    m_lastIndexOf.clear();
}

ColorValue xlsPalette::findNearestIndex(uint32_t rgb, ColorValue preferred, bool standardOnly) const {
    // Lets automatic black stay 0. The search below would give 8, as it starts there and takes the
    // first of equally near entries.
    if (!IsStandardColor(preferred) && preferred < m_colors.size() && m_colors[preferred] == rgb)
        return preferred;
    auto end = standardOnly ? m_colors.begin() + kLastStandardColor + 1 : m_colors.end();
    auto nearest = std::ranges::min_element(m_colors.begin() + kFirstStandardColor, end, {},
                                            [&](uint32_t color) { return colorDistance(color, rgb); });
    return static_cast<ColorValue>(nearest - m_colors.begin());
}

ColorValue xlsPalette::toStandardIndex(ColorValue color) const {
    return IsStandardColor(color) ? color : findNearestIndex(rgbOf(color));
}

ColorValue xlsPalette::append(uint32_t rgb) {
    m_colors.push_back(RgbOf(rgb));
    auto index = static_cast<ColorValue>(m_colors.size() - 1);
    // An empty map means that it is not built yet. A single entry put into it would make
    // findOrAppend skip the rebuild and miss all the other colours.
    if (!m_lastIndexOf.empty()) m_lastIndexOf[m_colors.back()] = index;
    return index;
}

ColorValue xlsPalette::findOrAppend(uint32_t rgb) {
    if (m_lastIndexOf.empty()) rebuildIndex();
    auto found = m_lastIndexOf.find(RgbOf(rgb));
    return found != m_lastIndexOf.end() ? found->second : append(rgb);
}

bool xlsPalette::isDefault() const {
    // Ends with entry 63, so changed window entries and appended colours make no difference.
    return std::equal(kCommonColors + kFirstStandardColor, std::end(kCommonColors),
                      m_colors.begin() + kFirstStandardColor);
}

// Without the window's entries, whose colours may change later.
void xlsPalette::rebuildIndex() {
    auto firstOwn = static_cast<ColorValue>(std::size(kCommonColors) +
                                            (m_kind == Kind::xlsx ? kXlsxTail : kBinaryTail).size());
    // Goes upwards so that the last of several equal colours wins: in a default palette 0x0000FF
    // leads to 39, whereas findNearestIndex gives 12.
    for (ColorValue index = 0; index < m_colors.size(); ++index) {
        if (IsStandardColor(index) || index >= firstOwn) m_lastIndexOf[m_colors[index]] = index;
    }
}

}  // namespace kx::sheet
