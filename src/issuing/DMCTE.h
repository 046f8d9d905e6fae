// Rows in, fiscal documents out: issues the CT-e of a bill of lading and the MDF-e of a manifest, keeps their files and
// writes what the tax authority answered into their rows. A window has its own, set up for the working branch as it is
// at that moment; creating one reads no certificate, schema or template.
//
//     TDMCTE DMCTE;
//     DMCTE.CTe_GerarXml(numero, filial);
//     DMCTE.CTe_ValidarXml();
//     DMCTE.CTe_Transmitir(numero, filial);
//
// What is refused or fails is thrown. False means that nothing was done, and that the user was told or chose so. The
// waiting for the authority and the mail server happens behind the wait screen and can be given up. Rows are changed by
// statements of their own: whoever shows one reads it again afterwards, also after an exception.
#pragma once

#include "cte/dacte.h"
#include "issuing/LinhaDoDocumento.h"
#include "mdfe/componente.h"
#include "mdfe/damdfe.h"
#include "nfe/componente.h"
#include "nfe/danfe.h"

#include <QVariantMap>

struct DadosDoCTe;

// What closing an MDF-e takes when its file is not at hand.
struct EncerramentoMDFe
{
    qint64 cod_manifesto = 0, cod_filial = 0;
    int cUF = 0, cMun = 0; // where the trip ended
    QString chave{}, protocolo{};
};

class TDMCTE
{
public:
    TDMCTE();

    cte::TBrCTe Cte;
    mdfe::TBrMDFe MDFe;
    nfe::TBrNFe NFe;
    cte::TBrCTeDACTEFR ImpressaoCte;
    mdfe::TBrMDFeDAMDFEFR ImpressaoMDFe;
    nfe::TBrNFeDANFEFR ImpressaoNFe;

    // ---- The CT-e of a bill: Cte.Conhecimentos[0] ----
    // The authorised file, or else a new text, signed and saved, whose key goes into the bill. False, and no document,
    // while the settings name no environment, or when the user would rather wait for news of the bill's earlier key.
    bool CTe_GerarXml(qint64 cod_ctrc, qint64 cod_filial);
    void CTe_ValidarXml();
    // True: authorised, recorded, filed and shown. Of one that is authorised already only a lost file is fetched.
    bool CTe_Transmitir(qint64 cod_ctrc, qint64 cod_filial);
    // Whether the authority is sure to hold no CT-e of a bill that has a key and no protocol: only then may the bill,
    // which the caller has locked, be changed. The user is told why not.
    bool CTe_PodeAlterar(const QString &chave);
    bool CTe_Consulta_Protocolo(qint64 cod_ctrc, qint64 cod_filial); // true: its protocol and file are home
    QString CTe_ChecarProtocoloXML(const QString &Arquivo);
    // `Complementar`: the CT-e that the bill complements. False, silently, when its file is nowhere.
    bool CarregarXml(qint64 cod_ctrc, qint64 cod_filial, bool Complementar = false);
    bool CTe_CopiarXml(qint64 cod_ctrc, qint64 cod_filial); // to where the user chooses
    void CTe_ApagarXml(const QString &chaveCte);
    static void CTe_Consultar_Status_WebService();

    // ---- Its events ----
    // Records the protocol; marking the bill is the caller's, and so is the next, once his transaction is over. False,
    // silently, when the file is nowhere.
    bool CTe_Cancelar(qint64 cod_ctrc, qint64 cod_filial, const QString &justificativa);
    void CTe_MoverXmlTransmitido(); // files and shares text and PDF as they are by now
    bool CTe_CartaCorrecaoEletronica(qint64 cod_ctrc, qint64 cod_filial_Ctrc, qint64 cod_carta_correcao,
                                     qint64 cod_filial_carta_correcao);
    // Asks first. The protocol; empty when the user declined.
    QString CTe_InutilizarNumeracao(int ano, int modelo, int serie, int NumeroInicial, int NumeroFinal,
                                    const QString &justificativa);

