// A cube that lives in another program. Include this file in only one source of each library, because it defines a
// class.
#pragma once

#include "geEntities.h"
#include "gePlane.h"
#include "naming/external/dbAssocExternalPersSubentIdHolder.h"
#include "naming/external/dbAssocExternalPersSubentIdManager.h"

#include <gtest/gtest.h>

#include <map>
#include <set>
#include <vector>

namespace {

using Holder = VxDbAssocExternalPersSubentIdHolder;
using Manager = VxDbAssocExternalPersSubentIdManager;
using PersId = VxDbAssocExternalIndexPersSubentId;
using Ids = VxArray<VxDbSubentId>;
using Listed = std::vector<Int64>;

// Plays the outside program for the tests. One global cube holds the revision, the face splits and
// the losses that a test sets, and the manager class below answers the holder from it at the
// moment of each call. A test therefore changes the cube first and then syncs a holder to see what
// it takes over. The counters in the cube show whether a question reached the manager or was
// answered from the holder's cache. The class must be enrolled before its descriptor is used.
const VxDbSubentId corner(VxDb::kVertexSubentType, 1);

// The only external cube. The name of a face is its index, and stands for all faces that it was split into.
struct Cube
{
  // Assigning Cube() draws a new revision too. A change to pieces or lost leaves it as it is, so a
  // test that wants the holder to be out of date must assign a new one.
  GUID revision = Guids::create();
  std::map<UInt32, Listed> pieces;   // faces into which a face was split
  std::set<UInt32> lost;
  // The counter asked covers only geometry and edge vertices, not lookups of names or silhouettes.
  int named = 0, released = 0, asked = 0;
  double length = 10;
} cube;

class CubeManager : public Manager
{
  VXDB_CLASS(CubeManager)
public:
  static void enroll()
  {
    // The descriptor is null until the class is registered, so a second call does nothing.
    if (!desc())
      newVxRxClass(
        L"CubeManager", L"VxDbAssocExternalPersSubentIdManager", 31, 0, 0,
        []() -> VxRxObject* { return new CubeManager; }, L"CUBEMANAGER", L"Tests", nullptr);
  }

  GUID externalObjectRevisionGuid() const override { return cube.revision; }
  PersId createNewPersSubent(const VxDbSubentId& id) override
  {
    ++cube.named;
    // The name keeps the index of the part, so face 4 can later be found in pieces and lost under
    // 4.
    return PersId(UInt32(id.type()), UInt32(id.index()));
  }
  Velt::ErrorStatus releasePersSubent(const PersId&) override
  {
    ++cube.released;
    return Velt::Ok;
  }
  Velt::ErrorStatus getTransientSubentIds(const PersId& id, Ids& ids) override
  {
    // Tested before anything is appended, so a lost face leaves ids as the caller passed it.
    if (cube.lost.count(id.index()))
      return Velt::SubentNotFound;
    const auto split = cube.pieces.find(id.index());
    // A face without an entry stands for itself. With pieces[2] = {2, 7}, name 2 gives faces 2 and
    // 7, while name 3 gives face 3.
    for (const Int64 piece : split == cube.pieces.end() ? Listed{Int64(id.index())} : split->second)
      ids.append(VxDbSubentId(id.subentType(nullptr, nullptr), piece));
    return Velt::Ok;
  }
  Velt::ErrorStatus getAllSubentities(int type, Ids& ids) override
  {
    for (Int64 index = 1; index <= 6; ++index)
      ids.append(VxDbSubentId(type, index));
    return Velt::Ok;
  }
  Velt::ErrorStatus getSubentityGeometry(const VxDbSubentId& id, VxGePoint3d& point, VxGeCurve3d*& curve,
                                         VxGeSurface*& surface) override
  {
    ++cube.asked;
    point = VxGePoint3d::kOrigin;
    if (id.type() == VxDb::kEdgeSubentType)
      curve = new VxGeLineSeg3d({0, 0, 0}, {cube.length, 0, 0});
    else if (id.type() == VxDb::kFaceSubentType)
      surface = new VxGePlane(VxGePoint3d::kOrigin, VxGeVector3d::kZAxis);
    return Velt::Ok;
  }
  Velt::ErrorStatus getEdgeVertexSubentities(const VxDbSubentId&, VxDbSubentId& start, VxDbSubentId& end, Ids&,
                                             Ids& controlPoints, Ids& fitPoints) override
  {
    ++cube.asked;
    start = corner;
    end = VxDbSubentId(VxDb::kVertexSubentType, 2);
    for (const Int64 index : {11, 12, 13})
      controlPoints.append(VxDbSubentId(VxDb::kVertexSubentType, index));
    fitPoints.append(VxDbSubentId(VxDb::kVertexSubentType, 21));
    return Velt::Ok;
  }
  Velt::ErrorStatus getFaceSilhouetteGeometry(const VxDbSubentId&, const VxDbObject*, const VxGeMatrix3d* matrix,
                                              const VxDbAssocGeometryProjector*, VxArray<Int32>& silhouettes,
                                              VxArray<VxGeCurve3d*>& curves) override
  {
    // The holder has to pass a matrix even if its own caller gave none.
    EXPECT_TRUE(matrix);
    silhouettes.append(3);
    curves.append(new VxGeLineSeg3d({0, 0, 0}, {0, 0, 10}));
    return Velt::Ok;
  }
  PersId createNewPersFaceSilhouetteId(const VxDbSubentId&, const VxDbObject*, const VxGeMatrix3d*,
                                       const VxDbAssocGeometryProjector*, Int32 silhouette) override
  {
    return PersId(VxDb::kSilhouetteSubentType, UInt32(silhouette));
  }
  Velt::ErrorStatus getTransientFaceSilhouetteIds(const VxDbSubentId&, const VxDbObject*, const VxGeMatrix3d*,
                                                  const VxDbAssocGeometryProjector*, const PersId& id,
                                                  VxArray<Int32>& silhouettes) override
  {
    silhouettes.append(Int32(id.index()));
    return Velt::Ok;
  }
};
VXDB_DEFINE_CLASS(CubeManager)

}   // namespace
