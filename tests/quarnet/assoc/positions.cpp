// Tests of entities that are kept at a position, and of copies that follow their sources.
#include "assoc/actions/dbAssocCloneAndPositionEntityActionBody.h"
#include "assoc/actions/dbAssocPositionEntityActionBody.h"
#include "assoc/dbAssocPathBasedSurfaceActionBody.h"
#include "assoc/params/dbAssocCoordSystemActionParam.h"
#include "followedCurves.h"
#include "liveCuts.h"
#include "naming/dbAssocPersSubentManager.h"

namespace {

using Positions = Actions;

// Returns the highest planar face whose normal is +z.
VxDbSubentId topOf(const VxDbObjectId& id)
{
  const VxDbObjectPointer<VxDb3dSolid> solid(id);
  VxDbSubentId top;
  // Lies below the faces of these small test bodies, so the first match is taken. Without a match
  // the result is a null id.
  double height = -1e9;
  for (const auto& face : VxModeler::Topo::VxKelBody(solid->getLockedKELBody()).getFaces())
  {
    VxGePoint3d point;
    VxGeVector3d normal;
    if (face.isPlanar(&point, &normal) && normal.isEqualTo(VxGeVector3d::kZAxis) && point.z > height)
    {
      height = point.z;
      // The id must be found while the body is locked, since the face belongs to that body.
      top = solid->internalSubentId(face.entity());
    }
  }
  solid->unlockKELBody();
  return top;
}

VxDbCoordSystemRef onTopOf(const VxDbObjectId& id)
{
  // The array below points to this local object, so the pointers are good only until the function
  // returns.
  VxDbFaceRef face(VxDbFullSubentPath(id, topOf(id)));
  VxArray<VxDbSubentRef*> parts;
  parts.append(&face);
  return VxDbCoordSystemRef(VxGeMatrix3d::kIdentity, parts);
}

// Builds a coordinate system from bare points, in their order: the first is the origin, the second
// gives the x direction and the third the side of y.
VxDbCoordSystemRef through(std::initializer_list<VxGePoint3d> points)
{
  // The vector gets its full size at once. If it grew after the pointers were taken, they would
  // dangle.
  std::vector<VxDbVertexRef> vertices(points.begin(), points.end());
  VxArray<VxDbSubentRef*> parts;
  for (VxDbVertexRef& vertex : vertices)
    parts.append(&vertex);
  return VxDbCoordSystemRef(VxGeMatrix3d::kIdentity, parts);
}

VxGePoint3d centreOf(const VxDbObjectId& id)
{
  VxDbExtents extents;
  const VxDbObjectPointer<VxDbEntity> entity(id);
  // A missing entity or one without extents yields a far-off point, so that a comparison with an
  // expected centre fails instead of passing by chance.
  if (!entity || entity->getGeomExtents(extents))
    return {1e9, 0, 0};
  return extents.minPoint() + (extents.maxPoint() - extents.minPoint()) / 2;
}

#define EXPECT_CENTRE(id, ...) EXPECT_TRUE(centreOf(id).isEqualTo(VxGePoint3d(__VA_ARGS__), VxGeTol(1e-3)))

}   // namespace

// The top of the box is laid on the top of the plate, without turning the box over.
TEST_F(Positions, AnEntityFollowsAFace)
{
  const VxDbObjectId box = postBox(drawing, 10, 10, 10), plate = postBox(drawing, 20, 20, 2);
  // The plate is 2 thick and centred, so moving it by -1 brings its top to z = 0. The top of the
  // box belongs there, which puts the centre of the box at -5.
  move(plate, {30, 0, -1});
  VxDbObjectId action;
  command([&] {
    EXPECT_EQ(VxDbAssocPositionEntityActionBody::createInstance(listOf({box}), onTopOf(box), onTopOf(plate), action),
              0);
  });
  EXPECT_CENTRE(box, 30, 0, -5);
  move(plate, {0, 7, 0});
  EXPECT_CENTRE(box, 30, 7, -5);
  // The source system lies on the box itself and has moved with it. Evaluating again must find the
  // two faces together and not add the move a second time.
  EXPECT_EQ(VxDbAssocManager::evaluateTopLevelNetwork(&drawing), 0);
  EXPECT_CENTRE(box, 30, 7, -5);
  // The position belongs to the action, so a box that is moved away by itself is brought back.
  move(box, {100, 0, 0});
  EXPECT_CENTRE(box, 30, 7, -5);
  // The first undo takes back the move of the box, the second that of the plate along y.
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_CENTRE(box, 30, 0, -5);

  ASSERT_EQ(drawing.saveDrawing(file("positions")), 0);
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(file("positions")), 0);
  // The group makes the move one finished edit of the drawing that was read. The box must have
  // followed once it ends: -5 + 3 = -2.
  vxdbBeginUndoGroup(&read);
  VxDbObjectPointer<VxDbEntity>(counterpart(read, plate), VxDb::kForWrite)
    ->transformBy(VxGeMatrix3d::translation({0, 0, 3}));
  vxdbEndUndoGroup(&read);
  EXPECT_CENTRE(counterpart(read, box), 30, 0, -2);
}

