// Transforms the coordinate systems that are stored with the object. Called before the object itself is transformed.
#pragma once

class VxDbObject;
class VxGeMatrix3d;

void vxdbAssocTransformCoordSystems(VxDbObject* object, const VxGeMatrix3d& matrix);
