// Presentations that are saved as PPTX files, and opened again.
#include "engine/api/protocol/events_objects.h"
#include "engine/ooxml/chart_reader/embedded_chart.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/ooxml/writer/document_properties.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/ooxml/writer/pptx/package_update.h"
#include "engine/paint/gradient_rings.h"
#include "engine/ppt/edit/new_slides.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/ppt/read/ppt_reader.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/find.h"
#include "engine/xwp/format/char_format.h"
#include "engine/xwp/format/format_targets.h"
#include "engine/xwp/format/links_bookmarks.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/frame/text_direction.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/object/frame_shaping.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/text_scale.h"
#include "engine/xwp/undo/undo_manager.h"
#include "tests/pptx/saved_deck.h"
#include "tests/support/independent.h"

namespace kx::pptx {
namespace {

// Tests here edit either the three slides of openDeck(), a deck of their own or a new document,
// then look at the saved XML, at the reopened document or at both. The helpers ask for slide 1 and
// its frames at each call instead of keeping pointers, because an undo or a reopen may put other
// frames in their place.
class PptxWriter : public SavedDeck {
protected:
    // The argument becomes the content of the presentation part, for tests that need shows or
    // sections there. Titles are "1", "2" and "3", so the order of slides can be read from their
    // titles after they were moved, copied or deleted.
    void openDeck(const std::string& presentation = "") {
        DeckParts parts = {{"presentation", presentation}};
        for (const std::string number : {"1", "2", "3"}) {
            // The XML comment between the two shapes holds a tag that is no shape. Code that
            // counts or replaces shapes in the source text must pass over it, or it would take the
            // wrong one for the box with id 3. Both shapes have an entrance effect, so the timing
            // refers to ids 2 and 3.
            parts["slide" + number] = Tree(Box(2, "<ph type='title'/>", 400, Para(number)) + "<!-- <sp> -->" +
                                           Box(3, "", 5000, Para("box"))) +
                                      "<timing><tnLst>" + Entrance(2) + Entrance(3) + "</tnLst></timing>";
            // Slide 1 goes without notes, so that notes are added to a slide that has none in one
            // test and replaced on one that has some in another.
            if (number != "1")
                parts["notesSlide" + number] = Tree(Sp("type='body'", "", Para("notes " + number)));
        }
        openParts(parts);
        // Read from the file before anything is edited. The index is one less than the slide
        // number: source[1] is the XML of slide 2.
        for (int slide : {1, 2, 3}) source.push_back(partOf("slide" + std::to_string(slide)));
    }
    static void insertPicture(ImageEvent::Target target = {}) {
        // 64 by 64 pixels of four bytes are 16384 bytes. They are the same at each call, so a test
        // that inserts this picture twice can check that both uses share one media part.
        send(EventCode::insertImage, ImageEvent{.data = std::vector<uint8_t>(64 * 64 * 4, 0xF0),
                                                .format = ImageDataFormat::rgba8888,
                                                .pixelWidth = 64,
                                                .pixelHeight = 64,
                                                .target = target,
                                                .page = 1});
    }
    // Loads slide 1 if need be and takes the last frame in its list. In a new document with
    // slideOption 4 that is the placeholder for content, as the title is the first of the two
    // frames.
    static CFrame& lastTextOfFirstSlide() {
        return *ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).back();
    }
    // The shown sizes of the cells in the last text, each size once. One element means that the
    // letters were scaled alike; begin() is the smallest size and rbegin() the largest. The sign
    // that ends a paragraph is a cell as well and counts with its own size.
    static std::set<int32_t> letterSizes() {
        std::set<int32_t> all;
        for (const CLine& line : *lastTextOfFirstSlide().getLineList())
            for (const CTextChar& cell : line.m_Chars) all.insert(document().getCharAttr(cell).size2);
        return all;
    }
    // Gives the same fill, line and shadow to the picture frames of slide 1, which include charts
    // and embedded objects. Colours have red in their lowest byte, so 0x0000FF is written as
    // FF0000. The line width of 40 is in twips, twentieths of a point, and comes to 40 * 635 =
    // 25400 EMU in the file.
    static void paintPictures(uint32_t color) {
        for (CFrame* frame : ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)))
            if (AsPictureFrame(frame))
                changeSelectedFrames(
                    ppt::Select(*frame), UndoType::frameProperties, [color](CFrame& picture) {
                        picture.getDrawObject()->m_Fill = {.kind = FillKind::solid, .color = color};
                        picture.getDrawObject()->m_Stroke.color = 0;
                        picture.getDrawObject()->m_Stroke.width = 40;
                        picture.getDrawObject()->m_Stroke.style = kPenSolid;
                        CShapeAttr& shadow = picture.getDrawObject()->m_Shadow.emplace();
                        shadow.color = color;
                        shadow.offset = {40, 40};
                    });
    }

    // The XML of the slides before the first edit, in slide order, for comparing with what a save
    // left alone.
    std::vector<std::string> source;
};

TEST_F(PptxWriter, ANewPresentationKeepsItsSlidesTextsAndNotes) {
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 2});
    typeAt({7000, 4400}, "Talk");
    send(EventCode::insertSlide, SlideEvent{.layout = 5});
    typeAt({7000, 1300}, "Zwölf");
    send(EventCode::setSlideNote, SlideNoteEvent{2, u"say\r\nthis"});
    save();
    // The relationship ids count on from the slides to the master for notes: two slides take rId2
    // and rId3, and the note that was set on slide 2 brings in rId4.
    EXPECT_EQ(valuesIn(partOf("ppt/presentation.xml"), "sldId", "r:id"), "rId2 rId3 ");
    EXPECT_EQ(valuesIn(partOf("ppt/presentation.xml"), "notesMasterId", "r:id"), "rId4 ");
    // Ids of layouts have to be 2147483648, which is 2 to the power of 31, or more. These two are
    // 10 and 11 above that.
    EXPECT_HAS(valuesIn(partOf("ppt/slideMasters/slideMaster1.xml"), "sldLayoutId", "id"),
               "2147483658 2147483659 ");
    EXPECT_EQ(valuesIn(partOf("ppt/slideLayouts/slideLayout5.xml"), "ph", "idx"), "0 1 2 3 4 10 11 12 ");
    // The title has no idx and gives "-", while the two bodies name the indexes 1 and 2 by which
    // they find their placeholders in the layout.
    EXPECT_EQ(valuesIn(savedSlide(2), "ph", "idx"), "- 1 2 ");
    reopen();
    // The number in the event is not that in the file name: layout 5 is stored as
    // slideLayout4.xml.
    EXPECT_EQ(LoadSlideIntoPage(document(), 2)->m_Slide.layoutName, "ppt/slideLayouts/slideLayout4.xml");
    EXPECT_EQ(titles(), "Talk* Zwölf ");
    // In twips, 1440 to the inch: 14400 by 10800 are 10 by 7.5 inches.
    EXPECT_EQ(document().m_szSlide, VxPoint(14400, 10800));
    EXPECT_EQ(VxGetSlideNoteString_Editor(2), u"say\r\nthis");
}

// A sign font keeps its glyphs at private codes. For Wingdings the file names the font under sym
// and keeps U+F04A, while for Symbol the font goes under latin and the code loses its upper byte:
// 0xF04A & 0xFF is 0x4A, the letter J.
TEST_F(PptxWriter, SignsInTextHaveTheirFontAndCodeWhereReadersLookForThem) {
    for (const auto& [font, where, code] :
         {std::tuple{"Wingdings", "sym", "\uF04A"}, {"Symbol", "latin", "J"}}) {
        send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 2});
        typeAt({7000, 4400}, "a\uF04A");
        // Selects from 1 to 2, the sign behind the "a", so that the letter keeps its font and the
        // two end up in different runs. The check for ">" directly before the code and "</a:t>"
        // behind it relies on this.
        ppt::SelectText(*ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).at(0), 0, 1, 2);
        const int32_t id = document().m_FontTable->addFontByName(font);
        applyCharFormat(document(), {{.fontIdFar = id, .fontIdLatin = id}, kMaskFonts | kMaskFontLatin});
        save();
        EXPECT_HAS(valuesIn(savedSlide(1), where, "typeface"), font);
        EXPECT_HAS(savedSlide(1), ">" + std::string(code) + "</a:t>");
        send(EventCode::close);
    }
}

// The first count is that of a document which had no file yet, the second that of one which was
// opened from its file and then got a slide. Both ways of saving have to bring docProps/app.xml up
// to date.
TEST_F(PptxWriter, AFileKnowsHowManySlidesItHas) {
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 2});
    const auto slides = [&] {
        const std::string properties = partOf("docProps/app.xml");
        return XmlSource::RootOf(properties).child("Slides").characters();
    };
    save();
    EXPECT_EQ(slides(), "1");
    reopen();
    send(EventCode::insertSlide, SlideEvent{.layout = 5});
    save();
    EXPECT_EQ(slides(), "2");
}

// The label of an item is a cell of its own at the start of the line, so looking at the first cell
// tells whether the paragraph is listed. The check runs once on the new document and once on the
// file, where the bullet has to come from what was written.
TEST_F(PptxWriter, NewSlidesListTheirPointsBeforeAndAfterASave) {
    const auto isItem = [] {
        const std::vector<CFrame*> frames = ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1));
        return IsListLabelChar(*frames.at(1)->getFirstLine()->m_Chars.begin());
    };
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 4});
    typeAt({7000, 4400}, "point");
    EXPECT_TRUE(isItem());
    save();
    reopen();
    EXPECT_TRUE(isItem());
}

TEST_F(PptxWriter, ASlideAfterTheTitleSlideDoesNotLookLikeThat) {
    // The text of a layout begins inside the start tag of its root, so it can bring attributes
    // such as type and has to close that tag with '>' itself.
    openParts({{"slideLayout1", " type='title'>" + Tree(Box(2, "", 400, Para("for titles")))},
               {"slideLayout2",
                " type='obj'>" + Tree(Box(2, "<ph type='title'/>", 400, Para("usual", "<pPr algn='r'/>")))},
               {"slide1", Tree(Box(2, "", 900, Para("Talk")))}});
    // Inserts directly behind slide 1 at each call, so the second new slide stands before the
    // first one. The choice of the layout therefore starts from the same slide both times.
    const auto add = [](ppt::NewLayout layout) -> CPage& {
        return ppt::InsertSlideAfter(document(), *LoadSlideIntoPage(document(), 1), layout);
    };
    EXPECT_EQ(add(ppt::NewLayout::titleSlide).m_Slide.layoutName, "slideLayout1");
    const CPage& slide = add(ppt::NewLayout::twoBodies);
    EXPECT_EQ(slide.m_Slide.layoutName, "slideLayout2");
    const CLine& title = *ppt::FramesOfPage(document(), slide).at(0)->getFirstLine();
    // The right alignment is found in the sample title of slideLayout2 and nowhere else in this
    // deck, so it shows that the new title took its format from that layout.
    EXPECT_EQ(document().m_ParaAttrPool.get(title.m_nParaAttr).align, ParaAlign::right);
}

// The types of these layouts are misleading on purpose, so that the placeholders have to decide.
// The one with title and subTitle serves as a title slide although its type is "tx", and the one
// with just title and body is preferred to slideLayout3, which would leave an empty place for a
// picture.
TEST_F(PptxWriter, ANewSlideHasTheLayoutThatHoldsWhatItNeedsWhateverThatIsCalled) {
    const auto layout = [](const std::string& type, std::initializer_list<const char*> placeholders) {
        std::string shapes;
        uint32_t id = 2;
        // The comma joins the appending and ++id into one statement, so the loop runs both without
        // braces. Ids start at 2 and are used as idx too: "title" and "subTitle" get 2 and 3.
        for (const std::string each : placeholders)
            shapes +=
                Box(id, "<ph type='" + each + "' idx='" + std::to_string(id) + "'/>", 1000, Para("sample")),
                ++id;
        return " type='" + type + "'>" + Tree(shapes);
    };
    openParts({{"slideLayout1", layout("blank", {})},
               {"slideLayout2", layout("tx", {"title", "subTitle"})},
               {"slideLayout3", layout("obj", {"title", "body", "pic"})},
               {"slideLayout4", layout("cust", {"title", "body"})},
               {"slide1", Tree(Box(2, "", 900, Para("Talk")))}});
    // The last number is that of the frames on the new slide. For twoBodies no layout has two of
    // them, so slideLayout4 gives a title and one body and the third frame is added beside them.
    for (const auto& [wanted, found, frames] : {std::tuple{ppt::NewLayout::titleSlide, "slideLayout2", 2u},
                                                {ppt::NewLayout::titleBody, "slideLayout4", 2u},
                                                {ppt::NewLayout::blank, "slideLayout1", 0u},
                                                {ppt::NewLayout::twoBodies, "slideLayout4", 3u}}) {
        const CPage& slide = ppt::InsertSlideAfter(document(), *LoadSlideIntoPage(document(), 1), wanted);
        EXPECT_EQ(slide.m_Slide.layoutName, found);
        EXPECT_EQ(ppt::FramesOfPage(document(), slide).size(), frames);
    }
}

// Neither layout has a type, and both have the same two placeholders. What differs is the height
// for text, 900 against 4000, where the master has 8000. The low one looks like the line below the
// title of a cover, so the new slide takes the other, although slide 1 comes before it.
TEST_F(PptxWriter, ANewSlideForTextDoesNotLookLikeACoverThatIsCalledNothing) {
    const auto layout = [](int height) {
        return ">" + Tree(Sp("type='ctrTitle'", Xfrm(1000, 5000, 9000, 1000), Para("title")) +
                          Sp("idx='1'", Xfrm(1000, 6500, 9000, height), Para("text")));
    };
    openParts({{"slideMaster1", Tree(Sp("type='title'", Xfrm(1000, 500, 9000, 1000), Para("title")) +
                                     Sp("type='body'", Xfrm(1000, 2000, 9000, 8000), Para("text")))},
               {"slideLayout1", layout(900)},
               {"slideLayout2", layout(4000)},
               {"slide1", Tree(Box(2, "", 900, Para("Talk")))}});
    const CPage& first = *LoadSlideIntoPage(document(), 1);
    EXPECT_EQ(ppt::InsertSlideAfter(document(), first, ppt::NewLayout::titleBody).m_Slide.layoutName,
              "slideLayout2");
}

// The three layouts are equal, so neither placeholders nor room can decide and the slides around
// the new one do. Behind slide 1, which opens the deck, the layout comes from the slide that
// follows it, hence slideLayout2 in the last case.
TEST_F(PptxWriter, AmongLayoutsThatSuitANewSlideHasThatOfItsNeighbours) {
    const std::string layout = ">" + Tree(Sp("type='title'", Xfrm(1000, 500, 9000, 1000), Para("title")) +
                                          Sp("idx='1'", Xfrm(1000, 2000, 9000, 8000), Para("text")));
    DeckParts parts{{"slideMaster1", Tree(Sp("type='title'", Xfrm(1000, 500, 9000, 1000), Para("title")))}};
    for (const std::string number : {"1", "2", "3"}) {
        parts["slideLayout" + number] = layout;
        parts["slide" + number] = Tree(Box(2, "", 900, Para("Talk")));
    }
    openParts(parts);
    // From the back to the front, so that a slide which was added does not shift the numbers of
    // those that are still to be used.
    for (const auto& [before, found] :
         {std::pair{3, "slideLayout3"}, {2, "slideLayout2"}, {1, "slideLayout2"}})
        EXPECT_EQ(ppt::InsertSlideAfter(document(), *LoadSlideIntoPage(document(), before),
                                        ppt::NewLayout::titleBody)
                      .m_Slide.layoutName,
                  found);
}

