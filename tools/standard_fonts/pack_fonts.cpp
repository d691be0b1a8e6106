// Makes the engine's packages of the PDF standard fonts (engine/pdf4/fonts/font_package.h) from the URW base
// fonts: each glyph is drawn in black and white, and the borders of its pixels are traced.
//
//     pack_fonts FONT_FOLDER TARGET

#include <PDFDocEncoding.h>
#include <ft2build.h>
#include <zlib.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <fstream>
#include <iostream>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <utility>

#include "engine/pdf4/fonts/font_package.h"

namespace {

using namespace kx::pdf;
using Bytes = std::vector<uint8_t>;

// A symbolic font is asked for its glyphs by the plain code, the others by the character that
// pdfDocEncoding gives for the code.
struct Source {
    const char* file;
    bool isSymbolic = false;
};
// The packages are written in this order and without names, so a reader can tell them apart only
// by position.
constexpr Source kSources[kFontPackageCount] = {
    {"NimbusMonoPS-Regular.otf"}, {"NimbusMonoPS-Bold.otf"},       {"NimbusSans-Regular.otf"},
    {"NimbusSans-Bold.otf"},      {"StandardSymbolsPS.otf", true}, {"NimbusRoman-Bold.otf"},
    {"NimbusRoman-Regular.otf"},  {"D050000L.otf", true},
};

// Of pixels; the upper ones come first.
struct Corner {
    // The comparison goes by the members in the order they are declared. With y before x, the
    // first key of Borders is the topmost corner and, among those, the leftmost; AppendContour and
    // Trace rely on this.
    int y = 0;
    int x = 0;
    auto operator<=>(const Corner&) const = default;
};
// Each from a corner to the next, with the ink on its right.
using Borders = std::multimap<Corner, Corner>;

// Gives each side of an ink pixel that faces a blank one, clockwise around the pixel; sides
// between two ink pixels are left out. Each corner thus has as many borders leaving as arriving,
// so a walk along them always closes. Where two pixels touch only at a corner, two borders leave
// it, which is why a multimap is needed.
Borders BordersOf(const FT_Bitmap& bitmap) {
    const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
    // Everything outside the bitmap counts as blank, so ink at its edge gets a border too. The
    // highest bit of a byte is its leftmost pixel: x = 10 is tested in byte 1 with 0x20.
    const auto isInk = [&](int x, int y) {
        return x >= 0 && x < width && y >= 0 && y < height &&
               bitmap.buffer[y * bitmap.pitch + x / 8] & 0x80 >> x % 8;
    };
    Borders borders;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            if (!isInk(x, y)) continue;
            if (!isInk(x, y - 1)) borders.insert({{y, x}, {y, x + 1}});
            if (!isInk(x + 1, y)) borders.insert({{y, x + 1}, {y + 1, x + 1}});
            if (!isInk(x, y + 1)) borders.insert({{y + 1, x + 1}, {y + 1, x}});
            if (!isInk(x - 1, y)) borders.insert({{y + 1, x}, {y, x}});
        }
    }
    return borders;
}

// Keeps only the lowest count bytes, so the value must fit in them. Negative values come out in
// two's complement: -2 in two bytes is FF FE.
void AppendBigEndian(Bytes& bytes, int64_t value, int count) {
    while (count-- > 0) bytes.push_back(static_cast<uint8_t>(value >> 8 * count));
}

// Writes the x step, then the y step. A step takes one signed byte if it fits, otherwise the
// escape and two bytes: 300 becomes the escape, 01, 2C. A step equal to the escape takes the long
// form as well, or it would be read as one.
void AppendMove(Bytes& program, Corner from, Corner to, int8_t escape) {
    for (const int step : {to.x - from.x, to.y - from.y}) {
        const bool isShort = step >= INT8_MIN && step <= INT8_MAX && step != escape;
        if (!isShort) program.push_back(static_cast<uint8_t>(escape));
        AppendBigEndian(program, step, isShort ? 1 : 2);
    }
}

// Takes the borders of the topmost contour.
void AppendContour(Bytes& program, Borders& borders) {
    // Each move stands for a horizontal stretch followed by a vertical one, so a corner is written
    // only where a vertical stretch ends. A single pixel gives 1, 1, -1, -1: right and down, then
    // left and up. The last move leads back to the start.
    const Corner start = borders.begin()->first;
    Corner pen = start, written = start;
    do {
        // Taking the border out keeps it from being walked twice and leaves the other contours for
        // the next call.
        const Corner next = borders.extract(pen).mapped();
        const bool turns = pen.y != written.y && next.y - pen.y != (pen.y > written.y ? 1 : -1);
        if (turns) AppendMove(program, std::exchange(written, pen), pen, kEscapeInContour);
        pen = next;
    } while (pen != start);
    AppendMove(program, written, pen, kEscapeInContour);
}

