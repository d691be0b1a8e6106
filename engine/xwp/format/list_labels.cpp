#include "engine/xwp/format/list_labels.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <utility>

#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/format/slide_lists.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/undo/format_records.h"

namespace kx {

// ---- Where labels are

std::vector<CLine*> getParagraphs(const CRange& range) {
    std::vector<CLine*> paragraphs;
    if (!range.start.line || !range.end.line) return paragraphs;
    const CLine* last = range.end.line->getParaFirstLine();
    for (CLine* line = range.start.line->getParaFirstLine(); line; line = getParagraphAfter(*line)) {
        paragraphs.push_back(line);
        if (line == last) return paragraphs;
    }
    return {};
}

// A cell that a page break cuts is where its first piece is.
static const CTableCell* CellBefore(const CTableCell& cell) {
    const CTableCell* before = &cell;
    while (const CTableCell* piece = before->getPrevPiece()) before = piece;
    do {
        const CTableRow* row = before->getRow();
        before = before->getPrevInList();
        while (!before && row && (row = GetPrevRowAcrossParts(*row))) before = row->getLast();
    } while (before && before->hasPrevPiece());
    return before;
}

CLine* getParagraphBefore(const CLine& first) {
    CLine* line = beginsEndnotes(first) ? nullptr : first.getPrevLine();
    const CTableCell* cell = line ? nullptr : first.getFrame()->m_pCell;
    while (!line && cell && (cell = CellBefore(*cell))) line = getCellLastLine(*cell);
    return line ? line->getParaFirstLine() : nullptr;
}

CLine* getParagraphAfter(CLine& first) { return first.getParaLastLine()->getNextLine(); }

const CNumberingDef* getLineNumbering(const CWpDocument& document, const CLine& line) {
    return document.m_Numbering ? document.m_Numbering->getAt(line.m_nBulletId - 1) : nullptr;
}

CRange getLabelRange(CLine& firstLine) {
    const auto text = std::ranges::find_if(firstLine.m_Chars, IsPlainTextCharacter);
    if (text == firstLine.m_Chars.end() || !IsListLabelChar(*text)) return CRange(CLocation(&firstLine, 0));
    CRange label(CLocation(&firstLine, static_cast<int32_t>(text - firstLine.m_Chars.begin())));
    for (const CTextChar* cell; (cell = label.end.getCharAround(Side::after)) && IsListLabelChar(*cell);) {
        if (label.end.moveForward() == Moved::no) break;
    }
    return label;
}

// Whether a place of a paragraph comes before another one near its start.
static bool ComesBefore(const CLocation& place, const CLocation& limit) {
    if (place.line == limit.line) return place.index < limit.index;
    for (const CLine* line = limit.line; line && !line->m_bParaStart;) {
        line = line->getPrevLine();
        if (line == place.line) return true;
    }
    return false;
}

bool skipBulletForward(CLocation& place) {
    if (!place.isValid()) return false;
    const CLocation end = getLabelRange(*place.line->getParaFirstLine()).end;
    if (!ComesBefore(place, end)) return false;
    place = end;
    return true;
}

bool isAtTextStart(const CLocation& place) {
    if (!place.isValid()) return false;
    const CLocation end = getLabelRange(*place.line->getParaFirstLine()).end;
    return place.isSamePosition(end) || ComesBefore(place, end);
}

CLine& replaceLabel(CWpDocument& document, CLine& firstLine, const CTextCharArray& label, int32_t index) {
    const CRange old = getLabelRange(firstLine);
    if (copyCells(old).cells == label) return firstLine;
    CLocation place(&firstLine, std::min(index, firstLine.getCharCount()));
    if (old.getState() == CRange::State::filled) {
        TextFragment gone;
        place = cutFragment(document, old, gone);
    }
    return *insertFragment(document, place, TextFragment(label)).start.line->getParaFirstLine();
}

void InheritListStart(const ParagraphHead& leaving, ParagraphHead& next) {
    const bool isSameList = leaving.bulletId == next.bulletId && leaving.level == next.level;
    if (!isSameList || next.restartsNumbering) return;
    next.restartsNumbering = leaving.restartsNumbering;
    next.outlineOrder = leaving.outlineOrder;
}

// ---- Numbers

namespace {

bool StartsList(const CLine& item) { return item.m_bRestartsNumbering && item.m_nLevel == 0; }

// The counters of one list while its items are processed in order.
class ListCounter {
public:
    // Counts the items before this one, from the last one on that all later numbers follow from.
    ListCounter(CLine& item, const ListProgress* progress) : m_earliest(&item) {
        const CLine* counted =
            progress && progress->item.line ? progress->item.line->getParaFirstLine() : nullptr;
        std::vector<const CLine*> before;
        while (const CLine* earlier = findEarlier()) {
            if (earlier == counted) {
                m_numbers = progress->numbers;
                break;
            }
            before.push_back(earlier);
            if (earlier->m_nLevel == 0 && earlier->m_nOutlineOrder > 0) break;
        }
        for (; !before.empty(); before.pop_back()) count(*before.back(), before.back()->m_nOutlineOrder > 0);
    }

