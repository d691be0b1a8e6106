#include "engine/xwp/format/lists.h"

#include <algorithm>
#include <vector>

#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/format/format_targets.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/undo/format_records.h"

namespace kx {

namespace {

constexpr int32_t kPresets = 5;
constexpr int32_t kFirstNumberPreset = 11;
constexpr int kDeepestLevel = 8;
constexpr int32_t kLevelIndent = 400;  // for levels without a definition

using Paragraphs = std::vector<CLine*>;

CLine* ParagraphAfter(CLine& first) { return first.getParaLastLine()->getNextLine(); }

// Removes the labels of the paragraphs, calls `change` for each, and creates new labels. The paragraph after
// them may be changed, too.
template <typename Change>
void Relist(CWpDocument& document, UndoType type, const Paragraphs& paragraphs, Change change) {
    CLine* following = ParagraphAfter(*paragraphs.back());
    recordParagraphs(document, type, *paragraphs.front(), following ? *following : *paragraphs.back());
    CRange changed;
    for (CLine* paragraph : paragraphs) {
        CLine& first = replaceLabel(document, *paragraph, {});
        change(first);
        changed.end = {first.getParaLastLine(), 0};
        if (!changed.start.line) changed.start = {&first, 0};
    }
    const TrackedPlace start(document, changed.start);
    const TrackedPlace end(document, changed.end);
    layOutEdit(document, changed);
    renumberLabels(document, {start, end});
}

int32_t IndentOfLevel(const CNumberingDef* definition, int level) {
    const bool hasLevel = definition && level < std::ssize(definition->levels);
    return hasLevel ? definition->levels[level].leftIndent : kLevelIndent * level;
}

// A list that begins with a paragraph that has left it begins with the next item now.
void PassListStart(const ParagraphHead& leaving, CLine& first) {
    CLine* following = ParagraphAfter(first);
    if (leaving.bulletId == 0 || !following) return;
    ParagraphHead next(*following);
    InheritListStart(leaving, next);
    next.applyTo(*following);
}

void clearParagraphNumbering(CWpDocument& document, CLine& first) {
    ParagraphHead head(first);
    if (head.bulletId == 0) return;
    PassListStart(head, first);
    CParaAttr attr = document.m_ParaAttrPool.get(head.paraAttr);
    attr.leftIndent =
        std::max(WrapSub(attr.leftIndent, IndentOfLevel(getLineNumbering(document, first), head.level)), 0);
    attr.firstIndent = std::max(attr.firstIndent, 0);
    head.paraAttr = document.m_ParaAttrPool.findOrAdd(attr);
    head.bulletId = head.outlineOrder = head.level = 0;
    head.restartsNumbering = false;
    head.applyTo(first);
}

// A list after other text starts with a new number.
void StartOrContinue(CLine& first, bool restart) {
    const CLine* before = first.getPrevLine();
    ParagraphHead head(first);
    head.restartsNumbering = restart || !before || before->m_nBulletId != head.bulletId;
    head.outlineOrder = 1;
    head.applyTo(first);
}

void NumberParagraphs(CWpDocument& document, const Paragraphs& paragraphs, CNumberingDef definition,
                      bool restart) {
    if (document.m_bSlides)  // where a label has only the number of its own level
        for (CNumberingLevel& level : definition.levels) level.includePrevious = false;
    bool isFirst = true;
    Relist(document, UndoType::numbering, paragraphs, [&](CLine& first) {
        const ParagraphHead before(first);
        setParagraphNumbering(document, first, definition, std::min<int>(first.m_nLevel, kDeepestLevel));
        if (first.m_nBulletId != before.bulletId) PassListStart(before, first);
        StartOrContinue(first, std::exchange(isFirst, false) && restart);
    });
}

template <typename Work>
bool ForEachTarget(CWpDocument& document, Work work) {
    if (!IsEditable(document)) return false;
    const UndoGroup step(document);
    bool isChanged = false;
    forEachTargetRange(document, [&](const CRange& range) {
        Paragraphs paragraphs = getSelectedParagraphs(range);
        if (!paragraphs.empty() && work(paragraphs)) isChanged = true;
    });
    return isChanged;
}

bool ChangeLevel(CWpDocument& document, int by) {
    auto canMove = [&](const CLine* item) {
        return item->m_nBulletId != 0 && item->m_nLevel + by >= 0 && item->m_nLevel + by <= kDeepestLevel;
    };
    return ForEachTarget(document, [&](const Paragraphs& paragraphs) {
        if (std::ranges::none_of(paragraphs, canMove)) return false;
        Relist(document, UndoType::listLevel, paragraphs, [&](CLine& first) {
            if (!canMove(&first)) return;
            const CNumberingDef* definition = getLineNumbering(document, first);
            ParagraphHead head(first);
            CParaAttr attr = document.m_ParaAttrPool.get(head.paraAttr);
            const int32_t shift =
                WrapSub(IndentOfLevel(definition, head.level + by), IndentOfLevel(definition, head.level));
            attr.leftIndent = std::max(WrapAdd(attr.leftIndent, shift), 0);
            head.paraAttr = document.m_ParaAttrPool.findOrAdd(attr);
            head.level = static_cast<uint8_t>(head.level + by);
            head.applyTo(first);
            StartOrContinue(first, false);
        });
        return true;
    });
}

bool ApplyPreset(CWpDocument& document, int32_t presetNumber, bool restart) {
    return applyNumbering(document, buildPreset(presetNumber, GetWpDefaults().defaultFontName), restart);
}

}  // namespace

bool applyNumbering(CWpDocument& document, const CNumberingDef& definition, bool restart) {
    return ForEachTarget(document, [&](Paragraphs& paragraphs) {
        const int32_t oldList = paragraphs.back()->m_nBulletId;
        for (CLine* next; oldList != 0 && (next = ParagraphAfter(*paragraphs.back()));) {
            if (next->m_nBulletId != oldList || (next->m_bRestartsNumbering && next->m_nLevel == 0)) break;
            paragraphs.push_back(next);
        }
        NumberParagraphs(document, paragraphs, definition, restart);
        return true;
    });
}

bool applyNumberingAlone(CWpDocument& document, const CNumberingDef& definition) {
    return ForEachTarget(document, [&](const Paragraphs& paragraphs) {
        NumberParagraphs(document, paragraphs, definition, false);
        return true;
    });
}

bool removeNumbering(CWpDocument& document) {
    return ForEachTarget(document, [&](const Paragraphs& paragraphs) {
        Relist(document, UndoType::numbering, paragraphs,
               [&](CLine& first) { clearParagraphNumbering(document, first); });
        return true;
    });
}

bool setBullets(CWpDocument& document, int32_t preset) {
    if (preset == kNoList) return removeNumbering(document);
    int32_t& position = GetWpDefaults().lastNumberingPreset;
    if (preset != 0) position = preset >= 1 && preset <= kPresets ? preset - 1 : 0;
    return ApplyPreset(document, position + 1, false);
}

bool setNumbering(CWpDocument& document, int32_t preset, bool restart) {
    if (preset == kNoList) return removeNumbering(document);
    return ApplyPreset(document, kFirstNumberPreset + (preset >= 1 && preset <= kPresets ? preset - 1 : 0),
                       restart);
}

bool increaseListLevel(CWpDocument& document) { return ChangeLevel(document, 1); }
bool decreaseListLevel(CWpDocument& document) { return ChangeLevel(document, -1); }

std::optional<ListInfo> getParagraphBulletInfo(const CWpDocument& document) {
    for (const CLine* first : getSelectedParagraphs(document.m_Caret->getRange())) {
        const CNumberingDef* definition = getLineNumbering(document, *first);
        const CNumberingLevel* level = definition ? definition->getLevel(first->m_nLevel) : nullptr;
        if (!level) continue;
        const int32_t preset = definition->presetNumber;
        return ListInfo{definition, first->m_nLevel, level->format >= NumberFormat::none,
                        preset >= kFirstNumberPreset ? preset - kFirstNumberPreset + 1 : preset};
    }
    return {};
}

}  // namespace kx
