#include "ctrc/bill/NotasFiscaisCTRC.h"

#include "app/Cfop.h"
#include "app/RotinasSistema.h"
#include "dfe/chave.h"
#include "issuing/DMCTE.h"

namespace {

// A doubt about a field: unless the user confirms, the cursor goes there.
bool confirma(const QString &duvida, Control &campo)
{
    using enum Message::Answer;
    if (Message::show({Message::Kind::Warning, duvida, {Yes, No}, No}) == Yes) return true;
    campo.focus();
    return false;
}

} // namespace

TfrmNotasFiscaisCTRC::TfrmNotasFiscaisCTRC(const Dono &ctrc) : m_ctrc(ctrc)
{
    Titulo("Notas Fiscais CTRC");
    const QString doCTRC = "COD_CTRC = :ctrc and COD_FILIAL_CTRC = :filial";
    const QVariantMap chave{{"ctrc", ctrc.numero}, {"filial", ctrc.filial}};
    TbPrincipal.select("SELECT * FROM NOTAS_FISCAIS_CTRC")
        .where(doCTRC, chave)
        .key("CODIGO")
        .key("COD_CTRC")
        .key("COD_FILIAL_CTRC")
        .editable()
        .orderedBy({"NUM_NOTA", "trim(NUM_NOTA)", "trim(NUM_NOTA) desc", "Número"}) // not by the index of all notas
        .orderedBy("SERIE", "Série")
        .orderedBy("MODELO", "Modelo")
        .orderedBy("VALOR", "Valor")
        .orderedBy("NOTA_CFOP", "CFOP");
    ParteDeQuemAbre();
    AoInserir(FilialDeTrabalho);
    AoInserir([=](DataSet &nota) {
        nota.set("COD_CTRC", chave["ctrc"]);
        nota.set("COD_FILIAL_CTRC", chave["filial"]);
        nota.set("CODIGO", ProximoCodigo("NOTAS_FISCAIS_CTRC", "CODIGO", "where " + doCTRC, chave));
    });
    TbPrincipal.afterWrite.push_back([this](DataSet &nota) { m_ctrc.alteracoes << AlteracoesDaNota(nota); });

    btnImportarPorXML.whileEditing().action({}, "importar", [this] { btnImportarPorXMLClick(); });
    btnImportarPorXML.hint("Importar dados por XML").setFocusPolicy(Qt::ClickFocus);
    btnImprimir.action({}, "imprimir", [this] { m_ctrc.DMCTE.ImprimirNfe(edtChave.value().toString()); });
    btnImprimir.hint("Imprime a NF-e da chave").setFocusPolicy(Qt::ClickFocus);
    edtChave.bind("NOTA_CHAVE_NFE").label("Chave NF-e").onSearch([this] { btnImportarPorXMLClick(); });
    edtNumNota.bind("NUM_NOTA").label("Número").important().first().onKey([this](int &key) {
        if (key != u'\r' || Editando()) return;
        key = 0;
        BtFecharClick();
    });
    lblSemChave.says("CT-es com CFOP = 5359 ou 6359:\na chave da NF-e não será verificada\npor se tratar de\n\n"
                     "prestação de serviço de transporte a contribuinte ou a não contribuinte\n"
                     "quando a mercadoria transportada está dispensada de emissão de nota fiscal");
    lblSemChave.setProperty("role", "label");
    chkInternacional.says("Nota de um CT-e internacional").whileEditing().setFocusPolicy(Qt::ClickFocus);
    Manutencao
        .row(edtNumNota.columns(3), edtSerie.bind("SERIE").label("Série").important().columns(2),
             edtModelo.bind("MODELO").label("Modelo").columns(2),
             edtData.bind("DATA_CAD").label("Data de Emissão").columns(3),
             edtCfop.bind("NOTA_CFOP").label("CFOP").columns(2))
        .row(edtValor.bind("VALOR").label("Valor").noNegatives().important().columns(4),
             edtPeso.places(4).bind("PESO").label("Peso").noNegatives().columns(4),
             edtVolumes.bind("VOLUMES").label("Volumes").noNegatives().columns(4))
        .row(together(edtChave.columns(12), btnImportarPorXML, btnImprimir))
        .row(chkInternacional)
        .row(lblSemChave);
    FormCreate();
    if (m_ctrc.autorizado)
        for (Button *botao : {&BtInserir, &BtExcluir})
            botao->hint("O CT-e já está autorizado, e uma carta de correção não inclui nem tira notas")
                .setEnabled(false);
}

void TfrmNotasFiscaisCTRC::FormShow()
{
    TFrModeloCadastro::FormShow();
    if (!Editando() && TbPrincipal.isEmpty()) BtInserirClick();
}

