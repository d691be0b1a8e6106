// Converts C++ values to Java and back. JavaValue<T> has the JNI signature of each type and both conversions;
// it is used for the natives and the calls of the listener.
//
// Texts are converted through UTF-16, because JNI's modified UTF-8 differs from UTF-8 for characters beyond
// U+FFFF. A null text or array becomes an empty one; std::optional keeps the difference. Objects created here
// are local references, which are released at the end of Java's frame or a JavaFrame.
#pragma once

#include <jni.h>

#include <algorithm>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace kx {

// The JNI environment of the calling thread. May only be used by the main task.
JNIEnv* getJNIEnv();

// Releases the local references that were created during its lifetime.
class JavaFrame {
public:
    explicit JavaFrame(JNIEnv* env) : m_env(env) { m_env->PushLocalFrame(kCapacity); }
    ~JavaFrame() { leave(nullptr); }
    JavaFrame(const JavaFrame&) = delete;
    JavaFrame& operator=(const JavaFrame&) = delete;

    // Ends the frame, but keeps a reference to this object in the outer frame.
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

// Whether the value refers to an object that the app passed, which is valid only until the native returns.
template <typename T>
constexpr bool kRefersToJava = false;

// A text that can be a template argument.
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

template <FixedText className>
constexpr bool kRefersToJava<JavaObject<className>> = true;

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

// Other numbers and enums are an int in Java; narrower types take its low bits.
template <typename T>
concept PassesAsInt = std::is_enum_v<T> || std::is_same_v<T, uint8_t> || std::is_same_v<T, int16_t> ||
    std::is_same_v<T, uint16_t> || std::is_same_v<T, uint32_t>;
template <PassesAsInt T>
struct JavaValue<T> : PlainJavaValue<T, jint, 'I'> {};

// A bool that is an int in Java: true if any of the low bits that fit `Width` is set.
template <typename Width>
struct IntFlag {
    constexpr IntFlag(bool on) : isOn(on) {}
    constexpr operator bool() const { return isOn; }
    bool isOn;
};
using Flag = IntFlag<int32_t>;
using ByteFlag = IntFlag<uint8_t>;

template <typename Width>
struct JavaValue<IntFlag<Width>> {
    using Jni = jint;
    static constexpr std::string signature() { return "I"; }
    static IntFlag<Width> fromJava(JNIEnv*, Jni value) { return static_cast<Width>(value) != 0; }
    static Jni toJava(JNIEnv*, IntFlag<Width> flag) { return flag.isOn; }
};

// A complete native for a bool query whose result is an int in Java.
template <bool (*query)()>
Flag AsInt() {
    return query();
}

// A position or distance in the view, clamped to a value larger than any document, so that sums cannot
// overflow.
struct Coordinate {
    static constexpr int32_t kFarthest = 1 << 26;

