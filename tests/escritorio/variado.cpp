#include "variado.h"

#include "app/DataModulo.h"
#include "base/ansi.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "dfe/chave.h"
#include "finance/invoices/Duplicata.h"
#include "folders.h"
#include "issuing/DMCTE.h"

#include <ranges>

namespace {

// Of the made-up carrier; each has a rate table.
const QString alvorada = "90720002000148", valeVerde = "90730003000173", boaSerra = "90740004000107",
              londrinense = "90750005000124", marina = "90020030053";
const QString guaiba = "90800010000102", guarani = "90810011000120"; // conheceOMundo()
const QString livre = "COD_DUPLICATA is null";
const QString emViagem = "PROTOCOLO_TRANSMISSAO is not null and PROTOCOLO_ENCERRAMENTO is null "
                         "and PROTOCOLO_CANCELAMENTO is null";
const QString porEntregar = "DATA_ENTREGA is null";
const QString naRua = "exists (select * from ENTREGA_SAIDA_ITENS where COD_CTRC = CODIGO "
                      "and COD_FILIAL_CTRC = CTRC.COD_FILIAL)";

} // namespace

Variado::Variado(quint32 semente, bool nadaCoincide) : Sorteado(semente), m_nadaCoincide(nadaCoincide)
{
    conversa.recusa << QStringList{"incluí-la assim mesmo?",
                                   "Deseja alterar a data",
                                   "logado em outra filial",
                                   "Nenhum CTRC foi selecionado",
                                   "origem e de destino são iguais",
                                   "é pago por outro cliente",
                                   "tem complemento",
                                   "deste CTRC não será mais cobrado",
                                   "Deseja cobrá-lo também?",
                                   "e eles somam"}; // an invoice whose bills have changed is made anew
}

