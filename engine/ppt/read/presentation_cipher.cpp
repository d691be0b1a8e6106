/*
 * Deciphers and enciphers the parts of a password-protected presentation with one RC4 codec, in
 * which the position selects the key: block n begins at n * 2^32. Records of the persist directory
 * take their id as the block, the fields of pictures each start again at position 0, and the
 * summary streams have block numbers in a list of their own. RC4 is its own inverse, so decode
 * serves both directions. Methods that run the codec work on a copy of m_codec, so one call does
 * not change the state for the next.
 */
#include "engine/ppt/read/presentation_cipher.h"

#include <algorithm>
#include <array>

#include "engine/office/art/art_records.h"
#include "engine/office/crypto/decrypted_stream.h"
#include "engine/office/storage/compound_writer.h"
#include "engine/ppt/read/ppt_records.h"

namespace kx::ppt {

namespace {

// Every record has a key of its own, by its id.
constexpr size_t kBlockSize = size_t{1} << 32;

using PictureHeader = std::array<uint8_t, art::RecordHeader::kSize>;

// In the list of streams of [MS-OFFCRYPTO] 2.3.5.4.
constexpr size_t kSummaryHeadSize = 8;
constexpr uint8_t kIsStream = 1;

std::shared_ptr<CStream> StreamOf(const ByteWriter& bytes) {
    auto stream = std::make_shared<CMemStream>();
    stream->write(bytes.data().data(), bytes.size());
    // Back to the first byte, where a reader begins.
    stream->seek(0);
    return stream;
}

}  // namespace

PresentationCipher::PresentationCipher(ByteReader session)
    : m_codec(Rc4Codec::withSystemKeys(kBlockSize, session)) {
    // Unlocking needs a finished codec, and m_password is declared before m_codec, so the password
    // is filled in here and not in the initializer list.
    m_password = GetDecryptionContext().unlock(m_codec);
}

PresentationCipher::PresentationCipher(const std::u16string& password)
    : m_password(password), m_codec(Rc4Codec::withSystemKeys(kBlockSize, password)) {}

ByteWriter PresentationCipher::session() const {
    ByteWriter header;
    m_codec.writeHeader(header);
    return header;
}

std::shared_ptr<CStream> PresentationCipher::openRecord(uint32_t persistId,
                                                        std::shared_ptr<CStream> record) const {
    // Taken before the call below, which moves `record` away.
    const size_t size = record->getSize();
    // The lambda owns its codec, so the stream can outlive this object. For id 3, byte 10 of the
    // record is decoded at 3 * 2^32 + 10.
    return std::make_shared<DecryptedStream>(
        std::make_unique<StreamRange>(std::move(record), 0, size), size,
        [codec = m_codec, start = persistId * kBlockSize](size_t position, std::span<uint8_t> piece) mutable {
            codec.decode(start + position, piece);
        });
}

// Every field of a picture's record is enciphered by itself, always with the same key.
template <typename ReadHeader>
void PresentationCipher::applyToPictures(std::span<uint8_t> stream, const std::set<size_t>& starts,
                                         ReadHeader read) const {
    // The layout after the record header: one or two digests, a metafile header or a single tag
    // byte, then the picture data.
    constexpr size_t kDigestSize = 16, kMetafileHeaderSize = 34, kTagSize = 1;
    constexpr uint16_t kFirstMetafile = 0xF01A, kLastMetafile = 0xF01C;
    Rc4Codec codec = m_codec;
    size_t end = 0;  // of the last one
    for (const size_t start : starts) {
        // The set is in ascending order, so a start before `end` lies inside the last record, and
        // its bytes would go through the cipher twice. A start without room for a whole header is
        // passed over too.
        if (start < end || start + sizeof(PictureHeader) > stream.size()) continue;
        std::span<uint8_t> record = stream.subspan(start);
        PictureHeader bytes;
        std::copy_n(record.begin(), bytes.size(), bytes.begin());
        // The layout below depends on plain header fields, so they are read from a copy. The
        // header in the stream is still untouched and gets its turn in the first apply.
        read(codec, bytes);
        ByteReader fields(bytes);
        const art::RecordHeader header = art::ReadRecordHeader(fields);
        // A length that runs past the stream is cut to what is there.
        record = record.first(std::min<size_t>(record.size(), bytes.size() + header.length));
        end = start + record.size();

        // Takes the next field off the front of `record`, with the key stream begun anew. In a
        // record that ends early, the remaining fields shrink, down to nothing.
        const auto apply = [&](size_t size) {
            const std::span<uint8_t> field = record.first(std::min(size, record.size()));
            codec.decode(0, field);
            record = record.subspan(field.size());
        };
        apply(bytes.size());
        apply(kDigestSize);
        // With a length of 100, an odd instance and a type that is no metafile, the fields have 8,
        // 16, 16, 1 and 67 bytes.
        if (header.instance & 1) apply(kDigestSize);  // a second one
        const bool isMetafile = header.type >= kFirstMetafile && header.type <= kLastMetafile;
        apply(isMetafile ? kMetafileHeaderSize : kTagSize);
        apply(record.size());
    }
}

void PresentationCipher::decipherPictures(std::span<uint8_t> stream, const std::set<size_t>& starts) const {
    applyToPictures(stream, starts, [](Rc4Codec& codec, PictureHeader& header) { codec.decode(0, header); });
}

void PresentationCipher::encipherPictures(std::span<uint8_t> stream, const std::set<size_t>& starts) const {
    applyToPictures(stream, starts, [](Rc4Codec&, PictureHeader&) {});
}

CompoundFile PresentationCipher::openSummary(CStream& enciphered) const {
    constexpr size_t kFlagsSize = 5;
    Rc4Codec codec = m_codec;
    const auto decipher = [&](size_t block, size_t start, size_t size) {
        enciphered.seek(start);
        HeapBlock piece = enciphered.readBlock(size);
        codec.decode(block * kBlockSize, piece.span());
        return piece;
    };
    // The head tells where the list is. Both use block 0, each from its beginning.
    const HeapBlock head = decipher(0, 0, kSummaryHeadSize);
    ByteReader place(head.span());
    const size_t listAt = place.u32(), listSize = place.u32();
    const HeapBlock list = decipher(0, listAt, listSize);
    ByteReader entries(list.span());
    CompoundFileWriter properties;
    for (uint32_t left = entries.u32(); left > 0; --left) {
        const size_t start = entries.u32(), size = entries.u32(), block = entries.u16(),
                     nameLength = entries.u8();
        // The kind and the 32-bit zero that encipherSummary writes before the name.
        entries.skip(kFlagsSize);
        const std::u16string name = ReadUnits(entries.part(nameLength * sizeof(char16_t)));
        entries.skip(sizeof(char16_t));  // its zero
        properties.addStream(name, std::make_shared<CMemStream>(decipher(block, start, size)));
    }
    // Written out and opened again, so that callers get the properties as an ordinary compound
    // file.
    auto plain = std::make_shared<CMemStream>();
    properties.write(*plain);
    return CompoundFile(plain);
}

std::shared_ptr<CStream> PresentationCipher::encipherSummary(const CompoundFile& properties) const {
    Rc4Codec codec = m_codec;
    const auto enciphered = [&](size_t block, std::span<const uint8_t> plain) {
        std::vector<uint8_t> bytes(plain.begin(), plain.end());
        codec.decode(block * kBlockSize, bytes);
        return bytes;
    };
    ByteWriter streams, list, head, summary;
    // Entry 0 is the root of the compound file and not a stream, so the count and the loop leave
    // it out.
    list.u32(properties.entries().size() - 1);
    for (size_t index = 1; index < properties.entries().size(); ++index) {
        const CompoundDirEntry& entry = properties.entries()[index];
        const HeapBlock plain = properties.open(entry)->readRest();
        // The start must be taken before the stream is appended: streams of 100 and 50 bytes start
        // at 8 and 108, and the list follows at 158. The index is also the block number, which
        // leaves block 0 to the head and the list.
        list.u32(kSummaryHeadSize + streams.size()).u32(plain.size()).u16(index);
        list.u8(entry.name.size()).u8(kIsStream).u32(0).utf16(entry.name).u16(0);
        streams.bytes(enciphered(index, plain.span()));
    }
    head.u32(kSummaryHeadSize + streams.size()).u32(list.size());
    summary.bytes(enciphered(0, head.data())).bytes(streams.data()).bytes(enciphered(0, list.data()));
    return StreamOf(summary);
}

}  // namespace kx::ppt
