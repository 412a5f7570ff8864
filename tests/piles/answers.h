// Counts which ways the operations of a program have taken to their results, from the kernel's journal.
#pragma once

#include <map>
#include <string>
#include <vector>

constexpr double kLateRefusal = 4;   // seconds by which a refusal has to have come

class Answers
{
public:
  Answers();    // journals into a folder of its own
  ~Answers();   // and takes that away
  Answers(const Answers&) = delete;
  Answers& operator=(const Answers&) = delete;

  std::vector<std::string> count(int seed);   // what has been done since the last time, and its journal
  void print() const;

  // Those of whole operations in a journal, each with its milliseconds and its reason.
  static std::vector<std::string> lateRefusalsIn(const std::vector<std::string>& journal,
                                                 double seconds = kLateRefusal);

private:
  struct Way
  {
    int times = 0, first = 0;   // the seed where it answered first
  };

  std::string m_folder;
  std::map<std::string, Way> m_ways;
};
