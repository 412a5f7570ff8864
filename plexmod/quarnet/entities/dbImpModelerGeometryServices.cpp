// What may be asked of the faces and edges of any entity with a body. None of it is answered yet.

#include "dbImpModelerGeometry.h"

using Velt::ErrorStatus;

// The setters leave the entity as it is and do not ask for write access, so a failed call needs no
// undoing.
ErrorStatus VxDbImpModelerGeometry::setSubentColorIndex(const VxDbSubentId&, UInt16) { return Velt::KernelFailure; }
// The getters do not write their output. A caller that wants a default must set it before the call
// or choose it on failure, as the reference keeps its earlier value.
ErrorStatus VxDbImpModelerGeometry::getSubentColorIndex(const VxDbSubentId&, UInt16&) { return Velt::KernelFailure; }
ErrorStatus VxDbImpModelerGeometry::setSubentColor(const VxDbSubentId&, const VxCmColor&) { return Velt::KernelFailure; }
ErrorStatus VxDbImpModelerGeometry::getSubentColor(const VxDbSubentId&, VxCmColor&) { return Velt::KernelFailure; }
ErrorStatus VxDbImpModelerGeometry::setSubentMaterial(const VxDbSubentId&, const VxDbObjectId&) { return Velt::KernelFailure; }
ErrorStatus VxDbImpModelerGeometry::getSubentMaterial(const VxDbSubentId&, VxDbObjectId&) { return Velt::KernelFailure; }
ErrorStatus VxDbImpModelerGeometry::setSubentMaterialMapper(const VxDbSubentId&, const VxGiMapper&) { return Velt::KernelFailure; }
ErrorStatus VxDbImpModelerGeometry::getSubentMaterialMapper(const VxDbSubentId&, VxGiMapper&) { return Velt::KernelFailure; }
ErrorStatus VxDbImpModelerGeometry::setSubentVisualStyle(const VxDbSubentId&, const VxDbObjectId&) { return Velt::KernelFailure; }
ErrorStatus VxDbImpModelerGeometry::getSubentVisualStyle(const VxDbSubentId&, VxDbObjectId&) { return Velt::KernelFailure; }
ErrorStatus VxDbImpModelerGeometry::copyFace(const VxDbSubentId&, VxDbEntity*&) { return Velt::KernelFailure; }
// Neither the face nor the copy is set, so there is nothing to delete after the failure.
ErrorStatus VxDbImpModelerGeometry::getFaceAndCopy(const VxDbSubentId&, FACE*&, VxDbEntity*&) { return Velt::KernelFailure; }
// The body passed in is not consumed and remains the caller's. The array of results gets no
// elements.
ErrorStatus VxDbImpModelerGeometry::projectOnToBody(const VxDbEntity*, BODY*, const VxGeVector3d&, VxArray<VxDbEntity*>&) { return Velt::KernelFailure; }
// The failure is not the same as a ray that misses: a miss would be Ok with empty arrays, whereas
// here the arrays keep their old contents.
ErrorStatus VxDbImpModelerGeometry::rayTest(const VxGePoint3d&, const VxGeVector3d&, double, VxArray<VxDbSubentId>&, VxArray<double>&) { return Velt::KernelFailure; }
// The four arrays are neither cleared nor filled.
ErrorStatus VxDbImpModelerGeometry::getAllLoopsCurves(VxArray<int>&, VxArray<int>&, VxArray<int>&, VxArray<VxDbEntity*>&) { return Velt::KernelFailure; }
