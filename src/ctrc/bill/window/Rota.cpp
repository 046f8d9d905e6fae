// The route with its two places, the CFOP that follows from them, the date of issue, and the CT-e that a bill annuls.
#include "app/Anulado.h"
#include "app/Cfop.h"
#include "app/RotinasSistema.h"
#include "ctrc/bill/Anulacao.h"
#include "ctrc/bill/Pagador.h"
#include "ctrc/bill/Travas.h"
#include "ctrc/bill/Validacao.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "dfe/chave.h"

void TfrmCadCTRC::LigaRota()
{
    edtRota.onChange([this] {
        CarregaColeta();
        CarregaEntrega();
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
    const auto pesquisa = [this, &ibge, local] {
        if (!ibge.isWritable()) return;
        if (const auto achada = PesquisaCidade()) // a district's municipality
            PoeLocal(local, PegaCidadePeloIbge(achada->codigoIbge));
    };
    const auto confere = [this, &ibge, local] {
        if (!ibge.isWritable() || ibge.isEmpty() || !ibge.isModified()) return true;
        const Cidade achada = PegaCidadePeloIbge(ibge.text().trimmed());
        if (achada.nome.trimmed().isEmpty()) return ibge.refuse("Cidade não encontrada com o código IBGE informado");
        PoeLocal(local, achada);
        return true;
    };
    ibge.mask("9999999;0").onSearch(pesquisa).onExit(confere).rule(confere);
    cidade.onEnter([&ibge] { // by a click: there a name can be typed, too
        if (ibge.isWritable()) ibge.focus();
    });
}

void TfrmCadCTRC::PoeLocal(const QString &local, const Cidade &cidade)
{
    TbPrincipal.set("COD_IBGE_CIDADE_" + local, cidade.codigoIbge);
    TbPrincipal.set("CIDADE_" + local, cidade.nome.trimmed().toUpper()); // as the registers have them
    TbPrincipal.set("UF_" + local, cidade.uf);
    (local == u"COLETA" ? edtCodIbgeColeta : edtCodIbgeEntrega).setModified(false);
}

// The town of who hands the goods over, or takes them in, where the route's branch serves it; else the route's own
// place. One that was typed stays.
void TfrmCadCTRC::CarregaLocal(Proposta &ibge, const QString &local, const QString &ponta, const QVariant &mora)
{
    if (!Editando() || m_complementando || EhAnulacao(TbPrincipal) || Transmitido(TbPrincipal)) return;
    if (!qrRota.hasRow() || ibge.Escolhida()) return;
    const DataRow lugar = Dados->IB_Frelvano.row(
        QStringLiteral("select first 1 D.COD_IBGE_CIDADE, D.CIDADE, U.DESCRICAO as UF from ROTA R join DESTINO D "
                       "on D.COD_DESTINO = R.COD_%1 or (D.COD_FILIAL = R.COD_FILIAL_%1 and D.COD_IBGE_CIDADE = :mora) "
                       "left join UF U on U.COD_UF = D.COD_UF where R.COD_ROTA = :rota "
                       "order by iif(D.COD_IBGE_CIDADE = :mora, 0, 1)")
            .arg(ponta),
        {{"rota", qrRota.value("COD_ROTA")}, {"mora", mora}});
    PoeLocal(local, {lugar["CIDADE"].toString(), lugar["UF"].toString(), lugar["COD_IBGE_CIDADE"].toString()});
    ibge.Comeca();
}

void TfrmCadCTRC::CarregaColeta()
{
    CarregaLocal(m_coleta, "COLETA", "ORIGEM",
                 qrRedespacho.hasRow() ? qrRedespacho.value("ENDERECO_CIDADE_IBGE")
                                       : qrClienteOrigem.value("ENDERECO_ENTREGA_CIDADE_IBGE"));
}

void TfrmCadCTRC::CarregaEntrega()
{
    CarregaLocal(m_entrega, "ENTREGA", "DESTINO", QuemRecebe(Ctrc()).value("ENDERECO_ENTREGA_CIDADE_IBGE"));
}

// The only one that ends in the town of who takes the goods in, else the sender's usual one, until somebody chooses.
void TfrmCadCTRC::SugereRota()
{
    if (!Editando() || !Ctrc().Novo() || m_complementando) return;
    const QVariant rota = Dados->IB_Frelvano.value(
        "select coalesce((select min(R.COD_ROTA) from ROTA R join DESTINO D on D.COD_DESTINO = R.COD_DESTINO "
        "where R.COD_FILIAL_ORIGEM = :filial and D.COD_IBGE_CIDADE = :cidade having count(*) = 1), "
        "(select COD_ROTA from ROTA where COD_ROTA = :usual and COD_FILIAL_ORIGEM = :filial)) from RDB$DATABASE",
        {{"filial", TbPrincipal.value("COD_FILIAL")},
         {"cidade", QuemRecebe(Ctrc()).value("ENDERECO_ENTREGA_CIDADE_IBGE")},
         {"usual", qrClienteOrigem.value("COD_ROTA_PADRAO")}});
    if (!rota.isNull()) m_rota.Propoe(rota);
}

// Its first digit tells whether the goods leave the state. What is fetched in another one than the branch's, or goes
// abroad, has a CFOP of its own, and the next bill the usual one again.
void TfrmCadCTRC::SugereCfop()
{
    const QString coleta = TbPrincipal.string("UF_COLETA"), entrega = TbPrincipal.string("UF_ENTREGA");
    if (coleta.isEmpty() || entrega.isEmpty() || EhAnulacao(TbPrincipal) || m_cfop.Escolhida()) return;
    int cfop = int(TbPrincipal.integer("COD_CFOP"));
    if (cfopsDeOutraUF.tem(cfop) || cfop == cfopParaOExterior) cfop = int(Dados->tbParametro_CTRC.integer("COD_CFOP"));
    if (entrega == u"EX") cfop = cfopParaOExterior;
    else if (ColhidoEmOutroEstado(TbPrincipal)) cfop = cfopsDeOutraUF.entre(coleta, entrega);
    else if (cfop != 0) cfop = cfop % 1000 + (coleta == entrega ? 5000 : 6000);
    if (cfop != 0) m_cfop.Propoe(cfop);
}

void TfrmCadCTRC::edtDataEmissaoExit()
{
    if (!edtDataEmissao.isWritable() || !TbPrincipal.isModified("DATA_EMISSAO")) return;
    if (EmissaoForaDoMes(TbPrincipal.date("DATA_EMISSAO")))
        edtDataEmissao.refuse("Para evitar problemas de fechamento fiscal,\r\n"
                              "não é permitido emitir CTRC com data de emissão fora do mês atual.\r\n\r\n"
                              "Para mais detalhes, entre em contato com o setor de faturamento.");
}

bool TfrmCadCTRC::edtCodCteAnularExit()
{
    if (!edtCodCteAnular.isWritable() || edtCodCteAnular.isEmpty()) return true;
    const DataRow inicial =
        Dados->IB_Frelvano.row("select CHAVE_ACESSO, DATA_EMISSAO, TOMADOR_SERVICO, "
                               "iif("
                                   + FaltaAutorizar("CTRC")
                                   + ", 'T', 'F') as SEM_PROTOCOLO from CTRC "
                                     "where CODIGO = :numero and COD_FILIAL = :filial and CODIGO <> :este",
                               {{"numero", edtCodCteAnular.value()},
                                {"filial", TbPrincipal.value("COD_FILIAL")},
                                {"este", TbPrincipal.value("CODIGO")}});
    if (inicial.isEmpty())
        return edtCodCteAnular.refuse("Não existe este CT-e para esta filial", Message::Kind::Information);
    const QString numero = edtCodCteAnular.text();
    if (inicial["SEM_PROTOCOLO"].toString() == u"T")
        return edtCodCteAnular.refuse("O CTRC " + numero + " ainda não foi transmitido.\r\nCorrija-o, ou exclua-o.");
    if (!SubstituiUmaVez()) return false;
    TbPrincipal.set("ANULAR_CHAVE", inicial["CHAVE_ACESSO"]);
    TbPrincipal.set("ANULAR_DATA", inicial["DATA_EMISSAO"]);
    TbPrincipal.set("ANULAR_TOMADOR", inicial["TOMADOR_SERVICO"]);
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
                                     + ".\r\nCorrija ou substitua o CTRC " + outra + '.');
}
