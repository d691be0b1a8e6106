/*
 * Writes the shape tree of a slide again, keeping the elements of the file as far as the frames
 * still agree with them. The constructor ties each element to the frame that was read from it, and
 * rewrite then ties the present frames to those elements and writes them recursively. Changes are
 * found by writing both the frame as read and the present one with the same writer; only the
 * difference of these two descriptions is merged into the element, so content that the writer does
 * not know survives. If an element cannot take a change, the frame is written anew. On the way,
 * notes on deleted shapes, paragraphs and resized diagrams are gathered for the caller.
 */
#include "engine/ooxml/writer/pptx/shape_rewriter.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <ranges>

#include "engine/ooxml/writer/drawingml/properties.h"
#include "engine/ooxml/writer/pptx/form_controls.h"
#include "engine/ooxml/writer/pptx/table_rewriter.h"
#include "engine/ooxml/writer/pptx/turned_group.h"
#include "engine/ppt/model/shape.h"
#include "engine/ppt/save/slide_frames.h"
#include "engine/shape/geometry/group_transform.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/text/text_scale.h"

namespace kx::pptx {

namespace {

using drawingml::ToEmu;

// ---- Elements

// "p:nvSpPr" or the corresponding element.
XmlSource IdentityOf(XmlSource shape) {
    // The prefix covers nvSpPr, nvPicPr, nvCxnSpPr, nvGrpSpPr and nvGraphicFramePr alike.
    for (const XmlSource& child : shape.children())
        if (child.name().starts_with("nv")) return child;
    return {};
}

uint32_t IdOf(XmlSource shape) {
    return static_cast<uint32_t>(IdentityOf(shape).child("cNvPr").number("id"));
}

// Includes shapes in nested groups and in all branches of alternatives. An id that occurs twice is
// counted once.
std::set<uint32_t> ShapeIdsIn(XmlSource element) {
    std::set<uint32_t> ids;
    for (const XmlSource& each : element.descendants("cNvPr"))
        ids.insert(static_cast<uint32_t>(each.number("id")));
    return ids;
}

// Tables with missing cells, and diagrams, have group frames.
bool CanGive(XmlSource element, const CFrame& frame) {
    const std::string_view name = element.name();
    if (name == "graphicFrame") return true;
    const XmlSource bent = element.child("txBody").child("bodyPr").child("prstTxWarp");
    // A frame with children needs a group or a shape with warped text; one without needs a shape,
    // connector or picture, and may not be a table.
    return frame.getChildren() ? name == "grpSp" || bent  // on a shape that is seen itself
                               : !frame.getTable() && (name == "sp" || name == "cxnSp" || name == "pic");
}

bool IsGroupsOwn(XmlSource child) { return child.name() == "nvGrpSpPr" || child.name() == "grpSpPr"; }

// The name of the child with its transform; empty if the transform is a direct child.
std::string_view PropertiesOf(XmlSource shape) {
    const std::string_view name = shape.name();
    return name == "grpSp" ? "grpSpPr" : name == "graphicFrame" || name == "contentPart" ? "" : "spPr";
}

// Empty for a shape without a transform, such as a placeholder that takes its place from the
// layout.
XmlSource PlaceOf(XmlSource shape) {
    return (PropertiesOf(shape).empty() ? shape : shape.child(PropertiesOf(shape))).child("xfrm");
}

// Replaces the transform where it stands, or adds one, if necessary together with the properties
// element that holds it. A transform that is a direct child belongs to the presentation namespace,
// so it is renamed to p:xfrm.
std::string WithPlace(XmlSource shape, const std::string& place) {
    if (const XmlSource own = PlaceOf(shape)) return Replaced(shape.text, own.text, place);
    const std::string_view name = PropertiesOf(shape);
    if (name.empty()) return WithChild(shape, "xfrm", XmlSource{place}.withName("p:xfrm"));
    const std::string empty = "<p:" + std::string(name) + "/>";
    const std::string properties =
        WithChild(shape.child(name) ? shape.child(name) : XmlSource{empty}, "xfrm", place);
    return WithChild(shape, name, properties);
}

// Takes the element's own transform as the state before, so that every difference from the new
// place is carried over, not only what was changed since reading.
std::string WithNewPlace(XmlSource shape, XmlSource place) {
    const XmlSource own = PlaceOf(shape);
    return WithPlace(shape, own ? MergeElement(own, {own, place}) : place.withName("a:xfrm"));
}

// Applies the scaling and shift from one box to the other to a transform.
std::string Mapped(XmlSource place, const VxRect& from, const VxRect& to) {
    // Only off and ext are mapped. The chOff and chExt of a group stay, so its members follow the
    // group without being changed themselves.
    const auto mapAxis = [&](const std::string& text, const char* start, const char* size, int32_t low,
                             int32_t high, int32_t newLow, int32_t newHigh) {
        // An empty source box gives a scale of 1, and so a mere shift; callers pass a box of zeros
        // for that. From 100..300 to 200..600 the scale is 2, and a start at 150 goes to 200 + 2 *
        // 50 = 300, all in twips here.
        const double scale = high > low ? (1.0 * newHigh - newLow) / (1.0 * high - low) : 1;
        return XmlSource{text}.withChildren([&](XmlSource child) {
            const auto scaled = [&](int64_t length) {
                return std::llround(static_cast<double>(length) * scale);
            };
            return child.name() == "off"
                       ? child.withNumber(start, ToEmu(newLow) + scaled(child.number(start) - ToEmu(low)))
                   : child.name() == "ext" ? child.withNumber(size, scaled(child.number(size)))
                                           : std::string(child.text);
        });
    };
    return mapAxis(mapAxis(std::string(place.text), "x", "cx", from.left, from.right, to.left, to.right), "y",
                   "cy", from.top, from.bottom, to.top, to.bottom);
}

// In EMU.
ShapePose PoseOf(XmlSource transform, const char* offset = "off", const char* extent = "ext") {
    // The file has angles in 60000ths of a degree, so 5400000 becomes 90.
    constexpr int64_t kDegree = 60000;
    const XmlSource start = transform.child(offset), size = transform.child(extent);
    const auto length = [](XmlSource pair, const char* side) {
        return static_cast<double>(pair.number(side));
    };
    const auto isOn = [&](const char* flag) {
        const std::string_view value = transform.attribute(flag).value_or("");
        // Both spellings are valid for a boolean in XML Schema.
        return value == "1" || value == "true";
    };
    return ShapePose::fromDrawingMl(length(start, "x"), length(start, "y"), length(size, "cx"),
                                    length(size, "cy"), ToInt(transform.number("rot") / kDegree),
                                    isOn("flipH"), isOn("flipV"));
}

// The children of the element are dropped as well, such as the one for fitting the text. The text
// of an attribute is appended without a separator, so it has to bring its leading space.
std::string WithoutInsets(XmlSource box) {
    std::string attributes;
    for (const XmlSource::Attribute& each : box.attributes())
        if (!each.name.ends_with("Ins")) attributes += each.text;
    return "<a:bodyPr" + attributes + "/>";
}

// Removes everything that depends on position and size.
std::string LooksOf(std::string description) {
    // The elements are removed at every depth, so the members of a group are compared without
    // their places too.
    for (const char* name : {"xfrm", "custGeom", "prstGeom"})
        description = XmlSource{description}.withDescendants(name, [](XmlSource) { return std::string(); });
    return XmlSource{description}.withDescendants("bodyPr", WithoutInsets);
}

std::string NamespacesOf(XmlSource element) {
    std::string declarations;
    for (const XmlSource::Attribute& each : element.attributes())
        if (each.name.starts_with("xmlns:")) declarations += each.text;
    return declarations;
}

// The declarations are put on a helper element so that they can be read as attributes. A prefix
// that the element declares itself is left alone: its own declaration is the one that applies, and
// an attribute may not occur twice.
std::string WithDeclarations(std::string element, const std::string& declarations) {
    const std::string holder = "<x" + declarations + "/>";
    for (const XmlSource::Attribute& each : XmlSource{holder}.attributes())
        if (!XmlSource{element}.attribute(each.name))
            element = XmlSource{element}.withAttribute(each.name, each.value);
    return element;
}

// ---- Frames

void CollectFrames(const std::vector<CFrame*>& frames, std::vector<CFrame*>& all) {
    // A frame comes before its members, so findFrames has dealt with a holder before it reaches
    // what is held.
    for (CFrame* frame : frames) {
        all.push_back(frame);
        CollectFrames(ppt::MembersOf(*frame), all);
    }
}

// Whether all members have the same positions, except for `shift`. Both groups must have the same members.
bool IsOnlyShifted(const CFrame& before, const CFrame& now, VxPoint shift, bool mayBeResized = false) {
    constexpr int32_t kRounding = 3;
    const auto isNear = [&](int32_t from, int32_t to, int32_t by) {
        // With a shift of 100, a side that was at 50 may now be at 147 to 153. The difference is
        // taken in 64 bits so that it cannot overflow. If resizing is allowed, positions do not
        // count at all, but angles and flips still do.
        return mayBeResized || std::abs(int64_t{to} - from - by) <= kRounding;
    };
    // The rectangle of a group itself is not compared, only those of its members, pairwise in
    // their order.
    if (before.getChildren() || now.getChildren())
        return std::ranges::equal(
            ppt::MembersOf(before), ppt::MembersOf(now),
            [&](CFrame* one, CFrame* other) { return IsOnlyShifted(*one, *other, shift, mayBeResized); });
    const VxRect &from = before.m_rcFrame, &to = now.m_rcFrame;
    return isNear(from.left, to.left, shift.x) && isNear(from.right, to.right, shift.x) &&
           isNear(from.top, to.top, shift.y) && isNear(from.bottom, to.bottom, shift.y) &&
           before.getRotation() == now.getRotation() &&
           before.isFlippedHorizontal() == now.isFlippedHorizontal() &&
           before.isFlippedVertical() == now.isFlippedVertical();
}

// Compares only the top left corners of the bounds. Whether the rest has moved along has to be
// asked of IsOnlyShifted.
VxPoint ShiftOf(const CFrame& before, const CFrame& now) {
    const VxRect from = BoundsOfMembers(before), to = BoundsOfMembers(now);
    return {WrapSub(to.left, from.left), WrapSub(to.top, from.top)};
}

// The written geometry of a shape also depends on its size, so the frames are compared.
bool HasSameForm(const CFrame& before, const CFrame& now) {
    const CPresetShape *one = before.m_pShapeAttr.get(), *other = now.m_pShapeAttr.get();
    // Two frames without a preset shape have the same form; if only one has a preset shape, they
    // differ.
    return one && other ? one->m_nKind == other->m_nKind && one->m_AdjustValues == other->m_AdjustValues
                        : one == other;
}

// ---- Changes

std::string WithMergedLink(XmlSource shape, const Change& change) {
    // The id, name and description stay those of the file. Only the rest of cNvPr, such as a link,
    // takes part in the merge.
    const XmlSource own = IdentityOf(shape).child("cNvPr");
    const Change identity = Change{IdentityOf(change.before), IdentityOf(change.after)}.child("cNvPr");
    return Replaced(shape.text, own.text, MergeElement(own, identity, "id name descr"));
}

// Outside its group, a shape cannot inherit the group's fill.
std::string WithOwnFill(XmlSource shape, XmlSource written) {
    // Does nothing unless the shape has a grpFill. The replacement comes from the description of
    // the frame, and if that has no fill, the element stays as it is.
    const XmlSource inherited = shape.child("spPr").child("grpFill");
    for (const XmlSource& fill : written.child("spPr").children())
        if (inherited && fill.name().ends_with("Fill"))
            return Replaced(shape.text, inherited.text, fill.text);
    return std::string(shape.text);
}

// A second version of the picture in another format, as some programs write it, is removed.
std::string WithMergedPicture(XmlSource picture, const Change& change) {
    const XmlSource choices = picture.child("AlternateContent");
    // The content of the fallback takes the place of the whole alternative, so that its blipFill
    // is a direct child of the picture for the merge.
    const std::string plain = Replaced(picture.text, choices.text, choices.child("Fallback").content());
    return WithMergedChild({plain}, "blipFill", change);
}

// The shape with formulas that is shown instead of its fallback (GroupShapeHandler::restoreFormulas); nothing
// for others.
XmlSource ShapeWithFormulas(XmlSource element) {
    const XmlSource choice = element.child("Choice");
    const std::vector<XmlSource> shapes = choice.children(), pictured = element.child("Fallback").children();
    // Both branches must stand for a single shape of the same kind, so that one frame can answer
    // for both. A missing fallback is accepted, and then there is no picture to keep.
    const bool isShown = choice.attribute("Requires") == "a14" && shapes.size() == 1 &&
                         !shapes[0].descendants("oMath").empty() && pictured.size() <= 1 &&
                         (pictured.empty() || pictured[0].name() == shapes[0].name());
    return isShown ? shapes[0] : XmlSource();
}

// Formulas are only allowed where programs that know none have something else.
std::string FormulaBranches(const std::string& shape, const std::string& plain) {
    // Both prefixes are declared here, so the result can stand where neither is known.
    return R"(<mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006">)"
           R"(<mc:Choice xmlns:a14="http://schemas.microsoft.com/office/drawing/2010/main" Requires="a14">)" +
           shape + "</mc:Choice><mc:Fallback>" + plain + "</mc:Fallback></mc:AlternateContent>";
}

XmlSource TableOf(XmlSource shape) { return shape.child("graphic").child("graphicData").child("tbl"); }

// A shape that was only moved, or got another geometry or other insets, has changed but has the
// same looks.
bool HasOtherLooks(const Change& change) {
    return !change.isNone() &&
           LooksOf(std::string(change.before.text)) != LooksOf(std::string(change.after.text));
}

bool HasOtherText(const Change& change) { return HasOtherLooks(change.child("txBody")); }

bool HasOtherPicture(const Change& change) {
    // Only the reference to the image counts; other changes to the fill of the picture are merged
    // by rewriteShape.
    const Change blip = change.child("blipFill").child("blip");
    return blip.before.attribute("r:embed") != blip.after.attribute("r:embed");
}

}  // namespace

