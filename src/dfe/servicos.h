// Where the services of the tax authorities are: one table for each family of documents (servicos/*.ini tells its
// form), built in and replaced by a file of the same name in the program's folder.
#pragma once

#include "dfe/conversao.h"
#include "dfe/ini.h"

struct TServicoDFe
{
    QString URL;
    double Versao = 0;           // the one that is offered, at most the one asked for
    QString Servico, SoapAction; // where the table tells them
};

QString VersaoParaTexto(double versao); // 3: "3.00"; empty for none
double TextoParaVersao(QStringView texto);

class TabelaServicos
{
public:
    TabelaServicos() = default;
    // `arquivo` may be empty or missing; `nome` is the built-in table's ("BrCTeServicos").
    TabelaServicos(const QString &arquivo, const QString &nome);

    // Follows the sections from the state's to that of its authority. Throws when none has the service.
    TServicoDFe localizar(const QString &modelo, const QString &uf, TdfeTipoAmbiente ambiente, const QString &servico,
                          double versao) const;

private:
    QString endereco(const QString &secao, const QString &servico, double &versao) const;

    QString m_nome;
    Ini m_tabela;
};
