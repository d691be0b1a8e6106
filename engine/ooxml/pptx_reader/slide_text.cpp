/*
 * Turns the text of shapes and table cells into that of the slide model, settling inheritance on
 * the way. The records that may give a property are lined up with the nearest first, and each
 * property is taken from the first record that has it. For a shape the chain follows its lineage
 * through layout and master, while a cell has a fixed one. Translucent colours are mixed with what
 * lies behind the text, so the fill of the shape or cell must be converted beforehand. Text with a
 * warp becomes letter effects, either in the shape itself or in a group with it.
 */
#include "engine/ooxml/pptx_reader/slide_text.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_values.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/pptx_reader/slide_looks.h"
#include "engine/xwp/text/text_scale.h"

namespace kx::pptx {

namespace {

using Run = dml::DmlRunProperties;
using Paragraph = dml::DmlParagraphProperties;
using BulletProperties = dml::DmlBulletProperties;
using Digits = ppt::BulletNumber::Digits;
using Punctuation = ppt::BulletNumber::Punctuation;
using Box = ppt::ShapeTextFormat;

constexpr int32_t kDefaultSize = 1800;                      // hundredths of a point
constexpr int32_t kWhole = kWholeText;                      // in thousandths of a percent
constexpr int32_t kLongestIndent = 80640, kLeastTab = 100;  // twips

// In the order of the enums of DrawingML.
constexpr ppt::TextAlignment kAlignments[] = {
    ppt::TextAlignment::left,      ppt::TextAlignment::centre,     ppt::TextAlignment::distributed,
    ppt::TextAlignment::justified, ppt::TextAlignment::justified,  ppt::TextAlignment::left,
    ppt::TextAlignment::right,     ppt::TextAlignment::distributed};
// These tables are indexed by a cast enum value without a check, so a value added to one of those
// enums needs an entry here at the same position.
constexpr ppt::FontAlignment kFontAlignments[] = {ppt::FontAlignment::baseline, ppt::FontAlignment::baseline,
                                                  ppt::FontAlignment::bottom,   ppt::FontAlignment::baseline,
                                                  ppt::FontAlignment::centre,   ppt::FontAlignment::top};
constexpr ppt::TabStop::Kind kTabKinds[] = {ppt::TabStop::Kind::centre, ppt::TabStop::Kind::decimal,
                                            ppt::TabStop::Kind::left, ppt::TabStop::Kind::right};
constexpr Box::Anchor kAnchors[] = {Box::Anchor::bottom, Box::Anchor::middle, Box::Anchor::middle,
                                    Box::Anchor::middle, Box::Anchor::top};
constexpr Box::Flow kFlows[] = {
    Box::Flow::eastAsian, Box::Flow::horizontal, Box::Flow::eastAsian,       Box::Flow::down,
    Box::Flow::up,        Box::Flow::stacked,    Box::Flow::stackedFromRight};
constexpr Box::Autofit kAutofits[] = {Box::Autofit::none, Box::Autofit::shrinkText, Box::Autofit::growShape};

// The records from which a property may be inherited, the nearest first.
template <typename Record>
class Sources {
public:
    // The order of the calls is the order of priority. Null is passed over, so callers can add
    // optional records without testing them.
    void add(const Record* record) {
        if (record) m_records.push_back(record);
    }
    // Null when none passes the test.
    template <typename Test>
    const Record* first(const Test& gives) const {
        auto found = std::ranges::find_if(m_records, [&](const Record* record) { return gives(*record); });
        return found == m_records.end() ? nullptr : *found;
    }
    // For optionals and pointers.
    template <typename Value>
    Value get(Value Record::*field) const {
        // The test is whether the field was given, not what it holds: for an optional bool, an
        // explicit false hides a true that lies farther away.
        const Record* record =
            first([&](const Record& candidate) { return static_cast<bool>(candidate.*field); });
        return record ? record->*field : Value();
    }
    const std::vector<const Record*>& all() const { return m_records; }

private:
    // Not owned; the records must outlive this list.
    std::vector<const Record*> m_records;
};

// The names of the schemes consist of the kind of digits and the punctuation.
ppt::BulletNumber NumberOf(const BulletProperties& bullet) {
    constexpr Named<Digits> kDigits[] = {{"alphaLc", Digits::lowerLetter}, {"alphaUc", Digits::upperLetter},
                                         {"romanLc", Digits::lowerRoman},  {"romanUc", Digits::upperRoman},
                                         {"circle", Digits::circled},      {"ea1", Digits::ideographic}};
    constexpr Named<Punctuation> kPunctuation[] = {{"ParenBoth", Punctuation::parentheses},
                                                   {"ParenR", Punctuation::parenthesis},
                                                   {"Plain", Punctuation::none}};
    // For example, alphaLcParenBoth begins with alphaLc and ends with ParenBoth, which gives
    // lower-case letters in parentheses. A part of the name that neither table knows, as in
    // arabicPeriod, leaves the default of BulletNumber.
    const std::string_view name = dml::NameOfScheme(bullet.scheme.value_or(dml::AutoNumberScheme::other));
    ppt::BulletNumber number{.start = bullet.startAt};
    for (const auto& [prefix, digits] : kDigits)
        if (name.starts_with(prefix)) number.digits = digits;
    for (const auto& [suffix, punctuation] : kPunctuation)
        if (name.ends_with(suffix)) number.punctuation = punctuation;
    return number;
}

ppt::TextField FieldOf(const dml::TextRun& run) {
    // Date fields are known by the start of their type, since a number may follow that tells the
    // format.
    if (run.field && run.field->type == "slidenum") return ppt::TextField::slideNumber;
    return run.field && run.field->type.starts_with("datetime") ? ppt::TextField::date : ppt::TextField::none;
}

// ECMA-376 21.1.2.2.4. Of a date in another language the text that the file has is shown.
std::optional<int32_t> DateFormatOf(const dml::TextRun& run) {
    constexpr std::string_view kToday = "datetime";
    // Once FieldOf has found a date, run.field is known to exist and its type to begin with
    // kToday, which the lines below depend on.
    if (FieldOf(run) != ppt::TextField::date || !run.rPr || run.rPr->lang != "en-US") return std::nullopt;
    // A type of datetime3 leaves "3" and so gives format 3. Zero gives no format, and the run then
    // keeps its stored text.
    const std::optional<int32_t> format =
        ParseBounded(std::string_view(run.field->type).substr(kToday.size()));
    return format && *format > 0 ? format : std::nullopt;
}

bool ReadsFromRight(const dml::TextRun& run) { return run.rPr && run.rPr->lang == "ar-AE"; }

// The list styles from which a text inherits, the nearest first.
struct InheritedStyles {
    // Entries may be null, for shapes without a list style; FormatsOf passes over them.
    std::vector<const dml::DmlTextListStyle*> lists;
    // Only for levels that none of these has, and for the size.
    const dml::DmlTextListStyle* spare = nullptr;
};

// What a text lies on: its shape, or else what is behind that.
struct Ground {
    // A reference even where the Ground itself is copied, so the fill must exist and stay
    // unchanged as long as colours are worked out from it.
    const ppt::ShapeFillFormat& fill;
    const dml::ShapeTreeElementHandler* shape = nullptr;  // null for a cell
};

// Converts one text body. It refers to the body, box and context without owning them, so they must
// outlive it. Besides convert(), runSources is open to callers, because letter effects need the
// first run's chain again for fill, line and shadow.
class TextConverter {
public:
    // `styled` has priority over the `inherited` list styles, but not over the body's own.
    TextConverter(SlideContext& context, const dml::TextBodyHandler& body, const dml::BodyProperties& box,
                  const Ground& ground, const Run* styled, InheritedStyles inherited)
        : m_context(context),
          m_body(body),
          m_box(box),
          m_ground(ground),
          m_styled(styled),
          m_inherited(std::move(inherited)) {}

