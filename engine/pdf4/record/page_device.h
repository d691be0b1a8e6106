// The output device for the PDF core that records display items instead of painting. Private to the PDF
// viewer, because it includes headers of the core. Paths, clips and groups are in page_device.cpp, the rest
// in page_device_text.cpp and page_device_images.cpp.
//
// No exception may pass through the core, which would leak. The device stores the first one, ignores all
// further calls, makes the core stop, and rethrows it from displayPage.
#pragma once

#include <OutputDev.h>

#include <deque>
#include <exception>
#include <map>

#include "engine/pdf4/fonts/font_entry.h"
#include "engine/pdf4/items/group_item.h"
#include "engine/pdf4/record/image_decoder.h"
#include "engine/pdf4/record/list_builder.h"
#include "engine/pdf4/record/page_source.h"

namespace kx::pdf {

class PdfPageDevice final : public OutputDev {
public:
    explicit PdfPageDevice(const PageSource& source) : m_source(source) {}

    DisplayList displayPage();
    PixelSize pageSize() const { return m_pageSize; }
    // Of the images, masks and clip paths that items share.
    size_t sharedBytes() const { return m_sharedBytes; }
    bool isWhole() const { return m_isWhole; }

private:
    // ---- What the core calls
    bool upsideDown() override { return true; }
    bool useDrawChar() override { return true; }
    bool interpretType3Chars() override { return true; }
    bool needNonText() override { return !m_source.isForText; }
    bool useShadedFills(int) override { return true; }
    bool useTilingPatternFill() override { return true; }
    bool useDrawForm() override;

    void startPage(int page, GfxState* state, XRef* xref) override;
    void saveState(GfxState* state) override;
    void restoreState(GfxState* state) override;

    void stroke(GfxState* state) override;
    void fill(GfxState* state) override { fillPath(*state, CanvasPath::FillRule::winding); }
    void eoFill(GfxState* state) override { fillPath(*state, CanvasPath::FillRule::evenOdd); }
    void clip(GfxState* state) override { clipPath(*state, CanvasPath::FillRule::winding); }
    void eoClip(GfxState* state) override { clipPath(*state, CanvasPath::FillRule::evenOdd); }
    void clipToStrokePath(GfxState* state) override;

    bool tilingPatternFill(GfxState* state, Gfx* gfx, Catalog* catalog, GfxTilingPattern* pattern,
                           const double* matrix, int x0, int y0, int x1, int y1, double xStep,
                           double yStep) override;
    bool functionShadedFill(GfxState* state, GfxFunctionShading* shading) override;
    bool axialShadedFill(GfxState* state, GfxAxialShading* shading, double, double) override;
    bool radialShadedFill(GfxState* state, GfxRadialShading* shading, double, double) override;
    bool gouraudTriangleShadedFill(GfxState* state, GfxGouraudTriangleShading* shading) override;
    bool patchMeshShadedFill(GfxState* state, GfxPatchMeshShading* shading) override;

    void beginTransparencyGroup(GfxState* state, const double* box, GfxColorSpace* space, bool isolated,
                                bool knockout, bool forSoftMask) override;
    void endTransparencyGroup(GfxState* state) override;
    void paintTransparencyGroup(GfxState* state, const double* box) override;
    void setSoftMask(GfxState* state, const double* box, bool alpha, ::Function* transfer,
                     GfxColor* backdrop) override;
    void clearSoftMask(GfxState* state) override;

    void beginActualText(GfxState* state, const GooString* text) override;
    void endActualText(GfxState* state) override;
    void beginString(GfxState* state, const GooString* text) override;
    void drawChar(GfxState* state, double x, double y, double dx, double dy, double originX, double originY,
                  ::CharCode code, int byteCount, const Unicode* characters, int characterCount) override;
    bool beginType3Char(GfxState* state, double x, double y, double dx, double dy, ::CharCode code,
                        const Unicode* characters, int characterCount) override;
    void type3D1(GfxState* state, double, double, double, double, double, double) override;
    void endType3Char(GfxState* state) override;
    void endTextObject(GfxState* state) override;

