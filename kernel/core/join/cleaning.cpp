#include "cleaning.h"

#include "curvedFaceJoin.h"
#include "edgeJoin.h"
#include "faceLoops.h"

#include "../alarm.h"
#include "../budget.h"
#include "../guarded.h"
#include "../shape/edgeSides.h"
#include "../shape/knownBoxes.h"
#include "../shape/pcurves.h"
#include "../shape/pieces.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/sphereFaces.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepLib.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Shell.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// The largest angle between the axes of faces that count as lying on one surface. Their directions differ in the last digits if
// they were made one after the other, or rotated with their body.
constexpr double kSameDirection = kRounding;

// True if the engine can be trusted to join the face with others. It never returns from joining the strips of a cylinder between
// the turns of a thread.
bool isSimple(const TopoDS_Shape& face)
{
  const GeomAbs_SurfaceType surface = BRepAdaptor_Surface(TopoDS::Face(face), false).GetType();
  if (surface == GeomAbs_Plane)
    return true;
  if (surface != GeomAbs_Cylinder && surface != GeomAbs_Cone)
    return false;
  int edges = 0, wires = 0;
  for (TopExp_Explorer walk(face, TopAbs_EDGE); walk.More(); walk.Next())
  {
    ++edges;   // a seam counts twice
    if (!BRep_Tool::Degenerated(TopoDS::Edge(walk.Current())) &&
        BRepAdaptor_Curve(TopoDS::Edge(walk.Current())).GetType() > GeomAbs_Circle)
      return false;
  }
  for (TopExp_Explorer walk(face, TopAbs_WIRE); walk.More(); walk.Next())
    ++wires;
  return edges <= 4 && wires == 1;
}

void keepWithEnds(const TopoDS_Shape& edge, TopTools_MapOfShape& keep)
{
  keep.Add(edge);
  for (TopExp_Explorer vertex(edge, TopAbs_VERTEX); vertex.More(); vertex.Next())
    keep.Add(vertex.Current());
}

// Hands the engine a copy of the body, because its tool changes the curves of the edges it is given, even on faces that it then
// leaves alone. Afterwards, parts that have not changed are replaced by their originals: so they stay connected to their
// neighbours, and do not count as changed.
class WorkingCopy
{
public:
  explicit WorkingCopy(const TopoDS_Shape& body) : m_body(body), m_copy(body, false) {}

  TopoDS_Shape shape() const { return m_copy.Shape(); }
  TopoDS_Shape of(const TopoDS_Shape& original) const { return m_copy.ModifiedShape(original); }

  Outcome putBack(const TopoDS_Shape& changed, const Handle(BRepTools_History) & history) const
  {
    TopTools_IndexedMapOfShape left;
    TopExp::MapShapes(changed, left);
    const TopTools_MapOfShape staying = stayingCopies(changed);
    const Handle(BRepTools_ReShape) originals = new BRepTools_ReShape;
    std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> gone;
    for (TopAbs_ShapeEnum kind : {TopAbs_VERTEX, TopAbs_EDGE, TopAbs_FACE})
      for (const TopoDS_Shape& part : entitiesOf(m_body, kind))
      {
        const TopoDS_Shape original = part.Oriented(TopAbs_FORWARD), copy = of(original).Oriented(TopAbs_FORWARD);
        if (left.Contains(copy) && !staying.Contains(copy))
          originals->Replace(copy, original);
        else
          gone.emplace_back(original, copy);
      }
    Outcome result = sameEntities(originals->Apply(changed), new BRepTools_History);
    for (const auto& [original, copy] : gone)
    {
      const TopTools_ListOfShape& heirs = staying.Contains(copy) ? listOf({copy}) : history->Modified(copy);
      if (heirs.IsEmpty())
        result.history->Remove(original);
      for (const TopoDS_Shape& heir : heirs)
        result.history->AddModified(original, originals->Value(heir));
    }
    return result;
  }

private:
  // Returns the copies that cannot be replaced by their originals. An edge cannot if its original has no fitting pcurve on a new
  // face: none at all, one where a seam needs two, or one in another period. The unchanged faces beside such an edge cannot either.
  TopTools_MapOfShape stayingCopies(const TopoDS_Shape& changed) const
  {
    TopTools_DataMapOfShapeShape originals;
    for (TopAbs_ShapeEnum kind : {TopAbs_EDGE, TopAbs_FACE})
      for (const TopoDS_Shape& part : entitiesOf(m_body, kind))
        originals.Bind(of(part), part);
    TopTools_IndexedDataMapOfShapeListOfShape facesAt;
    TopExp::MapShapesAndAncestors(changed, TopAbs_EDGE, TopAbs_FACE, facesAt);
    TopTools_MapOfShape staying;
    for (int i = 1; i <= facesAt.Extent(); ++i)
    {
      const TopoDS_Edge& copy = TopoDS::Edge(facesAt.FindKey(i));
      const TopoDS_Shape* original = originals.Seek(copy);
      const auto isStranger = [&](const TopoDS_Shape& shape) {
        const TopoDS_Face& face = TopoDS::Face(shape);
        if (originals.IsBound(face))
          return false;
        const Handle(Geom2d_Curve) here = pcurveOf(copy.Oriented(TopAbs_FORWARD), face),
                                   before = pcurveOf(original->Oriented(TopAbs_FORWARD), face);
        double first = 0, last = 0;
        BRep_Tool::Range(copy, first, last);
        return before.IsNull() || here.IsNull() ||
               BRep_Tool::IsClosed(copy, face) != BRep_Tool::IsClosed(TopoDS::Edge(*original), face) ||
               here->Value(first).Distance(before->Value(first)) > kSamePlace;
      };
      if (!original || std::none_of(facesAt(i).begin(), facesAt(i).end(), isStranger))
        continue;
      staying.Add(copy);
      for (const TopoDS_Shape& face : facesAt(i))
        if (originals.IsBound(face))
          staying.Add(face);
    }
    return staying;
  }

