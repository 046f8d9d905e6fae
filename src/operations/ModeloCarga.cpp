#include "operations/ModeloCarga.h"

#include "app/Anulado.h"
#include "app/BancosDasFiliais.h"
#include "app/Contador.h"
#include "app/forms/Situacao.h"
#include "data/again.h"
#include "dfe/chave.h"
#include "issuing/Arquivos.h"

const QString Carga::semMercadoria =
    "(coalesce(CTRC.TIPO_CTRC, '') in ('COMPLEMENTO', 'ANULAÇÃO') "
    "or CTRC_ANULADO_POR(CTRC.CODIGO, CTRC.COD_FILIAL) is not null "
    "or exists (select 1 from CTRC_OUTROS_DA_CARGA(CTRC.CODIGO, CTRC.COD_FILIAL) "
    "where DATA_ENTREGA is not null or MANIFESTADO_EM is not null))";
// Without customers the goods' reception has begun it, and nobody has gone on.
const QString Carga::podeViajar =
    "(CTRC.DATA_ENTREGA is null and CTRC.COD_CLIENTE_ORIGEM is not null and CTRC.COD_CLIENTE_DESTINO is not null "
    "and not " + EstaCancelado("CTRC") + " and not " + semMercadoria + ')';
const QString Carga::noManifesto =
    "(CTRC.COD_MANIFESTO = :manifesto and CTRC.COD_FILIAL_MANIFESTO = :filial and CTRC.MODELO_MANIFESTO = :modelo)";

namespace {

// A chain's shops have one name, and mostly one town: the street tells them apart.
QString comRua(const QString &cliente)
{
    return QStringLiteral("(%1.RAZAOSOCIAL || iif(exists (select 1 from CLIENTE X "
                          "where X.RAZAOSOCIAL = %1.RAZAOSOCIAL and X.COD_CLIENTE <> %1.COD_CLIENTE), "
                          "coalesce(', ' || nullif(%1.ENDERECO_ENTREGA_LOGRADOURO, '') "
                          "|| coalesce(' ' || %1.ENDERECO_ENTREGA_NUMERO, ''), ''), ''))").arg(cliente);
}

} // namespace

const QString Carga::destinatario = comRua("D");

// A receiver takes the goods in for the recipient, as the next carrier does, unless he only pays. For a town that
// nobody serves the place of delivery is that to which the route goes.
const QString Carga::aQuemEntregar =
    destinatario + " || coalesce(', entregar a ' || " + comRua("R") + ", '') || coalesce(' (' || nullif(nullif("
    "coalesce(R.ENDERECO_ENTREGA_CIDADE, D.ENDERECO_ENTREGA_CIDADE), CTRC.CIDADE_ENTREGA), '') || ')', '')";
const QString Carga::comRecebedor = " LEFT JOIN CLIENTE R ON R.COD_CLIENTE = CTRC.COD_CONSIGNATARIO "
                                    "AND R.COD_CLIENTE <> CTRC.COD_CLIENTE_DESTINO "
                                    "AND NOT RECEBEDOR_SO_PAGA(CTRC.TOMADOR_SERVICO) ";
const QString Carga::frete = "coalesce((select S.VALOR_TOTAL from CTRC S where S.COD_FILIAL = CTRC.COD_FILIAL "
                             "and S.CODIGO = CTRC_EM_VIGOR(CTRC.CODIGO, CTRC.COD_FILIAL)), 0)";

