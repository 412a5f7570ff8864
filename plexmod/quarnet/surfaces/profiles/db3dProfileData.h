// db3dProfileData.h
//
// What a surface or solid is made from: one profile. It is an entity (a curve, a point, a region, a surface, a flat face)
// or parts of one that holds a body (a chain of edges, a face, a vertex), with the paths that name those parts. A profile of
// parts has an entity too, which shows their shape.
//
// A profile owns its entity unless it was told otherwise: to let go of it means to close one that stands in a drawing and
// to delete any other. It never owns the kernel entity made from it, nor the profiles that it was merged from, which must
// outlive it. Answers about its shape are kept until entity or paths change. It is not filed: who keeps a profile in a
// drawing files its entity.
#pragma once

#include "dbEntity.h"
#include "moduleClass.h"

#include <memory>
#include <optional>
#include <vector>

class EDGE;
class ENTITY;
class FACE;
class VxDb3dProfile;
class VxDbGeomRef;
class VxDbImpModelerGeometry;
class VxDbPathRef;
class VxDbVertexRef;
struct FlatOutline;

class QUARNET_API VxDb3dProfileData : public VxRxObject
{
  QUARNET_CLASS(VxDb3dProfileData);

public:
  enum Profile3dType : Int32 {
    kNotComputed = 0,
    kEntity = 1,
    kEdge = 2,   // of a body
    kPolylineEdge = 3,
    kVertex = 4,
    kFace = 5
  };

  VxDb3dProfileData() = default;
  VxDb3dProfileData(VxDbEntity* entity, bool copy);
  VxDb3dProfileData(VxDbEntity* entity, const VxDbFullSubentPath& path, bool copy);
  // Owns a copy of the entity. A constructed copy has no permission to delete what it came from, an assigned one takes
  // over whether there is one.
  VxDb3dProfileData(const VxDb3dProfileData& other);
  VxDb3dProfileData& operator=(const VxDb3dProfileData& other);
  ~VxDb3dProfileData() override;
  Velt::ErrorStatus copyFrom(const VxRxObject* source) override;

  bool operator==(const VxDb3dProfileData& other) const;   // of the same parts; whole entities are never equal
  bool operator!=(const VxDb3dProfileData& other) const { return !(*this == other); }

  // --- the entity

  VxDbEntity* entity() const { return m_entity; }
  // With copy set, the profile owns a copy; otherwise the entity itself, if it is an owner. Paths stay.
  virtual void setEntity(VxDbEntity* entity, bool copy);
  virtual VxDb::Planarity planarity() const;
  bool isOwnerOfEntity() const { return m_ownsEntity; }
  void setIsOwnerOfEntity(bool owns) { m_ownsEntity = owns; }
  void nullify();

  // --- the parts

  void set(VxDbEntity* entity, const VxDbFullSubentPath& path, bool copy);
  void set(VxDbEntity* entity, const VxDbFullSubentPath& edge, const VxDbFullSubentPath& face, bool copy);
  void set(VxDbEntity* entity, const VxArray<VxDbFullSubentPath>& paths, bool copy);
  void set(VxDbEntity* entity, const VxArray<VxDbFullSubentPath>& paths, const VxArray<VxDbFullSubentPath>& faces,
           bool copy);
  bool set(const VxDbFullSubentPath& path);   // an entity of a drawing, or an edge of one

  // None, or one for each edge; a null part only says which object the profile came from.
  const VxArray<VxDbFullSubentPath>& getSubentPathArray() const { return m_paths; }
  void setSubentPathArray(const VxArray<VxDbFullSubentPath>& paths);
  // None, or for each edge the face as whose border it is taken.
  const VxArray<VxDbFullSubentPath>& getFaceSubentPathArray() const { return m_facePaths; }
  void setFaceSubentPathArray(const VxArray<VxDbFullSubentPath>& faces) { m_facePaths = faces; }
  VxDbObjectId originalEntityId() const;

  bool isSubent() const { return isEdge() || isFace() || isPolylineEdge(); }
  bool isFace() const { return profileType() == kFace; }
  bool isEdge() const { return profileType() == kEdge; }
  bool isPolylineEdge() const { return profileType() == kPolylineEdge; }
  bool isVertex() const { return profileType() == kVertex; }

  // --- its shape

  bool isClosed() const;
  bool isClosed(const VxGeTol& tol) const;
  void setIsClosed(bool closed) { m_closed = closed; }
  bool isPlanar() const;   // also a straight one
  void setIsPlanar(bool planar) { m_planar = planar ? VxDb::kPlanar : VxDb::kNonPlanar; }
  VxDb::Planarity planarity(VxGePlane& plane) const;
  bool getEndPoints(VxGePoint3d& start, VxGePoint3d& end) const;

  // --- what the kernel makes of it (db3dProfileDataParts.cpp). The edges are those of the kernel entity, in
  // the order of the profile.

  ENTITY* kelEntity() const { return m_kelEntity; }
  Velt::ErrorStatus setKelEntity(ENTITY* entity);
  void transformKelEntity(const VxGeMatrix3d& matrix);
  void deleteKelEntity();
  VxArray<void*> getEdgeList() const { return m_edges; }
  VxArray<void*> getCoedgeList() const { return m_coedges; }

