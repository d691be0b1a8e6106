// The enumerations of shape properties ([MS-ODRAW] 2.4) and the model's codes for them. Reading and writing
// use the same tables, so that one is the inverse of the other.
#pragma once

#include <cstdint>

#include "engine/office/art/property_ids.h"
#include "engine/paint/pen_attributes.h"
#include "engine/shape/effect3d/effect_records.h"

namespace kx::art {

// An inch is 914400 EMU and 1440 twips, so a twip is exactly 635 EMU.
constexpr int32_t kEmuInTwip = 635;
// One in 16.16 fixed point: 1.5 is 0x18000, and the smallest step is 1/65536.
constexpr int32_t kFixedUnit = 0x10000;

// The values count up from 0 in this order and are the codes in files, so an entry put in the
// middle would change the meaning of those after it.
enum ShapePathCode : uint32_t {
    msoshapeLines,
    msoshapeLinesClosed,
    msoshapeCurves,
    msoshapeCurvesClosed,
    msoshapeComplex
};

// The type is in the upper three bits of a 16-bit path element, which leaves 13 bits below it:
// msopathClose is 3 << 13 = 0x6000, and msopathEnd 0x8000.
constexpr int kPathTypeShift = 13;
enum PathType : uint16_t {
    msopathLineTo,
    msopathCurveTo,
    msopathMoveTo,
    msopathClose,
    msopathEnd,
    msopathEscape
};
enum PathEscape : uint16_t { msopathEscapeNoFill = 10, msopathEscapeNoLine = 11 };

enum FillTypeCode : uint32_t {
    msofillSolid,
    msofillPattern,
    msofillTexture,
    msofillPicture,
    msofillShade,
    msofillShadeCenter,
    msofillShadeShape,
    msofillShadeScale,
    msofillShadeTitle
};

// CFillAttr::gradientStyle. The linear ones are identified by angle and focus.
struct LinearGradient {
    // The index of a focus here is the index of its style in `styles`. Being static, the list is
    // shared by the rows and takes no part in their initializers.
    static constexpr int32_t kFocuses[] = {0, 100, 50, -50};