void TfrmNotasFiscaisCTRC::btnVoltarClick()
{
    TFrModeloCadastro::btnVoltarClick();
    BtFechar.setFocus();
}

bool TfrmNotasFiscaisCTRC::BtGravarClick()
{
    if (TbPrincipal.state() == DataState::Edit)
        descricao_auditoria = QStringLiteral("Alterou a NF %1 do CTRC Nº %2 da filial %3")
                                  .arg(TbPrincipal.string("NUM_NOTA"))
                                  .arg(m_ctrc.numero)
                                  .arg(m_ctrc.filial);
    return TFrModeloCadastro::BtGravarClick();
}

// ---- Checks ---------------------------------------------------------------------------------------------------------

// What comes from an NF-e's own file is taken as it is, but not twice.
bool TfrmNotasFiscaisCTRC::Confere()
{
    return TFrModeloCadastro::Confere() && (OutraTela || ValidaNotaFiscal()) && !JaNoCTRC();
}

bool TfrmNotasFiscaisCTRC::ValidaNotaFiscal()
{
    if (edtNumNota.isEmpty()) return edtNumNota.refuse("Informe o número da nota fiscal");
    if (edtValor.money().isZero()) return edtValor.refuse("Informe o valor da nota");
    if (edtPeso.money().isZero() && !confirma("Confirma o peso zerado para a NF?", edtPeso)) return false;
    if (edtVolumes.money().isZero() && !confirma("Confirma o volume zerado para a NF?", edtVolumes)) return false;
    if (!ValidaChave()) return false;
    const bool noCTe = Dados->tbParametro_CTRC.string("MODELO_IMPRESSAO_CTRC") == u"Impressão CTe";
    if (noCTe && edtData.isEmpty()) return edtData.refuse("Informe a data de emissão da NF");
    if (noCTe && edtCfop.isEmpty()) return edtCfop.refuse("Informe o CFOP da NF");
    if (edtSerie.isEmpty()) return edtSerie.refuse("Informe a série da NF");
    bool numerica = false;
    const QString chave = TbPrincipal.string("NOTA_CHAVE_NFE");
    return edtSerie.text().toLongLong(&numerica) != 0 || !numerica
           || (ChaveAcessoValida(chave) && SerieDaChave(chave) == 0) // so its issuer has numbered it
           || edtSerie.refuse("A série da NF não pode ser zero");
}

bool TfrmNotasFiscaisCTRC::ValidaChave()
{
    const QString chave = TbPrincipal.string("NOTA_CHAVE_NFE"), numero = TbPrincipal.string("NUM_NOTA");
    // The CT-e has the one kind apart from the other.
    if (m_ctrc.autorizado && TbPrincipal.state() == DataState::Edit
        && chave.isEmpty() != TbPrincipal.oldValue("NOTA_CHAVE_NFE").toString().isEmpty())
        return edtChave.refuse("O CT-e já está autorizado, e uma carta de correção não troca uma nota sem chave por "
                               "uma NF-e, nem o contrário.\r\nDeixe-a como está, ou cancele este CT-e e emita outro.");
    if (chave.mid(6, 14) != m_ctrc.cnpjRemetente.rightJustified(14, u'0') // a CPF stands there behind three zeros
        && !confirma("O cliente informado nesta NF-e é diferente do cliente de origem.\r\n"
                     "Gravar a nota assim mesmo?",
                     edtChave))
        return false;
    const bool qualquer = chkInternacional.isChecked() || cfopsSemNota.tem(m_ctrc.cfop);
    if (!qualquer && chave.size() != 44)
        return edtChave.refuse(QString("O tamanho da chave da NF está incorreto. Menos de 44 dígitos.")
                               + (chave.isEmpty() ? "\r\n\r\nPara mercadoria sem nota fiscal, escolha antes no CTRC "
                                                    "o CFOP 5359, ou 6359 para outro estado."
                                                  : ""));
    if (qualquer) return true;
    const QString naChave = QString::number(NumeroDaChave(chave));
    if (naChave != numero)
        return edtNumNota.refuse("O número da NF está diferente da chave da nota.\r\nDigitado: " + numero
                                 + "\r\nNa chave: " + naChave);
    if (!ChaveAcessoValida(chave)) return edtChave.refuse("A chave da NF-e está errada: confira os dígitos");
    if (ModeloDaChave(chave) != u"55") return edtChave.refuse("Esta chave não é de uma NF-e (modelo 55)");
    return DoMesmoRemetente(chave);
}

