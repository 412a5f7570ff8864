// Redraws the profile of an extruded solid with fillets and chamfers again and again, at random. Keeps track of which edges a
// person would call the same, and reports an edge that has lost its blend, and one that has got the blend of another.
#pragma once

#include "../modelledSolids.h"
#include "dbClone.h"
#include "dbCurves.h"
#include "recordedSolids.h"
#include "region/dbRegion.h"
#include "solhist/nodes/dbShSweep.h"
#include "surfaces/options/dbSweepOptions.h"
#include "throughFile.h"

#include <cmath>
#include <functional>
#include <random>

// Keeps two accounts of one solid: the solid itself in the drawing, and in m_profile what a person
// would expect of it. Each redraw changes m_profile first and hands the new outline to the
// extrusion step. The solid is then probed at points computed from m_profile and m_place, and what
// is found there is compared with the marks. All choices come from m_random, so a seed repeats its
// run.
class RedrawnProfiles : public RecordedSolids
{
protected:
  // `either` if both results are acceptable: two sides were joined of which only one was blended, or there is a new vertex between
  // the remains of two sides that had a common vertex.
  enum class Blended { no, yes, either };

  // Stands for a vertex and also for the side from it to the next vertex, so adding or removing a
  // vertex must settle the marks of both.
  struct Corner
  {
    VxGePoint2d at;
    // Whether the vertical edge at the vertex, and the upper edge of the side that starts here, are blended.
    Blended verticalEdge = Blended::no, upperEdge = Blended::no;
    // Survives the removal, so that a vertex added to this side later is not judged: it may pass
    // for the removed one.
    bool hadBlend = false;   // true if a removed vertex of this side was blended
    // Decides in onBlend how far the middle of the blend lies from the vertex. It has no meaning
    // while the vertical edge is sharp.
    bool isRound = false;    // true for a fillet, false for a chamfer
    // A neighbouring vertex was added or removed, so this one must not move: nobody could tell which of them is new.
    bool isBesideChange = false;
    // Whether the blend at the vertex, and the side that starts here, are painted.
    Blended red = Blended::no, redSide = Blended::no;
  };
  // Only the upper edge of a hole is tracked. A hole added later starts with a sharp one.
  struct Hole
  {
    VxGePoint2d middle;
    double radius;
    Blended upperEdge = Blended::no;
  };
  // A plain value in its own plane, before m_place is applied. Copies are kept to get back to an
  // earlier state after an undo.
  struct Profile
  {
    std::vector<Corner> corners;
    std::vector<Hole> holes;
  };

  // Draws a profile, blends three edges, and redraws it. Returns the first fault, or an empty string.
  std::string faultOf(unsigned seed, int redraws)
  {
    // One fixture runs several seeds in a row, so the generator, the placement and the log start
    // afresh for each.
    m_random.seed(seed);
    m_place.setToIdentity();
    m_changes.clear();
    m_profile = firstProfile();
    start();
    blendThree();
    paintTwo();
    std::string fault = faultOfBlends();
    for (int i = 0; i < redraws && fault.empty(); ++i)
    {
      // The state to return to if this redraw is undone.
      const Profile before = m_profile;
      m_profile = changed(before);
      m_changes += " | ";
      if (chance(0.2))
        drawNothing();
      // Reads the flag and clears it, because the profile drawn next does make a solid. An undo of
      // that redraw leads back to the profile that makes none, so faultOfUndo has to know.
      const bool comesFromNothing = std::exchange(m_makesNothing, false);
      // The group makes the redraw a single step, so the one undo in faultOfUndo takes back the
      // new profile together with the rebuilt solid.
      vxdbBeginUndoGroup(drawing.get());
      redraw();
      vxdbEndUndoGroup(drawing.get());
      // Without the blends there is nothing left to compare, so a refusal ends the run without a
      // fault.
      if (m_isRefused)
        return "";
      fault = faultOfBlends();
      if (fault.empty() && chance(0.2))
        fault = faultOfUndo(before, comesFromNothing);
      // The drawing is replaced only after the undo test, since the undo group of this redraw
      // belongs to the old one.
      if (fault.empty() && chance(0.1))
        moveIntoAnotherDrawing();
      // Counts redraws from 1 and appends the whole log, so the message alone tells how the fault
      // came about.
      if (!fault.empty())
        fault = std::to_string(i + 1) + ": " + fault + m_changes;
    }
    return fault;
  }

private:
  // The radius is small against the shortest side allowed: the middle of a side of length 6 is 3
  // away from its vertices, far outside a blend of 0.4. Both inner and least are limits for
  // isSound.
  static constexpr double height = 10, radius = 0.4, inner = 14, least = 6;

