#include "filial.h"

#include "app/DataModulo.h"
#include "base/clock.h"
#include "escritorio/placar.h"
#include "escritorio/sorteado.h"

#include <iostream>

namespace {

// The same for all branches: new ones are registered by several of them.
const QStringList cnpjs{"91000000000147", "91000137000100", "91000274000136", "91000411000132", "91000548000197"};

class Filial : public Sorteado
{
public:
    Filial(const QDateTime &inicio, quint32 semente) : Sorteado(semente), m_hora(inicio), m_relogio(inicio)
    {
        conversa.recusa << QStringList{"incluí-la assim mesmo?", "transmitir assim mesmo?", "já está no Manifesto"};
    }
    void dia();
    int sincroniza(bool resolvendo = true);

private:
    static int rota(); // that begins here
    QString texto() { return "TEXTO " + QString::number(sorteia(100, 999)); }
    qint64 daqui(const QString &condicao);
    Tela::Valores deQualquer(const QString &condicao, const char *numero);
    void tenta(const char *nome, const std::function<void()> &tarefa);
    void trabalha(int tarefas);

    void muda(const char *entrada, const char *tabela, const char *chave, const char *coluna);
    void exclui(const char *entrada, const char *tabela, const char *chave);
    void cliente();
    void digita();
    void estoque(bool entrada);
    void complementa(qint64 ctrc);
    void saiParaEntrega();
    void entrega(bool pelosMotoristas);
    void desfazEntrega();
    void resolve(Tela troca);

