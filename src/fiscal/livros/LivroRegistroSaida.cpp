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

// The numbers between the first and the last of the book that the branch should have used, and that aren't in it.
QList<qint64> Faltam(const QList<qint64> &numeros, const Periodo &periodo)
{
    QList<qint64> todos;
    if (numeros.isEmpty() || numeros.last() - numeros.first() < numeros.size()) return todos;
    for (const DataRow &um :
         Dados->IB_Frelvano.rows("select NUMERO from NUMEROS_DA_FILIAL(:filial, :menor, :maior) order by NUMERO",
                                 {{"filial", periodo.filial}, {"menor", numeros.first()}, {"maior", numeros.last()}}))
        if (const qint64 numero = um["NUMERO"].toLongLong(); !std::ranges::binary_search(numeros, numero))
            todos << numero;
    return todos;
}

bool SoConferencia(const QString &motivo = {}) // always false
{
    Message::information(motivo
                         + "O livro de registro não será gerado pelo sistema,\r\n"
                           "mas a impressão será realizada para a conferência.");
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
        if (edtNumPagina.text().trimmed().isEmpty()) edtNumPagina.refuse("Ops... Informe o número da página");
        else if (!inteiro || pagina < 0) edtNumPagina.refuse("Ops... O número da página não é válido");
        else accept();
    }

    CONTROLS(Label, lblPergunta)
    CONTROLS(Edit, edtNumPagina)
};

class TfrmLivroRegistroSaida : public TfrmLivro
{
public:
    TfrmLivroRegistroSaida()
        : TfrmLivro("Livro de Registros de Saídas", "Informe a data inicial", "Informe a data final")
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
    std::optional<int> PaginaInicial(const Periodo &periodo);    // the last page of the book before; nothing: given up
    bool PodeRegistrar(const Periodo &periodo, bool faltaAlgum); // false, and says why
    QList<qint64> Numeros();                                     // of the book's bills, the lowest first
    void ListaFaltando(MemoryTable &lista, const QList<qint64> &numeros, const Periodo &periodo);
    void GravaLivroSaida(const Periodo &periodo, int ultimaPagina);
};
REGISTER_FORM(TfrmLivroRegistroSaida);

void TfrmLivroRegistroSaida::Imprime(const Periodo &periodo)
{
    const std::optional<int> paginaInicial = PaginaInicial(periodo);
    if (!paginaInicial) return;
    qrRelatorio.parameter("serie", Dados->tbParametro_CTRC.value("SERIE_CTRC"));
    Abre(qrRelatorio,
         R"(
        select C.CODIGO, C.SERIE_CTRC, extract(day from C.DATA_EMISSAO) as DIA, C.COD_CFOP,)"
             + valoresDoConhecimento + R"(,
               iif()"
             + EstaCancelado("C") + R"(, iif(C.RECUSA_SEFAZ = 'D', 'Denegado', 'Cancelado'),
                   C.OBS_LIVRO_REGISTRO) as OBS
        from CTRC C where C.SERIE_CTRC = :serie and)"
             + conhecimentosDoPeriodo + "order by C.CODIGO + 0 desc",
         periodo);

    const QList<qint64> faltam = Faltam(Numeros(), periodo);
    const bool registra = PodeRegistrar(periodo, !faltam.isEmpty());
    MemoryTable cdsCtrcFaltando;
    if (!faltam.isEmpty() && Message::confirm("Deseja que o sistema gere a lista dos CTRCs que estão faltando?"))
        ListaFaltando(cdsCtrcFaltando, faltam, periodo);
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
                            "Relação de CT-es faltando para o livro de registro de saída", {});
    }
    if (registra) GravaLivroSaida(periodo, ultimaPagina);
}

std::optional<int> TfrmLivroRegistroSaida::PaginaInicial(const Periodo &periodo)
{
    if (!IntervaloJaGerado(qrLivros, periodo))
        return Dados->IB_Frelvano
            .value("select max(NUM_PAGINA_FINAL) from LIVRO_REGISTRO_SAIDA "
                   "where COD_FILIAL = :filial",
                   {{"filial", periodo.filial}})
            .toInt();
    if (!GeraDeNovo()) return {};
    const int registrada = int(qrLivros.integer("NUM_PAGINA_INICIAL"));
    return TfrmNumPagLivro::Pergunta(registrada).value_or(registrada);
}

// A recorded book closes its days to new bills, and its bills to changes.
bool TfrmLivroRegistroSaida::PodeRegistrar(const Periodo &periodo, bool faltaAlgum)
{
    using Message::Answer;
    if (periodo.fim >= Clock::today()) return SoConferencia("O período ainda não terminou.\r\n\r\n");
    Geracao conferida;
    conferida.confere(periodo);
    QStringList &duvidas = conferida.pendencias;
    if (faltaAlgum)
        duvidas
            << "A numeração dos CTRCs parece não estar na sequência correta.\r\nPode estar faltando alguma numeração "
               "de CTRC.";
    duvidas << "Deseja gerar o livro de registro de saída assim mesmo?";
    return duvidas.size() == 1
           || Answer::Yes
                  == Message::show(
                      {Message::Kind::Warning, duvidas.join("\r\n\r\n"), {Answer::Yes, Answer::No}, Answer::No})
           || SoConferencia();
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
    qrSituacaoCTRC
        .select(R"(
        select C.CODIGO, C.DATA_CADASTRO, C.DATA_EMISSAO, U.NOME as USUARIO,
               cast(left(C.OBS, 60) as varchar(60)) as OBS,
               coalesce(cast(CTRC_MANIFESTADO_EM(C.CODIGO, C.COD_FILIAL) as varchar(20)),
                        'Não Manifestado') as MANIFESTO,
               iif(C.DATA_IMPRESSAO is null, 'Não Impresso', null) as IMPRESSAO
        from CTRC C left join USUARIO U on U.COD_USUARIO = C.COD_USUARIO
        where C.COD_FILIAL = :filial and C.CODIGO between :menor and :maior order by C.CODIGO)")
        .parameter("filial", periodo.filial)
        .parameter("menor", numeros.first())
        .parameter("maior", numeros.last());
    qrSituacaoCTRC.open();
    lista.copyStructure(qrSituacaoCTRC);

    LongRun corrida(*this, BarraProgresso, int(numeros.size()), &BtCancelar);
    for (const qint64 numero : numeros) {
        if (!corrida.step()) break;
        while (qrSituacaoCTRC.integer("CODIGO") < numero && qrSituacaoCTRC.next()) {
        }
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
        Message::information(QStringLiteral("Como você não informou o número da página,\r\n"
                                            "vamos colocar o número %1 como sendo a última folha.")
                                 .arg(ultimaPagina));
    Registra(qrLivros, periodo,
             {{"NUM_PAGINA_FINAL", informada.value_or(ultimaPagina)},
              {"HORA_LACAMENTO", Clock::now().time()},
              {"COMPUTADOR_LANCAMENTO", PegaServidorLogon()}});
}
