// The engine's everyday names, for the code above the engine.
#pragma once

#include "engine/core/delegate.h"
#include "engine/core/log.h"
#include "engine/core/object.h"
#include "engine/core/task.h"
#include "engine/core/value.h"

using engine::Args;
using engine::EventCallback;
using engine::Log;
using engine::Make;
using engine::Object;
using engine::Ref;
using engine::Task;
using engine::Value;
using engine::VoidCallback;
using engine::Weak;

using engine::EndOfFrame;
using engine::NextFrame;
using engine::Seconds;
using engine::Until;
