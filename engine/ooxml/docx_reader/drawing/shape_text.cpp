/*
 * Converts the paragraphs of a DrawingML text body to lines with pooled paragraph and character
 * attributes. buildShapeText makes one ShapeTextBuilder for a shape and runs every paragraph
 * through it; properties that a paragraph or run leaves open come from the list style's level,
 * then from the shape's style or the defaults. ApplyBodyProperties works apart from this, on the
 * frame that holds the text.
 */
#include "engine/ooxml/docx_reader/drawing/shape_text.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/text/utf8.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/frames/frame_maker.h"
#include "engine/shape/geometry/group_transform.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/line_spacing.h"
#include "engine/xwp/text/numbering.h"

namespace kx::docx {

namespace {

constexpr int32_t kDefaultSize = 1800;  // hundredths of a point
constexpr int32_t kSingleLine = 120;    // percent of the font's size

// In the order of dml::TextAlignment and dml::FontAlignment, behind the one for none.
constexpr ParaAlign kAlignments[] = {ParaAlign::left,    ParaAlign::center,    ParaAlign::distribute,
                                     ParaAlign::justify, ParaAlign::justify,   ParaAlign::left,
                                     ParaAlign::right,   ParaAlign::distribute};
// The enum value is used directly as the index into both tables, so a new enumerator needs an
// entry at the same position here.
constexpr VertAlign kFontAlignments[] = {VertAlign::automatic, VertAlign::automatic, VertAlign::bottom,
                                         VertAlign::automatic, VertAlign::center,    VertAlign::top};

// Only members that hold no value are filled. A stated false is a value: a run that says it is not
// bold stays so under a bold level.
template <typename Props, typename... Member>
void Inherit(Props& own, const Props& level, Member Props::*... members) {
    const auto inherit = [&](auto member) {
        if (!(own.*member)) own.*member = level.*member;
    };
    (inherit(members), ...);
}

// Typefaces are plain strings, so for them empty means not given.
void Inherit(std::u16string& typeface, const std::u16string& inherited) {
    if (typeface.empty()) typeface = inherited;
}

// What a paragraph or run leaves open comes from its level of the body's list style.
dml::DmlParagraphProperties WithLevel(dml::DmlParagraphProperties props,
                                      const dml::DmlParagraphProperties& level) {
    using Props = dml::DmlParagraphProperties;
    Inherit(props, level, &Props::alignment, &Props::fontAlignment, &Props::indent, &Props::leftMargin,
            &Props::rightMargin, &Props::rightToLeft, &Props::latinLineBreak);
    // A bullet that makes no choice gives way to the level's bullet as a whole; the two are not
    // merged.
    if (!props.bullet || !props.bullet->choosesBullet()) props.bullet = level.bullet;
    constexpr auto kLine = dml::TextSpacing::Kind::line;
    if (!props.spacingOf(kLine) && level.spacingOf(kLine)) props.setSpacing(kLine, *level.spacingOf(kLine));
    return props;
}

dml::DmlRunProperties WithLevel(dml::DmlRunProperties props, const dml::DmlRunProperties& level) {
    using Props = dml::DmlRunProperties;
    Inherit(props, level, &Props::size, &Props::spacing, &Props::baseline, &Props::bold, &Props::italic,
            &Props::underline, &Props::strike, &Props::fill);
    Inherit(props.fonts.latin, level.fonts.latin);
    Inherit(props.fonts.eastAsian, level.fonts.eastAsian);
    return props;
}

// Members without a value get the defaults here, so the level must have been applied before.
CParaAttr DocxDrawingParaAttr(const dml::DmlParagraphProperties& props) {
    CParaAttr attr;
    attr.align = kAlignments[props.alignment ? static_cast<size_t>(*props.alignment) : 0];
    attr.vertAlign = kFontAlignments[props.fontAlignment ? static_cast<size_t>(*props.fontAlignment) : 0];
    attr.farWordWrap = props.eastAsianLineBreak || props.latinLineBreak.value_or(true);
    attr.rightToLeft = props.rightToLeft == true;
    attr.firstIndent = props.indent.value_or(0);
    // The left indent is that of the leftmost line. A margin of 720 with an indent of -360 gives
    // 360, and the first indent stays -360; the result is never below 0.
    attr.leftIndent = std::max(props.leftMargin.value_or(0) + std::min(attr.firstIndent, 0), 0);
    attr.rightIndent = props.rightMargin.value_or(0);
    // The swap comes last, because the hanging indent above belongs to the side where the text
    // starts.
    if (attr.rightToLeft) std::swap(attr.leftIndent, attr.rightIndent);
    // The text of a diagram fits into its shapes only with its reduced line spacing.
    const std::optional<dml::TextSpacing>& lines = props.spacingOf(dml::TextSpacing::Kind::line);
    // Only a percentage counts. Any other kind of line spacing, or none, gives 120.
    attr.lineValue =
        lines && lines->isPercent ? std::max(dml::spacingValue(kSingleLine, lines), 1) : kSingleLine;
    return attr;
}

// Holds what the paragraphs of one shape share: the colour mapping, the list style, and the fonts
// and colour of the shape's style. m_levelRun changes with each paragraph, so runs can be
// converted only after buildParagraph has set it. The list style is a reference into the shape,
// which must outlive the builder.
class ShapeTextBuilder {
public:
    // The shape must have a text body, which buildShapeText checks first. Without a font reference
    // in its style, the style's colour and fonts stay empty.
    ShapeTextBuilder(DocxModel& model, const dml::ShapeTreeElementHandler& shape)
        : m_model(model),
          m_colors(model.reader.theme.colorScheme.mappedContext()),
          m_listStyle(shape.getTextBody()->lstStyle) {
        if (!shape.style || !shape.style->fontRef) return;
        m_color = shape.style->fontRef->color.getColor(m_colors);
        m_styledRun.fonts = dml::ThemeFontsOf(shape.style->fontRef->fontIdx);
    }