    int32_t count(const CLine& item, bool keepsNumber) {
        int32_t& number = m_numbers[item.m_nLevel];
        number = keepsNumber ? std::max(item.m_nOutlineOrder, 1) : WrapAdd(number, 1);
        std::fill(m_numbers.begin() + item.m_nLevel + 1, m_numbers.end(), 0);
        for (size_t level = 0; level < item.m_nLevel; ++level)
            m_numbers[level] = std::max(m_numbers[level], 1);
        return number;
    }

    bool hasBegun() const { return m_numbers[0] != 0; }
    const std::array<int32_t, ListProgress::kLevels>& numbers() const { return m_numbers; }

    // The label of the item counted last. It has the attributes of the old label, else of the last one on its
    // level.
    CTextCharArray makeLabel(CWpDocument& document, const CNumberingDef& definition, CLine& item) {
        const CRange own = getLabelRange(item);
        if (own.getState() == CRange::State::filled) m_models[item.m_nLevel] = copyCells(own).cells;
        CTextCharArray& model = modelOf(item.m_nLevel);
        const CNumberingLevel* level = definition.getLevel(item.m_nLevel);
        if (!level || (!model.isEmpty() && level->format >= NumberFormat::none)) return model;

        const bool hasLevel = item.m_nLevel < definition.levels.size();
        const RefString text = hasLevel ? definition.buildLabel(item.m_nLevel, m_numbers)
                                        : level->formatLabel(m_numbers[item.m_nLevel]);
        if (text.isEmpty() && model.isEmpty()) return model;
        const int32_t look = model.isEmpty() ? lookOf(document, definition, item) : model.getAt(0)->attrIndex;
        CTextCharArray label(text.units(), text.length(), look);
        const bool hasSeparator = !model.isEmpty() && model.getLast()->isWordBreak(Separators::whitespace);
        const char16_t usual = model.isEmpty() ? separatorOf(document, *level) : 0;
        if (hasSeparator)
            label.add(*model.getLast());
        else if (usual != 0)
            label.add({look, usual});
        return model = label;
    }

private:
    // The item before the earliest one that was looked at. Its label is the model for its level, unless a
    // later item has that. Null when the list begins there. For an item without a number, other paragraphs
    // end the list.
    const CLine* findEarlier() {
        for (CLine* line = m_earliest; line && !StartsList(*m_earliest);) {
            line = getParagraphBefore(*line);
            if (line && line->m_nBulletId == m_earliest->m_nBulletId) {
                std::optional<CTextCharArray>& model = m_models[line->m_nLevel];
                if (!model) model = copyCells(getLabelRange(*line)).cells;
                return m_earliest = line;
            }
            if (line && line->m_nBulletId == 0 && m_earliest->m_nOutlineOrder == 0) break;
        }
        return m_earliest = nullptr;
    }

    CTextCharArray& modelOf(size_t level) {
        std::optional<CTextCharArray>& model = m_models[level];
        while (!model && findEarlier()) {
        }
        return model ? *model : model.emplace();
    }

