// Operations that change a solid or measure it. None can be done yet.

#include "dbImp3dSolid.h"

using Velt::ErrorStatus;

// The solid keeps its body and the other solid is not emptied, since neither is looked at. A null
// operand gives the same KernelFailure as a usable one, so the status says nothing about the
// arguments.
ErrorStatus VxDbImp3dSolid::booleanOper(VxDb::BoolOperType, VxDb3dSolid*) { return Velt::KernelFailure; }
// The reference for the new solid is not written. A caller that starts with an uninitialized
// pointer must test the status before it reads or deletes the result; the same holds for the plane
// version below.
ErrorStatus VxDbImp3dSolid::getSlice(VxDbSurface*, bool, VxDb3dSolid*&) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::getSlice(const VxGePlane&, bool, VxDb3dSolid*&) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::getSection(const VxGePlane&, VxDbRegion*&) { return Velt::KernelFailure; }
// Neither the flag nor the common solid is set. The flag after this call is whatever the caller
// had in it, so it must not be read as "no interference".
ErrorStatus VxDbImp3dSolid::checkInterference(const VxDb3dSolid*, bool, bool&, VxDb3dSolid*&) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::copyEdge(const VxDbSubentId&, VxDbEntity*&) { return Velt::KernelFailure; }
// The list of faces is not walked, so an empty list and null elements end in the same status.
ErrorStatus VxDbImp3dSolid::extrudeFaces(const VxArray<VxDbSubentId*>&, double, double) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::extrudeFacesAlongPath(const VxArray<VxDbSubentId*>&, const VxDbCurve*) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::imprintEntity(const VxDbEntity*) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::cleanBody() { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::offsetBody(double) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::offsetFaces(const VxArray<VxDbSubentId*>&, double) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::removeFaces(const VxArray<VxDbSubentId*>&) { return Velt::KernelFailure; }
// Nothing is appended, and what the array held before the call stays in it.
ErrorStatus VxDbImp3dSolid::separateBody(VxArray<VxDb3dSolid*>&) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::shellBody(const VxArray<VxDbSubentId*>&, double) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::taperFaces(const VxArray<VxDbSubentId*>&, const VxGePoint3d&, const VxGeVector3d&, double) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::transformFaces(const VxArray<VxDbSubentId*>&, const VxGeMatrix3d&) { return Velt::KernelFailure; }
ErrorStatus VxDbImp3dSolid::chamferEdges(const VxArray<VxDbSubentId*>&, const VxDbSubentId&, double, double, VxDbObjectId&) { return Velt::KernelFailure; }
// The id of the blend is left as it was, as in chamferEdges, and the lengths of the four arrays
// are not compared.
ErrorStatus VxDbImp3dSolid::filletEdges(const VxArray<VxDbSubentId*>&, const VxArray<double>&, const VxArray<double>&, const VxArray<double>&, VxDbObjectId&) { return Velt::KernelFailure; }
// No output is zeroed first. Volume, centroid, moments and extents hold the caller's earlier
// values, so they mean something only after Ok.
ErrorStatus VxDbImp3dSolid::getMassProp(double&, VxGePoint3d&, double*, double*, double*, VxGeVector3d*, double*, VxDbExtents&, double&) { return Velt::KernelFailure; }
// The name is not opened, so no file appears and an existing one is not overwritten.
ErrorStatus VxDbImp3dSolid::stlOut(const wchar_t*, bool, double) { return Velt::KernelFailure; }
