/*
 * Measures, compares and checks entities through their kernel bodies. Mass properties are computed
 * on copies: each body is copied, moved by the caller's transform and collected in PlacedBodies,
 * then measure() takes the whole collection in one call, and the copies are deleted on return.
 * Extents, comparison and validity need no transform, so they read the entity's own body under a
 * lock that lasts until the function returns.
 */
#include "entityMeasures.h"

#include "body/dbImpModelerGeometry.h"
#include "kelBase.h"
#include "kelMeasure.h"
#include "kernel/gatewayGeometry.h"
#include "kernel/gatewayTopology.h"
#include "region/dbRegion.h"
#include "solid/db3dSolid.h"

#include <cmath>
#include <vector>

using Velt::ErrorStatus;

namespace {

const BODY* asBody(const ENTITY* entity)
{
  return static_cast<const BODY*>(entity);
}

// Copies of the entities' bodies, placed for one measurement.
class PlacedBodies
{
public:
  // The identity test is made once here, so that add() can skip the kernel transform for every
  // body when nothing has to move.
  explicit PlacedBodies(const VxGeMatrix3d& place) : m_place(place), m_stays(place.isEqualTo(VxGeMatrix3d::kIdentity))
  {}
  ~PlacedBodies()
  {
    for (BODY* body : m_bodies)
      VxModeler::Base::deleteEntity(body);
  }
  PlacedBodies(const PlacedBodies&) = delete;
  PlacedBodies& operator=(const PlacedBodies&) = delete;

  // Takes the copy; false when it cannot be placed.
  bool add(ENTITY* copy)
  {
    // Stored before it is transformed, so the destructor also deletes a copy whose transform
    // fails. The caller must not delete it in either case.
    m_bodies.push_back(static_cast<BODY*>(copy));
    return m_stays || VxModeler::Base::transformEntity(copy, m_place, false);
  }
  const std::vector<BODY*>& all() const { return m_bodies; }

private:
  // A reference, not a copy: the matrix must outlive this object.
  const VxGeMatrix3d& m_place;
  bool m_stays;
  std::vector<BODY*> m_bodies;
};

ENTITY* copyOfBody(const VxDbEntity* entity)
{
  VxDbImpModelerGeometry* imp = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  return imp ? imp->copyBody().release() : nullptr;
}

// Results of one measurement. Area and volume are held here, and the caller's variable is set only
// after success; the references and prinAxes point straight at the caller's output, which the
// kernel call fills directly.
struct MassProps
{
  double area = 0, volume = 0;
  VxDbExtents& extents;
  VxGePoint3d& centroid;
  VxGeVector3d& moments;
  VxGeVector3d& products;
  VxGeVector3d& prinMoments;
  VxGeVector3d* prinAxes;
};

ErrorStatus measure(const std::vector<BODY*>& bodies, MassProps& props)
{
  constexpr double relativeAccuracy = 0.001;
  // Also reached when every region in a list was passed over for lack of a body, which therefore
  // counts as invalid input.
  if (bodies.empty())
    return Velt::InvalidInput;
  if (!VxModeler::Analyze::massProps(bodies.data(), bodies.size(), props.area, props.volume, props.centroid,
                                     props.moments, props.products, props.prinMoments, props.prinAxes,
                                     relativeAccuracy))
    return Velt::KernelFailure;
  for (const BODY* body : bodies)
  {
    VxDbExtents own;
    // Zero means success. A body whose extents cannot be found is left out without failing the
    // measurement, as the mass properties are already known.
    if (!VxDbKel::getBodyExtents(body, own, false, true))
      props.extents.addExt(own);
  }
  return Velt::Ok;
}

// Each radius is the root of moment over content, the volume of solids or the area of regions: a
// moment of 50 with a volume of 2 gives sqrt(25) = 5. With zero content the caller's radii stay as
// they were.
void setRadiiOfGyration(VxGeVector3d* radii, const VxGeVector3d& moments, double content)
{
  if (radii && content != 0)
    radii->set(std::sqrt(moments.x / content), std::sqrt(moments.y / content), std::sqrt(moments.z / content));
}

}   // namespace

