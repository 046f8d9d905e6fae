#include "fiscal/arquivos/Geracao.h"

#include "app/DataModulo.h"
#include "app/TiposDeDocumento.h"
#include "dfe/chave.h"
#include "fiscal/DocumentoRecebido.h"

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

// The key knows it best, then what was typed. Only where that is no model at all, the type tells.
QString ModeloRecebido(const Linhas &nota)
{
    static const QStringList comLetra = {"1B", "2D", "2E", "8B"}, deServico = {"NFS", "NFSE", "NFS-E"};
    const QString chave = ChaveDoDocumento(nota.texto("CHAVE_FISCAL"));
    if (!chave.isEmpty()) return ModeloDaChave(chave);
    const QString digitado = nota.texto("MODELO").rightJustified(2, u'0');
    if (digitado.toInt() > 0 || comLetra.contains(digitado)) return digitado;
    if (deServico.contains(digitado)) return "99"; // it names no model, so that it is typed in one of these ways
    const QString doTipo = nota.texto("CODIGO_FISCAL");
    return doTipo.isEmpty() ? modeloPorTipo.value(nota.texto("TIPO"), digitado) : doTipo;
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
    QStringList numeros;
    for (Linhas ctrc("select C.CODIGO from CTRC C where C.CANCELADO || '' = 'F' and (" + FaltaAutorizar("C") + " or "
                         + EstaCancelado("C") + ") and" + conhecimentosDoPeriodo + "order by C.CODIGO + 0",
                     periodo.parametros());
         ctrc.proxima();)
        numeros << ctrc.texto("CODIGO");
    if (!numeros.isEmpty()) pendencias << "CT-e sem autorização da SEFAZ, ou cancelado só nela: " + numeros.join(", ");
}

void Geracao::deixaFora(const QStringList &notas)
{
    if (!notas.isEmpty()) pendencias << "Ficaram fora do arquivo as notas de entrada: " + notas.join(", ");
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
