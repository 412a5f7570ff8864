/*
 * Keeps the settings of a sweep in a separate implementation object, one for each public object,
 * so that copying duplicates the values. Setters store what they get without checking it, and
 * getters return it unchanged. The limit on the draft angle is applied only when createSweptBody
 * builds a body.
 */
#include "dbSweepOptions.h"

#include "dbImpSweepOptions.h"

VxDbSweepOptions::VxDbSweepOptions() : m_imp(new VxDbImpSweepOptions)
{}
VxDbSweepOptions::VxDbSweepOptions(const VxDbSweepOptions& other) : m_imp(new VxDbImpSweepOptions(*other.m_imp))
{}
VxDbSweepOptions::~VxDbSweepOptions() = default;

// Copies the values into the existing implementation object, so m_imp is not replaced and
// self-assignment changes nothing.
VxDbSweepOptions& VxDbSweepOptions::operator=(const VxDbSweepOptions& other)
{
  *m_imp = *other.m_imp;
  return *this;
}

double VxDbSweepOptions::draftAngle() const
{
  return m_imp->draftAngle;
}
// Takes an angle in radians. createSweptBody accepts 1.5 or -1.5, but answers 1.56 with
// InvalidInput.
void VxDbSweepOptions::setDraftAngle(double angle)
{
  m_imp->draftAngle = angle;
}
double VxDbSweepOptions::startDraftDist() const
{
  return m_imp->startDraftDist;
}
void VxDbSweepOptions::setStartDraftDist(double distance)
{
  m_imp->startDraftDist = distance;
}
double VxDbSweepOptions::endDraftDist() const
{
  return m_imp->endDraftDist;
}
void VxDbSweepOptions::setEndDraftDist(double distance)
{
  m_imp->endDraftDist = distance;
}
double VxDbSweepOptions::twistAngle() const
{
  return m_imp->twistAngle;
}
void VxDbSweepOptions::setTwistAngle(double angle)
{
  m_imp->twistAngle = angle;
}
double VxDbSweepOptions::scaleFactor() const
{
  return m_imp->scaleFactor;
}
void VxDbSweepOptions::setScaleFactor(double factor)
{
  m_imp->scaleFactor = factor;
}
double VxDbSweepOptions::alignAngle() const
{
  return m_imp->alignAngle;
}
void VxDbSweepOptions::setAlignAngle(double angle)
{
  m_imp->alignAngle = angle;
}
VxDbSweepOptions::AlignOption VxDbSweepOptions::align() const
{
  return m_imp->align;
}
void VxDbSweepOptions::setAlign(AlignOption align)
{
  m_imp->align = align;
}
VxDbSweepOptions::MiterOption VxDbSweepOptions::miterOption() const
{
  return m_imp->miterOption;
}
void VxDbSweepOptions::setMiterOption(MiterOption miter)
{
  m_imp->miterOption = miter;
}
bool VxDbSweepOptions::alignStart() const
{
  return m_imp->alignStart;
}
// False makes createSweptBody run the path backwards; without a path it has no such effect.
void VxDbSweepOptions::setAlignStart(bool atStart)
{
  m_imp->alignStart = atStart;
}
bool VxDbSweepOptions::bank() const
{
  return m_imp->bank;
}
// Matters to railDirection only if the path has no plane: a helix then gives its axis if this is
// false.
void VxDbSweepOptions::setBank(bool bank)
{
  m_imp->bank = bank;
}
bool VxDbSweepOptions::checkIntersections() const
{
  return m_imp->checkIntersections;
}
void VxDbSweepOptions::setCheckIntersections(bool check)
{
  m_imp->checkIntersections = check;
}
VxGeVector3d VxDbSweepOptions::twistRefVec() const
{
  return m_imp->twistRefVec;
}
void VxDbSweepOptions::setTwistRefVec(const VxGeVector3d& vector)
{
  m_imp->twistRefVec = vector;
}
