#include "engine/jni/java_value.h"

#include "engine/common/text/code_page.h"

namespace kx {
namespace {

// Java's characters have a different type of the same size.
static_assert(sizeof(jchar) == sizeof(char16_t));

template <typename Text>
jobjectArray MakeStringArray(JNIEnv* env, const std::vector<Text>& texts) {
    JavaFrame frame(env);
    jobjectArray array =
        env->NewObjectArray(static_cast<jsize>(texts.size()), env->FindClass("java/lang/String"), nullptr);
    for (jsize i = 0; array && i < static_cast<jsize>(texts.size()); ++i) {
        JavaFrame element(env);
        env->SetObjectArrayElement(array, i, JavaValue<Text>::toJava(env, texts[i]));
    }
    return frame.leaveWith(array);
}

}  // namespace

std::u16string JavaValue<std::u16string>::fromJava(JNIEnv* env, jstring text) {
    if (!text) return {};
    std::u16string units(env->GetStringLength(text), u'\0');
    env->GetStringRegion(text, 0, static_cast<jsize>(units.size()), reinterpret_cast<jchar*>(units.data()));
    return units;
}
jstring JavaValue<std::u16string>::toJava(JNIEnv* env, std::u16string_view text) {
    return env->NewString(reinterpret_cast<const jchar*>(text.data()), static_cast<jsize>(text.size()));
}

std::string JavaValue<std::string>::fromJava(JNIEnv* env, jstring text) {
    return Utf16ToUtf8(JavaValue<std::u16string>::fromJava(env, text));
}
jstring JavaValue<std::string>::toJava(JNIEnv* env, std::string_view text) {
    return JavaValue<std::u16string>::toJava(env, Utf8ToUtf16(text));
}

jbooleanArray JavaValue<std::vector<bool>>::toJava(JNIEnv* env, const std::vector<bool>& values) {
    const auto count = static_cast<jsize>(values.size());
    const std::vector<jboolean> flags(values.begin(), values.end());
    jbooleanArray array = env->NewBooleanArray(count);
    if (array) env->SetBooleanArrayRegion(array, 0, count, flags.data());
    return array;
}

std::vector<std::string> JavaValue<std::vector<std::string>>::fromJava(JNIEnv* env, jobjectArray array) {
    std::vector<std::string> texts;
    const jsize count = array ? env->GetArrayLength(array) : 0;
    for (jsize i = 0; i < count; ++i) {
        JavaFrame frame(env);
        auto text = static_cast<jstring>(env->GetObjectArrayElement(array, i));
        texts.push_back(JavaValue<std::string>::fromJava(env, text));
    }
    return texts;
}
jobjectArray JavaValue<std::vector<std::string>>::toJava(JNIEnv* env, const std::vector<std::string>& texts) {
    return MakeStringArray(env, texts);
}
jobjectArray JavaValue<std::vector<std::optional<std::string>>>::toJava(
    JNIEnv* env, const std::vector<std::optional<std::string>>& texts) {
    return MakeStringArray(env, texts);
}

}  // namespace kx
