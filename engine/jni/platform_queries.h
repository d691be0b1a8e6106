// Implements the queries of the platform layer with calls of the app's listener and of its text conversion.
#pragma once

#include <jni.h>

#include "engine/common/platform_java.h"

namespace kx {

// Null is an app that converts no texts. Returns false, with a pending Java exception, if the object lacks a
// method.
bool registerConversionCallBack(JNIEnv* env, jobject codeConversion);

AppQueries& JavaQueries();

}  // namespace kx
