/*
 * Builds shapes from Obj records of the older form. ReadOlderObject copies the record and reads
 * the part that objects have in common; the type then chooses a method that reads the rest, and
 * the common settings are put on the resulting shape. The fields have no tags, so each method must
 * consume them in exactly the stored order, even those it ignores. Polygons and pictures go on in
 * the next record, which is read from the stream and not from the copy. The functions for anchors,
 * alignment and text runs do not depend on the reader class.
 */
#include "engine/office/xls/older_objects.h"

#include "engine/office/xls/shape_codes.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/paint/brushes.h"
#include "engine/sheet/shapes/freeform.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/sheet/shapes/shape_factory.h"

namespace kx::xls {

using namespace sheet;

namespace {

class OlderObjectReader {
public:
    OlderObjectReader(BiffRecordStream& records, xlsSheet& sheet)
        : m_records(records), m_sheet(sheet), m_record(records.readRest()), m_bytes(m_record) {}

    // The common part has 34 bytes. Type and anchor are returned even if no shape can be made, so
    // the caller still learns what the object was and where it is.
    OlderObject read() {
        constexpr int kHiddenBit = 8, kSizedWithCellsBit = 1, kMovedWithCellsBit = 2, kPrintedBit = 10;
        OlderObject object;
        m_bytes.skip(sizeof(uint32_t));
        object.type = static_cast<ObjectType>(m_bytes.u16());
        const uint16_t id = m_bytes.u16(), options = m_bytes.u16();
        // The first bit wins if both are set, since sizing with the cells includes moving with
        // them.
        object.anchor = {ReadClientAnchor(m_bytes), Bit(options, kSizedWithCellsBit) ? Placement::moveAndSize
                                                    : Bit(options, kMovedWithCellsBit) ? Placement::move
                                                                                       : Placement::free};
        // Kept for readTextBox, because the macro itself comes much later, after the name.
        m_macroSize = m_bytes.u16();
        m_bytes.skip(sizeof(uint16_t));
        m_hasName = m_bytes.u16() != 0;
        m_bytes.skip(sizeof(uint16_t));

        object.shape = readShape(object.type);
        if (!object.shape) return object;
        object.shape->objectId = id;
        object.shape->anchor = object.anchor;
        object.shape->visible = !Bit(options, kHiddenBit);
        object.shape->printable = Bit(options, kPrintedBit);
        return object;
    }

private:
    std::unique_ptr<xlsShapeBase> readShape(ObjectType type) {
        switch (type) {
            case ObjectType::line:
                return readStraightLine();
            case ObjectType::rectangle:
                return readFramed(ShapeFactory(kRectangleShape, m_sheet));
            case ObjectType::oval:
                return readFramed(ShapeFactory(kEllipseShape, m_sheet));
            case ObjectType::arc:
                return readArc();
            case ObjectType::text:
                return readTextBox();
            case ObjectType::picture:
                return readBiffPicture();
            case ObjectType::polygon:
                return readPolygon();
            default:
                return nullptr;
        }
    }

    ColorValue readColor(ColorValue otherwise) {
        // The byte is consumed even if the colour is replaced, so the following fields stay in
        // place.
        const ColorValue index = m_bytes.u8();
        return IsStandardColor(index) ? index : otherwise;
    }

    void readObjFill(xlsFillAttr& fill) {
        const ColorValue back = readColor(kAutomaticForeground), fore = readColor(kAutomaticBackground);
        fill.set(ShapePatternOf(m_bytes.u8()), fore, back);
        fill.swapPatternColors();
        fill.setAuto(Bit(m_bytes.u8(), 0));
    }

    void readObjLine(xlsLineAttr& line) {
        constexpr int32_t kStyles[] = {kPenSolid, kPenDash, kPenDot, kPenDashDot, kPenLongDashDotDot};
        constexpr int32_t kTwipsPerWeight = 20, kHeaviest = 3;
        const ColorValue color = readColor(kAutomaticForeground);
        // Read in a statement of its own, as the order in which arguments are evaluated is not
        // fixed. Unless it is kPenNone, the result must be an index of kStyles, 0 to 4.
        const int32_t pattern = xlsLineAttr::fileStyle(m_bytes.u8());
        // A weight of 2 gives 40 twips; 3 and above give 60.
        line.set(pattern == kPenNone ? kPenNone : kStyles[pattern], color,
                 std::min<int32_t>(m_bytes.u8(), kHeaviest) * kTwipsPerWeight);
        line.setAuto(Bit(m_bytes.u8(), 0));
    }

    // Quadrants count clockwise from the top left.
    static void mirror(xlsShapeBase& shape, uint8_t quadrant) {
        // 0 flips nothing, 1 flips horizontally, 2 both ways and 3 vertically.
        shape.flipHorizontal = quadrant == 1 || quadrant == 2;
        shape.flipVertical = quadrant == 2 || quadrant == 3;
    }

