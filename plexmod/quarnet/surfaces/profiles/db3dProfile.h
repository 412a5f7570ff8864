// db3dProfile.h
//
// A profile as callers of the surface makers hold it: a value around profile data, which it owns. Without data it is
// empty.
#pragma once

#include "db3dProfileData.h"

class VxDbSubentRef;

class QUARNET_API VxDb3dProfile : public VxRxObject
{
  QUARNET_CLASS(VxDb3dProfile);

public:
  VxDb3dProfile() = default;
  explicit VxDb3dProfile(const VxDbEntity* entity);           // keeps a copy
  explicit VxDb3dProfile(const VxDbFullSubentPath& subent);   // an entity of a drawing, or a part of one
  explicit VxDb3dProfile(const VxDbPathRef& path);
  explicit VxDb3dProfile(const VxDbVertexRef& vertex);
  VxDb3dProfile(const VxDb3dProfile& other);
  VxDb3dProfile& operator=(const VxDb3dProfile& other);
  ~VxDb3dProfile() override;
  Velt::ErrorStatus copyFrom(const VxRxObject* source) override;

  // A failure leaves the profile as it was. The edges of a path must hang together; of separate curves only one is taken.
  Velt::ErrorStatus set(const VxDbEntity* entity);
  Velt::ErrorStatus set(const VxDbPathRef& path);
  Velt::ErrorStatus set(const VxDbVertexRef& vertex);

  VxDbEntity* entity() const;   // still the profile's
  Velt::ErrorStatus getPathRef(VxDbPathRef& path) const;
  Velt::ErrorStatus getVertexRef(VxDbVertexRef& vertex) const;

  bool isValid() const { return entity() != nullptr; }
  bool isClosed() const;
  bool isPlanar() const;
  bool isSubent() const;
  bool isFace() const;
  bool isEdge() const;

  // As those of the data. What comes out is new, the caller's, and appended. Merged profiles must not outlive the ones
  // that they were merged from.
  Velt::ErrorStatus convertProfile(bool splitFaces, bool boundaries, bool keepPlanar, bool outerLoopOnly,
                                   VxArray<VxDb3dProfile*>& profiles) const;
  static Velt::ErrorStatus mergeProfiles(const VxArray<VxDb3dProfile*>& profiles, bool edges, bool curves,
                                         VxArray<VxDb3dProfile*>& merged);
  static VxDb3dProfile* convertProfile(const VxArray<VxDbPathRef>& paths);   // null unless they are one chain

protected:
  explicit VxDb3dProfile(std::unique_ptr<VxDb3dProfileData> data);

  std::unique_ptr<VxDb3dProfileData> m_data;

private:
  friend class VxDb3dProfileData;

  std::unique_ptr<VxDb3dProfileData> newData() const;   // of the same class and with the same settings
  Velt::ErrorStatus setPart(const VxDbSubentRef& part);
  void appendWrapped(const VxArray<VxDb3dProfileData*>& data, VxArray<VxDb3dProfile*>& profiles) const;
};
