// The processes that draw this program's web pages, as the kernel ends them when memory runs short.
#pragma once

#include <signal.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

struct EngineProcess {
  pid_t number;
  bool drawsPages;  // the others start those that do
};

inline std::vector<EngineProcess> engineProcesses() {
  std::vector<std::pair<pid_t, pid_t>> all;  // with their parents
  for (const auto& each : std::filesystem::directory_iterator("/proc")) {
    std::ifstream status(each.path() / "stat");
    std::string text;
    std::getline(status, text);
    const std::size_t behindName = text.rfind(") ");
    if (behindName != text.npos && text.find("(QtWebEngineProc") != text.npos)
      all.push_back({std::atoi(text.c_str()), std::atoi(text.c_str() + behindName + 4)});
  }
  std::vector<EngineProcess> own;
  const auto addChildrenOf = [&](pid_t parent, bool drawsPages) {
    for (const auto& [number, itsParent] : all)
      if (itsParent == parent) own.push_back({number, drawsPages});
  };
  addChildrenOf(getpid(), false);
  for (std::size_t i = 0; i < own.size(); ++i) addChildrenOf(own[i].number, true);
  return own;
}
