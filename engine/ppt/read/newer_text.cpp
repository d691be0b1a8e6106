/*
 * Adds to a shape or background read from the binary records what the markup in an attached
 * package tells beyond them. Run formats are taken over only where the paragraph's text agrees
 * with the records, and gradients only where their colours do, because the records may have been
 * changed since. The public functions parse the part and pass its markup to ApplyFormats and
 * ApplyGradient. An EngineError is noted and ends the work, and what was applied before it stays.
 */
#include "engine/ppt/read/newer_text.h"

#include <algorithm>
#include <memory>

#include "engine/common/errors.h"
#include "engine/common/stream/stream.h"
#include "engine/common/text/characters.h"
#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/drawing/resolved_look.h"
#include "engine/ooxml/drawing/shape_tree.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/package/package.h"
#include "engine/paint/brush_pen.h"

namespace kx::ppt {

namespace {

// A text as PPT files have it and as it was written, and for each of its characters the format that its run
// has in the markup.
bool HasCapitals(const dml::DmlRunProperties* markup) {
    return markup && markup->caps.value_or(dml::Capitals::none) != dml::Capitals::none;
}

struct FormattedText {
    explicit FormattedText(const dml::TextParagraph& paragraph) {
        for (const dml::TextRun& run : paragraph.runs) {
            const std::u16string own = run.isBreak ? std::u16string(1, kLineBreak) : run.text;
            written += own;
            // Capitals are made unit by unit, so `text` and `written` keep the same length and one
            // index fits both and `formats`. "Ab" in small capitals gives the text "AB", to be
            // compared with the records, and "Ab" as written.
            for (const char16_t unit : own) text += HasCapitals(run.rPr.get()) ? ToUpperCode(unit) : unit;
            // Fills only the added places: runs of 3 and 2 characters give three pointers to the
            // first format and two to the second.
            formats.resize(text.size(), run.rPr.get());
        }
    }

