// Tests of faces, edges and vertices of bodies as inputs of actions.
#include "../solhist/recordedSolids.h"
#include "assoc/params/dbAssocTrimmingBodyActionParam.h"
#include "assocParams.h"
#include "dbClone.h"
#include "dbMemoryFiler.h"
#include "liveCuts.h"
#include "naming/dbAssocKelBasedEntityPersSubentId.h"
#include "naming/dbAssocPersSubentManager.h"
#include "surfaces/fromSurfaces/dbSurfaceTrimInfo.h"
#include "throughFile.h"

namespace {

using Manager = VxDbAssocPersSubentManager;

// Gives the extension through which an entity names its faces, edges and vertices. Callers
// dereference the result without a check, so pass an entity whose class has this extension.
VxDbAssocPersSubentIdPE* partsOf(const VxDbEntity* entity)
{
  return vxrxCast<VxDbAssocPersSubentIdPE>(entity->queryX(VxDbAssocPersSubentIdPE::desc()));
}

// Returns the edge with this midpoint, or a null id.
VxDbSubentId edgeAt(const VxDbObjectId& id, const VxGePoint3d& middle)
{
  // The midpoint must match within the default tolerance of isEqualTo. A box of 10 stands centred
  // on the origin, so {0, 5, 5} picks the edge along x at y = 5 and z = 5.
  const VxDbObjectPointer<VxDbEntity> entity(id);
  VxArray<VxDbSubentId> edges;
  EXPECT_EQ(partsOf(entity.object())->getAllSubentities(entity.object(), VxDb::kEdgeSubentType, edges), 0);
  for (const VxDbSubentId& edge : edges)
  {
    VxGeCurve3d* made = nullptr;
    EXPECT_EQ(partsOf(entity.object())->getEdgeSubentityGeometry(entity.object(), edge, made), 0);
    // The geometry is handed out as a new curve that the caller must delete, hence the immediate
    // wrapping.
    const std::unique_ptr<VxGeCurve3d> curve(made);
    VxGeInterval range;
    // The middle of the parameter range is the midpoint for a straight edge. On a curve with
    // uneven parameters it could be another point.
    if (curve && curve->getInterval(range) &&
        curve->evalPoint((range.lowerBound() + range.upperBound()) / 2).isEqualTo(middle))
      return edge;
  }
  return VxDbSubentId::kNull;
}

// An action with one parameter.
template<class Param>
struct ActionWithParam
{
  // Creates the action and its body next to the given entity, then adds one parameter named Input
  // to the body. The tests set and read that parameter directly, without a body that computes
  // something from it.
  explicit ActionWithParam(const VxDbObjectId& beside)
  {
    LiveCut::enroll();
    VxDbObjectId body;
    int index = -1;
    EXPECT_EQ(VxDbAssocActionBody::createActionAndActionBodyAndPostToDatabase(VxDbAssocParamBasedActionBody::desc(),
                                                                              beside, action, body),
              0);
    EXPECT_EQ(
      VxDbObjectPointer<VxDbAssocActionBody>(body, VxDb::kForWrite)->addParam(L"Input", Param::desc(), param, index),
      0);
  }
  // Opens the parameter anew for each call. When the result is used as a temporary, the parameter
  // closes at the end of that statement, so that the next one can open it in another mode.
  VxDbObjectPointer<Param> open(VxDb::OpenMode mode = VxDb::kForRead) const
  {
    return VxDbObjectPointer<Param>(param, mode);
  }

  VxDbObjectId action, param;
};

// Returns the length of the only edge that the parameter refers to now, or 0.
double lengthOf(const VxDbObjectId& param)
{
  // The result is 0 both when no edge is left and when several edges answer to the reference. A
  // test that must tell these cases apart has to count the edges itself.
  VxArray<VxDbEdgeRef> edges;
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocEdgeActionParam>(param)->getEdgeRef(edges), 0);
  const auto curve = edges.length() == 1 ? edges[0].presentCurve() : nullptr;
  VxGeInterval range;
  return curve && curve->getInterval(range) ? curve->length(range.lowerBound(), range.upperBound()) : 0;
}

