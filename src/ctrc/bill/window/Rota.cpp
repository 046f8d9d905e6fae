// The route with its two places, the date of issue, and the CT-e that a bill annuls.
#include "app/Anulado.h"
#include "app/RotinasSistema.h"
#include "ctrc/bill/Anulacao.h"
#include "ctrc/bill/Pagador.h"
#include "ctrc/bill/Travas.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "dfe/chave.h"
#include "issuing/Conferencia.h"
#include "pricing/CalculaImposto.h"

namespace {

LocalDoCTRC localDoIbge(const QString &codigo)
{
    const Cidade achada = PegaCidadePeloIbge(codigo);
    return {codigo, achada.nome.trimmed().toUpper(), achada.uf}; // as the registers have them
}

} // namespace

void TfrmCadCTRC::LigaRota()
{
    edtRota.onChange([this] {
        m_rota.Escolhe();
        m_dadosDosLocais.clear(); // its register may have been corrected
        CarregaLocais();
    });
    edtTipoServico.onChange([this] {
        SugereRota();
        CarregaLocais();
    });
    LigaLocal(edtCodIbgeColeta, edtCidadeColeta, "COLETA");
    LigaLocal(edtCodIbgeEntrega, edtCidadeEntrega, "ENTREGA");
    edtDataEmissao.onExit([this] { edtDataEmissaoExit(); });
    edtCodCteAnular.onExit([this] {
        if (edtCodCteAnular.isWritable() && !edtCodCteAnular.isEmpty() && edtCodCteAnularExit()
            && EhAnulacao(TbPrincipal))
            CalculaSemTabela();
    });
    edtCodCteAnular.rule([this] { // the save key may be pressed in this field
        const bool lido = NumeroDaChave(edtChaveAnular.text()) == edtCodCteAnular.number();
        return lido ? SubstituiUmaVez() : edtCodCteAnularExit();
    });
}

// A place is typed by its code, or its name is searched.
void TfrmCadCTRC::LigaLocal(Edit &ibge, Edit &cidade, const QString &local)
{
    const auto informa = [this, local](const LocalDoCTRC &achado) {
        // Until both parties are named, the usual route's town is shown. Whoever types just that one means it.
        LocalDoCTRC &proposto = m_locaisPropostos[local];
        if (proposto.ibge == achado.ibge && proposto.mora != achado.ibge) proposto.ibge.clear();
        PoeLocal(local, achado);
        SugereRota();
    };
    const auto pesquisa = [this, &ibge, informa] {
        if (!ibge.isWritable()) return;
        const auto achada = PesquisaCidade();
        if (!achada) return;
        informa(localDoIbge(achada->codigoIbge)); // a district's municipality
    };
    const auto confere = [&ibge, informa] {
        if (!ibge.isWritable() || ibge.isEmpty() || !ibge.isModified()) return true;
        const LocalDoCTRC achado = localDoIbge(ibge.text().trimmed());
        if (achado.cidade.isEmpty()) return ibge.refuse("Cidade não encontrada com o código IBGE informado");
        informa(achado);
        return true;
    };
    ibge.mask("9999999;0").onSearch(pesquisa).onExit(confere).rule(confere);
    cidade.onEnter([&ibge] { // by a click: there a name can be typed, too
        if (ibge.isWritable()) ibge.focus();
    });
}

void TfrmCadCTRC::PoeLocal(const QString &local, const LocalDoCTRC &valores)
{
    TbPrincipal.set("COD_IBGE_CIDADE_" + local, valores.ibge);
    TbPrincipal.set("CIDADE_" + local, valores.cidade);
    TbPrincipal.set("UF_" + local, valores.uf);
    (local == u"COLETA" ? edtCodIbgeColeta : edtCodIbgeEntrega).setModified(false);
}