    Box convert() const {
        Box text{
            .insets = {m_box.lIns, m_box.tIns, m_box.rIns, m_box.bIns},
            .anchor = kAnchors[static_cast<size_t>(m_box.anchor.value_or(dml::TextAnchor::top))],
            .isBlockCentred = m_box.anchorCtr.value_or(false),
            .wraps = m_box.wrap,
            .flow = kFlows[static_cast<size_t>(m_box.vert.value_or(dml::TextDirection::horz))],
            .autofit =
                kAutofits[static_cast<size_t>(m_box.autofit.value_or(dml::BodyProperties::Autofit::none))],
            .rotation = ownRotation(),
            .staysUpright = m_box.upright};
        // Columns are set for horizontal text alone; in other flows the model's defaults stay.
        if (text.flow == Box::Flow::horizontal) {
            text.columns = m_box.numCol;
            text.columnGap = std::clamp(EmuToTwips(m_box.spcCol), 0, kLongestIndent);
        }
        for (const dml::TextParagraph& paragraph : m_body.paragraphs)
            text.paragraphs.push_back(convert(paragraph));
        // The result has at least one paragraph, and each converted paragraph has at least one
        // run. MakeTextEffect and the bullets count on this when they take the front without a
        // test.
        if (text.paragraphs.empty()) text.paragraphs.push_back(convert(dml::TextParagraph()));
        return text;
    }

