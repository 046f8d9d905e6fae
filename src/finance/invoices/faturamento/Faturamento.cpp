#include "finance/invoices/faturamento/Faturamento.h"

#include "app/DataModulo.h"
#include "app/Registros.h"
#include "base/clock.h"
#include "data/format.h"
#include "finance/invoices/CopiaDoCliente.h"
#include "finance/invoices/Itens.h"

#include <map>

namespace Duplicatas {

namespace {

void abreCtrcs(Query &ctrcs, const Criterio &criterio)
{
    QStringList condicoes{"C.DATA_EMISSAO between :inicio and :fim", "C.COD_DUPLICATA is null", semBloqueio("C"),
                          "CTRC_COBRAVEL(C.CODIGO, C.COD_FILIAL)"};
    if (criterio.mercadorias == Criterio::Mercadorias::Entregues) condicoes << entregueEm + " is not null";
    if (criterio.mercadorias == Criterio::Mercadorias::NaoEntregues) condicoes << entregueEm + " is null";
    if (criterio.soManifestados) condicoes << viajaEm + " is not null";
    // The payer's code as the register has it: a bill keeps older capitals.
    ctrcs
        .select("select C.CODIGO, C.COD_FILIAL, C.DATA_EMISSAO, " + entregueEm
                + " as DATA_ENTREGA, C.VALOR_TOTAL, "
                  "C.DESCONTO_PARA_DUPLICATA, C.CIF_FOB, P.COD_CLIENTE as COD_PAGADOR, R.DESCRICAO as ROTA, iif("
                + FaltaAutorizar("C")
                + ", 'T', 'F') as SEM_PROTOCOLO, V.CODIGO as SUBSTITUIDO, "
                  "V.VALOR_TOTAL as VALOR_COBRADO, V.COD_DUPLICATA as JA_COBRADO "
                  "from CTRC C left join ROTA R on R.COD_ROTA = C.COD_ROTA "
                  "left join CLIENTE P on P.COD_CLIENTE = C.COD_PAGADOR "
                  "left join CTRC V on V.CODIGO = C.ANULAR_COD and V.COD_FILIAL = C.COD_FILIAL")
        .where(condicoes.join(" and "), {{"inicio", criterio.inicio}, {"fim", criterio.fim}})
        .open();
}

CtrcAFaturar aFaturar(const DataSet &ctrc)
{
    const QString lado = ctrc.string("CIF_FOB");
    return {Chave::de(ctrc, "CODIGO"),
            ctrc.date("DATA_EMISSAO"),
            ctrc.date("DATA_ENTREGA"),
            ctrc.string("ROTA"),
            lado == u"C"   ? "CIF"
            : lado == u"F" ? "FOB"
                           : "",
            ctrc.money("VALOR_TOTAL"),
            ctrc.money("DESCONTO_PARA_DUPLICATA")};
}

// The bill comes on its payer's invoice, or he who makes that is told why it doesn't.
void junta(Fatura &fatura, const DataSet &ctrc)
{
    const QString numero = ctrc.string("CODIGO");
    if (!ctrc.isNull("JA_COBRADO")) {
        fatura.pendencias << Pendencia{
            "CTRC já cobrado",
            QStringLiteral("O CTRC %1 (%2) substitui o CTRC %3 (%4), já cobrado na duplicata %5, e fica fora do "
                           "faturamento")
                .arg(numero, ctrc.money("VALOR_TOTAL").toText(), ctrc.string("SUBSTITUIDO"),
                     ctrc.money("VALOR_COBRADO").toText(), ctrc.string("JA_COBRADO"))};
        return;
    }
    if (ctrc.flag("SEM_PROTOCOLO"))
        fatura.pendencias << Pendencia{"CT-e não autorizado",
                                       "O CT-e " + numero + " ainda não foi autorizado pela SEFAZ"};
    fatura.ctrcs << aFaturar(ctrc);
}

// Those of the period, read together: a distant server would be asked twice for each.
class Pagadores
{
public:
    explicit Pagadores(const Criterio &criterio) : m_criterio(criterio)
    {
        const QString deles = "from CLIENTE join (select distinct COD_PAGADOR from CTRC "
                              "where DATA_EMISSAO between :inicio and :fim and COD_DUPLICATA is null) T "
                              "on T.COD_PAGADOR = CLIENTE.COD_CLIENTE ";
        const QVariantMap periodo{{"inicio", criterio.inicio}, {"fim", criterio.fim}};
        m_obrigatorios.select("select NOME_CAMPO, DESCRICAO from FATURAMENTO_DADOS_CLIENTE_OBRIG order by DESCRICAO")
            .open();
        Query restricoes(Dados->IB_Frelvano), clientes(Dados->IB_Frelvano);
        restricoes
            .select("select CLIENTE.COD_CLIENTE, P.DATA_CAD, P.COMENTARIO, U.NOME " + deles
                    + "join DUPLICATA_PENDENCIAS P on P.COD_CLIENTE = CLIENTE.COD_CLIENTE "
                      "left join USUARIO U on U.COD_USUARIO = P.COD_USUARIO "
                      "where P.CONCLUIDO is distinct from 'T' order by P.DATA_CAD")
            .parameters(periodo)
            .open();
        for (bool mais = restricoes.first(); mais; mais = restricoes.next())
            m_restricoes[restricoes.string("COD_CLIENTE")]
                << Pendencia{"Pendências cadastradas", restricoes.string("COMENTARIO"), restricoes.date("DATA_CAD"),
                             restricoes.string("NOME")};
        clientes
            .select("select CLIENTE.*, G.DIA_VENCIMENTO, G.COD_TIPO_COBRANCA_FATURAMENTO, "
                    "G.COD_CONVENIO_COBRANCA "
                    + deles
                    + "left join GRUPO_FATURAMENTO G on G.COD_GRUPO_FATURAMENTO = CLIENTE.COD_GRUPO_FATURAMENTO")
            .parameters(periodo)
            .open();
        for (bool mais = clientes.first(); mais; mais = clientes.next()) le(clientes);
    }

