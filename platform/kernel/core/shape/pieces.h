// What booleans, cuts and imprints have in common: how the engine divides bodies, and what to do when it stumbles.
#pragma once

#include <BOPAlgo_Builder.hxx>

#include <functional>
#include <vector>

namespace kel {

// The pieces into which the engine has divided the solids or faces of a body, before it chose among them. Those that
// stayed whole are themselves.
std::vector<TopoDS_Shape> piecesOf(const TopoDS_Shape& body, TopAbs_ShapeEnum kind, const BOPAlgo_Builder& engine);

// The same body with others in the place of each of its faces: a face itself, or what has become of it. All face as they
// bound the body.
TopoDS_Shape withFaces(const TopoDS_Shape& body,
                       const std::function<std::vector<TopoDS_Shape>(const TopoDS_Shape& face)>& successorsOf);

// By how much volumes or areas may differ that ought to be the same: intersection curves are exact to a hundred thousandth.
double slackOf(const TopoDS_Shape& one, const TopoDS_Shape& other);

// Whether divided faces still enclose as much, but for the slack. Beside a large body that of a small one may be less than
// rounding leaves of the large volume.
bool keepsVolume(const TopoDS_Shape& whole, const TopoDS_Shape& pieces, double slack);

// How much area faces may lack, or have twice, along these edges of theirs: where a body only touches another one, edges end
// far from their corners. It is put right when the edge goes.
double areaInDoubt(const std::vector<TopoDS_Shape>& edges);

}   // namespace kel
