// The authority as the windows meet it: found through the program folder, with the certificate that a branch names.
#include "familias.h"

struct Instalacao : testing::Test, ComSefaz
{
};

TEST_F(Instalacao, ServesAllThreeFamilies)
{
    EstacaoDeCTe cte;
    EstacaoDeMDFe mdfe;
    TBrDFe nfe;
    nfe.Configuracoes.WebServices.ResourceName = "BrNFeServicos";
    for (TBrDFe *componente : std::initializer_list<TBrDFe *>{&cte.componente(), &mdfe.componente(), &nfe}) {
        componente->Configuracoes.Geral.setSSLLib(TSSLLib::libWinCrypt);
        componente->Configuracoes.Certificados.NumeroSerie = Sefaz::instalarCertificado("11222333000181");
        componente->Configuracoes.Arquivos.setPathSchemas(componente->Familia().nome + "\\Schemas\\");
    }
    EXPECT_TRUE((cte.novo({}), cte.componente().Enviar(1)));
    EXPECT_TRUE((mdfe.novo({}), mdfe.componente().Enviar(1)));
    sefaz.nfe.inscricoes["45997418000153"] = "110042490114";
    const QString url = nfe.LerURLDeParams("NFe", "MG", TdfeTipoAmbiente::taProducao, "NfeConsultaCadastro", 4);
    EXPECT_THAT(nfe.SSL.Enviar("<ConsCad><CNPJ>45997418000153</CNPJ></ConsCad>", url, {}), Diz("<IE>110042490114<"));
}
