// Ranges of CT-e numbers that will never be issued, and their voiding at the tax authority.
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/ModeloCadastro.h"
#include "base/clock.h"
#include "issuing/Comum.h"
#include "issuing/DMCTE.h"
#include "issuing/LinhaDoDocumento.h"
#include "issuing/Montagem.h"
#include "ui/style.h"

namespace {

// Its CT-e got no answer in time, and can't be sent any more: the voiding shows whether it is authorised.
const QString esquecido = "coalesce(" + EnviadoSemResposta("CTRC") + " and DATA_IMPRESSAO is null "
                          "and DATA_EMISSAO < :consultavel, false)";
const QString serieNoCTe = "iif(SERIE_CTRC in ('U', 'I'), '1', SERIE_CTRC)"; // as SerieDoCTe
const QString destesNumeros = "COD_FILIAL = :filial and MODELO = 57 and " + serieNoCTe + " = :serie "
                              "and CODIGO between :de and :ate";

QVariantMap numerosDe(const DataSet &linha)
{
    return {{"filial", linha.value("COD_FILIAL_CTRC")},
            {"serie", linha.string("CTRC_SERIE").trimmed()},
            {"de", linha.value("CTRC_INICIAL")},
            {"ate", linha.value("CTRC_FINAL")},
            {"consultavel", PrimeiroDiaConsultavel()}};
}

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
    bool SemCtrcs();
    bool DaSerie();
    bool JaPassaram();
    void Transmite();
};

TfrmInutilizarNumeracao::TfrmInutilizarNumeracao()
{
    Titulo("Inutilização Numerações de CT-e");
    TbPrincipal.select("SELECT * FROM CTE_INUTILIZADOS").key("CODIGO").key("COD_FILIAL").editable()
        .orderedBy("CODIGO", "Código").orderedBy("COD_FILIAL", "Filial").orderedBy("DATA", "Data")
        .orderedBy("CTRC_ANO", "Ano").orderedBy("CTRC_MODELO", "Modelo").orderedBy("CTRC_SERIE", "Série")
        .orderedBy("CTRC_INICIAL", "Inicial").orderedBy("CTRC_FINAL", "Final").orderedBy("PROTOCOLO", "Protocolo")
        .orderedBy("NOME_USUARIO", "Usuário").orderedBy("JUSTIFICATIVA", "Justificativa");
    AoInserir(PreencheNova);
    grdPesquisa.rowColor([](const DataSet &pedidos, int linha) { // red: never sent, so it voids nothing
        return pedidos.valueAt(linha, "PROTOCOLO").toString().isEmpty() ? Style::danger : QColor();
    });
    TravaAoEditar(); // against its transmission
    AoGravar([](DataSet &linha) { if (linha.state() == DataState::Insert) Numera(linha); }); // it may be taken by now

    Manutencao
        .row(edtCodigo.bind("CODIGO").readOnly(),
             edtData.bind("DATA").readOnly(),
             edtUsuario.bind("NOME_USUARIO").label("Cadastrado por").readOnly())
        .row(edtAno.bind("CTRC_ANO"),
             edtModelo.bind("CTRC_MODELO"),
             edtSerie.bind("CTRC_SERIE"),
             edtInicial.bind("CTRC_INICIAL").required("Informe o Número Inicial").first(),
             edtFinal.bind("CTRC_FINAL").required("Informe o Número Final"))
        .row(edtJustificativa.bind("JUSTIFICATIVA").required("Informe a Justificativa "))
        .row(edtProtocolo.bind("PROTOCOLO").readOnly().whileViewing());
    BotaoRegistro(btnTransmitir.action("&Transmitir", "enviar", [this] { Transmite(); })
                      .hint("Gerar e Transmitir o Cte").whileViewing());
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
        {&edtAno, "Informe o ano válido"},
        {&edtModelo, "Informe o modelo válido. Deve ser um valor númerico"},
        {&edtSerie, "Informe uma série válido. Deve ser um valor númerico"},
        {&edtInicial, "Informe um numero válido para o CTe"},
        {&edtFinal, "Informe um numero válido para o CTe"}};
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
    return SemCtrcs() && DaSerie() && JaPassaram() &&
           Message::confirm("Após a inutilização as numerações NÃO PODERÃO mais ser recuperadas\n\nDeseja Continuar?",
                            Message::Answer::No);
}

