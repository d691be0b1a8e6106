// An open presentation file, which gives its slides one at a time and in any order. Each format has a class
// that derives from this one. Its constructor reads no slide, and throws EngineError for a file that cannot
// be opened.
//
// The slides are handed over with their groups unresolved. A loader keeps none of them.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/office/storage/document_properties.h"
#include "engine/ppt/model/slide.h"

namespace kx::ppt {

// The file is of a presentation's kind, but what all its slides depend on is damaged.
constexpr int32_t kErrorDamagedPresentation = -2;

// A layout that a new slide can have.
struct LayoutEntry {
    int32_t masterKey = kNoMaster;
    SlideLayoutType type = SlideLayoutType::blank;
};

class PresentationLoader {
public:
    virtual ~PresentationLoader() = default;

    virtual int32_t slideCount() const = 0;  // may be 0
    virtual VxPoint slideSize() const = 0;   // twips
    virtual int32_t firstSlideNumber() const { return 1; }
    virtual bool isModifyProtected() const { return false; }  // it opens read-only

    // ---- These may yield, and throw EngineError for what cannot be read; the rest stays readable.

    // Slides count from 1.
    virtual SlideRecord loadSlide(int32_t slide) = 0;
    // A layout or master, by the key that a slide or layout has for it. Keys are the loader's own, from 0 up.
    virtual SlideRecord loadMaster(int32_t masterKey) = 0;
    // Asked when a slide is added, not before.
    virtual std::vector<LayoutEntry> layouts() { return {}; }
    virtual DocumentProperties properties() { return {}; }
};

}  // namespace kx::ppt
