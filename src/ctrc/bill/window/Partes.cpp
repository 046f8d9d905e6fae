// Sender, recipient, receiver and redispatch.
#include "app/RotinasSistema.h"
#include "app/forms/OutraTela.h"
#include "base/atend.h"
#include "base/clock.h"
#include "base/message.h"
#include "base/rotinas.h"
#include "ctrc/bill/Anulacao.h"
#include "ctrc/bill/DadosImpressos.h"
#include "ctrc/bill/NotasFiscaisCTRC.h"
#include "ctrc/bill/Pagador.h"
#include "ctrc/bill/TransporteDaNota.h"
#include "ctrc/bill/Travas.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "customers/CadCliente.h"
#include "customers/RegrasNegocio.h"
#include "dfe/chave.h"

namespace {

using Origem = CampoDeParte::Origem;

auto novoCliente(bool deTransportador)
{
    return [deTransportador](const QString &documento) {
        const Registro dele = UsaTela<TfrmCadCliente>(UsoDaTela::Desconhecido, {}, [&](TfrmCadCliente &tela) {
            tela.btnImportarTransportador.setVisible(deTransportador);
            ComecaCom(tela, {{"CNPJ", documento}});
        });
        if (dele && dele["COD_STATUS"].isNull()) {
            // Registered all along, but older registers may lack the status, without which he isn't listed here.
            Message::warning("Este cliente está cadastrado sem Status, e por isso não aparece no CTRC.\r\n"
                             "Informe o Status no cadastro dele");
            AlteraRegistro<TfrmCadCliente>({{"COD_CLIENTE", dele["COD_CLIENTE"]}});
        }
        return dele["CNPJ"].toString();
    };
}

QString novoTransportador(const QString &documento)
{
    return NovoRegistroCom("TfrmCadTransportadores", {{"CNPJ", documento}})["CNPJ"].toString();
}

void novoClienteExterior()
{
    TfrmCadCliente tela;
    tela.Cliente_Exterior = true;
    UsaTela(tela, UsoDaTela::Novo, {}, {});
}

// Who has a register already, and goods at another address, too.
void novoCorporativo(CampoDeParte &campo)
{
    TfrmCadCliente tela;
    tela.Cliente_Corporativo = true;
    const Registro novo = UsaTela(tela, UsoDaTela::Novo, {}, {});
    if (novo && campo.isWritable()) campo.Repete({{"COD_CLIENTE", novo["COD_CLIENTE"]}});
}

void reve(Query &cliente)
{
    const QString codigo = cliente.string("COD_CLIENTE");
    TfrmRegrasNegocio::ReverCadastro(codigo);
    cliente.reopen();
    if (!cliente.locate("COD_CLIENTE", codigo)) cliente.moveBeforeFirst();
}

void mostraAvisos(Query &cliente)
{
    if (Dados->tbParametro_CTRC.flag("MOSTRA_OBS_CLIENTE"))
        MostraObsCliente(cliente.string("RAZAOSOCIAL"), cliente.string("OBS_TRANSPORTE"));
    MostraAvisosAtendimento(cliente.string("COD_CLIENTE"));
    if (TfrmRegrasNegocio::AvisaRevisaoVencida(cliente)) reve(cliente);
}

} // namespace

