#pragma once

class Content;

// Reads what is seen first, as content/main/read_ahead.txt names it. Let another thread do it while the
// window opens, which takes a while.
void read_ahead(Content& content);
