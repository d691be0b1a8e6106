#include "engine/ooxml/pptx_reader/slide_context.h"

#include "engine/common/errors.h"
#include "engine/common/xml/xml_values.h"

namespace kx::pptx {

namespace {

const SlideTemplate& NoMaster() {
    static const SlideTemplate kEmpty;
    return kEmpty;
}

const SlideTemplate* MasterOf(const SlideTemplate* base) {
    return !base ? &NoMaster() : base->master ? base->master : base;
}

const dml::DmlColorMap* ColorMapOf(const SlidePartHandler& part, const SlideTemplate* base) {
    if (part.colorMap) return &*part.colorMap;
    return base ? ColorMapOf(base->part, base->master) : nullptr;
}

bool IsFilled(const dml::ShapeTreeElementHandler& shape) {
    using Kind = dml::ShapeTreeElementHandler::Kind;
    if (shape.kind() != Kind::shape)
        return shape.kind() == Kind::picture || shape.kind() == Kind::graphicFrame;
    const bool hasStyle = shape.style && shape.style->fillRef && shape.style->fillRef->idx != 0;
    return !shape.spPr.noFill && (shape.spPr.fill || hasStyle);
}

}  // namespace

SlideContext::SlideContext(SlideStore& slideStore, const SlidePartHandler& part, const SlideTemplate* base,
                           const SlideTemplate* ownMaster)
    : store(slideStore),
      m_part(part),
      m_base(base),
      m_master(ownMaster ? ownMaster : MasterOf(base)),
      m_theme{part.theme ? *part.theme : ThemeOf(ownMaster ? ownMaster : base), ColorMapOf(part, base)} {}

const MasterTextStyles& SlideContext::textStyles() const { return m_master->part.textStyles; }

ShapeLineage SlideContext::lineageOf(const dml::ShapeTreeElementHandler& shape) const {
    ShapeLineage lineage = {&shape};
    for (const SlideTemplate* under = m_base; under && shape.hasPlaceholder(); under = under->master) {
        const auto match = under->master ? dml::PlaceholderMatch::strict : dml::PlaceholderMatch::loose;
        if (const auto* found = under->part.findPlaceholder(*lineage.back()->nonVisual.placeholder, match))
            lineage.push_back(found);
    }
    return lineage;
}

const BackgroundHandler* SlideContext::background() const {
    if (m_part.background) return &*m_part.background;
    for (const SlideTemplate* under = m_base; under && (m_part.colorMap || m_part.theme);
         under = under->master)
        if (under->part.background) return &*under->part.background;
    return nullptr;
}

uint32_t SlideContext::backgroundColor() const {
    constexpr dml::ResolvedColor kWhite{0xFFFFFF};
    const BackgroundHandler* shown = dml::OrNull(m_part.background);
    for (const SlideTemplate* under = m_base; under && !shown; under = under->master)
        shown = dml::OrNull(under->part.background);
    if (!shown) return kWhite.color;
    return dml::ResolveFill(shown->bgPr.fill.get(), dml::OrNull(shown->bgRef), m_theme)
        .plainColor()
        .value_or(kWhite)
        .color;
}

bool SlideContext::liesOnOthers(const dml::ShapeTreeElementHandler& shape, const ShapePose& pose) const {
    constexpr auto kEmuOfTwip = static_cast<double>(LengthUnit::twip);
    const VxPoint middle = VxPoint::fromDoubles(pose.x * kEmuOfTwip, pose.y * kEmuOfTwip);
    const auto hasOneBelow = [&](const SlidePartHandler& part) {
        for (const auto& other : part.shapeTree.children) {
            if (other.get() == &shape) return false;
            const bool isShown = &part == &m_part || !other->hasPlaceholder();
            if (isShown && IsFilled(*other) && other->getTransform().rect().containsPoint(middle))
                return true;
        }
        return false;
    };
    if (hasOneBelow(m_part)) return true;
    for (const SlideTemplate* under = m_base; under; under = under->master)
        if (hasOneBelow(under->part)) return true;
    return false;
}

ppt::SlideImage SlideContext::image(std::string_view part, const std::string& relationId) {
    const std::string name = relationId.empty() ? "" : store.package().getImageTarget(part, relationId);
    if (name.empty()) return {};
    const auto [place, isNew] = m_images.try_emplace(name);
    try {
        if (isNew) place->second = {SharedBytes(store.package().openItem(name)->readRest()), nullptr, name};
    } catch (const DamagedData&) {
        // The slide is shown without it.
    }
    return place->second;
}

}  // namespace kx::pptx
