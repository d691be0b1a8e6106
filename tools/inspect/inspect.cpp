#include "tools/inspect/inspect.h"

#include "engine/viewer/view/context.h"
#include "engine/xwp/model/document.h"

namespace kx {

std::string DocumentText(EngineContext& context) {
    return context.isEdited() ? TextOf(*g_pCurrentDocument) : TextOfPages(context);
}

std::string DocumentDump(EngineContext& context) {
    return context.isEdited() ? DumpOf(*g_pCurrentDocument) : DocumentText(context);
}

}  // namespace kx
