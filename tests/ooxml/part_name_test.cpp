#include "engine/ooxml/package/part_name.h"

#include <gtest/gtest.h>

namespace kx {
namespace {

TEST(OpcUri, TakesAddressesApart) {
    struct Case {
        const char* text;
        const char* pieces;  // scheme, user, password, host, port, path, fragment, query
        const char* resolved;
    };
    const Case cases[] = {
        {"word/document.xml", "file||||-1|word/document.xml||", "word/document.xml"},
        {"http://host.org:8080/a/b?q=1", "http|||host.org|8080|/a/b||q=1", "/a/b"},
        {"http://host/a/./b/../c#f?q", "http|||host|-1|/a/./b/../c|f|q", "/a/c"},
        {"http://host/p?q#f", "http|||host|-1|/p||q#f", "/p"},
        {"http://me:secret@host/p", "http|me|secret|host|-1|/p||", "/p"},
        {"mailto:someone@example.org", "mailto||||-1|someone@example.org||", "someone@example.org"},
        {"C:/books/a.xlsx", "file||||-1|C:/books/a.xlsx||", "C:/books/a.xlsx"},
        {"file:///C:\\books\\a.xlsx", "file||||-1|C:\\books\\a.xlsx||", "C:\\books\\a.xlsx"},
        {"file:///home/a.xlsx", "file||||-1|/home/a.xlsx||", "/home/a.xlsx"},
        {"a//b/\\c", "file||||-1|a//b/\\c||", "a/b/c"},
        {"http://host", "http|||host|-1|/||", "/"},
    };
    for (const Case& c : cases) {
        OpcUri uri(c.text);
        EXPECT_TRUE(uri.isValid) << c.text;
        EXPECT_EQ(uri.scheme + "|" + uri.user + "|" + uri.password + "|" + uri.host + "|" +
                      std::to_string(uri.port) + "|" + uri.path + "|" + uri.fragment + "|" + uri.query,
                  c.pieces);
        EXPECT_EQ(uri.resolvedPath(), c.resolved) << c.text;
    }
    EXPECT_FALSE(OpcUri("").isValid);
    EXPECT_FALSE(OpcUri("#place in the text").isValid);
}

TEST(PartName, ResolvesTargetsBothWays) {
    const char* cases[][3] = {
        // the part, its target as written, the part that is meant
        {"ppt/slides/slide1.xml", "../slideLayouts/slideLayout2.xml", "ppt/slideLayouts/slideLayout2.xml"},
        {"ppt/slides/slide1.xml", "slide2.xml", "ppt/slides/slide2.xml"},
        {"word/document.xml", "media/image1.png", "word/media/image1.png"},
        {"word/document.xml", "../customXml/item1.xml", "customXml/item1.xml"},
        {"", "word/document.xml", "word/document.xml"},
        {"a/b/c/d.xml", "../../x/y.xml", "a/x/y.xml"},
    };
    for (auto [part, written, meant] : cases) {
        EXPECT_EQ(ResolvePartName(part, written), meant);
        EXPECT_EQ(RelativePartName(part, meant), written);
    }
    EXPECT_EQ(ResolvePartName("word/document.xml", "/word/./a/../media/i.png#part"), "word/media/i.png");
    EXPECT_EQ(ResolvePartName("word/document.xml", "../../../etc/passwd"), "etc/passwd");

    EXPECT_EQ(getRelationshipPartUri("word/document.xml"), "word/_rels/document.xml.rels");
    EXPECT_EQ(getRelationshipPartUri("[Content_Types].xml"), "_rels/[Content_Types].xml.rels");
    EXPECT_EQ(getRelationshipPartUri(""), "_rels/.rels");
    EXPECT_EQ(getRelationshipPartUri("word/_rels/document.xml.rels"), "");
}

}  // namespace
}  // namespace kx
