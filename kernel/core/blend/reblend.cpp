#include "reblend.h"

#include "blends.h"
#include "filletForm.h"

#include "../attempts.h"
#include "../measure/nearest.h"
#include "../planar.h"
#include "../rebuild/removal.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/wires.h"
#include "../tolerances.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <optional>
#include <set>
#include <utility>

namespace kel {

namespace {

// A fillet that is taken away: of an edge, between two faces, or of a corner, between the ends of other fillets.
struct Blend
{
  TopoDS_Face face;
  Shapes between;      // the two faces that met in the edge; none for a corner
  Shapes beside;       // the fillets at its ends
  int step = 0;        // step in which it is made again, after those over which it runs
  gp_Pnt place;        // near its edge
  TopoDS_Shape edge;   // the edge or corner that is rounded again
  Shapes now;          // the faces that have taken its place

  bool isCorner() const { return between.empty(); }

  // Not every face that continues its neighbour smoothly is a fillet: the flat sides of a slot do so at its round ends.
  bool isFillet() const
  {
    const GeomAbs_SurfaceType type = BRepAdaptor_Surface(face, false).GetType();
    return isCorner() ? type == GeomAbs_Sphere || type == GeomAbs_Torus : between.size() == 2;
  }
};

// How far the search for fillets goes beyond those that lie beside the faces, and those that continue these. Each value includes
// the ones before.
enum class SearchRange {
  alone,    // no farther
  mitred,   // to fillets of the same width that they meet in a mitre: all were made at once
  met,      // to all fillets that they meet at an angle
  below,    // to fillets over which they run, and to the patches that fill corners between them
  ending    // to fillets that end at the faces
};

// Fillets that are in the way of an edit, with all others that can only be made again together with them. `run` removes them, edits
// the body, and rounds the edges again in their old order.
class Reblending
{
public:
  // For an edit of faces: the fillets beside them.
  static Reblending besideFaces(const TopoDS_Shape& body, const Shapes& faces, SearchRange range)
  {
    Reblending all(body, range);
    all.m_faces = faces;
    for (const TopoDS_Shape& face : faces)
      for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
        if (const TopoDS_Face next = smoothNeighbour(all.m_facesAt, TopoDS::Face(face), TopoDS::Edge(edge));
            !next.IsNull())
          all.add(next);
        else if (range == SearchRange::ending)
          all.addAgainst(TopoDS::Face(face), TopoDS::Edge(edge));
    all.lookAround();
    return all;
  }

  // For fillets that are removed for good. Those that run over them, or lie in their corners, go with them.
  static Reblending withoutFillets(const TopoDS_Shape& body, const Shapes& gone)
  {
    Reblending all(body, SearchRange::below);
    all.m_gone = mapOf(gone);
    for (const TopoDS_Shape& face : gone)
      all.add(TopoDS::Face(face));
    all.lookAround();
    for (int before = 0; before < all.m_gone.Extent();)
    {
      before = all.m_gone.Extent();
      for (const Blend& blend : all.m_blends)
        if (!commonShapes(all.m_gone, blend.between).empty() ||
            (all.liesInCorner(blend) && !commonShapes(all.m_gone, blend.beside).empty()))
          all.m_gone.Add(blend.face);
    }
    return all;
  }

  // For a body that is offset, except for the faces in `still`: fillets that are free forms or lie beside one. Fillets over which
  // others run are offset with the body, unless corners are filled again.
  static Reblending inMovedBody(const TopoDS_Shape& body, double distance, const Shapes& still, const Shapes& corners)
  {
    Reblending all(body, corners.empty() ? SearchRange::met : SearchRange::below);
    all.m_faces = still;
    all.m_corners = corners;
    all.m_growth = distance;
    const auto isSpline = [](const TopoDS_Shape& face) {
      return BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() == GeomAbs_BSplineSurface;
    };
    Shapes fillets, below;
    for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
      if (const Shapes between = filletFormOf(all.m_facesAt, TopoDS::Face(face))
                                   ? supportFacesOf(all.m_facesAt, TopoDS::Face(face))
                                   : Shapes();
          between.size() == 2 && (isSpline(face) || std::any_of(between.begin(), between.end(), isSpline)))
      {
        fillets.push_back(face);
        below.insert(below.end(), between.begin(), between.end());
      }
    fillets.insert(fillets.end(), corners.begin(), corners.end());
    for (const TopoDS_Shape& face : without(fillets, below))
      all.add(TopoDS::Face(face));
    all.lookAround();
    return all;
  }

