#pragma once

#include <gtest/gtest.h>

// Registers the message handlers of a test's own component class. These tests skip class initialisation,
// since that of the engine's classes needs a sound card and a graphics device.
struct TestMessageHandlers {
    explicit TestMessageHandlers(void (*registerHandlers)());
};

// The object model as start-up leaves it, without data, scripts or graphics; set up once for the whole
// program.
class EngineTest : public testing::Test {
 protected:
    static void SetUpTestSuite();
};
