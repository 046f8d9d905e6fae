#include "operations/ModeloCarga.h"

#include "app/Anulado.h"
#include "app/Contador.h"
#include "app/forms/Situacao.h"
#include "data/again.h"

// Replacements are not offered, as most correct a bill after its trip; their number has to be typed. A bill without
// customers was only begun, by the goods' reception.
const QString Carga::podeViajar =
    "(CTRC.DATA_ENTREGA is null and CTRC.COD_CLIENTE_ORIGEM is not null and CTRC.COD_CLIENTE_DESTINO is not null "
    "and CTRC.TIPO_CTRC is distinct from 'SUBSTITUIÇÃO' and "
    + LevaMercadoria("CTRC") + ')';

// ---- The bill -------------------------------------------------------------------------------------------------------

CtrcDaCarga::CtrcDaCarga(Formulario *tela) : WindowQuery(tela, "qrPesquisaCTRC")
{
    select("SELECT CTRC.CODIGO, CTRC.COD_FILIAL, iif(" + EstaCancelado("CTRC")
           + ", 'T', 'F') AS CANCELADO, "
             "coalesce(CTRC.MOTIVO_CANCELADO, 'NA SEFAZ') AS MOTIVO_CANCELADO, "
             "iif("
           + FaltaAutorizar("CTRC")
           + ", 'T', 'F') AS POR_TRANSMITIR, "
             "iif("
           + LevaMercadoria("CTRC")
           + ", 'T', 'F') AS LEVA_MERCADORIA, "
             "CTRC.COD_CLIENTE_ORIGEM, CTRC.COD_CLIENTE_DESTINO, CTRC.VALOR_TOTAL, CTRC.COD_MANIFESTO, "
           + Carga::SomaDasNotas("PESO") + " AS PESO, " + Carga::SomaDasNotas("VALOR")
           + " AS MERCADORIA, "
             "CTRC_MANIFESTADO_EM(CTRC.CODIGO, CTRC.COD_FILIAL) AS MANIFESTADO_EM, "
             "CTRC.COD_FILIAL_MANIFESTO, CTRC.MODELO_MANIFESTO, CTRC.DATA_ENTREGA, CTRC.COD_ENTREGAS_ENTREGUES, "
             "CTRC.COD_FILIAL_ENTREGAS_ENTREGUES, I.COD_ENTREGAS_SAIDA AS SAIDA, "
             "I.COD_FILIAL_ENTREGA_SAIDA AS FILIAL_SAIDA FROM CTRC "
             "LEFT JOIN ENTREGA_SAIDA_ITENS I ON I.COD_CTRC = CTRC.CODIGO AND I.COD_FILIAL_CTRC = CTRC.COD_FILIAL "
             "WHERE CTRC.CODIGO = :ctrc AND CTRC.COD_FILIAL = :filial")
        .key("CODIGO")
        .key("COD_FILIAL")
        .editable({"COD_MANIFESTO", "COD_FILIAL_MANIFESTO", "MODELO_MANIFESTO"});
}

bool CtrcDaCarga::Le(const QVariant &numero, const QVariant &filial)
{
    return Carga::Abre(*this, {{"ctrc", numero}, {"filial", filial}}).first();
}

QVariantMap CtrcDaCarga::Chave() const { return {{"ctrc", value("CODIGO")}, {"filial", value("COD_FILIAL")}}; }

QString CtrcDaCarga::Impedimento() const
{
    if (flag("CANCELADO")) return "Este CTRC foi cancelado. Motivo:\r\n" + string("MOTIVO_CANCELADO");
    if (!flag("LEVA_MERCADORIA")) return QStringLiteral("Este CTRC não leva mercadoria");
    if (!isNull("COD_CLIENTE_ORIGEM") && !isNull("COD_CLIENTE_DESTINO")) return {};
    return "Não foram informados os clientes de origem e/ou destino.\r\nFavor verificar os dados do CT-e Nº "
           + string("CODIGO");
}

// ---- What dialogs need too ------------------------------------------------------------------------------------------

Query &Carga::Abre(Query &consulta, const QVariantMap &parametros)
{
    consulta.close();
    consulta.parameters(parametros).open();
    return consulta;
}

Query &Carga::Rele(Query &lista, const QVariantMap &parametros)
{
    onSameRows({&lista}, [&] { Abre(lista, parametros); });
    return lista;
}

