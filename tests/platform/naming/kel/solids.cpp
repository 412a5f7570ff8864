// Tests that persistent names find the right entities after booleans, fillets and rebuilds.
#include "../core/streams.h"
#include "bodies.h"
#include "costs.h"
#include "gePlane.h"
#include "kelSave.h"
#include "kernelJournal.h"

#include <algorithm>
#include <functional>

TEST(NamingSolids, FreshBoxHasOneNamePerFaceAndNoneElsewhere)
{
  Named names;
  const BodyPtr body = names.primitive(5, kelclient::box(10, 10, 10));
  EXPECT_EQ(stepsOf(body), std::vector<uint32_t>(6, 5));
  std::vector<uint32_t> steps;
  // The box is centred on the origin, so this is the middle of the edge between the faces x = 5
  // and z = 5.
  const EDGE* edge = at<EDGE>(body, {5, 0, 5});
  SolidPersSubentManager::getStepIdsFromEntity(edge, false, steps);
  EXPECT_TRUE(steps.empty());
  // With true, the edge answers for the faces beside it. Both belong to step 5, which is listed
  // once.
  SolidPersSubentManager::getStepIdsFromEntity(edge, true, steps);
  EXPECT_EQ(steps, std::vector<uint32_t>{5});
  std::vector<ENTITY*> found;
  SolidPersSubentManager::findEntitiesWithStepId(body.get(), 5, true, found);
  // Six faces, twelve edges and eight vertices; without neighbours, only the faces count. The
  // second call must replace the contents of the vector, not add to them.
  EXPECT_EQ(found.size(), 6u + 12 + 8);
  SolidPersSubentManager::findEntitiesWithStepId(body.get(), 5, false, found);
  EXPECT_EQ(found.size(), 6u);
}

TEST(NamingSolids, CutEdgeIsFoundInAWiderBox)
{
  Named names;
  const uint32_t step = names.manager.createNewStep();
  const auto box = [&](double length) { return names.primitive(step, kelclient::box(length, 10, 10)); };
  // The slot leaves pieces of length 4 at each end of the edge, from 1 to 5 and from -5 to -1 in
  // y.
  const auto isHalf = [](const ENTITY* entity, const VxGePoint3d& middle) {
    const Topo::VxKelEdge edge(entity);
    return edge.getMidPoint().isEqualTo(middle) &&
           std::fabs(edge.getStartPoint().distanceTo(edge.getEndPoint()) - 4) < 1e-9;
  };

  BodyPtr body = box(10);
  const uint32_t whole = names.idOf(body, at<EDGE>(body, {5, 0, 5}));
  // The tool reaches from 3 to 7 in x and from -1 to 1 in y, so it cuts the middle out of the edge
  // and leaves pieces around y = 3 and y = -3.
  body = combine(std::move(body), boxAt({5, 0, 0}, 4, 2, 20), Bool::subtract);
  std::vector<ENTITY*> found = names.find(whole, body);
  ASSERT_EQ(found.size(), 2u);
  // The order of the two is open, so exactly one of them must be the piece at y = 3.
  EXPECT_NE(isHalf(found[0], {5, 3, 5}), isHalf(found[1], {5, 3, 5}));
  const uint32_t half = names.idOf(body, at<EDGE>(body, {5, 3, 5}));

  // The box now ends at x = 6, and the slot moves with the edge. It is built with the same step,
  // or the old names could not match.
  BodyPtr wider = combine(box(12), boxAt({6, 0, 0}, 4, 2, 20), Bool::subtract);
  EXPECT_EQ(names.find(whole, wider).size(), 2u);
  found = names.find(half, wider);
  ASSERT_EQ(found.size(), 1u);
  EXPECT_TRUE(isHalf(found[0], {6, 3, 5}));

  names.manager.deleteStep(step);
  EXPECT_EQ(names.find(whole, wider).size(), 2u) << "an id outlives its step";

  // This tool is wider than the box in y, so it takes the whole edge and no piece is left to find.
  const BodyPtr gone = combine(std::move(wider), boxAt({6, 0, 0}, 4, 20, 20), Bool::subtract);
  EXPECT_TRUE(names.find(whole, gone).empty());
  EXPECT_TRUE(names.find(half, gone).empty());
}

