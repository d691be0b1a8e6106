/*
 * Holds the memo format to its exact bytes, for single items and for whole files. The items are
 * written down once as hexadecimal text; tests read them into objects, write them back and
 * compare, and SampleDocument puts the same items on its pages for the file tests. Reading a file
 * goes from the header tables to the numbered pages and then to the template pages. The last test
 * damages both files and items and watches errors and memory.
 */
#include "engine/viewer/memo/memo_file.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <random>

#include "engine/common/stream/byte_reader.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_shape.h"
#include "engine/viewer/memo/memo_table.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// Hexadecimal digits; spaces are for the reader.
std::vector<uint8_t> Bytes(std::string_view hex) {
    std::vector<uint8_t> bytes;
    std::string digits;
    for (char c : hex) {
        // Digits gather until there are two, so "11 00" gives 0x11 and 0x00. A single digit left
        // at the end is dropped.
        if (c != ' ') digits += c;
        if (digits.size() < 2) continue;
        bytes.push_back(static_cast<uint8_t>(std::stoi(digits, nullptr, 16)));
        digits.clear();
    }
    return bytes;
}

std::string Hex(std::span<const uint8_t> bytes) {
    std::string hex;
    // The comma keeps both additions in the loop: the high half comes first, so 0x1A becomes "1A".
    for (uint8_t byte : bytes) hex += "0123456789ABCDEF"[byte >> 4], hex += "0123456789ABCDEF"[byte & 15];
    return hex;
}

std::string Written(const MemoElement& item) {
    CMemStream target;
    item.write(target);
    return Hex(target.getBuffer());
}

// A tagged record around contents in hexadecimal digits.
std::string Record(int tag, const std::string& contents) {
    CMemStream header;
    // The length counts bytes, not digits: "1100" is 2. The contents keep their spaces, so records
    // can be nested in others, and comparisons pass through Bytes to get rid of them.
    header.writeTagged(static_cast<uint8_t>(tag), static_cast<uint32_t>(Bytes(contents).size()));
    return Hex(header.getBuffer()) + contents;
}

// Four little-endian numbers, 1 to 4, all different so that an exchange of two would show.
const std::string kRect = "01000000 02000000 03000000 04000000";

// The kind is the character that MemoElement::create turns into an object; the contents are what
// its read is given, without a tag or length of its own.
struct StoredItem {
    char kind;
    std::string contents;
};

// Every field of every kind, each with a value of its own.
const std::vector<StoredItem>& AllItems() {
    // One filled cell and one empty, so that a record of length zero is kept too. They go into the
    // first table row below.
    static const std::string cells =
        Record(62, "1100 0200 01 6100 6200 01000000 12001300 1400") + Record(62, "");
    // Used twice: as an item of its own, and nested as a record inside the group of kind 'f'.
    static const std::string shape =
        "1100" + kRect + "01 01 1200" +          //
        Record(0, "1100") + Record(1, "0300") +  //
        Record(2, "0400 0100") + Record(3, "11223344") + Record(4, "11223344") +
        Record(5,
               "01000000 0200 0300 04000000 05000000 06000000 07000000 08000000 09000000 0A00 0B00 0C00 0D00 "
               "0E00"
               "0F000000 01 10 11 01 12 01 000000000000") +
        Record(6, "0102") +
        Record(
            7,
            "0102 03000000 04000000 05000000 06000000 07000000 08000000 09000000 0A000000 0B000000 0C000000"
            "0D000000 0E000000 0F000000 10000000 1100 12") +
        Record(8, "03 04000000") + Record(9, "0500") + Record(10, "06") + Record(11, "07") +
        Record(12, "03") + Record(13, "11223300") + Record(14, "11223300") + Record(15, "1400") +
        Record(16, "0102") + Record(17, "0304") +
        Record(18, "01 0200 11000000 12000000 13000000 14000000 15000000") +
        Record(19, "1100 4100 4200" + std::string(120, '0') + "1200 13141516 11223300 0100 6100 17") +
        Record(20, "0200 11000000 12000000") + Record(21, "0500") + Record(22, "03 11223300 0400") +
        Record(25, Record(0, "11000000 12000000 13000000 14000000") +
                       Record(1, "01000000 0120 0200 0300 0400") +
                       Record(2, "01000000 0100 02000000 0300 04000000") +
                       // Two segments: the length counts 6 bytes for each.
                       "10000003 02000000 0100 0200 0300 0400" +  //
                       Record(4, "05000000") + Record(5, "06000000") + Record(6, "01000000 07000000") +
                       "00000000");
    // Made on the first call and shared afterwards; callers get a reference and must not expect a
    // fresh copy.
    static const std::vector<StoredItem> items = {
        {'7', kRect + "03 02"                        // two paragraphs
                      "1100 0200 1200 13 6100 6200"  //
                      "1400 0000 1500 16"            //
                      "0100 0104 0000 0100"          // a language
                      "01 2100 2200 23 24000000 25000000 01"},
        {'8', kRect + "0500 0600 01 01"},
        {'b', kRect + "0500 0600"},
        {'`', kRect + "0500 0600 0700 0800"},
        {'9', kRect + "0500 14 0600 07"},
        {'@', kRect + "0500 02 01 0200 0100 0200"  // polygons of one and two points
                      "11000000 12000000 13000000 14000000 15000000 16000000 07"},
        {'h', kRect + "0500 02 01 0200 0200 0A00 0B00 0100 0200"
                      "11000000 12000000 13000000 14000000 15000000 16000000 2100 2200 2300 07"},
        {'N', "01000000 02000000 0200 6100 6200"},
        {'O', kRect + "0500"},
        {'i', "01020304"},
        {'m', kRect + "05 02000000 6100 6200"},
        {'l',
         kRect + "04000000 01 11000000 12000000 13000000 14000000 15000000 02 16000000 17000000 18000000 01"},
        {'^', kRect + "01 0200 05000000 6100 6200"
                      "0100 0200 0300 0400 0500 0600 0700 0800 0900 0A00 0B00 0C00"},
        {':', Record(59,
                     "1100 1200 01 1300 1400 1500 1600 02000000 17 01 01 21000000 22000000 23000000 24000000"
                     "25000000 26000000 0100 6100 0200 6200 6300") +
                  Record(60, "01 02000000 03000000 0400 0500 01 04000000") +  //
                  Record(61, "0200" + cells) + Record(61, "") +
                  Record(63, "01000000 02000000 03000000 04000000")},
        {'e', shape},
        {'f', "03000000 04000000 0500 0600" + Record('e', shape)},
    };
    return items;
}

