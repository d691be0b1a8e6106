// The animations of a slide (ECMA-376 19.5) and its transition.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <span>
#include <string>

#include "engine/ooxml/writer/pptx/text_rewriter.h"
#include "engine/xwp/model/slide_info.h"

namespace kx::pptx {

// "p:transition"
std::string TransitionText(const SlideTransition& transition);
// "p:timing", in which each click shows or hides a shape. Empty without steps.
std::string TimingText(std::span<const BuildStep> steps);

// Removes the animations of deleted content from the original "p:timing". The members use shape ids.
struct TimingRewriter {
    std::set<uint32_t> deletedShapes;
    std::map<uint32_t, ParagraphMap> paragraphs;

    // Empty when nothing is left of it.
    std::string rewrite(XmlSource element, int depth = 0) const;
};

}  // namespace kx::pptx
