// What an entry invoice needs before it is stored.
#include "app/Filial.h"
#include "app/MesAberto.h"
#include "app/Pergunta.h"
#include "base/clock.h"
#include "base/message.h"
#include "base/rotinas.h"
#include "data/modified.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "fiscal/DocumentoRecebido.h"
#include "fiscal/notas/LancamentoNotasEntradas.h"

namespace {

// "77" is written "077" and "0077", too.
QVariantMap comZeros(const QString &numero)
{
    constexpr int maisLongo = 20;
    const qsizetype zeros = std::ranges::find_if(numero, [](QChar c) { return c != u'0'; }) - numero.begin();
    QVariantMap formas;
    for (qsizetype largura = numero.size() - zeros; largura <= maisLongo; ++largura)
        formas[QStringLiteral("numero%1").arg(largura)] = numero.mid(zeros).rightJustified(largura, u'0');
    return formas;
}

// A book that was recorded after its last day has gone to the accountant, and with it the month's files.
const QString livrosFechados = "from LIVRO_REGISTRO_ENTRADA where COD_FILIAL = :filial and DATA_LANCAMENTO > DATA_FIM ";

} // namespace

bool TfrmLancamentoNotasEntrada::Confere()
{
    if (!Manutencao.accepts()) return false;
    if (edtModelo.isEmpty()) return edtModelo.refuse("Informe o modelo da nota fiscal");
    if (edtNumNota.isEmpty()) return edtNumNota.refuse("Informe o número da nota");
    if (edtDataEmissao.isEmpty()) return edtDataEmissao.refuse("Informe a data de emissão");
    if (edtDataEntrada.isEmpty()) return edtDataEntrada.refuse("Informe a data de saída");
    if (edtDataEmissao.date() > edtDataEntrada.date())
        return edtDataEntrada.refuse("A data de entrada não pode ser maior que \r\na data de emissão da nota\r\n\r\n"
                                     "A nota foi emitida em " + edtDataEmissao.text() + ", depois desta entrada.");
    if (!NotaInedita()) return false;
    if (qrTipoDocumento.flag("EXIGE_CHAVE") && edtChaveDocFiscal.text().trimmed().isEmpty())
        return edtChaveDocFiscal.refuse("Este tipo de documento exige que seja informado a chave do documento\r\n"
                                        "Caso seja uma NFe informe a chave da nota");
    if (edtCfopEntrada.isEmpty()) return edtCfopEntrada.refuse("Informe o CFOP de entrada");
    if (edtFornecedor.isEmpty()) return edtCnpj.refuse("É necessário informar um fornecedor");
    // No foreign key holds him, and without him the invoice has no name in the book and in the tax files.
    if (TbPrincipal.isModified("FORNECEDOR") && !qrFornecedor.refreshRow())
        return edtCnpj.refuse("Outro usuário excluiu este fornecedor, ou corrigiu o seu CNPJ.\r\nEscolha-o de novo");
    if (!CfopServe() || !ChaveServe()) return false;
    const bool deFrete = ModeloDeFrete(edtModelo.text().trimmed().rightJustified(2, u'0')); // which has no items
    if (cdsItens.isEmpty() && !deFrete
        && VoltaA(btnAdd, "Não foi informado nenhum item que compõe a nota fiscal.\r\n"
                          "Deseja informar os itens agora?"))
        return false;
    if (TbPrincipal.isModified("DATA_ENTRADA") && edtDataEntrada.date() > Clock::today()
        && !edtDataEntrada.confirm("A data de entrada ainda não chegou. Até lá a nota não está em nenhum livro."
                                   "\r\n\r\nDeseja gravar assim mesmo?"))
        return false;
    return TotalServe() && LivroServe() && MesAberto();
}

