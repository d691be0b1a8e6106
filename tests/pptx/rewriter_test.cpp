// What an edit leaves of the XML of a slide.
#include "engine/html/export/page_writer.h"
#include "engine/ooxml/writer/xml_merge.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/viewer/paint_xwp/read_aloud.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/format/char_format.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/object/arrange.h"
#include "engine/xwp/table/table_build.h"
#include "tests/pptx/diagram_deck.h"
#include "tests/pptx/saved_deck.h"
#include "tests/xwp/edited_document.h"

namespace kx::pptx {
namespace {

using namespace ppt;
using PptxRewriter = SavedDeck;

// Opens small decks, edits them with the commands and events of the editor, saves them, and
// compares the XML or what a new load shows. Most tests go from openParts through a selection and
// an edit to save, then look at savedSlide or partOf, or call reopen and ask the document. The
// sources use single quotes and no prefix for DrawingML, while the writer puts double quotes and
// "a:", so an expected string also tells which bytes were kept and which were written anew. All
// work on the one open document, so tests that loop close it before the next deck.
std::string Group(int id, const std::string& place, const std::string& members) {
    return "<grpSp><nvGrpSpPr><cNvPr id='" + std::to_string(id) + "'/></nvGrpSpPr><grpSpPr>" + place +
           "</grpSpPr>" + members + "</grpSp>";
}

// One paragraph has a run, a field and a link, and only the run is typed into. The run is written
// anew around its old rPr, while the field and the link must come back byte for byte.
TEST_F(PptxRewriter, EditedTextKeepsItsRunsFieldsAndLinksAndGoesOnInheriting) {
    const std::string look = "<rPr lang='fr-FR' cap='all'>" + Solid("accent1") + "</rPr>";
    // Today's date is shown, and not the one in the file.
    const std::string date = "<fld id='{1}' type='datetime1'><rPr lang='en-US'/><t>1/2/03</t></fld>";
    const std::string jump =
        "<r><rPr><hlinkClick action='ppaction://hlinkshowjump?jump=nextslide'/></rPr><t>go</t></r>";
    openParts({{"slide1",
                Tree(Box(2, "", 400,
                         "<p><r>" + look + "<t>a&amp;b </t></r>" + date + jump + "</p>" + Para("last")))}});
    // Position 3 is behind "a&b" and before the space, as the entity counts as one character. The
    // typed text needs escaping, and its second character takes two units of UTF-16.
    TypeInto(frameOf(1, 2), 0, 3, u"<\U0001F600");
    // Only "la" of "last" becomes bold, so the run has to be split. The second half gets no rPr at
    // all and goes on inheriting.
    SelectText(frameOf(1, 2), 1, 0, 2);
    applyCharFormat(document(), {{.effects = kBold}, kMaskBold});
    save();
    EXPECT_HAS(savedSlide(),
               "<p><a:r>" + look + "<a:t>a&amp;b&lt;\U0001F600 </a:t></a:r>" + date + jump +
                   "</p><p><a:r><a:rPr b=\"1\"/><a:t>la</a:t></a:r><a:r><a:t>st</a:t></a:r></p>");
}

// Moving a paragraph one level down must change its level in the file and nothing else. Whatever
// look of the new level were written at the paragraph would cut it off from later changes to the
// layout.
TEST_F(PptxRewriter, AParagraphOnAnotherLevelGoesOnFollowingTheMaster) {
    // Gives a level its own indents, bullet and size of text, so that the two levels differ in all
    // that the checks below look for.
    const auto level = [](const std::string& number, const std::string& indents, const std::string& bullet,
                          const std::string& size) {
        return "<lvl" + number + "pPr " + indents + "><buClr><srgbClr val='" + bullet +
               "'/></buClr><buSzPct val='60000'/><buChar char='*'/><defRPr sz='" + size + "'>" +
               Solid("accent1") + "</defRPr></lvl" + number + "pPr>";
    };
    const std::string levels = level("1", "marL='342900' indent='-342900'", "0000FF", "3200") +
                               level("2", "marL='742950' indent='-285750'", "FF0000", "2000");
    // The second paragraph has a pPr of its own already, into which the level must be merged.
    const std::string narrow = "<pPr><lnSpc><spcPct val='90000'/></lnSpc></pPr>";
    openParts(
        {{"slideLayout1", Tree(Box(2, "<ph idx='1'/>", 400, "<lstStyle>" + levels + "</lstStyle>"))},
         {"slide1", Tree(Box(2, "<ph idx='1'/>", 400, Para("one") + Para("two", narrow) + Para("three")))}});
    const auto text = [&] {  // and the size of what is typed next
        return ShownText(document(), frameOf(1, 2).getFirstLine()) +
               std::to_string(document().m_Caret->m_TypingAttr.size);
    };
    // An empty selection at the end of "two": the command works on the paragraph with the caret,
    // and the size for typing next is that of the caret.
    SelectText(frameOf(1, 2), 1, 3, 3);
    const std::string before = text();
    increaseListLevel(document());
    const std::string moved = text();
    // Undo and redo have to bring back both the text with its label and the size for typing, as
    // the string holds both.
    undo(document());
    EXPECT_EQ(text(), before);
    redo(document());
    EXPECT_EQ(text(), moved);
    save();
    // valuesIn puts a space behind each value, so "1 " also says that no other pPr has a level.
    // Levels count from 0 in this attribute: 1 is the one that lvl2pPr describes.
    EXPECT_EQ(valuesIn(savedSlide(), "pPr", "lvl"), "1 ");
    // All of its look is that of its new level.
    EXPECT_LACKS(savedSlide(), "sz=");
    EXPECT_LACKS(savedSlide(), "latin");
    EXPECT_LACKS(savedSlide(), "srgbClr");
    for (const char* part : {"buChar", "buClr", "buSz", "marL", "indent"}) EXPECT_LACKS(savedSlide(), part);
    // The neighbours were not edited and keep their single quotes and their bare runs.
    EXPECT_HAS(savedSlide(), Para("one"));
    EXPECT_HAS(savedSlide(), Para("three"));
}

// anchorCtr belongs to the whole box and not to a paragraph. When one paragraph is set to the
// right, the other must still be centred after the file is read again.
TEST_F(PptxRewriter, TextThatWasCentredAsABlockTakesAnotherAlignment) {
    openParts({{"slide1", Tree(Box(2, "", 400, "<bodyPr anchorCtr='1'/>" + Para("one") + Para("two")))}});
    SelectText(frameOf(1, 2), 1, 0, 2);
    setAlignment(document(), ParaAlign::right);
    save();
    reopen();
    std::vector<ParaAlign> alignments;
    for (const Paragraph& paragraph : CollectParagraphs(frameOf(1, 2).getFirstLine()))
        alignments.push_back(document().m_ParaAttrPool.get(paragraph.firstLine->m_nParaAttr).align);
    EXPECT_EQ(alignments, (std::vector{ParaAlign::center, ParaAlign::right}));
}

// All three boxes have the id 2, so a writer that looked up shapes by id alone would put the edit
// of one into another, or give its autofit to all.
TEST_F(PptxRewriter, ShapesWithTheSameIdKeepTheirOwnSizesAndAlignments) {
    // Six paragraphs give the box with normAutofit more text than the others have.
    const std::string lines =
        Para("much") + Para("text") + Para("for") + Para("such") + Para("a box") + Para("here");
    openParts({{"slide1", Tree(Box(2, "", 400, "<bodyPr anchorCtr='1'/>" + Para("centred")) +
                               Box(2, "", 2600, Para("whole")) +
                               Box(2, "", 4800, "<bodyPr><normAutofit/></bodyPr>" + lines))}});
    // The frames are taken by their order, since frameOf could not tell equal ids apart. The page
    // is loaded anew in each call because reopen replaces the frames.
    const auto frames = [] { return ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)); };
    SelectText(*frames()[0], 0, 0, 2);
    setAlignment(document(), ParaAlign::right);
    TypeInto(*frames()[1], 0, 5, u"!");
    save();
    // Exactly one is left, so it was neither lost from the third box nor copied to the edited
    // ones.
    EXPECT_EQ(XmlSource::RootOf(savedSlide()).descendants("normAutofit").size(), 1u);
    reopen();
    EXPECT_EQ(document().m_ParaAttrPool.get(frames()[0]->getFirstLine()->m_nParaAttr).align,
              ParaAlign::right);
}

