// privateNames ENGINE FOLDER FILE…
//
// Renames the symbols of the engine for the given libraries and programs. A process may hold another version of the engine, loaded
// by the host or by another module, and the dynamic linker takes a symbol from whichever library was loaded first. So the engine's
// libraries, which lie in the folder ENGINE, are copied to FOLDER with all their symbols renamed, and the given files are changed
// to use these copies.
//
// Names are changed in place. The dynamic linker finds them by a hash, which is 33 times the hash of the letters before, plus the
// next letter. It stays the same if a letter is lowered by 1 and the next one is raised by 33.
//
// The copies do not destroy their static objects at the end of the process, because other threads may still use them.
#include <algorithm>
#include <cstring>
#include <elf.h>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include <unistd.h>

namespace {

namespace fs = std::filesystem;

fs::path engineFolder, ownFolder;

const std::string theirs = "libTK", ours = "libVK";   // how names of libraries begin

bool isEngine(std::string_view library)
{
  return library.substr(0, theirs.size()) == theirs;
}

std::string ownName(const std::string& library)
{
  return ours + library.substr(theirs.size());
}

// Returns the class or namespace with which a mangled name begins. Empty for operators, and "std" for names of the standard
// library.
std::string_view outermost(std::string_view name)
{
  name.remove_prefix(2);   // _Z
  const auto skip = [&](std::string_view start) {
    const bool isThere = name.substr(0, start.size()) == start;
    if (isThere)
      name.remove_prefix(start.size());
    return isThere;
  };
  for (const char* special : {"TV", "TT", "TI", "TS", "GV", "GR"})
    if (skip(special))
      break;
  if (skip("Th") || skip("Tv"))   // a thunk of a virtual function, whose name begins with offsets
  {
    name.remove_prefix(std::min(name.find('N'), name.size()));
  }
  while (skip("Z") || skip("N") || skip("K") || skip("L"))
  {}
  if (!name.empty() && name[0] == 'S')
    return "std";
  const size_t digits = std::min(name.find_first_not_of("0123456789"), name.size());
  return digits == 0 ? std::string_view() : name.substr(digits, std::stoul(std::string(name.substr(0, digits))));
}

// A library or program as the dynamic linker sees it.
class Binary
{
public:
  explicit Binary(const fs::path& path) : m_bytes(bytesOf(path))
  {
    if (m_bytes.size() < sizeof(Elf64_Ehdr) || m_bytes.compare(0, SELFMAG, ELFMAG) != 0 ||
        m_bytes[EI_CLASS] != ELFCLASS64)
      throw std::runtime_error(path.string() + " is no library or program");
    const auto& header = at<Elf64_Ehdr>(0);
    for (int i = 0; i < header.e_shnum; ++i)
    {
      const auto& section = at<Elf64_Shdr>(header.e_shoff + i * sizeof(Elf64_Shdr));
      if (section.sh_type == SHT_DYNSYM)
      {
        m_symbols = section;
        m_names = at<Elf64_Shdr>(header.e_shoff + section.sh_link * sizeof(Elf64_Shdr)).sh_offset;
      }
      else if (section.sh_type == SHT_DYNAMIC)
        m_dynamic = section;
    }
  }

  struct Symbol
  {
    size_t place;   // of its name in the file
    bool isDefined;
  };
  std::vector<Symbol> symbols() const
  {
    std::vector<Symbol> all;
    for (size_t i = sizeof(Elf64_Sym); i < m_symbols.sh_size; i += sizeof(Elf64_Sym))
    {
      const auto& symbol = at<Elf64_Sym>(m_symbols.sh_offset + i);
      all.push_back({m_names + symbol.st_name, symbol.st_shndx != SHN_UNDEF});
    }
    return all;
  }
  // Returns the places of the library's own name and of the names of the libraries that it needs.
  std::vector<size_t> libraries() const
  {
    std::vector<size_t> all;
    for (size_t i = 0; i < m_dynamic.sh_size; i += sizeof(Elf64_Dyn))
      if (const auto& entry = at<Elf64_Dyn>(m_dynamic.sh_offset + i);
          entry.d_tag == DT_NEEDED || entry.d_tag == DT_SONAME)
        all.push_back(m_names + entry.d_un.d_val);
    return all;
  }
  std::string_view name(size_t place) const { return m_bytes.c_str() + place; }
  char* change(size_t place) { return &m_bytes[place]; }

  // Prevents the library's static objects from being destroyed at the end of the process: calls that would register their
  // destructors go to the library's own `_fini` function, which does nothing. So do calls that would register the library as a user
  // of the standard streams, because these are flushed only when their last user has ended.
  void keepToTheEnd()
  {
    Elf64_Addr fini = 0;
    for (size_t i = 0; i < m_dynamic.sh_size; i += sizeof(Elf64_Dyn))
      if (const auto& entry = at<Elf64_Dyn>(m_dynamic.sh_offset + i); entry.d_tag == DT_FINI)
        fini = entry.d_un.d_ptr;
    if (!fini)
      throw std::runtime_error("a library without an end");
    for (size_t i = sizeof(Elf64_Sym); i < m_symbols.sh_size; i += sizeof(Elf64_Sym))
    {
      auto symbol = at<Elf64_Sym>(m_symbols.sh_offset + i);
      const std::string_view called = name(m_names + symbol.st_name);
      if (called != "__cxa_atexit" && called != "_ZNSt8ios_base4InitC1Ev")
        continue;
      symbol.st_value = fini;
      symbol.st_other = STV_HIDDEN;   // so that the linker does not search other libraries for it
      std::memcpy(change(m_symbols.sh_offset + i), &symbol, sizeof symbol);
    }
  }