// The same number, or the same key under another way of writing the number; two keys tell two documents apart, such as
// those of two series. One clerk may type an NF-e as an invoice on paper, which needs no key: its day tells it. The
// table goes by number, series and supplier alone, so that a freight bill with those of an invoice needs another way of
// writing its number.
bool TfrmLancamentoNotasEntrada::NotaInedita()
{
    if (!isAnyModified(TbPrincipal, {"NUMERO_NOTA", "FORNECEDOR", "MODELO", "CHAVE_FISCAL", "SERIE"})) return true;
    if (edtNumNota.text().contains(u'.')) // as a DANFE has it; zeros alone may be meant
        edtNumNota.setValue(Column{.digits = Column::Digits::Number}.convert(edtNumNota.text()));
    QStringList esta;
    for (const QString &chave : TbPrincipal.keys()) esta << TbPrincipal.oldValue(chave).toString();
    const QVariantMap numeros = comZeros(edtNumNota.text().trimmed());
    QVariantMap valores{{"fornecedor", edtFornecedor.value()}, {"modelo", edtModelo.value()},
                        {"digitos", SoNumeros(edtModelo.text())}, {"chave", edtChaveDocFiscal.value()},
                        {"esta", esta.join(u'/')}, {"filial", TbPrincipal.value("COD_FILIAL")},
                        {"numero", edtNumNota.text().trimmed()}, {"serie", edtSerie.text().trimmed()},
                        {"emissao", edtDataEmissao.value()}};
    valores.insert(numeros);
    const QString chave = ChaveDoDocumento(edtChaveDocFiscal.text());
    for (const DataRow &outra : Dados->IB_Frelvano.rows(
             "select NUMERO_NOTA, MODELO, SERIE, DATA_EMISSAO, DATA_ENTRADA, VALOR_TOTAL_NF, CHAVE_FISCAL, "
             "iif(FORNECEDOR = :fornecedor and NUMERO_NOTA = :numero and trim(SERIE) = :serie, 1, 0) as MESMO_LUGAR, "
             "(select '\r\nFilial: ' || APELIDO from FILIAL F where F.COD_FILIAL = N.COD_FILIAL "
             "and COD_FILIAL <> :filial) as OUTRA_FILIAL from NF_ENTRADA N "
             "where (FORNECEDOR = :fornecedor and (NUMERO_NOTA in (:" + numeros.keys().join(", :")
                 + ") and MODELO in (:modelo, :digitos) "
                   "or NUMERO_NOTA = :numero and (trim(SERIE) = :serie or DATA_EMISSAO = :emissao)) "
                   "or CHAVE_FISCAL = :chave) and NUMERO_NOTA || '/' || SERIE || '/' || FORNECEDOR <> :esta",
             valores)) {
        const QString outraChave = ChaveDoDocumento(outra["CHAVE_FISCAL"].toString());
        const bool saoDois = !chave.isEmpty() && !outraChave.isEmpty() && chave != outraChave;
        if (!saoDois || outra["MESMO_LUGAR"].toBool()) return RecusaRepetida(outra, saoDois);
    }
    return true;
}

bool TfrmLancamentoNotasEntrada::RecusaRepetida(const DataRow &outra, bool saoDois)
{
    const bool outroModelo = SoNumeros(outra["MODELO"].toString()) != SoNumeros(edtModelo.text());
    QString saida;
    if (outroModelo)
        saida = "\r\n\r\nSe este é outro documento, escreva o número com um zero à frente: 0"
                + edtNumNota.text().trimmed();
    else if (saoDois) saida = "\r\n\r\nPelas chaves são dois documentos. Informe a série deste";
    else if (const int ano = edtDataEmissao.date().year();
             ChaveDoDocumento(edtChaveDocFiscal.text()).isEmpty() && ano != outra["DATA_EMISSAO"].toDate().year())
        saida = QStringLiteral("\r\n\r\nSe a numeração deste fornecedor recomeça a cada ano, escreva o número com o "
                               "ano: %1/%2").arg(edtNumNota.text().trimmed()).arg(ano);
    return edtNumNota.refuse(QStringLiteral("Este número de NF já esta cadastrado para este fornecedor\r\n"
                                            "Verifique o n° e o modelo do documento \r\n\r\n"
                                            "NF: %1\r\nModelo: %2\r\nSérie: %3\r\n"
                                            "Data de emissão: %4\r\nData de Entrada: %5\r\nValor: %6%7%8")
                                 .arg(outra["NUMERO_NOTA"].toString(), outra["MODELO"].toString(),
                                      outra["SERIE"].toString(), DataParaTexto(outra["DATA_EMISSAO"].toDate()),
                                      DataParaTexto(outra["DATA_ENTRADA"].toDate()),
                                      outra["VALOR_TOTAL_NF"].value<Money>().toText(),
                                      outra["OUTRA_FILIAL"].toString(), saida));
}