ShapeRewriter::ShapeRewriter(PartRelations& relations, XmlSource tree, const std::vector<CFrame*>& asRead)
    : m_relations(relations), m_writer(relations), m_tree{tree, tree} {
    // All ids of the file are taken before anything is written, so that a new shape cannot get the
    // id of an existing one. The frames as read must outlive the rewriter, since the index keeps
    // pointers to them.
    m_writer.takenIds.merge(ShapeIdsIn(tree));
    // A connector may still name a shape that was deleted, and would then end at a new one.
    for (const char* end : {"stCxn", "endCxn"})
        for (const XmlSource& each : tree.descendants(end))
            m_writer.takenIds.insert(static_cast<uint32_t>(each.number("id")));
    index(m_tree, asRead, 0);
}

// Ids in files may not be unique: shapes with the same id are matched with their frames in order.
void ShapeRewriter::index(SourceShape& group, const std::vector<CFrame*>& asRead, int depth) {
    // Gathers the prefixes declared on the groups above a shape, which it needs once it is written
    // outside them. Those of the tree itself are left out, as shapes stay inside the tree.
    const std::string namespaces = depth > 0 ? group.namespaces + NamespacesOf(group.shape) : "";
    for (const XmlSource& child : group.shape.children()) {
        if (IsGroupsOwn(child) || child.name() == "extLst") continue;
        std::vector<XmlSource> fallback = child.child("Fallback").children();
        // A member has the element as it stands in the tree and the shape in it that gave the
        // frame. For a plain shape both are the same, so comparing their texts later tells whether
        // there is something around the shape.
        if (const XmlSource shown = ShapeWithFormulas(child)) {
            group.members.push_back({child, shown, fallback.empty() ? XmlSource() : fallback[0], namespaces});
            continue;
        }
        if (const XmlSource control = FormControlOf(child)) {
            group.members.push_back({child, control.child("pic"), {}, namespaces});
            continue;
        }
        const XmlSource choice = child.child("Choice");
        // Without a fallback, the single shape of an a14 choice takes its role. The empty fallback
        // is how rewriteBranches recognises this case later.
        if (fallback.empty() && choice.attribute("Requires") == "a14" && choice.children().size() == 1)
            fallback = choice.children();
        if (fallback.size() <= 1)
            group.members.push_back({child, fallback.empty() ? child : fallback[0], {}, namespaces});
        // Several shapes in one fallback have a frame each, so they become separate members, and
        // the alternative around them is given up. What it declared is remembered for each of
        // them.
        for (size_t i = 0; fallback.size() > 1 && i < fallback.size(); ++i)
            group.members.push_back({fallback[i], fallback[i], {}, namespaces + NamespacesOf(child)});
    }
    // Entries with the same key stay in the order of insertion. If two shapes have id 4, the first
    // takes the first suitable frame with id 4, and the second the next.
    std::multimap<uint32_t, CFrame*> frames;
    for (CFrame* frame : asRead) frames.emplace(frame->m_nShapeId, frame);
    // From here on, pointers to members are handed out, to m_unclaimed and to the groups below.
    // The list is complete by now and may not grow again, as that would move the members.
    for (SourceShape& member : group.members) {
        member.group = &group;
        const uint32_t id = IdOf(member.shape);
        const auto [first, end] = frames.equal_range(id);
        const auto frame =
            std::find_if(first, end, [&](const auto& entry) { return CanGive(member.shape, *entry.second); });
        // Such an element keeps a null asRead, by which writeMembers knows that it has to copy it.
        if (frame == end) continue;
        // Taking the frame out of the map keeps a second shape with the same id from getting it
        // too.
        member.asRead = frames.extract(frame).mapped();
        m_unclaimed.emplace(id, &member);
        if (member.shape.name() == "grpSp" && depth < ppt::kMaxGroupDepth)
            index(member, ppt::MembersOf(*member.asRead), depth + 1);
    }
}

