// Conversion of any surface to NURBS surfaces, one for each face. They take over the properties of the surface, and colour
// and material of the face if it has its own.

#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbSymbolTables.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelSolid.h"
#include "kelSurf.h"
#include "kelTopo.h"
#include "nurbs/dbImpNurbSurface.h"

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
  // These come first so that copyColorAndMaterial can later replace them with what the face has of
  // its own.
  surface->setPropertiesFrom(&original, true);
  return surface;
}

// Gives the surface the face's own colour, material and mapper, if any. `drawing` is where the material's handle is valid.
ErrorStatus copyColorAndMaterial(const FACE* face, VxDbDatabase* drawing, VxDbNurbSurface& surface)
{
  VxCmColor color;
  if (!VxDbKel::getColor(face, color))
    surface.imp()->setColor(color, true, nullptr);
  VxDbHandle handle;
  if (!VxDbKel::getMaterial(face, handle))
  {
    // A handle means nothing without a database, so this ends the whole conversion. A handle that
    // the database does not know is passed over, and the original's material stays.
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

ErrorStatus surfacesOfFaces(const VxArray<FACE*>& faces, const VxDbSurface& original, VxDbDatabase* drawing,
                            std::vector<NurbSurfaceOwner>& surfaces)
{
  for (FACE* face : faces)
  {
    BODY* body = nullptr;
    if (const ErrorStatus status = VxModeler::VxApp::createBodyFromFaces(body, &face, 1, false, true))
      return status;
    // Stored before the attributes are read: if that fails, the caller's vector still owns the
    // piece and frees it.
    surfaces.push_back(nurbSurfaceOf(KelOwner<BODY>(body), original));
    if (const ErrorStatus status = copyColorAndMaterial(face, drawing, *surfaces.back()))
      return status;
  }
  return Velt::Ok;
}

}   // namespace

ErrorStatus VxDbImpSurface::convertToNurbSurface(VxArray<VxDbNurbSurface*>& surfaces)
{
  if (VxDbNurbSurface::cast(self()) || isNull())
    return Velt::InvalidInput;
  // Conversion to splines changes the body, so it is done on a copy and this surface keeps its
  // shape.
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
  else if (const ErrorStatus status = surfacesOfFaces(faces, *publicSelf(), ownOrWorkingDatabase(this), made))
    return status;
  // Handed over after the last step that can fail, so the caller gets either all surfaces, which
  // it then owns, or none.
  for (NurbSurfaceOwner& surface : made)
    surfaces.append(surface.release());
  return Velt::Ok;
}

// This object keeps the first face; the others become new entities in the same block. With three
// faces, pieces 2 and 1 are posted and piece 0 replaces the body here. Fewer than two faces change
// nothing.
ErrorStatus VxDbImpNurbSurface::splitIntoFaces()
{
  std::vector<NurbSurfaceOwner> pieces;
  {
    // The faces belong to the locked body, so the pieces are made within the lock; it ends before
    // the body is replaced below.
    const VxDbKelBodyLockGuard lock(*this);
    VxArray<FACE*> faces;
    if (lock.body())
      VxModeler::Query::getAllFaces(lock.body(), faces, false);
    if (faces.length() < 2)
      return Velt::Ok;
    if (const ErrorStatus status = surfacesOfFaces(faces, *publicSelf(), ownOrWorkingDatabase(this), pieces))
      return status;
  }
  const VxDbObjectPointer<VxDbBlockTableRecord> block(publicSelf()->ownerId(), VxDb::kForWrite);
  if (!block)
    return block.status();
  VxArray<VxDbObjectId> posted;
  for (size_t i = pieces.size() - 1; i > 0; --i)
  {
    if (const ErrorStatus status = block->appendVxDbEntity(pieces[i].get()))
    {
      // Takes back the pieces already posted, which are closed and can be opened again. The one
      // that failed is still owned by the vector.
      for (const VxDbObjectId& id : posted)
        VxDbObjectPointer<VxDbEntity>(id, VxDb::kForWrite)->erase();
      return status;
    }
    posted.append(pieces[i]->objectId());
    pieces[i].release()->close();
  }
  // Comes last, so that a failure above leaves this surface whole.
  return setDoubleSidedBody(pieces[0]->imp()->copyBody());
}
