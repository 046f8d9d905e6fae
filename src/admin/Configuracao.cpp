#include "admin/Configuracao.h"

#include "app/BancosDasFiliais.h"
#include "app/FaixaDeCodigos.h"
#include "app/FormRegistry.h"
#include "app/MesAberto.h"
#include "app/RotinasSistema.h"
#include "app/forms/Filtros.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "data/catalog.h"
#include "issuing/Arquivos.h"
#include "pricing/Regra.h"
#include "ui/errors.h"

REGISTER_FORM(TfrmConfiguracao);

namespace {

// The last weeks' CT-es of a company that had left production by mistake. Nothing where no real one is known.
std::optional<QStringList> TestesEntreReais()
{
    QStringList testes;
    bool reais = false;
    for (const DataRow &ctrc : Dados->IB_Frelvano.rows(
             "select C.CODIGO, C.CHAVE_ACESSO, F.PASTA_XML_COMPARTILHADOS as PASTA from CTRC C "
             "join FILIAL F on F.COD_FILIAL = C.COD_FILIAL where C.DATA_EMISSAO >= :desde "
             "and C.PROTOCOLO_TRANSMISSAO > '' and C.CANCELADO is distinct from 'T' order by C.COD_FILIAL, C.CODIGO",
             {{"desde", Clock::today().addMonths(-1)}})) {
        const QString arquivo = Arquivos::CTeTransmitido(ctrc["CHAVE_ACESSO"].toString(),
                                                         Arquivos::PastaCompartilhada(ctrc["PASTA"].toString()));
        if (arquivo.isEmpty()) continue;
        if (Arquivos::DeOutroAmbiente(arquivo, "Produção")) testes << ctrc["CODIGO"].toString();
        else reais = true;
    }
    return reais ? std::optional(testes) : std::nullopt;
}

} // namespace

TfrmConfiguracao::TfrmConfiguracao()
{
    Titulo("Configuração do Sistema");
    for (Query *row : parametros()) {
        // What other stations have changed since, such as the last number of a bill.
        if (!row->refreshRow()) row->reopen();
        row->hasRow() ? row->edit() : row->insert();
    }
    montaGeral();
    montaClientes();
    montaOperacoes();
    montaCtrc();
    montaFaturamento();
    montaFiliais();
    pgPrincipal.page(tabGeral, "Geral").page(tabEmail, "E-mail").page(tabServicos, "Serviços")
        .page(tabClientes, "Clientes").page(tabColetas, "Coletas").page(tabCtrc, "CTRC").page(tabManifesto, "Manifesto")
        .page(tabFaturamento, "Faturamento").page(tabFiliais, "Sincronização");
    Conteudo.row(pgPrincipal);
    Botao(btnTestarConexao.action("Testar conexao", "enviar", [this] { btnTestarConexaoClick(); }));
    Botao(btnVerPastas.action("ver as pastas", "pasta", [this] { email().Listar_pastas_servidor(); }));
    const auto mostraBotoes = [this] {
        for (Button *button : {&btnTestarConexao, &btnVerPastas}) button->setVisible(pgPrincipal.isActive(tabEmail));
    };
    pgPrincipal.onChange(mostraBotoes);
    mostraBotoes();
    FormCreate();
}

TfrmConfiguracao::~TfrmConfiguracao()
{
    hide(); // else its pages come into sight as those before them go, and read their lists
    for (Query *row : parametros()) Errors::guard(row, [row] { row->cancel(); }); // everybody reads them
    // What colleagues have saved meanwhile was passed over, for the rows were being edited.
    Errors::guard(this, [this] {
        for (Query *row : parametros()) row->refreshRow();
    });
}

// The one row of each of these tables.
QList<Query *> TfrmConfiguracao::parametros() const
{
    return {&Dados->tbConfig,          &Dados->qrRegistro,         &Dados->tbParametro_Cliente,
            &Dados->tbParametro_Coleta, &Dados->tbParametro_CTRC,   &Dados->tbParametro_Manifesto,
            &Dados->tbParametroFaturamento, &Dados->qrImportaExpotaDados};
}

TEnviar_Email TfrmConfiguracao::email() const
{
    TEnviar_Email email;
    email.Conta = ContaDaEmpresa(Dados->tbConfig.values());
    return email;
}

void TfrmConfiguracao::btnTestarConexaoClick()
{
    TEnviar_Email test = email();
    test.Email_Destinatario = test.Conta->Remetente_email;
    test.Assunto = "Teste configuracao do email " + NomeSistema();
    test.Corpo_Email = test.Assunto;
    test.Enviar();
    Message::information("O e-mail de teste foi enviado para " + test.Email_Destinatario);
}

