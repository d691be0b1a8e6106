// Where framed paragraphs, tables and shapes float, from the codes that each has for it.
#pragma once

#include "engine/office/art/art_reader.h"
#include "engine/office/doc/records/paragraph_props.h"
#include "engine/office/doc/records/shape_records.h"
#include "engine/office/word/paragraph_frame.h"

namespace kx::doc {

word::Placement ConvertPosition(const AbsolutePosition& position);
word::FrameProps ConvertFrame(const ParagraphFrame& frame);
// The shape's own properties win over its anchor. One that is laid out in a cell counts from that.
word::Placement applyPositionProperties(const Fspa& anchor, const art::CShapePropTable& properties,
                                        bool inCell);

}  // namespace kx::doc
