// Whether a long run (longrun.h) is at work: whoever would end the program waits for it.
#pragma once

bool isLongRunAtWork();