  TopoDS_Shape m_body;
  mutable BRepBuilderAPI_Copy m_copy;   // mutable because Shape() is not const
};

// Returns the faces with an edge or vertex that may vanish, and all faces that share a vertex with these, because joined edges get
// new ends. Returns the whole body if it has edges without faces.
TopoDS_Shape partToClean(const TopoDS_Shape& body, const TopTools_MapOfShape& keep)
{
  if (!entitiesOf(body, TopAbs_EDGE, TopAbs_FACE).empty())
    return body;
  const auto hasAny = [](const TopoDS_Shape& face, TopAbs_ShapeEnum kind, const auto& isSought) {
    for (TopExp_Explorer part(face, kind); part.More(); part.Next())
      if (isSought(part.Current()))
        return true;
    return false;
  };
  const auto isLoose = [&](const TopoDS_Shape& part) { return !keep.Contains(part); };
  const std::vector<TopoDS_Shape> all = entitiesOf(body, TopAbs_FACE);
  TopTools_MapOfShape corners;
  for (const TopoDS_Shape& face : all)
  {
    // A flat face only changes at its edges that are joined. The plate around hundreds of pockets is one.
    const bool isFlat = BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() == GeomAbs_Plane,
               isWhole = hasAny(face, TopAbs_EDGE, isLoose) || (!isFlat && hasAny(face, TopAbs_VERTEX, isLoose));
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
      if (isWhole || hasAny(edge.Current(), TopAbs_VERTEX, isLoose))
        for (TopExp_Explorer corner(edge.Current(), TopAbs_VERTEX); corner.More(); corner.Next())
          corners.Add(corner.Current());
  }
  const BRep_Builder builder;
  TopoDS_Shell around;
  builder.MakeShell(around);
  for (const TopoDS_Shape& face : all)
    if (hasAny(face, TopAbs_VERTEX, [&](const TopoDS_Shape& corner) { return corners.Contains(corner); }))
      builder.Add(around, face);
  return around;
}

// Returns the body with the faces of `before` replaced by what became of them in `now`.
TopoDS_Shape withPart(const TopoDS_Shape& body, const TopoDS_Shape& before, const Outcome& now)
{
  const TopTools_MapOfShape old = mapOf(entitiesOf(before, TopAbs_FACE));
  const std::vector<TopoDS_Shape> faces = entitiesOf(now.shape, TopAbs_FACE);
  TopTools_MapOfShape left = mapOf(faces);   // each successor is added once, even if it replaces several faces
  return withReplacedFaces(body, [&](const TopoDS_Shape& face) -> std::vector<TopoDS_Shape> {
    if (!old.Contains(face))
      return {face};
    std::vector<TopoDS_Shape> successors;
    const auto take = [&](const TopoDS_Shape& successor) {
      if (left.Remove(successor))
        successors.push_back(
          *std::find_if(faces.begin(), faces.end(), [&](const TopoDS_Shape& one) { return one.IsSame(successor); }));
    };
    take(face);
    for (const TopoDS_Shape& heir : now.history->Modified(face))
      take(heir);
    return successors;
  });
}

