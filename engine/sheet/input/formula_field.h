// Mirrors the app's input field for the text of a cell. Changes here are sent to the app immediately; the
// user's changes are known only after pullControl. Positions count UTF-16 units.
#pragma once

#include <optional>
#include <string>

#include "engine/common/platform_java.h"
#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

class xlsFormulaField {
public:
    struct Span {
        size_t start = 0;
        size_t end = 0;
        friend bool operator==(const Span&, const Span&) = default;
    };

    const xlsStringBuffer& getText() const { return m_text; }
    Span selection() const { return m_selection; }
    std::u16string_view selectedText() const;

    // Puts the caret at the end. The text is sent to the app only if it has changed.
    void setText(std::u16string_view text);
    void setSelection(Span span);
    // Returns the span of the new text, and puts the caret at its end.
    Span replaceRange(Span span, std::u16string_view text);

    // Reads text and selection from the app. Returns whether the user has changed the text.
    bool pullControl();

private:
    bool takeText(std::string typed);
    void takeSelection(FormulaFieldSelection selected);

    xlsStringBuffer m_text;
    Span m_selection;
    std::optional<std::string> m_shown;  // the text in the app's field, if known
};

}  // namespace kx::sheet
