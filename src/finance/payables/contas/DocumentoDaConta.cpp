#include "finance/payables/contas/DocumentoDaConta.h"

#include "app/DataModulo.h"
#include "base/rotinas.h"
#include "boleto/codigobarras.h"

namespace {

bool ehBoleto(const QString &codigo) // of a bank; an NF-e's key has as many digits
{
    return codigo.size() == 44 && Boleto::SoDigitos(codigo) && codigo[0] != u'8' && codigo[3] == u'9'
           && codigo[4] == Boleto::CalcularDigitoCodigoBarras(QString(codigo).remove(4, 1));
}

QString codigoDaLinha(const QString &n)
{
    if (n.size() == 47) return n.left(4) + n.mid(32) + n.mid(4, 5) + n.mid(10, 10) + n.mid(21, 10);
    if (n.size() == 48) return n.left(11) + n.mid(12, 11) + n.mid(24, 11) + n.mid(36, 11); // of water and light
    return n;
}

// A slip's bar code, also where its longer line was typed; of another document's number the digits: "NF 077" is 77.
QString codigoDo(const QString &numero)
{
    const QString n = SoNumeros(numero), codigo = codigoDaLinha(n);
    if (ehBoleto(codigo) || (n.size() == 48 && n[0] == u'8')) return codigo;
    for (const int digitos : {47, 44}) // read in behind the nota's number, which stood there already
        if (const QString dele = codigoDaLinha(n.right(digitos)); n.size() > digitos && ehBoleto(dele)) return dele;
    return codigo.size() == 44 ? codigo : TiraZerosEsquerda(n);
}

// Zero: another document, or one that names no amount.
Money valorDoBoleto(const QString &codigo)
{
    if (ehBoleto(codigo)) return Money::fromCents(codigo.mid(9, 10).toLongLong());
    const bool ehGuia = codigo.size() == 44 && Boleto::SoDigitos(codigo) && codigo[0] == u'8'
                        && (codigo[2] == u'6' || codigo[2] == u'8'); // of a tax or of water and light, in reais
    return ehGuia ? Money::fromCents(codigo.mid(4, 11).toLongLong()) : Money();
}

// By its code, a bank's slip may be of less, or be due earlier.
bool confereComOBoleto(Edit &numero, const QString &codigo, Money valor, QDate vencimento)
{
    if (!ehBoleto(codigo)) return true;
    const QDate vence = Boleto::VencimentoDoFator(codigo.mid(5, 4), vencimento);
    // Of a weekend it is paid after it, be that Carnival's. Of any other day the next one is late, and costs the fine:
    // slips of 30 and 60 days don't fall due on one day of each month.
    const int folga = vence.dayOfWeek() > Qt::Friday ? 4 : 0;
    const Money dele = valorDoBoleto(codigo);
    QStringList outros;
    if (!dele.isZero() && dele < valor) outros << "é de " + dele.toText(); // for less, there is mostly a discount
    if (vence.isValid() && vence.addDays(folga) < vencimento) outros << "vence em " + DataParaTexto(vence);
    return outros.isEmpty()
           || numero.confirm("Pelo código de barras, este boleto " + outros.join(" e ") + "\r\n\r\nDeseja continuar?");
}

} // namespace

bool MesmoBoleto(const QString &um, const QString &outro)
{
    const QString codigo = codigoDo(um); // one reads it, another types it
    return codigo == codigoDo(outro) && !valorDoBoleto(codigo).isZero();
}

// What two clerks type is paid twice. A slip is known by its code alone, for one of them may have taken the discount
// off or gone by Monday; who shares it out among several accounts stays within its amount. One may also have typed it
// from the nota, before its slip came; but two equal rents get their slips one after the other.
QList<DataRow> ContasDoDocumento(const QString &numero, Money valor, QDate vencimento, const QVariant &fornecedor,
                                 const QVariant &conta)
{
    const QString codigo = codigoDo(numero); // one reads it, another types it
    const Money doBoleto = valorDoBoleto(codigo);
    QList<DataRow> iguais = Dados->IB_Frelvano.rows(
        "select C.CODIGO, C.COD_FILIAL, C.DATA_REALIZADO, C.CODIGO_DE_BARRAS, C.VALOR_A_PAGAR, "
        "iif(C.VALOR_A_PAGAR = :valor and C.DATA_VENCIMENTO = :vencimento and C.FORNECEDOR_CNPJ = :fornecedor "
        "and not exists (select 1 from CONTAS_FINANCEIRO ESTA where ESTA.CODIGO = :conta), 1, 0) as PARECIDA "
        "from FILIAL join CONTAS_FINANCEIRO C on C.COD_FILIAL = FILIAL.COD_FILIAL "
        "and C.DATA_VENCIMENTO between cast(:vencimento as date) - 31 and cast(:vencimento as date) + 31 "
        "where (C.CODIGO_DE_BARRAS <> '' or C.VALOR_A_PAGAR = :valor) and C.TABELA_RELACIONADA = 'CONTAS_PAGAR' "
        "and C.CODIGO is distinct from :conta "
        + QString(doBoleto.isZero()
                      ? "and C.VALOR_A_PAGAR = :valor and C.DATA_VENCIMENTO = :vencimento "
                        "and coalesce(C.FORNECEDOR_CNPJ, :fornecedor, '') "
                        "= coalesce(:fornecedor, C.FORNECEDOR_CNPJ, '') "
                      : "")
        + "order by C.DATA_REALIZADO desc nulls last",
        {{"valor", QVariant::fromValue(valor)}, {"vencimento", vencimento}, {"fornecedor", fornecedor},
         {"conta", conta}});
    iguais.removeIf([&](const DataRow &uma) {
        const QString dela = codigoDo(uma["CODIGO_DE_BARRAS"].toString());
        if (dela == codigo) return codigo.isEmpty();
        const Money doDela = valorDoBoleto(dela);
        const bool soUmTemBoleto = doDela.isZero() != doBoleto.isZero();
        return !soUmTemBoleto || uma["PARECIDA"].toInt() == 0 || valor + valor <= std::max(doDela, doBoleto);
    });
    Money soma = valor;
    for (const DataRow &uma : std::as_const(iguais)) soma += uma["VALOR_A_PAGAR"].value<Money>();
    return !doBoleto.isZero() && soma <= doBoleto ? QList<DataRow>() : iguais;
}

bool AceitaDocumento(Edit &numero, Money valor, QDate vencimento, const QVariant &fornecedor, const QVariant &conta)
{
    if (!confereComOBoleto(numero, codigoDo(numero.text()), valor, vencimento)) return false;
    const QList<DataRow> iguais = ContasDoDocumento(numero.text(), valor, vencimento, fornecedor, conta);
    if (iguais.isEmpty()) return true;
    const DataRow &outra = iguais.first();
    const QDate paga = outra["DATA_REALIZADO"].toDate();
    return numero.confirm("Parece que esta conta já foi lançada: é a de código " + outra["CODIGO"].toString()
                          + " da filial " + outra["COD_FILIAL"].toString()
                          + (paga.isNull() ? QString() : ", paga em " + DataParaTexto(paga))
                          + ".\r\n\r\nDeseja gravar esta também?");
}
