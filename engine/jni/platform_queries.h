// The app's answers to the platform layer, through the listener.
#pragma once

#include "engine/common/platform_java.h"

namespace kx {

AppQueries& JavaQueries();

}  // namespace kx