// Title and body are wanted, but one layout lacks the body and the other has a picture too. The
// larger one is taken, as what is left over does less harm than text without a place. Even a blank
// slide gets it, since neither layout is empty.
TEST_F(PptxWriter, ASlideThatNoLayoutSuitsHasOneWithRoomForIt) {
    const std::string title = Box(2, "<ph type='title'/>", 400, Para("title"));
    openParts({{"slideLayout1", ">" + Tree(title)},
               {"slideLayout2", ">" + Tree(title + Box(3, "<ph type='body' idx='1'/>", 2000, Para("text")) +
                                           Box(4, "<ph type='pic' idx='2'/>", 4000, ""))},
               {"slide1", Tree(Box(2, "", 900, Para("Talk")))}});
    const CPage& first = *LoadSlideIntoPage(document(), 1);
    for (const ppt::NewLayout wanted : {ppt::NewLayout::titleBody, ppt::NewLayout::blank})
        EXPECT_EQ(ppt::InsertSlideAfter(document(), first, wanted).m_Slide.layoutName, "slideLayout2");
}

TEST_F(PptxWriter, TheFirstSlidesOfAFileHaveItsOnlyLayoutWhateverThatHolds) {
    openParts({{"slideLayout1", " type='cust'>" + Tree(Box(2, "<ph type='pic' idx='1'/>", 400, ""))}});
    // There is no slide to load yet, so the insertion starts from the first page of the document.
    // The new slide must still find a master, without which it would have no background or text
    // styles to fall back on.
    const CPage& slide =
        ppt::InsertSlideAfter(document(), *document().m_Pages.getPage(1), ppt::NewLayout::titleBody);
    EXPECT_EQ(slide.m_Slide.layoutName, "slideLayout1");
    EXPECT_TRUE(slide.getMasterPage(&document()));
}

// Slide 2 has a number and no footer, while the three layouts offer both. A new slide follows its
// neighbour in this: it takes the number and leaves out the footer. A title slide has no number
// either, even if the slide before it shows one.
TEST_F(PptxWriter, ANewSlideShowsItsNumberIfTheOthersDo) {
    const std::string title = Box(2, "<ph type='title'/>", 400, Para("title")),
                      text = Box(3, "<ph type='body' idx='1'/>", 2000, Para("text")),
                      footer = Box(4, "<ph type='ftr' idx='4'/>", 9000, Para("footer")),
                      number = Box(5, "<ph type='sldNum' idx='5'/>", 9000,
                                   "<p><fld type='slidenum'><t>#</t></fld></p>");
    openParts({{"slideLayout1", " type='title'>" + Tree(title + footer + number)},
               {"slideLayout2", " type='tx'>" + Tree(title + text + footer + number)},
               {"slideLayout3", " type='titleOnly'>" + Tree(title + footer + number)},
               {"slide1", Tree(title)},
               {"slide2", Tree(title + text + number)}});
    for (const auto& [layout, numbers] : {std::pair{ppt::NewLayout::titleSlide, 0},
                                          {ppt::NewLayout::titleBody, 1},
                                          {ppt::NewLayout::titleOnly, 1}}) {
        const CPage& slide = ppt::InsertSlideAfter(document(), *LoadSlideIntoPage(document(), 2), layout);
        const std::vector<CFrame*> frames = ppt::FramesOfPage(document(), slide);
        const auto count = [&](PlaceholderType type) {
            // Compares the stored integer with the enum value for each frame. Zero for the footer
            // matters as much as one for the number, since copying the placeholders of a layout as
            // they are would bring both.
            return std::ranges::count(frames, static_cast<int32_t>(type), &CFrame::m_nPlaceholderType);
        };
        EXPECT_EQ(count(PlaceholderType::slideNumber), numbers) << slide.m_Slide.layoutName;
        EXPECT_EQ(count(PlaceholderType::footer), 0) << slide.m_Slide.layoutName;
    }
}

// The first master has no title and its layout has no body, so staying with the cover's master
// would leave the text without a place. The second pair holds both.
TEST_F(PptxWriter, ASlideAfterACoverWithAMasterOfItsOwnHasTheLayoutOfAnotherMaster) {
    const std::string title = Box(2, "<ph type='title'/>", 400, Para("title")),
                      text = Box(3, "<ph type='body' idx='1'/>", 2000, Para("text"));
    openParts({{"slideMaster1", Tree(text)},
               {"slideMaster2", Tree(title + text)},
               {"slideLayout1", " type='cust'>" + Tree(title)},
               {"slideLayout2", " type='tx'>" + Tree(title + text)},
               {"slide1", Tree(Box(2, "", 900, Para("Talk")))}});
    const CPage& slide =
        ppt::InsertSlideAfter(document(), *LoadSlideIntoPage(document(), 1), ppt::NewLayout::titleBody);
    EXPECT_EQ(slide.m_Slide.layoutName, "slideLayout2");
}

TEST_F(PptxWriter, OnlyTitleSlidesHaveTheMasterOfTheCoverBeforeThem) {
    // Both masters and both layouts have the same content, so that a difference in the result can
    // come from the slides and from the wanted kind alone.
    const std::string all = Box(2, "<ph type='title'/>", 400, Para("title")) +
                            Box(3, "<ph type='body' idx='1'/>", 2000, Para("text"));
    DeckParts parts;
    for (const std::string number : {"1", "2"}) {
        parts["slideMaster" + number] = Tree(all);
        parts["slideLayout" + number] = ">" + Tree(all);
        parts["slide" + number] = Tree(Box(2, "", 900, Para("Talk")));
    }
    openParts(parts);
    // Slide 2 is loaded before the cover is taken, so both neighbours of the new slide are there
    // when the layout is chosen. It is the one that leads to slideLayout2.
    LoadSlideIntoPage(document(), 2);
    const CPage& cover = *LoadSlideIntoPage(document(), 1);
    EXPECT_EQ(ppt::InsertSlideAfter(document(), cover, ppt::NewLayout::titleBody).m_Slide.layoutName,
              "slideLayout2");
    // Again directly behind the cover. A second title slide belongs to the same look as the first,
    // so this time the cover's own layout is right.
    EXPECT_EQ(ppt::InsertSlideAfter(document(), cover, ppt::NewLayout::titleSlide).m_Slide.layoutName,
              "slideLayout1");
}

TEST_F(PptxWriter, ATitleOfANewSlideIsNotCentredLikeItsLayoutIfItWasAlignedOtherwise) {
    // anchorCtr centres the text block in its frame, which is not the alignment of a paragraph.
    // The engine shows it as centred text, so a later choice of the user has to win over it in the
    // file as well, or the title would be centred again when it is opened.
    openParts({{"slideLayout1", " type='obj'>" + Tree(Box(2, "<ph type='title'/>", 400,
                                                          "<bodyPr anchorCtr='1'/>" + Para("usual")))},
               {"slide1", Tree(Box(2, "", 900, Para("Talk")))}});
    ppt::InsertSlideAfter(document(), *LoadSlideIntoPage(document(), 1), ppt::NewLayout::twoBodies);
    // Asked for anew at each use, because the frame from before reopen() is gone with its
    // document.
    const auto title = [] { return ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 2)).at(0); };
    const auto alignment = [&] {
        return document().m_ParaAttrPool.get(title()->getFirstLine()->m_nParaAttr).align;
    };
    ppt::TypeInto(*title(), 0, 0, u"text");
    EXPECT_EQ(alignment(), ParaAlign::center);
    setAlignment(document(), ParaAlign::right);
    save();
    reopen();
    EXPECT_EQ(alignment(), ParaAlign::right);
}

// A save changes the source text of edited slides and leaves the rest as it was. The first round
// looks at parts that are kept within an edited slide, the second at a slide that was written by
// an earlier save and must not be rewritten by the next.
TEST_F(PptxWriter, OnlyWhatWasEditedDiffersAlsoAfterSeveralSaves) {
    openDeck();
    // The point lies in the title box, which reaches from 1000 to 13000 and from 400 to 2400, but
    // to the right of its one letter. The caret goes behind that, so "1" becomes "1st".
    typeAt({12000, 1000}, "st");
    save();
    const std::string first = savedSlide(1);
    // The other shape with its unread extension, the place and fill of the edited shape, and the
    // effect that points to it are expected letter for letter, not just with the same meaning.
    for (const std::string& kept :
         {Box(3, "", 5000, Para("box")), Xfrm(1000, 400, 12000, 2000) + Solid("accent1"), Entrance(2)})
        EXPECT_HAS(first, kept);
    // Compared with the text from before the first edit: slide 2 was neither touched nor written
    // in another form.
    EXPECT_EQ(savedSlide(2), source[1]);

    goTo(3);
    typeAt({12000, 1000}, "rd");
    // The note is changed on slide 2 while the text is changed on slide 3, so the check below can
    // tell that editing a slide leaves its own notes alone and that editing notes reaches the
    // right slide.
    send(EventCode::setSlideNote, SlideNoteEvent{2, u"other"});
    save();
    EXPECT_EQ(savedSlide(1), first);
    reopen();
    EXPECT_EQ(titles(), "1st* 2 3rd ");
    EXPECT_EQ(VxGetSlideNoteString_Editor(2), u"other");
    EXPECT_EQ(VxGetSlideNoteString_Editor(3), u"notes 3");
}

// The slides go from 1 2 3 to 1 2 by the deletion and to 1 2 2 by the copy. The copy is then the
// current slide, gets the "!" and moves to the front: 2! 1 2. The blank slide goes behind the
// third, and the note "one" to the second, which is the old slide 1.
TEST_F(PptxWriter, SlidesAreAddedCopiedMovedAndDeletedWithTheirNotes) {
    openDeck();
    send(EventCode::deleteSlide, SlideEvent{3});
    send(EventCode::duplicateSlide, SlideEvent{2});
    typeAt({12000, 1000}, "!");
    send(EventCode::moveSlideTo, SlideEvent{1});
    send(EventCode::insertSlide, SlideEvent{3, 1});
    send(EventCode::setSlideNote, SlideNoteEvent{2, u"one"});
    save();
    // The second save starts from the package that the first one wrote, with its parts already
    // added and removed. It must not add or drop them once more.
    save();
    reopen();
    EXPECT_EQ(titles(), "2!* 1 2 _ ");
    // The copied slide needs notes of its own with the same text, so "notes 2" is expected twice,
    // and the blank slide has none.
    for (int32_t slide = 0; const char16_t* notes : {u"notes 2", u"one", u"notes 2", u""})
        EXPECT_EQ(VxGetSlideNoteString_Editor(++slide), notes);
}

// Compares the bytes of the whole archive and not just its parts, so packing the same content once
// more would not be enough.
TEST_F(PptxWriter, AnUnchangedFileIsCopied) {
    openDeck();
    send(EventCode::save, SaveEvent{.path = folder / "b.pptx"});
    EXPECT_EQ(ReadTestFile(folder / "b.pptx"), ReadTestFile(folder / "a.pptx"));
}

TEST_F(PptxWriter, ADamagedFileThatTakesNoNewSlideIsWrittenAnew) {
    // Opened without a theme, a master or a layout, which a slide has to refer to. The new slide
    // cannot be put into such a package, so the save has to build a whole one and carry over the
    // text that was read.
    openAsGiven({{"slide1", Tree(Box(2, "<ph type='title'/>", 400, Para("kept")))}});
    send(EventCode::insertSlide, SlideEvent{.layout = 5});
    typeAt({7000, 1300}, "new");
    save();
    reopen();
    EXPECT_EQ(titles(), "kept* new ");
}

TEST_F(PptxWriter, AProtectedFileStaysProtected) {
    const std::string path = folder / "a.pptx";
    openDeck();
    {
        OpcWriter protectedCopy;
        // Writes the parts of the open deck into a writer that is committed with a password, so
        // the fixture's file is replaced by a protected one with the same slides. The cast to a
        // reference throws if the open document has no PPTX loader.
        PptxPackageUpdater(document(),
                           dynamic_cast<PptxLoader&>(ppt::GetSlideFilter(document())->loader()).store(),
                           protectedCopy)
            .writeParts(path);
        protectedCopy.commit(path, u"secret");
    }
    // The first round opens the protected copy and edits it; the second shows that the save in the
    // first one kept both the edit and the password. Opening the package without the password has
    // to fail in each round, and the document is closed before the file is opened again.
    for (const char* expected : {"1* 2 3 ", "1st* 2 3 "}) {
        send(EventCode::close);
        EXPECT_THROW(OpcPackage{path}, EngineError);
        send(EventCode::openWithPassword, OpenWithPasswordEvent{.path = path, .password = "secret"});
        EXPECT_EQ(titles(), expected);
        typeAt({12000, 1000}, "st");
        save();
    }
}

TEST_F(PptxWriter, SectionsAndShowsFollowTheSlides) {
    // The slides have the ids 256, 257 and 258. Section a holds the first of them and section b
    // the other two, and the show runs over slides 1 and 3.
    openDeck(
        "<custShowLst><custShow><sldLst><sld r:id='slide1'/><sld "
        "r:id='slide3'/></sldLst></custShow></custShowLst>"
        "<extLst><ext><s:sectionLst><s:section name='a'><s:sldIdLst><s:sldId "
        "id='256'/></s:sldIdLst></s:section>"
        "<s:section name='b'><s:sldIdLst><s:sldId id='257'/><s:sldId id='258'/></s:sldIdLst></s:section>"
        "</s:sectionLst></ext></extLst>");
    send(EventCode::deleteSlide, SlideEvent{3});
    // Behind slide 1, so the new slide with id 259 joins section a, where its predecessor is. The
    // deleted 258 leaves section b, and slide 3 leaves the show, so that no id points to a slide
    // that is gone.
    send(EventCode::insertSlide, SlideEvent{1, 1});
    save();
    const std::string presentation = partOf("presentation");
    const std::vector<XmlSource> sections = XmlSource::RootOf(presentation).descendants("section");
    ASSERT_EQ(sections.size(), 2u);
    // The text of one section is searched by itself, since a search of the whole part would mix
    // the ids of both.
    EXPECT_EQ(valuesIn(std::string(sections[0].text), "sldId", "id"), "256 259 ");
    EXPECT_EQ(valuesIn(std::string(sections[1].text), "sldId", "id"), "257 ");
    EXPECT_EQ(valuesIn(presentation, "sld", "r:id"), "slide1 ");
}

