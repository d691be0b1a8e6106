/*
 * Keeps the common modifiers of a PartText in step with the marks that are open while text is
 * written. Beginning a mark adds its modifiers, and ending one rebuilds the set from the marks
 * that remain. Only ids are held here; the marks themselves are looked up in word::FileMarks when
 * they are needed.
 */
#include "engine/office/doc/writer/open_changes.h"

#include <algorithm>

#include "engine/office/doc/look_markup.h"
#include "engine/office/word/file_marks.h"
#include "engine/xwp/model/document.h"

namespace kx::doc {

PropertyBuffer EncodeChange(DocWriterState& state, const word::FileMark& mark) {
    PropertyBuffer modifiers;
    if (mark.change) modifiers.append(state.encodeChange(*mark.change).data());
    const bool isLook = mark.kind == word::FileMark::Kind::look && mark.formatChange;
    if (isLook) modifiers.add(sprmCPropRMark90, state.encodeAuthor(*mark.formatChange).operand());
    return modifiers;
}

const word::FileMark& OpenChanges::markOf(int32_t id) const {
    return *word::FileMarks::of(m_state.document)->find(id);
}

void OpenChanges::begin(int32_t id) {
    m_open.push_back(id);
    m_text.addCommon(EncodeChange(m_state, markOf(id)));
}

void OpenChanges::end(int32_t id) {
    const auto change = std::ranges::find(m_open, id);
    if (change == m_open.end()) return;
    m_open.erase(change);
    // Common modifiers can be cleared only as a whole. With 4, 7 and 9 open, the end of 7 clears
    // them and adds those of 4 and 9 again, in the order in which they began.
    m_text.clearCommon();
    for (const int32_t open : m_open) m_text.addCommon(EncodeChange(m_state, markOf(open)));
}

void OpenChanges::endAll() {
    m_open.clear();
    m_text.clearCommon();
}

PropertyBuffer OpenChanges::lookOf(int32_t attrIndex, uint16_t istd) const {
    PropertyBuffer look;
    look.append(m_state.encodeRunChpx(attrIndex, istd));
    const uint16_t effects = m_state.document.m_CharAttrPool.get(attrIndex).effects;
    for (const int32_t id : m_open)
        if (const word::FileMark& mark = markOf(id);
            mark.kind == word::FileMark::Kind::look && !mark.content.empty())
            look.append(EncodeLookMarkup(mark.content, effects).data());
    return look;
}

}  // namespace kx::doc
