// Other pages within a page, and the objects of plug-ins.
//
// A framed page is converted into a box that grows with its content. A page that cannot be loaded, or that
// contains itself, is replaced by a placeholder, like every plug-in.
#pragma once

namespace kx::html {

struct Node;

void ConvertFrameSet(const Node& set);
void ConvertIFrame(const Node& frame);
// APPLET, EMBED and OBJECT.
void ConvertEmbeddedObject(const Node& object);

}  // namespace kx::html