    // Makes one line for the whole paragraph: the bullet's label first, then the runs, then the
    // paragraph mark. The order matters, since characters are only appended.
    std::unique_ptr<CLine> buildParagraph(const dml::TextParagraph& paragraph) {
        dml::DmlParagraphProperties props = paragraph.pPr ? *paragraph.pPr : dml::DmlParagraphProperties();
        const dml::DmlParagraphProperties* const level =
            m_listStyle ? m_listStyle->level(props.level.value_or(0)) : nullptr;
        if (level) props = WithLevel(props, *level);
        // Set before the bullet and the runs are converted, as both read it. It must also go back
        // to null for a paragraph without a level, or the previous paragraph's defaults would leak
        // into this one.
        m_levelRun = level ? level->defaultRunProperties.get() : nullptr;
        auto line = std::make_unique<CLine>();
        line->m_bParaStart = line->m_bParaEnd = true;
        line->m_nParaAttr = m_model.document.m_ParaAttrPool.findOrAdd(DocxDrawingParaAttr(props));
        if (props.bullet && !paragraph.runs.empty())
            convertDrawingNumbering(*props.bullet, paragraph.runs.front(), *line);
        for (const dml::TextRun& run : paragraph.runs) {
            const int32_t look = intern(convertDrawingRunProps(run.rPr.get()));
            // Line ends inside a run's text become line breaks and do not start a new paragraph.
            for (char16_t code : run.text)
                line->m_Chars.add({look, code == u'\n' || code == u'\r' ? int32_t{kLineBreak} : code});
            if (run.isBreak) line->m_Chars.add({look, kLineBreak});
        }
        // The mark looks like the last run. The properties for the paragraph's end count only when
        // there are no runs, where they alone give the empty paragraph its look.
        const auto& markProps = paragraph.runs.empty() ? paragraph.endParaRPr : paragraph.runs.back().rPr;
        line->m_Chars.add({intern(convertDrawingRunProps(markProps.get())), kParagraphMark});
        // Needs the finished characters, because the first text character decides the font that is
        // measured.
        stateSpacing(*line);
        return line;
    }

private:
    // In lines of its font, so that the text has the same place in a document of any format.
    void stateSpacing(CLine& line) const {
        const CWpDocument& document = m_model.document;
        const CTextChar* first = line.getFirstTextChar();
        if (!first) return;
        CParaAttr attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
        // The spacing is divided by the natural height of the first character's font. A line value
        // of 120 with a natural height of 120 gives exactly kSingleLineSpacing; with a natural
        // height of 150 it gives 0.8 of it.
        const double natural = NaturalLineHeightPercent(
            document, document.getCharAttr(*first),
            UsesEastAsianFont(first->code) ? FontScript::eastAsian : FontScript::latin);
        attr.importedSpacing = {.present = true,
                                .value = ToInt(attr.lineValue / natural * kSingleLineSpacing),
                                .lineRule = attr.lineRule,
                                .lineValue = attr.lineValue};
        // Attributes in the pool are shared between paragraphs, so the changed copy is looked up
        // or added as an entry of its own.
        line.m_nParaAttr = m_model.document.m_ParaAttrPool.findOrAdd(attr);
    }
    int32_t intern(const CCharAttr& look) const { return m_model.document.m_CharAttrPool.findOrAdd(look); }
    int32_t fontIndex(const std::u16string& face) const {
        return m_model.attributes.findFontIndex(Utf16ToUtf8(face));
    }

