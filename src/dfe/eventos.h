// The events of authorised documents: cancellation, correction letter, proof of delivery and so on.
#pragma once

#include "dfe/codigos.h"

enum class TdfeTpEvento : quint8 {
    teNaoMapeado,
    teCCe,
    teCancelamento,
    teManifDestConfirmacao,
    teManifDestCiencia,
    teManifDestDesconhecimento,
    teManifDestOperNaoRealizada,
    teEncerramento,
    teEPEC,
    teInclusaoCondutor,
    teMultiModal,
    teRegistroPassagem,
    teRegistroPassagemBRId,
    teEPECNFe,
    teRegistroCTe,
    teRegistroPassagemNFeCancelado,
    teRegistroPassagemNFeRFID,
    teCTeCancelado,
    teMDFeCancelado,
    teVistoriaSuframa,
    tePedProrrog1,
    tePedProrrog2,
    teCanPedProrrog1,
    teCanPedProrrog2,
    teEventoFiscoPP1,
    teEventoFiscoPP2,
    teEventoFiscoCPP1,
    teEventoFiscoCPP2,
    teRegistroPassagemNFe,
    teConfInternalizacao,
    teCTeAutorizado,
    teMDFeAutorizado,
    tePrestDesacordo,
    teGTV,
    teMDFeAutorizado2,
    teNaoEmbarque,
    teMDFeCancelado2,
    teMDFeAutorizadoComCTe,
    teRegPasNfeProMDFe,
    teRegPasNfeProMDFeCte,
    teRegPasAutMDFeComCte,
    teCancelamentoMDFeAutComCTe,
    teAverbacaoExportacao,
    teAutCteComplementar,
    teCancCteComplementar,
    teCTeSubstituicao,
    teCTeAnulacao,
    teLiberacaoEPEC,
    teLiberacaoPrazoCanc,
    teAutorizadoRedespacho,
    teautorizadoRedespIntermed,
    teAutorizadoSubcontratacao,
    teautorizadoServMultimodal,
    teCancSubst,
    teAlteracaoPoltrona,
    teComprEntrega,
    teCancComprEntrega,
    teInclusaoDFe,
    teAutorizadoSubstituicao,
    teAutorizadoAjuste,
    teLiberacaoPrazoCancelado,
    tePagamentoOperacao,
    teExcessoBagagem,
    teEncerramentoFisco,
    teComprEntregaNFe,
    teCancComprEntregaNFe,
    teAtorInteressadoNFe,
    teComprEntregaCTe,
    teCancComprEntregaCTe,
    teConfirmaServMDFe,
    teAlteracaoPagtoServMDFe
};

QString TpEventoParaCodigo(TdfeTpEvento evento);    // "110111"
QString TpEventoParaDescricao(TdfeTpEvento evento); // "Cancelamento": the folder of its files; empty for some
QStringView codigoDe(TdfeTpEvento evento);

// A code means another event in another family of documents, so each family registers its own reader when the program
// starts. An unknown family or code gives teNaoMapeado, with `ok` false.
using TStrToTpEvento = TdfeTpEvento (*)(bool &ok, QStringView texto);
void RegistrarConversorEvento(TStrToTpEvento conversor, const QString &familia); // the first one for a name stays
TdfeTpEvento CodigoParaTpEventoDFe(bool &ok, QStringView texto, const QString &familia);

enum class TdfeTipoAutor : quint8 { taEmpresaEmitente, taEmpresaDestinataria, taEmpresa, taFisco, taRFB, taOutros };
DFE_CODIGOS(TpAutor, TdfeTipoAutor, {u"1", taEmpresaEmitente}, {u"2", taEmpresaDestinataria}, {u"3", taEmpresa},
            {u"5", taFisco}, {u"6", taRFB}, {u"9", taOutros})
