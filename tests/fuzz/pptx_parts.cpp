// Any bytes as the parts of a presentation. A form feed stands between the parts, and the first line of each
// is its name (pptx_deck.h).
#include "engine/common/errors.h"
#include "tests/pptx/pptx_deck.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace kx;
    pptx::DeckParts parts;
    for (std::string_view text(reinterpret_cast<const char*>(data), size); !text.empty();) {
        const std::string_view part = text.substr(0, text.find('\f'));
        text.remove_prefix(std::min(part.size() + 1, text.size()));
        const size_t nameEnd = part.find('\n');
        if (nameEnd < 20) parts[std::string(part.substr(0, nameEnd))] = part.substr(nameEnd + 1);
    }
    try {
        pptx::PptxLoader loader = pptx::OpenDeck(parts);
        for (const ppt::LayoutEntry& layout : loader.layouts())
            loader.loadMaster(loader.loadMaster(layout.masterKey).masterKey);
        for (int32_t slide = 1; slide <= loader.slideCount(); ++slide) {
            ppt::SlideRecord record = loader.loadSlide(slide);
            ppt::ResolveGroups(record.shapes);
        }
    } catch (const EngineError&) {
    }
    return 0;
}
