#include "ctrc/bill/CfopProposto.h"

#include "app/Cfop.h"
#include "app/DataModulo.h"
#include "base/clock.h"
#include "ctrc/bill/Anulacao.h"
#include "ctrc/bill/Pagador.h"
#include "ctrc/bill/Validacao.h"
#include "data/modified.h"
#include "pricing/CalculaImposto.h"

namespace {

// Of a place, a payer or a service: no next bill begins with it.
bool ehDoCaso(int cfop)
{
    return cfopsDeOutraUF.tem(cfop) || cfopsDoSubstituto.tem(cfop) || cfopsDeTransportadora.tem(cfop)
           || cfopsDeNaoContribuinte.tem(cfop) || cfopsDeProdutor.tem(cfop) || cfop == cfopParaOExterior;
}

// None of a company's: industry, commerce and others have one each. A person has a state registration for his farm.
std::optional<ParDeCfops> proprios(const DataSet &pagador)
{
    if (!pagador.hasRow()) return {};
    const Tomador ele = Tomador::De(pagador);
    if (!ele.contribuinte) return cfopsDeNaoContribuinte;
    return ele.pessoa == u"F" ? std::optional(cfopsDeProdutor) : std::nullopt;
}

} // namespace

void CfopProposto::Comeca(const QVariant &cfop)
{
    m_proposto = cfop.toInt();
    m_semAnular.clear();
    m_substitutos.clear();
}

// What is delivered abroad, or collected in another state, has its own CFOP, whoever pays. A substitute's goes with
// him: of anybody else's bill the tax would be left to nobody. That of a service for another carrier goes with the
// service, and that of goods without a nota with them, also where a private person pays. One that was chosen for this
// bill stays, and so does an annulment's.
void CfopProposto::Segue(const std::function<bool()> &temNota)
{
    const int atual = int(m_ctrc.integer("COD_CFOP"));
    if (EhAnulacao(m_ctrc) || atual != m_proposto) return;
    const Parte parte = PartePagadora(m_ctrc);
    const QString pagador = parte == Parte::Nenhuma ? QString() : m_ctrc.string(ColunaDaParte(parte)),
                  coleta = m_ctrc.string("UF_COLETA"), entrega = m_ctrc.string("UF_ENTREGA");
    const bool novo = m_ctrc.state() == DataState::Insert;
    if (!novo && pagador == m_ctrc.oldValue("COD_PAGADOR").toString()
        && !isAnyModified(m_ctrc, {"TIPO_CTRC", "TIPO_SERVICO", "UF_COLETA", "UF_ENTREGA"}))
        Poe(m_ctrc.oldValue("COD_CFOP"));
    else if (entrega == u"EX") Poe(cfopParaOExterior);
    else if (ColhidoEmOutroEstado(m_ctrc)) Poe(cfopsDeOutraUF.entre(coleta, entrega));
    else if (EhSubstituto(pagador, m_ctrc.string("TIPO_SERVICO"))) Poe(cfopsDoSubstituto.entre(coleta, entrega));
    else if (ParaTransportadora(m_ctrc)) Poe(cfopsDeTransportadora.entre(coleta, entrega));
    else {
        const int daCarga = cfopsDeOutraUF.tem(atual) && !temNota() ? Usual().toInt() : atual; // that was the place's
        const bool semNota = cfopsSemNota.tem(daCarga), deOutraCarga = novo && semNota && temNota();
        const auto dele = !semNota || deOutraCarga ? proprios(m_pagador()) : std::nullopt;
        if (dele) Poe(dele->entre(coleta, entrega));
        else Poe(DoPercurso(deOutraCarga || ehDoCaso(atual) ? Usual() : m_ctrc.value("COD_CFOP")));
    }
}

void CfopProposto::Anula() { m_semAnular = m_ctrc.value("COD_CFOP"); }

