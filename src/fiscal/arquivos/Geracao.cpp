#include "fiscal/arquivos/Geracao.h"

#include "app/ColunasDeclaradas.h"
#include "app/DataModulo.h"
#include "app/MesAberto.h"
#include "base/rotinas.h"
#include "fiscal/DocumentoRecebido.h"
#include "issuing/CancelamentoEnviado.h"

namespace {

// The bill C has another value than its CT-e, for the correction letter that tells it was never sent.
QString corrigidoSoAqui(const QString &coluna)
{
    return QStringLiteral(R"( C.%1 || '' <> (
        select first 1 I.ORIGINAL from CARTA_CORRECAO L
        join CARTA_CORRECAO_ITENS I on I.CODIGO_CARTA_CORRECAO = L.COD_CARTA_CORRECAO
            and I.COD_FILIAL_CARTA_CORRECAO = L.COD_FILIAL_GERACAO and I.NOME_CAMPO = '%1'
        where L.COD_TABELA_CORRIGIDA = C.CODIGO and L.COD_FILIAL_TABELA_CORIGIDA = C.COD_FILIAL
            and L.TABELA_CORRIGIDA = 'CTRC' and coalesce(L.PROTOCOLO_TRANSMISSAO, '') = ''
        order by L.COD_CARTA_CORRECAO) )").arg(coluna);
}

} // namespace

Linhas::Linhas(const QString &sql, const QVariantMap &valores) : m_consulta(Dados->IB_Frelvano, sql)
{
    m_consulta.bind(valores);
    m_consulta.open();
}

bool Linhas::proxima()
{
    if (!m_consulta.fetch()) {
        m_linha.assign(m_consulta.columns().size(), {});
        return false;
    }
    m_linha = m_consulta.row();
    return true;
}

size_t Linhas::indice(const char *coluna) const
{
    if (const auto conhecido = m_indices.constFind(coluna); conhecido != m_indices.cend()) return *conhecido;
    const auto &colunas = m_consulta.columns();
    const auto achada = std::ranges::find(colunas, QString::fromLatin1(coluna), &Column::name);
    if (achada == colunas.end()) throw std::logic_error(std::string("The query has no column ") + coluna);
    return m_indices[coluna] = size_t(achada - colunas.begin());
}

Money Linhas::valor(const char *coluna) const { return ComoValor((*this)[coluna]); }

QString ModeloRecebido(const Linhas &nota)
{
    return ModeloDoDocumento(ChaveDoDocumento(nota.texto("CHAVE_FISCAL")), nota.texto("MODELO"),
                             {nota.texto("TIPO"), nota.texto("CODIGO_FISCAL")});
}

Money ComoValor(const QVariant &numero)
{
    const bool exato = numero.metaType() == QMetaType::fromType<Money>();
    return exato ? numero.value<Money>() : Money::fromDouble(numero.toDouble());
}

int Geracao::Quantas(const QString &de, const Periodo &periodo)
{
    return Dados->IB_Frelvano.value("select count(*) from " + de, periodo.parametros()).toInt();
}

void Geracao::confere(const Periodo &periodo)
{
    confereProtocolos(periodo);
    confereRecebidas(periodo);
    confereAtrasadas(periodo);
}

// Received goods have the number of a bill. Until somebody types it, it is in no month, and nobody is charged.
void Geracao::confereRecebidas(const Periodo &periodo)
{
    QStringList recebidas;
    Linhas ctrc("select C.CODIGO, ' (NF ' || nullif(R.NF, 0) || ')' as NOTA from CTRC C "
                "left join RECEBE_MERCADORIAS R on R.COD_CTRC = C.CODIGO and R.COD_FILIAL = C.COD_FILIAL "
                "where C.COD_FILIAL = :filial and C.DATA_EMISSAO is null and C.COD_CLIENTE_ORIGEM is null "
                "and C.CANCELADO is distinct from 'T' "
                "and C.DATA_CADASTRO between dateadd(-1 year to cast(:inicio as date)) and :fim order by C.CODIGO + 0",
                periodo.parametros());
    while (ctrc.proxima()) recebidas << ctrc.texto("CODIGO") + ctrc["NOTA"].toString();
    if (!recebidas.isEmpty())
        pendencias << "CTRC só iniciado no recebimento da mercadoria, a digitar, ou a excluir e inutilizar: "
                          + recebidas.join(", ");
}

// An entry belongs to the month of its day, as its date of issue proposes.
void Geracao::confereAtrasadas(const Periodo &periodo)
{
    const QString atrasadas =
        LancadosDepois("NUMERO_NOTA", "DATA_LANCAMENTO",
                       "NF_ENTRADA where COD_FILIAL = :filial and DATA_ENTRADA < :inicio", periodo.parametros());
    if (!atrasadas.isEmpty())
        pendencias << "Notas de entrada de meses anteriores. As lançadas depois de gerar os arquivos daquele mês "
                      "faltam neles: corrija a data de entrada delas, ou entregue-os de novo. Lançadas em " + atrasadas;
}

// A CT-e has its key from the first attempt to send it, also when that was rejected.
void Geracao::confereProtocolos(const Periodo &periodo)
{
    QStringList semAutorizacao, cancelados, semResposta;
    const QString espera = CancelamentoEnviado::semResposta("C");
    Linhas ctrc("select C.CODIGO, " + EstaCancelado("C") + " as SEM_EFEITO, iif(" + espera + R"(, 'T', 'F') as ESPERA
        from CTRC C where C.CANCELADO || '' = 'F' and (C.MODELO = 57 or C.CHAVE_ACESSO || '' <> '')
        and (coalesce(C.PROTOCOLO_TRANSMISSAO, '') = '' or C.PROTOCOLO_CANCELAMENTO <> '' or )" + espera + ") and"
                    + conhecimentosDoPeriodo + "order by C.CODIGO + 0", periodo.parametros());
    while (ctrc.proxima())
        (ctrc.texto("SEM_EFEITO") == u"T" ? cancelados : ctrc.texto("ESPERA") == u"T" ? semResposta : semAutorizacao)
            << ctrc.texto("CODIGO");
    if (!semAutorizacao.isEmpty())
        pendencias << "CT-e sem autorização da SEFAZ, a transmitir ou excluir: " + semAutorizacao.join(", ");
    if (!cancelados.isEmpty())
        pendencias << "CT-e cancelado ou denegado na SEFAZ, a cancelar também no sistema: " + cancelados.join(", ");
    if (!semResposta.isEmpty())
        pendencias << "CT-e com cancelamento sem resposta da SEFAZ, a verificar: " + semResposta.join(", ");

    QStringList corrigidos, condicoes;
    for (const QString &coluna : colunasDeclaradas) condicoes << corrigidoSoAqui(coluna);
    Linhas corrigido("select C.CODIGO from CTRC C where C.CANCELADO || '' = 'F' and (" + condicoes.join("or")
                         + ") and" + conhecimentosDoPeriodo + "order by C.CODIGO + 0", periodo.parametros());
    while (corrigido.proxima()) corrigidos << corrigido.texto("CODIGO");
    if (!corrigidos.isEmpty())
        pendencias << "CT-e corrigido por uma carta que falta transmitir à SEFAZ: " + corrigidos.join(", ");
}

void Rateio::proximo(Money peso)
{
    m_antes = m_ate;
    m_ate += peso;
    ++m_partes;
}

Money Rateio::parte(Money total) const
{
    if (m_pesos.isZero()) return m_partes == 1 ? total : Money();
    return Money::proportion(total, m_ate, m_pesos, 2) - Money::proportion(total, m_antes, m_pesos, 2);
}