    std::unique_ptr<xlsShapeBase> readStraightLine() {
        enum Heads : uint32_t { kNone, kOpen, kFilled, kBothOpen, kBothFilled };
        std::unique_ptr<xlsShapeBase> shape = ShapeFactory(kLineShape, m_sheet);
        readObjLine(shape->line);
        const uint16_t arrows = m_bytes.u16();
        const uint32_t heads = Bits(arrows, 0, 4);
        // The size is a number from 1 to 9, three steps in one direction by three in the other.
        // Arrows of 0x0212 give a triangle of size 1 + 3 * 1 + 2 = 6, at the end only.
        const Arrowhead head{
            heads == kOpen || heads == kBothOpen ? ArrowheadType::open : ArrowheadType::triangle,
            static_cast<uint8_t>(1 + 3 * std::min(Bits(arrows, 4, 4), 2u) +
                                 std::min(Bits(arrows, 8, 4), 2u))};
        if (heads != kNone) shape->line.endArrow = head;
        if (heads >= kBothOpen) shape->line.startArrow = head;
        mirror(*shape, m_bytes.u8());
        return shape;
    }

    std::unique_ptr<xlsShapeBase> readArc() {
        std::unique_ptr<xlsShapeBase> shape = ShapeFactory(kArcShape, m_sheet);
        // An arc has no frame field between the line and the quadrant, so readFramed cannot be
        // used.
        readObjFill(shape->fill);
        readObjLine(shape->line);
        mirror(*shape, m_bytes.u8());
        return shape;
    }

    std::unique_ptr<xlsShapeBase> readFramed(std::unique_ptr<xlsShapeBase> shape) {
        constexpr int kRoundedBit = 0, kShadowBit = 1;
        readObjFill(shape->fill);
        readObjLine(shape->line);
        const uint16_t frame = m_bytes.u16();
        // Text boxes and pictures also come through here and must keep their kind.
        if (Bit(frame, kRoundedBit) && shape->kind == kRectangleShape) shape->kind = kRoundRectangleShape;
        if (Bit(frame, kShadowBit)) shape->shadow.emplace();
        return shape;
    }

    // Data with an odd length is padded.
    std::span<const uint8_t> readPadded(size_t size) {
        const std::span<const uint8_t> bytes = m_bytes.bytes(size);
        // The position in the record decides, not `size`: a name starts after its length byte, at
        // 71 in a text box, so four characters end at 75 and need a pad byte, while five end at 76
        // and need none.
        if ((m_record.size() - m_bytes.left()) % 2 != 0 && m_bytes.left() > 0) m_bytes.skip(1);
        return bytes;
    }

    std::unique_ptr<xlsShapeBase> readTextBox() {
        std::unique_ptr<xlsShapeBase> shape = readFramed(ShapeFactory(kTextBoxShape, m_sheet));
        ShapeText& text = shape->text;
        const uint16_t length = m_bytes.u16();
        m_bytes.skip(sizeof(uint16_t));
        const uint16_t runsSize = m_bytes.u16();
        m_bytes.skip(2 * sizeof(uint16_t));
        const uint16_t options = m_bytes.u16();
        decodeTextAlign(text, options, m_bytes.u16());
        const uint16_t linkSize = m_bytes.u16();
        m_bytes.skip(5 * sizeof(uint16_t));
        // The length byte is there only if the object has a name; reading it otherwise would shift
        // everything after it.
        if (m_hasName) shape->name = RefString(m_records.decodeBytes(readPadded(m_bytes.u8())));
        readPadded(m_macroSize);
        // Must be set before ReadTextRuns, which compares the runs with the length of the text.
        text.text = RefString(m_records.decodeBytes(readPadded(length)));
        text.insets = kAutomaticInsets;
        // Sizes from the file are limited to what is left, so a link or runs that are cut short do
        // not cost the whole text box.
        m_bytes.skip(std::min<size_t>(linkSize, m_bytes.left()));
        ReadTextRuns(m_bytes.part(std::min<size_t>(runsSize, m_bytes.left())), text);
        return shape;
    }

    std::unique_ptr<xlsShapeBase> readPolygon() {
        constexpr int kClosedBit = 8;
        std::unique_ptr<xlsShapeBase> shape = readFramed(std::make_unique<xlsShapeScribble>(m_sheet));
        const bool isClosed = Bit(m_bytes.u16(), kClosedBit);
        if (!m_records.nextRecordIf(Record::CoordList)) return nullptr;
        std::vector<VxPoint> points;
        // Each point takes four bytes; an incomplete one at the end is ignored.
        while (m_records.left() >= 2 * sizeof(uint16_t))
            points.push_back({m_records.readUInt16(), m_records.readUInt16()});
        return static_cast<xlsShapeScribble&>(*shape).setPolygonPoints(points, isClosed) ? std::move(shape)
                                                                                         : nullptr;
    }

