// The text of a slide's shape. All inherited values are resolved.
//
// Lengths are twips, colours 0x00BBGGRR.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "engine/image/bitmap/image_source.h"

namespace kx {
struct DateTime;
}

namespace kx::ppt {

constexpr char16_t kLineBreak = u'\v';  // within a paragraph

struct TextRunFormat {
    std::u16string faceName = u"Arial";
    // For the characters of these scripts, and for U+F000 to U+F0FF. Empty: as `faceName`.
    std::u16string eastAsianFace;
    std::u16string complexFace;
    std::u16string symbolFace;
    int32_t size = 360;
    int32_t ownSize = 0;  // that in the file, if the text is shown smaller (xwp/text/text_scale.h)
    uint32_t color = 0;
    std::optional<uint32_t> highlight;  // the colour behind the characters
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strikeThrough = false;
    bool shadow = false;
    bool emboss = false;
    bool isHollow = false;  // only the outlines of the letters are seen, in `color`
    bool allCaps = false;
    bool smallCaps = false;     // small letters are shown as smaller capitals
    int32_t letterSpacing = 0;  // after each character
    int32_t baseline = 0;       // percent of the size: above 0 superscript, below subscript

    const std::u16string& faceOf(char16_t character) const;
    int32_t sizeOf(char16_t character) const;
    // A colour that contrasts with the text and with its background; kNoColor if the background is unknown.
    uint32_t shadowColour(uint32_t background) const;

    friend bool operator==(const TextRunFormat&, const TextRunFormat&) = default;
};

enum class TextField : uint8_t { none, date, footer, slideNumber };

struct TextRun {
    std::u16string text;  // may hold tabs and kLineBreak, never the paragraph's end
    TextRunFormat format;
    std::u16string link;  // target of its hyperlink; empty for none
    // `text` is the field's value. For a slide number on a master or layout, it is replaced for each slide.
    TextField field = TextField::none;
};

struct BulletChar {
    char16_t character = u'\u2022';  // in a symbol font with or without U+F000
};

struct BulletNumber {
    enum class Digits : uint8_t {
        arabic,
        upperRoman,
        lowerRoman,
        upperLetter,
        lowerLetter,
        circled,
        ideographic
    };
    enum class Punctuation : uint8_t { period, parenthesis, parentheses, none };

    Digits digits = Digits::arabic;
    Punctuation punctuation = Punctuation::period;
    int32_t start = 1;  // of its list; see NumberParagraphs

    friend bool operator==(const BulletNumber&, const BulletNumber&) = default;
};

// Members that are not set are taken from the paragraph's first run.
struct Bullet {
    std::variant<BulletChar, BulletNumber> sign;
    SharedBytes picture;  // a picture file, shown instead of the sign
    std::u16string faceName;
    std::optional<uint32_t> color;
    int32_t sizePercent = 100;
};

struct TextSpacing {
    enum class Unit : uint8_t { percent, twips };  // percent of a line, which is 1.2 times its largest size
    Unit unit = Unit::percent;
    int32_t value = 0;

    int32_t twips(int32_t largestSize) const;
};

struct TabStop {
    enum class Kind : uint8_t { left, centre, right, decimal };
    int32_t position = 0;  // from the left inset
    Kind kind = Kind::left;

    friend bool operator==(const TabStop&, const TabStop&) = default;
};

enum class TextAlignment : uint8_t { left, centre, right, justified, distributed };
// How characters of different sizes are aligned in their line, in the order of [MS-PPT] 2.13.31.
enum class FontAlignment : uint8_t { baseline, top, centre, bottom };

struct TextParagraph {
    // An empty paragraph has one empty run, which determines its height, and its bullet is not shown. There is
    // one behind a link at the end, too, with the look of what is written there.
    std::vector<TextRun> runs;

    int32_t level = 0;  // in the outline, 0 to 8
    TextAlignment alignment = TextAlignment::left;
    FontAlignment fontAlignment = FontAlignment::baseline;
    bool isRightToLeft = false;
    // These are measured from the left inset: the start of the bullet or first line, and that of the other
    // lines.
    int32_t firstLineIndent = 0;
    int32_t textIndent = 0;
    int32_t endIndent = 0;  // from the other inset to the end of the lines
    TextSpacing lineSpacing{TextSpacing::Unit::percent, 100};
    TextSpacing spaceBefore;
    TextSpacing spaceAfter;
    int32_t defaultTab = 1440;
    std::vector<TabStop> tabs;
    std::optional<Bullet> bullet;
    bool breaksKoreanWords = false;  // between any two syllables, and not only at spaces

    bool isEmpty() const;
    std::u16string plainText() const;
    int32_t largestSize() const;
    // For a paragraph with a bullet and a run.
    TextRunFormat bulletFormat() const;
    std::u16string bulletText(int32_t number) const;
};

struct TextInsets {
    int32_t left = 144;
    int32_t top = 72;
    int32_t right = 144;
    int32_t bottom = 72;
};

struct ShapeTextFormat {
    enum class Anchor : uint8_t { top, middle, bottom };
    enum class Flow : uint8_t {
        horizontal,
        down,       // turned clockwise; lines follow each other to the left
        up,         // turned the other way
        eastAsian,  // as `down`, but ideographs are upright
        stacked,    // every character is upright, and lines follow each other to the right
        stackedFromRight,
    };
    // Only for editing: the sizes and the shape's box are already adjusted.
    enum class Autofit : uint8_t { none, shrinkText, growShape };

    std::vector<TextParagraph> paragraphs;
    TextInsets insets;  // from the text rectangle of the shape
    Anchor anchor = Anchor::top;
    bool isBlockCentred = false;  // the text as a whole, whatever the alignment of its lines
    bool wraps = true;
    Flow flow = Flow::horizontal;
    Autofit autofit = Autofit::none;
    // When FitTexts (ppt/display/text_fit.h) makes the text smaller, and the scale to which it has; 0 for a
    // text that it has left alone.
    enum class Fitting : uint8_t { none, ifBeyondSlide, always };
    Fitting fitting = Fitting::none;
    int32_t fittedScale = 0;
    int32_t rotation = 0;       // degrees clockwise, beside those of the shape
    bool staysUpright = false;  // however the shape is turned; ResolveGroups makes it a rotation
    int32_t columns = 1;        // 1 unless the flow is horizontal
    int32_t columnGap = 0;

    bool isEmpty() const;
    // A line feed between paragraphs.
    std::u16string plainText() const;
};

// The number of each paragraph, 0 for those without. A list continues after deeper levels and empty
// paragraphs.
std::vector<int32_t> NumberParagraphs(const ShapeTextFormat& text);
std::u16string FormatBulletNumber(const BulletNumber& scheme, int32_t number);
std::u16string FormatSlideNumber(int32_t number);
// What a field of today's date shows, in one of the formats of [MS-PPT] 2.9.50. A number beyond them means
// the last one.
std::u16string makeDateText(const DateTime& time, size_t format);

}  // namespace kx::ppt
