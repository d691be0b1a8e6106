#include "engine/common/text/language.h"

#include <gtest/gtest.h>

namespace kx {
namespace {

TEST(Language, HasATagAndANumber) {
    for (const auto& [number, tag] : {std::pair(0x0407, "de-DE"),
                                      {0x0807, "de-CH"},
                                      {0x0409, "en-US"},
                                      {0x0C0A, "es-ES"},
                                      {0x0404, "zh-TW"},
                                      {0x0414, "nb-NO"},
                                      {0x0C1A, "sr-Cyrl-CS"},
                                      {0x0412, "ko-KR"},
                                      {0x0007, "de"},
                                      {0x0400, "x-none"}}) {
        EXPECT_EQ(TagOfLanguage(static_cast<uint16_t>(number)), tag);
        EXPECT_EQ(LanguageOfTag(tag), number) << tag;
    }
    EXPECT_EQ(LanguageOfTag("EN-us"), 0x0409);
    EXPECT_EQ(LanguageOfTag("zh-Hans-CN"), 0x0804);
    EXPECT_EQ(LanguageOfTag("de-XY"), 0x0007) << "a region without a number";
    EXPECT_EQ(LanguageOfTag("tlh"), kUnknownLanguage);
    EXPECT_EQ(TagOfLanguage(0xFC07), "de");
    EXPECT_EQ(TagOfLanguage(kUnknownLanguage), "");
    EXPECT_EQ(TagOfLanguage(0x03FF), "");
}

}  // namespace
}  // namespace kx
