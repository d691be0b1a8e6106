// The open note: the app's data for its pages and objects, its view, and its undo history. Names that begin
// with IPre are the same queries for the pre-load channel.

#include "engine/api/exports/editor_queries.h"
#include "engine/api/exports/note_queries.h"
#include "engine/jni/java_bitmap.h"
#include "engine/jni/natives.h"
#include "engine/jni/preload_channel.h"
#include "engine/jni/records/note_records.h"
#include "engine/jni/result_dispatch.h"

namespace kx {
namespace {

// ---- The note and its pages

void AddDocument(NativeTable& natives) {
    natives.add<VxGetTavloToolbarModeInfo>("ITavloGetToolbarMode");
    natives.add<VxSetTavloToolbarModeInfo>("ITavloSetToolbarMode");
    natives.add<VxGetConnectKalendro>("IGetConnectKalendro");
    natives.add<VxSetConnectKalendro>("ISetConnectKalendro");
    natives.add<VxGetDocTemplateInfo>("IGetDocTemplateInfo");
    natives.add<VxSetDocTemplateInfo>("ISetDocTemplateInfo");
    natives.add<VxGetTavloRevisionCount>("IGetTavloRevisionCount");
    natives.add("IGetTavloRevision", [] { return VxGetTavloRevisionNum(0); });
    natives.add<VxSetTavloRevisionNum>("ISetTavloRevision");
    natives.add<VxSetCoverImagenIndex>("ITavloSetCoverInfo");
}

int32_t PageNumberByName(const std::string& name) { return std::max(VxGetAbsPageNumber(name), 0); }
void SetPageName(int32_t page, const std::string& name) { VxSetAbsPageName(name, page); }

void AddPages(NativeTable& natives) {
    for (auto name : {"ITavloGetPageNumberByName", "IPreGetPageNumberByName"})
        natives.add<PageNumberByName>(name);
    for (auto name : {"ITavloGetPageNameByNumber", "IPreGetPageNameByNumber"})
        natives.add<VxGetAbsPageName>(name);
    natives.add<SetPageName>("ITavloSetPageName");
    AddPreload<SetPageName>(natives, "IPreSetPageName");
    for (auto name : {"IIsFavoritePage", "IPreIsFavoritePage"}) natives.add<VxGetPageFavoriteInfo>(name);
    for (auto name : {"IGetPageTextData", "IPreGetContentText"}) natives.add<VxGetPageTextData>(name);
    natives.add<VxGetTavloFavorite>("IGetTavloFavorite");
    natives.add<VxSetTavloFavorite>("ISetTavloFavorite");
    natives.add<VxGetPageTagStringCount>("IGetPageTagStringCount");
    natives.add<VxGetPageTagString>("IGetPageTagString");
    natives.add<VxSetPageTagString>("ISetPageTagString");
    natives.add<VxDeletePageTagString>("IDeletePageTagString");
    natives.add("IGetPageLinkRange", [](int32_t page, Record<VxPageRange> range) {
        return range.fillIf(VxGetPageLinkRange(page));
    });
    natives.add<VxGetTavloBackGroundIndex>("ITavloGetBgIndex");
    natives.add<VxSetTavloBackGroundIndex>("ITavloSetBgIndex");
}

void AddMedia(NativeTable& natives) {
    natives.add<VxGetRecordDataPathStringCount>("IGetRecordDataPathStringCount");
    for (auto name : {"IGetRecordDataPath", "IPreGetRecordDataPath"}) natives.add<VxGetRecordDataPath>(name);
    natives.add<VxSetRecordDataPath>("ISetRecordDataPath");
    natives.add<VxDeleteRecordDataPathString>("IDeleteRecordDataPathString");

    natives.add<VxGetDrawingHistoryPath>("IGetDrawingHistoryPath");
    natives.add<VxSetDrawingHistoryPath>("ISetDrawingHistoryPath");
    natives.add("IGetForegroundImage", [](int32_t page) { return NullIfEmpty(VxGetForegroundImage(page)); });
    // These do nothing: the first has no parameter for a picture, the second no result.
    for (auto name : {"ISetForegroundDrawingImage", "IGetForegroundDrawingImage"}) natives.add(name, [] {});

    for (auto name : {"IGetVideoTotalCnt", "IPreGetVideoTotalCnt"}) natives.add<VxGetVideoTotalCnt>(name);
    for (auto name : {"IGetVideoCnt", "IPreGetVideoCnt"}) natives.add<VxGetVideoPageTotalCnt>(name);
    natives.add<VxGetVideoPath>("IGetVideoPath");
    natives.add("IPreGetVideoPath", [](int32_t page, int32_t index) {
        return NullIfEmpty(VxGetVideoPath(page, index).value_or(""));
    });
    natives.add("IGetVideoRect", [](int32_t page, int32_t index, Record<VxRect> place) {
        place.fill(VxGetVideoRect(page, index).value_or(VxRect(0, 0, 0, 0)));
    });
}

// ---- Objects

std::optional<std::vector<uint8_t>> ITavloGetObjectImageOfID(int32_t id, Record<VxObjectImage> info) {
    VxObjectImage image = VxGetImageofObjectID(id);
    if (image.file.empty()) return {};
    info.fill(image);
    return std::move(image.file);
}

void AddObjects(NativeTable& natives) {
    natives.add("IGetObjectTypeOfPt", [](Coordinate x, Coordinate y) {
        return VxGetObjectType({x, y}).type;
    });
    natives.add("IGetObjectTypeOfPtExt", [](Coordinate x, Coordinate y, Record<VxObjectAtPoint> object) {
        object.fill(VxGetObjectType({x, y}));
    });
    natives.add<VxIsSelectedFrame>("ITavloIsSelectedFrame");
    natives.add<VxGetTavloObjID>("ITavloGetObjectID");
    natives.add("ITavloGetObjectSizeOfID", [](int32_t id, Record<VxRect> bounds) {
        if (const auto size = VxGetObjectSizeOfID(id)) bounds.fill({{0, 0}, *size});
    });
    natives.add<VxGetTavloObjType>("IGetTavloObjType");
    natives.add<VxSetTavloObjType>("ISetTavloObjType");
    natives.add<VxSetObjectType>("ISetObjectType");
    natives.add<VxIsSignature>("ICheckSignatureImage");
    natives.add<VxGetSelectedObjectText>("ITavloGetObjectText");
    natives.add<VxGetObjectTextOfID>("ITavloGetObjectTextOfID");
    natives.add<ITavloGetObjectImageOfID>("ITavloGetObjectImageOfID");
    natives.add<VxGetClipArtFileName>("IGetClipArtFileName");
    natives.add<VxDisableTavloObjectRotate>("IDisableTavloObjectRotate");
    natives.add<VxDisableTavloObjectResize>("IDisableTavloObjectResize");
}

// ---- The named values of objects

void SetTargetValue(const std::string& name, const VxObjectValue& value) {
    if (VxSetObjectNameString(name) != -1) VxSetObjectValueData(name, value);
}

void AddValuesOfTarget(NativeTable& natives) {
    natives.add<VxGetSelectedDataCnt>("IGetSelectedDataCount");
    natives.add("IGetObjectNameString", [](int32_t index, Record<ObjectName> record) {
        const ObjectName entry{VxGetObjectNameString(index)};
        record.fill(entry);
        return entry.name.has_value();
    });
    natives.add("ISetObjectNameString", [](const std::string& name) { VxSetObjectNameString(name); });
    natives.add<VxDeleteObjectName>("IDeleteObjectName");
    natives.add("IGetObjectValueData", [](const std::string& name, Record<VxObjectValue> value) {
        return value.fillIf(VxGetObjectValueData(name));
    });
    natives.add("ISetObjectValueString", [](const std::string& name, const std::string& text) {
        SetTargetValue(name, {.text = text});
    });
    natives.add("ISetObjectValueInt",
                [](const std::string& name, int32_t number) { SetTargetValue(name, {.number = number}); });
    natives.add("ISetObjectValueRect",
                [](const std::string& name, int32_t left, int32_t top, int32_t right, int32_t bottom) {
                    SetTargetValue(name, {.rectangle = {left, top, right, bottom}});
                });
}

Flag IGetObjectDataOfID(int32_t page, int32_t id, const std::string& name, Record<VxObjectValue> value) {
    return value.fillIf(VxGetObjectDataOfID(page, id, name));
}
Flag ISetObjectDataString(int32_t page, int32_t id, const std::string& name, const std::string& text) {
    return VxSetObjectDataOfID(page, id, name, {.text = text});
}
Flag ISetObjectDataInt(int32_t page, int32_t id, const std::string& name, int32_t number) {
    return VxSetObjectDataOfID(page, id, name, {.number = number});
}
Flag ISetObjectDataRect(int32_t page, int32_t id, const std::string& name, int32_t left, int32_t top,
                        int32_t right, int32_t bottom) {
    return VxSetObjectDataOfID(page, id, name, {.rectangle = {left, top, right, bottom}});
}

void AddValuesById(NativeTable& natives) {
    natives.add<IGetObjectDataOfID>("IGetObjectDataOfID");
    natives.add<ISetObjectDataString>("ISetObjectDataString");
    natives.add<ISetObjectDataInt>("ISetObjectDataInt");
    natives.add<ISetObjectDataRect>("ISetObjectDataRect");
}

// ---- The view and the undo history

// The app expects two pairs of numbers in one Rect.
template <auto first, auto second>
void FillWithPairs(Record<VxRect> pairs) {
    pairs.fill({first(), second()});
}

void AddView(NativeTable& natives) {
    natives.add<FillWithPairs<VxGetPageSize, VxGetPagePadding>>("ITavloGetPageSizeAndPadding");
    natives.add<FillWithPairs<VxGetPortraitOrigin, VxGetLandscapeOrigin>>("IGetOrigin");
    natives.add("ITavloGetPageSize", [](Record<VxRect> bounds) -> Flag {
        const std::optional<VxPoint> size = VxGetXWPFirstPageWidthHeight_Editor();
        bounds.fill({{0, 0}, size.value_or(VxPoint())});
        return size.has_value();
    });
    natives.add<Fill<VxGetZoomOrgPos>>("ITavloGetZoomPos");
    natives.add("ITavloSetDrawZoomMode", [](Flag on) { VxSetDrawZoomMode(on); });
    natives.add<VxSetHideTextBoxBoundary>("ISetHideTextBoxBoundary");
    natives.add<AsInt<VxShowPrevCaret_Tavlo>>("ITavloShowPrevCaret");
    natives.add<AsInt<VxGetCaretStatus>>("ITavloGetCaretStatus");
    natives.add("ITavloGetAnimationImage", [](int32_t page, int32_t width, int32_t height) {
        return VxGetAnimationPageImage(page, {width, height}, BEventProcess);
    });
    natives.add("ITavloGetPageImageData", [](JavaBitmap bitmap, int32_t width, int32_t height) {
        const std::vector<uint16_t> pixels = VxGetCurrentPageFullDisplayImageData(width, height);
        if (!pixels.empty()) CopyIntoBitmap(bitmap, pixels.data(), width, height);
    });
}

void AddUndo(NativeTable& natives) {
    natives.add("ITavloSetUndoContinueFlag", [](Flag on) { VxSetUndoContinueFlag(on); });
    natives.add<VxClearUndoRedoStack>("IClearUndoRedoStack");
    natives.add<VxClearUndoState>("IClearUndoState");
    natives.add<VxClearRedoStack>("IClearRedoStack");
    natives.add<VxClearExternalUndoObject>("IClearExternalUndoObject");
}

}  // namespace

void AddNoteQueries(NativeTable& natives) {
    for (auto add :
         {AddDocument, AddPages, AddMedia, AddObjects, AddValuesOfTarget, AddValuesById, AddView, AddUndo})
        add(natives);
}

}  // namespace kx