    std::u16string text, written;
    // Null for a run without properties. The pointers belong to the markup, which must outlive
    // this object.
    std::vector<const dml::DmlRunProperties*> formats;
};

// The package has no theme: a colour may be given and yet be unknown.
bool IsNone(const dml::DmlFill* fill) {
    const auto* solid = fill ? fill->as<dml::DmlSolidFill>() : nullptr;
    // A missing fill or one of another type is not "none"; it has to be a solid fill without a
    // colour.
    return solid && !solid->holder.color;
}

constexpr int32_t kUnitsInTwip = 5;  // hundredths of a point

// 0 for none.
int32_t SizeOf(const dml::DmlRunProperties* markup) {
    // 1800 hundredths of a point are 360 twips.
    return markup ? markup->size.value_or(0) / kUnitsInTwip : 0;
}

// The records have whole points.
int32_t SizeInRecords(int32_t size) {
    constexpr int32_t kPoint = 20;
    // Rounds to the nearest point, halves upwards: 210 twips, or 10.5 points, become 220, and 208
    // become 200.
    return (size + kPoint / 2) / kPoint * kPoint;
}

void ApplyFormat(const dml::DmlRunProperties& markup, TextRunFormat& format) {
    // What the markup leaves out is switched off here, whatever the records had. Highlight and
    // colour differ: they change only if the markup yields a colour.
    format.strikeThrough = markup.strike.value_or(dml::Strike::none) != dml::Strike::none;
    format.allCaps = markup.caps == dml::Capitals::all;
    format.smallCaps = markup.caps == dml::Capitals::small;
    // The file has the size of each letter.
    if (format.smallCaps && markup.size) format.size = *markup.size / kUnitsInTwip;
    format.isHollow = markup.line && markup.line->fill && IsNone(markup.fill.get());
    format.letterSpacing = markup.spacing.value_or(0) / kUnitsInTwip;
    if (const auto highlight = markup.highlight.getColor({})) format.highlight = highlight->color;
    // The fill of a link's text counts only if the link is marked to keep it; otherwise the colour
    // of the records stays.
    const bool hasLinkColor = markup.hyperlink && markup.hyperlink->keepsTextColor && markup.fill;
    if (const auto color = hasLinkColor ? markup.fill->getColor({}) : std::nullopt)
        format.color = color->color;
}

// Returns whether it still has this text, in the same sizes.
bool ApplyFormats(const FormattedText& markup, TextParagraph& paragraph) {
    std::u16string text;
    for (const TextRun& run : paragraph.runs) text += run.text;
    // Nothing has been changed yet, so a paragraph with another text keeps the runs of the
    // records.
    if (text != markup.text) return false;
    std::vector<TextRun> runs;
    bool hasSameSizes = true;
    size_t start = 0;
    for (const TextRun& run : paragraph.runs) {
        const size_t runEnd = start + run.text.size();
        // Splits a run of the records wherever the markup changes its format: "ABCD" with one
        // format for "AB" and another for "CD" becomes two runs. The body runs at least once, so
        // that an empty run survives, which an empty paragraph needs.
        do {
            size_t end = start;
            while (end < runEnd && markup.formats[end] == markup.formats[start]) ++end;
            TextRun& part = runs.emplace_back(run);
            // Taken from `written`, which brings back the small letters that the records have as
            // capitals.
            part.text = markup.written.substr(start, end - start);
            // An empty run is compared with its own size. A run whose markup has no size gives 0,
            // which agrees with no size above 0.
            const int32_t size = start < end ? SizeOf(markup.formats[start]) : run.format.size;
            const bool hasSameSize = SizeInRecords(size) == run.format.size;
            // Restores the exact size: 210 where the records have the rounded 220.
            if (hasSameSize) part.format.size = size;
            hasSameSizes &= hasSameSize;
            if (start < end && markup.formats[start]) ApplyFormat(*markup.formats[start], part.format);
            start = end;
        } while (start < runEnd);
    }
    // Replaced only now, because the loop reads the old runs.
    paragraph.runs = std::move(runs);
    return hasSameSizes;
}

void ApplyBulletPicture(OpcPackage& package, const dml::TextParagraph& markup, TextParagraph& paragraph) {
    const auto* bullet = markup.pPr && markup.pPr->bullet ? &*markup.pPr->bullet : nullptr;
    // The picture is added only to a bullet that the records have too, and it does not depend on
    // whether the text agrees.
    if (!bullet || !bullet->picture || !paragraph.bullet) return;
    const std::string part = package.getImageTarget(kNewerShapePart, bullet->picture->relationId);
    if (!part.empty()) paragraph.bullet->picture = SharedBytes(package.openItem(part)->readRest());
}

void ApplyFormats(OpcPackage& package, const dml::TextBodyHandler& markup, ShapeTextFormat& text) {
    // Paragraphs are matched by position, so with different counts nothing is taken over, not even
    // the properties of the body.
    if (markup.paragraphs.size() != text.paragraphs.size()) return;
    bool isSame = true;
    for (size_t i = 0; i < text.paragraphs.size(); ++i) {
        // With &= the call is made for each paragraph, even after one that differs; && would stop
        // there.
        isSame &= ApplyFormats(FormattedText(markup.paragraphs[i]), text.paragraphs[i]);
        ApplyBulletPicture(package, markup.paragraphs[i], text.paragraphs[i]);
    }
    if (!markup.bodyPr) return;
    // Some programs have made the sizes of the records smaller already.
    if (isSame) text.fittedScale = markup.bodyPr->fontScale.value_or(0);
    if (text.flow == ShapeTextFormat::Flow::horizontal) {
        text.columns = markup.bodyPr->numCol;
        text.columnGap = std::max(EmuToTwips(markup.bodyPr->spcCol), 0);
    }
    if (markup.bodyPr->rot % 90 != 0) text.rotation = markup.bodyPr->rot;
    if (markup.bodyPr->vert == dml::TextDirection::wordArtVert) text.flow = ShapeTextFormat::Flow::stacked;
    if (markup.bodyPr->vert == dml::TextDirection::wordArtVertRtl)
        text.flow = ShapeTextFormat::Flow::stackedFromRight;
}

// Unless another program has changed its colours since.
void ApplyGradient(const dml::DmlFill* markup, ShapeFill& fill) {
    const auto* gradient = markup ? markup->as<dml::DmlGradientFill>() : nullptr;
    if (!gradient || fill.type != ShapeFill::Type::gradient) return;
    ColorStops stops = dml::ResolvedFill{markup, {}}.stops();
    // A fill without stops has just two colours, which are treated as stops at 0 and 1 for the
    // comparison.
    const ColorStops known =
        fill.stops.empty() ? ColorStops{{0, fill.color}, {1, fill.backColor}} : fill.stops;
    // Only the colours and their number are compared; positions and opacities may differ.
    if (!std::ranges::equal(stops, known, {}, &ColorStop::color, &ColorStop::color)) return;
    fill.turns = gradient->rotateWithShape;
    if (const std::optional<RingCentre> centre = dml::RingCentreOf(*gradient)) {
        fill.gradientType = static_cast<uint8_t>(GradientType::focus);
        fill.gradientVariant = RingVariantOf(*centre);
    }
    // A fill of two colours keeps them and its opacity; it has gained only the turning and the
    // centre.
    if (fill.stops.empty()) return;
    // Has to come before `stops` is moved away.
    fill.opacity = dml::takeCommonOpacity(stops);
    fill.stops = std::move(stops);
}

// The root of the part for a background, in place of "p:bg".
class BackgroundRoot : public ElementHandler {
public:
    dml::ShapePropertiesHandler properties;

    // The root "background" is let through so that its child "bgPr" arrives here too; other
    // elements are skipped.
    void startElement(ElementEvent& event) override {
        if (XmlLocalName(event.name) == "bgPr")
            HandChildrenTo(properties, event);
        else
            event.skip = XmlLocalName(event.name) != "background";
    }
};

}  // namespace

void ApplyNewerFormats(std::span<const uint8_t> package, SlideShape& shape) try {
    dml::GroupShapeHandler shapes;
    OpcPackage file(std::make_shared<CMemStream>(package));
    file.parseItem(kNewerShapePart, {&shapes});
    if (shapes.children.empty()) return;
    // The first shape of the part is the counterpart of `shape`; further ones are ignored.
    const dml::ShapeTreeElementHandler& markup = *shapes.children[0];
    if (markup.getTextBody() && shape.text) ApplyFormats(file, *markup.getTextBody(), *shape.text);
    ApplyGradient(markup.spPr.fill.get(), shape.fill);
} catch (const EngineError&) {
    NoteCaughtError("shape of a newer program");
}

void ApplyNewerBackground(std::span<const uint8_t> package, ShapeFill& fill) try {
    BackgroundRoot background;
    OpcPackage(std::make_shared<CMemStream>(package)).parseItem(kNewerShapePart, {&background});
    ApplyGradient(background.properties.fill.get(), fill);
} catch (const EngineError&) {
    NoteCaughtError("background of a newer program");
}

}  // namespace kx::ppt