TEST(NamingSolids, MergedFacesCarryBothNames)
{
  Named names;
  // The boxes touch at x = 5. Their four pairs of side faces lie in common planes and merge, while
  // the two end faces stay single.
  BodyPtr body = combine(names.primitive(1, boxAt({0, 0, 0}, 10, 10, 10)),
                         names.primitive(2, boxAt({10, 0, 0}, 10, 10, 10)), Bool::unite);
  // The first round checks the fresh union, the second the body after cleaning, which must not
  // lose or repeat a name.
  for (int cleaned : {0, 1})
  {
    std::vector<FACE*> faces;
    KELInterface::getAllBodyFacesEdgesVertices(body.get(), &faces, nullptr, nullptr);
    ASSERT_EQ(faces.size(), 6u);
    size_t both = 0;
    std::vector<uint32_t> steps;
    for (const FACE* face : faces)
    {
      SolidPersSubentManager::getStepIdsFromEntity(face, false, steps);
      both += steps == std::vector<uint32_t>{1, 2};
    }
    EXPECT_EQ(both, 4u) << cleaned;
    // Four merged faces with two names each and two end faces with one make 10.
    EXPECT_EQ(stepsOf(body).size(), 10u);
    EXPECT_EQ(VxApp::cleanEntity(body.get()), Velt::Ok);
  }
  // Looks up entities of the union in the second box alone. A merged face corresponds to that box's part of it. Only entities that
  // the union has removed have no counterpart.
  const BodyPtr alone = names.primitive(2, boxAt({10, 0, 0}, 10, 10, 10));
  const auto find = [](const ENTITY* entity, const BodyPtr& other) {
    std::vector<ENTITY*> found;
    SolidPersSubentManager::findEntitiesInOtherBody(entity, other.get(), found);
    return found;
  };
  // The third pair shows the difference in place: the merged edge runs from -5 to 15 and has its
  // middle at x = 5, but its part in the second box has it at x = 10.
  const std::pair<ENTITY*, ENTITY*> pairs[] = {{at<FACE>(body, {0, 0, 5}), at<FACE>(alone, {10, 0, 5})},
                                               {at<EDGE>(body, {15, 0, 5}), at<EDGE>(alone, {15, 0, 5})},
                                               {at<EDGE>(body, {5, 5, 5}), at<EDGE>(alone, {10, 5, 5})},
                                               {at<VERTEX>(body, {15, 5, 5}), at<VERTEX>(alone, {15, 5, 5})}};
  for (const auto& [united, single] : pairs)
  {
    EXPECT_EQ(find(united, alone), std::vector<ENTITY*>{single});
    EXPECT_EQ(find(single, body), std::vector<ENTITY*>{united});
  }
  // This edge lay where the boxes met, so the union has no trace of it.
  EXPECT_TRUE(find(at<EDGE>(alone, {5, 0, 5}), body).empty());
}

TEST(NamingSolids, PartsOfASplitFaceKeepItsName)
{
  Named names;
  BodyPtr body = names.primitive(1, kelclient::box(10, 10, 10));
  const uint32_t top = names.idOf(body, at<FACE>(body, {0, 0, 5}));
  // Cuts a groove of width 2 and depth 1 along y, which leaves two strips of the top face, from -5
  // to -1 and from 1 to 5 in x.
  body = combine(std::move(body), boxAt({0, 0, 5}, 2, 20, 2), Bool::subtract);
  EXPECT_EQ(names.find(top, body).size(), 2u);
  names.idOf(body, at<FACE>(body, {3, 0, 5}));
  names.idOf(body, at<VERTEX>(body, {1, 5, 5}));
  names.idOf(body, at<EDGE>(body, {3, 5, 5}));

  // The faces that the cut has made have no names yet. They get the next ordinals, and so do the faces of a later cut.
  EXPECT_FALSE(SolidReevaluateUtils::doesBodyHaveMandatoryExplicitIds(body.get()));
  SolidReevaluateUtils::assignMandatoryExplicitIdsToEntitiesWithoutAny(body.get(), 7);
  // The side of the groove at x = 1 reaches from z = 4 to z = 5, so this is its middle.
  const FACE* wall = at<FACE>(body, {1, 0, 4.5});
  const uint32_t first = names.idOf(body, wall);
  body = combine(std::move(body), boxAt({0, 0, -5}, 2, 20, 2), Bool::subtract);
  SolidReevaluateUtils::assignMandatoryExplicitIdsToEntitiesWithoutAny(body.get(), 7);
  EXPECT_TRUE(SolidReevaluateUtils::doesBodyHaveMandatoryExplicitIds(body.get()));
  // If the ordinals started again with the second groove, this name would find a face of each
  // groove.
  EXPECT_EQ(names.find(first, body).size(), 1u);
}

