// The properties of OfficeArt shapes, by their names in [MS-ODRAW] 2.3.
#pragma once

#include <cstdint>

namespace kx::art {

// Ids fit in 14 bits, as the two highest bits of an entry's word are flags. A block of 64 ids ends
// in its set of booleans, and IsBooleanSet and the range checks rest on that numbering.
// CShapePropTable sorts by these numbers, so they also decide the order in a written record. An id
// without a name here is still read, kept and written.
enum class Property : uint16_t {
    // Transform and protection
    rotation = 0x004,
    transformBooleans = 0x03F,
    protectionBooleans = 0x07F,

    // Text
    lTxid = 0x080,
    dxTextLeft = 0x081,
    dyTextTop = 0x082,
    dxTextRight = 0x083,
    dyTextBottom = 0x084,
    WrapText = 0x085,
    anchorText = 0x087,
    txflTextFlow = 0x088,
    cdirFont = 0x089,
    hspNext = 0x08A,
    txdir = 0x08B,
    textBooleans = 0x0BF,

    // Geometry text
    gtextUNICODE = 0x0C0,
    gtextAlign = 0x0C2,
    gtextSize = 0x0C3,
    gtextSpacing = 0x0C4,
    gtextFont = 0x0C5,
    gtextBooleans = 0x0FF,

    // Blip
    cropFromTop = 0x100,
    cropFromBottom = 0x101,
    cropFromLeft = 0x102,
    cropFromRight = 0x103,
    // Stored as a blip id, this is an index into the blip store, from 1. hasPicture() goes by its
    // presence alone, whatever the value.
    pib = 0x104,
    pibName = 0x105,
    pibFlags = 0x106,
    pictureTransparent = 0x107,
    pictureContrast = 0x108,
    pictureBrightness = 0x109,
    pictureId = 0x10B,
    blipBooleans = 0x13F,

    // Geometry
    geoLeft = 0x140,
    geoTop = 0x141,
    geoRight = 0x142,
    geoBottom = 0x143,
    shapePath = 0x144,
    // With elements of 4 bytes, addArray writes the size 0xFFF0 for this id only; other arrays get
    // their real element size.
    pVertices = 0x145,
    pSegmentInfo = 0x146,
    // The first of ten consecutive ids: index 0 is 0x147 and index 9 is 0x150, adjust10Value.
    // MergeAdjustValues adds the index to this id, so there must be no gap.
    adjustValue = 0x147,
    adjust10Value = 0x150,
    pConnectionSites = 0x151,
    pConnectionSitesDir = 0x152,
    xLimo = 0x153,
    yLimo = 0x154,
    pAdjustHandles = 0x155,
    pGuides = 0x156,
    pInscribe = 0x157,
    cxk = 0x158,
    geometryBooleans = 0x17F,

    // Fill style
    fillType = 0x180,
    fillColor = 0x181,
    // In 16.16 fixed point, 0x10000 is opaque and 0x8000 is half. If an edit drops the entry,
    // MergeProperty writes 0x10000.
    fillOpacity = 0x182,
    fillBackColor = 0x183,
    fillBackOpacity = 0x184,
    fillCrMod = 0x185,
    fillBlip = 0x186,
    fillBlipName = 0x187,
    fillBlipFlags = 0x188,
    fillWidth = 0x189,
    fillHeight = 0x18A,
    fillAngle = 0x18B,
    fillFocus = 0x18C,
    fillToLeft = 0x18D,
    fillToTop = 0x18E,
    fillToRight = 0x18F,
    fillToBottom = 0x190,
    fillRectLeft = 0x191,
    fillRectTop = 0x192,
    fillRectRight = 0x193,
    fillRectBottom = 0x194,
    fillDztype = 0x195,
    fillShadePreset = 0x196,
    // An array: its data starts with a header of 6 bytes, which ComplexSize allows for when the
    // stated size leaves it out.
    fillShadeColors = 0x197,
    fillShadeType = 0x19C,
    fillBooleans = 0x1BF,

