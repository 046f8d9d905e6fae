// The rules of one bank: how its slips are numbered, what its files look like, what its codes mean. A bank is mostly
// facts (DadosBanco and the tables it names); a class of its own replaces the operations that are different there.
#pragma once

#include "boleto/titulo.h"

#include <memory>

namespace Boleto {

class Registro;
struct Codigos;
struct DadosRetorno;
struct LeiauteRemessa;
struct LeiauteRetorno;

struct DadosBanco
{
    int Numero = 0, Digito = 0;
    QString Nome = QStringLiteral("Não definido");

    int TamanhoMaximoNossoNum = 10, TamanhoAgencia = 4, TamanhoConta = 10;
    int TamanhoCarteira = 0;
    QString CodigosMoraAceitos = QStringLiteral("12"), CodigosGeracaoAceitos = QStringLiteral("0123456789");
    bool exigeAgenciaDigito = true, exigeContaDigito = true;
    bool usaCodigoTransmissao = false, usaOperacao = false; // only some banks have them, and these need them
    bool nomeiaRemessa = false; // takes a file only under the name that it has for it

    // How the bank wants the title of an invoice for services.
    QString EspecieDeServico = QStringLiteral("DS");    // some know only those that go without the paper
    QString SemInstrucao240 = QStringLiteral("00");     // some read other codes in that place
    QString InstrucaoDaMulta400 = QStringLiteral("00"); // some take a fine only with one
    bool jurosAoMes400 = false;                         // a rate, in place of an amount for each day

    int NumeroCorrespondente = 0; // another bank whose return files are read as well
    int LayoutVersaoArquivo = 0, LayoutVersaoLote = 0;
    QStringList OrientacoesBanco{}; // printed on the slip

    const Registro *campoLivre = nullptr; // the bank's 25 digits of the bar code

    // A layout without remittance is refused.
    const LeiauteRemessa *remessa400 = nullptr, *remessa240 = nullptr;
    const LeiauteRetorno *retorno400 = nullptr, *retorno240 = nullptr;
    const Codigos *codigos400 = nullptr, *codigos240 = nullptr;
};

class TBrBancoClass : public DadosBanco
{
public:
    explicit TBrBancoClass(TBrBoleto &boleto, DadosBanco dados = {});
    virtual ~TBrBancoClass() = default;

    TBrBoleto &BrBoleto;

    // ---- The slip
    virtual QString DefineLocalPagamento() const;
    virtual int CalcularTamMaximoNossoNumero(const QString &Carteira, const QString &NossoNumero = {}) const;
    virtual QString CalcularDigitoVerificador(const TBrTitulo &titulo) const; // of the nosso número
    virtual QString MontarCampoNossoNumero(const TBrTitulo &titulo) const;
    virtual QString MontarCampoCodigoCedente(const TBrTitulo &titulo) const;
    virtual QString MontarCampoCarteira(const TBrTitulo &titulo) const;
    virtual bool BancoNumera(const TBrTitulo &) const { return false; } // and issues the slip with it
    QString MontarCodigoBarras(const TBrTitulo &titulo) const; // 44 digits, every number in them whole; or throws

    // ---- Codes, by the layout that the component has
    const Codigos &codigos() const;
    QString TipoOcorrenciaToDescricao(TBrTipoOcorrencia tipo) const; // empty for what the bank has no words for
    QString TipoOCorrenciaToCod(TBrTipoOcorrencia tipo) const;
    TBrTipoOcorrencia CodOcorrenciaToTipo(int codigo) const;
    QString CodMotivoRejeicaoToDescricao(TBrTipoOcorrencia tipo, int codigo) const;
    QString CodMotivoRejeicaoToDescricao(TBrTipoOcorrencia tipo, QStringView codigo) const;
    QString TipoOcorrenciaToCodRemessa(TBrTipoOcorrencia tipo) const;
    TBrTipoOcorrencia CodOcorrenciaToTipoRemessa(int codigo) const;
    virtual QString CompOcorrenciaOutrosDadosToCodigo(TBrComplementoOcorrenciaOutrosDados) const { return {}; }
    virtual QString CompOcorrenciaOutrosDadosToDescricao(TBrComplementoOcorrenciaOutrosDados) const { return {}; }

    // ---- Files
    virtual const LeiauteRemessa *leiauteRemessa() const; // for the component's layout; none when the bank has none
    virtual QString CalcularNomeArquivoRemessa() const;   // which no file has

    // Throws when a return file is another payee's: an empty number isn't compared. `codigoCedente`: `conta` is his
    // code at the bank.
    void ValidarDadosRetorno(const QString &agencia, const QString &conta, const QString &cnpjCpf = {},
                             bool codigoCedente = false) const;

protected:
    virtual const Registro *DefineCampoLivreCodigoBarras(const TBrTitulo &) const { return campoLivre; }
    bool remessaExiste(const QString &nome) const;
};

// ---- Which banks there are ------------------------------------------------------------------------------------------

enum TBrTipoCobranca : quint8 {
    cobNenhum, cobBancoDoBrasil, cobSantander, cobCaixaEconomica, cobCaixaSicob, cobBradesco, cobItau,
    cobBancoMercantil, cobSicred, cobBancoob, cobBanrisul, cobBanestes, cobHSBC, cobBancoDoNordeste, cobBRB,
    cobBicBanco, cobBradescoSICOOB, cobBancoSafra, cobSafraBradesco, cobBancoCECRED, cobBancoDaAmazonia,
    cobBancoDoBrasilSICOOB, cobUniprime, cobUnicredRS, cobBanese, cobCrediSIS, cobUnicredES, cobBancoCresolSCRS,
    cobCitiBank, cobBancoABCBrasil, cobDaycoval, cobUniprimeNortePR, cobBancoPine, cobBancoPineBradesco, cobUnicredSC,
    cobBancoAlfa, cobBancoDoBrasilAPI, cobBancoDoBrasilWS, cobBancoCresol, cobMoneyPlus, cobBancoC6,
    cobBancoRendimento, cobBancoInter, cobBancoSofisaSantander, cobBS2, cobPenseBankAPI, cobBTGPactual,
    cobBancoOriginal,
    // The program's own files for the cooperatives of bank 756
    cobCooperativaSicoob, cobCooperativaDiviCred
};

std::unique_ptr<TBrBancoClass> criaBanco(TBrTipoCobranca tipo, TBrBoleto &boleto);
TBrTipoCobranca BancoFeito(qint64 numero); // by its number; cobNenhum when its slips aren't made here

// The bank that a component works with. Choosing another one brings that bank's own widths and versions.
class TBrBanco
{
public:
    explicit TBrBanco(TBrBoleto &boleto);
    ~TBrBanco();

    TBrTipoCobranca TipoCobranca() const { return m_tipo; }
    void setTipoCobranca(TBrTipoCobranca tipo);

    // Printed on the slip; the bank's own text as long as no other is set.
    QString LocalPagamento() const;
    void setLocalPagamento(const QString &local) { m_localPagamento = local; }

    TBrBancoClass &operator*() const { return *m_banco; }
    TBrBancoClass *operator->() const { return m_banco.get(); }

private:
    TBrBoleto &m_boleto;
    TBrTipoCobranca m_tipo = cobNenhum;
    std::unique_ptr<TBrBancoClass> m_banco;
    QString m_localPagamento;
};

} // namespace Boleto