// Text typed at either edge of the link stays outside of it, while text typed between its letters,
// or in place of all of them, becomes part of it.
TEST_F(PptxRewriter, TextTypedBesideALinkToAMacroDoesNotBelongToIt) {
    const std::string link =
        "<p><r><rPr><hlinkClick action='ppaction://macro?name=Go'/></rPr><t>go</t></r></p>";
    // Each case selects from one position to another in "go" and types "new". At 1 the link reads
    // "gnewo"; at 0 or 2 it stays "go", and the new text has to be in a run without the link.
    for (const auto& [from, to, linked] :
         {std::tuple(0, 0, "-go-"), {1, 1, "-gnewo-"}, {2, 2, "-go-"}, {0, 2, "-new-"}}) {
        openParts({{"slide1", Tree(Box(2, "", 400, link))}});
        SelectText(frameOf(1, 2), 0, from, to);
        insertText(document(), u"new");
        save();
        const std::string slide = savedSlide();
        // Each linked run adds its text and a dash, so "-gnewo-" also tells that the link was not
        // broken into several runs.
        std::string texts = "-";
        for (const XmlSource& run : XmlSource::RootOf(slide).descendants("r"))
            if (run.child("rPr").child("hlinkClick")) texts += run.child("t").characters() + '-';
        EXPECT_EQ(texts, linked);
        send(EventCode::close);
    }
}

// Links normally take the color of the theme for links. One that was set by hand has to win over
// it when the file is read again.
TEST_F(PptxRewriter, ALinkKeepsTheColorThatItIsGiven) {
    openParts({{"slide1", Tree(Box(2, "", 400,
                                   "<p><r><rPr><hlinkClick action='ppaction://hlinkshowjump?jump=nextslide'/>"
                                   "</rPr><t>go</t></r></p>"))}});
    SelectText(frameOf(1, 2), 0, 0, 2);
    applyCharFormat(document(), {{.textColor = 0x112233}, kMaskTextColor});
    save();
    reopen();
    CFrame& box = frameOf(1, 2);
    EXPECT_EQ(document().getCharAttr(*box.getFirstLine()->m_Chars.getAt(0)).textColor, 0x112233u);
}

// Two sources look hollow, one by a fill in the color of the background and one by no fill. Each
// is colored once with the outline kept and once with it taken off.
TEST_F(PptxRewriter, HollowLettersCanBeColoredAndFilled) {
    const std::string white =
        "<p><r><rPr><ln w='9525'>" + Solid("tx1") + "</ln>" + Solid("bg1") + "</rPr><t>go</t></r></p>";
    const std::string hollow =
        "<p><r><rPr><ln w='9525'>" + Solid("tx1") + "</ln><noFill/></rPr><t>go</t></r></p>";
    for (const std::string& text : {white, hollow}) {
        for (const uint16_t effects : std::initializer_list<uint16_t>{kOutline, 0}) {
            openParts({{"slide1", Tree(Box(2, "", 400, text))}});
            SelectText(frameOf(1, 2), 0, 0, 2);
            // The mask limits the change to the color and the outline bit, so an effects value of
            // 0 takes off the outline and leaves other effects alone.
            applyCharFormat(document(),
                            {{.effects = effects, .textColor = 0x112233}, kMaskTextColor | kMaskOutline});
            save();
            reopen();
            const CCharAttr& attr = document().getCharAttr(*frameOf(1, 2).getFirstLine()->m_Chars.getAt(0));
            // The whole set of effects is compared, so the reader may not add another one to
            // explain the fill.
            EXPECT_EQ(std::pair(attr.textColor, attr.effects), std::pair(0x112233u, effects)) << savedSlide();
            send(EventCode::close);
        }
    }
}

// Animations name paragraphs by their number, counted from 0, and shapes by id. The numbers must
// move along when a paragraph is put in between, and what aims at a deleted shape must go with it.
TEST_F(PptxRewriter, AnimationsFollowTheirParagraphsAndGoWithTheirShapes) {
    const auto paragraph = [](const char* number) {
        return Entrance(2, std::string("<txEl><pRg st='") + number + "' end='" + number + "'/></txEl>");
    };
    // Larger than a signed 32-bit number can be, which ends at 2,147,483,647, but within the
    // unsigned range. An id read as signed would not match here.
    constexpr uint32_t kLast = 3'000'000'003;
    const std::string last = std::to_string(kLast);
    openParts({{"slide1",
                Tree(Box(2, "", 400, Para("one") + Para("two") + Para("three")) + Box(kLast, "", 5000, "")) +
                    "<timing><tnLst>" + paragraph("0") + paragraph("2") + Entrance(kLast) +
                    "</tnLst><bldLst><bldP spid='" + last + "'/></bldLst></timing>"}});
    // The new paragraph takes number 1, so "three" moves from 2 to 3 and its animation with it,
    // while "one" stays 0.
    TypeInto(frameOf(1, 2), 0, 3, u"\nnew");
    deleteSelectedFrames(Select(frameOf(1, kLast)));
    save();
    EXPECT_EQ(valuesIn(savedSlide(), "pRg", "st"), "0 3 ");
    // The id stood in the shape, in its animation and in the build list; all three have to be
    // gone.
    EXPECT_LACKS(savedSlide(), last);
    deleteSelectedFrames(Select(frameOf(1, 2)));
    save();
    // With the last target deleted, nothing is left to animate, and the timing element goes as a
    // whole.
    EXPECT_LACKS(savedSlide(), "timing");
}

