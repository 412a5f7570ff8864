// The same solid is made in two drawings by many steps, some of which refer to faces and edges that others have made, and surfaces
// follow its edges. Then sizes in its history change, in the second drawing in the opposite order. There some sizes are also
// changed and set back, so that later steps miss for a while what they refer to. In the end both drawings must look the same.
#include "assocGeomRef.h"
#include "dbSymbolTables.h"
#include "drawnBody.h"
#include "edits.h"
#include "solid/dbImp3dSolid.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/db3dProfile.h"

#include <algorithm>
#include <set>

namespace {

// Each step is settled once as a Change and then run in both drawings through command, so that
// both get the same objects in the same order. The code relies on this: a handle taken from the
// first drawing finds its counterpart in the second, and the number of an edge or face means the
// same part in both.
class TwoDrawings
{
public:
  explicit TwoDrawings(Stage& on) : m_on(on)
  {
    const int shape = on.pick(4);
    constexpr const char* names[] = {"block", "column", "cone", "pyramid"};
    on.say("%s", names[shape]);
    // The shape is picked before this call, because the lambda runs once for each drawing and must
    // do the same in both.
    inBoth([=](VxDbDatabase& drawing) {
      auto* const solid = new VxDb3dSolid;
      VxDbObjectPointer<VxDbBlockTableRecord>(drawing.modelSpaceId(), VxDb::kForWrite)->appendVxDbEntity(solid);
      solid->setRecordHistory(true);
      switch (shape)
      {
      case 0: solid->createBox(10, 8, 6); break;
      case 1: solid->createFrustum(8, 5, 5, 5); break;
      case 2: solid->createFrustum(8, 5, 5, 2); break;
      default: solid->createPyramid(8, 5, 6, 3);
      }
      solid->close();
    });
    m_solid = entitiesIn(on.drawing()).front().handle();
    for (int more = 2 + on.pick(5); more > 0; --more)
      inBoth(anyStepOn());
  }

  void resize()
  {
    // Set each number only once, because the last value would win. Leave out the number of a pyramid's sides, because their
    // distance depends on it.
    std::vector<Edit> edits;
    std::set<std::string> known;
    // An edit whose name is already known is dropped, so up to four tries may leave fewer edits.
    // They are collected before the first one is made, so each is drawn from the state before this
    // round.
    for (int more = 1 + m_on.pick(4); more > 0; --more)
      if (Edit edit = anyStep(m_on, m_solid);
          edit.what.find("Sides") == std::string::npos && known.insert(edit.what).second)
        edits.push_back(std::move(edit));
    for (const Edit& edit : edits)
      command(m_on.drawing(), edit.make);
    std::reverse(edits.begin(), edits.end());
    for (const Edit& edit : edits)
      command(m_other, edit.make);
    compare("in another order");
    for (int more = m_on.pick(3); more > 0 && m_on.complaint().empty(); --more)
    {
      // The edit is drawn from the first drawing, which is left alone here and serves as the
      // standard, while the second goes there and back.
      const Edit detour = anyStep(m_on, m_solid);
      m_on.say("and back");
      command(m_other, detour.make);
      command(m_other, detour.back);
      compare("there and back");
    }
  }

private:
  void inBoth(const Change& change)
  {
    command(m_on.drawing(), change);
    command(m_other, change);
  }