// A copy of a frame refers to the same shape, and one from another slide to an arbitrary one. So frames that
// look like the shape are matched first, and a pasted frame is matched only if it looks like the shape, and
// the original was cut.
void ShapeRewriter::findFrames(const std::vector<CFrame*>& frames) {
    struct Round {
        bool takesNewFrames, wantsSameLooks;
    };
    std::vector<CFrame*> all;
    CollectFrames(frames, all);
    // The members of a diagram are not shapes of the slide.
    std::set<const CFrame*> drawn;
    // If a shape was recoloured after it was copied, its own frame is matched in the second round,
    // before the copy has a turn. If that frame was cut, the copy gets the element in the third. A
    // new frame with other looks is not matched in any round and is written anew.
    for (const auto [takesNewFrames, wantsSameLooks] : {Round{false, true}, {false, false}, {true, true}})
        for (CFrame* frame : all) {
            if (sourceOf(*frame) || drawn.contains(frame) || ppt::IsNewFrame(*frame) != takesNewFrames)
                continue;
            const auto [first, end] = m_unclaimed.equal_range(frame->m_nShapeId);
            const auto found = std::find_if(first, end, [&, wantsSame = wantsSameLooks](const auto& entry) {
                const SourceShape& source = *entry.second;
                // A group frame only matches a group frame, and a table only a table.
                if (!source.asRead->getChildren() != !frame->getChildren() ||
                    !source.asRead->getTable() != !frame->getTable())
                    return false;
                return !wantsSame || !HasOtherLooks(changeOf(*frame, source));
            });
            if (found == end) continue;
            // The element is no longer unclaimed after this, so two frames cannot share it.
            const SourceShape* source = m_sources[frame] = m_unclaimed.extract(found).mapped();
            if (source->shape.name() != "grpSp")
                for (const CFrame* held : frame->getHeldFrames(*frame->getOwnerDocument()))
                    drawn.insert(held);
        }
}

