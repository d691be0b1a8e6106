// How C++ values pass to Java and back. JavaValue<T> tells for each type its JNI signature and converts both
// ways; the natives and the calls of the listener are built on it.
//
// Texts are converted through UTF-16: what JNI calls UTF-8 is another encoding for characters beyond U+FFFF.
// A null text or array becomes an empty one; std::optional keeps the difference. Objects made here are local
// references, which go when Java's frame or a JavaFrame ends.
#pragma once

#include <jni.h>

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace kx {

// The calling thread's. Only the main task may use it.
JNIEnv* getJNIEnv();

// Frees the local references that were made while it lived.
class JavaFrame {
public:
    explicit JavaFrame(JNIEnv* env) : m_env(env) { m_env->PushLocalFrame(kCapacity); }
    ~JavaFrame() { leave(nullptr); }
    JavaFrame(const JavaFrame&) = delete;
    JavaFrame& operator=(const JavaFrame&) = delete;

    // Ends the frame, but keeps this one object for the frame around it.
    template <typename Object>
    Object leaveWith(Object object) {
        return static_cast<Object>(leave(object));
    }

private:
    static constexpr jint kCapacity = 32;

    jobject leave(jobject object) {
        JNIEnv* env = std::exchange(m_env, nullptr);
        return env ? env->PopLocalFrame(object) : object;
    }
    JNIEnv* m_env;
};

// ---- Colors: 0xAARRGGBB in Java, where 0 means none; 0xBBGGRR in the engine, where all bits mean none.

constexpr uint32_t changeBGRColor(int32_t javaColor) {
    const auto c = static_cast<uint32_t>(javaColor);
    return c == 0 ? 0xFFFFFFFF : (c >> 16 & 0xFF) | (c & 0xFF) << 16 | (c & 0xFF00);
}
constexpr int32_t changeRGBColor(uint32_t engineColor) {
    const uint32_t c = engineColor;
    return c == 0xFFFFFFFF
               ? 0
               : static_cast<int32_t>(0xFF000000 | (c >> 16 & 0xFF) | (c & 0xFF) << 16 | (c & 0xFF00));
}

// ---- Values

// A text that can stand as a template argument.
template <size_t size>
struct FixedText {
    char text[size];
    consteval FixedText(const char (&source)[size]) { std::copy_n(source, size, text); }
    constexpr std::string_view view() const { return {text, size - 1}; }
};

// An object of the given class, like "java/lang/Object".
template <FixedText className>
struct JavaObject {
    jobject object = nullptr;
};

template <typename T>
struct JavaValue;
template <typename T>
using JniTypeOf = typename JavaValue<std::remove_cvref_t<T>>::Jni;

template <>
struct JavaValue<void> {
    using Jni = void;
    static constexpr std::string signature() { return "V"; }
};

template <typename T, typename JniType, char letter>
struct PlainJavaValue {
    using Jni = JniType;
    static constexpr std::string signature() { return {letter}; }
    static T fromJava(JNIEnv*, Jni value) { return static_cast<T>(value); }
    static Jni toJava(JNIEnv*, T value) { return static_cast<Jni>(value); }
};
template <>
struct JavaValue<int32_t> : PlainJavaValue<int32_t, jint, 'I'> {};
template <>
struct JavaValue<int64_t> : PlainJavaValue<int64_t, jlong, 'J'> {};
template <>
struct JavaValue<float> : PlainJavaValue<float, jfloat, 'F'> {};
template <>
struct JavaValue<bool> : PlainJavaValue<bool, jboolean, 'Z'> {};

template <FixedText className>
struct JavaValue<JavaObject<className>> {
    using Jni = jobject;
    static constexpr std::string signature() {
        std::string text = "L";
        for (char c : className.view()) text += c;
        return text + ";";
    }
    static JavaObject<className> fromJava(JNIEnv*, Jni object) { return {object}; }
    static Jni toJava(JNIEnv*, JavaObject<className> value) { return value.object; }
};

template <>
struct JavaValue<std::u16string> {
    using Jni = jstring;
    static constexpr std::string signature() { return "Ljava/lang/String;"; }
    static std::u16string fromJava(JNIEnv* env, Jni text);
    static Jni toJava(JNIEnv* env, std::u16string_view text);
};
template <>
struct JavaValue<std::string> {  // UTF-8
    using Jni = jstring;
    static constexpr std::string signature() { return "Ljava/lang/String;"; }
    static std::string fromJava(JNIEnv* env, Jni text);
    static Jni toJava(JNIEnv* env, std::string_view text);
};
template <typename Text>
struct JavaValue<std::optional<Text>> {
    using Jni = typename JavaValue<Text>::Jni;
    static constexpr std::string signature() { return JavaValue<Text>::signature(); }
    static std::optional<Text> fromJava(JNIEnv* env, Jni value) {
        return value ? std::optional(JavaValue<Text>::fromJava(env, value)) : std::nullopt;
    }
    static Jni toJava(JNIEnv* env, const std::optional<Text>& value) {
        return value ? JavaValue<Text>::toJava(env, *value) : nullptr;
    }
};

// For where Java tells a missing text from an empty one and the engine does not.
template <typename Text>
std::optional<Text> NullIfEmpty(const Text& text) {
    return text.empty() ? std::nullopt : std::optional(text);
}

template <>
struct JavaValue<std::vector<int32_t>> {
    using Jni = jintArray;
    static constexpr std::string signature() { return "[I"; }
    static std::vector<int32_t> fromJava(JNIEnv* env, Jni array);
    static Jni toJava(JNIEnv* env, const std::vector<int32_t>& values);
};
template <>
struct JavaValue<std::vector<uint8_t>> {
    using Jni = jbyteArray;
    static constexpr std::string signature() { return "[B"; }
    static std::vector<uint8_t> fromJava(JNIEnv* env, Jni array);
    static Jni toJava(JNIEnv* env, const std::vector<uint8_t>& values);
};
template <>
struct JavaValue<std::vector<bool>> {
    using Jni = jbooleanArray;
    static constexpr std::string signature() { return "[Z"; }
    static Jni toJava(JNIEnv* env, const std::vector<bool>& values);
};
template <>
struct JavaValue<std::vector<std::string>> {
    using Jni = jobjectArray;
    static constexpr std::string signature() { return "[Ljava/lang/String;"; }
    static std::vector<std::string> fromJava(JNIEnv* env, Jni array);
    static Jni toJava(JNIEnv* env, const std::vector<std::string>& texts);
};

// As JNI spells the type of a method.
template <typename Result, typename... Arguments>
constexpr std::string MethodSignature() {
    return "(" + (std::string() + ... + JavaValue<std::remove_cvref_t<Arguments>>::signature()) + ")" +
           JavaValue<Result>::signature();
}

}  // namespace kx
