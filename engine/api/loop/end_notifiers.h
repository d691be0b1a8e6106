// A save, print or search job can end at any point, by an error or a newer request, even before it has
// started. Then its status must be reset, because otherwise no other one could start, and the app must be
// notified. So the job starts with a notifier, which does this if the job ends without removing it:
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

constexpr int32_t kSaveEnded = 48;  // reported for a save that was not completed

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

// Null for a job that needs no notifier.
std::unique_ptr<TaskAttachment> EndNotifierOf(const EngineMessage& request);
// Removes the notifier of the running task.
void ClearSaveProgress();

}  // namespace kx
