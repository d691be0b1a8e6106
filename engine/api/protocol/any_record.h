// A record of any type, as events and messages carry their parameters. Copies share the record, and nobody
// changes it once it is in here.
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

    // The record. Where none was given, one whose fields all have their defaults; another record than the
    // expected one throws.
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
