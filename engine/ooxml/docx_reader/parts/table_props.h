// Properties of tables, rows and cells (ECMA-376 17.4) of one level of formatting: see values.h.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/office/word/table_build.h"
#include "engine/ooxml/docx_reader/parts/borders.h"
#include "engine/ooxml/docx_reader/parts/shading.h"
#include "engine/ooxml/frames/placement_words.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/para_attr.h"

namespace kx::word {
struct TrackedChange;
}

namespace kx::docx {

// A preferred width.
struct DocxTableWidth {
    int32_t value = 0;  // twips, or fiftieths of a percent
    bool isPercent = false;

    int32_t inTwips(int32_t whole) const;
};

// The handler of w:tblCellMar and w:tcMar.
class DocxCellMargins : public ElementHandler {
public:
    std::optional<int32_t> left;
    std::optional<int32_t> top;
    std::optional<int32_t> right;
    std::optional<int32_t> bottom;

    void applyOver(const DocxCellMargins& source);

    void startElement(ElementEvent& event) override;
};

// Which of its style's conditional formats a table uses.
struct DocxTableLook {
    bool firstRow = true;
    bool lastRow = false;
    bool firstColumn = true;
    bool lastColumn = false;
    bool rowBands = true;
    bool columnBands = false;
};

// Also the handler of a row's exceptions to it, w:tblPrEx.
class DocxTableProps : public ElementHandler {
public:
    std::string styleId;  // is not inherited
    std::optional<DocxTableWidth> width;
    std::optional<bool> hasFixedLayout;  // its columns keep their widths
    std::optional<int32_t> indent;
    std::optional<ParaAlign> justification;
    std::optional<word::TablePosition> position;  // of a floating table
    std::optional<bool> bidiVisual;
    std::optional<int32_t> rowBandSize;
    std::optional<int32_t> columnBandSize;
    std::optional<DocxTableLook> look;
    DocxBorders borders;
    DocxCellMargins cellMargins;
    std::string changes;  // the markup of tracked changes; not inherited

    void applyOver(const DocxTableProps& source);

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;
};

class DocxRowProps : public ElementHandler {
public:
    std::optional<int32_t> height;
    std::optional<bool> hasExactHeight;
    std::optional<bool> cantSplit;
    std::optional<bool> tblHeader;
    // These are not inherited.
    int32_t gridBefore = 0;  // columns that the row leaves empty
    int32_t gridAfter = 0;
    bool deleted = false;                                 // in tracked changes
    std::string changes;                                  // the markup of all tracked changes
    std::shared_ptr<const word::TrackedChange> inserted;  // null if the row is not a tracked insertion

    void applyOver(const DocxRowProps& source);

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;
};

class DocxCellProps : public ElementHandler {
public:
    using Merge = word::VerticalMerge;
    using Direction = word::TextDirection;

    std::optional<TextAnchor> vAlign;
    std::optional<Direction> textDirection;
    std::optional<DocxShading> shading;
    DocxBorders borders;
    DocxCellMargins margins;
    // These are not inherited.
    std::optional<DocxTableWidth> width;
    int32_t gridSpan = 1;
    bool continuesBefore = false;  // merged into the cell before it by w:hMerge, the old form of gridSpan
    Merge vMerge = Merge::none;
    bool hidesMark = false;
    std::string changes;  // the markup of tracked changes

    void applyOver(const DocxCellProps& source);
    // Takes the properties of `source` that are missing here.
    void applyUnder(const DocxCellProps& source);

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;
};

}  // namespace kx::docx
