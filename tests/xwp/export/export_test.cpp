/*
 * Builds tables, pictures and pairs of frames in memory and checks what the export makes of them.
 * The table test lays out random cells from a fixed seed, so a failure repeats, and then walks the
 * grid made from them row by row. The picture tests send bytes through the converter for the two
 * kinds of store, a package and a binary file, and look at the format, the size and the bytes that
 * come back. The last test reads small documents whose outer table holds two contents side by side
 * and asks whether the two cells count as the same.
 */
#include <gtest/gtest.h>
#include <zlib.h>

#include <cstring>
#include <random>
#include <set>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_load.h"
#include "engine/xwp/export/frame_compare.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/export/table_grid.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/text/lookups.h"
#include "tests/docx/docx_document.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// For each column, coveredTo holds the row below the last cell put there, so a column is free in
// row y while coveredTo[x] <= y. With it the loops make cells that never overlap, with holes
// between them.
TEST(TableCellGrid, EveryCellOfARandomTableBeginsOnceAndTheRowsHaveNoGaps) {
    constexpr int32_t kSize = 6;
    std::mt19937 random(7);
    CWpDocument document;
    for (int round = 0; round < 200; ++round) {
        const std::unique_ptr<CFrame> frame = createTableFrame(document, nullptr);
        CTable& table = *frame->getTable();
        int32_t coveredTo[kSize] = {};
        for (int32_t y = 0; y < kSize; ++y) {
            CTableRow& row = *table.append(std::make_unique<CTableRow>());
            for (int32_t x = 0; x < kSize; ++x) {
                // About one free place in nine stays a hole. The place at 0, 0 is exempt, so that
                // no table is without a cell.
                if (coveredTo[x] > y || (x + y > 0 && random() % 9 == 0)) continue;
                // A cell may be two columns wide only if the next column exists and is free in
                // this row. At x = 2 with a free column 3, right is 3 or 4; the next turn of the
                // loop then finds column 3 covered and skips it.
                const int32_t right = x + 1 + (x + 1 < kSize && coveredTo[x + 1] <= y && random() % 3 == 0);
                // The height is one to three rows, cut off at the last row: from y = 5 a bottom of
                // 8 becomes 6.
                const int32_t bottom = std::min<int32_t>(y + 1 + random() % 3, kSize);
                std::fill(coveredTo + x, coveredTo + right, bottom);
                row.appendCell(std::make_unique<CTableCell>(
                    createCellFrame(document, nullptr, {x * 100, y * 50, right * 100, bottom * 50})));
            }
        }
        table.fitFrameToCells();
        table.m_bRightToLeft = round % 2;

        const TableCellGrid grid = BuildTableCellGrid(table);
        // A multiset, so that a cell which begins twice counts as two. rowsLeft starts at the row
        // span and loses one for each row in which the cell turns up: a cell three rows high must
        // go 3, 2, 1, 0.
        std::multiset<const CTableCell*> begun;
        std::map<const CTableCell*, int32_t> rowsLeft;
        for (const TableGridRow& row : grid.rows) {
            int32_t column = 0;
            for (const TableGridCell& place : row.cells) {
                // exchange returns the column reached so far and moves on by the span. The places
                // of a row must therefore follow each other without a gap or an overlap.
                ASSERT_EQ(place.column, std::exchange(column, column + place.columnSpan));
                // A hole takes up columns but has no cell to check.
                if (!place.cell) continue;
                ASSERT_EQ(grid.getWidth(place), place.cell->getWidth());
                if (!place.isContinuation) begun.insert(place.cell), rowsLeft[place.cell] = place.rowSpan;
                // at() throws if a continuation comes before the beginning of its cell, which
                // fails the test too.
                --rowsLeft.at(place.cell);
            }
            ASSERT_EQ(column, grid.getColumnCount());
        }
        // A cell that the grid has left out gets a zero from rowsLeft[cell], as a finished one
        // has. Only the count of its beginnings tells the two apart.
        for (const CTableCell* cell : table.getCells())
            ASSERT_EQ(std::pair(begun.count(cell), rowsLeft[cell]), std::pair(size_t{1}, 0));
    }
}