    // Lines up the run's own properties, the paragraph's defaults, the list style of the body, the
    // format from the shape's or table's style, and lastly the inherited lists. A bold set in the
    // table style thus beats one from the master, but not one in the body's list style. Without a
    // paragraph, level 0 is used.
    Sources<Run> runSources(const Run* own, const Paragraph* paragraph) const {
        const int32_t level = paragraph ? paragraph->level.value_or(0) : 0;
        Sources<Run> sources;
        const auto addDefaults = [&](const std::vector<const Paragraph*>& formats) {
            for (const Paragraph* format : formats) sources.add(format->defaultRunProperties.get());
        };
        sources.add(own);
        if (paragraph) sources.add(paragraph->defaultRunProperties.get());
        addDefaults(FormatsOf({{dml::OrNull(m_body.lstStyle)}}, level));
        sources.add(m_styled);
        addDefaults(FormatsOf(m_inherited, level));
        return sources;
    }

private:
    // Without the turn of vertical text, which some programs write here as well.
    int32_t ownRotation() const {
        using enum dml::TextDirection;
        // Vertical text with a rotation of 90 degrees gives 0, since the flow already turns it,
        // while horizontal text keeps its 90. Other angles lose whole turns but keep their sign:
        // -450 becomes -90.
        const int32_t degrees = dml::NormalDegrees(m_box.rot);
        const bool isFlow =
            (m_box.vert == vert && degrees == 90) || (m_box.vert == vert270 && degrees == 270);
        return isFlow ? 0 : m_box.rot % 360;
    }

    // Collects the formats for a level from all lists, the nearest list first. Within a list, its
    // default level comes right after the level itself and so still goes before any list farther
    // away.
    static std::vector<const Paragraph*> FormatsOf(const InheritedStyles& styles, int32_t level) {
        std::vector<const Paragraph*> formats;
        const auto addFrom = [&](const dml::DmlTextListStyle* list) {
            const Paragraph* own = list ? list->level(level) : nullptr;
            if (own) formats.push_back(own);
            if (list && list->defaultLevel) formats.push_back(list->defaultLevel.get());
            return own != nullptr;
        };
        // The counting is there for its side effect: count_if visits every list, whereas a search
        // would stop at the first one with the level and lose the lists behind it. The spare list
        // is added only if none had the level itself, even if some had a default level.
        if (std::ranges::count_if(styles.lists, addFrom) == 0) addFrom(styles.spare);
        return formats;
    }

    // The same order as in runSources, but without the styled format, which has run properties
    // only.
    Sources<Paragraph> paragraphSources(const Paragraph* own, int32_t level) const {
        Sources<Paragraph> sources;
        sources.add(own);
        for (const Paragraph* format : FormatsOf({{dml::OrNull(m_body.lstStyle)}}, level))
            sources.add(format);
        for (const Paragraph* format : FormatsOf(m_inherited, level)) sources.add(format);
        return sources;
    }

