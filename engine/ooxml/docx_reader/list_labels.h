// Converts the lists of the numbering part to those of office/word/list_labels.h, which creates the labels of
// paragraphs.
#pragma once

#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/office/word/list_labels.h"
#include "engine/ooxml/docx_reader/attributes.h"
#include "engine/ooxml/docx_reader/parts/numbering_part.h"

namespace kx::docx {

// The lists as a reader of the file will count them, for a save that keeps some of their paragraphs.
class DocxListCounters {
public:
    explicit DocxListCounters(const DocxNumbering& numbering) : m_numbering(numbering) {}

    // The next item with this label; without one, whatever its label is. False, and nothing is counted, for
    // an item that will have another. An unknown list has no labels.
    bool count(int32_t numId, int32_t level, std::optional<std::u16string_view> label);
    // The same for items that follow each other: all or none.
    struct Item {
        int32_t numId;
        int32_t level;
        std::optional<std::u16string> label;
    };
    bool count(std::span<const Item> items);
    word::ListCounters& counters() { return m_counters; }

private:
    const DocxNumbering& m_numbering;
    std::map<const DocxNum*, word::ListInstance> m_instances;
    word::ListCounters m_counters;
};

class DocxListLabels {
public:
    DocxListLabels(CWpDocument& document, const DocxNumbering& numbering, DocxAttributes& attributes)
        : m_labels(document), m_numbering(numbering), m_attributes(attributes) {}

    // Makes the empty line the next item of its list, and adds its label, whose format is based on that of
    // the paragraph mark. Changes nothing for a paragraph that is not in a list, or in an unknown one.
    void convertNumbering(const DocxNumPr& numPr, DocxRunProps markProps, Backdrop backdrop, CLine& line);
    word::ListCounters& counters() { return m_labels.counters(); }

private:
    word::ListLabels m_labels;
    const DocxNumbering& m_numbering;
    DocxAttributes& m_attributes;
    std::map<const DocxNum*, word::ListInstance> m_instances;
};

}  // namespace kx::docx
