// The simple items of a page: pictures, boxes, lines, links and markers. Sizes are twips, links are indexes
// in MemoObject::strings, styles in MemoObject::lineStyles; -1 and 0xFFFF mean none.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/common/ref_string.h"
#include "engine/viewer/memo/memo_text.h"

namespace kx {

class MemoPicture : public MemoElementOf<MemoKind::picture> {
public:
    int16_t picture = -1;  // in MemoPage::pictures
    int16_t link = -1;
    bool flipHorizontal = false;
    bool flipVertical = false;

protected:
    void exchange(MemoFields& fields) override;
};

class MemoPictureRef : public MemoElementOf<MemoKind::pictureRef, MemoPicture> {
protected:
    void exchange(MemoFields& fields) override;
};

class MemoPictureEx : public MemoElementOf<MemoKind::pictureEx, MemoPicture> {
public:
    uint16_t valueA = 0;
    uint16_t valueB = 0;

protected:
    void exchange(MemoFields& fields) override;
};

// A line, rectangle or ellipse.
class MemoStyledBox : public MemoElementOf<MemoKind::styledBox> {
public:
    static constexpr uint8_t kRectangle = 1;
    static constexpr uint8_t kEllipse = 3;  // as is every other number
    static constexpr uint8_t kLine = 20;

    uint16_t style = 0;
    uint8_t shape = kRectangle;
    uint16_t link = 0xFFFF;
    uint8_t opacity = 255;

protected:
    void exchange(MemoFields& fields) override;
};

class MemoBox : public MemoElementOf<MemoKind::box> {
public:
    uint16_t value = 0xFFFF;

protected:
    void exchange(MemoFields& fields) override;
};

// A name for a place on the page.
class MemoLabel : public MemoElementOf<MemoKind::label> {
public:
    RefString text;

protected:
    void exchange(MemoFields& fields) override;
};

class MemoReference : public MemoElementOf<MemoKind::reference> {
public:
    int32_t value = 0;

protected:
    void exchange(MemoFields& fields) override;
};

// A box that leads to `text` when it is touched.
class MemoStringBox : public MemoElementOf<MemoKind::stringBox> {
public:
    RefString text;
    int8_t linkKind = 0;

protected:
    void exchange(MemoFields& fields) override;
};

// How the reflow view sets the lines of a paragraph group. Twips.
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

    int32_t type = 8;
    int8_t flag = 0;
    // Read back only with kParagraphStart and a flag.
    std::optional<MemoParagraphFormat> format;

protected:
    void exchange(MemoFields& fields) override;
};

// Polygons, or an operation on the clip region that polygons are drawn through.
class MemoPolyline : public MemoElementOf<MemoKind::polyline> {
public:
    enum Operation : uint8_t { kDraw = 0, kAddToClip = 1, kPushClip = 2, kPopClip = 3 };

    uint16_t style = 0;
    uint8_t operation = kDraw;
    uint8_t fillRule = 0;              // 0 even-odd, else winding
    std::vector<int32_t> pointCounts;  // of each polygon
    std::vector<VxPoint> points;       // of all, one polygon after the other
    uint8_t opacity = 255;

    size_t getPointCount() const;  // by pointCounts

protected:
    void exchange(MemoFields& fields) override;
    void exchangeCounts(MemoFields& fields, size_t polygons);
};

class MemoPolylineEx : public MemoElementOf<MemoKind::polylineEx, MemoPolyline> {
public:
    std::vector<uint16_t> values;  // one for each point
    std::vector<uint16_t> extra;   // stored only when there are two or more

protected:
    void exchange(MemoFields& fields) override;
};

struct MemoShortPair {
    uint16_t first = 0;
    uint16_t second = 0;
};

// A line whose characters have their places given. The arrays have one entry for each character.
struct MemoPlacedLine : MemoText {
    int32_t value = 0;
    std::vector<MemoShortPair> positionsA;
    std::vector<MemoShortPair> positionsB;
    std::vector<uint16_t> codes;
};

class MemoPlacedText : public MemoElementOf<MemoKind::placedText> {
public:
    std::vector<MemoPlacedLine> lines;  // up to 255 can be stored
    uint16_t valueA = 0xFFFF;
    int16_t valueB = 0;

    size_t getTextLength() const;

protected:
    void exchange(MemoFields& fields) override;
};

}  // namespace kx
