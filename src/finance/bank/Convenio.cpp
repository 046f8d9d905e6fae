// The carrier's contracts with banks for collecting its invoices.
#include "app/FormRegistry.h"
#include "app/Pergunta.h"
#include "app/forms/ModeloCadastro.h"
#include "finance/Listas.h"
#include "finance/bank/Arrecadacao.h"
#include "finance/bank/Retorno.h"
#include "finance/payables/Campos.h"
#include "ui/files.h"

class TfrmConvenio : public TFrModeloCadastro
{
public:
    TfrmConvenio();
    bool BtExcluirClick() override;
    void AtualizaTela() override;

    QUERIES(qrBanco, qrContaBancaria)
    CONTROLS(NumberEdit, edtCodigo, edtUltimaRemessa, edtVersaoArquivo, edtVersaoLote)
    CONTROLS(Edit, edtDescricao, edtNumeroConvenio, edtCedente, edtAgencia, edtAgenciaDv, edtConta, edtContaDv,
             edtAgenciaContaDv, edtCarteira, edtModalidade, edtTransmissao, edtOperacao, edtLocalPagamento)
    CONTROLS(LookupBox, edtBanco, edtContaBancaria)
    CONTROLS(ComboBox, cbxTipoCarteira, cbxPadraoRemessa, cbxPadraoRetorno)
    CONTROLS(RadioGroup, rdgStatus)
    CONTROLS(CheckBox, cbxGeraRemessa)
    CONTROLS(MoneyEdit, edtMulta, edtJuros, edtDesconto)
    CONTROLS(Memo, mmoInstrucao)
    CONTROLS(PathEdit, edtLocalRemessa, edtLocalRetorno)

protected:
    bool Confere() override;

private:
    void MontaConta();
    void MontaBoleto();
    void MontaArquivos();
    void MostraCamposDoBanco();
    bool NumeroRepetido();
};
REGISTER_FORM(TfrmConvenio);

TfrmConvenio::TfrmConvenio()
{
    Titulo("Cadastro de Convênios");
    TbPrincipal
        .select("SELECT CONVENIO_COBRANCA.*, BANCO.DESCRICAO AS NOME_BANCO FROM CONVENIO_COBRANCA "
                "LEFT JOIN BANCO ON BANCO.COD_BANCO = CONVENIO_COBRANCA.COD_BANCO")
        .key("COD_CONVENIO")
        .editable()
        .orderedBy({"DESCRICAO", "CONVENIO_COBRANCA.DESCRICAO", "CONVENIO_COBRANCA.DESCRICAO DESC", "Descrição"})
        .orderedBy({"NOME_BANCO", "BANCO.DESCRICAO", "BANCO.DESCRICAO DESC", "Banco"})
        .orderedBy("NUMERO_CONVENIO", "Convênio")
        .orderedBy("CARTEIRA", "Carteira")
        .orderedBy("AGENCIA", "Agência")
        .orderedBy("CONTA", "Conta")
        .orderedBy("NUM_ULTIMA_REMESSA", "Remessa")
        .orderedBy("STATUS", "Ativo");
    TbPrincipal.column("STATUS").defaultValue = "T";
    TbPrincipal.column("GERA_REMESSA").defaultValue = "T";
    TbPrincipal.column("TIPO_CARTEIRA").defaultValue = "S";
    TbPrincipal.column("NUM_ULTIMA_REMESSA").defaultValue = 0;
    Gera_Codigo = true;
    Maiusculas({"PADRAO_ARQUIVO_REMESSA", "PADRAO_ARQUIVO_RETORNO", "LOCAL_ARQ_REMESSA", "LOCAL_ARQ_RETORNO"});
    Sentenca("O CONVÊNIO DE COBRANÇA Nº", {"COD_CONVENIO", "BANCO", "DESCRICAO"});
    AoGravar([](DataSet &convenio) { convenio.setFlag("STATUS", convenio.flag("STATUS")); });
    MontaConta();
    MontaBoleto();
    MontaArquivos();
    FormCreate();
}

