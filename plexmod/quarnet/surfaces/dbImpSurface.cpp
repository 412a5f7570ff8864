/*
 * Holds what all kinds of surfaces share: display settings, replacing and measuring the body,
 * filing, and the texts shown to the user. The body setters build on each other: setOwnShape calls
 * setRebuiltBody, which keeps the looks of the parts and calls setDoubleSidedBody, which converts
 * and stores the sheet. finishManualEdit and finishShapeChange take the status of a finished
 * change, pass an error through, and otherwise bring the associative actions into line with the
 * new shape.
 */
#include "dbImpSurface.h"

#include "assoc/actions/dbAssocImpliedSurfaceOrSolidActionBody.h"
#include "assoc/actions/dbAssocRestoreEntityStateActionBody.h"
#include "assoc/dbAssocSurfaceActionBody.h"
#include "assocManager.h"
#include "dbDatabase.h"
#include "dbDxf.h"
#include "dbOpen.h"
#include "hostHelpers.h"
#include "kelMeasure.h"
#include "kelSave.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "naming/partLooks.h"

using Velt::ErrorStatus;

VxDbImpSurface::VxDbImpSurface(VxDbEntity* self) : VxDbImpModelerGeometry(self)
{
  setDrawOption(1);
  // Without a working drawing the densities keep the defaults of their members.
  if (const VxDbDatabase* const drawing = workingDatabase())
  {
    m_uDensity = static_cast<UInt16>(drawing->surfu());
    m_vDensity = static_cast<UInt16>(drawing->surfv());
  }
}

// --- settings

template<class T>
ErrorStatus VxDbImpSurface::changeSetting(T& setting, T value)
{
  // Write access is claimed before the field changes. No new body is set, yet the geometry is
  // flagged as modified, as the setting affects how it is shown.
  assertWriteEnabled();
  setting = value;
  setFlags(kGeometryModified);
  return Velt::Ok;
}

ErrorStatus VxDbImpSurface::setUIsolineDensity(UInt16 density)
{
  return changeSetting(m_uDensity, density);
}

ErrorStatus VxDbImpSurface::setVIsolineDensity(UInt16 density)
{
  return changeSetting(m_vDensity, density);
}

ErrorStatus VxDbImpSurface::setWireframeType(VxDbSurface::WireframeType type)
{
  // An unchanged type needs no write access and sets no flag; the density setters make no such
  // test.
  return type == m_wireframeType ? Velt::Ok : changeSetting(m_wireframeType, type);
}

// --- the body

ErrorStatus VxDbImpSurface::setKELBody(ENTITY* body, bool deleteOld)
{
  // This is asked before anything is replaced, because both flags of the write access depend on
  // whether the surface had a body.
  const bool hasBody = !isNull();
  assertWriteEnabled(hasBody, hasBody);
  // A rejected entity leaves the old body in place. The test also makes the cast to BODY below
  // valid.
  if (!body || !VxModeler::Query::isEntityBody(body))
    return Velt::InvalidInput;
  // Here the caller wants the old body to live on, so the surface lets go of it before takeOver
  // puts the new one in its place.
  if (!deleteOld)
    dropKelBody();
  const ErrorStatus status = takeOver(static_cast<BODY*>(body));
  if (!status)
    setNamingCheckMark();
  return status;
}

ErrorStatus VxDbImpSurface::setDoubleSidedBody(KelOwner<BODY> body)
{
  if (!body)
    return Velt::InvalidInput;
  // The sheet is converted while it is still owned here, so the surface never holds the
  // unconverted body.
  VxModeler::Topo::convertToDoubleSidedSheet(body.get());
  setBody(std::move(body));
  setNamingCheckMark();
  return Velt::Ok;
}

ErrorStatus VxDbImpSurface::setRebuiltBody(KelOwner<BODY> body)
{
  {
    // The looks must be read while the former body is still there, and the inner block ends its
    // lock before setDoubleSidedBody replaces it.
    const VxDbKelBodyLockGuard former(*this);
    copyPartLooks(former.body(), body.get());
  }
  return setDoubleSidedBody(std::move(body));
}

