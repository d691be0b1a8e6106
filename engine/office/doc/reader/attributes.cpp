/*
 * Turns decoded DOC records into what the model uses: character and paragraph attributes, borders,
 * shadings, line spacing, fonts, styles and list labels. The free functions map one record or
 * value each, and the class adds the lookups that need the whole file. Its constructor fills the
 * font numbers first and the style numbers after them, and the conversions then look both up in
 * the shared FileNumbers. Lists are converted at the first paragraph that uses them and kept there
 * too. Character conversion also takes the backdrop of the text, because an automatic text colour
 * depends on it.
 */
#include "engine/office/doc/reader/attributes.h"

#include "engine/image/bitmap/pixel_color.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/office/common/word_codes.h"
#include "engine/office/doc/records/fonts.h"
#include "engine/office/doc/records/model_codes.h"
#include "engine/office/word/paragraph_text.h"
#include "engine/office/word/styles.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/font_table.h"

namespace kx::doc {

namespace {

using word::Backdrop;

// By BrcType.
constexpr uint8_t kCompoundKinds[] = {1, 1, 1, 2, 1, 1, 1, 1, 1, 1, 5, 3, 4,
                                      5, 3, 4, 5, 3, 4, 5, 1, 1, 1, 1, 1, 1};
// Needs as many entries as kCompoundKinds, because mapBorder checks the type against the size of
// this table and then reads both.
constexpr uint8_t kDashKinds[] = {0, 1, 1, 1, 1, 1, 2, 4, 5, 9, 1, 1, 1,
                                  1, 1, 1, 1, 1, 1, 1, 1, 1, 4, 5, 1, 1};

// An automatic colour becomes nothing, so that each caller can choose its own fallback with
// value_or: 0 for a border, the shading for a highlight, black or white for text.
std::optional<uint32_t> UnlessAutomatic(uint32_t color) {
    return color == cvAuto ? std::nullopt : std::optional(color);
}

// Has to run before MapColors, which looks at the emboss and imprint effects set here.
void MapEffects(const Chp& chp, CCharAttr& attr) {
    for (const EffectCode& code : kEffectCodes)
        if (chp.*code.flag) attr.effects |= code.effect;
    if (chp.fDStrike) attr.effects |= kStrikeThrough;
    if (chp.kul != 0) attr.effects |= kUnderline;
    if (chp.iss == issSuperscript) attr.effects |= kSuperscript;
    if (chp.iss == issSubscript) attr.effects |= kSubscript;
    // Comes last because the loop may have set both effects: where a run has both flags, embossing
    // wins.
    if (chp.fEmboss) attr.effects &= ~kImprint;
}

// A highlight hides the shading of the run. Whichever of them applies also replaces the backdrop,
// so the automatic text colour is chosen against what is directly behind the characters and not
// against the paper or cell.
void MapColors(const Chp& chp, Backdrop backdrop, CCharAttr& attr) {
    const word::Shading shading = shadingColours(chp.shading);
    attr.shaded = chp.highlightColour != cvAuto || !shading.isClear;
    if (attr.shaded) {
        attr.backColor = UnlessAutomatic(chp.highlightColour).value_or(shading.shadingColour);
        backdrop = BackdropOf(attr.backColor);
    }
    // Automatic text with a black highlight gets a dark backdrop and so becomes white. On a light
    // one it becomes 0, black. A colour given in the file is kept on either.
    attr.textColor = UnlessAutomatic(chp.colour).value_or(backdrop == Backdrop::dark ? kWhite : 0);
    // Embossed text is drawn in shades of its colour, and would be invisible in white on white.
    if (attr.textColor == kWhite && backdrop == Backdrop::light && attr.backColor == kWhite &&
        (attr.effects & (kEmboss | kImprint)))
        attr.textColor = 0;
}

// Bar tabs and tabs at position 0 or below get no entry in the model.
void mapTabs(const Pap& pap, CParaAttr& attr) {
    constexpr uint8_t kBarTab = 4;
    for (const TabDescriptor& tab : pap.tabs)
        if (tab.position > 0 && tab.jc != kBarTab)
            attr.tabs.push_back(
                {tab.position, ValueOfCode(kTabLeaders, tab.leader), ValueOfCode(kTabKinds, tab.jc)});
}

void mapParagraphBorders(const Pap& pap, CParaAttr& attr) {
    word::Borders borders = MapSides(pap.borders);
    borders.insideH = mapBorder(pap.borders[Pap::kBetween]);
    word::ConvertParaBorders(borders, attr);
    // Without this return, a shadow flag on records that yield no border would draw a box around
    // the paragraph.
    if (attr.borderSides == 0) return;
    // The model has one shadow for the whole frame, so a shadow on any record turns on all four
    // sides, even if the file has a border at the top alone.
    if (std::ranges::any_of(pap.borders, &BorderRecord::shadow))
        attr.borderSides |= kBorderTop | kBorderBottom | kBorderLeft | kBorderRight | kBorderShadow;
}

// Such text has separate properties for font, size and weight.
Chp AsComplexScript(Chp chp) {
    // The font is replaced only if the run names one for complex scripts, while size, bold and
    // italic are taken over in any case. Both font fields get the same font, so that convertChp
    // finds it for Latin and Far Eastern text alike.
    if (chp.ftcBi != Chp::kNoFont) chp.ftcAscii = chp.ftcFE = chp.ftcBi;
    chp.hps = chp.hpsBi;
    chp.fBold = chp.fBoldBi;
    chp.fItalic = chp.fItalicBi;
    return chp;
}

// An override of the start does two things: it replaces the level's own start and makes the
// numbering restart. The start is limited to 0 to 32767, so 40000 becomes 32767.
word::LevelFormat ConvertLevel(const ListLevel& level, std::optional<int32_t> startOverride) {
    constexpr char16_t kFollowers[] = {u'\t', u' '};
    constexpr size_t kLongestText = 256;
    // The follower is a tab for code 0 and a space for code 1. Other codes, and a level without
    // text, get none.
    word::LevelFormat format{.format = AsFileFormat(NumberFormatOf(level.nfc)),
                             .follower = !level.text.empty() && level.ixchFollow < std::size(kFollowers)
                                             ? kFollowers[level.ixchFollow]
                                             : u'\0',
                             .start = std::clamp(startOverride.value_or(level.iStartAt), 0, INT16_MAX),
                             .restarts = startOverride.has_value(),
                             .align = ValueOfCode(kAlignments, level.jc),
                             .isAllDecimal = level.fLegal};
    if (level.fNoRestart) format.restartLevel = level.ilvlRestartLim;
    // Codes below kCount are placeholders for the number of a level and go into the pattern
    // unchanged. Other control characters are dropped, and the rest are mapped to the model's
    // signs. The limit of 256 counts characters of the file, before any are dropped.
    for (char16_t code : std::u16string_view(level.text).substr(0, kLongestText)) {
        if (code < ListLevel::kCount)
            format.pattern += code;
        else if (code >= u' ')
            format.pattern += LabelSignInModel(code);
    }
    // The indents of a level exist only as paragraph modifiers, so they are applied to an empty
    // Pap and read back from it.
    Pap indents;
    ForEachSprm(level.grpprlPapx, [&](const Sprm& sprm) { decodeParagraphSprm(indents, sprm); });
    format.left = indents.dxaLeft;
    format.firstLine = indents.dxaLeft1;
    return format;
}

}  // namespace

// ---- Borders and shadings

std::optional<word::Border> mapBorder(const BorderRecord& border) {
    // Type 0 gives nothing, but kNil gives a Border with its default fields, so that a caller can
    // tell a missing border from one that is explicitly none.
    constexpr int32_t kThinnest = 2;
    constexpr uint8_t kDoubleWidth[] = {2, 26, 27};  // thick, outset, inset
    if (border.type == 0) return {};
    if (border.type == BorderRecord::kNil) return word::Border();
    // The spacing is in points and the model's in twips: 4 becomes 80.
    word::Border mapped{
        .isVisible = true, .color = UnlessAutomatic(border.colour).value_or(0), .space = border.spacing * 20};
    // Types beyond the tables, such as 26 and 27, keep the default dash and compound kinds.
    if (border.type < std::size(kDashKinds)) {
        mapped.dashStyle = kDashKinds[border.type];
        mapped.compoundKind = kCompoundKinds[border.type];
    }
    // The minimum is applied before the doubling: a thick border (type 2) of width 1 counts as 2
    // and comes out as 4, while a single one of width 6 stays 6.
    const int32_t width = std::max<int32_t>(border.width, kThinnest) *
                          (std::ranges::count(kDoubleWidth, border.type) > 0 ? 2 : 1);
    mapped.width = word::BorderWidthOf(width, mapped.compoundKind);
    return mapped;
}

// The span must have at least four records, since they are read without a check.
word::Borders MapSides(std::span<const BorderRecord> borders) {
    return {mapBorder(borders[kTopSide]), mapBorder(borders[kLeftSide]), mapBorder(borders[kBottomSide]),
            mapBorder(borders[kRightSide])};
}

word::Shading shadingColours(const ShadingRecord& shading) {
    return {shading.ipat, UnlessAutomatic(shading.foreground), UnlessAutomatic(shading.background)};
}

// Luminance 60 is still dark, and 61 is light.
Backdrop BackdropOf(uint32_t color) {
    constexpr int kDarkBelow = 61;
    return ToPaletteColor(color).luminance() < kDarkBelow ? Backdrop::dark : Backdrop::light;
}

// A clear shading paints nothing, so the text keeps the backdrop that is below it.
Backdrop BackdropOf(const ShadingRecord& shading, Backdrop below) {
    const word::Shading mapped = shadingColours(shading);
    return mapped.isClear ? below : BackdropOf(mapped.shadingColour);
}

FileLineSpacing lineSpacing(const Pap& pap, int32_t gridPitch) {
    using Rule = FileLineSpacing::Rule;
    // The sign decides first: -240 is exact even with fMultLinespace set. 240 is automatic with
    // that flag and a minimum without it. The value is passed on with its sign.
    const Rule rule = pap.dyaLine < 0 ? Rule::exact : pap.fMultLinespace ? Rule::automatic : Rule::atLeast;
    return {rule, pap.dyaLine, pap.fUsePgsuSettings ? gridPitch : 0};
}

// ---- Fonts and styles

DocAttributes::DocAttributes(CWpDocument& document, const DocFile& file, FileNumbers& numbers)
    : m_document(document), m_file(file), m_numbers(numbers), m_labels(document) {
    // The order matters: convertChp, used for the default attributes and for each style, looks
    // fonts up in the table built here.
    buildFontTable();
    document.m_CharAttrPool.m_Default = convertChp(file.styles.get(0).chp);
    document.m_ParaAttrPool.m_Default.defaultTab = file.dop.dxaTab;
    buildStyles();
}

void DocAttributes::buildFontTable() {
    m_numbers.fonts = word::FillFontTable(m_document, ReadFontTable(m_file.bytesWithin(Structure::SttbfFfn)));
}

// Works in two passes, because a style may name a base or next style that comes later in the file.
// The first adds the styles and records their ids, the second links them.
void DocAttributes::buildStyles() {
    const std::vector<StyleEntry>& entries = m_file.styles.entries();
    std::vector<std::pair<CStyle*, const StyleEntry*>> added;
    for (const StyleEntry& entry : entries) {
        if (entry.kind == entry.none)
            m_numbers.emptyStyles.insert(static_cast<uint16_t>(m_numbers.styles.size()));
        // Every entry of the file gets a number here, also one that is skipped below, so that an
        // istd can index the vector directly. Skipped ones keep the id of a new CStyle.
        m_numbers.styles.push_back(CStyle().id);
        if (entry.name.empty() || (entry.kind != entry.paragraph && entry.kind != entry.character)) continue;
        const CStyle::Type type =
            entry.kind == entry.character ? CStyle::Type::character : CStyle::Type::paragraph;
        CStyle& style = word::AddStyle(m_document, RefString(entry.name), type, convertChp(entry.chp),
                                       convertPap(entry.pap), lineSpacing(entry.pap, 0));
        // The size is 1 only for entry 0, the standard style of the file.
        if (m_numbers.styles.size() == 1 && type == CStyle::Type::paragraph)
            m_document.m_StyleList->setPlain(style.id);
        m_numbers.styles.back() = style.id;
        // These pointers are used after all styles are added, so AddStyle must leave earlier
        // styles where they are.
        added.emplace_back(&style, &entry);
    }
    for (const auto& [style, entry] : added) {
        if (entry->istdBase != StyleEntry::istdNil) style->baseId = styleIdForIndex(entry->istdBase);
        style->nextId = styleIdForIndex(entry->istdNext);
    }
}

int32_t DocAttributes::fontIndexFor(uint16_t ftc) const {
    return ftc < m_numbers.fonts.size() ? m_numbers.fonts[ftc] : 0;
}

int32_t DocAttributes::styleIdForIndex(size_t istd) const {
    return istd < m_numbers.styles.size() ? m_numbers.styles[istd] : CStyle().id;
}

// ---- Attributes

CCharAttr DocAttributes::convertChp(const Chp& given, Backdrop backdrop) const {
    // Sizes in the file are half-points and become twips: 24 gives 240. Size 0 counts as 10
    // half-points, which gives 100. 3276 is the largest whose tenfold, 32760, still fits a signed
    // 16-bit number.
    constexpr int kSizeOfNone = 10, kLargestSize = 3276, kWidestScale = 600;
    const Chp chp = given.fBiDi || given.fComplexScripts ? AsComplexScript(given) : given;
    CCharAttr attr;
    attr.fontIdLatin = fontIndexFor(chp.ftcAscii);
    attr.fontIdFar = fontIndexFor(chp.ftcFE);
    attr.size = attr.size2 =
        static_cast<uint16_t>((chp.hps == 0 ? kSizeOfNone : std::min<int>(chp.hps, kLargestSize)) * 10);
    attr.widthScale = attr.widthScale2 = std::min<uint16_t>(chp.wCharScale, kWidestScale);
    attr.letterSpacing = chp.dxaSpace;
    attr.spacingInTwips = chp.dxaSpace != 0;
    attr.verticalOffset = static_cast<uint16_t>(chp.hpsPos * 10);
    attr.smallCaps = chp.fSmallCaps;
    attr.allCaps = chp.fCaps;
    attr.hidden = chp.fVanish;
    attr.rightToLeft = chp.fBiDi;
    attr.languages = {.latin = chp.lidDefault, .eastAsian = chp.lidFE, .complexScript = chp.lidBi};
    if (chp.istd != 0) attr.styleId = styleIdForIndex(chp.istd);
    // Text that was inserted and then deleted counts as deleted, since that is asked first.
    attr.tracked = chp.isShownDeleted()    ? TrackedChange::deleted
                   : chp.isShownInserted() ? TrackedChange::inserted
                                           : TrackedChange::none;
    MapEffects(chp, attr);
    MapColors(chp, backdrop, attr);
    return attr;
}

CParaAttr DocAttributes::convertPap(const Pap& pap) const {
    CParaAttr attr;
    attr.rightToLeft = pap.fBiDi;
    attr.align = ValueOfCode(kAlignments, pap.jc);
    // A physical alignment stays as mapped. A logical one goes through SetAlignment, for which
    // rightToLeft must be set already.
    if (!pap.isJcPhysical) word::SetAlignment(attr, attr.align);
    word::SetIndents(attr, pap.dxaLeft, pap.dxaRight, pap.dxaLeft1);
    attr.vertAlign = ValueOfCode(kFontAlignments, pap.wAlignFont);
    attr.farWordWrap = pap.fWordWrap;
    // Automatic spacing replaces the distances in the file. The two flags set below keep the fact
    // that it was automatic.
    const int32_t automatic = word::AutomaticSpacing(m_file.dop.addsParagraphSpaces);
    attr.spaceBefore = pap.fDyaBeforeAuto ? automatic : pap.dyaBefore;
    attr.spaceAfter = pap.fDyaAfterAuto ? automatic : pap.dyaAfter;
    attr.automaticBefore = pap.fDyaBeforeAuto;
    attr.automaticAfter = pap.fDyaAfterAuto;
    attr.dropsSpaceBetween = pap.fContextualSpacing;
    attr.widowControl = pap.fWidowControl;
    attr.keepWithNext = pap.fKeepFollow;
    attr.keepLinesTogether = pap.fKeep;
    attr.pageBreakBefore = pap.fPageBreakBefore;
    attr.defaultTab = m_file.dop.dxaTab;
    mapTabs(pap, attr);
    mapParagraphBorders(pap, attr);
    shadingColours(pap.shading).applyShading(attr);
    return attr;
}

// ---- Lists

word::ListInstance DocAttributes::convertList(uint16_t ilfo) const {
    // The list must be defined, because the override is used without a check. addListNumberText
    // asks findLevel and hasLabels first.
    const ListOverride& list = *m_file.lists.findOverride(ilfo);
    word::ListInstance instance{&m_file.lists.definitions[list.definition]};
    for (size_t ilvl = 0; ilvl < ListLevel::kCount; ++ilvl)
        if (const ListLevel* level = m_file.lists.findLevel(ilfo, ilvl)) {
            word::LevelFormat format = ConvertLevel(*level, list.starts[ilvl]);
            // Of the level's character modifiers only the font is taken here. The others reach the
            // label through addListNumberText, which applies them to the paragraph mark.
            ForEachSprm(level->grpprlChpx, [&](Sprm sprm) {
                if (sprm.code != sprmCRgFtc0) return;
                const int32_t font = fontIndexFor(sprm.operand.u16());
                format.font = m_document.m_FontTable->getFont(font)->faceName.view();
            });
            instance.addLevel(static_cast<int32_t>(ilvl), format);
        }
    return instance;
}

void DocAttributes::addListNumberText(const Pap& pap, Chp mark, Backdrop backdrop, CLine& line) {
    const size_t ilvl = m_file.lists.levelOf(pap);
    const ListLevel* level = m_file.lists.findLevel(pap.ilfo, ilvl);
    // Returns before anything is stored, so neither the line nor the counters change for such a
    // paragraph.
    if (!level || !m_file.lists.hasLabels(pap.ilfo)) return;
    // A list is converted once, at its first item. Later items share the instance.
    const auto [instance, isNew] = m_numbers.lists.try_emplace(pap.ilfo);
    if (isNew) instance->second = convertList(pap.ilfo);

    // A label does not inherit underline, shadow or highlight from the paragraph mark. They are
    // cleared before the level's modifiers are applied, so that the level can still set them.
    mark.kul = 0;
    mark.fShadow = false;
    mark.highlightColour = cvAuto;
    m_file.styles.applyCharacterModifiers(mark, level->grpprlChpx);
    m_labels.addLabel(instance->second, static_cast<int32_t>(ilvl), convertChp(mark, backdrop), line);
    // Read after addLabel, which gives the line its bullet id. Each ilfo is noted once per id,
    // however many items use it.
    std::vector<uint16_t>& ofItem = m_numbers.listsOfItems[line.m_nBulletId];
    if (std::ranges::count(ofItem, pap.ilfo) == 0) ofItem.push_back(pap.ilfo);
}

}  // namespace kx::doc
