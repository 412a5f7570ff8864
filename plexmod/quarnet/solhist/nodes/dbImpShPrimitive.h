// dbImpShPrimitive.h
//
// Bases of the steps that need no other. VxDbImpShPrimitive keeps its body and hands out copies.
// VxDbImpShShape builds it from numbers: a class lists them, names the lengths among them, and makes a body around its own
// origin. Naming, placing and scaling are done here.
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

  KelOwner<BODY> bodyForTaking() override { return copyOf<BODY>(body()); }
  // Without a listener, and not because a history asks for it.
  Velt::ErrorStatus regenerate();

  VxGePoint3d position() const { return VxGePoint3d::kOrigin + m_transform.translation(); }
  Velt::ErrorStatus setPosition(const VxGePoint3d& position);
  double rotation() const;
  // The middle of its base, or of what has none; the origin for a body as it came.
  virtual VxGePoint3d basePoint() const { return VxGePoint3d::kOrigin; }
  // After a change of the height: the base stays in its plane. A negative new height puts the step on its other side.
  Velt::ErrorStatus adjustForNewHeight(double present, double next);
  void modified() { m_shown.changed(); }
  virtual void list() const {}

  // By these it is picked up and reshaped. Sizes that it cannot have are refused; others count at the next evaluation.
  virtual ShapeGrips grips(double) const { return {}; }
  virtual ShapeMeasures measures() { return {m_transform, {}}; }
  virtual bool setMeasures(const ShapeMeasures& measures);
  // Other sizes and the body that they make, or all as it was.
  using MeasuresChange = std::function<Velt::ErrorStatus(ShapeMeasures& measures)>;
  Velt::ErrorStatus reshape(const MeasuresChange& change);
  bool isReshaped() const { return m_isReshaped; }   // since this object was made: each sample of a drag is a copy
  // What puts a step of this kind back to what this one is now.
  using Restore = std::function<void(VxDbImpShPrimitive& step)>;
  virtual Restore present();
  virtual GripsOfProfiles* gripsOfProfiles() { return nullptr; }   // of a step that has profiles instead of sizes
  Velt::ErrorStatus getGripPoints(double gripLength, const VxGeVector3d& viewDir, bool withDimensions,
                                  GripRecords& records, VxArray<VxDbGripData*>& grips) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags,
                                   std::vector<double>& lengths) override;
  virtual std::unique_ptr<ShPrimitiveAppData> newGripData() const;   // of the class by which others know this shape's
  virtual double toBase() const { return 0; }                        // from the origin of the node, against its z axis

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
  void undone() override { regenerate(); }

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
  // What the user is told.
  struct Listing
  {
    StepText::Kind kind;
    std::vector<std::pair<StepText::Label, double>> sizes;
    double toBase = 0;      // from the origin of the node down to the point that is listed as its place
    bool isRound = false;   // then its rotation says nothing
    int sides = 0;
    bool hasAxis = true;
  };
  virtual Listing listing() const = 0;

  using Lengths = std::vector<double*>;
  virtual Lengths lengths() = 0;   // all that grow with the node
  // Every length above what counts as nothing.
  virtual bool isPossible(double nothing);
  // Around the origin of the node, along its axes.
  virtual Velt::ErrorStatus build(BODY*& body) const = 0;

private:
  Velt::ErrorStatus rebuild(const VxDbEvalContext* context) final;
};
