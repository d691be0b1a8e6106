// The state of the editor, its caret, and the text around it.

#include "engine/api/exports/editor_queries.h"
#include "engine/api/exports/touch_queries.h"
#include "engine/jni/natives.h"
#include "engine/jni/records/editor_records.h"
#include "engine/jni/result_dispatch.h"

namespace kx {
namespace {

// ---- The document

std::optional<std::vector<std::string>> IGetBookmarkInfo() {
    std::vector<std::string> names;
    for (int32_t i = 0, count = VxGetBookmarkCount_Editor(); i < count; ++i)
        names.push_back(VxGetBookmarkInfo_Editor(i));
    return NullIfEmpty(names);
}

void AddDocument(NativeTable& natives) {
    natives.add<VxGetEditorMode_Editor>("IGetEditorMode");
    natives.add<VxDocumentModified_Editor>("IDocumentModified");
    natives.add("IGetEditStauts", []() -> int64_t { return static_cast<int32_t>(VxGetEditStauts_Editor()); });
    natives.add<Fill<VxGetXWPOpInfo_Editor>>("IGetXWPOpInfo");
    natives.add<AsInt<VxIsWebMode_Editor>>("IsWebMode");
    natives.add<VxIsShowMemo_Editor>("IIsShowMemoSetting");
    natives.add<Fill<VxGetScrollInfo_Editor>>("IGetScrollInfo_Editor");
    natives.add<Fill<VxGetPaperLayout_Editor>>("IGetPaperInfo");
    natives.add<VxGetColumnCnt_Editor>("IGetColumn");
    natives.add<VxIsComplexColumn_Editor>("IIsComplexColumn");
    natives.add<VxGetBookmarkCount_Editor>("IGetBookmarkCount_Editor");
    natives.add<VxGetBookmarkInfo_Editor>("IGetBookmarkInfo_Editor");
    natives.add<IGetBookmarkInfo>("IGetBookmarkInfo");
    natives.add<AsInt<VxCanInsertBookmark_Editor>>("ICanInsertBookmark");
    natives.add("IGetSlideNoteString",
                [](int32_t slide) { return NullIfEmpty(VxGetSlideNoteString_Editor(slide)); });
}

// ---- The caret and the selection

// Writes four values for each rectangle, up to the limit given by the app. Returns the number of rectangles.
template <auto query>
int32_t GetRectangles(OutputArray<int16_t> values, int32_t capacity) {
    constexpr size_t kSides = 4;
    std::vector<VxRect> rectangles = query();
    rectangles.resize(std::min(rectangles.size(), CountWithin(capacity, values.size()) / kSides));
    std::vector<int16_t> sides;
    for (const VxRect& r : rectangles) {
        for (int32_t side : {r.left, r.top, r.right, r.bottom})
            sides.push_back(static_cast<int16_t>(std::clamp(side, INT16_MIN, INT16_MAX)));
    }
    values.fill(sides);
    return static_cast<int32_t>(rectangles.size());
}

void AddCaret(NativeTable& natives) {
    natives.add<Fill<VxGetCharPos_Editor>>("IGetCaretPos");
    natives.add<Fill<VxGetCaretInfo_Editor>>("IGetCaretInfo");
    natives.add<AsInt<VxIsStartOfSentence_Editor>>("IIsStartOfSentence_Editor");
    natives.add<VxGetCaretAfterString_Editor>("IGetCaretAfterString");
    natives.add<VxGetCaretBeforeString_Editor>("IGetCaretBeforeString");
    natives.add<VxGetMarkString_Editor>("IGetMarkString");
    natives.add<VxGetSeparateMarkString_Editor>("IGetSeparateMarkString_Editor");
    natives.add<GetRectangles<VxGetTextMarkRectInfo>>("IGetTextMarkRectInfo");
    natives.add<GetRectangles<VxGetCellMarkRectInfo>>("IGetCellMarkRectInfo");
    natives.add("IGetTouchString", [](Coordinate x, Coordinate y) {
        return VxGetTouchStringInfo({x, y}, BEventProcess);
    });
}

void AddAttributes(NativeTable& natives) {
    natives.add<Fill<VxGetFontAttInfo_Editor>>("IGetFontAttInfo");
    natives.add("IGetParaAttInfo", [](Record<VxParagraphInfo> paragraph) {
        paragraph.fill(VxGetParaAttInfo_Editor());
        return true;
    });
    natives.add<Fill<VxGetBulletType_Editor>>("IGetBulletType");
    natives.add<VxGetCurrentFontStyleAttr_Editor>("IGetFontStyle");
    natives.add<AsInt<VxIsItalicAtt_Editor>>("IIsItalicAttr");
    natives.add("IGetHyperLinkInfo",
                [](Record<VxHyperlinkInfo> link) { return link.fillIf(VxGetHyperLinkInfo_Editor()); });
    natives.add("IGetHyperLinkInfoEx", [](Coordinate x, Coordinate y, Record<VxHyperlinkInfo> link) {
        return link.fillIf(VxGetHyperLinkInfo({x, y}, BEventProcess));
    });
}

}  // namespace

void AddTextQueries(NativeTable& natives) {
    AddDocument(natives);
    AddCaret(natives);
    AddAttributes(natives);
}

}  // namespace kx
