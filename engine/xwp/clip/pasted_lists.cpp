#include "engine/xwp/clip/pasted_lists.h"

#include <algorithm>
#include <map>
#include <set>
#include <vector>

#include "engine/xwp/clip/paste_plan.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/slide_lists.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/numbering.h"

namespace kx {

namespace {

int32_t WithIndentsOf(CWpDocument& document, const ParagraphHead& own, const ParagraphHead& other) {
    CParaAttr attr = document.m_ParaAttrPool.get(own.paraAttr);
    const CParaAttr& model = document.m_ParaAttrPool.get(other.paraAttr);
    attr.leftIndent = model.leftIndent;
    attr.rightIndent = model.rightIndent;
    attr.firstIndent = model.firstIndent;
    return document.m_ParaAttrPool.findOrAdd(attr);
}

bool HasBullet(const CWpDocument& document, int32_t listId, int32_t itemLevel) {
    const CNumberingDef* list = document.m_Numbering->getAt(listId - 1);
    const CNumberingLevel* level = list ? list->getLevel(itemLevel) : nullptr;
    return level && level->format >= NumberFormat::none;
}

// Whether the text has only lines that look alike, as those of a list without numbers do: no headings, empty
// lines, lists or tables.
bool HasOnlyLikeLines(const CWpDocument& document, const CClipContent::Imported& pasted) {
    const CTextCharArray& cells = pasted.text.cells;
    const auto isLike = [&](const ParagraphHead& head, const CTextChar& text) {
        const auto sizeOf = [&](const CTextChar& cell) { return document.getCharAttr(cell).size; };
        return IsPlainTextCharacter(text) && !IsLineBreakChar(text) && head.bulletId == 0 &&
               head.styleId == pasted.firstHead.styleId && head.paraAttr == pasted.firstHead.paraAttr &&
               sizeOf(text) == sizeOf(*cells.getAt(0));
    };
    const ParagraphHead* head = &pasted.firstHead;
    size_t next = 0;
    bool startsLine = true;
    for (const CTextChar& cell : cells) {
        if (startsLine && !isLike(*head, cell)) return false;
        startsLine = IsLineBreakChar(cell);
        if (startsLine && next < pasted.text.heads.size()) head = &pasted.text.heads[next++];
    }
    return true;
}

class PastedLists {
public:
    PastedLists(CWpDocument& document, const PastePlan& plan, CClipContent::Imported& pasted)
        : m_document(document),
          m_plan(plan),
          m_pasted(pasted),
          m_paragraphs(getParagraphs(pasted)),
          m_fillsItem(isBlankItem(plan.paragraph)),
          m_item(findItemAtPlace()) {}

    void settle() {
        if (m_item) findTouching();
        const int32_t shift = findShift();
        std::vector<int32_t> otherLabels;
        for (size_t i = 0; i < m_paragraphs.size(); ++i) {
            const auto [head, start] = m_paragraphs[i];
            if (head->bulletId == 0) continue;
            if (!touches(i) || !m_joining.contains(head->bulletId))
                separate(*head);
            else if (isLikeItem(*head) && join(*head, shift))
                otherLabels.push_back(start);
        }
        for (; !otherLabels.empty(); otherLabels.pop_back())
            DropLabel(m_pasted.text.cells, otherLabels.back());
    }

private:
    // Below a list, a paragraph without a number may go on with that.
    const CLine* findItemAtPlace() const {
        if (m_plan.paragraph.m_nBulletId != 0) return &m_plan.paragraph;
        const CLine* above = m_plan.beginsParagraph ? m_plan.paragraph.getPrevLine() : nullptr;
        return above && above->m_nBulletId != 0 && above->m_nBulletId == m_pasted.firstHead.bulletId
                   ? above
                   : nullptr;
    }

    bool isItem(size_t index) const { return m_paragraphs[index].head->bulletId != 0; }
    bool touches(size_t index) const { return index < m_above || index >= m_below; }

    // A list joins as a whole or not at all: the numbers of headings go on behind the text between them.
    void findTouching() {
        m_below = m_paragraphs.size();
        size_t last = m_below;  // what is behind the last paragraph mark may be nothing
        if (last > 1 && m_paragraphs.back().start == m_pasted.text.cells.getCount()) --last;
        size_t items = 0;
        while (items < last && isItem(items)) ++items;
        const CLine* above = m_plan.paragraph.getPrevLine();
        if (!m_plan.beginsParagraph || m_fillsItem || items == last ||
            (above && above->m_nBulletId == m_item->m_nBulletId))
            m_above = items;
        if (m_plan.joinsRest && !m_fillsItem)
            for (m_below = last; m_below > m_above && isItem(m_below - 1);) --m_below;

        for (size_t i = 0; i < m_paragraphs.size(); ++i)
            if (!m_plan.isWhereItWas && touches(i) && isLikeItem(*m_paragraphs[i].head))
                m_joining.insert(m_paragraphs[i].head->bulletId);
        for (size_t i = m_above; i < m_below; ++i) m_joining.erase(m_paragraphs[i].head->bulletId);
        if (m_plan.isOwnText) m_joining.insert(m_item->m_nBulletId);
    }