void TfrmConvenio::MontaConta()
{
    edtBanco.lists(Listas::Bancos(qrBanco), "DESCRICAO", {"COD_BANCO"}).onChange([this] { MostraCamposDoBanco(); });
    edtContaBancaria.lists(Listas::ContasBancarias(qrContaBancaria), "DESCRICAO", {"CONTA", "AGENCIA"});
    cbxTipoCarteira.choices(
        {{"CARTEIRA SIMPLES", "S"}, {"CARTEIRA DESCONTADA", "D"}, {"CARTEIRA CAUCIONADA", "C"}, {"OUTRA", "O"}});
    Manutencao.wide()
        .row(edtCodigo.bind("COD_CONVENIO").label("Código").readOnly().columns(1),
             edtDescricao.bind("DESCRICAO").required("Informe uma descrição para o convênio").columns(5),
             edtBanco.bind("COD_BANCO").label("Banco").required("Informe o banco").columns(4),
             rdgStatus.choices({{"Ativo", "T"}, {"Inativo", "F"}}).bind("STATUS").label("Situação").columns(2))
        .row(SemDigito(edtAgencia).bind("AGENCIA").columns(2),
             edtAgenciaDv.bind("AGENCIA_DV").label("DV").hint("No Sicredi, o número do posto").columns(1),
             SemDigito(edtConta).bind("CONTA").columns(2), edtContaDv.bind("CONTA_DV").label("DV").columns(1),
             edtAgenciaContaDv.bind("AGENCIA_CONTA_DV").label("DV Agência/Conta (Sicoob)").columns(2),
             edtContaBancaria.bind("COD_CONTA_BANCARIA")
                 .label("Conta bancária movimentada")
                 .columns(4)
                 .hint("Para consulta: o que os clientes pagam não entra no saldo dela"))
        .row(
            edtNumeroConvenio.bind("NUMERO_CONVENIO").label("Número Convênio").columns(2),
            edtCedente.bind("COD_CEDENTE").label("Cód. Cedente").columns(2).hint("No Sicoob, com o dígito verificador"),
            edtCarteira.bind("CARTEIRA").label("Nº Carteira").columns(2),
            edtModalidade.bind("CARTEIRA_MODALIDADE")
                .label("Modalidade Carteira")
                .columns(2)
                .hint("Ex.: Banco do Brasil, 17 / 019: 17 = carteira, 019 = modalidade"),
            cbxTipoCarteira.bind("TIPO_CARTEIRA").label("Tipo de Cobrança").columns(4));
}

void TfrmConvenio::MontaBoleto()
{
    Manutencao
        .row(edtLocalPagamento.bind("LOCAL_PAGAMENTO").columns(6),
             edtMulta.places(4).noNegatives().bind("MULTA_VALOR").label("Multa (%)").columns(2),
             edtJuros.places(4)
                 .noNegatives()
                 .bind("JUROS_VALOR")
                 .label("Juros por dia (R$)")
                 .columns(2)
                 .hint("O mesmo valor para toda duplicata, por dia de atraso"),
             edtDesconto.places(4)
                 .noNegatives()
                 .bind("DESCONTO_VALOR")
                 .label("Desconto (R$)")
                 .columns(2)
                 .hint("O mesmo valor para toda duplicata que é paga até o vencimento"))
        .row(mmoInstrucao.lines(2)
                 .bind("INSTRUCAO")
                 .hint("Multa, juros e desconto só constam no boleto impresso se forem escritos aqui"));
}