    constexpr operator int32_t() const { return value; }
    int32_t value;
};

template <>
struct JavaValue<Coordinate> {
    using Jni = jint;
    static constexpr std::string signature() { return "I"; }
    static Coordinate fromJava(JNIEnv*, Jni value) {
        return {std::clamp(value, -Coordinate::kFarthest, Coordinate::kFarthest)};
    }
};

// A colour of the engine, which is converted to and from Java's format.
struct JavaColor {
    constexpr explicit JavaColor(uint32_t color) : engineColor(color) {}
    constexpr operator uint32_t() const { return engineColor; }
    uint32_t engineColor;
};

template <>
struct JavaValue<JavaColor> {
    using Jni = jint;
    static constexpr std::string signature() { return "I"; }
    static JavaColor fromJava(JNIEnv*, Jni color) { return JavaColor(changeBGRColor(color)); }
    static Jni toJava(JNIEnv*, JavaColor color) { return changeRGBColor(color); }
};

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

// For texts that must be null in Java instead of empty.
template <typename Text>
std::optional<Text> NullIfEmpty(const Text& text) {
    return text.empty() ? std::nullopt : std::optional(text);
}

// ---- Arrays

// JNI's operations on the Java array that holds numbers of this type.
template <typename Number>
struct NumberArray;
template <char code, typename Element, typename Array, Array (JNIEnv::*create)(jsize),
          void (JNIEnv::*get)(Array, jsize, jsize, Element*),
          void (JNIEnv::*set)(Array, jsize, jsize, const Element*)>
struct ArrayOperations {
    using Jni = Array;
    static constexpr std::string signature() { return {'[', code}; }
    static Jni make(JNIEnv* env, size_t count) { return (env->*create)(static_cast<jsize>(count)); }
    static void read(JNIEnv* env, Jni array, size_t count, void* numbers) {
        if (count > 0) (env->*get)(array, 0, static_cast<jsize>(count), static_cast<Element*>(numbers));
    }
    static void write(JNIEnv* env, Jni array, size_t count, const void* numbers) {
        if (count > 0) (env->*set)(array, 0, static_cast<jsize>(count), static_cast<const Element*>(numbers));
    }
};
template <>
struct NumberArray<uint8_t> : ArrayOperations<'B', jbyte, jbyteArray, &JNIEnv::NewByteArray,
                                              &JNIEnv::GetByteArrayRegion, &JNIEnv::SetByteArrayRegion> {};
template <>
struct NumberArray<char16_t> : ArrayOperations<'C', jchar, jcharArray, &JNIEnv::NewCharArray,
                                               &JNIEnv::GetCharArrayRegion, &JNIEnv::SetCharArrayRegion> {};
template <>
struct NumberArray<int16_t> : ArrayOperations<'S', jshort, jshortArray, &JNIEnv::NewShortArray,
                                              &JNIEnv::GetShortArrayRegion, &JNIEnv::SetShortArrayRegion> {};
template <>
struct NumberArray<int32_t> : ArrayOperations<'I', jint, jintArray, &JNIEnv::NewIntArray,
                                              &JNIEnv::GetIntArrayRegion, &JNIEnv::SetIntArrayRegion> {};
template <>
struct NumberArray<float> : ArrayOperations<'F', jfloat, jfloatArray, &JNIEnv::NewFloatArray,
                                            &JNIEnv::GetFloatArrayRegion, &JNIEnv::SetFloatArrayRegion> {};

template <typename Number>
struct JavaValue<std::vector<Number>> : NumberArray<Number> {
    using Array = NumberArray<Number>;
    static std::vector<Number> fromJava(JNIEnv* env, typename Array::Jni array) {
        std::vector<Number> numbers(array ? env->GetArrayLength(array) : 0);
        Array::read(env, array, numbers.size(), numbers.data());
        return numbers;
    }
    static typename Array::Jni toJava(JNIEnv* env, const std::vector<Number>& numbers) {
        const auto array = Array::make(env, numbers.size());
        if (array) Array::write(env, array, numbers.size(), numbers.data());
        return array;
    }
};

// An array that the app passes to be filled by a native. A null array has size 0.
template <typename Number>
struct OutputArray {
    size_t size() const { return array ? env->GetArrayLength(array) : 0; }
    // Writes as many numbers as fit, from the start of the array.
    void fill(std::span<const Number> numbers) const {
        NumberArray<Number>::write(env, array, std::min(numbers.size(), size()), numbers.data());
    }

    JNIEnv* env;
    typename NumberArray<Number>::Jni array;
};
template <typename Number>
constexpr bool kRefersToJava<OutputArray<Number>> = true;
template <typename Number>
struct JavaValue<OutputArray<Number>> : NumberArray<Number> {
    static OutputArray<Number> fromJava(JNIEnv* env, typename NumberArray<Number>::Jni array) {
        return {env, array};
    }
    static auto toJava(JNIEnv*, const OutputArray<Number>& output) { return output.array; }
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
template <>
struct JavaValue<std::vector<std::optional<std::string>>> {
    using Jni = jobjectArray;
    static constexpr std::string signature() { return "[Ljava/lang/String;"; }
    static Jni toJava(JNIEnv* env, const std::vector<std::optional<std::string>>& texts);
};

// Clamps a count from the app to 0..limit.
constexpr size_t CountWithin(int32_t count, size_t limit) {
    return std::min(static_cast<size_t>(std::max(count, 0)), limit);
}

// The JNI signature of a method.
template <typename Result, typename... Arguments>
constexpr std::string MethodSignature() {
    return "(" + (std::string() + ... + JavaValue<std::remove_cvref_t<Arguments>>::signature()) + ")" +
           JavaValue<Result>::signature();
}

}  // namespace kx
