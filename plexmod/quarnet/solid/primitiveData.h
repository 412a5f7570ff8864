// primitiveData.h
//
// Type and sizes of a solid that consists of a single basic shape without fillets or chamfers, for modules that make a mesh of the
// same shape. The layout of the records is fixed.
#pragma once

#include "dbColor.h"
#include "dbTypes.h"
#include "geMatrix.h"
#include "quarnetApi.h"

class VxDbObject;

struct VxDbMeshPrimitiveData
{
  enum Type : Int32 { kNone, kBox, kCylinder, kCone, kSphere, kTorus, kWedge, kPyramid };

  Int32 type = kNone;
  // Box and wedge: sizes along x, y, z. Cylinder: both radii, height. Cone: both radii, top radius, height. Sphere:
  // radius. Torus: major and minor radius. Pyramid: radius, top radius, height.
  double values[3] = {0.0, 0.0, 0.0};
  union
  {
    double fourth = 0.0;
    Int32 sides;   // number of sides of a pyramid
  };
};

// Numbers of divisions along each direction of a mesh, in the order that mesh primitives use.
struct VxDbMeshPrimitiveSettings
{
  Int16 box[3];
  Int16 cylinder[3];
  Int16 cone[3];
  Int16 sphere[2];
  Int16 torus[2];
  Int16 wedge[5];
  Int16 pyramid[3];
};

// NoObject for null, InvalidInput for a solid without history, WrongClass if the object is not a single basic shape.
QUARNET_API Velt::ErrorStatus vxsdGetKelPrimitiveDefData(const VxDbObject* object, VxGeMatrix3d& transform,
                                                         VxDbMeshPrimitiveData& data);
// Also returns a colour and a material for each face of the mesh; none if no face of the solid has its own.
QUARNET_API Velt::ErrorStatus vxsdGetKelPrimitiveData(const VxDbObject* object,
                                                      const VxDbMeshPrimitiveSettings& settings,
                                                      VxGeMatrix3d& transform, VxDbMeshPrimitiveData& data,
                                                      VxArray<VxCmEntityColor>& colors,
                                                      VxArray<VxDbObjectId>& materials);