    void drawImageMask(GfxState* state, Object* ref, ::Stream* stream, int width, int height, bool invert,
                       bool interpolate, bool isInline) override;
    void setSoftMaskFromImageMask(GfxState* state, Object* ref, ::Stream* stream, int width, int height,
                                  bool invert, bool isInline, double* baseMatrix) override;
    void unsetSoftMaskFromImageMask(GfxState* state, double*) override { clearSoftMask(state); }
    void drawImage(GfxState* state, Object* ref, ::Stream* stream, int width, int height,
                   GfxImageColorMap* colours, bool interpolate, const int* colourKey, bool isInline) override;
    void drawMaskedImage(GfxState* state, Object* ref, ::Stream* stream, int width, int height,
                         GfxImageColorMap* colours, bool interpolate, ::Stream* mask, int maskWidth,
                         int maskHeight, bool maskInvert, bool) override;
    void drawSoftMaskedImage(GfxState* state, Object* ref, ::Stream* stream, int width, int height,
                             GfxImageColorMap* colours, bool interpolate, ::Stream* mask, int maskWidth,
                             int maskHeight, GfxImageColorMap* maskColours, bool) override;

    // ---- Our own
    struct TextLook {
        TextPaint paint;
        ItemStyle style;
        bool addsToClip = false;
    };
    // The string that is being shown.
    struct CurrentString {
        std::shared_ptr<PdfFontEntry> font;
        PdfFontBinding binding;
        double spacing = 0;            // between characters, in base units
        std::optional<TextLook> look;  // known from its first glyph on
    };
    // What the glyphs of a span read (ISO 32000-1 14.9.4), whatever their fonts say.
    struct ActualText {
        std::u32string rest;  // what they have not taken yet
        std::optional<RunGlyph> lastGlyph;
    };
    // The outlines of strings that become a clip when their text object ends.
    struct TextClip {
        CanvasPath path;                    // in base units
        std::optional<StrokeStyle> stroke;  // the clip is the stroke along the path, not its inside
    };
    struct Type3Glyph {
        ::CharCode code = 0;
        RunGlyph glyph;
        std::u32string characters;
        bool isStencil = false;
    };
    struct Group {
        DisplayList items;
        GroupStyle style;
        ItemClip clip;
        GfxColorSpace* space = nullptr;  // lives until the group is painted
        bool isPainted = false;          // else it becomes a soft mask
    };
    // A list that is being recorded, and the state of the group or glyph that it is for.
    struct Frame {
        ListBuilder list;
        CurrentString string;
        Group group;
        Type3Glyph type3;
    };
    struct ImageCall {
        Object* ref = nullptr;
        ImageSamples image;
        std::optional<ImageSamples> mask;
        bool interpolates = false;
    };

    template <typename Work>
    void guard(Work work) noexcept {
        if (m_failure) return;
        try {
            work();
        } catch (...) {
            m_failure = std::current_exception();
        }
    }
    void drawPage(bool (*mustStop)(void* self));
    void countStep();
    void reportProgress();

    Frame& frame() { return m_frames.back(); }
    ItemClip& currentClip() { return m_clips.back(); }
    ItemStyle styleOf(const GfxState& state, uint32_t colour);
    // Until endFrame, items are recorded in a separate list with this clip.
    void beginFrame(ItemClip clip);
    DisplayList endFrame();

    void fillPath(GfxState& state, CanvasPath::FillRule rule);
    void countFill(const CanvasRect& box);
    void clipPath(GfxState& state, CanvasPath::FillRule rule);
    template <typename Shading>
    bool fillShaded(GfxState& state, Shading& shading);
    void applySoftMask(std::shared_ptr<SoftMask> mask);

    const TextLook& lookOfString(GfxState& state);
    void fillStrokeOfString(GfxState& state);
    void addGlyph(RunGlyph glyph, std::u32string_view characters);
    void addGlyphOfSpan(RunGlyph glyph);
    void addCharacters(RunGlyph glyph, std::u32string_view text);

    bool recordImage(GfxState& state, const ImageCall& call);
    std::shared_ptr<const PdfImageContent> decodeImage(const ImageCall& call, const CanvasMatrix& placement,
                                                       bool isStrip);

    const PageSource& m_source;
    Gfx* m_core = nullptr;  // while it interprets the page
    PixelSize m_pageSize;
    std::deque<Frame> m_frames{1};     // the page's first
    std::vector<ItemClip> m_clips{1};  // one for each saved state and frame
    Group m_endedGroup;                // until it is painted or becomes a soft mask
    int32_t m_softMaskDepth = 0;       // how many of the open groups are soft masks
    std::optional<TextClip> m_textClip;
    std::optional<ActualText> m_actualText;
    std::vector<size_t> m_strokeStates;  // the depths at which fillStrokeOfString has saved the state
    // By object number and reduction.
    std::map<std::pair<int, int32_t>, std::shared_ptr<const PdfImageContent>> m_images;
    size_t m_sharedBytes = 0;
    double m_steps = 0;  // of some operators each, or for a part of the page that is filled
    std::exception_ptr m_failure;
    bool m_isWhole = true;
};

}  // namespace kx::pdf
