// Cancels an invoice, which frees its bills of lading for another, and takes a cancellation back.
#include "app/FormRegistry.h"
#include "app/forms/Justificativa.h"
#include "app/forms/ModeloPesquisa.h"
#include "base/atend.h"
#include "base/clock.h"
#include "finance/invoices/Comum.h"
#include "finance/invoices/Itens.h"

using namespace Duplicatas;

class TfrmDuplicataCancelamento : public TfrmTelaComum
{
public:
    TfrmDuplicataCancelamento()
    {
        Titulo("Cancelamento de Duplicatas");
        qrDuplicata
            .select("select DUPLICATA.*, (select NOME from USUARIO where COD_USUARIO = COD_USUARIO_CAD) as NOME "
                    "from DUPLICATA")
            .key("COD_DUPLICATA")
            .key("COD_FILIAL")
            .editable()
            .orderedBy("COD_DUPLICATA", "Duplicata")
            .orderedBy("COD_FILIAL", "Filial")
            .orderedBy("CNPJ", "CNPJ")
            .orderedBy("NOME_CLIENTE", "Cliente")
            .orderedBy("DATA_VENCIMENTO", "Vencimento")
            .orderedBy("VALOR", "Valor")
            .setOrderingItem(-1);
        qrDuplicata.column("MOTIVO_CANCELAMENTO").label = "Motivo do Cancelamento";
        qrDuplicata.open();
        MostraCtrcs(grdCtrcs, Ctrcs(qrItensDuplicata));
        MontaPagina();
        Botao(btnpesquisaDuplicata.action("Localizar Duplicata", "pesquisar", [this] {
            if (Pesquisa(qrDuplicata, "Pesquisa Duplicata")) AtualizaTela();
        }));
        Botao(btnTiraCancelado.action("Tirar Cancelado", "desfazer", [this] { btnTiraCanceladoClick(); }));
        BtGravar.setText("Cancelar");
        BtGravar.hint("Cancela a duplicata");
        BtCancelar.setText("Sair");
        FormCreate();
        AtualizaTela();
    }

    void BtGravarClick() override
    {
        if (!Rele()) return;
        const auto recusa = [this](const QString &texto) {
            return qrDuplicata.column("MOTIVO_CANCELAMENTO").refusal(texto);
        };
        const auto motivo = PedeJustificativa(recusa);
        if (!motivo) return;
        Grava("Cancelou a duplicata Nº ", *motivo, LiberaCtrcs);
    }

    void btnTiraCanceladoClick()
    {
        if (!Rele()) return;
        if (const QString emOutras = CtrcsEmOutras(Chave::de(qrDuplicata)); !emOutras.isEmpty())
            return Message::information(
                "Não é possível remover o cancelamento.\r\nPelo menos um dos CTRCs está faturado\r\nem outra duplicata."
                "\r\n\r\n"
                + emOutras);
        const Money soma = SomaValoresCTRC(qrItensDuplicata).valor, valor = qrDuplicata.money("VALOR");
        QString difere;
        if (soma != valor) // they may have been corrected while they were free
            difere = "\r\n\r\nEla cobra " + valor.toText() + ", e eles somam " + soma.toText();
        if (Message::confirm("Deseja realmente remover o cancelamento?\r\n"
                             "Os CTRCs ficarão disponíveis para outras duplicatas."
                                 + difere,
                             Message::Answer::No))
            Grava("Removeu o cancelamento da duplicata Nº ", {}, RetomaCtrcs);
    }

    QUERIES(qrDuplicata, qrItensDuplicata)
    CONTROLS(Edit, edtNumero, edtFilial, edtDataCad, edtEmissao, edtVencimento, edtValor, edtCnpj, edtNome, edtTelefone)
    CONTROLS(Edit, edtUsuario, edtMotivo)
    CONTROLS(Enderecos, enderecos)
    CONTROLS(Label, lblSituacao)
    CONTROLS(Grid, grdCtrcs)
    CONTROLS(Button, btnpesquisaDuplicata, btnTiraCancelado)

private:
    void MontaPagina()
    {
        Conteudo.of(qrDuplicata)
            .wide()
            .row(edtNumero.bind("COD_DUPLICATA").label("Nº Duplicata"), edtFilial.bind("COD_FILIAL").label("Filial"),
                 edtDataCad.bind("DATA_CAD").label("Data Lanç."), edtEmissao.bind("DATA_EMISSAO").label("Emissão"),
                 edtVencimento.bind("DATA_VENCIMENTO").label("Vencimento"), edtValor.bind("VALOR").label("Valor"))
            .row(edtCnpj.bind("CNPJ").label("CNPJ/CPF").columns(2),
                 edtNome.bind("NOME_CLIENTE").label("Cliente").columns(6),
                 edtTelefone.bind("TELEFONE").label("Telefone").columns(2),
                 edtUsuario.bind("NOME").label("Lançada por").columns(2))
            .row(lblSituacao.alarming())
            .row(enderecos.de(qrDuplicata))
            .row(edtMotivo.bind("MOTIVO_CANCELAMENTO"))
            .row(grdCtrcs);
    }

    void AtualizaTela()
    {
        Abre(qrItensDuplicata, Chave::de(qrDuplicata));
        const QStringList marcas = Marcas(qrDuplicata);
        lblSituacao.setText(marcas.join("   •   "));
        lblSituacao.setVisible(!marcas.isEmpty());
        btnTiraCancelado.setVisible(qrDuplicata.flag("CANCELADO"));
    }

    // It may have been paid or cancelled since it was looked up.
    bool Rele()
    {
        if (!qrDuplicata.hasRow()) return Message::information("Nenhuma duplicata selecionada"), false;
        const bool esta = qrDuplicata.refreshRow();
        if (!esta) Message::warning("Este registro foi excluído por outro usuário.");
        AtualizaTela();
        return esta;
    }

    // Cancelled with a reason, in force without one; the bills follow in the same transaction.
    void Grava(const QString &frase, const std::optional<QString> &motivo, const std::function<void(Chave)> &ctrcs)
    {
        const Chave duplicata = Chave::de(qrDuplicata);
        const AtEnd desiste([this] { qrDuplicata.cancel(); });
        TransactionGuard junto(Dados->IB_Frelvano);
        Trava(qrDuplicata);
        qrDuplicata.edit();
        qrDuplicata.setFlag("CANCELADO", motivo.has_value());
        qrDuplicata.set("DATA_CANCELADO", motivo ? Clock::today() : QVariant());
        qrDuplicata.set("MOTIVO_CANCELAMENTO", motivo.value_or(QString()));
        qrDuplicata.set("COD_USUARIO_CANCELADO", motivo ? Dados->qrUsuario.value("COD_USUARIO") : QVariant());
        descricao_auditoria = frase + QStringLiteral("%1 da filial %2").arg(duplicata.numero).arg(duplicata.filial);
        GravaAuditoria(false, qrDuplicata);
        qrDuplicata.post([&] {
            ctrcs(duplicata);
            junto.commit();
        });
        AtualizaTela();
    }
};
REGISTER_FORM(TfrmDuplicataCancelamento);
