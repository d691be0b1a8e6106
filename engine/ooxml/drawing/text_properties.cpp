/*
 * Turns the element events of DrawingML runs, paragraphs, hyperlinks and list styles into property
 * objects, and resolves inherited typefaces and spacing from them. The create functions read the
 * attributes at once and name the new object as the handler of the element's children, which
 * arrive later through startElement. A list style creates paragraph properties in this way, and
 * these create default run properties. Setting event.skip drops the content of an element, so an
 * element that merely wraps others has to leave it unset. An optional property that is not given
 * stays empty, so that it can be inherited.
 */
#include "engine/ooxml/drawing/text_properties.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/text/utf8.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/package/package.h"

namespace kx::dml {

namespace {

// clang-format off
// These two follow the order of their enums, which begin at 1.
constexpr std::string_view kUnderlines[] = {
    "none", "dash", "dashHeavy", "dashLong", "dashLongHeavy", "dbl", "dotDash", "dotDashHeavy", "dotDotDash",
    "dotDotDashHeavy", "dotted", "dottedHeavy", "heavy", "sng", "wavy", "wavyDbl", "wavyHeavy", "words"};
constexpr std::string_view kNumberSchemes[] = {
    "alphaLcParenBoth", "alphaLcParenR", "alphaLcPeriod", "alphaUcParenBoth", "alphaUcParenR", "alphaUcPeriod",
    "arabic1Minus", "arabic2Minus", "arabicDbPeriod", "arabicDbPlain", "arabicParenBoth", "arabicParenR",
    "arabicPeriod", "arabicPlain", "circleNumDbPlain", "circleNumWdBlackPlain", "circleNumWdWhitePlain",
    "ea1ChsPeriod", "ea1ChsPlain", "ea1ChtPeriod", "ea1ChtPlain", "ea1JpnChsDbPeriod", "ea1JpnKorPeriod",
    "ea1JpnKorPlain", "hebrew2Minus", "hindiAlpha1Period", "hindiAlphaPeriod", "hindiNumParenR",
    "hindiNumPeriod", "romanLcParenBoth", "romanLcParenR", "romanLcPeriod", "romanUcParenBoth", "romanUcParenR",
    "romanUcPeriod", "thaiAlphaParenBoth", "thaiAlphaParenR", "thaiAlphaPeriod", "thaiNumParenBoth",
    "thaiNumParenR"};
// As the enums begin at 1, the value of the last named enumerator equals the count of names. A
// name that is added on one side only stops the build here, but two names in the wrong order do
// not.
static_assert(std::size(kUnderlines) == static_cast<size_t>(Underline::words));
static_assert(std::size(kNumberSchemes) == static_cast<size_t>(AutoNumberScheme::thaiNumParenR));

constexpr Named<Strike> kStrikes[] = {
    {"noStrike", Strike::none}, {"dblStrike", Strike::doubled}, {"sngStrike", Strike::single}};
constexpr Named<Capitals> kCapitals[] = {
    {"none", Capitals::none}, {"all", Capitals::all}, {"small", Capitals::small}};
// A value with no enumerator of its own, here thaiDist, becomes `other`, which still differs from
// a missing attribute.
constexpr Named<TextAlignment> kAlignments[] = {
    {"ctr", TextAlignment::center}, {"dist", TextAlignment::distributed}, {"just", TextAlignment::justified},
    {"justLow", TextAlignment::justifiedLow}, {"l", TextAlignment::left}, {"r", TextAlignment::right},
    {"thaiDist", TextAlignment::other}};
constexpr Named<FontAlignment> kFontAlignments[] = {
    {"auto", FontAlignment::automatic}, {"b", FontAlignment::bottom}, {"base", FontAlignment::baseline},
    {"ctr", FontAlignment::center}, {"t", FontAlignment::top}};
constexpr Named<TextTabStop::Alignment> kTabAlignments[] = {
    {"ctr", TextTabStop::Alignment::center}, {"dec", TextTabStop::Alignment::decimal},
    {"l", TextTabStop::Alignment::left}, {"r", TextTabStop::Alignment::right}};
constexpr Named<TextSpacing::Kind> kSpacings[] = {
    {"lnSpc", TextSpacing::Kind::line}, {"spcBef", TextSpacing::Kind::before},
    {"spcAft", TextSpacing::Kind::after}};
// Pointers to members let createDmlRunProperties read these flags in one loop; a further flag
// needs a field and a row here.
constexpr Named<std::optional<bool> DmlRunProperties::*> kRunFlags[] = {
    {"b", &DmlRunProperties::bold}, {"i", &DmlRunProperties::italic}, {"dirty", &DmlRunProperties::dirty},
    {"err", &DmlRunProperties::err}, {"kumimoji", &DmlRunProperties::kumimoji},
    {"noProof", &DmlRunProperties::noProof}, {"normalizeH", &DmlRunProperties::normalizeH},
    {"smtClean", &DmlRunProperties::smtClean}};
// clang-format on

constexpr int32_t kLargestSize = 400000;  // ST_TextFontSize

// Takes the nearest entry of the chain that names a typeface for this script; null entries and
// those with an empty name are passed over.
std::u16string FirstTypeface(RunPropertiesChain chain, std::u16string DmlFontCollection::*script,
                             const DmlTheme* theme, std::u16string_view fallback) {
    auto given = std::ranges::find_if(chain, [&](auto* run) { return run && !(run->fonts.*script).empty(); });
    std::u16string typeface = given == chain.end() ? u"" : (*given)->fonts.*script;
    if (theme) typeface = theme->resolveThemeFontRef(std::move(typeface));
    // The theme can turn a reference into an empty name, when its font has none for the script.
    // The fallback is then used, and farther entries of the chain are not tried.
    return typeface.empty() ? std::u16string(fallback) : typeface;
}

}  // namespace

std::string_view NameOfScheme(AutoNumberScheme scheme) {
    // `other` has no row in the table: it is 41 where the table has 40 names, so it must be caught
    // before indexing. For the rest the value less 1 is the row, as in alphaLcParenBoth, 1, at row
    // 0.
    return scheme == AutoNumberScheme::other ? "" : kNumberSchemes[static_cast<size_t>(scheme) - 1];
}

std::string DmlHyperlink::target(OpcPackage& package) const {
    // A relation id has a meaning only within its own part, which is why the link keeps the part
    // name beside it.
    return relationId.empty() ? std::string() : package.getHyperlinkTarget(part, relationId);
}

DmlHyperlink createDmlHyperlink(ElementEvent& event) {
    const AttributeReader attributes(event);
    // The default for callers that want just the attributes. DmlRunProperties takes it back to see
    // the children.
    event.skip = true;
    return {.part = event.partName,
            .relationId = std::string(attributes.text("r:id")),
            .action = std::string(attributes.text("action")),
            .invalidUrl = attributes.wideText("invalidUrl"),
            .tgtFrame = attributes.wideText("tgtFrame"),
            .tooltip = attributes.wideText("tooltip"),
            .endSnd = attributes.flag("endSnd").value_or(false),
            .highlightClick = attributes.flag("highlightClick").value_or(false),
            .history = attributes.flag("history").value_or(false)};
}

std::shared_ptr<DmlRunProperties> createDmlRunProperties(ElementEvent& event) {
    const AttributeReader attributes(event);
    auto run = std::make_shared<DmlRunProperties>();
    run->size = attributes.number("sz", 0, kLargestSize);
    run->spacing = attributes.number("spc", -kLargestSize, kLargestSize);
    run->kerning = attributes.number("kern", 0, kLargestSize);
    // Percentages come in thousandths of a percent: 30000 becomes 30, and -25000 becomes -25. The
    // division drops any fraction.
    if (std::optional<int32_t> baseline = attributes.percentage("baseline")) run->baseline = *baseline / 1000;
    run->underline = NumberOfName<Underline>(kUnderlines, attributes.text("u"));
    run->strike = attributes.choice("strike", kStrikes);
    run->caps = attributes.choice("cap", kCapitals);
    for (const auto& [name, field] : kRunFlags) (*run).*field = attributes.flag(name);
    run->lang = attributes.text("lang");
    run->altLang = attributes.text("altLang");
    run->bookmark = attributes.text("bmk");
    run->smtId = attributes.number("smtId");
    // The children arrive after this function has returned, so the caller has to keep the returned
    // pointer while the element is being read.
    HandChildrenTo(*run, event);
    return run;
}

// Receives the children of the run element, and also those of hlinkClick and its extension lists,
// since these are not skipped. Fills are tried first, then effects, which all go to one container
// made at the first of them.
void DmlRunProperties::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (std::shared_ptr<DmlFill> given = createDmlFill(event)) {
        fill = std::move(given);
    } else if (DmlEffectContainer::isListElement(name)) {
        (effects ? *effects : effects.emplace()).startElement(event);
    } else if (name == "noFill") {
        // A null fill would mean that the fill is inherited, so "no fill" needs an object of its
        // own.
        fill = std::make_shared<DmlSolidFill>();  // which has no colour
    } else if (name == "ln") {
        // The line is put in its final place before it becomes a handler, because its children are
        // written to that very object.
        HandChildrenTo(line.emplace(createDmlLineProperties(event)), event);
    } else if (name == "highlight") {
        HandChildrenTo(highlight, event);
    } else if (name == "hlinkClick") {
        hyperlink = createDmlHyperlink(event);
        // Undoes the skip set by createDmlHyperlink, so that an hlinkClr nested in the link's
        // extensions gets here.
        event.skip = false;
    } else if (name == "hlinkClr" && hyperlink) {
        // Belongs to the link read last. With no link so far, the element falls through to the
        // fonts and is skipped.
        hyperlink->keepsTextColor = AttributeReader(event).text("val") == "tx";
    } else if (name != "extLst" && name != "ext") {
        // Also the end for unknown elements: the font collection sets event.skip whatever the name
        // is, so their content is dropped.
        fonts.startElement(event);
    }
}

