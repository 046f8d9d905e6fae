#include "customers/consulta/Fontes.h"

#include "base/ansi.h"
#include "base/rotinas.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>
#include <QUrl>

namespace {

[[noreturn]] void recusa(const QString &motivo) { throw EBrConsultaCNPJException(motivo); }

QByteArray corpo(const Https::Reply &resposta)
{
    constexpr int excesso = 429; // without a token a service answers three a minute
    if (resposta.status == excesso)
        recusa("O serviço só aceita algumas consultas por minuto.\r\nAguarde um minuto e consulte de novo.");
    if (resposta.status != 200) recusa(QStringLiteral("O serviço respondeu com o erro %1.").arg(resposta.status));
    return resposta.body;
}

QJsonObject busca(const PedidoDeConsulta &pedido, const QString &caminho, std::stop_token parar)
{
    QStringList cabecalhos;
    if (!pedido.token.isEmpty()) cabecalhos << "Authorization: " + pedido.token.simplified();
    const auto tentativa = [&](int segundos) {
        return corpo(Https(parar, segundos).get(pedido.endereco + caminho, cabecalhos));
    };
    QByteArray lido;
    try {
        lido = tentativa(std::min(pedido.segundos, 10));
    } catch (const std::runtime_error &) {
        if (parar.stop_requested()) throw;
        lido = tentativa(pedido.segundos);
    }
    const QJsonDocument json = QJsonDocument::fromJson(lido);
    if (!json.isObject()) recusa("A resposta do serviço não pôde ser lida.");
    return json.object();
}

// "address.street"; of a list, its first entry. What is missing or null is empty.
QString em(QJsonValue valor, const QString &caminho)
{
    for (const QString &nome : caminho.split(u'.')) valor = (valor.isArray() ? valor[0] : valor)[nome];
    return valor.isDouble() ? QString::number(valor.toInteger()) : valor.toString();
}

// The page without its markup; each value stands on the line after its label.
class Rotulos
{
public:
    explicit Rotulos(QString pagina)
    {
        for (const QString &linha : pagina.remove(QRegularExpression(QStringLiteral("<[^>]*>"))).split(u'\n'))
            if (!linha.trimmed().isEmpty()) m_linhas << linha.trimmed();
    }
    QString operator[](const QString &rotulo) const
    {
        const qsizetype linha = m_linhas.indexOf(rotulo);
        return linha < 0 ? QString() : m_linhas.value(linha + 1).replace("&nbsp;", " ").replace("&amp;", "&");
    }

private:
    QStringList m_linhas;
};

} // namespace

DadosCadastrais ConsultaReceitaWS(const PedidoDeConsulta &pedido, std::stop_token parar)
{
    const QJsonObject json = busca(pedido, "/v1/cnpj/" + pedido.cnpj, parar);
    if (em(json, "status") == u"ERROR") recusa("O serviço recusou a consulta. " + em(json, "message").left(200));
    return {.Cnpj = em(json, "cnpj"),
            .Razaosocial = em(json, "nome"),
            .Nomefantasia = em(json, "fantasia"),
            .Cnae = em(json, "atividade_principal.code"),
            .Situacao_Cadastral = em(json, "situacao"),
            .Inicio_Atividade = DataParaTexto(TextoParaData(em(json, "abertura"))),
            .Endereco_Logradouro = em(json, "logradouro"),
            .Endereco_Numero = em(json, "numero"),
            .Endereco_Complemento = em(json, "complemento"),
            .Endereco_Bairro = em(json, "bairro"),
            .Endereco_Cidade = em(json, "municipio"),
            .Endereco_Uf = em(json, "uf"),
            .Endereco_Cep = em(json, "cep")};
}

