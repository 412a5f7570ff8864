#include "dbImpEntity.h"

#include "dbDatabase.h"
#include "dbFile.h"
#include "dbImpEntityNames.h"
#include "dbSymbolTables.h"
#include "entityStyles.h"
#include "giDraw.h"
#include "rxAttributes.h"
#include "vxText.h"

#include <map>
#include <mutex>

VxDbImpEntity::VxDbImpEntity(VxDbEntity* self) : VxDbImpObject(self)
{}

VxDbImpEntity::~VxDbImpEntity() = default;

// --- life in the database

Velt::ErrorStatus VxDbImpEntity::subClose()
{
  if (isGraphicsModified() || isErasing() || isUnErasing())
    clearGraphicsCache();
  if (isModifyingWriteClose() && !isErasing())
    growDrawingExtents();
  return VxDbImpObject::subClose();
}

// The drawing's extents only grow here; they are computed anew before a save.
void VxDbImpEntity::growDrawingExtents()
{
  VxDbDatabase* drawing = database();
  const bool inModel = drawing && ownerId() == drawing->modelSpaceId();
  if (!drawing || ownerId().isNull() || (!inModel && ownerId() != drawing->paperSpaceId()))
    return;
  VxDbExtents own;
  if (geomExtents(own) != Velt::Ok || own.isEmpty())
    return;
  VxDbExtents all =
    inModel ? VxDbExtents(drawing->extmin(), drawing->extmax()) : VxDbExtents(drawing->pextmin(), drawing->pextmax());
  all.addExt(own);
  if (inModel)
  {
    drawing->setExtmin(all.minPoint());
    drawing->setExtmax(all.maxPoint());
  }
  else
  {
    drawing->setPextmin(all.minPoint());
    drawing->setPextmax(all.maxPoint());
  }
}

void VxDbImpEntity::connectToStub(VxDbStub* stub, bool flag)
{
  VxDbImpObject::connectToStub(stub, flag);
  useStylesOfDatabase();
}

Velt::ErrorStatus VxDbImpEntity::applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass)
{
  return VxDbImpObject::applyPartialUndo(filer, recordClass);
}

Velt::ErrorStatus VxDbImpEntity::audit(VxDbAuditInfo* info)
{
  return VxDbImpObject::audit(info);
}

// --- properties

VxCmColor VxDbImpEntity::color() const
{
  return m_names ? VxCmColor(m_color, m_names->colorBook, m_names->color) : VxCmColor(m_color);
}

Velt::ErrorStatus VxDbImpEntity::setColor(const VxCmColor& color, bool, VxDbDatabase*)
{
  assertWriteEnabled();
  keepColor(color);
  setFlags(kColorModified);
  return Velt::Ok;
}

void VxDbImpEntity::keepColor(const VxCmColor& color)
{
  m_color = color.entityColor();
  if (color.hasBookName() && !m_names)
    m_names = std::make_unique<Names>();
  if (m_names)
  {
    m_names->colorBook = color.bookName();
    m_names->color = color.colorName();
  }
}

Velt::ErrorStatus VxDbImpEntity::setColorIndex(UInt16 index, bool doSubents)
{
  VxCmColor color;
  if (const Velt::ErrorStatus status = color.setColorIndex(index))
    return status;
  return VxDbImpEntity::setColor(color, doSubents, nullptr);
}