using Parts = RecordedSolids;

}   // namespace

// The edge lies along x, so its length is the first dimension of the box. The parameter is set
// once and must then report 10, and 12 after the rebuild, without being set again.
TEST_F(Parts, AnEdgeIsFoundAgainAfterItsSolidWasRebuilt)
{
  const VxDbObjectId solid = box(10, 10, 10);
  const VxDbSubentId edge = edgeAt(solid, {0, 5, 5});
  // With a null id the checks below would say nothing about finding an edge again.
  ASSERT_FALSE(edge.isNull());
  const ActionWithParam<VxDbAssocEdgeActionParam> reader(solid);
  EXPECT_EQ(reader.open(VxDb::kForWrite)->setEdgeRef(VxDbEdgeRef(VxDbFullSubentPath(solid, edge)), true, false, 0), 0);
  EXPECT_NEAR(lengthOf(reader.param), 10, 1e-6);
  ASSERT_EQ(resize(solid, 0, 12), 0);
  EXPECT_NEAR(lengthOf(reader.param), 12, 1e-6);

  for (const bool asText : {false, true})
  {
    SCOPED_TRACE(asText);
    const VxString path = file("edges");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(*drawing, path, asText, read), 0);
    EXPECT_NEAR(lengthOf(counterpart(read, reader.param)), 12, 1e-6);
    // Resizing the solid that was read shows that the file keeps the means to find the edge, not
    // just its last curve. The solid in the first drawing stays at 12, so both passes start alike.
    EXPECT_EQ(resize(counterpart(read, solid), 0, 7), 0);
    EXPECT_NEAR(lengthOf(counterpart(read, reader.param)), 7, 1e-6);
  }

  // The edge is cut in two, then removed.
  ASSERT_EQ(combine(solid, VxDb::kBoolSubtract, box(2, 30, 30)), 0);
  VxArray<VxDbEdgeRef> halves;
  EXPECT_EQ(reader.open()->getEdgeRef(halves), 0);
  EXPECT_EQ(halves.length(), 2);
  ASSERT_EQ(combine(solid, VxDb::kBoolSubtract, box(30, 30, 8)), 0);
  EXPECT_EQ(reader.open()->getEdgeRef(halves), 0);
  EXPECT_EQ(lengthOf(reader.param), 0);
}

// The copied parameter must name the edge of the copied solid. Resizing the copy to 14 has to show
// in the copied parameter and leave the first one at 10.
TEST_F(Parts, CopiesOfDependenciesMeanPartsOfCopies)
{
  const VxDbObjectId solid = box(10, 10, 10);
  const ActionWithParam<VxDbAssocEdgeActionParam> reader(solid);
  const VxDbSubentId edge = edgeAt(solid, {0, 5, 5});
  EXPECT_EQ(reader.open(VxDb::kForWrite)->setEdgeRef(VxDbEdgeRef(VxDbFullSubentPath(solid, edge)), true, false, 0), 0);
  VxDbIdMapping mapping;
  // Solid and action are copied in one call, so that a single mapping covers both and the
  // reference can be translated from the old solid to the new one.
  ASSERT_EQ(drawing->deepClone(listOf({solid, reader.action}), drawing->modelSpaceId(), mapping), 0);
  // Each pair starts with the id of the original as its key; compute fills in the id of the copy.
  VxDbIdPair param(reader.param), copy(solid);
  ASSERT_TRUE(mapping.compute(param) && mapping.compute(copy));
  ASSERT_EQ(resize(copy.value(), 0, 14), 0);
  EXPECT_NEAR(lengthOf(param.value()), 14, 1e-6);
  EXPECT_NEAR(lengthOf(reader.param), 10, 1e-6);
}

