// Paints one composed line in three passes: the backgrounds (line_backgrounds.cpp), the characters
// (line_text.cpp), and the decorations over them (line_decorations.cpp).
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/xwp/compose/wrap_segments.h"
#include "engine/xwp/draw/text_canvas.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/para_attr.h"

namespace kx {

class LinePainter {
public:
    LinePainter(TextCanvas& canvas, const CLine& line);

    void paintLineBackgrounds();
    void paintLineText();
    void paintLineDecorations();
    // The box around the edited field.
    void paintFieldBoxes();

private:
    // The final attributes of a character, with regard to links, fields, notes and reversed colours.
    struct GlyphLook {
        GlyphFont font;
        uint32_t color = 0;
        int32_t size = 0;      // twips, as it is drawn
        int32_t baseline = 0;  // across the lines

        friend bool operator==(const GlyphLook&, const GlyphLook&) = default;
    };
    // A run of characters with equal attributes, which is drawn at once.
    struct GlyphRun {
        GlyphLook look;
        int32_t start = 0;
        size_t lastLetter = 0;  // the index of its last unit
        int32_t lastPixel = 0;  // where it is
        std::u16string text;
        std::vector<uint16_t> advances;
    };

    const CTextChar& cellAt(int32_t index) const { return *m_line.getChar(index); }
    const CCharAttr& attrAt(int32_t index) const;
    // Automatic links are only marked on the screen.
    bool isAutoLink(int32_t index) const {
        return m_canvas.drawing.aids.guides && m_line.m_pLinks && m_line.m_pLinks->contains(index);
    }
    int32_t count() const { return m_line.getCharCount(); }
    // The visual extent of a character along the line, without the room of frames.
    WrapSegment spanOf(int32_t index);
    VxRect bandOf(const WrapSegment& span) const { return {span.start, m_top, span.end, m_bottom}; }
    GlyphLook prepareGlyph(int32_t index, int32_t code) const;
    int32_t getRaise(const CCharAttr& attr) const;

    // Calls `paint` for each stretch of neighbouring characters that `keyOf` gives the same key.
    template <typename KeyOf, typename Paint>
    void forEachStretch(KeyOf keyOf, Paint paint);

    void paintHighlights();
    uint32_t backgroundOf(int32_t index) const;

    void paintCell(int32_t index);
    void drawInlineFrame(CFrame& frame);
    void drawTextChar(int32_t index, int32_t code);
    void paintTabLeader(int32_t index);
    void drawFieldChar(int32_t index);
    bool paintShapeBullet(int32_t index);
    void drawVerticalChar(int32_t index, char32_t code, const GlyphLook& look, int32_t angle);
    void drawBreakMark(int32_t index);
    void addToRun(char32_t code, int32_t position, const GlyphLook& look);
    void drawLetterRun();

    TextCanvas& m_canvas;
    const CLine& m_line;
    int32_t m_baseline;  // in the middle of the line's spacing
    int32_t m_top;
    int32_t m_bottom;
    VertAlign m_align = VertAlign::baseline;  // of small characters beside large ones
    CharMetrics::Reach m_reach;               // of the line; only known if its characters are aligned
    std::vector<WrapSegment> m_spans;         // of each character; made when first needed
    std::vector<const TextHighlight*> m_highlights;
    GlyphRun m_run;
};

template <typename KeyOf, typename Paint>
void LinePainter::forEachStretch(KeyOf keyOf, Paint paint) {
    decltype(keyOf(0)) key;
    WrapSegment stretch;
    for (int32_t index = 0; index < count(); ++index) {
        const auto next = keyOf(index);
        const WrapSegment span = next ? spanOf(index) : WrapSegment();
        if (next && next == key && span.start <= stretch.end && span.end >= stretch.start) {
            stretch = {std::min(stretch.start, span.start), std::max(stretch.end, span.end)};
            continue;
        }
        if (key && stretch.width() > 0) paint(*key, stretch);
        key = next;
        stretch = span;
    }
    if (key && stretch.width() > 0) paint(*key, stretch);
}

}  // namespace kx
