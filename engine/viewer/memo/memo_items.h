// The simple items of a page: pictures, boxes, lines, links and markers. Sizes are twips, links are indexes
// in MemoObject::m_Strings, styles in MemoObject::m_LineStyles; -1 and 0xFFFF mean none.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/viewer/memo/memo_text.h"

namespace kx {

class MemoPicture : public MemoElementOf<MemoKind::picture> {
public:
    int16_t m_nPicture = -1;  // in MemoPage::m_Pictures
    int16_t m_nLink = -1;
    bool m_bFlipHorizontal = false;
    bool m_bFlipVertical = false;

protected:
    void exchange(MemoFields& fields) override;
};

class MemoPictureRef : public MemoElementOf<MemoKind::pictureRef, MemoPicture> {
protected:
    void exchange(MemoFields& fields) override;
};

class MemoPictureEx : public MemoElementOf<MemoKind::pictureEx, MemoPicture> {
public:
    uint16_t m_nValueA = 0;
    uint16_t m_nValueB = 0;

protected:
    void exchange(MemoFields& fields) override;
};

// A line, rectangle or ellipse.
class MemoStyledBox : public MemoElementOf<MemoKind::styledBox> {
public:
    static constexpr uint8_t kRectangle = 1;
    static constexpr uint8_t kEllipse = 3;  // as is every other number
    static constexpr uint8_t kLine = 20;

    uint16_t m_nStyle = 0;
    uint8_t m_nShape = kRectangle;
    uint16_t m_nLink = 0xFFFF;
    uint8_t m_nOpacity = 255;

protected:
    void exchange(MemoFields& fields) override;
};

class MemoBox : public MemoElementOf<MemoKind::box> {
public:
    uint16_t m_nValue = 0xFFFF;

protected:
    void exchange(MemoFields& fields) override;
};

// A named position on the page.
class MemoLabel : public MemoElementOf<MemoKind::label> {
public:
    RefString m_Text;

protected:
    void exchange(MemoFields& fields) override;
};

class MemoReference : public MemoElementOf<MemoKind::reference> {
public:
    int32_t m_nValue = 0;

protected:
    void exchange(MemoFields& fields) override;
};

// A touch on the box follows the link in `m_Text`.
class MemoStringBox : public MemoElementOf<MemoKind::stringBox> {
public:
    RefString m_Text;
    int8_t m_nLinkKind = 0;

protected:
    void exchange(MemoFields& fields) override;
};

// The paragraph format that the reflow view uses for a group of text blocks. Lengths are twips.
struct MemoParagraphFormat {
    enum Spacing : uint8_t { kAtLeast = 0, kPercent = 1, kExactly = 2 };

    int32_t firstLineIndent = 0;
    int32_t leftIndent = 0;
    int32_t topInset = 0;
    int32_t rightIndent = 0;
    int32_t bottomInset = 0;
    MemoAlignment alignment = MemoAlignment::left;
    int32_t lineSpacing = 0;
    int32_t spaceBefore = 0;
    int32_t spaceAfter = 0;
    uint8_t spacingRule = kAtLeast;
};

// Marks where items that belong together begin and end.
class MemoTypedBox : public MemoElementOf<MemoKind::typedBox> {
public:
    enum Type : int32_t {
        kGroupStart = 0,  // keep their arrangement
        kGroupEnd = 1,
        kBlockStart = 2,  // likewise
        kBlockEnd = 3,
        kParagraphStart = 4,  // flow together as one paragraph
        kParagraphEnd = 5,
    };

    int32_t m_nType = 8;
    int8_t m_nFlag = 0;
    // Read back only with kParagraphStart and a flag.
    std::optional<MemoParagraphFormat> m_Format;

protected:
    void exchange(MemoFields& fields) override;
};

// A part of a painted page, such as a table or drawing, which the reflow view shows as it stands there.
class MemoPagePart : public MemoElementOf<MemoKind::pagePart> {};

// Polygons, or an operation on the clip region that polygons are drawn through.
class MemoPolyline : public MemoElementOf<MemoKind::polyline> {
public:
    enum Operation : uint8_t { kDraw = 0, kAddToClip = 1, kPushClip = 2, kPopClip = 3 };

    uint16_t m_nStyle = 0;
    uint8_t m_nOperation = kDraw;
    uint8_t m_nFillRule = 0;        // 0 even-odd, else winding
    std::vector<int32_t> m_Counts;  // of each polygon
    std::vector<VxPoint> m_Points;  // of all, one polygon after the other
    uint8_t m_nOpacity = 255;

    size_t getPointCount() const;  // by m_Counts

protected:
    void exchange(MemoFields& fields) override;
    void exchangeCounts(MemoFields& fields, size_t polygons);
};

class MemoPolylineEx : public MemoElementOf<MemoKind::polylineEx, MemoPolyline> {
public:
    std::vector<uint16_t> m_Values;  // one for each point
    std::vector<uint16_t> m_Extra;   // stored only when there are two or more

protected:
    void exchange(MemoFields& fields) override;
};

struct MemoShortPair {
    uint16_t first = 0;
    uint16_t second = 0;
};

// A line with explicit character positions. The arrays have one entry for each character.
struct MemoPlacedLine : MemoText {
    int32_t m_nValue = 0;
    std::vector<MemoShortPair> m_PosA;
    std::vector<MemoShortPair> m_PosB;
    std::vector<uint16_t> m_Codes;
};

class MemoPlacedText : public MemoElementOf<MemoKind::placedText> {
public:
    std::vector<MemoPlacedLine> m_Lines;  // up to 255 can be stored
    uint16_t m_nValueA = 0xFFFF;
    int16_t m_nValueB = 0;

    size_t getTextLength() const;

protected:
    void exchange(MemoFields& fields) override;
};

}  // namespace kx
