// Mass properties of solids, their export as triangles, and their text in listings.

#include "dbHeader.h"
#include "dbImp3dSolid.h"
#include "hostHelpers.h"
#include "kelBase.h"
#include "kelDraw.h"
#include "kernel/gatewayGeometry.h"
#include "kernel/gatewayTopology.h"
#include "replacingFile.h"
#include "solhist/historyGraph.h"
#include "solhist/nodes/dbImpShPrimitive.h"
#include "solidMeasures.h"
#include "vxText.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

// Measures a solid, writes it out as triangles and prints it in listings. The mass properties and
// the triangle export both hold a lock on the kernel body while they work, and both refuse a body
// that is not a closed solid. They differ where there is no body: the first succeeds with a zero
// volume, the second returns an error. A listing starts with what the base class prints, goes on
// with the two history settings, and ends with the only step, the bounding box, or both.
enum TextId {
  // Names without a value count on from the one before, so BoundingBox is 8080 and UpperBound
  // 8083. Inserting or moving a name changes which text the names after it load.
  HighCorner = 8079,
  BoundingBox,
  LowerBound,
  LowCorner,
  UpperBound,
  CannotOpenFile = 8143,
  CannotMakeFacets,
  CannotWriteFile,
  HistoryLabel = 8179,
  ShownLabel,
  Recorded,
  NotRecorded,
  Shown,
  NotShown,
  LabelAndValue
};

void copyTo(double* values, const VxGeVector3d& vector)
{
  const double coordinates[] = {vector.x, vector.y, vector.z};
  std::copy_n(coordinates, 3, values);
}

}   // namespace

ErrorStatus VxDbImp3dSolid::getMassProp(double& volume, VxGePoint3d& centroid, double* momInertia, double* prodInertia,
                                        double* prinMoments, VxGeVector3d* prinAxes, double* radiiGyration,
                                        VxDbExtents& extents, double& accuracy)
{
  // Tested before anything is written, so the caller's results are untouched when a pointer is
  // missing.
  if (!momInertia || !prodInertia || !prinMoments || !prinAxes || !radiiGyration)
    return Velt::InvalidInput;
  const VxDbKelBodyLockGuard lock(*this);
  VxGeVector3d moments, products, principal, radii;
  volume = accuracy = 0;
  centroid = VxGePoint3d::kOrigin;
  extents = VxDbExtents();
  if (!lock.body())
  {
    // Without a body the box shrinks to the origin and the world axes serve as principal axes. The
    // call still returns Ok, and accuracy stays 0.
    extents.set(VxGePoint3d::kOrigin, VxGePoint3d::kOrigin);
    const VxGeVector3d axes[] = {VxGeVector3d::kXAxis, VxGeVector3d::kYAxis, VxGeVector3d::kZAxis};
    std::copy_n(axes, 3, prinAxes);
  }
  else
  {
    if (!VxDbKel::isClosedSolid(lock.body()))
      return Velt::InvalidInput;
    const VxDb3dSolid* const solid = VxDb3dSolid::cast(self());
    if (const ErrorStatus status = VxDbKel::computeMassProps(&solid, 1, VxGeMatrix3d::kIdentity, volume, extents,
                                                             centroid, moments, products, principal, prinAxes, &radii))
      return status;
    // A fixed figure, not a measured one, set only once the computation has succeeded.
    accuracy = 0.001;
  }
  copyTo(momInertia, moments);
  // The kernel's second and third products change places here: (1, 2, 3) is handed out as 1, 3, 2.
  copyTo(prodInertia, {products.x, products.z, products.y});   // xy, yz, zx
  copyTo(prinMoments, principal);
  copyTo(radiiGyration, radii);
  return Velt::Ok;
}

ErrorStatus VxDbImp3dSolid::stlOut(const wchar_t* fileName, bool ascii, double deviation)
{
  const VxDbKelBodyLockGuard lock(*this);
  if (!lock.body())
    return Velt::NullBody;
  if (!VxDbKel::isClosedSolid(lock.body()))
    return Velt::InvalidInput;
  const VxDbHeader* const header = databaseHeaderOf(this);
  if (!header)
    return Velt::NoDatabase;
  if (deviation <= 0)
  {
    VxDbExtents extents;
    if (VxDbKel::getBodyExtents(lock.body(), extents, false, true))
      return Velt::KernelFailure;
    // The tolerance grows with the size of the body and shrinks as FACETRES rises: a diagonal of
    // 100 gives 0.1 at 0.5, but 0.025 at 2. A deviation of zero or less asks for this.
    deviation = 0.0005 * extents.minPoint().distanceTo(extents.maxPoint()) / header->facetres();
  }
  ReplacingFile target;
  std::FILE* const file = target.open(fileName) ? nullptr : target.stream();
  if (!file)
  {
    showMessage(CannotOpenFile);
    return Velt::CannotOpenFile;
  }
  int error = 0;
  ErrorStatus status =
    VxModeler::Facet::writeStlFile(lock.body(), VxGeMatrix3d::kIdentity, file, ascii, deviation, error);
  // The file is closed even if writing failed, and before the commit. Buffered data may only reach
  // the disk here, so a failed close counts as a failed write and the commit is skipped.
  const bool isWhole = !std::fclose(file);
  if (!status && (!isWhole || target.commit()))
    status = Velt::CannotWriteFile;
  if (!status)
    return Velt::Ok;
  showMessage(status == Velt::CannotWriteFile ? CannotWriteFile : CannotMakeFacets);
  if (error)
    VxModeler::KelUtils::showError(error);
  return status;
}

Int32 VxDbImp3dSolid::getNumberOfFaces() const
{
  return getFaceCount();
}

// Lists the only step of a solid. True if that is a shape with sizes, which makes the bounding box unnecessary.
bool VxDbImp3dSolid::listSingleStep()
{
  if (historyNodeCount() != 1)
    return false;
  const OpenedStep step(*this, idOfStep(), VxDb::kForRead);
  const VxDbShPrimitive* const primitive = VxDbShPrimitive::cast(step.get());
  // A primitive is listed even if it has no sizes of its own. The result is then false, and list()
  // adds the bounding box.
  if (primitive)
    primitive->list();
  return primitive && dynamic_cast<const VxDbImpShShape*>(primitive->imp<VxDbImpShHistoryNode>());
}

void VxDbImp3dSolid::list()
{
  VxDbImpModelerGeometry::list();
  printLabelled(LabelAndValue, HistoryLabel, loadResourceString(recordHistory() ? Recorded : NotRecorded));
  printLabelled(LabelAndValue, ShownLabel, loadResourceString(historyShown() ? Shown : NotShown));
  if (!listSingleStep())
    listBox({BoundingBox, LowerBound, LowCorner, UpperBound, HighCorner});
}
