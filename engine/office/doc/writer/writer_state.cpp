#include "engine/office/doc/writer/writer_state.h"

#include "engine/office/doc/writer/encode_props.h"
#include "engine/xwp/model/document.h"

namespace kx::doc {

DocWriterState::DocWriterState(CWpDocument& source)
    : document(source), text(CollectDocumentText(source)), lists(source), drawings(source, data) {}

Grpprl DocWriterState::chpxOf(int32_t attrIndex) {
    const auto [known, isNew] = m_chpxByAttr.try_emplace(attrIndex);
    if (isNew) encodeCharProps(document.m_CharAttrPool.get(attrIndex), known->second);
    return known->second.data();
}

void DocWriterState::endParagraph(TextPart part, char16_t mark, Grpprl chpx, const PropertyBuffer& papx) {
    if (papx.size() < FkpWriter::kLongestParagraph)
        return (*this)[part].endParagraph(mark, chpx, papx.data());
    (*this)[part].endParagraph(mark, chpx,
                               PropertyBuffer().add(sprmPHugePapx, static_cast<int64_t>(data.tell())).data());
    data << static_cast<uint16_t>(papx.size());
    data.write(papx.data().data(), papx.size());
}

}  // namespace kx::doc
