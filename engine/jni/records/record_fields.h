// Maps the fields of the app's records (the nested classes of its class KX), which natives read and fill, to
// C++ members. There is one table for each:
//
//     RecordTable TableOf(VxSplitLimits& r) {
//         return {"XWP_SPLITCELL_MAXNUM", {Int("nRow", r.rows), Int("nCol", r.columns)}};
//     }
//
// A native can then have a Record<VxSplitLimits> parameter.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/jni/records/java_record.h"

namespace kx {

// Both functions refer to the member that was passed when the field was created.
struct RecordField {
    std::function<void(const JavaRecord&)> fill;
    std::function<void(const JavaRecord&)> read;  // null for a field that the engine never reads
};

struct RecordTable {
    std::string name;  // of the nested class of KX, or the full name with slashes for other classes
    std::vector<RecordField> fields;

    std::string signature() const;
    // Both do nothing for a null object.
    void fill(JNIEnv* env, jobject object) const;
    void read(JNIEnv* env, jobject object) const;
};

// ---- The kinds of fields

// A member that is converted to Java and back as the type `Java`.
template <typename Java, typename Member>
RecordField Field(const char* name, Member& member) {
    return {
        [name, &member](const JavaRecord& record) { record.set(name, static_cast<Java>(member)); },
        [name, &member](const JavaRecord& record) { member = static_cast<Member>(record.get<Java>(name)); }};
}
// Any number, flag or enum. The Java value is truncated to the width of the member.
RecordField Int(const char* name, auto& member) { return Field<int32_t>(name, member); }
inline RecordField Boolean(const char* name, bool& member) { return Field<bool>(name, member); }
inline RecordField Color(const char* name, uint32_t& member) { return Field<JavaColor>(name, member); }
inline RecordField Text(const char* name, std::string& member) { return Field<std::string>(name, member); }

// A write-only field with any value supported by JavaValue.
template <typename Value>
RecordField Output(const char* name, Value value) {
    return {[name, value = std::move(value)](const JavaRecord& record) { record.set(name, value); }, nullptr};
}

// A nested record, which Java must have created.
RecordField Nested(const char* name, RecordTable table);

// ---- Records as arguments

// android.graphics.Rect
RecordTable TableOf(VxRect& rectangle);

// The Java object for a T. It may be null.
template <typename T>
class Record {
public:
    Record(JNIEnv* env, jobject object) : m_env(env), m_object(object) {}

    explicit operator bool() const { return m_object != nullptr; }
    jobject object() const { return m_object; }

    void fill(T value) const { TableOf(value).fill(m_env, m_object); }
    // Fills the object if there is a value, otherwise returns false.
    bool fillIf(const std::optional<T>& value) const {
        if (value) fill(*value);
        return value.has_value();
    }
    // Members without a field in the table keep their values from `value`.
    T read(T value = {}) const {
        TableOf(value).read(m_env, m_object);
        return value;
    }

private:
    JNIEnv* m_env;
    jobject m_object;
};

template <typename T>
constexpr bool kRefersToJava<Record<T>> = true;
template <typename T>
struct JavaValue<Record<T>> {
    using Jni = jobject;
    static std::string signature() {
        T value{};
        return TableOf(value).signature();
    }
    static Record<T> fromJava(JNIEnv* env, Jni object) { return {env, object}; }
    static Jni toJava(JNIEnv*, const Record<T>& record) { return record.object(); }
};

// A complete native that fills its record with the result of an exported function:
//
//     natives.add<Fill<VxGetCaretInfo_Editor>>("IGetCaretInfo");
template <auto query>
void Fill(Record<decltype(query())> record) {
    record.fill(query());
}

}  // namespace kx
