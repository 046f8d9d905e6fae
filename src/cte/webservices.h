// The tax authority's services for CT-es: those of every issued document (dfe/emissao/clientes.h), and the voiding of
// numbers.
//
//     cte.WebServices.Inutiliza(CNPJ, "NUMEROS PULADOS NA DIGITACAO", 2023, 57, 1, 10, 20);
//     protocolo = cte.WebServices.Inutilizacao.Protocolo;
#pragma once

#include "cte/mensagens.h"
#include "dfe/emissao/clientes.h"

namespace cte {

using TCTeRecepcao = TDFeRecepcao;
using TCTeRetRecepcao = TDFeRetRecepcao;
using TCTeConsulta = TDFeConsulta;
using TCTeEnvEvento = TDFeEnvEvento;

class TCTeInutilizacao : public TClienteDFe
{
public:
    explicit TCTeInutilizacao(TBrDFe &componente);

    QString CNPJ;
    int Modelo = 0, Serie = 0, Ano = 0, NumeroInicial = 0, NumeroFinal = 0;
    const QString &Justificativa() const { return m_justificativa; }
    void setJustificativa(const QString &texto); // at least 15 characters, else it throws

    QString ID, Protocolo;
    QDateTime dhRecbto;
    QString XML_ProcInutCTe, NomeArquivo; // request and answer in one, and where they were saved

    void Clear() override;

private:
    void DefinirURL() override;
    void DefinirDadosMsg() override;
    bool TratarResposta() override;
    void gravar();
    QString TextoLogResposta() override;
    QString PrefixoArquivo() const override;

    QString m_justificativa;
};

class TWebServices : public TServicosDeEmissao
{
public:
    explicit TWebServices(TEmissorDFe &componente);

    TCTeInutilizacao Inutilizacao;

    // Throws what was refused.
    void Inutiliza(const QString &CNPJ, const QString &AJustificativa, int Ano, int Modelo, int Serie,
                   int NumeroInicial, int NumeroFinal);
};

} // namespace cte
