// dbImpShFromProfile.h
//
// The base of steps that are made from profiles: sweeps, extrusions, revolutions and lofts. Their inputs move with the solid. The
// body, however, is always built at the position where the step was first made, and moved from there, because the names of its
// faces depend on positions.
//
// The template argument is the type of the inputs, a value with
//
//     ErrorStatus transformBy(const VxGeMatrix3d& matrix);
//     // `profile` returns the kernel body of the profile, with numbered edges.
//     ErrorStatus build(KelOwner<BODY>& body, KelOwner<BODY>& profile);
//     InputCurves curves() const;   // the curves after which side faces are named
//     void name(VxDbAssocPersSubentManager& manager, UInt32 step, BODY* body, const BODY* profile,
//               const InputEdgeNumbers& numbers) const;
//     void listFields(VxDbFields& fields, VxDbObject& node);
//     void profileEntities(VxArray<VxDbEntity*>& entities) const;   // appends copies for the caller
//     void exchangeEntities(Inputs& other);   // leaves all other inputs
//
// and the functions for grips that GripsOfInputs calls.
#pragma once

#include "convert/ownEntity.h"
#include "dbImpShPrimitive.h"
#include "kelAttribs.h"
#include "kelSolid.h"
#include "kernel/gateway.h"
#include "kernel/gatewayTopology.h"
#include "kernel/kernelRuntime.h"
#include "lastBuiltCurves.h"
#include "naming/dbAssocPersSubentManager.h"
#include "namingKel.h"
#include "solhist/stepNames.h"
#include "surfaces/fromProfiles/profileGrips.h"

#include <optional>

// The part that does not depend on the type of the inputs.
class VxDbImpShProfileStep : public VxDbImpShPrimitive
{
public:
  using VxDbImpShPrimitive::VxDbImpShPrimitive;

  virtual void profileEntities(VxArray<VxDbEntity*>& entities) const = 0;
};

template<class Inputs>
class VxDbImpShFromProfile : public VxDbImpShProfileStep, public GripsOfInputs<VxDbImpShFromProfile<Inputs>>
{
public:
  using VxDbImpShProfileStep::VxDbImpShProfileStep;

  const Inputs& inputs() const { return m_inputs; }
  GripsOfProfiles* gripsOfProfiles() override { return this; }
  Restore captureState() override
  {
    return
      [before = m_inputs](VxDbImpShPrimitive& step) { static_cast<VxDbImpShFromProfile&>(step).remake(before, true); };
  }

  // Sets one input for the next evaluation. Edges of a new profile or path take over the numbers of the edges that they continue,
  // so that faces keep their names.
  template<class T, class Owner>
  Velt::ErrorStatus setInput(T Owner::*input, T value)
  {
    assertWriteEnabled();
    Inputs next = m_inputs;
    next.*input = std::move(value);
    if (const Velt::ErrorStatus status = keepBuiltCurves(next))
      return status;
    m_inputs.*input = std::move(next.*input);   // keeps the other entities, to which callers may have pointers
    setBody(nullptr);
    return Velt::Ok;
  }
  Velt::ErrorStatus setInputs(Inputs inputs)
  {
    assertWriteEnabled();
    if (const Velt::ErrorStatus status = keepBuiltCurves(inputs))
      return status;
    m_inputs = std::move(inputs);
    setBody(nullptr);
    return Velt::Ok;
  }

  // Sets the inputs and builds the body. Present entities remain the same objects, because callers may have pointers to them,
  // unless areEntitiesNew. Nothing changes on failure.
  Velt::ErrorStatus remake(Inputs inputs, bool areEntitiesNew = false)
  {
    assertWriteEnabled();
    std::swap(m_inputs, inputs);
    KelOwner<BODY> before = m_shown.take();
    const Velt::ErrorStatus status = kernelReady() ? rebuild(nullptr) : Velt::KernelFailure;
    if (status)
    {
      std::swap(m_inputs, inputs);
      setBody(std::move(before));
    }
    else if (!areEntitiesNew)
      m_inputs.exchangeEntities(inputs);
    return status;
  }

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override
  {
    if (const Velt::ErrorStatus status = VxDbImpShProfileStep::transformBy(matrix))
      return status;
    m_transform.preMultBy(matrix);
    return m_inputs.transformBy(matrix);
  }

