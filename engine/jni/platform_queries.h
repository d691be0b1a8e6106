// Implements the queries of the platform layer with calls of the app's listener.
#pragma once

#include "engine/common/platform_java.h"

namespace kx {

AppQueries& JavaQueries();

}  // namespace kx
