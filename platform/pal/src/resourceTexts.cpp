/*
 * Finds texts by number in a table compiled in from texts.inc and parsed on first use. Table and
 * loaded flag sit in one object without a lock, reached through texts().
 */
#include "vxText.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <string_view>

namespace {
struct Texts
{
  std::map<int, VxString> byId;
  bool loaded = true;

  Texts();
};

std::string withoutEscapes(std::string_view text)
{
  std::string out;
  for (std::size_t i = 0; i < text.size(); ++i)
  {
    const bool escaped = text[i] == '\\' && i + 1 < text.size();
    const char c = text[escaped ? ++i : i];
    // A backslash followed by n gives a line break; before other characters it is dropped, and at
    // the very end it stays.
    out += escaped && c == 'n' ? '\n' : c;
  }
  return out;
}

Texts::Texts()
{
  std::string_view rest =
#include "texts.inc"
    ;
  while (!rest.empty())
  {
    const std::string_view line = rest.substr(0, rest.find('\n'));
    rest.remove_prefix(std::min(line.size() + 1, rest.size()));
    const std::size_t arguments = line.find('\t');
    // Without a first tab, npos + 1 wraps to 0 and this search finds nothing either, so the line
    // is skipped.
    const std::size_t text = line.find('\t', arguments + 1);
    if (line.empty() || line[0] == '#' || text == line.npos)
      continue;
    // atoi stops at the first tab. A repeated number replaces the earlier text.
    byId[std::atoi(line.data())] = vxFromUtf8(withoutEscapes(line.substr(text + 1)).c_str());
  }
}

Texts& texts()
{
  static Texts& instance = *new Texts;
  return instance;
}
}   // namespace

bool vxResourceText(int id, VxString& out)
{
  out.setEmpty();
  const auto found = texts().byId.find(id);
  // Unloading just hides the table; its texts return when the flag is set again.
  if (!texts().loaded || found == texts().byId.end())
    return false;
  out = found->second;
  return true;
}

void vxSetResourceText(int id, const wchar_t* text)
{
  texts().byId[id] = text;
}

void vxSetResourcesLoaded(bool loaded)
{
  texts().loaded = loaded;
}

bool vxResourcesLoaded()
{
  return texts().loaded;
}
