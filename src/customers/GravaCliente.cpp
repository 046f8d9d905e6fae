// What has to hold before a customer is saved, and what the program fills in.
#include "app/FaixaDeCodigos.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "base/municipalities.h"
#include "base/rotinas.h"
#include "base/validator.h"
#include "customers/AlteracaoStatusCliente.h"
#include "customers/CadCliente.h"
#include "data/format.h"

namespace {

constexpr const char *partesDoEndereco[] = {"TIPO",   "LOGRADOURO", "NUMERO", "COMPLEMENTO",
                                            "BAIRRO", "CEP",        "CIDADE", "COD_UF"};

const QString daEntrega = QStringLiteral("ENDERECO_ENTREGA_"), daCobranca = QStringLiteral("ENDERECO_COBRANCA_");

void CompletaEnderecoEntrega(DataSet &cliente)
{
    for (const char *parte : {"TIPO", "LOGRADOURO", "NUMERO", "COMPLEMENTO"})
        if (cliente.isNull(daEntrega + parte)) cliente.set(daEntrega + parte, " ");
}

bool SemEnderecoCobranca(const DataSet &cliente)
{
    return cliente.string(daCobranca + "CEP").isEmpty() && cliente.string(daCobranca + "LOGRADOURO").isEmpty();
}

// Who gave no address for his bills gets them where he receives his goods.
void PegarEnderecoTransporte(DataSet &cliente)
{
    if (!SemEnderecoCobranca(cliente)) return;
    for (const char *parte : partesDoEndereco) cliente.set(daCobranca + parte, cliente.value(daEntrega + parte));
    cliente.set(daCobranca + "CIDADE_IBGE", cliente.value(daEntrega + "CIDADE_IBGE"));
}

// A changed address tells who did it, and when.
void VerificaAlteracaoEndereco(DataSet &cliente, const QString &inicio, const QString &qual)
{
    if (std::ranges::none_of(partesDoEndereco, [&](const char *parte) { return cliente.isModified(inicio + parte); }))
        return;
    cliente.set("ALTERACAO_END_" + qual, Clock::today());
    cliente.set("USUARIO_ALTE_END_" + qual, Dados->qrUsuario.value("NOME"));
}

} // namespace

// ---- Checks ---------------------------------------------------------------------------------------------------------

bool TfrmCadCliente::Confere()
{
    const bool exterior = EhExterior();
    if (edtCnpj.isEmpty() && !exterior) return edtCnpj.refuse("Informe o CNPJ/CPF do cliente");
    if (!edtCnpj.accepts()) return false;
    if (edtRazaoSocial.isEmpty()) return edtRazaoSocial.refuse("Informe a razão social do cliente");
    if (edtInscricao.isEmpty() && !exterior) return edtInscricao.refuse("Informe o número da inscrição estadual");
    if (edtStatus.isEmpty()) return edtStatus.refuse("Informe o status do cliente", Message::Kind::Information);
    if (TbPrincipal.string("CNPJ").size() == 14 && edtRegime.isEmpty() && !OutraTela)
        return edtRegime.refuse("É obrigatório informar o regime de tributação para os clientes com CNPJ");
    if (!VerificaEmail(edtEmail) || !VerificaEmail(edtEmailCte)) return false;
    if (exterior && (edtPais.isEmpty() || edtPais.value().toInt() == Brasil))
        return edtPais.refuse("Informe o país do cliente");
    if (!exterior && (!VerificaCamposObrigatoriosCliente() || !VerificaCodigoIbge())) return false;
    return VerificaHorario() && (exterior || VerificaInscricao()) && TFrModeloCadastro::Confere()
           && (!edtTabela.isEmpty()
               || edtTabela.confirm("Não foi informada a tabela de cálculo do cliente.\r\nDeseja continuar?",
                                    Message::Answer::Yes));
}

bool TfrmCadCliente::VerificaEmail(Edit &email)
{
    const QString texto = email.text().mid(1);
    return !(texto.contains(u'/') || texto.contains(u'\\'))
           || email.refuse("Para separar vários e-mails, utilize ponto e vírgula (;)");
}

