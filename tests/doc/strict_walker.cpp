/*
 * Reads a DOC file byte by byte and records a test failure wherever an offset, length, count or
 * mark disagrees with another. The constructor loads three streams, then walk() runs checks that
 * build on each other: the FIB yields the text and the number of fonts, the lists their count, and
 * the drawings the shape ids, all of which later checks compare with. Structures are found by
 * their index in the FIB, and position tables are read by plc(). Exceptions on the way become test
 * failures too.
 */
#include "tests/doc/strict_walker.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

#include "engine/office/storage/compound_file.h"

namespace kx {
namespace {

using Modifiers = std::map<uint16_t, ByteReader>;

// There is one position more than there are entries, so that entry i covers the text from cps[i]
// to cps[i + 1]. Both vectors are empty if the file has no such plex.
struct Plc {
    std::vector<uint32_t> cps;
    std::vector<ByteReader> entries;
};

// The numbers are those of [MS-DOC]: offsets in the FIB, indexes of its places, and codes of modifiers.
class Walker {
public:
    // The readers are made from spans of the blocks, so the blocks have to be filled first. A
    // stream that the file lacks leaves its block empty.
    explicit Walker(const CompoundFile& file) {
        for (auto [name, block] :
             {std::pair{u"WordDocument", &m_blocks[0]}, {u"1Table", &m_blocks[1]}, {u"Data", &m_blocks[2]}})
            if (const auto stream = file.openStream(name)) *block = stream->readRest();
        m_main = ByteReader(m_blocks[0].span());
        m_table = ByteReader(m_blocks[1].span());
        m_data = ByteReader(m_blocks[2].span());
    }

    // checkFib() and checkLists() must come first, since the checks of runs compare with m_text,
    // m_listCount and m_fontCount. checkAnchors() has to follow checkDrawings(), which fills
    // m_shapeIds.
    void walk() {
        checkFib();
        checkLists();
        checkParagraphs();
        checkCharacters();
        checkSections();
        checkStories(3, 1), checkStories(47, 5), checkStories(5, 4), checkStories(11, 2);
        checkReferences(2, 3, 2, 0x02), checkReferences(46, 47, 2, 0x02), checkReferences(4, 5, 30, 0x05);
        for (auto [index, part] : {std::pair{16, 0}, {18, 1}, {17, 2}, {48, 5}, {57, 6}, {59, 7}})
            checkFields(index, part);
        checkRanges(21, 22, 23), checkRanges(37, 42, 43);
        checkDrawings();
        checkAnchors(40, 0, 56, 6), checkAnchors(41, 2, 58, 7);
    }

private:
    uint32_t fib(size_t offset) const { return m_main.partAt(offset, 4).u32(); }
    // The FIB has an offset and a size for each place, eight bytes together. Place 33 has its
    // offset at 154 + 264 = 418 and its size at 422.
    ByteReader place(size_t index) const {
        return m_table.partAt(fib(154 + 8 * index), fib(158 + 8 * index));
    }
    // The lengths of the parts stand from byte 76 on, so part 2 starts at the sum of those at 76
    // and 80. Asking for part 8 gives the length of all eight.
    uint32_t partStart(int part) const { return part == 0 ? 0 : partStart(part - 1) + fib(72 + 4 * part); }
    std::u16string partText(int part) const { return m_text.substr(partStart(part), fib(76 + 4 * part)); }
    static size_t cpOf(uint32_t fc) { return (fc - 1536) / 2; }

    // A plex is n + 1 positions followed by n entries. With entries of 4 bytes, 28 bytes make (28
    // - 4) / 8 = 3 entries and 4 positions. Positions may repeat but must not fall.
    Plc plc(size_t index, size_t entrySize) const {
        ByteReader bytes = place(index);
        Plc read;
        if (bytes.atEnd()) return read;
        EXPECT_EQ((bytes.size() - 4) % (4 + entrySize), 0u) << "plex " << index;
        read.cps.resize((bytes.size() - 4) / (4 + entrySize) + 1);
        for (uint32_t& cp : read.cps) cp = bytes.u32();
        while (read.entries.size() + 1 < read.cps.size()) read.entries.push_back(bytes.part(entrySize));
        EXPECT_TRUE(std::ranges::is_sorted(read.cps)) << "plex " << index;
        return read;
    }

