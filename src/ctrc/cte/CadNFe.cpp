// The NF-es that the tax authority has handed to the branches, and their DANFE.
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/ModeloCadastro.h"
#include "issuing/Arquivos.h"
#include "issuing/DMCTE.h"

namespace {

class TfrmCadNFe : public TFrModeloCadastro
{
public:
    TfrmCadNFe()
    {
        Titulo("NF-e");
        TbPrincipal.select("SELECT * FROM LOTE_NFE_IMPORTADAS")
            .key("COD_NFE_IMPORTADAS")
            .editable()
            .orderedBy("NUM_NOTA", "Número")
            .orderedBy("DATA_EMISSAO", "Emissão")
            .orderedBy("VALOR", "Valor")
            .orderedBy("CNPJ", "CNPJ/CPF")
            .orderedBy("RAZAOSOCIAL", "Razão Social")
            .orderedBy("CHAVE_NFE", "Chave")
            .orderedBy("COD_FILIAL", "Filial")
            .orderedBy("COD_LOTE", "Lote");
        Gera_Codigo = true;
        AoInserir(FilialDeTrabalho);
        Manutencao
            .row(edtNumero.bind("NUM_NOTA").columns(3), edtSerie.bind("SERIE").label("Série").columns(3),
                 edtModelo.bind("MODELO").label("Modelo").columns(3), edtEmissao.bind("DATA_EMISSAO").columns(3))
            .row(edtValor.bind("VALOR").columns(3), edtPeso.places(4).bind("PESO").label("Peso").columns(3),
                 edtVolumes.bind("VOLUMES").label("Volumes").columns(3),
                 edtCfop.bind("NOTA_CFOP").label("CFOP").columns(3))
            .row(edtChave.bind("CHAVE_NFE"))
            .section("Emitente")
            .row(edtCnpj.bind("CNPJ"), edtRazaoSocial.bind("RAZAOSOCIAL"),
                 edtInscricao.bind("INSCRICAO").label("Inscrição Estadual"));
        BotaoRegistro(btnImprimir.action("&Imprimir", "imprimir", [this] { Imprime(); }).whileViewing());
        FormCreate();
        rdbPesquisaQualquerParte.setChecked(true); // the authority's numbers begin with zeros
    }

    CONTROLS(Edit, edtNumero, edtSerie, edtModelo, edtCfop, edtChave, edtCnpj, edtRazaoSocial, edtInscricao)
    CONTROLS(DateEdit, edtEmissao)
    CONTROLS(MoneyEdit, edtValor, edtPeso, edtVolumes)
    CONTROLS(Button, btnImprimir)

private:
    void Imprime()
    {
        const QString chave = TbPrincipal.string("CHAVE_NFE");
        if (QFile::exists(Arquivos::NFe(chave))) TDMCTE().ImprimirNfe(chave);
        else Message::warning("O arquivo XML desta NF-e não está na pasta\n" + Arquivos::PastaNFe());
    }
};

} // namespace

REGISTER_FORM(TfrmCadNFe);
