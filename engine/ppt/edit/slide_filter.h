// The open file of a presentation, owned by its document. Slides, layouts and masters are converted to pages
// on first use.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/ppt/edit/slide_to_page.h"
#include "engine/ppt/model/presentation_loader.h"
#include "engine/xwp/model/slide_source.h"

namespace kx::ppt {

class SlideFilter final : public SlideSource, public ContentsHolder {
public:
    // A layout or master, with its groups resolved.
    struct Master {
        SlideRecord record;
        const Master* under = nullptr;
        ShapeFillFormat background;  // its own or an inherited one
        int32_t page = 0;            // the number of its master page
    };

    // Adds an unread page to the document for each slide, or a blank page if the file has none.
    SlideFilter(CWpDocument& document, std::unique_ptr<PresentationLoader> loader);

    PresentationLoader& loader() const { return *m_loader; }
    // Returns the slide with its groups resolved. Throws EngineError.
    SlideRecord loadSlide(int32_t sourceSlide) const;
    // Null for kNoMaster, and for a master that cannot be read.
    const Master* findMaster(CWpDocument& document, int32_t key);
    // Whether the page is certainly unchanged.
    bool isAsInFile(const CPage& page) const;
    // Whether the file has more of the slide, behind some damage. No change goes into such a slide.
    bool isCut(const CPage& page) const;
    // To be called before a slide is shown step by step: the steps follow the paragraphs that they animate.
    void followEdits(const CWpDocument& document, CPage& page) const;

    void readSlide(CWpDocument& document, CPage& page) override;
    void keepAllSlides() override { m_keepsAll = true; }
    void noteEdit() override { m_untouched.clear(); }
    std::optional<uint32_t> linkColorOn(CWpDocument& document, const CPage& slide) override;
    std::optional<uint32_t> textColorOn(CWpDocument& document, const CPage& slide) override;
    std::u16string textFontOn(CWpDocument& document, const CPage& slide) override;
    std::unique_ptr<CFrame> sampleOfLevel(CWpDocument& document, const CFrame& box, int32_t level) override;
    CFrame* pictureOfText(const CFrame& box) override;
    Contents contentsInFile(const CWpDocument& document) override;
    bool losesDamagedParts(const CWpDocument& document) const override;
    DocumentProperties properties() const override { return m_loader->properties(); }

private:
    // A text that the file also has as a picture, which shows it better.
    struct KnownText {
        const CPage* page;
        size_t text;
        std::unique_ptr<CPictureFrame> picture;
    };

    // A build step of some paragraphs, and the text in which they were counted.
    struct AnimatedText {
        BuildStep step;
        std::u32string text;
    };

    void noteAnimatedTexts(const CWpDocument& document, const CPage& page);
    const Master* masterOf(CWpDocument& document, const CPage& slide);
    const SchemeColors* colorsOn(CWpDocument& document, const CPage& slide);
    void dropFarSlides(CWpDocument& document);

    std::unique_ptr<PresentationLoader> m_loader;
    std::map<int32_t, std::unique_ptr<Master>> m_masters;
    // The slides that were read since the last edit, with the ids of their fields.
    std::unordered_map<CPage*, std::vector<int32_t>> m_untouched;
    std::set<int32_t> m_cutSlides;  // by their numbers in the file
    std::map<std::pair<int32_t, size_t>, AnimatedText> m_animatedTexts;  // by object and build step
    std::vector<KnownText> m_knownTexts;
    int32_t m_masterDepth = 0;
    bool m_keepsAll = false;
};

// Null for a new presentation.
SlideFilter* GetSlideFilter(const CWpDocument& document);
// Of the file's theme for this master page. Null without a file or a master.
const SchemeColors* ColorsOfMaster(CWpDocument& document, const CPage* master);

}  // namespace kx::ppt
