// dbImpShLoft.h
//
// The implementation class of a loft. Continuity and magnitude at its ends, and whether it is periodic, are kept in the
// extended data of the node.
#pragma once

#include "dbImpShFromProfile.h"
#include "dbShLoft.h"
#include "surfaces/lofts/loftInputs.h"
#include "surfaces/profiles/borrowedProfiles.h"

struct ShLoftInputs : LoftInputs
{
  struct End
  {
    Int16 continuity = 0;
    double magnitude = 0;
  };
  End start, end;

  Velt::ErrorStatus take(const VxArray<VxDbLoftProfileData*>& newSections,
                         const VxArray<VxDbLoftProfileData*>& newGuides, const VxDbLoftProfileData* newPath);
  bool endsInPoint(const VxArray<OwnEntity>& profiles, bool atStart) const;
  Velt::ErrorStatus build(KelOwner<BODY>& body, KelOwner<BODY>& numberedProfile);
  void name(VxDbAssocPersSubentManager& manager, UInt32 step, BODY* body, const BODY* numberedProfile,
            const InputEdgeNumbers& numbers) const;
  InputCurves curves() const { return {entityAt(sections, 0)}; }
  void listFields(VxDbFields& fields, const VxDbObject& node);
  void profileEntities(VxArray<VxDbEntity*>& entities) const;   // without guides
  void exchangeEntities(ShLoftInputs& other)
  {
    std::swap(sections, other.sections);
    std::swap(guides, other.guides);
    std::swap(path, other.path);
  }
};

class VxDbImpShLoft : public VxDbImpShFromProfile<ShLoftInputs>
{
public:
  using VxDbImpShFromProfile::VxDbImpShFromProfile;

  enum Changed { Profiles, Values, All };
  // Sets the inputs, also those in the extended data. Builds the body at once, unless only the profiles are new.
  Velt::ErrorStatus put(ShLoftInputs next, Changed changed);
  template<class T>
  Velt::ErrorStatus setEnd(bool atStart, T ShLoftInputs::End::*value, T next)
  {
    ShLoftInputs changed = inputs();
    if (!changed.endsInPoint(changed.sections, atStart))
      return Velt::NotApplicable;
    ShLoftInputs::End& end = atStart ? changed.start : changed.end;   // must have a name, or GCC 12 writes into a copy
    end.*value = next;
    return put(std::move(changed), Values);
  }
  void list() const override;
  Velt::ErrorStatus postDxfInObjectsFromVersion(VxDbDxfFiler* filer) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  void readExtendedData();
  Velt::ErrorStatus writeExtendedData();
};
