// A coroutine with its own stack, and the switch between two of them: the basis of tasks.
//
// The switch saves the processor registers and the state of exception handling, so that one context can be in
// a catch block while another throws. The sanitizers are notified of each switch.
#pragma once

#include <cstddef>

namespace kx {

class ExecutionContext {
public:
    // The context of the calling thread.
    ExecutionContext() = default;
    // Runs `entry` on a new stack at the first switch to it. `entry` must not return, but end with leaveFor.
    // There is a guard page below the stack, so that an overflow stops the program. Throws
    // EngineError(kErrorOutOfMemory) if the stack cannot be allocated.
    ExecutionContext(void (*entry)(void*), void* argument);
    ~ExecutionContext();
    ExecutionContext(const ExecutionContext&) = delete;
    ExecutionContext& operator=(const ExecutionContext&) = delete;

    // Continues in `target`; returns when another context switches back. Must be called on the running
    // context.
    void switchTo(ExecutionContext& target) { go(target, false); }
    // The same, but never returns: the stack of this context is not used again.
    [[noreturn]] void leaveFor(ExecutionContext& target);

private:
    // The layout of the C++ runtime's per-thread data.
    struct ExceptionState {
        void* caught = nullptr;
        unsigned uncaught = 0;
    };

    static void start(ExecutionContext* self);
    void go(ExecutionContext& target, bool forGood);
    void arrive();

    void* m_stackPointer = nullptr;
    ExceptionState m_exceptions;
    void (*m_entry)(void*) = nullptr;
    void* m_argument = nullptr;
    void* m_mapping = nullptr;  // the guard area and the stack above it

    // For the address sanitizer.
    const void* m_stackBottom = nullptr;
    [[maybe_unused]] size_t m_stackSize = 0;
    [[maybe_unused]] void* m_fakeStack = nullptr;
    ExecutionContext* m_cameFrom = nullptr;
};

}  // namespace kx
