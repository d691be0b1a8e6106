// The page device: glyphs.

#include <Gfx.h>
#include <GfxFont.h>
#include <PDFDoc.h>
#include <UTF.h>
#include <UnicodeTypeTable.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/common/text/characters.h"
#include "engine/common/text/scripts.h"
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

// Takes ownership of an array that the core has allocated.
std::u32string Adopted(Unicode* characters, int count) {
    const std::unique_ptr<Unicode, void (*)(void*)> owner(characters, gfree);
    return {characters, characters + count};
}

bool IsBlankCharacter(char32_t c) { return c < ' ' || IsSpaceOrNbspCode(c) || c == kByteOrderMark; }

bool IsPattern(const GfxColorSpace& space) { return space.getMode() == csPattern; }

// Ligatures, the forms that Arabic letters take among others, the radicals of Chinese signs, and the marks of
// vertical writing.
bool IsPresentationForm(char32_t c) {
    return (c >= 0xFB00 && c <= 0xFB06) || (c >= 0xFB50 && IsHebrewOrArabicForm(c)) ||
           (c >= 0x2E80 && c <= 0x2FDF) || (c >= 0xFE10 && c <= 0xFE18) || (c >= 0xFE31 && c <= 0xFE48);
}

// A character as users type it in a search.
std::u32string Spelled(char32_t character) {
    if (IsPresentationForm(character)) {
        const Unicode form = character;
        int count = 0;
        Unicode* const letters = unicodeNormalizeNFKC(&form, 1, &count, nullptr);
        std::u32string text = Adopted(letters, count);
        // The text of a vowel sign has a space in front to carry it.
        if (text.size() > 1 && text[0] == ' ') text.erase(0, 1);
        return text;
    }
    const bool isCharacter = character < 0xD800 || (character > 0xDFFF && character <= 0x10FFFF);
    return std::u32string(isCharacter ? 1 : 0, character);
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
        if (!string.binding.isType3) fillStrokeOfString(*state);
    });
}

