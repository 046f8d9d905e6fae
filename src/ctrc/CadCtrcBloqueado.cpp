// The bills that are kept off duplicatas, each with the reason. Deleting the row frees the bill.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloCadastro.h"
#include "base/clock.h"
#include "base/rotinas.h"

class TfrmCadCtrcBloqueado : public TFrModeloCadastro
{
public:
    TfrmCadCtrcBloqueado()
    {
        Titulo("CTRCs Bloqueados");
        TbPrincipal
            .select("SELECT CTRC_BLOQUEADOS.*, U.NOME FROM CTRC_BLOQUEADOS "
                    "LEFT JOIN USUARIO U ON U.COD_USUARIO = CTRC_BLOQUEADOS.COD_USUARIO_CAD")
            .key("COD_CTRC")
            .key("COD_FILIAL_CTRC")
            .editable()
            .orderedBy("COD_CTRC", "Nº CTRC")
            .orderedBy("DATA_CAD", "Data")
            .orderedBy("MOTIVO", "Motivo")
            .orderedBy({"NOME", "U.NOME", "U.NOME DESC", "Usuário"})
            .orderedBy("COD_FILIAL_CTRC", "Filial")
            .setOrderingItem(1);
        qrDadosCtrc.select("SELECT * FROM PROC_IMPRESSAO_CTRC(:ctrc, :filial)");
        AoGravar([this](DataSet &bloqueio) {
            if (!OutroCtrc()) return; // it stays blocked by whom and since when it was
            bloqueio.set("COD_USUARIO_CAD", Dados->qrUsuario.value("COD_USUARIO"));
            bloqueio.set("DATA_CAD", Clock::today());
            bloqueio.set("HORA_CAD", Clock::now().time());
        });
        GravaJunto([this] { AnotaNoCtrc(); });
        MontaPagina();
        FormCreate();
    }

    void AtualizaTela() override
    {
        qrDadosCtrc.parameter("ctrc", edtCodCtrc.value()).parameter("filial", edtFilial.value()).reopen();
    }

    QUERIES(qrFilial, qrDadosCtrc)
    CONTROLS(CodeEdit, edtCodFilial)
    CONTROLS(LookupBox, edtFilial)
    CONTROLS(NumberEdit, edtCodCtrc)
    CONTROLS(Edit, edtCnpjRemetente, edtRemetente, edtCnpjDestinatario, edtDestinatario)
    CONTROLS(Edit, edtNatureza, edtEspecie, edtCidadeColeta, edtCidadeEntrega)
    CONTROLS(MoneyEdit, edtQuantidade, edtPeso, edtTotalFrete)
    CONTROLS(Memo, mmoMotivo)

private:
    void MontaPagina()
    {
        edtFilial.lists(Listas::Filiais(qrFilial), "APELIDO").onChange([this] { AtualizaTela(); });
        edtCodFilial.of(edtFilial, "COD_FILIAL", "Filial não encontrada", "Filial não encontrada");
        edtCodCtrc.important().onExit([this] { edtCodCtrcExit(); }).rule([this] {
            AtualizaTela();
            if (qrDadosCtrc.isEmpty()) return edtCodCtrc.refuse("Informe um CTRC para bloquear");
            return PodeBloquear();
        });
        const auto dado = [this](Edit &edit, const char *coluna, const char *rotulo) -> Edit & {
            return edit.bind(qrDadosCtrc, coluna).label(rotulo).readOnly();
        };
        Manutencao
            .row(edtCodFilial.label("Código").columns(2), edtFilial.bind("COD_FILIAL_CTRC").label("Filial"),
                 edtCodCtrc.bind("COD_CTRC").label("Nº CTRC"))
            .row(dado(edtCnpjRemetente, "REMETENTE_CNPJ", "CNPJ/CPF").columns(4),
                 dado(edtRemetente, "REMETENTE_NOME", "Remetente").columns(8))
            .row(dado(edtCnpjDestinatario, "DESTINATARIO_CNPJ", "CNPJ/CPF").columns(4),
                 dado(edtDestinatario, "DESTINATARIO_NOME", "Destinatário").columns(8))
            .row(dado(edtNatureza, "NATUREZA_CARGA", "Natureza da Carga"),
                 dado(edtQuantidade, "QUANTIDADE", "Quantidade"), dado(edtEspecie, "ESPECIE", "Espécie"),
                 dado(edtPeso, "PESO", "Peso"))
            .row(dado(edtCidadeColeta, "CIDADE_COLETA", "Cidade de Coleta"),
                 dado(edtCidadeEntrega, "CIDADE_ENTREGA", "Cidade de Entrega"),
                 dado(edtTotalFrete, "FRETE_TOTAL", "Total do Frete"))
            .row(mmoMotivo.bind("MOTIVO").label("Motivo").required("Informe o motivo do bloqueio"));
    }