Velt::ErrorStatus VxDbImpEntity::setLayer(const VxDbObjectId& id, bool, bool allowHidden)
{
  if (DbUtil::isOfOtherDrawing(id, database()) || (!allowHidden && VxDbSymbolUtilities::isHiddenLayer(id)))
    return Velt::InvalidInput;
  assertWriteEnabled();
  m_layer = id;
  setFlags(kLayerModified);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpEntity::setLinetype(const VxDbObjectId& id, bool)
{
  if (DbUtil::isOfOtherDrawing(id, database()))
    return Velt::InvalidInput;
  assertWriteEnabled();
  m_linetype = id;
  setFlags(kGeometryModified);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpEntity::setLinetypeScale(double scale, bool)
{
  if (!(scale > 0))
    return Velt::InvalidInput;
  assertWriteEnabled();
  m_linetypeScale = scale;
  setFlags(kGeometryModified);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpEntity::setLineWeight(VxDb::LineWeight weight, bool)
{
  assertWriteEnabled();
  m_lineWeight = weight;
  setFlags(kGeometryModified);
  return Velt::Ok;
}

const VxString& VxDbImpEntity::plotStyleName() const
{
  static const VxString& none = *new VxString;
  return m_names ? m_names->plotStyle : none;
}

Velt::ErrorStatus VxDbImpEntity::setPlotStyleName(const wchar_t* name, bool)
{
  assertWriteEnabled();
  keepPlotStyle(name);
  return Velt::Ok;
}

void VxDbImpEntity::keepPlotStyle(const VxString& name)
{
  if (!name.isEmpty() && !m_names)
    m_names = std::make_unique<Names>();
  if (m_names)
    m_names->plotStyle = name;
}

Velt::ErrorStatus VxDbImpEntity::setTransparency(const VxCmTransparency& transparency, bool)
{
  assertWriteEnabled();
  m_transparency = transparency;
  setFlags(kColorModified);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpEntity::setVisibility(VxDb::Visibility visibility, bool)
{
  assertWriteEnabled();
  m_visibility = visibility;
  setFlags(kLayerModified);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpEntity::setMaterial(const VxDbObjectId& id, bool)
{
  if (DbUtil::isOfOtherDrawing(id, database()))
    return Velt::InvalidInput;
  assertWriteEnabled();
  m_material = id;
  setFlags(kColorModified);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpEntity::setPropertiesFrom(const VxDbEntity* source, bool doSubents)
{
  if (!source)
    return Velt::InvalidInput;
  const VxDbImpEntity& from = *source->impEntity();
  const EntityStyles styles = EntityStyles{from.layerId(), from.linetypeId(), from.materialId()}.in(database());
  for (const Velt::ErrorStatus status :
       {setColor(from.color(), doSubents, from.database()), setLayer(styles.layer, doSubents, true),
        setLinetype(styles.linetype, doSubents), setLinetypeScale(from.linetypeScale(), doSubents),
        setLineWeight(from.lineWeight(), doSubents), setPlotStyleName(from.plotStyleName(), doSubents),
        setTransparency(from.transparency(), doSubents), setVisibility(from.visibility(), doSubents),
        setMaterial(styles.material, doSubents)})
    if (status)
      return status;
  return Velt::Ok;
}

// --- shape

Velt::ErrorStatus VxDbImpEntity::transformBy(const VxGeMatrix3d&)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpEntity::getTransformedCopy(const VxGeMatrix3d& matrix, VxDbEntity*& copy)
{
  copy = VxDbEntity::cast(self()->clone());
  if (!copy)
    return Velt::NotApplicable;
  const Velt::ErrorStatus status = copy->transformBy(matrix);
  if (status)
  {
    delete copy;
    copy = nullptr;
  }
  return status;
}

void VxDbImpEntity::getEcs(VxGeMatrix3d& matrix)
{
  matrix.setToIdentity();
}

Velt::ErrorStatus VxDbImpEntity::getBlockTransform(VxGeMatrix3d&)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpEntity::explode(VxDbVoidPtrArray&)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpEntity::getPlane(VxGePlane&, VxDb::Planarity& planarity)
{
  planarity = VxDb::kNonPlanar;
  return Velt::NotApplicable;
}

bool VxDbImpEntity::isPlanar()
{
  VxGePlane plane;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  return self()->getPlane(plane, planarity) == Velt::Ok && planarity != VxDb::kNonPlanar;
}

Velt::ErrorStatus VxDbImpEntity::geomExtents(VxDbExtents&)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpEntity::getThickness(double& thickness, VxGeVector3d&)
{
  thickness = 0.0;
  return Velt::InvalidInput;
}

Velt::ErrorStatus VxDbImpEntity::setThickness(double)
{
  return Velt::InvalidInput;
}

Velt::ErrorStatus VxDbImpEntity::intersectWith(const VxDbEntity*, VxDb::Intersect, VxGePoint3dArray&, Int64, Int64)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpEntity::intersectWith(const VxDbEntity*, VxDb::Intersect, const VxGePlane&, VxGePoint3dArray&,
                                               Int64, Int64)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpEntity::getGelibCurve(VxGeCurve3d*& curve, const VxGeTol&)
{
  curve = nullptr;
  return Velt::NotApplicable;
}

// --- parts

VxDbEntity* VxDbImpEntity::subentPtr(const VxDbFullSubentPath&)
{
  return nullptr;
}

Velt::ErrorStatus VxDbImpEntity::getSubentPathsAtGsMarker(int, Int64, const VxGePoint3d&, const VxGeMatrix3d&,
                                                          int& count, VxDbFullSubentPath*& paths, int,
                                                          const VxDbObjectId*)
{
  count = 0;
  paths = nullptr;
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpEntity::getGsMarkersAtSubentPath(const VxDbFullSubentPath&, VxArray<Int64>& markers)
{
  markers.removeAll();
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpEntity::getSubentClassId(const VxDbFullSubentPath&, GUID*)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpEntity::getSubentPathGeomExtents(const VxDbFullSubentPath&, VxDbExtents&)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpEntity::deleteSubentPaths(const VxArray<VxDbFullSubentPath>&)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpEntity::transformSubentPathsBy(const VxArray<VxDbFullSubentPath>&, const VxGeMatrix3d&)
{
  return Velt::NotApplicable;
}

// --- snaps and grips

Velt::ErrorStatus VxDbImpEntity::getOsnapPoints(int, Int64, const VxGePoint3d&, const VxGePoint3d&, const VxGeMatrix3d&,
                                                VxGePoint3dArray&, VxArray<int>&, const VxGeMatrix3d&)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpEntity::getGripPoints(VxArray<VxDbGripData*>&, double, int, const VxGeVector3d&, int)
{
  return Velt::NothingToOffer;
}

Velt::ErrorStatus VxDbImpEntity::getGripPoints(VxGePoint3dArray&, VxArray<int>&, VxArray<int>&)
{
  return Velt::NotApplicable;
}

// Whichever point is dragged, the whole entity moves.
Velt::ErrorStatus VxDbImpEntity::moveGripPoints(const VxArray<void*>&, const VxGeVector3d& offset, int)
{
  return self()->transformBy(VxGeMatrix3d::translation(offset));
}

Velt::ErrorStatus VxDbImpEntity::moveGripPoints(const VxArray<int>&, const VxGeVector3d& offset)
{
  return self()->transformBy(VxGeMatrix3d::translation(offset));
}

Velt::ErrorStatus VxDbImpEntity::getStretchPoints(VxGePoint3dArray& points)
{
  VxArray<int> snapModes, geomIds;
  return getGripPoints(points, snapModes, geomIds);
}

Velt::ErrorStatus VxDbImpEntity::moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  return moveGripPoints(indices, offset);
}

void VxDbImpEntity::gripStatus(VxDb::GripStat)
{}

Velt::ErrorStatus VxDbImpEntity::getGripEntityUCS(const void*, VxGeVector3d&, VxGePoint3d&, VxGeVector3d&)
{
  return Velt::NothingToOffer;
}

Velt::ErrorStatus VxDbImpEntity::getGripPointsAtSubentPath(const VxDbFullSubentPath&, VxArray<VxDbGripData*>&, double,
                                                           int, const VxGeVector3d&, int)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpEntity::moveGripPointsAtSubentPaths(const VxArray<VxDbFullSubentPath>&, const VxArray<void*>&,
                                                             const VxGeVector3d&, int)
{
  return Velt::NotApplicable;
}

void VxDbImpEntity::subentGripStatus(VxDb::GripStat, const VxDbFullSubentPath&)
{}

void VxDbImpEntity::dragStatus(VxDb::DragStat)
{}

bool VxDbImpEntity::cloneMeForDragging()
{
  return true;
}

bool VxDbImpEntity::hideMeForDragging()
{
  return false;
}

// --- display

bool VxDbImpEntity::subUsesGraphicsCache()
{
  return self()->usesGraphicsCache();
}

// Returns the localised name of the class. Callers keep the text, so it is never freed.
const wchar_t* VxDbImpEntity::descriptionText()
{
  static std::mutex& lock = *new std::mutex;
  static auto& names = *new std::map<const VxRxClass*, VxString>;
  VxRxClass* const cls = self()->isA();
  const std::lock_guard guard(lock);
  VxString& name = names[cls];
  const auto* const localized =
    static_cast<const VxRxLocalizedNameAttribute*>(cls->attributes().get(VxRxLocalizedNameAttribute::desc()));
  if (name.isEmpty() && !(localized && vxResourceText(localized->id(), name)))
    name = cls->name();
  return name;
}

void VxDbImpEntity::list()
{
  vxutPrintf(L"%s\n", descriptionText());
}

void VxDbImpEntity::saveAs(VxGiWorldDraw* draw, int)
{
  self()->worldDraw(draw);
}

UInt32 VxDbImpEntity::setAttributes(VxGiDrawableTraits* traits)
{
  if (traits)
  {
    traits->setTrueColor(m_color);
    traits->setLayer(m_layer);
    traits->setLinetype(m_linetype);
    traits->setLinetypeScale(m_linetypeScale);
    traits->setLineWeight(m_lineWeight);
    traits->setMaterial(m_material);
  }
  return VxDbImpObject::setAttributes(traits);
}
