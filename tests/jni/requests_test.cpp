// What the event natives post, with a handler of ours in the place of the engine.

#include <gmock/gmock.h>

#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_note.h"
#include "engine/api/protocol/events_objects.h"
#include "engine/api/protocol/events_slides.h"
#include "engine/api/protocol/events_text.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/state/globals.h"
#include "engine/common/scoped_value.h"
#include "engine/jni/events/post.h"
#include "engine/jni/java_bitmap.h"
#include "engine/jni/records/sheet_records.h"
#include "tests/jni/probe.h"

namespace kx {
namespace {

using testing::_;
using testing::ElementsAre;
using testing::FieldsAre;
using testing::IsEmpty;
using Texts = std::vector<std::string>;
using Numbers = std::vector<int32_t>;

// Given back by codeOf when a native posted no request. The codes listed in the tables below are
// all positive, so the two cannot be mixed up.
constexpr int kNothing = -1;
// The text mixes Korean, Arabic and an emoji outside the basic plane, which Java holds as two
// UTF-16 units and UTF-8 as four bytes. A conversion that handles ASCII alone, or that treats the
// two units as separate characters, would not bring it back unchanged.
const std::string kNoText, kText = "/메모/مذكرة 🗒";
// Stands for a string argument that is absent. Where the events below show such an argument, it
// has become an empty string.
const std::optional<std::string> kNull;

// As Java has it; the engine's is 0xBBGGRR.
constexpr int32_t Red(int32_t value) { return static_cast<int32_t>(0xFF000000) | value << 16; }

// These three stand outside the fixture because the handler is a lambda without captures and can
// reach nothing else. They outlive a test, so codeOf and posted clear the requests before they
// call a native.
std::vector<GuiEventRecord> requests;
Dispatcher lastChannel;
// What the handler answers to a request. A test may change it, and the constructor sets it back
// for the next one.
int32_t engineAnswer;

class RequestsTest : public ProbeTest {
protected:
    // Must run before a native is called, so that the request reaches this handler. The answer is
    // set here again because one test below leaves another in place.
    RequestsTest() {
        engineAnswer = kRequestTaken;
        // Keeps the requests in the order in which they were posted, but the channel of the last
        // one only. The answer goes back to the native and can decide whether it posts anything
        // more.
        SetRequestHandler([](const GuiEventRecord& event, Dispatcher channel) {
            requests.push_back(event);
            lastChannel = channel;
            return engineAnswer;
        });
    }
    // The handler does not outlast the test that installed it.
    ~RequestsTest() override { SetRequestHandler(nullptr); }

    // With all numbers alike.
    int codeOf(const std::string& native, int32_t number) {
        // Without this, a native that posts nothing would seem to have posted the request of the
        // one before.
        requests.clear();
        EXPECT_THAT(probe(native, {.number = number}), testing::Not(testing::StartsWith("threw"))) << native;
        // The last request counts when a native posts several. IPreNew, for one, posts an
        // initialise request first and its open request after it.
        return requests.empty() ? kNothing : Number(requests.back().code);
    }