    ppt::TextParagraph convert(const dml::TextParagraph& paragraph) const {
        ppt::TextParagraph result;
        result.level = paragraph.pPr ? paragraph.pPr->level.value_or(0) : 0;
        // Runs without text are dropped, except for breaks and fields, which mean something
        // without it.
        for (const dml::TextRun& run : paragraph.runs)
            if (run.isBreak || run.field || !run.text.empty())
                result.runs.push_back(convert(run, paragraph.pPr.get()));
        // An empty paragraph gets one empty run with the format of the paragraph's end, so that it
        // still has a text size. A paragraph that ends in a link gets an empty run behind it,
        // which has neither the link nor its underline and colour.
        if (result.runs.empty())
            result.runs.push_back(
                {{}, formatOf(runSources(paragraph.endParaRPr.get(), paragraph.pPr.get()))});
        else if (!result.runs.back().link.empty())
            result.runs.push_back(
                {{}, formatOf(runSources(paragraph.runs.back().rPr.get(), paragraph.pPr.get()))});

        const Sources<Paragraph> sources = paragraphSources(paragraph.pPr.get(), result.level);
        result.alignment = kAlignments[static_cast<size_t>(
            sources.get(&Paragraph::alignment).value_or(dml::TextAlignment::left))];
        // A run for which ReadsFromRight holds turns the paragraph around even if a property
        // explicitly says left to right.
        result.isRightToLeft = sources.get(&Paragraph::rightToLeft).value_or(false) ||
                               std::ranges::any_of(paragraph.runs, ReadsFromRight);
        result.fontAlignment = kFontAlignments[static_cast<size_t>(
            sources.get(&Paragraph::fontAlignment).value_or(dml::FontAlignment::automatic))];
        result.breaksKoreanWords = sources.get(&Paragraph::latinLineBreak).value_or(false);
        result.textIndent = std::clamp(sources.get(&Paragraph::leftMargin).value_or(0), 0, kLongestIndent);
        // The file gives this relative to the left margin, while the model counts the first line
        // from the edge as well. A margin of 540 and an indent of -270 give a first line at 270;
        // sums below 0 become 0.
        const int32_t indent =
            std::clamp(sources.get(&Paragraph::indent).value_or(0), -kLongestIndent, kLongestIndent);
        result.firstLineIndent = std::max(result.textIndent + indent, 0);
        result.endIndent = std::clamp(sources.get(&Paragraph::rightMargin).value_or(0), 0, kLongestIndent);
        // The lower bound keeps the tab distance positive whatever the file says.
        result.defaultTab =
            std::max(sources.get(&Paragraph::defaultTabSize).value_or(result.defaultTab), kLeastTab);
        // Tab stops are taken together from the nearest record that has any; those of several
        // records are not merged.
        if (const Paragraph* tabbed =
                sources.first([](const Paragraph& format) { return !format.tabStops.empty(); }))
            for (const dml::TextTabStop& tab : tabbed->tabStops)
                result.tabs.push_back({tab.position, kTabKinds[static_cast<size_t>(tab.alignment)]});
        setSpacings(sources, result);
        // This needs the finished runs, since a bullet size in points is turned into a share of
        // the first run's size. The last step below concerns hanging bullets: with a margin of 100
        // and an indent of -270 the first line starts at 0, and the text moves from 100 to 270.
        // With a margin of 540 there is room enough, and the text stays at 540.
        result.bullet = bulletOf(sources, result.runs.front().format.size);
        // It takes the colour that the text would have without its link.
        if (result.bullet && !result.bullet->color && !result.runs.front().link.empty())
            result.bullet->color = colorOf(
                runSources(paragraph.runs.front().rPr.get(), paragraph.pPr.get()).get(&Run::fill).get());
        // A bullet that hangs out further than there is room pushes the text.
        if (result.bullet && indent < 0) result.textIndent = result.firstLineIndent - indent;
        return result;
    }

    void setSpacings(const Sources<Paragraph>& sources, ppt::TextParagraph& paragraph) const {
        using Kind = dml::TextSpacing::Kind;
        using Unit = ppt::TextSpacing::Unit;
        // Each of the three spacings is inherited by itself, so the line spacing may come from the
        // paragraph and the space before it from the master.
        for (auto [kind, field] : {std::pair{Kind::line, &paragraph.lineSpacing},
                                   {Kind::before, &paragraph.spaceBefore},
                                   {Kind::after, &paragraph.spaceAfter}}) {
            const Paragraph* source =
                sources.first([wanted = kind](auto& format) { return format.spacingOf(wanted).has_value(); });
            // Without a source the field keeps the default of the model's paragraph.
            if (!source) continue;
            const dml::TextSpacing& spacing = *source->spacingOf(kind);
            *field = {spacing.isPercent ? Unit::percent : Unit::twips,
                      std::clamp(spacing.value, 0, kLongestIndent)};
        }
        // Comes after the loop so that a default spacing is reduced as well. The reduction is in
        // thousandths of a percent and the spacing in whole percent: 90 with a reduction of 20000
        // gives 70. The result is at least 1, and spacings in twips are not reduced.
        if (paragraph.lineSpacing.unit == Unit::percent)
            paragraph.lineSpacing.value = std::max(
                paragraph.lineSpacing.value - std::clamp(m_box.lnSpcReduction.value_or(0), 0, kWhole) / 1000,
                1);
    }

