/*
 * Unpacks the glyph outlines of the built-in fonts. StoredFontPackage finds a compressed package
 * in the embedded data, the constructor inflates it and splits it into glyph programs, and
 * contoursOf runs a program only when its outline is wanted.
 */
#include "engine/pdf4/fonts/font_package.h"

#include <zlib.h>

#include <algorithm>

#include "engine/common/embedded_file.h"
#include "engine/common/stream/byte_reader.h"

KX_EMBED_FILE(kx_font_packages, KX_FONT_PACKAGES);

namespace kx::pdf {

namespace {

std::vector<uint8_t> Inflated(std::span<const uint8_t> deflated, size_t size) {
    std::vector<uint8_t> bytes(size);
    uLongf length = size;
    // The result is ignored because a buffer that is too short for all the data counts as an
    // error, yet the constructor first asks for just four bytes. The length tells whether enough
    // arrived.
    uncompress(bytes.data(), &length, deflated.data(), deflated.size());
    if (length != size) throw DamagedData("a font package ends early");
    return bytes;
}

VxPoint ReadMove(ByteReader& program, int8_t escape) {
    const auto step = [&]() -> int32_t {
        const int8_t value = program.i8();
        // Within a contour the bytes 00 01 2C are a step of 300.
        return value == escape ? static_cast<int16_t>(program.u16be()) : value;
    };
    // Braces guarantee that the horizontal step is read first.
    return {step(), step()};
}

}  // namespace

std::span<const uint8_t> StoredFontPackage(int32_t number) {
    ByteReader packages(std::span(kx_font_packages, kx_font_packages_end));
    while (number-- > 0) packages.skip(packages.u32be());
    return packages.bytes(packages.u32be());
}

StandardFontPackage::StandardFontPackage(std::span<const uint8_t> deflated) {
    const size_t length = ByteReader(Inflated(deflated, sizeof(uint32_t))).u32be();
    const std::vector<uint8_t> bytes = Inflated(deflated, sizeof(uint32_t) + length);
    ByteReader package(bytes);
    package.skip(sizeof(uint32_t));
    for (Glyph& glyph : m_glyphs) glyph.left = static_cast<int16_t>(package.u16be());
    for (Glyph& glyph : m_glyphs) glyph.top = static_cast<int16_t>(package.u16be());
    for (Glyph& glyph : m_glyphs) glyph.program.resize(package.u16be());
    for (Glyph& glyph : m_glyphs)
        std::ranges::copy(package.bytes(glyph.program.size()), glyph.program.begin());
}

std::vector<PackageContour> StandardFontPackage::contoursOf(uint8_t code) const {
    const Glyph& glyph = m_glyphs[code];
    std::vector<PackageContour> contours;
    VxPoint pen;
    int32_t leftmost = 0;
    for (ByteReader program(glyph.program); !program.atEnd();) {
        if (!contours.empty()) pen += ReadMove(program, kEscapeBetweenContours);
        PackageContour& contour = contours.emplace_back(1, pen);
        do {
            contour.push_back(pen += ReadMove(program, kEscapeInContour));
            // The program starts at x = 0, which need not be the left edge; the shift below puts
            // the leftmost point at glyph.left.
            leftmost = std::min(leftmost, pen.x);
        } while (pen != contour.front());
    }
    for (PackageContour& contour : contours)
        for (VxPoint& point : contour) point += {glyph.left - leftmost, -glyph.top};
    return contours;
}

}  // namespace kx::pdf