TEST_F(Positions, EntitiesLeaveOneByOne)
{
  const VxDbObjectId first = postBox(drawing, 1), second = postBox(drawing, 1);
  using Body = VxDbAssocPositionEntityActionBody;
  const VxDbCoordSystemRef origin(VxGeMatrix3d::kIdentity), there(VxGeMatrix3d::translation({10, 0, 0}));
  VxDbObjectId action;
  // No entities, the same entity twice and an empty target are refused in turn. The check after
  // them makes sure that no dependency is left behind on the entity.
  EXPECT_EQ(Body::createInstance(VxArray<VxDbObjectId>(), origin, there, action), Velt::InvalidInput);
  EXPECT_EQ(Body::createInstance(listOf({first, first}), origin, there, action), Velt::InvalidInput);
  EXPECT_EQ(Body::createInstance(listOf({first}), origin, VxDbCoordSystemRef(), action), Velt::InvalidInput);
  EXPECT_TRUE(writersOn(first).empty()) << "half an action would move it";
  command([&] { EXPECT_EQ(Body::createInstance(listOf({first, second}), origin, there, action), 0); });
  EXPECT_CENTRE(first, 10, 0, 0);
  // The action goes on with the entities that remain and ends when the last one is erased.
  erase(second);
  const VxDbObjectId body = VxDbAssocAction::actionBody(action);
  EXPECT_EQ(VxDbObjectPointer<Body>(body)->positionedEntityCount(), 1);
  EXPECT_CENTRE(first, 10, 0, 0);
  erase(first);
  EXPECT_TRUE(action.isErased());
}

// Entities and coordinate systems that are set on an existing action take effect at the end of the command.
TEST_F(Positions, EntitiesAndPlacesMayChange)
{
  const VxDbObjectId first = postBox(drawing, 1), second = postBox(drawing, 1);
  const VxDbCoordSystemRef origin(VxGeMatrix3d::kIdentity), there(VxGeMatrix3d::translation({10, 0, 0}));
  using Body = VxDbAssocPositionEntityActionBody;
  VxDbObjectId action;
  command([&] { EXPECT_EQ(Body::createInstance(listOf({first}), origin, there, action), 0); });
  const VxDbObjectId id = VxDbAssocAction::actionBody(action);
  int index = -1;
  edit<Body>(id, [&](Body& body) {
    EXPECT_EQ(body.addPositionedEntity(second, index), 0);
    EXPECT_EQ(body.getPositionedEntity(index), second);
    // A refused call also resets the index, so a caller cannot go on with the one from the call
    // before.
    EXPECT_EQ(body.addPositionedEntity(VxDbObjectId(), index), Velt::NullId);
    EXPECT_EQ(index, -1);
  });
  EXPECT_CENTRE(first, 10, 0, 0);
  EXPECT_CENTRE(second, 10, 0, 0);
  const VxGeMatrix3d below = VxGeMatrix3d::translation({10, 0, -1});
  edit<Body>(id, [&](Body& body) {
    // The entities behind a removed one move up. The second box now has index 0, so index 1 is out
    // of range.
    EXPECT_EQ(body.removePositionedEntity(0), 0);
    EXPECT_EQ(body.removePositionedEntity(1), Velt::OutOfRange);
    EXPECT_EQ(body.setSourceCoordSystem(there), 0);
    EXPECT_EQ(body.setTargetCoordSystem(VxDbCoordSystemRef(below)), 0);
  });
  EXPECT_CENTRE(first, 10, 0, 0);
  // From the new source to the new target is a step of -1 in z, applied to where the box stands
  // now: {10, 0, 0} becomes {10, 0, -1}. The box that was removed keeps its place.
  EXPECT_CENTRE(second, 10, 0, -1);
  // Both systems are constants and do not move with the box. It goes from -1 to 2, and the action
  // then applies its step of -1 again, which gives 1.
  move(second, {0, 0, 3});
  EXPECT_CENTRE(second, 10, 0, 1);
  edit<Body>(id, [](Body& body) { EXPECT_EQ(body.setIsMirror(true), 0); });
  // The box is mirrored in the plane of the target at z = -1, so 1 becomes -2 - 1 = -3.
  EXPECT_CENTRE(second, 10, 0, -3);
}

