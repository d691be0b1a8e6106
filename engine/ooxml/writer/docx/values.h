// Writes the model's codes and attributes as values and properties of WordprocessingML. Lengths are twips,
// colours 0x00BBGGRR.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "engine/common/xml/xml_writer.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/table/borders.h"
#include "engine/xwp/text/line_spacing.h"
#include "engine/xwp/text/number_format.h"

namespace kx {
class CWpDocument;
}  // namespace kx

namespace kx::docx {
class DocxFormats;
}

namespace kx::docx_writer {

struct NamedStyle;

// A child with this "w:val".
inline XmlElementNode& AddValue(XmlElementNode& parent, std::string_view name, Utf8Text value) {
    return parent.addChildElement(name).addAttribute("w:val", std::move(value));
}
inline XmlElementNode& AddNumber(XmlElementNode& parent, std::string_view name, int64_t value) {
    return parent.addChildElement(name).addIntAttribute("w:val", value);
}
XmlElementNode& AddWidth(XmlElementNode& parent, std::string_view name, int32_t twips);
XmlElementNode& AddColor(XmlElementNode& element, std::string_view attribute, uint32_t color);

std::string_view DocxBorderStyleName(const CBorderLine& line);
XmlElementNode& DocxWriteBorder(XmlElementNode& parent, std::string_view side, const CBorderLine& line,
                                int32_t space = 0);
// Without a pattern, `color` is the fill.
void DocxWriteShading(XmlElementNode& parent, uint32_t color, std::optional<int32_t> pattern = {},
                      uint32_t backColor = 0);
void DocxWriteJustification(XmlElementNode& parent, ParaAlign align, bool rightToLeft);
std::string_view NumberFormatName(NumberFormat format);

// ---- Children of "w:pPr"

// The indents of a paragraph, relative to the direction of its text.
struct Indents {
    int32_t start = 0;  // of the lines after the first
    int32_t end = 0;
    int32_t firstLine = 0;

    static Indents of(const CParaAttr& attr);
    XmlElementNode& write(XmlElementNode& properties) const;
    friend bool operator==(const Indents&, const Indents&) = default;
};
void WriteTabs(XmlElementNode& properties, const CParaAttr& attr);
// Adds it to a w:spacing.
void WriteLineSpacing(XmlElementNode& spacing, const FileLineSpacing& line);
// Without `line`, everything except the line spacing, which depends on the text.
void WriteParagraphFormat(XmlElementNode& properties, const CParaAttr& attr,
                          const std::optional<FileLineSpacing>& line = {});
// Only the differences between a paragraph and its style, and what the style of the table around it, `table`,
// might change; with `numbering` and `spacing` inserted in the order of the schema. All three may be null.
void WriteChangedFormat(XmlElementNode& properties, const CParaAttr& attr, const NamedStyle& named,
                        const docx::DocxFormats* table, std::unique_ptr<XmlElementNode> numbering,
                        std::unique_ptr<XmlElementNode> spacing);

// ---- Children of "w:rPr"

void AddSize(XmlElementNode& properties, int32_t twips);
void WriteRaise(XmlElementNode& properties, const CCharAttr& attr);  // above the baseline
// The properties of a list label override those of the paragraph mark, so toggles that are off must be
// written too. `inherited` has what else must be switched off.
enum class Toggles : uint8_t { whereOn, all };
// Text in a colour of other programs' highlighters is marked as theirs; some ignore that in styles.
enum class Background : uint8_t { shading, highlight };
void writeRunProperties(XmlElementNode& properties, const CWpDocument& document, const CCharAttr& attr,
                        Toggles toggles = Toggles::whereOn, const CCharAttr& inherited = {},
                        Background background = Background::shading);
// The same for text in a table with such a style. `inherited` is what else it has.
void WriteTableText(XmlElementNode& properties, const CWpDocument& document, const CCharAttr& attr,
                    const docx::DocxFormats& table, CCharAttr inherited = {});
// Only the differences between text and the style of its paragraph. That may have other fonts, weights and
// sizes for complex scripts, which the model does not know.
void WriteChangedRunProperties(XmlElementNode& properties, const CWpDocument& document, const CCharAttr& attr,
                               const CCharAttr& style, bool hasComplexScript = false,
                               Background background = Background::shading);

}  // namespace kx::docx_writer
