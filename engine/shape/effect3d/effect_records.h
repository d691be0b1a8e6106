// The effects of drawing shapes: shadow, perspective, 3D extrusion and the text of a text path. Filled by the
// readers of all document formats, stored in the shapes of the word processor, and written by the writers.
// The default values are those of the drawing formats.
//
// Lengths are EMU (914,400 to the inch), angles degrees, colours 0x00BBGGRR.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/common/text/ref_string.h"

namespace kx {

// The projection of a shadow or perspective. The origin is relative to the size of the shape.
struct PlaneProjection {
    double scaleXToX = 1;
    double scaleYToX = 0;
    double scaleXToY = 0;
    double scaleYToY = 1;
    double perspectiveX = 0;
    double perspectiveY = 0;
    int32_t weight = 256;
    double originX = 0.5;
    double originY = 0.5;

    friend bool operator==(const PlaneProjection&, const PlaneProjection&) = default;
};

struct ShadowProperties {
    uint8_t type = 0;
    uint32_t color = 0x808080;
    uint32_t highlightColor = 0xCBCBCB;
    int32_t colorModification = 0;
    double opacity = 1;
    VxPoint offset{25400, 25400};
    VxPoint secondOffset;
    PlaneProjection projection;
    bool isOn = false;
    bool isObscured = false;

    friend bool operator==(const ShadowProperties&, const ShadowProperties&) = default;
};

struct PerspectiveProperties {
    int32_t type = 1;
    double offsetX = 0;
    double offsetY = 0;
    PlaneProjection projection;
    bool isOn = false;

    friend bool operator==(const PerspectiveProperties&, const PerspectiveProperties&) = default;
};

// The extruded object: its material and depth.
struct Object3DProperties {
    // Bits of `switches`. The upper half has a bit for each of the lower ones, which is set if the document
    // specifies it.
    static constexpr uint32_t kMetallic = 0x4;
    static constexpr uint32_t kOn = 0x80008;

    double specularAmount = 0;
    double diffuseAmount = 1;
    int32_t shininess = 5;
    int32_t edgeThickness = 12700;
    int32_t extrudeForward = 0;
    int32_t extrudeBackward = 457200;
    int32_t extrusionPlane = 0;
    uint32_t extrusionColor = 0;  // 0 for that of the shape
    int32_t colorModification = 0;
    bool isOn = false;
    bool isMetallic = false;
    bool usesExtrusionColor = false;
    uint32_t switches = 0x80000;

    friend bool operator==(const Object3DProperties&, const Object3DProperties&) = default;
};

struct Light {
    int32_t x = 0;
    int32_t y = 0;
    int32_t z = 0;
    double intensity = 1.15966796875;

    friend bool operator==(const Light&, const Light&) = default;
};

// The viewpoint and the light.
struct Scene3DProperties {
    enum RenderMode : int32_t { kFull = 0, kWireframe = 1, kBoundingCube = 2 };
    // Bits of `switches`.
    static constexpr uint32_t kParallel = 0x40004;
    static constexpr uint32_t kPerspective = 0x40000;

    double rotationY = 0;
    double rotationX = 0;
    double rotationZ = 0;
    // An alternative rotation: by one angle about an axis.
    int32_t axisX = 100;
    int32_t axisY = 0;
    int32_t axisZ = 0;
    double rotationAngle = 0;
    double rotationCentreX = 0;
    double rotationCentreY = 0;
    int32_t rotationCentreZ = 0;
    int32_t renderMode = kFull;
    double tolerance = 0.91552734375;
    int32_t viewpointX = 1250000;
    int32_t viewpointY = -1250000;
    int32_t viewpointZ = 9000000;
    double originX = 0.5;
    double originY = -0.5;
    double skewAngle = -135;
    int32_t skewAmount = 50;
    double ambientIntensity = 0.30517578125;
    Light keyLight{50000, 0, 50000};
    Light fillLight{-50000, 0, 50000};
    bool constrainsRotation = true;
    bool centresRotation = false;
    bool isParallel = true;
    bool isKeyLightHarsh = true;
    uint32_t switches = kParallel;

    friend bool operator==(const Scene3DProperties&, const Scene3DProperties&) = default;
};

struct TextPathProperties {
    RefString text;
    RefString fontName;
    int32_t alignment = 0;
    int32_t fontSize = 36;  // points
    bool isVertical = false;
    bool isBold = false;
    bool isItalic = false;
    bool isUnderlined = false;
    bool isStruckOut = false;
    uint32_t color = 0xFFFFFFFF;  // none

    friend bool operator==(const TextPathProperties&, const TextPathProperties&) = default;
};

}  // namespace kx
