// The conditional formats and validation rules of a sheet in an XLS file. The workbook has no place for them:
// a save in another format asks for them here.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/office/xls/rule_scale.h"
#include "engine/office/xls/xls_reader.h"

namespace kx::xls {

// Formulas are texts, as they read in the first of the cells when the file was read.
using RuleFormulas = std::array<RefString, 2>;

// What a conditional format changes; the rest stays as the cell has it.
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
    uint8_t comparison = 0;  // of [MS-XLS] 2.4.42 CF; 0 where the first formula decides alone
    RuleFormulas formulas;
    RuleLooks looks;
    std::optional<RuleScale> scale;  // in place of all the others
};

struct ConditionalFormat {
    std::vector<sheet::xlsCellRange> cells;
    std::vector<ConditionalRule> rules;  // the first that holds counts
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

struct SheetRules {
    std::vector<ConditionalFormat> formats;
    std::vector<ValidationRule> validations;
    std::optional<sheet::ColorValue> tabColor;
};

// Nothing for a file of the older version. A damaged rule is left out.
SheetRules ReadSheetRules(BiffReader& file, const sheet::SourceSheet& sheet);

}  // namespace kx::xls
