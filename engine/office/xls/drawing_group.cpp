/*
 * Collects the drawing group's bytes in one stream, then goes through them once to note where each
 * picture entry lies and to take the clusters of shape ids. Pictures are read from the stream
 * later, on request, so the stream must live as long as they are wanted. Entries exist only after
 * finish().
 */
#include "engine/office/xls/drawing_group.h"

#include "engine/common/stream/file.h"
#include "engine/office/storage/compound_stream_picture.h"
#include "engine/office/xls/record_stream.h"

namespace kx::xls {

namespace {

std::unique_ptr<CStream> StreamFor(ByteReader start) {
    constexpr size_t kSmall = 1 << 22;
    // Only the first bytes are looked at: the group's own header already tells the length of the
    // whole.
    const bool isLarge =
        start.left() >= art::RecordHeader::kSize && art::ReadRecordHeader(start).length > kSmall;
    if (isLarge) return std::make_unique<CFile>(CFile::temporary());
    return std::make_unique<CMemStream>();
}

}  // namespace

void DrawingGroup::add(BiffRecordStream& records) {
    while (records.hasMore()) {
        // Between two records left() is 0 while more follows. Asking for one byte moves on to the
        // next.
        const std::vector<uint8_t> bytes = records.readBytes(std::max<size_t>(records.left(), 1));
        if (!m_stream) m_stream = StreamFor(ByteReader(bytes));
        m_stream->write(bytes.data(), bytes.size());
    }
}

bool DrawingGroup::finish() {
    constexpr size_t kEntrySize = 36, kNameSizeAt = 33;
    bool isWhole = true;
    const size_t end = m_stream ? m_stream->getSize() : 0;
    // The records within the group, and those within its list of pictures.
    for (size_t at = art::RecordHeader::kSize; at + art::RecordHeader::kSize <= end;) {
        m_stream->seek(at);
        const art::RecordHeader header = art::ReadStreamRecordHeader(*m_stream);
        const size_t body = m_stream->tell(), size = std::min<size_t>(header.length, end - body);
        isWhole &= header.type != 0;
        if (header.type == art::kFBSE) {
            // Until a picture is found, blip is the end of the stream, which readPicture takes as
            // none.
            Entry& entry = m_pictures.emplace_back(Entry{at, body + size - at, end});
            const HeapBlock fixed = m_stream->readBlock(std::min(size, kEntrySize));
            // The picture follows the fixed part and a name. With a name of 10 bytes it begins at
            // body + 46.
            if (fixed.size() == kEntrySize) entry.blip = body + kEntrySize + fixed.span()[kNameSizeAt];
        } else if (header.type == art::kFDGG) {
            m_stream->seek(at);
            const HeapBlock record = m_stream->readBlock(body + size - at);
            art::COfficeArtReader reader;
            reader.readDggContainer(ByteReader(record.span()));
            m_idClusters = reader.clusters;
        }
        // The list of pictures is entered, so that its entries come next; other records are
        // stepped over whole.
        at = header.type == art::kBStoreContainer ? body : body + size;
    }
    return isWhole;
}

HeapBlock DrawingGroup::readPicture(size_t index) const {
    const Entry& entry = m_pictures[index];
    return entry.blip < entry.start + entry.size ? ReadPictureRecord(*m_stream, entry.blip) : HeapBlock();
}

HeapBlock DrawingGroup::readEntry(size_t index) const {
    m_stream->seek(m_pictures[index].start);
    return m_stream->readBlock(m_pictures[index].size);
}

}  // namespace kx::xls