namespace {

// SQL: the later bills that have a nota of the bill CTRC, and to whom their goods go: what was refused goes back with
// one, which the branch there may have issued, and what left a warehouse in parts has one for each. Null while there is
// none.
const QString comNotaDele =
    "(select list(distinct V.CODIGO || iif(V.COD_FILIAL <> A.COD_FILIAL_CTRC, ' da filial ' || G.APELIDO, '') "
    "|| ', para ' || K.RAZAOSOCIAL, ' e ') from NOTAS_FISCAIS_CTRC A "
    "join NOTAS_FISCAIS_CTRC N on N.NUM_NOTA = A.NUM_NOTA and N.NOTA_CHAVE_NFE = A.NOTA_CHAVE_NFE "
    "join CTRC V on V.CODIGO = N.COD_CTRC and V.COD_FILIAL = N.COD_FILIAL_CTRC "
    "join CLIENTE K on K.COD_CLIENTE = V.COD_CLIENTE_DESTINO join FILIAL G on G.COD_FILIAL = V.COD_FILIAL "
    "where A.COD_CTRC = CTRC.CODIGO and A.COD_FILIAL_CTRC = CTRC.COD_FILIAL "
    "and V.DATA_CADASTRO + V.HORA_CADASTRO > CTRC.DATA_CADASTRO + CTRC.HORA_CADASTRO "
    "and V.DATA_ENTREGA is null and " + LevaMercadoria("V") + ')';

// Of the reasons that there may be the first counts.
QString primeiro(QStringList motivos)
{
    motivos.removeAll(QString());
    return motivos.value(0);
}

// The bill whose bar code has been read, from its DACTE or from a label of received goods; empty when it was neither.
DataRow daEtiqueta(const QString &lido)
{
    if (const QString chave = Carga::ChaveLida(lido); !chave.isEmpty())
        return Dados->IB_Frelvano.row("select CODIGO as COD_CTRC, COD_FILIAL from CTRC where CHAVE_ACESSO = :chave",
                                      {{"chave", chave}});
    static const QRegularExpression filialENumero("^\\d\\d(\\d{6})$");
    const QRegularExpressionMatch etiqueta = filialENumero.match(lido.trimmed());
    if (!etiqueta.hasMatch()) return {};
    QStringList numeros; // it has the last six digits
    for (int milhoes = 0; milhoes < 10; ++milhoes)
        numeros << QString::number(milhoes * 1'000'000 + etiqueta.captured(1).toInt());
    return Dados->IB_Frelvano.row(
        "select first 1 COD_CTRC, COD_FILIAL from RECEBE_MERCADORIAS where COD_CTRC in (" + numeros.join(u',')
        + ") and CODIGO_BARRAS = :lido order by COD_CTRC + 0 desc", {{"lido", lido.trimmed()}});
}

} // namespace

// ---- The bill -------------------------------------------------------------------------------------------------------

CtrcDaCarga::CtrcDaCarga(Formulario *tela) : WindowQuery(tela, "qrPesquisaCTRC")
{
    select("SELECT CTRC.CODIGO, CTRC.COD_FILIAL, iif(" + EstaCancelado("CTRC") + ", 'T', 'F') AS CANCELADO, "
           "coalesce(CTRC.MOTIVO_CANCELADO, 'NA SEFAZ') AS MOTIVO_CANCELADO, "
           "iif(" + FaltaAutorizar("CTRC") + ", 'T', 'F') AS POR_TRANSMITIR, "
           + DigitadoDeNovo("CTRC") + " AS DIGITADO_DE_NOVO, "
           "iif(CTRC_ANULADO_POR(CTRC.CODIGO, CTRC.COD_FILIAL) is null, 'F', 'T') AS ANULADO, CTRC.TIPO_CTRC, "
           // Where the authority takes no replacement, a normal bill with the same nota comes after the annulment.
           "coalesce(CTRC_SUBSTITUTO(CTRC.CODIGO, CTRC.COD_FILIAL) || '', "
           "iif(CTRC_ANULADO_POR(CTRC.CODIGO, CTRC.COD_FILIAL) is null, null, " + ComAMesmaNota("CTRC")
           + ")) AS SUBSTITUTO, "
           "(SELECT FIRST 1 OUTRO FROM CTRC_OUTROS_DA_CARGA(CTRC.CODIGO, CTRC.COD_FILIAL) "
           "WHERE DATA_ENTREGA IS NOT NULL) AS ENTREGUE_COM, "
           "(SELECT FIRST 1 OUTRO FROM CTRC_OUTROS_DA_CARGA(CTRC.CODIGO, CTRC.COD_FILIAL) "
           "WHERE MANIFESTADO_EM IS NOT NULL) AS VIAJA_COM, "
           "CTRC.COD_CLIENTE_ORIGEM, CTRC.COD_CLIENTE_DESTINO, CTRC.VALOR_TOTAL, CTRC.COD_MANIFESTO, "
           + Carga::SomaDasNotas("PESO") + " AS PESO, " + Carga::ValorSegurado() + " AS SEGURADA, "
           "CTRC_MANIFESTADO_EM(CTRC.CODIGO, CTRC.COD_FILIAL) AS MANIFESTADO_EM, "
           "CTRC.COD_FILIAL_MANIFESTO, CTRC.MODELO_MANIFESTO, CTRC.DATA_ENTREGA, CTRC.COD_ENTREGAS_ENTREGUES, "
           "CTRC.COD_FILIAL_ENTREGAS_ENTREGUES, I.COD_ENTREGAS_SAIDA AS SAIDA, "
           "I.COD_FILIAL_ENTREGA_SAIDA AS FILIAL_SAIDA FROM CTRC "
           "LEFT JOIN ENTREGA_SAIDA_ITENS I ON I.COD_CTRC = CTRC.CODIGO AND I.COD_FILIAL_CTRC = CTRC.COD_FILIAL "
           "WHERE CTRC.CODIGO = :ctrc AND CTRC.COD_FILIAL = :filial")
        .key("CODIGO").key("COD_FILIAL")
        .editable({"COD_MANIFESTO", "COD_FILIAL_MANIFESTO", "MODELO_MANIFESTO"});
}

