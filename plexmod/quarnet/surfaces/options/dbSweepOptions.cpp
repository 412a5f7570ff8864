/*
 * Puts the public sweep options on top of a VxDbImpSweepOptions record, to which the checks and
 * the calculation of frames are passed on. The record keeps one frame for the profile and one for
 * the path, each as a matrix with a flag that tells whether it counts. A frame can be given
 * directly as a matrix or derived from entities.
 */
#include "dbSweepOptions.h"

#include "dbImpSweepOptions.h"
#include "optionsClass.h"

QUARNET_DEFINE_OPTIONS(VxDbSweepOptions, VxDbImpSweepOptions)

QUARNET_OPTION(double, VxDbSweepOptions, draftAngle, setDraftAngle)
QUARNET_OPTION(double, VxDbSweepOptions, startDraftDist, setStartDraftDist)
QUARNET_OPTION(double, VxDbSweepOptions, endDraftDist, setEndDraftDist)
QUARNET_OPTION(double, VxDbSweepOptions, twistAngle, setTwistAngle)
QUARNET_OPTION(double, VxDbSweepOptions, scaleFactor, setScaleFactor)
QUARNET_OPTION(double, VxDbSweepOptions, alignAngle, setAlignAngle)
QUARNET_OPTION(VxDbSweepOptions::AlignOption, VxDbSweepOptions, align, setAlign)
QUARNET_OPTION(VxDbSweepOptions::MiterOption, VxDbSweepOptions, miterOption, setMiterOption)
QUARNET_OPTION(bool, VxDbSweepOptions, alignStart, setAlignStart)
QUARNET_OPTION(bool, VxDbSweepOptions, bank, setBank)
QUARNET_OPTION(bool, VxDbSweepOptions, checkIntersections, setCheckIntersections)

VxGeVector3d VxDbSweepOptions::twistRefVec() const
{
  return m_imp->twistRefVec;
}
void VxDbSweepOptions::setTwistRefVec(const VxGeVector3d& vector)
{
  // The vector is stored as given, without being normalized.
  m_imp->twistRefVec = vector;
}

Velt::ErrorStatus VxDbSweepOptions::checkSweepCurve(VxDbEntity* profile, VxDb::Planarity& planarity, VxGePoint3d& point,
                                                    VxGeVector3d& normal, bool& closed, double& approxArcLen,
                                                    bool displayErrorMessages)
{
  return m_imp->checkSweepCurve(profile, planarity, point, normal, closed, approxArcLen, displayErrorMessages);
}
Velt::ErrorStatus VxDbSweepOptions::checkPathCurve(VxDbEntity* path, bool displayErrorMessages)
{
  return m_imp->checkPathCurve(path, displayErrorMessages);
}

// --- frames

VxGePoint3d VxDbSweepOptions::basePoint() const
{
  return m_imp->basePoint();
}
void VxDbSweepOptions::setBasePoint(const VxGePoint3d& point)
{
  m_imp->setBasePoint(point);
}

bool VxDbSweepOptions::getSweepEntityTransform(VxGeMatrix3d& frame) const
{
  // Without a frame the caller's matrix stays untouched, so the returned flag must be tested
  // first. The flag can also go back to false: transferSweepEntityTransform may clear it for a new
  // profile on a closed flat path, and the old matrix is then no longer handed out.
  if (m_imp->sweepEntityTransformSet)
    frame = m_imp->sweepEntityTransform;
  return m_imp->sweepEntityTransformSet;
}
void VxDbSweepOptions::setSweepEntityTransform(const VxGeMatrix3d& frame)
{
  m_imp->setSweepEntityTransform(frame);
}
Velt::ErrorStatus VxDbSweepOptions::setSweepEntityTransform(const VxArray<VxDbEntity*>& profiles,
                                                            bool displayErrorMessages)
{
  return m_imp->setSweepEntityTransform(profiles, displayErrorMessages);
}

bool VxDbSweepOptions::getPathEntityTransform(VxGeMatrix3d& frame) const
{
  if (m_imp->pathEntityTransformSet)
    frame = m_imp->pathEntityTransform;
  return m_imp->pathEntityTransformSet;
}
void VxDbSweepOptions::setPathEntityTransform(const VxGeMatrix3d& frame)
{
  m_imp->pathEntityTransform = frame;
  // Matrix and flag belong together. While the flag is false, getPathEntityTransform yields
  // nothing, and transferPathEntityTransform, unless there is no alignment, derives a frame from
  // the new path instead of moving this one.
  m_imp->pathEntityTransformSet = true;
}
Velt::ErrorStatus VxDbSweepOptions::setPathEntityTransform(VxDbEntity* path, bool displayErrorMessages)
{
  return m_imp->setPathEntityTransform(path, displayErrorMessages);
}
