/*
 * Sends documents through a save and back and checks what must survive: a page is read, written as
 * HTML, an MHT message or an office file, and read again. The helpers at the top do one such round
 * in memory, so a test can chain them and compare outlines, attributes or the markup itself. Tests
 * that look at the pages or baselines of lines call finishLoading first, because layout gives
 * lines their places. Tests that write files share a folder that the fixture makes and removes.
 * Later tests copy and paste markup, and some let unzip or Python judge a file instead of the
 * engine's own reader.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "engine/common/errors.h"
#include "engine/common/stream/base64.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/html/clipboard.h"
#include "engine/html/export/page_writer.h"
#include "engine/html/mht/mht_save.h"
#include "engine/html/mht/mime_reader.h"
#include "engine/html/mht/mime_writer.h"
#include "engine/image/codec/image_load.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/anchored_objects.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/range.h"
#include "engine/xwp/undo/undo_manager.h"
#include "tests/docx/docx_document.h"
#include "tests/html/web_page.h"
#include "tests/image/test_picture.h"
#include "tests/support/independent.h"

namespace kx::html {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// Kept as base64 text so that the same constant can go into a MIME part or a data address and be
// searched for in what is written. Its 48 characters fit into one MIME line of 76, so a search for
// the whole string is not cut by a line break.
constexpr char kDot[] = "R0lGODlhAQABAIAAAP8AAAAAACwAAAAAAQABAAACAkQBADs=";  // a GIF file

// Binary mode keeps the CRLF line ends of a message as they are. A file that can't be opened
// yields an empty string and no error, so a failed save shows up in the comparison that follows.
std::string ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Does one full save: parse, then write. The callback gets the bytes of each exported picture and
// returns the address to use for it; returning the proposed name stores nothing and leaves
// addresses such as image_1.gif in the page. Nesting the calls gives the second and third
// generation of a page.
std::string Written(const std::string& page) {
    return buildHtmlFromDocument(*ReadWebPage(page),
                                 [](const ExportedPicture&, const std::string& name) { return name; });
}

// Wraps the body into a multipart/related message with two parts, the HTML and the GIF, so that
// the body can show the picture as cid:dot. The blank line after each part's headers and the CRLF
// before each boundary belong to the MIME syntax. The body must not have a line that begins with
// --b, as that would end its part.
std::unique_ptr<CWpDocument> ReadWithPicture(const std::string& body) {
    return ReadWebPage(
        OpenMhtMessage("Content-Type: multipart/related; boundary=b\r\n\r\n--b\r\nContent-Type: text/html; "
                       "charset=utf-8\r\n\r\n" +
                       body +
                       "\r\n--b\r\nContent-Type: image/gif\r\nContent-ID: "
                       "<dot>\r\nContent-Transfer-Encoding: base64\r\n\r\n" +
                       kDot + "\r\n--b--\r\n"));
}

// Gives each test that names it an empty folder on disk and a default file for messages in it.
class WebPageSave : public testing::Test {
protected:
    // The members below are initialised before this body runs, so the folder's name is known here.
    WebPageSave() { std::filesystem::create_directories(folder); }
    // Removes whatever a test wrote, also when an ASSERT has ended the test early, since the
    // fixture is destroyed in that case too.
    ~WebPageSave() override { std::filesystem::remove_all(folder); }

    // The process number keeps test programs that run at the same time out of each other's
    // folders. This member has to stand before path, which is built from it: members are
    // initialised in the order of their declaration.
    const std::string folder = testing::TempDir() + "web_page_save_" + std::to_string(getpid());
    const std::string path = folder + "/page.mht";
};

// Compares structure and not markup: the written page may look quite different from the source as
// long as it reads back to the same outline.
TEST_F(WebPageSave, WhatIsWrittenReadsBackAsItWas) {
    // The samples cover escapes, controls, layers, shapes, spans of cells, empty paragraphs and
    // lists. Several leave tags open or attributes unquoted on purpose, so the reader's repairs
    // have to survive the save as well.
    for (const std::string page : {
             "<meta charset=utf-8>a &lt;b&gt; &amp;amp; \"é\" 한😀 --&gt;<br>b<p>&nbsp; two&nbsp; <b>bold</b> "
             "text",
             "<table border=1><tr><td rowspan=2>a<td colspan=2>b<tr><td>c<td><table><td>d</table></table>e",
             "<select><option>a<option selected>b</select><input value=c><textarea rows=2>d\ne</textarea>",
             "<div style='position:absolute;left:9px;top:9px'><input type=radio></div>text",
             "<table><tr><td colspan=2>a<td>b<tr><td>c<td colspan=2>d</table>e",
             "<div style='position:absolute;left:9px;top:9px;width:90px'>layer</div>text",
             "<v:oval style='position:absolute;width:90;height:40'><v:textbox>round</v:textbox></v:oval>text",
             "a<a href='http://x/?a=1&amp;b=&quot;'>one<p>two</a>b<embed src=x.swf>",
             "a<font style='display:none'>hidden</font>b&#160;c&nbsp;",
             "<p>a<table style='display:inline-table'><td width=90 height=40>box</table>b<p>c",
             "a<br><br><br><p><br><br><p>b<br><br><img src=x>",
             "<table><tr><td colspan=2 width=90>a<td width=50>b<tr><td width=50>c<td colspan=2 width=90>d"
             "<tr height=0><td width=50><td width=40><td width=50></table>",
             "<ol start=3><li>a<li><ul type=circle><li>b<li></ul><li value=9>c</ol>d<ol type=i><li>e</ol>",
         }) {
        // An outline ends each paragraph with a bar, puts brackets around the text of a cell or
        // box and shows a picture or other object as #. A table with one cell a, followed by b,
        // gives [a|]|b|.
        const std::string outline = OutlineOf(*ReadWebPage(page));
        const std::string written = Written(page);
        EXPECT_EQ(OutlineOf(*ReadWebPage(written)), outline) << written;
    }
}

// The blanks around the title are trimmed and its entity is decoded. The second title, which comes
// after text, doesn't replace the first.
TEST_F(WebPageSave, WhatThePageSaysOfItselfIsKept) {
    const std::string page =
        "<title> A &amp; B </title><meta name=Author content='C \"D\"'>"
        "<meta name=keywords content=e>x<title>f</title>";
    const CoreProperties expected{{"cp:keywords", "e"}, {"dc:creator", "C \"D\""}, {"dc:title", "A & B"}};
    // The source is tested before the written page, so a failure for the first alone points to the
    // reader and one for the second alone to the writer.
    for (const std::string& each : {page, Written(page)})
        EXPECT_EQ(ReadWebPage(each)->m_pDocFilter->properties().core, expected) << each;
}

// The three paragraphs are inside one div, so the line belongs below c and not below each of them.
TEST_F(WebPageSave, ParagraphsOfOneBoxShareItsBorder) {
    const std::string page = Written("<div style='border-bottom:1px solid red'><p>a<p>b<p>c</div>");
    // A paragraph's style stands in its tag, before its text. If b had a bottom border of its own,
    // border-bottom would come before the text b.
    EXPECT_LT(page.find(">b<"), page.find("border-bottom"));
}

TEST_F(WebPageSave, LinesOfOneBackgroundStayTogether) {
    const std::string page = Written("<pre style='background:#eee;padding:8px'>a\nb\nc</pre>");
    // Equal first and last positions mean that the padding below isn't written twice, though the
    // block has three lines. The next check puts it behind b, that is, at the last line.
    EXPECT_EQ(page.find("padding-bottom"), page.rfind("padding-bottom")) << page;
    EXPECT_LT(page.find(">b<"), page.find("padding-bottom"));
}

// The inner box and the table interrupt the outer box, so the text before, between and after them
// is closed off on its own.
TEST_F(WebPageSave, BoxesWithinBoxesStayClosed) {
    const auto document =
        ReadWebPage(Written("<div style='border:1px solid'>a<p style='border:2px solid'>b</p>c"
                            "<table border=1><td>d</table>e</div>"));
    std::vector<int> sides;
    // The list of lines runs through the main text only. It gives a, b, c, the paragraph that
    // holds the table, and e; the d in the cell isn't visited.
    for (const CLine* line = getFirstLine(*document); line; line = line->getNextInList())
        sides.push_back(document->m_ParaAttrPool.get(line->m_nParaAttr).borderSides);
    constexpr int kBox = kBorderTop | kBorderRight | kBorderBottom | kBorderLeft;
    // The 0 is the paragraph of the table, which gets no border from the div. The vector stands in
    // parentheses because the commas in its braces would otherwise split the arguments of the
    // macro.
    EXPECT_EQ(sides, (std::vector<int>{kBox, kBox, kBox, 0, kBox}));
}

// Runs in both directions of text, as the side on which lists are indented changes with the
// direction.
TEST_F(WebPageSave, ListsStayLists) {
    for (const std::string direction : {"ltr", "rtl"}) {
        const std::string page =
            Written("<body dir=" + direction +
                    "><ul><li>a<li>b<ol type=a start=2><li>c</ol></ul><p>d<ol><li style='color:red'>e<font "
                    "color=black>f</font></ol>");
        // The start of the inner list is written although it has one item; without it, c would be
        // counted as the first.
        EXPECT_THAT(page, HasSubstr("<ol type=\"a\" start=\"2\" "));
        EXPECT_EQ(Written(page), page);
        const auto document = ReadWebPage(page);
        // Holds for each paragraph whether it is in a list, how deep it is, and its number in the
        // list.
        std::vector<std::array<int, 3>> items;
        for (const CLine* line = getFirstLine(*document); line; line = line->getNextInList())
            items.push_back({line->m_nBulletId != 0, line->m_nLevel, line->m_nOutlineOrder});
        // Traced: a and b are items 1 and 2 of the outer list, c is at level 1 and has number 2
        // from start=2, d is plain text with zeros, and e begins a new list at 1 because d stands
        // between the lists.
        EXPECT_EQ(items,
                  (std::vector<std::array<int, 3>>{{1, 0, 1}, {1, 0, 2}, {1, 1, 2}, {0, 0, 0}, {1, 0, 1}}))
            << direction;
    }
}

TEST_F(WebPageSave, ListsInBoxesAndInTheMiddleStayLists) {
    // Each page comes with one flag per paragraph, 1 for a list item. In the first page the list
    // has plain paragraphs before and after it within one background.
    const std::pair<std::string, std::vector<int>> kPages[] = {
        {"<div style='background:#eee'><p>a<ol><li>b<li>c<ul><li>d</ul></ol><p>e</div>", {0, 1, 1, 1, 0}},
        {"<div style='border-bottom:1px solid red'>a<ul><li>b<li>c</ul></div>", {0, 1, 1}},
        {"<div style='text-align:center'>a<ol><li>b<li>c</ol></div>", {0, 1, 1}},
    };
    for (const auto& [page, items] : kPages) {
        const std::string once = Written(page);
        const auto document = ReadWebPage(once);
        std::vector<int> found;
        std::set<uint32_t> shades;
        for (const CLine* line = getFirstLine(*document); line; line = line->getNextInList()) {
            found.push_back(line->m_nBulletId != 0);
            shades.insert(document->m_ParaAttrPool.get(line->m_nParaAttr).shadeColor);
        }
        EXPECT_EQ(found, items) << once;
        // One shade for the whole page means that the items have the same background as the
        // paragraphs beside them. In the first page that is #eee for five paragraphs; in the
        // others no paragraph differs from the rest.
        EXPECT_EQ(shades.size(), 1u) << once;
        // A page that has been through the writer once must come out of it unchanged, or a note
        // would drift a little with each save.
        EXPECT_EQ(Written(once), once);
    }
}

// A comment is stored as the same class of field as a link and differs by its type, so the writer
// has to tell them apart. The sample has a link inside a comment, and a comment around no text at
// all.
TEST_F(WebPageSave, ACommentIsNoLink) {
    const std::string page = Written(
        "a <span b:comment=Ann b:initials=A title='why &quot;b&quot;?'>b <a href=x>c</a></span> d<p><span "
        "b:comment='' title=e></span>f");
    // The text of the comment belongs into a title and must not turn up as the address of a link.
    EXPECT_THAT(page, Not(HasSubstr("href=\"why")));
    EXPECT_EQ(Written(page), page);
    const auto document = ReadWebPage(page);
    // The words of the comments aren't part of the text, so the outline shows just what the reader
    // of the page sees in the line.
    EXPECT_EQ(OutlineOf(*document), "a b c d|f|");
    std::string fields;
    for (const auto& field : *document->m_FieldList) {
        // The cast needs no check here: the page has two comments and one link, and all three are
        // kept as CHyperlink.
        const auto& link = static_cast<const CHyperlink&>(*field);
        fields += Utf16ToUtf8(link.m_strAuthor) + (link.m_nLinkType == LinkType::memo ? ": " : "-> ") +
                  Utf16ToUtf8(link.m_strTarget) + "|";
    }
    // The link inside the first comment remains a field of its own. The last one has an empty
    // author and no text under it, yet it is still a comment and not a link.
    EXPECT_EQ(fields, "Ann: why \"b\"?|-> x|: e|");
}

TEST_F(WebPageSave, ALinkKeepsItsColourEvenBlack) {
    const auto document =
        ReadWebPage(Written("<a href=x style='color:#000'>a</a><a href=x>b</a><font color=red><a href=x "
                            "style='color:inherit'>c</a></font>"));
    std::vector<uint32_t> colors;
    // The cells of a line also include marks of fields and the end of the line, which have
    // attributes of their own. Skipping them leaves one colour for each of the three letters.
    for (const CTextChar& cell : getFirstLine(*document)->m_Chars)
        if (IsPlainTextCharacter(cell) && !IsLineEndChar(cell))
            colors.push_back(document->getCharAttr(cell).textColor);
    // Colours have blue in the high byte and red in the low one, so 0xFF0000 is the blue that b
    // gets as a plain link and 0x0000FF the red that c inherits. The 0 of a is a colour that was
    // asked for and must not be taken for none.
    EXPECT_EQ(colors, (std::vector<uint32_t>{0, 0xFF0000, 0x0000FF}));
}

// Addresses of files are relative to the file that has them. Saved into another folder, they must
// be rewritten, or they would lead to the wrong place.
TEST_F(WebPageSave, ALinkToAFileLeadsThereFromTheFolderOfTheNewFile) {
    std::filesystem::create_directories(folder + "/new");
    // The stream is a temporary that is destroyed at the end of the statement, so the file is
    // flushed and closed before it is opened below.
    std::ofstream(folder + "/page.html") << "<a href=b/c.html>a</a> <a href=new/d.html>b</a> "
                                            "<a href=/else/e.html>c</a>";
    const auto open = [&](const std::string& name, DocumentType type) {
        auto document = DocumentOpenByType(folder + name, type, "");
        finishLoading(*document);
        return document;
    };
    const auto targets = [](const CWpDocument& document) {
        std::vector<std::string> found;
        // The dynamic cast skips fields of other kinds, which the three file formats may bring
        // along.
        for (const auto& field : *document.m_FieldList)
            if (const auto* link = dynamic_cast<const CHyperlink*>(field.get()))
                found.push_back(Utf16ToUtf8(link->m_strTarget));
        return found;
    };
    const std::pair<const char*, DocumentType> cases[] = {{"/new/a.docx", DocumentType::docx},
                                                          {"/new/a.doc", DocumentType::doc},
                                                          {"/new/a.mht", DocumentType::mht}};
    for (const auto& [name, type] : cases) {
        // The page is opened anew for each format, so one save can't influence the next.
        const auto page = open("/page.html", DocumentType::html);
        SaveAsDispatch(*page, folder + name);
        // In memory the addresses are resolved against the folder of the page. This runs after the
        // save and thereby also shows that saving left the open document's links alone.
        EXPECT_THAT(targets(*page),
                    ElementsAre(folder + "/b/c.html", folder + "/new/d.html", "/else/e.html"));
        // Seen from the folder new, b/c.html is one step up and new/d.html lies right beside the
        // file. The third address was absolute in the page and stays so.
        EXPECT_THAT(targets(*open(name, type)), ElementsAre("../b/c.html", "d.html", "/else/e.html")) << name;
    }
}

// The app's lists have signs of symbol fonts and blanks behind their labels, those of other programs their
// own indents and text around the numbers.
TEST_F(WebPageSave, ListsWithOtherLabelsStayListsThatCountOn) {
    const auto document = ReadWebPage("<p>a<p>b<p>c<p>d<p>e");
    constexpr int kCheck = 252;
    CNumberingDef bullets = buildPreset(4, "Arial"), numbers = buildPreset(14, "Arial");
    // The check mark expected further down depends on this sign being the bullet of the preset. If
    // the preset changes, the test stops here with a clear reason.
    ASSERT_EQ(bullets.levels.front().bulletChar, kCheck);
    // The comma operator puts three changes into the one statement of the loop. Brackets around
    // the number and a wider indent make these lists unlike the preset that they come from.
    for (CNumberingLevel& level : numbers.levels)
        level.prefix = "(", level.suffix = ")", level.leftIndent += 360;
    int32_t place = 0;
    // Stops after four of the five paragraphs, so e remains plain text and marks the end of the
    // second list.
    for (CLine* line = getFirstLine(*document); line && place < 4; line = line->getNextInList(), ++place) {
        const CNumberingDef& definition = place < 2 ? bullets : numbers;
        setParagraphNumbering(*document, *line, definition, 0);
        // Numbers the paragraphs 1, 2, 1, 2, so the second list starts again at 1. The order must
        // be set before the label is made from it below.
        line->m_nOutlineOrder = place % 2 + 1;
        CCharAttr look = document->getCharAttr(*line->getFirstChar());
        // Starts from the look of the paragraph's own text and puts the fonts of the label over
        // it, as a bullet from a symbol font needs that font.
        definition.applyLabelFonts(*document, look, false);
        const std::u16string label(definition.levels.front().formatLabel(line->m_nOutlineOrder).view());
        // The kind kListLabel marks these signs as a label and not as words of the paragraph.
        // Without it, the page would hold the label twice, once as text.
        const CTextChar model =
            CTextChar::make(0, document->m_CharAttrPool.findOrAdd(look), CharKind::text, kListLabel);
        // The label goes in front of the text with a blank behind it. After the page is read, the
        // outline shows a tab in that place.
        line->m_Chars.insertAllAt(0, CTextCharArray((label + u' ').data(), label.size() + 1, model));
    }
    std::string page = buildHtmlFromDocument(*document, {});
    // The second pass starts from the page that the first one read, so labels mustn't pile up or
    // lose their brackets from save to save.
    for (int save = 0; save < 2; ++save) {
        const auto read = ReadWebPage(page);
        EXPECT_EQ(OutlineOf(*read), "✔\ta|✔\tb|(a)\tc|(b)\td|e|") << page;
        std::vector<int> lists;
        for (const CLine* line = getFirstLine(*read); line; line = line->getNextInList())
            lists.push_back(line->m_nBulletId);
        // Two lists with two items each and one plain paragraph. Had the items been split up, the
        // numbers would go on to 3 and 4.
        EXPECT_EQ(lists, (std::vector{1, 1, 2, 2, 0}));
        page = buildHtmlFromDocument(*read, {});
    }
}

// A path with curves or more than one part has to be kept as an outline, while a path of straight
// lines becomes a polygon whose frame encloses just its points.
TEST_F(WebPageSave, AFreeformKeepsItsCurvesAndGapsButALineOfPointsItsPoints) {
    const auto pageWith = [](const std::string& path, const std::string& inside) {
        return "<v:shape style='position:absolute;width:90;height:40' coordsize='100,100' path='" + path +
               "'>" + inside + "</v:shape>text";
    };
    // Two closed parts, each ended by x and e, the first with a curve. The second part is the gap
    // in the first.
    const std::string curved = "m0,0l100,0c100,50,50,100,0,100xem20,20l40,20,40,40xe";
    // With and without text inside, as a shape that holds text is written in another form than an
    // empty one.
    for (const std::string inside : {"", "<v:textbox>in it</v:textbox>"}) {
        const auto document = ReadWebPage(Written(pageWith(curved, inside)));
        const CFrame& frame = *document->m_Frames.getFirst();
        ASSERT_TRUE(frame.m_pShapeAttr);
        const ShapeItem item = frame.m_pShapeAttr->toShapeItem(frame.m_rcFrame);
        size_t commands = 0;
        for (const OutlinePath& path : item.geometry.outline().paths) commands += path.commands.size();
        // Move, line, curve and close make four commands for the first part; move, two lines and
        // close make four for the second, since one l takes several points.
        EXPECT_EQ(commands, 8u) << inside;
    }
    // The same triangle in tight and in spaced notation; both must be parsed alike.
    for (const std::string corners : {"m50,0l100,0,100,100xe", "m 50 0 l 100 0 100 100 x e"}) {
        const auto drawn = ReadWebPage(Written(pageWith(corners, "")));
        const CFrame& frame = *drawn->m_Frames.getFirst();
        ASSERT_EQ(frame.m_nType, FrameType::polygon) << corners;
        // The points go from 50 to 100 of 100 units across, which is half of the 90 pixels, and
        // from 0 to 100 down, which is the whole 40. At 15 units a pixel the frame is 675 by 600
        // and not 1350 wide.
        EXPECT_EQ(frame.getWidth(), 45 * 15) << corners;
        EXPECT_EQ(frame.getHeight(), 40 * 15) << corners;
    }
    // Here the path comes from the shape type that the shape refers to, and the frame must shrink
    // to the points in the same way.
    const auto typed = ReadWebPage(
        "<v:shapetype id=t path='m50,0l100,0,100,100xe'></v:shapetype>"
        "<v:shape type=#t coordsize='100,100' style='position:absolute;width:90;height:40'></v:shape>text");
    EXPECT_EQ(typed->m_Frames.getFirst()->getWidth(), 45 * 15);
}

TEST_F(WebPageSave, ALineStaysOneAndHasNoInside) {
    const std::string page =
        "<v:line from='10,40' to='50,5' fillcolor='red' strokecolor='blue'></v:line>text";
    for (const std::string& each : {page, Written(page)}) {
        const auto document = ReadWebPage(each);
        const CFrame& frame = *document->m_Frames.getFirst();
        ASSERT_EQ(frame.m_nType, FrameType::line) << each;
        const auto& line = static_cast<const CLineObject&>(*frame.getDrawObject());
        // The ends are measured from the corner of the frame. From 10,40 to 50,5 the frame is 40
        // wide and 35 high, so the line runs from its lower left corner to its upper right one.
        EXPECT_EQ(line.m_ptStart, VxPoint(0, 35 * 15));
        EXPECT_EQ(line.m_ptEnd, VxPoint(40 * 15, 0));
        // The page names a fill colour, but a line encloses nothing, so the colour must not make a
        // fill visible.
        EXPECT_FALSE(line.m_Fill.isVisible());
    }
}

// The rectangle needs a paragraph to be attached to, and that paragraph comes between a and the
// table. It must not look like an empty line.
TEST_F(WebPageSave, WhatStandsOverATableMovesItDownByNoLine) {
    const auto document = ReadWebPage(
        "<p>a</p><v:rect style='position:absolute;width:9;height:9'></v:rect><table><td>b</table>");
    const CLine* between = getFirstLine(*document)->getNextInList();
    ASSERT_TRUE(between && !between->m_Holds.table);
    // Sizes are in twentieths of a point, so 20 is one point. The last sign of the line is its
    // end, which sets the height when there is no other text.
    EXPECT_LE(document->getCharAttr(*between->getLastChar()).size, 20);
}

TEST_F(WebPageSave, AHairlineIsStillSeen) {
    // A quarter of a point is a third of a pixel. Rounded to whole pixels it would vanish, so one
    // pixel is the least that is written.
    EXPECT_THAT(Written("<p style='border:0.25pt solid red'>a"), HasSubstr("border:1px solid"));
}

// Breaks come in two forms here, as a line break and as a rule, and neither may be doubled or lost
// over two saves.
TEST_F(WebPageSave, APageBreakStaysOne) {
    const std::string page =
        "a<p>b<br style='page-break-before: always'>c<hr>d<table><td>e</table><hr "
        "style='page-break-before:always'>f";
    for (const std::string& each : {page, Written(page), Written(Written(page))}) {
        const auto document = ReadWebPage(each);
        EXPECT_EQ(OutlineOf(*document), "a|b|c||d|[e|]||f|") << each;
        std::string breaks;
        for (const CLine* line = getFirstLine(*document); line; line = line->getNextInList())
            breaks += line->endsWithPageBreak() ? '1' : '0';
        // One digit per paragraph of the main text: b ends its page, and so does the empty
        // paragraph of the second rule. The first rule is an empty paragraph without a break, and
        // the table's paragraph has none either.
        EXPECT_EQ(breaks, "01000010") << each;
    }
}

// A break before a paragraph is kept as one at the end of the paragraph ahead of it. The first
// heading has nothing ahead of it and so makes no break.
TEST_F(WebPageSave, AParagraphMayBeginAPage) {
    const std::string page =
        "<style>h1 {break-before: page} div {page-break-before: always}</style>"
        "<h1>a</h1><p>b<h1>c</h1><div><h1>d</h1></div><p style='page-break-before:avoid'>e"
        "<table style='page-break-before:always'><td>f<h1>g</h1></table>";
    for (const std::string& each : {page, Written(page)}) {
        const auto document = ReadWebPage(each);
        std::string breaks;
        for (const CLine* line = getFirstLine(*document); line; line = line->getNextInList())
            breaks += line->endsWithPageBreak() ? '1' : '0';
        // The breaks are at b, c and e, ahead of the headings c and d and of the table. The div
        // and the heading in it both ask for a break before d, but they share one.
        EXPECT_TRUE(breaks.starts_with("01101")) << breaks << each;
        // The total also rules out a further break in the main text from the heading within the
        // table.
        EXPECT_EQ(std::ranges::count(breaks, '1'), 3) << breaks << each;
    }
}

TEST_F(WebPageSave, ALinkIsUnderlinedWhereItWas) {
    const std::string page = Written("<a href=x>a</a> <a href=y style='text-decoration:none'>b</a>");
    // Underlining is what a link has by itself, so nothing is written for a. For b its absence has
    // to be stated, or the next reading would underline it.
    EXPECT_THAT(page, HasSubstr("<a href=\"x\"><font"));
    EXPECT_THAT(page, HasSubstr("<a href=\"y\" style=\"text-decoration:none\"><font"));
    EXPECT_EQ(Written(page), page);
}

TEST_F(WebPageSave, RoomInAndAroundParagraphsStaysFromSaveToSave) {
    // Mixes units and nests margins, paddings, a definition list and tables, so that rounding or
    // moving room from one property to another shows in the second save.
    const std::string once = Written(
        "<style>.x{border:1px solid;padding:6pt 9pt}</style>a<div class=x><p "
        "style='letter-spacing:.1em;margin:6pt "
        "30pt'>b<p>c<dl><dt>f<dd>g</dl></div><p style='background:#fee;padding:3pt'>d<p>e<table "
        "style='margin:9pt "
        "0'><td>f</table><table><td>g</table>");
    // A tenth of the text's size of 12 points.
    EXPECT_THAT(once, HasSubstr("letter-spacing:1.2pt"));
    EXPECT_THAT(once, HasSubstr("padding-left:9pt"));
    EXPECT_EQ(Written(once), once);
}

// Word processors need a paragraph after each table, which they don't show.
TEST_F(WebPageSave, TablesFromWordProcessorsStayTogether) {
    // Holds a table in a cell and two tables in a row, the places where a word processor inserts
    // paragraphs of its own.
    const auto page = ReadWebPage(
        "<p>a</p><table border=1><td>b<table border=1><td>c</table></table><table "
        "border=1><td>d</table><p>e");
    finishLoading(*page);
    // The way is page, office file, page, so the filler paragraphs are created by one writer and
    // have to be recognised by the other.
    SaveAsDispatch(*page, folder + "/page.docx");
    const auto docx = DocumentOpenByType(folder + "/page.docx", DocumentType::docx, "");
    finishLoading(*docx);
    const auto saved = ReadWebPage(buildHtmlFromDocument(*docx, {}));
    finishLoading(*saved);
    // The last baseline sums up the height of the whole text. 60 units are four pixels, enough for
    // rounding, while one more line of ordinary text would push it down much further.
    EXPECT_NEAR(getLastLine(*saved)->m_nBaseline, getLastLine(*page)->m_nBaseline, 60);
}

// No cell of the first row shows the width of a single column, so the widths have to come from the
// rows below it.
TEST_F(WebPageSave, ColumnsKeepTheirWidthsWhereEachCellSpansSeveral) {
    for (const std::string word :
         {"short", "wwwwwwwwwwwwwwwwwwwwwwwwwwwwww"}) {  // and one that needs more room
        // The last row has no height and exists to name the four columns: 50, 350, 100 and 100
        // pixels, 600 together. The spans above fit them, with 50 and 350 making 400 and with 350
        // and 100 making 450.
        std::string page = "<table width=600><tr><td colspan=2 width=400>a<td colspan=2 width=200>" + word +
                           "<tr><td width=50>b<td colspan=2 width=450>c c c c<td width=100>d"
                           "<tr height=0><td width=50><td width=350><td width=100><td width=100></table>";
        std::vector<std::vector<int32_t>> edges;
        // The first list of edges is from the source and the fourth from a page saved three times,
        // so small shifts would add up and be seen.
        for (int save = 0; save < 4; ++save) {
            const auto document = ReadWebPage(page);
            std::vector<int32_t>& found = edges.emplace_back();
            for (const CFrame* cell : document->m_Frames.getFirst()->getTable()->getCellFrames())
                found.push_back(cell->m_rcFrame.right);
            page = buildHtmlFromDocument(*document, {});
        }
        constexpr int32_t kPixel = 15;
        for (size_t cell = 0; cell < edges[0].size(); ++cell)
            EXPECT_NEAR(edges[0][cell], edges[3][cell], kPixel) << word;
        if (word == "short") {
            // Right edges in the order of the cells: 400 and 600 pixels in the first row, then 50,
            // 500 and 600, each times 15. The long word widens its column, so these numbers hold
            // for the short one alone.
            EXPECT_EQ(edges[0], (std::vector<int32_t>{6000, 9000, 750, 7500, 9000}));
        }
    }
}

// The table has no width of its own and is as wide as its text. If that width were written a
// little too small, the last word would wrap, so texts of several lengths are tried.
TEST_F(WebPageSave, TextThatJustFitsIntoItsTableStillDoes) {
    for (const std::string text : {"to go", "to go on", "to go on with", "to go on with it"}) {
        const std::string page = "<table cellspacing=0><td>" + text + "</table>";
        const auto widthOf = [](const CWpDocument& document) {
            return document.m_Frames.getFirst()->getWidth();
        };
        EXPECT_EQ(widthOf(*ReadWebPage(Written(page))), widthOf(*ReadWebPage(page))) << text;
    }
}

TEST_F(WebPageSave, ABoxGoesStraightAroundWhatIsIndentedInIt) {
    for (const std::string box :
         {"border:1px solid;padding:9pt", "background:#eee", "border-left:1px solid"}) {
        // The middle paragraph is indented by 60 points, that is 1200 units, within a box that a,
        // b and c share.
        const auto document =
            ReadWebPage(Written("<div style='" + box + "'>a<p style='margin:0 0 0 60pt'>b</p>c</div>"));
        for (const CLine* line = getFirstLine(*document); line; line = line->getNextInList()) {
            const CParaAttr& paragraph = document->m_ParaAttrPool.get(line->m_nParaAttr);
            // If indent and border space are equal, the border stands at the edge of the column
            // and the difference in indent is inside the box. With a smaller border space, the
            // left side would have a step at b.
            EXPECT_EQ(paragraph.leftIndent, paragraph.borderSpaceLeft) << box;
        }
    }
}

TEST_F(WebPageSave, ListsWithinListsStayInTheBoxAroundThem) {
    const auto document = ReadWebPage(
        Written("<div style='border:1px solid;padding:9pt'><ol><li>a<ol><li>b<li>c</ol><li>d</ol></div>"));
    // The inner list counts from 1 by itself, and the outer one goes on with 2 behind it.
    EXPECT_EQ(OutlineOf(*document), "1.\ta|1.\tb|2.\tc|2.\td|");
    const CLine* first = getFirstLine(*document);
    for (const CLine* line = first; line; line = line->getNextInList())
        EXPECT_EQ(document->m_ParaAttrPool.get(line->m_nParaAttr).border(),
                  document->m_ParaAttrPool.get(first->m_nParaAttr).border());
}

// For a text from right to left, no alignment and an explicit left are different things, and the
// table around the paragraph sets a direction too.
TEST_F(WebPageSave, ParagraphsKeepTheirDirectionAndAlignment) {
    for (const std::string paragraph :
         {"<p dir=rtl>a", "<p dir=rtl align=left>a", "<p dir=ltr align=left>a"}) {
        for (const std::string& page : {paragraph, "<table dir=rtl><td>" + paragraph + "</table>"}) {
            const auto looksOf = [](CWpDocument& document) {
                const CFrame* table = document.m_Frames.getFirst();
                // With a table, the main text holds just its paragraph, so the paragraph to look
                // at is the first one in the first cell.
                const CLine* line = table ? table->getTable()->getFirstCell()->getFrame()->getFirstLine()
                                          : getFirstLine(document);
                const CParaAttr& attr = document.m_ParaAttrPool.get(line->m_nParaAttr);
                return std::pair(attr.rightToLeft, attr.align);
            };
            // The reference is what the reader makes of the source, so the test doesn't fix the
            // values themselves.
            EXPECT_EQ(looksOf(*ReadWebPage(Written(page))), looksOf(*ReadWebPage(page))) << page;
        }
    }
}

TEST_F(WebPageSave, LinesBesideQuotationsAreAsLongAsTheirTexts) {
    const std::string page = Written(
        "<blockquote style='border-left:2px solid blue'>a<blockquote style='border-left:2px solid red'>b");
    // Room above as padding would belong to the inside of the quotation and make its side line
    // longer than the text.
    EXPECT_THAT(page, Not(HasSubstr("padding-top")));
}

TEST_F(WebPageSave, TextKeepsItsDistanceFromWhatFloatsBesideIt) {
    for (const std::string object :
         {"<table align=right style='width:90px;margin:0 0 9px 30px'><td>a</table>",
          "<img src=x align=left style='margin:0 30px 9px 0'>", "<img src=x align=left hspace=9>"}) {
        // The frame keeps the distance to the text on its four sides, whether it came from margins
        // or from hspace.
        const auto roomOf = [](const CWpDocument& document) {
            return document.m_Frames.getFirst()->m_rcWrapDist;
        };
        EXPECT_EQ(roomOf(*ReadWebPage(Written(object + "text"))), roomOf(*ReadWebPage(object + "text")))
            << object;
    }
}

// The bullet is code 183, which is B7 in hexadecimal. An office file names it as f0b7, the range
// that symbol fonts use for their signs, together with the font's name.
TEST_F(WebPageSave, ProgramsWithoutTheSymbolFontFindTheBulletsOfAMail) {
    SaveAsDispatch(*ReadWebPage("<font face=Symbol>&#183; </font>item"), folder + "/page.docx");
    const std::string find = "unzip -p " + folder + "/page.docx word/document.xml | grep -q ";
    // The shell returns the status of grep, the last program of the pipe, which is 0 if the
    // element was found. The test needs unzip on the machine.
    EXPECT_EQ(std::system((find + "'<w:sym w:font=\"Symbol\" w:char=\"f0b7\" */>'").c_str()), 0);
}

