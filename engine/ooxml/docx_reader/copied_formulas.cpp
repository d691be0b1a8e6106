/*
 * Lets a formula's markup travel from one document to another. CopyFormula makes a copy that
 * stands on its own, and CopiedFormula later adds it to the target's marks. A target without a
 * filter first gets one that only holds marks.
 */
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
        // Only a DOCX document or one without a type yet can take the mark; 0 tells the caller
        // that nothing was added.
        const bool isNew = target.m_nTypeCode == DocumentType::none && !target.m_bSlides;
        if (target.m_nTypeCode != DocumentType::docx && !isNew) return 0;
        if (!target.m_pDocFilter) {
            target.m_pDocFilter = std::make_unique<MarksWithoutFile>();
            target.m_bFullyRead = true;
        }
        auto* marks = dynamic_cast<word::FileMarks*>(target.m_pDocFilter.get());
        if (!marks) return 0;
        // The looks and the style are numbers of the source document. They are translated in a
        // copy, so m_mark stays as it was for the next paste.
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
    // The prefix also fits <m:oMathPara, so the search for the end of the name starts behind it.
    // The namespace then lands after the whole name and not inside it.
    constexpr std::string_view kFormula = "<m:oMath", kNamespace = "xmlns:m=";
    const bool isFormula =
        mark && mark->kind == word::FileMark::Kind::markup && mark->content.starts_with(kFormula);
    if (!isFormula) return nullptr;
    word::FileMark copy = *mark;
    // The other file may have had none before.
    if (copy.content.find(kNamespace) == copy.content.npos)
        copy.content.insert(copy.content.find_first_of(" />", kFormula.size()),
                            " xmlns:m=\"http://schemas.openxmlformats.org/officeDocument/2006/math\"");
    copy.part.clear();  // it has no relationships
    return std::make_shared<CopiedFormula>(std::move(copy));
}

}  // namespace kx::docx
