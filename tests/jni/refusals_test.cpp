// The natives on the real engine: what they answer when it has nothing to say, and that no argument harms it.

#include <gmock/gmock.h>

#include <filesystem>

#include "engine/api/state/globals.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_detect.h"
#include "engine/jni/natives.h"
#include "engine/jni/records/view_records.h"
#include "tests/jni/probe.h"
#include "tests/support/independent.h"
#include "tests/support/pdf_builder.h"

namespace kx {
namespace {

using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

enum class State { notInitialised, noDocument, suspended, picture, text, pdf, workbook };

class RefusalsTest : public ProbeTest {
protected:
    RefusalsTest() {
        EngineBitmap picture;
        picture.create(40, 30);
        picture.saveToFile(m_picture, kFormatPng);
        WriteTestFile(m_folder / "letter.txt", "Dear reader,\nsee www.example.org\n");
        pdf::PdfBuilder builder;
        builder.addPage({.content = "BT /Sans 12 Tf 20 100 Td (Dear reader) Tj ET"});
        WriteTestFile(m_folder / "letter.pdf", builder.bytes());
        std::filesystem::copy_file(KX_TEST_DATA "/workbook/budget.xlsx", m_folder / "budget.xlsx");
        std::filesystem::current_path(m_folder.path());  // for the files that an empty path stands for
    }
    ~RefusalsTest() override {
        enter(State::notInitialised);
        std::filesystem::current_path(m_folderBefore);
    }

    void enter(State state) {
        call("IExitPreview");
        call("IFinalize");
        if (state == State::notInitialised) return;
        call("ISetHeapSize", 64);
        call("IInitialize", 200, 300, 0, 0, 0, 0, 0, 0, 0, 96);
        if (state == State::noDocument) return;
        const std::string folder = m_folder / "", none;
        heard();
        const std::string path = state == State::text       ? m_folder / "letter.txt"
                                 : state == State::pdf      ? m_folder / "letter.pdf"
                                 : state == State::workbook ? m_folder / "budget.xlsx"
                                                            : m_picture;
        call("IOpen", path, 200, 300, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, folder, folder, 0, 0, 0, none, none,
             none);
        work();
        if (state == State::suspended) call("IThreadSuspend", 1);
    }
    void work() {
        for (int tick = 0; tick < 50 && heard().find("OnTimerStop") == std::string::npos; ++tick)
            call("ITimer");
    }

