// Returns the lines of the kernel's journal for this work: one for each operation, with the method that succeeded.
#pragma once

#include "kelBase.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include <unistd.h>

template<class Work>
std::vector<std::string> journalOf(const Work& work)
{
  const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("journal" + std::to_string(getpid()));
  std::filesystem::create_directory(folder);
  VxModeler::Debug::setJournalPath(folder.c_str());
  VxModeler::Debug::setJournaling(true);
  work();
  VxModeler::Debug::setJournaling(false);
  VxModeler::Debug::setJournalPath("");
  std::ifstream file(folder / "kernelJournal.txt");
  std::vector<std::string> lines;
  for (std::string line; std::getline(file, line);)
    lines.push_back(line.substr(line.find(" ms  ") + 5));
  std::filesystem::remove_all(folder);
  return lines;
}

// Counts how often the work called this kernel operation.
template<class Work>
int timesAsked(const std::string& operation, const Work& work)
{
  const std::vector<std::string> lines = journalOf(work);
  return int(std::count(lines.begin(), lines.end(), operation));
}