DadosCadastrais ConsultaCnpjJa(const PedidoDeConsulta &pedido, std::stop_token parar)
{
    const QString idade = pedido.token.isEmpty() ? QString() : "?company_max_age=" + QString::number(pedido.dias);
    const QJsonObject json = busca(pedido, "/companies/" + pedido.cnpj + idade, parar);
    if (em(json, "registration.status") == u"ERROR") recusa("O serviço recusou a consulta.");
    return {.Cnpj = em(json, "tax_id"),
            .Razaosocial = em(json, "name"),
            .Nomefantasia = em(json, "alias"),
            .Cnae = em(json, "primary_activity.code"),
            .Situacao_Cadastral = em(json, "registration.status"),
            .Inicio_Atividade =
                DataParaTexto(QDate::fromString(em(json, "registration.status_date").left(10), Qt::ISODate)),
            .IE = SoNumeros(em(json, "sintegra.home_state_registration")),
            .Endereco_Logradouro = em(json, "address.street"),
            .Endereco_Numero = em(json, "address.number"),
            .Endereco_Complemento = em(json, "address.details"),
            .Endereco_Bairro = em(json, "address.neighborhood"),
            .Endereco_Cidade = em(json, "address.city"),
            .Endereco_Uf = em(json, "address.state"),
            .Endereco_Cep = em(json, "address.zip"),
            .Endereco_Cidade_Cod_Ibge = em(json, "address.city_ibge")};
}

TBrConsultaCNPJ::TBrConsultaCNPJ(const QString &endereco, std::stop_token parar)
    : m_pasta(endereco + "/Servicos/cnpjreva/"), m_site(std::move(parar))
{
}

QByteArray TBrConsultaCNPJ::Captcha()
{
    try {
        return corpo(m_site.get(m_pasta + "captcha/gerarCaptcha.asp"));
    } catch (const std::runtime_error &erro) {
        recusa("Erro na hora de fazer o download da imagem do captcha.\r\n" + QString::fromUtf8(erro.what()));
    }
}

DadosCadastrais TBrConsultaCNPJ::Consulta(const QString &cnpj, const QString &captcha)
{
    const QByteArray formulario = "origem=comprovante&cnpj=" + SoNumeros(cnpj).toLatin1()
                                  + "&txtTexto_captcha_serpro_gov_br=" + QUrl::toPercentEncoding(captcha.trimmed())
                                  + "&search_type=cnpj";
    const QString destino = m_pasta + "valida.asp";
    QString pagina;
    for (int tentativa = 0; tentativa < 3; ++tentativa) {
        m_site.setCookie(destino, "flag=1");
        pagina = Ansi::decodeUnlessUtf8(
            corpo(m_site.post(destino, formulario, {"Referer: " + m_pasta + "Cnpjreva_Solicitacao_CS.asp"})));
        const bool deNovo =
            pagina.contains(u"Captcha Sonoro") && pagina.contains(u"Digite o número de CNPJ da empresa e clique em");
        if (!deNovo) break;
    }
    constexpr const char *desconhecido = "Não existe no Cadastro de Pessoas Jurídicas o número de CNPJ informado. "
                                         "Verifique se o mesmo foi digitado corretamente.";
    static const std::pair<QString, QString> recusas[] = {
        {"Imagem com os caracteres anti robô", "Captcha errado."},
        {"Erro na Consulta", "Erro na consulta. Atualize o captcha."},
        {desconhecido, desconhecido},
        {"a. No momento não podemos atender a sua solicitação. Por favor tente mais tarde.",
         "Erro no site da Receita Federal. Tente mais tarde."}};
    for (const auto &[sinal, motivo] : recusas)
        if (pagina.contains(sinal)) recusa(motivo);

    const Rotulos lidos(pagina);
    if (lidos["NOME EMPRESARIAL"].trimmed().isEmpty()) recusa("Não foi possível obter os dados.");
    return {.Cnpj = lidos["NÚMERO DE INSCRIÇÃO"],
            .Razaosocial = lidos["NOME EMPRESARIAL"],
            .Nomefantasia = lidos["TÍTULO DO ESTABELECIMENTO (NOME DE FANTASIA)"],
            .Cnae = lidos["CÓDIGO E DESCRIÇÃO DA ATIVIDADE ECONÔMICA PRINCIPAL"],
            .Situacao_Cadastral = lidos["SITUAÇÃO CADASTRAL"],
            .Inicio_Atividade = DataParaTexto(TextoParaData(lidos["DATA DE ABERTURA"])),
            .Endereco_Logradouro = lidos["LOGRADOURO"],
            .Endereco_Numero = lidos["NÚMERO"],
            .Endereco_Complemento = lidos["COMPLEMENTO"],
            .Endereco_Bairro = lidos["BAIRRO/DISTRITO"],
            .Endereco_Cidade = lidos["MUNICÍPIO"],
            .Endereco_Uf = lidos["UF"],
            .Endereco_Cep = lidos["CEP"]};
}
