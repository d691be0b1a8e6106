/*
 * Checks how picture data is read from a record in a stream and how the picture objects are
 * shared. The records are made up of counting bytes, so the first byte of a result tells how much
 * was skipped before it.
 */
#include "engine/office/storage/compound_stream_picture.h"

#include <gtest/gtest.h>

namespace kx {
namespace {

// The record begins at offset 4: instance and type in two bytes each, the length in four, then the
// bytes 0 to 99. The stream is left at 2, so that a test can see whether reading restores the
// position.
std::shared_ptr<CMemStream> StreamWithRecord(uint16_t instance, uint16_t type, uint32_t length) {
    auto stream = std::make_shared<CMemStream>();
    *stream << uint32_t{0} << static_cast<uint16_t>(instance << 4) << type << length;
    for (int i = 0; i < 100; ++i) *stream << static_cast<uint8_t>(i);
    stream->seek(2);
    return stream;
}

// Size and first byte add up to the length of the record. A JPEG with one identifier skips 16 + 1
// bytes and leaves 83; a second identifier skips 16 more and leaves 67. Unknown kinds, lengths
// that end within the head and lengths beyond the stream give no data.
TEST(CompoundStreamPicture, ReadsWhatFollowsTheHeadOfARecord) {
    const struct {
        uint16_t instance, type;
        uint32_t length;
        size_t size;
        int first;
    } cases[] = {
        {0x46A, 0xF01D, 100, 83, 17},  // JPEG with one identifier
        {0x46B, 0xF01D, 100, 67, 33},  // with two
        {0x6E3, 0xF01D, 100, 67, 33},  // JPEG in the colours of printers
        {0x6E4, 0xF029, 100, 83, 17},  // TIFF
        {0x216, 0xF01B, 100, 50, 50},  // WMF
        {0x3D5, 0xF01A, 100, 34, 66},  // EMF with two identifiers
        {0x123, 0xF117, 80, 48, 32},  {0x46A, 0xF017, 100, 0, 0},
        {0x46A, 0xF118, 100, 0, 0},   {0x46A, 0xF01D, 17, 0, 0},  // nothing behind the head
        {0x46A, 0xF01D, 5, 0, 0},     {0x46A, 0xF01D, 101, 0, 0},
    };
    for (const auto& c : cases) {
        auto stream = StreamWithRecord(c.instance, c.type, c.length);
        const HeapBlock data = ReadPictureRecord(*stream, 4);
        EXPECT_EQ(data.size(), c.size) << std::hex << c.instance << " " << c.type;
        EXPECT_EQ(data ? data.data()[0] : 0, c.first);
        EXPECT_EQ(stream->tell(), 2u);
    }
    EXPECT_FALSE(ReadPictureRecord(*StreamWithRecord(0x46A, 0xF01D, 100), 5000));
}

// The same stream object, offset and attributes give the same picture. `data` holds equal bytes
// but is another stream, so its picture is another one.
TEST(CompoundStreamPicture, IsTheSameForTheSameRecordAndLook) {
    auto document = StreamWithRecord(0x46A, 0xF01D, 100), data = StreamWithRecord(0x46A, 0xF01D, 100);
    ImageAttributes cropped;
    cropped.crop.left = 0.25;
    CompoundStreamPictures pictures;
    CompoundStreamPicture& first = pictures.obtain(document, 4, {});
    EXPECT_NE(&pictures.obtain(document, 4, cropped), &first);
    EXPECT_NE(&pictures.obtain(data, 4, {}), &first);
    EXPECT_EQ(&pictures.obtain(document, 4, {}), &first);

    EXPECT_EQ(first.getData().size(), 83u);
    // The picture does not keep the stream alive: once the last owner lets go, its data is empty,
    // even though it was read before.
    document.reset();
    EXPECT_FALSE(first.getData());
}

}  // namespace
}  // namespace kx
