// Run properties (w:rPr, ECMA-376 17.3.2) of one level of formatting: see values.h.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/common/xml/element_handler.h"
#include "engine/ooxml/docx_reader/parts/shading.h"

namespace kx::word {
struct TrackedChange;
}

namespace kx::docx {

struct FormerProps;

// A typeface, or one of the theme's.
struct DocxFontChoice {
    std::string name;
    bool isThemeFont = false;  // the name is then that of a theme slot, such as "minorHAnsi"
};

class DocxRunProps : public ElementHandler {
public:
    enum class Script : uint8_t { baseline, superscript, subscript };
    // Resets an inherited colour: w:color "auto", w:highlight "none".
    static constexpr uint32_t kAutomatic = 0xFF000000;

    std::string styleId;  // is not inherited
    std::optional<DocxFontChoice> latinFont;
    std::optional<DocxFontChoice> eastAsianFont;
    std::optional<int32_t> size;      // twips
    std::optional<int32_t> scale;     // percent
    std::optional<int32_t> spacing;   // twips
    std::optional<int32_t> position;  // twips above the baseline
    std::optional<Script> script;
    std::optional<uint32_t> color;  // 0x00BBGGRR
    std::optional<uint32_t> highlight;
    std::optional<DocxShading> shading;
    std::optional<bool> bold;
    std::optional<bool> italic;
    std::optional<bool> underline;
    std::optional<bool> strike;
    std::optional<bool> doubleStrike;
    std::optional<bool> smallCaps;
    std::optional<bool> caps;
    std::optional<bool> vanish;
    std::optional<bool> shadow;
    std::optional<bool> outline;
    std::optional<bool> emboss;
    std::optional<bool> imprint;
    std::optional<bool> rtl;
    std::optional<bool> complexScript;
    // Used for complex scripts instead of the Latin ones (ECMA-376 17.3.2.30).
    std::optional<DocxFontChoice> complexFont;
    std::optional<int32_t> complexSize;
    std::optional<bool> complexBold;
    std::optional<bool> complexItalic;
    // See engine/common/text/language.h.
    std::optional<uint16_t> latinLanguage;
    std::optional<uint16_t> eastAsianLanguage;
    std::optional<uint16_t> complexLanguage;
    // These are not inherited.
    std::string details;  // the markup of elements with more data than the fields above
    std::shared_ptr<const word::TrackedChange> change;  // of a paragraph mark
    std::shared_ptr<FormerProps> former;                // null without a tracked change

    // Overrides the properties that `source` has.
    void applyOver(const DocxRunProps& source);
    // A copy in which the properties for complex scripts replace the Latin ones.
    DocxRunProps asComplexScript() const;

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;
};

}  // namespace kx::docx