std::u16string resolveLatinTypeface(RunPropertiesChain chain, const DmlTheme* theme) {
    return FirstTypeface(chain, &DmlFontCollection::latin, theme, u"Arial");
}

std::u16string resolveEastAsianTypeface(RunPropertiesChain chain, const DmlTheme* theme) {
    return FirstTypeface(chain, &DmlFontCollection::eastAsian, theme, u"굴림");
}

std::u16string resolveSymbolTypeface(RunPropertiesChain chain) {
    // No theme is passed, as theme references exist for the lt, ea and cs scripts but not for
    // symbols.
    return FirstTypeface(chain, &DmlFontCollection::symbol, nullptr, u"Wingdings");
}

int32_t spacingValue(int32_t base, const std::optional<TextSpacing>& spacing) {
    if (!spacing) return base;
    // A percentage scales the base: 150 with a base of 240 gives 360. An absolute value replaces
    // the base. The product is formed as a double, so it cannot overflow an int32_t.
    return spacing->isPercent ? ToInt(static_cast<double>(spacing->value) * base / 100) : spacing->value;
}

std::shared_ptr<DmlParagraphProperties> createDmlParagraphProperties(ElementEvent& event) {
    const AttributeReader attributes(event);
    auto paragraph = std::make_shared<DmlParagraphProperties>();
    // The upper limit is 8, the last index of DmlTextListStyle::levels.
    paragraph->level = attributes.number("lvl", 0, kTextLevelCount - 1);
    paragraph->alignment = attributes.choice("algn", kAlignments);
    paragraph->fontAlignment = attributes.choice("fontAlgn", kFontAlignments);
    paragraph->defaultTabSize = ReadTwips(attributes, "defTabSz");
    paragraph->indent = ReadTwips(attributes, "indent");
    paragraph->leftMargin = ReadTwips(attributes, "marL");
    paragraph->rightMargin = ReadTwips(attributes, "marR");
    paragraph->rightToLeft = attributes.flag("rtl");
    // This field and hangingPunctuation are plain bools with defaults in the class, so a missing
    // attribute cannot be told from one that repeats the default.
    SetIfGiven(paragraph->eastAsianLineBreak, attributes.flag("eaLnBrk"));
    paragraph->latinLineBreak = attributes.flag("latinLnBrk");
    SetIfGiven(paragraph->hangingPunctuation, attributes.flag("hangingPunct"));
    HandChildrenTo(*paragraph, event);
    return paragraph;
}

