#include "engine/ooxml/xlsx_writer/xls_rules.h"

#include <algorithm>
#include <cstdio>

#include "engine/office/xls/sheet_rules.h"
#include "engine/ooxml/xlsx_reader/style_names.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/ooxml/xlsx_writer/values.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

// The first name for a value that has none.
template <size_t N>
std::string_view NameAt(const std::string_view (&names)[N], size_t index) {
    return names[index < N ? index : 0];
}

std::string RangesText(std::span<const xlsCellRange> cells) {
    std::string text;
    for (const xlsCellRange& range : cells) text += (text.empty() ? "" : " ") + RangeText(range);
    return text;
}

void AddColor(XmlElementNode& parent, const char* name, const xlsWorkbook& workbook, ColorValue color) {
    char rgb[9];
    std::snprintf(rgb, sizeof rgb, "FF%06X", workbook.palette.rgbOf(color) & 0xFFFFFF);
    parent.addChildElement(name).addAttribute("rgb", rgb);
}

// ECMA-376 18.8.14
std::string LooksText(const xls::RuleLooks& looks, const xlsWorkbook& workbook) {
    return ElementText([&](XmlElementNode& root) {
        XmlElementNode& dxf = root.addChildElement("dxf");
        if (looks.bold || looks.italic || looks.strikeout || looks.underline || looks.fontColor) {
            XmlElementNode& font = dxf.addChildElement("font");
            for (const auto& [name, value] :
                 {std::pair("b", looks.bold), {"i", looks.italic}, {"strike", looks.strikeout}})
                if (value) font.addChildElement(name).addIntAttribute("val", *value);
            if (looks.fontColor) AddColor(font, "color", workbook, *looks.fontColor);
            if (looks.underline)
                font.addChildElement("u").addAttribute("val", *looks.underline == xls::kNoUnderline ? "none"
                                                              : *looks.underline & xls::kDoubleUnderline
                                                                  ? "double"
                                                                  : "single");
        }
        if (looks.pattern || looks.patternColor || looks.fillColor) {
            XmlElementNode& fill = dxf.addChildElement("fill").addChildElement("patternFill");
            if (looks.pattern && *looks.pattern < std::size(kFillPatterns))
                fill.addAttribute("patternType", NameOfValue(kFillPatterns, *looks.pattern));
            if (looks.patternColor) AddColor(fill, "fgColor", workbook, *looks.patternColor);
            if (looks.fillColor) AddColor(fill, "bgColor", workbook, *looks.fillColor);
        }
        if (!looks.left && !looks.right && !looks.top && !looks.bottom) return;
        XmlElementNode& border = dxf.addChildElement("border");
        for (const auto& [name, line] : {std::pair("left", looks.left),
                                         {"right", looks.right},
                                         {"top", looks.top},
                                         {"bottom", looks.bottom}}) {
            if (!line) continue;
            XmlElementNode& side = border.addChildElement(name);
            if (!*line) continue;
            side.addAttribute("style", NameOfValue(kBorderStyles, line->style));
            AddColor(side, "color", workbook, line->color);
        }
    });
}

std::string FormatText(const xls::ConditionalFormat& format, int32_t& priority, XlsxWriter& save) {
    return ElementText([&](XmlElementNode& root) {
        XmlElementNode& element = root.addChildElement("conditionalFormatting");
        element.addAttribute("sqref", RangesText(format.cells));
        for (const xls::ConditionalRule& rule : format.rules) {
            XmlElementNode& entry = element.addChildElement("cfRule");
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
    std::ranges::replace(text, u'\0', u',');
    return RefString(text);
}

std::string ValidationText(const xls::ValidationRule& rule) {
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
        for (size_t index = 0; index < rule.formulas.size(); ++index)
            if (!rule.formulas[index].isEmpty())
                element.addChildElement(index == 0 ? "formula1" : "formula2")
                    .addText(EscapedText(ListText(rule.formulas[index])));
    });
}

}  // namespace

void WriteTabColorOfXls(XmlElementNode& properties, const xlsSheet& sheet) {
    auto* file = dynamic_cast<xls::BiffReader*>(sheet.workbook().source());
    const SourceSheet* source = file ? file->cells.find(sheet) : nullptr;
    const auto color = source ? xls::ReadSheetRules(*file, *source).tabColor : std::nullopt;
    if (color) AddColor(properties, "tabColor", sheet.workbook(), *color);
}

void WriteRulesOfXls(XmlElementNode& worksheet, XlsxWriter& save, const xlsSheet& sheet) {
    auto* file = dynamic_cast<xls::BiffReader*>(sheet.workbook().source());
    const SourceSheet* source = file ? file->cells.find(sheet) : nullptr;
    if (!source) return;
    const xls::SheetRules rules = xls::ReadSheetRules(*file, *source);
    int32_t priority = 0;
    for (const xls::ConditionalFormat& format : rules.formats)
        AddSource(worksheet, ElementToday({FormatText(format, priority, save)}, file->cells, *source));

    std::vector<std::string> validations;
    for (const xls::ValidationRule& rule : rules.validations) {
        std::string text = ElementToday({ValidationText(rule)}, file->cells, *source);
        if (!text.empty()) validations.push_back(std::move(text));
    }
    if (validations.empty()) return;
    XmlElementNode& list = worksheet.addChildElement("dataValidations");
    list.addIntAttribute("count", std::ssize(validations));
    for (const std::string& text : validations) AddSource(list, text);
}

}  // namespace kx::xlsx::writer
