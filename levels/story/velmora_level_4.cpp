// LevelStory/Level4: Every step has its line, and the last one is heard before the end.
#include "levels/story/story_level.h"

class Velmora_Level4 : public StoryLevel {};
COMPONENT(Velmora_Level4, StoryLevel)