namespace {

// Rounds the edges with one radius and names the new faces after the step. The annotations tie the
// three stages together: they are prepared before the fillet, handed to it while it works, and
// read afterwards to give the names. A failed fillet ends only this function, not the test that
// called it.
void round(Named& names, uint32_t step, const BodyPtr& body, double radius, const std::vector<EDGE*>& edges)
{
  const VxArray<double> none;
  VxArray<double> radii;
  radii.append(radius);
  VxArray<EDGE*> rounded;
  for (EDGE* edge : edges)
    rounded.append(edge);
  VxDbKel::BlendAnnotations annotations(body.get(), 1);
  SolidReevaluate::preReevaluateBlend(&names.manager, step, &annotations);
  VxApp::FilletEdges fillet;
  fillet.setAnnotationHandler(&annotations);
  bool changed = false;
  ASSERT_EQ(fillet.compute(rounded, radii, none, none, {}, {}, {}, {}, nullptr, &changed), Velt::Ok);
  SolidReevaluate::reevaluateBlend(&names.manager, step, &annotations);
  EXPECT_TRUE(SolidReevaluateUtils::doesBodyHaveMandatoryExplicitIds(body.get()));
}

}   // namespace

TEST(NamingSolids, FilletFaceIsKnownByItsEdge)
{
  Named names;
  const uint32_t box = names.manager.createNewStep(), fillet = names.manager.createNewStep();
  BodyPtr body = names.primitive(box, kelclient::box(10, 10, 10));
  round(names, fillet, body, 1, {at<EDGE>(body, {5, 0, 5})});
  // A fillet of radius 1 takes a square of side 1 less a quarter circle off the section, along a
  // length of 10.
  EXPECT_NEAR(Topo::VxKelBody(body.get()).getVolume(1e-9), 1000 - 10 * (1 - M_PI / 4), 1e-6);
  // The axis of the fillet lies at x = z = 4, and its surface is 1 away from it at 45 degrees,
  // which gives about 4.707.
  const double onBlend = 4 + std::sqrt(0.5);
  const uint32_t blend = names.idOf(body, at<FACE>(body, {onBlend, 0, onBlend}));

  // The fillet is made again with another radius, together with other edges that are listed before it and meet it in a corner. It
  // must keep its name.
  const std::vector<VxGePoint3d> others = {{-5, 0, 5}, {0, 5, 5}, {5, 5, 0}};
  // From the second round on, the edge at (0, 5, 5) meets the named one in the corner (5, 5, 5).
  for (size_t count = 1; count <= others.size(); ++count)
  {
    body = names.primitive(box, kelclient::box(10, 10, 10));
    std::vector<EDGE*> edges;
    for (size_t i = 0; i < count; ++i)
      edges.push_back(at<EDGE>(body, others[i]));
    edges.push_back(at<EDGE>(body, {5, 0, 5}));
    round(names, fillet, body, 2, edges);
    const std::vector<ENTITY*> found = names.find(blend, body);
    ASSERT_EQ(found.size(), 1u) << count;
    // With radius 2 the axis moves to 3, and the middle of the surface lies at 3 + 2 * sqrt(0.5),
    // about 4.414.
    const double there = 3 + std::sqrt(2.0);
    EXPECT_EQ(found[0], at<FACE>(body, {there, 0, there}));
  }
}

TEST(NamingSolids, FilletOfOneHalfKeepsItsNameWhenTheOtherJoins)
{
  Named names;
  const uint32_t step = names.manager.createNewStep(), fillet = names.manager.createNewStep();
  // The slot splits the edge into two halves that lie between the same two faces, so the faces
  // alone cannot tell their fillets apart.
  const auto slotted = [&] {
    return combine(names.primitive(step, kelclient::box(10, 10, 10)), boxAt({5, 0, 0}, 4, 2, 20), Bool::subtract);
  };
  BodyPtr body = slotted();
  round(names, fillet, body, 1, {at<EDGE>(body, {5, 3, 5})});
  const double onBlend = 4 + std::sqrt(0.5);
  const uint32_t blend = names.idOf(body, at<FACE>(body, {onBlend, 3, onBlend}));
  body = slotted();
  // The other half is listed first, so a name that went by the order of the list would now find
  // the wrong fillet.
  round(names, fillet, body, 1, {at<EDGE>(body, {5, -3, 5}), at<EDGE>(body, {5, 3, 5})});
  EXPECT_EQ(names.find(blend, body), std::vector<ENTITY*>{at<FACE>(body, {onBlend, 3, onBlend})});

  // Without the slot, the fillet is a single face along the whole edge. Its old name must find this face, and the name of this face
  // must find both parts of the fillet beside the slot.
  const BodyPtr uncut = names.primitive(step, kelclient::box(10, 10, 10));
  round(names, fillet, uncut, 1, {at<EDGE>(uncut, {5, 0, 5})});
  EXPECT_EQ(names.find(blend, uncut), std::vector<ENTITY*>{at<FACE>(uncut, {onBlend, 3, onBlend})});
  const uint32_t whole = names.idOf(uncut, at<FACE>(uncut, {onBlend, 3, onBlend}));
  // The body here is the one with both halves rounded; the single face of the uncut box
  // corresponds to both of them.
  EXPECT_EQ(names.find(whole, body).size(), 2u);
}

