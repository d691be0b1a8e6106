/*
 * Reads the drawing group, the anchors and the text box ranges once, in the constructor, and then
 * builds frames on demand. Anchored shapes, inline shapes and the background all go through
 * createObjectFrame, which recurses into groups and hands the text of a text box back to the
 * converter. That text can lead to further drawings, so the context carries a depth. The lookups
 * by shape id are filled before any frame is made, and they share one vector of shapes whose
 * indexes and addresses must not change afterwards.
 */
#include "engine/office/doc/reader/drawings.h"

#include "engine/office/art/apply_looks.h"
#include "engine/office/doc/reader/converter.h"
#include "engine/office/doc/reader/positions.h"
#include "engine/office/doc/records/model_codes.h"
#include "engine/office/word/aligned_frames.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/group_geometry.h"
#include "engine/xwp/model/document.h"

namespace kx::doc {

namespace {

using Shape = art::COfficeArtShape;

// The blip of an OfficeArtFBSE is after its fixed part and its name. The stream must be at its body.
std::optional<size_t> FindEmbeddedBlip(CStream& stream, size_t bodySize) {
    constexpr size_t kFixedSize = 36, kNameSizeAt = 33;
    if (bodySize <= kFixedSize) return {};
    const HeapBlock fixed = stream.readBlock(kFixedSize);
    // The read has moved the stream past the fixed part, so only the length of the name is added.
    // With a body at 1000 and the value 10 at byte 33, the blip is at 1000 + 36 + 10 = 1046.
    return stream.tell() + ByteReader(fixed.span()).partAt(kNameSizeAt, 1).u8();
}

// Codes other than the two tested here, including unknown ones, give a square wrap.
WrapMode WrapOf(const Fspa& anchor) {
    return anchor.wr == Fspa::none           ? WrapMode::none
           : anchor.wr == Fspa::topAndBottom ? WrapMode::topAndBottom
                                             : WrapMode::square;
}

// Keeps only the size, because the position of the anchor reaches the frame through its placement.
// The edges are widened to 64 bits first, since the difference of two extreme 32-bit values does
// not fit in 32.
VxRect MovedToOrigin(const VxRect& box) {
    return word::BoxOfSize(int64_t{box.right} - box.left, int64_t{box.bottom} - box.top);
}

// Maps a box from the coordinates of a group to those of the group's own box.
VxRect MapChild(const VxRect& child, const VxRect& space, const VxRect& box) {
    // Bounds the result before it becomes an integer, as a tiny group space can blow a child up to
    // any size.
    static constexpr double kFarthest = 1 << 20;
    const auto map = [](double value, double from, double to, double start, double end) {
        // A space without extent would divide by zero, so its children land on the start edge.
        // Otherwise a child from 50 to 100 in a space from 0 to 200, mapped to a box from 1000 to
        // 1400, gets 1000 + 0.25 * 400 = 1100 and 1000 + 0.5 * 400 = 1200.
        const double part = from == to ? 0 : (value - from) / (to - from);
        return ToInt(std::clamp(start + part * (end - start), -kFarthest, kFarthest));
    };
    const auto x = [&](int32_t value) { return map(value, space.left, space.right, box.left, box.right); };
    const auto y = [&](int32_t value) { return map(value, space.top, space.bottom, box.top, box.bottom); };
    // A space whose edges are swapped mirrors the child, so the edges are sorted again.
    return {std::min(x(child.left), x(child.right)), std::min(y(child.top), y(child.bottom)),
            std::max(x(child.left), x(child.right)), std::max(y(child.top), y(child.bottom))};
}

}  // namespace

DocDrawings::DocDrawings(DocToXwpConverter& converter)
    : m_converter(converter),
      m_storedBlips([this](uint32_t index) { return findBlip(index); }),
      m_mainAnchors(converter.file.bytesWithin(Structure::PlcSpaMom), Fspa::kSize),
      m_headerAnchors(converter.file.bytesWithin(Structure::PlcSpaHdr), Fspa::kSize) {
    // The group is filled in place, so what was read before a damaged record remains usable.
    converter.file.readDispensable(
        [&] { ReadDrawings(converter.file.bytesWithin(Structure::DggInfo), m_drawingGroup); });
    readTextBoxes(Structure::PlcftxbxTxt, TextPart::textBoxes);
    readTextBoxes(Structure::PlcfHdrtxbxTxt, TextPart::headerTextBoxes);
    for (size_t order = 0; const Shape& shape : m_drawingGroup.shapes) {
        // The index serves both to find the shape and to stack it. If an id occurs twice, the
        // first shape keeps it, but the counter still advances so that later indexes stay right.
        m_shapeOrder.emplace(shape.spid, order++);
        // A fill flag that is not set counts as filled; only an explicit false hides the
        // background.
        const bool isShown = converter.file.dop.fDispBkSpSaved && shape.properties.get(art::fFilled) != false;
        if (!shape.has(Shape::kBackground) || !isShown) continue;
        // Fill type 0, also assumed when the type is missing, needs just the document's colour.
        // Other types are remembered as a shape, which createBackground turns into a frame.
        if (shape.properties.get(art::Property::fillType).value_or(0) != 0)
            m_background = &shape;
        else if (shape.properties.has(art::Property::fillColor))
            converter.document.m_nBackgroundColor =
                static_cast<int32_t>(art::ResolveColor(shape.properties, art::Property::fillColor));
    }
}

// Before each drawing is a byte that tells which part of the text it belongs to.
void ReadDrawings(ByteReader dggInfo, art::COfficeArtReader& drawings) {
    while (const std::optional<art::Record> record = art::NextRecord(dggInfo)) {
        if (record->type == art::kDggContainer) drawings.readDggContainer(record->body);
        if (record->type == art::kDgContainer) drawings.readDrawing(record->body);
        // Steps over the byte in front of the next drawing; after the last one there is none to
        // skip.
        if (!dggInfo.atEnd()) dggInfo.skip(1);
    }
}

void DocDrawings::readTextBoxes(Structure structure, TextPart part) {
    const DocFile& file = m_converter.file;
    const Plex plex(file.bytesWithin(structure), kFtxbxsSize);
    // Entries with shape id 0 are left out, so a lookup with 0 finds no text. The index still
    // counts them, because it also selects the text range in the plex.
    for (size_t index = 0; index < plex.count(); ++index)
        if (const uint32_t spid = readTextBoxShape(plex.entry(index)))
            m_txbxEntries.emplace(spid, plex.rangeIn(file.rangeOf(part), index));
}

PictureSource* DocDrawings::findBlip(uint32_t index) {
    DocFile& file = m_converter.file;
    const art::CBlipEntry* entry = m_drawingGroup.findBlip(index);
    if (!entry || entry->size == 0) return nullptr;
    if (entry->embedded.empty()) return &file.pictures.obtain(file.wordDocument, entry->foDelay, {});
    // An embedded blip is a view into the buffer of the table stream, from which the drawing group
    // was read, so the distance between the pointers is its offset in that stream. A blip that is
    // not embedded is found in the main stream at foDelay instead.
    return &file.pictures.obtain(file.table, entry->embedded.data() - file.table->getBuffer().data(), {});
}

std::unique_ptr<CFrame> DocDrawings::createObjectFrame(const Shape& shape, const VxRect& box,
                                                       const StoryContext& context,
                                                       const art::BlipFinder& blips) {
    // Returning null for a group here also leaves out its members, as they are reached only
    // through it.
    if (shape.has(Shape::kDeleted) || shape.properties.get(art::fHidden) == true) return nullptr;
    std::unique_ptr<CFrame> frame = art::CreateFrameForShape(m_converter.document, shape, box);
    art::ApplyShapeProperties(m_converter.document, *frame, shape, blips);
    if (shape.spid != 0) m_converter.numbers.shapes[frame->getId()] = shape.spid;
    if (frame->m_nType == FrameType::textBox) attachTextBoxText(*frame, shape.spid, context);
    CFrameList* members = frame->getChildren();
    if (!members) return frame;

    // The boxes of the members are mapped already, and must not be scaled again.
    frame->normalizeRotatedBox();
    for (const Shape& child : shape.children) {
        if (!child.childAnchor) continue;
        // Without a coordinate space of the group, the child's own anchor serves as the space, so
        // the child fills the whole box of the group.
        const VxRect place =
            MapChild(*child.childAnchor, shape.groupRect.value_or(*child.childAnchor), frame->m_rcFrame);
        if (std::unique_ptr<CFrame> member = createObjectFrame(child, place, context, blips))
            members->append(std::move(member));
    }
    // A group that ends up without members is dropped. For a nested group the caller then skips it
    // too, so emptiness passes outwards.
    return members->isEmpty() ? nullptr : std::move(frame);
}

// The entry is removed while its text is read, so that a text box cannot contain itself.
void DocDrawings::attachTextBoxText(CFrame& frame, uint32_t spid, const StoryContext& context) {
    // Extracting gives an empty node if the shape has no text or its text is being read further up
    // the call chain. At the depth limit an empty node is made instead, which ends the recursion.
    if (auto text = context.depth < Story::kDeepest ? m_txbxEntries.extract(spid)
                                                    : decltype(m_txbxEntries)::node_type()) {
        m_converter.numbers.shapesWithText.insert(spid);
        if (m_converter.file.textOf(text.mapped()) == u"\r")
            m_converter.numbers.shapesWithOneMark.insert(spid);
        const CFillAttr& fill = frame.getDrawObject()->m_Fill;
        frame.setLineList(m_converter.convertGuardedStory(
            text.mapped(),
            {.width = frame.getWidth(),
             .depth = context.depth + 1,
             .inHeaderFooter = context.inHeaderFooter,
             .backdrop = fill.kind == FillKind::solid ? BackdropOf(fill.color) : word::Backdrop::light}));
        // Puts the same node back, so that the shape has its text again when it is converted
        // another time.
        m_txbxEntries.insert(std::move(text));
    }
    // Also runs for a text box that got no text above.
    initFrameText(m_converter.document, frame);
}

std::unique_ptr<CFrame> DocDrawings::createAnchoredObject(Cp cp, const StoryContext& context) {
    const CpRange part =
        m_converter.file.rangeOf(context.inHeaderFooter ? TextPart::headers : TextPart::main);
    const Plex& anchors = context.inHeaderFooter ? m_headerAnchors : m_mainAnchors;
    // Anchors are counted from the start of their part, while cp counts from the start of the
    // whole text. In a part that starts at 5000, cp 5012 looks for an anchor at 12.
    const std::optional<size_t> index = cp < part.end ? anchors.find(cp - part.start) : std::nullopt;
    if (!index) return nullptr;
    const Fspa anchor = readFspa(anchors.entry(*index));
    const auto order = m_shapeOrder.find(anchor.spid);
    if (order == m_shapeOrder.end()) return nullptr;

    const Shape& shape = m_drawingGroup.shapes[order->second];
    std::unique_ptr<CFrame> frame =
        createObjectFrame(shape, MovedToOrigin(anchor.box), context, m_storedBlips);
    if (!frame) return nullptr;
    if (frame->getChildren()) placeGroupChildren(*frame);
    frame->normalizeRotatedBox();
    frame->m_nWrapSide = ValueOfCode(kWrapSides, anchor.wrk);

    word::Placement placement = applyPositionProperties(anchor, shape.properties, context.isCell());
    // The frame was built at the origin, so its left and top now hold just the shift caused by
    // normalising the box. The offsets take it over, otherwise a rotated shape would sit beside
    // its place.
    placement.horizontal.offset = WrapAdd(placement.horizontal.offset, frame->m_rcFrame.left);
    placement.vertical.offset = WrapAdd(placement.vertical.offset, frame->m_rcFrame.top);
    // Puts shapes of headers and footers below those of the main text. With 10 shapes, index 3
    // gives 3 in a header and 13 in the main text.
    const auto zOrder =
        static_cast<int32_t>(order->second + (context.inHeaderFooter ? 0 : m_drawingGroup.shapes.size()));
    word::AlignedFrames::place(m_converter.document, m_converter.roomOf(context),
                               {.placement = placement,
                                .wrap = WrapOf(anchor),
                                .distances = frame->m_rcWrapDist,
                                .isBehindText = anchor.fBelowText || frame->m_bBehindText,
                                .mayOverlap = shape.properties.get(art::fAllowOverlap) != false,
                                .zOrder = zOrder},
                               *frame);
    return frame;
}

// The stream must be at an OfficeArtInlineSpContainer: a shape, and the entry of its blip.
std::unique_ptr<CFrame> DocDrawings::createInlineShape(VxRect box, size_t end, const StoryContext& context) {
    constexpr art::Flag kIsRule{art::Property::groupShapeBooleans, 11};
    DocFile& file = m_converter.file;
    CStream& data = *file.data;
    HeapBlock container;
    std::optional<size_t> blip;
    // Ends at the first blip, or when no further record header fits before the end. The second
    // condition also keeps the subtraction below from wrapping.
    while (!blip && data.tell() + art::RecordHeader::kSize <= end) {
        const art::RecordHeader header = art::ReadStreamRecordHeader(data);
        const size_t size = std::min<size_t>(header.length, end - data.tell()), next = data.tell() + size;
        if (header.type == art::kSpContainer) container = data.readBlock(size);
        if (header.type == art::kFBSE) blip = FindEmbeddedBlip(data, size);
        // Goes to the end of the record however much of it was read, as the search for the blip
        // stops after the fixed part.
        data.seek(next);
    }
    // If no shape can be read, a plain picture frame can still show the blip.
    Shape shape = art::COfficeArtReader::readShape(ByteReader(container.span()))
                      .value_or(Shape{.shapeType = CPresetShape::kPictureFrame});
    // With id 0 the frame is not listed under a shape id and does not pick up the text of a
    // floating text box.
    shape.spid = 0;
    // The width of a rule that is as wide as the text is rounded up from nothing.
    if (box.width() <= 1 && shape.properties.get(kIsRule) == true) box.right = box.left + context.width;
    // The blip index in the shape is ignored, because an inline shape brings its own blip along.
    return createObjectFrame(shape, box, context, [&](uint32_t) -> PictureSource* {
        return blip ? &file.pictures.obtain(file.data, *blip, {}) : nullptr;
    });
}

std::unique_ptr<CFrame> DocDrawings::createInlinePicture(uint32_t fcPic, const StoryContext& context) try {
    CWpDocument& document = m_converter.document;
    CStream& data = *m_converter.file.data;
    data.seek(fcPic);
    const Picf head = readPicf(ByteReader(data.readBlock(Picf::kSize).span()));
    // Limits the stated length to what the stream holds, so that a length that is too large does
    // not move the end past the stream.
    const size_t end = data.tell() + std::min<size_t>(head.lcb - Picf::kSize, data.left());
    const VxRect box = word::BoxOfSize(head.size.x, head.size.y);
    // In this mode a name, preceded by its length in one byte, stands before the records and has
    // to be skipped to reach them.
    if (uint8_t nameSize = 0; head.mm == Picf::MM_SHAPEFILE) {
        data >> nameSize;
        data.skip(nameSize);
    }

    std::unique_ptr<CFrame> frame;
    if (head.mm >= Picf::MM_SHAPE) {
        frame = createInlineShape(box, end, context);
    } else {
        frame = XwpCreatePictureFrame(
            document, document.m_ImagePool->addImage(SharedBytes(data.readBlock(end - data.tell()))));
        frame->setRect(box);
    }
    if (!frame) return nullptr;
    // The properties of the shape may have set wrap distances and a place behind the text. They
    // apply to floating shapes, so they are reset after the shape is built.
    frame->getDrawObject()->m_bUprightBox = true;
    frame->m_nInlineMode = CFrame::kInline;
    frame->m_rcWrapDist = {};
    frame->m_bBehindText = false;
    m_converter.numbers.objects[frame->getId()] = fcPic;
    return frame;
} catch (const DamagedData&) {
    NoteCaughtError("DOC picture");
    return nullptr;
}

// Its storage has a metafile behind the four numbers of its mapping, and in another stream its size.
std::unique_ptr<CFrame> DocDrawings::createObjectPicture(uint32_t number) try {
    constexpr size_t kMappingSize = 8, kSizeAt = 20;
    constexpr double kFullScale = 1000;
    const DocFile& file = m_converter.file;
    const std::optional<size_t> object = file.findObject(number);
    const auto open = [&](std::u16string_view name) {
        // An unknown object matches no entry and ends in the same exception as a missing stream,
        // which the handler of the method turns into null.
        for (const CompoundDirEntry& entry : file.storage.entries())
            if (object && entry.storage == *object && entry.name == name) return file.storage.open(entry);
        throw DamagedData("an object without a picture");
    };
    const std::unique_ptr<CStream> metafile = open(u"\3META"), head = open(u"\3PIC");
    metafile->seek(kMappingSize);
    head->seek(kSizeAt);
    VxPoint size, scale;
    VxRect crop;
    *head >> size.x >> size.y >> crop.left >> crop.top >> crop.right >> crop.bottom >> scale.x >> scale.y;
    std::unique_ptr<CFrame> frame = XwpCreatePictureFrame(
        m_converter.document,
        m_converter.document.m_ImagePool->addImage(SharedBytes(metafile->readBlock(metafile->left()))));
    // The scale is in thousandths and applies to what is left after cropping: a width of 2000 with
    // 100 cut from each side and a scale of 500 gives 1800 * 500 / 1000 = 900. The leading 1.0
    // makes the whole calculation floating-point, so large values do not overflow.
    frame->setRect(word::BoxOfSize(ToInt((1.0 * size.x - crop.left - crop.right) * scale.x / kFullScale),
                                   ToInt((1.0 * size.y - crop.top - crop.bottom) * scale.y / kFullScale)));
    frame->m_nInlineMode = CFrame::kInline;
    return frame;
} catch (const DamagedData&) {
    NoteCaughtError("the picture of an object in a DOC file");
    return nullptr;
}

std::unique_ptr<CFrame> DocDrawings::createBackground(const CPageSize& page) {
    std::unique_ptr<CFrame> frame =
        m_background ? createObjectFrame(*m_background, {0, 0, page.width, page.height}, {}, m_storedBlips)
                     : nullptr;
    if (!frame) return nullptr;
    // The frame covers the page, so it has to lie behind the text.
    frame->m_bBehindText = true;
    frame->getDrawObject()->m_Stroke.color = kNoColor;
    return frame;
}

}  // namespace kx::doc
