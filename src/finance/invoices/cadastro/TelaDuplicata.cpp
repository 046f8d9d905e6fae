#include "finance/invoices/cadastro/TelaDuplicata.h"

#include "app/RotinasSistema.h"
#include "app/forms/OutraTela.h"
#include "base/clock.h"
#include "boleto/codigobarras.h"
#include "boleto/cooperativa.h"
#include "finance/Listas.h"
#include "finance/invoices/CopiaDoCliente.h"
#include "finance/invoices/cadastro/Atendimento.h"
#include "finance/payables/Campos.h"

using namespace Duplicatas;
using Kind = Message::Kind;

namespace {

QString dia(const QString &coluna)
{
    return QStringLiteral("lpad(extract(day from %1), 2, '0') || '/' || lpad(extract(month from %1), 2, '0') || '/' || "
                          "extract(year from %1)")
        .arg(coluna);
}

QString nomeDo(const char *usuario)
{
    return QStringLiteral("(select U.NOME from USUARIO U where U.COD_USUARIO = DUPLICATA.%1)")
        .arg(QLatin1String(usuario));
}

} // namespace

TelaDuplicata::TelaDuplicata(Uso uso) : m_uso(uso)
{
    DescreveLista();
    Listas::Clientes(qrCliente);
    Listas::TiposDeCobranca(qrTipoFaturamento);
    Listas::FormasDePagamento(qrFormaPagamento);
    Listas::LocaisDePagamento(qrLocalPagamento);
    Listas::Convenios(qrConvenioCobranca);
    MontaPagina();
    AoGravar([this](DataSet &) { CompletaRegistro(); });
    GravaJunto([this] { Nova() ? GravaCtrcsDaNova() : ConfereSituacao(); });
    connect(&TbPrincipal, &DataSet::valueChanged, this, [this] { edtValorAPagar.setMoney(ValorAPagar(TbPrincipal)); });
}

void TelaDuplicata::DescreveLista()
{
    const QString atrasada = "DATA_PAGAMENTO is null and DATA_VENCIMENTO < current_date";
    const QStringList colunas{
        "DUPLICATA.*",
        sqlValorAPagar + " as FaturaValorAPagar",
        "trim(case when CANCELADO = 'T' then 'Cancelada' when " + atrasada
            + " then 'Atrasada' "
              "when DATA_PAGAMENTO is null then 'Em aberto' else 'Paga' end) as IMAGEM",
        "coalesce('Sim. Foi paga em ' || " + dia("DATA_PAGAMENTO") + ", 'Não. Ainda está em aberto') as EstaPaga",
        "iif(" + atrasada + ", 'Sim, ' || (current_date - DATA_VENCIMENTO) || ' dias', 'Não') as EstaAtrasada",
        "iif(CANCELADO = 'T', 'Sim. Em ' || coalesce(" + dia("DATA_CANCELADO") + ", ''), 'Não') as EstaCancelada",
        "iif(DESCONTO <> 0, 'Sim, de ' || DESCONTO, 'Não') as PossuiDesconto",
        "(select C.EMAIL from CLIENTE C where C.COD_CLIENTE = DUPLICATA.COD_CLIENTE) as EMAIL",
        "(select T.DESCRICAO from TIPO_COBRANCA_FATURAMENTO T "
        "where T.COD_TIPO_COBRANCA_FATURAMENTO = DUPLICATA.COD_TIPO_COBRANCA_FATURAMENTO) as FormaFaturamento",
        "(select V.DESCRICAO from CONVENIO_COBRANCA V where V.COD_CONVENIO = DUPLICATA.COD_CONVENIO_COBRANCA) as "
        "ConvenioCobrabca",
        nomeDo("COD_USUARIO_CANCELADO") + " as usuarioCancelamento",
        nomeDo("COD_USUARIO_CAD") + " as Usuario_Cadastro",
        "iif(DATA_PAGAMENTO is null, null, " + nomeDo("COD_USUARIO_RECEBIMENTO") + ") as Usuario_Recebimento"};
    TbPrincipal.select("select " + colunas.join(", ") + " from DUPLICATA")
        .key("COD_DUPLICATA")
        .key("COD_FILIAL")
        .editable();
    DocumentoDaFilial();
    TbPrincipal.column("CANCELADO").flag = true;
    TbPrincipal.column("FaturaValorAPagar").displayFormat = "#,0.00";
}