// Who and where the made-up carrier doesn't go by itself: another carrier, the far south, and beyond the border.
void Variado::conheceOMundo()
{
    const QString clientes =
        "insert into CLIENTE (COD_CLIENTE, CNPJ, SEQUENCIAL, COD_STATUS, COD_TABELA, COD_GRUPO_FATURAMENTO, "
        "CODIGO_REGIME_TRIBUTACAO, COD_FILIAL, TIPO_CADASTRO, RAZAOSOCIAL, INSCRICAO, ENDERECO_ENTREGA_LOGRADOURO, "
        "ENDERECO_ENTREGA_NUMERO, ENDERECO_ENTREGA_BAIRRO, ENDERECO_ENTREGA_CIDADE, ENDERECO_ENTREGA_CIDADE_IBGE, "
        "ENDERECO_ENTREGA_CEP, ENDERECO_ENTREGA_COD_UF, ENDERECO_ENTREGA_PAIS) "
        "values (:n || '01', :n, 1, 1, 1, 1, 2, 1, ";
    const auto abre = [&](const QString &cnpj, const char *resto) {
        Dados->IB_Frelvano.execute(clientes + resto + ')', {{"n", cnpj}});
    };
    abre(parceiro, "'J', 'EXPRESSO RIO MANSO LTDA', '244004040118', 'RUA DO PORTO', '640', 'VILA NOVA', 'SÃO PAULO', "
                   "'3550308', '03020000', 35, 30");
    abre(guaiba, "'J', 'CALÇADOS DO GUAÍBA LTDA', 'ISENTO', 'RUA DA PRAIA', '55', 'CENTRO', 'PORTO ALEGRE', "
                 "'4314902', '90010000', 43, 30");
    abre(mudouSe, "'F', 'BRUNO LIMA', 'ISENTO', 'RUA DAS FLORES', '10', 'CENTRO', 'CAMPINAS', '3509502', "
                  "'13054750', 35, 30");
    abre(fazendeiro, "'F', 'JOSÉ DA SILVA', '110042490114', 'ESTRADA DO BOI', 'SN', 'ZONA RURAL', 'CAMPINAS', "
                     "'3509502', '13054750', 35, 30");
    abre(guarani, "'E', 'IMPORTADORA GUARANI SRL', 'ISENTO', 'CALLE PALMA', '900', 'CENTRO', 'ASUNCIÓN', "
                  "'9999999', null, 99, 153");
    Dados->IB_Frelvano.execute("insert into FORNECEDOR (CNPJ, RAZAO_SOCIAL, INSCRICAO, ENDERECO_CIDADE, "
                               "ENDERECO_CIDADE_IBGE, COD_UF) select CNPJ, RAZAOSOCIAL, INSCRICAO, "
                               "ENDERECO_ENTREGA_CIDADE, ENDERECO_ENTREGA_CIDADE_IBGE, ENDERECO_ENTREGA_COD_UF "
                               "from CLIENTE where CNPJ = :parceiro",
                               {{"parceiro", parceiro}});
    // Two customers have a store with the same document, which is invoiced on another day.
    const QString iguais = "TIPO_CADASTRO, COD_STATUS, CODIGO_REGIME_TRIBUTACAO, COD_FILIAL, INSCRICAO, "
                           "ENDERECO_ENTREGA_LOGRADOURO, ENDERECO_ENTREGA_BAIRRO, ENDERECO_ENTREGA_CIDADE, "
                           "ENDERECO_ENTREGA_CIDADE_IBGE, ENDERECO_ENTREGA_CEP, ENDERECO_ENTREGA_COD_UF, "
                           "ENDERECO_ENTREGA_PAIS, ENDERECO_COBRANCA_LOGRADOURO, ENDERECO_COBRANCA_NUMERO, "
                           "ENDERECO_COBRANCA_BAIRRO, ENDERECO_COBRANCA_CIDADE, ENDERECO_COBRANCA_CIDADE_IBGE, "
                           "ENDERECO_COBRANCA_CEP, ENDERECO_COBRANCA_COD_UF, CNPJ";
    Dados->IB_Frelvano.execute(
        "insert into CLIENTE (COD_CLIENTE, SEQUENCIAL, RAZAOSOCIAL, ENDERECO_ENTREGA_NUMERO, COD_TABELA, "
        "COD_GRUPO_FATURAMENTO, "
            + iguais
            + ") select CNPJ || '02', 2, RAZAOSOCIAL || ' - LOJA', '77', 0, "
              "3 - COD_GRUPO_FATURAMENTO, "
            + iguais + " from CLIENTE where CNPJ in (:um, :outro)",
        {{"um", alvorada}, {"outro", boaSerra}});
    for (const char *comando :
         {"insert into DESTINO (COD_DESTINO, APELIDO, CIDADE, COD_UF, COD_IBGE_CIDADE, COD_FILIAL) "
          "values (90, 'POA', 'PORTO ALEGRE', 43, '4314902', 1)",
          "insert into DESTINO (COD_DESTINO, APELIDO, CIDADE, COD_UF, COD_IBGE_CIDADE, COD_FILIAL) "
          "values (91, 'ASU', 'EXTERIOR', 99, '9999999', 1)",
          "insert into ROTA (COD_ROTA, COD_ORIGEM, COD_DESTINO, COD_FILIAL_ORIGEM, COD_FILIAL_DESTINO, COD_FILIAL, "
          "DESCRICAO) select COD_DESTINO, 1, COD_DESTINO, 1, 1, 1, 'CAMPINAS - ' || APELIDO from DESTINO "
          "where COD_DESTINO in (90, 91)",
          "insert into IMPOSTOS_REGRAS (COD_IMPOSTO_REGRA, COD_IMPOSTO, COD_ROTA, CONTRIBUINTE, ALIQUOTA) "
          "select 10 * R.COD_ROTA + I.COD_IMPOSTO_REGRA, 1, R.COD_ROTA, I.CONTRIBUINTE, iif(R.COD_ROTA = 91, 0, 12) "
          "from ROTA R, IMPOSTOS_REGRAS I where R.COD_ROTA in (90, 91) and I.COD_ROTA = 1",
          "insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, PESO, NF, "
          "VARIAVEL, DIVISOR, INICIO, FIM, VALOR, MARGEM_SEGURANCA, FLAG, CALCULA_NO_FINAL, ORDEM, MASCARA, DESCRICAO, "
          "TIPO_MERCADORIA, FRETE_FINAL, COBRAR_SEMPRE, COBRAR_POR_VOLUME, NAO_IMPRIMIR) "
          "select next value for GEN_TABELA_COMPOSICAO, C.COD_TABELA, R.COD_ROTA, COD_ITEM_CTRC, PESO, NF, VARIAVEL, "
          "DIVISOR, INICIO, FIM, VALOR, MARGEM_SEGURANCA, FLAG, CALCULA_NO_FINAL, ORDEM, MASCARA, C.DESCRICAO, "
          "TIPO_MERCADORIA, FRETE_FINAL, COBRAR_SEMPRE, COBRAR_POR_VOLUME, NAO_IMPRIMIR "
          "from TABELA_COMPOSICAO C, ROTA R where C.COD_ROTA = 1 and R.COD_ROTA in (90, 91)"})
        Dados->IB_Frelvano.execute(comando);
    Dados->IB_Frelvano.execute("insert into CTRC_USUARIO_APTO_ALTERACAO (COD_USUARIO) values (:usuario)",
                               {{"usuario", Dados->qrUsuario.value("COD_USUARIO")}});
    variaPrecos();
    if (m_nadaCoincide) separaTudo();
    ajustaPrograma();
}

