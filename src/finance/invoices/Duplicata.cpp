#include "finance/invoices/Duplicata.h"

#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "base/rotinas.h"

namespace Duplicatas {

namespace {

// The server tests the state as it writes, so that no colleague gets in between.
bool alteraEmAberto(Chave duplicata, const QVariantMap &colunas)
{
    QStringList atribuicoes;
    for (const QString &coluna : colunas.keys()) atribuicoes << coluna + " = :" + coluna;
    return Dados->script.execute("update DUPLICATA set " + atribuicoes.join(", ") + " where " + daChave
                                     + " and DATA_PAGAMENTO is null and CANCELADO is distinct from 'T'",
                                 duplicata.valores(colunas))
           > 0;
}

} // namespace

Chave Chave::de(const DataSet &linha, const char *numero, const char *filial)
{
    return {linha.integer(QLatin1String(numero)), linha.integer(QLatin1String(filial))};
}

QVariantMap Chave::valores(QVariantMap outros) const
{
    outros.insert({{"numero", numero}, {"filial", filial}});
    return outros;
}

Money ValorAPagar(const DataSet &duplicata)
{
    return duplicata.money("VALOR") - duplicata.money("DESCONTO") + duplicata.money("MULTA") + duplicata.money("JUROS")
           + duplicata.money("OUTROS_ACESCIMOS");
}

QString SeuNumero(Chave duplicata) { return QString::number(duplicata.numero) + QString::number(duplicata.filial); }

QVariantMap Parametros() { return Dados->IB_Frelvano.row("select * from PARAMETROS_FATURAMENTO"); }

qint64 ProximoNumero()
{
    return std::max(ProximoCodigo("DUPLICATA", "COD_DUPLICATA"), Parametros().value("NUM_DUPLICATA").toLongLong());
}

QList<Chave> ComNumero(qint64 numero)
{
    QList<Chave> chaves;
    if (numero != qint32(numero)) return chaves;
    Query duplicatas(Dados->IB_Frelvano);
    duplicatas.select("select COD_DUPLICATA, COD_FILIAL from DUPLICATA order by COD_FILIAL")
        .where("COD_DUPLICATA = :numero", {{"numero", numero}}).open();
    for (bool mais = duplicatas.first(); mais; mais = duplicatas.next()) chaves << Chave::de(duplicatas);
    return chaves;
}

bool MarcaEnviada(Chave duplicata, qint64 convenio, const DadosDoBoleto &boleto)
{
    return alteraEmAberto(duplicata, {{"ENVIADA_PARA_BANCO", "T"},
                                      {"COD_CONVENIO_COBRANCA", convenio},
                                      {"NOSSO_NUMERO", boleto.nossoNumero},
                                      {"COD_BARRA", boleto.codigoBarras},
                                      {"LINHA_DIGITAVEL", SoNumeros(boleto.linhaDigitavel)}});
}

bool EntregaAoBanco(Chave duplicata, qint64 convenio, Entrega entrega)
{
    const QVariant carteira = Dados->IB_Frelvano.value(
        "select TIPO_CARTEIRA from CONVENIO_COBRANCA where COD_CONVENIO = :convenio", {{"convenio", convenio}});
    QVariantMap colunas{{"DESCONTADA_SIMPLES", carteira}};
    if (entrega != Entrega::PorRemessa) {
        colunas["COD_CONVENIO_COBRANCA"] = convenio;
        colunas["ENVIADA_PARA_BANCO"] = entrega == Entrega::Enviada ? "T" : "F";
    }
    if (entrega == Entrega::NaoEnviada)
        colunas.insert({{"NOSSO_NUMERO", {}}, {"COD_BARRA", {}}, {"LINHA_DIGITAVEL", {}}});
    return alteraEmAberto(duplicata, colunas);
}

bool Baixa(Chave duplicata, const QVariantMap &pagamento) { return alteraEmAberto(duplicata, pagamento); }

// What refers to the invoice follows by the database's own rules. The bank keeps the title numbers that it was
// given; a slip that it doesn't have yet was made from the old number, and goes.
void Renumera(Chave duplicata, qint64 novoNumero)
{
    const Chave nova{novoNumero, duplicata.filial};
    if (!ComNumero(duplicata.numero).contains(duplicata)) throw Recusa("Nenhum registro encontrado");
    if (ComNumero(novoNumero).contains(nova)) throw Recusa("O número desta duplicata já esta cadastrada");
    TransactionGuard junto(Dados->IB_Frelvano);
    Dados->script.execute("update DUPLICATA set COD_DUPLICATA = :novo where " + daChave,
                          duplicata.valores({{"novo", novoNumero}}));
    Dados->script.execute("update DUPLICATA set SEU_NUMERO = :seu, NOSSO_NUMERO = null, COD_BARRA = null, "
                          "LINHA_DIGITAVEL = null where " + daChave + " and ENVIADA_PARA_BANCO is distinct from 'T'",
                          nova.valores({{"seu", SeuNumero(nova)}}));
    junto.commit();
}

} // namespace Duplicatas
