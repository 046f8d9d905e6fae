#include "customers/consulta/Consulta_Dados_Cadastrais.h"

#include "app/RotinasSistema.h"
#include "app/forms/TelaEspera.h"
#include "base/ansi.h"
#include "base/rotinas.h"
#include "base/secret.h"
#include "base/settings.h"
#include "issuing/DMCTE.h"

namespace {

using D = DadosCadastrais;
constexpr struct Field
{
    const char *description;
    QString D::*member;
    const char *column; // of CLIENTE
    bool digits = false;
} fields[] = {{"Início das Atividades", &D::Inicio_Atividade, nullptr},
              {"CNPJ", &D::Cnpj, "CNPJ", true},
              {"Razão Social", &D::Razaosocial, "RAZAOSOCIAL"},
              {"Nome Fantasia", &D::Nomefantasia, "NOMEFANTASIA"},
              {"CNAE", &D::Cnae, "COD_CNAE", true},
              {"End. Logradouro", &D::Endereco_Logradouro, "ENDERECO_ENTREGA_LOGRADOURO"},
              {"End. Número", &D::Endereco_Numero, "ENDERECO_ENTREGA_NUMERO"},
              {"End. Complemento", &D::Endereco_Complemento, "ENDERECO_ENTREGA_COMPLEMENTO"},
              {"End. Bairro", &D::Endereco_Bairro, "ENDERECO_ENTREGA_BAIRRO"},
              {"End. Cidade", &D::Endereco_Cidade, "ENDERECO_ENTREGA_CIDADE"},
              {"End. UF", &D::Endereco_Uf, "ENDERECO_ENTREGA_UF"},
              {"End. CEP", &D::Endereco_Cep, "ENDERECO_ENTREGA_CEP", true},
              {"IBGE Cidade", &D::Endereco_Cidade_Cod_Ibge, "ENDERECO_ENTREGA_CIDADE_IBGE", true},
              {"Inscrição Estadual", &D::IE, "INSCRICAO"}};

// As the customer's columns can hold it, so that the user sees what he accepts. The sources fill gaps with asterisks.
void fit(D &found, const DataSet &customer)
{
    for (const Field &field : fields) {
        if (!field.column) continue;
        QString &text = found.*field.member;
        const Column &column = customer.columns()[size_t(customer.columnIndex(QString::fromLatin1(field.column)))];
        text = text.remove(u'*').simplified().toUpper().normalized(QString::NormalizationForm_C);
        text = (field.digits ? SoNumeros(text) : Ansi::decode(Ansi::encode(text))).left(column.size).trimmed();
    }
    found.Situacao_Cadastral = found.Situacao_Cadastral.simplified().left(100);
    if (found.Endereco_Cidade_Cod_Ibge.isEmpty())
        found.Endereco_Cidade_Cod_Ibge = PegaCodigoIbgeCidade(found.Endereco_Cidade, found.Endereco_Uf);
}

D current(const DataSet &customer)
{
    D now;
    for (const Field &field : fields)
        if (field.column) now.*field.member = customer.string(field.column);
    now.Endereco_Uf = Dados->IB_Frelvano.value("select DESCRICAO from UF where COD_UF = :uf",
                                               {{"uf", customer.value("ENDERECO_ENTREGA_COD_UF")}}).toString();
    return now;
}

D askService(decltype(ConsultaReceitaWS) service, const QString &name, const QString &address, const QString &cnpj)
{
    const Query &settings = Dados->tbConfig;
    PedidoDeConsulta request{address, cnpj, Secret::decrypt(settings.string("TOKEN_CONSULTA_RECEITA")).trimmed()};
    if (const int days = settings.string("DIAS_CONSULTA_RECEITA_WS").trimmed().toInt(); days > 0) request.dias = days;
    if (const int limit = int(settings.integer("TIMEOUT_CONSULTA_RECEITA")); limit > 0) request.segundos = limit;
    const QString age =
        request.token.isEmpty() ? QString() : QStringLiteral(" Dados atualizados em %1 dias").arg(request.dias);
    const QString notice =
        QStringLiteral("Consultando %1.%2\nAguardando %3 seg. para a resposta").arg(name, age).arg(request.segundos);
    D found;
    EsperaAvisando(notice, [&](std::stop_token stop) { found = service(request, stop); });
    return found;
}

std::optional<D> fetch(const QString &source, const QString &cnpj)
{
    if (source == u"lcReceitaWS")
        return askService(ConsultaReceitaWS, "Receita WS",
                          Settings::text("consulta.receitaws", "https://www.receitaws.com.br"), cnpj);
    if (source == u"lcCnpjJa")
        return askService(ConsultaCnpjJa, "Receita Já", Settings::text("consulta.cnpjja", "https://api.cnpja.com.br"),
                          cnpj);
    if (source == u"lcCaixaEconomica") {
        Message::information("Consulta pela CEF em construção");
    } else if (source == u"lcMinisterio_do_trabalho") {
        Message::information("Consulta pelo Ministério do Trabalho em construção");
    } else if (TfrmBuscaDadosReceitaFederal page(cnpj); page.exec() == QDialog::Accepted) {
        page.Resultado.IE = TDMCTE().NFe_BuscaIE(cnpj, page.Resultado.Endereco_Uf.remove(u'*').trimmed());
        return page.Resultado;
    }
    return {};
}

std::optional<D> choose(const D &found, D chosen, const QString &title)
{
    TfrmConsulta_Dados_Cadastrais_Resultado dialog(title);
    for (const Field &field : fields)
        if (field.member != &D::IE || !found.IE.isEmpty())
            dialog.Inclui(field.description, found.*field.member, chosen.*field.member);
    if (dialog.exec() != QDialog::Accepted) return {};
    const QString before = chosen.Endereco_Cidade;
    for (const int row : dialog.grdConsulta.tickedRows()) // what the source doesn't know stays
        if (const auto member = fields[row].member; !(found.*member).isEmpty()) chosen.*member = found.*member;
    if (chosen.Endereco_Cidade != before && found.Endereco_Cidade_Cod_Ibge.isEmpty())
        chosen.Endereco_Cidade_Cod_Ibge.clear(); // another town's
    chosen.Situacao_Cadastral = found.Situacao_Cadastral;
    return chosen;
}

} // namespace

