#include "escritorio.h"

#include "app/DataModulo.h"
#include "app/forms/ModeloPesquisa.h"
#include "report/preview/dadosrelatorio.h"

#include <QAction>

Escritorio::Escritorio()
{
    TDadosRelatorio::programa().mostra = [this](TfrmVisualizarRelatorio &janela) {
        impressos.push_back(janela.Relatorio.document());
    };
}

Escritorio::~Escritorio() { TDadosRelatorio::programa().mostra = {}; }

void Escritorio::aciona(const QString &entrada, const Tela::Passos &passos)
{
    conversa.ouvido = {entrada};
    impressos.clear();
    Tela::faz(
        [&] {
            if (auto *botao = m_principal.findChild<QAbstractButton *>(entrada)) botao->click();
            else if (auto *item = m_principal.findChild<QAction *>(entrada)) item->trigger();
        },
        passos);
}

void Escritorio::cadastra(const QString &entrada, const Tela::Valores &valores)
{
    abre(entrada, [&](Tela tela) { tela.novo().digita(valores).grava(); });
}

void Escritorio::trabalhaNa(int filial)
{
    conversa.ouvido = {"Alterar Filial"};
    Tela::faz([&] { m_principal.AlteraFilial(); }, {[&](Tela tela) { tela.digita({{"edtFilial", filial}}).grava(); }});
}

QVariant Escritorio::consulta(const QString &sql, const QVariantMap &valores)
{
    return Dados->IB_Frelvano.value(sql, valores);
}

QList<qint64> Escritorio::numeros(const QString &sql, const QVariantMap &valores)
{
    QList<qint64> todos;
    for (const DataRow &linha : Dados->IB_Frelvano.rows(sql, valores)) todos << linha.first().toLongLong();
    return todos;
}

void Escritorio::exige(const QString &sql, qint64 numero, const QString &senao)
{
    if (consulta("select 1 from " + sql, {{"numero", numero}}).isNull()) Conversa::falha(senao);
}

void Escritorio::exigeCtrc(const QString &condicao, qint64 numero, const QString &senao)
{
    const QString filial = Dados->qrFilial.string("COD_FILIAL");
    exige("CTRC where CODIGO = :numero and COD_FILIAL = " + filial + " and " + condicao, numero, senao);
}

Tela::Passo Escritorio::confirma()
{
    return [](Tela dialogo) { dialogo.grava(); };
}

Tela::Passo Escritorio::justifica(const QString &motivo)
{
    return [motivo](Tela dialogo) { dialogo.digita({{"mmJustificativa", motivo}}).grava(); };
}

Tela::Passo Escritorio::pesquisa(const QString &coluna, const QVariant &valor)
{
    return [=](Tela lista) {
        if (!lista.como<TfrmModeloPesquisa>().TbPrincipal.locate(coluna, valor))
            Conversa::falha("A pesquisa não tem " + valor.toString());
        lista.grava();
    };
}
