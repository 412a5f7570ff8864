/*
 * Builds the surfaces that bound an offset body, and later tidies up what has become of them.
 * offsetSheetsOf moves the surface of each face, lets sheetAround cut a large finite sheet from
 * it, and merges sheets that coincide. A second pass may trim them to the part their faces need.
 * Once a body has been assembled from the cells between the sheets, joinSheetPieces follows one
 * sheet through the history and joins its pieces where they touch.
 */
#include "offsetSheets.h"

#include "engineOffset.h"
#include "offsetSurface.h"
#include "sheetParts.h"

#include "../guarded.h"
#include "../join/cleaning.h"
#include "../join/faceJoin.h"
#include "../join/pieceJoin.h"
#include "../planar.h"
#include "../relocation.h"
#include "../shape/shapes.h"
#include "../solid/primitives.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>
#include <gp_Trsf.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// Returns the surface with a right-handed coordinate system. Mirrored bodies have surfaces with left-handed ones, which
// the engine does not join as well.
Handle(Geom_Surface) rightHanded(const Handle(Geom_Surface) & surface)
{
  const Handle(Geom_ElementarySurface) simple = Handle(Geom_ElementarySurface)::DownCast(surface);
  if (simple.IsNull() || simple->Position().Direct())
    return surface;
  gp_Ax3 axes = simple->Position();
  // Reversing Y leaves the shape in place, because these surfaces are symmetric about the plane of
  // X and Z; just u runs the other way. Reversing Z would turn a cone over. The change is made on
  // a copy, so the surface passed in stays as it is.
  axes.YReverse();
  const Handle(Geom_ElementarySurface) turned = Handle(Geom_ElementarySurface)::DownCast(simple->Copy());
  turned->SetPosition(axes);
  return Handle(Geom_Surface)(turned);
}

// Returns the offset surface of a torus that grows until its hole closes: the outer part, up to the axis. Null for all
// others.
TopoDS_Face withoutHole(const TopoDS_Face& face, double distance)
{
  const BRepAdaptor_Surface surface(face, false);
  // With a ring radius of 10 and a tube radius of 4, a distance of 5 gives a tube of 9 and leaves
  // the hole open. A distance of 7 gives 11, and the hole is closed.
  if (surface.GetType() != GeomAbs_Torus || !bulgesOut(face) ||
      surface.Torus().MinorRadius() + distance < surface.Torus().MajorRadius() + Precision::Confusion())
    return {};
  const gp_Torus torus = surface.Torus();
  const Outcome whole = makeTorus({}, torus.MajorRadius(), torus.MinorRadius() + distance);
  if (whole.status != Velt::Ok)
    return {};
  gp_Trsf place;
  // Takes coordinates in the axes of the torus to global ones, which moves the new torus from the
  // origin to its place. The direction of X may be arbitrary, since the torus is complete.
  place.SetTransformation(gp_Ax3(torus.Location(), torus.Axis().Direction()), gp::XOY());
  return TopoDS::Face(entitiesOf(transformed(whole.shape, place).shape, TopAbs_FACE).front());
}

// True if two of the pieces share an edge.
bool touchEachOther(const TopoDS_Shape& body, const Shapes& pieces)
{
  const TopTools_MapOfShape own = mapOf(pieces);
  const std::vector<EdgeWithFaces> edges = edgesBetween(facesAtEdges(body));
  return std::any_of(edges.begin(), edges.end(), [&](const EdgeWithFaces& border) {
    return own.Contains(border.one) && own.Contains(border.other);
  });
}

}   // namespace