// The arrow ends at shape 2, which is deleted. If the next shape were given the free id 2, the
// arrow would be tied to it.
TEST_F(PptxRewriter, AnArrowToADeletedShapeDoesNotEndAtANewOne) {
    openParts({{"slide1", Tree(Box(2, "", 400, Para("one")) +
                               "<cxnSp><nvCxnSpPr><cNvPr id='3'/><cNvCxnSpPr><endCxn id='2' idx='1'/>"
                               "</cNvCxnSpPr></nvCxnSpPr><spPr>" +
                               Xfrm(1000, 6000, 4000, 1000) + "<prstGeom prst='line'/></spPr></cxnSp>")}});
    deleteSelectedFrames(Select(frameOf(1, 2)));
    save();
    // Reading the file again makes the document forget the deleted box, so a new id can only be
    // chosen by what the file still says.
    reopen();
    send(EventCode::insertTextBox, InsertTextBoxEvent{.x = 100, .y = 100});
    send(EventCode::insertText, InsertTextEvent{.text = "new", .committed = 1, .length = 3});
    save();
    EXPECT_HAS(savedSlide(), "new");
    // The arrow keeps 3 and the new box gets 4, although 2 is no longer used by a shape.
    EXPECT_EQ(valuesIn(savedSlide(), "cNvPr", "id"), "3 4 ");
}

// Here the hidden paragraphs are asked of the open document and not of the file: the build steps
// must follow each edit and also its undo.
TEST_F(PptxRewriter, AShowHidesTheParagraphsThatWereAnimatedWhereverTheyStandNow) {
    // The outer par waits for a click through its indefinite delay, and the innermost holds the
    // entrance of paragraph 1, which is "two".
    const std::string click =
        "<par><cTn><stCondLst><cond delay='indefinite'/></stCondLst><childTnLst><par><cTn><childTnLst><par>"
        "<cTn presetClass='entr'><childTnLst><set><cBhvr><tgtEl><spTgt spid='2'><txEl><pRg st='1' end='1'/>"
        "</txEl></spTgt></tgtEl></cBhvr></set></childTnLst></cTn></par></childTnLst></cTn></par></childTnLst>"
        "</cTn></par>";
    openParts(
        {{"slide1", Tree(Box(2, "", 400, Para("one") + Para("two") + Para("three"))) +
                        "<timing><tnLst><par><cTn nodeType='tmRoot'><childTnLst><seq><cTn "
                        "nodeType='mainSeq'><childTnLst>" +
                        click + "</childTnLst></cTn></seq></childTnLst></cTn></par></tnLst></timing>"}});
    // Gives the numbers of the paragraphs that are hidden before the first click, which is step
    // -1.
    const auto hidden = [&] {
        CPage& slide = *document().m_Pages.getPage(1);
        // The steps do not have to be up to date after an edit, so they are brought in line before
        // the page is asked.
        ppt::GetSlideFilter(document())->followEdits(document(), slide);
        std::string numbers;
        // Goes beyond the three or four paragraphs that there are, so that a mark left behind the
        // end would show up too.
        for (int32_t paragraph = 0; paragraph < 5; ++paragraph)
            if (!slide.isShownAtBuildStep(-1, frameOf(1, 2).m_nOrderId, paragraph))
                numbers += std::to_string(paragraph);
        return numbers;
    };
    EXPECT_EQ(hidden(), "1");
    // A paragraph in front moves "two" from 1 to 2, and undo moves it back.
    TypeInto(frameOf(1, 2), 0, 0, u"zero\n");
    EXPECT_EQ(hidden(), "2");
    undo(document());
    EXPECT_EQ(hidden(), "1");
}

// A control is kept in three places: the list of controls, the picture in its fallback and a shape
// in the VML drawing. Moving or deleting it has to reach them together, and grouping makes it a
// plain picture.
TEST_F(PptxRewriter, FormControlsAreShownAndStayControlsOutsideOfGroups) {
    // The spid leads to the VML shape, so control 3 belongs to "_x0000_s1003". The fallback holds
    // the id and the place by which the frame is known.
    const auto control = [](int id) {
        return "<AlternateContent><Choice Requires='v'><control spid='100" + std::to_string(id) +
               "'/></Choice><Fallback><control><pic><nvPicPr><cNvPr id='" + std::to_string(id) +
               "'/></nvPicPr><blipFill><blip r:embed='image1'/></blipFill><spPr>" +
               Xfrm(1000, id * 1000, 3000, 600) + "</spPr></pic></control></Fallback></AlternateContent>";
    };
    // The conditional marks within the shape are not well-formed XML, yet they have to survive
    // when a shape beside them is changed.
    const auto drawing = [](const std::string& id) {
        return "<shape id='" + id + "' style='top:9pt'><![if gte mso 9]><imagedata/><![endif]></shape>";
    };
    // Control 5 has no shape in the drawing, and "other" belongs to no control; both cases must
    // pass through the save.
    openParts({{"image1", ReadTestFile(KX_TEST_DATA "/image/rgb8.png")},
               {"vmlDrawing1", drawing("_x0000_s1003") + drawing("_x0000_s1004") + drawing("other")},
               {"slide1", "<cSld><spTree>" + Box(2, "", 400, Para("one")) + "</spTree><controls>" +
                              control(3) + control(4) + control(5) + "</controls></cSld>"}});
    MoveBy(frameOf(1, 3), {200, 0});
    deleteSelectedFrames(Select(frameOf(1, 4)));
    save();
    // Looks only at the text of one list, so that a control which moved into the tree is not
    // counted in both.
    const auto idsIn = [this](const char* list) {
        const std::string slide = savedSlide();
        return valuesIn(std::string(XmlSource::RootOf(slide).child("cSld").child(list).text), "cNvPr", "id");
    };
    EXPECT_EQ(idsIn("spTree"), "2 ");
    EXPECT_EQ(idsIn("controls"), "3 5 ");
    EXPECT_HAS(savedSlide(), control(5));
    // The control went from 1000 to 1200 twips, which are 60pt, and its top of 3000 is 150pt. The
    // shape of control 4 is gone, and "other" keeps its style.
    EXPECT_EQ(valuesIn(partOf("vmlDrawing1"), "shape", "style"),
              "left:60pt;top:150pt;width:150pt;height:30pt; top:9pt ");
    EXPECT_HAS(partOf("vmlDrawing1"), drawing("other"));

    reopen();
    EXPECT_EQ(frameOf(1, 3).m_rcFrame.left, 1200);
    // Box 2 and control 5 are grouped. A group stands in the tree and not in the list of controls,
    // so control 5 has to leave the list.
    Select(frameOf(1, 2));
    showFrame(document(), frameOf(1, 5));
    groupSelection(document());
    save();
    EXPECT_EQ(idsIn("controls"), "3 ");
    // One picture is in the fallback of control 3, and the other is what control 5 became within
    // the group.
    EXPECT_EQ(XmlSource{savedSlide()}.descendants("pic").size(), 2u);
}