    // Bullets do not become numbers, nor numbers bullets.
    bool isLikeItem(const ParagraphHead& head) const {
        return head.bulletId != 0 && HasBullet(m_document, head.bulletId, head.level) ==
                                         HasBullet(m_document, m_item->m_nBulletId, m_item->m_nLevel);
    }

    // How much deeper the items come than they were: among sub-items they are some, and take none of them
    // from the item above.
    int32_t findShift() const {
        if (m_item != &m_plan.paragraph || m_plan.isWhereItWas || m_document.m_bSlides) return 0;
        int32_t highest = m_item->m_nLevel;
        for (size_t i = 0; i < m_paragraphs.size(); ++i)
            if (const ParagraphHead& head = *m_paragraphs[i].head;
                touches(i) && m_joining.contains(head.bulletId) && isLikeItem(head))
                highest = std::min<int32_t>(highest, head.level);
        return m_item->m_nLevel - highest;
    }

    // Whether it has the label of another list or level.
    bool join(ParagraphHead& head, int32_t shift) const {
        constexpr int32_t kDeepest = 8;
        // The first one takes the start from the item that it comes before (InheritListStart).
        if (!m_plan.isWhereItWas || &head == &m_pasted.firstHead) head.restartsNumbering = false;
        head.level = static_cast<uint8_t>(std::min(head.level + shift, kDeepest));
        if (head.bulletId == m_item->m_nBulletId) {
            if (shift > 0 && head.level == m_item->m_nLevel)
                head.paraAttr = WithIndentsOf(m_document, head, ParagraphHead(*m_item));
            return shift > 0;
        }
        // Each level of a slide's text has a bullet of its own.
        if (m_document.m_bSlides && head.level != m_item->m_nLevel &&
            HasBullet(m_document, head.bulletId, head.level))
            return false;
        head.bulletId = m_item->m_nBulletId;
        if (head.level == m_item->m_nLevel)
            head.paraAttr = WithIndentsOf(m_document, head, ParagraphHead(*m_item));
        return true;
    }

    // Bullets are not counted. What goes on with a list of this text does so wherever it comes.
    void separate(ParagraphHead& head) {
        if (HasBullet(m_document, head.bulletId, 0)) return;
        const bool isNew = !m_plan.isOwnText || (head.restartsNumbering && head.level == 0);
        if (isNew && !m_ownLists.contains(head.bulletId))
            m_ownLists[head.bulletId] = getUnusedList(m_document, m_plan.paragraph, head.bulletId);
        if (const auto own = m_ownLists.find(head.bulletId); own != m_ownLists.end())
            head.bulletId = own->second;
    }

    CWpDocument& m_document;
    const PastePlan& m_plan;
    CClipContent::Imported& m_pasted;
    const std::vector<PastedParagraph> m_paragraphs;
    const bool m_fillsItem;
    const CLine* const m_item;  // of the list at the caret; null outside of lists
    // The paragraphs before the first index, and those from the second on, follow its items without other
    // text between.
    size_t m_above = 0, m_below = 0;
    std::set<int32_t> m_joining;
    std::map<int32_t, int32_t> m_ownLists;
};

}  // namespace

std::vector<PastedParagraph> getParagraphs(CClipContent::Imported& pasted) {
    std::vector<PastedParagraph> paragraphs{{&pasted.firstHead, 0}};
    const CTextCharArray& cells = pasted.text.cells;
    auto next = pasted.text.heads.begin();
    for (int32_t i = 0; i < cells.getCount() && next != pasted.text.heads.end(); ++i)
        if (IsLineBreakChar(*cells.getAt(i))) paragraphs.push_back({&*next++, i + 1});
    return paragraphs;
}

void DropLabel(CTextCharArray& cells, int32_t index) {
    while (const CTextChar* cell = cells.getAt(index)) {
        if (IsListLabelChar(*cell)) {
            cells.removeAt(index);
        } else if (IsPlainTextCharacter(*cell)) {
            return;
        } else {
            ++index;
        }
    }
}

void settleLists(CWpDocument& document, const PastePlan& plan, CClipContent::Imported& pasted) {
    const ParagraphHead around(plan.paragraph);
    // Plain lines that come into an empty item are items as well, but an article stays as it is.
    if (around.bulletId != 0 && isBlankItem(plan.paragraph) && pasted.firstHead.styleId == around.styleId &&
        HasOnlyLikeLines(document, pasted)) {
        for (const auto& [head, start] : getParagraphs(pasted))
            if (start < pasted.text.cells.getCount()) *head = around.continued(document);
        return;
    }
    PastedLists(document, plan, pasted).settle();
}

}  // namespace kx
