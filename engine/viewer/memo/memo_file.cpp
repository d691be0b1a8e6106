/*
 * Stores a document as a signature followed by blocks, and finds these blocks again. saveToFile
 * writes the tables as one header block, then the master pages under id 0 and the other pages
 * under their numbers. The record of a page holds its header, its name and a block of items.
 * MemoFileReader scans the file from the start for each request and returns bytes, which
 * readTables and readPage turn into objects. The tables have to be read before the pages, because
 * readPage depends on the document kind in the header.
 */
#include "engine/viewer/memo/memo_file.h"

#include <zlib.h>

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/stream/inflate_stream.h"
#include "engine/common/task/task.h"
#include "engine/viewer/memo/memo_fields.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_table.h"

namespace kx {

// ---- The fields of the tables' entries

static void Exchange(MemoFields& fields, MemoHeaderRecord& header) {
    fields(header.m_nDocKind, header.m_nPageCount, header.m_nDpi, header.m_nFirstPage);
    fields.counted<uint16_t>(header.m_CodePage);
}

static void Exchange(MemoFields& fields, MemoFontRecord& font) {
    constexpr size_t kFaceLength = 32;
    fields.padded(font.m_FaceName, kFaceLength);
    // The order of the arguments is the order in the file. A new field belongs at the end, where
    // older records simply lack it; anywhere else it would shift the fields behind it.
    fields(font.m_nSize, font.m_bBold, font.m_bItalic, font.m_bUnderline, font.m_bStrikeout, font.m_nColor,
           font.m_bOutline, font.m_nShadowColor, font.m_bEmboss, font.m_nScript, font.m_nScale,
           font.m_nBackColor, font.m_nOption);
}

static void Exchange(MemoFields& fields, MemoLineStyle& style) {
    fields(style.m_nWidth, style.m_nCompound, style.m_nLineColor, style.m_nFillColor, style.m_nValue,
           style.m_nPenStyle);
}

static void Exchange(MemoFields& fields, MemoFormatRecord& format) {
    fields(format.isLocked, format.wrapsText, format.fontIndex, format.numberFormat, format.horizontalAlign,
           format.verticalAlign, format.fillColor, format.fillKind, format.left.style, format.right.style,
           format.top.style, format.bottom.style, format.left.color, format.right.color, format.top.color,
           format.bottom.color, format.fillBackColor, format.diagonal.style, format.diagonalKind,
           format.diagonal.color, format.rotation, format.readingOrder);
}

static void Exchange(MemoFields& fields, MemoPageHeader& header) {
    fields(header.m_nExtentX, header.m_nExtentY, header.m_nLayout, header.m_nLinkId, header.m_nMasterKey);
}

static void Exchange(MemoFields& fields, MemoStringEntry& entry) {
    fields(entry.m_nKind);
    fields.counted<uint16_t>(entry.m_Text);
    fields(entry.m_nExtra);
}

static void Exchange(MemoFields& fields, MemoPair& pair) { fields(pair.first, pair.second); }

static void Exchange(MemoFields& fields, MemoBlob& blob) {
    fields(blob.first, blob.second);
    fields.counted<uint16_t>(blob.bytes);
}

namespace {

constexpr std::u16string_view kSignature = u"XMV-Vexalune-1.0";
// The id that all master pages share. Other pages are numbered from 1, so it cannot collide with
// theirs.
constexpr int32_t kTemplateId = 0;

// ---- Records of the file, and the blocks within a page's record

enum class BlockType : uint8_t { header = 1, page = 2, items = 3 };

struct Block {
    // The stored size of the fields in Exchange: 1 + 1 + 4 + 4 + 4 bytes. It must change with
    // them, because both ReadBlock functions take exactly this many bytes.
    static constexpr size_t kSize = 14;

