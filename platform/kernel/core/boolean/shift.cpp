/*
 * Finds a tiny way to move a tool against a blank so that planes which lie flush stay flush, and
 * checks a result for traces of such a move. shiftFor gathers the normals of the tool's planes
 * that coincide with planes of the blank, and keeps the shift square to them. hasSlivers measures
 * with three times the same kShift, so both depend on that one constant.
 */
#include "shift.h"

#include "../shape/places.h"
#include "../shape/shapes.h"
#include "../tolerances.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>
#include <gp_Pln.hxx>

#include <algorithm>

namespace kel {

namespace {

constexpr double kShift = 1e-5;

}   // namespace

std::optional<gp_Vec> shiftFor(const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  std::vector<gp_Pln> planes;
  for (const TopoDS_Shape& face : entitiesOf(blank, TopAbs_FACE))
    if (const BRepAdaptor_Surface surface(TopoDS::Face(face), false); surface.GetType() == GeomAbs_Plane)
      planes.push_back(surface.Plane());
  gp_Vec shift(0.6, 0.5, 0.7);
  std::vector<gp_Dir> taken;
  for (const TopoDS_Shape& face : entitiesOf(tool, TopAbs_FACE))
  {
    const BRepAdaptor_Surface surface(TopoDS::Face(face), false);
    if (surface.GetType() != GeomAbs_Plane)
      continue;
    const gp_Pln plane = surface.Plane();
    const gp_Dir normal = plane.Axis().Direction();
    if (std::any_of(planes.begin(), planes.end(),
                    [&](const gp_Pln& other) {
                      // IsParallel also accepts opposite normals, so faces that lie against each
                      // other count like faces that look the same way.
                      return normal.IsParallel(other.Axis().Direction(), Precision::Angular()) &&
                             other.Distance(plane.Location()) < Precision::Confusion();
                    }) &&
        std::none_of(taken.begin(), taken.end(),
                     [&](const gp_Dir& old) { return old.IsParallel(normal, kSmoothAngle); }))
      taken.push_back(normal);
  }
  // With no flush plane the slanting start vector stays. One normal along z leaves (0.6, 0.5, 0),
  // times 1e-5. Normals along z and x leave only the y direction, as their cross product. From
  // three on there is no shift.
  if (taken.size() == 1)
    shift -= gp_Vec(taken[0]) * shift.Dot(taken[0]);
  else if (taken.size() == 2)
    shift = gp_Vec(taken[0]).Crossed(taken[1]).Normalized();
  return taken.size() < 3 ? std::optional<gp_Vec>(shift * kShift) : std::nullopt;
}

bool hasSlivers(const TopoDS_Shape& result, const std::vector<TopoDS_Shape>& operands)
{
  const TopTools_MapOfShape old = mapOf(entitiesOf(compoundOf(operands), TopAbs_FACE));
  for (const TopoDS_Shape& edge : entitiesOf(result, TopAbs_EDGE))
    if (!BRep_Tool::Degenerated(TopoDS::Edge(edge)) && sizeOf(edge) < 3 * kShift)
      return true;
  const Locator locator(result);
  for (const TopoDS_Shape& face : entitiesOf(result, TopAbs_FACE))
  {
    // Faces taken over unchanged from an operand were not made by the operation, so they are not
    // probed.
    if (old.Contains(face))
      continue;
    const std::optional<FacePoint> place = innerPoint(TopoDS::Face(face));
    const gp_Vec step = place ? gp_Vec(place->normal) * (3 * kShift) : gp_Vec();
    // A sound face has solid 3e-5 behind it and nothing 3e-5 in front. A thin wall or gap fails
    // one of the two probes, and a face without an inner point counts as a sliver too.
    if (!place || locator.locate(place->point.Translated(step)) != TopAbs_OUT ||
        locator.locate(place->point.Translated(-step)) != TopAbs_IN)
      return true;
  }
  return false;
}

}   // namespace kel
