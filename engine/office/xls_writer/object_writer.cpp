#include "engine/office/xls_writer/object_writer.h"

#include "engine/office/art/art_records.h"
#include "engine/office/art/property_ids.h"
#include "engine/sheet/model/saved_layout.h"

namespace kx::xls {

using namespace sheet;
using art::Property;
using art::RecordHeader;

namespace {

constexpr uint32_t kIdsPerCluster = 1024;
constexpr size_t kMostObjects = UINT16_MAX;

// ---- [MS-ODRAW] 2.2

constexpr uint32_t kHostControlShape = 201;
constexpr uint32_t kTextBoxShape = 202;

struct ArtProperty {
    Property id;
    uint32_t value;
};

ByteWriter& PutHeader(ByteWriter& out, art::RecordType type, uint32_t version, size_t instance,
                      size_t length) {
    return out.u16(version | AtBit(4, instance)).u16(AtBit(0, type)).u32(length);
}

void PutProperties(ByteWriter& out, std::initializer_list<ArtProperty> properties) {
    PutHeader(out, art::kFOPT, 3, properties.size(), properties.size() * 6);
    for (const ArtProperty& property : properties) out.u16(AtBit(0, property.id)).u32(property.value);
}

// From the first cell's corner to the last one's. The container of a shape with text goes on behind the Obj
// record.
ByteWriter ShapeOf(uint32_t type, uint32_t id, std::initializer_list<ArtProperty> properties,
                   const xlsCellRange& cells) {
    constexpr uint32_t kHasAnchorAndType = 0x0A00;
    constexpr uint16_t kKeepsItsSize = 3, kMovesWithCells = 1;
    const bool hasText = type == kTextBoxShape;
    ByteWriter content;
    PutHeader(content, art::kFSP, 2, type, 8).u32(id).u32(kHasAnchorAndType);
    PutProperties(content, properties);
    PutHeader(content, art::kClientAnchor, 0, 0, 18).u16(hasText ? kKeepsItsSize : kMovesWithCells);
    content.u32(cells.firstCol).u32(cells.firstRow).u32(cells.lastCol).u32(std::min(cells.lastRow, kLastRow));
    PutHeader(content, art::kClientData, 0, 0, 0);

    ByteWriter shape;
    return PutHeader(shape, art::kSpContainer, RecordHeader::kContainerVersion, 0,
                     content.size() + (hasText ? RecordHeader::kSize : 0))
        .bytes(content.data());
}

ByteWriter ButtonShapeOf(uint32_t id, CellPosition cell) {
    return ShapeOf(kHostControlShape, id,
                   {{Property::protectionBooleans, 0x01040104},
                    {Property::textBooleans, 0x00080008},
                    {Property::lineBooleans, 0x00080000},
                    {Property::groupShapeBooleans, 0x00020000}},
                   {cell.row, cell.col, cell.row + 1, cell.col + 1});
}

ByteWriter CommentShapeOf(uint32_t id, const CellCommentRecord& comment) {
    constexpr uint32_t kTooltipColor = 0x08000050;
    return ShapeOf(kTextBoxShape, id,
                   {{Property::lTxid, 0},
                    {Property::textBooleans, 0x00080008},
                    {Property::fillColor, kTooltipColor},
                    {Property::fillBackColor, kTooltipColor},
                    {Property::fillBooleans, 0x00110010},
                    {Property::shadowColor, 0},
                    {Property::shadowBooleans, 0x00030003},
                    {Property::groupShapeBooleans, 0x00020000 | AtBit(1, !comment.alwaysShown)}},
                   CommentBoxOf(comment.cell));
}

// The drawing's containers up to its first shape, with the group that holds them all.
ByteWriter DrawingHeadOf(uint32_t drawing, size_t shapeCount, uint32_t groupId, uint32_t lastId,
                         size_t shapesSize) {
    constexpr uint32_t kIsTopGroup = 0x0005;
    ByteWriter group;
    PutHeader(group, art::kSpContainer, RecordHeader::kContainerVersion, 0, 40);
    PutHeader(group, art::kFSPGR, 1, 0, 16).zeros(16);
    PutHeader(group, art::kFSP, 2, 0, 8).u32(groupId).u32(kIsTopGroup);

    ByteWriter head;
    PutHeader(head, art::kDgContainer, RecordHeader::kContainerVersion, 0,
              3 * RecordHeader::kSize + group.size() + shapesSize);
    PutHeader(head, art::kFDG, 0, drawing, 8).u32(shapeCount + 1).u32(lastId);
    return PutHeader(head, art::kSpgrContainer, RecordHeader::kContainerVersion, 0, group.size() + shapesSize)
        .bytes(group.data());
}

// ---- [MS-XLS] 2.4.181 Obj

enum Subrecord : uint16_t { kFtEnd = 0x00, kFtSbs = 0x0C, kFtNts = 0x0D, kFtLbsData = 0x13, kFtCmo = 0x15 };

BiffRecordWriter& BeginObject(BiffRecordWriter& records, uint16_t type, size_t id, uint16_t flags) {
    return records.begin(Record::Obj).u16(kFtCmo).u16(18).u16(type).u16(id).u16(flags).zeros(12);
}

void WriteButtonObject(BiffRecordWriter& records, size_t id) {
    constexpr uint16_t kDropDown = 0x14, kLockedAndAutomatic = 0x2101;
    constexpr uint16_t kToTheRecordsEnd = 0x1FEE, kOfAutoFilter = 0x0301, kSimpleStyle = 2, kLinesShown = 8;
    BeginObject(records, kDropDown, id, kLockedAndAutomatic).u16(kFtSbs).u16(20).zeros(20);
    records.u16(kFtLbsData)
        .u16(kToTheRecordsEnd)
        .zeros(6)
        .u16(kOfAutoFilter)
        .u16(0)
        .u16(kSimpleStyle)
        .u16(kLinesShown)
        .zeros(6);
}

// With its 2.4.329 TxO, whose characters and runs each begin a Continue record.
void WriteCommentObject(BiffRecordWriter& records, size_t id, const CellCommentRecord& comment) {
    constexpr uint16_t kNote = 0x19, kLockedAndPrinted = 0x4011, kLeftTopLocked = 0x0212;
    BeginObject(records, kNote, id, kLockedAndPrinted).u16(kFtNts).u16(22).zeros(22).u16(kFtEnd).u16(0);
    ByteWriter textbox;
    records.begin(Record::MsoDrawing).bytes(PutHeader(textbox, art::kClientTextbox, 0, 0, 0).data());

    const RefString text = comment.text().left(xlsCell::kMaxTextLength);
    records.begin(Record::TxO)
        .u16(kLeftTopLocked)
        .zeros(8)
        .u16(text.length())
        .u16(text.isEmpty() ? 0 : 16)
        .u32(0);
    if (text.isEmpty()) return;
    records.begin(Record::Continue).characters(text.view());
    records.begin(Record::Continue).zeros(8).u16(text.length()).zeros(6);
}

}  // namespace

int32_t FilterButtonCountOf(const xlsAutoFilter& filter) {
    if (!filter.hasFilterRange()) return 0;
    return std::max(std::min(filter.filterRange.lastCol, kLastBiffColumn) + 1 - filter.filterRange.firstCol,
                    0);
}

uint32_t ObjectWriter::nextShapeId() {
    if (m_clusters.empty() || m_clusters.back().drawing != m_drawingCount ||
        m_clusters.back().idsUsed == kIdsPerCluster)
        m_clusters.push_back({m_drawingCount, 0});
    return static_cast<uint32_t>(m_clusters.size()) * kIdsPerCluster + m_clusters.back().idsUsed++;
}

void ObjectWriter::writeSheet(BiffRecordWriter& records, const xlsSheet& sheet) {
    const size_t buttonCount = sheet.autoFilterInfo ? FilterButtonCountOf(*sheet.autoFilterInfo) : 0;
    std::vector<const CellCommentRecord*> comments;
    for (const CellCommentRecord& comment : sheet.comments.comments)
        if (comment.cell.col <= kLastBiffColumn && buttonCount + comments.size() < kMostObjects)
            comments.push_back(&comment);
    if (buttonCount + comments.size() == 0) return;

    ++m_drawingCount;
    const uint32_t groupId = nextShapeId();
    uint32_t lastId = groupId;
    std::vector<ByteWriter> shapes;
    for (CellPosition cell = buttonCount ? sheet.autoFilterInfo->filterRange.topLeft() : CellPosition();
         shapes.size() < buttonCount; ++cell.col)
        shapes.push_back(ButtonShapeOf(lastId = nextShapeId(), cell));
    for (const CellCommentRecord* comment : comments)
        shapes.push_back(CommentShapeOf(lastId = nextShapeId(), *comment));
    size_t shapesSize = comments.size() * RecordHeader::kSize;
    for (const ByteWriter& shape : shapes) shapesSize += shape.size();

    // The ids of the objects count from 1.
    for (size_t index = 0; index < shapes.size(); ++index) {
        records.begin(Record::MsoDrawing);
        if (index == 0)
            records.bytes(DrawingHeadOf(m_drawingCount, shapes.size(), groupId, lastId, shapesSize).data());
        records.bytes(shapes[index].data());
        if (index < buttonCount)
            WriteButtonObject(records, index + 1);
        else
            WriteCommentObject(records, index + 1, *comments[index - buttonCount]);
    }
    constexpr size_t kLongestAuthor = 54;
    for (size_t id = buttonCount + 1; const CellCommentRecord* comment : comments) {
        records.begin(Record::Note).cell(comment->cell).u16(AtBit(1, comment->alwaysShown)).u16(id++);
        records
            .longString(comment->author.isEmpty() ? u" " : comment->author.view().substr(0, kLongestAuthor))
            .u8(0);
    }
}

void ObjectWriter::writeDrawingGroup(BiffRecordWriter& records) const {
    if (m_clusters.empty()) return;
    uint32_t shapeCount = 0;
    for (const Cluster& cluster : m_clusters) shapeCount += cluster.idsUsed;

    ByteWriter content;
    PutHeader(content, art::kFDGG, 0, 0, (m_clusters.size() + 2) * 8);
    content.u32(m_clusters.size() * kIdsPerCluster + m_clusters.back().idsUsed)
        .u32(m_clusters.size() + 1)
        .u32(shapeCount)
        .u32(m_drawingCount);
    for (const Cluster& cluster : m_clusters) content.u32(cluster.drawing).u32(cluster.idsUsed);
    PutProperties(content, {{Property::textBooleans, 0x00080008},
                            {Property::fillColor, 0x08000009},
                            {Property::lineColor, 0x08000040}});
    PutHeader(content, art::kSplitMenuColors, 0, 4, 16)
        .u32(0x0800000D)
        .u32(0x0800000C)
        .u32(0x08000017)
        .u32(0x100000F7);

    ByteWriter group;
    records.begin(Record::MsoDrawingGroup)
        .bytes(PutHeader(group, art::kDggContainer, RecordHeader::kContainerVersion, 0, content.size())
                   .bytes(content.data())
                   .data());
}

}  // namespace kx::xls
