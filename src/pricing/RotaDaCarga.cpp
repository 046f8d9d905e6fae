#include "pricing/RotaDaCarga.h"

#include "app/DataModulo.h"
#include "base/clock.h"
#include "base/message.h"

QVariant RotaDaCarga(const CargaNaRota &carga)
{
    if (carga.remetente.isNull() || carga.destinatario.isNull()) return {};
    return Dados->IB_Frelvano.value("select COD_ROTA from ROTA_DA_CARGA(:filial, :servico, :pagador, "
                                    ":tabela, :remetente, :destinatario, :recebedor, :expedidor, :coleta, :entrega, "
                                    ":paraFora = 'T', :desde, :ctrc)",
                                    {{"filial", carga.filial}, {"servico", carga.servico},
                                     {"pagador", carga.pagador}, {"tabela", carga.tabela},
                                     {"remetente", carga.remetente}, {"destinatario", carga.destinatario},
                                     {"recebedor", carga.recebedor}, {"expedidor", carga.expedidor},
                                     {"coleta", carga.coleta}, {"entrega", carga.entrega},
                                     {"paraFora", carga.paraFora},
                                     {"desde", Clock::today().addMonths(-3)}, {"ctrc", carga.ctrc}});
}

namespace {

// `motivo` goes on after its name. It may name another route, which "ela" would mean then.
bool aceitaRota(const QString &rota, const QString &motivo)
{
    const QString pergunta = QStringLiteral("A rota %1 %2\r\nDeseja continuar com o preço e o ICMS da rota %1?");
    return Message::confirm(pergunta.arg(rota, motivo), Message::Answer::No);
}

} // namespace

bool AceitaRotaDeOutrosEstados(const QString &rota, const QString &daRota, const QString &daCarga)
{
    return aceitaRota(rota, "é de " + daRota + ", e a mercadoria vai de " + daCarga
                                + ".\r\nSe não é assim, volte e corrija a cidade.");
}

bool AceitaRotaNaoEscolhida(const QString &rota, const QVariant &certa, const QString &quemSabe)
{
    const QString outra =
        Dados->IB_Frelvano.value("select DESCRICAO from ROTA where COD_ROTA = :rota", {{"rota", certa}}).toString();
    return aceitaRota(rota, "não foi escolhida para esta carga.\r\n"
                                + (certa.isNull() ? quemSabe : "A rota dela seria " + outra + '.'));
}

void PoeCidadesPeloNome(CargaNaRota &carga, const DataSet &documento)
{
    const QString codigo = "(select coalesce((select first 1 D.COD_IBGE_CIDADE from DESTINO D "
                           "where D.CIDADE = :%1_MUNICIPIO and D.COD_UF = U.COD_UF), U.COD_UF || '00000') "
                           "from UF U where U.DESCRICAO = :%1_UF) as %1";
    QVariantMap nomes;
    for (const QString coluna : {"REMETENTE_MUNICIPIO", "REMETENTE_UF", "DESTINATARIO_MUNICIPIO", "DESTINATARIO_UF"})
        nomes[coluna] = documento.string(coluna);
    const DataRow codigos = Dados->IB_Frelvano.row(
        "select " + codigo.arg("REMETENTE") + ", " + codigo.arg("DESTINATARIO") + " from RDB$DATABASE", nomes);
    carga.coleta = codigos["REMETENTE"].toString();
    carga.entrega = codigos["DESTINATARIO"].toString();
}

RotaProposta::RotaProposta(LookupBox &rota, CodeEdit &codigo) : m_rota(rota)
{
    for (const QLineEdit *campo : std::initializer_list<const QLineEdit *>{&rota, &codigo})
        QObject::connect(campo, &QLineEdit::textEdited, &rota, [this] { Escolhe(); }); // also when it is the same again
}

void RotaProposta::Comeca(const QVariant &rota)
{
    m_inicial = m_proposta = rota;
    m_certa = {};
    m_carga = m_vista = m_escolhidaPara = {};
}

void RotaProposta::Retoma(const CargaNaRota &carga, const QVariant &recebida)
{
    m_inicial = recebida;
    m_carga = m_vista = m_escolhidaPara = carga;
    m_certa = RotaDaCarga(carga);
    const bool semPartes = carga.remetente.isNull() || carga.destinatario.isNull();
    const QVariant dela = semPartes ? recebida : m_certa;
    m_proposta = m_rota.value() == dela ? dela : QVariant();
}

void RotaProposta::Propoe(const QVariant &rota)
{
    m_rota.setValue(rota);
    m_proposta = m_rota.value();
}

bool RotaProposta::FoiEscolhida(const CargaNaRota &carga) const
{
    const CargaNaRota &antes = m_escolhidaPara;
    const bool semCidades = antes.coleta.isEmpty() || antes.entrega.isEmpty();
    const bool mesma = antes.destinatario == carga.destinatario && antes.coleta == carga.coleta
                       && antes.entrega == carga.entrega;
    return FoiEscolhida() && (semCidades || mesma);
}

void RotaProposta::Segue(const CargaNaRota &carga, const QVariant &usual)
{
    m_vista = carga;
    if (FoiEscolhida() || carga == m_carga) return;
    m_carga = carga;
    m_certa = RotaDaCarga(carga);
    const auto serve = [this](const QVariant &rota) {
        if (!rota.isNull()) m_rota.setValue(rota);
        return !rota.isNull() && !m_rota.isEmpty(); // the usual one may leave from another branch
    };
    if (!serve(m_certa) && !serve(usual) && !serve(m_inicial)) m_rota.setValue({}); // it was that of other goods
    m_proposta = m_rota.value();
}
