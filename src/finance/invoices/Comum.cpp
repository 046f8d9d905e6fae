#include "finance/invoices/Comum.h"

#include "app/MesAberto.h"
#include "app/forms/ModeloPesquisa.h"
#include "app/forms/Situacao.h"
#include "base/clock.h"
#include "base/message.h"
#include "data/again.h"
#include "finance/Listas.h"
#include "finance/invoices/Desconto.h"

namespace Duplicatas {

std::optional<Chave> Escolhe(qint64 numero)
{
    const QList<Chave> chaves = ComNumero(numero);
    if (chaves.size() <= 1) return chaves.value(0);
    Query iguais(Dados->IB_Frelvano);
    iguais.select("select COD_DUPLICATA, COD_FILIAL, NOME_CLIENTE, DATA_VENCIMENTO, VALOR from DUPLICATA")
        .where("COD_DUPLICATA = :numero", {{"numero", numero}}).key("COD_DUPLICATA").key("COD_FILIAL")
        .orderedBy("COD_FILIAL", "Filial").orderedBy("NOME_CLIENTE", "Cliente")
        .orderedBy("DATA_VENCIMENTO", "Vencimento")
        .orderedBy("VALOR", "Valor").open();
    const QString titulo = QStringLiteral("A duplicata %1 existe em mais de uma filial").arg(numero);
    if (!Pesquisa(iguais, titulo, false)) return {}; // an Enter too many would take the first of them
    return Chave::de(iguais);
}

namespace {

// "7 com vencimento em 10/12/2026 e valor de 100,00". It also says in whose name when that changes in this edit.
QString comoOBancoATem(const DataSet &duplicata)
{
    QString dita = duplicata.string("COD_DUPLICATA");
    if (duplicata.isModified("COD_CLIENTE")) dita += " em nome de " + duplicata.oldValue("NOME_CLIENTE").toString();
    if (const auto noBanco = NoBanco(duplicata)) dita += u' ' + noBanco->emPalavras();
    return dita;
}

QString oBancoCobra(const QStringList &duplicatas)
{
    if (duplicatas.size() == 1)
        return "O banco tem a duplicata " + duplicatas.first() + ", e a cobra assim até ser avisado da mudança.";
    return "O banco tem estas duplicatas, e as cobra assim até ser avisado da mudança:\r\n" + duplicatas.join("\r\n");
}

} // namespace

bool ReleAMesma(Query &duplicata)
{
    const auto comoVista = stillSays(duplicata, {"COD_CLIENTE", "DATA_EMISSAO"});
    const bool existe = duplicata.refreshRow();
    if (existe && comoVista()) return true;
    Message::warning(existe ? "Esta duplicata mudou desde que foi aberta.\r\nVeja como ela está agora."
                            : "Este registro foi excluído por outro usuário.");
    return false;
}

void Trava(Query &duplicata)
{
    if (!TravaComoVisto(duplicata)) throw Recusa("A duplicata acaba de ser alterada por outro usuário.");
}

bool MudaOQueOBancoTem(const DataSet &duplicata)
{
    return !duplicata.flag("ENVIADA_PARA_BANCO") || !duplicata.isNull("DATA_PAGAMENTO")
           || Message::confirm(oBancoCobra({comoOBancoATem(duplicata)}) + "\r\n\r\nDeseja continuar?",
                               Message::Answer::No);
}

QString CombinadoSoNela(const DataSet &duplicata, DataSet &ctrcs)
{
    const Soma soma = SomaValoresCTRC(ctrcs);
    const Money devido = ValorAPagar(duplicata), dosCtrcs = soma.valor - soma.desconto;
    if (soma.quantidade == 0 || !duplicata.isNull("DATA_PAGAMENTO") || devido == dosCtrcs) return {};
    return "Esta duplicata cobrava " + devido.toText() + ", e os CTRC dela somam " + dosCtrcs.toText()
           + ".\r\nO desconto ou acréscimo combinado só nela não passa à próxima: informe-o lá.";
}

bool PodemSair(const QList<Chave> &duplicatas)
{
    const QStringList invalidos = CobramInvalidos(duplicatas);
    return invalidos.isEmpty()
           || Message::confirm("Ainda é cobrado frete que não vale mais:\r\n" + invalidos.join("\r\n")
                                   + "\r\n\r\nDeseja continuar sem corrigir a duplicata?",
                               Message::Answer::No);
}

bool AbreMao(const DataSet &duplicata, const QString &feito)
{
    if (duplicata.isNull("DATA_PAGAMENTO")) return MudaOQueOBancoTem(duplicata);
    QString comissao = ComissaoDevida(duplicata);
    if (!comissao.isEmpty()) comissao = "\r\n" + comissao + "cobrados de novo, os CTRC contam outra vez.\r\n\r\n";
    const Money recebido = duplicata.money("VALOR_PAGO");
    QString semDescontar = recebido.isZero() ? "" : ", sem descontar os " + recebido.toText() + " recebidos";
    if (!recebido.isZero() && NaoRecebido(duplicata) > 0)
        semDescontar += " nem o resto que esteja em outra duplicata";
    return Message::confirm("Esta duplicata já foi paga. " + feito + ", ela sai da comissão do vendedor, e seus "
                            "CTRC podem ser cobrados de novo" + semDescontar + ".\r\n" + comissao + "Deseja continuar?",
                            Message::Answer::No);
}

namespace {

struct Comissao
{
    QString deQuem; // "RAFAEL em 12/2023"
    Money valor;
};

// Of the seller whom the customer had; nothing when he has none.
std::optional<Comissao> comissaoDa(const DataSet &duplicata)
{
    const QDate paga = duplicata.date("DATA_PAGAMENTO");
    const DataRow comissao = Dados->IB_Frelvano.row(
        "select V.NOME, P.VALOR_COMISSAO from PROC_COMISSAO_VENDEDOR(:vendedor, :dia, :dia) P "
        "join VENDEDOR V on V.CPF_VENDEDOR = :vendedor where P.COD_DUPLICATA = :numero and P.VALOR_COMISSAO > 0",
        {{"vendedor", duplicata.value("CPF_VENDEDOR")}, {"dia", paga}, {"numero", duplicata.value("COD_DUPLICATA")}});
    if (comissao.isEmpty()) return {};
    return Comissao{comissao["NOME"].toString() + " em " + paga.toString(u"MM/yyyy"),
                    comissao["VALOR_COMISSAO"].value<Money>()};
}

} // namespace

QString ComissaoDevida(const DataSet &duplicata)
{
    if (duplicata.date("DATA_PAGAMENTO") >= PrimeiroDoMes(Clock::today())) return {};
    const auto comissao = comissaoDa(duplicata);
    if (!comissao) return {};
    return "A comissão de " + comissao->deQuem + " tem " + comissao->valor.toText()
           + " por esta duplicata.\r\nSe já foi paga, desconte-a: ";
}

bool ComissoesPagas(QDate mes)
{
    constexpr int quintoDiaUtil = 8; // at the latest
    return mes.isValid() && Clock::today() > PrimeiroDoMes(mes).addMonths(1).addDays(quintoDiaUtil - 1);
}

void DepoisDeReceber::anota(const DataSet &duplicata)
{
    if (PagaSemOBanco(duplicata)) m_noBanco << comoOBancoATem(duplicata);
    if (!ComissoesPagas(duplicata.date("DATA_PAGAMENTO"))) return;
    if (const auto comissao = comissaoDa(duplicata)) {
        auto &[soma, duplicatas] = m_comissoes[comissao->deQuem];
        soma += comissao->valor;
        duplicatas << duplicata.string("COD_DUPLICATA");
    }
}

void DepoisDeReceber::lembra()
{
    QStringList linhas;
    for (const auto &[deQuem, devida] : m_comissoes)
        linhas << deQuem + ": " + devida.first.toText()
                      + (devida.second.size() == 1 ? " pela duplicata " : " pelas duplicatas ")
                      + devida.second.join(", ");
    if (!m_noBanco.isEmpty()) Message::warning(oBancoCobra(m_noBanco));
    if (!linhas.isEmpty())
        Message::warning("Estes recebimentos contam para a comissão de um mês que já deve estar paga:\r\n"
                         + linhas.join("\r\n")
                         + "\r\n\r\nSe ela foi paga sem eles, pague a diferença: nenhum outro mês os terá.");
    *this = {};
}

void Abre(Query &consulta, Chave duplicata)
{
    onSameRows({&consulta}, [&] {
        consulta.close();
        consulta.parameter("numero", duplicata.numero).parameter("filial", duplicata.filial).open();
        consulta.first();
    });
}

Query &Ctrcs(Query &itens)
{
    return itens.select(
        "select I.COD_CTRC, I.COD_FILIAL_CTRC, C.DATA_EMISSAO, " + entregueEm
        + " as DATA_ENTREGA, C.VALOR_TOTAL, C.COD_PAGADOR, " + PorQueNaoVale("C") + " as SITUACAO, "
        "C.DESCONTO_PARA_DUPLICATA, R.DESCRICAO as ROTA, O.RAZAOSOCIAL as REMETENTE, D.RAZAOSOCIAL as DESTINATARIO, "
        "U.NOME as USUARIO from DUPLICATA_ITENS I left join CTRC C on C.CODIGO = I.COD_CTRC "
        "and C.COD_FILIAL = I.COD_FILIAL_CTRC "
        "left join ROTA R on R.COD_ROTA = C.COD_ROTA left join CLIENTE O on O.COD_CLIENTE = C.COD_CLIENTE_ORIGEM "
        "left join CLIENTE D on D.COD_CLIENTE = C.COD_CLIENTE_DESTINO left join USUARIO U on U.COD_USUARIO = "
        "I.COD_USUARIO where I.COD_DUPLICATA = :numero and I.COD_FILIAL_DUPLICATA = :filial order by I.COD_CTRC, "
        "C.DATA_EMISSAO").key("COD_CTRC").key("COD_FILIAL_CTRC");
}

void MostraCtrcs(Grid &grade, DataSet &ctrcs)
{
    for (const char *valor : {"VALOR_TOTAL", "DESCONTO_PARA_DUPLICATA"}) ctrcs.column(valor).displayFormat = "#,0.00";
    grade.shows(ctrcs, {{"COD_CTRC", "CTRC"}, {"COD_FILIAL_CTRC", "Filial"}, {"DATA_EMISSAO", "Emissão"},
                        {"DATA_ENTREGA", "Entrega"}, {"ROTA", "Rota", 16}, {"REMETENTE", "Remetente", 20},
                        {"DESTINATARIO", "Destinatário", 20}, {"VALOR_TOTAL", "Valor"},
                        {"DESCONTO_PARA_DUPLICATA", "Desconto"}, {"SITUACAO", "Situação", 10},
                        {"USUARIO", "Incluído por", 10}})
        .emptyText("Nenhum CTRC");
}

Query &ConveniosAtivos(Query &lista)
{
    return Listas::Convenios(lista, "CONVENIO_COBRANCA.STATUS = 'T'");
}

QString DoCliente(const DataSet &duplicata)
{
    return duplicata.string("CNPJ") + " - " + duplicata.string("NOME_CLIENTE");
}

QString SobreOPagamento(const DataSet &duplicata)
{
    return " n° " + duplicata.string("COD_DUPLICATA") + " No valor de " + duplicata.money("VALOR").toText()
           + " do cliente " + DoCliente(duplicata);
}

Enderecos &Enderecos::de(DataSet &duplicata)
{
    const auto campo = [this](const QString &coluna, const char *rotulo, int largura) -> Edit & {
        return (new Edit(this, "edt" + coluna))->bind(coluna).label(rotulo).columns(largura).readOnly();
    };
    of(duplicata);
    for (const auto &[rotulo, sufixo] : {std::pair{"Endereço de Cobrança", QString("_COBRANCA")},
                                         {"Endereço de Transporte", {}}})
        row(campo("ENDERECO" + sufixo, rotulo, 4), campo("BAIRRO" + sufixo, "Bairro", 2),
            campo("CIDADE" + sufixo, "Cidade", 3), campo("UF" + sufixo, "UF", 1), campo("CEP" + sufixo, "CEP", 2));
    return *this;
}

} // namespace Duplicatas