// The spaces of a page add up.
TEST_F(WebPageSave, WordProcessorsGetTheSameGapBetweenParagraphs) {
    const auto list = ReadWebPage("<ul><li>a<li>b</ul><p>c");
    finishLoading(*list);
    CLine& lastItem = *getFirstLine(*list)->getNextLine();
    // The last sign of a line is its end, so the count less one puts the caret behind the b.
    editTextAt(*list, {&lastItem, lastItem.getCharCount() - 1});
    // Splits the last item, so a new one comes between b and the paragraph c. The gap that b had
    // as the end of the list must not stay between the two items.
    ASSERT_TRUE(typeChar(*list, u'\n') && insertText(*list, u"new"));

    for (const auto& [name, type] :
         {std::pair("/page.docx", DocumentType::docx), {"/page.doc", DocumentType::doc}}) {
        SaveAsDispatch(*list, folder + name);
        const auto savedList = DocumentOpenByType(folder + name, type, "");
        finishLoading(*savedList);
        const CLine& before = *getFirstLine(*savedList)->getNextLine();
        // The room below one paragraph and what the next adds to it make the visible gap together,
        // so their sum is tested and not a single value. Items of one list have none.
        EXPECT_EQ(getSpaceBelow(*savedList, before) + getAddedSpace(*savedList, *before.getNextLine()), 0)
            << name;

        SaveAsDispatch(*ReadWebPage("<p>a<p>b"), folder + name);
        const auto saved = DocumentOpenByType(folder + name, type, "");
        finishLoading(*saved);
        const CLine& second = *getLastLine(*saved);
        // 270 units are 18 pixels, the same gap that the page written from the office file names
        // as margin-top in the next check.
        EXPECT_EQ(getSpaceBelow(*saved, *second.getPrevLine()) + getAddedSpace(*saved, second), 270) << name;
        EXPECT_THAT(buildHtmlFromDocument(*saved, {}), HasSubstr("line-height:1.2;margin-top:18;")) << name;
    }
}