// An embedded object has a picture in the slide and a shape in the VML drawing. The shape has to
// go when the object does, and to move along with it, but must not be touched by other edits.
TEST_F(PptxRewriter, ADeletedObjectLeavesTheDrawingThatOtherProgramsShow) {
    // The newer form has the picture only in its fallback and the spid only in its choice; the
    // older one has both in a single oleObj. Both forms have to lead to the same VML shape.
    const auto object = [](int id, bool isNewer) {
        const std::string picture =
                              "<pic><nvPicPr><cNvPr id='0'/></nvPicPr><blipFill><blip r:embed='image1'/>"
                              "</blipFill><spPr>" +
                              Xfrm(1000, id * 1000, 3000, 600) + "</spPr></pic>",
                          own = "spid='_x0000_s100" + std::to_string(id) + "' progId='Sheet'><embed/>";
        return "<graphicFrame><nvGraphicFramePr><cNvPr id='" + std::to_string(id) + "'/></nvGraphicFramePr>" +
               Xfrm(1000, id * 1000, 3000, 600) + "<graphic><graphicData uri='ole'>" +
               (isNewer ? "<AlternateContent><Choice Requires='v'><oleObj " + own +
                              "</oleObj></Choice><Fallback><oleObj progId='Sheet'><embed/>" + picture +
                              "</oleObj></Fallback></AlternateContent>"
                        : "<oleObj " + own + picture + "</oleObj>") +
               "</graphicData></graphic></graphicFrame>";
    };
    const auto drawing = [](int id) {
        return "<shape id='_x0000_s100" + std::to_string(id) + "' style='top:9pt'><imagedata/></shape>";
    };
    openParts({{"image1", ReadTestFile(KX_TEST_DATA "/image/rgb8.png")},
               {"vmlDrawing1", drawing(3) + drawing(4) + drawing(5) + drawing(6)},
               {"slide1", Tree(Box(2, "", 400, Para("one")) + object(3, true) + object(4, false) +
                               Group(7, "", object(5, true)) + object(6, true))}});
    const std::string before = partOf("vmlDrawing1");
    // An edit of the text beside the objects must leave the bytes of the drawing as they were.
    TypeInto(frameOf(1, 2), 0, 0, u"x");
    save();
    EXPECT_EQ(partOf("vmlDrawing1"), before);
    // Deleting group 7 takes object 5 with it, so its shape has to go as well, though the object
    // itself was never selected.
    for (const uint32_t id : {3, 4, 7}) deleteSelectedFrames(Select(frameOf(1, id)));
    MoveBy(frameOf(1, 6), {200, 0});
    save();
    EXPECT_EQ(valuesIn(partOf("vmlDrawing1"), "shape", "id"), "_x0000_s1006 ");
    // 1200 twips from the left are 60pt, and 6000 from the top are 300pt.
    EXPECT_HAS(partOf("vmlDrawing1"), "left:60pt;top:300pt");
}

// The members are placed in the child box of the group, here 12000 by 5000 shown at 6000 by 2500,
// so at half size, and turned by 10 degrees. As long as only the group moves, its members need no
// new numbers.
TEST_F(PptxRewriter, TheMembersOfAGroupStayWhatTheyAreWhateverIsDoneWithIt) {
    const std::string members = Box(3, "", 0, Para("one")) + Box(4, "", 3000, Para("two"));
    openParts({{"slide1", Tree(Group(2,
                                     Xfrm(2000, 2000, 6000, 2500, "rot='600000'",
                                          "<chOff x=" + Emu(1000) + " y='0'/><chExt cx=" + Emu(12000) +
                                              " cy=" + Emu(5000) + "/>"),
                                     members))}});
    MoveBy(frameOf(1, 2), {500, 1000});
    save();
    // In twips this is 2500 and 3000, from 2000 and 2000 moved by 500 and 1000.
    EXPECT_HAS(savedSlide(), "<off x=\"1587500\" y=\"1905000\"/>");
    EXPECT_HAS(savedSlide(), members);

    // Finds the second box both as the last child of the group and, once it is ungrouped, as a
    // frame of the page.
    const auto lastMember = []() -> CFrame& {
        CFrame* last = FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).back();
        return last->getChildren() ? *last->getChildren()->getLast() : *last;
    };
    // The plus turns each lambda into a plain function pointer, so that the list has one type. The
    // edits build on one another, and ungrouping comes last since the others need the group.
    for (const auto edit :
         {+[](CWpDocument& in) { return rotateFrame(in, 30); },
          +[](CWpDocument& in) { return setSelectedFrameSize(in, 4000, 3000); }, ungroupSelection}) {
        ASSERT_TRUE(edit(Select(frameOf(1, 2))));
        const std::pair place(lastMember().m_rcFrame, lastMember().getRotation());
        save();
        // The text of the member and its unknown extension have to outlive each of the edits.
        EXPECT_HAS(savedSlide(),
                   Solid("accent1") + "</spPr><txBody>" + Para("two") + "</txBody><extLst><kept/>");
        reopen();
        // Place and angle must be equal to the twip after the file is read, not only close.
        EXPECT_EQ(std::pair(lastMember().m_rcFrame, lastMember().getRotation()), place);
    }
}

// Turning a group computes new places for its members, which the file then holds in the boxes of
// two nested groups. Errors of rounding must not add up over several turns and saves.
TEST_F(PptxRewriter, AGroupThatWasTurnedIsTurnedBackAfterItWasSaved) {
    const auto group = []() -> CFrame& {
        return *FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).front();
    };
    // Takes the group and its direct members, the inner group among them, each with its angle as
    // it is seen.
    const auto places = [&] {
        std::vector<std::pair<VxRect, int32_t>> all{{group().m_rcFrame, getSeenAngle(group())}};
        for (const CFrame& member : *group().getChildren())
            all.emplace_back(member.m_rcFrame, getSeenAngle(member));
        return all;
    };
    // The frame must lie within the expected one grown by 3 twips. That alone would accept a much
    // smaller frame, so the width is compared as well.
    const auto expectNear = [&](const std::vector<std::pair<VxRect, int32_t>>& expected) {
        constexpr int32_t kRounding = 3;
        for (size_t i = 0; i < expected.size(); ++i) {
            VxRect most = expected[i].first;
            most.inflate(kRounding, kRounding);
            EXPECT_TRUE(most.contains(places().at(i).first)) << i;
            EXPECT_NEAR(places().at(i).first.width(), expected[i].first.width(), kRounding) << i;
            EXPECT_EQ(places().at(i).second, expected[i].second) << i;
        }
    };
    // The child box has the size of the group, so nothing is scaled; the members are only shifted,
    // from 1000 to 2000 across and by 2000 down.
    const std::string box =
        Xfrm(2000, 2000, 12000, 5000, "",
             "<chOff x=" + Emu(1000) + " y='0'/><chExt cx=" + Emu(12000) + " cy=" + Emu(5000) + "/>");
    const std::string members = Box(3, "", 0, Para("one")) + Box(4, "", 3000, Para("two"));
    openParts({{"slide1", Tree(Group(2, box, members + Group(5, box, Box(6, "", 1000, Para("three")))))}});
    const auto upright = places();
    rotateFrame(Select(group()), 30);
    const auto turned = places();
    // The second round saves a group that was itself read as a turned one, which the first does
    // not.
    for (const char* name : {"a.pptx", "b.pptx"}) {
        send(EventCode::save, SaveEvent{.path = folder / name});
        send(EventCode::close);
        Presenter::open(folder / name);
        expectNear(turned);
        // The two turns cancel each other, but make the places be computed anew before the next
        // save.
        for (const int32_t degrees : {10, -10}) rotateFrame(Select(group()), degrees);
    }
    // Takes back the first turn of 30 degrees, after which all must stand upright where it began.
    rotateFrame(Select(group()), -30);
    expectNear(upright);
}

