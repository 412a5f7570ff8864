/*
 * Turns requests on kernel entities into calls of extrude, revolve and sweep, and their outcomes
 * into bodies. A request checks its input, takes the shape out of the profile, runs the operation
 * inside guarded and numbers the new parts by the profile's edges before the outcome goes into a
 * body. The free functions that replace a profile delete its body only once the new one exists,
 * while revolveSheet puts the outcome into the sheet's own body. VxSweeper leaves the profile
 * alone and holds its result in m_body until it is fetched.
 */
#include "sweepEntities.h"

#include "extrude.h"
#include "geOcct.h"
#include "guarded.h"
#include "kelAttribs.h"
#include "kelBase.h"
#include "kelSurf.h"
#include "region.h"
#include "revolve.h"
#include "sweep.h"
#include "tree/attribs.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace kel;

namespace kel {

namespace {

bool isUsable(const VxGeVector3d& v)
{
  // One NaN or infinite component makes the whole sum NaN or infinite, so a single test covers all
  // three. The length test then refuses vectors too short to give a direction.
  return std::isfinite(v.x + v.y + v.z) && v.length() > VxModeler::Query::resabs();
}

Insets insetsOf(const VxModeler::SweepParams& params)
{
  return {params.startDraftDist, params.endDraftDist};
}

// Returns the number that is attached to an edge, otherwise the edge's index in its body.
uint32_t numberOf(const Edge& edge)
{
  const std::string name = VxModeler::profileEdgeIndexAttribName();
  for (const auto& [key, value] : attribsOf(edge).numbers)
    if (key == name)
      return uint32_t(value);
  return KelAccess::index(edge);
}

}   // namespace

void numberByProfile(Outcome& outcome, const Body& profile)
{
  for (Made& made : outcome.made)
  {
    // Parts without a source have no edge to take a number from. They and the rails keep the index
    // they came with.
    if (made.sources.empty() || made.role == Role::rail)
      continue;
    // IsSame ignores orientation, so an edge is found even if the sweep used it reversed. Only the
    // first source counts, and if it is no edge of this body the index stays as it was.
    const auto edge = std::find_if(profile.edges.begin(), profile.edges.end(),
                                   [&](const Edge* one) { return one->shape.IsSame(made.sources.front()); });
    if (edge != profile.edges.end())
      made.index = numberOf(**edge);
  }
}

static Status createFromProfile(BODY*& result, Outcome&& outcome, const Body& profile)
{
  // The numbers must be in place before create, which takes the outcome over.
  numberByProfile(outcome, profile);
  return create(result, std::move(outcome), {&profile});
}

Status extrudeInto(BODY*& result, const ENTITY* profile, const VxModeler::SweepParams& params,
                   const VxGeVector3d& direction, bool solid)
{
  const Body* body = bodyOf(profile);
  if (!body || !isUsable(direction))
    return Velt::InvalidInput;
  const TopoDS_Shape shape = shapeOf(profile);
  return createFromProfile(
    result,
    guarded("extrudeEntity",
            [&] { return extrude(shape, toGp(direction), params.draftAngle, solid, insetsOf(params)); }),
    *body);
}

Status sweepInto(BODY*& result, const ENTITY* profile, const ENTITY* path, const VxModeler::SweepParams& params,
                 const VxModeler::SweepRail& rail, bool solid)
{
  const Body* body = bodyOf(profile);
  const TopoDS_Shape profileShape = shapeOf(profile), pathShape = shapeOf(path);
  if (!body || pathShape.IsNull())
    return Velt::InvalidInput;
  SweepOptions options;
  options.taper = params.draftAngle;
  options.insets = insetsOf(params);
  options.checkCrossing = params.checkIntersections;
  options.motion.twist = params.twistAngle;
  options.motion.scale = params.scaleFactor;
  // Banking wins over any up direction. Otherwise a usable twistRefVec is binding, and rail.vector
  // serves as a hint only if there is none. With neither, the roll keeps its default. A binding
  // direction also keeps the sweep away from the engine, because isPlain is then false.
  if (params.bank)
    options.motion.roll = PathMotion::Roll::bank;
  else if (options.isUpRequired = isUsable(params.twistRefVec); options.isUpRequired || isUsable(rail.vector))
  {
    options.motion.roll = PathMotion::Roll::upright;
    options.motion.up = toGp(options.isUpRequired ? params.twistRefVec : rail.vector);
  }
  return createFromProfile(
    result, guarded("sweepEntity", [&] { return sweep(profileShape, pathShape, options, solid); }), *body);
}

}   // namespace kel

