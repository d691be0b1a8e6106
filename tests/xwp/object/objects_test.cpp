/*
 * Checks objects in a document: how they are shaped, placed, selected, dragged, undone, copied and
 * drawn with the pen. Two kinds of test need no document and call geometry or shadow functions
 * directly; the others run on a small document with three paragraphs. Frames are put at exact
 * places and remembered by id, so a test can find them again after undo and redo. Fingers are
 * given as points of the first page and turned into view points before they reach the engine. Many
 * tests pass a command to one helper, which compares dumps of the model before it, after it, after
 * undo and after redo.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>

#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/drawing/picture_data.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/caret_keys.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/selection_geometry.h"
#include "engine/xwp/edit/text_pointer.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/frame/text_direction.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/slide_info.h"
#include "engine/xwp/object/arrange.h"
#include "engine/xwp/object/frame_codes.h"
#include "engine/xwp/object/frame_drag.h"
#include "engine/xwp/object/frame_shaping.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/new_object_place.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/object/pictures.h"
#include "engine/xwp/page/page_commands.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"
#include "tests/xwp/edited_document.h"

namespace kx {
namespace {

TEST(FrameShaping, ResizingKeepsTheFixedSideAndMirrorsBeyondIt) {
    const VxRect rect{1000, 1000, 2000, 1500};
    // The handle opposite the one that is held stays fixed. The finger gives a size measured from
    // there, and the size gives the new rect.
    auto dragged = [&](int32_t degrees, FrameHandle handle, VxPoint finger) {
        const FrameHandle fixed = OppositeHandle(handle);
        return rotatedResizeRect(rect, degrees, fixed, sizeFromDragPoint(rect, degrees, fixed, finger));
    };
    EXPECT_EQ(dragged(0, FrameHandle::left, {800, 0}), VxRect(800, 1000, 2000, 1500));
    // The finger is 300 beyond the fixed right side. The rect keeps the sign, with left greater
    // than right, which stands for the mirrored object; the y of the finger does not matter to a
    // side handle.
    EXPECT_EQ(dragged(0, FrameHandle::left, {2300, 0}), VxRect(2300, 1000, 2000, 1500));
    EXPECT_EQ(dragged(0, FrameHandle::topLeft, {500, 700}), VxRect(500, 700, 2000, 1500));
    // Its right side points down, and its left side stays at y = 750.
    EXPECT_EQ(dragged(90, FrameHandle::right, {0, 1950}), VxRect(900, 1100, 2100, 1600));
}

TEST(FrameShaping, TheGridTakesTheNearerLineThatIsOnThePage) {
    // The lines are 113 apart: 113, 226, 339. From 170 it is 57 to the first and 56 to the second.
    auto snapped = [](int32_t left) { return snapToGrid({left, 0, left + 100, 50}, 113, {440, 1000}).left; };
    EXPECT_EQ(snapped(150), 113);
    EXPECT_EQ(snapped(170), 226);
    EXPECT_EQ(snapped(330), 339);
    // At 339 a width of 105 would end at 444, beyond the page's 440, so the line before is taken.
    // With a width of 100 it ended at 439 and fitted.
    EXPECT_EQ(snapToGrid({330, 0, 435, 50}, 113, {440, 1000}).left, 226);
}

TEST(FrameCodes, TheShadowOfAFileFallsWhereItIsSeen) {
    constexpr int32_t kLength = 25400;
    // Only the signs of the offset decide: left, right, up and down are 1 to 4, and the corners
    // are 5 to 8.
    const std::pair<VxPoint, int32_t> cases[] = {{{-1, 0}, 1}, {{1, 0}, 2},  {{0, -1}, 3}, {{0, 1}, 4},
                                                 {{1, 1}, 5},  {{-1, 1}, 6}, {{1, -1}, 7}, {{-1, -1}, 8}};
    for (const auto& [direction, code] : cases) {
        CDrawAttr look;
        CShapeAttr& shadow = look.getShapeAttr();
        shadow.shadowType = 0;
        shadow.shadowOffset = {direction.x * kLength, direction.y * kLength};
        // The direction is read only after the offset has been worked out from the properties that
        // were just set.
        shadow.offsetFromProperties();
        EXPECT_EQ(getShadowDirection(look), code);
    }
}

// The document and the steps that the tests share. `ids` lists the frames in the order in which
// they were added, and at() and select() take indexes into that list, not into the document's list
// of frames.
class Objects : public testing::Test {
protected:
    CFrame& add(VxRect rect, int32_t code = 201) {
        CFrame& frame = *insertObject(document, {.preset = *PresetOfShapeCode(code)});
        frame.moveTo(rect);
        // The frame was moved directly, so its offsets from the anchor have to be brought up to
        // date by hand.
        updateAnchorOffsets(frame);
        ids.push_back(frame.getId());
        return frame;
    }
    // Like one on a page without text.
    CFrame& addWithoutAnchor(int32_t page) {
        CFrame& frame = add({200, 200, 900, 700});
        detachAnchor(document, frame);
        // With no anchor to say where it belongs, the frame is given its page directly.
        frame.setPage(document, document.m_Pages.getPage(page), kAllParts);
        return frame;
    }
    // Looks the frame up by its id each time, so a test need not keep a pointer across undo and
    // redo. The frame must exist.
    CFrame& at(size_t index) { return *document.findFrameById(ids[index]); }
    // Ends the editing of text first and then adds the frames in the order given, which some tests
    // vary on purpose.
    void select(std::initializer_list<size_t> indexes) {
        finishEdit(document);
        for (size_t index : indexes) document.m_ObjectSelection.append(&at(index));
    }
    // Points are on the first page. A test that needs another page converts its points itself.
    VxPoint inView(VxPoint point) {
        return document.m_CmdEngine->docToScreenPoint(document.m_Pages.getPage(1), point);
    }
    void drag(VxPoint from, VxPoint to) {
        ASSERT_TRUE(beginFrameDrag(document, from));
        const std::string before = ModelDump(document);
        dragFrameStep(document, to);
        // While the finger moves, the model must stay as it is; only the end of the drag may
        // change it.
        EXPECT_EQ(ModelDump(document), before);
        ASSERT_TRUE(endFrameDrag(document, to));
    }
    // The flags in the order of the frames. They are compared beside the dump, to see that undo
    // also brings back which frames count as unedited.
    std::vector<uint8_t> edits() {
        std::vector<uint8_t> flags;
        for (const CFrame& frame : document.m_Frames) flags.push_back(frame.m_nEditFlags);
        return flags;
    }
    // One step of the history takes it back, and does it again. What is as in its file is saved as there.
    void expectOneStep(const std::function<bool()>& command) {
        const std::string before = ModelDump(document);
        const std::vector<uint8_t> editsBefore = edits();
        ASSERT_TRUE(command());
        const std::string after = ModelDump(document);
        // Without this a command that reports success and does nothing would pass all that
        // follows.
        EXPECT_NE(after, before);
        ASSERT_TRUE(undo(document));
        EXPECT_EQ(ModelDump(document), before);
        EXPECT_EQ(edits(), editsBefore);
        ASSERT_TRUE(redo(document));
        EXPECT_EQ(ModelDump(document), after);
    }

    EditedDocument document{"one\ntwo\nthree|"};
    std::vector<int32_t> ids;
};

TEST_F(Objects, EveryShapeOfThePaletteIsReportedByItsCode) {
    for (int32_t code = 201; code < 700; ++code) {
        if (!PresetOfShapeCode(code)) continue;
        EXPECT_EQ(getShapeCode(add({0, 0, 900, code == 209 ? 600 : 900}, code)), code);
    }
    // The loop skips codes without a preset, so this number is what shows that none has been lost
    // from the palette.
    EXPECT_EQ(ids.size(), 79u);
}

TEST_F(Objects, NewOnesHaveLargeLettersOfAnyScript) {
    const std::pair<ObjectKind, int32_t> cases[] = {{ObjectKind::preset, 320}, {ObjectKind::textBox, 480}};
    for (const auto& [kind, size] : cases) {
        const CFrame* frame = insertObject(document, {.kind = kind});
        // The look is read from the first cell of the text, which a new object has before anything
        // is typed.
        const CCharAttr& letters = document.getCharAttr(*frame->getFirstLine()->m_Chars.getAt(0));
        EXPECT_EQ(letters.size, size);
        EXPECT_EQ(letters.size2, size);
    }
}

TEST_F(Objects, TextInNewOnesIsSeenOnAPageOfAnyColour) {
    constexpr uint32_t kWhite = 0xFFFFFF, kBlack = 0;
    // A page without a colour of its own, here -1, and a light one get black letters, a dark one
    // white.
    const std::pair<int32_t, uint32_t> cases[] = {{-1, kBlack}, {0xEEFFFF, kBlack}, {0x302010, kWhite}};
    for (const auto& [page, letters] : cases) {
        document.m_nBackgroundColor = page;
        for (const ObjectKind kind : {ObjectKind::preset, ObjectKind::textBox}) {
            const CFrame* frame = insertObject(document, {.kind = kind});
            EXPECT_EQ(document.getCharAttr(*frame->getFirstLine()->getFirstChar()).textColor, letters);
        }
    }
}

TEST_F(Objects, ANewTextBoxIsAsWideAsItsTextUpToThePagesEdgeOrAsTheUserMakesIt) {
    const CFrame& box = *insertObject(document, {.kind = ObjectKind::textBox});
    ids.push_back(box.getId());
    ASSERT_TRUE(insertText(document, u"ab"));
    const int32_t narrow = box.getWidth();
    ASSERT_TRUE(insertText(document, u"cd ef"));
    EXPECT_GT(box.getWidth(), narrow);
    for (int i = 0; i < 3; ++i) ASSERT_TRUE(insertText(document, u" words"));
    EXPECT_LE(box.m_rcFrame.right, box.m_pPage->m_Size.width);
    // The words no longer fit beside each other, so the box has more than two lines of 480 each.
    EXPECT_GT(box.getHeight(), 2 * 480);

    select({0});
    // Once the user has set a width, typing must neither widen nor narrow the box.
    ASSERT_TRUE(setSelectedFrameSize(document, 2500, -1));
    editTextAt(document, {at(0).getFirstLine(), 0});
    ASSERT_TRUE(insertText(document, u"x"));
    EXPECT_EQ(at(0).getWidth(), 2500);
}

TEST_F(Objects, ANewTextBoxEndsWithItsPageAndKeepsItsWidth) {
    const CPageSize page = document.m_Pages.getPage(1)->m_Size;
    // The wanted width is nine pages. The box keeps its left side near the finger, give or take
    // the rounding to pixels, and is cut at the page's right edge.
    const CFrame& box = *insertObject(
        document, {.kind = ObjectKind::textBox, .point = inView({50, 500}), .size = {9 * page.width, 500}});
    ids.push_back(box.getId());
    EXPECT_NEAR(box.m_rcFrame.left, 50, 15);
    EXPECT_EQ(box.m_rcFrame.right, page.width);
    const VxPoint empty(box.getWidth(), box.getHeight());
    for (int i = 0; i < 4; ++i) ASSERT_TRUE(insertText(document, u" words"));
    // This width counts as chosen, so the words make the box higher and not narrower.
    EXPECT_EQ(box.getWidth(), empty.x);
    EXPECT_GT(box.getHeight(), empty.y);

    select({0});
    ASSERT_TRUE(setSelectedFrameSize(document, 2500, -1));
    editTextAt(document, {at(0).getFirstLine(), 0});
    ASSERT_TRUE(insertText(document, u"x"));
    EXPECT_EQ(at(0).getWidth(), 2500);
}

TEST_F(Objects, MarksTakeNoRoomInATextBox) {
    insertObject(document, {.kind = ObjectKind::textBox});
    ASSERT_TRUE(insertText(document, u"ab"));
    // Only their kind tells these marks from forty real paragraph ends. Measured by code alone
    // they would count as forty more lines.
    CTextCharArray marks;
    for (int i = 0; i < 40; ++i)  // whose id is the code of a paragraph's end
        marks.add(CTextChar::make(kParagraphMark, 0, CharKind::bookmark, kBookmarkStart));
    EXPECT_TRUE(insertAtCaret(document, TextFragment(std::move(marks)), UndoType::rangeInserted));
}

TEST_F(Objects, NewOnesHideNoneThatIsThere) {
    const NewObject kinds[] = {{.kind = ObjectKind::textBox},
                               {.preset = *PresetOfShapeCode(201), .size = {900, 600}}};
    for (const NewObject& kind : kinds) {
        std::vector<VxRect> places;
        for (int i = 0; i < 2; ++i) {
            const CFrame& frame = *insertObject(document, kind);
            if (kind.kind == ObjectKind::textBox) document.type(u"word");
            for (const VxRect& other : places) EXPECT_FALSE(other.intersects(frame.m_rcFrame));
            places.push_back(frame.m_rcFrame);
        }
        // A place that keepOnPage leaves unchanged was on the page already.
        for (const VxRect& place : places) EXPECT_EQ(keepOnPage(place, *document.m_Pages.getPage(1)), place);
        undo(document, true);  // the page has no room for all of them
    }
}

TEST_F(Objects, APictureKeepsItsProportionsWhereAnotherOneWas) {
    CFrame* photo = insertPicture(document, LoadPictureFile(KX_TEST_DATA "/image/color.jpg"), {});
    ASSERT_TRUE(photo);
    const double proportion = 1.0 * photo->getWidth() / photo->getHeight();
    const VxPoint centre = photo->m_rcFrame.center();
    // Puts the photo out of proportion, 900 by 2700, so the new picture cannot simply take over
    // the rect. It has to fit inside it with its own proportions.
    photo->setRect(VxRect({}, {900, 2700}).offsetByPoint(centre));
    const VxRect before = photo->m_rcFrame;
    photo = replacePicture(document, *photo, LoadPictureFile(KX_TEST_DATA "/image/color.jpg"));
    ASSERT_TRUE(photo);
    EXPECT_NEAR(1.0 * photo->getWidth() / photo->getHeight(), proportion, 0.02);
    EXPECT_TRUE(before.contains(photo->m_rcFrame));
}

TEST_F(Objects, ATurnedTextBoxOfASlideStaysWhereItsTextBegins) {
    document.m_bSlides = true;
    CFrame& box = *insertObject(document, {.kind = ObjectKind::textBox, .size = {3000, 1500}});
    detachAnchor(document, box);
    document.type(u"text");
    selectFrame(document, box);
    ASSERT_TRUE(rotateFrame(document, 90));
    // The corner where the text begins, as it is seen after the turn. If a rect grew by 200 at its
    // bottom alone, its centre would move by 100, and this corner would shift by 100 both across
    // and down.
    const auto start = [&] { return RotatePoint(90, box.m_rcFrame.center(), box.m_rcFrame.topLeft()); };
    const VxPoint before = start();
    const int32_t height = box.getHeight();
    editTextAt(document, {box.getFirstLine(), 0});
    document.type(u"a\nb\nc\nd\n");
    finishEdit(document);
    // Makes sure that the box did grow, as otherwise the two checks below would say nothing.
    ASSERT_NE(box.getHeight(), height);
    EXPECT_NEAR(start().x, before.x, 3);
    EXPECT_NEAR(start().y, before.y, 3);
}

// Other programs and the endless page know frames only by their place in the text.
TEST_F(Objects, ATextBoxKeepsItsCentreHoweverOftenItGetsASize) {
    const int32_t id = insertObject(document, {.kind = ObjectKind::textBox, .size = {3000, 1500}})->getId();
    document.type(u"text");
    selectFrame(document, *document.findFrameById(id));
    const auto centre = [&] { return document.findFrameById(id)->m_rcFrame.center(); };
    const VxPoint before = centre();
    // The first time changes the height, the others ask for what is there already. A small shift
    // at each of them would add up beyond the tolerance.
    for (int times = 0; times < 3; ++times) setSelectedFrameSize(document, 3000, 3000);
    EXPECT_NEAR(centre().x, before.x, 2);
    EXPECT_NEAR(centre().y, before.y, 2);
}

TEST_F(Objects, NewOnesHangInTextOfTheirPage) {
    std::u16string words;
    // One paragraph of 4500 characters that fills more than one page, so page 2 lies wholly inside
    // it. The next paragraph begins on the last page.
    for (int i = 0; i < 900; ++i) words += u"word ";
    document.type(words + u"\nnext paragraph");
    const int32_t last = document.m_Pages.getCount();
    ASSERT_GT(last, 2);
    for (const int32_t page : {2, last}) {
        document.m_CmdEngine->gotoPage(page);
        const VxPoint point =
            document.m_CmdEngine->docToScreenPoint(document.m_Pages.getPage(page), {600, 600});
        const CFrame& frame = *insertObject(document, {.kind = ObjectKind::rectangle, .point = point});
        ASSERT_TRUE(frame.m_pAnchorLine);
        EXPECT_EQ(frame.m_pPage->m_nPageNumber, page);
        EXPECT_EQ(frame.m_pAnchorLine->getPage(), frame.m_pPage);
        // On page 2 there is no start of a paragraph to hang in, so a line in the middle of one
        // must do.
        EXPECT_EQ(frame.m_pAnchorLine->m_bParaStart, page == last) << "where one begins, it is that";
    }
}

TEST_F(Objects, NewOnesGoWithTheTextBesideThem) {
    // Asks for the last line again at each call, because the edits below change which line it is
    // or where it stands.
    const auto last = [&]() -> const CLine& { return *getFlowAt(document.at(0)).end.line; };
    // A point 10 below the top of the last line, measured on the page: a line's own top counts
    // from its frame.
    const VxPoint beside(600, last().getFrame()->m_rcFrame.top + last().getTop() + 10);
    const int32_t id =
        insertObject(document, {.kind = ObjectKind::ellipse, .point = inView(beside)})->getId();
    const auto distance = [&] { return document.findFrameById(id)->m_rcFrame.top - last().getTop(); };
    const int32_t before = distance(), top = last().getTop();
    document.place(0);
    document.type(u"new\nlines\n");
    ASSERT_GT(last().getTop(), top);
    EXPECT_EQ(distance(), before);
    CLine* own = document.findFrameById(id)->m_pAnchorLine;
    // What is invisible at the start of the line is then before the caret. The words move down a
    // line, and an anchor that stayed in front of them would hold the object back.
    editTextAt(document, skipInvisible({own, 0}, Side::after));
    ASSERT_TRUE(insertText(document, u"more\n"));
    EXPECT_EQ(distance(), before) << "with the words that it stood beside";
    undo(document, true);
    // The undo with true went on past the last edit, as the insertion of the object is gone too.
    EXPECT_FALSE(document.findFrameById(id));
}

TEST_F(Objects, ATextBoxAtTheEdgeMovesBackForItsWords) {
    const CPageSize page = document.m_Pages.getPage(1)->m_Size;
    for (const bool isNote : {false, true}) {
        document.m_nTypeCode = isNote ? DocumentType::note : DocumentType::docx;
        // The finger is 20 from the right and from the bottom edge, so nearly all the room must
        // come from moving left and up.
        const CFrame& box = *insertObject(
            document, {.kind = ObjectKind::textBox, .point = inView({page.width - 20, page.height - 20})});
        const VxRect empty = box.m_rcFrame;
        ASSERT_TRUE(insertText(document, u"some words\nand more\nof them"));
        // The three lines come from the two breaks in the text. A box that stayed where it was
        // would have had to break the words.
        EXPECT_EQ(box.getLineList()->getCount(), 3) << "none is broken";
        EXPECT_LE(box.m_rcFrame.right, page.width);
        EXPECT_LE(box.m_rcFrame.bottom, page.height);
        undo(document);
        EXPECT_EQ(box.m_rcFrame, empty);
    }
}

TEST_F(Objects, UndoPutsATextBoxBackWhereItWasBeforeItsTextRanOtherwise) {
    document.m_bSlides = true;
    const CPageSize& page = document.m_Pages.getPage(1)->m_Size;
    // The plus turns each lambda into a plain function pointer. Without it the two would have
    // different types and could not share one list.
    for (const auto& change : {+[](CWpDocument& in) { return setFrameTextDirection(in, kTopToBottom); },
                               +[](CWpDocument& in) { return setAlignment(in, ParaAlign::right); }}) {
        const CFrame& box = *insertObject(
            document, {.kind = ObjectKind::textBox, .point = inView({page.width * 2 / 3, 300})});
        ASSERT_TRUE(insertText(document, u"some words that are broken at the edge of the slide"));
        const VxRect before = box.m_rcFrame;
        ASSERT_TRUE(change(document));
        EXPECT_NE(box.m_rcFrame, before);
        EXPECT_LE(box.m_rcFrame.right, page.width);
        // The second round starts from what redo has made, so redo must also leave undo with the
        // right place.
        for (int times = 0; times < 2; ++times) {
            ASSERT_TRUE(undo(document));
            EXPECT_EQ(box.m_rcFrame, before);
            ASSERT_TRUE(redo(document));
        }
    }
}

TEST_F(Objects, LinesBrokenAtTheSlidesEdgeStaySoWhenAParagraphFollows) {
    document.m_bSlides = true;
    document.m_Pages.getPage(1)->m_Size.width = 14400;
    // Four places, which leave 6265 to 5995 beside the box. The words meet the edge at slightly
    // different points each time.
    for (int32_t x = 8135; x <= 8405; x += 90) {
        const CFrame& box = *insertObject(document, {.kind = ObjectKind::textBox, .point = inView({x, 300})});
        // Typed letter by letter, because the box is fitted anew at each key and not just once for
        // the whole text.
        for (char16_t letter :
             std::u16string(u"more than a few words, which are broken at the edge of it\nsecond"))
            ASSERT_TRUE(typeChar(document, letter));
        // A box that has begun to break its lines must not go back to one that never does when the
        // second paragraph comes.
        EXPECT_FALSE(box.m_Fit.noWrap) << x;
    }
}

TEST_F(Objects, ATableInATextBoxMovesBackWithIt) {
    const CPageSize page = document.m_Pages.getPage(1)->m_Size;
    const CFrame& box =
        *insertObject(document, {.kind = ObjectKind::textBox, .point = inView({200, page.height - 700})});
    ASSERT_TRUE(insertText(document, u"Costs"));
    ASSERT_TRUE(insertTable(document, 1, 2, 0));
    const CFrame& table = *box.getHeldFrames(document).front();
    ASSERT_TRUE(table.getTable());
    // How far the table is below the top of its box. The box is near the bottom of the page, so
    // more lines push it up, and the table has to move by the same amount.
    const auto depth = [&] { return table.m_rcFrame.top - box.m_rcFrame.top; };
    const int32_t before = depth(), top = box.m_rcFrame.top;
    document.type(u"a\nb\nc");
    ASSERT_LT(box.m_rcFrame.top, top);
    EXPECT_EQ(depth(), before);
}

TEST_F(Objects, ACellHidesWhatLiesBelowItsTableFromTheFinger) {
    document.m_bSlides = true;
    CPage& page = *document.m_Pages.getPage(1);
    const VxRect place{500, 300, 2500, 900};
    const CFrame& below = add(place);
    // Shows that the shape can be reached there before the table covers it.
    ASSERT_EQ(objectFrameAtScreenPoint(document, inView(place.center())), &below);
    const CFrame& table = insertFrame(document, page, createTableFrame(document, &page, place, 1, 2));
    // The cell takes the finger for its text, so the shape beneath must not be reported either.
    EXPECT_EQ(objectFrameAtScreenPoint(document, inView(table.m_rcFrame.center())), nullptr);
}

TEST_F(Objects, EachCommandIsOneStepOfTheHistory) {
    add({200, 200, 900, 700});
    add({600, 500, 1400, 1200});
    add({2000, 100, 2400, 900});
    // The frames now count as unedited, so the helper can see that undo takes back the flags that
    // a command has set.
    for (CFrame& frame : document.m_Frames) frame.m_nEditFlags = 0;
    CPage& page = *document.m_Pages.getPage(1);
    // All commands run on one document, each on what the last one left. Moving in the line needs
    // the wrap set just before it, and those after grouping work on the selection that it leaves.
    const std::function<bool()> commands[] = {
        [&] {
            // select returns nothing, so the comma passes on only the result of the command.
            return select({0, 1}), moveSelectedFrames(document, page, {150, 90});
        },
        [&] { return select({1}), setSelectedFrameSize(document, -1, 300); },
        [&] { return select({2}), rotateFrame(document, 350); },
        [&] { return select({0}), bringToFront(document); },
        [&] { return select({0}), sendBackward(document); },
        [&] {
            return select({2, 0, 1}), alignSelection(document, ObjectAlignment::top);
        },
        [&] { return select({1}), setFrameWrapMode(document, TextWrap::inLine); },
        [&] { return select({1}), moveInlineFrame(document, document.at(6)); },
        [&] { return select({1}), setFrameWrapMode(document, TextWrap::square); },
        [&] {
            return select({0, 1}), groupSelection(document);
        },
        [&] { return rotateFrame(document, 90); },
        [&] { return setSelectedFrameSize(document, 500, 500); },
        [&] { return copySelection(document) && PasteClipboard(document); },
        [&] { return ungroupSelection(document); },
        [&] { return deleteCommand(document); },
    };
    for (const auto& command : commands) {
        // Names the failing command by its place in the list.
        SCOPED_TRACE(&command - commands);
        // The helper's assertions leave only the helper. This ends the test too, as the later
        // commands build on the earlier ones.
        ASSERT_NO_FATAL_FAILURE(expectOneStep(command));
    }
}

TEST_F(Objects, AFingerSelectsMovesResizesAndTurns) {
    add({300, 1500, 1800, 3000});
    finishEdit(document);
    EXPECT_FALSE(tapObjects(document, inView({3000, 2000})));
    ASSERT_TRUE(tapObjects(document, inView({1000, 2200})));
    // The second tap is for its text.
    EXPECT_FALSE(tapObjects(document, inView({1000, 2200})));

    // The finger goes 1050 to the left, but the frame is only 300 from the edge. It stops at 0 and
    // keeps its width of 1500.
    drag(inView({1050, 2250}), inView({0, 2250}));
    EXPECT_EQ(at(0).m_rcFrame, VxRect(0, 1500, 1500, 3000));
    // This starts in the middle of the right side, so only that side follows. The finger's way up
    // does not change the top.
    drag(inView({1500, 2250}), inView({2100, 100}));
    EXPECT_NEAR(at(0).m_rcFrame.right, 2100, 15);
    EXPECT_EQ(at(0).m_rcFrame.top, 1500);

    const VxPoint centre = inView(at(0).m_rcFrame.center());
    // The handle for turning is 55 pixels above the top side. The finger ends 100 to the right of
    // the centre and 3 below it, nearly 92 degrees, which must come out as 90.
    drag({centre.x, inView({0, 1500}).y - 55}, {centre.x + 100, centre.y + 3});
    EXPECT_EQ(at(0).getRotation(), 90);
}

TEST_F(Objects, OneThatIsStretchedTakesTheOthersNoFurtherThanThePage) {
    const VxRect flat(1000, 1750, 1400, 1750);
    // This one has no width and the next no height, so no factor can be taken from such a side.
    add({1000, 1500, 1000, 2000}).m_nType = FrameType::polygon;
    add(flat).m_nType = FrameType::polygon;
    select({0, 1});
    drag(inView({1000, 2000}), inView({1300, 2300}));
    // The lower end moves by 300, from a height of 500 to 800, while the width of the other one
    // stays 400.
    EXPECT_NEAR(at(0).getHeight(), 800, 15);
    EXPECT_EQ(at(1).getWidth(), 400);

    const VxRect wide(300, 1000, 2300, 1500);
    add({300, 2200, 1300, 3200});
    add(wide);
    select({2, 3});
    // The frame that is held grows from 1000 to 2300. The same factor would make `wide` 4600
    // across, so it is left as it was.
    drag(inView({1300, 2700}), inView({2600, 2700}));
    EXPECT_EQ(at(3).m_rcFrame, wide);
}

TEST_F(Objects, ATapRaisesACoveredPictureOfANoteWithWhatLiesOnIt) {
    document.m_nTypeCode = DocumentType::note;
    for (const VxRect& rect : {VxRect(300, 1500, 1800, 3000), {1000, 2000, 2500, 3500}})
        add(rect).m_bPictureFrame = true;
    // This lies on the first picture only: it ends at 1900, and the second picture begins at 2000.
    add({1100, 1600, 1400, 1900});
    const auto tap = [&](VxPoint point) {
        finishEdit(document);
        SetDocModified(document, false);
        ASSERT_TRUE(tapObjects(document, inView(point)));
    };
    // The second picture is already on top, so tapping it changes nothing that would have to be
    // saved.
    tap({2300, 3300});
    EXPECT_FALSE(document.m_bModified);
    tap({500, 1700});
    EXPECT_TRUE(document.m_bModified);
    EXPECT_EQ(document.m_Frames.getLast(), &at(2));
    // The first picture has passed the second one, and the small frame has gone with it and is
    // still directly above it.
    EXPECT_EQ(at(2).getPrevInList(), &at(0));
}

TEST_F(Objects, AMirroredOneTurnsWithTheFinger) {
    add({300, 1500, 1800, 3000}).flipHorizontal();
    select({0});
    const VxPoint centre = inView(at(0).m_rcFrame.center());
    drag({centre.x, inView({0, 1500}).y - 55}, {centre.x + 100, centre.y + 3});
    // What is seen and what is stored differ by the mirroring: 360 - 90 = 270.
    EXPECT_EQ(getSeenAngle(at(0)), 90);
    // It is rotated before it is mirrored.
    EXPECT_EQ(at(0).getRotation(), 270);
}

TEST_F(Objects, AGroupIsStretchedAlongItsOwnSidesWhenItWasMirroredAndTurned) {
    add({1000, 1000, 2000, 1400});
    add({1000, 2000, 2000, 2400});
    for (const size_t i : {0, 1}) at(i).flipHorizontal();
    select({0, 1});
    ASSERT_TRUE(groupSelection(document) && rotateFrame(document, 30));
    // The group is 1000 by 1400, so this doubles its width only. Each of the two must become 2000
    // by 400; stretched along the page instead of along their own sides, they would change in
    // height as well.
    ASSERT_TRUE(setSelectedFrameSize(document, 2000, 1400));
    EXPECT_NEAR(at(0).getWidth(), 2000, 2);
    EXPECT_NEAR(at(0).getHeight(), 400, 2);
    EXPECT_EQ(getSeenAngle(at(0)), 30);
}

TEST_F(Objects, ATurnedOneIsTappedWhereItIsSeen) {
    const VxRect flat{1000, 1500, 3000, 1900};
    // Turned about (2000, 1700), the object covers x from 1800 to 2200 and y from 700 to 2700.
    // This point is in there, but below the rect as it was before turning.
    const VxPoint seenEnd{2000, 2500};
    add(flat);
    // Works on the frame that add has just inserted, which is still selected.
    rotateFrame(document, 90);
    finishEdit(document);
    ASSERT_TRUE(placeAtPoint(document, inView(seenEnd)));
    EXPECT_EQ(document.caret().getFrame(), &at(0));
    EXPECT_TRUE(takesCaret(at(0)));
    at(0).m_pShapeAttr->m_nKind = 136;  // a text in one line
    at(0).m_pShapeAttr->m_TextPath.emplace().text = "drawn";
    EXPECT_FALSE(takesCaret(at(0)));
    select({0});
    deleteCommand(document);

    CFrame* drawing = insertObject(document, {.kind = ObjectKind::ellipse});
    drawing->moveTo(flat);
    rotateFrame(document, 90);
    finishEdit(document);
    EXPECT_EQ(objectFrameAtScreenPoint(document, inView(seenEnd)), drawing);
    // The opposite case: inside the rect before turning, but beside the object as it is seen.
    EXPECT_EQ(objectFrameAtScreenPoint(document, inView({2800, 1700})), nullptr);
}

TEST_F(Objects, AWordThatAPenHasUnderlinedCanStillBeTapped) {
    // Characters 4 to 6 are the word "two" of the second paragraph.
    const VxRect word = getTextRects(document, {document.at(4), document.at(7)}).front();
    const VxPoint underline(word.left, word.bottom + 3);
    setPenMode(document, PenMode::draw);
    for (int32_t x : {word.left, word.right}) drawPenStrokeStep(document, {x, underline.y});
    // Leaving the drawing mode completes the stroke, so finishPenStroke is not called here.
    setPenMode(document, PenMode::selectStrokes);
    // The same point in the middle of the word takes the stroke when strokes are being selected
    // and leaves it alone when the pen is off. Then only the line itself can be tapped.
    EXPECT_TRUE(selectPenStrokeAt(document, word.center()));
    setPenMode(document, PenMode::off);
    EXPECT_EQ(objectFrameAtScreenPoint(document, word.center()), nullptr);
    EXPECT_EQ(objectFrameAtScreenPoint(document, underline), document.m_Frames.getLast());
}

TEST_F(Objects, ATableIsTappedBesideItsRowsAndNotAtTheLinesAroundIt) {
    document.place(0);
    const CFrame& table = AddTable(document, 2, 2).getFrame();
    // The rect of the table is read only after the layout has placed it.
    reflowFrom(document, document.at(0).line);
    const VxRect rows = table.m_rcFrame;
    const int32_t beside = rows.left - 20;
    EXPECT_EQ(objectFrameAtScreenPoint(document, inView({beside, rows.center().y})), &table);
    // The same distance to the left, but above and below the rows, where the finger is beside
    // lines of text.
    for (const int32_t y : {rows.top - 60, rows.bottom + 60})
        EXPECT_EQ(objectFrameAtScreenPoint(document, inView({beside, y})), nullptr);
}

TEST_F(Objects, AFingerOnAStrokeTakesNoneBesideIt) {
    setPenMode(document, PenMode::draw);
    for (const int32_t x : {2000, 2250}) {
        for (const int32_t y : {2000, 4000}) drawPenStrokeStep(document, inView({x, y}));
        ASSERT_TRUE(finishPenStroke(document));
    }
    setPenMode(document, PenMode::off);
    // The second stroke is 250 to the right and later in the list. It must not win over the stroke
    // that lies under the finger.
    EXPECT_EQ(objectFrameAtScreenPoint(document, inView({2000, 3000})), document.m_Frames.getFirst());
    EXPECT_EQ(objectFrameAtScreenPoint(document, inView({2250, 3000})), document.m_Frames.getLast());
}

TEST_F(Objects, AStrokeFromAnOfficeFileHasNoInsideForTextOrAFinger) {
    CFrame& frame = add({1000, 1500, 3000, 3500});
    finishEdit(document);
    CPresetShape& shape = *frame.m_pShapeAttr;
    auto corner = std::make_shared<CustomGeometry>();
    // The corners are given on a scale of 21600. The line runs down the left side and then along
    // the bottom, and it is not closed.
    for (const VxPoint point : {VxPoint(0, 0), VxPoint(0, 21600), VxPoint(21600, 21600)})
        corner->vertices.push_back({{.value = point.x}, {.value = point.y}});
    corner->segments = {{PathSegment::moveTo, 1}, {PathSegment::lineTo, 2}, {PathSegment::endPath, 1}};
    shape.m_Geometry = std::shared_ptr<const CustomGeometry>(corner);
    shape.m_Fill.setColor(0xFF);
    // With a colour inside, the frame is found at a point far from the line, but it is not
    // selected there as a stroke.
    EXPECT_EQ(objectFrameAtScreenPoint(document, inView({2500, 1900})), &frame);
    EXPECT_FALSE(selectPenStrokeAt(document, inView({2500, 1900})));
    shape.m_Fill.setColor(kNoColor);
    EXPECT_FALSE(takesCaret(frame));
    // Without the colour only the line itself counts: the upper right is empty, and a point 50
    // from the left side still hits.
    EXPECT_EQ(objectFrameAtScreenPoint(document, inView({2500, 1900})), nullptr);
    EXPECT_EQ(objectFrameAtScreenPoint(document, inView({1050, 2500})), &frame);
    // Mirrored, the upright part is at the right side, so the two points beside the line change
    // roles.
    shape.m_bFlipH = true;
    EXPECT_EQ(objectFrameAtScreenPoint(document, inView({1050, 2500})), nullptr);
    EXPECT_EQ(objectFrameAtScreenPoint(document, inView({2950, 2500})), &frame);
    EXPECT_TRUE(selectPenStrokeAt(document, inView({2950, 2500})));
}

TEST_F(Objects, SeveralKeepTheirOrderWhenTheyPassAnother) {
    for (int32_t place : {100, 200, 300}) add({place, place, place + 900, place + 900});
    // The frames from the lowest to the highest, each written as its index in `ids`. The start is
    // "012".
    auto order = [&] {
        std::string text;
        for (const CFrame& frame : document.m_Frames)
            text += static_cast<char>('0' + (std::ranges::find(ids, frame.getId()) - ids.begin()));
        return text;
    };
    // Both orders of selecting must give the same result, because the frames keep the order that
    // they have in the document.
    for (auto [one, other] : {std::pair<size_t, size_t>(0, 1), {1, 0}}) {
        for (auto* command : {bringToFront, bringForward}) {
            select({one, other});
            ASSERT_TRUE(command(document));
            EXPECT_EQ(order(), "201");
            undo(document);
        }
        for (auto* command : {sendToBack, sendBackward}) {
            // Selects the frames 1 and 2, which pass frame 0 together and keep their own order.
            select({one + 1, other + 1});
            ASSERT_TRUE(command(document));
            EXPECT_EQ(order(), "120");
            undo(document);
        }
    }
}

TEST_F(Objects, LoseThePictureThatFillsThemToAnotherFill) {
    add({200, 200, 900, 700});
    add({600, 500, 1400, 1200});
    for (size_t i : {0, 1}) {
        CFrame* filled = replacePicture(document, at(i), LoadPictureFile(KX_TEST_DATA "/image/color.jpg"));
        ASSERT_TRUE(filled);
        filled->m_pShapeAttr->m_Fill.kind = FillKind::picture;
    }
    const auto areFilled = [&] { return std::pair(at(0).m_bPictureFrame, at(1).m_bPictureFrame); };
    // The second time the two are members of a group, and the command must reach them through it.
    // The undo at the end of the first round has filled them again.
    for (const bool isGrouped : {false, true}) {
        select({0, 1});
        if (isGrouped) groupSelection(document);
        removePictureFills(document);
        EXPECT_EQ(areFilled(), std::pair(false, false));
        undo(document);
        EXPECT_EQ(areFilled(), std::pair(true, true));
        redo(document);
        EXPECT_EQ(areFilled(), std::pair(false, false));
        undo(document);
    }
}

// While the user picks several, no command ends the selection.
TEST_F(Objects, AreNoLongerSelectedOnceTheirPageIsRemoved) {
    ASSERT_TRUE(insertPageBreak(document));
    addWithoutAnchor(2);
    select({0});
    document.m_CmdEngine->m_bNoTapCaret = true;
    // The removal itself must take the frame out of the selection. Otherwise the selection would
    // still name a frame whose page is gone.
    ASSERT_TRUE(deletePagesRecorded(document, 2, 2));
    EXPECT_TRUE(document.m_ObjectSelection.isEmpty());
    EXPECT_EQ(document.m_ObjectSelection.getFirstFrame(), nullptr);
}

// The layout removes the pages that a shorter text leaves empty before them.
TEST_F(Objects, GoBackToTheirPagesWithTheText) {
    document.type(std::u16string(60, u'\n'));
    const int32_t count = document.m_Pages.getCount();
    ASSERT_GT(count, 3);
    // One frame on the last page and one on the page before it. They have no anchor, so the text
    // does not carry them along.
    for (const int32_t page : {count, count - 1}) {
        reflowAroundFrame(document, addWithoutAnchor(page));
    }
    const auto pages = [&] { return std::pair(at(0).m_pPage->m_nPageNumber, at(1).m_pPage->m_nPageNumber); };
    document.select(0, 70);
    ASSERT_TRUE(deleteSelection(document));
    // The text that remains fits on the first page, and the empty pages between are removed. The
    // two frames' pages follow as 3 and 2, in their old order.
    EXPECT_EQ(pages(), std::pair(3, 2));
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(undo(document));
        EXPECT_EQ(pages(), std::pair(count, count - 1));
        EXPECT_EQ(document.m_Pages.getCount(), count);
        ASSERT_TRUE(redo(document));
        EXPECT_EQ(pages(), std::pair(3, 2));
    }
}

TEST_F(Objects, ATextBoxOfASlideHasItsSizeInTheFileAgainWhenItsTextIsAsThere) {
    CFrame& box = *insertObject(document, {.kind = ObjectKind::textBox});
    document.m_bSlides = true;
    // The box now looks like one that was read from a file and not edited: it has an id there and
    // no edit flags, and it grows with its text.
    box.m_nShapeId = 7;
    box.m_nEditFlags = 0;
    box.m_Fit.rule = Autofit::growFrame;
    box.m_Fit.autoWidth = false;
    const VxRect rect{200, 200, 2200, 2200};
    box.setRect(rect);
    // Drops the steps that built the box, so the undo below takes back the typing alone.
    document.m_Undo->clear(CUndoManager::Notice::none);
    editTextAt(document, {box.getFirstLine(), 0});
    ASSERT_TRUE(insertText(document, u"x\ny"));
    EXPECT_LT(box.getHeight(), rect.height());
    ASSERT_TRUE(undo(document));
    // Fitting the box to its empty text again would not give 2000. The size from before the typing
    // has to be restored itself.
    EXPECT_EQ(box.m_rcFrame, rect);
    ASSERT_TRUE(redo(document));
    EXPECT_LT(box.getHeight(), rect.height());
}

TEST_F(Objects, AGroupOnASlideThatGrewWithItsTextIsAsInItsFileAfterUndo) {
    document.m_bSlides = true;
    add({200, 200, 900, 700});
    CFrame& box = *insertObject(document, {.kind = ObjectKind::textBox});
    ids.push_back(box.getId());
    select({0, 1});
    ASSERT_TRUE(groupSelection(document));
    CFrame& group = *document.m_ObjectSelection.getFirstFrame();
    VxRect rect = group.m_rcFrame;
    // Set before the helper takes its first dump, so undo has to come back to this height and not
    // to one worked out from the text.
    rect.bottom += 100;
    group.setRect(rect);
    expectOneStep([&] {
        editTextAt(document, {at(1).getFirstLine(), 0});
        return insertText(document, u"a\nb\nc\nd");
    });
}

TEST_F(Objects, TextPastedOnASlideIsInTheMiddleOfIt) {
    document.m_nDocKind = DocumentKind::slides;
    for (const std::u16string_view text : {u"x", u"a\nb\nc"}) {
        // With neither a caret nor a selected object the text has nowhere to go, so it is put in a
        // box of its own.
        document.m_Caret->reset();
        document.m_ObjectSelection.clear();
        expectOneStep([&] { return pastePlainText(document, text); });
        const CFrame& box = *document.m_Frames.getLast();
        // The room above and below is the same, up to the rounding of a half.
        EXPECT_NEAR(box.m_rcFrame.top, box.m_pPage->m_Size.height - box.m_rcFrame.bottom, 1);
    }
}

TEST_F(Objects, ANewOneIsInTheMiddleOfThePageOrBesideWhatIsThere) {
    const CPage& page = *document.getActivePages().getPage(1);
    const VxPoint middle = GetPageRect(page).center(), size(1200, 800);
    std::vector<VxRect> places;
    for (int i = 0; i < 3; ++i) {
        const VxRect place = placeNewObject(document, page, size);
        EXPECT_EQ(SizeOf(place), size);
        // Later ones may overlap the earlier ones, but they must not begin at the same corner,
        // where one would hide the other.
        for (const VxRect& other : places) EXPECT_NE(place.topLeft(), other.topLeft());
        places.push_back(place);
        // placeNewObject only finds a place. A frame has to be there before the next call can
        // avoid it.
        add(place);
    }
    EXPECT_NEAR(places[0].center().x, middle.x, 1);
    EXPECT_NEAR(places[0].center().y, middle.y, 1);
}

TEST_F(Objects, OnASlideANewPictureIsBelowTheTitle) {
    document.m_bSlides = true;
    const CPage& slide = *document.getActivePages().getPage(1);
    const int32_t width = slide.m_Size.width, height = slide.m_Size.height;
    CFrame& title = add({0, 0, width, height / 5});
    title.m_nPlaceholderType = static_cast<int32_t>(PlaceholderType::title);
    // Asks for the size of the whole slide. Only four fifths are free below the title, so the
    // picture is made smaller and keeps its proportions.
    const VxRect smaller = placeNewPicture(document, slide, {width, height});
    EXPECT_GE(smaller.top, title.m_rcFrame.bottom);
    EXPECT_NEAR(smaller.center().x, width / 2, 1);
    EXPECT_NEAR(1.0 * smaller.width() / smaller.height(), 1.0 * width / height, 0.01);
    // One that was asked for has its size.
    EXPECT_EQ(SizeOf(placeNewObject(document, slide, {width / 2, height})), VxPoint(width / 2, height));
}

TEST_F(Objects, APictureFromAPageIsPlacedOnASlideLikeANewOne) {
    const CFrame& picture = *insertPicture(document, LoadPictureFile(KX_TEST_DATA "/image/rgb8.png"), {});
    const CFrame* const copied[] = {&picture};
    // Copied while the document still counts as pages. Only afterwards does it become slides, so
    // the paste meets a picture from elsewhere.
    const CClipContent clip(document, copied);
    const int32_t before = document.m_Frames.getCount();
    document.m_bSlides = true;
    expectOneStep([&] { return pasteClipFrames(document, clip); });
    ASSERT_EQ(document.m_Frames.getCount(), before + 1);
    EXPECT_NE(document.m_Frames.getLast()->m_rcFrame.topLeft(), picture.m_rcFrame.topLeft());
}

TEST_F(Objects, APhotoThatWasSizedGoesIntoTheLineOfTheCaret) {
    document.type(u"\n\n\nhere\n\n\n\n");
    document.place(2);
    // The line in which the caret stands before the picture comes. Resizing and setting into the
    // text must not lead to a line lower down, where the photo reaches.
    const CLine* line = document.caret().getLine();
    const CFrame& photo = *insertPicture(document, LoadPictureFile(KX_TEST_DATA "/image/rgb8.png"), {});
    ASSERT_TRUE(setSelectedFrameSize(document, 900, 400));
    ASSERT_TRUE(setFrameWrapMode(document, TextWrap::inLine));
    EXPECT_EQ(photo.m_pAnchorLine, line);
}

TEST_F(Objects, ACopiedBoxWithWordsIsPastedAsWordsOnlyIntoText) {
    CFrame& box = add({300, 0, 2300, 400});
    editTextAt(document, {box.getFirstLine(), 0});
    insertText(document, u"words");
    selectFrame(document, box);
    const auto clip = copyToClip(document);
    const int32_t before = document.m_Frames.getCount();
    // Here the box itself is selected and there is no caret in a text, so the copy arrives as one
    // more frame.
    expectOneStep([&] { return pasteClipAsText(document, *clip); });
    EXPECT_EQ(document.m_Frames.getCount(), before + 1);
    editTextAt(document, {box.getFirstLine(), 0});
    // Now the caret is in text. The words go in there, and the number of frames stays as it was
    // after the first paste.
    expectOneStep([&] { return pasteClipAsText(document, *clip); });
    EXPECT_EQ(document.m_Frames.getCount(), before + 1);
}

// In a line there is no such room, because office files cannot keep it.
TEST_F(Objects, TextThatComesBesideOneKeepsClearOfIt) {
    const CFrame& frame = add({300, 0, 2300, 400});
    const auto roomAfter = [&](TextWrap wrap) {
        EXPECT_TRUE(setFrameWrapMode(document, wrap));
        return frame.m_rcWrapDist;
    };
    const FrameInsets none, usual{180, 0, 180, 0}, own{50, 60, 70, 80};
    // The usual room is given when the text first runs beside the object, is taken away in a line,
    // and comes back after it.
    EXPECT_EQ(roomAfter(TextWrap::square), usual);
    EXPECT_EQ(roomAfter(TextWrap::inLine), none);
    EXPECT_EQ(roomAfter(TextWrap::square), usual);
    document.m_Frames.getLast()->m_rcWrapDist = own;
    EXPECT_EQ(roomAfter(TextWrap::topAndBottom), own);
    // Room that was set to nothing outside a line is a choice and stays so. It must not be taken
    // for the nothing that a line leaves behind.
    document.m_Frames.getLast()->m_rcWrapDist = none;
    EXPECT_EQ(roomAfter(TextWrap::square), none);
}

TEST_F(Objects, ATurnedOneLeavesNothingWhereItWasWhenItsTextMoves) {
    document.type(u"\n\n\n\n\n\nlast");
    const int32_t top = document.caret().getLine()->getTop();
    CFrame& frame = add({300, top, 2300, top + 100});
    ASSERT_TRUE(setFrameWrapMode(document, TextWrap::inLine));
    ASSERT_TRUE(setFrameWrapMode(document, TextWrap::beforeText));
    ASSERT_TRUE(rotateFrame(document, 90));
    VxRect place;
    // The place as it is seen, turned about its centre, as far as it is in the view. The flat rect
    // would leave out most of the upright object.
    place.intersect(
        document.m_CmdEngine->docToScreenRect(frame.m_pPage, GetRotatedBounds(frame.m_rcFrame, 90)),
        document.m_CmdEngine->getViewRect());

    editTextAt(document, {frame.m_pAnchorLine, 0});
    // Forgets what the setup has marked for redrawing, so that only the new line counts.
    document.m_InvalidRect = VxRect();
    ASSERT_TRUE(insertText(document, u"\n"));
    EXPECT_TRUE(document.m_InvalidRect.contains(place));
}

TEST_F(Objects, ARunOfArrowKeysIsOneStepAndNoneAtThePagesEdge) {
    add({0, 500, 900, 900});
    document.m_Undo->clear(CUndoManager::Notice::none);
    // The frame is already at the left edge. Nothing moves, so nothing may enter the history.
    nudgeSelectedFrames(document, Key::left);
    EXPECT_FALSE(document.m_Undo->canUndo());
    for (int i = 0; i < 3; ++i) nudgeSelectedFrames(document, Key::right);
    // Each key moves by the length of one pixel, and the single undo below takes back all three.
    EXPECT_EQ(at(0).m_rcFrame.left, 3 * document.m_CmdEngine->screenToLength({1, 0}).x);
    undo(document);
    EXPECT_EQ(at(0).m_rcFrame.left, 0);
    EXPECT_FALSE(document.m_Undo->canUndo());
}

TEST_F(Objects, TheCornerOfWhatUndoHasChangedComesIntoView) {
    CCmdEngine& view = *document.m_CmdEngine;
    // A view much smaller than the object, so that its middle can fill the view with no corner in
    // sight.
    view.m_szView = {100, 100};
    add({1500, 1500, 4000, 3000});
    rotateFrame(document, 180);
    const auto cornerAfter = [&](auto step) {
        // The step is passed as a function pointer, which does not carry default arguments, so the
        // second one is written out.
        step(document, false);
        return inView(at(0).m_rcFrame.topLeft());
    };
    view.scrollToPoint(2500, 2200);
    EXPECT_EQ(cornerAfter(undo), VxPoint(10, 10)) << "its middle filled the view";
    view.scrollToPoint(0, 0);
    EXPECT_EQ(cornerAfter(redo), VxPoint(10, 10));
    const VxPoint scroll = view.getScrollPixels();
    cornerAfter(undo);
    // The corner was already in sight, so this undo does not scroll.
    EXPECT_EQ(view.getScrollPixels(), scroll);
}

TEST_F(Objects, CopiesHideNoOriginalAndSpreadingKeepsTheOutermost) {
    add({100, 100, 500, 500});
    ASSERT_TRUE(copySelection(document));
    // Each copy is 113 further than the last, both ways: 100, 213, 326. The second must not cover
    // the first.
    for (int32_t left : {213, 326}) {
        ASSERT_TRUE(PasteClipboard(document));
        ids.push_back(document.m_ObjectSelection.getFirstFrame()->getId());
        EXPECT_EQ(at(ids.size() - 1).m_rcFrame.topLeft(), VxPoint(left, left));
    }
    at(1).moveTo({2100, 0, 2500, 400});
    select({1, 2, 0});
    ASSERT_TRUE(alignSelection(document, ObjectAlignment::spreadAcross));
    // The left and right ones keep their places, and the middle one goes halfway: (100 + 2100) / 2
    // = 1100. The order of selecting, 1, 2, 0, plays no part.
    EXPECT_EQ(std::tuple(at(0).m_rcFrame.left, at(2).m_rcFrame.left, at(1).m_rcFrame.left),
              std::tuple(100, 1100, 2100));
}

TEST_F(Objects, APenStrokeBecomesAFrameThatCanBeDeletedWithAllOthers) {
    add({100, 100, 500, 500});
    setPenMode(document, PenMode::draw);
    expectOneStep([&] {
        // The last point is to the left of the page. The stroke is cut at the edge, so its frame
        // begins at 0.
        for (VxPoint point : {VxPoint(300, 900), VxPoint(900, 1500), VxPoint(-900, 1200)})
            drawPenStrokeStep(document, inView(point));
        return finishPenStroke(document);
    });
    EXPECT_EQ(document.m_Frames.getLast()->m_rcFrame.left, 0);
    EXPECT_TRUE(document.m_ObjectSelection.isEmpty()) << "the user draws on after a redo";
    drawPenStrokeStep(document, inView({300, 300}));
    setPenMode(document, PenMode::off);
    EXPECT_EQ(document.m_Frames.getCount(), 3) << "a stroke that was begun stays when the pen is put away";
    // Removes both strokes in one step and leaves the shape, which was not drawn with the pen.
    expectOneStep([&] { return deletePenStrokes(document); });
    EXPECT_EQ(document.m_Frames.getCount(), 1);
}

}  // namespace
}  // namespace kx
