// What of the view must be painted again. Edits add to it (CWpDocument::m_InvalidRect), and the next repaint
// paints no more than that. Nothing is noted while a document has no view, or WpSettings suppresses it.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CPage;
class CWpDocument;

void invalidateView(CWpDocument& document);
// In pixels of the view.
void invalidateRect(CWpDocument& document, const VxRect& rect);
// In twips; without a page the whole view.
void invalidatePageRect(CWpDocument& document, const CPage* page, const VxRect& rect);
// All that a frame reaches; without one the whole view.
void invalidateFrame(CWpDocument& document, const CFrame* frame);

}  // namespace kx