    Modifiers modifiers(ByteReader list) const {
        // The top three bits of a code tell the size of its operand: 0x4A4F >> 13 is 2, which
        // means two bytes. For 6 a length byte comes first, except that 0xD608 has a two-byte
        // length that is one more than what follows.
        constexpr size_t kSizes[] = {1, 1, 2, 4, 2, 2, 0, 3};
        Modifiers all;
        while (!list.atEnd()) {
            const uint16_t code = list.u16();
            all[code] = list.part(code == 0xD608    ? list.u16() - 1
                                  : code >> 13 == 6 ? list.u8()
                                                    : kSizes[code >> 13]);
        }
        // This modifier refers to a list in the data stream, behind a two-byte length, and that
        // list replaces the one read so far.
        if (!all.contains(0x6646)) return all;
        const size_t offset = all[0x6646].u32();
        return modifiers(m_data.partAt(offset + 2, m_data.partAt(offset, 2).u16()));
    }

    void checkFib() {
        EXPECT_EQ(fib(0), 0x00C1A5ECu);
        EXPECT_EQ(fib(64), m_main.size());
        EXPECT_EQ(fib(1466), 0x010C0002u);
        std::map<uint32_t, uint32_t> taken;
        for (size_t index = 1; index < 164; ++index)
            if (!place(index).atEnd()) {
                EXPECT_TRUE(taken.emplace(fib(154 + 8 * index), place(index).size()).second);
            }
        // In order of offset, a place must start at or behind the end of the one before: 20 bytes
        // at 100 and a next place at 118 would overlap.
        for (uint32_t end = 0; const auto& [start, size] : taken)
            EXPECT_GE(start, std::exchange(end, start + size));

        for (ByteReader units = m_main.partAt(1536, fib(28) - 1536); !units.atEnd();) m_text += units.u16();
        // One more character closes the text if a part besides the main text has any.
        EXPECT_EQ(m_text.size(), partStart(8) + (partStart(8) > partStart(1)));
        for (int part = 0; part < 8; ++part)
            EXPECT_TRUE(partText(part).empty() || partText(part).back() == u'\r');
        ByteReader clx = place(33);
        // With 21 bytes there is room for one piece, so its end must be the length of the text and
        // its offset the place where the text was read.
        EXPECT_EQ(clx.size(), 21u);
        EXPECT_EQ(clx.partAt(9, 4).u32(), m_text.size());
        EXPECT_EQ(clx.partAt(15, 4).u32(), 1536u);

        ByteReader fonts = place(15), styles = place(1);
        m_fontCount = fonts.u32();
        for (size_t font = 0; font < m_fontCount; ++font) fonts.skip(fonts.u8());
        for (size_t slots = styles.part(styles.u16()).u16(); slots > 0; --slots) styles.skip(styles.u16());
        EXPECT_TRUE(fonts.atEnd() && styles.atEnd());
    }

    void checkLists() {
        ByteReader lists = place(73), overrides = place(74);
        if (lists.atEnd()) return;
        // The levels have no place of their own in the FIB. They fill the gap between the end of
        // the lists and the start of the overrides.
        const size_t levelsAt = fib(154 + 8 * 73) + lists.size();
        ByteReader levels = m_table.partAt(levelsAt, fib(154 + 8 * 74) - levelsAt);
        std::set<uint32_t> ids;
        for (size_t count = lists.u16(); count > 0; --count) {
            EXPECT_TRUE(ids.insert(lists.part(28).u32()).second);
            for (uint16_t level = 0; level < 9; ++level) {
                const ByteReader fixed = levels.part(28);
                modifiers(levels.part(fixed.partAt(25, 1).u8()));
                modifiers(levels.part(fixed.partAt(24, 1).u8()));
                const ByteReader text = levels.part(2 * levels.u16());
                // Positions of level numbers in the label, counted from 1, with 0 for none.
                // Position 3 is the character at byte 4. A label may show its own level and those
                // above it, hence the limit.
                for (uint8_t at : fixed.partAt(6, 9).bytes(9))
                    if (at != 0) {
                        EXPECT_LE(text.partAt(2 * at - 2, 2).u16(), level);
                    }
            }
        }
        EXPECT_TRUE(lists.atEnd() && levels.atEnd());
        m_listCount = overrides.u32();
        for (size_t list = 0; list < m_listCount; ++list) EXPECT_TRUE(ids.contains(overrides.part(16).u32()));
        EXPECT_EQ(overrides.left(), 4 * m_listCount);
    }