TEST_F(Positions, WhatCannotFollowIsReported)
{
  const VxDbObjectId box = postBox(drawing, 10, 10, 10), plate = postBox(drawing, 20, 20, 2);
  using Body = VxDbAssocPositionEntityActionBody;
  // The reference must be made before the plate is erased, so that it names a face that existed
  // once.
  const VxDbCoordSystemRef origin(VxGeMatrix3d::kIdentity), gone = onTopOf(plate);
  const VxDbCoordSystemRef flat(VxGeScale3d(1, 1, 0.5).getMatrix());
  erase(plate);
  VxDbObjectId action;
  // A target that cannot be resolved makes the creation itself fail, and neither an action nor a
  // dependency may remain.
  command([&] { EXPECT_NE(Body::createInstance(listOf({box}), origin, gone, action), 0); });
  EXPECT_TRUE(action.isNull() && writersOn(box).empty());
  EvaluationRecorder recorder;
  // A matrix that flattens z is accepted at creation. The error appears when the action is
  // evaluated, and the action stays in the drawing with the status failed.
  command([&] { EXPECT_EQ(Body::createInstance(listOf({box}), origin, flat, action), 0); });
  EXPECT_EQ(recorder.errors, std::vector<int>{Velt::NotUniform});
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocAction>(action)->status(), VxDbAssocStatus::failed);
}

TEST_F(Positions, CoordinateSystems)
{
  const VxDbObjectId object = postBox(drawing, 1);
  VxDbObjectId action, body, id;
  int index = -1;
  ASSERT_EQ(VxDbAssocActionBody::createActionAndActionBodyAndPostToDatabase(VxDbAssocParamBasedActionBody::desc(),
                                                                            object, action, body),
            0);
  ASSERT_EQ(VxDbObjectPointer<VxDbAssocActionBody>(body, VxDb::kForWrite)
              ->addParam(L"System", VxDbAssocCoordSystemActionParam::desc(), id, index),
            0);
  const VxDbObjectPointer<VxDbAssocCoordSystemActionParam> param(id, VxDb::kForWrite);
  VxGeMatrix3d found, expected;
  // Setting succeeds even for points that define no system; the problem is reported when the
  // system is read.
  const auto statusOf = [&](const VxDbCoordSystemRef& reference) {
    EXPECT_EQ(param->setCoordSystem(reference), 0);
    return param->getCoordSystem(found);
  };
  EXPECT_EQ(param->setCoordSystem(VxDbCoordSystemRef()), Velt::InvalidInput);
  // The x axis runs from the first point to the second and the third lies on the side of +y, so
  // the axes match the world's and only the origin moves.
  EXPECT_EQ(statusOf(through({{0, 0, 1}, {2, 0, 1}, {5, 3, 1}})), 0);
  EXPECT_TRUE(found.isEqualTo(VxGeMatrix3d::translation({0, 0, 1})));
  // Points on one line leave the plane open, and fewer than three points also fail to fix a
  // system.
  EXPECT_EQ(statusOf(through({{0, 0, 0}, {1, 0, 0}, {3, 0, 0}})), Velt::InvalidInput);
  EXPECT_EQ(statusOf(through({{0, 0, 0}, {1, 0, 0}})), Velt::NothingToOffer);
  EXPECT_EQ(statusOf(through({{0, 0, 0}})), Velt::InvalidInput);

  // A rotated coordinate system moves with the object that it refers to.
  const VxGeMatrix3d turned = VxGeMatrix3d::rotation(pi / 2, VxGeVector3d::kZAxis);
  EXPECT_EQ(statusOf(VxDbCoordSystemRef(turned, VxDbCompoundObjectId(object))), 0);
  EXPECT_TRUE(found.isEqualTo(turned));
  move(object, {10, 0, 0});
  EXPECT_EQ(param->getCoordSystem(found), 0);
  // The order matters: the system is turned first and then moved. The other way round, its origin
  // would end up at {0, 10, 0}.
  EXPECT_TRUE(found.isEqualTo(VxGeMatrix3d::translation({10, 0, 0}) * turned));
  bool changed = false;
  // Reading the system above does not count as evaluating it. The first evaluation therefore
  // reports a change, and the second finds the same matrix and reports none.
  for (const bool isNews : {true, false})
  {
    EXPECT_EQ(param->evaluateCoordSystem(found, changed), 0);
    EXPECT_EQ(changed, isNews);
  }
}