// The solid stays open for write through the whole test, and the extension is asked directly
// rather than through a parameter.
TEST_F(Parts, AnswerForTheirGeometry)
{
  const VxDbObjectId id = box(10, 10, 10);
  const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
  VxDbAssocPersSubentIdPE& parts = *partsOf(solid.object());
  const VxDbSubentId edge = edgeAt(id, {0, 5, 5}), face(VxDb::kFaceSubentType, 0);
  VxDbSubentId start, end;
  VxArray<VxDbSubentId> others;
  EXPECT_EQ(parts.getEdgeVertexSubentities(solid.object(), edge, start, end, others), 0);
  VxGePoint3d from, to;
  EXPECT_EQ(parts.getVertexSubentityGeometry(solid.object(), start, from), 0);
  EXPECT_EQ(parts.getVertexSubentityGeometry(solid.object(), end, to), 0);
  // The ends are {-5, 5, 5} and {5, 5, 5} in either order. Distance and middle together prove that
  // they belong to this edge, whichever way it runs.
  EXPECT_NEAR(from.distanceTo(to), 10, 1e-9);
  EXPECT_TRUE((from + (to - from) / 2).isEqualTo({0, 5, 5}));
  // The id is valid but names an edge. The type must be checked before the index is used, or a
  // vertex with the same index would answer.
  EXPECT_EQ(parts.getVertexSubentityGeometry(solid.object(), edge, from), Velt::WrongSubentType);
  VxGeSurface* surface = nullptr;
  // The type is right here but a box has just six faces, so index 99 gives a different error from
  // that of a wrong type.
  EXPECT_EQ(parts.getFaceSubentityGeometry(solid.object(), VxDbSubentId(VxDb::kFaceSubentType, 99), surface),
            Velt::InvalidInput);
  EXPECT_EQ(parts.getFaceSubentityGeometry(solid.object(), edge, surface), Velt::WrongSubentType);
  // Even a valid face is refused: this extension reads the geometry of a solid's faces and does
  // not replace it.
  EXPECT_EQ(parts.setFaceSubentityGeometry(solid.object(), face, nullptr), Velt::NotApplicable);

  // Ids belong to the manager until they are released.
  const std::unique_ptr<VxDbAssocPersSubentId> made(
    parts.createNewPersSubent(solid.object(), nullptr, VxDbCompoundObjectId(id), edge));
  // The general class does not tell under which number the manager keeps the name, so the check
  // below needs the derived one.
  const auto* const named = vxrxCast<VxDbAssocKelBasedEntityPersSubentId>(made.get());
  ASSERT_TRUE(named);
  // Opens the manager again for each question, so that the answer reflects the releases made in
  // between.
  const auto isKnown = [&] {
    return VxDbObjectPointer<Manager>(Manager::getInstanceFromDatabase(drawing.get(), false))
      ->isValidPersSubent(named->persId());
  };
  VxArray<VxDbSubentId> found;
  EXPECT_EQ(made->getTransientSubentIds(solid.object(), nullptr, found), 0);
  EXPECT_EQ(found.length(), 1);
  // Without an entity or a database there is no manager to turn to. The failed call must leave the
  // name usable for the steps below.
  EXPECT_EQ(made->release(nullptr, nullptr), Velt::NoDatabase);
  // While the name is marked as purgeable, release leaves it with the manager. After the mark is
  // taken back, the same call removes it at once, so the order of these steps matters.
  EXPECT_EQ(parts.makePersSubentPurgeable(solid.object(), nullptr, made.get(), true), 0);
  EXPECT_EQ(made->release(solid.object(), nullptr), 0);
  EXPECT_TRUE(isKnown()) << "the manager purges it";
  EXPECT_EQ(parts.makePersSubentPurgeable(solid.object(), nullptr, made.get(), false), 0);
  EXPECT_EQ(made->release(solid.object(), nullptr), 0);
  EXPECT_FALSE(isKnown());
}