// The core fills text with patterns, but does not stroke it with them. So it gets a state in which the
// pattern is that of the fill, and the clip that it asks for is the stroke. It saves another state for the
// string, and with that this one is restored.
void PdfPageDevice::fillStrokeOfString(GfxState& state) {
    const RenderMode mode{state.getRender()};
    const bool isFilledWithPattern = mode.fills() && IsPattern(*state.getFillColorSpace());
    if (!mode.strokes() || mode.clips() || isFilledWithPattern || !IsPattern(*state.getStrokeColorSpace()))
        return;
    frame().string.look = {.paint = {.isFilled = mode.fills()},
                           .style = styleOf(state, FillColourOf(state)),
                           .addsToClip = true};
    m_textClip = TextClip{.stroke = StrokeStyle{.width = state.getTransformedLineWidth()}};
    m_core->saveState();
    m_strokeStates.push_back(m_clips.size());
    GfxState& filled = *m_core->getState();
    filled.setFillColorSpace(filled.getStrokeColorSpace()->copy());
    filled.setFillColor(filled.getStrokeColor());
    filled.setFillPattern(filled.getStrokePattern() ? filled.getStrokePattern()->copy() : nullptr);
    filled.setFillOpacity(filled.getStrokeOpacity());
    filled.setRender(0);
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

void PdfPageDevice::addGlyph(RunGlyph glyph, std::u32string_view characters) {
    if (m_actualText) return addGlyphOfSpan(std::move(glyph));
    // Some programs write text with two bytes for each character in fonts that have one.
    const bool isRead = characters.find_first_not_of(U'\0') != characters.npos;
    if (!isRead && !glyph.shape && glyph.advance == 0) return;
    std::u32string text;
    for (const char32_t character : characters) text += Spelled(character);
    addCharacters(std::move(glyph), text);
}

// The room of a ligature is divided among its letters. An Arabic one may be drawn before or after the letters
// on its right, so its left letter gets all the room, which leaves no gap on either side.
void PdfPageDevice::addCharacters(RunGlyph glyph, std::u32string_view text) {
    const CurrentString& string = frame().string;
    std::u32string inVisualOrder(text.empty() ? std::u32string_view(U"", 1) : text);
    const bool isRightToLeft = std::ranges::all_of(inVisualOrder, IsHebrewOrArabic);
    if (isRightToLeft)
        std::ranges::reverse(inVisualOrder);
    else
        glyph.advance /= static_cast<float>(inVisualOrder.size());
    const CanvasPoint forward = string.binding.forward();
    for (const char32_t character : inVisualOrder) {
        RunGlyph next{
            .pen = {glyph.pen.x + forward.x * glyph.advance, glyph.pen.y + forward.y * glyph.advance},
            .advance = isRightToLeft ? 0 : glyph.advance};
        glyph.unicode = character;
        frame().list.addGlyph(std::exchange(glyph, std::move(next)), string.binding, string.look->paint,
                              string.look->style);
    }
}

// ---- Spans that say what they read. Each glyph takes one character, and the last one all that are left.

void PdfPageDevice::beginActualText(GfxState*, const GooString* text) {
    guard([&] {
        Unicode* characters = nullptr;
        const int count = TextStringToUCS4(text->toStr(), &characters);
        m_actualText = ActualText{.rest = Adopted(characters, count)};
        std::ranges::replace_if(m_actualText->rest, IsBlankCharacter, U' ');
    });
}

void PdfPageDevice::addGlyphOfSpan(RunGlyph glyph) {
    constexpr char32_t kSoftHyphen = 0xAD;  // seen only where it ends a line
    std::u32string& rest = m_actualText->rest;
    // A glyph that reads as a space would not be shown when the page is reflowed.
    const bool hasInk = glyph.shape && !glyph.shape->isBlank();
    for (; hasInk && rest.starts_with(U' '); rest.erase(0, 1)) addCharacters({.pen = glyph.pen}, U" ");
    if (!hasInk && rest.starts_with(kSoftHyphen)) return void(rest.erase(0, 1));
    m_actualText->lastGlyph = glyph;
    addCharacters(std::move(glyph), std::u32string_view(rest).substr(0, 1));
    rest.erase(0, 1);
}

void PdfPageDevice::endActualText(GfxState* state) {
    guard([&] {
        const std::optional<ActualText> span = std::exchange(m_actualText, std::nullopt);
        if (!span || !span->lastGlyph || span->rest.empty() || !frame().string.font) return;
        lookOfString(*state);  // another string may have begun after that of the glyph
        RunGlyph end{.pen = span->lastGlyph->pen};
        if (!IsHebrewOrArabic(span->rest[0])) {
            const CanvasPoint forward = frame().string.binding.forward();
            end.pen.x += forward.x * span->lastGlyph->advance;
            end.pen.y += forward.y * span->lastGlyph->advance;
        }
        addCharacters(std::move(end), span->rest);
    });
}

// ---- Glyphs

void PdfPageDevice::drawChar(GfxState* state, double x, double y, double dx, double dy, double originX,
                             double originY, CharCode code, int, const Unicode* characters,
                             int characterCount) {
    guard([&] {
        const CurrentString& string = frame().string;
        if (!string.font || !string.font->typeface) return;
        const std::u32string text =
            string.font->textOf(code, {characters, characters ? size_t(characterCount) : 0});
        const CanvasPoint forward = string.binding.forward();
        RunGlyph glyph;
        CanvasPoint step, shift;
        state->transform(x, y, &glyph.pen.x, &glyph.pen.y);
        state->transformDelta(dx, dy, &step.x, &step.y);
        state->transformDelta(-originX, -originY, &shift.x, &shift.y);
        const double advance = std::max(step.x * forward.x + step.y * forward.y - string.spacing, 0.0);
        glyph.advance = static_cast<float>(advance);
        glyph.shape = string.font->typeface->glyph(
            code, text.size() == 1 ? text[0] : 0,
            string.binding.isVertical ? 0 : DivOrZero(advance, Length(string.binding.right)));
        glyph.originShift = {static_cast<float>(shift.x), static_cast<float>(shift.y)};
        if (lookOfString(*state).addsToClip) {
            CanvasPath outline = glyph.shape ? glyph.shape->outline() : CanvasPath();
            outline.transform(string.binding.matrixAt(glyph.origin()));
            if (!m_textClip) m_textClip.emplace();
            m_textClip->path.addPath(outline);
        }
        addGlyph(std::move(glyph), text);
    });
}

void PdfPageDevice::endTextObject(GfxState*) {
    guard([&] {
        // In a damaged file the end of a span is missing, and it must not take the text of the whole page.
        if (m_actualText && m_actualText->lastGlyph && m_actualText->rest.empty()) m_actualText.reset();
        if (!m_textClip) return;
        TextClip clip = *std::exchange(m_textClip, std::nullopt);
        if (!clip.stroke) return ClipToPath(currentClip(), std::move(clip.path), {});
        ClipToStroke(currentClip(), std::move(clip.path), {}, *std::move(clip.stroke));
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
        std::u32string text =
            string.font->textOf(code, {characters, characters ? size_t(characterCount) : 0});
        const double width =
            static_cast<Gfx8BitFont&>(*state->getFont()).getWidth(static_cast<unsigned char>(code));
        // The current matrix is already that of the glyph.
        RunGlyph glyph{.shape = string.font->type3.find(code, lookOfString(*state).style.colour),
                       .pen = {state->getCTM()[4], state->getCTM()[5]},
                       .advance = static_cast<float>(std::fabs(width) * Length(string.binding.right))};
        if (glyph.shape) return addGlyph(std::move(glyph), text);
        beginFrame({});
        frame().type3 = {code, std::move(glyph), std::move(text)};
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