TEST_F(PptxWriter, WhatIsInsertedIsThereAgainAndWhatIsDeletedLeavesNothingBehind) {
    openDeck();
    insertPicture();
    // The same bytes as the picture before, this time as the background of the slide.
    insertPicture(ImageEvent::Target::pageBackground);
    for (const char* title : {"one", "two"})
        send(EventCode::textChart,
             TextChartEvent{.seriesNames = {"s"}, .itemNames = {"i"}, .values = {"1"}, .title = title});
    send(EventCode::insertTable, InsertTableEvent{2, 2});
    send(EventCode::penMode, NumberEvent{1});
    // One stroke with three points. The pen mode has to be on before the first touch and off after
    // the last, or later touches would draw too.
    touch(TouchEvent::Kind::down, {2000, 9000}), touch(TouchEvent::Kind::move, {4000, 9500}),
        touch(TouchEvent::Kind::up, {6000, 9000});
    send(EventCode::penMode, NumberEvent{0});
    const auto boxes = [] {
        std::vector<VxRect> all;
        for (CFrame* frame : ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)))
            all.push_back(frame->m_rcFrame);
        return all;
    };
    const std::vector<VxRect> before = boxes();
    // Two shapes of the deck, the picture, the background picture, two charts, the table and the
    // stroke.
    ASSERT_EQ(before.size(), 8u);
    // The pointers lead into the frames themselves, so that one list serves both for setting the
    // flags and for reading them. It is made anew at each call and used at once, because reopening
    // puts other objects in place of these.
    const auto flips = [] {
        std::vector<bool*> all;
        for (CFrame* frame : ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)))
            if (AsPictureFrame(frame) && frame->getDrawObject())
                all.push_back(&frame->getDrawObject()->m_bFlipH);
        return all;
    };
    for (bool* flip : flips()) *flip = true;
    save();
    EXPECT_HAS(partOf("ppt/charts/chart2.xml"), "two");
    // A chart keeps its numbers in a workbook of its own, so the second chart needs the second
    // embedded file as well.
    EXPECT_TRUE(hasPart("ppt/embeddings/Microsoft_Excel_____2.xlsx"));
    EXPECT_TRUE(hasPart("ppt/media/image1.png"));
    // Both pictures have equal bytes and share image1.png.
    EXPECT_FALSE(hasPart("ppt/media/image2.png"));
    EXPECT_HAS(savedSlide(), "custGeom");

    reopen();
    EXPECT_EQ(boxes(), before);
    // The two pictures and the two charts. A chart has no flip of its own in a graphic frame, so
    // it is worth checking that it comes back as well.
    EXPECT_EQ(std::ranges::count_if(flips(), [](const bool* flip) { return *flip; }), 4);
    // The list is a copy, so frames can be deleted while it is walked through. Afterwards nothing
    // refers to the image, the charts or their workbooks, and the save has to drop those parts
    // from the package.
    for (CFrame* frame : ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)))
        if (AsPictureFrame(frame)) deleteSelectedFrames(ppt::Select(*frame));
    save();
    for (const char* part :
         {"ppt/media/image1.png", "ppt/charts/chart1.xml", "ppt/embeddings/Microsoft_Excel_____1.xlsx"})
        EXPECT_FALSE(hasPart(part)) << part;
}

// The picture is saved and read back first, so that the copy is made of one that already has a
// part in the file. Two pic elements must then point to this part instead of a second one with the
// same bytes.
TEST_F(PptxWriter, ACopiedPictureIsStoredOnce) {
    openDeck();
    insertPicture();
    save();
    reopen();
    CFrame& picture = *ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).back();
    ASSERT_TRUE(AsPictureFrame(&picture));
    ASSERT_TRUE(copySelection(ppt::Select(picture)));
    ASSERT_TRUE(PasteClipboard(document()));
    save();
    const std::string slide = savedSlide();
    EXPECT_EQ(XmlSource::RootOf(slide).descendants("pic").size(), 2u);
    EXPECT_TRUE(hasPart("ppt/media/image1.png"));
    EXPECT_FALSE(hasPart("ppt/media/image2.png"));
}

// A graphic frame has none of them.
TEST_F(PptxWriter, AChartTakesTheLineFillAndShadowThatItsFrameWasGiven) {
    openDeck();
    send(EventCode::textChart,
         TextChartEvent{.seriesNames = {"s"}, .itemNames = {"i"}, .values = {"1"}, .title = "one"});
    // Gives fill, line width and shadow colour for each chart part that exists. As a missing part
    // is skipped, a single entry also proves that painting a second time changed chart1.xml and
    // did not leave a chart2.xml beside it.
    const auto looksOfCharts = [&] {
        std::string looks;
        for (const char* part : {"ppt/charts/chart1.xml", "ppt/charts/chart2.xml"})
            if (hasPart(part)) {
                const std::string chart = partOf(part);
                const XmlSource look = XmlSource::RootOf(chart).child("spPr");
                looks.append(look.child("solidFill").child("srgbClr").attribute("val").value_or("-"))
                    .append(" " + std::to_string(look.child("ln").number("w")) + " ");
                const XmlSource shadow = look.child("effectLst").child("outerShdw");
                looks.append(shadow.child("srgbClr").attribute("val").value_or("-")).append("; ");
            }
        return looks;
    };
    paintPictures(0x0000FF);
    save();
    EXPECT_EQ(looksOfCharts(), "FF0000 25400 FF0000; ");
    reopen();
    // The second round starts from a chart that already has these settings in its file, so they
    // have to be replaced, not added. 0xFF0000 is blue here, as the lowest byte is red.
    paintPictures(0xFF0000);
    save();
    EXPECT_EQ(looksOfCharts(), "0000FF 25400 0000FF; ");
}

TEST_F(PptxWriter, ADamagedChartThatIsPaintedDoesNotKeepThePresentationFromBeingSaved) {
    // The chart part breaks off within its first tag, so there is no place in it for a fill. The
    // check is the one in save(): the document no longer counts as modified, which means that the
    // rest was written.
    openParts({{"chart1", "<plotArea"},
               {"slide1", Tree("<graphicFrame><nvGraphicFramePr><cNvPr id='2'/></nvGraphicFramePr>" +
                               Xfrm(1000, 1000, 6000, 3000) +
                               "<graphic><graphicData uri='chart'><chart r:id='chart1'/></graphicData>"
                               "</graphic></graphicFrame>")}});
    paintPictures(0x0000FF);
    save();
}

// Its workbook is one that others can change, but we cannot.
TEST_F(PptxWriter, NewNumbersOfAChartAreRefusedWhereTheOldOnesWouldBeLost) {
    openParts({{"slide1", Tree(Box(2, "", 900, Para("Sales")))}});
    TextChartEvent numbers{.seriesNames = {"s"}, .itemNames = {"i"}, .values = {"1"}};
    // Adds a chart from the numbers; it is the last frame then. Its source is replaced below by
    // one from a package that is made by hand.
    send(EventCode::textChart, numbers);
    const std::vector<CFrame*> frames = ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1));
    CPictureFrame& picture = *AsPictureFrame(frames.back());

    OpcWriter writer;
    const auto add = [&](const char* name, const std::string& text) {
        writer.openPart(name, "a/b").write(text.data(), text.size());
    };
    // The smallest package that leads to a chart: the root relates to the page, the page to the
    // chart and the chart to its workbook. The workbook is XML in a part called .xls, which the
    // engine cannot update.
    add("chart.xml", "<chartSpace><chart><plotArea><barChart/></plotArea></chart></chartSpace>");
    add("numbers.xls", "<Workbook><Worksheet/></Workbook>");
    writer.relate("chart.xml", OfficeRelationshipType("package"), "numbers.xls");
    const std::string id = writer.relate("page.xml", OfficeRelationshipType("chart"), "chart.xml");
    writer.relate("", OfficeRelationshipType("drawing"), "page.xml");
    const auto archive = std::make_shared<CMemStream>();
    writer.write(*archive);
    // Writing has moved the position to the end, and the package is read from the same stream.
    archive->seek(0);
    const auto package = std::make_shared<OpcPackage>(archive);
    // The deleter holds a copy of the package pointer. The source was made from a reference to the
    // package, so the package has to live as long as the source does.
    picture.setPictureSource(std::shared_ptr<PictureSource>(
        new OpcChartSource(*package, "page.xml", id, std::make_shared<ChartSurroundings>()),
        [package](PictureSource* source) { delete source; }));
    const PictureSource* before = picture.getPictureSource();

    int32_t status = 0;
    listener = [&](const ResultRecord& result) {
        // Other results may come in between, so the status is taken from the pageMoved record
        // alone. It starts at 0, which differs from the expected error.
        if (result.code == ResultCode::pageMoved) status = result.data.as<PageMoveResult>().status;
    };
    numbers.changes = 0x200;
    send(EventCode::textChart, numbers);
    // The listener refers to a local variable, so it has to be gone before the test ends.
    listener = nullptr;
    EXPECT_EQ(status, kErrorCannotWriteFile);
    // The same pointer as before, so the refused change did not even replace the source by an
    // equal one.
    EXPECT_EQ(picture.getPictureSource(), before);
}

// The frame of such an object has no fill or line of its own, so they go into the spPr of the
// picture inside it. The program id and the embed element in front of that picture have to stay as
// they were.
TEST_F(PptxWriter, AnEmbeddedObjectKeepsTheFillAndLineThatItIsGiven) {
    openParts(
        {{"image1", ReadTestFile(KX_TEST_DATA "/image/rgb8.png")},
         {"slide1", Tree("<graphicFrame><nvGraphicFramePr><cNvPr id='2'/></nvGraphicFramePr>" +
                         Xfrm(1000, 1000, 6000, 3000) +
                         "<graphic><graphicData uri='ole'><oleObj progId='Sheet'><embed/><pic><blipFill>"
                         "<blip r:embed='image1'/></blipFill><spPr><prstGeom prst='rect'/></spPr></pic>"
                         "</oleObj></graphicData></graphic></graphicFrame>")}});
    paintPictures(0x0000FF);
    save();
    EXPECT_HAS(savedSlide(), "<oleObj progId='Sheet'><embed/><pic>");
    reopen();
    const CDrawObject& look = *frameOf(1, 2).getDrawObject();
    EXPECT_EQ(look.m_Fill.color, 0x0000FFu);
    EXPECT_EQ(look.m_Stroke.width, 40);
    EXPECT_TRUE(look.hasShadow());

    // Its picture has the place once more.
    ppt::MoveBy(frameOf(1, 2), {200, 100});
    save();
    // The frame and the picture inside it both store the place. 1000 twips moved by 200 are 1200,
    // and 1200 * 635 gives 762000 for each. If one were left behind, programs that use the other
    // would show the object at its old place.
    const std::string places = valuesIn(savedSlide(), "off", "x");
    EXPECT_EQ(places, "762000 762000 ");
}

TEST_F(PptxWriter, APhotoThatIsTransparentInItsFileCanBeMadeOpaque) {
    openParts({{"image1", ReadTestFile(KX_TEST_DATA "/image/rgb8.png")},
               {"slide1", Tree("<pic><nvPicPr><cNvPr id='2'/></nvPicPr><blipFill><blip r:embed='image1'>"
                               "<alphaModFix amt='40000'/></blip></blipFill><spPr>" +
                               Xfrm(1000, 1000, 6000, 3000) + "<prstGeom prst='rect'/></spPr></pic>")}});
    // The file tells how opaque the photo is and the engine how transparent: 40000 stands for 40
    // percent, which leaves 60.
    EXPECT_EQ(frameOf(1, 2).getTransparency(), 60);
    changeSelectedFrames(ppt::Select(frameOf(1, 2)), UndoType::frameProperties,
                         [](CFrame& photo) { photo.setTransparency(0); });
    save();
    // Opaque is what a photo is without the element, so it is removed rather than written with the
    // full amount.
    EXPECT_LACKS(savedSlide(), "alphaModFix");
    reopen();
    EXPECT_EQ(frameOf(1, 2).getTransparency(), 0);
}

// A file in the other format that lacks something of the document is a copy, and the document
// keeps the name of its own file, so that a later save does not lose the rest. First comments
// cannot go into a PPT file, then a sound cannot go into a PPTX file.
TEST_F(PptxWriter, CommentsAndSoundsStayInTheirFileAndTheOtherFormatIsSavedInPart) {
    openParts({{"slide1", Tree(Box(2, "", 400, Para("one")))}, {"comments1", "<cm/>"}});
    send(EventCode::save, SaveEvent{.path = folder / "b.ppt"});
    EXPECT_TRUE(Utf16ToUtf8(document().m_Name).ends_with("a.pptx"));
    send(EventCode::close);

    using namespace ppt::deck;
    using ppt::RT_Sound, ppt::RT_SoundCollection;
    constexpr uint32_t kButton = 20;
    for (const bool hasSound : {true, false}) {
        Deck deck = NumberedDeck(1);
        // The button asks for sound 7, which is the name of the one sound in the collection below.
        deck.slides[0].shapes += Shape{
            .id = kButton,
            .clientData = Container(ppt::RT_InteractiveInfo, Atom(ppt::RT_InteractiveInfoAtom, U32({7, 0})))};
        deck.records =
            Container(RT_SoundCollection, Container(RT_Sound, Atom(ppt::RT_CString, Wide(u"7"), 2)));
        Presentation::open(deck.streams());
        // Once the button is gone nothing uses the sound, the new file is complete, and the
        // document takes its name.
        if (!hasSound) deleteSelectedFrames(ppt::Select(frameOf(1, kButton)));
        // Set by hand because nothing is edited in the round with the sound, and both rounds have
        // to save a document that counts as changed.
        document().m_bModified = true;
        // A copy of the name, since the save may change it.
        const std::u16string own(document().m_Name.view());
        send(EventCode::save, SaveEvent{.path = folder / "b.pptx"});
        EXPECT_EQ(document().m_Name.view() == own, hasSound);
        send(EventCode::close);
    }
}

// The fields are written directly, without a command, so the page has to be marked as changed and
// the document as modified by hand. Otherwise the save could take the slide from its source as it
// is.
TEST_F(PptxWriter, TheSettingsOfASlideAreCarriedIntoItsSource) {
    openDeck();
    CPage& page = *LoadSlideIntoPage(document(), 1);
    page.m_Slide.isHidden = page.m_bChanged = true;
    page.m_Transition = {.kind = SlideTransition::Kind::wipe, .direction = SlideTransition::Direction::up};
    // A4 on its side in twips. The size is set on the page of one slide and comes back as that of
    // the whole document, because a presentation has one size for its slides.
    page.m_Size = {16838, 11906};
    const auto transition = page.m_Transition;
    SetDocModified(document());
    save();
    reopen();
    EXPECT_TRUE(LoadSlideIntoPage(document(), 1)->m_Slide.isHidden);
    EXPECT_EQ(LoadSlideIntoPage(document(), 1)->m_Transition, transition);
    EXPECT_EQ(document().m_szSlide, VxPoint(16838, 11906));
}

