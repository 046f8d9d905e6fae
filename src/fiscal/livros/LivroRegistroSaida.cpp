// The book of exits: the bills of the branch's series, on pages that go on from the book before. While a book is
// recorded, the bills of its period can't be changed.
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "data/memorytable.h"
#include "fiscal/arquivos/Geracao.h"
#include "fiscal/livros/Livro.h"
#include "report/preview/dadosrelatorio.h"

namespace {

// Of the numbers between the first and the last of these, those that the branch owes a bill and that aren't here.
QList<qint64> Faltam(const QList<qint64> &numeros, const Periodo &periodo)
{
    QList<qint64> todos;
    for (const DataRow &um : Dados->IB_Frelvano.rows(
             "select NUMERO from NUMEROS_DA_FILIAL(:filial, :menor, :maior) order by NUMERO",
             {{"filial", periodo.filial}, {"menor", numeros.first()}, {"maior", numeros.last()}}))
        if (const qint64 numero = um["NUMERO"].toLongLong(); !std::ranges::binary_search(numeros, numero))
            todos << numero;
    return todos;
}

// The branch's last bill before this one, where that is of the same series: a number between two months is in neither.
QVariant NumeroAnterior(qint64 numero, const Periodo &periodo)
{
    return Dados->IB_Frelvano.value(
        "select iif(A.SERIE_CTRC = C.SERIE_CTRC, A.CODIGO, null) from CTRC C "
        "join CTRC A on A.COD_FILIAL = C.COD_FILIAL and A.CODIGO = "
        "(select max(CODIGO) from CTRC where COD_FILIAL = :filial and CODIGO < :numero) "
        "where C.CODIGO = :numero and C.COD_FILIAL = :filial",
        {{"numero", numero}, {"filial", periodo.filial}});
}

// Today's or, of days when the branch didn't have it yet, the last one of those.
QVariant SerieDoLivro(const Periodo &periodo)
{
    const QVariant atual = Dados->tbParametro_CTRC.value("SERIE_CTRC");
    QVariantMap valores = periodo.parametros();
    valores["atual"] = atual;
    const QVariant serie = Dados->IB_Frelvano.value(
        "select first 1 C.SERIE_CTRC from CTRC C where" + conhecimentosDoPeriodo
            + "order by iif(C.SERIE_CTRC = :atual, 0, 1), C.DATA_EMISSAO desc, C.CODIGO desc", valores);
    return serie.isNull() ? atual : serie;
}

bool SoConferencia(const QString &motivo = {}) // always false
{
    Message::information(motivo + "O livro de Registro não será gerado pelo sistema.\r\n"
                                  "Mas a impressão será realizada para a conferência");
    return false;
}

} // namespace

class TfrmNumPagLivro : public TfrmTelaComum
{
public:
    // Nothing when it is cancelled.
    static std::optional<int> Pergunta(qint64 proposta)
    {
        TfrmNumPagLivro dialogo;
        dialogo.edtNumPagina.setText(QString::number(proposta));
        return dialogo.exec() == Accepted ? std::optional(dialogo.edtNumPagina.text().toInt()) : std::nullopt;
    }

    TfrmNumPagLivro()
    {
        Titulo("Ficamos na dúvida...");
        Conteudo.row(lblPergunta.says("Qual foi o número da última página\ndo livro de registro?"))
            .row(edtNumPagina.width(8));
        FormCreate();
    }

    void BtGravarClick() override
    {
        bool inteiro = false;
        const int pagina = edtNumPagina.text().toInt(&inteiro);
        if (edtNumPagina.text().trimmed().isEmpty()) edtNumPagina.refuse("ops.. Informe o número da pagina");
        else if (!inteiro || pagina < 0) edtNumPagina.refuse("ops.. O número da página não é válido");
        else accept();
    }

    CONTROLS(Label, lblPergunta)
    CONTROLS(Edit, edtNumPagina)
};

class TfrmLivroRegistroSaida : public TfrmLivro
{
public:
    TfrmLivroRegistroSaida()
        : TfrmLivro("Livro de Registros de Saídas", "informe a data inicial ", "Informe a data final")
    {
        DescreveLivros(qrLivros, "LIVRO_REGISTRO_SAIDA");
        Conteudo.row(BarraProgresso);
        BarraProgresso.hide();
        FormCreate();
    }

