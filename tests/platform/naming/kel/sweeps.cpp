// Tests for the names in swept bodies, which are based on the edges of the profile.
#include "../core/streams.h"
#include "bodies.h"

#include "geCurve.h"

namespace {

VxArray<VxGePoint3d> points(std::initializer_list<VxGePoint3d> list)
{
  VxArray<VxGePoint3d> result;
  for (const VxGePoint3d& point : list)
    result.append(point);
  return result;
}

// Makes a swept body as the module does: numbers the edges of the profile, sweeps it, and names the result.
struct Sweep
{
  // The step is created from the manager in names, so names has to be declared first. All bodies
  // of one Sweep share this step, which lets an id from one body be looked up in the next.
  Named names;
  uint32_t step = names.manager.createNewStep();

  // The make argument does the actual sweep and returns its result through its second parameter,
  // so extrusions and revolutions share the numbering before it and the naming after it.
  template<class Make>
  BodyPtr operator()(BODY* profile, const std::vector<uint32_t>& ids, Make make)
  {
    std::vector<EDGE*> edges;
    std::vector<bool> reversed;
    KELInterface::getProfileEdgesFromProfileBody(profile, edges, reversed);
    // The numbers must be attached before the profile is copied and swept, so that both the copy
    // and the sweep start from numbered edges.
    for (size_t i = 0; i < edges.size(); ++i)
      VxApp::attachIntAttribToEntity(edges[i], KELInterface::getProfileEdgeIndexAttribName(), Int64(i));
    // The naming below reads its edges from this copy, so it does not depend on what the sweep
    // leaves of the profile.
    ENTITY* copy = nullptr;
    EXPECT_TRUE(Base::copyWithOwner(profile, copy));
    const BodyPtr kept(static_cast<BODY*>(copy));
    BODY* made = nullptr;
    EXPECT_EQ(make(profile, made), Velt::Ok);
    KELInterface::getProfileEdgesFromProfileBody(kept.get(), edges, reversed);
    // Both stay null at first because some bodies have no caps, such as a sheet from an open
    // profile or a full turn.
    FACE* caps[2] = {};
    VxApp::getSweepBodyEndcapFaces(made, caps);
    SolidReevaluate::reevaluateExtrude(&names.manager, step, made, true, caps, edges, ids);
    EXPECT_TRUE(SolidReevaluateUtils::doesBodyHaveMandatoryExplicitIds(made));
    return BodyPtr(made);
  }

  // If ids are given, they replace the numbers the edges would get from their order in the
  // profile. Open wires need solid = false.
  BodyPtr extrude(BODY* profile, double height, const std::vector<uint32_t>& ids = {}, bool solid = true)
  {
    return (*this)(profile, ids, [&](BODY* from, BODY*& made) {
      return VxApp::extrudeEntity(from, {}, {0, 0, height}, solid, made);
    });
  }
};

}   // namespace

TEST(NamingSweeps, SidesAndCapsStayWhenTheProfileGrows)
{
  Sweep sweep;
  BodyPtr body = sweep.extrude(Create::planarSheet(points({{0, 0, 0}, {4, 0, 0}, {4, 3, 0}, {0, 3, 0}, {0, 0, 0}})), 5);
  const uint32_t side = sweep.names.idOf(body, at<FACE>(body, {2, 0, 1}));
  const uint32_t top = sweep.names.idOf(body, at<FACE>(body, {2, 1, 5}));
  const uint32_t bottom = sweep.names.idOf(body, at<FACE>(body, {2, 1, 0}));
  // The corner edge stands between the first two sides, and 2.5 is half the height of 5.
  const uint32_t corner = sweep.names.idOf(body, at<EDGE>(body, {4, 0, 2.5}));
  // Higher, wider, and with a fifth side at the end.
  body =
    sweep.extrude(Create::planarSheet(points({{0, 0, 0}, {8, 0, 0}, {8, 6, 0}, {0, 6, 0}, {-2, 3, 0}, {0, 0, 0}})), 9);
  // The first four sides keep their place in the order, as the added point only puts a fifth side
  // after them. The first side now runs to x = 8 and still contains the old point, while the top
  // moves to z = 9 and the corner edge to x = 8 with its middle at 4.5.
  EXPECT_EQ(sweep.names.find(side, body), std::vector<ENTITY*>{at<FACE>(body, {2, 0, 1})});
  EXPECT_EQ(sweep.names.find(top, body), std::vector<ENTITY*>{at<FACE>(body, {2, 1, 9})});
  EXPECT_EQ(sweep.names.find(bottom, body), std::vector<ENTITY*>{at<FACE>(body, {2, 1, 0})});
  EXPECT_EQ(sweep.names.find(corner, body), std::vector<ENTITY*>{at<EDGE>(body, {8, 0, 4.5})});
}

