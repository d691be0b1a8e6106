#include "engine/ooxml/drawing/text_body.h"

#include "engine/common/text/utf8.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/xwp/model/char_attr.h"

namespace kx::dml {

namespace {

using Overflow = BodyProperties::Overflow;

// clang-format off
constexpr Named<TextAnchor> kAnchors[] = {
    {"b", TextAnchor::bottom}, {"ctr", TextAnchor::center}, {"dist", TextAnchor::distributed},
    {"just", TextAnchor::justified}, {"t", TextAnchor::top}};
constexpr Named<TextDirection> kDirections[] = {
    {"eaVert", TextDirection::eaVert}, {"horz", TextDirection::horz},
    {"mongolianVert", TextDirection::mongolianVert}, {"vert", TextDirection::vert},
    {"vert270", TextDirection::vert270}, {"wordArtVert", TextDirection::wordArtVert},
    {"wordArtVertRtl", TextDirection::wordArtVertRtl}};
constexpr Named<Overflow> kOverflows[] = {
    {"clip", Overflow::clip}, {"ellipsis", Overflow::ellipsis}, {"overflow", Overflow::overflow}};
constexpr Named<int32_t BodyProperties::*> kInsets[] = {
    {"lIns", &BodyProperties::lIns}, {"tIns", &BodyProperties::tIns}, {"rIns", &BodyProperties::rIns},
    {"bIns", &BodyProperties::bIns}};
constexpr Named<bool BodyProperties::*> kFlags[] = {
    {"compatLnSpc", &BodyProperties::compatLnSpc}, {"forceAA", &BodyProperties::forceAA},
    {"fromWordArt", &BodyProperties::fromWordArt}, {"rtlCol", &BodyProperties::rtlCol},
    {"spcFirstLastPara", &BodyProperties::spcFirstLastPara}, {"upright", &BodyProperties::upright}};

constexpr Named<int32_t BodyProperties::*> kInherited[] = {
    kInsets[0], kInsets[1], kInsets[2], kInsets[3], {"numCol", &BodyProperties::numCol},
    {"spcCol", &BodyProperties::spcCol}, {"rot", &BodyProperties::rot}};
constexpr uint16_t kWrapGiven = 1 << std::size(kInherited);

// In the order of their shape types.
constexpr std::string_view kWarps[] = {
    "textPlain", "textStop", "textTriangle", "textTriangleInverted", "textChevron", "textChevronInverted",
    "textRingInside", "textRingOutside", "textArchUp", "textArchDown", "textCircle", "textButton",
    "textArchUpPour", "textArchDownPour", "textCirclePour", "textButtonPour", "textCurveUp", "textCurveDown",
    "textCascadeUp", "textCascadeDown", "textWave1", "textWave2", "textDoubleWave1", "textWave4", "textInflate",
    "textDeflate", "textInflateBottom", "textDeflateBottom", "textInflateTop", "textDeflateTop",
    "textDeflateInflate", "textDeflateInflateDeflate", "textFadeRight", "textFadeLeft", "textFadeUp",
    "textFadeDown", "textSlantUp", "textSlantDown", "textCanUp", "textCanDown"};
// clang-format on

constexpr int32_t kMostColumns = 16;  // ST_TextColumnCount

}  // namespace

std::string_view WarpNameOfType(int32_t type) {
    const auto index = static_cast<size_t>(int64_t{type} - msosptTextPlainText);
    return index < std::size(kWarps) ? kWarps[index] : std::string_view();
}

std::optional<TextAnchor> TextAnchorFromName(std::string_view name) { return ValueOfName(kAnchors, name); }

std::optional<TextDirection> TextDirectionFromName(std::string_view name) {
    return ValueOfName(kDirections, name);
}

BodyProperties::BodyProperties(const ElementEvent& event) {
    const AttributeReader attributes(event);
    anchor = attributes.choice("anchor", kAnchors);
    anchorCtr = attributes.flag("anchorCtr");
    for (const auto& [name, field] : kInsets) SetIfGiven(this->*field, ReadTwips(attributes, name));
    for (const auto& [name, field] : kFlags) SetIfGiven(this->*field, attributes.flag(name));
    SetIfGiven(numCol, attributes.number("numCol", 1, kMostColumns));
    SetIfGiven(spcCol, ReadEmu(attributes, "spcCol"));
    SetIfGiven(rot, ReadDegrees(attributes, "rot"));
    vert = attributes.choice("vert", kDirections);
    attributes.update("horzOverflow", kOverflows, horzOverflow);
    vertOverflow = attributes.choice("vertOverflow", kOverflows);
    wrap = attributes.find("wrap").value_or("square") == "square";
    for (size_t i = 0; i < std::size(kInherited); ++i)
        if (attributes.find(kInherited[i].name)) m_given |= static_cast<uint16_t>(1 << i);
    if (attributes.find("wrap")) m_given |= kWrapGiven;
}

void BodyProperties::inheritFrom(const BodyProperties& base) {
    for (size_t i = 0; i < std::size(kInherited); ++i)
        if (!(m_given & 1 << i)) this->*kInherited[i].value = base.*kInherited[i].value;
    if (!(m_given & kWrapGiven)) wrap = base.wrap;
    m_given |= base.m_given;
    if (!anchor) anchor = base.anchor;
    if (!anchorCtr) anchorCtr = base.anchorCtr;
    if (!vert) vert = base.vert;
    // The font scale and line spacing reduction of the base belong to its own text, so they are not
    // inherited.
    if (!autofit) autofit = base.autofit;
}

void BodyProperties::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    event.skip = true;
    if (name == "normAutofit") {
        autofit = Autofit::shrinkText;
        fontScale = attributes.percentage("fontScale");
        lnSpcReduction = attributes.percentage("lnSpcReduction");
    } else if (name == "spAutoFit") {
        autofit = Autofit::resizeShape;
    } else if (name == "noAutofit") {
        autofit = Autofit::none;
    } else if (name == "prstTxWarp") {
        if (auto number = NumberOfName<int32_t>(kWarps, attributes.text("prst")))
            warp = msosptTextPlainText + *number - 1;
    }
}

