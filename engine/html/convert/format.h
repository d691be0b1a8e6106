// What an element hands down to its content: the look of characters and paragraphs, and the room that there
// is.
#pragma once

#include <string>
#include <unordered_map>

#include "engine/html/css/declarations.h"
#include "engine/html/parse/element.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/para_attr.h"

namespace kx {
class CFontTable;
}

namespace kx::html {

struct ListInProgress;
struct NestedTables;

struct Format {
    static constexpr int32_t kBaseFontSize = 240;
    static constexpr int32_t kParagraphGap = 270;

    CCharAttr look;
    CParaAttr paragraph;
    std::optional<ParaAlign> align;  // without one, text begins where its direction does
    int32_t colorDepth = 0;          // of the element that gave the text its colour
    int32_t depth = 0;
    int32_t width = 0;  // twips
    ListInProgress* list = nullptr;
    NestedTables* tablesOfCell = nullptr;  // null outside of cells

    // As a page begins.
    Format(const CCharAttr& defaultLook, int32_t pageWidth);

    int32_t fontSize() const { return look.size; }
    void setFontSize(int32_t twips);
    // From the left and from the right. Leaves room for the text.
    void indent(int32_t twips);
    void narrow(int32_t twips);
    // For the text of a frame within this one: no indents, borders or list.
    void enterFrame(int32_t frameWidth);
};

// The document's fonts by the names that a page gives them.
class FontNames {
public:
    explicit FontNames(CFontTable& table) : m_table(table) {}
    // The default font once a page has named more than any real one does.
    int32_t indexOf(std::string_view family);

private:
    CFontTable& m_table;
    std::unordered_map<std::string, int32_t> m_known;
};

// Whether it is on lines of its own.
bool IsBlock(const HtmlElement& element, const CssComputedValues& css);
// Turns the format of its parent into its own: by its tag, by its attributes, then by its CSS.
void resolveElementStyles(const HtmlElement& element, const CssComputedValues& css, FontNames& fonts,
                          Format& format);
// The border and background of a block lie around its padding, those of a DIV too.
void applyPadding(const CssComputedValues& css, Format& format);
// What the CSS of a piece of text says, within a paragraph.
void ApplyTextStyle(const CssComputedValues& css, FontNames& fonts, Format& format);
// The gap that a block wants above or below itself.
int32_t MarginOf(const HtmlElement& element, const CssComputedValues& css, const Format& format, Side side);

// Sizes 1 to 7; others count as the nearest.
int32_t htmlFontSizeToTwips(int32_t size);

}  // namespace kx::html
