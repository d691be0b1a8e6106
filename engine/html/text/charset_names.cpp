/*
 * Turns the name of a character set into a Windows code page through a hash index, and decodes
 * big-endian UTF-16 into the engine's UTF-8 strings. The table holds one row for a code page with
 * its names in one string; the first lookup splits these rows into an index that stays for the
 * rest of the run. A lookup lowers the case of the wanted name and then needs an exact match.
 */
#include "engine/html/text/charset_names.h"

#include <algorithm>
#include <unordered_map>

#include "engine/common/text/characters.h"
#include "engine/common/text/code_page.h"

namespace kx {

namespace {

// One code page with its names, in lower case and with a single space between them. IndexByName
// relies on that form: a second space in a row would put an empty name into the index.
struct CharsetNames {
    int codePage;
    std::string_view names;
};

// A name with a capital letter could never be found here, because the lookup lowers the wanted
// name but not these. Hyphens and underscores count as different characters, so spellings such as
// "shift-jis" and "shift_jis" each need an entry of their own.
constexpr CharsetNames kCharsets[] = {
    {37, "ebcdic-cp-us"},
    {437, "437 codepage437 cp437 cspc8 ibm437"},
    {708, "asmo-708"},
    {720, "dos-720"},
    {737, "ibm737"},
    {775, "cp500 ibm775"},
    {850, "ibm850"},
    {852, "cp852 ibm852"},
    {857, "ibm857"},
    {861, "ibm861"},
    {862, "dos-862"},
    {866, "866 cp866 csibm866 ibm866"},
    {869, "ibm869"},
    {870, "cp870"},
    {874, "dos-874 iso-8859-11 tis-620 windows-874"},
    {875, "x-ebcdic-greekmodern"},
    {932,
     "cp932 csshiftjis cswindows31j ms932 ms_kanji shift-jis shift_jis sjis windows-31j x-ms-cp932 x-sjis"},
    {936,
     "chinese cn-gb csgb2312 csgb231280 csiso58gb231280 gb2312 gb2312-80 gb231280 "
     "gb_2312-80 gbk iso-ir-58 cp936 ms936 windows-936 x-gbk"},
    {949,
     "csksc56011987 iso-ir-149 korean ks-c-5601-1987 ks_c_5601 ks_c_5601-1987 "
     "ks_c_5601-1989 ksc5601 ksc_5601 cp949 uhc windows-949"},
    {950, "big5 big5-hkscs cn-big5 cp950 csbig5 x-x-big5"},
    {1026, "cp1026"},
    {1140, "x-ebcdic-cp-us-euro"},
    {1141, "x-ebcdic-germany-euro"},
    {1142, "x-ebcdic-denmarknorway-euro"},
    {1143, "x-ebcdic-finlandsweden-euro x-ebcdic-france"},
    {1144, "x-ebcdic-italy-euro"},
    {1145, "x-ebcdic-spain-euro"},
    {1146, "x-ebcdic-uk-euro"},
    {1147, "x-ebcdic-france-euro"},
    {1148, "x-ebcdic-international-euro"},
    {1149, "x-ebcdic-icelandic-euro"},
    {1200, "iso-10646-ucs-2 ucs-2 unicode unicodefeff utf-16 utf-16le utf16"},
    {1201, "unicodefffe utf-16be"},
    {1250, "cp1250 windows-1250 x-cp1250"},
    {1251, "cp1251 windows-1251 x-cp1251"},
    {1252, "cp1252 iso-ir-6 us windows-1252 x-ansi x-cp1252"},
    {1253, "cp1253 windows-1253 x-cp1253"},
    {1254, "cp1254 windows-1254 x-cp1254"},
    {1255, "cp1255 iso_8859-8-i windows-1255 x-cp1255"},
    {1256, "cp1256 windows-1256 x-cp1256"},
    {1257, "cp1257 windows-1257 x-cp1257"},
    {1258, "cp1258 windows-1258 x-cp1258"},
    {1361, "johab"},
    {10000, "csmacintosh mac macintosh x-mac-roman"},
    {10001, "x-mac-japanese"},
    {10002, "x-mac-chinesetrad"},
    {10003, "x-mac-korean"},
    {10004, "x-mac-arabic"},
    {10005, "x-mac-hebrew"},
    {10006, "x-mac-greek"},
    {10007, "x-mac-cyrillic"},
    {10008, "x-mac-chinesesimp"},
    {10029, "x-mac-ce"},
    {10079, "x-mac-icelandic"},
    {10081, "x-mac-turkish"},
    {20000, "x-chinese-cns"},
    {20002, "x-chinese-eten"},
    {20105, "x-ia5"},
    {20106, "x-ia5-german"},
    {20107, "x-ia5-swedish"},
    {20108, "x-ia5-norwegian"},
    {20127,
     "ansi_x3.4-1968 ansi_x3.4-1986 ascii cp367 csascii ibm367 iso-ir-6us iso646-us "
     "iso_646.irv:1991 us-ascii"},
    {20273, "x-ebcdic-germany"},
    {20277, "x-ebcdic-denmarknorway"},
    {20278, "x-ebcdic-finlandsweden"},
    {20280, "x-ebcdic-italy"},
    {20284, "x-ebcdic-spain"},
    {20285, "x-ebcdic-uk"},
    {20290, "x-ebcdic-japanesekatakana"},
    {20420, "x-ebcdic-arabic"},
    {20423, "x-ebcdic-greek"},
    {20424, "x-ebcdic-hebrew"},
    {20833, "x-ebcdic-koreanextended"},
    {20838, "x-ebcdic-thai"},
    {20866, "cskoi8r koi koi8 koi8-r koi8r"},
    {20871, "x-ebcdic-icelandic"},
    {20880, "x-ebcdic-cyrillicrussian"},
    {20905, "x-ebcdic-turkish"},
    {21025, "x-ebcdic-cyrillicserbianbulgarian"},
    {21866, "koi8-ru koi8-u"},
    {28591,
     "cp819 csiso ibm819 iso-8859-1 iso-ir-100 iso8859-1 iso_8859-1 iso_8859-1:1987 l1 "
     "latin1"},
    {28592, "csisolatin2 iso-8859-2 iso-ir-101 iso8859-2 iso_8859-2 iso_8859-2:1987 l2 latin2"},
    {28593, "iso-8859-3 iso-ir-109 iso_8859-3 iso_8859-3:1988 l3 latin3"},
    {28594, "csisolatin4 iso-8859-4 iso-ir-110 iso_8859-4 iso_8859-4:1988 l4 latin4"},
    {28595,
     "csisolatin5 csisolatincyrillic cyrillic iso-8859-5 iso-ir-144 iso_8859-5 "
     "iso_8859-5:1988 l5"},
    {28596, "arabic csisolatinarabic ecma-114 iso-8859-6 iso-ir-127 iso_8859-6 iso_8859-6:1987"},
    {28597,
     "csisolatingreek ecma-118 elot_928 greek greek8 iso-8859-7 iso-ir-126 iso_8859-7 "
     "iso_8859-7:1987"},
    {28598, "csisolatinhebrew hebrew iso-8859-8 iso-ir-138 iso_8859-8 iso_8859-8:1988 visual"},
    {28599, "iso-8859-9 iso-ir-148 iso_8859-9 iso_8859-9:1989 latin5"},
    {28605, "iso-8859-15 iso_8859-15 l9 latin9"},
    {29001, "x-europa"},
    {38598, "iso-8859-8-i logical"},
    {50220, "iso-2022-jp"},
    {50221, "_iso-2022-jp csiso2022jp"},
    {50222, "_iso-2022-jp$sio"},
    {50225, "csiso2022kr iso-2022-kr"},
    {50930, "x-ebcdic-japaneseandkana"},
    {50931, "x-ebcdic-japaneseanduscanada"},
    {50933, "x-ebcdic-koreanandkoreanextended"},
    {50935, "x-ebcdic-simplifiedchinese"},
    {50937, "x-ebcdic-traditionalchinese"},
    {50939, "x-ebcdic-japaneseandjapaneselatin"},
    {51932,
     "cseucpkdfmtjapanese euc-jp extended_unix_code_packed_format_for_japanese x-euc "
     "x-euc-jp"},
    {51936, "euc-cn x-euc-cn"},
    {51949, "cseuckr euc-kr"},
    {52936, "hz-gb-2312"},
    {54936, "gb18030"},
    {57002, "x-iscii-de"},
    {57003, "x-iscii-be"},
    {57004, "x-iscii-ta"},
    {57005, "x-iscii-te"},
    {57006, "x-iscii-as"},
    {57007, "x-iscii-or"},
    {57008, "x-iscii-ka"},
    {57009, "x-iscii-ma"},
    {57010, "x-iscii-gu"},
    {57011, "x-iscii-pa"},
    {65000, "csunicode11utf7 unicode-1-1-utf-7 utf-7 x-unicode-2-0-utf-7"},
    {65001, "unicode-1-1-utf-8 unicode-2-0-utf-8 utf-8 utf8 x-unicode-2-0-utf-8"},
};

// The keys are views into the string literals of the table and not copies. They stay valid as long
// as the program runs, so the index may outlive this call.
std::unordered_map<std::string_view, int> IndexByName() {
    std::unordered_map<std::string_view, int> index;
    // The binding is a copy of the row, so names can be eaten up from the front while the constant
    // table stays as it is.
    for (auto [codePage, names] : kCharsets) {
        while (!names.empty()) {
            // For the last name find returns npos, and substr then takes all that is left.
            std::string_view name = names.substr(0, names.find(' '));
            // emplace keeps an entry that is already there, so a name listed under two code pages
            // would belong to the earlier row.
            index.emplace(name, codePage);
            // Takes off the name and the space behind it: "437 codepage437" loses 4 characters.
            // The last name has no space, and without the minimum the view would be cut by one
            // character more than it has, which is undefined.
            names.remove_prefix(std::min(name.size() + 1, names.size()));
        }
    }
    return index;
}

}  // namespace

// Blanks and quotation marks are not removed, so " utf-8" is unknown while "UTF-8" gives 65001.
// Check for 0 before passing the result on: MultiByteToWideCp and its counterparts take 0 as
// UTF-8, and an unknown name would silently become that.
int CodePageFromCharsetName(std::string_view name) {
    // Built once, on the first call. Afterwards it is only read.
    static const std::unordered_map<std::string_view, int> index = IndexByName();
    // The lowered copy has to live until the search is done, as the key type is only a view.
    std::string lower(name);
    StrToLowerInPlace(lower);
    auto found = index.find(lower);
    return found != index.end() ? found->second : 0;
}

// Goes by way of UTF-16 units, so the length in bytes can change: AC 00 is one unit, U+AC00, and
// becomes the three bytes EA B0 80. No byte-order mark is taken off here.
CAnsiString DecodeUtf16BE(std::string_view bytes) {
    return CAnsiString::fromWide(MultiByteToWide(kCodePageUtf16BigEndian, bytes));
}

}  // namespace kx
