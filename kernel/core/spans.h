// The spans of curves and surfaces, which are the smooth pieces between their knots, and sample points along a curve. A spline may
// have another shape in each of its spans, so a fixed number of samples for a whole curve is never enough. The engine's own
// division overlooks the knots of splines from degree 5 on.
#pragma once

#include <Adaptor2d_Curve2d.hxx>
#include <Adaptor3d_Curve.hxx>
#include <Adaptor3d_Surface.hxx>
#include <Geom_Curve.hxx>
#include <TopoDS_Shape.hxx>

#include <vector>

namespace kel {

// Return the parameters at which spans begin and end, in ascending order.
std::vector<double> spansOf(const Adaptor3d_Curve& curve);
std::vector<double> spansOf(const Adaptor2d_Curve2d& curve);
std::vector<double> spansOf(const Adaptor3d_Surface& surface, bool u);
std::vector<double> spansOf(const Adaptor3d_Surface& surface, bool u, double first, double last);

// Returns the number of spans in all faces of a body, as a measure of how much there is to look at.
size_t countSpans(const TopoDS_Shape& body);
// Returns the number of spans that a curve passes if it runs once along each face, as an intersection curve may do.
size_t countSpansPassed(const TopoDS_Shape& body);

// Returns these parameters with each span divided into `steps` equal pieces.
std::vector<double> eachDivided(const std::vector<double>& spans, int steps);
// Returns parameters along a curve, with each of its spans divided in this way. A straight line has only its ends.
std::vector<double> sampleParams(const Adaptor3d_Curve& curve, int steps);

// Returns the difference that brings a parameter of a periodic curve into its first period; 0 for other curves. The engine does not
// always divide an edge that begins before that period where others cross it.
double shiftToFirstPeriod(const Handle(Geom_Curve) & curve, double parameter);

}   // namespace kel
