/*
 * Tallies which kernel calls led to successful results, using the journal that the kernel writes
 * into a folder of this process. The constructor turns journaling on, and the destructor turns it
 * off and deletes the folder. In between, each count() reads the journal, adds to the totals that
 * print() lists, and removes the file so that no call is counted twice.
 */
#include "methodCounts.h"

#include "kelBase.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <unistd.h>

using namespace VxModeler;

MethodCounts::MethodCounts()
  : m_folder(std::filesystem::temp_directory_path() / ("kernelAnswers" + std::to_string(getpid())))
{
  std::filesystem::create_directory(m_folder);
  Debug::setJournalPath(m_folder.c_str());
  Debug::setJournaling(true);
}

MethodCounts::~MethodCounts()
{
  Debug::setJournaling(false);
  std::filesystem::remove_all(m_folder);
}

// In the journal, a call follows the calls that it has made. A method counts only if all calls around it have succeeded
// as well.
std::vector<std::string> MethodCounts::count(int seed)
{
  Debug::setJournaling(false);
  std::vector<std::string> lines;
  // For each depth of nesting: the successful calls whose caller has not ended yet.
  std::vector<std::vector<std::string>> open;
  std::ifstream journal(m_folder + "/kernelJournal.txt");
  for (std::string line; std::getline(journal, line); lines.push_back(line))
  {
    const std::string call = line.substr(line.find(" ms  ") + 5);
    const size_t failed = call.find(" failed: ");
    const std::string path = call.substr(0, failed);
    size_t depth = 0;
    for (size_t at = path.find(" > "); at != std::string::npos; at = path.find(" > ", at + 1))
      ++depth;
    // Two more than the depth, as open[depth + 1] is used below even when nothing was nested.
    open.resize(std::max(open.size(), depth + 2));
    if (failed == std::string::npos)
    {
      open[depth].push_back(path);
      open[depth].insert(open[depth].end(), open[depth + 1].begin(), open[depth + 1].end());
    }
    // Cleared after a failure too, which drops the nested successes: "a > b" waits in open[1]
    // until "a" moves it to open[0] or "a failed: …" discards it.
    open[depth + 1].clear();
  }
  if (!open.empty())
    for (const std::string& path : open[0])
      if (Method& way = m_methods[path]; way.times++ == 0)
        way.first = seed;
  std::filesystem::remove(m_folder + "/kernelJournal.txt");
  Debug::setJournaling(true);
  return lines;
}

std::vector<std::string> MethodCounts::lateRefusalsIn(const std::vector<std::string>& journal, double seconds)
{
  std::vector<std::string> late;
  std::copy_if(journal.begin(), journal.end(), std::back_inserter(late), [=](const std::string& line) {
    // The line starts with milliseconds, and a path without " > " is an outermost call.
    return std::atof(line.c_str()) > 1e3 * seconds && line.find(" > ") == std::string::npos &&
           line.find(" failed: ") != std::string::npos;
  });
  return late;
}

void MethodCounts::print() const
{
  std::printf("Ways that have answered, how often and where first:\n");
  for (const auto& [path, way] : m_methods)
    std::printf("%6d %6d  %s\n", way.times, way.first, path.c_str());
}