void TelaDuplicata::MontaPagina()
{
    edtCliente.lists(qrCliente, "RAZAOSOCIAL", {"CNPJ"}).search("Pesquisa Clientes").onChange([this] {
        ClienteEscolhido();
    });
    edtCnpj.of(edtCliente, "CNPJ", "Cliente não encontrado").shared("Pesquisa Clientes");
    btnDetalhar.action({}, "clientes", [this] { btnDetalharClick(); }).hint("Mostra o cadastro do cliente");
    btnDetalhar.setFocusPolicy(Qt::ClickFocus);
    Manutencao.wide()
        .row(edtNumero.bind("COD_DUPLICATA").label("Nº Duplicata").readOnly().columns(2),
             edtFilialDuplicata.bind("COD_FILIAL").label("Filial").readOnly().columns(1),
             edtCnpj.label("CNPJ/CPF").first().columns(2),
             together(edtCliente.bind("COD_CLIENTE").label("Cliente").important().columns(7), btnDetalhar))
        .row(edtEmissao.bind("DATA_EMISSAO").label("Emissão").columns(2),
             // The cursor begins here when the customer is locked, as the bank has the invoice: this may still change.
             edtVencimento.bind("DATA_VENCIMENTO").label("Vencimento").first().important().columns(2),
             edtValor.bind("VALOR").label("Valor").noNegatives().columns(2),
             edtDesconto.bind("DESCONTO").label("Descontos").noNegatives().columns(2),
             edtOutros.bind("OUTROS_ACESCIMOS").label("Outros Acrésc.").noNegatives().columns(2),
             edtValorAPagar.total().label("Valor a Pagar").readOnly().columns(2))
        .row(edtTipoFaturamento.lists(qrTipoFaturamento, "DESCRICAO")
                 .bind("COD_TIPO_COBRANCA_FATURAMENTO")
                 .label("Forma de Faturamento")
                 .important()
                 .columns(4),
             edtConvenio.lists(qrConvenioCobranca, "DESCRICAO", {"BANCO", "NOME_CARTEIRA", "SITUACAO"})
                 .bind("COD_CONVENIO_COBRANCA")
                 .label("Convênio de Cobrança")
                 .columns(4),
             edtCarteira.bind(qrConvenioCobranca, "NOME_CARTEIRA").label("Carteira").readOnly().columns(2),
             edtIdentificador.bind("IDENTIFICADOR").label("Identificador").columns(2))
        .row(lblSituacao)
        .row(Detalhes);
    lblSituacao.setTextFormat(Qt::PlainText);

    MontaCtrcs();
    tabComplementares.of(TbPrincipal)
        .row(mmoInstrucoes.bind("INSTRUCOES_COBRANCA").label("Instruções de Cobrança (no boleto)"),
             mmoObs.bind("OBS").label("Observações"));
    tabEnderecos.row(enderecos.de(TbPrincipal))
        .row(btnAtualizaEndereco.action("Atualizar Endereços", "atualizar", [this] { btnAtualizaEnderecoClick(); })
                 .whileEditing());
    MontaPagamento();
    Detalhes.page(tabCtrcs, "Conhecimentos")
        .page(tabComplementares, "Dados Complementares")
        .page(tabEnderecos, "Endereços")
        .page(tabPagamento, "Pagamento e Boleto");
}

