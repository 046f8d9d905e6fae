// From the bills to the money.
#include "escritorio.h"

#include "base/clock.h"

QList<qint64> Escritorio::fatura(QDate de, QDate ate)
{
    const qint64 ultima = consulta("select max(COD_DUPLICATA) from DUPLICATA").toLongLong();
    abre("Faturamento.Duplicatas.PrevisaoGeracaoDeDuplicatas", [&](Tela previsao) {
        previsao.digita({{"edtDataInicio", de}, {"edtDatafim", ate}}).grava().aperta("btnFaturar");
    });
    return numeros("select COD_DUPLICATA from DUPLICATA where COD_DUPLICATA > :ultima order by 1", {{"ultima", ultima}});
}

void Escritorio::recebe(qint64 duplicata)
{
    abre("Faturamento.Duplicatas.Baixar", [&](Tela baixa) {
        baixa.digita({{"edtDataPagamento", Clock::today()},
                      {"edtFormaPagamento", 3},
                      {"edtLocalPagamento", 1},
                      {"edtNumero", duplicata}});
        baixa.grava();
    });
    exige("DUPLICATA where COD_DUPLICATA = :numero and DATA_PAGAMENTO is not null", duplicata,
          "A duplicata não foi baixada");
}

void Escritorio::cancelaDuplicata(qint64 duplicata, const QString &motivo)
{
    aciona("Faturamento.Duplicatas.Cancelar",
           {pesquisa("COD_DUPLICATA", duplicata), [&](Tela tela) { tela.grava({justifica(motivo)}); }});
    exige("DUPLICATA where COD_DUPLICATA = :numero and CANCELADO = 'T'", duplicata, "A duplicata não foi cancelada");
}
