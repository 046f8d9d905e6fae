// Where a company's data are looked up by its CNPJ: two JSON services and the federal registry's page. Nothing here
// knows a window or a database; the requests block.
#pragma once

#include "net/https.h"

struct DadosCadastrais
{
    QString Cnpj{}, Razaosocial{}, Nomefantasia{}, Cnae{}, Situacao_Cadastral{}, Inicio_Atividade{}, IE{};
    QString Endereco_Logradouro{}, Endereco_Numero{}, Endereco_Complemento{}, Endereco_Bairro{};
    QString Endereco_Cidade{}, Endereco_Uf{}, Endereco_Cep{}, Endereco_Cidade_Cod_Ibge{};
};

// A source has answered, but not with a company. The text is for the user.
class EBrConsultaCNPJException : public std::runtime_error
{
public:
    explicit EBrConsultaCNPJException(const QString &message) : std::runtime_error(message.toStdString()) {}
};

struct PedidoDeConsulta
{
    QString endereco; // of the service, without a path
    QString cnpj, token;
    int dias = 30;     // how old the service's own copy may be
    int segundos = 60; // for the second attempt; the first has ten at most
};
DadosCadastrais ConsultaReceitaWS(const PedidoDeConsulta &pedido, std::stop_token parar);
DadosCadastrais ConsultaCnpjJa(const PedidoDeConsulta &pedido, std::stop_token parar);

// One visit to the registry's page, which ties the captcha to the query by a cookie.
class TBrConsultaCNPJ
{
public:
    TBrConsultaCNPJ(const QString &endereco, std::stop_token parar);
    QByteArray Captcha(); // the picture
    DadosCadastrais Consulta(const QString &cnpj, const QString &captcha);

private:
    QString m_pasta;
    Https m_site;
};