// In the order in which they are asked for.
std::vector<TfrmCadCliente::Exigencia> TfrmCadCliente::Exigencias()
{
    constexpr auto horario = "É obrigatório informar os horários de funcionamento para transporte";
    const Exigencia todas[] = {
        {"NOME_FANTASIA_OBRIG", edtNomeFantasia, "É obrigatório informar o nome fantasia"},
        {"TELE1_OBRIG", edtTele1, "É obrigatório informar o telefone 1"},
        {"TELE2_OBRIG", edtTele2, "É obrigatório informar o telefone 2"},
        {"EMAIL_OBRIG", edtEmail, "É obrigatório informar o e-mail"},
        {"CNAE_OBRIG", edtCnae, "É obrigatório informar o código CNAE"},
        {"CEP_TRANS_OBRIG", entrega.edtCep, "É obrigatório informar o número do CEP de transporte"},
        {"ENDERECO_TRANS_OBRIG", entrega.edtLogradouro, "É obrigatório informar o endereço de transporte"},
        {"NUMERO_TRANS_OBRIG", entrega.edtNumero, "É obrigatório informar o número do endereço de transporte"},
        {"COMPLEMENTO_TRANS_OBRIG", entrega.edtComplemento,
         "É obrigatório informar o complemento do endereço de transporte"},
        {"BAIRRO_TRANSE_OBRIG", entrega.edtBairro, "É obrigatório informar o bairro do endereço de transporte"},
        {"CIDADE_TRANS_OBRIG", entrega.edtCidade, "É obrigatório informar a cidade do endereço de transporte"},
        {"ESTADO_TRANS_OBRIG", entrega.edtUF, "É obrigatório informar a UF do endereço de transporte"},
        {"CONTATO_TRANS_OBRIG", edtContatoTransporte, "É obrigatório informar o contato para transporte"},
        {"TABELA_TRANS_OBRIG", edtTabela, "É obrigatório informar a tabela de cálculo para transporte"},
        {"HORARIO_FUNC_TRANS_OBRIG", edtAbre, horario},
        {"HORARIO_FUNC_TRANS_OBRIG", edtInicioAlmoco, horario},
        {"HORARIO_FUNC_TRANS_OBRIG", edtFimAlmoco, horario},
        {"HORARIO_FUNC_TRANS_OBRIG", edtFecha, horario},
        {"OBS_TRANS_OBRIG", edtObsTransporte, "É obrigatório informar uma observação para transporte"},
        {"CEP_COBRAN_OBRIG", cobranca.edtCep, "É obrigatório informar o número do CEP de cobrança"},
        {"ENDERECO_COBRAN_OBRIG", cobranca.edtLogradouro, "É obrigatório informar o endereço de cobrança"},
        {"NUMERO_COBRAN_OBRIG", cobranca.edtNumero, "É obrigatório informar o número para cobrança"},
        {"COMPLEMENTO_COBRAN_OBRIG", cobranca.edtComplemento, "É obrigatório informar o complemento para cobrança"},
        {"BAIRRO_COBRAN_OBRIG", cobranca.edtBairro, "É obrigatório informar o bairro para cobrança"},
        {"CIDADE_COBRAN_OBRIG", cobranca.edtCidade, "É obrigatório informar a cidade para cobrança"},
        {"ESTADO_COBRAN_OBRIG", cobranca.edtUF, "É obrigatório informar a UF para cobrança"},
        {"CONTATO_COBRAN_OBRIG", edtContatoCobranca, "É obrigatório informar o contato para cobrança"},
        {"OBS_COBRAN_OBRIG", edtObsCobranca, "É obrigatório informar uma observação para cobrança"},
    };
    std::vector<Exigencia> ligadas;
    std::copy_if(std::begin(todas), std::end(todas), std::back_inserter(ligadas),
                 [](const Exigencia &exigencia) { return Dados->tbParametro_Cliente.flag(exigencia.parametro); });
    return ligadas;
}

// Nobody is asked for what he has no right to fill in.
bool TfrmCadCliente::VerificaCamposObrigatoriosCliente()
{
    for (const auto &[parametro, campo, mensagem] : Exigencias())
        if (campo.isEmpty() && campo.widget()->isEnabled()) return campo.refuse(mensagem);
    return true;
}

