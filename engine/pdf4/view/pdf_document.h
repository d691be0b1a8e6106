// An open PDF with its view: all that the engine loop works with. It sends nothing itself; what the app is to
// hear of comes back as a result.
#pragma once

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/pdf4/render/annotations.h"
#include "engine/pdf4/render/outline.h"
#include "engine/pdf4/view/pen_stroke.h"
#include "engine/pdf4/view/search_steps.h"
#include "engine/pdf4/view/selection.h"
#include "engine/pdf4/view/touch.h"

namespace kx::pdf {

// What a tap or an outline item has led to, beyond moving the view.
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
    // While there is one, touches draw in place of scrolling.
    std::optional<PenStroke>& penStroke() { return m_penStroke; }

    // ---- Pictures. Each lasts until the next one of its kind.
    // The view as far as it is drawn, with ink, marks, the selection and the pen stroke over it
    // (overlay.cpp).
    const EngineBitmap& picture();
    // One page by itself. Null when there is no such page, or memory is short. May yield.
    EngineBitmap* renderPageAtZoom(int32_t page, int32_t dpi);
    EngineBitmap* renderPageFitted(int32_t page, PixelSize room);
    EngineBitmap* renderPageToSize(int32_t page, PixelSize size);

    // ---- What the user asks for
    // Marks the link at this point; false when there is none.
    bool press(VxPoint point);
    // Follows the marked link, if the point is still on it.
    Reaction release(VxPoint point);
    void cancelPress() { m_pressedLink.reset(); }
    // Clears a selection, or names an annotation with its two neighbours.
    Reaction tap(VxPoint point);
    Reaction goToOutlineItem(int32_t handle);
    // The rectangle is in base units; where it is empty, the annotation's own counts. False when there is no
    // such annotation.
    bool goToAnnotation(int32_t page, int32_t index, const Box& rect);
    void showAnnotations(bool show);
    // From the open document; its file stays as it is. False when there is no such annotation.
    bool deleteAnnotation(int32_t page, int32_t index);
    // Those that the pen has drawn a loop around.
    std::vector<Annotation> annotationsInStroke();
    // Where rectangles of a page are on the screen. Those that mark text follow it when it is reflowed.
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

    // Those further down point into the ones above them, and go first.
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