bool CtrcDaCarga::Le(const QVariant &numero, const QVariant &filial)
{
    return Carga::Abre(*this, {{"ctrc", numero}, {"filial", filial}}).first();
}

QVariantMap CtrcDaCarga::Chave() const { return {{"ctrc", value("CODIGO")}, {"filial", value("COD_FILIAL")}}; }

bool CtrcDaCarga::Trava()
{
    if (string("TIPO_CTRC") == u"SUBSTITUIÇÃO")
        Dados->IB_Frelvano.value("select 1 from CTRC where CODIGO = (select first 1 ANTERIOR "
                                 "from CTRC_ANTERIORES(:ctrc, :filial) order by VEZ desc) "
                                 "and COD_FILIAL = :filial with lock", Chave());
    return TravaComoVisto(*this);
}

QString CtrcDaCarga::Cancelamento() const
{
    if (!flag("CANCELADO")) return {};
    // The goods may still have the label of this one.
    const QString novo = string("DIGITADO_DE_NOVO").replace(", ", " e o CTRC ");
    return "Este CTRC foi cancelado. Motivo: \r\n" + string("MOTIVO_CANCELADO")
           + (novo.isEmpty() ? novo : "\r\n\r\nA mercadoria dele está com o CTRC " + novo + ". Inclua o CTRC " + novo);
}

QString CtrcDaCarga::FaltaCliente() const
{
    if (!string("COD_CLIENTE_ORIGEM").isEmpty() && !string("COD_CLIENTE_DESTINO").isEmpty()) return {};
    return "Não foi informado os clientes de origem e/ou destino\r\nFavor verificar os dados do CTe nº: "
           + string("CODIGO") + Carga::CtrcDaNotaRecebida(value("CODIGO"), value("COD_FILIAL"));
}

QString CtrcDaCarga::SemCarga() const
{
    const QString tipo = string("TIPO_CTRC");
    if (tipo != u"COMPLEMENTO" && tipo != u"ANULAÇÃO") return {};
    return "Este CTRC é " + QString(tipo == u"COMPLEMENTO" ? "um complemento" : "uma anulação")
           + ".\r\nEle não leva mercadoria.";
}

QString CtrcDaCarga::Substituicao() const
{
    const QString novo = string("SUBSTITUTO");
    return novo.isEmpty() ? novo : "Este CTRC foi substituído pelo CTRC " + novo + ".\r\nInclua o CTRC " + novo;
}

QString CtrcDaCarga::Entregue() const
{
    const QString outro = string("ENTREGUE_COM");
    return outro.isEmpty() ? outro : "A mercadoria deste CTRC já foi entregue com o CTRC " + outro + u'.';
}

// All of them keep the label of the first.
QString CtrcDaCarga::OutrosDaNota() const
{
    const QString outros =
        Dados->IB_Frelvano.value("select " + comNotaDele + " from CTRC where CODIGO = :ctrc and COD_FILIAL = :filial",
                                 Chave()).toString();
    return outros.isEmpty() ? outros : "\r\n\r\nMercadoria da nota dele também está no CTRC " + outros + u'.';
}

QString CtrcDaCarga::NadaAManifestar() const
{
    const QString anulado = flag("ANULADO") ? "Este CTRC foi anulado.\r\nEle não leva mercadoria." : "";
    return primeiro({Cancelamento(), SemCarga(), Substituicao(), Entregue(), anulado, FaltaCliente()});
}

QString CtrcDaCarga::NadaAEntregar() const
{
    return primeiro({Cancelamento(), SemCarga(), Entregue(), FaltaCliente()});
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
    return "(select sum(N." + coluna + ") from NOTAS_FISCAIS_CTRC N "
           "where N.COD_CTRC = CTRC.CODIGO and N.COD_FILIAL_CTRC = CTRC.COD_FILIAL)";
}

QString Carga::ValorSegurado()
{
    return "iif(CTRC.CTRC_NAO_SEGURADO = 'T', 0, " + SomaDasNotas("VALOR") + ')';
}

