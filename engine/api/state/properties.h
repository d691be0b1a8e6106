// The app's settings for the viewer. VxSetViewerProperties clamps each value to its limits; the engine reads
// them from Globals().properties.
#pragma once

#include <cstdint>

namespace kx {

struct ViewerProperties {
    uint8_t pageEdgeWidth = 4;  // 0, 2 or 4 pixels
    uint8_t pageEdgePosition = 0;
    bool pageOutline = true;
    uint32_t backgroundColor = 0xDCDCDC;  // around the pages
    uint32_t edgeColor = 0x787878;
    uint32_t outlineColor = 0xBEBEBE;
    uint32_t pageMapColor = 0x808080;
    uint32_t pageMapViewColor = 0x975300;
    bool useBookmark = false;  // remember the view of each document when it closes
    uint8_t bookmarkType = 0;
    uint16_t scrollType = 0;
    uint8_t frameBufferSwap = 0;
    bool makeThumbnails = false;  // thumbnail requests are refused until the properties have been set
    int32_t thumbnailPages = 100;
    int32_t statusValue = 0;  // read only
    bool variableScale = false;
    bool fixedWidth = false;
    int32_t thumbnailPercent = 25;
    bool searchMarkingMode = false;
    bool drawUnfinishedView = false;
    bool externalPageMap = false;
    bool blurredPageMap = false;
    uint16_t pageMapWidth = 0;
    uint16_t pageMapHeight = 0;
    bool dualDisplay = false;
    int32_t zoomPhase = 0;  // percent from one fixed zoom step to the next; 0 steps relative to the zoom
    uint16_t grayLevelForImages = 180;
    uint16_t lineSpace = 100;
    uint16_t alignment = 3;
    uint16_t characterSpace = 0;
    int32_t value = 0;  // this and the next five are only stored for the app
    uint16_t values[5] = {};
    int16_t maximumBookclips = 100;
    int32_t pageMargin = 0;
    bool splitComicPages = false;
    bool originalComicPictures = false;
    bool comicDirection = false;
    uint32_t searchMarkColor = 0x969600;  // of the current match
    int16_t startMargins[4] = {-30, -53, 30, 7};  // left, top, right, bottom
    int16_t endMargins[4] = {-30, -7, 30, 53};
};

// Both do nothing before the engine is initialised.
void VxGetViewerProperties(ViewerProperties* properties);
void VxSetViewerProperties(const ViewerProperties* properties);

}  // namespace kx
