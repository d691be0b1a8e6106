// Reads and sets the fields of a Java object by name.
#pragma once

#include "engine/jni/java_value.h"

namespace kx {

class JavaRecord {
public:
    JavaRecord(JNIEnv* env, jobject object)
        : m_env(env), m_object(object), m_class(env->GetObjectClass(object)) {}

    // T is any type supported by JavaValue. If the class lacks the field, `set` does nothing and `get`
    // returns 0, with a pending Java exception.
    template <typename T>
    T get(const char* name) const {
        return JavaValue<T>::fromJava(m_env, fieldOf<JniTypeOf<T>>(name, JavaValue<T>::signature()));
    }
    template <typename T>
    void set(const char* name, const T& value) const {
        setField(name, JavaValue<T>::signature(), JavaValue<T>::toJava(m_env, value));
    }
    jobject objectField(const char* name, const std::string& signature) const {
        return fieldOf<jobject>(name, signature);
    }
    JNIEnv* env() const { return m_env; }

private:
    template <typename JniType>
    JniType fieldOf(const char* name, const std::string& signature) const {
        jfieldID field = m_env->GetFieldID(m_class, name, signature.c_str());
        if (!field) return {};
        if constexpr (std::is_same_v<JniType, jint>) return m_env->GetIntField(m_object, field);
        if constexpr (std::is_same_v<JniType, jlong>) return m_env->GetLongField(m_object, field);
        if constexpr (std::is_same_v<JniType, jfloat>) return m_env->GetFloatField(m_object, field);
        if constexpr (std::is_same_v<JniType, jboolean>) return m_env->GetBooleanField(m_object, field);
        if constexpr (std::is_convertible_v<JniType, jobject>) {
            return static_cast<JniType>(m_env->GetObjectField(m_object, field));
        }
    }
    template <typename JniType>
    void setField(const char* name, const std::string& signature, JniType value) const {
        jfieldID field = m_env->GetFieldID(m_class, name, signature.c_str());
        if (!field) return;
        if constexpr (std::is_same_v<JniType, jint>) m_env->SetIntField(m_object, field, value);
        if constexpr (std::is_same_v<JniType, jlong>) m_env->SetLongField(m_object, field, value);
        if constexpr (std::is_same_v<JniType, jfloat>) m_env->SetFloatField(m_object, field, value);
        if constexpr (std::is_same_v<JniType, jboolean>) m_env->SetBooleanField(m_object, field, value);
        if constexpr (std::is_convertible_v<JniType, jobject>) m_env->SetObjectField(m_object, field, value);
    }

    JNIEnv* m_env;
    jobject m_object;
    jclass m_class;
};

}  // namespace kx
