// Mathematical functions with fixed approximations, so that a curve has the same pixels on every machine.
// They never fail: an argument outside the domain gives 0.
#pragma once

namespace kx {

constexpr double kPi = 3.141592653589793;

constexpr double DegToRad(double degrees) { return degrees * kPi / 180; }
constexpr double RadToDeg(double radians) { return radians * 180 / kPi; }

double SinApprox(double radians);
double CosApprox(double radians);
double TanApprox(double radians);
double ArcTanApprox(double x);
// The angle of the point (x, y), -pi..pi; 0 for the origin.
double ArcTan2(double y, double x);
double ArcSin(double x);
double ArcCos(double x);

double LogNatural(double x);
double Log10Approx(double x);
double ExpSeries(double x);
double SqrtNewton(double x);
// 1 for n <= 0.
double PowInt(double x, int n);
// Never infinite: what is too large becomes about 1.8e308. A negative x takes whole exponents only.
double PowD(double x, double y);
double FloorD(double x);
double CeilD(double x);

}  // namespace kx
