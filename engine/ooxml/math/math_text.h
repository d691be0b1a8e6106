// Reads a formula (m:oMath, ECMA-376 22.1) as text in one line (math_line.h).
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/xml/element_handler.h"
#include "engine/ooxml/math/math_line.h"

namespace kx {

// An element with a meaning of its own, or one of the parts of such an element, like a numerator.
struct MathElement {
    struct Part {
        std::string name;
        MathLine content;
    };

    std::string name;
    MathLine content;  // of a part or a text
    std::vector<Part> parts;
    std::vector<std::vector<MathLine>> rows;  // of a matrix
    std::optional<std::u16string> sign;       // of a sum, or above a letter
    std::optional<std::u16string> opening, closing, separator;
    std::u16string position, type;
    std::vector<std::string> hiddenParts;
    bool isHidden = false;      // its content only takes room
    bool isStruck = false;      // crossed out
    bool isUpright = false;     // a text that is no variable
    bool isInOperator = false;  // what stands in a box is used like a sign
    int32_t look = 0;           // of a text

    MathLine part(std::string_view wanted) const;
    std::vector<MathLine> allParts() const;
};

class MathText : public ElementHandler {
public:
    // `takeLook` gets the start of each text's properties, which are of the document's kind.
    explicit MathText(std::function<void(ElementEvent&)> takeLook);

    // After its element has ended.
    MathRuns runs() const { return m_open.front().content.runs(); }

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    void open(std::string_view name);
    void readProperty(std::string_view name, const ElementEvent& event);
    void readSymbol(const ElementEvent& event);
    void appendText(std::u16string_view text);
    bool isAlignmentMark(std::u16string_view text, size_t index) const;

    std::vector<MathElement> m_open;  // from the formula inwards
    std::function<void(ElementEvent&)> m_takeLook;
    int32_t m_looks = 0;
};

// The text of an m:oMath.
std::u16string ReadMathText(std::string_view xml);

}  // namespace kx
