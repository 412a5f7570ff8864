// db3dProfile.h
//
// The public class for profiles from which surfaces are made. It is a value that owns its profile data (db3dProfileData.h).
// Without data it is empty.
#pragma once

#include "db3dProfileData.h"

class VxDbSubentRef;

class QUARNET_API VxDb3dProfile : public VxRxObject
{
  QUARNET_CLASS(VxDb3dProfile);

public:
  VxDb3dProfile() = default;
  explicit VxDb3dProfile(const VxDbEntity* entity);           // keeps a copy, and refers to an entity that is in a drawing
  explicit VxDb3dProfile(const VxDbFullSubentPath& subent);   // an entity of a drawing, or a part of one
  explicit VxDb3dProfile(const VxDbPathRef& path);
  explicit VxDb3dProfile(const VxDbVertexRef& vertex);
  VxDb3dProfile(const VxDb3dProfile& other);
  VxDb3dProfile& operator=(const VxDb3dProfile& other);
  ~VxDb3dProfile() override;
  Velt::ErrorStatus copyFrom(const VxRxObject* source) override;

  // If these fail, the profile does not change. The edges of a path must form a single chain. A path of whole curves can only have
  // one curve.
  Velt::ErrorStatus set(const VxDbEntity* entity);
  Velt::ErrorStatus set(const VxDbPathRef& path);
  Velt::ErrorStatus set(const VxDbVertexRef& vertex);

  VxDbEntity* entity() const;   // owned by the profile
  Velt::ErrorStatus getPathRef(VxDbPathRef& path) const;
  Velt::ErrorStatus getVertexRef(VxDbVertexRef& vertex) const;

  bool isValid() const { return entity() != nullptr; }
  bool isClosed() const;
  bool isPlanar() const;
  bool isSubent() const;
  bool isFace() const;
  bool isEdge() const;

  // Like the functions of VxDb3dProfileData. They append new profiles, which the caller owns. A merged profile must not
  // outlive those from which it was merged.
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

  std::unique_ptr<VxDb3dProfileData> newData() const;   // empty, of the same class and with the same settings
  Velt::ErrorStatus setPart(const VxDbSubentRef& part);
  void appendWrapped(const VxArray<VxDb3dProfileData*>& data, VxArray<VxDb3dProfile*>& profiles) const;
};