  // Includes corners that are filled again, because the same fillets give another result with them.
  size_t count() const { return m_blends.size() + m_corners.size(); }
  size_t countGone() const { return m_gone.Extent(); }
  size_t countAgain() const { return m_blends.size() - countGone(); }

  Outcome run(const FaceEdit& edit)
  {
    Outcome result = takeAway();
    if (result.status == Velt::Ok)
      result = editBetween(std::move(result), edit);
    return result.status == Velt::Ok ? makeAgain(std::move(result)) : result;
  }

private:
  Reblending(const TopoDS_Shape& body, SearchRange range) : m_body(body), m_facesAt(facesAtEdges(body)), m_range(range)
  {}

  Outcome takeAway()
  {
    if (m_blends.empty())
      return internalFailure("no fillet lies beside the faces");
    if (leavesFreeFormBehind())
      return internalFailure("a free form would stay that goes nowhere without the fillets");
    Shapes rounds;
    for (const Blend& blend : m_blends)
    {
      if ((!blend.isFillet() && !isFilledAgain(blend.face)) ||
          (m_growth != 0 && !commonShapes(mapOf(m_faces), blend.between).empty()))
        return failure("a face continues its neighbour smoothly and cannot move alone");
      rounds.push_back(blend.face);
    }
    Outcome result = removeFaces(m_body, rounds);
    if (result.status != Velt::Ok)
      return failure("the fillets beside the faces cannot be taken away");
    m_blends.erase(
      std::remove_if(m_blends.begin(), m_blends.end(), [&](const Blend& blend) { return m_gone.Contains(blend.face); }),
      m_blends.end());
    return findEdges(result) ? result : failure("a fillet beside the faces has no edge of its own");
  }

  Outcome editBetween(Outcome sharp, const FaceEdit& edit)
  {
    Shapes now;
    for (const TopoDS_Shape& face : m_faces)
    {
      now.push_back(onlyHeir(sharp.history, face));
      if (now.back().IsNull())
        return failure("a face falls into pieces without the fillets beside it");
    }
    Outcome edited = edit(sharp.shape, orientedAsIn(sharp.shape, now));
    if (edited.status != Velt::Ok)
      return edited;
    std::vector<Blend> parts;   // if the edit has divided an edge, its fillet is made again in as many parts
    for (const Blend& blend : m_blends)
    {
      const Shapes now = blend.edge.IsNull() ? Shapes{blend.edge} : heirsOf(edited.history, blend.edge);
      if (now.empty())
        return failure("an edge that was rounded is gone");
      for (const TopoDS_Shape& edge : now)
      {
        parts.push_back(blend);
        parts.back().edge = edge;
        if (!edge.IsNull())
          parts.back().place = middleOf(TopoDS::Edge(edge));
      }
    }
    m_blends = std::move(parts);
    return then(std::move(sharp), std::move(edited));
  }

  Outcome makeAgain(Outcome result)
  {
    orderSteps();
    for (int step = 0, left = int(m_blends.size()); left > 0; ++step)
    {
      Outcome next = roundAgain(result, step, left);
      if (next.status != Velt::Ok)
        return next;
      result = then(std::move(result), std::move(next));
    }
    for (const Blend& blend : m_blends)
      for (const TopoDS_Shape& now : blend.now)
        result.history->AddModified(blend.face, now);
    if (m_growth != 0)
      tellBorders(result);
    tellHalvesApart(result);
    return result;
  }

  // True if a free form would stay that was fitted to one of the fillets, as in a corner between unequal ones. The engine would
  // spend seconds on extending it, in vain.
  bool leavesFreeFormBehind()
  {
    for (const Blend& blend : m_blends)
      for (const TopoDS_Shape& shape : entitiesOf(blend.face, TopAbs_EDGE))
      {
        const TopoDS_Edge& edge = TopoDS::Edge(shape);
        const TopoDS_Face next = faceAcross(m_facesAt, edge, blend.face);
        if (next.IsNull() || find(next) || BRepAdaptor_Surface(next, false).GetType() <= GeomAbs_Torus ||
            (mayBeFilletAlong(m_facesAt, blend.face, edge) && !mayBeFilletAlong(m_facesAt, next, edge)))
          continue;
        if (mayBeFittedToEachOther(blend.face, next, edge))
          return true;
      }
    return false;
  }