  void profileEntities(VxArray<VxDbEntity*>& entities) const override { m_inputs.profileEntities(entities); }

protected:
  Inputs& changeableInputs() { return m_inputs; }                       // the step must be open for write
  virtual void applyContext(const VxDbEvalContext*, Inputs&) const {}   // applies settings from the context
  virtual void afterBuild(const Inputs&) {}                             // adopts inputs that the build has changed

  void listFields(VxDbFields& fields) override
  {
    VxDbImpShProfileStep::listFields(fields);
    m_inputs.listFields(fields, *self());
  }
  // Keeps a body that has all its names, because a sweep takes long to build. A change of the inputs has already dropped the body.
  void dropBody() override
  {
    if (stepId() && body() && !VxDbAssocPersSubentManager::doesBodyHaveAllMandatoryPersSubentNamingData(body()))
      setBody(nullptr);
  }
  void afterUndo() override
  {
    m_lastBuilt.reset();
    setBody(nullptr);
    regenerate();
  }

private:
  bool isMoved() const { return !m_transform.isEqualTo(VxGeMatrix3d::kIdentity, VxGeTol(1e-7, 1e-7)); }

  Velt::ErrorStatus keepBuiltCurves(const Inputs& next)
  {
    if (!stepId() || !kernelReady() || m_lastBuilt || LastBuiltCurves::storedIn(*self()))
      return Velt::Ok;
    LastBuiltCurves built(m_inputs.curves(), m_transform);
    if (built.areSame(LastBuiltCurves(next.curves(), m_transform)))
      return Velt::Ok;
    m_lastBuilt = std::move(built);
    const Velt::ErrorStatus status = InputEdgeNumbers(*self(), m_inputs.curves()).write(*self());
    return status ? status : m_lastBuilt->store(*self());
  }

  Velt::ErrorStatus passNumbersOn(const InputEdgeNumbers& numbers)
  {
    m_lastBuilt.reset();
    if (isUndoing())   // nothing may be written then, and the next build finds the same numbers again
      return Velt::Ok;
    const Velt::ErrorStatus status = numbers.write(*self());
    return status ? status : LastBuiltCurves::removeFrom(*self());
  }

  Velt::ErrorStatus rebuild(const VxDbEvalContext* context) override
  {
    if (body())
      return Velt::Ok;
    Inputs inputs = m_inputs;
    applyContext(context, inputs);
    Velt::ErrorStatus status = isMoved() ? inputs.transformBy(m_transform.inverse()) : Velt::Ok;
    KelOwner<BODY> made, profile;
    if (!status)
      status = inputs.build(made, profile);
    if (status)
      return status;
    if (!made)
      return Velt::KernelFailure;
    if (!m_lastBuilt)
      m_lastBuilt = LastBuiltCurves::storedIn(*self());
    // The numbers that are kept belong to the curves of the latest body.
    InputEdgeNumbers numbers(*self(), m_lastBuilt ? InputCurves() : m_inputs.curves());
    if (m_lastBuilt)
      m_lastBuilt->continueNumbers(numbers, LastBuiltCurves(m_inputs.curves(), m_transform));
    status = StepNames::nameBody(drawing(), stepId(), [&](VxDbAssocPersSubentManager& manager) {
      inputs.name(manager, stepId(), made.get(), profile.get(), numbers);
    });
    VxModeler::VxApp::removeIntAttribsFromBody(made.get(),
                                               PersSubentNaming::KELInterface::getProfileEdgeIndexAttribName());
    VxModeler::VxApp::cleanEntity(made.get());
    if (!status && isMoved())
      status = VxDbKel::transformBody(made.get(), m_transform);
    if (!status && m_lastBuilt && VxDbKel::isClosedSolid(made.get()))
      status = passNumbersOn(numbers);
    if (status)
      return status;
    afterBuild(inputs);
    setBody(std::move(made));
    return Velt::Ok;
  }

  Inputs m_inputs;
  std::optional<LastBuiltCurves> m_lastBuilt;   // curves of the latest body, until one is built from new inputs
};
