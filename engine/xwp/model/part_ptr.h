// An owning pointer to an incomplete type: only the code that creates the object needs its definition. The
// model keeps in such pointers what its users attach to it, such as the caret and the undo history, without
// including them.
#pragma once

#include <memory>
#include <utility>

namespace kx {

template <typename T>
struct PartDeleter {
    void (*destroy)(T*) = nullptr;
    void operator()(T* part) const { destroy(part); }
};

template <typename T>
using PartPtr = std::unique_ptr<T, PartDeleter<T>>;

template <typename T, typename... Arguments>
PartPtr<T> MakePart(Arguments&&... arguments) {
    return PartPtr<T>(new T(std::forward<Arguments>(arguments)...), {[](T* part) { delete part; }});
}

}  // namespace kx
