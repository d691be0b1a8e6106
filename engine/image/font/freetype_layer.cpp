/*
 * Opens fonts with FreeType and turns their letters into coverage bitmaps, coloured pictures,
 * outlines and paths. A FreeType object owns the library and its memory functions, which ask for
 * room when the heap is full; its open functions create a FontFace together with the Source that
 * the face reads from. Rendering and outlines go through setSize and loadGlyph, which leave the
 * letter in the one glyph slot of the face, so a result has to be used before the next load. Sizes
 * and slot are shared state behind const methods. readPath and readAdvance work in unscaled font
 * units instead.
 */
#include "engine/image/font/freetype_layer.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_MODULE_H
#include FT_OUTLINE_H
#include FT_SFNT_NAMES_H
#include FT_STROKER_H
#include FT_SYSTEM_H
#include FT_TRUETYPE_IDS_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include "engine/common/errors.h"
#include "engine/common/maths.h"
#include "engine/common/numbers.h"
#include "engine/common/stream/system_file.h"
#include "engine/common/text/code_page.h"
#include "engine/image/font/glyph_picture.h"
#include "engine/image/font/text_measure.h"
#include "platform/canvas/canvas_path.h"

namespace kx {

// Where a face reads its data from. FreeType calls back into it, so nothing may be thrown here.
struct FontFace::Source {
    // Has to outlive the face, which allocates its bitmaps here and is closed through this
    // library.
    FreeType& library;
    // Empty when the font is read through `file`; `open` chooses between the two by whether the
    // file is open.
    std::span<const uint8_t> data;
    // Kept because FreeType does not copy a font in memory but reads it in place for as long as
    // the face is open.
    std::shared_ptr<const void> owner;  // of the data
    CFile file;
    // FreeType keeps the address of this record, so a Source must not move. It is therefore
    // created on the heap, and only the pointer to it is handed on.
    FT_StreamRec_ stream{};
    // The size that was asked for, not the one FreeType rounded or selected; 0 until the first
    // setSize.
    mutable int32_t pixelSize = 0;  // what the face is set to

    explicit Source(FreeType& freeType) : library(freeType) {}

