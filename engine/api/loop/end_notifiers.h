// A save, a print or a search can be ended at any point, by an error or by a newer request, and before it has
// begun. It must not look then as if it still ran, for no other could start, and the app must be notified all
// the same. So its job starts with a notifier, which speaks up when the job ends without having taken it
// away:
//
//     StartTask(job, EndNotifierOf(request));
//     ... in the job: write, which may throw ...
//     ClearSaveProgress();
//     ... report that it is done ...
#pragma once

#include <cstdint>
#include <memory>

#include "engine/api/state/message_queue.h"
#include "engine/common/task/task.h"

namespace kx {

constexpr int32_t kSaveEnded = 48;  // reported of a save that did not come to its end

class SaveProgress : public TaskAttachment {
public:
    explicit SaveProgress(EngineMessage request) : m_request(std::move(request)) {}
    void finish() override;

private:
    EngineMessage m_request;
};

class PrintProgress : public TaskAttachment {
public:
    explicit PrintProgress(EngineMessage request) : m_request(std::move(request)) {}
    void finish() override;

private:
    EngineMessage m_request;
};

// Null for a job that leaves nothing behind.
std::unique_ptr<TaskAttachment> EndNotifierOf(const EngineMessage& request);
// Takes the running task's notifier away.
void ClearSaveProgress();

}  // namespace kx