void TelaDuplicata::MontaPagamento()
{
    const auto lido = [this](const QString &coluna, const char *rotulo, int largura = 2) -> Edit & {
        return (new Edit(this, "edt" + coluna))->bind(coluna).label(rotulo).columns(largura).readOnly();
    };
    const bool avancada = m_uso == Uso::AlteracaoAvancada; // elsewhere they are typed with the receipt
    tabPagamento.of(TbPrincipal)
        .row(lido("DATA_PAGAMENTO", "Data Pagamento"), lido("MULTA", "Multa").noNegatives().readOnly(!avancada),
             lido("JUROS", "Juros").noNegatives().readOnly(!avancada), lido("VALOR_PAGO", "Valor Pago"),
             lido("VALOR_TARIFA", "Tarifa"), lido("Usuario_Recebimento", "Recebida por"))
        .row(edtFormaPagamento.lists(qrFormaPagamento, "DESCRICAO")
                 .bind("COD_FORMA_PAGAMENTO")
                 .label("Forma de pagamento")
                 .readOnly()
                 .columns(4),
             edtLocalPagamento.lists(qrLocalPagamento, "DESCRICAO")
                 .bind("COD_LOCAL_PAGAMENTO")
                 .label("Local de pagamento")
                 .readOnly()
                 .columns(4),
             lido("DATA_CAD", "Data Lanç."), lido("Usuario_Cadastro", "Lançada por"))
        .row(lido("NOSSO_NUMERO", "Nosso Número", 4), lido("SEU_NUMERO", "Seu Número"),
             lido("LINHA_DIGITAVEL", "Linha Digitável", 6));
}

// ---- Showing --------------------------------------------------------------------------------------------------------

void TelaDuplicata::AtualizaTela()
{
    if (!Editando()) TbPrincipal.refreshRow();
    const bool deOutraTela = Nova() && !edtCliente.isEmpty(); // which began it for him
    if (deOutraTela) TbPrincipal.setAll(CopiaDoCliente(qrCliente));
    edtCodCtrc.clear(); // it proposes the number behind the last bill of the invoice shown before
    edtValorAPagar.setMoney(ValorAPagar(TbPrincipal));
    MostraCtrcs();
    MostraSituacao();
}

void TelaDuplicata::MostraSituacao()
{
    const bool cancelada = TbPrincipal.flag("CANCELADO");
    QStringList marcas;
    if (cancelada)
        marcas << "Cancelada em " + TbPrincipal.text("DATA_CANCELADO") + " por "
                      + TbPrincipal.string("usuarioCancelamento") + ": "
                      + TbPrincipal.string("MOTIVO_CANCELAMENTO").simplified().left(60);
    marcas << Marcas(TbPrincipal);
    if (!TbPrincipal.isNull("DATA_IMPRESSAO")) marcas << "Duplicata já impressa";
    lblSituacao.setText(marcas.join("   •   "));
    lblSituacao.setToolTip(TbPrincipal.string("MOTIVO_CANCELAMENTO").toHtmlEscaped());
    lblSituacao.setStyleSheet(cancelada ? "color: #b3261e; font-weight: 600" : "font-weight: 600");
    lblSituacao.setVisible(!marcas.isEmpty());
}

void TelaDuplicata::BtEditarClick()
{
    TFrModeloCadastro::BtEditarClick();
    if (!Paginas.isActive(Manutencao)) return;
    AvisarAtendimentos();
    MostraAvisosAtendimento(TbPrincipal.string("COD_CLIENTE"));
}

void TelaDuplicata::AvisarAtendimentos() { MostraAvisosDaDuplicata(chave()); }

bool TelaDuplicata::Cancelada()
{
    if (!TbPrincipal.flag("CANCELADO")) return false;
    Message::warning("Esta duplicata está cancelada.\r\nNão é possível alterar seus dados.");
    return true;
}

QString TelaDuplicata::NaTela() const
{
    return m_uso == Uso::AlteracaoAvancada ? " na tela de Duplicatas - Alteração Avançada" : "";
}

