// Letters need the screen's fonts.
#include <gtest/gtest.h>

#include <QGuiApplication>
#include <memory>

namespace {

class Screen : public testing::Environment {
 public:
  void SetUp() override { application_ = std::make_unique<QGuiApplication>(count_, arguments_); }
  void TearDown() override { application_.reset(); }

 private:
  // QGuiApplication keeps using the count and the arguments it was given, so they are members,
  // declared before it and destroyed after it.
  char name_[9] = "painting";
  char* arguments_[2] = {name_, nullptr};
  int count_ = 1;
  std::unique_ptr<QGuiApplication> application_;
};

// Registered before main runs; googletest owns the object and deletes it.
[[maybe_unused]] const auto* const screen = testing::AddGlobalTestEnvironment(new Screen);

}  // namespace
