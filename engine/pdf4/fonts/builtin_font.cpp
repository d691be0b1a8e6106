#include "engine/pdf4/fonts/builtin_font.h"

#include <algorithm>
#include <cmath>

#include "engine/common/numbers.h"

namespace kx::pdf {

namespace {

// Symbols that stay upright in a slanted font.
constexpr uint8_t kUprightCodes[] = {35,  42,  43,  60,  61,  62,  64,  95,  124, 126, 128, 132, 133, 134,
                                     135, 138, 146, 164, 166, 169, 172, 174, 175, 176, 177, 182, 215};

// Vertical edges become stairs with steps of one unit.
PackageContour Slanted(const PackageContour& contour, int32_t slant) {
    const auto sheared = [slant](int32_t x, int32_t y) { return VxPoint(x - slant * y / 100, y); };
    PackageContour stairs{sheared(contour.front().x, contour.front().y)};
    for (size_t i = 1; i < contour.size(); ++i) {
        const auto [x, end] = contour[i];
        for (int32_t y = contour[i - 1].y; y != end;) stairs.push_back(sheared(x, y += y < end ? 1 : -1));
    }
    stairs.push_back(stairs.front());
    return stairs;
}

// A unit of the outline is `unit` sub-units long, and a pixel `pixel`.
struct Scale {
    int32_t unit;
    int32_t pixel;

    explicit Scale(double pixelSize) {
        constexpr double kSubUnits = 180;  // to a pixel, about
        unit = std::max(ToInt(kSubUnits * pixelSize / kPackageUnitsPerEm), 1);
        pixel = ToInt(std::round(kPackageUnitsPerEm * unit / pixelSize));
    }
    int32_t pixelOf(int32_t subUnits) const { return (subUnits - (subUnits < 0 ? pixel - 1 : 0)) / pixel; }
};

// The pixels that contain the contours, with a spare column on the right.
VxRect AreaOf(const std::vector<PackageContour>& contours, const Scale& scale) {
    VxPoint least = contours.front().front(), most = least;
    for (const PackageContour& contour : contours) {
        for (const auto [x, y] : contour) {
            least = {std::min(least.x, x), std::min(least.y, y)};
            most = {std::max(most.x, x), std::max(most.y, y)};
        }
    }
    return {scale.pixelOf(least.x), scale.pixelOf(least.y), scale.pixelOf(most.x) + 2,
            scale.pixelOf(most.y - 1) + 1};
}

// For each pixel, the difference of its covered area, in square sub-units, from that of its left neighbour.
class CoverageCells {
public:
    CoverageCells(const VxRect& area, const Scale& scale)
        : m_coverage(area), m_scale(scale), m_changes(m_coverage.values.size()) {}

    // An edge that goes up has the ink on its right.
    void addEdge(int32_t x, int32_t from, int32_t to) {
        const int32_t column = m_scale.pixelOf(x), offset = x - column * m_scale.pixel,
                      sign = to < from ? 1 : -1;
        for (int32_t y = std::min(from, to), end = std::max(from, to); y < end;) {
            const int32_t row = m_scale.pixelOf(y), height = std::min(end, (row + 1) * m_scale.pixel) - y;
            int32_t* const cell = &m_changes[m_coverage.at(column, row) - m_coverage.values.data()];
            cell[0] += sign * height * (m_scale.pixel - offset);
            cell[1] += sign * height * offset;
            y += height;
        }
    }

    // The differences in a row add up to 0, so the running sum need not be reset for the next row.
    Coverage sweep() && {
        const int32_t whole = m_scale.pixel * m_scale.pixel;
        int32_t covered = 0;
        for (size_t i = 0; i < m_changes.size(); ++i) {
            covered += m_changes[i];
            m_coverage.values[i] = static_cast<uint8_t>(int64_t{std::clamp(covered, 0, whole)} * 255 / whole);
        }
        return std::move(m_coverage);
    }

private:
    Coverage m_coverage;
    Scale m_scale;
    std::vector<int32_t> m_changes;
};

}  // namespace

std::vector<PackageContour> StandardFont::contoursOf(uint8_t code) const {
    std::vector<PackageContour> contours = m_package->contoursOf(code);
    if (isSlanted() && !std::ranges::binary_search(kUprightCodes, code))
        for (PackageContour& contour : contours) contour = Slanted(contour, m_slant);
    return contours;
}

Coverage StandardFont::renderGlyph(uint8_t code, double pixelSize, double shift) const {
    constexpr double kSmallest = 0.1;  // pixels
    std::vector<PackageContour> contours = contoursOf(code);
    if (contours.empty() || !(pixelSize >= kSmallest)) return {};
    const Scale scale(pixelSize);
    const int32_t origin = ToInt(shift * scale.pixel);
    for (PackageContour& contour : contours)
        for (VxPoint& point : contour) point = {origin + point.x * scale.unit, point.y * scale.unit};

    CoverageCells cells(AreaOf(contours, scale), scale);
    for (const PackageContour& contour : contours)
        for (size_t i = 1; i < contour.size(); ++i)
            cells.addEdge(contour[i].x, contour[i - 1].y, contour[i].y);
    return std::move(cells).sweep();
}

CanvasPath StandardFont::outline(uint8_t code) const {
    CanvasPath path;
    for (const PackageContour& contour : contoursOf(code)) {
        path.moveTo(contour.front().x, contour.front().y);
        for (size_t i = 1; i < contour.size(); ++i) {
            path.lineTo(contour[i].x, contour[i - 1].y);
            path.lineTo(contour[i].x, contour[i].y);
        }
        path.close();
    }
    path.transform({1.0 / kPackageUnitsPerEm, 0, 0, 0, 1.0 / kPackageUnitsPerEm, 0});
    return path;
}

}  // namespace kx::pdf