TEST(MemoItems, KeepEveryFieldInItsStoredPlace) {
    for (const StoredItem& stored : AllItems()) {
        auto item = MemoElement::create(static_cast<MemoKind>(stored.kind));
        // An unknown kind would give nothing to read into, so the test stops here.
        ASSERT_TRUE(item) << stored.kind;
        const auto bytes = Bytes(stored.contents);
        item->read(ByteReader(bytes));
        // Compared with the bytes turned back into digits, since the stored text has spaces and
        // the written one has none.
        EXPECT_EQ(Written(*item), Hex(bytes)) << stored.kind;
    }
}

// Older records lack their last fields, and some writers had other widths.
TEST(MemoItems, ReadShorterRecords) {
    // The name fills 32 bytes here, 2 for its letter and 30 zeros; in longName it fills 64, 2 and
    // 62. Only the long form is written.
    const std::string geometry = "1100 4100" + std::string(60, '0') + "1200 13141516 11223300 0100 6100 17";
    const std::string longName = "1100 4100" + std::string(124, '0') + "1200 13141516 11223300 0100 6100 17";
    const struct {
        char kind;
        // What an older record holds, and what it becomes when written again with the missing
        // fields at their defaults. For kind '8' the stored 0500 is followed by FFFF and 0000.
        std::string stored, written;
    } cases[] = {
        {'8', kRect + "0500", kRect + "0500 FFFF 0000"},
        {'b', kRect + "0500", kRect + "0500 FFFF"},
        {'9', kRect + "0500 14", kRect + "0500 14 FFFF FF"},
        {'@', kRect + "0500 02 01 0000", kRect + "0500 02 01 0000 FF"},
        {'7', kRect + "03 01 1100 0100 1200 13 6100",
         kRect + "03 01 1100 0100 1200 13 6100 0000 00 E803 0000 00 0000000000000000 00"},
        // Only paragraph starts with a flag are followed by a format.
        {'l', kRect + "04000000 00 11000000", kRect + "04000000 00"},
        // A band's size was shorter once.
        {':', Record(59, "") + Record(60, "01 02000000 03000000 0400 0500 01"),
         Record(59, "FF00 FF00 00 0000000000000000 00000000 000000" + std::string(48, '0') + "0000 0000") +
             Record(60, "01 02000000 03000000 0400 0500 01 04000000") + Record(63, "")},
        // So was the name of a text effect's font. Attributes of unknown kinds are passed over.
        {'e', "1100" + kRect + "00 00 FFFF" + Record(23, "112233") + Record(19, geometry),
         "1100" + kRect + "00 00 FFFF" + Record(19, longName)},
    };
    for (const auto& c : cases) {
        // A new object for each case, so a field missing from the record shows its default and not
        // a value read earlier.
        auto item = MemoElement::create(static_cast<MemoKind>(c.kind));
        const auto bytes = Bytes(c.stored);
        item->read(ByteReader(bytes));
        EXPECT_EQ(Written(*item), Hex(Bytes(c.written))) << c.kind;
    }
}

