#include "fiscal/livros/Livro.h"

#include "app/Filial.h"
#include "app/RotinasSistema.h"
#include "app/forms/Filtros.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "report/report.h"

void CabecalhoDoLivro(Report &livro, const Periodo &periodo)
{
    const DataRow filial = LeFilial(periodo.filial);
    livro.set("lblFirma", filial["RAZAO_SOCIAL"].toString())
        .set("lblInscricao", filial["INSCRICAO"].toString())
        .set("lblCnpj", FormataCpfCnpj(filial["CNPJ"].toString()))
        .set("lblPeriodo", QString(DataParaTexto(periodo.inicio) + " até " + DataParaTexto(periodo.fim)));
    livro.name = livro.title() + u' ' + filial["APELIDO"].toString() + periodo.inicio.toString(u" dd-MM-yyyy")
                 + periodo.fim.toString(u" 'a' dd-MM-yyyy"); // the accountant gets each month's
}

TfrmLivro::TfrmLivro(const QString &titulo, const QString &semInicio, const QString &semFim)
{
    Titulo(titulo);
    BtCancelar.setText("Sair");
    Conteudo.row(edtDataInicio.label("De").required(semInicio), edtDataFim.label("Até").required(semFim));
    edtDataInicio.setDate(Periodo::MesAnterior().inicio);
    edtDataFim.setDate(Periodo::MesAnterior().fim);
}

void TfrmLivro::BtGravarClick()
{
    if (!Conteudo.accepts() || !DatasEmOrdem(edtDataInicio, edtDataFim)) return;
    const Periodo periodo = Periodo::De(edtDataInicio.date(), edtDataFim.date());
    if (!periodo.mesCompleto()
        && !Message::confirm("O período informado não corresponde\r\na um mês completo.\r\n\r\nDeseja continuar?"))
        return;
    Imprime(periodo);
}

Query &TfrmLivro::Abre(Query &consulta, const QString &sql, const Periodo &periodo)
{
    consulta.close();
    consulta.select(sql)
        .parameter("inicio", periodo.inicio)
        .parameter("fim", periodo.fim)
        .parameter("filial", periodo.filial);
    consulta.open();
    return consulta;
}

void TfrmLivro::DescreveLivros(Query &livros, const QString &tabela)
{
    livros.select("SELECT * FROM " + tabela + " where COD_FILIAL = :filial")
        .key("COD_" + tabela)
        .key("COD_FILIAL")
        .editable()
        .parameter("filial", Dados->qrFilial.value("COD_FILIAL"));
}

bool TfrmLivro::IntervaloJaGerado(Query &livros, const Periodo &periodo)
{
    livros.reopen();
    return livros.locate({{"DATA_INICIO", periodo.inicio}, {"DATA_FIM", periodo.fim}});
}

bool TfrmLivro::GeraDeNovo()
{
    return Message::confirm(
        "Já foi gerado um livro de registro com o intervalo\r\ninformado.\r\n\r\nDeseja continuar?");
}

void TfrmLivro::Registra(Query &livros, const Periodo &periodo, const QVariantMap &valores)
{
    const bool jaGerado = IntervaloJaGerado(livros, periodo);
    jaGerado ? livros.edit() : livros.insert();
    livros.set("COD_FILIAL", periodo.filial);
    livros.set("DATA_INICIO", periodo.inicio);
    livros.set("DATA_FIM", periodo.fim);
    livros.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
    livros.set("DATA_LANCAMENTO", Clock::today());
    livros.setAll(valores);
    if (jaGerado) return livros.post();
    const QString numero = livros.keys().first();
    const QVariantMap filial{{"filial", periodo.filial}};
    PostaComCodigoLivre(livros, numero, ProximoCodigo(livros.table(), numero, "where COD_FILIAL = :filial", filial));
}
