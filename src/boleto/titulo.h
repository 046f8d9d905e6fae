// One collection: the payee, his titles and who pays them. Plain values; what has a rule has a setter. The rules ask
// the bank for its widths and codes, so choose the bank first, then fill the payee, then create the titles.
#pragma once

#include "base/money.h"
#include "boleto/ocorrencias.h"

#include <QDate>
#include <QStringList>

#include <stdexcept>
#include <vector>

namespace Boleto {

class TBrBoleto;
class TBrTitulo;

// Why a slip or a bank file can't be made or read: a message for its user.
class EBrBoletoException : public std::runtime_error
{
public:
    explicit EBrBoletoException(const QString &mensagem) : std::runtime_error(mensagem.toStdString()) {}
    QString message() const { return QString::fromUtf8(what()); }
};

// ---- Choices ------------------------------------------------------------------------------------------------------

enum TBrLayoutRemessa : quint8 { c400, c240 };
enum TBrPessoa : quint8 { pFisica, pJuridica, pOutras, pNenhum };
enum TBrAceiteTitulo : quint8 { atSim, atNao };
enum TBrResponEmissao : quint8 { tbCliEmite, tbBancoEmite, tbBancoReemite, tbBancoNaoReemite, tbBancoPreEmite };
enum TBrCaracTitulo : quint8 {
    tcSimples, tcVinculada, tcCaucionada, tcDescontada, tcVendor, tcDireta, tcSimplesRapComReg, tcCaucionadaRapComReg,
    tcDiretaEspecial
};
enum TBrTipoCarteira : quint8 { tctSimples, tctRegistrada, tctEletronica };
enum TBrCarteiraEnvio : quint8 { tceCedente, tceBanco, tceBancoEmail };
enum TBrIdentDistribuicao : quint8 { tbBancoDistribui, tbClienteDistribui };
enum TBrTipoDesconto : quint8 {
    tdNaoConcederDesconto, tdValorFixoAteDataInformada, tdPercentualAteDataInformada, tdValorAntecipacaoDiaCorrido,
    tdValorAntecipacaoDiaUtil, tdPercentualSobreValorNominalDiaCorrido, tdPercentualSobreValorNominalDiaUtil,
    tdCancelamentoDesconto
};
enum TBrCodigoDesconto : quint8 { cdSemDesconto, cdValorFixo };
enum TBrCodigoJuros : quint8 { cjValorDia, cjTaxaMensal, cjIsento, cjValorMensal, cjTaxaDiaria };
enum TBrCodigoMulta : quint8 { cmValorFixo, cmPercentual, cmIsento };
enum TBrCodigoNegativacao : quint8 {
    cnNenhum, cnProtestarCorrido, cnProtestarUteis, cnNaoProtestar, cnNegativar, cnNaoNegativar, cnCancelamento
};
enum TBrTipoDiasIntrucao : quint8 { diCorridos, diUteis };
enum TBrTipoChavePIX : quint8 { tchNenhuma, tchCPF, tchCNPJ, tchCelular, tchEmail, tchAleatoria };
enum TBrComplementoOcorrenciaOutrosDados : quint8 {
    TCompDesconto, TCompJurosDia, TCompDescontoDiasAntecipacao, TCompDataLimiteDesconto, TCompCancelaProtestoAutomatico,
    TCompCarteiraCobranca, TCompCancelaNegativacaoAutomatica
};
enum TBrTipoImpressao : quint8 { tipCarne, tipNormal };

// ---- Who is paid, and who pays --------------------------------------------------------------------------------------

class TBrCedente
{
public:
    explicit TBrCedente(const TBrBoleto &boleto) : m_boleto(&boleto) {}

    QString Nome, FantasiaCedente, CodigoCedente, CodigoTransmissao, AgenciaDigito, ContaDigito, Modalidade, Convenio;
    QString Logradouro, NumeroRes, Complemento, Bairro, Cidade, UF, CEP, Telefone, Operacao;
    QString DigitoVerificadorAgenciaConta; // one digit over both, where a bank has it
    TBrPessoa TipoInscricao = pJuridica;
    TBrTipoCarteira TipoCarteira = tctSimples;
    TBrResponEmissao ResponEmissao = tbCliEmite;
    TBrCaracTitulo CaracTitulo = tcSimples;
    TBrIdentDistribuicao IdentDistribuicao = tbClienteDistribui;
    int TipoDocumento = 1;
    struct
    {
        TBrTipoChavePIX TipoChave = tchNenhuma;
        QString Chave;
    } PIX;