// What they follow from. What was issued went where the parties were then.
QVariantMap TfrmCadCTRC::DadosDosLocais() const
{
    const auto cidade = [this](const QString &parte) { return m_impressos.value(parte + "_COD_MUNICIPIO").toString(); };
    const QString coleta = CidadeNaNota("COLETA"), entrega = CidadeNaNota("ENTREGA"),
                  recebida = CidadeNaNota("RECEBEDOR");
    const bool naMesma = !coleta.isEmpty() && coleta == entrega;
    return {{"rota", qrRota.value("COD_ROTA")},
            {"servico", TbPrincipal.value("TIPO_SERVICO")},
            {"tomador", NomeDoTomador(PartePagadora(TbPrincipal))},
            {"remetente", coleta.isEmpty() ? cidade("REMETENTE") : coleta},
            {"destinatario", entrega.isEmpty() ? cidade("DESTINATARIO") : entrega},
            {"expedidor", TbPrincipal.isNull("COD_REDESPACHO") ? QString() : cidade("REDESPACHO")},
            {"recebedor", recebida.isEmpty() ? cidade("CONSIGNATARIO") : recebida},
            {"enviaASi",
             !naMesma && TbPrincipal.value("COD_CLIENTE_ORIGEM") == TbPrincipal.value("COD_CLIENTE_DESTINO")}};
}

// As the route and the parties at its ends have them. The route's place stands in for towns that nobody serves, but for
// one that a nota names, and where it would make one town of two: a region's route begins and ends in the same.
const QMap<QString, LocalDoCTRC> &TfrmCadCTRC::LocaisDaRota()
{
    const QStringList naNota{CidadeNaNota("COLETA"), CidadeNaNota("ENTREGA"), CidadeNaNota("RECEBEDOR")};
    m_dadosDosLocais = DadosDosLocais();
    m_locaisPropostos.clear();
    for (const DataRow &um : Dados->IB_Frelvano.rows(
             "select * from LOCAL_DA_ROTA(:rota, :servico, :tomador, :remetente, :destinatario, :expedidor, "
             ":recebedor, :enviaASi = 'T')", m_dadosDosLocais)) {
        const auto texto = [&um](const char *coluna) { return um[coluna].toString(); };
        m_locaisPropostos[texto("PONTA")] = {texto("IBGE"), texto("CIDADE"), texto("UF"), texto("PARTE"),
                                             texto("MORA")};
    }
    const bool umaSo = m_locaisPropostos.value("COLETA").ibge == m_locaisPropostos.value("ENTREGA").ibge;
    for (LocalDoCTRC &local : m_locaisPropostos) {
        const QString mora = local.mora, uf = mora.left(2);
        if (mora.isEmpty() || mora == local.ibge || !(naNota.contains(mora) || (umaSo && local.ibge.startsWith(uf))))
            continue;
        const QString parte = local.parte;
        local = localDoIbge(mora);
        local.parte = parte, local.mora = mora;
    }
    return m_locaisPropostos;
}

// Called whenever they may be others by now. A place that was typed instead stays unless the user gives it up.
void TfrmCadCTRC::CarregaLocais()
{
    if (!Editando() || !qrRota.hasRow()) return;
    if (TbPrincipal.isNull("CODIGO")) return; // it only begins, beside the parties of the one shown before
    if (m_complementando || m_preco.doAnulado) return; // they are those of the bill of which it speaks
    if (m_dadosDosLocais == DadosDosLocais()) return;
    const QMap<QString, LocalDoCTRC> antes = m_locaisPropostos, agora = LocaisDaRota();
    for (const auto &[local, proposto] : agora.asKeyValueRange()) {
        const QString atual = TbPrincipal.string("COD_IBGE_CIDADE_" + local), deAntes = antes.value(local).ibge;
        const bool outra = !atual.isEmpty() && atual != deAntes, digitado = outra && atual != proposto.ibge;
        const auto mantem = [&](const LocalDoCTRC &seria) { // Escape keeps it, too
            return Message::goesBack(QStringLiteral("A cidade da %1 foi informada: %2.\r\n"
                                                    "Pela rota e pelo cliente, seria %3.\r\n\r\nDeseja manter %2?")
                                         .arg(local.toLower(),
                                              TbPrincipal.string("CIDADE_" + local) + u'/'
                                                  + TbPrincipal.string("UF_" + local),
                                              seria.cidade + u'/' + seria.uf));
        };
        // The route has followed the town that was typed, which is no more the party's for that.
        const QString morava = antes.value(local).mora, mora = proposto.mora;
        if (outra && !digitado && atual != mora
            && (morava.isEmpty() || mora.isEmpty() || morava == mora || mantem(localDoIbge(mora))))
            m_locaisPropostos[local].ibge = deAntes;
        if (!digitado || (proposto.ibge != deAntes && !mantem(proposto))) PoeLocal(local, proposto);
    }
}