// Corrects the pcurves of new edges. The engine may give a circular edge a pcurve whose parameters are a full turn off, and marks
// this. Past the pole of a sphere, a pcurve may miss the edge, which the engine does not mark.
void alignNewEdges(const TopoDS_Shape& result, const TopoDS_Shape& before)
{
  const TopTools_MapOfShape old = mapOf(entitiesOf(before, TopAbs_EDGE));
  for (const TopoDS_Shape& face : entitiesOf(result, TopAbs_FACE))
    for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
    {
      const TopoDS_Edge& edge = TopoDS::Edge(shape);
      if (old.Contains(edge) || BRep_Tool::Degenerated(edge))
        continue;
      if (!BRep_Tool::SameRange(edge))
      {
        BRepLib::SameRange(edge, Precision::PConfusion());
        const Alarm alarm;
        BRepLib::SameParameter(edge, BRep_Tool::Tolerance(edge));
      }
      if (!BRep_Tool::IsClosed(edge, TopoDS::Face(face)))
        improvePcurve(edge, TopoDS::Face(face));
    }
}

// A function that joins the faces and edges of a shape, except for the edges and vertices in `keep`.
using Join = Outcome (&)(const TopoDS_Shape& shape, const TopTools_MapOfShape& keep);

Outcome joinByEngine(const TopoDS_Shape& shape, const TopTools_MapOfShape& keep)
{
  ShapeUpgrade_UnifySameDomain engine(shape, true, true, false);
  engine.SetAngularTolerance(kSameDirection);
  for (TopTools_MapOfShape::Iterator entity(keep); entity.More(); entity.Next())
    engine.KeepShape(entity.Value());
  // The engine may never return: it loses vertices of some closed faces, or follows their borders without end.
  const Alarm alarm(entitiesOf(shape, TopAbs_FACE).size());
  engine.Build();
  return Outcome(engine.Shape(), engine.History());
}

// Joins faces within `part` only; the rest of the body stays as it is.
Outcome unifyPart(const TopoDS_Shape& body, const TopoDS_Shape& part, const TopTools_MapOfShape& keep, Join join)
{
  const WorkingCopy copy(part);
  TopTools_MapOfShape staying;
  for (TopAbs_ShapeEnum kind : {TopAbs_VERTEX, TopAbs_EDGE})
    for (const TopoDS_Shape& entity : entitiesOf(part, kind))
      if (keep.Contains(entity))
        staying.Add(copy.of(entity));
  const Outcome joined = guarded("joining", [&] { return join(copy.shape(), staying); });
  if (joined.status != Velt::Ok)
    return failure("the faces cannot be joined");
  if (joined.shape.IsNull() || joined.shape.IsSame(copy.shape()))
    return sameEntities(body);

  Outcome result = copy.putBack(joined.shape, joined.history);
  alignNewEdges(result.shape, part);
  // The engine can leave loops open here: it may rebuild the degenerate edge at an apex or pole with the wrong orientation, and it
  // merges holes that touch.
  if (!hasClosedBorders(result.shape, mapOf(entitiesOf(part, TopAbs_FACE))))
    return failure("the border of a face would not close");
  if (!part.IsSame(body))
    result.shape = withPart(body, part, result);
  const auto isSameSheet = [&] {
    std::vector<TopoDS_Shape> gone = entitiesOf(part, TopAbs_EDGE);
    const TopTools_MapOfShape left = mapOf(entitiesOf(result.shape, TopAbs_EDGE));
    gone.erase(std::remove_if(gone.begin(), gone.end(), [&](const auto& edge) { return left.Contains(edge); }),
               gone.end());
    return std::abs(areaChange(body, result.shape)) < kSameVolume * std::pow(sizeOf(body), 2) + areaErrorAlong(gone);
  };
  const bool same = hasEntities(body, TopAbs_SOLID)
                      ? std::abs(volumeChange(body, result.shape)) < kSameVolume * boxVolumeOf(body)
                      : isSameSheet();
  return same ? acceptIfSound(std::move(result), {body}) : failure("the faces cannot be joined");
}

Outcome unify(const TopoDS_Shape& body, const TopTools_MapOfShape& keep, Join join)
{
  const KnownBoxes known{body};
  const TopoDS_Shape part = partToClean(body, keep);
  if (hasEntities(part, TopAbs_EDGE))
  {
    Outcome result = unifyPart(body, part, keep, join);
    // If a change reaches beyond the neighbours, work on the whole body.
    if (result.status != Velt::Ok && !part.IsSame(body))
      result = unifyPart(body, body, keep, join);
    if (result.status == Velt::Ok)
      return result;
  }
  return sameEntities(body);
}

}   // namespace

