// The stroke that a pen draws over the current page. It stays on the page when the view moves, and is no part
// of the document.
#pragma once

#include "engine/pdf4/view/pdf_view.h"

namespace kx::pdf {

struct Pen {
    uint32_t colour = 0xFF0000FF;
    double width = 12.5;  // base units
};

class PenStroke {
public:
    PenStroke(const PdfView& view, Pen pen) : m_view(view), m_pen(pen) {}

    // A point of the screen. The next point after the last one begins a new stroke.
    void addPoint(VxPoint point, bool isLast);
    void release() { m_points.clear(); }

    int32_t page() const { return m_page; }
    // On the page, in the view's TextSpace. A finished stroke that would be too small to see is replaced by a
    // small star.
    const std::vector<VxPoint>& points() const { return m_points; }
    // Whether the closed stroke encloses this point of the page.
    bool encloses(VxPoint point) const;
    void draw(Canvas& canvas) const;

private:
    void finish();

    const PdfView& m_view;
    Pen m_pen;
    int32_t m_page = 1;
    TextSpace m_space = TextSpace::page;
    std::vector<VxPoint> m_points;
    bool m_isFinished = false;
};

}  // namespace kx::pdf
