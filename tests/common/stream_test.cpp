#include "engine/common/stream/stream.h"

#include <gtest/gtest.h>

#include "engine/common/errors.h"
#include "engine/common/stream/inflate_stream.h"
#include "engine/common/text/ref_string.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

std::string ReadAll(CStream& stream) {
    std::string all;
    char part[1000];
    while (size_t count = stream.read(part, sizeof part)) all.append(part, count);
    return all;
}

TEST(CStream, KeepsNumbersLittleEndianAndBounded) {
    CMemStream stream;
    stream << uint16_t{0x1234} << int32_t{-2} << uint8_t{7};
    stream.writeTagged(1, 0x000203);
    EXPECT_EQ(std::string(stream.getBuffer().begin(), stream.getBuffer().end()),
              std::string("\x34\x12\xFE\xFF\xFF\xFF\x07\x03\x02\x00\x01", 11));
    stream.seek(0);
    int16_t small;
    int32_t number;
    uint8_t byte;
    stream >> small >> number >> byte;
    EXPECT_EQ(small, 0x1234);
    EXPECT_EQ(number, -2);
    EXPECT_EQ(stream.readTagged().value, 0x000203u);
    EXPECT_THROW(stream >> byte, DamagedData);
    EXPECT_THROW(stream.seek(12), DamagedData);
    stream.seek(2);
    EXPECT_THROW(stream.readArrayUnits(0xFFFFFFFFFF), DamagedData);
    stream.skip(-2);
    EXPECT_THROW(stream.skip(-1), DamagedData);

    CMemStream text;
    text << uint32_t{3};
    text.writeUnits(RefString(u"가b"), 3);
    text.seek(0);
    EXPECT_EQ(text.readString().view(), std::u16string_view(u"가b\0", 3));

    StreamRange range(Borrowed(stream), 2, 5);
    EXPECT_EQ(ReadAll(range), "\xFE\xFF\xFF\xFF\x07");
    EXPECT_THROW(StreamRange(Borrowed(stream), 8, 4), DamagedData);

    CMemStream readOnly(stream.getBuffer());
    EXPECT_THROW(readOnly.write("x", 1), EngineError);
    HeapBlock taken = stream.takeBytes();
    EXPECT_EQ(taken.size(), 11u);
    EXPECT_EQ(stream.getSize(), 0u);
}

TEST(InflateStream, UnpacksWhatOthersPack) {
    TestFolder folder;
    RunPython(R"(
import gzip, zlib
text = b''.join(b'%d,' % i for i in range(40000))
open(sys.argv[1] + '/text', 'wb').write(text)
open(sys.argv[1] + '/gzip', 'wb').write(gzip.compress(text[:1000]) + gzip.compress(text[1000:]) + b'garbage')
open(sys.argv[1] + '/zlib', 'wb').write(zlib.compress(text))
)",
              folder.path());
    std::string text = ReadTestFile(folder / "text");
    std::string packed = ReadTestFile(folder / "gzip");
    InflateStream gzip(std::make_shared<CMemStream>(BytesOf(packed)), Packing::gzip);
    EXPECT_EQ(gzip.getSize(), text.size());
    EXPECT_EQ(ReadAll(gzip), text);
    gzip.seek(990);
    std::string part(20, '\0');
    gzip.readExactly(part.data(), part.size());
    EXPECT_EQ(part, text.substr(990, 20));
    EXPECT_THROW(gzip.seek(text.size() + 1), DamagedData);

    std::string zlibPacked = ReadTestFile(folder / "zlib");
    InflateStream zlib(std::make_shared<CMemStream>(BytesOf(zlibPacked)), Packing::zlib);
    EXPECT_EQ(ReadAll(zlib), text);

    InflateStream plain(std::make_shared<CMemStream>(BytesOf(text)), Packing::gzip);
    EXPECT_EQ(ReadAll(plain), text);
    HeapBlock block = GunzipBuffer(BytesOf(packed));
    EXPECT_EQ(TextOf(block), text);
}

// The last bytes may be due after all input was taken, as there is none behind an item of an archive.
TEST(InflateStream, IsWholeInPiecesOfAnySize) {
    constexpr std::string_view kPacked("\x4B\x4C\xC4\x02\x00", 5);  // deflated
    for (size_t size = 1; size <= 21; ++size) {
        InflateStream stream(std::make_shared<CMemStream>(BytesOf(kPacked)), Packing::deflate);
        std::string text, piece(size, ' ');
        while (const size_t count = stream.read(piece.data(), size)) text.append(piece, 0, count);
        EXPECT_EQ(text, std::string(21, 'a')) << size;
    }
}

TEST(InflateStream, NeverDeliversDamageAsTheEnd) {
    // "hello" in one gzip member.
    const std::string whole(
        "\x1F\x8B\x08\x00\x00\x00\x00\x00\x00\x03\xCB\x48\xCD\xC9\xC9\x07\x00\x86\xA6\x10\x36\x05"
        "\x00\x00\x00",
        25);
    ASSERT_EQ(GunzipBuffer(BytesOf(whole)).size(), 5u);
    for (size_t i = 2; i < whole.size(); ++i) {
        EXPECT_THROW(GunzipBuffer(BytesOf(whole.substr(0, i))), DamagedData) << "cut at " << i;
        std::string damaged = whole;
        damaged[i] = static_cast<char>(damaged[i] ^ 0x20);
        try {
            HeapBlock block = GunzipBuffer(BytesOf(damaged));
            EXPECT_EQ(TextOf(block), "hello") << "byte " << i;
        } catch (const DamagedData&) {
        }
    }
}

}  // namespace
}  // namespace kx