void CfopProposto::NaoAnulaMais()
{
    if (m_semAnular.isNull()) Poe(Usual());
    else m_ctrc.set("COD_CFOP", m_semAnular);
}

bool CfopProposto::Lembra()
{
    const QVariant cfop = m_ctrc.value("COD_CFOP");
    const bool deEmpresaRural = cfopsDeProdutor.tem(cfop.toInt()) && !proprios(m_pagador()); // as a usual one
    if (EhAnulacao(m_ctrc) || ParaTransportadora(m_ctrc) || (ehDoCaso(cfop.toInt()) && !deEmpresaRural)) return false;
    if (!cfopsSemNota.tem(cfop.toInt())) m_usual = cfop;
    return true;
}

void CfopProposto::Poe(const QVariant &cfop)
{
    m_proposto = cfop.toInt();
    if (m_proposto != m_ctrc.integer("COD_CFOP")) m_ctrc.set("COD_CFOP", cfop);
}

QVariant CfopProposto::Usual() const
{
    return m_usual.isNull() ? Dados->tbParametro_CTRC.value("COD_CFOP") : m_usual;
}

// Its first digit tells whether the goods leave the state.
QVariant CfopProposto::DoPercurso(const QVariant &cfop)
{
    const QString coleta = m_ctrc.string("UF_COLETA"), entrega = m_ctrc.string("UF_ENTREGA");
    const int codigo = cfop.toInt(), este = codigo % 1000 + (coleta == entrega ? 5000 : 6000);
    const bool temOutro = codigo / 1000 == 5 || codigo / 1000 == 6;
    if (!temOutro || este == codigo || coleta.isEmpty() || entrega.isEmpty()) return cfop;
    return m_cfops.locate("COD_CFOP", este) ? este : cfop;
}

// Whether he collects the tax himself shows in his latest bill here or, before the first one, of another branch in the
// state. Another carrier may do so where he subcontracts, and not in a redispatch. What was collected elsewhere or went
// abroad tells nothing: its CFOP is the same for everybody. A complement repeats an older bill.
bool CfopProposto::EhSubstituto(const QString &pagador, const QString &servico)
{
    if (pagador.isEmpty()) return false;
    const std::pair chave(pagador, servico);
    if (const auto sabido = m_substitutos.constFind(chave); sabido != m_substitutos.constEnd()) return *sabido;
    const QString ultimo = "(select first 1 COD_CFOP from CTRC where COD_PAGADOR = :pagador and COD_FILIAL%1 "
                           "and TIPO_SERVICO = :servico and coalesce(TIPO_CTRC, '') not in ('ANULAÇÃO', 'COMPLEMENTO') "
                           "and CANCELADO is distinct from 'T' and COD_CFOP < 7000 "
                           "and COD_CFOP not in (:dentro, :fora)%2 order by CODIGO + 0 desc)";
    const QString daqui = " = :filial", recente = " and DATA_EMISSAO >= :desde",
                  doEstado = " in (select O.COD_FILIAL from FILIAL E join FILIAL O on O.COD_UF = E.COD_UF "
                             "where E.COD_FILIAL = :filial)";
    // A large customer has many; one who sends his harvest has none for months.
    const QStringList lugares{ultimo.arg(daqui, recente), ultimo.arg(daqui, ""), ultimo.arg(doEstado, recente),
                              ultimo.arg(doEstado, "")};
    const int cfop = Dados->IB_Frelvano
                         .value("select coalesce(" + lugares.join(", ") + ") from RDB$DATABASE",
                                {{"pagador", pagador}, {"servico", servico},
                                 {"filial", m_ctrc.value("COD_FILIAL")}, {"dentro", cfopsDeOutraUF.dentro},
                                 {"fora", cfopsDeOutraUF.fora}, {"desde", Clock::today().addMonths(-3)}})
                         .toInt();
    return m_substitutos[chave] = cfopsDoSubstituto.tem(cfop);
}
