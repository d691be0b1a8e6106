/*
 * Finds the SlideSource behind a document's filter pointer, and through it reads slides into pages
 * and takes over the theme's text colour and font. Where there is no source or it gives no answer,
 * colour and font fall back to the document's default character attributes.
 */
#include "engine/xwp/model/slide_source.h"

#include <algorithm>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/legible_color.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/font_table.h"

namespace kx {

SlideSource* GetSlideSource(const CWpDocument& document) {
    return document.m_bSlides ? dynamic_cast<SlideSource*>(document.m_pDocFilter.get()) : nullptr;
}

// A negative colour counts as not dark, and is sorted out before the cast to unsigned.
static bool IsDark(int32_t color) {
    return color >= 0 && LegibleColorOn(static_cast<uint32_t>(color)) == kWhite;
}

uint32_t NewTextColorOn(CWpDocument& document, const CPage* page) {
    if (!document.m_bSlides && IsDark(document.m_nBackgroundColor)) return kWhite;
    SlideSource* slides = page ? GetSlideSource(document) : nullptr;
    const std::optional<uint32_t> own = slides ? slides->textColorOn(document, *page) : std::nullopt;
    return own.value_or(document.m_CharAttrPool.m_Default.textColor);
}

static int32_t FontOn(CWpDocument& document, const CPage& page, int32_t usual) {
    SlideSource* slides = GetSlideSource(document);
    const std::u16string own = slides ? slides->textFontOn(document, page) : std::u16string();
    return own.empty() ? usual : document.m_FontTable->addFontByName(RefString(own));
}

SlideFont::SlideFont(CWpDocument& document, const CPage& page)
    : m_far(document.m_CharAttrPool.m_Default.fontIdFar,
            FontOn(document, page, document.m_CharAttrPool.m_Default.fontIdFar)),
      m_latin(document.m_CharAttrPool.m_Default.fontIdLatin,
              FontOn(document, page, document.m_CharAttrPool.m_Default.fontIdLatin)) {}

// The source is used without a null check, so a page may be marked unread only while the document
// has one.
CPage* LoadSlideIntoPage(CWpDocument& document, int32_t number) {
    CPage* page = document.getActivePages().getPage(number);
    if (page && page->m_Slide.isUnread) GetSlideSource(document)->readSlide(document, *page);
    return page;
}

void LoadAllSlides(CWpDocument& document) {
    SlideSource* source = GetSlideSource(document);
    if (!source) return;
    // Comes before the loop, so that reading later slides cannot unload earlier ones.
    source->keepAllSlides();
    for (int32_t number = 1; number <= document.m_Pages.getCount(); ++number)
        LoadSlideIntoPage(document, number);
}

void DropSlideImages(CWpDocument& document) {
    if (!document.m_bSlides) return;
    for (const auto& page : document.m_Pages) page->setCachedImage(nullptr);
}

// Slide 50 of 100 with size 11 gives 45 to 55; slide 99 gives 90 to 100, as the window shifts to
// keep its size. With 5 slides it is 1 to 5. last is computed from first, which must stay declared
// before it.
SlideWindow::SlideWindow(int32_t current, int32_t slideCount, int32_t size)
    : first(std::max(std::min(current - size / 2, slideCount - size + 1), 1)),
      last(std::min(first + size - 1, slideCount)) {}

}  // namespace kx
