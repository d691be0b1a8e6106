// The non-visual properties of a DrawingML shape: one record for nvSpPr, nvPicPr and similar elements.
#pragma once

#include <optional>
#include <string>

#include "engine/ooxml/drawing/placeholder.h"
#include "engine/ooxml/drawing/text_properties.h"

namespace kx::dml {

// The sound or video of a shape.
struct MediaLink {
    enum class Kind : uint8_t { audio = 1, quickTime, video };

    Kind mediaKind;
    std::string part;
    std::string relationId;

    // Empty when the relationship is missing.
    std::string path(OpcPackage& package) const;
};

// The shape to which an end of a connector is attached.
struct Connection {
    int32_t shapeId = 0;
    int32_t site = 0;
};

class NonVisualProperties : public ElementHandler {
public:
    uint32_t id = 0;
    std::u16string name;
    std::u16string descr;
    bool hidden = false;
    bool isTextBox = false;
    bool isPhoto = false;
    bool userDrawn = false;
    std::optional<DmlHyperlink> hyperlink;
    std::optional<PlaceholderProps> placeholder;
    std::optional<MediaLink> media;
    std::optional<Connection> startConnection;
    std::optional<Connection> endConnection;

    void startElement(ElementEvent& event) override;
};

}  // namespace kx::dml
