// Any text as the parts of a presentation (loose_parts.h, pptx_deck.h), whose slides are read and laid out.
#pragma once

#include <unistd.h>

#include <filesystem>

#include "engine/common/errors.h"
#include "engine/ooxml/writer/pptx/save.h"
#include "engine/ppt/display/display_page.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/xwp/host/document_init.h"
#include "tests/ppt/slide_edits.h"
#include "tests/pptx/pptx_deck.h"
#include "tests/support/loose_parts.h"

namespace kx::pptx {

// Feeds the reader and the writer of presentations with parts cut from any text, and asks only
// that nothing but an EngineError comes of it. ShowLooseDeck loads each slide and lays it out,
// while SaveLooseDeck goes the way of the editor: a document with a SlideFilter that owns the
// loader, an edit on each slide, then a save. Both get their package from SplitLooseParts and
// BuildDeck, and neither checks what was read.
inline void ShowLooseDeck(std::string_view text) {
    try {
        PptxLoader loader = OpenDeck(SplitLooseParts(text));
        MemoObject document;
        for (int32_t slide = 1; slide <= loader.slideCount(); ++slide) {
            ppt::SlideRecord record = loader.loadSlide(slide);
            ppt::ResolveGroups(record.shapes);
            ppt::BuildSlideDisplayList(record, {loader.slideSize()}, document);
        }
        // The slides may not use every layout, so the layouts are gone through as well. The key
        // that a loaded master holds is loaded in its turn.
        for (const ppt::LayoutEntry& layout : loader.layouts())
            loader.loadMaster(loader.loadMaster(layout.masterKey).masterKey);
    } catch (const EngineError&) {
    }
}

// Each slide is edited, and the whole is saved over its source.
inline void SaveLooseDeck(std::string_view text) {
    // The process id keeps tests that run side by side from writing to one file.
    const std::string path =
        std::filesystem::temp_directory_path() / ("loose" + std::to_string(getpid()) + ".pptx");
    try {
        CWpDocument document;
        initDocument(document, DocumentType::pptx);
        document.m_pDocFilter = std::make_unique<ppt::SlideFilter>(
            document,
            std::make_unique<PptxLoader>(std::make_unique<OpcPackage>(BuildDeck(SplitLooseParts(text)))));
        for (int32_t slide = 1; slide <= document.m_Pages.getCount(); ++slide)
            ppt::SpoilSlide(document, slide);
        PptxFileSave(document, path);
    } catch (const EngineError&) {
    }
    // Stands behind the catch, so that the file also goes after an EngineError; remove accepts a
    // path where nothing was written.
    std::filesystem::remove(path);
}

}  // namespace kx::pptx
