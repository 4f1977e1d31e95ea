// Tables of a map for TestGame, from "a-b:distance b-c:distance".
#pragma once

#include <string>

#include "tests/support/test_app.h"

TestApp::Tables Roads(const std::string& roads);