TEST(NamingSolids, BodiesBuiltAlikeDifferInTheirStepsAlone)
{
  std::vector<ExplicitIds> names[2];
  for (const int i : {0, 1})
  {
    Named manager;
    // The second row has other numbers in another order: the first box has the smallest step in
    // one body and the largest in the other. Names that depend on the order of the numbers would
    // differ.
    const uint32_t steps[2][3] = {{1, 2, 3}, {8, 4, 6}};
    BodyPtr body = combine(manager.primitive(steps[i][0], boxAt({0, 0, 0}, 10, 10, 10)),
                           manager.primitive(steps[i][1], boxAt({10, 0, 0}, 10, 10, 10)), Bool::unite);
    // The groove from 4 to 6 in x splits the long top edge into pieces with their middles at -0.5
    // and 10.5, and both are rounded below.
    body = combine(std::move(body), boxAt({5, 0, 5}, 2, 20, 2), Bool::subtract);
    SolidReevaluateUtils::assignMandatoryExplicitIdsToEntitiesWithoutAny(body.get(), steps[i][1]);
    round(manager, steps[i][2], body, 1,
          {at<EDGE>(body, {-0.5, 5, 5}), at<EDGE>(body, {15, 0, 5}), at<EDGE>(body, {10.5, 5, 5})});
    for (const ENTITY* entity : entitiesOf(body))
    {
      KELInterface::getExplicitIdsFromEntity(entity, names[i].emplace_back());
      // Replaces each step by its place in the row, so both 1 and 8 become 0. A step that is not
      // in the row becomes 3.
      for (ExplicitId& name : names[i].back())
        name.step = uint32_t(std::find(steps[i], steps[i] + 3, name.step) - steps[i]);
    }
  }
  // The lists follow the order of entities in the bodies, so this order must agree too.
  EXPECT_EQ(names[0], names[1]);
}

TEST(NamingSolids, IdsOutliveAFile)
{
  Named names;
  const uint32_t box = names.manager.createNewStep(), fillet = names.manager.createNewStep();
  const BodyPtr body =
    combine(names.primitive(box, kelclient::box(10, 10, 10)), boxAt({5, 0, 0}, 4, 2, 20), Bool::subtract);
  round(names, fillet, body, 1, {at<EDGE>(body, {5, 3, 5})});
  std::vector<uint32_t> ids;
  for (const ENTITY* entity : entitiesOf(body))
    ids.push_back(names.idOf(body, entity));

  // A string serves as the file, and place is the position from which the restore reads, moved by
  // its read and seek callbacks.
  std::string bytes;
  size_t place = 0;
  ENTITY* saved[] = {body.get()};
  ASSERT_TRUE(Base::saveEntities(
    saved, 1,
    [&](const void* data, int count) { return bytes.append(static_cast<const char*>(data), count), Velt::Ok; }, L"", 1,
    0, 0));
  std::vector<ENTITY*> restored;
  int version = 0, error = 0;
  ASSERT_TRUE(
    Base::restoreEntities({[&](void* buffer, int count) {
                             // Near the end, copy returns fewer bytes than asked for, and place
                             // moves only by what was read.
                             place += bytes.copy(static_cast<char*>(buffer), count, place);
                             return Velt::Ok;
                           },
                           [&](long offset, int) { return long(place = offset); }, [&] { return long(place); }},
                          restored, &version, error, 0));
  const BodyPtr again(static_cast<BODY*>(restored.at(0)));
  WordsOut words;
  names.manager.write(&words);
  // The names are read back too, so the lookups below rest on nothing but saved data.
  Named reader;
  WordsIn in(words.words);
  reader.manager.read(&in);
  const std::vector<ENTITY*> entities = entitiesOf(again);
  // Entities are paired by index, so the file must keep their number and order.
  ASSERT_EQ(entities.size(), ids.size());
  for (size_t i = 0; i < ids.size(); ++i)
    EXPECT_EQ(reader.find(ids[i], again), std::vector<ENTITY*>{entities[i]}) << i;
}

