// Temporarily changes the value of a variable, and restores it in the destructor.
//
//     const ScopedValue quiet(settings.undoSuppressed, true);
#pragma once

#include <type_traits>
#include <utility>

namespace kx {

template <typename T>
class ScopedValue {
public:
    ScopedValue(T& variable, std::type_identity_t<T> value)
        : m_variable(variable), m_before(std::exchange(variable, std::move(value))) {}
    ~ScopedValue() { m_variable = std::move(m_before); }
    ScopedValue(const ScopedValue&) = delete;
    ScopedValue& operator=(const ScopedValue&) = delete;

private:
    T& m_variable;
    T m_before;
};

}  // namespace kx
