// An app with an open presentation: requests go in as the natives send them.
#pragma once

#include <functional>
#include <string>

#include "engine/api/loop/gui_event.h"
#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/globals.h"
#include "engine/common/platform.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/context.h"
#include "engine/xwp/model/document.h"

namespace kx::ppt {

// Stands in for the app around the engine: requests go in through post(), and results come back to
// Listen(), which follows the timer and passes them on. send() also serves the timer until a
// result stops it, so a timer that keeps running would keep it from returning. The listener and
// the timer flag are static and thus shared, so use one instance at a time.
class Presenter {
public:
    Presenter() {
        impNativeSetHeapSize(128);
        post(EventCode::initialise, InitialiseEvent{.screenWidth = 800, .screenHeight = 480});
    }
    ~Presenter() {
        // Comes first, since the listener may refer to a derived object whose members are gone by
        // now.
        listener = nullptr;
        post(EventCode::finalise, FinaliseEvent{true});
        // Being static, it would otherwise reach the next instance.
        timerIsOn = false;
    }

    static void post(EventCode code, AnyRecord record = {}) {
        VxSetGUIEvent({code, std::move(record)}, Listen);
    }
    // And waits for all that follows from it.
    static void send(EventCode code, AnyRecord record = {}) {
        post(code, std::move(record));
        while (timerIsOn) post(EventCode::timer);
    }
    static void open(const std::string& path) { send(EventCode::open, OpenEvent{.path = path}); }

    static EngineContext& context() { return *GetEngineContext(); }
    static CWpDocument& document() { return *GetTextDocument(context()); }

    static inline std::function<void(const ResultRecord&)> listener;

private:
    static void Listen(const ResultRecord& result) {
        if (result.code == ResultCode::startTimer) timerIsOn = true;
        if (result.code == ResultCode::stopTimer) timerIsOn = false;
        if (listener) listener(result);
    }

    static inline bool timerIsOn = false;
};

}  // namespace kx::ppt
