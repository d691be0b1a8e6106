#include "engine/common/task/execution_context.h"

#include <sys/mman.h>

#include <cstdint>
#include <cstdlib>
#include <cstring>

#include "engine/common/errors.h"

#ifdef KX_SANITIZE
#include <sanitizer/common_interface_defs.h>
#endif

// Belongs to the C++ runtime, though not every library declares it: the calling thread's record of
// exceptions.
extern "C" void* __cxa_get_globals() noexcept;

// Pushes what a called function must preserve, stores the stack pointer in *save, takes up the other stack,
// and pops the same from there.
extern "C" void KxSwitchStack(void** save, void* stackPointer);

#if defined(__x86_64__)
asm(R"(
    .text
    .globl KxSwitchStack
    .hidden KxSwitchStack
    .type KxSwitchStack, @function
KxSwitchStack:
    pushq %rbp
    pushq %rbx
    pushq %r12
    pushq %r13
    pushq %r14
    pushq %r15
    subq $8, %rsp
    stmxcsr (%rsp)
    fnstcw 4(%rsp)
    movq %rsp, (%rdi)
    movq %rsi, %rsp
    ldmxcsr (%rsp)
    fldcw 4(%rsp)
    addq $8, %rsp
    popq %r15
    popq %r14
    popq %r13
    popq %r12
    popq %rbx
    popq %rbp
    ret
    .size KxSwitchStack, . - KxSwitchStack
)");
#elif defined(__aarch64__)
asm(R"(
    .text
    .globl KxSwitchStack
    .hidden KxSwitchStack
    .type KxSwitchStack, %function
KxSwitchStack:
    sub sp, sp, #160
    stp x19, x20, [sp, #0]
    stp x21, x22, [sp, #16]
    stp x23, x24, [sp, #32]
    stp x25, x26, [sp, #48]
    stp x27, x28, [sp, #64]
    stp x29, x30, [sp, #80]
    stp d8, d9, [sp, #96]
    stp d10, d11, [sp, #112]
    stp d12, d13, [sp, #128]
    stp d14, d15, [sp, #144]
    mov x9, sp
    str x9, [x0]
    mov sp, x1
    ldp x19, x20, [sp, #0]
    ldp x21, x22, [sp, #16]
    ldp x23, x24, [sp, #32]
    ldp x25, x26, [sp, #48]
    ldp x27, x28, [sp, #64]
    ldp x29, x30, [sp, #80]
    ldp d8, d9, [sp, #96]
    ldp d10, d11, [sp, #112]
    ldp d12, d13, [sp, #128]
    ldp d14, d15, [sp, #144]
    add sp, sp, #160
    ret
    .size KxSwitchStack, . - KxSwitchStack
)");
#else
#error "KxSwitchStack is not written for this processor"
#endif

namespace kx {
namespace {

#ifdef KX_SANITIZE
constexpr size_t kStackSize = 4 << 20;  // its frames are larger
#else
constexpr size_t kStackSize = 1 << 20;
#endif
constexpr size_t kGuardSize = 64 << 10;  // wider than any one frame, which could step over a single page

ExecutionContext* starting;  // the one whose entry runs next

#if defined(__x86_64__)
// Seven words for KxSwitchStack, its return address, and the alignment that a called function finds.
constexpr size_t kFrameWords = 9, kReturnWord = 7;
#else
constexpr size_t kFrameWords = 20, kReturnWord = 11;
#endif

}  // namespace

ExecutionContext::ExecutionContext(void (*entry)(void*), void* argument)
    : m_entry(entry), m_argument(argument), m_stackSize(kStackSize) {
    void* mapping = mmap(nullptr, kGuardSize + kStackSize, PROT_READ | PROT_WRITE,
                         MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | MAP_STACK, -1, 0);
    if (mapping == MAP_FAILED) throw EngineError(kErrorOutOfMemory, "no stack for a task");
    m_mapping = mapping;
    mprotect(mapping, kGuardSize, PROT_NONE);

    auto* bottom = static_cast<uint8_t*>(mapping) + kGuardSize;
    m_stackBottom = bottom;
    auto** frame = reinterpret_cast<void**>(bottom + kStackSize) - kFrameWords;
    frame[kReturnWord] = reinterpret_cast<void*>(+[] { start(starting); });
#if defined(__x86_64__)
    constexpr uint32_t kControlWords[] = {0x1F80, 0x037F};  // as every thread starts: MXCSR and the x87 word
    std::memcpy(frame, kControlWords, sizeof kControlWords);
#endif
    m_stackPointer = frame;
}

ExecutionContext::~ExecutionContext() {
    if (m_mapping) munmap(m_mapping, kGuardSize + kStackSize);
}

void ExecutionContext::start(ExecutionContext* self) {
    self->arrive();
    self->m_entry(self->m_argument);
    std::abort();
}

void ExecutionContext::go(ExecutionContext& target, bool forGood) {
    auto* exceptions = static_cast<ExceptionState*>(__cxa_get_globals());
    m_exceptions = *exceptions;
    *exceptions = target.m_exceptions;
    target.m_cameFrom = this;
    starting = &target;
#ifdef KX_SANITIZE
    __sanitizer_start_switch_fiber(forGood ? nullptr : &m_fakeStack, target.m_stackBottom,
                                   target.m_stackSize);
#else
    (void)forGood;
#endif
    KxSwitchStack(&m_stackPointer, target.m_stackPointer);
    arrive();
}

void ExecutionContext::arrive() {
#ifdef KX_SANITIZE
    // Only here does a thread's own stack get known.
    __sanitizer_finish_switch_fiber(m_fakeStack, &m_cameFrom->m_stackBottom, &m_cameFrom->m_stackSize);
#endif
}

void ExecutionContext::leaveFor(ExecutionContext& target) {
    go(target, true);
    std::abort();
}

}  // namespace kx
