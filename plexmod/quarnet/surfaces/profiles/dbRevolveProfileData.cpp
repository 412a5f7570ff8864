/*
 * Copies the revolve settings along with the base profile when the source is revolve data, and
 * leaves them unchanged when it is plain profile data.
 */
#include "dbRevolveProfileData.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDbRevolveProfileData)

VxDbRevolveProfileData& VxDbRevolveProfileData::operator=(const VxDbRevolveProfileData& other)
{
  VxDb3dProfileData::operator=(other);
  m_endsOnAxis = other.m_endsOnAxis;
  // An unset choice is copied as unset, so createSolid() of the copy still follows the axis flag
  // and isClosed().
  m_createSolid = other.m_createSolid;
  return *this;
}

VxDbRevolveProfileData& VxDbRevolveProfileData::operator=(const VxDb3dProfileData& other)
{
  VxDb3dProfileData::operator=(other);
  return *this;
}

ErrorStatus VxDbRevolveProfileData::copyFrom(const VxRxObject* source)
{
  const auto* const other = vxrxCast<VxDbRevolveProfileData>(source);
  if (!other)
    return Velt::InvalidInput;
  *this = *other;
  return Velt::Ok;
}
