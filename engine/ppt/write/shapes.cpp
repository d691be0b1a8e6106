/*
 * Converts frames to drawing shapes and writes them with their anchors, client data and text. A
 * frame first becomes a shape record in memory, with its own ids and text looked up in the shared
 * document tables, and is then written; groups and tables do the same for each of their members
 * inside one container. Ids, the shape count and the list of placeholders grow while shapes are
 * written, so the order of writing matters. The drawing container comes last, as it wraps shapes
 * that are already written and stores their count and last id.
 */
#include "engine/ppt/write/shapes.h"

#include <algorithm>
#include <map>
#include <set>

#include "engine/office/art/build_looks.h"
#include "engine/office/art/build_shape.h"
#include "engine/office/art/tile_size.h"
#include "engine/ppt/read/source_file.h"
#include "engine/ppt/save/seen_borders.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/field_list.h"

namespace kx::ppt {

namespace {

using art::COfficeArtShape;
using art::Property;

// The upper half says which flags are given and the lower half holds their values, here the same
// one.
constexpr uint32_t kLockAgainstGrouping = 0x00010001;

// [MS-PPT] 2.13.22
uint8_t PlaceholderSizeOf(const PptShapeRecord& shape) {
    using enum PlaceholderType;
    enum : uint8_t { PS_Full, PS_Half, PS_Quarter };
    const PlaceholderType type = shape.placeholder;
    // A date is half size on any page; isHalf is set for the bodies of two-column slides.
    if (type == date || shape.isHalf) return PS_Half;
    return type == slideNumber || type == footer || type == header || type == masterNotesBody ? PS_Quarter
                                                                                              : PS_Full;
}

// Converts the edges and not the width and height, so that shapes with a common edge still share
// it after rounding.
VxRect ToAnchor(const VxRect& twips) {
    return {TwipsToMasterUnits(twips.left), TwipsToMasterUnits(twips.top), TwipsToMasterUnits(twips.right),
            TwipsToMasterUnits(twips.bottom)};
}

// Only a picture frame with a placeholder type counts; an ordinary picture that is missing has a
// negative one and stays a normal shape.
bool IsEmptyPicture(CFrame& frame) {
    const CPictureFrame* picture = AsPictureFrame(&frame);
    return picture && picture->m_bPictureMissing && frame.m_nPlaceholderType >= 0;
}

// Titles, bodies and places for pictures are written as placeholders, others as ordinary shapes with their
// content.
std::pair<PlaceholderType, TextType> writerPlaceholderType(CFrame& frame) {
    using enum PlaceholderType;
    // Comes first, because the switch below takes frames without lines as ordinary shapes.
    if (IsEmptyPicture(frame)) return {picture, TextType::other};
    switch (frame.getLineList() ? static_cast<PlaceholderType>(frame.m_nPlaceholderType) : none) {
        case title:
        case verticalTitle:
            return {title, TextType::title};
        case centredTitle:
            return {centredTitle, TextType::centreTitle};
        case subtitle:
            return {subtitle, TextType::centreBody};
        case body:
        case verticalBody:
        case object:
        case verticalObject:
            return {body, TextType::body};
        case notesBody:
            return {notesBody, TextType::notes};
        default:
            return {none, TextType::other};
    }
}

// The type of a footer that a slide shows in place of its master's.
PlaceholderType FooterTypeOf(const CFrame& frame) {
    for (const auto& [type, flag] : HeaderFooterInfo::kPlaceholders)
        if (frame.m_nPlaceholderType == static_cast<int32_t>(type)) return type;
    return PlaceholderType::none;
}

// Makes a line that is a member of the table's group. It runs along the rectangle's diagonal,
// which for a border has no width or no height.
PptShapeRecord BorderLine(const CBorderLine& border, const VxRect& along, bool rises) {
    PptShapeRecord line{
        {.flags = COfficeArtShape::kChild | COfficeArtShape::kHaveAnchor | COfficeArtShape::kHaveSpt,
         .shapeType = CPresetShape::kLine},
        ToAnchor(along)};
    // Flipped, the line goes from the bottom left to the top right.
    if (rises) line.flags |= COfficeArtShape::kFlipV;
    art::WriteLineProperties(line.properties, {.style = border.dashStyle,
                                               .kind = border.compoundKind,
                                               .color = border.color,
                                               .width = border.width});
    return line;
}

// Returns each edge only once. A merged cell and its neighbours may have different lines on the same edge:
// thick ones are in front, as thinner ones would not hide them on the screen either.
std::vector<PptShapeRecord> BorderLines(const CTable& table) {
    // Sorted from thin to thick, so that thick lines are written later and lie in front. Lines of
    // the same width keep the order in which they were added.
    std::multimap<int32_t, PptShapeRecord> lines;  // by their width
    // The last number tells the two diagonals of a cell apart, which have the same rectangle.
    std::set<std::array<int32_t, 5>> drawn;
    const auto add = [&](const std::optional<CBorderLine>& border, const VxRect& along, bool rises = false) {
        const bool isVisible =
            border && border->dashStyle != 0 && border->compoundKind != 0 && border->color != kNoColor;
        // Visibility is tested before the edge is noted. Otherwise a cell without a line would
        // block the line that its neighbour has on the same edge.
        if (isVisible && drawn.insert({along.left, along.top, along.right, along.bottom, rises}).second)
            lines.emplace(border->width, BorderLine(*border, along, rises));
    };
    const SeenBorders seen(table);
    for (const CTableCell* cell : table.getCells()) {
        const auto [left, top, right, bottom] = cell->getRect();
        const CCellBorders borders = seen.of(*cell);
        // The bottom of a cell and the top of an equally wide one below give the same four
        // numbers, so only the first is kept. Next to a merged cell the edges differ in length,
        // and both are drawn.
        add(borders.top, {left, top, right, top});
        add(borders.bottom, {left, bottom, right, bottom});
        add(borders.left, {left, top, left, bottom});
        add(borders.right, {right, top, right, bottom});
        add(cell->m_Diagonals.down, cell->getRect());
        add(cell->m_Diagonals.up, cell->getRect(), true);
    }
    std::vector<PptShapeRecord> ordered;
    for (auto& [width, line] : lines) ordered.push_back(std::move(line));
    return ordered;
}

// Stores the row heights, which are found from the edges of the cells. Edges at 0, 100 and 250
// give the heights 100 and 150.
void AddTableProperties(art::CShapePropTable& properties, const CTable& table) {
    std::set<int32_t> edges;
    // Converted before the subtraction, so that rounding errors do not add up and the heights sum
    // to the distance between the first and last edge.
    for (const CTableCell* cell : table.getCells())
        edges.insert({TwipsToMasterUnits(cell->getTop()), TwipsToMasterUnits(cell->getBottom())});
    const Bytes heights = Capture([&](CStream& each) {
        // The first test is for a table without cells, where there is no next edge to ask for.
        for (auto edge = edges.begin(); edge != edges.end() && std::next(edge) != edges.end(); ++edge)
            each << *std::next(edge) - *edge;
    });
    properties.addProperty(Property::tableProperties, 1);
    properties.addArray(Property::tableRowProperties, sizeof(int32_t), heights);
}

}  // namespace

// Members have 32-bit values in the order left, top, right, bottom. Others have 16-bit values and
// begin with the top, so the two calls must not be merged.
void WriteAnchor(CStream& out, const VxRect& anchor, bool isMember) {
    if (isMember)
        return WriteAtom(out, art::kChildAnchor, 0, anchor.left, anchor.top, anchor.right, anchor.bottom);
    WriteAtom(out, art::kClientAnchor, 0, ToShort(anchor.top), ToShort(anchor.left), ToShort(anchor.right),
              ToShort(anchor.bottom));
}

void WriteTextbox(CStream& out, TextType type, const ShapeText& text) {
    art::WriteContainer(out, art::kClientTextbox, 0, [&] {
        WriteAtom(out, RT_TextHeaderAtom, 0, static_cast<uint32_t>(type));
        WriteBytes(out, text.records);
    });
}

// Without a drawing, shapes are counted but all get the id 0.
uint32_t ShapeWriter::newShapeId() {
    ++m_shapeCount;
    return m_drawing ? m_lastShapeId = m_tables.newShapeId(*m_drawing) : 0;
}

// Packs the shape only if there is a drawing; without one, a description takes its place.
void ShapeWriter::addNewerShape(CFrame& frame, NewerKind kind, art::CShapePropTable& table) {
    table.addComplex(Property::metroBlob, m_drawing ? PackNewerShape(m_document, frame, kind)
                                                    : DescribeNewerShape(m_document, frame, kind));
}

// Returns no bytes if there is nothing to store, so that writeShape adds no empty table.
Bytes ShapeWriter::buildTertiaryTable(CFrame& frame) {
    art::CShapePropTable properties;
    if (frame.getTable()) AddTableProperties(properties, *frame.getTable());
    if (HasNewerFormats(m_document, frame)) addNewerShape(frame, NewerKind::shape, properties);
    if (properties.entries().empty()) return {};
    return Capture([&](CStream& out) { properties.serialize(out, art::kTertiaryFOPT); });
}

// Collects all that writeShape needs, but takes no id. The order of the steps matters where later
// ones overwrite properties that were built from the frame.
PptShapeRecord ShapeWriter::convertFrameToShape(CFrame& frame, bool isMember) {
    // A table becomes a group without properties of its own; its cells and borders are the
    // members.
    PptShapeRecord shape{
        frame.getTable() ? COfficeArtShape{.flags = COfficeArtShape::kGroup | COfficeArtShape::kHaveAnchor}
                         : art::BuildShapeProperties(m_document, frame, m_tables.blips),
        ToAnchor(art::GetFileBox(frame))};
    art::CShapePropTable& table = shape.properties;
    m_tables.renumberBlips(table);
    // The others are only for shapes in text documents.
    for (Property id = Property::wzName; id <= Property::groupShapeBooleans; id = id + 1)
        if (id != Property::wzDescription) table.remove(id);
    // Must follow the loop, which removes the group shape flags that this one belongs to. A
    // placeholder frame is not hidden even if it is invisible.
    if (!frame.m_bVisible && frame.m_nType != FrameType::placeholder) table.set(art::fHidden, true);

    // This flag also makes writeShape choose the anchor for members.
    if (isMember) shape.flags |= shape.kChild;
    // A group without a rectangle of its own takes its anchor, so that its members' coordinates
    // apply without scaling.
    if (shape.has(shape.kGroup))
        shape.groupRect = shape.groupRect ? ToAnchor(*shape.groupRect) : shape.anchor;
    if (frame.getTable()) table.addProperty(Property::protectionBooleans, kLockAgainstGrouping);
    shape.tertiaryTable = buildTertiaryTable(frame);
    // The borders are separate lines, and an outline here would be drawn in addition to them.
    if (frame.m_nType == FrameType::cell) {
        shape.shapeType = CPresetShape::kRectangle;
        table.set(art::fLine, false);
    }
    const CField* field =
        frame.m_bHasHyperlink ? m_document.m_FieldList->findFrameHyperlink(frame.getId()) : nullptr;
    if (const auto* link = dynamic_cast<const CHyperlink*>(field)) shape.hyperlink = link->m_strTarget.view();
    if (const auto order = buildOrders.find(frame.m_nOrderId); order != buildOrders.end())
        shape.buildOrder = order->second;

    // Members of groups and the cells of tables are never placeholders, whatever their frames say.
    const auto [placeholder, textType] =
        isMember ? std::pair(PlaceholderType::none, TextType::other) : writerPlaceholderType(frame);
    shape.placeholder = placeholder;
    if (!isMember) shape.footer = FooterTypeOf(frame);
    shape.isHalf = placeholder == PlaceholderType::body && frame.m_pPage &&
                   frame.m_pPage->m_Slide.layout == SlideLayoutType::twoColumns;
    // Readers fit only the texts below titles into their shapes. Others have the sizes that are seen.
    const bool isFitted = placeholder != PlaceholderType::none && textType != TextType::title &&
                          textType != TextType::centreTitle;
    // The text and the fit flag below must use the same scale: a reader that fits the text shrinks
    // it itself, so it needs the unscaled sizes.
    const int32_t scale = isFitted ? getTextScaleToSave(m_document, frame) : kWholeText;
    shape.text = buildShapeText(m_document, frame, m_tables, scale);
    // Placeholders and cells get a text box even when they are empty. For other shapes without
    // text, textType stays unset and writeShape leaves the box out.
    const bool needsText =
        art::HasShapeText(frame) || placeholder != PlaceholderType::none || frame.m_nType == FrameType::cell;
    if (needsText) {
        shape.textType = textType;
        table.set(art::fFitTextToShape, scale != kWholeText);
    }
    return shape;
}

// Gathers the records first, so that a shape without any gets no container. It also adds to
// `placeholders`, so call it once for each shape that is written.
void ShapeWriter::writeClientData(CStream& out, const PptShapeRecord& shape) {
    constexpr size_t kSlots = 8;
    constexpr uint32_t kDimColor = 0x07000000, kAsOneObject = 1;
    const Bytes records = Capture([&](CStream& data) {
        if (shape.buildOrder) {
            art::WriteContainer(data, RT_AnimationInfo, 0, [&] {
                art::WriteRecord(data, RT_AnimationInfoAtom, 1, 0, [&] {
                    data << kDimColor << 0 << 0 << 0 << *shape.buildOrder << uint16_t{1} << kAsOneObject << 0;
                });
            });
        }
        if (!shape.hyperlink.empty())
            WriteLinkAction(data, shape.hyperlink, m_tables.hyperlinkId(shape.hyperlink));
        if (shape.placeholder != PlaceholderType::none) {
            // The position is the number of placeholders before this one. From the ninth on, and
            // without a drawing, it is -1.
            const int32_t position =
                m_drawing && placeholders.size() < kSlots ? static_cast<int32_t>(placeholders.size()) : -1;
            WriteAtom(data, RT_PlaceholderAtom, 0, position, static_cast<uint8_t>(shape.placeholder),
                      PlaceholderSizeOf(shape), uint16_t{0});
            // Added even when the position is -1, so the list has every placeholder written.
            placeholders.push_back(shape.placeholder);
        }
        if (shape.footer != PlaceholderType::none)
            WriteAtom(data, RT_RoundTripHFPlaceholder12Atom, 0, static_cast<uint8_t>(shape.footer));
        if (!shape.text.numbering.empty())
            art::WriteContainer(data, RT_ProgTags, 0, [&] { WriteNumberingTag(data, shape.text.numbering); });
    });
    if (!records.empty()) art::WriteContainer(out, art::kClientData, 0, [&] { WriteBytes(out, records); });
}

// Writes one shape without members. An id of 0 means that it has none yet and takes the next one.
void ShapeWriter::writeShape(CStream& out, PptShapeRecord shape) {
    if (shape.spid == 0) shape.spid = newShapeId();
    art::WriteContainer(out, art::kSpContainer, 0, [&] {
        art::WriteShapeRecords(out, shape);
        WriteBytes(out, shape.tertiaryTable);
        WriteAnchor(out, shape.anchor, shape.has(shape.kChild));
        writeClientData(out, shape);
        if (shape.textType) WriteTextbox(out, *shape.textType, shape.text);
    });
}

void ShapeWriter::writeTableMembers(CStream& out, CFrame& table,
                                    const std::function<void(CFrame&)>& writeCell) {
    // Cells go first, so that their fills do not cover the borders.
    for (CFrame* cell : table.getTable()->getCellFrames()) writeCell(*cell);
    for (PptShapeRecord& line : BorderLines(*table.getTable())) writeShape(out, std::move(line));
}

// Writes a frame with all that is in it. A group's own shape comes first in its container and the
// members follow; a member that is a group opens a container of its own.
void ShapeWriter::writeFrame(CStream& out, CFrame& frame, bool isMember, uint32_t id) {
    PptShapeRecord shape = convertFrameToShape(frame, isMember);
    shape.spid = id;
    if (!shape.has(shape.kGroup)) return writeShape(out, std::move(shape));
    art::WriteContainer(out, art::kSpgrContainer, 0, [&] {
        writeShape(out, std::move(shape));
        if (frame.getTable())
            return writeTableMembers(out, frame, [&](CFrame& cell) { writeFrame(out, cell, true); });
        for (CFrame& member : *frame.getChildren()) writeFrame(out, member, true);
    });
}

void ShapeWriter::writeBackground(CStream& out, CFrame* frame, uint32_t id) {
    // Ten by 7.5 inches, at 914400 each, plus half a point, 6350. It is the same for all slide
    // sizes.
    constexpr int32_t kFillWidth = 9150350, kFillHeight = 6864350;  // EMU
    constexpr uint32_t kSchemeBackground = 0x08000000, msobwWhite = 9;
    COfficeArtShape shape{.spid = id,
                          .flags = COfficeArtShape::kBackground | COfficeArtShape::kHaveSpt,
                          .shapeType = CPresetShape::kRectangle};
    art::CShapePropTable& table = shape.properties;
    art::CShapePropTable newer;
    // A missing frame, or one without a drawing object, gets a solid fill in the background colour
    // of the scheme.
    if (frame && frame->getDrawObject()) {
        CPictureFrame* picture = AsPictureFrame(frame);
        const CFillAttr& fill = frame->getDrawObject()->m_Fill;
        // Stays 0 for fills that use neither a picture nor a pattern.
        const uint32_t blip = picture ? art::AddFillPicture(*picture, m_tables.blips, {})
                              : fill.kind == FillKind::pattern ? m_tables.blips.addPattern(fill.pattern)
                                                               : 0;
        art::WriteFillProperties(table, fill, blip, picture && picture->m_Tiles);
        if (picture && picture->m_Tiles)
            art::WriteTileSize(table, *picture->m_Tiles, picture->getEncodedData().span());
        m_tables.renumberBlips(table);
        // Kept in a table of its own, since it goes into the tertiary record after the shape.
        if (HasNewerFill(*frame)) addNewerShape(*frame, NewerKind::background, newer);
    } else {
        table.addProperty(Property::fillColor, kSchemeBackground);
        table.set(art::fFilled, true);
    }
    table.addProperty(Property::fillRectRight, kFillWidth);
    table.addProperty(Property::fillRectBottom, kFillHeight);
    table.set(art::fLine, false);
    table.addProperty(Property::bWMode, msobwWhite);
    table.set(art::fBackground, true);
    art::WriteContainer(out, art::kSpContainer, 0, [&] {
        art::WriteShapeRecords(out, shape);
        if (!newer.entries().empty()) newer.serialize(out, art::kTertiaryFOPT);
    });
}

// Call it only with a drawing and after the shapes and the background are written to their
// buffers, since the header has the final count and last id. At least one id must have been taken,
// as the count is stored less one.
void ShapeWriter::writeDrawing(CStream& out, uint32_t patriarch, const Bytes& shapes,
                               const Bytes& background) {
    // The root group has an id but no content; all other shapes of the page follow it in its
    // container.
    const COfficeArtShape root{.spid = patriarch,
                               .flags = COfficeArtShape::kGroup | COfficeArtShape::kPatriarch,
                               .groupRect = VxRect(0, 0, 0, 0)};
    art::WriteContainer(out, RT_Drawing, 0, [&] {
        art::WriteContainer(out, art::kDgContainer, 0, [&] {
            WriteAtom(out, art::kFDG, static_cast<uint16_t>(*m_drawing), m_shapeCount - 1, m_lastShapeId);
            art::WriteContainer(out, art::kSpgrContainer, 0, [&] {
                art::WriteContainer(out, art::kSpContainer, 0, [&] { art::WriteShapeRecords(out, root); });
                WriteBytes(out, shapes);
            });
            // The background stands beside the root group, not among its members.
            WriteBytes(out, background);
        });
    });
}

}  // namespace kx::ppt