// Numbers that a bill has, or may still get a CT-e for.
bool TfrmInutilizarNumeracao::SemCtrcs()
{
    const Linha ctrc = LeLinha("select first 1 CODIGO, PROTOCOLO_TRANSMISSAO, RECUSA_SEFAZ from CTRC "
                               "where " + destesNumeros + " and (PROTOCOLO_TRANSMISSAO > '' or RECUSA_SEFAZ = 'D' "
                               "or CANCELADO is distinct from 'T') and not " + esquecido + " order by CODIGO",
                               numerosDe(TbPrincipal));
    if (!ctrc) return true;
    const bool gasto = !ctrc.texto("PROTOCOLO_TRANSMISSAO").isEmpty() || ctrc.texto("RECUSA_SEFAZ") == u"D";
    return edtInicial.refuse(
        QStringLiteral("O número %1 %2")
            .arg(ctrc.texto("CODIGO"), gasto ? "tem um CT-e na SEFAZ, e por isso não pode ser inutilizado"
                                             : "é de um CTRC que ainda pode ser transmitido: exclua-o antes"));
}

// Today's series is proposed, but the numbers may have been left out before it began.
bool TfrmInutilizarNumeracao::DaSerie()
{
    const QString vizinho = "(select first 1 " + serieNoCTe + " from CTRC "
                            "where COD_FILIAL = :filial and MODELO = 57 and CODIGO ";
    const Linha vizinhos = LeLinha("select " + vizinho + "< :de order by CODIGO desc) as ANTES, "
                                       + vizinho + "> :ate order by CODIGO) as DEPOIS from RDB$DATABASE",
                                   {{"filial", TbPrincipal.value("COD_FILIAL_CTRC")},
                                    {"de", TbPrincipal.value("CTRC_INICIAL")},
                                    {"ate", TbPrincipal.value("CTRC_FINAL")}});
    const int antes = vizinhos.numero("ANTES"); // 0: none, or one of letters
    return antes == 0 || antes != vizinhos.numero("DEPOIS") || antes == edtSerie.text().toInt() ||
           edtSerie.refuse(QStringLiteral("Os CTRC antes e depois desta numeração são da série %1").arg(antes));
}

// The next bills would get these numbers, and the authority would refuse their CT-es.
bool TfrmInutilizarNumeracao::JaPassaram()
{
    const Linha pulado = LeLinha("select CTRC_PULADO(:filial, :de - 1) as NUMERO from RDB$DATABASE",
                                 {{"filial", TbPrincipal.value("COD_FILIAL_CTRC")}, {"de", edtInicial.number()}});
    if (!pulado["NUMERO"].isNull() && pulado.numero("NUMERO") <= edtFinal.number())
        return edtFinal.refuse("O número " + pulado.texto("NUMERO") + " não está perdido: é o do próximo CTRC");
    const Linha proximo = LeLinha(
        "select maxvalue(coalesce(NUMERO, 0), "
        "coalesce((select max(CODIGO) from CTRC where COD_FILIAL = :filial), 0)) + 1 as NUMERO "
        "from PARAMETROS_CTRC where " + serieNoCTe + " = :serie",
        {{"filial", TbPrincipal.value("COD_FILIAL_CTRC")}, {"serie", edtSerie.text().trimmed()}});
    return !proximo || proximo.numero("NUMERO") > edtFinal.number() ||
           edtFinal.refuse(
               QStringLiteral("Os próximos CTRCs, do número %1 em diante, não poderiam ser transmitidos.\r\n"
                              "Para pular estes números, informe antes %2 como \"Número do último\", em Parâmetros, "
                              "CTRC")
                   .arg(proximo.numero("NUMERO"))
                   .arg(edtFinal.number()));
}

void TfrmInutilizarNumeracao::Transmite()
{
    TransactionGuard locked(Dados->IB_Frelvano); // nobody edits what is on its way
    if (!TbPrincipal.lockRow() || !PodeEditar() || !PodeTransmitir()) return;
    const auto numero = [this](const char *coluna) { return TbPrincipal.string(coluna).toInt(); };
    const QString protocolo =
        TDMCTE().CTe_InutilizarNumeracao(numero("CTRC_ANO"), numero("CTRC_MODELO"), numero("CTRC_SERIE"),
                                         numero("CTRC_INICIAL"), numero("CTRC_FINAL"), edtJustificativa.text());
    if (protocolo.isEmpty()) return;
    AlteraLinha("CTE_INUTILIZADOS",
                {{"CODIGO", TbPrincipal.value("CODIGO")}, {"COD_FILIAL", TbPrincipal.value("COD_FILIAL")}},
                {{"PROTOCOLO", protocolo}});
    Dados->script.execute("update CTRC set RECUSA_SEFAZ = 'R' where " + destesNumeros + " and " + esquecido,
                          numerosDe(TbPrincipal)); // it may be deleted now
    locked.commit();
    TbPrincipal.refreshRow();
}

} // namespace

REGISTER_FORM(TfrmInutilizarNumeracao);
