/*
 * Keeps the engine's text and selection in step with the app's field. setText() and setSelection()
 * send changes out, while pullControl() stores the user's through takeText() and takeSelection()
 * without sending them back. Both directions use m_shown, the UTF-8 text last exchanged, to tell
 * whether there is anything to do.
 */
#include "engine/sheet/input/formula_field.h"

#include <algorithm>

#include "engine/common/text/utf8.h"

namespace kx::sheet {

std::u16string_view xlsFormulaField::selectedText() const {
    return std::u16string_view(m_text).substr(m_selection.start, m_selection.end - m_selection.start);
}

void xlsFormulaField::setText(std::u16string_view text) {
    // Until m_shown has a value, even an empty text is sent.
    if (m_shown && text == m_text) return;
    m_text = text;
    std::erase(m_text, u'\0');
    m_shown = Utf16ToUtf8(m_text);
    BOnSetFormulaFieldText(*m_shown);
    setSelection({m_text.size(), m_text.size()});
}

void xlsFormulaField::setSelection(Span span) {
    m_selection = {std::min(span.start, m_text.size()), std::min(span.end, m_text.size())};
    BOnSetFormulaFieldSelection(
        {static_cast<int32_t>(m_selection.start), static_cast<int32_t>(m_selection.end)});
}

xlsFormulaField::Span xlsFormulaField::replaceRange(Span span, std::u16string_view text) {
    setText(xlsStringBuffer(m_text).replace(span.start, span.end - span.start, text));
    // Replacing 4 to 4 in `=A1+` with `B2` returns 4 to 6.
    const size_t end = span.start + text.size();
    setSelection({end, end});
    return {span.start, end};
}

bool xlsFormulaField::pullControl() {
    std::string typed = BOnGetFormulaFieldText();
    const std::optional<FormulaFieldSelection> selected = BOnGetFormulaFieldSelection();
    // An app without an input field has neither, and must not clear the cell.
    if (typed.empty() && !selected) return false;
    const bool hasChanged = takeText(std::move(typed));
    if (selected) takeSelection(*selected);
    return hasChanged;
}

bool xlsFormulaField::takeText(std::string typed) {
    // Compares with m_shown and not m_text, in which line breaks and tabs are converted and which
    // could therefore differ without any typing.
    if (typed == m_shown.value_or("")) return false;
    m_text = Utf8ToUtf16(typed);
    replaceText(m_text, u"\r\n", u"\n");
    std::ranges::replace(m_text, u'\t', u' ');
    m_shown = std::move(typed);
    // Stands only if the app reports no selection; otherwise takeSelection() replaces it.
    m_selection = {m_text.size(), m_text.size()};
    return true;
}

void xlsFormulaField::takeSelection(FormulaFieldSelection selected) {
    const auto size = static_cast<int32_t>(m_text.size());
    // The end of a backward selection is before its start.
    const auto [start, end] =
        std::minmax({std::clamp(selected.start, 0, size), std::clamp(selected.end, 0, size)});
    m_selection = {static_cast<size_t>(start), static_cast<size_t>(end)};
}

}  // namespace kx::sheet
