// The settings of a document that affect how it is shown (the settings part, ECMA-376 17.15).
#pragma once

#include "engine/ooxml/docx_reader/parts/section_props.h"
#include "engine/ooxml/drawing/color.h"
#include "engine/xwp/model/para_attr.h"

namespace kx::docx {

class DocxSettings : public ElementHandler {
public:
    dml::DmlColorMap colorMap;
    int32_t defaultTabStop = 720;  // twips
    bool evenAndOddHeaders = false;
    bool gutterAtTop = false;
    bool showsBackground = false;  // of the pages, not only in the web layout
    bool mirrorMargins = false;
    // Of borders that are measured from the text.
    bool bordersDoNotSurroundHeader = false;
    bool bordersDoNotSurroundFooter = false;
    bool balanceSingleByteDoubleByteWidth = false;
    bool writeProtection = false;
    bool readOnly = false;
    bool passwordProtected = false;  // removing readOnly requires a password
    // In files up to Word 2010 the indent of a table is that of its text, not of its edge, and drawings move
    // with text that gives way to an object.
    bool tablesAlignByText = true;
    bool pushesDrawings = true;
    bool snapsToGridInTables = false;  // adjustLineHeightInTable
    // The spaces below and above two paragraphs add up (doNotUseHTMLParagraphAutoSpacing).
    bool addsParagraphSpaces = false;
    ParaAlign formulaAlign = ParaAlign::center;  // of formulas on lines of their own
    DocxNoteProps footnoteProps;

    void startElement(ElementEvent& event) override;
};

// The place of formulas on their line: m:jc or m:defJc.
ParaAlign FormulaAlignFrom(const ElementEvent& event);

}  // namespace kx::docx
