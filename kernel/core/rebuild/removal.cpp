#include "removal.h"

#include "collisions.h"
#include "filletsBetweenPlanes.h"
#include "rebuild.h"
#include "resurface.h"

#include "../alarm.h"
#include "../budget.h"
#include "../guarded.h"
#include "../join/cleaning.h"
#include "../join/edgeJoin.h"
#include "../join/faceJoin.h"
#include "../join/flatJoin.h"
#include "../join/pieceJoin.h"
#include "../planar.h"
#include "../relocation.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/facePatch.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../tolerances.h"

#include <BOPAlgo_RemoveFeatures.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BinTools.hxx>
#include <ElCLib.hxx>
#include <Message_ProgressScope.hxx>
#include <TopExp.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <gp_Lin.hxx>

#include <algorithm>
#include <cmath>
#include <deque>
#include <mutex>
#include <sstream>

namespace kel {

namespace {

// The engine's removal of features without its last step. That step joins faces that were divided on the way, but never ends for
// some bodies. `byEngine` joins them itself.
class Removal : public BOPAlgo_RemoveFeatures
{
public:
  void Perform(const Message_ProgressRange& range) override
  {
    Message_ProgressScope steps(range, "", 3);
    myHistory = new BRepTools_History;
    CheckData();
    if (!HasErrors())
      PrepareFeatures(steps.Next());
    if (!HasErrors())
      RemoveFeatures(steps.Next());
    if (!HasErrors())
      UpdateHistory(steps.Next());
    if (!HasErrors())
      PostTreat();
  }
};

// Stops the engine at the first feature that it cannot remove. Otherwise it would leave that one as it is and continue with the
// others.
class AllOrNone : public StepLimit
{
public:
  AllOrNone(const Removal& engine, size_t faces) : StepLimit(faces), m_engine(engine) {}

  Standard_Boolean UserBreak() override { return m_engine.HasWarnings() || StepLimit::UserBreak(); }

private:
  const Removal& m_engine;
};

// The seam of a closed face, of which a feature has removed pieces.
class Seam
{
public:
  Seam(const TopoDS_Face& wall, const TopTools_MapOfShape& gone) : m_gone(gone)
  {
    const TopoDS_Face plain = TopoDS::Face(wall.Oriented(TopAbs_FORWARD));
    for (const TopoDS_Shape& shape : entitiesOf(plain, TopAbs_EDGE))
    {
      const TopoDS_Edge edge = TopoDS::Edge(shape.Oriented(TopAbs_FORWARD));
      if (!BRep_Tool::IsClosed(edge, plain) || BRepAdaptor_Curve(edge).GetType() != GeomAbs_Line)
        continue;
      if (m_parts.empty())
        m_line = BRepAdaptor_Curve(edge).Line();
      Part part{edge, TopExp::FirstVertex(edge), TopExp::LastVertex(edge)};
      if (placeOf(part.last) < placeOf(part.first))
        std::swap(part.first, part.last);
      m_parts.push_back(part);
    }
    std::sort(m_parts.begin(), m_parts.end(),
              [&](const Part& one, const Part& other) { return placeOf(one.first) < placeOf(other.first); });
  }

  // Closes the gaps: replaces the edges on both sides of each gap by a single one. `leftOut` receives the edges that the loop must
  // not contain any more, because the new edge already replaces another one there.
  void close(Rebuild& rebuild, TopTools_MapOfShape& leftOut) const
  {
    for (size_t first = 0, next; first < m_parts.size(); first = next)
    {
      for (next = first + 1;
           next < m_parts.size() && m_gone.Contains(m_parts[next - 1].last) && m_gone.Contains(m_parts[next].first);)
        ++next;
      if (next == first + 1)
        continue;
      BRep_Builder builder;
      const TopoDS_Edge& old = m_parts[first].edge;
      TopoDS_Edge whole = TopoDS::Edge(old.EmptyCopied());
      TopoDS_Vertex ends[] = {m_parts[first].first, m_parts[next - 1].last};
      const gp_Lin line = BRepAdaptor_Curve(old).Line();
      double places[] = {ElCLib::Parameter(line, BRep_Tool::Pnt(ends[0])),
                         ElCLib::Parameter(line, BRep_Tool::Pnt(ends[1]))};
      if (places[1] < places[0])
      {
        std::swap(places[0], places[1]);
        std::swap(ends[0], ends[1]);
      }
      builder.Add(whole, ends[0].Oriented(TopAbs_FORWARD));
      builder.Add(whole, ends[1].Oriented(TopAbs_REVERSED));
      builder.Range(whole, places[0], places[1]);
      for (size_t i = first; i < next; ++i)
      {
        rebuild.exchangeEdge(m_parts[i].edge, whole);
        if (i > first)
          leftOut.Add(m_parts[i].edge);
      }
    }
  }

private:
  struct Part
  {
    TopoDS_Edge edge;
    TopoDS_Vertex first, last;
  };

