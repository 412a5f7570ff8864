/*
 * Offsets the kernel bodies of surfaces and wraps the results in new surfaces. Both functions lock
 * the source bodies only while the kernel works, take ownership of what it returns, and let
 * surfaceLike build each result. The annotation data is collected by a callback during the offset
 * and released to the caller only once the results have passed their checks.
 */
#include "offsetSurfaces.h"

#include "kelEdit.h"
#include "kelTopo.h"
#include "kernel/kernelRuntime.h"
#include "namingKel.h"
#include "surfaces/dbImpSurface.h"

#include <algorithm>
#include <deque>

using PersSubentNaming::AnnotationData;
using PersSubentNaming::OffsetAnnoCallback;
using Velt::ErrorStatus;

namespace {

// Builds a plain surface whatever the class of the source, which provides only properties and
// isoline densities.
std::unique_ptr<VxDbSurface> surfaceLike(const VxDbSurface& source, KelOwner<BODY> body)
{
  std::unique_ptr<VxDbSurface> made = VxDbImpSurface::plainSurfaceOf(std::move(body));
  made->setPropertiesFrom(&source, true);
  made->setVIsolineDensity(source.vIsolineDensity());
  made->setUIsolineDensity(source.uIsolineDensity());
  return made;
}

}   // namespace

ErrorStatus vxdbCreateOffsetSurface(const VxDbSurface* surface, double distance, VxDbSurface*& offsetSurface,
                                    bool kernelFlag, AnnotationData** annotation)
{
  if (!surface || offsetSurface)
    return Velt::InvalidInput;
  OffsetAnnoCallback callback(kOffsetOfSurfaces);
  KelOwner<BODY> body;
  {
    const VxDbKelBodyLockGuard lock(*surface->imp());
    if (!lock.body())
      return Velt::InvalidInput;
    if (const ErrorStatus status = VxModeler::VxApp::offsetSheet(lock.body(), distance, inOut(body), kernelFlag,
                                                                 annotation ? &callback : nullptr))
      return status;
  }
  // No body is not an error: the caller gets Ok, offsetSurface stays null and *annotation is not
  // written. A body that exists but is empty is a failure.
  if (!body)
    return Velt::Ok;
  if (VxModeler::Topo::VxKelBody(body.get()).isEmpty())
    return Velt::KernelFailure;
  if (annotation)
    *annotation = callback.releaseAnnotationData();
  offsetSurface = surfaceLike(*surface, std::move(body)).release();
  return Velt::Ok;
}

ErrorStatus vxdbCreateOffsetSurfaces(const VxArray<VxDbSurface*>& surfaces, double distance,
                                     VxArray<VxDbEntity*>& offsetSurfaces, bool kernelFlag, AnnotationData** annotation)
{
  offsetSurfaces.removeAll();
  if (surfaces.contains(nullptr))
    return Velt::InvalidInput;
  if (!kernelReady())
    return Velt::KernelFailure;
  OffsetAnnoCallback callback(kOffsetOfSurfaces);
  VxArray<BODY*> made;
  ErrorStatus status = Velt::Ok;
  {
    // A deque constructs each guard in place and never moves it as it grows.
    std::deque<VxDbKelBodyLockGuard> locks;
    VxArray<BODY*> bodies;
    for (const VxDbSurface* const surface : surfaces)
      bodies.append(const_cast<BODY*>(locks.emplace_back(*surface->imp()).body()));
    status = VxModeler::VxApp::offsetSheets(bodies, distance, made, kernelFlag, annotation ? &callback : nullptr);
  }
  // Owns the bodies before the status is tested, so that each early return deletes them.
  std::deque<KelOwner<BODY>> owned(made.begin(), made.end());
  if (status)
    return status;
  if (made.length() != surfaces.length())
    return Velt::KernelFailure;
  if (annotation)
    *annotation = callback.releaseAnnotationData();
  // Results match their sources by index, so a missing offset keeps its place: if the second of
  // three fails to give a body, the list holds a surface, null and a surface.
  for (int i = 0; i < made.length(); ++i)
    offsetSurfaces.append(made[i] ? surfaceLike(*surfaces[i], std::move(owned[i])).release() : nullptr);
  return Velt::Ok;
}