TEST(NamingSolids, CopyInTheSameDrawingSharesNoStepAndMeansTheSame)
{
  Named names;
  const uint32_t one = names.manager.createNewStep(), two = names.manager.createNewStep(),
                 fillet = names.manager.createNewStep();
  // The second box spans -1 to 9 on each axis and overlaps a corner of the first. The edges used
  // below lie outside the overlap and stay whole.
  const BodyPtr body = combine(names.primitive(one, boxAt({0, 0, 0}, 10, 10, 10)),
                               names.primitive(two, boxAt({4, 4, 4}, 10, 10, 10)), Bool::unite);
  round(names, fillet, body, 1, {at<EDGE>(body, {-5, 0, 5}), at<EDGE>(body, {9, 4, 9})});
  const uint32_t edge = names.idOf(body, at<EDGE>(body, {9, 4, -1}));

  ENTITY* copied = nullptr;
  ASSERT_TRUE(Base::copyWithOwner(body.get(), copied));
  const BodyPtr copy(static_cast<BODY*>(copied));
  SolidCloner cloner(&names.manager, &names.manager);
  cloner.mode = 2;
  // The steps are cloned in mode 2, and then the name that refers to them.
  for (uint32_t id : {one, two, fillet})
    cloner.cloneId(id);
  const uint32_t edgeClone = cloner.cloneId(edge);
  cloner.mode = 0;
  cloner.prepareCloning();
  cloner.remapStepIdsInClonedBody(copy.get());
  // The second call is on purpose: steps that have been replaced must not be replaced again.
  cloner.remapStepIdsInClonedBody(copy.get());

  const std::vector<uint32_t> originals = stepsOf(body), clones = stepsOf(copy);
  ASSERT_EQ(originals.size(), clones.size());
  // The copy keeps the order of names, so each step is compared with the clone of the one at the
  // same place.
  for (size_t i = 0; i < clones.size(); ++i)
    EXPECT_EQ(clones[i], cloner.cloneId(originals[i]));
  EXPECT_TRUE(std::none_of(clones.begin(), clones.end(), [&](uint32_t step) {
    return std::find(originals.begin(), originals.end(), step) != originals.end();
  }));
  EXPECT_TRUE(SolidPersSubentManager::isValidBody(&names.manager, copy.get()));
  // Original and copy have the same shape, so only the steps keep the two ids apart: each must
  // find nothing in the other body.
  EXPECT_EQ(names.find(edgeClone, copy), std::vector<ENTITY*>{at<EDGE>(copy, {9, 4, -1})});
  EXPECT_TRUE(names.find(edge, copy).empty());
  EXPECT_TRUE(names.find(edgeClone, body).empty());
}

TEST(NamingSolids, ExplicitBodyKeepsItsNamesWhenItBecomesAPrimitive)
{
  Named names;
  const BodyPtr body = names.primitive(names.manager.createNewStep(), kelclient::box(10, 10, 10));
  const uint32_t face = names.idOf(body, at<FACE>(body, {0, 0, 5}));
  SolidPersSubentManager::convertToPrimitive(&names.manager, body.get(), 0);
  // The six faces had one name each. The conversion adds another six and keeps the old ones,
  // through which the id is still found.
  EXPECT_EQ(stepsOf(body).size(), 12u);
  EXPECT_EQ(names.find(face, body).size(), 1u);
}

// --- whole bodies built again ---

namespace {

// Makes a cylinder with its middle at the center. Equal radii turn the frustum into a cylinder
// along z, and the matrix then lays z along the axis. The axis must have unit length, or the body
// would be scaled.
BodyPtr cylinder(const VxGePoint3d& center, const VxGeVector3d& axis, double radius, double height)
{
  BODY* body = nullptr;
  EXPECT_EQ(VxApp::frustum(height, radius, radius, radius, body), Velt::Ok);
  // Any direction across the axis will do; the cross product completes a right-handed system, so
  // the body is not mirrored.
  const VxGeVector3d side = axis.perpVector();
  VxGeMatrix3d place;
  place.setCoordSystem(center, side, axis.crossProduct(side), axis);
  EXPECT_TRUE(Base::transformBody(body, place));
  return BodyPtr(body);
}

}   // namespace

