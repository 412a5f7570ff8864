// Drawing of bodies. The kernel draws a body from graphics that the entity caches. Silhouettes depend on the view, so they are
// drawn for each viewport, if the working database asks for them.
//
// A draw on another thread must not access the database. What it needs is in a record that prepareForParallelDraw has written:
//
//   Bool live section   soft pointer material   Int32 grip size   UInt32 colour
//
// Derived classes write their own data in front of this, and read it before they call the base class.

#include "dbImpModelerGeometry.h"

#include "dbDatabase.h"
#include "dbFiler.h"
#include "giDraw.h"
#include "hostHelpers.h"
#include "liveCuts.h"

#include <algorithm>

namespace {

// Returns the drawing whose settings apply: the working one, else the one that is drawn, else the entity's own.
VxDbDatabase* decidingDatabase(VxGiCommonDraw& draw, VxDbDatabase* own)
{
  if (VxDbDatabase* const working = workingDatabase())
    return working;
  VxDbDatabase* const drawn = draw.context() ? draw.context()->database() : nullptr;
  return drawn ? drawn : own;
}

// True for classes that are drawn by the functions of this file alone. A class derived from them may draw more, so it does not
// count.
bool isDrawnByBodyAlone(const VxRxClass& shown)
{
  static const wchar_t* const names[] = {L"VxDb3dSolid",         L"VxDbRegion",          L"VxDbBody",
                                         L"VxDbExtrudedSurface", L"VxDbLoftedSurface",   L"VxDbNurbSurface",
                                         L"VxDbPlaneSurface",    L"VxDbRevolvedSurface", L"VxDbSweptSurface"};
  return std::any_of(std::begin(names), std::end(names),
                     [&](const wchar_t* name) { return VxString(name) == shown.name(); });
}

}   // namespace

VxDbDwgFiler* VxDbImpModelerGeometry::parallelRecord(VxGiCommonDraw& draw)
{
  VxGiContext* const context = draw.context();
  VxRxObject* const extension = context ? context->queryX(VxGiContextParallelDrawPE::desc()) : nullptr;
  return extension ? static_cast<VxGiContextParallelDrawPE*>(extension)->record(context) : nullptr;
}

// Returns the properties that can be read on any thread.
BodyLook VxDbImpModelerGeometry::settledLook() const
{
  BodyLook look;
  look.stylesOwner = isResident() ? objectId() : m_originalObject;
  look.hasTwoSides = m_drawOption != 0;
  look.analysis = m_analysisType;
  look.lines = ownLines();
  return look;
}

BodyLook VxDbImpModelerGeometry::drawnLook() const
{
  BodyLook look = settledLook();
  look.color = color().entityColor();
  if (materialId().isValid())
    look.material = materialId();
  look.gripSize = currentGripSize();
  return look;
}

UInt32 VxDbImpModelerGeometry::setAttributes(VxGiDrawableTraits* traits)
{
  UInt32 flags = VxDbImpEntity::setAttributes(traits) | VxGiDrawable::kRegenTypeDependent;
  if (traits)
    traits->setShared(true);
  const bool isCut = isInLiveSection(*this);
  if (!isCut)
    forgetLiveCut(*this);
  if (isDrawnByBodyAlone(*self()->isA()) && !isCut)
    flags |= VxGiDrawable::kParallelDraw;
  return flags;
}

bool VxDbImpModelerGeometry::prepareForParallelDraw(VxDbDwgFiler* record)
{
  const BodyLook look = drawnLook();
  record->writeBool(isInLiveSection(*this));
  record->writeSoftPointerId(look.material);
  record->writeInt32(look.gripSize);
  record->writeUInt32(look.color.getRGBM());
  return true;
}

bool VxDbImpModelerGeometry::worldDraw(VxGiWorldDraw* draw)
{
  VxDbImpEntity::worldDraw(draw);
  const VxDbKelBodyLockGuard lock(*this);
  if (!lock.body() && !(hostInternalServices() && hostInternalServices()->transformOption()))
    return true;
  VxDbDatabase* const drawing = decidingDatabase(*draw, database());
  if (!drawing)
    return false;

  BodyLook look = settledLook();
  bool isCut = !draw->isDragging();
  if (VxDbDwgFiler* const record = parallelRecord(*draw))
  {
    UInt32 color = 0;
    record->readBool(isCut);
    record->readSoftPointerId(look.material);
    record->readInt32(look.gripSize);
    record->readUInt32(color);
    look.color.setRGBM(color);
  }
  else
    look = drawnLook();
  isCut = isCut && !draw->isDragging() && drawLiveCut(draw, look.gripSize);
  if (!isCut)
  {
    m_drawnAsLiveSection = false;
    if (lock.body())
      m_stored.inMemory().worldDraw(*draw, look, drawing);
  }
  return draw->regenType() == VxGi::kEdgesForAllViews || isCut || !drawing->dispSilh();
}

void VxDbImpModelerGeometry::viewportDraw(VxGiViewportDraw* draw)
{
  VxDbDatabase* const drawing = decidingDatabase(*draw, database());
  if (!drawing || !drawing->dispSilh())
    return;
  const VxDbKelBodyLockGuard lock(*this);
  BodyLook look = settledLook();
  look.color = color().entityColor();
  m_stored.inMemory().viewportDraw(*draw, look, drawing);
}
