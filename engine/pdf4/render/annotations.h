// The annotations that the user can step through: the visible notes, highlights, underlines and ink. The core
// draws them with the page; these records store their positions and texts.
#pragma once

#include <map>

#include "engine/api/protocol/results.h"
#include "engine/pdf4/render/pdf_file.h"

class Annot;

namespace kx::pdf {

// The values are those of the app.
enum class AnnotationKind : int32_t { ink = 0, textRange = 4, note = 5, markup = 6 };

struct AnnotationRecord {
    AnnotationKind kind = AnnotationKind::note;
    std::vector<Box> rects;  // base units; at least one
    std::string contents;
    uint32_t colour = 0;
    bool isUnderline = false;
    Annot* source = nullptr;  // the page's
};

// The annotations of a page are read on first access; the page need not have been recorded.
class PdfAnnotationStore {
public:
    explicit PdfAnnotationStore(const PdfFile& file) : m_file(file) {}

    const std::vector<AnnotationRecord>& pageAnnotations(int32_t page);

    // Also removes it from the core's page. Returns false if there is no such annotation.
    bool deleteAnnotation(int32_t page, int32_t index);

    // ---- In the form for the app; empty if there is no such annotation
    std::optional<Annotation> annotationItem(int32_t page, int32_t index);
    // These also search the other pages.
    std::optional<Annotation> previousAnnotation(int32_t page, int32_t index);
    std::optional<Annotation> nextAnnotation(int32_t page, int32_t index);

private:
    const PdfFile& m_file;
    std::map<int32_t, std::vector<AnnotationRecord>> m_pages;
};

}  // namespace kx::pdf