std::vector<Sorteado::Tarefa> Variado::tarefas()
{
    std::vector<Tarefa> todas{
        {"digitar", 9, [this] { digita(); }},
        {"transmitir", 8,
         [this] {
             const qint64 numero = ctrc("PROTOCOLO_TRANSMISSAO is null");
             transmite(numero);
             conferePapel(numero);
         }},
        {"corrigir", 3, [this] { corrige(ctrc("PROTOCOLO_TRANSMISSAO is null and " + livre)); }},
        {"corrigir por carta", 2, [this] { corrigePorCarta(ctrc(autorizado)); }},
        {"complementar", 1, [this] { complementa(ctrc(autorizado + " and " + comMercadoria)); }},
        {"anular e substituir", 1,
         [this] { anulaESubstitui(ctrc(autorizado + " and " + comMercadoria + " and " + digitadosAqui())); }},
        {"cancelar CT-e", 1,
         [this] {
             cancela(ctrc(autorizado + " and " + livre + " and TIPO_CTRC is distinct from 'ANULAÇÃO'"), motivo);
         }},
        {"manifestar", 3, [this] { viaja(); }},
        {"mudar na estrada", 1, [this] { mudaNaEstrada(manifesto(emViagem)); }},
        {"transmitir manifesto", 1, [this] { autoriza(manifesto("PROTOCOLO_TRANSMISSAO is null")); }},
        {"encerrar", 3, [this] { encerra(manifesto(emViagem)); }},
        {"cancelar MDF-e", 1,
         [this] {
             comManifesto(manifesto(emViagem), [](Tela tela) { tela.aperta("cxButton2", {justifica(motivo)}); });
         }},
        {"receber mercadoria", 2, [this] { recebeMercadoria(); }},
        {"sair para entrega", 3,
         [this] {
             saiParaEntrega({0, um({"90040050050", "90030040051"}), "JQS2B04", {ctrc(porEntregar), ctrc(porEntregar)}});
         }},
        {"confirmar a entrega", 3, [this] { confirmaEntrega({ctrc(porEntregar + " and " + naRua)}); }},
        {"entregar no galpão", 1, [this] { entregaNoGalpao(ctrc(porEntregar)); }},
        {"desfazer a entrega", 1,
         [this] {
             desfazEntrega(umDos("select COD_ENTREGA_ENTREGUES from ENTREGAS_ENTREGUES where COD_FILIAL = "
                                 + Dados->qrFilial.string("COD_FILIAL")));
         }},
        {"mudar de filial", 1, [this] { trabalhaNa(Dados->qrFilial.integer("COD_FILIAL") == 1 ? 2 : 1); }},
        {"faturar", 2, [this] { fatura(Clock::today().addDays(umaEm(3) ? -40 : -3), Clock::today()); }},
        {"faturar um CTRC", 1, [this] { cobraSozinho(ctrc("1 = 1")); }},
        {"bloquear", 1,
         [this] {
             cadastra("Faturamento.BloquearCTRC", {{"COD_FILIAL_CTRC", Dados->qrFilial.value("COD_FILIAL")},
                                                   {"COD_CTRC", ctrc(livre)},
                                                   {"MOTIVO", "FALTA O COMPROVANTE"}});
         }},
        {"mudar os CTRC da fatura", 1, [this] { mudaCobranca(duplicata("DATA_PAGAMENTO is null")); }},
        {"retomar fatura", 1,
         [this] { retomaCobranca(umDos("select COD_DUPLICATA from DUPLICATA where CANCELADO = 'T'")); }},
        {"remeter", 1, [this] { remeteUma(duplicata("DATA_PAGAMENTO is null and ENVIADA_PARA_BANCO = 'F'")); }},
        {"receber pelo banco", 1,
         [this] { recebeDoBanco(duplicata("DATA_PAGAMENTO is null and ENVIADA_PARA_BANCO = 'T'")); }},
        {"receber", 1,
         [this] {
             recebe(duplicata("DATA_PAGAMENTO is null"),
                    {{um({"edtMulta", "edtJuros", "edtOutros", "edtDesconto"}), sorteia(1, 20)},
                     {"edtDataPagamento", haPouco()}});
         }},
        {"estornar", 1, [this] { estorna(duplicata("DATA_PAGAMENTO is not null")); }},
        {"mudar o vencimento", 1,
         [this] { adia(duplicata("DATA_PAGAMENTO is null"), Clock::today().addDays(sorteia(1, 60))); }},
        {"cancelar fatura", 1,
         [this] {
             cancelaDuplicata(duplicata(umaEm(3) ? "DATA_PAGAMENTO is not null" : "DATA_PAGAMENTO is null"), motivo);
         }},
        {"comprar", 1, [this] { recebeNota(novaCompra()); }},
        {"corrigir compra", 1,
         [this] {
             corrigeCompra(umDos("select cast(NUMERO_NOTA as integer) from NF_ENTRADA where COD_FILIAL = "
                                 + Dados->qrFilial.string("COD_FILIAL")));
         }},
        {"pagar motorista", 1, [this] { pagaMotorista("90030040051", "JQS2B04", sorteia(800, 90'000)); }},
        {"corrigir recibo", 1, [this] { corrigeRecibo(umDos("select COD_RPA from RPA")); }},
        {"lançar conta", 1, [this] { gasta(); }},
        {"pagar conta", 1,
         [this] {
             pagaConta(conta("DATA_REALIZADO is null"),
                       {{um({"edtMulta", "edtJuros", "edtOutros", "edtDesconto", "edtValorTotal"}), sorteia(1, 50)}});
         }},
        {"estornar conta", 1, [this] { estornaConta(conta("DATA_REALIZADO is not null")); }},
        {"transferir", 1, [this] { transfere(sorteia(1, 900)); }}};
    for (std::vector<Tarefa> outras : {doBalcao(), daRetaguarda(), doDinheiro(), dasNovidades(), doContratempo()})
        std::ranges::move(outras, std::back_inserter(todas));
    return todas;
}

QStringList Variado::trabalha(int tarefas)
{
    conheceOMundo();
    Clock::Fixed &relogio = m_relogio.emplace(Clock::today());
    std::vector<Tarefa> todas = this->tarefas();
    std::ranges::move(dosImpostos(), std::back_inserter(todas));
    todas.push_back(
        {"passar dias", 3, [&] { relogio.moveTo(Clock::now().addDays(umaEm(4) ? sorteia(6, 12) : sorteia(1, 3))); }});
    QStringList recusas = m_ajustes;
    while (tarefas-- > 0) {
        const Tarefa &tarefa = uma(todas);
        contaDaqui(); // the settings' window has him back in the first branch
        conversa.qualDosIguais = sorteia(0, 3) / 3;
        if (const QString recusa = tenta(tarefa.faz).value_or(QString()); !recusa.isEmpty())
            recusas << tarefa.nome + QStringLiteral(": ") + recusa;
    }
    if (m_nadaCoincide) contaPorTodas();
    return recusas;
}

std::vector<Sorteado::Tarefa> Variado::semResposta()
{
    const QVariantMap daqui{{"filial", Dados->qrFilial.value("COD_FILIAL")}};
    const QString enviado = " = :filial and CHAVE_ACESSO is not null and " + semProtocolo;
    std::vector<Tarefa> todas;
    for (const qint64 ctrc : numeros("select CODIGO from CTRC where COD_FILIAL" + enviado, daqui))
        todas.push_back({"retransmitir", 1, [=, this] { transmite(ctrc); }});
    for (const qint64 manifesto :
         numeros("select COD_MANIFESTO from MANIFESTO where COD_FILIAL_CADASTRO" + enviado, daqui))
        todas.push_back({"retransmitir", 1, [=, this] { autoriza(manifesto); }});
    // Nothing tells of a cancellation that got no answer, but who asked for it.
    for (const qint64 ctrc : numeros("select CODIGO from CTRC where COD_FILIAL = :filial and CANCELADO = 'F' "
                                     "and PROTOCOLO_TRANSMISSAO > ''",
                                     daqui))
        todas.push_back({"verificar", 1, [=] { TDMCTE().CTe_Consulta_Protocolo(ctrc, daqui["filial"].toLongLong()); }});
    return todas;
}

void Variado::pergunta()
{
    for (const int filial : {1, 2}) {
        trabalhaNa(filial);
        for (const Tarefa &tarefa : semResposta()) tenta(tarefa.faz);
    }
}

qint64 Variado::ctrc(const QString &condicao)
{
    return umDos("select CODIGO from CTRC where DATA_EMISSAO is not null and CANCELADO = 'F' and COD_FILIAL = "
                 + Dados->qrFilial.string("COD_FILIAL") + " and " + condicao);
}

QVariant Variado::doCtrc(const QString &dado, qint64 ctrc)
{
    return consulta("select " + dado + " from CTRC where CODIGO = :ctrc and COD_FILIAL = :filial",
                    {{"ctrc", ctrc}, {"filial", Dados->qrFilial.value("COD_FILIAL")}});
}

qint64 Variado::manifesto(const QString &condicao)
{
    return umDos("select COD_MANIFESTO from MANIFESTO where COD_FILIAL_CADASTRO = "
                 + Dados->qrFilial.string("COD_FILIAL") + " and " + condicao);
}

qint64 Variado::conta(const QString &condicao)
{
    return umDos("select CODIGO from CONTAS_FINANCEIRO where COD_FILIAL = " + Dados->qrFilial.string("COD_FILIAL")
                 + " and " + condicao);
}

void Variado::gasta()
{
    cadastra("Financeiro.ContasAPagar", {{"DESCRICAO", "PNEUS"},
                                         {"COD_PLANO_CONTA", sorteia(5, 9)},
                                         {"VALOR_A_PAGAR", sorteia(50, 900)},
                                         {"DATA_VENCIMENTO", Clock::today().addDays(sorteia(0, 60))}});
}

void Variado::corrigeCompra(qint64 numero)
{
    const Tela::Valores correcoes[] = {{{"edtDesconto", sorteia(0, 9)}},
                                       {{"edtOutrasDespesas", sorteia(0, 50)}},
                                       {{"DATA_ENTRADA", Clock::today().addDays(-sorteia(0, 40))}}};
    abre("Financeiro.NFEntrada", [&](Tela nota) {
        nota.mostra("NUMERO_NOTA", QString::number(numero));
        if (umaEm(4)) return void(nota.aperta("BtExcluir"));
        nota.edita().digita(correcoes[sorteia(0, 2)]);
        if (umaEm(3)) nota.aperta("btnAdd", {digitaProduto(novaCompra())});
        nota.grava();
    });
}

// He had driven more, or less.
void Variado::corrigeRecibo(qint64 numero)
{
    abre("Financeiro.RPA", [&](Tela recibo) {
        recibo.mostra("COD_RPA", numero).edita().digita({{"edtValor", sorteia(500, 60'000)}});
        if (umaEm(2))
            recibo.aperta("btnInsereItemRpa", {[this](Tela item) {
                              item.digita({{"DESCRICAO", "ADIANTAMENTO"}, {"VALOR", sorteia(1, 300)}}).grava();
                          }});
        recibo.grava();
    });
}

Escritorio::Carga Variado::novaCarga()
{
    struct Frete
    {
        QString origem, destino;
        int rota;
    };
    static const Frete daMatriz[] = {{alvorada, valeVerde, 1},
                                     {alvorada, marina, 1},
                                     {alvorada, boaSerra, 3},
                                     {alvorada, londrinense, 4},
                                     {boaSerra, guaiba, 90}},
                       deCuritiba[] = {{valeVerde, alvorada, 2}, {valeVerde, londrinense, 5}};
    const bool naMatriz = Dados->qrFilial.integer("COD_FILIAL") == 1;
    const Frete &frete = naMatriz ? daMatriz[sorteia(0, 4)] : deCuritiba[sorteia(0, 1)];
    Carga carga{.nota = nota(frete.origem, frete.destino), .rota = frete.rota};
    if (umaEm(4)) carga.tipo = sorteia(3, 4);
    if (carga.tipo == 3 && umaEm(2)) carga.outras = Money::fromCents(sorteia(100, 9000));
    if (umaEm(4)) carga.cubado = carga.nota.pesoB * sorteia(1, 3);
    if (m_nadaCoincide) difere(carga);
    return carga;
}

// Each party of a bill may pay it, and a receiver may only take the goods in.
Tela::Valores Variado::pagador()
{
    switch (sorteia(0, m_nadaCoincide ? 8 : 6)) {
    case 7: // who hands the goods over without paying
        return {{"edtCnpjRedespacho", parceiro}};
    case 8:
        return {
            {"edtCnpjRedespacho", parceiro}, {"edtCnpjConsignatario", londrinense}, {"TOMADOR_SERVICO", "RECEBEDOR"}};
    case 0: return {{"TOMADOR_SERVICO", "REMETENTE"}};
    case 1: return {{"TOMADOR_SERVICO", "DESTINARIO"}};
    case 2: return {{"edtCnpjConsignatario", boaSerra}, {"TOMADOR_SERVICO", "RECEBEDOR"}};
    case 3: return {{"edtCnpjConsignatario", londrinense}, {"CONSIGNATARIO_FRETE", "A"}};
    case 4: return {{"FATURAR_PARA_REDESPACHO", "T"}, {"edtCnpjClienteRedespacho", boaSerra}};
    case 5: return {{"edtCnpjConsignatario", um({boaSerra, londrinense})}};
    default: return {};
    }
}

// Another carrier has a part of the way carried by us, and pays for it.
Tela::Valores Variado::servico()
{
    const QString anterior = ComporChaveAcesso(35, parceiro, 1, Clock::today(), sorteia(1, 999'999), 1, 4711, 57);
    const QString qual =
        um({"Subcontratação", "Redespacho", "Redespacho Intermediário", "Serviço Vinculado a Multimodal"});
    return {{"TIPO_SERVICO", qual},
            {"CTRC_DOC_ANTERIOR_CHAVE", anterior},
            {"FATURAR_PARA_REDESPACHO", "T"},
            {"edtCnpjClienteRedespacho", parceiro},
            {"edtCnpjConsignatario", umaEm(4) ? QString() : boaSerra}};
}

// Fetched in Rio de Janeiro, or delivered abroad.
void Variado::cruzaFronteira(Tela ctrc, bool paraFora)
{
    if (!paraFora) return void(ctrc.digita({{"COD_IBGE_CIDADE_COLETA", "3304557"}, {"COD_CFOP", 6932}}));
    ctrc.como<TfrmCadCTRC>().edtCnpjDestino.Repete({{"COD_CLIENTE", guarani + "01"}});
    if (Dados->qrFilial.integer("COD_FILIAL") == 1) ctrc.digita({{"edtCodRota", 91}});
    ctrc.digita({{"COD_IBGE_CIDADE_ENTREGA", "9999999"}, {"COD_CFOP", 7358}});
}

// What slips from his fingers.
Tela::Valores Variado::engano()
{
    const Tela::Valores enganos[] = {{{"DATA_EMISSAO", Clock::today().addDays(1)}},
                                     {{"DATA_EMISSAO", Clock::today().addDays(-9)}},
                                     {{"COD_CFOP", 5352}},
                                     {{"COD_CFOP", 7358}},
                                     {{"TOMADOR_SERVICO", "RECEBEDOR"}},
                                     {{"TIPO_SERVICO", "Redespacho"}},
                                     {{"COD_IBGE_CIDADE_ENTREGA", "3304557"}},
                                     {{"TIPO_CTRC", "ANULAÇÃO"}},
                                     {{"TIPO_CTRC", "COMPLEMENTO"}}};
    return enganos[sorteia(0, int(std::size(enganos)) - 1)];
}

void Variado::digita()
{
    Carga carga = novaCarga();
    const int fronteira = umaEm(6) ? sorteia(1, 2) : 0;
    const int vizinha = !m_nadaCoincide || !umaEm(4)                 ? 0
                        : Dados->qrFilial.integer("COD_FILIAL") == 1 ? 3552403 // its goods wait in the next town
                                                                     : 4119509;
    const Tela::Valores servico = (umaEm(6) ? this->servico() : pagador()) + (umaEm(4) ? aParte() : Tela::Valores());
    const auto frete = carga.complementa = [=](Tela ctrc) {
        if (fronteira) cruzaFronteira(ctrc, fronteira == 2);
        else if (vizinha) ctrc.digita({{"COD_IBGE_CIDADE_COLETA", vizinha}});
        ctrc.digita(servico);
    };
    Carga esta = carga;
    if (umaEm(6)) esta.rota = 0; // the program proposes it
    esta.complementa = [&](Tela ctrc) {
        frete(ctrc);
        if (umaEm(5)) incluiNotas(ctrc, carga.nota);
        if (umaEm(12)) ctrc.digita(engano());
        if (umaEm(4)) ctrc.digita({{"DESCONTO_PARA_DUPLICATA", sorteia(1, 20)}});
        if (umaEm(4)) ctrc.digita({{"VALOR_OUTROS", sorteia(1, 90)}}).aperta("btnCalcular");
        if (umaEm(6)) ctrc.digita({{"VALOR_TOTAL", umaEm(5) ? 0 : sorteia(50, 900)}});
    };
    const qint64 numero = digitaConhecimento(esta);
    cargas()[numero] = carga;
    recusaSuspensos(numero);
    conferePreco(numero);
}

void Variado::recusaSuspensos(qint64 numero)
{
    const QVariant suspenso =
        doCtrc("(select list(P.RAZAOSOCIAL) from CLIENTE P join STATUS_CLIENTE S on S.COD_STATUS = P.COD_STATUS "
               "where S.PERMITE_CTRC = 'F' and P.COD_CLIENTE in (COD_CLIENTE_ORIGEM, COD_CLIENTE_DESTINO))",
               numero);
    confere(suspenso.isNull(), QStringLiteral("CTRC %1 is for the suspended %2").arg(numero).arg(suspenso.toString()));
}

// The labels are on the goods before anybody types their bill.
void Variado::recebeMercadoria()
{
    Carga carga = novaCarga();
    carga.recebida = Escritorio::recebeMercadoria(carga);
    if (umaEm(4)) return;
    const qint64 numero = digitaConhecimento(carga);
    carga.recebida = 0; // what follows from it is another bill
    cargas()[numero] = carga;
}

void Variado::entregaNoGalpao(qint64 numero)
{
    abre("Transporte.ControleDeEntregas.EntregarMercadorias", [&](Tela retirada) {
        retirada.novo().digita(
            {{"edtNome", "OTÁVIO PRADO"}, {"edtFilial", Dados->qrFilial.value("COD_FILIAL")}, {"edtCodCtrc", numero}});
        retirada.aperta("btnAdd").grava();
    });
}

// The recipient wasn't there after all.
void Variado::desfazEntrega(qint64 numero)
{
    abre("Transporte.ControleDeEntregas.EntregarMercadorias", [&](Tela entrega) {
        entrega.digita({{"rdgVisualizar", ""}}).mostra("COD_ENTREGA_ENTREGUES", numero).edita();
        entrega.aperta("BitBtn2").aperta("BtCancelar");
        if (umaEm(2)) entrega.aperta("BtExcluir");
    });
}

// With a lorry and an insurer of some kind, along a way that he knows or not.
void Variado::viaja()
{
    const char *parados = umaEm(4) ? "" : " and COD_MANIFESTO is null"; // or what another lorry began to carry
    const QString &enviados = umaEm(4) ? semProtocolo : autorizado;     // some are loaded first, and sent later
    const QString livres = enviados + parados + " and DATA_ENTREGA is null and " + comMercadoria;
    QList<qint64> ctrcs{ctrc(livres)};
    if (umaEm(2)) ctrcs << ctrc(livres + " and CODIGO <> " + QString::number(ctrcs.first()));
    const int rota = doCtrc("COD_ROTA", ctrcs.first()).toInt();
    const qint64 numero =
        manifesta({rota, um({"90040050050", "90030040051"}), um({"SRC1A01", "SRC1A02", "JQS2B04"}), ctrcs});
    comManifesto(numero, [&](Tela tela) {
        tela.edita();
        if (rota >= 90 && !umaEm(8))
            for (const int uf : rota == 90 ? QList{41, 42} : QList{41}) // Paraná and Santa Catarina
                tela.digita({{"edtUF", uf}}).aperta("btnPercursoAdd");
        if (m_nadaCoincide && umaEm(3)) tela.digita({{"DATA_VIAGEM", Clock::today().addDays(1)}});
        if (umaEm(3)) tela.digita({{"PLACA_VEICULO2", um({"SRC1A03", "JQS2B04"})}});
        if (umaEm(3))
            tela.digita({{"VALE_PEDAGIO_COMPROVANTE", "778899"},
                         {"VALE_PEDAGIO_CNPJ", "90720002000148"},
                         {"VALE_PEDAGIO_VALOR", 85}});
        if (umaEm(8)) tela.digita({{"SEGURADORA_CNPJ", umaEm(2) ? QVariant() : outraSeguradora}});
        if (umaEm(8)) tela.digita({{"CIOT", "1234"}});
        tela.grava();
    });
    autoriza(numero);
}

// The lorry broke down, or a customer wants his goods back.
void Variado::mudaNaEstrada(qint64 numero)
{
    comManifesto(numero, [&](Tela tela) {
        tela.aperta("btnEditar2",
                    {[](Tela senha) { senha.digita({{"edtLogin", "MARIA"}, {"edtSenha", "ABC"}}).grava(); }});
        if (umaEm(2)) tela.digita({{"PLACA_VEICULO1", um({"SRC1A01", "SRC1A02"})}, {"CPF_MOTORISTA", "90030040051"}});
        if (umaEm(2)) tela.aperta("BitBtn6");
        tela.grava();
    });
}

void Variado::corrige(qint64 numero)
{
    const QVariant antes = doCtrc("VALOR_TOTAL", numero);
    comConhecimento(numero, [this](Tela ctrc) {
        ctrc.edita().digita(pagador());
        if (sorteia(0, 1)) ctrc.digita({{"PESO_CUBADO", sorteia(100, 6000)}});
        if (sorteia(1, 4) == 1) ctrc.digita({{"VALOR_OUTROS", sorteia(0, 50)}}).aperta("btnCalcular");
        if (umaEm(3))
            ctrc.aperta("btnNotasFiscais", {[this](Tela nota) {
                            nota.aperta("BtEditar")
                                .edita()
                                .digita({{um({"edtPeso", "edtVolumes"}), umaEm(9) ? 0 : sorteia(1, 900)}});
                            umaEm(4) ? nota.aperta("BtCancelar") : nota.grava();
                        }});
        ctrc.grava();
    });
    if (doCtrc("VALOR_TOTAL", numero) != antes) conferePreco(numero);
}

void Variado::corrigePorCarta(qint64 numero)
{
    if (umaEm(4)) return corrigeEndereco(numero);
    const Tela::Valores correcoes[] = {{{"OBS", "FRÁGIL"}},
                                       {{"PESO_CUBADO", sorteia(100, 6000)}},
                                       {{"edtCodEspecieMercadoria", sorteia(1, 3)}},
                                       {{"edtCnpjConsignatario", boaSerra}}};
    Tela::Passos transmite{[](Tela carta) { carta.aperta("btnTransmitir"); }};
    if (umaEm(4)) transmite.clear(); // it waits
    comConhecimento(numero, [&](Tela ctrc) { ctrc.edita().digita(correcoes[sorteia(0, 3)]).grava(transmite); });
}

// His street number was wrong on the DACTE.
void Variado::corrigeEndereco(qint64 numero)
{
    const QVariant quem = doCtrc("COD_CLIENTE_DESTINO", numero);
    abre("btnCliente", [&](Tela cliente) {
        cliente.mostra("COD_CLIENTE", quem).edita().digita({{"ENDERECO_ENTREGA_NUMERO", sorteia(1, 9999)}}).grava();
    });
    comConhecimento(numero, [&](Tela ctrc) {
        ctrc.edita();
        ctrc.como<TfrmCadCTRC>().edtCnpjDestino.Repete({{"COD_CLIENTE", quem}});
        ctrc.grava({[](Tela carta) { carta.aperta("btnTransmitir"); }});
    });
}

void Variado::complementa(qint64 numero)
{
    comConhecimento(numero, [this](Tela ctrc) {
        ctrc.aperta("btnComplemento",
                    {[this](Tela valores) { valores.digita({{"VALOR_TOTAL", sorteia(5, 300)}}).grava(); }});
        ctrc.aperta("btnTransmitirCTe");
    });
}

QString Variado::digitadosAqui()
{
    QStringList numeros{"0"};
    for (const auto &[numero, carga] : cargas() | std::views::reverse | std::views::take(100))
        numeros << QString::number(numero);
    return "CODIGO in (" + numeros.join(u',') + u')';
}

qint64 Variado::emite(Carga carga, const Tela::Valores &valores)
{
    carga.complementa = [valores, antes = carga.complementa](Tela ctrc) {
        if (antes) antes(ctrc);
        ctrc.digita(valores);
    };
    const qint64 novo = digitaConhecimento(carga);
    transmite(novo);
    return novo;
}

// The replacement repeats the first one, but for what was wrong in it. It may be wrong itself.
void Variado::anulaESubstitui(qint64 numero)
{
    Carga carga = cargas()[numero];
    const qint64 anulacao = emite(carga, {{"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", numero}});
    Tela::Valores substitui{
        {"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", numero}, {"CHAVE_ANULACAO", doCtrc("CHAVE_ACESSO", anulacao)}};
    if (umaEm(2)) { // the wrong one pays: a replacement can't always tell that, and so it may be a new bill
        carga.complementa = [antes = carga.complementa, certo = pagador()](Tela ctrc) {
            if (antes) antes(ctrc);
            ctrc.digita(certo);
        };
        if (umaEm(2)) substitui.clear();
    }
    const qint64 novo = emite(carga, substitui);
    cargas()[novo] = carga;
    conferePreco(novo);
}

// His customer doesn't wait for the end of the month.
void Variado::cobraSozinho(qint64 numero)
{
    const QVariant filial = Dados->qrFilial.value("COD_FILIAL");
    const QVariant cnpj = consulta("select P.CNPJ from CTRC C join CLIENTE P on P.COD_CLIENTE = C.COD_PAGADOR "
                                   "where C.CODIGO = :ctrc and C.COD_FILIAL = :filial",
                                   {{"ctrc", numero}, {"filial", filial}});
    abre("btnDuplicata", [&](Tela duplicata) {
        duplicata.novo().digita({{"edtCnpj", cnpj}});
        duplicata.digita(condicoesDaDuplicata()).digita({{"edtFilial", filial}, {"edtCodCtrc", numero}});
        duplicata.aperta("AddCtrcManual").grava();
    });
}

Tela::Valores Variado::condicoesDaDuplicata()
{
    return {{"DATA_EMISSAO", haPouco()},
            {"DATA_VENCIMENTO", Clock::today().addDays(20)},
            {"COD_TIPO_COBRANCA_FATURAMENTO", 1},
            {"COD_CONVENIO_COBRANCA", umDos("select COD_CONVENIO from CONVENIO_COBRANCA")}};
}

// The bank is told who pays, how much, until when, and where he gets his post.
void Variado::remeteUma(qint64 numero)
{
    remete({numero});
    const DataRow esta = Dados->IB_Frelvano.row(
        "select DATA_VENCIMENTO, " + Duplicatas::sqlValorAPagar
            + " as VALOR, C.CNPJ, C.ENDERECO_COBRANCA_CEP as CEP "
              "from DUPLICATA join CLIENTE C on C.COD_CLIENTE = DUPLICATA.COD_CLIENTE where COD_DUPLICATA = :n",
        {{"n", numero}});
    const QFileInfoList remessas = QDir(Paths::real("Remessas")).entryInfoList(QDir::Files, QDir::Time);
    const QString arquivo = Ansi::decode(contentOf(remessas.value(0).filePath()));
    const QString valor = QString::number(esta["VALOR"].value<Money>().cents()).rightJustified(15, u'0');
    for (const QString &dado : {esta["CNPJ"].toString(), esta["CEP"].toString(),
                                esta["DATA_VENCIMENTO"].toDate().toString("ddMMyyyy") + valor})
        confere(arquivo.contains(dado), QStringLiteral("Invoice %1 goes to the bank without %2").arg(numero).arg(dado));
}

// It was cancelled by mistake.
void Variado::retomaCobranca(qint64 numero)
{
    aciona("Faturamento.Duplicatas.Cancelar",
           {pesquisa("COD_DUPLICATA", numero), [](Tela tela) { tela.aperta("btnTiraCancelado"); }});
}

void Variado::mudaCobranca(qint64 numero)
{
    abre("btnDuplicata", [&](Tela duplicata) {
        duplicata.mostra("COD_DUPLICATA", numero).edita();
        if (umaEm(2)) duplicata.aperta("btnRemoverCtrc");
        else
            duplicata.digita({{"edtFilial", Dados->qrFilial.value("COD_FILIAL")}, {"edtCodCtrc", ctrc(livre)}})
                .aperta("AddCtrcManual");
        duplicata.grava();
    });
}