  bool isFilledAgain(const TopoDS_Face& corner) const { return contains(m_corners, corner); }
  bool liesInCorner(const Blend& blend) const { return blend.isCorner() || isFilledAgain(blend.face); }

  void add(const TopoDS_Face& face)
  {
    if (!contains(m_faces, face) && !find(face))
      m_blends.push_back({face, {}, {}, 0, {}, {}, {}});
  }

  // Adds the fillet that a face meets at an angle at this edge, if the search goes that far, and returns it.
  Shapes addAgainst(const TopoDS_Face& face, const TopoDS_Edge& edge)
  {
    const TopoDS_Face against = m_range == SearchRange::alone ? TopoDS_Face() : faceAcross(m_facesAt, edge, face);
    if (against.IsNull() || supportFacesOf(m_facesAt, against).size() != 2 ||
        (m_range == SearchRange::mitred && !areMitred(face, against, edge)))
      return {};
    add(against);
    return {against};
  }

  bool areMitred(const TopoDS_Face& one, const TopoDS_Face& other, const TopoDS_Edge& edge) const
  {
    return !mayBeFilletAlong(m_facesAt, one, edge) && !mayBeFilletAlong(m_facesAt, other, edge) &&
           filletFormOf(m_facesAt, one) && areAsWide(one, other);
  }

  Blend* find(const TopoDS_Shape& face)
  {
    const auto found =
      std::find_if(m_blends.begin(), m_blends.end(), [&](const Blend& blend) { return blend.face.IsSame(face); });
    return found == m_blends.end() ? nullptr : &*found;
  }

  // Adds all fillets that have to be removed because of others.
  void lookAround()
  {
    for (size_t i = 0; i < m_blends.size(); ++i)
      lookAround(i);
  }

  void lookAround(size_t index)
  {
    const TopoDS_Face face = m_blends[index].face;
    m_blends[index].between =
      m_range >= SearchRange::below && isFilledAgain(face) ? overWhich(face) : supportFacesOf(m_facesAt, face);
    for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
    {
      const TopoDS_Edge& edge = TopoDS::Edge(shape);
      const TopoDS_Face across = faceAcross(m_facesAt, edge, face);
      if (m_range >= SearchRange::below && !across.IsNull() && isCornerBetweenFillets(m_facesAt, across))
        m_corners.push_back(across);
      if (!across.IsNull() && (isFilledAgain(face) || isFilledAgain(across)))
      {
        add(across);
        if (isFilledAgain(face) && !contains(m_blends[index].between, across))
          m_blends[index].beside.push_back(across);
        continue;
      }
      const TopoDS_Face next = smoothNeighbour(m_facesAt, face, edge);
      if (next.IsNull())
      {
        for (const TopoDS_Shape& against : addAgainst(face, edge))
          m_blends[index].beside.push_back(against);
        continue;
      }
      if (mayBeFilletAlong(m_facesAt, face, edge))   // the neighbour was rounded here, and may be a fillet itself
      {
        if (m_range >= SearchRange::below && isFilletBelow(next))
          add(next);
        continue;
      }
      if (!mayBeFilletAlong(m_facesAt, next, edge))   // both end here, and continue each other
      {
        add(next);
        m_blends[index].beside.push_back(next);
      }
      else if (isFilletBelow(next))
        add(next);   // it runs over this one, and would round nothing without it
    }
  }

  // True for a fillet between two faces. A curved face whose edges were rounded also lies between two faces, but these are narrower
  // fillets.
  bool isFilletBelow(const TopoDS_Face& face) const
  {
    const Shapes between = supportFacesOf(m_facesAt, face);
    return between.size() == 2 && !std::all_of(between.begin(), between.end(), [&](const TopoDS_Shape& side) {
             const std::optional<FilletForm> form = filletFormOf(m_facesAt, TopoDS::Face(side));
             return form && form->radius < widthOf(face);
           });
  }