// Another sender's nota may have that number: it says for whom the bill is, as the label does.
QString Carga::CtrcDaNotaRecebida(const QVariant &numero, const QVariant &filial)
{
    const DataRow nota = Dados->IB_Frelvano.row(
        "select R.NF, list(distinct C.CODIGO || coalesce(', para ' || D.RAZAOSOCIAL, ''), ' e ') as CTRC "
        "from RECEBE_MERCADORIAS R join NOTAS_FISCAIS_CTRC N on N.NUM_NOTA = R.NF || '' "
        "join CTRC C on C.CODIGO = N.COD_CTRC and C.COD_FILIAL = N.COD_FILIAL_CTRC "
        "left join CLIENTE D on D.COD_CLIENTE = C.COD_CLIENTE_DESTINO "
        "where R.COD_CTRC = :numero and R.COD_FILIAL = :filial and R.NF > 0 and C.COD_FILIAL + 0 = R.COD_FILIAL "
        "and C.DATA_CADASTRO > dateadd(-1 month to R.DATA_CHEGADA) "
        "and " + LevaMercadoria("C") + " group by R.NF",
        {{"numero", numero}, {"filial", filial}});
    if (nota.isEmpty()) return {};
    return "\r\n\r\nA mercadoria com este número chegou com a nota " + nota["NF"].toString()
           + ", que está no CTRC " + nota["CTRC"].toString() + '.';
}

QString Carga::DeOutraFilial(const QVariant &numero, const QVariant &filial, const QString &oQueFazer)
{
    const QString outras = Dados->IB_Frelvano
                               .value("select list(F.APELIDO || coalesce(' (da mesma nota há o CTRC ' || "
                                      + comNotaDele + " || ')', ''), ', ') from CTRC join FILIAL F "
                                      "on F.COD_FILIAL = CTRC.COD_FILIAL where CTRC.CODIGO = :ctrc "
                                      "and CTRC.COD_FILIAL <> :filial and CTRC.DATA_ENTREGA is null "
                                      "and not " + EstaCancelado("CTRC"),
                                      {{"ctrc", numero}, {"filial", filial}})
                               .toString();
    return outras.isEmpty() ? outras
                            : "\r\n\r\nHá um por entregar com este número em: " + outras + ".\r\n" + oQueFazer;
}

QString Carga::PorqueFalta(const QVariant &numero, const QVariant &filial, const QString &oQueFazer)
{
    // Where it has a database of its own, all count from 1: another one's bill of this number isn't the one meant.
    const QString porVir = PorSincronizar(filial.toLongLong(), {});
    return porVir.isEmpty() ? DeOutraFilial(numero, filial, oQueFazer) + CtrcDaNotaRecebida(numero, filial)
                            : "\r\n\r\n" + porVir;
}

void Carga::ProximoCtrc(Edit &campo, qint64 numero)
{
    campo.setText(QString::number(numero + 1));
    campo.focus();
}

std::optional<qint64> Carga::Numero(const Edit &campo)
{
    try { // as the fields for numbers read it: "1.234" too
        bool whole = false;
        const int number = Column{.type = Column::Type::Integer}.convert(campo.text()).toString().toInt(&whole);
        return whole ? std::optional<qint64>(number) : std::nullopt;
    } catch (const DatabaseError &) {
        return {};
    }
}

QString Carga::ChaveLida(const QString &lido)
{
    const QString doEndereco = lido.section("chCTe=", -1, -1, QString::SectionCaseInsensitiveSeps).section(u'&', 0, 0);
    const QString chave = Column{.digits = Column::Digits::Code}.convert(doEndereco).toString();
    return Arquivos::EhChave(chave) ? chave : QString();
}

QString Carga::OutroPapel(const QString &lido, const QString &senao)
{
    const QString chave = ChaveLida(lido);
    return chave.isEmpty() || ModeloDaChave(chave) == u"57" ? senao : "Esta chave não é de um CTe (modelo 57)";
}

QVariant Carga::LeEtiqueta(Edit &campo, LookupBox *edtFilial)
{
    const DataRow recebida = daEtiqueta(campo.text());
    if (recebida.isEmpty()) return {};
    campo.setText(recebida["COD_CTRC"].toString());
    if (edtFilial) edtFilial->setValue(recebida["COD_FILIAL"]);
    return recebida["COD_FILIAL"];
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
    AoInserir([this](DataSet &row) {
        row.set(m_numero, m_proximo());
        m_comecado = true;
    });
    AoGravar([this](DataSet &) { Renumera(); });
    GravaJunto([this] {
        if (Novo()) GravaComONovo();
    });
}

void TfrmModeloCarga::LembraVeiculos(const QStringList &placas)
{
    QStringList anota;
    for (const QString &placa : placas)
        anota << QStringLiteral("ULTIMO_VEICULO_USADO%1 = :%2").arg(anota.size() + 1).arg(placa);
    const QString sql = "update MOTORISTA set " + anota.join(", ") + " where CPF = :CPF_MOTORISTA";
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
                             .arg(proposed).arg(free));
}

QVariant TfrmModeloCarga::Guardado(const QString &coluna) const
{
    return Novo() ? QVariant() : TbPrincipal.value(coluna);
}

void TfrmModeloCarga::btnEditar2Click()
{
    if (!Editando()) m_comecado = false;
    TFrModeloCadastro::btnEditar2Click();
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
        if (!qrPesquisaCTRC.Trava()) continue;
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
