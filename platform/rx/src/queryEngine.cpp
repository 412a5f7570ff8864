#include "rxQuery.h"

#include "impClass.h"
#include "vxText.h"

#include <algorithm>
#include <set>

// Empty, because there is only one context, which is recognised by its address.
class VxRxMemberQueryContext
{};

namespace {
// Providers look at other objects to find an object's facets. Queries that they make meanwhile ignore facets, because
// asking the providers again would never end.
thread_local bool providersAtWork = false;

// A runtime class handed to the engine stands for itself, any other object for its class.
struct Subject
{
  explicit Subject(const VxRxObject* objectOrClass)
  {
    if (const auto* itself = dynamic_cast<const VxRxClass*>(objectOrClass))
      cls = const_cast<VxRxClass*>(itself);
    else if (objectOrClass)
      cls = (object = objectOrClass)->isA();
  }
  VxRxClass* cls = nullptr;
  const VxRxObject* object = nullptr;
};

VxRxMember* findInClass(VxRxClass* cls, std::wstring_view name)
{
  VxRxImpClass::buildMembers(cls);
  for (; cls; cls = cls->myParent())
    if (VxRxMember* member = VxRxImpClass::of(cls).members.find(name))
      return member;
  return nullptr;
}

VxRxMember* findAmongChildren(const VxRxMember* parent, const VxRxObject* object, std::wstring_view name)
{
  const auto* property = dynamic_cast<const VxRxPropertyBase*>(parent);
  if (!property)
    return nullptr;
  VxArray<VxRxMember*> children;
  property->children(object, children);
  const auto found =
    std::find_if(children.begin(), children.end(), [&](const VxRxMember* m) { return m->name() == name; });
  return found == children.end() ? nullptr : *found;
}
}   // namespace

VxRxMemberQueryEngine* VxRxMemberQueryEngine::theEngine()
{
  static VxRxMemberQueryEngine& engine = *new VxRxMemberQueryEngine;
  return &engine;
}

const VxRxMemberQueryContext* VxRxMemberQueryEngine::promotingContext() const
{
  static const VxRxMemberQueryContext context;
  return &context;
}

std::vector<VxRxClass*> VxRxMemberQueryEngine::facets(const VxRxObject* object,
                                                      const VxRxMemberQueryContext* context) const
{
  if (!object || providersAtWork)
    return {};
  struct AtWork
  {
    AtWork() { providersAtWork = true; }
    ~AtWork() { providersAtWork = false; }
  } atWork;
  VxArray<VxRxClass*> found;
  for (VxRxFacetProvider* provider : m_providers)
    provider->getFacets(object, context, found);
  std::vector<VxRxClass*> classes;
  std::copy_if(found.begin(), found.end(), std::back_inserter(classes), [](VxRxClass* cls) { return cls != nullptr; });
  return classes;
}

VxRxMember* VxRxMemberQueryEngine::find(const VxRxObject* objectOrClass, const wchar_t* nameOrPath,
                                        const VxRxMemberQueryContext* context) const
{
  const Subject subject(objectOrClass);
  if (!subject.cls || !nameOrPath)
    return nullptr;
  std::wstring_view path = nameOrPath;
  const auto step = [&path] {
    const std::wstring_view name = path.substr(0, path.find(L'/'));
    path.remove_prefix(std::min(name.size() + 1, path.size()));
    return name;
  };

  const std::wstring_view name = step();
  VxRxMember* member = findInClass(subject.cls, name);
  if (!member)
    for (VxRxClass* facet : facets(subject.object, context))
      if ((member = findInClass(facet, name)))
        break;
  while (member && !path.empty())
    member = findAmongChildren(member, subject.object, step());
  return member;
}

void VxRxMemberQueryEngine::list(const VxRxObject* objectOrClass, const VxRxMemberQueryContext* context,
                                 VxArray<VxRxMember*>& members) const
{
  const Subject subject(objectOrClass);
  if (!subject.cls)
    return;
  std::set<std::wstring_view> names;
  const auto add = [&](VxRxClass* cls) {
    VxRxImpClass::buildMembers(cls);
    for (; cls; cls = cls->myParent())
      for (VxRxMember* member : VxRxImpClass::of(cls).members.inOrder())
        if (names.insert(member->name()).second)
        {
          members.append(member);
          const auto* property = context ? dynamic_cast<VxRxPropertyBase*>(member) : nullptr;
          if (property)
            property->children(subject.object, members);
        }
  };
  add(subject.cls);
  for (VxRxClass* facet : facets(subject.object, context))
    add(facet);
}

// --- facet providers

Velt::ErrorStatus VxRxMemberQueryEngine::addFacetProvider(VxRxFacetProvider* provider)
{
  if (!provider)
    return Velt::InvalidInput;
  if (std::find(m_providers.begin(), m_providers.end(), provider) != m_providers.end())
    return Velt::AlreadyExists;
  m_providers.push_back(provider);
  return Velt::Ok;
}

VxRxFacetProvider::~VxRxFacetProvider()
{
  auto& providers = VxRxMemberQueryEngine::theEngine()->m_providers;
  providers.erase(std::remove(providers.begin(), providers.end(), this), providers.end());
}

Velt::ErrorStatus VxRxResourceLoader::loadString(const VxRxObject*, int id, int, VxString& text)
{
  return id != 0 && vxResourceText(id, text) ? Velt::Ok : Velt::NotFound;
}
