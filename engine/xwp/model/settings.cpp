/*
 * Resetting assigns default values into the same static objects, so references that callers
 * already hold stay valid.
 */
#include "engine/xwp/model/settings.h"

namespace kx {

WpDefaults& GetWpDefaults() {
    static WpDefaults defaults;
    return defaults;
}

WpSettings& GetWpSettings() {
    static WpSettings settings;
    return settings;
}

void ResetWpSettings() {
    GetWpDefaults() = {};
    GetWpSettings() = {};
}

}  // namespace kx