bool TelaDuplicata::PodeExcluir()
{
    if (Cancelada()) return false;
    descricao_auditoria = "Excluiu a duplicata Nº " + TbPrincipal.string("COD_DUPLICATA") + " do cliente "
                          + DoCliente(TbPrincipal) + " com vencimento em " + TbPrincipal.text("DATA_VENCIMENTO")
                          + " no valor de " + TbPrincipal.string("VALOR") + ", nosso número "
                          + TbPrincipal.string("NOSSO_NUMERO") + NaTela();
    return true;
}

// ---- The customer ---------------------------------------------------------------------------------------------------

void TelaDuplicata::ClienteEscolhido()
{
    if (!Editando() || edtCliente.isEmpty()) return;
    TbPrincipal.setAll(CopiaDoCliente(qrCliente));
    if (const Money soma = SomaValoresCTRC(Ctrcs()).valor; soma > 0) edtValor.setMoney(soma);
    MostraAvisosAtendimento(qrCliente.string("COD_CLIENTE"));
}

void TelaDuplicata::btnDetalharClick()
{
    if (edtCliente.isEmpty()) return;
    MostraRegistro("TfrmCadCliente", {{"COD_CLIENTE", edtCliente.value()}});
    if (qrCliente.refreshRow() && Editando()) TbPrincipal.setAll(CopiaDoCliente(qrCliente));
}

void TelaDuplicata::btnAtualizaEnderecoClick()
{
    if (!Editando() || !Message::confirm("Deseja realmente atualizar os endereços desta duplicata?")) return;
    if (qrCliente.refreshRow()) TbPrincipal.setAll(EnderecosDoCliente(qrCliente));
}

// ---- Saving ---------------------------------------------------------------------------------------------------------

bool TelaDuplicata::Confere()
{
    if (!Manutencao.accepts()) return false;
    if (edtVencimento.isEmpty()) return edtVencimento.refuse("Informe a data de vencimento");
    if (edtEmissao.isEmpty() && (Nova() || TbPrincipal.isModified("DATA_EMISSAO")))
        return edtEmissao.refuse("Informe a data de emissão");
    if (edtCliente.isEmpty()) return edtCnpj.refuse("Informe o cliente");
    if (edtTipoFaturamento.isEmpty()) return edtTipoFaturamento.refuse("Informe a forma da fatura", Kind::Information);
    if (ValorAPagar(TbPrincipal) < 0) return edtDesconto.refuse("O desconto é maior que o valor da duplicata");
    if (TbPrincipal.isModified("DATA_VENCIMENTO")
        && !AceitaVencimento(edtVencimento, "A data de vencimento informada é menor que a data atual.\r\n\r\n"
                                            "Deseja continuar?"))
        return false;
    // Each bill was tried when it was added, and the customer may be another since.
    if (const QString deOutro = PagosPorOutro(Ctrcs(), TbPrincipal.string("COD_CLIENTE"));
        TbPrincipal.isModified("COD_CLIENTE") && !deOutro.isEmpty()
        && !edtCnpj.confirm(deOutro + ".\r\nDeseja continuar?"))
        return false;
    const Soma soma = SomaValoresCTRC(Ctrcs());
    if (TbPrincipal.isModified("VALOR") && soma.valor > 0 && soma.valor != edtValor.money().rounded(2)
        && !edtValor.confirm("O valor informado é diferente da soma dos CTRCs.\r\nDeseja continuar?"))
        return false;
    return !Nova() || soma.quantidade > 0
           || edtCodCtrc.confirm("Nenhum CTRC foi selecionado para a duplicata.\r\nDeseja continuar?");
}

