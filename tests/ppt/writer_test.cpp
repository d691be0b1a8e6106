// Presentations that are saved as binary files, and opened again.
#include "engine/api/exports/editor_queries.h"
#include "engine/office/storage/document_properties.h"
#include "engine/office/storage/property_set.h"
#include "engine/ppt/edit/new_slides.h"
#include "engine/ppt/open_drivers.h"
#include "engine/ppt/write/default_masters.h"
#include "engine/ppt/write/record_builder.h"
#include "engine/viewer/text_document/linked_place.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/drawing/picture_data.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/format/char_format.h"
#include "engine/xwp/format/format_targets.h"
#include "engine/xwp/format/links_bookmarks.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/object/arrange.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/pictures.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/font_table.h"
#include "tests/ppt/presentation.h"
#include "tests/ppt/protected_deck.h"
#include "tests/ppt/slide_edits.h"
#include "tests/ppt/strict_walker.h"
#include "tests/xwp/edited_document.h"

namespace kx::ppt {
namespace {

using namespace deck;
using deck::Bytes;

// Marks records that the tests put into slides and shapes and look for again after a save, to see
// that bytes the engine has no use for are carried over.
constexpr uint16_t kUnknownRecord = 0x2EEE;

// The usual path is to open a deck, edit it through events or commands, save it under a name in
// the folder, reopen it and compare. A deck given to open() lies in the folder as "a.ppt", so
// saving under that name writes over the source, and other names leave it for comparison.
class PptWriter : public Presentation {
protected:
    // Saves through the same event as the application and then reads the result with the strict
    // walker, so a file that the engine's own reader would forgive still fails here. The walked
    // records are returned for comparing bytes. It suits binary files; tests that write other
    // formats send the event themselves.
    WalkedDeck save(const std::string& name) {
        send(EventCode::save, SaveEvent{.path = folder / name});
        WalkedDeck saved = WalkStrictly(folder / name);
        EXPECT_EQ(saved.faults, "") << name;
        return saved;
    }
    // Closes first, so that what is seen afterwards comes from the file and not from memory.
    // Frames and lines fetched before this call must be fetched again, since opening a document
    // empties the engine's heap.
    void reopen(const std::string& name) {
        send(EventCode::close);
        Presenter::open(folder / name);
    }
    // Loads the slide if need be and keeps the order of its frames. The result can hold several
    // footers, or none.
    static std::vector<CFrame*> footersOf(int32_t slide) {
        std::vector<CFrame*> frames = FramesOfPage(document(), *LoadSlideIntoPage(document(), slide));
        std::erase_if(frames, [](const CFrame* frame) {
            return frame->m_nPlaceholderType != static_cast<int32_t>(PlaceholderType::footer);
        });
        return frames;
    }
    // Gives one alignment for each paragraph, taken from the attributes of its first line.
    static std::vector<ParaAlign> alignmentsOf(const CFrame& frame) {
        std::vector<ParaAlign> alignments;
        for (const Paragraph& paragraph : CollectParagraphs(frame.getFirstLine()))
            alignments.push_back(document().m_ParaAttrPool.get(paragraph.firstLine->m_nParaAttr).align);
        return alignments;
    }
    // Builds the record that an untouched slide must still have, byte for byte. Slides count from
    // 1 and their ids from 256, so slide 2 has the id 257.
    static Bytes RecordOf(const Deck& deck, size_t slide) {
        return Page(RT_Slide, deck.slides[slide - 1], 255 + slide);
    }
};

TEST_F(PptWriter, ANewPresentationKeepsItsSlidesTextsAndNotes) {
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.ppt", .slideOption = 2});
    typeAt({7000, 4400}, "Talk");
    send(EventCode::insertSlide, SlideEvent{.layout = 5});
    typeAt({7000, 1300}, "Zwölf");
    // The line break within the note must come back as the same two characters.
    send(EventCode::setSlideNote, SlideNoteEvent{2, u"say\r\nthis"});
    const VxPoint size = document().m_szSlide;
    EXPECT_EQ(save("a.ppt").slides.size(), 2u);

    reopen("a.ppt");
    EXPECT_EQ(titles(), "Talk* Zwölf ");
    EXPECT_EQ(document().m_szSlide, size);
    EXPECT_EQ(VxGetSlideNoteString_Editor(2), u"say\r\nthis");
    EXPECT_EQ(document().m_Pages.getPage(2)->m_Slide.sourceShapes.size(), 3u);
}

TEST_F(PptWriter, AnUnchangedFileIsCopied) {
    open(NumberedDeck(2).streams());
    send(EventCode::save, SaveEvent{.path = folder / "b.ppt"});
    // The whole file is compared, so writing it anew, even with the same contents, would fail if a
    // single byte moved.
    EXPECT_EQ(ReadTestFile(folder / "b.ppt"), ReadTestFile(folder / "a.ppt"));
}

TEST_F(PptWriter, OnlyWhatWasEditedDiffersAlsoAfterSeveralSaves) {
    Deck deck = NumberedDeck(3);
    // The unknown record goes in twice, on the slide itself and within a shape, as the two are
    // carried over on different levels: the first slide is edited, but this shape on it is not.
    const Bytes unknown = Atom(kUnknownRecord, "kept"), box = Shape{.id = 12, .clientData = unknown};
    for (Slide& slide : deck.slides) slide.notes = u"notes", slide.records = unknown, slide.shapes += box;
    open(deck.streams());
    typeAt({12000, 1000}, "st");
    const WalkedDeck first = save("a.ppt");
    ASSERT_EQ(first.slides.size(), 3u);
    EXPECT_NE(first.slides[0].find(box), Bytes::npos);
    // Slide 2 was not touched, so its record has to be the very bytes of the deck, including the
    // unknown record. The same goes for the master below.
    EXPECT_EQ(first.slides[1], RecordOf(deck, 2));
    EXPECT_EQ(first.masters.at(0), Page(RT_MainMaster, deck.master));

    goTo(3);
    typeAt({12000, 1000}, "rd");
    // The second save goes over the first file. Slide 1 now has to equal what the first save wrote
    // and not what was opened, so the writer must go on from its own last result.
    const WalkedDeck second = save("a.ppt");
    EXPECT_EQ(second.slides.at(0), first.slides[0]);
    EXPECT_EQ(second.slides.at(1), first.slides[1]);
    // Notes have a page of their own, so a changed note must leave the slide records as they are.
    send(EventCode::setSlideNote, SlideNoteEvent{2, u"other"});
    EXPECT_EQ(save("a.ppt").slides, second.slides);

    reopen("a.ppt");
    EXPECT_EQ(titles(), "1st* 2 3rd ");
    EXPECT_EQ(VxGetSlideNoteString_Editor(1), u"notes");
    EXPECT_EQ(VxGetSlideNoteString_Editor(2), u"other");
}

TEST_F(PptWriter, AProtectedFileStaysProtectedWithAllThatItTells) {
    // The password is given twice, as narrow text for the event and as UTF-16 for the encryption
    // of the deck. Its letter outside ASCII would show a wrong conversion between the two.
    constexpr char kPassword[] = "S\u00e9same";
    Deck deck = NumberedDeck(2);
    deck.slides[1].notes = u"speak slowly";
    const Streams streams = Protected(deck.streams(), u"S\u00e9same", "Plans");
    streams.writer().commit((folder / "a.ppt").c_str());
    send(EventCode::openWithPassword, OpenWithPasswordEvent{folder / "a.ppt", kPassword});
    typeAt({12000, 1000}, "st");
    insertPicture(document(), LoadPictureFile(KX_TEST_DATA "/image/grey16.png"), {});
    const Bytes picture = ReadTestFile(KX_TEST_DATA "/image/grey16.png");
    std::string title = "1st";
    // The rounds form a chain: each one saves what the round before opened and edited, from binary
    // to binary, on to the XML format and back. A password lost in one step would show in the
    // next.
    for (const std::string name : {"b.ppt", "c.ppt", "d.pptx", "e.ppt"}) {
        send(EventCode::save, SaveEvent{.path = folder / name});
        send(EventCode::close);
        const Bytes file = ReadTestFile(folder / name);
        // None of these may stand in the file as plain bytes: the edited title, the document's
        // title, the notes and a piece from within the picture. They come from different places of
        // the file, which could be left unencrypted one by one.
        for (const Bytes& piece : {Wide(u"1st"), Bytes("Plans"), Wide(u"slowly"), picture.substr(50, 20)})
            EXPECT_EQ(file.find(piece), Bytes::npos) << name;
        // The last password is taken away first, so that the refusal is tested with an empty one
        // and not with what an earlier opening left.
        GetDecryptionContext().setPassword("");
        EXPECT_THROW(OpenPresentation(folder / name, ""), EngineError) << name;

        send(EventCode::openWithPassword, OpenWithPasswordEvent{folder / name, kPassword});
        EXPECT_EQ(titles(), title + "* 2 ") << name;
        EXPECT_EQ(VxGetSlideNoteString_Editor(2), u"speak slowly") << name;
        EXPECT_EQ(document().m_pDocFilter->properties().core["dc:title"], "Plans") << name;
        CFrame* photo = FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).back();
        EXPECT_FALSE(AsPictureFrame(photo)->m_bPictureMissing) << name;
        // Makes the next save one of an edited deck, which has to be encrypted anew and not just
        // copied. The titles grow from "1st" to "1st+", "1st++" and "1st+++".
        typeAt({12000, 1000}, "+");
        title += '+';
    }
}

TEST_F(PptWriter, SlidesAreAddedCopiedMovedAndDeletedWithTheirOutlinesAndNotes) {
    Deck deck = NumberedDeck(4);
    // The text of this title lies in the outline list, and the shape merely refers to entry 0
    // there. Copying or moving the slide must therefore take its outline along, or the title would
    // be lost or belong to another slide.
    deck.slides[1] = {.shapes = Shape{10,
                                      {288, 173, 5472, 893},
                                      kBare,
                                      Atom(RT_OutlineTextRefAtom, U32({0})),
                                      PlaceholderAtom(PlaceholderType::title)},
                      .outline = Text(kTitleText, u"listed"),
                      .notes = u"two"};
    deck.slides[2].notes = u"three";
    open(deck.streams());
    // Deleting leaves 1, listed, 4; duplicating gives 1, listed, listed, 4; the slide typed on
    // becomes "listed!" and moves to the front; the new slide goes behind the fourth. That gives
    // listed!, 1, listed, 4 and an empty one.
    send(EventCode::deleteSlide, SlideEvent{3});
    send(EventCode::duplicateSlide, SlideEvent{2});
    typeAt({12000, 1000}, "!");
    send(EventCode::moveSlideTo, SlideEvent{1});
    send(EventCode::insertSlide, SlideEvent{4, 1});
    send(EventCode::setSlideNote, SlideNoteEvent{2, u"one"});
    EXPECT_EQ(save("b.ppt").slides.size(), 5u);
    // The notes of a deleted slide have to go with it, or its words could still be read in the
    // file.
    EXPECT_EQ(ReadTestFile(folder / "b.ppt").find(Wide(u"three")), Bytes::npos);

    reopen("b.ppt");
    EXPECT_EQ(titles(), "listed!* 1 listed 4 _ ");
    // The copy has the notes of its original, and the note "one" belongs to the slide that was
    // second when it was set.
    for (int32_t slide = 0; const char16_t* notes : {u"two", u"one", u"two", u"", u""})
        EXPECT_EQ(VxGetSlideNoteString_Editor(++slide), notes);
}

// Its master has the footer.
Deck DeckWithFooter() {
    Deck deck = NumberedDeck(1);
    // The shape itself has only a sign that is replaced by the footer's text, while the words "of
    // all" lie in the records of the document. A slide that shows them has put the two together.
    deck.master.shapes = Shape{.id = 6,
                               .text = Text(kOtherText, u"*", Atom(RT_FooterMetaCharAtom, U32({0}))),
                               .clientData = PlaceholderAtom(PlaceholderType::footer)};
    deck.records =
        Container(RT_HeadersFooters,
                  Atom(RT_HeadersFootersAtom, U16({0, 0x20})) + Atom(RT_CString, Wide(u"of all"), 2), 3);
    return deck;
}

TEST_F(PptWriter, ANewSlideShowsTheFootersOfItsMasterUntilTheyAreDeleted) {
    open(DeckWithFooter().streams());
    send(EventCode::insertSlide, SlideEvent{1, 1});
    send(EventCode::insertSlide, SlideEvent{2, 1});
    ASSERT_EQ(footersOf(3).size(), 1u);
    // Slides 2 and 3 are both new, and the footer goes from the third alone. The second slide
    // shows that the first one's fate is not shared.
    deleteSelectedFrames(Select(*footersOf(3)[0]));
    for (const std::string name : {"b.ppt", "c.ppt"}) {
        save(name);
        reopen(name);
        ASSERT_EQ(footersOf(2).size(), 1u);
        std::u16string text;
        footersOf(2)[0]->getFirstLine()->getText(0, 0, 6, text);
        EXPECT_EQ(text, u"of all");
        EXPECT_TRUE(footersOf(3).empty());
        // Changes the slide, so that the second round writes it again from the reopened file. A
        // deleted footer that came back, or one that was doubled, would show then.
        MoveBy(*footersOf(2)[0], {100, 0});
    }
}

TEST_F(PptWriter, AFooterOfTheMasterStaysBesideItsCopy) {
    open(DeckWithFooter().streams());
    ASSERT_TRUE(copySelection(Select(*footersOf(1).at(0))));
    ASSERT_TRUE(PasteClipboard(document()));
    // Both frames are footers by their placeholder type. The pasted one must not be taken for a
    // replacement of the master's, which would then vanish on opening.
    ASSERT_EQ(footersOf(1).size(), 2u);
    save("b.ppt");
    reopen("b.ppt");
    EXPECT_EQ(footersOf(1).size(), 2u);
}

TEST_F(PptWriter, AFooterOfTheMasterStaysInFrontOfWhatIsPutBehindIt) {
    open(DeckWithFooter().streams());
    const auto framesOfSlide = [] { return FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)); };
    // Frames are listed from back to front. The master's footer starts at the back with the
    // slide's title in front of it, and sending the title to the back swaps them.
    ASSERT_EQ(framesOfSlide()[0], footersOf(1)[0]);
    sendToBack(Select(*framesOfSlide()[1]));
    ASSERT_EQ(framesOfSlide()[1], footersOf(1)[0]);
    save("b.ppt");
    reopen("b.ppt");
    // The footer comes from the master and would by default lie behind the slide's own shapes, so
    // its new place has to be kept in the saved slide.
    EXPECT_EQ(framesOfSlide()[1], footersOf(1)[0]);
}

