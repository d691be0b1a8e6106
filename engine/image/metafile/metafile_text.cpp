/*
 * Draws the text records of metafiles on a MetafileCanvas, with the widths the file gives or else
 * those of the font. Text in bytes is first decoded to UTF-16, its byte advances merged into one
 * entry per unit, and then takes the same path as wide text. There the advances become pixels, are
 * shared within ligatures and put into visual order with the text, before alignment, rotation,
 * background and lines are worked out from the total width. Text and advances must stay parallel
 * through all these steps, since they are indexed by the same positions.
 */
#include "engine/image/metafile/metafile_text.h"

#include <algorithm>
#include <numeric>
#include <vector>

#include "engine/common/numbers.h"
#include "engine/common/platform.h"
#include "engine/common/text/code_page.h"
#include "engine/common/text/scripts.h"
#include "engine/common/text/utf8.h"
#include "engine/image/font/bidi_text.h"
#include "engine/image/font/font_widths.h"
#include "engine/image/font/letter_marks.h"
#include "engine/paint/tool_selection.h"

namespace kx {

namespace {

// Bits of the text alignment.
enum TextAlign : uint32_t {
    // Two masks with the values of fields inside them. Centre has the bit of right too, and
    // baseline that of bottom, so mask first and compare the whole field: testing `align & kRight`
    // alone would also match centred text.
    kHorizontal = 0x06,
    kRight = 0x02,
    kCentre = 0x06,
    kVertical = 0x18,
    kBottom = 0x08,
    kBaseline = 0x18,
    kRightToLeft = 0x100,  // the order of reading
};

// Rounds the places of the characters, not their widths: the text keeps its length.
std::vector<uint16_t> PixelAdvances(const MetafileCanvas& canvas, std::span<const int32_t> advances) {
    // If 1 unit is 0.4 pixels and mapWidth rounds to nearest, advances of 4, 4, 4 end at 1.6, 3.2
    // and 4.8, so at 2, 3 and 5. The widths are 2, 1, 2 with the right sum of 5, where rounding
    // each one would give 6.
    std::vector<uint16_t> pixels;
    pixels.reserve(advances.size());
    int64_t units = 0;
    int32_t place = 0;
    for (const int32_t advance : advances) {
        units += advance;
        const int32_t next = canvas.mapWidth(static_cast<int32_t>(std::clamp<int64_t>(units, 0, INT32_MAX)));
        // A place before the previous one, after a negative advance, gives a width of 0, as the
        // entries are unsigned.
        pixels.push_back(static_cast<uint16_t>(std::clamp(next - place, 0, 0xFFFF)));
        place = next;
    }
    return pixels;
}

// The font's own, with places that are rounded likewise. In a font as large as the tables, widths are exact.
std::vector<uint16_t> NaturalAdvances(CTextMeasure font, std::u16string_view text) {
    // `font` is a copy, so the caller's keeps its size. The value returned by setSize scales the
    // exact widths to pixels.
    const int32_t size = font.setSize(kWidthTableSize);
    std::vector<uint16_t> pixels;
    double end = 0;
    int32_t place = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        const char32_t character = CharacterAt(text, i);
        // Marks add nothing to the sum, but still get an entry, so that the result has one for
        // each unit of the text.
        if (!IsLetterMark(character)) end += font.getExactWidth(character) * size;
        const int32_t next = ToInt(end + 0.5);
        pixels.push_back(static_cast<uint16_t>(std::min(next - place, 0xFFFF)));
        place = next;
    }
    return pixels;
}

// In a metafile made with ligatures, such as "fi", the first character has the width of the whole glyph and
// the others have none. Here each is drawn as a separate glyph, so they share that width.
void ShareLigatures(const CTextMeasure& font, std::u16string_view text, std::vector<uint16_t>& advances) {
    for (size_t first = 0, end = 0; first < advances.size(); first = end) {
        // A group is one entry and all the zeros after it. It relies on the order in which the
        // text was stored, so this has to run before the text is reordered.
        for (end = first + 1; end < advances.size() && advances[end] == 0;) ++end;
        const std::u16string_view sign = text.substr(first, end - first);
        const int32_t room = advances[first], natural = font.getPlainStringWidth(sign);
        // A single character keeps its width, and without a natural width there is nothing to
        // divide by.
        if (sign.size() < 2 || natural <= 0) continue;
        int32_t width = 0, place = 0;
        for (size_t i = 0; i < sign.size(); ++i) {
            width += font.getPlainCharWidth(CharacterAt(sign, i));
            // Again places are rounded, so the parts add up to the room. With 10 pixels for "fi",
            // plain widths of 4 and 3 and a natural width of 7, the places are 6 and 10, and the
            // advances become 6 and 4.
            const int32_t next = MulDivRound(room, width, natural);
            advances[first + i] = static_cast<uint16_t>(next - place);
            place = next;
        }
    }
}

// Puts Hebrew and Arabic text into visual order, together with its advances.
std::u16string PutInOrder(std::u16string_view text, bool rightToLeft, std::vector<uint16_t>& advances) {
    if (!ContainsRtl(text)) return std::u16string(text);
    const ReorderedText drawn = ReorderText(text, rightToLeft);
    if (advances.empty()) return drawn.text;
    // A letter that isn't drawn is part of a ligature: a lam of that with its alef, and an alef of that with
    // the lam when vowel signs are between them.
    constexpr char16_t kLam = 0x0644;
    // `positions` holds, for each drawn character, its index in the stored text. Indexes that
    // don't occur there were merged into another character.
    std::vector<bool> isDrawn(text.size());
    for (const size_t position : drawn.positions) isDrawn[position] = true;
    for (size_t i = 0, letter = 0; i < text.size(); ++i) {
        // For a stored lam and alef with advances 5 and 4, a missing lam makes the alef 9. With a
        // vowel sign between them and a missing alef, the lam becomes 9: `letter` skips marks, so
        // the sign doesn't get the width.
        const size_t ligature = text[i] == kLam ? i + 1 : letter;
        if (isDrawn[i])
            letter = IsLetterMark(text[i]) ? letter : i;
        else if (ligature < text.size())
            advances[ligature] += advances[i];
    }
    std::vector<uint16_t> ordered;
    for (const size_t position : drawn.positions) ordered.push_back(advances[position]);
    advances = std::move(ordered);
    return drawn.text;
}

// A half of a character at the end may have been cut off.
bool HasOnlyWholeCharacters(int32_t codePage, std::string_view text) {
    // Only the first replacement character matters: at index 4 of 5 units it is the cut end and is
    // accepted, at index 2 the text isn't in this code page.
    const std::u16string decoded = MultiByteToWide(codePage, text);
    const size_t damage = decoded.find(u'\uFFFD');
    return damage == decoded.npos || damage + 1 == decoded.size();
}

// A charset in the table decides alone, whatever the text holds: 204 gives 1251. For others the
// result depends on the locale of the computer, and the text must also decode in its code page.
int32_t CodePageOf(std::string_view text, uint8_t charset) {
    struct Entry {
        uint8_t charset;
        int32_t codePage;
    };
    static constexpr Entry kCodePages[] = {{77, 10000}, {128, 932},  {129, 949},  {134, 936},  {136, 950},
                                           {161, 1253}, {162, 1254}, {163, 1258}, {177, 1255}, {178, 1256},
                                           {186, 1257}, {204, 1251}, {222, 874},  {238, 1250}};
    const auto* entry = std::ranges::find(kCodePages, charset, &Entry::charset);
    if (entry != std::end(kCodePages)) return entry->codePage;
    // Western fonts are also asked to show the text of the user's own language.
    const int32_t local = LocaleCodePage();
    const bool hasDoubleBytes = local == kCodePageJapanese || local == kCodePageSimplifiedChinese ||
                                local == kCodePageKorean || local == kCodePageTraditionalChinese;
    return hasDoubleBytes && HasOnlyWholeCharacters(local, text) ? local : kCodePageWestern;
}

// Tells whether a byte is the first of a pair. In the Japanese code page 0xA0 to 0xDF are left
// out, since the half-width katakana there are single bytes.
bool StartsDoubleByte(int32_t codePage, uint8_t byte) {
    switch (codePage) {
        case kCodePageJapanese:
            return (byte >= 0x81 && byte <= 0x9F) || (byte >= 0xE0 && byte <= 0xFC);
        case kCodePageSimplifiedChinese:
        case kCodePageKorean:
        case kCodePageTraditionalChinese:
            return byte >= 0x81 && byte <= 0xFE;
        default:
            return false;
    }
}

// Quotes and dashes of Western fonts, where the code page would take them for halves of characters.
std::u16string_view WesternSign(uint8_t byte) {
    // An empty result means that the byte has no such sign and is decoded normally. The views
    // refer to literals, so they stay valid.
    switch (byte) {
        case 0x85:
            return u"\u2026";
        case 0x91:
            return u"\u2018";
        case 0x92:
            return u"\u2019";
        case 0x93:
            return u"\u201C";
        case 0x94:
            return u"\u201D";
        case 0x96:
            return u"\u2013";
        case 0x97:
            return u"\u2014";
        default:
            return {};
    }
}
bool IsWesternFace(std::u16string_view face) {
    return face == u"Times New Roman" || face == u"Arial" || face == u"Times";
}

void DrawLines(MetafileCanvas& canvas, VxPoint start, int32_t width, int32_t size) {
    const MetafileFontObject& font = canvas.state().font;
    // At size 36 the lines are 2 pixels thick, with the underline 4 pixels below the baseline and
    // the other 9 above it. The minimum of 1 keeps them visible in small fonts.
    const int32_t thickness = std::max(1, size / 18), baseline = start.y + size;
    auto draw = [&](int32_t y) {
        DrawLineWithPen(canvas.painter, start.x, y, start.x + width, y, thickness, canvas.state().textColor);
    };
    if (font.isUnderlined) draw(baseline + std::max(1, size / 9));
    if (font.isStruckOut) draw(baseline - size / 4);
    // The lines went straight to the painter, so the canvas sets its own, unchanged position
    // again.
    canvas.moveTo(canvas.position());
}

}  // namespace

