/*
 * Merges the edited frames of a slide into its original drawing and copies the records of shapes
 * that have not changed. The constructor first takes unchanged footers out of the edited frames;
 * rewriteDrawing then indexes the source shapes by id, pairs them with their frames, and writes
 * the frames in their present order. For each one, writeFrame chooses between copying the record,
 * patching it and writing a new shape. Comparisons go through m_comparer and scratch tables,
 * output through m_writer and the tables of the file. The background and the texts as read must be
 * set before rewriteDrawing, which uses both.
 */
#include "engine/ppt/write/drawing_patch.h"

#include <algorithm>

#include "engine/office/art/build_shape.h"
#include "engine/office/art/merge_shape.h"
#include "engine/ppt/read/shape_looks.h"
#include "engine/ppt/save/slide_frames.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/table/table.h"

namespace kx::ppt {

namespace {

using art::COfficeArtShape;
using art::CShapePropTable;
using art::Property;

constexpr uint32_t kFlips = COfficeArtShape::kFlipH | COfficeArtShape::kFlipV;

// The atom holds the shape id first and then the flags, so four bytes are skipped. Records of
// another type leave the reader empty and fail the length check.
bool IsBackground(const art::Record& record) {
    ByteReader ids = record.type == art::kSpContainer ? BodyOf(record.body, art::kFSP) : ByteReader();
    return ids.left() >= 2 * sizeof(uint32_t) &&
           (ids.skip(sizeof(uint32_t)), ids.u32() & COfficeArtShape::kBackground);
}

// Includes the members of groups and the cells of tables, each after its parent.
void CollectFrames(const std::vector<CFrame*>& frames, std::vector<CFrame*>& all) {
    for (CFrame* frame : frames) {
        all.push_back(frame);
        CollectFrames(frame->getTable() ? frame->getTable()->getCellFrames() : MembersOf(*frame), all);
    }
}

std::vector<CFrame*> WithAllHeld(const std::vector<CFrame*>& frames) {
    std::vector<CFrame*> all;
    CollectFrames(frames, all);
    return all;
}

// ---- Properties

// [MS-ODRAW] 2.4.8 MSOANCHOR: each side has one for text that is also centred as a block.
constexpr uint32_t kTopCentred = 3;

// Copies the original table of properties, with the table rows and the metroBlob of the new one. Newer
// programs read the shape from the metroBlob, so the original one would hide the changes.
void WriteTertiaryTable(CStream& out, ByteReader shape, const Bytes& newTable) {
    const CShapePropTable none;
    CShapePropTable table, own;
    for (const art::Record& record : RecordsOf(shape, art::kTertiaryFOPT)) table.read(record);
    for (const art::Record& record : RecordsOf(ByteReader(newTable), art::kTertiaryFOPT)) own.read(record);
    // The rows are merged only if the new table has them, so those of the file stay otherwise. The
    // metroBlob is merged without such a check, as an old one must not outlive the change.
    if (own.has(Property::tableRowProperties))
        art::MergeProperty(Property::tableRowProperties, none, own, table);
    art::MergeProperty(Property::metroBlob, none, own, table);
    if (!table.entries().empty()) table.serialize(out, art::kTertiaryFOPT);
}

// A text box counts as a rectangle, so a change between these two still patches the original
// record instead of replacing it. A group never matches a single shape.
bool IsSameForm(const PptShapeRecord& a, const PptShapeRecord& b) {
    const auto formOf = [](int32_t type) {
        return type == CPresetShape::kTextBox ? CPresetShape::kRectangle : type;
    };
    return formOf(a.shapeType) == formOf(b.shapeType) && a.has(a.kGroup) == b.has(b.kGroup);
}

// What has changed of a shape since it was read.
struct ShapeChange {
    PptShapeRecord before, now;
    std::set<Property> properties;  // those with another value
    bool wasBlockCentred = false;   // the text was centred as a whole
    bool hasNewText = false;