// Another regime begins with this month, unless told otherwise. But whoever makes last month's files may find that the
// one chosen then was a mistake: the one before it goes on.
void TfrmConfiguracao::ComecaRegime()
{
    const Query &empresa = Dados->qrRegistro;
    if (!empresa.isModified("CODIGO_REGIME_TRIBUTACAO")) // the one before was chosen again
        return edtRegimeDesde.setValue(empresa.oldValue("REGIME_DESDE"));
    if (empresa.oldValue("CODIGO_REGIME_TRIBUTACAO").isNull()) return; // the first one always held
    if (empresa.isModified("REGIME_DESDE")) return;
    const QDate mes = PrimeiroDoMes(Clock::today()), ultimo = empresa.oldValue("REGIME_DESDE").toDate();
    const bool engano = ultimo >= mes.addMonths(-1)
                        && Dados->IB_Frelvano.value("select REGIME_EM(:dia) from RDB$DATABASE",
                                                    {{"dia", ultimo.addDays(-1)}})
                               == empresa.value("CODIGO_REGIME_TRIBUTACAO");
    edtRegimeDesde.setDate(engano ? ultimo : mes);
}

// Entered in December for January, the Simples would begin or end by itself, and the tax rules stay as they are.
bool TfrmConfiguracao::RegimeJaVale()
{
    return edtRegimeDesde.date() <= Clock::today() || !PedeOutrasAliquotas()
           || edtRegimeDesde.refuse("O ICMS dos conhecimentos vem das regras para impostos, que não mudam com o regime."
                                    "\r\nInforme o novo regime no dia em que ele começar, e altere-as então.");
}

// What was issued since then says the former one. Mostly the new one was meant for January, or came late.
bool TfrmConfiguracao::ConfirmaRegime()
{
    const Query &empresa = Dados->qrRegistro;
    const char *regime = "CODIGO_REGIME_TRIBUTACAO";
    if (!empresa.isModified(regime) || empresa.oldValue(regime).isNull()) return true;
    if (!AceitaDistante(edtRegimeDesde, Clock::today().addYears(1)) || !ConfirmaPrimeiroRegime()) return false;
    const QString emitidos =
        Dados->IB_Frelvano.value("select count(*) from CTRC where PROTOCOLO_TRANSMISSAO <> '' and CANCELADO = 'F' "
                                 "and DATA_EMISSAO >= coalesce(cast(:desde as date), date '0001-01-01')",
                                 {{"desde", empresa.value("REGIME_DESDE")}}).toString();
    const bool saiDoSimples = PedeOutrasAliquotas() && edtRegime.text() != u"SIMPLES NACIONAL";
    return emitidos == u"0"
           || edtRegimeDesde.confirm("CT-e emitidos com o regime anterior desde o dia em \"Vale desde\": " + emitidos
                                     + ".\r\nOs livros e os arquivos fiscais os terão com o novo.\r\n"
                                       "Se ele começa em outro dia, informe-o.\r\n\r\n"
                                     + (saiDoSimples ? "Os que saíram sem ICMS estarão assim no SPED. O que for devido "
                                                       "se complementa\r\nem cada um, com o botão Compl do CTRC.\r\n\r\n"
                                                     : "")
                                     + "Gravar assim mesmo?");
}

// Whether a new company's first regime was a mistake, found with its first month's files, or did hold until then.
bool TfrmConfiguracao::ConfirmaPrimeiroRegime()
{
    const Query &empresa = Dados->qrRegistro;
    const QDate desde = empresa.date("REGIME_DESDE"), hoje = Clock::today();
    if (!empresa.oldValue("REGIME_DESDE").isNull() || !desde.isValid() || desde > hoje) return true;
    const QDate primeiro = Dados->IB_Frelvano.value("select min(DATA_EMISSAO) from CTRC").toDate();
    return !primeiro.isValid() || primeiro >= desde || primeiro < PrimeiroDoMes(hoje).addMonths(-1)
           || edtRegimeDesde.confirm("Os CT-e de antes de " + DataParaTexto(desde) + " ficam com o regime anterior,\r\n"
                                     "também nos livros e nos arquivos fiscais.\r\n"
                                     "Se ele foi um engano, deixe \"Vale desde\" vazio.\r\n\r\nGravar assim mesmo?");
}

