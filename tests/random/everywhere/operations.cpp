// The operations that users do with solids, surfaces, regions and pictures, each in a function that chooses the input and the
// arguments at random, runs the operation and keeps the results.
#include "depthImage.h"
#include "facetChecks.h"
#include "stage.h"

#include "assocGeomRef.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "dbUndo.h"
#include "helix/dbHelix.h"
#include "kelTopo.h"
#include "mesh/dbSubDMesh.h"
#include "section/dbSection.h"
#include "section/dbSectionSettings.h"
#include "solhist/nodes/dbShHistoryNode.h"
#include "solhist/shEvaluation.h"
#include "solid/dbImp3dSolid.h"
#include "surfaces/nurbs/dbNurbSurface.h"
#include "surfaces/options/dbBlendOptions.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/dbLoftProfile.h"
#include "vxText.h"

#include <algorithm>
#include <cmath>

using Velt::ErrorStatus;

namespace {

const VxGeVector3d up = VxGeVector3d::kZAxis;
// Empty lists for the arguments of library calls that these operations leave out, such as the last
// two of filletEdges and the curves that trimSurface could have been given.
const VxArray<double> none;
const VxArray<VxDbObjectId> nothing;

// Takes over an entity that the library has made and returned through a raw pointer. A null
// pointer gives an empty owner, so callers may wrap the result of a refused call as well. In
// `on.keep(owned(x).get())` the owner is a temporary, so the entity lives until keep has returned
// and is deleted right after.
template<class T>
std::unique_ptr<T> owned(T* made)
{
  return std::unique_ptr<T>(made);
}

// Describes the plane with the numbers as they were drawn, but builds it from what on.at and
// on.along make of them, so that the plane fits the input, which is placed too. The normal has to
// be brought back to unit length after on.along.
VxGePlane anyPlane(Stage& on)
{
  const VxGePoint3d point = on.point(3);
  const VxGeVector3d normal = on.direction();
  on.say("plane at %g %g %g across %.2g %.2g %.2g", point.x, point.y, point.z, normal.x, normal.y, normal.z);
  return {on.at(point), on.along(normal).normal()};
}

// --- solids as a whole

void combine(Stage& on)
{
  const auto solid = on.solid();
  combineAll(on, *solid, *on.tool());
}

// Asks for the common solid as well as the yes or no. The result goes to on.keep whatever the
// outcome, as a null pointer if nothing was made.
void interfere(Stage& on)
{
  const auto solid = on.solid();
  const auto tool = on.tool();
  VxDb3dSolid* common = nullptr;
  bool interferes = false;
  on.attempt({solid.get(), tool.get()}, [&] { return solid->checkInterference(tool.get(), true, interferes, common); });
  on.keep(owned(common).get());
}

// Cutting must not gain or lose material. getSlice leaves one part in the solid itself and returns
// the other, so the volume is measured before the cut. on.results() adds up all that was kept: a
// solid of 60 that falls into 45 and 15 passes.
void slice(Stage& on)
{
  const auto solid = on.solid();
  const double volume = on.volumeOf(*solid);
  const VxGePlane plane = anyPlane(on);
  VxDb3dSolid* other = nullptr;
  if (on.attempt({solid.get()}, [&] { return solid->getSlice(plane, true, other); }))
    return;
  const auto half = owned(other);
  on.keep(solid.get());
  on.keep(half.get());
  on.expect("both parts", on.results().volume, volume);
}

// Works as slice does, with a surface as the knife: the volume is taken first, as the solid
// becomes one of the two parts.
void sliceBySurface(Stage& on)
{
  const auto solid = on.solid();
  const double volume = on.volumeOf(*solid);
  const auto surface = on.surface();
  VxDb3dSolid* other = nullptr;
  if (on.attempt({solid.get()}, [&] { return solid->getSlice(surface.get(), true, other); }))
    return;
  const auto half = owned(other);
  on.keep(solid.get());
  on.keep(half.get());
  on.expect("both parts", on.results().volume, volume);
}

// The region may still be null when the call succeeds, which is why expectSection gets it as a
// pointer and judges that case as well. The solid is not changed by the section and can serve as
// the reference afterwards.
void section(Stage& on)
{
  const auto solid = on.solid();
  const VxGePlane plane = anyPlane(on);
  VxDbRegion* region = nullptr;
  on.attempt({solid.get()}, [&] { return solid->getSection(plane, region); });
  const auto made = owned(region);
  on.keep(made.get());
  if (!on.status())
    expectSection(on, *solid, plane, made.get());
}

// The solid keeps one of its lumps and the others come back as new solids. All are kept without
// asking for the status: after a refusal that is the solid and an empty list.
void separate(Stage& on)
{
  const auto solid = on.solid();
  VxArray<VxDb3dSolid*> others;
  on.attempt({solid.get()}, [&] { return solid->separateBody(others); });
  on.keep(solid.get());
  for (VxDb3dSolid* other : others)
    on.keep(owned(other).get());
}

void offsetBody(Stage& on)
{
  const auto solid = on.solid();
  // The sign is drawn apart from the size, so that the distance is at least 0.5 either way and
  // never near zero, where the operation would have nothing to do.
  const double distance = on.number(0.5, 2) * (on.pick(2) ? -1 : 1);
  on.say("by %g", distance);
  if (!on.attempt({solid.get()}, [&] { return solid->offsetBody(on.length(distance)); }))
    on.keep(solid.get());
}

void shell(Stage& on)
{
  const auto solid = on.solid();
  // Asks for 0 to 2 faces to leave open. With none the solid is hollowed without an opening.
  const Parts open = on.faces(*solid, on.pick(3));
  const double thickness = on.number(0.25, 1, 0.25) * (on.pick(2) ? -1 : 1);
  on.say("by %g", thickness);
  if (!on.attempt({solid.get()}, [&] { return solid->shellBody(open, on.length(thickness)); }))
    on.keep(solid.get());
}

// Two operations in a row: the tool leaves its edges on the solid, then cleanBody runs on the
// result. The solid is kept after each of them, so both states are examined, and the second is
// tried only if the first went through.
void imprint(Stage& on)
{
  const auto solid = on.solid();
  const auto tool = on.tool();
  if (!on.attempt({solid.get()}, [&] { return solid->imprintEntity(tool.get()); }))
    on.keep(solid.get());
  if (!on.status() && !on.attempt({solid.get()}, [&] { return solid->cleanBody(); }))
    on.keep(solid.get());
}

// --- faces and edges of solids

void fillet(Stage& on)
{
  const auto solid = on.solid();
  // Asks for one to three edges, which all share the single radius in the list below.
  const Parts edges = on.edges(*solid, 1 + on.pick(3));
  const double radius = on.number(0.5, 3);
  on.say("radius %g", radius);
  if (!on.attempt({solid.get()}, [&] { return solid->filletEdges(edges, listOf({on.length(radius)}), none, none); }))
    on.keep(solid.get());
}

// Serves solids and surfaces alike, as both have a chamferEdges with the same arguments. The base
// face is looked up beside the first edge, and the two distances count from that face and from its
// neighbour. Both callers pass a single edge, so the base face belongs to all edges given.
template<class Body>
void chamferEdges(Stage& on, Body& body, const Parts& edges)
{
  const Parts base = on.faceBeside(body, edges.first());
  const double own = on.number(0.5, 2), other = on.number(0.5, 2);
  on.say("by %g and %g", own, other);
  if (!on.attempt({&body}, [&] { return body.chamferEdges(edges, base.first(), on.length(own), on.length(other)); }))
    on.keep(&body);
}

void chamfer(Stage& on)
{
  const auto solid = on.solid();
  chamferEdges(on, *solid, on.edges(*solid, 1));
}

void offsetFaces(Stage& on)
{
  const auto solid = on.solid();
  const Parts faces = on.faces(*solid, 1 + on.pick(2));
  const double distance = on.number(0.5, 2) * (on.pick(2) ? -1 : 1);
  on.say("by %g", distance);
  if (!on.attempt({solid.get()}, [&] { return solid->offsetFaces(faces, on.length(distance)); }))
    on.keep(solid.get());
}

void removeFaces(Stage& on)
{
  const auto solid = on.solid();
  const Parts faces = on.faces(*solid, 1 + on.pick(2));
  if (!on.attempt({solid.get()}, [&] { return solid->removeFaces(faces); }))
    on.keep(solid.get());
}

void taperFaces(Stage& on)
{
  const auto solid = on.solid();
  const Parts faces = on.faces(*solid, 1 + on.pick(2));
  const VxGeVector3d draft = on.direction();
  // The angle is handed on as it is, without on.length: a placement that scales changes lengths
  // but not angles.
  const double angle = on.number(0.1, 0.4, 0.1) * (on.pick(2) ? -1 : 1);
  on.say("by %g along %.2g %.2g %.2g", angle, draft.x, draft.y, draft.z);
  if (!on.attempt({solid.get()}, [&] { return solid->taperFaces(faces, on.at({}), on.along(draft).normal(), angle); }))
    on.keep(solid.get());
}

void moveFaces(Stage& on)
{
  const auto solid = on.solid();
  const Parts faces = on.faces(*solid, 1 + on.pick(2));
  const VxGeVector3d way = on.direction() * on.number(0.5, 3);
  const double turn = on.pick(3) * 0.1;
  on.say("by %.2g %.2g %.2g, turned by %g", way.x, way.y, way.z, turn);
  // The right factor acts first: the faces are turned about an axis through the origin and then
  // shifted. With a turn of 0, one case in three, this is a plain shift.
  const VxGeMatrix3d move = VxGeMatrix3d::translation(way) * VxGeMatrix3d::rotation(turn, {1, 1, 0});
  if (!on.attempt({solid.get()}, [&] { return solid->transformFaces(faces, on.there(move)); }))
    on.keep(solid.get());
}

void extrudeFaces(Stage& on)
{
  const auto solid = on.solid();
  const Parts faces = on.faces(*solid, 1 + on.pick(2));
  // The height may be negative, which pushes the faces into the solid instead of pulling them out.
  // The taper is 0, 0.1 or 0.2, so a third of the runs have straight sides.
  const double height = on.number(1, 4) * (on.pick(2) ? -1 : 1), taper = on.pick(3) * 0.1;
  on.say("by %g, taper %g", height, taper);
  if (!on.attempt({solid.get()}, [&] { return solid->extrudeFaces(faces, on.length(height), taper); }))
    on.keep(solid.get());
}

// Records the type of the first step of a history that fails.
struct FirstFailure : VxDbShEvaluateCallback
{
  Int32 nodeStarted(VxDbShHistoryNode*) override { return 0; }
  void nodeSucceeded(VxDbShHistoryNode*) override {}
  void nodeCancelled(VxDbShHistoryNode*) override {}
  // Later failures leave the name alone, because steps that build on a failed one may fail as a
  // consequence and would hide the cause.
  void nodeFailed(VxDbShHistoryNode* node) override { step = step.empty() ? vxToUtf8(node->isA()->name()) : step; }
  void statusReported(VxDbShHistoryNode*, ErrorStatus) override {}
  void messageReported(VxDbShHistoryNode*, int, const wchar_t*) override {}
  // Stays empty as long as no step has failed, which is how rebuild tells whether there is a step
  // to name.
  std::string step;
};

// Makes a solid with a history, and rebuilds it after it was moved, rotated, mirrored or scaled. Every step that succeeded at first
// must do so again, with the same result.
void rebuild(Stage& on)
{
  VxDb3dSolid solid;
  // Has to come before createBox, so that the box itself is recorded as the first step and the
  // whole solid can be rebuilt from its history.
  solid.setRecordHistory(true);
  const double length = on.number(4, 12, 1), width = on.number(4, 12, 1), height = on.number(4, 12, 1);
  on.say("recorded block %g %g %g", length, width, height);
  solid.createBox(length, width, height);
  solid.transformBy(on.place());
  // The three steps are lambdas that return their status. Each draws its own arguments from the
  // solid as it is at that moment, so an edge picked for a later step may have been made by an
  // earlier one.
  const auto combineWithTool = [&] {
    const auto tool = on.tool();
    const auto operation = on.pick(2) ? VxDb::kBoolUnite : VxDb::kBoolSubtract;
    on.say(operation == VxDb::kBoolUnite ? "united" : "subtracted");
    return on.attempt({&solid, tool.get()}, [&] { return solid.booleanOper(operation, tool.get()); });
  };
  const auto round = [&] {
    const Parts edges = on.edges(solid, 1 + on.pick(2));
    const double radius = on.number(0.5, 2);
    on.say("radius %g", radius);
    return on.attempt({&solid}, [&] { return solid.filletEdges(edges, listOf({on.length(radius)}), none, none); });
  };
  const auto bevel = [&] {
    // The base face depends on the edge, which is why the edge is declared first in the same
    // statement.
    const Parts edge = on.edges(solid, 1), base = on.faceBeside(solid, edge.first());
    const double own = on.number(0.5, 2), other = on.number(0.5, 2);
    on.say("by %g and %g", own, other);
    return on.attempt({&solid},
                      [&] { return solid.chamferEdges(edge, base.first(), on.length(own), on.length(other)); });
  };
  ErrorStatus status = combineWithTool();
  // One to three more steps after the first, ending at the first refusal.
  for (int more = 1 + on.pick(3); more > 0 && !status; --more)
    switch (on.pick(4))
    {
    // Of the four numbers 2 stands for a bevel and 3 for another tool, while 0 and 1 both fall to
    // the default, so half of the steps are fillets.
    case 2: status = bevel(); break;
    case 3: status = combineWithTool(); break;
    default: status = round();
    }
  if (!status)
    on.keep(&solid);

  // Measured on the solid itself and not taken from the kept results, as the rebuilds follow even
  // when the last step was refused and nothing was kept.
  const Measures made = on.measured(solid);
  // The identity comes first and shows whether a plain rebuild works at all, before the moves add
  // difficulties of their own.
  const std::pair<const char*, VxGeMatrix3d> moves[] = {
    {"rebuilt", VxGeMatrix3d::kIdentity},
    {"rebuilt mirrored", VxGeMatrix3d::mirroring(VxGePlane({}, VxGeVector3d::kYAxis))},
    {"rebuilt turned", VxGeMatrix3d::rotation(0.7, {1, 2, 3})},
    {"rebuilt moved", VxGeMatrix3d::translation({100, 50, 0})},
    {"rebuilt scaled", VxGeMatrix3d::scaling(25.4)},
  };
  for (const auto& [how, move] : moves)
  {
    // The solid is rebuilt where the move has put it and then brought back by the inverse, so one
    // set of measures serves all moves. Scaled by 25.4, for example, the volume is about 16387
    // times as large during the rebuild, and comparable again after the way back.
    solid.transformBy(on.there(move));
    solid.imp()->reevaluateHistory(true, nullptr);
    solid.transformBy(on.there(move.inverse()));
    // An empty text means that the measures agree.
    if (const std::string difference = differenceOf(on.measured(solid), made); !difference.empty())
    {
      // The rebuild above ran without a callback and the solid has been moved back since, so move
      // and rebuild are done once more, now with a listener that notes the failing step. The
      // complaint then reads "rebuilt turned without", the type of that step, and the difference;
      // without a noted step it gives just the difference.
      FirstFailure failure;
      solid.transformBy(on.there(move));
      solid.imp()->reevaluateHistory(true, &failure);
      on.complain(how + (failure.step.empty() ? "" : " without " + failure.step) + ": " + difference);
    }
  }
}

// Moves a face or an edge, as a user does by dragging it.
void moveParts(Stage& on)
{
  auto solid = on.solid();
  const bool isEdge = on.pick(2);
  // The part is picked while the solid is still at hand; on.post takes the solid away.
  const Parts parts = isEdge ? on.edges(*solid, 1) : on.faces(*solid, 1);
  const VxGeVector3d way = on.direction() * on.number(0.5, 2);
  on.say("by %.2g %.2g %.2g", way.x, way.y, way.z);
  // From here on `solid` is empty and the entity is reached through its id. It must be in the
  // drawing because a full path to a face or an edge begins with the id of its owner.
  const VxDbObjectId id = on.post(std::move(solid));
  // Opened for writing, as the call below changes the solid in place. The pointer closes it again
  // at the end of the function.
  const VxDbObjectPointer<VxDb3dSolid> opened(id, VxDb::kForWrite);
  const auto paths = listOf({VxDbFullSubentPath(id, parts.first())});
  if (!on.attempt({opened.object()},
                  [&] { return opened->transformSubentPathsBy(paths, on.there(VxGeMatrix3d::translation(way))); }))
    on.keep(opened.object());
}

// --- solids and surfaces from profiles

void extrude(Stage& on)
{
  const auto profile = on.outline();
  // A taper of 0, 0.05, 0.1 or 0.15. It reaches the library through the options, not as an
  // argument of its own.
  const double height = on.number(2, 12, 1), taper = on.pick(4) * 0.05;
  on.say("by %g, taper %g", height, taper);
  VxDbSweepOptions options;
  options.setDraftAngle(taper);
  VxDb3dSolid solid;
  if (on.attempt({}, [&] { return solid.createExtrudedSolid(profile.get(), on.along(up * height), options); }))
    return;
  // The solid is kept first and then compared with the profile it was made from, which the
  // extrusion has left as it was.
  on.keep(&solid);
  expectAlong(on, solid, *profile);
}

void revolve(Stage& on)
{
  const auto profile = on.outline();
  // Half of the runs make a full turn, the others turn by 1 to 6 radians. Even 6 stays short of
  // the full 6.28, so a gap of about 0.28 remains and the solid has two end faces.
  const double distance = on.number(5, 9, 1), angle = on.pick(2) ? on.number(1, 6, 1) : 2 * M_PI;
  on.say("by %g at %g", angle, distance);
  VxDbRevolveOptions options;
  VxDb3dSolid solid;
  if (on.attempt({}, [&] {
        // The axis runs along y at 5 to 9 from the origin, beside the profile rather than through
        // its middle.
        return solid.createRevolvedSolid(profile.get(), on.at({distance, 0, 0}), on.about(VxGeVector3d::kYAxis), angle,
                                         0, options);
      }))
    return;
  on.keep(&solid);
  expectAlong(on, solid, *profile);
}

void sweep(Stage& on)
{
  const auto profile = on.outline(), path = on.path();
  const double twist = on.pick(4) * 0.5, scale = on.number(1, 2);
  on.say("twist %g, scale %g", twist, scale);
  VxDbSweepOptions options;
  // A placement that mirrors has a negative determinant and turns a right-handed twist into a
  // left-handed one. The sign is exchanged so that the placed result is the image of the unplaced
  // one: a twist of 0.5 is passed as -0.5. The description above keeps the number as drawn.
  options.setTwistAngle(on.place().det() < 0 ? -twist : twist);
  options.setScaleFactor(scale);
  VxDb3dSolid solid;
  if (on.attempt({profile.get(), path.get()},
                 [&] { return solid.createSweptSolid(profile.get(), path.get(), options); }))
    return;
  on.keep(&solid);
  expectAlong(on, solid, *profile);
}

void spring(Stage& on)
{
  // The wire is given by its radius: at 1.5 it is 3 thick, as much as the smallest pitch, so
  // neighbouring turns can meet.
  const double radius = on.number(4, 10, 1), turns = on.number(1, 6, 1), pitch = on.number(3, 8, 1),
               wire = on.number(0.5, 1.5);
  on.say("radius %g, %g turns, pitch %g, wire %g", radius, turns, pitch, wire);
  VxDbHelix helix;
  // The setters only describe the helix; createHelix makes its geometry from them and has to
  // follow them. The placement comes after that, so all these values are plain unscaled numbers.
  helix.setConstrain(VxDbHelix::kTurns);
  helix.setStartPoint({radius, 0, 0});
  helix.setTopRadius(radius);
  helix.setTurns(turns);
  helix.setTurnHeight(pitch);
  helix.createHelix();
  // The circle sits at the start point of the helix. At (radius, 0, 0) a turn about z runs along
  // y, so y is the normal of the circle, apart from the slight rise of the helix.
  VxDbCircle circle({radius, 0, 0}, VxGeVector3d::kYAxis, wire);
  helix.transformBy(on.place());
  circle.transformBy(on.place());
  VxDbSweepOptions options;
  // Lets the sweep turn the circle to the true direction of the path, which the rise tilts away
  // from y.
  options.setAlign(VxDbSweepOptions::kAlignSweepEntityToPath);
  VxDb3dSolid solid;
  if (!on.attempt({}, [&] { return solid.createSweptSolid(&circle, &helix, options); }))
    on.keep(&solid);
}

void loft(Stage& on)
{
  const int count = 2 + on.pick(2);
  // Owns the outlines, while `sections` holds bare pointers to them. These stay valid when the
  // vector grows, because that moves the owners and not the curves.
  std::vector<std::unique_ptr<VxDbCurve>> outlines;
  // No guides are added; the empty list tells the library to loft through the sections alone.
  VxArray<VxDbEntity*> sections, guides;
  for (int i = 0; i < count; ++i)
  {
    // The argument is 0, 6 and, with three outlines, 12, so that the sections do not lie in one
    // another.
    outlines.push_back(on.outline(6 * i));
    sections.append(outlines.back().get());
  }
  VxDbLoftOptions options;
  // One of the values 0 to 3, turned into the library's option by the cast below.
  const int normal = on.pick(4);
  options.setNormal(VxDbLoftOptions::NormalOption(normal));
  const bool isRuled = on.pick(2);
  options.setRuled(isRuled);
  on.say("normal %d%s", normal, isRuled ? " ruled" : "");
  VxDb3dSolid solid;
  if (on.attempt({}, [&] { return solid.createLoftedSolid(sections, guides, nullptr, options); }))
    return;
  on.keep(&solid);
  for (const auto& outline : outlines)
    expectAlong(on, solid, *outline);
}

// Saves a solid with a history for an earlier release that does not know histories, but keeps their data. After reading, the solid
// must have its history again.
void carryHistory(Stage& on)
{
  // The last name is the count of the others and the range for on.pick. The order has to match the
  // list of names below.
  enum { extruded, revolved, swept, lofted, kinds };
  constexpr const char* names[] = {"extruded", "revolved", "swept", "lofted"};
  const int kind = on.pick(kinds);
  on.say("recorded, %s", names[kind]);
  // A sweep needs a path as its second curve; the other kinds get an outline, though only the loft
  // uses it.
  const auto profile = on.outline(), other = kind == swept ? on.path() : on.outline(8);
  // Drawn and described for all kinds, but used by the sweep alone.
  const double twist = on.pick(3) * 0.5;
  on.say("twist %g", twist);
  auto solid = std::make_unique<VxDb3dSolid>();
  // Must be set before the solid is created, or there would be no history to carry.
  solid->setRecordHistory(true);
  VxDbSweepOptions sweep;
  VxDbRevolveOptions revolve;
  VxDbLoftOptions loft;
  VxArray<VxDbEntity*> sections, guides;
  sections.append(profile.get());
  sections.append(other.get());
  // Each kind returns from the switch, and the loft is what remains after it. The options are
  // captured by reference, so the twist can be set just before the sweep.
  const auto make = [&] {
    switch (kind)
    {
    case extruded: return solid->createExtrudedSolid(profile.get(), on.along(up * 5), sweep);
    case revolved:
      return solid->createRevolvedSolid(profile.get(), on.at({9, 0, 0}), on.about(VxGeVector3d::kYAxis), 2, 0, revolve);
    case swept:
      // Exchanged under a mirroring placement, for the same reason as in sweep.
      sweep.setTwistAngle(on.place().det() < 0 ? -twist : twist);
      return solid->createSweptSolid(profile.get(), other.get(), sweep);
    }
    return solid->createLoftedSolid(sections, guides, nullptr, loft);
  };
  if (on.attempt({}, make))
    return;
  // Has to come before on.post, which takes the solid over and leaves the pointer empty.
  on.keep(solid.get());
  const VxDbObjectId id = on.post(std::move(solid));
  on.expect("histories that have come back", on.hasHistoryThroughRelease(id, 24), 1);
}

void meshToSolid(Stage& on)
{
  VxDbSubDMesh mesh;
  const double width = on.number(2, 10, 1), height = on.number(2, 10, 1);
  const bool isRound = on.pick(2), isSmooth = on.pick(2);
  on.say("%s %g %g%s", isRound ? "column" : "block", width, height, isSmooth ? " smooth" : "");
  // The mesh is made in plain numbers and placed by the next line. For the column the width is the
  // radius, for the block the length of a side.
  isRound ? mesh.setCylinder(width, width, height, 8, 2, 2, 0) : mesh.setBox(width, width, height, 2, 2, 2, 0);
  mesh.transformBy(on.place());
  VxDb3dSolid* solid = nullptr;
  on.attempt({}, [&] { return mesh.convertToSolid(isSmooth, true, solid); });
  // Runs after a refusal as well, with a null pointer if no solid was made.
  on.keep(owned(solid).get());
}

// --- surfaces

void thicken(Stage& on)
{
  const auto surface = on.surface();
  // A negative thickness puts the material on the other side of the surface.
  const double thickness = on.number(0.25, 1, 0.25) * (on.pick(2) ? -1 : 1);
  on.say("by %g", thickness);
  VxDb3dSolid* solid = nullptr;
  on.attempt({surface.get()}, [&] { return surface->thicken(on.length(thickness), false, solid); });
  const auto made = owned(solid);
  on.keep(made.get());
  // The facets come from the surface after the call, which has made a solid of its own and left
  // the surface as the reference. The thickness goes into the check as drawn, without on.length.
  if (made)
    expectThickened(on, on.facetsOf(*surface), thickness, *made);
}

void offsetSurface(Stage& on)
{
  const auto surface = on.surface();
  const double distance = on.number(0.5, 2) * (on.pick(2) ? -1 : 1);
  on.say("by %g", distance);
  // The library returns the offset as a plain entity, so it is owned and kept as such.
  VxDbEntity* offset = nullptr;
  on.attempt({surface.get()},
             [&] { return VxDbSurface::createOffsetSurface(surface.get(), on.length(distance), offset); });
  on.keep(owned(offset).get());
}

// Moves an entity by a random distance: all surfaces start at the origin, where they often just touch each other.
void moveAside(Stage& on, VxDbEntity& entity)
{
  // The origin itself stands for no move: the entity is left alone and the description says
  // nothing about it.
  const VxGePoint3d place = on.point(4);
  if (place == VxGePoint3d())
    return;
  on.say("moved by %g %g %g", place.x, place.y, place.z);
  entity.transformBy(on.there(VxGeMatrix3d::translation(place - VxGePoint3d())));
}

// Keeps the result of an operation on a surface, which has either changed the surface or made a new one in its place.
void keepEither(Stage& on, const VxDbSurface& surface, VxDbSurface* made)
{
  // Takes over `made` and deletes it, also after a refusal. Callers must therefore finish all
  // their checks on the result before they call this; the pointer is of no use to them afterwards.
  if (!on.status())
    on.keep(made ? made : &surface);
  delete made;
}

void cutSurface(Stage& on)
{
  const auto surface = on.surface();
  const auto tool = on.tool();
  // Taken before the cut, because subtractSolid may change the surface in place and the original
  // sheet would be lost as a reference.
  const Facets sheet = on.facetsOf(*surface), cutter = on.facetsOf(*tool);
  // Stays null if the surface was changed in place. The check then looks at the surface, otherwise
  // at the new one: what lay outside the tool must still be covered.
  VxDbSurface* made = nullptr;
  if (!on.attempt({surface.get(), tool.get()}, [&] { return surface->subtractSolid(tool.get(), made); }))
    expectCovered(on, sheet, made ? *made : *surface, outside(cutter));
  keepEither(on, *surface, made);
}

void combineSurfaces(Stage& on)
{
  const auto surface = on.surface(), other = on.surface();
  const bool isUnion = on.pick(2);
  on.say(isUnion ? "united" : "subtracted");
  moveAside(on, *other);
  // Both sheets are recorded before the operation, which may change the first surface and would
  // leave nothing to compare with.
  const Facets own = on.facetsOf(*surface), theirs = on.facetsOf(*other);
  if (isUnion)
    on.letFacesCross();
  VxDbSurface* made = nullptr;
  on.attempt({surface.get(), other.get()}, [&] {
    return isUnion ? surface->unionWith(other.get(), made) : surface->subtractSurface(other.get(), made);
  });
  if (!on.status())
  {
    // The result is wherever the library has put it. The reference is used up before keepEither
    // deletes `made`.
    const VxDbSurface& result = made ? *made : *surface;
    // The function says for a place on the first sheet whether the result should cover it: 1 for
    // yes, 0 for no. A union keeps all of it. Subtracting a surface takes away just what the two
    // have in common, so places within the facets' deviation of the other sheet must be gone.
    expectCovered(on, own, result, [&](const VxGePoint3d& place) {
      return isUnion || theirs.distanceTo(place) > Facets::kDeviation ? 1 : 0;
    });
    // The second sheet must be covered entirely after a union and not at all after a subtraction.
    expectCovered(on, theirs, result, [&](const VxGePoint3d&) { return isUnion ? 1 : 0; });
  }
  keepEither(on, *surface, made);
}

void intersectSurface(Stage& on)
{
  const auto surface = on.surface();
  // Filled by both branches with entities that on.keep takes over, so whatever needs to look into
  // them has to do so before that.
  VxArray<VxDbEntity*> results;
  if (on.pick(2))
  {
    const auto other = on.surface();
    moveAside(on, *other);
    on.attempt({surface.get(), other.get()}, [&] { return surface->intersectWithSurface(other.get(), results); });
    // The crossing is checked if the call was refused or the first result is a curve. Surfaces
    // that share an area give surfaces instead, for which a length says nothing. This is read
    // before the results are handed to on.keep.
    const bool areLines = on.status() || (!results.isEmpty() && VxDbCurve::cast(results[0]));
    on.keep(results);
    if (areLines)   // a refusal must mean that the surfaces do not meet
      expectCrossing(on, *surface, *other, on.results().length);
    return;
  }
  const auto tool = on.tool();
  const Facets own = on.facetsOf(*surface), solid = on.facetsOf(*tool);
  if (on.attempt({surface.get(), tool.get()}, [&] { return surface->intersectWithSolid(tool.get(), results); }))
    return;
  // An empty list after a success means that the surface itself was cut down to the common part.
  // The check has to precede on.keep, as `common` may refer to one of the results.
  const VxDbEntity& common = results.isEmpty() ? *surface : *results[0];
  expectCovered(on, own, common, within(solid));
  results.isEmpty() ? on.keep(surface.get()) : on.keep(results);
}

void splitSurface(Stage& on)
{
  const auto surface = on.surface();
  // Measured while the surface is whole, as splitByPlane may change it in place.
  const double area = on.areaOf(*surface);
  const VxGePlane plane = anyPlane(on);
  VxArray<VxDbEntity*> curves;
  // The section by the same plane is an operation of its own: its curves are kept whether or not
  // the split below succeeds.
  on.attempt({surface.get()}, [&] { return surface->sectionWithPlane(plane, curves); });
  on.keep(curves);
  // `other` is the part that was cut off. `made` replaces the surface if it is set; otherwise the
  // surface itself has become the remaining part.
  VxDbSurface *other = nullptr, *made = nullptr;
  if (on.attempt({surface.get()}, [&] { return surface->splitByPlane(plane, other, made); }))
    return;
  const auto half = owned(other);
  // The areas are measured on the two parts directly: 25 and 15 pass for a surface of 40. This
  // must come before keepEither, which deletes `made`.
  on.expect("both parts", on.areaOf(*half) + on.areaOf(made ? *made : *surface), area);
  on.keep(half.get());
  keepEither(on, *surface, made);
}

void filletSurfaceEdges(Stage& on)
{
  const auto surface = on.openShell();
  // Inner edges, because a fillet needs a face on either side, and an open shell also has edges at
  // its border with just one.
  const Parts edges = on.innerEdges(*surface, 1 + on.pick(2));
  const double radius = on.number(0.5, 2);
  on.say("radius %g", radius);
  if (!on.attempt({surface.get()},
                  [&] { return surface->filletEdges(edges, listOf({on.length(radius)}), none, none); }))
    on.keep(surface.get());
}

void chamferSurfaceEdges(Stage& on)
{
  const auto surface = on.openShell();
  chamferEdges(on, *surface, on.innerEdges(*surface, 1));
}

void extendSurface(Stage& on)
{
  auto surface = on.surface();
  // Found before on.post takes the surface away. Border edges are asked for because a surface can
  // grow only where it ends.
  const Parts edges = on.borderEdges(*surface, 1);
  const double distance = on.number(0.5, 3);
  const int option = on.pick(3);
  on.say("by %g, option %d", distance, option);
  const VxDbObjectId id = on.post(std::move(surface));
  VxDbObjectId extension;
  // The list of inputs is empty here, as the surface is in the drawing and is passed by its id.
  on.attempt({}, [&] {
    return VxDbSurface::createExtendSurface(id, listOf({edges.first()}), on.length(distance),
                                            VxDbSurface::EdgeExtensionType(option), false, extension);
  });
  on.keep(extension);
}

void trimSurface(Stage& on)
{
  auto blank = on.surface();
  auto outline = on.outline(9);
  // A copy of the outline for the check at the end, because the outline itself goes into the
  // drawing and is no longer at hand then.
  const std::unique_ptr<VxDbEntity> line(VxDbEntity::cast(outline->clone()));
  // Sheet and area describe the surface before the trim, which changes it in place.
  const Facets sheet = on.facetsOf(*blank);
  const double area = on.areaOf(*blank);
  const VxDbObjectId surface = on.post(std::move(blank)), curve = on.post(std::move(outline));
  VxArray<VxGeVector3d> projections;
  // The outline, made with 9 as its argument, is projected straight down onto the surface.
  projections.append(on.along(-up).normal());
  const VxGePoint3d pick = on.at(on.point(2) + VxGeVector3d(0.13, 0.07, 0.03));   // not on an outline
  if (on.attempt({}, [&] {
        return VxDbSurface::trimSurface(surface, nothing, listOf({curve}), projections, pick, on.along(-up).normal(),
                                        false, false);
      }))
    return;
  on.keep(surface);
  // Compares the area that is left with the area before. If hardly anything has gone, the point
  // picked no piece to remove and the check below would expect a hole that cannot be there.
  const bool isPicked = on.results().area < area * (1 - kShare);   // otherwise there is no surface at the picked point
  if (const VxDbObjectPointer<VxDbEntity> left(surface); isPicked)
    expectTrimmed(on, sheet, *VxDbCurve::cast(line.get()), pick, *left.object());
}

void patch(Stage& on)
{
  auto surface = on.surface();
  // The ids of the border edges are collected first and combined with the id of the surface below,
  // which it gets only when it is in the drawing.
  const Parts border = on.border(*surface);
  const int continuity = on.pick(3);
  on.say("continuity %d", continuity);
  const VxDbObjectId id = on.post(std::move(surface));
  VxArray<VxDbEdgeRef> edges;
  // The cast names the list of pointers that the loop runs over; each one is turned into a
  // reference to an edge of the posted surface.
  for (const VxDbSubentId* edge : static_cast<const VxArray<VxDbSubentId*>&>(border))
    edges.append(VxDbEdgeRef(VxDbFullSubentPath(id, *edge)));
  VxDbSurface* made = nullptr;
  on.attempt({}, [&] { return VxDbSurface::createPatchSurface(VxDbPathRef(edges), nothing, continuity, 0.5, made); });
  on.keepFitted(owned(made).get());
}

void blend(Stage& on)
{
  const auto first = on.outline(), second = on.outline(8);
  // The profiles refer to curves that are not in the drawing, so both curves are kept alive by
  // this function until the checks are done.
  VxDbLoftProfile start(first.get()), end(second.get());
  VxDbBlendOptions options;
  VxDbSurface* made = nullptr;
  on.attempt({}, [&] { return VxDbSurface::createBlendSurface(&start, &end, &options, made); });
  const auto sheet = owned(made);
  on.keep(sheet.get());
  // The sheet has to run along both curves that it joins. Without a sheet there is nothing to
  // compare.
  for (const auto* const curve : {&first, &second})
    if (sheet)
      expectAlong(on, *sheet, **curve);
}

void toNurbs(Stage& on)
{
  const auto surface = on.surface();
  // One surface may become several, for example one for each face. Each is owned, kept and deleted
  // within its own round of the loop.
  VxArray<VxDbNurbSurface*> made;
  on.attempt({surface.get()}, [&] { return surface->convertToNurbSurface(made); });
  for (VxDbNurbSurface* one : made)
    on.keep(owned(one).get());
}

// A grid of points over a curved floor, with curves through its rows and columns.
class Net
{
public:
  Net(Stage& on, int uCount, int vCount) : m_place(on.place()), m_uCount(uCount), m_vCount(vCount)
  {
    // The points are stored row by row with v running fastest. With vCount 3 the index 7 gives u =
    // 7 / 3 = 2 and v = 7 % 3 = 1, so the point lies at x 8 and y 3, at a random height. Both
    // divisions are meant to be whole numbers.
    for (int i = 0; i < uCount * vCount; ++i)
      m_points.append(VxGePoint3d(i / vCount * 4, i % vCount * 3, on.shift(2)));
    on.say("net of %d by %d points", uCount, vCount);
  }

