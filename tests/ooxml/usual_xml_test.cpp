#include "engine/ooxml/package/usual_xml.h"

#include <gtest/gtest.h>

#include "engine/common/text/utf8.h"
#include "engine/ooxml/package/part_text.h"
#include "tests/ooxml/package_builder.h"

namespace kx {
namespace {

constexpr const char *kW = "http://schemas.openxmlformats.org/wordprocessingml/2006/main",
                     *kR = "http://schemas.openxmlformats.org/officeDocument/2006/relationships",
                     *kStrictW = "http://purl.oclc.org/ooxml/wordprocessingml/main";

std::string Read(const std::string& part) {
    UsualXml stream(std::make_unique<CMemStream>(BytesOf(part)));
    std::string text;
    char piece[999];
    while (const size_t size = stream.read(piece, sizeof piece)) text.append(piece, size);
    return text;
}

// The same wherever in the part it begins: that is read in pieces.
std::string Usual(const std::string& part) {
    constexpr size_t kPiece = 16384;
    for (size_t i = 1; i < part.size(); i += 3) {
        const std::string before = "<a>" + std::string(kPiece - 7 - i, ' ') + "</a>";
        EXPECT_EQ(Read(before + part), before + Read(part)) << i;
    }
    return Read(part);
}

std::string With(std::string text) {
    for (const auto& [sign, address] : {std::pair('W', kW), std::pair('R', kR), std::pair('S', kStrictW)})
        for (size_t at = 0; (at = text.find(std::string("\"") + sign + '"', at)) != text.npos;)
            text.replace(at + 1, 1, address);
    return text;
}

TEST(UsualXml, AnAmpersandThatNobodyEscapedEndsNoPart) {
    EXPECT_EQ(Usual("<t a='R&D'>Q&A & more&nbsp;&#x; &amp;&lt;&#38;&#x26;</t>&"),
              "<t a='R&amp;D'>Q&amp;A &amp; more&amp;nbsp;&amp;#x; &amp;&lt;&#38;&#x26;</t>&amp;");
    EXPECT_EQ(Usual("<t><!--a&b--><![CDATA[c&<d]]>e&</t>"), "<t><!--a&b--><![CDATA[c&<d]]>e&amp;</t>");
}

TEST(UsualXml, NamesAreNamespacesWhateverTheirPrefixes) {
    const std::pair<const char*, const char*> cases[] = {
        {R"(<x:document xmlns:x="W"><x:p x:id='1'>a &lt; b</x:p><x:p/></x:document>)",
         R"(<w:document xmlns:w="W"><w:p w:id='1'>a &lt; b</w:p><w:p/></w:document>)"},
        {R"(<document xmlns="W"><p id="1"/><b xmlns="other"><c/></b><p/></document>)",
         R"(<w:document xmlns:w="W"><w:p id="1"/><b xmlns="other"><c/></b><w:p/></w:document>)"},
        // Only one element is unusual.
        {R"(<w:p xmlns:w="W"><w:a  w:x = "1"/><w:link q6:id="i" xmlns:q6="R"><w:r/></w:link><w:a  w:x = "1"/></w:p>)",
         R"(<w:p xmlns:w="W"><w:a  w:x = "1"/><w:link r:id="i" xmlns:r="R"><w:r/></w:link><w:a  w:x = "1"/></w:p>)"},
        // One namespace with two prefixes, and a prefix with two meanings.
        {R"(<a:p xmlns:a="W" xmlns:b="W"><b:r/><a:t/></a:p>)", R"(<w:p xmlns:w="W"><w:r/><w:t/></w:p>)"},
        {R"(<w:p xmlns:w="W"><n:a xmlns:n="one"/><n:b xmlns:n="two" n:c=""/><w:r/></w:p>)",
         R"(<w:p xmlns:w="W"><n:a xmlns:n="one"/><ns1:b xmlns:ns1="two" ns1:c=""/><w:r/></w:p>)"},
        {R"(<d:p xmlns:d="W" xmlns:w="other"><w:r/><d:r/></d:p>)",
         R"(<w:p xmlns:w="W" xmlns:ns1="other"><ns1:r/><w:r/></w:p>)"},
        // Values that name prefixes.
        {R"(<d:p xmlns:d="W" xmlns:m="http://schemas.openxmlformats.org/markup-compatibility/2006" )"
         R"(xmlns:n="new" m:Ignorable="d n"><m:Choice Requires="d"/></d:p>)",
         R"(<w:p xmlns:w="W" xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006" )"
         R"(xmlns:n="new" mc:Ignorable="w n"><mc:Choice Requires="w"/></w:p>)"},
        // The strict form.
        {R"(<w:document xmlns:w="S" w:conformance="strict"><w:p uri="http://purl.oclc.org/ooxml/drawingml/chart"/></w:document>)",
         R"(<w:document xmlns:w="W"><w:p uri="http://schemas.openxmlformats.org/drawingml/2006/chart"/></w:document>)"},
        // What is no tag.
        {R"(<?xml version="1.0"?><!-- <x:p xmlns:x="W"> --><x:p xmlns:x="W"><![CDATA[<x:r>]]><x:r a=">"/></x:p>)",
         R"(<?xml version="1.0"?><!-- <x:p xmlns:x="W"> --><w:p xmlns:w="W"><![CDATA[<x:r>]]><w:r a=">"/></w:p>)"},
        // Damaged.
        {R"(<x:p xmlns:x="W"><x:r></x:p></x:p></x:p><x:r a="1)",
         R"(<w:p xmlns:w="W"><w:r></w:p></w:p></x:p><x:r a="1)"},
        {"no markup", "no markup"},
        {"", ""},
    };
    for (const auto& [part, usual] : cases) EXPECT_EQ(Usual(With(part)), With(usual));
}

TEST(UsualXml, OtherEncodingsBecomeUtf8) {
    const std::string text = "<x:p xmlns:x=\"W\">\u00E9\uD55C</x:p>",
                      usual = "<w:p xmlns:w=\"W\">\u00E9\uD55C</w:p>";
    for (const bool isBigEndian : {false, true})
        for (const bool hasMark : {false, true}) {
            std::string part;
            const std::string declared = "<?xml version=\"1.0\" encoding=\"UTF-16\"?>" + With(text);
            for (const char16_t unit : (hasMark ? u"\uFEFF" : u"") + Utf8ToUtf16(declared)) {
                const char high = static_cast<char>(unit >> 8), low = static_cast<char>(unit);
                part += {isBigEndian ? high : low, isBigEndian ? low : high};
            }
            EXPECT_EQ(Read(part), With(usual));
        }
    EXPECT_EQ(Read("<?xml version='1.0' encoding='windows-1252'?><a>\xE9</a>"), "<a>\u00E9</a>");
}

TEST(UsualXml, CopiesOfStrictPartsHaveTheUsualForm) {
    const std::string types = "http://purl.oclc.org/ooxml/officeDocument/relationships/";
    const std::string archive = BuildPackage({
        {"[Content_Types].xml", "<Types/>"},
        {"_rels/.rels", "<Relationships><Relationship Id=\"m\" Type=\"" + types +
                            "officeDocument\" Target=\"main.xml\"/></Relationships>"},
        {"main.xml", With("<w:p xmlns:w=\"S\"/>")},
        {"picture", types},
    });
    OpcPackage package(std::make_shared<CMemStream>(BytesOf(archive)));
    const auto copyOf = [&](const std::string& part) {
        return TextOf(OpenForCopy(package, part)->readRest());
    };
    EXPECT_EQ(copyOf("main.xml"), With("<w:p xmlns:w=\"W\"/>"));
    EXPECT_EQ(copyOf("_rels/.rels"), "<Relationships><Relationship Id=\"m\" Type=\"" +
                                         OfficeRelationshipType("officeDocument") +
                                         "\" Target=\"main.xml\"/></Relationships>");
    EXPECT_EQ(copyOf("picture"), types);
}

}  // namespace
}  // namespace kx
