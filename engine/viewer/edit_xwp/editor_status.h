// What the app gets to know of the selection before each picture of the view (SelectionReport).
#pragma once

#include <cstdint>
#include <functional>

namespace kx {

class CFrame;
class CWpDocument;
enum class VxObjectType : int32_t;
struct EngineContext;
struct SelectionReport;

void UpdateEditorStatus(CWpDocument& document);
// Runs a command on the open document, and does that afterwards. Answers 1 when the command has changed
// something.
int32_t RunAndReport(EngineContext& context, const std::function<bool(CWpDocument&)>& command);
// Where a selected frame is, and where it is being dragged.
void reportFrameInfo(const CWpDocument& document, CFrame& frame, SelectionReport& report);
VxObjectType GetObjectType(CFrame& frame);

}  // namespace kx