// The first state word is the kind of spacing for spcPct and spcPts, counted from 1.
void DmlParagraphProperties::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (std::optional<TextSpacing::Kind> kind = ValueOfName(kSpacings, name)) {
        // Counting from 1 keeps 0 free for "not within a spacing element": line is 1, before 2 and
        // after 3. The spcPct or spcPts inside finds the number in its own event.
        event.data1 = static_cast<intptr_t>(*kind) + 1;
    } else if (event.data1 != 0 && (name == "spcPct" || name == "spcPts")) {
        const bool isPercent = name == "spcPct";
        const int32_t value = attributes.percentage("val").value_or(0);
        // Percentages lose their thousandths, so 90000 becomes 90. Points come in hundredths and a
        // point has 20 twips, hence the division by 5: 1200, or 12 points, becomes 240 twips.
        m_spacings[static_cast<size_t>(event.data1 - 1)] = {isPercent, isPercent ? value / 1000 : value / 5};
    } else if (name == "tab") {
        tabStops.push_back({attributes.choice("algn", kTabAlignments).value_or(TextTabStop::Alignment::left),
                            ReadTwips(attributes, "pos").value_or(0)});
    } else if (name == "defRPr") {
        defaultRunProperties = createDmlRunProperties(event);
    } else if (name.starts_with("bu")) {
        readBullet(name, event);
    } else if (name != "tabLst") {
        // The list of tabs is exempt because its tab children come to this same handler. Other
        // unknown elements are dropped with their content.
        event.skip = true;
    }
}

