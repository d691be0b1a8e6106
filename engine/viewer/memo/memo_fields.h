// Reads and writes the records of the memo file. A class lists its fields once, in their stored order, for
// both directions:
//
//     void MemoBox::exchange(MemoFields& fields) { fields(m_Rect, m_nValue); }
//
// Numbers are little-endian and as wide as their type. Where a record is shorter, as older ones are, the
// fields that it lacks keep their values; a list or text that it lacks a part of throws DamagedData.
#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <limits>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/stream.h"
#include "engine/common/text/ref_string.h"
#include "engine/viewer/memo/memo_element.h"

namespace kx {

class MemoFields {
public:
    explicit MemoFields(ByteReader record) : m_source(record) {}
    explicit MemoFields(CStream& target) : m_target(&target) {}

    bool isReading() const { return !m_target; }
    // Whether the record that is read has ended.
    bool atEnd() const { return isReading() && m_source.atEnd(); }
    // The unread part of the record.
    ByteReader rest() { return m_source.part(m_source.left()); }

    template <typename... Fields>
    void operator()(Fields&... fields) {
        (field(fields), ...);
    }

    // The number of elements or units, as wide as Count. Throws EngineError when there are too many for that.
    template <std::unsigned_integral Count>
    size_t count(size_t present) {
        if (present > std::numeric_limits<Count>::max()) throwTooLong();
        auto stored = static_cast<Count>(isReading() ? 0 : present);
        field(stored);
        return stored;
    }
    // `count` elements, each of which `each` exchanges. Elements with their defaults follow a shorter list.
    template <typename T, typename Each>
    void list(std::vector<T>& values, size_t count, Each each) {
        const bool couldEnd = std::exchange(m_mayEnd, false);
        if (isReading()) {
            // Elements are created one by one as their data is read, because the count may be damaged.
            values.clear();
            while (values.size() < count) each(values.emplace_back());
        } else {
            T missing;
            for (size_t i = 0; i < count; ++i) each(i < values.size() ? values[i] : missing = T());
        }
        m_mayEnd = couldEnd;
    }
    template <typename T>
    void list(std::vector<T>& values, size_t count) {
        list(values, count, [this](T& value) { field(value); });
    }
    // A list or text that follows its own count.
    template <std::unsigned_integral Count, typename T>
    void counted(std::vector<T>& values) {
        list(values, count<Count>(values.size()));
    }
    template <std::unsigned_integral Count>
    void counted(std::u16string& text) {
        units(text, count<Count>(text.size()));
    }
    template <std::unsigned_integral Count>
    void counted(RefString& text) {
        std::u16string plain(text.view());
        counted<Count>(plain);
        if (isReading()) text = RefString(plain);
    }
    // `count` units. Zeros follow a shorter text.
    void units(std::u16string& text, size_t count);
    // The same, but the zeros are no part of the text.
    void padded(std::u16string& text, size_t count);

private:
    template <typename T>
    requires std::integral<T> || std::is_enum_v<T>
    void field(T& value) {
        uint8_t bytes[sizeof(T)];
        if (m_target) {
            auto bits = static_cast<uint64_t>(value);
            for (uint8_t& byte : bytes) {
                byte = static_cast<uint8_t>(bits);
                bits >>= 8;
            }
            m_target->write(bytes, sizeof bytes);
        } else if (!m_mayEnd || !m_source.atEnd()) {
            uint64_t bits = 0;
            auto stored = m_source.bytes(sizeof(T));
            for (size_t i = sizeof(T); i-- > 0;) bits = bits << 8 | stored[i];
            value = static_cast<T>(bits);
        }
    }
    void field(VxPoint& point) { (*this)(point.x, point.y); }
    void field(MemoRect& rect) { (*this)(rect.x, rect.y, rect.width, rect.height); }
    template <typename T, size_t size>
    void field(std::array<T, size>& values) {
        for (T& value : values) field(value);
    }
    [[noreturn]] static void throwTooLong();

    ByteReader m_source;
    CStream* m_target = nullptr;
    bool m_mayEnd = true;
};

// ---- Tagged records: a word with the tag in its upper 8 bits and the length in the others, then the
// contents

struct MemoRecord {
    uint8_t tag;
    ByteReader contents;
};
MemoRecord NextMemoRecord(ByteReader& records);

// Writes the tag and the length into the word at `start`. The length is that of everything written since,
// plus `surplus` bytes. Throws EngineError if it is too long.
void FinishMemoRecord(CStream& target, size_t start, uint8_t tag, size_t surplus = 0);

// `write` writes the contents to the target.
template <std::invocable Write>
void WriteMemoRecord(CStream& target, uint8_t tag, Write write) {
    const size_t start = target.tell();
    target.writeTagged(tag, 0);
    write();
    FinishMemoRecord(target, start, tag);
}

// ---- The same for records that name their fields in a function
//
//     static void Exchange(MemoFields& fields, MemoPair& pair) { fields(pair.first, pair.second); }

// Exchange needs non-constant fields, but writing does not change them.
template <typename T>
T& ForWriting(const T& object) {
    return const_cast<T&>(object);
}

template <typename Record>
Record ReadMemoRecord(ByteReader contents) {
    Record record;
    MemoFields fields(contents);
    Exchange(fields, record);
    return record;
}

template <typename Record>
requires(!std::invocable<Record>) void WriteMemoRecord(CStream& target, uint8_t tag, const Record& record) {
    WriteMemoRecord(target, tag, [&] {
        MemoFields fields(target);
        Exchange(fields, ForWriting(record));
    });
}

// A list without records is one without contents.
template <typename Record>
void WriteMemoRecords(CStream& target, uint8_t tag, const std::vector<Record>& records) {
    for (const Record& record : records) WriteMemoRecord(target, tag, record);
    if (records.empty()) target.writeTagged(tag, 0);
}

}  // namespace kx
