/*
 * Copies options, loft profiles and trims into the plain records that the kernel reads. Converting
 * options cannot fail, while profiles and trims must have kernel geometry to refer to, or the
 * result is InvalidInput. The records hold pointers to this geometry without owning it. For lists
 * of profiles, KernelSections stores the records and offers pointers to them in the same order.
 */
#include "kernelRecords.h"

#include "fromSurfaces/dbSurfaceTrimInfo.h"
#include "options/dbBlendOptions.h"
#include "options/dbImpLoftOptions.h"
#include "options/dbImpSweepOptions.h"
#include "profiles/dbLoftProfileData.h"

using Velt::ErrorStatus;

void toKernel(const VxDbImpSweepOptions& record, VxModeler::SweepParams& params)
{
  params.draftAngle = record.draftAngle;
  params.startDraftDist = record.startDraftDist;
  params.endDraftDist = record.endDraftDist;
  params.twistAngle = record.twistAngle;
  params.scaleFactor = record.scaleFactor;
  params.alignAngle = record.alignAngle;
  params.align = record.align;
  params.miter = record.miterOption;
  params.bank = record.bank;
  params.checkIntersections = record.checkIntersections;
  params.twistRefVec = record.twistRefVec;
  // The flag tells whether a frame was set. The frame itself is copied in either case.
  params.hasProfileFrame = record.sweepEntityTransformSet;
  params.profileFrame = record.sweepEntityTransform;
  params.hasPathFrame = record.pathEntityTransformSet;
  params.pathFrame = record.pathEntityTransform;
}

void toKernel(const VxDbImpLoftOptions& record, VxModeler::LoftParams& params)
{
  params.draftStart = record.draftStart;
  params.draftEnd = record.draftEnd;
  params.draftStartMag = record.draftStartMag;
  params.draftEndMag = record.draftEndMag;
  params.normal = record.normal;
  params.arcLengthParam = record.arcLengthParam;
  params.noTwist = record.noTwist;
  params.alignDirection = record.alignDirection;
  params.simplify = record.simplify;
  params.closed = record.closed;
  params.periodic = record.periodic;
  params.ruled = record.ruled;
  params.virtualGuide = record.virtualGuide;
}

// The record refers to the point and the direction in the options, so these must exist as long as it is used.
void toKernel(const VxDbBlendOptions& options, VxModeler::BlendParams& params)
{
  params.simplify = options.simplify();
  params.solid = options.solid();
  params.quality = options.quality();
  params.driveMode = options.driveMode();
  params.coplanarPoint = options.coplanarPoint();
  params.coplanarDirection = options.coplanarDirection();
}

ErrorStatus toKernel(const VxDbLoftProfileData& profile, VxModeler::LoftSection& section)
{
  section.entity = profile.kelEntity();
  section.continuity = profile.continuity();
  section.bulge = profile.bulge();
  if (profile.isEdge())   // otherwise the entity is sufficient
  {
    // The edges and coedges are added to what the section has, so it should be a new one.
    for (void* edge : profile.getEdgeList())
      section.edges.push_back(static_cast<EDGE*>(edge));
    for (void* coedge : profile.getCoedgeList())
      section.coedges.push_back(static_cast<COEDGE*>(coedge));
  }
  // Two edges without an entity are sufficient, and so is an entity without edges. Coedges alone
  // are not.
  return section.entity || !section.edges.empty() ? Velt::Ok : Velt::InvalidInput;
}

ErrorStatus toKernel(const VxArray<VxDbSurfaceTrimInfo>& trims, VxArray<VxModeler::TrimRecord>& records)
{
  // Records of an earlier use are dropped. After a failure the array has only the trims before the
  // failing one, so it is complete only with Ok.
  records.removeAll();
  for (const VxDbSurfaceTrimInfo& trim : trims)
  {
    VxModeler::TrimRecord record;
    record.isCurve = trim.isCurve();
    record.projection = trim.projVector();
    record.tool = trim.toolBody();
    record.toolFace = static_cast<uint32_t>(trim.faceSubentId().index());
    record.relation = trim.relation();
    // This applies to curves as well, since their wire is also passed as the tool.
    if (!record.tool)
      return Velt::InvalidInput;
    records.append(record);
  }
  return Velt::Ok;
}

// Adds to what is already there, so a second call extends the list. After a failure the last
// pointer can refer to an incomplete record, and the callers then give up without using the list.
ErrorStatus KernelSections::take(const VxArray<VxDbLoftProfileData*>& profiles)
{
  for (const VxDbLoftProfileData* profile : profiles)
  {
    if (!profile)
      return Velt::InvalidInput;
    // The deque leaves earlier records in place when it grows, so the pointers collected so far
    // remain valid. A vector could move them.
    m_pointers.append(&m_sections.emplace_back());
    if (const ErrorStatus status = toKernel(*profile, m_sections.back()))
      return status;
  }
  return Velt::Ok;
}
