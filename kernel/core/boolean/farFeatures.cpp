#include "farFeatures.h"

#include "disjointSets.h"
#include "planar.h"
#include "shape/facePatch.h"

#include "../shape/pieces.h"
#include "../shape/shapes.h"

#include <BRepAdaptor_Curve2d.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BndLib_Add2dCurve.hxx>
#include <Bnd_Box2d.hxx>
#include <Geom_BSplineCurve.hxx>
#include <NCollection_DataMap.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <cmath>
#include <deque>
#include <map>

namespace kel {

namespace {

using Successors = NCollection_DataMap<TopoDS_Shape, std::vector<TopoDS_Shape>, TopTools_ShapeMapHasher>;

TopoDS_Shape withSuccessors(const TopoDS_Shape& body, const Successors& successors)
{
  return withReplacedFaces(body, [&](const TopoDS_Shape& face) {
    const std::vector<TopoDS_Shape>* const others = successors.Seek(face);
    return others ? *others : std::vector<TopoDS_Shape>{face};
  });
}

// True if a loop of a curved face is a hole in it, judged by its pcurves. The other loops run the other way round, contain the
// seam, or lead around the whole surface.
bool isHoleInCurvedFace(const TopoDS_Shape& loop, const TopoDS_Face& face)
{
  constexpr int kSteps = 8;   // along each edge
  gp_Vec2d way;
  double area = 0;
  for (TopoDS_Iterator part(loop); part.More(); part.Next())
  {
    const TopoDS_Edge& edge = TopoDS::Edge(part.Value());
    double first = 0, last = 0;
    const Handle(Geom2d_Curve) path = BRep_Tool::CurveOnSurface(edge, face, first, last);
    if (path.IsNull() || edge.Orientation() > TopAbs_REVERSED || BRep_Tool::IsClosed(edge, face))
      return false;
    if (edge.Orientation() == TopAbs_REVERSED)
      std::swap(first, last);
    gp_Pnt2d before = path->Value(first);
    for (int i = 1; i <= kSteps; ++i)
    {
      const gp_Pnt2d here = path->Value(first + (last - first) * i / kSteps);
      way += gp_Vec2d(before, here);
      area += (before.X() + here.X()) / 2 * (here.Y() - before.Y());
      before = here;
    }
  }
  double left = 0, right = 0, low = 0, high = 0;
  BRep_Tool::Surface(face)->Bounds(left, right, low, high);
  return area < 0 && std::abs(way.X()) < (right - left) / 2 && std::abs(way.Y()) < (high - low) / 2;
}

// Returns all loops of a face but the outer one.
std::vector<TopoDS_Shape> holesOf(const TopoDS_Shape& face)
{
  const TopoDS_Face ground = TopoDS::Face(face.Oriented(TopAbs_FORWARD));
  std::vector<TopoDS_Shape> loops = entitiesOf(ground, TopAbs_WIRE);
  if (!planeOf(ground))
  {
    loops.erase(
      std::remove_if(loops.begin(), loops.end(), [&](const auto& loop) { return !isHoleInCurvedFace(loop, ground); }),
      loops.end());
    return loops;
  }
  std::vector<double> sizes;
  for (const TopoDS_Shape& loop : loops)
    sizes.push_back(sizeOf(loop));
  if (!loops.empty())
    loops.erase(loops.begin() + (std::max_element(sizes.begin(), sizes.end()) - sizes.begin()));
  return loops;
}

// Returns the box of a loop, possibly too large. Curved faces are often bounded by splines with many spans: their control points
// give a box at once, while an exact one takes much longer.
Bnd_Box roughBoxOf(const TopoDS_Shape& loop)
{
  Bnd_Box box;
  for (TopoDS_Iterator part(loop); part.More(); part.Next())
  {
    TopLoc_Location place;
    double first = 0, last = 0;
    const TopoDS_Edge& edge = TopoDS::Edge(part.Value());
    const auto spline = Handle(Geom_BSplineCurve)::DownCast(BRep_Tool::Curve(edge, place, first, last));
    if (spline.IsNull())
      return boxOf(loop);
    Bnd_Box own;
    for (const gp_Pnt& pole : spline->Poles())
      own.Add(pole.Transformed(place.Transformation()));
    own.Enlarge(BRep_Tool::Tolerance(edge));
    box.Add(own);
  }
  for (const TopoDS_Shape& corner : entitiesOf(loop, TopAbs_VERTEX))
    box.Enlarge(BRep_Tool::Tolerance(TopoDS::Vertex(corner)));
  return box;
}

// Returns the box of a hole and of the surface that closes it, because a curved surface may bulge beyond the border.
Bnd_Box closedBoxOf(const TopoDS_Shape& hole, const TopoDS_Face& face)
{
  Bnd_Box box = roughBoxOf(hole);
  if (planeOf(face))
    return box;
  Bnd_Box2d range;
  for (TopoDS_Iterator part(hole); part.More(); part.Next())
    BndLib_Add2dCurve::Add(BRepAdaptor_Curve2d(TopoDS::Edge(part.Value()), face), 0, range);
  double left = 0, right = 0, low = 0, high = 0;
  range.Get(left, low, right, high);
  const BRepAdaptor_Surface surface(face, false);
  constexpr int kSteps = 8;
  for (int i = 1; i < kSteps; ++i)
    for (int j = 1; j < kSteps; ++j)
      box.Add(surface.Value(left + (right - left) * i / kSteps, low + (high - low) * j / kSteps));
  box.Enlarge(std::sqrt(box.SquareExtent()) / (kSteps * kSteps));   // for what bulges between these places
  return box;
}

// Returns the face without some of its loops.
TopoDS_Shape withoutLoops(const TopoDS_Shape& face, const TopTools_MapOfShape& gone)
{
  const BRep_Builder builder;
  TopoDS_Shape rest = face.EmptyCopied();
  for (TopoDS_Iterator loop(face); loop.More(); loop.Next())
    if (!gone.Contains(loop.Value()))
      builder.Add(rest, loop.Value());
  return rest;
}

// True if the piece still lies on the surface of the face, or the face is flat. Loops can only be put back there, because their
// pcurves belong to that surface.
bool isOnGroundOf(const TopoDS_Shape& face, const TopoDS_Shape& piece)
{
  TopLoc_Location own, other;
  const Handle(Geom_Surface)& surface = BRep_Tool::Surface(TopoDS::Face(face), own);
  return (BRep_Tool::Surface(TopoDS::Face(piece), other) == surface && own == other) || planeOf(TopoDS::Face(face));
}

constexpr size_t kMany = 12;   // holes or features; with fewer, the engine is as fast without this

}   // namespace

FarFeatures::FarFeatures(const TopoDS_Shape& body, const Bnd_Box& place) : m_rest(body)
{
  // Group parts that have a vertex in common. Parts are the faces far away, the far inner loops of near faces, and all the rest as
  // one part.
  const std::vector<TopoDS_Shape> faces = entitiesOf(body, TopAbs_FACE);
  struct Part
  {
    TopoDS_Shape shape;
    int host;   // index of the face of a loop; -1 for a face
    Bnd_Box box;
  };
  std::vector<Part> parts(1);   // the first one stands for all that is near
  std::vector<TopoDS_Shape> near;
  // A far face with many holes counts as near, or it would hold all of these together. But if the body has a void, the face may
  // belong to that, and not to the rest.
  const bool hasVoid = entitiesOf(body, TopAbs_SHELL).size() > 1;
  for (size_t i = 0; i < faces.size(); ++i)
  {
    if (const Bnd_Box box = boxOf(faces[i]); box.IsOut(place) && (hasVoid || faces[i].NbChildren() <= int(kMany)))
    {
      parts.push_back({faces[i], -1, box});
      continue;
    }
    const TopTools_MapOfShape inside =
      mapOf(faces[i].NbChildren() > 1 ? holesOf(faces[i]) : std::vector<TopoDS_Shape>());
    for (TopoDS_Iterator loop(faces[i]); loop.More(); loop.Next())
      if (const Bnd_Box box = inside.Contains(loop.Value()) ? closedBoxOf(loop.Value(), TopoDS::Face(faces[i])) : place;
          box.IsOut(place))
        parts.push_back({loop.Value(), int(i), box});
      else
        near.push_back(loop.Value());
  }
  DisjointSets sets(parts.size());
  TopTools_DataMapOfShapeInteger partAt;
  const auto join = [&](const TopoDS_Shape& shape, int part) {
    for (TopExp_Explorer corner(shape, TopAbs_VERTEX); corner.More(); corner.Next())
      if (const int* const other = partAt.Seek(corner.Current()))
        sets.join(part, *other);
      else
        partAt.Bind(corner.Current(), part);
  };
  for (const TopoDS_Shape& loop : near)
    join(loop, 0);
  for (size_t i = 1; i < parts.size(); ++i)
    join(parts[i].shape, int(i));

  // Collect the box of each group. A group may surround the place and so not be far from it, and a group without loops is a void of
  // the solid, no feature.
  struct Set
  {
    Bnd_Box box;
    bool hasLoops = false;
  };
  std::map<int, Set> found;
  for (size_t i = 1; i < parts.size(); ++i)
  {
    Set& set = found[sets.setOf(int(i))];
    set.box.Add(parts[i].box);
    set.hasLoops |= parts[i].host >= 0;
  }
  found.erase(sets.setOf(0));
  // True if a void lies within the feature. Without the feature, the void would be outside the solid.
  const auto holdsHollow = [&](const Set& feature) {
    return std::any_of(found.begin(), found.end(), [&](const auto& other) {
      const Bnd_Box& box = other.second.box;
      return !other.second.hasLoops && !feature.box.IsOut(gp_Pnt((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2));
    });
  };
  std::map<int, size_t> features;
  for (const auto& [set, what] : found)
    if (what.hasLoops && what.box.IsOut(place) && !holdsHollow(what))
      features.emplace(set, features.size());
  m_features.resize(features.size());
  std::map<int, std::vector<Loop>> loops;
  for (size_t i = 1; i < parts.size(); ++i)
    if (const auto feature = features.find(sets.setOf(int(i))); feature != features.end())
    {
      if (parts[i].host < 0)
        m_features[feature->second].push_back(parts[i].shape);
      else
        loops[parts[i].host].push_back({parts[i].shape, feature->second});
    }

  Successors successors;
  for (const std::vector<TopoDS_Shape>& feature : m_features)
    for (const TopoDS_Shape& face : feature)
      successors.Bind(face, {});
  for (auto& [index, aside] : loops)
  {
    const TopoDS_Shape& face = faces[size_t(index)];
    TopTools_MapOfShape gone;
    for (const Loop& loop : aside)
      gone.Add(loop.border);
    m_hosts.push_back({face, withoutLoops(face, gone), std::move(aside)});
    successors.Bind(face, {m_hosts.back().closed});
  }
  // Put nothing aside if that changes the number of shells: a feature may connect two of them, as a hole does that leads into a
  // void.
  if (const TopoDS_Shape rest = withSuccessors(body, successors);
      shellsOf(entitiesOf(rest, TopAbs_FACE)).size() == entitiesOf(body, TopAbs_SHELL).size())
    m_rest = rest;
  else
  {
    m_features.clear();
    m_hosts.clear();
  }
}

bool FarFeatures::areMany() const
{
  return m_features.size() >= kMany;
}

bool FarFeatures::areInCurvedFaces() const
{
  return std::any_of(m_hosts.begin(), m_hosts.end(),
                     [](const Host& host) { return !planeOf(TopoDS::Face(host.face)); });
}

Outcome FarFeatures::putBack(Outcome result, bool areKept) const
{
  if (result.status != Velt::Ok)
    return result;
  // Faces of the result, with the index of their shell.
  NCollection_DataMap<TopoDS_Shape, std::pair<TopoDS_Shape, int>, TopTools_ShapeMapHasher> left;
  int parts = 0;
  for (const TopoDS_Shape& part : entitiesOf(result.shape, TopAbs_SHELL))
  {
    for (const TopoDS_Shape& face : entitiesOf(part, TopAbs_FACE))
      left.Bind(face, {face, parts});
    ++parts;
  }

  Outcome whole = sameEntities({}, new BRepTools_History);
  Successors successors;
  std::vector<int> partOf(m_features.size(), -1);
  for (const Host& host : m_hosts)
  {
    std::vector<TopoDS_Shape> pieces;
    if (left.IsBound(host.closed))
      pieces.push_back(left(host.closed).first);
    else if (!result.history.IsNull())
      for (const TopoDS_Shape& piece : result.history->Modified(host.closed))
        if (left.IsBound(piece))
          pieces.push_back(left(piece).first);
    std::deque<FacePatch> patches;
    for (const TopoDS_Shape& piece : pieces)
      patches.emplace_back(TopoDS::Face(piece));
    std::vector<std::vector<Loop>> loops(pieces.size());
    for (const Loop& loop : areKept ? host.loops : std::vector<Loop>())
    {
      const gp_Pnt corner = BRep_Tool::Pnt(TopoDS::Vertex(entitiesOf(loop.border, TopAbs_VERTEX)[0]));
      const auto around = std::find_if(patches.begin(), patches.end(), [&](const FacePatch& patch) {
        const std::optional<gp_Pnt2d> foot = patches.size() > 1 ? patch.foot(corner) : std::nullopt;
        return patches.size() == 1 || (foot && patch.contains(*foot));
      });
      if (around == patches.end())
        return internalFailure("the face around a feature was lost");
      loops[size_t(around - patches.begin())].push_back(loop);
    }
    for (size_t i = 0; i < pieces.size(); ++i)
    {
      if (loops[i].empty())
        continue;
      const TopoDS_Shape& piece = pieces[i];
      if (piece.Orientation() != host.closed.Orientation())
        return internalFailure("a face with features was turned round");
      if (!isOnGroundOf(host.face, piece))
        return internalFailure("a face with features lies on another surface");
      std::vector<TopoDS_Shape> successor;
      TopoDS_Shape opened = withoutLoops(piece, {});
      const bool isShared = successors.IsBound(piece);   // this face and one before have been joined to one
      if (isShared)
      {
        successor = successors(piece);
        opened = successor.back();
        successor.pop_back();
      }
      for (const Loop& loop : loops[i])
      {
        BRep_Builder().Add(opened, loop.border);
        int& part = partOf[loop.feature];
        if (part < 0)
          successor.insert(successor.end(), m_features[loop.feature].begin(), m_features[loop.feature].end());
        else if (part != left(piece).second)
          return internalFailure("a feature holds two parts together");
        part = left(piece).second;
      }
      // A face that the operation did not reach comes back as the same object. It must not be recorded as a successor of the closed
      // face, or the history would lose what later operations make of it.
      const bool isUntouched = piece.IsSame(host.closed);
      successor.push_back(isUntouched ? host.face : opened);
      if (!isUntouched && !isShared)
        whole.history->AddModified(piece, opened);
      successors.Bind(piece, successor);
    }
  }
  whole.shape = withSuccessors(result.shape, successors);
  whole = then(std::move(result), std::move(whole));
  for (const Host& host : m_hosts)
    for (const TopoDS_Shape& piece : TopTools_ListOfShape(whole.history->Modified(host.closed)))
      whole.history->AddModified(host.face, piece);
  return whole;
}

TopoDS_Shape partNear(const Bnd_Box& place, const TopoDS_Shape& body)
{
  std::vector<TopoDS_Shape> faces;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
  {
    if (boxOf(face).IsOut(place))
      continue;
    TopTools_MapOfShape far;
    if (face.NbChildren() > int(kMany))
      for (const TopoDS_Shape& hole : holesOf(face))
        if (closedBoxOf(hole, TopoDS::Face(face)).IsOut(place))
          far.Add(hole);
    faces.push_back(far.IsEmpty() ? face : withoutLoops(face, far));
  }
  return compoundOf(faces);
}

}   // namespace kel
