// The format of a paragraph, and its list, frame and table ([MS-DOC] 2.6.2). Lengths are twips.
#pragma once

#include <algorithm>
#include <array>
#include <vector>

#include "engine/office/doc/records/borders.h"
#include "engine/office/doc/records/modifiers.h"
#include "engine/office/doc/records/prop_rmark.h"

namespace kx::doc {

// Left means the start of the text.
enum Justification : uint8_t {
    jcLeft,
    jcCenter,
    jcRight,
    jcBoth,
    jcDistribute,
    jcMediumKashida,
    jcHighKashida = 7,
    jcLowKashida,
    jcThaiDistribute
};

struct TabDescriptor {
    int16_t position = 0;
    uint8_t jc = 0;
    uint8_t leader = 0;

    friend bool operator==(const TabDescriptor&, const TabDescriptor&) = default;
};

// The position of a framed paragraph or a floating table.
struct AbsolutePosition {
    enum HorizontalBase : uint8_t { ofColumn, ofSideMargin, ofPageSide };
    enum VerticalBase : uint8_t { ofTopMargin, ofPageTop, ofParagraph };
    static constexpr uint8_t kNoBase = 3;

    uint8_t pcHorz = kNoBase;
    uint8_t pcVert = kNoBase;
    // One more than an offset, or 0 and small multiples of -4 for an alignment.
    int16_t dxaAbs = 0;
    int16_t dyaAbs = 0;

    void setBases(uint8_t positionCode);
    uint8_t positionCode() const { return static_cast<uint8_t>(pcHorz << 6 | pcVert << 4); }
    friend bool operator==(const AbsolutePosition&, const AbsolutePosition&) = default;
};

struct ParagraphFrame : AbsolutePosition {
    static constexpr uint16_t kMinimumHeight = 0x8000;  // in sprmPWHeightAbs

    int16_t dxaWidth = 0;
    uint16_t dyaHeight = 0;
    bool fMinHeight = false;
    int16_t dxaFromText = 0;
    int16_t dyaFromText = 0;
    uint8_t wr = 0;
    uint8_t fdct = 0;  // 1 for a drop cap, 2 for one in the margin

    // Whether the paragraph is in a frame: the default bases alone do not count.
    bool isGiven() const;
};

struct Pap {
    uint16_t istd = 0;
    uint8_t jc = jcLeft;
    bool isJcPhysical = false;  // left means left also for right-to-left text
    bool fKeep = false;
    bool fKeepFollow = false;
    bool fPageBreakBefore = false;
    bool fWidowControl = true;
    bool fWordWrap = true;
    bool fUsePgsuSettings = true;  // it snaps to the grid of its section
    bool fBiDi = false;
    uint16_t wAlignFont = 4;

    int16_t dxaLeft = 0;
    int16_t dxaRight = 0;
    int16_t dxaLeft1 = 0;
    int16_t dyaLine = 240;  // negative if it is exact
    bool fMultLinespace = true;
    uint16_t dyaBefore = 0;
    uint16_t dyaAfter = 0;
    bool fDyaBeforeAuto = false;
    bool fDyaAfterAuto = false;
    bool fContextualSpacing = false;  // no spacing between paragraphs of the same style
    std::vector<TabDescriptor> tabs;  // by position
    // Behind the four sides: the line to the next paragraph of the same box.
    static constexpr size_t kBetween = kSideCount;
    std::array<BorderRecord, kSideCount + 1> borders;
    ShadingRecord shading;

    uint16_t ilfo = 0;  // its list, from 1
    uint8_t ilvl = 0;
    bool keepsIndents = false;  // those that it had before its list's
    ParagraphFrame frame;
    PropRMark propRMark;

    bool fInTable = false;
    int32_t itap = 1;
    bool fTtp = false;  // it ends a row; the next two are for tables in tables
    bool fInnerTtp = false;
    bool fInnerTableCell = false;

    // How many tables it is nested in.
    int32_t tableDepth() const { return fInTable ? std::max(itap, 1) : 0; }
};

// Ignores unknown modifiers.
void decodeParagraphSprm(Pap& pap, Sprm sprm);

}  // namespace kx::doc
