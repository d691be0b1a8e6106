// Converts the positions of framed paragraphs, tables and shapes, which each have codes of their own.
#pragma once

#include "engine/office/art/art_reader.h"
#include "engine/office/doc/records/paragraph_props.h"
#include "engine/office/doc/records/shape_records.h"
#include "engine/office/word/paragraph_frame.h"

namespace kx::doc {

word::Placement ConvertPosition(const AbsolutePosition& position);
word::FrameProps ConvertFrame(const ParagraphFrame& frame);
// The shape's own properties override its anchor. The position of a shape that is laid out in a table cell is
// relative to that cell.
word::Placement applyPositionProperties(const Fspa& anchor, const art::CShapePropTable& properties,
                                        bool inCell);

}  // namespace kx::doc