    int32_t angle;
    // Sized by the focuses, so a new focus needs a new column in every row; one left out would
    // silently become style 0.
    int32_t styles[std::size(kFocuses)];
};
// Angle -90 with focus 50 is the third column of the second row, style 5. The rows hold each
// number from 0 to 15 once, so a style also leads back to one angle and one focus. The angles are
// those that GradientDirection::nearest returns.
constexpr LinearGradient kLinearGradients[] = {
    {0, {3, 2, 6, 7}}, {-90, {1, 0, 5, 4}}, {-135, {9, 8, 13, 12}}, {-45, {11, 10, 15, 14}}};
constexpr size_t kShadeColorSize = 8;        // of an element of fillShadeColors: a colour and its position
// Top left is 16, top right 17, bottom left 18 and bottom right 19, following on from the linear
// styles.
constexpr int32_t kGradientFromCorner = 16;  // and the next three: plus 1 on the right, plus 2 at the bottom
constexpr int32_t kGradientToCentre = 24;
constexpr int32_t kGradientFromCentre = 25;

// TextEffectRecord::alignment by MSOGEOTEXTALIGN, and back.
constexpr uint16_t kEffectAlignments[] = {3, 1, 0, 2, 3, 3};
// Goes back from the model: 2 becomes 3, which the table above turns into 2 again. Codes 0, 4 and
// 5 of files all read as 3, and 3 is written as 0.
constexpr uint32_t kGeoTextAlignments[] = {2, 1, 3, 0};
constexpr uint32_t msoalignTextCenter = 1;

// The members of ShapeLineFormat by MSOLINEDASHING, MSOLINECAP and MSOLINEJOIN, and arrowheads by MSOLINEEND.
constexpr uint8_t kDashStyles[] = {1, 4, 2, 5, 9, 3, 4, 6, 5, 7, 8};
constexpr LineCap kLineCaps[] = {LineCap::round, LineCap::square, LineCap::butt};
constexpr LineJoin kLineJoins[] = {LineJoin::bevel, LineJoin::miter, LineJoin::round};
constexpr ArrowheadType kArrowheads[] = {ArrowheadType::none,    ArrowheadType::triangle,
                                         ArrowheadType::stealth, ArrowheadType::diamond,
                                         ArrowheadType::oval,    ArrowheadType::open};

// Holds the ids for one end of a line, so that the same code can serve both ends.
struct ArrowProperties {
    Property type, width, length;
};
// The three ids have one type, so the compiler would not notice two in the wrong order: type,
// width, length.
constexpr ArrowProperties kStartArrow{Property::lineStartArrowhead, Property::lineStartArrowWidth,
                                      Property::lineStartArrowLength};
constexpr ArrowProperties kEndArrow{Property::lineEndArrowhead, Property::lineEndArrowWidth,
                                    Property::lineEndArrowLength};

// CFrame::m_nTextDirection by MSOTXFL.
constexpr uint8_t kTextDirections[] = {0, 2, 4, 3, 1};

// ---- Records that store properties unchanged. Each function calls `visit` with the id and the member of
// every property; a double is a number in 16.16 fixed point.

template <typename Shadow, typename Visit>
void VisitShadow(Shadow& shadow, Visit visit) {
    // A const record deduces a const Shadow, so a writer and a reader can share this list. For
    // that reason a wrong pair of id and member would survive a round trip and show only in files
    // of other programs.
    visit(Property::shadowOffsetX, shadow.shadowOffset.x);
    visit(Property::shadowOffsetY, shadow.shadowOffset.y);
    visit(Property::shadowSecondOffsetX, shadow.shadowSecondOffset.x);
    visit(Property::shadowSecondOffsetY, shadow.shadowSecondOffset.y);
    visit(Property::shadowScaleXToX, shadow.shadowScaleXToX);
    visit(Property::shadowScaleYToX, shadow.shadowScaleYToX);
    visit(Property::shadowScaleXToY, shadow.shadowScaleXToY);
    visit(Property::shadowScaleYToY, shadow.shadowScaleYToY);
    visit(Property::shadowPerspectiveX, shadow.shadowPerspective.x);
    visit(Property::shadowPerspectiveY, shadow.shadowPerspective.y);
    visit(Property::shadowWeight, shadow.shadowWeight);
    visit(Property::shadowOriginX, shadow.shadowOrigin.x);
    visit(Property::shadowOriginY, shadow.shadowOrigin.y);
}

// The visitor is called with the member itself, so its type decides the form in the file: made a
// double, an integer member would be stored times 65536.
template <typename Perspective, typename Visit>
void VisitPerspective(Perspective& record, Visit visit) {
    visit(Property::perspectiveType, record.type);
    visit(Property::perspectiveOffsetX, record.offsetX);
    visit(Property::perspectiveOffsetY, record.offsetY);
    visit(Property::perspectiveScaleXToX, record.projection.scaleXToX);
    visit(Property::perspectiveScaleYToX, record.projection.scaleYToX);
    visit(Property::perspectiveScaleXToY, record.projection.scaleXToY);
    visit(Property::perspectiveScaleYToY, record.projection.scaleYToY);
    visit(Property::perspectivePerspectiveX, record.projection.perspectiveX);
    visit(Property::perspectivePerspectiveY, record.projection.perspectiveY);
    visit(Property::perspectiveWeight, record.projection.weight);
    visit(Property::perspectiveOriginX, record.projection.originX);
    visit(Property::perspectiveOriginY, record.projection.originY);
}

template <typename Object3D, typename Visit>
void VisitObject3D(Object3D& record, Visit visit) {
    visit(Property::c3DSpecularAmt, record.specularAmount);
    visit(Property::c3DDiffuseAmt, record.diffuseAmount);
    visit(Property::c3DShininess, record.shininess);
    visit(Property::c3DEdgeThickness, record.edgeThickness);
    visit(Property::c3DExtrudeForward, record.extrudeForward);
    visit(Property::c3DExtrudeBackward, record.extrudeBackward);
    visit(Property::c3DExtrudePlane, record.extrusionPlane);
    visit(Property::c3DExtrusionColor, record.extrusionColor);
    visit(Property::c3DCrMod, record.colorModification);
    visit(Property::object3DBooleans, record.switches);
}

template <typename Scene3D, typename Visit>
void VisitScene3D(Scene3D& record, Visit visit) {
    visit(Property::c3DYRotationAngle, record.rotationY);
    visit(Property::c3DXRotationAngle, record.rotationX);
    visit(Property::c3DRotationAxisX, record.axisX);
    visit(Property::c3DRotationAxisY, record.axisY);
    visit(Property::c3DRotationAxisZ, record.axisZ);
    visit(Property::c3DRotationAngle, record.rotationAngle);
    visit(Property::c3DRotationCenterX, record.rotationCentreX);
    visit(Property::c3DRotationCenterY, record.rotationCentreY);
    visit(Property::c3DRotationCenterZ, record.rotationCentreZ);
    visit(Property::c3DRenderMode, record.renderMode);
    visit(Property::c3DTolerance, record.tolerance);
    visit(Property::c3DXViewpoint, record.viewpointX);
    visit(Property::c3DYViewpoint, record.viewpointY);
    visit(Property::c3DZViewpoint, record.viewpointZ);
    visit(Property::c3DOriginX, record.originX);
    visit(Property::c3DOriginY, record.originY);
    visit(Property::c3DSkewAngle, record.skewAngle);
    visit(Property::c3DSkewAmount, record.skewAmount);
    visit(Property::c3DAmbientIntensity, record.ambientIntensity);
    // Both lights have the same four members, so an id of the wrong light would still compile.
    visit(Property::c3DKeyX, record.keyLight.x);
    visit(Property::c3DKeyY, record.keyLight.y);
    visit(Property::c3DKeyZ, record.keyLight.z);
    visit(Property::c3DKeyIntensity, record.keyLight.intensity);
    visit(Property::c3DFillX, record.fillLight.x);
    visit(Property::c3DFillY, record.fillLight.y);
    visit(Property::c3DFillZ, record.fillLight.z);
    visit(Property::c3DFillIntensity, record.fillLight.intensity);
    visit(Property::style3DBooleans, record.switches);
}

}  // namespace kx::art
