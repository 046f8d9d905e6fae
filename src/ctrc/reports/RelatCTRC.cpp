// Lists of bills by many filters, in five layouts or as a CSV file.
#include "app/Anulado.h"
#include "app/CtrcDoCliente.h"
#include "app/DataModulo.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloRelatorio.h"
#include "pricing/CodigoDaRota.h"
#include "report/report.h"
#include "ui/keyedit.h"

namespace {

// What of a bill's freight remains to be charged, or of its tax.
QString cobravel(const char *coluna = "VALOR_TOTAL")
{
    return QStringLiteral("iif(CTRC_COBRAVEL(CTRC.CODIGO, CTRC.COD_FILIAL), CTRC.%1, 0)").arg(coluna);
}

const QString doCtrc = R"(
    O.RAZAOSOCIAL as CLIENTE_ORIGEM, D.RAZAOSOCIAL as CLIENTE_DESTINO,
    (select DESCRICAO from GRUPO_FATURAMENTO where COD_GRUPO_FATURAMENTO = O.COD_GRUPO_FATURAMENTO) as GRUPO_ORIGEM,
    (select DESCRICAO from GRUPO_FATURAMENTO where COD_GRUPO_FATURAMENTO = D.COD_GRUPO_FATURAMENTO) as GRUPO_DESTINO,
    CTRC.COD_ROTA as ROTA, CTRC.CODIGO, CTRC.COD_FILIAL, CTRC.DATA_EMISSAO, CTRC.COD_CFOP, CTRC.CANCELADO,
    decode(CTRC.CIF_FOB, 'C', 'CIF', 'F', 'FOB') as CIF_FOB, CTRC.CIDADE_COLETA, CTRC.CIDADE_ENTREGA,
    CTRC.VALOR_TOTAL, CTRC.BASE_CALCULO, CTRC.ALIQUOTA, CTRC.VALOR_ICMS, CTRC.IMPOSTO_VALOR_RESTITUIDO,
    MANIFESTO.COD_MANIFESTO, CTRC.COD_DUPLICATA, DUPLICATA.DATA_VENCIMENTO as DUPL_VENCIMENTO,
    DUPLICATA.DATA_PAGAMENTO as DUPL_PGTO, B.MOTIVO, case CTRC.COD_PAGADOR
        when CTRC.COD_CLIENTE_ORIGEM then 'ORIGEM' when CTRC.COD_CLIENTE_DESTINO then 'DESTINO' end as PAGADOR,
    iif(CTRC.COD_PAGADOR in (CTRC.COD_CLIENTE_ORIGEM, CTRC.COD_CLIENTE_DESTINO), null, P.RAZAOSOCIAL)
        as OUTRO_PAGADOR, )"
                       + PorQueNaoVale("CTRC") + " as SITUACAO";

constexpr const char *comAsNotas = ", N.NUM_NOTA, N.VALOR as VALOR_NF, N.PESO as PESO_NF, N.VOLUMES as VOLUMES_NF";
constexpr const char *notas =
    " join NOTAS_FISCAIS_CTRC N on N.COD_CTRC = CTRC.CODIGO and N.COD_FILIAL_CTRC = CTRC.COD_FILIAL";

// Each bill counts once, however many notas it has.
constexpr const char *totais = R"(
    sum(CTRC.VALOR_TOTAL) as VALOR_TOTAL, sum(CTRC.VALOR_ICMS) as VALOR_ICMS, sum(CTRC.BASE_CALCULO) as BASE_CALCULO,
    sum(CTRC.IMPOSTO_VALOR_RESTITUIDO) as RESTITUIDO)";
constexpr const char *soComNotas = " where exists (select 1 from NOTAS_FISCAIS_CTRC N "
                                   "where N.COD_CTRC = CTRC.CODIGO and N.COD_FILIAL_CTRC = CTRC.COD_FILIAL)";

