#include "finance/invoices/Pagador.h"

#include "app/DataModulo.h"

namespace Duplicatas {

Partes Partes::de(const DataSet &ctrc)
{
    return {.remetente = ctrc.string("COD_CLIENTE_ORIGEM"),
            .destinatario = ctrc.string("COD_CLIENTE_DESTINO"),
            .consignatario = ctrc.string("COD_CONSIGNATARIO"),
            .redespacho = ctrc.string("COD_CLIENTE_REDESPACHO"),
            .cifFob = ctrc.string("CIF_FOB"),
            .freteConsignatario = ctrc.string("CONSIGNATARIO_FRETE"),
            .faturarRedespacho = ctrc.flag("FATURAR_PARA_REDESPACHO")};
}

QString Pagador(const Partes &ctrc)
{
    if (!ctrc.consignatario.isEmpty() && ctrc.freteConsignatario != u"C") return ctrc.consignatario;
    if (ctrc.faturarRedespacho && !ctrc.redespacho.isEmpty()) return ctrc.redespacho;
    return ctrc.cifFob == u"C" ? ctrc.remetente : ctrc.cifFob == u"F" ? ctrc.destinatario : QString();
}

std::optional<Papel> OutroPagador(const Partes &ctrc, const QString &cliente, bool todoConsignatario)
{
    const auto outro = [&cliente](const QString &parte) { return !parte.isEmpty() && parte != cliente; };
    if (ctrc.faturarRedespacho && outro(ctrc.redespacho)) return Papel::Redespacho;
    if (outro(ctrc.consignatario) && (todoConsignatario || ctrc.freteConsignatario != u"C"))
        return Papel::Consignatario;
    if (ctrc.faturarRedespacho || !ctrc.consignatario.isEmpty()) return {};
    if (ctrc.cifFob == u"C" && ctrc.remetente != cliente) return Papel::Cif;
    if (ctrc.cifFob == u"F" && ctrc.destinatario != cliente) return Papel::Fob;
    return {};
}

QVariantMap EnderecosDoCliente(const DataSet &cliente)
{
    QVariantMap copia{{"TELEFONE", cliente.value("TELEFONE1")}};
    for (const auto &[dele, dela] : {std::pair{"ENDERECO_ENTREGA_", ""}, {"ENDERECO_COBRANCA_", "_COBRANCA"}}) {
        const QString prefixo = QLatin1String(dele), sufixo = QLatin1String(dela);
        const auto parte = [&](const char *nome) { return cliente.value(prefixo + nome); };
        const QStringList rua{parte("LOGRADOURO").toString(), parte("NUMERO").toString(),
                              parte("COMPLEMENTO").toString()};
        copia["ENDERECO" + sufixo] = rua.join(u' ');
        for (const char *nome : {"BAIRRO", "CIDADE", "CEP"}) copia[nome + sufixo] = parte(nome);
        copia["UF" + sufixo] = Dados->IB_Frelvano.value("select DESCRICAO from UF where COD_UF = :uf",
                                                        {{"uf", parte("COD_UF")}});
    }
    return copia;
}

QVariantMap CopiaDoCliente(const DataSet &cliente)
{
    QVariantMap copia = EnderecosDoCliente(cliente);
    for (const char *coluna : {"COD_CLIENTE", "CNPJ", "INSCRICAO"}) copia[coluna] = cliente.value(coluna);
    copia["NOME_CLIENTE"] = cliente.value("RAZAOSOCIAL");
    return copia;
}

} // namespace Duplicatas
