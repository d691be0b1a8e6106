// Elements of an XLSX file that are saved as they are, but for the cells that they name.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/common/xml/xml_source.h"
#include "engine/common/xml/xml_writer.h"

namespace kx::sheet {
class SourceCells;
class xlsSheet;
struct SourceSheet;
}  // namespace kx::sheet

namespace kx::xlsx {
class XlsxWorkbook;
}

namespace kx::xlsx::writer {

// The ranges and formulas in an element of the sheet's part as they read today. Nothing is left of an element
// whose cells are all gone.
std::string ElementToday(XmlSource element, const sheet::SourceCells& cells, const sheet::SourceSheet& sheet);
// A conditional format or validation, for those of its cells that have been moved to another sheet.
std::string RuleToday(XmlSource rule, const sheet::SourceCells& cells, const sheet::SourceSheet& sheet,
                      const sheet::xlsSheet& target);
// Tells on which column of the sheet one of a filter in the file is today, by its number there.
using FilterColumns = std::function<std::optional<int32_t>(int32_t)>;
FilterColumns ColumnsToday(XmlSource filter, const sheet::SourceCells& cells,
                           const sheet::SourceSheet& sheet);
// The same for whole parts: pivot tables, what they were made from, and charts. Nothing for a part that stays
// as it is.
std::optional<std::string> PartToday(const XlsxWorkbook& file, const std::string& part);

// An attribute as it is meant. None when the element lacks it.
std::optional<std::string> AttributeText(XmlSource element, std::string_view name);
std::string EscapedXml(std::string_view text);
// The attributes of `source`, but for those that the element has already and the `known` ones, which are
// separated by spaces.
void AddOtherAttributes(XmlElementNode& element, XmlSource source, std::string_view known = {});
// For elements that come from below this root.
void AddNamespacesOf(XmlSource sourceRoot, XmlElementNode& root);

}  // namespace kx::xlsx::writer
