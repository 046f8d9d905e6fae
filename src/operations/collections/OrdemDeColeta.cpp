#include "operations/collections/OrdemDeColeta.h"

#include "app/DataModulo.h"
#include "app/ImpressoraTexto.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "operations/collections/Parametros.h"

namespace {

constexpr auto ordem = R"(
    select C.*, K.RAZAOSOCIAL, K.TELEFONE1, K.CNPJ, K.INSCRICAO, K.ABRE, K.FECHA, K.INICIO_ALMOCO, K.FIM_ALMOCO,
           CFOP.DESCRICAO, F.CIDADE as LOCAL_EMISSAO, U.COD_USUARIO || '-' || U.NOME as USUARIO,
           CARGA.VOLUME as CARGA_VOLUME, CARGA.PESO as CARGA_PESO, CARGA.TIPO_MERCADORIA as CARGA_TIPO,
           CARGA.DESTINATARIO as CARGA_DESTINO, CARGA.ROTA as CARGA_ROTA
    from COLETAS C
    join FILIAL F on F.COD_FILIAL = C.COD_FILIAL
    left join CLIENTE K on K.COD_CLIENTE = C.COD_CLIENTE
    left join CFOP on CFOP.COD_CFOP = C.COD_CFOP
    left join USUARIO U on U.COD_USUARIO = C.COD_USUARIO
    left join PROC_CARGA_COLETA(C.COD_COLETA, C.COD_FILIAL) CARGA on true
    where C.COD_COLETA = :coleta and C.COD_FILIAL = :filial)";

const QString larguraDupla = QStringLiteral("\x0e"), larguraNormal = QStringLiteral("\x14"); // ESC/P

QString hora(const DataSet &coleta, const char *coluna) { return coleta.value(coluna).toTime().toString("HH:mm"); }

QString horario(const DataSet &coleta)
{
    const QString abre = hora(coleta, "ABRE");
    if (abre.isEmpty() || abre == u"00:00") return {};
    return "Abre " + abre + " De " + hora(coleta, "INICIO_ALMOCO") + " Às " + hora(coleta, "FIM_ALMOCO") + " Fecha "
           + hora(coleta, "FECHA");
}

void preenche(FolhaPreImpressa &folha, const DataSet &coleta)
{
    const auto texto = [&](const char *coluna) { return coleta.string(coluna); };
    const auto campo = [&](const char *coluna, int largura) { return AjustaTexto(texto(coluna), largura, true); };
    const QString numero = FormataNumeroCtrc(AjustaTexto(texto("COD_COLETA"), 6, false, u'0'));
    const QString endereco = texto("ENDERECO_ENTREGA_LOGRADOURO") + u' ' + texto("ENDERECO_ENTREGA_NUMERO") + " - "
                             + texto("ENDERECO_ENTREGA_COMPLEMENTO");
    const QString dia = coleta.isNull("DATA") ? QString() : DiaDaSemana(DataParaTexto(coleta.date("DATA")));

    folha.junta(3, larguraDupla + folha.margem() + QString(17, u' ') + numero)
        .junta(4, larguraNormal)
        .poe(10, 88, texto("DESCRICAO").left(35)) // to where the remarks below end
        .poe(11, 88, texto("COD_CFOP"))
        .poe(12, 88, texto("LOCAL_EMISSAO"))
        .poe(13, 96, DataParaTexto(Clock::today()))
        .poe(15, 11, campo("RAZAOSOCIAL", 64))
        .poe(15, 78, FormataTelefone(texto("TELEFONE1")))
        .poe(16, 11, AjustaTexto(endereco, 64, true))
        .poe(16, 78, FormataCpfCnpj(texto("CNPJ")))
        .poe(17, 11, campo("ENDERECO_ENTREGA_CIDADE", 44))
        .poe(17, 59, campo("ENDERECO_ENTREGA_UF", 6))
        .poe(17, 78, texto("INSCRICAO"))
        .poe(18, 11, campo("ENDERECO_ENTREGA_BAIRRO", 64))
        .poe(18, 78, texto("SOLICITANTE"))
        .poe(19, 11, AjustaTexto(coleta.value("HORA").toTime().toString("HH:mm:ss") + u' ' + dia, 64, true))
        .poe(19, 78, texto("USUARIO"))
        .poe(22, 1, campo("CARGA_VOLUME", 12))
        .poe(22, 13, campo("CARGA_PESO", 9))
        .poe(22, 22, campo("CARGA_TIPO", 27))
        .poe(22, 49, campo("CARGA_DESTINO", 32))
        .poe(22, 81, campo("CARGA_ROTA", 26))
        .junta(28, AjustaTexto(folha.margem() + QString(15, u' ') + horario(coleta), 100, true))
        .junta(28, coleta.flag("PRONTO") ? " MERCADORIA PRONTA" : "");
    // A line that is wider than the paper goes on in the next one and shifts all forms that follow.
    const QString obs = texto("OBS");
    for (int linha = 0; linha < 8; ++linha) folha.poe(29 + linha, 3, obs.mid(120 * linha, 120));
}

} // namespace

void ImprimeColeta(qint64 coleta, qint64 filial)
{
    const QString modelo = ParametrosDaColeta().string("MODELO_IMPRESSAO_COLETA");
    if (modelo == u"Impressao Pré Impresso - Quorvel") ImprimeColetaPreImpresso(coleta, filial);
    else if (modelo == u"Impressão Pré Impresso - Ostavira") ImprimeColetaPreImpressoOstavira(coleta, filial);
}

bool ImprimeColetaPreImpresso(qint64 coleta, qint64 filial)
{
    Query linha(Dados->IB_Frelvano);
    linha.select(ordem).parameter("coleta", coleta).parameter("filial", filial).open();
    if (linha.isEmpty()) return false;
    FolhaPreImpressa folha(ParametrosDaColeta(), 36);
    preenche(folha, linha);
    return folha.imprime();
}

void ImprimeColetaPreImpressoOstavira(qint64 coleta, qint64 filial)
{
    const SaidaDeImpressao saida = SaidaDaImpressora(ParametrosDaColeta().integer("COD_IMPRESSORA"));
    Dados->script.execute("update PARAMETRO_RELATORIO set INTEIRO_1 = :coleta, INTEIRO_2 = :filial",
                          {{"coleta", coleta}, {"filial", filial}});
    ImprimeRelatorioModelo("COLETA_MERCADORIA",
                           {.impressora = saida.nome, .nome = "Ordem de Coleta " + QString::number(coleta)});
}
