#!/usr/bin/env bash
# teclado.sh PROGRAM FOLDER, on a screen of its own: becomes the first user, renames a department, registers another and
# leaves by the menu.
set -euo pipefail

# It takes a free number itself, and doesn't begin anew when a client goes: the next one would find no screen meanwhile.
coproc screen { exec Xvfb -displayfd 1 -noreset -screen 0 1280x1024x24 -nolisten tcp 2>/dev/null; }
trap 'kill -9 ${program-} $screen_PID 2>/dev/null || true' EXIT
read -r number <&"${screen[0]}"
export DISPLAY=:$number

FRELVANO_HOME=$2 QT_QPA_PLATFORM=xcb "$1" &
program=$!

# There is no window manager to hand the keyboard to the next window. A window that closes while xdotool looks at it
# ends xdotool.
enter() {
  local window
  until window=$(xdotool search --sync --onlyvisible --name "$1") && xdotool windowfocus --sync "$window"; do :; done
  sleep 1
}
setxkbmap br # the accents have keys of their own
main='^FRELVANO - [0-9]'

enter '^FRELVANO$'
xdotool type $'Ana Lima\rana\rabc\rabc\r'
enter "$main"
xdotool key --delay 300 Alt_L Down Down Down Down Down Return # Cadastro, Setores
enter '^FRELVANO - Autom'
xdotool type 'operacional'
xdotool key --delay 1000 Return F4 type 'vendas'
xdotool key --delay 1000 F5 F3 b a l c dead_tilde a o
xdotool key --delay 1000 F5 Escape Escape
enter "$main"
xdotool key --delay 300 Alt_L Down s
wait $program
