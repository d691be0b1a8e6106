// Reads a formula (m:oMath, ECMA-376 22.1) as text in one line, as people write it where they have no
// formulas: a fraction as "(a+b)/2", a root as "√(x+1)", indices and powers as lowered and raised text.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/xml/element_handler.h"

namespace kx {

struct MathRun {
    std::u16string text;
    uint16_t effects = 0;  // CharEffect: italic, raised or lowered
    // Which properties of a text it has, counted from 1; 0 for a text without any. A sign that is no text of
    // the formula looks like its neighbour.
    int32_t look = kLikeNeighbour;

    static constexpr int32_t kLikeNeighbour = -1;
};

class MathText : public ElementHandler {
public:
    // `takeLook` gets the start of each text's properties, which are of the document's kind.
    explicit MathText(std::function<void(ElementEvent&)> takeLook);

    // After its element has ended.
    const std::vector<MathRun>& runs() const { return m_nodes.front().content; }

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    using Runs = std::vector<MathRun>;
    // An element with a meaning of its own, or one of the parts of such an element, like a numerator.
    struct Node {
        std::string name;
        Runs content;  // of a part
        std::vector<std::pair<std::string, Runs>> parts;
        std::optional<std::u16string> sign;  // of a sum, or above a letter
        std::optional<std::u16string> opening, closing, separator;
        bool isUpright = false;  // a text that is no variable
        int32_t look = 0;        // of a text
    };

    void readProperty(std::string_view name, const ElementEvent& event);
    void appendText(std::u16string_view text);
    static Runs partOf(const Node& node, std::string_view name);
    static Runs compose(const Node& node);

    std::vector<Node> m_nodes;  // from the formula inwards
    std::function<void(ElementEvent&)> m_takeLook;
    int32_t m_looks = 0;
};

// The text of an m:oMath.
std::u16string ReadMathText(std::string_view xml);

}  // namespace kx