  // --- random numbers

  double between(double low, double high) { return std::uniform_real_distribution<double>(low, high)(m_random); }
  bool chance(double share) { return between(0, 1) < share; }
  // The upper bound of the distribution is inclusive, hence the 1 that is subtracted. The count
  // must be at least 1.
  int below(size_t count) { return std::uniform_int_distribution<int>(0, static_cast<int>(count) - 1)(m_random); }

  // --- profiles

  static VxGePoint2d cornerAt(const Profile& profile, int i)
  {
    // Adding the count lets callers ask for the vertex before the first: with 5 vertices, -1 gives
    // (-1 + 5) % 5 = 4.
    const int count = static_cast<int>(profile.corners.size());
    return profile.corners[(i + count) % count].at;
  }

  // True if the polygon has proper corners around a disk that is reserved for the holes, and the holes do not touch.
  static bool isSound(const Profile& profile)
  {
    for (int i = 0; i < static_cast<int>(profile.corners.size()); ++i)
    {
      const VxGeVector2d side = cornerAt(profile, i + 1) - cornerAt(profile, i),
                         next = cornerAt(profile, i + 2) - cornerAt(profile, i + 1),
                         out = cornerAt(profile, i) - VxGePoint2d();
      // The cross product divided by the length is the signed distance of the origin from the line
      // of the side. For a side from (20, -10) to (20, 10) it is 400 / 20 = 20, which passes the
      // limit of 14. Run the other way, the side would give -20, so the vertices must go
      // counterclockwise. The last condition refuses turns below 0.3 radians to either side;
      // concave vertices are allowed.
      const double length = side.length();
      const auto cross = [](const VxGeVector2d& a, const VxGeVector2d& b) { return a.x * b.y - a.y * b.x; };
      if (length < least || cross(out, side) / length < inner ||
          std::abs(std::atan2(cross(side, next), side.dotProduct(next))) < 0.3)
        return false;
    }
    for (const Hole& hole : profile.holes)
    {
      // Sides stay at least 14 away from the origin and holes end within 13, so at least 1 is left
      // between them.
      if ((hole.middle - VxGePoint2d()).length() + hole.radius > inner - 1)
        return false;
      for (const Hole& other : profile.holes)
        if (&hole != &other && (hole.middle - other.middle).length() < hole.radius + other.radius + 2)
          return false;
    }
    return true;
  }

  Profile firstProfile()
  {
    // Draws again until a profile is sound. The angles are shifted by at most a fifth of a step,
    // so the vertices keep their order around the origin. There are 4 to 12 vertices and up to 3
    // holes.
    for (;;)
    {
      Profile profile;
      for (int count = 4 + below(9), i = 0; i < count; ++i)
      {
        const double angle = 2 * M_PI * (i + between(-0.2, 0.2)) / count, out = between(22, 40);
        profile.corners.push_back({VxGePoint2d(out * std::cos(angle), out * std::sin(angle))});
      }
      for (int left = below(4); left > 0; --left)
        profile.holes.push_back(newHole());
      if (isSound(profile))
        return profile;
    }
  }

  // The hole may overlap another or reach too far out; callers reject such a profile with isSound.
  Hole newHole() { return {VxGePoint2d(between(-10, 10), between(-10, 10)), between(1.5, 3)}; }

  // Two sides that agree keep their mark. If they differ, either result is acceptable for the
  // joined side.
  static Blended joined(Blended one, Blended other) { return one == other ? one : Blended::either; }

