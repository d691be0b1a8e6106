// The former place of context.h, for files that still look here.
#pragma once

#include "engine/viewer/context.h"
