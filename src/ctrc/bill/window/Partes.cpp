// Sender, recipient, receiver and redispatch.
#include "app/RotinasSistema.h"
#include "app/forms/OutraTela.h"
#include "base/atend.h"
#include "base/clock.h"
#include "base/message.h"
#include "base/rotinas.h"
#include "ctrc/bill/DadosImpressos.h"
#include "ctrc/bill/Travas.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "customers/CadCliente.h"
#include "customers/RegrasNegocio.h"

namespace {

using Origem = CampoDeParte::Origem;

auto novoCliente(bool deTransportador)
{
    return [deTransportador](const QString &documento) {
        return UsaTela<TfrmCadCliente>(UsoDaTela::Desconhecido, {},
                                       [&](TfrmCadCliente &tela) {
                                           tela.btnImportarTransportador.setVisible(deTransportador);
                                           ComecaCom(tela, {{"CNPJ", documento}});
                                       })["CNPJ"]
            .toString();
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

void reve(Query &cliente)
{
    const QString codigo = cliente.string("COD_CLIENTE");
    TfrmRegrasNegocio::ReverCadastro(codigo);
    cliente.reopen();
    if (!cliente.locate("COD_CLIENTE", codigo)) cliente.moveBeforeFirst();
}

} // namespace

void TfrmCadCTRC::LigaPartes()
{
    const auto mudou = [this](const QString &codigo, void (TfrmCadCTRC::*carregaLocal)()) {
        return [=, this] {
            TomaParte(codigo);
            SugereRota();
            (this->*carregaLocal)();
        };
    };
    edtCnpjOrigem.de(
        qrClienteOrigem,
        {.pesquisa = "Pesquisa Clientes",
         .cadastra = novoCliente(false),
         .aceita = [this](Origem origem) { return AceitaCliente(qrClienteOrigem, qrClienteDestino, origem); },
         .mudou =
             [this, toma = mudou("COD_REMETENTE", &TfrmCadCTRC::CarregaColeta)] {
                 CadastraRemetenteComoTransportador();
                 toma();
             }});
    edtCnpjDestino.de(
        qrClienteDestino,
        {.pesquisa = "Pesquisa Clientes",
         .cadastra = novoCliente(false),
         .aceita = [this](Origem origem) { return AceitaCliente(qrClienteDestino, qrClienteOrigem, origem); },
         .mudou = mudou("COD_DESTINATARIO", &TfrmCadCTRC::CarregaEntrega)});
    edtCnpjConsignatario.de(qrConsignatario, {"Pesquisa Consignatários",
                                              novoCliente(true),
                                              {},
                                              [this, toma = mudou("COD_CONSIGNATARIO", &TfrmCadCTRC::CarregaEntrega)] {
                                                  if (!qrConsignatario.hasRow()) rdgCONSIGNATARIO_FRETE.setValue("C");
                                                  toma();
                                              }});
    const auto mudouRedespacho = mudou("COD_REDESPACHO", &TfrmCadCTRC::CarregaColeta);
    edtCnpjClienteRedespacho.de(qrClienteRedespacho, {"Pesquisa Clientes", novoCliente(true), {}, mudouRedespacho});
    edtCnpjRedespacho.de(qrRedespacho, {"Pesquisa Transportadores", novoTransportador, {}, mudouRedespacho});

    for (CampoDeParte *campo : {&edtCnpjOrigem, &edtCnpjDestino})
        campo->inMenu("Pesquisar Cliente")
            .inMenu("Detalhar Cliente", [this, campo] { DetalhaCliente(*campo); })
            .inMenu("Cliente Exterior", novoClienteExterior);
    edtCnpjClienteRedespacho.inMenu("Pesquisar Redespacho").inMenu("Detalhar Redespacho", [this] {
        DetalhaCliente(edtCnpjClienteRedespacho);
    });
    edtCnpjRedespacho.inMenu("Pesquisar Expedidor").inMenu("Detalhar Expedidor", [this] { DetalhaTransportador(); });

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

bool TfrmCadCTRC::AceitaCliente(Query &cliente, const Query &outro, Origem origem)
{
    if (!cliente.flag("PERMITE_CTRC"))
        return Recusa({{},
                       QStringLiteral("A situação atual deste cliente não permite lançamento de %1.\r\n"
                                      "Sua situação atual é %2.")
                           .arg(origem == Origem::Digitada ? "CTRC" : "CT-e", cliente.string("DESCRICAOSTATUS"))});
    constexpr int digitosDoCei = 12;
    if (EhCTe(TbPrincipal) && SoNumeros(cliente.string("CNPJ")).size() == digitosDoCei)
        return Recusa({{},
                       "Este cliente está cadastrado pelo CEI, e o CT-e só aceita CPF ou CNPJ.\r\n"
                       "Cadastre-o pelo CPF."});
    if (cliente.string("COD_CLIENTE") == outro.string("COD_CLIENTE")
        && Message::goesBack("Os clientes de origem e de destino são iguais.\r\nDeseja alterar o cliente?"))
        return false;
    if (Dados->tbParametro_CTRC.flag("MOSTRA_OBS_CLIENTE"))
        MostraObsCliente(cliente.string("RAZAOSOCIAL"), cliente.string("OBS_TRANSPORTE"));
    MostraAvisosAtendimento(cliente.string("COD_CLIENTE"));
    if (TfrmRegrasNegocio::AvisaRevisaoVencida(cliente)) reve(cliente);

    // A nota doesn't tell its issuer's regime. He is asked for it where the tax goes by it.
    if (ImportandoNFe && !ImpostoPeloRegime() && &cliente == &qrClienteOrigem && origem == Origem::Digitada)
        return cliente.hasRow();
    if (TfrmRegrasNegocio::AvisaFaltaDeRegime(cliente)) reve(cliente);
    return cliente.hasRow() && !TfrmRegrasNegocio::FaltaRegime(cliente);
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
    if (!Dados->IB_Frelvano
             .value("select first 1 1 from TRANSPORTADORES where CNPJ = :cnpj", {{"cnpj", remetente.value("CNPJ")}})
             .isNull())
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
    if (Message::show({Message::Kind::Warning, "Deseja realmente limpar os dados do redespacho?", {Yes, No}, No})
        != Yes)
        return;
    TbPrincipal.setFlag("FATURAR_PARA_REDESPACHO", false);
    edtCnpjRedespacho.Limpa();
    edtCnpjClienteRedespacho.Limpa();
}

void TfrmCadCTRC::btnBuscaDadosRecebedorClick()
{
    edtAnteriorCnpj.setValue(m_impressos.value("CONSIGNATARIO_CNPJ"));
    edtAnteriorNome.setValue(m_impressos.value("CONSIGNATARIO_NOME"));
    edtAnteriorIe.setValue(m_impressos.value("CONSIGNATARIO_INSCR_ESTADUAL"));
    edtAnteriorUf.setValue(m_impressos.value("CONSIGNATARIO_UF").toString().toUpper());
}