TEST_F(WebPageSave, WhatFloatsAtASideStaysThereUntilItIsMoved) {
    const std::string page = folder + "/page.html", docx = folder + "/page.docx";
    // Table and picture both float right, so the second has to line up beside the first.
    std::ofstream(page) << "<table style='float:right;width:90px'><td>a</table><img src=x align=right>text";
    // A floating frame must touch the right end of the column or the left side of the frame looked
    // at before it. As beside begins with -1, the first one has to be at the end of the column.
    // Frames without an anchor line don't float and are skipped.
    const auto expectAtRight = [](const CWpDocument& document) {
        int32_t beside = -1;
        for (const CFrame& frame : document.m_Frames) {
            if (!frame.m_pAnchorLine) continue;
            const int32_t end = frame.m_pAnchorLine->getFrame()->m_rcFrame.right;
            EXPECT_TRUE(frame.m_rcFrame.right == end || frame.m_rcFrame.right == beside);
            beside = frame.m_rcFrame.left;
        }
    };
    const auto document = DocumentOpenByType(page, DocumentType::html, "");
    finishLoading(*document);
    expectAtRight(*document);
    // The file is written before the picture is moved, so the copy read at the end must still have
    // both at the side.
    SaveAsDispatch(*document, docx);
    CFrame& moved = *document->m_Frames.getLast();
    const VxRect place(1000, moved.m_rcFrame.top, 1000 + moved.getWidth(), moved.m_rcFrame.bottom);
    moved.setRect(place);
    // Takes the new rectangle over into the offsets from the anchor. The next check computes the
    // place from the anchor again and must find 1000, not the side of the column.
    updateAnchorOffsets(moved);
    EXPECT_EQ(computeAnchoredFrameRect(moved, *moved.m_pAnchorLine).left, place.left);

    const auto saved = DocumentOpenByType(docx, DocumentType::docx, "");
    finishLoading(*saved);
    expectAtRight(*saved);
}