// The parameter refers to the body of an entity, or keeps a body itself.
TEST_F(Parts, ABodyAsInput)
{
  const VxDbObjectId solid = box(2, 2, 2);
  const ActionWithParam<VxDbAssocKelBodyActionParam> reader(solid);
  // Checks the volume of the body and the entity that the parameter depends on. Without a third
  // argument the entity must be null, which means that the parameter keeps its own body.
  const auto expectVolume = [](const VxDbObjectId& param, double volume, const VxDbObjectId& entity = VxDbObjectId()) {
    const VxDbObjectPointer<VxDbAssocKelBodyActionParam> open(param);
    const BODY* const body = open->body(false);
    EXPECT_NEAR(body ? volumeOf(body) : 0, volume, 1e-6);
    VxDbCompoundObjectId object;
    // The status is left unchecked, because a parameter with its own body has no object to name;
    // the id then stays empty and is compared below.
    open->getDependentOnCompoundObject(object);
    EXPECT_EQ(object.topId(), entity);
  };
  // One group holds the whole series of changes, so a single undo must lead back to the parameter
  // without a body and a single redo to the final volume of 1.
  vxdbBeginUndoGroup(drawing.get());
  {
    const auto param = reader.open(VxDb::kForWrite);
    // Neither solid is in a drawing, so the parameter cannot depend on them and has to keep a
    // body. The box of 3 by 1 by 1 gives the volume 3.
    VxDb3dSolid loose, empty;
    EXPECT_EQ(loose.createBox(3, 1, 1), 0);
    EXPECT_EQ(param->setBody(&loose, true, false, 0), 0);
    // A solid without a body is refused, and the check that follows proves that the body set
    // before is still there.
    EXPECT_EQ(param->setBody(&empty, true, false, 0), Velt::InvalidInput);
    expectVolume(reader.param, 3);
    // This solid is in the drawing, so the parameter now depends on it and reports 2 * 2 * 2 = 8.
    EXPECT_EQ(param->setBody(VxDbObjectPointer<VxDbEntity>(solid).object(), true, false, 0), 0);
    expectVolume(reader.param, 8, solid);
    // The parameter must become constant first, since the transformation applies to geometry that
    // it keeps itself. Scaling by 0.5 turns 8 into 8 / 8 = 1.
    EXPECT_EQ(param->makeParamConstant(), 0);
    EXPECT_EQ(param->transformConstantGeometry(VxGeMatrix3d::scaling(0.5)), 0);
  }
  vxdbEndUndoGroup(drawing.get());
  expectVolume(reader.param, 1);
  ASSERT_EQ(vxdbUndo(drawing.get()), 0);
  expectVolume(reader.param, 0);
  ASSERT_EQ(vxdbRedo(drawing.get()), 0);
  for (const bool asText : {false, true})
  {
    const VxString path = file("bodies");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(*drawing, path, asText, read), 0);
    expectVolume(counterpart(read, reader.param), 1);
  }
}

