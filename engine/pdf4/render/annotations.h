// The annotations that the user can step through: notes, highlights, underlines and ink. The core draws them
// with the page; these records have their places and texts.
#pragma once

#include <map>

#include "engine/api/protocol/results.h"
#include "engine/pdf4/render/pdf_file.h"

class Annot;

namespace kx::pdf {

// As the app numbers them.
enum class AnnotationKind : int32_t { ink = 0, textRange = 4, note = 5, markup = 6 };

struct AnnotationRecord {
    AnnotationKind kind = AnnotationKind::note;
    std::vector<Box> rects;  // base units; at least one
    std::string contents;
    uint32_t colour = 0;
    bool isShown = true;
    bool isUnderline = false;
    Annot* source = nullptr;  // the page's
    CanvasPath ink;  // the strokes, when the file has no appearance from which the core could draw them
};

// Pages are read when they are first asked for; nothing of a page needs to be recorded for it.
class PdfAnnotationStore {
public:
    explicit PdfAnnotationStore(const PdfFile& file) : m_file(file) {}

    const std::vector<AnnotationRecord>& pageAnnotations(int32_t page);

    // From the core's page too. False when there is no such annotation.
    bool deleteAnnotation(int32_t page, int32_t index);

    // ---- As the app gets them; none where there is no such annotation
    std::optional<Annotation> annotationItem(int32_t page, int32_t index);
    // These go on to other pages.
    std::optional<Annotation> previousAnnotation(int32_t page, int32_t index);
    std::optional<Annotation> nextAnnotation(int32_t page, int32_t index);

private:
    const PdfFile& m_file;
    std::map<int32_t, std::vector<AnnotationRecord>> m_pages;
};

}  // namespace kx::pdf
