// Converts the text of a slide's shape to the lines of a frame: one for each paragraph, not laid out yet.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/ppt/model/slide_text.h"
#include "engine/xwp/text/field_list.h"

namespace kx {
class CFrame;
class CLine;
class CWpDocument;
struct CCharAttr;
}  // namespace kx

namespace kx::ppt {

class TextConverter {
public:
    explicit TextConverter(CWpDocument& document) : m_document(document) {}

    // The frame must not have lines yet. `background` is the colour behind the text, or kNoColor.
    void ConvertShapeText(const ShapeTextFormat& text, uint32_t background, CFrame& frame);
    void MakeHyperlinkField(const std::u16string& target, CFrame& frame);

    // The ids of the hyperlinks that were added to the document.
    std::vector<int32_t> fieldIds;

private:
    int32_t fontIdOf(const std::u16string& faceName) const;
    // With the fonts for Latin and East Asian characters.
    CCharAttr RunToCharAttr(const TextRunFormat& format) const;
    int32_t ParagraphToParaAttr(const TextParagraph& paragraph) const;
    void ConvertBullet(const TextParagraph& paragraph, int32_t number, CLine& line) const;
    void convertRun(const TextRun& run, CLine& line);
    void addSlideNumber(const TextRunFormat& format, CLine& line);
    void addCharacters(const TextRun& run, const CField* link, CLine& line);

    CWpDocument& m_document;
    uint32_t m_background = 0;
};

}  // namespace kx::ppt
