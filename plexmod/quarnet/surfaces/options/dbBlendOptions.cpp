/*
 * Gives the options object its accessors, which read and write the fields of the record behind
 * m_imp. The setters go through the two set templates, which report Ok for whatever they store;
 * setDriveMode tests the range first and can therefore fail.
 */
#include "dbBlendOptions.h"

#include "dbImpBlendOptions.h"
#include "optionsClass.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_OPTIONS(VxDbBlendOptions, VxDbImpBlendOptions)

namespace {

template<class T>
ErrorStatus set(T& field, T value)
{
  field = value;
  return Velt::Ok;
}

// Stores a copy, so the caller's object need not outlive the call. Null empties the field, after
// which pointerTo returns null.
template<class T>
ErrorStatus set(std::optional<T>& field, const T* value)
{
  field = value ? std::optional<T>(*value) : std::nullopt;
  return Velt::Ok;
}

// The pointer leads into the record itself: writing through it changes the option, and it dangles
// once the field is emptied or the options are destroyed.
template<class T>
T* pointerTo(std::optional<T>& field)
{
  return field ? &*field : nullptr;
}

}   // namespace

bool VxDbBlendOptions::simplify() const
{
  return m_imp->simplify;
}
ErrorStatus VxDbBlendOptions::setSimplify(bool value)
{
  return set(m_imp->simplify, value);
}
bool VxDbBlendOptions::solid() const
{
  return m_imp->solid;
}
ErrorStatus VxDbBlendOptions::setSolid(bool value)
{
  return set(m_imp->solid, value);
}
UInt32 VxDbBlendOptions::quality() const
{
  return m_imp->quality;
}
ErrorStatus VxDbBlendOptions::setQuality(UInt32 quality)
{
  return set(m_imp->quality, quality);
}

VxGePoint3d* VxDbBlendOptions::coplanarPoint() const
{
  return pointerTo(m_imp->coplanarPoint);
}
ErrorStatus VxDbBlendOptions::setCoplanarPoint(const VxGePoint3d* point)
{
  return set(m_imp->coplanarPoint, point);
}
VxGeVector3d* VxDbBlendOptions::coplanarDirection() const
{
  return pointerTo(m_imp->coplanarDirection);
}
ErrorStatus VxDbBlendOptions::setCoplanarDirection(const VxGeVector3d* direction)
{
  return set(m_imp->coplanarDirection, direction);
}

VxDbBlendOptions::DriveModeType VxDbBlendOptions::driveMode() const
{
  return m_imp->driveMode;
}
ErrorStatus VxDbBlendOptions::setDriveMode(DriveModeType mode)
{
  const bool isKnown = mode >= kDriveMode0 && mode <= kDriveMode2;
  return isKnown ? set(m_imp->driveMode, mode) : Velt::InvalidInput;
}