    // Character, colour, typeface and size are inherited separately.
    std::optional<ppt::Bullet> bulletOf(const Sources<Paragraph>& paragraphs, int32_t textSize) const {
        // The bullet records keep the order of the paragraph formats they come from, so the
        // nearest one wins here too.
        Sources<BulletProperties> sources;
        for (const Paragraph* paragraph : paragraphs.all()) sources.add(dml::OrNull(paragraph->bullet));
        // The nearest record that makes a choice decides. An explicit choice of no bullet is one
        // as well, and hides the bullets of the levels behind it.
        const BulletProperties* sign = sources.first([](auto& given) { return given.choosesBullet(); });
        if (!sign || sign->isNone) return std::nullopt;

        ppt::Bullet bullet;
        if (sign->kind == BulletProperties::Kind::autoNumber) bullet.sign = NumberOf(*sign);
        if (sign->picture)
            bullet.picture = m_context.image(sign->picture->part, sign->picture->relationId).data.read();
        if (sign->kind == BulletProperties::Kind::character) {
            bullet.sign = ppt::BulletChar{sign->character};
            // A record that tells the bullet to follow the text ends the search too; otherwise a
            // typeface from farther away would slip in. Colour is handled in the same way below.
            if (auto* face = sources.first(
                    [](auto& given) { return given.typefaceFollowsText || !given.typeface.empty(); }))
                bullet.faceName = m_context.theme().theme.resolveThemeFontRef(face->typeface);
        }
        if (auto* colored =
                sources.first([](auto& given) { return given.colorFollowsText || given.color.color; }))
            if (const auto color = colored->color.getColor(m_context.theme().colors()))
                bullet.color = color->color;
        // A size in points becomes a percentage of the text size. At full scale, 9 points are 180
        // twips, which is 50 percent of a text of 360 twips. Going through sizeOf applies the
        // shrinking of the text to the bullet too, so that their ratio holds. The result is kept
        // between 25 and 400.
        if (auto* sized = sources.first([](auto& given) { return given.sizePercent || given.sizePoints; }))
            bullet.sizePercent =
                std::clamp(sized->sizePoints ? MulDivRound(sizeOf(*sized->sizePoints * 100), 100, textSize)
                                             : *sized->sizePercent,
                           25, 400);
        return bullet;
    }

    ppt::TextRun convert(const dml::TextRun& run, const Paragraph* paragraph) const {
        ppt::TextRun result{run.text, formatOf(runSources(run.rPr.get(), paragraph)), {}, FieldOf(run)};
        // Line feeds become the model's line break and carriage returns vanish, so a pair of both
        // gives one break instead of two.
        std::ranges::replace(result.text, u'\n', ppt::kLineBreak);
        std::erase(result.text, u'\r');
        if (run.isBreak) result.text = ppt::kLineBreak;
        // The text stored for a field is replaced if its value can be worked out; otherwise it
        // stays as the file has it.
        if (result.field == ppt::TextField::slideNumber && m_context.slideNumber)
            result.text = Utf8ToUtf16(std::to_string(*m_context.slideNumber));
        // Formats count from 1 in the file and from 0 in makeDateText.
        if (const std::optional<int32_t> format = DateFormatOf(run))
            result.text = ppt::makeDateText(m_context.store.openTime(), static_cast<size_t>(*format - 1));
        if (!run.rPr || !run.rPr->hyperlink) return result;

        result.link = m_context.addressOf(*run.rPr->hyperlink);
        // From here on the link's looks override what inheritance gave: the underline in any case,
        // and the colour unless the link keeps that of the text or the theme has none for links.
        result.format.underline = true;
        if (run.rPr->hyperlink->keepsTextColor) return result;
        const dml::ThemeContext& theme = m_context.theme();
        if (const auto color = theme.theme.colorScheme.resolveSchemeColor("hlink", theme.map))
            result.format.color = color->color;
        return result;
    }