TEST_F(PptWriter, ANewSlideHasItsTextsWhereItsMasterHasThem) {
    constexpr VxRect kTitleBox{576, 288, 5184, 864}, kBodyBox{1152, 1440, 5184, 3744};
    const Bytes title = Shape{6, kTitleBox, kBare, Text(kTitleText, u"t"),
                              PlaceholderAtom(PlaceholderType::masterTitle)},
                body = Shape{7, kBodyBox, kBare, Text(kBodyText, u"b"),
                             PlaceholderAtom(PlaceholderType::masterBody)};
    // The second round has a master without a body. The slide must still get its three frames, but
    // there is no place to compare the two bodies with.
    for (const bool hasBody : {true, false}) {
        Deck deck = NumberedDeck(1);
        deck.master.shapes = title + (hasBody ? body : "");
        open(deck.streams());
        send(EventCode::insertSlide, SlideEvent{1, static_cast<int32_t>(NewLayout::twoBodies)});
        std::vector<VxRect> boxes;
        for (const CFrame* frame : FramesOfPage(document(), *LoadSlideIntoPage(document(), 2))) {
            const VxRect& box = frame->m_rcFrame;
            // A master unit is 1/576 inch, or 2.5 twips. The frames are converted back, so that
            // they can be compared with the numbers of the deck.
            boxes.emplace_back(TwipsToMasterUnits(box.left), TwipsToMasterUnits(box.top),
                               TwipsToMasterUnits(box.right), TwipsToMasterUnits(box.bottom));
        }
        ASSERT_EQ(boxes.size(), 3u);
        EXPECT_EQ(boxes[0], kTitleBox);
        if (!hasBody) continue;
        // The two bodies share the master's box side by side: the first begins at its top left,
        // the second ends at its bottom, and there is a gap between them. The right edge may be
        // one unit off, as halving the width has to round.
        EXPECT_EQ(VxRect(boxes[1].left, boxes[1].top, kBodyBox.right, boxes[2].bottom), kBodyBox);
        EXPECT_NEAR(boxes[2].right, kBodyBox.right, 1);
        EXPECT_LT(boxes[1].right, boxes[2].left);
    }
}