  bool isSavedAs(const fs::path& path) const { return bytesOf(path) == m_bytes; }
  // Replaces the file in one step, because others may build against it at the same time.
  void save(const fs::path& path, fs::perms mode) const
  {
    const fs::path fresh = path.string() + "." + std::to_string(getpid());
    std::ofstream(fresh, std::ios::binary) << m_bytes << std::flush;
    if (fs::file_size(fresh) != m_bytes.size())
      throw std::runtime_error(fresh.string() + " cannot be written");
    fs::permissions(fresh, mode);
    fs::rename(fresh, path);
  }

private:
  static std::string bytesOf(const fs::path& path)
  {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  template<class T>
  const T& at(size_t place) const
  {
    if (place + sizeof(T) > m_bytes.size())
      throw std::runtime_error("a table ends outside the file");
    return *reinterpret_cast<const T*>(m_bytes.data() + place);
  }

  std::string m_bytes;
  Elf64_Shdr m_symbols{}, m_dynamic{};
  size_t m_names = 0;
};

// The names that a library of the engine defines, together with those of the libraries that it needs.
struct Names
{
  std::set<std::string, std::less<>> classes, functions;

  void add(const Names& other)
  {
    classes.insert(other.classes.begin(), other.classes.end());
    functions.insert(other.functions.begin(), other.functions.end());
  }
  bool contain(std::string_view name) const
  {
    if (name.substr(0, 2) != "_Z")
      return functions.count(name) > 0;
    const std::string_view owner = outermost(name);
    return owner.empty() ? functions.count(name) > 0 : classes.count(owner) > 0;
  }
};

const Names& namesOf(const std::string& library);

void rename(Binary& binary, const Names& names)
{
  std::set<size_t> places;   // several symbols may share a name
  for (const Binary::Symbol& symbol : binary.symbols())
    if (names.contain(binary.name(symbol.place)))
      places.insert(symbol.place);
  for (const size_t place : places)
  {
    const bool isMangled = binary.name(place).substr(0, 2) == "_Z";
    char* const letters = binary.change(place + isMangled);
    letters[0] = char(letters[0] - 1);
    letters[1] = char(letters[1] + 33);
  }
  for (const size_t place : binary.libraries())
    if (isEngine(binary.name(place)))
      ours.copy(binary.change(place), ours.size());
}

void takeOver(Binary& binary)
{
  Names names;
  for (const size_t place : binary.libraries())
    if (const std::string library(binary.name(place)); isEngine(library))
      names.add(namesOf(library));
  rename(binary, names);
}

// Returns the names that the library defines. The first call also copies the library and renames its symbols.
const Names& namesOf(const std::string& library)
{
  static std::map<std::string, Names> known;
  const auto [entry, isNew] = known.try_emplace(library);
  Names& names = entry->second;
  if (!isNew)
    return names;
  Binary binary(engineFolder / library);
  for (const size_t place : binary.libraries())
    if (const std::string needed(binary.name(place)); isEngine(needed) && needed != library)
      names.add(namesOf(needed));
  for (const Binary::Symbol& symbol : binary.symbols())
  {
    const std::string_view name = binary.name(symbol.place);
    if (!symbol.isDefined || name.size() < 3)
      continue;
    const std::string_view owner = name.substr(0, 2) == "_Z" ? outermost(name) : std::string_view();
    if (owner.empty() && name[0] != '_')
      names.functions.emplace(name);
    else if (owner.empty() && name.substr(0, 2) == "_Z")
      names.functions.emplace(name);
    else if (!owner.empty() && owner != "std" && owner != "tbb" && owner.substr(0, 2) != "__")
      names.classes.emplace(owner);
  }
  const fs::path own = ownFolder / ownName(library);
  rename(binary, names);
  binary.keepToTheEnd();
  if (!binary.isSavedAs(own))   // compares contents, because a package that is installed later may have older files
    binary.save(own, fs::perms(0644));
  return names;
}

}   // namespace

int main(int argc, char** argv)
{
  if (argc < 4)
  {
    std::cerr << "usage: privateNames ENGINE FOLDER FILE…\n";
    return 2;
  }
  engineFolder = argv[1];
  ownFolder = argv[2];
  try
  {
    for (int i = 3; i < argc; ++i)
    {
      Binary binary(argv[i]);
      takeOver(binary);
      binary.save(argv[i], fs::status(argv[i]).permissions());
    }
  }
  catch (const std::exception& failure)
  {
    std::cerr << "privateNames: " << failure.what() << '\n';
    return 1;
  }
}
