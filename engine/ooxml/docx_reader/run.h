// Reads one w:r: adds text, tabs, breaks, symbols, references to notes, and the anchors of drawings to its
// paragraph.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/ooxml/docx_reader/fields.h"
#include "engine/ooxml/docx_reader/parts/run_props.h"
#include "engine/ooxml/docx_reader/source_text.h"
#include "engine/xwp/model/char_attr.h"

namespace kx::docx {

class DocxDrawing;
class DocxParagraph;
class DocxPicture;

class DocxRunHandler : public ElementHandler {
public:
    // `start` is where its element begins in the part.
    DocxRunHandler(DocxParagraph& paragraph, size_t start);
    ~DocxRunHandler() override;

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

    // The places of the run in the part: one for each look that its text has got.
    std::vector<SourceRun> places(int32_t details) const;

private:
    const CCharAttr& look();
    const CCharAttr& complexLook();
    void forgetLooks();
    void readEnd(ElementEvent& event);
    bool followAlternative(std::string_view name, ElementEvent& event);
    void readRunContent(std::string_view name, ElementEvent& event);
    void appendText(std::u16string text);

    void appendSymbol(const ElementEvent& event);
    void appendBreak(std::string_view type);
    void readFieldCharacter(ElementEvent& event);
    void startDrawing(ElementEvent& event);
    void endDrawing(ElementEvent& event);

    DocxParagraph& m_paragraph;
    DocxRunProps m_props;
    std::optional<CCharAttr> m_look, m_complexLook;
    size_t m_start;
    size_t m_propertiesStart = 0;  // 0 for none
    bool m_hasChosen = false;      // among the alternatives for a shape

    std::string m_keptElement;  // the element with a drawing whose markup is kept; empty for none
    int32_t m_keptStart = 0;    // index of the paragraph's cells
    size_t m_keptPlace = 0;     // in the part
    std::optional<FormField> m_form;
    std::unique_ptr<DocxDrawing> m_drawing;
    std::unique_ptr<DocxPicture> m_picture;
};

}  // namespace kx::docx
