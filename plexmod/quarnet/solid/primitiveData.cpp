/*
 * Recognises a solid whose history is a single basic shape, and reports that shape's type, sizes
 * and placement. vxsdGetKelPrimitiveDefData visits the history's nodes and has dataOf turn the
 * shape into a record. vxsdGetKelPrimitiveData calls it first, then reads one colour and material
 * per face of the solid's body. facesOfMesh works out how many mesh faces stand for each of those
 * faces, and spread repeats the values that many times, so the counts must come in the order in
 * which spread looks up the values.
 */
#include "primitiveData.h"

#include "db3dSolid.h"
#include "dbImp3dSolid.h"
#include "hostHelpers.h"
#include "kernel/gatewayTopology.h"
#include "solhist/dbImpShHistory.h"
#include "solhist/nodes/dbShBox.h"
#include "solhist/nodes/dbShChamfer.h"
#include "solhist/nodes/dbShCylinder.h"
#include "solhist/nodes/dbShFillet.h"
#include "solhist/nodes/dbShPyramid.h"
#include "solhist/nodes/dbShSphere.h"
#include "solhist/nodes/dbShTorus.h"
#include "solhist/nodes/dbShWedge.h"

using Velt::ErrorStatus;

namespace {

using Data = VxDbMeshPrimitiveData;

// The type stays kNone for a node of no known shape, which the caller turns into WrongClass.
Data dataOf(const VxDbShHistoryNode& node)
{
  Data data;
  const auto set = [&data](Data::Type type, double first, double second = 0.0, double third = 0.0,
                           double fourth = 0.0) {
    data.type = type;
    data.values[0] = first;
    data.values[1] = second;
    data.values[2] = third;
    data.fourth = fourth;
  };
  // A circular cylinder or cone gets its x radius for both. Cones can be passed too, being derived
  // from the cylinder.
  const auto yRadius = [](const VxDbShCylinder& shape) {
    return shape.isElliptical() ? shape.yRadius() : shape.xRadius();
  };
  if (const auto* const box = VxDbShBox::cast(&node))
    set(Data::kBox, box->length(), box->width(), box->height());
  // Check this before the cylinder, because VxDbShCone is derived from VxDbShCylinder.
  else if (const auto* const cone = VxDbShCone::cast(&node))
    set(Data::kCone, cone->xRadius(), yRadius(*cone), cone->topXRadius(), cone->height());
  else if (const auto* const cylinder = VxDbShCylinder::cast(&node))
    set(Data::kCylinder, cylinder->xRadius(), yRadius(*cylinder), cylinder->height());
  else if (const auto* const sphere = VxDbShSphere::cast(&node))
    set(Data::kSphere, sphere->radius());
  else if (const auto* const torus = VxDbShTorus::cast(&node))
    set(Data::kTorus, torus->majorRadius(), torus->minorRadius());
  else if (const auto* const wedge = VxDbShWedge::cast(&node))
    set(Data::kWedge, wedge->xLength(), wedge->yLength(), wedge->zLength());
  else if (const auto* const pyramid = VxDbShPyramid::cast(&node))
  {
    set(Data::kPyramid, pyramid->radius(), pyramid->topRadius(), pyramid->height());
    // Must follow set, which writes fourth into the same storage and would overwrite the number of
    // sides.
    data.sides = pyramid->sides();
  }
  return data;
}

// Returns for each face of the solid the number of faces that the mesh has in its place.
std::vector<Int64> facesOfMesh(const VxDbMeshPrimitiveSettings& settings, const Data& data)
{
  // Negative divisions count as 0. The products are 64 bits wide because the end of a wedge can
  // reach 3 * 32767 * 32767 = 3221028867, too much for an Int32.
  const auto count = [](Int16 parts) { return Int64(std::max<Int16>(parts, 0)); };
  const auto times = [&](Int16 a, Int16 b) { return count(a) * count(b); };
  std::vector<Int64> faces;
  switch (data.type)
  {
  // Divisions {2, 3, 4} give 6, 6, 8, 8, 12, 12.
  case Data::kBox: {
    const Int16* const b = settings.box;
    return {times(b[0], b[1]), times(b[0], b[1]), times(b[0], b[2]),
            times(b[0], b[2]), times(b[1], b[2]), times(b[1], b[2])};
  }
  case Data::kCylinder: {
    const Int16* const c = settings.cylinder;
    return {times(c[2], c[0]), times(c[1], c[0]), times(c[1], c[0])};
  }
  case Data::kCone: {
    const Int16* const k = settings.cone;
    faces = {times(k[2], k[0]), times(k[1], k[0])};
    // A cone that ends in a point has no top face, so it gets one entry less.
    if (data.values[2] != 0.0)
      faces.push_back(times(k[1], k[0]));
    return faces;
  }
  case Data::kSphere: return {times(settings.sphere[0], settings.sphere[1])};
  case Data::kTorus: return {times(settings.torus[0], settings.torus[1])};
  case Data::kWedge: {
    const Int16* const w = settings.wedge;
    // Both ends have the same count. Divisions {2, 3, 4, 5, 6} give 15, 12, 6 and twice (5 + 4 +
    // 2) * 6 = 66.
    const Int64 end = (count(w[3]) + count(w[2]) + count(w[0])) * count(w[4]);
    return {times(w[3], w[1]), times(w[2], w[1]), times(w[1], w[0]), end, end};
  }
  case Data::kPyramid: {
    const Int16* const p = settings.pyramid;
    // Without the lower limit, a negative number would become a huge size_t in the insert below.
    const Int64 sides = std::max(data.sides, 0);
    // A top radius of 0 leaves one end instead of two. With 4 sides and divisions {2, 3, 5}, a
    // pointed pyramid gives 24 once, then 10 four times.
    faces.assign(data.values[1] != 0.0 ? 2 : 1, sides * times(p[1], p[0]));
    faces.insert(faces.end(), size_t(sides), times(p[2], p[0]));
    return faces;
  }
  default: return faces;
  }
}

template<class T>
void spread(VxArray<T>& values, const std::vector<Int64>& faces, bool isBox)
{
  // Entry i is the solid's face whose value goes to group i of the mesh: group 2 takes the value
  // of face 4.
  constexpr int kBoxOrder[] = {0, 1, 4, 2, 5, 3};   // solids and meshes count the sides of a box differently
  constexpr Int64 kMostFaces = 1 << 24;             // no mesh has more
  // The array is both input and output, so the values are copied before it is emptied.
  const VxArray<T> ofSolid = values;
  values.removeAll();
  Int64 all = 0;
  for (const Int64 count : faces)
    all += count;
  // The array stays empty here, which means that no face has its own value. The order above only
  // fits a box with six values.
  if (ofSolid.isEmpty() || all > kMostFaces || (isBox && ofSolid.length() != 6))
    return;
  for (int i = 0; i < int(faces.size()); ++i)
  {
    const int place = isBox ? kBoxOrder[i] : i;
    const T value = place < ofSolid.length() ? ofSolid[place] : T();
    for (Int64 k = 0; k < faces[size_t(i)]; ++k)
      values.append(value);
  }
}

}   // namespace

