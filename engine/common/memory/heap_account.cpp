#include "engine/common/memory/heap_account.h"

#include <malloc.h>

#include <algorithm>
#include <cstdlib>
#include <exception>
#include <new>
#include <string>
#include <utility>

#include "engine/common/errors.h"
#include "engine/common/memory/heap.h"

namespace kx {

constinit HeapAccount g_HeapAccount;

namespace {

constexpr size_t kLeastHeadroom = 8 << 20;
constexpr size_t kCleanUpReserve = 1 << 20;
constexpr size_t kAllocatorOverhead = sizeof(size_t);

size_t SaturatingSum(size_t a, size_t b) { return a + std::min(b, SIZE_MAX - a); }

// Operator delete does not always get the size, so both sides ask the allocator.
size_t SizeOf(void* object) { return object ? malloc_usable_size(object) + kAllocatorOverhead : 0; }

bool Fits(size_t size) { return g_HeapAccount.hasRoomFor(size); }

void* Counted(void* object) {
    g_HeapAccount.objects += SizeOf(object);
    return object;
}

void* Uncounted(void* object) {
    g_HeapAccount.objects -= std::min(g_HeapAccount.objects, SizeOf(object));
    return object;
}

// Returns when the request is granted all the same.
[[gnu::cold, gnu::noinline]] void Refuse(size_t size) {
    // A second exception from a destructor would end the process.
    if (std::uncaught_exceptions() > 0) return;
    if (size >= kLargeRequest) throw std::bad_alloc();
    HeapAccount& account = g_HeapAccount;
    if (account.wasFatal && size <= account.roomBelow(SaturatingSum(account.ceiling, kCleanUpReserve)))
        return;
    account.wasFatal = true;
    // Reporting it takes memory too.
    const size_t ceiling = std::exchange(account.ceiling, HeapAccount::kUnlimited);
    try {
        VxTerminate();
    } catch (...) {
        account.ceiling = ceiling;
        throw;
    }
}

}  // namespace

void HeapAccount::setLimit(size_t bytes) {
    limit = bytes;
    raised = 0;
    ceiling = SaturatingSum(bytes, std::max(bytes / 4, kLeastHeadroom));
    restartObjects();
}

void HeapAccount::restartObjects() {
    ceiling -= std::exchange(raised, 0);
    objects = 0;
    wasFatal = false;
}

void HeapAccount::keepFree(size_t room) {
    if (roomBelow(ceiling) >= room) return;
    const size_t higher = SaturatingSum(used(), room) - ceiling;
    ceiling += higher;
    raised += higher;
}

void* CountedMalloc(size_t size) { return Fits(size) ? Counted(std::malloc(size)) : nullptr; }

void* CountedRealloc(void* pointer, size_t size) {
    const size_t before = SizeOf(pointer);
    if (size > before && !Fits(size - before)) return nullptr;
    void* moved = std::realloc(Uncounted(pointer), std::max<size_t>(size, 1));
    Counted(moved ? moved : pointer);
    return moved;
}

void CountedFree(void* pointer) { std::free(Uncounted(pointer)); }

}  // namespace kx

// ---- Operator new and delete under their linker names. With --wrap=NAME a call of NAME reaches __wrap_NAME,
// and __real_NAME is the original. The over-aligned forms are not used, and not counted.

#define KX_COUNT_NEW(name)                        \
    extern "C" void* __real_##name(size_t size);  \
    extern "C" void* __wrap_##name(size_t size) { \
        if (!kx::Fits(size)) kx::Refuse(size);    \
        return kx::Counted(__real_##name(size));  \
    }
#define KX_COUNT_NOTHROW_NEW(name)                                                   \
    extern "C" void* __real_##name(size_t size, const std::nothrow_t&);              \
    extern "C" void* __wrap_##name(size_t size, const std::nothrow_t& nothrow) {     \
        return kx::Fits(size) ? kx::Counted(__real_##name(size, nothrow)) : nullptr; \
    }
#define KX_COUNT_DELETE(name)                    \
    extern "C" void __real_##name(void* object); \
    extern "C" void __wrap_##name(void* object) { __real_##name(kx::Uncounted(object)); }
#define KX_COUNT_SIZED_DELETE(name)                           \
    extern "C" void __real_##name(void* object, size_t size); \
    extern "C" void __wrap_##name(void* object, size_t size) { __real_##name(kx::Uncounted(object), size); }

KX_COUNT_NEW(_Znwm)
KX_COUNT_NEW(_Znam)
KX_COUNT_NOTHROW_NEW(_ZnwmRKSt9nothrow_t)
KX_COUNT_NOTHROW_NEW(_ZnamRKSt9nothrow_t)
KX_COUNT_DELETE(_ZdlPv)
KX_COUNT_DELETE(_ZdaPv)
KX_COUNT_SIZED_DELETE(_ZdlPvm)
KX_COUNT_SIZED_DELETE(_ZdaPvm)

// The C++ library of phones has compiled the functions of strings already. Their memory would not count when
// it is taken, but when it is given back: so the engine has its own.
#ifdef _LIBCPP_VERSION
template class std::basic_string<char>;
#endif
