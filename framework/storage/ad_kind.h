#pragma once

// A strip at the edge of the screen, a short advert between two things, a video with a reward.
enum class AdKind { None = -1, Banner = 0, Inter = 1, Video = 2 };
