#include "customers/consulta/Fontes.h"

#include "base/ansi.h"
#include "base/rotinas.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>
#include <QUrl>

namespace {

[[noreturn]] void refuse(const QString &reason) { throw EBrConsultaCNPJException(reason); }

QByteArray bodyOf(const Https::Reply &reply)
{
    constexpr int tooMany = 429; // without a token a service answers three a minute
    if (reply.status == tooMany)
        refuse("O serviço só aceita algumas consultas por minuto.\r\nAguarde um minuto e consulte de novo.");
    if (reply.status != 200) refuse(QStringLiteral("O serviço respondeu com o erro %1.").arg(reply.status));
    return reply.body;
}

QJsonObject fetch(const PedidoDeConsulta &request, const QString &path, std::stop_token stop)
{
    QStringList headers;
    if (!request.token.isEmpty()) headers << "Authorization: " + request.token.simplified();
    const auto attempt = [&](int seconds) {
        return bodyOf(Https(stop, seconds).get(request.endereco + path, headers));
    };
    QByteArray body;
    try {
        body = attempt(std::min(request.segundos, 10));
    } catch (const std::runtime_error &) {
        if (stop.stop_requested()) throw;
        body = attempt(request.segundos);
    }
    const QJsonDocument json = QJsonDocument::fromJson(body);
    if (!json.isObject()) refuse("A resposta do serviço não pôde ser lida.");
    return json.object();
}

// "address.street"; of a list, its first entry. What is missing or null is empty.
QString at(QJsonValue value, const QString &path)
{
    for (const QString &name : path.split(u'.')) value = (value.isArray() ? value[0] : value)[name];
    return value.isDouble() ? QString::number(value.toInteger()) : value.toString();
}

// The page without its markup; each value stands on the line after its label.
class Labelled
{
public:
    explicit Labelled(QString page)
    {
        for (const QString &line : page.remove(QRegularExpression(QStringLiteral("<[^>]*>"))).split(u'\n'))
            if (!line.trimmed().isEmpty()) m_lines << line.trimmed();
    }
    QString operator[](const QString &label) const
    {
        const qsizetype line = m_lines.indexOf(label);
        return line < 0 ? QString() : m_lines.value(line + 1).replace("&nbsp;", " ").replace("&amp;", "&");
    }

private:
    QStringList m_lines;
};

} // namespace

DadosCadastrais ConsultaReceitaWS(const PedidoDeConsulta &pedido, std::stop_token parar)
{
    const QJsonObject json = fetch(pedido, "/v1/cnpj/" + pedido.cnpj, parar);
    if (at(json, "status") == u"ERROR") refuse("O serviço recusou a consulta. " + at(json, "message").left(200));
    return {.Cnpj = at(json, "cnpj"),
            .Razaosocial = at(json, "nome"),
            .Nomefantasia = at(json, "fantasia"),
            .Cnae = at(json, "atividade_principal.code"),
            .Situacao_Cadastral = at(json, "situacao"),
            .Inicio_Atividade = DataParaTexto(TextoParaData(at(json, "abertura"))),
            .Endereco_Logradouro = at(json, "logradouro"),
            .Endereco_Numero = at(json, "numero"),
            .Endereco_Complemento = at(json, "complemento"),
            .Endereco_Bairro = at(json, "bairro"),
            .Endereco_Cidade = at(json, "municipio"),
            .Endereco_Uf = at(json, "uf"),
            .Endereco_Cep = at(json, "cep")};
}

