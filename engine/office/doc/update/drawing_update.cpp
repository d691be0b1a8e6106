/*
 * Writes the drawings of a file again, keeping the bytes of shapes that the user did not touch.
 * ShapeEdits compares two states of the document and notes the looks of edited shapes. The
 * constructor of DrawingUpdate then indexes the records of the file by shape id and gives ids to
 * new shapes, and setTextBoxes has to supply the numbers of the texts before write() runs. For
 * each shape write() copies its record, merges the changes into it, or builds it from the
 * document. Drawings are written to memory first, because the group record ahead of them needs
 * their counts, ids and pictures.
 */
#include "engine/office/doc/update/drawing_update.h"

#include <algorithm>

#include "engine/common/task/task.h"
#include "engine/office/art/build_shape.h"
#include "engine/office/doc/reader/drawings.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"

namespace kx::doc {

namespace {

using art::CShapePropTable;
using art::Property;
using Shape = art::COfficeArtShape;

constexpr uint32_t kFlips = Shape::kFlipH | Shape::kFlipV;
// The order matters: the index of a part here is its index in m_drawings, and also the byte that
// stands before its drawing in the file.
constexpr std::array kAnchorParts = {TextPart::main, TextPart::headers};

template <typename Visit>
void ForEachShape(const PlacedShape& shape, Visit visit) {
    // A group comes before its members, and members of members are visited too.
    visit(shape);
    for (const PlacedShape& member : shape.members) ForEachShape(member, visit);
}

// Numbers from kNewShape on are those of the document for shapes that the file does not have yet.
// nameShape() replaces them with real ids.
bool IsInFile(uint32_t number) { return number < kNewShape; }

// ---- Comparing

ShapeLook LookOf(const DocWriterState& state, const PlacedShape& placed, art::BlipStoreWriter& blips) {
    CFrame& frame = *placed.frame;
    // The former and the present look are both computed from a frame in this way, so values that
    // the file states differently do not appear as edits.
    return {art::BuildShapeProperties(state.document, frame, blips), art::AdjustValuesOf(frame),
            AnchorOf(frame, art::GetFileBox(frame)), art::GetFileBox(frame), placed.members.size()};
}

bool HaveSameForm(const ShapeLook& a, const ShapeLook& b) {
    // A text box and a rectangle count as one form, so a change between them keeps the record from
    // the file. A change between a group and a single shape does not.
    const auto formOf = [](const Shape& shape) {
        return shape.shapeType == CPresetShape::kTextBox ? CPresetShape::kRectangle : shape.shapeType;
    };
    return formOf(a.shape) == formOf(b.shape) && a.shape.has(Shape::kGroup) == b.shape.has(Shape::kGroup);
}

bool IsSameLook(const EditedShape& edit) {
    // Position and size are left out here; isSameInside() compares the boxes itself.
    const auto& [before, now] = edit;
    return HaveSameForm(before, now) && before.adjusts == now.adjusts &&
           (before.shape.flags & kFlips) == (now.shape.flags & kFlips) &&
           art::ChangedProperties(before.shape.properties, now.shape.properties).empty();
}

// Coordinates can have extreme values, and the wrapping subtraction keeps them from overflowing a
// signed number.
VxPoint ExtentOf(const VxRect& box) { return {WrapSub(box.right, box.left), WrapSub(box.bottom, box.top)}; }
VxRect Within(const ShapeLook& group, VxRect box) {
    // The look must be that of a group, as groupRect is read unchecked. If a group moves from left
    // 100 to 300 and its member from 150 to 350, the result is 50 both times, so the member did
    // not move inside it.
    const VxPoint origin = group.shape.groupRect->topLeft();
    return box.offsetBy(-origin.x, -origin.y);
}

// ---- Records

bool IsPropertyTable(uint16_t type) {
    return type == art::kFOPT || type == art::kSecondaryFOPT || type == art::kTertiaryFOPT;
}

// The table of all records of this type.
CShapePropTable TableOf(ByteReader shape, art::RecordType type) {
    CShapePropTable table;
    while (const auto record = art::NextRecord(shape))
        if (record->type == type) table.read(*record);
    return table;
}

void CopyAll(CStream& out, ByteReader shape, art::RecordType type) {
    while (const auto record = art::NextRecord(shape))
        if (record->type == type) art::CopyRecord(out, *record);
}

void WriteNumber(CStream& out, art::RecordType type, uint32_t value) {
    art::WriteRecord(out, type, 0, 0, [&] { out << value; });
}

void CollectPictures(ByteReader records, std::set<uint32_t>& pictures) {
    art::ForEachAtom(records, [&](const art::Record& record) {
        if (!IsPropertyTable(record.type)) return;
        CShapePropTable table;
        table.read(record);
        // The value of such a property is the number of a picture in the store, counted from 1. A
        // complex property has its data behind the table instead, so its value is no such number.
        for (const auto& [id, property] : table.entries())
            if (property.isBlipId && !property.isComplex) pictures.insert(property.value);
    });
}

}  // namespace

ShapeEdits::ShapeEdits(const DocWriterState& former, const DocWriterState& present) {
    // The looks need a store for their pictures, but its contents are thrown away. Its numbers
    // serve for comparison alone, which is why rewriteShape() builds changed pictures again.
    CMemStream scratch;
    art::BlipStoreWriter pictures(scratch);
    std::map<uint32_t, const PlacedShape*> before;
    const auto hasNewText = [&](const PlacedShape& shape) {
        return std::ranges::count(present.newShapeTexts, shape.spid, &NewShapeText::shape) != 0;
    };
    for (const TextPart part : kAnchorParts) {
        const std::vector<const PlacedShape*> was = former.drawings.shapesOf(part),
                                              is = present.drawings.shapesOf(part);
        for (const PlacedShape* shape : was)
            ForEachShape(*shape, [&](const PlacedShape& each) { before.emplace(each.spid, &each); });
        // Shapes that only one state has are skipped, so adding or deleting does not count as
        // restacking. From 1, 2, 3 to 1, 3, 4 both orders are 1, 3. From 1, 2, 3 to 3, 1, 4 they
        // are 1, 3 and 3, 1.
        const auto orderOf = [](const auto& shapes, const auto& others) {
            std::vector<uint32_t> order;
            for (const PlacedShape* shape : shapes)
                if (std::ranges::count(others, shape->spid, &PlacedShape::spid) != 0)
                    order.push_back(shape->spid);
            return order;
        };
        if (orderOf(was, is) != orderOf(is, was)) restacked.insert(part);
        for (const PlacedShape* shape : is) {
            // An edit is noted for the outermost shape as a whole: if its frame was edited or a
            // member has new text, the looks of all members are compared as well.
            bool isEdited = IsEdited(*shape->frame);
            ForEachShape(*shape, [&](const PlacedShape& each) { isEdited |= hasNewText(each); });
            if (!isEdited) continue;
            ForEachShape(*shape, [&](const PlacedShape& each) {
                // A shape that is new, or that the former state lacks, gets no entry, and
                // writeChanged() then builds it from the document. Of a shape that occurs several
                // times, the first is kept.
                if (const auto known = before.find(each.spid); known != before.end() && IsInFile(each.spid))
                    shapes.try_emplace(each.spid, EditedShape{LookOf(former, *known->second, pictures),
                                                              LookOf(present, each, pictures)});
            });
        }
    }
}

DrawingUpdate::DrawingUpdate(const DocFile& file, const DocWriterState& present, const ShapeEdits& edits,
                             const std::set<uint32_t>& gone)
    : m_file(file), m_present(present), m_edits(edits), m_gone(gone) {
    // This has to come first, since takeShapes() needs the numbers of the drawings, the clusters
    // and the highest id of the file to make new ones.
    readSource();
    for (size_t index = 0; index < kAnchorParts.size(); ++index)
        takeShapes(m_drawings[index], kAnchorParts[index]);
}

// ---- The drawings of the file

void DrawingUpdate::readSource() {
    ByteReader source = m_file.bytesOf(Structure::DggInfo);
    ReadDrawings(source, m_source);
    // The byte behind a record says to which part the next drawing belongs: 0 for the main text, 1
    // for headers. Drawings with other values are ignored.
    for (size_t next = 0; const auto record = art::NextRecord(source);) {
        if (record->type == art::kDggContainer) m_group = record;
        if (record->type == art::kDgContainer && next < m_drawings.size()) m_drawings[next].record = record;
        if (!source.atEnd()) next = source.u8();
    }
    for (Drawing& drawing : m_drawings) {
        ByteReader parts = drawing.record ? drawing.record->body : ByteReader();
        for (bool isFirst = true; const auto part = art::NextRecord(parts);) {
            if (part->type == art::kFDG) drawing.number = part->instance;
            // The first group holds all shapes of the drawing. The flag is cleared only when a
            // group is met, because the type is tested before it.
            if (part->type == art::kSpgrContainer && std::exchange(isFirst, false))
                indexShapes(part->body, 0);
        }
    }
}

void DrawingUpdate::indexShapes(ByteReader group, int32_t depth) {
    constexpr int32_t kDeepest = 64;
    // A limit on the depth makes a damaged file fail with an error before the recursion can
    // exhaust the stack.
    if (depth > kDeepest) throw DamagedData("groups of shapes are nested too deeply");
    // The caller has entered the group under the id of this shape already, with the record of the
    // whole group. For the outermost group nothing is entered.
    art::NextRecord(group);  // the group's own shape
    while (const auto record = art::NextRecord(group)) {
        // An id of 0 is not entered, and of two records with one id the first is kept.
        if (const uint32_t spid = art::ShapeIdOf(*record)) m_records.try_emplace(spid, *record);
        if (record->type == art::kSpgrContainer) indexShapes(record->body, depth + 1);
    }
}

// ---- Those of the document

void DrawingUpdate::takeShapes(Drawing& drawing, TextPart anchors) {
    drawing.isRestacked = m_edits.restacked.contains(anchors);
    std::set<uint32_t> taken;
    for (const PlacedShape* shape : m_present.drawings.shapesOf(anchors)) {
        const bool isRepeated = !taken.insert(shape->spid).second;  // a header can be there several times
        if (isRepeated || (shape->spid & kFramedText)) continue;
        // Checked before the shape is named, because newSpid() puts the drawing's number into a
        // cluster and the number is set here.
        if (!drawing.record && !IsInFile(shape->spid)) createDrawing(drawing);
        drawing.shapes.push_back(nameShape(drawing, *shape));
        // The ids of shapes inside groups are remembered so that slotsOf() drops their old records
        // from the top level when the user has grouped them.
        for (const PlacedShape& member : drawing.shapes.back().members)
            ForEachShape(member, [&](const PlacedShape& each) { m_members.insert(each.spid); });
    }
}

void DrawingUpdate::createDrawing(Drawing& drawing) {
    // The number is one above the highest in use: if the main text has drawing 1 and the headers
    // have none, theirs becomes 2.
    for (const Drawing& other : m_drawings) drawing.number = std::max(drawing.number, other.number);
    ++drawing.number;
    const Shape patriarch{.spid = newSpid(drawing),
                          .flags = Shape::kGroup | Shape::kPatriarch,
                          .groupRect = VxRect(0, 0, 0, 0)};
    // The new drawing is built as bytes and then parsed, so the rest of the code can treat it like
    // one from the file. The count and last id written here are replaced by SetShapeCount().
    drawing.own = art::Capture([&](CStream& out) {
        art::WriteContainer(out, art::kDgContainer, 0, [&] {
            art::WriteRecord(out, art::kFDG, 0, drawing.number,
                             [&] { out << uint32_t{1} << patriarch.spid; });
            art::WriteContainer(out, art::kSpgrContainer, 0, [&] {
                art::WriteContainer(out, art::kSpContainer, 0,
                                    [&] { art::WriteShapeRecords(out, patriarch); });
            });
        });
    });
    // The record refers to the bytes in `own`, which must stay unchanged for as long as it is
    // used.
    ByteReader bytes(drawing.own);
    drawing.record = art::NextRecord(bytes);
}

uint32_t DrawingUpdate::newSpid(Drawing& drawing) {
    constexpr uint32_t kMost = DrawingWriter::kIdsInCluster;
    std::vector<art::COfficeArtReader::IdCluster>& clusters = m_source.clusters;
    // newIds is an index and no pointer, since the vector grows and can move its elements.
    if (!drawing.newIds || clusters[*drawing.newIds].shapeCount == kMost) {
        constexpr size_t kMostClusters = 1 << 16;
        // New ids must lie beyond all in the file, even if its list of clusters is too short. With
        // 1024 ids in a cluster, a highest id of 3077 gives 3. One known cluster is then filled up
        // to three, the new one has index 3, and its first id is 4 * 1024 = 4096.
        const size_t used = m_records.empty() ? 0 : m_records.rbegin()->first / kMost;
        // Without this limit a damaged id could make the list of clusters enormous.
        if (used > kMostClusters) throw DamagedData("ids of shapes beyond all others");
        clusters.resize(std::max(clusters.size(), used));
        clusters.push_back({drawing.number, 0});
        drawing.newIds = clusters.size() - 1;
    }
    return static_cast<uint32_t>(*drawing.newIds + 1) * kMost + clusters[*drawing.newIds].shapeCount++;
}

PlacedShape DrawingUpdate::nameShape(Drawing& drawing, PlacedShape shape) {
    // The frame is entered under the document's own number, before that is replaced, because
    // writeAnchor() asks for it by that number.
    m_frames.emplace(shape.spid, shape.frame);
    if (!IsInFile(shape.spid)) {
        // The map gives a shape the same id each time it is named.
        const auto [known, isNew] = m_newIds.try_emplace(shape.spid);
        if (isNew) known->second = newSpid(drawing);
        shape.spid = known->second;
    }
    for (PlacedShape& member : shape.members) member = nameShape(drawing, member);
    return shape;
}

uint32_t DrawingUpdate::spidOf(uint32_t number) const {
    // The number of a new shape must have been through nameShape(), or at() throws.
    return IsInFile(number) ? number : m_newIds.at(number);
}

// ---- Their places in the text

void DrawingUpdate::writeAnchor(uint32_t number, ByteReader inFile, ByteWriter& out) const {
    // No bytes means that the file has no anchor for the shape, so all of it comes from the frame.
    if (inFile.atEnd()) {
        const CFrame& frame = *m_frames.at(number);
        Fspa anchor = AnchorOf(frame, art::GetFileBox(frame));
        anchor.spid = spidOf(number);
        return writeFspa(anchor, out);
    }
    const auto edit = m_edits.shapes.find(number);
    if (edit == m_edits.shapes.end()) return void(out.bytes(inFile.bytes(Fspa::kSize)));
    const Fspa &before = edit->second.before.anchor, &now = edit->second.now.anchor;
    Fspa anchor = readFspa(inFile);
    // A field is taken over only if the user changed it; otherwise the file's value stays, even
    // where the document would state it differently.
    const auto take = [&](auto member) {
        if (now.*member != before.*member) anchor.*member = now.*member;
    };
    // Size and position are carried separately. If the file has 100 to 300 and the document's left
    // goes from 101 to 151 with the same width, the new left is 151, the width stays 200 and the
    // right becomes 351.
    const VxPoint sizeBefore = ExtentOf(before.box), sizeNow = ExtentOf(now.box);
    VxPoint size = ExtentOf(anchor.box);
    if (sizeNow.x != sizeBefore.x) size.x = sizeNow.x;
    if (sizeNow.y != sizeBefore.y) size.y = sizeNow.y;
    // A new reference for the position needs the new coordinate as well, because the old one was
    // measured from elsewhere.
    if (now.box.left != before.box.left || now.bx != before.bx) anchor.box.left = now.box.left;
    if (now.box.top != before.box.top || now.by != before.by) anchor.box.top = now.box.top;
    anchor.box.right = WrapAdd(anchor.box.left, size.x);
    anchor.box.bottom = WrapAdd(anchor.box.top, size.y);
    take(&Fspa::bx);
    take(&Fspa::by);
    take(&Fspa::wr);
    take(&Fspa::wrk);
    take(&Fspa::fBelowText);
    take(&Fspa::fAnchorLock);
    writeFspa(anchor, out);
}

void DrawingUpdate::setTextBoxes(TextPart anchors, const std::vector<TextBox>& boxes) {
    Drawing& drawing = m_drawings[anchors == TextPart::main ? 0 : 1];
    // Texts are numbered from 1 in the order of `boxes`. Their spid has to be the final id, as the
    // shapes that are looked up by it have been named by then.
    for (uint32_t number = 1; const TextBox& box : boxes) {
        m_textNumbers[box.spid] = number;
        // inFile counts from 0 but the numbers in the shapes from 1. If the third text of the file
        // is now the second, entry 3 becomes 2.
        if (box.inFile)
            drawing.textNumbers[static_cast<uint32_t>(*box.inFile) + 1] = number;
        else
            m_newTexts.insert(box.spid);
        ++number;
    }
}

PlacedShape DrawingUpdate::withTextNumbers(PlacedShape shape) const {
    const auto number = m_textNumbers.find(shape.spid);
    shape.textNumber = number == m_textNumbers.end() ? 0 : number->second;
    for (PlacedShape& member : shape.members) member = withTextNumbers(member);
    return shape;
}

// `inFile` is its lTxid there; 0 for none.
uint32_t DrawingUpdate::textIdOf(const Drawing& drawing, uint32_t spid, uint32_t inFile) const {
    constexpr int kShift = DrawingWriter::kTextNumberShift;
    constexpr uint32_t kPlaceInChain = (1u << kShift) - 1;
    // A new text starts a chain, so its lower bits are 0.
    if (m_newTexts.contains(spid)) return m_textNumbers.at(spid) << kShift;
    // The upper bits are the number of the text, the lower ones the place in its chain, which is
    // kept. With a shift of 16 and text 3 now being 2, 0x30001 becomes 0x20001. An id whose text
    // has no new number is returned as it is, and so is 0.
    const auto number = drawing.textNumbers.find(inFile >> kShift);
    return number == drawing.textNumbers.end() ? inFile : number->second << kShift | (inFile & kPlaceInChain);
}

// ---- Writing

bool DrawingUpdate::hasNewText(const PlacedShape& shape) const {
    bool hasText = false;
    ForEachShape(shape, [&](const PlacedShape& each) { hasText |= m_newTexts.contains(each.spid); });
    return hasText;
}

// Whether a group still looks the same, wherever it is.
bool DrawingUpdate::isSameInside(const PlacedShape& shape) const {
    const auto edit = m_edits.shapes.find(shape.spid);
    // Without an entry there is nothing to compare, so the members are not taken to be the same.
    if (edit == m_edits.shapes.end()) return false;
    const auto& [before, now] = edit->second;
    return before.memberCount == now.memberCount &&
           std::ranges::all_of(shape.members, [&](const auto& member) {
               const auto inside = m_edits.shapes.find(member.spid);
               return inside != m_edits.shapes.end() && IsSameLook(inside->second) &&
                      Within(before, inside->second.before.box) == Within(now, inside->second.now.box) &&
                      isSameInside(member);
           });
}

// Copies a shape, with the present numbers of the texts.
void DrawingUpdate::copyShape(CStream& out, const Drawing& drawing, const art::Record& record) const {
    // The numbers are replaced in the copy, which works because old and new have the same size and
    // no length changes.
    art::Bytes copy = art::Capture([&](CStream& bytes) { art::CopyRecord(bytes, record); });
    const auto renumber = [&](ByteReader number) {
        // `place` points into the copy, and its distance from the start gives the offset to write
        // at. Reading goes through a second reader so that `number` still stands before the value.
        const uint8_t* place = ByteReader(number).bytes(sizeof(uint32_t)).data();
        // The id 0 belongs to no shape, so the number in the file alone decides. Shapes with new
        // text do not come here.
        std::ranges::copy(ByteWriter().u32(textIdOf(drawing, 0, number.u32())).data(),
                          copy.begin() + (place - copy.data()));
    };
    art::ForEachAtom(ByteReader(copy), [&](const art::Record& part) {
        constexpr size_t kEntrySize = 6;
        constexpr uint16_t kIdBits = 0x3FFF;
        if (part.type == art::kClientTextbox && part.body.left() >= sizeof(uint32_t)) renumber(part.body);
        if (!IsPropertyTable(part.type)) return;
        // An entry is two bytes of id and flags and four of value. The loop stops at the stated
        // count or at the end of the record, whichever is first, and does not touch the data of
        // complex properties behind the entries.
        for (size_t at = 0; at < part.instance * kEntrySize && at + kEntrySize <= part.body.left();
             at += kEntrySize) {
            ByteReader entry = part.body.partAt(at, kEntrySize);
            // Reading the id has moved `entry` to its value, which is what renumber() expects.
            if (static_cast<Property>(entry.u16() & kIdBits) == Property::lTxid) renumber(entry);
        }
    });
    art::WriteBytes(out, copy);
}

void DrawingUpdate::rewriteShape(CStream& out, const Drawing& drawing, const art::Record& own,
                                 const PlacedShape& placed, bool isMember, bool isPlacedAnew) {
    const auto& [before, now] = m_edits.shapes.at(placed.spid);
    CShapePropTable wanted = now.shape.properties;
    std::set<Property> changed = art::ChangedProperties(before.shape.properties, wanted);
    // Determined before rotation is added below, so being placed anew does not by itself cost the
    // shape its metroBlob.
    const bool isAsBefore = changed.empty() && ExtentOf(before.box) == ExtentOf(now.box);
    if (isPlacedAnew) changed.insert(Property::rotation);
    // The pictures in `now` have numbers from the discarded store of ShapeEdits. The properties
    // are built again so that they refer to the store that is being written.
    if (changed.contains(Property::pib) || changed.contains(Property::fillBlip))
        wanted = art::BuildShapeProperties(m_present.document, *placed.frame, *m_newPictures).properties;

    // The shape from the file is the base, and only the changed properties are merged into it. The
    // rest keeps the values of the file, including those that the document does not know.
    Shape shape = *art::COfficeArtReader::readShape(own.body);
    shape.properties = TableOf(own.body, art::kFOPT);
    for (const Property id : changed)
        art::MergeProperty(id, before.shape.properties, wanted, shape.properties);
    art::MergeAdjustValues(before.adjusts, now.adjusts, shape.properties);
    const uint32_t textId = textIdOf(drawing, placed.spid, shape.properties.get(Property::lTxid).value_or(0));
    if (textId != 0) shape.properties.addProperty(Property::lTxid, textId);
    // Flips, rotation and the box belong together, so a shape that is placed anew takes all of
    // them from the present look.
    if (isPlacedAnew || (before.shape.flags & kFlips) != (now.shape.flags & kFlips))
        shape.flags = (shape.flags & ~kFlips) | (now.shape.flags & kFlips);
    // A shape can have entered or left a group since the file was written, so the flag and the
    // anchor inside the group follow its present place.
    shape.flags = isMember ? shape.flags | Shape::kChild : shape.flags & ~Shape::kChild;
    if (!isMember) shape.childAnchor.reset();
    if (isMember && isPlacedAnew) shape.childAnchor = now.box;
    if (shape.groupRect && isPlacedAnew) shape.groupRect = now.shape.groupRect;

    // Newer programs read the shape from its metroBlob, which would hide the changes.
    CShapePropTable position = TableOf(own.body, art::kTertiaryFOPT);
    if (!isAsBefore) position.remove(Property::metroBlob);
    const CShapePropTable wantedPosition = PositionPropertiesOf(m_present.document, *placed.frame);
    // PositionPropertiesOf() must give the relation, which is read unchecked; a missing alignment
    // is written as 0.
    const auto place = [&](Property alignment, Property relation) {
        position.addProperty(alignment, wantedPosition.get(alignment).value_or(0));
        position.addProperty(relation, *wantedPosition.get(relation));
    };
    // The same conditions as in writeAnchor(), so that the two statements of the position change
    // together.
    if (now.anchor.box.left != before.anchor.box.left || now.anchor.bx != before.anchor.bx)
        place(Property::posh, Property::posrelh);
    if (now.anchor.box.top != before.anchor.box.top || now.anchor.by != before.anchor.by)
        place(Property::posv, Property::posrelv);
    if (now.anchor.fAnchorLock != before.anchor.fAnchorLock)
        position.set(art::fPseudoInline, now.anchor.fAnchorLock);

    art::WriteContainer(out, art::kSpContainer, 0, [&] {
        art::WriteShapeRecords(out, shape);
        CopyAll(out, own.body, art::kSecondaryFOPT);
        if (!position.entries().empty()) position.serialize(out, art::kTertiaryFOPT);
        // A member has its place from childAnchor, so only an outermost shape gets this record.
        if (!isMember) WriteNumber(out, art::kClientAnchor, 0);
        WriteNumber(out, art::kClientData, 1);
        if (textId != 0) WriteNumber(out, art::kClientTextbox, textId);
    });
}

void DrawingUpdate::writeChanged(CStream& out, const Drawing& drawing, const PlacedShape& shape,
                                 bool isMember) {
    // A document can have very many shapes, so other work gets a turn before each of them.
    YieldToNextTask();
    const auto edit = m_edits.shapes.find(shape.spid);
    const auto record = m_records.find(shape.spid);
    const std::optional<art::Record> own =
        record == m_records.end() ? std::nullopt : art::OwnContainer(record->second);
    // Merging needs an entry in the edits, a record in the file and the same form before and
    // after. If one is lacking, the shape is built from the document.
    if (edit == m_edits.shapes.end() || !own || !HaveSameForm(edit->second.before, edit->second.now))
        return m_present.drawings.writeShape(out, withTextNumbers(shape), isMember, *m_newPictures);
    // A member is always placed anew here, because its group then gets a new groupRect and the old
    // anchors would not fit it.
    if (record->second.type != art::kSpgrContainer)
        return rewriteShape(out, drawing, *own, shape, isMember, isMember);
    // If only the group as a whole moved or changed, its groupRect and the records of its members
    // can stay, as they agree with each other. Otherwise both are written in the present
    // coordinates; mixing the two would displace the members.
    const bool keepsMembers = !isMember && isSameInside(shape) && !hasNewText(shape);
    art::WriteContainer(out, art::kSpgrContainer, 0, [&] {
        rewriteShape(out, drawing, *own, shape, isMember, !keepsMembers);
        if (!keepsMembers) {
            for (const PlacedShape& member : shape.members) writeChanged(out, drawing, member, true);
            return;
        }
        ByteReader members = record->second.body;
        art::NextRecord(members);  // the group's own shape
        while (const auto member = art::NextRecord(members)) copyShape(out, drawing, *member);
    });
}

void DrawingUpdate::writeShape(CStream& out, const Drawing& drawing, const Slot& slot) {
    // A slot without a shape has a record from the file and is copied, so the code below can rely
    // on slot.shape.
    const bool isUnchanged =
        slot.record &&
        (!slot.shape || (!m_edits.shapes.contains(slot.shape->spid) && !hasNewText(*slot.shape)));
    if (isUnchanged) return copyShape(out, drawing, *slot.record);
    writeChanged(out, drawing, *slot.shape, false);
}

// Shapes that the document does not know keep their places, and new ones are above those that they cover.
std::vector<DrawingUpdate::Slot> DrawingUpdate::slotsOf(const Drawing& drawing, ByteReader group) const {
    std::vector<Slot> slots, known;
    while (const auto record = art::NextRecord(group)) {
        const uint32_t spid = art::ShapeIdOf(*record);
        const auto shape = std::ranges::find(drawing.shapes, spid, &PlacedShape::spid);
        const bool isShown = shape != drawing.shapes.end();
        // A record that the document does not show is kept unless its shape was deleted or is now
        // inside a group.
        if (isShown || (!m_gone.contains(spid) && !m_members.contains(spid)))
            slots.push_back({record, isShown ? &*shape : nullptr});
    }
    if (drawing.isRestacked) {
        for (const Slot& slot : slots)
            if (slot.shape) known.push_back(slot);
        // The pointers lead into drawing.shapes, so sorting them gives the order of the document.
        std::ranges::sort(known, {}, &Slot::shape);
        // The known shapes are spread over the places that known ones had. With records A, x, B,
        // of which x is unknown, and B, A in the document, the result is B, x, A.
        for (auto next = known.begin(); Slot & slot : slots)
            if (slot.shape) slot = *next++;
    }
    // A shape without a record goes directly behind the one before it in the document, or to the
    // start if it is the first. For A, N, B in the document and records A, x, B this gives A, N,
    // x, B.
    auto place = slots.begin();
    for (const PlacedShape& shape : drawing.shapes) {
        auto own = std::ranges::find(slots, &shape, &Slot::shape);
        if (own == slots.end()) own = slots.insert(place, {{}, &shape});
        // Set again each time, since an insertion makes the old iterator invalid.
        place = own + 1;
    }
    return slots;
}

void DrawingUpdate::writeDrawing(CStream& out, const Drawing& drawing) {
    bool isFirstGroup = true;
    const auto replaceGroup = [&](const art::Record& record) {
        // Only the first group is replaced. The flag is not touched by records of other types, and
        // for all but that group the answer is false.
        if (record.type != art::kSpgrContainer || !std::exchange(isFirstGroup, false)) return false;
        art::WriteLike(out, record, [&] {
            ByteReader shapes = record.body;
            // The shape of the outermost group is read and copied first, so slotsOf() gets just
            // the records behind it.
            if (const auto patriarch = art::NextRecord(shapes)) art::CopyRecord(out, *patriarch);
            for (const Slot& slot : slotsOf(drawing, shapes)) writeShape(out, drawing, slot);
        });
        return true;
    };
    art::RewriteContainer(out, *drawing.record, replaceGroup);
}

// Each of a file's drawings has its number of shapes, and the last id that was given to one.
static void SetShapeCount(art::Bytes& drawing, uint32_t lastNewId) {
    // The count is known only when the drawing is complete, so it is written over the old one in
    // place, and the drawing keeps its length.
    ByteReader bytes(drawing);
    const ByteReader parts = art::NextRecord(bytes)->body;
    for (ByteReader rest = parts; const auto part = art::NextRecord(rest);) {
        if (part->type != art::kFDG || part->body.left() < 2 * sizeof(uint32_t)) continue;
        const uint8_t* place = ByteReader(part->body).bytes(2 * sizeof(uint32_t)).data();
        // The last id never becomes lower than the one in the file. A lastNewId of 0 means that no
        // id was added.
        const uint32_t lastId =
            std::max(part->body.partAt(sizeof(uint32_t), sizeof(uint32_t)).u32(), lastNewId);
        std::ranges::copy(ByteWriter().u32(art::CountShapes(parts)).u32(lastId).data(),
                          drawing.begin() + (place - drawing.data()));
        return;
    }
}

void DrawingUpdate::write(CStream& out, CStream& wordDocument) {
    // New pictures are numbered from behind those of the file, and writePictures() appends their
    // entries in the same order.
    m_newPictures.emplace(wordDocument, m_source.blips.size());
    std::array<art::Bytes, 2> drawings;
    std::set<uint32_t> shownBefore, shown;
    uint32_t count = 0, drawingCount = 0;
    for (size_t index = 0; index < m_drawings.size(); ++index) {
        const Drawing& drawing = m_drawings[index];
        if (!drawing.record) continue;
        CollectPictures(drawing.record->body, shownBefore);
        drawings[index] = art::Capture([&](CStream& bytes) { writeDrawing(bytes, drawing); });
        // The id that newSpid() gave last. With 1024 ids in a cluster, index 3 and a count of 2 it
        // is 4096 + 2 - 1 = 4097. The count is at least 1, as newIds is set only when an id is
        // given.
        const uint32_t lastNewId =
            drawing.newIds ? static_cast<uint32_t>(*drawing.newIds + 1) * DrawingWriter::kIdsInCluster +
                                 m_source.clusters[*drawing.newIds].shapeCount - 1
                           : 0;
        SetShapeCount(drawings[index], lastNewId);
        const ByteReader bytes(drawings[index]);
        CollectPictures(bytes, shown);
        // The header of the drawing itself is cut off, so that CountShapes() gets its parts.
        count += art::CountShapes(
            ByteReader(bytes).partAt(art::RecordHeader::kSize, bytes.left() - art::RecordHeader::kSize));
        ++drawingCount;
    }
    if (!m_group && drawingCount == 0) return;

    std::set<uint32_t> gone;
    // Both sets are sorted, as set_difference requires. A picture that no shape in the file's
    // drawings showed is in neither, so its entry stays.
    std::ranges::set_difference(shownBefore, shown, std::inserter(gone, gone.end()));
    const std::vector<art::COfficeArtReader::IdCluster>& clusters = m_source.clusters;
    art::WriteContainer(out, art::kDggContainer, 0, [&] {
        art::WriteRecord(out, art::kFDGG, 0, 0, [&] {
            const auto firstUnused =
                static_cast<uint32_t>((clusters.size() + 1) * DrawingWriter::kIdsInCluster);
            // The highest id stays at least that of the file and lies beyond the last cluster. The
            // number of clusters is written as one more than there are entries, as the format
            // demands.
            out << std::max(m_source.spidMax, firstUnused) << static_cast<uint32_t>(clusters.size() + 1)
                << count << drawingCount;
            for (const auto& cluster : clusters) out << cluster.drawing << cluster.shapeCount;
        });
        // Called after all drawings are written, because the new pictures are collected while that
        // is done.
        writePictures(out, wordDocument, gone);
        for (ByteReader rest = m_group ? m_group->body : ByteReader();
             const auto record = art::NextRecord(rest);)
            if (record->type != art::kFDGG && record->type != art::kBStoreContainer)
                art::CopyRecord(out, *record);
    });
    for (size_t index = 0; index < drawings.size(); ++index)
        if (!drawings[index].empty()) {
            // The byte by which readSource() tells the main text from the headers.
            out << static_cast<uint8_t>(index);
            art::WriteBytes(out, drawings[index]);
        }
}

// The pictures of floating shapes lie in the main stream, and each entry of the store says where. What only
// deleted shapes showed does not stay in the file.
void DrawingUpdate::writePictures(CStream& out, CStream& wordDocument, const std::set<uint32_t>& gone) {
    constexpr size_t kDelayAt = 28;
    std::vector<art::Record> inFile;
    for (ByteReader rest = m_group ? m_group->body : ByteReader(); const auto store = art::NextRecord(rest);)
        if (store->type == art::kBStoreContainer)
            for (ByteReader entries = store->body; const auto entry = art::NextRecord(entries);)
                inFile.push_back(*entry);
    const size_t count = inFile.size() + m_newPictures->entries().size();
    if (count == 0) return;
    art::WriteContainer(out, art::kBStoreContainer, static_cast<uint16_t>(count), [&] {
        for (uint32_t number = 1; const art::Record& entry : inFile) {
            if (gone.contains(number++)) {
                // The number of a picture is its position in the store, so an empty entry takes
                // the place of a dropped one. Removing it would shift the numbers that the other
                // shapes use.
                art::CBlipEntry{.foDelay = UINT32_MAX}.write(out);
                continue;
            }
            art::WriteLike(out, entry, [&] {
                ByteReader body = entry.body;
                // An entry too short to have an offset is copied as it is.
                if (body.left() < kDelayAt + sizeof(uint32_t)) return art::WriteBytes(out, body);
                art::WriteBytes(out, body.bytes(kDelayAt));
                // Reading the offset moves `body` past it, so the bytes before and after are
                // copied unchanged and only the offset is new.
                out << copyPicture(body.u32(), wordDocument);
                art::WriteBytes(out, body);
            });
        }
        for (const art::CBlipEntry& entry : m_newPictures->entries()) entry.write(out);
    });
}

uint32_t DrawingUpdate::copyPicture(uint32_t foDelay, CStream& wordDocument) {
    CStream& source = *m_file.wordDocument;
    // The map starts with the old offset, which is also the result if nothing can be copied.
    // Entries that share an offset get one copy of the picture.
    const auto [known, isNew] = m_pictures.try_emplace(foDelay, foDelay);
    if (!isNew || foDelay == UINT32_MAX || foDelay + art::RecordHeader::kSize > source.getSize())
        return known->second;
    source.seek(foDelay);
    const art::RecordHeader header = art::ReadStreamRecordHeader(source);
    // The offset comes from the file, so the record must have the type of a picture and fit into
    // the stream before anything is copied.
    if (header.type < kFirstBlipRecord || header.type > kLastBlipRecord || header.length > source.left())
        return known->second;
    known->second = static_cast<uint32_t>(wordDocument.tell());
    // Reading the header moved the stream, and the copy has to include it.
    source.seek(foDelay);
    wordDocument.copyFrom(source, art::RecordHeader::kSize + header.length);
    return known->second;
}

}  // namespace kx::doc