// From where to where its goods go, and for whom.
CargaNaRota TfrmCadCTRC::CargaParaARota()
{
    const QVariantMap dados = DadosDosLocais();
    const auto cidade = [&](const QString &local, const char *parte) {
        const QString atual = TbPrincipal.string("COD_IBGE_CIDADE_" + local);
        const bool digitada = !atual.isEmpty() && atual != m_locaisPropostos.value(local).ibge;
        return digitada ? atual : dados[parte].toString();
    };
    const bool recebe = PartePagadora(TbPrincipal) != Parte::Recebedor && !dados["recebedor"].toString().isEmpty();
    const DataSet &paga = Pagador(Ctrc());
    return {.filial = TbPrincipal.value("COD_FILIAL"),
            .ctrc = TbPrincipal.value("CODIGO"),
            .servico = dados["servico"],
            .pagador = paga.value("COD_CLIENTE"),
            .tabela = paga.value("COD_TABELA"),
            .remetente = qrClienteOrigem.value("COD_CLIENTE"),
            .destinatario = qrClienteDestino.value("COD_CLIENTE"),
            .recebedor = qrConsignatario.value("COD_CLIENTE"),
            .expedidor = dados["expedidor"].toString(),
            .coleta = cidade("COLETA", "remetente"),
            .entrega = cidade("ENTREGA", recebe ? "recebedor" : "destinatario"),
            .paraFora = DaNota("NOTA_CFOP").startsWith(u'7')};
}

void TfrmCadCTRC::SugereRota()
{
    if (Editando() && !m_complementando && TbPrincipal.isNull("ANULAR_CHAVE")) // else it is that of the first bill
        m_rota.Segue(CargaParaARota(), qrClienteOrigem.value("COD_ROTA_PADRAO"));
}

// Nothing where somebody has chosen it.
std::optional<QVariant> TfrmCadCTRC::RotaCerta()
{
    const CargaNaRota carga = CargaParaARota();
    // An annulment and a complement go with their first bill.
    if (Transmitido(TbPrincipal) || CompletaOuAnula(TbPrincipal) || m_rota.FoiEscolhida(carga)) return {};
    // Who takes the goods in for this recipient has had others by it. It was asked about then.
    const bool houve = m_rota.FoiEscolhida()
                       && Ctrc().HouveOutro("COD_CLIENTE_DESTINO = :destinatario and COD_CONSIGNATARIO = :recebedor "
                                            "and COD_ROTA + 0 = :rota",
                                            {{"destinatario", carga.destinatario}, {"recebedor", carga.recebedor},
                                             {"rota", edtRota.value()}});
    return houve ? std::nullopt : std::optional(m_rota.Certa(carga));
}

// Who has a state registration sends his goods with one, unless he has just sent others without: newspapers have none.
bool TfrmCadCTRC::TemNota() const
{
    const QVariant remetente = TbPrincipal.value("COD_CLIENTE_ORIGEM");
    return !remetente.isNull()
           && ((EhContribuinte(qrClienteOrigem.string("INSCRICAO")) && remetente != m_ultimoRemetente)
               || !DaNota("NOTA_CHAVE_NFE").isEmpty());
}

