// The fields of the model's records, with their names in files. The names, and the order of the numbers in a
// value, must not change; new numbers are added at the end of a value. Fields calculated by layout and
// painting are not listed.
#include "engine/html/form_control.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/note/format/exact_values.h"
#include "engine/note/format/note_runs.h"
#include "engine/note/format/number_row.h"
#include "engine/ooxml/chart_reader/embedded_chart.h"
#include "engine/shape/geometry/custom_geometry.h"
#include "engine/shape/geometry/shape_definition.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/page_number.h"
#include "engine/xwp/text/style_list.h"

namespace kx::note {

// ---- Values

// The highest value of each enumeration.
constexpr auto Last(CharKind) { return CharKind::field; }
// The bound is a number here, not an enumerator, so a row gives this type the range 0 to 7. An
// overload has to name the largest enumerator: one added after it stays outside the range until
// the overload is changed.
constexpr auto Last(ParaAlign) { return ParaAlign{7}; }
constexpr auto Last(VertAlign) { return VertAlign::baseline; }
constexpr auto Last(LineRule) { return LineRule::atLeast; }
constexpr auto Last(TabKind) { return TabKind::decimal; }
constexpr auto Last(CStyle::Type) { return CStyle::Type::character; }
constexpr auto Last(NumberFormat) { return NumberFormat::bullet; }
constexpr auto Last(BreakKind) { return BreakKind::oddPage; }
constexpr auto Last(FlowDirection) { return FlowDirection::rightToLeftUnlessOverridden; }
constexpr auto Last(PageNumberRecord::Vertical) { return PageNumberRecord::Vertical::belowText; }
constexpr auto Last(PageNumberRecord::Horizontal) { return PageNumberRecord::Horizontal::inside; }
constexpr auto Last(InlineAlign) { return InlineAlign::right; }
constexpr auto Last(HorzRelative) { return HorzRelative::character; }
constexpr auto Last(VertRelative) { return VertRelative::column; }
constexpr auto Last(WrapMode) { return WrapMode::topAndBottom; }
constexpr auto Last(WrapSide) { return WrapSide::right; }
constexpr auto Last(TextAnchor) { return TextAnchor::bottom; }
constexpr auto Last(Autofit) { return Autofit::growFrame; }
constexpr auto Last(FormControl::Kind) { return FormControl::Kind::list; }
constexpr auto Last(FillKind) { return FillKind::picture; }
constexpr auto Last(LineCap) { return LineCap::round; }
constexpr auto Last(LineJoin) { return LineJoin::miterRound; }
constexpr auto Last(ArrowheadType) { return ArrowheadType::oval; }
constexpr auto Last(PathFill) { return PathFill::darken; }
constexpr auto Last(AdjustHandle::Direction) { return AdjustHandle::Direction::angle; }
constexpr auto Last(ShapeOperation) { return ShapeOperation::fineTangent; }
constexpr auto Last(ShapeOperand::Kind) { return ShapeOperand::Kind::pi; }
constexpr auto Last(ShapeCoordinate::Kind) { return ShapeCoordinate::Kind::formulaRaw; }

// The value is passed to Last() just to pick the overload by type; its content does not matter.
// The range runs from 0 to that enumerator, so an enumeration without a Last() overload does not
// compile here.
template <typename T>
requires std::is_enum_v<T>
static void Transfer(NumberRow& row, T& value) { row.bounded(value, 0, static_cast<int64_t>(Last(value))); }

// The fold over the comma runs from left to right, so the order of the arguments is the order of
// the numbers in the file. Each number gets the range -4194304 to 4194304. Some callers also pass
// counts and page numbers, which need a bound but are not twips.
template <typename... T>
static void Lengths(NumberRow& row, T&... twips) {
    (row.bounded(twips, -kLongestLength, kLongestLength), ...);
}

// The usual bound for lengths would be too tight for EMU: at 914400 to the inch, 1 << 22 is about
// 4.6 inches, while 1 << 26 is about 73 inches.
static void Transfer(NumberRow& row, VxPoint& point) {
    constexpr int32_t kFarthest = 1 << 26;  // some are in EMU
    row.bounded(point.x, -kFarthest, kFarthest);
    row.bounded(point.y, -kFarthest, kFarthest);
}
// The bound is 16 times that of a length. The loop takes the edges in file order: left, top,
// right, bottom. Each edge is bounded on its own, without regard to the opposite one.
static void Transfer(NumberRow& row, VxRect& rect) {
    constexpr int32_t kFarthest = 1 << 26;  // on the endless page
    for (int32_t* edge : {&rect.left, &rect.top, &rect.right, &rect.bottom})
        row.bounded(*edge, -kFarthest, kFarthest);
}
static void Transfer(NumberRow& row, FrameInsets& sides) {
    Lengths(row, sides.left, sides.top, sides.right, sides.bottom);
}

// Text

static void Transfer(NumberRow& row, TabStop& tab) {
    // A position of 0 marks an unused stop, which the transfer of the whole list drops afterwards.
    Lengths(row, tab.tabPos);
    row.bounded(tab.tabLeader, 0, UINT16_MAX);
    row(tab.tabKind);
}
// Without their number: notes used to have ten, the unused ones at 0.
static void Transfer(NumberRow& row, std::vector<TabStop>& tabs) {
    // Reading replaces the list: after this clear the loop for writing has nothing to visit, and
    // the loop for reading adds stops until the row ends. Since the list takes the rest of the
    // row, no number can follow it in the same value, which is why tabs have an attribute of their
    // own.
    if (row.isParsed()) tabs.clear();
    for (TabStop& tab : tabs) row(tab);
    while (row.isParsed() && !row.isAtEnd()) row(tabs.emplace_back());
    // An old value with three stops in use and seven at 0 leaves three stops. This also runs after
    // writing, when the numbers are already in the row.
    std::erase_if(tabs, [](const TabStop& tab) { return tab.tabPos == 0; });
}
static void Transfer(NumberRow& row, TextLanguages& languages) {
    row(languages.latin, languages.eastAsian, languages.complexScript);
}
static void Transfer(NumberRow& row, ParaBorder& border) {
    row(border.borderSides, border.borderStyle, border.borderStyle2, border.borderShadow, border.borderColor,
        border.shadowColor);
    Lengths(row, border.borderWidth, border.borderSpaceLeft, border.borderSpaceTop, border.borderSpaceRight,
            border.borderSpaceBottom);
    row(border.betweenLine);
}
static void Transfer(NumberRow& row, ParaShading& shading) {
    row(shading.shadePattern, shading.shadeColor, shading.shadeBackColor);
}
static void Transfer(NumberRow& row, ImportedSpacing& spacing) {
    row(spacing.present, spacing.rule, spacing.value, spacing.lineRule, spacing.lineValue);
}
static void Transfer(NumberRow& row, CNumberingLevel& level) {
    // Alignment, separator, pattern, start and some other members of a level are not here. Levels
    // follow one another in a single value, so a number added to this list would be taken from the
    // start of the next level in older notes. Such members go into lists of their own, in
    // ListFields() for CNumberingDef.
    Lengths(row, level.firstLineIndent, level.leftIndent);
    row(level.bulletChar, level.format, level.includePrevious, level.prefix, level.suffix);
}

// Pages

static void Transfer(NumberRow& row, CPageSize& size) {
    // The range starts at 1, not 0 as for other sizes, so that a page has some width and height.
    row.bounded(size.width, 1, kLongestLength);
    row.bounded(size.height, 1, kLongestLength);
    row(size.paperCode, size.landscape);
}
static void Transfer(NumberRow& row, PageColumn& column) {
    Lengths(row, column.width, column.spacing);
    row(column.flowNumber);
}
static void Transfer(NumberRow& row, PageRow& pageRow) {
    Lengths(row, pageRow.height, pageRow.spacing);
    row(pageRow.columns);
    // The layout needs a first column, so an empty list becomes one default column, and columns
    // past kMaxColumns are cut off. The numbers have already passed through the row, so this does
    // not change what is written.
    pageRow.columns.resize(std::clamp<size_t>(pageRow.columns.size(), 1, CPageSetup::kMaxColumns));
}
static void Transfer(NumberRow& row, CPageSetup& setup) {
    Lengths(row, setup.marginLeft, setup.marginTop, setup.marginRight, setup.marginBottom);
    row(setup.hasSeparator, setup.flag2, setup.flowDirection, setup.flowOverride, setup.separatorColor,
        setup.separatorStyle, setup.rows);
    // The repairs below are for values from a file; writing leaves the setup as it is.
    if (!row.isParsed()) return;
    // A page without rows gets those of a default setup. The rows that were read already have
    // between 1 and kMaxColumns columns, from their own transfer.
    if (setup.rows.empty()) setup.rows = CPageSetup().rows;
    // Extra rows are dropped from the end; a shorter list keeps its size.
    setup.rows.resize(std::min<size_t>(setup.rows.size(), CPageSetup::kMaxRows));
}
static void Transfer(NumberRow& row, CHeaderFooterSettings& settings) {
    Lengths(row, settings.m_nDistance, settings.m_nTextGap, settings.m_nSeparatorLength,
            settings.m_nSeparatorGap);
    row(settings.m_bSeparator);
}
static void Transfer(NumberRow& row, CNoteSettings& notes) {
    row(notes.numberFormat, notes.raised, notes.restart, notes.hasSeparator, notes.prefix, notes.suffix);
    // startNumber is a count, but shares the bound of the lengths, 4194304 either way. It stands
    // first in this group, so it comes right after the suffix in the file.
    Lengths(row, notes.startNumber, notes.gapAbove, notes.gapBelow, notes.separatorLength);
}
static void Transfer(NumberRow& row, PageNumberRecord& record) {
    // The page numbers and the count are not twips; they use Lengths() for its bound. The font
    // size below has a range of its own that starts at 1, so that 0 is outside it.
    Lengths(row, record.firstPage, record.pageCount, record.firstNumber, record.distance);
    row.bounded(record.fontSize, 1, UINT16_MAX);
    row(record.vertical, record.horizontal, record.format, record.dashed, record.faceName, record.effects,
        record.textColor);
}
static void Transfer(NumberRow& row, CPageNumberTable& table) {
    // The table gives access to its records through getCount() and getRecord(), so they are copied
    // to a vector, which a row can transfer as one list, and are copied back after reading.
    std::vector<PageNumberRecord> records;
    for (int32_t i = 0; i < table.getCount(); ++i) records.push_back(*table.getRecord(i));
    row(table.m_bOddEvenMode, table.m_bOddIsRight, records);
    // Nothing is copied back when writing. Records of the table past the end of the list that was
    // read stay as they are.
    for (int32_t i = 0; row.isParsed() && i < std::ssize(records); ++i) {
        // The table grows one record at a time, when the index reaches its count. With one record
        // in the table and three in the file, the first is overwritten and the other two are added
        // empty, then filled.
        if (i == table.getCount()) table.addRecord({});
        *table.getRecord(i) = records[i];
    }
}

// Tables and drawings

static void Transfer(NumberRow& row, CBorderLine& line) {
    row(line.color, line.dashStyle, line.compoundKind);
    row.bounded(line.width, 0, INT16_MAX);
}
static void Transfer(NumberRow& row, Arrowhead& arrow) {
    constexpr int kLargest = 9;
    row(arrow.type);
    row.bounded(arrow.size, 0, kLargest);
}
static void Transfer(NumberRow& row, CStrokeAttr& line) {
    row(line.style, line.kind, line.color, line.opacity);
    row.bounded(line.width, 0, INT16_MAX);
    row(line.cap, line.join, line.start, line.end, line.pixelWidth);
}
// The stops and turns of a gradient are not part of this value. CDrawAttr lists them as attributes
// of their own for its fill; the fill inside a shadow goes through here as well, without them.
static void Transfer(NumberRow& row, CFillAttr& fill) {
    row(fill.kind, fill.color, fill.backColor, fill.opacity);
    // -1 is accepted besides the values of a byte, 0 to 255, here and for the gradient style.
    row.bounded(fill.pattern, -1, UINT8_MAX);
    row.bounded(fill.gradientStyle, -1, UINT8_MAX);
}
static void Transfer(NumberRow& row, ColorStop& stop) { row(stop.position, stop.color, stop.opacity); }
static void Transfer(NumberRow& row, CShapeAttr& shadow) {
    // The cast picks the transfer of the base class. Without it the row would choose this function
    // again and recurse without end. The numbers of the base come first, so a number added to
    // CFillAttr would also move all that follow here.
    row(static_cast<CFillAttr&>(shadow), shadow.offset, shadow.shadowType, shadow.shadowOffset,
        shadow.shadowSecondOffset, shadow.shadowScaleXToX, shadow.shadowScaleYToX, shadow.shadowScaleXToY,
        shadow.shadowScaleYToY, shadow.shadowPerspective, shadow.shadowOrigin, shadow.shadowWeight);
    row.bounded(shadow.blur, 0, INT16_MAX);
}
static void Transfer(NumberRow& row, ImageCrop& crop) { row(crop.left, crop.top, crop.right, crop.bottom); }
static void Transfer(NumberRow& row, ImageShadow& shadow) {
    row(shadow.color);
    // All four numbers share one range, and their order in this loop is their order in the file.
    for (int32_t* value : {&shadow.transparency, &shadow.size, &shadow.angle, &shadow.distance})
        row.bounded(*value, -1000, 1000);
}

static void Transfer(NumberRow& row, std::u16string& text) {
    // The row transfers the text as a RefString, so the string goes through a temporary one. It is
    // assigned back just after reading, as a copy of the characters, since the temporary ends with
    // this function.
    RefString shared(text);
    row(shared);
    if (row.isParsed()) text = shared.view();
}
static void Transfer(NumberRow& row, FormControl& control) {
    // The options have to come before the selection, because its range depends on how many of them
    // were read.
    row(control.kind, control.isChecked, control.options);
    // With four options the selection may be 0 to 3. With none, the highest index would be -1, so
    // the maximum with 0 keeps the range valid, as 0 to 0.
    row.bounded(control.selected, 0, std::max(std::ssize(control.options) - 1, ptrdiff_t{0}));
}

// Effects

static void Transfer(NumberRow& row, PlaneProjection& plane) {
    row(plane.scaleXToX, plane.scaleYToX, plane.scaleXToY, plane.scaleYToY, plane.perspectiveX,
        plane.perspectiveY, plane.weight, plane.originX, plane.originY);
}
static void Transfer(NumberRow& row, ShadowProperties& shadow) {
    row(shadow.type, shadow.color, shadow.highlightColor, shadow.colorModification, shadow.opacity,
        shadow.offset, shadow.secondOffset, shadow.projection, shadow.isOn, shadow.isObscured);
}
static void Transfer(NumberRow& row, PerspectiveProperties& view) {
    row(view.type, view.offsetX, view.offsetY, view.projection, view.isOn);
}
static void Transfer(NumberRow& row, Object3DProperties& solid) {
    row(solid.specularAmount, solid.diffuseAmount, solid.shininess, solid.edgeThickness, solid.extrudeForward,
        solid.extrudeBackward, solid.extrusionPlane, solid.extrusionColor, solid.colorModification,
        solid.isOn, solid.isMetallic, solid.usesExtrusionColor, solid.switches);
}
static void Transfer(NumberRow& row, Light& light) { row(light.x, light.y, light.z, light.intensity); }
static void Transfer(NumberRow& row, Scene3DProperties& scene) {
    // The numbers are known by their position alone. rotationY stands before rotationX here, and
    // swapping them would exchange the two angles in existing notes.
    row(scene.rotationY, scene.rotationX, scene.rotationZ, scene.axisX, scene.axisY, scene.axisZ,
        scene.rotationAngle, scene.rotationCentreX, scene.rotationCentreY, scene.rotationCentreZ,
        scene.renderMode, scene.tolerance, scene.viewpointX, scene.viewpointY, scene.viewpointZ,
        scene.originX, scene.originY, scene.skewAngle, scene.skewAmount, scene.ambientIntensity,
        scene.keyLight, scene.fillLight, scene.constrainsRotation, scene.centresRotation, scene.isParallel,
        scene.isKeyLightHarsh, scene.switches);
}
static void Transfer(NumberRow& row, TextPathProperties& path) {
    row(path.text, path.fontName, path.alignment);
    row.bounded(path.fontSize, 0, INT16_MAX);
    row(path.isVertical, path.isBold, path.isItalic, path.isUnderlined, path.isStruckOut, path.color);
}

// Outlines

static void Transfer(NumberRow& row, ShapeOperand& operand) { row(operand.kind, operand.value); }
static void Transfer(NumberRow& row, ShapeFormula& formula) {
    // A formula is its operation, followed by a kind and a value for each of a, b and c. The
    // operation and the kinds are bounded by their enumerations.
    row(formula.operation, formula.a, formula.b, formula.c);
}
static void Transfer(NumberRow& row, ShapeVertex& vertex) {
    row(vertex.x.kind, vertex.x.value, vertex.y.kind, vertex.y.value);
}
static void Transfer(NumberRow& row, PathSegment& segment) { row(segment.command, segment.count); }
static void Transfer(NumberRow& row, CustomGeometry& outline) {
    row(outline.frame.left, outline.frame.top, outline.frame.right, outline.frame.bottom, outline.stretchesX,
        outline.stretchesY, outline.formulas, outline.vertices, outline.segments, outline.fills);
}

// How many numbers a path command takes from the path's list of operands. Other letters take none,
// so they do not count in the check below.
static size_t OperandsOf(char command) {
    return command == 'M' || command == 'L'   ? 2
           : command == 'Q' || command == 'A' ? 4
           : command == 'C'                   ? 6
                                              : 0;
}
static void Transfer(NumberRow& row, ShapeDefinition::Path& path) {
    row(path.width, path.height, path.fill, path.stroked, path.commands, path.operands);
    // The commands and operands are separate lists, so a damaged value can hold commands that ask
    // for more numbers than there are. The commands "MLC" need 2 + 2 + 6 = 10.
    size_t needed = 0;
    for (char command : path.commands) needed += OperandsOf(command);
    // Without its commands the path draws nothing, and code that walks the commands does not run
    // past the end of the operands. With "MC" and 7 operands, 8 are needed and the commands go.
    // Spare operands do no harm and are kept.
    if (needed > path.operands.size()) path.commands.clear();
}
static void Transfer(NumberRow& row, ShapeDefinition::Handle::Range& range) {
    row(range.direction, range.adjust, range.minimum, range.maximum);
}
static void Transfer(NumberRow& row, ShapeDefinition::Handle& handle) {
    row(handle.x, handle.y, handle.ranges);
}
static void Transfer(NumberRow& row, ShapeDefinition& outline) {
    row(outline.adjusts, outline.formulas, outline.text, outline.handles, outline.paths, outline.results);
}

// ---- Fields

template <typename T>
void ExactFields::operator()(std::string_view name, T& field) {
    // One list of fields serves both directions. Without a source element the field is printed to
    // a row of its own; with one, the field is read from the attribute of that name.
    if (!m_source) {
        NumberRow row;
        row(field);
        // The values are kept in the order of the calls, which writeDifferences() relies on.
        m_printed.push_back({name, row.takeText()});
    } else if (const auto text = m_source.find(name)) {
        // This is reached when the attribute exists. If it is missing, the field keeps the value
        // it had, so a record must hold the values that the writer compared with before it is
        // read.
        NumberRow row(*text);
        row(field);
    }
}

void ExactFields::length(std::string_view name, int32_t& twips) {
    (*this)(name, twips);
    // The clamp applies to reading: 5000000 becomes 4194304. It also covers a missing attribute,
    // where the value already in the field is clamped. What is written is the unchanged number.
    if (m_source) twips = std::clamp(twips, -kLongestLength, kLongestLength);
}

// Writes the attributes whose printed text differs from that of a known record, such as a default
// one. Values are paired by position, not by name, so both lists must come from the same
// ListFields() calls in the same order. With an empty known list, everything is written.
void ExactFields::writeDifferences(XmlElementNode& element, const ExactFields& known) const {
    for (size_t i = 0; i < m_printed.size(); ++i) {
        // The size test comes first because the known list may be shorter, as when a CField58 is
        // compared with a plain CField. The extra fields are then written whatever their value.
        if (i >= known.m_printed.size() || known.m_printed[i].value != m_printed[i].value)
            element.addAttribute(m_printed[i].name, m_printed[i].value);
    }
}

// The two fields of a run come before those of its base. tv:fontFar is therefore at index 2 here
// but at index 0 for a CCharAttr alone, so the two printed lists must not be compared with each
// other.
void ListFields(ExactFields& fields, RunProperties& run) {
    fields("tv:kind", run.kind);
    fields("tv:subKind", run.subKind);
    // The cast selects the overload for the base class; without it this function would call
    // itself.
    ListFields(fields, static_cast<CCharAttr&>(run));
}

// Runs and numbering definitions add these attributes to an element that also has their own. An
// XML element cannot have two attributes of one name, so a new name here must differ from the
// names those lists use.
void ListFields(ExactFields& fields, CCharAttr& attr) {
    fields("tv:fontFar", attr.fontIdFar);
    fields("tv:fontLatin", attr.fontIdLatin);
    fields("tv:size", attr.size);
    fields("tv:sizeLatin", attr.size2);
    fields("tv:effects", attr.effects);
    fields("tv:widthScale", attr.widthScale);
    fields("tv:widthScaleLatin", attr.widthScale2);
    fields("tv:letterSpacing", attr.letterSpacing);
    fields("tv:spacingInTwips", attr.spacingInTwips);
    fields("tv:verticalOffset", attr.verticalOffset);
    fields("tv:styleId", attr.styleId);
    fields("tv:textColor", attr.textColor);
    fields("tv:backColor", attr.backColor);
    fields("tv:shaded", attr.shaded);
    fields("tv:smallCaps", attr.smallCaps);
    fields("tv:allCaps", attr.allCaps);
    fields("tv:hidden", attr.hidden);
    fields("tv:rightToLeft", attr.rightToLeft);
    fields("tv:noAdvance", attr.noAdvance);
    fields("tv:pairsInOneCell", attr.pairsInOneCell);
    fields("tv:sideways", attr.sideways);
    fields("tv:dateFormat", attr.dateFormat);
    fields("tv:dateLanguage", attr.dateLanguage);
    fields("tv:languages", attr.languages);
}

void ListFields(ExactFields& fields, CParaAttr& attr) {
    fields("tv:align", attr.align);
    fields("tv:vertAlign", attr.vertAlign);
    fields("tv:latinWordWrap", attr.latinWordWrap);
    fields("tv:lineValue", attr.lineValue);
    fields("tv:spaceWidth", attr.spaceWidth);
    // The stops fill their whole value, up to its end, so nothing can be added to this attribute
    // after them.
    fields("tv:tabs", attr.tabs);
    fields("tv:dropsSpaceBetween", attr.dropsSpaceBetween);
    fields("tv:automaticBefore", attr.automaticBefore);
    fields("tv:automaticAfter", attr.automaticAfter);
    // The border and the shading are base classes of the attributes. The casts choose their
    // transfers, and each gets one attribute for its whole group of numbers.
    fields("tv:border", static_cast<ParaBorder&>(attr));
    fields("tv:shading", static_cast<ParaShading&>(attr));
    fields("tv:importedSpacing", attr.importedSpacing);
}

void ListFields(ExactFields& fields, CLine& line) {
    // The row needs a reference to an object of its own, which a bit-field cannot give, so the
    // level and the flags pass through local variables. They are stored back in both directions;
    // after writing they have not changed.
    uint8_t level = line.m_nLevel;
    std::array<bool, 3> flags{line.m_bRestartsNumbering, line.m_bNoSpaceBeforeList, line.m_bNoSpaceAfterList};
    fields("tv:level", level);
    fields("tv:order", line.m_nOutlineOrder);
    fields("tv:restartsNumbering", flags[0]);
    fields("tv:noSpaceBeforeList", flags[1]);
    fields("tv:noSpaceAfterList", flags[2]);
    // Keeps the low four bits, so a level is 0 to 15: 18 from a file becomes 2.
    line.m_nLevel = level & 0xF;
    line.m_bRestartsNumbering = flags[0];
    line.m_bNoSpaceBeforeList = flags[1];
    line.m_bNoSpaceAfterList = flags[2];
}

void ListFields(ExactFields& fields, FontRecord& font) {
    fields("tv:name", font.faceName);
    fields("tv:pitchAndFamily", font.pitchAndFamily);
}

void ListFields(ExactFields& fields, CNumberingDef& definition) {
    fields("tv:preset", definition.presetNumber);
    fields("tv:labelMask", definition.labelAttrMask);
    // The levels must come before the lists below, since reading them sets how many levels there
    // are to receive the listed values.
    fields("tv:levels", definition.levels);
    // Transfers one member of all levels as a list with an attribute of its own. A member can thus
    // be added without moving the numbers inside tv:levels, and a note without that attribute
    // still reads.
    const auto list = [&]<typename T>(std::string_view name, T CNumberingLevel::*member) {
        // std::vector<bool> packs its elements and has no real bool to refer to, so flags travel
        // as bytes; any byte other than 0 becomes true.
        std::vector<std::conditional_t<std::same_as<T, bool>, uint8_t, T>> values;
        // The list starts with the current values, so if the attribute is missing the levels get
        // back what they had.
        for (const CNumberingLevel& level : definition.levels) values.push_back(level.*member);
        fields(name, values);
        // The two sizes may differ in a file. With nine levels and seven values, the first seven
        // levels are set and the last two keep theirs; values without a level are ignored.
        for (size_t i = 0; i < std::min(values.size(), definition.levels.size()); ++i)
            definition.levels[i].*member = values[i];
    };
    list("tv:labelAligns", &CNumberingLevel::align);
    list("tv:labelSeparators", &CNumberingLevel::separator);
    list("tv:labelPatterns", &CNumberingLevel::pattern);
    list("tv:allDecimal", &CNumberingLevel::isAllDecimal);
    list("tv:bulletFonts", &CNumberingLevel::bulletFont);
    list("tv:restartLevels", &CNumberingLevel::restartLevel);
    list("tv:starts", &CNumberingLevel::start);
    // The label's attributes share the element with the names above, and come last, after the
    // lists for the levels.
    ListFields(fields, definition.labelAttr);
}

// Without its attributes, and without a list: only built-in styles have one.
void ListFields(ExactFields& fields, CStyle& style) {
    fields("tv:type", style.styleType);
    fields("tv:base", style.baseId);
    fields("tv:next", style.nextId);
    fields("tv:fontFar", style.fontNameFar);
    fields("tv:fontLatin", style.fontNameLatin);
    // Just the masks of the two formats are listed, with one paragraph attribute below as an
    // exception.
    fields("tv:definesLook", style.charFormat.mask);
    fields("tv:definesFormat", style.paraFormat.mask);
    fields("tv:dropsSpaceBetween", style.paraFormat.attr.dropsSpaceBetween);
}

void ListFields(ExactFields& fields, CField& field) {
    fields("tv:display", field.m_strDisplay);
    // The cast tests the type of the existing object, so when reading, the field must have been
    // created as a CField58 before this call for its value to be read. These fields stay last, so
    // that the positions of those shared with other fields are the same.
    if (auto* valued = dynamic_cast<CField58*>(&field)) {
        fields("tv:value", valued->m_nValue);
        fields("tv:valueText", valued->m_strValue);
    }
}

void ListFields(ExactFields& fields, CSectionBreak& section) {
    fields("tv:size", section.pageSize);
    // Single distances use length(), so that those read from a file stay within the bound; the
    // page size above has its own range, from 1.
    fields.length("tv:left", section.marginLeft);
    fields.length("tv:top", section.marginTop);
    fields.length("tv:right", section.marginRight);
    fields.length("tv:bottom", section.marginBottom);
    fields.length("tv:header", section.headerDistance);
    fields.length("tv:footer", section.footerDistance);
    fields.length("tv:gutter", section.gutter);
    fields("tv:mirrorsMargins", section.mirrorsMargins);
    fields("tv:kind", section.kind);
    fields("tv:columns", section.columnCount);
    fields.length("tv:columnGap", section.columnGap);
    fields("tv:equalWidth", section.equalWidth);
    fields("tv:columnWidths", section.columnWidths);
    fields("tv:columnGaps", section.columnGaps);
    fields("tv:columnLines", section.hasColumnLines);
    fields("tv:gridType", section.gridType);
    fields.length("tv:linePitch", section.linePitch);
    fields("tv:masterPage", section.masterPage);
    fields("tv:firstMasterPage", section.firstMasterPage);
    fields("tv:firstPageNumber", section.firstPageNumber);
    fields("tv:pageNumberFormat", section.pageNumberFormat);
    fields("tv:textAnchor", section.textAnchor);
    fields("tv:verticalText", section.isVertical);
    fields("tv:rightToLeft", section.isRightToLeft);
}

void ListFields(ExactFields& fields, CPage& page) {
    fields("tv:size", page.m_Size);
    fields("tv:setup", page.m_Setup);
    fields("tv:dividedBySections", page.m_bDividedBySections);
    fields("tv:header", page.m_HeaderSettings);
    fields("tv:footer", page.m_FooterSettings);
    fields("tv:showsMasterFrames", page.m_bShowsMasterFrames);
    fields("tv:template", page.m_nTemplate);
    fields("tv:templateFlags", page.m_nTemplateFlags);
    fields("tv:name", page.m_Name);
    fields("tv:tags", page.m_Tags);
}

void ListFields(ExactFields& fields, CWpDocument& document) {
    // The flag means something just with the compatible layout, so it is printed as false without
    // it. When reading, this local is also the value used if tv:addsSpaces is missing.
    bool addsSpaces = document.m_bCompatLayout && document.m_bAddsSpaces;  // other text always does
    fields("tv:compatLayout", document.m_bCompatLayout);
    fields("tv:addsSpaces", addsSpaces);
    // This needs the layout flag that was just read, so it has to follow both fields. Without the
    // compatible layout the result is true, whatever the file says; with it, the result is the
    // value of tv:addsSpaces.
    document.m_bAddsSpaces = !document.m_bCompatLayout || addsSpaces;
    fields("tv:eastAsianBreaks", document.m_bEastAsianBreaks);
    fields("tv:hangingPunctuation", document.m_bHangingPunctuation);
    fields("tv:fitWithoutSpacing", document.m_bFitWithoutSpacing);
    // The field list, like the page numbering below, is reached through a pointer of the document,
    // so both must exist before the fields are listed.
    fields("tv:underlinesLinks", document.m_FieldList->m_bUnderlinesLinks);
    fields("tv:backgroundColor", document.m_nBackgroundColor);
    fields("tv:washedOutBackground", document.m_bWashedOutBackground);
    fields("tv:footnotes", document.m_FootnoteSettings);
    fields("tv:endnotes", document.m_EndnoteSettings);
    fields("tv:pageNumbers", *document.m_PageNumbering);
}

void ListFields(ExactFields& fields, FrameProperties& frame) {
    fields("tv:tag", frame.m_strTag);
    fields("tv:rect", frame.m_rcFrame);
    fields("tv:wrapDistances", frame.m_rcWrapDist);
    fields("tv:textInsets", frame.m_rcTextInset);
    fields("tv:inline", frame.m_nInlineMode);
    fields("tv:inlineAlign", frame.m_nInlineAlign);
    fields("tv:horzRelative", frame.m_nHorzRelative);
    fields("tv:vertRelative", frame.m_nVertRelative);
    fields.length("tv:x", frame.m_nPosX);
    fields.length("tv:y", frame.m_nPosY);
    fields("tv:paraRelative", frame.m_bParaRelative);
    fields("tv:keepInside", frame.m_bKeepInside);
    fields("tv:oneSidedWrap", frame.m_nWrapSide);
    fields("tv:wrap", frame.m_nWrapMode);
    fields("tv:behindText", frame.m_bBehindText);
    fields("tv:verticalText", frame.m_bVerticalText);
    fields("tv:textDirection", frame.m_nTextDirection);
    fields("tv:textAnchor", frame.m_nTextAnchor);
    fields("tv:autofit", frame.m_Fit.rule);
    fields("tv:mayOverflow", frame.m_Fit.mayOverflow);
    fields("tv:autoWidth", frame.m_Fit.autoWidth);
    fields("tv:noWrap", frame.m_Fit.noWrap);
    fields("tv:visible", frame.m_bVisible);
    fields("tv:excludedFromPage", frame.m_bExcludedFromPage);
    fields("tv:drawText", frame.m_bDrawText);
    fields("tv:noOutline", frame.m_bNoOutline);
    fields("tv:fixedAngle", frame.m_bFixedAngle);

    const std::shared_ptr<const FormControl>& present = frame.m_pFormControl;
    // The control is shared and constant, so a copy is transferred. A frame without one prints an
    // empty optional.
    std::optional<FormControl> control = present ? std::optional(*present) : std::nullopt;
    fields("tv:formControl", control);
    // Creates the control when reading gave one and the frame had none. A frame that already has a
    // control keeps the same object, so writing does not replace it; a frame to be read into
    // should start without one.
    if (control && !present) frame.m_pFormControl = std::make_shared<const FormControl>(std::move(*control));
}

void ListFields(ExactFields& fields, PictureTiles& tiles) {
    fields("tv:tileScaleX", tiles.scaleX);
    fields("tv:tileScaleY", tiles.scaleY);
    fields("tv:tileAlignX", tiles.alignX);
    fields("tv:tileAlignY", tiles.alignY);
    fields("tv:tileOffset", tiles.offset);
    fields("tv:mirrorsTileColumns", tiles.mirrorsColumns);
    fields("tv:mirrorsTileRows", tiles.mirrorsRows);
}

void ListFields(ExactFields& fields, ImageAttributes& look) {
    fields("tv:crop", look.crop);
    fields("tv:transparentColor", look.transparentColor);
    fields("tv:backgroundColor", look.backgroundColor);
    // length() limits the number to 4194304 either way when reading. It is used for that limit
    // here, as for the other adjustments below, and does not convert anything.
    fields.length("tv:transparency", look.transparency);
    fields("tv:contrast", look.contrast);
    fields("tv:brightness", look.brightness);
    fields.length("tv:extraAdjust", look.extraAdjust);
    fields.length("tv:blurRadius", look.blurRadius);
    fields("tv:invert", look.invert);
    fields("tv:blackAndWhite", look.blackAndWhite);
    fields("tv:greyscale", look.greyscale);
    fields("tv:washout", look.washout);
    fields("tv:sepia", look.sepia);
    fields("tv:tintColor", look.tintColor);
    fields("tv:lightenColor", look.lightenColor);
    fields("tv:mirrorTopBottom", look.mirrorTopBottom);
    fields("tv:mirrorLeftRight", look.mirrorLeftRight);
    fields("tv:shadow", look.shadow);
    fields("tv:renderAlone", look.renderAlone);
}

// Its colours and fonts are in parts next to its own.
void ListFields(ExactFields& fields, ChartSurroundings& chart) {
    fields("tv:size", chart.size);
    fields("tv:onSlide", chart.isOnSlide);
}

void ListFields(ExactFields& fields, TableProperties& table) {
    fields("tv:tableStyle", table.m_nStyleId);
    // This is a count of rows; length() just bounds it.
    fields.length("tv:headerRows", table.m_nHeaderRows);
    fields("tv:keepWhole", table.m_bKeepWhole);
    fields("tv:fixedHeights", table.m_bFixedHeights);
    fields("tv:rightToLeft", table.m_bRightToLeft);
    fields("tv:share", table.m_Share.percent);
    fields.length("tv:mostWidth", table.m_Share.most);
    fields("tv:statedWidth", table.m_Share.isStated);
    fields.length("tv:leastWidth", table.m_Share.least);
    fields.length("tv:shareWidth", table.m_Share.width);
}

void ListFields(ExactFields& fields, CellProperties& cell) {
    // Each border has its own attribute, so a cell that differs from the known one in its top
    // border writes tv:topBorder and not the other three.
    fields("tv:leftBorder", cell.m_Borders.left);
    fields("tv:topBorder", cell.m_Borders.top);
    fields("tv:rightBorder", cell.m_Borders.right);
    fields("tv:bottomBorder", cell.m_Borders.bottom);
    fields("tv:diagonalUp", cell.m_Diagonals.up);
    fields("tv:diagonalDown", cell.m_Diagonals.down);
    fields.length("tv:minHeight", cell.m_nMinHeight);
    fields("tv:exactHeight", cell.m_bExactHeight);
    fields("tv:keepWhole", cell.m_bKeepWhole);
    fields("tv:hidesMark", cell.m_bHidesMark);
    fields("tv:filler", cell.m_bFiller);
}

void ListFields(ExactFields& fields, CDrawAttr& look) {
    fields("tv:stroke", look.m_Stroke);
    fields("tv:fill", look.m_Fill);
    // The stops and turns are members of the fill that its own transfer leaves out, so they must
    // be listed here or a gradient would lose them.
    fields("tv:fillStops", look.m_Fill.stops);
    fields("tv:fillTurns", look.m_Fill.turns);
    fields("tv:shadow", look.m_Shadow);
    fields.length("tv:rotation", look.m_nRotation);
    fields("tv:flipH", look.m_bFlipH);
    fields("tv:flipV", look.m_bFlipV);
    fields("tv:uprightBox", look.m_bUprightBox);
    fields("tv:ooxmlAdjusts", look.m_bOoxmlAdjusts);
}

void ListFields(ExactFields& fields, CLineObject& line) {
    // The shared look comes first in each drawing object, so its fields have the same positions in
    // all of them. The cast picks the list for CDrawAttr and keeps this function from calling
    // itself.
    ListFields(fields, static_cast<CDrawAttr&>(line));
    fields("tv:from", line.m_ptStart);
    fields("tv:to", line.m_ptEnd);
}

void ListFields(ExactFields& fields, CRectObject& rectangle) {
    ListFields(fields, static_cast<CDrawAttr&>(rectangle));
    fields.length("tv:rounding", rectangle.m_nRounding);
}

void ListFields(ExactFields& fields, CPolygonObject& polygon) {
    ListFields(fields, static_cast<CDrawAttr&>(polygon));
    fields("tv:points", polygon.m_Points);
    fields("tv:closed", polygon.m_bClosed);
    fields("tv:curve", polygon.m_bCurve);
}

void ListFields(ExactFields& fields, CQuarterArcObject& arc) {
    ListFields(fields, static_cast<CDrawAttr&>(arc));
    fields("tv:quadrant", arc.m_nQuadrant);
    // Keeps the two low bits, so the quadrant is 0 to 3 whatever was read: 5 becomes 1.
    arc.m_nQuadrant &= 3;
}

void ListFields(ExactFields& fields, CAngleArcObject& arc) {
    ListFields(fields, static_cast<CDrawAttr&>(arc));
    fields("tv:startAngle", arc.m_fStartAngle);
    fields("tv:endAngle", arc.m_fEndAngle);
}

// Outlines are immutable and shared between copies of a shape.
template <typename Outline>
static void ListOutline(ExactFields& fields, std::string_view name, CPresetShape& shape) {
    using Shared = std::shared_ptr<const Outline>;
    // The geometry is a variant, so this is null when it holds another kind of outline. A pointer
    // of the right kind may itself be empty, which the next line checks before it copies the
    // outline.
    const Shared* present = std::get_if<Shared>(&shape.m_Geometry);
    std::optional<Outline> outline = present && *present ? std::optional(**present) : std::nullopt;
    fields(name, outline);
    // Stores an outline that was read if the variant did not hold this kind before. When writing,
    // an outline comes from the variant itself, so the shared object stays in place and other
    // copies of the shape go on using it.
    if (outline && !present) shape.m_Geometry = std::make_shared<const Outline>(std::move(*outline));
}

void ListFields(ExactFields& fields, CPresetShape& shape) {
    constexpr int32_t kMostTextColumns = 16;
    ListFields(fields, static_cast<CDrawAttr&>(shape));
    fields("tv:kind", shape.m_nKind);
    fields("tv:adjust", shape.m_AdjustValues);
    // The variant holds one outline at a time, so at most one of these two attributes has an
    // outline when written. If a file gives both to a shape that had neither, the definition is
    // stored last and replaces the geometry.
    ListOutline<CustomGeometry>(fields, "tv:geometry", shape);
    ListOutline<ShapeDefinition>(fields, "tv:definition", shape);
    fields("tv:notchedArrow", shape.m_bNotchedArrow);
    fields("tv:textRect", shape.m_rcText);
    fields("tv:textRotation", shape.m_nTextRotation);
    fields("tv:extent", shape.m_rcExtent);
    fields("tv:textColumns", shape.m_nTextColumns);
    // A shape has at least one text column: 0 becomes 1, and 40 becomes 16. The clamp follows the
    // transfer, so the number written is the one from before it.
    shape.m_nTextColumns = std::clamp(shape.m_nTextColumns, 1, kMostTextColumns);
    fields.length("tv:columnGap", shape.m_nColumnGap);
    fields.length("tv:leastHeight", shape.m_nLeastHeight);
    // The name differs from tv:shadow, which the shared look already uses on this element for its
    // own shadow.
    fields("tv:shadowRecord", shape.m_ShadowRecord);
    fields("tv:perspective", shape.m_Perspective);
    fields("tv:solid", shape.m_Object3D);
    fields("tv:scene", shape.m_Scene3D);
    fields("tv:textPath", shape.m_TextPath);
}

}  // namespace kx::note
