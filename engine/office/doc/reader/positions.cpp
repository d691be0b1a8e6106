/*
 * Turns the position codes of framed paragraphs, tables and shapes into one form: a base to
 * measure from, with an alignment or an offset. Paragraph positions hide their alignments among
 * the offsets as special values, while shapes state them apart. Both ways end in the same list of
 * alignments, and the two axes are worked out separately.
 */
#include "engine/office/doc/reader/positions.h"

namespace kx::doc {

namespace {

using word::AxisPlacement;
using Base = AxisPlacement::Base;
using enum AxisPlacement::Alignment;

// Inside and outside are those of an odd page.
constexpr AxisPlacement::Alignment kAlignments[] = {start, center, end, start, end};

// `firstCode` is the code of the first of kAlignments; each following code is 4 less.
AxisPlacement PlaceByCode(Base base, int16_t code, int firstCode) {
    // With firstCode 0, the code -8 gives index 2, the end. With firstCode -4 the same code gives
    // 1, the center.
    const int index = (firstCode - code) / 4;
    if (code <= firstCode && code % 4 == 0 && index < std::ssize(kAlignments))
        return {base, kAlignments[index]};
    // Other values are distances: -6 is no multiple of 4, and 0 lies above a firstCode of -4.
    return {.base = base, .offset = code};
}

AxisPlacement PlaceShape(uint32_t relation, uint32_t alignment, int32_t offset, bool inCell) {
    constexpr Base kBases[] = {Base::margin, Base::page, Base::text, Base::character};
    // An unknown relation counts as relative to the text.
    AxisPlacement place{.base = relation < std::size(kBases) ? kBases[relation] : Base::text,
                        .offset = offset};
    if (inCell && place.base != Base::character) place.base = Base::text;
    // Alignments count from 1, so 3 is the end. With 0 or an unknown number the offset decides.
    if (alignment >= 1 && alignment <= std::size(kAlignments)) place.alignment = kAlignments[alignment - 1];
    return place;
}

}  // namespace

word::Placement ConvertPosition(const AbsolutePosition& position) {
    // In both tables the last entry repeats the first, so code 3 means the same as code 0.
    constexpr Base kHorizontal[] = {Base::text, Base::margin, Base::page, Base::text};
    constexpr Base kVertical[] = {Base::margin, Base::page, Base::text, Base::margin};
    constexpr int kLeftCode = 0, kTopCode = -4;
    // Without a vertical position it moves with its text.
    const Base vertical = kVertical[position.pcVert];
    // A distance of 0 from the margin stands for no position. A top alignment has the code -4 and
    // is not caught by this.
    const bool staysWithText = position.dyaAbs == 0 && vertical == Base::margin;
    return {PlaceByCode(kHorizontal[position.pcHorz], position.dxaAbs, kLeftCode),
            PlaceByCode(staysWithText ? Base::text : vertical, position.dyaAbs, kTopCode)};
}

word::FrameProps ConvertFrame(const ParagraphFrame& frame) {
    using Wrap = word::FrameProps::Wrap;
    using DropCap = word::FrameProps::DropCap;
    constexpr DropCap kDropCaps[] = {DropCap::none, DropCap::inText, DropCap::inMargin};
    // Negative widths and distances become 0. A height of 0 is not exact, whatever fMinHeight
    // says, and an fdct above 2 counts as 2.
    return {.placement = ConvertPosition(frame),
            .width = std::max<int32_t>(frame.dxaWidth, 0),
            .height = frame.dyaHeight,
            .hasExactHeight = frame.dyaHeight != 0 && !frame.fMinHeight,
            .hSpace = std::max<int32_t>(frame.dxaFromText, 0),
            .vSpace = std::max<int32_t>(frame.dyaFromText, 0),
            .wrap = frame.wr == Fspa::topAndBottom ? Wrap::notBeside
                    : frame.wr == Fspa::none       ? Wrap::none
                                                   : Wrap::around,
            .dropCap = kDropCaps[std::min<size_t>(frame.fdct, std::size(kDropCaps) - 1)]};
}

word::Placement applyPositionProperties(const Fspa& anchor, const art::CShapePropTable& properties,
                                        bool inCell) {
    using art::Property;
    // A missing property differs from false too, so only an explicit false takes the shape out of
    // the cell's layout.
    inCell &= properties.get(art::fLayoutInCell) != false;
    // Relation and alignment may come from the properties, but the offset is that of the anchor's
    // box.
    return {PlaceShape(properties.get(Property::posrelh).value_or(anchor.bx),
                       properties.get(Property::posh).value_or(0), anchor.box.left, inCell),
            PlaceShape(properties.get(Property::posrelv).value_or(anchor.by),
                       properties.get(Property::posv).value_or(0), anchor.box.top, inCell)};
}

}  // namespace kx::doc
