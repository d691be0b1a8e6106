// Stores a record of any type, for the parameters of events and messages. The record is immutable and shared
// by copies.
#pragma once

#include <memory>
#include <type_traits>
#include <typeinfo>
#include <utility>

#include "engine/common/errors.h"

namespace kx {

class AnyRecord {
public:
    AnyRecord() = default;
    template <typename T>
    requires(!std::is_same_v<T, AnyRecord>) AnyRecord(T record)
        : m_record(std::make_shared<const T>(std::move(record))), m_type(&typeid(T)) {}

    bool isEmpty() const { return !m_record; }
    template <typename T>
    bool holds() const {
        return m_record && *m_type == typeid(T);
    }

    // Returns the record, or a default one if it is empty. Throws EngineError if the record has another type.
    template <typename T>
    const T& as() const {
        static const T defaults{};
        if (!m_record) return defaults;
        if (!holds<T>()) throw EngineError(kErrorCannotOpen, "a request carries the wrong record");
        return *static_cast<const T*>(m_record.get());
    }

private:
    std::shared_ptr<const void> m_record;
    const std::type_info* m_type = nullptr;
};

}  // namespace kx
