// The format that the content of an element inherits: character and paragraph attributes, and the available
// width.
#pragma once

#include <string>
#include <unordered_map>

#include "engine/html/css/declarations.h"
#include "engine/html/parse/element.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/para_attr.h"

namespace kx {
class CFontTable;
}

namespace kx::html {

struct ListInProgress;
struct Margin;
struct NestedTables;

struct Format {
    static constexpr int32_t kBaseFontSize = 240;
    static constexpr int32_t kParagraphGap = 270;

    CCharAttr look;
    CParaAttr paragraph;
    std::optional<ParaAlign> align;  // without one, text is aligned to the start of its direction
    int32_t colorDepth = 0;          // of the element that set the text colour
    int32_t depth = 0;
    uint32_t backdrop = kWhite;  // the colour behind the text
    bool isOnPicture = false;    // that of the page
    WhiteSpace whiteSpace = WhiteSpace::collapses;
    bool hasNoSize = false;          // its text is not seen; fontSize() is still the last that was
    bool hasStatedSize = false;      // in units, by the page
    bool isMonospace = false;        // in the browser's own font for code
    bool resetsTables = true;        // to the usual size of text, as whole pages from before the standards
    bool separatesChildren = false;  // of the element itself; it is not inherited
    // Whether an absolute position counts from a box further down on the page: that of the element, and those
    // of its children.
    bool isPlacedInBox = false;
    bool placesChildren = false;
    const HtmlElement* box = nullptr;  // to which the border and background of the paragraphs belong
    int32_t width = 0;                 // twips
    int32_t boxWidth = 0;   // of the innermost box that states it, to which pictures refer in percent
    int32_t boxHeight = 0;  // of the innermost box; 0 when that grows with its content
    int32_t margin = 0;     // at the left of the text, for what the page has there
    ListInProgress* list = nullptr;
    NestedTables* tablesOfCell = nullptr;  // null outside of cells

    // The format at the start of a page.
    Format(const CCharAttr& defaultLook, int32_t pageWidth);

    int32_t fontSize() const { return look.size; }
    void setFontSize(int32_t twips);
    // The space between lines and paragraphs.
    void takeSpacing(const CParaAttr& other);
    // How much of a margin or padding at a side of a box counts. A wider one makes room for what stands
    // beside the text on a desktop, where an eighth is as wide.
    int32_t spaceBeside(int32_t twips) const;
    // Increase the left and the right indent, but leave room for the text.
    void indent(int32_t twips);
    void narrow(int32_t twips);
    // On the side where lines begin: the right one in Arabic and Hebrew.
    void indentStart(int32_t twips);
    // For the text of a frame within this one: no indents, borders or list.
    void enterFrame(int32_t frameWidth);

private:
    int32_t takeWidth(int32_t twips);
};

// Maps the font names of a page to the document's fonts.
class FontNames {
public:
    explicit FontNames(CFontTable& table) : m_table(table) {}
    // Returns the default font when a page has more font names than any real one.
    int32_t indexOf(std::string_view family);

private:
    CFontTable& m_table;
    std::unordered_map<std::string, int32_t> m_known;
};

// A text box that stands in a line is saved as a table of one cell with a size. Returns that cell, and null
// for any other element.
const HtmlElement* CellOfBoxInLine(const HtmlElement& table, const CssComputedValues& css);
// Whether CSS puts what is usually within a line on separate ones.
bool IsMadeBlock(const CssComputedValues& css);
// Whether the element is on separate lines.
bool IsBlock(const HtmlElement& element, const CssComputedValues& css);
// Changes the format of its parent to its own: by its tag, by its attributes, then by its CSS.
// Its background is resolved for what is behind it.
void resolveElementStyles(const HtmlElement& element, CssComputedValues& css, FontNames& fonts,
                          Format& format);
// The border and background of a block, including a DIV, are around its padding.
void applyPadding(const CssComputedValues& css, Format& format);
// What the CSS of a piece of text says, within a paragraph.
void ApplyTextStyle(const CssComputedValues& css, FontNames& fonts, Format& format);
// The margin above or below a block.
Margin MarginOf(const HtmlElement& element, const CssComputedValues& css, const Format& format, Side side);
// The padding above or below the content of a block, with its border. For a bottom border the layout makes
// room.
int32_t PaddingOf(const CssComputedValues& css, const Format& format, Side side);

// Sizes 1 to 7; others count as the nearest.
int32_t htmlFontSizeToTwips(int32_t size);

}  // namespace kx::html