// The sizes are chosen so that each body keeps its faces, edges and vertices while its measures
// change. The entities can then be paired by index with those of the first build.
TEST(NamingSolids, EveryEntityIsFoundWhenSizesChange)
{
  const VxGeVector3d x = VxGeVector3d::kXAxis, y = VxGeVector3d::kYAxis, z = VxGeVector3d::kZAxis;
  using Tools = std::vector<BodyPtr>;
  const struct
  {
    const char* what;
    Bool operation;
    std::function<Tools(double)> bodies;   // makes the tools, enlarged by the argument
  } cases[] = {
    {"slots", Bool::subtract,
     [&](double by) {
       Tools tools;
       tools.push_back(kelclient::box(10 + by, 10, 10));
       // The slots are 3 apart and at most 1.5 wide, so they never run into each other.
       for (const double at : {-3, 0, 3})
         tools.push_back(boxAt({0, at, 5}, 20, 1 + by / 2, 2));
       return tools;
     }},
    {"a bored shaft", Bool::subtract,
     [&](double by) {
       Tools tools;
       tools.push_back(cylinder({0, 0, 0}, z, 3 + by, 10));
       // The bore also moves off the middle, by 0.1 when the argument is 1, so the symmetry of the
       // first build does not last.
       tools.push_back(cylinder({0, by / 10, 0}, x, 1 + by / 2, 20));
       return tools;
     }},
    {"crossing shafts", Bool::unite,
     [&](double by) {
       Tools tools;
       // Both radii stay at 3 and only the length of the second shaft changes, so the curves where
       // they cross keep their pattern.
       tools.push_back(cylinder({0, 0, 0}, z, 3, 10));
       tools.push_back(cylinder({0, 0, 0}, y, 3, 10 + by));
       return tools;
     }},
    {"a cube with round corners", Bool::intersect,
     [&](double by) {
       BODY* ball = nullptr;
       // The radius goes from 6.3 to 7. This is more than 5, the distance of the cube's faces, and
       // less than 7.07, that of its edges, so the ball always cuts a circle out of each face and
       // never reaches an edge.
       EXPECT_EQ(VxApp::sphere({0, 0, 0}, 6.5 + by / 2, ball), Velt::Ok);
       Tools tools;
       tools.push_back(kelclient::box(10, 10, 10));
       tools.emplace_back(ball);
       return tools;
     }},
    {"boxes across a corner", Bool::unite,
     [&](double by) {
       Tools tools;
       tools.push_back(kelclient::box(10, 10, 10));
       // The second box keeps sticking out of the corner (5, 5, 5) for all sizes: its lower corner
       // stays inside the first box.
       tools.push_back(boxAt({5, 5, 5 + by}, 10, 8 + by, 10));
       return tools;
     }},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.what);
    Named names;
    const auto build = [&](double by) {
      BodyPtr body;
      uint32_t step = 1;
      // Tools get the steps 1, 2, 3 in the order of the list, so each has the same step in every
      // build. The first one becomes the body that the others are combined with.
      for (BodyPtr& tool : one.bodies(by))
      {
        BodyPtr named = names.primitive(step++, std::move(tool));
        body = body ? combine(std::move(body), std::move(named), one.operation) : std::move(named);
      }
      return body;
    };
    const BodyPtr first = build(0);
    std::vector<uint32_t> ids;
    for (const ENTITY* entity : entitiesOf(first))
      ids.push_back(names.idOf(first, entity));
    // Slightly larger, much larger and smaller than the first build.
    for (const double by : {0.3, 1.0, -0.4})
    {
      const BodyPtr again = build(by);
      const std::vector<ENTITY*> entities = entitiesOf(again);
      ASSERT_EQ(entities.size(), ids.size());
      for (size_t i = 0; i < ids.size(); ++i)
        EXPECT_EQ(names.find(ids[i], again), std::vector<ENTITY*>{entities[i]}) << i;
    }
  }
}

