// The dirty rectangle of the view (CWpDocument::m_InvalidRect): edits extend it, and the next repaint draws
// only this. Nothing is recorded while a document has no view, or WpSettings suppresses it.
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
// The bounds of a frame with its effects; without a frame the whole view.
void invalidateFrame(CWpDocument& document, const CFrame* frame);

}  // namespace kx