TEST_F(PptxWriter, ABinaryPresentationKeepsItsBuildsAndItsMaster) {
    using namespace ppt::deck;
    Deck deck = NumberedDeck(2);
    // The shape with id 20 on slide 2 is the one with a build step, so the step has to lead to
    // this shape again after the ids were written and read.
    deck.slides[1].shapes += Shape{.id = 20, .clientData = Animation(1)};
    // Without its flags slide 1 shows nothing of the master's shapes. The new file says so with
    // showMasterSp on the layout of that slide.
    deck.slides[0].flags = 0;
    deck.master.shapes += Shape{.id = 30, .box = {0, 3000, 5000, 4000}};
    Presentation::open(deck.streams());
    save();
    reopen();
    EXPECT_EQ(titles(), "1* 2 ");
    const CPage& page = *LoadSlideIntoPage(document(), 2);
    ASSERT_EQ(page.m_BuildSteps.size(), 1u);
    EXPECT_EQ(page.m_BuildSteps[0].objectId, frameOf(2, 20).m_nOrderId);
    // The blanks on both sides keep an id such as 130 or 301 from passing for 30.
    EXPECT_HAS(valuesIn(partOf("ppt/slideMasters/slideMaster1.xml"), "cNvPr", "id"), " 30 ");
    EXPECT_HAS(partOf(LoadSlideIntoPage(document(), 1)->m_Slide.layoutName), "showMasterSp=\"0\"");
}

TEST_F(PptxWriter, TitleAuthorAndTheLikeGoIntoTheOtherFormatAndBack) {
    // The values hold what one of the formats has to encode: a letter outside ASCII for the
    // streams of the binary file, and & and < for the XML.
    const DocumentProperties expected{.core = {{"dc:title", "Über A & B"}, {"dc:creator", "Ann"}},
                                      .company = "Firm",
                                      .custom = {{"Project", "lpwstr", "<1>"}}};
    // Takes its argument by value, because operator[] on core may add an entry and cannot be used
    // on a constant one. A missing property then compares as empty and fails the check.
    const auto expectSame = [&](DocumentProperties found) {
        for (const auto& [name, value] : expected.core) EXPECT_EQ(found.core[name], value);
        EXPECT_EQ(found.company, expected.company);
        EXPECT_EQ(found.custom, expected.custom);
    };
    {
        // The properties come from the summary streams of a PPT file, go into a PPTX file and from
        // there into a second PPT file. They are read from the package and from the streams
        // directly, so an error in one direction is not hidden by the opposite one in the other.
        CompoundFileWriter file = ppt::deck::NumberedDeck(1).streams().writer();
        AddSummaryStreams(expected, file);
        file.commit((folder / "a.ppt").c_str());
    }
    Presenter::open(folder / "a.ppt");
    send(EventCode::save, SaveEvent{.path = folder / "a.pptx"});
    OpcPackage package(std::string(folder / "a.pptx"));
    expectSame(ReadDocumentProperties(package));
    reopen();
    send(EventCode::save, SaveEvent{.path = folder / "b.ppt"});
    expectSame(ReadSummaryStreams(CompoundFile(std::string(folder / "b.ppt"))));
}

TEST_F(PptxWriter, APlaceholderStillWaitsForItsPictureWhenReopened) {
    const auto waiting = [] {
        const CPage* slide = LoadSlideIntoPage(document(), 1);
        // The frames of the whole document are in this list, so those of other pages are left out
        // by comparing the page.
        return std::ranges::count_if(document().m_Frames, [&](CFrame& frame) {
            const CPictureFrame* picture = AsPictureFrame(&frame);
            return frame.m_pPage == slide && picture && picture->m_bPictureMissing;
        });
    };
    // A slide with one placeholder for a picture. While nothing was put into it, it has to be
    // written as a placeholder and not as an empty picture.
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 8});
    EXPECT_EQ(waiting(), 1);
    save();
    reopen();
    EXPECT_EQ(waiting(), 1);
}

// Three ways to the same result: the caret in the body with a small photo, the same with replace
// set, and the caret in the title with a large one. In each, the body gives way to the photo and
// the title stays, so there are two frames before and after.
TEST_F(PptxWriter, APhotoTakesThePlaceholderThatWaitsForContentAndLeavesTheTitle) {
    constexpr VxPoint kTitle(7000, 1300), kBody(7000, 6000);
    const auto insert = [](int32_t width, bool replace) {
        send(EventCode::insertImage,
             ImageEvent{.data = std::vector<uint8_t>(size_t{4} * width * width / 2, 0xF0),
                        .format = ImageDataFormat::rgba8888,
                        .pixelWidth = width,
                        .pixelHeight = width / 2,
                        .replace = replace});
    };
    const auto shapes = [] { return ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)); };
    struct Case {
        VxPoint tapped;
        int32_t width;
        bool replace;
    };
    for (const Case& each : {Case{kBody, 64, false}, Case{kBody, 64, true}, Case{kTitle, 1200, false}}) {
        send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 4});
        const VxRect body = shapes().at(1)->m_rcFrame;
        VxRect room = body;
        // One unit more on each side, for the rounding when the photo is fitted into the
        // placeholder.
        room.inflate(1, 1);
        // Empty text just puts the caret there, as a tap does.
        typeAt(each.tapped, each.tapped == kTitle ? "Trip" : "");
        insert(each.width, each.replace);
        ASSERT_EQ(shapes().size(), 2u);
        CFrame& picture = *shapes().back();
        EXPECT_TRUE(AsPictureFrame(&picture));
        // A photo of 64 pixels keeps its small size, and one of 1200 takes more than half of the
        // width of the body.
        EXPECT_EQ(picture.getWidth() > body.width() / 2, each.width > 64) << "it is not enlarged";
        EXPECT_TRUE(room.contains(picture.m_rcFrame));
        send(EventCode::undo);
        EXPECT_EQ(shapes().size(), 2u);
        EXPECT_EQ(shapes().at(1)->m_rcFrame, body);
        // Redone before the save, so that the file holds the photo. The count after reopening
        // shows that the placeholder it replaced was not written as a third shape.
        send(EventCode::redo);
        save();
        reopen();
        EXPECT_EQ(shapes().size(), 2u);
        send(EventCode::close);
    }
}

TEST_F(PptxWriter, WordsInANewTextBoxStayOnTheirSlideWhenTheyAreTurned) {
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 1});
    // Near the corner, where turning is critical. Around its centre, a box of width w and height h
    // that starts at 100 would reach up to 100 + h / 2 - w / 2, which is above the slide as soon
    // as w is more than h + 200.
    send(EventCode::insertTextBox, InsertTextBoxEvent{.x = 100, .y = 100});
    send(EventCode::insertText, InsertTextEvent{.text = "side", .committed = 1, .length = 4});
    const auto box = []() -> CFrame& {
        return *ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).back();
    };
    const VxRect before = box().m_rcFrame;
    for (const int32_t angle : {90, 270}) {
        ppt::Select(box());
        send(EventCode::rotateObject, NumberEvent{angle});
        EXPECT_EQ(box().getRotation(), angle);
        // m_rcFrame is the frame before it is turned, so the check needs the bounds of what is
        // seen.
        const VxRect seen = GetRotatedBounds(box().m_rcFrame, angle);
        EXPECT_TRUE(GetPageRect(*box().m_pPage).contains(seen));
    }
    // Two turns, two steps: moving the box back onto the slide belongs to the step of its turn.
    // After them both the place and the angle are the first ones.
    send(EventCode::undo);
    send(EventCode::undo);
    EXPECT_EQ(std::pair(box().m_rcFrame, box().getRotation()), std::pair(before, 0));
}

TEST_F(PptxWriter, APhotoGoesIntoThePlaceholderForPicturesBeforeOneForText) {
    constexpr int32_t kTextAndPicture = 7;
    send(EventCode::newDocument,
         NewDocumentEvent{.path = folder / "new.pptx", .slideOption = kTextAndPicture});
    // True while the slide has its three frames and the last one still waits for a picture. If the
    // photo went into the text placeholder, the number of frames would be the same, but this would
    // stay true.
    const auto isMissing = [] {
        const auto shapes = ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1));
        return shapes.size() == 3 && AsPictureFrame(shapes.back())->m_bPictureMissing;
    };
    ASSERT_TRUE(isMissing());
    send(EventCode::insertImage, ImageEvent{.data = std::vector<uint8_t>(size_t{4} * 64 * 32, 0xF0),
                                            .format = ImageDataFormat::rgba8888,
                                            .pixelWidth = 64,
                                            .pixelHeight = 32});
    EXPECT_EQ(ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).size(), 3u);
    EXPECT_FALSE(isMissing());
    send(EventCode::undo);
    EXPECT_TRUE(isMissing());
}

TEST_F(PptxWriter, APhotoThatFillsItsSlideLeavesTheTitleToBeSeen) {
    // A square photo that would cover the slide if it were fitted to it. It has to fit between the
    // lower edge of the title and that of the slide and stay square, within 2 twips of rounding.
    constexpr int32_t kTitleOnly = 3, kWidth = 1200;
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = kTitleOnly});
    send(EventCode::insertImage, ImageEvent{.data = std::vector<uint8_t>(size_t{4} * kWidth * kWidth, 0xF0),
                                            .format = ImageDataFormat::rgba8888,
                                            .pixelWidth = kWidth,
                                            .pixelHeight = kWidth});
    const auto shapes = ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1));
    ASSERT_EQ(shapes.size(), 2u);
    const VxRect& photo = shapes.back()->m_rcFrame;
    EXPECT_GE(photo.top, shapes.front()->m_rcFrame.bottom);
    EXPECT_LE(photo.bottom, shapes.back()->m_pPage->m_Size.height);
    EXPECT_NEAR(photo.width(), photo.height(), 2);
}

TEST_F(PptxWriter, TextThatIsTypedBeyondItsSlideGetsSmaller) {
    const auto text = lastTextOfFirstSlide;
    const auto sizes = letterSizes;
    // Looks at the lower end of the letters and not at the frame, as text can run out of a frame
    // that itself is on the slide.
    const auto leavesSlide = [&] {
        const CLine& last = *text().getLastLine();
        return text().m_rcFrame.top + last.m_nBaseline + last.m_nDescent > text().m_pPage->m_Size.height;
    };
    const auto typeLines = [] {
        for (int i = 0; i < 13; ++i) insertText(document(), u"line\n");
    };
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 4});
    typeAt({7000, 6000}, "first ");
    const std::set<int32_t> whole = sizes();
    ASSERT_EQ(whole.size(), 1u);
    typeLines();
    EXPECT_FALSE(leavesSlide());
    // One size, as there was before: the text is made smaller as a whole, including what is typed
    // last.
    EXPECT_EQ(sizes().size(), 1u);
    EXPECT_LT(*sizes().begin(), *whole.begin());
    const std::set<int32_t> shrunk = sizes();
    save();
    reopen();
    EXPECT_EQ(sizes(), shrunk);
    send(EventCode::close);

    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 4});
    typeAt({7000, 6000}, "first ");
    typeLines();
    while (GetHistory(document())->canUndo()) send(EventCode::undo);
    EXPECT_EQ(sizes(), whole);
    send(EventCode::close);

    // A title stands in the middle of its frame, and would leave the slide at the top.
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 4});
    typeAt({7000, 1300},
           "A title of so many words that they need four lines of this size, and not two or three, "
           "which would be all for which there is room above the text");
    const CFrame& title = *ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).front();
    EXPECT_GE(title.m_rcFrame.top + title.getFirstLine()->getTop(), 0);
    send(EventCode::close);

    // Whatever the file says of its room: it has the sizes and spaces that are seen then.
    const auto lastBaseline = [&] { return text().getLastLine()->m_nBaseline; };
    const std::string spaceBehind = "<spcAft><spcPts val='1200'/></spcAft>",
                      fixedLines = "<lnSpc><spcPts val='2100'/></lnSpc>";
    // These texts have a frame of 700 near the lower edge of the slide, and the file asks for no
    // shrinking. They are the cases in which the engine has to introduce a scale on its own, with
    // space behind paragraphs or lines of a fixed height that have to shrink along.
    for (const auto& [fit, spacing] : {std::pair<std::string, std::string>("<noAutofit/>", spaceBehind),
                                       {"<spAutoFit/>", spaceBehind},
                                       {"", spaceBehind},
                                       {"", fixedLines}}) {
        const std::string spaced = Para("one", "<pPr>" + spacing + "</pPr>");
        openParts({{"slide1", Tree(Sp("type='body'", Xfrm(500, 7000, 9000, 700),
                                      "<bodyPr>" + fit + "</bodyPr>" + spaced))}});
        const std::set<int32_t> own = sizes();
        const int32_t baseline = lastBaseline();
        editTextAt(document(), getWholeText(text()).end);
        typeLines();
        EXPECT_FALSE(leavesSlide()) << fit;
        EXPECT_LT(*sizes().rbegin(), *own.begin()) << fit;
        // A lower bound, so that a text which collapses to tiny letters does not pass as one that
        // fits.
        EXPECT_GT(*sizes().rbegin(), *own.begin() / 3) << fit;
        // 13 lines of four letters and a break are 65 characters, so this takes away exactly what
        // typeLines() added. Size and baseline must be the first ones again, without a remainder
        // from rounding.
        for (int i = 0; i < 13 * 5; ++i) deleteChar(document(), Side::before);
        EXPECT_EQ(sizes(), own) << fit;
        EXPECT_EQ(lastBaseline(), baseline) << fit;
        typeLines();
        const std::set<int32_t> seen = sizes();
        save();
        reopen();
        EXPECT_EQ(sizes(), seen) << fit;
        EXPECT_FALSE(leavesSlide()) << fit;
        // The file now holds the reduced sizes themselves, so the reopened text is at its full
        // scale. Scaling it by a factor too would make it smaller a second time.
        EXPECT_EQ(getTextScale(document(), text()), kWholeText) << fit;
        send(EventCode::close);
    }

    // Text that a file has below its slide stays as it is.
    std::string lines;
    for (int i = 0; i < 9; ++i) lines += Para("line");
    openParts({{"slide1", Tree(Sp("type='body'", Xfrm(500, 8000, 9000, 2000), lines))}});
    ASSERT_TRUE(leavesSlide());
    const std::set<int32_t> asRead = sizes();
    // The text leaves the slide before the edit already. Only text that an edit pushes beyond the
    // slide is made smaller, or a look into a file and one added word would change its appearance.
    ppt::TypeInto(text(), 0, 0, u"first ");
    EXPECT_EQ(sizes(), asRead);
}

