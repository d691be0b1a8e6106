// Tests that drive the engine from Java, with a listener (Recorder.java) that writes down what it hears.
#pragma once

#include <gtest/gtest.h>

#include "tests/jni/java_machine.h"

namespace kx {

// Gives each test a Java listener from JavaMachine's environment, with the engine library loaded
// and IBeginNative already called. A test starts natives with call() or sends results itself, then
// compares heard() with the lines it expects. The destructor leaves the Java frame first and then
// expects that no warnings have been gathered.
class AppTest : public testing::Test {
protected:
    AppTest() {
        jclass type = m_env->FindClass("Recorder");
        // Loads the library only while getJNIEnv() still gives nothing, so a test that finds it
        // already loaded skips this.
        if (!getJNIEnv()) {
            jmethodID load = m_env->GetStaticMethodID(type, "load", "(Ljava/lang/String;)V");
            m_env->CallStaticVoidMethod(type, load, JavaValue<std::string>::toJava(m_env, KX_LIBRARY));
            m_env->ExceptionCheck();
        }
        m_app = newObject("Recorder");
        using CodeConversion = JavaObject<"com/zephalind/kxengine/KxCodeConversion">;
        using ImageUtility = JavaObject<"com/zephalind/kxengine/KxImageUtil">;
        call("IBeginNative", CodeConversion(), ImageUtility{newObject("com/zephalind/kxengine/KxImageUtil")});
    }
    ~AppTest() override {
        m_frame.leaveWith(jobject());
        EXPECT_EQ(JavaMachine::takeWarnings(), "");
    }

    jobject newObject(const char* name) {
        jclass type = m_env->FindClass(name);
        return m_env->NewObject(type, m_env->GetMethodID(type, "<init>", "()V"));
    }
    // config names a static field of Bitmap$Config. The default has 16 bits per pixel, which
    // matches the uint16_t pixels the tests copy.
    JavaObject<"android/graphics/Bitmap"> newBitmap(int32_t width, int32_t height,
                                                    const char* config = "RGB_565") {
        jclass type = m_env->FindClass("android/graphics/Bitmap");
        jclass configs = m_env->FindClass("android/graphics/Bitmap$Config");
        jmethodID create = m_env->GetStaticMethodID(
            type, "createBitmap", "(IILandroid/graphics/Bitmap$Config;)Landroid/graphics/Bitmap;");
        jobject value = m_env->GetStaticObjectField(
            configs, m_env->GetStaticFieldID(configs, config, "Landroid/graphics/Bitmap$Config;"));
        jobject bitmap = m_env->CallStaticObjectMethod(type, create, width, height, value);
        m_env->ExceptionCheck();
        return {bitmap};
    }
    template <typename... Arguments>
    void call(const char* native, const Arguments&... arguments) {
        CallJava(m_app, native, arguments...);
    }
    // The calls of the listener since the last time, line by line.
    std::string heard() { return CallJava<std::string>(m_app, "take"); }

    // Members are built in this order, and m_frame needs m_env. m_app is a local reference made
    // inside the frame, so don't use it once the frame is left.
    JNIEnv* m_env = JavaMachine::env();
    JavaFrame m_frame{m_env};
    jobject m_app;
};

}  // namespace kx
