/*
 * Builds the page in memory, collecting its pictures as parts on the way, and then writes both as
 * one message that replaces the old file at the very end.
 */
#include "engine/html/mht/mht_save.h"

#include "engine/common/stream/file.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/html/export/page_writer.h"
#include "engine/html/mht/mime_writer.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"

namespace kx::html {

void exportHtml(CWpDocument& document, const std::string& path) {
    std::vector<HtmlPartRecord> parts;
    const std::string page =
        buildHtmlFromDocument(document, [&](const ExportedPicture& picture, const std::string& name) {
            // The same new ID goes into the page's address and the part, which ties them together.
            return "cid:" + parts.emplace_back(name, MakeContentId(), picture.bytes).contentId;
        });
    ProgressTick();

    // Null if the document was not read from a message; the rest is then empty.
    const auto* reader = dynamic_cast<const MessageRestHolder*>(document.m_pDocFilter.get());
    FileReplacement target(path);
    writeMimeMessage(target.file(), page, parts, reader ? reader->messageRest() : MessageRest());
    YieldToNextTask();  // throws if the save has been cancelled, before the old file is replaced
    target.commit();
}

}  // namespace kx::html
