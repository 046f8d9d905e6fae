// What clerks do to an invoice in its windows, and the rules that hold of all of them afterwards.
#pragma once

#include "../app/programa.h"

#include "base/clock.h"
#include "boleto/codigobarras.h"
#include "finance/bank/Arrecadacao.h"
#include "finance/invoices/Itens.h"

struct Fatura
{
    Duplicatas::Chave chave;

    void emite(const QList<Duplicatas::Chave> &ctrcs) const
    {
        faz("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL, CANCELADO) values (:numero, :filial, 'F')");
        for (const Duplicatas::Chave &ctrc : ctrcs) Duplicatas::IncluiCtrc(chave, ctrc, {});
        soma();
    }
    void inclui(Duplicatas::Chave ctrc) const
    {
        Duplicatas::IncluiCtrc(chave, ctrc, {});
        soma();
    }
    void tira(Duplicatas::Chave ctrc) const
    {
        Duplicatas::RetiraCtrc(chave, ctrc, {});
        soma();
    }
    void desconta() const { muda("DESCONTO = 10"); }
    void vence(const char *dia) const { muda("DATA_VENCIMENTO = '" + QString(dia) + u'\''); }
    bool recebe() const
    {
        const QVariant valor = le("select " + Duplicatas::sqlValorAPagar + " from DUPLICATA where ");
        return Duplicatas::Baixa(chave, valor.value<Money>(),
                                 {{"DATA_PAGAMENTO", Clock::today()}, {"VALOR_PAGO", valor}});
    }
    // As it stands; the number is the bank's, which takes nothing without a value.
    void remete(const QString &nossoNumero) const
    {
        const Money valor = le("select " + Duplicatas::sqlValorAPagar + " from DUPLICATA where ").value<Money>();
        if (valor <= 0) return;
        const QDate vencimento = le("select DATA_VENCIMENTO from DUPLICATA where ").toDate();
        const QString barras = Boleto::ComVencimentoEValor(QString(44, u'1'), vencimento, valor.cents());
        EXPECT_TRUE(Duplicatas::MarcaEnviada(chave, LeConvenio(1), {nossoNumero, barras}));
    }
    void estorna() const { muda("DATA_PAGAMENTO = null, VALOR_PAGO = null"); }
    void cancela() const
    {
        muda("CANCELADO = 'T', DATA_CANCELADO = '01.12.2026', MOTIVO_CANCELAMENTO = 'ERRO'");
        Duplicatas::LiberaCtrcs(chave);
    }
    void retoma() const
    {
        TransactionGuard junto(Dados->IB_Frelvano);
        muda("CANCELADO = 'F', DATA_CANCELADO = null, MOTIVO_CANCELAMENTO = ''");
        Duplicatas::RetomaCtrcs(chave);
        junto.commit();
    }
    void exclui() const { faz("delete from DUPLICATA where " + Duplicatas::daChave); }

private:
    QVariant le(const QString &sql) const
    {
        return Dados->IB_Frelvano.value(sql + Duplicatas::daChave, chave.valores());
    }
    void faz(const QString &sql) const { Dados->script.execute(sql, chave.valores()); }
    void muda(const QString &valores) const
    {
        faz("update DUPLICATA set " + valores + " where " + Duplicatas::daChave);
    }
    void soma() const
    {
        const QVariant valor =
            le("select (select coalesce(sum(C.VALOR_TOTAL), 0) from DUPLICATA_ITENS I join CTRC C "
               "on C.CODIGO = I.COD_CTRC and C.COD_FILIAL = I.COD_FILIAL_CTRC where I.COD_DUPLICATA = "
               "DUPLICATA.COD_DUPLICATA and I.COD_FILIAL_DUPLICATA = DUPLICATA.COD_FILIAL) "
               "from DUPLICATA where ");
        Dados->script.execute("update DUPLICATA set VALOR = :valor where " + Duplicatas::daChave,
                              chave.valores({{"valor", valor}}));
    }
};

// The keys of bills that name another invoice than the one in force that has them, or are on two; and of invoices that
// are paid and cancelled, were not paid in full, have another value than their bills, or than the bank that charges
// them: "CTRC|1|2".
inline QStringList FaturasErradas(Connection &banco)
{
    QStringList erradas;
    for (const DataRow &linha : banco.rows(R"(
        select 'CTRC|' || CODIGO || '|' || COD_FILIAL as LINHA from CTRC C
        where COD_DUPLICATA || '-' || COD_FILIAL_DUPLICATA is distinct from
            (select cast(list(I.COD_DUPLICATA || '-' || I.COD_FILIAL_DUPLICATA) as varchar(200)) from DUPLICATA_ITENS I
             join DUPLICATA D on D.COD_DUPLICATA = I.COD_DUPLICATA and D.COD_FILIAL = I.COD_FILIAL_DUPLICATA
             where I.COD_CTRC = C.CODIGO and I.COD_FILIAL_CTRC = C.COD_FILIAL and D.CANCELADO = 'F')
        union select 'DUPLICATA|' || COD_DUPLICATA || '|' || COD_FILIAL from DUPLICATA D
        where DATA_PAGAMENTO is not null and (CANCELADO = 'T' or VALOR_PAGO <> VALOR - coalesce(DESCONTO, 0))
            or CANCELADO = 'F' and DATA_PAGAMENTO is null and ENVIADA_PARA_BANCO = 'T'
                and cast(substring(COD_BARRA from 10 for 10) as bigint) <> 100 * (VALOR - coalesce(DESCONTO, 0))
            or CANCELADO = 'F' and VALOR <>
                (select coalesce(sum(VALOR_TOTAL), 0) from DUPLICATA_ITENS I
                 join CTRC C on C.CODIGO = I.COD_CTRC and C.COD_FILIAL = I.COD_FILIAL_CTRC
                 where I.COD_DUPLICATA = D.COD_DUPLICATA and I.COD_FILIAL_DUPLICATA = D.COD_FILIAL))"))
        erradas << linha["LINHA"].toString();
    return erradas;
}
