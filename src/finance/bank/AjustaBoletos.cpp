// A maintenance tool: makes the slips that invoices at the bank lack.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/TelaComum.h"
#include "finance/bank/Arrecadacao.h"
#include "ui/longrun.h"

using namespace Duplicatas;

namespace {

// Paid and cancelled invoices need none any more.
QList<Chave> enviadasSemBoleto(qint64 filial, qint64 primeira, qint64 ultima)
{
    Query duplicatas(Dados->IB_Frelvano);
    duplicatas
        .select("select COD_DUPLICATA, COD_FILIAL from DUPLICATA "
                "where COD_FILIAL = :filial and COD_DUPLICATA between :primeira and :ultima "
                "and ENVIADA_PARA_BANCO = 'T' and "
                + sqlEmAberto
                + " "
                  "and '' in (coalesce(NOSSO_NUMERO, ''), coalesce(COD_BARRA, ''), coalesce(LINHA_DIGITAVEL, '')) "
                  "order by COD_DUPLICATA")
        .parameter("filial", filial)
        .parameter("primeira", primeira)
        .parameter("ultima", ultima)
        .open();
    QList<Chave> achadas;
    for (bool mais = duplicatas.first(); mais; mais = duplicatas.next()) achadas << Chave::de(duplicatas);
    return achadas;
}

// Why the invoice got no slip; empty when it has one now.
QString geraBoleto(Chave duplicata)
{
    try {
        TDados_Arrecadacao::Gerar_Boleto_Bancario(duplicata);
        return {};
    } catch (const DatabaseError &erro) {
        if (!erro.isLocked()) throw;
        return QStringLiteral("A duplicata %1 está em uso por outro usuário").arg(duplicata.numero);
    } catch (const Recusa &recusa) {
        return recusa.message();
    } catch (const Boleto::EBrBoletoException &erro) {
        return QStringLiteral("Duplicata %1: %2").arg(duplicata.numero).arg(erro.message());
    }
}

class TfrmAjustaBoletos : public TfrmTelaComum
{
public:
    TfrmAjustaBoletos()
    {
        Titulo("Ajusta Nosso Número, Código de Barras e Linha Digitável");
        edtFilial.lists(Listas::Filiais(qrFilial), "APELIDO").required("Informe a filial");
        Conteudo
            .row(edtInicio.label("Duplicata inicial").required("Informe a duplicata inicial").columns(3),
                 edtFim.label("Duplicata final").required("Informe a duplicata final").columns(3),
                 edtFilial.label("Filial").columns(6))
            .row(lblNota.says("Gera o boleto das duplicatas em aberto que foram enviadas ao banco sem ele."))
            .row(BarraProgresso);
        Botao(btnParar.action("Parar", "parar", [] {}));
        btnParar.hide();
        FormCreate();
        edtFilial.setValue(Dados->qrFilial.value("COD_FILIAL"));
    }

    void BtGravarClick() override
    {
        if (!Conteudo.accepts()) return;
        if (edtFim.number() < edtInicio.number())
            return void(edtInicio.refuse("A numeração inicial não pode ser maior que a final"));
        const auto duplicatas = enviadasSemBoleto(edtFilial.value().toLongLong(), edtInicio.number(), edtFim.number());
        if (duplicatas.isEmpty()) return Message::warning("Nenhuma duplicata deste intervalo está sem boleto");
        QStringList recusas;
        const int geradas = Gera(duplicatas, recusas);
        const QString resumo = QStringLiteral("Boletos gerados: %1 de %2").arg(geradas).arg(duplicatas.size());
        if (geradas == duplicatas.size()) return Message::information(resumo);
        Message::warning(Message::list(QStringList(resumo) + recusas, 11));
    }

    QUERIES(qrFilial)
    CONTROLS(NumberEdit, edtInicio, edtFim)
    CONTROLS(LookupBox, edtFilial)
    CONTROLS(Label, lblNota)
    CONTROLS(ProgressBar, BarraProgresso)
    CONTROLS(Button, btnParar)

private:
    // Each slip is stored by itself: one that is refused doesn't hold up the others.
    int Gera(const QList<Chave> &duplicatas, QStringList &recusas)
    {
        LongRun corrida(*this, BarraProgresso, int(duplicatas.size()), &btnParar);
        int geradas = 0;
        for (const Chave duplicata : duplicatas) {
            if (!corrida.step()) break;
            if (const QString recusa = geraBoleto(duplicata); recusa.isEmpty()) ++geradas;
            else recusas << recusa;
        }
        return geradas;
    }
};

} // namespace

REGISTER_FORM(TfrmAjustaBoletos);
