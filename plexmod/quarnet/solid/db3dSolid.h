// db3dSolid.h
//
// A solid as the rest of the host sees it: one closed kernel body, or none yet. Primitives are centred on the origin
// with their axis along z. Angles are in radians. An operation that answers a failure has changed nothing.
//
// A solid may record how it was made; it is then built and edited through that history, whose steps are numbered from 1.
// Their sizes are members, which are found by name:
//
//   auto* parts = vxrxCast<VxDbSubEntityProvider>(solid->queryX(VxDbSubEntityProvider::desc()));
//   VxRxObject* step = nullptr;
//   parts->openSubEntity(solid, step, {VxDb::kClassSubentType, 1, VxDbShHistoryNode::desc()}, VxDb::kForWrite);
//   auto* length = VxRxMemberQueryEngine::theEngine()->find(step, L"Length", nullptr);
//   dynamic_cast<VxRxProperty*>(length)->setValue(step, 60.0);   // the solid is rebuilt
//   parts->closeSubEntity(step);
//
// A step that cannot be made with the new size, such as a rounding wider than its face, is passed over until it can.
//
// Bodies that go out by KELBodyCopy are the caller's, those that come in by setKELBody become the solid's. Whoever locks
// the body gives it back: a read lock by unlockKELBody, a write lock by commitWritableKELBody. What is changed under a write
// lock can be undone if assertWriteEnabled was called before.
#pragma once

#include "dbEntity.h"
#include "moduleClass.h"

class BODY;
class ENTITY;
class VxDbCurve;
class VxDbImp3dSolid;
class VxDbLoftOptions;
class VxDbLoftProfile;
class VxDbRegion;
class VxDbRevolveOptions;
class VxDbSurface;
class VxDbSweepOptions;

class QUARNET_API VxDb3dSolid : public VxDbEntity
{
  QUARNET_CLASS_WITH_IMP(VxDb3dSolid, VxDbEntity, VxDbImp3dSolid)
  QUARNET_CLASS_ID(0xBB201C9F, 0x9591, 0x45D6, {0x91, 0x89, 0x94, 0x3B, 0x2E, 0xED, 0x0F, 0x25})
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  bool usesGraphicsCache() const override { return true; }

  // --- primitives. SizeOutOfRange for sizes that make no body.

  virtual Velt::ErrorStatus createBox(double length, double width, double height);
  // A cylinder or cone. The top has the proportions of the base, and is a point when its radius is 0.
  virtual Velt::ErrorStatus createFrustum(double height, double xRadius, double yRadius, double topXRadius);
  virtual Velt::ErrorStatus createSphere(double radius);
  virtual Velt::ErrorStatus createTorus(double majorRadius, double minorRadius);
  // 3 to 32 sides; radii to the corners.
  virtual Velt::ErrorStatus createPyramid(double height, int sides, double radius, double topRadius);
  virtual Velt::ErrorStatus createWedge(double length, double width, double height);

  // --- from profiles, which stay as they are. A face of another entity may serve as profile. Sweeps leave the profile as it
  // stands unless the options say otherwise (VxDbSweepOptions::setAlign). Heights count along the normal, and may be
  // negative; a positive taper narrows the solid on its way. A profile is first turned by the start angle.