// For a shape that the surface has computed itself. The implied action is notified only after
// success, while finishShapeChange runs either way and hands back an error unchanged.
ErrorStatus VxDbImpSurface::setOwnShape(KelOwner<BODY> body)
{
  const ErrorStatus status = setRebuiltBody(std::move(body));
  if (!status)
    VxDbAssocImpliedSurfaceOrSolidActionBody::notifyAboutControlledEntityJustEvaluated(self());
  return finishShapeChange(status);
}

bool VxDbImpSurface::isReproducible()
{
  if (!publicSelf()->creationActionBodyId().isNull())
    return true;   // the action can build the body again
  // The rebuild runs on a clone, so this surface and its body stay untouched whatever comes of it.
  // A clone that cannot rebuild its body makes the answer false.
  const std::unique_ptr<VxDbSurface> copy(VxDbSurface::cast(self()->clone()));
  if (!copy || copy->imp()->regenerateBody())
    return false;
  const KelOwner<BODY> now = copyBody(), anew = copy->imp()->copyBody();
  auto difference = VxModeler::Debug::EntityDiffType::changed;
  // Two missing bodies count as equal and a single missing one as a difference. Two present bodies
  // are compared by way of the checksum of the new one.
  return (!now && !anew) ||
         (now && anew &&
          VxModeler::Debug::areSameEntities(*now, VxModeler::Debug::getEntityCheckSum(*anew), difference));
}

ErrorStatus VxDbImpSurface::finishManualEdit(ErrorStatus status)
{
  // Actions left in control could overwrite the edit at their next evaluation, so they are
  // removed. During an evaluation they must stay, since the change may come from one of them.
  if (!status && isResident() && !VxDbAssocManager::isActionEvaluationInProgress(database()))
    VxDbAssocAction::removeActionsControllingObject(objectId());
  return status;
}

ErrorStatus VxDbImpSurface::finishShapeChange(ErrorStatus status)
{
  // A surface outside a drawing has no object id through which an action could be updated.
  if (status || !isResident())
    return status;
  return VxDbAssocRestoreEntityStateActionBody::updateFromExplicitlyChangedEntity(objectId());
}

std::unique_ptr<VxDbSurface> VxDbImpSurface::plainSurfaceOf(KelOwner<BODY> body)
{
  auto surface = std::make_unique<VxDbSurface>();
  // A null body is refused here without notice, and the caller gets a surface that has no body.
  surface->imp()->setDoubleSidedBody(std::move(body));
  return surface;
}

// Gives a VxDbSurface with the same look and shape but without the inputs of a derived class, such
// as a profile. The fields are copied one by one, so a new field of this class that a plain
// surface should keep has to be added here.
std::unique_ptr<VxDbSurface> VxDbImpSurface::plainCopy()
{
  auto copy = std::make_unique<VxDbSurface>();
  VxDbImpSurface& plain = *copy->imp();
  plain.setPropertiesFrom(self(), true);
  plain.m_uDensity = m_uDensity;
  plain.m_vDensity = m_vDensity;
  plain.m_wireframeType = m_wireframeType;
  plain.m_highlightedInputs = m_highlightedInputs;
  plain.setBody(copyBody());
  return copy;
}

// --- shape

ErrorStatus VxDbImpSurface::getPerimeter(double& perimeter)
{
  perimeter = 0;
  const VxDbKelBodyLockGuard lock(*this);
  // A surface without a body has a perimeter of 0 and counts as a success; only a failed
  // measurement is an error.
  return !lock.body() || VxModeler::Analyze::length(lock.body(), perimeter) ? Velt::Ok : Velt::KernelFailure;
}

// Returns the plane in which all faces lie. If there is none, the planarity is kNonPlanar and the status Ok.
ErrorStatus VxDbImpSurface::getPlane(VxGePlane& plane, VxDb::Planarity& planarity)
{
  // Set before the first return, so the caller finds a defined value even after an error. The
  // plane is written only when all faces have passed.
  planarity = VxDb::kNonPlanar;
  const VxDbKelBodyLockGuard lock(*this);
  if (!lock.body())
    return Velt::InvalidInput;
  VxArray<FACE*> faces;
  if (const ErrorStatus status = VxModeler::Query::getAllFaces(lock.body(), faces, false))
    return status;
  if (faces.isEmpty())
    return Velt::InvalidInput;
  VxGePlane first;
  for (int i = 0; i < faces.length(); ++i)
  {
    VxGePoint3d point;
    VxGeVector3d normal;
    if (!VxModeler::Topo::VxKelFace(faces[i]).isPlanar(&point, &normal))
      return Velt::Ok;
    const VxGePlane next(point, normal);
    // It is enough to compare with the first face. Of three faces at z = 0, z = 0 and z = 1 the
    // last is parallel but not coplanar, so the result is non-planar.
    if (i == 0)
      first = next;
    else if (!next.isCoplanarTo(first))
      return Velt::Ok;
  }
  plane = first;
  planarity = VxDb::kPlanar;
  return Velt::Ok;
}