    char16_t separatorOf(const CWpDocument& document, const CNumberingLevel& level) {
        if (level.separator) return *level.separator;
        const auto hasTab = [](const std::optional<CTextCharArray>& label) {
            return label && !label->isEmpty() && label->getLast()->code == u'\t';
        };
        while (findEarlier()) {
        }
        return document.m_bSlides || std::ranges::any_of(m_models, hasTab) ? u'\t' : u' ';
    }

    static int32_t lookOf(CWpDocument& document, const CNumberingDef& definition, const CLine& item) {
        const CTextChar* first = item.getFirstTextChar();
        CCharAttr attr = first ? first->getAttr() : document.m_CharAttrPool.m_Default;
        // Files of slides keep no font for numbers, and their signs are neither bold nor italic.
        const bool isSign = definition.getLevel(item.m_nLevel)->format == NumberFormat::bullet;
        definition.applyLabelFonts(document, attr, document.m_bSlides && !isSign);
        if (document.m_bSlides && isSign) attr.effects &= ~(kBold | kItalic);
        attr.kind = CharKind::text;
        attr.subKind = kListLabel;
        attr.rightToLeft = document.m_ParaAttrPool.get(item.m_nParaAttr).rightToLeft;
        return document.m_CharAttrPool.findOrAdd(attr);
    }

    CLine* m_earliest;
    std::array<int32_t, ListProgress::kLevels> m_numbers{};
    std::array<std::optional<CTextCharArray>, ListProgress::kLevels> m_models;
};

struct Relabelling {
    CLine* item;
    int32_t number;
    CTextCharArray label;
};

std::vector<Relabelling> PlanLabels(CWpDocument& document, const CRange& range, ListProgress* progress) {
    std::vector<Relabelling> plan;
    std::map<int32_t, ListCounter> lists;
    auto visit = [&](CLine& item) {
        const CNumberingDef* definition = getLineNumbering(document, item);
        if (!definition) return;
        ListCounter& list = lists.try_emplace(item.m_nBulletId, item, progress).first->second;
        // A list may continue from the text before the table.
        const bool comesFromOutside = item.getFrame()->m_pCell && !list.hasBegun();
        const int32_t number = list.count(item, item.m_bRestartsNumbering || comesFromOutside);
        if (progress) {
            static_cast<CLocation&>(progress->item) = {&item, 0};
            progress->numbers = list.numbers();
        }
        CTextCharArray label = list.makeLabel(document, *definition, item);
        if (number == item.m_nOutlineOrder && label == copyCells(getLabelRange(item)).cells) return;
        plan.push_back({&item, number, std::move(label)});
    };

    const std::vector<CLine*> changed = getParagraphs(range);
    if (changed.empty()) return plan;
    for (CLine* paragraph : changed) visit(*paragraph);
    // Directly following items are always renumbered, because an item before them may have been removed.
    // After other text only the lists found so far are continued.
    bool isAdjacent = true;
    for (CLine* line = getParagraphAfter(*changed.back()); line && !beginsEndnotes(*line);
         line = getParagraphAfter(*line)) {
        isAdjacent = isAdjacent && line->m_nBulletId != 0;
        if (!isAdjacent && lists.empty()) break;
        const bool continues = !StartsList(*line) && line->m_nOutlineOrder != 0;
        if (isAdjacent || (continues && lists.contains(line->m_nBulletId))) {
            visit(*line);
        } else {
            lists.erase(line->m_nBulletId);
        }
    }
    return plan;
}

}  // namespace

void renumberLabels(CWpDocument& document, const CRange& range, ListProgress* progress) {
    if (document.m_bSlides) joinSlideLists(document, range);
    const std::vector<Relabelling> plan = PlanLabels(document, range, progress);
    if (plan.empty()) return;
    recordParagraphs(document, UndoType::numbering, *plan.front().item, *plan.back().item);
    CRange changed;
    for (const auto& [item, number, label] : plan) {
        CLine& first = replaceLabel(document, *item, label);
        ParagraphHead head(first);
        head.outlineOrder = number;
        changed.end = {&head.applyTo(first), 0};
        if (!changed.start.line) changed.start = {&first, 0};
    }
    layOutEdit(document, changed);
}

}  // namespace kx
