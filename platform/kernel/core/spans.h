// Between which parameters a curve or surface is one smooth piece, and places along a curve that are close enough to
// tell what it does. A spline may do something else in each of its spans, so a fixed number for a whole curve is never
// enough. The engine's own division overlooks the knots of splines from degree 5 on.
#pragma once

#include <Adaptor2d_Curve2d.hxx>
#include <Adaptor3d_Curve.hxx>
#include <Adaptor3d_Surface.hxx>
#include <Geom_Curve.hxx>
#include <TopoDS_Shape.hxx>

#include <vector>

namespace kel {

// Rising parameters: the start, where spans meet, the end.
std::vector<double> spansOf(const Adaptor3d_Curve& curve);
std::vector<double> spansOf(const Adaptor2d_Curve2d& curve);
std::vector<double> spansOf(const Adaptor3d_Surface& surface, bool u);
std::vector<double> spansOf(const Adaptor3d_Surface& surface, bool u, double first, double last);

// Of all faces of a body: how much there is to look at.
size_t countSpans(const TopoDS_Shape& body);
// As many as a line passes that runs along each of them: a curve in which faces meet.
size_t countSpansPassed(const TopoDS_Shape& body);

// The same with each span divided into `steps` even pieces.
std::vector<double> eachDivided(const std::vector<double>& spans, int steps);
// So for a curve; a straight line has only its ends.
std::vector<double> alongSpans(const Adaptor3d_Curve& curve, int steps);

// How far a parameter is from the same place on the first round of a curve that closes; 0 for others. An edge that begins
// before that round is not always divided where others cross it.
double toFirstRound(const Handle(Geom_Curve) & curve, double parameter);

}   // namespace kel
