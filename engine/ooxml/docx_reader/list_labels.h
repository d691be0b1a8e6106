// The numbers and bullets of list paragraphs. Lists count in the order in which their paragraphs are built,
// and all instances of one definition share its counters.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <set>

#include "engine/ooxml/docx_reader/attributes.h"
#include "engine/ooxml/docx_reader/parts/numbering_part.h"

namespace kx {
class CLine;
}

namespace kx::docx {

class DocxListLabels {
public:
    DocxListLabels(CWpDocument& document, const DocxNumbering& numbering, DocxAttributes& attributes)
        : m_document(document), m_numbering(numbering), m_attributes(attributes) {}

    // Makes the empty line the next item of its list, and gives it its label, which takes after the paragraph
    // mark. False, and nothing happens, for a paragraph of no list or of an unknown one.
    bool convertNumbering(const DocxNumPr& numPr, DocxRunProps markProps, Backdrop backdrop, CLine& line);

private:
    // Nothing for a level that has not begun.
    using Counters = std::array<std::optional<int32_t>, DocxNumPr::kLevelCount>;

    void count(const DocxList& list, int32_t ilvl, CLine& line);
    std::u16string labelText(const DocxList& list, int32_t ilvl);
    int32_t definitionId(const DocxList& list, int32_t labelAttr);

    CWpDocument& m_document;
    const DocxNumbering& m_numbering;
    DocxAttributes& m_attributes;
    std::map<const DocxAbstractNum*, Counters> m_counters;
    std::set<std::pair<const DocxNum*, int32_t>> m_usedLevels;
    std::map<std::pair<const DocxNum*, int32_t>, int32_t> m_definitionIds;  // by instance and label attribute
};

}  // namespace kx::docx
