// Tables of a map for TestGame, from "a-b:distance b-c:distance".
#pragma once

#include <string>

#include "tests/support/config_app.h"

ConfigApp::Tables Roads(const std::string& roads);
