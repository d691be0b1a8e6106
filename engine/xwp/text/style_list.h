// The named styles of a document. Lines name theirs by id, characters through their attribute.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/common/ref_string.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/para_attr.h"

namespace kx {

struct CStyle {
    int32_t id = 1;
    RefString name = "Standard";
    int32_t baseId = 1;  // 0 for none
    CCharFormat charFormat{{}, kMaskAllCharFields};
    CParaFormat paraFormat{{}, kMaskAllParaFields};
};

class CStyleList {
public:
    CStyle* findById(int32_t id) const;
    CStyle* findByName(const RefString& name) const;

private:
    std::vector<std::unique_ptr<CStyle>> m_Styles;  // by ascending id
};

}  // namespace kx
