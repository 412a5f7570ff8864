// borrowedProfiles.h
//
// Makes loft profiles of entities that it does not own. The entities must exist as long as this object.
#pragma once

#include "dbLoftProfileData.h"

#include <deque>

// Wraps each entity in profile data that neither copies nor deletes it, and offers the results as
// an array of pointers and as a range of objects. The objects are in a deque because appending to
// it does not move the existing ones, which keeps the pointers valid. Copying is disabled, since
// copied pointers would still lead to the source's objects.
class BorrowedProfiles
{
public:
  BorrowedProfiles() = default;
  explicit BorrowedProfiles(const VxArray<VxDbEntity*>& entities)
  {
    for (VxDbEntity* entity : entities)
      add(entity);
  }
  BorrowedProfiles(const BorrowedProfiles&) = delete;
  BorrowedProfiles& operator=(const BorrowedProfiles&) = delete;

  VxDbLoftProfileData& add(VxDbEntity* entity)
  {
    VxDbLoftProfileData& profile = m_profiles.emplace_back(entity, false);
    profile.setIsOwnerOfEntity(false);
    m_pointers.append(&profile);
    return profile;
  }
  operator const VxArray<VxDbLoftProfileData*>&() const { return m_pointers; }
  VxDbLoftProfileData* first() const { return m_pointers.isEmpty() ? nullptr : m_pointers[0]; }
  std::deque<VxDbLoftProfileData>::const_iterator begin() const { return m_profiles.begin(); }
  std::deque<VxDbLoftProfileData>::const_iterator end() const { return m_profiles.end(); }

private:
  std::deque<VxDbLoftProfileData> m_profiles;
  VxArray<VxDbLoftProfileData*> m_pointers;
};