bool VxDbImpSurface::isPlanar()
{
  VxGePlane plane;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  // An error, such as a missing body, also counts as not planar.
  return !getPlane(plane, planarity) && planarity == VxDb::kPlanar;
}

// --- filing. Drawings keep no wireframe type; copies and the undo log do.

bool VxDbImpSurface::carriesFields(VxDb::FilerType type)
{
  return type != VxDb::kIdXlateFiler && type != VxDb::kIdFiler && type != VxDb::kPurgeFiler;
}

ErrorStatus VxDbImpSurface::dwgOutFields(VxDbDwgFiler* filer)
{
  // While packing, only the fields of this class are written and the part of the base class is
  // left out.
  const ErrorStatus status = m_isPacking ? ErrorStatus(Velt::Ok) : VxDbImpModelerGeometry::dwgOutFields(filer);
  if (status || !carriesFields(filer->filerType()))
    return status;
  filer->writeUInt16(m_uDensity);
  filer->writeUInt16(m_vDensity);
  // dwgInFields uses the same condition. The two must stay alike, or the reader would take the
  // next value for this byte or leave the byte unread.
  if (filer->filerType() != VxDb::kFileFiler || m_isPacking)
    filer->writeUInt8(static_cast<UInt8>(m_wireframeType));
  return filer->filerStatus();
}

ErrorStatus VxDbImpSurface::dwgInFields(VxDbDwgFiler* filer)
{
  const ErrorStatus status = m_isPacking ? ErrorStatus(Velt::Ok) : VxDbImpModelerGeometry::dwgInFields(filer);
  if (status || !carriesFields(filer->filerType()))
    return status;
  filer->readUInt16(m_uDensity);
  filer->readUInt16(m_vDensity);
  if (filer->filerType() != VxDb::kFileFiler || m_isPacking)
  {
    UInt8 type = 0;
    filer->readUInt8(type);
    // A byte other than kIsoparms is read as kIsolines, so the field cannot get a value outside
    // these two.
    m_wireframeType = type == VxDbSurface::kIsoparms ? VxDbSurface::kIsoparms : VxDbSurface::kIsolines;
  }
  else if (!filer->filerStatus() && isReading())
    recomposeFromPlainSurface();   // if this fails, the surface stays a plain one
  return filer->filerStatus();
}

namespace {

// In DXF, group 100 carries the subclass marker, and 71 and 72 carry 16-bit integers.
enum Group { ClassName = 100, UDensity = 71, VDensity = 72 };
const wchar_t* const kSubclassMarker = L"VxDbSurface";

}   // namespace

ErrorStatus VxDbImpSurface::dxfOutFields(VxDbDxfFiler* filer)
{
  if (const ErrorStatus status = VxDbImpModelerGeometry::dxfOutFields(filer))
    return status;
  filer->writeItem(ClassName, kSubclassMarker);
  // The group holds a signed number, so a density of 40000 goes out as -25536. The cast back in
  // dxfInFields turns it into 40000 again.
  filer->writeItem(UDensity, static_cast<Int16>(m_uDensity));
  return filer->writeItem(VDensity, static_cast<Int16>(m_vDensity));
}

