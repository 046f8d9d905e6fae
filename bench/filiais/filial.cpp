#include "filial.h"

#include "app/DataModulo.h"
#include "base/clock.h"
#include "escritorio/placar.h"
#include "escritorio/variado.h"
#include "ui/files.h"

namespace {

// The same for all branches: new ones are registered by several of them.
const QStringList cnpjs{"91000000000147", "91000137000100", "91000274000136", "91000411000132", "91000548000197"};

class Filial : public Variado
{
public:
    Filial(const QDateTime &inicio, quint32 semente) : Variado(semente), m_hora(inicio), m_relogio(inicio)
    {
        conversa.recusa << "já está no manifesto";
    }
    void prepara() { conheceOMundo(); }
    void dia();
    int sincroniza(int resolvendo); // so many entries of the list

private:
    QString texto() { return "TEXTO " + QString::number(sorteia(100, 999)); }
    Tela::Valores deQualquer(const QString &condicao, const char *numero);
    Carga novaCarga() override;
    void confere(bool, const QString &) const override {} // it asks for a number without its branch
    void tenta(const char *nome, const std::function<void()> &tarefa);
    void trabalha(int tarefas);

    void muda(const char *entrada, const char *tabela, const char *chave, const char *coluna);
    void exclui(const char *entrada, const char *tabela, const char *chave);
    void cliente();
    void saiParaEntrega();
    void entrega(bool pelosMotoristas);
    void resolve(Tela troca, int vezes);

    QDateTime m_hora;
    Clock::Fixed m_relogio;
    FileDialog::Script m_arquivos; // a bill's file lies where it was sent: elsewhere its print asks, and is given up
};

void Filial::tenta(const char *nome, const std::function<void()> &tarefa)
{
    m_hora = m_hora.addSecs(sorteia(100, 900));
    m_relogio.moveTo(m_hora);
    if (const std::optional<QString> recusa = Sorteado::tenta(tarefa)) Placar::conta(nome, *recusa);
}

Escritorio::Carga Filial::novaCarga()
{
    if (Dados->qrFilial.integer("COD_FILIAL") != 3) return Variado::novaCarga();
    return {.nota = nota("90730003000173", "90720002000148"), .rota = 92};
}

// Goods are delivered where they arrive, whoever has issued their bill.
Tela::Valores Filial::deQualquer(const QString &condicao, const char *numero)
{
    constexpr qint64 filial = 10'000'000;
    const qint64 qual = umDos(QStringLiteral("select COD_FILIAL * %1 + CODIGO from CTRC where ").arg(filial) + valido
                              + " and " + condicao);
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
        if (existe) tela.mostra("CNPJ", cnpj).edita();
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
    abre("Transporte.ControleDeEntregas.EntregarMercadorias",
         [&](Tela retirada) { retirada.novo().digita({{"edtNome", texto()}}).digita(ctrc).aperta("btnAdd").grava(); });
}

void Filial::trabalha(int tarefas)
{
    std::vector<Tarefa> todas{
        {"setor novo", 2, [&] { cadastra("Cadastro.Setores", {{"DESCRICAO", texto()}}); }},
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
        {"tabela", 1,
         [&] {
             abre("Cadastro.Transporte.Tabelas.Tabelas", [&](Tela tabela) {
                 tabela.novo().digita({{"DESCRICAO", texto()}});
                 tabela.como<Window>().findChild<Query *>("qrRegraPadrao")->locate("DESCRICAO", "GRIS");
                 tabela.digita({{"edtValor", "0,3"}}).aperta("btnInserreRegra").aperta("btnSelecionaTodas").grava();
             });
         }},
        {"tabela excluída", 1, [&] { exclui("Cadastro.Transporte.Tabelas.Tabelas", "TABELA", "COD_TABELA"); }},
        {"sair para entrega", 3, [&] { saiParaEntrega(); }},
        {"entregar", 3, [&] { entrega(true); }},
        {"entregar no galpão", 2, [&] { entrega(false); }}};
    std::ranges::move(this->tarefas(), std::back_inserter(todas));
    while (tarefas-- > 0) {
        const Tarefa &tarefa = uma(todas);
        tenta(tarefa.nome, tarefa.faz);
    }
}

// Somebody looks through the list.
void Filial::resolve(Tela troca, int vezes)
{
    const auto &usa = *troca.como<Window>().findChild<QAbstractButton *>("btnUsar");
    for (; vezes > 0 && usa.isEnabled(); --vezes) troca.aperta(sorteia(0, 1) ? "btnUsar" : "btnDescartar");
}

int Filial::sincroniza(int resolvendo)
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
            if (resolvendo > 0) tenta("resolver", [&] { resolve(troca, resolvendo); });
        });
    });
    return enviados;
}

void Filial::dia()
{
    const auto resolvendo = [this] { return umaEm(4) ? sorteia(0, 3) : 0; };
    sincroniza(resolvendo());
    trabalha(sorteia(2, 12));
    sincroniza(resolvendo());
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

void Prepara(quint32 semente)
{
    Aberta dados;
    Filial(Clock::now(), semente).prepara();
    dados.Desconecta();
}

void Trabalha(const QDateTime &inicio, quint32 semente)
{
    Aberta dados;
    Filial(inicio, semente).dia();
    dados.Desconecta();
}

int Sincroniza(const QDateTime &agora, int resolvendo)
{
    Aberta dados;
    const int enviados = Filial(agora, 4).sincroniza(resolvendo);
    dados.Desconecta();
    return enviados;
}
