// The styles part (ECMA-376 17.7), and the order in which levels of formatting are combined: the document's
// defaults, a table's style, the paragraph's style, a character style, direct formatting.
#pragma once

#include <bitset>
#include <deque>
#include <optional>
#include <string>
#include <unordered_map>

#include "engine/ooxml/docx_reader/parts/numbering_part.h"
#include "engine/ooxml/docx_reader/parts/table_props.h"

namespace kx::docx {

// All formats of a style; also the handler of the defaults, and of a table style's w:tblStylePr.
class DocxFormats : public ElementHandler {
public:
    DocxRunProps runProps;
    DocxParaProps paraProps;
    DocxTableProps tableProps;
    DocxRowProps rowProps;
    DocxCellProps cellProps;
    // Whether it says anything of text, and of cells.
    bool hasTextFormats = false;
    bool hasCellFormats = false;

    void applyOver(const DocxFormats& source);

    void startElement(ElementEvent& event) override;
};

class DocxStyle : public ElementHandler {
public:
    enum class Type : uint8_t { paragraph, character, table, numbering };
    // The places in a table that its style has formats of their own for. Each one overrides those before it.
    enum Condition : size_t {
        band1Vert,
        band2Vert,
        band1Horz,
        band2Horz,
        firstCol,
        lastCol,
        firstRow,
        lastRow,
        nwCell,
        neCell,
        swCell,
        seCell,
        kConditionCount
    };
    struct CellPlace {
        size_t row = 0;
        size_t column = 0;
        bool isInLastRow = false;
        bool isInLastColumn = false;
    };

    std::string styleId;
    std::string basedOn;
    std::string next;  // of the paragraph behind one of it; empty for itself
    std::u16string name;
    Type type = Type::paragraph;
    bool isCustom = false;  // though a built-in one may have the same name but for its case
    // After DocxStyleList::resolve: including those of its bases, but not the document's defaults.
    DocxFormats formats;
    std::array<std::shared_ptr<DocxFormats>, kConditionCount> conditions;

    using Conditions = std::bitset<kConditionCount>;
    // For a table style: those of its conditions that the cell at this place meets, and all its formats.
    Conditions conditionsAt(const DocxTableProps& table, const CellPlace& place) const;
    DocxFormats formatsOfCell(const DocxTableProps& table, const CellPlace& place) const;

    void startElement(ElementEvent& event) override;
};

class DocxStyleList : public ElementHandler {
public:
    DocxFormats docDefaults;

    // To be called after the part has been read, since a base may follow its style. A cycle of bases is cut
    // where it closes. Without a default style for paragraphs, the one with its usual name is it.
    void resolve(DocxNumbering& numbering);

    const std::deque<DocxStyle>& all() const { return m_styles; }
    // Returns the default style of the type for an unknown id; null if there is none.
    const DocxStyle* find(const std::string& styleId, DocxStyle::Type type) const;

    void startElement(ElementEvent& event) override;

private:
    DocxStyle& define(const std::string& styleId);

    std::deque<DocxStyle> m_styles;
    std::unordered_map<std::string, DocxStyle*> m_byId;
    std::unordered_map<DocxStyle::Type, const DocxStyle*> m_defaults;
};

// Applies one level of paragraph formatting over those before. If it refers to a list, the indents and tab
// stops of the list level are applied first, and may be overridden by the formatting itself.
void ApplyParaProps(DocxParaProps& target, const DocxParaProps& source, const DocxNumbering& numbering);

}  // namespace kx::docx
