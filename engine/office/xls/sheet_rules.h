// Reads the conditional formats and validation rules of a sheet in an XLS file, the colour of its tab, the
// place of its totals, and the headers that only some of its pages have. The workbook does not store them, so
// they are read again for a save in another format.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/office/xls/rule_scale.h"
#include "engine/office/xls/xls_reader.h"

namespace kx::xls {

// Formulas as texts, relative to the first of the cells, for the state of the workbook when the file was
// read.
using RuleFormulas = std::array<RefString, 2>;

// The attributes that a conditional format changes.
struct RuleLooks {
    std::optional<bool> bold;
    std::optional<bool> italic;
    std::optional<bool> strikeout;
    std::optional<uint8_t> underline;  // UnderlineCode
    std::optional<sheet::ColorValue> fontColor;
    std::optional<uint8_t> pattern;
    std::optional<sheet::ColorValue> patternColor;
    std::optional<sheet::ColorValue> fillColor;
    std::optional<sheet::BorderLine> left;
    std::optional<sheet::BorderLine> right;
    std::optional<sheet::BorderLine> top;
    std::optional<sheet::BorderLine> bottom;
};

struct ConditionalRule {
    uint8_t comparison = 0;  // of [MS-XLS] 2.4.42 CF; 0 if the first formula is the condition
    RuleFormulas formulas;
    RuleLooks looks;
    std::optional<RuleScale> scale;  // if set, the other members are not used
};

struct ConditionalFormat {
    std::vector<sheet::xlsCellRange> cells;
    std::vector<ConditionalRule> rules;  // the first one that is met is applied
};

struct ValidationRule {
    std::vector<sheet::xlsCellRange> cells;
    uint32_t options = 0;  // 2.4.94 Dv
    RuleFormulas formulas;
    RefString promptTitle;
    RefString errorTitle;
    RefString prompt;
    RefString error;
};

// Where an outline has its totals: below and to the right of the details, or before them.
struct OutlineTotals {
    bool areBelow = true;
    bool areRight = true;

    // Among the options of [MS-XLS] 2.4.351 WsBool.
    static OutlineTotals of(uint16_t options) { return {Bit(options, 6), Bit(options, 7)}; }
    uint32_t options() const { return areBelow << 6 | areRight << 7; }
};

// [MS-XLS] 2.4.137 HeaderFooter: the headers and footers of even pages and of the first one.
struct OtherHeaders {
    // Some of the flags in the order of the record, which is also that of the texts.
    enum Flag : uint8_t { evenPagesDiffer, firstPageDiffers, scaleWithSheet, alignWithMargins };
    static constexpr size_t kViewIdSize = 16;  // not zero for those of a custom view
    uint16_t flags = 1 << scaleWithSheet | 1 << alignWithMargins;
    std::array<RefString, 4> texts;

    friend bool operator==(const OtherHeaders&, const OtherHeaders&) = default;
};

struct SheetRules {
    std::vector<ConditionalFormat> formats;
    std::vector<ValidationRule> validations;
    std::optional<sheet::ColorValue> tabColor;
    OutlineTotals totals;
    OtherHeaders headers;
};

// Empty for a file of the older version. Damaged rules are left out.
SheetRules ReadSheetRules(BiffReader& file, const sheet::SourceSheet& sheet);

}  // namespace kx::xls
