// Holes and bosses are made from lines, edges beside them are rounded, and every face and edge is referred to by its persistent
// name. Then the lines are redrawn, and the names must still lead to the right places.
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "dbPolyline.h"
#include "outline.h"
#include "references.h"
#include "solhist/nodes/dbShSweep.h"
#include "solid/dbImp3dSolid.h"
#include "surfaces/fromSurfaces/dbSurfaceTrimInfo.h"
#include "surfaces/options/dbSweepOptions.h"

#include <cmath>

namespace {

// A hole or boss that can be redrawn. In a solid its line belongs to an extrusion in the history,
// while on a surface it is an entity of its own that trims the surface. change tells the two apart
// by the class of the object behind m_drawn.
class Hole
{
public:
  Hole(Stage& on, const VxDbObjectId& in, bool isSolid, size_t number) : m_on(on), m_in(in), m_outline(on, true, true)
  {
    // Steps of 2.1 radians spread successive holes around the body before the random turn is
    // added.
    const double turn = 2.1 * double(number) + 0.5 * on.pick(13), height = 2 + on.pick(4), reach = 2 + 0.5 * on.pick(4);
    const VxGeVector3d out(std::cos(turn), std::sin(turn), 0);
    const bool isUpright = isSolid && on.pick(2) == 0;
    if (isUpright)
      m_place.setToTranslation(VxGeVector3d(0, 0, height) + out * reach);
    else
      m_place = VxGeMatrix3d::translation(VxGeVector3d(0, 0, height) + out * (isSolid ? reach : 20)) *
                VxGeMatrix3d::planeToWorld(VxGePlane({}, out));
    command(on, [&] { isSolid ? drill(isUpright) : trim(out); });
  }

  const VxDbObjectId& drawn() const { return m_drawn; }   // the line, or the step of the solid that holds it

  // Redraws the line with a random change. False if it has the same shape as before.
  bool change()
  {
    const int corner = m_on.pick(m_outline.count());
    const bool isOther = m_outline.change(Outline::Change(m_on.pick(Outline::changes)), corner);
    command(m_on, [&] {
      std::unique_ptr<VxDbPolyline> line = this->line();
      // For a solid the new line goes into the extrusion step, and the history must be evaluated
      // again before the body shows it.
      if (const VxDbObjectPointer<VxDbShExtrusion> step(m_drawn, VxDb::kForWrite); step)
      {
        step->setSweepEntity(line.release());
        VxDbObjectPointer<VxDb3dSolid>(m_in, VxDb::kForWrite)->imp()->reevaluateHistory(true, nullptr);
      }
      else
        VxDbObjectPointer<VxDbPolyline>(m_drawn, VxDb::kForWrite)->copyFrom(line.get());
    });
    return isOther;
  }

private:
  std::unique_ptr<VxDbPolyline> line() const
  {
    const Lines lines = m_outline.lines(0.25);
    auto line = std::make_unique<VxDbPolyline>();
    for (int i = 0; i < lines.profile.length(); ++i)
      line->addVertexAt(i, VxGePoint2d(lines.profile[i].x, lines.profile[i].y), lines.bulges[size_t(i)]);
    line->setClosed(true);
    line->transformBy(m_place);
    return line;
  }

  void drill(bool isUpright)
  {
    const bool isBoss = m_on.pick(2);
    m_on.say("%s %s", isUpright ? "upright" : "sideways", isBoss ? "boss" : "hole");
    VxDb3dSolid tool;
    // History must be on before the extrusion, so that it is recorded as a step that the body can
    // take over.
    tool.setRecordHistory(true);
    VxDbSweepOptions options;
    const std::unique_ptr<VxDbPolyline> line = this->line();
    const VxArray<VxDbObjectId> before = stepsOf(m_in);
    m_on.attempt({}, [&] { return tool.createExtrudedSolid(line.get(), line->normal() * 9, options); });
    m_on.attempt({}, [&] {
      return VxDbObjectPointer<VxDb3dSolid>(m_in, VxDb::kForWrite)
        ->booleanOper(isBoss ? VxDb::kBoolUnite : VxDb::kBoolSubtract, &tool);
    });
    for (const VxDbObjectId& step : stepsOf(m_in))
      if (!before.contains(step) && VxDbObjectPointer<VxDbShExtrusion>(step))
        m_drawn = step;
  }

  void trim(const VxGeVector3d& out)
  {
    m_on.say("hole");
    // The line must be in the database first, because the trim refers to it by its id.
    m_drawn = m_on.post(line());
    VxArray<VxDbSurfaceTrimInfo> trims;
    trims.append(VxDbSurfaceTrimInfo());
    trims.last().setTrimInfo(VxDbCompoundObjectId(m_drawn), -out, VxDbSurfaceTrimInfo::kKeepNormalSide);
    VxArray<VxDbObjectId> actions;
    VxDbAssocSurfaceActionFactory::createTrimSurfaceAction(m_in, trims, false, actions, true);
  }

