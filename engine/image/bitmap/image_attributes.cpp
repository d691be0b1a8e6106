// Applying display attributes, and the effects they name.
//
// Effects change the colours of a palette, or those of every pixel.

#include "engine/image/bitmap/image_attributes.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/picture_shadow.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/bitmap/pixel_rotate.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/image/bitmap/scale_image.h"
#include "engine/image/bitmap/stack_blur.h"

namespace kx {

namespace {

// A border may be this many times as wide as the picture.
constexpr double kWidestBorder = 2;

// Marks where the picture shows a colour. A negative colour is a palette index.
void MarkColor(const PixelBlock& block, int32_t color, PixelBlock& mask, uint8_t opacity) {
    // The cast keeps the bit pattern, so the tests below can read flags and a palette index from
    // the same word.
    const auto word = static_cast<uint32_t>(color);
    uint16_t wanted = ColorToRgb565(word);
    std::vector<uint16_t> marks;
    if (block.bitCount <= 8) {
        // For palette pictures the reader translates each index through marks, so a pixel that
        // shows the colour reads as 1 and others as 0. Several entries with the same colour are
        // thus found together.
        wanted = 1;
        // The low bits select the entry, which needs a palette size that is a power of two: with
        // 16 entries, 0x80000013 selects entry 3.
        const auto index = word & (block.palette.size() - 1);
        for (size_t i = 0; i < block.palette.size(); ++i) {
            PaletteColor entry = block.palette[i];
            // With kRawPixel the low 16 bits are an RGB 565 pixel, so the entry is reduced to that
            // precision before the comparison.
            bool isColor = word & kRawPixel ? BgrToRgb565(entry) == static_cast<uint16_t>(word)
                                            : entry.sameColor(ToPaletteColor(word));
            marks.push_back(color < 0 ? i == index : isColor);
        }
    } else if (color < 0) {
        // An index means nothing without a palette, so the mask stays as it is.
        return;
    }

    Row565Reader reader = block.bitCount <= 8 ? Row565Reader(block, marks) : Row565Reader(block);
    std::vector<uint16_t> row(block.width);
    for (int32_t y = 0; y < std::min(block.height, mask.height); ++y) {
        reader.read(0, y, block.width, row.data());
        uint8_t* opacities = mask.row(y);
        for (int32_t x = 0; x < std::min(block.width, mask.width); ++x) {
            if (row[x] == wanted) opacities[x] = opacity;
        }
    }
}

// Maps black to one colour, white to the other, and interpolates between them by luminance.
class Duotone {
public:
    Duotone(uint32_t dark, uint32_t light) {
        for (int32_t share = 0; share < std::ssize(m_colors); ++share) {
            // The difference may be negative, hence the signed arithmetic: from 200 to 100 at
            // share 51 gives 200 - 20 = 180. Share 0 gives exactly the first colour and 255
            // exactly the second.
            const auto mix = [share](int32_t from, int32_t to) {
                return static_cast<uint8_t>(from + (to - from) * share / 255);
            };
            m_colors[share] = {mix(BlueOf(dark), BlueOf(light)), mix(GreenOf(dark), GreenOf(light)),
                               mix(RedOf(dark), RedOf(light))};
        }
    }
    // The luminance is used as an index without a check, so it must stay within 0 to 255.
    PaletteColor operator()(PaletteColor old) const { return m_colors[old.luminance()]; }

private:
    std::array<PaletteColor, 256> m_colors;
};

}  // namespace

// Changes the palette, or every pixel of an RGB 565 picture. Deeper pictures have no effects.
template <typename Change>
bool EngineBitmap::changeColors(Change change) {
    if (!m_pixels || m_locked || m_pixels->bitCount > 16) return false;
    if (m_pixels->bitCount <= 8) {
        // The pixels keep their indices, so the work depends on the palette size and not on that
        // of the picture.
        for (PaletteColor& color : m_pixels->palette) color = change(color);
    } else {
        for (int32_t y = 0; y < m_pixels->height; ++y) {
            uint16_t* row = m_pixels->row16(y);
            // The change works on 8 bits per channel, and its result is reduced to RGB 565 again.
            for (int32_t x = 0; x < m_pixels->width; ++x) row[x] = BgrToRgb565(change(Rgb565ToBgr(row[x])));
        }
    }
    return true;
}

// The order matters: the crop settles the size first, and the transparent colour is looked up
// before effects change the pixels. The results of the single steps are not passed on, so true
// does not mean that each one succeeded.
bool EngineBitmap::applyAttributes(const ImageAttributes& attributes, bool skipCrop) {
    if (!m_pixels) return false;
    if (m_locked) return true;

    if (const ImageCrop& cut = attributes.crop; cut && !skipCrop) {
        // The arguments go by axis, left and right before top and bottom, unlike the fields of
        // ImageCrop.
        crop(cut.left, cut.right, cut.top, cut.bottom);
    }
    if (attributes.transparency != 0) {
        setTransparencyPercent(attributes.transparency);
    } else {
        // Used only when the whole picture has no transparency of its own. The default of -1
        // returns without creating a mask.
        setTransparentColorMask(attributes.transparentColor, 0);
    }
    if (attributes.contrast != 0 || attributes.brightness != 0) {
        adjustBrightnessContrast(attributes.contrast, attributes.brightness);
    }
    if (attributes.blurRadius != 0) blur(attributes.blurRadius);

    if (attributes.invert) {
        invert();
    } else if (attributes.blackAndWhite) {
        toBlackAndWhite();
    } else if (attributes.greyscale) {
        toGreyscale();
    } else if (attributes.washout) {
        washout();
    } else if (attributes.sepia) {
        sepia();
    } else if (attributes.tintColor != 0 && attributes.lightenColor != 0) {
        changeColors(Duotone(attributes.lightenColor, attributes.tintColor));
    } else if (attributes.tintColor != 0) {
        tintColor(attributes.tintColor);
    } else if (attributes.lightenColor != 0) {
        lightenTint(attributes.lightenColor);
    }

    if (attributes.mirrorTopBottom || attributes.mirrorLeftRight) {
        mirror(attributes.mirrorTopBottom, attributes.mirrorLeftRight);
    }
    // Comes last so that colour effects do not alter the shadow and mirroring does not turn its
    // direction.
    if (attributes.shadow) DibDrawShadow(*m_pixels, *attributes.shadow);
    return true;
}

// ---- Crop and transparency

bool EngineBitmap::crop(double left, double right, double top, double bottom) {
    if (!m_pixels) return false;
    m_status = kBitmapOk;
    // A side of -5 becomes -2, which limits the memory that a border can demand.
    for (double* side : {&left, &right, &top, &bottom}) *side = std::max(*side, -kWidestBorder);
    // For a width of 200, left 0.25 and right 0.125 leave 0.625 * 200 = 125 pixels from x = 50, so
    // the part spans 50 to 175.
    const int32_t width = ToInt((1 - (left + right)) * m_pixels->width);
    const int32_t height = ToInt((1 - (top + bottom)) * m_pixels->height);
    const int32_t x = ToInt(m_pixels->width * left), y = ToInt(m_pixels->height * top);
    const VxRect part(x, y, x + width, y + height);
    // A crop that leaves nothing, or changes nothing, counts as success and keeps the picture.
    if (width < 1 || height < 1 || part == m_pixels->bounds()) return true;

    PixelBlockPtr mask = m_mask;
    const bool hasBorder = Overlap(part, m_pixels->bounds()) != part;
    // The new mask has the old size and is opaque; cropping it together with the pixels is what
    // makes the added border transparent.
    if (!mask && hasBorder) mask = DibCreateMask(m_pixels->width, m_pixels->height, MaskFill::opaque);
    const bool needsMask = m_mask || hasBorder;

    PixelBlockPtr pixels = DibCrop(*m_pixels, part);
    if (mask) mask = DibCrop(*mask, part);
    // Both results are checked before either is stored, so a lack of memory leaves the old pixels
    // and mask in place.
    if (!pixels || (needsMask && !mask)) {
        m_status = kBitmapNoMemory;
        return false;
    }
    setPixels(std::move(pixels));
    setMask(std::move(mask));
    return true;
}

// Returns the mask without attaching it to the bitmap. Pixels of the colour get the value, the
// others stay opaque.
PixelBlockPtr EngineBitmap::buildColorKeyMask(int32_t color, uint8_t value) {
    if (!m_pixels) return nullptr;
    PixelBlockPtr mask = DibCreateMask(m_pixels->width, m_pixels->height, MaskFill::opaque);
    if (mask) {
        MarkColor(*m_pixels, color, *mask, value);
    } else {
        m_status = kBitmapNoMemory;
    }
    return mask;
}

// An existing mask is changed in place, so its other pixels keep their opacity. The value -1 means
// no colour and is refused before it could be taken for a palette index.
bool EngineBitmap::setTransparentColorMask(int32_t color, uint8_t value) {
    if (!m_pixels || m_locked || color == -1) return false;
    if (m_mask) {
        MarkColor(*m_pixels, color, *m_mask, value);
    } else {
        setMask(buildColorKeyMask(color, value));
    }
    return m_mask != nullptr;
}

bool EngineBitmap::setTransparencyPercent(int32_t percent) {
    // Zero percent on a picture without a mask would change nothing, so no mask is allocated for
    // it.
    if (!m_pixels || m_locked || (!m_mask && percent == 0)) return false;
    if (!m_mask) setMask(DibCreateMask(m_pixels->width, m_pixels->height, MaskFill::opaque));
    if (!m_mask) return false;

    // The percentage is a transparency, the mask holds opacities: 30 percent gives 70 * 255 / 100
    // = 178. A mask value of 128 then becomes 128 * 178 / 255, rounded to 89. Because the values
    // are multiplied, transparent pixels stay transparent and repeated calls add up.
    const int32_t opacity = (100 - std::clamp(percent, 0, 100)) * 255 / 100;
    for (int32_t y = 0; y < m_mask->height; ++y) {
        uint8_t* row = m_mask->row(y);
        for (int32_t x = 0; x < m_mask->width; ++x)
            row[x] = static_cast<uint8_t>(MulDivRound(row[x], opacity, 255));
    }
    return true;
}

// A mask that is already there wins over the other one. The result tells whether the bitmap has a
// mask afterwards, not whether one was copied.
bool EngineBitmap::copyMaskFrom(const EngineBitmap& other) {
    if (!m_pixels || m_locked) return false;
    if (!m_mask && other.m_mask) {
        setMask(other.m_mask->size() == getSize() ? DibDuplicate(*other.m_mask)
                                                  : ScaleMaskFiltered(*other.m_mask, getSize()));
    }
    return m_mask != nullptr;
}

// ---- Colours

bool EngineBitmap::replaceColor(uint32_t from, uint32_t to) {
    const bool hasPalette = getBitCount() <= 8;
    // In an RGB 565 picture changeColors passes colours widened from 565. Both colours take the
    // same way through 565, or the exact comparison would miss those that lose low bits.
    const PaletteColor wanted = hasPalette ? ToPaletteColor(from) : Rgb565ToBgr(ColorToRgb565(from));
    const PaletteColor color = hasPalette ? ToPaletteColor(to) : Rgb565ToBgr(ColorToRgb565(to));
    return changeColors([=](PaletteColor old) { return old.sameColor(wanted) ? color : old; });
}

bool EngineBitmap::invert() {
    return changeColors([](PaletteColor old) {
        return PaletteColor{uint8_t(~old.blue), uint8_t(~old.green), uint8_t(~old.red), old.reserved};
    });
}

bool EngineBitmap::toBlackAndWhite() {
    // Luminance 127 becomes black, 128 white.
    return changeColors([](PaletteColor old) { return Grey(old.luminance() < 128 ? 0 : 255); });
}

bool EngineBitmap::toGreyscale() {
    return changeColors([](PaletteColor old) { return Grey(static_cast<uint8_t>(old.luminance())); });
}

bool EngineBitmap::washout() {
    // The shift binds before the OR, so the top five bits fill the low end of 224 to 255: 0
    // becomes 224, 80 becomes 234 and 255 stays 255.
    auto pale = [](uint8_t value) { return static_cast<uint8_t>(0xE0 | value >> 3); };
    return changeColors([&](PaletteColor old) {
        return PaletteColor{pale(old.blue), pale(old.green), pale(old.red)};
    });
}

bool EngineBitmap::sepia() { return tint(245, 228, 208); }

bool EngineBitmap::tintColor(uint32_t color) {
    // Black stands for "no tint" here and returns false without a change.
    return color != 0 && tint(RedOf(color), GreenOf(color), BlueOf(color));
}

// Black becomes the colour and white stays white, the reverse of tintColor.
bool EngineBitmap::lightenTint(uint32_t color) { return color != 0 && changeColors(Duotone(color, kWhite)); }

bool EngineBitmap::tint(int32_t red, int32_t green, int32_t blue) {
    const auto channel = [](int32_t value) { return static_cast<uint8_t>(std::clamp(value, 0, 255)); };
    return changeColors(Duotone(0, MakeColor(channel(red), channel(green), channel(blue))));
}

// Contrast turns a line around level 128, then brightness shifts it. Contrast -50 gives spread
// -96, slope 160 / 256 = 0.625 and offset 48, so level 0 becomes 48, 200 becomes 173 and 128
// stays. Brightness 25 then adds 48 to each.
bool EngineBitmap::adjustBrightnessContrast(int32_t contrast, int32_t brightness) {
    const int32_t lift = MulDivRound(brightness, 192, 100);
    // The upper limit of 255 keeps the divisor 256 - spread at 1 or more. At -256 the slope is 0
    // and each level becomes 128 before the lift.
    const int32_t spread = std::clamp(MulDivRound(contrast, 192, 100), -256, 255);
    const float slope = spread < 0 ? float(spread + 256) / 256 : 256 / float(256 - spread);
    const float offset = (256 - 256 * slope) / 2;
    // One table serves all three channels, so the floating-point work is done 256 times and not
    // for each pixel.
    std::array<uint8_t, 256> levels;
    for (int32_t i = 0; i < 256; ++i) {
        levels[i] = static_cast<uint8_t>(std::clamp(ToInt(offset + float(i) * slope) + lift, 0, 255));
    }
    return changeColors([&](PaletteColor old) {
        return PaletteColor{levels[old.blue], levels[old.green], levels[old.red]};
    });
}

bool EngineBitmap::blur(int32_t radius) { return m_pixels && !m_locked && StackBlur(*m_pixels, radius); }

bool EngineBitmap::mirror(bool vertical, bool horizontal) {
    if (!m_pixels || m_locked) return false;
    // The mask turns with the pixels, or the transparent places would no longer match the picture.
    if (m_mask) DibMirror(*m_mask, vertical, horizontal);
    return DibMirror(*m_pixels, vertical, horizontal);
}

}  // namespace kx