    // Numbers get the bank's width; anything else, a longer number too, stays as it is.
    const QString &Agencia() const { return m_agencia; }
    void setAgencia(const QString &agencia);
    const QString &Conta() const { return m_conta; }
    void setConta(const QString &conta);

    // Throws when the check digits are wrong for his kind (TipoInscricao); keeps the number with its punctuation.
    const QString &CNPJCPF() const { return m_cnpjCpf; }
    void setCNPJCPF(const QString &numero);

private:
    const TBrBoleto *m_boleto;
    QString m_agencia, m_conta, m_cnpjCpf;
};

struct TBrSacadoAvalista // who answers for the payer
{
    TBrPessoa Pessoa = pNenhum;
    QString NomeAvalista, CNPJCPF, Logradouro, Numero, Complemento, Bairro, Cidade, UF, CEP;
};

struct TBrSacado
{
    TBrPessoa Pessoa = pFisica;
    QString NomeSacado, CNPJCPF, Logradouro, Numero, Complemento, Bairro, Cidade, UF, CEP, Email, Mensagem;
    TBrSacadoAvalista SacadoAvalista;
};

// ---- One title ----------------------------------------------------------------------------------------------------

// What the bank shall do, or says that it did.
class TBrOcorrencia
{
public:
    explicit TBrOcorrencia(const TBrTitulo &titulo) : m_titulo(titulo) {}
    TBrTipoOcorrencia Tipo = toRemessaRegistrar;
    TBrComplementoOcorrenciaOutrosDados ComplementoOutrosDados = TCompDesconto; // what "other data" are
    QString CodigoBanco; // as the return file has it

    // In the bank's words; a code that its tables don't know is shown as unknown.
    QString Descricao() const;

private:
    const TBrTitulo &m_titulo;
};

struct TBrTituloLiquidacao // where and how it was paid
{
    int Banco = 0;
    QString Agencia, Origem, FormaPagto;
};

struct TBrDadosNFe // an invoice behind the title
{
    QString NumNFe, ChaveNFe;
    Money ValorNFe;
    QDate EmissaoNFe;
};

struct TBrBoletoPIXQRCode
{
    QString emv, url, txId;
};

// A day after the due date on which something begins, as a date or as a distance: each follows from the other.
class TBrPrazo
{
public:
    QDate data() const { return m_data; }
    int dias() const { return m_dias; }
    TBrTipoDiasIntrucao tipo() const { return m_tipo; }
    void setData(QDate data, QDate vencimento);
    void setDias(int dias, QDate vencimento);
    void setTipo(TBrTipoDiasIntrucao tipo, QDate vencimento);
    void ajusta(QDate vencimento); // the due date is another

private:
    QDate m_data;
    int m_dias = 0;
    TBrTipoDiasIntrucao m_tipo = diCorridos;
};

int DiasUteisEntre(QDate de, QDate ate); // Monday to Friday, `ate` itself included

class TBrTitulo
{
public:
    TBrTitulo(TBrBoleto &boleto, QDate hoje); // TBrBoleto::CriarTituloNaLista makes them
    TBrTitulo(const TBrTitulo &) = delete;
    TBrTitulo &operator=(const TBrTitulo &) = delete;

    TBrBoleto &BrBoleto;

    // ---- What it is
    QString NumeroDocumento;                    // the payee's document: the number of the invoice
    QString SeuNumero;                          // his own control number
    QString EspecieDoc = QStringLiteral("DM");  // "DM", "DS", "NP"...
    TBrAceiteTitulo Aceite = atNao;
    QDate DataDocumento, DataProcessamento;
    int Parcela = 0, TotalParcelas = 0;
    TBrSacado Sacado;
    std::vector<TBrDadosNFe> ListaDadosNFe;
    TBrBoletoPIXQRCode QrCode;

