#include "engine/ooxml/docx_reader/copied_formulas.h"

#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"

namespace kx::docx {

namespace {

// For a new document, which has no file yet.
class MarksWithoutFile : public DocumentFilter, public word::FileMarks, public MarkCarrier {
public:
    bool load(CWpDocument&, int32_t) override { return true; }
    std::shared_ptr<const CarriedMark> copyMark(int32_t id) const override { return CopyFormula(find(id)); }
};

class CopiedFormula : public CarriedMark {
public:
    explicit CopiedFormula(word::FileMark mark) : m_mark(std::move(mark)) {}

    int32_t addTo(CWpDocument& target, const Places& places) const override {
        if (target.m_nTypeCode != DocumentType::docx) return 0;
        if (!target.m_pDocFilter) target.m_pDocFilter = std::make_unique<MarksWithoutFile>();
        auto* marks = dynamic_cast<word::FileMarks*>(target.m_pDocFilter.get());
        if (!marks) return 0;
        word::FileMark mark = m_mark;
        for (int32_t& look : mark.looks) look = places.look(look);
        mark.styleId = places.style(mark.styleId);
        return marks->add(std::move(mark));
    }

private:
    word::FileMark m_mark;
};

}  // namespace

std::shared_ptr<const CarriedMark> CopyFormula(const word::FileMark* mark) {
    const bool isFormula =
        mark && mark->kind == word::FileMark::Kind::markup && mark->content.starts_with("<m:oMath");
    if (!isFormula) return nullptr;
    word::FileMark copy = *mark;
    copy.part.clear();  // it has no relationships
    return std::make_shared<CopiedFormula>(std::move(copy));
}

}  // namespace kx::docx