  // Makes the random choices now, from the first drawing, and returns a lambda that holds only
  // their values. The solid that is opened here is closed on return, before the lambda opens it
  // for writing.
  Change anyStepOn()
  {
    enum { round, bevel, drill, notch, boss, paint, follow, part, kinds };
    constexpr const char* names[] = {"round", "bevel", "drill", "notch", "boss", "paint", "follow", "rounded part"};
    const int kind = m_on.pick(kinds);
    m_on.say("%s", names[kind]);
    const VxDbObjectPointer<VxDb3dSolid> solid(idAt(m_on.drawing(), m_solid));
    // The edge comes first because a bevel looks for its face beside it. The test `kind <= bevel`
    // depends on round and bevel standing first in the enum.
    const VxDbSubentId edge = kind <= bevel || kind == follow ? m_on.edges(*solid.object(), 1).first() : VxDbSubentId(),
                       face = kind == bevel   ? m_on.faceBeside(*solid.object(), edge).first()
                              : kind == paint ? m_on.faces(*solid.object(), 1).first()
                                              : VxDbSubentId();
    const VxGePoint3d at = m_on.point(4);
    const double size = 0.5 + 0.25 * m_on.pick(4);
    return [=, id = m_solid](VxDbDatabase& drawing) {
      if (kind == follow)
      {
        VxDb3dProfile profile(pathOf(idAt(drawing, id), edge));
        VxDbSweepOptions options;
        VxDbObjectId surface;
        VxDbSurface::createExtrudedSurface(&profile, {0.7, 1, 2}, options, true, surface);
        return;
      }
      const VxDbObjectPointer<VxDb3dSolid> opened(idAt(drawing, id), VxDb::kForWrite);
      const VxArray<double> none;
      Parts edges;
      edges.add(edge);
      VxDb3dSolid tool;
      switch (kind)
      {
      case round: opened->filletEdges(edges, listOf({size}), none, none); return;
      case bevel: opened->chamferEdges(edges, face, size, 0.5); return;
      case paint: opened->setSubentColor(face, VxCmColor::fromIndex(1)); return;
      // With a height of 20 the drill is longer than the first solid, which is 6 or 8 high.
      case drill: tool.createFrustum(20, size, size, size); break;
      case part: {   // with a history of its own
        tool.setRecordHistory(true);
        tool.createBox(2, 3, 4);
        Parts upright;
        upright.add(VxDbSubentId(VxDb::kEdgeSubentType, 1));
        tool.filletEdges(upright, listOf({0.5}), none, none);
        break;
      }
      // A notch and a boss use the same box, 2 by 2.5 by 3 for a size of 1.25, and differ only in
      // the boolean at the end.
      default: tool.createBox(2, 2 * size, 3);
      }
      tool.transformBy(VxGeMatrix3d::translation(at.asVector()));
      opened->booleanOper(kind == boss || kind == part ? VxDb::kBoolUnite : VxDb::kBoolSubtract, &tool);
    };
  }

  void compare(const char* when)
  {
    for (const VxDbObjectId& id : entitiesIn(m_on.drawing()))
    {
      const VxDbObjectId other = idAt(m_other, id.handle());
      const VxDbObjectPointer<VxDbEntity> here(id), there(other);
      if (!there)
        m_on.complain(std::string(when) + ": something is gone");
      // A surface is compared only while it still follows an edge in both drawings. The first test
      // also keeps a missing object from being used below.
      if (!there || (VxDbSurface::cast(here.object()) && !(isFollower(id) && isFollower(other))))
        continue;
      if (const std::string difference = differenceOf(m_on.measured(*there.object()), m_on.measured(*here.object()));
          !difference.empty())
        m_on.complain(std::string(when) + ": " + difference);
      if (const std::string now = paintOf(m_on, *there.object()), wanted = paintOf(m_on, *here.object()); now != wanted)
        m_on.complain(std::string(when) + ": painted" + now + " instead of" + wanted);
    }
  }

  Stage& m_on;
  VxDbDatabase m_other;
  // This is a handle and not an object id, because an id belongs to one database while the handle
  // is looked up in either.
  UInt64 m_solid = 0;
};

}   // namespace

void resize(Stage& on)
{
  // Both rounds work on the same drawings, so the second starts from the sizes that the first has
  // left.
  TwoDrawings drawings(on);
  for (int more = 1 + on.pick(2); more > 0 && on.complaint().empty(); --more)
    drawings.resize();
}
