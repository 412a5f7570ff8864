// db3dSolid.h
//
// The public class of solids. A solid holds one closed kernel body, or none yet. Primitives are centred on the origin, with their
// axis along z. Angles are in radians. An operation that fails changes nothing.
//
// A solid can record the operations that made it as steps of a history, and is then built and edited through this history. Steps
// are numbered from 1. Their sizes are members, which can be found by name:
//
//   auto* parts = vxrxCast<VxDbSubEntityProvider>(solid->queryX(VxDbSubEntityProvider::desc()));
//   VxRxObject* step = nullptr;
//   parts->openSubEntity(solid, step, {VxDb::kClassSubentType, 1, VxDbShHistoryNode::desc()}, VxDb::kForWrite);
//   auto* length = VxRxMemberQueryEngine::theEngine()->find(step, L"Length", nullptr);
//   dynamic_cast<VxRxProperty*>(length)->setValue(step, 60.0);   // the solid is rebuilt
//   parts->closeSubEntity(step);
//
// A step that is impossible with the new size, such as a fillet that is wider than its face, is skipped until it is possible again.
//
// A body that KELBodyCopy returns belongs to the caller; a body that is passed to setKELBody then belongs to the solid. Each lock
// of the body must be released: a read lock by unlockKELBody, a write lock by commitWritableKELBody. Changes under a write lock can
// be undone if assertWriteEnabled was called before.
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
  // The pyramid has 3 to 32 sides. Radii are measured to the corners.
  virtual Velt::ErrorStatus createPyramid(double height, int sides, double radius, double topRadius);
  virtual Velt::ErrorStatus createWedge(double length, double width, double height);

  // --- from profiles, which stay as they are. A face of another entity may serve as profile; for an outline of several curves,
  // create a region (VxDbRegion::createFromCurves). Sweeps leave the profile where it is unless the options say otherwise
  // (VxDbSweepOptions::setAlign). Heights are measured along the profile's normal, and may be negative. A positive taper narrows
  // the solid towards its end. Before a revolution, the profile is rotated about the axis by the start angle. If a revolution
  // returns InvalidInput, VxDbRevolveOptions::checkRevolveCurve can print the reason.

  // These three make a body without sizes, also in a solid that records its history. The functions below record their sizes.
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
  // Makes the solid that a closed surface or mesh encloses, or that a flat entity with a thickness represents.
  virtual Velt::ErrorStatus createFrom(const VxDbEntity* entity);

  // --- the body

  virtual Velt::ErrorStatus getArea(double& area) const;
  virtual BODY* KELBodyCopy(bool = false) const;
  virtual const BODY* getLockedKELBody();
  virtual void unlockKELBody();
  virtual BODY* getLockedWritableKELBody();
  virtual void commitWritableKELBody();
  virtual Velt::ErrorStatus setKELBody(const void* body);   // refused unless it is a closed solid
  // Tells whether the solids have a volume in common. With createNew, this volume is returned as a new solid, which belongs to the
  // caller.
  virtual Velt::ErrorStatus checkInterference(const VxDb3dSolid* other, bool createNew, bool& interferes,
                                              VxDb3dSolid*& common) const;
  // Returns the mass properties for a density of 1. Each pointer must lead to an array of three.
  virtual Velt::ErrorStatus getMassProp(double& volume, VxGePoint3d& centroid, double* momInertia, double* prodInertia,
                                        double* prinMoments, VxGeVector3d* prinAxes, double* radiiGyration,
                                        VxDbExtents& extents) const;
  virtual bool isNull() const;   // true for an empty solid, which has volume 0 and empty extents
  // The region belongs to the caller.
  virtual Velt::ErrorStatus getSection(const VxGePlane& plane, VxDbRegion*& region);
  // Writes the body as triangles that deviate from it by no more than `deviation`. If this is 0, the deviation follows from the
  // variable facetres of the solid's drawing, or else of the working drawing. If there is neither, always returns NoDatabase.
  virtual Velt::ErrorStatus stlOut(const wchar_t* fileName, bool ascii, double deviation) const;
  // Returns the id by which the functions of this class know a face, edge or vertex of the body. It is a number within the present
  // body, and can stand for another part after a change. To find a part again, keep an id that VxDbAssocPersSubentIdPE creates
  // (assocPersSubent.h). For transformSubentPathsBy, use internalSubentId of solid/solidParts.h: in a solid with several steps it
  // moves the parts of steps, which have ids of their own.
  virtual VxDbSubentId internalSubentId(void* kelEntity);
  virtual ENTITY* internalSubentPtr(const VxDbSubentId& id) const;

  // --- edits. Distances are positive outwards: negative ones shrink the solid or hollow it out. Only booleans and blends are
  // recorded as steps of a history; any other edit ends it.

  // Combines this solid with another one, which is empty afterwards: erase it if it is in a drawing. Recorded steps of the other
  // solid move into this solid's history. If it has none, its body becomes a single step without sizes.
  //
  // If nothing is left, such as after intersecting solids that do not meet, this solid is empty as well (isNull). But if one of the
  // solids records a history, both stay as they were, and NoFinalBody is returned.
  virtual Velt::ErrorStatus booleanOper(VxDb::BoolOperType operation, VxDb3dSolid* other);
  // Keeps the part on the side to which the normal points. With keepOther, the other part is returned as a new solid. New objects
  // that this function and those below return belong to the caller.
  virtual Velt::ErrorStatus getSlice(VxDbSurface* surface, bool keepOther, VxDb3dSolid*& other);
  virtual Velt::ErrorStatus getSlice(const VxGePlane& plane, bool keepOther, VxDb3dSolid*& other);
  virtual UInt32 numChanges() const;   // number of changes of the body since the solid was made or read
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
  // Inclines faces by this angle to the draft direction, whatever their angle was before. With a positive angle, a block becomes
  // narrower in this direction, and a hole wider. The faces keep their place in the plane through the base point that is
  // perpendicular to the direction.
  virtual Velt::ErrorStatus taperFaces(const VxArray<VxDbSubentId*>& faces, const VxGePoint3d& basePoint,
                                       const VxGeVector3d& draft, double angle);
  virtual Velt::ErrorStatus transformFaces(const VxArray<VxDbSubentId*>& faces, const VxGeMatrix3d& matrix);

  // --- colours and materials of faces and edges

  virtual Velt::ErrorStatus setSubentColor(const VxDbSubentId& id, const VxCmColor& color);
  virtual Velt::ErrorStatus getSubentColor(const VxDbSubentId& id, VxCmColor& color) const;
  virtual Velt::ErrorStatus setSubentMaterial(const VxDbSubentId& id, VxDbObjectId material);
  virtual Velt::ErrorStatus getSubentMaterial(const VxDbSubentId& id, VxDbObjectId& material) const;
  virtual Velt::ErrorStatus setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper);
  virtual Velt::ErrorStatus getSubentMaterialMapper(const VxDbSubentId& id, VxGiMapper& mapper) const;

  // --- history

  // Recording needs a drawing: that of the solid, or else the working drawing. If there is neither, recording cannot begin
  // (NoDatabase), and the next operation that changes the body ends an existing history.
  //
  // A history has at most 127 steps, and operations that would exceed them return HistoryFull. Each drilled hole takes two: the drill
  // and its subtraction. For many holes, unite the drills in a solid that records no history; it then becomes a single step without
  // sizes. Each face or edge with a colour of its own takes one step, and so does each with a material.
  virtual bool recordHistory() const;
  virtual Velt::ErrorStatus setRecordHistory(bool record);
  virtual bool showHistory() const;
  virtual Velt::ErrorStatus setShowHistory(bool show);
  virtual Velt::ErrorStatus convertToBrepAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths);

  // --- blends. All edges of a chamfer must lie on the base face, on which the first distance is measured. Radii and setbacks are
  // given once for all edges, or once for each edge. A setback is the distance from a corner at which the fillet ends; without any,
  // it is 0. To get the ids of edges, pass the edges of the locked body (VxModeler::Topo::VxKelBody::getEdges, kelTopo.h) to
  // internalSubentId.

  virtual Velt::ErrorStatus chamferEdges(const VxArray<VxDbSubentId*>& edges, const VxDbSubentId& baseFace,
                                         double baseDist, double otherDist);
  virtual Velt::ErrorStatus filletEdges(const VxArray<VxDbSubentId*>& edges, const VxArray<double>& radii,
                                        const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks);

  // InvalidInput if a section or guide is null. `path` may be null.
  Velt::ErrorStatus createLoftedSolid(const VxArray<VxDbLoftProfile*>& sections,
                                      const VxArray<VxDbLoftProfile*>& guides, VxDbLoftProfile* path,
                                      VxDbLoftOptions& options);
  // Makes the solid that the given surfaces enclose together. Gaps between them may be as wide as a thousandth of the whole, but no
  // wider than a tenth of any face. The flags, one for each surface, are passed to the kernel, which ignores them.
  Velt::ErrorStatus createSculptedSolid(const VxArray<VxDbEntity*>& limits, const VxArray<int>& flags);
  Velt::ErrorStatus projectOnToSolid(const VxDbEntity* entity, const VxGeVector3d& direction,
                                     VxArray<VxDbEntity*>& results) const;
};
