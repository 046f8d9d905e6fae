#pragma once

#include <QString>

class Picture;

// Shows the picture at an HTTPS address, behind the wait screen. An error page or an empty answer leaves `imagem` as it
// was; without an answer it throws NetError.
void CarregaImagemWeb(const QString &endereco, Picture &imagem);