TEST_F(PptWriter, AMovedShapeKeepsWhatTheEngineDoesNotRead) {
    const Bytes unknown = Atom(kUnknownRecord, "kept");
    Deck deck;
    deck.slides = {{Shape{.id = 10, .box = {575, 575, 2300, 2300}, .clientData = unknown}}};
    open(deck.streams());
    // A first tap selects the shape, so that the touch that follows drags it.
    tap({3000, 3000});
    touch(TouchEvent::Kind::down, {3000, 3000});
    for (const int32_t x : {4000, 6000}) touch(TouchEvent::Kind::move, {x, 3000});
    touch(TouchEvent::Kind::up, {6000, 3000});
    const VxRect moved = frameOf(1, 10).m_rcFrame;
    // The box begins at 575 units, about 1438 twips, and the finger travels 3000, which leads to
    // about 4438. The check leaves room for a drag that follows the finger less exactly.
    EXPECT_GT(moved.left, 4000);
    EXPECT_NE(save("b.ppt").slides.at(0).find(unknown), Bytes::npos);

    reopen("b.ppt");
    // Places are saved in units of 2.5 twips, so up to 2 twips may be lost in rounding.
    EXPECT_NEAR(frameOf(1, 10).m_rcFrame.left, moved.left, 2);
    EXPECT_NEAR(frameOf(1, 10).m_rcFrame.bottom, moved.bottom, 2);
}

// Shape 10 has the text "text", which is centred as a whole.
Deck DeckWithCentredBlock() {
    // One value says both that the text stands in the middle and that it is centred as a block.
    // The paragraph has no alignment of its own here, so the centring must come from the anchor.
    constexpr uint32_t kMiddleCentred = 4;
    Deck deck;
    deck.slides = {{Shape{.id = 10,
                          .box = {575, 575, 2300, 2300},
                          .properties = {{Property::anchorText, kMiddleCentred}},
                          .text = Text(kOtherText, u"text")}}};
    return deck;
}

TEST_F(PptWriter, TextThatIsCentredAsABlockStaysSoAtAnotherSide) {
    open(DeckWithCentredBlock().streams());
    // The change concerns the side alone, but the property holds the centring too, so writing a
    // plain "bottom" without more would lose it.
    setFrameVerticalAlignment(Select(frameOf(1, 10)), TextAnchor::bottom);
    save("b.ppt");
    reopen("b.ppt");
    EXPECT_EQ(frameOf(1, 10).m_nTextAnchor, TextAnchor::bottom);
    const CLine& line = *frameOf(1, 10).getFirstLine();
    // The engine shows the centring of a block as the alignment of its paragraphs.
    EXPECT_EQ(document().m_ParaAttrPool.get(line.m_nParaAttr).align, ParaAlign::center);
}

TEST_F(PptWriter, TextThatWasCentredAsABlockTakesAnotherAlignment) {
    open(DeckWithCentredBlock().streams());
    TypeInto(frameOf(1, 10), 0, 4, u"\nmore");
    // Concerns the paragraph that was just typed. The anchor can no longer speak for both
    // paragraphs, so they have to come back with alignments of their own while the text stays in
    // the middle.
    setAlignment(document(), ParaAlign::right);
    save("b.ppt");
    reopen("b.ppt");
    EXPECT_EQ(frameOf(1, 10).m_nTextAnchor, TextAnchor::middle);
    EXPECT_EQ(alignmentsOf(frameOf(1, 10)), (std::vector{ParaAlign::center, ParaAlign::right}));
}

TEST_F(PptWriter, OnlyTextThatIsNarrowerThanItsShapeIsCentredAsABlock) {
    const auto boxWith = [](uint32_t id, std::u16string_view text) -> Bytes {
        constexpr uint32_t kTopCentred = 3;
        return Shape{
            id, {575, 575, 2300, 2300}, {{Property::anchorText, kTopCentred}}, Text(kOtherText, text)};
    };
    Deck deck;
    deck.slides = {{boxWith(10, u"two\rlines") + boxWith(11, u"more words than fit into one line of it")}};
    open(deck.streams());
    // Both lines of shape 10 are short, so the block is narrower than the shape and has room to be
    // centred. The text of shape 11 wraps and fills the width, which leaves its lines at the left.
    EXPECT_EQ(alignmentsOf(frameOf(1, 10)), (std::vector{ParaAlign::center, ParaAlign::center}));
    EXPECT_EQ(alignmentsOf(frameOf(1, 11)), std::vector{ParaAlign::left});
}

TEST_F(PptWriter, AnEmptyPicturePlaceholderStaysWhereItWasMoved) {
    Deck deck;
    deck.slides = {{Shape{
        .id = 10, .box = {575, 575, 2300, 2300}, .clientData = PlaceholderAtom(PlaceholderType::picture)}}};
    open(deck.streams());
    // 1440 twips are 576 master units without a remainder, so the place can be compared exactly.
    // The frame has no picture yet, and its move must be written nonetheless.
    MoveBy(frameOf(1, 10), {1440, 0});
    const VxRect moved = frameOf(1, 10).m_rcFrame;
    save("b.ppt");
    reopen("b.ppt");
    EXPECT_EQ(frameOf(1, 10).m_rcFrame, moved);
}

TEST_F(PptWriter, EditedTextKeepsItsInheritedFormatsFieldsLanguagesAndActions) {
    constexpr int kSchemeColor = 0x05000000, kFrench = 0x040C;
    const Bytes nextSlide =
        Container(RT_InteractiveInfo, Atom(RT_InteractiveInfoAtom, U32({0, 0, 0x0103, 0})));
    // "on * go": a date, and a word in a colour of the scheme that leads to the next slide.
    const auto records = [&](int more, const Bytes& first) {
        // Builds the records behind the text for a given number of letters added before the date,
        // with "first" as the character runs before the linked word. The counts include the
        // closing paragraph mark: 7 letters give 8, made of runs of 5 and 3. The date stands at 3
        // and the link spans 5 to 7.
        return Atom(RT_StyleTextPropAtom,
                    U32({8 + more}) + U16({0}) + U32({0}) + first + U32({3, 1 << 18, kSchemeColor})) +
               Atom(RT_DateTimeMetaCharAtom, U32({3 + more, 3})) +
               Atom(RT_TextSpecialInfoAtom, U32({8 + more, 2}) + U16({kFrench})) + nextSlide +
               Atom(RT_TextInteractiveInfoAtom, U32({5 + more, 7 + more}));
    };
    Deck deck;
    deck.slides = {
        {Shape{10, {0, 0, 5000, 900}, kBare, Text(kOtherText, u"on * go", records(0, U32({5, 0})))}}};
    open(deck.streams());
    TypeInto(frameOf(1, 10), 0, 2, u"ce");
    SelectText(frameOf(1, 10), 0, 0, 1);
    applyCharFormat(document(), {{.effects = kBold}, kMaskBold});
    // Two letters more move everything behind them: 10 in all, the date at 5, the link from 7 to
    // 9. The bold letter splits the first run into 1 and 6, and 1 + 6 + 3 is 10 again. Comparing
    // bytes also shows that formats the text inherits were not written out as its own.
    const Bytes expected = Text(kOtherText, u"once * go", records(2, U32({1, 1}) + U16({1}) + U32({6, 0})));
    EXPECT_NE(save("b.ppt").slides.at(0).find(expected), Bytes::npos);
}

