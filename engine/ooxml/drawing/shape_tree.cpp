/*
 * Builds the tree of a drawing while its elements are read, then puts its objects in their final
 * places. createShape picks a handler for an element, and a group calls it again for each element
 * inside, adopting the new child before the child's content is read. Where markup has
 * alternatives, a group can keep the newer object as the `original` of its fallback.
 * restoreFormulas has to run before place, because place goes through children and not through
 * originals: one that is restored later would still be in EMU.
 */
#include "engine/ooxml/drawing/shape_tree.h"

#include <algorithm>

#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/drawing/graphic_frame.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::dml {

namespace {

// The outermost group has depth 0, and a group at depth 32 creates no children. This also bounds
// the recursion of the functions that walk the tree.
constexpr int kDeepestGroup = 32;

std::unique_ptr<ShapeTreeElementHandler> MakeShape(const ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "pic") return std::make_unique<PictureHandler>();
    if (name == "cxnSp") return std::make_unique<ConnectorHandler>();
    if (name == "grpSp") return std::make_unique<GroupShapeHandler>();
    if (name == "graphicFrame") return std::make_unique<GraphicFrameHandler>();
    if (name != "sp") return nullptr;
    auto shape = std::make_unique<ShapeHandler>();
    SetIfGiven(shape->useBgFill, AttributeReader(event).flag("useBgFill"));
    return shape;
}

// True for a group if any object within it, at any depth, has a formula. Objects without a text
// body have none.
bool HasFormula(const ShapeTreeElementHandler& shape) {
    if (const auto* group = shape.as<GroupShapeHandler>())
        return std::ranges::any_of(group->children, [](const auto& child) { return HasFormula(*child); });
    const TextBodyHandler* text = shape.getTextBody();
    return text && std::ranges::any_of(text->paragraphs, &TextParagraph::hasFormula);
}

// Compares kinds, order and number of children, but not positions or content. TakeTextPictures
// pairs children by index and relies on this.
bool HasSameShapes(const ShapeTreeElementHandler& shape, const ShapeTreeElementHandler& other) {
    if (shape.kind() != other.kind()) return false;
    const auto* group = shape.as<GroupShapeHandler>();
    return !group ||
           std::ranges::equal(group->children, other.as<GroupShapeHandler>()->children,
                              [](const auto& one, const auto& same) { return HasSameShapes(*one, *same); });
}

// Both must have the same shapes.
void TakeTextPictures(ShapeTreeElementHandler& shape, const ShapeTreeElementHandler& pictures) {
    if (const auto* group = shape.as<GroupShapeHandler>()) {
        const auto& filled = pictures.as<GroupShapeHandler>()->children;
        for (size_t i = 0; i < filled.size(); ++i) TakeTextPictures(*group->children[i], *filled[i]);
    } else if (auto* box = shape.as<ShapeHandler>();
               box && HasFormula(shape) && pictures.spPr.fill && pictures.spPr.fill->as<DmlBlipFill>()) {
        // Shares the fill, so the picture survives when restoreFormulas drops the fallback that
        // brought it. The box keeps its own fill.
        box->textPicture = pictures.spPr.fill;
    }
}

}  // namespace

// In EMU until the object is placed, and in twips afterwards.
std::optional<VxRect> ShapeTreeElementHandler::getRect() const {
    if (takesPositionFromPlaceholder()) return std::nullopt;
    return spPr.transform.rect();
}

bool ShapeTreeElementHandler::matchesPlaceholder(const PlaceholderProps& wanted,
                                                 PlaceholderMatch match) const {
    const std::optional<PlaceholderProps>& own = nonVisual.placeholder;
    return own && own->likeness(wanted, match) > 0;
}

void ShapeTreeElementHandler::place(TurnedGroupBox box) {
    // A second pass would map and convert the transforms again.
    if (std::exchange(m_placed, true)) return;
    // Has to happen before placeInGroup, which maps the children through this box. Groups further
    // down are turned by the fitChildBox of their parent.
    if (m_kind == Kind::group && box == TurnedGroupBox::covered && spPr.transform.liesOnItsSide())
        spPr.transform.turnBoxByQuarter();
    placeInGroup(nullptr);
}

// The order matters. The object leaves its parent's space first; then a group settles its child
// box, which the mapping of its children needs. The conversion to twips comes last, because the
// children must still find the group in EMU.
void ShapeTreeElementHandler::placeInGroup(const ShapeTransform* group) {
    if (group) spPr.transform.mapOutOf(*group);
    if (auto* own = as<GroupShapeHandler>()) {
        own->fitChildBox();
        for (const auto& child : own->children) child->placeInGroup(&spPr.transform);
    }
    spPr.transform.convertToTwips();
    m_placed = true;
}

void ShapeTreeElementHandler::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "spPr" || name == "grpSpPr")
        HandChildrenTo(spPr, event);
    else if (name == "style")
        HandChildrenTo(style.emplace(), event);
    else if (name.starts_with("nv"))
        HandChildrenTo(nonVisual, event);
    else if (!FollowFallback(event))
        event.skip = true;
}

