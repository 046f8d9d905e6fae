#include "finance/invoices/CopiaDoCliente.h"

#include "app/DataModulo.h"

namespace Duplicatas {

namespace {

// Asked for once: a forecast goes through hundreds of customers, and the states stay.
QVariant siglaDaUF(const QVariant &codigo)
{
    static QHash<qint64, QVariant> conhecidas;
    QVariant &sigla = conhecidas[codigo.toLongLong()];
    if (sigla.isNull())
        sigla = Dados->IB_Frelvano.value("select DESCRICAO from UF where COD_UF = :uf", {{"uf", codigo}});
    return sigla;
}

} // namespace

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
        copia["UF" + sufixo] = siglaDaUF(parte("COD_UF"));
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