// One template page, and two pages with every kind of item.
std::unique_ptr<MemoObject> SampleDocument() {
    auto document = std::make_unique<MemoObject>();
    document->m_Header = {DocumentType::ppt, 2, 96, 1, "UNICODE"};
    // The first font keeps its defaults and the second has a value in every field, so both go
    // through the file.
    document->m_Fonts.resize(2);
    document->m_Fonts[1] = {u"Carlito", 240, true, true, true, true, 0x112233, true, 5, true, 2, 90, 6, 7};
    document->internLineStyle({20, 1, 2, 3, 4, 5});
    document->m_Formats.push_back(
        {.isLocked = true, .fontIndex = 3, .readingOrder = 1, .bottom = {2, 0x445566}});
    document->internString("https://example.org/", 5);
    document->m_Pairs.push_back({1, 2});
    document->m_Blobs.push_back({1, 2, {3, 4, 5}});

    auto master = std::make_unique<MemoPage>();
    // The pages below carry the same number 7 as their link to this template page.
    master->m_Header.m_nMasterKey = 7;
    master->addItem<MemoBox>();
    // The page is moved into the document, so it has to be complete by now.
    document->addMasterPage(std::move(master));
    for (int i = 0; i < 2; ++i) {
        MemoPage& page = document->addPage();
        // The widths differ by one to tell the pages apart: the second is 14401.
        page.m_Header.m_nExtentX = 14400 + i;
        page.m_Header.m_nExtentY = 10800;
        page.m_Header.m_nLinkId = 7;
        page.m_Name = "Notes for the speaker";
        for (const StoredItem& stored : AllItems()) {
            const auto bytes = Bytes(stored.contents);
            page.m_Items.push_back(MemoElement::create(static_cast<MemoKind>(stored.kind)));
            page.m_Items.back()->read(ByteReader(bytes));
        }
    }
    return document;
}

// All there is in a file.
std::unique_ptr<MemoObject> ReadMemoFile(const std::string& path) {
    auto document = std::make_unique<MemoObject>();
    document->m_FilePath = RefString(path.c_str());
    MemoFileReader file(path);
    // The tables come before the pages because readPage depends on the document's kind, which is
    // among them.
    document->readTables(file.findHeader().span());
    // Pages count from 1, and the first number without a record ends the loop.
    for (int number = 1; HeapBlock record = file.findPage(number); ++number)
        document->m_Pages.push_back(document->readPage(record.span()));
    document->loadMasterPages();
    return document;
}

TEST(MemoFile, HoldsAWholeDocument) {
    TestFolder folder;
    const std::string path = folder / "slides.xmv", copy = folder / "copy.xmv";
    SampleDocument()->saveToFile(path);

    MemoFileReader file(path);
    MemoObject document;
    document.readTables(file.findHeader().span());
    EXPECT_EQ(document.m_Header.m_nDocKind, DocumentType::ppt);
    EXPECT_EQ(document.m_Header.m_CodePage, "UNICODE");
    // SampleDocument builds an equal document on each call, so a new one serves as the expected
    // value.
    EXPECT_TRUE(document.m_Fonts == SampleDocument()->m_Fonts);
    EXPECT_TRUE(document.m_LineStyles == SampleDocument()->m_LineStyles);
    EXPECT_EQ(document.m_Strings.at(0).m_Text, "https://example.org/");
    auto page = document.readPage(file.findPage(2).span());
    EXPECT_EQ(page->m_Header.m_nExtentX, 14401);
    EXPECT_EQ(page->m_Name, "Notes for the speaker");
    ASSERT_EQ(page->m_Items.size(), AllItems().size());
    // The first item is the text block of kind '7', whose two paragraphs of text are 6100 and
    // 6200, "a" and "b".
    EXPECT_EQ(page->m_Items[0]->as<MemoTextBlock>()->getText(), u"ab");
    // The template page is not counted among the numbered ones, so there is no third.
    EXPECT_FALSE(file.findPage(3));

    // Reading everything and saving it must give the same bytes, which also covers what is not
    // compared above, such as the blobs, pairs and template page.
    ReadMemoFile(path)->saveToFile(copy);
    EXPECT_TRUE(ReadTestFile(copy) == ReadTestFile(path));
}

