/*
 * Builds trees with XmlWriter and checks the bytes that reach the stream, either against a literal
 * or by having Python parse them. Nodes are filled through references that the add methods return,
 * and write() then puts out the whole tree. The last test also sends parts of the tree ahead with
 * flush and close, which must not change the result.
 */
#include "engine/common/xml/xml_writer.h"

#include <gtest/gtest.h>

#include "engine/common/errors.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

const std::string kDeclaration = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n";

std::string Written(const CMemStream& stream) { return {stream.getBuffer().begin(), stream.getBuffer().end()}; }

// The text of a node is written after its children, whenever it was added: "last" is set before b
// exists and still follows it. Inserting at 0 puts "first" in front of b, and the reference to b
// is used after that, so it has to stay valid.
TEST(XmlWriter, WritesTheTree) {
    CMemStream part;
    XmlWriter xml(part, "a");
    xml.root().addNamespace("xmlns:r").addNamespace(DefaultNamespace::contentTypes);
    xml.root().addText("last");
    XmlElementNode& b = xml.root().addChildElement("b").addIntAttribute("n", -5).addColorAttribute("c", 255);
    b.addText("it's <&> \"");
    xml.root().insertChild(0, std::make_unique<XmlElementNode>("first"));
    EXPECT_EQ(*b.findAttribute("c"), "0000FF");
    EXPECT_EQ(b.findAttribute("d"), nullptr);
    xml.write();
    EXPECT_EQ(Written(part),
              kDeclaration +
                  "<a xmlns:r=\"http://schemas.openxmlformats.org/officeDocument/2006/relationships\" "
                  "xmlns=\"http://schemas.openxmlformats.org/package/2006/content-types\">"
                  "<first /><b n=\"-5\" c=\"0000FF\">it's &lt;&amp;&gt; &quot;</b>last</a>");
    // A prefix is given without its address, so only those that the writer knows can be added.
    EXPECT_THROW(b.addNamespace("xmlns:unheard"), EngineError);
}

// Every text comes back from an XML parser as it was given, less what XML cannot hold.
TEST(XmlWriter, KeepsTexts) {
    // The text with a zero byte needs its length, 5, or it would end after the a. No kept text may
    // be empty, because Python gives None for the text of an empty element and the script could
    // not join it.
    const std::pair<std::string_view, std::string_view> texts[] = {
        {"tab\t line\n return\r end", "tab\t line\n return\r end"},
        {"&amp; <b/>", "&amp; <b/>"},
        {std::string_view("a\0b\x01\x1F", 5), "ab"},
        {"가 😀 é", "가 😀 é"},
        {"\x80x\xC3", "x"},                            // half characters
        {"\xED\xA0\x80y\xEF\xBF\xBF\xC0\xAFz", "yz"},  // a surrogate, U+FFFF, a slash in disguise
        {"\xF4\x90\x80\x80\xF0\x9F\x98\x80", "😀"},     // beyond Unicode
    };
    TestFolder folder;
    CMemStream part;
    XmlWriter xml(part, "texts");
    std::string expected;
    for (auto [given, kept] : texts) {
        // Each text is tried as attribute and as content, as parsers treat them differently. A
        // bare tab or line break in an attribute would come back as a space, and a bare return in
        // content as a newline, so these must be written as character references to survive.
        xml.root().addChildElement("t").addAttribute("v", given).addText(given);
        expected += std::string(kept) + "|" + std::string(kept) + "|";
    }
    xml.write();
    WriteTestFile(folder / "a.xml", Written(part));
    EXPECT_EQ(RunPython(R"(
import xml.etree.ElementTree
for t in xml.etree.ElementTree.parse(sys.argv[1]).getroot():
    sys.stdout.buffer.write((t.get('v') + '|' + t.text + '|').encode())
)",
                        folder / "a.xml"),
              expected);
}

TEST(XmlWriter, WritesTheSameInPieces) {
    auto write = [](bool inPieces) {
        CMemStream part;
        XmlWriter xml(part, "document");
        xml.root().addChildElement("before").addText("x");
        XmlElementNode& body = xml.root().addChildElement("body").addIntAttribute("n", 1);
        for (int i = 0; i < 3; ++i) {
            body.addChildElement("p").addChildElement("r").addText(std::to_string(i));
            if (inPieces) {
                // Writes out what body holds so far and empties it, but leaves body open, so the
                // next round can add another p.
                xml.flush(body);
                EXPECT_TRUE(body.children().empty());
            }
        }
        body.addText("end of body");
        // Ends body in the output while the root stays open for "after". The text added just
        // before still has to come out, behind the paragraphs that have already gone.
        if (inPieces) xml.close(body);
        xml.root().addChildElement("after");
        xml.write();
        return Written(part);
    };
    EXPECT_EQ(write(true), write(false));
}

}  // namespace
}  // namespace kx
