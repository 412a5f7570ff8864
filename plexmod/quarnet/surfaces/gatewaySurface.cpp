/*
 * Passes requests to make or edit surfaces on to the kernel functions in VxApp, and returns their
 * status. Options, profiles and trims are first converted to plain records, which are local to the
 * wrapper and so exist until the kernel call is over. If a conversion fails, the kernel is not
 * called. Trimming with trim records differs in that it keeps a kernel object between calls: start
 * creates it and the other methods use it. The numbering of profile edges works directly on the
 * edges of a body.
 */
#include "gatewaySurface.h"

#include "kelAttribs.h"
#include "kelMeasure.h"
#include "kelSurf.h"
#include "kernel/kernelCall.h"
#include "kernelRecords.h"
#include "namingKel.h"
#include "options/dbLoftOptions.h"
#include "options/dbSweepOptions.h"

namespace VxApp = VxModeler::VxApp;

namespace VxDbKel {

// The options are copied into params before the call. The lambda refers to params and to the
// arguments, so it has to run before this function returns, as it does here.
ES extrudeEntity(const VxDbEntity* entity, const VxDbSweepOptions& options, const VxGeVector3d& direction, bool solid,
                 BODY*& body, ENTITY* profile, BODY** extra)
{
  VxModeler::SweepParams params;
  toKernel(options.record(), params);
  return callStartedKernel(
    [&] { return VxApp::extrudeEntity(entity, params, direction, solid, body, profile, extra); });
}

// The profile is a kernel entity already, so unlike the overload above this one has neither a
// drawing entity nor an extra body to pass on.
ES extrudeEntity(ENTITY* profile, const VxDbSweepOptions& options, const VxGeVector3d& direction, bool solid,
                 BODY*& body)
{
  VxModeler::SweepParams params;
  toKernel(options.record(), params);
  return callKernel([&] { return VxApp::extrudeEntity(profile, params, direction, solid, body); });
}

// rail and body go to the kernel by reference, so what it writes there arrives directly in the
// variables of the caller.
ES sweepEntity(const VxDbEntity* profile, const VxDbEntity* path, const VxDbSweepOptions& options,
               const VxGeVector3d& direction, bool solid, VxGeVector3d& rail, BODY*& body, bool reversed,
               bool perpendicular, ENTITY* kelProfile, ENTITY* kelPath, BODY** extra)
{
  VxModeler::SweepParams params;
  toKernel(options.record(), params);
  return callStartedKernel([&] {
    return VxApp::sweepEntity(profile, path, params, direction, solid, rail, body, reversed, perpendicular, kelProfile,
                              kelPath, extra);
  });
}

ES revolveEntity(ENTITY* profile, const VxGePoint3d& axisPoint, const VxGeVector3d& axis, double angle, bool solid,
                 BODY*& body, bool flag)
{
  return callKernel([&] { return VxApp::revolveEntity(profile, axisPoint, axis, angle, solid, body, flag); });
}

// No profile is passed apart from body, which goes by reference, so the kernel can replace the
// pointer of the caller.
ES revolveSheet(BODY*& body, const VxGePoint3d& axisPoint, const VxGeVector3d& axis, double angle, bool& selfCrossing,
                bool flag)
{
  return callKernel([&] { return VxApp::revolveSheet(body, axisPoint, axis, angle, selfCrossing, flag); });
}

ES loftProfiles(BODY*& body, const VxArray<VxDbLoftProfileData*>& sections, const VxArray<VxDbLoftProfileData*>& guides,
                bool solid, const VxDbLoftOptions& options, bool flag)
{
  // These own the section records, while the kernel gets only pointers to them. They must
  // therefore stay in the scope of the whole function.
  KernelSections kelSections, kelGuides;
  VxModeler::LoftParams params;
  ES status = kelSections.take(sections);
  // Guides are converted only if all sections were. A null profile, or one with neither entity nor
  // edges, ends the function with InvalidInput before the kernel has seen body.
  if (!status)
    status = kelGuides.take(guides);
  if (status)
    return status;
  toKernel(options.record(), params);
  return callStartedKernel(
    [&] { return VxApp::loftProfiles(body, kelSections.pointers(), kelGuides.pointers(), solid, params, flag); });
}

ES loftProfilesAlongPath(BODY*& body, const VxArray<VxDbLoftProfileData*>& sections, const VxDbLoftProfileData& path,
                         bool solid, const VxDbLoftOptions& options, bool flag)
{
  KernelSections kelSections;
  // The path is a single profile, so one record is enough and no list of pointers is needed.
  VxModeler::LoftSection kelPath;
  VxModeler::LoftParams params;
  ES status = kelSections.take(sections);
  if (!status)
    status = toKernel(path, kelPath);
  if (status)
    return status;
  toKernel(options.record(), params);
  return callStartedKernel(
    [&] { return VxApp::loftProfilesAlongPath(body, kelSections.pointers(), kelPath, solid, params, flag); });
}

ES networkLoft(BODY*& body, const VxArray<VxDbLoftProfileData*>& uCurves, const VxArray<VxDbLoftProfileData*>& vCurves,
               COEDGE*& first, bool flag)
{
  // Each direction has its own list, and the order of the curves within it is kept.
  KernelSections kelUCurves, kelVCurves;
  ES status = kelUCurves.take(uCurves);
  if (!status)
    status = kelVCurves.take(vCurves);
  if (status)
    return status;
  return callStartedKernel(
    [&] { return VxApp::networkLoft(body, kelUCurves.pointers(), kelVCurves.pointers(), first, flag); });
}

ES blendSurface(BODY*& body, const VxArray<VxDbLoftProfileData*>& profiles, const VxDbBlendOptions& options, bool flag)
{
  KernelSections sections;
  VxModeler::BlendParams params;
  if (const ES status = sections.take(profiles))
    return status;
  // params refers to the point and direction within options, which belong to the caller and so
  // outlast the call.
  toKernel(options, params);
  return callStartedKernel([&] { return VxApp::blendSurface(body, sections.pointers(), params, flag); });
}

// Each pointer must really be a PatchGroup, because the cast restores the type without a check.
// Only the pointers are copied, so the groups stay with the caller.
ES patchSurface(BODY*& body, const VxArray<void*>& boundary, const VxArray<void*>& constraints, bool flag)
{
  const auto groups = [](const VxArray<void*>& pointers) {
    VxArray<VxModeler::PatchGroup*> typed;
    for (void* pointer : pointers)
      typed.append(static_cast<VxModeler::PatchGroup*>(pointer));
    return typed;
  };
  // The typed arrays are temporaries that exist until the kernel function has returned.
  return callStartedKernel([&] { return VxApp::patchSurface(body, groups(boundary), groups(constraints), flag); });
}

ES filletSurfaces(BODY*& first, const VxGePoint3d& firstPick, BODY*& second, const VxGePoint3d& secondPick,
                  double radius, int trim, const VxGeVector3d& view, BODY*& fillet)
{
  return callKernel(
    [&] { return VxApp::filletSurfaces(first, firstPick, second, secondPick, radius, trim, view, fillet); });
}

// Here a face and a parameter position on it stand for each pick point, so no view direction is
// needed.
ES filletSurfaces(BODY*& first, FACE* firstFace, double firstU, double firstV, BODY*& second, FACE* secondFace,
                  double secondU, double secondV, double radius, int trim, BODY*& fillet)
{
  return callKernel([&] {
    return VxApp::filletSurfaces(first, firstFace, firstU, firstV, second, secondFace, secondU, secondV, radius, trim,
                                 fillet);
  });
}

ES extendSurface(BODY* body, const VxArray<EDGE*>& edges, double distance, unsigned mode, BODY*& extension)
{
  return callKernel([&] { return VxApp::extendSurface(body, edges, distance, mode, extension); });
}

ES projectCurveOnBody(BODY* body, BODY* curve, double x, double y, double z, ENTITY*& result)
{
  return callKernel([&] { return VxApp::projectCurveOnBody(body, curve, VxGeVector3d(x, y, z), result); });
}

ES convertToSpline(ENTITY* entity)
{
  return callKernel([&] { return VxApp::convertToSpline(entity); });
}

// If start was never called the pointer is null, and deleting it does nothing. The class cannot be
// copied, so no second object deletes the same trim.
TrimSurfaceWithTrimInfo::~TrimSurfaceWithTrimInfo()
{
  delete m_trim;
}

ES TrimSurfaceWithTrimInfo::start(const VxDbObjectId& surface, const VxArray<VxDbSurfaceTrimInfo>& trims, bool flag,
                                  int option, VxArray<EDGE*>& edges, VxArray<VxArray<FACE*>>& faces)
{
  // The conversion comes before the old kernel object is deleted, so if it fails, an earlier trim
  // is still there.
  VxArray<VxModeler::TrimRecord> records;
  if (const ES status = toKernel(trims, records))
    return status;
  return callStartedKernel([&] {
    // start can be called repeatedly, and each call replaces the object of the one before.
    // Creating it within the lambda puts this step under callStartedKernel too.
    delete m_trim;
    m_trim = new VxApp::TrimSurfaceWithTrimInfo;
    return m_trim->start(surface, records, flag, option, edges, faces);
  });
}

ES TrimSurfaceWithTrimInfo::end(const VxDbObjectId& surface, double& area)
{
  // The kernel object is kept afterwards, until the next start or the destructor deletes it.
  return m_trim ? m_trim->end(surface, area) : Velt::KernelFailure;
}

ES TrimSurfaceWithTrimInfo::getNewBlankBodies(VxArray<ENTITY*>& bodies)
{
  return m_trim ? m_trim->getNewBlankBodies(bodies) : Velt::KernelFailure;
}

// Has to be called after start. Each start makes a new kernel object, so a setting given to the
// previous one is not carried over.
void TrimSurfaceWithTrimInfo::setDeleteBlank(bool on)
{
  if (m_trim)
    m_trim->setDeleteBlank(on);
}

}   // namespace VxDbKel

// The numbers start at 0 and follow the order in which getProfileEdgesFromProfileBody returns the
// edges, so four edges get 0 to 3. They are attached to the edges as an integer attribute. A null
// profile is ignored.
void tagProfileEdgeIndices(BODY* profile)
{
  namespace Naming = PersSubentNaming::KELInterface;
  if (!profile)
    return;
  std::vector<EDGE*> edges;
  std::vector<bool> reversed;
  Naming::getProfileEdgesFromProfileBody(profile, edges, reversed);
  for (size_t i = 0; i < edges.size(); ++i)
    VxApp::attachIntAttribToEntity(edges[i], Naming::getProfileEdgeIndexAttribName(), static_cast<Int64>(i));
}
