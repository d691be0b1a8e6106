// Groups within groups, turned and mirrored, as both file formats have them.
#include <cmath>

#include "engine/common/maths.h"
#include "engine/common/stream/byte_writer.h"
#include "engine/office/art/art_reader.h"
#include "engine/office/workbook_file.h"
#include "engine/office/workbook_save.h"
#include "engine/office/xls/xls_reader.h"
#include "engine/shape/geometry/group_transform.h"
#include "tests/sheet_shapes/shape_sheet.h"
#include "tests/support/independent.h"
#include "tests/workbook/package_text.h"

namespace kx::sheet {
namespace {

// As DrawingML has it: mirrored first, and turned then.
struct Place {
    SheetRect box;
    int32_t degrees = 0;
    bool flipH = false;
    bool flipV = false;

    // From shares of the box to the space around it.
    ShapePoint map(ShapePoint share) const {
        const double x = (share.x - 0.5) * box.width * (flipH ? -1 : 1);
        const double y = (share.y - 0.5) * box.height * (flipV ? -1 : 1);
        const double sine = std::sin(DegToRad(degrees)), cosine = std::cos(DegToRad(degrees));
        return {box.x + box.width / 2.0 + x * cosine - y * sine,
                box.y + box.height / 2.0 + x * sine + y * cosine};
    }
};

// A line in a group in a group. The members of both have this space.
struct Tree {
    static constexpr SheetRect kSpace{-500, -100, 1000, 1000};
    Place outer, inner, line;