// A code that no town has empties the city beside it.
bool TfrmCadCliente::VerificaCodigoIbge()
{
    const auto falta = [](const Endereco &onde) { return onde.edtIbge.isEmpty() || onde.edtCidade.isEmpty(); };
    if (falta(entrega)) return entrega.edtCidade.refuse("Informe o código IBGE da cidade do endereço de entrega");
    const bool seraODaEntrega = TbPrincipal.state() == DataState::Insert && SemEnderecoCobranca(TbPrincipal);
    return !falta(cobranca) || !pnlEnderecoCobranca.isEnabled() || seraODaEntrega
           || cobranca.edtCidade.refuse("Informe o código IBGE da cidade do endereço de cobrança");
}

bool TfrmCadCliente::VerificaHorario()
{
    const QTime abre = edtAbre.time(), inicio = edtInicioAlmoco.time(), fim = edtFimAlmoco.time();
    const auto depois = [](QTime um, QTime outro) { return um.isValid() && outro.isValid() && um > outro; };
    if (depois(abre, inicio) || depois(abre, fim))
        return edtAbre.refuse("A hora de abertura não pode ser maior que\r\no horário de início do almoço.\r\n\r\n"
                              "Abre às "
                              + edtAbre.text() + ", depois que o almoço começa ou termina.");
    return !depois(inicio, fim)
           || edtInicioAlmoco.refuse(
               "A hora de início de almoço não pode ser maior que\r\no horário de fim do almoço.\r\n\r\n"
               "O almoço começa às "
               + edtInicioAlmoco.text() + " e termina antes, às " + edtFimAlmoco.text() + '.');
}

// Only its digits are kept; without any it says "Isento." or the like. A wrong one with letters stays as it was typed.
bool TfrmCadCliente::VerificaInscricao()
{
    if (Format::folded(edtInscricao.text().trimmed()) == u"nao contribuinte") edtInscricao.setValue("N CONTRIBUINTE");
    const QString inscricao = edtInscricao.text().trimmed(), uf = entrega.edtUF.text(), digitos = SoNumeros(inscricao);
    if (inscricao == u"ISENTO" || inscricao == u"N CONTRIBUINTE") return true;
    if (uf.isEmpty()) return entrega.edtUF.refuse("Informe a UF do endereço de transporte");
    const bool valida = Validator::stateRegistration(inscricao, uf);
    if (valida || !TemLetras(inscricao)) edtInscricao.setValue(valida && digitos.isEmpty() ? "ISENTO" : digitos);
    return valida || edtInscricao.refuse("Inscrição estadual inválida para " + uf, Message::Kind::Error);
}

// ---- What the program fills in --------------------------------------------------------------------------------------

void TfrmCadCliente::Inicia(DataSet &cliente)
{
    const Query &padrao = Dados->tbParametro_Cliente;
    cliente.set("TIPO_CADASTRO", Cliente_Corporativo ? "C" : Cliente_Exterior ? "E" : "J");
    cliente.set("DATA_CAD", Clock::today());
    cliente.set("ULTIMA_VERIFICACAO_CADASTRO", Clock::today());
    cliente.set("COD_STATUS", padrao.value("COD_STATUS_INICIAL"));
    cliente.set("COD_TABELA", padrao.value("COD_TABELA"));
    cliente.set("COD_GRUPO_FATURAMENTO", padrao.value("COD_GRUPO_FATURAMENTO_PADRAO"));
    if (!Cliente_Exterior) return;
    cliente.set("INSCRICAO", "ISENTO");
    const Cidade exterior = PegaCidadePeloIbge(QString::number(Municipality::abroad)); // as his bills have it
    cliente.set(daEntrega + "CIDADE", exterior.nome);
    cliente.set(daEntrega + "CIDADE_IBGE", exterior.codigoIbge);
    cliente.set(daEntrega + "COD_UF",
                Dados->IB_Frelvano.value("select COD_UF from UF where DESCRICAO = :uf", {{"uf", exterior.uf}}));
}