TEST_F(PptWriter, TextThatWasShrunkToFitKeepsTheSizeThatIsSeenWhenItIsEdited) {
    std::u16string text = u"a";
    for (int i = 0; i < 11; ++i) text += u"\ra";
    Deck deck;
    deck.slides = {{Shape{.id = 10,
                          .box = {288, 1008, 5472, 2500},
                          .text = Text(kBodyText, text),
                          .clientData = PlaceholderAtom(PlaceholderType::body)}}};
    open(deck.streams());
    const auto sizeOfText = [&] {
        const CLine& line = *frameOf(1, 10).getFirstLine();
        return document().getCharAttr(*line.getFirstTextChar()).size;
    };
    // Twelve paragraphs of 640 need at least 7680 twips, and the box is 1492 units or 3730 twips
    // high, so the text is opened at a smaller size.
    const int32_t shown = sizeOfText(), whole = 640;
    EXPECT_LT(shown, whole);
    // Goes round twice, because a size that was saved as shrunk and then shrunk again on opening
    // would get smaller with each save.
    for (const std::string name : {"b.ppt", "c.ppt"}) {
        TypeInto(frameOf(1, 10), 11, 2, u"b");
        EXPECT_EQ(sizeOfText(), shown);
        save(name);
        reopen(name);
        EXPECT_EQ(sizeOfText(), shown);
    }
    // The file has their own.
    SelectText(frameOf(1, 10), 0, 0, 2);
    // A single letter in place of the whole text needs no shrinking. It must have the full 640, so
    // the shrunk size may not have replaced the real one in the file.
    document().m_Caret->select(getWholeText(frameOf(1, 10)));
    insertText(document(), u"b");
    EXPECT_EQ(sizeOfText(), whole);
}

TEST_F(PptWriter, TextThatGrowsBeyondItsPlaceIsAsLargeAndWhereItWasWhenReopened) {
    constexpr uint32_t kMiddle = 1, kGrowsWithText = 0x20002;
    Deck deck;
    deck.slides = {
        {Title(10, u"Plans") + Bytes(Shape{.id = 11,
                                           .box = {500, 1500, 3000, 3000},
                                           .properties = {{Property::anchorText, kMiddle},
                                                          {Property::textBooleans, kGrowsWithText}},
                                           .text = Text(kOtherText, u"one")})}};
    open(deck.streams());
    // The title ends with 4 paragraphs and the other shape with 39. The second one is anchored in
    // the middle and may grow with its text, so its top moves as lines are added.
    for (int line = 2; line < 5; ++line) TypeInto(frameOf(1, 10), 0, 0, u"more\r");
    for (int line = 2; line < 40; ++line) TypeInto(frameOf(1, 11), 0, 0, u"more\r");
    const auto look = [&] {
        std::vector<int32_t> found;
        for (const uint32_t id : {10, 11}) {
            const CFrame& frame = frameOf(1, id);
            const CLine& line = *frame.getFirstLine();
            found.push_back(document().getCharAttr(*line.getFirstTextChar()).size);
            // Takes the baseline on the page rather than the frame's edge, since this is what is
            // seen. Tens of twips are compared, so that rounding to master units hardly counts.
            found.push_back((frame.m_rcFrame.top + line.m_nBaseline) / 10);
        }
        return found;
    };
    const std::vector<int32_t> shown = look();
    save("b.ppt");
    reopen("b.ppt");
    EXPECT_EQ(look(), shown);
}

TEST_F(PptWriter, LinesThatAnEditBreaksStaySoThoughTheMasterBreaksNone) {
    constexpr uint32_t msowrapNone = 2;
    Deck deck;
    // The slide's shape names this one as its master and says nothing of wrapping itself, so it
    // inherits that lines are not broken.
    deck.master.shapes = Shape{.id = 3, .properties = {{Property::WrapText, msowrapNone}}};
    deck.slides = {{Shape{.id = 10,
                          .box = {300, 500, 5400, 1500},
                          .properties = {{Property::hspMaster, 3}},
                          .text = Text(kOtherText, u"one")}}};
    open(deck.streams());
    EXPECT_TRUE(frameOf(1, 10).m_Fit.noWrap);
    // The text grows to 3 + 10 * 11 = 113 letters, which gets too long for one line, and the
    // engine turns wrapping on.
    for (int i = 0; i < 10; ++i) TypeInto(frameOf(1, 10), 0, 3, u" more of it");
    EXPECT_FALSE(frameOf(1, 10).m_Fit.noWrap);
    save("b.ppt");
    reopen("b.ppt");
    // The file has to say so in the shape's own properties. Leaving the property out would bring
    // back the master's value on opening.
    EXPECT_FALSE(frameOf(1, 10).m_Fit.noWrap);
}

TEST_F(PptWriter, PicturesAndThumbnailsOfWhatWasDeletedAreNotInTheFile) {
    // Finds a piece of a picture or text anywhere in the file, whether or not something refers to
    // it.
    const auto holds = [&](const std::string& name, const Bytes& piece) {
        return ReadTestFile(folder / name).find(piece) != Bytes::npos;
    };
    const auto insert = [](const std::string& file) {
        insertPicture(document(), LoadPictureFile(KX_TEST_DATA "/image/" + file), {});
        const Bytes picture = ReadTestFile(KX_TEST_DATA "/image/" + file);
        // Twenty bytes from the middle of the picture file, away from the header that other
        // pictures have too.
        return picture.substr(picture.size() / 2, 20);
    };
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.ppt", .slideOption = 1});
    const Bytes stays = insert("rgb8.png"), goes = insert("grey16.png");
    save("a.ppt");
    reopen("a.ppt");
    ASSERT_TRUE(holds("a.ppt", stays) && holds("a.ppt", goes));
    // The grey picture was inserted last and is therefore the last frame.
    deleteSelectedFrames(Select(*FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).back()));
    save("b.ppt");
    EXPECT_TRUE(holds("b.ppt", stays));
    EXPECT_FALSE(holds("b.ppt", goes));
    // Undo brings the frame back after a save that left its picture out, so the data must still be
    // there for the next save.
    send(EventCode::undo);
    save("c.ppt");
    EXPECT_TRUE(holds("c.ppt", goes));
    send(EventCode::close);

    // The thumbnail and the titles of parts show what the slides looked like before the edit, so
    // they have to go when the presentation changes. The title and the program's name do not
    // depend on the slides and stay.
    constexpr uint32_t kTitle = 2, kThumbnail = 17, kProgram = 18, kTitlesOfParts = 13;
    PropertySetBuilder summary(FMTID_SummaryInformation);
    summary.addText(kTitle, "a title");
    summary.addText(kThumbnail, "picture of the first slide");
    summary.addText(kProgram, "a program");
    ByteWriter bytes;
    PropertySetBuilder::write({summary}, bytes);
    PropertySetBuilder more(FMTID_DocSummaryInformation);
    more.addText(kTitlesOfParts, "title of the first slide");
    ByteWriter moreBytes;
    PropertySetBuilder::write({more}, moreBytes);
    {
        // Opening a document empties the engine's heap.
        CompoundFileWriter file = NumberedDeck(1).streams().writer();
        // The names of property set streams begin with the character 5. The octal escape ends
        // before the letter that follows.
        file.addStream(u"\5SummaryInformation", std::make_shared<CMemStream>(bytes.data()));
        file.addStream(u"\5DocumentSummaryInformation", std::make_shared<CMemStream>(moreBytes.data()));
        file.commit((folder / "d.ppt").c_str());
    }
    Presenter::open(folder / "d.ppt");
    typeAt({12000, 1000}, "st");
    save("e.ppt");
    // Searches the whole file, so a stream that was replaced but whose bytes stayed behind would
    // be found as well.
    EXPECT_FALSE(holds("e.ppt", "picture of") || holds("e.ppt", "title of"));
    const CompoundFile saved(std::string(folder / "e.ppt"));
    const HeapBlock kept = saved.openStream(u"\5SummaryInformation")->readRest();
    const auto set = PropertySet::read(ByteReader(kept.span()), FMTID_SummaryInformation);
    // The property itself must be gone from the set, while the loop below makes sure that the rest
    // of the set can still be read.
    EXPECT_FALSE(set->find(kThumbnail));
    for (const auto& [id, text] : {std::pair(kTitle, u"a title"), {kProgram, u"a program"}}) {
        ByteReader value = set->find(id).value();
        EXPECT_EQ(set->readText(value), text);
    }
}