// Follows a face parameter from unset, through a reference to a face of the box, to a constant
// face that it keeps. The second parameter serves as the target of a copy.
TEST_F(Parts, AFaceAsInput)
{
  const VxDbObjectId id = box(10, 10, 10);
  const ActionWithParam<VxDbAssocFaceActionParam> reader(id), other(id);
  const auto param = reader.open(VxDb::kForWrite);
  VxArray<VxDbFaceRef> faces;
  // An unset parameter is no error; it answers with an empty list.
  EXPECT_EQ(param->getFaceRef(faces), 0);
  EXPECT_TRUE(faces.isEmpty());
  const VxDbSubentId face(VxDb::kFaceSubentType, 3);
  EXPECT_EQ(param->setFaceRef(VxDbFaceRef(VxDbFullSubentPath(id, face)), true, false, 0), 0);
  // The rebuilt box has the same kinds of faces, so the reference must come back with the same
  // face index.
  ASSERT_EQ(resize(id, 0, 12), 0);
  EXPECT_EQ(param->getFaceRef(faces), 0);
  ASSERT_EQ(faces.length(), 1);
  EXPECT_EQ(faces[0].subentId(), face);
  EXPECT_EQ(param->setFaceRef(VxDbFaceRef(VxDbFullSubentPath(id, edgeAt(id, {0, 5, 5}))), true, false, 0),
            Velt::WrongSubentType);
  VxDbCompoundObjectId on;
  EXPECT_EQ(param->getDependentOnCompoundObject(on), 0) << "the dependency stays";

  // A constant face stays when its entity is gone, and moves with the action.
  {
    // The body is lent by the solid and must be unlocked after use. By now the box measures 12 by
    // 10 by 10, so the parameter takes a body with the volume 1200.
    const BODY* const body = VxDbObjectPointer<VxDb3dSolid>(id)->getLockedKELBody();
    EXPECT_EQ(param->setFaceRef(VxDbFaceRef(VxDbCompoundObjectId(), VxDbSubentId::kNull, body), true, false, 0), 0);
    VxDbObjectPointer<VxDb3dSolid>(id)->unlockKELBody();
  }
  // Giving a body instead of an entity also ends the dependency that survived the refused edge
  // above.
  EXPECT_EQ(param->getDependentOnCompoundObject(on), Velt::NullId);
  EXPECT_EQ(param->getFaceRef(faces), 0);
  ASSERT_EQ(faces.length(), 1);
  // The reference leads to the body that the parameter holds already, so that body must not be
  // freed before it has been taken over again.
  EXPECT_EQ(param->setFaceRef(faces[0], true, false, 0), 0) << "its own reference";
  // The copy is made before the scaling. The first parameter then holds 1200 * 8 = 9600 and the
  // other still 1200, which proves that they do not share one body.
  EXPECT_EQ(other.open(VxDb::kForWrite)->copyConstantGeometryFrom(reader.param), 0);
  EXPECT_EQ(param->transformConstantGeometry(VxGeMatrix3d::scaling(2)), 0);
  for (const auto& [one, volume] : {std::pair(reader.param, 9600.0), std::pair(other.param, 1200.0)})
  {
    EXPECT_EQ(VxDbObjectPointer<VxDbAssocFaceActionParam>(one)->getFaceRef(faces), 0);
    ASSERT_EQ(faces.length(), 1);
    EXPECT_NEAR(volumeOf(faces[0].body()), volume, 1e-3);
  }
  for (const bool asText : {false, true})
  {
    const VxString path = file("constant");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(*drawing, path, asText, read), 0);
    EXPECT_EQ(VxDbObjectPointer<VxDbAssocFaceActionParam>(counterpart(read, reader.param))->getFaceRef(faces), 0);
    ASSERT_EQ(faces.length(), 1) << asText;
    EXPECT_NEAR(volumeOf(faces[0].body()), 9600, 1e-3);
  }
  faces.removeAll();
}

// The parameter stores a description of a trim: the tool, the side to keep and the face. It must
// come back complete from both kinds of file.
TEST_F(Parts, ATrimmingSurfaceAsInput)
{
  const VxDbObjectId id = box(10, 10, 10);
  const ActionWithParam<VxDbAssocTrimmingBodyActionParam> reader(id);
  const auto param = reader.open(VxDb::kForWrite);
  const VxDbSubentId face(VxDb::kFaceSubentType, 2);
  VxDbSurfaceTrimInfo trim, found;
  EXPECT_EQ(param->setTrimInfo(nullptr), Velt::InvalidInput);
  // After the refused null the parameter is still unset, which reads as success with an empty tool
  // id.
  EXPECT_EQ(param->getTrimInfo(found), 0);
  EXPECT_TRUE(found.toolBodyId().isEmpty());
  trim.setTrimInfo(VxDbCompoundObjectId(id), VxDbSurfaceTrimInfo::kKeepOtherSide, face);
  EXPECT_EQ(param->setTrimInfo(&trim), 0);
  for (const bool asText : {false, true})
  {
    const VxString path = file("trims");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(*drawing, path, asText, read), 0);
    EXPECT_EQ(VxDbObjectPointer<VxDbAssocTrimmingBodyActionParam>(counterpart(read, reader.param))->getTrimInfo(found),
              0);
    // The tool must be the box in the drawing that was read, so the reference has to be translated
    // on reading. The face index needs no translation.
    EXPECT_EQ(found.toolBodyId().leafId(), counterpart(read, id)) << asText;
    EXPECT_EQ(found.faceSubentId(), face);
    EXPECT_EQ(found.relation(), VxDbSurfaceTrimInfo::kKeepOtherSide);
  }
}
