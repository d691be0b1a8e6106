// The lists of the numbering part on their way to the labels of paragraphs (office/word/list_labels.h).
#pragma once

#include <map>

#include "engine/office/word/list_labels.h"
#include "engine/ooxml/docx_reader/attributes.h"
#include "engine/ooxml/docx_reader/parts/numbering_part.h"

namespace kx::docx {

class DocxListLabels {
public:
    DocxListLabels(CWpDocument& document, const DocxNumbering& numbering, DocxAttributes& attributes)
        : m_labels(document), m_numbering(numbering), m_attributes(attributes) {}

    // Makes the empty line the next item of its list, and gives it its label, which takes after the paragraph
    // mark. False, and nothing happens, for a paragraph of no list or of an unknown one.
    bool convertNumbering(const DocxNumPr& numPr, DocxRunProps markProps, Backdrop backdrop, CLine& line);

private:
    word::ListLabels m_labels;
    const DocxNumbering& m_numbering;
    DocxAttributes& m_attributes;
    std::map<const DocxNum*, word::ListInstance> m_instances;
};

}  // namespace kx::docx