// A line for each nota.
const QString exportado = R"(
    CTRC.COD_FILIAL as CTE_FILIAL, CTRC.CODIGO as CTE_CODIGO, CTRC.DATA_EMISSAO as CTE_DATA_EMISSAO,
    CTRC.VALOR_TOTAL as CTE_VALOR, CTRC.COD_TABELA as CTE_TABELA_CALCULADA, CTRC.COD_ROTA as CTE_ROTA,
    CTRC.TOMADOR_SERVICO as CTE_TOMADOR_SERVICO,
    CTRC.COD_PAGADOR as CTE_CNPJ_TOMADOR,
    O.CNPJ as CLIENTE_CNPJ, O.RAZAOSOCIAL as CLIENTE_RAZAO_SOCIAL, O.ENDERECO_ENTREGA_CIDADE as CLIENTE_CIDADE,
    O.COD_TABELA as CLIENTE_TABELA, O.ENDERECO_ENTREGA_UF as CLIENTE_UF, O.CPF_VENDEDOR as VENDEDOR_CPF,
    (select NOME from VENDEDOR where CPF_VENDEDOR = O.CPF_VENDEDOR) as VENDEDOR_NOME,
    (select DESCRICAO from ESPECIE_MERCADORIA
     where COD_ESPECIE_MERCADORIA = CTRC.COD_ESPECIE_MERCADORIA) as MERCADORIA_ESPECIE,
    (select first 1 T.TIPO_MERCADORIA from CTRC_TIPO_MERCADORIA T
     where T.COD_CTRC = CTRC.CODIGO and T.COD_FILIAL = CTRC.COD_FILIAL
     order by T.CODIGO + 0) as MERCADORIA_TIPO_MERCADORIA,
    N.VOLUMES as NF_VOLUMES, N.PESO as NF_PESO, N.VALOR as NF_VALOR,
    DUPLICATA.COD_DUPLICATA as FATURA_NUMERO, DUPLICATA.DATA_EMISSAO as FATURA_EMISSAO,
    DUPLICATA.DATA_VENCIMENTO as FATURA_VENCIMENTO, DUPLICATA.VALOR as FATURA_VALOR,
    DUPLICATA.DATA_PAGAMENTO as FATURA_DATA_PAGAMENTO, DUPLICATA.COD_LOCAL_PAGAMENTO as FATURA_COD_LOCAL_PAGAMENTO,
    (select DESCRICAO from LOCAL_PAGAMENTO
     where COD_LOCAL_PAGAMENTO = DUPLICATA.COD_LOCAL_PAGAMENTO) as FATURA_LOCAL_PAGAMENTO)";

} // namespace

class TfrmRelatCTRC : public TfrmModeloRelatorio
{
public:
    TfrmRelatCTRC()
    {
        Titulo("Relatório CTRC");
        MontaEscolhas();
        MontaPagina();
        MontaFiltroRelatorio();
        FormCreate();
    }

    QUERIES(qrCliente, qrRota, qrGrupoFaturamento, qrFilial, qrTotalDetalhado, qrMercadoria)
    CONTROLS(DocumentEdit, edtCnpj)
    CONTROLS(LookupBox, edtCliente, edtRota, edtGrupoFaturamento, edtFilial)
    CONTROLS(Edit, edtEndereco, edtBairro, edtCidade, edtUf, edtCep, edtTelefone)
    CONTROLS(DateEdit, edtDataInicio, edtDataFim, edtManifestoInicio, edtManifestoFim, edtFaturaInicio, edtFaturaFim)
    CONTROLS(CodeEdit, edtCodRota)
    CONTROLS(NumberEdit, edtCfop, edtFatura)
    CONTROLS(ComboBox, cbxCondicaoCfop, cbxFaturamento)
    CONTROLS(RadioGroup, rdgCifFob, rdgCancelados, rdgBloqueados, rdgTipo, rdgOrdem)
    CONTROLS(Button, btnPsquisaCliente)

private:
    enum Tipo { Simples, Detalhado, Resumido, Bloqueados, PorCidade, Excel };
    enum Frete { Cif, Fob, Ambos };
    static constexpr int faturadosEntre = 2, soBloqueados = 1, porManifesto = 5;