// Each file is made from the one before it: page, docx, doc and docx again, so a shift in one
// format is carried into the next.
TEST_F(WebPageSave, PicturesThatFloatSideBySideDoSoInOfficeFiles) {
    const std::string page = folder + "/page.html";
    std::ofstream(page)
        << "<img src=x align=left width=90 height=60><img src=y align=left width=90 height=60>a";
    std::string last = page;
    for (const char* next : {"/page.docx", "/page.doc", "/again.docx"}) {
        const auto document = DocumentOpenByType(last, ClassifyDocumentPath(last), "");
        document->m_bModified = true;
        // The argument also sets last to the new path, which is then read back and is the source
        // of the next round.
        SaveAsDispatch(*document, last = folder + next);
        const auto saved = DocumentOpenByType(last, ClassifyDocumentPath(last), "");
        finishLoading(*saved);
        std::vector<VxRect> places;
        for (const CFrame& frame : saved->m_Frames)
            if (frame.m_pAnchorLine) places.push_back(frame.m_rcFrame);
        ASSERT_EQ(places.size(), 2u) << next;
        EXPECT_EQ(places[0].top, places[1].top) << next;
        // The order of the frames isn't fixed, so the smaller right edge is compared with the
        // larger left one. Pictures that touch are fine, pictures that overlap are not.
        EXPECT_LE(std::min(places[0].right, places[1].right), std::max(places[0].left, places[1].left))
            << next;
    }
}

TEST_F(WebPageSave, FormatsHaveTheirUsualNames) {
    // Pairs of a page and a piece that its saved form must have. Some are converted: 2px become
    // 1.5pt, and the path of 8 units in a shape of 8 pixels becomes 120 at 15 units a pixel. The
    // second quarter of an ellipse is drawn from its other end, hence qy for qx. A font's name
    // loses its semicolon and colon, so that it can't begin another property.
    const std::pair<std::string, std::string> cases[] = {
        {"<u><s><font color=red>a", "color:red"},
        {"<input type=checkbox checked>", "<input type=\"checkbox\" checked="},
        {"<v:shape path='m21600,0qx0,21600e' style='width:9;height:9'/>", "m21600,0qx0,21600e"},
        {"<v:shape path='m0,21600qx21600,0e' style='width:9;height:9'/>", "m21600,0qy0,21600e"},
        {"<v:shape path='ar0,0,8,8,8,4,4,0xe' style='width:8;height:8'/>", "ar0,0,120,120,120,60,60,0l"},
        {"<u><s>a", "text-decoration:underline line-through"},
        {"a<sup>2</sup>", "\"><sup>2</sup></font>"},
        {"<p style='font-size:10.5pt'>a", "font-size:10.5pt"},
        {"<p style='letter-spacing:2px'>a", "letter-spacing:1.5pt"},
        {"<p style='line-height:1.15'>a", "<p style=\"line-height:1.15;"},
        {"<p align=center style='line-height:1.5'>a", "<p align=\"center\" style=\"line-height:1.5;"},
        {"<a href='http://x/?a&amp;b=\"'>a</a>", "<a href=\"http://x/?a&amp;b=&quot;\">"},
        {"<a href=http://x/ target=main>a</a>", "<a href=\"http://x/\" target=\"main\">"},
        {"<div style='position:absolute;left:9px;z-index:-1'>a</div>", "z-index:-"},
        {"<a href=#>a</a>", "<a name=\"_top\"></a>"},
        {"<a name=here></a>a", "<a name=\"here\"></a>"},
        {"<font face='x;color:red'>a", "font-family:xcolorred;"},
        {"<font face=Calibri>a", "font-family:Calibri,sans-serif;"},
        {"<table border=1><td bgcolor=#123456>a</table>", "bgcolor=\"#123456\""},
        {"5 <font face=Symbol>m</font>g", ">&mu;<"},
    };
    for (const auto& [page, wanted] : cases) EXPECT_THAT(Written(page), HasSubstr(wanted));
}

// The registered sign and the multiplication sign have the codes of other signs in the font.
TEST_F(WebPageSave, SignsOfASymbolFontStayTheSameWhenAPageIsSavedAgain) {
    // In the Symbol font, 210 is the registered sign and 180 the multiplication sign, while in
    // ordinary text these signs have the codes 174 and 215. If the saved page still named the font
    // around them, the second reading would turn them into other signs.
    const std::string page = Written("<font face=Symbol>&#210; 2&#180;3</font>");
    EXPECT_THAT(page, HasSubstr("&reg; 2&times;3"));
    EXPECT_THAT(Written(page), HasSubstr("&reg; 2&times;3"));
}

TEST_F(WebPageSave, WhatLiesAroundTheTextOfPagesIsKept) {
    // Both sections refer to the same header and footer; the second one also has a header for its
    // first page.
    const std::string furniture = "<w:headerReference r:id='header1'/><w:footerReference r:id='footer1'/>";
    // BuildDocx gets the parts by name, and the relation ids in the markup are these names. The
    // hyperlink entries are addresses and not parts of text.
    const auto document = OpenDocx(BuildDocx(
        {{"document",
          P("one", "<w:sectPr>" + furniture + "</w:sectPr>") +
              P("<w:commentRangeStart w:id='1'/>" + R("two ") + "<w:hyperlink r:id='hyperlink'>" + R("link") +
                "</w:hyperlink><w:commentRangeEnd w:id='1'/>" + "<w:r><w:commentReference w:id='1'/></w:r>") +
              P("<w:hyperlink r:id='hyperlink2'>" + R("file") + "</w:hyperlink>") + "<w:sectPr>" + furniture +
              "<w:headerReference w:type='first' r:id='header2'/><w:titlePg/></w:sectPr>"},
         {"header1", P("head")},
         {"header2", P("title")},
         {"footer1", P(R("foot") + "<w:fldSimple w:instr='PAGE'/>")},
         {"comments", "<w:comment w:id='1'>" + P("remark") + "</w:comment>"},
         {"hyperlink", "http://x/"},
         {"hyperlink2", "other.doc"}}));
    finishLoading(*document);
    const std::string written = buildHtmlFromDocument(
        *document, [](const ExportedPicture&, const std::string& name) { return name; });
    EXPECT_THAT(written, HasSubstr("title=\"remark\""));
    // The link follows the end of the commented text at once. It is inside the range of the
    // comment in the office file, but must still be a link of its own.
    EXPECT_THAT(written, HasSubstr("</font><a href=\"http://x/\""));
    EXPECT_THAT(written, HasSubstr("<a href=\"other.doc\""));
    // Headers come first and the footer last, and what both sections share appears once. The 1
    // behind foot is the result of the PAGE field.
    EXPECT_EQ(OutlineOf(*ReadWebPage(written)), "head|title|one|two link|file|foot1|");
}

TEST_F(WebPageSave, ADrawingKeepsItsFormAndLooks) {
    const auto document = ReadWebPage(Written(
        "<v:shapetype id=t o:spt=13></v:shapetype><v:shape type=#t adj=9000 alt='A sketch' fillcolor=red "
        "strokecolor=blue "
        "style='position:absolute;width:90;height:40'><v:stroke opacity=.5 dashstyle=dash startarrow=block "
        "endarrow=oval "
        "endarrowwidth=wide endarrowlength=short /><v:fill opacity=40% type=gradient angle=-45 focus=100% "
        "color2=lime /><v:shadow on=t color=gray opacity=16384f offset='6pt,3pt' /></v:shape>a"));
    ASSERT_EQ(document->m_Frames.getCount(), 1);
    const CFrame& frame = *document->m_Frames.getFirst();
    const CPresetShape& shape = *frame.m_pShapeAttr;
    EXPECT_EQ(frame.m_strTag, RefString(u"A sketch"));
    // The shape type gives the kind 13, and 90 by 40 pixels are 1350 by 600 units.
    EXPECT_EQ(std::tuple(shape.m_nKind, shape.m_AdjustValues[0], frame.getWidth(), frame.getHeight()),
              std::tuple(13, std::optional(9000), 1350, 600));
    // Colours have red in the low byte, so red is 0x0000FF, while lime is the same in either
    // order.
    EXPECT_EQ(std::tuple(shape.m_Fill.color, shape.m_Fill.backColor, shape.m_Fill.gradientStyle),
              std::tuple(0x0000FFu, 0x00FF00u, 10));
    EXPECT_EQ(std::tuple(shape.m_Stroke.color, int{shape.m_Stroke.style}),
              std::tuple(0xFF0000u, int{kPenDash}));
    // The start names no size for its arrowhead and gets 5; the end asks for a wide and short one
    // and gets 7.
    EXPECT_EQ(shape.m_Stroke.start, Arrowhead(ArrowheadType::triangle, 5));
    EXPECT_EQ(shape.m_Stroke.end, Arrowhead(ArrowheadType::oval, 7));
    ASSERT_TRUE(shape.hasShadow());
    // The offsets of 6 and 3 points are 120 and 60 units, at 20 units a point.
    EXPECT_EQ(std::tuple(shape.m_Shadow->color, shape.m_Shadow->offset),
              std::tuple(0x808080u, VxPoint(120, 60)));
    // Opacity is kept from 0 to 255, and the page has three notations for it: 40% gives 102, .5
    // gives 127.5 and so 128, and 16384f counts in parts of 65536, a quarter, which gives 63.75
    // and so 64.
    EXPECT_EQ(std::tuple(shape.m_Fill.opacity, shape.m_Stroke.opacity, shape.m_Shadow->opacity),
              std::tuple(102, 128, 64));
}

