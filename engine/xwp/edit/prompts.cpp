#include "engine/xwp/edit/prompts.h"

#include <algorithm>

#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/style_list.h"

namespace kx {

namespace {

const CStyle* FindPromptStyle(const CWpDocument& document, const CCharAttr& look) {
    const CStyle* style = look.styleId != 0 ? document.m_StyleList->findById(look.styleId) : nullptr;
    return style && style->name.view() == u"Placeholder Text" ? style : nullptr;
}

// The text of the prompt that this mark begins; empty for all other cells.
std::u16string_view PromptBehind(const DocumentFilter& file, const CTextChar& mark) {
    const bool isStart =
        mark.code < 0 && mark.getKind() == CharKind::bookmark && (mark.getSubKind() & kBookmarkStart);
    return isStart ? file.promptOf(mark.code) : std::u16string_view();
}

// Each key asks this, also in a very long paragraph.
bool HasPrompt(const DocumentFilter& file, const CLine& first) {
    const auto isPrompt = [&](const CTextChar& cell) { return !PromptBehind(file, cell).empty(); };
    for (const CLine* line = &first; line; line = line->m_bParaEnd ? nullptr : line->getNextLine())
        if (std::ranges::any_of(line->m_Chars, isPrompt)) return true;
    return false;
}

// From one cell of a paragraph to before another.
struct Span {
    int64_t from = 0;
    int64_t to = 0;
};

bool ReplacesPrompt(const CWpDocument& document, const CTextCharArray& cells, Span prompt, Span typedOver) {
    if (typedOver.from > prompt.from && typedOver.to < prompt.to) return true;
    if (typedOver.from != typedOver.to) return typedOver.from >= prompt.from && typedOver.to <= prompt.to;
    const auto isMark = [&](int64_t index) {
        const CTextChar* cell = cells.getAt(static_cast<int32_t>(index));
        return cell && isInvisible(document, *cell);
    };
    Span reach = typedOver;
    while (isMark(reach.from - 1)) --reach.from;
    while (isMark(reach.to)) ++reach.to;
    const CTextChar& first = *cells.getAt(static_cast<int32_t>(prompt.from));
    return reach.from <= prompt.to && reach.to >= prompt.from && FindPromptStyle(document, first.getAttr());
}

}  // namespace

CRange findPromptAt(const CRange& typedOver) {
    const CWpDocument* document = typedOver.start.getDocument();
    const DocumentFilter* file = document ? document->m_pDocFilter.get() : nullptr;
    CLine* first = file ? typedOver.start.line->getParaFirstLine() : nullptr;
    if (!first || typedOver.end.line->getParaFirstLine() != first || !HasPrompt(*file, *first))
        return CRange(typedOver.end);
    const CLine& last = *first->getParaLastLine();
    const CLocation start(first, 0);
    const CTextCharArray cells =
        copyCells({start, {typedOver.end.line->getParaLastLine(), last.getCharCount()}}).cells;
    const Span typed{CRange(start, typedOver.start).countCells(), CRange(start, typedOver.end).countCells()};
    for (int32_t i = 0; i < cells.getCount(); ++i) {
        const CTextChar& mark = *cells.getAt(i);
        const std::u16string_view text = PromptBehind(*file, mark);
        const auto from = cells.begin() + i + 1;
        if (text.empty() || cells.end() - from <= std::ssize(text) ||
            (from + std::ssize(text))->code != mark.code)
            continue;
        const bool isUntouched =
            std::ranges::equal(text, std::ranges::subrange(from, from + std::ssize(text)), {}, {},
                               [](const CTextChar& cell) { return static_cast<char16_t>(cell.code); });
        const Span prompt{i + 1, i + 1 + std::ssize(text)};
        if (!isUntouched || !ReplacesPrompt(*document, cells, prompt, typed)) continue;
        CRange found(start);
        for (int64_t step = 0; step < prompt.to; ++step) {
            if (step < prompt.from) found.start.moveForward();
            found.end.moveForward();
        }
        return found;
    }
    return CRange(typedOver.end);
}

CRange withWholePrompt(const CRange& deleted) {
    const CRange prompt = findPromptAt(deleted);
    const CTextChar* first = prompt.start.getCharAround(Side::after);
    const bool isPrompt = prompt.getState() == CRange::State::filled && first &&
                          FindPromptStyle(*prompt.start.getDocument(), first->getAttr());
    return isPrompt ? prompt : deleted;
}

void dropPromptLook(const CWpDocument& document, CCharAttr& look) {
    const CStyle* style = FindPromptStyle(document, look);
    if (!style) return;
    look.styleId = 0;
    if (look.textColor == style->charFormat.attr.textColor) look.textColor = 0;
}

}  // namespace kx
