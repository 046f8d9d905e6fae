#include "app/ImagemWeb.h"

#include "app/forms/TelaEspera.h"
#include "net/https.h"
#include "ui/button.h"

void CarregaImagemWeb(const QString &endereco, Picture &imagem)
{
    Https::Reply resposta{};
    Espera([&](std::stop_token parar) { resposta = Https(parar).get(endereco); });
    if (resposta.status == 200 && !resposta.body.isEmpty()) imagem.setValue(resposta.body);
}
