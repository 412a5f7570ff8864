// Solids with a history, and surfaces that follow curves, whose profile or path is redrawn: one of its sides gets more vertices or
// loses some. Earlier edits of other parts, and surfaces that follow these parts, must be as if the line had been drawn like that
// from the start.
#include "assocGeomRef.h"
#include "drawnBody.h"
#include "edits.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/db3dProfile.h"

#include <cmath>
#include <optional>

using Velt::ErrorStatus;

namespace {

using Points = VxGePoint3dArray;

// Additional vertices on one side of a line, the rest of which stays the same.
struct Bump
{
  bool isInPath = false;
  int side = 0, corners = 1;
  bool operator==(const Bump& o) const { return isInPath == o.isInPath && side == o.side; }
};

Points withBump(const Points& line, const Bump& bump)
{
  const VxGeVector3d out = bump.isInPath ? VxGeVector3d(0.5, 0.8, 0) : line[bump.side].asVector().normal() * 0.5;
  Points bumpy;
  for (int i = 0; i < line.length(); ++i)
  {
    bumpy.append(line[i]);
    if (i != bump.side)
      continue;
    const VxGePoint3d from = line[i], to = line[(i + 1) % line.length()];
    const auto at = [&](double share) { return from + (to - from) * share; };
    if (bump.corners > 1)
      bumpy.append(at(0.35));
    bumpy.append(at(0.5) + out);
    if (bump.corners > 2)
      bumpy.append(at(0.55) + out);
    if (bump.corners > 1)
      bumpy.append(at(0.65));
  }
  return bumpy;
}

enum Kind { follow, paint, round, notch, kinds };
constexpr const char* kindNames[] = {"follow", "paint", "round", "notch"};

struct Done
{
  Kind kind;
  VxGePoint3d middle;
};

// Edits the face or edge with this midpoint. Returns the new surface if the edit makes one that follows the edge.
VxDbObjectId apply(Stage& on, const VxDbObjectId& id, const Done& done)
{
  VxDbObjectId follower;
  const VxDbSubentId part =
    on.partAt(id, done.kind == paint ? VxDb::kFaceSubentType : VxDb::kEdgeSubentType, done.middle);
  if (part.isNull())
    on.complain("no part there");
  else
    command(on, [&] {
      if (done.kind == notch)
      {
        const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
        VxDb3dSolid tool;
        tool.createBox(0.7, 0.8, 0.9);
        tool.transformBy(on.place() * VxGeMatrix3d::translation(done.middle.asVector()));
        if (solid)
          on.attempt({}, [&] { return solid->booleanOper(VxDb::kBoolSubtract, &tool); });
        return;
      }
      if (done.kind == follow)
      {
        VxDb3dProfile profile(pathOf(id, part));
        VxDbSweepOptions options;
        on.attempt({}, [&] {
          return VxDbSurface::createExtrudedSurface(&profile, on.along({0.6, 1, 1.4}), options, true, follower);
        });
        return;
      }
      const VxDbObjectPointer<VxDbEntity> entity(id, VxDb::kForWrite);
      Parts parts;
      parts.add(part);
      VxDb3dSolid* const solid = VxDb3dSolid::cast(entity.object());
      VxDbSurface* const surface = VxDbSurface::cast(entity.object());
      const VxCmColor red = VxCmColor::fromIndex(1);
      const double radius = on.length(0.2);
      on.attempt({}, [&] {
        if (done.kind == paint)
          return solid ? solid->setSubentColor(part, red) : surface->setSubentColor(part, red);
        return solid ? solid->filletEdges(parts, listOf({radius}), VxArray<double>(), VxArray<double>())
                     : surface->filletEdges(parts, radius, true);
      });
    });
  return follower;
}

// Complains if two bodies differ in their measures, or if a face is red in only one of them.
void compare(Stage& on, const VxDbObjectId& now, const VxDbObjectId& wanted, const char* what)
{
  const VxDbObjectPointer<VxDbEntity> one(now), other(wanted);
  if (!one || !other)
    return on.complain(std::string(what) + (one ? " is not wanted" : " is gone"));
  if (const std::string difference = differenceOf(on.measured(*one.object()), on.measured(*other.object()));
      !difference.empty())
    on.complain(std::string(what) + ": " + difference);
  for (const auto& [middle, id] : on.allParts(*one.object(), VxDb::kFaceSubentType))
  {
    const auto isRed = [](const VxDbEntity& entity, const VxDbSubentId& face) {
      VxCmColor color;
      const VxDb3dSolid* const solid = VxDb3dSolid::cast(&entity);
      const VxDbSurface* const surface = VxDbSurface::cast(&entity);
      return !(solid ? solid->getSubentColor(face, color) : surface->getSubentColor(face, color)) &&
             color.colorIndex() == 1;
    };
    const VxDbSubentId there = on.partAt(wanted, VxDb::kFaceSubentType, middle);
    if (!there.isNull() && isRed(*one.object(), id) != isRed(*other.object(), there))
      on.complain(std::string(what) + ": " +
                  (isRed(*one.object(), id) ? "a face is painted" : "a face has lost its paint"));
  }
}

}   // namespace

