// A text of a chart, broken into lines and measured; it is placed and turned by its centre.
#pragma once

#include <limits>
#include <string>

#include "engine/sheet/chart/view/geometry.h"
#include "engine/sheet/paint/text_box.h"
#include "engine/sheet/style/font.h"

namespace kx::chart {

struct TextStyle {
    sheet::xlsFont font;  // with the colour to draw in
    sheet::TextAlignX alignment = sheet::TextAlignX::centre;
    int32_t degrees = 0;   // counter-clockwise
    bool stacked = false;  // one character below the other
};

// These functions set the painter's font to that of the style.
int32_t LineHeight(Painter& painter, const TextStyle& style);
int32_t WidestWord(Painter& painter, const TextStyle& style, std::u16string_view text);

class TextBlock {
public:
    static constexpr int32_t kAnyLength = std::numeric_limits<int32_t>::max() / 4;

    // Lines are at most `length` long. A text that exceeds `maxLines` is cut, and ends in "...".
    TextBlock(Painter& painter, const TextStyle& style, std::u16string text, int32_t length = kAnyLength,
              int32_t maxLines = kAnyLength);

    const std::u16string& text() const { return m_text; }
    bool isEmpty() const { return m_lines.empty(); }
    int32_t lineCount() const { return static_cast<int32_t>(m_lines.size()); }
    int32_t degrees() const { return m_style.degrees; }
    // Before it is turned.
    Size size() const { return {m_width, lineCount() * m_lineHeight}; }
    // The size of the bounding box after rotation.
    Size extent() const;
    // The corners of the turned text, with a margin around it.
    Polygon corners(Point centre, int32_t margin = 0) const;

    void draw(Painter& painter, Point centre) const;

private:
    void shorten(Painter& painter, int32_t length, int32_t maxLines);
    Point turned(Point offset) const;

    TextStyle m_style;
    std::u16string m_text;
    std::vector<sheet::TextLine> m_lines;
    int32_t m_width = 0;
    int32_t m_lineHeight;
};

}  // namespace kx::chart
