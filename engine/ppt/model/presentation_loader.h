// The interface of the presentation readers, which load single slides in any order. The constructors of the
// derived classes read no slide, and throw EngineError for a file that cannot be opened.
//
// The groups in the returned slides are unresolved, and the texts not fitted yet (ppt/display/text_fit.h). A
// loader keeps no slides.
#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/office/storage/document_properties.h"
#include "engine/ppt/model/slide.h"
#include "engine/xwp/model/contents.h"

namespace kx::ppt {

// The file is a presentation, but data that all its slides need is damaged.
constexpr int32_t kErrorDamagedPresentation = -2;

// A layout that a new slide can have.
struct LayoutEntry {
    int32_t masterKey = kNoMaster;
    SlideLayoutType type = SlideLayoutType::blank;  // as its file calls it
    std::vector<PlaceholderType> placeholders;      // what it holds
};

class PresentationLoader {
public:
    virtual ~PresentationLoader() = default;

    virtual int32_t slideCount() const = 0;  // may be 0
    virtual VxPoint slideSize() const = 0;   // twips
    virtual int32_t firstSlideNumber() const { return 1; }
    virtual std::u16string password() const { return {}; }    // of the file; empty without any
    virtual bool isModifyProtected() const { return false; }  // it opens read-only

    // ---- These may yield, and throw EngineError for an unreadable slide or master; others can still be
    // read.

    // Slides count from 1.
    virtual SlideRecord loadSlide(int32_t slide) = 0;
    // A layout or master, by the key in SlideRecord::masterKey. The loader defines the keys, from 0 up.
    virtual SlideRecord loadMaster(int32_t masterKey) = 0;
    // ---- Only called when a slide is added.
    virtual std::vector<LayoutEntry> layouts() { return {}; }
    // The date, footer and number that it shows with this master, like the other slides. Their groups are
    // resolved.
    virtual std::vector<SlideShape> newFooters(int32_t /*masterKey*/, SlideLayoutType /*layout*/) {
        return {};
    }

    // A paragraph on this level of such a placeholder, or of a shape that is none, on a slide with this
    // master. Nothing for the one that the master itself shows.
    virtual std::optional<TextParagraph> sampleOfLevel(int32_t /*masterKey*/, const Placeholder&,
                                                       int32_t /*level*/) {
        return {};
    }

    // What the slide has without these shapes that is not shown, or only as a picture, and kept in the file's
    // own format alone.
    virtual Contents contentsOfSlide(int32_t /*slide*/, const std::set<uint32_t>& /*deletedShapes*/) {
        return {};
    }

    virtual DocumentProperties properties() { return {}; }
    // Whether the file has nothing that a damaged part keeps from being read, and no save takes over. May
    // yield.
    virtual bool isWhole() const { return true; }
};

}  // namespace kx::ppt