void redraw(Stage& on)
{
  const DrawnBody::Kind kind = DrawnBody::Kind(on.pick(DrawnBody::kinds));
  const bool isSolid = on.pick(2) == 0;
  Lines plain;
  const int corners = 3 + on.pick(4);
  for (int i = 0; i < corners; ++i)
  {
    const double turn = (isSolid ? 2 : 1) * M_PI * i / corners + 0.3, reach = 3 + on.pick(3) * 0.5;
    plain.profile.append(VxGePoint3d(reach * std::cos(turn), reach * std::sin(turn), 0));
  }
  plain.path = pointsOf({{0, 0, 0}, {0, 0, 14}});
  for (int i = on.pick(3); i > 0; --i)
    plain.path.append(plain.path.last() + VxGeVector3d(on.shift(1) * 6, on.shift(1) * 6, 14));
  on.say("%s %s of %d corners, path of %d", DrawnBody::nameOf(kind), isSolid ? "solid" : "surface", corners,
         plain.path.length());

  // Two bumps, each of which is added and removed independently of the other.
  Bump bumps[2];
  for (Bump& bump : bumps)
  {
    bump.isInPath = kind == DrawnBody::swept && on.pick(3);
    const Points& line = bump.isInPath ? plain.path : plain.profile;
    bump.side = on.pick(line.length() - (bump.isInPath || !isSolid));
    bump.corners = 1 + on.pick(3);
    on.say("%s %d with %d corners", bump.isInPath ? "leg" : "side", bump.side, bump.corners + (bump.corners > 1));
  }
  const auto drawn = [&](int which) {
    Lines lines = plain;
    for (const bool isInPath : {false, true})
    {
      Points& line = isInPath ? lines.path : lines.profile;
      // The later side first, so that the numbers of the earlier sides stay valid.
      const bool isFirstLater = bumps[0].side > bumps[1].side;
      for (const int i : {isFirstLater ? 0 : 1, isFirstLater ? 1 : 0})
        if (bumps[i].isInPath == isInPath && which & (1 << i) && (i == 0 || which != 3 || !(bumps[0] == bumps[1])))
          line = withBump(line, bumps[i]);
    }
    return lines;
  };

  int now = on.pick(4);
  DrawnBody redrawn(on, kind, isSolid, drawn(now));
  // Edit only parts that exist in all forms of the line. If both bumps belong to the same side, the form with both has only the
  // first, so the form with the second alone is checked as well.
  std::vector<std::unique_ptr<DrawnBody>> others;
  for (const int which : {0, 3, 2})
    if (which != 2 || bumps[0] == bumps[1])
      others.push_back(std::make_unique<DrawnBody>(on, kind, isSolid, drawn(which)));
  if (on.status())
    return;
  std::vector<Done> done;
  std::vector<VxDbObjectId> followers;
  for (int left = 1 + on.pick(3); left > 0 && !on.status(); --left)
  {
    const Kind what = Kind(on.pick(kinds));
    const int type = what == paint ? VxDb::kFaceSubentType : VxDb::kEdgeSubentType;
    std::vector<VxGePoint3d> common;
    {
      const VxDbObjectPointer<VxDbEntity> entity(redrawn.id());
      for (const auto& [middle, id] : on.allParts(*entity.object(), type))
        if (std::none_of(others.begin(), others.end(),
                         [&, at = middle](const auto& other) { return on.partAt(other->id(), type, at).isNull(); }))
          common.push_back(middle);
    }
    if (common.empty())
      break;
    done.push_back({what, common[size_t(on.pick(int(common.size())))]});
    on.say("%s %.3g %.3g %.3g", kindNames[what], done.back().middle.x, done.back().middle.y, done.back().middle.z);
    followers.push_back(apply(on, redrawn.id(), done.back()));
    for (const auto& other : others)
      if (!on.status())
        apply(on, other->id(), done.back());
  }
  bool hasBeenWrong = false;
  for (int left = 1 + on.pick(3); left > 0 && !on.status(); --left)
  {
    now = (now + 1 + on.pick(3)) % 4;
    on.say("drawn with %d", now);
    const VxGeMatrix3d moves[] = {VxGeMatrix3d::kIdentity, VxGeMatrix3d::translation({30, 10, 5}),
                                  VxGeMatrix3d::rotation(0.7, {1, 2, 3}),
                                  VxGeMatrix3d::mirroring(VxGePlane({20, 0, 0}, {1, 0.5, 0}))};
    const int move = on.pick(int(std::size(moves)));
    if (move)
      redrawn.move(on.there(moves[move]));
    // Sometimes the line is first redrawn wrongly. This removes parts of a surface, and with them their fillets and the surfaces
    // that follow them. So a surface gets a wrong line only if all its edits are painted faces.
    const bool survivesWrongLine =
      isSolid || std::all_of(done.begin(), done.end(), [](const Done& one) { return one.kind == paint; });
    if (survivesWrongLine && on.pick(3) == 2)
    {
      on.say("after a wrong line");
      Lines wrong = drawn(now);
      if (isSolid)
        wrong.profile = pointsOf({{0, 0, 0}, {0, 0, 0}, {0, 0, 0}});
      else
        wrong.profile[0] = VxGePoint3d() - wrong.profile[0].asVector() * 2;
      redrawn.redraw(wrong);
      hasBeenWrong = true;
    }
    redrawn.redraw(drawn(now));
    if (move)
    {
      on.say(move == 1 ? "moved meanwhile" : move == 2 ? "turned meanwhile" : "mirrored meanwhile");
      redrawn.move(on.there(moves[move].inverse()));
    }
  }
  // Copy the body into a drawing that already holds a copy of it.
  VxDbDatabase elsewhere;
  std::vector<VxDbObjectId> followersThere = followers;
  std::optional<DrawnBody> copy;
  if (on.pick(2) && !on.status())
  {
    now = (now + 1 + on.pick(3)) % 4;
    on.say("copied into another drawing, drawn with %d", now);
    std::vector<VxDbObjectId> none;
    redrawn.copiedInto(elsewhere, none);
    copy.emplace(redrawn.copiedInto(elsewhere, followersThere));
    for (DrawnBody* const one : {&redrawn, &*copy})
      one->redraw(drawn(now));
  }
  const DrawnBody afresh(on, kind, isSolid, drawn(now));
  std::vector<VxDbObjectId> wanted;
  for (const Done& one : done)
    if (!on.status())
      wanted.push_back(apply(on, afresh.id(), one));
  if (on.status())
    return;
  on.keep(redrawn.id());
  compare(on, redrawn.id(), afresh.id(), "body");
  for (size_t i = 0; i < done.size(); ++i)
    // A surface that lost its edge for a while no longer follows it.
    if (done[i].kind == follow && isFollower(wanted[i]) && (!hasBeenWrong || isFollower(followers[i])))
    {
      compare(on, followers[i], wanted[i], "follower");
      if (copy)
        compare(on, followersThere[i], wanted[i], "copied follower");
    }
  if (copy)
    compare(on, copy->id(), afresh.id(), "copy");
}