// The number of another nota of this bill that is so.
QString TfrmNotasFiscaisCTRC::OutraNota(const QString &condicao, QVariantMap valores) const
{
    valores.insert({{"ctrc", m_ctrc.numero},
                    {"filial", m_ctrc.filial},
                    {"esta", Editando() ? TbPrincipal.value("CODIGO") : QVariant()}});
    return Dados->IB_Frelvano
        .value("select first 1 NUM_NOTA from NOTAS_FISCAIS_CTRC where COD_CTRC = :ctrc "
               "and COD_FILIAL_CTRC = :filial and CODIGO is distinct from :esta and "
                   + condicao,
               valores)
        .toString();
}

// The authority takes no bill with notas of several senders. Goods that leave a general warehouse, or that one sells
// and another sends, have two all the same: a bill for each would charge them twice.
bool TfrmNotasFiscaisCTRC::DoMesmoRemetente(const QString &chave)
{
    const QString outra =
        OutraNota("substring(NOTA_CHAVE_NFE from 7 for 14) <> :emitente", {{"emitente", chave.mid(6, 14)}});
    return outra.isEmpty()
           || edtChave.refuse(QStringLiteral("Um CT-e só leva notas de um remetente, e a nota %1 é de outro.\r\n\r\n"
                                             "Se esta é de outra mercadoria, lance-a em outro CTRC. Se é da mesma,\r\n"
                                             "como a de um armazém geral, fica só uma: a de quem paga o frete.")
                                  .arg(outra));
}

bool TfrmNotasFiscaisCTRC::JaNoCTRC()
{
    if (!TbPrincipal.isModified("NUM_NOTA") && !TbPrincipal.isModified("SERIE")) return false;
    return !OutraNota("NUM_NOTA = :numero and SERIE is not distinct from :serie",
                      {{"numero", TbPrincipal.value("NUM_NOTA")}, {"serie", TbPrincipal.value("SERIE")}})
                .isEmpty()
           && !edtNumNota.refuse("Já existe uma nota fiscal com esse número para este CTRC.\r\n"
                                 "Verifique o número da nota fiscal.");
}

// ---- From the NF-e's file -------------------------------------------------------------------------------------------

void TfrmNotasFiscaisCTRC::btnImportarPorXMLClick()
{
    if (!Editando() || !m_ctrc.DMCTE.ImportarNFeXML(edtChave.value().toString())) return;
    const nfe::TNFe nota = m_ctrc.DMCTE.NFe.NotasFiscais[0].NFe;
    if (DoMesmoTransporte(nota)) Preenche(nota);
}

// One from the wrong pile would have its goods travel to the first one's recipient.
bool TfrmNotasFiscaisCTRC::DoMesmoTransporte(const nfe::TNFe &nota)
{
    const DataSet &destinatario = m_ctrc.destinatario;
    return DoMesmoRemetente(nota.infNFe.ID)
           && (!destinatario.hasRow() || destinatario.string("CNPJ") == nota.Dest.CNPJCPF
               || Message::confirm("Esta NF-e tem outro destinatário: " + nota.Dest.xNome
                                       + ".\r\nDeseja incluí-la assim mesmo?",
                                   Message::Answer::No));
}

void TfrmNotasFiscaisCTRC::Importa(const nfe::TNFe &nota)
{
    Preenche(nota);
    if (edtPeso.money().isZero() && !confirma("Confirma o peso zerado para a NF?", edtPeso)) return;
    if (!BtGravarClick()) BtCancelarClick();
}

void TfrmNotasFiscaisCTRC::Preenche(const nfe::TNFe &nota)
{
    Money volumes, peso;
    for (const nfe::TVol &grupo : nota.Transp.Vol) {
        volumes += grupo.qVol;
        peso += grupo.pesoB.isZero() ? grupo.pesoL : grupo.pesoB;
    }
    TbPrincipal.set("NOTA_CHAVE_NFE", nota.infNFe.ID);
    TbPrincipal.set("NUM_NOTA", QString::number(nota.Ide.nNF));
    TbPrincipal.set("SERIE", QString::number(nota.Ide.serie));
    TbPrincipal.set("MODELO", QString::number(nota.Ide.modelo));
    TbPrincipal.set("DATA_CAD", nota.Ide.dEmi.date());
    TbPrincipal.set("NOTA_CFOP", nota.Det.empty() ? QString() : nota.Det.front().Prod.CFOP);
    TbPrincipal.set("VALOR", QVariant::fromValue(nota.Total.ICMSTot.vNF));
    TbPrincipal.set("PESO", QVariant::fromValue(peso));
    TbPrincipal.set("VOLUMES", QVariant::fromValue(volumes));
}