ErrorStatus vxsdGetKelPrimitiveDefData(const VxDbObject* object, VxGeMatrix3d& transform, VxDbMeshPrimitiveData& data)
{
  if (!object)
    return Velt::NoObject;
  const VxDb3dSolid* const solid = VxDb3dSolid::cast(object);
  if (!solid)
    return Velt::WrongClass;
  const OpenedHistory history(solid->imp()->historyLink(), VxDb::kForRead);
  if (!history || !history->isEvaluable() || history->isEmpty())
    return Velt::InvalidInput;
  int shapes = 0;
  bool isBlended = false;
  Data found;
  VxGeMatrix3d place;
  history->imp()->visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int) {
    isBlended = isBlended || VxDbShFillet::cast(&node) || VxDbShChamfer::cast(&node);
    // Only the first shape is recorded; a second one is merely counted, to rule the solid out.
    if (VxDbShPrimitive::cast(&node) && ++shapes == 1)
    {
      found = dataOf(node);
      place = node.transform();
    }
    return isBlended || shapes > 1;
  });
  if (isBlended || shapes != 1 || found.type == Data::kNone)
    return Velt::WrongClass;
  // The outputs are written only on success.
  data = found;
  transform = place;
  return Velt::Ok;
}

ErrorStatus vxsdGetKelPrimitiveData(const VxDbObject* object, const VxDbMeshPrimitiveSettings& settings,
                                    VxGeMatrix3d& transform, VxDbMeshPrimitiveData& data,
                                    VxArray<VxCmEntityColor>& colors, VxArray<VxDbObjectId>& materials)
{
  // Emptied before the checks, so that no old values remain after a failure.
  colors.removeAll();
  materials.removeAll();
  if (const ErrorStatus status = vxsdGetKelPrimitiveDefData(object, transform, data))
    return status;
  // The cast cannot give null, because the call above has succeeded with the same object.
  VxDbImp3dSolid& solid = *VxDb3dSolid::cast(object)->imp();
  const VxDbKelBodyLockGuard lock(solid);
  if (!lock.body() || VxDbKel::getAllFaceColorsMaterials(lock.body(), ownOrWorkingDatabase(&solid), colors, materials))
    return Velt::Ok;   // type and sizes are valid without colours
  const std::vector<Int64> faces = facesOfMesh(settings, data);
  spread(colors, faces, data.type == Data::kBox);
  spread(materials, faces, data.type == Data::kBox);
  return Velt::Ok;
}
