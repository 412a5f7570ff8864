#include "relocation.h"

#include "shape/shapes.h"
#include "tolerances.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRep_Builder.hxx>
#include <BRep_CurveOn2Surfaces.hxx>
#include <BRep_CurveOnClosedSurface.hxx>
#include <BRep_CurveOnSurface.hxx>
#include <BRep_ListIteratorOfListOfCurveRepresentation.hxx>
#include <BRep_TEdge.hxx>
#include <BRep_TFace.hxx>
#include <BRep_TVertex.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_Parabola.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <GeomLib.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <Standard_Failure.hxx>
#include <TopLoc_Datum3D.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <gp_GTrsf2d.hxx>
#include <gp_Trsf.hxx>

#include <algorithm>
#include <cmath>
#include <limits>
#include <type_traits>

namespace kel {

namespace {

// Returns the factor by which sizes change. Exactly 1 for rotations, whose scale factor may be off by rounding.
double growthBy(const gp_Trsf& transform)
{
  const double size = std::abs(transform.ScaleFactor());
  return std::abs(size - 1) < TopLoc_Location::ScalePrec() ? 1 : size;
}

// Returns the tolerance at another size. It does not fall below the engine's own, which exact shapes have at any size.
double toleranceAt(double size, double given)
{
  return std::max(size * given, std::min(given, Precision::Confusion()));
}

// Returns the curve without trimming, because an edge has a range of its own.
template<class Trimmed, class Curve>
opencascade::handle<Curve> withoutEnds(opencascade::handle<Curve> curve)
{
  while (const auto piece = opencascade::handle<Trimmed>::DownCast(curve))
    curve = piece->BasisCurve();
  return curve;
}

// Returns a pcurve on the resized surface: where the surface's parameters are lengths, the curve grows with them. The parameters of
// the edge change by the factor `stretch`, and the pcurve gets a parametrisation that still agrees with them.
Handle(Geom2d_Curve) grown(const Handle(BRep_CurveOnSurface) & on, const Handle(Geom2d_Curve) & curve,
                           const gp_Trsf& transform, double stretch)
{
  const gp_GTrsf2d growth = on->Surface()->ParametricTransformation(transform);
  const Handle(Geom2d_Curve) result = GeomLib::GTransform(curve, growth);
  double own = 1;
  if (const Handle(Geom2d_Line) line = Handle(Geom2d_Line)::DownCast(curve); !line.IsNull())
    own = (growth.Transformed(line->Direction().XY()) - growth.Transformed({})).Modulus();
  else if (curve->IsKind(STANDARD_TYPE(Geom2d_Parabola)))   // its parameter is a length, too
    own = growthBy(transform);
  if (std::abs(own - stretch) <= Precision::PConfusion() * stretch)
    return result;
  Handle(Geom2d_Curve) even;
  GeomLib::SameRange(Precision::PConfusion(), result, own * on->First(), own * on->Last(), stretch * on->First(),
                     stretch * on->Last(), even);
  return even;
}

// True if the parameters along an edge are lengths, not angles or those of a spline.
bool runsInLengths(const BRep_TEdge& edge)
{
  gp_Trsf twice;
  twice.SetScaleFactor(2);
  for (BRep_ListIteratorOfListOfCurveRepresentation item(edge.Curves()); item.More(); item.Next())
    if (const Handle(BRep_CurveRepresentation)& curve = item.Value(); curve->IsCurve3D() && !curve->Curve3D().IsNull())
      return curve->Curve3D()->ParametricTransformation(twice) != 1;
  return false;
}

}   // namespace

void Relocation::addImage(const TopoDS_Shape& there, const TopoDS_Shape& given)
{
  m_known.Add(there, given);
  // The given shape itself may come back only if its image is no copy: the operation may have written into a copy, and made its
  // neighbours fit.
  if (there.Moved(m_transform, false).IsSame(given))
    addUntouched(there, given);
  if (there.ShapeType() != TopAbs_FACE)
    return;
  // New faces on the surface of an image get the given surface, like their neighbours.
  TopLoc_Location from, to;
  const Handle(Geom_Surface)& sent = BRep_Tool::Surface(TopoDS::Face(there), from),
                              &own = BRep_Tool::Surface(TopoDS::Face(given), to);
  if (from.IsIdentity() && to.IsIdentity())
    m_surfaces[sent].emplace_back(m_transform, own);
}

void Relocation::addUntouched(const TopoDS_Shape& there, const TopoDS_Shape& given)
{
  m_relocated.Bind(there.Moved(m_transform, false), given.Oriented(TopAbs_FORWARD));
}

TopoDS_Shape Relocation::operator()(const TopoDS_Shape& there)
{
  if (there.IsNull())
    return there;
  const TopoDS_Shape here = relocated(there.Moved(m_transform, false));
  if (growthBy(m_transform.Transformation()) < 1)
    keepGapsBridged(there);
  return here;
}

Outcome Relocation::operator()(Outcome result)
{
  if (result.status != Velt::Ok || result.shape.IsNull())
    return result;
  forgetIfOnNewSurface(result.shape.Moved(m_transform, false));
  result.shape = (*this)(result.shape);
  for (Made& made : result.made)
  {
    made.what = (*this)(made.what);
    for (TopoDS_Shape& source : made.sources)
      source = m_known.Contains(source) ? m_known.FindFromKey(source) : (*this)(source);
  }
  const Handle(BRepTools_History) history = new BRepTools_History;
  for (int i = 1; i <= m_known.Extent(); ++i)
  {
    const TopoDS_Shape &there = m_known.FindKey(i), &given = m_known(i);
    if (!BRepTools_History::IsSupportedType(given))
      continue;
    const auto becomes = [&](const TopoDS_Shape& now) {
      if (!now.IsSame(given))
        history->AddModified(given, now);
    };
    if (result.history.IsNull())
    {
      becomes((*this)(there));
      continue;
    }
    // Add generated entities before heirs. A fillet that was taken away and made again from its edge is both, and has to end up as
    // an heir.
    for (const TopoDS_Shape& child : result.history->Generated(there))
      history->AddGenerated(given, (*this)(child));
    const TopTools_ListOfShape& heirs = result.history->Modified(there);
    for (const TopoDS_Shape& heir : heirs)
      becomes((*this)(heir));
    if (heirs.IsEmpty() && result.history->IsRemoved(there))
      history->Remove(given);
    else if (heirs.IsEmpty())
      becomes((*this)(there));
  }
  result.history = history;
  return result;
}

bool Relocation::isMoved(TopLoc_Location place) const
{
  for (; !place.IsIdentity(); place = place.NextLocation())
    if (place.FirstDatum() == m_transform.FirstDatum())
      return true;
  return false;
}

// Moves geometry to a location. If this relocation is a part of that location, the two steps of the relocation are applied one
// after the other (see the constructor).
template<class Geometry>
Geometry Relocation::placedAt(const TopLoc_Location& place, const Geometry& geometry) const
{
  const auto moved = [](const Geometry& what, const gp_Trsf& move) {
    if constexpr (std::is_same_v<Geometry, gp_Pnt>)
      return what.Transformed(move);
    else
      return Geometry::DownCast(what->Transformed(move));
  };
  if (m_first.Form() == gp_Identity || !isMoved(place))
    return moved(geometry, place.Transformation());
  return moved(moved(geometry, m_first * (m_transform.Inverted() * place).Transformation()), m_second);
}

// True if any geometry of the shape has to move. This may be so although the shape itself stays: an edge that stays may refer to a
// surface that moves.
bool Relocation::isMovedInside(const TopoDS_Shape& shape) const
{
  if (const Handle(BRep_TFace) face = Handle(BRep_TFace)::DownCast(shape.TShape()); !face.IsNull())
    return isMoved(shape.Location() * face->Location());
  if (const Handle(BRep_TEdge) edge = Handle(BRep_TEdge)::DownCast(shape.TShape()); !edge.IsNull())
    for (BRep_ListIteratorOfListOfCurveRepresentation item(edge->Curves()); item.More(); item.Next())
      if (isMoved(shape.Location() * item.Value()->Location()))
        return true;
  return false;
}

// Forgets that a shape should come back as the very one that was given, if the operation has put one of its edges on a new surface:
// that surface moves, so the edge and everything that contains it have to change. Returns whether this is so.
bool Relocation::forgetIfOnNewSurface(const TopoDS_Shape& shape)
{
  bool isDrawnOn = shape.ShapeType() == TopAbs_EDGE && !isMoved(shape.Location()) && isMovedInside(shape);
  for (TopoDS_Iterator part(shape); shape.ShapeType() < TopAbs_EDGE && part.More(); part.Next())
    isDrawnOn |= forgetIfOnNewSurface(part.Value());
  if (isDrawnOn)
    m_relocated.UnBind(shape);
  return isDrawnOn;
}

TopoDS_Shape Relocation::relocated(const TopoDS_Shape& shape)
{
  // A mirror reverses the normals of surfaces, so faces are reversed as well to keep their outside.
  const bool turnsRound = shape.ShapeType() == TopAbs_FACE && shape.Location().Transformation().IsNegative();
  const TopAbs_Orientation side = turnsRound ? TopAbs::Reverse(shape.Orientation()) : shape.Orientation();
  if (const TopoDS_Shape* known = m_relocated.Seek(shape))
    return known->Oriented(side);

  bool changed = isMoved(shape.Location()) || isMovedInside(shape);
  std::vector<TopoDS_Shape> parts;
  for (TopoDS_Iterator part(shape.Oriented(TopAbs_FORWARD)); part.More(); part.Next())
  {
    parts.push_back(relocated(part.Value()));
    changed = changed || !parts.back().IsSame(part.Value());
  }
  TopoDS_Shape result = shape.Oriented(TopAbs_FORWARD);
  if (changed)
  {
    result.EmptyCopy();
    const TopLoc_Location place = result.Location();
    result.Location(TopLoc_Location());
    const BRep_Builder builder;
    for (const TopoDS_Shape& part : parts)
      builder.Add(result, part);
    moveGeometry(result, place);
    result.Closed(shape.Closed());
    result.Checked(shape.Checked());
  }
  m_relocated.Bind(shape, result);
  return result.Oriented(side);
}

// Keeps the tolerances of vertices on revolved surfaces when a shape is reduced. There the engine measures gaps by their angles,
// which do not shrink with the shape.
void Relocation::keepGapsBridged(const TopoDS_Shape& shape)
{
  for (const TopoDS_Shape& face : entitiesOf(shape, TopAbs_FACE))
    if (BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() == GeomAbs_SurfaceOfRevolution)
      for (const TopoDS_Shape& corner : entitiesOf(face, TopAbs_VERTEX))
        if (!m_known.Contains(corner))
          BRep_Builder().UpdateVertex(TopoDS::Vertex(relocated(corner.Moved(m_transform, false))),
                                      std::min(BRep_Tool::Tolerance(TopoDS::Vertex(corner)), kSamePlace));
}

// Moves the geometry of an entity by `place`, a location that has been taken off the entity.
void Relocation::moveGeometry(const TopoDS_Shape& entity, const TopLoc_Location& place)
{
  const double size = growthBy(place.Transformation());
  // Far from the origin coordinates are rounded. Tolerances grow by that, so that entities which just touched still do.
  const double noise =
    8 * std::numeric_limits<double>::epsilon() * m_transform.Transformation().TranslationPart().Modulus();
  if (const Handle(BRep_TVertex) vertex = Handle(BRep_TVertex)::DownCast(entity.TShape()); !vertex.IsNull())
  {
    const gp_Pnt point = placedAt(place, vertex->Pnt());
    vertex->Pnt(m_rounding ? m_rounding->of(point.XYZ()) : point);
    vertex->Tolerance(toleranceAt(size, vertex->Tolerance()) + 2 * noise);
  }
  if (const Handle(BRep_TFace) face = Handle(BRep_TFace)::DownCast(entity.TShape()); !face.IsNull())
  {
    TopLoc_Location at = place * face->Location();
    face->Surface(moved(face->Surface(), at));
    face->Location(at);
    // The tolerance of a face never grows. It only describes the surface, which is exact, and if it is large, the engine
    // approximates lines and circles by splines.
    face->Tolerance(std::min(face->Tolerance(), toleranceAt(size, face->Tolerance())));
  }
  if (const Handle(BRep_TEdge) edge = Handle(BRep_TEdge)::DownCast(entity.TShape()); !edge.IsNull())
  {
    edge->Tolerance(toleranceAt(size, edge->Tolerance()) + noise);
    moveCurves(*edge, place);
  }
}

void Relocation::moveCurves(BRep_TEdge& edge, const TopLoc_Location& place)
{
  double stretch = 1;   // factor for the parameters along the edge
  for (BRep_ListIteratorOfListOfCurveRepresentation item(edge.Curves());
       growthBy(place.Transformation()) != 1 && item.More(); item.Next())
    if (const Handle(BRep_CurveRepresentation)& curve = item.Value(); curve->IsCurve3D() && !curve->Curve3D().IsNull())
      stretch = curve->Curve3D()->ParametricTransformation((place * curve->Location()).Transformation());
  for (BRep_ListIteratorOfListOfCurveRepresentation item(edge.ChangeCurves()); item.More(); item.Next())
    item.ChangeValue() = moved(item.Value(), place, stretch);
  if (m_rounding && runsInLengths(edge))
    for (BRep_ListIteratorOfListOfCurveRepresentation item(edge.Curves()); item.More(); item.Next())
      if (const Handle(BRep_GCurve) curve = Handle(BRep_GCurve)::DownCast(item.Value()); !curve.IsNull())
        curve->SetRange(m_rounding->of(curve->First()), m_rounding->of(curve->Last()));
}

Handle(BRep_CurveRepresentation) Relocation::moved(const Handle(BRep_CurveRepresentation) & curve,
                                                   const TopLoc_Location& place, double stretch)
{
  TopLoc_Location at = place * curve->Location();
  if (curve->IsCurve3D())
  {
    if (isMoved(at) && !curve->Curve3D().IsNull())
    {
      curve->Curve3D(placedAt(at, withoutEnds<Geom_TrimmedCurve>(curve->Curve3D())));
      if (m_rounding)
        m_rounding->apply(curve->Curve3D());
    }
    curve->Location(isMoved(at) ? TopLoc_Location() : at);
    if (const Handle(BRep_GCurve) ranged = Handle(BRep_GCurve)::DownCast(curve); stretch != 1)
      ranged->SetRange(stretch * ranged->First(), stretch * ranged->Last());
    return curve;
  }
  if (curve->IsRegularity() && !curve->IsCurveOnSurface())   // a seam is both
  {
    TopLoc_Location at2 = place * curve->Location2();
    const Handle(Geom_Surface) one = moved(curve->Surface(), at), other = moved(curve->Surface2(), at2);
    return new BRep_CurveOn2Surfaces(one, other, at, at2, curve->Continuity());
  }
  const Handle(BRep_CurveOnSurface) old = Handle(BRep_CurveOnSurface)::DownCast(curve);
  if (old.IsNull())
    throw Standard_Failure("an edge that cannot be moved");
  const gp_Trsf transform = at.Transformation();
  const auto onMoved = [&](const Handle(Geom2d_Curve) & drawn) {
    const Handle(Geom2d_Curve) whole = withoutEnds<Geom2d_TrimmedCurve>(drawn);
    const Handle(Geom2d_Curve) fitting = growthBy(transform) == 1 ? whole : grown(old, whole, transform, stretch);
    return m_rounding ? m_rounding->of(fitting, *old->Surface()) : fitting;
  };
  const Handle(Geom_Surface) surface = moved(old->Surface(), at);
  Handle(BRep_CurveOnSurface) result;
  if (old->IsCurveOnClosedSurface())
    result =
      new BRep_CurveOnClosedSurface(onMoved(old->PCurve()), onMoved(old->PCurve2()), surface, at, old->Continuity());
  else
    result = new BRep_CurveOnSurface(onMoved(old->PCurve()), surface, at);
  result->SetRange(stretch * old->First(), stretch * old->Last());
  return result;
}

// Recalculates the normals at the poles of a moved offset surface, which are still those of the old place, by setting its basis
// surface again.
static void renewNormals(const Handle(Geom_Surface) & surface)
{
  const auto patch = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface);
  const auto offset = Handle(Geom_OffsetSurface)::DownCast(patch.IsNull() ? surface : patch->BasisSurface());
  if (!offset.IsNull())
    offset->SetBasisSurface(offset->BasisSurface(), true);
}