DadosCadastrais ConsultaCnpjJa(const PedidoDeConsulta &pedido, std::stop_token parar)
{
    const QString idade = pedido.token.isEmpty() ? QString() : "?company_max_age=" + QString::number(pedido.dias);
    const QJsonObject json = fetch(pedido, "/companies/" + pedido.cnpj + idade, parar);
    if (at(json, "registration.status") == u"ERROR") refuse("O serviço recusou a consulta.");
    return {.Cnpj = at(json, "tax_id"),
            .Razaosocial = at(json, "name"),
            .Nomefantasia = at(json, "alias"),
            .Cnae = at(json, "primary_activity.code"),
            .Situacao_Cadastral = at(json, "registration.status"),
            .Inicio_Atividade =
                DataParaTexto(QDate::fromString(at(json, "registration.status_date").left(10), Qt::ISODate)),
            .IE = SoNumeros(at(json, "sintegra.home_state_registration")),
            .Endereco_Logradouro = at(json, "address.street"),
            .Endereco_Numero = at(json, "address.number"),
            .Endereco_Complemento = at(json, "address.details"),
            .Endereco_Bairro = at(json, "address.neighborhood"),
            .Endereco_Cidade = at(json, "address.city"),
            .Endereco_Uf = at(json, "address.state"),
            .Endereco_Cep = at(json, "address.zip"),
            .Endereco_Cidade_Cod_Ibge = at(json, "address.city_ibge")};
}

TBrConsultaCNPJ::TBrConsultaCNPJ(const QString &endereco, std::stop_token parar)
    : m_pasta(endereco + "/Servicos/cnpjreva/"), m_site(std::move(parar))
{
}

QByteArray TBrConsultaCNPJ::Captcha()
{
    try {
        return bodyOf(m_site.get(m_pasta + "captcha/gerarCaptcha.asp"));
    } catch (const std::runtime_error &error) {
        refuse("Erro na hora de fazer o download da imagem do captcha.\r\n" + QString::fromUtf8(error.what()));
    }
}

DadosCadastrais TBrConsultaCNPJ::Consulta(const QString &cnpj, const QString &captcha)
{
    const QByteArray form = "origem=comprovante&cnpj=" + SoNumeros(cnpj).toLatin1() + "&txtTexto_captcha_serpro_gov_br="
                            + QUrl::toPercentEncoding(captcha.trimmed()) + "&search_type=cnpj";
    const QString target = m_pasta + "valida.asp";
    QString page;
    for (int attempt = 0; attempt < 3; ++attempt) {
        m_site.setCookie(target, "flag=1");
        page = Ansi::decodeUnlessUtf8(
            bodyOf(m_site.post(target, form, {"Referer: " + m_pasta + "Cnpjreva_Solicitacao_CS.asp"})));
        const bool formAgain =
            page.contains(u"Captcha Sonoro") && page.contains(u"Digite o número de CNPJ da empresa e clique em");
        if (!formAgain) break;
    }
    constexpr const char *unknown = "Não existe no Cadastro de Pessoas Jurídicas o número de CNPJ informado. "
                                    "Verifique se o mesmo foi digitado corretamente.";
    static const std::pair<QString, QString> refusals[] = {
        {"Imagem com os caracteres anti robô", "Captcha errado."},
        {"Erro na Consulta", "Erro na consulta. Atualize o captcha."},
        {unknown, unknown},
        {"a. No momento não podemos atender a sua solicitação. Por favor tente mais tarde.",
         "Erro no site da Receita Federal. Tente mais tarde."}};
    for (const auto &[sign, reason] : refusals)
        if (page.contains(sign)) refuse(reason);

    const Labelled read(page);
    if (read["NOME EMPRESARIAL"].trimmed().isEmpty()) refuse("Não foi possível obter os dados.");
    return {.Cnpj = read["NÚMERO DE INSCRIÇÃO"],
            .Razaosocial = read["NOME EMPRESARIAL"],
            .Nomefantasia = read["TÍTULO DO ESTABELECIMENTO (NOME DE FANTASIA)"],
            .Cnae = read["CÓDIGO E DESCRIÇÃO DA ATIVIDADE ECONÔMICA PRINCIPAL"],
            .Situacao_Cadastral = read["SITUAÇÃO CADASTRAL"],
            .Inicio_Atividade = DataParaTexto(TextoParaData(read["DATA DE ABERTURA"])),
            .Endereco_Logradouro = read["LOGRADOURO"],
            .Endereco_Numero = read["NÚMERO"],
            .Endereco_Complemento = read["COMPLEMENTO"],
            .Endereco_Bairro = read["BAIRRO/DISTRITO"],
            .Endereco_Cidade = read["MUNICÍPIO"],
            .Endereco_Uf = read["UF"],
            .Endereco_Cep = read["CEP"]};
}
