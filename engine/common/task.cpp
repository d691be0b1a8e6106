#include "engine/common/task.h"

namespace kx {

void YieldToNextTask() {}
void RunOnMainTask(const std::function<void()>& call) { call(); }
NoYield::NoYield() : m_before(false) {}
NoYield::~NoYield() { (void)m_before; }

}  // namespace kx