MetafileTextFrame::MetafileTextFrame(MetafileCanvas& canvas, uint32_t options, const VxRect& box)
    : m_canvas(canvas), m_clipBefore(canvas.painter.getClipRect()) {
    const VxRect place = canvas.mapBox(box);
    // mapBox normalises, so reversed sides show only in the original box. A box reversed in one
    // direction is still used; one reversed in both, or empty in pixels, is neither filled nor
    // clipped to, and the text stays visible.
    const bool isMissing = place.isDegenerate() || (box.right < box.left && box.bottom < box.top);
    if (isMissing) return;
    if (options & kFilled)
        canvas.painter.fillSolidRect(place.left, place.top, place.right, place.bottom,
                                     canvas.state().backgroundColor);
    if (options & kClipped)
        canvas.painter.intersectClipRect(place.left, place.top, place.right, place.bottom);
}

int32_t drawTextW(MetafileCanvas& canvas, VxPoint point, std::u16string_view stored,
                  std::span<const int32_t> advances) {
    if (stored.empty()) return 0;
    const uint32_t align = canvas.state().textAlign;
    // A copy, because the rotation set below must not stay in the font of the canvas.
    CTextMeasure font = canvas.font();
    const int32_t size = font.getFontSize();
    std::vector<uint16_t> pixels = PixelAdvances(canvas, advances);
    ShareLigatures(font, stored, pixels);
    std::u16string text = PutInOrder(stored, align & kRightToLeft, pixels);
    std::ranges::replace(text, kNoBreakSpace, u' ');
    // Measured only now, as these widths must match the text in its final order and with its
    // replaced spaces.
    if (pixels.empty()) pixels = NaturalAdvances(font, text);
    const int32_t width = std::accumulate(pixels.begin(), pixels.end(), 0);

    // Characters are `size` below the top of their cell.
    VxPoint start(point.x, point.y - size);
    if ((align & kVertical) == kBottom)
        start.y -= font.getDescent();
    else if ((align & kVertical) != kBaseline)
        start.y += font.getAscent();
    if ((align & kHorizontal) == kCentre)
        start.x -= width / 2;
    else if ((align & kHorizontal) == kRight)
        start.x -= width;

    // The font's angle is in tenths of a degree and runs against the turn of the canvas. An angle
    // of 900 without a turn gives 270, and with a turn of 90 it gives 0. Adding 720 keeps the
    // remainder from being negative.
    const int32_t angle = (canvas.turn() - canvas.state().font.angle / 10 % 360 + 720) % 360;
    if (angle != 0) {
        font.setRotationCentre(point.x, point.y);
        font.setAngle(angle);
    } else if (canvas.state().hasTextBackground) {
        const int32_t baseline = start.y + size;
        canvas.painter.fillSolidRect(start.x, baseline - font.getAscent(), start.x + width,
                                     baseline + font.getDescent(), canvas.state().backgroundColor);
    }
    // `font` is local, so the previous one must be selected again before returning.
    CTextMeasure* before = canvas.painter.selectFont(&font);
    canvas.painter.textOut(RefString(text), start.x, start.y, pixels);
    canvas.painter.selectFont(before);
    if (angle == 0) DrawLines(canvas, start, width, size);
    return width;
}