    BlockType type = BlockType::header;
    uint8_t version = 1;
    int32_t id = 0;
    uint32_t storedLength = 0;
    uint32_t rawLength = 0;  // after unpacking
};

void Exchange(MemoFields& fields, Block& block) {
    fields(block.type, block.version, block.id, block.storedLength, block.rawLength);
}

Block ReadBlock(std::span<const uint8_t> stored) {
    MemoFields fields{ByteReader(stored)};
    Block block;
    Exchange(fields, block);
    // A block without contents is taken to have no stored bytes either, so the next block is
    // expected directly behind this header.
    if (block.rawLength == 0) block.storedLength = 0;
    return block;
}

// The stored bytes follow the header. Throws if they are not complete.
Block ReadBlock(CStream& source) {
    uint8_t stored[Block::kSize];
    source.readExactly(stored, sizeof stored);
    const Block block = ReadBlock(stored);
    // Checked here so that callers can read or skip the stored bytes without comparing the length
    // with the file again.
    if (block.storedLength > source.left()) throw DamagedData("a memo file ends early");
    return block;
}

void WriteBlock(CStream& target, BlockType type, int32_t id, std::span<const uint8_t> stored,
                size_t rawLength) {
    // The lengths are 32 bits wide in the file, and the casts below would cut off larger ones
    // silently.
    if (rawLength > std::numeric_limits<uint32_t>::max())
        throw EngineError(kErrorCannotWriteFile, "too much for a memo file");
    Block block{type, 1, id, static_cast<uint32_t>(stored.size()), static_cast<uint32_t>(rawLength)};
    MemoFields fields(target);
    Exchange(fields, block);
    target.write(stored.data(), stored.size());
}

// Compresses the data if that makes it smaller.
void WritePackedBlock(CStream& target, BlockType type, std::span<const uint8_t> data) {
    uLongf packedSize = compressBound(data.size());
    HeapBlock packed = HeapBlock::uninitialised(packedSize);
    // packedSize goes in as the capacity of the buffer and comes out as the size of the result. If
    // the buffer could not be allocated or zlib fails, the data is stored as it is.
    const bool isPacked = packed && compress(packed.data(), &packedSize, data.data(), data.size()) == Z_OK &&
                          packedSize < data.size();
    WriteBlock(target, type, 0, isPacked ? packed.span().first(packedSize) : data, data.size());
}

// Allocates memory only as data is decompressed, because the length in the record may be wrong.
HeapBlock Inflate(std::span<const uint8_t> stored, size_t rawLength) {
    InflateStream packed(std::make_shared<CMemStream>(stored), Packing::zlib);
    CMemStream data;
    data.copyFrom(packed, rawLength);
    uint8_t more;
    // Asks for one byte beyond the stated length; if there is one, the length and the data
    // contradict each other.
    if (packed.read(&more, 1) != 0) throw DamagedData("a memo record is longer than it says");
    return data.takeBytes();
}

// Data that compression would not reduce is stored uncompressed; then both lengths are equal.
HeapBlock Unpack(std::span<const uint8_t> stored, size_t rawLength) {
    // Nothing in a block says whether it is compressed, so decompression is tried first. If it
    // fails for 300 stored bytes with a raw length of 300, they are copied as they are; with 200
    // stored bytes the data is damaged and the exception goes on.
    try {
        return Inflate(stored, rawLength);
    } catch (const DamagedData&) {
        if (stored.size() != rawLength) throw;
    }
    CMemStream copy;
    copy.write(stored.data(), stored.size());
    return copy.takeBytes();
}

// ---- The document's tables

enum TableTag : uint8_t {
    kHeaderTag = 50,
    kFontTag = 51,
    kLineStyleTag = 52,
    kFormatTag = 53,
    kPageTag = 54,
    kStringTag = 77,
    kPairTag = 83,
    kBlobTag = 95,
    kEndTag = 97,
};

HeapBlock StoreTables(const MemoObject& document) {
    CMemStream target;
    WriteMemoRecord(target, kHeaderTag, document.m_Header);
    WriteMemoRecords(target, kFontTag, document.m_Fonts);
    WriteMemoRecords(target, kLineStyleTag, document.m_LineStyles);
    WriteMemoRecords(target, kFormatTag, document.m_Formats);
    WriteMemoRecords(target, kStringTag, document.m_Strings);
    WriteMemoRecords(target, kPairTag, document.m_Pairs);
    WriteMemoRecords(target, kBlobTag, document.m_Blobs);
    // This record has no contents, so readTables passes over it like the record of an empty table;
    // reading stops at the end of the data, not here.
    target.writeTagged(kEndTag, 0);
    return target.takeBytes();
}

// ---- Pages

void ReadItems(ByteReader records, MemoPage& page) {
    while (!records.atEnd()) {
        auto [tag, contents] = NextMemoRecord(records);
        // NextMemoRecord has already moved past the record, so an empty one or one of an unknown
        // kind can be skipped without losing the position.
        auto item = contents.atEnd() ? nullptr : MemoElement::create(static_cast<MemoKind>(tag));
        if (!item) continue;
        item->read(contents);
        page.m_Items.push_back(std::move(item));
    }
}

std::unique_ptr<MemoPage> ReadPage(ByteReader record) {
    auto page = std::make_unique<MemoPage>();
    // The first record is taken as the page header by its position; its tag is not looked at.
    page->m_Header = ReadMemoRecord<MemoPageHeader>(NextMemoRecord(record).contents);
    // The name has no tag of its own. The blocks start where it ends, which is why they are taken
    // from the same MemoFields.
    MemoFields name(record);
    name.counted<uint32_t>(page->m_Name);

    for (ByteReader blocks = name.rest(); !blocks.atEnd();) {
        const Block block = ReadBlock(blocks.bytes(Block::kSize));
        // Taken before the type is checked, so that a block of another type is passed over
        // completely.
        const auto stored = blocks.bytes(block.storedLength);
        if (block.type != BlockType::items) continue;
        const HeapBlock items = Unpack(stored, block.rawLength);
        ReadItems(ByteReader(items.span()), *page);
    }
    return page;
}

}  // namespace

HeapBlock StoreMemoPage(const MemoPage& page) {
    // In bytes. Smaller lists of items are stored uncompressed, with two equal lengths, which
    // Unpack accepts.
    constexpr size_t kWorthPacking = 1024;

    CMemStream items;
    for (const auto& item : page.m_Items)
        WriteMemoRecord(items, static_cast<uint8_t>(item->getKind()), [&] { item->write(items); });

    CMemStream target(items.getSize());
    MemoFields fields(target);
    WriteMemoRecord(target, kPageTag, page.m_Header);
    fields.counted<uint32_t>(ForWriting(page.m_Name));
    if (items.getSize() > kWorthPacking)
        WritePackedBlock(target, BlockType::items, items.getBuffer());
    else
        WriteBlock(target, BlockType::items, 0, items.getBuffer(), items.getSize());
    return target.takeBytes();
}

// ---- Reading the file

MemoFileReader::MemoFileReader(const Utf8Text& path) : m_file(path, FileMode::read) {}

void MemoFileReader::rewind() {
    m_file.seek(0);
    uint16_t signatureLength;
    m_file >> signatureLength;
    // The length counts units of 2 bytes. The 16 units of kSignature put the first block at byte
    // 34.
    m_file.skip(signatureLength * 2);
}

HeapBlock MemoFileReader::findHeader() {
    rewind();
    while (m_file.left() > 0) {
        const Block block = ReadBlock(m_file);
        if (block.type == BlockType::header)
            return Unpack(m_file.readBlock(block.storedLength).span(), block.rawLength);
        m_file.skip(block.storedLength);
    }
    // An empty result means that the file has no header block.
    return {};
}

// Returns the records as they are stored, in file order, with their items still packed; readPage
// or ReadPage unpacks them. The scan ends as soon as `most` pages are found.
std::vector<HeapBlock> MemoFileReader::findPages(int32_t id, size_t most) {
    std::vector<HeapBlock> pages;
    rewind();
    while (pages.size() < most && m_file.left() > 0) {
        const Block block = ReadBlock(m_file);
        if (block.type == BlockType::page && block.id == id)
            pages.push_back(m_file.readBlock(block.storedLength));
        else
            m_file.skip(block.storedLength);
    }
    return pages;
}

HeapBlock MemoFileReader::findPage(int32_t number) {
    // Page numbers start at 1. If a number occurs twice, the first block counts.
    auto pages = findPages(number, 1);
    return pages.empty() ? HeapBlock() : std::move(pages.front());
}

std::vector<HeapBlock> MemoFileReader::findTemplatePages() { return findPages(kTemplateId, 256); }

// ---- MemoObject

void MemoObject::saveToFile(const Utf8Text& path) const {
    FileReplacement replacement(path);
    CFile& file = replacement.file();
    std::u16string signature(kSignature);
    MemoFields(file).counted<uint16_t>(signature);
    WritePackedBlock(file, BlockType::header, StoreTables(*this).span());

    auto writePage = [&](const MemoPage& page, int32_t id) {
        const HeapBlock record = StoreMemoPage(page);
        // Both lengths are equal because the record as a whole is not compressed, just the items
        // inside it.
        WriteBlock(file, BlockType::page, id, record.span(), record.size());
        YieldToNextTask();
    };
    for (const auto& page : m_MasterPages) writePage(*page, kTemplateId);
    // Empty places are left out, but the others keep their numbers: pages at indexes 0 and 2 are
    // stored as 1 and 3, and findPage(2) then returns an empty block.
    for (size_t i = 0; i < m_Pages.size(); ++i)
        if (m_Pages[i]) writePage(*m_Pages[i], static_cast<int32_t>(i) + 1);
    // Comes last, so that an exception while writing a page leaves the replacement uncommitted.
    replacement.commit();
}

void MemoObject::readTables(std::span<const uint8_t> stored) {
    // The lists are emptied because the records below are appended to them. m_Header is not reset
    // and keeps its values if there is no header record.
    m_Fonts.clear();
    m_LineStyles.clear();
    m_Formats.clear();
    m_Strings.clear();
    m_StringsByHash.clear();
    m_Pairs.clear();
    m_Blobs.clear();
    for (ByteReader records(stored); !records.atEnd();) {
        auto [tag, contents] = NextMemoRecord(records);
        // An empty table is stored as one record without contents. Without this check it would
        // come back as a table with one default entry.
        if (contents.atEnd()) continue;
        switch (tag) {
            case kHeaderTag:
                m_Header = ReadMemoRecord<MemoHeaderRecord>(contents);
                break;
            case kFontTag:
                m_Fonts.push_back(ReadMemoRecord<MemoFontRecord>(contents));
                break;
            case kLineStyleTag:
                m_LineStyles.push_back(ReadMemoRecord<MemoLineStyle>(contents));
                break;
            case kFormatTag:
                m_Formats.push_back(ReadMemoRecord<MemoFormatRecord>(contents));
                break;
            case kStringTag:
                m_Strings.push_back(ReadMemoRecord<MemoStringEntry>(contents));
                break;
            case kPairTag:
                m_Pairs.push_back(ReadMemoRecord<MemoPair>(contents));
                break;
            case kBlobTag:
                m_Blobs.push_back(ReadMemoRecord<MemoBlob>(contents));
                break;
        }
    }
}

std::unique_ptr<MemoPage> MemoObject::readPage(std::span<const uint8_t> record) const {
    constexpr int32_t kCellSize = 255;

    std::unique_ptr<MemoPage> page = ReadPage(ByteReader(record));
    // Uses m_Header of the document, so readTables must have run before.
    const bool isWeb = IsWebType(m_Header.m_nDocKind);
    if ((isWeb || m_Header.m_nDocKind == DocumentType::xls) && !page->getMainItem()) {
        if (isWeb) {
            // Turns the extents into numbers of cells, counting a started cell as a whole one: 254
            // gives 1, 255 gives 2 and 600 gives 3. For xls documents they stay as stored.
            page->m_Header.m_nExtentX = page->m_Header.m_nExtentX / kCellSize + 1;
            page->m_Header.m_nExtentY = page->m_Header.m_nExtentY / kCellSize + 1;
        }
        page->addItem<MemoItem>();
    }
    return page;
}

void MemoObject::loadMasterPages() {
    // ReadPage is called directly, so master pages do not get the item and the extents that
    // readPage sets for web and xls documents.
    for (const HeapBlock& record : MemoFileReader(m_FilePath).findTemplatePages())
        addMasterPage(ReadPage(ByteReader(record.span())));
}

}  // namespace kx