TEST_F(PptWriter, ANewSlideShowsTheFootersOfItsNeighbours) {
    Deck deck = DeckWithFooter();
    // The slide's own footer text stands beside the document's "of all", so the test can tell from
    // which of the two the new slide took its footer.
    deck.slides[0].records = Container(
        RT_HeadersFooters, Atom(RT_HeadersFootersAtom, U16({0, 0x20})) + Atom(RT_CString, Wide(u"ours"), 2));
    open(deck.streams());
    send(EventCode::insertSlide, SlideEvent{1, 1});
    ASSERT_EQ(footersOf(2).size(), 1u);
    save("b.ppt");
    reopen("b.ppt");
    std::u16string text;
    footersOf(2).at(0)->getFirstLine()->getText(0, 0, 4, text);
    EXPECT_EQ(text, u"ours");
}

TEST_F(PptWriter, NewFillsAndLinesAreNotThoseOfBefore) {
    constexpr uint32_t msofillShadeScale = 7, kHalf = 0x8000, kNoLine = 0x80000;
    Deck deck;
    deck.master.shapes = Shape{.id = 3, .properties = {{Property::fillType, msofillShadeScale}}};
    // The shape has half opacity and no line of its own, and the kind of its fill comes from the
    // master's shape. Both sorts of old values could show through a new look.
    deck.slides = {{Shape{.id = 10,
                          .properties = {{Property::fillOpacity, kHalf},
                                         {Property::lineOpacity, kHalf},
                                         {Property::lineBooleans, kNoLine},
                                         {Property::hspMaster, 3}}}}};
    open(deck.streams());
    const auto looks = [&] { return frameOf(1, 10).getDrawObject(); };
    EXPECT_EQ(looks()->m_Fill.kind, FillKind::gradient);
    EXPECT_FALSE(looks()->m_Stroke.isVisible());
    // Fill and line are replaced as a whole, and what the new ones leave at its default counts
    // too: they are opaque, and the line is visible.
    changeSelectedFrames(Select(frameOf(1, 10)), UndoType::framesChanged, [](CFrame& frame) {
        frame.getDrawObject()->m_Fill = {.kind = FillKind::solid, .color = 0xFF};
        frame.getDrawObject()->m_Stroke = CStrokeAttr();
    });
    save("b.ppt");
    reopen("b.ppt");
    // Writing just the values that are set would keep the old half opacity, and leaving out the
    // kind would bring back the master's gradient. Hence defaults have to be written over what was
    // there.
    EXPECT_EQ(std::pair(looks()->m_Fill.kind, looks()->m_Fill.opacity),
              std::pair(FillKind::solid, uint8_t{255}));
    EXPECT_TRUE(looks()->m_Stroke.isVisible());
    EXPECT_EQ(looks()->m_Stroke.opacity, 255);
}

TEST_F(PptWriter, TextStaysStruckThroughSpacedAndHighlighted) {
    constexpr uint32_t kYellow = 0x00FFFF,
                       kNewer = kMaskStrikeThrough | kMaskLetterSpacing | kMaskBackColor | kMaskShaded;
    const CCharAttr look{.effects = kStrikeThrough,
                         .letterSpacing = 40,
                         .spacingInTwips = true,
                         .backColor = kYellow,
                         .shaded = 1};
    const auto hasLook = [&](int32_t letter) {
        const std::vector<Paragraph> text = CollectParagraphs(frameOf(1, 10).getLineList()->getFirst());
        const CCharAttr& found = document().getCharAttr(text.at(0).getChars(document()).at(letter));
        // Applies the look to a copy of what was found. If that changes nothing, the letter had
        // the whole look already, and formats outside the mask do not matter.
        CCharAttr expected = found;
        CCharFormat{look, kNewer}.applyTo(expected);
        return found == expected;
    };
    Deck deck;
    deck.slides = {{Shape{10, {0, 0, 5000, 900}, kBare, Text(kOtherText, u"one two")}}};
    open(deck.streams());
    SelectText(frameOf(1, 10), 0, 4, 7);
    applyCharFormat(document(), {look, kNewer});
    save("b.ppt");
    reopen("b.ppt");
    // Letter 3 is the space before the selection from 4 to 7, so this shows that the look has not
    // spread.
    EXPECT_FALSE(hasLook(3));
    EXPECT_TRUE(hasLook(4));

    SelectText(frameOf(1, 10), 0, 0, 7);
    // An empty format with the same mask switches the four properties off. The file must say so,
    // or they would come back when it is opened.
    applyCharFormat(document(), {{}, kNewer});
    save("c.ppt");
    reopen("c.ppt");
    EXPECT_FALSE(hasLook(4));
}

TEST_F(PptWriter, StackedLettersStaySoAndSoDoesWhatAGradientLetsThrough) {
    constexpr uint8_t kStacked = 6;
    // The middle stop has an opacity of 51 out of 255, a fifth, while its neighbours keep the
    // default. One opacity for the whole fill could not express this.
    const ColorStops stops{{0, 0x0000FF}, {0.5, 0x00FF00, 51}, {1, 0xFF0000}};
    Deck deck;
    deck.slides = {{Shape{10, {0, 0, 5000, 900}, kBare, Text(kOtherText, u"text")}}};
    open(deck.streams());
    CFrame& frame = frameOf(1, 10);
    frame.m_nTextDirection = kStacked;
    frame.m_bVerticalText = true;
    frame.m_pShapeAttr->m_nTextRotation = 30;
    frame.getDrawObject()->m_Fill = {.kind = FillKind::gradient,
                                     .gradientStyle = 0,
                                     .color = stops.front().color,
                                     .backColor = stops.back().color,
                                     .stops = stops};
    // The fields were set directly, without a command that marks the change. Without these two
    // marks the shape would pass for unedited, and an unchanged file is copied as it is.
    frame.setEdited(kShapeEdited);
    SetDocModified(document());
    save("b.ppt");
    reopen("b.ppt");
    EXPECT_EQ(frameOf(1, 10).m_nTextDirection, kStacked);
    EXPECT_EQ(frameOf(1, 10).m_pShapeAttr->m_nTextRotation, 30);
    EXPECT_EQ(frameOf(1, 10).getDrawObject()->m_Fill.stops, stops);
}

TEST_F(PptWriter, WhatIsTypedAtTheEndAndItsNewBulletLookAsBefore) {
    const auto size = [](int letters, int points) { return U32({letters, 0x20000}) + U16({points}); };
    // The four letters have 40 points, and the paragraph mark behind them has 12. Text typed at
    // the end must not take the smaller size by mistake when it is saved, nor must the new bullet.
    const Bytes runs = U32({5}) + U16({0}) + U32({0}) + size(4, 40) + size(1, 12);
    Deck deck;
    deck.slides = {{Shape{.id = 10,
                          .box = {575, 575, 5175, 2300},
                          .text = Text(kBodyText, u"item", Atom(RT_StyleTextPropAtom, runs))}}};
    open(deck.streams());
    TypeInto(frameOf(1, 10), 0, 6, u"\nmore");
    EXPECT_TRUE(setBullets(document(), 2));
    const auto looks = [&] {
        std::vector<std::pair<int, std::string>> all;
        for (const Paragraph& paragraph : CollectParagraphs(frameOf(1, 10).getFirstLine())) {
            for (const CTextChar& cell : paragraph.getChars(document())) {
                const CCharAttr& look = document().getCharAttr(cell);
                // Compares the names of the fonts, as their numbers in the table may differ once
                // the file is opened again.
                all.emplace_back(look.size,
                                 Utf16ToUtf8(document().m_FontTable->getFont(look.fontIdLatin)->faceName));
            }
        }
        return all;
    };
    const auto before = looks();
    save("b.ppt");
    reopen("b.ppt");
    EXPECT_EQ(looks(), before);
}

TEST_F(PptWriter, ShapesThatHaveNoIdsInTheFileAreToldApart) {
    // The shapes get no id here, so one cannot be found again in the file by its number.
    const auto boxAt = [](int32_t left) -> Bytes { return Shape{.box = {left, 575, left + 575, 1150}}; };
    Deck deck;
    deck.slides = {{boxAt(575) + boxAt(1725) + boxAt(2875)}};
    open(deck.streams());
    const auto frames = [] { return FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)); };
    // Moves the last and deletes the first, so that the middle one shows whether an edit went to
    // the wrong shape. If the shapes were mixed up, it would be gone or moved.
    MoveBy(*frames().at(2), {1440, 0});
    deleteSelectedFrames(Select(*frames().at(0)));
    save("b.ppt");
    reopen("b.ppt");
    ASSERT_EQ(frames().size(), 2u);
    EXPECT_EQ(frames()[0]->m_rcFrame.left, MasterUnitsToTwips(1725));
    // 2875 units are 7187.5 twips, so rounding on the way allows for a small difference.
    EXPECT_NEAR(frames()[1]->m_rcFrame.left, MasterUnitsToTwips(2875) + 1440, 2);
}