    // Calls `visit` with the range and the bytes of each run. The runs cover the text without a gap.
    template <typename Visit>
    void forEachRun(size_t index, size_t entrySize, Visit visit) {
        // An entry of this plex is the number of a page of 512 bytes, whose last byte counts its
        // runs. The page starts with count + 1 offsets, then come entries whose first byte is half
        // the offset of the properties. For 2 runs with entries of 13 bytes, the entries start at
        // 12 and properties at 38 or later.
        Plc bins = plc(index, 4);
        uint32_t fc = 1536;
        for (size_t bin = 0; bin < bins.entries.size(); ++bin) {
            ByteReader page = m_main.partAt(bins.entries[bin].u32() * 512, 512);
            const size_t count = page.partAt(511, 1).u8();
            EXPECT_EQ(bins.cps[bin], fc);
            EXPECT_EQ(page.u32(), fc);
            for (size_t run = 0; run < count; ++run) {
                const size_t offset = 2 * page.partAt(4 * count + 4 + run * entrySize, 1).u8();
                // The end of a run is the start of the next, also across pages, so `fc` is carried
                // along and must arrive at the end of the text.
                const uint32_t start = std::exchange(fc, page.u32());
                ASSERT_LT(start, fc);
                EXPECT_GE(offset, 4 + count * (4 + entrySize));
                visit(cpOf(start), cpOf(fc), page.partAt(offset, 511 - offset));
            }
        }
        EXPECT_EQ(fc, fib(28));
        EXPECT_EQ(bins.cps.back(), fc);
    }

    void checkParagraphs() {
        std::vector<size_t> cells;  // of the open row at each depth
        forEachRun(13, 13, [&](size_t start, size_t end, ByteReader papx) {
            const size_t words = papx.u8();
            // The length counts pairs of bytes including its own byte, so 5 leaves 9 bytes. If it
            // is 0, the next byte has the number of pairs that follow.
            ByteReader list = papx.part(words != 0 ? 2 * words - 1 : 2 * papx.u8());
            EXPECT_LT(list.u16(), place(1).partAt(2, 2).u16()) << "styles";
            Modifiers all = modifiers(list);
            EXPECT_GE(m_text.find_first_of(u"\r\a", start), end - 1);
            EXPECT_NE(std::u16string_view(u"\r\a\f").find(m_text[end - 1]), std::string::npos);
            if (all.contains(0x460B)) {
                EXPECT_LE(all[0x460B].u16(), m_listCount);
            }

            const size_t depth = all.contains(0x2416) ? all[0x6649].u32() : 0;
            // Tables deeper than this paragraph have ended, so their last row must have had its
            // end, which sets the counter back to 0.
            for (; cells.size() > depth; cells.pop_back())
                EXPECT_EQ(cells.back(), 0u) << "a row without an end";
            cells.resize(depth);
            if (all.contains(0x2417) || all.contains(0x244C)) {
                // The paragraph that ends a row is a single character and describes the row: for 2
                // cells the description has 3 + 22 * 2 = 47 bytes, the first of which is 2.
                const size_t count = std::exchange(cells.back(), 0);
                EXPECT_EQ(end - start, 1u);
                EXPECT_LE(count, 63u);
                EXPECT_EQ(all[0xD608].size(), 3 + 22 * count);
                EXPECT_EQ(all[0xD608].u8(), count);
            } else if (m_text[end - 1] == u'\a' || all.contains(0x244B)) {
                ASSERT_EQ(depth == 1, m_text[end - 1] == u'\a');
                ++cells.back();
            }
        });
    }

