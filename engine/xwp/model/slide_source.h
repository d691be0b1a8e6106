// A presentation has a page for each slide from the start, and a slide is read into its page when it is first
// needed. An unchanged one far from the view is unloaded again.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "engine/common/scoped_value.h"
#include "engine/xwp/model/document_filter.h"

namespace kx {

class CFrame;
class CPage;

class SlideSource : public DocumentFilter {
public:
    bool load(CWpDocument&, int32_t) override { return true; }

    // The page is unread. A slide that cannot be read leaves it empty. Never yields.
    virtual void readSlide(CWpDocument& document, CPage& page) = 0;
    // From now on no slide is unloaded.
    virtual void keepAllSlides() = 0;
    // The document was edited: any slide that is loaded may differ from its file.
    virtual void noteEdit() = 0;
    // The colours that the slide's theme gives to links and to text.
    virtual std::optional<uint32_t> linkColorOn(CWpDocument& document, const CPage& slide) = 0;
    virtual std::optional<uint32_t> textColorOn(CWpDocument& document, const CPage& slide) = 0;
    // The font that it gives to text; empty when that is not known.
    virtual std::u16string textFontOn(CWpDocument& document, const CPage& slide) = 0;
    // A paragraph on this level of the box's text as its master has it, in a frame of its own. Null for a
    // text or level of which that says nothing.
    virtual std::unique_ptr<CFrame> sampleOfLevel(CWpDocument& document, const CFrame& box,
                                                  int32_t level) = 0;
    // Formulas come with a picture of their text. It is drawn instead of that, until the text is changed;
    // null then, and for most boxes.
    virtual CFrame* pictureOfText(const CFrame& box) = 0;

    int32_t firstSlideNumber = 1;
};

// Null for a new presentation, and for documents of other kinds.
SlideSource* GetSlideSource(const CWpDocument& document);

// The colour of new text outside of shapes: that of the slide's theme, elsewhere white on a dark page, or
// else the document's own.
uint32_t NewTextColorOn(CWpDocument& document, const CPage* page);
// As long as it exists, new text is in the font of the slide's theme. It changes nothing elsewhere.
class SlideFont {
public:
    SlideFont(CWpDocument& document, const CPage& page);

private:
    ScopedValue<int32_t> m_far, m_latin;
};

// The page of this number among those that the user sees, with its slide read. Null when there is none.
// Frames of slides far from the view may be gone afterwards.
CPage* LoadSlideIntoPage(CWpDocument& document, int32_t number);
// For work on the whole presentation. The slides stay loaded.
void LoadAllSlides(CWpDocument& document);
// Drops the images that were made of slides for scrolling (CPage::getCachedImage).
void DropSlideImages(CWpDocument& document);

// The slides that are kept around the current one.
struct SlideWindow {
    static constexpr int32_t kReadSlides = 35;
    static constexpr int32_t kDrawnSlides = 11;  // with their images and decoded pictures

    SlideWindow(int32_t current, int32_t slideCount, int32_t size);
    bool contains(int32_t slide) const { return first <= slide && slide <= last; }

    int32_t first;
    int32_t last;
};

}  // namespace kx