  virtual Velt::ErrorStatus extrude(const VxDbRegion* region, double height, double taper);
  virtual Velt::ErrorStatus extrudeAlongPath(const VxDbRegion* region, const VxDbCurve* path, double taper);
  virtual Velt::ErrorStatus revolve(const VxDbRegion* region, const VxGePoint3d& axisPoint, const VxGeVector3d& axis,
                                    double angle);
  virtual Velt::ErrorStatus createRevolvedSolid(VxDbEntity* entity, const VxDbSubentId& face,
                                                const VxGePoint3d& axisPoint, const VxGeVector3d& axis, double angle,
                                                double startAngle, VxDbRevolveOptions& options);
  virtual Velt::ErrorStatus createRevolvedSolid(VxDbEntity* profile, const VxGePoint3d& axisPoint,
                                                const VxGeVector3d& axis, double angle, double startAngle,
                                                VxDbRevolveOptions& options);
  virtual Velt::ErrorStatus createSweptSolid(VxDbEntity* entity, const VxDbSubentId& face, VxDbEntity* path,
                                             VxDbSweepOptions& options);
  virtual Velt::ErrorStatus createSweptSolid(VxDbEntity* profile, VxDbEntity* path, VxDbSweepOptions& options);
  virtual Velt::ErrorStatus createExtrudedSolid(VxDbEntity* entity, const VxDbSubentId& face, double height,
                                                VxDbSweepOptions& options);
  virtual Velt::ErrorStatus createExtrudedSolid(VxDbEntity* entity, const VxDbSubentId& face,
                                                const VxGeVector3d& direction, VxDbSweepOptions& options);
  virtual Velt::ErrorStatus createExtrudedSolid(VxDbEntity* profile, const VxGeVector3d& direction,
                                                VxDbSweepOptions& options);
  virtual Velt::ErrorStatus createLoftedSolid(VxArray<VxDbEntity*>& sections, VxArray<VxDbEntity*>& guides,
                                              VxDbEntity* path, VxDbLoftOptions& options);
  // What a closed surface or mesh encloses, or a flat entity that has a thickness.
  virtual Velt::ErrorStatus createFrom(const VxDbEntity* entity);

  // --- the body

  virtual Velt::ErrorStatus getArea(double& area) const;
  virtual BODY* KELBodyCopy(bool = false) const;
  virtual const BODY* getLockedKELBody();
  virtual void unlockKELBody();
  virtual BODY* getLockedWritableKELBody();
  virtual void commitWritableKELBody();
  virtual Velt::ErrorStatus setKELBody(const void* body);   // refused unless it is a closed solid
  // The part that both have in common, with createNew as a new solid, which is the caller's.
  virtual Velt::ErrorStatus checkInterference(const VxDb3dSolid* other, bool createNew, bool& interferes,
                                              VxDb3dSolid*& common) const;
  // Each pointer leads to an array of three. Of a density of 1.
  virtual Velt::ErrorStatus getMassProp(double& volume, VxGePoint3d& centroid, double* momInertia, double* prodInertia,
                                        double* prinMoments, VxGeVector3d* prinAxes, double* radiiGyration,
                                        VxDbExtents& extents) const;
  virtual bool isNull() const;
  virtual Velt::ErrorStatus getSection(const VxGePlane& plane, VxDbRegion*& region);   // the region is the caller's
  // Triangles that stay this close to the skin; 0: as fine as facetres says in the solid's drawing, or in the one that the
  // host works in. NoDatabase where there is neither.
  virtual Velt::ErrorStatus stlOut(const wchar_t* fileName, bool ascii, double deviation) const;
  // The id of a part of the body, as the functions here take it. transformSubentPathsBy moves parts of steps: of a solid
  // with several of them, the id comes from solid/solidParts.h.
  virtual VxDbSubentId internalSubentId(void* kelEntity);
  virtual ENTITY* internalSubentPtr(const VxDbSubentId& id) const;

  // --- edits. Distances count outwards: what is negative shrinks, or becomes a hollow. Of all edits only booleans and blends
  // are steps of a history; any other one ends it.

