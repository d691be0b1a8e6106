// The structure of a page's text: characters in words, words in lines, lines in blocks, and the pictures and
// rules between them. The records point to the display items that they were made from, which must outlive
// them.
//
// Everything is in base units. A `box` is in page coordinates. An `extent` is the same rectangle in line
// coordinates: x grows in the writing direction and y towards the next line, so that the same rules work for
// horizontal, rotated and vertical text.
#pragma once

#include <deque>
#include <list>
#include <optional>
#include <utility>
#include <vector>

#include "engine/common/text/characters.h"
#include "engine/common/text/scripts.h"
#include "engine/pdf4/items/text_run.h"
#include "engine/pdf4/text/box.h"

namespace kx::pdf {

// Never a space.
struct PdfTextChar {
    Box extent;
    Box box;
    Box reflowBox;  // in the pixels of the last reflow
    const PdfTextRunItem* run = nullptr;
    const RunGlyph* glyph = nullptr;
    int32_t index = -1;     // in the page text; -1 for a glyph without a known character
    char32_t composed = 0;  // with the accent that is drawn over it; 0 without one
    bool isAccent = false;  // of the next letter, and no character by itself
    bool startsUnderline = false;
    bool endsUnderline = false;
    bool isHiddenInReflow = false;  // a hyphen at the end of a line

    char32_t unicode() const { return composed != 0 ? composed : glyph->unicode; }
};

struct PdfTextWord {
    Box extent;
    int32_t size = 0;           // of its font
    bool followsSpace = false;  // not only a gap
    std::vector<PdfTextChar> chars;
};

struct PdfTextLine {
    Box extent;
    int32_t sequence = 0;  // lines, rules and pictures are numbered as the page draws them
    int32_t baseline = 0;  // a y of the extent
    int32_t size = 0;
    int32_t direction = 0;  // as in PdfFontBinding
    bool isVertical = false;
    bool isInTable = false;
    bool isEndKept = false;  // ended on purpose, and not because the next word had no room
    bool dividesWord = false;  // its last sign is a hyphen that the word has only here
    std::vector<PdfTextWord> words;
    // Its neighbours in a paragraph.
    PdfTextLine* before = nullptr;
    PdfTextLine* after = nullptr;

    Box box() const;
    // Whether most of its letters are Hebrew or Arabic.
    bool readsRightToLeft() const;
    const PdfTextChar& firstChar() const { return words.front().chars.front(); }
};

// Converts line coordinates to page coordinates.
CanvasMatrix LineToPage(int32_t direction);

struct PdfImageRef {
    Box box;
    int32_t sequence = 0;
    const PdfDisplayItem* item = nullptr;
};

// One or more paths: thin ones that continue each other form one rule.
struct PdfRule {
    enum class Shape : uint8_t { area, horizontal, vertical };

    Box box;
    int32_t sequence = 0;
    Shape shape = Shape::area;
    bool isInTable = false;
    std::vector<const PdfDisplayItem*> items;
};

// What the page paints behind its text.
struct PdfGround {
    Box box;
    int32_t sequence = 0;
    std::optional<uint32_t> colour;  // with its opacity; empty for a picture, gradient or pattern
};

struct PdfTextBlock {
    enum class Kind : uint8_t { text = 1, image = 2, table = 3 };

    Kind kind = Kind::text;
    Box box;
    int32_t sequence = 0;
    std::optional<uint32_t> background;
    bool isUnderPicture = false;  // white text that a picture hides: that of a scan
    std::vector<PdfTextLine*> lines;
    std::vector<const PdfRule*> rules;  // of a table
    const PdfImageRef* image = nullptr;
    Box reflowBox;

    bool isVertical() const { return kind == Kind::text && lines.front()->isVertical; }
};

struct PageContent {
    int32_t width = 0;
    std::list<PdfTextLine> lines;
    std::deque<PdfRule> rules;
    std::deque<PdfImageRef> images;
    std::vector<PdfGround> grounds;
    std::vector<PdfTextBlock> blocks;  // in reading order
};

// ---- Classes of characters

constexpr bool isCjk(char32_t c) { return c >= 0x3040 && c < 0xFB00; }
// Words of these have no space between them.
constexpr bool IsIdeograph(char32_t c) { return isCjk(c) && !IsHangul(c); }
constexpr bool IsHyphen(char32_t c) { return c == '-' || c == U'\u00AD' || c == U'\u2010'; }
constexpr bool IsRightToLeft(char32_t c) { return IsHebrewOrArabic(c) || IsHebrewOrArabicForm(c); }
// Whether the character is part of a word, for selecting and finding whole words.
bool IsWordCharacter(char32_t c);

}  // namespace kx::pdf
