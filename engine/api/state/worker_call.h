// Adapters for tables of worker functions: they convert a worker function with a typed record, or without
// one, to a function with an EngineMessage parameter. The first parameter is the object that the worker
// operates on.
//
//     {EventCode::borders, Run<setBorder>}                      // setBorder(xlsFrame&, const BordersEvent&)
//     {EventCode::clearAll, RunAs<clearCells, ClearMode::all>}  // clearCells(xlsFrame&, ClearMode)
#pragma once

#include <type_traits>

#include "engine/api/state/message_queue.h"

namespace kx {

template <auto worker>
struct WorkerCall;
template <typename Answer, typename Target, Answer (*worker)(Target&)>
struct WorkerCall<worker> {
    static Answer run(Target& target, const EngineMessage&) { return worker(target); }
};
template <typename Answer, typename Target, typename Record, Answer (*worker)(Target&, const Record&)>
struct WorkerCall<worker> {
    static Answer run(Target& target, const EngineMessage& message) {
        if constexpr (std::is_same_v<Record, EngineMessage>)
            return worker(target, message);
        else
            return worker(target, message.record.as<Record>());
    }
};
template <auto worker>
constexpr auto Run = WorkerCall<worker>::run;

// For a worker function for several requests: the second parameter selects the request.
template <auto worker, auto command>
struct WorkerCallAs;
template <typename Answer, typename Target, typename Command, Answer (*worker)(Target&, Command),
          Command command>
struct WorkerCallAs<worker, command> {
    static Answer run(Target& target, const EngineMessage&) { return worker(target, command); }
};
template <typename Answer, typename Target, typename Command, typename Record,
          Answer (*worker)(Target&, Command, const Record&), Command command>
struct WorkerCallAs<worker, command> {
    static Answer run(Target& target, const EngineMessage& message) {
        return worker(target, command, message.record.as<Record>());
    }
};
template <auto worker, auto command>
constexpr auto RunAs = WorkerCallAs<worker, command>::run;

}  // namespace kx
