// Extrusions and sweeps of drawing entities.
#include "kelSurf.h"

#include "kelEntities.h"
#include "surf/sweepEntities.h"
#include "tree/topology.h"

#include <utility>

using namespace kel;

namespace {

// An input as a kernel entity: the caller's own, or one that is made from the drawing's entity and deleted with this
// object.
class Input
{
public:
  // A given entity takes precedence; the drawing's entity is converted only without one. A failed
  // conversion shows in status(), which callers check before they use the entity.
  Input(const VxDbEntity* entity, ENTITY* given, bool reversed = false) : m_entity(given)
  {
    if (!given && entity)
    {
      m_status = VxModeler::KelUtils::dbToKelEntity(entity, m_entity, reversed);
      m_own = true;
    }
  }
  ~Input()
  {
    if (m_own)
      consume();
  }
  Input(const Input&) = delete;
  Input& operator=(const Input&) = delete;

  ENTITY* entity() const { return m_entity; }
  Status status() const { return m_status; }
  // Deletes the body even if the caller supplied it. The exchange leaves null behind, so the
  // destructor cannot delete the same body a second time.
  void consume() { deleteBody(bodyOf(std::exchange(m_entity, nullptr))); }

private:
  ENTITY* m_entity;
  Status m_status = Velt::Ok;
  bool m_own = false;
};

}   // namespace

namespace VxModeler::VxApp {

ES extrudeEntity(const VxDbEntity* entity, const SweepParams& params, const VxGeVector3d& direction, bool solid,
                 BODY*& body, ENTITY* given, BODY**)
{
  // A body passed in through `body` serves as the profile, ahead of `given` and the drawing's
  // entity.
  Input profile(entity, body ? body : given);
  if (profile.status() != Velt::Ok)
    return profile.status();
  BODY* made = nullptr;
  // On failure `body` and a supplied profile stay as they were; only a profile converted here is
  // deleted, by the destructor.
  if (const ES status = extrudeInto(made, profile.entity(), params, direction, solid); status != Velt::Ok)
    return status;
  profile.consume();
  body = made;
  return Velt::Ok;
}

ES sweepEntity(const VxDbEntity* profileEntity, const VxDbEntity* pathEntity, const SweepParams& params,
               const VxGeVector3d& direction, bool solid, SweepRail& rail, BODY*& body, bool reversed, bool,
               ENTITY* givenProfile, ENTITY* givenPath, BODY**)
{
  Input profile(profileEntity, givenProfile), path(pathEntity, givenPath, reversed);
  for (const Input* input : {&profile, &path})
    if (input->status() != Velt::Ok)
      return input->status();
  const bool hasPath = pathEntity || givenPath;
  if (hasPath && bodyOf(profile.entity()) == bodyOf(path.entity()))
    return Velt::InvalidInput;   // one body cannot be consumed as both
  BODY* made = nullptr;
  const ES status = hasPath ? sweepInto(made, profile.entity(), path.entity(), params, rail, solid)
                            : extrudeInto(made, profile.entity(), params, direction, solid);
  // What happens to supplied inputs depends on the status. KernelFailure deletes profile and path,
  // Ok deletes only the profile here, and other statuses leave both to the caller. Inputs
  // converted here go in every case, at the latest with their Input.
  if (status == Velt::Ok || status == Velt::KernelFailure)
    profile.consume();
  if (status == Velt::KernelFailure)
    path.consume();
  if (status == Velt::Ok)
    body = made;
  return status;
}

}   // namespace VxModeler::VxApp
