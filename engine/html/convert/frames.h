// Other pages within a page, and the objects of plug-ins.
//
// A framed page is written whole into a box that grows with it. One that cannot be had, or that frames
// itself, leaves a placeholder, as every plug-in does.
#pragma once

namespace kx::html {

struct Node;

void ConvertFrameSet(const Node& set);
void ConvertIFrame(const Node& frame);
// APPLET, EMBED and OBJECT.
void ConvertEmbeddedObject(const Node& object);

}  // namespace kx::html
