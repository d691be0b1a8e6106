// The app waits for the end of each search, even if it fails or is cancelled by another job.
#pragma once

#include "engine/api/state/message_queue.h"
#include "engine/common/task/task.h"
#include "engine/viewer/view/view_senders.h"

namespace kx {

// Notifies the app if the search's task ends before the guard is dismissed.
class SearchEndGuard {
public:
    explicit SearchEndGuard(const EngineMessage& request) {
        AttachToTask(std::make_unique<SearchEnd>(request));
    }
    void dismiss() { AttachToTask(nullptr); }

private:
    class SearchEnd : public TaskAttachment {
    public:
        explicit SearchEnd(const EngineMessage& request) : m_request(request) {}
        void finish() override {
            SendSearchResult(m_request, SearchOutcome::ended);
        }

    private:
        EngineMessage m_request;
    };
};

}  // namespace kx