TEST_F(WebPageSave, ShapesOfOfficeFilesKeepTheirProportions) {
    // Each shape has an adjustment away from zero, since office files and drawings in web pages
    // measure it on different scales. An unconverted value would give other proportions.
    for (const auto& [name, adjust] :
         {std::pair("roundRect", 40000), {"homePlate", 20000}, {"smileyFace", -4653}, {"snip1Rect", 40000}}) {
        const auto document = ReadDocx(
            {{"document",
              P("<w:r><w:drawing><wp:anchor><wp:extent cx='1270000' cy='635000'/><wp:wrapNone/><a:graphic>"
                "<a:graphicData><wps:wsp><wps:spPr><a:prstGeom prst='" +
                std::string(name) + "'><a:avLst><a:gd name='adj' fmla='val " + std::to_string(adjust) +
                "'/></a:avLst></a:prstGeom></wps:spPr></wps:wsp></a:graphicData></a:graphic></wp:anchor>"
                "</w:drawing></w:r>")}});
        const auto saved = ReadWebPage(buildHtmlFromDocument(
            *document, [](const ExportedPicture&, const std::string& picture) { return picture; }));
        const auto outlineIn = [](const CWpDocument& in) {
            const CFrame& frame = *in.m_Frames.getFirst();
            // Both outlines are drawn into the same box, twice as wide as high like the shape in
            // the file, so just the form is compared and not size or place.
            return frame.m_pShapeAttr->toShapeItem({0, 0, 2000, 1000}).geometry.outline();
        };
        ASSERT_EQ(saved->m_Frames.getCount(), 1) << name;
        // Allows a difference of 20 in a box of 2000 by 1000, which is room for the rounding of
        // the adjustment.
        EXPECT_TRUE(outlineIn(*saved).looksLike(outlineIn(*document), 20)) << name;
    }
}

TEST_F(WebPageSave, APlainFillStaysTranslucent) {
    const auto document =
        ReadWebPage(Written("<v:rect style='width:90;height:40' fillcolor=red>"
                            "<v:fill opacity=26214f /></v:rect>"));
    ASSERT_EQ(document->m_Frames.getCount(), 1);
    // 26214 of 65536 is an opacity of 40 percent, which is a transparency of 60.
    EXPECT_EQ(document->m_Frames.getFirst()->getTransparency(), 60);
}

TEST_F(WebPageSave, APictureOrTextureStaysBehindTheTextOfItsShape) {
    // The two fills differ in how the picture covers the shape: tile repeats it, frame stretches
    // it once.
    for (const bool isTexture : {true, false}) {
        const std::string fill = isTexture ? "tile" : "frame";
        const auto document = ReadWithPicture("<v:oval style='width:90;height:40'><v:fill type=" + fill +
                                              " src='cid:dot' /><v:textbox>text</v:textbox></v:oval>");
        ASSERT_EQ(document->m_Frames.getCount(), 1);
        CPictureFrame* shape = AsPictureFrame(document->m_Frames.getFirst());
        ASSERT_TRUE(shape && shape->getPictureData());
        // The tiles are set for a texture alone, and the writer has to choose the type of the fill
        // accordingly.
        EXPECT_EQ(shape->m_Tiles.has_value(), isTexture);
        // The picture is the background of the shape and so isn't a # in the text, and the words
        // stay inside the box.
        EXPECT_EQ(OutlineOf(*document), "[text|]|");
        const std::string written = buildHtmlFromDocument(
            *document, [](const ExportedPicture&, const std::string& name) { return name; });
        EXPECT_THAT(written, HasSubstr("<v:fill type=\"" + fill + "\" src=\"image_1"));
    }
}

TEST_F(WebPageSave, WhatIsTurnedOrMirroredStaysSo) {
    // Four ways to the same look: a shape, a shape with text, a picture turned by CSS, and a
    // picture in a shape.
    for (const char* page : {
             "<v:rect style='width:90;height:40;rotation:-30;flip:x'></v:rect>",
             "<v:rect style='width:90;height:40;rotation:-30;flip:x'><v:textbox>text</v:textbox></v:rect>",
             "<img src=x width=90 height=40 style='transform:rotate(30deg) scaleX(-1)'>",
             "<v:shape style='width:90;height:40;rotation:-30;flip:x'><v:imagedata src=x /></v:shape>",
         }) {
        const auto document = ReadWebPage(Written(page));
        ASSERT_EQ(document->m_Frames.getCount(), 1) << page;
        const CFrame& frame = *document->m_Frames.getFirst();
        // Mirroring and then turning by 30 degrees looks the same as turning by 330 and then
        // mirroring. CSS applies the rightmost function first, which is why the picture with 30
        // gives the same values as the shapes with -30.
        EXPECT_EQ(std::tuple(frame.getRotation(), frame.isFlippedHorizontal(), frame.isFlippedVertical()),
                  std::tuple(330, true, false))
            << page;
        // Width and height are those before the turn, so they must not grow to the box around the
        // turned object.
        EXPECT_EQ(VxPoint(frame.getWidth(), frame.getHeight()), VxPoint(1350, 600)) << page;
    }
}

// The picture for browsers shows the members as they are, and must not be turned once more.
TEST_F(WebPageSave, ATurnedGroupIsTurnedOnce) {
    const auto document = ReadWebPage(
        "<v:group style='width:90;height:40' coordsize='90,40'><v:rect style='width:90;height:40;rotation:30;"
        "valign:1'><v:textbox>text</v:textbox></v:rect></v:group>");
    // The document's list holds the group alone; the rectangle is among the children of the group.
    ASSERT_EQ(document->m_Frames.getCount(), 1);
    CFrame& group = *document->m_Frames.getFirst();
    EXPECT_EQ(group.getChildren()->getFirst()->m_nTextAnchor, TextAnchor::middle);
    // The group is turned after the reading, so the rectangle inside keeps its own 30 degrees
    // besides.
    group.setRotation(30);
    const std::string written = buildHtmlFromDocument(
        *document, [](const ExportedPicture&, const std::string& name) { return name; });
    EXPECT_THAT(written, HasSubstr("<img"));
    // The picture is drawn with the turn in it. A transform on the img would apply it a second
    // time.
    EXPECT_THAT(written, Not(HasSubstr("transform:")));
}

TEST_F(WebPageSave, ABoxKeepsItsSizeWhateverItsTextNeeds) {
    const std::string place =
        "style='position:absolute;left:9px;top:9px;width:90px;height:40px;padding:2px 4px'>";
    // Two shapes with text, a layer with little text, and a layer whose four paragraphs need more
    // than the 40 pixels of its height.
    for (const std::string& page :
         {"<v:oval " + place + "<v:textbox>a</v:textbox></v:oval>b",
          "<v:roundrect " + place + "<v:textbox inset='1pt'>a</v:textbox></v:roundrect>b",
          "<div " + place + "a</div>b", "<div " + place + "a<p>a<p>a<p>a</div>b"}) {
        const auto document = ReadWebPage(Written(page));
        finishLoading(*document);
        ASSERT_EQ(document->m_Frames.getCount(), 1) << page;
        const CFrame& frame = *document->m_Frames.getFirst();
        EXPECT_EQ(VxPoint(frame.getWidth(), frame.getHeight()), VxPoint(1350, 600)) << page;
        // Lines without room in the box must still be laid out, or their text would be left
        // without a place.
        EXPECT_TRUE(frame.getLastLine()->isPlaced()) << page;
        const bool isLayer = page.starts_with("<div");
        // The padding of 2 and 4 pixels, 30 and 60 units, becomes the inset of a layer. Shapes
        // take theirs from the textbox, so for them the padding must not show up here.
        EXPECT_EQ(frame.m_rcTextInset == (FrameInsets{60, 30, 60, 30}), isLayer) << page;
    }
}

TEST_F(WebPageSave, AnObjectKeepsTheSizeThatTheUserGaveIt) {
    for (const std::string page : {"<embed src=x width=20 height=20>", "<object data=x></object>"}) {
        const auto document = ReadWebPage(page);
        // 600 by 450 units are 40 by 30 pixels, unlike both the 20 by 20 of the embed and the
        // object without a size.
        document->m_Frames.getFirst()->setRect({0, 0, 600, 450});
        const auto saved = ReadWebPage(
            buildHtmlFromDocument(*document, [](const ExportedPicture&, const std::string&) { return ""; }));
        const CFrame& object = *saved->m_Frames.getFirst();
        EXPECT_EQ(VxPoint(object.getWidth(), object.getHeight()), VxPoint(600, 450)) << page;
    }
    // Where the size wasn't changed by hand, a percentage is written as it was and not as the
    // pixels it came to.
    EXPECT_THAT(Written("<object data=x width='50%'></object>"), HasSubstr("width=\"50%\""));
}

// Reading for a narrow column shrinks what is shown. A save must not put the shrunken size into
// the page, or the photo would stay small on a large screen as well.
TEST_F(WebPageSave, APhotoInALayerKeepsItsSizeWhereAPhoneHasNoRoomForIt) {
    const std::string layer =
        "<div id=\"Layer1\" style=\"position:absolute;margin-left:0;margin-top:20;width:";
    // Pairs of the width of the layer and the limit for the photo. In the third, the layer has
    // room for 567 but the photo stops at 400, and 400 is what the saved page has to name.
    for (const auto& [width, photo] : {std::pair("567", "567"), {"300", "300"}, {"567", "400"}}) {
        const auto document = ReadWebPage(
            layer + width + ";height:378\"><p><img src=x width=567 height=378 style='max-width:" + photo +
                "px'></div>",
            3000);
        // The page was read with a width of 3000 units, which is 200 pixels, so the layer can't be
        // shown at any of the widths above.
        EXPECT_LE(document->m_Frames.getFirst()->getWidth(), 3000);
        const std::string saved = buildHtmlFromDocument(*document, {});
        EXPECT_THAT(saved, HasSubstr("width:" + std::string(photo) + ";")) << width;
        EXPECT_THAT(saved, HasSubstr("width=\"" + std::string(photo) + "\"")) << width;
    }
}

TEST_F(WebPageSave, ABoxStandsAtItsPlaceWhateverTextIsBeforeIt) {
    const std::string box = "<div style='position:absolute;left:40px;top:90px;width:90px'>box</div>";
    for (std::string page : {box + "text", "<ul><li>item" + box + "</ul>", "<ol>" + box + "<li>a</ol>"}) {
        for (int save = 0; save < 2; ++save) {
            const auto document = ReadWebPage(page);
            finishLoading(*document);
            // The last frame is the one of the main text, so its left edge is where the column
            // begins.
            const int32_t column = findLastFrame(*document)->m_rcFrame.left;
            // 40 pixels are 600 units, measured from the column. Before or inside a list item, the
            // indent of the item must not be added, neither in the source nor after a save.
            EXPECT_EQ(document->m_Frames.getFirst()->m_rcFrame.left, column + 600) << page;
            page = buildHtmlFromDocument(*document, {});
        }
    }
}

TEST_F(WebPageSave, ABoxInACellStaysBelowWhatIsAboveIt) {
    const std::string box = "<div style='position:absolute;left:0;margin-top:8px;width:30px'>box</div>";
    // The box comes before the text, behind it in the same paragraph, and between two paragraphs.
    for (const std::string& cell : {box + "text", "text" + box, "<p>above</p>" + box + "<p>text</p>"}) {
        std::string page = "<table><tr><td>" + cell + "</table>";
        for (int save = 0; save < 2; ++save) {
            const auto document = ReadWebPage(page);
            finishLoading(*document);
            // The margin of 8 pixels is 120 units. It must stay the same in the second round,
            // where the place comes from the written page.
            EXPECT_EQ(document->m_Frames.getFirst()->m_nPosY, 120) << page;
            page = buildHtmlFromDocument(*document, {});
        }
    }
}