  double placeOf(const TopoDS_Vertex& vertex) const { return ElCLib::Parameter(m_line, BRep_Tool::Pnt(vertex)); }

  const TopTools_MapOfShape& m_gone;   // vertices of the removed faces
  std::vector<Part> m_parts;
  gp_Lin m_line;
};

// Removes a hole or boss whose edges are whole loops within other faces. Without these loops, the faces close over it. On a closed
// face, the feature may lie across the seam.
Outcome withoutLoops(const TopoDS_Shape& body, const Shapes& faces)
{
  const TopTools_MapOfShape removed = mapOf(faces), borders = mapOf(entitiesOf(compoundOf(faces), TopAbs_EDGE)),
                            corners = mapOf(entitiesOf(compoundOf(faces), TopAbs_VERTEX));
  const auto isBorder = [&](const TopoDS_Shape& edge) { return borders.Contains(edge); };

  Rebuild rebuild(body);
  BRep_Builder builder;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
  {
    if (removed.Contains(face))
    {
      rebuild.exchangeFace(face, {});
      continue;
    }
    // Remove loops that consist of edges of removed faces, and keep those that have none. If only a part of a loop belongs to
    // removed faces, the feature lies across the seam of a closed face: close the seam there. The rest of the loop must not reach
    // the removed faces any more.
    const TopoDS_Shape outline = BRepTools::OuterWire(TopoDS::Face(face));
    TopoDS_Shape whole = face.Oriented(TopAbs_FORWARD).EmptyCopied();
    bool changed = false;
    for (TopoDS_Iterator wire(face.Oriented(TopAbs_FORWARD)); wire.More(); wire.Next())
    {
      const Shapes edges = entitiesOf(wire.Value(), TopAbs_EDGE);
      const auto count = std::count_if(edges.begin(), edges.end(), isBorder);
      if (count == 0)
      {
        builder.Add(whole, wire.Value());
        continue;
      }
      changed = true;
      if (size_t(count) == edges.size() && !wire.Value().IsSame(outline))
        continue;
      TopTools_MapOfShape leftOut;
      Seam(TopoDS::Face(face), corners).close(rebuild, leftOut);
      TopoDS_Shape rest = wire.Value().EmptyCopied();
      rest.Orientation(TopAbs_FORWARD);
      for (TopoDS_Iterator edge(wire.Value().Oriented(TopAbs_FORWARD)); edge.More(); edge.Next())
        if (!isBorder(edge.Value()) && !leftOut.Contains(edge.Value()))
        {
          const TopoDS_Edge now = rebuild.edgeNow(edge.Value());
          if (corners.HasIntersection(mapOf(entitiesOf(now, TopAbs_VERTEX))))
            return failure("the faces around cannot close the gap");
          builder.Add(rest, now.Oriented(edge.Value().Orientation()));
        }
      if (leftOut.IsEmpty())
        return failure("the faces around cannot close the gap");
      rest.Closed(true);
      builder.Add(whole, rest.Oriented(wire.Value().Orientation()));
    }
    if (changed)
      rebuild.exchangeFace(face, {whole.Oriented(face.Orientation())});
  }
  return rebuild.build();
}

// Joins faces on one surface that have met through the removal, such as the two halves of a bore that a slot had divided. They stay
// apart at edges that were there before.
Outcome joinedWhereTheyMet(const TopoDS_Shape& body, Outcome result)
{
  const TopTools_MapOfShape oldEdges = mapOf(heirsOfAll(result.history, entitiesOf(body, TopAbs_EDGE)));
  Shapes joints;
  for (const auto& [edge, one, other] : edgesBetween(facesAtEdges(result.shape)))
    if (!oldEdges.Contains(edge) && lieOnOneSurface(one, other))
      joints.push_back(edge);
  if (joints.empty())
    return result;
  Outcome whole = joinFacesAcross(result.shape, joints);
  return then(std::move(result), std::move(whole));
}

// True if the normal of a face has been reversed. Extended surfaces also intersect outside the solid, so the engine may have
// enclosed space that was outside.
bool isTurnedOver(const TopoDS_Shape& old, const TopoDS_Shape& now)
{
  const std::optional<FacePoint> place = innerPoint(TopoDS::Face(now));
  const std::optional<gp_Dir> before = place ? normalAt(TopoDS::Face(old), place->point) : std::nullopt;
  return before && before->Dot(place->normal) < 0;
}

// True if a part of the old face has become a hole. Where other faces only cover it, there is still material behind it.
bool isPierced(const TopoDS_Face& old, const Shapes& now, const PointClassifier& after)
{
  const double size = sizeOf(old), step = 1e-4 * size;
  if (contains(now, old) || areaOf(compoundOf(now)) > areaOf(old) - kSameVolume * size * size)
    return false;
  const FacePatch patch(old);
  for (const TopoDS_Shape& face : now)
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      if (const auto side = sideAt(TopoDS::Face(face), TopoDS::Edge(edge)))
      {
        const gp_Pnt beyond = side->point.Translated(gp_Vec(side->into) * -step);
        const std::optional<gp_Pnt2d> foot = patch.foot(beyond);
        if (foot && patch.contains(*foot) &&
            after.classify(beyond.Translated(gp_Vec(side->normal) * -step)) == TopAbs_OUT)
          return true;
      }
  return false;
}

// True if the middle of the old face is gone, so that its ends lie apart. Slivers do not count: the engine may cut them off beside
// fillets.
bool isCutInTwo(const TopoDS_Face& old, const Shapes& now)
{
  constexpr double kLargestSliver = 0.1;   // as a share of the face
  const Shapes pieces = shellsOf(now);
  return pieces.size() > 1 && areaOf(compoundOf(now)) < areaOf(old) &&
         std::count_if(pieces.begin(), pieces.end(),
                       [&](const TopoDS_Shape& piece) { return areaOf(piece) > kLargestSliver * areaOf(old); }) > 1;
}

// Joins the pieces into which each old face was divided. Edges between different old faces stay.
Outcome withFacesWhole(const TopoDS_Shape& body, const TopTools_DataMapOfShapeShape& origins)
{
  std::vector<Shapes> flat, bent;
  for (Shapes& pieces : connectedFaces(body, [&](const TopoDS_Edge&, const TopoDS_Face&one, const TopoDS_Face&other) {
         return origins.Find(one).IsSame(origins.Find(other));
       }))
    (planeOf(TopoDS::Face(pieces[0])) ? flat : bent).push_back(std::move(pieces));

  Outcome result;
  result.shape = body;
  const auto take = [&](Outcome joined) {
    if (joined.status == Velt::Ok)
      result = then(std::move(result), std::move(joined));
  };
  if (!flat.empty())
    take(acceptIfSound(joinFlatFaces(body, flat), {body}));
  for (const Shapes& group : bent)
    take(joinPieces(result.shape, group));
  return result;
}

Outcome byEngine(const TopoDS_Shape& body, const Shapes& faces)
{
  Removal engine;
  engine.SetShape(body);
  engine.AddFacesToRemove(listOf(faces));
  {
    // The engine asks only between its steps whether it may continue, and may search endlessly for the intersection of two extended
    // faces.
    const Handle(StepLimit) stepLimit = new AllOrNone(engine, faces.size());
    const Alarm alarm(faces.size());
    engine.Perform(stepLimit->Start());
  }
  // If the engine cannot close a gap, it leaves the feature there and warns.
  if (engine.HasErrors() || engine.HasWarnings() || engine.Shape().IsNull())
    return failure("the faces around cannot close the gap");
  Outcome result;
  result.shape = bodyForm(engine.Shape());
  result.history = engine.History();
  result = acceptIfSound(std::move(result), {body});
  if (result.status != Velt::Ok)
    return result;

  // Each face of the result must be an old one or a piece of an old one; otherwise the engine has closed the gap with something
  // else. And only the given faces may be gone.
  TopTools_DataMapOfShapeShape origins;
  const TopTools_MapOfShape after = mapOf(entitiesOf(result.shape, TopAbs_FACE)), removed = mapOf(faces),
                            corners = mapOf(entitiesOf(compoundOf(faces), TopAbs_VERTEX));
  const PointClassifier solid(result.shape);
  for (const TopoDS_Shape& old : entitiesOf(body, TopAbs_FACE))
  {
    const Shapes now = heirsOf(result.history, old);
    for (const TopoDS_Shape& face : now)
      origins.Bind(face, old);
    if (removed.Contains(old))
      continue;
    if (!after.HasIntersection(mapOf(now)))
      return failure("another face would go as well");
    if (isCutInTwo(TopoDS::Face(old), now) ||
        (!corners.HasIntersection(mapOf(entitiesOf(old, TopAbs_VERTEX))) && isPierced(TopoDS::Face(old), now, solid)))
      // The extended faces have come out on another side of the body.
      return failure("the faces around cannot close the gap");
  }
  for (const TopoDS_Shape& face : entitiesOf(result.shape, TopAbs_FACE))
    if (const TopoDS_Shape* old = origins.Seek(face); !old || (!face.IsSame(*old) && isTurnedOver(*old, face)))
      return failure("the faces around cannot close the gap");
  Outcome joined = withFacesWhole(result.shape, origins);
  result = then(std::move(result), std::move(joined));

  // Edges that ended at a removed face are longer now, and the engine has divided some of them. Join them again, but not at
  // vertices that belonged only to other faces.
  const Shapes others = without(entitiesOf(body, TopAbs_VERTEX), entitiesOf(compoundOf(faces), TopAbs_VERTEX));
  Outcome straightened = joinEdges(result.shape, mapOf(heirsOfAll(result.history, others)));
  result = then(std::move(result), std::move(straightened));
  return joinedWhereTheyMet(body, std::move(result));
}

// Works on a copy, because the engine writes into the edges that it extends.
Outcome byEngineOnCopy(const TopoDS_Shape& body, const Shapes& faces)
{
  Outcome copy = copied(body, true);
  Outcome removed = byEngine(copy.shape, heirsOfAll(copy.history, faces));
  return then(std::move(copy), std::move(removed));
}

using Remove = Outcome(const TopoDS_Shape& body, const Shapes& faces);

// Returns a hash of what is to be removed. It depends only on geometry and topology, so an equal copy of the body has the same.
size_t numberOf(const TopoDS_Shape& body, const Shapes& faces)
{
  std::ostringstream bytes;
  BinTools::Write(body, bytes, false, false, BinTools_FormatVersion_CURRENT);
  const Shapes all = entitiesOf(body, TopAbs_FACE);
  for (const TopoDS_Shape& face : faces)
    bytes << std::find_if(all.begin(), all.end(), [&](const auto& one) { return one.IsSame(face); }) - all.begin()
          << ' ';
  return std::hash<std::string>()(bytes.str());
}

struct Refusal
{
  Remove* remove;
  size_t number;
  double most;    // largest budget with which it fails again; HUGE_VAL if more would not help
  double steps;   // number of steps that the failed attempt took
  std::string why;
  bool isForUser;
};

struct Refusals
{
  std::mutex mutex;
  std::deque<Refusal> latest;   // the newest first
};

Refusals& refusals()
{
  static Refusals& all = *new Refusals;   // never destroyed, because the host may still call while the process ends
  return all;
}

// Removes faces unless the same removal has failed lately. While a side face is dragged, each new position asks again for the
// removal of the same fillets beside it, and each failure takes seconds. A remembered failure uses up as much of the budget as it
// did the first time, so the ways that are tried after it have as much left as they would have had.
Outcome unlessRefusedLately(Remove& remove, const TopoDS_Shape& body, const Shapes& faces)
{
  constexpr size_t kMost = 32;
  Refusals& known = refusals();
  Budget& budget = Budget::ofOperation();
  const double left = budget.left();
  const size_t number = numberOf(body, faces);
  {
    const std::lock_guard lock(known.mutex);
    for (const Refusal& one : known.latest)
      if (one.remove == &remove && one.number == number && left <= one.most)
      {
        budget.spend(one.steps);
        return one.isForUser ? failure(one.why) : internalFailure(one.why);
      }
  }
  Outcome result = guarded("anew", [&] { return remove(body, faces); });
  if (result.status == Velt::KernelFailure)   // not OutOfMemory: next time there may be enough
  {
    const std::lock_guard lock(known.mutex);
    known.latest.push_front(
      {&remove, number, budget.isSpent() ? left : HUGE_VAL, left - budget.left(), result.why, result.isForUser});
    if (known.latest.size() > kMost)
      known.latest.pop_back();
  }
  return result;
}

}   // namespace

void forgetFailedRemovals()
{
  Refusals& known = refusals();
  const std::lock_guard lock(known.mutex);
  known.latest.clear();
}

Outcome removeFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces)
{
  if (faces.empty())
    return failure("no face to remove", Velt::InvalidInput);
  const Shapes left = without(entitiesOf(body, TopAbs_FACE), faces);
  if (left.empty())
    return failure("nothing would be left", Velt::InvalidInput);
  if (kindOf(body) == BodyKind::solid && !mayCloseGap(body, faces))
    return failure("the faces around cannot close the gap");
  if (kindOf(body) != BodyKind::sheet)
    // The engine comes late because `collapseToEdges` removes fillets in a fiftieth of its time.
    return tryWays(
      {{"loops left out", [&] { return withoutLoops(body, faces); }},
       {"strips collapsed", [&] { return collapseToEdges(body, faces); }},
       {"shrunk to corners", [&] { return shrinkToPoints(body, faces); }},
       {"flat faces meet", [&] { return removeFilletsBetweenPlanes(body, faces); }},
       {"removed by the engine", [&] { return unlessRefusedLately(byEngineOnCopy, body, faces); }},
       {"filled between walls", [&] { return unlessRefusedLately(removeFacesBetweenPlanes, body, faces); }}},
      editCheck(body));

  Outcome result;
  result.shape = bodyForm(compoundOf(shellsOf(left)));
  return result;
}

}   // namespace kel
