// A modem on a pseudo terminal. It knows the usual commands, and for each number what the exchange
// does; where a provider answers, that is a program of the host's.
#pragma once

#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "platform/kernel/files/host_file.h"

class PlayedModem {
 public:
  enum class Manner { usual, silent, slow, noisy, endless };
  explicit PlayedModem(Manner manner = Manner::usual);
  ~PlayedModem();
  PlayedModem(const PlayedModem&) = delete;
  PlayedModem& operator=(const PlayedModem&) = delete;

  const std::string& port() const { return port_; }
  // By the last digits; the modem's word, such as "BUSY". Other numbers are answered.
  void sets(const std::string& number, const std::string& word);
  // As it calls itself.
  void calls(const std::string& name) { name_ = name; }
  // What answers: a program of a computer with a network of its own, with the line as its standard
  // input and output.
  void callsReach(std::vector<std::string> program) { provider_ = std::move(program); }
  pid_t provider() const { return process_; }

  // Commands, without their ends.
  std::vector<std::string> heard();
  bool isConnected() { return isConnected_; }
  void losesCarrier() { wish_ = Wish::loseCarrier; }
  void isUnplugged() { wish_ = Wish::unplug; }

 private:
  enum class Wish { none, loseCarrier, unplug };

  void run();
  void hear(const std::string& bytes);
  void obey(const std::string& command);
  void say(const std::string& word);
  void connect();
  void hangUp();

  const Manner manner_;
  platform::Descriptor modem_;
  std::string port_;
  std::string name_ = "Courier V.Everything";
  std::mutex lock_;
  std::map<std::string, std::string> words_;
  std::vector<std::string> heard_;
  std::vector<std::string> provider_;
  std::string typed_;
  platform::Descriptor line_;
  std::atomic<pid_t> process_ = 0;
  std::atomic<bool> isConnected_ = false, isOver_ = false;
  std::atomic<Wish> wish_ = Wish::none;
  std::thread thread_;
};