    QUERIES(qrRelatorio, qrLivros, qrSituacaoCTRC)
    CONTROLS(ProgressBar, BarraProgresso)

protected:
    void Imprime(const Periodo &periodo) override;

private:
    std::optional<int> PaginaInicial(const Periodo &periodo); // the last page of the book before; nothing: given up
    // False, and says why.
    bool PodeRegistrar(const Periodo &periodo, const QVariant &serie);
    // The same of the numbers, where one is missing; `registra` is the answer so far.
    bool SequenciaServe(MemoryTable &faltando, const Periodo &periodo, bool registra);
    QList<qint64> Numeros();                                  // of the book's bills, the lowest first
    void ListaFaltando(MemoryTable &lista, const QList<qint64> &numeros, const Periodo &periodo);
    void GravaLivroSaida(const Periodo &periodo, int ultimaPagina);
};
REGISTER_FORM(TfrmLivroRegistroSaida);

void TfrmLivroRegistroSaida::Imprime(const Periodo &periodo)
{
    const std::optional<int> paginaInicial = PaginaInicial(periodo);
    if (!paginaInicial) return;
    const QVariant serie = SerieDoLivro(periodo);
    qrRelatorio.parameter("serie", serie);
    Abre(qrRelatorio, R"(
        select C.CODIGO, C.SERIE_CTRC, extract(day from C.DATA_EMISSAO) as DIA, C.COD_CFOP,)"
        + valoresDoConhecimento + R"(,
               iif(C.CANCELADO = 'T', iif(C.RECUSA_SEFAZ = 'D', 'Denegado', 'Cancelado'), C.OBS_LIVRO_REGISTRO) as OBS
        from CTRC C where C.SERIE_CTRC = :serie and)" + conhecimentosDoPeriodo + "order by C.CODIGO + 0 desc", periodo);

    MemoryTable cdsCtrcFaltando;
    const bool registra = SequenciaServe(cdsCtrcFaltando, periodo, PodeRegistrar(periodo, serie));
    if (registra) { // its days are closed before it is drawn: nobody changes a bill while the pages are looked at
        Registra(qrLivros, periodo, {{"NUM_PAGINA_INICIAL", *paginaInicial}});
        qrRelatorio.reopen();
    }

    Report livro("fiscal/livro_saidas");
    CabecalhoDoLivro(livro.data(qrRelatorio).show("ppNaoRegistrado", !registra), periodo);
    livro.setFirstPage(*paginaInicial + 1);
    Document folhas = TDadosRelatorio::Prepara(livro);
    const int ultimaPagina = *paginaInicial + folhas.pageCount();
    // The next book begins after it, also when the program ends while the pages are looked at.
    if (registra) Registra(qrLivros, periodo, {{"NUM_PAGINA_FINAL", ultimaPagina}});
    TDadosRelatorio::Mostra(std::move(folhas));
    if (cdsCtrcFaltando.fetchedRows() > 0) {
        Report faltando("fiscal/ctrc_faltando");
        VisualizarRelatorio(faltando.data(cdsCtrcFaltando), true,
                            "Relação de CTe faltado para o livro de registo de saída", {});
    }
    if (registra) GravaLivroSaida(periodo, ultimaPagina);
}

std::optional<int> TfrmLivroRegistroSaida::PaginaInicial(const Periodo &periodo)
{
    if (!IntervaloJaGerado(qrLivros, periodo)) // those before one that begins with page 1, as for a new year, are bound
        return Dados->IB_Frelvano.value("select max(NUM_PAGINA_FINAL) from LIVRO_REGISTRO_SAIDA L "
                                        "where COD_FILIAL = :filial and not exists (select * from LIVRO_REGISTRO_SAIDA "
                                        "where COD_FILIAL = L.COD_FILIAL and NUM_PAGINA_INICIAL = 0 "
                                        "and COD_LIVRO_REGISTRO_SAIDA > L.COD_LIVRO_REGISTRO_SAIDA)",
                                        {{"filial", periodo.filial}}).toInt();
    if (!Message::confirm("Já foi gerado um livro de registro com o intervalo\r\ninformado\r\n\r\nDeseja continuar?"))
        return {};
    const int registrada = int(qrLivros.integer("NUM_PAGINA_INICIAL"));
    return TfrmNumPagLivro::Pergunta(registrada).value_or(registrada);
}