void TfrmCadCTRC::LigaPartes()
{
    const auto toma = [this](const Query &cliente, const char *coluna, const QString &codigo) {
        const bool outro = cliente.hasRow() && cliente.string("COD_CLIENTE") != TbPrincipal.string(coluna);
        TomaParte(codigo);
        MantemPagadorDaVolta();
        SugereRota();
        if (cliente.hasRow()) CarregaLocais();
        if (outro) SegueNotasLidas();
    };
    edtCnpjOrigem.de(qrClienteOrigem, {.pesquisa = "Pesquisa Clientes",
                                       .cadastra = novoCliente(false),
                                       .aceita = [this](Origem origem) {
                                           return MantemRemetenteDasNotas()
                                                  || (ConfirmaPrimeiroRemetente()
                                                      && AceitaCliente(qrClienteOrigem, qrClienteDestino, origem));
                                       },
                                       .mudou = [this, toma] {
                                           CadastraRemetenteComoTransportador();
                                           toma(qrClienteOrigem, "COD_CLIENTE_ORIGEM", "COD_REMETENTE");
                                       }});
    edtCnpjDestino.de(qrClienteDestino, {.pesquisa = "Pesquisa Clientes",
                                         .cadastra = novoCliente(false),
                                         .aceita = [this](Origem origem) {
                                             return AceitaCliente(qrClienteDestino, qrClienteOrigem, origem);
                                         },
                                         .mudou = [this, toma] {
                                             toma(qrClienteDestino, "COD_CLIENTE_DESTINO", "COD_DESTINATARIO");
                                         }});
    const auto aceita = [this](Query &cliente) { // he may be who pays, and then the tax is by his regime
        return [&cliente, this](Origem origem) {
            if (m_complementando) return true;
            if (!AceitaSituacao(cliente, origem)) return false;
            mostraAvisos(cliente);
            return ImpostoPeloRegime() ? TemRegime(cliente) : cliente.hasRow();
        };
    };
    const auto mudouRedespacho = [this] {
        TomaParte("COD_REDESPACHO");
        SugereRota();
        CarregaLocais();
    };
    const auto mudouRecebedor = [this] {
        if (!qrConsignatario.hasRow()) rdgCONSIGNATARIO_FRETE.setValue("C");
        const QVariant antes = m_impressos.value("CONSIGNATARIO_CNPJ");
        TomaParte("COD_CONSIGNATARIO");
        SugereRota();
        CarregaLocais();
        if (qrConsignatario.hasRow() && !edtAnteriorCnpj.isEmpty() && edtAnteriorCnpj.isWritable()
            && edtAnteriorCnpj.value() == antes)
            btnBuscaDadosRecebedorClick(); // it had been fetched from him
    };
    edtCnpjConsignatario.de(qrConsignatario, {"Pesquisa Consignatários", novoCliente(true), aceita(qrConsignatario),
                                              mudouRecebedor});
    edtCnpjClienteRedespacho.de(qrClienteRedespacho, {"Pesquisa Clientes", novoCliente(true),
                                                      aceita(qrClienteRedespacho), mudouRedespacho});
    edtCnpjRedespacho.de(qrRedespacho, {"Pesquisa Transportadores", novoTransportador, {}, mudouRedespacho});

    for (CampoDeParte *campo : {&edtCnpjOrigem, &edtCnpjDestino})
        campo->inMenu("Pesquisar Cliente")
            .inMenu("Detalhar Cliente", [this, campo] { DetalhaCliente(*campo); })
            .inMenu("Cliente Exterior", novoClienteExterior)
            .inMenu("Cliente Corporativo", [campo] { novoCorporativo(*campo); });
    edtCnpjClienteRedespacho.inMenu("Pesquisar Redespacho")
        .inMenu("Detalhar Redespacho", [this] { DetalhaCliente(edtCnpjClienteRedespacho); });
    edtCnpjRedespacho.inMenu("Pesquisar Expedidor")
        .inMenu("Detalhar Expedidor", [this] { DetalhaTransportador(); });

    const std::pair<CampoDeParte *, const char *> colunas[] = {{&edtCnpjOrigem, "COD_CLIENTE_ORIGEM"},
                                                               {&edtCnpjDestino, "COD_CLIENTE_DESTINO"},
                                                               {&edtCnpjConsignatario, "COD_CONSIGNATARIO"},
                                                               {&edtCnpjClienteRedespacho, "COD_CLIENTE_REDESPACHO"},
                                                               {&edtCnpjRedespacho, "COD_REDESPACHO"}};
    for (const auto &[campo, coluna] : colunas) Registra(*campo, coluna, std::bind_front(&CampoDeParte::Trava, campo));
    for (Button *botao : {&btnLimpar, &btnCadTransportador})
        Registra(*botao, "COD_REDESPACHO", [botao](bool travado) { botao->setEnabled(!travado); });

    // The other kind of redispatch begins with nobody.
    rdgFATURAR_PARA_REDESPACHO.onChange([this] {
        if (Editando()) (Ctrc().FaturaRedespacho() ? edtCnpjRedespacho : edtCnpjClienteRedespacho).Limpa();
    });
}

// ---- What the bill has of them --------------------------------------------------------------------------------------