  // --- what became of it

  VxDbObjectId createdEntityId() const { return m_createdEntity; }
  void setCreatedEntityId(const VxDbObjectId& id);   // of a merged profile: handed on to what it was merged from
  // Whether the geometry behind it may be erased now that something was made from it.
  bool isOkToDeleteCreationGeometry() const;
  void setIsOkToDeleteSubent(bool ok) { m_mayDeleteSubent = ok; }
  void convertCVSpline();
  void highlight() const;
  void unhighlight() const;

  // --- joined and converted (db3dProfileDataMerging.cpp, db3dProfileDataConversion.cpp). Profiles that come out are new
  // and the caller's.

  // NotApplicable when the two do not meet in the way that is allowed.
  Velt::ErrorStatus join(VxDb3dProfileData* other, bool edges, bool curves, bool notAtEnd, bool notAtStart);
  // Profiles that meet end to end become one each. With neither flag set every profile stays one of its own.
  static Velt::ErrorStatus mergeProfileData(const VxArray<VxDb3dProfileData*>& profiles, bool edges, bool curves,
                                            VxArray<VxDb3dProfileData*>& merged);
  const VxArray<VxDb3dProfileData*>& getMergedFromProfileData() const { return m_mergedFrom; }
  // Nothing comes out when the profile can be used as it is.
  Velt::ErrorStatus convertProfile(bool splitFaces, bool boundaries, bool keepPlanar, bool outerLoopOnly,
                                   VxArray<VxDb3dProfileData*>& profiles) const;

  // --- as references to geometry (db3dProfileDataReferences.cpp)

  Velt::ErrorStatus getPathRef(VxDbPathRef& path) const;
  Velt::ErrorStatus getVertexRef(VxDbVertexRef& vertex) const;
  VxDbGeomRef* geomRef() const;                                                  // new, or null
  static VxDb3dProfileData* getProfileData(const VxArray<VxDbPathRef>& paths);   // new; null unless they are one chain

  // --- with its public form (db3dProfile.h)

  static VxDb3dProfileData* profileData(const VxDb3dProfile* profile);
  void assignTo(VxDb3dProfile* profile);   // which owns this from now on

  static Velt::ErrorStatus getEdgeFromSubent(const VxDbEntity* entity, const VxDbFullSubentPath& path, EDGE*& edge);
  // All edges of a body, face by face; of a curve itself.
  static void getAllSubentPaths(const VxDbObjectId& id, VxArray<VxDbFullSubentPath>& paths);

protected:
  Profile3dType profileType() const;
  void resetProfileType() { m_type = kNotComputed; }
  void resetEntity();
  void setOriginalEntityId(const VxDbObjectId& id);   // for a profile without paths

private:
  friend class VxDb3dProfile;
  using Owner = std::unique_ptr<VxDb3dProfileData>;
  using Owners = std::vector<Owner>;

  void forgetShape();
  void forgetEdges();
  void showHighlighted(bool on) const;
  // A copy around another entity. Who makes many starts from one without entity.
  Owner cloneWith(std::unique_ptr<VxDbEntity> entity) const;

  Velt::ErrorStatus convertBody(bool splitFaces, bool boundaries, bool keepPlanar, bool outerLoopOnly,
                                Owners& made) const;
  Velt::ErrorStatus convertFlatFace(const FlatOutline& outline, bool boundaries, bool outerLoopOnly,
                                    Owners& made) const;
  void convertPolyline(Owners& made) const;
  // The borders of a face, one profile for each loop. Their paths begin with the ids; without ids they have none.
  Velt::ErrorStatus appendBorders(VxDbImpModelerGeometry& owner, const FACE* face, const VxArray<VxDbObjectId>& ids,
                                  bool outerLoopOnly, bool mayDelete, Owners& made) const;
  // Fails unless the profiles are one chain of edges, or one profile.
  static Velt::ErrorStatus mergeIntoOne(Owners profiles, Owner& merged);

  VxDbEntity* m_entity = nullptr;
  bool m_ownsEntity = true;
  VxArray<VxDbFullSubentPath> m_paths;
  VxArray<VxDbFullSubentPath> m_facePaths;
  mutable std::optional<bool> m_closed;   // these three once they were asked for
  mutable std::optional<VxDb::Planarity> m_planar;
  mutable Profile3dType m_type = kNotComputed;
  VxDbObjectId m_createdEntity;
  bool m_mayDeleteSubent = false;
  VxArray<VxDb3dProfileData*> m_mergedFrom;
  ENTITY* m_kelEntity = nullptr;
  VxArray<void*> m_coedges;
  VxArray<void*> m_edges;
  std::vector<std::shared_ptr<ENTITY>> m_bodiesInPlace;   // of edges inside blocks
};

// What an operation keeps of the entity that it was given: a new one without thickness, in the form in which it can be
// swept. Null when the entity is not open.
VxDbEntity* makeProfileEntityCopy(const VxDbEntity* entity);
