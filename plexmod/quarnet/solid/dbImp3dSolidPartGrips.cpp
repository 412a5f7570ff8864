// Grips of single faces, edges and corners, of a solid's body or of the body of a step.

#include "dbImp3dSolid.h"
#include "giViewport.h"
#include "grips/solidGripData.h"
#include "hostHelpers.h"
#include "kelEdit.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "solidGripModes.h"

using Velt::ErrorStatus;
namespace Topo = VxModeler::Topo;

namespace {

using Data = SolidGripAppData;

const wchar_t* toolTip(VxDbGripData*)
{
  static const VxString text = loadResourceString(8186);
  return text.c_str();
}

// Makes a face that moves along its normal follow the pointer. A point picked in the plane of the face is moved along the line of
// sight into a plane through the normal.
int followPointer(VxDbGripData* grip, const VxDbObjectId&, bool& isChanged, VxGePoint3d& out, const VxGiViewport& view,
                  const VxDbObjectId&, bool isComputed, UInt32 history, const VxGePoint3d&, const VxGePoint3d& raw,
                  const VxGePoint3d&, const VxGePoint3d& computed)
{
  const UInt32 mode = getCurrentSolidGripMode();
  if (history & (VxDbGripData::kTyped | VxDbGripData::kObjectSnap) ||
      (mode != SolidGripMode::None && mode != SolidGripMode::Extend))
    return 0;
  const auto& own = *static_cast<const ShPrimitiveAppData*>(grip->appData);
  const VxGeVector3d normal = own.direction.crossProduct(own.side).normal();
  const VxGePoint3d& given = isComputed ? computed : raw;
  const VxGeVector3d aside = given - grip->point;
  const VxGeVector3d& sight = view.viewDir();
  if (!(own.gripFlags & Data::kOfFace) || aside.isZeroLength() || !aside.isPerpendicularTo(normal) ||
      sight.isParallelTo(normal))
    return 0;
  // The normal of that plane: of all planes through the face's normal, the one that the viewer sees least foreshortened.
  const VxGeVector3d across = sight.crossProduct(normal).crossProduct(normal);
  out = given - sight * (aside.dotProduct(across) / sight.dotProduct(across));
  isChanged = true;
  return 0;
}

}   // namespace

ErrorStatus VxDbImp3dSolid::offerPartGrip(const VxDbFullSubentPath& path, VxArray<VxDbGripData*>& grips,
                                          const VxGeVector3d& viewDir, bool withToolTip)
{
  constexpr double kEndOn = M_PI / 180;   // an edge so close to the line of sight is seen from its end
  const VxDbSubentId& id = path.subentId();
  ENTITY* const part = internalSubentPtr(id);
  if (!part || VxModeler::VxApp::isTweakableEntity(part))
    return Velt::Ok;
  auto own = std::make_unique<ShPrimitiveAppData>();
  if (const ErrorStatus status = VxModeler::VxApp::getSamplePointAboutEntity(part, own->point))
    return status;
  own->index = static_cast<Int32>(id.index());
  own->path = VxDbFullSubentPath(objectId(), id);

  VxGeVector3d normal = viewDir;
  switch (id.type())
  {
  case VxDb::kFaceSubentType:
    if (Topo::VxKelFace(static_cast<FACE*>(part)).isPlanar(nullptr, &normal))
      own->gripFlags = Data::kCanMove | Data::kCanExtend | Data::kCanDivide | Data::kOfFace;
    break;
  case VxDb::kEdgeSubentType:
    own->gripFlags = Data::kCanMove | Data::kCanExtend | Data::kCanDivide | Data::kOfEdge;
    break;
  default: own->gripFlags = Data::kCanMove | Data::kCanDivide | Data::kOfVertex;
  }
  own->direction = normal.perpVector();
  own->side = normal.crossProduct(own->direction);
  if (id.type() == VxDb::kEdgeSubentType)
  {
    const Topo::VxKelEdge edge(static_cast<EDGE*>(part));
    const VxGeVector3d along = edge.getEndPoint() - edge.getStartPoint();
    const double angle = along.isZeroLength() ? 0 : along.angleTo(viewDir);
    if (angle > kEndOn && angle < M_PI - kEndOn)
    {
      own->direction = viewDir.crossProduct(along);
      own->side = along;
    }
  }

  VxDbGripData& grip = addGrip(own.release(), grips);
  if (withToolTip)
    grip.toolTip = toolTip;
  if (id.type() == VxDb::kFaceSubentType)
    grip.inputPoint = followPointer;
  return Velt::Ok;
}