// "txSp" is neither handled nor skipped, so the elements inside it arrive here too.
void ShapeHandler::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "txBody")
        HandChildrenTo(txBody.emplace(), event);
    else if (name == "txXfrm")
        txXfrm.emplace().read(event);
    else if (name != "txSp")
        ShapeTreeElementHandler::startElement(event);
}

// The picture itself is kept apart from spPr.fill, which is the fill of the shape around it.
void PictureHandler::startElement(ElementEvent& event) {
    if (XmlLocalName(event.name) == "blipFill")
        blipFill = createDmlFill(event);
    else
        ShapeTreeElementHandler::startElement(event);
}

// Also turns the boxes of children that lie on their sides, so the loop runs even if the file
// gives a child box. Children at (0, 0)-(100, 50) and (200, 20)-(300, 80) give the offset (0, 0)
// and the extent 300 by 80. Children without an offset or extent don't count.
void GroupShapeHandler::fitChildBox() {
    std::optional<VxRect> covered;
    for (const auto& child : children) {
        ShapeTransform& transform = child->spPr.transform;
        if (!transform.offset || !transform.extent) continue;
        if (transform.liesOnItsSide()) transform.turnBoxByQuarter();
        const VxRect box = transform.rect();
        covered = !covered
                      ? box
                      : VxRect(std::min(covered->left, box.left), std::min(covered->top, box.top),
                               std::max(covered->right, box.right), std::max(covered->bottom, box.bottom));
    }
    const TransformPair ownSpace = spPr.transform.childExtent.value_or(TransformPair());
    // An extent of 0 counts as not given, since it offers no scale.
    const bool isGiven = spPr.transform.childOffset && ownSpace.x > 0 && ownSpace.y > 0;
    if (!covered || isGiven) return;
    spPr.transform.childOffset = covered->topLeft();
    // Widened before subtracting, as the distance between two 32-bit edges may not fit in 32 bits.
    spPr.transform.childExtent =
        TransformPair(int64_t{covered->right} - covered->left, int64_t{covered->bottom} - covered->top);
}

// Some programs write formulas without a fallback.
void GroupShapeHandler::followAlternatives(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "control") return;  // is shown as its picture
    if (name == "AlternateContent") m_choiceStart = children.size();
    if (name == "Fallback") m_choiceSize = children.size() - m_choiceStart;
    // A choice that requires "a14" is entered, so its shapes become children for now, and the
    // fallback is read after it.
    if (name != "Choice" || AttributeReader(event).text("Requires") != "a14")
        ShapeTreeElementHandler::startElement(event);
}

void GroupShapeHandler::startElement(ElementEvent& event) {
    std::unique_ptr<ShapeTreeElementHandler> child = m_depth < kDeepestGroup ? createShape(event) : nullptr;
    if (!child) return followAlternatives(event);
    const auto choice = children.begin() + static_cast<ptrdiff_t>(m_choiceStart);
    // With children A and F, where F came from the choice, a fallback P takes F as its original,
    // and the list becomes A, P. The move leaves an empty pointer, which the next line erases. If
    // the choice had several objects, none is kept. Resetting the count lets further shapes of the
    // same fallback join without removing anything.
    if (m_choiceSize == 1) child->original = std::move(*choice);
    children.erase(choice, choice + static_cast<ptrdiff_t>(std::exchange(m_choiceSize, 0)));
    if (auto* group = child->as<GroupShapeHandler>()) group->m_depth = m_depth + 1;
    adopt(std::move(child));
}

void GroupShapeHandler::restoreFormulas() {
    for (auto& child : children) {
        if (child->original && HasFormula(*child->original) && HasSameShapes(*child->original, *child)) {
            // Must come before the exchange, which destroys the fallback and leaves the original
            // in its place. The search then goes on inside whichever of the two is there.
            TakeTextPictures(*child->original, *child);
            child = std::exchange(child->original, nullptr);
        }
        if (auto* group = child->as<GroupShapeHandler>()) group->restoreFormulas();
    }
}

void GroupShapeHandler::adopt(std::unique_ptr<ShapeTreeElementHandler> child) {
    // The group's own properties come before its shapes, so its fill is known here. If that fill
    // was itself a "grpFill", it already points to the outer group's, and so passes down through
    // nested groups.
    child->spPr.groupFill = spPr.fill;
    children.push_back(std::move(child));
}

std::unique_ptr<ShapeTreeElementHandler> createShape(ElementEvent& event) {
    std::unique_ptr<ShapeTreeElementHandler> shape = MakeShape(event);
    // Only arranges for the children to be handed over; they are read after the return. The caller
    // therefore has to keep the object alive until its element ends.
    if (shape) HandChildrenTo(*shape, event);
    return shape;
}

}  // namespace kx::dml