// Text shrunk to fit has a smaller size on the screen than its runs ask for. Typing must follow
// the shrunk size, and a size set by hand must look the same when the file is read again, not be
// shrunk once more.
TEST_F(PptxRewriter, TextThatWouldLeaveItsSlideIsShrunkAndStaysSoWhenItIsEdited) {
    std::string lines;
    for (int i = 0; i < 8; ++i) lines += Para("line");
    openParts({{"slide1", Tree(Box(2, "", 8800, "<bodyPr><normAutofit/></bodyPr>" + lines))}});
    // Takes the size of the first "i" in a paragraph. In "first line" that letter is in the typed
    // word, so the check on paragraph 0 concerns the new text.
    const auto size = [](int32_t line) {
        const CLine& text = *CollectParagraphs(frameOf(1, 2).getFirstLine()).at(line).firstLine;
        const auto letter = std::ranges::find(text.m_Chars, char32_t{'i'}, &CTextChar::code);
        return document().getCharAttr(*letter).size;
    };
    const int32_t shrunk = size(1);
    // Sizes are in twentieths of a point, so this is 18pt, the usual size of text in a box.
    EXPECT_LT(shrunk, 18 * 20);
    TypeInto(frameOf(1, 2), 0, 0, u"first ");
    SelectText(frameOf(1, 2), 2, 0, 4);
    CCharFormat larger{.mask = kMaskSizes};
    larger.attr.size = larger.attr.size2 = 2 * shrunk;
    applyCharFormat(document(), larger);
    save();
    reopen();
    EXPECT_EQ(size(0), shrunk);
    EXPECT_EQ(size(1), shrunk);
    // The size may come back one point off, as 20 units are a point.
    EXPECT_NEAR(size(2), 2 * shrunk, 20);
}

// Moving and resizing must change only the frame of the diagram. If it were written as single
// shapes instead, the link to its data would be lost.
TEST_F(PptxRewriter, ADiagramThatIsMovedAndResizedStaysOne) {
    const DeckParts parts = DiagramDeck(DiagramData({0, 1, 0}), ListLayout());
    openParts(parts);
    MoveBy(frameOf(1, 0), {500, 0});
    save();
    // 952500 EMU are 1500 twips, so 1000 moved by 500.
    EXPECT_HAS(savedSlide(), "<off x=\"952500\"");
    setSelectedFrameSize(Select(frameOf(1, 0)), frameOf(1, 0).getWidth() / 2, -1);
    save();
    EXPECT_HAS(savedSlide(), "relIds");
    // stoi stops at the first space and so reads the first width. Half of it is 5000 twips, and
    // 2000 EMU allow about 3 twips of rounding.
    EXPECT_NEAR(std::stoi(valuesIn(savedSlide(), "ext", "cx")), 5000 * 635, 2000);
}

// The same diagram stands twice in a group that shows its members at half size. Typing into the
// first one makes it be written anew, and its boxes must not be scaled a second time.
TEST_F(PptxRewriter, DiagramsInAScaledGroupKeepTheirPlacesWhenOneIsWrittenIn) {
    DeckParts parts = DiagramDeck(DiagramData({0, 1, 0}), ListLayout());
    // Cuts the frame of the diagram out of the finished slide, with its end tag, to put it into a
    // group.
    const std::string alone = parts["slide1"], end = "</graphicFrame>";
    const size_t start = alone.find("<graphicFrame>");
    const std::string diagram = alone.substr(start, alone.find(end) + end.size() - start);
    const std::string scaled = Xfrm(2000, 1000, 5000, 3000, "",
                                    "<chOff x=" + Emu(1000) + " y=" + Emu(2000) +
                                        "/><chExt cx=" + Emu(10000) + " cy=" + Emu(6000) + "/>");
    parts["slide1"] = Tree(Group(2, scaled, diagram + diagram));
    openParts(parts);
    // Goes through the group to the members of its first diagram, and looks them up again in each
    // call because reopen replaces them.
    const auto written = [] { return MembersOf(*MembersOf(frameOf(1, 2)).front()); };
    const VxRect before = written().back()->m_rcFrame;
    for (CFrame* text : written())
        if (!text->isPlainTextEmpty()) TypeInto(*text, 0, 0, u"x");
    save();
    // In twips the diagram is at 2000 and 1000 with a size of 5000 by 3000, which is the box of
    // the group on the slide and not that of its children.
    EXPECT_HAS(savedSlide(),
               R"(<off x="1270000" y="635000"/><ext cx="3175000" cy="1905000"/></xfrm><graphic>)");
    reopen();
    EXPECT_NEAR(written().back()->m_rcFrame.right, before.right, 1);
    EXPECT_NEAR(written().back()->m_rcFrame.bottom, before.bottom, 1);
}

// The typed words need more lines than the box has room for, so they have to be made to fit, at
// once and also after the file is read.
TEST_F(PptxRewriter, WordsThatAreAddedToADiagramStayInTheirBox) {
    openParts(DiagramDeck(DiagramData({0, 1, 0}), ListLayout()));
    // The diagram is the first frame of the document, and the member wanted is the first with
    // text, as others may be mere shapes.
    const auto words = []() -> CFrame& {
        LoadSlideIntoPage(document(), 1);
        const std::vector<CFrame*> members = MembersOf(*document().m_Frames.begin());
        return **std::ranges::find_if(members, [](const CFrame* each) { return !each->isPlainTextEmpty(); });
    };
    TypeInto(words(), 0, 0, u"Some more words, and so many that they would be higher than this box for two ");
    EXPECT_FALSE(words().isTextOverflowing());
    save();
    reopen();
    EXPECT_FALSE(words().isTextOverflowing());
}

// A diagram can keep a drawing of itself in a part of its own, with its words in it. Once the
// diagram is deleted, the slide may not lead to that part any more.
TEST_F(PptxRewriter, WhatWasDeletedIsNotInTheFile) {
    // The relId names the part with the drawing, which the link of the same id reaches.
    DeckParts parts =
        DiagramDeck(DiagramData({0}) + "<extLst><ext><dataModelExt relId='diagramDrawing1'/></ext></extLst>",
                    PyramidLayout());
    parts["diagramDrawing1"] = "<spTree><sp><spPr>" + Xfrm(100, 100, 400, 800) + "</spPr><txBody>" +
                               Para("secret") + "</txBody></sp></spTree>";
    parts["thumbnail1"] = "";
    openParts(parts);
    ASSERT_TRUE(hasPart("thumbnail1"));
    MoveBy(frameOf(1, 0), {500, 0});
    save();
    // While the diagram is only moved, its drawing is still needed. The thumbnail goes with the
    // first save, since it shows the slides as they were before.
    EXPECT_HAS(partOf("ppt/slides/_rels/slide1.xml.rels"), "diagramDrawing1");
    EXPECT_FALSE(hasPart("thumbnail1"));
    deleteSelectedFrames(Select(frameOf(1, 0)));
    save();
    EXPECT_LACKS(partOf("ppt/slides/_rels/slide1.xml.rels"), "diagramDrawing1");
}