// Reads the groups in any order.
ErrorStatus VxDbImpSurface::dxfInFields(VxDbDxfFiler* filer)
{
  constexpr int kUnexpectedGroup = 9004;
  if (VxDbImpModelerGeometry::dxfInFields(filer) || !filer->atSubclassData(kSubclassMarker))
    return filer->filerStatus();
  resbuf item;
  while (!filer->readItem(&item))
  {
    // Null if the item holds no Int16. A density group with such a value is then treated like an
    // unexpected one.
    const Int16* const density = item.get<Int16>();
    if (item.type == UDensity && density)
      m_uDensity = static_cast<UInt16>(*density);
    else if (item.type == VDensity && density)
      m_vDensity = static_cast<UInt16>(*density);
    else
    {
      // The item goes back so that the reader of the next class finds its marker. Any other group
      // also sets an error and ends the reading.
      filer->pushBackItem();
      if (item.type == ClassName)   // the marker of the next class, at which only some filers stop by themselves
        break;
      filer->setError(Velt::FilerError, loadResourceString(kUnexpectedGroup).c_str(), item.type);
      return Velt::ForeignGroup;
    }
  }
  return filer->filerStatus();
}

// --- texts for the user

const wchar_t* VxDbImpSurface::descriptionText()
{
  // Being static, the texts are loaded once, at the first call, and the returned pointers stay
  // valid after the function has ended.
  static const struct
  {
    const wchar_t* action;
    VxString text;
  } kinds[] = {{L"VxDbAssocPatchSurfaceActionBody", loadResourceString(15762)},
               {L"VxDbAssocOffsetSurfaceActionBody", loadResourceString(15763)},
               {L"VxDbAssocFilletSurfaceActionBody", loadResourceString(15766)}};
  const VxDbObjectId maker = publicSelf()->creationActionBodyId();
  for (const auto& kind : kinds)
    if (isObjectOfClass(maker, kind.action))
      return kind.text.c_str();
  return VxDbImpModelerGeometry::descriptionText();
}

// If an action made the surface, that action lists it, because it knows more about it.
void VxDbImpSurface::list()
{
  // The opened action lives only as long as the if statement, so it is closed again before
  // listAssociativity opens it for itself.
  if (const VxDbObjectPointer<VxDbAssocSurfaceActionBody> maker(publicSelf()->creationActionBodyId()); maker)
    maker->list();
  else
    listSurfaceCommon();
  listAssociativity();
}

// Separate from list, so that extruded and revolved surfaces can put their own lines between this
// part and the associativity.
void VxDbImpSurface::listSurfaceCommon()
{
  enum TextId { Isolines = 15760, UDensityText = 9303, VDensityText = 9304 };
  VxDbImpModelerGeometry::list();
  printText(Isolines, L"");
  printText(UDensityText, L"", m_uDensity);
  printText(VDensityText, L"", m_vDensity);
  listBox({8080, 8081, 8082, 8083, 8079});
}

void VxDbImpSurface::listAssociativity()
{
  enum TextId { Associative = 15744, NotAssociative = 15745, Trims = 15749 };
  const VxDbObjectPointer<VxDbAssocSurfaceActionBody> maker(publicSelf()->creationActionBodyId());
  // A surface whose action is semi-associative or suppressed is listed as not associative,
  // although the action exists.
  const bool follows = maker && !maker->isSemiAssociative() && maker->status() != VxDbAssocStatus::suppressed;
  printText(follows ? Associative : NotAssociative, L"");

  VxArray<VxDbObjectId> edits;
  publicSelf()->modificationActionBodyIds(edits);
  int trims = 0;
  // Each match adds 1, so three edits of which two are trims give 2.
  for (const VxDbObjectId& edit : edits)
    trims += isObjectOfClass(edit, L"VxDbAssocTrimSurfaceActionBody");
  printText(Trims, L"", trims);
}

// --- what the database calls

ErrorStatus VxDbImpSurface::getSubentClassId(const VxDbFullSubentPath&, GUID* id)
{
  // The path is ignored: every subentity reports the same class id.
  if (!id)
    return Velt::NullOutput;
  *id = {0x6F3AC208, 0xDF4E, 0x49F8, {0xB2, 0x20, 0xBD, 0xF6, 0xE4, 0xAC, 0x8D, 0x89}};
  return Velt::Ok;
}

// Draws a stand-in only for releases that do not know the class.
void VxDbImpSurface::saveAs(VxGiWorldDraw* draw, int type)
{
  constexpr int kFirstWithClass = 6;
  if (type < kFirstWithClass)
    VxDbImpModelerGeometry::saveAs(draw, type);
}