QString Carga::SomaDasNotas(const QString &coluna)
{
    return "(select sum(N." + coluna
           + ") from NOTAS_FISCAIS_CTRC N "
             "where N.COD_CTRC = CTRC.CODIGO and N.COD_FILIAL_CTRC = CTRC.COD_FILIAL)";
}

void Carga::ProximoCtrc(Edit &campo, qint64 numero)
{
    campo.setText(QString::number(numero + 1));
    campo.focus();
}

std::optional<qint64> Carga::Numero(const Edit &campo)
{
    bool whole = false;
    const int number = campo.text().toInt(&whole);
    return whole ? std::optional<qint64>(number) : std::nullopt;
}

Carga::Transacao::Transacao(Formulario &tela) : m_paradas(tela.Tabelas())
{
    m_paradas.removeIf([](const Query *query) { return query->isEditing(); });
}

Carga::Transacao::~Transacao()
{
    for (Query *query : m_paradas) Errors::guard(query, [query] { query->cancel(); });
}

// ---- The document ---------------------------------------------------------------------------------------------------

void TfrmModeloCarga::Numeracao(const QString &coluna, std::function<qint64()> proximo)
{
    m_numero = coluna;
    m_proximo = std::move(proximo);
    AoInserir([this](DataSet &row) { row.set(m_numero, m_proximo()); });
    AoGravar([this](DataSet &) { Renumera(); });
    GravaJunto([this] {
        if (Novo()) GravaComONovo();
    });
}

void TfrmModeloCarga::LembraVeiculos(const QStringList &placas)
{
    QStringList columns;
    for (const QString &placa : placas)
        columns << QStringLiteral("ULTIMO_VEICULO_USADO%1 = :%2").arg(columns.size() + 1).arg(placa);
    const QString sql = "update MOTORISTA set " + columns.join(", ") + " where CPF = :CPF_MOTORISTA";
    TbPrincipal.beforeWrite.push_back([sql, colunas = placas + QStringList("CPF_MOTORISTA")](DataSet &documento) {
        if (std::ranges::none_of(colunas, [&](const QString &coluna) { return documento.isModified(coluna); })) return;
        // Each branch keeps its own: they only fill in the next form.
        SeLivre([&] { Dados->IB_Frelvano.execute(sql, documento.values()); });
    });
}

void TfrmModeloCarga::Renumera()
{
    if (!Novo()) return;
    const qint64 proposed = TbPrincipal.integer(m_numero), free = m_proximo();
    if (free <= proposed) return;
    TbPrincipal.set(m_numero, free);
    Message::information(QStringLiteral("O número %1 foi usado por outro usuário.\r\nEste registro passa a ser o %2.")
                             .arg(proposed)
                             .arg(free));
}

QVariant TfrmModeloCarga::Guardado(const QString &coluna) const
{
    return Novo() ? QVariant() : TbPrincipal.value(coluna);
}

bool TfrmModeloCarga::BtGravarClick()
{
    if (!TFrModeloCadastro::BtGravarClick()) return false;
    ReleTela();
    return true;
}

bool TfrmModeloCarga::Inclui(const QVariant &numero, const QVariant &filial, const std::function<bool()> &aceita,
                             const std::function<void()> &grava)
{
    if (!Editando()) return false;
    Renumera(); // the questions name the number
    for (;;) {
        qrPesquisaCTRC.Le(numero, filial);
        if (!aceita()) return false;
        Renumera();

        Carga::Transacao whole(*this);
        if (!TravaComoVisto(qrPesquisaCTRC)) continue;
        if (!Novo()) {
            grava();
            whole.Confirma();
            return true;
        }
        try {
            TbPrincipal.postRetaining();
        } catch (const DatabaseError &error) {
            if (!error.isDuplicateKey()) throw;
            throw std::runtime_error("Outro usuário está gravando este número neste momento. Inclua o CTRC de novo.");
        }
        GravaComONovo();
        grava();
        TbPrincipal.post([&whole] { whole.Confirma(); });
        TbPrincipal.edit();
        return true;
    }
}

void TfrmModeloCarga::Retira(const Query &lista, const std::function<bool()> &estaAqui,
                             const std::function<void()> &apaga)
{
    const auto stillHere = [&] { return qrPesquisaCTRC.hasRow() && estaAqui(); };
    Inclui(lista.value("CODIGO"), lista.value("COD_FILIAL"), stillHere, apaga);
}
