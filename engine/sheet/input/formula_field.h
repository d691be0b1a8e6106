// The app's input field, in which the user types into a cell. What is set here goes to the app at once; what
// the user does there is known only after `pull`. Of a long text the field shows the beginning, and the rest
// stays behind whatever the user makes of that. Positions count UTF-16 units.
#pragma once

#include <optional>
#include <string>

#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

class xlsFormulaField {
public:
    static constexpr size_t kMostShown = 1024;

    struct Span {
        size_t start = 0;
        size_t end = 0;
        friend bool operator==(const Span&, const Span&) = default;
    };

    const xlsStringBuffer& getText() const { return m_text; }
    Span selection() const { return m_selection; }
    std::u16string_view selectedText() const;

    // With the caret behind it. The app does not get the text that it has again.
    void setText(std::u16string_view text);
    void setSelection(Span span);
    // Answers where the new text is, and puts the caret behind it.
    Span replaceRange(Span span, std::u16string_view text);

    // Reads text and selection. Whether the user has changed the text.
    bool pullControl();

private:
    bool pullText();
    void pullSelection();

    xlsStringBuffer m_text;
    Span m_selection;
    std::optional<std::string> m_shown;  // as the app has it, once that is known
    size_t m_tailLength = 0;             // of what it has not
};

}  // namespace kx::sheet
