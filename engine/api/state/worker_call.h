// For tables that name the worker of each message: makes a function that takes a message of a worker that
// takes what it needs of one, as a typed record or not at all. The first parameter is what the worker works
// on.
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

// A worker that does several requests takes which one as its second argument.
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
