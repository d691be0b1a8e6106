// The values of CSS declarations, for the properties that a word processor can show. Other properties, and
// invalid values, are ignored.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/html/css/border_box.h"
#include "engine/html/css/lengths.h"

namespace kx::html {

// "separate" stands for flex, grid and the like, whose children are apart even without blanks between them.
enum class Display : uint8_t { none, block, inText, inlineBlock, separate, other };
// What happens to the blanks and line ends of a text. With "keepsLines" only line ends stay.
enum class WhiteSpace : uint8_t { collapses, keepsLines, stays };
// Below the floating frames of which sides something begins.
enum ClearedSides : uint8_t { kClearsNone = 0, kClearsLeft = 1, kClearsRight = 2, kClearsBoth = 3 };
enum class Position : uint8_t { inFlow, relative, absolute };

// The value of the CSS property or of the attribute of BR.
std::optional<ClearedSides> ParseClear(std::string_view text);

// A property that was not declared has no value.
struct CssComputedValues {
    using Length = std::optional<CssLength>;

    // ---- Characters
    std::optional<std::string> fontFamily;  // the first of its list
    std::optional<bool> isMonospace;        // whether that is "monospace" alone
    Length fontSize;
    std::optional<bool> bold;
    std::optional<bool> italic;
    std::optional<bool> underline;
    std::optional<bool> strikeThrough;
    std::optional<uint32_t> color;       // kNoColor for that of the text around the element
    std::optional<uint32_t> background;  // not declared: what the following give
    // Those that are declared. kNoColor overrides that of another rule.
    std::optional<TranslucentColor> backgroundColor;
    std::optional<TranslucentColor> gradient;  // its first colour, in front of the other one
    std::optional<bool> isGradientThin;        // unless it is repeated downwards, it only draws a line then
    std::optional<bool> isGradientRepeated;
    std::optional<bool> clipsToText;  // the background colours the letters only
    std::optional<bool> upperCase;
    std::optional<uint16_t> script;  // kSubscript, kSuperscript, or 0
    Length letterSpacing;

    // ---- Paragraphs
    std::optional<ParaAlign> textAlign;
    std::optional<bool> rightToLeft;
    Length textIndent;
    Length lineHeight;
    Length wordSpacing;
    std::optional<WhiteSpace> whiteSpace;
    std::optional<std::string> listMarker;  // "none", "square", "lower-roman" and so on, or a text in quotes
    // Of a text before or after an element, or of the numbers in it: as the page has them.
    std::optional<std::string> content, counterReset, counterIncrement;
    std::optional<std::string> markerBeforeItem;  // the one most similar to what "::before" writes there

    // ---- Boxes
    std::optional<Display> display;
    std::optional<bool> invisible;
    std::optional<bool> isClippedAway;  // nothing of it is left
    std::optional<bool> isTransparent;
    std::optional<bool> isAnimated;  // so that it may become visible
    std::optional<bool> clipsOverflow;
    std::optional<ParaAlign> floatSide;  // left or right; justify for none
    std::optional<ClearedSides> clear;
    std::optional<bool> beginsPage;
    std::optional<bool> endsPage;
    std::optional<Position> position;
    Length left;
    Length top;
    Length width;  // like the height, automatic to override a width attribute
    Length minWidth;
    Length maxWidth;
    Length height;
    Length maxHeight;
    std::optional<int32_t> zIndex;
    std::optional<int32_t> rotation;  // clockwise, before the box is mirrored
    std::optional<bool> flipH;
    std::optional<bool> flipV;
    std::optional<bool> behindText;
    std::optional<int32_t> textAnchor;  // a TextAnchor
    std::array<Length, 4> margin;       // by Side
    std::array<Length, 4> padding;
    CssBorderBox borders;

    // "name: value; name: value". A later declaration overrides an earlier one. With `isImportant`, only
    // those count that are "!important", or only the others.
    void parseDeclarations(std::string_view text, std::optional<bool> isImportant = std::nullopt);
    // Overrides the properties that the other one declares.
    void merge(const CssComputedValues& other);
    // The colour that the element's background has on another one.
    std::optional<uint32_t> backgroundOn(uint32_t behind) const;
    // After all rules: what depends on several of them. `rootFontSize` is the size that "rem" refers to.
    void finish(int32_t rootFontSize);
    // Also for a text that only programs that read aloud shall find.
    bool isHidden() const;

private:
    void resolveRootFontSizes(int32_t twips);
};

}  // namespace kx::html
