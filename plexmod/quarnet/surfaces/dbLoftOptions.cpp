#include "dbLoftOptions.h"

#include "dbImpLoftOptions.h"

VxDbLoftOptions::VxDbLoftOptions() : m_imp(new VxDbImpLoftOptions)
{}
VxDbLoftOptions::VxDbLoftOptions(const VxDbLoftOptions& other) : m_imp(new VxDbImpLoftOptions(*other.m_imp))
{}
VxDbLoftOptions::~VxDbLoftOptions() = default;

VxDbLoftOptions& VxDbLoftOptions::operator=(const VxDbLoftOptions& other)
{
  *m_imp = *other.m_imp;
  return *this;
}

double VxDbLoftOptions::draftStart() const
{
  return m_imp->draftStart;
}
void VxDbLoftOptions::setDraftStart(double angle)
{
  m_imp->draftStart = angle;
}
double VxDbLoftOptions::draftEnd() const
{
  return m_imp->draftEnd;
}
void VxDbLoftOptions::setDraftEnd(double angle)
{
  m_imp->draftEnd = angle;
}
double VxDbLoftOptions::draftStartMag() const
{
  return m_imp->draftStartMag;
}
void VxDbLoftOptions::setDraftStartMag(double magnitude)
{
  m_imp->draftStartMag = magnitude;
}
double VxDbLoftOptions::draftEndMag() const
{
  return m_imp->draftEndMag;
}
void VxDbLoftOptions::setDraftEndMag(double magnitude)
{
  m_imp->draftEndMag = magnitude;
}
bool VxDbLoftOptions::arcLengthParam() const
{
  return m_imp->arcLengthParam;
}
void VxDbLoftOptions::setArcLengthParam(bool value)
{
  m_imp->arcLengthParam = value;
}
bool VxDbLoftOptions::noTwist() const
{
  return m_imp->noTwist;
}
void VxDbLoftOptions::setNoTwist(bool value)
{
  m_imp->noTwist = value;
}
bool VxDbLoftOptions::alignDirection() const
{
  return m_imp->alignDirection;
}
void VxDbLoftOptions::setAlignDirection(bool value)
{
  m_imp->alignDirection = value;
}
bool VxDbLoftOptions::simplify() const
{
  return m_imp->simplify;
}
void VxDbLoftOptions::setSimplify(bool value)
{
  m_imp->simplify = value;
}
bool VxDbLoftOptions::virtualGuide() const
{
  return m_imp->virtualGuide;
}
void VxDbLoftOptions::setVirtualGuide(bool value)
{
  m_imp->virtualGuide = value;
}
VxDbLoftOptions::NormalOption VxDbLoftOptions::normal() const
{
  return m_imp->normal;
}
void VxDbLoftOptions::setNormal(NormalOption normal)
{
  m_imp->normal = normal;
}
bool VxDbLoftOptions::closed() const
{
  return m_imp->closed;
}
bool VxDbLoftOptions::periodic() const
{
  return m_imp->periodic;
}
bool VxDbLoftOptions::ruled() const
{
  return m_imp->ruled;
}

void VxDbLoftOptions::setClosed(bool value)
{
  m_imp->closed = value;
  if (!value)
    m_imp->periodic = false;
}

void VxDbLoftOptions::setPeriodic(bool value)
{
  m_imp->periodic = value;
  if (value)
  {
    m_imp->closed = true;
    m_imp->ruled = false;
  }
}

void VxDbLoftOptions::setRuled(bool value)
{
  m_imp->ruled = value;
  if (value)
    m_imp->periodic = false;
}

Velt::ErrorStatus VxDbLoftOptions::setOptionsFromSysvars()
{
  return Velt::InvalidInput;
}
Velt::ErrorStatus VxDbLoftOptions::setSysvarsFromOptions() const
{
  return Velt::InvalidInput;
}
Velt::ErrorStatus VxDbLoftOptions::checkOptions(bool)
{
  return Velt::InvalidInput;
}