    QDateTime m_hora;
    Clock::Fixed m_relogio;
};

void Filial::tenta(const char *nome, const std::function<void()> &tarefa)
{
    m_hora = m_hora.addSecs(sorteia(100, 900));
    m_relogio.moveTo(m_hora);
    if (const std::optional<QString> recusa = Sorteado::tenta(tarefa)) Placar::conta(nome, *recusa);
}

int Filial::rota()
{
    const int filial = int(Dados->qrFilial.integer("COD_FILIAL"));
    return filial == 3 ? 92 : filial;
}

qint64 Filial::daqui(const QString &condicao)
{
    return umDos("select CODIGO from CTRC where " + valido + " and " + condicao +
                 " and COD_FILIAL = " + Dados->qrFilial.string("COD_FILIAL"));
}

// Goods are delivered where they arrive, whoever has issued their bill.
Tela::Valores Filial::deQualquer(const QString &condicao, const char *numero)
{
    constexpr qint64 filial = 10'000'000;
    const qint64 qual = umDos(QStringLiteral("select COD_FILIAL * %1 + CODIGO from CTRC where ").arg(filial) + valido +
                              " and " + condicao);
    return {{"edtFilial", qual / filial}, {numero, qual % filial}};
}

void Filial::muda(const char *entrada, const char *tabela, const char *chave, const char *coluna)
{
    const qint64 qual = umDos(QStringLiteral("select %1 from %2").arg(chave, tabela));
    abre(entrada, [&](Tela tela) { tela.mostra(chave, qual).edita().digita({{coluna, texto()}}).grava(); });
}

void Filial::exclui(const char *entrada, const char *tabela, const char *chave)
{
    const qint64 qual = umDos(QStringLiteral("select %1 from %2").arg(chave, tabela));
    abre(entrada, [&](Tela tela) { tela.mostra(chave, qual).aperta("BtExcluir"); });
}

void Filial::cliente()
{
    const QString cnpj = umaEm(2) ? QString::number(umDos("select cast(CNPJ as bigint) from CLIENTE"))
                                  : cnpjs[sorteia(0, int(cnpjs.size()) - 1)];
    const bool existe = !consulta("select first 1 1 from CLIENTE where CNPJ = :cnpj", {{"cnpj", cnpj}}).isNull();
    abre("btnCliente", [&](Tela tela) {
        if (existe)
            tela.mostra("CNPJ", cnpj).edita();
        else
            tela.novo().digita({{"CNPJ", cnpj},
                                {"RAZAOSOCIAL", "CLIENTE " + texto()},
                                {"NOMEFANTASIA", texto()},
                                {"INSCRICAO", "ISENTO"},
                                {"CODIGO_REGIME_TRIBUTACAO", 2},
                                {"ENDERECO_ENTREGA_CEP", "01310100"},
                                {"ENDERECO_ENTREGA_NUMERO", "12"},
                                {"ENDERECO_COBRANCA_CEP", "01310100"},
                                {"ENDERECO_COBRANCA_NUMERO", "12"}});
        tela.digita({{sorteia(0, 1) ? "TELEFONE1" : "TELEFONE2", "19" + QString::number(sorteia(30000000, 39999999))}});
        tela.grava();
    });
}

void Filial::digita()
{
    const QString campinas = "90720002000148", curitiba = "90730003000173";
    const bool naMatriz = Dados->qrFilial.integer("COD_FILIAL") == 1;
    const Carga carga{.nota = naMatriz ? nota(campinas, curitiba) : nota(curitiba, campinas), .rota = rota()};
    if (sorteia(1, 3) == 1) cota(carga);
    if (sorteia(1, 3) == 1) pedeColeta(carga);
    digitaConhecimento(carga);
}

void Filial::estoque(bool entrada)
{
    abre(entrada ? "Cadastro.Estoque.Entrada" : "Cadastro.Estoque.Saida", [&](Tela tela) {
        tela.novo().digita({entrada ? std::pair<QString, QVariant>("edtCnpj", "90780008000100")
                                    : std::pair<QString, QVariant>("edtSolicitante", "OFICINA")});
        tela.aperta("btnAdd", {[&](Tela item) {
                        item.digita({{"edtCodProduto", 1},
                                     {"edtUnidade", "UN"},
                                     {"edtQuantidade", sorteia(1, 9)},
                                     {"edtValorUnitario", 10}});
                        item.aperta("btnInclui").grava();
                    }});
        tela.grava();
    });
}

void Filial::complementa(qint64 ctrc)
{
    comConhecimento(ctrc, [this](Tela tela) {
        tela.aperta("btnComplemento", {[this](Tela valores) {
                        valores.digita({{"VALOR_TOTAL", sorteia(5, 300)}}).grava();
                    }});
    });
}

void Filial::saiParaEntrega()
{
    const Tela::Valores ctrc = deQualquer("DATA_ENTREGA is null", "edtCodCTRC");
    abre("Transporte.ControleDeEntregas.ControleDeSaidaParaEntregas", [&](Tela saida) {
        saida.novo().digita(
            {{"edtDataSaida", Clock::today()}, {"edtMotorista", "90040050050"}, {"edtPlaca", "SRC1A01"}});
        saida.digita(ctrc).aperta("BitBtn5").grava();
    });
}

void Filial::entrega(bool pelosMotoristas)
{
    if (pelosMotoristas) {
        const Tela::Valores ctrc = deQualquer("DATA_ENTREGA is null and exists (select * from ENTREGA_SAIDA_ITENS "
                                              "where COD_CTRC = CODIGO and COD_FILIAL_CTRC = COD_FILIAL)",
                                              "edtCodCtrc");
        return abre("Transporte.ControleDeEntregas.MercadoriasEntreguesPorMotoristas", [&](Tela entregas) {
            entregas.digita({{"edtDataEntrega", Clock::today()}}).digita(ctrc).aperta("btnAdd").grava();
        });
    }
    const Tela::Valores ctrc = deQualquer("DATA_ENTREGA is null", "edtCodCtrc");
    abre("Transporte.ControleDeEntregas.EntregarMercadorias", [&](Tela retirada) {
        retirada.novo().digita({{"edtNome", texto()}}).digita(ctrc).aperta("btnAdd").grava();
    });
}

void Filial::desfazEntrega()
{
    const qint64 qual = umDos("select COD_ENTREGA_ENTREGUES from ENTREGAS_ENTREGUES");
    abre("Transporte.ControleDeEntregas.EntregarMercadorias", [&](Tela entrega) {
        entrega.digita({{"rdgVisualizar", ""}}).mostra("COD_ENTREGA_ENTREGUES", qual).edita();
        entrega.aperta("BitBtn2").aperta("BtCancelar");
    });
}

void Filial::trabalha(int tarefas)
{
    const QString aberto = "COD_DUPLICATA is null and " + semProtocolo;
    const auto duplicata = [&](const QString &condicao) {
        return umDos("select COD_DUPLICATA from DUPLICATA where " + valido + " and " + condicao);
    };
    const Tarefa todas[] = {
        {"setor novo", 2,
         [&] {
             cadastra("Cadastro.Setores", {{"DESCRICAO", texto()}});
         }},
        {"setor alterado", 2, [&] { muda("Cadastro.Setores", "SETOR", "COD_SETOR", "DESCRICAO"); }},
        {"setor excluído", 1, [&] { exclui("Cadastro.Setores", "SETOR", "COD_SETOR"); }},
        {"cliente", 6, [&] { cliente(); }},
        {"conta a pagar", 3,
         [&] {
             cadastra("Financeiro.ContasAPagar", {{"DESCRICAO", texto()},
                                                  {"COD_PLANO_CONTA", 5},
                                                  {"COD_CENTRO_CUSTO", 1},
                                                  {"VALOR_A_PAGAR", sorteia(10, 900)},
                                                  {"DATA_VENCIMENTO", Clock::today().addDays(sorteia(0, 9))},
                                                  {"COD_CONTAS_FINANCEIRO_GRUPO", 1}});
         }},
        {"pagar conta", 2,
         [&] {
             const qint64 conta = umDos("select CODIGO from CONTAS_FINANCEIRO where DATA_REALIZADO is null "
                                        "and COD_FILIAL = " +
                                        Dados->qrFilial.string("COD_FILIAL"));
             abre("Financeiro.ContasAPagar", [&](Tela tela) {
                 tela.mostra("CODIGO", conta)
                     .aperta("btnPagar", {[](Tela pagamento) {
                                 pagamento.digita({{"edtFormaPgto", 4}, {"edtConta_Bancaria", 1}}).grava();
                             }});
             });
         }},
        {"tabela", 1,
         [&] {
             abre("Cadastro.Transporte.Tabelas.Tabelas", [&](Tela tabela) {
                 tabela.novo().digita({{"DESCRICAO", texto()}});
                 tabela.como<Window>().findChild<Query *>("qrRegraPadrao")->locate("DESCRICAO", "GRIS");
                 tabela.digita({{"edtValor", "0,3"}}).aperta("btnInserreRegra").aperta("btnSelecionaTodas").grava();
             });
         }},
        {"tabela excluída", 1, [&] { exclui("Cadastro.Transporte.Tabelas.Tabelas", "TABELA", "COD_TABELA"); }},
        {"entrada no estoque", 1, [&] { estoque(true); }},
        {"saída do estoque", 1, [&] { estoque(false); }},
        {"digitar", 6, [&] { digita(); }},
        {"alterar", 2,
         [&] {
             altera(daqui(aberto), {{"PESO_CUBADO", sorteia(3000, 6000)}});
         }},
        {"excluir", 1, [&] { Escritorio::exclui(daqui(aberto)); }},
        {"transmitir", 4, [&] { transmite(daqui(semProtocolo)); }},
        {"cancelar CT-e", 1, [&] { cancela(daqui("COD_DUPLICATA is null and not " + semProtocolo), motivo); }},
        {"manifestar", 1,
         [&] {
             const qint64 ctrc = daqui("COD_MANIFESTO is null and not " + semProtocolo);
             autoriza(manifesta({rota(), "90040050050", "SRC1A01", {ctrc}}));
         }},
        {"complementar", 1, [&] { complementa(daqui("TIPO_CTRC = 'NORMAL' and not " + semProtocolo)); }},
        {"sair para entrega", 3, [&] { saiParaEntrega(); }},
        {"entregar", 3, [&] { entrega(true); }},
        {"entregar no galpão", 2, [&] { entrega(false); }},
        {"desfazer a entrega", 1, [&] { desfazEntrega(); }},
        {"faturar", 3, [&] { fatura(Clock::today().addDays(-20), Clock::today()); }},
        {"remeter", 2,
         [&] { remete({duplicata("DATA_PAGAMENTO is null and ENVIADA_PARA_BANCO is distinct from 'T'")}); }},
        {"receber", 2, [&] { recebe(duplicata("DATA_PAGAMENTO is null")); }},
        {"estornar", 1, [&] { estorna(duplicata("DATA_PAGAMENTO is not null")); }},
        {"adiar", 1, [&] { adia(duplicata("DATA_PAGAMENTO is null"), Clock::today().addDays(sorteia(1, 60))); }},
        {"cancelar fatura", 1, [&] { cancelaDuplicata(duplicata("DATA_PAGAMENTO is null"), motivo); }}};
    while (tarefas-- > 0) {
        const Tarefa &tarefa = uma(todas);
        tenta(tarefa.nome, tarefa.faz);
    }
}

// Now and then somebody looks through the list.
void Filial::resolve(Tela troca)
{
    const auto &usa = *troca.como<Window>().findChild<QAbstractButton *>("btnUsar");
    for (int vezes = sorteia(0, 3); vezes > 0 && usa.isEnabled(); --vezes)
        troca.aperta(sorteia(0, 1) ? "btnUsar" : "btnDescartar");
}

int Filial::sincroniza(bool resolvendo)
{
    int enviados = 0;
    tenta("sincronizar", [&] {
        abre("btnIntegracaDados", [&](Tela troca) {
            troca.grava();
            const QString resumo = conversa.ouvido.last();
            enviados = resumo.section("enviados: ", 1).section(u',', 0, 0).toInt();
            if (!resumo.startsWith("Sincronização concluída"))
                throw std::runtime_error(
                    troca.como<Window>().findChild<QPlainTextEdit *>("mmoRelato")->toPlainText().toStdString());
            if (resolvendo && sorteia(1, 4) == 1) tenta("resolver", [&] { resolve(troca); });
        });
    });
    return enviados;
}

void Filial::dia()
{
    sincroniza();
    trabalha(sorteia(2, 12));
    sincroniza();
    trabalha(sorteia(0, 8));
}

struct Aberta : TDados
{
    Aberta()
    {
        if (!DataModuleCreate() || !qrUsuario.isActive() || !qrUsuario.locate("LOGIN", "TIAGO"))
            throw std::runtime_error("the branch did not open");
    }
};

} // namespace

void Trabalha(const QDateTime &inicio, quint32 semente)
{
    Aberta dados;
    Filial(inicio, semente).dia();
    dados.Desconecta();
}

int Sincroniza(const QDateTime &agora)
{
    Aberta dados;
    const int enviados = Filial(agora, 4).sincroniza(false);
    dados.Desconecta();
    return enviados;
}
