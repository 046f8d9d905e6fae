// A bill filled from the shipper's NF-e.
#include "base/rotinas.h"
#include "ctrc/bill/NotasFiscaisCTRC.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "ctrc/cte/InformeChaveNfe.h"
#include "customers/ClienteDaNota.h"
#include "issuing/DMCTE.h"

namespace {

ClienteDaNota clienteDaNota(const QString &documento, const QString &nome, const QString &fantasia,
                            const QString &inscricao, const nfe::TEndereco &endereco)
{
    return {.documento = documento,
            .razaoSocial = nome,
            .nomeFantasia = fantasia,
            .inscricao = inscricao,
            .telefone = endereco.fone,
            .logradouro = endereco.xLgr,
            .numero = endereco.nro,
            .complemento = endereco.xCpl,
            .bairro = endereco.xBairro,
            .cep = QString::number(endereco.CEP),
            .cidade = endereco.xMun,
            .codigoIbge = QString::number(endereco.cMun)};
}

// As the register has it. Some, as builders, have a number and are no contributors all the same. For a person without
// one the register fills it in itself.
QString inscricao(const nfe::TDest &destinatario)
{
    constexpr int cpf = 11;
    const bool contribuinte = destinatario.indIEDest != TdfeindIEDest::inNaoContribuinte;
    if (contribuinte && !destinatario.IE.isEmpty()) return destinatario.IE;
    if (destinatario.CNPJCPF.size() == cpf) return {};
    return destinatario.indIEDest == TdfeindIEDest::inIsento ? "ISENTO" : "N CONTRIBUINTE";
}

// Somebody abroad has no document to be found by: the user picks him.
void importaParte(CampoDeParte &campo, const ClienteDaNota &cliente, bool comRegime)
{
    if (cliente.documento.isEmpty()) return;
    const QVariant conhecido = Dados->IB_Frelvano.value("select first 1 1 from CLIENTE where CNPJ = :documento",
                                                        {{"documento", cliente.documento}});
    if (conhecido.isNull()) CadastraClienteNFe(cliente, comRegime);
    campo.setValue(cliente.documento);
    campo.Toma();
}

} // namespace

void TfrmCadCTRC::btnImportarClick()
{
    TfrmInformeChaveNfe pergunta(DMCTE());
    if (pergunta.exec() != QDialog::Accepted || !ImportaDadosNFe(pergunta.edtChaveNfe.text())) return;
    if (!qrClienteOrigem.hasRow()) edtCnpjOrigem.focus();
    else if (!qrClienteDestino.hasRow()) edtCnpjDestino.focus();
    else edtCodRota.focus();
}

// The first one brings the parties and the payer, too.
bool TfrmCadCTRC::ImportaDadosNFe(const QString &chave)
{
    if (!Editando() || !DMCTE().NFe_Carregar(SoNumeros(chave))) return false;
    const auto notas = TelaDeNotas();
    if (!notas->BtInserir.isEnabled()) return Recusa({{}, notas->BtInserir.toolTip()}); // it names the missing right

    using enum nfe::TModalidadeFrete;
    const nfe::TNFe nota = DMCTE().NFe.NotasFiscais[0].NFe;
    const bool primeira = qrNotasCtrc.isEmpty();
    if (primeira) {
        ImportandoNFe = true;
        importaParte(
            edtCnpjOrigem,
            clienteDaNota(nota.Emit.CNPJCPF, nota.Emit.xNome, nota.Emit.xFant, nota.Emit.IE, nota.Emit.enderEmit),
            ImpostoPeloRegime());
        importaParte(edtCnpjDestino,
                     clienteDaNota(nota.Dest.CNPJCPF, nota.Dest.xNome, nota.Dest.xNome, inscricao(nota.Dest),
                                   nota.Dest.EnderDest),
                     true);
        if (nota.Transp.modFrete == mfContaEmitente) edtTomadorServico.setValue("REMETENTE");
        if (nota.Transp.modFrete == mfContaDestinatario) edtTomadorServico.setValue("DESTINARIO");
    } else if (!notas->DoMesmoTransporte(nota)) {
        return false;
    }
    UsaTela(*notas, UsoDaTela::Novo, {}, [&](TFrModeloCadastro &) { notas->Importa(nota); });
    SegueNotasFiscais();
    if (const nfe::TLocal &entrega = nota.Entrega; entrega.cMun != 0 && entrega.cMun != nota.Dest.EnderDest.cMun)
        Message::information("Esta NF-e manda entregar em " + entrega.xMun + u'/' + entrega.UF
                             + ".\r\nConfira a rota e a cidade da entrega.");
    return true;
}