// Decodes the text piece by piece rather than at once, because each piece needs the sum of its own
// bytes' advances.
int32_t drawTextA(MetafileCanvas& canvas, VxPoint point, std::string_view text,
                  std::span<const int32_t> advances) {
    const MetafileFontObject& font = canvas.state().font;
    const int32_t codePage = CodePageOf(text, font.charset);
    const bool isWestern = IsWesternFace(font.faceName);

    std::u16string units;
    std::vector<int32_t> unitAdvances;
    for (size_t i = 0; i < text.size();) {
        const auto byte = static_cast<uint8_t>(text[i]);
        size_t length = 1;
        std::u16string character;
        if (font.isSymbolic()) {
            character = byte;
        } else if (isWestern && !WesternSign(byte).empty()) {
            character = WesternSign(byte);
        } else {
            const bool isHalf = StartsDoubleByte(codePage, byte);
            if (isHalf && i + 1 < text.size()) length = 2;
            // A first half without a second one, at the end of the text, is decoded as a Western
            // character.
            character =
                MultiByteToWide(isHalf && length == 1 ? kCodePageWestern : codePage, text.substr(i, length));
        }
        if (!advances.empty()) {
            int32_t advance = 0;
            // Two bytes with advances of 6 each become one unit with 12. Further units of a
            // character get 0, which drawTextW treats like a ligature and shares out. Bytes beyond
            // the given advances count as 0.
            for (size_t k = i; k < std::min(i + length, advances.size()); ++k) advance += advances[k];
            for (size_t k = 0; k < character.size(); ++k) unitAdvances.push_back(k == 0 ? advance : 0);
        }
        units += character;
        i += length;
    }
    return drawTextW(canvas, point, units, unitAdvances);
}

}  // namespace kx