// Null for a frame without an element in the file, which has to be written anew.
const ShapeRewriter::SourceShape* ShapeRewriter::sourceOf(const CFrame& frame) const {
    const auto found = m_sources.find(&frame);
    return found != m_sources.end() ? found->second : nullptr;
}

const std::string& ShapeRewriter::describe(CFrame& frame, const SourceShape& source) {
    // The text is kept for each frame, since matching and rewriting ask for it many times. A frame
    // must not change while the rewriter is in use, or its old description would be compared.
    std::string& text = m_descriptions[&frame];
    if (!text.empty()) return text;
    // A separate writer leaves the ids of m_writer alone, so describing a frame uses up none of
    // them.
    SlideShapeWriter writer(m_relations);
    if (frame.getTable()) {
        // Both states of the table are described in the direction of the table in the file, so
        // that the difference between them fits that table.
        const std::string_view direction = TableOf(source.shape).child("tblPr").attribute("rtl").value_or("");
        writer.mirrorsTables = direction == "1" || direction == "true";
    }
    return text = writer.writeFrame(frame);
}

// Neither side is the text of the file. Where the writer expresses something differently from the
// file, it does so on both sides, and no change appears.
Change ShapeRewriter::changeOf(CFrame& frame, const SourceShape& source) {
    return {{describe(*source.asRead, source)}, {describe(frame, source)}};
}

