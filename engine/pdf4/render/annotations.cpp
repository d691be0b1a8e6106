/*
 * Reads a page's annotations from the core, turns the kinds that the user can step through into
 * records, and keeps these by page in m_pages. pageAnnotations() fills a page's list on first
 * access; lookup, deletion and the searches in both directions go through it. An annotation is
 * addressed by its page, counted from 1, and its index among the records, which may differ from
 * its position in the core's list. A deletion moves the indices behind it down by one, so an index
 * obtained earlier may then mean another annotation.
 */
#include "engine/pdf4/render/annotations.h"

#include <Annot.h>
#include <PDFDoc.h>

namespace kx::pdf {

namespace {

// Returns opaque ARGB. What is neither grey nor RGB is taken as CMYK, with levels from 0 to 1: 0,
// 1, 1, 0 gives (1 - 0) * (1 - 0) = 1 for red and 0 for green and blue, so 0xFFFF0000.
uint32_t ColourOf(const AnnotColor* colour, uint32_t otherwise) {
    if (!colour || colour->getSpace() == AnnotColor::colorTransparent) return otherwise;
    const double* values = colour->getValues();
    uint32_t rgb = 0xFF;
    for (int i = 0; i < 3; ++i) {
        const double level = colour->getSpace() == AnnotColor::colorGray  ? values[0]
                             : colour->getSpace() == AnnotColor::colorRGB ? values[i]
                                                                          : (1 - values[i]) * (1 - values[3]);
        rgb = rgb << 8 | static_cast<uint32_t>(std::clamp(ToInt(level * 255), 0, 255));
    }
    return rgb;
}

// One for each marked line.
std::vector<Box> QuadrilateralBoxes(AnnotQuadrilaterals* quads, const CanvasMatrix& toBase) {
    std::vector<Box> boxes;
    for (int i = 0; quads && i < quads->getQuadrilateralsLength(); ++i) {
        // The corners may come in any order, so the extremes of all four are taken.
        const auto [left, right] =
            std::minmax({quads->getX1(i), quads->getX2(i), quads->getX3(i), quads->getX4(i)});
        const auto [low, high] =
            std::minmax({quads->getY1(i), quads->getY2(i), quads->getY3(i), quads->getY4(i)});
        boxes.push_back(Box::from(toBase.mapRect({left, low, right, high})));
    }
    return boxes;
}

// Around all strokes; none if there are no strokes.
std::vector<Box> InkBoxes(const AnnotInk& ink, const CanvasMatrix& toBase) {
    CanvasPath path;
    for (const AnnotPath* stroke : std::span(ink.getInkList(), ink.getInkListLength())) {
        if (!stroke || stroke->getCoordsLength() == 0) continue;
        path.moveTo(stroke->getX(0), stroke->getY(0));
        for (int i = 1; i < stroke->getCoordsLength(); ++i) path.lineTo(stroke->getX(i), stroke->getY(i));
    }
    if (path.isEmpty()) return {};
    // Transformed before it is measured: under a rotation, the box around the turned points can be
    // smaller than that around the turned box.
    path.transform(toBase);
    return {Box::from(path.bounds())};
}

std::optional<AnnotationRecord> RecordOf(Annot& source, const CanvasMatrix& toBase) {
    constexpr uint32_t kYellow = 0xFFFFFF00;

    if (source.getFlags() & (Annot::flagHidden | Annot::flagNoView)) return {};
    AnnotationRecord record{
        .colour = ColourOf(source.getColor(), source.getType() == Annot::typeInk ? kYellow : 0),
        .isUnderline = source.getType() == Annot::typeUnderline,
        .source = &source};
    switch (source.getType()) {
        case Annot::typeText:
            break;
        case Annot::typeHighlight:
        case Annot::typeUnderline:
            record.kind = AnnotationKind::markup;
            record.rects =
                QuadrilateralBoxes(static_cast<const AnnotTextMarkup&>(source).getQuadrilaterals(), toBase);
            break;
        case Annot::typeInk:
            record.kind = AnnotationKind::ink;
            record.rects = InkBoxes(static_cast<const AnnotInk&>(source), toBase);
            break;
        default:
            return {};
    }
    const PDFRectangle& rect = source.getRect();
    // annotationItem() takes the first box without checking, so there must be one. Notes, markup
    // without quadrilaterals and ink without strokes get the annotation's own rectangle.
    if (record.rects.empty())
        record.rects = {Box::from(toBase.mapRect({rect.x1, rect.y1, rect.x2, rect.y2}))};
    record.contents = TextStringToUtf8(source.getContents());
    return record;
}

}  // namespace

const std::vector<AnnotationRecord>& PdfAnnotationStore::pageAnnotations(int32_t number) {
    // Numbers out of range share the entry 0, which stays empty.
    if (number < 1 || number > m_file.getPageCount()) number = 0;
    // The entry is made before reading, so a page without annotations is not read again. Entries
    // of a map do not move, so a returned reference outlasts the addition of other pages.
    const auto [place, isNew] = m_pages.try_emplace(number);
    ::Page* const page = isNew && number != 0 ? m_file.corePage(number) : nullptr;
    if (!page) return place->second;
    const CanvasMatrix toBase = m_file.baseTransform(number);
    for (Annot* source : page->getAnnots()->getAnnots())
        if (auto record = RecordOf(*source, toBase)) place->second.push_back(std::move(*record));
    return place->second;
}

bool PdfAnnotationStore::deleteAnnotation(int32_t page, int32_t index) {
    // This also makes sure that the page has been read, so m_pages[page] finds its list instead of
    // adding an empty one.
    if (!annotationItem(page, index)) return false;
    std::vector<AnnotationRecord>& records = m_pages[page];
    // The core finds an annotation by its object number, which a direct object in its page lacks.
    Annot* const source = records[index].source;
    if (source->getHasRef()) {
        source->incRefCnt();  // the core goes on to use it after removing it from the page
        m_file.corePage(page)->removeAnnot(source);
        source->decRefCnt();
    } else {
        source->setFlags(Annot::flagHidden);
    }
    records.erase(records.begin() + index);
    return true;
}

std::optional<Annotation> PdfAnnotationStore::annotationItem(int32_t page, int32_t index) {
    const std::vector<AnnotationRecord>& records = pageAnnotations(page);
    if (index < 0 || index >= std::ssize(records)) return {};
    const AnnotationRecord& record = records[index];
    // For markup of several lines, the app gets the box of the first one in the list.
    const Box& box = record.rects.front();
    return Annotation{page,          index,          static_cast<int32_t>(record.kind),
                      float(box.x0), float(box.y0),  float(box.x1),
                      float(box.y1), record.contents};
}

// Finds the last record before the index. On earlier pages INT32_MAX is cut to the number of
// records: from index 0 of page 3, if page 2 has four, the result is index 3 of page 2.
std::optional<Annotation> PdfAnnotationStore::previousAnnotation(int32_t page, int32_t index) {
    for (page = std::min(page, m_file.getPageCount()); page >= 1; --page, index = INT32_MAX) {
        const auto before =
            static_cast<int32_t>(std::min<ptrdiff_t>(index, std::ssize(pageAnnotations(page))));
        if (before > 0) return annotationItem(page, before - 1);
    }
    return {};
}

// Starts behind the index; -1 stands for the start of a page. If index 3 is the last on page 2,
// the lookup of 4 fails and the search goes on with index 0 of page 3.
std::optional<Annotation> PdfAnnotationStore::nextAnnotation(int32_t page, int32_t index) {
    for (page = std::max(page, 1); page <= m_file.getPageCount(); ++page, index = -1)
        if (auto item = annotationItem(page, WrapAdd(index, 1))) return item;
    return {};
}

}  // namespace kx::pdf
