/*
 * Measures kernel bodies: mass properties of several bodies together, and extents and validity of
 * the body of one entity. The functions for entities hold a read lock while the kernel works on
 * the body.
 */
#include "bodyMeasures.h"

#include "bodyKinds.h"
#include "dbImpModelerGeometry.h"
#include "kelMeasure.h"
#include "kernel/gatewayGeometry.h"
#include "kernel/gatewayTopology.h"

#include <cmath>

using Velt::ErrorStatus;

void MassProps::getRadiiOfGyration(double content, VxGeVector3d* radii) const
{
  // Example: a moment of 50 and a content of 2 give sqrt(25) = 5. With a content of 0 the radii
  // stay as they were.
  if (radii && content != 0)
    radii->set(std::sqrt(moments.x / content), std::sqrt(moments.y / content), std::sqrt(moments.z / content));
}

ErrorStatus measureBodies(const std::vector<KelOwner<BODY>>& bodies, const VxGeMatrix3d& transform, MassProps& props)
{
  constexpr double kRelativeAccuracy = 0.001;
  if (bodies.empty() || !props.prinAxes)
    return Velt::InvalidInput;
  std::vector<BODY*> all;
  for (const KelOwner<BODY>& body : bodies)
  {
    // This moves the caller's bodies themselves, not copies.
    if (!transform.isEqualTo(VxGeMatrix3d::kIdentity) && !VxModeler::Base::transformEntity(body.get(), transform))
      return Velt::KernelFailure;
    all.push_back(body.get());
  }
  if (!VxModeler::Analyze::massProps(all.data(), all.size(), props.area, props.volume, props.centroid, props.moments,
                                     props.products, props.prinMoments, props.prinAxes, kRelativeAccuracy))
    return Velt::KernelFailure;
  for (const BODY* body : all)
  {
    VxDbExtents own;
    // A nonzero status means that there are no extents. Such a body is left out, and the result is
    // still Ok.
    if (!VxDbKel::getBodyExtents(body, own, false, true))
      props.extents.addExt(own);
  }
  return Velt::Ok;
}

ErrorStatus vxdbiGetTightKelExtents(const VxDbEntity* entity, VxDbExtents& extents)
{
  VxDbImpModelerGeometry* const imp = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!imp)
    return Velt::InvalidInput;
  const VxDbKelBodyLockGuard lock(*imp);
  return lock.body() ? VxDbKel::getBodyExtents(lock.body(), extents, false, true) : Velt::InvalidInput;
}

bool vxdbIsValidModel(VxDbEntity* entity)
{
  const BodyKind kind = bodyKindOf(entity);
  // This test also guarantees an implementation object, which the lock below dereferences
  // unchecked.
  if (kind != BodyKind::Solid && kind != BodyKind::Region)
    return false;
  const VxDbKelBodyLockGuard lock(*VxDbImpModelerGeometry::getImpModelerGeometry(entity));
  bool valid = false;
  return lock.body() && !VxDbKel::checkEntity(lock.body(), valid, false) && valid;
}