    // Calls the native with the arguments given and reads the last posted record as an Event. The
    // caller names the event type that the native is expected to post; this function does not
    // compare it with the code.
    template <typename Event>
    Event posted(const char* native, const auto&... arguments) {
        requests.clear();
        call(native, arguments...);
        // The comma lets one statement report the failure and still return a value. The test then
        // goes on with a default Event, where back() on an empty vector would be undefined
        // behaviour.
        if (requests.empty()) return ADD_FAILURE() << native << " posts nothing", Event{};
        return requests.back().record.as<Event>();
    }
};

// The numbers are the app's, so they are spelled out.
TEST_F(RequestsTest, EachNativeHasItsCodeAndChannel) {
    // clang-format off
    const std::vector<std::pair<std::string, int>> natives = {
        {"IPreOpenEx", 3}, {"IPreClose", 1}, {"IPreTimer", 46}, {"IPreGetThumbnail", 545},
        {"IPreGetThumbnailIdle", 545}, {"IPreSearchStart", 45}, {"IPreSearchStop", 51},
        {"IPreSearchObject", 1292}, {"IPreSetPrintEx", 40}, {"IPreSave", 262}, {"IPreExportPDF", 262},
        {"IPreSetMasterImage", 512}, {"IShowGrid", 578}, {"ITavloPageInsert", 566},
        {"ITavloPageInsertExt", 576}, {"ITavloPageDelete", 565}, {"ITavloPageDuplicate", 577},
        {"ITavloPageMove", 564}, {"ITavloClearAllObject", 1291}, {"ITavloSearchObject", 1292},
        {"ITavloClipArtSearch", 1292}, {"ITavloTagSearch", 1292}, {"ITavloFavoriteSearch", 1292},
        {"ITavloSetObjectText", 1293}, {"ITavloReplaceObjectText", 1295}, {"ITavloSetZoomPos", 1297},
        {"ITavloSetGroupObject", 1298}, {"ITavloInsertRecognizedStr", 1299},
        {"IAddExternalUndoObject", 1300}, {"ISetCaretInPos", 1301}, {"IReleaseObject", 563},
        {"ITavloShowDrawingImage", 567}, {"ISignatureImageDelete", 569}, {"ITavloExportPDF", 262},
        {"IRawImageInsert", 512}, {"ISetPenMode", 1280}, {"ISetPenColor", 1283}, {"ISetPenSize", 1285},
        {"IInsertString", 538}, {"IHIDAction", 284}, {"ICaretShow", 514}, {"ISelectAll", 288},
        {"ISetFontAttribute", 289}, {"ISetFontPreview", 290}, {"ISetFontStyle", 313},
        {"ISetParaAttribute", 534}, {"ISetParaAttributeMask", 534}, {"ISetLineSpace", 539},
        {"ISetTextWrapType", 549}, {"ICreateTable", 513}, {"ISetTableStyleNum", 561},
        {"ISetCellProperty", 326}, {"ISetBorder", 299}, {"ISetColors", 300}, {"IHyperlinkEditor", 532},
        {"IBookmarkEditor", 531}, {"ISetReplace", 45}, {"ICharInput", 793}, {"ISheetEdit", 773},
        {"ISheetInputField", 789}, {"ISheetFocus", 788}, {"ISheetInsertCell", 777},
        {"ISheetInsertRows", 778}, {"ISheetInsertColumns", 779}, {"ISheetSort", 787}, {"ISheetMerge", 791},
        {"ISheetWrap", 792}, {"ISheetFilter", 794}, {"ISheetFixFrame", 774}, {"ISheetPageBreak", 775},
        {"ISheetProtection", 776}, {"ISheetRecalculate", 772}, {"ISheetFunction", 771},
        {"ISheetFindReplace", 45}, {"ISheetFormat", 770}, {"ISheetSetAlignment", 769},
        {"ISheetSetColor", 768}, {"ISheetBorder", 299}, {"ISheetInsertChart", 790}, {"ISetChartStyle", 320},
        {"IChartTitleInfo", 796}, {"IChartAxesInfo", 797}, {"IChartDataLabelInfo", 798},
        {"IChartFontInfo", 799}, {"ISetObjPos", 297}, {"ISetObjResize", 303}, {"ISetObjDelete", 302},
        {"ISetObjTextEdit", 301}, {"IRotateFrame", 327}, {"ISetObjectAttribute", 294},
        {"ISetShapeStyle", 294}, {"ISetShapeStyleNum", 294}, {"ISetShadowStyle", 294},
        {"ISetImageEffect", 305}, {"ISetFrameGroup", 322}, {"ISetMultiObjectAlign", 323},
        {"ISetMultiSelect", 324}, {"ISetCroppingMode", 325}, {"IInsertShape", 296},
        {"IInsertShapeStyle", 296}, {"ISetTemplateShape", 296}, {"IInsertShapeEx", 306},
        {"ISetLineShape", 295}, {"IInsertTextBox", 1026}, {"ISlideObjStart", 1032}, {"ISlideNote", 1033},
        {"ISlideShow", 1034}, {"ISlideObjInsert", 1035}, {"ISlideObjStartEx", 1036},
        {"IGetMasterSlideImage", 1037}, {"IImageInsert", 512}, {"ISignatureImageInsert", 568},
        {"ISlideNoteInput", 1031}, {"ISetXwpChart", 543}, {"ISheetFilterCommand", 795},
        {"IApplyBookClip", 60},
    };
    // clang-format on
    for (const auto& [native, code] : natives) {
        // Since the numbers are all 0, a native that chooses its code by a selector shows the code
        // of selector 0 here. ISheetEdit is in this table and in the one of the next test, with
        // 773 in both.
        EXPECT_EQ(codeOf(native, 0), code) << native;
        const bool isPreload = native.starts_with("IPre") || native == "IShowGrid";
        // The names that begin with IPre and IShowGrid go through the extended channel, the rest
        // of the table through the ordinary one. A native added to the table must fit this rule or
        // be tested apart, as IPreviewThreadSuspend is below.
        EXPECT_EQ(lastChannel, isPreload ? BEventProcessExtended : BEventProcess) << native;
    }
    // This name begins with IPre too but follows neither rule of the loop, so it is not in the
    // table. While containerOperation is not set it posts nothing.
    EXPECT_EQ(codeOf("IPreviewThreadSuspend", 1), kNothing) << "no preview is being made";
    // With the flag set, the same call with the same number posts code 47, and does so on a third
    // channel.
    const ScopedValue previewing(Globals().containerOperation, true);
    EXPECT_EQ(codeOf("IPreviewThreadSuspend", 1), 47);
    EXPECT_EQ(lastChannel, BPreviewEventProcess);
}

// Here the number handed to the native matters. codeOf gives the same number to all its numeric
// parameters, so the table need not say which of them is the selector.
TEST_F(RequestsTest, SelectorsChooseTheCode) {
    // A kNothing within the codes is a gap in the middle: ICellEqualWidthHeight drops selector 0
    // but takes 1 to 3. Repeated codes are meant as well: ISetPageMap has 42 for 0, 1 and 5 and 43
    // for 2 to 4.
    const struct {
        const char* native;
        std::vector<int> codes;  // from selector 0 on
        // The result for a selector outside the list: either a default code or, with kNothing, no
        // request. ISetFormCopyPaste lists just 551 for 0, so 1 already falls to 552.
        int otherwise;
    } cases[] = {
        {"IMovePage", {5, 6, 7, 8, 9, 10}, 11},
        {"IPreOpenMovePage", {5, 6, 7, 8, 9, 10}, 11},
        {"IThreadSuspend", {48, 47}, 48},
        {"IPreThreadSuspend", {48, 47}, 48},
        {"IScroll", {21, 22, 23, 24, 25, 26, 27}, 28},
        {"IRotatePage", {30, 31}, 32},
        {"ISetViewMode", {29, 16, 17, 18, 19, 20, 29, 541}, 29},
        {"ISetModeStatus", {256, 257}, kNothing},
        {"ISetPageMap", {42, 42, 43, 43, 43, 42}, kNothing},
        {"ISetScreenMode", {292, 293}, kNothing},
        {"ICharInsert", {273, 274, 275}, kNothing},
        {"ICaretMove", {276, 277, 278, 279, 280, 281, 282, 283}, kNothing},
        {"ICaretMark", {517, 519, 515, 516, 518}, 517},
        {"IRedoUndo", {264, 263, 339, 338}, 264},
        {"IEditDocument", {286, 285, 287, 336}, kNothing},
        {"IParagraphAlign", {265, 267, 266, 268, 269, 270, 271}, kNothing},
        {"IIndentation", {529, 530}, kNothing},
        {"IBulletNumbering", {520, 521}, 520},
        {"ISetFormCopyPaste", {551}, 552},
        {"ICellInsertDelete", {525, 526}, 525},
        {"ICellMergeSeparate", {527, 528}, kNothing},
        {"ICellEqualWidthHeight", {kNothing, 547, 546, 548}, kNothing},
        {"ISheetEdit", {773, 773, 773, 773, 773}, kNothing},
        {"ISheetShowHideRowCol", {780, 781}, kNothing},
        {"ISheetSetRowColSize", {782, 783}, kNothing},
        {"ISheetClear", {784, 785, 786}, kNothing},
        {"ISlideAddMove", {1030, 1024, 1025, 1027, 1028, 1029}, kNothing},
    };
    for (const auto& c : cases) {
        const auto count = static_cast<int32_t>(c.codes.size());
        for (int32_t i = 0; i < count; ++i)
            EXPECT_EQ(codeOf(c.native, i), c.codes[i]) << c.native << " " << i;
        // The first number past the end, two negative ones, and 65536, which would pass for
        // selector 0 if it were cut to sixteen bits. For IScroll with its seven codes the first is
        // 7, and the four must all give 28.
        for (int32_t other : {count, -1, 65536, INT32_MIN})
            EXPECT_EQ(codeOf(c.native, other), c.otherwise) << c.native << " " << other;
    }
}

TEST_F(RequestsTest, DocumentAndView) {
    // Selector 7 is past the six listed for IMovePage, so this is the request with code 11, and
    // the second argument is its value.
    EXPECT_EQ(posted<NumberEvent>("IMovePage", 7, 99).value, 99);
    // The two distances change their sign on the way: 5 and -7 arrive as -5 and 7.
    EXPECT_THAT(posted<ScrollEvent>("IScroll", 9, 0, 5, -7, 1), FieldsAre(0, -5, 7, GesturePhase::single));
    // The position arrives the other way round: the arguments 4 and 3 become the point (3, 4).
    EXPECT_EQ(posted<PageMapEvent>("ISetPageMap", 2, 5, 4, 3, 2, 1).position, VxPoint(3, 4));
    // The argument has 64 bits and the value keeps the lower 32, so 0x500000007 becomes 7.
    EXPECT_EQ(posted<NumberEvent>("IGotoPDFBookmark", int64_t{0x500000007}).value, 7);
    // Two numbers share one field: 40 is 0x28 and fills the upper sixteen bits, above a lower half
    // of 0x12.
    EXPECT_THAT(posted<PrintEvent>("ISetPrintEx", 1, 2, 3, kNoText, 2, 40, kNoText, kText, 5, 6, 7),
                FieldsAre(1, 2, 3, kText, 0x00280012u, 5, 6, 7));
    // The shorter native fills the same event: its first argument, 2, stands in two neighbouring
    // fields, and the two outermost fields are 0.
    EXPECT_THAT(posted<PrintEvent>("IPreSetPrintEx", 2, 3, kText, 4, 5),
                FieldsAre(0, 2, 2, kText, 3u, 4, 5, 0));
    // The last switch gives 16. The same arguments through the preload native below give 20, which
    // is 16 with the bit 4 added.
    EXPECT_EQ(posted<SearchEvent>("ISearchStart", kText, 0, 0, 0, 1).flags, 16u);
    EXPECT_EQ(posted<SearchEvent>("IPreSearchStart", kText, 0, 0, 0, 1).flags, 20u);
    EXPECT_TRUE(posted<SearchEvent>("ISearchStart", kText, 1, 0, 0, 0).wholeWord);
    EXPECT_TRUE(posted<SearchEvent>("ISearchStart", kText, 0, 1, 0, 0).matchCase);
    EXPECT_TRUE(posted<SearchEvent>("ISearchStart", kText, 0, 0, 1, 0).backward);
    // Not just any number other than zero switches this on: 1 does, 2 does not.
    EXPECT_FALSE(posted<SearchEvent>("ISearchStart", kText, 0, 0, 2, 0).backward);

    const auto open = posted<OpenEvent>("IOpen", kText, 800, 1200, 0x40, -1, 0, 1, 2, 3, 4, 5, 1, 1, kNoText,
                                        kNoText, 1, 2, 3, kText, kNoText, kNoText);
    EXPECT_EQ(open.path, kText);
    EXPECT_EQ(open.coverImagePath, kText);
    // The background has an empty top byte, as an 0xBBGGRR colour has, while the text colour below
    // keeps all 32 bits set.
    EXPECT_EQ(open.backgroundColor, 0xFFFFFFu);
    EXPECT_EQ(open.textColor, 0xFFFFFFFF);
}

TEST_F(RequestsTest, ThePreloadChannelOpensOnlyOnAnEngineOfItsOwn) {
    // IPreNew posts two requests here. posted returns the later one, the open request, and the
    // initialise request is still there as the first in the list.
    const auto open = posted<OpenEvent>("IPreNew", kText, 200, 300, 1, 1, kNoText, 7, 8, std::string("cover"),
                                        std::string("save"));
    // The fields marked with an underscore are left unchecked. The list of five begins with the 1
    // and is filled up with zeros.
    EXPECT_THAT(open, FieldsAre(kText, 0, _, _, _, ElementsAre(1, 0, 0, 0, 0), 200, 300, 1, true, 7, 8,
                                "cover", "save", "", 0));
    EXPECT_EQ(requests.front().record.as<InitialiseEvent>().screenHeight, 300);

    // After this answer the initialise request stays the last one: no open request follows it, as
    // it did above when the engine took the request.
    engineAnswer = kRequestNotInitialised;
    EXPECT_EQ(codeOf("IPreOpen", 100), Number(EventCode::initialise));
}

TEST_F(RequestsTest, TextAndTables) {
    EXPECT_THAT(posted<KeyEvent>("ICharInsert", 2, 8, 3), FieldsAre(8, 0, 3, false, false));
    EXPECT_TRUE(posted<KeyEvent>("ICaretMove", 3, 1).extend);
    // As with the backward search, 2 does not count as yes; 1 in the line above does.
    EXPECT_FALSE(posted<KeyEvent>("ICaretMove", 3, 2).extend);
    // Twenty thousand characters have to arrive uncut, so a buffer of a fixed, smaller size on the
    // way would show.
    const std::string pages(20000, 'x');
    EXPECT_THAT(posted<InsertTextEvent>("IInsertString", pages, 1, 2, 3), FieldsAre(pages, 1, 2, 3));
    EXPECT_THAT(posted<TouchEvent>("IHIDAction", 2, 3, 4, 16),
                FieldsAre(TouchEvent::Kind::up, VxPoint(3, 4), 16));
    // Selector 2 carries the number and the text. If the text is null, the number is dropped with
    // it, and selector 1 drops both even when they are given.
    EXPECT_THAT(posted<ClipboardEvent>("IEditDocument", 2, 5, kText), FieldsAre(5, kText));
    EXPECT_THAT(posted<ClipboardEvent>("IEditDocument", 2, 5, kNull), FieldsAre(0, ""));
    EXPECT_THAT(posted<ClipboardEvent>("IEditDocument", 1, 5, kText), FieldsAre(0, ""));
    // Red(5) is 0xFF050000 in Java's order and arrives as 5. A plain 0, without the opaque top
    // byte, is not taken for black but becomes kKeepColor.
    EXPECT_THAT(posted<FontEvent>("ISetFontPreview", kText, 2, 3, 4, Red(5), 0, 7, 8, 9),
                FieldsAre(kText, 2, 3u, 4u, 5u, kKeepColor, 7, 8, 9, true));
    // The mask is the first argument but the last field, so the other twelve each move up by one
    // place.
    EXPECT_THAT(posted<ParagraphEvent>("ISetParaAttributeMask", 13, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12),
                FieldsAre(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13u));
    // The second number counts for selector 1 only: the same 7 arrives as 0 here and as 7 in the
    // next check.
    EXPECT_THAT(posted<ListEvent>("IBulletNumbering", 0, 3, 7), FieldsAre(3, 0));
    EXPECT_THAT(posted<ListEvent>("IBulletNumbering", 1, 3, 7), FieldsAre(3, 7));
    EXPECT_THAT(posted<InsertTableEvent>("ICreateTable", 1, 2, Red(3), 4), FieldsAre(1, 2, 3u, 4));
    EXPECT_THAT(posted<CellBordersEvent>("ISetCellProperty", 1, 2, 3, Red(4), Red(5)),
                FieldsAre(1u, 2, 3, 4u, 5u, true));
    // The eight colours are converted one by one, and the last of them, 0, becomes kKeepColor. The
    // closing true is not an argument: ISheetBorder posts the same event type with false there.
    EXPECT_THAT(posted<BordersEvent>("ISetBorder", 1, 2, Red(3), Red(4), Red(5), Red(6), Red(7), Red(8),
                                     Red(9), 0, Red(11)),
                FieldsAre(1u, 2u, ElementsAre(3, 4, 5, 6, 7, 8, 9, kKeepColor), 11u, true));
    // The 3 does not get through; the event holds 0 in its place.
    EXPECT_THAT(posted<BookmarkNameEvent>("IBookmarkEditor", 3, kText), FieldsAre(0, kText));
    // The 2 chooses Replace::all and the null replacement becomes an empty text. The 0, second of
    // the three switches, is the first of the event's three flags.
    EXPECT_THAT(posted<SearchEvent>("ISetReplace", kText, 1, 0, 1, kNull, 2),
                FieldsAre(kText, false, true, true, 0u, SearchEvent::Replace::all, ""));
}

TEST_F(RequestsTest, ObjectsSlidesAndNotes) {
    // The event has another order than the call: 9 comes before 7 and 8. The two zeros and the
    // closing true are not among the arguments.
    EXPECT_THAT(
        posted<ObjectAttributesEvent>("ISetObjectAttribute", 1, Red(2), 3, Red(4), 5, 6, 7, 8, 9, 10, 11),
        FieldsAre(1u, 2u, 3, 4u, 5, 6, 9, 7, 8, 10, 0, 0, 11, true));
    // The closing 1 and 0 arrive as false and true, so they are not simply passed on.
    EXPECT_THAT(posted<ImageEffectsEvent>("ISetImageEffect", 1, 2, 3, 4, 1, 0),
                FieldsAre(1, 2, 3, 4, false, true));
    // The point is the last field, after the 4 that follows it in the call.
    EXPECT_THAT(posted<InsertShapeEvent>("IInsertShapeEx", 1, 2, 3, 4), FieldsAre(1, _, 4, VxPoint(2, 3)));
    EXPECT_THAT(posted<InsertLineEvent>("ISetLineShape", 1, 2, 3, Red(4)), FieldsAre(1, 2, 4u, 3));
    // The native takes two numbers and adds the size of 1500 by 500 itself.
    EXPECT_THAT(posted<InsertTextBoxEvent>("IInsertTextBox", 1, 2), FieldsAre(1, 2, 1500, 500));
    EXPECT_THAT(posted<SlideThumbnailEvent>("ISlideShow", 1, 2, 3), FieldsAre(3, 1, 2));
    // Both natives post the same event type but fill it differently. From 3 and 5 a duplicate
    // makes 3, 5, 5 and a deletion makes 0, 3, 5.
    EXPECT_THAT(posted<NotePagesEvent>("ITavloPageDuplicate", 3, 5), FieldsAre(3, 5, 5));
    EXPECT_THAT(posted<NotePagesEvent>("ITavloPageDelete", 3, 5), FieldsAre(0, 3, 5));
    EXPECT_THAT(posted<SearchObjectsEvent>("ITavloClipArtSearch", kText),
                FieldsAre(kText, 8, SearchObjectsEvent::Mode::clipArt));
    // A pen mode of 7 is not passed on but arrives as 0.
    EXPECT_EQ(posted<NumberEvent>("ISetPenMode", 7).value, 0);
    // The argument is 0xFF110033, with red 0x11 and blue 0x33. Red and blue change places and the
    // top byte goes, which gives 0x330011.
    EXPECT_EQ(posted<NumberEvent>("ISetPenColor", Red(0x11) | 0x33).value, 0x330011);
}

TEST_F(RequestsTest, Sheets) {
    using Action = EditSheetsEvent::Action;
    // The action decides which arguments are kept. An insertion takes the name, the 3 and the
    // switch but not 4 and 5; the move below takes the three numbers and drops the name and the
    // switch.
    EXPECT_THAT(posted<EditSheetsEvent>("ISheetEdit", 0, kText, 3, 4, 5, 1),
                FieldsAre(Action::insert, kText, 3, 0, 0, true));
    EXPECT_THAT(posted<EditSheetsEvent>("ISheetEdit", 4, kText, 3, 4, 5, 1),
                FieldsAre(Action::move, "", 3, 4, 5, false));
    // For cells the 7 is not used and arrives as 0, while ISheetInsertRows in the next check
    // passes it on.
    EXPECT_THAT(posted<SheetInsertEvent>("ISheetInsertCell", 1, 7), FieldsAre(0, true, false));
    EXPECT_THAT(posted<SheetInsertEvent>("ISheetInsertRows", 0, 7, 1), FieldsAre(7, false, true));
    // 256 is not zero, and yet the flag is false, as its lowest eight bits are all clear.
    EXPECT_THAT(posted<SortEvent>("ISheetSort", 256, 2, 3, 4), FieldsAre(false, ElementsAre(2, 3, 4)));
    EXPECT_THAT(posted<SheetFormatEvent>("ISheetFormat", -1, 2, 1, 4, 5, 6, 7, 8),
                FieldsAre(-1, 2, true, 4, 5, 6, 7, 8));
    // Here too 0 asks for kKeepColor and not for black.
    EXPECT_THAT(posted<SheetColorEvent>("ISheetSetColor", 0), FieldsAre(1, kKeepColor));
    EXPECT_THAT(posted<FilterCommandEvent>("ISheetFilterCommand", 3, 2, kText), FieldsAre(3, false, kText));
    // The borders come in a record here, not as separate arguments. It is given six colours and
    // the event has room for eight, so the last two are not checked.
    EXPECT_THAT(posted<BordersEvent>("ISheetBorder",
                                     recordOf(VxCellFormatInfo{.borderStyles = 9,
                                                               .borderColors = {1, 2, 3, 4, 5, kKeepColor}})),
                FieldsAre(0u, 9u, ElementsAre(1, 2, 3, 4, 5, kKeepColor, _, _), _, false));
    // The range travels as a record of its own, and its four numbers must keep their order. The
    // null text becomes an empty one between two that are given.
    EXPECT_THAT(posted<InsertChartEvent>("ISheetInsertChart", 1, recordOf(SheetRange{{2, 3, 4, 5}}), 6, kText,
                                         std::string("x"), kNull, 7, 8, true, false, true),
                FieldsAre(1, FieldsAre(2, 3, 4, 5), 6, kText, "x", "", 7, 8, true, false, true));
}

TEST_F(RequestsTest, CountsAreCutToTheArraysAndTheRecord) {
    // The count comes from the app apart from the array, so the smaller of the two has to win: 2
    // gives two pages, INT32_MAX the three that exist, and a negative count none.
    const auto pages = [&](int32_t count) {
        return posted<SaveEvent>("ITavloExportPDF", kText, count, Numbers{2, 5, 9}).pages;
    };
    EXPECT_THAT(pages(2), ElementsAre(2, 5));
    EXPECT_THAT(pages(INT32_MAX), ElementsAre(2, 5, 9));
    EXPECT_THAT(pages(-1), IsEmpty());

    // Four limits meet here: the count, the numbers, the texts and the five places of the event.
    // Nine of everything gives 5 fields; a single text gives 1, since a field needs both a number
    // and a text.
    const auto fields = [&](int32_t count, size_t texts) {
        return posted<FillNoteFieldsEvent>("ITavloSetGroupObject", 1, count, Numbers(9, 4), Texts(texts, "t"))
            .fields;
    };
    EXPECT_EQ(fields(9, 9).size(), 5u);
    EXPECT_THAT(fields(9, 1), ElementsAre(FieldsAre(4, "t")));

    // The length is in UTF-16 units, one for each of these Korean syllables. Too large a length
    // stops at the end of the text, and a negative one gives an empty text.
    const auto note = [&](int32_t length) {
        return posted<SlideNoteEvent>("ISlideNoteInput", 1, std::u16string(u"발표자"), length).text;
    };
    EXPECT_EQ(note(2), u"발표");
    EXPECT_EQ(note(99), u"발표자");
    EXPECT_EQ(note(-1), u"");

    // The event keeps a byte of each unit, so 0x101 arrives as 1. Two units are filled up with
    // zeros to five, and nine are cut to five.
    EXPECT_THAT(posted<ChartAxesEvent>("IChartAxesInfo", 1, std::vector<char16_t>{0x101, 2},
                                       std::vector<char16_t>(9, 7)),
                FieldsAre(1, ElementsAre(1, 2, 0, 0, 0), ElementsAre(7, 7, 7, 7, 7)));

    // Two series of 25 items, the last value missing: the second series still begins at its own place.
    Texts data;
    // This makes 44 texts for the 2 x 25 = 50 places of the chart, so place 44 is the first
    // without one.
    for (int i = 0; i < 44; ++i) data.push_back(std::to_string(i));
    const auto chart = posted<TextChartEvent>("ISetXwpChart", 0, 1, data, Texts{"a"}, Texts(25, "i"), 25, 2,
                                              0, kText, kNull, kNull, 1, 2, 3, 4);
    EXPECT_THAT(chart.seriesNames, ElementsAre("a", ""));
    EXPECT_EQ(chart.itemNames.size(), 25u);
    // The test has to stop here if the size is wrong, because the next check reads up to index 44.
    ASSERT_EQ(chart.values.size(), 50u);
    // Series 0 ends at index 24 and series 1 begins at 25. The text 43 is the last one given, and
    // the place after it is empty.
    EXPECT_THAT(Texts({chart.values[24], chart.values[25], chart.values[43], chart.values[44]}),
                ElementsAre("24", "25", "43", ""));
}

TEST_F(RequestsTest, PicturesAreCopiedOutOfTheAppsBitmap) {
    const JavaBitmap bitmap = newBitmap(3, 2);  // with a gap after each row
    const uint16_t pixels[] = {1, 2, 3, 4, 5, 6};
    CopyIntoBitmap(bitmap, pixels, 3, 2);
    const auto image = posted<ImageEvent>("IImageInsert", kNull, bitmap, 30, 20, true, 2, 7, 8, false, kText,
                                          9, true, 10, 11);
    // Recycled before the pixels are looked at, so that the check below cannot succeed by reading
    // the app's bitmap in place of a copy.
    CallJava(bitmap.object, "recycle");
    // Six pixels of two bytes, the lower byte first, make twelve bytes. The gaps between the rows
    // must not be among them.
    EXPECT_THAT(image.data, ElementsAre(1, 0, 2, 0, 3, 0, 4, 0, 5, 0, 6, 0));
    // The bitmap's own size of 3 by 2 and the size wanted on the page, 30 by 20, are kept apart.
    EXPECT_THAT(std::tie(image.format, image.pixelWidth, image.pixelHeight, image.width, image.height,
                         image.atPoint, image.point),
                FieldsAre(ImageDataFormat::rgb565, 3, 2, 30, 20, true, VxPoint(10, 11)));
    EXPECT_THAT(std::tie(image.replace, image.target, image.objectType, image.page, image.masterPage,
                         image.backgroundIndex, image.videoPath),
                FieldsAre(true, ImageEvent::Target::pageForeground, 7, 8, false, 9, kText));

    // With a path given, the bitmap is not read, although it is passed along and has been recycled
    // by now. The object type 5 comes from the native and not from the call.
    const auto signature = posted<ImageEvent>("ISignatureImageInsert", kText, bitmap, 30, 20, false, 1, 6);
    EXPECT_TRUE(signature.path == kText && signature.data.empty() && signature.objectType == 5 &&
                signature.objectId == 6);
    EXPECT_THAT(
        posted<ImageEvent>("IRawImageInsert", std::vector<uint8_t>{0x89, 'P'}, 1, 2, 3, 4, 5, true, kNull)
            .data,
        ElementsAre(0x89, 'P'));

    // Cleared once for the four calls below, since call and probe leave the list alone. A single
    // request from one of them would fail the last check.
    requests.clear();
    // A recycled bitmap, one in another pixel format, and none at all.
    for (JavaBitmap unusable : {bitmap, newBitmap(3, 2, "RGBA_F16"), JavaBitmap()})
        call("ISignatureImageInsert", kNull, unusable, 1, 1, false, 0, 0);
    probe("IRawImageInsert", {.length = -1});
    EXPECT_THAT(requests, IsEmpty());
}

}  // namespace
}  // namespace kx