bool ShapeRewriter::takesChange(XmlSource element, CFrame& frame, const SourceShape& source) {
    const Change change = changeOf(frame, source);
    // A diagram is kept as one as long as its shapes match its data.
    if (frame.getChildren()) return !HasOtherLooks(change) && IsOnlyShifted(*source.asRead, frame, {}, true);
    const auto kindOf = [](XmlSource shape) { return shape.name() == "cxnSp" ? "sp" : shape.name(); };
    // A shape and a connector count as the same kind. Other text needs an sp and another image a
    // pic, so a connector that was given text is refused here and then written anew.
    return kindOf(change.before) == kindOf(change.after) &&
           (element.name() == "sp" || !HasOtherText(change)) &&
           (element.name() == "pic" || !HasOtherPicture(change));
}

// True if the group has the same members in the same order, each still tied to its own element and
// with no change that this element cannot take. Members may have been edited; nested groups are
// checked in the same way.
bool ShapeRewriter::keepsMembers(const CFrame& group, const SourceShape& source) {
    return std::ranges::equal(ppt::MembersOf(*source.asRead), ppt::MembersOf(group),
                              [&](CFrame* before, CFrame* now) {
                                  const SourceShape* member = sourceOf(*now);
                                  if (!member || member->asRead != before) return false;
                                  return member->members.empty() ? takesChange(member->shape, *now, *member)
                                                                 : keepsMembers(*now, *member);
                              });
}

std::string ShapeRewriter::rewrite(const std::vector<CFrame*>& frames) {
    // Has to come first, since writing asks sourceOf for each frame.
    findFrames(frames);
    const std::string tree = writeMembers(&m_tree, frames, Placing::merged);
    // What is left are the ids that the new tree lacks: with 2, 3, 4 before and 2, 4, 5 now, only
    // 3 is deleted. A shape written anew under its old id does not count as deleted.
    timing.deletedShapes = ShapeIdsIn(m_tree.shape);
    for (const uint32_t id : ShapeIdsIn({tree})) timing.deletedShapes.erase(id);
    return tree;
}

// Returns the element of the group with these members; without a source, only the members. Elements without a
// frame approximately keep their positions in the order.
std::string ShapeRewriter::writeMembers(const SourceShape* source, const std::vector<CFrame*>& frames,
                                        Placing placing) {
    std::string content;
    const std::span<const SourceShape> members = source ? source->members : std::span<const SourceShape>();
    auto next = members.begin();
    // Copies the elements without a frame that stand before the given member. Members that had a
    // frame are passed over, as they come with their frame or were deleted. The position only
    // moves forward, so nothing is copied twice: from A, X, B with X lacking a frame, the frames
    // B, A give X, B, A.
    const auto keepUpTo = [&](const SourceShape* end) {
        for (; next != members.end() && &*next < end; ++next)
            if (!next->asRead) content += next->element.text;
    };
    for (CFrame* frame : frames) {
        // A frame from another group says nothing about the position among these members.
        if (const SourceShape* own = sourceOf(*frame); own && own->group == source) keepUpTo(own);
        content += writeFrame(*frame, source, placing);
    }
    keepUpTo(members.data() + members.size());
    if (!source) return content;
    std::string head;
    for (const XmlSource& child : source->shape.children())
        if (IsGroupsOwn(child)) head += child.text;
    // The schema wants the properties of the group before its members and the extension list after
    // them.
    return source->shape.withContent(head + content + std::string(source->shape.child("extLst").text));
}