void TfrmCadCTRC::PosicionaPartes()
{
    edtCnpjOrigem.Posiciona({{"COD_CLIENTE", TbPrincipal.value("COD_CLIENTE_ORIGEM")}});
    edtCnpjDestino.Posiciona({{"COD_CLIENTE", TbPrincipal.value("COD_CLIENTE_DESTINO")}});
    edtCnpjConsignatario.Posiciona({{"COD_CLIENTE", TbPrincipal.value("COD_CONSIGNATARIO")}});
    edtCnpjClienteRedespacho.Posiciona({{"COD_CLIENTE", TbPrincipal.value("COD_CLIENTE_REDESPACHO")}});
    edtCnpjRedespacho.Posiciona({{"COD_TRANSPORTADOR", TbPrincipal.value("COD_REDESPACHO")},
                                 {"COD_FILIAL", TbPrincipal.value("COD_FILIAL_REDESPACHO")}});
    MostraPartes();
}

void TfrmCadCTRC::MostraPartes()
{
    const auto mostra = [this](CampoDeParte &campo, const QString &parte, const QString &regime = {}) {
        campo.Descreve(NomeImpresso(m_impressos, parte), EnderecoImpresso(m_impressos, parte),
                       CadastroImpresso(m_impressos, parte) + (regime.isEmpty() ? regime : " · " + regime));
    };
    mostra(edtCnpjOrigem, "REMETENTE", qrClienteOrigem.string("REGIME"));
    mostra(edtCnpjDestino, "DESTINATARIO", qrClienteDestino.string("REGIME"));
    mostra(edtCnpjConsignatario, "CONSIGNATARIO");
    mostra(edtCnpjClienteRedespacho, "REDESPACHO");
    mostra(edtCnpjRedespacho, "REDESPACHO");
}

// An issued bill keeps what was printed of its parties. But who is chosen again, or was corrected from here, is meant
// as his register has him now: the letter tells his right address.
void TfrmCadCTRC::TomaParte(const QString &codigo)
{
    if (Editando() && Transmitido(TbPrincipal)) m_impressos[codigo] = 0; // nobody's
    CopiaDadosCTRCImpresso();
}

void TfrmCadCTRC::CopiaDadosCTRCImpresso()
{
    if (!Editando()) return;
    CopiaPartes(m_impressos, Ctrc());
    CopiaCarga(m_impressos, TbPrincipal, m_carga, cdsRegraMercadoria, qrEspecieMercadoria.string("DESCRICAO"));
    TbPrincipal.set("COD_CLIENTE_ORIGEM", m_impressos["COD_REMETENTE"]);
    TbPrincipal.set("COD_CLIENTE_DESTINO", m_impressos["COD_DESTINATARIO"]);
    for (const char *chave : {"COD_CONSIGNATARIO", "COD_CLIENTE_REDESPACHO", "COD_REDESPACHO", "COD_FILIAL_REDESPACHO"})
        TbPrincipal.set(chave, m_impressos[chave]);
    MostraPartes();
    MostraTotal();
}

// ---- Sender and recipient -------------------------------------------------------------------------------------------

bool TfrmCadCTRC::ImpostoPeloRegime() { return Dados->tbParametro_CTRC.flag("ICMS_POR_REGIME_TRIBUTACAO"); }

bool TfrmCadCTRC::AceitaSituacao(const Query &cliente, Origem origem)
{
    return cliente.flag("PERMITE_CTRC") || cliente.isNull("COD_STATUS")
           || Recusa({{}, QStringLiteral("A situação atual deste cliente não permite lançamento de %1.\r\n"
                                         "Sua situação atual é %2")
                              .arg(origem == Origem::Digitada ? "CTRC" : "CTe", cliente.string("DESCRICAOSTATUS"))});
}

// The user is asked for it.
bool TfrmCadCTRC::TemRegime(Query &cliente)
{
    if (TfrmRegrasNegocio::AvisaFaltaDeRegime(cliente)) reve(cliente);
    return cliente.hasRow() && !TfrmRegrasNegocio::FaltaRegime(cliente);
}

bool TfrmCadCTRC::AceitaCliente(Query &cliente, const Query &outro, Origem origem)
{
    if (!AceitaSituacao(cliente, origem)) return false;
    constexpr int digitosDoCei = 12;
    if (EhCTe(TbPrincipal) && SoNumeros(cliente.string("CNPJ")).size() == digitosDoCei)
        return Recusa({{}, "Este cliente está cadastrado pelo CEI, e o CT-e só aceita CPF ou CNPJ.\r\n"
                           "Cadastre-o pelo CPF"});
    const bool enviaASi = std::ranges::any_of(m_edicao.notas, [&cliente](const auto &nota) {
        return nota->origem.eh(cliente) && nota->destino.eh(cliente);
    });
    if (!enviaASi && cliente.string("COD_CLIENTE") == outro.string("COD_CLIENTE")
        && Message::goesBack("O cliente de origem e destino são iguais\r\nDeseja alterar o cliente?\r\n"
                             "(Outro endereço dele: botão direito neste campo, Cliente Corporativo.)"))
        return false;
    mostraAvisos(cliente);

    // A nota doesn't tell its issuer's regime. He is asked for it where the tax goes by it.
    const bool dispensado = !m_edicao.deArquivos.isEmpty() && !ImpostoPeloRegime() && &cliente == &qrClienteOrigem
                            && origem == Origem::Digitada;
    return dispensado ? cliente.hasRow() : TemRegime(cliente);
}