void TfrmCadCTRC::edtDataEmissaoExit()
{
    if (!edtDataEmissao.isWritable() || !TbPrincipal.isModified("DATA_EMISSAO")) return;
    if (EmissaoForaDoMes(TbPrincipal.date("DATA_EMISSAO")))
        edtDataEmissao.refuse("Para evitar problemas de fechamento fiscal\r\n"
                              "NÃO É PERMITIDO emitir CTRC com data de emissão fora do mês atual.\r\n\r\n"
                              "Maiores detalhes entre em contato com o setor de faturamento");
}

bool TfrmCadCTRC::edtCodCteAnularExit()
{
    if (!edtCodCteAnular.isWritable() || edtCodCteAnular.isEmpty()) return true;
    const DataRow inicial = Dados->IB_Frelvano.row(
        "select CHAVE_ACESSO, DATA_EMISSAO, TIPO_CTRC, COD_ROTA, " + EstaCancelado("CTRC") + " as CANCELADO, "
        "coalesce(nullif(TOMADOR_SERVICO, ''), trim(iif(CIF_FOB = 'C', 'REMETENTE', 'DESTINARIO'))) as TOMADOR, "
        "iif(" + FaltaAutorizar("CTRC") + ", 'T', 'F') as SEM_PROTOCOLO from CTRC "
        "where CODIGO = :numero and COD_FILIAL = :filial and CODIGO <> :este",
        {{"numero", edtCodCteAnular.value()},
         {"filial", TbPrincipal.value("COD_FILIAL")},
         {"este", TbPrincipal.value("CODIGO")}});
    if (inicial.isEmpty())
        return edtCodCteAnular.refuse("Não existe este CTe para esta Filial", Message::Kind::Information);
    const QString numero = edtCodCteAnular.text();
    const QString recusa = SemAnulacao(numero, inicial["TIPO_CTRC"].toString(),
                                       inicial["CANCELADO"].toString() == u"T", !EhAnulacao(TbPrincipal));
    if (!recusa.isEmpty()) return edtCodCteAnular.refuse(recusa);
    if (inicial["SEM_PROTOCOLO"].toString() == u"T")
        return edtCodCteAnular.refuse("O CTRC " + numero + " ainda não foi transmitido.\r\nCorrija-o, ou exclua-o.");
    if (!SubstituiUmaVez()) return false;
    // Its route may have been chosen for these goods, or be what was wrong with it: then the save asks.
    if (TbPrincipal.value("ANULAR_CHAVE") != inicial["CHAVE_ACESSO"] && !inicial["COD_ROTA"].isNull()
        && !m_rota.FoiEscolhida())
        m_rota.Propoe(inicial["COD_ROTA"]);
    TbPrincipal.set("ANULAR_CHAVE", inicial["CHAVE_ACESSO"]);
    TbPrincipal.set("ANULAR_DATA", inicial["DATA_EMISSAO"]);
    TbPrincipal.set("ANULAR_TOMADOR", inicial["TOMADOR"]);
    return true;
}

// Of two replacements the authority refuses the second, and the customer would be charged both.
bool TfrmCadCTRC::SubstituiUmaVez()
{
    if (!edtCodCteAnular.isWritable() || TbPrincipal.string("TIPO_CTRC") != u"SUBSTITUIÇÃO") return true;
    const QString numero = edtCodCteAnular.text();
    const QString outra = Dados->IB_Frelvano
                              .value("select CTRC_SUBSTITUTO(:numero, :filial) from RDB$DATABASE",
                                     {{"numero", edtCodCteAnular.value()}, {"filial", TbPrincipal.value("COD_FILIAL")}})
                              .toString();
    return outra.isEmpty() || outra == TbPrincipal.oldValue("CODIGO").toString()
           || edtCodCteAnular.refuse("O CTRC " + numero + " já foi substituído pelo CTRC " + outra
                                     + ".\r\nCorrija ou substitua o CTRC " + outra);
}
