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
constexpr struct Campo
{
    const char *descricao;
    QString D::*membro;
    const char *coluna; // of CLIENTE
    bool digitos = false;
} campos[] = {{"Início das Atividades", &D::Inicio_Atividade, nullptr},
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
void ajusta(D &achado, const DataSet &cliente)
{
    for (const Campo &campo : campos) {
        if (!campo.coluna) continue;
        QString &texto = achado.*campo.membro;
        const Column &coluna = cliente.columns()[size_t(cliente.columnIndex(QString::fromLatin1(campo.coluna)))];
        texto = texto.remove(u'*').simplified().toUpper().normalized(QString::NormalizationForm_C);
        texto = (campo.digitos ? SoNumeros(texto) : Ansi::decode(Ansi::encode(texto))).left(coluna.size).trimmed();
    }
    achado.Situacao_Cadastral = achado.Situacao_Cadastral.simplified().left(100);
    if (achado.Endereco_Cidade_Cod_Ibge.isEmpty())
        achado.Endereco_Cidade_Cod_Ibge = PegaCodigoIbgeCidade(achado.Endereco_Cidade, achado.Endereco_Uf);
}

D cadastrado(const DataSet &cliente)
{
    D atual;
    for (const Campo &campo : campos)
        if (campo.coluna) atual.*campo.membro = cliente.string(campo.coluna);
    atual.Endereco_Uf =
        Dados->IB_Frelvano
            .value("select DESCRICAO from UF where COD_UF = :uf", {{"uf", cliente.value("ENDERECO_ENTREGA_COD_UF")}})
            .toString();
    return atual;
}

D consultaServico(decltype(ConsultaReceitaWS) servico, const QString &nome, const QString &endereco,
                  const QString &cnpj)
{
    const Query &config = Dados->tbConfig;
    PedidoDeConsulta pedido{endereco, cnpj, Secret::decrypt(config.string("TOKEN_CONSULTA_RECEITA")).trimmed()};
    if (const int dias = config.string("DIAS_CONSULTA_RECEITA_WS").trimmed().toInt(); dias > 0) pedido.dias = dias;
    if (const int limite = int(config.integer("TIMEOUT_CONSULTA_RECEITA")); limite > 0) pedido.segundos = limite;
    const QString idade =
        pedido.token.isEmpty() ? QString() : QStringLiteral(" Dados atualizados em %1 dias").arg(pedido.dias);
    const QString aviso =
        QStringLiteral("Consultando %1.%2\nAguardando %3 seg. para a resposta").arg(nome, idade).arg(pedido.segundos);
    D achado;
    EsperaAvisando(aviso, [&](std::stop_token parar) { achado = servico(pedido, parar); });
    return achado;
}

std::optional<D> busca(const QString &fonte, const QString &cnpj)
{
    if (fonte == u"lcReceitaWS")
        return consultaServico(ConsultaReceitaWS, "ReceitaWS",
                               Settings::text("consulta.receitaws", "https://www.receitaws.com.br"), cnpj);
    if (fonte == u"lcCnpjJa")
        return consultaServico(ConsultaCnpjJa, "CNPJá", Settings::text("consulta.cnpjja", "https://api.cnpja.com.br"),
                               cnpj);
    if (fonte == u"lcCaixaEconomica") {
        Message::information("Consulta pela CEF em construção");
    } else if (fonte == u"lcMinisterio_do_trabalho") {
        Message::information("Consulta pelo Ministério do Trabalho em construção");
    } else if (TfrmBuscaDadosReceitaFederal pagina(cnpj); pagina.exec() == QDialog::Accepted) {
        pagina.Resultado.IE = TDMCTE().NFe_BuscaIE(cnpj, pagina.Resultado.Endereco_Uf.remove(u'*').trimmed());
        return pagina.Resultado;
    }
    return {};
}

std::optional<D> escolhe(const D &achado, D escolhido, const QString &titulo)
{
    TfrmConsulta_Dados_Cadastrais_Resultado dialogo(titulo);
    for (const Campo &campo : campos)
        if (campo.membro != &D::IE || !achado.IE.isEmpty())
            dialogo.Inclui(campo.descricao, achado.*campo.membro, escolhido.*campo.membro);
    if (dialogo.exec() != QDialog::Accepted) return {};
    const QString antes = escolhido.Endereco_Cidade;
    for (const int linha : dialogo.grdConsulta.tickedRows()) // what the source doesn't know stays
        if (const auto membro = campos[linha].membro; !(achado.*membro).isEmpty()) escolhido.*membro = achado.*membro;
    if (escolhido.Endereco_Cidade != antes && achado.Endereco_Cidade_Cod_Ibge.isEmpty())
        escolhido.Endereco_Cidade_Cod_Ibge.clear(); // another town's
    escolhido.Situacao_Cadastral = achado.Situacao_Cadastral;
    return escolhido;
}

} // namespace

std::optional<DadosCadastrais> Realizar_Consulta(const DataSet &cliente)
{
    const QString cnpj = cliente.string("CNPJ"), fonte = Dados->tbConfig.string("CONSULTA_RECEITA_LOCAL");
    QChar tipo;
    QString motivo;
    if (!ValidaDocumento(cnpj, tipo, motivo) || tipo != u'J') {
        Message::warning("Informe um CNPJ válido para a consulta");
        return {};
    }
    try {
        std::optional<D> achado = busca(fonte, cnpj);
        if (!achado) return {};
        ajusta(*achado, cliente);
        const bool servico = fonte == u"lcReceitaWS" || fonte == u"lcCnpjJa";
        if (achado->Cnpj == cnpj)
            return escolhe(*achado, cadastrado(cliente),
                           servico ? "Resultado da consulta" : "Dados capturados da Receita Federal");
        motivo = "A resposta não é do CNPJ consultado.";
    } catch (const NetError &erro) {
        if (erro.kind() == NetError::Stopped) return {};
        motivo = erro.message();
    } catch (const EBrConsultaCNPJException &erro) {
        motivo = QString::fromUtf8(erro.what());
    }
    Message::warning("Não foi possível consultar o CNPJ.\r\n" + motivo);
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
    QByteArray imagem;
    Visita([&] { imagem = m_pagina.Captcha(); });
    imgCaptcha.setValue(imagem);
    edtCaptcha.clear();
    edtCaptcha.focus();
}

void TfrmBuscaDadosReceitaFederal::BtGravarClick()
{
    try {
        Visita([this, captcha = edtCaptcha.text()] { Resultado = m_pagina.Consulta(m_cnpj, captcha); });
        accept();
    } catch (const std::runtime_error &erro) {
        if (m_desistencia.stop_requested()) return reject();
        Message::information("Tente novamente\r\n" + QString::fromUtf8(erro.what()));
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
    grdConsulta.shows(cdsConsulta)
        .ticks("selecionado")
        .lines(14)
        .emptyText("<Nenhum registro selecionado>")
        .rowColor([](const DataSet &linhas, int linha) { // what is the same steps back
            return linhas.valueAt(linha, "Diferente") == "T" ? QColor() : QColor(Qt::darkGray);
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
    cdsConsulta.append({{"selecionado", diferente},
                        {"Campo_descritivo", descricao},
                        {"Valor_consulta", consultado},
                        {"Valor_base_de_dados", atual},
                        {"Diferente", diferente}});
    cdsConsulta.first();
}

void TfrmConsulta_Dados_Cadastrais_Resultado::MarcaDivergentes()
{
    for (bool mais = cdsConsulta.first(); mais; mais = cdsConsulta.next())
        grdConsulta.setCell("selecionado", cdsConsulta.value("Diferente"));
    cdsConsulta.first();
}
