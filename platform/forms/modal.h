#pragma once

// Answers whether a message box or a modal window is open, so that some command stands still half done.
bool isModalOpen();