    // The read function in the form FreeType expects. The descriptor that openFile sets leads back
    // to the Source.
    static unsigned long fontStreamRead(FT_Stream stream, unsigned long offset, unsigned char* buffer,
                                        unsigned long count) {
        auto& file = static_cast<Source*>(stream->descriptor.pointer)->file;
        try {
            file.seek(offset);
            // A count of 0 asks only for a seek, and 0 then means success. Otherwise the result is
            // the number of bytes read, and FreeType takes fewer than it asked for as an error.
            return count == 0 ? 0 : static_cast<unsigned long>(file.read(buffer, count));
        } catch (const EngineError&) {
            return count == 0 ? 1 : 0;  // for a count of 0 the result is an error code
        }
    }
};

namespace {

// A point moves right by a quarter of its height: one that is 64 units above the baseline moves by
// 16, one on the baseline stays.
constexpr int kSlant = 0x4000;  // a quarter, as 16.16

// Glyph objects are separate copies from the slot of the face and have to be freed one by one.
struct GlyphDeleter {
    void operator()(FT_Glyph glyph) const { FT_Done_Glyph(glyph); }
};
using GlyphHandle = std::unique_ptr<FT_GlyphRec_, GlyphDeleter>;

struct StrokerDeleter {
    void operator()(FT_Stroker stroker) const { FT_Stroker_Done(stroker); }
};

// An odd byte at the end is dropped: 5 bytes give two characters. The bytes 0x00 0x41 give "A".
std::u16string FromBigEndian(const uint8_t* bytes, size_t size) {
    std::u16string text;
    for (size_t i = 0; i + 1 < size; i += 2) text += static_cast<char16_t>(bytes[i] << 8 | bytes[i + 1]);
    return text;
}

// Collects the family names in the various languages without duplicates. The typographic family is
// read as well, as it names the larger family to which a style such as "Black" belongs. The result
// has at least one entry, which may be an empty string.
std::vector<std::u16string> ReadFamilyNames(FT_Face face) {
    std::vector<std::u16string> names;
    for (FT_UInt i = 0, count = FT_Get_Sfnt_Name_Count(face); i < count; ++i) {
        FT_SfntName entry;
        if (FT_Get_Sfnt_Name(face, i, &entry) != 0 || entry.platform_id != TT_PLATFORM_MICROSOFT) continue;
        if (entry.name_id != TT_NAME_ID_FONT_FAMILY && entry.name_id != TT_NAME_ID_TYPOGRAPHIC_FAMILY)
            continue;
        // The string in the font has no terminating zero, so its length must be passed along.
        std::u16string name = FromBigEndian(entry.string, entry.string_len);
        if (!name.empty() && std::find(names.begin(), names.end(), name) == names.end())
            names.push_back(std::move(name));
    }
    // Fonts without a name table, such as old bitmap fonts, get the name that FreeType reports, if
    // it has one.
    if (names.empty()) names.push_back(Utf8ToUtf16(face->family_name ? face->family_name : ""));
    return names;
}

// No value if the font does not say.
std::optional<int32_t> ReadWeight(FT_Face face) {
    // Values outside this range are treated as missing, and the constructor then derives the
    // weight from the bold flag. The table belongs to the face and is not freed here.
    constexpr int32_t kLeast = 100, kLargest = 1000;
    const auto* const table = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
    if (!table || table->usWeightClass < kLeast || table->usWeightClass > kLargest) return {};
    return table->usWeightClass;
}

// The last one for Windows, which is the largest; else the first.
void SelectCharmap(FT_Face face) {
    // Font files list their maps by platform and encoding number, so for Windows the one for full
    // Unicode (10) comes after the one for 16-bit characters (1).
    FT_CharMap chosen = face->num_charmaps > 0 ? face->charmaps[0] : nullptr;
    for (int i = 0; i < face->num_charmaps; ++i)
        if (face->charmaps[i]->platform_id == TT_PLATFORM_MICROSOFT) chosen = face->charmaps[i];
    if (chosen) FT_Set_Charmap(face, chosen);
}

// A face without any character map has a null charmap, which counts as not having the encoding.
bool HasEncoding(FT_Face face, FT_Encoding encoding) {
    return face->charmap && face->charmap->encoding == encoding;
}

// Builds the matrix for FreeType's coordinates, in which y points up, so a positive angle turns
// counterclockwise. At 90 degrees the sine is 0x10000 and the cosine 0, and a point (x, y) goes to
// (-y, x).
FT_Matrix MatrixOf(const GlyphShape& shape, bool slant) {
    FT_Matrix matrix{shape.stretch, slant ? kSlant : 0, 0, 0x10000};
    if (shape.angle == 0) return matrix;
    const double radians = DegToRad(shape.angle);
    const auto sine = static_cast<FT_Fixed>(SinApprox(radians) * 0x10000);
    const auto cosine = static_cast<FT_Fixed>(CosApprox(radians) * 0x10000);
    FT_Matrix rotation{cosine, -sine, sine, cosine};
    // Stores rotation times matrix in `matrix`, so stretching and slanting come first and the
    // finished letter is turned. The other order would stretch a turned letter along the line.
    FT_Matrix_Multiply(&rotation, &matrix);
    return matrix;
}

// Leaves only the contour of the letter, as a line.
GlyphHandle HollowOut(GlyphHandle glyph, int32_t pixelSize) {
    FT_Stroker stroker = nullptr;
    // If there is no memory for the stroker, the letter is drawn filled rather than not at all.
    if (FT_Stroker_New(glyph->library, &stroker) != 0) return glyph;
    std::unique_ptr<FT_StrokerRec_, StrokerDeleter> owner(stroker);
    // In 64ths of a pixel, and on both sides of the contour, so the line is about a thirtieth of
    // the size wide. Size 120 gives 128, which is 2 pixels; size 20 gives 21 and is raised to 24,
    // so that small letters do not fade away.
    const FT_Fixed radius = std::max<FT_Fixed>(24, pixelSize * 64 / 60);
    FT_Stroker_Set(stroker, radius, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    // With a last argument of 0 FT_Glyph_Stroke makes a new glyph and leaves the old one alone.
    // `glyph` still owns the old one, to return it on failure or free it on success.
    FT_Glyph stroked = glyph.get();
    if (FT_Glyph_Stroke(&stroked, stroker, 0) != 0) return glyph;
    return GlyphHandle(stroked);
}

// Writes rows of `width` bytes without gaps, so the target needs width times rows bytes. The
// source advances by its pitch, which may include padding. False for other pixel formats.
bool CopyCoverage(const FT_Bitmap& bitmap, uint8_t* target) {
    for (unsigned row = 0; row < bitmap.rows; ++row, target += bitmap.width) {
        const uint8_t* source = bitmap.buffer + static_cast<ptrdiff_t>(row) * bitmap.pitch;
        if (bitmap.pixel_mode == FT_PIXEL_MODE_GRAY) {
            std::memcpy(target, source, bitmap.width);
        } else if (bitmap.pixel_mode == FT_PIXEL_MODE_MONO) {
            // The leftmost pixel is the highest bit. For x = 10, byte 1 is shifted left by 2, so
            // its bit 0x20 is the one tested.
            for (unsigned x = 0; x < bitmap.width; ++x) target[x] = source[x / 8] << (x % 8) & 0x80 ? 255 : 0;
        } else {
            return false;
        }
    }
    return true;
}

// Takes FreeType's outline apart into the points of a GlyphOutline.
struct OutlineReader {
    // Points and kinds are filled in step, one kind for each point. FreeType passes only the new
    // points of a step, so `current` remembers where the last one ended.
    GlyphOutline& outline;
    VxPoint current;

    // Stays in 64ths of a pixel; only y is turned over, to point down.
    static VxPoint convert(const FT_Vector& v) {
        return {static_cast<int32_t>(v.x), static_cast<int32_t>(-v.y)};
    }
    void add(VxPoint point, uint8_t kind) {
        outline.points.push_back(point);
        outline.kinds.push_back(kind);
        current = point;
    }
    // Marks the last point added so far. Before the first figure there is none, and nothing
    // happens.
    void endFigure() {
        if (!outline.kinds.empty()) outline.kinds.back() |= GlyphOutline::kFigureEnd;
    }
    // A curve is stored as three points including its start, so the current point is added a
    // second time.
    void curveTo(VxPoint control, VxPoint end) {
        add(current, GlyphOutline::kCurvePoint);
        add(control, GlyphOutline::kCurvePoint);
        add(end, GlyphOutline::kCurvePoint);
    }
    // The outline has only quadratic curves, so a cubic one is replaced by four of them, each over
    // a quarter of the parameter range.
    void cubicTo(VxPoint c1, VxPoint c2, VxPoint end) {
        constexpr int kPieces = 4;
        // A copy, as curveTo moves `current` while the pieces still need the original start.
        const VxPoint start = current;
        // The four weights are the Bernstein polynomials, or their derivatives if `slope` is set,
        // which gives the direction and speed at t.
        auto at = [&](double t, bool slope) {
            const double s = 1 - t;
            const double w[4] = {
                slope ? -3 * s * s : s * s * s, slope ? 3 * s * s - 6 * s * t : 3 * s * s * t,
                slope ? 6 * s * t - 3 * t * t : 3 * s * t * t, slope ? 3 * t * t : t * t * t};
            return std::pair{w[0] * start.x + w[1] * c1.x + w[2] * c2.x + w[3] * end.x,
                             w[0] * start.y + w[1] * c1.y + w[2] * c2.y + w[3] * end.y};
        };
        // The control point of a piece is on the tangent at its start, half a piece further.
        for (int i = 0; i < kPieces; ++i) {
            const double t0 = static_cast<double>(i) / kPieces, t1 = static_cast<double>(i + 1) / kPieces;
            const auto [x0, y0] = at(t0, false);
            const auto [dx, dy] = at(t0, true);
            const auto [x1, y1] = at(t1, false);
            // Here 0.125. If the curve starts at x = 0 with c1 at x = 30, its slope there is 3 *
            // 30 = 90, and the first control point is at 11.25.
            const double half = (t1 - t0) / 2;
            curveTo(VxPoint::fromDoubles(x0 + dx * half, y0 + dy * half), VxPoint::fromDoubles(x1, y1));
        }
    }
};

}  // namespace

// Takes over the face and the source it was opened from. The weight falls back on m_isBold, so
// that member has to be declared before m_weight. Only fonts that consist of coloured bitmaps
// alone count as having pictures; scalable fonts are drawn from their outlines.
FontFace::FontFace(FT_FaceRec_* face, std::unique_ptr<Source> source)
    : m_source(std::move(source)),
      m_face(face),
      m_familyNames(ReadFamilyNames(face)),
      m_isBold((face->style_flags & FT_STYLE_FLAG_BOLD) != 0),
      m_isItalic((face->style_flags & FT_STYLE_FLAG_ITALIC) != 0),
      m_weight(ReadWeight(face).value_or(m_isBold ? kBold : kRegular)),
      m_hasPictures(!FT_IS_SCALABLE(face) && FT_HAS_COLOR(face) && face->num_fixed_sizes > 0) {
    // Must come before the test for a symbol font, which looks at the selected map.
    SelectCharmap(face);
    m_isSymbolic = HasEncoding(face, FT_ENCODING_MS_SYMBOL);
}

// The face is closed before m_source is destroyed, since FreeType may use the stream or the data
// until then.
FontFace::~FontFace() { FT_Done_Face(m_face); }

// Returns 0, the glyph for missing characters, if the font does not have the character.
uint32_t FontFace::glyphIndex(char32_t character) const {
    // Symbol fonts keep their signs in the private area from U+F000, so "A", 0x41, is looked up as
    // 0xF041.
    if (m_isSymbolic && character >= 0x20 && character <= 0xFE) character += 0xF000;
    // Old Korean fonts are indexed by double-byte codes. Characters above 0xFFFF do not fit into
    // the conversion and are looked up as they are.
    if (HasEncoding(m_face, FT_ENCODING_WANSUNG) && character <= 0xFFFF)
        character = UnicodeToDbcsCode(static_cast<char16_t>(character));
    return FT_Get_Char_Index(m_face, character);
}

// Repeated calls with one size cost nothing. After a failure the remembered size is unchanged, so
// the next call tries again.
bool FontFace::setSize(int32_t pixelSize) const {
    if (m_source->pixelSize == pixelSize) return true;
    const auto size = static_cast<FT_UInt>(std::clamp(pixelSize, 1, 0x7FFF));
    // Bitmap fonts cannot be set to a free size. Their last fixed size is selected, and metrics
    // and renderPicture scale from it to the size wanted.
    const FT_Error error = m_hasPictures ? FT_Select_Size(m_face, m_face->num_fixed_sizes - 1)
                                         : FT_Set_Pixel_Sizes(m_face, size, size);
    if (error != 0) return false;
    m_source->pixelSize = pixelSize;
    return true;
}

// In 64ths of a pixel, the descender negative below the baseline. If the size cannot be set, the
// ascender is the full size and the descender 0, so that a line still has a height.
FaceMetrics FontFace::metrics(int32_t pixelSize) const {
    if (!setSize(pixelSize)) return {pixelSize * 64, 0};
    const FT_Size_Metrics& metrics = m_face->size->metrics;
    const int32_t ascender = static_cast<int32_t>(metrics.ascender),
                  descender = static_cast<int32_t>(metrics.descender), ownSize = metrics.y_ppem;
    if (!m_hasPictures) return {ascender, descender};
    // From the fixed size to the one wanted: an ascender of 6000 at 100 pixels becomes 1200 at 20
    // pixels.
    return {MulDivRound(ascender, pixelSize, ownSize), MulDivRound(descender, pixelSize, ownSize)};
}

// Leaves the styled letter in the slot of the face. Bold and slant are imitated only if the face
// does not have them itself, otherwise they would be applied twice. A glyph that is a bitmap stays
// as it is, without style, stretch or rotation.
bool FontFace::loadGlyph(uint32_t glyphIndex, const GlyphShape& shape) const {
    if (!setSize(shape.pixelSize)) return false;
    if (FT_Load_Glyph(m_face, glyphIndex, FT_LOAD_NO_HINTING | (m_hasPictures ? FT_LOAD_COLOR : 0)) != 0)
        return false;
    if (m_face->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return true;
    FT_Outline& letter = m_face->glyph->outline;
    // The strength is in 64ths of a pixel, 3% of the size: 192, or 3 pixels, at 100 pixels. This
    // comes before the transformation, so that the added thickness is stretched and turned with
    // the letter.
    if (shape.embolden && !m_isBold) FT_Outline_Embolden(&letter, m_face->size->metrics.x_ppem * 192 / 100);
    FT_Matrix matrix = MatrixOf(shape, shape.slant && !m_isItalic);
    FT_Outline_Transform(&letter, &matrix);
    // The transformation changes only the outline. The advance remains a length along the line of
    // text, so it is stretched but not rotated.
    m_face->glyph->advance.x = FT_MulFix(m_face->glyph->advance.x, shape.stretch);
    return true;
}

// Loads, hollows out if wanted, rasterises and copies the result into memory of its own, as the
// slot and the FreeType glyph do not last. No value if a step fails or memory is lacking.
std::optional<GlyphRecord> FontFace::render(uint32_t glyphIndex, const GlyphShape& shape) const {
    FT_Glyph loaded = nullptr;
    if (!loadGlyph(glyphIndex, shape)) return std::nullopt;
    // Pictures are taken directly from the slot, so this has to come before another glyph is
    // loaded.
    if (m_hasPictures) return renderPicture(shape);
    if (FT_Get_Glyph(m_face->glyph, &loaded) != 0) return std::nullopt;
    GlyphHandle glyph(loaded);
    if (shape.hollow && glyph->format == FT_GLYPH_FORMAT_OUTLINE)
        glyph = HollowOut(std::move(glyph), shape.pixelSize);
    FT_Glyph rendered = glyph.get();
    if (FT_Glyph_To_Bitmap(&rendered, FT_RENDER_MODE_NORMAL, nullptr, 0) != 0) return std::nullopt;
    // A glyph that already was a bitmap is returned unchanged, and `glyph` owns it. Only a new one
    // gets a second owner, otherwise it would be freed twice.
    GlyphHandle bitmapOwner(rendered != glyph.get() ? rendered : nullptr);

    const auto* image = reinterpret_cast<FT_BitmapGlyph>(rendered);
    GlyphRecord record;
    record.left = image->left;
    // FreeType counts from the baseline up, the record from a line pixelSize above the baseline
    // down. At size 20, a bitmap that reaches 15 above the baseline has its top at 5.
    record.top = shape.pixelSize - image->top;
    record.width = static_cast<int32_t>(image->bitmap.width);
    record.rows = static_cast<int32_t>(image->bitmap.rows);
    // The advance of a glyph object is in 16.16, and adding a half rounds it: 10.5 pixels become
    // 11.
    record.advance = static_cast<int32_t>((rendered->advance.x + 0x8000) >> 16);
    // A space has no pixels but still needs its advance, so this is a success.
    if (record.size() == 0) return record;
    // Allocated through the library, so that room is made for it when the heap is full.
    record.coverage.reset(static_cast<uint8_t*>(m_source->library.fontMemoryAlloc(record.size())));
    if (!record.coverage || !CopyCoverage(image->bitmap, record.coverage.get())) return std::nullopt;
    return record;
}

// Expects the glyph that loadGlyph has just left in the slot. Size, stretch and angle are applied
// here, since loadGlyph does not touch bitmaps.
std::optional<GlyphRecord> FontFace::renderPicture(const GlyphShape& shape) const {
    const FT_GlyphSlotRec& slot = *m_face->glyph;
    // GlyphPicture is given no pitch, so the rows must follow each other without padding: 400
    // bytes for a width of 100.
    if (slot.bitmap.pixel_mode != FT_PIXEL_MODE_BGRA ||
        slot.bitmap.pitch != static_cast<int>(slot.bitmap.width) * 4)
        return std::nullopt;
    const GlyphPicture picture{slot.bitmap.buffer, static_cast<int32_t>(slot.bitmap.width),
                               static_cast<int32_t>(slot.bitmap.rows), slot.bitmap_left, -slot.bitmap_top};
    // The picture has the fixed size of the font, so 20 pixels from one of 100 gives a scale of
    // 0.2.
    const double scale = 1.0 * shape.pixelSize / m_face->size->metrics.y_ppem,
                 stretch = shape.stretch / 65536.0;
    CanvasMatrix matrix;
    matrix.setScale(scale * stretch, scale);
    // Turned after scaling, as in MatrixOf. The sign is reversed because y points down here.
    matrix.postRotate(-shape.angle);

    GlyphRecord record = PlacePicture(picture, matrix);
    // From 64ths of a pixel at the fixed size: 6400 is 100 pixels, which a scale of 0.2 makes 20.
    record.advance = ToInt(static_cast<double>(slot.advance.x) / 64 * scale * stretch + 0.5);
    if (record.size() == 0) return record;
    FreeType& library = m_source->library;
    record.coverage.reset(static_cast<uint8_t*>(library.fontMemoryAlloc(record.size())));
    record.colors.reset(static_cast<uint32_t*>(library.fontMemoryAlloc(record.size() * sizeof(uint32_t))));
    if (!record.coverage || !record.colors) return std::nullopt;
    DrawPicture(picture, matrix, record);
    // The matrix has its origin on the baseline, so the top is moved to the line that `render`
    // counts from only after the picture is drawn.
    record.top += shape.pixelSize;
    return record;
}

// Appends to `outline` without clearing it, and if the decomposition fails, part of the letter may
// already be there. The hollow style has no effect here. False for a glyph that is a bitmap.
bool FontFace::readOutline(uint32_t glyphIndex, const GlyphShape& shape, GlyphOutline& outline) const {
    if (!loadGlyph(glyphIndex, shape) || m_face->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return false;
    OutlineReader reader{outline, {}};
    // The steps for move, line, quadratic and cubic curve, in the order of the FreeType struct; a
    // result other than 0 would stop the decomposition. They cannot capture anything, so the
    // reader comes in through `user`.
    static constexpr FT_Outline_Funcs kSteps = {
        [](const FT_Vector* to, void* user) {
            auto& self = *static_cast<OutlineReader*>(user);
            // FreeType does not announce the end of a contour; it shows only in the start of the
            // next.
            self.endFigure();
            self.add(OutlineReader::convert(*to), GlyphOutline::kFigureStart);
            return 0;
        },
        [](const FT_Vector* to, void* user) {
            static_cast<OutlineReader*>(user)->add(OutlineReader::convert(*to), GlyphOutline::kLinePoint);
            return 0;
        },
        [](const FT_Vector* control, const FT_Vector* to, void* user) {
            static_cast<OutlineReader*>(user)->curveTo(OutlineReader::convert(*control),
                                                       OutlineReader::convert(*to));
            return 0;
        },
        [](const FT_Vector* c1, const FT_Vector* c2, const FT_Vector* to, void* user) {
            static_cast<OutlineReader*>(user)->cubicTo(
                OutlineReader::convert(*c1), OutlineReader::convert(*c2), OutlineReader::convert(*to));
            return 0;
        },
        0,
        0,
    };
    if (FT_Outline_Decompose(&m_face->glyph->outline, &kSteps, &reader) != 0) return false;
    // No further move follows the last contour, so it is ended here.
    reader.endFigure();
    return true;
}

// The unstyled letter with the em as 1 and y pointing down. It does not depend on setSize and
// leaves the remembered size alone. Empty if the glyph has no outline or cannot be loaded.
CanvasPath FontFace::readPath(uint32_t glyphIndex) const {
    struct Builder {
        CanvasPath path;
        CanvasPoint current;
        double unit;

        // With 2048 units to the em, a point 1024 above the baseline gets y = -0.5.
        CanvasPoint place(const FT_Vector& v) const {
            return {static_cast<double>(v.x) / unit, -static_cast<double>(v.y) / unit};
        }
        void curveTo(CanvasPoint c1, CanvasPoint c2, CanvasPoint end) {
            path.cubicTo(c1.x, c1.y, c2.x, c2.y, end.x, end.y);
            current = end;
        }
    };
    static constexpr FT_Outline_Funcs kSteps = {
        [](const FT_Vector* to, void* user) {
            auto& self = *static_cast<Builder*>(user);
            if (!self.path.isEmpty()) self.path.close();
            self.current = self.place(*to);
            self.path.moveTo(self.current.x, self.current.y);
            return 0;
        },
        [](const FT_Vector* to, void* user) {
            auto& self = *static_cast<Builder*>(user);
            self.current = self.place(*to);
            self.path.lineTo(self.current.x, self.current.y);
            return 0;
        },
        [](const FT_Vector* control, const FT_Vector* to, void* user) {
            auto& self = *static_cast<Builder*>(user);
            // The path is given cubic curves only. The same curve has its control points two
            // thirds of the way from each end to the quadratic one: from 0 towards 30 that is 20.
            const CanvasPoint start = self.current, middle = self.place(*control), end = self.place(*to);
            const auto towards = [&](CanvasPoint from) {
                return CanvasPoint{from.x + (middle.x - from.x) * 2 / 3,
                                   from.y + (middle.y - from.y) * 2 / 3};
            };
            self.curveTo(towards(start), towards(end), end);
            return 0;
        },
        [](const FT_Vector* c1, const FT_Vector* c2, const FT_Vector* to, void* user) {
            auto& self = *static_cast<Builder*>(user);
            self.curveTo(self.place(*c1), self.place(*c2), self.place(*to));
            return 0;
        },
        0,
        0,
    };
    if (FT_Load_Glyph(m_face, glyphIndex, FT_LOAD_NO_SCALE) != 0 ||
        m_face->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return {};
    // The maximum avoids a division by zero for fonts that state no em size.
    Builder builder{{}, {}, std::max<double>(m_face->units_per_EM, 1)};
    if (FT_Outline_Decompose(&m_face->glyph->outline, &kSteps, &builder) != 0) return {};
    if (!builder.path.isEmpty()) builder.path.close();
    // A member is not moved automatically on return, so without std::move the path would be
    // copied.
    return std::move(builder.path);
}

// As a fraction of the em, so it can be multiplied by a font size: 1024 of 2048 units give 0.5.
// The result is 0 if the glyph cannot be loaded.
double FontFace::readAdvance(uint32_t glyphIndex) const {
    if (FT_Load_Glyph(m_face, glyphIndex, FT_LOAD_NO_SCALE) != 0) return 0;
    return static_cast<double>(m_face->glyph->metrics.horiAdvance) /
           std::max<double>(m_face->units_per_EM, 1);
}

// Returns 0 if the font has no glyph of this name or no names at all.
uint32_t FontFace::glyphNamed(const char* postScriptName) const {
    return FT_Get_Name_Index(m_face, postScriptName);
}

// The first call, without a buffer, only asks for the length. A missing table gives an empty
// vector.
static std::vector<uint8_t> ReadTable(FT_Face face, FT_ULong tag) {
    FT_ULong size = 0;
    if (FT_Load_Sfnt_Table(face, tag, 0, nullptr, &size) != 0) return {};
    std::vector<uint8_t> table(size);
    return FT_Load_Sfnt_Table(face, tag, 0, table.data(), &size) == 0 ? table : std::vector<uint8_t>();
}

// How far to move the mark, in whole pixels with y down, so that its anchor meets that of the
// letter. No value if the font has no anchors for the pair.
std::optional<VxPoint> FontFace::markOffset(uint32_t letter, const GlyphShape& letterShape, uint32_t mark,
                                            const GlyphShape& markShape, bool onLastLetter) const {
    // Read on the first use and then kept, even if the font lacks the table, so that it is not
    // looked for again with each mark.
    if (!m_markAnchors) m_markAnchors.emplace(ReadTable(m_face, FT_MAKE_TAG('G', 'P', 'O', 'S')));
    const std::optional<MarkAnchors::Pair> anchors = m_markAnchors->find(letter, mark, onLastLetter);
    if (!anchors) return std::nullopt;
    // Font units per pixel: 2048 at size 32 gives 64. The size of the letter is used for the mark
    // as well.
    const double unit = std::max<double>(m_face->units_per_EM, 1) / letterShape.pixelSize;
    const auto xOf = [&](VxPoint anchor, const GlyphShape& shape) {
        const double slant = shape.slant && !m_isItalic ? kSlant / 65536.0 : 0;
        return (anchor.x + anchor.y * slant) * shape.stretch / 65536.0 / unit;
    };
    // Anchors have y up, so the difference is reversed for y: 1280 on the letter and 1024 on the
    // mark give -4, which is 4 pixels up.
    const double x = xOf(anchors->onLetter, letterShape) - xOf(anchors->onMark, markShape),
                 y = (anchors->onMark.y - anchors->onLetter.y) / unit;
    return VxPoint(RoundFloatToInt(static_cast<float>(x)), RoundFloatToInt(static_cast<float>(y)));
}

// ---- The library

FreeType::FreeType(std::function<bool()> makeRoom)
    : m_makeRoom(std::move(makeRoom)), m_memory(std::make_unique<FT_MemoryRec_>()) {
    // FreeType keeps this pointer and the address of the record, so the object must stay where it
    // was created.
    m_memory->user = this;
    m_memory->alloc = [](FT_Memory memory, long size) {
        return static_cast<FreeType*>(memory->user)->fontMemoryAlloc(static_cast<size_t>(size));
    };
    m_memory->free = [](FT_Memory, void* block) { FontHeapFree(block); };
    m_memory->realloc = [](FT_Memory memory, long, long size, void* block) {
        return static_cast<FreeType*>(memory->user)->fontMemoryRealloc(block, static_cast<size_t>(size));
    };
    if (FT_New_Library(m_memory.get(), &m_library) != 0)
        throw EngineError(kErrorOutOfMemory, "no font library");
    // A library from FT_New_Library has no font drivers or renderers yet, and could not open a
    // font without this.
    FT_Add_Default_Modules(m_library);
}

// The faces have to be destroyed earlier: this closes those still open, and ~FontFace would then
// close them a second time. m_memory still exists here and is used for the freeing.
FreeType::~FreeType() { FT_Done_Library(m_library); }

// Tries again for as long as makeRoom reports success, so that function must return false once it
// has nothing left to give up. It may be called in the middle of a FreeType call. A final failure
// is remembered in m_hasLackedMemory, which is not reset here.
void* FreeType::fontMemoryAlloc(size_t size) {
    void* block = FontHeapMalloc(size);
    while (!block && m_makeRoom()) block = FontHeapMalloc(size);
    m_hasLackedMemory |= !block;
    return block;
}

// The same block is passed on each attempt, so it has to remain valid after a failed one.
void* FreeType::fontMemoryRealloc(void* block, size_t size) {
    void* moved = FontHeapRealloc(block, size);
    while (!moved && m_makeRoom()) moved = FontHeapRealloc(block, size);
    m_hasLackedMemory |= !moved;
    return moved;
}

// Prefers a mapped file, and passes the mapping as its own owner so that it lasts as long as the
// face. Reading through the stream is used only when mapping fails. Null if the file cannot be
// opened or is not a font.
std::unique_ptr<FontFace> FreeType::openFile(const std::string& path, int32_t index) {
    if (const auto bytes = MapSystemFile(path)) return openMemory(*bytes, index, bytes);
    auto source = std::make_unique<FontFace::Source>(*this);
    if (!source->file.open(path, FileMode::read)) return nullptr;
    source->stream.size = static_cast<unsigned long>(source->file.getSize());
    // Remains right when `source` is passed on, since only the pointer moves and not the Source.
    source->stream.descriptor.pointer = source.get();
    source->stream.read = FontFace::Source::fontStreamRead;
    return open(std::move(source), index);
}

// Without an owner, the caller has to keep the data until the face is destroyed.
std::unique_ptr<FontFace> FreeType::openMemory(std::span<const uint8_t> data, int32_t index,
                                               std::shared_ptr<const void> owner) {
    auto source = std::make_unique<FontFace::Source>(*this);
    source->data = data;
    source->owner = std::move(owner);
    return open(std::move(source), index);
}

std::unique_ptr<FontFace> FreeType::open(std::unique_ptr<FontFace::Source> source, int32_t index) {
    FT_Open_Args from{};
    if (source->file.isOpen()) {
        from.flags = FT_OPEN_STREAM;
        from.stream = &source->stream;
    } else {
        from.flags = FT_OPEN_MEMORY;
        from.memory_base = source->data.data();
        from.memory_size = static_cast<FT_Long>(source->data.size());
    }
    FT_Face face = nullptr;
    // `index` selects a font in a collection file. On failure the source goes out of scope here,
    // with its file or its share in the data.
    if (FT_Open_Face(m_library, &from, index, &face) != 0) return nullptr;
    return std::unique_ptr<FontFace>(new FontFace(face, std::move(source)));
}

}  // namespace kx