TEST(PictureExport, AFormatThatFilesDoNotCarryBecomesAPngOfTheSamePixels) {
    EngineBitmap pixels, before, after;
    ASSERT_TRUE(pixels.create(5, 3));
    for (size_t i = 0; i < pixels.getImageSize(); ++i) pixels.getBits()[i] = static_cast<uint8_t>(i * 37);
    const SharedBytes bmp(pixels.encodeToBuffer(kFormatBmp));
    const ExportedPicture png = *ConvertPictureForExport(bmp, PictureStore::package);
    EXPECT_EQ(png.format, kFormatPng);
    // The rows are compared one by one, each bitmap with its own stride, since the two need not
    // pad their rows alike.
    ASSERT_TRUE(before.decodeMemory(bmp.span(), {}) && after.decodeMemory(png.bytes.span(), {}));
    for (int y = 0; y < 3; ++y)
        EXPECT_EQ(std::memcmp(before.getBits() + y * before.getRowStride(),
                              after.getBits() + y * after.getRowStride(), 10),
                  0);
    // A picture that is a PNG already goes through the other store with the same id.
    EXPECT_EQ(ConvertPictureForExport(png.bytes, PictureStore::binary)->id, png.id);

    const std::vector<uint8_t> noise(300, 0x5A);
    EXPECT_FALSE(ConvertPictureForExport(SharedBytes::borrowed(noise), PictureStore::package));

    // These hold little more than the signature of their format and could not be decoded. They
    // have to be known by their first bytes and kept byte for byte.
    for (const std::string picture : {"<?xml version='1.0'?><svg/>", "RIFF1234WEBPVP8 ", "1234ftypavif"}) {
        const auto kept =
            ConvertPictureForExport(SharedBytes::borrowed(BytesOf(picture)), PictureStore::package);
        EXPECT_TRUE(kept && std::ranges::equal(kept->bytes.span(), BytesOf(picture))) << picture;
    }
}

TEST(PictureExport, BinaryFilesGetAMetafilePackedAndWithoutItsPlaceableHeader) {
    std::vector<uint8_t> wmf(1000);
    std::ranges::copy(std::array<uint8_t, 4>{0xD7, 0xCD, 0xC6, 0x9A}, wmf.begin());
    // The marks at 22, 24 and 27 lie just behind the header that the binary store drops, and the
    // one at 999 is the last byte. A cut at the wrong place at either end would show.
    wmf[22] = 1, wmf[24] = 9, wmf[27] = 3, wmf[999] = 77;
    EXPECT_EQ(ConvertPictureForExport(SharedBytes::borrowed(wmf), PictureStore::package)->bytes.size(),
              wmf.size());

    const ExportedPicture packed = *ConvertPictureForExport(SharedBytes::borrowed(wmf), PictureStore::binary);
    // The buffer has exactly the promised size, here 1000 - 22 = 978 bytes. If the promise were
    // too small, uncompress would not return Z_OK.
    std::vector<uint8_t> unpacked(packed.unpackedSize);
    uLongf size = unpacked.size();
    ASSERT_EQ(uncompress(unpacked.data(), &size, packed.bytes.data(), packed.bytes.size()), Z_OK);
    EXPECT_TRUE(std::ranges::equal(unpacked, std::span(wmf).subspan(22)));
    // Twenty bytes are fewer than the 22 of the header, so nothing is left to pack and no picture
    // comes back.
    EXPECT_FALSE(
        ConvertPictureForExport(SharedBytes::borrowed(std::span(wmf).first(20)), PictureStore::binary));
}

TEST(FrameCompare, LooksIntoPicturesShapesAndCells) {
    // The document below has a part named "image" and none named "missing", so the second id leads
    // to no picture.
    auto picture = [](const std::string& id) {
        return P("<w:r><w:pict><v:shape><v:imagedata r:id='" + id + "'/></v:shape></w:pict></w:r>");
    };
    auto watermark = [](const std::string& text, const std::string& angle = "0") {
        return P("<w:r><w:pict><v:shape type='#_x0000_t136' style='width:90pt;height:30pt;rotation:" + angle +
                 "'><v:textpath string='" + text + "'/></v:shape></w:pict></w:r>");
    };
    auto table = [](const std::string& text, const std::string& fill = "auto") {
        return "<w:tbl><w:tr><w:tc><w:tcPr><w:shd w:fill='" + fill + "'/></w:tcPr>" + P(text) +
               "</w:tc></w:tr></w:tbl>";
    };
    // More than the letters counts: bold type, the picture, the angle of a shape and the fill of a
    // cell each make two frames differ.
    const std::tuple<std::string, std::string, bool> cases[] = {{P("a"), P("a"), true},
                                                                {P("a"), P("ab"), false},
                                                                {P("a"), P(R("a", "<w:b/>")), false},
                                                                {picture("image"), picture("image"), true},
                                                                {picture("image"), picture("missing"), false},
                                                                {watermark("a"), watermark("a"), true},
                                                                {watermark("a"), watermark("b"), false},
                                                                {watermark("a"), watermark("a", "45"), false},
                                                                {table("a"), table("a"), true},
                                                                {table("a"), table("a", "FF0000"), false},
                                                                {table("a"), table("b"), false}};
    for (const auto& [first, second, areSame] : cases) {
        const auto document = ReadDocx({{"image", "bytes"},
                                        {"document", "<w:tbl><w:tr><w:tc>" + first + "</w:tc><w:tc>" +
                                                         second + "</w:tc></w:tr></w:tbl>"}});
        // The outer table hangs at the first character of the text. Its cell frames come in the
        // order of the row, so 0 is the first content and 1 the second.
        const std::vector<CFrame*> cells = getFirstLine(*document)
                                               ->getFirstChar()
                                               ->getAnchoredFrame(document.get())
                                               ->getTable()
                                               ->getCellFrames();
        EXPECT_EQ(FramesHaveSameText(*document, cells[0], cells[1]), areSame) << second;
    }
}

}  // namespace
}  // namespace kx
