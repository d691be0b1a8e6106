// Frames that show a picture.
#pragma once

#include <memory>

namespace kx {

class CFrame;
class RefString;

// One without a picture.
std::unique_ptr<CFrame> NewPictureFrame();
// Takes a frame's place with a picture file as its background; null when that cannot be read. The frame
// itself stays as it is (CFrame::replaceWith).
std::unique_ptr<CFrame> toPictureFrame(const CFrame& frame, const RefString& path, bool isTiled);

}  // namespace kx