    void MontaEscolhas()
    {
        edtCliente.lists(Listas::Clientes(qrCliente), "RAZAOSOCIAL", {"CNPJ"})
            .search("Pesquisa Clientes", btnPsquisaCliente);
        edtCnpj.of(edtCliente, "CNPJ").shared("Pesquisa Clientes");
        edtRota.lists(Listas::Rotas(qrRota), "DESCRICAO").search("Pesquisa Rotas");
        CodigoDaRota(edtCodRota, edtRota);
        edtFilial.lists(Listas::Filiais(qrFilial), "APELIDO");
        edtGrupoFaturamento.lists(Listas::GruposDeFaturamento(qrGrupoFaturamento), "DESCRICAO");
        cbxCondicaoCfop.choices({{"", ""}, {"Igual a", "="}, {"Diferente de", "<>"}});
        cbxFaturamento
            .choices({"Todos", "Não Faturados", "Faturados entre:", "Todos Faturados", "Faturados e Pagos",
                      "Faturados e Não Pagos"})
            .onChange([this] { MostraPeriodoDasFaturas(); });
        cbxFaturamento.setCurrentIndex(0);
        MostraPeriodoDasFaturas();
        rdgCifFob.choices({"CIF", "FOB", "CIF/FOB"}).setIndex(Ambos);
        rdgCancelados.choices({"Cancelados", "Não Cancelados", "Todos"}).setIndex(2);
        rdgBloqueados.choices({"Todos", "Que estejam na lista de bloqueados", "Que não estejam na lista de bloqueados"})
            .setIndex(0);
        rdgTipo
            .choices({"Simples", "Detalhado", "Resumido", "Bloqueados p/ Faturar", "Por Cidade de Coleta",
                      "Dados para Excel"})
            .setIndex(Simples);
        rdgOrdem
            .choices({{"Remetente", "CLIENTE_ORIGEM"},
                      {"Destinatário", "CLIENTE_DESTINO"},
                      {"CTRC", "CTRC.CODIGO"},
                      {"CIF/FOB", "CTRC.CIF_FOB"},
                      {"Data de Emissão", "CTRC.DATA_EMISSAO"},
                      {"Data Manifesto", "MANIFESTO.COD_MANIFESTO"}})
            .setIndex(0);
        // As the menu's shortcuts know them.
        rdgCancelados.button(1)->setObjectName("rdbNaoCancelado");
        rdgBloqueados.button(soBloqueados)->setObjectName("rdbBloqueados");
        rdgTipo.button(Resumido)->setObjectName("rdbRelatResumido");
        rdgTipo.button(Bloqueados)->setObjectName("rdbRelaBloqueadosFaturamento");
    }

    void MostraPeriodoDasFaturas()
    {
        for (DateEdit *fim : {&edtFaturaInicio, &edtFaturaFim}) {
            fim->setEnabled(cbxFaturamento.currentIndex() == faturadosEntre);
            if (!fim->isEnabled()) fim->clear();
        }
    }

    void MontaPagina()
    {
        Conteudo.wide()
            .row(edtCnpj.label("CNPJ/CPF do Cliente").columns(2), edtCliente.label("Razão Social"),
                 edtTelefone.bind(qrCliente, "TELEFONE1").label("Telefone").readOnly().columns(2))
            .row(edtEndereco.bind(qrCliente, "ENDERECO_ENTREGA_LOGRADOURO").label("Endereço").readOnly().columns(4),
                 edtBairro.bind(qrCliente, "ENDERECO_ENTREGA_BAIRRO").label("Bairro").readOnly().columns(2),
                 edtCidade.bind(qrCliente, "ENDERECO_ENTREGA_CIDADE").label("Cidade").readOnly().columns(3),
                 edtUf.bind(qrCliente, "ENDERECO_ENTREGA_UF").label("UF").readOnly().columns(1),
                 edtCep.bind(qrCliente, "ENDERECO_ENTREGA_CEP").label("CEP").readOnly().columns(2))
            .row(edtDataInicio.label("Emitidos entre").columns(2), edtDataFim.label("e").columns(2),
                 edtManifestoInicio.label("Data da Viagem do Manifesto").columns(2),
                 edtManifestoFim.label("Até").columns(2), edtFilial.label("Filial de Emissão"))
            .row(edtCodRota.label("Código da Rota").columns(2), edtRota.label("Rota"),
                 cbxCondicaoCfop.label("Todos os CTRCs com o CFOP").columns(2), edtCfop.label("CFOP").columns(2))
            .row(cbxFaturamento.label("Faturamento").columns(2), edtFaturaInicio.label("De").columns(2),
                 edtFaturaFim.label("Até").columns(2), edtFatura.label("Nº da Fatura").columns(2),
                 edtGrupoFaturamento.label("Grupo de Faturamento"))
            .row(rdgCifFob.label("Frete").columns(4), rdgCancelados.label("Cancelamento"))
            .row(rdgBloqueados.label("Bloqueio"))
            .row(rdgTipo.label("Tipo de Relatório"))
            .row(rdgOrdem.label("Ordenar por"));
    }