// Joins curved faces that continue each other on the same surface.
static Outcome withoutEdgesInCurvedFaces(const TopoDS_Shape& body, const TopTools_MapOfShape& keep)
{
  TopTools_MapOfShape loose;
  const FacesAtEdges facesAt = facesAtEdges(body);
  for (int i = 1; i <= facesAt.Extent(); ++i)
    if (const TopoDS_Edge& edge = TopoDS::Edge(facesAt.FindKey(i));
        facesAt(i).Extent() == 2 && !keep.Contains(edge) &&
        lieOnOneCurvedSurface(edge, TopoDS::Face(facesAt(i).First()), TopoDS::Face(facesAt(i).Last())))
      keepWithEnds(edge, loose);
  if (loose.IsEmpty())
    return sameEntities(body);
  TopTools_MapOfShape staying = keep;
  for (const TopAbs_ShapeEnum kind : {TopAbs_EDGE, TopAbs_VERTEX})
    for (const TopoDS_Shape& part : entitiesOf(body, kind))
      if (!loose.Contains(part))
        staying.Add(part);
  return unify(body, staying, joinCurvedFaces);
}

Outcome clean(const TopoDS_Shape& body, const TopTools_MapOfShape& keep)
{
  Outcome walls = withoutEdgesInCurvedFaces(body, keep);
  const FacesAtEdges facesAt = facesAtEdges(walls.shape);
  TopTools_MapOfShape all = keep;
  for (TopTools_MapOfShape::Iterator part(keep); part.More() && !walls.history.IsNull(); part.Next())
    for (const TopoDS_Shape& now : walls.history->Modified(part.Value()))
      all.Add(now);
  for (int i = 1; i <= facesAt.Extent(); ++i)
  {
    const TopoDS_Shape& edge = facesAt.FindKey(i);
    for (const TopoDS_Shape& face : facesAt(i))
      if (!isSimple(face))
      {
        keepWithEnds(edge, all);
        break;
      }
  }
  Outcome rest = unify(walls.shape, all, joinByEngine);
  Outcome joined = then(std::move(walls), std::move(rest));
  if (joined.history.IsNull())
    return joined;

  // Where an edge between two faces has vanished, the edges at its ends may continue each other. Join these too.
  TopTools_MapOfShape corners = mapOf(entitiesOf(joined.shape, TopAbs_VERTEX));
  for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
    if (joined.history->IsRemoved(edge))
      for (const TopoDS_Shape& end : entitiesOf(edge, TopAbs_VERTEX))
        if (!keep.Contains(end))
          corners.Remove(end);
  Outcome straight = guarded("joining", [&] { return joinEdges(joined.shape, corners); });
  return straight.status == Velt::Ok ? then(std::move(joined), std::move(straight)) : joined;
}

bool lieOnOneSurface(const TopoDS_Face& a, const TopoDS_Face& b)
{
  const BRepAdaptor_Surface one(a, false), other(b, false);
  if (one.GetType() != other.GetType())
    return false;
  const auto areNear = [](double size, double same) { return std::abs(size - same) < Precision::Confusion(); };
  const auto areCoaxial = [](const gp_Ax1& axis, const gp_Ax1& same) {
    return axis.IsCoaxial(same, kSameDirection, Precision::Confusion()) ||
           axis.IsCoaxial(same.Reversed(), kSameDirection, Precision::Confusion());
  };
  switch (one.GetType())
  {
  case GeomAbs_Plane:
    return one.Plane().Axis().IsParallel(other.Plane().Axis(), kSameDirection) &&
           one.Plane().Distance(other.Plane().Location()) < Precision::Confusion();
  case GeomAbs_Cylinder:
    return areNear(one.Cylinder().Radius(), other.Cylinder().Radius()) &&
           areCoaxial(one.Cylinder().Axis(), other.Cylinder().Axis());
  case GeomAbs_Cone: {
    const gp_Cone cone = one.Cone(), same = other.Cone();
    return std::abs(std::abs(cone.SemiAngle()) - std::abs(same.SemiAngle())) < kSameDirection &&
           cone.Apex().Distance(same.Apex()) < Precision::Confusion() && areCoaxial(cone.Axis(), same.Axis());
  }
  case GeomAbs_Sphere: return lieOnOneSphere(a, b);
  case GeomAbs_Torus:
    return areNear(one.Torus().MajorRadius(), other.Torus().MajorRadius()) &&
           areNear(one.Torus().MinorRadius(), other.Torus().MinorRadius()) &&
           one.Torus().Location().Distance(other.Torus().Location()) < Precision::Confusion() &&
           areCoaxial(one.Torus().Axis(), other.Torus().Axis());
  default: return false;
  }
}

}   // namespace kel
