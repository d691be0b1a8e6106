/*
 * Checks what web pages and MHT mails become when they are opened as a document. A test writes a
 * small page, has it read, and compares either its outline, a short text of paragraphs, cells and
 * pictures, or the formats that its lines and characters refer to. Lengths are in twips, 15 to a
 * pixel and 20 to a point, and colours have red in the lowest byte, so 0x0000FF is red. Tests
 * about widths first fit the document to a long page and must do so again after each change of
 * width.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <random>

#include "engine/common/errors.h"
#include "engine/common/stream/base64.h"
#include "engine/html/export/page_writer.h"
#include "engine/html/table/column_widths.h"
#include "engine/html/table/grid.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/font_table.h"
#include "tests/html/web_page.h"
#include "tests/image/test_picture.h"
#include "tests/support/independent.h"

namespace kx::html {
namespace {

// Each pair is a page and the outline it must give. In an outline | ends a paragraph, / is a line
// break, brackets hold a cell or a box, and # is a picture. A case that fails does not stop those
// behind it, and the page is printed to tell which one it was.
void ExpectOutlines(std::initializer_list<std::pair<std::string, std::string>> cases) {
    for (const auto& [page, outline] : cases) EXPECT_EQ(OutlineOf(*ReadWebPage(page)), outline) << page;
}

// Space between words comes from blanks and from blocks, not from inline tags: d<kbd>e</kbd> stays
// de, while c</p><p>d would be two paragraphs. Broken markup has to keep its text as well, such as
// a lone < or a comment that ends at once.
TEST(WebPage, NoWordIsLostAndNoneRunsIntoAnother) {
    // Some results have to be counted out. In the table with a caption, x moves out in front, and
    // the second row has one cell for two columns, so an empty one is added. A reversed list of
    // two items without a start begins at 2. Tabs in pre go to the next multiple of eight, so a is
    // followed by seven blanks and the d on the next line stands behind eight.
    ExpectOutlines({
        {" a \n  b <i>c</i> d<kbd>e</kbd> <o:p>f</o:p> ", "a b c de f|"},
        {"a < b <3 <>", "a < b <3 <>|"},
        {"<p>&#13;\t<i>a</i>&#13;&#10; b", "a b|"},
        {"<p>a<p>b<div>c</div><div>d<br>e<br></div>", "a|b|c|d/e|"},
        {"<p>&nbsp;</p><pre>\na  b\r\nc\rd</pre>", "|a  b|c|d|"},
        {"<ol><li>&nbsp;</li><li>&nbsp;a</ol>", "1.\t|2.\t a|"},
        {"<map name=x><p>a</p><area href=y></map>b", "a|b|"},
        {"<!--[if mso]>x<![endif]--><![if !mso]><a href=y>a</a><![endif]>b<![if !mso]></td><![endif]>",
         "ab|"},
        {"&amp;lt; &ampx &alpha &notin; &#x1F600;&#146; &#0;", "&lt; &x &alpha ∉ 😀’ &#0;|"},
        {"<ol start=3><li>a<ul><li>b</ul><li type=i>c</ol>", "3.\ta|●\tb|iv.\tc|"},
        {"<ol reversed><li>a<li>b</ol><ol reversed start=9><li>c<li>d</ol>", "2.\ta|1.\tb|9.\tc|8.\td|"},
        {"<table>x<caption>y</caption><td>a<th>b<tr><td>c</table>z", "x|y|[a|][b|][c|][|]|z|"},
        {"<table><tr><td><table><tr><td>a</table><td/></table>", "[[a|]|][|]|"},
        {"<section>a<header>b</header>c<details><summary>d</summary>e", "a|b|c|d|e|"},
        {"<ul style='list-style: none'><li>a<li style='list-style-type:upper-roman'>b</ul>", "a|II.\tb|"},
        {"<style>ul{list-style:none} ul>li:before{content:'\\25cb '} ol>li::before{content:counter(x, "
         "lower-roman)}</style><ul><li>a</ul><ol style='list-style:none'><li>b</ol>",
         "○\ta|i.\tb|"},
        {"<style>.nav li{float:left}</style><ul class=nav><li>a</li><li>b<p>c</ul>d", "a b|c|d|"},
        {"<ul style='list-style:none'><li><span style='display:block;float:left'>1.</span>a</ul>", "1.a|"},
        {"<x-card><template shadowrootmode=open><style>p{display:none}</style><p>a<slot></slot></template>b"
         "</x-card><p>c<x-b><template shadowmode=open>d</template></x-b>",
         "a|b|cd|"},
        {"<div style='display:flex'><a>a<b>b</b></a><span>c</span>d<i>e</i></div>f<span>g</span>",
         "ab c d e|fg|"},
        {"a<span style='position:absolute;right:0'>b</span>c<span style='position:relative'>d</span>",
         "a b cd|"},
        {"<title>a", "a|"},
        {"<style>.b{display:block}</style><label>a</label><mark>b</mark><label class=b>c</label>d",
         "ab|c|d|"},
        {"<style>.b,img{display:block}</style><b class=b>a</b>b<a class=b href=x>c</a><a class=b "
         "href=y>d</a><img "
         "src=z>e<small class=b>f</small>g",
         "a|b|c|d|#|e|f|g|"},
        {"a <q>b <q>c</q> </q><iframe srcdoc='<p>d</p><iframe srcdoc=&quot;e&quot;></iframe>'></iframe>",
         "a “b ‘c’ ”[d|[e|]|]|"},
        {"<button>a</button><button>b</button>c<noscript>d<iframe srcdoc='e'></iframe></noscript>",
         "a b cd|"},
        {"<math><semantics><mi>a</mi><annotation>x</annotation></semantics></math>b", "ab|"},
        {"<math><mn>2</mn><mfrac><mn>1</mn><mn>2</mn></mfrac></math> h", "2½ h|"},
        {"<math><mover><mi>x</mi><mo>¯</mo></mover><mo>=</mo><mfrac><mrow><mi>a</mi><mo>+</mo><mi>b</mi></"
         "mrow><mn>2"
         "</mn></mfrac></math>",
         "x\u0304=(a+b)/2|"},
        {"<math><mi>sin</mi><mo>&#x2061;</mo><mi>x</mi><mroot><mi>y</mi><mn>3</mn></mroot><munderover><mo>∑</"
         "mo><mi>i"
         "</mi><mi>n</mi></munderover><mi>i</mi></math>",
         "sin x 3√y ∑in i|"},
        {"<math><mo>[</mo><mtable><mtr><mtd><mn>1</mn></mtd><mtd><mn>2</mn></mtd></mtr></mtable><mo>]</mo>"
         "<semantics><mi>a</mi><annotation-xml><mi>a</mi></annotation-xml></semantics></math>",
         "[1 2]a|"},
        {"a<!-- x --!>b<!-->c<!--->d", "abcd|"},
        {"<button>a</button>, b<button>c</button> . d", "a, b c . d|"},
        {"<pre>a\tb<b>\tc</b>\n\td</pre>", "a       b       c|        d|"},
        {"<div style='white-space:pre-wrap'>a  b\n\n c<b> \n</b><p style='white-space:normal'>d\ne</div>",
         "a  b|| c|d e|"},
        {"<div style='white-space:pre-line'><b>a</b>  b \n \n  c\n d</div>", "a b||c|d|"},
        {"<select><option>a<option selected>b</select><input type=checkbox><img src=x>", "[b|]##|"},
        {"<select><optgroup label=x><option>a<option selected><b>b</b></optgroup></select>", "[b|]|"},
        {"<div><tr><td>a</td></tr></div><p>b<td>c</td><img src=x>d", "[a|]|b|[c|]|#d|"},
        {"<style>.n>li::before{content:counters(x, '.') ' '} .n{list-style:none}</style><ol "
         "class=n><li>a</ol>",
         "1.\ta|"},
        {"<style>li::before{content:'-'}</style><ol><li>a<li type=i>b</ol><ul><li>c</ul>",
         "1.\ta|ii.\tb|●\tc|"},
    });
}

// Text from content rules must join the words as if it stood in the page, with its quotes,
// attributes and counters worked out in page order.
TEST(WebPage, WhatStyleSheetsWriteIsReadLikeAnyText) {
    // With the headings, h2 raises a and sets b back to zero, so the lines count I, 1.1, 1.2, II
    // and 2.1. In the last case the icon, a character for private use that few fonts can show, and
    // the full stop that is set hidden leave no trace, but the comma and the plus do.
    ExpectOutlines({
        {"<style>.n::before{content:'Note: '} .q:after{content:close-quote} .u::after{content:' (' "
         "attr(title) ')'}"
         "</style><p class=n>a<p class=q>b<a class=u title='c&amp;d'>e</a>f",
         "Note: a|be (c&d)f”|"},
        {"<style>body{counter-reset:a} h2{counter-increment:a;counter-reset:b} h3{counter-increment:b} "
         "h2::before{"
         "content:counter(a,upper-roman) '. '} h3::before{content:counter(a) '.' counter(b) '\\a0'}</style>"
         "<h2>x</h2><h3>y</h3><h3>z</h3><h2>x</h2><h3>y</h3>",
         "I. x|1.1\u00A0y|1.2\u00A0z|II. x|2.1\u00A0y|"},
        {"<style>body{counter-reset:a} p::before{counter-increment:a;content:counter(a) ' '}</style><p>x<p>y",
         "1 x|2 y|"},
        {"<style>i::before{content:'\\f015'} p::after{content:'.';visibility:hidden} b::after{content:''}"
         "li::after{content:','} "
         "td::before{content:'+'}</style><p><i></i>a<b>b</b><ul><li>c</ul><table><td>d</table>",
         "ab|●\tc,|[+d|]|"},
    });
}

// Covers what style frameworks lean on: escaped class names, !important, layers, feature queries
// and nested rules.
TEST(WebPage, RulesOfFrameworksHold) {
    // In the case with layers, utilities comes after base, so its .a hides the first paragraph
    // although #a is the stronger selector. Rules outside of layers beat those inside, so .b shows
    // the second paragraph against #b. Text with opacity 0 is kept if an animation may fade it in,
    // and a box of no height is kept if padding gives it room.
    ExpectOutlines({
        {"<style>.hidden{display:none} .sm\\:block{display:block} .w-1\\/2{color:red} .\\31 "
         "0{display:none}</style>"
         "<p class='hidden sm:block w-1/2'>a<p class='hidden md:block'>b<p class=10>c",
         "a|"},
        {"<style>.a{display:none!important} .a,.b{display:block} .b{display:none} .c{display:block ! "
         "important}</style>"
         "<p class=a>a<p class=b>b<p class='b c' style='display:none'>c",
         "c|"},
        {"<style>@layer base,utilities;@layer utilities{.a{display:none}}@layer "
         "base{#a{display:block}}.b{display:block}"
         "@layer{#b{display:none}}@supports (display:grid){.c{display:none}}@supports not "
         "(display:grid){.d{display:"
         "none}}</style><p class=a id=a>a<p class=b id=b>b<p class=c>c<p class=d>d",
         "b|d|"},
        {"<style>.a{color:red;&:hover{display:none} .b{display:none}} p.b{color:red}</style><p class=a>a<p "
         "class=b>b",
         "a|b|"},
        {"<style>.f{height:0;overflow:hidden} .o{opacity:0} .i{opacity:0;animation:x 1s} "
         ".r{height:0;overflow:hidden;"
         "padding-bottom:50%}</style><p class=f>a<p class=o>b<p class=i>c<p class=r>d",
         "c|d|"},
    });
}

// Pages that load pictures late often write the same one twice, once for a script and once in
// noscript. The pair must count as one, but a further img with the same address later in the text
// is a picture of its own.
TEST(WebPage, APictureIsShownOnceAndObjectsShowWhatTheyCan) {
    // This address carries the bytes of the picture itself, so it can be shown without a file,
    // unlike x.png and x.swf. The object with this address therefore hides its fallback a, while
    // the one that cannot be shown gives way to its paragraph c.
    const std::string dot = "data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///ywAAAAAAQABAAACAUwAOw==";
    ExpectOutlines({
        {"a<img data-src=x.png src='" + dot + "'><noscript><img src=x.png></noscript>b", "a#b|"},
        {"a<noscript><img src=x.png></noscript><img data-src=x.png>b<img src=x.png>", "a#b#|"},
        {"<object data='" + dot + "'>a</object><object data=x.swf><param name=b><p>c</p></object>", "#|c|"},
        {"<object data=x.swf><param name=b></object><embed src='" + dot + "'>", "##|"},
    });
}

// White text that stood on a picture would vanish on white paper, so it turns black; with a dark
// colour known behind it, it keeps its own. A thin line drawn by a gradient is no background for
// the text. Letters that are themselves painted with a gradient take its first colour, here red.
// Yellow on white is pale but can be told apart, and stays.
TEST(WebPage, TextCanBeToldFromWhatIsBehindIt) {
    constexpr uint32_t kBlack = 0, kPale = 0xE8E8E8;
    for (const auto& [page, color] : std::initializer_list<std::pair<std::string, uint32_t>>{
             {"<div style='position:relative'><img src=x><h2 "
              "style='position:absolute;color:#fff'>a</h2></div>",
              kBlack},
             {"<body style='background:#121212;color:#e8e8e8'><div style='background:url(x)'>a</div>", kPale},
             {"<table background=x><td><font color=white>a</font></table>", kBlack},
             {"<p style='background:oklch(0.2 0.02 260);color:#fff'>a", kWhite},
             {"<p style='background:color-mix(in oklab,#000 90%,white);color:#fff'>a", kWhite},
             {"<p style='background:hwb(0 0% 80%);color:#fff'>a", kWhite},
             {"<p><span style='background-image:linear-gradient(to top, #000 2px, transparent 2px)'>a</span>",
              kBlack},
             {"<p><span style='background:linear-gradient(#000,#000) 0 100%/100% 2px no-repeat'>a</span>",
              kBlack},
             {"<h2 "
              "style='background:linear-gradient(90deg,#f00,#00f);background-clip:text;color:transparent'>a",
              0x0000FF},
             {"<p style='color:yellow'>a", 0x00FFFF},
         }) {
        const auto document = ReadWebPage(page);
        // Without this flag a page that lost its letter would pass, because there would be nothing
        // to compare.
        bool isFound = false;
        // Follows a chain of lines to its end and compares the colour of each plain a. The null
        // that getNextInList gives at the end, or a missing first line, stops the loop.
        const auto look = [&](const CLine* line) {
            for (; line; line = line->getNextInList())
                for (const CTextChar& cell : line->m_Chars) {
                    if (cell.code != 'a' || !IsPlainTextCharacter(cell)) continue;
                    isFound = true;
                    EXPECT_EQ(document->getCharAttr(cell).textColor, color) << page;
                }
        };
        // The lines of the page do not include those inside table cells, which are reached through
        // the frames instead.
        look(getFirstLine(*document));
        for (const CFrame& frame : document->m_Frames)
            if (const CTable* table = frame.getTable())
                for (const CFrame* cell : table->getCellFrames()) look(cell->getFirstLine());
        EXPECT_TRUE(isFound) << page;
    }
}

// The last character of the line is the mark that ends the paragraph. Text typed behind the link
// takes its look from there, so the mark must have black letters and no shading, not the white on
// blue of the link, whose white would be unreadable without its background.
TEST(WebPage, WhatIsTypedBehindTextWithABackgroundCanBeReadWithoutIt) {
    const auto document = ReadWebPage("<p><a href=x style='color:#fff;background:#00f'>a</a>");
    const CCharAttr& mark = document->getCharAttr(*getFirstLine(*document)->getLastChar());
    EXPECT_EQ(std::pair(mark.textColor, mark.shaded), std::pair(0u, uint8_t{0}));
}

// The box lies over the page and would hide the b below it if it were given the dark colour as a
// fill. It must stay clear, and its light text must keep its colour because the page behind is
// dark.
TEST(WebPage, ABoxWithLightTextOnADarkPageHidesNothingOfIt) {
    const auto document = ReadWebPage(
        "<body bgcolor=#222222>b<div style='position:absolute;left:9px;top:9px;width:90px;height:90px'>"
        "<font color=#eeeeee>a</font></div>");
    ASSERT_EQ(document->m_Frames.getCount(), 1);
    const CFrame& box = *document->m_Frames.begin();
    // A box without a draw object has no fill at all, which is as good as a fill that is not
    // visible.
    EXPECT_FALSE(box.getDrawObject() && box.getDrawObject()->m_Fill.isVisible());
    EXPECT_EQ(document->getCharAttr(*box.getFirstLine()->getFirstChar()).textColor, 0xEEEEEEu);
}

// The name or type that the caller gives is often wrong for such files, so the bytes have to
// decide. The file has no ending here, which leaves just the stated type and the content to go by.
TEST(WebPage, OpensUnderTheNameThatAWebOfficeGaveIt) {
    TestFolder folder;
    // The mail is the same page behind two header lines, which is enough to make it MHT instead of
    // HTML.
    const std::string page = "<html><body><p>a</body></html>",
                      mail = "MIME-Version: 1.0\nContent-Type: text/html\n\n" + page;
    for (const DocumentType named : {DocumentType::doc, DocumentType::docx}) {
        for (const auto& [bytes, type] : {std::pair(page, DocumentType::html),
                                          {mail, DocumentType::mht},
                                          {std::string("a"), DocumentType::plainText}}) {
            WriteTestFile(folder / "report", bytes);
            const auto document = DocumentOpenByType(folder / "report", named, "");
            // The outline needs the whole text, so loading has to be finished first.
            finishLoading(*document);
            EXPECT_EQ(document->m_nTypeCode, type);
            EXPECT_EQ(OutlineOf(*document), "a|");
        }
        // Content of yet another kind is refused under these two types and not shown as plain text
        // with its codes.
        WriteTestFile(folder / "report", "{\\rtf1 a}");
        EXPECT_THROW(DocumentOpenByType(folder / "report", named, ""), UnsupportedFile);
    }
}

// The indent of dd, 40 pixels or 600 twips, applies to its later paragraphs and to a definition
// list nested in it as well. The nested dt lines add nothing of their own, so they stand at 600
// and not at 0 or 1200.
TEST(WebPage, ADefinitionIsIndentedAsAWhole) {
    const auto document = ReadWebPage("<dl><dt>a<dd>b<p>c</p><dl><dt>d<dt>e</dl></dl>");
    std::vector<int32_t> indents;
    for (const CLine* line = getFirstLine(*document); line; line = line->getNextInList()) {
        const CParaAttr& paragraph = document->m_ParaAttrPool.get(line->m_nParaAttr);
        // The first indent is subtracted because a positive one makes the first line hang out to
        // the left.
        indents.push_back(paragraph.leftIndent - paragraph.firstIndent);
    }
    EXPECT_EQ(indents, (std::vector<int32_t>{0, 600, 600, 600, 600}));
}

// Each level adds 400 twips, measured where the first line begins, label included. The second
// paragraph of an item has no label but must line up with the first, and the nested item stands at
// 800.
TEST(WebPage, AListIsIndentedWhereItsLinesBegin) {
    for (const bool isRightToLeft : {false, true}) {
        const std::string direction = isRightToLeft ? "rtl" : "ltr";
        const auto document = ReadWebPage("<body dir=" + direction + "><ul><li>a<p>b</p><ul><li>c</ul></ul>");
        std::vector<std::pair<int32_t, int32_t>> indents;
        for (const CLine* line = getFirstLine(*document); line; line = line->getNextInList()) {
            const CParaAttr& paragraph = document->m_ParaAttrPool.get(line->m_nParaAttr);
            // The start of a line is its right edge in a page that runs from right to left, so the
            // two indents change places and the expected numbers can be the same for both
            // directions.
            const int32_t start = isRightToLeft ? paragraph.rightIndent : paragraph.leftIndent;
            const int32_t end = isRightToLeft ? paragraph.leftIndent : paragraph.rightIndent;
            indents.emplace_back(start - paragraph.firstIndent, end);
        }
        EXPECT_EQ(indents, (std::vector<std::pair<int32_t, int32_t>>{{400, 0}, {400, 0}, {800, 0}}))
            << direction;
    }
}

// Without a marker the padding that the page states counts in full: 20 pixels of padding and 10 of
// margin are 300 + 150 = 450 twips, and none at all gives 0. With a marker, padding:0 still leaves
// 400, since the label needs its room.
TEST(WebPage, AListWithoutMarkersBeginsBehindItsPadding) {
    for (const auto& [style, indent] : {std::pair("list-style:none", 400),
                                        {"list-style:none;padding:0", 0},
                                        {"list-style:none;padding-left:20px;margin-left:10px", 450},
                                        {"padding:0", 400}}) {
        const auto document = ReadWebPage("<ul style='" + std::string(style) + "'><li>a</ul>");
        const CParaAttr& paragraph = document->m_ParaAttrPool.get(getFirstLine(*document)->m_nParaAttr);
        EXPECT_EQ(paragraph.leftIndent - paragraph.firstIndent, indent) << style;
    }
}

// Of two margins that meet, the larger one counts; padding comes on top of it.
TEST(WebPage, MarginsCollapseAndPaddingDoesNot) {
    // Worked in pixels: margins of 10 and 20 give 20, or 300 twips. With 5 of padding it is 25, or
    // 375. Paddings of 5 and 3 with a margin of 4 are 12, or 180. Padding inside a border is no
    // gap between the paragraphs and gives 0, and so does padding in percent, which pages use to
    // shape a box.
    const std::pair<std::string, int32_t> kCases[] = {
        {"<p>a<p>b", 270},
        {"<div style='margin:10px 0'>a</div><div style='margin:20px 0'>b</div>", 300},
        {"<div style='margin:10px 0;padding:5px 0'>a</div><p style='margin:20px 0'>b", 375},
        {"<p style='padding:5px;margin:0;background:red'>a<p style='padding:3px;margin:4px'>b", 180},
        {"<p style='margin:0'>a<p style='margin:0;border-top:20px solid white'>b", 300},
        {"<p style='margin:0;border-bottom:1px solid;padding:9px'>a<p style='margin:0'>b", 0},
        {"a<ul><li>b</ul>", 270},
        {"<ul><li>a</ul>b", 270},
        {"<ul><li>a<ol><li>b</ol></ul>", 0},
        {"a<ul style='margin:0'><li>b</ul>", 0},
        {"a<pre>b</pre>", 270},
        {"<div style='padding-bottom:50%'>a</div>b", 0},
    };
    for (const auto& [page, gap] : kCases) {
        const auto document = ReadWebPage(page);
        const auto attrOf = [&](const CLine* line) {
            return document->m_ParaAttrPool.get(line->m_nParaAttr);
        };
        const CLine* first = getFirstLine(*document);
        // The gap is the sum of the space after the first line and before the second. The reader
        // therefore has to share the collapsed margin out between the two, since storing both
        // margins in full would give 450 in the second case instead of 300.
        EXPECT_EQ(attrOf(first).spaceAfter + attrOf(first->getNextInList()).spaceBefore, gap) << page;
    }
}

// Style sheets often switch off the raising of sup and sub and then move them by position. That
// must still come out as a script effect. The three raised or lowered letters then keep 240 as
// their size in spite of the 75%, but e, which stays on the line, is really smaller: 75% of 240 is
// 180.
TEST(WebPage, RaisedAndLoweredTextStaysSoHoweverThePageDoesIt) {
    const auto document = ReadWebPage(
        "<style>sub,sup{font-size:75%;position:relative;vertical-align:baseline}sup{top:-.5em}</style>"
        "a<sup>b</sup><sub>c</sub><span style='vertical-align:super;font-size:smaller'>d</span>"
        "<sup style='vertical-align:baseline;position:static'>e</sup>");
    std::vector<std::pair<int, int>> scriptsAndSizes;
    // The mark at the end of the line has a look of its own and would add an entry to the list, so
    // it is passed over.
    for (const CTextChar& cell : getFirstLine(*document)->m_Chars)
        if (!IsLineEndChar(cell))
            scriptsAndSizes.emplace_back(document->getCharAttr(cell).effects & kScript,
                                         document->getCharAttr(cell).size);
    EXPECT_EQ(scriptsAndSizes,
              (std::vector<std::pair<int, int>>{
                  {0, 240}, {kSuperscript, 240}, {kSubscript, 240}, {kSuperscript, 240}, {0, 180}}));
}

// A list, a div or a second p ends the open paragraph even without a closing tag, so its centring
// must not spread to what follows. In the third page the rule drawn by hr is a line of its own and
// makes up the third alignment.
TEST(WebPage, ABlockEndsTheParagraphBeforeIt) {
    for (const char* page : {"<p align=center>a<ul><li>b</ul>c", "<p align=center>a<div>b</div>c",
                             "<p align=center><font size=5><span>a<p>b<hr>"}) {
        const auto document = ReadWebPage(page);
        std::vector<ParaAlign> alignments;
        for (const CLine* line = getFirstLine(*document); line; line = line->getNextInList())
            alignments.push_back(document->m_ParaAttrPool.get(line->m_nParaAttr).align);
        EXPECT_EQ(alignments, (std::vector{ParaAlign::center, ParaAlign::left, ParaAlign::left})) << page;
    }
}

// An empty dir attribute says nothing, so the direction of the body holds. With dir=auto the first
// letter with a direction decides: digits, < and the blank are passed over, so the fourth page is
// read from the right because of its Hebrew word, and the fifth from the left because a comes
// first.
TEST(WebPage, AParagraphHasTheDirectionOfItsPageOrOfItsText) {
    for (const auto& [page, isRightToLeft] : std::initializer_list<std::pair<std::string, bool>>{
             {"<html dir=rtl><p>a", true},
             {"<html dir=rtl><p dir=ltr>a", false},
             {"<body dir=rtl><p dir=>a", true},
             {"<meta charset=utf-8><body dir=auto><p>1 &lt;<b>שלום</b> a", true},
             {"<meta charset=utf-8><body dir=rtl><p dir=auto>&nbsp;a שלום", false},
         }) {
        const auto document = ReadWebPage(page);
        const CParaAttr& paragraph = document->m_ParaAttrPool.get(getFirstLine(*document)->m_nParaAttr);
        EXPECT_EQ(paragraph.rightToLeft, isRightToLeft) << page;
        // No page states an alignment, so it has to follow from the direction.
        EXPECT_EQ(paragraph.align, isRightToLeft ? ParaAlign::right : ParaAlign::left) << page;
    }
}

// Percentages count from the nearest box with a width, and a limit on the width shrinks the height
// in proportion.
TEST(WebPage, APictureIsAsWideAsItsBoxAllows) {
    // In twips, 28 by 30 pixels are 420 by 450. Half of a box of 56 pixels is 28 again. A limit of
    // 14 gives 210 by 225, and where the page had asked for 28 by 60, halving the width halves the
    // height to 30, or 450. With height:auto the height attribute of 90 is dropped and the shape
    // of the picture itself counts.
    const std::pair<std::string, VxPoint> kCases[] = {
        // a missing picture has 28 x 30 pixels
        {"<img src=x>", {420, 450}},
        {"<div style='width:56px'><img src=x style='width:50%'></div>", {420, 450}},
        {"<figure style='max-width:14px'><div><img src=x width=100%></div></figure>", {210, 225}},
        {"<img src=x width=50 height=90 style='width:14px;height:auto'>", {210, 225}},
        {"<img src=x width=28 height=60 style='max-width:14px'>", {210, 450}},
        {"<table><td style='width:56px'><img src=x width=100%></table>", {840, 900}},
        {"<table width=100><td width=28><img src=x width=100%><td>text</table>", {420, 450}},
        {"<table width=61 cellpadding=0 cellspacing=0><td width=1><img src=x width=100%></table>",
         {910, 975}},
    };
    for (const auto& [page, size] : kCases) {
        const auto document = ReadWebPage(page);
        // Takes the first frame marked as a picture. The result is used without a check, so a page
        // added here must contain one.
        const auto picture = std::ranges::find_if(document->m_Frames, &CFrame::m_bPictureFrame);
        EXPECT_EQ(VxPoint(picture->getWidth(), picture->getHeight()), size) << page;
    }
}

// The letters are red, and so is a border that names no colour or names currentColor. The order of
// the parts does not matter. Paragraphs and table cells keep their borders in different places, so
// both are looked at.
TEST(WebPage, ABorderWithoutAColourHasThatOfTheText) {
    for (const auto& [border, color] : {std::pair("1px solid", 0x0000FFu),
                                        {"1px currentColor solid", 0x0000FFu},
                                        {"1px solid blue", 0xFF0000u}}) {
        const std::string style = "style='color:red;border:" + std::string(border) + "'>a";
        const auto paragraph = ReadWebPage("<p " + style);
        EXPECT_EQ(paragraph->m_ParaAttrPool.get(getFirstLine(*paragraph)->m_nParaAttr).borderColor, color);
        const auto table = ReadWebPage("<table><td " + style + "</table>");
        EXPECT_EQ(table->m_Frames.getFirst()->getTable()->getFirstCell()->m_Borders.top.color, color);
    }
}

// Pages use an empty block with one border as a rule between texts. It must leave a line with that
// border, though an empty paragraph is otherwise dropped. Borders on four sides, transparent ones
// and those of a span leave none.
TEST(WebPage, TheBorderOfAnEmptyBlockIsALine) {
    for (const auto& [block, isShown] : {std::pair("<p style='border-top:solid 2px red'></p>", true),
                                         {"<div style='border-bottom:solid 2px red'> </div>", true},
                                         {"<div style='border-top:solid 2px transparent'></div>", false},
                                         {"<p style='border:solid 5px red'></p>", false},
                                         {"<span style='border-top:solid 2px red'></span>", false}}) {
        const auto document = ReadWebPage("<p>a</p>" + std::string(block) + "<p>b</p>");
        const CLine& next = *getFirstLine(*document)->getNextInList();
        // The line after a either is the rule, which has nothing but its end mark, or it is
        // already b with its end mark, which makes two characters.
        EXPECT_EQ(next.getCharCount() == 1, isShown) << block;
        EXPECT_EQ(document->m_ParaAttrPool.get(next.m_nParaAttr).borderColor == 0x0000FF, isShown) << block;
    }
}

// The camera stores the picture lying and notes how it was held. The size in the document must be
// that of the turned picture, 19 pixels wide and 27 high, so the sides have changed places.
TEST(WebPage, APhotoStandsAsTheCameraWasHeld) {
    // In Exif the orientation 6 means that the picture has to be turned a quarter to the right to
    // be seen upright.
    constexpr char kTurnedToTheRight = 6;
    const std::string photo = AsPhoto(ReadTestFile(KX_TEST_DATA "/image/color.jpg"), kTurnedToTheRight);
    const auto document =
        ReadWebPage("<img src='data:image/jpeg;base64," + Base64Encode(BytesOf(photo)) + "'>");
    const CFrame& picture = *document->m_Frames.getFirst();
    EXPECT_EQ(VxPoint(picture.getWidth(), picture.getHeight()), VxPoint(19 * 15, 27 * 15));
}

// The document has pages of its own beside the long page of the screen, and their column must not
// be narrower than a table.
TEST(WebPage, ItsOwnPagesHaveRoomForItsTables) {
    for (const int width : {100, 700, 1200}) {
        auto document = ReadWebPage("<table width=" + std::to_string(width) + "><td>a</table>");
        const CPage& page = *document->m_Pages.getPage(1);
        const int32_t table = document->m_Frames.getFirst()->getWidth();
        EXPECT_GE(page.m_pColumns->getFirst()->getWidth(), table);
        // Compares two truths: the left margin is smaller than the default exactly when the table
        // is wider than 100 pixels. A small table must not change the margins.
        EXPECT_EQ(page.m_Setup.marginLeft<CPageSetup().marginLeft, width> 100);
    }
}

// A look through the rest of the page at each of them would take minutes.
TEST(WebPage, OpensAtOnceHoweverManySectionsAndScriptsNeverEnd) {
    // None of these starts is ever closed. The scripts are the hard case: inside <!--<script> the
    // first closing tag ends only the inner script, so the outer one is still open.
    for (const std::string start : {"<![if !mso]>", "<![if !vml]>", "<script><!--<script></script>"}) {
        std::string starts;
        for (int i = 0; i < 50000; ++i) starts += start;
        EXPECT_EQ(OutlineOf(*ReadWebPage(starts + "x")), "x|") << start;
    }
    // The same number of openings, now with one end behind x. Both letters must be shown, and the
    // search for the ends must not start anew for each opening.
    std::string nested;
    for (int i = 0; i < 50000; ++i) nested += "<![if !mso]>";
    EXPECT_EQ(OutlineOf(*ReadWebPage(nested + "x<![endif]>y")), "xy|");
}

// Each sheet makes some simple way of matching or reading explode: long sibling chains that match
// nothing, one selector of 20000 steps, a colour nested 20000 deep. The test has no time limit of
// its own; a slow reader shows up as a run that seems to hang.
TEST(WebPage, OpensAtOnceWhateverItsStyleSheetAsksFor) {
    const auto repeated = [](std::string_view text, int count) {
        std::string all;
        while (count-- > 0) all += text;
        return all;
    };
    // Every rule meets 2000 paragraphs that are siblings. A content text of 100000 letters put
    // before each of them would make 200 million characters if it were taken as it is.
    const std::string paragraphs = repeated("<p class='a b c'>x", 2000);
    for (const std::string& rules :
         {"p.z" + repeated("~p", 20) + "{color:red}", repeated("p+", 20000) + "p{color:red}",
          repeated("*.z ~ *{color:red}", 500), "p:before{content:'" + repeated("y", 100000) + "'}",
          "p{color:" + repeated("color-mix(in srgb,", 20000) + "red}"}) {
        const std::string outline = OutlineOf(*ReadWebPage("<style>" + rules + "</style>" + paragraphs));
        // The letter x occurs once in each paragraph and in none of the generated texts, so the
        // count shows that no paragraph was lost. The message is cut to 20 characters because the
        // rules are huge.
        EXPECT_EQ(std::ranges::count(outline, 'x'), 2000) << rules.substr(0, 20);
    }
}

// A layer stands in a frame of its own, shown by brackets. Text that fills a page must stay in the
// column even if its div is shifted a little, or it could not flow from page to page.
TEST(WebPage, OnlyABoxWithAPlaceIsALayer) {
    std::string long_text;
    for (int i = 0; i < 50; ++i) long_text += "<p>some words that fill a page";
    const std::string column = OutlineOf(*ReadWebPage(long_text));
    // The outline of the plain text serves as the expected value, so the div must make no
    // difference at all.
    EXPECT_EQ(OutlineOf(*ReadWebPage("<div style='position:relative;left:9px'>" + long_text)), column);
    // A div that is centred by auto margins is ordinary text, while a short one with a margin or a
    // place of its own is a box. An absolute div inside a relative one that carries text is taken
    // into the text, in its order.
    ExpectOutlines(
        {{"<div style='position:relative;margin:0 auto;width:600px'>a</div>", "a|"},
         {"<div style='position:relative;margin-left:9px'>a</div>", "[a|]|"},
         {"<div style='position:absolute;left:9px'>a</div>", "[a|]|"},
         {"a<div style='position:relative'>b<div style='position:absolute;left:9px;top:9px'>c</div></div>d",
          "a|b|c|d|"}});
}

// Covers scripts, comments, conditional sections, selectors, media queries and the common ways to
// hide something by size, clip or place. Where a rule waits for a script, as with v-cloak, the
// text is shown, because no script will run here to reveal it.
TEST(WebPage, WhatIsNotForTheReaderStaysUnseen) {
    // The list of eight shows how the selectors add up. The first and last children go, 2n + 4
    // takes 4, 6 and 8, and the seventh goes by itself, which leaves b, c and e. Of the two
    // paragraphs behind it, i goes as the neighbour of the list. A broken selector in a group,
    // like [x=], must not undo the others. A font size of 0 also hides a child of 2em, since twice
    // nothing is nothing, but not one of 9pt.
    ExpectOutlines({
        {"<title>t</title><script>if (a<b) '</scripts>'</SCRIPT >a<style>p{}</style><!-- [x] -->b", "ab|"},
        {"a<script><!--\nwrite('<script>x</script>y');\n--></script>b<script><!--</script>c", "abc|"},
        {"<![if !supportLists]>1<![endif]>a<![if !vml]>x[1]<![endif]>b<!--[if IE]>x<![endif]-->", "1ab|"},
        {"<style>.x{display:none!important} @media print{a{} p{display:none}}</style><p>a<p class='b X'>b",
         "a|"},
        {"<table><tbody style='display:none'><tr><td>a</tbody><tr><td>b</table>", "[b|]|"},
        {"<style>li:first-child, li:last-child, li:nth-child( 2n + 4 ), li:NTH-CHILD(7), p:nth-child(-n+2), "
         "td:hover, ul + p{display:none}</style><ul><li>a<li>b<li>c<li>d<li>e<li>f<li>g<li>h</ul><p>i<p>j",
         "●\tb|●\tc|●\te|j|"},
        {"<style>p:not(.x):not(:first-child), p:not(.y, i:not(b{display:none}</style><p>a<p>b<p class=x>c",
         "a|c|"},
        {"<style>[title], p[class~=b], p[lang|=en], [id^=\"x y\"], a[href$='.pdf' i], [v-cloak], "
         "[x=]{display:none}"
         "</style><p title>a<p class='a b'>b<p class=bc>c<p lang=en-GB>d<p id='x yz'>e<p v-cloak>f</p>"
         "<a href=g.PDF>g</a><a href=h.html>h</a>",
         "c|f|h|"},
        {"<style>h2+p, h3 ~ p:not([id]), ul>li + li{display:none}</style><h2>a</h2><p>b<p>c<h3>d</h3><p>e"
         "<p id=f>f</p><ul><li>g<li>h</ul>",
         "a|c|d|f|●\tg|"},
        {"<style>tr:nth-child(odd), tr:nth-child(even) td:last-child{display:none}</style><table><thead><tr>"
         "<td>a<tr><td>b<td>c<tbody><tr><td>d<tr><td>e<td>f</table>",
         "[b|][e|]|"},
        {"<style>@import url(x?a;b) ; p{display:none}</style><style media=print>b,i{display:none}</style>"
         "<style>@media screen{a{} div{display:none}} h1{display:none}</style><p>a</p><b>b</b><div>c</div>"
         "<h1>d</h1>",
         "b|"},
        {"<font style='display:none'>a<img src=x></font>b", "b|"},
        // A page is some 800 pixels wide.
        {"<style>@media (min-width:40em){p{display:none}} @media only screen and (max-width:500px),print{b{"
         "display:none}} @media not print{i{display:none}} @media (width>=2000px){u{display:none}}</style>"
         "<p>a</p><b>b</b><i>c</i><u>d</u>",
         "bd|"},
        {"<style>@media not (prefers-color-scheme:dark){b{display:none}} @media "
         "(prefers-color-scheme:light){i{"
         "display:none}} @media (prefers-color-scheme:dark){u{display:none}}</style><b>a</b><i>b</i><u>c</u>",
         "c|"},
        {"<style media='screen and (max-width:30em)'>b{display:none}</style><style>.s{position:absolute;clip:"
         "rect(0 0 0 0)} .l{position:absolute;left:-9999px}</style><b>a</b><i class=s>b</i><a class=l>c</a>"
         "<i style='clip:rect(0,0,0,0)'>d</i>",
         "ad|"},
        {"a<template><td>b</template><video src=x>c</video><div hidden>d</div><dialog>e</dialog>f", "af|"},
        {"<h1>a<a href=x style='visibility:hidden'>b<img src=c></a></h1>d<b hidden>e</b>", "a|d|"},
        {"<style>.x{display:block}</style><div hidden class=x>a</div><dialog open>b</dialog>", "a|b|"},
        {"<div style='font-size:0'>a<i style='font-size:2em'>b</i> <b style='font-size:9pt'>c</b> "
         "<u>d</u></div>e",
         "c|e|"},
        {"<table><thead><td>a<tfoot><td>c<tbody><td>b</table>", "[a|][b|][c|]|"},
    });
}

// The object sits in a hidden textarea and would be put into the page by the script that follows.
// As no script runs, the reader has to do it, and the picture must land between a and b.
TEST(WebPage, AnObjectThatAScriptWouldWriteIsInItsPlace) {
    ExpectOutlines(
        {{"a<textarea id=xword_dummy_area_1 style='display:none'><object data=x></object></textarea>"
          "<script>write_xword_dummy_area(1);</script>b",
          "a#b|"}});
}

// The declared charset is followed unless the bytes speak against it.
TEST(WebPage, IsReadInTheCharsetThatItDeclares) {
    // The name iso-8859-1 is read as windows-1252, so byte 93 is a quotation mark. A page that was
    // readable enough to declare utf-16 in single bytes cannot be UTF-16 and is read as UTF-8. The
    // Japanese page is valid UTF-8 in spite of its label. The last two have no label at all: zero
    // bytes tell the first, a byte order mark the second. Their lengths are passed because a zero
    // byte would end the string.
    ExpectOutlines({
        {"<head><meta http-equiv=Content-Type content='text/html; charset=windows-1251'>\xC4\xE0", "Да|"},
        {"<head><meta charset=iso-8859-1>\x93\xE4", "“ä|"},
        {"<!doctype html><meta charset=CP1251>\xC4\xE0", "Да|"},
        {"<head><meta charset=utf-16>ä", "ä|"},
        {"<?xml version='1.0' encoding='windows-1251'?><p>\xC4\xE0", "Да|"},
        {"<meta charset=shift_jis>更新日", "更新日|"},  // declared for the page that this is a copy of
        {"<meta charset=iso-8859-1>A-\xC4\x93", "A-Ä“|"},
        {std::string("<\0p\0>\0a\0\x14\4", 10), "aД|"},
        {std::string("\xFE\xFF\0a\x04\x14", 6), "aД|"},
    });
}

// Three things compete: the strength of the selector, the order of the rules and the style of the
// element. The size of 150% comes last for div p, so it beats 20pt, and it counts from the size
// around the paragraph: 1.5 times 240 is 360.
TEST(WebPage, RulesApplyBySpecificityAndThenInTheirOrder) {
    const auto document = ReadWebPage(
        "<style>#a{color:lime} div p{color:red;font-size:20pt} p{color:blue;font:italic 9pt X} "
        "p:hover{color:gray}"
        "div p{font-size:150%}</style><div><p>a<p id=a>b<p id=a style='COLOR:#00F'>c</div><p>d");
    // From a to d: red by div p, lime by the id, blue by its own style although the id is the
    // same, and blue by the plain p rule. Only d lies outside of the div and has the 9 points, or
    // 180, of that rule. Italic is set by no stronger rule, so it holds for the four of them.
    const std::pair<uint32_t, int> expected[] = {
        {0x0000FF, 360}, {0x00FF00, 360}, {0xFF0000, 360}, {0xFF0000, 180}};
    const CLine* line = getFirstLine(*document);
    for (const auto& [color, size] : expected) {
        const CCharAttr& look = document->getCharAttr(*line->getFirstChar());
        EXPECT_EQ(look.textColor, color);
        EXPECT_EQ(look.size, size);
        EXPECT_TRUE(look.effects & kItalic);
        line = line->getNextInList();
    }
}

// The sibling that a rule asks for may lie behind other candidates that look alike, so a search
// that gives up at the first one would miss it. For e the rule needs a p before it whose parent is
// a div with class x. For g it needs the outer of two nested divs, since only that one follows the
// h2. The div around h follows another div, so h stays black.
TEST(WebPage, RulesForSiblingsFindThemAlsoBehindOthersLikeThem) {
    const auto document = ReadWebPage(
        "<style>i{font-style:normal} h1 ~ p + p{color:red} div.x > p ~ p.y{color:blue} .x h2 + div "
        "p{color:lime}</style>"
        "<h1>a</h1><p>b<p>c<div class=x><p>d<p "
        "class=y>e<h2>f</h2><div><div><p>g</div></div><div><p>h</div></div>");
    // Looking up a colour that is not in the map adds a zero character, which makes the comparison
    // fail instead of going unnoticed.
    std::map<uint32_t, char> letters{{0, '-'}, {0x0000FF, 'r'}, {0xFF0000, 'b'}, {0x00FF00, 'l'}};
    std::string colors;
    for (const CLine* line = getFirstLine(*document); line; line = line->getNextInList())
        colors += letters[document->getCharAttr(*line->getFirstChar()).textColor];
    EXPECT_EQ(colors, "--r-b-l-");
}

// The colours of the letters in the cells of a table.
TEST(WebPage, RulesReachTheRowsOfAGroupAndTheChildrenOfAnElement) {
    // The rows behind the thead have no tbody in the text, but one is implied, as in HTML. So
    // tbody>tr>td matches them and makes them blue, while table>tr>td finds nothing. The rule
    // a:link must leave cells alone.
    const auto document = ReadWebPage(
        "<style>thead{color:red} thead th{font-size:20pt} tbody>tr>td{color:blue} table>tr>td{color:lime} "
        "a:link{color:red} td>b{font-size:30pt}</style><table><thead><tr><th>a</thead><tr><td>b<tr><td><i>"
        "<b>c</b></i></table>");
    std::vector<std::pair<uint32_t, int>> looks;
    for (const CFrame* cell : document->m_Frames.getFirst()->getTable()->getCellFrames()) {
        const CCharAttr& look = document->getCharAttr(*cell->getFirstLine()->getFirstChar());
        looks.emplace_back(look.textColor, look.size);
    }
    EXPECT_EQ(looks,
              (std::vector<std::pair<uint32_t, int>>{{0x0000FF, 400}, {0xFF0000, 240}, {0xFF0000, 600}}));
}

// Each style is put into a rule for p and compared by its colour, its size and its right indent. A
// value that cannot be read must leave the one before it in force.
TEST(WebPage, ValuesAreReadInEachOfTheirForms) {
    struct Case {
        std::string style;
        uint32_t color;
        int size;
        int rightIndent;
    };
    // Half transparent red on white gives 0x8080FF. An alpha of cc is 204 of 255, so 51 of white
    // shines through and the colour is 0x3333FF. The root size is 16 pixels: 1.5rem is 24 pixels
    // or 360 twips, and with 50% on html 1rem is 8 pixels or 120. A hue of 480 degrees is the same
    // as 120, green. A variable that refers to itself has no value, so the text stays black.
    const Case kCases[] = {
        {"color: rgb(0, 128, 255); font-size: 150%", 0xFF8000, 360, 0},
        {"color:RGBA(100% 0% 0% / 50%);font-size:x-large;margin-right:1in", 0x8080FF, 480, 1440},
        {"color:red;color:rgba(0,0,0,0);font-size:smaller;margin:0 10pt", 0x0000FF, 199, 200},
        {"color:rgb(1;font:large Times New Roman", 0, 360, 0},
        {"font:bold 1.5rem / 1.6 Arial;margin-right:1rem", 0, 360, 240},
        {"font:12vw/2 Arial", 0, 240, 0},
        {"color:#fff;background:url(x.png)", 0, 240, 0},
        {"color:#ff0000cc;background:var(--x)", 0x3333FF, 240, 0},
        {"color:#f008", 0x7777FF, 240, 0},
        {"color:#fff;background:linear-gradient(90deg, rgba(0, 0, 9, 0.5), red)", 0xFFFFFF, 240, 0},
        {"color:#eee;background:#123 url(x.png)", 0xEEEEEE, 240, 0},
        {"--a:#0000ff;color:var(--c);background:var(--d, var(--x, rgb(1, 2, 3)))}"
         "body{--c: var( --b );--b:#ff0000",
         0x0000FF, 240, 0},
        {"color:hsl(480deg, 100%, 50%)", 0x00FF00, 240, 0},
        {"color:var(--a);margin-right:var(--x)}:root{--a:var(--a);--x:12px", 0, 240, 180},
        {"}html{font-size:50%}p{font-size:2rem;margin-right:1rem", 0, 240, 120},
    };
    for (const auto& [style, color, size, rightIndent] : kCases) {
        // The style stands between p{ and }, so a case may close that rule and open others, as
        // those for body, :root and html do. Its last rule must be left open for the final brace.
        const auto document = ReadWebPage("<style>p{" + style + "}</style><p>a");
        const CLine& line = *getFirstLine(*document);
        EXPECT_EQ(document->getCharAttr(*line.getFirstChar()).textColor, color) << style;
        EXPECT_EQ(document->getCharAttr(*line.getFirstChar()).size, size) << style;
        EXPECT_EQ(document->m_ParaAttrPool.get(line.m_nParaAttr).rightIndent, rightIndent) << style;
    }
    // The closing h1 also ends the h2 that was opened inside it, so c has the normal size of 12
    // points again.
    const auto document = ReadWebPage("<h1>a<h2>b</h1>c");
    EXPECT_EQ(document->getCharAttr(*getLastLine(*document)->getFirstChar()).size, 240);
}

// A document goes on to other programs, so names that exist on one system alone, like
// -apple-system or SFMono-Regular, are passed over for a name that is widely known. An unknown
// name is kept before sans-serif, but before monospace Courier New is taken.
TEST(WebPage, TextHasATypefaceThatOtherProgramsKnow) {
    const std::pair<std::string, std::u16string> kCases[] = {
        {"Arial, serif", u"Arial"},
        {"sans-serif", u"Arial"},
        {"-apple-system, BlinkMacSystemFont, 'Segoe UI', sans-serif", u"Arial"},
        {"'My Own Face', monospace", u"Courier New"},
        {"SFMono-Regular, 'Consolas', monospace", u"Consolas"},
        {"'My Own Face', sans-serif", u"My Own Face"},
    };
    for (const auto& [families, name] : kCases) {
        const auto document = ReadWebPage("<p style=\"font-family:" + families + "\">a");
        const int32_t font = document->getCharAttr(*getFirstLine(*document)->getFirstChar()).fontIdLatin;
        EXPECT_EQ(document->m_FontTable->getFont(font)->faceName.view(), name) << families;
    }
}

// Browsers show monospace text at 13 pixels where other text has 16, so 240 twips become 195. With
// 2em it is 390.
TEST(WebPage, CodeIsSmallerUnlessThePageStatesItsSize) {
    // The smaller size holds just for the generic family alone. Writing monospace twice, or naming
    // Consolas, is enough to get 240, and a size stated in points by an outer element is inherited
    // unchanged.
    const std::pair<const char*, int32_t> kCases[] = {
        {"<code>a", 195},
        {"<pre><code>a", 195},
        {"<pre style='font-size:2em'>a", 390},
        {"<code style='font-family:monospace,monospace'>a", 240},
        {"<code style='font-family:Consolas,monospace'>a", 240},
        {"<div style='font-size:10pt'><code>a", 200},
        {"<pre><span style='font-family:Arial'>a", 240},
    };
    for (const auto& [page, size] : kCases) {
        const auto document = ReadWebPage(page);
        EXPECT_EQ(document->getCharAttr(*getFirstLine(*document)->getFirstChar()).size, size) << page;
    }
}

// The short form background sets the colour too, even if it does not name one, so it clears the
// red. The property background-image leaves the colour as it is, and a value that cannot be read
// drops the whole later declaration.
TEST(WebPage, ABackgroundStaysUntilALaterRuleTakesItBack) {
    for (const auto& [later, isShown] : std::initializer_list<std::pair<std::string, bool>>{
             {"background:none", false},
             {"background:0 0", false},
             {"background:transparent none repeat", false},
             {"background-color:rgba(0, 0, 0, 0)", false},
             {"background-image:none", true},
             {"background:unknown(1)", true},
         }) {
        const auto document = ReadWebPage("<style>p{background:red}p{" + later + "}</style><p>a");
        const CParaAttr& paragraph = document->m_ParaAttrPool.get(getFirstLine(*document)->m_nParaAttr);
        EXPECT_EQ(paragraph.shadeColor != ParaShading::kNone, isShown) << later;
    }
}

// A paragraph can have one opaque shade, so a translucent one is mixed with what lies behind it:
// 0.2 of white on black is 51 or 0x33, and 0.2 of black on white leaves 204 or 0xCC. A gradient
// gives its first colour, unless it covers no more than a strip or a line, which is no shade for
// the whole paragraph.
TEST(WebPage, ATranslucentBackgroundShowsWhatIsBehindIt) {
    const std::pair<std::string, uint32_t> kPages[] = {
        {"<body bgcolor=black><p style='background:rgba(255,255,255,.2)'>a", 0x333333},
        {"<p style='background:rgba(0,0,0,.2)'>a", 0xCCCCCC},
        {"<div style='background:#000'><p style='background:#ffffff33'>a</div>", 0x333333},
        {"<p style='background:linear-gradient(#000,#fff)'>a", 0x000000},
        {"<p style='background:linear-gradient(to top, transparent 90%, #f00 90%)'>a", ParaShading::kNone},
        {"<p style='background-image:linear-gradient(#000,#000);background-size:1px 1px;"
         "background-repeat:repeat-x'>a",
         ParaShading::kNone},
    };
    for (const auto& [page, shade] : kPages) {
        const auto document = ReadWebPage(page);
        EXPECT_EQ(document->m_ParaAttrPool.get(getFirstLine(*document)->m_nParaAttr).shadeColor, shade)
            << page;
    }
}

// Of each letter: whether it is bold, its size in points and its colour as the page has it.
std::string LooksOf(const std::string& page) {
    // Walks the lines of the page and writes one entry per letter, such as b*12red, with a blank
    // between entries. Lines inside tables are not reached, so letters in cells are missing from
    // the result. Colours other than pure red and blue are left out, and the division drops parts
    // of a point.
    const auto document = ReadWebPage(page);
    std::string looks;
    for (const CLine* line = getFirstLine(*document); line; line = line->getNextInList()) {
        for (const CTextChar& cell : line->m_Chars) {
            if (!IsPlainTextCharacter(cell) || IsLineEndChar(cell)) continue;
            const CCharAttr& look = document->getCharAttr(cell);
            looks += std::string(looks.empty() ? "" : " ") + static_cast<char>(cell.code) +
                     (look.effects & kBold ? "*" : "") + std::to_string(look.size / 20) +
                     (look.textColor == 0x0000FF   ? "red"
                      : look.textColor == 0xFF0000 ? "blue"
                                                   : "");
        }
    }
    return looks;
}

// An end tag may come in the wrong order, or behind the end of the paragraph in which its style
// began. The style then goes on in the next paragraph until its own end, and an end tag closes
// just the style that it names.
TEST(WebPage, StylesOfMarkersReachWhatFollowsUntilTheirEnd) {
    // In the first mixed case i outlives the em around it, so c loses the red and the 20 points
    // together with em. The end of b inside the table cell must not close the b that was opened
    // outside, which is why c is still bold. An unclosed small goes on into the next paragraph, so
    // a second one inside it goes from 10 points to 8.
    for (const auto& [page, looks] : std::initializer_list<std::pair<std::string, std::string>>{
             {"<b style='font-weight:normal'>a</b><b>b</b>c", "a12 b*12 c12"},
             {"<b>a<span style='font-weight:400'>b</span>c</b>", "a*12 b12 c*12"},
             {"<em style='font-size:20pt;color:red'>a<i>b</em>c</i>d", "a20red b20red c12 d12"},
             {"<p><b style='font-size:20pt'>a<p>b</b>c", "a*20 b*20 c12"},
             {"<b><p>a</b>b<p>c", "a*12 b12 c12"},
             {"<b>a<table><td></b>b</table>c</b>d", "a*12 c*12 d12"},
             {"<p><font size=5>a<small style='color:red'>b<p>c</small>d</font>e",
              "a17 b14red c14red d17 e12"},
             {"<p><font size=5>a<small style='color:red'>b<center>c</center>d</small>e<h6>f</h6>g</font>h",
              "a17 b14red c14red d14red e17 f*8 g17 h12"},
             {"<p><small>a<div>b</div><p><small>c<div>d</div><p><small>e", "a10 b10 c8 d10 e8"},
             {"<a href=x>a<b style='color:red'>b</b></a><b style='color:red'>c<a href=x>d</a></b>",
              "a12blue b*12red c*12red d*12blue"},
         })
        EXPECT_EQ(LooksOf(page), looks) << page;
}

// A quotation is indented by 40 pixels, or 600 twips, on both sides. The inner one states its own
// margins, 10 points on the left and none on the right, and these add to the outer ones: 600 + 200
// = 800 on the left and 600 on the right. Behind both of them everything is back at zero.
TEST(WebPage, AQuotationIsIndentedUnlessItSaysOtherwise) {
    const auto document = ReadWebPage(
        "<blockquote>a<blockquote style='margin:0 0 0 10pt;border-left:1px "
        "solid'><p>b</blockquote></blockquote>"
        "c");
    std::vector<std::array<int, 3>> indentsAndSides;
    for (const CLine* line = getFirstLine(*document); line; line = line->getNextInList()) {
        const CParaAttr& format = document->m_ParaAttrPool.get(line->m_nParaAttr);
        indentsAndSides.push_back({format.leftIndent, format.rightIndent, format.borderSides});
    }
    EXPECT_EQ(indentsAndSides,
              (std::vector<std::array<int, 3>>{{600, 600, 0}, {800, 600, kBorderLeft}, {0, 0, 0}}));
}

// A page gives a list space as a whole and none between its items. When a new item is typed at the
// end, the space below the list must move on to the new last item.
TEST(WebPage, ANewItemStandsAsCloseAsTheOthersAndIsNoLink) {
    const auto document = ReadWebPage("<ul><li>a<li><a href=x>b</a></ul><p>c");
    finishLoading(*document);
    CLine& last = *getFirstLine(*document)->getNextLine();
    // The space between two lines is what the upper one leaves below plus what the lower one adds
    // above. The line must have one before it, since that is followed without a check.
    const auto gapAbove = [&](CLine& line) {
        return getSpaceBelow(*document, *line.getPrevLine()) + getAddedSpace(*document, line);
    };
    const int32_t below = gapAbove(*last.getNextLine());
    EXPECT_GT(below, 0);
    // The caret goes in front of the end mark of the last item, which is also the end of the link.
    // Typing there must not carry the link's look on.
    editTextAt(*document, {&last, last.getCharCount() - 1});
    ASSERT_TRUE(typeChar(*document, u'\n') && insertText(*document, u"new"));
    CLine& added = *document->m_Caret->getLine();
    // The space between the old and the new item has to be gone, and the next check finds it
    // again, unchanged, between the new item and c.
    EXPECT_EQ(gapAbove(added), 0);
    EXPECT_EQ(gapAbove(*added.getNextLine()), below);
    // The last character is the end mark, so the one before it is the last letter that was typed.
    // It must be black and without underline.
    const CCharAttr& look = document->getCharAttr(*added.getChar(added.getCharCount() - 2));
    EXPECT_EQ(std::pair(look.effects & kUnderline, look.textColor), std::pair(0, 0u));
}

// A border cannot enclose a group of paragraphs directly, so each paragraph in the div gets the
// same border and the same space, and they look like one frame.
TEST(WebPage, ABoxFramesAllParagraphsInIt) {
    const auto document = ReadWebPage(
        "<style>.x{border:1px solid;padding:0 10px}</style><div class=x><p>a<ul><li>b"
        "</ul><table><td>c</table><p style='border-left:3px solid'>d</p>"
        "<p style='background:red;padding:0'>e</div>f");
    std::vector<std::pair<int, int>> sidesAndSpace;
    for (const CLine* line = getFirstLine(*document); line; line = line->getNextInList()) {
        const CParaAttr& format = document->m_ParaAttrPool.get(line->m_nParaAttr);
        sidesAndSpace.emplace_back(format.borderSides, format.borderSpaceLeft);
        EXPECT_EQ(format.rightIndent, format.borderSpaceRight);
    }
    // Five lines lie in the box: a, the item b, the line that holds the table, d and e. The
    // padding of 10 pixels is 150 twips. The border of d and the padding of e must not change
    // this, or the frame would break apart there. The line f is outside and has neither.
    constexpr int kAll = kBorderTop | kBorderRight | kBorderBottom | kBorderLeft;
    EXPECT_EQ(sidesAndSpace, (std::vector<std::pair<int, int>>{
                                 {kAll, 150}, {kAll, 150}, {kAll, 150}, {kAll, 150}, {kAll, 150}, {0, 0}}));
    // A short text in a border becomes a box of its own, but a long one, like a whole mail, stays
    // in the column so that it can run over several pages.
    const std::string mail(5000, 'm');
    ExpectOutlines(
        {{"<div style='border:1px solid red'>a</div>", "[a|]|"},
         {"<div style='border:1px solid red'>" + mail + "</div>", mail + "|"},
         {"<div style='position:absolute;left:9px'><div></div></div>a", "a|"},
         {"<div style='border:none;border-left:1px solid red'>a quotation</div>", "a quotation|"}});
}

// Neighbouring paragraphs with equal borders and shading are drawn as one box. Two boxes of the
// page that look alike must therefore differ in something stored, or they would melt together.
TEST(WebPage, BoxesThatFollowEachOtherAreNotOne) {
    const std::pair<std::string, int> kCases[] = {
        {"<div style='border:1px solid'>a<p>b</div><div style='border:1px solid'>c</div>", 2},
        {"<div style='border:1px solid'>a<br><table><td>b</table>c</div>", 1},
        {"<ul><li style='border-bottom:1px solid'>a<li style='border-bottom:1px solid'>b", 2},
        {"<div style='background:red;margin:9px'>a</div><div style='background:red;margin:9px'>b</div>", 2},
        {"<p style='background:red;margin:0'>a<p style='background:red;margin:0'>b", 1},
        {"<div style='border:1px solid'><p style='background:red'>a<p style='background:red'>b</div>", 1},
    };
    // Counts the different pairs of border and shading on a page. The line that holds a table is
    // left out, since it is no text of the box. Two red paragraphs without a margin may count as
    // one, because they touch in a browser as well; with margins of 9 pixels they are two.
    for (const auto& [page, count] : kCases) {
        const auto document = ReadWebPage(page);
        std::vector<std::pair<ParaBorder, ParaShading>> boxes;
        for (const CLine* line = getFirstLine(*document); line; line = line->getNextInList()) {
            const CParaAttr& paragraph = document->m_ParaAttrPool.get(line->m_nParaAttr);
            const std::pair box(paragraph.border(), paragraph.shading());
            if (!line->m_Holds.table && !std::ranges::count(boxes, box)) boxes.push_back(box);
        }
        EXPECT_EQ(std::ssize(boxes), count) << page;
    }
}

// A plain number is inherited as a factor, so 1.6 becomes 160 percent. A length is inherited as it
// is: 18 pixels are 270 twips. It is exact for normal text but a minimum where a heading or a
// large span would be cut. The value normal stands for 120 percent.
TEST(WebPage, LinesAreAsHighAsTheElementsAroundThemSay) {
    const std::tuple<std::string, LineRule, double> kCases[] = {
        {"<body style='line-height:1.6'><ul><li>a", LineRule::percent, 160},
        {"<!doctype html><body style='line-height:1.6'><table><td><div>a", LineRule::percent, 160},
        {"<body style='line-height:1.6'><table><td>a", LineRule::percent, 120},
        {"<div style='line-height:2'><p style='line-height:normal'>a", LineRule::percent, 120},
        {"<div style='line-height:18px'><p>a", LineRule::exact, 270},
        {"<div style='line-height:18px'><h1>a", LineRule::atLeast, 270},
        {"<div style='line-height:18px'>a <span style='font-size:40px'>b</span>", LineRule::atLeast, 270},
        {"<p style='line-height:100%'><font style='font-size:26pt'>a", LineRule::percent, 100},
    };
    for (const auto& [page, rule, value] : kCases) {
        const auto document = ReadWebPage(page);
        const CLine* line = getFirstLine(*document);
        // In the pages with a table the first line is the one that holds it, so the walk goes on
        // through its frame to the first line of the first cell. Without a doctype a table does
        // not take over the line height of the body, which is why the third page gives 120 and the
        // second 160.
        if (line->m_Holds.table)
            line = line->getFirstChar()
                       ->getAnchoredFrame(document.get())
                       ->getTable()
                       ->getCellFrames()
                       .front()
                       ->getFirstLine();
        const CParaAttr& paragraph = document->m_ParaAttrPool.get(line->m_nParaAttr);
        EXPECT_EQ(paragraph.lineRule, rule) << page;
        EXPECT_EQ(paragraph.lineValue, value) << page;
    }
}

// The line with c belongs to the outer box alone, but follows a paragraph that has the border of
// the inner box as well.
TEST(WebPage, ABoxWithinABoxHasRoomForTheBorderThatGoesOnBelowIt) {
    const auto document = ReadWebPage(
        "<div style='border:1px solid;padding:20px'>a<div style='border:2px solid'>b</div>c</div>");
    // The third line is c. The padding of 20 pixels is 300 twips within the border, and another
    // 150 stand before the paragraph.
    const CLine& last = *getFirstLine(*document)->getNextInList()->getNextInList();
    EXPECT_EQ(document->m_ParaAttrPool.get(last.m_nParaAttr).borderSpaceTop, 300);
    EXPECT_EQ(document->m_ParaAttrPool.get(last.m_nParaAttr).spaceBefore, 150);
}

// In old pages, those without a doctype or with the transitional one used here, a table starts
// again from the normal size of 12 points, or 240. The strict and the short doctype let the 10
// points of the body through.
TEST(WebPage, TextInATableHasTheSizeAroundItButNotInOldPages) {
    const std::string page = "<body style='font-size:10pt'><table><td>a</table>";
    const std::pair<std::string, int> kCases[] = {
        {"", 240},
        {"<!DOCTYPE HTML PUBLIC '-//W3C//DTD HTML 4.01 Transitional//EN'>", 240},
        {"<!DOCTYPE HTML PUBLIC '-//W3C//DTD HTML 4.01//EN' 'http://www.w3.org/TR/html4/strict.dtd'>", 200},
        {"<!doctype html>", 200},
    };
    for (const auto& [type, size] : kCases) {
        const auto document = ReadWebPage(type + page);
        const CFrame& cell = *getFirstLine(*document)->getFirstChar()->getAnchoredFrame(document.get());
        const CTextChar& letter = *cell.getTable()->getCellFrames().front()->getFirstLine()->getFirstChar();
        EXPECT_EQ(document->getCharAttr(letter).size, size) << type;
    }
}

// The first character of the line is the marker, which has to be red like the list. The last one
// has the look of the link, so it must differ; without that check a page that ignored the link's
// colour would pass too.
TEST(WebPage, AListsMarkersLookLikeItsItemsNotLikeTheLinksInThem) {
    const auto document = ReadWebPage("<ul style='color:red'><li><a href=x style='color:lime'>a</a></ul>");
    const CTextCharArray& cells = getFirstLine(*document)->m_Chars;
    EXPECT_EQ(document->getCharAttr(*cells.begin()).textColor, 0x0000FFu);
    EXPECT_NE(document->getCharAttr(*cells.getLast()).textColor, 0x0000FFu);
}

// A field cannot go over the end of a paragraph, so the link is split into one for a b and one for
// c with the same target. In the address, &copy is followed by =, and HTML leaves such a name in
// an attribute as it is, while &amp; is decoded.
TEST(WebPage, ALinkHasAFieldInEachOfItsParagraphs) {
    const auto document = ReadWebPage("<a href='http://x/?a=1&copy=2&amp;b'>a <b>b</b><p>c</a> d");
    std::vector<std::string> links;
    for (const auto& field : *document->m_FieldList)
        links.push_back(Utf16ToUtf8(field->m_strDisplay) + " " +
                        Utf16ToUtf8(static_cast<CHyperlink&>(*field).m_strTarget));
    EXPECT_EQ(links, (std::vector<std::string>{"a b http://x/?a=1&copy=2&b", "c http://x/?a=1&copy=2&b"}));
}

// A place becomes a bookmark only if a link leads to it, so d gets none, and neither does the bare
// #. The address of é is written in percent signs and has to be decoded before it is compared.
TEST(WebPage, LinksWithinThePageLeadToIdsAndNames) {
    const auto document = ReadWebPage(
        "<a href=#>0</a><a href=#a>1</a><a href=#%C3%A9>2</a><a href=#c>3</a><h2 id=a>a</h2><p><i "
        "id=é>b</i><a name=c "
        "id=c>c</a>"
        "<p id=d>d<p id=a>e<a href=#r>4</a><a href=#t>5</a><table><tr id=r><td>f<td id=t>g</table>");
    std::string places;
    // The names come in the order of the text. Of two elements with id a the first one counts, and
    // the element whose name and id are both c gives one bookmark, not two.
    for (const auto& bookmark : *document->m_BookmarkList) places += Utf16ToUtf8(bookmark->m_strName) + "|";
    EXPECT_EQ(places, "a|é|c|r|t|");
}

// The last part of the base, b, counts as a file, so the relative c takes its place instead of
// being added behind it.
TEST(WebPage, ALinkStartsFromTheBaseOfThePage) {
    const auto document = ReadWebPage("<base href='https://x.org/a/b'><a href=c>c</a>");
    EXPECT_EQ(static_cast<CHyperlink&>(**document->m_FieldList->begin()).m_strTarget, u"https://x.org/a/c");
}

// None of the pieces is closed, so 5000 of them nest as deep as their tags allow, which would
// exhaust the stack of a reader that calls itself for each level. The cell that claims 99999
// columns must not make the grid grow to that size. The last piece is not nested but long.
// Counting x shows that no text was dropped to get there.
TEST(WebPage, EndlessNestingAndLongPagesKeepAllTheirText) {
    for (const char* piece : {"<div>x", "<b>x", "<p><i style='font-size:9pt'>x", "<table><tr><td>x",
                              "<ul><li>x", "<td colspan=99999 rowspan=0>x", "<p>x........"}) {
        std::string page;
        for (int i = 0; i < 5000; ++i) page += piece;
        EXPECT_EQ(std::ranges::count(OutlineOf(*ReadWebPage(page)), 'x'), 5000) << piece;
    }
}

// The star takes what the other columns leave, which is the whole width here since the first has
// none. The second frame must therefore be wide, not half of the page.
TEST(WebPage, AFrameWithoutAWidthIsHidden) {
    const auto document = ReadWebPage("<frameset cols='0,*'><frame srcdoc=a><frame srcdoc=b></frameset>");
    EXPECT_EQ(OutlineOf(*document), "[b|]|");
    EXPECT_GT(document->m_Frames.getFirst()->getWidth(), 9000);
}

// A page may load files from its own site folder, but not from elsewhere on the disk, whether by a
// relative path, a full path or a link in the file system.
TEST(WebPage, LoadsOnlyFilesThatBelongToIt) {
    // The process number keeps test runs side by side from using one folder.
    const std::filesystem::path folder = testing::TempDir() + "pages" + std::to_string(getpid());
    for (const char* inner : {"private", "site/pages/a", "site/pictures"})
        std::filesystem::create_directories(folder / inner);
    for (const char* file : {"private/photo.png", "site/pages/index.html", "site/pages/a/1.png",
                             "site/pages/note.txt", "site/pictures/2.png"})
        std::ofstream(folder / file) << "x";
    std::ofstream(folder / "site/pages/inner.html") << "in<iframe src=inner.html></iframe>";
    // This link lies inside the site but leads out of it, so the path has to be resolved before it
    // is judged. The second link stays inside but gives a text file the ending of a page.
    std::filesystem::create_symlink(folder / "private/photo.png", folder / "site/pages/link.png");
    std::filesystem::create_symlink(folder / "site/pages/note.txt", folder / "site/pages/link.html");

    const std::string path = folder / "site/pages/index.html", site = folder / "site";
    // Three sources for the same addresses: one that knows the path of its page, one for pasted
    // text and one without a place. The last two must not load from the disk, even if the address
    // is right for the first.
    PageSource source(path), pasted = PageSource::ofClipboard(), none;
    // The forms of an address that lead to own files: below the page, in a folder beside it, as a
    // full path and as a file address.
    for (const std::string& own : {std::string("a/1.png"), std::string("../pictures/2.png"),
                                   site + "/pages/a/1.png", "file://" + site + "/pictures/2.png"}) {
        EXPECT_TRUE(source.load(own, path)) << own;
        EXPECT_FALSE(pasted.load(own, path)) << own;
        EXPECT_FALSE(none.load(own, path)) << own;
    }
    for (const std::string& other : {std::string("../../private/photo.png"), std::string("link.png"),
                                     (folder / "private/photo.png").string()})
        EXPECT_FALSE(source.load(other, path)) << other;

    // An app opens what strangers have sent from its own folder for temporary files.
    const std::filesystem::path app = folder / "Android/data/org.app";
    for (const char* inner : {"cache", "files"}) {
        std::filesystem::create_directories(app / inner);
        std::ofstream(app / inner / "3.png") << "x";
    }
    const std::string mail = app / "cache/mail.html";
    std::ofstream(mail) << "x";
    EXPECT_TRUE(PageSource(mail).load("3.png", mail));
    EXPECT_FALSE(PageSource(mail).load("../files/3.png", mail));

    std::string page;
    // The page inner.html contains itself. It is shown once, and the frame inside it becomes a
    // picture sign instead of going on without end. The three other frames, a text file, a link to
    // one and a file outside of the site, are not opened as pages.
    for (std::string frame : {"inner.html", "note.txt", "link.html", "../../private/photo.png"})
        page += "<iframe src='" + frame + "'></iframe>";
    EXPECT_EQ(OutlineOf(*ReadWebPage(OpenHtmlPage({path, page}, PageSource(path)))), "[in#|]###|");

    // The clipboard folder is set for the process and not handed to one source, so sources made
    // for pasted text afterwards use it. With it set, a picture that was copied along with the
    // text can be loaded even without the path of a page.
    impNativeSetClipboardDirectory(site);
    std::filesystem::create_directories(folder / "site/qdclip1/07");
    std::ofstream(folder / "site/qdclip1/07/1.png") << "x";
    EXPECT_TRUE(PageSource::ofClipboard().load(site + "/qdclip1/07/1.png", ""));
    // Runs even if a check above has failed, since those checks do not leave the test.
    std::filesystem::remove_all(folder);
}

// The message has a plain part first, but the page is the first HTML part. Its charset stands in
// the headers of that part and not in the page.
TEST(Mht, GivesItsPageInTheCharsetOfItsPartWithWhatThatRefersTo) {
    // Details that must hold: a blank behind the = that joins two lines, =4G kept because it is no
    // valid code, and cid:F finding <f> regardless of case. The first style sheet imports a second
    // one, whose address counts from the sheet and which hides the paragraph. The second imports
    // the first again, and that circle has to end.
    const std::string message =
        "Content-Type: multipart/related;\n boundary=b\n\n"
        "--b\nContent-Type: text/plain\n\nplain\n"
        "--b\nContent-Type: text/html; charset=\"windows-1251\"\nContent-Location: http://x/a/i.html\n"
        "Content-Transfer-Encoding: quoted-printable\n\n"
        "<link rel=3Dstylesheet href=3D../s.css>=C4= \n=E0 =4G<p>hidden</p><iframe src=3D'cid:F'></iframe>\n"
        "--b\nContent-Type: text/css\nContent-Location: http://x/s.css\n\n@import 'c/t.css'; b{}\n"
        "--b\nContent-Type: text/css\nContent-Location: http://x/c/t.css\n\n"
        "@import url(../s.css);p{display:none}\n"
        "--b\nContent-Type: text/html\nContent-ID: <f>\nContent-Transfer-Encoding: base64\n\naW4=";
    EXPECT_EQ(OutlineOf(*ReadWebPage(OpenMhtMessage(message))), "Да =4G[in|]|");
    // A message can also be a single page without parts. The mark at the start of the file and the
    // blank before the colon must not keep its header from being read.
    EXPECT_EQ(OutlineOf(*ReadWebPage(OpenMhtMessage("\xEF\xBB\xBF"
                                                    "Content-Type : application/xhtml+xml\n\n<p>a</p>"))),
              "a|");
    // There is nothing here that could be shown as a page, and that is an error and not an empty
    // document.
    EXPECT_THROW(OpenMhtMessage("Subject: none\n\ntext"), EngineError);
}

// In a mixed mail the parts follow each other and are all meant to be read, apart from
// attachments. In an alternative they say the same thing in several forms, so one is chosen.
TEST(Mht, ShowsAllTextsOfAMailButOnlyOneOfEachAlternative) {
    // These pieces share the boundary b, so the cases can put them together in any order. The
    // plain text begins with a byte order mark, which must not show up in the outline.
    const std::string plain = "--b\nContent-Type: text/plain\n\n\xEF\xBB\xBFplain\n",
                      html = "--b\nContent-Type: text/html\n\n<p>html\n",
                      picture = "--b\nContent-Type: image/png\n\n1\n",
                      file = "--b\nContent-Type: text/plain\nContent-Disposition: attachment\n\nfile\n",
                      mail = "--b\nContent-Type: message/rfc822\n\nContent-Type: text/html\n\nmail\n",
                      nested =
                          "--b\nContent-Type: multipart/alternative; boundary=c\n\n--c\nContent-Type: "
                          "text/plain\n\nx\n--c\nContent-Type: text/html\n\nnested\n--c--\n";
    // HTML wins over plain text wherever it stands, but an empty HTML part gives way to the plain
    // one. Of related parts only the first page is shown. Parts without a type are plain text,
    // except in a digest, where they are mails and are left out like the attached one. The nested
    // alternative counts as one part of the mail around it.
    for (const auto& [kind, parts, outline] : std::initializer_list<std::array<std::string, 3>>{
             {"mixed", html + picture + html, "html|#|html|"},
             {"mixed", plain + plain + file + mail, "plain|plain|"},
             {"mixed", plain + html, "plain|html|"},
             {"mixed", "--b\n\nno headers\n\nat all\n" + html, "no headers||at all|html|"},
             {"mixed", "--b\nContent-Transfer-Encoding: base64\n\nbm8gdHlwZQ==\n" + html, "no type|html|"},
             {"digest", "--b\n\nSubject: mail\n\nmail\n" + html, "html|"},
             {"alternative", plain + "--b\nContent-Type: text/html\n\n\n", "plain|"},
             {"mixed", nested + picture + plain, "nested|#|plain|"},
             {"alternative", plain + html + plain, "html|"},
             {"related", html + html, "html|"},
             {"mixed", plain + picture + picture, "plain|#|#|"},
         }) {
        const std::string message = "Content-Type: multipart/" + kind + "; boundary=b\n\n" + parts + "--b--";
        EXPECT_EQ(OutlineOf(*ReadWebPage(OpenMhtMessage(message))), outline) << message;
    }
}

// Programs write the address of a part and the reference to it in different ways: with backslashes
// or slashes, with blanks or %20, and with @ or %40 in an id.
TEST(Mht, FindsItsPartsHoweverTheirAddressesAreWritten) {
    const MhtDocument message(
        "Content-Type: multipart/related; boundary=b\n\n"
        "--b\nContent-Type: image/png\nContent-Location: file://C:\\My Files\\a_files\\1.png\n\n1\n"
        "--b\nContent-Type: image/png\nContent-Location: http://x/a%20b.png\n\n2\n"
        "--b\nContent-Type: image/png\nContent-Disposition: attachment\nContent-ID: <P@1>\n\n3\n--b--");
    // The first reference is relative, so it has to be joined to the folder of its base, a file in
    // My Files, before it equals the address of a part. The last one finds its part by the id
    // regardless of case, even though that part is called an attachment.
    for (const auto& [reference, base, content] : std::initializer_list<std::array<const char*, 3>>{
             {"a_files/1.png", "file://C:\\My Files\\a.htm", "1"},
             {"file://C:/My%20Files/a_files/1.png", "", "1"},
             {"a b.png", "http://x/", "2"},
             {"cid:p%401", "", "3"}}) {
        const std::optional<size_t> part = message.FindMhtPart(reference, base);
        // Stops the test if nothing was found, since the next line uses the index without asking
        // again.
        ASSERT_TRUE(part) << reference;
        EXPECT_EQ(message.parts()[*part].content(), content);
    }
}

// Spans may overlap, leave holes or reach beyond the last row. The grid must still cover each slot
// once, or the table could not be built from it.
TEST(WebTable, EverySlotHasExactlyOneCell) {
    // A fixed seed gives the same 300 tables in each run, so a failure can be repeated.
    std::mt19937 random(1);
    for (int round = 0; round < 300; ++round) {
        // One to six rows of one to four cells, with spans of 0 to 3. Zero is among them on
        // purpose, since pages may write it.
        std::vector<std::vector<CellSpan>> rows(1 + random() % 6);
        for (auto& row : rows) {
            row.resize(1 + random() % 4);
            for (CellSpan& span : row) span = {int32_t(random() % 4), int32_t(random() % 4)};
        }
        const HtmlTableGrid grid = HtmlTableGrid::build(rows);
        // A counter for each slot, row after row. A cell raises those it covers, with its end row
        // and end column not included. At the end 0 would be a hole and 2 an overlap.
        std::vector<int> slots(rows.size() * grid.columnCount());
        for (const HtmlTableGrid::HtmlTableCellLayout& cell : grid.cells) {
            for (int32_t row = cell.firstRow; row < cell.endRow; ++row)
                for (int32_t column = cell.firstColumn; column < cell.endColumn; ++column)
                    ++slots[row * grid.columnCount() + column];
        }
        ASSERT_EQ(slots, std::vector<int>(slots.size(), 1));
    }
}

// A style counts for more than a valign attribute: b stands at the bottom by its own style
// although it says valign=top, and c keeps the top that the style of its row asks for.
TEST(WebTable, StylesPlaceItAndWhatIsInItsCells) {
    const auto document = ReadWebPage(
        "<table style='float:right'><tr style='vertical-align:top'><td>a<td valign=top "
        "style='vertical-align:bottom'>b<td valign=middle>c</table>d");
    const CFrame& frame = *document->m_Frames.getFirst();
    ASSERT_TRUE(frame.getTable());
    EXPECT_EQ(frame.m_nInlineAlign, InlineAlign::right);
    std::vector<TextAnchor> anchors;
    for (const CFrame* cell : frame.getTable()->getCellFrames()) anchors.push_back(cell->m_nTextAnchor);
    EXPECT_EQ(anchors, (std::vector{TextAnchor::top, TextAnchor::bottom, TextAnchor::top}));

    // Margins of auto place a table: on both sides in the middle, on the left alone at the right.
    // A paragraph carries the table here, so the place shows as the alignment of the line that it
    // is anchored to.
    for (const auto& [margin, align] : {std::pair("0 auto", ParaAlign::center),
                                        {"0 0 0 auto", ParaAlign::right},
                                        {"0 0 0 9px", ParaAlign::left}}) {
        const std::string inner = std::string("<table style='margin:") + margin + "'><td>a</table>";
        // The same table stands once in the page and once in a cell of another, because the two
        // places are laid out separately.
        const auto page = ReadWebPage(inner + "<table><td>" + inner + "</table>");
        int32_t count = 0;
        for (const CFrame& each : page->m_Frames) {
            const CLine* line = each.getTable() ? each.m_pAnchorLine : nullptr;
            // The table around the inner one has no margin under test. It is known by its first
            // cell, whose first line holds a table, and is passed over.
            const bool isOuter =
                each.getTable() && each.getTable()->getCellFrames()[0]->getFirstLine()->m_Holds.table;
            if (!line || isOuter) continue;
            EXPECT_EQ(page->m_ParaAttrPool.get(line->m_nParaAttr).align, align) << margin;
            ++count;
        }
        // Two tables must have been compared, or the loop could pass without having looked at one.
        EXPECT_EQ(count, 2);
    }
}

// A document has no captions, so the text becomes a paragraph before the table, or behind it for
// align=bottom. It is aligned to where the table stands, unless it has an alignment of its own. A
// table with nothing but a caption leaves just that paragraph.
TEST(WebTable, ItsCaptionStandsOverIt) {
    using enum ParaAlign;
    for (const auto& [page, outline, align] :
         {std::tuple("<table width=100%><tr><td>a</td></tr><caption>b</table>c", "b|[a|]|c|", center),
          {"<table align=center><caption align=bottom>b<tr><td>a</table>c", "[a|]|b|c|", center},
          {"<table><caption>b<tr><td>a</table>", "b|[a|]|", left},
          {"<table width=100%><caption style='text-align:right'>b<tr><td>a</table>", "b|[a|]|", right},
          {"<table><caption><table><td>b</table></caption><tr><td>a</table>", "[b|]|[a|]|", left},
          {"<table><caption>b</caption><caption>c</caption><tr><td>a</table>", "b|c|[a|]|", left},
          {"<table><caption>b</caption></table>", "b|", center}}) {
        const auto document = ReadWebPage(page);
        EXPECT_EQ(OutlineOf(*document), outline);
        // The alignment is taken from the first line, which is the caption in most of these pages.
        // With align=bottom it is the line that holds the table, which is centred itself.
        const CLine* line = getFirstLine(*document);
        EXPECT_EQ(document->m_ParaAttrPool.get(line->m_nParaAttr).align, align) << page;
    }
}

// Two cells share the line between them, so the red border of d must also be entered in its
// neighbours, or their plain lines would be drawn over it.
TEST(WebTable, ACellsOwnBorderWinsOverThePlainLinesOfTheTable) {
    const auto document =
        ReadWebPage("<table border=1><tr><td>a<td>b<tr><td>c<td style='border:3px solid red'>d</table>");
    std::string red;
    for (const CFrame* cell : document->m_Frames.getFirst()->getTable()->getCellFrames()) {
        const CCellBorders& lines = cell->m_pCell->m_Borders;
        // Writes four digits per cell, 1 for red. Cell d has four of them, b gets one at its
        // bottom, c one at its right, and a touches d with a corner only and gets none.
        for (const CBorderLine& line : {lines.left, lines.top, lines.right, lines.bottom})
            red += line.color == 0x0000FF ? '1' : '0';
        red += ' ';
    }
    EXPECT_EQ(red, "0000 0001 0010 1111 ") << "left, top, right and bottom of each cell";
}

// The table is 300 pixels or 4500 twips high, more than its two lines of text need. The first row
// has its stated 50 pixels, so the second must take the rest. Borders and rounding may shift this
// by up to 60 twips, or 4 pixels.
TEST(WebTable, HasTheHeightThatThePageGivesIt) {
    const auto document = ReadWebPage("<table height=300><tr height=50><td>a<tr><td>b</table>");
    finishLoading(*document);
    const CFrame& table = *document->m_Frames.getFirst();
    EXPECT_NEAR(table.getHeight(), 300 * 15, 60);
    EXPECT_NEAR(table.getTable()->getFirstCell()->getHeight(), 50 * 15, 60);
}

// The table is 400 pixels wide. A colgroup without col elements stands for a column itself, so the
// first is 100 pixels or 1500 twips. With col elements inside, their 200 counts and the 9 of the
// group does not. A quarter of 400 is 100 again.
TEST(WebTable, ItsColumnElementsGiveWidths) {
    for (const auto& [columns, first] :
         {std::pair("<colgroup width=100></colgroup><colgroup width=300></colgroup>", 1500),
          {"<colgroup width=9><col width=200><col width=200></colgroup>", 3000},
          {"<colgroup><col style='width:25%'><col style='width:75%'>", 1500}}) {
        const auto document =
            ReadWebPage("<table width=400>" + std::string(columns) + "<tr><td>a<td>b</table>");
        EXPECT_EQ(document->m_Frames.getFirst()->getTable()->getFirstCell()->getWidth(), first) << columns;
    }
}

// The shape is 500 pixels wide but lies behind the text, so the column of 100 pixels must come out
// as 1500 twips with it and without it.
TEST(WebTable, WhatLiesBehindItsTextMakesNoColumnWider) {
    const std::string object = "<v:rect style='position:absolute;z-index:-1;width:500;height:50'></v:rect>";
    for (const std::string& behind : {std::string(), object}) {
        const auto document = ReadWebPage("<table width=300><td width=100>" + behind + "a<td>b</table>");
        // The shape has a frame as well and may come first in the list, so the table is looked
        // for. The count below proves that the shape was really read.
        const auto table = std::ranges::find_if(document->m_Frames, &CFrame::getTable);
        EXPECT_EQ(table->getTable()->getFirstCell()->getWidth(), 1500) << behind;
        EXPECT_EQ(document->m_Frames.getCount(), behind.empty() ? 1 : 2);
    }
}

// Widths in percent must be worked out again from the page whenever its width changes, not scaled
// from the last result, or errors would add up and the way back would not lead to the same
// numbers.
TEST(WebTable, FollowsThePageUntilItGetsAWidthOfItsOwn) {
    const auto document = ReadWebPage(
        "<table width=50%><td width=100%><table width=100%><td>a</table></table>"
        "<table width=90><td>b</table><table width=10%><td>averyveryverylongword</table>");
    // Sorted by size, so that the checks do not depend on the order of the frames: the table of 90
    // pixels, the one of 10%, the inner one and the outer one.
    const auto widths = [&] {
        std::vector<int32_t> found;
        for (const CFrame& frame : document->m_Frames)
            if (frame.getTable()) found.push_back(frame.getWidth());
        std::ranges::sort(found);
        return found;
    };
    // The page has a margin on both sides. Adding them here makes the number the width of the text
    // column, of which the percentages are taken.
    const auto setWidth = [&](int32_t column) { fitLongPage(*document, column + 2 * kLongPageMargin); };
    setWidth(10000);
    const std::vector<int32_t> before = widths();
    ASSERT_EQ(before.size(), 4);
    // Half of 10000. A tenth of it would be 1000, but the long word needs more, so the table with
    // 10% is wider than its share here.
    EXPECT_EQ(before[3], 5000);
    EXPECT_GT(before[1], 1000) << "a word is cut";
    // What the cell of the outer table takes around the inner one is the same at each width, so it
    // can be measured here and subtracted below: at 30000 the outer table has 15000 and the inner
    // one that less this amount. The table of 10% now has its full 3000, and the one in pixels has
    // not changed.
    const int32_t aroundInner = before[3] - before[2];
    setWidth(30000);
    EXPECT_EQ(widths(), (std::vector<int32_t>{before[0], 3000, 15000 - aroundInner, 15000}));
    setWidth(10000);
    EXPECT_EQ(widths(), before);

    // On a column of 1000 even the table of 90 pixels, or 1350 twips, has to give way. That must
    // not be remembered either, as the return to 10000 shows.
    setWidth(1000);
    EXPECT_LT(widths()[0], 1000) << "wider than the page";
    setWidth(10000);
    EXPECT_EQ(widths(), before);

    CTable& outer = *getFirstLine(*document)->getFirstChar()->getAnchoredFrame(document.get())->getTable();
    // Once the user has set a width, the table no longer follows the page: 3000 stays 3000 where
    // 50% would give 10000.
    fitTableWidth(*document, outer, 3000);
    setWidth(20000);
    EXPECT_EQ(outer.getFrame().getWidth(), 3000);
}

// A margin of 400 pixels is 6000 twips, twice the width of the whole page. The indent has to give
// way so far that at least the four letters of the first word fit on a line.
TEST(WebPage, IndentsLeaveRoomForWordsOnANarrowPage) {
    for (const std::string side : {"left", "right"}) {
        const auto document = ReadWebPage("<p style='margin-" + side + ":400px'>some words");
        fitLongPage(*document, 3000);
        composeLongPage(*document, 10000);
        const CLine* first = getFirstLine(*document);
        EXPECT_GE(first->getCharCount(), 4) << side;
    }
}

// As written, the margins and paddings come to 2400 + 2640 + 2 * 240 = 5520 twips, more than the
// phone has. Less than half of its width may be lost to them.
TEST(WebPage, TextHasMostOfAPhoneWhateverItsPageLeavesFreeOnADesktop) {
    constexpr int32_t kPhone = 3500;
    // The width is passed to the reader here, as the indents are settled when the page is read.
    const auto document = ReadWebPage(
        "<style>.wide{margin:0 160px 0 11em;padding:1em}</style><div class=wide><p>some words</div>", kPhone);
    const CParaAttr& attr = document->m_ParaAttrPool.get(getFirstLine(*document)->m_nParaAttr);
    EXPECT_LT(attr.leftIndent + attr.rightIndent, kPhone / 2);
}

// Floating pictures line up beside each other as long as the column has room, then go below.
TEST(WebPage, WhatFloatsStandsBesideOrBelowWhatFloatsAlready) {
    const auto placesIn = [](const std::string& page, int32_t width) {
        const auto document = ReadWebPage(page);
        fitLongPage(*document, width + 2 * kLongPageMargin);
        finishLoading(*document);
        std::vector<std::pair<int32_t, int32_t>> places;
        // Places are taken relative to the first frame, so margins and the place of the column
        // drop out.
        const VxRect& first = document->m_Frames.getFirst()->m_rcFrame;
        for (const CFrame& frame : document->m_Frames)
            places.emplace_back(frame.m_rcFrame.left - first.left, frame.m_rcFrame.top - first.top);
        return places;
    };
    // The picture is 1500 twips square. With hspace=0 no gap comes between two of them, so the
    // expected places are plain multiples. The text for the side may carry further attributes, as
    // the case with clear does.
    const auto picture = [](const std::string& side) {
        return "<img src=x width=100 height=100 hspace=0 align=" + side + ">";
    };
    using Places = std::vector<std::pair<int32_t, int32_t>>;
    // Two on the left stand at 0 and 1500, two on the right go from the right edge inward, so the
    // second is at -1500. In a column of 4000 the first two leave 1000, too little for a third, so
    // that goes below at 1500 and ends at the right edge: 4000 - 1500 = 2500.
    EXPECT_EQ(placesIn(picture("left") + picture("left") + "a", 6000), (Places{{0, 0}, {1500, 0}}));
    EXPECT_EQ(placesIn(picture("right") + picture("right") + "a", 6000), (Places{{0, 0}, {-1500, 0}}));
    EXPECT_EQ(placesIn(picture("left") + picture("left") + picture("right") + "a", 4000),
              (Places{{0, 0}, {1500, 0}, {2500, 1500}}));
    // A float that was begun in an earlier paragraph still takes its room, so a later one goes
    // beside it, unless clear sends it below.
    EXPECT_EQ(placesIn(picture("left") + "a<p>" + picture("left") + "b", 6000)[1].first, 1500);
    EXPECT_EQ(placesIn(picture("left") + picture("left style=clear:left") + "a", 6000),
              (Places{{0, 0}, {0, 1500}}));
}

// Clearing can be asked for by a br, a paragraph or an empty div, and each must push the next text
// below the picture, which is 1500 twips high.
TEST(WebPage, TextBeginsBelowWhatFloatsWhereThePageSaysSo) {
    const std::string picture = "<img src=x width=100 height=100 align=left>";
    const auto topOfLastLine = [&](const std::string& page) {
        const auto document = ReadWebPage(page);
        finishLoading(*document);
        const CLine& last = *getLastLine(*document);
        // The top of the last line is measured from the top of the picture. A line knows its place
        // only within its frame, so the top of that frame is added.
        return last.getFrame()->m_rcFrame.top + last.getTop() - document->m_Frames.getFirst()->m_rcFrame.top;
    };
    for (const std::string clearing : {"a<br clear=all>b", "a<p style='clear:both'>b",
                                       "a<div style='clear:left'></div>b", "<p style='clear:left'>b"}) {
        EXPECT_GE(topOfLastLine("t" + picture + clearing), 1500) << clearing;
        const std::string page = picture + clearing;
        EXPECT_GE(topOfLastLine(page), 1500) << page;
        // An upper bound as well, since clearing twice or adding an empty paragraph would also be
        // below the picture.
        EXPECT_LT(topOfLastLine(page), 2300) << page;
        // Writes the document as HTML and reads it again, so the clearing has to survive being
        // saved.
        EXPECT_GE(topOfLastLine(buildHtmlFromDocument(*ReadWebPage(page), {})), 1500) << page;
    }
    // Nothing floats on the right, so clear:right must not move b, which follows a directly beside
    // the picture.
    EXPECT_LT(topOfLastLine(picture + "a<p style='clear:right'>b"), 900);
}

// A picture wider than the column is shrunk for show only. The size that the page gave it has to
// be kept for wider columns and for saving.
TEST(WebPage, PicturesFollowItUntilTheyGetASizeOfTheirOwn) {
    const auto document = ReadWebPage("<img src=x width=600 height=300><img src=x width=10%>");
    CFrame& fixed = *document->m_Frames.getFirst();
    CFrame& share = *document->m_Frames.getLast();
    const auto setWidth = [&](int32_t column) { fitLongPage(*document, column + 2 * kLongPageMargin); };
    const auto sizes = [&] { return std::array{fixed.getWidth(), fixed.getHeight(), share.getWidth()}; };
    setWidth(3000);
    // The first is 600 by 300 pixels, or 9000 by 4500 twips. In a column of 3000 it shrinks to a
    // third on both sides, and the other one is a tenth of the column.
    EXPECT_EQ(sizes(), (std::array{3000, 1500, 300}));
    const std::string saved = buildHtmlFromDocument(*document, {});
    // What is saved is the size from the page and the percentage, not the shrunk numbers of the
    // moment.
    EXPECT_THAT(saved, testing::HasSubstr("height=\"300\" width=\"600\""));
    EXPECT_THAT(saved, testing::HasSubstr("width=\"10%\""));
    setWidth(20000);
    EXPECT_EQ(sizes(), (std::array{9000, 4500, 2000}));

    // A size set by hand replaces the one from the page. The picture then keeps it even in a
    // column that is narrower, while its neighbour goes on following.
    fixed.setRect({0, 0, 6000, 4500});
    setWidth(3000);
    EXPECT_EQ(sizes(), (std::array{6000, 4500, 300}));

    const auto wide = ReadWebPage("<img src=x width=200%>");
    fitLongPage(*wide, 3000 + 2 * kLongPageMargin);
    // More than 100% is cut to the column, so 200% of 3000 is still 3000.
    EXPECT_EQ(wide->m_Frames.getFirst()->getWidth(), 3000);

    const auto list = ReadWebPage("<ul><li><img src=x width=600 height=300></ul>");
    fitLongPage(*list, 4000 + 2 * kLongPageMargin);
    // The item begins 400 twips in, so the picture has 4000 - 400 = 3600 left.
    EXPECT_EQ(list->m_Frames.getFirst()->getWidth(), 3600) << "beside the label";

    const auto words = ReadWebPage("<img src=x width=20 height=20 alt='Our house'>");
    const int32_t asRead = words->m_Frames.getFirst()->getWidth();
    fitLongPage(*words, 4000 + 2 * kLongPageMargin);
    // The words that stand in for the missing picture need more than its 20 pixels, or 300 twips,
    // so the frame is wider from the start, and fitting must not shrink it back.
    EXPECT_GT(asRead, 300);
    EXPECT_EQ(words->m_Frames.getFirst()->getWidth(), asRead);
}

// A missing picture shows its alt text, and the frame is sized by those words, not by the width
// and height of the picture.
TEST(WebPage, TheWordsForAMissingPictureTakeTheRoomThatTheyNeed) {
    // The frame depends on measured text and on the column, so the page has to be fitted and laid
    // out before the size is read.
    const auto sizeOf = [](std::string_view attributes, int32_t column = 10000) {
        const auto document = ReadWebPage("<img src=x " + std::string(attributes) + ">");
        fitLongPage(*document, column + 2 * kLongPageMargin);
        layoutDocument(*document);
        const CFrame& picture = *document->m_Frames.getFirst();
        return VxPoint(picture.getWidth(), picture.getHeight());
    };
    const VxPoint house = sizeOf("alt='Our house'");
    EXPECT_EQ(sizeOf("alt='Our house' width=600 height=400"), house);
    // This text has more letters than the other but narrower ones, so a guess by the number of
    // letters would fail here.
    EXPECT_LT(sizeOf("alt='illicit ill'").x, house.x);
    // The text has eleven characters of the full size of 240 twips each, so it needs more than ten
    // times that.
    EXPECT_GT(sizeOf("alt='我们的房子和我们的花园'").x, 10 * 240) << "each is as wide as high";
    const char* words = "alt='我们的房子和我们的花园 in the evening sun'";
    EXPECT_LE(sizeOf(words, 2000).x, 2000) << "on a phone that was turned";
    // In a narrow column the words have to break into several lines, so the frame becomes higher
    // instead of wider.
    EXPECT_GT(sizeOf(words, 2000).y, 2 * house.y);
}

// A page may be at most 22 inches on a side in word processors, which is 31680 twips. A table of
// 9000 pixels would need 135000, so the page stops at the limit. One of 1000 pixels, or 15000,
// still fits and must get its room.
TEST(WebPage, TheOwnPagesOfAWideOneAreNoLargerThanWordProcessorsAllow) {
    for (const char* width : {"1000", "1900", "9000"}) {
        const auto document = ReadWebPage("<table width=" + std::string(width) + "><td>a</table>");
        const CPageSize& page = document->m_Pages.getPage(1)->m_Size;
        EXPECT_GT(page.width, 15000);
        EXPECT_LE(page.width, 31680);
        EXPECT_LE(page.height, 31680);
    }
}

// The box is 200 pixels or 3000 twips wide, and 100% means the box and not the column. At 1500 the
// column is the narrower of the two. Going back to 20000 must give 3000 again and not the 1500 of
// the step before.
TEST(WebPage, APictureIsNeverWiderThanTheBoxAroundIt) {
    const auto document =
        ReadWebPage("<div style='width:200px;border:1px solid red'><img src=x width=100%></div>");
    for (const int32_t column : {20000, 1500, 20000}) {
        fitLongPage(*document, column + 2 * kLongPageMargin);
        EXPECT_EQ(document->m_Frames.getFirst()->getWidth(), std::min(column, 3000));
    }
}

// An undo step holds the table as it was at the width of that time. Putting it back must not bring
// the old width along if the page has changed since.
TEST(WebTable, FollowsThePageAlsoWhenAnEditIsUndoneOnAnother) {
    const auto document = ReadWebPage("<table width=100%><td width=30%>a<td>b</table>c");
    attachEditor(*document);
    const auto width = [&] { return document->m_Frames.getFirst()->getWidth(); };
    const auto setWidth = [&](int32_t column) { fitLongPage(*document, column + 2 * kLongPageMargin); };
    setWidth(10000);
    const CTable& table =
        *getFirstLine(*document)->getFirstChar()->getAnchoredFrame(document.get())->getTable();
    // The caret has to stand in a cell before a row can be inserted, and the undo needs the editor
    // that was attached above.
    editTextAt(*document, {table.getFirstCell()->getFrame()->getFirstLine(), 0});
    ASSERT_TRUE(insertRowsOrColumns(*document, InsertSide::below));
    setWidth(20000);
    EXPECT_EQ(width(), 20000);
    ASSERT_TRUE(undo(*document));
    // The row was inserted at 10000, so the stored state has that width, but the page has 20000 by
    // now. The redo below tests the same in the other direction.
    EXPECT_EQ(width(), 20000);
    setWidth(10000);
    ASSERT_TRUE(redo(*document));
    EXPECT_EQ(width(), 10000);
}

// The column is made a quarter as wide, but the first cell holds just 10. and cannot shrink by as
// much. It has to keep the room for its word, and the long text beside it gives way, since that
// can break into more lines.
TEST(WebTable, NoColumnCutsItsWordsOnANarrowerPage) {
    const std::string text = "<td>some words that can stand in any number of lines, however short these are";
    const auto document = ReadWebPage("<table width=90%><tr><td>10." + text + "<tr><td colspan=2>a</table>");
    const CTable& table = *document->m_Frames.getFirst()->getTable();
    const auto edges = [&] {
        std::vector<int32_t> found;
        for (const CFrame* cell : table.getCellFrames()) found.push_back(cell->m_rcFrame.right);
        return found;
    };
    // The full page width is given here, margins included, so the table has less than this number.
    fitLongPage(*document, 12000);
    const std::vector<int32_t> before = edges();
    fitLongPage(*document, 3000);
    // The first edge is the right side of the narrow column, the second that of the whole first
    // row, which must still fit on the page.
    EXPECT_GT(edges()[0], before[0] / 2);
    EXPECT_LT(edges()[1], 3000);
    fitLongPage(*document, 12000);
    EXPECT_EQ(edges(), before);
}

// The words in place of a picture can break like other text, so they must not ask for their full
// length as a real picture would.
TEST(WebTable, TheWordsForAMissingPictureWidenItsColumnNoMoreThanOtherText) {
    const auto edgeOf = [](const std::string& content) {
        const auto document =
            ReadWebPage("<table width=100%><td width=100>" + content + "<td>what people came for</table>");
        CFrame* table = getFirstLine(*document)->getFirstChar()->getAnchoredFrame(document.get());
        // The right edge of the first cell tells how wide its column has become.
        return table->getTable()->getFirstCell()->getFrame()->m_rcFrame.right;
    };
    const std::string words = "any number of words that fill many lines of a narrow column";
    EXPECT_EQ(edgeOf("<img src=x alt='" + words + "'>"), edgeOf(words));
    // One long word cannot be broken, so this column has to become wider than its stated 100
    // pixels, at least half as wide again as with ordinary words.
    EXPECT_GT(edgeOf("<img src=x alt='ThisIsOneWordThatIsWiderThanTheColumn'>"), edgeOf(words) * 3 / 2);
}

// Tests the solver by itself, without a page. It gives the edges of the columns, beginning with 0,
// so two columns make three numbers.
TEST(WebTable, ColumnsShareItsWidth) {
    using Edges = std::vector<int32_t>;
    const auto fixed = [](int32_t twips) { return Extent{Extent::Kind::fixed, twips}; };
    const auto solve = [](Extent table, Extent first, Extent second, int32_t longestWord) {
        // A cell covers the columns from its first number up to its second, not included. The last
        // pair holds the least width, that of the longest word, and the width it would like to
        // have. For the first cell the wish is raised to the word if that is longer than 1000.
        const HtmlColumnWidthSolver::Cell cells[] = {
            {0, 1, first, {longestWord, std::max(longestWord, 1000)}}, {1, 2, second, {200, 3000}}};
        // The table may use up to 9000, which is also what its percentages count from.
        return HtmlColumnWidthSolver(2, cells, table).solveColumnWidths(9000);
    };
    // Nothing is stated, so both columns get their wish, 1000 and 3000, and the table stays
    // narrower than the 9000 it might have.
    EXPECT_EQ(solve({}, {}, {}, 200), (Edges{0, 1000, 4000}));
    // The stated 1500 and 4500 make 6000 in a table of 9000, so both grow by half, to 2250 and
    // 6750.
    EXPECT_EQ(solve(fixed(9000), fixed(1500), fixed(4500), 200), (Edges{0, 2250, 9000}));
    // Half of 9000 is 4500 for the table, and a fifth of that is 900 for the first column. The
    // second takes the rest.
    EXPECT_EQ(solve({Extent::Kind::percent, 50}, {Extent::Kind::percent, 20}, {}, 200),
              (Edges{0, 900, 4500}));
    // The table asks for 1000, but words are not cut: 2000 and 200 are the least that the columns
    // need, so it becomes 2200 wide.
    EXPECT_EQ(solve(fixed(1000), {}, {}, 2000), (Edges{0, 2000, 2200}));
}

}  // namespace
}  // namespace kx::html