    void MontaFiltroRelatorio()
    {
        const QString faturado = "CTRC.COD_DUPLICATA is not null";
        const QList<Filtros::Opcao> faturamento{{},
                                                {"CTRC.COD_DUPLICATA is null", "Não Faturados; "},
                                                {faturado, "Faturados; "},
                                                {faturado, "Faturados; "},
                                                {faturado + " and DUPLICATA.DATA_PAGAMENTO is not null", " Pagos; "},
                                                {faturado + " and DUPLICATA.DATA_PAGAMENTO is null", " Não Pagos; "}};
        filtros
            .outro([](Condicao &toda) { toda.junta("CTRC.DATA_EMISSAO is not null"); }) // goods received, no more
            .outro([this](Condicao &toda) {
                if (edtCfop.isEmpty()) return;
                toda.junta("CTRC.COD_CFOP " + cbxCondicaoCfop.value().toString() + " :cfop",
                           {{"cfop", edtCfop.value()}},
                           "CFOP " + cbxCondicaoCfop.text() + u' ' + edtCfop.text() + "; ");
            })
            .periodo(edtDataInicio, edtDataFim, "CTRC.DATA_EMISSAO", "Emitidos entre %1 e %2; ")
            .opcoes(rdgCifFob, {{"CTRC.CIF_FOB = 'C'", "CIF; "}, {"CTRC.CIF_FOB = 'F'", "FOB; "}})
            .igual(edtRota, "CTRC.COD_ROTA", "Rota: %1; ")
            .periodo(edtManifestoInicio, edtManifestoFim, "MANIFESTO.DATA_VIAGEM",
                     "Viagem do Manifesto entre %1 e %2; ")
            .periodo(edtFaturaInicio, edtFaturaFim, "DUPLICATA.DATA_EMISSAO", "Faturados entre %1 e %2; ")
            .outro([this, faturamento](Condicao &toda) {
                const Filtros::Opcao escolhida = faturamento.value(cbxFaturamento.currentIndex());
                toda.junta(escolhida.condicao, {}, escolhida.palavras);
            })
            .opcoes(rdgCancelados, {{"CTRC.CANCELADO = 'T'", "Cancelados; "}, // the index helps only with these few
                                    {"CTRC.CANCELADO || '' = 'F'", "Não Cancelados; "}})
            .outro([this](Condicao &toda) {
                if (edtCnpj.isEmpty() && edtCliente.isEmpty()) return;
                toda.junta(ctrcDoCliente, {{"cliente", edtCliente.value()}}, "Cliente: " + edtCnpj.text() + "; ");
            })
            .opcoes(rdgBloqueados, {{}, {{}, "Bloqueados; "}, {"B.COD_CTRC is null", "Não Bloqueados; "}}) // see De()
            .igual(edtFatura, "CTRC.COD_DUPLICATA", " Fatura Nº %1")
            .outro([this](Condicao &toda) {
                if (edtGrupoFaturamento.isEmpty()) return;
                toda.junta("P.COD_GRUPO_FATURAMENTO = :grupo", {{"grupo", edtGrupoFaturamento.value()}},
                           " Grupo de faturamento: " + edtGrupoFaturamento.text());
            })
            .igual(edtFilial, "CTRC.COD_FILIAL", " Filial de emissão: %1");
    }

    bool Confere() override
    {
        if (!TfrmModeloRelatorio::Confere()) return false;
        if (!edtGrupoFaturamento.isEmpty() && rdgCifFob.index() == Ambos)
            return rdgCifFob.refuse("Para relatório por grupo de faturamento\r\n"
                                    "é necessário informar se o CTRC é\r\nCIF ou FOB",
                                    Message::Kind::Information);
        return edtCfop.isEmpty() || !cbxCondicaoCfop.text().isEmpty()
               || cbxCondicaoCfop.refuse("Selecione uma condição para filtrar pelo CFOP");
    }

