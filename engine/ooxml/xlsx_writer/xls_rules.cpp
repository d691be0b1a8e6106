/*
 * Carries over what an XLS file says about a sheet beyond its cells: tab color, outline, further
 * headers, conditional formats and validations. The constructor reads these once, and
 * writeProperties, writeHeaders and write then add them where the caller has reached the right
 * place in the worksheet. Each rule is first made into the text of an element, passed through
 * RuleToday with the sheet it came from, and only then added. Looks are stored once in the save
 * state, and rules refer to them by number.
 */
#include "engine/ooxml/xlsx_writer/xls_rules.h"

#include <algorithm>
#include <cstdio>

#include "engine/ooxml/xlsx_reader/style_names.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/ooxml/xlsx_writer/values.h"

namespace kx::xlsx::writer {

using namespace sheet;
using xls::RuleScale;

namespace {

// The first name for a value that has none.
template <size_t N>
std::string_view NameAt(const std::string_view (&names)[N], size_t index) {
    // An index past the end comes from a value in the file that the table does not know. It must
    // not be read from the array.
    return names[index < N ? index : 0];
}

std::string RangesText(std::span<const xlsCellRange> cells) {
    std::string text;
    // The attribute takes a list with single spaces between the ranges, and none before the first.
    for (const xlsCellRange& range : cells) text += (text.empty() ? "" : " ") + RangeText(range);
    return text;
}

// The palette turns any color into plain RGB, so the file does not depend on the palette. FF is
// full opacity. The mask keeps six hex digits, which with FF and the terminator fill the nine
// characters.
void AddColor(XmlElementNode& parent, const char* name, const xlsWorkbook& workbook, ColorValue color) {
    char rgb[9];
    std::snprintf(rgb, sizeof rgb, "FF%06X", workbook.palette.rgbOf(color) & 0xFFFFFF);
    parent.addChildElement(name).addAttribute("rgb", rgb);
}

void AddFont(XmlElementNode& dxf, const xls::RuleLooks& looks, const xlsWorkbook& workbook) {
    // A look that is not set leaves the cell as it is. If none is set, even an empty font element
    // is avoided.
    if (!looks.bold && !looks.italic && !looks.strikeout && !looks.underline && !looks.fontColor) return;
    XmlElementNode& font = dxf.addChildElement("font");
    // Set to false is not the same as unset: it writes val="0", which takes bold away from a cell
    // that has it.
    for (const auto& [name, value] :
         {std::pair("b", looks.bold), {"i", looks.italic}, {"strike", looks.strikeout}})
        if (value) font.addChildElement(name).addIntAttribute("val", *value);
    if (looks.fontColor) AddColor(font, "color", workbook, *looks.fontColor);
    if (!looks.underline) return;
    // The value for no underline is compared as a whole before the bit for double is tested.
    // Whatever else is left counts as single.
    font.addChildElement("u").addAttribute("val", *looks.underline == xls::kNoUnderline      ? "none"
                                                  : *looks.underline & xls::kDoubleUnderline ? "double"
                                                                                             : "single");
}

void AddFill(XmlElementNode& dxf, const xls::RuleLooks& looks, const xlsWorkbook& workbook) {
    if (!looks.pattern && !looks.patternColor && !looks.fillColor) return;
    XmlElementNode& fill = dxf.addChildElement("fill").addChildElement("patternFill");
    // A pattern that the table does not know is left out, but the colors are still written.
    if (looks.pattern && *looks.pattern < std::size(kFillPatterns))
        fill.addAttribute("patternType", NameOfValue(kFillPatterns, *looks.pattern));
    // The color of the pattern is fgColor and the one behind it bgColor, in the order that the
    // schema asks for.
    if (looks.patternColor) AddColor(fill, "fgColor", workbook, *looks.patternColor);
    if (looks.fillColor) AddColor(fill, "bgColor", workbook, *looks.fillColor);
}

void AddBorder(XmlElementNode& dxf, const xls::RuleLooks& looks, const xlsWorkbook& workbook) {
    if (!looks.left && !looks.right && !looks.top && !looks.bottom) return;
    XmlElementNode& border = dxf.addChildElement("border");
    for (const auto& [name, line] : {std::pair("left", looks.left),
                                     {"right", looks.right},
                                     {"top", looks.top},
                                     {"bottom", looks.bottom}}) {
        // There are two levels here. A side that is not set is not mentioned, so the cell keeps
        // its own line. A side that is set but has no line gets an element without a style, which
        // removes the line.
        if (!line) continue;
        XmlElementNode& side = border.addChildElement(name);
        if (!*line) continue;
        side.addAttribute("style", NameOfValue(kBorderStyles, line->style));
        AddColor(side, "color", workbook, line->color);
    }
}

// ECMA-376 18.8.14
std::string LooksText(const xls::RuleLooks& looks, const xlsWorkbook& workbook) {
    // The text also serves as the key in FormatText: equal looks give equal text, and so can share
    // one number. Font, fill and border must stay in this order.
    return ElementText([&](XmlElementNode& root) {
        XmlElementNode& dxf = root.addChildElement("dxf");
        AddFont(dxf, looks, workbook);
        AddFill(dxf, looks, workbook);
        AddBorder(dxf, looks, workbook);
    });
}

// Expects an index within the colors of the scale. Indexed and RGB colors end up as plain RGB,
// while a theme color keeps its reference and tint, so that it still follows the theme.
void AddScaleColor(XmlElementNode& parent, const RuleScale& scale, size_t index,
                   const xlsWorkbook& workbook) {
    using Color = RuleScale::Color;
    const Color& color = scale.colors[index];
    if (color.kind == Color::indexed) return AddColor(parent, "color", workbook, color.value);
    // Red and blue change places before the value counts as RGB: 0x0000FF becomes 0xFF0000.
    // ExplicitColor marks it as a color rather than an index for the palette.
    if (color.kind == Color::rgb)
        return AddColor(parent, "color", workbook, ExplicitColor(SwapRedBlue(color.value)));
    XmlElementNode& element = parent.addChildElement("color");
    // A kind that is none of the three is written as automatic.
    if (color.kind != Color::theme) return void(element.addAttribute("auto", "1"));
    element.addIntAttribute("theme", color.value);
    if (color.tint != 0) element.addAttribute("tint", NumberText(color.tint));
}

// ECMA-376 18.3.1.16, 18.3.1.28 and 18.3.1.49
void AddScale(XmlElementNode& rule, const RuleScale& scale, const xlsWorkbook& workbook) {
    // The type of the rule and the name of its child are the same word, so one name serves both.
    const std::string_view name = scale.kind == scale.colorScale ? "colorScale"
                                  : scale.kind == scale.dataBar  ? "dataBar"
                                                                 : "iconSet";
    rule.addAttribute("type", name);
    XmlElementNode& element = rule.addChildElement(name);
    if (scale.kind == scale.dataBar)
        element.addIntAttribute("minLength", scale.shortestBar)
            .addIntAttribute("maxLength", scale.longestBar);
    if (scale.kind == scale.iconSet) element.addAttribute("iconSet", NameAt(kIconSets, scale.icons));
    AddUnless(element, "showValue", scale.showsValue);
    AddFlag(element, "reverse", scale.isReversed);
    for (const RuleScale::Threshold& threshold : scale.thresholds) {
        XmlElementNode& entry = element.addChildElement("cfvo");
        entry.addAttribute("type", NameAt(kThresholdKinds, threshold.kind));
        // The least and the greatest value are found in the cells, so they carry none of their
        // own. For the other kinds a formula goes before the number.
        if (threshold.kind != threshold.least && threshold.kind != threshold.greatest)
            entry.addAttribute("val", threshold.formula.isEmpty() ? NumberText(threshold.value)
                                                                  : EscapedText(threshold.formula));
        AddUnless(entry, "gte", threshold.isReached);
    }
    // The schema puts the colors after all thresholds, which is why this is a second loop.
    for (size_t index = 0; index < scale.colors.size(); ++index)
        AddScaleColor(element, scale, index, workbook);
}

// `priority` belongs to the caller and runs on from one format to the next, so no two rules of a
// sheet share a number. The first rule gets 1, and a lower number goes first.
std::string FormatText(const xls::ConditionalFormat& format, int32_t& priority, XlsxWriter& save) {
    return ElementText([&](XmlElementNode& root) {
        XmlElementNode& element = root.addChildElement("conditionalFormatting");
        element.addAttribute("sqref", RangesText(format.cells));
        for (const xls::ConditionalRule& rule : format.rules) {
            XmlElementNode& entry = element.addChildElement("cfRule");
            // A scale brings its own colors, so it has no dxfId, no operator and no formulas here.
            if (rule.scale) {
                AddScale(entry, *rule.scale, save.workbook);
                entry.addIntAttribute("priority", ++priority);
                continue;
            }
            // A comparison of 0 means that the formula itself decides. Comparisons count from 1
            // and the names from 0, so 1 takes the first name. XLS applies only the first rule
            // that holds, which stopIfTrue keeps.
            entry.addAttribute("type", rule.comparison > 0 ? "cellIs" : "expression")
                .addIntAttribute("dxfId", save.ruleLooks.numberOf(LooksText(rule.looks, save.workbook)))
                .addIntAttribute("priority", ++priority)
                .addAttribute("stopIfTrue", "1");
            if (rule.comparison > 0)
                entry.addAttribute("operator", NameAt(kRuleComparisons, rule.comparison - 1));
            for (const RefString& formula : rule.formulas)
                if (!formula.isEmpty()) entry.addChildElement("formula").addText(EscapedText(formula));
        }
    });
}

// A list of texts has zeros between them in XLS, and commas here.
RefString ListText(const RefString& formula) {
    std::u16string text(formula.view());
    // The zeros could not stand in XML as they are. A list of "a", zero, "b" becomes "a,b".
    std::ranges::replace(text, u'\0', u',');
    return RefString(text);
}

std::string ValidationText(const xls::ValidationRule& rule) {
    // One number packs the whole setup: the kind in the lowest four bits, the error style in the
    // three above, the comparison in bits 20 to 23, and single flags between. For example,
    // 0x00100013 gives kind 3, style 1 and comparison 1.
    const uint32_t options = rule.options;
    return ElementText([&](XmlElementNode& root) {
        XmlElementNode& element = root.addChildElement("dataValidation");
        element.addAttribute("type", NameAt(kValidationTypes, xls::Bits(options, 0, 4)))
            .addAttribute("errorStyle", NameAt(kValidationErrors, xls::Bits(options, 4, 3)))
            .addAttribute("operator", NameAt(kRuleComparisons, xls::Bits(options, 20, 4)));
        AddFlag(element, "allowBlank", xls::Bit(options, 8));
        AddFlag(element, "showDropDown", xls::Bit(options, 9));
        AddFlag(element, "showInputMessage", xls::Bit(options, 18));
        AddFlag(element, "showErrorMessage", xls::Bit(options, 19));
        for (const auto& [name, text] : {std::pair("errorTitle", rule.errorTitle),
                                         {"error", rule.error},
                                         {"promptTitle", rule.promptTitle},
                                         {"prompt", rule.prompt}})
            if (!text.isEmpty()) element.addAttribute(name, EscapedText(text));
        element.addAttribute("sqref", RangesText(rule.cells));
        // The name goes by position and not by what has been written, so a second formula stays
        // formula2 even if the first is empty.
        for (size_t index = 0; index < rule.formulas.size(); ++index)
            if (!rule.formulas[index].isEmpty())
                element.addChildElement(index == 0 ? "formula1" : "formula2")
                    .addText(EscapedText(ListText(rule.formulas[index])));
    });
}

}  // namespace

// For a workbook from anywhere else the cast gives null, and m_cells and m_source are left alone.
// Otherwise both point into the reader, which must outlive this object. The sheet may have no
// counterpart in the file and still have rules from other sheets there, so these are read
// separately.
XlsRules::XlsRules(const xlsSheet& sheet) : m_sheet(sheet) {
    auto* file = dynamic_cast<xls::BiffReader*>(sheet.workbook().source());
    if (!file) return;
    m_cells = &file->cells;
    m_source = file->cells.find(sheet);
    if (m_source) m_rules = xls::ReadSheetRules(*file, *m_source);
    for (const SourceSheet* origin : m_cells->originsOf(sheet))
        m_others.emplace_back(origin, xls::ReadSheetRules(*file, *origin));
}

void XlsRules::writeProperties(XmlElementNode& properties) const {
    if (m_rules.tabColor) AddColor(properties, "tabColor", m_sheet.workbook(), *m_rules.tabColor);
    // Both are true by default in the format, so the element is needed only if one of them is not.
    // The tab color has to come before it.
    if (m_rules.totals.areBelow && m_rules.totals.areRight) return;
    XmlElementNode& outline = properties.addChildElement("outlinePr");
    AddUnless(outline, "summaryBelow", m_rules.totals.areBelow);
    AddUnless(outline, "summaryRight", m_rules.totals.areRight);
}

void XlsRules::writeHeaders(XmlElementNode& headers) const {
    using enum xls::OtherHeaders::Flag;
    // The first two flags are false by default in the format and the last two true, hence the two
    // helpers. The texts run parallel to kOtherHeaders, so their order must match.
    const auto& [flags, texts] = m_rules.headers;
    AddFlag(headers, "differentOddEven", Bit(flags, evenPagesDiffer));
    AddFlag(headers, "differentFirst", Bit(flags, firstPageDiffers));
    AddUnless(headers, "scaleWithDoc", Bit(flags, scaleWithSheet));
    AddUnless(headers, "alignWithMargins", Bit(flags, alignWithMargins));
    for (size_t index = 0; index < texts.size(); ++index)
        if (!texts[index].isEmpty())
            headers.addChildElement(kOtherHeaders[index]).addText(EscapedText(texts[index]));
}

// The rules of the sheet's own source come first and thus get the lower priorities, followed by
// those of the other origins.
void XlsRules::write(XmlElementNode& worksheet, XlsxWriter& save) const {
    int32_t priority = 0;
    // Validations share one element with a count, and it must follow all conditional formats. So
    // they wait here while the formats go straight into the worksheet.
    std::vector<std::string> validations;
    const auto add = [&](const SourceSheet& source, const xls::SheetRules& rules) {
        // Uses m_cells, which the constructor sets before there can be a source or an origin to
        // pass in.
        const auto today = [&](const std::string& rule) {
            return RuleToday({rule}, *m_cells, source, m_sheet);
        };
        for (const xls::ConditionalFormat& format : rules.formats)
            AddSource(worksheet, today(FormatText(format, priority, save)));
        // A rule may come back empty, and then it must not be counted.
        for (const xls::ValidationRule& rule : rules.validations)
            if (std::string text = today(ValidationText(rule)); !text.empty())
                validations.push_back(std::move(text));
    };
    if (m_source) add(*m_source, m_rules);
    for (const auto& [source, rules] : m_others) add(*source, rules);
    if (validations.empty()) return;
    XmlElementNode& list = worksheet.addChildElement("dataValidations");
    list.addIntAttribute("count", std::ssize(validations));
    for (const std::string& text : validations) AddSource(list, text);
}

}  // namespace kx::xlsx::writer