// What was stored long ago stays until somebody touches it.
bool TfrmLancamentoNotasEntrada::ChaveServe()
{
    if (!isAnyModified(TbPrincipal, {"CHAVE_FISCAL", "NUMERO_NOTA", "MODELO", "FORNECEDOR", "DATA_EMISSAO"}))
        return true;
    const QString problema = ProblemaDaChave(edtChaveDocFiscal.text(), edtModelo.text(), edtNumNota.text());
    if (problema.isEmpty()) {
        const QString mes = OutroMesNaChave(edtChaveDocFiscal.text(), edtDataEmissao.date());
        return mes.isEmpty() ? EmitenteServe()
                             : edtDataEmissao.refuse("Pela chave, este documento foi emitido em " + mes);
    }
    if (!edtChaveDocFiscal.isEmpty()) return edtChaveDocFiscal.refuse("Verifique a chave do documento: " + problema);
    return !VoltaA(edtChaveDocFiscal, "O modelo " + edtModelo.text() + " é de um documento eletrônico, e " + problema
                                          + ".\r\nSem ela o SPED Fiscal é recusado.\r\n\r\n"
                                            "Deseja informar a chave agora?");
}

// Another branch of the supplier, mostly. But the tax office, too, issues invoices for those who can't.
bool TfrmLancamentoNotasEntrada::EmitenteServe()
{
    const QString chave = ChaveDoDocumento(edtChaveDocFiscal.text());
    if (chave.isEmpty()) return true;
    const QString emitente = DocumentoEmitenteDaChave(chave);
    return emitente == TbPrincipal.string("FORNECEDOR")
           || edtCnpj.confirm("Pela chave, quem emitiu este documento foi " + FormataCpfCnpj(emitente)
                              + ",\r\ne não o fornecedor escolhido.\r\n\r\nDeseja gravar assim mesmo?");
}

// Its key has the state from which it came: the supplier may have moved since.
bool TfrmLancamentoNotasEntrada::CfopServe()
{
    if (TbPrincipal.isModified("CFOP_ENTRADA") && !CfopDeEntrada(edtCfopEntrada.value()))
        return edtCfopEntrada.refuse("Este CFOP é o da saída do fornecedor.\r\n"
                                     "Informe o da entrada, que começa com 1, 2 ou 3");
    if (!isAnyModified(TbPrincipal, {"CFOP_ENTRADA", "FORNECEDOR"})) return true;
    const QString chave = ChaveDoDocumento(edtChaveDocFiscal.text());
    const bool dele = !chave.isEmpty() && DocumentoEmitenteDaChave(chave) == TbPrincipal.string("FORNECEDOR");
    const QString uf = dele ? SiglaUFDeCodigo(UFDaChave(chave)) : qrFornecedor.string("UF");
    if (uf.isEmpty()) return true;
    const bool mesmoEstado = uf == LeFilial(TbPrincipal.value("COD_FILIAL"))["UF"].toString();
    const QString cadastrada = qrFornecedor.string("UF"); // which the window shows
    const QString porque = uf == cadastrada ? QString()
                                            : "\r\n\r\nPela chave, a nota é de " + uf
                                                  + ", e o cadastro do fornecedor diz " + cadastrada;
    const QString alcance = qrCfopEntrada.string("DENTRO_FORA");
    if (alcance == u"D" && !mesmoEstado)
        return edtCfopEntrada.refuse("O CFOP selecionado é para movimentações dentro do estado\r\n"
                                     "porém o Fornecedor é de outro estado\r\n\r\nVerifique o CFOP " + porque);
    if (alcance == u"F" && mesmoEstado)
        return edtCfopEntrada.refuse("O CFOP selecionado é para movimentações para fora do estado\r\n"
                                     "porém o Fornecedor é do mesmo estado da filial\r\n\r\nVerifique o CFOP "
                                     + porque);
    return true;
}

// An Enter too many, or one too few, and another field's amount is typed over these. A supplier who reckons with more
// decimals comes to another total, too, but hardly.
bool TfrmLancamentoNotasEntrada::TotalServe()
{
    // Saved too early, or its amount went into another field and was deleted there.
    if ((TbPrincipal.state() == DataState::Insert || TbPrincipal.isModified("VALOR_TOTAL_NF"))
        && edtTotalNota.money().isZero()
        && VoltaA(edtTotalNota, "A nota está sem valor, e assim iria para os livros e os arquivos fiscais.\r\n"
                                "Deseja informar o total agora?"))
        return false;
    const Money parcelas = SomaDasParcelas();
    // Expenses or a discount beside a total that was typed alone don't make it up.
    const bool soOTotal = SoOTotal() && edtTotalNota.money() > parcelas;
    const std::tuple<MoneyEdit &, Money, const char *> totais[] = {
        {edtTotalProdutos, cdsItens.soma("VALOR_TOTAL"), "Os itens somam %1, e \"Total Produtos\" é %2."},
        {edtTotalNota, soOTotal ? Money() : parcelas,
         "Produtos, despesas, IPI e ICMS Subst., menos o desconto, são %1, e \"Total Nota\" é %2."}};
    for (const auto &[campo, soma, pergunta] : totais) {
        const Money total = campo.money();
        if ((m_itensMudaram || TbPrincipal.isModified(campo.column())) && !soma.isZero()
            && (std::max(total, soma) - std::min(total, soma)) * 100 > soma
            && VoltaA(campo, QString(pergunta).arg(soma.toText(), total.toText()) + "\r\nDeseja corrigi-lo agora?"))
            return false;
    }
    return true;
}