  // Returns the two faces between which the edge lay that a patch in a corner of three fillets has rounded. The patch was made
  // together with the widest fillet. If one fillet is wider than the other two, the edge lay between these two; if two are wider,
  // between the third and the face at which it ended. Empty if all three are unequal, or if they are equal and were made at once.
  Shapes overWhich(const TopoDS_Face& corner) const
  {
    Shapes fillets;
    for (const TopoDS_Shape& edge : entitiesOf(corner, TopAbs_EDGE))
      if (const TopoDS_Face next = faceAcross(m_facesAt, TopoDS::Edge(edge), corner); !next.IsNull())
        fillets.push_back(next);
    for (const TopoDS_Shape& odd : fillets)
    {
      const Shapes pair = without(fillets, {odd});
      if (pair.size() != 2 || !areAsWide(pair[0], pair[1]) || areAsWide(pair[0], odd))
        continue;
      if (widthOf(odd) > widthOf(pair[0]))
        return pair;
      for (const TopoDS_Shape& end : supportFacesOf(m_facesAt, TopoDS::Face(pair[0])))
        if (contains(supportFacesOf(m_facesAt, TopoDS::Face(pair[1])), end))
          return {odd, end};
    }
    return {};
  }

  double widthOf(const TopoDS_Shape& fillet) const { return filletFormOf(m_facesAt, TopoDS::Face(fillet))->radius; }
  bool areAsWide(const TopoDS_Shape& one, const TopoDS_Shape& other) const
  {
    return std::abs(widthOf(one) - widthOf(other)) < kSameShare * widthOf(one);
  }

  static TopoDS_Shape onlyHeir(const Handle(BRepTools_History) & history, const TopoDS_Shape& entity)
  {
    const Shapes heirs = heirsOf(history, entity);
    return heirs.size() == 1 ? heirs[0] : TopoDS_Shape();
  }

  // Returns the edge between the faces on both sides of a fillet that is nearest to its place.
  TopoDS_Shape edgeOf(const Blend& blend, const Outcome& state, const std::vector<EdgeWithFaces>& edges)
  {
    const auto now = [&](const TopoDS_Shape& face) {
      const Blend* other = find(face);
      return other ? other->now : heirsOf(state.history, face);
    };
    return nearestEdgeBetween(edges, now(blend.between[0]), now(blend.between[1]), blend.place);
  }

  // Finds the edges of the fillets in the body without them. Fillets that run over others have no edge there yet. False if another
  // one has none.
  bool findEdges(const Outcome& plain)
  {
    const std::vector<EdgeWithFaces> edges = edgesBetween(facesAtEdges(plain.shape));
    for (Blend& blend : m_blends)
    {
      const std::optional<FacePoint> middle = innerPoint(blend.face);
      if (!middle)
        return false;
      blend.place = middle->point;
      if (blend.isCorner() || find(blend.between[0]) || find(blend.between[1]))
        continue;
      blend.edge = edgeOf(blend, plain, edges);
      if (blend.edge.IsNull())
        return false;
    }
    return true;
  }

  // A fillet comes after those over which it runs, and together with those at its ends.
  void orderSteps()
  {
    for (size_t pass = 0; pass < m_blends.size(); ++pass)
      for (Blend& blend : m_blends)
      {
        for (const TopoDS_Shape& face : blend.between)
          if (const Blend* below = find(face))
            blend.step = std::max(blend.step, below->step + 1);
        for (const TopoDS_Shape& face : blend.beside)
          if (Blend* other = find(face))
            blend.step = other->step = std::max(blend.step, other->step);
      }
  }

