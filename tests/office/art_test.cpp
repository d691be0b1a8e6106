/*
 * Checks that drawings in office files survive being written and read: records nested in
 * containers, property tables, shape outlines, pictures and links. Where there is a writer, a test
 * fills a memory stream or a vector with it and hands the bytes to the matching reader. Where
 * other programs write something else, the bytes are put together by hand. Pictures go through
 * WriteBlipRecord into a stream, and the foDelay of the entry it returns is where reading starts.
 * Drawings, links and packed metafiles are also tried cut short.
 */
#include <gtest/gtest.h>
#include <zlib.h>

#include "engine/common/stream/byte_writer.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/metafile/pict.h"
#include "engine/office/art/apply_geometry.h"
#include "engine/office/art/art_reader.h"
#include "engine/office/art/build_shape.h"
#include "engine/office/art/copy_records.h"
#include "engine/office/art/shape_link.h"
#include "engine/office/storage/compound_stream_picture.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/text/lookups.h"
#include "tests/support/independent.h"
#include "tests/xwp/edited_document.h"

namespace kx::art {
namespace {

using Shape = COfficeArtShape;

// The smallest shape the reader takes: a container with the number and flags of the shape,
// followed by its property table. Groups are written the same way, with kGroup among the flags, as
// the first shape of their own kSpgrContainer.
void WriteShape(CStream& out, uint32_t spid, uint32_t flags, const CShapePropTable& properties = {}) {
    WriteContainer(out, kSpContainer, 0, [&] {
        WriteRecord(out, kFSP, 2, 1, [&] { out << spid << flags; });
        properties.serialize(out);
    });
}

TEST(OfficeArt, GroupsAndPropertiesComeBackAndNoCutOfThemHarms) {
    CShapePropTable properties;
    properties.addText(Property::wzName, u"Heart");
    properties.addArray(Property::pVertices, 4, std::vector<uint8_t>(12, 7));
    // Angles are 16.16 fixed point: 0x18000 is 98304, and 98304 / 65536 is 1.5, so this is read
    // below as -1.5.
    properties.addProperty(Property::rotation, static_cast<uint32_t>(-0x18000));
    properties.set(fLine, false);
    CMemStream drawing;
    WriteContainer(drawing, kSpgrContainer, 0, [&] {
        WriteShape(drawing, 1, Shape::kGroup | Shape::kPatriarch);
        WriteContainer(drawing, kSpgrContainer, 0, [&] {
            WriteShape(drawing, 2, Shape::kGroup);
            WriteShape(drawing, 3, Shape::kChild, properties);
        });
        WriteShape(drawing, 4, 0);
    });

    COfficeArtReader reader;
    reader.readDrawing(ByteReader(drawing.getBuffer()));
    // The outer group's own shape 1, the inner group 2 and the shape 4 make three. Shape 3 is not
    // among them, because it hangs below group 2 as its child.
    ASSERT_EQ(reader.shapes.size(), 3u);
    ASSERT_EQ(reader.findShape(3), &reader.shapes[1].children.at(0));
    const CShapePropTable& read = reader.findShape(3)->properties;
    EXPECT_EQ(read, properties);
    EXPECT_EQ(read.getFixed(Property::rotation), -1.5);
    // A flag that was set to false differs from one the table never mentions, which comes back as
    // nullopt.
    EXPECT_EQ(read.get(fLine), false);
    EXPECT_EQ(read.get(fArrowheadsOK), std::nullopt);
    // Each shorter length is tried, from nothing at all up to one byte less than the whole, so the
    // cut falls once at every place in every header and body.
    for (size_t size = 0; size < drawing.getSize(); ++size) {
        EXPECT_NO_THROW(COfficeArtReader().readDrawing(ByteReader(drawing.getBuffer().first(size))));
    }
}

// The member is 2000 by 400 around (2000, 1200). Turned by 30 degrees it reaches 1000 * cos 30 +
// 200 * sin 30 = 966 to each side and 500 + 173 = 673 up and down, which gives the box in seen.
// From 60 degrees the expected box is the member on its side: 400 by 2000 around the same centre.
TEST(OfficeArt, AGroupHasTheBoundsOfItsMembersBeforeTheyAreTurned) {
    EditedDocument document;
    const VxRect member(1000, 1000, 3000, 1400), seen(1034, 527, 2966, 1873), diagram(0, 0, 4000, 3000),
        onItsSide(1800, 200, 2200, 2200);
    for (const auto& [angle, group, isInText, expected] : {std::tuple(30, seen, true, member),
                                                           {30, diagram, true, diagram},
                                                           {30, diagram, false, member},  // it was resized
                                                           {60, member, true, onItsSide}}) {
        auto frame = createBareFrame(document, FrameType::group, group);
        if (isInText) frame->m_pAnchorLine = getFirstLine(document);
        auto shape = createBareFrame(document, FrameType::textBox, member);
        shape->m_pShapeAttr = std::make_unique<CPresetShape>(CPresetShape::kRectangle);
        shape->m_pShapeAttr->m_bUprightBox = true;
        shape->m_pShapeAttr->m_nRotation = angle;
        // The rectangle and its angle have to be set before this, since the move leaves shape
        // empty and the group owns the member from here on.
        frame->getChildren()->append(std::move(shape));
        EXPECT_EQ(GetFileBox(*frame), expected);
    }
}

TEST(OfficeArt, NumbersMayBeSmallAndFlagsHaveAPropertyEach) {
    CShapePropTable flags;
    // Each of these numbers stands for one flag, and the value alone says whether it is on: 0xFA
    // is read as gtextFBold and 0x23E as fShadow. The property fFilled.set is shared by several
    // flags instead, so its value counts only for flags it marks as meant. A bare 1 marks none,
    // and fFilled stays unknown.
    flags.addProperty(static_cast<Property>(0xFA), 1);
    flags.addProperty(static_cast<Property>(0x23E), 0);
    flags.addProperty(fFilled.set, 1);  // another flag, and no word on which are meant
    CMemStream members;
    WriteShape(members, 1, Shape::kChild, flags);
    // The anchor comes after the shape's container, not inside it. Once the container's header is
    // cut off below, what remains reads as one body in which the anchor is the last record.
    WriteRecord(members, kChildAnchor, 0, 0, [&] {
        // The type of side makes each number two bytes wide, so the anchor has 8 bytes instead of
        // the 16 that four 32-bit sides would take.
        for (const int16_t side : {-5, 10, 300, 400}) members << side;
    });
    const std::span<const uint8_t> bytes = members.getBuffer();
    const std::optional<Shape> shape =
        COfficeArtReader::readShape(ByteReader(bytes.subspan(RecordHeader::kSize)));
    ASSERT_TRUE(shape);
    EXPECT_EQ(shape->childAnchor, VxRect(-5, 10, 300, 400));
    EXPECT_EQ(shape->properties.get(gtextFBold), true);
    EXPECT_EQ(shape->properties.get(gtextFItalic), std::nullopt);
    EXPECT_EQ(shape->properties.get(fShadow), false);
    EXPECT_EQ(shape->properties.get(fFilled), std::nullopt);
}

TEST(OfficeArt, ContainersMayBeNestedAsDeepAsAFileLikes) {
    CMemStream drawing;
    // Every header opens a container within the one before and claims far more bytes than follow.
    // A walk that called itself once per level would use up the stack at this depth, and one that
    // believed the lengths would read past the end.
    for (int depth = 0; depth < 1'000'000; ++depth)
        WriteRecordHeader(drawing, {.version = 0xF, .type = kSolverContainer, .length = UINT32_MAX});
    int atoms = 0;
    ForEachAtom(ByteReader(drawing.getBuffer()), [&](const Record&) { ++atoms; });
    EXPECT_EQ(atoms, 0);
}

TEST(OfficeArt, AnArrayWhoseSizeLeavesOutItsHeaderDoesNotShiftWhatFollows) {
    // Two entries of six bytes come first, a number and a size each, then the data of both. The
    // array gives its size as 4, which is its one element, but a header of 6 bytes stands before
    // that element. Taking just 4 bytes would make the name start at 0xF0, 0xFF instead of at the
    // A.
    const uint8_t body[] = {0x45, 0x81, 4, 0, 0,    0,    0x80, 0x83, 4, 0, 0,   0,  // pVertices, wzName
                            1,    0,    1, 0, 0xF0, 0xFF, 9,    0,    8, 0, 'A', 0, 0, 0};
    CShapePropTable table;
    table.read({{.instance = 2}, ByteReader(body, sizeof body)});
    EXPECT_EQ(table.getArray(Property::pVertices).count, 1u);
    EXPECT_EQ(table.getText(Property::wzName), u"A");
}

// Their angles are in fixed point, and the second one is how far they go.
TEST(OfficeArt, AnArcByAnglesGoesAsFarAsTheFileSays) {
    constexpr uint16_t kArc = 0xA203, kEnd = 0x8000;
    struct {
        int32_t start, sweep;
        double top, bottom;
    } const cases[] = {{0, -180, 50, 100}, {0, 180, 0, 50}, {90, 360, 0, 100}};
    for (const auto& [start, sweep, top, bottom] : cases) {
        ByteWriter vertices, segments;
        // Three points of 8 bytes each: the centre (50, 50), the radii 50 and 50, and the two
        // angles times 65536. With y growing downwards, a sweep of 180 from 0 covers the upper
        // half, 0 to 50, and -180 the lower one, 50 to 100. A sweep of 360 has to give the whole
        // circle, not an empty arc.
        for (const int32_t value : {50, 50, 50, 50, start * 65536, sweep * 65536})
            vertices.u32(static_cast<uint32_t>(value));
        segments.u16(kArc).u16(kEnd);
        CShapePropTable table;
        table.addProperty(Property::geoRight, 100);
        table.addProperty(Property::geoBottom, 100);
        table.addArray(Property::pVertices, 8, vertices.data());
        table.addArray(Property::pSegmentInfo, 2, segments.data());
        // The shape is 100 by 100 in the file and the outline is asked for in the same size, so
        // the heights compared below are in the file's own units.
        const ShapeOutline outline = ReadCustomGeometry(table)->outline(100, 100, {});
        ASSERT_EQ(outline.paths.size(), 1u);
        const auto [least, most] = std::ranges::minmax_element(outline.paths[0].points, {}, &ShapePoint::y);
        EXPECT_NEAR(least->y, top, 1) << sweep;
        EXPECT_NEAR(most->y, bottom, 1) << sweep;
    }
}

TEST(OfficeArt, EveryPictureBecomesABlipThatIsReadAgain) {
    const std::pair<std::string, ImageFormat> kStoredAs[] = {{".jpg", kFormatJpeg},
                                                             {".png", kFormatPng},
                                                             {".gif", kFormatPng},
                                                             {".wmf", kFormatWmf},
                                                             {".emf", kFormatEmf}};
    CMemStream delay;
    int written = 0;
    for (const auto& file : std::filesystem::directory_iterator(KX_TEST_DATA "/image")) {
        for (const auto& [extension, format] : kStoredAs) {
            if (file.path().extension() != extension) continue;
            const auto entry = WriteBlipRecord(delay, BytesOf(ReadTestFile(file.path())));
            ASSERT_TRUE(entry) << file.path();
            const HeapBlock blip = ReadPictureRecord(delay, entry->foDelay);
            EXPECT_EQ(DetectPlainImageFormat({blip.data(), blip.size()}, blip.size()), format) << file.path();
            ++written;
        }
    }
    // Without this the test would pass with a folder that holds no pictures of these kinds.
    EXPECT_GT(written, 5);
    EXPECT_FALSE(WriteBlipRecord(delay, BytesOf("no picture")));

    std::vector<uint8_t> pict(kPictFileHeaderSize);
    // After the header come a size of two bytes and the frame as top, left, bottom and right, with
    // the high byte first: 0, 0, 72, 144. The rectangle expected below has left and top first,
    // hence (0, 0, 144, 72).
    for (const uint8_t byte : {0, 0, 0, 0, 0, 0, 0, 72, 0, 144, 0, 0x11, 2, 0xFF, 0, 0xFF})
        pict.push_back(byte);
    const auto entry = WriteBlipRecord(delay, pict);
    ASSERT_TRUE(entry);
    const HeapBlock read = PictFileOf(ReadPictureRecord(delay, entry->foDelay).span());
    EXPECT_TRUE(std::ranges::equal(read.span(), pict));
    EXPECT_EQ(PictFrameOf(read.span()), VxRect(0, 0, 144, 72));
}

std::vector<uint8_t> EmptyMetafile() {
    ByteWriter bytes;
    bytes.u32(0x9AC6CDD7).u16(0);
    for (const int16_t side : {-10, 20, 990, 520}) bytes.u16(static_cast<uint16_t>(side));
    bytes.u16(1440).u32(0).u16(0);
    // The header takes 9 words and the closing record 3, 0, 0 takes 3, which makes the 12 words
    // the header gives as the size of the file.
    for (const uint16_t word : {1, 9, 0x300, 12, 0, 0, 3, 0, 0, 3, 0, 0}) bytes.u16(word);
    return {bytes.data().begin(), bytes.data().end()};
}

// Other programs take them from the blip, since the placeable header is left out.
TEST(OfficeArt, AWindowsMetafileKeepsItsBounds) {
    CMemStream delay;
    const auto entry = WriteBlipRecord(delay, EmptyMetafile());
    ASSERT_TRUE(entry);

    constexpr size_t kIdentifierAndSize = 20;
    ByteReader header(delay.getBuffer());
    header.seek(entry->foDelay + RecordHeader::kSize + kIdentifierAndSize);
    for (const int32_t side : {-10, 20, 990, 520}) EXPECT_EQ(header.i32(), side);
}

TEST(OfficeArt, AMetafileMayBePackedButNotCut) {
    // For zlib, 16 added to the window bits asks for a gzip header in place of its own.
    constexpr int kZlib = 15, kGzip = 15 + 16;
    std::vector<uint8_t> wmf = EmptyMetafile(), packed(4096);
    // Gives the file a body of 1000 more bytes, so that half of the packed data ends in the middle
    // of it. The 1046 bytes still fit into packed in one call of deflate.
    for (int i = 0; i < 1000; ++i) wmf.push_back(static_cast<uint8_t>(i * i / 7));
    for (const int window : {kZlib, kGzip}) {
        z_stream stream{};
        ASSERT_EQ(deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, window, 8, Z_DEFAULT_STRATEGY), Z_OK);
        stream.next_in = wmf.data();
        stream.avail_in = static_cast<uInt>(wmf.size());
        stream.next_out = packed.data();
        stream.avail_out = static_cast<uInt>(packed.size());
        EXPECT_EQ(deflate(&stream, Z_FINISH), Z_STREAM_END);
        const std::span<const uint8_t> file(packed.data(), stream.total_out);
        deflateEnd(&stream);
        CMemStream delay;
        const auto entry = WriteBlipRecord(delay, file);
        ASSERT_TRUE(entry) << window;
        EXPECT_EQ(entry->btWin32, BlipType::wmf);
        EXPECT_FALSE(WriteBlipRecord(delay, file.first(file.size() / 2))) << window;
    }
}

TEST(OfficeArt, ALinkIsReadAgainAndNoCutOfItHarms) {
    const std::vector<uint8_t> link = MakeShapeLink(u"https://a/#b");
    EXPECT_EQ(ReadShapeLink(link), u"https://a/#b");
    for (size_t size = 0; size < link.size(); ++size)
        EXPECT_NO_THROW(ReadShapeLink(std::span(link).first(size)));
    // As other programs write a link within the document.
    constexpr uint32_t kVersion = 2, kHasLocation = 8, kLength = 2;
    // The first 16 bytes, which identify the kind of object, are taken from a link of our own. The
    // length counts characters with the closing zero, so "b" has 2. The file has no # before the
    // place; the reader has to add it.
    ByteWriter place;
    place.bytes(std::span(link).first(16)).u32(kVersion).u32(kHasLocation).u32(kLength).u16('b').u16(0);
    EXPECT_EQ(ReadShapeLink(place.data()), u"#b");
}

}  // namespace
}  // namespace kx::art
