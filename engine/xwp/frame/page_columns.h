// The columns of a page, made from its setup.
#pragma once

namespace kx {

class CFrame;
class CPage;

// Adds a frame for each column of the setup. Answers the first of the page.
CFrame* makeColumnFrames(CPage& page);

}  // namespace kx
