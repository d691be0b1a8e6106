// What the app is told of the selection before each picture of the view (SelectionReport).
#pragma once

namespace kx {

class CWpDocument;

void UpdateEditorStatus(CWpDocument& document);

}  // namespace kx
