/*
 * Creates bodies from dimensions and curves and combines, cuts, stitches and cleans existing ones,
 * mostly by passing the arguments straight to the kernel. Functions that start from dimensions,
 * points or curves go through callStartedKernel, those that work on existing bodies, faces or
 * entities through callKernel. Many bodies are passed as references to pointers, so the kernel can
 * replace the caller's pointer. Only separateBody and sectionByPlane do work of their own around
 * the kernel call.
 */
#include "gatewaySolid.h"

#include "kelBase.h"
#include "kelEntities.h"
#include "kelSolid.h"
#include "kelSurf.h"
#include "kernelCall.h"

namespace VxApp = VxModeler::VxApp;
namespace Create = VxModeler::Create;

namespace VxDbKel {

ES box(double length, double width, double height, BODY*& body)
{
  return callStartedKernel([&] { return VxApp::box(length, width, height, body); });
}

ES wedge(double length, double width, double height, BODY*& body)
{
  return callStartedKernel([&] { return VxApp::wedge(length, width, height, body); });
}

ES frustum(double height, double xRadius, double yRadius, double topXRadius, BODY*& body)
{
  return callStartedKernel([&] { return VxApp::frustum(height, xRadius, yRadius, topXRadius, body); });
}

ES sphere(const VxGePoint3d& center, double radius, BODY*& body)
{
  return callStartedKernel([&] { return VxApp::sphere(center, radius, body); });
}

ES torus(const VxGePoint3d& center, double majorRadius, double minorRadius, BODY*& body)
{
  return callStartedKernel([&] { return VxApp::torus(center, majorRadius, minorRadius, body); });
}

ES pyramid(double height, double xRadius, double yRadius, double topRadius, unsigned sides, BODY*& body)
{
  return callStartedKernel([&] { return VxApp::pyramid(height, xRadius, yRadius, topRadius, sides, body); });
}

// Returns the entity itself and no status, as do sheetFromVxGeCurve and planarSheet. The caller
// has to test the pointer and gets no reason for a failure.
ENTITY* ellipse(const VxGePoint3d& center, const VxGeVector3d& normal, const VxGeVector3d& majorAxis, double ratio,
                double startAngle, double endAngle, bool flag)
{
  return callStartedKernel(
    [&] { return Create::ellipse(center, normal, majorAxis, ratio, startAngle, endAngle, flag); });
}

ES wireFromVxDbPolyline(const VxDbPolyline* polyline, BODY*& wire, bool flag)
{
  return callStartedKernel([&] { return VxApp::wireFromVxDbPolyline(polyline, wire, flag); });
}

ES wireFromVxDbCurve(const VxDbCurve* curve, BODY*& wire)
{
  return callStartedKernel([&] { return VxApp::wireFromVxDbCurve(curve, wire); });
}

BODY* sheetFromVxGeCurve(const VxGeCurve3d& curve)
{
  return callStartedKernel([&] { return Create::sheetFromVxGeCurve(curve); });
}

BODY* planarSheet(const VxArray<VxGePoint3d>& points, bool flag)
{
  return callStartedKernel([&] { return Create::planarSheet(points, flag); });
}

// `faces` points to an array of `count` pointers. The length cannot be checked here, so the two
// must agree.
ES createBodyFromFaces(BODY*& body, FACE* const* faces, size_t count, bool flag1, bool flag2)
{
  return callKernel([&] { return VxApp::createBodyFromFaces(body, faces, count, flag1, flag2); });
}

ES explodeBody(BODY* body, std::vector<BODY*>& pieces)
{
  return callKernel([&] { return VxApp::explodeBody(body, pieces); });
}

ES separateBody(BODY* body, VxArray<void*>& lumps)
{
  // The kernel fills a list of ENTITY*, which is a different type from the caller's list of void*,
  // so the pointers are copied one by one.
  VxArray<ENTITY*> entities;
  const ES status = callKernel([&] { return VxApp::separateBody(body, entities); });
  // The lumps are added to what the list already holds: two old entries and three lumps make five.
  // This happens whatever the status is, so look at the status before using the new entries.
  for (ENTITY* entity : entities)
    lumps.append(entity);
  return status;
}

// Both pointers are references and may be different after the call. Copies of them made earlier
// should not be used any more.
ES booleanBodies(VxDb::BoolOperType operation, BODY*& tool, BODY*& blank)
{
  return callKernel([&] { return VxApp::booleanBodies(operation, tool, blank); });
}

ES booleanRegions(VxDb::BoolOperType operation, BODY*& own, BODY*& other)
{
  return callKernel([&] { return VxApp::booleanRegions(operation, own, other); });
}

ES boolStitch(BODY*& blank, BODY*& tool)
{
  return callKernel([&] { return VxApp::boolStitch(blank, tool); });
}

ES stitchSurfaces(BODY*& result, BODY* const* sheets, size_t count, bool flag)
{
  return callKernel([&] { return VxApp::stitchSurfaces(result, sheets, count, flag); });
}

ES stitchToSolid(BODY*& result, BODY* const* sheets, size_t count, bool flag)
{
  return callKernel([&] { return VxApp::stitchToSolid(result, sheets, count, flag); });
}

ES sculptWithSheets(BODY* body, bool flag1, bool flag2, double tolerance, const VxArray<void*>& sheets,
                    const VxArray<int>& flags, BODY*& result)
{
  return callKernel([&] { return VxApp::sculptWithSheets(body, flag1, flag2, tolerance, sheets, flags, result); });
}

// All four pointers are references, the two inputs included, so read them again after the call.
ES sliceBodyBySheet(BODY*& sheet, BODY*& solid, BODY*& one, BODY*& two)
{
  return callKernel([&] { return VxApp::sliceBodyBySheet(sheet, solid, one, two); });
}

ES sectionBody(const BODY* first, const BODY* second, BODY*& section)
{
  return callKernel([&] { return VxApp::sectionBody(first, second, section); });
}

ES sectionByPlane(BODY*& body, const VxGePlane& plane, bool keep, bool& cut, BODY*& section)
{
  // `section` must be null on entry, because afterwards a non-null pointer is the sign that the
  // plane has divided the body. An old pointer would also be lost when the kernel writes its
  // result.
  if (!body || section)
    return Velt::InvalidInput;
  if (!callKernel([&] { return VxModeler::Boolean::sectionBodyByPlane(body, plane, section); }))
    return Velt::KernelFailure;
  // Has to be set before the deletion below resets `section`. If the plane divides the body and
  // `keep` is false, the caller gets `cut` true and `section` null. If the plane misses the body,
  // `cut` is false and the result is still Ok. After an error return `cut` is not written.
  cut = section != nullptr;
  if (!keep && section)
  {
    VxModeler::Base::deleteEntity(section);
    // The pointer belongs to the caller and would otherwise refer to the deleted body.
    section = nullptr;
  }
  return Velt::Ok;
}

ES imprint(BODY* tool, BODY* body, bool flag)
{
  return callKernel([&] { return VxApp::imprint(tool, body, flag); });
}

ES cleanEntity(ENTITY* entity)
{
  return callKernel([&] { return VxApp::cleanEntity(entity); });
}

ES cleanBodyEntities(const VxArray<ENTITY*>& entities)
{
  return callKernel([&] { return VxApp::cleanBodyEntities(entities); });
}

}   // namespace VxDbKel
