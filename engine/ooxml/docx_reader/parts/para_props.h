// Paragraph properties (w:pPr, ECMA-376 17.3.1) of one level of formatting: see values.h.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/ooxml/docx_reader/parts/borders.h"
#include "engine/ooxml/docx_reader/parts/frame_props.h"
#include "engine/ooxml/docx_reader/parts/run_props.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/text/line_spacing.h"

namespace kx::docx {

struct DocxTabStop {
    TabStop stop;
    bool clears = false;  // it removes the inherited stop at its position
};

// The list that a paragraph belongs to.
struct DocxNumPr {
    static constexpr int32_t kNoList = 0;
    static constexpr int32_t kLevelCount = 9;

    std::optional<int32_t> numId;
    std::optional<int32_t> ilvl;  // below kLevelCount
};

class DocxParaProps : public ElementHandler {
public:
    using SpacingRule = FileLineSpacing::Rule;

    std::optional<ParaAlign> jc;  // left means the start of the text
    std::optional<VertAlign> textAlignment;
    std::optional<int32_t> left;
    std::optional<int32_t> right;
    std::optional<int32_t> firstLine;  // negative for a hanging indent
    // The same in hundredths of a character. Unless they are 0, they replace the lengths.
    std::optional<int32_t> leftChars;
    std::optional<int32_t> rightChars;
    std::optional<int32_t> firstLineChars;
    std::optional<int32_t> before;
    std::optional<int32_t> after;
    std::optional<bool> beforeAutospacing;
    std::optional<bool> afterAutospacing;
    std::optional<int32_t> line;  // twips; for the automatic rule 240ths of a line
    std::optional<SpacingRule> lineRule;
    std::optional<bool> contextualSpacing;  // no space between paragraphs of the same style
    std::optional<bool> snapToGrid;
    std::optional<bool> wordWrap;
    std::optional<bool> widowControl;
    std::optional<bool> keepNext;
    std::optional<bool> keepLines;
    std::optional<bool> pageBreakBefore;
    std::optional<bool> bidi;
    std::vector<DocxTabStop> tabs;  // by position
    DocxNumPr numPr;
    std::optional<DocxFrameProps> frameProps;
    std::optional<DocxShading> shading;
    DocxBorders borders;

    // These are not inherited.
    std::string styleId;
    DocxRunProps markRunProps;
    bool hasSectPr = false;               // the paragraph ends a section
    std::shared_ptr<FormerProps> former;  // null without a tracked change

    // Nothing for a paragraph in the text.
    std::optional<word::FrameProps> frame() const;
    // Single without one. `gridPitch`: twips, 0 outside of a grid.
    FileLineSpacing lineSpacing(int32_t gridPitch) const {
        return {lineRule.value_or(SpacingRule::automatic), line.value_or(kSingleLineSpacing), gridPitch};
    }
    // Overrides the properties that `source` has; its tab stops are added.
    void applyOver(const DocxParaProps& source);

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    void readIndents(const AttributeReader& attributes);
    void readSpacing(const AttributeReader& attributes);
    void setTabStop(const DocxTabStop& tab);
};

}  // namespace kx::docx
