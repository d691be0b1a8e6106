// Any text as the parts of a presentation, whose slides are read and laid out. A form feed stands between the
// parts, and the first line of each is its name (pptx_deck.h).
#pragma once

#include "engine/common/errors.h"
#include "engine/ppt/display/display_page.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_page.h"
#include "tests/pptx/pptx_deck.h"

namespace kx::pptx {

inline void ShowLooseDeck(std::string_view text) {
    DeckParts parts;
    while (!text.empty()) {
        const std::string_view part = text.substr(0, text.find('\f'));
        text.remove_prefix(std::min(part.size() + 1, text.size()));
        const size_t nameEnd = part.find('\n');
        if (nameEnd < 20) parts[std::string(part.substr(0, nameEnd))] = part.substr(nameEnd + 1);
    }
    try {
        PptxLoader loader = OpenDeck(parts);
        MemoObject document;
        for (int32_t slide = 1; slide <= loader.slideCount(); ++slide) {
            ppt::SlideRecord record = loader.loadSlide(slide);
            ppt::ResolveGroups(record.shapes);
            ppt::BuildSlideDisplayList(record, {loader.slideSize()}, document);
        }
        for (const ppt::LayoutEntry& layout : loader.layouts())
            loader.loadMaster(loader.loadMaster(layout.masterKey).masterKey);
    } catch (const EngineError&) {
    }
}

}  // namespace kx::pptx
