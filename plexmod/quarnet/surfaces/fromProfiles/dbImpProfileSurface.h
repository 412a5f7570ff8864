// dbImpProfileSurface.h
//
// The common base class of surfaces that store what they were made from. Their inputs are transformed with them.
//
// A new shape is built where the surface was first made, and is then transformed to its present position. If it were built
// there directly, it could differ: names of parts depend on positions, a closed curve starts at another point after a
// rotation, and twist and draft change their sense in a mirror.
//
// A derived class defines its inputs as a type with an entity `profile`, without which there is no shape, and with
//
//     ErrorStatus transformBy(const VxGeMatrix3d& matrix);
//     // numberedProfile, if not null, returns the kernel body of the profile with numbered edges.
//     ErrorStatus build(KelOwner<BODY>& body, KelOwner<BODY>* numberedProfile);
//     void name(VxDbAssocPersSubentManager& manager, UInt32 step, BODY* body, const BODY* numberedProfile,
//               const InputEdgeNumbers& numbers) const;
//     InputCurves curves() const;                                   // the curves whose edges name the side faces
//     void profileEntities(VxArray<VxDbEntity*>& entities) const;   // new copies, owned by the caller
//     void exchangeEntities(Inputs& other);                         // swaps the entities, but no other values
//
// and the functions for grips that GripsOfInputs calls.
#pragma once

#include "convert/ownEntity.h"
#include "dbImpFieldsObject.h"
#include "dbImpGrippedSurface.h"
#include "drivingAction.h"
#include "kernel/gateway.h"
#include "profileBodies.h"
#include "surfaces/surfaceNames.h"
#include "xdataCodes.h"

template<class Inputs>
class VxDbImpProfileSurface : public VxDbFiledByList<VxDbImpGrippedSurface>,
                              public GripsOfInputs<VxDbImpProfileSurface<Inputs>>
{
public:
  using VxDbFiledByList<VxDbImpGrippedSurface>::VxDbFiledByList;

  const Inputs& inputs() const { return m_inputs; }
  const VxGeMatrix3d& transform() const { return m_transform; }
  GripsOfProfiles& gripsOfProfiles() override { return *this; }

  // Makes the surface from new inputs, at the position of these inputs. Edges that continue an edge of the old profile or path keep
  // its name. If this fails, the surface does not change.
  Velt::ErrorStatus make(Inputs inputs)
  {
    InputEdgeNumbers numbers(*self(), m_inputs.profile ? m_inputs.curves() : inputs.curves());
    SurfaceNames::followNewCurves(numbers, *this, m_inputs.curves(), m_transform, inputs.curves());
    const Velt::ErrorStatus status = put(std::move(inputs), VxGeMatrix3d(), numbers, true);
    return status || !SurfaceNames::areKept(*this) ? status : numbers.write(*self());
  }
  // Makes the surface again with other values. The entities in the inputs stay the same objects, because callers may hold
  // pointers to them, unless areEntitiesNew says that they were changed as well.
  Velt::ErrorStatus remake(Inputs inputs, bool areEntitiesNew = false)
  {
    return put(std::move(inputs), m_transform, InputEdgeNumbers(*self(), m_inputs.curves()), areEntitiesNew);
  }
  template<class T, class Owner>
  Velt::ErrorStatus remakeWith(T Owner::*input, const T& value)
  {
    Inputs next = m_inputs;
    next.*input = value;
    return remake(std::move(next));
  }

  Velt::ErrorStatus regenerateBody() override { return remake(m_inputs); }
  void getCreationEntities(VxArray<VxDbEntity*>& entities) override
  {
    entities.removeAll();
    if (!followsItsProfiles(*self()))   // otherwise the profiles are still in the drawing
      m_inputs.profileEntities(entities);
  }

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override
  {
    noteUnmirroredProfile();
    return transformWith(m_inputs, m_transform, matrix);
  }

  bool rebuildWithNames() override
  {
    return m_inputs.profile && SurfaceNames::addMissing(*this, [this](BODY* body) {
             giveNames(m_inputs, body, numberedProfileOf(m_inputs.profile.get()).get(),
                       InputEdgeNumbers(*self(), m_inputs.curves()));
           });
  }

protected:
  // Derived classes call this from listInputs, because each has its own order of fields.
  void listTransform(VxDbFields& fields, int code) { fields.value(code, m_transform); }
  Inputs& listedInputs() { return m_inputs; }
  virtual const wchar_t* className() const = 0;
  virtual void listInputs(VxDbFields& fields) = 0;

  // Tagged data is read group by group: other programs may write another order, and later releases more groups.
  void listFields(VxDbFields& fields) override
  {
    if (!carriesFields(fields.filerType()) || !fields.beginClass(className()))
      return;
    VxDbDxfFiler* const tagged = fields.isReading() ? fields.dxfFiler() : nullptr;
    if (!tagged)
      return listInputs(fields);
    constexpr int kNextClass = 100;   // the marker of the next class, at which only some filers stop by themselves
    const auto isOwn = [](int code) { return code != kNextClass && code < XDataCode::Text; };
    m_inputs = {};
    resbuf item;
    for (int last = 0; !tagged->readItem(&item) && isOwn(item.type); last = item.type)
      // A matrix is read completely at its first group; surplus groups with the same code are skipped.
      if (item.type != last)
        listInputs(*VxDbFields::readerOfGroup(tagged, item));
    if (item.type != VxResNone)
      tagged->pushBackItem();
  }

private:
  void noteUnmirroredProfile()
  {
    if (m_transform.det() < 0 && !followsItsProfiles(*self()))
      SurfaceNames::noteUnmirroredProfile(*this);
  }

  void giveNames(const Inputs& inputs, BODY* body, const BODY* profile, const InputEdgeNumbers& numbers)
  {
    SurfaceNames::give(*this, body, [&](VxDbAssocPersSubentManager& manager, UInt32 step) {
      inputs.name(manager, step, body, profile, numbers);
    });
  }

  Velt::ErrorStatus build(const Inputs& inputs, const VxGeMatrix3d& transform, const InputEdgeNumbers& numbers,
                          KelOwner<BODY>& body)
  {
    const bool isMoved = !transform.isEqualTo(VxGeMatrix3d::kIdentity) && !transform.isSingular();
    Inputs home = inputs;
    Velt::ErrorStatus status = isMoved ? home.transformBy(transform.inverse()) : Velt::Ok;
    KelOwner<BODY> profile;
    if (!status)
      status = home.build(body, SurfaceNames::areKept(*this) ? &profile : nullptr);
    if (status)
      return status;
    assertWriteEnabled();
    if (profile)
    {
      noteUnmirroredProfile();
      giveNames(home, body.get(), profile.get(), numbers);
    }
    return isMoved ? VxDbKel::transformBody(body.get(), transform) : Velt::Ok;
  }

  Velt::ErrorStatus put(Inputs inputs, const VxGeMatrix3d& transform, const InputEdgeNumbers& numbers,
                        bool areEntitiesNew)
  {
    KelOwner<BODY> body;
    if (inputs.profile)
      if (const Velt::ErrorStatus status = build(inputs, transform, numbers, body))
        return status;
    assertWriteEnabled();
    if (!areEntitiesNew)
      inputs.exchangeEntities(m_inputs);
    m_inputs = std::move(inputs);
    m_transform = transform;
    return body ? setOwnShape(std::move(body)) : Velt::Ok;
  }

  Inputs m_inputs;
  VxGeMatrix3d m_transform;   // all moves since the inputs were stored
};
