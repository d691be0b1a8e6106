// The fields and hyperlinks of a document. The text holds only marks with their ids (model/text_char.h).
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/common/ref_string.h"

namespace kx {

class CFrame;

class CField {
public:
    virtual ~CField();

    int32_t m_nType = 28;
    int32_t m_nId = 0;
    RefString m_strName;
};

class CFieldList {
public:
    CField* findById(int32_t id) const;

    // A hyperlink may lead from a whole frame instead of from text. Null without one.
    CField* findFrameHyperlink(int32_t frameId) const;
    // Gives the frame its own copy of another frame's hyperlink, if that has one.
    void copyFrameHyperlink(int32_t fromFrameId, CFrame& frame);

private:
    std::vector<std::unique_ptr<CField>> m_Fields;  // by ascending id
};

}  // namespace kx
