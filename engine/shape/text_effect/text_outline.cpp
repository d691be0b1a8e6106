/*
 * Lays out the text of an effect at one fixed font size and returns it as polygons in 64ths of a
 * pixel. The text is cut, split into lines and put into visual order, then each line becomes
 * glyphs with advances, and buildOutline aligns the lines against the widest one. Accents and
 * vowel signs take no room of their own but hang on the letter before them. A last pass moves
 * everything to the origin and measures it, which is the size the caller scales by.
 */
#include "engine/shape/text_effect/text_outline.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <string>

#include "engine/common/text/characters.h"
#include "engine/common/text/scripts.h"
#include "engine/common/text/utf8.h"
#include "engine/image/font/bidi_text.h"
#include "engine/image/font/letter_marks.h"
#include "engine/image/font/text_measure.h"
#include "engine/shape/geometry/shape_item.h"

namespace kx {

namespace {

// The outline is fitted to its shape afterwards, so one size serves all.
constexpr int32_t kFontPixels = 200;
constexpr double kUnitsPerPixel = 64;
// 200 * 64 / 16 = 800 units, a sixteenth of the font size. Longer edges are split, since a warp
// can bend a line only at its points.
constexpr double kLongestEdge = kFontPixels * kUnitsPerPixel / 16;
// What a file can make of one shape stays bounded.
constexpr size_t kMostCharacters = 2000;
constexpr size_t kMostSmoothCharacters = 500;

using Contour = std::vector<OutlinePoint>;

// In the order in which they are seen.
std::vector<std::u16string> prepareText(std::u16string_view text) {
    std::vector<std::u16string> lines;
    // Without a null character, find returns the largest size_t, and the limit applies. The limit
    // counts UTF-16 units, not whole characters.
    text = text.substr(0, std::min(text.find(u'\0'), kMostCharacters));
    for (const std::u16string_view line : LinesOfEffect(text)) {
        lines.push_back(ContainsHebrewArabic(line) ? ReorderText(line, true).text : std::u16string(line));
        std::ranges::replace(lines.back(), kNoBreakSpace, u' ');
    }
    return lines;
}

// A quadratic curve from the contour's last point; a straight edge has its control point in the middle.
void AddCurve(Contour& contour, OutlinePoint control, OutlinePoint end, int leastSteps) {
    // A copy, because the loop appends to the contour, which changes its last point and can move
    // its storage.
    const OutlinePoint start = contour.back();
    const double length = std::hypot(end.x - start.x, end.y - start.y);
    // Counts by the straight distance between the ends: 2000 units give ceil(2.5) = 3 steps, which
    // a curve raises to its minimum of 6. With a distance and a minimum of 0 there are no steps,
    // and no point is added.
    const int steps = std::max(static_cast<int>(std::ceil(length / kLongestEdge)), leastSteps);
    for (int step = 1; step <= steps; ++step) {
        const double t = static_cast<double>(step) / steps, s = 1 - t;
        contour.push_back({s * s * start.x + 2 * s * t * control.x + t * t * end.x,
                           s * s * start.y + 2 * s * t * control.y + t * t * end.y});
    }
}

// The end is taken by value, since callers pass a point of the same contour and appending can move
// it. With the control point in the middle, the steps are evenly spaced.
void AddEdge(Contour& contour, OutlinePoint end) {
    AddCurve(contour, {(contour.back().x + end.x) / 2, (contour.back().y + end.y) / 2}, end, 0);
}

// The letters of a long text are so small that the ends of their curves and edges will do.
void AddCorners(TextOutline& outline, const GlyphOutline& glyph, OutlinePoint origin) {
    for (size_t i = 0; i < glyph.points.size(); ++i) {
        // The flag for the end of a figure is masked off to leave the plain kind; the polygon is
        // closed later by recordPath, without an extra point here.
        const uint8_t kind = glyph.kinds[i] & ~GlyphOutline::kFigureEnd;
        if (kind == GlyphOutline::kFigureStart || i == 0)
            outline.contours.emplace_back();
        else if (kind == GlyphOutline::kCurvePoint && i + 2 < glyph.points.size())
            i += 2;
        outline.contours.back().push_back({origin.x + glyph.points[i].x, origin.y + glyph.points[i].y});
    }
}

void FlattenOutline(TextOutline& outline, const GlyphOutline& glyph, OutlinePoint origin) {
    constexpr int kCurveSteps = 6;

    const auto at = [&](size_t i) {
        return OutlinePoint{origin.x + glyph.points[i].x, origin.y + glyph.points[i].y};
    };
    // Contours from this index on belong to this glyph. Its first point opens one whatever its
    // kind, so that no edge runs on from the glyph before.
    const size_t first = outline.contours.size();
    for (size_t i = 0; i < glyph.points.size(); ++i) {
        const uint8_t kind = glyph.kinds[i] & ~GlyphOutline::kFigureEnd;
        if (kind == GlyphOutline::kFigureStart || outline.contours.size() == first) {
            outline.contours.push_back({at(i)});
        } else if (kind == GlyphOutline::kCurvePoint && i + 2 < glyph.points.size()) {
            // A curve takes three entries, the last being its end, so the index skips the other
            // two. With fewer than three left, the point is joined by an edge instead.
            AddCurve(outline.contours.back(), at(i + 1), at(i + 2), kCurveSteps);
            i += 2;
        } else {
            AddEdge(outline.contours.back(), at(i));
        }
    }
    // The closing edge is split like the others, so that it can bend too. A contour that already
    // ends where it began gains no point.
    for (Contour& contour : std::span(outline.contours).subspan(first)) AddEdge(contour, contour.front());
}

struct LineGlyph {
    GlyphOutline outline;
    std::optional<VxPoint> onLetter;  // of an accent or vowel sign: the pixels from the origin of its letter
};

// The width is in 64ths of a pixel. Neither it nor the letter count includes marks placed on a
// letter, so these do not affect alignment or stretching.
struct GlyphLine {
    std::vector<LineGlyph> glyphs;
    double width = 0;
    int32_t letterCount = 0;
};

std::vector<GlyphLine> layoutLines(const TextEffectRecord& effect) {
    CTextMeasure font;
    font.setFaceName(effect.faceName);
    font.setFont(kFontPixels, effect.isBold(), false, false, effect.isItalic());
    std::vector<GlyphLine> lines;
    LetterMarks marks(font);
    for (const std::u16string& text : prepareText(effect.text)) {
        // An empty text still gets a line, which keeps a blank line's height between two others.
        GlyphLine& line = lines.emplace_back();
        marks.start(0);
        for (std::u16string_view rest = text; !rest.empty();) {
            const char32_t character = TakeCharacter(rest);
            if (IsInvisible(character)) continue;
            LineGlyph& glyph = line.glyphs.emplace_back(font.getGlyphOutline(character));
            // A mark with no letter to sit on falls through and is laid out as a letter, with its
            // own advance.
            if (IsLetterMark(character) && marks.hasLetter()) {
                glyph.onLetter = marks.place(character, rest.empty() ? 0 : rest.front());
                continue;
            }
            marks.start(character);
            glyph.outline.advance = static_cast<int32_t>(font.getCharAdvance(character) * kUnitsPerPixel);
            line.width += glyph.outline.advance;
            ++line.letterCount;
        }
    }
    return lines;
}

}  // namespace

// Without any points the limits stay crossed, the size comes out negative, and the result is
// false. The points are moved even when the result is false.
bool TextOutline::normalise() {
    constexpr double kFar = std::numeric_limits<double>::max();
    OutlinePoint least{kFar, kFar}, most{-kFar, -kFar};
    for (const Contour& contour : contours) {
        for (const auto& [x, y] : contour) {
            least = {std::min(least.x, x), std::min(least.y, y)};
            most = {std::max(most.x, x), std::max(most.y, y)};
        }
    }
    for (Contour& contour : contours) {
        for (OutlinePoint& point : contour) point = {point.x - least.x, point.y - least.y};
    }
    size = {most.x - least.x, most.y - least.y};
    return size.x >= 2 && size.y >= 2;
}

std::vector<std::u16string_view> LinesOfEffect(std::u16string_view text) {
    std::vector<std::u16string_view> lines;
    while (!text.empty()) {
        lines.push_back(text.substr(0, text.find_first_of(u"\r\n\v")));
        text.remove_prefix(lines.back().size());
        // A carriage return with a line feed counts as one break, and at the end of the text
        // nothing is left to remove. A break at the very end adds no empty line, while two line
        // feeds in a row enclose one. The views point into the caller's text.
        text.remove_prefix(text.starts_with(u"\r\n") ? 2 : std::min<size_t>(text.size(), 1));
    }
    return lines;
}

TextOutline buildOutline(const TextEffectRecord& effect) {
    const std::vector<GlyphLine> lines = layoutLines(effect);
    double blockWidth = 0;
    for (const GlyphLine& line : lines) blockWidth = std::max(blockWidth, line.width);

    const auto alignment = static_cast<EffectAlignment>(effect.alignment);
    // Judged by the full text, before it is cut to the character limit.
    const auto addGlyph = effect.text.size() > kMostSmoothCharacters ? AddCorners : FlattenOutline;
    TextOutline outline;
    double y = 0;
    for (const GlyphLine& line : lines) {
        const double room = blockWidth - line.width;
        const bool stretches = alignment == EffectAlignment::stretch && line.letterCount > 1;
        // The room is shared among the gaps between letters: 3000 spare units and 4 letters give
        // 1000 each. A single letter has no gap to divide by, so it is centred instead.
        const double gap = stretches ? room / (line.letterCount - 1) : 0;
        double x = stretches || alignment == EffectAlignment::left ? 0
                   : alignment == EffectAlignment::right           ? room
                                                                   : room / 2;
        // Keeps the origin of the latest letter, because x has already moved past it when its
        // marks arrive.
        double letter = x;
        for (const auto& [glyph, onLetter] : line.glyphs) {
            if (onLetter) {
                addGlyph(outline, glyph,
                         {letter + onLetter->x * kUnitsPerPixel, y + onLetter->y * kUnitsPerPixel});
                continue;
            }
            addGlyph(outline, glyph, {x, y});
            letter = x;
            x += glyph.advance + gap;
        }
        // Lines are one font size apart, 200 * 64 = 12800 units, whatever their glyphs measure.
        y += kFontPixels * kUnitsPerPixel;
    }
    // Empty contours are the sign of failure that setup looks for.
    if (!outline.normalise()) outline.contours.clear();
    return outline;
}

}  // namespace kx
