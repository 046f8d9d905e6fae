#include "finance/invoices/Comum.h"

#include "app/forms/ModeloPesquisa.h"
#include "app/forms/Situacao.h"
#include "data/again.h"
#include "finance/Listas.h"
#include "finance/invoices/Itens.h"

namespace Duplicatas {

std::optional<Chave> Escolhe(qint64 numero)
{
    const QList<Chave> chaves = ComNumero(numero);
    if (chaves.size() <= 1) return chaves.value(0);
    Query iguais(Dados->IB_Frelvano);
    iguais.select("select COD_DUPLICATA, COD_FILIAL, NOME_CLIENTE, DATA_VENCIMENTO, VALOR from DUPLICATA")
        .where("COD_DUPLICATA = :numero", {{"numero", numero}})
        .key("COD_DUPLICATA")
        .key("COD_FILIAL")
        .orderedBy("COD_FILIAL", "Filial")
        .orderedBy("NOME_CLIENTE", "Cliente")
        .orderedBy("DATA_VENCIMENTO", "Vencimento")
        .orderedBy("VALOR", "Valor")
        .open();
    const QString titulo = QStringLiteral("A duplicata %1 existe em mais de uma filial").arg(numero);
    if (!Pesquisa(iguais, titulo)) return {};
    return Chave::de(iguais);
}

void Trava(Query &duplicata)
{
    if (!TravaComoVisto(duplicata)) throw Recusa("A duplicata acaba de ser alterada por outro usuário.");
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
    return itens
        .select(
            "select I.COD_CTRC, I.COD_FILIAL_CTRC, C.DATA_EMISSAO, " + entregueEm
            + " as DATA_ENTREGA, C.VALOR_TOTAL, C.COD_PAGADOR, " + PorQueNaoVale("C")
            + " as SITUACAO, "
              "C.DESCONTO_PARA_DUPLICATA, R.DESCRICAO as ROTA, O.RAZAOSOCIAL as REMETENTE, D.RAZAOSOCIAL as DESTINATARIO, "
              "U.NOME as USUARIO from DUPLICATA_ITENS I left join CTRC C on C.CODIGO = I.COD_CTRC "
              "and C.COD_FILIAL = I.COD_FILIAL_CTRC "
              "left join ROTA R on R.COD_ROTA = C.COD_ROTA left join CLIENTE O on O.COD_CLIENTE = C.COD_CLIENTE_ORIGEM "
              "left join CLIENTE D on D.COD_CLIENTE = C.COD_CLIENTE_DESTINO left join USUARIO U on U.COD_USUARIO = "
              "I.COD_USUARIO where I.COD_DUPLICATA = :numero and I.COD_FILIAL_DUPLICATA = :filial order by I.COD_CTRC, "
              "C.DATA_EMISSAO")
        .key("COD_CTRC")
        .key("COD_FILIAL_CTRC");
}

void MostraCtrcs(Grid &grade, DataSet &ctrcs)
{
    for (const char *valor : {"VALOR_TOTAL", "DESCONTO_PARA_DUPLICATA"}) ctrcs.column(valor).displayFormat = "#,0.00";
    grade
        .shows(ctrcs, {{"COD_CTRC", "CTRC"},
                       {"COD_FILIAL_CTRC", "Filial"},
                       {"DATA_EMISSAO", "Emissão"},
                       {"DATA_ENTREGA", "Entrega"},
                       {"ROTA", "Rota", 16},
                       {"REMETENTE", "Remetente", 20},
                       {"DESTINATARIO", "Destinatário", 20},
                       {"VALOR_TOTAL", "Valor"},
                       {"DESCONTO_PARA_DUPLICATA", "Desconto"},
                       {"SITUACAO", "Situação", 10},
                       {"USUARIO", "Incluído por", 10}})
        .emptyText("Nenhum CTRC");
}

Query &ConveniosAtivos(Query &lista) { return Listas::Convenios(lista, "CONVENIO_COBRANCA.STATUS = 'T'"); }

QString DoCliente(const DataSet &duplicata)
{
    return duplicata.string("CNPJ") + " - " + duplicata.string("NOME_CLIENTE");
}

QString SobreOPagamento(const DataSet &duplicata)
{
    return " Nº " + duplicata.string("COD_DUPLICATA") + " no valor de " + duplicata.money("VALOR").toText()
           + " do cliente " + DoCliente(duplicata);
}

QStringList Marcas(const DataSet &duplicata)
{
    QStringList marcas;
    if (!duplicata.isNull("DATA_PAGAMENTO")) marcas << "Duplicata paga";
    if (duplicata.flag("ENVIADA_PARA_BANCO")) marcas << "Enviada no arquivo para o banco: avise-o do que mudar";
    return marcas;
}

Enderecos &Enderecos::de(DataSet &duplicata)
{
    const auto campo = [this](const QString &coluna, const char *rotulo, int largura) -> Edit & {
        return (new Edit(this, "edt" + coluna))->bind(coluna).label(rotulo).columns(largura).readOnly();
    };
    of(duplicata);
    for (const auto &[rotulo, sufixo] :
         {std::pair{"Endereço de Cobrança", QString("_COBRANCA")}, {"Endereço de Transporte", {}}})
        row(campo("ENDERECO" + sufixo, rotulo, 4), campo("BAIRRO" + sufixo, "Bairro", 2),
            campo("CIDADE" + sufixo, "Cidade", 3), campo("UF" + sufixo, "UF", 1), campo("CEP" + sufixo, "CEP", 2));
    return *this;
}

} // namespace Duplicatas