TEST_F(PptWriter, LinksWithinAShowLeadToTheSameSlidesInTheOtherFormat) {
    // Builds a linked shape: "action" chooses between following the hyperlink "target" and a jump
    // within the show, which "jump" then names.
    const auto linked = [](uint32_t id, int action, int jump, uint32_t target = 7) -> Bytes {
        const Bytes link = U32({0, target}) + Little({action, 0, jump, 0}, 1) + U32({7});
        return Shape{.id = id,
                     .text = Text(kOtherText, u"go"),
                     .clientData = Container(RT_InteractiveInfo, Atom(RT_InteractiveInfoAtom, link))};
    };
    Deck deck = NumberedDeck(3);
    deck.slides[0].shapes += linked(20, 4, 0) + linked(21, 3, 1) + linked(22, 4, 0, 8);
    const auto place = [](uint32_t id, std::u16string_view location) {
        return Container(RT_ExternalHyperlink,
                         Atom(RT_ExternalHyperlinkAtom, U32({id})) + Atom(RT_CString, Wide(location), 3));
    };
    // The first link names its slide by the id 258, which is the third slide, followed by its
    // number and title. The second has a name in place of a slide.
    deck.records = Container(RT_ExternalObjectList, place(7, u"258,3,3") + place(8, u"summary"));
    open(deck.streams());
    // The third slide becomes the second, while its id stays 258. Links must follow the slide and
    // not the number.
    send(EventCode::deleteSlide, SlideEvent{2});
    // People are told today's number, and give it.
    std::set<std::u16string> told;
    for (const auto& field : *document().m_FieldList)
        told.insert(TargetWithin(document(), dynamic_cast<const CHyperlink&>(*field)));
    EXPECT_EQ(told, (std::set<std::u16string>{u"#show=2", u"#show=nextslide", u"#summary"}));
    // Inside the document the slide goes by the number 3 that it had when the file was opened, so
    // what is shown and typed as 2 has to be translated.
    EXPECT_EQ(StoredTarget(document(), u"#show=2"), u"#show=3");
    EXPECT_EQ(FindLinkedPlace(context(), u"#show=2")->page, 2);
    EXPECT_EQ(FindLinkedPlace(context(), u"#show=firstslide")->page, 1);
    // Two slides are left, so today's number 3 leads nowhere, although 3 is still how the second
    // one is stored.
    EXPECT_FALSE(FindLinkedPlace(context(), u"#show=3"));
    // A save writes today's numbers, and after reopening the stored ones agree with them. The
    // second round starts from the XML file, so the links pass through both formats.
    for (const std::string name : {"b.pptx", "c.ppt"}) {
        send(EventCode::save, SaveEvent{.path = folder / name});
        reopen(name);
        // Slides are read when they are needed, so the one with the links is loaded before they
        // are looked up.
        LoadSlideIntoPage(document(), 1);
        std::set<std::string> links;
        for (const auto& field : *document().m_FieldList)
            links.insert(Utf16ToUtf8(dynamic_cast<const CHyperlink&>(*field).m_strTarget));
        EXPECT_EQ(links, (std::set<std::string>{"#show=2", "#show=nextslide", "#summary"})) << name;
    }
}

TEST_F(PptWriter, WhatOnlyDeletedSlidesAndShapesReferToIsNotInTheFile) {
    constexpr uint16_t RT_ExternalOleObjectStg = 0x1011;
    constexpr uint32_t kStorage = 50;
    const auto link = [](uint32_t id, std::u16string_view address) {
        return Container(RT_ExternalHyperlink,
                         Atom(RT_ExternalHyperlinkAtom, U32({id})) + Atom(RT_CString, Wide(address), 1));
    };
    const auto object = [](uint32_t id, uint32_t storage) {
        return Container(RT_ExternalOleEmbed, Atom(RT_ExternalOleObjectAtom, U32({1, 0, id, 0, storage, 0})));
    };
    const auto sound = [](std::u16string_view id) {
        return Container(
            RT_Sound, Atom(RT_CString, Wide(u"sound" + std::u16string(id))) + Atom(RT_CString, Wide(id), 2));
    };
    // A shape with a link, a click's sound and an embedded object.
    const auto shape = [](uint32_t id, uint32_t target, uint32_t own) -> Bytes {
        const Bytes action = U32({own, target}) + Little({4, 0, 0, 0}, 1) + U32({8});
        return Shape{.id = id,
                     .text = Text(kOtherText, u"go"),
                     .clientData = Atom(RT_ExternalObjectRefAtom, U32({own})) +
                                   Container(RT_InteractiveInfo, Atom(RT_InteractiveInfoAtom, action))};
    };
    Deck deck = NumberedDeck(3);
    // Slide n refers to link 10 + n, sound n and object n, whose storage is record 50 + n. None of
    // these are shared, so deleting one slide frees exactly its three.
    for (uint32_t slide = 0; slide < 3; ++slide)
        deck.slides[slide].shapes += shape(20, slide + 11, slide + 1);
    deck.records = Container(RT_ExternalObjectList, link(11, u"http://a/") + link(12, u"http://b/") +
                                                        link(13, u"http://c/") + object(1, kStorage + 1) +
                                                        object(2, kStorage + 2) + object(3, kStorage + 3)) +
                   Container(RT_SoundCollection, sound(u"1") + sound(u"2") + sound(u"3"));
    Streams streams = deck.streams();
    // The storages are records of their own, reached through the object list. An object that is
    // taken out of the list must take its storage along.
    streams.append({{kStorage + 1, Atom(RT_ExternalOleObjectStg, "workbook1")},
                    {kStorage + 2, Atom(RT_ExternalOleObjectStg, "workbook2")},
                    {kStorage + 3, Atom(RT_ExternalOleObjectStg, "workbook3")}});
    open(streams);
    // Writes three places for each number: L for the link's address, O for the object's storage
    // and S for the sound, or "-" for what the file does not hold. "LOS---LOS" means that the
    // second set is gone.
    const auto kept = [&](const std::string& name) {
        const Bytes file = ReadTestFile(folder / name);
        std::string found;
        for (const char number : {'1', '2', '3'}) {
            const std::u16string address = u"http://" + std::u16string(1, u'a' + number - '1');
            found += file.find(Wide(address)) != Bytes::npos ? 'L' : '-';
            found += file.find(Bytes("workbook") + number) != Bytes::npos ? 'O' : '-';
            found += file.find(Wide(u"sound" + std::u16string(1, number))) != Bytes::npos ? 'S' : '-';
        }
        return found;
    };
    send(EventCode::deleteSlide, SlideEvent{2});
    save("b.ppt");
    EXPECT_EQ(kept("b.ppt"), "LOS---LOS");
    deleteSelectedFrames(Select(frameOf(1, 20)));
    save("c.ppt");
    // The shape on slide 1 was the last to use the first set, so that set goes too, though its
    // slide stays.
    EXPECT_EQ(kept("c.ppt"), "------LOS");
    // Takes back the deletion of the shape but not that of the slide. The first set must be
    // written again after a save that left it out.
    send(EventCode::undo);
    save("d.ppt");
    EXPECT_EQ(kept("d.ppt"), "LOS---LOS");
}

