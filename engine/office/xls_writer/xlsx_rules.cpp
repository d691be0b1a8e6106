/*
 * Takes conditional formats, data validations, tab colour, further headers and the place of totals
 * from the XML of the XLSX file behind the workbook, and turns them into XLS records.
 * ColorsOfXlsxRules runs first, while the palette is chosen, so that the colours of the looks can
 * get a place. The constructor of XlsxRules then reads the sheet's own part and those that cells
 * were moved from, and stores finished record bodies, which the write methods only frame and
 * number. Formulas are encoded against the links in SaveState, so the rules must be read before
 * the links are written.
 */
#include "engine/office/xls_writer/xlsx_rules.h"

#include <algorithm>
#include <set>

#include "engine/common/text/wide_text.h"
#include "engine/office/xls/rule_looks_format.h"
#include "engine/office/xls_writer/formula_encoder.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/colors.h"
#include "engine/ooxml/xlsx_reader/style_names.h"
#include "engine/ooxml/xlsx_reader/xlsx_reader.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/ooxml/xlsx_writer/source/source_parts.h"

namespace kx::xls {

using namespace sheet;

namespace {

constexpr size_t kRulesPerFormat = 3;

// The index of a value in a list; nothing for an unknown one.
template <size_t N>
std::optional<uint32_t> IndexIn(const std::string_view (&names)[N], std::string_view name) {
    // Callers write the index into the file, so the lists have to be in the order of the file's
    // numbers.
    const auto found = std::ranges::find(names, name);
    return found == std::end(names) ? std::nullopt : std::optional<uint32_t>(found - std::begin(names));
}

bool IsOn(XmlSource element, std::string_view attribute, bool otherwise = false) {
    return ParseBoolean(element.attribute(attribute).value_or("")).value_or(otherwise);
}

// Without ranges that begin beyond the columns of the format.
std::vector<xlsCellRange> CellsOf(XmlSource element) {
    const XmlSource list = element.child("sqref");
    std::vector<xlsCellRange> cells =
        xlsx::parseRangeList(list ? list.characters() : element.attribute("sqref").value_or(""));
    // Only the first column counts: IA1:JA1 stays, though it goes beyond column IV, and JA1:JB1 is
    // dropped.
    std::erase_if(cells, [](const xlsCellRange& range) { return range.firstCol > kLastBiffColumn; });
    return cells;
}

uint32_t ResolvedRgb(XmlSource color, const xlsWorkbook& workbook) {
    // AttributeReader takes names and values in turn as C strings, with a null pointer at the end:
    // an attribute rgb with the value FF00FF00 becomes rgb, FF00FF00, null.
    std::vector<std::string> words;
    for (const XmlSource::Attribute& attribute : color.attributes()) {
        words.emplace_back(attribute.name);
        words.emplace_back(attribute.value);
    }
    // Taken only when `words` is complete, since its growth moves the strings and would leave the
    // pointers dangling.
    std::vector<const char*> attributes;
    for (const std::string& word : words) attributes.push_back(word.c_str());
    attributes.push_back(nullptr);
    // XlsxColorIndex gets a copy, as the workbook is const; the index it returns must be looked up
    // in that same copy.
    xlsPalette palette = workbook.palette;
    const ColorValue resolved =
        xlsx::XlsxColorIndex(palette, AttributeReader(XmlAttributes(attributes.data())));
    return palette.rgbOf(resolved);
}

// Rules that came with later versions of the format ([MS-XLSX] 2.6.20, 2.6.45): they take texts and lists
// from cells, or name other sheets. Their children are elements where others have attributes.
std::vector<XmlSource> LaterElements(XmlSource root, std::string_view name) {
    return root.child("extLst").descendants(name);
}

std::string FormulaOf(XmlSource element) {
    const XmlSource later = element.child("f");
    return (later ? later : element).characters();
}

// Without rules that only complete one of the sheet's own, which has the same id.
std::string WithoutCompletions(XmlSource format, const std::set<std::string>& completed) {
    return format.withChildren([&](XmlSource rule) {
        const std::string id(rule.attribute("id").value_or(""));
        return completed.contains(id) ? std::string() : std::string(rule.text);
    });
}

// The differential formats of the file (ECMA-376 18.8.15). They point into `styles`.
std::vector<XmlSource> LooksOf(const xlsx::XlsxWorkbook& file, std::string& styles) {
    const std::string part = file.package->findPart({{"styles"}});
    // Without a styles part the list is empty, and readFormat then counts an ordinary rule with a
    // dxfId as lost.
    if (!file.package->hasItem(part)) return {};
    styles = xlsx::writer::ReadSourcePart(*file.package, part);
    return XmlSource::RootOf(styles).child("dxfs").children("dxf");
}

}  // namespace

std::vector<ColorValue> ColorsOfXlsxRules(const xlsWorkbook& workbook) {
    std::vector<ColorValue> colors;
    const auto* file = dynamic_cast<const xlsx::XlsxWorkbook*>(workbook.source());
    if (!file) return colors;
    try {
        // Resolves colours in the same way as colorOf, so that the palette is chosen for the
        // values that are looked up later.
        const auto add = [&](const std::vector<XmlSource>& allLooks) {
            for (const XmlSource looks : allLooks)
                for (const char* name : {"color", "fgColor", "bgColor"})
                    for (const XmlSource color : looks.descendants(name))
                        colors.push_back(ExplicitColor(ResolvedRgb(color, workbook)));
        };
        std::string styles;
        add(LooksOf(*file, styles));
        for (const SourceSheet& sheet : file->cells.sheets()) {
            if (!file->package->hasItem(sheet.part)) continue;
            const std::string part = xlsx::writer::ReadSourcePart(*file->package, sheet.part);
            add(LaterElements(XmlSource::RootOf(part), "dxf"));
        }
    } catch (const DamagedData&) {  // which the rules themselves report
    }
    return colors;
}

XlsxRules::XlsxRules(SaveState& save, const xlsSheet& sheet) : m_save(save), m_sheet(sheet) {
    auto* file = dynamic_cast<xlsx::XlsxWorkbook*>(save.workbook.source());
    // Other workbooks have no XML rules: all members stay at their defaults, and the write methods
    // then write nothing.
    if (!file) return;
    try {
        // Has to live as long as `looks`, which points into it.
        std::string styles;
        const std::vector<XmlSource> looks = LooksOf(*file, styles);
        if (const SourceSheet* own = file->cells.find(sheet)) readSheet(*file, *own, looks);
        for (const SourceSheet* origin : file->cells.originsOf(sheet)) readSheet(*file, *origin, looks);
    } catch (const DamagedData&) {
        // What was read before the damage is still written.
        save.isTruncated = true;
    }
}

// Of another sheet it takes the rules for cells that have been moved to this one.
void XlsxRules::readSheet(const xlsx::XlsxWorkbook& file, const SourceSheet& source,
                          std::span<const XmlSource> looks) {
    if (!file.package->hasItem(source.part)) return;
    const std::string part = xlsx::writer::ReadSourcePart(*file.package, source.part);
    const XmlSource root = XmlSource::RootOf(part);
    // The text of a rule as it applies to this sheet now; an empty one means that there is nothing
    // to take over.
    const auto today = [&](XmlSource rule) {
        return xlsx::writer::RuleToday(rule, file.cells, source, m_sheet);
    };
    // `text` lives only for this pass. That is enough, because readFormat keeps record bytes and
    // no XmlSource.
    for (const XmlSource element : root.children("conditionalFormatting"))
        if (const std::string text = today(element); !text.empty()) readFormat({text}, looks);
    // All ids of the sheet's own formats are needed before the first of the later elements is
    // looked at. A later rule with one of them only adds to a rule that is already taken, and
    // would appear twice.
    std::set<std::string> completed;
    for (const XmlSource element : root.children("conditionalFormatting"))
        for (const XmlSource id : element.descendants("id")) completed.insert(id.characters());
    for (const XmlSource element : LaterElements(root, "conditionalFormatting")) {
        const std::string own = WithoutCompletions(element, completed);
        if (!XmlSource{own}.child("cfRule")) continue;
        if (const std::string text = today({own}); !text.empty()) readFormat({text}, looks);
    }
    for (const XmlSource list : {root.child("dataValidations"), root.child("extLst")})
        for (const XmlSource element : list.descendants("dataValidation"))
            if (const std::string text = today(element); !text.empty()) readValidation({text});
    // Tab colour, headers and outline belong to the sheet itself, not to cells that were moved
    // here.
    if (source.sheet != &m_sheet) return;
    const XmlSource properties = root.child("sheetPr"), outline = properties.child("outlinePr");
    if (const XmlSource color = properties.child("tabColor")) m_tabColor = colorOf(color);
    readHeaders(root.child("headerFooter"));
    m_totals = {IsOn(outline, "summaryBelow", true), IsOn(outline, "summaryRight", true)};
}

// Returns nothing for a formula that the engine cannot read.
std::vector<uint8_t> XlsxRules::encode(std::string_view formula, CellPosition first, FormulaKind kind) const {
    if (formula.starts_with('=')) formula.remove_prefix(1);  // as some writers store it
    // Relative references are encoded as seen from `first`, the first cell of the rule.
    const FormulaPtr compiled =
        parseFormulaText(xlsx::DecodeXstring(formula),
                         FormulaSite(const_cast<xlsSheet&>(m_sheet), first.row, first.col), {.kind = kind});
    const auto encoded = compiled ? encodeFormula(*compiled, {}, m_save.links) : std::nullopt;
    // Array constants would need data after the tokens, for which these records have no room. Such
    // a formula is refused like an unreadable one, and the callers note the loss.
    if (!encoded || encoded->arrays.size() > 0) return {};
    return {encoded->tokens.data().begin(), encoded->tokens.data().end()};
}

uint32_t XlsxRules::colorOf(XmlSource color) const {
    return m_save.styles.indexOf(ExplicitColor(ResolvedRgb(color, m_save.workbook)));
}

// `parts` collects, across fontOf, bordersOf and fillOf, which blocks follow and which properties
// keep the cell's own value. A missing element gives an empty block and leaves `parts` alone.
ByteWriter XlsxRules::fontOf(XmlSource font, uint32_t& parts) const {
    using namespace dxfn;
    constexpr uint32_t kNoColor = 0xFFFFFFFF, kSameHeight = 0xFFFFFFFF;
    if (!font) return {};
    parts |= AtBit(kHasFont, true);
    // A `b` element without `val` switches bold on, and one with `val` 0 switches it off. Both
    // differ from a missing element, which by itself changes nothing.
    const auto isSet = [&](const char* name) { return IsOn(font.child(name), "val", true); };
    const XmlSource bold = font.child("b"), italic = font.child("i"), strike = font.child("strike");
    const XmlSource underline = font.child("u"), color = font.child("color");
    // Bold and italic share one flag, so a rule that sets either decides both.
    const bool hasStyle = bold || italic;
    const std::string_view line = underline.attribute("val").value_or("single");
    ByteWriter bytes;
    bytes.zeros(kFontNameSize).u32(kSameHeight);
    bytes.u32(AtBit(kItalic, italic && isSet("i")) | AtBit(kStrikeout, strike && isSet("strike")));
    bytes.u16(bold && isSet("b") ? kBoldWeight : kNormalWeight).u16(0);
    bytes.u8(!underline || line == "none" ? kNoUnderline
             : line == "double"           ? kDoubleUnderline
                                          : kSingleUnderline);
    bytes.zeros(3).u32(color ? colorOf(color) : kNoColor).u32(0);
    // A bit that is cleared means that the rule decides; the same goes for a zero in the fields
    // for underline and style on the next line.
    bytes.u32(kKeepsAllStyles & ~AtBit(kItalic, hasStyle) & ~AtBit(kStrikeout, static_cast<bool>(strike)));
    bytes.u32(1).u32(!underline).u32(!hasStyle).zeros(12).u16(1);
    return bytes;
}

ByteWriter XlsxRules::bordersOf(XmlSource border, uint32_t& parts) const {
    using namespace dxfn;
    if (!border) return {};
    parts |= AtBit(kHasBorders, true);
    uint32_t styles = 0, colors[4] = {};
    // The order is fixed: `side` gives both the flag counted from kKeepsLeft and the four bits of
    // the style. The bottom is side 3, with its style from bit 12.
    for (int side = 0; const char* name : {"left", "right", "top", "bottom"}) {
        if (const XmlSource line = border.child(name)) {
            // Cleared for an element without a style, too: BorderStyle::none then removes the line
            // of the cell.
            parts &= ~AtBit(kKeepsLeft + side, true);
            const BorderStyle style = ValueOfName(xlsx::kBorderStyles, line.attribute("style").value_or(""))
                                          .value_or(BorderStyle::none);
            styles |= AtBit(4 * side, style);
            if (const XmlSource color = line.child("color")) colors[side] = colorOf(color);
        }
        ++side;
    }
    ByteWriter bytes;
    bytes.u32(styles | AtBit(16, colors[0]) | AtBit(23, colors[1]));
    bytes.u32(AtBit(0, colors[2]) | AtBit(7, colors[3]));
    return bytes;
}

ByteWriter XlsxRules::fillOf(XmlSource source, uint32_t& parts) const {
    using namespace dxfn;
    if (!source) return {};
    parts |= AtBit(kHasFill, true);
    // A hyphen is no pattern name. Without patternType the result is therefore empty, and the
    // cell's own pattern is kept while the colours can still change.
    const auto pattern = ValueOfName(xlsx::kFillPatterns, source.attribute("patternType").value_or("-"));
    const XmlSource front = source.child("fgColor"), back = source.child("bgColor");
    if (pattern) parts &= ~AtBit(kKeepsPattern, true);
    if (front) parts &= ~AtBit(kKeepsPatternColor, true);
    if (back) parts &= ~AtBit(kKeepsFillColor, true);
    ByteWriter bytes;
    bytes.u32(AtBit(10, pattern.value_or(0)) | AtBit(16, front ? colorOf(front) : 0) |
              AtBit(23, back ? colorOf(back) : 0));
    return bytes;
}

ByteWriter XlsxRules::looksOf(XmlSource dxf) const {
    // All three blocks are made before the flags are written, since each of them can change
    // `parts`, which comes first.
    uint32_t parts = dxfn::kKeepsAll;
    const ByteWriter font = fontOf(dxf.child("font"), parts);
    const ByteWriter borders = bordersOf(dxf.child("border"), parts);
    const ByteWriter fill = fillOf(dxf.child("fill").child("patternFill"), parts);
    ByteWriter looks;
    return looks.u32(parts).u16(0).bytes(font.data()).bytes(borders.data()).bytes(fill.data());
}

// ECMA-376 18.3.1.16, 18.3.1.28 and 18.3.1.49
std::optional<RuleScale> XlsxRules::scaleOf(XmlSource rule) const {
    constexpr std::pair<const char*, RuleScale::Kind> kKinds[] = {{"colorScale", RuleScale::colorScale},
                                                                  {"dataBar", RuleScale::dataBar},
                                                                  {"iconSet", RuleScale::iconSet}};
    const auto* kind = std::ranges::find_if(
        kKinds, [&](const auto& each) { return static_cast<bool>(rule.child(each.first)); });
    if (kind == std::end(kKinds)) return std::nullopt;
    const XmlSource element = rule.child(kind->first);
    RuleScale scale{.kind = kind->second};
    const auto percentOf = [&](const char* name, uint8_t& percent) {
        if (element.attribute(name))
            percent = static_cast<uint8_t>(std::clamp<int64_t>(element.number(name), 0, 100));
    };
    percentOf("minLength", scale.shortestBar);
    percentOf("maxLength", scale.longestBar);
    // Colour scales and data bars have no such attribute and pass with the default, so only an
    // unknown icon set ends here.
    const auto icons = IndexIn(xlsx::kIconSets, element.attribute("iconSet").value_or("3TrafficLights1"));
    if (!icons) return std::nullopt;
    scale.icons = static_cast<uint8_t>(*icons);
    scale.showsValue = IsOn(element, "showValue", true);
    scale.isReversed = IsOn(element, "reverse");
    for (const XmlSource source : element.children("cfvo")) {
        const std::string value = xlsx::writer::AttributeText(source, "val").value_or(FormulaOf(source));
        RuleScale::Threshold& threshold = scale.thresholds.emplace_back();
        threshold.kind =
            static_cast<uint8_t>(IndexIn(xlsx::kThresholdKinds, source.attribute("type").value_or(""))
                                     .value_or(threshold.percent));
        threshold.isReached = IsOn(source, "gte", true);
        size_t end = 0;
        // Text after the number makes it a formula: 50 is read to its end, $A$1 is not. An empty
        // value stays without a formula.
        threshold.value = StrToDouble(value, &end);
        if (end < value.size()) threshold.formula = RefString(xlsx::DecodeXstring(value));
    }
    // Red and blue change places and the highest byte is set to 255: 0x112233 becomes 0xFF332211.
    for (const XmlSource color : element.children("color"))
        scale.colors.push_back({RuleScale::Color::rgb,
                                SwapRedBlue(ResolvedRgb(color, m_save.workbook)) | uint32_t{UINT8_MAX} << 24,
                                0});
    // A data bar has exactly two thresholds and one colour, the others at least two thresholds. An
    // incomplete scale falls through in readFormat to the ordinary rules, where the missing
    // formula marks it as lost.
    const bool isWhole = scale.kind == RuleScale::dataBar
                             ? scale.thresholds.size() == 2 && scale.colors.size() == 1
                             : scale.thresholds.size() >= 2;
    return isWhole ? std::optional(scale) : std::nullopt;
}

// 2.4.43 CF12
ByteWriter XlsxRules::scaleRule(const RuleScale& scale, uint16_t priority, const xlsCellRange& cells) const {
    constexpr size_t kTemplateSize = 16;
    constexpr uint16_t kScaleTemplate = 2, kBarTemplate = 3, kIconsTemplate = 4;
    ByteWriter record;
    record.u8(scale.kind).u8(0).u32(0);  // no comparison and no formulas
    record.u32(0).u16(0);                // no looks of its own
    record.u16(0).u8(0).u16(priority);
    record.u16(scale.kind == scale.colorScale ? kScaleTemplate
               : scale.kind == scale.dataBar  ? kBarTemplate
                                              : kIconsTemplate);
    record.u8(kTemplateSize).zeros(kTemplateSize);
    // A threshold formula that cannot be encoded is noted as a loss, but the rule is still
    // written.
    const ByteWriter shown = WriteRuleScale(scale, [&](const RefString& formula) {
        std::vector<uint8_t> tokens = encode(Utf16ToUtf8(formula.view()), cells.topLeft(), FormulaKind::Cell);
        m_save.isTruncated |= tokens.empty();
        return tokens;
    });
    return record.bytes(shown.data());
}

// ECMA-376 18.3.1.46
void XlsxRules::readHeaders(XmlSource element) {
    using enum OtherHeaders::Flag;
    // Scaling and alignment are on where the attribute is missing, the other two are off.
    m_headers.flags = static_cast<uint16_t>(AtBit(evenPagesDiffer, IsOn(element, "differentOddEven")) |
                                            AtBit(firstPageDiffers, IsOn(element, "differentFirst")) |
                                            AtBit(scaleWithSheet, IsOn(element, "scaleWithDoc", true)) |
                                            AtBit(alignWithMargins, IsOn(element, "alignWithMargins", true)));
    for (size_t index = 0; index < m_headers.texts.size(); ++index)
        m_headers.texts[index] =
            RefString(xlsx::DecodeXstring(element.child(xlsx::kOtherHeaders[index]).characters()));
}

// 2.4.137 HeaderFooter
void XlsxRules::writeHeaders(BiffRecordWriter& records) const {
    constexpr size_t kHeaderRestSize = 10;
    if (m_headers == OtherHeaders()) return;
    records.beginRecord(Record::HeaderFooter)
        .u16(AtBit(0, Record::HeaderFooter))
        .zeros(kHeaderRestSize + OtherHeaders::kViewIdSize)
        .u16(m_headers.flags);
    // Cut and collected first, because all lengths come before the first text and must be those of
    // the cut texts.
    std::vector<std::u16string> texts;
    for (const RefString& text : m_headers.texts) texts.emplace_back(WStrCut(text.view(), UINT8_MAX));
    for (const std::u16string& text : texts) records.u16(text.size());
    // An empty text consists of its length alone.
    for (const std::u16string& text : texts)
        if (!text.empty()) records.writeLongString(text);
}

// 2.4.42 CF
void XlsxRules::readFormat(XmlSource element, std::span<const XmlSource> allLooks) {
    constexpr uint8_t kComparesValue = 1, kIsExpression = 2;
    Format format{CellsOf(element), {}};
    if (format.cells.empty()) return;
    std::vector<XmlSource> rules = element.children("cfRule");
    // The Cf records made here have no priority of their own, so their order has to express it;
    // rules of equal priority stay in the order of the file.
    std::ranges::stable_sort(rules, {}, [](XmlSource rule) { return rule.number("priority"); });
    for (const XmlSource rule : rules) {
        // Scales go to a list of their own, as they are written as Cf12 records, which carry the
        // priority.
        if (const std::optional<RuleScale> scale = scaleOf(rule)) {
            format.scales.push_back(
                scaleRule(*scale, static_cast<uint16_t>(rule.number("priority")), format.cells[0]));
            continue;
        }
        std::vector<XmlSource> formulas = rule.children("formula");
        if (formulas.empty()) formulas = rule.children("f");
        const bool comparesValue = rule.attribute("type") == "cellIs";
        if (!comparesValue) formulas.resize(std::min<size_t>(formulas.size(), 1));  // others repeat the text
        const auto comparison =
            IndexIn(xlsx::kRuleComparisons, rule.attribute("operator").value_or("between"));
        // Tells a rule without looks from one with dxfId 0. The number is a position in
        // `allLooks`.
        const bool hasLooks = rule.attribute("dxfId").has_value();
        const auto dxf = static_cast<size_t>(rule.number("dxfId"));
        std::vector<uint8_t> tokens[2];
        for (size_t index = 0; index < std::min(formulas.size(), std::size(tokens)); ++index)
            tokens[index] =
                encode(formulas[index].characters(), format.cells[0].topLeft(), FormulaKind::Cell);
        // A rule is given up as a whole if its first formula cannot be encoded, its comparison is
        // unknown or its looks are not in the list; the other rules of the format stay.
        if (tokens[0].empty() || (comparesValue && !comparison) || (hasLooks && dxf >= allLooks.size())) {
            m_save.isTruncated = true;
            continue;
        }
        ByteWriter& record = format.rules.emplace_back();
        // The comparisons count from 1 here, but from 0 in readValidation; an expression has 0.
        record.u8(comparesValue ? kComparesValue : kIsExpression).u8(comparesValue ? *comparison + 1 : 0);
        record.u16(tokens[0].size()).u16(tokens[1].size());
        record.bytes(looksOf(hasLooks ? allLooks[dxf] : rule.child("dxf")).data());
        record.bytes(tokens[0]).bytes(tokens[1]);
    }
    m_formats.push_back(std::move(format));
}

// 2.4.94 Dv
void XlsxRules::readValidation(XmlSource element) {
    const std::vector<xlsCellRange> cells = CellsOf(element);
    if (cells.empty()) return;
    const std::string type(element.attribute("type").value_or("none"));
    const bool isList = type == "list";
    const std::string list = FormulaOf(element.child("formula1"));
    const bool isSpelledOut = isList && list.starts_with('"');
    ByteWriter record;
    // Names that the lists do not have count as their first entry, 0.
    record.u32(
        AtBit(0, IndexIn(xlsx::kValidationTypes, type).value_or(0)) |
        AtBit(
            4,
            IndexIn(xlsx::kValidationErrors, element.attribute("errorStyle").value_or("stop")).value_or(0)) |
        AtBit(7, isSpelledOut) | AtBit(8, IsOn(element, "allowBlank")) |
        AtBit(9, IsOn(element, "showDropDown")) | AtBit(18, IsOn(element, "showInputMessage")) |
        AtBit(19, IsOn(element, "showErrorMessage")) |
        AtBit(
            20,
            IndexIn(xlsx::kRuleComparisons, element.attribute("operator").value_or("between")).value_or(0)));
    for (const char* name : {"promptTitle", "errorTitle", "prompt", "error"}) {
        std::u16string text = xlsx::DecodeXstring(xlsx::writer::AttributeText(element, name).value_or(""));
        // An empty text is stored as a single zero character with the length 1.
        if (text.empty()) text = u'\0';
        record.u16(text.size()).u8(1).utf16(text);
    }
    for (const char* name : {"formula1", "formula2"}) {
        const std::string formula = FormulaOf(element.child(name));
        // The texts of a list are separated by zeros.
        std::vector<uint8_t> tokens =
            formula.empty()
                ? std::vector<uint8_t>()
                : encode(formula, cells[0].topLeft(), isList ? FormulaKind::Reference : FormulaKind::Cell);
        // A string token is its number, a length byte, a flag byte and then two bytes for each
        // character, hence the start at 3. In "a,b" the comma is at 5 and is overwritten with 0;
        // the length stays the same. The check of the second byte spares other characters that
        // have 0x2C as their low byte.
        if (isSpelledOut && !tokens.empty() && tokens[0] == static_cast<uint8_t>(Ptg::String))
            for (size_t at = 3; at + 1 < tokens.size(); at += 2)
                if (tokens[at] == ',' && tokens[at + 1] == 0) tokens[at] = 0;
        // A formula that is simply missing is no loss. In either case the rule is written, with a
        // size of 0.
        m_save.isTruncated |= tokens.empty() && !formula.empty();
        record.u16(tokens.size()).u16(0).bytes(tokens);
    }
    PutRanges(record, cells);
    m_validations.push_back(std::move(record));
}

// 2.4.56 CondFmt, with at most three rules, and 2.4.57 CondFmt12
void XlsxRules::writeFormats(BiffRecordWriter& records) const {
    // The number takes the upper fifteen bits of its field, so 0x7FFF is the last that fits; the
    // first format is stored as 2.
    constexpr size_t kMostFormats = 0x7FFF;
    constexpr uint16_t kHasRange = 1;
    size_t number = 0;
    for (const Format& format : m_formats) {
        xlsCellRange bounds = format.cells[0];
        for (const xlsCellRange& range : format.cells) bounds = bounds.united(range);
        ByteWriter cells;
        PutRanges(cells, format.cells);
        // The newer records begin with their own id, a flag and the range that surrounds all
        // cells.
        const auto beginWide = [&](Record id) -> BiffRecordWriter& {
            return records.beginRecord(id).u16(AtBit(0, id)).u16(kHasRange).range(bounds);
        };
        // Seven rules become three CondFmt records with 3, 3 and 1 of them, each with its own
        // number and the same cells.
        for (size_t first = 0; first < format.rules.size() && number < kMostFormats;
             first += kRulesPerFormat) {
            const auto rules = std::span(format.rules).subspan(first);
            const size_t count = std::min(rules.size(), kRulesPerFormat);
            records.beginRecord(Record::CondFmt).u16(count).u16(AtBit(1, ++number));
            records.range(bounds).bytes(cells.data());
            for (const ByteWriter& rule : rules.first(count))
                records.beginRecord(Record::Cf).bytes(rule.data());
        }
        if (format.scales.empty() || number == kMostFormats) continue;
        beginWide(Record::CondFmt12).u16(format.scales.size()).u16(AtBit(1, ++number));
        records.range(bounds).bytes(cells.data());
        for (const ByteWriter& scale : format.scales) beginWide(Record::Cf12).bytes(scale.data());
    }
}

void XlsxRules::writeValidation(BiffRecordWriter& records) const {
    if (m_validations.empty()) return;
    // The largest value stands for no drop-down object; the last field is the number of Dv records
    // that follow.
    records.beginRecord(Record::DVal).u16(0).u32(0).u32(0).u32(UINT32_MAX).u32(m_validations.size());
    for (const ByteWriter& rule : m_validations) records.beginRecord(Record::Dv).bytes(rule.data());
}

// 2.4.269 SheetExt
void XlsxRules::writeTabColor(BiffRecordWriter& records) const {
    constexpr uint32_t kSize = 20;
    // The size counts the whole data of the record: 2 + 10 + 4 + 4 = 20 bytes.
    if (m_tabColor)
        records.beginRecord(Record::SheetExt)
            .u16(AtBit(0, Record::SheetExt))
            .zeros(10)
            .u32(kSize)
            .u32(*m_tabColor);
}

}  // namespace kx::xls
