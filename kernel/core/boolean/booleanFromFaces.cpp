#include "booleanFromFaces.h"

#include "../shape/facePatch.h"
#include "../shape/lineSearch.h"
#include "../shape/pieces.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../tolerances.h"
#include "disjointSets.h"

#include <BOPAlgo_PaveFiller.hxx>
#include <BOPDS_DS.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <IntAna_IntConicQuad.hxx>
#include <IntAna_IntLinTorus.hxx>
#include <IntAna_Quadric.hxx>
#include <IntTools_Context.hxx>
#include <IntTools_FClass2d.hxx>
#include <NCollection_DataMap.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Solid.hxx>

#include <algorithm>
#include <deque>
#include <map>
#include <optional>
#include <vector>

namespace kel {

namespace {

// The edges of a skin, each with the faces that it bounds.
class Creases
{
public:
  // Edges inside the face are listed as well, but without the face, because they do not bound it.
  void add(const TopoDS_Shape& face, int index)
  {
    for (TopExp_Explorer walk(face, TopAbs_EDGE); walk.More(); walk.Next())
    {
      if (BRep_Tool::Degenerated(TopoDS::Edge(walk.Current())))
        continue;
      const size_t edge = size_t(m_edges.Add(walk.Current()));
      if (edge > m_latest.size())
        m_latest.push_back(-1);
      const TopAbs_Orientation side = walk.Current().Orientation();
      if (side != TopAbs_FORWARD && side != TopAbs_REVERSED)
        continue;
      m_uses.push_back({index, m_latest[edge - 1]});
      m_latest[edge - 1] = int(m_uses.size()) - 1;
    }
  }

  bool contains(const TopoDS_Shape& edge) const { return m_edges.Contains(edge); }
  bool isBorder(const TopoDS_Shape& edge) const
  {
    const int found = m_edges.FindIndex(edge);
    return found > 0 && m_latest[size_t(found) - 1] >= 0;
  }

  // Joins the sets of two faces at each edge that has no third face.
  template<class F>
  void join(DisjointSets& sets, F&& isAllowed) const
  {
    for (size_t edge = 0; edge < m_latest.size(); ++edge)
      if (const Use* one = useAt(m_latest[edge]); one)
        if (const Use* other = useAt(one->before); other && other->before < 0 && isAllowed(m_edges(int(edge) + 1)))
          sets.join(one->face, other->face);
  }

  // True if more than two faces meet in some edge.
  bool areCrowded() const
  {
    return std::any_of(m_latest.begin(), m_latest.end(), [&](int latest) {
      const Use* const one = useAt(latest);
      const Use* const other = one ? useAt(one->before) : nullptr;
      return other && other->before >= 0;
    });
  }

private:
  struct Use
  {
    int face;
    int before;   // index of the previous use of the same edge; -1 if there is none
  };

  const Use* useAt(int index) const { return index < 0 ? nullptr : &m_uses[size_t(index)]; }

