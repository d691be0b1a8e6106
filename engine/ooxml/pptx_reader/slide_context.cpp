/*
 * Answers what a shape on one part inherits and what lies behind it, by walking from the part to
 * its layout and master. The theme and colour map are settled on construction, and later fills and
 * backgrounds are resolved with them. The context keeps references to the part and its templates,
 * so these must outlive it. Pictures are kept by name while the context lives.
 */
#include "engine/ooxml/pptx_reader/slide_context.h"

#include <algorithm>
#include <ranges>

#include "engine/common/errors.h"
#include "engine/common/text/utf8.h"
#include "engine/ooxml/package/part_name.h"
#include "engine/ppt/model/show_link.h"

namespace kx::pptx {

namespace {

// One shared empty template stands for a missing master, so that m_master is not null and
// textStyles() needs no check.
const SlideTemplate& NoMaster() {
    static const SlideTemplate kEmpty;
    return kEmpty;
}

const SlideTemplate* MasterOf(const SlideTemplate* base) {
    // A template without a master is taken to be the master itself.
    return !base ? &NoMaster() : base->master ? base->master : base;
}

// The nearest map wins: the part's own, then the layout's, then the master's. The pointer leads
// into the handler that holds it.
const dml::DmlColorMap* ColorMapOf(const SlidePartHandler& part, const SlideTemplate* base) {
    if (part.colorMap) return &*part.colorMap;
    return base ? ColorMapOf(base->part, base->master) : nullptr;
}

using Object = dml::ShapeTreeElementHandler;

bool IsFilled(const Object& object) {
    if (object.isHidden()) return false;
    if (object.kind() != Object::Kind::shape)
        return object.kind() == Object::Kind::picture || object.kind() == Object::Kind::graphicFrame;
    // A style with fill index 0 gives no fill. An explicit "no fill" overrules the style below.
    const bool hasStyle = object.style && object.style->fillRef && object.style->fillRef->idx != 0;
    return !object.spPr.noFill && (object.spPr.fill || hasStyle);
}

// The filled objects of a drawing, from the back up to a certain one.
class ObjectsBehind {
public:
    // Returns false if `end` is not reached.
    bool add(const dml::GroupShapeHandler& drawing, const Object* end) {
        // Children are stored from back to front, so stopping at the end object leaves just those
        // behind it.
        for (const auto& object : drawing.children) {
            if (object.get() == end) return true;
            if (const auto* group = object->as<dml::GroupShapeHandler>()) {
                // When the end is found, the groups around it stay on this list, and boxOnSlide()
                // depends on that. Only groups that were passed completely are removed.
                m_groups.push_back(&group->getTransform());
                if (add(*group, end)) return true;
                m_groups.pop_back();
            } else if (IsFilled(*object) && (end || !object->hasPlaceholder())) {
                // Without an end the drawing is that of a layout or master, whose placeholders are
                // not shown on slides and so do not count.
                m_boxes.push_back(boxOnSlide(object->getTransform()));
            }
        }
        return false;
    }

    // For the object that was reached last, or one in the same group.
    VxRect boxOnSlide(dml::ShapeTransform place) const {
        // From the innermost group outwards, since each step gives coordinates in the next group
        // around it.
        for (const dml::ShapeTransform* group : std::views::reverse(m_groups))
            if (group->childExtent) place.mapOutOf(*group);
        return place.rect();
    }