  Outcome roundAgain(const Outcome& state, int step, int& left)
  {
    const std::vector<EdgeWithFaces> edges = edgesBetween(facesAtEdges(state.shape));
    std::vector<EdgeBlend> fillets;
    for (Blend& blend : m_blends)
      if (blend.step == step && !blend.isCorner())
      {
        blend.edge = edgeOf(blend, state, edges);
        if (blend.edge.IsNull())
          return failure("an edge that was rounded is gone");
        blend.place = middleOf(TopoDS::Edge(blend.edge));
        fillets.push_back(
          {TopoDS::Edge(blend.edge), radiusNow(isFilledAgain(blend.face) ? blend.beside[0] : blend.face)});
      }
    if (fillets.empty())
      return failure("the fillets beside the faces hang together in a way that is not known");
    for (Blend& blend : m_blends)
      if (blend.step == step && blend.isCorner())
        if (blend.edge = cornerOf(blend); !blend.edge.IsNull())
          blend.place = BRep_Tool::Pnt(TopoDS::Vertex(blend.edge));
    Outcome rounded = blendEdges(state.shape, fillets);
    if (rounded.status != Velt::Ok)
      return rounded;

    for (Blend& blend : m_blends)
      blend.now = heirsOfAll(rounded.history, blend.now);
    std::vector<Made> strangers;
    for (const Made& made : rounded.made)
    {
      const TopoDS_Shape& source = made.sources[0];
      const auto old = std::find_if(m_blends.begin(), m_blends.end(), [&](const Blend& blend) {
        return blend.step == step && blend.edge.IsSame(source);
      });
      if (old == m_blends.end() && source.ShapeType() == TopAbs_EDGE)
        return failure("the fillets beside the faces would run on along other edges");
      if (old == m_blends.end())
        strangers.push_back(made);
      else
        old->now.push_back(made.what);
    }
    rounded.made = strangers;
    for (Blend& blend : m_blends)
      if (blend.step == step)
      {
        if (blend.now.empty())
          takeFromBeside(blend);
        --left;
        if (blend.now.empty())
          return failure("a fillet beside the faces would have no place");
      }
    return rounded;
  }

  // Gives a fillet without a new face the nearest one of its neighbours' new faces. The engine reports patches in corners, and free
  // forms that go around one, as made from the edge of a neighbour.
  void takeFromBeside(Blend& blend)
  {
    Blend* from = nullptr;
    TopoDS_Shape nearest;
    double least = HUGE_VAL;
    for (const TopoDS_Shape& face : blend.beside)
      if (Blend* beside = find(face); beside && !liesInCorner(*beside) && beside->now.size() > 1)
        for (const TopoDS_Shape& now : beside->now)
          if (const double distance = nearestOn(now, blend.place)->distance; distance < std::min(least, widthOf(face)))
          {
            from = beside;
            nearest = now;
            least = distance;
          }
    if (!from)
      return;
    blend.now = {nearest};
    from->now = without(from->now, {nearest});
  }

  // Records the new border between a fillet and a face beside it as the successor of the old one, so that side faces can be built
  // between the two.
  void tellBorders(const Outcome& result) const
  {
    const auto borders = [](const Shapes& one, const Shapes& other) {
      return commonShapes(mapOf(entitiesOf(compoundOf(one), TopAbs_EDGE)), entitiesOf(compoundOf(other), TopAbs_EDGE));
    };
    for (const Blend& blend : m_blends)
      for (const TopoDS_Shape& face : blend.between)
        if (const Shapes old = borders({blend.face}, {face}), now = borders(blend.now, heirsOf(result.history, face));
            old.size() == 1 && now.size() == 1)
          result.history->ReplaceModified(old[0], now[0]);
  }

  // Corrects the history of faces that were joined while the fillets were gone, and are in several parts again. Each old face
  // continues in the parts that lie in its place, and so keeps its own name and colour.
  void tellHalvesApart(const Outcome& result) const
  {
    struct Half
    {
      TopoDS_Shape face;
      Shapes now, own;
    };
    const TopTools_MapOfShape there = mapOf(entitiesOf(result.shape, TopAbs_FACE));
    std::vector<Half> halves;
    Shapes parts;
    for (const TopoDS_Shape& face : entitiesOf(m_body, TopAbs_FACE))
      if (const Shapes now = heirsAmong(there, result.history, face); now.size() > 1)
      {
        halves.push_back({face, now, {}});
        const Shapes fresh = without(now, parts);
        parts.insert(parts.end(), fresh.begin(), fresh.end());
      }
    for (const TopoDS_Shape& part : parts)
    {
      const std::optional<FacePoint> place = innerPoint(TopoDS::Face(part));
      Half* nearest = nullptr;
      double least = 0;
      for (Half& half : halves)
        if (const auto near = place && contains(half.now, part) ? nearestOn(half.face, place->point) : std::nullopt;
            near && (!nearest || near->distance < least))
        {
          nearest = &half;
          least = near->distance;
        }
      if (!nearest)
        return;
      nearest->own.push_back(part);
    }
    for (const Half& half : halves)
      for (const TopoDS_Shape& part : half.own)
        if (part.IsSame(half.own[0]))
          result.history->ReplaceModified(half.face, part);
        else
          result.history->AddModified(half.face, part);
  }

