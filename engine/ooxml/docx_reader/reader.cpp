#include "engine/ooxml/docx_reader/reader.h"

#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/ooxml/package/package.h"

namespace kx::docx {

void DocxReader::readParts() {
    const Named<ElementHandler*> parts[] = {{"fontTable", &fonts}, {"numbering", &numbering},
                                            {"theme", &theme},     {"settings", &settings},
                                            {"styles", &styles},   {"comments", &comments}};
    for (const auto& [kind, handler] : parts) {
        package.parseMainChild({handler}, kind);
        ProgressTick();
        YieldToNextTask();
    }
    theme.colorScheme.map = settings.colorMap;
    styles.resolve(numbering);
}

}  // namespace kx::docx
