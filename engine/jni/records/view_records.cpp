#include "engine/jni/records/view_records.h"

#include "engine/api/state/globals.h"

namespace kx {
namespace {

// A flag that is true only for the number 1.
RecordField OnlyOne(const char* name, bool& member) {
    return {Int(name, member).fill,
            [name, &member](const JavaRecord& record) { member = record.get<uint8_t>(name) == 1; }};
}

RecordTable ScrollPossibilities(uint32_t bits) {
    const auto bit = [bits](const char* name, int index) { return Output(name, (bits >> index & 1) != 0); };
    return {"CONFIG_INFO$SCROLLINFO",
            {
                bit("possibleScrollLeft", 0),
                bit("possibleScrollUp", 1),
                bit("possibleScrollRight", 2),
                bit("possibleScrollDown", 3),
                bit("possibleScrollPrevPage", 4),
                bit("possibleScrollNextPage", 5),
            }};
}

RecordTable PageMap(ViewerProperties& r) {
    return {"PROPERTIES$PAGEMAPPROPERTIES",
            {
                Int("bExternalPagemap", r.externalPageMap),
                Int("bBluringPagemap", r.blurredPageMap),
                Int("nPagemapWidth", r.pageMapWidth),
                Int("nPagemapHeight", r.pageMapHeight),
            }};
}

}  // namespace

RecordTable TableOf(VxConfigRecord& r) {
    return {"CONFIG_INFO",
            {
                Int("nCurPage", r.currentPage),
                Int("nTotalPages", r.pageCount),
                Int("bBGLoad", r.isLoading),
                Int("nZoomRatio", r.zoom),
                Nested("scrollInfo", ScrollPossibilities(r.scrollInfo)),
                Int("nRotateAngle", r.rotation),
                Int("nMinZoom", r.minimumZoom),
                Int("nMaxZoom", r.maximumZoom),
                Int("nReflowState", r.reflowState),
                Int("nZoomLevel", r.zoomLevel),
                Int("bContinuousMode", r.continuousMode),
                Int("nFitToWidthZoomValue", r.fitToWidthZoom),
                Int("nFitToHeightZoomValue", r.fitToHeightZoom),
                Int("nDocExtType", r.format),
                Int("nOnlyOnePage", r.isOnlyPage),
            }};
}

RecordTable TableOf(ViewerProperties& r) {
    return {"PROPERTIES",
            {
                Int("byPageEdgeWidth", r.pageEdgeWidth),
                Int("byPageEdgePosition", r.pageEdgePosition),
                Int("bPageOutline", r.pageOutline),
                Color("dwBgColor", r.backgroundColor),
                Color("dwEdgeColor", r.edgeColor),
                Color("dwOutlineColor", r.outlineColor),
                Color("dwPageMapColor", r.pageMapColor),
                Color("dwPageMapViewColor", r.pageMapViewColor),
                Int("nUseBookmark", r.useBookmark),
                Int("nBookmarkType", r.bookmarkType),
                Int("nScrollType", r.scrollType),
                Int("nFrameBufferSwap", r.frameBufferSwap),
                Int("bMakeThumbnailImage", r.makeThumbnails),
                Int("nMakeThumbnailPages", r.thumbnailPages),
                OnlyOne("bVariableScale", r.variableScale),
                OnlyOne("bFixedWidth", r.fixedWidth),
                Int("nThumbnailPercent", r.thumbnailPercent),
                Int("nSearchMarkingMode", r.searchMarkingMode),
                Int("bDrawDirtyBitmap", r.drawUnfinishedView),
                Nested("pagemapProperties", PageMap(r)),
                Int("bDualDisplay", r.dualDisplay),
                Int("nZoomPhase", r.zoomPhase),
                Int("nGrayLevelForImage", r.grayLevelForImages),
                Int("nDefLineSpace", r.lineSpace),
                Int("nDefAlignment", r.alignment),
                Int("nDefCharSpace", r.characterSpace),
                Int("nMaxBookclipValue", r.maximumBookclips),
                Int("nPageMargin", r.pageMargin),
                OnlyOne("nSeperateModeAtComics", r.splitComicPages),
                OnlyOne("bUseOriginImageAtComics", r.originalComicPictures),
                OnlyOne("nDirectionAtComics", r.comicDirection),
                Color("dwSearchMarkSelectColor", r.searchMarkColor),
                Int("nStLeftMgn", r.startMargins[0]),
                Int("nStTopMgn", r.startMargins[1]),
                Int("nStRightMgn", r.startMargins[2]),
                Int("nStBottomMgn", r.startMargins[3]),
                Int("nEndLeftMgn", r.endMargins[0]),
                Int("nEndTopMgn", r.endMargins[1]),
                Int("nEndRightMgn", r.endMargins[2]),
                Int("nEndBottomMgn", r.endMargins[3]),
            }};
}

RecordTable TableOf(VxScreenPosition& r) {
    return {"SCREEN_INFO",
            {
                Int("nX", r.scroll.x),
                Int("nY", r.scroll.y),
                Int("nWidth", r.size.x),
                Int("nHeight", r.size.y),
                // The engine does not draw a page map.
                Output("nMapX", 0),
                Output("nMapY", 0),
                Output("nMapWidth", 0),
                Output("nMapHeight", 0),
            }};
}

RecordTable TableOf(InvalidArea& r) {
    return {"INVALID_DRAW_INFO",
            {
                Int("nLeft", r.area.left),
                Int("nRight", r.area.right),
                Int("nTop", r.area.top),
                Int("nBottom", r.area.bottom),
                Int("bInvalidFlag", r.isDue),
            }};
}

RecordTable TableOf(VxOutlineItem& r) {
    return {"PDF_BOOKMARK_LIST_ITEM",
            {
                Field<int64_t>("item", r.handle),
                Output("nTitleLen", static_cast<int32_t>(r.title.size())),
                Output("szTitle", NullIfEmpty(r.title)),
                Boolean("HasKids", r.hasChildren),
                Int("BookmarkType", r.action),
                Output("nURLLen", static_cast<int32_t>(r.uri.size())),
                Output("szURL", NullIfEmpty(r.uri)),
                Output("color", std::vector(r.color.begin(), r.color.end())),
                Int("font_style", r.fontStyle),
            }};
}

RecordTable TableOf(BookclipEvent& r) {
    return {"BOOK_CLIP", {Text("szClipName", r.name), Text("szFilePath", r.path)}};
}

RecordTable TableOf(VxBookmarkLabel& r) {
    return {"BOOKMARK_LABEL", {Text("szLabel", r.label), Text("szFilePath", r.path)}};
}

}  // namespace kx