    // His invoice, as yet without bills; nothing when he is not asked for.
    std::optional<Fatura> fatura(const QString &codigo) const
    {
        const auto dele = m_faturas.constFind(codigo);
        return dele == m_faturas.cend() ? std::nullopt : std::optional(*dele);
    }

private:
    void le(const DataSet &cliente)
    {
        const QString codigo = cliente.string("COD_CLIENTE");
        if (!m_criterio.clientes.isEmpty() && !m_criterio.clientes.contains(codigo)) return;
        if (!m_criterio.grupo.isNull() && cliente.value("COD_GRUPO_FATURAMENTO") != m_criterio.grupo) return;
        QVariantMap colunas = CopiaDoCliente(cliente);
        for (const char *como : {"COD_CONVENIO_COBRANCA", "COD_TIPO_COBRANCA_FATURAMENTO", "CPF_VENDEDOR"})
            colunas[como] = cliente.value(como);
        const QVariant dia = cliente.value("DIA_VENCIMENTO");
        m_faturas.insert(codigo, {colunas, dia.toInt() > 0 ? std::optional(dia.toInt()) : std::nullopt,
                                  dadosQueFaltam(cliente) + m_restricoes.value(codigo)});
    }

    QList<Pendencia> dadosQueFaltam(const DataSet &cliente)
    {
        QList<Pendencia> todos;
        for (bool mais = m_obrigatorios.first(); mais; mais = m_obrigatorios.next())
            if (const QString campo = m_obrigatorios.string("NOME_CAMPO");
                cliente.columnIndex(campo) >= 0 && cliente.string(campo).trimmed().isEmpty())
                todos << Pendencia{"Dados obrigatórios no cadastro", m_obrigatorios.string("DESCRICAO")};
        return todos;
    }

