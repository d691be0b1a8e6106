// The data for converting the shapes of one slide, layout or master: what they inherit from, and their
// pictures.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/ooxml/drawing/resolved_look.h"
#include "engine/ooxml/pptx_reader/slide_store.h"
#include "engine/ppt/model/shape.h"

namespace kx::pptx {

// A shape, followed by the placeholders of layout and master from which it inherits.
using ShapeLineage = std::vector<const dml::ShapeTreeElementHandler*>;

class SlideContext {
public:
    // `base` is the layout or master of the part; null for a master, which is then passed as `ownMaster`.
    SlideContext(SlideStore& store, const SlidePartHandler& part, const SlideTemplate* base,
                 const SlideTemplate* ownMaster = nullptr);

    SlideStore& store;
    std::optional<int32_t> slideNumber;  // the displayed number; nothing on layouts and masters

    const dml::ThemeContext& theme() const { return m_theme; }
    const MasterTextStyles& textStyles() const;
    ShapeLineage lineageOf(const dml::ShapeTreeElementHandler& shape) const;
    // The part's own background, or an inherited one if the part shows it in other colours; otherwise null.
    const BackgroundHandler* background() const;
    // The colour of the background that is shown; white if none has a colour.
    uint32_t backgroundColor() const;

    // Whether only that colour is behind the middle of a shape: neither a gradient, a picture nor another
    // shape. Null stands for any place on the slide itself.
    bool isPlainBehind(const dml::ShapeTreeElementHandler* shape) const;

    // Where a link leads: an address, or that of a ppt::ShowLink.
    std::u16string addressOf(const dml::DmlHyperlink& link) const;
    // Empty when the picture is missing or damaged. Shapes with the same picture share its bytes.
    ppt::SlideImage image(std::string_view part, const std::string& relationId);

private:
    dml::ResolvedFill shownBackground() const;
    bool liesOnOthers(const dml::ShapeTreeElementHandler& shape) const;

    const SlidePartHandler& m_part;
    const SlideTemplate* m_base;
    const SlideTemplate* m_master;
    dml::ThemeContext m_theme;
    std::map<std::string, ppt::SlideImage> m_images;
};

}  // namespace kx::pptx