// "Editar" puts the cursor on the sender, and who means the recipient may type him there. The notas name their issuer.
// What was refused goes home with them: then the two change places.
bool TfrmCadCTRC::MantemRemetenteDasNotas()
{
    const QString emissor = DocumentoEmitenteDaChave(DaNota("NOTA_CHAVE_NFE")),
                  novo = qrClienteOrigem.string("CNPJ");
    if (emissor.isEmpty() || emissor != m_impressos.value("REMETENTE_CNPJ").toString() || novo == emissor
        || QStringList{QString(), novo, emissor}.contains(qrClienteDestino.string("CNPJ")) || EhAnulacao(TbPrincipal)
        || Message::confirm("As notas fiscais deste CTRC são de " + m_impressos.value("REMETENTE_NOME").toString()
                                + ".\r\nO remetente passa a ser " + qrClienteOrigem.string("RAZAOSOCIAL") + '?',
                            Message::Answer::No))
        return false;
    edtCnpjOrigem.Posiciona({{"COD_CLIENTE", TbPrincipal.value("COD_CLIENTE_ORIGEM")}});
    return true;
}

// Who types the notas first has nobody yet to compare their issuer with.
bool TfrmCadCTRC::ConfirmaPrimeiroRemetente()
{
    const QString chave = DaNota("NOTA_CHAVE_NFE"), emissor = DocumentoEmitenteDaChave(chave);
    if (emissor.isEmpty() || !m_impressos.value("REMETENTE_CNPJ").toString().isEmpty() || !m_edicao.deArquivos.isEmpty()
        || emissor == qrClienteDestino.string("CNPJ") || EhAnulacao(TbPrincipal)
        || !TfrmNotasFiscaisCTRC::DeOutroEmissor(chave, qrClienteOrigem.string("CNPJ")))
        return true;
    const QString nome = Dados->IB_Frelvano.value("select first 1 RAZAOSOCIAL from CLIENTE where CNPJ = :cnpj",
                                                  {{"cnpj", emissor}}).toString();
    return Message::confirm("As notas fiscais deste CTRC são de " + (nome.isEmpty() ? "outro cliente" : nome)
                                + ".\r\nO remetente é " + qrClienteOrigem.string("RAZAOSOCIAL") + '?',
                            Message::Answer::No);
}

void TfrmCadCTRC::DetalhaCliente(CampoDeParte &campo)
{
    if (campo.Chave().first().isNull()) return void(campo.refuse("Selecione um cliente para detalhar"));
    if (MostraRegistro<TfrmCadCliente>(campo.Chave()).desfecho != Desfecho::Nenhum) campo.Rele();
}

// So that he can be named as the redispatch later on. The row belongs to the bill, and goes when that is given up.
void TfrmCadCTRC::CadastraRemetenteComoTransportador()
{
    const Query &remetente = qrClienteOrigem;
    if (!Inserindo() || !remetente.hasRow() || qrRedespacho.hasRow()) return;
    if (!Dados->IB_Frelvano.value("select first 1 1 from TRANSPORTADORES where CNPJ = :cnpj",
                                  {{"cnpj", remetente.value("CNPJ")}}).isNull())
        return;
    QVariantMap novo{{"COD_FILIAL", Dados->qrFilial.value("COD_FILIAL")},
                     {"DATACADASTRO", Clock::today()},
                     {"JF", remetente.value("TIPO_CADASTRO")},
                     {"RAZAO_SOCIAL", remetente.value("RAZAOSOCIAL")},
                     {"NOME_FANTASIA", remetente.value("NOMEFANTASIA")},
                     {"COD_UF", remetente.value("ENDERECO_ENTREGA_COD_UF")},
                     {"CONTATO", remetente.string("CONTATO_TRANSPORTE").left(qrRedespacho.column("CONTATO").size)}};
    for (const char *coluna : {"CNPJ", "INSCRICAO", "TELEFONE1", "TELEFONE2", "EMAIL"})
        novo.insert(coluna, remetente.value(coluna));
    for (const QString coluna : {"LOGRADOURO", "NUMERO", "COMPLEMENTO", "BAIRRO", "CEP", "CIDADE", "CIDADE_IBGE"})
        novo.insert("ENDERECO_" + coluna, remetente.value("ENDERECO_ENTREGA_" + coluna));
    const AtEnd semRedespacho([this] { qrRedespacho.moveBeforeFirst(); });
    InsereComCodigoLivre(qrRedespacho, "COD_TRANSPORTADOR", novo);
}

