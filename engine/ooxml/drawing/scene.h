// The 3-D properties and the camera of a DrawingML shape (ECMA-376 20.1.5). Presets are numbered from 1 in
// alphabetical order; 0 means none or an unknown one.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/common/xml/element_handler.h"

namespace kx::dml {

class Scene3D : public ElementHandler {
public:
    // 60,000ths of a degree.
    struct Rotation {
        int32_t lat = 0;
        int32_t lon = 0;
        int32_t rev = 0;
    };

    int32_t camera = 0;
    int32_t lightRig = 0;
    std::optional<Rotation> rotation;  // of the camera

    // Empty without a camera.
    std::string_view cameraName() const;

    void startElement(ElementEvent& event) override;
};

class Shape3D : public ElementHandler {
public:
    // EMU.
    struct Bevel {
        int32_t w = 0;
        int32_t h = 0;
        int32_t prst = 0;
    };

    explicit Shape3D(const ElementEvent& event);

    Bevel bevelTop;
    Bevel bevelBottom;
    std::optional<int32_t> extrusionH;  // EMU
    int32_t material = 0;

    bool isWireframe() const;

    void startElement(ElementEvent& event) override;
};

}  // namespace kx::dml
