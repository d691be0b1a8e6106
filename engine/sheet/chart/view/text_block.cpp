/*
 * Breaks a label's text into measured lines once, in the constructor, and later draws those lines
 * turned about a given centre. The constructor trims the text, stacks it if asked, breaks it, and
 * calls shorten when there are too many lines; sizes and corners then come from the stored widths
 * without measuring again. Lines refer to the text by position, so the text may change only
 * together with them. Measuring and drawing leave the painter's font changed.
 */
#include "engine/sheet/chart/view/text_block.h"

#include "engine/common/text/utf8.h"
#include "engine/sheet/paint/painter.h"

namespace kx::chart {

namespace {

// No label has room for more, and the sum of the widths cannot overflow.
constexpr size_t kLongestText = 4096;

// A low surrogate gets no break before it, so a surrogate pair stays on one line. "AB" becomes
// "A\nB".
std::u16string OneCharacterToALine(std::u16string_view text) {
    std::u16string stacked;
    for (char16_t unit : text) {
        if (!stacked.empty() && !IsLowSurrogate(unit)) stacked += u'\n';
        stacked += sheet::IsTextBlank(unit) ? u' ' : unit;
    }
    return stacked;
}

}  // namespace

int32_t LineHeight(Painter& painter, const TextStyle& style) {
    painter.setFont(style.font);
    return std::max(painter.textMeasure().getLineHeight(), 1);
}

int32_t WidestWord(Painter& painter, const TextStyle& style, std::u16string_view text) {
    painter.setFont(style.font);
    text = text.substr(0, kLongestText);
    int32_t widest = 0;
    // Two separators in a row give an empty word, which does no harm. At the last word the search
    // finds nothing, and `end` becomes the text's size, which ends the loop.
    for (size_t start = 0; start < text.size();) {
        const size_t end = std::min(text.find_first_of(u" \t\r\n", start), text.size());
        widest = std::max(widest, painter.measureText(text.substr(start, end - start)));
        start = end + 1;
    }
    return widest;
}

TextBlock::TextBlock(Painter& painter, const TextStyle& style, std::u16string text, int32_t length,
                     int32_t maxLines)
    : m_style(style), m_text(std::move(text)), m_lineHeight(LineHeight(painter, style)) {
    // For a text of line breaks only, the search returns npos, and adding 1 wraps to 0, so the
    // text becomes empty.
    m_text.resize(std::min(m_text.find_last_not_of(u"\r\n") + 1, kLongestText));
    if (style.stacked) {
        m_text = OneCharacterToALine(m_text);
        // The length of a stacked text limits its height: 100 pixels at a line height of 15 allow
        // 6 lines, whatever the caller passed as `maxLines`.
        maxLines = length / m_lineHeight;
        length = kAnyLength;
    }
    // Measures with the font that LineHeight has set in the initialiser list.
    m_lines = sheet::breakLines(painter, m_text, length);
    if (lineCount() > std::max(maxLines, 1)) shorten(painter, length, std::max(maxLines, 1));
    for (const sheet::TextLine& line : m_lines) m_width = std::max(m_width, line.width);
}

// The last line has as much of the rest of its paragraph as fits together with the dots.
void TextBlock::shorten(Painter& painter, int32_t length, int32_t maxLines) {
    constexpr std::u16string_view kDots = u"...";

    m_lines.resize(maxLines);
    sheet::TextLine& last = m_lines.back();
    const std::u16string_view rest = std::u16string_view(m_text).substr(last.start);
    const size_t paragraph = std::min(rest.find_first_of(u"\r\n"), rest.size());
    const int32_t room = length - painter.measureText(kDots);
    // One character is kept even if it does not fit; an empty paragraph leaves only the dots. In a
    // stacked text the paragraph is a single character.
    size_t kept = std::min<size_t>(paragraph, 1);
    while (kept < paragraph && painter.measureText(rest.substr(0, kept + 1)) <= room) ++kept;
    m_text.resize(last.start + kept);
    m_text += kDots;
    last = {last.start, m_text.size(), painter.measureText(std::u16string_view(m_text).substr(last.start))};
}

// The y axis points down, so these signs turn counter-clockwise: at 90 degrees {10, 0} becomes {0,
// -10}.
Point TextBlock::turned(Point offset) const {
    const double sine = std::sin(Radians(degrees())), cosine = std::cos(Radians(degrees()));
    return {offset.x * cosine + offset.y * sine, offset.y * cosine - offset.x * sine};
}

Polygon TextBlock::corners(Point centre, int32_t margin) const {
    const double x = size().width / 2.0 + margin, y = size().height / 2.0 + margin;
    return {centre + turned({-x, -y}), centre + turned({x, -y}), centre + turned({x, y}),
            centre + turned({-x, y})};
}

Size TextBlock::extent() const {
    if (degrees() == 0) return size();
    const SheetRect box = BoundsOf(corners({}));
    return {box.width, box.height};
}

void TextBlock::draw(Painter& painter, Point centre) const {
    painter.setFont(m_style.font);
    painter.textColor = m_style.font.color;
    // A line is drawn from the top of its rectangle, with its baseline the font's size below, and turned
    // about the rectangle's centre.
    const int32_t toTop = m_lineHeight / 2 + painter.fontHeight() - painter.textMeasure().getAscent();
    for (int32_t i = 0; i < lineCount(); ++i) {
        // Three lines of 20 pixels have their middles at -20, 0 and 20 before turning.
        const Point middle = centre + turned({0, (i + 0.5) * m_lineHeight - size().height / 2.0});
        const SheetRect rect{RoundToInt(middle.x) - m_width / 2, RoundToInt(middle.y) - toTop, m_width,
                             2 * toTop};
        sheet::drawRotatedLines(painter, m_text, {&m_lines[i], 1}, rect, m_style.alignment, -degrees());
    }
}

}  // namespace kx::chart
