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

// What the register has in its place where there is none. Of a person it knows that itself.
QString inscricao(const nfe::TDest &destinatario)
{
    constexpr int cpf = 11;
    if (!destinatario.IE.isEmpty() || destinatario.CNPJCPF.size() == cpf) return destinatario.IE;
    return destinatario.indIEDest == TdfeindIEDest::inIsento ? "ISENTO" : "N CONTRIBUINTE";
}

bool doExterior(const DataSet &parte) { return parte.string("TIPO_CADASTRO") == u"E"; }

// Those abroad have no document and can't be told apart.
bool mesmaParte(const DataSet &parte, const QString &documento)
{
    return !parte.hasRow() || (documento.isEmpty() ? doExterior(parte) : parte.string("CNPJ") == documento);
}

void importaParte(CampoDeParte &campo, const DataSet &atual, const ClienteDaNota &cliente, bool comRegime)
{
    if (mesmaParte(atual, cliente.documento) && atual.hasRow()) return;
    if (cliente.documento.isEmpty()) return campo.Limpa(); // the user picks him
    const QVariant conhecido = Dados->IB_Frelvano.value("select first 1 1 from CLIENTE where CNPJ = :documento",
                                                        {{"documento", cliente.documento}});
    if (conhecido.isNull() && !CadastraClienteNFe(cliente, comRegime)) return campo.Limpa();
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

    // The first nota brings the parties and the payer. Another one goes with them or not at all.
    const nfe::TNFe nota = DMCTE().NFe.NotasFiscais[0].NFe;
    const bool primeira = qrNotasCtrc.isEmpty();
    if (!primeira
        && !(mesmaParte(qrClienteOrigem, nota.Emit.CNPJCPF) && mesmaParte(qrClienteDestino, nota.Dest.CNPJCPF))
        && !Message::confirm("O remetente ou o destinatário desta NFe não é o deste CTRC.\r\n"
                             "Deseja incluí-la assim mesmo?", Message::Answer::No))
        return false;
    ImportandoNFe = true;
    if (primeira || !qrClienteOrigem.hasRow())
        importaParte(edtCnpjOrigem, qrClienteOrigem,
                     clienteDaNota(nota.Emit.CNPJCPF, nota.Emit.xNome, nota.Emit.xFant, nota.Emit.IE,
                                   nota.Emit.enderEmit),
                     ImpostoPeloRegime());
    if (primeira || !qrClienteDestino.hasRow())
        importaParte(edtCnpjDestino, qrClienteDestino,
                     clienteDaNota(nota.Dest.CNPJCPF, nota.Dest.xNome, nota.Dest.xNome, inscricao(nota.Dest),
                                   nota.Dest.EnderDest),
                     true);
    const auto notas = TelaDeNotas();
    UsaTela(*notas, UsoDaTela::NovoSemTela, {}, [&](TFrModeloCadastro &) { notas->Preenche(nota); });
    TotalizaNotasFiscais();
    cdsRegraMercadoria.Acompanha(CargaCobrada());

    using enum nfe::TModalidadeFrete;
    const bool semTomador = primeira || edtTomadorServico.isEmpty();
    if (semTomador && nota.Transp.modFrete == mfContaEmitente) edtTomadorServico.setValue("REMETENTE");
    if (semTomador && nota.Transp.modFrete == mfContaDestinatario) edtTomadorServico.setValue("DESTINARIO");
    CopiaDadosCTRCImpresso();
    return true;
}
