#include "finance/invoices/custodia/ItemMovimentacao.h"

#include "app/Filial.h"
#include "finance/invoices/Comum.h"

using namespace Duplicatas;
using Kind = Message::Kind;

DataRow CustodiaDe(Chave duplicata)
{
    return Dados->IB_Frelvano.row("select COD_DUPLICATA_MOVIMENTACAO, COD_FILIAL, DATA_CAD "
                                  "from DUPLICATA_MOVIMENTACAO_ITEM where "
                                  "COD_DUPLICATA = :numero and COD_FILIAL_DUPLICATA = :filial and BLOQUEADO = 'T' and "
                                  "TIPO = 'D'",
                                  duplicata.valores());
}

TfrmItemMovimentacaoDuplicata::TfrmItemMovimentacaoDuplicata()
{
    Titulo("Item da Movimentação");
    Abre(qrDuplicata.select("select DUPLICATA.*, " + sqlValorAPagar + " as A_PAGAR from DUPLICATA where " + daChave),
         {});
    edtNumDuplicata.onExit([this] {
        if (edtNumDuplicata.isEmpty()) edtCodMinuta.focus();
        else if (Paginas.isActive(tabDuplicata)) LocalizaDuplicata();
    });
    tabDuplicata.of(qrDuplicata)
        .row(edtNumDuplicata.label("Nº Duplicata").columns(3),
             edtEmissao.bind("DATA_EMISSAO").label("Emissão").columns(3),
             edtVencimento.bind("DATA_VENCIMENTO").label("Vencimento").columns(3),
             edtValorAPagar.bind("A_PAGAR").label("Valor a Pagar").columns(3))
        .row(edtCnpjDuplicata.bind("CNPJ").label("CNPJ/CPF").columns(4),
             edtNomeDuplicata.bind("NOME_CLIENTE").label("Nome").columns(8))
        .row(edtMotivo.bind("MOTIVO_CANCELAMENTO").label("Motivo do Cancelamento"));
    edtFilial.rule([this] { return FilialExiste(); }).onExit([this] { FilialExiste(); });
    tabMinuta
        .row(edtCodMinuta.label("Número").required("Informe o número da minuta").columns(3),
             edtCnpj.label("CNPJ/CPF").columns(5), edtFilial.label("Filial").columns(4))
        .row(edtNome.capitals().limit(150).label("Nome").required("Informe o nome do cliente").columns(8),
             edtValor.label("Valor").important().columns(4).rule(
                 [this] { return !edtValor.money().isZero() || edtValor.refuse("Informe o valor"); }));
    Conteudo.row(Paginas.page(tabDuplicata, "Duplicata").page(tabMinuta, "Minuta"));
    FormCreate();
}

bool TfrmItemMovimentacaoDuplicata::FilialExiste()
{
    return edtFilial.isEmpty()
           || !Dados->IB_Frelvano
                   .value("select 1 from FILIAL where COD_FILIAL = :filial", {{"filial", edtFilial.value()}})
                   .isNull()
           || edtFilial.refuse("Filial não encontrada");
}

bool TfrmItemMovimentacaoDuplicata::LocalizaDuplicata()
{
    if (edtNumDuplicata.value().isNull()) return edtNumDuplicata.refuse("O número da duplicata informado não é válido");
    if (qrDuplicata.value("COD_DUPLICATA") != edtNumDuplicata.value()) {
        const auto escolhida = Escolhe(edtNumDuplicata.number());
        if (!escolhida) return false;
        Abre(qrDuplicata, *escolhida);
    }
    if (!qrDuplicata.hasRow()) return edtNumDuplicata.refuse("Duplicata não encontrada", Kind::Information);
    return !qrDuplicata.flag("CANCELADO")
           || edtNumDuplicata.refuse("Esta duplicata está cancelada.\r\n\r\nCancelada em: "
                                         + qrDuplicata.text("DATA_CANCELADO"),
                                     Kind::Information);
}

bool TfrmItemMovimentacaoDuplicata::VerificaDuplicata()
{
    if (!LocalizaDuplicata()) return false;
    const DataRow custodia = CustodiaDe(Chave::de(qrDuplicata));
    return custodia.isEmpty()
           || edtNumDuplicata.refuse("Esta duplicata está na movimentação Nº "
                                         + custodia["COD_DUPLICATA_MOVIMENTACAO"].toString()
                                         + DaFilial(custodia["COD_FILIAL"]) + "\r\nCadastrada no dia "
                                         + custodia["DATA_CAD"].toDate().toString(u"dd/MM/yyyy")
                                         + "\r\n\r\nPara lançar esta duplicata em outra movimentação é necessário\r\n"
                                           "liberar o documento na movimentação onde ela se encontra atualmente.",
                                     Kind::Information);
}

void TfrmItemMovimentacaoDuplicata::BtGravarClick()
{
    if (Paginas.isActive(tabDuplicata) ? VerificaDuplicata() : tabMinuta.accepts()) accept();
}

QVariantMap TfrmItemMovimentacaoDuplicata::Item() const
{
    if (Paginas.isActive(tabDuplicata))
        return {{"TIPO", "D"},
                {"COD_DUPLICATA", qrDuplicata.value("COD_DUPLICATA")},
                {"COD_FILIAL_DUPLICATA", qrDuplicata.value("COD_FILIAL")}};
    return {{"TIPO", "M"},
            {"COD_MINUTA", edtCodMinuta.value()},
            {"COD_FILIAL_DUPLICATA", edtFilial.value()},
            {"NOME_CLIENTE", edtNome.value()},
            {"CNPJ_CLIENTE", edtCnpj.value()},
            {"VALOR", edtValor.value()}};
}