// A recorded book closes its days to new bills, and stands for all that it had.
bool TfrmLivroRegistroSaida::PodeRegistrar(const Periodo &periodo, const QVariant &serie)
{
    if (periodo.fim >= Clock::today()) return SoConferencia("O período ainda não terminou.\r\n\r\n");
    Geracao naSefaz;
    naSefaz.confereProtocolos(periodo);
    if (!naSefaz.pendencias.isEmpty()
        && !Message::confirm(naSefaz.pendencias.join("\r\n")
                             + "\r\n\r\nDepois de registrado o livro, estes CTRC não podem mais ser corrigidos.\r\n"
                               "Deseja registrá-lo assim mesmo?", Message::Answer::No))
        return SoConferencia();
    QVariantMap valores = periodo.parametros();
    valores["serie"] = serie;
    const int deOutraSerie = Dados->IB_Frelvano.value(
        "select count(*) from CTRC C where C.SERIE_CTRC is distinct from :serie and" + conhecimentosDoPeriodo,
        valores).toInt();
    return deOutraSerie == 0
           || Message::confirm(QStringLiteral("Conhecimentos deste período de outra série, que não entram neste "
                                              "livro: %1.\r\nPara ter todos, imprima em separado os dias de cada série."
                                              "\r\n\r\nDeseja registrar o livro sem eles?").arg(deOutraSerie),
                               Message::Answer::No)
           || SoConferencia();
}

bool TfrmLivroRegistroSaida::SequenciaServe(MemoryTable &faltando, const Periodo &periodo, bool registra)
{
    QList<qint64> numeros = Numeros();
    if (numeros.isEmpty()) return registra;
    if (const QVariant anterior = NumeroAnterior(numeros.first(), periodo); !anterior.isNull())
        numeros.prepend(anterior.toLongLong());
    if (numeros.last() - numeros.first() < numeros.size()) return registra;
    const QList<qint64> faltam = Faltam(numeros, periodo);
    if (faltam.isEmpty()) return registra;
    using Message::Answer;
    if (registra && Answer::Yes != Message::show({Message::Kind::Warning,
            "A numeração dos CTRC parece não estar na sequência correta\r\nPode estar faltando alguma numeração de CTRC"
            "\r\n\r\nDeseja Gerar o Livro de Registro de Saída assim mesmo?", {Answer::Yes, Answer::No}, Answer::No}))
        registra = SoConferencia();
    if (Message::confirm("Deseja que o sistema gere a lista de ctrc que estão faltando?"))
        ListaFaltando(faltando, faltam, periodo);
    return registra;
}

QList<qint64> TfrmLivroRegistroSaida::Numeros()
{
    QList<qint64> numeros;
    for (bool mais = qrRelatorio.first(); mais; mais = qrRelatorio.next())
        numeros.prepend(qrRelatorio.integer("CODIGO"));
    return numeros;
}

// A missing number may be a bill of another month or series, or none at all.
void TfrmLivroRegistroSaida::ListaFaltando(MemoryTable &lista, const QList<qint64> &numeros, const Periodo &periodo)
{
    qrSituacaoCTRC.close();
    qrSituacaoCTRC.select(R"(
        select C.CODIGO, C.DATA_CADASTRO, C.DATA_EMISSAO, U.NOME as USUARIO,
               cast(left(C.OBS, 60) as varchar(60)) as OBS,
               coalesce(cast(CTRC_MANIFESTADO_EM(C.CODIGO, C.COD_FILIAL) as varchar(20)),
                        'Não Manifestado') as MANIFESTO,
               iif(C.DATA_IMPRESSAO is null, 'Não Impresso', null) as IMPRESSAO
        from CTRC C left join USUARIO U on U.COD_USUARIO = C.COD_USUARIO
        where C.COD_FILIAL = :filial and C.CODIGO between :menor and :maior order by C.CODIGO)")
        .parameter("filial", periodo.filial).parameter("menor", numeros.first()).parameter("maior", numeros.last());
    qrSituacaoCTRC.open();
    lista.copyStructure(qrSituacaoCTRC);

    LongRun corrida(*this, BarraProgresso, int(numeros.size()), &BtCancelar);
    for (const qint64 numero : numeros) {
        if (!corrida.step()) break;
        while (qrSituacaoCTRC.integer("CODIGO") < numero && qrSituacaoCTRC.next()) {}
        QVariantMap situacao = {{"CODIGO", numero}};
        if (qrSituacaoCTRC.integer("CODIGO") == numero)
            for (const Column &coluna : lista.columns()) situacao[coluna.name] = qrSituacaoCTRC.value(coluna.name);
        lista.append(situacao);
    }
    BarraProgresso.hide();
}

void TfrmLivroRegistroSaida::GravaLivroSaida(const Periodo &periodo, int ultimaPagina)
{
    const std::optional<int> informada = TfrmNumPagLivro::Pergunta(ultimaPagina);
    if (!informada)
        Message::information(QStringLiteral("Como você não informou o número da pagina\r\n"
                                            "vamos colocar o número %1 como sendo a última folha").arg(ultimaPagina));
    Registra(qrLivros, periodo, {{"NUM_PAGINA_FINAL", informada.value_or(ultimaPagina)},
                                 {"HORA_LACAMENTO", Clock::now().time()},
                                 {"COMPUTADOR_LANCAMENTO", PegaServidorLogon()}});
}