  Stage& m_on;
  VxDbObjectId m_in, m_drawn;
  Outline m_outline;
  VxGeMatrix3d m_place;
};

// Moves the body with all its lines away and back. Its shape must stay the same, and so must the places to which the names lead.
void goThereAndBack(Stage& on, const DrawnBody& body, const std::vector<Hole>& holes, const References& references)
{
  const VxGeMatrix3d ways[] = {VxGeMatrix3d::mirroring(VxGePlane({20, 0, 0}, {1, 0.5, 0})),
                               VxGeMatrix3d::rotation(0.7, {1, 2, 3}), VxGeMatrix3d::translation({30, 10, 5})};
  const VxGeMatrix3d& way = ways[on.pick(3)];
  on.say("there and back");
  const std::vector<PartLocations> before = references.places();
  const auto measure = [&] { return on.measured(*VxDbObjectPointer<VxDbEntity>(body.id()).object()); };
  const Measures measures = measure();
  for (const VxGeMatrix3d& move : {way, way.inverse()})
  {
    command(on, [&] {
      VxArray<VxDbObjectId> all = body.movable();
      // The body may be among the movable objects already, and adding it twice would move it
      // twice.
      if (!all.contains(body.id()))
        all.append(body.id());
      for (const Hole& hole : holes)
        all.append(hole.drawn());
      for (const VxDbObjectId& id : all)
        if (const VxDbObjectPointer<VxDbEntity> entity(id, VxDb::kForWrite);
            entity && !VxDbShExtrusion::cast(entity.object()))
          entity->transformBy(move);
    });
    Measures now = measure();
    // The moment depends on where the body is, so it is taken over from the first measurement and
    // does not count as a difference.
    now.moment = measures.moment;
    if (const std::string difference = differenceOf(now, measures); !difference.empty())
      on.complain("elsewhere: " + difference);
  }
  // Places can be compared only now, after the inverse has brought the body back to where they
  // were recorded.
  references.compare("back again", before, body.id());
}

}   // namespace

void redrill(Stage& on)
{
  const DrawnBody::Kind kind = DrawnBody::Kind(on.pick(DrawnBody::kinds));
  const bool isSolid = on.pick(2) == 0;
  on.say("%s %s", DrawnBody::nameOf(kind), isSolid ? "solid" : "surface");
  Lines lines;
  lines.profile = pointsOf({{4, -3, 0}, {4, 3, 0}, {-4, 3, 0}, {-4, -3, 0}});
  lines.path = pointsOf({{0, 0, 0}, {0, 0, 7}, {0, 2, 12}});
  DrawnBody body(on, kind, isSolid, lines);
  std::vector<Hole> holes;
  for (int left = 1 + on.pick(3); left > 0 && !on.status(); --left)
  {
    holes.emplace_back(on, body.id(), isSolid, holes.size());
    // Rounding between holes means that later holes may cut into faces and edges that the rounding
    // made.
    if (on.pick(2) && !on.status())
      command(on, [&] {
        on.say("round");
        const VxDbObjectPointer<VxDbEntity> entity(body.id(), VxDb::kForWrite);
        if (VxDb3dSolid* const solid = VxDb3dSolid::cast(entity.object()))
        {
          const Parts edges = on.edges(*solid, 1);
          on.attempt({},
                     [&] { return solid->filletEdges(edges, listOf({0.2}), VxArray<double>(), VxArray<double>()); });
        }
        else if (const Parts edges = on.innerEdges(*entity.object(), 1); !edges.first().isNull())
          VxDbSurface::cast(entity.object())->filletEdges(edges, 0.2, true);
      });
  }
  if (on.status())
    return;
  // The names are taken once all holes and roundings are there, so that they refer to the finished
  // body. From here on only the lines change.
  References references(on, body.id());
  for (int left = 1 + on.pick(3); left > 0 && on.complaint().empty(); --left)
  {
    const std::vector<PartLocations> before = references.places();
    const auto measure = [&] { return on.measured(*VxDbObjectPointer<VxDbEntity>(body.id()).object()); };
    const Measures measures = measure();
    // A change may leave the outline as it was. Then the body must measure the same as before,
    // although it was built anew; otherwise only the places of the names can be checked.
    if (!holes[size_t(on.pick(int(holes.size())))].change())
      if (const std::string difference = differenceOf(measure(), measures); !difference.empty())
        on.complain("by the same line: " + difference);
    references.follow("drawn anew");
    // After a complaint the body is no basis for further checks, so the remaining steps are
    // skipped and the loop ends.
    if (on.complaint().empty())
      references.takeBackOrSave(before);
    if (on.pick(2) && on.complaint().empty())
      goThereAndBack(on, body, holes, references);
  }
}
