// Requests about drawing objects and pictures.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/api/protocol/gui_event_record.h"
#include "engine/common/geometry.h"

namespace kx {

struct ObjectAttributesEvent {
    enum Mask : uint32_t {
        kFillColor = 0x1,
        kNoFill = 0x2,
        kLineColor = 0x10,
        kLineWidth = 0x20,
        kDash = 0x40,
        kSize = 0x100,
        kStartArrow = 0x800,
        kEndArrow = 0x1000,
        kShadowStyle = 0x2000,
        kShapeStyle = 0x4000,
        kTransparency = 0x8000,
    };

    uint32_t mask = 0;  // which of the values to apply
    uint32_t fillColor = kKeepColor;
    int32_t fillValue = 0;
    uint32_t lineColor = kKeepColor;
    int32_t lineWidth = 0;
    int32_t dash = 0;
    int32_t arrows = 0;  // the start in the low, the end in the high four bits
    int32_t width = 0;   // millimetres
    int32_t height = 0;
    int32_t rate = 0;
    int32_t shapeStyle = 0;
    int32_t shadowStyle = 0;
    int32_t transparency = 0;
    bool recordUndo = true;
};

struct InsertLineEvent {
    int32_t style = 0;
    int32_t arrows = 0;  // 1 at the start, 2 at the end, 3 both
    uint32_t color = kKeepColor;
    int32_t width = 0;
};

// insertShape and insertShapeAt. The code is the index of the shape in the app's palette.
struct InsertShapeEvent {
    int32_t code = 0;
    uint32_t color = kKeepColor;
    int32_t style = 0;
    VxPoint point;
};

struct ObjectPatternEvent {
    uint16_t pattern = 0;
    uint32_t foreground = kKeepColor;
    uint32_t background = kKeepColor;
};

struct ObjectSizeEvent {
    int32_t width = 0;
    int32_t height = 0;
};

struct CroppingModeEvent {
    bool crop = false;
    bool option = false;
};

struct ImageEffectsEvent {
    int32_t mask = 0;
    int32_t brightness = 0;
    int32_t contrast = 0;
    int32_t transparency = 0;
    bool flip = false;
    bool mirror = false;
};

enum class ImageDataFormat : uint8_t { none = 0, rgba8888 = 1, rgb565 = 2, rgba4444 = 3, alpha8 = 4 };

// insertImage and insertSignature. The picture is the file at `path`; if that is empty it is `data`: pixels
// in rows without padding, or with ImageDataFormat::none the contents of a picture file.
struct ImageEvent {
    enum class Target : uint16_t { frame, pageBackground, pageForeground, byId };

    std::string path;
    std::vector<uint8_t> data;
    ImageDataFormat format = ImageDataFormat::none;
    int32_t pixelWidth = 0;
    int32_t pixelHeight = 0;

    int32_t width = 0;  // requested size; 0 for that of the picture
    int32_t height = 0;
    bool atPoint = false;
    VxPoint point;
    bool replace = false;  // the selected picture
    Target target = Target::frame;
    uint16_t objectType = 0;
    int32_t page = 0;
    bool masterPage = false;
    int32_t objectId = 0;
    int32_t backgroundIndex = 0;
    std::string videoPath;
};

}  // namespace kx