    // ---- On paper and by mail ----
    bool CTe_Imprimir_Individual(qint64 cod_ctrc, qint64 cod_filial, bool complemento = false);
    bool CTe_Imprimir_PDF(qint64 cod_ctrc, qint64 cod_filial);                    // into ImpressaoCte's folder
    void CTe_ImprimirXML(const QString &Arquivo, const QString &PastaDoPDF = {}); // beside it, unless told where
    static void CTe_Imprimir_Etiqueta(qint64 cod_ctrc, qint64 cod_filial);
    // `Erro` is empty only when the mail has gone out.
    void CTe_Enviar_Email(const QString &Email_Destinatarios, qint64 cod_ctrc, qint64 cod_filial, QString &Erro,
                          bool Mostra_Msg_Erro);
    static bool ContaDeEmailCompleta(); // as the settings stand now; warns when it isn't

    // ---- The MDF-e of a manifest of model 58: MDFe.Manifestos[0] ----
    bool MDFe_Gerar_XML(qint64 cod_manifesto, qint64 cod_filial); // as CTe_GerarXml
    void MDFe_ValidarXml();
    bool MDFe_Transmitir(qint64 cod_manifesto, qint64 cod_filial);
    bool MDFe_PodeAlterar(const QString &chave); // as CTe_PodeAlterar
    bool MDFe_CarregarXml(qint64 cod_manifesto, qint64 cod_filial);
    // Also records a closing or a cancellation that the authority has and the row lacks.
    bool MDFe_Consulta_Protocolo(qint64 cod_manifesto, qint64 cod_filial);
    bool MDFe_Imprimir_Individual(qint64 cod_manifesto, qint64 cod_filial);
    bool MDFe_Encerramento(qint64 cod_manifesto, qint64 cod_filial);
    bool MDFe_Encerramento_pelo_protocolo(); // asks for the six values
    void MDFe_Encerramento_pelo_protocolo(const EncerramentoMDFe &encerramento);
    bool MDFe_Cancelar(qint64 cod_manifesto, qint64 cod_filial, const QString &Motivo);

    // ---- The shippers' NF-e: NFe.NotasFiscais[0]. What is no key of 44 digits is refused with a warning. ----
    bool NFe_Carregar(const QString &chave);   // false, silently, without a file that can be read as that nota
    bool ImportarNFeXML(const QString &chave); // without one the authority is asked for it
    void ImportarXMLNFe(const QString &chave);
    void ImprimirNfe(const QString &chave);
    // What the goods of a bill mostly are, by those of its notas that are on file.
    static QString NFe_NcmDoCtrc(qint64 cod_ctrc, qint64 cod_filial);
    QString NFe_BuscaIE(const QString &Documento, const QString &uf); // empty, silently, after any failure

private:
    void ConfigurarComponentes();

    bool CTe_Escrever(const DadosDoCTe &dados, TdfeTipoEmissao emissao, bool autorizado);
    bool CTe_LerDesfecho(const QString &chave);
    void CTe_Gravar_Resposta(const LinhaDoDocumento &ctrc) const;
    void CTe_ExigeNaoDenegado() const;
    bool CTe_CarregarOuEscolher(qint64 cod_ctrc, qint64 cod_filial, bool complemento);
    void CTe_MarcarImpresso(qint64 cod_ctrc, qint64 cod_filial);
    cte::TDetEvento &CTe_NovoEvento(TdfeTpEvento tipo, int sequencia);
    QString CTe_EnviarEvento();

    void MDFe_LerDesfecho(const QString &chave);
    void MDFe_MoverXmlTransmitido();
    mdfe::TDetEvento &MDFe_NovoEvento(TdfeTpEvento tipo, const QString &chave, const QString &protocolo);

    LinhaDoDocumento m_ctrc, m_manifesto;       // of the texts at hand
    QVariantList m_origemDoCTe, m_origemDoMDFe; // all rows that they were written from; none: they come from a file
    QString m_compartilhada;                    // the folder where other stations find it; empty: none
    bool m_semCompartilhada = false;            // it is away, and the user knows
};
