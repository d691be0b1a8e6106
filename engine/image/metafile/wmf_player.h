// Plays the records of Windows metafiles (WMF).
#pragma once

#include "engine/image/metafile/metafile_header.h"
#include "engine/image/metafile/metafile_state.h"

namespace kx {

// The low byte is the number of the function, the high one that of its parameters.
enum WmfFunction : uint32_t {
    kWmfEnd = 0x0000,
    kWmfSaveState = 0x001E,
    kWmfCreatePalette = 0x00F7,
    kWmfSetBackgroundMode = 0x0102,
    kWmfSetMapMode = 0x0103,
    kWmfSetRasterOperation = 0x0104,
    kWmfSetPolygonFillMode = 0x0106,
    kWmfRestoreState = 0x0127,
    kWmfSelectClipRegion = 0x012C,
    kWmfSelectObject = 0x012D,
    kWmfSetTextAlign = 0x012E,
    kWmfCreateDibPatternBrush = 0x0142,
    kWmfDeleteObject = 0x01F0,
    kWmfCreatePatternBrush = 0x01F9,
    kWmfSetBackgroundColor = 0x0201,
    kWmfSetTextColor = 0x0209,
    kWmfSetWindowOrigin = 0x020B,
    kWmfSetWindowExtent = 0x020C,
    kWmfOffsetWindowOrigin = 0x020F,
    kWmfLineTo = 0x0213,
    kWmfMoveTo = 0x0214,
    kWmfCreatePen = 0x02FA,
    kWmfCreateFont = 0x02FB,
    kWmfCreateBrush = 0x02FC,
    kWmfPolygon = 0x0324,
    kWmfPolyline = 0x0325,
    kWmfScaleWindowExtent = 0x0410,
    kWmfScaleViewportExtent = 0x0412,
    kWmfExcludeClipRect = 0x0415,
    kWmfIntersectClipRect = 0x0416,
    kWmfEllipse = 0x0418,
    kWmfRectangle = 0x041B,
    kWmfSetPixel = 0x041F,
    kWmfTextOut = 0x0521,
    kWmfPolyPolygon = 0x0538,
    kWmfRoundRect = 0x061C,
    kWmfPatternBlit = 0x061D,
    kWmfCreateRegion = 0x06FF,
    kWmfArc = 0x0817,
    kWmfPie = 0x081A,
    kWmfChord = 0x0830,
    kWmfDibBlit = 0x0940,
    kWmfExtTextOut = 0x0A32,
    kWmfDibStretchBlit = 0x0B41,
    kWmfStretchDib = 0x0F43,
};

// Starts at the current record of the stream. The picture fills the canvas.
void playWmf(const std::shared_ptr<CStream>& stream, const MetafileHeader& header, MetafileCanvas& canvas);

}  // namespace kx
