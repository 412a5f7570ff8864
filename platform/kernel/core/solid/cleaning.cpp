/*
 * Joins neighbouring faces on one surface, and edges that run on in each other, with the library's
 * unifying tool. clean, joinAcross and joinEdges differ in which edges and vertices they forbid to
 * vanish; unify does the work for all three. It runs the tool on a WorkingCopy, has untouched
 * originals put back, and keeps the result only when volume or area has stayed the same and no
 * flaw is found; otherwise the body comes back as it was. A kept edge holds the faces beside it
 * apart, a kept vertex the edges that meet there.
 */
#include "cleaning.h"

#include "shapes.h"
#include "soundness.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// True when the engine can be trusted to join the face with another one across `edge`.
bool isSimpleAt(const TopoDS_Shape& face, const TopoDS_Shape& edge)
{
  const GeomAbs_SurfaceType surface = BRepAdaptor_Surface(TopoDS::Face(face), false).GetType();
  if (surface == GeomAbs_Plane)
    return true;
  if ((surface != GeomAbs_Cylinder && surface != GeomAbs_Cone) ||
      BRepAdaptor_Curve(TopoDS::Edge(edge)).GetType() > GeomAbs_Circle)
    return false;
  int edges = 0, wires = 0;
  for (TopExp_Explorer walk(face, TopAbs_EDGE); walk.More(); walk.Next())
    edges++;   // a seam counts twice
  for (TopExp_Explorer walk(face, TopAbs_WIRE); walk.More(); walk.Next())
    wires++;
  // A whole cylinder has two circles and a seam counted twice, which makes 4 edges in one wire; a
  // hole brings a second wire and is refused.
  return edges <= 4 && wires == 1;
}

void keepWithEnds(const TopoDS_Shape& edge, TopTools_MapOfShape& keep)
{
  // The ends are kept too, or the edge could still be joined with the next one at a vertex.
  keep.Add(edge);
  for (TopExp_Explorer vertex(edge, TopAbs_VERTEX); vertex.More(); vertex.Next())
    keep.Add(vertex.Current());
}

// The engine's tool moves curves inside the edges it is given, also of faces it then leaves alone. So it works on a copy,
// and whatever comes back as it was is put back as the original: neighbours stay connected, and nothing counts as changed
// that is not.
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
        // A copy still present in the changed shape was left alone and gives way to its original.
        // One that is missing was joined or removed, and one that has to stay differs from its
        // original, so both go into the history.
        if (left.Contains(copy) && !staying.Contains(copy))
          originals->Replace(copy, original);
        else
          gone.emplace_back(original, copy);
      }
    Outcome result;
    result.shape = originals->Apply(changed);
    result.sameEntities = true;
    result.history = new BRepTools_History;
    for (const auto& [original, copy] : gone)
    {
      // The tool's history has no change to tell of a copy it left alone, so a staying one is
      // named as its own heir; otherwise it would be recorded as removed.
      const TopTools_ListOfShape& heirs = staying.Contains(copy) ? listOf({copy}) : history->Modified(copy);
      if (heirs.IsEmpty())
        result.history->Remove(original);
      // Heirs go through the same substitution as the shape, and after it, so that the history
      // names what result.shape holds.
      for (const TopoDS_Shape& heir : heirs)
        result.history->AddModified(original, originals->Value(heir));
    }
    return result;
  }

private:
  // The borders of a joined face know their places on it as copies only. There they stay, and so do the faces beside them.
  TopTools_MapOfShape stayingCopies(const TopoDS_Shape& changed) const
  {
    TopTools_DataMapOfShapeShape originals;
    for (TopAbs_ShapeEnum kind : {TopAbs_EDGE, TopAbs_FACE})
      for (const TopoDS_Shape& part : entitiesOf(m_body, kind))
        originals.Bind(of(part), part);
    TopTools_IndexedDataMapOfShapeListOfShape facesAt;
    TopExp::MapShapesAndAncestors(changed, TopAbs_EDGE, TopAbs_FACE, facesAt);
    TopTools_MapOfShape staying;
    for (int i = 1; i <= facesAt.Extent(); i++)
    {
      // Null for an edge that the tool made. This is tested first below, because isStranger reads
      // through the pointer.
      const TopoDS_Shape* original = originals.Seek(facesAt.FindKey(i));
      const auto isStranger = [&](const TopoDS_Shape& face) {
        double first, last;
        return !originals.IsBound(face) &&
               BRep_Tool::CurveOnSurface(TopoDS::Edge(*original), TopoDS::Face(face), first, last).IsNull();
      };
      if (!original || std::none_of(facesAt(i).begin(), facesAt(i).end(), isStranger))
        continue;
      staying.Add(facesAt.FindKey(i));
      // The original of such a face would bring the original edge with it, while the joined face
      // has the copy, and the two would no longer share an edge.
      for (const TopoDS_Shape& face : facesAt(i))
        if (originals.IsBound(face))
          staying.Add(face);
    }
    return staying;
  }

  TopoDS_Shape m_body;
  mutable BRepBuilderAPI_Copy m_copy;   // asking it is not const
};

