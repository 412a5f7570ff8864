// dbSurface.h
//
// The public class of surfaces, and the base class of all surface kinds. A surface holds one kernel body, an open or closed
// sheet, or none yet.
//
// Booleans and splits change a surface in place only if nothing but the sheet would be lost. A surface that stores how it
// was made keeps its shape; the result is then a new plain surface. Returned entities are new and belong to the caller.
// Bodies are copied, handed over and locked as those of solids (solid/db3dSolid.h).
#pragma once

#include "dbEntity.h"
#include "moduleClass.h"

class BODY;
class ENTITY;
class VxDb3dProfile;
class VxDb3dSolid;
class VxDbBlendOptions;
class VxDbExtrudedSurface;
class VxDbImpSurface;
class VxDbLoftOptions;
class VxDbLoftProfile;
class VxDbNurbSurface;
class VxDbPathRef;   // assocGeomRef.h
class VxDbRevolveOptions;
class VxDbRevolvedSurface;
class VxDbSweepOptions;
class VxDbSweptSurface;

class QUARNET_API VxDbSurface : public VxDbEntity
{
  QUARNET_CLASS_WITH_IMP(VxDbSurface, VxDbEntity, VxDbImpSurface)
  QUARNET_CLASS_ID(0x53326B74, 0xD48C, 0x47F5, {0xB3, 0x43, 0x42, 0x3A, 0x58, 0x98, 0x11, 0xE7})
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  enum WireframeType : Int32 { kIsolines = 0, kIsoparms = 1 };
  enum EdgeExtensionType : Int32 {
    kExtendEdge = 0,
    kStretchEdge = 1,
    kNewSurface = 2   // combined with either of the others: a new surface of the extension alone
  };

  // --- conversions, booleans and imprints

  virtual Velt::ErrorStatus convertToRegion(VxArray<VxDbEntity*>& regions);
  // A positive thickness is on the side of the normal.
  virtual Velt::ErrorStatus thicken(double thickness, bool, VxDb3dSolid*& solid) const;
  virtual Velt::ErrorStatus collectInterference(VxArray<VxDbEntity*>& results, VxDbEntity* other, unsigned int flags);
  // result: null when the surface was changed in place. Either way, the surface no longer follows its curves.
  virtual Velt::ErrorStatus unionWith(const VxDbSurface* other, VxDbSurface*& result);
  virtual Velt::ErrorStatus subtractSolid(const VxDb3dSolid* solid, VxDbSurface*& result);
  virtual Velt::ErrorStatus subtractSurface(const VxDbSurface* other, VxDbSurface*& result);
  // Return the area that both have in common or, if there is none, the curves in which they intersect.
  virtual Velt::ErrorStatus intersectWithSolid(const VxDb3dSolid* solid, VxArray<VxDbEntity*>& results);
  virtual Velt::ErrorStatus intersectWithSurface(const VxDbSurface* other, VxArray<VxDbEntity*>& results);
  virtual Velt::ErrorStatus imprintEntity(const VxDbEntity* entity);

  // --- cuts. NoInterference for a cutter that misses the surface.

  virtual Velt::ErrorStatus sectionWithPlane(const VxGePlane& plane, VxArray<VxDbEntity*>& results);
  // The part on the side of the plane's normal remains as this surface. If that cannot change in place, the part is
  // returned as newSurface.
  virtual Velt::ErrorStatus splitByPlane(const VxGePlane& plane, VxDbSurface*& otherHalf, VxDbSurface*& newSurface);
  virtual Velt::ErrorStatus splitBySurface(const VxDbSurface* cutter, VxDbSurface*& otherHalf,
                                           VxDbSurface*& newSurface);

  // --- edges

  virtual Velt::ErrorStatus chamferEdges(const VxArray<VxDbSubentId*>& edges, const VxDbSubentId& baseFace,
                                         double baseDistance, double otherDistance);
  virtual Velt::ErrorStatus filletEdges(const VxArray<VxDbSubentId*>& edges, const VxArray<double>& radii,
                                        const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks);

  // --- colours and materials of faces and edges

