#include "engine/office/doc/writer/drawings.h"

#include <algorithm>
#include <unordered_map>

#include "engine/common/task/task.h"
#include "engine/office/art/build_shape.h"
#include "engine/office/doc/records/model_codes.h"
#include "engine/office/word/aligned_frames.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/drawing_outline.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"

namespace kx::doc {

namespace {

using art::Property;
using Shape = art::COfficeArtShape;

// The format has no alignment within a margin of the page.
void AddAlignment(const std::optional<word::AxisPlacement>& place, Property base, Property alignment,
                  art::CShapePropTable& table) {
    using Base = word::AxisPlacement::Base;
    constexpr Base kBases[] = {Base::margin, Base::page, Base::text, Base::character};
    const auto known = place ? std::ranges::find(kBases, place->base) : std::end(kBases);
    if (known == std::end(kBases)) return;
    table.addProperty(base, static_cast<uint32_t>(known - kBases));
    table.addProperty(alignment, static_cast<uint32_t>(*place->alignment) + 1);
}

void WriteNumberRecord(CStream& out, art::RecordType type, uint32_t value) {
    art::WriteRecord(out, type, 0, 0, [&] { out << value; });
}

}  // namespace

const CFrame* BoxAround(const CFrame& frame) {
    if (frame.isInline() || frame.getTable() || !frame.m_pAnchorLine) return nullptr;
    const CFrame* holder = frame.m_pAnchorLine->getFrame();
    while (holder && holder->m_nType == FrameType::cell && holder->m_pCell) {
        const CLine* around = holder->m_pCell->getTableFrame()->m_pAnchorLine;
        holder = around ? around->getFrame() : nullptr;
    }
    const bool isOnPage = !holder || holder->m_nType == FrameType::body ||
                          holder->m_nType == FrameType::header || holder->m_nType == FrameType::footer;
    return isOnPage ? nullptr : holder;
}

Fspa AnchorOf(const CFrame& frame, const VxRect& box) {
    Fspa anchor{
        .box = box, .fBelowText = frame.m_bBehindText && !frame.isInline(), .fAnchorLock = frame.isInline()};
    if (frame.isInline()) {
        anchor.box.moveTo({0, 0});
        return anchor;
    }
    anchor.wr = frame.m_nWrapMode == WrapMode::none     ? Fspa::none
                : frame.m_nWrapMode == WrapMode::square ? Fspa::square
                                                        : Fspa::topAndBottom;
    anchor.wrk = CodeOfValue(kWrapSides, frame.m_nWrapSide);
    anchor.bx = anchor.by = Fspa::page;
    if (!frame.m_pAnchorLine || BoxAround(frame)) return anchor;

    anchor.box.offset(WrapSub(frame.m_nPosX, frame.m_rcFrame.left),
                      WrapSub(frame.m_nPosY, frame.m_rcFrame.top));
    if (frame.m_nHorzRelative != HorzRelative::page)
        anchor.bx = frame.m_nHorzRelative == HorzRelative::margin ? Fspa::margin : Fspa::text;
    if (frame.m_nVertRelative != VertRelative::page)
        anchor.by =
            frame.m_nVertRelative == VertRelative::margin || frame.m_nVertRelative == VertRelative::column
                ? Fspa::margin
                : Fspa::text;
    return anchor;
}

art::CShapePropTable PositionPropertiesOf(const CWpDocument& document, const CFrame& frame) {
    constexpr uint32_t kOfCharacter = 3, msophLeft = 1, msophRight = 3;
    art::CShapePropTable table;
    const Fspa anchor = AnchorOf(frame, frame.m_rcFrame);
    const bool hangs = frame.m_pAnchorLine && !BoxAround(frame);
    const bool followsCharacter = frame.isInline() || (hangs && frame.m_nHorzRelative == HorzRelative::text);
    const bool followsLine = frame.isInline() || (hangs && frame.m_nVertRelative == VertRelative::line);
    table.addProperty(Property::posrelh, followsCharacter ? kOfCharacter : anchor.bx);
    table.addProperty(Property::posrelv, followsLine ? kOfCharacter : anchor.by);
    const bool isInCell = frame.m_pAnchorLine && frame.m_pAnchorLine->getFrame()->m_nType == FrameType::cell;
    if (!frame.isInline() && (!frame.m_pAnchorLine || (isInCell && !FollowsText(frame))))
        table.set(art::fLayoutInCell, false);
    if (frame.isInline()) {
        table.set(art::fPseudoInline, true);
    } else if (frame.m_nInlineAlign != InlineAlign::none) {
        table.set(art::fAllowOverlap, false);
        table.addProperty(Property::posh, frame.m_nInlineAlign == InlineAlign::left ? msophLeft : msophRight);
    }
    if (!hangs) return table;
    const word::AlignedFrames::Alignments aligned = word::AlignedFrames::find(document, frame);
    AddAlignment(aligned.horizontal, Property::posrelh, Property::posh, table);
    AddAlignment(aligned.vertical, Property::posrelv, Property::posv, table);
    return table;
}

bool IsEdited(const CFrame& frame) {
    const CFrameList* members = frame.getChildren();
    return frame.m_nEditFlags != 0 || (members && std::ranges::any_of(*members, IsEdited));
}

// ---- Inline pictures

uint32_t DrawingWriter::writeInline(const CFrame& frame, Shape shape, const art::CBlipEntry* blip) {
    shape.spid = kIdsInCluster + ++m_inlineCount;
    CMemStream container;
    art::WriteContainer(container, art::kSpContainer, 0, [&] {
        art::WriteShapeRecords(container, shape);
        WriteNumberRecord(container, art::kClientAnchor, 0);
    });
    const size_t start = m_data.tell();
    m_data.write(std::array<uint8_t, Picf::kSize>().data(), Picf::kSize);
    m_data.write(container.getBuffer().data(), container.getBuffer().size());
    if (blip) blip->write(m_data);

    const size_t end = m_data.tell();
    ByteWriter head;
    writePicf({.lcb = static_cast<uint32_t>(end - start), .size = {frame.getWidth(), frame.getHeight()}},
              head);
    m_data.seek(start);
    m_data.write(head.data().data(), head.size());
    m_data.seek(end);
    return static_cast<uint32_t>(start);
}

uint32_t DrawingWriter::addInlinePicture(CFrame& picture) {
    CMemStream bytes;
    art::BlipStoreWriter blips(bytes);
    Shape shape = art::BuildShapeProperties(m_document, picture, blips);
    shape.properties.remove(Property::pihlShape);
    if (blips.entries().empty()) return writeInline(picture, shape, nullptr);
    // An inline picture cannot be cropped to a shape.
    shape.shapeType = CPresetShape::kPictureFrame;
    shape.properties.addBlipId(Property::pib, 1);
    if (shape.properties.get(Property::fillBlip)) {
        for (Property id : {Property::fillType, Property::fillBlip}) shape.properties.remove(id);
        shape.properties.set(art::fFilled, false);
    }
    art::CBlipEntry entry = blips.entries().front();
    entry.embedded = bytes.getBuffer();
    return writeInline(picture, shape, &entry);
}

uint32_t DrawingWriter::addPlaceholder(const CFrame& frame) {
    Shape shape{.flags = Shape::kHaveAnchor | Shape::kHaveSpt, .shapeType = CPresetShape::kPictureFrame};
    shape.properties.set(art::fPseudoInline, true);
    return writeInline(frame, shape, nullptr);
}

// ---- Collecting

uint32_t DrawingWriter::newShapeId(TextPart part) {
    Drawing& drawing = drawingOf(part);
    if (drawing.idCount == 0) {
        drawing.firstId =
            (m_main.firstId + m_main.idCount + kIdsInCluster - 1) / kIdsInCluster * kIdsInCluster;
        drawing.idCount = 1;
    }
    return drawing.firstId + drawing.idCount++;
}

void DrawingWriter::addAnchor(TextPart part, Cp cp, PlacedShape shape) {
    drawingOf(part).anchors.emplace_back(cp, std::move(shape));
}

uint32_t DrawingWriter::addTextBox(TextPart part, Cp start, uint32_t spid) {
    std::vector<TextBox>& boxes = drawingOf(part).textBoxes;
    boxes.push_back({start, spid});
    return static_cast<uint32_t>(boxes.size());
}

// ---- Plexes

void DrawingWriter::writeAnchors(TextPart part, Cp end, ByteWriter& out) const {
    PlexBuilder plex;
    for (const auto& [cp, shape] : drawingOf(part).anchors) {
        Fspa anchor = AnchorOf(*shape.frame, art::GetFileBox(*shape.frame));
        anchor.spid = shape.spid;
        writeFspa(anchor, plex.add(cp));
    }
    plex.write(out, end);
}

// Both end with an unused entry.
void DrawingWriter::writeTextBoxPlc(TextPart part, Cp length, ByteWriter& out) const {
    if (length == 0) return;
    PlexBuilder plex;
    for (const TextBox& box : drawingOf(part).textBoxes) writeTextBoxEntry(box.spid, plex.add(box.start));
    writeTextBoxEntry(0, plex.add(length - 1));
    plex.write(out, length);
}

void DrawingWriter::writeTextBoxBreakPlc(TextPart part, Cp length, ByteWriter& out) const {
    constexpr uint16_t fTextOverflow = 0x800;
    if (length == 0) return;
    PlexBuilder plex;
    for (size_t index = 0; const TextBox& box : drawingOf(part).textBoxes)
        plex.add(box.start).u16(index++).u16(0).u16(fTextOverflow);
    plex.add(length - 1).u16(UINT16_MAX).u32(0);
    plex.write(out, length);
}

// ---- Drawings

void DrawingWriter::writeShape(CStream& out, const PlacedShape& placed, bool isMember,
                               art::BlipStoreWriter& blips) const {
    CFrame& frame = *placed.frame;
    Shape shape = art::BuildShapeProperties(m_document, frame, blips);
    shape.spid = placed.spid;
    if (isMember) {
        shape.flags |= Shape::kChild;
        shape.childAnchor = art::GetFileBox(frame);
    }
    const uint32_t textId = placed.textNumber << kTextNumberShift;
    if (textId != 0) shape.properties.addProperty(Property::lTxid, textId);

    const auto writeContainer = [&] {
        art::WriteShapeRecords(out, shape);
        if (!isMember) {
            PositionPropertiesOf(m_document, frame).serialize(out, art::kTertiaryFOPT);
            WriteNumberRecord(out, art::kClientAnchor, 0);
        }
        WriteNumberRecord(out, art::kClientData, 1);
        if (textId != 0) WriteNumberRecord(out, art::kClientTextbox, textId);
    };
    YieldToNextTask();
    if (!shape.has(Shape::kGroup)) return art::WriteContainer(out, art::kSpContainer, 0, writeContainer);
    art::WriteContainer(out, art::kSpgrContainer, 0, [&] {
        art::WriteContainer(out, art::kSpContainer, 0, writeContainer);
        for (const PlacedShape& member : placed.members) writeShape(out, member, true, blips);
    });
}

void DrawingWriter::writeBackground(CStream& out, art::BlipStoreWriter& blips) const {
    Shape shape;
    if (m_background) {
        shape = art::BuildShapeProperties(m_document, *m_background, blips);
    } else {
        const bool isFilled = m_document.m_nBackgroundColor >= 0;
        if (isFilled) shape.properties.addProperty(Property::fillColor, m_document.m_nBackgroundColor);
        shape.properties.set(art::fFilled, isFilled);
    }
    shape.spid = m_main.firstId + 1;
    shape.flags = Shape::kBackground | Shape::kHaveAnchor | Shape::kHaveSpt;
    shape.shapeType = CPresetShape::kRectangle;
    shape.properties.set(art::fLine, false);
    shape.properties.set(art::fBackground, true);
    art::WriteContainer(out, art::kSpContainer, 0, [&] {
        art::WriteShapeRecords(out, shape);
        WriteNumberRecord(out, art::kClientData, 1);
    });
}

std::vector<const PlacedShape*> DrawingWriter::shapesOf(TextPart part) const {
    std::unordered_map<const CFrame*, size_t> heights;
    for (const CFrame& frame : m_document.m_Frames) heights.emplace(&frame, heights.size() + 1);
    std::vector<const PlacedShape*> shapes;
    for (const auto& [cp, shape] : drawingOf(part).anchors) shapes.push_back(&shape);
    // The layers of a page are not in the frame list, and are below or above everything else. What is in a
    // box follows that.
    const auto heightOf = [&](const CFrame& frame) {
        const auto listed = heights.find(&frame);
        return listed != heights.end() ? listed->second : frame.m_bBehindText ? 0 : SIZE_MAX;
    };
    std::ranges::stable_sort(shapes, {}, [&](const PlacedShape* shape) {
        size_t height = heightOf(*shape->frame);
        for (const CFrame* box = shape->frame; (box = BoxAround(*box));)
            height = std::max(height, heightOf(*box));
        return height;
    });
    return shapes;
}

void DrawingWriter::writeDrawing(CStream& out, TextPart part, art::BlipStoreWriter& blips) const {
    const Drawing& drawing = drawingOf(part);
    const bool isMain = part == TextPart::main;
    out << static_cast<uint8_t>(!isMain);
    art::WriteContainer(out, art::kDgContainer, 0, [&] {
        art::WriteRecord(out, art::kFDG, 0, isMain ? 1 : 2,
                         [&] { out << drawing.idCount << drawing.firstId + drawing.idCount - 1; });
        art::WriteContainer(out, art::kSpgrContainer, 0, [&] {
            const Shape patriarch{.spid = drawing.firstId,
                                  .flags = Shape::kGroup | Shape::kPatriarch,
                                  .groupRect = VxRect(0, 0, 0, 0)};
            art::WriteContainer(out, art::kSpContainer, 0, [&] { art::WriteShapeRecords(out, patriarch); });
            for (const PlacedShape* shape : shapesOf(part)) writeShape(out, *shape, false, blips);
        });
        if (isMain) writeBackground(out, blips);
    });
}

void DrawingWriter::writeFileIds(CStream& out) const {
    std::vector<art::COfficeArtReader::IdCluster> clusters;
    for (uint32_t number = 1; const Drawing* drawing : {&m_main, &m_header}) {
        for (uint32_t used = 0; used < drawing->idCount; used += kIdsInCluster)
            clusters.push_back({number, std::min(drawing->idCount - used, kIdsInCluster)});
        ++number;
    }
    const Drawing& last = m_header.idCount != 0 ? m_header : m_main;
    art::WriteRecord(out, art::kFDGG, 0, 0, [&] {
        out << last.firstId + last.idCount << static_cast<uint32_t>(clusters.size() + 1);
        out << m_main.idCount + m_header.idCount << uint32_t{&last == &m_main ? 1u : 2u};
        for (const auto& cluster : clusters) out << cluster.drawing << cluster.shapeCount;
    });
}

// The list of pictures precedes the drawings, but is complete only after they have been written.
void DrawingWriter::writeDrawingGroup(CStream& out, CStream& wordDocument) const {
    constexpr uint32_t kMenuColors[] = {0x0000FFFF, 0x00FF0000, 0x00808080, 0x100000F7};
    if (m_main.anchors.empty() && m_header.anchors.empty() && m_document.m_nBackgroundColor < 0 &&
        !m_background)
        return;
    art::BlipStoreWriter blips(wordDocument);
    CMemStream drawings;
    writeDrawing(drawings, TextPart::main, blips);
    if (m_header.idCount != 0) writeDrawing(drawings, TextPart::headers, blips);

    art::WriteContainer(out, art::kDggContainer, 0, [&] {
        writeFileIds(out);
        blips.writeStore(out);
        art::WriteRecord(out, art::kSplitMenuColors, 0, std::size(kMenuColors), [&] {
            for (uint32_t color : kMenuColors) out << color;
        });
    });
    out.write(drawings.getBuffer().data(), drawings.getBuffer().size());
}

}  // namespace kx::doc
