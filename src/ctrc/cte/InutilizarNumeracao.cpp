// Ranges of CT-e numbers that will never be issued, and their voiding at the tax authority.
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/ModeloCadastro.h"
#include "base/clock.h"
#include "issuing/Comum.h"
#include "issuing/DMCTE.h"
#include "issuing/Montagem.h"

namespace {

// Each branch counts its own.
void Numera(DataSet &linha)
{
    linha.set("CODIGO", ProximoCodigo("CTE_INUTILIZADOS", "CODIGO", "where COD_FILIAL = :filial",
                                      {{"filial", linha.value("COD_FILIAL")}}));
}

void PreencheNova(DataSet &linha)
{
    const Linha parametros = LeParametrosCTRC();
    FilialDeTrabalho(linha);
    Numera(linha);
    linha.set("COD_FILIAL_CTRC", linha.value("COD_FILIAL"));
    linha.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
    linha.set("NOME_USUARIO", Dados->qrUsuario.value("NOME"));
    linha.set("DATA", Clock::today());
    linha.set("HORA", Clock::now().time());
    linha.set("COMPUTADOR", PegaServidorLogon().isEmpty() ? NomeComputador() : PegaServidorLogon());
    linha.set("CTRC_ANO", Clock::today().year());
    linha.set("CTRC_SERIE", SerieDoCTe(parametros.texto("SERIE_CTRC")));
    linha.set("CTRC_MODELO", parametros["MODELO_CTRC"]);
}

class TfrmInutilizarNumeracao : public TFrModeloCadastro
{
public:
    TfrmInutilizarNumeracao();

    CONTROLS(NumberEdit, edtCodigo, edtAno, edtModelo, edtInicial, edtFinal)
    CONTROLS(Edit, edtData, edtUsuario, edtSerie, edtProtocolo)
    CONTROLS(Memo, edtJustificativa)
    CONTROLS(Button, btnTransmitir)

protected:
    bool PodeEditar() override;
    bool PodeExcluir() override { return PodeEditar(); }

private:
    bool PodeTransmitir();
    void Transmite();
};

TfrmInutilizarNumeracao::TfrmInutilizarNumeracao()
{
    Titulo("Inutilização de Numerações de CT-e");
    TbPrincipal.select("SELECT * FROM CTE_INUTILIZADOS")
        .key("CODIGO")
        .key("COD_FILIAL")
        .editable()
        .orderedBy("CODIGO", "Código")
        .orderedBy("COD_FILIAL", "Filial")
        .orderedBy("DATA", "Data")
        .orderedBy("CTRC_ANO", "Ano")
        .orderedBy("CTRC_MODELO", "Modelo")
        .orderedBy("CTRC_SERIE", "Série")
        .orderedBy("CTRC_INICIAL", "Inicial")
        .orderedBy("CTRC_FINAL", "Final")
        .orderedBy("PROTOCOLO", "Protocolo")
        .orderedBy("NOME_USUARIO", "Usuário")
        .orderedBy("JUSTIFICATIVA", "Justificativa");
    AoInserir(PreencheNova);
    TravaAoEditar(); // against its transmission
    AoGravar([](DataSet &linha) {
        if (linha.state() == DataState::Insert) Numera(linha);
    }); // it may be taken by now

    Manutencao
        .row(edtCodigo.bind("CODIGO").readOnly(), edtData.bind("DATA").readOnly(),
             edtUsuario.bind("NOME_USUARIO").label("Cadastrado por").readOnly())
        .row(edtAno.bind("CTRC_ANO"), edtModelo.bind("CTRC_MODELO"), edtSerie.bind("CTRC_SERIE"),
             edtInicial.bind("CTRC_INICIAL").required("Informe o número inicial").first(),
             edtFinal.bind("CTRC_FINAL").required("Informe o número final"))
        .row(edtJustificativa.bind("JUSTIFICATIVA").required("Informe a justificativa"))
        .row(edtProtocolo.bind("PROTOCOLO").readOnly().whileViewing());
    BotaoRegistro(btnTransmitir.action("&Transmitir", "enviar", [this] { Transmite(); })
                      .hint("Gerar e transmitir o CT-e")
                      .whileViewing());
    FormCreate();
}

bool TfrmInutilizarNumeracao::PodeEditar()
{
    if (TbPrincipal.string("PROTOCOLO").isEmpty()) return true;
    Message::warning("Depois de transmitido não pode ser alterado");
    return false;
}

bool TfrmInutilizarNumeracao::PodeTransmitir()
{
    const std::pair<Control *, const char *> numeros[] = {
        {&edtAno, "Informe um ano válido"},
        {&edtModelo, "Informe um modelo válido. Deve ser um valor numérico."},
        {&edtSerie, "Informe uma série válida. Deve ser um valor numérico."},
        {&edtInicial, "Informe um número válido para o CT-e"},
        {&edtFinal, "Informe um número válido para o CT-e"}};
    for (const auto &[campo, aviso] : numeros) {
        bool inteiro = false;
        campo->value().toString().toInt(&inteiro);
        if (!inteiro) return campo->refuse(aviso);
    }
    if (edtJustificativa.text().trimmed().isEmpty()) return edtJustificativa.refuse("Informe uma justificativa");
    if (const QString recusa = RecusaDaJustificativa(edtJustificativa.text()); !recusa.isEmpty())
        return edtJustificativa.refuse(recusa);
    // The request goes out in the working branch's name.
    if (TbPrincipal.integer("COD_FILIAL_CTRC") != Dados->qrFilial.integer("COD_FILIAL"))
        return edtCodigo.refuse(QStringLiteral("Esta numeração é da filial %1: transmita-a trabalhando nela")
                                    .arg(TbPrincipal.string("COD_FILIAL_CTRC")));
    return Message::confirm("Após a inutilização as numerações não poderão mais ser recuperadas.\n\nDeseja continuar?",
                            Message::Answer::No);
}

void TfrmInutilizarNumeracao::Transmite()
{
    TransactionGuard travada(Dados->IB_Frelvano); // nobody edits what is on its way
    if (!TbPrincipal.lockRow() || !PodeEditar() || !PodeTransmitir()) return;
    const auto numero = [this](const char *coluna) { return TbPrincipal.string(coluna).toInt(); };
    const QString protocolo =
        TDMCTE().CTe_InutilizarNumeracao(numero("CTRC_ANO"), numero("CTRC_MODELO"), numero("CTRC_SERIE"),
                                         numero("CTRC_INICIAL"), numero("CTRC_FINAL"), edtJustificativa.text());
    if (protocolo.isEmpty()) return;
    AlteraLinha("CTE_INUTILIZADOS",
                {{"CODIGO", TbPrincipal.value("CODIGO")}, {"COD_FILIAL", TbPrincipal.value("COD_FILIAL")}},
                {{"PROTOCOLO", protocolo}});
    travada.commit();
    TbPrincipal.refreshRow();
}

} // namespace

REGISTER_FORM(TfrmInutilizarNumeracao);
