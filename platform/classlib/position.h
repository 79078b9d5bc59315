// A place in a list or map; null behind the last element.
#pragma once

struct ContainerPosition;
using POSITION = ContainerPosition*;