TEST_F(Positions, ClonesFollowTheirSources)
{
  // The sphere sits at z = 5, away from the mirror plane, so that mirroring shows in its centre.
  // The caller becomes the owner of the new solid.
  const auto sphere = [&](double radius) {
    auto* solid = new VxDb3dSolid;
    EXPECT_EQ(solid->createSphere(radius), 0);
    EXPECT_EQ(solid->transformBy(VxGeMatrix3d::translation({0, 0, 5})), 0);
    return solid;
  };
  const VxDbObjectId source = post(drawing, sphere(1)), clone = post(drawing, sphere(1));
  const VxDbCoordSystemRef origin(VxGeMatrix3d::kIdentity);
  using Body = VxDbAssocCloneAndPositionEntityActionBody;
  VxDbObjectId action;
  // An entity cannot be its own clone, and the two lists must have the same length.
  EXPECT_EQ(Body::createInstance(listOf({source}), listOf({source}), origin, origin, true, action), Velt::InvalidInput);
  EXPECT_EQ(Body::createInstance(listOf({source}), VxArray<VxDbObjectId>(), origin, origin, true, action),
            Velt::InvalidInput);
  command([&] { EXPECT_EQ(Body::createInstance(listOf({source}), listOf({clone}), origin, origin, true, action), 0); });
  EXPECT_CENTRE(clone, 0, 0, -5);
  // Touches the clone an odd number of times. If the action mirrored the clone where it stands
  // instead of starting from the source, three evaluations would leave it at +5.
  for (int i = 0; i < 3; ++i)
    command([&] { VxDbObjectPointer<VxDbObject>(clone, VxDb::kForWrite)->assertWriteEnabled(); });
  EXPECT_CENTRE(clone, 0, 0, -5);
  command([&] {
    const std::unique_ptr<VxDb3dSolid> larger(sphere(2));
    EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(source, VxDb::kForWrite)->copyFrom(larger.get()), 0);
  });
  EXPECT_CENTRE(clone, 0, 0, -5);
  // The new radius 2 gives 4 / 3 * pi * 8 = 32 * pi / 3, so the clone takes the shape of its
  // source as well as its position.
  EXPECT_NEAR(volumeAt(clone), 32 * pi / 3, 1e-3);

  VxDbIdMapping mapping;
  command([&] { EXPECT_EQ(drawing.deepClone(listOf({source, clone}), drawing.modelSpaceId(), mapping), 0); });
  VxDbIdPair sourcePair(source), clonePair(clone);
  ASSERT_TRUE(mapping.compute(sourcePair) && mapping.compute(clonePair));
  // The copied source moves from z = 5 to 6, so its own clone goes to -6. The first pair must not
  // react.
  move(sourcePair.value(), {7, 0, 1});
  EXPECT_CENTRE(clonePair.value(), 7, 0, -6);
  EXPECT_CENTRE(clone, 0, 0, -5);

  const VxDbObjectId box = postBox(drawing, 1), like = postBox(drawing, 3), id = VxDbAssocAction::actionBody(action);
  int index = -1;
  edit<Body>(id, [&](Body& body) { EXPECT_EQ(body.addEntityPair(box, like, index), 0); });
  // The box of 3 had the volume 27; it now has the shape of its source.
  EXPECT_NEAR(volumeAt(like), 1, 1e-6);
  edit<Body>(id, [&](Body& body) {
    EXPECT_EQ(body.setTargetCoordSystem(VxDbCoordSystemRef(VxGeMatrix3d::translation({0, 0, 1}))), 0);
  });
  // Mirroring happens in the plane of the target, now at z = 1, so the centre 0 goes to 2. Without
  // mirroring it is simply lifted by 1.
  EXPECT_CENTRE(like, 0, 0, 2);
  edit<Body>(id, [](Body& body) { EXPECT_EQ(body.setIsMirror(false), 0); });
  EXPECT_CENTRE(like, 0, 0, 1);
  EXPECT_CENTRE(clone, 0, 0, 6);
  // A clone whose pair is removed stays in the drawing as an independent entity, so it outlives
  // the action below.
  edit<Body>(id, [&](Body& body) { EXPECT_EQ(body.removeEntityPair(index), 0); });

  // The last pair loses its source, so its clone goes too, and the action ends with nothing left
  // to do.
  erase(source);
  EXPECT_TRUE(clone.isErased());
  EXPECT_TRUE(action.isErased());
  EXPECT_FALSE(like.isErased());
}

// A derived class of another module may bring its own implementation object, so none must be made if it asks for none.
TEST_F(Positions, implementationsAreMadeWhenAskedFor)
{
  // Takes ownership of the object, which is deleted right after its implementation pointer has
  // been compared.
  const auto hasImp = [](VxDbObject* made) { return std::unique_ptr<VxDbObject>(made)->imp() != nullptr; };
  for (const auto create : {kVxDbAssocCreateImpObject, kVxDbAssocDoNotCreateImpObject})
  {
    const bool isMade = create == kVxDbAssocCreateImpObject;
    EXPECT_EQ(hasImp(new VxDbAssocCoordSystemActionParam(create)), isMade);
    EXPECT_EQ(hasImp(new VxDbAssocPositionEntityActionBody(create)), isMade);
    EXPECT_EQ(hasImp(new VxDbAssocPathBasedSurfaceActionBody(create)), isMade);
    EXPECT_EQ(hasImp(new VxDbAssocPersSubentManager(create)), isMade);
  }
}