// Their sentences had to get very small otherwise.
TEST_F(PptxWriter, TextThatBreaksNoLinesBreaksThemAtTheEdgeOfItsSlide) {
    const auto text = lastTextOfFirstSlide;
    // What is given as body continues the start tag of bodyPr and closes it, so it can bring both
    // attributes and elements. The words form one line with wrap='none', however narrow the frame
    // is.
    const auto openBox = [this](const std::string& body, int width, const std::string& words) {
        openParts({{"slide1",
                    Tree("<sp><nvSpPr><cNvPr id='2'/><nvPr/></nvSpPr><spPr>" + Xfrm(2000, 5000, width, 700) +
                         "<prstGeom prst='rect'/></spPr><txBody><bodyPr wrap='none' " + body + "</bodyPr>" +
                         Para(words) + "</txBody></sp>")}});
    };
    for (const auto& [body, width] : {std::pair<std::string, int>("anchor='ctr'><spAutoFit/>", 1000),
                                      {"anchor='b'><spAutoFit/>", 1000},
                                      {"anchor='ctr'>", 9000}}) {
        SCOPED_TRACE(body);
        openBox(body, width, "one");
        const std::set<int32_t> own = letterSizes();
        const VxRect before = text().m_rcFrame;
        editTextAt(document(), getWholeText(text()).end);
        insertText(document(),
                   u" and something more that people have to know, in one sentence that goes on "
                   u"and on until it is longer than any slide, even a wide one");
        // Breaking the lines takes the place of making the letters smaller: the sizes are those
        // from before, there is more than one line, and the box lies between the left and the
        // right edge of the slide.
        const auto expectLines = [&] {
            EXPECT_EQ(letterSizes(), own);
            EXPECT_NE(text().getFirstLine(), text().getLastLine());
            EXPECT_GE(text().m_rcFrame.left, 0);
            EXPECT_LE(text().m_rcFrame.right, text().m_pPage->m_Size.width);
        };
        expectLines();
        const VxRect grown = text().m_rcFrame;
        // The anchor tells which part of the box stays where it was while it grows: the middle for
        // 'ctr', give or take one for rounding, and the lower edge for 'b'.
        if (body.starts_with("anchor='ctr'"))
            EXPECT_NEAR(grown.center().y, before.center().y, 1);
        else
            EXPECT_EQ(grown.bottom, before.bottom);
        save();
        send(EventCode::undo);
        // One step takes back the words, the growth of the box and the switch to broken lines
        // together.
        EXPECT_EQ(text().m_rcFrame, before);
        EXPECT_EQ(text().getFirstLine(), text().getLastLine());
        EXPECT_TRUE(text().m_Fit.noWrap);
        send(EventCode::redo);
        EXPECT_EQ(text().m_rcFrame, grown);
        reopen();
        expectLines();
        send(EventCode::close);
    }

    // A narrow box would cut the words. In a wide one they are in one line again when there is room.
    for (const int width : {500, 9000}) {
        openBox("anchor='ctr'>", width, "one");
        editTextAt(document(), getWholeText(text()).end);
        const std::u16string more =
            u" and something more that people have to know, in one sentence that goes on";
        insertText(document(), more + more);
        // Even twice the words stay in one line in the narrow box, but break in the wide one.
        // Neither box adapts to its text, as spAutoFit is absent.
        EXPECT_EQ(text().getFirstLine() == text().getLastLine(), width == 500);
        // Removes both copies, so "one" is left and fits in a line again. The box goes back to not
        // breaking lines, and the undo brings the broken lines back in the wide box.
        deleteUnitsBefore(document(), static_cast<int32_t>(2 * more.size()));
        EXPECT_TRUE(text().m_Fit.noWrap);
        send(EventCode::undo);
        EXPECT_EQ(text().m_Fit.noWrap, width == 500);
        send(EventCode::close);
    }

    // A box that somebody makes narrower has the lines that this gives it, also once it is shorter.
    openBox("anchor='ctr'><spAutoFit/>", 1000, "one two three");
    editTextAt(document(), getWholeText(text()).end);
    insertText(document(), u" four");
    VxRect narrow = text().m_rcFrame;
    // Half the width, too little for the four words in one line. The breaks now come from the size
    // that was chosen by hand, so removing a letter must not switch the box back to one line.
    narrow.right = narrow.center().x;
    reshapeFrame(text(), narrow);
    layoutFrameContent(document(), text());
    deleteUnitsBefore(document(), 1);
    EXPECT_NE(text().getFirstLine(), text().getLastLine());
    send(EventCode::close);

    // One that is longer in its file stays so when a part is written again.
    std::string words;
    for (int i = 0; i < 20; ++i) words += "endless ";
    openBox("anchor='ctr'><spAutoFit/>", 9000, words);
    const VxRect before = text().m_rcFrame;
    // 20 times eight characters are 160. The first 120, 15 whole words, are replaced by the same
    // ones, so neither the text nor its width changes and there is no reason to break the line.
    ppt::SelectText(text(), 0, 0, 120);
    insertText(document(), Utf8ToUtf16(words.substr(0, 120)));
    EXPECT_EQ(text().getFirstLine(), text().getLastLine());
    EXPECT_EQ(text().m_rcFrame, before);
}

// The caret has a format of its own for what is typed next. If undo or redo changed the scale of
// the text and left the caret as it was, the next letter would have another size than its
// neighbours.
TEST_F(PptxWriter, LettersAreAsLargeAsTheTextThatUndoAndRedoBringBack) {
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 4});
    typeAt({7000, 6000}, "first");
    for (int line = 2; line < 16; ++line) {
        // Each round adds a line, takes it back, compares the caret with the text, brings the line
        // back and types an "s" behind it. Over 14 rounds the text passes the point at which it
        // starts to shrink.
        insertText(document(), u"\nline");
        send(EventCode::undo);
        EXPECT_EQ(document().m_Caret->m_TypingAttr.size2, *letterSizes().begin()) << line;
        send(EventCode::redo);
        insertText(document(), u"s");
        EXPECT_EQ(letterSizes().size(), 1u) << line;
    }
}

// In files, it may be a part of the text's size.
TEST_F(PptxWriter, TheSpaceBetweenParagraphsShrinksWithTheirText) {
    const auto baselines = [] {
        std::vector<int32_t> all;
        for (const CLine& line : *lastTextOfFirstSlide().getLineList()) all.push_back(line.m_nBaseline);
        return all;
    };
    for (const std::string name : {"a.pptx", "a.ppt"}) {
        send(EventCode::newDocument, NewDocumentEvent{.path = folder / name, .slideOption = 4});
        typeAt({7000, 6000}, "first");
        insertText(document(), u"\nsecond");
        // The baselines of the first two paragraphs at full size. Their distance holds the line
        // height and the space between the paragraphs.
        const std::vector<int32_t> whole = baselines();
        for (int i = 0; i < 20; ++i) insertText(document(), u"\nline");
        // 640 twips, or 32 points, is the full size of this text. With letters at half of that,
        // the distance of the two baselines would have to be half as well; a space that kept its
        // size would make it larger.
        const double scale = *letterSizes().rbegin() / 640.0;
        ASSERT_LT(scale, 0.7);
        const std::vector<int32_t> shrunk = baselines();
        EXPECT_NEAR(shrunk[1] - shrunk[0], scale * (whole[1] - whole[0]), 20) << name;
        send(EventCode::save, SaveEvent{.path = folder / name});
        send(EventCode::close);
        Presenter::open(folder / name);
        LoadSlideIntoPage(document(), 1);
        // The last baseline sums up the rounding of more than twenty lines, so it gets a wider
        // margin than a single distance.
        EXPECT_NEAR(baselines().back(), shrunk.back(), 40) << name;
        send(EventCode::close);
    }
}

TEST_F(PptxWriter, ATextThatGetsSmallerKeepsTheReducedSpaceBetweenItsLines) {
    openParts(
        {{"slide1", Tree(Sp("type='body'", Xfrm(500, 2400, 9000, 3000),
                            "<bodyPr><normAutofit fontScale='85000' lnSpcReduction='20000'/></bodyPr>" +
                                Para("one") + Para("two") + Para("three") + Para("four") + Para("five")))}});
    const int32_t asRead = *letterSizes().rbegin();
    // An empty selection behind "one", which puts the caret there, so the new lines push the other
    // paragraphs down.
    ppt::SelectText(lastTextOfFirstSlide(), 0, 3, 3);
    for (int i = 0; i < 10; ++i) insertText(document(), u"\nmore");
    const auto look = [] {
        // The baseline is divided by ten to leave out differences of a few twips that come from
        // rounding the scale in the file.
        return std::pair(*letterSizes().rbegin(), lastTextOfFirstSlide().getLastLine()->m_nBaseline / 10);
    };
    const auto shown = look();
    ASSERT_LT(shown.first, asRead);
    save();
    reopen();
    LoadSlideIntoPage(document(), 1);
    EXPECT_EQ(look(), shown);
}

TEST_F(PptxWriter, ABinaryFileShowsSmallerTextAsItWasWhateverRoomItHas) {
    openParts({{"slide1", Tree(Sp("type='body'", Xfrm(500, 2400, 9000, 3000),
                                  "<bodyPr><normAutofit fontScale='50000'/></bodyPr>" + Para("one") +
                                      "<p><r><rPr sz='2050'/><t>two</t></r></p>"))}});
    const std::set<int32_t> shown = letterSizes();
    for (const std::string name : {"b.ppt", "c.ppt"}) {
        send(EventCode::save, SaveEvent{.path = folder / name});
        send(EventCode::close);
        Presenter::open(folder / name);
        LoadSlideIntoPage(document(), 1);
        EXPECT_EQ(letterSizes(), shown) << name;
        // The second round saves a text that came from b.ppt and was edited since, so the sizes
        // have to survive both the first conversion and a change in the binary file.
        ppt::TypeInto(lastTextOfFirstSlide(), 0, 3, u"s");
    }
}

TEST_F(PptxWriter, ALongTitleIsSmallEnoughForReadersOfBinaryFilesThatFitNone) {
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 4});
    typeAt({7000, 1300}, "A title for which two lines are not enough, so that it needs three of them");
    const CFrame& title = *ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).at(0);
    // Taken as a number before the document is closed, as the title is gone afterwards.
    const int32_t shown = document().getCharAttr(*title.getFirstLine()->getFirstChar()).size2;
    send(EventCode::save, SaveEvent{.path = folder / "a.ppt"});
    send(EventCode::close);
    Presenter::open(folder / "a.ppt");
    // Asks the loader for the record of the slide, before the engine lays out or fits anything.
    // The size in the first run has to be the one that was shown, because some readers take it as
    // it is.
    const ppt::SlideRecord stored = ppt::GetSlideFilter(document())->loader().loadSlide(1);
    EXPECT_EQ(stored.shapes.at(0).text->paragraphs.at(0).runs.at(0).format.size, shown);
}

TEST_F(PptxWriter, WhatIsWrittenBehindALinkAtTheEndLooksLikeTheOtherText) {
    for (const std::string name : {"a.pptx", "a.ppt"}) {
        send(EventCode::newDocument, NewDocumentEvent{.path = folder / name, .slideOption = 4});
        typeAt({7000, 6000}, "see ");
        ASSERT_TRUE(insertHyperlink(document(), RefString(u"https://example.org/"), RefString(u"shop")));
        send(EventCode::save, SaveEvent{.path = folder / name});
        send(EventCode::close);
        Presenter::open(folder / name);
        LoadSlideIntoPage(document(), 1);
        // The offset lies far behind the end of the line and is meant to put the caret there,
        // behind the last letter of the link.
        document().m_Caret->moveTo(lastTextOfFirstSlide().getLastLine(), 1000);
        insertText(document(), u"\nmore");
        const CLine& line = *lastTextOfFirstSlide().getLastLine();
        const CCharAttr& look = document().getCharAttr(*line.getFirstTextChar());
        // Neither the underline nor the colour of the link goes on in the new paragraph; 0 is
        // black, the colour of the usual text.
        EXPECT_EQ(look.effects & kUnderline, 0) << name;
        EXPECT_EQ(look.textColor, 0u) << name;
        send(EventCode::close);
    }
}

TEST_F(PptxWriter, ATextStaysOnItsSlideWhenItsParagraphsAreSetApart) {
    const auto size = [] { return *letterSizes().rbegin(); };
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 4});
    typeAt({7000, 6000}, "first");
    const int32_t whole = size();
    insertText(document(), u"\nline\nline\nline\nline\nline");
    ASSERT_EQ(size(), whole);
    document().m_Caret->select(getWholeText(lastTextOfFirstSlide()));
    // The mask limits the change to the space behind the paragraphs. 800 twips are 40 points, so
    // six paragraphs ask for up to 4800 twips more, which the six short lines do not leave free on
    // a slide that is 10800 high.
    CParaFormat apart{{}, kMaskSpaceAfter};
    apart.attr.spaceAfter = 800;
    ASSERT_TRUE(applyParagraphChange(document(), apart));
    const int32_t shrunk = size();
    EXPECT_LT(shrunk, whole);
    const CFrame& text = lastTextOfFirstSlide();
    EXPECT_LE(text.m_rcFrame.top + text.getLastLine()->m_nBaseline, text.m_pPage->m_Size.height);
    // The space and the smaller letters are one step, so a single undo or redo moves between the
    // two sizes.
    send(EventCode::undo);
    EXPECT_EQ(size(), whole);
    send(EventCode::redo);
    EXPECT_EQ(size(), shrunk);
    document().m_Caret->select(getWholeText(lastTextOfFirstSlide()));
    // Without the space there is room again, and the letters go back to full size without any
    // change to the text.
    apart.attr.spaceAfter = 0;
    ASSERT_TRUE(applyParagraphChange(document(), apart));
    EXPECT_EQ(size(), whole);
}

TEST_F(PptxWriter, ItemsThatArePastedIntoATitleLookLikeIt) {
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 4});
    typeAt({7000, 6000}, "one");
    insertText(document(), u"\ntwo");
    document().m_Caret->select(getWholeText(lastTextOfFirstSlide()));
    ASSERT_TRUE(copySelection(document()));
    const CFrame& title = *ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).front();
    // The format of the empty title, which both pasted lines have to end up with.
    const int32_t usual = title.getFirstLine()->m_nParaAttr;
    editTextAt(document(), {title.getFirstLine(), 0});
    ASSERT_TRUE(PasteClipboard(document()));
    ASSERT_EQ(title.getLineList()->getCount(), 2);
    // The bullets came from the content placeholder and not from somebody's choice, so they stay
    // behind. Neither the list id, nor the paragraph format, nor a label at the start of the line
    // may come along.
    for (const CLine& line : *title.getLineList()) {
        EXPECT_EQ(line.m_nBulletId, 0);
        EXPECT_EQ(line.m_nParaAttr, usual);
        EXPECT_FALSE(IsListLabelChar(*line.getChar(0)));
    }

    // Numbers were chosen.
    document().m_Caret->select(getWholeText(lastTextOfFirstSlide()));
    // Now the same two lines get numbers by a command. Such a list belongs to the text, so it goes
    // with it into the placeholder of the next slide, where the first cell is the label "1".
    ASSERT_TRUE(setNumbering(document(), 1, true));
    ASSERT_TRUE(copySelection(document()));
    send(EventCode::insertSlide, SlideEvent{.layout = 4});
    CFrame& items = *ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 2)).back();
    editTextAt(document(), {items.getFirstLine(), 0});
    ASSERT_TRUE(PasteClipboard(document()));
    EXPECT_EQ(items.getFirstLine()->getChar(0)->code, u'1');
}

TEST_F(PptxWriter, ALongTitleStaysOutOfTheTextBelowIt) {
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 4});
    typeAt({7000, 1300}, "A title for which two lines are not enough, so that it needs three of them");
    const std::vector<CFrame*> frames = ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1));
    const CFrame &title = *frames.at(0), &content = *frames.at(1);
    // The title may reach out of its own frame, but its last baseline must not come below the
    // upper edge of the content.
    EXPECT_LE(title.m_rcFrame.top + title.getLastLine()->m_nBaseline, content.m_rcFrame.top);
}