// A database that exchanges belongs to one branch, and becomes another's with the next exchange. Only who begins a new
// branch with a copy wants that.
bool TfrmConfiguracao::ConfirmaOutraFilial()
{
    const Query &config = Dados->tbConfig;
    if (!config.isModified("COD_FILIAL") || !TrocaDados()) return true;
    const QString dona = Dados->IB_Frelvano.value("select F.APELIDO from INTEGRACAO_SITUACAO S "
                                                  "join FILIAL F on F.COD_FILIAL = S.COD_FILIAL "
                                                  "where S.MARCA is not null and S.COD_FILIAL <> :filial",
                                                  {{"filial", config.value("COD_FILIAL")}}).toString();
    return dona.isEmpty()
           || Message::confirm("Este banco de dados é o da filial " + dona + ", que troca dados com as outras.\r\n"
                                   "Com outra filial aqui ele passa a ser o dela. Isso só serve para a cópia\r\n"
                                   "com que uma filial nova começa. Para trabalhar como outra, mude a filial\r\n"
                                   "de trabalho.\r\n"
                                   "\r\nGravar assim mesmo?",
                               Message::Answer::No);
}

// A copy's counter is the former branch's. Both would give the same numbers in the same weeks, and the authority would
// miss all those before. Tells of it.
QString TfrmConfiguracao::ContaComoOutraFilial()
{
    Query &ctrc = Dados->tbParametro_CTRC;
    const QVariant filial = Dados->tbConfig.value("COD_FILIAL");
    if (!Dados->tbConfig.isModified("COD_FILIAL") || !TrocaDados() || ctrc.isModified("NUMERO")) return {};
    const DataRow dela = Dados->IB_Frelvano.row("select APELIDO, coalesce((select max(CODIGO) from CTRC C "
                                                "where C.COD_FILIAL = F.COD_FILIAL), 0) as ULTIMO "
                                                "from FILIAL F where COD_FILIAL = :filial", {{"filial", filial}});
    for (const char *contador : {"NUMERO", "ULTIMO_RECEBIDO"}) ctrc.set(contador, dela["ULTIMO"]);
    return QStringLiteral("O próximo CTRC da filial %1 terá o número %2.\r\nSe ela já emitiu outros, informe em "
                          "Parâmetros, CTRC, o \"Número do último\".")
        .arg(dela["APELIDO"].toString()).arg(dela["ULTIMO"].toLongLong() + 1);
}

// What was authorised as a test stays among the real business, and only its file tells it apart.
bool TfrmConfiguracao::ConfirmaProducao()
{
    const Query &ctrc = Dados->tbParametro_CTRC;
    const QString homologacao = "Homologação";
    if (ctrc.oldValue("HAMBIENTE_CTE") != homologacao || ctrc.value("HAMBIENTE_CTE") == homologacao) return true;
    const QString autorizados
        = Dados->IB_Frelvano.value("select count(*) from CTRC where PROTOCOLO_TRANSMISSAO <> ''").toString();
    if (autorizados == u"0") return true;
    if (const auto testes = TestesEntreReais()) {
        if (!testes->isEmpty())
            Message::warning("Estes CT-e foram autorizados em homologação, e não têm valor fiscal:\r\n"
                             + Message::list(*testes, 30, ", ")
                             + "\r\n\r\nCancele-os e emita outros. Até lá eles continuam no faturamento, nos livros e "
                               "no SPED.");
        return true;
    }
    return Message::confirm("CT-e já autorizados: " + autorizados + ". Os de homologação não têm valor fiscal,\r\n"
                                                  "mas continuam no faturamento, nos livros e no SPED.\r\n\r\n"
                                                  "O certo é começar com bancos de dados novos.\r\n"
                                                  "Mudar para produção assim mesmo?",
                            Message::Answer::No);
}

// Each is chosen on a page of its own, and a lorry with the MDF-e of a test travels without one. Nor does a company
// that works return to tests unasked.
bool TfrmConfiguracao::ConfirmaAmbientes()
{
    const Query &ctrc = Dados->tbParametro_CTRC, &manifesto = Dados->tbParametro_Manifesto;
    const QString cte = ctrc.string("HAMBIENTE_CTE"), mdfe = manifesto.string("HAMBIENTE");
    const bool saiDaProducao = ctrc.isModified("HAMBIENTE_CTE") && ctrc.oldValue("HAMBIENTE_CTE") == "Produção";
    if ((cte == mdfe && !saiDaProducao)
        || !(ctrc.isModified("HAMBIENTE_CTE") || manifesto.isModified("HAMBIENTE")))
        return true;
    return Message::confirm("O ambiente do CT-e é " + cte + ", e o do MDF-e é " + mdfe +
                                ".\r\nDocumentos de homologação não têm valor fiscal. Gravar assim mesmo?",
                            Message::Answer::No);
}

