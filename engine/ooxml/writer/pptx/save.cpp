/*
 * Saves a presentation in the first of three ways that works: copying the file it was read from,
 * updating the package of that file, or writing a new one.
 */
#include "engine/ooxml/writer/pptx/save.h"

#include "engine/common/errors.h"
#include "engine/ooxml/pptx_reader/loader.h"
#include "engine/ooxml/pptx_reader/slide_store.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/ooxml/writer/pptx/package_new.h"
#include "engine/ooxml/writer/pptx/package_update.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/ppt/save/slide_frames.h"
#include "engine/xwp/model/document.h"

namespace kx::pptx {

void PptxFileSave(CWpDocument& document, const std::string& path) {
    if (!document.m_bSlides) throw EngineError(kErrorUnknownFileKind, "only a presentation is saved as one");
    const ppt::SlideFilter* filter = ppt::GetSlideFilter(document);
    auto* loader = filter ? dynamic_cast<PptxLoader*>(&filter->loader()) : nullptr;
    if (loader && ppt::CopyDocumentFile(document, path)) return;

    // Taken from any filter, so that a new package keeps the password too.
    const std::u16string protection = filter ? filter->loader().password() : std::u16string();
    // Only DamagedData leads on to a new package; other errors reach the caller. The writer
    // belongs to the attempt, so no parts of a failed update get into the new package.
    if (loader) try {
            OpcWriter writer;
            PptxPackageUpdater(document, loader->store(), writer).writeParts(path);
            return writer.commit(path, protection);
        } catch (const DamagedData&) {
            NoteCaughtError("save");  // what can be read of a damaged package makes a new one
        }
    OpcWriter writer;
    PptxWriter(document, writer).write(path);
    writer.commit(path, protection);
}

}  // namespace kx::pptx