std::string ShapeRewriter::writeFrame(CFrame& frame, const SourceShape* group, Placing placing) {
    const SourceShape* source = sourceOf(frame);
    if (!source) return writeAnew(frame, nullptr);
    // In a group that is written anew, group is null, so each member with a source counts as
    // having left.
    const bool hasLeft = source->group != group;
    if (hasLeft && FormControlOf(source->element)) return writeAnew(frame, source);
    // A shape directly in the tree has the coordinates of the slide already, so its transform can
    // be merged. One from a group has those of the group, which mean nothing outside it, so its
    // place is taken from the frame.
    if (hasLeft) placing = source->group == &m_tree ? Placing::merged : Placing::replaced;

    std::optional<std::string> text;
    // An unchanged element is copied with everything around it. Not if its place is to be
    // replaced: even an unchanged frame then needs other coordinates than the file has.
    if (placing != Placing::replaced && changeOf(frame, *source).isNone() &&
        (source->members.empty() || keepsMembers(frame, *source)))
        text = source->element.text;
    else if (source->shape.name() == "grpSp")
        text = rewriteGroup(frame, *source, placing);
    else
        text = rewriteBranches(frame, *source, placing);
    if (!text) return writeAnew(frame, source);
    if (hasLeft) text = WithOwnFill({*text}, {describe(frame, *source)});
    const bool isAlone = source->element.text == source->shape.text && !frame.getChildren();
    // The shape had no alternative of its own, because the one for its formulas was around a group
    // above. Outside that group it needs one.
    if (hasLeft && isAlone && !XmlSource{*text}.descendants("oMath").empty())
        text = FormulaBranches(*text, describe(frame, *source));
    return WithDeclarations(*text, source->namespaces);
}

// If it replaces a source element it gets the same id, and so keeps its animations.
std::string ShapeRewriter::writeAnew(CFrame& frame, const SourceShape* source) {
    // Releases the id so that the writer can give it to this frame again; otherwise it would count
    // as taken by the element that is being replaced.
    if (source && frame.m_nShapeId > 1) m_writer.takenIds.erase(frame.m_nShapeId);
    if (!frame.getChildren()) return m_writer.writeFrame(frame);
    const std::string group = m_writer.writeEmptyGroup(frame);
    // Members that have elements in the file still use them, but with coordinates of the slide, as
    // in the new group.
    const std::string members = writeMembers(nullptr, ppt::MembersOf(frame), Placing::replaced);
    return WithOwnAngle(XmlSource{group}.withContent(std::string(XmlSource{group}.content()) + members),
                        getSeenAngle(frame));
}

// A group whose members keep their elements and places has its own coordinates for them. Otherwise they
// become those of the slide, which the frames have.
std::string ShapeRewriter::rewriteGroup(CFrame& frame, const SourceShape& source, Placing placing) {
    const VxPoint shift = ShiftOf(*source.asRead, frame);
    // The space is kept if a group further up takes care of the movement, or if this group has
    // moved as a whole. The second case needs a chExt, as without it the group has no space of its
    // own that could be moved.
    const bool keepsSpace = placing == Placing::kept ||
                            (placing == Placing::merged && PlaceOf(source.shape).child("chExt") &&
                             keepsMembers(frame, source) && IsOnlyShifted(*source.asRead, frame, shift));
    const Change change = changeOf(frame, source);
    const std::string members =
        writeMembers(&source, ppt::MembersOf(frame), keepsSpace ? Placing::kept : Placing::replaced);
    std::string group = WithMergedLink({members}, change);
    if (!keepsSpace)
        group = WithOwnAngle(WithNewPlace({group}, PlaceOf(change.after)), getSeenAngle(frame));
    else if (placing == Placing::merged && shift != VxPoint())
        group = WithPlace({group}, Mapped(PlaceOf({group}), {0, 0, 0, 0}, {shift, shift}));
    if (source.pictured) return writeFormulaBranches(group, frame, source);
    // An alternative around the group that is not for formulas is given up, and the group takes
    // over its declarations.
    return source.element.text == source.shape.text ? group
                                                    : WithDeclarations(group, NamespacesOf(source.element));
}

// Programs that know no formulas see their pictures as long as only the place has changed, and then the text.
std::string ShapeRewriter::writeFormulaBranches(const std::string& shape, CFrame& frame,
                                                const SourceShape& source) {
    // A group has only moved if all its members have the same shift; otherwise the picture of the
    // fallback would no longer match.
    const bool isOnlyMoved =
        !HasOtherLooks(changeOf(frame, source)) &&
        (!frame.getChildren() || (keepsMembers(frame, source) &&
                                  IsOnlyShifted(*source.asRead, frame, ShiftOf(*source.asRead, frame))));
    const XmlSource other = isOnlyMoved ? source.pictured : XmlSource{describe(frame, source)};
    const XmlSource place = PlaceOf(other);
    // The fallback goes where the shape is now, but keeps its own chOff and chExt, since the
    // members inside it are placed in that space.
    const std::string fallback =
        place ? WithPlace(other, MergeElement(place, {place, PlaceOf({shape})}, "chOff chExt"))
              : std::string(other.text);
    return source.element.withChildren(
        [&](XmlSource branch) { return branch.withContent(branch.name() == "Choice" ? shape : fallback); });
}

