#include "engine/sheet/input/formula_field.h"

#include <algorithm>

#include "engine/common/platform_java.h"
#include "engine/common/text/utf8.h"

namespace kx::sheet {

std::u16string_view xlsFormulaField::selectedText() const {
    return std::u16string_view(m_text).substr(m_selection.start, m_selection.end - m_selection.start);
}

void xlsFormulaField::setText(std::u16string_view text) {
    if (m_shown && text == m_text) return;
    m_text = text;
    std::erase(m_text, u'\0');
    size_t shown = std::min(m_text.size(), kMostShown);
    if (shown < m_text.size() && IsLowSurrogate(m_text[shown])) --shown;
    m_tailLength = m_text.size() - shown;
    m_shown = Utf16ToUtf8(std::u16string_view(m_text).substr(0, shown));
    BOnSetFormulaFieldText(*m_shown);
    setSelection({shown, shown});
}

void xlsFormulaField::setSelection(Span span) {
    const size_t shown = m_text.size() - m_tailLength;
    m_selection = {std::min(span.start, shown), std::min(span.end, shown)};
    BOnSetFormulaFieldSelection(
        {static_cast<int32_t>(m_selection.start), static_cast<int32_t>(m_selection.end)});
}

xlsFormulaField::Span xlsFormulaField::replaceRange(Span span, std::u16string_view text) {
    setText(xlsStringBuffer(m_text).replace(span.start, span.end - span.start, text));
    const size_t end = span.start + text.size();
    setSelection({end, end});
    return {span.start, end};
}

bool xlsFormulaField::pullControl() {
    const bool hasChanged = pullText();
    pullSelection();
    return hasChanged;
}

bool xlsFormulaField::pullText() {
    std::string typed = BOnGetFormulaFieldText();
    if (typed == m_shown.value_or("")) return false;
    xlsStringBuffer text = Utf8ToUtf16(typed);
    replaceText(text, u"\r\n", u"\n");
    std::ranges::replace(text, u'\t', u' ');
    m_text.replace(0, m_text.size() - m_tailLength, text);
    m_shown = std::move(typed);
    m_selection = {text.size(), text.size()};
    return true;
}

void xlsFormulaField::pullSelection() {
    const std::optional<FormulaFieldSelection> selected = BOnGetFormulaFieldSelection();
    if (!selected) return;
    const auto shown = static_cast<int32_t>(m_text.size() - m_tailLength);
    // The end of a backward selection is before its start.
    const auto [start, end] =
        std::minmax({std::clamp(selected->start, 0, shown), std::clamp(selected->end, 0, shown)});
    m_selection = {static_cast<size_t>(start), static_cast<size_t>(end)};
}

}  // namespace kx::sheet