  // The inverse of the numbering in the constructor: u 2 and v 1 with vCount 3 lead back to index
  // 7. The stored points are unplaced; the placement is applied on the way out.
  VxGePoint3d at(int u, int v) const { return m_place * m_points[u * m_vCount + v]; }
  // Gives all points in the stored order, v fastest, as editNurbs passes them on as control
  // points.
  VxGePoint3dArray points() const
  {
    VxGePoint3dArray points;
    for (const VxGePoint3d& point : m_points)
      points.append(m_place * point);
    return points;
  }
  // Makes one curve for each fixed index in the other direction: a net of 2 by 4 points has four
  // curves along u with two points each, and two along v with four each. Curves of both directions
  // pass through the same points, so they really meet, as a network needs.
  VxArray<VxDb3dProfile*> curves(bool alongU)
  {
    VxArray<VxDb3dProfile*> profiles;
    for (int i = 0; i < (alongU ? m_vCount : m_uCount); ++i)
    {
      VxGePoint3dArray points;
      for (int k = 0; k < (alongU ? m_uCount : m_vCount); ++k)
        points.append(alongU ? at(k, i) : at(i, k));
      const VxDbSpline curve(points);
      // The net owns the profile and the caller gets a bare pointer. A second call may move the
      // owners within the vector, but not the profiles, so the pointers of the first call stay
      // good.
      profiles.append(m_profiles.emplace_back(std::make_unique<VxDb3dProfile>(&curve)).get());
    }
    return profiles;
  }

private:
  VxGeMatrix3d m_place;
  int m_uCount, m_vCount;
  VxGePoint3dArray m_points;
  // Keeps the profiles alive that curves() has handed out; the net must outlive their use.
  std::vector<std::unique_ptr<VxDb3dProfile>> m_profiles;
};

void network(Stage& on)
{
  const int uCount = 2 + on.pick(3), vCount = 2 + on.pick(3);
  // Not const, as curves() stores the profiles in it, and declared here so that it lives until the
  // surface is made.
  Net net(on, uCount, vCount);
  const VxArray<VxDb3dProfile*> us = net.curves(true), vs = net.curves(false);
  VxDbSurface* made = nullptr;
  on.attempt({}, [&] { return VxDbSurface::createNetworkSurface(us, vs, made); });
  on.keep(owned(made).get());
}

void editNurbs(Stage& on)
{
  // At least four points each way, the fewest that a surface of degree 3 can have.
  const int uCount = 4 + on.pick(3), vCount = 4 + on.pick(3);
  const Net net(on, uCount, vCount);
  const auto knots = [](int count) {
    VxGeKnotVector knots;
    // A clamped uniform vector for degree 3 with count + 4 knots. For five points it is 0 0 0 0 1
    // 2 2 2 2: the ends are repeated four times, so the surface reaches its corner points, and the
    // parameter runs from 0 to count - 3.
    for (int i = 0; i < count + 4; ++i)
      knots.append(std::clamp(i - 3, 0, count - 3));
    return knots;
  };
  VxDbNurbSurface surface(3, 3, false, uCount, vCount, net.points(), none, knots(uCount), knots(vCount));
  const double area = on.areaOf(surface);
  const int u = on.pick(uCount), v = on.pick(vCount);
  // A parameter inside one of the count - 3 spans. For five points that is 0.3 or 1.3, within 0 to
  // 2 and off the knots, which are whole numbers.
  const double atU = 0.3 + on.pick(uCount - 3), atV = 0.4 + on.pick(vCount - 3);
  const VxGeVector3d way = on.direction() * on.number(0.5, 2);
  enum { moved, weighted, refined, removed, rebuilt, led, kinds };
  constexpr const char* names[] = {"point moved", "weight", "knots put in", "row taken out", "rebuilt", "led through"};
  const int kind = on.pick(kinds);
  on.say("%s at %d %d, %g %g by %.2g %.2g %.2g", names[kind], u, v, atU, atV, way.x, way.y, way.z);
  const auto edit = [&]() -> ErrorStatus {
    switch (kind)
    {
    case moved: return surface.setControlPointAt(u, v, net.at(u, v) + on.along(way));
    case weighted: return surface.setWeight(u, v, 2);
    case refined: {
      // The second knot is put in only if the first succeeded; otherwise the first error is
      // returned and not covered by a later success.
      const ErrorStatus status = surface.InsertKnotAtU(atU);
      return status ? status : surface.InsertKnotAtV(atV);
    }
    case removed: return surface.RemoveControlPointsAtU(u);
    case rebuilt: return surface.rebuild(3, 3, uCount + 2, vCount + 1, false);
    }
    // Reached for the last kind, led. The surface is asked to pass through a point beside the one
    // it has at these parameters; the null pointers leave the tangents open.
    VxGePoint3d point;
    const ErrorStatus status = surface.evaluate(atU, atV, point);
    return status ? status : surface.modifyPositionAndTangent(atU, atV, point + on.along(way), nullptr, nullptr);
  };
  if (on.attempt({&surface}, edit))
    return;
  on.keep(&surface);
  // New knots change the description of a surface but not its shape, so the area must stay the
  // same. The other edits may change it.
  if (kind == refined)
    on.expect("area with more knots", on.areaOf(surface), area);
}

// Compares a surface that has followed its curves with a new one that is made from the moved curves.
void follow(Stage& on)
{
  enum { extruded, revolved, swept, lofted, blended, kinds };
  constexpr const char* names[] = {"extruded", "revolved", "swept", "lofted", "blended"};
  const int kind = on.pick(kinds);
  on.say("%s", names[kind]);
  const VxDbObjectId first = on.post(on.outline()), second = on.post(kind == swept ? on.path() : on.outline(8));
  // An empty subentity id stands for the whole curve, so the profile refers to the entity in the
  // drawing. That reference is what a surface can follow.
  const auto profileOf = [](const VxDbObjectId& id) {
    return VxDbPathRef(listOf({VxDbEdgeRef(VxDbFullSubentPath(id, VxDbSubentId()))}));
  };
  // Called twice with the same two curves: once for a surface that follows them and once for an
  // independent one. Profiles and options are made anew in each call, so nothing carries over from
  // the first.
  const auto make = [&](bool follows, VxDbObjectId& id) {
    VxDbLoftProfile one(profileOf(first)), other(profileOf(second));
    VxDbSweepOptions sweep;
    VxDbRevolveOptions revolve;
    VxDbLoftOptions loft;
    VxDbBlendOptions blend;
    switch (kind)
    {
    case extruded: return VxDbSurface::createExtrudedSurface(&one, on.along(up * 5), sweep, follows, id);
    case revolved:
      return VxDbSurface::createRevolvedSurface(&one, on.at({9, 0, 0}), on.about(VxGeVector3d::kYAxis), 2, 0, revolve,
                                                follows, id);
    case swept: return VxDbSurface::createSweptSurface(&one, &other, sweep, follows, id);
    case lofted:
      return VxDbSurface::createLoftedSurface(listOf<VxDbLoftProfile*>({&one, &other}), VxArray<VxDbLoftProfile*>(),
                                              nullptr, loft, follows, id);
    }
    return VxDbSurface::createBlendSurface(&one, &other, &blend, follows, id);
  };
  // Runs a change the way a command does. The surface does not follow its curve at the moment of
  // the change but at the end of the group, so without this there would be nothing to compare.
  const auto command = [&](const auto& change) {
    vxdbBeginUndoGroup(&on.drawing());
    change();
    vxdbEndUndoGroup(&on.drawing());   // actions are evaluated
  };
  VxDbObjectId following, fresh;
  command([&] { on.attempt({}, [&] { return make(true, following); }); });
  if (on.status())
    return;
  const VxGeVector3d aside(on.shift(2), on.shift(2), 0);
  const double larger = on.number(1, 2);
  on.say("moved by %g %g and scaled by %g", aside.x, aside.y, larger);
  command([&] {
    // The pointer closes the curve when the lambda ends, which is before the group ends. The
    // evaluation then finds the curve closed and already changed.
    const VxDbObjectPointer<VxDbEntity> curve(first, VxDb::kForWrite);
    // Scaled first and shifted after that. Only the first curve changes; the second stays, so the
    // surface has to change its shape and not just its place.
    curve->transformBy(on.there(VxGeMatrix3d::translation(aside) * VxGeMatrix3d::scaling(larger)));
  });
  // Made from the curves as they are now, so it shows what the following surface should have
  // become.
  on.attempt({}, [&] { return make(false, fresh); });
  if (on.status())
    return;
  on.keep(following);
  // The results add up, so the area is noted between the two: if the first brings 30 and both
  // together 60, the second has 60 - 30 = 30 and the two agree.
  const double area = on.results().area;
  on.keep(fresh);
  on.expect("area of what follows", area, on.results().area - area);
}

// --- regions

void combineRegions(Stage& on)
{
  const auto region = on.region(), other = on.region();
  const VxGeVector3d aside(on.shift(4), on.shift(4), 0);
  // Moved within its own plane, as the shift has no z: regions can be combined only if they lie in
  // one plane.
  other->transformBy(on.there(VxGeMatrix3d::translation(aside)));
  // One of the values 0 to 2, turned into the kind of boolean operation by the cast below.
  const int operation = on.pick(3);
  on.say("moved by %g %g, operation %d", aside.x, aside.y, operation);
  if (!on.attempt({region.get(), other.get()},
                  [&] { return region->booleanOper(VxDb::BoolOperType(operation), other.get()); }))
    on.keep(region.get());
}

// --- lines

void project(Stage& on)
{
  const auto solid = on.solid();
  // The outline is made with 20 as its argument and projected against `up`, down onto the solid.
  const auto curve = on.outline(20);
  VxArray<VxDbEntity*> results;
  on.attempt({solid.get()}, [&] { return solid->projectOnToSolid(curve.get(), on.along(-up).normal(), results); });
  // Runs after a refusal too, then with whatever the list holds. It must precede on.keep, which
  // takes the curves over.
  expectProjected(on, *curve, *solid, results);
  on.keep(results);
}

void projectOnSheet(Stage& on)
{
  const auto surface = on.surface();
  const auto curve = on.outline(on.number(0, 20, 5));
  moveAside(on, *curve);
  VxArray<VxDbEntity*> results;
  // The curve is projected up or down at random, so it may well look away from the surface and
  // find nothing, which the check has to allow for.
  const VxGeVector3d ahead = on.along(on.pick(2) ? up : -up).normal();
  on.attempt({surface.get()}, [&] { return surface->projectOnToSurface(curve.get(), ahead, results); });
  expectProjected(on, *curve, *surface, results);
  on.keep(results);
}

void sectionGeometry(Stage& on)
{
  const auto solid = on.solid();
  const bool isFlat = on.pick(2);
  const double aside = on.shift(3);
  on.say("%s section at %g", isFlat ? "flat" : "solid", aside);
  // A section looks to one side of its line, which mirroring exchanges.
  const double start = on.place().det() < 0 ? 20 : -20;
  // The line of the section runs along x from one side to the other at y = aside, and the section
  // stands upright on it.
  const VxDbObjectId id = on.post(std::make_unique<VxDbSection>(
    listOf({on.at({start, aside, 0}), on.at({-start, aside, 0})}), on.along(up).normal()));
  VxArray<VxDbEntity*> boundary, fill, background, foreground, tangency;
  const VxDbObjectPointer<VxDbSection> section(id);
  {
    // The settings are open for writing only within this block, so that they are closed again
    // before the section reads them.
    const VxDbObjectPointer<VxDbSectionSettings> settings(section->getSettings(), VxDb::kForWrite);
    settings->setCurrentSectionType(isFlat ? VxDbSectionSettings::k2dSection : VxDbSectionSettings::k3dSection);
  }
  on.attempt({solid.get()}, [&] {
    return section->generateSectionGeometry(solid.get(), boundary, fill, background, foreground, tangency);
  });
  on.keep(boundary);
  // The boundary is compared with a plain section by the same plane. This happens before
  // background and foreground are kept, as their lengths would be added to that of the boundary.
  VxDbRegion* made = nullptr;
  const VxGePlane plane(on.at({0, aside, 0}), on.along(VxGeVector3d::kYAxis).normal());
  if (!on.status() && !solid->getSection(plane, made))
  {
    const auto region = owned(made);
    double perimeter = 0;
    // No region means that the plane misses the solid; the perimeter then stays 0 and the boundary
    // must be empty too.
    region ? region->getPerimeter(perimeter) : Velt::Ok;
    // The perimeter is measured in the placed size, the results in the unplaced one; dividing by
    // on.length(1) brings the two together.
    on.expect("length around the section", on.results().length, perimeter / on.length(1));
  }
  on.keep(background);
  on.keep(foreground);
  // These two lists are not handed to on.keep, so their entities have to be deleted here.
  for (auto* const entities : {&fill, &tangency})
    for (const VxDbEntity* entity : *entities)
      delete entity;
}

// Small changes of everyday parts, which should hardly ever be refused.
void nudge(Stage& on)
{
  constexpr double kSmall = 0.1;
  // The order carries meaning: kinds up to bevelled work on an edge, those after it and before
  // grown on a face, and the last two on the whole solid. A new kind has to be put into the right
  // range and into the names at the same place.
  enum { rounded, bevelled, faceOut, faceIn, moved, tapered, pulled, hollowed, grown, shrunk, kinds };
  constexpr const char* names[] = {"rounded", "bevelled", "face out", "face in", "moved",
                                   "tapered", "pulled",   "hollowed", "grown",   "shrunk"};
  const auto part = on.part();
  const int kind = on.pick(kinds);
  on.say(names[kind]);
  const VxGeMatrix3d move = on.there(VxGeMatrix3d::translation({kSmall, kSmall / 2, kSmall / 3}));
  const double far = on.length(kSmall);
  // Must be drawn before the faces, as a bevel takes its base face from beside this edge.
  const Parts edges = kind <= bevelled ? on.edges(*part, 1) : Parts();
  const Parts faces = kind == bevelled                  ? on.faceBeside(*part, edges.first())
                      : kind > bevelled && kind < grown ? on.flatFace(*part, kind == tapered)
                                                        : Parts();
  // Each kind uses the same small size, inwards with a minus. The default serves both grown and
  // shrunk, which differ in the sign alone.
  const auto change = [&] {
    switch (kind)
    {
    case rounded: return part->filletEdges(edges, listOf({far}), none, none);
    case bevelled: return part->chamferEdges(edges, faces.first(), far, far);
    case faceOut: return part->offsetFaces(faces, far);
    case faceIn: return part->offsetFaces(faces, -far);
    case moved: return part->transformFaces(faces, move);
    case tapered: return part->taperFaces(faces, on.at({}), on.along(up).normal(), 0.02);
    case pulled: return part->extrudeFaces(faces, far, 0);
    case hollowed: return part->shellBody(faces, -far);
    default: return part->offsetBody(kind == grown ? far : -far);
    }
  };
  if (!on.attempt({part.get()}, change))
    on.keep(part.get());
}

}   // namespace