namespace VxModeler::VxApp {

ES extrudeEntity(ENTITY* profile, const SweepParams& params, const VxGeVector3d& direction, bool solid, BODY*& body)
{
  BODY* made = nullptr;
  // On failure neither the profile nor `body` has been changed, so the caller still holds what it
  // had.
  if (const ES status = extrudeInto(made, profile, params, direction, solid); status != Velt::Ok)
    return status;
  // This deletes the whole body that owns the profile, even if the profile is only one of its
  // faces. It has to come last, for the shape and the edge numbers are read from that body.
  deleteBody(bodyOf(profile));
  body = made;
  return Velt::Ok;
}

ES revolveEntity(ENTITY* profile, const VxGePoint3d& axisPoint, const VxGeVector3d& axis, double angle, bool solid,
                 BODY*& body, bool)
{
  const Body* owner = bodyOf(profile);
  // gp_Dir throws on a vector without length, and the axis below is built outside guarded, so the
  // vector has to be checked first.
  if (!owner || !isUsable(axis))
    return Velt::InvalidInput;
  const TopoDS_Shape shape = shapeOf(profile);
  const gp_Ax1 line(toGp(axisPoint), gp_Dir(toGp(axis)));
  BODY* made = nullptr;
  if (const ES status =
        createFromProfile(made, guarded("revolveEntity", [&] { return revolve(shape, line, angle, solid); }), *owner);
      status != Velt::Ok)
    return status;
  deleteBody(bodyOf(profile));
  body = made;
  return Velt::Ok;
}

ES revolveSheet(BODY*& sheet, const VxGePoint3d& axisPoint, const VxGeVector3d& axis, double angle, bool& selfCrossing,
                bool)
{
  selfCrossing = false;
  Body* body = asBody(sheet);
  if (!body || !isUsable(axis))
    return Velt::InvalidInput;
  const TopoDS_Shape shape = shapeOf(*body);
  const gp_Ax1 line(toGp(axisPoint), gp_Dir(toGp(axis)));
  // A crossing is only reported. The revolution goes ahead regardless, and its own outcome decides
  // the status.
  selfCrossing = guarded("revolveSheet", false, [&] { return crossesAxis(shape, line); });
  Outcome outcome = guarded("revolveSheet", [&] { return revolve(shape, line, angle, true); });
  // This searches the edges of the sheet, so it must run before commit gives the same body the
  // outcome.
  numberByProfile(outcome, *body);
  return commit(*body, std::move(outcome));
}

}   // namespace VxModeler::VxApp

namespace VxModeler::Create {

VxSweeper::~VxSweeper()
{
  deleteBody(asBody(m_body));
}

bool VxSweeper::extrudePlanarFace(ENTITY* face, double height)
{
  const Face* node = asFace(face);
  const std::optional<gp_Dir> normal = node ? normalOf(node->shape) : std::nullopt;
  // This returns before m_body is touched, so the result of an earlier call stays available.
  if (!normal)
  {
    m_error = Velt::InvalidInput;
    return false;
  }
  // A negative height goes against the normal: (0, 0, 1) with -5 gives (0, 0, -5). A height of 0
  // gives a vector that isUsable refuses, hence InvalidInput.
  return extrudePlanarFace(face, fromGp(*normal) * height);
}

bool VxSweeper::extrudePlanarFace(ENTITY* face, const VxGeVector3d& direction)
{
  consume(m_body);
  SweepParams params;
  params.draftAngle = -m_draftAngle;   // here a positive angle widens
  m_error = extrudeInto(m_body, face, params, direction, !m_surface);
  return m_error == Velt::Ok;
}

bool VxSweeper::perpendicularSweep(ENTITY* profile, BODY* path, int)
{
  consume(m_body);
  SweepParams params;
  // The sign changes as for extrusions: an angle of 0.1 becomes a taper of -0.1, which on a path
  // of length 10 is an inset of about -1 at the end, so the section grows.
  params.draftAngle = -m_draftAngle;
  m_error = sweepInto(m_body, profile, path, params, {}, !m_surface);
  return m_error == Velt::Ok;
}

BODY* VxSweeper::getSweptBody()
{
  // The caller now owns the body. A second call returns null, and the destructor has nothing left
  // to delete.
  return std::exchange(m_body, nullptr);
}

}   // namespace VxModeler::Create
