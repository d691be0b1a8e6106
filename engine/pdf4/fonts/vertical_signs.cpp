/*
 * Finds the outlines for vertical writing through two strings of equal length, in which a sign and
 * its vertical form share an index: PlainSign goes from form to sign, VerticalOutline from sign to
 * form.
 */
#include "engine/pdf4/fonts/vertical_signs.h"

#include <string_view>

namespace kx::pdf {

namespace {

constexpr std::u32string_view kSigns = U"、。，：；！？（）｛｝〔〕【】《》〈〉「」『』［］…‥—–＿";
constexpr std::u32string_view kVerticalForms =
    U"︑︒︐︓︔︕︖︵︶︷︸︹︺︻︼︽︾︿﹀﹁﹂﹃﹄﹇﹈︙︰︱︲︳";
static_assert(kSigns.size() == kVerticalForms.size());

constexpr std::u32string_view kTurnedSigns = U"ー〜～‐‖＝";  // without a character for the vertical form

// To the right, about the middle of an ideograph.
CanvasMatrix QuarterTurn(double width) {
    constexpr double kMiddle = -0.38;  // from the baseline
    // Keeps the point (width / 2, -0.38) in place: at width 1, the left end (0, -0.38) of a long
    // vowel mark goes to the top, (0.5, -0.88).
    return {0, -1, width / 2 + kMiddle, 1, 0, kMiddle - width / 2};
}

}  // namespace

char32_t PlainSign(char32_t character) {
    const size_t index = kVerticalForms.find(character);
    return index == kVerticalForms.npos ? character : kSigns[index];
}

CanvasPath VerticalOutline(const Typeface& typeface, char32_t character) {
    const size_t index = kSigns.find(character);
    // Glyph 0 means that the font lacks the character, which then falls back to the plain sign.
    const uint32_t form = index == kSigns.npos ? 0 : typeface.glyphOf(kVerticalForms[index]);
    if (form != 0) return typeface.readOutline(form);
    const uint32_t plain = typeface.glyphOf(character);
    CanvasPath outline = typeface.readOutline(plain);
    if (kTurnedSigns.find(character) != kTurnedSigns.npos)
        outline.transform(QuarterTurn(typeface.advance(plain)));
    return outline;
}

}  // namespace kx::pdf