    // Line style
    lineColor = 0x1C0,
    // Merged whenever lineColor changes, so that a new colour does not keep the opacity of the old
    // one.
    lineOpacity = 0x1C1,
    lineBackColor = 0x1C2,
    lineCrMod = 0x1C3,
    lineType = 0x1C4,
    lineFillBlip = 0x1C5,
    lineWidth = 0x1CB,
    lineMiterLimit = 0x1CC,
    lineStyle = 0x1CD,
    lineDashing = 0x1CE,
    lineDashStyle = 0x1CF,
    lineStartArrowhead = 0x1D0,
    lineEndArrowhead = 0x1D1,
    lineStartArrowWidth = 0x1D2,
    lineStartArrowLength = 0x1D3,
    lineEndArrowWidth = 0x1D4,
    lineEndArrowLength = 0x1D5,
    lineJoinStyle = 0x1D6,
    lineEndCapStyle = 0x1D7,
    lineBooleans = 0x1FF,

    // Shadow style
    shadowType = 0x200,
    shadowColor = 0x201,
    shadowHighlight = 0x202,
    shadowCrMod = 0x203,
    shadowOpacity = 0x204,
    shadowOffsetX = 0x205,
    shadowOffsetY = 0x206,
    shadowSecondOffsetX = 0x207,
    shadowSecondOffsetY = 0x208,
    shadowScaleXToX = 0x209,
    shadowScaleYToX = 0x20A,
    shadowScaleXToY = 0x20B,
    shadowScaleYToY = 0x20C,
    shadowPerspectiveX = 0x20D,
    shadowPerspectiveY = 0x20E,
    shadowWeight = 0x20F,
    shadowOriginX = 0x210,
    shadowOriginY = 0x211,
    shadowSoftness = 0x21C,
    shadowBooleans = 0x23F,

    // Perspective style
    perspectiveType = 0x240,
    perspectiveOffsetX = 0x241,
    perspectiveOffsetY = 0x242,
    perspectiveScaleXToX = 0x243,
    perspectiveScaleYToX = 0x244,
    perspectiveScaleXToY = 0x245,
    perspectiveScaleYToY = 0x246,
    perspectivePerspectiveX = 0x247,
    perspectivePerspectiveY = 0x248,
    perspectiveWeight = 0x249,
    perspectiveOriginX = 0x24A,
    perspectiveOriginY = 0x24B,
    perspectiveBooleans = 0x27F,

    // 3D object
    c3DSpecularAmt = 0x280,
    c3DDiffuseAmt = 0x281,
    c3DShininess = 0x282,
    c3DEdgeThickness = 0x283,
    c3DExtrudeForward = 0x284,
    c3DExtrudeBackward = 0x285,
    c3DExtrudePlane = 0x286,
    c3DExtrusionColor = 0x287,
    c3DCrMod = 0x288,
    object3DBooleans = 0x2BF,

    // 3D style
    c3DYRotationAngle = 0x2C0,
    c3DXRotationAngle = 0x2C1,
    c3DRotationAxisX = 0x2C2,
    c3DRotationAxisY = 0x2C3,
    c3DRotationAxisZ = 0x2C4,
    c3DRotationAngle = 0x2C5,
    c3DRotationCenterX = 0x2C6,
    c3DRotationCenterY = 0x2C7,
    c3DRotationCenterZ = 0x2C8,
    c3DRenderMode = 0x2C9,
    c3DTolerance = 0x2CA,
    c3DXViewpoint = 0x2CB,
    c3DYViewpoint = 0x2CC,
    c3DZViewpoint = 0x2CD,
    c3DOriginX = 0x2CE,
    c3DOriginY = 0x2CF,
    c3DSkewAngle = 0x2D0,
    c3DSkewAmount = 0x2D1,
    c3DAmbientIntensity = 0x2D2,
    c3DKeyX = 0x2D3,
    c3DKeyY = 0x2D4,
    c3DKeyZ = 0x2D5,
    c3DKeyIntensity = 0x2D6,
    c3DFillX = 0x2D7,
    c3DFillY = 0x2D8,
    c3DFillZ = 0x2D9,
    c3DFillIntensity = 0x2DA,
    style3DBooleans = 0x2FF,

    // Shape
    hspMaster = 0x301,
    cxstyle = 0x303,
    bWMode = 0x304,
    shapeBooleans = 0x33F,

