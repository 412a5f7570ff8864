// dbImpShPrimitive.h
//
// The bases of steps that work on no other. VxDbImpShPrimitive keeps its body and hands out copies. VxDbImpShShape builds the body
// from sizes: a derived class files these, lists the lengths among them, and makes a body around its own origin. Names, position
// and scale are dealt with here.
#pragma once

#include "dbImpShHistoryNode.h"
#include "dbShPrimitive.h"
#include "grips/shapeGrips.h"
#include "hostHelpers.h"
#include "stepTexts.h"
#include "vxText.h"

#include <functional>

class GripsOfProfiles;

class VxDbImpShPrimitive : public VxDbImpShHistoryNode
{
public:
  using VxDbImpShHistoryNode::VxDbImpShHistoryNode;

  KelOwner<BODY> bodyForTaking() override;   // throws std::bad_alloc if the body cannot be copied
  // Builds the body without an evaluation of the history, and without reports to a callback.
  Velt::ErrorStatus regenerate();

  VxGePoint3d position() const { return VxGePoint3d::kOrigin + m_transform.translation(); }
  Velt::ErrorStatus setPosition(const VxGePoint3d& position);
  double rotation() const;
  // Returns the centre of the base or, for a shape without a base, the centre of the shape. For steps that are not built from
  // sizes, returns the origin of the drawing.
  virtual VxGePoint3d basePoint() const { return VxGePoint3d::kOrigin; }
  // Moves the step after a change of its height, so that the base stays in its plane. A negative new height mirrors the step in
  // that plane.
  Velt::ErrorStatus adjustForNewHeight(double present, double next);
  void modified() { m_shown.changed(); }
  virtual void list() const {}

  // The grips, and the position and sizes that they change. setMeasures refuses impossible sizes; others take effect at the next
  // evaluation.
  virtual ShapeGrips grips([[maybe_unused]] double gripLength) const { return {}; }
  virtual ShapeMeasures measures() { return {m_transform, {}}; }
  virtual bool setMeasures(const ShapeMeasures& measures);
  // Changes the sizes and builds the body. If that fails, nothing changes.
  using MeasuresChange = std::function<Velt::ErrorStatus(ShapeMeasures& measures)>;
  Velt::ErrorStatus reshape(const MeasuresChange& change);
  // True if the sizes have changed since this object was created. A drag creates a copy for each sample.
  bool isReshaped() const { return m_isReshaped; }
  // Returns a function that gives a step of the same class the present state of this one.
  using Restore = std::function<void(VxDbImpShPrimitive& step)>;
  virtual Restore captureState();
  virtual GripsOfProfiles* gripsOfProfiles() { return nullptr; }   // null unless the step has profiles instead of sizes
  Velt::ErrorStatus getGripPoints(double gripLength, const VxGeVector3d& viewDir, bool withDimensions,
                                  GripRecords& records, VxArray<VxDbGripData*>& grips) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags,
                                   std::vector<double>& lengths) override;
  // Creates data of the class by which other modules recognise the grips of this shape.
  virtual std::unique_ptr<ShPrimitiveAppData> newGripData() const;
  virtual double toBase() const { return 0; }   // distance from the node's origin to the base, against its z axis

  bool worldDraw(VxGiWorldDraw* draw, int primitiveIndex);
  void viewportDraw(VxGiViewportDraw* draw, int primitiveIndex);
  VxDbSubentId kelSubentId(const ENTITY* part) const;
  ENTITY* kelSubentPtr(const VxDbSubentId& id) const;
  VxDbEntity* subentPtr(const VxDbSubentId& id) const;
  Velt::ErrorStatus getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers,
                                             int primitiveIndex) const;
  ENTITY* getEntityAtGsMarker(Int64 marker) const;

protected:
  void listFields(VxDbFields& fields) override;
  void afterUndo() override { regenerate(); }

private:
  BodyLook look(int primitiveIndex) const;

  bool m_isReshaped = false;
};

class VxDbImpShShape : public VxDbImpShPrimitive
{
public:
  using VxDbImpShPrimitive::VxDbImpShPrimitive;

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override;
  VxGePoint3d basePoint() const override;
  void list() const override;
  ShapeMeasures measures() override;
  bool setMeasures(const ShapeMeasures& measures) override;
  double toBase() const override { return listing().toBase; }

protected:
  // What the user sees when the solid is listed.
  struct Listing
  {
    StepText::Kind kind;
    std::vector<std::pair<StepText::Label, double>> sizes;
    double toBase = 0;      // distance from the node's origin down to the point that is listed as its position
    bool isRound = false;   // if true, the rotation is not listed
    int sides = 0;
    bool hasAxis = true;
  };
  virtual Listing listing() const = 0;

  using Lengths = std::vector<double*>;
  virtual Lengths lengths() = 0;   // all sizes that change if the node is scaled
  // True if a body can be made with these sizes. By default every length must exceed the tolerance.
  virtual bool areSizesValid(double tolerance);
  // Makes the body around the origin of the node and along its axes, without regard to its position.
  virtual Velt::ErrorStatus build(BODY*& body) const = 0;
  // True for undo and for copies. These also keep settings of palettes, which drawings do not store.
  static bool isWithinSession(const VxDbFields& fields)
  {
    return fields.dwgFiler() && fields.filerType() != VxDb::kFileFiler;
  }

private:
  Velt::ErrorStatus rebuild(const VxDbEvalContext* context) final;
};
