/*
 * Builds the shapes, background and animation steps of a slide or master from its records.
 * SlideEntry reads the atoms, colour scheme and drawing of one page; ShapeReader converts the
 * shapes of such a drawing and calls itself for the members of groups. A simple shape gets its
 * client data first, then its looks, its text and the newer formats, since later steps depend on
 * earlier ones. readShapes sets m_isMaster and copies the steps gathered in m_builds to the
 * target. readFooters looks for footers among the shapes already in the target, so it belongs
 * after readShapes.
 */
#include "engine/ppt/read/slide_reader.h"

#include <algorithm>

#include "engine/image/bitmap/rgb.h"
#include "engine/ppt/read/low_rows.h"
#include "engine/ppt/read/newer_text.h"
#include "engine/ppt/read/ppt_records.h"
#include "engine/ppt/read/shape_looks.h"
#include "engine/ppt/read/text_block.h"

namespace kx::ppt {

namespace {

using art::COfficeArtShape;
using art::Property;

// In twips, or for the member of a group in the group's coordinates.
std::optional<VxRect> ReadAnchor(const COfficeArtShape& shape, bool isMember) {
    constexpr size_t kSmallSize = 8, kLargeSize = 16;
    std::optional<VxRect> box = shape.childAnchor;
    // A member keeps its child anchor, which is in the group's coordinates; the client anchor
    // serves it just when there is no other. For other shapes a client anchor of sufficient size
    // replaces the child anchor.
    if (ByteReader anchor(shape.clientAnchor); anchor.left() >= kLargeSize && !(isMember && box)) {
        // Some programs for the Mac write these. Unlike the small form, they begin with the left side.
        box.emplace();
        for (int32_t* side : {&box->left, &box->top, &box->right, &box->bottom}) *side = anchor.i32();
    } else if (anchor.left() >= kSmallSize && !(isMember && box)) {
        box.emplace();
        for (int32_t* side : {&box->top, &box->left, &box->right, &box->bottom}) *side = anchor.i16();
    }
    if (!box) return {};
    SortCorners(box->left, box->top, box->right, box->bottom);
    // The coordinates of a group have a scale of their own, so they are not converted.
    if (isMember) return box;
    return VxRect(MasterUnitsToTwips(box->left), MasterUnitsToTwips(box->top), MasterUnitsToTwips(box->right),
                  MasterUnitsToTwips(box->bottom));
}

// The model has one set of types for slides and masters.
PlaceholderType SlideTypeOf(uint8_t placementId) {
    using enum PlaceholderType;
    constexpr PlaceholderType kOfMasters[] = {none,     title,      body,     centredTitle,
                                              subtitle, notesImage, notesBody};
    // Ids up to 6 go through the table, so 5 becomes notesImage. Larger ones have the same numbers
    // as the enum up to picture, and what lies beyond is treated as an object.
    if (placementId < std::size(kOfMasters)) return kOfMasters[placementId];
    return PlaceholderType{placementId} <= picture ? PlaceholderType{placementId} : object;
}

std::optional<Placeholder> ReadPlaceholderAtom(ByteReader clientData) {
    constexpr size_t kUsedSize = 6;
    Placeholder placeholder;
    if (ByteReader atom = BodyOf(clientData, RT_PlaceholderAtom); atom.left() >= kUsedSize) {
        placeholder.index = atom.i32();
        placeholder.type = SlideTypeOf(atom.u8());
        // The model's sizes are one higher than the stored ones, 0 to 2 becoming 1 to 3. Another
        // value leaves the default.
        if (const uint8_t size = atom.u8(); size <= 2)
            placeholder.size = static_cast<PlaceholderSize>(size + 1);
    } else if (ByteReader footer = BodyOf(clientData, RT_RoundTripHFPlaceholder12Atom); !footer.atEnd()) {
        placeholder.type = SlideTypeOf(footer.u8());
    }
    return placeholder.type != PlaceholderType::none ? std::optional(placeholder) : std::nullopt;
}

}  // namespace

SlideEntry::SlideEntry(const PptSourceFile& document, const SlidePersistEntry& listed)
    : entry(listed), records(document.readPage(listed)) {
    constexpr uint16_t kOwnScheme = 1;
    constexpr size_t kPlaceholderTypes = 8;
    if (records.type != RT_Slide && records.type != RT_MainMaster && records.type != RT_Notes)
        throw DamagedData("another record in the place of a slide");
    // A page without this atom keeps the defaults of these fields. They are read in stored order,
    // so the skip over the placeholder types must stay between layout and master.
    if (std::optional<ByteReader> atom = FindRecord(records.body(), RT_SlideAtom)) {
        layout = static_cast<SlideLayoutType>(atom->u32());
        atom->skip(kPlaceholderTypes);
        masterId = atom->u32();
        notesId = atom->u32();
        flags = atom->u16();
    }
    // The instance tells the scheme in use from others in the same page. If it is missing or too
    // short, `scheme` stays empty.
    if (ByteReader atom = BodyOf(records.body(), RT_ColorSchemeAtom, kOwnScheme);
        atom.left() >= sizeof(ColorScheme::colors)) {
        for (uint32_t& color : scheme.emplace().colors) color = RgbOf(atom.u32());
    }
    drawing.readDrawing(BodyOf(BodyOf(records.body(), RT_Drawing), art::kDgContainer));
}

const COfficeArtShape* ShapeReader::findMasterShape(const COfficeArtShape& shape) const {
    const std::optional<uint32_t> spid = shape.properties.get(Property::hspMaster);
    for (const SlideEntry* master : m_masters) {
        // The first master that has the id wins. A shape that names no master shape gets none.
        if (const COfficeArtShape* found = spid ? master->drawing.findShape(*spid) : nullptr) return found;
    }
    return nullptr;
}

void ShapeReader::readClientData(ByteReader data, SlideShape& shape) {
    constexpr uint16_t kOnClick = 0;
    constexpr size_t kOrderAt = 16, kBuildTypeAt = 20;
    const ExternalObjects& externals = m_context.document.externals;
    shape.placeholder = ReadPlaceholderAtom(data);
    shape.hyperlink = externals.findHyperlink(BodyOf(data, RT_InteractiveInfo, kOnClick));
    if (ByteReader object = BodyOf(data, RT_ExternalObjectRefAtom); object.left() >= sizeof(uint32_t))
        shape.media = externals.findMedia(object.u32());

    const ByteReader animation = BodyOf(BodyOf(data, RT_AnimationInfo), RT_AnimationInfoAtom);
    // A missing or short atom has no build type, and 0 means no build. This return skips the rest,
    // so whatever concerns shapes without animation belongs above it.
    if (animation.size() <= kBuildTypeAt || animation.partAt(kBuildTypeAt, 1).u8() == 0) return;
    // Kept with its stored order, by which readShapes sorts later. The shape's id must be set by
    // now.
    m_builds.emplace_back(animation.partAt(kOrderAt, sizeof(int16_t)).i16(),
                          BuildStep{static_cast<int32_t>(shape.id), BuildStep::Effect::appear});
}

void ShapeReader::readShapeText(const COfficeArtShape& source, const art::CShapePropTable& table,
                                SlideShape& shape) const {
    std::optional<TextBlock> block = readTextBlock(source, m_context);
    shape.text = readTextBox(table);  // also for new text in a shape without any
    if (!block) return;
    shape.text->paragraphs = std::move(block->paragraphs);
    // Relies on readClientData having run: a placeholder found there takes precedence over a guess
    // from the text type.
    if (block->type == TextType::notes && !shape.placeholder)
        shape.placeholder = Placeholder{.type = PlaceholderType::notesBody};
    // In some files, the sample texts of a master are not marked as placeholders.
    if (m_isMaster && !shape.placeholder && block->type != TextType::other) {
        const bool isTitle = block->type == TextType::title || block->type == TextType::centreTitle;
        shape.placeholder = Placeholder{.type = isTitle ? PlaceholderType::title : PlaceholderType::body};
    }
}

std::optional<SlideShape> ShapeReader::readShapeRecord(const COfficeArtShape& source, bool isMember) {
    const std::optional<VxRect> anchor = ReadAnchor(source, isMember);
    // Members are read further down, so a group that is skipped here takes its members with it.
    // The background is left to readShapes.
    if (!anchor || source.has(source.kDeleted) || source.has(source.kPatriarch) ||
        source.has(source.kBackground))
        return {};
    SlideShape shape{.id = source.spid, .pose = source.poseIn(*anchor), .type = source.shapeType};
    shape.description = source.properties.getText(Property::wzDescription);
    readClientData(ByteReader(source.clientData), shape);
    if (source.has(source.kGroup)) {
        const bool isTable = source.properties.get(Property::tableProperties).value_or(0) & 1;
        shape.role = isTable ? SlideShape::Role::table : SlideShape::Role::group;
        shape.isVisible = source.properties.get(art::fHidden) != true;
        // The members' anchors are in this space. Without a rectangle of its own the group uses
        // its anchor, so members are neither moved nor scaled.
        shape.memberSpace = ShapePose::ofBox(source.groupRect.value_or(*anchor));
        for (const COfficeArtShape& child : source.children) {
            if (auto member = readShapeRecord(child, true)) shape.members.push_back(std::move(*member));
        }
        // After the loop, when the table has its members.
        if (isTable) EnlargeLowRows(shape);
        return shape;
    }
    const art::CShapePropTable table = readShapeProperties(source, findMasterShape(source), m_context.scheme);
    convertShapeProperties(table, m_context.document, shape);
    readShapeText(source, table, shape);
    // Taken from the shape's own properties and not from the merged table, so the newer formats of
    // a master shape are not applied to the shapes that inherit from it.
    if (const auto newer = source.properties.getData(Property::metroBlob); !newer.empty())
        ApplyNewerFormats(newer, shape);
    // What follows concerns the fitting of text in placeholders, from title on in the order of the
    // enum.
    if (!shape.text || !shape.placeholder || shape.placeholder->type < PlaceholderType::title) return shape;
    const std::optional<bool> isFitted = table.get(art::fFitTextToShape);
    if (isFitted == true) shape.text->autofit = ShapeTextFormat::Autofit::shrinkText;
    // Some programs store the whole size of a text that they shrink when they show it. Others tell that the
    // text is not fitted to its shape, or we that it is.
    if (!m_isMaster && shape.hasText()) {
        using enum ShapeTextFormat::Fitting;
        // Three cases: an absent flag gives ifBeyondSlide, true gives always and false gives none.
        shape.text->fitting = !isFitted ? ifBeyondSlide : *isFitted ? always : none;
    }
    return shape;
}

void ShapeReader::readShapes(const SlideEntry& slide, bool isMaster, SlideRecord& target) {
    // Must be set before the loop, as readShapeRecord and readShapeText go by it.
    m_isMaster = isMaster;
    // Without masters there is no background to follow, so the page's own is used whatever its
    // flags say.
    const bool hasOwnBackground = m_masters.empty() || !slide.follows(slide.kMasterBackground);
    for (const COfficeArtShape& source : slide.drawing.shapes) {
        if (source.has(source.kBackground) && hasOwnBackground) {
            // No master shape is passed, so the background has just its own properties. As a
            // rectangle it is filled unless the flag says otherwise.
            target.background = readFill(readShapeProperties(source, nullptr, m_context.scheme),
                                         SlideShape::kRectangle, m_context.document);
            if (const auto newer = source.properties.getData(Property::metroBlob); !newer.empty())
                ApplyNewerBackground(newer, *target.background);
        }
        if (auto shape = readShapeRecord(source, false)) target.shapes.push_back(std::move(*shape));
    }
    // Stable, so steps with the same order number stay in the order in which their shapes were
    // read.
    std::ranges::stable_sort(m_builds, {}, &std::pair<int32_t, BuildStep>::first);
    for (const auto& [order, step] : m_builds) target.buildSteps.push_back(step);
}

// Footers lie behind the other shapes, in the order of the master, and so do those that the slide has itself.
void ShapeReader::readFooters(const SlideEntry& master, SlideRecord& target) {
    constexpr const auto& kFooters = HeaderFooterInfo::kPlaceholders;
    // Where the next footer goes; it moves on with each one inserted.
    auto next = target.shapes.begin();
    for (const COfficeArtShape& source : master.drawing.shapes) {
        const std::optional<Placeholder> placeholder = ReadPlaceholderAtom(ByteReader(source.clientData));
        const auto isFooter = [&](const auto& footer) { return footer.first == placeholder->type; };
        const auto isSame = [&](const SlideShape& own) {
            return own.placeholder && own.placeholder->type == placeholder->type;
        };
        // isFooter dereferences the placeholder, so the search must not run without one. Shapes
        // that are no footers end up at the end of the table and are skipped.
        const auto footer =
            placeholder ? std::ranges::find_if(kFooters, isFooter) : std::ranges::end(kFooters);
        if (footer == std::ranges::end(kFooters)) continue;
        if (const auto own = std::ranges::find_if(target.shapes, isSame); own != target.shapes.end()) {
            // A footer that the slide has itself replaces the master's. If it stands just at the
            // insertion point, the point moves behind it: with the date inserted at 0 and the
            // slide's own footer at 1, the slide number goes to 2. Elsewhere it stays where it is.
            next += own == next;
            continue;
        }
        if (!(m_context.footers.flags & footer->second)) continue;
        std::optional<SlideShape> shape = readShapeRecord(source, false);
        if (!shape || !shape->hasText()) continue;
        // The id read from the master belongs to the master's shape, not to one of this slide.
        shape->id = 0;
        // Inserting invalidates the old iterator, so `next` is taken from the result, one past the
        // new shape.
        next = target.shapes.insert(next, std::move(*shape)) + 1;
    }
}

}  // namespace kx::ppt
