// The format of a paragraph: the record that all lines of a paragraph share, the document's pool of them, and
// the form with a mask that styles and formatting commands use. Lengths are twips.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "engine/xwp/model/attr_pool.h"
#include "engine/xwp/table/borders.h"

namespace kx {

class CLine;
class CWpDocument;

enum class ParaAlign : uint8_t {
    left = 0,
    right = 1,
    center = 2,
    justify = 3,
    justifyAll = 4,  // the last line too; so do 5 and 7
    distribute = 6,
};

enum class VertAlign : uint8_t { bottom = 0, automatic = 1, center = 2, top = 3, baseline = 4 };

enum class LineRule : uint8_t {
    add = 0,      // lineValue twips to the natural height
    percent = 1,  // of the natural height
    exact = 2,
    atLeast = 3,
};

enum class TabKind : uint8_t { left = 0, right = 1, center = 2, decimal = 3 };

enum ParaBorderSide : uint8_t {
    kBorderTop = 1,
    kBorderBottom = 2,
    kBorderLeft = 4,
    kBorderRight = 8,
    kBorderBetween = 16,  // the lines of the paragraph
    kBorderShadow = 32,
    kBorderBetweenParagraphs = 64,  // of one box
};

enum ParaMask : uint32_t {
    kMaskAlign = 0x1,
    kMaskSpaceWidth = 0x4,
    kMaskLineSpacing = 0x8,  // rule and value
    kMaskSpaceBefore = 0x10,
    kMaskFirstIndent = 0x20,
    kMaskLeftIndent = 0x40,
    kMaskRightIndent = 0x80,
    kMaskTabs = 0x100,
    kMaskVertAlign = 0x200,
    kMaskFarWordWrap = 0x400,
    kMaskLatinWordWrap = 0x800,
    kMaskSpaceAfter = 0x1000,
    kMaskDefaultTab = 0x2000,
    kMaskSpaceBetween = 0x4000,
    kMaskAllParaFields = 0x1FFFF,
    kMaskRightToLeft = 0x100000,
};

struct TabStop {
    int32_t tabPos = 0;     // from the paragraph's left edge
    int32_t tabLeader = 0;  // the character that fills the gap, 0 for none
    TabKind tabKind = TabKind::left;

    friend bool operator==(const TabStop&, const TabStop&) = default;
};

// Neighbouring paragraphs with equal borders, or equal shading, are drawn as one box.
struct ParaBorder {
    uint8_t borderSides = 0;  // ParaBorderSide; 0 is no border
    uint8_t borderStyle = 1;
    uint8_t borderStyle2 = 1;
    uint16_t borderShadow = 60;  // how far the shadow reaches
    int32_t borderWidth = 20;
    uint32_t borderColor = 0;
    uint32_t shadowColor = 0;
    // Between the text and each line.
    int32_t borderSpaceLeft = 0;
    int32_t borderSpaceTop = 0;
    int32_t borderSpaceRight = 0;
    int32_t borderSpaceBottom = 0;
    std::optional<CBorderLine> betweenLine;  // of kBorderBetweenParagraphs, when it is unlike the others

    CBorderLine line() const { return {borderColor, borderStyle, borderStyle2, borderWidth}; }
    CBorderLine lineBetweenParagraphs() const { return betweenLine.value_or(line()); }

    friend bool operator==(const ParaBorder&, const ParaBorder&) = default;
};

struct ParaShading {
    static constexpr uint32_t kNone = 0xFFFFFFFF;

    uint8_t shadePattern = 255;   // 255 for none
    uint32_t shadeColor = kNone;  // kNone: the paragraph is not shaded
    uint32_t shadeBackColor = 0xFFFFFF;

    friend bool operator==(const ParaShading&, const ParaShading&) = default;
};

// Line spacing as the file had it, for a writer that repeats it unchanged.
struct ImportedSpacing {
    bool present = false;
    uint8_t rule = 0;  // 1 at least, 2 exact, others automatic
    int32_t value = 0;
    // What it was read as: once these differ from the record's own, the user has changed them.
    LineRule lineRule = LineRule::add;
    double lineValue = 0;

    friend bool operator==(const ImportedSpacing&, const ImportedSpacing&) = default;
};

struct CParaAttr : ParaBorder, ParaShading {
    ParaAlign align = ParaAlign::left;
    VertAlign vertAlign = VertAlign::automatic;  // of characters within the line
    bool latinWordWrap = true;                   // Latin text breaks between words only
    bool farWordWrap = false;                    // ... all other text
    int32_t firstIndent = 0;                     // relative to leftIndent; negative hangs
    int32_t leftIndent = 0;
    int32_t rightIndent = 0;
    LineRule lineRule = LineRule::percent;
    double lineValue = 150;
    // What the paragraph has of its own: frame/paragraph_gap.h tells how much of it is seen at its place.
    int32_t spaceBefore = 0;
    int32_t spaceAfter = 0;
    bool dropsSpaceBetween = false;  // there is no space to neighbours of the same style
    bool automaticBefore = false;  // the space is as on web pages: there is none between the items of a list
    bool automaticAfter = false;
    int16_t spaceWidth = 0;     // extra width of spaces, percent of their advance
    std::vector<TabStop> tabs;  // in ascending order
    int32_t defaultTab = 800;   // distance of the stops after those; 0 for none
    bool snapToGrid = false;
    bool widowControl = false;
    bool keepWithNext = false;
    bool keepLinesTogether = false;
    bool pageBreakBefore = false;
    bool rightToLeft = false;
    ImportedSpacing importedSpacing;

    const ParaBorder& border() const { return *this; }
    const ParaShading& shading() const { return *this; }

    // Where a tab at x leads in a line that ends at `right`, and the kind of the stop there. indentStop is
    // the paragraph's own stop at its indent, 0 for none.
    int32_t nextTabStop(const CWpDocument& document, int32_t x, int32_t right, TabKind& kind,
                        int32_t indentStop) const;
    // The same without default stops; 0 when no stop follows.
    int32_t nextExplicitTabStop(int32_t x, int32_t right) const;
    int32_t getTabLeader(int32_t x) const;

    // What the line spacing adds below a line; the same with the room for the paragraph's lower border.
    int32_t getLineSpacingExtra(const CWpDocument& document, const CLine& line) const;
    int32_t getSpacingWithBorder(const CWpDocument& document, const CLine& line) const;

    // The user's two steps.
    void increaseLineSpacing();
    void decreaseLineSpacing();

    friend bool operator==(const CParaAttr&, const CParaAttr&) = default;
};

// The space on one side of a paragraph.
struct ParaSpace {
    int32_t CParaAttr::*length;
    bool CParaAttr::*isAutomatic;
};
inline constexpr ParaSpace kSpaceBefore{&CParaAttr::spaceBefore, &CParaAttr::automaticBefore};
inline constexpr ParaSpace kSpaceAfter{&CParaAttr::spaceAfter, &CParaAttr::automaticAfter};

size_t HashAttr(const CParaAttr& attr);

class CParaAttrPool : public AttrPool<CParaAttr> {
    using AttrPool::AttrPool;
};

struct CParaFormat {
    CParaAttr attr;
    uint32_t mask = 0;  // ParaMask

    // Takes the fields of another format that the mask names; the own mask stays.
    void applyMasked(const CParaFormat& source, uint32_t fields);
    friend bool operator==(const CParaFormat&, const CParaFormat&) = default;
};

}  // namespace kx
