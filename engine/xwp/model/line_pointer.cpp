/*
 * Links each pointer into a list that its line heads; m_link lets it leave without a search for
 * its predecessor.
 */
#include "engine/xwp/model/line_pointer.h"

#include "engine/xwp/model/line.h"

namespace kx {

void LinePointer::set(CLine* line) {
    if (m_line) {
        *m_link = m_next;
        if (m_next) m_next->m_link = m_link;
    }
    m_line = line;
    if (!line) return;
    m_next = line->m_pPointers;
    m_link = &line->m_pPointers;
    if (m_next) m_next->m_link = &m_next;
    line->m_pPointers = this;
}

}  // namespace kx