void TfrmCadCliente::Completa(DataSet &cliente)
{
    cliente.set("SEQUENCIAL", 1);
    if (cliente.state() == DataState::Insert) {
        FilialDeTrabalho(cliente);
        cliente.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
        Identifica(cliente);
    } else {
        const auto antes = [&](const char *coluna) { return cliente.oldValue(coluna).toString(); };
        descricao_auditoria = "ALTEROU O CLIENTE " + antes("NOMEFANTASIA") + " CNPJ/CPF " + antes("CNPJ")
                              + " Sequencial " + antes("SEQUENCIAL") + " Cód. Interno " + antes("COD_CLIENTE");
        if (cliente.isModified("COD_STATUS") && !StatusJustificado())
            cliente.set("COD_STATUS", cliente.oldValue("COD_STATUS"));
    }
    CompletaEnderecos(cliente);
    if (cliente.isModified("CPF_VENDEDOR")) cliente.set("VENDEDOR_ALTERADO_EM", Clock::today());
}

// The key: the document's digits and two more, which tell the corporate customers of one document apart. A branch with
// a database of its own puts its number before these, or two places that are registered at once would become one.
void TfrmCadCliente::Identifica(DataSet &cliente)
{
    const auto faixa = FaixaDeCodigos::De("CLIENTE").value_or(FaixaDeCodigos{"CLIENTE"});
    if (EhExterior()) {
        const QVariant numero = faixa.proximo("cast(COD_CLIENTE as bigint)", "TIPO_CADASTRO = 'E'");
        for (const char *coluna : {"COD_CLIENTE", "CNPJ", "SEQUENCIAL"}) cliente.set(coluna, numero);
        return;
    }
    QString inicio = cliente.string("CNPJ");
    if (Cliente_Corporativo && faixa.numero() > 0) inicio += QString::number(faixa.numero());
    const QString ultimo = Dados->IB_Frelvano
                               .value("select max(COD_CLIENTE) from CLIENTE where COD_CLIENTE starting with :inicio "
                                      "and char_length(COD_CLIENTE) = :tamanho",
                                      {{"inicio", inicio}, {"tamanho", inicio.size() + 2}})
                               .toString();
    const int numero = ultimo.mid(inicio.size()).toInt() + 1;
    cliente.set("COD_CLIENTE", inicio + QString::number(numero).rightJustified(2, u'0'));
}

// Asked once, also when the save has to be tried again.
bool TfrmCadCliente::StatusJustificado()
{
    if (TfrmAlteracaoStatusCliente janela; m_justificativa.isEmpty() && janela.exec() == QDialog::Accepted)
        m_justificativa = janela.edtDescricao.text();
    return !m_justificativa.isEmpty();
}

void TfrmCadCliente::GravaJustificativa()
{
    if (m_justificativa.isEmpty() || !TbPrincipal.isModified("COD_STATUS")) return;
    Query &linha = qrAlteracaoStatus;
    linha.reopen();
    linha.insert();
    linha.set("COD_FILIAL", Dados->qrFilial.value("COD_FILIAL"));
    linha.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
    linha.set("COD_CLIENTE", TbPrincipal.value("COD_CLIENTE"));
    linha.set("DATA", Clock::today());
    linha.set("HORA", Clock::now().time());
    linha.set("COMENTARIO", "ALTERAÇÃO PARA O STATUS " + edtStatus.text() + u'\r' + m_justificativa);
    linha.set("COD_ALTERACAO_STATUS_CLIENTE", ProximoCodigo(linha.table(), "COD_ALTERACAO_STATUS_CLIENTE"));
    descricao_auditoria = "JUSTIFICOU UMA ALTERAÇÃO NO CADASTRO DO CLIENTE " + TbPrincipal.string("COD_CLIENTE") + u' '
                          + TbPrincipal.string("RAZAOSOCIAL");
    PostaComAuditoria(linha);
}

void TfrmCadCliente::CompletaEnderecos(DataSet &cliente)
{
    VerificaAlteracaoEndereco(cliente, daEntrega, "TRANSPORTE"); // the blanks below are no change
    CompletaEnderecoEntrega(cliente);
    if (cliente.isNull(daEntrega + "PAIS")) cliente.set(daEntrega + "PAIS", Brasil);
    if (cliente.state() == DataState::Insert) PegarEnderecoTransporte(cliente);
    VerificaAlteracaoEndereco(cliente, daCobranca, "COBRANCA");
}