TEST_F(PptxWriter, TextThatGotSmallerGrowsAgainWhereThereIsRoom) {
    const auto size = [] { return *letterSizes().rbegin(); };
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 4});
    typeAt({7000, 6000}, "first");
    const int32_t whole = size();
    for (int i = 0; i < 13; ++i) insertText(document(), u"\nline");
    const int32_t shrunk = size();
    ASSERT_LT(shrunk, whole);

    selectFrame(document(), lastTextOfFirstSlide());
    // A quarter more height is enough for larger letters but not for the full size, so the result
    // lies between the two. With half of the height below, the letters have to get smaller than
    // they were.
    setSelectedFrameSize(document(), -1, lastTextOfFirstSlide().getHeight() * 5 / 4);
    EXPECT_GT(size(), shrunk);
    EXPECT_LT(size(), whole);
    send(EventCode::undo);
    EXPECT_EQ(size(), shrunk);
    selectFrame(document(), lastTextOfFirstSlide());
    setSelectedFrameSize(document(), -1, lastTextOfFirstSlide().getHeight() / 2);
    EXPECT_LT(size(), shrunk);
    send(EventCode::undo);
    EXPECT_EQ(size(), shrunk);

    editTextAt(document(), {lastTextOfFirstSlide().getFirstLine(), 0});
    document().m_Caret->select(getWholeText(lastTextOfFirstSlide()));
    // Replaces the fourteen lines by two words. The text is then back at its full size in the same
    // step as the replacement, as undo and redo show.
    insertText(document(), u"other words");
    EXPECT_EQ(letterSizes(), std::set{whole});
    send(EventCode::undo);
    EXPECT_EQ(size(), shrunk);
    send(EventCode::redo);
    EXPECT_EQ(size(), whole);
}

TEST_F(PptxWriter, ATextStaysOnItsSlideWhateverMakesItHigher) {
    // The lowest point of the letters on the slide, from the frame's top, the last baseline and
    // what reaches below it.
    const auto bottom = [] {
        const CFrame& text = lastTextOfFirstSlide();
        return text.m_rcFrame.top + text.getLastLine()->m_nBaseline + text.getLastLine()->m_nDescent;
    };
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 4});
    typeAt({7000, 6000}, "wide words that are all in one line");
    for (int i = 0; i < 7; ++i) insertText(document(), u"\nwide words that are all in one line");
    const std::set<int32_t> whole = letterSizes();
    const int32_t slide = lastTextOfFirstSlide().m_pPage->m_Size.height;

    CFindEngine find;
    find.setFindText(RefString(u"wide"));
    find.setReplaceText(RefString(u"wide and wider and even wider"));
    // One "wide" in each of the eight lines. The longer words break those lines, so the text gets
    // higher without a caret at the place of the change. This way has to end in the same fitting
    // as typing does.
    EXPECT_EQ(find.replaceAllCommand(document()), 8);
    EXPECT_LE(bottom(), slide);
    EXPECT_LT(*letterSizes().begin(), *whole.begin());
    send(EventCode::undo);
    EXPECT_EQ(letterSizes(), whole);

    document().m_Caret->select(getWholeText(lastTextOfFirstSlide()));
    CCharFormat spaced{{}, kMaskLetterSpacing};
    // 80 twips between letters make the lines longer and break them, though not a word was added.
    spaced.attr.letterSpacing = 80;
    applyCharFormat(document(), spaced);
    EXPECT_LE(bottom(), slide);
    send(EventCode::undo);
    EXPECT_EQ(letterSizes(), whole);

    // Nothing is selected here again, so this relies on the selection that the undo brought back.
    // The chosen size stands even where the text does not fit.
    setFontSize(document(), 2 * *whole.begin());
    EXPECT_EQ(letterSizes(), std::set{2 * *whole.begin()}) << "somebody wants them larger";
}

TEST_F(PptxWriter, LettersKeepTheirOwnSizesInATextThatIsShownSmaller) {
    // The two sizes that were asked for. The shown ones are smaller by a common scale, and the
    // text has to remember the own ones to return to them.
    const std::set<int32_t> own{200, 360};
    for (const std::string name : {"a.pptx", "a.ppt"}) {
        send(EventCode::newDocument, NewDocumentEvent{.path = folder / name, .slideOption = 4});
        typeAt({7000, 6000}, "first");
        setFontSize(document(), 360);
        // The first call sets the size for what is typed next, and the second one, with the text
        // selected, that of the letters that are there.
        document().m_Caret->select(getWholeText(lastTextOfFirstSlide()));
        setFontSize(document(), 360);
        document().m_Caret->moveToLocation(getWholeText(lastTextOfFirstSlide()).end);
        for (int i = 0; i < 25; ++i) {
            // In round 3 "note" is typed in 10 points behind the word "line", without a new
            // paragraph; round 4 returns to 18 points. With 24 breaks in 25 rounds there are 25
            // paragraphs, and the fourth holds both sizes.
            if (i == 3 || i == 4) setFontSize(document(), i == 3 ? 200 : 360);
            insertText(document(), i == 3 ? u"note" : u"\nline");
        }
        const std::set<int32_t> shown = letterSizes();
        ASSERT_EQ(shown.size(), 2u);
        EXPECT_LT(*shown.rbegin(), 360);
        EXPECT_LT(*shown.begin(), 200);
        send(EventCode::save, SaveEvent{.path = folder / name});
        send(EventCode::close);
        Presenter::open(folder / name);
        EXPECT_EQ(letterSizes(), shown) << name;

        const CRange all = getWholeText(lastTextOfFirstSlide());
        CLine* sixth = all.start.line;
        // Five steps from the first line lead to the sixth. Deleting from there leaves five
        // paragraphs with "note" among them, so both own sizes can be checked.
        for (int i = 0; i < 5; ++i) sixth = sixth->getNextLine();
        document().m_Caret->select({{sixth, 0}, all.end});
        deleteSelection(document());
        EXPECT_EQ(letterSizes(), own) << name;
        send(EventCode::undo);
        // The scale comes back with the text, although the file was read with reduced sizes and
        // the own ones were derived from it.
        EXPECT_EQ(letterSizes(), shown) << name;
        send(EventCode::close);
    }
}

// It went on getting smaller, since growing back asked for more room than getting smaller did.
TEST_F(PptxWriter, ALineThatCameAndWentLeavesATitleItsSize) {
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 4});
    typeAt({7000, 1300}, "A title for which one line is not enough, but two are");
    const CFrame& title = *ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).front();
    const auto size = [&] { return document().getCharAttr(*title.getFirstLine()->getChar(0)).size; };
    const int32_t whole = size();
    insertText(document(), u"\nmore\nand more");
    EXPECT_LT(size(), whole);
    // "\nmore" has five characters and "\nand more" nine, so 14 deletions bring back the title as
    // it was.
    for (int i = 0; i < 14; ++i) deleteChar(document(), Side::before);
    EXPECT_EQ(size(), whole);
}

// Whatever its letters measure here.
TEST_F(PptxWriter, ATextIsAsLargeAsInItsFileUntilItIsShorter) {
    openParts({{"slide1", Tree(Sp("type='title'", Xfrm(500, 400, 9000, 1800),
                                  "<bodyPr><normAutofit fontScale='90000'/></bodyPr>" +
                                      Para("Garden", "<pPr/>") + Para("and house")))}});
    const std::set<int32_t> asRead = letterSizes();
    CFrame& title = lastTextOfFirstSlide();
    // "Garden" and "Harbor" have six letters each, so the text is as long as in the file.
    ppt::SelectText(title, 0, 0, 6);
    insertText(document(), u"Harbor");
    EXPECT_EQ(letterSizes(), asRead);
    for (const char16_t* text : {u"\nmore", u"s"}) {
        insertText(document(), text);
        // Takes away as many characters as were inserted, five and then one. Growing and shrinking
        // back must not leave another scale than the one from the file.
        for (size_t i = 0; text[i]; ++i) deleteChar(document(), Side::before);
        EXPECT_EQ(letterSizes(), asRead);
    }
    // The keys of an app come one by one.
    ppt::SelectText(title, 0, 0, 6);
    // The first key replaces six letters by one, so the text is shorter for a while until the
    // others follow. The size must not jump up in between.
    for (const char16_t letter : std::u16string(u"Garden")) typeChar(document(), letter);
    EXPECT_EQ(letterSizes(), asRead);
    document().m_Caret->select(getWholeText(title));
    // Now the text is really shorter, a single letter instead of two lines, and may grow.
    insertText(document(), u"H");
    EXPECT_GT(*letterSizes().begin(), *asRead.begin());
}

TEST_F(PptxWriter, ASizeThatSomebodyChoseStaysWhenLettersAreDeleted) {
    const auto size = [] { return *letterSizes().rbegin(); };
    // Gives a size to the whole text as a user would and puts the caret into the first line, from
    // where a letter can be deleted. A chosen size has to be told apart from an equal one that
    // came from fitting.
    const auto chooseSize = [](int32_t twips) {
        document().m_Caret->select(getWholeText(lastTextOfFirstSlide()));
        setFontSize(document(), static_cast<uint16_t>(twips), kMaskSizes);
        document().m_Caret->moveToLocation({lastTextOfFirstSlide().getFirstLine(), 3});
    };
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 4});
    typeAt({7000, 6000}, "first");
    const int32_t whole = size();
    const auto typeLines = [] {
        for (int i = 0; i < 13; ++i) insertText(document(), u"\nline");
    };
    typeLines();
    const int32_t shrunk = size();
    ASSERT_LT(shrunk, whole);
    while (size() != whole || lastTextOfFirstSlide().getLineList()->getCount() > 1) send(EventCode::undo);
    chooseSize(shrunk);
    deleteChar(document(), Side::before);
    EXPECT_EQ(size(), shrunk);

    chooseSize(whole);
    document().m_Caret->moveToLocation(getWholeText(lastTextOfFirstSlide()).end);
    typeLines();
    ASSERT_EQ(size(), shrunk);
    // The number that is shown is chosen by hand now, so it is the size of the letters and no
    // longer the result of a scale. The deletion below leaves one line with plenty of room, and
    // the size stays.
    chooseSize(shrunk);
    document().m_Caret->select({{lastTextOfFirstSlide().getFirstLine()->getNextLine(), 0},
                                getWholeText(lastTextOfFirstSlide()).end});
    deleteSelection(document());
    EXPECT_EQ(size(), shrunk);
    send(EventCode::close);

    // Letters that are too large for their box, and for the slide.
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 4});
    typeAt({7000, 6000}, "first");
    insertText(document(), u"\nand\nthree\nmore");
    // Two and three times the full size do not fit in the box. The letter that is typed next takes
    // over the chosen size and sets off no shrinking.
    for (const int32_t large : {2 * whole, 3 * whole}) {
        chooseSize(large);
        insertText(document(), u"x");
        EXPECT_EQ(size(), large);
    }

    // When they are gone, the others don't take the room that these had beyond it.
    chooseSize(whole);
    document().m_Caret->moveToLocation(getWholeText(lastTextOfFirstSlide()).end);
    typeLines();
    const int32_t full = size();
    CLine* last = lastTextOfFirstSlide().getLastLine();
    document().m_Caret->select({{last, 0}, getWholeText(lastTextOfFirstSlide()).end});
    setFontSize(document(), static_cast<uint16_t>(5 * whole), kMaskSizes);
    // Asked for again, because the new size has the lines laid out anew.
    last = lastTextOfFirstSlide().getLastLine();
    document().m_Caret->select({{last->getPrevLine(), 4}, getWholeText(lastTextOfFirstSlide()).end});
    deleteSelection(document());
    // The smallest size is compared, so that the large end of the paragraph does not count. The
    // letters return to the size that fitting gave them, not to a larger one for the room that the
    // big line had taken up.
    EXPECT_EQ(*letterSizes().begin(), full);  // the end of the paragraph is large
}

TEST_F(PptxWriter, WhatReplacesAWholeTextLooksLikeItsFirstParagraph) {
    openParts({{"slide1", Tree(Box(2, "", 400,
                                   "<p><pPr algn='ctr'/><r><t>one</t></r></p>" + Para("two") +
                                       "<p><pPr algn='r'/></p>"))}});
    typeAt({1000, 600}, "");
    document().m_Caret->select(getWholeText(lastTextOfFirstSlide()));
    insertText(document(), u"other");
    const CLine& line = *lastTextOfFirstSlide().getFirstLine();
    EXPECT_EQ(document().m_ParaAttrPool.get(line.m_nParaAttr).align, ParaAlign::center);
    EXPECT_EQ(lastTextOfFirstSlide().getLineList()->getCount(), 1);
}

TEST_F(PptxWriter, ATableTakesThePlaceholderBelowTheTitle) {
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 4});
    // Leaves the caret in the title, which has text. The table must go to the empty placeholder
    // below and not to the place of the caret.
    typeAt({7000, 1300}, "Prices");
    const auto shapes = [] { return ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)); };
    const VxRect body = shapes().at(1)->m_rcFrame;
    insertTable(document(), 2, 3, 2);
    ASSERT_EQ(shapes().size(), 2u);
    EXPECT_TRUE(shapes().at(1)->getTable());
    EXPECT_EQ(shapes().at(1)->m_rcFrame.topLeft(), body.topLeft());
    // The columns have whole widths, so their sum may differ a little from that of the
    // placeholder.
    EXPECT_NEAR(shapes().at(1)->getWidth(), body.width(), 3);
    send(EventCode::undo);
    ASSERT_EQ(shapes().size(), 2u);
    EXPECT_EQ(shapes().at(1)->m_rcFrame, body);

    // A table that is pasted as HTML takes the same way as one that is inserted, and a single undo
    // brings the placeholder back from both.
    send(EventCode::paste, ClipboardEvent{.format = 1, .text = "<table><tr><td>Bread</td></tr></table>"});
    ASSERT_EQ(shapes().size(), 2u);
    EXPECT_TRUE(shapes().at(1)->getTable());
    EXPECT_EQ(shapes().at(1)->m_rcFrame.topLeft(), body.topLeft());
    send(EventCode::undo);
    EXPECT_EQ(shapes().at(1)->m_rcFrame, body);
}

// Its cells and their margins are whole eighths of a point.
TEST_F(PptxWriter, NumbersInNarrowColumnsStayWholeInABinaryFile) {
    const auto table = []() -> const CTable& {
        return *ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).back()->getTable();
    };
    // Adds up the lines of the cells. One number that breaks at a comma makes the sum larger by
    // one.
    const auto countLines = [&] {
        int32_t lines = 0;
        for (const CFrame* cell : table().getCellFrames()) lines += cell->getLineList()->getCount();
        return lines;
    };
    // An eighth of a point is 2.5 twips, so a column or margin may be rounded by more than a twip.
    // With several letter sizes, the numbers fill their columns to a different degree, and some
    // come close to the edge.
    for (const std::string size : {"13", "15", "18", "21"}) {
        send(EventCode::newDocument, NewDocumentEvent{.path = folder / "a.ppt", .slideOption = 4});
        std::string cells;
        for (const char* number : {"81,000,000", "54,321", "7,654,321", "30,000", "1,234,567"})
            cells += "<td style='font-size:" + size + "pt'>" + number + "</td>";
        send(EventCode::paste, ClipboardEvent{.format = 1, .text = "<table><tr>" + cells + "</tr></table>"});
        editTextAt(document(), {table().getCellFrames().front()->getFirstLine(), 0});
        // One more column makes the others narrower, after their widths were fitted to the
        // numbers.
        insertRowsOrColumns(document(), InsertSide::left, 1);
        const int32_t before = countLines();
        send(EventCode::save, SaveEvent{.path = folder / "a.ppt"});
        send(EventCode::close);
        Presenter::open(folder / "a.ppt");
        EXPECT_EQ(countLines(), before) << size;
        send(EventCode::close);
    }
}