    // New text gets the alignments that are seen, instead of those in a centred block.
    bool losesCentre() const { return wasBlockCentred && hasNewText; }
    TextChange ofText(const DocumentTables& tables, bool carriesFormats) const {
        return {.before = before.text,
                .after = now.text,
                .tables = tables,
                .carriesFormats = carriesFormats,
                .replacesAlignments = losesCentre()};
    }
};

ShapeChange FindChange(ShapeWriter& comparer, CFrame& asRead, CFrame& edited, const TextAsRead& text,
                       bool isMember) {
    // Both frames pass through the same converter with the same isMember, so whatever the
    // conversion cannot express is missing on both sides and does not count as a change.
    ShapeChange change{.before = comparer.convertFrameToShape(asRead, isMember),
                       .now = comparer.convertFrameToShape(edited, isMember),
                       .wasBlockCentred = text.isBlockCentred};
    change.properties = art::ChangedProperties(change.before.properties, change.now.properties);
    change.hasNewText = change.now.text != change.before.text;
    return change;
}

// The original shape with the changes.
COfficeArtShape MergeShape(ByteReader source, const ShapeChange& change) {
    const CShapePropTable &before = change.before.properties, &now = change.now.properties;
    COfficeArtShape shape = *art::COfficeArtReader::readShape(source);
    // Only the flips and the child flag follow the edited frame. The other flags keep their values
    // from the file.
    shape.flags = (shape.flags & ~(kFlips | shape.kChild)) | (change.now.flags & (kFlips | shape.kChild));
    shape.groupRect = change.now.groupRect;
    // No anchor is kept here, because rewriteShape writes one itself after the shape's own
    // records.
    shape.childAnchor.reset();
    // Starts again from the primary tables alone, since rewriteShape writes the secondary and
    // tertiary ones separately. Only changed properties are then merged, so values that the
    // conversion to frames does not know survive.
    shape.properties = {};
    for (const art::Record& table : RecordsOf(source, art::kFOPT)) shape.properties.read(table);
    for (const Property id : change.properties) art::MergeProperty(id, before, now, shape.properties);
    // Without it, the master's would count.
    if (change.properties.contains(Property::WrapText))
        shape.properties.addProperty(Property::WrapText, now.get(Property::WrapText).value_or(0));
    // While the text stays the same, a centred block remains one: a new anchor of 1, the middle,
    // is stored as 1 + 3 = 4, the centred middle. With new text the plain 1 is stored, as the
    // centring then goes into the alignments of the paragraphs.
    const uint32_t anchor = now.get(Property::anchorText).value_or(0);
    if (change.losesCentre())
        shape.properties.addProperty(Property::anchorText, anchor);
    else if (change.wasBlockCentred && change.properties.contains(Property::anchorText))
        shape.properties.addProperty(Property::anchorText, anchor + kTopCentred);
    // What was smaller and still is, its reader has made so, and will again.
    const bool wasSmaller = before.get(art::fFitTextToShape) == true,
               isSmaller = now.get(art::fFitTextToShape) == true;
    if (change.hasNewText && !(wasSmaller && isSmaller))
        shape.properties.set(art::fFitTextToShape, isSmaller);
    return shape;
}

}  // namespace

PptDrawingRewriter::PptDrawingRewriter(CWpDocument& document, DocumentTables& tables,
                                       const PptSourceFile& source, const SlidePersistEntry& entry,
                                       std::vector<CFrame*> asRead, std::vector<CFrame*> edited)
    : m_document(document),
      m_tables(tables),
      m_source(source),
      m_entry(entry),
      m_asRead(std::move(asRead)),
      m_edited(std::move(edited)) {
    // Called from the body, when all members are initialised, because it compares frames through
    // m_comparer. It can shorten m_edited and fills droppedFooters.
    leaveOutFooters();
}

// Both are written with the shape id 0, so that only their looks are compared. An edited
// background of null is stored too: m_newBackground then holds a null pointer, which differs from
// holding nothing, the sign for no change.
void PptDrawingRewriter::setBackground(CFrame* asRead, CFrame* edited) {
    const auto describe = [&](CFrame* frame) {
        return Capture([&](CStream& out) { m_comparer.writeBackground(out, frame, 0); });
    };
    if (describe(asRead) != describe(edited)) m_newBackground = edited;
}

// These bytes serve only for comparison and do not reach the file. The scratch tables return the
// same number for the same font name or link target, so repeated calls do not make equal frames
// differ.
Bytes PptDrawingRewriter::describe(CFrame& frame) {
    return Capture([&](CStream& out) {
        m_comparer.writeFrame(out, frame, false);
        // Adjust values are missing for shapes that are written with an outline.
        for (int index = 0; frame.m_pShapeAttr && index < std::ssize(frame.m_pShapeAttr->m_AdjustValues);
             ++index)
            out << frame.m_pShapeAttr->m_AdjustValues[index].value_or(0);
    });
}

// Whether the footers from the master are in their order, and still behind all that was put in front of them.
bool PptDrawingRewriter::areFootersBehind() const {
    const auto isOfMaster = [](const CFrame* frame) {
        return frame->m_nShapeId == 0 && frame->m_nPlaceholderType >= 0;
    };
    // The position after the last footer from the master. Without such a footer it is the
    // beginning, so the loop is skipped and the result is true.
    const auto end = std::find_if(m_edited.rbegin(), m_edited.rend(), isOfMaster).base();
    // Each edited frame up to there must be found in m_asRead after the one before it. Deleted
    // frames are allowed, moved or inserted ones are not. If footers F1 and F2 and a shape A were
    // read, F2, A passes; F2, F1 fails, because the search for F1 starts behind F2.
    auto below = m_asRead.begin();
    for (auto frame = m_edited.begin(); frame != end; ++frame) {
        const auto isSame = [&](const CFrame* asRead) {
            return asRead->m_nShapeId == (*frame)->m_nShapeId &&
                   asRead->m_nPlaceholderType == (*frame)->m_nPlaceholderType;
        };
        below = std::find_if(below, m_asRead.end(), isSame);
        if (below == m_asRead.end()) return false;
        ++below;
    }
    return true;
}

// Footers from the master are not shapes of the slide unless they have been changed, have something behind
// them, or were copied: the master's are only seen on slides without such a shape.
void PptDrawingRewriter::leaveOutFooters() {
    const bool areBehind = areFootersBehind();
    for (CFrame* footer : m_asRead) {
        if (footer->m_nShapeId != 0) continue;
        // Counts shapes of the slide as well, whatever their id, so a footer that has been copied
        // is kept together with its copy.
        const bool isOnlyOne =
            std::ranges::count(m_edited, footer->m_nPlaceholderType, &CFrame::m_nPlaceholderType) == 1;
        const auto same = std::ranges::find_if(m_edited, [&](CFrame* frame) {
            return frame->m_nShapeId == 0 && frame->m_nPlaceholderType == footer->m_nPlaceholderType &&
                   describe(*frame) == describe(*footer);
        });
        // A footer taken out of m_edited is not written, and the master's goes on showing. In all
        // other cases, also when it was deleted and the count is 0, its type is noted in
        // droppedFooters.
        if (areBehind && isOnlyOne && same != m_edited.end())
            m_edited.erase(same);
        else
            droppedFooters.insert(static_cast<PlaceholderType>(footer->m_nPlaceholderType));
    }
}

// ---- Finding

void PptDrawingRewriter::indexShapes(ByteReader group, bool areMembers, int32_t depth) {
    // Each level of groups is one more recursive call, so the limit keeps a damaged file from
    // using up the stack.
    if (depth > kMaxGroupDepth) throw DamagedData("groups of shapes are nested too deeply");
    art::NextRecord(group);  // the group's own shape
    while (const auto record = art::NextRecord(group)) {
        // A nested group is entered with its whole container as the record; its own shape is
        // skipped by the call for its body. Shapes without an id are not entered, and of several
        // with the same id the first one counts.
        if (const uint32_t id = art::ShapeIdOf(*record))
            m_shapes.try_emplace(id, SourceShape{*record, areMembers});
        if (record->type == art::kSpgrContainer) indexShapes(record->body, true, depth + 1);
    }
}

// A copy of a frame refers to the same shape. It is matched only if the original frame was deleted.
void PptDrawingRewriter::matchShapes() {
    for (CFrame* frame : WithAllHeld(m_asRead)) {
        if (const auto shape = m_shapes.find(frame->m_nShapeId);
            shape != m_shapes.end() && !shape->second.asRead)
            shape->second.asRead = frame;
    }
    std::vector<CFrame*> edited = WithAllHeld(m_edited);
    // Frames that are not new come first and so claim their shapes before any copy with the same
    // id, even if the copy lies further back on the slide. Within both parts the order stays.
    std::stable_partition(edited.begin(), edited.end(),
                          [](const CFrame* frame) { return !IsNewFrame(*frame); });
    for (const CFrame* frame : edited) {
        const auto found = m_shapes.find(frame->m_nShapeId);
        SourceShape* shape = found != m_shapes.end() ? &found->second : nullptr;
        // A frame whose type has changed is not matched. Its shape then counts as deleted below,
        // and the frame is written as a new one.
        if (shape && shape->asRead && !shape->edited && shape->asRead->m_nType == frame->m_nType)
            shape->edited = frame;
    }
    for (const auto& [id, shape] : m_shapes) {
        // Shapes that never became a frame are not deleted, since the user could not see them as
        // frames; rewriteGroup copies them.
        if (!shape.asRead || shape.edited) continue;
        deletedShapes.insert(id);
        // Shapes refer to texts in the outline by index. When a shape with such a text goes, the
        // texts of the others are moved into their shapes.
        movesOutline = movesOutline || outlineIndexOf(shape.record.body);
    }
}

// The id alone is not enough, as copies share it. Only the very frame that matchShapes chose gets
// the source shape; a copy gets null and is written anew.
const PptDrawingRewriter::SourceShape* PptDrawingRewriter::findFrameByShapeId(const CFrame& frame) const {
    const auto found = m_shapes.find(frame.m_nShapeId);
    return found != m_shapes.end() && found->second.edited == &frame ? &found->second : nullptr;
}

bool PptDrawingRewriter::needsRewrite(CFrame& frame, const SourceShape& source) {
    // Finds held frames that carry the id of a source shape without being its match, such as a
    // copy put into a group. The group's record cannot be copied whole then.
    const auto isElsewhere = [&](const CFrame* held) {
        return m_shapes.contains(held->m_nShapeId) && !findFrameByShapeId(*held);
    };
    // Only asked for frames outside groups, so a source that is a member means that the frame has
    // left its group. The frame as read is never null here, because matchShapes sets the edited
    // frame only beside it.
    return source.isMember || std::ranges::any_of(WithAllHeld({&frame}), isElsewhere) ||
           describe(frame) != describe(*source.asRead);
}

std::optional<size_t> PptDrawingRewriter::outlineIndexOf(ByteReader shape) const {
    // A missing reference becomes SIZE_MAX, which fails the range check just like an index beyond
    // the outline. Both count as text that is not in the outline.
    ByteReader reference = BodyOf(BodyOf(shape, art::kClientTextbox), RT_OutlineTextRefAtom);
    const size_t index = reference.left() >= sizeof(uint32_t) ? reference.u32() : SIZE_MAX;
    return index < m_entry.outline.size() ? std::optional(index) : std::nullopt;
}

TextType PptDrawingRewriter::textTypeOf(ByteReader shape) const {
    const std::optional<size_t> index = outlineIndexOf(shape);
    // For a text in the outline the header stands there and not in the shape, so that place is
    // looked up first.
    ByteReader header =
        BodyOf(index ? m_entry.outline[*index] : BodyOf(shape, art::kClientTextbox), RT_TextHeaderAtom);
    return header.left() >= sizeof(uint32_t) ? static_cast<TextType>(header.u32()) : TextType::other;
}

// ---- Writing

// A null argument means no change.
void PptDrawingRewriter::rewriteClientData(CStream& out, ByteReader data, const std::u16string* hyperlink,
                                           const Bytes* numbering) {
    constexpr uint16_t kOnClick = 0;
    // A callback that returns true keeps its record from being copied. With new numbering, the old
    // tag of the same name is left out, while the other tags stay.
    const Bytes tags = Capture([&](CStream& each) {
        if (numbering) WriteNumberingTag(each, *numbering);
        CopyRecords(each, BodyOf(data, RT_ProgTags), [&](const art::Record& tag) {
            return numbering && ReadUnits(BodyOf(tag.body, RT_CString)) == kPP9Tag;
        });
    });
    const Bytes records = Capture([&](CStream& each) {
        // An empty string differs from null: it removes the click action and writes no other.
        // Actions with another instance than kOnClick are copied in either case.
        if (hyperlink && !hyperlink->empty())
            WriteLinkAction(each, *hyperlink, m_tables.hyperlinkId(*hyperlink));
        CopyRecords(each, data, [&](const art::Record& record) {
            // The tags are always left out of this copy, because they are written again below
            // together with the new numbering.
            return record.type == RT_ProgTags ||
                   (hyperlink && record.type == RT_InteractiveInfo && record.instance == kOnClick);
        });
        if (!tags.empty()) art::WriteContainer(each, RT_ProgTags, 0, [&] { WriteBytes(each, tags); });
    });
    if (!records.empty()) art::WriteContainer(out, art::kClientData, 0, [&] { WriteBytes(out, records); });
}

void PptDrawingRewriter::copyShape(CStream& out, const art::Record& record) {
    // Groups are opened only if texts have to be moved into members. Otherwise the record is
    // copied whole further down.
    if (movesOutline && record.type == art::kSpgrContainer) {
        RewriteContainer(out, record,
                         [&](const art::Record& member) { return copyShape(out, member), true; });
        return;
    }
    const std::optional<size_t> index = movesOutline ? outlineIndexOf(record.body) : std::nullopt;
    if (!index) return CopyRecord(out, record);
    RewriteContainer(out, record, [&](const art::Record& part) {
        // The client data is dropped where it stood and written just before the text box instead,
        // because the numbering of an outline text has to be added to it.
        if (part.type != art::kClientTextbox) return part.type == art::kClientData;
        const Bytes numbering = Capture(
            [&](CStream& bytes) { WriteBytes(bytes, m_source.findOutlineStyle9(m_entry.slideId, *index)); });
        rewriteClientData(out, BodyOf(record.body, art::kClientData), nullptr,
                          numbering.empty() ? nullptr : &numbering);
        return RewriteContainer(out, part, [&](const art::Record& text) {
            // The records of the text take the place of the reference to them.
            if (text.type == RT_OutlineTextRefAtom) WriteBytes(out, m_entry.outline[*index]);
            return text.type == RT_OutlineTextRefAtom;
        });
    });
}

// The app has notes as plain text, so the formats of the file are kept.
PatchedText PptDrawingRewriter::patchText(ByteReader shape, CFrame& frame, const TextChange& change) {
    const ByteReader textbox = BodyOf(shape, art::kClientTextbox);
    // Patching needs a text header in the file and text on both sides. Without these, or if the
    // records turn out to be damaged, the text is built from the frame alone, so a damaged text
    // does not stop the saving.
    try {
        if (FindRecord(textbox, RT_TextHeaderAtom) && !change.before.records.empty() &&
            !change.after.records.empty())
            return rewriteTextbox(textbox, change, m_tables);
    } catch (const DamagedData&) {
        NoteCaughtError("save");
    }
    ShapeText text = buildShapeText(m_document, frame, m_tables);
    return {std::move(text.records), std::move(text.numbering)};
}

void PptDrawingRewriter::rewriteShape(CStream& out, const art::Record& record, const SourceShape& source,
                                      CFrame& frame, bool isMember) {
    ShapeChange change = FindChange(m_comparer, *source.asRead, frame, texts[source.asRead], isMember);
    const PptShapeRecord &before = change.before, &now = change.now;
    // The transform of a group has been applied to the positions of its members.
    const bool isPlacedAnew = isMember || source.isMember || now.has(now.kGroup);
    // Forces the merge of the rotation even if both frames have the same one, since the file's
    // value can differ from what the frames hold once the group's transform is applied.
    if (isPlacedAnew) change.properties.insert(Property::rotation);
    // The comparer has put the picture into the scratch tables, where its index means nothing to
    // the file. Converting again with m_writer enters it into the real ones. The reference `now`
    // sees the new properties.
    if (change.properties.contains(Property::pib) || change.properties.contains(Property::fillBlip))
        change.now.properties = m_writer->convertFrameToShape(frame, isMember).properties;
    movesOutline = movesOutline || (change.hasNewText && outlineIndexOf(record.body));

    // The text first, since it may have to be moved into the shape.
    const Bytes copy = Capture([&](CStream& bytes) { copyShape(bytes, record); });
    // These readers point into `copy`, which must live until the shape is written. If outline
    // texts are being moved, this shape's text is already inside.
    const ByteReader parts = BodyOf(ByteReader(copy), art::kSpContainer);
    const bool isNotes = frame.m_nType == FrameType::placeholder;
    // Both texts were converted with m_scratch, so their numbers for fonts and links belong to it.
    // It goes along with the change, while patchText uses the tables of the file for its result.
    const PatchedText text =
        change.hasNewText ? patchText(parts, frame, change.ofText(m_scratch, !isNotes)) : PatchedText();
    COfficeArtShape shape = MergeShape(parts, change);
    art::MergeAdjustValues(art::AdjustValuesOf(*source.asRead), art::AdjustValuesOf(frame), shape.properties);

    art::WriteContainer(out, art::kSpContainer, 0, [&] {
        art::WriteShapeRecords(out, shape);
        for (const art::Record& table : RecordsOf(parts, art::kSecondaryFOPT)) CopyRecord(out, table);
        WriteTertiaryTable(out, parts, m_writer->buildTertiaryTable(frame));
        const std::vector<art::Record> anchors = RecordsOf(parts, art::kClientAnchor);
        // An anchor that has not changed is copied, which keeps its exact values. Members always
        // get a new one, and so does a shape whose record has none.
        if (isPlacedAnew || now.anchor != before.anchor || anchors.empty())
            WriteAnchor(out, now.anchor, isMember);
        else
            CopyRecord(out, anchors[0]);
        rewriteClientData(out, ByteReader(shape.clientData),
                          now.hyperlink != before.hyperlink ? &now.hyperlink : nullptr,
                          text.numbering ? &*text.numbering : nullptr);
        if (change.hasNewText) return WriteTextbox(out, textTypeOf(parts), {text.records});
        for (const art::Record& box : RecordsOf(parts, art::kClientTextbox)) CopyRecord(out, box);
    });
}

void PptDrawingRewriter::writeFrame(CStream& out, CFrame& frame, bool isMember) {
    const SourceShape* source = findFrameByShapeId(frame);
    if (source && !isMember && !needsRewrite(frame, *source)) return copyShape(out, source->record);

    // Compares the forms as they would be written, both with the present isMember. A match keeps
    // the original record as the base.
    const bool isPatched = source && IsSameForm(m_comparer.convertFrameToShape(frame, isMember),
                                                m_comparer.convertFrameToShape(*source->asRead, isMember));
    if (!frame.getChildren() && !frame.getTable()) {
        if (isPatched) return rewriteShape(out, source->record, *source, frame, isMember);
        // The shape is replaced by a new one without a reference to the outline, so the outline
        // texts have to move. The new shape still keeps the id of its source.
        movesOutline = movesOutline || (source && outlineIndexOf(source->record.body));
        return m_writer->writeFrame(out, frame, isMember, source ? frame.m_nShapeId : 0);
    }
    // Groups and tables are built anew around their members, which may be patched one by one. The
    // first shape in the container is the group's own, which OwnContainer takes from the source
    // record.
    art::WriteContainer(out, art::kSpgrContainer, 0, [&] {
        if (isPatched)
            rewriteShape(out, *art::OwnContainer(source->record), *source, frame, isMember);
        else
            m_writer->writeShape(out, m_writer->convertFrameToShape(frame, isMember));
        const auto writeMember = [&](CFrame& member) { writeFrame(out, member, true); };
        if (frame.getTable()) m_writer->writeTableMembers(out, frame, writeMember);
        for (CFrame* member : MembersOf(frame)) writeMember(*member);
    });
}

// Shapes without a frame keep their position in the order.
void PptDrawingRewriter::rewriteGroup(CStream& out, const art::Record& patriarch) {
    std::vector<art::Record> records;
    for (ByteReader rest = patriarch.body; const auto record = art::NextRecord(rest);)
        records.push_back(*record);
    auto next = records.begin();
    // `next` only moves forward, so each record is visited once. Take the group's own shape, A, a
    // frameless X and B, with the frames now in the order B, A: before B, A is passed over and X
    // copied; for A nothing is left to do. The result is own shape, X, B, A.
    const auto copyFramelessUpTo = [&](auto end) {
        for (; next < end; ++next) {
            const auto shape = m_shapes.find(art::ShapeIdOf(*next));
            if (shape == m_shapes.end() || !shape->second.asRead) copyShape(out, *next);
        }
    };
    // The first record is the group's own shape and must stay in front. With no records the sum is
    // begin(), and nothing is copied.
    copyFramelessUpTo(records.begin() + !records.empty());
    for (CFrame* frame : m_edited) {
        const auto own = frame->m_nShapeId != 0
                             ? std::ranges::find(records, frame->m_nShapeId, art::ShapeIdOf)
                             : records.end();
        if (own != records.end()) copyFramelessUpTo(own);
        writeFrame(out, *frame, false);
    }
    copyFramelessUpTo(records.end());
}

void PptDrawingRewriter::rewriteContainers(CStream& out, const art::Record& drawing,
                                           const art::Record& patriarch, uint32_t shapesBefore) {
    // The shapes are written before anything else, because the drawing's atom with their count and
    // the last id comes ahead of them in the container.
    const Bytes shapes = Capture([&](CStream& group) { rewriteGroup(group, patriarch); });
    const uint32_t count = art::CountShapes(ByteReader(shapes));
    bool isFirstGroup = true;
    const auto replace = [&](const art::Record& record) {
        // Once new ids have been given out, the atom is written anew with the last of them.
        // Otherwise only the count is replaced, and if that is the same too, false lets the record
        // be copied as it is.
        if (record.type == art::kFDG && m_tables.newShapes != shapesBefore)
            WriteAtom(out, art::kFDG, record.instance, count, m_tables.lastShapeId);
        else if (record.type == art::kFDG)
            return count != art::CountShapes(patriarch.body) && CopyWithWord(out, record, 0, count);
        else if (record.type == art::kSpgrContainer && std::exchange(isFirstGroup, false))
            WriteLike(out, record, [&] { WriteBytes(out, shapes); });
        else if (m_newBackground && IsBackground(record))
            m_writer->writeBackground(out, *m_newBackground, art::ShapeIdOf(record));
        else
            return false;
        return true;
    };
    RewriteContainer(out, drawing, [&](const art::Record& each) {
        return each.type == art::kDgContainer && RewriteContainer(out, each, replace);
    });
}

Bytes PptDrawingRewriter::rewriteDrawing(const art::Record* drawing) {
    const ByteReader container = drawing ? BodyOf(drawing->body, art::kDgContainer) : ByteReader();
    const std::vector<art::Record> ids = RecordsOf(container, art::kFDG),
                                   groups = RecordsOf(container, art::kSpgrContainer);
    if (groups.empty() && !m_edited.empty()) throw DamagedData("a slide whose drawing cannot hold shapes");
    // Nothing to merge: the drawing is returned as it was, or no bytes at all if there is none.
    if (groups.empty()) return drawing ? Capture([&](CStream& out) { CopyRecord(out, *drawing); }) : Bytes();
    m_writer.emplace(m_document, m_tables, ids.empty() ? 0 : ids[0].instance);
    indexShapes(groups[0].body, false, 0);
    matchShapes();

    // The number of new shapes is taken once, before the first pass, so a second pass also knows
    // that ids have been given out.
    const auto write = [&, shapesBefore = m_tables.newShapes](CStream& out) {
        rewriteContainers(out, *drawing, groups[0], shapesBefore);
    };
    // Read after matchShapes, which can set the flag for deleted shapes; one pass is enough then.
    // Only if writing itself sets it, after some shapes were copied with their references, is a
    // second pass needed. The flag is never cleared here, so there is no third.
    const bool movedOutline = movesOutline;
    const Bytes records = Capture(write);
    // If a text was moved, all shapes must be written again with their texts.
    return movesOutline == movedOutline ? records : Capture(write);
}

}  // namespace kx::ppt
