// A flow of execution with a stack of its own, and the switch between two of them: what tasks are made of.
//
// The switch keeps the processor's registers and the C++ runtime's record of exceptions in flight, so that
// one context can be in an error handler while another throws. The sanitizers are notified of each switch.
#pragma once

#include <cstddef>

namespace kx {

class ExecutionContext {
public:
    // The calling thread's own.
    ExecutionContext() = default;
    // Runs `entry` on a new stack when it is first switched to. `entry` must not return: it ends with
    // leaveFor. Below the stack lies memory that nothing may touch, so that an overflow stops the program
    // there. Throws EngineError(kErrorOutOfMemory) when the system has no room for it.
    ExecutionContext(void (*entry)(void*), void* argument);
    ~ExecutionContext();
    ExecutionContext(const ExecutionContext&) = delete;
    ExecutionContext& operator=(const ExecutionContext&) = delete;

    // Goes on in `target`; returns when something switches back. Called on the context that runs.
    void switchTo(ExecutionContext& target) { go(target, false); }
    // The same for good: this context's stack is not used again.
    [[noreturn]] void leaveFor(ExecutionContext& target);

private:
    // As the C++ runtime lays it out for each thread.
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
