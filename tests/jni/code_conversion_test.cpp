/*
 * Encodes sample texts while the ICU library is loaded, then unloads it and checks that conversion
 * still gives the same texts and, but for one code page, the same bytes. The order matters: the
 * expected bytes and the Java converter object must both be there before the library goes.
 */
#include "engine/common/text/code_page.h"

#include "engine/jni/platform_queries.h"
#include "tests/jni/app_test.h"

namespace kx {
namespace {

// Phones keep their ICU library to themselves, and the app converts old texts.
class CodeConversionTest : public AppTest {
protected:
    // A destructor also runs after a failed test, so later tests in this process find the library
    // loaded again.
    ~CodeConversionTest() override { loadUCNVlib(); }
};

TEST_F(CodeConversionTest, TextsAreReadAndWrittenAsWithIcu) {
    struct Case {
        int codePage;
        std::u16string_view text;
        std::string bytes = {};
    } cases[] = {
        {437, u"caf\u00E9 \u00DF"},
        {866, u"\u041C\u0438\u0440"},
        {874, u"\u201C\u0E44\u0E17\u0E22\u201D"},
        {932, u"\u65E5\u672C\u8A9E \u30A2\uFF71 \u2460\u2252\u9AD9"},  // the last three have several codes
        {936, u"\u4E2D\u6587a"},
        {949, u"\uD55C\uAE00 \uB620\uBC29"},
        {950, u"\u4E2D\u6587a"},
        {1250, u"\u017Elu\u0165 \u20AC"},
        {1253, u"\u03B1\u03B2\u03B3"},
        {1254, u"\u0131\u015F\u011F"},
        {1255, u"\u05E9\u05DC\u05D5\u05DD"},
        {1256, u"\u0633\u0644\u0627\u0645"},
        {10000, u"caf\u00E9"},
        {20424, u"\u05D0\u05D1"},
        {21866, u"\u0407\u0436\u0430"},
        {28592, u"\u017Elu\u0165"},
        {38598, u"\u05E9\u05DC\u05D5\u05DD"},
        {50220, u"a\u65E5\u672C b"},
        {50225, u"a\uD55C\uAE00"},
        {51932, u"\u65E5\u672C\u8A9E"},
        {51936, u"\u4E2D\u6587"},
        {54936, u"\u4E2D\u0E17\U0001F600\uD55C"},
    };
    // The loop takes references because the bytes are stored in the table itself, for the
    // comparison after the unloading.
    for (Case& each : cases) each.bytes = WideToMultiByte(each.codePage, each.text);
    call("IBeginNative",
         JavaObject<"com/zephalind/kxengine/KxCodeConversion">{
             newObject("com/zephalind/kxengine/KxCodeConversion")},
         JavaObject<"com/zephalind/kxengine/KxImageUtil">{newObject("com/zephalind/kxengine/KxImageUtil")});
    unloadUCNVlib();
    for (const auto& [codePage, text, bytes] : cases) {
        EXPECT_EQ(MultiByteToWide(codePage, bytes), text) << codePage;
        const std::string written = WideToMultiByte(codePage, text);
        // For 50225, whose bytes may differ, this round trip is what shows that the written bytes
        // are right.
        EXPECT_EQ(MultiByteToWide(codePage, written), text) << codePage;
        // Where texts have escape sequences, these may differ.
        EXPECT_TRUE(written == bytes || codePage == 50225) << codePage;
    }
    // U+1F600 takes two UTF-16 units but is one character, so it gives one question mark, not two.
    EXPECT_EQ(WideToMultiByte(1250, u"a\uAC00\U0001F600b"), "a??b");
    // 0xAC00 is 44032 in decimal, the number in the reference.
    EXPECT_EQ(WideToMultiByte(932, u"a\uAC00b", Unmapped::characterReference), "a&#44032;b");
    // B0 cannot pair with a space, so it alone is replaced and the space is kept. B0 A1 is U+AC00,
    // and the last B0 has no second byte.
    EXPECT_EQ(MultiByteToWide(949, "a\xB0\x20\xB0\xA1\xB0"), u"a\uFFFD \uAC00\uFFFD");

    // Nothing is lost of a text that neither knows.
    constexpr int kHz = 52936;
    const std::string unknown = "~{VPND~} \x80\x81\xFF";
    EXPECT_EQ(DecodeIfKnown(kHz, unknown), u"");
    EXPECT_EQ(WideToMultiByte(kHz, MultiByteToWide(kHz, unknown)), unknown);
}

}  // namespace
}  // namespace kx