TEST_F(PptWriter, LinksThatOnlyTheSummaryHasLeadThereWithoutIt) {
    // The link in the document has a name but no address. The address is in the list of the
    // summary, so it is lost if that list is dropped or no longer matches.
    const auto named = [](uint32_t id) {
        return Container(RT_ExternalHyperlink,
                         Atom(RT_ExternalHyperlinkAtom, U32({id})) + Atom(RT_CString, Wide(u"name")));
    };
    const auto linked = [](uint32_t target) -> Bytes {
        const Bytes link = U32({0, target}) + Little({4, 0, 0, 0}, 1) + U32({8});
        return Shape{.id = 20,
                     .text = Text(kOtherText, u"go"),
                     .clientData = Container(RT_InteractiveInfo, Atom(RT_InteractiveInfoAtom, link))};
    };
    Deck deck = NumberedDeck(2);
    deck.slides[0].shapes += linked(7);
    deck.slides[1].shapes += linked(8);
    deck.records = Container(RT_ExternalObjectList, named(7) + named(8));
    {
        // Opening a document empties the engine's heap.
        CompoundFileWriter file = deck.streams().writer();
        // The length of 10 counts the nine characters of the address and the zero that ends it.
        file.addStream(u"\5DocumentSummaryInformation",
                       StreamOf(SummaryWithLinks({{u"http://a/\0", 10}, {u"http://b/\0", 10}})));
        file.commit((folder / "a.ppt").c_str());
    }
    Presenter::open(folder / "a.ppt");
    send(EventCode::deleteSlide, SlideEvent{1});
    save("b.ppt");
    EXPECT_EQ(ReadTestFile(folder / "b.ppt").find(Wide(u"http://a/")), Bytes::npos);
    reopen("b.ppt");
    const CField* link = document().m_FieldList->findFrameHyperlink(frameOf(1, 20).getId());
    // The remaining link was the second in the summary's list and is now the first of the
    // document. It must still have its own address and not the one that stood first.
    EXPECT_EQ(dynamic_cast<const CHyperlink&>(*link).m_strTarget.view(), u"http://b/");
}

TEST_F(PptWriter, ALinkKeepsItsOwnColour) {
    constexpr uint32_t kRed = 0x0000FF;
    open(NumberedDeck(1).streams());
    SelectText(frameOf(1, 10), 0, 0, 1);
    ASSERT_TRUE(insertHyperlink(document(), RefString(u"https://example.org/"), RefString(u"1")));
    const auto colorOfLink = [&] {
        const CLine& line = *frameOf(1, 10).getFirstLine();
        return document().getCharAttr(*line.getFirstTextChar()).textColor;
    };
    save("b.ppt");
    reopen("b.ppt");
    // Makes sure that a link is not red by itself, or the checks below would prove nothing.
    EXPECT_NE(colorOfLink(), kRed);
    document().m_Caret->select(getWholeText(frameOf(1, 10)));
    // The colour is set on the linked text after the link was made and must win over the colour
    // that links have.
    setTextColour(document(), kRed, false);
    for (const std::string name : {"c.ppt", "d.ppt"}) {
        save(name);
        reopen(name);
        EXPECT_EQ(colorOfLink(), kRed) << name;
        // Edits the slide between the saves, so that the second file is written from text that was
        // read with its own colour.
        typeAt({12000, 1000}, "+");
    }
}

TEST_F(PptWriter, ANewBulletReplacesThePictureOfTheOldOne) {
    // The picture of the bullet is described in an extension of the shape, apart from its ordinary
    // text styles. A writer that changes the styles alone would leave it in force.
    const Bytes picture = Atom(RT_StyleTextProp9Atom, U32({0x800000}) + U16({0}) + U32({0, 0}));
    Deck deck;
    deck.slides = {
        {Shape{.id = 10,
               .text = Text(kBodyText, u"item"),
               .clientData = Container(
                   RT_ProgTags, Container(RT_ProgBinaryTag, Atom(RT_CString, Wide(kPP9Tag)) +
                                                                Atom(RT_BinaryTagDataBlob, picture)))}}};
    open(deck.streams());
    TypeInto(frameOf(1, 10), 0, 3, u"-");
    // Typing a letter does not touch the bullet, so the extension stays as it was.
    EXPECT_NE(save("b.ppt").slides.at(0).find(picture), Bytes::npos);
    SelectText(frameOf(1, 10), 0, 3, 3);
    EXPECT_TRUE(setBullets(document(), 2));
    // With the new bullet the old record has to go, since it would put the picture back in its
    // place.
    EXPECT_EQ(save("c.ppt").slides.at(0).find(picture), Bytes::npos);
}

TEST_F(PptWriter, ADeletedShapeLosesItsAnimations) {
    constexpr uint16_t kNode = 0xF144, kBehavior = 0xF12A, kVisualShape = 0x2AFB;
    // Wraps the shape's number three containers deep, so the writer has to search for it there and
    // then remove the outermost one, the whole effect.
    const auto effect = [&](int shape) {
        return Container(
            kNode, Container(kNode, Container(kBehavior, Atom(kVisualShape, U32({0, 1, shape, 0, 0})))));
    };
    const auto tags = [&](const Bytes& effects) {
        return Container(RT_ProgTags, Container(RT_ProgBinaryTag,
                                                Atom(RT_CString, Wide(kPP10Tag)) +
                                                    Atom(RT_BinaryTagDataBlob, Container(kNode, effects))));
    };
    Deck deck;
    deck.slides = {{Bytes(Shape{.id = 10}) + Bytes(Shape{.id = 11}), tags(effect(10) + effect(11))}};
    open(deck.streams());
    deleteSelectedFrames(Select(frameOf(1, 10)));
    // Looks for the complete tags with the second effect alone. This also checks the lengths in
    // the headers of the containers around it, which shrink when the first effect goes.
    EXPECT_NE(save("b.ppt").slides.at(0).find(tags(effect(11))), Bytes::npos);
}

TEST_F(PptWriter, NewTextBoxesAndTablesHaveTheTextColourOfADarkTheme) {
    constexpr uint32_t kWhite = 0xFFFFFF;
    Deck deck = NumberedDeck(1);
    // The scheme has white as its second colour, the one for text, on black. Objects that took a
    // fixed black would not be seen.
    deck.master.records = Scheme(0, kWhite);
    open(deck.streams());
    const auto colorIn = [](const CFrame& frame) {
        return document().getCharAttr(*frame.getFirstLine()->m_Chars.begin()).textColor;
    };
    EXPECT_EQ(colorIn(*insertObject(document(), {.kind = ObjectKind::textBox})), kWhite);
    send(EventCode::insertTable, InsertTableEvent{2, 2});
    const CTable& table = *FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).back()->getTable();
    EXPECT_EQ(colorIn(*table.getCellFrames().at(3)), kWhite);
    // The borders of the table must follow the theme as its text does.
    EXPECT_EQ(table.getCells().at(3)->m_Borders.left.color, kWhite);
    send(EventCode::insertTable, InsertTableEvent{.rows = 2, .columns = 2, .style = 3});
    const CTable& banded = *FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).back()->getTable();
    EXPECT_EQ(colorIn(*banded.getCellFrames().at(3)), 0u);  // in a light cell
}

TEST_F(PptWriter, ATableInPastedTextBecomesAnObjectOfTheSlide) {
    EditedDocument source("before |after");
    AddTable(source, 2, 2);
    selectFlow(source.caret());
    const auto clip = copyToClip(source);
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.ppt", .slideOption = 2});
    typeAt({7000, 4400}, "Talk ");
    const auto frames = [] { return FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)); };
    // Counts the frames before pasting, since the layout brings some of its own.
    const size_t before = frames().size();
    ASSERT_TRUE(pasteClip(document(), *clip));
    ASSERT_EQ(frames().size(), before + 1);
    EXPECT_TRUE(frames().back()->getTable());
    // The text around the table runs on in the frame that has the caret, as if the table had not
    // stood between. The table becomes a frame of its own beside it.
    EXPECT_TRUE(document().m_Caret->getLine()->getFrame()->getPlainText().starts_with(u"Talk before after"));
}

TEST_F(PptWriter, ATableKeepsTheShapesOfItsCellsWhenItGrows) {
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.ppt", .slideOption = 1});
    send(EventCode::insertTable, InsertTableEvent{2, 2});
    save("a.ppt");
    reopen("a.ppt");
    const auto cells = [] {
        return FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).at(0)->getTable()->getCellFrames();
    };
    // The table is reopened first, so its cells have the ids of shapes in the file.
    const uint32_t last = cells().at(3)->m_nShapeId;
    TypeInto(*cells()[0], 0, 0, u"cell");
    insertRowsOrColumns(document(), InsertSide::below);
    save("b.ppt");
    reopen("b.ppt");
    ASSERT_EQ(cells().size(), 6u);
    EXPECT_EQ(cells()[0]->getPlainText().substr(0, 4), u"cell");
    // The new row comes below the first and takes the places 2 and 3, so the old last cell moves
    // from 3 to 5. It must keep its shape; going by position would give it that of another cell.
    EXPECT_EQ(cells()[5]->m_nShapeId, last);
}