    // A table that is filtered by is joined as required, and first: the server then begins with its few rows instead of
    // walking all bills.
    QString De() const
    {
        const std::pair<bool, QString> tabelas[] = {
            {!edtManifestoInicio.isEmpty(),
             "MANIFESTO on MANIFESTO.COD_MANIFESTO = CTRC.COD_MANIFESTO and MANIFESTO.MODELO = CTRC.MODELO_MANIFESTO "
             "and MANIFESTO.COD_FILIAL_CADASTRO = CTRC.COD_FILIAL_MANIFESTO "
             "and coalesce(MANIFESTO.PROTOCOLO_CANCELAMENTO, '') = ''"},
            {cbxFaturamento.currentIndex() >= faturadosEntre, // this and all that follow want a duplicata
             "DUPLICATA on DUPLICATA.COD_DUPLICATA = CTRC.COD_DUPLICATA "
             "and DUPLICATA.COD_FILIAL = CTRC.COD_FILIAL_DUPLICATA"},
            {rdgBloqueados.index() == soBloqueados || rdgTipo.index() == Bloqueados,
             "CTRC_BLOQUEADOS B on B.COD_CTRC = CTRC.CODIGO and B.COD_FILIAL_CTRC = CTRC.COD_FILIAL"},
            {!edtGrupoFaturamento.isEmpty(), "CLIENTE P on P.COD_CLIENTE = CTRC.COD_PAGADOR"},
            {false, "CLIENTE O on O.COD_CLIENTE = CTRC.COD_CLIENTE_ORIGEM"},
            {false, "CLIENTE D on D.COD_CLIENTE = CTRC.COD_CLIENTE_DESTINO"}};
        QString exigidas, opcionais;
        for (const auto &[filtra, tabela] : tabelas)
            filtra ? exigidas += " join " + tabela : opcionais += " left join " + tabela;
        return " from CTRC" + exigidas + opcionais;
    }

    Listagem Escolhida() override
    {
        const QString seleciona = "select ", titulo = "Relatório CTRC",
                      simples = seleciona + cobravel() + " as COBRAVEL," + doCtrc + De();
        const bool porData = rdgTipo.index() == Detalhado && rdgOrdem.index() == porManifesto;
        const QString ordem =
            (porData ? "MANIFESTO.DATA_CADASTRO" : rdgOrdem.value().toString()) + ", CTRC.CODIGO, CTRC.COD_FILIAL";
        switch (rdgTipo.index()) {
        case Detalhado:
            return {.titulo = titulo,
                    .modelo = "ctrc/detalhado",
                    .sql = seleciona + doCtrc + comAsNotas + De() + notas,
                    .ordem = ordem,
                    .completa = [=, this](Report &report) {
                        const QString soma = seleciona + "sum(" + cobravel() + ") as COBRAVEL, sum("
                                             + cobravel("VALOR_ICMS") + ") as ICMS_COBRAVEL, sum("
                                             + cobravel("IMPOSTO_VALOR_RESTITUIDO") + ") as A_RESTITUIR," + totais;
                        const QString mercadoria = seleciona
                                                   + "coalesce(sum(N.VALOR), 0) as VALOR, "
                                                     "coalesce(sum(N.PESO), 0) as PESO, "
                                                     "coalesce(sum(N.VOLUMES), 0) as VOLUMES";
                        report.data("Totais", Abre(qrTotalDetalhado, soma + De() + soComNotas))
                            .data("Mercadoria",
                                  Abre(qrMercadoria, mercadoria + De() + notas + " where " + LevaMercadoria("CTRC")));
                    }};
        case Resumido: return {titulo, "ctrc/resumido", simples, ordem};
        case Bloqueados: return {"CTRCs bloqueados para faturamento", "ctrc/bloqueados", simples, ordem};
        case PorCidade:
            return {"CTRCs por cidade de coleta", "ctrc/por_cidade",
                    "select CTRC.CIDADE_COLETA, count(*) as QUANTIDADE, sum(CTRC.VALOR_TOTAL) as VALOR_TOTAL, "
                    "sum("
                        + cobravel() + ") as COBRAVEL" + De() + " group by 1"};
        case Excel:
            return {.sql = seleciona + exportado + De() + notas,
                    .ordem = "CTRC.COD_FILIAL, CTRC.CODIGO, N.CODIGO",
                    .saida = Listagem::Csv};
        default: return {titulo, "ctrc/simples", simples, ordem};
        }
    }
};
REGISTER_FORM(TfrmRelatCTRC);