    ppt::TextRunFormat formatOf(const Sources<Run>& sources) const {
        ppt::TextRunFormat format;
        // Each script is searched by itself, so the Latin face may come from the run and the East
        // Asian one from the master. A reference such as +mn-lt is looked up in the theme; a name
        // that still begins with a plus sign was not resolved and counts as missing.
        auto faceOf = [&](std::u16string dml::DmlFontCollection::*script) {
            const Run* source = sources.first([&](const Run& run) { return !(run.fonts.*script).empty(); });
            std::u16string face =
                source ? m_context.theme().theme.resolveThemeFontRef(source->fonts.*script) : u"";
            return face.starts_with(u'+') ? std::u16string() : face;
        };
        // If no Latin face is found, the default name in the model's format stays, whereas the
        // other scripts are left empty.
        if (std::u16string face = faceOf(&dml::DmlFontCollection::latin); !face.empty())
            format.faceName = face;
        format.eastAsianFace = faceOf(&dml::DmlFontCollection::eastAsian);
        format.complexFace = faceOf(&dml::DmlFontCollection::complexScript);
        format.symbolFace = faceOf(&dml::DmlFontCollection::symbol);
        const int32_t size = sources.get(&Run::size).value_or(spareSize());
        format.size = sizeOf(size);
        // The unshrunk size in twips is kept beside the scaled one, and only when there is a
        // difference in scale: 1800 hundredths of a point give 360.
        if (scale() != kWhole) format.ownSize = size / 5;
        const std::shared_ptr<dml::DmlFill> fill = sources.get(&Run::fill);
        format.color = colorOf(fill.get());
        // Outlined letters count as hollow if their fill has no plain colour, or one that hardly
        // stands out from what is behind. They then take the outline's colour, as they could not
        // be read in their own. The fill's colour must therefore be worked out first.
        const Run* outlined = sources.first([](const Run& run) { return run.line.has_value(); });
        const dml::DmlFill* outline = outlined ? outlined->line->fill.get() : nullptr;
        format.isHollow = outline && fill && (!hasColor(*fill) || !isSeen(format.color));
        if (format.isHollow) format.color = colorOf(outline);
        if (const Run* marked = sources.first([](const Run& run) { return run.highlight.color.has_value(); }))
            if (const auto color = marked->highlight.getColor(m_context.theme().colors()))
                format.highlight = color->color;
        format.bold = sources.get(&Run::bold).value_or(false);
        format.italic = sources.get(&Run::italic).value_or(false);
        format.underline =
            sources.get(&Run::underline).value_or(dml::Underline::none) != dml::Underline::none;
        format.strikeThrough = sources.get(&Run::strike).value_or(dml::Strike::none) != dml::Strike::none;
        const std::optional<dml::Capitals> capitals = sources.get(&Run::caps);
        format.allCaps = capitals == dml::Capitals::all;
        format.smallCaps = capitals == dml::Capitals::small;
        // From hundredths of a point to twips, so a spacing of 100 gives 20.
        format.letterSpacing = sources.get(&Run::spacing).value_or(0) / 5;
        format.baseline = std::clamp(sources.get(&Run::baseline).value_or(0), -100, 100);
        // The nearest record with a list of effects decides, even if that list is empty; it then
        // hides an inherited shadow.
        const Run* withEffects = sources.first([](const Run& run) { return run.effects.has_value(); });
        format.shadow = withEffects && withEffects->effects->find(dml::DmlEffect::Kind::outerShdw);
        return format;
    }

    // Looks at the first level of the spare list, whatever the level of the paragraph.
    // Placeholders and cells have no spare list and get 18 points.
    int32_t spareSize() const {
        const Paragraph* first = m_inherited.spare ? m_inherited.spare->level(0) : nullptr;
        const Run* format = first ? first->defaultRunProperties.get() : nullptr;
        return format ? format->size.value_or(kDefaultSize) : kDefaultSize;
    }

    // At most the whole, so a scale in the file can shrink the text but not enlarge it.
    int32_t scale() const { return std::clamp(m_box.fontScale.value_or(kWhole), 1, kWhole); }
    // In twips.
    int32_t sizeOf(int32_t hundredths) const { return ScaledTextSize(std::max(hundredths / 5, 20), scale()); }

    bool hasColor(const dml::DmlFill& fill) const {
        return dml::ResolvedFill{&fill, m_context.theme().colors()}.plainColor().has_value();
    }
    uint32_t colorOf(const dml::DmlFill* fill) const {
        const dml::ThemeContext& theme = m_context.theme();
        std::optional<dml::ResolvedColor> color = dml::ResolvedFill{fill, theme.colors()}.plainColor();
        // Without a plain colour the theme's first text colour is used, and if that is missing
        // too, the default of ResolvedColor. A run's colour has no opacity in the model, so a
        // translucent one is mixed with the background.
        if (!color) color = theme.theme.colorScheme.resolveSchemeColor("tx1", theme.map);
        if (!color || color->alpha == 255) return color.value_or(dml::ResolvedColor()).color;
        return MixWithBackground(*color, background());
    }
    uint32_t background() const {
        // A fill without a main colour leaves the question to the context, as if the text lay
        // directly on the background.
        const uint32_t own = m_ground.fill.mainColor();
        return own != kNoColor ? own : m_context.backgroundColor();
    }
    bool isSeen(uint32_t color) const {
        constexpr int kLeast = 0x20;
        const auto differ = [](uint8_t one, uint8_t other) { return std::abs(one - other) >= kLeast; };
        const uint32_t behind = background();
        // A difference of 32 in one channel is enough. 0xF0 on 0xFF differs by 15 and is not seen,
        // while 0xD0 differs by 47 and is. On anything but a plain colour the text counts as seen,
        // since one colour cannot stand for all that is behind it. That test comes last, so it is
        // skipped when the colours already differ.
        return differ(RedOf(color), RedOf(behind)) || differ(GreenOf(color), GreenOf(behind)) ||
               differ(BlueOf(color), BlueOf(behind)) || !isOnPlainColor();
    }
    bool isOnPlainColor() const {
        // The text's own ground decides if it has a fill. Otherwise the context is asked, once for
        // each converter, as the answer is the same for all runs.
        if (m_ground.fill.type != ShapeFill::Type::none) return m_ground.fill.type == ShapeFill::Type::solid;
        if (!m_isPlainBehind) m_isPlainBehind = m_context.isPlainBehind(m_ground.shape);
        return *m_isPlainBehind;
    }