TEST_F(PptxWriter, TheLinksOfABinaryPresentationKeepTheirColour) {
    using namespace ppt;
    using namespace ppt::deck;
    // The first atom refers to the external link with id 7, and the second says that it covers the
    // characters 0 to 4, the word "link".
    const Bytes link = Container(RT_InteractiveInfo, Atom(RT_InteractiveInfoAtom, U32({0, 7, 4, 8}))) +
                       Atom(RT_TextInteractiveInfoAtom, U32({0, 4}));
    Deck deck;
    deck.slides = {{Shape{10, {0, 0, 5000, 900}, kBare, Text(kOtherText, u"link here", link)}}};
    deck.records = Container(RT_ExternalObjectList,
                             Container(RT_ExternalHyperlink, Atom(RT_ExternalHyperlinkAtom, U32({7})) +
                                                                 Atom(RT_CString, Wide(u"http://a/"), 1)));
    Presentation::open(deck.streams());
    const auto colour = [] {
        const CLine& line = *frameOf(1, 10).getLineList()->getFirst();
        // The first 'i' stands in "link", so this is the colour of a letter inside the link and
        // not of the rest.
        const auto letter = std::ranges::find(line.m_Chars, char32_t{'i'}, &CTextChar::code);
        return document().getCharAttr(*letter).textColor;
    };
    const uint32_t before = colour();
    EXPECT_NE(before, 0xFF0000u);  // that of the theme which is written
    save();
    reopen();
    EXPECT_EQ(colour(), before);
}

TEST_F(PptxWriter, ANewLinkHasTheColourWithWhichFilesShowIt) {
    const auto title = [] { return ppt::FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).at(0); };
    const auto colour = [&] {
        const CLine& line = *title()->getFirstLine();
        const auto letter = std::ranges::find(line.m_Chars, char32_t{'a'}, &CTextChar::code);
        return document().getCharAttr(*letter).textColor;
    };
    std::string theme = Theme("FF0000");
    // Put in front of the end tag of the colours, as the theme of the fixture does not give this
    // one.
    theme.insert(theme.find("</clrScheme>"), "<hlink><srgbClr val='123456'/></hlink>");
    for (const bool isNew : {true, false}) {
        if (isNew) {
            send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 2});
            typeAt({7000, 4400}, "Talk");
        } else {
            openParts({{"theme1", theme}, {"slide1", Tree(Box(2, "", 400, Para("Talk")))}});
        }
        ppt::SelectText(*title(), 0, 0, 4);
        insertHyperlink(document(), "http://a.example/", "");
        const uint32_t seen = colour();
        // Colours have blue in the highest byte: 0xFF0000 is the usual blue of a new document, and
        // 123456 from the theme is read as 0x563412.
        EXPECT_EQ(seen, isNew ? 0xFF0000u : 0x563412u);
        // Both files are written while the same document is open, and read one after the other
        // below. A link shows the colour of the theme, so each format has to carry that colour and
        // not just the one of the letters.
        for (const char* name : {"a.ppt", "a.pptx"}) send(EventCode::save, SaveEvent{.path = folder / name});
        for (const char* name : {"a.ppt", "a.pptx"}) {
            send(EventCode::close);
            Presenter::open(folder / name);
            EXPECT_EQ(colour(), seen) << name;
        }
        send(EventCode::close);
    }
}

TEST_F(PptxWriter, TheSpaceBeforeAParagraphStaysWhenItsTextGetsLarger) {
    // Used for both formats, since each stores the space in percent while the engine keeps twips.
    // If the percentage were written unchanged after the letters got larger, the space would grow
    // with them when the file is opened.
    const auto enlarge = [&](const std::string& name) {
        const auto space = [] {
            const CLine& line = *frameOf(1, 10).getFirstLine();
            return document().m_ParaAttrPool.get(line.m_nParaAttr).spaceBefore;
        };
        const int32_t seen = space();
        EXPECT_GT(seen, 0);
        ppt::SelectText(frameOf(1, 10), 0, 0, 3);
        CCharFormat larger{.mask = kMaskSizes};
        // 1200 twips are 60 points.
        larger.attr.size = larger.attr.size2 = 1200;
        applyCharFormat(document(), larger);
        send(EventCode::save, SaveEvent{.path = folder / name});
        send(EventCode::close);
        Presenter::open(folder / name);
        EXPECT_NEAR(space(), seen, 3) << name;
        send(EventCode::close);
    };
    // The same space without fitting, with fitting at full size and with half of it. In the last
    // case both the letters and the space are scaled when they are read.
    for (const char* fit : {"", "<normAutofit/>", "<normAutofit fontScale='50000'/>"}) {
        openParts(
            {{"slide1", Tree(Box(10, "", 400,
                                 "<bodyPr>" + std::string(fit) + "</bodyPr>" +
                                     Para("one", "<pPr><spcBef><spcPct val='50000'/></spcBef></pPr>")))}});
        enlarge("a.pptx");
    }

    using namespace ppt;
    using namespace ppt::deck;
    constexpr int kSpaceBefore = 0x2000;
    // The paragraph run covers the three letters of "one" and the paragraph end, hence 4. It has
    // level 0, the mask for the space before, and 50 percent as its value. The character run
    // covers the same 4 and sets nothing.
    const Bytes runs = U32({4}) + U16({0}) + U32({kSpaceBefore}) + U16({50}) + U32({4, 0});
    Deck deck;
    deck.slides = {
        {Shape{10, {0, 0, 5000, 900}, kBare, Text(kOtherText, u"one", Atom(RT_StyleTextPropAtom, runs))}}};
    Presentation::open(deck.streams());
    enlarge("a.ppt");
}

TEST_F(PptxWriter, TextInAnEmptyParagraphOfABinaryFileHasABulletOnlyIfItIsSeen) {
    using namespace ppt;
    using namespace ppt::deck;
    constexpr int kBulletFlagsAndChar = 0x81;
    // "one", two breaks and "two" are 8 characters, and 9 with the end. The bullet is switched on
    // with the character U+2022 for the three paragraphs, including the empty one in the middle.
    const Bytes runs = U32({9}) + U16({0}) + U32({kBulletFlagsAndChar}) + U16({1, 0x2022}) + U32({9, 0});
    Deck deck;
    deck.slides = {{Shape{
        10, {0, 0, 5000, 900}, kBare, Text(kOtherText, u"one\r\rtwo", Atom(RT_StyleTextPropAtom, runs))}}};
    Presentation::open(deck.streams());
    const auto hasBullet = [](size_t paragraph) {
        CLine* first = frameOf(1, 10).getFirstLine();
        return IsListLabelChar(*CollectParagraphs(first).at(paragraph).firstLine->m_Chars.begin());
    };
    ppt::TypeInto(frameOf(1, 10), 1, 0, u"new");
    // Nothing is demanded of what is seen after typing, just that the file shows the same. The
    // neighbours, which have text, must have their bullets in either case.
    const bool isSeen = hasBullet(1);
    send(EventCode::save, SaveEvent{.path = folder / "a.ppt"});
    send(EventCode::close);
    Presenter::open(folder / "a.ppt");
    EXPECT_TRUE(hasBullet(0));
    EXPECT_EQ(hasBullet(1), isSeen);
    EXPECT_TRUE(hasBullet(2));
}

TEST_F(PptxWriter, EmptyParagraphsKeepTheirBulletsForNewTextAndOthersGetNone) {
    const std::string item = "<pPr><buChar char='*'/></pPr>", plain = "<pPr><buNone/></pPr>";
    openParts(
        {{"slideLayout1",
          Tree(Box(2, "<ph idx='1'/>", 400, "<lstStyle><lvl1pPr><buChar char='-'/></lvl1pPr></lstStyle>"))},
         {"slide1",
          Tree(Box(2, "<ph idx='1'/>", 400,
                   Para("one", item) + "<p>" + item + "</p>" + Para("two", item) + Para("gone", plain)))}});
    const auto line = []() -> const CLine& {
        return *CollectParagraphs(frameOf(1, 2).getFirstLine()).at(1).firstLine;
    };
    // One before the number of cells is the place in front of the paragraph end and behind a
    // label, if there is one.
    ppt::TypeInto(frameOf(1, 2), 1, line().getCharCount() - 1, u"new");
    ppt::SelectText(frameOf(1, 2), 3, 0, 4);
    deleteSelection(document());
    save();
    // Three items, the new text included. The paragraph that lost its words has not become a
    // fourth one.
    EXPECT_EQ(valuesIn(savedSlide(), "buChar", "char"), "* * * ");
    reopen();
    ppt::TypeInto(frameOf(1, 2), 3, 0, u"plain");
    save();
    // No buNone has an attribute called "-", so the result has one "-" for each element. There is
    // exactly one, and it is that of the paragraph which was emptied, saved and filled again.
    EXPECT_EQ(valuesIn(savedSlide(), "buNone", "-"), "- ");
}

TEST_F(PptxWriter, AnEmptyItemIsCountedAsSoonAsItHasText) {
    const std::string item = "<pPr><buAutoNum type='arabicPeriod'/></pPr>",
                      empty = "<p>" + item + "<endParaRPr/></p>";
    openParts({{"slide1", Tree(Box(2, "", 400, Para("a", item) + empty + Para("b", item) + empty))}});
    // Collects the cells of the paragraphs with their labels, which are text like "1." and a tab,
    // so the numbers can be compared together with the words.
    const auto text = [] {
        std::u16string all;
        for (const Paragraph& paragraph : CollectParagraphs(frameOf(1, 2).getFirstLine()))
            for (const CTextChar& cell : paragraph.getChars(document()))
                all += static_cast<char16_t>(cell.code);
        return all;
    };
    const std::u16string before = text();
    ppt::TypeInto(frameOf(1, 2), 1, 0, u"x");
    const std::u16string typed = text();
    // The second item had no number while it was empty. With its "x" it becomes 2 and moves "b" on
    // to 3; the last one is still empty and has no label. Typing therefore has to renumber items
    // behind the caret too.
    EXPECT_EQ(typed, u"1.\ta\n2.\tx\n3.\tb\n\n");
    // The changed number of "b" belongs to the step of the typed letter.
    send(EventCode::undo);
    EXPECT_EQ(text(), before);
    send(EventCode::redo);
    ppt::TypeInto(frameOf(1, 2), 3, 0, u"y");
    EXPECT_EQ(text(), u"1.\ta\n2.\tx\n3.\tb\n4.\ty\n");
    save();
    reopen();
    EXPECT_EQ(text(), u"1.\ta\n2.\tx\n3.\tb\n4.\ty\n");
}

TEST_F(PptxWriter, TheSpaceBeforeAParagraphStaysInPercentWhenTextComesOrGoes) {
    const std::string percent = "<spcBef><spcPct val='50000'/></spcBef>",
                      format = "<pPr>" + percent + "</pPr>";
    // An empty paragraph that gets text and one that loses it. The percentage has to be kept in
    // both, although there are no letters to measure in one state; a space in points would no
    // longer follow the size of the text.
    openParts({{"slide1", Tree(Box(2, "", 400, "<p>" + format + "<endParaRPr/></p>") +
                               Box(3, "", 4000, Para("gone", format)))}});
    ppt::TypeInto(frameOf(1, 2), 0, 0, u"typed");
    ppt::SelectText(frameOf(1, 3), 0, 0, 4);
    deleteSelection(document());
    save();
    EXPECT_HAS(savedSlide(), "typed");
    EXPECT_LACKS(savedSlide(), "gone");
    EXPECT_LACKS(savedSlide(), "spcPts");
}

TEST_F(PptxWriter, ASlideNumberKeepsItsLink) {
    openParts({{"slide1", Tree(Box(2, "", 400, "<p><fld type='slidenum'><t>1</t></fld></p>"))}});
    ppt::SelectText(frameOf(1, 2), 0, 0, 1);
    insertHyperlink(document(), "http://a.example/", "");
    // The two files are saved before the first is opened, so both come from the document in which
    // the link was made and not from one another.
    for (const char* name : {"a.ppt", "a.pptx"}) send(EventCode::save, SaveEvent{.path = folder / name});
    for (const char* name : {"a.ppt", "a.pptx"}) {
        send(EventCode::close);
        Presenter::open(folder / name);
        const CPage& slide = *LoadSlideIntoPage(document(), 1);
        const CLine& line = *ppt::FramesOfPage(document(), slide).at(0)->getFirstLine();
        EXPECT_EQ(std::ranges::count(line.m_Chars, CharKind::field, &CTextChar::getKind), 2) << name;
    }
}

TEST_F(PptxWriter, ColumnsStandBesideEachOtherAndAreKeptWhenTheirTextIsEdited) {
    std::string paragraphs = "<bodyPr numCol='2'/>";
    for (int i = 0; i < 8; ++i) paragraphs += Para("HHHH");
    openParts({{"slide1", Tree(Sp("", Xfrm(1000, 1000, 8000, 1800), paragraphs))}});
    // Goes over the area in steps of 15 twips, a pixel at 96 dots per inch, and compares it with a
    // point at 500, 500, which lies outside the frame. Thin strokes are not stepped over that way.
    const auto hasInk = [&](const VxRect& area) {
        for (int32_t y = area.top; y < area.bottom; y += 15)
            for (int32_t x = area.left; x < area.right; x += 15)
                if (pixelAt({x, y}) != pixelAt({500, 500})) return true;
        return false;
    };
    // Letters in both halves of the frame, and none below it. Eight lines in a single column would
    // have filled the lower area instead of the right half.
    EXPECT_TRUE(hasInk({1100, 1100, 3000, 2700}) && hasInk({5000, 1100, 7000, 2700}));
    EXPECT_FALSE(hasInk({1100, 3200, 7000, 4500}));
    typeAt({1300, 1300}, "x");
    save();
    EXPECT_EQ(valuesIn(savedSlide(), "bodyPr", "numCol"), "2 ");
}

// Horizontal lines with East Asian letters on their side have no form in these files.
TEST_F(PptxWriter, OnlyTextWithVerticalLinesIsVertical) {
    openParts({{"slide1", Tree(Box(2, "", 400, Para("text")))}});
    // The shape has no bodyPr in its source. The empty string therefore says that none was added
    // for the first direction, as an element without vert would have given "- ".
    for (const auto& [direction, mode] :
         {std::pair(kHorizontalTurned, ""), {kVerticalEastAsian, "eaVert "}}) {
        ppt::SelectText(frameOf(1, 2), 0, 0, 0);
        setFrameTextDirection(document(), direction);
        save();
        EXPECT_EQ(valuesIn(savedSlide(), "bodyPr", "vert"), mode);
    }
}

