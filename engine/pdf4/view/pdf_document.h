// An open PDF with its view, used by the engine loop. It sends no events itself; the results for the app are
// returned.
#pragma once

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/pdf4/render/annotations.h"
#include "engine/pdf4/render/outline.h"
#include "engine/pdf4/view/pen_stroke.h"
#include "engine/pdf4/view/search_steps.h"
#include "engine/pdf4/view/selection.h"
#include "engine/pdf4/view/touch.h"

namespace kx::pdf {

// The result of a tap or an outline item for the app; empty if only the view has moved.
using Reaction = std::variant<std::monostate, HyperlinkResult, AnnotationsResult>;

class PdfDocument {
public:
    PdfDocument(std::unique_ptr<PdfFile> file, PixelSize screen, int32_t screenDpi);

    const PdfFile& file() const { return *m_file; }
    PdfPageRenderer& renderer() { return m_renderer; }
    PdfAnnotationStore& annotations() { return m_annotations; }
    PdfOutline& outline() { return m_outline; }
    PdfView& view() { return m_view; }
    PdfSelection& selection() { return m_selection; }
    PdfSearch& search() { return m_search; }
    TouchTracker& touch() { return m_touch; }
    // While there is a stroke, touches draw instead of scrolling.
    std::optional<PenStroke>& penStroke() { return m_penStroke; }

    // ---- Bitmaps. Each is valid until the next call of the same kind.
    // The current bitmap of the view, with ink, marks, the selection and the pen stroke over it
    // (overlay.cpp).
    const EngineBitmap& picture();
    // Render a single page. They return null if there is no such page, or memory is short. May yield.
    EngineBitmap* renderPageAtZoom(int32_t page, int32_t dpi);
    EngineBitmap* renderPageFitted(int32_t page, PixelSize room);
    EngineBitmap* renderPageToSize(int32_t page, PixelSize size);

    // ---- User actions
    // Highlights the link at this point; returns false if there is none.
    bool press(VxPoint point);
    // Follows the highlighted link if the point is still on it.
    Reaction release(VxPoint point);
    void cancelPress() { m_pressedLink.reset(); }
    // Clears the selection, or returns the annotation at this point with its two neighbours.
    Reaction tap(VxPoint point);
    Reaction goToOutlineItem(int32_t handle);
    // The rectangle is in base units; if it is empty, that of the annotation is used. Returns false if there
    // is no such annotation.
    bool goToAnnotation(int32_t page, int32_t index, const Box& rect);
    void showAnnotations(bool show);
    // Removes the annotation from the open document, but not from its file. Returns false if there is no such
    // annotation.
    bool deleteAnnotation(int32_t page, int32_t index);
    // The annotations that the pen stroke encloses.
    std::vector<Annotation> annotationsInStroke();
    // Converts rectangles of a page to screen coordinates. Text marks follow their text when it is reflowed.
    std::vector<Box> annotationRectsOnScreen(int32_t page, std::span<const Box> rects, AnnotationKind kind);

private:
    struct LinkOnPage {
        int32_t page = 0;
        PdfLinkEntry link;
    };

    std::optional<LinkOnPage> linkAt(VxPoint point);
    std::vector<Box> linkRectsOnScreen(const LinkOnPage& link);
    std::optional<Annotation> annotationAt(VxPoint point);
    void follow(const LinkAction& action);
    void forgetText();
    void redrawOverlay(Canvas& canvas);
    void drawAnnotation(Canvas& canvas, int32_t page, const AnnotationRecord& record);
    bool hasOverlay();

    // The order matters: later members refer to earlier ones, and are destroyed first.
    std::unique_ptr<PdfFile> m_file;
    PdfPageRenderer m_renderer;
    PdfAnnotationStore m_annotations;
    PdfOutline m_outline;
    PdfView m_view;
    PdfSelection m_selection;
    PdfSearch m_search;
    TouchTracker m_touch;
    std::optional<LinkOnPage> m_pressedLink;
    std::optional<PenStroke> m_penStroke;
    EngineBitmap m_picture;
    EngineBitmap m_pagePicture;
};

}  // namespace kx::pdf
