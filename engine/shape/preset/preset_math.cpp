// Signs of arithmetic.
#include "engine/shape/preset/preset_tables.h"

namespace kx {

namespace {

// clang-format off
constexpr PresetShape kShapes[] = {

{"mathPlus", R"(
adjust adj1 = 23520
a1 = pin(0, adj1, 73490); dx1 = w*73490/200000; dy1 = h*73490/200000; dx2 = ss*a1/200000; x1 = hc - dx1
x2 = hc - dx2; x3 = hc + dx2; x4 = hc + dx1; y1 = vc - dy1; y2 = vc - dx2; y3 = vc + dx2; y4 = vc + dy1
text x1 y2 x4 y3
handle l y2: y adj1 0 73490
path: M x1 y2 L x2 y2 x2 y1 x3 y1 x3 y2 x4 y2 x4 y3 x3 y3 x3 y4 x2 y4 x2 y3 x1 y3 Z)"},

{"mathMinus", R"(
adjust adj1 = 23520
a1 = pin(0, adj1, 100000); dy1 = h*a1/200000; dx1 = w*73490/200000; y1 = vc - dy1; y2 = vc + dy1
x1 = hc - dx1; x2 = hc + dx1
text x1 y1 x2 y2
handle l y1: y adj1 0 100000
path: M x1 y1 L x2 y1 x2 y2 x1 y2 Z)"},

{"mathMultiply", R"(
adjust adj1 = 23520
a1 = pin(0, adj1, 51965); th = ss*a1/100000; a = angle(w, h); sa = 1*sin(a); ca = 1*cos(a)
ta = 1*tan(a); dl = length(w, h); rw = dl*51965/100000; lM = dl - rw; xM = ca*lM/2; yM = sa*lM/2
dxAM = sa*th/2; dyAM = ca*th/2; xA = xM - dxAM; yA = yM + dyAM; xB = xM + dxAM; yB = yM - dyAM
xBC = hc - xB; yBC = xBC*ta; yC = yBC + yB; xD = r - xB; xE = r - xA; yFE = vc - yA; xFE = yFE/ta
xF = xE - xFE; xL = xA + xFE; yG = b - yA; yH = b - yB; yI = b - yC
text xA yB xE yH
handle l th: y adj1 0 51965
path: M xA yA L xB yB hc yC xD yB xE yA xF vc xE yG xD yH hc yI xB yH xA yG xL vc Z)"},

{"mathDivide", R"(
adjust adj1 = 23520, adj2 = 5880, adj3 = 11760
a1 = pin(1000, adj1, 36745); ma1 = -a1; ma3h = (73490 + ma1)/4; ma3w = 36745*w/h
maxAdj3 = min(ma3h, ma3w); a3 = pin(1000, adj3, maxAdj3); m4a3 = (-4)*a3; maxAdj2 = 73490 + m4a3 - a1
a2 = pin(0, adj2, maxAdj2); dy1 = h*a1/200000; yg = h*a2/100000; rad = h*a3/100000; dx1 = w*73490/200000
y3 = vc - dy1; y4 = vc + dy1; a = yg + rad; y2 = y3 - a; y1 = y2 - rad; y5 = b - y1; x1 = hc - dx1
x3 = hc + dx1; x2 = hc - rad
text x1 y3 x3 y4
handle l y3: y adj1 1000 36745
handle r y2: y adj2 0 maxAdj2
handle x2 t: x adj3 1000 maxAdj3
path: M hc y1 A rad rad 270d 360d Z M hc y5 A rad rad 90d 360d Z M x1 y3 L x3 y3 x3 y4 x1 y4 Z)"},

{"mathEqual", R"(
adjust adj1 = 23520, adj2 = 11760
a1 = pin(0, adj1, 36745); a1x2 = a1*2; mAdj2 = 100000 - a1x2; a2 = pin(0, adj2, mAdj2)
dy1 = h*a1/100000; dy2 = h*a2/200000; dx1 = w*73490/200000; y2 = vc - dy2; y3 = vc + dy2; y1 = y2 - dy1
y4 = y3 + dy1; x1 = hc - dx1; x2 = hc + dx1
text x1 y1 x2 y4
handle l y1: y adj1 0 36745
handle r y2: y adj2 0 mAdj2
path: M x1 y1 L x2 y1 x2 y2 x1 y2 Z M x1 y3 L x2 y3 x2 y4 x1 y4 Z)"},

{"mathNotEqual", R"(
adjust adj1 = 23520, adj2 = 110d, adj3 = 11760
a1 = pin(0, adj1, 50000); crAng = pin(70d, adj2, 110d); a1x2 = a1*2; maxAdj3 = 100000 - a1x2
a3 = pin(0, adj3, maxAdj3); dy1 = h*a1/100000; dy2 = h*a3/200000; dx1 = w*73490/200000; x1 = hc - dx1
x8 = hc + dx1; y2 = vc - dy2; y3 = vc + dy2; y1 = y2 - dy1; y4 = y3 + dy1; cadj2 = crAng - 90d
xadj2 = hd2*tan(cadj2); len = length(xadj2, hd2); bhw = len*dy1/hd2; bhw2 = bhw/2
x7 = hc + xadj2 - bhw2; dx67 = xadj2*y1/hd2; x6 = x7 - dx67; dx57 = xadj2*y2/hd2; x5 = x7 - dx57
dx47 = xadj2*y3/hd2; x4 = x7 - dx47; dx37 = xadj2*y4/hd2; x3 = x7 - dx37; rx7 = x7 + bhw; rx6 = x6 + bhw
rx5 = x5 + bhw; rx4 = x4 + bhw; rx3 = x3 + bhw; dx7 = dy1*hd2/len; rxt = x7 + dx7; lxt = rx7 - dx7
rx = if(cadj2, rxt, rx7); lx = if(cadj2, x7, lxt); dy3 = dy1*xadj2/len; dy4 = -dy3
ry = if(cadj2, dy3, t); ly = if(cadj2, t, dy4); dlx = w - rx; drx = w - lx; dly = h - ry; dry = h - ly
text x1 y1 x8 y4
handle l y1: y adj1 0 50000
handle lx t: angle adj2 70d 110d
handle r y2: y adj3 0 maxAdj3
path: M x1 y1 L x6 y1 lx ly rx ry rx6 y1 x8 y1 x8 y2 rx5 y2 rx4 y3 x8 y3 x8 y4 rx3 y4 drx dry dlx dly x3
  y4 x1 y4 x1 y3 x4 y3 x5 y2 x1 y2 Z)"},

};
// clang-format on

}  // namespace

// Each formula uses names set earlier in its entry, so the order must be kept. Adjust values are
// pinned before use, and later limits come from values already pinned, which keeps the parts from
// overlapping. In mathEqual the default a1 = 23520 leaves mAdj2 = 100000 - 47040 = 52960 for the
// gap; with h = 10000 the bars run from 2060 to 4412 and from 5588 to 7940. Even a default can be
// cut: in a square mathDivide, maxAdj2 = 73490 - 47040 - 23520 = 2930, so adj2 = 5880 acts as
// 2930.
const std::span<const PresetShape> kMathPresets(kShapes);

}  // namespace kx