// The books have them beside base and total, which may have been corrected since, as by another quantity of an item.
bool TfrmLancamentoNotasEntrada::LivroServe()
{
    const auto serve = [](MoneyEdit &campo, const QString &informado, Money antes, Money agora) {
        return antes.isZero() || antes == agora
               || !VoltaA(campo, informado + antes.toText() + ", que agora é " + agora.toText()
                                     + ".\r\nDeseja conferir agora?");
    };
    if (!edtValorIcms.money().isZero()
        && !serve(edtValorIcms, "O ICMS foi informado para a base de cálculo de ", m_baseDoIcms,
                  edtBaseCalculo.money()))
        return false;
    return (edtOutras.money() + edtIsento.money()).isZero()
           || serve(edtOutras, "\"Outras\" e \"Isento\" foram informados para o total de ", m_totalDasOutras,
                    edtTotalNota.money());
}

bool TfrmLancamentoNotasEntrada::MesAberto()
{
    if (!TbPrincipal.isModified() && !m_itensMudaram) return true;
    QStringList livros;
    for (const DataRow &livro : Dados->IB_Frelvano.rows(
             "select distinct DATA_INICIO, DATA_FIM " + livrosFechados
                 + "and (:entrada between DATA_INICIO and DATA_FIM or :antes between DATA_INICIO and DATA_FIM) "
                   "order by 1, 2",
             {{"filial", TbPrincipal.value("COD_FILIAL")}, {"entrada", edtDataEntrada.date()},
              {"antes", TbPrincipal.oldValue("DATA_ENTRADA")}}))
        livros << DataParaTexto(livro["DATA_INICIO"].toDate()) + " a " + DataParaTexto(livro["DATA_FIM"].toDate());
    if (const QStringList meses = MesesEntregues(); livros.isEmpty() && !meses.isEmpty())
        return edtDataEntrada.confirm("Os arquivos fiscais de " + meses.join(" e de ")
                                          + " já podem estar entregues.\r\nSe com isso ficarem errados, entregue-os de "
                                            "novo.\r\n\r\nDeseja gravar?",
                                      Message::Answer::Yes);
    return livros.isEmpty()
           || edtDataEntrada.confirm("Já foi registrado o livro de entradas de " + livros.join(" e de ")
                                         + ".\r\nSe a nota for gravada assim, imprima-o e entregue os arquivos desse "
                                           "período de novo.\r\n\r\nDeseja gravar?",
                                  Message::Answer::Yes);
}

// One that was typed too late for the files of its month is not in them, until those that are due next say so.
QStringList TfrmLancamentoNotasEntrada::MesesEntregues() const
{
    if (TbPrincipal.state() == DataState::Insert) return {};
    const QDate hoje = Clock::today(), lancada = TbPrincipal.date("DATA_LANCAMENTO");
    const QDate antes = TbPrincipal.oldValue("DATA_ENTRADA").toDate(), agora = TbPrincipal.date("DATA_ENTRADA");
    QStringList meses;
    if (lancada < hoje && PodeTerIdo(std::max(antes, PrimeiroMesAberto(lancada)), hoje))
        meses << antes.toString("MM/yyyy");
    if (PodeTerIdo(agora, hoje) && agora.toString("MM/yyyy") != antes.toString("MM/yyyy"))
        meses << agora.toString("MM/yyyy");
    return meses;
}

QString TfrmLancamentoNotasEntrada::AvisoDaExclusao() const
{
    const QDate entrada = TbPrincipal.date("DATA_ENTRADA");
    return PodeTerIdo(entrada, Clock::today())
               ? "Se os arquivos fiscais de " + entrada.toString("MM/yyyy")
                     + " já foram entregues com esta nota, entregue-os de novo.\r\n\r\n"
               : QString();
}

bool TfrmLancamentoNotasEntrada::EstaEmLivroFechado()
{
    return !Dados->IB_Frelvano
                .value("select 1 " + livrosFechados + "and COD_LIVRO_REGISTRO_ENTRADA = :livro",
                       {{"livro", TbPrincipal.value("COD_LIVRO_REGISTRO")},
                        {"filial", TbPrincipal.value("FILIAL_LIVRO_REGISTRO")}})
                .isNull();
}