    // Resolves the look of a run, a paragraph mark or a bullet's label. A null argument starts
    // from the fonts of the shape's style. The level fills what is open, and what is still open
    // then keeps the document's default or gets a fixed one.
    CCharAttr convertDrawingRunProps(const dml::DmlRunProperties* given) const {
        dml::DmlRunProperties props = given ? *given : m_styledRun;
        if (m_levelRun) props = WithLevel(props, *m_levelRun);
        const dml::DmlTheme& theme = m_model.reader.theme;
        CCharAttr look = m_model.document.m_CharAttrPool.m_Default;
        // With no Latin face in the run, the level or the style, the font of the document's
        // default stays.
        if (!props.fonts.latin.empty() || !m_styledRun.fonts.latin.empty())
            look.fontIdLatin = fontIndex(dml::resolveLatinTypeface({&props, &m_styledRun}, &theme));
        if (!props.fonts.eastAsian.empty())
            look.fontIdFar = fontIndex(dml::resolveEastAsianTypeface({&props}, &theme));
        // Hundredths of a point divided by 5 are twips: 1800 becomes 360, which is 18 points. A
        // missing size does not compare greater than 0, so it takes the default too.
        look.size = look.size2 = static_cast<uint16_t>(
            std::clamp((props.size > 0 ? *props.size : kDefaultSize) / 5, 1, INT16_MAX));
        // An empty optional orders below every value. The tests with > are therefore false for a
        // missing property, but the one with < would be true, hence its value_or(0).
        look.effects = (props.bold == true ? kBold : 0) | (props.italic == true ? kItalic : 0) |
                       (props.strike > dml::Strike::none ? kStrikeThrough : 0) |
                       (props.underline > dml::Underline::none ? kUnderline : 0) |
                       (props.baseline > 0               ? kSuperscript
                        : props.baseline.value_or(0) < 0 ? kSubscript
                                                         : 0);
        // Also from hundredths of a point to twips: 300 becomes 60. Values under 5 in size become
        // 0 and count as no spacing.
        look.letterSpacing = static_cast<int16_t>(props.spacing.value_or(0) / 5);
        look.spacingInTwips = look.letterSpacing != 0;
        const std::optional<dml::ResolvedColor> own =
            props.fill ? props.fill->getColor(m_colors) : std::nullopt;
        // The run's own fill wins, then the colour of the shape's style. A fill that yields no
        // colour falls through in the same way as a missing one.
        look.textColor = (own ? own : m_color).value_or(dml::ResolvedColor()).color;
        return look;
    }