// Their pages open with them marked: one key too many replaces them, and each document that follows is refused.
bool TfrmConfiguracao::ConfirmaModelos()
{
    const struct
    {
        const Query &linha;
        const char *coluna;
        int eletronico;
        QString documentos;
    } modelos[] = {{Dados->tbParametro_CTRC, "MODELO_CTRC", 57, "CTRC"},
                   {Dados->tbParametro_Manifesto, "MODELO", 58, "manifestos"}};
    return std::ranges::all_of(modelos, [](const auto &modelo) {
        const auto &[linha, coluna, eletronico, documentos] = modelo;
        return linha.oldValue(coluna).toInt() != eletronico || linha.isNull(coluna)
               || linha.integer(coluna) == eletronico
               || Message::confirm(QStringLiteral("Os novos %1 seriam do modelo %2, em papel, e não do %3, "
                                                  "eletrônico.\r\nEles não poderiam ser transmitidos. "
                                                  "Gravar assim mesmo?")
                                       .arg(documentos, linha.string(coluna)).arg(eletronico),
                                   Message::Answer::No);
    });
}

// A rate table may have a rule of its own for it.
bool TfrmConfiguracao::ConfirmaIcmsEmbutido()
{
    const Query &ctrc = Dados->tbParametro_CTRC;
    if (!ctrc.isModified("IMBUTIR_ICMS") || ctrc.string("IMBUTIR_ICMS") == u"F") return true;
    const QString tabelas = Dados->IB_Frelvano.value(
        "select list(DESCRICAO, ', ') from (select distinct T.DESCRICAO from TABELA_COMPOSICAO C "
        "join TABELA T on T.COD_TABELA = C.COD_TABELA "
        "where C.FLAG = 'E' and C.COD_ITEM_CTRC = 4 and not " + Regra::semIcmsEmbutido + ')').toString();
    return tabelas.isEmpty()
           || Message::confirm("Estas tabelas de frete já embutem o ICMS, por uma regra própria:\r\n" + tabelas
                                   + "\r\n\r\nCom \"Embutir ICMS\" ele seria cobrado duas vezes. Gravar assim mesmo?",
                               Message::Answer::No);
}

// With it a rule without a regime is for payers without one. Without it only CIF and FOB tell a route's rules apart.
bool TfrmConfiguracao::ConfirmaRegrasPeloRegime()
{
    const Query &ctrc = Dados->tbParametro_CTRC;
    const char *peloRegime = "ICMS_POR_REGIME_TRIBUTACAO";
    if (!ctrc.isModified(peloRegime)) return true;
    const bool liga = ctrc.flag(peloRegime);
    const QString rotas = Dados->IB_Frelvano.value(
        liga ? "select count(distinct COD_ROTA) from IMPOSTOS_REGRAS where COD_ROTA not in (select COD_ROTA "
               "from IMPOSTOS_REGRAS where TIPO_PESSOA > '' and CODIGO_REGIME_TRIBUTACAO is not null)"
             : "select count(distinct COD_ROTA) from (select COD_ROTA from IMPOSTOS_REGRAS group by COD_ROTA, "
               "CONTRIBUINTE, CIF_FOB having min(coalesce(ALIQUOTA, 0)) < max(coalesce(ALIQUOTA, 0)) "
               "or (count(*) > 1 and coalesce(CIF_FOB, '') = ''))").toString();
    const QString aviso =
        liga ? "Rotas sem regra de ICMS para o regime e o tipo de pessoa do tomador: %1.\r\n"
               "Com esta opção as regras delas não valem mais, e os CTRC sairiam isentos. Complete-as antes."
             : "Rotas com regras de ICMS para cada regime ou tipo de pessoa do tomador: %1.\r\n"
               "Sem esta opção uma só delas vale para todos, ou nenhuma.";
    return rotas == u"0"
           || Message::confirm(aviso.arg(rotas) + "\r\n\r\nGravar assim mesmo?", Message::Answer::No);
}

// To or from the Simples: there the ICMS is paid with the DAS, and its rates are 0 %.
bool TfrmConfiguracao::PedeOutrasAliquotas() const
{
    const char *regime = "CODIGO_REGIME_TRIBUTACAO";
    const Query &empresa = Dados->qrRegistro;
    return empresa.isModified(regime)
           && !Dados->IB_Frelvano
                   .value("select 1 from REGIME_TRIBUTACAO where DESCRICAO = 'SIMPLES NACIONAL' "
                          "and CODIGO_REGIME_TRIBUTACAO in (REGIME_EM(:hoje), :agora) "
                          "and REGIME_EM(:hoje) is distinct from :agora",
                          {{"hoje", Clock::today()}, {"agora", empresa.value(regime)}})
                   .isNull();
}