    // Digits, in the width that the bank has for this carteira; throws when there are more.
    const QString &NossoNumero() const { return m_nossoNumero; }
    void setNossoNumero(const QString &numero);
    void setNossoNumeroCompleto(const QString &numero); // of any width, as a return file has it
    bool TemNossoNumero() const;                        // zeros are none
    const QString &Carteira() const { return m_carteira; } // numbers get the bank's width
    void setCarteira(const QString &carteira);
    Money ValorDocumento() const { return m_valorDocumento; } // whole cents
    void setValorDocumento(Money valor) { m_valorDocumento = valor.rounded(2); }
    QDate Vencimento() const { return m_vencimento; }
    void setVencimento(QDate vencimento);

    // ---- What the bank shall do with it
    TBrOcorrencia OcorrenciaOriginal{*this};
    QString Instrucao1, Instrucao2, Instrucao3;
    TBrCaracTitulo CaracTitulo;
    TBrCarteiraEnvio CarteiraEnvio;
    TBrTipoImpressao TipoImpressao = tipNormal;
    TBrCodigoNegativacao CodigoNegativacao = cnNenhum;
    QDate DataBaixa, DataLimitePagto;

    QDate DataProtesto() const { return m_protesto.data(); }
    void setDataProtesto(QDate data) { m_protesto.setData(data, m_vencimento); }
    int DiasDeProtesto() const { return m_protesto.dias(); }
    void setDiasDeProtesto(int dias) { m_protesto.setDias(dias, m_vencimento); }
    TBrTipoDiasIntrucao TipoDiasProtesto() const { return m_protesto.tipo(); }
    void setTipoDiasProtesto(TBrTipoDiasIntrucao tipo) { m_protesto.setTipo(tipo, m_vencimento); }

    QDate DataNegativacao() const { return m_negativacao.data(); }
    void setDataNegativacao(QDate data) { m_negativacao.setData(data, m_vencimento); }
    int DiasDeNegativacao() const { return m_negativacao.dias(); }
    void setDiasDeNegativacao(int dias) { m_negativacao.setDias(dias, m_vencimento); }
    TBrTipoDiasIntrucao TipoDiasNegativacao() const { return m_negativacao.tipo(); }
    void setTipoDiasNegativacao(TBrTipoDiasIntrucao tipo) { m_negativacao.setTipo(tipo, m_vencimento); }

    // One of the characters that the bank accepts; throws for others.
    const QString &CodigoMora() const { return m_codigoMora; }
    void setCodigoMora(const QString &codigo);
    const QString &CodigoGeracao() const { return m_codigoGeracao; }
    void setCodigoGeracao(const QString &codigo);

    // ---- Interest, fine, discounts
    TBrCodigoJuros CodigoMoraJuros = cjValorDia;
    Money ValorMoraJuros; // for a day or a month
    QDate DataMoraJuros;
    TBrCodigoMulta CodigoMulta = cmValorFixo;
    Money PercentualMulta; // or an amount, with MultaValorFixo
    bool MultaValorFixo = false;
    QDate DataMulta;
    TBrCodigoDesconto CodigoDesconto = cdSemDesconto;
    TBrTipoDesconto TipoDesconto = tdNaoConcederDesconto, TipoDesconto2 = tdNaoConcederDesconto,
                    TipoDesconto3 = tdNaoConcederDesconto;
    Money ValorDesconto, ValorDesconto2, ValorDesconto3, ValorDescontoAntDia, ValorAbatimento, ValorIOF;
    QDate DataDesconto, DataDesconto2, DataDesconto3, DataAbatimento;

    // ---- What stands on the slip
    QString LocalPagamento;
    QStringList Mensagem, Informativo;

    // ---- What a return file says about it
    QDate DataOcorrencia, DataCredito;
    Money ValorPago, ValorRecebido, ValorDespesaCobranca, ValorOutrasDespesas, ValorOutrosCreditos;
    QString CodigoLiquidacao, CodigoLiquidacaoDescricao;
    TBrTituloLiquidacao Liquidacao;
    QStringList MotivoRejeicaoComando, DescricaoMotivoRejeicaoComando; // codes, and at the same place their texts

private:
    QString m_nossoNumero, m_carteira, m_codigoMora, m_codigoGeracao = QStringLiteral("2");
    Money m_valorDocumento;
    QDate m_vencimento;
    TBrPrazo m_protesto, m_negativacao;
};

} // namespace Boleto
