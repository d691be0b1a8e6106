// The content of a slide, layout, master, notes page or their master (ECMA-376 19.3.1), without inherited
// properties. Its shapes are in EMU.
#pragma once

#include <optional>

#include "engine/ooxml/drawing/shape_tree.h"
#include "engine/ooxml/drawing/theme.h"
#include "engine/ooxml/pptx_reader/timing.h"
#include "engine/ooxml/pptx_reader/transition.h"

namespace kx::pptx {

// An explicit fill, or one of the theme.
class BackgroundHandler : public ElementHandler {
public:
    dml::ShapePropertiesHandler bgPr;
    std::optional<dml::StyleMatrixReference> bgRef;

    void startElement(ElementEvent& event) override;
};

class MasterTextStyles : public ElementHandler {
public:
    dml::DmlTextListStyle titleStyle;
    dml::DmlTextListStyle bodyStyle;
    dml::DmlTextListStyle otherStyle;

    void startElement(ElementEvent& event) override;
};

class SlidePartHandler : public ElementHandler {
public:
    bool isShown = true;
    bool showMasterSp = true;
    SlideLayoutType layoutType = SlideLayoutType::custom;  // of a layout
    std::optional<dml::DmlColorMap> colorMap;              // a master's, or what overrides that
    // For a slide or layout with colours and fonts of its own: the theme beneath it, changed by them.
    std::shared_ptr<const dml::DmlTheme> theme;
    std::optional<BackgroundHandler> background;
    dml::GroupShapeHandler shapeTree;
    MasterTextStyles textStyles;  // of a master; that of notes has only the body's
    std::optional<TransitionHandler> transition;
    TimingRoot timing;

    // The placeholder of this layout or master that `wanted` inherits from; null without one. The
    // placeholders of a layout are matched by index, those of a master by type.
    const dml::ShapeTreeElementHandler* findPlaceholder(const dml::PlaceholderProps& wanted,
                                                        dml::PlaceholderMatch match) const;

    void startElement(ElementEvent& event) override;

private:
    void readRoot(const ElementEvent& event);
};

}  // namespace kx::pptx
