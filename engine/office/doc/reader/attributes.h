// Converts the properties of runs and paragraphs to the attributes, fonts, styles and list labels of the
// model.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "engine/office/doc/reader/doc_file.h"
#include "engine/office/doc/reader/file_numbers.h"
#include "engine/office/word/borders.h"
#include "engine/office/word/list_labels.h"
#include "engine/office/word/shading.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/text/line_spacing.h"

namespace kx::doc {

// Nothing for an empty record.
std::optional<word::Border> mapBorder(const BorderRecord& border);
// From the first four records, in the order of Side.
word::Borders MapSides(std::span<const BorderRecord> borders);
word::Shading shadingColours(const ShadingRecord& shading);
word::Backdrop BackdropOf(uint32_t color);
// The backdrop of text with this shading, over the backdrop `below`.
word::Backdrop BackdropOf(const ShadingRecord& shading, word::Backdrop below);

// `gridPitch` is that of the section, 0 without a grid.
FileLineSpacing lineSpacing(const Pap& pap, int32_t gridPitch);

class DocAttributes {
public:
    // Fills the document's font table, style list and default attributes.
    DocAttributes(CWpDocument& document, const DocFile& file, FileNumbers& numbers);

    CCharAttr convertChp(const Chp& chp, word::Backdrop backdrop = word::Backdrop::light) const;
    // Without line spacing, which depends on the paragraph's text.
    CParaAttr convertPap(const Pap& pap) const;
    // For an undefined index, these return the first font and the standard style.
    int32_t fontIndexFor(uint16_t ftc) const;
    int32_t styleIdForIndex(size_t istd) const;

    // Makes the empty line the next item of its list, and adds its label, whose format is based on that of
    // the paragraph mark. Changes nothing for a paragraph that is not in a list, or in an unknown one.
    void addListNumberText(const Pap& pap, Chp mark, word::Backdrop backdrop, CLine& line);
    word::ListCounters& listCounters() { return m_labels.counters(); }

private:
    void buildFontTable();
    void buildStyles();
    word::ListInstance convertList(uint16_t ilfo) const;

    CWpDocument& m_document;
    const DocFile& m_file;
    FileNumbers& m_numbers;
    word::ListLabels m_labels;
};

}  // namespace kx::doc