TEST_F(PptWriter, AThickBorderIsSeenAboveAMergedCellThatHasAThinOne) {
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.ppt", .slideOption = 1});
    send(EventCode::insertTable, InsertTableEvent{2, 1});
    ASSERT_TRUE(splitCells(document(), 1, 2));
    const auto cells = [] {
        return FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).at(0)->getTable()->getCells();
    };
    constexpr CBorderLine kThin{.dashStyle = 1, .compoundKind = 1, .width = 20},
        kThick{.dashStyle = 1, .compoundKind = 1, .width = 60};
    // The split leaves two cells in the first row above one cell that is as wide as both.
    ASSERT_EQ(cells().size(), 3u);
    // The lower cell has one top border for its whole width, thin, while the right one of the
    // cells above has a thick bottom border on the same edge. Writing the lower cell's border last
    // for the full width would hide the thick part.
    cells()[0]->m_Borders.bottom = cells()[2]->m_Borders.top = kThin;
    cells()[1]->m_Borders.bottom = kThick;
    save("a.ppt");
    reopen("a.ppt");
    EXPECT_EQ(cells()[0]->m_Borders.bottom.width, kThin.width);
    EXPECT_EQ(cells()[1]->m_Borders.bottom.width, kThick.width);
}

TEST_F(PptWriter, TheSettingsOfASlideAreCarriedIntoItsSource) {
    open(NumberedDeck(1).streams());
    CPage& page = *LoadSlideIntoPage(document(), 1);
    // Sets the fields directly, so the page must be marked as changed by hand, and the document
    // further down. Otherwise the save would not take up the settings.
    page.m_Slide.isHidden = page.m_bChanged = true;
    page.m_Size = {16228, 10819};
    SetDocModified(document());
    save("b.ppt");
    reopen("b.ppt");
    EXPECT_TRUE(LoadSlideIntoPage(document(), 1)->m_Slide.isHidden);
    EXPECT_EQ(document().m_szSlide, VxPoint(16228, 10819));
}

TEST_F(PptWriter, TheStylesOfANewMasterHaveTheSizesThatOtherProgramsWrite) {
    const auto styles = Capture([](CStream& out) { WriteMasterTextStyles(out), WriteOtherTextStyle(out); });
    std::vector<size_t> sizes;
    for (const art::Record& style : RecordsOf(ByteReader(styles), RT_TextMasterStyleAtom))
        sizes.push_back(style.body.size());
    // Holds the length of each style record in the order of writing. A level or a property more or
    // less changes a number here, even where the engine itself would read the styles just as well.
    EXPECT_EQ(sizes, (std::vector<size_t>{62, 124, 110, 82, 12, 62, 62, 110}));
}

TEST_F(PptWriter, ThousandsOfSlidesAreSavedWithoutBeingRead) {
    // A run in the directory of records counts its entries in 12 bits, 4095 at most, so this many
    // slides need a second run.
    constexpr size_t kMoreThanOneRun = 4200;
    open(NumberedDeck(kMoreThanOneRun).streams());
    typeAt({12000, 1000}, "st");
    EXPECT_EQ(save("b.ppt").slides.size(), kMoreThanOneRun);
    // One slide was edited. The others must be copied as bytes, because reading thousands of them
    // would make saving slow.
    EXPECT_LT(readSlides(), 100);
}

TEST_F(PptWriter, WhatIsDrawnOnASlideWithoutADrawingIsSaved) {
    Streams streams = NumberedDeck(2).streams();
    // Puts a newer record in place of slide 1 that has its settings but no container for shapes.
    // The writer has no drawing to add the table to and must make one.
    streams.append(
        {{Deck::PersistIdOf(1), Container(RT_Slide, Atom(RT_SlideAtom, U32({16, 0, 0, kMasterId, 0, 7})))}});
    open(streams);
    send(EventCode::insertTable, InsertTableEvent{1, 1});
    save("b.ppt");
    reopen("b.ppt");
    EXPECT_EQ(FramesOfPage(document(), *LoadSlideIntoPage(document(), 1)).size(), 1u);
}

TEST_F(PptWriter, AnEditThatNamesItselfAsTheOneBeforeIsMended) {
    constexpr size_t kLastEditAt = 16;
    Streams streams = NumberedDeck(2).streams();
    streams.append({{Deck::PersistIdOf(2), Page(RT_Slide, {Title(10, u"newer")})}});
    // The field that should lead to the edit before now leads to its own record, so following it
    // would go round without end.
    streams.document.replace(streams.currentEdit + kLastEditAt, 4, U32({streams.currentEdit}));
    open(streams);
    typeAt({12000, 1000}, "st");
    save("b.ppt");
    reopen("b.ppt");
    // Slide 2 comes from the newer edit, but slide 1 stands only in the older one. Both titles
    // show that the older edit was found in spite of the bad link, and that the saved file has a
    // sound chain.
    EXPECT_EQ(titles(), "1st* newer ");
}

// Other programs show only the first slide if the settings come too late.
TEST_F(PptWriter, TheSlidesStayBehindTheSettingsWhereverTheNotesAre) {
    Deck deck = NumberedDeck(2);
    // Puts an empty list of notes before the settings. A writer that goes by the first list it
    // meets could place the slides there, ahead of the settings.
    deck.records = Container(RT_SlideListWithText, "", 2) + Container(RT_List, "");
    open(deck.streams());
    typeAt({12000, 1000}, "st");
    EXPECT_EQ(save("b.ppt").slides.size(), 2u);
}

TEST_F(PptWriter, NewSlidesAreNotTakenForNotesPagesThatAreMissing) {
    Deck deck = NumberedDeck(2);
    deck.slides[1].notes = u"missing";
    Streams streams = deck.streams();
    // The eight bytes of the record's header and the four of its reference are enough to find the
    // entry of the notes page.
    const Bytes listed =
        Atom(RT_SlidePersistAtom, U32({Deck::PersistIdOf(2) + 1}) + Bytes(16, 0)).substr(0, 12);
    const size_t at = streams.document.find(listed);
    ASSERT_NE(at, Bytes::npos);
    // The reference now names the number after the last one in use, which has no record. New
    // slides need fresh numbers, and one that took this number would be read as the notes of slide
    // 2.
    streams.document.replace(at + 8, 4, U32({Deck::PersistIdOf(2) + 2}));
    open(streams);
    // Adds two slides, so that more than the first free number is used.
    send(EventCode::insertSlide, SlideEvent{2, 1});
    send(EventCode::insertSlide, SlideEvent{3, 1});
    EXPECT_EQ(save("b.ppt").slides.size(), 4u);
}

TEST_F(PptWriter, ADamagedRecordDoesNotTakeInTheNextSlide) {
    Deck deck = NumberedDeck(1);
    // The header claims 1,048,576 bytes, but three follow. Copied as it stands, the record would
    // swallow the entry of the slide that is inserted behind it.
    deck.slides[0].outline = U16({0, RT_TextBytesAtom}) + U32({1 << 20}) + "cut";
    open(deck.streams());
    send(EventCode::insertSlide, SlideEvent{1, 1});
    const std::string own = ReadTestFile(folder / "a.ppt");
    // Saving over the source is refused and leaves it byte for byte, while the save under another
    // name below goes through with both slides.
    send(EventCode::save, SaveEvent{.path = folder / "a.ppt"});
    EXPECT_EQ(ReadTestFile(folder / "a.ppt"), own) << "it may have slides behind the damage";
    EXPECT_EQ(save("b.ppt").slides.size(), 2u);
}

TEST_F(PptWriter, ASaveThatFailsLeavesThePresentationAsItWas) {
    open(NumberedDeck(2).streams());
    typeAt({12000, 1000}, "st");
    // The folder in this path does not exist, so the file cannot be written.
    send(EventCode::save, SaveEvent{.path = folder / "nowhere/b.ppt"});
    // The mark has to stay, as the edit is not in a file yet. Without it the next save would take
    // the presentation for unchanged and lose the typed letters.
    EXPECT_TRUE(document().m_bModified);
    save("b.ppt");
    reopen("b.ppt");
    EXPECT_EQ(titles(), "1st* 2 ");
}

}  // namespace
}  // namespace kx::ppt
