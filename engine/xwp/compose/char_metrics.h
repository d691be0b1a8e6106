// The widths and heights of a document's characters, in twips. Widths are proportional to the font size, so
// that lines break in the same way at every zoom.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <tuple>

#include "engine/image/font/text_measure.h"
#include "engine/xwp/model/char_attr.h"

namespace kx {

class CFrame;
class CLine;
class CPage;
class CWpDocument;

// The codes of characters with the sub-kind kPageNumberText. Any other shows the page's number in digits.
enum PageNumberCode : int32_t { kPageLowerRoman = 133, kPageUpperRoman = 134, kPageCount = 136 };

// The number that a page shows: its section's, else that of the document's page numbering.
int32_t getDisplayPageNumber(const CPage& page);
// "#" while master pages are edited.
std::u16string formatPageNumberField(const CWpDocument& document, const CPage* page, int32_t code);
// The text that is shown for a page number, a date, or the mark of a note. Empty for other characters.
std::u16string getGeneratedText(const CWpDocument& document, const CPage* page, const CTextChar& cell);

// Rounds widths that follow each other to twips, so that their sum stays right.
class WidthRounder {
public:
    int32_t round(double width);

private:
    double m_rest = 0;
};

// It caches fonts: use one object for many characters, but not while the font table changes.
class CharMetrics {
public:
    explicit CharMetrics(const CWpDocument& document) : m_document(document) {}

    // The width of a character, without letter spacing. Tabs, line ends and combining marks have no width.
    int32_t measureChar(const CCharAttr& attr, int32_t code);
    int32_t measureWideText(const CCharAttr& attr, std::u16string_view text);
    double measureExactly(const CCharAttr& attr, int32_t code);
    // The same with regard to the neighbours: a space beside East Asian text may be half as wide as the font
    // size, and the first half of a surrogate pair has the width of both.
    double measureExactly(const CCharAttr& attr, int32_t code, int32_t before, int32_t after);

    // How far a line reaches above and below its baseline for text with this attribute.
    struct Reach {
        double above = 0;
        double below = 0;
    };
    Reach getReach(const CCharAttr& attr);

    // Any cell: generated text, inline frames, and marks, which have none.
    int32_t getCharAdvance(const CPage* page, const CTextCharArray& cells, int32_t index, bool vertical);

private:
    using FontKey = std::tuple<int32_t, bool, bool>;  // font, bold, italic
    const CTextMeasure& fontOf(int32_t fontId, uint16_t effects);

    const CWpDocument& m_document;
    std::map<int32_t, Reach> m_reaches;  // of a font, for size 1
    std::map<FontKey, CTextMeasure> m_fonts;
    FontKey m_lastKey;
    const CTextMeasure* m_lastFont = nullptr;
};

// Of a superscript or subscript whose text has this size.
int32_t getScriptSize(const CWpDocument& document, int32_t size);

// Text in capitals, and what is typed among small capitals.
inline bool ShowsCapitals(const CCharAttr& attr) {
    return attr.allCaps || (attr.smallCaps && attr.size2 < attr.size);
}

// The size of an inline frame in the text: rotated, with its distances and its outline.
VxPoint GetInlineExtent(const CFrame& frame);

// 0 outside the line.
int32_t getCharAdvanceAt(const CWpDocument& document, const CLine& line, int32_t index);
int32_t getCharHeight(const CWpDocument& document, const CLine& line, int32_t index);

}  // namespace kx