    // Gives the line a bullet definition and puts the label in front of its text, so it must run
    // before the runs are added. The paragraph attribute must be set already, as the hanging
    // indent is read from it.
    void convertDrawingNumbering(const dml::DmlBulletProperties& bullet, const dml::TextRun& firstRun,
                                 CLine& line) const {
        // Without a printable character there is no label, and the line stays as it is.
        if (bullet.isNone || bullet.character < u' ') return;
        CNumberingDef definition;
        definition.labelAttr = convertDrawingRunProps(firstRun.rPr.get());
        if (!bullet.typeface.empty())
            definition.labelAttr.fontIdLatin = definition.labelAttr.fontIdFar = fontIndex(bullet.typeface);
        definition.fontName1 = definition.fontName2 = RefString(bullet.typeface);
        definition.levels = {{.bulletChar = bullet.character, .format = NumberFormat::bullet}};
        // Text follows a bullet that is wider than its room, and not a tab stop.
        const int32_t room = -m_model.document.m_ParaAttrPool.get(line.m_nParaAttr).firstIndent,
                      width =
                          CharMetrics(m_model.document).measureChar(definition.labelAttr, bullet.character);
        // The room is the hanging indent: a first indent of -360 leaves 360, so a bullet 150 wide
        // is followed by a tab. Without a hanging indent the room is 0 or less, and the text
        // follows the bullet directly.
        if (width >= room) definition.levels[0].separator = u'\0';
        line.m_nBulletId = m_model.document.m_Numbering->findOrAdd(definition) + 1;
        const CTextChar label =
            CTextChar::make(bullet.character, intern(definition.labelAttr), CharKind::text, kListLabel);
        line.m_Chars.add(label);
        if (width < room) line.m_Chars.add(label.withCode(u'\t'));
    }

    DocxModel& m_model;
    dml::ColorContext m_colors;
    std::optional<dml::ResolvedColor> m_color;  // the text colour of the shape's style
    const std::optional<dml::DmlTextListStyle>& m_listStyle;
    const dml::DmlRunProperties* m_levelRun = nullptr;  // of the paragraph's level; null for none
    dml::DmlRunProperties m_styledRun;
};

// Horizontal text, and any direction not listed, gives 0.
uint8_t DirectionOf(dml::TextDirection direction) {
    using enum dml::TextDirection;
    switch (direction) {
        case eaVert:
        case mongolianVert:
            return kVerticalEastAsian;
        case vert:
            return kTopToBottom;
        case vert270:
            return kBottomToTop;
        case wordArtVert:
            return kStackedFromLeft;
        case wordArtVertRtl:
            return kStacked;
        default:
            return 0;
    }
}

}  // namespace

// An absent or empty body returns before the builder is made, since its constructor reads the
// body.
std::unique_ptr<CLineList> buildShapeText(DocxModel& model, const dml::ShapeTreeElementHandler& shape) {
    const dml::TextBodyHandler* body = shape.getTextBody();
    if (!body || body->paragraphs.empty()) return nullptr;
    ShapeTextBuilder builder(model, shape);
    auto lines = std::make_unique<CLineList>();
    for (const dml::TextParagraph& paragraph : body->paragraphs)
        lines->append(builder.buildParagraph(paragraph));
    return lines;
}

// The frame's rotation and shape attribute must be set before the call. Upright text is turned by
// the opposite of the angle at which the frame is seen, so that an angle of 30 degrees is
// cancelled by -30. An anchor or autofit not handled here leaves the frame's value alone.
void ApplyBodyProperties(const dml::BodyProperties& body, CFrame& frame) {
    frame.m_rcTextInset = {body.lIns, body.tIns, body.rIns, body.bIns};
    if (body.anchor == dml::TextAnchor::center) frame.m_nTextAnchor = TextAnchor::middle;
    if (body.anchor == dml::TextAnchor::bottom) frame.m_nTextAnchor = TextAnchor::bottom;
    if (body.autofit == dml::BodyProperties::Autofit::resizeShape) frame.m_Fit.rule = Autofit::growFrame;
    SetTextDirection(frame, DirectionOf(body.vert.value_or(dml::TextDirection::horz)));
    // In a shape on its side, upright lines would run out of it.
    if (body.upright && frame.m_pShapeAttr && !IsSideways(frame.getRotation()))
        frame.m_pShapeAttr->m_nTextRotation = -getSeenAngle(frame);
    // Last, when the insets, the direction and the text's rotation have their final values.
    frame.updateTextRect();
}

}  // namespace kx::docx