// Typing into one cell and adding a row must leave the other cells and the properties of the table
// byte for byte, and the tcPr of the edited cell too.
TEST_F(PptxRewriter, ATableKeepsItsStyleAndItsOtherCellsInEitherDirection) {
    for (const std::string direction : {"", " rtl='1'"}) {
        const auto cell = [](const std::string& text) {
            return "<tc><txBody>" + Para(text) + "</txBody><tcPr><kept/></tcPr></tc>";
        };
        const std::string properties = "<tblPr" + direction + "><tableStyleId>{1}</tableStyleId></tblPr>";
        const auto row = [&](const std::string& cells) {
            return "<tr h=" + Emu(900) + ">" + cells + "</tr>";
        };
        openParts({{"slide1", Tree("<graphicFrame><nvGraphicFramePr><cNvPr id='2'/></nvGraphicFramePr>" +
                                   Xfrm(1000, 1000, 7000, 1800) + "<graphic><graphicData><tbl>" + properties +
                                   "<tblGrid><gridCol w=" + Emu(3000) + "/><gridCol w=" + Emu(4000) +
                                   "/></tblGrid>" + row(cell("a") + cell("b")) + row(cell("c") + cell("d")) +
                                   "</tbl></graphicData></graphic></graphicFrame>")}});
        // The cells come from left to right. In a table with rtl the first cell of the file stands
        // at the right, so "a" is found at 1 and not at 0.
        TypeInto(*frameOf(1, 2).getTable()->getCellFrames().at(direction.empty() ? 0 : 1), 0, 1, u"!");
        insertRowsOrColumns(document(), InsertSide::below);
        save();
        const std::string slide = savedSlide();
        for (const std::string& kept : {properties, cell("b"), row(cell("c") + cell("d"))})
            EXPECT_HAS(slide, kept);
        EXPECT_HAS(slide, "<tc><txBody><p><a:r><a:t>a!</a:t></a:r></p></txBody><tcPr><kept/></tcPr></tc>");
        // Two rows of two cells and one new row make six.
        EXPECT_EQ(XmlSource::RootOf(slide).descendants("tc").size(), 6u);
        send(EventCode::close);
    }
}

// With firstCol the first column has a look of its own, so a new column at the left changes the
// look of the cell with the formula. That must not turn the formula into plain text.
TEST_F(PptxRewriter, AFormulaInATableStaysOneWhenItsColumnTakesAnotherPlace) {
    // Only the end of the formula is checked after the save, which leaves open what the writer
    // puts in front of it.
    const std::string sign = "<m:t>x</m:t></m:r></m:oMath></a14:m>", formula = "<a14:m><m:oMath><m:r>" + sign;
    openParts(
        {{"slide1", Tree("<graphicFrame><nvGraphicFramePr><cNvPr id='2'/></nvGraphicFramePr>" +
                         Xfrm(1000, 1000, 3000, 900) +
                         "<graphic><graphicData><tbl><tblPr firstCol='1'><tableStyleId>{5C22544A-7EE6-"
                         "4342-B048-85BDC9FD1C3A}</tableStyleId></tblPr><tblGrid><gridCol w=" +
                         Emu(3000) + "/></tblGrid><tr h=" + Emu(900) + "><tc><txBody><p>" + formula +
                         "</p></txBody><tcPr/></tc></tr></tbl></graphicData></graphic></graphicFrame>")}});
    SelectText(*frameOf(1, 2).getTable()->getCellFrames().at(0), 0, 0, 0);
    insertRowsOrColumns(document(), InsertSide::left);
    save();
    EXPECT_HAS(savedSlide(), sign);
}

// An edge between cells can touch several of them. The upper cell spans both columns, and a line
// on top of just one lower cell must not be taken for its whole bottom edge.
TEST_F(PptxRewriter, ACellLeavesItsNeighboursTheirBorders) {
    const auto cell = [](const std::string& attributes, const std::string& border = "") {
        return "<tc " + attributes + "><txBody>" + Para("a") + "</txBody><tcPr>" + border + "</tcPr></tc>";
    };
    const std::string line = "<lnT w=" + Emu(60) + ">" + Solid("accent1") + "</lnT>";
    // The cell with hMerge is covered by the span and is no cell of its own, so the list below
    // holds three: the wide one, then the lower left and the lower right.
    openParts(
        {{"slide1", Tree("<graphicFrame><nvGraphicFramePr><cNvPr id='2'/></nvGraphicFramePr>" +
                         Xfrm(1000, 1000, 6000, 1200) + "<graphic><graphicData><tbl><tblGrid><gridCol w=" +
                         Emu(3000) + "/><gridCol w=" + Emu(3000) + "/></tblGrid><tr h=" + Emu(600) + ">" +
                         cell("gridSpan='2'", line) + cell("hMerge='1'") + "</tr><tr h=" + Emu(600) + ">" +
                         cell("") + cell("", line) + "</tr></tbl></graphicData></graphic></graphicFrame>")}});
    const std::vector<CTableCell*> cells = frameOf(1, 2).getTable()->getCells();
    EXPECT_EQ(cells.at(0)->m_Borders.top.width, 60);
    EXPECT_EQ(cells.at(0)->m_Borders.bottom.width, 0) << "only half of the edge has a line";
    EXPECT_EQ(cells.at(1)->m_Borders.top.width, 0);
    EXPECT_EQ(cells.at(2)->m_Borders.top.width, 60);
}

// Two cells may each describe the edge between them. A new row must repeat the line that was seen
// there, and both file formats must give it back.
TEST_F(PptxRewriter, ANewRowKeepsTheBordersWithWhichItWasSeen) {
    const auto row = [](const std::string& border) {
        return "<tr h=" + Emu(600) + "><tc><txBody>" + Para("a") + "</txBody><tcPr><lnT w=" + Emu(10) + ">" +
               Solid("accent1") + "</lnT>" + border + "</tcPr></tc></tr>";
    };
    const std::string thick = "<lnB w=" + Emu(60) + ">" + Solid("accent1") + "</lnB>";
    // The second row has a bottom line of 60, and the third a top line of 10 on the same edge. The
    // wider one is seen, so the tops begin as 10, 10, 60, 10.
    openParts(
        {{"slide1", Tree("<graphicFrame><nvGraphicFramePr><cNvPr id='2'/></nvGraphicFramePr>" +
                         Xfrm(1000, 1000, 3000, 2400) + "<graphic><graphicData><tbl><tblGrid><gridCol w=" +
                         Emu(3000) + "/></tblGrid>" + row("") + row(thick) + row("") + row("") +
                         "</tbl></graphicData></graphic></graphicFrame>")}});
    const auto topsOf = [](CFrame& table) {
        std::vector<int32_t> widths;
        for (const CTableCell* cell : table.getTable()->getCells())
            widths.push_back(cell->m_Borders.top.width);
        return widths;
    };
    SelectText(*frameOf(1, 2).getTable()->getCellFrames().at(2), 0, 0, 0);
    insertRowsOrColumns(document(), InsertSide::below);
    const std::vector<int32_t> seen = topsOf(frameOf(1, 2));
    // The new row below the third takes its top of 60, and the last row keeps its 10.
    EXPECT_EQ(seen, (std::vector<int32_t>{10, 10, 60, 60, 10}));
    // Both files are written from the edited document before it is closed, so the second loop
    // compares each with the same state.
    for (const char* name : {"a.ppt", "a.pptx"}) send(EventCode::save, SaveEvent{.path = folder / name});
    for (const char* name : {"a.ppt", "a.pptx"}) {
        send(EventCode::close);
        Presenter::open(folder / name);
        EXPECT_EQ(topsOf(*FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).at(0)), seen) << name;
    }
}