TEST(MemoFile, PagesShownAsTablesHaveOne) {
    MemoPage page;
    page.m_Header.m_nExtentX = 2550;
    page.m_Header.m_nExtentY = 5100;
    MemoObject document;
    // This kind changes how a page is read: the extents 2550 and 5100 come back as 11 and 21, and
    // a page stored without items is given its main one.
    document.m_Header.m_nDocKind = DocumentType::mht;
    auto read = document.readPage(StoreMemoPage(page).span());
    EXPECT_EQ(read->m_Header.m_nExtentX, 11);
    EXPECT_EQ(read->m_Header.m_nExtentY, 21);
    ASSERT_EQ(read->m_Items.size(), 1u);
    EXPECT_TRUE(read->getMainItem());
}

TEST(MemoFile, RefusesWhatItCannotHold) {
    TestFolder folder;
    const std::string path = folder / "slides.xmv";
    SampleDocument()->saveToFile(path);
    const std::string before = ReadTestFile(path);

    auto document = SampleDocument();
    // Nine million 16-bit characters are 18 million bytes in a single item.
    document->m_Pages[0]->addItem<MemoStringBox>().m_Text = RefString(std::u16string(9'000'000, u'x'));
    EXPECT_THROW(document->saveToFile(path), EngineError);
    // A refused save must leave the file that was there untouched, so the refusal has to come
    // before the target is changed.
    EXPECT_TRUE(ReadTestFile(path) == before);
}

size_t PeakMemory() {
    // The figure is the highest use so far, in kilobytes on Linux. It never falls, so the
    // difference of two calls is the growth between them and cannot go below zero.
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return static_cast<size_t>(usage.ru_maxrss) * 1024;
}

// A damaged file is read as far as it makes sense, or not at all; what a wrong count promises is never made.
TEST(MemoFile, SurvivesDamageAtEveryByte) {
    TestFolder folder;
    const std::string path = folder / "damaged.xmv";
    auto document = SampleDocument();
    // One page is enough, as the file is read again for every damaged copy.
    document->m_Pages.pop_back();
    // Few enough not to be packed, or no damage would get past the checksum.
    document->m_Pages[0]->m_Items.resize(4);
    document->saveToFile(path);
    const std::string whole = ReadTestFile(path);
    // Taken after the sample is built, so that its own memory is not counted.
    const size_t before = PeakMemory();
    int errors = 0;
    auto expectNoCrash = [&](auto read) {
        try {
            read();
        } catch (const DamagedData&) {
            ++errors;
        }
    };
    auto tryFile = [&](const std::string& bytes) {
        std::filesystem::remove(path);  // a new file costs less than an emptied one
        WriteTestFile(path, bytes);
        expectNoCrash([&] { ReadMemoFile(path); });
    };
    for (size_t i = 0; i < whole.size(); ++i) {
        // Cut off at this length, from an empty file to one that lacks its last byte.
        tryFile(whole.substr(0, i));
        for (char change : {'\x01', '\xFF'}) {
            // A fresh copy each time, so that one byte is wrong at once. A count of 2 becomes 3
            // with the small change and 253 with the large one.
            std::string changed = whole;
            changed[i] ^= change;
            tryFile(changed);
        }
    }
    // The file holds just four items, so every kind is damaged here by itself, without a file
    // around it.
    for (const StoredItem& stored : AllItems()) {
        const auto bytes = Bytes(stored.contents);
        for (size_t i = 0; i < bytes.size(); ++i) {
            auto tryItem = [&](std::span<const uint8_t> contents) {
                auto item = MemoElement::create(static_cast<MemoKind>(stored.kind));
                expectNoCrash([&] { item->read(ByteReader(contents)); });
            };
            tryItem(std::span(bytes).first(i));
            // These touch the lowest bit, all but the highest, the highest and all of them: 0x02
            // becomes 0x03, 0x7D, 0x82 and 0xFD. The highest bit matters where a number has a
            // sign.
            for (uint8_t change : {0x01, 0x7F, 0x80, 0xFF}) {
                auto changed = bytes;
                changed[i] ^= change;
                tryItem(changed);
            }
        }
    }
    // Shows that damage is really noticed; readers that accepted everything would pass the rest of
    // the test.
    EXPECT_GT(errors, 1000);
    // A wrong count may promise billions of entries. If a reader reserved them before looking at
    // the bytes that are left, the peak would pass this limit.
    EXPECT_LT(PeakMemory() - before, 300'000'000u);
}

}  // namespace
}  // namespace kx
