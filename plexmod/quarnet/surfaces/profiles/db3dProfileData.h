// db3dProfileData.h
//
// A profile from which a surface or solid is made. It is an entity (a curve, a point, a region, a surface, a flat face) or
// parts of an entity with a body (a chain of edges, a face, a vertex), which are identified by paths. A profile of parts
// also has an entity, with their shape.
//
// By default, a profile owns its entity. When it releases the entity, it closes one that is in a drawing and deletes any
// other. It owns neither the kernel entity made from it nor the profiles from which it was merged; these must outlive it.
// Properties of its shape are cached until entity or paths change. Profiles are not filed; their owners file the entity.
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
  // These own a copy of the entity. The copy constructor does not copy the permission to erase the original geometry
  // (setIsOkToDeleteSubent), the assignment does.
  VxDb3dProfileData(const VxDb3dProfileData& other);
  VxDb3dProfileData& operator=(const VxDb3dProfileData& other);
  ~VxDb3dProfileData() override;
  Velt::ErrorStatus copyFrom(const VxRxObject* source) override;

  bool operator==(const VxDb3dProfileData& other) const;   // true for the same entities or parts of a drawing
  bool operator!=(const VxDb3dProfileData& other) const { return !(*this == other); }

  // --- the entity

  VxDbEntity* entity() const { return m_entity; }
  // With `copy`, the profile owns a copy of the entity; otherwise it owns the entity itself if isOwnerOfEntity is set. Existing
  // paths stay.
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

  // Empty, or a path for each edge. A path without a subentity only says from which object the profile came.
  const VxArray<VxDbFullSubentPath>& getSubentPathArray() const { return m_paths; }
  void setSubentPathArray(const VxArray<VxDbFullSubentPath>& paths);
  // Empty, or a face for each edge: that one of the two adjacent faces whose boundary the profile follows.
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
  bool isPlanar() const;   // true for a straight profile as well
  void setIsPlanar(bool planar) { m_planar = planar ? VxDb::kPlanar : VxDb::kNonPlanar; }
  VxDb::Planarity planarity(VxGePlane& plane) const;
  bool getEndPoints(VxGePoint3d& start, VxGePoint3d& end) const;

  // --- the kernel entity (db3dProfileDataParts.cpp). Edges and coedges are those of the kernel entity or, for edges of
  // bodies, of these bodies. They come in the order of the profile.

  ENTITY* kelEntity() const { return m_kelEntity; }
  Velt::ErrorStatus setKelEntity(ENTITY* entity);
  void transformKelEntity(const VxGeMatrix3d& matrix);
  void deleteKelEntity();
  VxArray<void*> getEdgeList() const { return m_edges; }
  VxArray<void*> getCoedgeList() const { return m_coedges; }

  // --- what was made from it

  VxDbObjectId createdEntityId() const { return m_createdEntity; }
  void setCreatedEntityId(const VxDbObjectId& id);   // a merged profile passes it on to its sources
  // True if the original geometry may be erased after something was made from it.
  bool isOkToDeleteCreationGeometry() const;
  void setIsOkToDeleteSubent(bool ok) { m_mayDeleteSubent = ok; }
  void convertCVSpline();
  void highlight() const;
  void unhighlight() const;

  // --- joining and converting (db3dProfileDataMerging.cpp, db3dProfileDataConversion.cpp). The resulting profiles are new, and the
  // caller owns them.

  // Joins another profile to this one where they meet end to end. `edges` and `curves` say whether edges of bodies and
  // other curves may be joined. notAtEnd and notAtStart exclude an end of this profile. NotApplicable if the two do not
  // meet in an allowed way.
  Velt::ErrorStatus join(VxDb3dProfileData* other, bool edges, bool curves, bool notAtEnd, bool notAtStart);
  // Joins all profiles that meet end to end. If neither `edges` nor `curves` is set, every profile is only copied.
  static Velt::ErrorStatus mergeProfileData(const VxArray<VxDb3dProfileData*>& profiles, bool edges, bool curves,
                                            VxArray<VxDb3dProfileData*>& merged);
  const VxArray<VxDb3dProfileData*>& getMergedFromProfileData() const { return m_mergedFrom; }
  // Returns no profiles if this one can be used as it is.
  Velt::ErrorStatus convertProfile(bool splitFaces, bool boundaries, bool keepPlanar, bool outerLoopOnly,
                                   VxArray<VxDb3dProfileData*>& profiles) const;

  // --- conversion to and from references to geometry (db3dProfileDataReferences.cpp)

  Velt::ErrorStatus getPathRef(VxDbPathRef& path) const;
  Velt::ErrorStatus getVertexRef(VxDbVertexRef& vertex) const;
  VxDbGeomRef* geomRef() const;                                                  // new, or null
  static VxDb3dProfileData* getProfileData(const VxArray<VxDbPathRef>& paths);   // new; null unless they are one chain

  // --- conversion from and to the public class (db3dProfile.h)

  static VxDb3dProfileData* profileData(const VxDb3dProfile* profile);
  void assignTo(VxDb3dProfile* profile);   // `profile` owns this object from now on

  static Velt::ErrorStatus getEdgeFromSubent(const VxDbEntity* entity, const VxDbFullSubentPath& path, EDGE*& edge);
  // Returns paths to all edges of a body, face by face, or a path to the curve itself.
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
  // Returns a copy with another entity. Each call also copies the present entity first. So if many copies are needed, make them
  // from a copy without an entity.
  Owner cloneWith(std::unique_ptr<VxDbEntity> entity) const;

  Velt::ErrorStatus convertBody(bool splitFaces, bool boundaries, bool keepPlanar, bool outerLoopOnly,
                                Owners& made) const;
  Velt::ErrorStatus convertFlatFace(const FlatOutline& outline, bool boundaries, bool outerLoopOnly,
                                    Owners& made) const;
  void convertPolyline(Owners& made) const;
  // Appends a profile for each loop of a face. The paths to its edges begin with `ids`; if `ids` is empty, the profile gets no
  // paths.
  Velt::ErrorStatus appendBorders(VxDbImpModelerGeometry& owner, const FACE* face, const VxArray<VxDbObjectId>& ids,
                                  bool outerLoopOnly, bool mayDelete, Owners& made) const;
  // Fails unless the profiles are one chain of edges, or one profile.
  static Velt::ErrorStatus mergeIntoOne(Owners profiles, Owner& merged);

  VxDbEntity* m_entity = nullptr;
  bool m_ownsEntity = true;
  VxArray<VxDbFullSubentPath> m_paths;
  VxArray<VxDbFullSubentPath> m_facePaths;
  mutable std::optional<bool> m_closed;   // these three are determined when first needed
  mutable std::optional<VxDb::Planarity> m_planar;
  mutable Profile3dType m_type = kNotComputed;
  VxDbObjectId m_createdEntity;
  bool m_mayDeleteSubent = false;
  VxArray<VxDb3dProfileData*> m_mergedFrom;
  ENTITY* m_kelEntity = nullptr;
  VxArray<void*> m_coedges;
  VxArray<void*> m_edges;
  std::vector<std::shared_ptr<ENTITY>> m_bodiesInPlace;   // copies that own the edges within blocks
};

// Returns a copy of an entity as operations store it: without thickness, and converted to a form that can be swept. Null if
// the entity is not open.
VxDbEntity* makeProfileEntityCopy(const VxDbEntity* entity);
