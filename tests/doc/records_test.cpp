/*
 * Feeds bytes made by hand to the decoders of single DOC records and compares what comes out.
 * Decoded applies a list of modifiers one after another to a record with its default values, so
 * the order in the bytes counts and a later modifier can overrule an earlier one. Records that can
 * also be written go through their writer and reader and must come back equal. The last tests look
 * up runs in property pages and resolve styles along their bases.
 */
#include <gtest/gtest.h>

#include <random>

#include "engine/office/doc/records/document_props.h"
#include "engine/office/doc/records/dttm.h"
#include "engine/office/doc/records/property_pages.h"
#include "engine/office/doc/records/section_props.h"
#include "engine/office/doc/records/shape_records.h"
#include "engine/office/doc/records/style_sheet.h"
#include "engine/office/doc/records/table_props.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/storage/compound_writer.h"
#include "engine/office/storage/document_properties.h"
#include "engine/office/storage/property_set.h"

namespace kx::doc {
namespace {

using Bytes = std::vector<uint8_t>;

template <typename Record>
Record Decoded(const Bytes& grpprl, void (*decode)(Record&, Sprm)) {
    Record record;
    ForEachSprm(grpprl, [&](const Sprm& sprm) { decode(record, sprm); });
    return record;
}

TEST(DocRecords, CharacterModifiers) {
    const auto chpOf = [](const Bytes& grpprl) { return Decoded(grpprl, decodeCharSprm); };
    EXPECT_TRUE(chpOf({0x35, 0x08, 0x81}).fBold);
    // 0x80 means "as in the style" and 0x81 the opposite of the style, which is not bold here. So
    // the last modifier undoes the two before it.
    EXPECT_FALSE(chpOf({0x35, 0x08, 1, 0x35, 0x08, 0x81, 0x35, 0x08, 0x80}).fBold);
    // The operand is -100, far more than the default size of 20 can lose, so the size stops at 8.
    EXPECT_EQ(chpOf({0x4A, 0xCA, 2, 0x9C, 0xFF}).hps, 8);
    EXPECT_EQ(chpOf({0x42, 0x2A, 6}).colour, 0x0000FFu);
    EXPECT_EQ(chpOf({0x42, 0x2A, 6, 0x70, 0x68, 0, 0, 0, 0xFF}).colour, cvAuto);
    // The operand of a paragraph's modifier looks like "bold", and is none. One that is cut off does nothing.
    const Chp chp = chpOf({0x12, 0x64, 0x35, 0x08, 0x01, 0x00, 0x36, 0x08, 1, 0x43, 0x4A, 40});
    EXPECT_EQ(std::tuple(chp.fBold, chp.fItalic, chp.hps), std::tuple(false, true, 20));
}

TEST(DocRecords, ADateThatNoCalendarHasIsNone) {
    const uint32_t leapDay = DttmOfDate(u"2020-02-29T23:59:00Z");
    EXPECT_EQ(DateOfDttm(leapDay), u"2020-02-29T23:59:00Z");
    // One unit in the bits of the year, day or hour. Added to the leap day they give 29 February
    // 2021, 30 February and hour 24, and leapDay + 1 has minute 60. Each still fits into its bits,
    // so the reader has to check the calendar.
    constexpr uint32_t kYear = 1 << 20, kDay = 1 << 11, kHour = 1 << 6;
    for (const uint32_t none :
         {0u, leapDay + kYear, leapDay + kDay, leapDay + kHour, leapDay + 1, UINT32_MAX})
        EXPECT_EQ(DateOfDttm(none), u"") << none;
    for (const char16_t* none : {u"9999-12-31", u"2021-02-29", u"1899-12-31", u"today"})
        EXPECT_EQ(DttmOfDate(none), 0u);

    PropertySetBuilder set(FMTID_SummaryInformation);
    constexpr uint32_t kCreated = 12;
    set.add(kCreated, VT_FILETIME).u32(UINT32_MAX).u32(UINT32_MAX);
    ByteWriter bytes;
    PropertySetBuilder::write({set}, bytes);
    CompoundFileWriter writer;
    writer.addStream(u"\5SummaryInformation", std::make_shared<CMemStream>(bytes.data()));
    auto file = std::make_shared<CMemStream>();
    writer.write(*file);
    EXPECT_TRUE(ReadSummaryStreams(CompoundFile(file)).isEmpty());
}

TEST(DocRecords, TabsAreDeletedWithinTheirToleranceAndKeptInOrder) {
    // The first list adds 200, 50 and 120, which must be sorted. The second deletes around 118
    // with a tolerance of 5, which takes 120, and sets 200 anew: 0x0B has 3 in its low three bits
    // and 1 in the next.
    const Pap pap = Decoded<Pap>({0x0D, 0xC6, 11, 0, 3,   200, 0, 50, 0, 120, 0, 2,   0, 1,  //
                                  0x15, 0xC6, 9,  1, 118, 0,   5, 0,  1, 200, 0, 0x0B},
                                 decodeParagraphSprm);
    EXPECT_EQ(pap.tabs, (std::vector<TabDescriptor>{{50, 0, 0}, {200, 3, 1}}));
}

TEST(DocRecords, CellsAreInsertedMergedAndDeleted) {
    // After the deletion the cells are 250, 100 and 100. The merge names 99 as its limit but ends
    // with the last cell; the merged cells keep their entries and the second is marked. The last
    // modifier sets 108 in cell 0 for bits 1 and 3 of 0x0A, left and right.
    const Tap tap =
        Decoded<Tap>({0x21, 0x76, 0, 4, 100,  0,            // four of 100
                      0x23, 0x76, 1, 2, 250,  0,            // the second 250
                      0x22, 0x56, 0, 1, 0x24, 0x56, 1, 99,  // without the first, the last two as one
                      0x32, 0xD6, 6, 0, 1,    0x0A, 3, 108, 0},
                     decodeTableSprm);
    const std::vector<TableCellProps> cells{
        {.width = 250, .padding = {{{}, 108, {}, 108}}}, {.width = 100}, {100, true}};
    EXPECT_EQ(tap.cells, cells);
}

TEST(DocRecords, WideRowsMayNameTheirShadingsForLaterVersionsOnly) {
    const ShadingRecord red{cvAuto, 0x0000FF, 0}, blue{cvAuto, 0xFF0000, 0};
    const auto shadings = [](std::initializer_list<ShadingRecord> cells) {
        ByteWriter operand;
        for (const ShadingRecord& cell : cells) encodeShd(operand, cell);
        return operand;
    };
    PropertyBuffer row;
    // Inserts 24 cells of width 100 at 0. The common shading wins where it says something, as in
    // cell 0; cell 1 has none there and takes the raw blue. The second raw list begins at cell 22,
    // so its red belongs to cell 23.
    row.add(sprmTInsert, 24 << 8 | 100 << 16).add(sprmTDefTableShd, shadings({red, {}}));
    row.add(sprmTDefTableShdRaw, shadings({blue, blue})).add(sprmTDefTableShdRaw2nd, shadings({{}, red}));
    const std::vector<TableCellProps> cells =
        Decoded<Tap>({row.data().begin(), row.data().end()}, decodeTableSprm).cells;
    ASSERT_EQ(cells.size(), 24u);
    EXPECT_EQ(cells[0].shading, red);
    EXPECT_EQ(cells[1].shading, blue);
    EXPECT_EQ(cells[22].shading, ShadingRecord());
    EXPECT_EQ(cells[23].shading, red);
}

TEST(DocRecords, LaterVersionsSayWhetherADocumentIsLockedAndItsTablesFollowTheGrid) {
    const auto with = [](size_t offset, uint16_t word) {
        ByteWriter bytes;
        bytes.zeros(offset).u16(word).zeros(614 - offset);
        const Dop dop = readDop(ByteReader(bytes.data()));
        return std::pair(dop.isReadOnly, dop.snapsToGridInTables);
    };
    EXPECT_EQ(with(512, 0x0008), std::pair(false, false));
    EXPECT_EQ(with(512, 0xFFF7), std::pair(false, true));
    EXPECT_EQ(with(594, 0x0001), std::pair(true, true));
    EXPECT_EQ(with(6, 0x0200), std::pair(false, true)) << "a form is there to be filled in";
    // A record of Word 97 goes on as it was understood.
    ByteWriter complete;
    // The part behind the 500 bytes cannot just be filled with zeros, as those would read as true
    // for snapsToGridInTables, which the cases above show.
    writeCompleteDop(std::vector<uint8_t>(500), complete);
    const Dop former = readDop(ByteReader(complete.data()));
    EXPECT_EQ(std::pair(former.addsParagraphSpaces, former.snapsToGridInTables), std::pair(true, false));
}

TEST(DocRecords, WhatIsWrittenIsReadAgain) {
    Tap tap{.jc = jcCenter,
            .left = -108,
            .dyaRowHeight = -500,
            .fCantSplit = true,
            .position = {1, 2, 300, -8},
            .distances = {1, 2, 3, 4}};
    for (uint32_t index = 0; index < Tap::kMostCells; ++index)
        tap.cells.push_back({.width = 100,
                             .vertMerge = 3,
                             .borders = {{{8, 3, 0x123400 + index}}},
                             .tl2br = {4, 1, 5},
                             .shading = {index, 0xEEEEEE, 14},
                             .padding = {{static_cast<int16_t>(index / 9)}}});
    PropertyBuffer row;
    encodeTableProps(tap, row);
    EXPECT_EQ(Decoded({row.data().begin(), row.data().end()}, decodeTableSprm), tap);

    const Sep sep{.bkc = Sep::bkcOddPage,
                  .dyaTop = -700,
                  .vjc = 1,
                  .ccolM1 = 1,
                  .fEvenlySpaced = 0,
                  .columns = {{2000, 300}, {4000}},
                  .pageBorders = {{{12, 1, 0xABCDEF, 24}}}};
    PropertyBuffer section;
    encodeSectionProps(sep, section);
    Sep sepRead;
    applySectionGrpprl(sepRead, section.data());
    EXPECT_EQ(sepRead, sep);

    const auto through = [](const auto& record, auto write, auto read) {
        ByteWriter bytes;
        write(record, bytes);
        ByteReader reader(bytes.data());
        EXPECT_EQ(read(reader), record);
        return bytes.size();
    };
    EXPECT_EQ(through(Fspa{1025, {-1, 2, 3, 4}, Fspa::page, Fspa::margin, Fspa::tight, Fspa::rightSide, true},
                      writeFspa, readFspa),
              26u);
    // A width of 40000 does not fit into 16 bits with a sign, and must still come back unchanged.
    EXPECT_EQ(through(Picf{.lcb = 99, .size = {40000, 720}}, writePicf, readPicf), 68u);
    const Dop dop{.fFacingPages = true,
                  .fProtEnabled = true,
                  .lKeyProtDoc = 0x12345678,
                  .isGutterAtTop = true,
                  .snapsToGridInTables = false,
                  .dxaTab = 567,
                  .footnotes = {2, 5},
                  .endnotes = {4, 3}};
    EXPECT_EQ(through(dop, writeDop, readDop), 616u);
    // The 40 bytes are a fixed part of 28, modifiers of 3 and 1, a length of 2 and three letters
    // of 2 each.
    EXPECT_EQ(through(ListLevel{7, 4, ListLevel::space, {1, 2, 3}, {4}, {u'(', 1, u')'}, 2, true, true, 3},
                      writeListLevel, readListLevel),
              40u);
}

TEST(DocRecords, RunsOfAnySizeComeBackFromTheirPages) {
    for (PropertyKind kind : {PropertyKind::character, PropertyKind::paragraph}) {
        std::mt19937 random(1);
        std::vector<Bytes> runs;
        FkpWriter writer(kind, 1024);
        for (uint32_t run = 1; run <= 600; ++run) {
            const size_t longest = kind == PropertyKind::character ? 256 : FkpWriter::kLongestParagraph;
            // Every fifth run can be nearly as long as the kind allows, for characters up to 255
            // bytes, and the others have 2 to 4, so the pages fill unevenly. With just three byte
            // values, equal runs occur too.
            runs.emplace_back(2 + random() % (run % 5 == 0 ? longest - 2 : 3),
                              static_cast<uint8_t>(random() % 3));
            writer.addRun(1024 + 2 * run, runs.back());
        }
        CMemStream stream;
        ByteWriter bins;
        writer.write(stream, bins);
        const PropertyPages pages(kind, ByteReader(bins.data()), stream);
        for (uint32_t run = 0; run < runs.size(); ++run) {
            // Run 0 covers the offsets 1024 and 1025, so this asks for the second byte of each
            // run, and the run ends one behind it.
            const PropertyRun found = pages.find(1025 + 2 * run);
            ASSERT_EQ(found.fcEnd, 1026 + 2 * run);
            ASSERT_EQ(Bytes(found.properties.begin(), found.properties.end()), runs[run]);
        }
        EXPECT_TRUE(pages.find(1023).properties.empty() && pages.find(9999).properties.empty());
    }
}

TEST(DocRecords, StylesInheritAlongTheirChainWhichACircleDoesNotProlong) {
    ByteWriter sheet;
    sheet.u16(4).u16(5).u16(10);
    const auto addStyle = [&](int base, const PropertyBuffer& chpx,
                              StyleEntry::Kind kind = StyleEntry::paragraph) {
        ByteWriter style;
        WriteXst(style.u16(0).u16(base << 4 | kind).zeros(6), u"S").u16(0);
        if (kind == StyleEntry::paragraph) style.u16(2).u16(0);
        style.u16(chpx.size()).bytes(chpx.data());
        sheet.u16(style.size()).bytes(style.data());
    };
    addStyle(2, PropertyBuffer().add(sprmCHps, 30));
    addStyle(2, PropertyBuffer().add(sprmCFBold, 0x81).add(sprmCHps, 50));
    addStyle(1, PropertyBuffer().add(sprmCFItalic, 1));
    addStyle(StyleEntry::istdNil, PropertyBuffer().add(sprmCHps, 14), StyleEntry::character);
    addStyle(3, PropertyBuffer().add(sprmCFBold, 1));
    const StyleSheet styles(ByteReader(sheet.data()), {});
    // Style 0 is based on 2, 2 on 1, and 1 on 2 again, where the walk must stop. Applied from the
    // far end this gives bold and 50, then italic, then 30. A second pass over style 1 would turn
    // bold off, since 0x81 inverts what it finds.
    const Chp& chp = styles.get(0).chp;
    EXPECT_EQ(std::tuple(chp.fBold, chp.fItalic, chp.hps), std::tuple(true, true, 30));
    EXPECT_EQ(styles.get(3).chp.hps, 14);
    EXPECT_EQ(styles.get(4).chp.hps, Chp().hps) << "based on a style of another kind";
}

}  // namespace
}  // namespace kx::doc