std::optional<DadosCadastrais> Realizar_Consulta(const DataSet &cliente)
{
    const QString cnpj = cliente.string("CNPJ"), source = Dados->tbConfig.string("CONSULTA_RECEITA_LOCAL");
    QChar kind;
    QString reason;
    if (!ValidaDocumento(cnpj, kind, reason) || kind != u'J') {
        Message::warning("Informe um CNPJ válido para a consulta");
        return {};
    }
    try {
        std::optional<D> found = fetch(source, cnpj);
        if (!found) return {};
        fit(*found, cliente);
        const bool service = source == u"lcReceitaWS" || source == u"lcCnpjJa";
        if (found->Cnpj == cnpj)
            return choose(*found, current(cliente),
                          service ? "Resultado da consulta" : "Dados capturados da Receita Federal");
        reason = "A resposta não é do CNPJ consultado.";
    } catch (const NetError &error) {
        if (error.kind() == NetError::Stopped) return {};
        reason = error.message();
    } catch (const EBrConsultaCNPJException &error) {
        reason = QString::fromUtf8(error.what());
    }
    Message::warning("Não foi possível consultar o CNPJ.\r\n" + reason);
    return {};
}

// ---- The captcha ----------------------------------------------------------------------------------------------------

TfrmBuscaDadosReceitaFederal::TfrmBuscaDadosReceitaFederal(const QString &cnpj)
    : m_cnpj(cnpj),
      m_pagina(Settings::text("consulta.receita", "https://servicos.receita.fazenda.gov.br"), m_desistencia.get_token())
{
    Titulo("Receita Federal");
    imgCaptcha.setMinimumSize(240, 70);
    Conteudo.row(imgCaptcha)
        .row(LabAtualizarCaptcha.says("Atualizar imagem").onClick([this] { AtualizaCaptcha(); }))
        .row(edtCaptcha.capitals().label("Digite os caracteres acima"));
    FormCreate();
    AtualizaCaptcha();
}