void TelaDuplicata::CompletaRegistro()
{
    // Nobody can type another one: a colleague of any branch has saved his meanwhile, perhaps during the last question.
    if (Nova() && !ComNumero(chave().numero).isEmpty()) TbPrincipal.set("COD_DUPLICATA", ProximoNumero());
    if (qrCliente.refreshRow()) {
        TbPrincipal.setAll(CopiaDoCliente(qrCliente));
        // The commission is his whose customer it was when the invoice was made.
        if (TbPrincipal.isModified("COD_CLIENTE")) TbPrincipal.set("CPF_VENDEDOR", qrCliente.value("CPF_VENDEDOR"));
    }
    GeraDadosBancarios();
    if (!TbPrincipal.flag("ENVIADA_PARA_BANCO")) TbPrincipal.set("DESCONTADA_SIMPLES", {});
    if (TbPrincipal.isModified()) TbPrincipal.set("DATA_ALTERACAO", Clock::today());
}

// An edit locks nothing, so that an open form never holds up a remittance or a return file. Saving over what those or a
// colleague did meanwhile would change an invoice that is paid, or give it a slip that the bank doesn't know.
void TelaDuplicata::ConfereSituacao()
{
    TransactionGuard trava(Dados->IB_Frelvano); // inside that of a save, the lock lasts to its end
    const DataRow agora = Dados->IB_Frelvano.row(
        "select DATA_PAGAMENTO, CANCELADO, ENVIADA_PARA_BANCO, DATA_VENCIMENTO, COD_BARRA, " + sqlValorAPagar
            + " as FATURAVALORAPAGAR from DUPLICATA where " + daChave + " with lock",
        chave().valores());
    trava.commit();
    if (agora.isEmpty()) throw Recusa("Este registro foi excluído por outro usuário.");
    for (const auto &[coluna, valor] : agora.asKeyValueRange())
        if (valor != TbPrincipal.oldValue(coluna))
            throw Recusa("Outro usuário acaba de alterar esta duplicata.\r\n"
                         "Cancele a edição para ver como ela está agora.");
}

// Only the cooperatives' slips are known this early; the others come with the remittance. What the bank has keeps its
// numbers, and follows due date and amount until it is paid.
void TelaDuplicata::GeraDadosBancarios()
{
    const QDate vencimento = TbPrincipal.date("DATA_VENCIMENTO");
    const Money valor = ValorAPagar(TbPrincipal);
    if (TbPrincipal.flag("ENVIADA_PARA_BANCO")) {
        if (!NoBanco(TbPrincipal) || !TbPrincipal.isNull("DATA_PAGAMENTO") || valor <= 0) return;
        return TbPrincipal.setAll(
            CodigoDeBarras(Boleto::ComVencimentoEValor(TbPrincipal.string("COD_BARRA"), vencimento, valor.cents())));
    }
    TbPrincipal.set("SEU_NUMERO", SeuNumero(chave()));
    TbPrincipal.setAll(semBoleto);
    if (valor <= 0) return;
    const Query &convenio = qrConvenioCobranca;
    const Boleto::DadosBancarios boleto = Boleto::GeraDadosBancariosDuplicata(
        convenio.string("PADRAO_ARQUIVO_REMESSA"), int(chave().numero), valor, vencimento, convenio.string("AGENCIA"),
        convenio.string("COD_CEDENTE"), convenio.string("CARTEIRA"));
    if (boleto.CodigoBarras.isEmpty()) return;
    TbPrincipal.set("NOSSO_NUMERO", boleto.NossoNumero);
    TbPrincipal.setAll(CodigoDeBarras(boleto.CodigoBarras));
}

bool TelaDuplicata::BtGravarClick()
{
    try {
        if (!TFrModeloCadastro::BtGravarClick()) return false;
    } catch (const Recusa &recusa) {
        Message::warning(recusa.message());
        return false;
    } catch (const Boleto::EBrBoletoException &erro) {
        return edtConvenio.refuse(erro.message());
    }
    ReleTela();
    return true;
}

bool TelaDuplicata::BtExcluirClick()
{
    const Chave esta = chave();
    if (!TFrModeloCadastro::BtExcluirClick()) return false;
    NuncaMais(esta);
    return true;
}

void TelaDuplicata::BtCancelarClick()
{
    descricao_auditoria.clear();
    TFrModeloCadastro::BtCancelarClick();
}
