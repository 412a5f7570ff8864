// An object is about to be transformed: its coordinate systems go along.
#pragma once

class VxDbObject;
class VxGeMatrix3d;

void vxdbAssocTransformCoordSystems(VxDbObject* object, const VxGeMatrix3d& matrix);
