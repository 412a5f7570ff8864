// What palettes and automation see of every entity.

#include "dbDictionary.h"
#include "dbEntity.h"
#include "dbExtensions.h"
#include "dbResbuf.h"
#include "entityProperty.h"
#include "extensions.h"

namespace {
// Few entities have a shadow setting, so it is kept in their extended data.
const wchar_t* kShadowApplication = L"VX_SHADOW_DISPLAY";

// Looks for the value in the second item of the chain, behind the application name. If there is no
// such item, or it holds no Int16, the entity counts as casting and receiving shadows.
VxDb::ShadowFlags shadowDisplay(const VxDbEntity& entity)
{
  resbuf* data = entity.xData(kShadowApplication);
  const Int16* value = data && data->next ? data->next->get<Int16>() : nullptr;
  // Copied before the chain is released, since the pointer leads into it.
  VxDb::ShadowFlags shadow = value ? VxDb::ShadowFlags(*value) : VxDb::kShadowsCastAndReceive;
  vxutRelRb(data);
  return shadow;
}

Velt::ErrorStatus setShadowDisplay(VxDbEntity& entity, const VxDb::ShadowFlags& shadow)
{
  if (shadow < VxDb::kShadowsCastAndReceive || shadow > VxDb::kShadowsIgnore)
    return Velt::InvalidInput;
  // The application name is registered before the data is attached; an entity without a database
  // skips this step.
  if (entity.database())
    if (const Velt::ErrorStatus status = regAppName(entity.database(), kShadowApplication))
      return status;
  VxResbufBuilder data;
  data.add(1001, kShadowApplication);
  // For the default only the name goes into the chain; with no value stored, shadowDisplay returns
  // the default.
  if (shadow != VxDb::kShadowsCastAndReceive)
    data.add(1070, shadow);
  resbuf* chain = data.take();
  const Velt::ErrorStatus status = entity.setXData(chain);
  vxutRelRb(chain);
  return status;
}
}   // namespace

void vxdbMakeEntityMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  auto* material = new VxDbEntityProperty<VxDbEntity, VxDbObjectId>(
    L"MaterialId", [](const VxDbEntity& entity) { return entity.materialId(); },
    [](VxDbEntity& entity, const VxDbObjectId& id) { return entity.setMaterial(id); });
  material->attributes().add(new VxRxRefersToAttribute(L"/MaterialDictionaryId/Items"));
  material->attributes().add(new VxRxDisplayAsAttribute(L"Name"));
  builder.add(material);
  builder.add(new VxDbEntityProperty<VxDbEntity, VxDb::ShadowFlags>(L"ShadowDisplay", shadowDisplay, setShadowDisplay));
}