TopoDS_Face sheetAround(const Handle(Geom_Surface) & surface, const TopoDS_Face& face, const TopoDS_Shape& around,
                        double reach)
{
  const Bnd_Box box = boxOf(around);
  const gp_Pnt middle((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2);
  const GeomAdaptor_Surface kind(surface);
  double u = 0, v = 0;
  switch (kind.GetType())
  {
  case GeomAbs_Plane:
    ElSLib::Parameters(kind.Plane(), middle, u, v);
    return BRepBuilderAPI_MakeFace(kind.Plane(), u - reach, u + reach, v - reach, v + reach);
  case GeomAbs_Cylinder:
    ElSLib::Parameters(kind.Cylinder(), middle, u, v);
    return BRepBuilderAPI_MakeFace(kind.Cylinder(), 0, 2 * M_PI, v - reach, v + reach);
  // The face must be conical too, since its own cone tells on which side of the apex it lies.
  // Points within `reach` of the middle are between way - reach and way + reach from the apex.
  // With a way of 20 and a reach of 30, the range is 0 to 50: it stops at the apex instead of
  // continuing on the opposite half of the cone.
  case GeomAbs_Cone: {
    const BRepAdaptor_Surface before(face);
    // The radius at v is RefRadius + v * sin(SemiAngle), so it is 0 here: for a radius of 5 and 30
    // degrees, at v = -10.
    const auto apexParameter = [](const gp_Cone& cone) { return -cone.RefRadius() / std::sin(cone.SemiAngle()); };
    // The range begins at the apex, which is far away if the cone is slender.
    const double way = kind.Cone().Apex().Distance(middle),
                 side =
                   (before.FirstVParameter() + before.LastVParameter()) / 2 > apexParameter(before.Cone()) ? 1 : -1,
                 start = apexParameter(kind.Cone()) + side * std::max(way - reach, 0.0),
                 end = apexParameter(kind.Cone()) + side * (way + reach);
    // If the face lies on the negative side of the apex, `start` is greater than `end`.
    return BRepBuilderAPI_MakeFace(kind.Cone(), 0, 2 * M_PI, std::min(start, end), std::max(start, end));
  }
  case GeomAbs_Sphere: return BRepBuilderAPI_MakeFace(kind.Sphere());
  case GeomAbs_Torus: return BRepBuilderAPI_MakeFace(kind.Torus());
  default: return BRepBuilderAPI_MakeFace(surface, Precision::Confusion());
  }
}

std::vector<OffsetSheet> offsetSheetsOf(const TopoDS_Shape& solid, double distance, const Shapes& still, Extent extent)
{
  const double reach = sizeOf(solid) + 4 * std::abs(distance);
  std::vector<OffsetSheet> grounds;
  for (const TopoDS_Shape& shape : entitiesOf(solid, TopAbs_FACE))
  {
    const TopoDS_Face& face = TopoDS::Face(shape);
    const double way = contains(still, face) ? 0 : distance;
    const TopoDS_Face closed = withoutHole(face, way);
    if (closed.IsNull() && !survivesOffset(face, way))
      continue;   // the face vanishes at this distance
    const Handle(Geom_Surface) surface =
      closed.IsNull() ? rightHanded(offsetSurface(face, way)) : BRep_Tool::Surface(closed);
    // One unsupported surface empties the whole result, unlike a vanishing face, which is merely
    // left out. The comparison relies on the engine's enumeration, which lists plane, cylinder,
    // cone, sphere and torus first.
    if (surface.IsNull() || (closed.IsNull() && GeomAdaptor_Surface(surface).GetType() > GeomAbs_Torus))
      return {};
    const TopoDS_Face sheet = closed.IsNull() ? sheetAround(surface, face, solid, reach) : closed;
    // Two coplanar faces that move equally share one sheet. If one of them is in `still`, their
    // sheets are a distance apart and stay separate.
    const auto known = std::find_if(grounds.begin(), grounds.end(),
                                    [&](const OffsetSheet& ground) { return lieOnOneSurface(sheet, ground.sheet); });
    if (known != grounds.end())
      known->sources.push_back(face);
    else
      grounds.push_back({sheet, {face}});
  }
  // Trimming waits until all sheets are collected, because the needed part depends on all sources
  // of a sheet.
  const EdgeMoves borders(solid, distance, still);
  for (OffsetSheet& ground : grounds)
  {
    // The whole surface of an opening is used, because walls that grow beside it may reach any part of it.
    const bool isOpening = kindOf(solid) == BodyKind::solid && contains(still, ground.sources[0]);
    if (extent == Extent::overFaces && !isOpening)
      ground.sheet = neededPart(ground.sources, ground.sheet, borders);
  }
  return grounds;
}

Outcome joinSheetPieces(Outcome body, const TopoDS_Face& sheet)
{
  using Join = Outcome (*)(const TopoDS_Shape&, const Shapes&);
  // Lambdas without captures convert to the common function pointer type.
  const auto ownPieces = [](const TopoDS_Shape& shape, const Shapes& pieces) { return joinPieces(shape, pieces); };
  const auto overSeams = [](const TopoDS_Shape& shape, const Shapes& pieces) { return joinOverSeams(shape, pieces); };
  const std::vector<Join> ways =
    planeOf(sheet) ? std::vector<Join>{joinNewFaces} : std::vector<Join>{ownPieces, overSeams};
  for (const Join& join : ways)
    if (const Shapes pieces = heirsOf(body.history, sheet); touchEachOther(body.shape, pieces))
      if (Outcome whole = guarded("joined", [&] { return join(body.shape, pieces); }); whole.status == Velt::Ok)
        body = then(std::move(body), std::move(whole));
  return body;
}

}   // namespace kel