  void changeOne(Profile& profile, bool mayAdd)
  {
    std::vector<Corner>& corners = profile.corners;
    const int i = below(corners.size()), count = static_cast<int>(corners.size());
    // Without mayAdd only the first three cases can be drawn, which move a vertex or shift a hole.
    switch (below(mayAdd ? 6 : 3))
    {
    case 0:
    case 1:
      // The step is spent without a change, as in the other cases whose condition fails.
      if (corners[i].isBesideChange)
        break;
      m_changes += " move " + std::to_string(i);
      corners[i].at = corners[i].at + VxGeVector2d(between(-3, 3), between(-3, 3));
      break;
    case 2:
      if (!profile.holes.empty())
      {
        Hole& hole = profile.holes[below(profile.holes.size())];
        m_changes += " shift hole";
        hole.middle = hole.middle + VxGeVector2d(between(-1, 1), between(-1, 1));
        hole.radius = between(1.5, 3);
      }
      break;
    case 3:
      // The limits of 12 here and 4 below keep the count within the range that firstProfile draws.
      if (count < 12)
      {
        const VxGeVector2d side = cornerAt(profile, i + 1) - corners[i].at;
        // The division by the length turns the perpendicular vector used below into one that is 2
        // to 6 long. A positive value puts the new vertex outside the side, a negative one inside.
        const double out = between(2, 6) * (chance(0.5) ? 1 : -1) / side.length();
        m_changes += " add after " + std::to_string(i);
        // The copy passes on the marks of the side, so both parts of the divided side count as
        // blended or painted if the whole did. It is taken before the neighbours are marked, so
        // the added vertex itself may still be moved.
        Corner added = corners[i];
        added.at = corners[i].at + side * between(0.35, 0.65) + VxGeVector2d(side.y, -side.x) * out;
        added.verticalEdge = corners[i].hadBlend ? Blended::either : Blended::no;
        added.red = added.verticalEdge;
        corners[i].isBesideChange = corners[(i + 1) % count].isBesideChange = true;
        corners.insert(corners.begin() + i + 1, added);
      }
      break;
    case 4:
      if (count > 4)
      {
        m_changes += " remove " + std::to_string(i);
        // The side before the removed vertex now runs on to the next vertex and takes over the
        // removed side, hence the joined marks.
        Corner& before = corners[(i + count - 1) % count];
        before.upperEdge = joined(before.upperEdge, corners[i].upperEdge);
        before.redSide = joined(before.redSide, corners[i].redSide);
        before.hadBlend |= corners[i].hadBlend || corners[i].verticalEdge != Blended::no;
        // The neighbours are marked before the erasure, which shifts the indices and makes the
        // reference invalid.
        before.isBesideChange = corners[(i + 1) % count].isBesideChange = true;
        corners.erase(corners.begin() + i);
      }
      break;
    default:
      // With three holes and an unlucky draw nothing happens. With none, a hole is added.
      if (chance(0.5) && !profile.holes.empty())
      {
        m_changes += " remove hole";
        profile.holes.erase(profile.holes.begin() + below(profile.holes.size()));
      }
      else if (profile.holes.size() < 3)
      {
        m_changes += " add hole";
        profile.holes.push_back(newHole());
      }
    }
  }

  Profile changed(const Profile& before)
  {
    const std::string changes = m_changes;
    // A rejected attempt also has its entries taken out of the log, so the log lists only changes
    // that were drawn.
    for (;; m_changes = changes)
    {
      Profile profile = before;
      // The marks concern a single redraw. What was added in the last one is known by now and may
      // move.
      for (Corner& corner : profile.corners)
        corner.isBesideChange = false;
      // Only the first change may add or remove something. Up to two moves or shifts follow, so
      // that a person could still tell which edge is which.
      changeOne(profile, true);
      for (int more = below(3); more > 0; --more)
        changeOne(profile, false);
      if (isSound(profile))
        return profile;
    }
  }

  // --- drawing