  // The other solid gives its body away and is empty afterwards. The steps that it has recorded come along; without any,
  // its body becomes one step that has no sizes.
  virtual Velt::ErrorStatus booleanOper(VxDb::BoolOperType operation, VxDb3dSolid* other);
  // What lies on the side of the normal is kept. The other half comes out as a new solid where it is wanted; it is the
  // caller's, as is everything that the following ones hand out.
  virtual Velt::ErrorStatus getSlice(VxDbSurface* surface, bool keepOther, VxDb3dSolid*& other);
  virtual Velt::ErrorStatus getSlice(const VxGePlane& plane, bool keepOther, VxDb3dSolid*& other);
  virtual UInt32 numChanges() const;   // of the body, since the solid was made or read
  virtual Velt::ErrorStatus copyEdge(const VxDbSubentId& edge, VxDbEntity*& entity);
  virtual Velt::ErrorStatus copyFace(const VxDbSubentId& face, VxDbEntity*& entity);
  virtual Velt::ErrorStatus extrudeFaces(const VxArray<VxDbSubentId*>& faces, double height, double taper);
  virtual Velt::ErrorStatus extrudeFacesAlongPath(const VxArray<VxDbSubentId*>& faces, const VxDbCurve* path);
  virtual Velt::ErrorStatus imprintEntity(const VxDbEntity* entity);
  virtual Velt::ErrorStatus cleanBody();
  virtual Velt::ErrorStatus offsetBody(double distance);
  virtual Velt::ErrorStatus offsetFaces(const VxArray<VxDbSubentId*>& faces, double distance);
  virtual Velt::ErrorStatus removeFaces(const VxArray<VxDbSubentId*>& faces);
  virtual Velt::ErrorStatus separateBody(VxArray<VxDb3dSolid*>& others);
  virtual Velt::ErrorStatus shellBody(const VxArray<VxDbSubentId*>& openFaces, double distance);
  virtual Velt::ErrorStatus taperFaces(const VxArray<VxDbSubentId*>& faces, const VxGePoint3d& basePoint,
                                       const VxGeVector3d& draft, double angle);
  virtual Velt::ErrorStatus transformFaces(const VxArray<VxDbSubentId*>& faces, const VxGeMatrix3d& matrix);

  // --- looks of faces and edges

  virtual Velt::ErrorStatus setSubentColor(const VxDbSubentId& id, const VxCmColor& color);
  virtual Velt::ErrorStatus getSubentColor(const VxDbSubentId& id, VxCmColor& color) const;
  virtual Velt::ErrorStatus setSubentMaterial(const VxDbSubentId& id, VxDbObjectId material);
  virtual Velt::ErrorStatus getSubentMaterial(const VxDbSubentId& id, VxDbObjectId& material) const;
  virtual Velt::ErrorStatus setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper);
  virtual Velt::ErrorStatus getSubentMaterialMapper(const VxDbSubentId& id, VxGiMapper& mapper) const;

  // --- history

  // Steps are recorded in a drawing: the solid's own, or the one that the host works in. Where there is neither, recording
  // cannot begin (NoDatabase), and the next operation that changes the body ends a history that the solid brings along.
  virtual bool recordHistory() const;
  virtual Velt::ErrorStatus setRecordHistory(bool record);
  virtual bool showHistory() const;
  virtual Velt::ErrorStatus setShowHistory(bool show);
  virtual Velt::ErrorStatus convertToBrepAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths);

  // --- blends. Of a bevel the first distance is measured on the base face. A single radius is that of all edges, else there
  // is one for each; so it is with setbacks, by which the blends end before a corner, and none is 0. The locked body lists
  // its edges (VxModeler::Topo::VxKelBody::getEdges, kelTopo.h), and internalSubentId gives their ids.

  virtual Velt::ErrorStatus chamferEdges(const VxArray<VxDbSubentId*>& edges, const VxDbSubentId& baseFace,
                                         double baseDist, double otherDist);
  virtual Velt::ErrorStatus filletEdges(const VxArray<VxDbSubentId*>& edges, const VxArray<double>& radii,
                                        const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks);

  // Null profiles keep their places in the arrays.
  Velt::ErrorStatus createLoftedSolid(const VxArray<VxDbLoftProfile*>& sections,
                                      const VxArray<VxDbLoftProfile*>& guides, VxDbLoftProfile* path,
                                      VxDbLoftOptions& options);
  // What surfaces enclose together. The flags, one for each, are handed to the kernel, which needs none.
  Velt::ErrorStatus createSculptedSolid(const VxArray<VxDbEntity*>& limits, const VxArray<int>& flags);
  Velt::ErrorStatus projectOnToSolid(const VxDbEntity* entity, const VxGeVector3d& direction,
                                     VxArray<VxDbEntity*>& results) const;
};
