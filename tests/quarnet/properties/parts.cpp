// Tests of faces, edges and vertices as objects of their own.
#include "solidMembers.h"

#include "../mesh/testMeshes.h"
#include "dbCurves.h"
#include "dbHeader.h"
#include "dbHyperlink.h"
#include "dbResbuf.h"
#include "mesh/subDMeshCreaseType.h"
#include "properties/valueTypes.h"
#include "surfaces/dbSurface.h"

namespace {

using PartMembers = SolidMembers;

// The part is open only until the return statement is done, so the entity can be changed right
// after the call.
VxCmColor colorOf(VxDbEntity& entity, const VxDbSubentId& id)
{
  return get<VxCmColor>(*PartObject(entity, id), L"Color");
}

TEST_F(PartMembers, OfASolidLookAsTheSolidUntilTheyAreToldOtherwise)
{
  const VxDbObjectId id = box(10, 4, 2);
  const VxCmColor green = VxCmColor::fromIndex(3);
  const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
  ASSERT_EQ(solid->setColor(green), 0);
  // Looks the face up by its direction on each call, so no id from before the change of length is
  // used after it.
  const auto top = [&] { return VxDbSubentId(facesTowards(*solid.object(), {0, 0, 1})[0]); };
  {
    // The inner block closes the three parts before the solid is resized below.
    const PartObject face(*solid.object(), top()), edge(*solid.object(), edgesAt(*solid.object())[0]),
      corner(*solid.object(), VxDbSubentId(VxDb::kVertexSubentType, 1));
    for (const PartObject* const part : {&face, &edge, &corner})
    {
      EXPECT_TRUE(get<VxCmColor>(**part, L"Color") == green);
      EXPECT_TRUE(get<VxDbObjectId>(**part, L"Layer") == solid->layerId());
      EXPECT_EQ(get<VxString>(**part, L"PlotStyleName"), solid->plotStyleName());
      EXPECT_EQ(get<double>(**part, L"LinetypeScale"), 1);
      EXPECT_EQ(get<VxDbHyperlink*>(**part, L"Hyperlink"), nullptr);
      // Refused although the value is the one it already has: the layer is always that of the
      // solid.
      EXPECT_EQ(set(**part, L"Layer", solid->layerId()), Velt::NotApplicable);
    }
    EXPECT_TRUE(get<VxDbObjectId>(*face, L"Material") == solid->materialId());
    // One value is a proper color, the other has the wrong type. A vertex answers both alike,
    // since it has no color of its own to set.
    for (const VxRxValue& refused : {VxRxValue(red), VxRxValue(1.0)})
      EXPECT_EQ(set(*corner, L"Color", refused), Velt::NotApplicable);
    EXPECT_TRUE(solid->color() == green);
    EXPECT_EQ(set(*face, L"Color", red), 0);
  }
  EXPECT_EQ(set(*solid.object(), L"Length", 20.0), 0);
  // Only the length changes, so the volume goes from 80 to 20 * 4 * 2 = 160.
  EXPECT_NEAR(shapeOf(*solid.object()).volume, 160, 1e-9);
  // The color given to the top survives the change of length, while the bottom still follows the
  // solid.
  EXPECT_TRUE(colorOf(*solid.object(), top()) == red);
  EXPECT_TRUE(colorOf(*solid.object(), facesTowards(*solid.object(), {0, 0, -1})[0]) == green);

  resbuf* data = vxutBuildList(1001, VxDbHyperlink::kApplication, 1000, L"http://a", 1000, L"A", 1000, L"");
  solid->setXData(data);
  vxutRelRb(data);
  // The hyperlink was attached to the solid, and the face, which showed none before, now shows it.
  const PartObject face(*solid.object(), top());
  ASSERT_TRUE(get<VxDbHyperlink*>(*face, L"Hyperlink"));
  EXPECT_EQ(get<VxDbHyperlink*>(*face, L"Hyperlink")->name(), VxString(L"http://a"));
}

TEST_F(PartMembers, FacesWhoseMaterialIsTakenAwayHaveThatOfTheSolid)
{
  const VxDbObjectId own = drawing->header()->globalMaterial();
  for (const bool records : {true, false})
  {
    SCOPED_TRACE(records);
    const VxDbObjectPointer<VxDb3dSolid> solid(box(10, 4, 2, records), VxDb::kForWrite);
    const VxDbObjectId usual = solid->materialId();
    ASSERT_NE(own, usual);
    // The order matters: the null id comes last and takes away the material just given, so the
    // face has none of its own when the boolean follows.
    for (const VxDbObjectId& given : {own, VxDbObjectId()})
    {
      const PartObject part(*solid.object(), face(1));
      EXPECT_EQ(set(*part, L"Material", given), 0);
      // A null id is accepted and read back as the material of the solid, not as null.
      EXPECT_EQ(get<VxDbObjectId>(*part, L"Material"), given.isNull() ? usual : given);
    }
    // A boolean gives the solid the current material. Its faces must keep the materials that they show.
    drawing->setCmaterial(own);
    EXPECT_EQ(combine(solid->objectId(), VxDb::kBoolSubtract, box(1, 1, 3, records)), 0);
    // The drawing outlives the round, so its current material is put back before the next round
    // makes its boxes.
    drawing->setCmaterial(usual);
    EXPECT_EQ(solid->materialId(), own);
    // The solid has changed its material, but the face still shows the old one. It only followed
    // the solid before, so the boolean must have kept that material on the face itself.
    EXPECT_EQ(get<VxDbObjectId>(*PartObject(*solid.object(), face(1)), L"Material"), usual);
  }
}

TEST_F(PartMembers, AreOpenedByTheirTypes)
{
  const SolidPtr solid = cube();
  const MeshPtr mesh = unitBox();
  // Each case names the class expected for an id. The one with a class in its id must lead to a
  // step of the history instead of a face, edge or vertex.
  const struct
  {
    VxDbEntity& entity;
    VxDbSubentId id;
    const wchar_t* className;   // null: no object
    Velt::ErrorStatus status;
  } cases[] = {
    {*solid, face(1), L"VxDb3dSolidFaceSubEntity", Velt::Ok},
    {*solid, vertex(1), L"VxDb3dSolidVertexSubEntity", Velt::Ok},
    {*solid, VxDbSubentId(1, 1, vxrxFindVxRxClass(L"VxDbShBox")), L"VxDb3dSolidHistoryNodeSubEntity", Velt::Ok},
    {*solid, VxDbSubentId(4, 1), nullptr, Velt::NotFound},
    {*mesh, edge(0), L"VxDbSubDMeshEdgeSubEntity", Velt::Ok},
    {*mesh, VxDbSubentId(0, 0), nullptr, Velt::NotFound},
  };
  for (const auto& c : cases)
  {
    // If opening fails, the part stays null and is not closed later. Only get() may be used then,
    // since the dereferencing operator needs an object.
    const PartObject part(c.entity, c.id);
    EXPECT_EQ(part.status, c.status);
    EXPECT_EQ(part.get() ? part.get()->isA() : nullptr, c.className ? vxrxFindVxRxClass(c.className) : nullptr);
  }
  auto* const ofSolids = vxrxCast<VxDbSubEntityProvider>(solid->queryX(VxDbSubEntityProvider::desc()));
  for (VxDbEntity* const foreign : {static_cast<VxDbEntity*>(nullptr), static_cast<VxDbEntity*>(mesh.get())})
  {
    // Starts with an object, to show that the provider clears the pointer. A null or foreign
    // entity is no failure for it: the status is 0 and only the null part tells that nothing was
    // opened.
    VxRxObject* part = solid.get();
    EXPECT_EQ(ofSolids->openSubEntity(foreign, part, face(1), VxDb::kForRead), 0);
    EXPECT_EQ(part, nullptr);
  }
  // Created from its class rather than opened by a provider, so it belongs to no entity and has
  // nothing to read from.
  const std::unique_ptr<VxRxObject> nobodys(vxrxFindVxRxClass(L"VxDbSurfaceFaceSubEntity")->create());
  VxRxValue value;
  for (const wchar_t* const name : {L"Color", L"Layer", L"FilletRadius"})
    EXPECT_EQ(get(*nobodys, name, value), Velt::WrongClass) << vxToUtf8(name);
}

TEST(MeshParts, StaySharpAsTheyAreTold)
{
  VxDbSubDMesh mesh;
  ASSERT_EQ(mesh.setBox(10, 10, 10, 1, 1, 1, 2), 0);
  const auto towards = [&](const VxGeVector3d& direction) {
    VxArray<VxGeVector3d> normals;
    mesh.getNormalArray(normals);
    for (int i = 0; i < normals.length(); ++i)
      if (normals[i].isEqualTo(direction))
        return face(i);
    // No normal matched. The invalid index makes the checks on the part fail instead of testing
    // some other face.
    return face(-1);
  };
  // Smoothing rounds the cube, which leaves far less than its full volume of 1000.
  EXPECT_NEAR(volume(mesh), 350.192, 1e-3);
  const PartObject top(mesh, towards({0, 0, 1})), side(mesh, towards({1, 0, 0})), bottom(mesh, towards({0, 0, -1}));
  EXPECT_EQ(get<SubDMeshCreaseType>(*top, L"CreaseType"), kMeshCreaseNone);
  EXPECT_EQ(set(*top, L"CreaseType", kMeshCreaseAlways), 0);
  // With the edges of the top kept sharp, less is rounded off and the volume grows.
  EXPECT_NEAR(volume(mesh), 518.802, 1e-3);
  VxRxValue value;
  // The top is sharp at every level, so there is no number to show. Crease has a value only when
  // the type goes by level, as for the bottom below.
  EXPECT_EQ(get(*top, L"Crease", value), Velt::NotApplicable);
  // The side shares one edge with the top. That edge is now sharp and its others are not, so the
  // face has no single answer.
  EXPECT_EQ(get(*side, L"CreaseType", value), Velt::ValuesDiffer);
  EXPECT_EQ(get(*side, L"Crease", value), Velt::ValuesDiffer);

  EXPECT_EQ(set(*bottom, L"CreaseType", kMeshCreaseByLevel), 0);
  // Changing to creases by level starts at level 1 until a number is set.
  EXPECT_EQ(get<double>(*bottom, L"Crease"), 1);
  EXPECT_EQ(set(*bottom, L"Crease", 2.5), 0);
  EXPECT_EQ(get<double>(*bottom, L"Crease"), 2.5);
  // A number this close to zero counts as no crease, so setting it changes the type as well.
  EXPECT_EQ(set(*bottom, L"Crease", 5e-7), 0);
  EXPECT_EQ(get<SubDMeshCreaseType>(*bottom, L"CreaseType"), kMeshCreaseNone);

  EXPECT_EQ(set(*top, L"Color", red), 0);
  EXPECT_TRUE(get<VxCmColor>(*top, L"Color") == red);
  EXPECT_TRUE(get<VxCmColor>(*bottom, L"Color") == mesh.color());
  EXPECT_TRUE(get<VxDbObjectId>(*top, L"Material") == mesh.materialId());
}

TEST(MeshParts, CornersAreMovedOnThePlainMeshAlone)
{
  VxDbSubDMesh mesh;
  ASSERT_EQ(mesh.setBox(10, 10, 10, 1, 1, 1, 0), 0);
  VxArray<VxGePoint3d> corners;
  mesh.getVertices(corners);
  // The box is centered on the origin, so with sides of 10 this corner lies at (5, 5, 5).
  const PartObject corner(mesh, vertex(corners.find({5, 5, 5})));
  EXPECT_EQ(set(*corner, L"Position", VxGePoint3d(5, 5, 7)), 0);
  // The top of 10 by 10 is split into two triangles of area 50 that both touch the raised corner.
  // Each gains 50 * 2 / 3 = 33.333, which makes 1000 + 66.667.
  EXPECT_NEAR(volume(mesh), 1066.667, 1e-3);
  EXPECT_EQ(get<VxGePoint3d>(*corner, L"Position").z, 7);
  ASSERT_EQ(mesh.subdDivideUp(), 0);
  // The same open part worked before the mesh was subdivided. From level 1 on, the position can't
  // be set any more.
  EXPECT_EQ(set(*corner, L"Position", VxGePoint3d(5, 5, 5)), Velt::NoMeshData);
}

TEST_F(PartMembers, HaveTheirTexts)
{
  // Base classes need entries of their own, because expectTexts looks only at the members that the
  // named class itself adds.
  for (const wchar_t* const name : {L"VxDb3dSolid",
                                    L"VxDbRegion",
                                    L"VxDbBody",
                                    L"VxDbShBox",
                                    L"VxDbShWedge",
                                    L"VxDbShCylinder",
                                    L"VxDbShCone",
                                    L"VxDbShPyramid",
                                    L"VxDbShSphere",
                                    L"VxDbShTorus",
                                    L"VxDbShChamfer",
                                    L"VxDbShFillet",
                                    L"VxDbShExtrusion",
                                    L"VxDbShRevolve",
                                    L"VxDbShSweep",
                                    L"VxDbShLoft",
                                    L"VxDbModelerGeometrySubEntity",
                                    L"VxDbGeneralSubEntity",
                                    L"VxDb3dSolidFaceSubEntity",
                                    L"VxDb3dSolidEdgeSubEntity",
                                    L"VxDb3dSolidVertexSubEntity",
                                    L"VxDbSubDMeshSubEntity",
                                    L"VxDbSubDMeshFaceSubEntity",
                                    L"VxDbSubDMeshEdgeSubEntity",
                                    L"VxDbSubDMeshVertexSubEntity",
                                    L"VxDbSurfaceFaceSubEntity",
                                    L"VxDbSurfaceEdgeSubEntity",
                                    L"VxDbSurfaceVertexSubEntity",
                                    L"VxDbSection",
                                    L"VxDbSubDMesh",
                                    L"VxDbHelix"})
    expectTexts(name);
}

}   // namespace
