// What booleans, cuts and imprints have in common: how the engine divides bodies, and what to do when it stumbles.
#pragma once

#include "../outcome.h"

#include <BOPAlgo_Builder.hxx>

#include <functional>
#include <utility>
#include <vector>

namespace kel {

// The pieces into which the engine has divided the solids or faces of a body, before it chose among them. Those that
// stayed whole are themselves.
std::vector<TopoDS_Shape> piecesOf(const TopoDS_Shape& body, TopAbs_ShapeEnum kind, const BOPAlgo_Builder& engine);

// The same body with others in the place of each of its faces: a face itself, or what has become of it. All face as they
// bound the body.
TopoDS_Shape withFaces(const TopoDS_Shape& body,
                       const std::function<std::vector<TopoDS_Shape>(const TopoDS_Shape& face)>& successorsOf);

// By how much volumes or areas may differ that ought to be the same: intersection curves are exact to a hundred
// thousandth, coarse matching moves what it joins.
double slackOf(const TopoDS_Shape& one, const TopoDS_Shape& other, double fuzzy);

// Calls `attempt` with coarser and coarser matching until it answers a success; otherwise the first failure stands, for
// it says most. `size` is that of the smallest thing that must not vanish.
template<class F>
Outcome persist(double size, F&& attempt)
{
  Outcome first = attempt(0.0);
  for (double fuzzy = 1e-6; first.status == Velt::KernelFailure && fuzzy < 2e-3 && fuzzy < 1e-3 * size; fuzzy *= 10)
    if (Outcome again = attempt(fuzzy); again.status == Velt::Ok)
      return again;
  return first;
}

}   // namespace kel
