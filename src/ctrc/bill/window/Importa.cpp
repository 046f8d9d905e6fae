// A bill filled from the shipper's NF-e.
#include "app/RotinasSistema.h"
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

// A company or person without a registration says why it has none.
QString inscricaoDe(const nfe::TDest &dest)
{
    if (!dest.IE.isEmpty()) return dest.IE;
    return dest.indIEDest == TdfeindIEDest::inNaoContribuinte ? "N CONTRIBUINTE" : "ISENTO";
}

// Somebody abroad has no document to be found by: the user picks him.
void importaParte(CampoDeParte &campo, const ClienteDaNota &cliente)
{
    if (cliente.documento.isEmpty()) return;
    const QVariant conhecido = Dados->IB_Frelvano.value("select first 1 1 from CLIENTE where CNPJ = :documento",
                                                        {{"documento", cliente.documento}});
    if (conhecido.isNull() && !CadastraClienteNFe(cliente)) return;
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

bool TfrmCadCTRC::ImportaDadosNFe(const QString &chave)
{
    if (!Editando()) return false;
    const QString digitos = SoNumeros(chave);
    if (digitos.size() != 44
        || !ArquivoExiste(DMCTE().NFe.Configuracoes.Arquivos.PathSalvar() + u'/' + digitos + "-nfe.XML"))
        return Recusa({{}, "Xml Não Encontrado"});
    if (!DMCTE().ImportarNFeXML(digitos))
        return Recusa({{}, "O arquivo desta chave não pôde ser lido como uma NF-e.\r\nNada foi importado."});

    ImportandoNFe = true;
    const nfe::TNFe nota = DMCTE().NFe.NotasFiscais[0].NFe;
    importaParte(edtCnpjOrigem,
                 clienteDaNota(nota.Emit.CNPJCPF, nota.Emit.xNome, nota.Emit.xFant, nota.Emit.IE, nota.Emit.enderEmit));
    importaParte(edtCnpjDestino, clienteDaNota(nota.Dest.CNPJCPF, nota.Dest.xNome, nota.Dest.xNome,
                                               inscricaoDe(nota.Dest), nota.Dest.EnderDest));
    const auto notas = TelaDeNotas();
    UsaTela(*notas, UsoDaTela::NovoSemTela, {}, [&](TFrModeloCadastro &) { notas->Preenche(nota); });
    TotalizaNotasFiscais();

    using enum nfe::TModalidadeFrete;
    if (nota.Transp.modFrete == mfContaEmitente) edtTomadorServico.setValue("REMETENTE");
    if (nota.Transp.modFrete == mfContaDestinatario) edtTomadorServico.setValue("DESTINARIO");
    CopiaDadosCTRCImpresso();
    return true;
}
