// Integrals over faces and edges: the common ground of length, area, volume, centre and moments.
//
// The engine has three ways to integrate, each wrong or endless somewhere: the plain one by a per cent on spline faces,
// the adaptive one by six on an extruded spline, the exact one never returns when an integral is zero. Here a face is
// cut along its parameter lines into smooth pieces with a few Gauss points each. Simple surfaces need a known number of
// pieces; others are divided until both halves of every piece agree with the whole. The error is some 1e-9.
//
// By the divergence theorem the same samples serve volumes: sum of point·normal / 3 over the skin of a solid.
#pragma once

#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <functional>

namespace kel {

// Calls `add(point, normal, weight)` for every sample. `normal` is as long as the surface element and faces the way the
// face does; weights may be negative. So the area is the sum of weight·|normal|.
using AddSample = std::function<void(const gp_Pnt& point, const gp_Vec& normal, double weight)>;

void integrate(const TopoDS_Face& face, const AddSample& add);

// By the samples that come first, a few for each span: some thousandths off at worst, which is enough to tell a sign.
void integrateRoughly(const TopoDS_Face& face, const AddSample& add);

// The same along an edge: the weights come to its length. The engine has one rule for a whole ellipse, and misses the length
// of a narrow one by parts of a per cent.
void integrate(const TopoDS_Edge& edge, const std::function<void(const gp_Pnt& point, double weight)>& add);

}   // namespace kel
