#include "finance/invoices/Duplicata.h"

#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "base/rotinas.h"
#include "boleto/codigobarras.h"
#include "finance/bank/Arrecadacao.h"
#include "finance/invoices/CopiaDoCliente.h"

namespace Duplicatas {

namespace {

// The server tests the state as it writes, so that no colleague gets in between.
bool alteraEmAberto(Chave duplicata, QVariantMap colunas, QStringList atribuicoes = {}, const Sql &seAinda = {})
{
    for (const QString &coluna : colunas.keys()) atribuicoes << coluna + " = :" + coluna;
    colunas.insert(seAinda.values);
    return Dados->script.executeCounting("update DUPLICATA set " + atribuicoes.join(", ") + " where " + daChave
                                             + " and " + sqlEmAberto + seAinda.text,
                                         duplicata.valores(colunas))
           > 0;
}

QVariantMap doConvenio(const DataRow &convenio)
{
    return {{"COD_CONVENIO_COBRANCA", convenio["COD_CONVENIO"]}, {"DESCONTADA_SIMPLES", convenio["TIPO_CARTEIRA"]}};
}

// Discounted, a title only moves to another wallet: its slip is still the one that the bank knows.
const QString mantemBoleto = "COD_CONVENIO_COBRANCA = :convenio or " + sqlEnviadaPeloCedente;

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

// There are two texts only, for ten and for a hundred: the server prepares each once.
void EmLotes(const QList<Chave> &chaves, const char *numero, const char *filial,
             const std::function<void(const Sql &estas)> &faz)
{
    for (qsizetype de = 0; de < chaves.size(); de += 100) {
        const QList<Chave> lote = chaves.mid(de, 100);
        QStringList uma;
        Sql estas;
        for (qsizetype i = 0; i < (lote.size() > 10 ? 100 : 10); ++i) {
            const Chave &chave = lote[std::min(i, lote.size() - 1)];
            uma << QStringLiteral("%1 = :numero%3 and %2 = :filial%3").arg(numero, filial).arg(i);
            estas.values.insert(
                {{QStringLiteral("numero%1").arg(i), chave.numero}, {QStringLiteral("filial%1").arg(i), chave.filial}});
        }
        estas.text = u'(' + uma.join(" or ") + u')';
        faz(estas);
    }
}

Money ValorAPagar(const DataSet &duplicata)
{
    return duplicata.money("VALOR") - duplicata.money("DESCONTO") + duplicata.money("MULTA") + duplicata.money("JUROS")
           + duplicata.money("OUTROS_ACESCIMOS");
}

QString SeuNumero(Chave duplicata) { return QString::number(duplicata.numero) + QString::number(duplicata.filial); }

DataRow Parametros() { return Dados->IB_Frelvano.row("select * from PARAMETROS_FATURAMENTO"); }

qint64 ProximoNumero(qint64 contador)
{
    Sql daqui;
    if (TrocaDados()) daqui = {" where COD_FILIAL = :filial", {{"filial", Dados->qrFilial.value("COD_FILIAL")}}};
    const QVariant maior =
        Dados->IB_Frelvano.value("select max(COD_DUPLICATA) from DUPLICATA" + daqui.text, daqui.values);
    return std::max(maior.toLongLong() + 1, contador);
}

void NuncaMais(Chave duplicata)
{
    if (TemBancoProprio(duplicata.filial)) return;
    Dados->IB_Frelvano.execute("update PARAMETROS_FATURAMENTO set NUM_DUPLICATA = :proximo "
                               "where coalesce(NUM_DUPLICATA, 0) < :proximo",
                               {{"proximo", duplicata.numero + 1}});
}

QList<Chave> ComNumero(qint64 numero)
{
    QList<Chave> chaves;
    if (numero != qint32(numero)) return chaves;
    Query duplicatas(Dados->IB_Frelvano);
    duplicatas.select("select COD_DUPLICATA, COD_FILIAL from DUPLICATA order by COD_FILIAL")
        .where("COD_DUPLICATA = :numero", {{"numero", numero}})
        .open();
    for (bool mais = duplicatas.first(); mais; mais = duplicatas.next()) chaves << Chave::de(duplicatas);
    return chaves;
}

QVariantMap CodigoDeBarras(const QString &barras)
{
    const QString linha = barras.isEmpty() ? QString() : Boleto::MontarLinhaDigitavel(barras);
    return {{"COD_BARRA", barras}, {"LINHA_DIGITAVEL", SoNumeros(linha)}};
}

bool MarcaEnviada(Chave duplicata, const DataRow &convenio, const DadosDoBoleto &boleto)
{
    QVariantMap colunas = doConvenio(convenio);
    colunas.insert(CodigoDeBarras(boleto.codigoBarras));
    colunas.insert({{"ENVIADA_PARA_BANCO", "T"}, {"NOSSO_NUMERO", boleto.nossoNumero}});
    return alteraEmAberto(duplicata, colunas);
}

bool CompletaPagador(const DataSet &duplicata)
{
    Query cliente(Dados->IB_Frelvano);
    cliente.select("select * from CLIENTE where COD_CLIENTE = :codigo")
        .parameter("codigo", duplicata.value("COD_CLIENTE"))
        .open();
    if (!cliente.hasRow()) return false;
    QVariantMap copia = CopiaDoCliente(cliente);
    copia.removeIf([&duplicata](const auto &uma) {
        return !duplicata.string(uma.key()).trimmed().isEmpty() || uma.value().toString().trimmed().isEmpty();
    });
    return !copia.isEmpty() && alteraEmAberto(Chave::de(duplicata), copia);
}

bool EntregaAoBanco(Chave duplicata, qint64 convenio, Entrega entrega)
{
    QVariantMap colunas = doConvenio(LeConvenio(convenio));
    colunas["ENVIADA_PARA_BANCO"] = entrega == Entrega::Enviada ? "T" : "F";
    if (entrega == Entrega::NaoEnviada) {
        colunas.insert(semBoleto);
        return alteraEmAberto(duplicata, colunas);
    }
    QStringList boleto;
    for (const QString &coluna : semBoleto.keys())
        boleto << coluna + " = iif(" + mantemBoleto + ", " + coluna + ", null)";
    return alteraEmAberto(duplicata, colunas, boleto, {{}, {{"convenio", convenio}}});
}

qint64 PerdemBoleto(const QList<Chave> &duplicatas, qint64 convenio)
{
    qint64 perdem = 0;
    EmLotes(duplicatas, "COD_DUPLICATA", "COD_FILIAL", [&](Sql estas) {
        estas.values["convenio"] = convenio;
        perdem += Dados->IB_Frelvano
                      .value("select sum(iif(" + mantemBoleto
                                 + ", 0, 1)) from DUPLICATA where "
                                   "ENVIADA_PARA_BANCO = 'T' and "
                                 + estas.text,
                             estas.values)
                      .toLongLong();
    });
    return perdem;
}

std::optional<TituloNoBanco> NoBanco(const DataSet &duplicata)
{
    const QString barras = SoNumeros(duplicata.string("COD_BARRA"));
    if (!duplicata.flag("ENVIADA_PARA_BANCO") || barras.size() != 44) return {};
    return TituloNoBanco{Boleto::VencimentoDoFator(barras.mid(5, 4), duplicata.date("DATA_VENCIMENTO")),
                         Money::fromCents(barras.mid(9, 10).toLongLong())};
}

bool Baixa(Chave duplicata, Money aPagar, const QVariantMap &pagamento)
{
    return alteraEmAberto(duplicata, pagamento, {},
                          {" and " + sqlValorAPagar + " - coalesce(OUTROS_DESCONTOS, 0) = :aPagar",
                           {{"aPagar", QVariant::fromValue(aPagar)}}});
}

// What refers to the invoice follows by the database's own rules. The bank keeps the title numbers that it was
// given; a slip that it doesn't have yet was made from the old number, and goes.
void Renumera(Chave duplicata, qint64 novoNumero)
{
    const Chave nova{novoNumero, duplicata.filial};
    if (!ComNumero(duplicata.numero).contains(duplicata)) throw Recusa("Nenhum registro encontrado");
    if (ComNumero(novoNumero).contains(nova)) throw Recusa("O número desta duplicata já está cadastrado");
    TransactionGuard junto(Dados->IB_Frelvano);
    Dados->script.execute("update DUPLICATA set COD_DUPLICATA = :novo where " + daChave,
                          duplicata.valores({{"novo", novoNumero}}));
    Dados->script.execute("update DUPLICATA set SEU_NUMERO = :seu, NOSSO_NUMERO = null, COD_BARRA = null, "
                          "LINHA_DIGITAVEL = null where "
                              + daChave + " and ENVIADA_PARA_BANCO is distinct from 'T'",
                          nova.valores({{"seu", SeuNumero(nova)}}));
    junto.commit();
}

} // namespace Duplicatas
