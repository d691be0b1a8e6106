// The file of an open presentation, as its document keeps it: slides, and the layouts and masters under them,
// become pages when they are first needed.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/ppt/model/presentation_loader.h"
#include "engine/xwp/model/slide_source.h"

namespace kx::ppt {

class SlideFilter final : public SlideSource {
public:
    // A layout or master, with its groups resolved.
    struct Master {
        SlideRecord record;
        const Master* under = nullptr;
        ShapeFillFormat background;  // its own, or that of the one under it
        int32_t page = 0;            // among the master pages
    };

    // Gives the document its unread pages; one that is blank where the file has no slide.
    SlideFilter(CWpDocument& document, std::unique_ptr<PresentationLoader> loader);

    PresentationLoader& loader() const { return *m_loader; }
    // With its groups resolved. Throws EngineError.
    SlideRecord loadSlide(int32_t sourceSlide) const;
    // Null for kNoMaster, and for one that cannot be read.
    const Master* findMaster(CWpDocument& document, int32_t key);
    // Nobody has changed it, for certain.
    bool isAsInFile(const CPage& page) const;

    void readSlide(CWpDocument& document, CPage& page) override;
    void keepAllSlides() override { m_keepsAll = true; }
    void noteEdit() override { m_untouched.clear(); }
    DocumentProperties properties() const override { return m_loader->properties(); }

private:
    void dropFarSlides(CWpDocument& document);

    std::unique_ptr<PresentationLoader> m_loader;
    std::map<int32_t, std::unique_ptr<Master>> m_masters;
    // The slides that were read since the last edit, with the fields that they brought.
    std::unordered_map<CPage*, std::vector<int32_t>> m_untouched;
    int32_t m_masterDepth = 0;
    bool m_keepsAll = false;
};

// Null for a new presentation.
SlideFilter* GetSlideFilter(const CWpDocument& document);

}  // namespace kx::ppt