// The text in lines beside a box stays readable in a browser, too.
TEST_F(WebPageSave, ABoxStaysBesideItsText) {
    // The style is left open, as the loop adds the side, the outer margin and the closing quote.
    const std::string layer = "<div style='position:relative;width:90px;height:40px;margin-top:9px;";
    for (const std::string style : {"float:left;margin-left:30px", "float:right;left:0;margin-right:30px"}) {
        const auto first = ReadWebPage("<p>a" + layer + style + "'>box</div><p>text");
        finishLoading(*first);
        const std::string page = buildHtmlFromDocument(*first, {});
        // Takes four letters behind the colon: left, or righ as the beginning of right, which is
        // enough to tell the sides apart.
        EXPECT_THAT(page, HasSubstr("float:" + style.substr(6, 4)));
        const auto second = ReadWebPage(page);
        ASSERT_EQ(second->m_Frames.getCount(), 1) << page;
        const CFrame& frame = *second->m_Frames.getFirst();
        EXPECT_EQ(frame.m_nWrapMode, WrapMode::square) << page;
        EXPECT_EQ(frame.m_nPosX, first->m_Frames.getFirst()->m_nPosX) << page;
        // The margin of 9 pixels above the box.
        EXPECT_EQ(frame.m_nPosY, 135) << page;
    }
}

// As a pen does over the text of a note.
TEST_F(WebPageSave, WhatIsDrawnOverThePageStaysWithTheTextThere) {
    const auto first = ReadWebPage("<p>a<p>b<p>c");
    finishLoading(*first);
    const CLine& line = *getFirstLine(*first)->getNextLine();
    // Converts a point in the frame of the text, 900 from its left and 30 below the top of line b,
    // into one of the page, as strokes are placed by the page.
    const VxPoint place = line.getFrame()->pointToPage({900, line.getTop() + 30});
    const VxPoint stroke[] = {place, {place.x + 600, place.y + 300}};
    // Puts the stroke on the page and not into a paragraph, so the writer has to find the line
    // that it belongs to.
    insertFrame(*first, *line.getPage(), createCurveFrame(stroke, CurveForm::polyline, {}));
    const std::string page =
        buildHtmlFromDocument(*first, [](const ExportedPicture&, const std::string& name) { return name; });
    const auto second = ReadWebPage(page);
    // The # stands in the paragraph of b, so the drawing moves along with that text.
    EXPECT_EQ(OutlineOf(*second), "a|#b|c|") << page;
    EXPECT_EQ(second->m_Frames.getFirst()->m_nPosX, 900) << page;
}

// So are the pages of a note that was made from a PDF.
TEST_F(WebPageSave, WhatIsDrawnOnAPageThatIsAPictureStaysOnThat) {
    const auto first = OpenDocx(BuildDocx({{"document", P("one")}}));
    finishLoading(*first);
    first->m_nTypeCode = DocumentType::note;  // where drawings have no place in the text
    CPage& sheet = *getFirstLine(*first)->getPage();
    sheet.m_pBackground = XwpCreatePictureFrame(
        *first, first->m_ImagePool->addImage(LoadPictureFile(KX_TEST_DATA "/image/color.jpg")));
    const VxPoint stroke[] = {{3000, 6000}, {3600, 6300}};
    insertFrame(*first, sheet, createCurveFrame(stroke, CurveForm::polyline, {}));
    // The stroke keeps its place on the page while the picture gets another size, so the distances
    // between them are the same in both rounds.
    for (const int32_t side : {6000, 20000}) {  // the larger one has no room on the screen
        sheet.m_pBackground->setRect({1000, 3000, 1000 + side, 3000 + side});
        const std::string page = buildHtmlFromDocument(
            *first, [](const ExportedPicture&, const std::string& name) { return name; });
        const auto second = ReadWebPage(page);
        finishLoading(*second);
        // Finds the first frame that is a picture or, with false, the first one that isn't. The
        // page has one of each: the former background and the stroke.
        const auto find = [&](bool isPicture) {
            return std::ranges::find(second->m_Frames, isPicture, &CFrame::m_bPictureFrame)->m_rcFrame;
        };
        EXPECT_NEAR(find(true).width(), side, 15) << page;
        // The stroke begins at 3000,6000 and the picture at 1000,3000, so it is 2000 to the right
        // and 3000 down. For the large picture the distances mustn't shrink, as they would if it
        // were fitted to the screen.
        EXPECT_NEAR(find(false).left - find(true).left, 2000, 50) << page;
        EXPECT_NEAR(find(false).top - find(true).top, 3000, 50) << page;
    }
}

TEST_F(WebPageSave, WhatIsDrawnInTheMarginsStaysBesideTheText) {
    const auto first = OpenDocx(BuildDocx(
        {{"document", P("one") + P("two") +
                          "<w:sectPr><w:pgSz w:w='12000' w:h='9000'/><w:pgMar w:left='1500' w:top='1500' "
                          "w:right='500' w:bottom='500'/></w:sectPr>"}}));
    finishLoading(*first);
    CPage& sheet = *getFirstLine(*first)->getPage();
    // The text begins at 1500,1500. The first stroke lies above it and the second to its left,
    // both outside the area of the text.
    const VxPoint above[] = {{3000, 600}, {3300, 900}}, beside[] = {{600, 1800}, {900, 2100}};
    // In the braces, the arrays turn into plain pointers and lose their size, which is why the
    // span is given its two points by hand.
    for (const auto& stroke : {above, beside})
        insertFrame(*first, sheet, createCurveFrame(std::span(stroke, 2), CurveForm::polyline, {}));
    const auto placesIn = [](CWpDocument& document) {
        // Measures from the start and the baseline of the first line, because the margins of the
        // page aren't the same in both documents.
        const CLine& line = *getFirstLine(document);
        const VxPoint text = line.getFrame()->pointToPage(
            {document.m_ParaAttrPool.get(line.m_nParaAttr).leftIndent, line.m_nBaseline});
        std::vector<VxPoint> places;
        // Compares whole pixels, as the written page holds no finer places than that.
        for (const CFrame& frame : document.m_Frames)
            places.emplace_back(TwipsToPixels(frame.m_rcFrame.left - text.x, 96, 100),
                                TwipsToPixels(frame.m_rcFrame.top - text.y, 96, 100));
        return places;
    };
    std::string page =
        buildHtmlFromDocument(*first, [](const ExportedPicture&, const std::string& name) { return name; });
    for (int save = 0; save < 2; ++save) {
        const auto document = ReadWebPage(page);
        finishLoading(*document);
        EXPECT_EQ(placesIn(*document), placesIn(*first));
        // A stroke left of the text needs room at that side; otherwise it would begin outside the
        // page and be cut off.
        for (const CFrame& frame : document->m_Frames) EXPECT_GE(frame.m_rcFrame.left, 0) << page;
        page = buildHtmlFromDocument(*document,
                                     [](const ExportedPicture&, const std::string& name) { return name; });
    }
}

TEST_F(WebPageSave, WhatFloatsInAHeaderStaysAtItsPlaceInTheText) {
    const auto first = OpenDocx(BuildDocx(
        {{"document", P("text") + "<w:sectPr><w:headerReference r:id='header1'/></w:sectPr>"},
         {"header1",
          P("<w:r><w:pict><v:rect style='position:absolute;margin-left:9pt;margin-top:3pt;width:60pt;"
            "height:30pt'/></w:pict></w:r>" +
            R("head"))}}));
    finishLoading(*first);
    const std::string page =
        buildHtmlFromDocument(*first, [](const ExportedPicture&, const std::string& name) { return name; });
    // 9 and 3 points are 12 and 4 pixels. The drawing is written with its offsets from the text of
    // the header, which becomes part of the page's text.
    EXPECT_THAT(page, HasSubstr("position:absolute;margin-left:12;margin-top:4;"));
}

TEST_F(WebPageSave, ABookmarkStaysWhereItIs) {
    // Each case has the page, its outline and the text of the line in which the bookmark has to
    // be. In the first it marks an empty paragraph; in the second it stands right before a table
    // and belongs to the first line of the innermost cell.
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {"a<p><a name=x></a>&nbsp;<p>b", "a||b|", ""},
        {"a<p><a name=x></a><table><td><table><td>c</table><td>d</table>b", "a|[[c|]|][d|]|b|", "c"},
    };
    for (const auto& [page, outline, place] : cases) {
        for (const std::string& each : {page, Written(page), Written(Written(page))}) {
            const auto document = ReadWebPage(each);
            EXPECT_EQ(OutlineOf(*document), outline) << each;
            finishLoading(*document);
            CRange range;
            // Fills the range from the marks in the text. It is asserted because the lines below
            // follow its start.
            ASSERT_TRUE(findMarkers(*document, (*document->m_BookmarkList->begin())->m_nId, range)) << each;
            std::string text;
            for (const CTextChar& cell : range.start.line->m_Chars)
                if (IsPlainTextCharacter(cell) && !IsLineEndChar(cell)) text += static_cast<char>(cell.code);
            EXPECT_EQ(text, place) << each;
        }
    }
    const auto document = ReadWebPage("<table><td>c</table>b");
    // Start and end are the same place in front of the table, so this bookmark marks a point and
    // no text.
    const CLocation table(getFirstLine(*document), 0);
    ASSERT_TRUE(
        insertMarkers(*document, document->m_BookmarkList->create(RefString(u"x")).m_nId, {table, table}));
    // Inside the paragraph of the table there is no text to hold the anchor, so it is written on
    // its own ahead of the table.
    EXPECT_THAT(buildHtmlFromDocument(*document, {}), HasSubstr("<a name=\"x\">\r\n</a>\r\n<table"));
}

// Browsers and word processors treat the room above the first paragraph of a page or cell in
// special ways, so it is easily lost.
TEST_F(WebPageSave, TheSpaceAboveTheFirstParagraphStays) {
    for (const std::string page :
         {"<p style='margin:20px 0'>a", "<table><td><p style='margin:20px 0'>a</table>"}) {
        const std::string once = Written(page);
        EXPECT_THAT(once, HasSubstr("margin-top:20;margin-bottom:20"));
        EXPECT_EQ(Written(once), once);
    }
}

TEST_F(WebPageSave, ATextEffectKeepsItsText) {
    const auto document = ReadWebPage(
        Written("<v:shapetype id=t o:spt=136></v:shapetype><v:shape type=#t fillcolor=red "
                "style='position:absolute;width:90;height:40'><v:textpath on=t string='a &amp; b' "
                "style='font-family:\"Arial\";font-size:20pt;font-weight:bold' /></v:shape>text"));
    ASSERT_EQ(document->m_Frames.getCount(), 1);
    const auto& path = document->m_Frames.getFirst()->m_pShapeAttr->m_TextPath;
    // The path is a reference into the document's shape, which is why the document is kept in a
    // variable and not read in passing.
    ASSERT_TRUE(path);
    // The entity is decoded and the quotes around the name of the font are gone. The size is in
    // whole points here, unlike that of ordinary text.
    EXPECT_EQ(std::tuple(Utf16ToUtf8(path->text), Utf16ToUtf8(path->fontName), path->fontSize, path->isBold),
              std::tuple("a & b", "Arial", 20, true));
}

TEST_F(WebPageSave, ATableKeepsItsPlaceInTheLine) {
    struct Place {
        ParaAlign align;
        int32_t indent;
    };
    // A table has its place through the alignment and indent of the paragraph that holds it. 40
    // pixels become 600 units and 9 become 135; two automatic margins centre it and one pushes it
    // to the other side. In a table from right to left, right is the start.
    const std::pair<const char*, Place> cases[] = {
        {"margin:0 0 0 40px", {ParaAlign::left, 600}},
        {"margin:0 auto", {ParaAlign::center, 0}},
        {"margin-left:auto;margin-right:0", {ParaAlign::right, 0}},
        {"margin:9px", {ParaAlign::left, 135}},
        {"direction:rtl", {ParaAlign::right, 0}},
        {"direction:rtl;margin:0 auto 0 0", {ParaAlign::left, 0}},
    };
    for (const auto& [style, place] : cases) {
        const auto document =
            ReadWebPage(Written("<table width=90 style='" + std::string(style) + "'><td><p>a</table>b"));
        // The last frame is the main text, and its first line is the paragraph with the table, not
        // the one in the cell.
        const CLine& line = *findLastFrame(*document)->getFirstLine();
        const CParaAttr attr = document->m_ParaAttrPool.get(line.m_nParaAttr);
        EXPECT_EQ(std::tuple(attr.align, attr.leftIndent), std::tuple(place.align, place.indent)) << style;
        EXPECT_EQ(OutlineOf(*document), "[a|]|b|") << style;
    }
    const auto document =
        ReadWebPage(Written("<div style='margin-left:40px'><table align=center><td>a</table>"));
    const CParaAttr attr =
        document->m_ParaAttrPool.get(findLastFrame(*document)->getFirstLine()->m_nParaAttr);
    // Centring and the indent of the div hold together: the table is in the middle of what the
    // indent leaves, and neither replaces the other.
    EXPECT_EQ(std::tuple(attr.align, attr.leftIndent), std::tuple(ParaAlign::center, 600));
}