  // Returns the profile as a polyline or region, starting at a random vertex, in a random direction.
  std::unique_ptr<VxDbEntity> drawn()
  {
    VxDbPolyline outline;
    const int count = static_cast<int>(m_profile.corners.size()), first = below(count), way = chance(0.5) ? 1 : -1;
    // With 5 vertices, a start at 1 and backward direction, the order is 1, 0, 4, 3, 2. The number
    // of an edge in the outline therefore says nothing about which edge it is.
    for (int i = 0; i < count; ++i)
      outline.addVertexAt(i, cornerAt(m_profile, (first + way * i + count) % count));
    outline.setClosed(true);
    m_changes += way > 0 ? " from " : " back from ";
    m_changes += std::to_string(first);
    // A polyline cannot hold holes, so only a profile without any has the choice.
    if (m_profile.holes.empty() && chance(0.5))
      return std::unique_ptr<VxDbEntity>(VxDbEntity::cast(outline.clone()));
    m_changes += " region";
    std::unique_ptr<VxDbRegion> region = regionOf(outline);
    std::vector<Hole> holes = m_profile.holes;
    // The order in which the holes are cut out must not matter either.
    std::shuffle(holes.begin(), holes.end(), m_random);
    for (const Hole& hole : holes)
    {
      VxDbCircle circle({hole.middle.x, hole.middle.y, 0}, VxGeVector3d::kZAxis, hole.radius);
      EXPECT_EQ(region->booleanOper(VxDb::kBoolSubtract, regionOf(circle).get()), 0);
    }
    return region;
  }

  // Expects one closed outline, which gives one region. The caller owns it.
  static std::unique_ptr<VxDbRegion> regionOf(VxDbEntity& outline)
  {
    VxArray<VxDbRegion*> regions;
    EXPECT_EQ(VxDbRegion::createFromCurves(listOf(outline), regions), 0);
    return std::unique_ptr<VxDbRegion>(regions[0]);
  }

  void start()
  {
    m_solid = post(*drawing, new VxDb3dSolid);
    const VxDbObjectPointer<VxDb3dSolid> solid(m_solid, VxDb::kForWrite);
    VxDbSweepOptions options;
    // The history is switched on before the extrusion is made, which redraw later finds as step 0.
    EXPECT_EQ(solid->setRecordHistory(true), 0);
    EXPECT_EQ(solid->createExtrudedSolid(drawn().get(), {0, 0, height}, options), 0);
    if (chance(0.3))
      place(VxGeMatrix3d::translation({100, 20, 5}));
    // Mirroring turns the solid into its mirror image, so recognition must not rely on a sense of
    // rotation.
    if (chance(0.3))
      place(VxGeMatrix3d::mirroring(VxGePlane({30, 0, 0}, {1, 0, 0})));
  }

