#include "issuing/Linha.h"

#include "app/DataModulo.h"
#include "base/rotinas.h"

QVariant Linha::operator[](const QString &coluna) const
{
    const auto achada = valores.find(coluna);
    if (achada == valores.end()) throw std::out_of_range("no column " + coluna.toStdString());
    return *achada;
}

int Linha::numero(const QString &coluna) const
{
    const QVariant valor = (*this)[coluna];
    return valor.typeId() == QMetaType::QString ? SoNumeros(valor.toString()).toInt() : int(valor.toLongLong());
}

Linha LeLinha(const QString &sql, const QVariantMap &valores) { return {Dados->IB_Frelvano.row(sql, valores)}; }

std::vector<Linha> LeLinhas(const QString &sql, const QVariantMap &valores)
{
    std::vector<Linha> linhas;
    for (const DataRow &linha : Dados->IB_Frelvano.rows(sql, valores)) linhas.push_back({linha});
    return linhas;
}

Linha LeFilialDeTrabalho()
{
    Dados->qrFilial.refreshRow();
    return {Dados->qrFilial.values()};
}

Linha LeParametrosCTRC()
{
    return LeLinha("select first 1 C.*, M.HAMBIENTE as HAMBIENTE_MDFE, F.CERTIFICADO_DIGITAL, "
                   "U.DESCRICAO as UF from RDB$DATABASE "
                   "left join PARAMETROS_CTRC C on 1 = 1 left join PARAMETROS_MANIFESTO M on 1 = 1 "
                   "left join FILIAL F on F.COD_FILIAL = :filial left join UF U on U.COD_UF = F.COD_UF",
                   {{"filial", Dados->qrFilial.value("COD_FILIAL")}});
}

void AlteraLinha(const QString &tabela, const QVariantMap &chave, const QVariantMap &valores)
{
    const auto igualdades = [](const QVariantMap &colunas) {
        QStringList textos;
        for (const QString &coluna : colunas.keys()) textos << coluna + " = :" + coluna;
        return textos;
    };
    QVariantMap todos = valores;
    todos.insert(chave);
    Dados->script.execute(QStringLiteral("update %1 set %2 where %3")
                              .arg(tabela, igualdades(valores).join(u", "), igualdades(chave).join(u" and ")),
                          todos);
}