// Giving up one wait ends the visit.
void TfrmBuscaDadosReceitaFederal::Visita(const std::function<void()> &pedido)
{
    Espera([&](std::stop_token parar) {
        const std::stop_callback desiste(parar, [this] { m_desistencia.request_stop(); });
        pedido();
    });
}

void TfrmBuscaDadosReceitaFederal::AtualizaCaptcha()
{
    QByteArray picture;
    Visita([&] { picture = m_pagina.Captcha(); });
    imgCaptcha.setValue(picture);
    edtCaptcha.clear();
    edtCaptcha.focus();
}

void TfrmBuscaDadosReceitaFederal::BtGravarClick()
{
    try {
        Visita([this, captcha = edtCaptcha.text()] { Resultado = m_pagina.Consulta(m_cnpj, captcha); });
        accept();
    } catch (const std::runtime_error &error) {
        if (m_desistencia.stop_requested()) return reject();
        Message::information("Tente novamente\r\n" + QString::fromUtf8(error.what()));
        AtualizaCaptcha();
    }
}

// ---- The choice -----------------------------------------------------------------------------------------------------

TfrmConsulta_Dados_Cadastrais_Resultado::TfrmConsulta_Dados_Cadastrais_Resultado(const QString &titulo)
{
    Titulo(titulo);
    cdsConsulta.define({{.name = "selecionado", .size = 1, .label = "Usar", .width = 8, .flag = true},
                        {.name = "Campo_descritivo", .size = 80, .label = "Descrição", .width = 20},
                        {.name = "Valor_consulta", .size = 5000, .label = "Informação da Consulta", .width = 40},
                        {.name = "Valor_base_de_dados", .size = 5000, .label = "Atualmente no cadastro", .width = 40},
                        {.name = "Diferente", .size = 1, .flag = true, .visible = false}});
    grdConsulta.shows(cdsConsulta).ticks("selecionado").lines(14).emptyText("<Nenhum registro selecionado>")
        .rowColor([](const DataSet &linhas, int row) { // what is the same steps back
            return linhas.valueAt(row, "Diferente") == "T" ? QColor() : QColor(Qt::darkGray);
        });
    Botao(btnMarcarTodos.action("Marcar todos", "marcar", [this] { grdConsulta.tickAll(true); }));
    Botao(btnDesmarcarTodos.action("Desmarcar todos", "desmarcar", [this] { grdConsulta.tickAll(false); }));
    Botao(btnMarcarDivergentes.action("Marcar divergentes", "filtro", [this] { MarcaDivergentes(); }));
    Conteudo.wide().row(grdConsulta);
    FormCreate();
}

void TfrmConsulta_Dados_Cadastrais_Resultado::Inclui(const QString &descricao, const QString &consultado,
                                                     const QString &atual)
{
    const QString diferente = consultado != atual ? "T" : "F";
    cdsConsulta.append({{"selecionado", diferente}, {"Campo_descritivo", descricao}, {"Valor_consulta", consultado},
                        {"Valor_base_de_dados", atual}, {"Diferente", diferente}});
    cdsConsulta.first();
}

void TfrmConsulta_Dados_Cadastrais_Resultado::MarcaDivergentes()
{
    for (bool more = cdsConsulta.first(); more; more = cdsConsulta.next())
        grdConsulta.setCell("selecionado", cdsConsulta.value("Diferente"));
    cdsConsulta.first();
}
