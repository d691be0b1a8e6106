// The page device: images and their masks.

#include <GfxState.h>

#include <algorithm>
#include <cmath>

#include "engine/pdf4/items/soft_mask.h"
#include "engine/pdf4/record/graphics_state.h"
#include "engine/pdf4/record/page_device.h"

namespace kx::pdf {

namespace {

// An image fills the unit square of user space, its first row on top.
CanvasMatrix placeImage(const GfxState& state) { return Concat(CtmOf(state), {1, 0, 0, 0, -1, 1}); }

// Some programs draw a picture as hundreds of images of one row each.
bool IsStrip(const ImageSamples& image, const CanvasMatrix& placement) {
    constexpr double kThickest = 11;  // base units
    // Stencils carry no colours and are never strips. Elements 1 and 3 are the skew terms, so a
    // turned or slanted row counts as an ordinary image. Element 4 is the height of the row on the
    // page, and its sign only tells which way the row faces.
    return image.colours && image.height == 1 && placement[1] == 0 && placement[3] == 0 &&
           std::fabs(placement[4]) < kThickest;
}

// A stencil mask has no colour map and so no matte; only a soft mask can have one.
const GfxColor* MatteOf(const std::optional<ImageSamples>& mask) {
    return mask && mask->colours ? mask->colours->getMatteColor() : nullptr;
}

// The image was blended with this colour through its mask when the file was made. What is left without the
// colour is premultiplied, and needs the mask no more.
void RemoveMatte(PdfImageContent& content, CanvasColor matte) {
    // Needs rows of 32 bits, which decodeImage sees to when there is a matte, and works in place,
    // so it must run before the content is shared.
    if (!content.bitmap || !content.mask) return;
    PixelBlock& image = *content.bitmap;
    // Pixels and opacities are walked in step. When the sizes differ, the picture keeps its
    // blended colours and its mask.
    if (image.width != content.mask->width || image.height != content.mask->height) return;
    for (int32_t y = 0; y < image.height; ++y) {
        const std::span pixels(reinterpret_cast<CanvasColor*>(image.row(y)), image.width);
        const uint8_t* opacities = content.mask->row(y);
        for (CanvasColor& pixel : pixels) {
            const uint8_t opacity = *opacities++;
            // The part of the blended value that came from the matte. With a matte of 255, an
            // opacity of 51 and a blended value of 214, the matte gave 204; the remaining 10 is
            // the colour 50 at one fifth opacity.
            const CanvasColor added = matte.faded(255 - opacity);
            const auto rest = [opacity](int32_t blended, int32_t part) {
                // Rounding or lossy compression can push the difference below zero or above the
                // opacity, and a premultiplied component must not exceed its alpha.
                return static_cast<uint8_t>(std::clamp<int32_t>(blended - part, 0, opacity));
            };
            pixel = {rest(pixel.red, added.red), rest(pixel.green, added.green), rest(pixel.blue, added.blue),
                     opacity};
        }
    }
    // The opacity is now in the pixels; keeping the mask would apply it twice.
    content.mask = nullptr;
}

}  // namespace

// Decodes an image no finer than its place on the page needs, or returns the content that an
// earlier call decoded from the same object.
std::shared_ptr<const PdfImageContent> PdfPageDevice::decodeImage(const ImageCall& call,
                                                                  const CanvasMatrix& placement,
                                                                  bool isStrip) {
    const CanvasPoint shown = placement.scale();
    const ImageDecoder decoder({ToInt(std::ceil(shown.x)), ToInt(std::ceil(shown.y))},
                               [this] { reportProgress(); });
    // Only an indirect object has a number to be found by again. Inline images and strips are
    // decoded at each call.
    const bool isShared = !isStrip && call.ref && call.ref->isRef();
    // The reduction is part of the key: an image shown as a thumbnail and again at full size is
    // decoded twice, so the large one is not drawn from the small samples. The 0 of an unshared
    // image is never used to return or store content.
    const std::pair key(isShared ? call.ref->getRefNum() : 0, decoder.reductionOf(call.image));
    if (const auto known = m_images.find(key); isShared && known != m_images.end()) return known->second;

    auto content = std::make_shared<PdfImageContent>();
    content->interpolates = call.interpolates;
    if (call.mask) content->mask = decoder.decodeMask(*call.mask);
    const GfxColor* const matte = MatteOf(call.mask);
    // A stencil is read as a mask. RemoveMatte casts rows to CanvasColor, so a matte forces 32
    // bits, as does a strip; otherwise the decoder picks the format.
    content->bitmap = !call.image.colours ? decoder.decodeMask(call.image)
                      : isStrip || matte  ? decoder.decodeTo32Bits(call.image)
                                          : decoder.decodeImage(call.image);
    if (matte)
        RemoveMatte(*content,
                    CanvasColor::fromWord(OpaqueColourOf(*call.image.colours->getColorSpace(), *matte)));
    // Counted once per decoding; a picture found in m_images adds nothing more.
    m_sharedBytes += content->memorySize();
    if (isShared) m_images[key] = content;
    return content;
}

// Returns false if the samples were not read.
bool PdfPageDevice::recordImage(GfxState& state, const ImageCall& call) {
    // Stays false when the image is outside the clip or has no size, since the lambda then returns
    // before decoding. The callers for inline images rely on this to get past the samples.
    bool wasRead = false;
    guard([&] {
        const CanvasMatrix placement = placeImage(state);
        if (!HasArea(Intersection(placement.mapRect(kUnitSquare), currentClip().box)) ||
            placement.meanScale() == 0)
            return;
        const bool isStrip = !call.mask && IsStrip(call.image, placement);
        auto picture = std::make_unique<PdfPictureItem>(decodeImage(call, placement, isStrip), placement);
        wasRead = true;
        // An image brings its own colours and takes only the opacity of the state; a stencil is
        // painted in the fill colour.
        const ItemStyle style =
            styleOf(state, call.image.colours ? FillOpacityOf(state) : FillColourOf(state));
        // A strip whose bitmap is missing goes the ordinary way.
        if (isStrip && picture->content().bitmap)
            frame().list.addStrip(std::move(picture), style);
        else
            frame().list.add(std::move(picture), style);
    });
    return wasRead;
}

// The samples of an inline image are in the content stream before the next operator: the core's default
// implementation skips them.

void PdfPageDevice::drawImageMask(GfxState* state, Object* ref, ::Stream* stream, int width, int height,
                                  bool invert, bool interpolate, bool isInline) {
    // The null colour map marks the samples as a stencil for decodeImage and IsStrip. After a
    // failure the core's version is not run either.
    if (!recordImage(*state, {ref, {stream, width, height, nullptr, invert}, {}, interpolate}) && !m_failure)
        OutputDev::drawImageMask(state, ref, stream, width, height, invert, interpolate, isInline);
}

void PdfPageDevice::drawImage(GfxState* state, Object* ref, ::Stream* stream, int width, int height,
                              GfxImageColorMap* colours, bool interpolate, const int* colourKey,
                              bool isInline) {
    if (!recordImage(*state, {ref, {stream, width, height, colours, false, colourKey}, {}, interpolate}) &&
        !m_failure)
        OutputDev::drawImage(state, ref, stream, width, height, colours, interpolate, colourKey, isInline);
}

void PdfPageDevice::drawMaskedImage(GfxState* state, Object* ref, ::Stream* stream, int width, int height,
                                    GfxImageColorMap* colours, bool interpolate, ::Stream* mask,
                                    int maskWidth, int maskHeight, bool maskInvert, bool) {
    // This mask has no colour map, so there is no matte and the picture keeps the mask. The result
    // is ignored because an inline image cannot have a mask stream.
    recordImage(*state, {ref,
                         {stream, width, height, colours},
                         ImageSamples{mask, maskWidth, maskHeight, nullptr, maskInvert},
                         interpolate});
}

// Passes on the colour map of the mask, through which decodeImage finds a matte.
void PdfPageDevice::drawSoftMaskedImage(GfxState* state, Object* ref, ::Stream* stream, int width, int height,
                                        GfxImageColorMap* colours, bool interpolate, ::Stream* mask,
                                        int maskWidth, int maskHeight, GfxImageColorMap* maskColours, bool) {
    recordImage(*state, {ref,
                         {stream, width, height, colours},
                         ImageSamples{mask, maskWidth, maskHeight, maskColours},
                         interpolate});
}

// The stencil is a mask for the pattern that the core paints next.
void PdfPageDevice::setSoftMaskFromImageMask(GfxState* state, Object* ref, ::Stream* stream, int width,
                                             int height, bool invert, bool, double*) {
    // Unlike recordImage, this does not test the clip: leaving out an invisible stencil would
    // leave the pattern unmasked. Only the alpha of the list counts, so the item needs no style.
    guard([&] {
        const CanvasMatrix placement = placeImage(*state);
        DisplayList stencil;
        stencil.push_back(std::make_unique<PdfPictureItem>(
            decodeImage({ref, {stream, width, height, nullptr, invert}}, placement, false), placement));
        applySoftMask(std::make_shared<SoftMask>(std::move(stencil), SoftMask::Source::alpha));
    });
}

}  // namespace kx::pdf
