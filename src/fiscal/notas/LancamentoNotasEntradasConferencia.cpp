// What an entry invoice needs before it is stored.
#include "app/Pergunta.h"
#include "base/rotinas.h"
#include "dfe/chave.h"
#include "fiscal/DocumentoRecebido.h"
#include "fiscal/notas/LancamentoNotasEntradas.h"

namespace {

// Why this can't be the key of an electronic document; empty when it can. Without the right one SPED is refused.
QString ProblemaDaChave(const QString &digitada, const QString &modelo, const QString &numero, QDate emissao)
{
    const QString chave = ChaveDoDocumento(digitada);
    if (chave.isEmpty()) return modelo == u"55" || modelo == u"57" ? "a chave tem 44 dígitos" : QString();
    if (!ChaveAcessoValida(chave)) return "a chave tem algum dígito errado";
    if (ModeloDaChave(chave) != modelo.rightJustified(2, u'0')) return "a chave é do modelo " + ModeloDaChave(chave);
    if (NumeroDaChave(chave) != numero.toLongLong())
        return "a chave é do número " + QString::number(NumeroDaChave(chave));
    const QDate mes = MesDaChave(chave);
    return mes.month() == emissao.month() && mes.year() == emissao.year() ? QString()
                                                                          : "a chave é de " + mes.toString("MM/yyyy");
}

} // namespace

bool TfrmLancamentoNotasEntrada::Confere()
{
    if (!Manutencao.accepts()) return false;
    if (edtModelo.isEmpty()) return edtModelo.refuse("Informe o modelo da nota fiscal");
    if (edtNumNota.isEmpty()) return edtNumNota.refuse("Informe o número da nota");
    if (edtDataEmissao.isEmpty()) return edtDataEmissao.refuse("Informe a data de emissão");
    if (edtDataEntrada.isEmpty()) return edtDataEntrada.refuse("Informe a data de entrada");
    if (edtDataEmissao.date() > edtDataEntrada.date())
        return edtDataEntrada.refuse("A data de entrada não pode ser menor que\r\na data de emissão da nota.\r\n\r\n"
                                     "A nota foi emitida em "
                                     + edtDataEmissao.text() + ", depois desta entrada.");
    if (qrTipoDocumento.flag("EXIGE_CHAVE") && edtChaveDocFiscal.text().trimmed().isEmpty())
        return edtChaveDocFiscal.refuse("Este tipo de documento exige que seja informada a chave do documento.\r\n"
                                        "Caso seja uma NF-e, informe a chave da nota.");
    if (edtCfopEntrada.isEmpty()) return edtCfopEntrada.refuse("Informe o CFOP de entrada");
    if (edtFornecedor.isEmpty()) return edtCnpj.refuse("É necessário informar um fornecedor");
    if (!NotaInedita()) return false;
    const QString problema = ProblemaDaChave(edtChaveDocFiscal.text(), edtModelo.text().trimmed(),
                                             edtNumNota.text().trimmed(), edtDataEmissao.date());
    if (!problema.isEmpty()) return edtChaveDocFiscal.refuse("Verifique a chave do documento: " + problema);
    return CfopServe()
           && (!cdsItens.isEmpty() || EhCtrc()
               || !VoltaA(btnAdd, "Não foi informado nenhum item que compõe a nota fiscal.\r\n"
                                  "Deseja informar os itens agora?"));
}

bool TfrmLancamentoNotasEntrada::NotaInedita()
{
    if (!TbPrincipal.isModified("NUMERO_NOTA")) return true;
    const DataRow outra = Dados->IB_Frelvano.row(
        "select first 1 * from NF_ENTRADA where (FORNECEDOR = :fornecedor and NUMERO_NOTA = :numero "
        "and MODELO = :modelo or CHAVE_FISCAL = :chave) and NUMERO_NOTA is distinct from :antes",
        {{"fornecedor", edtFornecedor.value()},
         {"numero", edtNumNota.value()},
         {"modelo", SoNumeros(edtModelo.text())},
         {"chave", edtChaveDocFiscal.value()},
         {"antes", TbPrincipal.oldValue("NUMERO_NOTA")}});
    return outra.isEmpty()
           || edtNumNota.refuse(QStringLiteral("Este número de NF já está cadastrado para este fornecedor.\r\n"
                                               "Verifique o número e o modelo do documento.\r\n\r\n"
                                               "NF: %1\r\nModelo: %2\r\nSérie: %3\r\n"
                                               "Data de emissão: %4\r\nData de entrada: %5\r\nValor: %6")
                                    .arg(outra["NUMERO_NOTA"].toString(), outra["MODELO"].toString(),
                                         outra["SERIE"].toString(), DataParaTexto(outra["DATA_EMISSAO"].toDate()),
                                         DataParaTexto(outra["DATA_ENTRADA"].toDate()),
                                         outra["VALOR_TOTAL_NF"].value<Money>().toText()));
}

bool TfrmLancamentoNotasEntrada::CfopServe()
{
    if (!CfopDeEntrada(edtCfopEntrada.value()))
        return edtCfopEntrada.refuse("Este CFOP é o da saída do fornecedor.\r\n"
                                     "Informe o da entrada, que começa com 1, 2 ou 3.");
    const QString uf = qrFornecedor.string("UF"), alcance = qrCfopEntrada.string("DENTRO_FORA");
    const bool mesmoEstado = uf == Dados->qrFilial.string("UF");
    if (uf.isEmpty()) return true;
    if (alcance == u"D" && !mesmoEstado)
        return edtCfopEntrada.refuse("O CFOP selecionado é para movimentações dentro do estado,\r\n"
                                     "porém o fornecedor é de outro estado.\r\n\r\nVerifique o CFOP.");
    return alcance != u"F" || !mesmoEstado
           || edtCfopEntrada.refuse("O CFOP selecionado é para movimentações para fora do estado,\r\n"
                                    "porém o fornecedor é do mesmo estado da filial.\r\n\r\nVerifique o CFOP.");
}