  TopTools_IndexedMapOfShape m_edges;
  std::vector<int> m_latest;   // index of the latest use of each edge
  std::vector<Use> m_uses;
};

// Builds solids with their voids from faces that form closed shells. Nothing if a shell is open, or if the boxes leave open to
// which solid a void belongs.
std::optional<std::vector<TopoDS_Shape>> solidsFrom(const std::vector<TopoDS_Shape>& faces)
{
  // Connected faces form a shell.
  Creases creases;
  for (size_t i = 0; i < faces.size(); ++i)
    creases.add(faces[i], int(i));
  DisjointSets sets(faces.size());
  creases.join(sets, [](const TopoDS_Shape&) { return true; });
  const BRep_Builder builder;
  std::map<int, TopoDS_Shell> skins;   // by the index of the first face
  for (size_t i = 0; i < faces.size(); ++i)
  {
    TopoDS_Shell& skin = skins[sets.setOf(int(i))];
    if (skin.IsNull())
      builder.MakeShell(skin);
    builder.Add(skin, faces[i]);
  }
  std::vector<TopoDS_Shape> shells;
  for (auto& [first, skin] : skins)
  {
    if (!isClosedSkin(skin))
      return {};
    skin.Closed(true);
    shells.push_back(skin);
  }

  // A shell that lies in no other box is no void.
  std::vector<Bnd_Box> boxes;
  for (const TopoDS_Shape& shell : shells)
    boxes.push_back(shells.size() > 1 ? boxOf(shell) : Bnd_Box());
  const auto surrounds = [&](size_t outer, size_t inner) {
    return outer != inner && mayLieWithin(shells[inner], boxes[outer]);
  };
  std::vector<size_t> hollows, outers;
  for (size_t i = 0; i < shells.size(); ++i)
  {
    bool isWithin = false;
    for (size_t k = 0; k < shells.size() && !isWithin; ++k)
      isWithin = surrounds(k, i);
    (isWithin && !hasPositiveVolume(shells[i]) ? hollows : outers).push_back(i);
  }
  std::vector<TopoDS_Shape> solids;
  for (size_t outer : outers)
  {
    TopoDS_Solid solid;
    builder.MakeSolid(solid);
    builder.Add(solid, shells[outer]);
    solids.push_back(solid);
  }
  // A void belongs to the only outer shell around it.
  for (size_t hollow : hollows)
  {
    std::vector<size_t> around;
    for (size_t i = 0; i < outers.size(); ++i)
      if (surrounds(outers[i], hollow))
        around.push_back(i);
    if (around.size() != 1)
      return {};
    builder.Add(solids[around[0]], shells[hollow]);
  }
  return solids;
}

// Classifies points as inside or outside a body, by where straight lines through them enter and leave it.
class Inside
{
public:
  Inside(const TopoDS_Shape& body, const BOPDS_DS& known, const Handle(IntTools_Context) & context) : m_context(context)
  {
    for (TopExp_Explorer face(body, TopAbs_FACE); face.More(); face.Next())
      if (const TopAbs_Orientation sense = face.Current().Orientation();
          sense == TopAbs_FORWARD || sense == TopAbs_REVERSED)
        m_sides.emplace_back(face.Current(), known.ShapeInfo(known.Index(face.Current())).Box());
  }

  // True if a point lies inside. Two lines have to agree and none may contradict them; otherwise nothing is returned. Nothing either
  // if the point is nearer to a face than `margin`.
  std::optional<bool> has(const gp_Pnt& place, double margin = kSamePlace)
  {
    // These directions lie along no axis and no diagonal, so the lines seldom pass through an edge.
    static const gp_Dir kDirections[] = {{0.227, 0.391, 0.892},
                                         {0.871, -0.263, 0.415},
                                         {-0.337, 0.879, 0.338},
                                         {0.619, 0.533, -0.577},
                                         {-0.741, -0.189, 0.644}};
    int votes[2] = {};
    for (const gp_Dir& direction : kDirections)
      if (const std::optional<bool> vote = startsInside({place, direction}, margin); vote && ++votes[*vote] == 2)
        return votes[!*vote] == 0 ? vote : std::nullopt;
    return {};
  }

private:
  struct Side
  {
    Side(const TopoDS_Shape& shape, const Bnd_Box& around)
      : face(TopoDS::Face(shape.Oriented(TopAbs_FORWARD))), box(around),
        isTurned(shape.Orientation() == TopAbs_REVERSED)
    {}

    TopoDS_Face face;
    Box box;
    bool isTurned;
    // Created when a line comes near, as is the next member.
    std::optional<BRepAdaptor_Surface> surface;
    std::optional<LineSearch> search;   // for surfaces without a formula
  };
  // Parameter on the line, and 1 if it enters the body there, -1 if it leaves.
  using Crossing = std::pair<double, int>;

  // True if the line starts inside the body. Nothing if it passes an edge or starts on a face, because then the count is in doubt.
  std::optional<bool> startsInside(const gp_Lin& line, double margin)
  {
    std::vector<Crossing> crossings;
    for (Side& side : m_sides)
      if (side.box.meets(line))
        cross(side, line, crossings);
    std::sort(crossings.begin(), crossings.end());
    int depth = 0, before = 0, after = 0;
    for (size_t i = 0; i < crossings.size(); ++i)
    {
      const double at = crossings[i].first;
      depth += crossings[i].second;
      if ((depth < 0 || depth > 1) && i + 1 < crossings.size() && crossings[i + 1].first - at > Precision::Confusion())
        return {};
      before = at < -margin ? depth : before;
      after = at < margin ? depth : after;
    }
    return depth == 0 && before == after ? std::optional(after != 0) : std::nullopt;
  }

