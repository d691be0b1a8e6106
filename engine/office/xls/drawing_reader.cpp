/*
 * Turns the records of a sheet into drawing objects in two phases. While the sheet is read, the
 * bytes of its drawing are joined in m_drawing, and each Obj record is kept with its text and
 * chart under the size the drawing had by then. finishSheet then parses the joined bytes into a
 * tree of shapes, finds the Obj of each by that position, and appends the objects to the sheet.
 * The globals must be finished first, because shapes refer to pictures by their index in
 * m_pictures. Objects of versions before BIFF8 have no such tree and are appended at once.
 */
#include "engine/office/xls/drawing_reader.h"

#include "engine/common/lengths.h"
#include "engine/common/task/task.h"
#include "engine/office/art/copy_records.h"
#include "engine/office/storage/compound_stream_picture.h"
#include "engine/office/xls/chart/chart_reader.h"
#include "engine/office/xls/older_objects.h"
#include "engine/office/xls/shape_codes.h"
#include "engine/office/xls/shape_properties.h"
#include "engine/office/xls/sheet_settings.h"
#include "engine/office/xls/xls_reader.h"
#include "engine/shape/geometry/group_transform.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/shapes/drawing_list.h"

namespace kx::xls {

using namespace sheet;
using art::COfficeArtShape;
using art::Property;

namespace {

bool IsControl(ObjectType type) {
    return type == ObjectType::button || (type > ObjectType::polygon && type <= ObjectType::dropDown);
}

std::optional<ShapeAnchor> ClientAnchorOf(const COfficeArtShape& shape) {
    constexpr size_t kAnchorSize = 18;
    // Two bytes of flags and the position. A shape with less counts as having no anchor, and
    // addAnchored leaves it out.
    if (shape.clientAnchor.size() < kAnchorSize) return {};
    ByteReader bytes(shape.clientAnchor);
    const uint16_t flags = bytes.u16();
    // Bit 0 decides before bit 1, so flags of 3 give Placement::free.
    const Placement placement = Bit(flags, 0)   ? Placement::free
                                : Bit(flags, 1) ? Placement::move
                                                : Placement::moveAndSize;
    return ShapeAnchor{ReadClientAnchor(bytes), placement};
}

VxRect childBoundsUnion(const COfficeArtShape& group) {
    std::vector<VxPoint> corners;
    for (const COfficeArtShape& member : group.children) {
        // Two opposite corners are enough for the bounds. Members without a box of their own do
        // not count.
        if (const auto& box = member.childAnchor)
            corners.insert(corners.end(), {{box->left, box->top}, {box->right, box->bottom}});
    }
    return BoundingRectOfPoints(corners);
}

// Nothing for the usual one.
std::optional<uint32_t> CommentColorOf(const art::CShapePropTable& table,
                                       const ShapePropertyReader& properties, const xlsPalette& palette) {
    // A missing colour is treated as the usual one, so both give nothing.
    if (table.get(Property::fillColor).value_or(kTooltipColor) == kTooltipColor) return {};
    xlsFillAttr fill;
    properties.fillAttributes(fill);
    return palette.colorRef(fill.foreColor) & 0xFFFFFF;
}

// The hyperlink object is behind a class id, as in the record for a link of cells.
xlsHyperlink LinkOf(const art::CShapePropTable& table, const BiffRecordStream& records) try {
    if (!table.has(Property::pihlShape)) return {};
    xlsHyperlink link = ReadHyperlinkObject(ByteReader(table.getData(Property::pihlShape)), records);
    link.tooltip = RefString(table.getText(kLinkTip));
    return link;
} catch (const DamagedData&) {
    // Damage in the link costs only the link; the shape is still made.
    NoteCaughtError("link of a shape");
    return {};
}

// A note's text in pieces of one font each.
std::vector<CellCommentRun> RunsOf(const ShapeText& note, const xlsWorkbook& workbook) {
    std::vector<CellCommentRun> runs;
    std::vector<RichRun> fonts = note.textRuns;
    // Characters before the first run get a default one. If the first begins at 5, another is put
    // in at 0.
    if (fonts.empty() || fonts.front().start > 0) fonts.insert(fonts.begin(), RichRun());
    for (size_t index = 0; index < fonts.size(); ++index) {
        const size_t start = fonts[index].start;
        const size_t end = index + 1 < fonts.size() ? fonts[index + 1].start : note.text.length();
        const xlsFont& font = workbook.fonts[fonts[index].font];
        const std::u16string_view text = note.text.view();
        // Leaves out empty pieces and those past the end, where substr would throw. For 9
        // characters and starts 0, 5 and 5, the pieces are 0 to 5 and 5 to 9.
        if (start >= std::min(end, text.size())) continue;
        runs.push_back(
            {.text = RefString(text.substr(start, end - start)),
             .fontName = font.name,
             .size = font.height / double{kTwipsPerPoint},
             .color = IsStandardColor(font.color) ? std::optional<int32_t>(font.color) : std::nullopt,
             .bold = font.bold});
    }
    return runs;
}

}  // namespace

// ---- The globals

void BiffDrawingReader::readDrawingBytes() {
    BiffRecordStream& records = m_file.records;
    while (records.hasMore()) {
        const std::vector<uint8_t> bytes = records.readBytes(std::max<size_t>(records.left(), 1));
        // Positions in these joined bytes tie the Obj records to their shapes, so nothing may be
        // left out or put in between.
        m_drawing.insert(m_drawing.end(), bytes.begin(), bytes.end());
    }
}

void BiffDrawingReader::readDrawingGroup() { m_group->add(m_file.records); }

void BiffDrawingReader::finishGlobals() {
    // Must come before the loop, because it fills the list that pictureCount() counts.
    m_file.hasSkippedContent |= !m_group->finish();
    for (size_t index = 0; index < m_group->pictureCount(); ++index) {
        // The function holds a share of the group, so the stream stays open for the workbook even
        // after this reader is gone. Calling it once here only tests whether there is a picture.
        const auto read = [group = m_group, index] { return SharedBytes(group->readPicture(index)); };
        // An entry without a picture still takes a place, or the indexes of those after it would
        // shift.
        m_pictures.push_back(read() ? m_file.workbook.addBlip({.source = read}) : -1);
    }
}

// ---- The records of a sheet

void BiffDrawingReader::readSheetRecord(xlsSheet& sheet) {
    // The flag is set ahead for BIFF8. Cases that return leave it set, so a Continue record after
    // them goes to the drawing; those that break clear it below.
    const bool continuesDrawing = std::exchange(m_continuesDrawing, m_file.records.isBiff8());
    switch (m_file.records.id()) {
        case Record::MsoDrawing:
            return readDrawingBytes();
        case Record::Continue:
            if (continuesDrawing) return readDrawingBytes();
            break;
        case Record::Obj:
            return IsOlderObject(m_file.records) ? readOlderObject(sheet) : readObject();
        case Record::Bof:
            return readEmbeddedChart(sheet);
        case Record::TxO:
            return readText();
        case Record::BkHim:
            readBackground(sheet);
            break;
        default:
            break;
    }
    m_continuesDrawing = false;
}

std::unique_ptr<xlsShapeBase> BiffDrawingReader::readChart(xlsSheet& sheet) {
    return ReadChartSubstream(m_file, sheet);
}

void BiffDrawingReader::readChartSheet(xlsSheet& sheet) {
    std::unique_ptr<xlsShapeBase> chart = readChart(sheet);
    if (!chart) return;
    chart->anchor.placement = Placement::free;  // it is the sheet, and stays when cells are cut and pasted
    m_readDrawings[&sheet] = {};
    // As in finishSheet, the place for the object is begun before addObject adds to it.
    m_readDrawings[&sheet].objects.beginAnchor();
    addObject(sheet, std::move(chart));
}

void BiffDrawingReader::readEmbeddedChart(xlsSheet& sheet) {
    std::unique_ptr<xlsShapeBase> chart = readChart(sheet);
    // Before BIFF8 the Obj record has already given the anchor, so the chart is complete. In BIFF8
    // it waits with its Obj until finishSheet reaches the shape.
    if (chart && !m_file.records.isBiff8()) {
        chart->anchor = m_olderAnchor;
        xlsDrawingList::of(sheet).append(std::move(chart));
    } else if (!m_objects.empty()) {
        // The drawing only grows within a sheet, and equal keys keep their order of insertion, so
        // the last element is the latest Obj.
        m_objects.rbegin()->second.chart = std::move(chart);
    }
}

// [MS-XLS] 2.4.181. A Continue record after it belongs to the drawing.
void BiffDrawingReader::readObject() {
    const std::vector<uint8_t> record = m_file.records.readBytes(m_file.records.left());
    ByteReader bytes(record);
    bytes.skip(sizeof(uint16_t));
    ByteReader common = bytes.part(bytes.u16());
    // The braces guarantee that the three numbers are read from left to right: type, id, flags.
    // The arguments of an ordinary call have no fixed order.
    m_objects.emplace(m_drawing.size(), Object{static_cast<ObjectType>(common.u16()), common.u16(),
                                               common.u16(), ListPurposeOf(record)});
}

void BiffDrawingReader::readOlderObject(xlsSheet& sheet) {
    // Set first and taken back below, so an object that gives no shape, or an exception while
    // reading, leaves the mark. Groups and charts do not count as skipped.
    const bool hadSkipped = std::exchange(m_file.hasSkippedContent, true);
    OlderObject object = ReadOlderObject(m_file.records, sheet);
    // Kept for a chart, whose own records come after this one.
    m_olderAnchor = object.anchor;
    if (object.shape || object.type == ObjectType::group || object.type == ObjectType::chart)
        m_file.hasSkippedContent = hadSkipped;
    if (object.shape) xlsDrawingList::of(sheet).append(std::move(object.shape));
}

// [MS-XLS] 2.4.329: the characters follow in Continue records, and the runs in another one.
void BiffDrawingReader::readText() {
    if (m_objects.empty()) return;
    BiffRecordStream& records = m_file.records;
    ShapeText& text = m_objects.rbegin()->second.text;
    // Read in a statement of its own, because two reads among the arguments of one call could
    // happen in either order.
    const uint16_t options = records.readUInt16();
    decodeTextAlign(text, options, records.readUInt16());
    records.skip(3 * sizeof(uint16_t));
    const uint16_t length = records.readUInt16(), runsSize = records.readUInt16();
    // Without characters no more is read here, so a Continue record that follows is left for the
    // drawing.
    if (length == 0) return;
    // Leaves the rest of this record, so that the string begins in the next one. The same step
    // after the string leads to the runs.
    records.skip(records.left());
    text.text = records.readString(length);
    records.skip(records.left());
    const std::vector<uint8_t> runs = records.readBytes(runsSize);
    ReadTextRuns(ByteReader(runs), text);
}

// [MS-XLS] 2.4.19: a bitmap without its file header, which is added here.
void BiffDrawingReader::readBackground(xlsSheet& sheet) {
    constexpr uint32_t kFileHeaderSize = 14, kCoreHeaderSize = 12;
    m_file.records.skip(8);
    std::vector<uint8_t> bitmap = m_file.records.readRest();
    CMemStream file;
    // The header gives the size of the file and where the pixels begin. A bitmap of 1212 bytes
    // makes a file of 1226, with pixels from 26, right after both headers.
    file << uint8_t{'B'} << uint8_t{'M'} << static_cast<uint32_t>(kFileHeaderSize + bitmap.size())
         << uint32_t{0} << kFileHeaderSize + kCoreHeaderSize;
    file.write(bitmap.data(), bitmap.size());
    file.seek(0);
    sheet.backgroundPicture = m_file.workbook.addBlip({.data = SharedBytes(file.readRest())});
}

// ---- From records to objects

BiffDrawingReader::Object* BiffDrawingReader::objectOf(const COfficeArtShape& shape) {
    if (!shape.clientData.data()) return nullptr;
    // The Obj was stored under the drawing's size when it arrived, which is at or after this
    // shape's client data. If the data begins at 120 and Obj records are stored under 120 and 300,
    // the first is taken. The subtraction is valid only while the shape points into m_drawing.
    const auto found = m_objects.lower_bound(shape.clientData.data() - m_drawing.data());
    return found == m_objects.end() ? nullptr : &found->second;
}

// Null for a shape that is not supported.
std::unique_ptr<xlsShapeBase> BiffDrawingReader::createObject(xlsSheet& sheet, const COfficeArtShape& shape) {
    Object* record = objectOf(shape);
    // An Obj serves one shape only. A shape without its own could find that of a later or earlier
    // one, and the second to ask gets nothing.
    if (!record || std::exchange(record->hasShape, true)) return nullptr;
    const ShapePropertyReader properties(shape.properties, m_file.workbook, m_pictures);
    if (record->type == ObjectType::comment) {
        // The box and colour of a comment are only noted here. finishComments hands them to the
        // comment with the same id.
        record->commentBox = ClientAnchorOf(shape);
        record->commentColor = CommentColorOf(shape.properties, properties, m_file.workbook.palette);
    }
    // The menus of a filter are controls as well.
    m_file.hasContentOfItsFormat |= IsControl(record->type) && !(record->flags & kMadeByApplication) &&
                                    record->list != ListPurpose::autoFilter;
    if (record->type == ObjectType::comment || IsControl(record->type)) return nullptr;

    // The chart was read with the sheet's records and is moved out; it is null if it is not
    // supported.
    std::unique_ptr<xlsShapeBase> object = record->type == ObjectType::chart
                                               ? std::move(record->chart)
                                               : properties.createObject(shape.shapeType, sheet);
    if (!object && !record->text.text.isEmpty() && (object = properties.createObject(kTextBoxShape, sheet))) {
        // Some programs write outlines that nobody can draw. The text in them is shown all the same.
        object->fill.setFillKind(xlsFillAttr::kNone);
        object->line.setStyle(kPenNone);
        object->shadow.reset();
    }
    if (!object) return nullptr;
    properties.readIdentity(*object);
    object->link = LinkOf(shape.properties, m_file.records);
    object->objectId = record->id;
    object->locked = record->flags & kObjectLocked;
    object->printable = record->flags & kObjectPrinted;
    // The insets and the wrapping come from the shape's properties, the rest from the TxO record.
    // They must be copied before the record's text replaces that of the object.
    record->text.insets = object->text.insets;
    record->text.wrap = object->text.wrap;
    object->text = record->text;
    return object;
}

void BiffDrawingReader::addObject(xlsSheet& sheet, std::unique_ptr<xlsShapeBase> object) {
    // The list takes ownership. It returns null for an object it does not accept, and that counts
    // as skipped content.
    if (const xlsShapeBase* added = xlsDrawingList::of(sheet).append(std::move(object)))
        m_readDrawings[&sheet].objects.add(*added);
    else
        m_file.hasSkippedContent = true;
    YieldToNextTask();
}

// A shape or group that has an anchor of its own.
void BiffDrawingReader::addAnchored(xlsSheet& sheet, const COfficeArtShape& shape) {
    const std::optional<ShapeAnchor> anchor = ClientAnchorOf(shape);
    // Deleted shapes are left out, and so is the patriarch, which is the root of the drawing and
    // no object itself.
    if (shape.has(shape.kDeleted) || shape.has(shape.kPatriarch) || !anchor) return;
    if (shape.has(shape.kGroup)) {
        // The members get a pointer to this grid, which therefore has to outlive the call of
        // addMembers.
        const AnchorGrid grid(sheet, *anchor);
        const ShapePose pose = shape.poseIn(anchorToTwips(grid, *anchor).corners());
        // One number for the whole outermost group: groups within it pass it on, so their members
        // all get the same groupId.
        addMembers(
            sheet, shape, pose,
            {.centre = pose.x, .grid = &grid, .placement = anchor->placement, .groupId = ++m_groupCount});
    } else if (std::unique_ptr<xlsShapeBase> object = createObject(sheet, shape)) {
        // The box is empty because the place comes from the anchor, set next.
        object->frameFromRecord(shape.poseIn({0, 0, 0, 0}), sheet);
        object->anchor = *anchor;
        object->anchor.setCorners(object->cornersInBinaryFiles());
        addObject(sheet, std::move(object));
    }
}

// The pose is in the coordinates of the parent group, or of the sheet.
void BiffDrawingReader::addMembers(xlsSheet& sheet, const COfficeArtShape& group, const ShapePose& pose,
                                   Surroundings around) {
    // The coordinates in which the members are given. If the group states none, or a rectangle
    // without extent, the bounds of its members serve instead.
    const VxRect space =
        group.groupRect && !group.groupRect->isDegenerate() ? *group.groupRect : childBoundsUnion(group);
    // Built with the outer group's transform before around.group is replaced, which links the
    // levels. The surroundings are a copy, so siblings of this group keep theirs, and the pointer
    // to this local is used only during the recursion.
    const GroupTransform transform(pose, ShapePose::ofBox(space), around.group);
    around.group = &transform;
    // Once false it stays false further down, so a hidden group also hides the members of groups
    // within it.
    around.visible &= group.properties.get(art::fHidden) != true;
    for (const COfficeArtShape& member : group.children) {
        // Without a child anchor, only an anchor on the sheet can place the member. Deleted ones
        // take the same way and are dropped there.
        if (!member.childAnchor || member.has(member.kDeleted)) {
            addAnchored(sheet, member);
        } else if (member.has(member.kGroup)) {
            addMembers(sheet, member, member.poseIn(*member.childAnchor), around);
        } else if (std::unique_ptr<xlsShapeBase> object = createObject(sheet, member)) {
            object->anchor.placement = around.placement;
            const ShapePose place = transform.apply(member.poseIn(*member.childAnchor));
            // The place is worked out first through all groups, then related to the sheet by the
            // centre and grid of the outermost one.
            object->frameFromRecord(memberOnSheet(sheet, around.centre, place), *around.grid);
            object->groupId = around.groupId;
            object->visible &= around.visible;
            addObject(sheet, std::move(object));
        }
    }
}

const BiffDrawingReader::ReadDrawing* BiffDrawingReader::drawingOf(const xlsSheet& sheet) const {
    // Searched with find, because the index operator would add an empty drawing for the sheet.
    const auto drawing = m_readDrawings.find(&sheet);
    return drawing == m_readDrawings.end() ? nullptr : &drawing->second;
}

void BiffDrawingReader::finishComments(xlsSheet& sheet) {
    std::unordered_map<int32_t, const Object*> boxes;
    for (const auto& [position, object] : m_objects) {
        // If two comment boxes have the same id, the later one counts.
        if (object.type == ObjectType::comment) boxes[object.id] = &object;
    }
    for (CellCommentRecord& comment : sheet.comments.comments) {
        const auto found = boxes.find(comment.objectId);
        if (found == boxes.end()) continue;
        // Text that the comment already has is kept; the box and colour are taken in either case.
        if (comment.runs.empty()) comment.runs = RunsOf(found->second->text, m_file.workbook);
        if (found->second->commentBox) comment.placeBox(*found->second->commentBox);
        comment.boxColor = found->second->commentColor;
    }
    // Runs last, since a comment may get its text only in the loop above.
    std::erase_if(sheet.comments.comments,
                  [](const CellCommentRecord& comment) { return comment.runs.empty(); });
}

void BiffDrawingReader::finishSheet(xlsSheet& sheet) {
    // Of a lost sector there are zeros, which are no records. A freehand drawing may well have as many.
    art::ForEachAtom(ByteReader(m_drawing), [&](const art::Record& record) {
        m_file.hasSkippedContent |= record.type == 0;
    });
    // Declared outside the try block, so that shapes read before the damage are still added.
    art::COfficeArtReader reader;
    try {
        for (ByteReader records(m_drawing); const auto record = art::NextRecord(records);) {
            if (record->type == art::kDgContainer) reader.readDrawing(record->body);
        }
        // Some writers store shapes outside the drawing's container.
        reader.readDrawing(ByteReader(m_drawing));
    } catch (const DamagedData&) {
        m_file.hasSkippedContent = true;
    }
    ReadDrawing& read = m_readDrawings[&sheet] = {};
    for (const COfficeArtShape& shape : reader.shapes) {
        read.objects.beginAnchor();
        // Every top-level shape gets an anchor and an id, even if no object comes of it, so the
        // two lists stay in step.
        read.shapeIds.push_back(shape.spid);
        if (const auto place = ClientAnchorOf(shape); place && shape.has(shape.kGroup))
            read.objects.setPlace(sheet, *place);
        addAnchored(sheet, shape);
    }
    // Needs the boxes that createObject noted in the loop, and the objects that are cleared next.
    finishComments(sheet);
    m_objects.clear();
    // Released only now, because the shapes point into these bytes. Assigning an empty vector
    // gives the memory back, which clear() would not.
    m_drawing = HeapVector<uint8_t>();
    m_continuesDrawing = false;
}

}  // namespace kx::xls