  // Returns the new radius of a fillet: if the body grows, convex fillets become wider and concave ones narrower.
  double radiusNow(const TopoDS_Shape& fillet) const
  {
    const FilletForm form = *filletFormOf(m_facesAt, TopoDS::Face(fillet));
    return form.radius + (form.bulgesOut ? m_growth : -m_growth);
  }

  // Returns the vertex of the body without fillets at which all fillets around this corner end.
  TopoDS_Shape cornerOf(const Blend& corner)
  {
    Shapes ends;
    for (const TopoDS_Shape& face : corner.beside)
    {
      const Blend* blend = find(face);
      const Shapes own = blend ? entitiesOf(blend->edge, TopAbs_VERTEX) : Shapes();
      ends = face.IsSame(corner.beside[0]) ? own : commonShapes(mapOf(own), ends);
    }
    return ends.empty() ? TopoDS_Shape() : ends[0];
  }

  TopoDS_Shape m_body;
  FacesAtEdges m_facesAt;
  SearchRange m_range;
  Shapes m_faces;                // faces to edit; for an offset, those that do not move
  std::vector<Blend> m_blends;   // all that are taken away
  Shapes m_corners;              // those of them that are patches in corners and filled again
  TopTools_MapOfShape m_gone;    // those of them that do not come back
  double m_growth = 0;           // distance by which the body is offset
};

}   // namespace

Outcome offsetAndReblend(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still,
                         const std::vector<TopoDS_Shape>& corners, const FaceEdit& move)
{
  return Reblending::inMovedBody(body, distance, still, corners).run(move);
}

Outcome removeFilletsBelowOthers(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& fillets)
{
  if (kindOf(body) == BodyKind::sheet ||
      std::any_of(fillets.begin(), fillets.end(), [](const auto& face) { return planeOf(TopoDS::Face(face)); }))
    return internalFailure("these are no fillets of a solid");
  Reblending all = Reblending::withoutFillets(body, fillets);
  if (all.countGone() == fillets.size() || all.countAgain() == 0)
    return internalFailure("no others run over the fillets");
  const Outcome result = all.run([](const TopoDS_Shape& plain, const Shapes&) { return Outcome(plain); });
  // This failure is not final: the caller may be able to remove the fillets without the others.
  return result.status == Velt::Ok ? result : internalFailure(result.why);
}

std::vector<TopoDS_Shape> withoutFollowingFillets(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  Shapes leaders;
  std::copy_if(faces.begin(), faces.end(), std::back_inserter(leaders), [&](const TopoDS_Shape& face) {
    const Shapes between = supportFacesOf(facesAt, TopoDS::Face(face));
    return between.size() != 2 || contains(faces, between[0]) == contains(faces, between[1]);
  });
  return leaders;
}

Outcome editBesideFillets(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, const FaceEdit& edit)
{
  std::set<size_t> tried{0};   // numbers of fillets: a longer search that finds no more of them has found the same ones
  const auto between = [&](SearchRange range) {
    Reblending fillets = Reblending::besideFaces(body, faces, range);
    return tried.insert(fillets.count()).second ? fillets.run(edit) : internalFailure("there are no further fillets");
  };
  // Fillets that meet in a mitre were made at once, and can only be made again together. If these would then touch others, the
  // fillet beside the face may still fit alone.
  return tryWays({{"as they are", [&] { return edit(body, faces); }},
                  {"between fillets", [&] { return between(SearchRange::mitred); }},
                  {"between those beside alone", [&] { return between(SearchRange::alone); }},
                  {"with the fillets that they meet", [&] { return between(SearchRange::below); }},
                  {"with those that end at the faces", [&] { return between(SearchRange::ending); }}});
}

}   // namespace kel