// The exchange leaves each branch its settings. These are the company's: it would have two prices, or two insurers.
QStringList TfrmConfiguracao::MudamEmCadaFilial() const
{
    if (!TrocaDados() || Dados->tbConfig.integer("COD_FILIAL") != Matriz()) return {}; // a branch follows
    const Query &ctrc = Dados->tbParametro_CTRC;
    QStringList mudaram;
    for (const char *coluna : {"IMBUTIR_ICMS", "ICMS_POR_REGIME_TRIBUTACAO", "CNPJ_SEGURADORA_PADRAO"})
        if (ctrc.isModified(coluna)) mudaram << Catalog::describe(Dados->IB_Frelvano, ctrc.table(), coluna);
    return mudaram;
}

void TfrmConfiguracao::BtGravarClick()
{
    if (!Conteudo.accepts() || !ConfirmaOutraFilial() || !ConfirmaRegime() || !ConfirmaProducao()
        || !ConfirmaAmbientes() || !ConfirmaModelos() || !ConfirmaIcmsEmbutido() || !ConfirmaRegrasPeloRegime())
        return;
    const bool outrasAliquotas = PedeOutrasAliquotas(), trocava = TrocaDados();
    const QStringList emCadaFilial = MudamEmCadaFilial();
    const QString numeros = ContaComoOutraFilial();
    for (const auto &list : m_listas) list->marcaJunto();
    TransactionGuard whole(Dados->IB_Frelvano);
    // Each row is written inside the post of the one before: when anything is refused, all are still being edited.
    const QList<Query *> rows = parametros();
    const std::function<void(qsizetype)> post = [&](qsizetype next) {
        if (next == rows.size()) {
            for (const auto &list : m_listas) list->grava();
            Dados->AnunciaParametros();
            return whole.commit();
        }
        GravaAuditoria(false, *rows[next]);
        rows[next]->post([&] { post(next + 1); });
    };
    post(0);
    if (outrasAliquotas) {
        const bool embute = Dados->tbParametro_CTRC.string("IMBUTIR_ICMS") != u"F";
        Message::warning(
            QStringLiteral("O ICMS dos conhecimentos vem das regras para impostos, que não mudam com o regime.\r\n"
                           "Altere agora as alíquotas em Cadastro, Transporte, Impostos:\r\n"
                           "no SIMPLES NACIONAL são 0 %, pois o ICMS é pago no DAS.")
            + (embute ? "\r\n\r\n\"Embutir ICMS\" está marcado: onde a alíquota é 0 %, o frete sobe como com 12 %.\r\n"
                        "Se os preços não devem mais ter ICMS, desmarque-o."
                      : ""));
    }
    if (!emCadaFilial.isEmpty())
        Message::warning("As filiais com banco de dados próprio têm os seus parâmetros:\r\n"
                         "a sincronização não os muda. Altere também lá:\r\n" + Message::list(emCadaFilial, 15));

    if (!numeros.isEmpty()) Message::information(numeros);

    Dados->qrTabelasExportacao.reopen();
    if (!trocava && TrocaDados() && Dados->tbConfig.integer("COD_FILIAL") != Matriz())
        Message::warning("Vai às outras filiais o que for digitado aqui de agora em diante.\r\n"
                         "O que foi digitado antes, desde a cópia da matriz, fica só aqui, e dá lugar ao que ela\r\n"
                         "cadastrou com os mesmos códigos. Digite-o de novo, ou comece com uma nova cópia.");
    FaixaDeCodigos::PassaSequencias(); // this may be another branch's database now, or exchange from now on
    TfrmTelaComum::BtGravarClick();
}

void TfrmConfiguracao::BtCancelarClick()
{
    for (Query *row : parametros()) row->cancel();
    TfrmTelaComum::BtCancelarClick();
}

// The same settings as the menu of the branches offers them: their page alone.
class TfrmConfigExportacao : public TfrmConfiguracao
{
public:
    TfrmConfigExportacao()
    {
        Titulo("Configurar Exportação");
        for (int i = 0; i < pgPrincipal.count(); ++i)
            pgPrincipal.setTabVisible(i, pgPrincipal.widget(i) == &tabFiliais);
        pgPrincipal.activate(tabFiliais);
    }
};
REGISTER_FORM(TfrmConfigExportacao);
