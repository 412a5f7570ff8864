// Base class and helpers for tests of surfaces that follow curves.
#pragma once

#include "assoc/actions/dbAssocExtrudedSurfaceActionBody.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assocGeomRef.h"
#include "commands.h"
#include "dbCurves.h"
#include "rxVariables.h"
#include "surfaces/fromSurfaces/dbSurfaceTrimInfo.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"

// Records the errors that evaluations report, and can replace an object that they use.
class EvaluationRecorder : public VxDbAssocEvaluationCallback
{
public:
  EvaluationRecorder() { VxDbAssocManager::addGlobalEvaluationCallback(this, 0); }
  ~EvaluationRecorder() override { VxDbAssocManager::removeGlobalEvaluationCallback(this); }
  void reportActionError(const VxDbAssocAction*, Velt::ErrorStatus status, const VxDbObjectId&, VxDbObject*,
                         void*) override
  {
    errors.push_back(status);
  }
  void beginActionUseObject(VxDbAssocAction*, const VxDbObjectId& id, bool, bool, VxDbObject*& substitute) override
  {
    substitute = id == replacedId ? replacement : nullptr;
  }

  std::vector<int> errors;
  VxDbObjectId replacedId;
  VxDbObject* replacement = nullptr;   // given to evaluations instead of the object replacedId
};

// Sets how far surfaces follow a drag, and restores the setting at the end.
class DragSetting
{
public:
  explicit DragSetting(Int16 value) { VxRxVariablesDictionary::setInt16(m_variable, value); }
  ~DragSetting() { VxRxVariablesDictionary::setInt16(m_variable, m_before); }
  DragSetting(const DragSetting&) = delete;
  DragSetting& operator=(const DragSetting&) = delete;

private:
  VxRxVariable* m_variable = VxRxVariablesDictionary::get()->getVariable(L"SURFACEASSOCIATIVITYDRAG");
  Int16 m_before = VxRxVariablesDictionary::getInt16(m_variable, 1);
};

class FollowedCurves : public Commands
{
public:
  // Adds a surface that is extruded from the line and follows it.
  static VxDbObjectId extrude(VxDbDatabase& drawing, const VxDbObjectId& line,
                              const VxGeVector3d& direction = {0, 0, 5}, VxDbSweepOptions options = VxDbSweepOptions())
  {
    VxDbObjectId id, action;
    command(drawing, [&] {
      const VxDbObjectPointer<VxDbEntity> profile(line);
      auto* const surface = new VxDbExtrudedSurface;
      EXPECT_EQ(surface->createExtrudedSurface(profile.object(), direction, options), 0);
      id = post(drawing, surface);
      EXPECT_EQ(
        VxDbAssocSurfaceActionFactory::createExtrudedSurfaceAction(id, pathOf(line), direction, options, true, action),
        0);
    });
    return id;
  }

  // Adds a lofted surface from the first section to the second.
  static VxDbObjectId loft(VxDbDatabase& drawing, VxDbGeomRef& first, VxDbGeomRef& second, bool associative = true)
  {
    VxDbObjectId id, action;
    command(drawing, [&] {
      id = post(drawing, new VxDbLoftedSurface);
      EXPECT_EQ(VxDbAssocSurfaceActionFactory::createLoftedSurfaceAction(
                  id, listOf<VxDbGeomRef*>({&first, &second}), VxArray<VxDbPathRef>(), VxDbPathRef(), VxDbLoftOptions(),
                  listOf({0, 0}), listOf({0.0, 0.0}), action, associative),
                0);
    });
    return id;
  }

  static VxDbPathRef pathOf(const VxDbObjectId& entity, const VxDbSubentId& edge = VxDbSubentId())
  {
    VxArray<VxDbEdgeRef> edges;
    edges.append(VxDbEdgeRef(VxDbCompoundObjectId(entity), edge, VxDbSubentId()));
    return VxDbPathRef(edges);
  }
  static VxDbObjectId makerOf(const VxDbObjectId& surface)
  {
    return VxDbObjectPointer<VxDbSurface>(surface)->creationActionBodyId();
  }

protected:
  // Adds an empty surface and lets `create` make its action. `create` takes the surface's id and returns the action's
  // in its second argument.
  template<class Surface = VxDbSurface, class Create>
  VxDbObjectId make(const Create& create)
  {
    VxDbObjectId id, action;
    command([&] {
      id = post(drawing, new Surface);
      EXPECT_EQ(create(id, action), 0);
    });
    return id;
  }
  // Trims away what lies within the closed curves. Of the actions that this creates, the trim itself is the last one.
  VxDbObjectId trim(const VxDbObjectId& surface, std::initializer_list<VxDbObjectId> curves, bool associative = true)
  {
    VxArray<VxDbObjectId> actions;
    VxArray<VxDbSurfaceTrimInfo> trims;
    for (const VxDbObjectId& curve : curves)
    {
      trims.append(VxDbSurfaceTrimInfo());
      trims.last().setTrimInfo(VxDbCompoundObjectId(curve), -VxGeVector3d::kZAxis,
                               VxDbSurfaceTrimInfo::kKeepNormalSide);
    }
    command([&] {
      EXPECT_EQ(VxDbAssocSurfaceActionFactory::createTrimSurfaceAction(surface, trims, false, actions, associative), 0);
    });
    return actions.isEmpty() ? VxDbObjectId() : actions.last();
  }

  VxDbObjectId extrude(const VxDbObjectId& line) { return extrude(drawing, line); }
  void stretch(const VxDbObjectId& line, double length)
  {
    edit<VxDbLine>(line, [=](VxDbLine& line) { line.setEndPoint(line.startPoint() + VxGeVector3d(length, 0, 0)); });
  }
};
