#include "dbHyperlink.h"

#include "dbEntity.h"
#include "dbExtensions.h"
#include "extensions.h"
#include "vxResbuf.h"

#include <map>
#include <memory>
#include <mutex>
#include <tuple>

VxDbHyperlink* VxDbHyperlink::get(const wchar_t* name, const wchar_t* description, const wchar_t* subLocation)
{
  using Key = std::tuple<VxString, VxString, VxString>;
  static std::map<Key, std::unique_ptr<VxDbHyperlink>>& all = *new std::map<Key, std::unique_ptr<VxDbHyperlink>>;
  static std::mutex& lock = *new std::mutex;
  std::lock_guard<std::mutex> guard(lock);
  std::unique_ptr<VxDbHyperlink>& link = all[Key(name, description, subLocation)];
  if (!link)
    link.reset(new VxDbHyperlink(name, description, subLocation));
  return link.get();
}

namespace {
class HyperlinksOfEntity : public VxDbEntityHyperlinkPE
{
public:
  Velt::ErrorStatus getHyperlinkCollection(VxDbEntity* entity, VxDbHyperlinkCollection*& links, bool, bool) override
  {
    links = nullptr;
    if (!entity)
      return Velt::InvalidInput;
    std::vector<VxDbHyperlink*> found;
    VxString parts[3];
    int count = 0;
    resbuf* data = entity->xData(VxDbHyperlink::kApplication);
    for (const resbuf* item = data; item; item = item->next)
      if (const VxString* text = item->get<VxString>(); text && item->type == 1000)
      {
        parts[count++] = *text;
        if (count < 3)
          continue;
        found.push_back(VxDbHyperlink::get(parts[0], parts[1], parts[2]));
        count = 0;
      }
    vxutRelRb(data);
    links = new VxDbHyperlinkCollection(std::move(found));
    return Velt::Ok;
  }
};
}   // namespace

void vxdbAttachHyperlinks()
{
  static HyperlinksOfEntity& extension = *new HyperlinksOfEntity;
  VxDbEntity::desc()->addX(VxDbEntityHyperlinkPE::desc(), &extension);
}