// ---- Redispatch and receiver ----------------------------------------------------------------------------------------

void TfrmCadCTRC::DetalhaTransportador()
{
    if (!qrRedespacho.hasRow()) return;
    if (AlteraRegistro("TfrmCadTransportadores", edtCnpjRedespacho.Chave()).desfecho != Desfecho::Nenhum)
        edtCnpjRedespacho.Rele();
}

void TfrmCadCTRC::btnCadTransportadorClick()
{
    const Registro novo = NovoRegistro("TfrmCadTransportadores");
    if (!novo) return;
    rdgFATURAR_PARA_REDESPACHO.setValue("F");
    qrRedespacho.reopen();
    edtCnpjRedespacho.Repete({{"COD_TRANSPORTADOR", novo["COD_TRANSPORTADOR"]}, {"COD_FILIAL", novo["COD_FILIAL"]}});
}

void TfrmCadCTRC::btnLimparClick()
{
    using enum Message::Answer;
    if (Message::show({Message::Kind::Warning, "Deseja realmente limpar os dados do redespacho", {Yes, No}, No})
        != Yes)
        return;
    TbPrincipal.setFlag("FATURAR_PARA_REDESPACHO", false);
    edtCnpjRedespacho.Limpa();
    edtCnpjClienteRedespacho.Limpa();
}

void TfrmCadCTRC::LembraRecebedorQuePaga()
{
    if (PartePagadora(TbPrincipal) == Parte::Recebedor) m_edicao.pagava = TbPrincipal.value("COD_CONSIGNATARIO");
}

// A head office can't be named as the payer but there. When somebody else pays after all, the goods would go to it.
void TfrmCadCTRC::ConfereRecebedorQuePagava()
{
    const QString cnpj = qrConsignatario.string("CNPJ");
    if (cnpj.isEmpty() || m_edicao.pagava != qrConsignatario.value("COD_CLIENTE") || Transmitido(TbPrincipal)
        || TbPrincipal.isNull("TOMADOR_SERVICO") || Pagador(Ctrc()).value("COD_CLIENTE") == m_edicao.pagava
        || m_edicao.recebedor == cnpj) // the nota has him there
        return;
    m_edicao.pagava.clear();
    // In the list of payers one may come by the receiver, unmeant, and he really takes the goods in.
    const QString antes = TbPrincipal.oldValue("TOMADOR_SERVICO").toString();
    const bool pagavaAntes = antes == u"RECEBEDOR";
    if (!pagavaAntes && !antes.isEmpty() && !TbPrincipal.isModified("COD_CONSIGNATARIO")) return; // as it was saved
    if (!Message::confirm(QStringLiteral("%1 (%2) não paga mais o frete, mas ainda é o recebedor.\r\n"
                                         "A mercadoria é entregue lá, em %3/%4?\r\n\r\n"
                                         "Não: o CTRC fica sem recebedor, e ela vai para o destinatário.")
                              .arg(qrConsignatario.string("RAZAOSOCIAL"), FormataCpfCnpj(cnpj),
                                   m_impressos.value("CONSIGNATARIO_MUNICIPIO").toString(),
                                   m_impressos.value("CONSIGNATARIO_UF").toString()),
                          pagavaAntes ? Message::Answer::No : Message::Answer::Yes))
        edtCnpjConsignatario.Limpa();
}

void TfrmCadCTRC::btnBuscaDadosRecebedorClick()
{
    edtAnteriorCnpj.setValue(m_impressos.value("CONSIGNATARIO_CNPJ"));
    edtAnteriorNome.setValue(m_impressos.value("CONSIGNATARIO_NOME"));
    edtAnteriorIe.setValue(m_impressos.value("CONSIGNATARIO_INSCR_ESTADUAL"));
    edtAnteriorUf.setValue(m_impressos.value("CONSIGNATARIO_UF").toString().toUpper());
}
