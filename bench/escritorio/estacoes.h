// Eight stations at one server.
#pragma once

// ---- estacao.cpp: a process of its own, in its own program folder ----
// Each job is a line on the standard output: its name, a tab, and what the program said against it.
void Prepara();  // what their work needs: once, before it begins
void Trabalha(); // until it is killed
void Arremata(); // does again what the others left without an answer
