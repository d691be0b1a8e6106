#include "engine/office/doc/writer/writer_state.h"

#include "engine/office/doc/writer/encode_props.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/page.h"

namespace kx::doc {

namespace {

// The format has no pictures below and above single pages, so copies of them float in each page's first
// paragraph.
std::vector<std::unique_ptr<CFrame>> FloatPageLayers(DocumentText& text) {
    std::vector<std::unique_ptr<CFrame>> copies;
    const auto add = [&](CFrame* layer, const CLine* line, bool isBehindText) {
        CPictureFrame* picture = AsPictureFrame(layer);
        if (!layer || (picture && !picture->getPictureData())) return;
        CFrame& copy = *copies.emplace_back(layer->clone());
        copy.m_nInlineMode = CFrame::kFloating;
        copy.m_nWrapMode = WrapMode::none;
        copy.m_bBehindText = isBehindText;
        text.looseFrames.emplace(line, &copy);
    };
    const CPage* before = nullptr;
    for (const ExportSection& section : text.sections) {
        for (const Paragraph& paragraph : section.paragraphs) {
            const CPage* page = paragraph.firstLine->getPage();
            if (!page || std::exchange(before, page) == page) continue;
            add(page->m_pBackground.get(), paragraph.firstLine, true);
            add(page->m_pOverlay.get(), paragraph.firstLine, false);
        }
    }
    return copies;
}

}  // namespace

DocWriterState::DocWriterState(CWpDocument& source)
    : document(source),
      text(CollectDocumentText(source)),
      pageLayers(FloatPageLayers(text)),
      lists(source),
      drawings(source, data) {}

DocWriterState::~DocWriterState() = default;

Grpprl DocWriterState::encodeRunChpx(int32_t attrIndex) {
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