// The list is made at the first call and lives until the program ends, so the reference stays
// valid. An operation can be chosen only if it is entered here. Entries without a third value
// leave that field at its default.
const std::vector<Operation>& allOperations()
{
  static const std::vector<Operation> operations = {
    {"combine", combine},
    {"interfere", interfere},
    {"slice", slice},
    {"sliceBySurface", sliceBySurface},
    {"section", section},
    {"separate", separate},
    {"offsetBody", offsetBody},
    {"shell", shell},
    {"imprint", imprint},
    {"fillet", fillet},
    {"chamfer", chamfer},
    {"offsetFaces", offsetFaces},
    {"removeFaces", removeFaces},
    {"taperFaces", taperFaces},
    {"moveFaces", moveFaces},
    {"extrudeFaces", extrudeFaces},
    {"moveParts", moveParts},
    {"nudge", nudge},
    {"rebuild", rebuild},
    {"extrude", extrude},
    {"revolve", revolve},
    {"sweep", sweep},
    {"spring", spring},
    {"loft", loft},
    {"carryHistory", carryHistory},
    {"meshToSolid", meshToSolid},
    {"thicken", thicken},
    {"offsetSurface", offsetSurface},
    {"cutSurface", cutSurface},
    {"combineSurfaces", combineSurfaces},
    {"intersectSurface", intersectSurface},
    {"splitSurface", splitSurface},
    {"filletSurfaceEdges", filletSurfaceEdges},
    {"chamferSurfaceEdges", chamferSurfaceEdges},
    {"extendSurface", extendSurface},
    {"trimSurface", trimSurface},
    {"patch", patch},
    {"blend", blend},
    {"toNurbs", toNurbs},
    {"network", network},
    {"editNurbs", editNurbs},
    {"follow", follow},
    {"combineRegions", combineRegions},
    {"project", project},
    {"projectOnSheet", projectOnSheet},
    {"hiddenLines", hiddenLines},
    {"sectionGeometry", sectionGeometry},
    {"sections", sections, true},
    {"views", views, true},
    {"prism", prism},
    {"turning", turning},
    {"tube", tube},
    {"tower", tower},
    {"barrel", barrel},
    {"sculpt", sculpt},
    {"convert", convert},
    {"alongPath", alongPath},
    {"modelMesh", modelMesh},
    {"roundSheets", roundSheets},
    {"joinRims", joinRims},
    {"extendEdges", extendEdges},
    {"build", build},
    {"explode", explode},
    {"castRays", castRays},
    {"carve", carve},
    {"live", live, true},
    {"redraw", redraw, true},
    {"redrill", redrill, true},
    {"refer", refer, true},
    {"resize", resize, true},
    {"rework", rework, true},
    {"spin", spin, true},
    {"travel", travel, true},
    {"refuse", refuse, true},
  };
  return operations;
}