    QVariantMap Ctrc() const { return {{"ctrc", edtCodCtrc.value()}, {"filial", edtFilial.value()}}; }

    void edtCodCtrcExit()
    {
        AtualizaTela();
        if (!Editando() || edtCodCtrc.isEmpty()) return;
        if (edtFilial.isEmpty()) edtFilial.refuse("Selecione a filial");
        else if (qrDadosCtrc.isEmpty()) edtCodCtrc.refuse("CTRC não encontrado para a filial informada");
        else PodeBloquear();
    }

    bool OutroCtrc() const { return TbPrincipal.isModified("COD_CTRC") || TbPrincipal.isModified("COD_FILIAL_CTRC"); }

    bool PodeBloquear() { return !CtrcJaLancado() && !CtrcJaFaturado(); }

    bool CtrcJaLancado()
    {
        if (!OutroCtrc()) return false; // a stored row is no obstacle to its own change
        const DataRow bloqueio = Dados->IB_Frelvano.row("select B.MOTIVO, B.DATA_CAD, U.NOME from CTRC_BLOQUEADOS B "
                                                        "left join USUARIO U on U.COD_USUARIO = B.COD_USUARIO_CAD "
                                                        "where B.COD_CTRC = :ctrc and B.COD_FILIAL_CTRC = :filial",
                                                        Ctrc());
        if (bloqueio.isEmpty()) return false;
        Message::warning("Este CTRC já está na lista de bloqueados.\r\nLançado no dia "
                         + DataParaTexto(bloqueio["DATA_CAD"].toDate()) + " pelo usuário: "
                         + bloqueio["NOME"].toString() + "\r\nMotivo: " + bloqueio["MOTIVO"].toString());
        return true;
    }

    bool CtrcJaFaturado()
    {
        const DataRow fatura = Dados->IB_Frelvano.row(
            "select D.COD_DUPLICATA, D.DATA_VENCIMENTO, D.DATA_EMISSAO, D.NOME_CLIENTE from CTRC join DUPLICATA D "
            "on D.COD_DUPLICATA = CTRC.COD_DUPLICATA and D.COD_FILIAL = CTRC.COD_FILIAL_DUPLICATA "
            "where CTRC.CODIGO = :ctrc and CTRC.COD_FILIAL = :filial",
            Ctrc());
        if (fatura.isEmpty()) return false;
        edtCodCtrc.refuse("Este CTRC está faturado. Verifique os dados:\r\n\r\nNº Duplicata: "
                              + fatura["COD_DUPLICATA"].toString()
                              + "\r\nEmissão: " + DataParaTexto(fatura["DATA_EMISSAO"].toDate())
                              + "\r\nVencimento: " + DataParaTexto(fatura["DATA_VENCIMENTO"].toDate())
                              + "\r\nCliente: " + fatura["NOME_CLIENTE"].toString(),
                          Message::Kind::Information);
        return true;
    }

    void AnotaNoCtrc()
    {
        QVariantMap valores = Ctrc();
        valores.insert("motivo", TbPrincipal.value("MOTIVO"));
        Dados->script.execute("update CTRC set OBS_BLOQUEIO = :motivo where CODIGO = :ctrc and COD_FILIAL = :filial",
                              valores);
    }
};
REGISTER_FORM(TfrmCadCtrcBloqueado);
