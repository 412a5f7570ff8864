#include "partLooks.h"

#include "dbAssocPersSubentManager.h"
#include "dbColor.h"
#include "giMapper.h"
#include "kelAttribs.h"
#include "kelBase.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "namingKel.h"

#include <utility>
#include <vector>

namespace {

struct Looks
{
  explicit Looks(const ENTITY* part)
    : hasColor(!VxDbKel::getColor(part, color)), hasMaterial(!VxDbKel::getMaterial(part, material)),
      hasMapper(!VxDbKel::getMaterialMapper(part, mapper))
  {}
  bool areAny() const { return hasColor || hasMaterial || hasMapper; }
  bool operator!=(const Looks& other) const
  {
    return hasColor != other.hasColor || color != other.color || hasMaterial != other.hasMaterial ||
           material != other.material || hasMapper != other.hasMapper || mapper != other.mapper;
  }
  void giveTo(ENTITY* part) const
  {
    hasColor ? VxDbKel::setColor(part, color) : VxDbKel::removeColor(part);
    hasMaterial ? VxDbKel::setMaterial(part, material) : VxDbKel::removeMaterial(part);
    if (hasMapper)
      VxDbKel::setMaterialMapper(part, mapper);
  }

  VxCmEntityColor color;
  VxDbHandle material;
  VxGiMapper mapper;
  bool hasColor, hasMaterial, hasMapper;
};

bool hasLooks(const BODY* body)
{
  return VxDbKel::hasColor(body) || VxDbKel::hasMaterial(body) || VxDbKel::hasMaterialMapper(body);
}

// True if a part lies where another one is. Names do not suffice, because a tool may bring parts with the same names,
// for instance if it is a copy or the other half of the entity.
bool liesOn(const ENTITY* part, const ENTITY* other)
{
  VxGePoint3d place, nearest;
  double distance = 0;
  return !VxModeler::VxApp::getSamplePointAboutEntity(part, place) &&
         VxModeler::Geom::distance(*other, place, distance, nearest) && distance <= VxModeler::Query::resabs();
}

}   // namespace

bool copyPartLooks(const BODY* former, BODY* shape, bool isInPlace)
{
  const bool isPainted = hasLooks(shape);
  if (!former || !shape || !(isPainted || hasLooks(former)))
    return false;
  using Manager = VxDbAssocPersSubentManager;
  const bool areNamed =
    Manager::doesBodyHaveSomePersSubentNamingData(former) && Manager::doesBodyHaveSomePersSubentNamingData(shape);
  std::vector<const ENTITY*> kept;
  std::vector<std::vector<ENTITY*>> now;
  const auto add = [&](const auto& before, const auto& parts) {
    for (size_t i = 0; i < before.size(); ++i)
      if (isPainted || Looks(before[i].entity()).areAny())
      {
        kept.push_back(before[i].entity());
        now.emplace_back();
        if (!areNamed && parts.size() == before.size())
          now.back().push_back(parts[i].entity());
      }
  };
  const VxModeler::Topo::VxKelBody before(former), after(shape);
  add(before.getFaces(), after.getFaces());
  add(before.getEdges(), after.getEdges());
  if (areNamed)
    now = PersSubentNaming::SolidPersSubentManager::findEntitiesInOtherBody(kept, shape);
  // Compare all parts before any is changed. If several former parts have become one, the one that differs from it
  // counts, because it was coloured later.
  std::vector<std::pair<Looks, ENTITY*>> changes;
  for (size_t i = 0; i < now.size(); ++i)
    for (ENTITY* const part : now[i])
      if (const Looks looks(kept[i]); looks != Looks(part) && (!isInPlace || liesOn(kept[i], part)))
        changes.emplace_back(looks, part);
  for (const auto& [looks, part] : changes)
    looks.giveTo(part);
  return !changes.empty();
}
