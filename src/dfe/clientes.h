// What the clients of a family's services share, and the two that every family has: whether the authority is working,
// and the documents of others that it hands out.
//
// A client keeps its last answer until it is asked again. To be refused is no exception for a client: Executar gives
// false and Msg says why. The component throws it.
#pragma once

#include "dfe/distribuicao.h"
#include "dfe/webservice.h"

class TClienteDFe : public TDFeWebService
{
public:
    // What every answer begins with.
    QString versao, verAplic, xMotivo;
    TdfeTipoAmbiente TpAmb = {};
    int cStat = 0, cUF = 0;

    void Clear() override;
    bool Exigir(); // Executar, and a refusal is the component's error

protected:
    // `pedido` and `resposta` end the names of the saved messages.
    TClienteDFe(TBrDFe &componente, TStatusDFe status, const TServicoDaFamilia &servico, const char *pedido,
                const char *resposta);
    void PrepararServico() override;
    void EncerrarServico() override;
    void DefinirURL() override; // by the settings
    void DefinirServicoEAction() override { usarServico(m_servico.wsdl, m_servico.metodo); }
    QString classe() const override;

    void localizar(const QString &modelo, const QString &uf, double versao); // in the environment TpAmb
    template <class Pedido> void escrever(Pedido &pedido)
    {
        CopiarOpcoesGerador(pedido.Gerador.Opcoes);
        pedido.GerarXML();
        FPDadosMsg = pedido.Gerador.ArquivoFormatoXML;
    }

    // ---- What it answers ----
    void ler(const RespostaDFe &resposta, bool lida); // throws when it couldn't be read
    LinhaDoLog layout() const { return {"Versão Layout", versao}; }
    LinhaDoLog ambiente() const { return {"Ambiente", TpAmbParaCodigo(TpAmb)}; }
    LinhaDoLog aplicativo() const { return {"Versão Aplicativo", verAplic}; }
    LinhaDoLog status() const { return {"Status Código", QString::number(cStat)}; }
    LinhaDoLog motivo() const { return {"Status Descrição", xMotivo}; }
    LinhaDoLog uf() const { return {"UF", SiglaUFDeCodigo(cUF)}; }
    static QString data(const QDateTime &momento) { return momento.toString(u"dd/MM/yyyy HH:mm:ss"); }
    static QString inoperante(const QString &servico); // for TextoErroExcecao

    const TFamiliaDFe &m_familia;
    TStatusDFe m_status;
    TServicoDaFamilia m_servico;
};

// True while the authority is working.
class TDFeStatusServico : public TClienteDFe
{
public:
    TDFeStatusServico(TBrDFe &componente, const TServicoDaFamilia &servico)
        : TClienteDFe(componente, TStatusDFe::stStatusServico, servico, "ped-sta", "sta")
    {
    }

    QDateTime dhRecbto, dhRetorno;
    int TMed = 0; // seconds that a batch takes on average
    QString xObs;

    void Clear() override;

private:
    void DefinirDadosMsg() override;
    bool TratarResposta() override;
    QString TextoLogResposta() override;
    QString TextoErroExcecao(const std::exception &) override { return inoperante(" Consulta do status do serviço:"); }
};

// Fetches documents and events, and saves each as a file. True also when there was none.
class TDistribuicaoDFe : public TClienteDFe
{
public:
    struct Nomes
    {
        TServicoDaFamilia servico;
        TNomesDistDFe pedido;    // with a group around the request, the body is named like the method and has no header
        QString uf = {};         // in the address table: "AN"; empty: that of the settings
        double versao = 0;       // 0: that of the documents
        bool comResumos = false; // summaries are saved too
    };
    TDistribuicaoDFe(TBrDFe &componente, const Nomes &nomes);

    int cUFAutor = 0;
    QString CNPJCPF;
    QString NSU, Chave, ultNSU; // one number, one key, or all that followed the last number: the first that is given

    TRetDistDFeInt retDistDFeInt;
    QStringList ListaArqs; // the names of the files, saved or not
    QString NomeArq;       // that of the last document

    void Clear() override;
    bool Buscar(int cUFAutor, const QString &CNPJCPF, const QString &ultNSU, const QString &NSU = {},
                const QString &Chave = {}); // throws a refusal

private:
    void DefinirURL() override;
    void DefinirDadosMsg() override;
    bool TratarResposta() override;
    QString nomeDe(const TdocZip &item) const;
    QString CaminhoDocumento(const TdocZip &item);
    QString TextoLogResposta() override;
    QString TextoErroExcecao(const std::exception &) override { return inoperante(" Distribuição de DF-e:"); }

    Nomes m_nomes;
};