void TextRun::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "rPr")
        rPr = createDmlRunProperties(event);
    else if (name == "pPr" && field)
        field->pPr = createDmlParagraphProperties(event);
    else if (name != "t")
        event.skip = true;
}

void TextRun::endElement(ElementEvent& event) {
    if (XmlLocalName(event.name) == "t") text += Utf8ToUtf16(event.text);
}

void TextParagraph::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "r" || name == "br") {
        HandChildrenTo(runs.emplace_back(), event).isBreak = name == "br";
    } else if (name == "fld") {
        const AttributeReader attributes(event);
        HandChildrenTo(runs.emplace_back(), event).field = {std::string(attributes.text("id")),
                                                            std::string(attributes.text("type"))};
    } else if (name == "pPr") {
        pPr = createDmlParagraphProperties(event);
    } else if (name == "endParaRPr") {
        endParaRPr = createDmlRunProperties(event);
    } else if (name == "oMath") {
        m_formula = std::make_shared<Formula>();
        hasFormula = true;
        event.target = &m_formula->text;
        event.wantEnd = true;
    } else if (name != "m" && name != "oMathPara" && !FollowFallback(event)) {
        event.skip = true;
    }
}

void TextParagraph::endElement(ElementEvent& event) {
    constexpr int32_t kRaised = 30, kLowered = -25;
    if (!m_formula || XmlLocalName(event.name) != "oMath") return;
    for (const MathRun& part : m_formula->text.runs()) {
        auto look = m_formula->look ? std::make_shared<DmlRunProperties>(*m_formula->look)
                                    : std::make_shared<DmlRunProperties>();
        look->italic = (part.effects & kItalic) != 0;
        if (part.effects & kScript) look->baseline = part.effects & kSuperscript ? kRaised : kLowered;
        if (part.effects & kStrikeThrough) look->strike = Strike::single;
        TextRun& run = runs.emplace_back();
        run.rPr = std::move(look);
        run.isBreak = part.text == u"\v";
        run.text = part.text;
    }
    m_formula.reset();
}

std::u16string TextBodyHandler::plainText() const {
    std::u16string text;
    for (const TextParagraph& paragraph : paragraphs) {
        if (&paragraph != &paragraphs.front()) text += u'\n';
        for (const TextRun& run : paragraph.runs) text += run.isBreak ? u"\n" : run.text;
    }
    return text;
}

void TextBodyHandler::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "bodyPr")
        HandChildrenTo(bodyPr.emplace(event), event);
    else if (name == "lstStyle")
        HandChildrenTo(lstStyle.emplace(), event);
    else if (name == "p")
        HandChildrenTo(paragraphs.emplace_back(), event);
    else if (!FollowFallback(event))
        event.skip = true;
}

}  // namespace kx::dml