// Two entities lie between the same faces, and one of them is cut away. Its name must not find the remaining one, not even in a
// mirrored body.
TEST(NamingSolids, WhatIsCutAwayIsNotTakenForItsCounterpart)
{
  Named names;
  // The cylinder stands on the face x = 5 from z = 0 upwards and cuts a half-round groove into the
  // upper half of the box. Its two sides, at y = 1 and y = -1, lie between the same faces.
  const BodyPtr slotted = combine(names.primitive(1, kelclient::box(10, 10, 10)),
                                  names.primitive(2, cylinder({5, 0, 5}, VxGeVector3d::kZAxis, 1, 10)), Bool::subtract);
  const auto partsOf = [&](const BodyPtr& body, double y) {
    // The lower end of the groove's side and the middle of its straight edge, which runs from z =
    // 0 to z = 5.
    return std::vector<ENTITY*>{at<VERTEX>(body, {5, y, 0}), at<EDGE>(body, {5, y, 2.5})};
  };
  std::vector<uint32_t> left, gone;
  for (const ENTITY* part : partsOf(slotted, 1))
    left.push_back(names.idOf(slotted, part));
  for (const ENTITY* part : partsOf(slotted, -1))
    gone.push_back(names.idOf(slotted, part));

  BodyPtr mirrored(Topo::VxKelBody(slotted.get()).copy());
  ASSERT_TRUE(Base::transformBody(mirrored.get(), VxGeMatrix3d::mirroring(VxGePlane({}, VxGeVector3d::kYAxis))));
  // Takes away everything below y = 0, and with it the side of the groove at y = -1.
  const BodyPtr half = combine(BodyPtr(Topo::VxKelBody(slotted.get()).copy()),
                               names.primitive(3, boxAt({0, -5, 0}, 20, 10, 20)), Bool::subtract);
  for (const size_t i : {0, 1})
  {
    EXPECT_EQ(names.find(left[i], half), std::vector<ENTITY*>{partsOf(half, 1)[i]});
    EXPECT_TRUE(names.find(gone[i], half).empty());
    // Mirroring turns y = 1 into y = -1, so each name must now be found on the opposite side,
    // where its own entity has gone.
    EXPECT_EQ(names.find(left[i], mirrored), std::vector<ENTITY*>{partsOf(mirrored, -1)[i]});
    EXPECT_EQ(names.find(gone[i], mirrored), std::vector<ENTITY*>{partsOf(mirrored, 1)[i]});
  }
}

// Both rims of a hole lie between the same two faces. They must keep their names when the hole moves across a seam, which changes
// the order of edges in the body.
TEST(NamingSolids, RimsOfAHoleAreToldApartWhereverItGoes)
{
  const auto ball = [](BODY*& body) { return VxApp::sphere({0, 0, 0}, 10, body); };
  const auto ring = [](BODY*& body) { return VxApp::torus({0, 0, 0}, 10, 3, body); };
  using Make = std::function<Velt::ErrorStatus(BODY*&)>;
  // The two shapes are tested with sharp rims and with rounded ones, where the names of the fillet
  // faces must be told apart as well.
  for (const auto& [make, isRounded] : {std::pair<Make, bool>(ball, false), {ball, true}, {ring, false}, {ring, true}})
  {
    Named names;
    // Structured bindings cannot be captured by name alone in C++17, so they are captured through
    // initializers.
    const auto drilled = [&, &make = make, isRounded = isRounded](double aside) {
      BODY* whole = nullptr;
      EXPECT_EQ(make(whole), Velt::Ok);
      BodyPtr body = combine(names.primitive(1, BodyPtr(whole)),
                             names.primitive(2, cylinder({0, aside, 0}, VxGeVector3d::kXAxis, 1, 40)), Bool::subtract);
      std::vector<EDGE*> rims;
      KELInterface::getAllBodyFacesEdgesVertices(body.get(), nullptr, &rims, nullptr);
      if (isRounded)
        round(names, 3, body, 0.1, rims);
      return body;
    };
    // Reduces a part to a number that tells the rims apart, since they differ in x. What has no
    // loops gives the x of its start point; a face gives the sum over its loops, so a face that
    // reaches both rims of the ball comes out near 0.
    const auto placeOf = [](const ENTITY* part) {
      const std::vector<Topo::VxKelLoop> loops = Topo::VxKelFace(part).getLoops();
      double place = loops.empty() ? Topo::VxKelEdge(part).getStartPoint().x : 0;
      for (const Topo::VxKelLoop& loop : loops)
        place += loop.getEdges()[0].getStartPoint().x;
      return place;
    };
    // The hole goes from y = -0.5 to y = 0.5. By symmetry its rims keep their x, so a part must be
    // found at its old place, or at the negated one in the mirrored body.
    const BodyPtr first = drilled(-0.5), moved = drilled(0.5), mirrored = drilled(0.5);
    ASSERT_TRUE(Base::transformBody(mirrored.get(), VxGeMatrix3d::mirroring(VxGePlane({}, VxGeVector3d::kXAxis))));
    std::vector<std::pair<uint32_t, double>> parts;
    uint32_t edges = 0;
    for (ENTITY* part : entitiesOf(first))
    {
      parts.emplace_back(names.idOf(first, part), placeOf(part));
      if (isRounded || !KELInterface::castToEdge(part))
        continue;
      // Makes a copy of the record without its line, which leaves the rank, here the place among
      // the body's edges, to tell the rims apart. It must still lead to the same edge.
      PersSubentRecord ofEarlierRelease = *names.manager.persSubent(parts.back().first);
      ofEarlierRelease.line = 0;
      ofEarlierRelease.rank = edges++;
      EXPECT_EQ(names.find(names.manager.addPersSubent(ofEarlierRelease), first), std::vector<ENTITY*>{part});
    }
    // The lookups use a manager that was read from a stream, so whatever tells the rims apart must
    // be part of the written data.
    Named reader;
    WordsOut words;
    names.manager.write(&words);
    WordsIn in(words.words);
    reader.manager.read(&in);
    for (const auto& [id, place] : parts)
      for (const auto& [body, way] : {std::pair(&moved, 1), {&mirrored, -1}})
      {
        const std::vector<ENTITY*> found = reader.find(id, *body);
        ASSERT_EQ(found.size(), 1u);
        // On the torus the rims lie near 7 and 13 on either side, so 0.5 leaves no room for a
        // mix-up.
        EXPECT_NEAR(placeOf(found[0]), way * place, 0.5);
      }
  }
}