    void checkCharacters() {
        forEachRun(12, 1, [&](size_t start, size_t end, ByteReader chpx) {
            Modifiers all = modifiers(chpx.part(chpx.u8()));
            if (all.contains(0x4A4F)) {
                EXPECT_LT(all[0x4A4F].u16(), m_fontCount);
            }
            const std::u16string_view run = std::u16string_view(m_text).substr(start, end - start);
            // This holds in both directions: a run with one of these characters needs the
            // modifier, and a run without them must not have it.
            EXPECT_EQ(run.find_first_of(u"\x01\x02\x05\x08\x13\x14\x15") != run.npos, all.contains(0x0855));
            if (run != u"\x01") return;
            const size_t offset = all[0x6A03].u32();
            ByteReader picture = m_data.partAt(offset, m_data.partAt(offset, 4).u32());
            const uint32_t head = picture.part(68).partAt(4, 4).u32();
            if (head == 0x44) return;  // the file of a picture, as older programs have it
            EXPECT_EQ(head, 0x00640044u);
            checkRecords(picture, false);
        });
    }

    void checkSections() {
        Plc sections = plc(6, 12);
        for (size_t index = 0; index < sections.entries.size(); ++index) {
            const size_t offset = sections.entries[index].partAt(2, 4).u32();
            modifiers(m_main.partAt(offset + 2, m_main.partAt(offset, 2).u16()));
            EXPECT_TRUE(index == 0 ? sections.cps[0] == 0 : m_text[sections.cps[index] - 1] == u'\f');
        }
        if (!partText(2).empty()) {
            // Two sections, for example, need 8 + 6 * 2 = 20 positions.
            EXPECT_EQ(plc(11, 0).cps.size(), 8 + 6 * sections.entries.size());
        }
    }

    void checkStories(size_t index, int part) {
        const std::vector<uint32_t> cps = plc(index, 0).cps;
        const std::u16string text = partText(part);
        ASSERT_EQ(cps.empty(), text.empty());
        if (cps.empty()) return;
        // The last position but one is that of the closing mark. In "a\rb\r\r" the stories start
        // at 0 and 2, and this position is 4.
        EXPECT_EQ(cps[cps.size() - 2], text.size() - 1);
        for (size_t story = 0; story + 1 < cps.size(); ++story)
            EXPECT_TRUE(cps[story] == 0 || text[cps[story] - 1] == u'\r');
    }

    void checkReferences(size_t index, size_t texts, size_t entrySize, char16_t mark) {
        const Plc references = plc(index, entrySize);
        if (references.cps.empty()) return;
        EXPECT_EQ(plc(texts, 0).cps.size(), references.entries.size() + 2);
        for (size_t at = 0; at < references.entries.size(); ++at) {
            // A note with a sign of the author's own has 0 there.
            const bool hasOwnSign = entrySize == 2 && ByteReader(references.entries[at]).u16() == 0;
            const char16_t shown = partText(0).at(references.cps[at]);
            EXPECT_TRUE(hasOwnSign ? shown >= u' ' : shown == mark) << at;
        }
    }

    void checkFields(size_t index, int part) {
        Plc fields = plc(index, 2);
        const std::u16string text = partText(part);
        EXPECT_EQ(std::ssize(fields.entries),
                  std::ranges::count_if(text, [](char16_t code) { return code >= 0x13 && code <= 0x15; }));
        int open = 0;
        for (size_t at = 0; at < fields.entries.size(); ++at) {
            const int mark = fields.entries[at].u8() & 0x1F;
            EXPECT_EQ(text.at(fields.cps[at]), mark);
            // A begin adds 1, a separator 0 and an end -1, so fields may be nested, but no end may
            // come before its begin.
            EXPECT_GE(open += 0x14 - mark, 0);
        }
        EXPECT_EQ(open, 0);
    }

    void checkRanges(size_t nameIndex, size_t startIndex, size_t endIndex) {
        Plc starts = plc(startIndex, 4), ends = plc(endIndex, 0);
        if (starts.cps.empty()) return;
        ByteReader names = place(nameIndex);
        names.skip(2);
        EXPECT_EQ(names.u16(), starts.entries.size());
        EXPECT_EQ(ends.cps.size(), starts.cps.size());
        const size_t extra = names.u16();
        for (size_t at = 0; at < starts.entries.size(); ++at) {
            names.skip(2 * names.u16() + extra);
            // A start names its end by index, so the ends can have an order of their own.
            EXPECT_GE(ends.cps.at(starts.entries[at].u16()), starts.cps[at]);
        }
        EXPECT_TRUE(names.atEnd());
    }

    void checkRecords(ByteReader records, bool isDrawing) {
        while (!records.atEnd()) checkRecord(records, isDrawing);
    }

