// Against what the standards print.
#include "engine/office/crypto/hashes.h"

#include <gtest/gtest.h>

#include "engine/office/crypto/rc4.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// Writes the high digit of a byte before the low one, in lower case and without separators, so
// 0x0A gives "0a" and the text can be compared directly with a printed digest.
std::string Hex(std::span<const uint8_t> bytes) {
    std::string text;
    for (uint8_t byte : bytes) {
        for (int digit : {byte >> 4, byte & 15}) text += "0123456789abcdef"[digit];
    }
    return text;
}

template <typename Algorithm>
std::string DigestOf(std::string_view message) {
    return Hex(Algorithm::of(BytesOf(message)));
}

// Authenticates another message first and drops its result. The returned digest is therefore right
// only if get() leaves the object ready for a new message under the same key.
template <typename Algorithm>
std::string MacOf(std::string_view key, std::string_view message) {
    Hmac<Algorithm> mac(BytesOf(key));
    mac.update(BytesOf("a message before"));
    mac.get();
    mac.update(BytesOf(message));
    return Hex(mac.get());
}

TEST(Hashes, GiveThePublishedDigests) {
    // The 56 bytes of twoBlocks still fit into one block of 64, but the end mark and the 8 bytes
    // of length that SHA adds do not, so a second block holds only padding.
    const std::string letters = "abcdefghijklmnopqrstuvwxyz",
                      digits =
                          "12345678901234567890123456789012345678901234567890123456789012345678901234567890",
                      twoBlocks = "abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq";
    // Holds pointers to instances of DigestOf, so that one loop can run algorithms that are
    // different types.
    const struct {
        std::string (*digest)(std::string_view);
        std::string message, expected;
    } cases[] = {
        {DigestOf<Md2>, "", "8350e5a3e24c153df2275c9f80692773"},
        {DigestOf<Md2>, letters, "4e8ddff3650292ab5a4108c3aa47940b"},
        {DigestOf<Md2>, digits, "d5976f79d83d3a0dc9806c3c66f3efd8"},
        {DigestOf<Md4>, "", "31d6cfe0d16ae931b73c59d7e0c089c0"},
        {DigestOf<Md4>, letters, "d79e1c308aa5bbcdeea8ed63df412da9"},
        {DigestOf<Md4>, digits, "e33b4ddc9c38f2199c3e7b164fcc0536"},
        {DigestOf<Md5>, "", "d41d8cd98f00b204e9800998ecf8427e"},
        {DigestOf<Md5>, letters, "c3fcd3d76192e4007dfb496cca67e13b"},
        {DigestOf<Md5>, digits, "57edf4a22be3c955ac49da2e2107b67a"},
        {DigestOf<Sha>, "abc", "0164b8a914cd2a5e74c4f7ff082c4d97f1edf880"},
        {DigestOf<Sha>, twoBlocks, "d2516ee1acfa5baf33dfc1c471e438449ef134c8"},
        {DigestOf<Sha1>, "abc", "a9993e364706816aba3e25717850c26c9cd0d89d"},
        {DigestOf<Sha1>, twoBlocks, "84983e441c3bd26ebaae4aa1f95129e5e54670f1"},
        {DigestOf<Sha1>, std::string(1000000, 'a'), "34aa973cd4c4daa4f61eeb2bdbad27316534016f"},
    };
    // The label is cut to 100 characters because one of the messages is a million letters long.
    for (const auto& c : cases) EXPECT_EQ(c.digest(c.message), c.expected) << c.message.substr(0, 100);
}

TEST(Hashes, GiveThePublishedKeyedDigests) {
    // The key of 80 bytes is longer than a block of 64, so HMAC hashes it first, while "Jefe" is
    // merely filled up with zeros.
    const std::string question = "what do ya want for nothing?", longKey(80, '\xAA'),
                      message = "Test Using Larger Than Block-Size Key - Hash Key First";
    EXPECT_EQ(MacOf<Md5>("Jefe", question), "750c783e6ab0b503eaa86e310a5db738");
    EXPECT_EQ(MacOf<Md5>(longKey, message), "6b1ab7fe4bd7bf8f0b62e6ce61b9d0cd");
    EXPECT_EQ(MacOf<Sha1>("Jefe", question), "effcdf6ae5eb2fa2d27416d5f184df9c259a7c79");
    EXPECT_EQ(MacOf<Sha1>(longKey, message), "aa4ae5e15272d00e95705637ce8a3b55ed402112");
}

TEST(Hashes, AMessageMayComeInPieces) {
    const std::string message(300, 'm');
    // The sizes lie around the block of 64 bytes: 55 is the most that still leaves room for the
    // padding, and 130 spans two blocks and leaves 2 bytes over. The last piece is shorter where
    // 300 is not a multiple.
    for (size_t piece : {1, 55, 63, 64, 65, 130}) {
        Md5 md5;
        Md2 md2;
        for (size_t i = 0; i < message.size(); i += piece) {
            md5.update(BytesOf(std::string_view(message).substr(i, piece)));
            md2.update(BytesOf(std::string_view(message).substr(i, piece)));
        }
        EXPECT_EQ(Hex(md5.get()), DigestOf<Md5>(message)) << piece;
        EXPECT_EQ(Hex(md2.get()), DigestOf<Md2>(message)) << piece;
    }
}

TEST(Rc4, GivesThePublishedKeystream) {
    const uint8_t key[] = {1, 2, 3, 4, 5};
    Rc4 cipher(key);
    uint8_t bytes[16] = {};
    cipher.apply(bytes);
    EXPECT_EQ(Hex(bytes), "b2396305f03dc027ccc3524a0a1118a8");
    // 16 bytes of the keystream are used up already, so skipping 1520 makes the next output begin
    // at offset 1536.
    cipher.skip(1536 - 16);
    // The cipher is combined with what the buffer holds, so the keystream itself shows only over
    // zeros.
    std::ranges::fill(bytes, 0);
    cipher.apply(bytes);
    EXPECT_EQ(Hex(bytes), "d8729db41882259bee4f825325f5a130");
}

}  // namespace
}  // namespace kx