// In a table the centring stands in the tcPr of the cell, not in a bodyPr. It must no longer
// decide once the paragraph has an alignment of its own.
TEST_F(PptxRewriter, TextThatACellCentredAsABlockTakesAnotherAlignment) {
    openParts(
        {{"slide1",
          Tree("<graphicFrame><nvGraphicFramePr><cNvPr id='2'/></nvGraphicFramePr>" +
               Xfrm(1000, 1000, 3000, 600) + "<graphic><graphicData><tbl><tblGrid><gridCol w=" + Emu(3000) +
               "/></tblGrid><tr h=" + Emu(600) + "><tc><txBody>" + Para("one") +
               "</txBody><tcPr anchorCtr='1'/></tc></tr></tbl></graphicData></graphic></graphicFrame>")}});
    const auto alignment = [&] {
        const CFrame& cell = *frameOf(1, 2).getTable()->getCellFrames().at(0);
        return document().m_ParaAttrPool.get(cell.getFirstLine()->m_nParaAttr).align;
    };
    // No paragraph asks for this; it comes from anchorCtr alone.
    EXPECT_EQ(alignment(), ParaAlign::center);
    SelectText(*frameOf(1, 2).getTable()->getCellFrames().at(0), 0, 0, 2);
    setAlignment(document(), ParaAlign::right);
    save();
    reopen();
    EXPECT_EQ(alignment(), ParaAlign::right);
}

// The height in the file is the least that a row has, and text can push it up. When the text goes,
// the row must return to the 600 of the file and not stay as high as it has grown.
TEST_F(PptxRewriter, ARowThatIsHighForItsTextGetsLowerWithIt) {
    openParts(
        {{"slide1",
          Tree("<graphicFrame><nvGraphicFramePr><cNvPr id='2'/></nvGraphicFramePr>" +
               Xfrm(1000, 1000, 3000, 600) + "<graphic><graphicData><tbl><tblGrid><gridCol w=" + Emu(3000) +
               "/></tblGrid><tr h=" + Emu(600) + "><tc><txBody>" + Para("one") + Para("two") + Para("three") +
               "</txBody><tcPr/></tc></tr></tbl></graphicData></graphic></graphicFrame>")}});
    CFrame& table = frameOf(1, 2);
    EXPECT_GT(table.getHeight(), 1000);
    CFrame& cell = *table.getTable()->getCellFrames().at(0);
    // The selection ends before the first letter of "three", so a single paragraph is left, which
    // has room in 600.
    document().m_Caret->select({cell.getFirstLine(), 0}, {cell.getLastLine(), 0});
    deleteSelection(document());
    EXPECT_EQ(table.getHeight(), 600);
}

// The look of a row follows from its place: the first is the heading, and the others take turns.
// After a row is added or removed, each must look as its new place demands, without any fill
// written into the cells.
TEST_F(PptxRewriter, TheStyleOfATableStillColoursItsRowsWhenThereAreOthers) {
    const std::string cell = "<tc><txBody>" + Para("a") + "</txBody><tcPr/></tc>",
                      row = "<tr h=" + Emu(600) + ">" + cell + cell + "</tr>";
    const std::string slide = Tree(
        "<graphicFrame><nvGraphicFramePr><cNvPr id='2'/></nvGraphicFramePr>" + Xfrm(1000, 1000, 6000, 2400) +
        "<graphic><graphicData><tbl><tblPr firstRow='1' bandRow='1'><tableStyleId>{5C22544A-7EE6-4342-"
        "B048-85BDC9FD1C3A}</tableStyleId></tblPr><tblGrid><gridCol w=" +
        Emu(3000) + "/><gridCol w=" + Emu(3000) + "/></tblGrid>" + row + row + row + row +
        "</tbl></graphicData></graphic></graphicFrame>");
    // The fill of each row, and the look of its text.
    const auto looks = [&] {
        std::vector<std::tuple<uint32_t, uint32_t, int>> all;
        for (const CTableRow& each : *frameOf(1, 2).getTable()) {
            const CFrame& frame = *each.getFirst()->getFrame();
            const CCharAttr text = document().getCharAttr(*frame.getFirstLine()->m_Chars.getAt(0));
            all.emplace_back(getCellShading(frame), text.textColor, text.effects & kBold);
        }
        return all;
    };
    // Each digit is the row of the first table whose look is expected. "01212" says that after a
    // row is added the heading comes first and the two bands take turns, even if the new row was
    // put above the old heading.
    for (const auto& [at, isInserted, rows] : {std::tuple(2, true, "01212"),
                                               {0, true, "01212"},
                                               {3, true, "01212"},
                                               {0, false, "012"},
                                               {1, false, "012"}}) {
        openParts({{"slide1", slide}});
        const auto before = looks();
        // If both bands looked alike, the checks below could not tell a wrong order from a right
        // one.
        ASSERT_NE(before[1], before[2]);
        SelectText(*frameOf(1, 2).getTable()->getRow(at)->getFirst()->getFrame(), 0, 0, 0);
        isInserted ? insertRowsOrColumns(document(), InsertSide::above)
                   : deleteRowsOrColumns(document(), Band::rows);
        auto expected = before;
        expected.clear();
        for (const char* number = rows; *number; ++number) expected.push_back(before[*number - '0']);
        EXPECT_EQ(looks(), expected) << at;
        save();
        const std::string saved = savedSlide();
        // A fill in a cell would look right now but would stay with the cell when the rows move
        // again.
        for (const XmlSource& each : XmlSource::RootOf(saved).descendants("tcPr"))
            EXPECT_FALSE(each.child("solidFill")) << at;
        reopen();
        EXPECT_EQ(looks(), expected) << at;
        send(EventCode::close);
    }
}

