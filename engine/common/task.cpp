/*
 * Tasks without a scheduler: yield points do nothing, and a call for the main task runs at once.
 */
#include "engine/common/task.h"

namespace kx {

struct VxTask::Execution {};

VxTask::~VxTask() = default;
void YieldToNextTask() {}
void YieldToMainTask() {}
void RunOnMainTask(const std::function<void()>& call) { call(); }
bool IsOnMainTask() { return true; }
NoYield::NoYield() : m_before(false) {}
NoYield::~NoYield() { (void)m_before; }

}  // namespace kx
