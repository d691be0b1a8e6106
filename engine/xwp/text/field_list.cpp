#include "engine/xwp/text/field_list.h"

namespace kx {

CField::~CField() = default;

}  // namespace kx
