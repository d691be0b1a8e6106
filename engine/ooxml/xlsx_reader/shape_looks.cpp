/*
 * Translates DrawingML fills, lines, shadows and text bodies into what the workbook's shapes hold.
 * applyLooks sets the looks of one object through the functions for fills, lines and shadows, and
 * FillFromDrawing reduces a gradient to two colours and a direction. ShapeTextFromDrawing joins
 * the paragraphs to one text and gets a font for each piece from FontOf, which layers properties
 * with ApplyRunProperties. Fonts and pictures go through the file, so one has to be at hand for
 * text and for fills with pictures.
 */
#include "engine/ooxml/xlsx_reader/shape_looks.h"

#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/drawing/resolved_look.h"
#include "engine/ooxml/math/math_letters.h"
#include "engine/ooxml/xlsx_reader/xlsx_reader.h"
#include "engine/shape/geometry/shape_item.h"

namespace kx::xlsx {

using namespace sheet;

namespace {

// Red and blue are in opposite order in the two models, hence the swap.
ColorValue ValueOf(const std::optional<dml::ResolvedColor>& color, ColorValue otherwise) {
    return color ? ExplicitColor(SwapRedBlue(color->color)) : otherwise;
}

void ApplyGradient(const dml::DmlGradientFill& drawn, const dml::ColorContext& colors, xlsFillAttr& fill) {
    using enum GradientType;
    // The fill then keeps the plain colour that FillFromDrawing set before.
    if (drawn.stops.empty()) return;
    std::vector<dml::DmlGradientStop> stops = drawn.stops;
    // The first and last stop are picked by index below, so they must be in order of position.
    // Those at the same position keep their order.
    std::ranges::stable_sort(stops, {}, &dml::DmlGradientStop::position);
    const auto colorOf = [&](size_t stop) {
        return ValueOf(stops[stop].holder.getColor(colors), fill.foreColor);
    };
    // Equal ends with something between them run out and back: red, blue, red gives red and blue,
    // the latter from stop 3 / 2 = 1.
    const bool returns = stops.size() > 2 && colorOf(0) == colorOf(stops.size() - 1);
    fill.set(xlsFillAttr::kSolid, colorOf(0), colorOf(returns ? stops.size() / 2 : stops.size() - 1));

    if (drawn.path == dml::DmlGradientFill::Path::linear) {
        constexpr GradientType kByEighth[] = {across, diagonalDown, down, diagonalUp};
        // The angle is rounded to the nearest eighth of a turn: 50 gives 72 / 45 = 1, and 350
        // gives 372 / 45 = 8, which wraps to 0. Opposite directions share a type and differ in the
        // variant: 225 gives 5, so the type of 1 with variant 2.
        const int32_t eighth = (dml::NormalDegrees(drawn.angle.value_or(0)) + 22) / 45 % 8;
        return fill.setGradient(kByEighth[eighth % 4], returns ? 3 : eighth < 4 ? 1 : 2);
    }
    const dml::RelativeRect point = drawn.focusRect.inWholePercent();
    // Only a focus with both sides at multiples of 100 percent can be a corner. The others spread
    // from the centre.
    if (point.left % 100 != 0 || point.top % 100 != 0 || point.isWhole()) return fill.setGradient(centre, 1);
    // Left adds 1 and top adds 2: a focus at left 100 and top 0 is variant 2, and one with both at
    // 100 is variant 4.
    fill.setGradient(corner, 1 + (point.left > 0) + 2 * (point.top > 0));
}

xlsShadow XlsxShadowFromEffects(const dml::ResolvedShadow& shadow) {
    constexpr double kFixedUnit = 65536;
    // Fixed point with 16 bits for the fraction: 0.5 becomes 32768.
    const auto fixed = [](double value) { return ToInt(value * kFixedUnit); };
    // A soft edge hides a smaller difference, and the programs that read XLS files show it as a much larger
    // one.
    constexpr double kHardlySeen = 0.05;
    // A scale of 1.03 leaves an offset shadow, 1.1 makes a rich one, and so does a slant of
    // whatever size.
    const bool isScaled = std::abs(shadow.scaleX - 1) > kHardlySeen ||
                          std::abs(shadow.scaleY - 1) > kHardlySeen || shadow.slantX != 0 ||
                          shadow.slantY != 0;
    return {.kind = isScaled ? xlsShadow::Kind::rich : xlsShadow::Kind::offset,
            .color = ValueOf(shadow.color, 0),
            .opacity = shadow.color.alpha,
            .blur = EmuToTwips(shadow.blur),
            .offset = {EmuToTwips(shadow.offset.x), EmuToTwips(shadow.offset.y)},
            .scale = {fixed(shadow.scaleX), fixed(shadow.slantX), fixed(shadow.slantY), fixed(shadow.scaleY)},
            .origin = {fixed(shadow.originX), fixed(shadow.originY)}};
}

TextAlignX AlignmentOf(std::optional<dml::TextAlignment> alignment) {
    using enum dml::TextAlignment;
    if (!alignment || alignment == left) return TextAlignX::left;
    if (alignment == right) return TextAlignX::right;
    // Kinds that are not named here end up centred.
    return alignment == justified || alignment == justifiedLow ? TextAlignX::justify : TextAlignX::centre;
}

// `inherited` may be null, like `own`.
xlsFont FontOf(XlsxWorkbook& file, const dml::DmlRunProperties* own, const dml::DmlRunProperties* inherited,
               const dml::StyleMatrixReference* fontRef) {
    // In twips, so 11 points.
    constexpr int32_t kUsualHeight = 220;
    const dml::ColorContext colors{&file.theme.colorScheme};
    xlsFont font{.name = file.workbook.fonts[0].name, .height = kUsualHeight};
    // Without a reference, or with one that is not "major", the text has the minor font.
    const auto& themeFonts =
        fontRef && fontRef->fontIdx == "major" ? file.theme.majorFont : file.theme.minorFont;
    if (themeFonts && !themeFonts->latin.empty()) font.name = RefString(themeFonts->latin);
    if (fontRef) font.color = ValueOf(fontRef->color.getColor(colors), font.color);

    // The order matters: own properties come last and override inherited ones. What neither gives
    // stays as the theme and the reference set it.
    for (const dml::DmlRunProperties* run : {inherited, own}) {
        if (run) ApplyRunProperties(*run, {file.theme}, font);
    }
    return font;
}

void ApplyBodyProperties(const dml::BodyProperties& body, ShapeText& text) {
    using enum dml::TextDirection;
    text.insets = {body.lIns, body.tIns, body.rIns, body.bIns};
    text.wrap = body.wrap;
    if (body.anchor == dml::TextAnchor::center) text.vertical = TextAlignY::centre;
    if (body.anchor == dml::TextAnchor::bottom) text.vertical = TextAlignY::bottom;
    // Vertical text is a turn of the whole block, added to the rotation that the body has anyway.
    const int32_t flow = body.vert == vert || body.vert == eaVert ? 90 : body.vert == vert270 ? 270 : 0;
    // Adding 45 before dividing rounds to the nearest quarter turn: a rotation of 30 with vertical
    // text gives 165, then 90. A rotation of 330 gives 375, which is 15 after a full turn, and so
    // 0.
    text.rotation = dml::NormalDegrees(body.rot + flow + 45) / 90 * 90;
}

}  // namespace

void ApplyRunProperties(const dml::DmlRunProperties& run, const dml::ThemeContext& theme, xlsFont& font) {
    constexpr int32_t kHundredthsPerTwip = 5;
    // Sizes come in hundredths of a point and a twip is a twentieth, so 1100 becomes 220.
    if (run.size) font.height = *run.size / kHundredthsPerTwip;
    SetIfGiven(font.bold, run.bold);
    SetIfGiven(font.italic, run.italic);
    // An underline of `none` is given too, and takes away an inherited one.
    if (run.underline) {
        font.underline = run.underline != dml::Underline::none;
        font.underlineIsDouble = run.underline == dml::Underline::dbl;
    }
    if (run.strike) font.strikeout = run.strike != dml::Strike::none;
    // Only the sign counts. How far the letters are raised or lowered is not kept.
    if (run.baseline)
        font.script = *run.baseline > 0   ? FontScript::superscript
                      : *run.baseline < 0 ? FontScript::subscript
                                          : FontScript::normal;
    // A font has a single colour, so a fill with several gives its first.
    font.color = ValueOf(dml::ResolvedFill{run.fill.get(), theme.colors()}.firstColor(), font.color);
    const std::u16string face = theme.theme.resolveThemeFontRef(run.fonts.latin);
    // A name that still begins with "+" is a theme reference that was not resolved, and must not
    // replace a real font name.
    if (!face.empty() && !face.starts_with(u'+')) font.name = RefString(face);
}

void XlsxFillFromDrawing(XlsxWorkbook& file, const dml::ResolvedFill& drawn, xlsFillAttr& fill) {
    FillFromDrawing(drawn, std::bind_front(&XlsxWorkbook::pictureIndexOf, &file), fill);
}

void FillFromDrawing(const dml::ResolvedFill& drawn, const PictureIndexOf& pictureIndexOf,
                     xlsFillAttr& fill) {
    const std::optional<dml::ResolvedColor> first = drawn.firstColor();
    // This plain fill is the base that the kinds below refine, and what remains if they cannot.
    fill.set(first ? xlsFillAttr::kSolid : xlsFillAttr::kNone, ValueOf(first, kAutomaticBackground));
    if (!drawn.fill) return;
    if (const auto* gradient = drawn.fill->as<dml::DmlGradientFill>()) {
        ApplyGradient(*gradient, drawn.colors, fill);
        fill.turns = gradient->rotateWithShape;
    } else if (const auto* pattern = drawn.fill->as<dml::DmlPatternFill>(); pattern && pattern->pattern) {
        // Patterns are numbered from 1, so the first one becomes kFirstPattern. The colours go in
        // the other way round than might be expected: the drawing's second colour first, and its
        // first colour second.
        fill.set(xlsFillAttr::kFirstPattern + *pattern->pattern - 1,
                 ValueOf(pattern->getSecondColor(drawn.colors), kAutomaticBackground),
                 ValueOf(first, kAutomaticForeground));
    } else if (const auto* blip = drawn.fill->as<dml::DmlBlipFill>(); blip && pictureIndexOf) {
        fill.pictureIndex = pictureIndexOf(blip->part, blip->relationId);
        const std::optional<PictureTiles> tiles = dml::TilesOf(*blip);
        fill.tiles = tiles.value_or(PictureTiles());
        fill.turns = blip->rotateWithShape;
        // A negative index means that there is no picture, and then the kind set above stays.
        if (fill.pictureIndex >= 0)
            fill.kind = tiles ? xlsFillAttr::kTiledPicture : xlsFillAttr::kStretchedPicture;
    }
}

void XlsxLineFromDrawing(const dml::ResolvedLine& drawn, xlsLineAttr& line) {
    const ShapeLineFormat stroke = drawn.toShapeLine();
    // An invisible line still hands over its colour and width.
    line.set(stroke.isVisible() ? int{stroke.style} : kPenNone, ValueOf(drawn.color, kAutomaticForeground),
             stroke.width);
    line.startArrow = stroke.start;
    line.endArrow = stroke.end;
}

void applyLooks(XlsxWorkbook& file, const dml::ResolvedFill& fill, const dml::ResolvedLine& line,
                const std::optional<dml::ResolvedShadow>& shadow, xlsShapeBase& object) {
    XlsxFillFromDrawing(file, fill, object.fill);
    // An object has one opacity, which is that of the fill's first colour. Without a colour it
    // stays as it was.
    if (const auto first = fill.firstColor()) object.opacity = first->alpha;
    XlsxLineFromDrawing(line, object.line);
    object.line.strokeStyle = line.toShapeLine().join;
    if (line.color) object.lineKind = LineKind{line.toShapeLine().kind};
    if (shadow) object.shadow = XlsxShadowFromEffects(*shadow);
}

ShapeText ShapeTextFromDrawing(XlsxWorkbook& file, const dml::TextBodyHandler& body,
                               const dml::StyleMatrixReference* fontRef) {
    ShapeText shown;
    ApplyBodyProperties(body.bodyPr.value_or(dml::BodyProperties()), shown);
    // Text of nothing but line breaks counts as none, though the insets, wrapping and rotation are
    // still given back.
    if (body.plainText().find_first_not_of(u'\n') == std::u16string::npos) return shown;

    const bool isBlockCentred = body.bodyPr && body.bodyPr->anchorCtr.value_or(false);
    std::u16string text;
    for (const dml::TextParagraph& paragraph : body.paragraphs) {
        const dml::DmlParagraphProperties* own = paragraph.pPr.get();
        const dml::DmlParagraphProperties* level =
            body.lstStyle ? body.lstStyle->level(own ? own->level.value_or(0) : 0) : nullptr;
        // The paragraph's own alignment goes before that of its list level.
        TextAlignX alignment = AlignmentOf(own && own->alignment ? own->alignment
                                           : level               ? level->alignment
                                                                 : std::nullopt);
        // Centring the block moves only paragraphs on the left. Those that are right-aligned or
        // justified stay so.
        if (isBlockCentred && alignment == TextAlignX::left) alignment = TextAlignX::centre;
        const auto append = [&](std::u16string_view piece, const dml::DmlRunProperties* properties) {
            const uint16_t font = file.workbook.addFont(
                FontOf(file, properties, level ? level->defaultRunProperties.get() : nullptr, fontRef));
            // A run begins only where the font changes. Its start has 16 bits, so text beyond
            // 65535 letters goes on in the last font.
            if (text.size() <= UINT16_MAX && (shown.textRuns.empty() || shown.textRuns.back().font != font))
                shown.textRuns.push_back({static_cast<uint16_t>(text.size()), font});
            text += piece;
            // There is one alignment for each line, added when its line break is.
            shown.horizontal.insert(shown.horizontal.end(), std::ranges::count(piece, u'\n'), alignment);
        };
        for (const dml::TextRun& run : paragraph.runs) {
            // What stands for a formula has the formula's letters.
            if (run.isBreak || !run.text.empty())
                append(run.isBreak ? u"\n" : WithUsualLetters(run.text), run.rPr.get());
        }
        // No break follows the last paragraph, so its alignment is added by itself: two paragraphs
        // of one line each give one break and two alignments. The comparison of addresses needs
        // the loop to go by reference.
        if (&paragraph == &body.paragraphs.back())
            shown.horizontal.push_back(alignment);
        else
            append(u"\n", (paragraph.runs.empty() ? paragraph.endParaRPr : paragraph.runs.back().rPr).get());
    }
    shown.text = RefString(text);
    return shown;
}

}  // namespace kx::xlsx