    bool haveAt(VxPoint point) const {
        return std::ranges::any_of(m_boxes, [&](const VxRect& box) { return box.containsPoint(point); });
    }

private:
    std::vector<const dml::ShapeTransform*> m_groups;
    std::vector<VxRect> m_boxes;
};

}  // namespace

// Theme and colour map are looked up separately, so a slide with its own map can still use the
// theme of its template.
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
        // The type of match depends on the template: strict on a layout, which has a master above
        // it, and loose on the master.
        const auto match = under->master ? dml::PlaceholderMatch::strict : dml::PlaceholderMatch::loose;
        // The last one found is matched, so the master is searched with the layout's placeholder,
        // or with the shape's own if the layout had none.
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

dml::ResolvedFill SlideContext::shownBackground() const {
    const BackgroundHandler* shown = dml::OrNull(m_part.background);
    // Unlike background(), this takes an inherited background in any case, and resolves it with
    // the colours of this part.
    for (const SlideTemplate* under = m_base; under && !shown; under = under->master)
        shown = dml::OrNull(under->part.background);
    if (!shown) return {nullptr, m_theme.colors()};
    return dml::ResolveFill(shown->bgPr.fill.get(), dml::OrNull(shown->bgRef), m_theme);
}

uint32_t SlideContext::backgroundColor() const {
    constexpr dml::ResolvedColor kWhite{0xFFFFFF};
    return shownBackground().plainColor().value_or(kWhite).color;
}

bool SlideContext::isPlainBehind(const Object* shape) const {
    const dml::ResolvedFill background = shownBackground();
    // No background at all counts as plain, in keeping with the white that backgroundColor() then
    // returns.
    const bool isPlain = !background.fill || background.fill->kind() == dml::DmlFill::Kind::solid;
    return isPlain && !(shape && liesOnOthers(*shape));
}

bool SlideContext::liesOnOthers(const Object& shape) const {
    ObjectsBehind behind;
    // This call also gathers the groups for boxOnSlide() below, so it has to come first.
    if (!behind.add(m_part.shapeTree, &shape)) return true;  // in a diagram
    const ShapeLineage lineage = lineageOf(shape);
    // A placeholder without its own size is measured where its layout or master puts it.
    const auto placed = std::ranges::find_if(
        lineage, [](const Object* object) { return object->getTransform().extent.has_value(); });
    if (placed == lineage.end()) return false;
    const VxRect box = behind.boxOnSlide((*placed)->getTransform());

    ObjectsBehind templates;
    for (const SlideTemplate* under = m_base; under; under = under->master)
        templates.add(under->part.shapeTree, nullptr);
    // Only the middle is tested; an object that covers just a corner of the shape does not count.
    return behind.haveAt(box.center()) || templates.haveAt(box.center());
}

std::u16string SlideContext::addressOf(const dml::DmlHyperlink& link) const {
    constexpr std::string_view kJump = "ppaction://hlinkshowjump?jump=", kToSlide = "ppaction://hlinksldjump";
    const std::string_view action = link.action;
    if (action.starts_with(kJump)) {
        // The position in the list of names is used as the jump's value, so names and enumeration
        // must keep the same order.
        const auto name = std::ranges::find(ppt::ShowLink::kNames, action.substr(kJump.size()));
        if (name == std::end(ppt::ShowLink::kNames)) return {};
        return ppt::ShowLink{static_cast<ppt::ShowLink::Jump>(name - ppt::ShowLink::kNames)}.address();
    }
    if (action != kToSlide) return Utf8ToUtf16(link.target(store.package()));
    const OpcRelationship* target = store.package().relationshipsOf(link.part).findById(link.relationId);
    const std::span<const SlidePartEntry> slides = store.getList(SlideStore::List::slides);
    const auto slide = std::ranges::find_if(slides, [&](const SlidePartEntry& each) {
        return target && PartKey(store.partOf(each)) == PartKey(target->target);
    });
    if (slide == slides.end()) return {};
    // Slides count from 1 in the address: the third in the list, at index 2, gives 3.
    return ppt::ShowLink{.slide = static_cast<int32_t>(slide - slides.begin()) + 1}.address();
}

ppt::SlideImage SlideContext::image(std::string_view part, const std::string& relationId) {
    const std::string name = relationId.empty() ? "" : store.package().getImageTarget(part, relationId);
    if (name.empty()) return {};
    // The entry is made before the picture is read. A damaged one thus leaves an empty entry and
    // is not tried again, and two relations to one part share one image.
    const auto [place, isNew] = m_images.try_emplace(name);
    try {
        if (isNew) place->second = {store.picture(name), nullptr, name};
    } catch (const DamagedData&) {
        // The slide is shown without it.
    }
    return place->second;
}

}  // namespace kx::pptx