    // Takes one record with its eight-byte header off `records`. A low half-byte of 0xF marks a
    // container of further records. checkRecords() gets a copy of the reader, so `body` is still
    // unread afterwards.
    void checkRecord(ByteReader& records, bool isDrawing) {
        const uint16_t head = records.u16(), type = records.u16();
        ByteReader body = records.part(records.u32());
        if ((head & 0xF) == 0xF) checkRecords(body, isDrawing);
        if (type == 0xF00A && isDrawing) {
            EXPECT_TRUE(m_shapeIds.insert(body.u32()).second);
        }
        if (type == 0xF007) {
            const size_t size = body.partAt(20, 4).u32();
            // Deleted pictures count too, since shapes refer to pictures by number.
            m_blipCount += isDrawing;
            if (size == 0) return;  // of a picture that was deleted
            const ByteReader blip =
                isDrawing ? m_main.partAt(body.partAt(28, 4).u32(), size) : body.partAt(36, size);
            EXPECT_EQ(blip.partAt(2, 2).u16(), 0xF018 + (head >> 4));
            EXPECT_EQ(blip.partAt(4, 4).u32() + 8, size);
        }
        if (type != 0xF00B && type != 0xF122) return;
        // Entries of 6 bytes come first, then the data of those with the top bit set, whose value
        // is the size of that data. If the top two bits are 01, the value is the number of a
        // picture, so pictures must come before the shapes that show them.
        for (ByteReader entries = body.part(6 * (head >> 4)); !entries.atEnd();) {
            const uint32_t id = entries.u16(), value = entries.u32();
            if (id & 0x8000) body.skip(value);
            if (id >> 14 == 1 && isDrawing) {
                EXPECT_LE(value, m_blipCount);
            }
        }
        EXPECT_TRUE(body.atEnd());
    }

    void checkDrawings() {
        // Other programs show no drawing otherwise.
        EXPECT_GT(m_table.size(), fib(154 + 8 * 50) + fib(158 + 8 * 50)) << "drawings end the stream";
        ByteReader drawings = place(50);
        if (drawings.atEnd()) return;
        checkRecord(drawings, true);
        size_t count = 0;
        for (; !drawings.atEnd(); checkRecord(drawings, true)) EXPECT_EQ(drawings.u8(), count++);
        // partAt() counts from the start of the place, although it has been read to its end. The
        // header must have an upper bound for the ids and the exact numbers of shapes and
        // drawings.
        EXPECT_GE(drawings.partAt(16, 4).u32(), *m_shapeIds.rbegin());
        EXPECT_EQ(drawings.partAt(24, 4).u32(), m_shapeIds.size());
        EXPECT_EQ(drawings.partAt(28, 4).u32(), count);
    }

    void checkAnchors(size_t index, int part, size_t boxIndex, int boxPart) {
        Plc anchors = plc(index, 26), boxes = plc(boxIndex, 22);
        const std::u16string text = partText(part), boxText = partText(boxPart);
        EXPECT_EQ(std::ssize(anchors.entries), std::ranges::count(text, 0x08));
        for (size_t at = 0; at < anchors.entries.size(); ++at) {
            EXPECT_EQ(text.at(anchors.cps[at]), 0x08);
            EXPECT_TRUE(m_shapeIds.contains(anchors.entries[at].u32()));
        }
        EXPECT_EQ(boxes.cps.empty(), boxText.empty());
        // The last entry belongs to no box and is left out. The text of a box ends with two marks.
        for (size_t at = 0; at + 1 < boxes.entries.size(); ++at) {
            EXPECT_TRUE(m_shapeIds.contains(boxes.entries[at].partAt(14, 4).u32()));
            EXPECT_TRUE(boxText.substr(0, boxes.cps[at + 1]).ends_with(u"\r\r"));
        }
    }

    HeapBlock m_blocks[3];
    ByteReader m_main, m_table, m_data;
    std::u16string m_text;
    size_t m_fontCount = 0, m_listCount = 0, m_blipCount = 0;
    std::set<uint32_t> m_shapeIds;
};

}  // namespace

void ExpectSoundDocFile(const std::shared_ptr<CStream>& file) {
    EXPECT_NO_THROW(Walker(CompoundFile(file)).walk());
}

}  // namespace kx