  // Adds the points in which a line passes through a face: by formula on planes, cylinders, cones, spheres and tori, by a search on
  // other surfaces. Points beyond the borders of the face do not count.
  void cross(Side& side, const gp_Lin& line, std::vector<Crossing>& crossings) const
  {
    if (!side.surface)
      side.surface.emplace(side.face, false);
    const BRepAdaptor_Surface& surface = *side.surface;
    const auto pass = [&](double t, const gp_Pnt2d& at) {
      if (m_context->FClass2d(side.face).Perform(at) != TopAbs_IN)
        return;
      const auto [point, du, dv] = tangentPlaneAt(surface, at);
      crossings.emplace_back(t, (du.Crossed(dv).Dot(line.Direction()) < 0) == side.isTurned ? -1 : 1);
    };
    const auto meet = [&](double t) {
      pass(t, projectedParameters(surface, line.Location().Translated(gp_Vec(line.Direction()) * t)));
    };
    const auto meetQuadric = [&](const IntAna_Quadric& quadric) {
      const IntAna_IntConicQuad meeting(line, quadric);
      if (meeting.IsDone() && !meeting.IsInQuadric() && !meeting.IsParallel())
        for (int i = 1; i <= meeting.NbPoints(); ++i)
          meet(meeting.ParamOnConic(i));
    };
    switch (surface.GetType())
    {
    case GeomAbs_Plane: {
      const gp_Ax1 axis = surface.Plane().Axis();
      if (const double speed = axis.Direction().Dot(line.Direction()); speed != 0)
        meet(gp_Vec(line.Location(), axis.Location()).Dot(axis.Direction()) / speed);
      break;
    }
    case GeomAbs_Cylinder: meetQuadric(surface.Cylinder()); break;
    case GeomAbs_Cone: meetQuadric(surface.Cone()); break;
    case GeomAbs_Sphere: meetQuadric(surface.Sphere()); break;
    case GeomAbs_Torus: {
      const IntAna_IntLinTorus meeting(line, surface.Torus());
      for (int i = 1; meeting.IsDone() && i <= meeting.NbPoints(); ++i)
        meet(meeting.ParamOnLine(i));
      break;
    }
    default:
      if (!side.search)
        side.search.emplace(side.face);
      for (const LineIntersection& place : side.search->intersectionsWith(line))
        pass(place.t, {place.u, place.v});
    }
  }

  Handle(IntTools_Context) m_context;
  std::deque<Side> m_sides;
};

}   // namespace

// The faces of one body, divided where the other one meets them.
struct BooleanFromFaces::Skin
{
  enum State { unknown, outside, inside, sameSide, otherSide };   // the last two coincide with a face of the other skin