  virtual Velt::ErrorStatus setSubentColor(const VxDbSubentId& id, const VxCmColor& color);
  virtual Velt::ErrorStatus getSubentColor(const VxDbSubentId& id, VxCmColor& color) const;
  virtual Velt::ErrorStatus setSubentMaterial(const VxDbSubentId& id, VxDbObjectId material);
  virtual Velt::ErrorStatus getSubentMaterial(const VxDbSubentId& id, VxDbObjectId& material) const;
  virtual Velt::ErrorStatus setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper);
  virtual Velt::ErrorStatus getSubentMaterialMapper(const VxDbSubentId& id, VxGiMapper& mapper) const;

  // --- the body

  virtual Velt::ErrorStatus getArea(double& area) const;
  virtual BODY* KELBodyCopy(bool = false) const;
  virtual const BODY* getLockedKELBody();
  virtual void unlockKELBody();
  virtual BODY* getLockedWritableKELBody();
  virtual void commitWritableKELBody();
  // Does not delete the former body: the caller owns it, or an operation has consumed it.
  virtual Velt::ErrorStatus setKELBody(const void* body);
  virtual VxDbSubentId internalSubentId(void* kelEntity);
  virtual ENTITY* internalSubentPtr(const VxDbSubentId& id) const;

  // --- how it is drawn: numbers of isolines

  virtual UInt16 uIsolineDensity() const;
  virtual Velt::ErrorStatus setUIsolineDensity(UInt16 density);
  virtual UInt16 vIsolineDensity() const;
  virtual Velt::ErrorStatus setVIsolineDensity(UInt16 density);
  bool usesGraphicsCache() const override { return true; }

  bool isPlanar() const override { return false; }   // even if the shape is planar: only getPlane examines it
  Velt::ErrorStatus getPlane(VxGePlane& plane, VxDb::Planarity& planarity) const override;

  WireframeType getWireframeType() const;
  Velt::ErrorStatus setWireframeType(WireframeType type);
  Velt::ErrorStatus getPerimeter(double& perimeter) const;   // total length of all free edges

  // With `associative` an action keeps the result up to date when the surface or a size changes.
  Velt::ErrorStatus chamferEdges(const VxArray<VxDbSubentId*>& edges, const VxDbSubentId& baseFace, double baseDistance,
                                 double otherDistance, bool associative);
  Velt::ErrorStatus filletEdges(const VxArray<VxDbSubentId*>& edges, double radius, bool associative);
  Velt::ErrorStatus extendEdges(VxArray<VxDbFullSubentPath>& edges, double distance, EdgeExtensionType option,
                                bool associative);
  Velt::ErrorStatus convertToNurbSurface(VxArray<VxDbNurbSurface*>& surfaces);

  // Returns the faces that the ray hits, and edges and vertices within the radius. Parameters are distances from `base` in
  // multiples of the direction's length.
  Velt::ErrorStatus rayTest(const VxGePoint3d& base, const VxGeVector3d& direction, double radius,
                            VxArray<VxDbSubentId>& hits, VxArray<double>& params) const;
  Velt::ErrorStatus projectOnToSurface(const VxDbEntity* entity, const VxGeVector3d& direction,
                                       VxArray<VxDbEntity*>& results) const;

  // The actions that made and changed it.
  VxDbObjectId creationActionBodyId() const;
  Velt::ErrorStatus modificationActionBodyIds(VxArray<VxDbObjectId>& ids) const;

  // Creates a surface from a closed planar curve, a 3D face, a 2D solid, a trace, a region, a solid, a body, or an entity with a
  // thickness. InvalidInput for other curves. Ok, and a null surface, for all other entities.
  static Velt::ErrorStatus createFrom(const VxDbEntity* entity, VxDbSurface*& surface);

  // --- surfaces from profiles. The profiles do not change. Each creator has two forms. The first returns a new surface
  // that is in no drawing and belongs to the caller. The second adds the surface to the working drawing and returns its id.
  // There it can be associative: it is updated from its inputs, which must all be in a drawing, at the end of each undo
  // group (dbUndo.h). After edits outside a group, call VxDbAssocManager::evaluateTopLevelNetwork (assocManager.h). If a
  // creator fails, there is no surface. If it returns InvalidInput, checkSweepCurve, checkRevolveCurve or
  // checkLoftCurves of the options can print what is wrong with the profiles.

  // Extruded along a direction.
  static Velt::ErrorStatus createExtrudedSurface(VxDb3dProfile* profile, const VxGeVector3d& direction,
                                                 VxDbSweepOptions& options, VxDbExtrudedSurface*& surface);
  static Velt::ErrorStatus createExtrudedSurface(VxDb3dProfile* profile, const VxGeVector3d& direction,
                                                 VxDbSweepOptions& options, bool associative, VxDbObjectId& surface);
  // Revolved about an axis. A curve can also define it: from its start to its end or, with reverseAxis, back.
  static Velt::ErrorStatus createRevolvedSurface(VxDb3dProfile* profile, const VxGePoint3d& axisPoint,
                                                 const VxGeVector3d& axis, double revolveAngle, double startAngle,
                                                 VxDbRevolveOptions& options, VxDbRevolvedSurface*& surface);
  static Velt::ErrorStatus createRevolvedSurface(VxDb3dProfile* profile, const VxGePoint3d& axisPoint,
                                                 const VxGeVector3d& axis, double revolveAngle, double startAngle,
                                                 VxDbRevolveOptions& options, bool associative, VxDbObjectId& surface);
  static Velt::ErrorStatus createRevolvedSurface(VxDb3dProfile* profile, VxDb3dProfile* axis, bool reverseAxis,
                                                 double revolveAngle, double startAngle, VxDbRevolveOptions& options,
                                                 VxDbRevolvedSurface*& surface);
  static Velt::ErrorStatus createRevolvedSurface(VxDb3dProfile* profile, VxDb3dProfile* axis, bool reverseAxis,
                                                 double revolveAngle, double startAngle, VxDbRevolveOptions& options,
                                                 bool associative, VxDbObjectId& surface);
  // Swept along a path.
  static Velt::ErrorStatus createSweptSurface(VxDb3dProfile* profile, VxDb3dProfile* path, VxDbSweepOptions& options,
                                              VxDbSweptSurface*& surface);
  static Velt::ErrorStatus createSweptSurface(VxDb3dProfile* profile, VxDb3dProfile* path, VxDbSweepOptions& options,
                                              bool associative, VxDbObjectId& surface);
  // Lofted through cross sections, along guides or a path.
  static Velt::ErrorStatus createLoftedSurface(const VxArray<VxDbLoftProfile*>& sections,
                                               const VxArray<VxDbLoftProfile*>& guides, VxDbLoftProfile* path,
                                               VxDbLoftOptions& options, VxDbSurface*& surface);
  static Velt::ErrorStatus createLoftedSurface(const VxArray<VxDbLoftProfile*>& sections,
                                               const VxArray<VxDbLoftProfile*>& guides, VxDbLoftProfile* path,
                                               VxDbLoftOptions& options, bool associative, VxDbObjectId& surface);
  // Through open curves that cross each other.
  static Velt::ErrorStatus createNetworkSurface(const VxArray<VxDb3dProfile*>& uProfiles,
                                                const VxArray<VxDb3dProfile*>& vProfiles, VxDbSurface*& surface);
  static Velt::ErrorStatus createNetworkSurface(const VxArray<VxDb3dProfile*>& uProfiles,
                                                const VxArray<VxDb3dProfile*>& vProfiles, bool associative,
                                                VxDbObjectId& surface);
  // A blend from one profile to the other.
  static Velt::ErrorStatus createBlendSurface(VxDbLoftProfile* start, VxDbLoftProfile* end, VxDbBlendOptions* options,
                                              VxDbSurface*& surface);
  static Velt::ErrorStatus createBlendSurface(VxDbLoftProfile* start, VxDbLoftProfile* end, VxDbBlendOptions* options,
                                              bool associative, VxDbObjectId& surface);

  // --- patches and fillets (dbSurfacePatches.cpp), free or in the working drawing

  // The boundary consists either of curves in a drawing or of edges of bodies; InvalidInput if it contains both, or a curve in no
  // drawing. What continuity and bulge mean: patchSurfaces.h.
  static Velt::ErrorStatus createPatchSurface(const VxDbPathRef& boundary, const VxArray<VxDbObjectId>& constraintIds,
                                              int continuity, double bulge, VxDbSurface*& surface);
  static Velt::ErrorStatus createPatchSurface(const VxDbPathRef& boundary, const VxArray<VxDbObjectId>& constraintIds,
                                              int continuity, double bulge, bool associative, VxDbObjectId& surfaceId);
  // Between two surfaces or regions (filletSurfaces.h).
  static Velt::ErrorStatus createFilletSurface(const VxDbObjectId& first, const VxGePoint3d& firstPick,
                                               const VxDbObjectId& second, const VxGePoint3d& secondPick, double radius,
                                               VxDb::FilletTrimMode trimMode, const VxGeVector3d& projectionDirection,
                                               VxDbSurface*& surface);
  static Velt::ErrorStatus createFilletSurface(const VxDbObjectId& first, const VxGePoint3d& firstPick,
                                               const VxDbObjectId& second, const VxGePoint3d& secondPick, double radius,
                                               VxDb::FilletTrimMode trimMode, const VxGeVector3d& projectionDirection,
                                               bool associative, VxDbObjectId& surfaceId);

  // --- made from surfaces, and trims (dbSurfaceFromSurface.cpp)

  // Offsets a surface or region. The result is returned as a new entity, or added to the working drawing.
  static Velt::ErrorStatus createOffsetSurface(VxDbEntity* input, double distance, VxDbEntity*& offset);
  static Velt::ErrorStatus createOffsetSurface(VxDbEntity* input, double distance, bool associative,
                                               VxDbObjectId& offsetId);
  // Makes a new surface of the extension alone and adds it to the working drawing. Returns Ok even if the action that would
  // keep it up to date could not be created.
  static Velt::ErrorStatus createExtendSurface(VxDbObjectId surfaceId, const VxArray<VxDbSubentId>& edges,
                                               double distance, EdgeExtensionType option, bool associative,
                                               VxDbObjectId& newSurfaceId);
  // Keeps only the piece that is picked (pickTrim.h). projectionVectors has a direction for each tool curve. The
  // surface as it was before stays in the drawing, on a hidden layer. Returns Ok without a change if the pick misses the
  // surface, or nothing bounds the piece.
  static Velt::ErrorStatus trimSurface(const VxDbObjectId& blankSurfaceId, const VxArray<VxDbObjectId>& toolIds,
                                       const VxArray<VxDbObjectId>& toolCurveIds,
                                       VxArray<VxGeVector3d> projectionVectors, const VxGePoint3d& pickPoint,
                                       const VxGeVector3d& viewVector, bool kernelFlag, bool associative);
};
