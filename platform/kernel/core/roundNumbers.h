// Round numbers for bodies that lie in their own pose.
//
// A body that was moved or turned, or drawn in another unit, is the same but for the last digits of its coordinates. These
// decide which way the engine takes where two ways are nearly as good, and then whether it arrives. So before it is asked,
// every number goes to the nearest one of a grid, which is finer than what anybody can see and coarser than what calculating
// leaves: from then on the bodies are the same to the last bit.
//
// What touches has to go on touching. So bodies come to a size in which the lengths they were drawn with are whole numbers,
// halves, quarters …: these lie on any such grid.
#pragma once

#include <Geom2d_Curve.hxx>
#include <Geom_Curve.hxx>
#include <Geom_Surface.hxx>
#include <TopoDS_Shape.hxx>
#include <gp_Ax1.hxx>
#include <gp_Trsf.hxx>

#include <vector>

namespace kel {

// By which bodies grow to be about as large as `good`, alike in any unit.
double growthToRoundNumbers(const std::vector<TopoDS_Shape>& bodies, double good);

double rounded(double length);
gp_XYZ rounded(const gp_XYZ& place);
gp_Dir rounded(const gp_Dir& direction);
gp_Ax1 rounded(const gp_Ax1& axis);
gp_Trsf rounded(const gp_Trsf& motion);

// These change what they are given.
void roundNumbersOf(const Handle(Geom_Surface) & surface);
void roundNumbersOf(const Handle(Geom_Curve) & curve);

// Only lengths were rounded by a change of size; angles and the parameters of splines stay.
Handle(Geom2d_Curve) withRoundNumbers(const Handle(Geom2d_Curve) & curve, const Geom_Surface& surface);

}   // namespace kel