TEST_F(PptxWriter, AFormulaWithoutAFallbackIsTextAndStaysAFormulaWhenThatIsEdited) {
    const std::string formula =
        "<a14:m><m:oMath><m:sSup><m:e><m:r><m:t>x</m:t></m:r></m:e><m:sup><m:r><m:t>2</m:t></m:r></m:sup>"
        "</m:sSup></m:oMath></a14:m>";
    openParts({{"slide1", Tree("<mc:AlternateContent><mc:Choice Requires='a14'>" +
                               Box(2, "", 400, "<p><r><t>so </t></r>" + formula + "<r><t> is</t></r></p>") +
                               "</mc:Choice></mc:AlternateContent>")}});
    // The fraction of the text that counts: "so ", the two signs of the formula and " is" make 8
    // characters. The line end behind them is cut off.
    EXPECT_EQ(frameOf(1, 2).getPlainText().substr(0, 8), u"so x2 is");
    ppt::TypeInto(frameOf(1, 2), 0, 0, u"and ");
    save();
    // The words in front change, but the formula is expected right behind them with the same XML
    // as before.
    EXPECT_HAS(savedSlide(), "and so </a:t></a:r>" + formula);
    EXPECT_HAS(savedSlide(), "<mc:Choice Requires='a14'>");
    reopen();
    EXPECT_EQ(frameOf(1, 2).getPlainText().substr(0, 12), u"and so x2 is");

    // The selection runs over the formula, so its signs are given a format while their structure
    // stays. After reopening, character 8 of "and so x2 is" is the raised 2.
    ppt::SelectText(frameOf(1, 2), 0, 0, 12);
    applyCharFormat(document(), {CCharAttr{.textColor = 0xFF}, kMaskTextColor});
    save();
    EXPECT_HAS(savedSlide(), "oMath");
    reopen();
    EXPECT_EQ(document().getCharAttr(*frameOf(1, 2).getFirstLine()->getChar(8)).textColor, 0xFFu);

    // Between the x and its exponent, so the formula itself is changed. It becomes ordinary text
    // then, and the exponent is kept as letters that are raised by 30 percent.
    ppt::TypeInto(frameOf(1, 2), 0, 8, u"3");
    save();
    EXPECT_LACKS(savedSlide(), "oMath");
    EXPECT_HAS(savedSlide(), "baseline=\"30000\"");
}

// Office programs write such a text twice: with its formulas, and for others as a picture.
TEST_F(PptxWriter, ATextWithFormulasIsSeenAsItsPictureUntilItIsEditedAndLosesNothing) {
    const std::string formula = "<a14:m><m:oMath><m:r><m:t>x=2</m:t></m:r></m:oMath></a14:m>",
                      picture = "<blipFill><blip r:embed='image1'/><stretch><fillRect/></stretch></blipFill>";
    const auto box = [](int id, const std::string& fill, const std::string& text) {
        return "<sp><nvSpPr><cNvPr id='" + std::to_string(id) + "'/><cNvSpPr txBox='1'/></nvSpPr><spPr>" +
               Xfrm(1000, 400, 12000, 2000) + "<prstGeom prst='rect'/>" + fill + "</spPr><txBody>" + text +
               "</txBody></sp>";
    };
    const auto twice = [](const std::string& text, const std::string& other) {
        return "<mc:AlternateContent><mc:Choice Requires='a14'>" + text + "</mc:Choice><mc:Fallback>" +
               other + "</mc:Fallback></mc:AlternateContent>";
    };
    const std::string text = box(2, "", Para("solve") + "<p>" + formula + "</p>"),
                      blank = box(2, picture, Para(" "));
    // The group maps its inner coordinates to the same place and size, so its children are neither
    // moved nor scaled and can be compared with those on slide 1.
    const std::string group = "<grpSp><nvGrpSpPr><cNvPr id='8'/></nvGrpSpPr><grpSpPr>" +
                              Xfrm(1000, 400, 12000, 2000, "",
                                   "<chOff x=" + Emu(1000) + " y=" + Emu(400) + "/><chExt cx=" + Emu(12000) +
                                       " cy=" + Emu(2000) + "/>") +
                              "</grpSpPr>";
    openParts({{"image1", ReadTestFile(KX_TEST_DATA "/image/rgb8.png")},
               {"slide1", Tree(twice(text, blank))},
               {"slide2", Tree(twice(group + text + "</grpSp>", group + blank + "</grpSp>"))}});
    // Null as soon as the text is drawn from its letters and no longer shown by the fallback
    // picture.
    const auto picturesOf = [](CFrame& frame) { return GetSlideSource(document())->pictureOfText(frame); };
    EXPECT_NE(picturesOf(frameOf(1, 2)), nullptr);

    ppt::MoveBy(frameOf(1, 2), {200, 100});
    ppt::MoveBy(frameOf(2, 8), {200, 100});
    save();
    for (const int slide : {1, 2}) {
        EXPECT_HAS(savedSlide(slide), formula);
        EXPECT_HAS(savedSlide(slide), picture);
        const std::string places = valuesIn(savedSlide(slide), "off", "x");
        // Both versions of a shape are in the file one after the other and have the same number of
        // places. So the first half of the list has to equal the second, or programs would show
        // the shape at different places depending on the version that they read.
        EXPECT_EQ(places.substr(0, places.size() / 2), places.substr(places.size() / 2)) << slide;
    }

    send(EventCode::duplicateSlide, SlideEvent{1});
    // The copy has to find the picture through its own slide.
    EXPECT_NE(picturesOf(frameOf(2, 2)), nullptr);
    send(EventCode::deleteSlide, SlideEvent{2});
    ppt::TypeInto(frameOf(1, 2), 0, 5, u" this");
    // The picture shows the old words, so it must not be used after typing. The undo makes it
    // right again, and the redo puts the edited state back for the save.
    EXPECT_EQ(picturesOf(frameOf(1, 2)), nullptr);
    send(EventCode::undo);
    EXPECT_NE(picturesOf(frameOf(1, 2)), nullptr);
    send(EventCode::redo);
    save();
    EXPECT_HAS(savedSlide(), formula);
    // The formula stays, but the outdated picture is left out, since a program that reads the
    // fallback would show the text without " this".
    EXPECT_LACKS(savedSlide(), "blipFill");
    reopen();
    EXPECT_EQ(frameOf(1, 2).getPlainText(), u"solve this\r\nx=2\r\n");
    EXPECT_EQ(frameOf(2, 8).getChildren()->getFirst()->getPlainText(), u"solve\r\nx=2\r\n");
}

TEST_F(PptxWriter, EachSignOfAFormulaKeepsWhatANewSizeLeavesAlone) {
    // The format is continued like an attribute list and has to close the start tag itself. The
    // signs differ in both slant and colour, so giving both the properties of one of them would be
    // noticed.
    const auto sign = [](const std::string& format, const std::string& text) {
        return "<m:r><a:rPr xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main' " + format +
               "</a:rPr><m:t>" + text + "</m:t></m:r>";
    };
    openParts({{"slide1", Tree(Box(2, "", 400,
                                   "<p><a14:m><m:oMath>" + sign("i='1'>" + Solid("accent1"), "x") +
                                       sign("i='0'>" + Solid("accent2"), "2") + "</m:oMath></a14:m></p>"))}});
    ppt::SelectText(frameOf(1, 2), 0, 0, 2);
    CCharFormat larger{.mask = kMaskSizes};
    larger.attr.size = larger.attr.size2 = 1200;
    applyCharFormat(document(), larger);
    save();
    EXPECT_EQ(valuesIn(savedSlide(), "rPr", "i"), "1 0 ");
    // In hundredths of a point: 1200 twips are 60 points.
    EXPECT_EQ(valuesIn(savedSlide(), "rPr", "sz"), "6000 6000 ");
    EXPECT_HAS(savedSlide(), "<schemeClr val='accent2'/></solidFill></a:rPr>");
}

TEST_F(PptxWriter, WhatIsTypedAtTheEndOfAListIsAnotherItem) {
    const std::string item = "<pPr marL='342900' indent='-342900'><buChar char='*'/></pPr>";
    openParts({{"slide1", Tree(Box(2, "", 400, Para("one", item) + "<p>" + item + "</p>"))}});
    const CLine& last = *frameOf(1, 2).getLastLine();
    // In front of the paragraph end. The empty item has its bullet in the file, so its text needs
    // neither a new format nor a buNone.
    ppt::TypeInto(frameOf(1, 2), 1, last.getCharCount() - 1, u"two");
    save();
    EXPECT_EQ(valuesIn(savedSlide(), "buChar", "char"), "* * ");
    EXPECT_LACKS(savedSlide(), "buNone");
}

TEST_F(PptxWriter, WhatIsTypedOverWordArtBecomesAPartOfIt) {
    // value() throws if the shape has no text path, so a shape that became a usual text box fails
    // here and not in the comparison.
    const auto words = [] { return frameOf(1, 2).m_pShapeAttr->m_TextPath.value().text; };
    openParts(
        {{"slide1", Tree("<sp><nvSpPr><cNvPr id='2'/><nvPr/></nvSpPr><spPr>" + Xfrm(1000, 1000, 8000, 2000) +
                         "</spPr><txBody><bodyPr><prstTxWarp prst='textWave1'/>"
                         "</bodyPr>" +
                         Para("art") + "</txBody></sp>")}});
    ASSERT_EQ(words(), u"art");
    ppt::TypeInto(frameOf(1, 2), 0, 0, u"and more");
    save();
    reopen();
    // The letters that are drawn are not in the text of the frame, so typing at offset 0 does not
    // put the words in front of "art" but behind it.
    EXPECT_THAT(Utf16ToUtf8(words()),
                ::testing::AllOf(::testing::StartsWith("art"), ::testing::EndsWith("and more")));
}

TEST_F(PptxWriter, AListThatFollowsAnotherOneKeepsItsStart) {
    using namespace ppt;
    using namespace ppt::deck;
    constexpr int kArabic = 3, kRoman = 7;
    Bytes runs = U32({10}) + U16({0}) + U32({0}), entries;
    // Five character runs of two, a letter and its paragraph end. The number of the list stands
    // from bit 10 on, so the last two runs carry 1 << 10 = 1024 and choose the second entry below;
    // the first three choose entry 0.
    for (const int list : {0, 0, 0, 1, 1}) runs += U32({2, 0x3C00}) + U16({list << 10});
    for (const auto& [scheme, start] : {std::pair(kArabic, 1), {kRoman, 4}})
        entries += U32({0x3000000}) + U16({1, scheme, start}) + U32({0, 0});
    const Bytes numbering = Container(
        RT_ProgTags,
        Container(RT_ProgBinaryTag, Atom(RT_CString, Wide(kPP9Tag)) +
                                        Atom(RT_BinaryTagDataBlob, Atom(RT_StyleTextProp9Atom, entries))));
    Deck deck;
    deck.slides = {{Shape{10,
                          {0, 0, 5000, 900},
                          kBare,
                          Text(kBodyText, u"a\rb\rc\rd\re", Atom(RT_StyleTextPropAtom, runs)),
                          numbering}}};
    Presentation::open(deck.streams());
    save();
    // 1 is where numbers start by themselves and is not written. Both items of the second list say
    // 4; an item without it would begin another list or continue from the first.
    EXPECT_EQ(valuesIn(savedSlide(1), "buAutoNum", "startAt"), "- - - 4 4 ");
}

TEST_F(PptxWriter, ABinaryFileKeepsTheColourOfLinksAndTheLinesAndGradientsOfShapes) {
    std::string theme = Theme("FF0000");
    theme.insert(theme.find("</clrScheme>"), "<hlink><srgbClr val='123456'/></hlink>");
    const std::string rings =
        "<gradFill><gsLst><gs pos='0'><srgbClr val='FF0000'/></gs><gs pos='100000'><srgbClr "
        "val='0000FF'/></gs>"
        "</gsLst><path path='circle'><fillToRect l='100%' t='100%'/></path></gradFill>";
    // rotWithShape='0' keeps the gradient upright when the shape is turned. The one above does not
    // say so, and the two are compared below through the field turns.
    const std::string upright =
        "<gradFill rotWithShape='0'><gsLst><gs pos='0'><srgbClr val='FF0000'/></gs><gs pos='100000'><srgbClr "
        "val='0000FF'/></gs>"
        "</gsLst><lin ang='0'/></gradFill>";
    const auto shape = [](int id, const std::string& look, const std::string& text) {
        return "<sp><nvSpPr><cNvPr id='" + std::to_string(id) + "'/></nvSpPr><spPr>" +
               Xfrm(1000, 1000 * id, 5000, 900) + look + "</spPr><txBody>" + text + "</txBody></sp>";
    };
    openParts({{"theme1", theme},
               {"slide1",
                Tree(shape(3, "", "<bodyPr><prstTxWarp prst='textWave1'/></bodyPr>" + Para("a") + Para("b")) +
                     shape(4, rings, Para("x")) + shape(5, upright, Para("y")))}});
    send(EventCode::save, SaveEvent{.path = folder / "b.ppt"});
    send(EventCode::close);
    Presenter::open(folder / "b.ppt");
    // The frames stand in the order of the shapes: the curved text, the one with rings and the one
    // with the upright gradient.
    std::vector<const CFrame*> frames;
    for (const CFrame& frame : document().m_Frames) frames.push_back(&frame);
    ASSERT_EQ(frames.size(), 3u);
    // The two paragraphs are one text with a vertical tab between them, as text on a path has no
    // paragraphs.
    EXPECT_EQ(frames[0]->m_pShapeAttr->m_TextPath->text, u"a\vb");
    // The rings had their centre in the corner at the right and the bottom, given as 100 percent
    // for left and top, which is {1, 1} here.
    EXPECT_EQ(frames[1]->m_pShapeAttr->m_Fill.gradientStyle, RingStyleOf({1, 1}));
    EXPECT_TRUE(frames[1]->m_pShapeAttr->m_Fill.turns && !frames[2]->m_pShapeAttr->m_Fill.turns);
    const CPage* master = document().m_Pages.getPage(1)->getMasterPage(&document());
    const auto& reader = static_cast<ppt::PptReader&>(ppt::GetSlideFilter(document())->loader());
    // The colour scheme belongs to the master in the binary file, so this looks it up by the
    // master's id. 123456 is 0x563412 with red in the lowest byte.
    EXPECT_EQ(reader.schemeOf(master->m_Slide.id).colors[ppt::kLinkColor], 0x563412u);

    send(EventCode::save, SaveEvent{.path = folder / "c.pptx"});
    send(EventCode::close);
    Presenter::open(folder / "c.pptx");
    // From PPTX to PPT and back: the last file gets its theme from the scheme of the binary one,
    // and the link colour has to arrive there too.
    EXPECT_EQ(GetSlideSource(document())->linkColorOn(document(), *LoadSlideIntoPage(document(), 1)),
              0x563412u);
}

}  // namespace
}  // namespace kx::pptx
