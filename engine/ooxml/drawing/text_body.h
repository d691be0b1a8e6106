// The text of a DrawingML shape, table cell, chart title or diagram point (ECMA-376 21.1.2): the properties
// of its box, a list style, and paragraphs of runs.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/ooxml/drawing/text_properties.h"
#include "engine/ooxml/math/math_text.h"

namespace kx::dml {

// Also of the text in table cells.
enum class TextAnchor : uint8_t { bottom, center, distributed, justified, top };
std::optional<TextAnchor> TextAnchorFromName(std::string_view name);

enum class TextDirection : uint8_t {
    eaVert,
    horz,
    mongolianVert,
    vert,
    vert270,
    wordArtVert,
    wordArtVertRtl
};
std::optional<TextDirection> TextDirectionFromName(std::string_view name);

// The name in prstTxWarp for the shape type of a text effect.
std::string_view WarpNameOfType(int32_t type);

class BodyProperties : public ElementHandler {
public:
    enum class Overflow : uint8_t { clip, ellipsis, overflow };
    enum class Autofit : uint8_t { none, shrinkText, resizeShape };
    // Twips.
    static constexpr int32_t kDefaultSideInset = 144;
    static constexpr int32_t kDefaultTopInset = 72;

    BodyProperties() = default;
    explicit BodyProperties(const ElementEvent& event);

    std::optional<TextAnchor> anchor;
    std::optional<bool> anchorCtr;
    int32_t lIns = kDefaultSideInset;
    int32_t tIns = kDefaultTopInset;
    int32_t rIns = kDefaultSideInset;
    int32_t bIns = kDefaultTopInset;
    int32_t numCol = 1;
    int32_t spcCol = 0;  // EMU
    int32_t rot = 0;     // degrees, clockwise; may be negative
    std::optional<TextDirection> vert;
    Overflow horzOverflow = Overflow::overflow;
    std::optional<Overflow> vertOverflow;
    bool wrap = true;
    bool compatLnSpc = false;
    bool forceAA = false;
    bool fromWordArt = false;
    bool rtlCol = false;
    bool spcFirstLastPara = false;
    bool upright = false;
    std::optional<Autofit> autofit;
    std::optional<int32_t> fontScale;  // thousandths of a percent
    std::optional<int32_t> lnSpcReduction;
    int32_t warp = 0;  // the shape type of the text effect (shape/geometry/shape_item.h); 0 for plain text

    // Takes missing properties from the text box of the placeholder.
    void inheritFrom(const BodyProperties& base);

    void startElement(ElementEvent& event) override;

private:
    // A bit for each attribute with a default that is present in the file.
    uint16_t m_given = 0;
};

// The present text of a field is that of its run.
struct TextField {
    std::string id;
    std::string type;  // "slidenum", "datetime1" and so on
    std::shared_ptr<DmlParagraphProperties> pPr;
};

// A piece of text, a line break or a field.
class TextRun : public ElementHandler {
public:
    std::shared_ptr<DmlRunProperties> rPr;
    std::u16string text;
    bool isBreak = false;
    std::optional<TextField> field;

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;
};

class TextParagraph : public ElementHandler {
public:
    std::shared_ptr<DmlParagraphProperties> pPr;
    std::vector<TextRun> runs;
    std::shared_ptr<DmlRunProperties> endParaRPr;
    bool hasFormula = false;  // whose text is among the runs

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    // The formula that is being read.
    struct Formula {
        std::shared_ptr<DmlRunProperties> look;
        MathText text{[this](ElementEvent& event) {
            event.skip = look != nullptr;  // all of it looks like its first text
            if (!look) look = createDmlRunProperties(event);
        }};
    };
    std::shared_ptr<Formula> m_formula;
};

// The handler of txBody, and of a chart's rich and txPr.
class TextBodyHandler : public ElementHandler {
public:
    std::optional<BodyProperties> bodyPr;
    std::optional<DmlTextListStyle> lstStyle;
    std::vector<TextParagraph> paragraphs;

    // With a line feed for each break and between paragraphs.
    std::u16string plainText() const;

    void startElement(ElementEvent& event) override;
};

}  // namespace kx::dml
