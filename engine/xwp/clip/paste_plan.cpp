#include "engine/xwp/clip/paste_plan.h"

#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

namespace {

// What comes, by what is behind its last paragraph mark. That of a whole text cannot be selected, but belongs
// to it, and so does that of a table at the end, which stands in a paragraph of its own.
enum Text : uint8_t {
    words,
    wholeParagraph,
    paragraphs,
    paragraphsAndWords,
    wholeParagraphs,
    wholeTextAndEmptyLine
};
enum Place : uint8_t { emptyParagraph, paragraphStart, paragraphEnd, withinParagraph };

using enum LastMark;

// An empty paragraph becomes the last one of the text, so that a copied list is a list to its end. A whole
// text stays apart from what is before or behind it, but divides no paragraph.
constexpr LastMark kLastMarks[][4] = {
    // clang-format off
    //                           emptyParagraph  paragraphStart  paragraphEnd  withinParagraph
    /* words                 */ {ofPlace,        ofPlace,        ofPlace,      ofPlace},
    /* wholeParagraph        */ {ofClip,         ofPlace,        ofPlace,      ofPlace},
    /* paragraphs            */ {ofPlace,        ofPlace,        ofPlace,      ofPlace},
    /* paragraphsAndWords    */ {ofClip,         ofPlace,        ofPlace,      ofPlace},
    /* wholeParagraphs       */ {ofClip,         added,          ofClip,       ofPlace},
    /* wholeTextAndEmptyLine */ {ofClip,         ofPlace,        ofClip,       ofPlace},
    // clang-format on
};

Text KindOf(const CClipContent& clip, const TextFragment& text) {
    if (!text.hasParagraphMark()) return clip.isWholeText ? wholeParagraph : words;
    if (IsLineBreakChar(*text.cells.getLast())) return clip.isWholeText ? wholeTextAndEmptyLine : paragraphs;
    return clip.isWholeText || text.isTable(*text.cells.getLast()) ? wholeParagraphs : paragraphsAndWords;
}

Place KindOf(const CLocation& place) {
    if (isAtParagraphEnd(getLabelRange(*place.line->getParaFirstLine()).end)) return emptyParagraph;
    if (isAtTextStart(skipInvisible(place, Side::before))) return paragraphStart;
    return isAtParagraphEnd(place) ? paragraphEnd : withinParagraph;
}

}  // namespace

// An item may have got another label since.
bool isWhereItWasCut(const CWpDocument& document, const CClipContent& clip) {
    const CutText& cut = document.m_Editor->m_CutText;
    if (cut.clip.lock().get() != &clip || !cut.place.isValid()) return false;
    const CLocation before = skipInvisible(cut.place, Side::before),
                    caret = skipInvisible(document.m_Caret->getLocation(), Side::before);
    return before.isSamePosition(caret) ||
           (isAtTextStart(before) && isAtTextStart(caret) &&
            before.line->getParaFirstLine() == caret.line->getParaFirstLine());
}

bool isAtParagraphEnd(CLocation place) {
    const CTextChar* next = place.getCharAround(Side::after);
    while (next && next->getKind() == CharKind::bookmark && place.moveForward() != Moved::no)
        next = place.getCharAround(Side::after);
    return next && IsLineBreakChar(*next);
}

PastePlan planPaste(CWpDocument& document, const CClipContent& clip, const TextFragment& text) {
    const CLocation caret = document.m_Caret->getLocation();
    const Text what = KindOf(clip, text);
    const Place where = KindOf(caret);
    const bool endsWithWords = what == paragraphsAndWords || what == wholeParagraphs;
    PastePlan plan{.paragraph = *caret.line->getParaFirstLine(),
                   .beginsParagraph = where == emptyParagraph || where == paragraphStart,
                   .lastMark = kLastMarks[what][where],
                   .isOwnText = clip.isFrom(document),
                   .isWhereItWas = isWhereItWasCut(document, clip)};
    if (plan.lastMark != ofPlace) return plan;
    plan.joinsRest = endsWithWords || where == paragraphStart || where == withinParagraph;
    // Whole paragraphs were cut before another one, which was not changed by that.
    if ((endsWithWords || !plan.beginsParagraph) && plan.isWhereItWas) plan.lastMark = ofCutPlace;
    return plan;
}

}  // namespace kx