    // Group shape
    wzName = 0x380,
    wzDescription = 0x381,
    pihlShape = 0x382,
    pWrapPolygonVertices = 0x383,
    dxWrapDistLeft = 0x384,
    dyWrapDistTop = 0x385,
    dxWrapDistRight = 0x386,
    dyWrapDistBottom = 0x387,
    posh = 0x38F,
    posrelh = 0x390,
    posv = 0x391,
    posrelv = 0x392,
    tableProperties = 0x39F,
    tableRowProperties = 0x3A0,
    metroBlob = 0x3A9,  // the same shape as DrawingML in a package
    // This set reaches the highest bit: fLayoutInCell is bit 15, so its use bit is bit 31 of the
    // value.
    groupShapeBooleans = 0x3BF,

    // Diagram
    dgmt = 0x500,
    diagramBooleans = 0x53F,
};

// For properties with consecutive ids, such as the ten adjust values.
constexpr Property operator+(Property first, int offset) {
    // The offset may be negative, as in Flag::single(), and the sum need not be a named id: 0x1BF
    // - 4 gives 0x1BB.
    return static_cast<Property>(static_cast<int>(first) + offset);
}

// The last property of each group holds its flags.
constexpr bool IsBooleanSet(Property id) { return (static_cast<uint16_t>(id) & 0x3F) == 0x3F; }

// One flag of a set of boolean properties. The bit 16 positions higher tells whether it is set. In older
// files a flag may be a property of its own.
struct Flag {
    // Must be an id for which IsBooleanSet is true, as its value is taken as flags in the lower
    // half and use bits in the upper.
    Property set;
    // From 0 to 15, since higher bits are use bits. For bit 3, 0x00080008 means on and 0x00080000
    // means off.
    int bit;

    // The older ids count down from the set: fFilled, bit 4 of 0x1BF, is 0x1BB. For bit 0 the
    // result is the id of the set itself.
    constexpr Property single() const { return set + -bit; }
};
constexpr Flag fFlipV{Property::transformBooleans, 0};
constexpr Flag fFlipH{Property::transformBooleans, 1};
constexpr Flag fFitTextToShape{Property::textBooleans, 0};
constexpr Flag fFitShapeToText{Property::textBooleans, 1};
constexpr Flag fAutoTextMargin{Property::textBooleans, 3};
constexpr Flag gtextFStrikethrough{Property::gtextBooleans, 0};
constexpr Flag gtextFUnderline{Property::gtextBooleans, 3};
constexpr Flag gtextFItalic{Property::gtextBooleans, 4};
constexpr Flag gtextFBold{Property::gtextBooleans, 5};
constexpr Flag gtextFVertical{Property::gtextBooleans, 13};
constexpr Flag fGtext{Property::gtextBooleans, 14};
constexpr Flag fPictureBiLevel{Property::blipBooleans, 1};
constexpr Flag fPictureGray{Property::blipBooleans, 2};
constexpr Flag fFillOK{Property::geometryBooleans, 0};
// Calling set(fFilled, false) on an empty table stores 0x00100000, an explicit "off"; without any
// entry, get() returns nullopt instead.
constexpr Flag fFilled{Property::fillBooleans, 4};
// Shares its entry with fArrowheadsOK: 0x00180008 gives both flags, this one on and the other off.
constexpr Flag fLine{Property::lineBooleans, 3};
constexpr Flag fArrowheadsOK{Property::lineBooleans, 4};
constexpr Flag fShadow{Property::shadowBooleans, 1};
constexpr Flag fPerspective{Property::perspectiveBooleans, 0};
constexpr Flag fc3DUseExtrusionColor{Property::object3DBooleans, 1};
constexpr Flag fc3DMetallic{Property::object3DBooleans, 2};
constexpr Flag f3D{Property::object3DBooleans, 3};
constexpr Flag fc3DParallel{Property::style3DBooleans, 2};
constexpr Flag fBackground{Property::shapeBooleans, 0};
constexpr Flag fHidden{Property::groupShapeBooleans, 1};
constexpr Flag fIsButton{Property::groupShapeBooleans, 3};
constexpr Flag fBehindDocument{Property::groupShapeBooleans, 5};
constexpr Flag fAllowOverlap{Property::groupShapeBooleans, 9};
constexpr Flag fLayoutInCell{Property::groupShapeBooleans, 15};
constexpr Flag fPseudoInline{Property::diagramBooleans, 0};

}  // namespace kx::art