TEST(NamingSweeps, OpenProfileNamesItsBordersAndRails)
{
  const VxArray<VxGePoint3d> line = points({{0, 0, 0}, {4, 0, 0}, {4, 3, 0}}),
                             back = points({{4, 3, 0}, {4, 0, 0}, {0, 0, 0}});
  Sweep sweep;
  BodyPtr body = sweep.extrude(Create::wireFromPoints(line), 5, {}, false);
  // Covers the bottom and top borders made by the edges and the two outer rails at the ends of the
  // line. Each place is stored with its id, since the second body has the same shape.
  const std::vector<std::pair<VxGePoint3d, uint32_t>> borders = {
    {{2, 0, 0}, sweep.names.idOf(body, at<EDGE>(body, {2, 0, 0}))},
    {{2, 0, 5}, sweep.names.idOf(body, at<EDGE>(body, {2, 0, 5}))},
    {{4, 1.5, 5}, sweep.names.idOf(body, at<EDGE>(body, {4, 1.5, 5}))},
    {{0, 0, 2.5}, sweep.names.idOf(body, at<EDGE>(body, {0, 0, 2.5}))},
    {{4, 3, 2.5}, sweep.names.idOf(body, at<EDGE>(body, {4, 3, 2.5}))}};

  // The line is drawn in the opposite direction, and its edges get the ids of the first profile.
  const BodyPtr first(Create::wireFromPoints(line)), second(Create::wireFromPoints(back));
  // The identity matrix says that the two profiles are compared where they lie, without a move
  // between them.
  const double unit[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
  std::vector<uint32_t> ids;
  SolidReevaluateUtils::generateProfileEdgesIds(first.get(), second.get(), unit, ids);
  // The first edge of the reversed line runs from (4, 3) to (4, 0), which was edge 1 of the
  // original, and its second edge was edge 0.
  EXPECT_EQ(ids, (std::vector<uint32_t>{1, 0}));
  body = sweep.extrude(Create::wireFromPoints(back), 5, ids, false);
  for (const auto& [place, id] : borders)
    EXPECT_EQ(sweep.names.find(id, body), std::vector<ENTITY*>{at<EDGE>(body, place)});
}

// References to bodies of an earlier release, in which the vertices of a profile had no numbers, must still find their
// edges.
TEST(NamingSweeps, NamesWithoutVertexNumbersFindTheirEdges)
{
  const VxArray<VxGePoint3d> line = points({{0, 0, 0}, {4, 0, 0}, {4, 3, 0}});
  Sweep sweep;
  // No ids are passed here, so the vertices have no numbers and the ids stored below have the
  // older form.
  BodyPtr body = sweep.extrude(Create::wireFromPoints(line), 5, {}, false);
  std::vector<std::pair<VxGePoint3d, uint32_t>> edges;
  for (const VxGePoint3d& place : {VxGePoint3d(2, 0, 0), {4, 1.5, 5}, {0, 0, 2.5}, {4, 0, 2.5}, {4, 3, 2.5}})
    edges.emplace_back(place, sweep.names.idOf(body, at<EDGE>(body, place)));
  // A vertex number is marked by kProfileCorner, with the position along the line in the low bits.
  constexpr uint32_t first = kProfileCorner, middle = first | 1, last = first | 2;
  // The list holds the ids of the two edges, followed by the start and end vertex of each. The
  // edges share the middle vertex, so it appears twice: first to middle, then middle to last.
  body = sweep.extrude(Create::wireFromPoints(line), 5, {0, 1, first, middle, middle, last}, false);
  for (const auto& [place, id] : edges)
    EXPECT_EQ(sweep.names.find(id, body), std::vector<ENTITY*>{at<EDGE>(body, place)}) << place.x << ' ' << place.y;
}

TEST(NamingSweeps, MirroredArcKeepsItsRails)
{
  // An arc over (0, 0) and (2, 0), and its mirror image at the line between them: both run counter-clockwise.
  const auto arc = [](bool up) {
    // The upper arc starts at (2, 0) and ends at (0, 0), the lower one the other way round. A rail
    // known only as the start of the arc would therefore jump to the opposite end.
    return Create::wireFromVxGeCurve(
      VxGeCircArc3d({1, 0, 0}, VxGeVector3d::kZAxis, VxGeVector3d::kXAxis, 1, up ? 0 : M_PI, up ? M_PI : 2 * M_PI));
  };
  class All : public IsMirroredCallback
  {
    bool isMirrored(uint32_t) override { return true; }
  } all;
  constexpr uint32_t first = kProfileCorner, last = kProfileCorner | 1;
  // The three cases tell of the mirroring in different ways: by a special edge id, by exchanged
  // vertex numbers, or by the step alone. In the second, the new start (0, 0) is called last
  // because it was the end of the upper arc.
  for (const std::vector<uint32_t>& ids :
       {std::vector<uint32_t>{kProfileIdOfMirroredArc}, {0, last, first}, {0, first, last}})
  {
    Sweep sweep;
    BodyPtr body = sweep.extrude(arc(true), 4, {}, false);
    const uint32_t rail = sweep.names.idOf(body, at<EDGE>(body, {2, 0, 2}));
    const uint32_t side = sweep.names.idOf(body, at<FACE>(body, {1, 1, 2}));
    if (ids.back() == last)   // drawings of earlier releases mark the step as mirrored instead
    {
      // This has to happen after the ids were taken and before the mirrored body is named. The
      // manager is written out and read back with each word 258 (2 | 256) replaced by 2, which is
      // how the earlier drawings store the mark.
      WordsOut written;
      sweep.names.manager.mirrorStepIds(&all, nullptr);
      sweep.names.manager.write(&written);
      constexpr uint32_t mirrored = 2, since = 256;
      std::replace(written.words.begin(), written.words.end(), mirrored | since, mirrored);
      WordsIn former(written.words);
      sweep.names.manager.read(&former);
    }
    body = sweep.extrude(arc(false), 4, ids, false);
    EXPECT_EQ(sweep.names.find(rail, body), std::vector<ENTITY*>{at<EDGE>(body, {2, 0, 2})}) << ids.size();
    EXPECT_EQ(sweep.names.find(side, body).size(), 1u);
  }
}

TEST(NamingSweeps, RevolvedAndLoftedBodiesKeepTheirNames)
{
  // The square starts at x = 1, so it stays clear of the y axis around which it is revolved.
  const auto square = [](double side, double z) {
    return Create::planarSheet(points({{1, 0, z}, {1 + side, 0, z}, {1 + side, side, z}, {1, side, z}, {1, 0, z}}));
  };
  Sweep sweep;
  const auto turn = [&](double side, double angle) {
    return sweep(square(side, 0), {}, [&](BODY* profile, BODY*& made) {
      return VxApp::revolveEntity(profile, {0, 0, 0}, VxGeVector3d::kYAxis, angle, true, made);
    });
  };
  BodyPtr body = turn(2, M_PI / 2);
  // The outer side of the square is at x = 3 and sweeps a cylinder of radius 3. A positive turn
  // about y leads from x towards negative z, so the point half a radian along has a negative z.
  const uint32_t outside = sweep.names.idOf(body, at<FACE>(body, {3 * std::cos(-0.5), 1, 3 * std::sin(-0.5)}));
  body = turn(4, 0);   // the whole way round, without caps
  // With side 4 the outer radius is 1 + 4 = 5.
  EXPECT_EQ(sweep.names.find(outside, body), std::vector<ENTITY*>{at<FACE>(body, {5, 1, 0})});

  const auto loft = [&](double side, double height) {
    // Both profiles must live until the naming is done, because their edges are read again after
    // the loft.
    const BodyPtr low(square(side, 0)), high(square(side / 2, height));
    LoftSection sections[2];
    sections[0].entity = low.get();
    sections[1].entity = high.get();
    VxArray<LoftSection*> list;
    list.append(&sections[0]);
    list.append(&sections[1]);
    LoftParams params;
    // Ruled sides run straight between the sections, so the side over y = 0 stays flat and the
    // test point lies on it at both sizes.
    params.ruled = true;
    BODY* made = nullptr;
    EXPECT_EQ(VxApp::loftProfiles(made, list, VxArray<LoftSection*>(), true, params), Velt::Ok);
    std::vector<std::vector<EDGE*>> edges(2);
    std::vector<std::vector<bool>> reversed(2);
    for (const int i : {0, 1})
      KELInterface::getProfileEdgesFromProfileBody(i ? high.get() : low.get(), edges[i], reversed[i]);
    FACE* caps[2] = {};
    EXPECT_TRUE(VxApp::getLoftBodyEndcapFaces(made, caps[0], caps[1]));
    SolidReevaluate::reevaluateLoft(&sweep.names.manager, sweep.step, made, true, false, true, caps, edges, reversed,
                                    {});
    return BodyPtr(made);
  };
  body = loft(2, 3);
  // The step already named the revolved bodies, so new ids are taken from the first loft. The
  // upper square there covers x from 1 to 2, and in the second loft x from 1 to 3, so (1.5, 0.5)
  // is inside the top both times.
  const uint32_t side = sweep.names.idOf(body, at<FACE>(body, {1.5, 0, 1}));
  const uint32_t top = sweep.names.idOf(body, at<FACE>(body, {1.5, 0.5, 3}));
  body = loft(4, 5);
  EXPECT_EQ(sweep.names.find(top, body), std::vector<ENTITY*>{at<FACE>(body, {1.5, 0.5, 5})});
  EXPECT_EQ(sweep.names.find(side, body), std::vector<ENTITY*>{at<FACE>(body, {1.5, 0, 1})});
}
