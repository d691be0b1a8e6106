#include "engine/office/doc/writer/part_text.h"

#include <algorithm>

namespace kx::doc {

void PartText::append(std::u16string_view text, Grpprl chpx) {
    if (text.empty()) return;
    m_text += text;
    if (m_characterRuns.empty() || !std::ranges::equal(m_characterRuns.back().properties, chpx))
        m_characterRuns.push_back({0, {chpx.begin(), chpx.end()}});
    m_characterRuns.back().end = end();
}

// Each has a run of its own: readers look for them at the start of one.
void PartText::appendSpecial(char16_t code, Grpprl chpx) {
    PropertyBuffer special;
    special.append(chpx).add(sprmCFSpec, 1);
    m_text += code;
    m_characterRuns.push_back({end(), {special.data().begin(), special.data().end()}});
}

void PartText::endParagraph(char16_t mark, Grpprl chpx, Grpprl papx, uint16_t istd) {
    append({&mark, 1}, chpx);
    ByteWriter withStyle;
    withStyle.u16(istd).bytes(papx);
    m_paragraphRuns.push_back({end(), {withStyle.data().begin(), withStyle.data().end()}});
}

void PartText::writeFieldBegin(FieldCode type, std::u16string_view instruction, Grpprl chpx,
                               Grpprl separator) {
    m_fields.addBegin(end(), type);
    appendSpecial(chFieldBegin, chpx);
    append(instruction, chpx);
    m_fields.addSeparator(end());
    appendSpecial(chFieldSeparator, PropertyBuffer().append(chpx).append(separator).data());
}

void PartText::writeFieldEnd(Grpprl chpx) {
    m_fields.addEnd(end());
    appendSpecial(chFieldEnd, chpx);
}

void PartText::addRunsTo(FkpWriter& characters, FkpWriter& paragraphs, uint32_t fcStart) const {
    for (const Run& run : m_characterRuns) characters.addRun(fcStart + run.end * 2, run.properties);
    for (const Run& run : m_paragraphRuns) paragraphs.addRun(fcStart + run.end * 2, run.properties);
}

}  // namespace kx::doc