// Returns the moved surface: always the same object for the same surface and location, because edges find their faces by it. One
// surface may serve faces at several locations, such as the bottom and the top of an extrusion.
Handle(Geom_Surface) Relocation::moved(const Handle(Geom_Surface) & surface, TopLoc_Location& place)
{
  if (!isMoved(place))
    return surface;
  const TopLoc_Location old = std::exchange(place, TopLoc_Location());
  std::vector<PlacedSurface>& known = m_surfaces[surface];
  const auto same = std::find_if(known.begin(), known.end(), [&](const auto& one) { return one.first == old; });
  if (same != known.end())
    return same->second;
  known.emplace_back(old, placedAt(old, surface));
  if (m_rounding)
    m_rounding->apply(known.back().second);
  renewNormals(known.back().second);
  return known.back().second;
}

Outcome transformed(const TopoDS_Shape& shape, const gp_Trsf& transform)
{
  Relocation there(transform);
  Outcome result = sameEntities(there(shape), new BRepTools_History);
  for (TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
    for (const TopoDS_Shape& entity : entitiesOf(shape, kind))
      result.history->AddModified(entity, there(entity));
  return result;
}

Outcome copied(const TopoDS_Shape& body, bool withGeometry)
{
  if (withGeometry)
    return transformed(body, gp_Trsf());
  BRepBuilderAPI_Copy copy(body, false);
  return sameEntities(copy.Shape(), historyOfCopies(body, copy));
}

}   // namespace kel
