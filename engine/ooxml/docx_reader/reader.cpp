/*
 * Reads the parts that the text depends on, then connects them: the theme gets the colour map of
 * the settings, and the styles are resolved against the numbering. Both steps need the loop to
 * have finished.
 */
#include "engine/ooxml/docx_reader/reader.h"

#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/ooxml/package/package.h"

namespace kx::docx {

void DocxReader::readParts() {
    package.parseMainChild({&fonts}, "fontTable");
    package.parseMainChild({&theme}, "theme");
    const Named<ElementHandler*> parts[] = {
        {"numbering", &numbering}, {"settings", &settings}, {"styles", &styles}, {"comments", &comments}};
    for (const auto& [kind, handler] : parts) {
        parse(package.findPart({{kind}}), {handler});
        ProgressTick();
        YieldToNextTask();
    }
    theme.colorScheme.map = settings.colorMap;
    styles.resolve(numbering);
}

// A missing part leaves the flag alone; a failed parse sets it, and later successes do not clear
// it.
void DocxReader::parse(const std::string& part, ElementBinding handler) {
    if (package.hasItem(part) && !package.parseItem(part, handler)) isReadInPart = true;
}

}  // namespace kx::docx