// Programs often store the title behind the text, since it was made last.
TEST_F(PptxRewriter, ASlideIsReadFromTheTopAloudAndInOtherFormats) {
    const std::string bullet = "<pPr><buChar char='*'/></pPr>";
    // The box at 3000 comes first in the file, and the title at 400 second, so the order in the
    // file and that from the top are opposite.
    openParts({{"slide1", Tree(Box(2, "", 3000, Para("point", bullet) + Para("", bullet) + Para("last")) +
                               Box(3, "", 400, Para("Title")))}});
    std::string aloud;
    for (const CLine* line : GetReadingLines(document(), *LoadSlideIntoPage(document(), 1)))
        for (const CTextChar& cell : line->m_Chars)
            if (!IsListLabelChar(cell)) aloud += static_cast<char>(cell.code);
    // The empty paragraph gives an empty line, although its format has a bullet.
    EXPECT_EQ(aloud, "Title\npoint\n\nlast\n");
    send(EventCode::save, SaveEvent{.path = folder / "a.txt"});
    std::string text = ReadTestFile(folder / "a.txt");
    // What is plain ASCII can be compared as single bytes once the zero half of each unit is
    // dropped.
    std::erase(text, '\0');  // UTF-16
    EXPECT_HAS(text, "Title\r\n*\tpoint\r\n\r\nlast");
    const std::string page = html::BuildHtmlFragment(
        document(), [](const ExportedPicture&, const std::string&) { return std::string(); });
    EXPECT_LT(page.find("Title"), page.find("point"));
}

// A note is set as plain text as a whole, yet the formats of the words that stay must be found
// again. The second slide has a notes page without a body, which has to get one.
TEST_F(PptxRewriter, EditedNotesKeepTheirFormatsAndTheRestOfTheirPage) {
    const std::string bold = "<r><rPr b='1'/><t>loud</t></r>",
                      number = Box(7, "<ph type='sldNum' idx='5'/>", 0, Para("1"));
    openParts({{"slide1", Tree("")},
               {"slide2", Tree("")},
               {"notesSlide1",
                Tree(Box(3, "<ph type='body'/>", 0, "<p><r><t>say </t></r>" + bold + "</p>") + number)},
               {"notesSlide2", Tree(number)}});
    send(EventCode::setSlideNote, SlideNoteEvent{1, u"do say loud"});
    send(EventCode::setSlideNote, SlideNoteEvent{2, u"first"});
    const CLine& line = *LoadSlideIntoPage(document(), 1)->getPlaceholderFrame()->getLineList()->getFirst();
    // In "do say loud" the letter at 7 is the "l" of "loud", which was bold before, and at 0 is
    // the new "d", which must not be.
    EXPECT_TRUE(document().getCharAttr(*line.getChar(7)).effects & kBold) << "for other formats";
    EXPECT_FALSE(document().getCharAttr(*line.getChar(0)).effects & kBold);
    save();
    // The new words join the plain run in front, and the bold one is kept byte for byte.
    EXPECT_HAS(partOf("notesSlide1"), "<a:t>do say </a:t></a:r>" + bold);
    // The number of the slide is on both pages and is no part of the note, so it must not change.
    for (const char* part : {"notesSlide1", "notesSlide2"}) EXPECT_HAS(partOf(part), number);
    reopen();
    EXPECT_EQ(VxGetSlideNoteString_Editor(2), u"first");
}

// A program shows either the choice or the fallback, and both have the id 2. The move has to reach
// both, or the shape would stand in two places depending on who opens the file.
TEST_F(PptxRewriter, NewerMarkupMovesWithItsFallback) {
    openParts({{"slide1", Tree("<AlternateContent><Choice>" + Box(2, "", 400, "<p><m>formula</m></p>") +
                               "</Choice><Fallback>" + Box(2, "", 400, Para("picture")) +
                               "</Fallback></AlternateContent>")}});
    MoveBy(frameOf(1, 2), {0, 600});
    save();
    // Both tops go from 400 to 1000 twips, which are 635000 EMU.
    EXPECT_EQ(valuesIn(savedSlide(), "off", "y"), "635000 635000 ");
    EXPECT_HAS(savedSlide(), "formula");
}

// The source has two bytes for each of these letters and names its encoding in the declaration.
// The edit must go into it without mixing encodings, with letters beyond ASCII both in the old
// text and in the new.
TEST_F(PptxRewriter, SlidesInAnotherEncodingAreSavedToo) {
    const std::string shape = Box(2, "<ph type='title'/>", 400, Para("für"));
    const std::u16string wide =
        u"\uFEFF<?xml version='1.0' encoding='UTF-16'?><sld>" + Utf8ToUtf16(Tree(shape)) + u"</sld>";
    openParts({{"slide1", deck::Wide(wide)}});
    TypeInto(frameOf(1, 2), 0, 3, u"ß");
    save();
    reopen();
    EXPECT_EQ(titles(), "fürß* ");
}

// What stands behind a broken tag cannot be read, so a slide that is written anew would lose it.
// An untouched slide is therefore kept as it is, and an edited one goes only into copies.
TEST_F(PptxRewriter, NothingIsWrittenBehindTheDamageOfASlide) {
    const std::string title = Box(2, "<ph type='title'/>", 400, Para("read")),
                      lost = Box(3, "", 4000, Para("lost"));
    // The wrong end tag breaks the slide between its title and the box "lost".
    const std::string damaged = "<cSld><spTree>" + title + "<sp></wrong></sp>" + lost + "</spTree></cSld>";
    openParts({{"slide1", damaged}, {"slide2", Tree(title)}});
    // The damaged slide is not edited here, so the save into the same file has to leave it alone.
    goTo(2);
    TypeInto(frameOf(2, 2), 0, 4, u"!");
    save();
    EXPECT_HAS(savedSlide(1), "lost");

    goTo(1);
    TypeInto(frameOf(1, 2), 0, 4, u", changed");
    // The second save starts from a document that was already saved under another name, and must
    // behave the same.
    for (const char* name : {"a.pptx", "b.pptx"}) {
        send(EventCode::save, SaveEvent{.path = folder / name});
        EXPECT_TRUE(document().m_bModified) << "who closes it is asked again";
    }
    reopen();
    EXPECT_HAS(savedSlide(1), "lost") << "in its own file";
    // The copy has the change of the title, as well as the earlier one on slide 2.
    Presenter::open(folder / "b.pptx");
    EXPECT_EQ(titles(), "read, changed* read! ");
}

// A picture can be cropped by srcRect or stretched beyond its frame by fillRect. With 50% more at
// the left it is 1.5 frames wide, of which 0.5 is hidden, a third: this is why the crop reads
// 33333.
TEST(PptxPicture, ANewCropIsNotAddedToHowFarThePictureWasStretched) {
    const auto fill = [](const std::string& crop, const std::string& place) {
        return "<a:blipFill><a:blip/>" + crop + "<a:stretch><a:fillRect" + place +
               "/></a:stretch></a:blipFill>";
    };
    const std::string source = fill("", " l='-50000'"), before = fill("<a:srcRect l='33333'/>", ""),
                      after = fill("<a:srcRect l='10000'/>", "");
    // The new crop replaces the stretching. If the old fillRect stayed beside it, both would hide
    // a part of the picture.
    EXPECT_EQ(MergeElement({source}, {{before}, {after}}), after);
    // With no difference between before and after, the source keeps its own way of saying it.
    EXPECT_EQ(MergeElement({source}, {{before}, {before}}), source);
}

}  // namespace
}  // namespace kx::pptx