Outcome unify(const TopoDS_Shape& body, bool faces, const TopTools_MapOfShape& keep)
{
  Outcome unchanged;
  unchanged.shape = body;
  unchanged.sameEntities = true;

  const WorkingCopy copy(body);
  ShapeUpgrade_UnifySameDomain engine(copy.shape(), true, faces, false);
  // `keep` names entities of the body, while the tool knows only their copies; entries foreign to
  // the body are passed over.
  for (TopAbs_ShapeEnum kind : {TopAbs_VERTEX, TopAbs_EDGE})
    for (const TopoDS_Shape& part : entitiesOf(body, kind))
      if (keep.Contains(part))
        engine.KeepShape(copy.of(part));
  engine.Build();
  if (engine.Shape().IsNull() || engine.Shape().IsSame(copy.shape()))
    return unchanged;

  Outcome result = copy.putBack(engine.Shape(), engine.History());
  constexpr double kNothing = 1e-7;   // planes and simple curves leave no room for errors
  const double size = sizeOf(body);
  // For a solid in a box of 100 by 100 by 100 the volume may change by less than 0.1; for a sheet
  // of size 100 the area by less than 0.001.
  const bool same = hasEntities(body, TopAbs_SOLID)
                      ? std::abs(volumeChange(body, result.shape)) < kNothing * boxVolumeOf(body)
                      : std::abs(areaChange(body, result.shape)) < kNothing * size * size;
  return same && flawOf(result.shape, {body}).empty() ? result : unchanged;
}

}   // namespace

Outcome clean(const TopoDS_Shape& body, const TopTools_MapOfShape& keep)
{
  TopTools_IndexedDataMapOfShapeListOfShape facesAt;
  TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, facesAt);
  TopTools_MapOfShape all = keep;
  for (int i = 1; i <= facesAt.Extent(); i++)
  {
    const TopoDS_Shape& edge = facesAt.FindKey(i);
    for (const TopoDS_Shape& face : facesAt(i))
      if (!isSimpleAt(face, edge))
      {
        keepWithEnds(edge, all);
        break;
      }
  }
  return unify(body, true, all);
}

bool lieOnOneSurface(const TopoDS_Face& a, const TopoDS_Face& b)
{
  const BRepAdaptor_Surface one(a, false), other(b, false);
  if (one.GetType() != other.GetType())
    return false;
  // IsParallel also accepts opposite directions, so planes with opposed normals still count as
  // one; the distance then tells one plane from two parallel ones.
  if (one.GetType() == GeomAbs_Plane)
    return one.Plane().Axis().IsParallel(other.Plane().Axis(), Precision::Angular()) &&
           one.Plane().Distance(other.Plane().Location()) < Precision::Confusion();
  if (one.GetType() != GeomAbs_Cylinder ||
      std::abs(one.Cylinder().Radius() - other.Cylinder().Radius()) > Precision::Confusion())
    return false;
  const gp_Ax1 axis = one.Cylinder().Axis(), same = other.Cylinder().Axis();
  return axis.IsCoaxial(same, Precision::Angular(), Precision::Confusion()) ||
         axis.IsCoaxial(same.Reversed(), Precision::Angular(), Precision::Confusion());
}

Outcome joinAcross(const TopoDS_Shape& body, const TopTools_MapOfShape& edges)
{
  // Vertices at the ends of the given edges are left free as well: once such an edge is gone, the
  // borders that met there may run on in each other. The other edges and vertices are held.
  TopTools_MapOfShape keep, ends;
  for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
    if (!edges.Contains(edge))
      keep.Add(edge);
    else
      for (const TopoDS_Shape& vertex : entitiesOf(edge, TopAbs_VERTEX))
        ends.Add(vertex);
  for (const TopoDS_Shape& vertex : entitiesOf(body, TopAbs_VERTEX))
    if (!ends.Contains(vertex))
      keep.Add(vertex);
  return unify(body, true, keep);
}

Outcome joinEdges(const TopoDS_Shape& body, const TopTools_MapOfShape& keep)
{
  // With faces left out, only edges are joined, at vertices that `keep` does not hold.
  return unify(body, false, keep);
}

}   // namespace kel