  TopoDS_Shape body;   // undivided
  std::vector<TopoDS_Shape> faces;
  std::vector<State> states;
  NCollection_DataMap<TopoDS_Shape, int, TopTools_ShapeMapHasher> positions;
  Creases creases;
  std::vector<TopoDS_Shape> gone;   // original faces that were divided
  Bnd_Box box;
};

BooleanFromFaces::BooleanFromFaces(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
                                   const BodyIntersection& intersection, const TopTools_MapOfShape& near, double slack)
  : m_operation(operation), m_blank(blank), m_tool(tool), m_slack(slack), m_near(near)
{
  SetArguments(intersection.Arguments());
  buildResult(*this, intersection);
}

void BooleanFromFaces::PerformInternal1(const BOPAlgo_PaveFiller& filler, const Message_ProgressRange&)
{
  myPaveFiller = const_cast<BOPAlgo_PaveFiller*>(&filler);
  myDS = myPaveFiller->PDS();
  myContext = myPaveFiller->Context();
  CheckData();
  if (HasErrors())
    return;
  Prepare();
  FillImagesVertices({});
  FillImagesEdges({});
  FillImagesContainers(TopAbs_WIRE, {});
  FillImagesFaces({});
  if (HasErrors() || !assembleResult())
    return;
  PrepareHistory({});

  // PostTreat() corrects tolerances. Those of unchanged faces are right already, so it only gets the new ones.
  const TopoDS_Shape result = myShape;
  std::vector<TopoDS_Shape> fresh;
  for (const TopoDS_Shape& face : entitiesOf(result, TopAbs_FACE))
    if (myDS->Index(face) < 0)
      fresh.push_back(face);
  myShape = compoundOf(fresh);
  PostTreat({});
  myShape = result;
  m_isDone = !HasErrors();
}

bool BooleanFromFaces::collectFaces(const TopoDS_Shape& body, Skin& skin)
{
  const BRep_Builder builder;
  skin.body = body;
  for (const TopoDS_Shape& solid : entitiesOf(body, TopAbs_SOLID))
  {
    TopoDS_Solid divided;
    builder.MakeSolid(divided);
    TopTools_ListOfShape inner;
    BuildDraftSolid(solid, divided, inner);
    if (!inner.IsEmpty())
      return false;
    for (TopExp_Explorer walk(divided, TopAbs_FACE); walk.More(); walk.Next())
    {
      const TopoDS_Shape& face = walk.Current();
      const int index = int(skin.faces.size());
      if ((face.Orientation() != TopAbs_FORWARD && face.Orientation() != TopAbs_REVERSED) ||
          !skin.positions.Bind(face, index))
        return false;
      skin.creases.add(face, index);
      skin.faces.push_back(face);
    }
    for (TopExp_Explorer face(solid, TopAbs_FACE); face.More(); face.Next())
    {
      skin.box.Add(myDS->ShapeInfo(myDS->Index(face.Current())).Box());
      if (!skin.positions.IsBound(face.Current()))
        skin.gone.push_back(face.Current());
    }
  }
  std::vector<TopoDS_Shape> pieces;
  std::copy_if(skin.faces.begin(), skin.faces.end(), std::back_inserter(pieces),
               [&](const TopoDS_Shape& face) { return myDS->Index(face) < 0; });
  if (!keepsVolume(compoundOf(skin.gone), compoundOf(pieces), m_slack))
    return false;
  skin.states.resize(skin.faces.size(), Skin::unknown);
  return true;
}

// True if a part of a curve was lost. A curve in which two bodies cross bounds pieces of both, but one with a missing part ends in
// the middle of a face. Edges shorter than the gaps between curves and faces do not count.
bool BooleanFromFaces::isCurveIncomplete(const Skin& own, const Skin& other) const
{
  const auto isCrossing = [&](const BOPDS_InterfFF& meeting, const TopoDS_Edge& edge) {
    int first = 0, second = 0;
    meeting.Indices(first, second);
    const BRepAdaptor_Curve curve(edge);
    if (GCPnts_AbscissaPoint::Length(curve) < kJoinGap)
      return false;
    const gp_Pnt middle = curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
    const std::optional<gp_Dir> here = normalAt(TopoDS::Face(myDS->Shape(first)), middle),
                                there = normalAt(TopoDS::Face(myDS->Shape(second)), middle);
    return here && there && !here->IsParallel(*there, kSmoothAngle);
  };
  for (const BOPDS_InterfFF& meeting : myDS->InterfFF())
    for (const BOPDS_Curve& curve : meeting.Curves())
      for (const Handle(BOPDS_PaveBlock) & block : curve.PaveBlocks())
        if (const Handle(BOPDS_PaveBlock) real = myDS->RealPaveBlock(block); real->HasEdge())
          if (const TopoDS_Edge& edge = TopoDS::Edge(myDS->Shape(real->Edge()));
              !(own.creases.isBorder(edge) && other.creases.isBorder(edge)) && isCrossing(meeting, edge))
            return true;
  return false;
}

// Finds out for each face of a skin whether it lies inside the other body or outside. Between the curves in which the skins meet,
// this is the same for all connected faces. So one face decides for its area, and for most areas the boxes suffice. False if it
// remains in doubt.
bool BooleanFromFaces::classifyAreas(Skin& skin, const Skin& across)
{
  bool isKnown = true;
  std::optional<Inside> there;
  DisjointSets areas(skin.faces.size());
  skin.creases.join(areas, [&](const TopoDS_Shape& edge) { return !across.creases.contains(edge); });
  // If a single face is away from the other body, its whole area is outside.
  for (size_t i = 0; i < skin.faces.size(); ++i)
    if (Skin::State& state = skin.states[size_t(areas.setOf(int(i)))]; state == Skin::unknown)
      if (const int index = myDS->Index(skin.faces[i]); index >= 0 && myDS->ShapeInfo(index).Box().IsOut(across.box))
        state = Skin::outside;
  // Where faces nearly coincide, the curve may be missing that bounds an area. So points all over them have to agree.
  for (const TopoDS_Shape& face : entitiesOf(skin.body, TopAbs_FACE))
    for (const TopoDS_Shape& piece :
         m_near.Contains(face) ? piecesOf(face, TopAbs_FACE, *this) : std::vector<TopoDS_Shape>())
    {
      const int* const index = skin.positions.Seek(piece);
      if (!index || skin.states[size_t(*index)] > Skin::inside)
        continue;
      if (!there)
        there.emplace(across.body, *myDS, myContext);
      Skin::State& state = skin.states[size_t(areas.setOf(*index))];
      for (const FacePoint& place : samplePointsOn(TopoDS::Face(piece)))
        if (const std::optional<bool> isInside = there->has(place.point))
        {
          const Skin::State found = *isInside ? Skin::inside : Skin::outside;
          m_missesCurve = state != Skin::unknown && state != found;
          if (m_missesCurve)
            return false;
          state = found;
        }
    }
  for (size_t i = 0; i < skin.faces.size(); ++i)
  {
    Skin::State& state = skin.states[size_t(areas.setOf(int(i)))];
    if (state == Skin::unknown)
    {
      if (!there)
        there.emplace(across.body, *myDS, myContext);
      const std::optional<FacePoint> place = innerPoint(TopoDS::Face(skin.faces[i]));
      std::optional<bool> answer = place ? there->has(place->point) : std::nullopt;
      // Between an edge and a curve that runs beside it, all points may be as near as that to the other body.
      if (!answer && place && !m_near.IsEmpty())
        answer = there->has(place->point, kArrived);
      if (!answer)
      {
        isKnown = false;
        if (m_near.IsEmpty())
          return false;
        continue;
      }
      state = *answer ? Skin::inside : Skin::outside;
    }
    skin.states[i] = state;
  }
  // If the bodies hardly overlap, the curve may be missing that bounds an area. So look at its last face, too: if that lies
  // outside, the area is in doubt.
  std::vector<bool> isSure(skin.faces.size());
  for (size_t i = skin.faces.size(); i-- > 0;)
    if (const size_t area = size_t(areas.setOf(int(i))); there && skin.states[i] == Skin::inside && !isSure[area])
    {
      const std::optional<FacePoint> place = innerPoint(TopoDS::Face(skin.faces[i]));
      if (place && there->has(place->point) == false)
      {
        m_missesCurve = !m_near.IsEmpty();
        return false;
      }
      isSure[area] = true;
    }
  return isKnown;
}

// Classifies the divided faces of both skins and builds the result from:
//
//   unite      faces outside the other body, and common faces with equal normals, once
//   intersect  faces inside the other body, and the same common faces
//   subtract   the blank's faces outside the tool, the tool's faces inside the blank, reversed, and common faces
//              with opposite normals
//
// False if the engine has to do this.
bool BooleanFromFaces::assembleResult()
{
  Skin own, other;
  if (!collectFaces(m_blank, own) || !collectFaces(m_tool, other))
    return false;
  // If more than two faces of the tool meet at an edge, the tool touches itself. It may be the void of a hollowed body whose walls
  // have run through each other. Such a body must be refused, which the engine does.
  if (other.creases.areCrowded())
    return false;

  m_hasIncompleteCurve = isCurveIncomplete(own, other);

  // Mark the faces that both skins have.
  for (size_t i = 0; i < own.faces.size(); ++i)
    if (const int* there = other.positions.Seek(own.faces[i]))
      own.states[i] = other.states[size_t(*there)] =
        own.faces[i].Orientation() == other.faces[size_t(*there)].Orientation() ? Skin::sameSide : Skin::otherSide;

  // Where faces nearly coincide, tiny pieces may remain in doubt. The others still show about how large the result has to be.
  bool isKnown = classifyAreas(own, other);
  if (!isKnown && (m_near.IsEmpty() || m_missesCurve))
    return false;
  isKnown = classifyAreas(other, own) && isKnown;
  if (!isKnown && (m_near.IsEmpty() || m_missesCurve))
    return false;

  // Collect the faces of the result and build solids from them.
  const auto take = [&](const Skin& skin, Skin::State wanted, bool turned, Skin::State touching) {
    for (size_t i = 0; i < skin.faces.size(); ++i)
      if (skin.states[i] == wanted || skin.states[i] == touching)
        m_chosen.push_back(turned ? skin.faces[i].Reversed() : skin.faces[i]);
  };
  const Skin::State wanted = m_operation == Combine::intersect ? Skin::inside : Skin::outside;
  const bool subtracts = m_operation == Combine::subtract;
  take(own, wanted, false, subtracts ? Skin::otherSide : Skin::sameSide);
  const Skin::State wantedOfOther = subtracts ? Skin::inside : wanted;
  take(other, wantedOfOther, subtracts, wantedOfOther);
  const std::optional<std::vector<TopoDS_Shape>> solids = isKnown ? solidsFrom(m_chosen) : std::nullopt;
  if (!solids)
    return false;
  myShape = compoundOf(*solids);
  return true;
}

}   // namespace kel
