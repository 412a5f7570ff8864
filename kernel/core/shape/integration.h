// Integrals over faces and edges, for lengths, areas, volumes, centres and moments.
//
// The engine has three ways to integrate, and each of them fails somewhere: the plain one is wrong by one per cent on spline faces,
// the adaptive one by six on an extruded spline, and the exact one never returns if an integral is zero. Here a face is divided
// along its parameter lines into smooth pieces with a few Gauss points each. Simple surfaces need a known number of pieces; others
// are divided until both halves of every piece agree with the whole. The relative error is about 1e-9.
//
// By the divergence theorem, the same samples also give volumes: the sum of point·normal / 3 over all faces of a solid.
#pragma once

#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <functional>

namespace kel {

// Calls `add(point, normal, weight)` for every sample. `normal` is as long as the surface element and has the direction of the
// face's normal; weights may be negative. So the area is the sum of weight·|normal|.
using AddSample = std::function<void(const gp_Pnt& point, const gp_Vec& normal, double weight)>;

void integrate(const TopoDS_Face& face, const AddSample& add);

// Integrates with few samples for each span. The error is some thousandths at most, which is good enough to tell a sign.
void integrateRoughly(const TopoDS_Face& face, const AddSample& add);

// Calls `add` for samples along an edge; the sum of the weights is its length. The engine integrates a whole ellipse in one piece,
// so its length of a narrow one is wrong by a fraction of a per cent.
void integrate(const TopoDS_Edge& edge, const std::function<void(const gp_Pnt& point, double weight)>& add);

}   // namespace kel
