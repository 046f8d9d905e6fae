#include "../dfe/servidor.h"
#include "programa.h"

#include "app/ImagemWeb.h"
#include "ui/button.h"

using ImagemWeb = Programa;

TEST_F(ImagemWeb, AnErrorPageOrAnEmptyAnswerKeepsThePictureThatWasThere)
{
    const ServidorFiscal servidor([](const ServidorFiscal::Pedido &pedido) {
        if (pedido.caminho == "/logo.png") return ServidorFiscal::Resposta{200, "\x89PNG"};
        return pedido.caminho == "/vazio.png" ? ServidorFiscal::Resposta{} : ServidorFiscal::Resposta{404, "<html>"};
    });
    Paths::writeWhole(Paths::real("Autoridades.pem"), Autoridade::padrao().pem());
    Picture imagem;
    for (const char *caminho : {"/logo.png", "/vazio.png", "/sumiu.png"}) {
        CarregaImagemWeb(servidor.url(caminho), imagem);
        EXPECT_EQ(imagem.value().toByteArray(), "\x89PNG") << caminho;
    }
}
