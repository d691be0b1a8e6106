// The transition to a slide in a slide show (ECMA-376 19.3.1.50).
#pragma once

#include "engine/common/xml/element_handler.h"
#include "engine/xwp/model/slide_info.h"

namespace kx::pptx {

class TransitionHandler : public ElementHandler {
public:
    // From the attributes of "transition". The caller must pass it the children.
    explicit TransitionHandler(const ElementEvent& event);

    SlideTransition transition;

    void startElement(ElementEvent& event) override;
};

}  // namespace kx::pptx