TEST_F(WebPageSave, ATableStaysBetweenTheTextsBesideIt) {
    const auto document = ReadWebPage("<table><td>cell</table>end");
    finishLoading(*document);
    // The text behind the table is inserted first. If front came first, position 1 would no longer
    // be the place right after the table.
    for (const auto& [index, text] : {std::pair(1, u"behind"), {0, u"front"}}) {
        editTextAt(*document, {getFirstLine(*document), index});
        ASSERT_TRUE(insertText(*document, text));
    }
    const std::string page =
        buildHtmlFromDocument(*document, [](const auto&, const std::string& name) { return name; });
    // In the document, both texts are in the same line as the table. In the page they become
    // paragraphs before and after it, in the order in which they are seen.
    EXPECT_EQ(OutlineOf(*ReadWebPage(page)), "front|[cell|]|behind|end|");
}

TEST_F(WebPageSave, ACentredTableStaysWhenItsParagraphGetsABullet) {
    // A bullet in a paragraph with nothing but the table, and one with text beside it. For the
    // empty text, the check below comes down to the table still being there.
    for (const std::string text : {"", "text"}) {
        const auto document = ReadWebPage("<center><table><td>cell</table></center>");
        finishLoading(*document);
        editTextAt(*document, {getFirstLine(*document), 0});
        ASSERT_TRUE(setBullets(*document, 1));
        insertText(*document, Utf8ToUtf16(text));
        const std::string page =
            buildHtmlFromDocument(*document, [](const auto&, const std::string& name) { return name; });
        EXPECT_THAT(OutlineOf(*ReadWebPage(page)), AllOf(HasSubstr(text), HasSubstr("[cell|]"))) << page;
    }
}

TEST_F(WebPageSave, TheWordsForAMissingPictureKeepTheirLook) {
    // The alternative text has the style of the paragraph around the picture, so colour and size
    // must be written although there are no other words; 30 pixels are 22.5 points.
    EXPECT_THAT(Written("<p style='color:red;font-size:30px'><img src=x alt=a></p>"),
                HasSubstr("color:red;font-size:22.5pt\"><img"));
}

TEST_F(WebPageSave, BrowsersGetAPictureOfADrawing) {
    const std::string page = Written(
        "<!--[if gte vml 1]><v:oval style='position:absolute;width:90px;height:30px'>"
        "<v:textbox>a</v:textbox></v:oval><![endif]-->");
    // Programs that know the drawing language read the shape, others the picture in the branch for
    // them. The text inside the oval becomes the alternative text of that picture.
    EXPECT_THAT(page, AllOf(HasSubstr("<v:oval"), HasSubstr("<![if !vml]>\r\n<img src=\"image_1.png\""),
                            HasSubstr("alt=\"a\"")));
    // The reader takes the shape and has to skip the branch for browsers. Otherwise the object
    // would be there twice after each save.
    EXPECT_THAT(OutlineOf(*ReadWebPage(page)), Not(HasSubstr("#"))) << "the picture is read, too";
}

TEST_F(WebPageSave, APictureIsSeenAsTranslucentAndCutAsItWas) {
    const std::string jpeg = ReadTestFile(KX_TEST_DATA "/image/color.jpg");
    const auto document = ReadWebPage("<img width=90 height=60 src='data:image/jpeg;base64," +
                                      std::string(Base64Encode(AsBytes(jpeg))) + "'>");
    CFrame& frame = *document->m_Frames.getFirst();
    // Saves the page, decodes the picture that the writer hands to the callback and returns the
    // opacity at its corner and in its middle. Without a mask the picture is opaque, hence 255.
    const auto opacities = [&] {
        EngineBitmap written;
        buildHtmlFromDocument(*document, [&](const ExportedPicture& picture, const std::string& name) {
            EXPECT_TRUE(written.decodeMemory(picture.bytes.span(), {}));
            return name;
        });
        const auto at = [&](int32_t x, int32_t y) {
            return written.mask() ? written.mask()->row(y)[x] : 255;
        };
        return std::pair<int, int>(at(0, 0), at(written.width() / 2, written.height() / 2));
    };
    EXPECT_EQ(opacities(), std::pair(255, 255));
    frame.setTransparency(60);
    // A transparency of 60 percent leaves 40 percent of 255, which is 102, the same at both
    // places.
    EXPECT_EQ(opacities(), std::pair(102, 102));
    // Set back so that the next result comes from the shape alone.
    frame.setTransparency(0);
    frame.m_pShapeAttr = CPresetShape::create(CPresetShape::kEllipse, frame.m_rcFrame);
    reflowFrom(*document, getFirstLine(*document));
    // An ellipse doesn't reach the corner of its frame, so the picture is transparent there and
    // opaque in the middle.
    EXPECT_EQ(opacities(), std::pair(0, 255));
}

TEST_F(WebPageSave, AMessageHoldsEachPictureOnceAndAsItWas) {
    // The same picture is used three times, as the background and twice in the text.
    exportHtml(
        *ReadWithPicture("<body background=cid:dot>Hello <b>wörld</b><img src=cid:dot><img src=cid:dot>"),
        path);
    const std::string message = ReadFile(path);
    // Equal first and last positions show that the message doesn't hold a second copy of the
    // bytes.
    EXPECT_EQ(message.find(kDot), message.rfind(kDot));

    const auto document = ReadWebPage(OpenMhtMessage(message));
    EXPECT_EQ(OutlineOf(*document), "Hello wörld##|");
    EXPECT_TRUE(document->m_pBackgroundImage);
    for (CFrame& frame : document->m_Frames) {
        const SharedBytes bytes = AsPictureFrame(&frame)->getEncodedData();
        // Compares the encoded file and not the pixels, so a picture that was decoded and encoded
        // once more would be noticed.
        EXPECT_EQ(Base64Encode({bytes.data(), bytes.size()}), kDot);
    }
    // Python's own parser judges the message, so an error that our writer and reader share can't
    // hide. It wants the HTML and its plain text within an alternative part, then the picture, and
    // no defects in any part.
    const std::string check =
        "python3 -c \"import email,sys; m=email.message_from_file(open(sys.argv[1])); p=list(m.walk());"
        "assert [x.get_content_type().split('/')[1] for x in "
        "p]==['related','alternative','html','plain','gif'];"
        "assert not any(x.defects for x in p);"
        "assert p[3].get_payload(decode=True).decode().split()==['Hello','w\\xf6rld']\" ";
    EXPECT_EQ(std::system((check + path).c_str()), 0);
    // Writing into a folder that doesn't exist has to throw, so that the caller can tell the user
    // that nothing was saved.
    EXPECT_THROW(exportHtml(*document, folder + "/no folder/page.mht"), EngineError);
}

TEST_F(WebPageSave, ThePlainTextOfAMessageIsWhatIsSeen) {
    exportHtml(
        *ReadWebPage("<p>one <font style='display:none'>secret</font>two</p><select><option>red<option "
                     "selected>blue</select>"),
        path);
    const MhtDocument message(ReadFile(path));
    // Searches the parts by their media type; the projection calls mediaType for each one.
    const auto plain = std::ranges::find(message.parts(), "text/plain", &MimePart::mediaType);
    ASSERT_NE(plain, message.parts().end());
    // The hidden word and the option that isn't selected are left out, because the plain text
    // stands for what the page shows. The blanks around the hidden word collapse to the one in
    // front of two.
    EXPECT_EQ(plain->content(), "\r\none two\r\nblue");
}

TEST_F(WebPageSave, AMailKeepsItsSenderAndWhatIsAttached) {
    // A mail as a mailbox keeps it, with a line ahead of the headers, bare line feeds, and headers
    // that go on in a second line. The picture is inline, followed by a named attachment and an
    // attached mail.
    const std::string message =
        "From a@x Mon May 4\nFrom: Ann <a@x>\nSubject: =?utf-8?Q?a?=\n b\nMIME-Version: 1.0\nX-Mailer: x\n"
        "Content-Type: multipart/mixed;\n boundary=b\n\n"
        "--b\nContent-Type: text/html\n\n<p>text<img src=cid:dot>\n"
        "--b\nContent-Type: image/gif\nContent-Disposition: inline\nContent-ID: <dot>\n"
        "Content-Transfer-Encoding: base64\n\n" +
        std::string(kDot) +
        "\n--b\nContent-Type: text/plain\nContent-Disposition: attachment; filename=n.txt\n\nnote\n"
        "--b\nContent-Type: message/rfc822\n\nSubject: old\n\nmail\n--b--\n";
    exportHtml(*ReadWebPage(OpenMhtMessage(message)), path);
    // Saves what the first save has written, so the attachments have to be kept by the reader too
    // and not just copied from the original mail.
    exportHtml(*ReadWebPage(OpenMhtMessage(ReadFile(path))), path);
    // The part numbers follow the walk through the tree: 0 and 1 are containers, 2 and 3 the two
    // forms of the text, 4 the picture, 5 the note, 6 the attached mail and 7 its content. The
    // subject stays encoded and is split at blanks, as its folding may change.
    const std::string check =
        "python3 -c \"import email,sys; m=email.message_from_file(open(sys.argv[1])); p=list(m.walk());"
        "assert (m['from'],m['subject'].split())==('Ann <a@x>',['=?utf-8?Q?a?=','b']);"
        "assert [x.get_content_type().split('/')[1] for x in p]=="
        "['related','alternative','html','plain','gif','plain','rfc822','plain'];"
        "assert p[5].get_filename()=='n.txt' and p[5].get_payload().strip()=='note';"
        "assert p[7]['subject']=='old'\" ";
    EXPECT_EQ(std::system((check + path).c_str()), 0) << ReadFile(path);
}

TEST_F(WebPageSave, AMailKeepsFilesThatAreNotCalledAttachmentsAndNoOldAlternatives) {
    // The PDF has an empty line ahead of its headers and no disposition, just a name. The part in
    // the digest names no type, and in a digest that means a message.
    const std::string message =
        "Content-Type: multipart/mixed; boundary=b\n\n"
        "--b\nContent-Type: multipart/alternative; boundary=c\n\n"
        "--c\nContent-Type: text/plain\nContent-Disposition: inline\n\nold\n"
        "--c\nContent-Type: text/html\n\n<p>text\n"
        "--c\nContent-Type: text/calendar\n\nBEGIN:VCALENDAR\n--c--\n"
        "--b\n\nContent-Type: application/pdf; name=a.pdf\n\npdf\n"
        "--b\nContent-Type: multipart/digest; boundary=d\n\n--d\n\nSubject: first\n\nmail\n--d--\n--b--";
    exportHtml(*ReadWebPage(OpenMhtMessage(message)), path);
    exportHtml(*ReadWebPage(OpenMhtMessage(ReadFile(path))), path);
    // One plain text is left beside the HTML: the old one would no longer fit the text once that
    // is edited. The calendar, the PDF with its name and the mail out of the digest are kept, also
    // over the second save.
    const std::string check =
        "python3 -c \"import email,sys; p=list(email.message_from_file(open(sys.argv[1])).walk());"
        "assert [x.get_content_type().split('/')[1] for x in p]=="
        "['related','alternative','html','plain','calendar','pdf','rfc822','plain'];"
        "assert p[5].get_filename()=='a.pdf' and p[5].get_payload().strip()=='pdf';"
        "assert p[7]['subject']=='first'\" ";
    EXPECT_EQ(std::system((check + path).c_str()), 0) << ReadFile(path);
}

