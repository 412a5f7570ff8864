/*
 * Forwards the general properties of a part to the entity it belongs to and publishes them as
 * members. The getters that report a status go through entity() and give WrongClass if it is null.
 * One template builds the same table of members for both classes defined here, and the only
 * difference between them is a condition on setting the colour. Each makeMembers function hands
 * that table to the builder.
 */
#include "partOfEntity.h"

#include "dbEntity.h"
#include "dbHyperlink.h"
#include "meshSubEntities.h"
#include "moduleProperty.h"
#include "solidSubEntities.h"
#include "vxHeap.h"

using Velt::ErrorStatus;

// --- general properties, taken from the entity

namespace {

// T is deduced both from the getter's return type and from the output argument, so the two types
// must match exactly. Without an entity the output keeps its old value.
template<class T>
ErrorStatus ask(const VxDbEntity* entity, T (VxDbEntity::*read)() const, T& value)
{
  if (!entity)
    return Velt::WrongClass;
  value = (entity->*read)();
  return Velt::Ok;
}

}   // namespace

ErrorStatus PartOfEntity::getColor(VxCmColor& color) const
{
  return ask(entity(), &VxDbEntity::color, color);
}
ErrorStatus PartOfEntity::setColor(const VxCmColor& color)
{
  // Colours the whole entity, not just this part. A class whose parts have a colour of their own
  // has to override this.
  return entity() ? entity()->setColor(color) : Velt::WrongClass;
}
ErrorStatus PartOfEntity::getLayer(VxDbObjectId& id) const
{
  return ask(entity(), &VxDbEntity::layerId, id);
}
ErrorStatus PartOfEntity::getLinetype(VxDbObjectId& id) const
{
  return ask(entity(), &VxDbEntity::linetypeId, id);
}
ErrorStatus PartOfEntity::getLinetypeScale(double& scale) const
{
  return ask(entity(), &VxDbEntity::linetypeScale, scale);
}
wchar_t* PartOfEntity::getPlotStyleName() const
{
  // Gives the caller a buffer of its own, so the result does not depend on the lifetime of the
  // string it was copied from.
  return entity() ? vxStrdup(entity()->plotStyleName().c_str()) : nullptr;
}
ErrorStatus PartOfEntity::getLineWeight(VxDb::LineWeight& weight) const
{
  return ask(entity(), &VxDbEntity::lineWeight, weight);
}

ErrorStatus PartOfEntity::getHyperlink(VxDbHyperlink*& link) const
{
  // Cleared first, so that a caller never sees an old pointer when one of the early returns is
  // taken.
  link = nullptr;
  if (!entity())
    return Velt::WrongClass;
  auto* const links = vxrxCast<VxDbEntityHyperlinkPE>(entity()->queryX(VxDbEntityHyperlinkPE::desc()));
  // An entity without the hyperlink extension simply has no link, which is a success with a null
  // result and not an error.
  if (!links)
    return Velt::Ok;
  VxDbHyperlinkCollection* found = nullptr;
  const ErrorStatus status = links->getHyperlinkCollection(entity(), found, false, true);
  const std::unique_ptr<VxDbHyperlinkCollection> collection(found);   // deletes the collection, but not the links in it
  if (!status && found)
    link = found->item(0);
  return status;
}

// --- members

QUARNET_DEFINE_CLASS(VxDbGeneralSubEntity)
QUARNET_DEFINE_CLASS(VxDbModelerGeometrySubEntity)

namespace {

constexpr const wchar_t* kGeneral = L"General";

// Turns the buffer from getPlotStyleName, which has to be freed, into a string value that a member
// can return. A null name becomes an empty string.
template<class Part>
VxString plotStyleName(const Part& part)
{
  wchar_t* text = part.getPlotStyleName();
  const VxString name(text ? text : L"");
  // The buffer may be freed only now, after the string has taken its text.
  vxutDelBuffer(text);
  return name;
}

// With the default null condition, nothing restricts the colour setter.
template<class Part, auto hasFixedColor = nullptr>
void addGeneralMembers(VxRxMemberCollectionBuilder& builder)
{
  using namespace MemberUnit;
  // Color is the only row with a setter; the other members are read-only. The array depends on
  // Part and lives on the stack, so addMembers must not keep references to its rows.
  const MemberRow members[] = {
    {L"Color", memberUnless<hasFixedColor, Part, &Part::getColor, &Part::setColor>, none, 112, 2308, kGeneral, 1,
     nullptr, L"TrueColor"},
    {L"Layer", member<Part, &Part::getLayer>, none, 164, 2174, kGeneral, 2, nullptr, nullptr, L"/LayerTableId/Items",
     L"Name"},
    {L"Linetype", member<Part, &Part::getLinetype>, none, 196, 2178, kGeneral, 3, nullptr, L"Linetype",
     L"/LinetypeTableId/Items", L"Name"},
    {L"LinetypeScale", member<Part, &Part::getLinetypeScale>, plain, 81, 2182, kGeneral, 4},
    {L"PlotStyleName", member<Part, plotStyleName<Part>>, none, 51, 2218, kGeneral, 5, nullptr, nullptr,
     L"/PlotStyleNameDictionaryId/Items"},
    {L"LineWeight", member<Part, &Part::getLineWeight>, none, 203, 2222, kGeneral, 6, nullptr, L"Lineweight"},
    {L"Hyperlink", member<Part, &Part::getHyperlink>, none, 232, 2224, nullptr, 0, nullptr, L"Hyperlinks"},
  };
  addMembers(builder, members);
}

// True if the part has no colour of its own, so that setting its colour would change the whole entity.
bool hasColorOfEntity(const VxRxObject* object)
{
  // isA() is compared for the exact class. An object of a class derived from one of these four is
  // therefore treated as having the colour of its entity.
  for (const VxRxClass* const kind : {VxDbSubDMeshFaceSubEntity::desc(), VxDb3dSolidFaceSubEntity::desc(),
                                      VxDb3dSolidHistoryNodeSubEntity::desc(), VxDb3dSolidEdgeSubEntity::desc()})
    if (object->isA() == kind)
      return false;
  return true;
}

}   // namespace

void VxDbGeneralSubEntity::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  addGeneralMembers<VxDbGeneralSubEntity>(builder);
}

void VxDbModelerGeometrySubEntity::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  // A new kind of part that stores its own colour also has to be added to the list in
  // hasColorOfEntity, or its colour cannot be set here.
  addGeneralMembers<VxDbModelerGeometrySubEntity, hasColorOfEntity>(builder);
}
