/*
 * Creates and destroys the view here, where page_strip.h is included, since deleting a PageStrip
 * needs its full definition.
 */
#include "engine/viewer/page_layout_view.h"

#include "engine/viewer/context.h"
#include "engine/viewer/page_strip.h"

namespace kx {

PageLayoutView::PageLayoutView(EngineContext& context)
    : m_context(context), m_strip(std::make_unique<PageStrip>()) {}
PageLayoutView::~PageLayoutView() = default;

}  // namespace kx