TEST_F(WebPageSave, APictureThatIsNotShownKeepsItsAddressOrItsBytes) {
    const std::string svg = "<svg xmlns='http://www.w3.org/2000/svg'/>";
    // As base64 the SVG has 56 characters, so like the GIF it fits into one line and can be
    // searched for as a whole in the message.
    const std::string data(Base64Encode(AsBytes(svg)));
    const std::string page =
        "<img src='http://example.org/a.png?b&amp;c'><img src='data:image/svg+xml;base64," + data +
        "'><img src='data:image/gif;base64," + kDot + "'>";
    // The first picture has no bytes in the document, so its address is written as it was. The
    // other two came with their bytes and are handed out as files whose endings follow their
    // types, numbered without the first.
    EXPECT_THAT(Written(page), AllOf(HasSubstr("src=\"http://example.org/a.png?b&amp;c\""),
                                     HasSubstr("src=\"image_1.svg\""), HasSubstr("src=\"image_2.gif\"")));
    exportHtml(*ReadWebPage(page), path);
    EXPECT_THAT(ReadFile(path), AllOf(HasSubstr("image/svg+xml"), HasSubstr(data), HasSubstr(kDot)));
}

TEST_F(WebPageSave, APictureIsTheOneOfItsAddressesThatWasSavedWithThePage) {
    // The second list is hard to split: it begins with a comma, has one within an address and one
    // right behind another, and a line feed between entries. The picture that came with the
    // message must be chosen over the plain src.
    for (const std::string image :
         {"<img srcset='cid:dot 2x'>", "<img src=a.png srcset=', b.png?c,d 1x, e.png,\ncid:dot 2x'>"})
        EXPECT_TRUE(AsPictureFrame(ReadWithPicture(image)->m_Frames.getFirst())->getImage()) << image;
    // None of these addresses has a picture with the page, so the src is kept.
    EXPECT_THAT(Written("<img src=a.png srcset='b.png 2x'>"), HasSubstr("src=\"a.png\""));
}

TEST_F(WebPageSave, APhotoThatADocumentShowsAsItIsStoredIsNotTurned) {
    constexpr char kTurnedToTheRight = 6;
    const std::string jpeg = ReadTestFile(KX_TEST_DATA "/image/color.jpg");
    for (const bool isBigEndian : {false, true}) {
        // The same photo with a note in its metadata that it is to be turned, once in each byte
        // order. It is declared before the document, so the borrowed bytes live longer than the
        // document that uses them.
        const std::string photo = AsPhoto(jpeg, kTurnedToTheRight, isBigEndian);
        const auto document = ReadWithPicture("<img src=cid:dot>");
        AsPictureFrame(document->m_Frames.getFirst())
            ->setImage(document->m_ImagePool->addImage(SharedBytes::borrowed(BytesOf(photo))));
        exportHtml(*document, path);
        const auto read = ReadWebPage(OpenMhtMessage(ReadFile(path)));
        const SharedBytes shown = AsPictureFrame(read->m_Frames.getFirst())->getEncodedData();
        // The file must be the same photo with the value 1, which means upright, and equal
        // otherwise. A browser would follow the old value and turn what the document shows
        // unturned; encoding the photo again would change the other bytes.
        EXPECT_TRUE(std::ranges::equal(shown.span(), BytesOf(AsPhoto(jpeg, 1, isBigEndian))));
    }
}

TEST_F(WebPageSave, ACopyBecomesAFileWithItsPictures) {
    const auto document = ReadWithPicture("one <b>two</b><img src=cid:dot><table><td>cell</table>three");
    CLine& last = *getLastLine(*document);
    // Begins behind the four signs of "one " and ends after three letters of the last line, so
    // both end paragraphs are cut.
    const CClipContent clip(*document, CRange({getFirstLine(*document), 4}, {&last, 3}));
    const std::string markup = ReadFile(ExportClipboardHtml(clip, folder));
    // The result is a piece to be pasted into another page and so has no head of its own.
    EXPECT_THAT(markup, Not(HasSubstr("<head")));
    // The address is the full path, since whoever pastes the markup doesn't know the folder it
    // came from.
    EXPECT_THAT(markup, HasSubstr("src=\"" + folder + "/image_1.gif\""));
    EXPECT_TRUE(std::filesystem::exists(folder + "/image_1.gif"));
    EXPECT_EQ(OutlineOf(*ReadWebPage(markup)), "two#|[cell|]|thr|");
}

TEST_F(WebPageSave, ACopyHasWhatFloatsInItsParagraphAndBesideANote) {
    const auto page = ReadWithPicture("<p>a<p><img src=cid:dot align=left>words<p>b");
    finishLoading(*page);
    CLine& words = *getFirstLine(*page)->getNextLine();
    // Selects the words without the end of the line. The picture isn't among them; it floats and
    // is merely attached to that paragraph.
    page->m_Caret->select({&words, 0}, {&words, words.getCharCount() - 1});
    EXPECT_THAT(ReadFile(ExportClipboardHtml(*copyToClip(*page), folder)), HasSubstr("<img"));
    // The second argument makes a copy without what floats, from the same selection.
    EXPECT_THAT(ReadFile(ExportClipboardHtml(*copyToClip(*page, true), folder)), Not(HasSubstr("<img")));

    CClipContent note(*page, CRange({getFirstLine(*page), 0}, {getFirstLine(*page), 1}));
    const CFrame* photos[] = {page->m_Frames.getFirst()};
    // An empty entry is allowed among the objects and must be passed over.
    note.objectsBeside.push_back(nullptr);
    note.objectsBeside.push_back(std::make_unique<CClipContent>(*page, photos));
    // What stands beside the note comes after its text, in a paragraph of its own.
    EXPECT_EQ(OutlineOf(*ReadWebPage(ReadFile(ExportClipboardHtml(note, folder)))), "a|#|");
}

TEST_F(WebPageSave, PastedMarkupKeepsItsFormats) {
    // The pieces are pasted between a and b. The first paragraph joins a and the last joins b,
    // while a table can't join and leaves b in a paragraph behind it. The charset in the first
    // case doesn't count, as the markup is already UTF-8.
    const std::pair<std::string, std::string> cases[] = {
        {"<meta charset=euc-kr><b>é</b>", "aéb|"},
        {"<b>1</b><p>2<ul><li>3</ul>4", "a1|2|●\t3|4b|"},
        {"<b>1</b><table><td>2<td>3</table>", "a1|[2|][3|]|b|"},
    };
    for (const auto& [markup, outline] : cases) {
        const auto document = ReadWebPage("ab");
        finishLoading(*document);
        editTextAt(*document, {getFirstLine(*document), 1});
        // Markup without anything to show is refused. As the outline is compared after the next
        // paste, it also proves that the refusal left the text alone.
        EXPECT_FALSE(pasteMarkupText(*document, "<script>x</script>"));
        ASSERT_TRUE(pasteMarkupText(*document, markup));
        EXPECT_EQ(OutlineOf(*document), outline);
        // Position 1 is the first pasted sign, right behind the a.
        EXPECT_TRUE(document->getCharAttr(*getFirstLine(*document)->getChar(1)).effects & kBold);
    }
}

TEST_F(WebPageSave, APastedTableFillsOnlyCellsThatAreEmptyOrSelected) {
    // The outlines tell what happened: a table within the first cell, or the two values spread
    // over the two cells. It is enough that one target cell has text for the table to be nested,
    // unless the cells are selected.
    const struct {
        std::string page;
        bool isSelected;
        std::string outline;
    } cases[] = {
        {"<table><td>a<td>b", false, "[a|[1|][2|]||][b|]|"},
        {"<table><td><td>b", false, "[[1|][2|]||][b|]|"},
        {"<table><td><td>", false, "[1|][2|]|"},
        {"<table><td>a<td>b", true, "[1|][2|]|"},
    };
    for (const auto& [page, isSelected, outline] : cases) {
        const auto document = ReadWebPage(page);
        finishLoading(*document);
        CTable& table = *document->m_Frames.getFirst()->getTable();
        // Puts the caret at the end of the text in the first cell, which for an empty cell is also
        // its beginning.
        editTextAt(*document, getFlowAt({table.getFirstCell()->getFrame()->getFirstLine(), 0}).end);
        if (isSelected) document->m_TableSelection->selectAllCells();
        ASSERT_TRUE(pasteMarkupText(*document, "<table><td>1<td>2</table>"));
        EXPECT_EQ(OutlineOf(*document), outline) << page;
    }
}

TEST_F(WebPageSave, PastedWordsKeepTheSpacesBesideThem) {
    // A blank counts if it stands beside words in the line, and several in a row become one. Line
    // feeds at the edges of the body and blanks around a paragraph are just layout of the markup.
    // With fragment marks, only what is between them is pasted.
    const std::pair<std::string, std::string> cases[] = {
        {"<html><body>\n<!--StartFragment--><b>1 </b><!--EndFragment-->\n</body></html>", "a1 b|"},
        {"<body> <i>1</i> 2<span> </span></body>", "a 1 2 b|"},
        {"<body>\n1\n</body>", "a1b|"},
        {"<body><b> </b></body>", "a b|"},
        {" <p> 1 </p> ", "a1b|"},
    };
    for (const auto& [markup, outline] : cases) {
        const auto document = ReadWebPage("ab");
        finishLoading(*document);
        editTextAt(*document, {getFirstLine(*document), 1});
        ASSERT_TRUE(pasteMarkupText(*document, markup));
        EXPECT_EQ(OutlineOf(*document), outline) << markup;
    }
}

TEST_F(WebPageSave, PastedWordsWithoutAFontHaveThatOfTheTextAroundThem) {
    // The first tuple spells out its types so that the others can be given as plain braces. Sizes
    // are in twentieths of a point: 400 is the 20 points of the text around and 180 the 9 points
    // of the markup's own.
    for (const auto& [markup, font, size] :
         {std::tuple<std::string, std::u16string_view, int>("<p dir='ltr'>1<b>2</b></p>", u"Georgia", 400),
          {"<span style='font-family:Verdana'>12</span>", u"Verdana", 400},
          {"<span style='font-size:9pt'>12</span>", u"Georgia", 180}}) {
        const auto document = ReadWebPage("<p style='font:20pt Georgia'>ab");
        finishLoading(*document);
        editTextAt(*document, {getFirstLine(*document), 1});
        ASSERT_TRUE(pasteMarkupText(*document, markup));
        // Position 2 is the second pasted sign. In the first case that is the bold one, so the
        // font has to reach text within further tags.
        const CCharAttr& pasted = document->getCharAttr(*getFirstLine(*document)->getChar(2));
        EXPECT_EQ(document->m_FontTable->getFont(pasted.fontIdLatin)->faceName.view(), font) << markup;
        EXPECT_EQ(pasted.size, size) << markup;
    }
    const auto document = ReadWebPage("<p style='font:20pt Georgia'>ab");
    finishLoading(*document);
    editTextAt(*document, {getFirstLine(*document), 1});
    ASSERT_TRUE(pasteMarkupText(*document, "<table><tr><td>1</table>"));
    const CFrame* cell = document->m_Frames.getFirst()->getTable()->getCellFrames().front();
    EXPECT_EQ(document->getCharAttr(*cell->getFirstLine()->getFirstChar()).size, 400) << "in a table, too";
}

TEST_F(WebPageSave, PastedMarkupIsSpacedLikeTheTextAroundIt) {
    struct Spacing {
        double lines;
        int32_t before, after;
        bool operator==(const Spacing&) const = default;
    };
    // Each middle paragraph comes with its line height in percent and the room above and below it.
    // A div or list item without spacing takes over 160 and 300, the 20 pixels of the text around.
    // What the markup states itself wins, as the zero margins and the doubled line height show.
    for (const auto& [middle, spacing] :
         {std::pair<std::string, Spacing>("<div>2</div>", {160, 300, 300}),
          {"<ul><li>2</ul>", {160, 300, 300}},
          {"<p style='margin:0'>2</p>", {160, 0, 0}},
          {"<p style='margin:20px 0;line-height:2'>2</p>", {200, 150, 150}}}) {
        const auto document = ReadWebPage("<p style='line-height:160%;margin:20px 0'>ab");
        finishLoading(*document);
        editTextAt(*document, {getFirstLine(*document), 1});
        ASSERT_TRUE(pasteMarkupText(*document, "<div>1</div>" + middle + "<div>3</div>"));
        // The first pasted paragraph joins a, so the second line of the text is the middle one,
        // which keeps its own paragraph.
        const CParaAttr& pasted =
            document->m_ParaAttrPool.get(getFirstLine(*document)->getNextInList()->m_nParaAttr);
        EXPECT_EQ((Spacing{pasted.lineValue, pasted.spaceBefore, pasted.spaceAfter}), spacing) << middle;
    }
}

}  // namespace
}  // namespace kx::html