  void place(const VxGeMatrix3d& matrix)
  {
    EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(m_solid, VxDb::kForWrite)->transformBy(matrix), 0);
    // The new matrix is applied after the earlier ones. The origin goes to (100, 20, 5) by the
    // translation and then to (-40, 20, 5) by the mirroring at x = 30.
    m_place.preMultBy(matrix);
  }

  void redraw()
  {
    std::unique_ptr<VxDbEntity> profile = drawn();
    // The outline is drawn in its own plane and has to be brought to where the solid lies now.
    EXPECT_EQ(profile->transformBy(m_place), 0);
    EXPECT_EQ(
      VxDbObjectPointer<VxDbShExtrusion>(stepsOf(m_solid)[0], VxDb::kForWrite)->setSweepEntity(profile.release()), 0);
    // The rebuild is expected to succeed even if the blends are refused, so only the log of the
    // evaluation tells.
    EvaluationLog log;
    EXPECT_EQ(rebuild(m_solid, &log), 0);
    m_isRefused = log.calls.find("node:150") != std::string::npos;
  }

  // Sets a profile that makes no solid. It must not change how the next profile is recognised, whatever happens in between.
  void drawNothing()
  {
    // Stays set until the next redraw, so that faultOfUndo can allow for a failing rebuild.
    m_makesNothing = true;
    const int kind = below(4);
    VxDbPolyline line;
    // In this order the closed line crosses itself at (5, 5). Kind 1 repeats the first point four
    // times, kind 2 leaves the line open, and kind 3 sets no entity at all.
    const VxGePoint2d corners[] = {{0, 0}, {10, 10}, {10, 0}, {0, 10}};
    for (int i = 0; i < 4; ++i)
      line.addVertexAt(i, kind == 1 ? corners[0] : corners[i]);
    line.setClosed(kind != 2);
    m_changes += kind == 0 ? " crossed" : kind == 1 ? " a point" : kind == 2 ? " open" : " none";
    vxdbBeginUndoGroup(drawing.get());
    EXPECT_EQ(VxDbObjectPointer<VxDbShExtrusion>(stepsOf(m_solid)[0], VxDb::kForWrite)
                ->setSweepEntity(kind == 3 ? nullptr : VxDbEntity::cast(line.clone())),
              0);
    // The status is ignored, because a failure is what this profile is meant to cause.
    rebuild(m_solid);
    vxdbEndUndoGroup(drawing.get());
    if (chance(0.3))
    {
      m_changes += " undo redo";
      // After undo and redo the useless profile is in force again, so m_makesNothing still holds.
      EXPECT_EQ(vxdbUndo(drawing.get()), 0);
      EXPECT_EQ(vxdbRedo(drawing.get()), 0);
    }
    if (chance(0.5))
      moveIntoAnotherDrawing();
  }

  // --- blends

  struct Edge
  {
    std::string name;
    VxGePoint3d point;
    // Points into m_profile, so a blend is noted by writing through it. The list must not be used
    // after m_profile was replaced or its vertices were added or removed.
    Blended* blended;
    int corner;   // vertex near the edge, or -1 for a hole
  };

  // Gives a point for each tracked edge where it lies if it is sharp. A blend takes the edge away
  // from that point, which is how faultOfBlends tells the two apart.
  std::vector<Edge> edges()
  {
    std::vector<Edge> edges;
    const auto at = [this](const VxGePoint2d& point, double share) {
      return m_place * VxGePoint3d(point.x, point.y, height * share);
    };
    for (int i = 0; i < static_cast<int>(m_profile.corners.size()); ++i)
    {
      Corner& corner = m_profile.corners[i];
      const VxGePoint2d middle = corner.at + (cornerAt(m_profile, i + 1) - corner.at) * 0.5;
      edges.push_back({"corner " + std::to_string(i), at(corner.at, 0.4), &corner.verticalEdge, i});
      edges.push_back({"side " + std::to_string(i), at(middle, 1), &corner.upperEdge, i});
    }
    // The vector (0.6, 0.8) has length 1, so the point lies on the rim: for a hole of radius 2
    // around (1, 1) it is (2.2, 2.6).
    for (Hole& hole : m_profile.holes)
      edges.push_back({"hole", at(hole.middle + VxGeVector2d(0.6, 0.8) * hole.radius, 1), &hole.upperEdge, -1});
    return edges;
  }

  void blendThree()
  {
    std::vector<Edge> left = edges();
    for (int i = 0; i < 3 && !left.empty(); ++i)
    {
      // A copy, because the list is thinned out below while the choice is still needed.
      const Edge chosen = left[below(left.size())];
      const VxDbObjectPointer<VxDb3dSolid> solid(m_solid, VxDb::kForWrite);
      SubentIds ids;
      ids.add(edgeThrough(*solid.object(), chosen.point));
      VxArray<double> radii, none;
      radii.append(radius);
      const bool isRound = chance(0.7);
      m_changes += (isRound ? " round " : " bevel ") + chosen.name;
      // A chamfer also needs a face beside the edge. Both its distances are equal, so the bevel is
      // symmetrical.
      EXPECT_EQ(isRound ? solid->filletEdges(ids, radii, none, none)
                        : solid->chamferEdges(ids, faceAt(*solid.object(), chosen.point), radius, radius),
                0);
      *chosen.blended = Blended::yes;
      if (chosen.corner >= 0)
        m_profile.corners[chosen.corner].isRound = isRound;
      const int count = static_cast<int>(m_profile.corners.size());
      left.erase(std::remove_if(left.begin(), left.end(),
                                [&](const Edge& edge) {
                                  // Takes out edges at the same vertex and its two neighbours, so
                                  // the blends start well apart. With 6 vertices and 5 chosen,
                                  // vertex 0 is 1 apart and vertex 4 is 5 apart, so both go, while
                                  // vertex 3 stays. A chosen hole takes out only itself.
                                  const int apart = (edge.corner - chosen.corner + count) % count;
                                  return edge.blended == chosen.blended ||
                                         (edge.corner >= 0 && chosen.corner >= 0 && (apart < 2 || apart == count - 1));
                                }),
                 left.end());
    }
  }

  // If two of the three edges at a vertex are blended, the second blend may continue around the first one onto the third edge.
  void spreadAtCorners()
  {
    std::vector<Corner>& corners = m_profile.corners;
    // Goes round twice, since a mark set at one vertex may give a vertex already visited its
    // second blended edge.
    for (size_t i = 0; i < 2 * corners.size(); ++i)
    {
      Corner &corner = corners[i % corners.size()], &before = corners[(i + corners.size() - 1) % corners.size()];
      // The three edges that meet at the upper end of the vertex.
      Blended* const edges[] = {&corner.verticalEdge, &corner.upperEdge, &before.upperEdge};
      if (std::count_if(edges, edges + 3, [](const Blended* edge) { return *edge != Blended::no; }) == 2)
        for (Blended* edge : edges)
          if (*edge == Blended::no)
            *edge = Blended::either;
    }
  }

  std::string faultOfBlends()
  {
    // Has to come first: a blend that ran on around a corner would otherwise be reported as a
    // fault. The marks stay in m_profile for later redraws.
    spreadAtCorners();
    const VxDbObjectPointer<VxDb3dSolid> solid(m_solid);
    for (const Edge& edge : edges())
      if (*edge.blended != Blended::either &&
          edgeThrough(*solid.object(), edge.point).isNull() != (*edge.blended == Blended::yes))
        return edge.name + (*edge.blended == Blended::yes ? " is sharp" : " is blended");
    for (int i = 0; i < static_cast<int>(m_profile.corners.size()); ++i)
    {
      const Corner& corner = m_profile.corners[i];
      const auto isWrong = [&](Blended expected, const VxGePoint3d& point) {
        return expected != Blended::either && isRed(*solid.object(), point) != (expected == Blended::yes);
      };
      if (isWrong(corner.redSide, onSide(i)))
        return "paint of side " + std::to_string(i);
      // There is a blend face to look at only where the vertical edge is surely blended.
      if (corner.verticalEdge == Blended::yes && isWrong(corner.red, onBlend(i)))
        return "paint of blend " + std::to_string(i);
    }
    return "";
  }

  // --- colours

  VxGePoint3d onSide(int corner) const
  {
    const VxGePoint2d at = cornerAt(m_profile, corner), middle = at + (cornerAt(m_profile, corner + 1) - at) * 0.5;
    return m_place * VxGePoint3d(middle.x, middle.y, height / 2);
  }

  VxGePoint3d onBlend(int corner) const
  {
    const VxGePoint2d at = cornerAt(m_profile, corner);
    const auto unit = [](const VxGeVector2d& vector) { return vector / vector.length(); };
    // The sum of the two directions points into the angle below 180 degrees. At a concave vertex
    // this is outside the profile, where the blend adds material.
    const VxGeVector2d one = unit(cornerAt(m_profile, corner - 1) - at),
                       other = unit(cornerAt(m_profile, corner + 1) - at), inward = unit(one + other);
    const double half = std::acos(one.dotProduct(other)) / 2;
    // The middle of a fillet is its radius short of the axis, which lies radius / sin(half) from
    // the vertex; a chamfer is crossed at radius * cos(half). At a right angle this gives 0.166
    // and 0.283 for a radius of 0.4.
    const VxGePoint2d point =
      at + inward * (m_profile.corners[corner].isRound ? radius * (1 / std::sin(half) - 1) : radius * std::cos(half));
    return m_place * VxGePoint3d(point.x, point.y, height / 2);
  }

  static bool isRed(VxDb3dSolid& solid, const VxGePoint3d& point)
  {
    VxCmColor color;
    // A face whose colour cannot be read counts as not red.
    return !solid.getSubentColor(faceAt(solid, point), color) && color.colorIndex() == 1;
  }

  void paintTwo()
  {
    const auto paint = [&](Blended& mark, const VxGePoint3d& point) {
      const VxDbObjectPointer<VxDb3dSolid> solid(m_solid, VxDb::kForWrite);
      EXPECT_EQ(solid->setSubentColor(faceAt(*solid.object(), point), VxCmColor::fromIndex(1)), 0);
      mark = Blended::yes;
    };
    const int side = below(m_profile.corners.size());
    m_changes += " paint " + std::to_string(side);
    paint(m_profile.corners[side].redSide, onSide(side));
    // Paints the first blended vertical edge only. If the three blends are all on upper edges,
    // just the side is painted.
    for (int i = 0; i < static_cast<int>(m_profile.corners.size()); ++i)
      if (m_profile.corners[i].verticalEdge == Blended::yes)
        return paint(m_profile.corners[i].red, onBlend(i));
  }

  // --- undo, copies and files

  std::string faultOfUndo(const Profile& before, bool comesFromNothing)
  {
    const Profile after = m_profile;
    m_changes += " undo";
    EXPECT_EQ(vxdbUndo(drawing.get()), 0);
    // The expectation goes back together with the drawing, even if the step before had a profile
    // that makes no solid: the blends must still be found.
    m_profile = before;
    std::string fault = faultOfBlends();
    if (fault.empty() && chance(0.7))
    {
      m_changes += " redo";
      EXPECT_EQ(vxdbRedo(drawing.get()), 0);
      m_profile = after;
      fault = faultOfBlends();
    }
    else
      m_makesNothing = comesFromNothing;
    // Rebuilding after undo or redo shows that the recorded steps were restored as well as the
    // visible body.
    const int status = rebuild(m_solid);
    EXPECT_TRUE(status == 0 || m_makesNothing) << status;
    return fault.empty() ? faultOfBlends() : fault;
  }

  void moveIntoAnotherDrawing()
  {
    std::unique_ptr<VxDbDatabase> next;
    const int way = below(3);
    m_changes += way == 0 ? " copied" : way == 1 ? " binary" : " text";
    if (way == 0)
    {
      VxArray<VxDbObjectId> ids;
      ids.append(m_solid);
      VxDbDatabase* made = nullptr;
      ASSERT_EQ(drawing->wblock(made, ids), 0);
      next.reset(made);
      // The copy has new ids, so the solid is looked up by its class. This relies on it being the
      // only solid in the drawing.
      for (VxDbHandleTableIterator walk(made); !walk.done(); walk.step())
        if (walk.id().objectClass() == VxDb3dSolid::desc())
          m_solid = walk.id();
    }
    else
    {
      next = std::make_unique<VxDbDatabase>(false);
      ASSERT_EQ(throughFile(*drawing, file("drawing"), way == 2, *next), 0);
      m_solid = counterpart(*next, m_solid);
    }
    // The host must let go of the old drawing before the next line destroys it.
    host().setWorkingDatabase(next.get());
    drawing = std::move(next);
  }

  std::mt19937 m_random;
  Profile m_profile;
  // Appended to by each random step, and shown as part of a fault.
  std::string m_changes;
  // Belongs to the current drawing and is replaced whenever the solid moves into another.
  VxDbObjectId m_solid;
  // Leads from the plane of the profile to the place of the solid. Each point that is probed goes
  // through it.
  VxGeMatrix3d m_place;
  bool m_makesNothing = false;   // true if the latest profile makes no solid
  bool m_isRefused = false;      // the edges were found, but cannot be blended beside their new neighbours
};
