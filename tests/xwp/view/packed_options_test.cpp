/*
 * Checks that packed options keep a value within the width of its field, as 31 is read back as 15
 * and 2 as 0, and that numbers without an option ignore writes and read as 0.
 */
#include "engine/xwp/view/packed_options.h"

#include <gtest/gtest.h>

namespace kx {
namespace {

TEST(PackedOptions, HoldOnlyWhatExists) {
    PackedOptions options = PackedOptions::viewDefaults();
    EXPECT_EQ(GetPackedOption(options, PackedOptions::kGridMillimetres), 2);
    SetPackedOption(options, 11, 0x1F);
    SetPackedOption(options, 12, 2);
    SetPackedOption(options, 7, 1);
    SetPackedOption(options, 99, 1);
    EXPECT_EQ(GetPackedOption(options, 11), 15);
    EXPECT_EQ(GetPackedOption(options, 12), 0);
    EXPECT_EQ(GetPackedOption(options, 7), 0);
    EXPECT_EQ(GetPackedOption(options, -1), 0);
}

}  // namespace
}  // namespace kx
