// Any surface as NURBS surfaces, one for each face. They look like the surface, or like the face where that has a look of
// its own.

#include "dbDatabase.h"
#include "dbImpNurbSurface.h"
#include "giStyle.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelSolid.h"
#include "kelSurf.h"
#include "kelTopo.h"

using Velt::ErrorStatus;

namespace {

using NurbSurfaceOwner = std::unique_ptr<VxDbNurbSurface>;

NurbSurfaceOwner nurbSurfaceOf(KelOwner<BODY> body, const VxDbSurface& original)
{
  auto surface = std::make_unique<VxDbNurbSurface>();
  surface->imp()->setDoubleSidedBody(std::move(body));
  if (FACE* const face = surface->imp()->splineFace())
    if (const VxModeler::Topo::VxKelSplineFace spline(face); spline.isPeriodicU() || spline.isPeriodicV())
      surface->imp()->markNewPeriodicForm();
  surface->setPropertiesFrom(&original, true);
  return surface;
}

// What the face has of its own. Materials are found in the drawing that its handle belongs to.
ErrorStatus wearLookOf(const FACE* face, VxDbDatabase* drawing, VxDbNurbSurface& surface)
{
  VxCmColor color;
  if (!VxDbKel::getColor(face, color))
    surface.imp()->setColor(color, true, nullptr);
  VxDbHandle handle;
  if (!VxDbKel::getMaterial(face, handle))
  {
    if (!drawing)
      return Velt::NoDatabase;
    VxDbObjectId material;
    if (!drawing->getVxDbObjectId(material, false, handle))
      surface.imp()->setMaterial(material, true);
  }
  VxGiMapper mapper;
  if (!VxDbKel::getMaterialMapper(face, mapper))
    surface.imp()->setMaterialMapper(mapper, true);
  return Velt::Ok;
}

}   // namespace

ErrorStatus VxDbImpSurface::convertToNurbSurface(VxArray<VxDbNurbSurface*>& surfaces)
{
  if (VxDbNurbSurface::cast(self()) || isNull())
    return Velt::InvalidInput;
  KelOwner<BODY> copy = copyBody();
  if (!copy)
    return Velt::KernelFailure;
  VxArray<FACE*> faces;
  if (const ErrorStatus status = VxModeler::VxApp::convertToSpline(copy.get()))
    return status;
  if (const ErrorStatus status = VxModeler::Query::getAllFaces(copy.get(), faces, false))
    return status;

  std::vector<NurbSurfaceOwner> made;
  if (faces.length() == 1)
    made.push_back(nurbSurfaceOf(std::move(copy), *publicSelf()));
  else
    for (FACE* face : faces)
    {
      BODY* body = nullptr;
      if (const ErrorStatus status = VxModeler::VxApp::createBodyFromFaces(body, &face, 1, false, true))
        return status;
      made.push_back(nurbSurfaceOf(KelOwner<BODY>(body), *publicSelf()));
      if (const ErrorStatus status = wearLookOf(face, databaseAtHand(this), *made.back()))
        return status;
    }
  for (NurbSurfaceOwner& surface : made)
    surfaces.append(surface.release());
  return Velt::Ok;
}