namespace VxDbKel {

ErrorStatus computeMassProps(const VxDb3dSolid* const* solids, size_t count, const VxGeMatrix3d& transform,
                             double& volume, VxDbExtents& extents, VxGePoint3d& centroid, VxGeVector3d& momInertia,
                             VxGeVector3d& prodInertia, VxGeVector3d& prinMoments, VxGeVector3d* prinAxes,
                             VxGeVector3d* radiiGyration)
{
  PlacedBodies bodies(transform);
  for (size_t i = 0; i < count; ++i)
  {
    if (!solids[i])
      return Velt::InvalidInput;
    ENTITY* copy = copyOfBody(solids[i]);
    // Unlike a region, a solid without a body fails the whole call. Returning early is fine for
    // the copies made so far, since `bodies` deletes them.
    if (!copy || !bodies.add(copy))
      return Velt::KernelFailure;
  }
  MassProps props{0, 0, extents, centroid, momInertia, prodInertia, prinMoments, prinAxes};
  if (const ErrorStatus status = measure(bodies.all(), props))
    return status;
  volume = props.volume;
  setRadiiOfGyration(radiiGyration, momInertia, volume);
  return Velt::Ok;
}

ErrorStatus computeMassProps(const VxDbRegion* const* regions, size_t count, const VxGeMatrix3d& transform,
                             double& area, double& perimeter, VxDbExtents& extents, VxGePoint3d& centroid,
                             VxGeVector3d& momInertia, VxGeVector3d& prodInertia, VxGeVector3d& prinMoments,
                             VxGeVector3d* prinAxes, VxGeVector3d* radiiGyration)
{
  PlacedBodies bodies(transform);
  // Summed up during the loop, so unlike the area it is already changed when a later step fails.
  perimeter = 0;
  for (size_t i = 0; i < count; ++i)
  {
    if (!regions[i])
      return Velt::InvalidInput;
    ENTITY* copy = copyOfBody(regions[i]);
    if (!copy)
      continue;
    if (!bodies.add(copy))
      return Velt::KernelFailure;
    // Measured after add() has placed the copy, so a transform that scales by 2 also doubles the
    // perimeter. A length that cannot be found adds nothing.
    double length = 0;
    if (VxModeler::Analyze::length(asBody(copy), length))
      perimeter += length;
  }
  MassProps props{0, 0, extents, centroid, momInertia, prodInertia, prinMoments, prinAxes};
  if (const ErrorStatus status = measure(bodies.all(), props))
    return status;
  area = props.area;
  setRadiiOfGyration(radiiGyration, momInertia, area);
  return Velt::Ok;
}

}   // namespace VxDbKel

ErrorStatus vxdbiGetTightKelExtents(const VxDbEntity* entity, VxDbExtents& extents)
{
  VxDbImpModelerGeometry* imp = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!imp)
    return Velt::InvalidInput;
  // The body belongs to the entity and is not copied, so it may be used only while the lock
  // exists.
  const VxDbKelBodyLockGuard lock(*imp);
  return lock.body() ? VxDbKel::getBodyExtents(asBody(lock.body()), extents, false, true) : Velt::InvalidInput;
}

bool vxdbModelerAreBodiesIdentical(VxDb3dSolid* first, VxDb3dSolid* second, bool)
{
  VxDbImpModelerGeometry* firstImp = VxDbImpModelerGeometry::getImpModelerGeometry(first);
  VxDbImpModelerGeometry* secondImp = VxDbImpModelerGeometry::getImpModelerGeometry(second);
  if (!firstImp || !secondImp)
    return false;
  const VxDbKelBodyLockGuard firstLock(*firstImp), secondLock(*secondImp);
  // Equal pointers, including two nulls, count as identical and spare the comparison of the
  // bodies.
  return firstLock.body() == secondLock.body() ||
         VxDbKel::areIdenticalBodies(asBody(firstLock.body()), asBody(secondLock.body()));
}

bool vxdbIsValidModel(VxDbEntity* entity)
{
  // Looks the class up by name at run time; a class that is not registered counts as no match. The
  // entity is dereferenced, so call this only after its imp has been found.
  const auto isA = [entity](const wchar_t* name) {
    const VxRxClass* rxClass = vxrxFindVxRxClass(name);
    return rxClass && entity->isKindOf(rxClass);
  };
  VxDbImpModelerGeometry* imp = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!imp || !(isA(L"VxDb3dSolid") || isA(L"VxDbRegion")))
    return false;
  const VxDbKelBodyLockGuard lock(*imp);
  bool valid = false;
  // Three things must hold: there is a body, the check itself ran without error (zero), and its
  // verdict in `valid` is true.
  return lock.body() && !VxDbKel::checkEntity(lock.body(), valid, false) && valid;
}