    const Criterio &m_criterio;
    Query m_obrigatorios{Dados->IB_Frelvano};
    QHash<QString, QList<Pendencia>> m_restricoes; // by customer
    QHash<QString, Fatura> m_faturas;
};

Soma prevista(const Fatura &fatura)
{
    Soma soma;
    for (const CtrcAFaturar &ctrc : fatura.ctrcs) {
        ++soma.quantidade;
        soma.valor += ctrc.valor;
        soma.desconto += ctrc.desconto;
    }
    return {soma.quantidade, soma.valor.rounded(2), soma.desconto.rounded(2)};
}

QVariantMap valores(const Soma &ctrcs)
{
    return {{"VALOR", QVariant::fromValue(ctrcs.valor)}, {"DESCONTO", QVariant::fromValue(ctrcs.desconto)}};
}

void insere(Chave duplicata, const Fatura &fatura, QDate vencimento)
{
    const QDateTime agora = Clock::now();
    QVariantMap colunas = fatura.colunas;
    colunas.insert({{"COD_DUPLICATA", duplicata.numero},
                    {"COD_FILIAL", duplicata.filial},
                    {"SEU_NUMERO", SeuNumero(duplicata)},
                    {"COD_USUARIO_CAD", Dados->qrUsuario.value("COD_USUARIO")},
                    {"DATA_CAD", agora.date()},
                    {"HORA_CAD", agora.time()},
                    {"DATA_EMISSAO", agora.date()},
                    {"DATA_ALTERACAO", agora.date()},
                    {"DATA_VENCIMENTO", vencimento},
                    {"CANCELADO", "F"},
                    {"ENVIADA_PARA_BANCO", "F"}});
    colunas.insert(valores(prevista(fatura)));
    const QStringList nomes = colunas.keys();
    Dados->script.execute("insert into DUPLICATA (" + nomes.join(", ") + ") values (:" + nomes.join(", :") + ')',
                          colunas);
}

bool geraUma(Chave duplicata, const Fatura &fatura, QDate vencimento, const Andamento &andamento)
{
    const QString numero = QString::number(duplicata.numero);
    const QString cliente = fatura.colunas["CNPJ"].toString() + " - " + fatura.cliente();
    const QString passo = "Gerando duplicata Nº " + numero + ". Cliente " + fatura.cliente();
    insere(duplicata, fatura, vencimento);
    Registros::GravaAuditoria({"INSERT", "DUPLICATA", "Duplicatas", numero,
                               "Duplicata cadastrada de forma automática na tela de Previsão de faturamento "
                               "na duplicata Nº "
                                   + numero + " do cliente " + cliente});
    QList<Chave> ctrcs;
    for (const CtrcAFaturar &ctrc : fatura.ctrcs) {
        if (andamento && !andamento(passo)) return false;
        ctrcs << ctrc.chave;
    }
    const Soma soma = IncluiOsPrimeiros(duplicata, fatura.colunas["COD_CLIENTE"].toString(), ctrcs, [&](Chave ctrc) {
        return QStringLiteral("CTRC incluído de forma automática na tela de Previsão de faturamento. "
                              "CTRC: %1 Filial %2 Duplicata: %3 Cliente: %4")
            .arg(ctrc.numero)
            .arg(ctrc.filial)
            .arg(numero, cliente);
    });
    if (soma != prevista(fatura)) // a bill was changed since the forecast
        Dados->script.execute("update DUPLICATA set VALOR = :VALOR, DESCONTO = :DESCONTO where " + daChave,
                              duplicata.valores(valores(soma)));
    return true;
}

} // namespace

bool Fatura::cobravel() const
{
    return !colunas["COD_CONVENIO_COBRANCA"].isNull() && !colunas["COD_TIPO_COBRANCA_FATURAMENTO"].isNull();
}

int Previsao::ctrcs() const
{
    int total = 0;
    for (const Fatura &fatura : faturas) total += int(fatura.ctrcs.size());
    return total;
}

bool Previsao::temPendencias() const
{
    return std::ranges::any_of(faturas, [](const Fatura &fatura) { return !fatura.pendencias.isEmpty(); });
}

std::optional<Previsao> Preve(const Criterio &criterio, const Andamento &andamento)
{
    Previsao previsao;
    std::map<QString, std::optional<Fatura>> porCliente;
    Query ctrcs(Dados->IB_Frelvano);
    abreCtrcs(ctrcs, criterio);
    // Read after the bills, or the payer of one that a colleague has just saved would be missing.
    const Pagadores pagadores(criterio);
    for (bool mais = ctrcs.first(); mais; mais = ctrcs.next()) {
        const Chave ctrc = Chave::de(ctrcs, "CODIGO");
        if (andamento && !andamento(QStringLiteral("Verificando CTRC %1-%2").arg(ctrc.filial).arg(ctrc.numero)))
            return {};
        const QString pagador = ctrcs.string("COD_PAGADOR");
        if (pagador.isEmpty()) {
            previsao.semPagador << ctrc;
            continue;
        }
        const auto [lugar, novo] = porCliente.try_emplace(pagador);
        if (novo) lugar->second = pagadores.fatura(pagador);
        if (lugar->second) junta(*lugar->second, ctrcs);
    }
    for (auto &[codigo, fatura] : porCliente) {
        if (!fatura) continue;
        std::ranges::sort(fatura->ctrcs, {}, &CtrcAFaturar::chave);
        previsao.faturas << std::move(*fatura);
    }
    std::ranges::stable_sort(previsao.faturas, {},
                             [](const Fatura &fatura) { return Format::folded(fatura.cliente()); });
    return previsao;
}

QDate MontaDataVencimento(const Fatura &fatura, QDate hoje, int diasNaDataMedia)
{
    if (fatura.diaVencimento) {
        const QDate mes = hoje.addMonths(1);
        return {mes.year(), mes.month(), std::min(*fatura.diaVencimento, mes.daysInMonth())};
    }
    qint64 dias = 0;
    for (const CtrcAFaturar &ctrc : fatura.ctrcs) dias += ctrc.emissao.toJulianDay();
    return QDate::fromJulianDay(dias / fatura.ctrcs.size() + std::max(0, diasNaDataMedia));
}

std::optional<Faturadas> Gera(const Previsao &previsao, QDate vencimento, const Andamento &andamento)
try {
    TransactionGuard tudo(Dados->IB_Frelvano);
    // Whoever holds the counter's row has the numbers to himself.
    Dados->IB_Frelvano.execute("update PARAMETROS_FATURAMENTO set NUM_DUPLICATA = NUM_DUPLICATA");
    const DataRow parametros = Parametros();
    const int dias = parametros["DIAS_NA_DATA_MEDIA"].toInt();
    Faturadas feitas{ProximoNumero(parametros["NUM_DUPLICATA"].toLongLong())};
    for (const Fatura &fatura : previsao.faturas) {
        if (!fatura.viraDuplicata()) continue;
        const Chave duplicata{feitas.ultima() + 1, Dados->qrFilial.integer("COD_FILIAL")};
        const QDate vence = vencimento.isValid() ? vencimento : MontaDataVencimento(fatura, Clock::today(), dias);
        if (!geraUma(duplicata, fatura, vence, andamento)) return {};
        ++feitas.duplicatas;
        feitas.ctrcs += int(fatura.ctrcs.size());
    }
    if (feitas.duplicatas > 0)
        Dados->IB_Frelvano.execute("update PARAMETROS_FATURAMENTO set NUM_DUPLICATA = :proximo",
                                   {{"proximo", feitas.ultima() + 1}});
    tudo.commit();
    return feitas;
} catch (const DatabaseError &erro) {
    if (!erro.isLocked()) throw;
    throw Recusa("Outro usuário está faturando ou alterando um destes CTRCs neste momento");
}

} // namespace Duplicatas