struct Glyph {
    int left = 0;
    int top = 0;
    Bytes program;
};

// Returns an empty glyph for code 0, for a character the font lacks and for a glyph without ink,
// so that every code keeps its place in the package.
Glyph Trace(FT_Face face, FT_ULong character) {
    const FT_UInt index = character == 0 ? 0 : FT_Get_Char_Index(face, character);
    if (index == 0) return {};
    if (FT_Load_Glyph(face, index, FT_LOAD_NO_HINTING) || FT_Render_Glyph(face->glyph, FT_RENDER_MODE_MONO))
        throw std::runtime_error("a glyph cannot be drawn");
    Borders borders = BordersOf(face->glyph->bitmap);
    if (borders.empty()) return {};
    Corner start = borders.begin()->first;
    // Must be found before AppendContour takes borders away. It is the left edge of the whole
    // glyph, which may lie further left than the corner where the first contour starts.
    const int leftmost =
        std::ranges::min_element(borders, {}, [](const auto& border) { return border.first.x; })->first.x;
    Glyph glyph{face->glyph->bitmap_left + leftmost, face->glyph->bitmap_top - start.y};
    AppendContour(glyph.program, borders);
    while (!borders.empty()) {
        const Corner next = borders.begin()->first;
        // A contour ends where it began, so the move to the next one counts from the start of the
        // one before.
        AppendMove(glyph.program, std::exchange(start, next), next, kEscapeBetweenContours);
        AppendContour(glyph.program, borders);
    }
    return glyph;
}

Bytes Package(FT_Library library, const std::string& folder, const Source& source) {
    FT_Face face = nullptr;
    // One pixel per unit of the em makes the traced corners package units without scaling; the
    // width of 0 means the same as the height.
    if (FT_New_Face(library, (folder + "/" + source.file).c_str(), 0, &face) ||
        FT_Set_Pixel_Sizes(face, 0, kPackageUnitsPerEm))
        throw std::runtime_error(std::string(source.file) + " cannot be read");
    std::vector<Glyph> glyphs;
    for (FT_ULong code = 0; code < kPackageGlyphCount; ++code)
        glyphs.push_back(Trace(face, source.isSymbolic ? code : pdfDocEncoding[code]));

    Bytes body, package;
    // The fields are stored in columns: all left edges, all tops, all program lengths, then the
    // programs end to end. Programs have no offsets, so their places follow from adding up the
    // lengths, each of which must fit in two bytes.
    for (const Glyph& glyph : glyphs) AppendBigEndian(body, glyph.left, 2);
    for (const Glyph& glyph : glyphs) AppendBigEndian(body, glyph.top, 2);
    for (const Glyph& glyph : glyphs) AppendBigEndian(body, std::ssize(glyph.program), 2);
    for (const Glyph& glyph : glyphs) body.insert(body.end(), glyph.program.begin(), glyph.program.end());
    AppendBigEndian(package, std::ssize(body), 4);
    package.insert(package.end(), body.begin(), body.end());
    return package;
}

Bytes Deflated(const Bytes& bytes) {
    // Goes in as the room available and comes back as the bytes used, hence the resize at the end.
    uLongf size = compressBound(bytes.size());
    Bytes deflated(size);
    if (compress2(deflated.data(), &size, bytes.data(), bytes.size(), Z_BEST_COMPRESSION) != Z_OK)
        throw std::runtime_error("a package cannot be deflated");
    deflated.resize(size);
    return deflated;
}

Bytes AllPackages(const std::string& folder) {
    FT_Library library = nullptr;
    if (FT_Init_FreeType(&library)) throw std::runtime_error("FreeType does not start");
    // Closes the library on a throw as well, and with it the faces that Package opens and leaves
    // open.
    const std::unique_ptr<FT_LibraryRec_, FT_Error (*)(FT_Library)> owner(library, FT_Done_FreeType);
    Bytes packages;
    for (const Source& source : kSources) {
        const Bytes deflated = Deflated(Package(library, folder, source));
        // Gives the deflated size, which a reader needs to reach the next package; the size before
        // deflating is inside, at the head of the package.
        AppendBigEndian(packages, std::ssize(deflated), 4);
        packages.insert(packages.end(), deflated.begin(), deflated.end());
    }
    return packages;
}

}  // namespace

int main(int count, char** arguments) {
    try {
        if (count != 3) throw std::runtime_error("needs the folder of the fonts and the file to write");
        // All packages are finished before the target is opened, so a font that fails leaves an
        // existing file as it was.
        const Bytes packages = AllPackages(arguments[1]);
        std::ofstream target(arguments[2], std::ios::binary);
        // The flush brings out a write error while it can still change the exit code.
        if (!target.write(reinterpret_cast<const char*>(packages.data()), std::ssize(packages)).flush())
            throw std::runtime_error("the file cannot be written");
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "pack_fonts: " << error.what() << "\n";
        return 1;
    }
}
