#pragma once

// One whole save with as many fish as the largest cooler holds, until it is on the disk.
void measure_saving();