// Its transform as if it were in no group.
std::string ShapeRewriter::placeOnSlide(const SourceShape& source) {
    const XmlSource own = PlaceOf(source.shape);
    std::vector<XmlSource> groups;
    // Goes from the inside out and ends at the tree, the only source without a group. Groups that
    // define no space are skipped, as they change no coordinates.
    for (const SourceShape* group = source.group; group->group; group = group->group)
        if (const XmlSource place = PlaceOf(group->shape); place.child("chExt")) groups.push_back(place);
    // Each transform gets a pointer to the one around it, so the outermost is made first.
    // Appending to a deque leaves its elements where they are, while a vector could move them and
    // break the pointers.
    std::deque<GroupTransform> transforms;
    for (const XmlSource& group : groups | std::views::reverse)
        transforms.emplace_back(PoseOf(group), PoseOf(group, "chOff", "chExt"),
                                transforms.empty() ? nullptr : &transforms.back());
    if (transforms.empty()) return std::string(own.text);
    const ShapePose pose = transforms.back().apply(PoseOf(own));
    const auto withPair = [](XmlSource pair, const char* one, double x, const char* other, double y) {
        const std::string half = pair.withNumber(one, std::llround(x));
        return XmlSource{half}.withNumber(other, std::llround(y));
    };
    return own.withChildren([&](XmlSource child) {
        // The pose has the centre, the file the top left corner: a centre at 500 and a width of
        // 200 give an x of 400. Angle and flips stay as they are in the element.
        return child.name() == "off"
                   ? withPair(child, "x", pose.x - pose.width / 2, "y", pose.y - pose.height / 2)
               : child.name() == "ext" ? withPair(child, "cx", pose.width, "cy", pose.height)
                                       : std::string(child.text);
    });
}

std::optional<std::string> ShapeRewriter::rewriteDiagram(CFrame& frame, const SourceShape& source,
                                                         Placing placing) {
    const CFrame& before = *source.asRead;
    if (!takesChange(source.shape, frame, source)) return std::nullopt;
    // The group around it does the moving, so the diagram is not touched.
    if (placing == Placing::kept) return std::string(source.shape.text);
    const VxPoint shift = ShiftOf(before, frame);
    const XmlSource place = PlaceOf(source.shape);
    const VxRect from = BoundsOfMembers(before), to = BoundsOfMembers(frame);
    // Outside its group, the transform is first converted to coordinates of the slide, since the
    // bounds that it is mapped with are in those.
    const std::string own = placing == Placing::replaced ? placeOnSlide(source) : std::string(place.text);
    // A mere shift is not mapped from box to box, as rounding in the bounds would then change the
    // size a little and make the diagram count as resized.
    const std::string moved = IsOnlyShifted(before, frame, shift)
                                  ? Mapped({own}, {0, 0, 0, 0}, {shift, shift})
                                  : Mapped({own}, from, to);
    const auto scaleOf = [&](const char* side) {
        return static_cast<double>(XmlSource{moved}.child("ext").number(side)) /
               static_cast<double>(std::max<int64_t>(place.child("ext").number(side), 1));
    };
    // The data of a diagram is in a part of its own, to which r:dm refers. It cannot be changed
    // from here, so the factors are left for the caller.
    const XmlSource parts = source.shape.child("graphic").child("graphicData").child("relIds");
    if (parts && (scaleOf("cx") != 1 || scaleOf("cy") != 1))
        resizedDiagrams.push_back(
            {std::string(parts.attribute("r:dm").value_or("")), scaleOf("cx"), scaleOf("cy")});
    return WithPlace(source.shape, moved);
}

// The alternative for newer programs is changed like the fallback, or removed if that is not possible.
std::optional<std::string> ShapeRewriter::rewriteBranches(CFrame& frame, const SourceShape& source,
                                                          Placing placing) {
    const std::optional<std::string> shape = frame.getChildren()
                                                 ? rewriteDiagram(frame, source, placing)
                                                 : rewriteShape(source.shape, frame, source, placing);
    // Either the change was refused, and the caller writes the frame anew, or nothing surrounds
    // the shape and the result is complete.
    if (!shape || source.element.text == source.shape.text) return shape;
    if (source.pictured) return writeFormulaBranches(*shape, frame, source);
    if (FormControlOf(source.element)) return Replaced(source.element.text, source.shape.text, *shape);
    // Here the shape came from the choice itself, so that is where the new one goes.
    if (source.element.child("Fallback").children().empty())
        return source.element.withChildren([&](XmlSource branch) {
            return branch.name() == "Choice" ? branch.withContent(*shape) : std::string(branch.text);
        });
    // Other text is not carried over to the choice, so the alternative is given up from the start
    // in that case.
    bool isInStep = !frame.getChildren() && !HasOtherText(changeOf(frame, source));
    const std::string all = source.element.withChildren([&](XmlSource branch) {
        if (branch.name() == "Fallback") return branch.withContent(*shape);
        return branch.withChildren([&](XmlSource choice) {
            // A single refusal turns this off for all that follows. The half-finished alternative
            // is then discarded, and the shape stands alone with the declarations that were around
            // it.
            const auto rewritten = isInStep ? rewriteShape(choice, frame, source, placing) : std::nullopt;
            isInStep = rewritten.has_value();
            return rewritten.value_or("");
        });
    });
    return isInStep ? all : WithDeclarations(*shape, NamespacesOf(source.element));
}

