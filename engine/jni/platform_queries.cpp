#include "engine/jni/platform_queries.h"

#include "engine/jni/listener.h"

namespace kx {
namespace {

using Numbers = std::vector<int32_t>;
using Texts = std::vector<std::string>;

struct CodeConversion {
    jobject object = nullptr;  // a global reference
    jmethodID decode = nullptr;
    jmethodID encode = nullptr;
} conversion;

// It throws for an encoding that it does not know, which is no error of the app.
bool HasThrown(JNIEnv* env) {
    const bool hasThrown = env->ExceptionCheck();
    if (hasThrown) env->ExceptionClear();
    return hasThrown;
}

class ListenerQueries : public AppQueries {
public:
    std::optional<ResourceText> BNativeOnGetResStringID(int32_t id) override {
        auto text = CallListener<"OnGetResStringID", std::optional<std::u16string>>(id);
        if (!text) return {};
        return ResourceText{std::move(*text), CallListener<"OnIsHintTextID", bool>(id)};
    }
    std::string BNativeGetBGImgPath(int32_t index) override {
        return CallListener<"GetBGImgPath", std::string>(index);
    }
    bool BNativeIsForegroundDrawing() override { return CallListener<"IsForegroundDrawing", bool>(); }
    void OnNotify(int32_t code) override { CallListener<"OnNotify">(code); }

    std::u16string DecodeToUnicode(int32_t codePage, const std::string& text) override {
        JNIEnv* env = getJNIEnv();
        if (!env || !conversion.object) return {};
        JavaFrame frame(env);
        jobject bytes =
            env->NewDirectByteBuffer(const_cast<char*>(text.data()), static_cast<jlong>(text.size()));
        if (HasThrown(env)) return {};
        jobject decoded = env->CallObjectMethod(conversion.object, conversion.decode, codePage, bytes);
        if (HasThrown(env)) return {};
        return JavaValue<std::u16string>::fromJava(env, static_cast<jstring>(decoded));
    }
    std::string EncodeToAscii(int32_t codePage, const std::u16string& text) override {
        JNIEnv* env = getJNIEnv();
        if (!env || !conversion.object) return {};
        JavaFrame frame(env);
        // Its length is not told: the rest of the array stays zero. An escape sequence may stand on either
        // side of a character.
        constexpr size_t kMostBytes = 8;
        std::string encoded(text.size() * kMostBytes, '\0');
        const auto size = static_cast<jsize>(encoded.size());
        jbyteArray bytes = env->NewByteArray(size);
        if (HasThrown(env)) return {};
        env->CallVoidMethod(conversion.object, conversion.encode, codePage,
                            JavaValue<std::u16string>::toJava(env, text), bytes);
        if (HasThrown(env)) return {};
        env->GetByteArrayRegion(bytes, 0, size, reinterpret_cast<jbyte*>(encoded.data()));
        encoded.resize(encoded.find_last_not_of('\0') + 1);
        return encoded;
    }

    void BNativeOnSetSheetScrollIInfo(const std::array<int32_t, 5>& v) override {
        CallListener<"OnSetSheetScrollIInfo">(v[0], v[1], v[2], v[3], v[4]);
    }
    SheetScrollInfo BNativeOnGetSheetScrollIInfo() override {
        SheetScrollInfo info;
        const auto values = CallListener<"OnGetSheetScrollIInfo", Numbers>();
        std::copy_n(values.begin(), std::min(values.size(), std::size(info.values)), info.values);
        return info;
    }
    void BNativeOnSetFormulaFieldSelection(FormulaFieldSelection selection) override {
        CallListener<"OnSetFormulaFieldSelection">(selection.start, selection.end);
    }
    std::optional<FormulaFieldSelection> BNativeOnGetFormulaFieldSelection() override {
        const auto values = CallListener<"OnGetFormulaFieldSelection", Numbers>();
        if (values.size() < 2) return {};
        return FormulaFieldSelection{values[0], values[1]};
    }
    void BNativeOnSetFormulaFieldText(const std::string& text) override {
        CallListener<"OnSetFormulaFieldText">(text);
    }
    std::string BNativeOnGetFormulaFieldText() override {
        return CallListener<"OnGetFormulaFieldText", std::string>();
    }
    void BNativeOnSetNameBoxText(const std::string& text) override { CallListener<"OnSetNameBoxText">(text); }

    Texts BNativeGetSystemFontPathArray() override { return CallListener<"GetFontFileList", Texts>(); }
    Texts BNativeGetCustomFontDataPathArray() override { return CallListener<"GetCustomFontPaths", Texts>(); }
    std::vector<uint8_t> BNativeGetCustomFontDataArray(const std::string& path) override {
        return CallListener<"GetCustomFontData", std::vector<uint8_t>>(path);
    }
};

}  // namespace

bool registerConversionCallBack(JNIEnv* env, jobject codeConversion) {
    if (conversion.object) env->DeleteGlobalRef(conversion.object);
    conversion = {};
    if (!codeConversion) return true;
    JavaFrame frame(env);
    jclass type = env->GetObjectClass(codeConversion);
    CodeConversion found;
    found.decode = env->GetMethodID(type, "DecodeToUnicode", "(ILjava/nio/ByteBuffer;)Ljava/lang/String;");
    if (!found.decode) return false;
    found.encode = env->GetMethodID(type, "EncodeToAscii", "(ILjava/lang/String;[B)V");
    if (!found.encode) return false;
    found.object = env->NewGlobalRef(codeConversion);
    conversion = found;
    return true;
}

AppQueries& JavaQueries() {
    static auto& queries = *new ListenerQueries;
    return queries;
}

}  // namespace kx
