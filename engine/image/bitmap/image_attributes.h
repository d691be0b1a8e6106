// The display attributes of a picture in a document: cropping, transparency, colour changes, mirroring,
// shadow. Readers of documents fill this record, and EngineBitmap::applyAttributes applies it after the
// picture is decoded.
//
// The default of each field means "no change". If several colour effects are set, only the first in the order
// of this record is applied.
#pragma once

#include <cstdint>
#include <optional>

namespace kx {

// Fractions of the width and height to cut away; negative ones add a transparent border.
struct ImageCrop {
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;

    explicit operator bool() const { return left != 0 || top != 0 || right != 0 || bottom != 0; }
    friend bool operator==(const ImageCrop&, const ImageCrop&) = default;
};

struct ImageShadow {
    uint32_t color = 0;
    int32_t transparency = 0;  // percent
    int32_t size = 0;          // pixels
    int32_t angle = 0;         // degrees
    int32_t distance = 0;      // pixels
    friend bool operator==(const ImageShadow&, const ImageShadow&) = default;
};

struct ImageAttributes {
    ImageCrop crop;

    // Becomes transparent. -1 for none; other negative values are palette indices.
    int32_t transparentColor = -1;
    // The colour with which the GIF and PNG decoders blend transparent pixels, -1 for none.
    int32_t backgroundColor = -1;
    int32_t transparency = 0;  // percent, of the whole picture

    int32_t contrast = 0;     // percent, the first adjust value of the drawing properties
    int32_t brightness = 0;   // percent, the second
    int32_t extraAdjust = 0;  // the third, only used by metafiles
    int32_t blurRadius = 0;

    bool invert = false;
    bool blackAndWhite = false;
    bool greyscale = false;
    bool washout = false;
    bool sepia = false;
    uint32_t tintColor = 0;
    // With tintColor a duotone: black becomes this colour, white becomes tintColor.
    uint32_t lightenColor = 0;

    bool mirrorTopBottom = false;
    bool mirrorLeftRight = false;
    std::optional<ImageShadow> shadow;

    // A metafile is rendered to a separate bitmap, not drawn directly onto the page.
    bool renderAlone = false;

    friend bool operator==(const ImageAttributes&, const ImageAttributes&) = default;
};

}  // namespace kx
