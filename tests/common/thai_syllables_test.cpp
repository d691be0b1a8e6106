#include <gtest/gtest.h>

#include "engine/common/text/thai_syllables.h"

namespace kx {
namespace {

TEST(ThaiSyllables, StartWhereTheLettersShowIt) {
    for (std::u16string_view marked : {
             u"อย่าง|ไร", u"กิน|ข้าว|ที่|บ้าน",  // a final consonant stays with its vowel
             u"แล้วกลับ|มา", u"เมืองหลวง",    // two consonants that begin together
             u"มนุษย์|ทั้ง|หลาย", u"ศักดิ์|และ",  // silent letters
             u"เลข|๑๒๓|บาท", u"ตัว|อย่าง",   // numbers; a vowel that is a consonant elsewhere
             u"ປະ|ເທດລາວ|ແລະ|ຢາກ|ກິນ|ເຂົ້າ",  // Lao
         }) {
        std::u16string text(marked), found;
        std::erase(text, u'|');
        for (size_t i = 0; i < text.size(); ++i) {
            if (i > 0 && StartsThaiSyllable(text, i)) found += u'|';
            found += text[i];
        }
        EXPECT_EQ(found, marked);
    }
}

}  // namespace
}  // namespace kx