    ShapePoint endOfLine(double along) const {
        ShapePoint point = line.map({along, along});
        for (const Place& group : {inner, outer})
            point = group.map({(point.x - kSpace.x) / kSpace.width, (point.y - kSpace.y) / kSpace.height});
        return point;
    }
};

// ---- XLSX

std::string Pair(std::string_view element, std::string_view prefix, int32_t x, int32_t y) {
    const std::string name(prefix);
    return "<" + std::string(element) + ' ' + name + "x='" + std::to_string(x * 635) + "' " + name + "y='" +
           std::to_string(y * 635) + "'/>";
}

std::string TransformOf(const Place& place) {
    return "<xfrm rot='" + std::to_string(place.degrees * 60000) + "' flipH='" + std::to_string(place.flipH) +
           "' flipV='" + std::to_string(place.flipV) + "'>" + Pair("off", "", place.box.x, place.box.y) +
           Pair("ext", "c", place.box.width, place.box.height) +
           Pair("chOff", "", Tree::kSpace.x, Tree::kSpace.y) +
           Pair("chExt", "c", Tree::kSpace.width, Tree::kSpace.height) + "</xfrm>";
}

std::unique_ptr<xlsWorkbook> AsXlsx(const Tree& tree, const std::string& anchor,
                                    const std::string& rows = "") {
    std::string shapes = "<cxnSp><spPr>" + TransformOf(tree.line) + "<prstGeom prst='line'/></spPr></cxnSp>";
    for (const Place& group : {tree.inner, tree.outer})
        shapes = "<grpSp><grpSpPr>" + TransformOf(group) + "</grpSpPr>" + shapes + "</grpSp>";
    return WorkbookOpen(PackageOfText(
        "--- book\n<workbook xmlns:r='r'><sheets><sheet name='S' r:id='one'/></sheets></workbook>\n"
        "--- one\n<worksheet><sheetData>" +
        rows +
        "</sheetData></worksheet>\n"
        "--- _rels/one.rels\n<Relationships><Relationship Id='d' Target='drawing' Type='" +
        OfficeRelationshipType("drawing") +
        "'/></Relationships>\n"
        "--- drawing\n<wsDr><twoCellAnchor>" +
        anchor + shapes + "</twoCellAnchor></wsDr>"));
}

// ---- XLS

using Bytes = std::vector<uint8_t>;

Bytes Joined(std::initializer_list<Bytes> parts) {
    Bytes all;
    for (const Bytes& part : parts) all.insert(all.end(), part.begin(), part.end());
    return all;
}
Bytes Of(const ByteWriter& fields) { return {fields.data().begin(), fields.data().end()}; }
Bytes Art(art::RecordType type, int32_t version, int32_t instance, const Bytes& body) {
    return Joined({Of(ByteWriter().u16(version | instance << 4).u16(type).u32(body.size())), body});
}
Bytes Biff(xls::Record id, const Bytes& body) {
    return Joined({Of(ByteWriter().u16(static_cast<uint16_t>(id)).u16(body.size())), body});
}
Bytes Sides(const SheetRect& box) {
    return Of(ByteWriter().u32(box.x).u32(box.y).u32(box.right()).u32(box.bottom()));
}

Bytes ShapeOf(const Place& place, bool isGroup, const Bytes& anchor) {
    using Shape = art::COfficeArtShape;
    const uint32_t flags =
        isGroup * Shape::kGroup | place.flipH * Shape::kFlipH | place.flipV * Shape::kFlipV;
    const int32_t degrees = place.flipH != place.flipV ? -place.degrees : place.degrees;
    return Art(art::kSpContainer, 15, 0,
               Joined({isGroup ? Art(art::kFSPGR, 1, 0, Sides(Tree::kSpace)) : Bytes(),
                       Art(art::kFSP, 2, isGroup ? 0 : kLineShape, Of(ByteWriter().u32(1025).u32(flags))),
                       Art(art::kFOPT, 3, 1, Of(ByteWriter().u16(4).u32(degrees * 0x10000))), anchor,
                       isGroup ? Bytes() : Art(art::kClientData, 0, 0, {})}));
}

std::unique_ptr<xlsWorkbook> AsXls(const Tree& tree, const xlsClientAnchor& cells) {
    using xls::Record;
    const auto inGroup = [](const Place& place) {
        return Art(art::kChildAnchor, 0, 0, Sides(swapIfQuarterTurn(place.box, place.degrees)));
    };
    const auto group = [](const Bytes& own, const Bytes& members) {
        return Art(art::kSpgrContainer, 15, 0, Joined({own, members}));
    };
    const Bytes onSheet = Art(art::kClientAnchor, 0, 0,
                              Of(ByteWriter()
                                     .u16(0)
                                     .u16(cells.firstCol)
                                     .u16(cells.dx1)
                                     .u16(cells.firstRow)
                                     .u16(cells.dy1)
                                     .u16(cells.lastCol)
                                     .u16(cells.dx2)
                                     .u16(cells.lastRow)
                                     .u16(cells.dy2)));
    const Bytes patriarch =
        Art(art::kSpContainer, 15, 0, Art(art::kFSP, 2, 0, Of(ByteWriter().u32(1024).u32(5))));
    const Bytes drawing = group(patriarch, group(ShapeOf(tree.outer, true, onSheet),
                                                 group(ShapeOf(tree.inner, true, inGroup(tree.inner)),
                                                       ShapeOf(tree.line, false, inGroup(tree.line)))));
    const auto start = [](int32_t kind) {
        return Biff(Record::Bof, Of(ByteWriter().u16(0x600).u16(kind).zeros(12)));
    };
    const Bytes end = Biff(Record::Eof, {});
    constexpr uint32_t kSheetPosition = 37;
    const Bytes file = Joined(
        {start(5), Biff(Record::BoundSheet, Of(ByteWriter().u32(kSheetPosition).u16(0).u16(1).u8('S'))), end,
         start(16), Biff(Record::MsoDrawing, Art(art::kDgContainer, 15, 0, drawing)),
         Biff(Record::Obj, Of(ByteWriter().u16(0x15).u16(18).u16(1).u16(1).zeros(18))), end});
    auto stream = std::make_shared<CMemStream>();
    stream->write(file.data(), file.size());
    return xls::ReadXlsWorkbook(stream);
}

const xlsShapeBase& OnlyObjectOf(xlsWorkbook& workbook) {
    workbook.loadAllSheets();
    const xlsDrawingList::Objects objects = xlsDrawingList::objectsOf(*workbook.getSheet(0));
    if (objects.size() != 1) throw std::logic_error("not one object");
    return *objects[0];
}

TEST(Groups, PutTheirMembersWhereAPlainCalculationDoes) {
    // All are square, as a shape cannot be slanted.
    constexpr SheetRect kOnSheet{3000, 4000, 4000, 4000};
    const std::string position = Pair("pos", "", kOnSheet.x, kOnSheet.y) + Pair("ext", "c", 4000, 4000);
    const auto measured = AsXls({}, {{0, 0, 1, 1}});
    const xlsClientAnchor cells = twipsToAnchor(OnlyObjectOf(*measured).sheet(), kOnSheet);
    for (int32_t variant = 0; variant < 64 * 3; ++variant) {
        const auto bit = [&](int index) { return (variant >> index & 1) != 0; };
        const int32_t turn = variant / 64;
        const Tree tree{{kOnSheet, std::array{0, 30, 90}[turn], bit(0), bit(1)},
                        {{-400, 0, 500, 500}, std::array{270, 200, 60}[turn], bit(2), bit(3)},
                        {{100, -50, 300, 120}, std::array{20, 100, 0}[turn], bit(4), bit(5)}};
        for (const auto& workbook : {AsXls(tree, cells), AsXlsx(tree, position)}) {
            const xlsShapeBase& line = OnlyObjectOf(*workbook);
            for (const int32_t end : {0, 1}) {
                const VxPoint seen = line.getHandlePoint(line.frameInTwips(), line.handles()[end]);
                ASSERT_NEAR(seen.x, tree.endOfLine(end).x, 8) << variant;
                ASSERT_NEAR(seen.y, tree.endOfLine(end).y, 8) << variant;
            }
        }
    }
}

TEST(Groups, InHiddenRowsKeepTheirProportions) {
    const Tree tree{{{0, 0, 1, 1}}, {Tree::kSpace}, {{0, 150, 250, 500}}};
    const auto workbook =
        AsXlsx(tree, "<from><col>1</col><row>1</row></from><to><col>5</col><row>3</row></to>",
               "<row r='2' ht='50' customHeight='1' hidden='1'/>"
               "<row r='3' ht='50' customHeight='1' hidden='1'/>");
    const auto [x1, y1, x2, y2] = OnlyObjectOf(*workbook).getAnchorPosition();
    EXPECT_EQ(std::tuple(x1, y1, x2, y2), std::tuple(3, 1.5, 4, 2.5));
}

TEST(Groups, EndWhereHiddenRowsBeginAndNotBehindThem) {
    const Tree tree{{{0, 0, 1, 1}}, {Tree::kSpace}, {Tree::kSpace}};
    const auto workbook =
        AsXlsx(tree, "<from><col>1</col><row>0</row></from><to><col>5</col><row>1</row></to>",
               "<row r='2' hidden='1'/><row r='3' hidden='1'/>");
    EXPECT_EQ(OnlyObjectOf(*workbook).getAnchorPosition().y2, 1);
}

TEST(Groups, StretchTheirMembersByTheAnglesThatAreSeen) {
    const GroupTransform twiceAsWide(ShapePose{0, 0, 200, 100}, ShapePose{0, 0, 100, 100}, nullptr);
    for (const int32_t degrees : {45, 315}) {
        for (const bool isMirrored : {false, true}) {
            const ShapePose member = ShapePose::fromDrawingMl(0, 0, 10, 10, degrees, isMirrored, false);
            EXPECT_EQ(twiceAsWide.apply(member).width, degrees == 45 ? 10 : 20) << isMirrored;
        }
    }
}

// The file counts from the first row, and on every sheet from left to right.
TEST(Groups, MembersKeepTheirOrderFarDownAndOnRightToLeftSheets) {
    const auto member = [](int64_t x, int64_t y) {
        return "<sp><spPr><xfrm><off x='" + std::to_string(x) + "' y='" + std::to_string(y) +
               "'/><ext cx='600000' cy='190500'/></xfrm><prstGeom prst='rect'/></spPr></sp>";
    };
    constexpr int64_t kTop = 2286000000;
    for (const bool isRightToLeft : {false, true}) {
        const auto workbook = WorkbookOpen(PackageOfText(
            "--- book\n<workbook xmlns:r='r'><sheets><sheet name='S' r:id='one'/></sheets></workbook>\n"
            "--- one\n<worksheet><sheetViews><sheetView rightToLeft='" +
            std::to_string(isRightToLeft) +
            "'/></sheetViews></worksheet>\n"
            "--- _rels/one.rels\n<Relationships><Relationship Id='d' Target='drawing' Type='" +
            OfficeRelationshipType("drawing") +
            "'/></Relationships>\n--- "
            "drawing\n<wsDr><twoCellAnchor><from><col>1</col><row>12000</row></from><to>"
            "<col>5</col><row>12004</row></to><grpSp><grpSpPr><xfrm><off x='0' y='2286000000'/><ext "
            "cx='2400000' "
            "cy='762000'/><chOff x='0' y='2286000000'/><chExt cx='2400000' cy='762000'/></xfrm></grpSpPr>" +
            member(0, kTop) + member(1800000, kTop + 571500) + "</grpSp></twoCellAnchor></wsDr>"));
        workbook->loadAllSheets();
        const TestFolder folder;
        ASSERT_TRUE(WorkbookSave(*workbook, folder / "saved", WorkbookFormat::xls));
        const auto copy = WorkbookOpen(folder / "saved");
        copy->loadAllSheets();
        for (const auto& book : {&workbook, &copy}) {
            const auto objects = xlsDrawingList::objectsOf(*(*book)->getSheet(0));
            ASSERT_EQ(objects.size(), 2u);
            const SheetRect first = objects[0]->frameInTwips(), second = objects[1]->frameInTwips();
            EXPECT_EQ(objects[0]->anchor.firstRow, 12000);
            EXPECT_EQ(objects[1]->anchor.firstRow, 12003);
            EXPECT_GT(std::abs(second.x - first.x), 2000);
            EXPECT_EQ(second.x < first.x, isRightToLeft);
        }
    }
}

}  // namespace
}  // namespace kx::sheet
