// The page device: images and their masks.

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
    return image.colours && image.height == 1 && placement[1] == 0 && placement[3] == 0 &&
           std::fabs(placement[4]) < kThickest;
}

}  // namespace

std::shared_ptr<const PdfImageContent> PdfPageDevice::decodeImage(const ImageCall& call,
                                                                  const CanvasMatrix& placement, bool isStrip) {
    const CanvasPoint shown = placement.scale();
    const ImageDecoder decoder({ToInt(std::ceil(shown.x)), ToInt(std::ceil(shown.y))},
                               [this] { reportProgress(); });
    const bool isShared = !isStrip && call.ref && call.ref->isRef();
    const std::pair key(isShared ? call.ref->getRefNum() : 0, decoder.reductionOf(call.image));
    if (const auto known = m_images.find(key); isShared && known != m_images.end()) return known->second;

    auto content = std::make_shared<PdfImageContent>();
    content->interpolates = call.interpolates;
    if (call.mask) content->mask = decoder.decodeMask(*call.mask);
    content->bitmap = !call.image.colours ? decoder.decodeMask(call.image)
                      : isStrip           ? decoder.decodeTo32Bits(call.image)
                                          : decoder.decodeImage(call.image);
    m_sharedBytes += content->memorySize();
    if (isShared) m_images[key] = content;
    return content;
}

// False when the samples were not read.
bool PdfPageDevice::recordImage(GfxState& state, const ImageCall& call) {
    bool wasRead = false;
    guard([&] {
        const CanvasMatrix placement = placeImage(state);
        if (!HasArea(Intersection(placement.mapRect(kUnitSquare), currentClip().box)) ||
            placement.meanScale() == 0)
            return;
        const bool isStrip = !call.mask && IsStrip(call.image, placement);
        auto picture = std::make_unique<PdfPictureItem>(decodeImage(call, placement, isStrip), placement);
        wasRead = true;
        const ItemStyle style =
            styleOf(state, call.image.colours ? FillOpacityOf(state) : FillColourOf(state));
        if (isStrip && picture->content().bitmap)
            frame().list.addStrip(std::move(picture), style);
        else
            frame().list.add(std::move(picture), style);
    });
    return wasRead;
}

// The samples of an inline image lie in the way of the operators: the core's own operations skip them.

void PdfPageDevice::drawImageMask(GfxState* state, Object* ref, ::Stream* stream, int width, int height,
                                  bool invert, bool interpolate, bool isInline) {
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
    recordImage(*state, {ref,
                         {stream, width, height, colours},
                         ImageSamples{mask, maskWidth, maskHeight, nullptr, maskInvert},
                         interpolate});
}

void PdfPageDevice::drawSoftMaskedImage(GfxState* state, Object* ref, ::Stream* stream, int width, int height,
                                        GfxImageColorMap* colours, bool interpolate, ::Stream* mask,
                                        int maskWidth, int maskHeight, GfxImageColorMap* maskColours, bool) {
    recordImage(*state, {ref,
                         {stream, width, height, colours},
                         ImageSamples{mask, maskWidth, maskHeight, maskColours},
                         interpolate});
}

// A stencil that is painted with a pattern, which follows.
void PdfPageDevice::setSoftMaskFromImageMask(GfxState* state, Object* ref, ::Stream* stream, int width,
                                             int height, bool invert, bool, double*) {
    guard([&] {
        const CanvasMatrix placement = placeImage(*state);
        DisplayList stencil;
        stencil.push_back(std::make_unique<PdfPictureItem>(
            decodeImage({ref, {stream, width, height, nullptr, invert}}, placement, false), placement));
        applySoftMask(std::make_shared<SoftMask>(std::move(stencil), SoftMask::Source::alpha));
    });
}

}  // namespace kx::pdf