void TfrmConvenio::MontaArquivos()
{
    cbxPadraoRemessa
        .choices({"Remessa CNAB 240 DiviCred", "Remessa CNAB 240 Sicoob", "Bancoob 240", "Bancoob 400",
                  "Banco Brasil CNAB 240", "Banco Brasil CNAB 400", "Itaú CNAB 240", "Sicoob Cnab 400",
                  "Sicoob Cnab 240"})
        .hint("Os padrões Banco Brasil, Itaú e Sicoob Cnab gravam no leiaute do banco do convênio, em 240 ou 400")
        .onChange([this] { MostraCamposDoBanco(); });
    cbxPadraoRetorno.choices({Retorno::padraoProprio, Retorno::padraoBancoDoBrasil})
        .hint("Retorno CNAB 400 é o do Sicoob. Os retornos de outros bancos não são lidos.");
    Manutencao
        .row(cbxPadraoRemessa.bind("PADRAO_ARQUIVO_REMESSA").columns(4),
             edtLocalRemessa.folder().bind("LOCAL_ARQ_REMESSA").label("Local para os arquivos de remessa").columns(8))
        .row(cbxPadraoRetorno.bind("PADRAO_ARQUIVO_RETORNO").columns(4),
             edtLocalRetorno.folder().bind("LOCAL_ARQ_RETORNO").label("Local para os arquivos de retorno").columns(8))
        .row(cbxGeraRemessa.says("Gera Remessa").bind("GERA_REMESSA").columns(2),
             edtUltimaRemessa.noNegatives().bind("NUM_ULTIMA_REMESSA").label("Última Remessa").columns(2),
             edtVersaoArquivo.noNegatives()
                 .bind("VERSAO_ARQUIVO")
                 .columns(2)
                 .hint("Na Caixa, com código do cedente de sete dígitos: arquivo 107 e lote 67"),
             edtVersaoLote.noNegatives().bind("VERSAO_LOTE").columns(2),
             edtTransmissao.bind("CODIGO_TRANSMISSAO").columns(2), edtOperacao.bind("OPERACAO").columns(2));
}

// What only a few banks ask for.
void TfrmConvenio::MostraCamposDoBanco()
{
    Boleto::TBrBoleto boleto;
    boleto.Banco.setTipoCobranca(CobrancaDoConvenio(cbxPadraoRemessa.text(), edtBanco.value().toLongLong()));
    edtTransmissao.setVisible(boleto.Banco->usaCodigoTransmissao);
    edtOperacao.setVisible(boleto.Banco->usaOperacao);
}

void TfrmConvenio::AtualizaTela()
{
    if (rdgStatus.index() < 0) rdgStatus.setValue("F");
    MostraCamposDoBanco();
}

bool TfrmConvenio::Confere()
{
    if (!TFrModeloCadastro::Confere()) return false;
    if (NumeroRepetido()) return edtNumeroConvenio.refuse("O número do convênio informado já está cadastrado.");
    for (const auto &[campo, falta] : {std::pair{&edtConta, "O número da conta não foi informado."},
                                       {&edtAgencia, "O número da agência não foi informado."},
                                       {&edtCarteira, "O número da carteira não foi informado."}})
        if (campo->isEmpty() && VoltaA(*campo, QString(falta) + "\r\nDeseja informar agora?")) return false;
    return true;
}

// A bank gives one number for several wallets, each of which is an agreement here.
bool TfrmConvenio::NumeroRepetido()
{
    QString sql = "select 1 from CONVENIO_COBRANCA where COD_CONVENIO <> :codigo";
    QVariantMap valores{{"codigo", TbPrincipal.value("COD_CONVENIO")}};
    bool alterado = false;
    for (const QString coluna : {"COD_BANCO", "NUMERO_CONVENIO", "CARTEIRA", "CARTEIRA_MODALIDADE", "TIPO_CARTEIRA"}) {
        sql += " and " + coluna + " is not distinct from :" + coluna;
        valores[coluna] = TbPrincipal.value(coluna);
        alterado |= TbPrincipal.isModified(coluna);
    }
    return alterado && !edtNumeroConvenio.isEmpty() && !Dados->IB_Frelvano.value(sql, valores).isNull();
}

bool TfrmConvenio::BtExcluirClick()
{
    descricao_auditoria = QStringLiteral("EXCLUIU O CONVÊNIO %1 DO BANCO %2 CONTA/AGÊNCIA %3 / %4")
                              .arg(TbPrincipal.string("COD_CONVENIO"), TbPrincipal.string("DESCRICAO"),
                                   TbPrincipal.string("CONTA"), TbPrincipal.string("AGENCIA"));
    const auto fim = qScopeGuard([this] { descricao_auditoria.clear(); });
    return TFrModeloCadastro::BtExcluirClick();
}
