// The state of the view for the app's own controls.
#pragma once

#include <cstdint>

#include "engine/api/protocol/document_kinds.h"

namespace kx {

struct VxConfigRecord {
    int32_t currentPage = 0;
    int32_t pageCount = 0;
    bool isLoading = false;  // in the background
    int32_t zoom = 0;        // this and the other zooms: percent
    // 256: fits the width, 512: the height, 1024: the page; other bits: possible changes.
    uint32_t zoomState = 0;
    // Possible scroll directions: 1 left, 2 up, 4 right, 8 down, 16 and 32 the previous and next page.
    uint32_t scrollInfo = 0;
    int32_t rotation = 0;
    bool isPlainView = false;  // neither rotated nor in the reflow view
    int32_t minimumZoom = 0;
    int32_t maximumZoom = 0;
    int32_t slideShowState = -1;  // -1 while none runs
    int32_t reflowState = 0;      // 2 for documents that are always reflowed
    int32_t zoomLevel = 0;
    int32_t continuousMode = 0;
    int32_t fitToWidthZoom = 0;
    int32_t fitToHeightZoom = 0;
    FileFormat format = FileFormat::none;
    bool isOnlyPage = false;
};

// Without an open document, and while the engine is suspended, the values are those of the last call.
void VxGetConfig(VxConfigRecord* config) noexcept;

}  // namespace kx
