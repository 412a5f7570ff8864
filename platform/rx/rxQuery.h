// Finding the members of an object or a class by name.
//
// An object has the members of its class and of the classes above it; the nearest one of a name hides the others.
// Facet providers lend it the members of further classes, such as those of the action that made a surface; they are
// asked only for what the object itself does not have.
#pragma once

#include "rxMember.h"

// Selects how members are listed. With promotingContext() a list includes the members of values, with null it does not.
class VxRxMemberQueryContext;

// Lends objects the members of other classes. It may open objects on the way, but holds none open.
class VxRxFacetProvider : public VxRxObject
{
public:
  ~VxRxFacetProvider() override;   // unregisters itself
  virtual void getFacets(const VxRxObject* object, const VxRxMemberQueryContext* context,
                         VxArray<VxRxClass*>& facets) = 0;

  VxRxClass* isA() const override;
  static VxRxClass* desc();
};

class VxRxMemberQueryEngine
{
public:
  static VxRxMemberQueryEngine* theEngine();

  // Finds a member of an object by its name. If a runtime class is passed, finds a member of that class; facets are not
  // searched then. A path such as "LoftOptions/Closed" finds a member of a member's value. Null if there is none.
  VxRxMember* find(const VxRxObject* objectOrClass, const wchar_t* nameOrPath,
                   const VxRxMemberQueryContext* context) const;
  // Appends every member that find would give, nearest class first, each class in the order of its builder.
  void list(const VxRxObject* objectOrClass, const VxRxMemberQueryContext* context,
            VxArray<VxRxMember*>& members) const;
  // With this context a list has the members of values too, each behind the member it belongs to.
  const VxRxMemberQueryContext* promotingContext() const;

  Velt::ErrorStatus addFacetProvider(VxRxFacetProvider* provider);   // AlreadyExists if it is registered

private:
  friend class VxRxFacetProvider;
  VxRxMemberQueryEngine() = default;
  std::vector<VxRxClass*> facets(const VxRxObject* object, const VxRxMemberQueryContext* context) const;

  std::vector<VxRxFacetProvider*> m_providers;
};

struct VxRxResourceLoader
{
  // The numbered text of the owner's module; all modules share one table.
  static Velt::ErrorStatus loadString(const VxRxObject* owner, int id, int, VxString& text);
};
