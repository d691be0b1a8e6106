// The page device: glyphs.

#include <GfxFont.h>
#include <PDFDoc.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/pdf4/record/clip_state.h"
#include "engine/pdf4/record/graphics_state.h"
#include "engine/pdf4/record/page_device.h"

namespace kx::pdf {

namespace {

// ISO 32000-1 9.3.6
struct RenderMode {
    int number;

    bool fills() const { return (number & 3) == 0 || (number & 3) == 2; }
    bool strokes() const { return (number & 3) == 1 || (number & 3) == 2; }
    bool clips() const { return number & 4; }
};

double Length(CanvasPoint vector) { return std::hypot(vector.x, vector.y); }

// Type 3 fonts have no standard glyph size relative to the em.
double HeightOfType3Glyphs(Gfx8BitFont& font) {
    const double* box = font.getFontBBox();
    const double height = std::fabs((box[3] - box[1]) * font.getFontMatrix()[3]);
    double sum = 0, count = 0;
    for (int code = 0; code < 256; ++code)
        if (const double width = std::fabs(font.getWidth(static_cast<unsigned char>(code))); width > 0)
            sum += width, ++count;
    // Letters are about half as wide as they are high. The font box is used unless it is very different from
    // that.
    const double guessed = count > 0 ? 2 * sum / count : 1;
    return height > guessed / 3 && height < guessed * 1.5 ? height : guessed;
}

PdfFontBinding BindingOf(const GfxState& state, GfxFont& font, uint64_t id) {
    PdfFontBinding binding{
        .font = id, .isVertical = font.getWMode() != 0, .isType3 = font.getType() == fontType3};
    CanvasPoint right, up;
    state.getFontTransMat(&right.x, &right.y, &up.x, &up.y);
    binding.right = {right.x * state.getHorizScaling(), right.y * state.getHorizScaling()};
    binding.down = {-up.x, -up.y};
    binding.size = Length(up) * (binding.isType3 ? HeightOfType3Glyphs(static_cast<Gfx8BitFont&>(font)) : 1);
    const CanvasPoint forward = binding.isVertical ? binding.down : binding.right;
    binding.direction =
        (ToInt(std::round(std::atan2(forward.y, forward.x) * 180 / std::numbers::pi)) + 360) % 360;
    return binding;
}

// The page text of a character: ligatures are expanded, so that a search finds them.
std::u32string_view Spelled(const char32_t& character) {
    constexpr char32_t kFirstLigature = 0xFB00;
    constexpr std::u32string_view kLigatures[] = {U"ff", U"fi", U"fl", U"ffi", U"ffl", U"st", U"st"};
    if (character - kFirstLigature < std::size(kLigatures)) return kLigatures[character - kFirstLigature];
    const bool isCharacter = character < 0xD800 || (character > 0xDFFF && character <= 0x10FFFF);
    return {&character, isCharacter ? 1u : 0u};
}

}  // namespace

void PdfPageDevice::beginString(GfxState* state, const GooString*) {
    guard([&] {
        CurrentString& string = frame().string = {};
        GfxFont* const font = state->getFont().get();
        if (!font) return;
        string.font = m_source.fonts.lookup(*font, m_source.document.getXRef());
        string.binding = BindingOf(*state, *font, string.font->id);
        const CanvasPoint em = string.binding.isVertical ? string.binding.down : string.binding.right;
        if (state->getFontSize() != 0)
            string.spacing = state->getCharSpace() / state->getFontSize() * Length(em) *
                             (string.binding.isVertical ? -1 : 1);
    });
}

// Determined at the first glyph, not earlier: for a pattern the core changes the rendering mode after
// beginString.
const PdfPageDevice::TextLook& PdfPageDevice::lookOfString(GfxState& state) {
    std::optional<TextLook>& look = frame().string.look;
    if (look) return *look;
    const RenderMode mode{state.getRender()};
    const bool isType3 = frame().string.binding.isType3;
    look = {.paint = {.isFilled = mode.fills() || (isType3 && mode.strokes())},
            .style = styleOf(state, FillColourOf(state)),
            .addsToClip = mode.clips()};
    if (mode.strokes() && !isType3)
        look->paint.stroke = {StrokeColourOf(state), state.getTransformedLineWidth()};
    return *look;
}

void PdfPageDevice::addGlyph(RunGlyph glyph, std::span<const Unicode> characters) {
    const CurrentString& string = frame().string;
    std::u32string text;
    for (const char32_t character : characters.first(string.font->hasText ? characters.size() : 0))
        text += Spelled(character);
    if (text.empty()) text.push_back(0);
    glyph.advance /= static_cast<float>(text.size());
    const CanvasPoint forward = string.binding.forward();
    for (const char32_t character : text) {
        RunGlyph next{
            .pen = {glyph.pen.x + forward.x * glyph.advance, glyph.pen.y + forward.y * glyph.advance},
            .advance = glyph.advance};
        glyph.unicode = character;
        frame().list.addGlyph(std::exchange(glyph, std::move(next)), string.binding, string.look->paint,
                              string.look->style);
    }
}

void PdfPageDevice::drawChar(GfxState* state, double x, double y, double dx, double dy, double originX,
                             double originY, CharCode code, int, const Unicode* characters,
                             int characterCount) {
    guard([&] {
        const CurrentString& string = frame().string;
        if (!string.font || !string.font->typeface) return;
        const std::span text(characters, characters ? characterCount : 0);
        const CanvasPoint forward = string.binding.forward();
        RunGlyph glyph;
        CanvasPoint step, shift;
        state->transform(x, y, &glyph.pen.x, &glyph.pen.y);
        state->transformDelta(dx, dy, &step.x, &step.y);
        state->transformDelta(-originX, -originY, &shift.x, &shift.y);
        const double advance = std::max(step.x * forward.x + step.y * forward.y - string.spacing, 0.0);
        glyph.advance = static_cast<float>(advance);
        glyph.shape = string.font->typeface->glyph(
            code, text.size() == 1 && string.font->hasText ? text[0] : 0,
            string.binding.isVertical ? 0 : DivOrZero(advance, Length(string.binding.right)));
        glyph.originShift = {static_cast<float>(shift.x), static_cast<float>(shift.y)};
        if (lookOfString(*state).addsToClip) {
            CanvasPath outline = glyph.shape ? glyph.shape->outline() : CanvasPath();
            outline.transform(string.binding.matrixAt(glyph.origin()));
            if (!m_textClip) m_textClip.emplace();
            m_textClip->addPath(outline);
        }
        addGlyph(std::move(glyph), text);
    });
}

void PdfPageDevice::endTextObject(GfxState*) {
    guard([&] {
        if (m_textClip) ClipToPath(currentClip(), *std::exchange(m_textClip, std::nullopt), {});
    });
}

// ---- Type 3 fonts. The core runs a glyph's procedure only at its first use, which is recorded in a separate
// list.

bool PdfPageDevice::beginType3Char(GfxState* state, double, double, double, double, CharCode code,
                                   const Unicode* characters, int characterCount) {
    bool isDone = true;
    guard([&] {
        const CurrentString& string = frame().string;
        if (!string.font || !string.binding.isType3) return;
        const std::span text(characters, characters ? characterCount : 0);
        const double width =
            static_cast<Gfx8BitFont&>(*state->getFont()).getWidth(static_cast<unsigned char>(code));
        // The current matrix is already that of the glyph.
        RunGlyph glyph{.shape = string.font->type3.find(code, lookOfString(*state).style.colour),
                       .pen = {state->getCTM()[4], state->getCTM()[5]},
                       .advance = static_cast<float>(std::fabs(width) * Length(string.binding.right))};
        if (glyph.shape) return addGlyph(std::move(glyph), text);
        beginFrame({});
        frame().type3 = {code, std::move(glyph), {text.begin(), text.end()}};
        isDone = false;
    });
    return isDone;
}

void PdfPageDevice::type3D1(GfxState* state, double, double, double, double, double, double) {
    // The operator means nothing outside a glyph.
    if (m_frames.size() == 1 || !m_frames[m_frames.size() - 2].string.binding.isType3) return;
    frame().type3.isStencil = true;
    state->setFillOpacity(1);
    state->setStrokeOpacity(1);
    state->setBlendMode(gfxBlendNormal);
}

void PdfPageDevice::endType3Char(GfxState*) {
    guard([&] {
        Type3Glyph recorded = std::move(frame().type3);
        DisplayList drawing = endFrame();
        const CurrentString& string = frame().string;
        const std::optional<CanvasMatrix> toEm = string.binding.matrixAt(recorded.glyph.pen).inverse();
        if (!toEm || !string.look) return;
        m_sharedBytes += MemorySizeOf(drawing);
        recorded.glyph.shape = std::make_shared<PdfGlyph>(std::move(drawing), *toEm, recorded.isStencil);
        string.font->type3.add(recorded.code, string.look->style.colour, recorded.glyph.shape);
        addGlyph(std::move(recorded.glyph), recorded.characters);
    });
}

}  // namespace kx::pdf
