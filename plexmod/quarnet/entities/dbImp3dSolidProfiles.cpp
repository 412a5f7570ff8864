// Solids out of profiles and other entities. None can be made yet.

#include "dbImp3dSolid.h"

using Velt::ErrorStatus;

// The solid is not touched: a body it had before the call is still there afterwards. The region is
// not read either, so null and an empty region give the same status.
ErrorStatus VxDbImp3dSolid::extrude(const VxDbRegion*, double, double) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::extrudeAlongPath(const VxDbRegion*, const VxDbCurve*, double) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::revolve(const VxDbRegion*, const VxGePoint3d&, const VxGeVector3d&, double) { return Velt::KernelFailure; }
// The options come by non-const reference but are not altered, so a caller can pass the same
// record to another call.
ErrorStatus VxDbImp3dSolid::createRevolvedSolid(VxDbEntity*, const VxDbSubentId&, const VxGePoint3d&, const VxGeVector3d&, double, double, VxDbRevolveOptions&) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::createRevolvedSolid(VxDbEntity*, const VxGePoint3d&, const VxGeVector3d&, double, double, VxDbRevolveOptions&) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::createSweptSolid(VxDbEntity*, const VxDbSubentId&, VxDbEntity*, VxDbSweepOptions&) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::createSweptSolid(VxDbEntity*, VxDbEntity*, VxDbSweepOptions&) { return Velt::KernelFailure; }
// The three overloads differ in how the height is given, as a number or as a vector, and in
// whether a subentity is picked. All of them end in the same status, so the choice of overload
// does not affect error handling.
ErrorStatus VxDbImp3dSolid::createExtrudedSolid(VxDbEntity*, const VxDbSubentId&, double, VxDbSweepOptions&) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::createExtrudedSolid(VxDbEntity*, const VxDbSubentId&, const VxGeVector3d&, VxDbSweepOptions&) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::createExtrudedSolid(VxDbEntity*, const VxGeVector3d&, VxDbSweepOptions&) { return Velt::KernelFailure; }
// Sections, guides and path are not checked against each other. Empty arrays and a null path fail
// just like full ones.
ErrorStatus VxDbImp3dSolid::createLoftedSolid(const VxArray<VxDbEntity*>&, const VxArray<VxDbEntity*>&, VxDbEntity*, VxDbLoftOptions&) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::createLoftedSolid(const VxArray<VxDbLoftProfileData*>&, const VxArray<VxDbLoftProfileData*>&, VxDbLoftProfileData*, VxDbLoftOptions&) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::createFrom(const VxDbEntity*) { return Velt::KernelFailure; }
// The two arrays are not compared in length, and the entities stay the caller's.
ErrorStatus VxDbImp3dSolid::createSculptedSolid(const VxArray<VxDbEntity*>&, const VxArray<int>&) { return Velt::KernelFailure; }
