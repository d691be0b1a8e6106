// Reports the selection to the app before each bitmap of the view (SelectionReport).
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
// Runs a command on the open document, then updates the status. Returns 1 if the command has changed
// something.
int32_t RunAndReport(EngineContext& context, const std::function<bool(CWpDocument&)>& command);
// Sets the rectangle of a selected frame, and the one to which it is being dragged.
void reportFrameInfo(const CWpDocument& document, CFrame& frame, SelectionReport& report);
VxObjectType GetObjectType(CFrame& frame);

}  // namespace kx
