#pragma once

#include <gtest/gtest.h>

// Registers the message handlers of a test's own component class, in place of the class initialisation that
// these tests leave out: that of the engine's classes wants a sound card and a graphics device.
struct TestMessageHandlers {
    explicit TestMessageHandlers(void (*registerHandlers)());
};

// The object model as start-up leaves it, without data, scripts or graphics; set up once for the whole
// program.
class EngineTest : public testing::Test {
 protected:
    static void SetUpTestSuite();
};
