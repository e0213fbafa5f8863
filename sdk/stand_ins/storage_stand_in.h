// The app's files folder and the free space on its volume, as a phone reports them.
#pragma once

namespace StandIns {
void InstallStorage();
}
