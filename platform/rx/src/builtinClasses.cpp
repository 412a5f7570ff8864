// The runtime classes of this library: one line each for its parent, its desc and, unless the class defines it itself,
// isA.
#include "impClass.h"
#include "objectMembers.h"
#include "rxLinker.h"
#include "rxQuery.h"

#define BUILTIN_CLASSES(CLASS, OWN_ISA)                                                                                \
  OWN_ISA(VxRxObject, )                                                                                                \
  CLASS(VxRxClass, VxRxObject)                                                                                         \
  CLASS(VxRxValueType, VxRxClass)                                                                                      \
  OWN_ISA(VxRxBoxedValue, VxRxObject)                                                                                  \
  CLASS(VxRxDictionary, VxRxObject)                                                                                    \
  CLASS(VxRxSet, VxRxObject)                                                                                           \
  CLASS(VxRxImpKernel, VxRxObject)                                                                                     \
  CLASS(VxRxDynamicLinker, VxRxObject)                                                                                 \
  CLASS(VxRxAttribute, VxRxObject)                                                                                     \
  CLASS(VxRxUnitTypeAttribute, VxRxAttribute)                                                                          \
  CLASS(VxRxRefersToAttribute, VxRxAttribute)                                                                          \
  CLASS(VxRxDisplayAsAttribute, VxRxAttribute)                                                                         \
  CLASS(VxRxResourceTextAttribute, VxRxAttribute)                                                                      \
  CLASS(VxRxLocalizedNameAttribute, VxRxResourceTextAttribute)                                                         \
  CLASS(VxRxAlternateLocalizedNameAttribute, VxRxResourceTextAttribute)                                                \
  CLASS(VxRxDescriptionAttribute, VxRxResourceTextAttribute)                                                           \
  CLASS(VxRxUiPlacementAttribute, VxRxAttribute)                                                                       \
  CLASS(VxRxCOMAttribute, VxRxAttribute)                                                                               \
  CLASS(VxRxViewerAttribute, VxRxAttribute)                                                                            \
  CLASS(VxRxGenerateDynamicPropertiesAttribute, VxRxAttribute)                                                         \
  CLASS(VxRxMember, VxRxObject)                                                                                        \
  CLASS(VxRxEnumTag, VxRxMember)                                                                                       \
  CLASS(VxRxPropertyBase, VxRxMember)                                                                                  \
  CLASS(VxRxProperty, VxRxPropertyBase)                                                                                \
  CLASS(VxRxIndexedProperty, VxRxPropertyBase)                                                                         \
  CLASS(VxRxOverruleBase, VxRxObject)                                                                                  \
  CLASS(VxRxMemberOverrule, VxRxOverruleBase)                                                                          \
  CLASS(VxRxPropertyOverrule, VxRxMemberOverrule)                                                                      \
  CLASS(VxRxCollectionPropertyOverrule, VxRxMemberOverrule)                                                            \
  CLASS(VxRxFacetProvider, VxRxObject)

#define DEFINE_DESC(T, PARENT)                                                                                         \
  VxRxClass* T::desc()                                                                                                 \
  {                                                                                                                    \
    static VxRxClass* const cls = vxrxFindVxRxClass(L## #T);                                                           \
    return cls;                                                                                                        \
  }
#define DEFINE_DESC_AND_ISA(T, PARENT)                                                                                 \
  DEFINE_DESC(T, PARENT)                                                                                               \
  VxRxClass* T::isA() const                                                                                            \
  {                                                                                                                    \
    return desc();                                                                                                     \
  }
BUILTIN_CLASSES(DEFINE_DESC_AND_ISA, DEFINE_DESC)

std::vector<ClassDefinition> builtinClasses()
{
  std::vector<ClassDefinition> definitions;
  const auto add = [&](const wchar_t* name, const wchar_t* parent) {
    definitions.emplace_back();
    definitions.back().name = name;
    definitions.back().parent = parent;
  };
#define ADD(T, PARENT) add(L## #T, L"" #PARENT);
  BUILTIN_CLASSES(ADD, ADD)
  definitions.front().makeMembers = makeObjectMembers;
  return definitions;
}