void DmlParagraphProperties::readBullet(std::string_view name, ElementEvent& event) {
    using Kind = DmlBulletProperties::Kind;
    const AttributeReader attributes(event);
    // The parts of a bullet are sibling elements, such as buClr, buFont and buChar, so each one
    // adds to the same object instead of starting afresh.
    if (!bullet) bullet.emplace();
    if (name == "buAutoNum") {
        bullet->kind = Kind::autoNumber;
        // An unknown scheme still makes a numbered bullet; NameOfScheme then gives an empty name
        // for it.
        bullet->scheme = NumberOfName<AutoNumberScheme>(kNumberSchemes, attributes.text("type"))
                             .value_or(AutoNumberScheme::other);
        SetIfGiven(bullet->startAt, attributes.number("startAt", 0, INT16_MAX));
    } else if (name == "buBlip") {
        bullet->kind = Kind::picture;
        HandChildrenTo(bullet->picture.emplace(), event);
    } else if (name == "buChar") {
        bullet->kind = Kind::character;
        // Just the first UTF-16 unit is kept. An empty attribute gives 0, which choosesBullet()
        // does not count as a bullet.
        bullet->character = attributes.wideText("char")[0];
        // A sign of two units, such as an emoji, has no place here.
        if (IsSurrogate(bullet->character)) bullet->character = u'\u2022';
    } else if (name == "buClr") {
        HandChildrenTo(bullet->color, event);
    } else if (name == "buClrTx") {
        // Only a flag is set: a colour read from buClr stays, so users of the bullet have to look
        // at both.
        bullet->colorFollowsText = true;
    } else if (name == "buFont") {
        bullet->typeface = attributes.wideText("typeface");
    } else if (name == "buFontTx") {
        bullet->typefaceFollowsText = true;
    } else if (name == "buNone") {
        // The kind is left as it was; choosesBullet() is true through this flag alone.
        bullet->isNone = true;
    } else if (name == "buSzPct") {
        // A missing value counts as 100000, that is 100 percent.
        bullet->sizePercent = attributes.percentage("val").value_or(100000) / 1000;
    } else if (name == "buSzPts") {
        // From hundredths to whole points, dropping the rest: 1050 becomes 10.
        bullet->sizePoints = attributes.number("val", 0, kLargestSize).value_or(0) / 100;
    } else if (name == "buSzTx") {
        bullet->sizePercent = 100;
    }
}

const DmlParagraphProperties* DmlTextListStyle::level(int32_t index) const {
    // Negative indexes become 0 before the cast, which would otherwise turn them into huge
    // numbers. Indexes from 9 on give null.
    const auto place = static_cast<size_t>(std::max(index, 0));
    return place < levels.size() ? levels[place].get() : nullptr;
}

std::optional<TextSpacing> DmlTextListStyle::paragraphSpacing(int32_t levelIndex,
                                                              TextSpacing::Kind kind) const {
    // Decided for each kind of spacing by itself: a default level with only spacing before leaves
    // the line spacing to the level asked for.
    if (defaultLevel && defaultLevel->spacingOf(kind)) return defaultLevel->spacingOf(kind);
    const DmlParagraphProperties* paragraph = level(levelIndex);
    return paragraph ? paragraph->spacingOf(kind) : std::nullopt;
}

void DmlTextListStyle::startElement(ElementEvent& event) {
    // The position in this table is the level: lvl1pPr is number 1 and goes to levels[0]. A
    // repeated element replaces the earlier object.
    constexpr std::string_view kLevels[] = {"lvl1pPr", "lvl2pPr", "lvl3pPr", "lvl4pPr", "lvl5pPr",
                                            "lvl6pPr", "lvl7pPr", "lvl8pPr", "lvl9pPr"};
    const std::string_view name = XmlLocalName(event.name);
    if (name == "defPPr")
        defaultLevel = createDmlParagraphProperties(event);
    else if (std::optional<size_t> number = NumberOfName<size_t>(kLevels, name))
        levels[*number - 1] = createDmlParagraphProperties(event);
    else
        event.skip = true;
}

}  // namespace kx::dml
