/*
 * Reads numbers in both byte orders and checks that running past the end throws DamagedData.
 */
#include "engine/common/stream/byte_reader.h"

#include <gtest/gtest.h>

namespace kx {
namespace {

TEST(ByteReader, NeverReadsPastItsBytes) {
    const uint8_t bytes[] = {0x34, 0x12, 0x78, 0x56, 0xFF};
    ByteReader reader(bytes);
    EXPECT_EQ(reader.u16(), 0x1234);
    EXPECT_EQ(reader.partAt(0, 4).u32(), 0x56781234u);
    // part(2) moves the reader on, so i8() gets the fifth byte; partAt leaves the position alone.
    ByteReader record = reader.part(2);
    EXPECT_EQ(record.u16be(), 0x7856);
    EXPECT_THROW(record.u8(), DamagedData);
    EXPECT_EQ(reader.i8(), -1);
    EXPECT_TRUE(reader.atEnd());
    EXPECT_THROW(reader.skip(1), DamagedData);
    EXPECT_THROW(reader.seek(6), DamagedData);
    reader.seek(0);
    EXPECT_THROW(reader.require(UINT64_MAX, 8), DamagedData);
}

}  // namespace
}  // namespace kx
