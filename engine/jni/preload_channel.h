// The natives of the pre-load channel, whose names begin with IPre. They work on the document that the
// channel itself has opened: the one that the app shows may have unsaved work, and is none of theirs.
// Only those that just ask answer for it too.
#pragma once

#include "engine/api/loop/life_cycle.h"
#include "engine/api/state/globals.h"
#include "engine/jni/native_table.h"
#include "engine/jni/result_dispatch.h"

namespace kx {

// False while the app uses the engine for a document of its own.
inline bool HasPreloadEngine() { return !Globals().initialised || IsEngineOf(BEventProcessExtended); }

// Adds a native that otherwise does nothing, and returns 0 or null.
template <auto native>
void AddPreload(NativeTable& natives, const char* name) {
    const auto add = [&]<typename Result, typename... Arguments>(Result (*)(Arguments...)) {
        natives.add(name, [](Arguments... arguments) -> Result {
            return HasPreloadEngine() ? native(arguments...) : Result();
        });
    };
    add(native);
}

}  // namespace kx