    SlideContext& m_context;
    const dml::TextBodyHandler& m_body;
    const dml::BodyProperties& m_box;
    Ground m_ground;
    mutable std::optional<bool> m_isPlainBehind;  // once it is known
    const Run* m_styled;
    InheritedStyles m_inherited;
};

InheritedStyles InheritedStylesOf(const ShapeLineage& lineage, SlideContext& context) {
    const MasterTextStyles& master = context.textStyles();
    const auto& placeholder = lineage.front()->nonVisual.placeholder;
    // Shapes that are no placeholder inherit from the presentation's defaults. The master's style
    // for other text just steps in for a level that those lack, and for a size that nothing gives.
    if (!placeholder) return {{&context.store.defaultTextStyle()}, &master.otherStyle};

    std::vector<const dml::DmlTextListStyle*> styles;
    // Starts behind the shape itself, whose own list style the converter adds earlier and with a
    // higher priority.
    for (size_t i = 1; i < lineage.size(); ++i)
        if (const dml::TextBodyHandler* text = lineage[i]->getTextBody())
            styles.push_back(dml::OrNull(text->lstStyle));
    // After the placeholders of the lineage comes the master's style for this kind of text, and
    // the presentation's defaults come last. The spare list stays null here.
    styles.push_back(placeholder->isTitle()     ? &master.titleStyle
                     : placeholder->isContent() ? &master.bodyStyle
                                                : &master.otherStyle);
    styles.push_back(&context.store.defaultTextStyle());
    return {std::move(styles)};
}

dml::BodyProperties TextBoxOf(const ShapeLineage& lineage) {
    dml::BodyProperties box;
    for (const dml::ShapeTreeElementHandler* shape : lineage) {
        const dml::TextBodyHandler* body = shape->getTextBody();
        if (!body || !body->bodyPr) continue;
        // The shape's own properties are copied, and those of the others just fill what is still
        // missing, so the lineage must run from the nearest to the farthest. If the shape has
        // none, an empty box takes everything from the others.
        if (shape == lineage.front())
            box = *body->bodyPr;
        else
            box.inheritFrom(*body->bodyPr);
    }
    return box;
}

// The run properties given by the font reference of the shape's style.
Run StyledFormatOf(const ShapeLineage& lineage) {
    Run format;
    const auto& style = lineage.front()->style;
    // An empty format gives no property, so it does no harm in the chain of sources.
    if (!style || !style->fontRef) return format;
    format.fonts = dml::ThemeFontsOf(style->fontRef->fontIdx);
    if (style->fontRef->color.color) format.fill = dml::MakeSolidFill(*style->fontRef->color.color);
    return format;
}

// The letters have the fill, line and shadow of the first run.
void MakeTextEffect(const Box& text, const Sources<Run>& firstRun, SlideContext& context,
                    ppt::SlideShape& shape) {
    // Relies on the converter's promise of at least one paragraph with one run.
    const ppt::TextParagraph& first = text.paragraphs.front();
    const ppt::TextRunFormat& format = first.runs.front().format;
    TextEffectRecord& effect = shape.textEffect;
    effect.text = text.plainText();
    std::ranges::replace(effect.text, u'\n', ppt::kLineBreak);
    effect.faceName = format.faceName;
    // From twips to whole points: 360 gives 18.
    effect.fontSize = format.size / 20;
    // Alignments that come after justified in the enum are treated as justified.
    effect.alignment = static_cast<uint16_t>(std::min(first.alignment, ppt::TextAlignment::justified));
    effect.styles = {format.bold, format.italic, format.underline, format.strikeThrough};
    effect.color = format.color;

    const dml::ThemeContext& theme = context.theme();
    shape.adjusts = {};
    shape.geometry = {};
    shape.fill = convertFill(dml::ResolveFill(firstRun.get(&Run::fill).get(), nullptr, theme), context);
    shape.line = dml::ResolveLine(dml::OrNull(firstRun.get(&Run::line)), nullptr, theme).toShapeLine();
    // Letters with neither a fill nor a visible line could not be seen, so they get the colour
    // found for the text. This happens when no record gives a fill, for instance.
    if (shape.fill.type == ShapeFill::Type::none && !shape.line.isVisible())
        shape.fill = {{ShapeFill::Type::solid, format.color}};
    shape.shadow =
        convertShadow(dml::ResolveShadow(dml::OrNull(firstRun.get(&Run::effects)), nullptr, theme));
}

// Makes a shape with bent letters on it a group of both.
void PutLettersOn(ppt::SlideShape& shape, int32_t warp, const Box& text, const Sources<Run>& firstRun,
                  SlideContext& context) {
    // The copy has to be made before the shape is emptied, as it carries on the geometry, fill and
    // line. The shape itself becomes the group and keeps the position, the id and the link, which
    // the copy therefore gives up.
    ppt::SlideShape outline = shape, letters{.type = warp};
    outline.id = 0;
    outline.hyperlink.clear();
    outline.media.reset();
    // The group keeps the angle; left on the outline as well, it would turn that twice.
    outline.pose.degrees = 0;
    outline.pose.x = outline.pose.y = 0;
    VxRect room = outline.textRect();
    // Negative amounts shrink the rectangle, so the letters keep the distances of the text box
    // from the edges.
    room.inflateSides(-text.insets.left, -text.insets.top, -text.insets.right, -text.insets.bottom);
    letters.pose = ShapePose::ofBox(room);
    MakeTextEffect(text, firstRun, context, letters);

    shape.role = ppt::SlideShape::Role::group;
    shape.type = ppt::SlideShape::kRectangle;
    shape.geometry = {};
    shape.fill = {};
    shape.line = {};
    shape.shadow = {};
    // Flips stay on the outline, which was copied earlier. On the group they would mirror the
    // letters too.
    shape.pose.flipH = shape.pose.flipV = false;
    // As large as the group itself, so that the members are not scaled.
    shape.memberSpace = {0, 0, shape.pose.width, shape.pose.height};
    shape.members = {std::move(outline), std::move(letters)};
}

}  // namespace

void convertShapeText(const ShapeLineage& lineage, SlideContext& context, ppt::SlideShape& shape) {
    static const dml::TextBodyHandler kNoText;
    const dml::TextBodyHandler* body = lineage.front()->getTextBody();
    // A placeholder goes on even without a text body, so that it gets one empty paragraph with the
    // inherited format.
    if (!body && !lineage.front()->hasPlaceholder()) return;
    const dml::BodyProperties box = TextBoxOf(lineage);
    const Run styled = StyledFormatOf(lineage);
    const Ground ground{shape.fill, lineage.front()};
    // The converter refers to box, styled and ground, so these must be named variables that live
    // as long as it does.
    const TextConverter converter(context, body ? *body : kNoText, box, ground, &styled,
                                  InheritedStylesOf(lineage, context));
    Box text = converter.convert();
    // Libraries that write presentations leave it to other programs to find the scale.
    if (text.autofit == Box::Autofit::shrinkText && !box.fontScale)
        text.fitting = Box::Fitting::ifBeyondSlide;
    const bool isSeenItself = shape.fill.type != ShapeFill::Type::none || shape.line.isVisible();
    const bool mayBeGroup = !shape.placeholder && shape.pose.width > 0 && shape.pose.height > 0;
    // The text stays ordinary if there is no warp, if there are no letters to bend, or if the
    // shape is visible but cannot be made a group, as it is a placeholder or has no area.
    if (box.warp == 0 || text.isEmpty() || (isSeenItself && !mayBeGroup)) {
        shape.text = std::move(text);
        return;
    }
    // The body exists and has a paragraph here, because a text made without them is empty and has
    // been dealt with above. The first paragraph may still have no runs, as when it is blank and
    // the letters follow in the second; its own defaults then begin the chain.
    const dml::TextParagraph& first = body->paragraphs.front();
    const Run* firstRun = first.runs.empty() ? nullptr : first.runs.front().rPr.get();
    const Sources<Run> look = converter.runSources(firstRun, first.pPr.get());
    // A visible shape needs a group to show both itself and the letters; an invisible one can
    // become the letters directly.
    if (isSeenItself) return PutLettersOn(shape, box.warp, text, look, context);
    shape.type = box.warp;
    MakeTextEffect(text, look, context, shape);
}

ppt::ShapeTextFormat convertCellText(const dml::TableCellHandler& cell,
                                     const ppt::ShapeFillFormat& background,
                                     const dml::DmlRunProperties* styled, SlideContext& context) {
    // Cells inherit from the master's style for other text and then from the presentation's
    // defaults. The ground has no shape, only the fill that the cell was given before.
    return TextConverter(context, cell.txBody, cell.tcPr.textBox, {background}, styled,
                         {{&context.textStyles().otherStyle, &context.store.defaultTextStyle()}})
        .convert();
}

}  // namespace kx::pptx
