#include "engine/jni/records/record_fields.h"

namespace kx {
namespace {

// Stops at the first field that the class lacks, with a pending Java exception.
void ForEachField(const RecordTable& table, JNIEnv* env, jobject object,
                  std::function<void(const JavaRecord&)> RecordField::*operation) {
    if (!object) return;
    JavaFrame frame(env);
    const JavaRecord record(env, object);
    for (const RecordField& field : table.fields) {
        if (field.*operation) (field.*operation)(record);
        if (env->ExceptionCheck()) return;
    }
}

}  // namespace

std::string RecordTable::signature() const {
    const bool isInKx = name.find('/') == name.npos;
    return (isInKx ? "Lcom/zephalind/kxengine/KX$" : "L") + name + ";";
}

void RecordTable::fill(JNIEnv* env, jobject object) const {
    ForEachField(*this, env, object, &RecordField::fill);
}
void RecordTable::read(JNIEnv* env, jobject object) const {
    ForEachField(*this, env, object, &RecordField::read);
}

RecordField Nested(const char* name, RecordTable table) {
    const auto pass = [&](auto operation) {
        return [name, table, operation](const JavaRecord& outer) {
            (table.*operation)(outer.env(), outer.objectField(name, table.signature()));
        };
    };
    return {pass(&RecordTable::fill), pass(&RecordTable::read)};
}

RecordTable TableOf(VxRect& r) {
    return {"android/graphics/Rect",
            {Int("left", r.left), Int("top", r.top), Int("right", r.right), Int("bottom", r.bottom)}};
}

}  // namespace kx
