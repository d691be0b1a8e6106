#include "engine/jni/result_callbacks.h"

#include "engine/api/exports/editor_queries.h"
#include "engine/api/state/properties.h"
#include "engine/common/filter_menu.h"
#include "engine/common/platform.h"
#include "engine/jni/java_bitmap.h"
#include "engine/jni/listener.h"

namespace kx {

void SwitchOnThumbnails() {
    ViewerProperties properties;
    VxGetViewerProperties(&properties);
    properties.makeThumbnails = true;
    properties.thumbnailPages = 100;
    VxSetViewerProperties(&properties);
}

void OnObjectPoints(const SelectionReport& s) {
    std::vector<int32_t> points = {
        s.objectMode,
        s.rectangle.left,
        s.rectangle.top,
        s.rectangle.right,
        s.rectangle.bottom,
        s.rotation,
        s.width,
        s.height,
        s.kind,
        s.secondaryKind,
        s.dragHandle,
        s.secondaryRectangle.left,
        s.secondaryRectangle.top,
        s.secondaryRectangle.right,
        s.secondaryRectangle.bottom,
        s.dragAngle,
        s.objectId,
        s.position.x,
        s.position.y,
        s.canRotate,
        s.visibleArea.left,
        s.visibleArea.top,
        s.visibleArea.right,
        s.visibleArea.bottom,
        s.rectangleCount,
        s.areaValue,
        s.handleCount,
    };
    for (const SelectionReport::Handle& handle : s.handles) {
        points.insert(points.end(), {handle.x, handle.y, handle.kind});
    }
    points.insert(points.end(), {s.hasCaretFrame, s.caretFrame.left, s.caretFrame.top, s.caretFrame.right,
                                 s.caretFrame.bottom, s.canResize, s.caretFrameKind});
    CallListener<"OnObjectPoints">(points);
}

void OnWordMemoView(const MemoResult& memo) {
    if (memo.kind != 1 && memo.kind != 2) return;
    const auto& values = memo.values;
    CallListener<"OnWordMemoViewMode">(VxGetMemoString_Editor(memo.index), values[0], values[1], values[2],
                                       values[3], values[4]);
}

void OnSetAnnotation(const AnnotationsResult& annotations) {
    if (!annotations.complete) return;
    for (int32_t list = 0; list < static_cast<int32_t>(annotations.items.size()); ++list) {
        const Annotation& a = annotations.items[list];
        CallListener<"OnSetAnnotation">(list, a.page, a.index, a.kind, a.left, a.top, a.right, a.bottom,
                                        a.text);
    }
}

void OnUpdateAnnotation(const AnnotationResult& annotation) {
    const Annotation& a = annotation.item;
    CallListener<"OnUpdateAnnotation">(annotation.command, a.page, a.index, a.kind, a.text, a.left, a.top,
                                       a.right, a.bottom);
}

// ---- Printing

namespace {

constexpr int32_t kToBitmap = 1;  // the sub type of a print job that sends its pages to the app

const std::optional<std::string> kNoFile;

}  // namespace

void OnPrintMode(const PrintResult* print, int32_t subType) {
    if (print && print->kind == PrintResult::kPageCount) return CallListener<"OnPrintedCount">(print->page);
    if (print && print->kind != 0) {
        if (!print->file.empty()) return CallListener<"OnPrintMode">(print->page, print->file);
        if (subType == kToBitmap) {
            JavaFrame frame(getJNIEnv());
            auto bitmap = CallListener<"OnGetPrintBitmap", JavaBitmap>(print->width, print->height);
            if (bitmap.object) {
                if (!CopyIntoBitmap(bitmap, print->pixels, print->width, print->height)) return;
                CallListener<"OnDrawPrintBitmap">(print->page);
            }
        }
    }
    CallListener<"OnPrintMode">(0, kNoFile);
}

void OnPrePrintMode(const PrintResult* print) {
    if (print && print->kind == PrintResult::kPageCount)
        return CallListener<"OnPrePrintedCount">(print->page);
    const bool hasFile = print && print->kind != 0 && !print->file.empty();
    if (hasFile) return CallListener<"OnPrePrintMode">(print->page, print->file);
    CallListener<"OnPrePrintMode">(0, kNoFile);
}

// ---- Spreadsheets

void OnSheetAutoFilterMenu(VxFilterMenus& menus) {
    const int32_t focused = std::exchange(menus.focused, -1);
    if (focused < 0) return;
    std::vector<std::string> texts;
    std::vector<bool> fixed, checked;
    for (const VxFilterMenuItem& item : menus[focused].items) {
        texts.push_back(item.text.text() ? item.text.text() : "");
        fixed.push_back(item.fixed);
        checked.push_back(item.kind == VxFilterMenuItem::kWithCheckMark && item.checked);
    }
    CallListener<"OnSheetAutoFilterMenu">(focused, texts, fixed, checked, static_cast<int32_t>(texts.size()));
}

void OnSheetAutoFilterIndexCellRect(VxFilterMenus& menus) {
    std::vector<int32_t> cells;
    for (int32_t i = 0; i < menus.getCount(); ++i) {
        const VxRect& cell = menus[i].cell;
        cells.insert(cells.end(), {cell.left, cell.top, cell.right, cell.bottom});
    }
    CallListener<"OnSheetAutoFilterIndexCellRect">(cells, static_cast<int32_t>(menus.getCount()));
}

// ---- Notes

namespace {

// The search mode determines which of the three methods is called.
template <FixedText pages, FixedText types, FixedText names>
void TellFoundObjects(const ObjectSearchResult& found) {
    switch (found.mode) {
        case 0:
        case 1:
            return CallListener<pages>(found.mode, found.pages);
        case 2:
        case 4:
            return CallListener<types>(found.mode, found.pages, found.objects);
        case 3:
            return CallListener<names>(found.pages, found.objects, found.indexes);
    }
}

}  // namespace

void OnTavloObjectSearchResult(const ObjectSearchResult& found) {
    TellFoundObjects<"OnTavloObjectSearch", "OnTavloObjectTypeSearch", "OnTavloObjectNameSearch">(found);
}
void OnPreObjectSearchResult(const ObjectSearchResult& found) {
    TellFoundObjects<"OnPreObjectSearch", "OnPreObjectTypeSearch", "OnPreObjectNameSearch">(found);
}

void OnTVKImageExit(uint32_t value) {
    const auto operation = static_cast<int32_t>(value >> 16), images = static_cast<int32_t>(value & 0xFFFF);
    CallListener<"OnExitTVKImageMode">(operation, images);
    // Calls on closed notes do not use the app's fonts, so enables them again.
    impNativeUseSystemFont(true);
}

}  // namespace kx
