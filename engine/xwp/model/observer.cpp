/*
 * Turns undo grouping on for a scope and then restores the earlier state, so an inner group does
 * not end an outer one.
 */
#include "engine/xwp/model/observer.h"

#include "engine/xwp/model/document.h"

namespace kx {

DocumentObserver::~DocumentObserver() = default;

UndoGroup::UndoGroup(CWpDocument& document)
    : m_observer(document.observer()), m_wasGrouping(m_observer.setGrouping(true)) {}

UndoGroup::~UndoGroup() {
    m_observer.setGrouping(m_wasGrouping);
    // A higher count than at construction means that an exception is ending this scope.
    if (std::uncaught_exceptions() > m_exceptions) m_observer.onUnrecordedEdit();
}

}  // namespace kx
