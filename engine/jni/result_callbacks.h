// Results that need more than a simple listener call: texts, arrays, and choices between methods.
#pragma once

#include "engine/api/protocol/results.h"

namespace kx {

// Enables thumbnails, which the app expects as soon as a channel is ready.
void SwitchOnThumbnails();

void OnObjectPoints(const SelectionReport& selection);
void OnWordMemoView(const MemoResult& memo);
void OnSetAnnotation(const AnnotationsResult& annotations);
void OnUpdateAnnotation(const AnnotationResult& annotation);
void OnPrintMode(const PrintResult* print, int32_t subType);
void OnPrePrintMode(const PrintResult* print);
void OnSheetAutoFilterMenu(VxFilterMenus& menus);
void OnSheetAutoFilterIndexCellRect(VxFilterMenus& menus);
void OnTavloObjectSearchResult(const ObjectSearchResult& found);
void OnPreObjectSearchResult(const ObjectSearchResult& found);
void OnTVKImageExit(uint32_t value);

}  // namespace kx