// Fillets that were named by an earlier release must keep their names.
TEST(NamingSolids, FilletsNamedByEarlierReleasesKeepTheirNames)
{
  const auto isOnLine = [](const ExplicitId& parent) { return parent.step == 0 && parent.a == 2; };
  for (const bool wasCountedByBody : {false, true})
  {
    Named names;
    // Puts an entry of the older form under the fillet's step before the fillet is made.
    if (wasCountedByBody)
      names.manager.sourceNumber(3, {{0, 0, 1}});
    BODY* ball = nullptr;
    ASSERT_EQ(VxApp::sphere({0, 0, 0}, 10, ball), Velt::Ok);
    const BodyPtr body = combine(names.primitive(1, BodyPtr(ball)),
                                 names.primitive(2, cylinder({0, 0, 0}, VxGeVector3d::kXAxis, 1, 40)), Bool::subtract);
    round(names, 3, body, 0.1, {Topo::VxKelBody(body.get()).getEdges()[0].entity()});
    // With the older entry present, the fillet must go on being named that way, so no parent of
    // the line form may appear. Without it, there must be one.
    EXPECT_NE(names.manager.isNamedFrom(3, isOnLine), wasCountedByBody);
  }
}

// A torus drilled right through has four rims between the same two faces. To number them, each rim is projected onto the wall of
// the hole once, not once for every other rim: on a screw thread, a single projection takes milliseconds.
TEST(NamingSolids, EdgesBetweenTheSameFacesAreMeasuredOnce)
{
  Named names;
  BODY* ring = nullptr;
  ASSERT_EQ(VxApp::torus({0, 0, 0}, 10, 3, ring), Velt::Ok);
  const BodyPtr body = combine(names.primitive(1, BodyPtr(ring)),
                               names.primitive(2, cylinder({0, 0, 0}, VxGeVector3d::kXAxis, 1, 40)), Bool::subtract);
  // Counts the calls of paramOf while the first rim is rounded.
  const int asked =
    timesAsked("paramOf", [&] { round(names, 3, body, 0.1, {Topo::VxKelBody(body.get()).getEdges()[0].entity()}); });
  // A count of zero would mean that nothing was measured, and the limit below would then prove
  // nothing.
  EXPECT_GT(asked, 0);
  // With four rims, this allows ten calls for each.
  EXPECT_LE(asked, 40);
}

TEST(NamingSolids, ResolvingGrowsInLineWithTheFaces)
{
  // A prism with many sides and an id for one of its edges, ready to be looked up again and again.
  struct Prism
  {
    explicit Prism(int sides)
    {
      VxArray<VxGePoint3d> outline;
      // There is one point more than sides. The remainder makes the last point exactly equal to
      // the first, which the rounding of cos and sin at a full turn would not.
      for (int i = 0; i <= sides; ++i)
        outline.append(
          {100 * std::cos(2 * M_PI * (i % sides) / sides), 100 * std::sin(2 * M_PI * (i % sides) / sides), 0});
      BODY* made = nullptr;
      EXPECT_EQ(VxApp::extrudeEntity(Create::planarSheet(outline), {}, {0, 0, 5}, true, made), Velt::Ok);
      body = names.primitive(1, BodyPtr(made));
      // Names the last edge in the body.
      id = names.idOf(body, Topo::VxKelBody(made).getEdges().back().entity());
    }
    void resolve() { EXPECT_EQ(names.find(id, body).size(), 1u); }

    Named names;
    BodyPtr body;
    uint32_t id = 0;
  };
  // With their two end faces, the prisms have 100 and 900 faces, hence the factor 9 below.
  Prism small(98), large(898);
  EXPECT_TRUE(growsLinearly(
    9, [&] { large.resolve(); }, [&] { small.resolve(); }, 10));
}
