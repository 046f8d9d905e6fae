// Enter leads on from a remark. Who goes on writing there, on a button or a list of choices, has begun a new line: the
// first space would press the button, and the first letter would make another choice.
#pragma once

class QKeyEvent;
class QWidget;

namespace NextLine {

void mayFollow(QWidget &remark);                       // Enter has just led on from it
bool takes(QWidget &typedOn, const QKeyEvent &letter); // and the cursor goes back

} // namespace NextLine