    const std::filesystem::path m_folderBefore = std::filesystem::current_path();
    const TestFolder m_folder{"refusals"};
    const std::string m_picture = m_folder / "picture.png";
};

TEST_F(RefusalsTest, EveryNativeOfTheAppIsRegisteredOnce) {
    std::vector<std::string> registered;
    const NativeTable natives = AllNatives();
    for (const NativeMethod& row : natives.rows()) registered.push_back(row.name);
    std::ranges::sort(registered);
    EXPECT_EQ(registered, nativeNames());
    EXPECT_EQ(registered.size(), 384u);
}

TEST_F(RefusalsTest, HostileArgumentsHarmNothingInAnyState) {
    JavaRecord(m_env, m_app).set("hasNoBitmap", 1);  // of whatever size
    const Arguments hostile[] = {
        {.number = 0, .text = {}, .length = -1, .hasObjects = false},
        {.number = -1, .text = "", .length = 0},
        {.number = 1, .text = m_folder / "없는 파일", .length = 1},
        {.number = INT32_MAX, .text = m_folder / std::string(5000, 'x'), .length = 3},
        {.number = INT32_MIN, .text = "", .length = 3},
    };
    for (State state : {State::notInitialised, State::noDocument, State::suspended, State::picture,
                        State::text, State::pdf, State::workbook}) {
        for (const std::string& native : nativeNames()) {
            if (native == "IBeginNative") continue;
            SCOPED_TRACE(native + " in state " + std::to_string(static_cast<int>(state)));
            enter(state);
            for (const Arguments& arguments : hostile) {
                EXPECT_THAT(probe(native, arguments), Not(StartsWith("threw")));
                if (state >= State::picture) work();
            }
        }
    }
}

TEST_F(RefusalsTest, QueriesAnswerTheirRefusals) {
    const struct {
        const char* native;
        const char* refused;
        const char* ofPicture = refused;
    } cases[] = {
        // The editor
        {"IGetEditorMode", "0"},
        {"IGetEditStauts", "0"},
        {"IDocumentModified", "false"},
        {"IGetXWPOpInfo", "{}", "{nCaretMode=-1 nStatusOP=-7}"},
        {"IGetCaretPos", "{}"},
        {"IGetCaretInfo", "{}"},
        {"IGetFontAttInfo", "{nFColor=ff000000 nBColor=ff000000}"},
        {"IGetParaAttInfo", "true {}"},
        {"IGetBulletType", "{nBulletMode=-1 nBulletType=-1}"},
        {"IGetFontStyle", "-1"},
        {"IIsShowMemoSetting", "-1"},
        {"IGetHyperLinkInfo", "false untouched"},
        {"IGetHyperLinkInfoEx", "false untouched"},
        {"IGetTouchString", "null"},
        {"IGetCaretAfterString", "null"},
        {"IGetMarkString", "''"},
        {"IGetBookmarkInfo", "null"},
        {"IGetBookmarkInfo_Editor", "''"},
        {"IGetSlideNoteString", "null"},
        {"IGetTextMarkRectInfo", "0"},
        {"IGetPaperInfo", "{}"},
        {"IGetXWPSplitCellMaxNum", "{}", "{nRow=2 nCol=2}"},
        {"IGetCellProperty",
         "{a_CellColor=ffffffff a_BorderColor=ffffffff a_CellBorderType=-1 a_BorderLineWidthType=-1 "
         "a_BorderLineStyle=-1}",
         "{a_CellColor=ffffffff a_BorderColor=ffffffff a_BorderLineStyle=-1}"},
        {"IGetXwpChart", "true {}"},
        {"IGetXWPChartStyle", "-1"},
        {"IGetTextWrapType", "0"},
        {"IGetUseFontCount", "0", "5"},
        {"IGetUseFontNames", "[]", "['Times New Roman', 'Arial', 'Tahoma', 'Courier New', 'Verdana']"},
        // Notes
        {"ITavloGetPageNumberByName", "0"},
        {"ITavloGetPageNameByNumber", "null"},
        {"IGetPageTextData", "null"},
        {"IGetPageLinkRange", "false untouched"},
        {"IGetVideoTotalCnt", "0", "-1"},
        {"IGetVideoCnt", "-1"},
        {"IGetVideoPath", "''", "null"},
        {"IPreGetVideoPath", "null"},
        {"IGetVideoRect", "{}"},
        {"IGetForegroundImage", "null"},
        {"ITavloGetBgIndex", "-1"},
        {"ITavloGetToolbarMode", "-1"},
        {"ITavloGetObjectID", "-1"},
        {"IGetObjectTypeOfPtExt", "{ObjID=-1}"},
        {"ITavloGetObjectSizeOfID", "{}"},
        {"ITavloGetObjectImageOfID", "null untouched"},
        {"IGetObjectNameString", "false {}"},
        {"IGetObjectValueData", "false untouched"},
        {"IGetObjectDataOfID", "0 untouched"},
        {"ITavloGetPageSize", "0 {}"},
        {"ITavloGetPageSizeAndPadding", "{}"},
        {"ITavloGetZoomPos", "{}"},
        // Workbooks and PDF
        {"IGetSheetCount", "0"},
        {"IGetSheetNameList", "[]"},
        {"IGetCurrentSheetIndex", "-1"},
        {"IGetCellType", "-1"},
        {"IGetCellInfo", "{}"},
        {"IGetSortRange", "0 {}"},
        {"IGetCommentText", "null"},
        {"IGetChartInfo", "{}"},
        {"IGetChartFontData", "{fNames=[null, null, null, null, null, null] fSizes=[0, 0, 0, 0, 0, 0]}"},
        {"IGetPDFBookmarkCount", "0"},
        {"IGetPDFBookmarkList", "untouched"},
        {"IGetBookmarkLabel", "{}"},
    };
    for (State state : {State::notInitialised, State::noDocument, State::suspended, State::picture}) {
        enter(state);
        for (const auto& c : cases) {
            EXPECT_EQ(probe(c.native, {.number = 1, .text = "a", .length = 8}),
                      state == State::picture ? c.ofPicture : c.refused)
                << c.native << " in state " << static_cast<int>(state);
        }
    }
}

// They would start the engine anew, and the open document would be lost.
TEST_F(RefusalsTest, WorkOnOtherFilesLeavesTheAppsEngineAlone) {
    const Arguments note{.number = 1, .text = m_folder / "note.TVK"};
    enter(State::picture);
    EXPECT_EQ(probe("ICheckTVKLock", note), "-256");
    EXPECT_EQ(probe("ISetTVKLock", note), "-256");
    EXPECT_EQ(probe("IGetTVKProperty", note), "-256 untouched");
    EXPECT_EQ(probe("IGetTVKImageEx", note), "0");
    for (const char* native : {"ISetPreview", "ISetPreviewTimerCB", "IExitPreview"}) probe(native, note);
    EXPECT_EQ(heard(), "OnExitPreviewMode(-256)\nOnExitPreviewMode(1)\nOnPreviewTimerStop()");
    EXPECT_EQ(probe("IPreGetTotalPageCount"), "1");

    enter(State::notInitialised);
    EXPECT_EQ(probe("ISetTVKUnlock", {.text = m_picture}), "-3");
    EXPECT_EQ(probe("ICheckTVKLock", {.text = {}}), "0");
}

TEST_F(RefusalsTest, PropertiesComeBackWithinTheirLimits) {
    enter(State::notInitialised);
    EXPECT_THAT(probe("IGetProperties"), StartsWith("{dwBgColor=ff000000 dwEdgeColor=ff000000"));

    enter(State::noDocument);
    const auto record = recordOf(ViewerProperties{});
    const JavaRecord fields(m_env, record.object());
    const std::pair<const char*, int32_t> given[] = {
        {"byPageEdgeWidth", 1}, {"dwBgColor", 0},          {"dwEdgeColor", 0x7F112233},
        {"bFixedWidth", 2},     {"nMaxBookclipValue", -5}, {"nEndTopMgn", 0x1FFFF},
    };
    for (auto [name, value] : given) fields.set(name, value);
    call("ISetProperties", record);
    const std::string stored = probe("IGetProperties");
    for (const char* field : {"byPageEdgeWidth=2 ", "dwBgColor=ffdcdcdc ", "dwEdgeColor=ff112233 ",
                              "nMaxBookclipValue=-5 ", "nEndTopMgn=-1 ", "nStLeftMgn=-30 "})
        EXPECT_THAT(stored, HasSubstr(field));
    EXPECT_THAT(stored, Not(HasSubstr("bFixedWidth")));
}

TEST_F(RefusalsTest, APictureAnswersAboutItsViewAndItsLabel) {
    enter(State::picture);
    EXPECT_THAT(probe("IGetConfig"), StartsWith("{nCurPage=1 nTotalPages=1 "));
    EXPECT_THAT(probe("IGetScreenPos"), HasSubstr("nWidth="));

    call("IPivotScreen", 1, 300, 200);
    EXPECT_THAT(heard(), HasSubstr("GetBitmap(300, 200)\nOnDrawBitmap(65535, "));

    const auto label = [&](const char* text, int32_t storesPlace) {
        call("ISetBookmarkLabel", recordOf(VxBookmarkLabel{text}), storesPlace);
        return probe("IGetBookmarkLabel");
    };
    EXPECT_EQ(label("too early", 0), "{}");
    EXPECT_EQ(label("", 1), "{szLabel='picture.png' szFilePath='" + m_picture + "'}");
    EXPECT_THAT(label("여기", 0), StartsWith("{szLabel='여기' "));
}

}  // namespace
}  // namespace kx
