// The caret turns the text box that it is in upright. While one of these exists, the box has its own angle,
// for pictures and copies of the document that are made in the middle of an edit. The text must not be edited
// meanwhile.
#pragma once

#include <cstdint>

namespace kx {

class CWpDocument;

class TurnedTextBox {
public:
    explicit TurnedTextBox(CWpDocument& document);
    ~TurnedTextBox();
    TurnedTextBox(const TurnedTextBox&) = delete;
    TurnedTextBox& operator=(const TurnedTextBox&) = delete;

private:
    CWpDocument& m_document;
    int32_t m_nFrameId = 0;  // 0 if no box is upright
};

}  // namespace kx