    std::unique_ptr<xlsShapeBase> readBiffPicture() {
        constexpr uint16_t kBitmapFormat = 9;
        std::unique_ptr<xlsShapeBase> shape = readFramed(std::make_unique<xlsShapeImage>(m_sheet));
        // Other formats give no shape. The check comes before addBlip, so a rejected picture adds
        // nothing to the workbook.
        if (!m_records.nextRecordIf(Record::ImData) || m_records.readUInt16() != kBitmapFormat)
            return nullptr;
        m_records.skip(sizeof(uint16_t));
        const std::vector<uint8_t> bitmap = m_records.readBytes(m_records.readUInt32());
        static_cast<xlsShapeImage&>(*shape).pictureIndex =
            m_sheet.workbook().addBlip({.data = SharedBytes(CMemStream(std::span(bitmap)).readRest())});
        return shape;
    }

    BiffRecordStream& m_records;
    xlsSheet& m_sheet;
    // Must be declared before m_bytes, which reads from it and is initialized after it.
    const std::vector<uint8_t> m_record;
    ByteReader m_bytes;
    uint16_t m_macroSize = 0;
    bool m_hasName = false;
};

}  // namespace

xlsClientAnchor ReadClientAnchor(ByteReader& bytes) {
    xlsClientAnchor anchor;
    const auto readEdge = [&](int32_t& index, int32_t& offset, int32_t units) {
        index = bytes.u16();
        // A negative offset becomes 0, and one beyond the cell becomes its full width or height.
        offset = std::clamp<int32_t>(bytes.i16(), 0, units);
    };
    readEdge(anchor.firstCol, anchor.dx1, anchor.kColumnUnits);
    readEdge(anchor.firstRow, anchor.dy1, anchor.kRowUnits);
    readEdge(anchor.lastCol, anchor.dx2, anchor.kColumnUnits);
    readEdge(anchor.lastRow, anchor.dy2, anchor.kRowUnits);
    anchor.clamp();
    // Corners can be stored in reverse. Column and offset are compared and swapped together:
    // column 5 at 100 and column 3 at 0 change places, and within one column the offsets decide.
    if (std::pair(anchor.lastCol, anchor.dx2) < std::pair(anchor.firstCol, anchor.dx1))
        std::swap(anchor.firstCol, anchor.lastCol), std::swap(anchor.dx1, anchor.dx2);
    if (std::pair(anchor.lastRow, anchor.dy2) < std::pair(anchor.firstRow, anchor.dy1))
        std::swap(anchor.firstRow, anchor.lastRow), std::swap(anchor.dy1, anchor.dy2);
    return anchor;
}

void decodeTextAlign(ShapeText& text, uint16_t options, uint16_t rotation) {
    constexpr uint32_t kDistributed = 7;
    // The file counts from 1 and the enums from 0. A stored 0 wraps to the largest uint32_t, far
    // outside the enum; the addition below turns it back.
    const uint32_t across = Bits(options, kHorizontalAlignmentBit, 3) - 1;
    const uint32_t down = Bits(options, kVerticalAlignmentBit, 3) - 1;
    text.horizontal = {across + 1 == kDistributed ? TextAlignX::centre
                                                  : EnumOr(across, TextAlignX::justify, TextAlignX::left)};
    text.vertical = EnumOr(down, TextAlignY::bottom, TextAlignY::top);
    text.rotation = rotation < std::size(kTextRotations) ? kTextRotations[rotation] : 0;
}

// The last run only marks the end of the one before.
void ReadTextRuns(ByteReader bytes, ShapeText& text) {
    constexpr size_t kRunSize = 8;
    while (bytes.left() >= kRunSize) {
        ByteReader fields = bytes.part(kRunSize);
        const RichRun run{fields.u16(), fields.u16()};
        // Starts must rise and lie within the text. With 10 characters, runs at 0, 4, 4 and 10
        // leave those at 0 and the first 4.
        if (run.start < text.text.length() &&
            (text.textRuns.empty() || text.textRuns.back().start < run.start))
            text.textRuns.push_back(run);
    }
}

bool IsOlderObject(const BiffRecordStream& records) {
    constexpr uint16_t kFtCmo = 0x15;
    // Only looks at the number without consuming it, so ReadOlderObject can still read from the
    // start. In the newer version a record too short to tell is not taken as older.
    return !records.isBiff8() || (records.left() >= sizeof(kFtCmo) && records.peekUInt16() != kFtCmo);
}

OlderObject ReadOlderObject(BiffRecordStream& records, xlsSheet& sheet) {
    return OlderObjectReader(records, sheet).read();
}

}  // namespace kx::xls