// Paragraphs that are on another level now go on following the master: the file gets their new levels first,
// and then what makes them look other than it would show them there.
RewrittenText ShapeRewriter::rewriteText(XmlSource shape, const Change& text,
                                         const ppt::TextAsRead& asRead) const {
    const XmlSource source = shape.child("txBody");
    // Text that was fitted on reading was scaled by this factor, so the source gets it before the
    // merge. A factor of 0 stands for unscaled text.
    const std::string scaled =
        source && asRead.isFitted
            ? WithFontScale(source, asRead.fittedScale != 0 ? asRead.fittedScale : kWholeText)
            : std::string(source.text);
    const XmlSource own{scaled};
    RewrittenText all = RewriteText(own, text, TextChanges::all, asRead);
    // The full merge is enough if no paragraph has changed its level, or if the shape cannot be
    // read again.
    if (!all.hasOtherLevels || !readAgain || asRead.fittedScale != 0 || asRead.isBlockCentred) return all;
    RewrittenText levelled = RewriteText(own, text, TextChanges::charactersAndLevels);
    // Reading the shape with only its new characters and levels shows how the text would look by
    // inheritance alone. Just the difference between that and the frame is then written as direct
    // formatting.
    const std::string before = readAgain(WithChild(shape, "txBody", levelled.body));
    const XmlSource body = XmlSource{before}.child("txBody");
    if (!body) return all;
    levelled.body = RewriteText({levelled.body}, {body, text.after}).body;
    return levelled;
}

// Nothing for a change that this kind of element does not support.
std::optional<std::string> ShapeRewriter::rewriteShape(XmlSource element, CFrame& frame,
                                                       const SourceShape& source, Placing placing) {
    if (!takesChange(element, frame, source)) return std::nullopt;
    const Change change = changeOf(frame, source), text = change.child("txBody"),
                 place{PlaceOf(change.before), PlaceOf(change.after)};
    std::string shape = WithMergedLink(element, change);
    const XmlSource own = PlaceOf(element);
    // A placeholder without a size of its own has nothing to merge with, so it gets the whole
    // place once it is moved. As long as it is not, it goes on inheriting its place.
    if (placing == Placing::replaced || (placing == Placing::merged && !place.isNone() && !own.child("ext")))
        shape = WithNewPlace({shape}, place.after);
    else if (placing == Placing::merged && !place.isNone())
        shape = WithPlace({shape}, MergeElement(own, place));
    if (PropertiesOf(element) == "spPr")
        shape = WithMergedChild({shape}, "spPr", change,
                                HasSameForm(*source.asRead, frame) ? "xfrm custGeom prstGeom" : "xfrm");
    // An embedded object looks as its picture does, which has the place of the object once more.
    if (element.name() == "graphicFrame") {
        const std::string placed(PlaceOf({shape}).text);
        shape = XmlSource{shape}.withDescendants("pic", [&](XmlSource picture) {
            const std::string merged = WithMergedChild(picture, "spPr", change, "xfrm custGeom prstGeom");
            // If the object has not moved, the place of its picture stays as it is in the file,
            // even where the two differ.
            return placed == own.text ? merged : WithNewPlace({merged}, {placed});
        });
    }
    if (element.name() == "pic" && !change.child("blipFill").isNone())
        shape = WithMergedPicture({shape}, change);
    // A shape without a text body gets none just because the insets differ, as these do not count
    // as other text.
    if (element.name() == "sp" && !text.isNone() && (HasOtherText(change) || element.child("txBody"))) {
        RewrittenText body = rewriteText(element, text, texts[source.asRead]);
        shape = WithChild({shape}, "txBody", body.body);
        // Animations can refer to paragraphs by their index, so the caller needs to know where
        // each has gone.
        timing.paragraphs[frame.m_nShapeId] = std::move(body.paragraphs);
    }
    // Only the table is exchanged, so the rest of the graphic frame stays as it was.
    if (const XmlSource table = TableOf({shape}); table && frame.getTable())
        return Replaced(shape, table.text,
                        RewriteTable(table, {TableOf(change.before), TableOf(change.after)}));
    const Change graphic = change.child("graphic");
    // Any other graphic that has changed is not merged but replaced by the described one.
    return graphic.isNone() ? shape : WithChild({shape}, "graphic", graphic.after.text);
}

}  // namespace kx::pptx
