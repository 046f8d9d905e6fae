#include "finance/invoices/cadastro/Atendimento.h"

#include "app/Listas.h"
#include "finance/invoices/Comum.h"

TfrmAtendimentoDuplicata::TfrmAtendimentoDuplicata(DataSet &atendimento, DataSet &duplicata, bool obrigatorio)
    : m_atendimento(atendimento)
{
    Titulo("Atendimento de Duplicatas");
    edtTipo.lists(Listas::TiposDeAtendimento(qrTipoAtendimento), "DESCRICAO").search("Pesquisa Tipo de Atendimento");
    edtCodTipo.of(edtTipo, "COD_TIPO_ATENDIMENTO", "O código informado não é válido", "Código não encontrado");
    Conteudo.of(atendimento)
        .row(edtFilial.bind("COD_FILIAL").label("Filial").readOnly(),
             edtNumero.bind("CODIGO").label("Nº Atendimento").readOnly(), edtData.bind("DATA").label("Data").readOnly(),
             edtHora.bind("HORA").label("Hora").readOnly(),
             edtUsuario.lists(Listas::Usuarios(qrUsuarios), "NOME").bind("COD_USUARIO").label("Usuário").readOnly())
        .row(edtCnpj.bind(duplicata, "CNPJ").label("CNPJ/CPF").readOnly(),
             edtNome.bind(duplicata, "NOME_CLIENTE").label("Cliente").readOnly())
        .row(edtCodTipo.label("Código"),
             edtTipo.bind("COD_TIPO_ATENDIMENTO")
                 .label("Tipo de Atendimento")
                 .required("Informe o tipo de atendimento", Message::Kind::Information),
             cbxAvisar.bind("AVISAR").says("Avisar"))
        .row(mmoComentario.bind("COMENTARIO").label("Comentário").lines(7));
    BtCancelar.setEnabled(!obrigatorio);
    FormCreate();
}

void TfrmAtendimentoDuplicata::BtGravarClick()
{
    if (!Conteudo.accepts()) return;
    BtCancelar.setEnabled(true); // also a compulsory call may be given up when the server refuses it
    m_atendimento.post();
    accept();
}

class TfrmAvisoAtendimentoDuplicata : public TfrmTelaComum
{
public:
    explicit TfrmAvisoAtendimentoDuplicata(Duplicatas::Chave atendimento)
    {
        Titulo("Aviso de Atendimento de Duplicata");
        qrAviso
            .select("select A.*, T.DESCRICAO as tipoAtendimento, F.APELIDO, U.NOME, D.CNPJ, D.NOME_CLIENTE "
                    "from DUPLICATA_ATENDIMENTO A left join USUARIO U on U.COD_USUARIO = A.COD_USUARIO "
                    "left join TIPO_ATENDIMENTO T on T.COD_TIPO_ATENDIMENTO = A.COD_TIPO_ATENDIMENTO "
                    "left join FILIAL F on F.COD_FILIAL = T.COD_FILIAL left join DUPLICATA D "
                    "on D.COD_DUPLICATA = A.COD_DUPLICATA and D.COD_FILIAL = A.COD_FILIAL_DUPLICATA")
            .where("A.CODIGO = :numero and A.COD_FILIAL = :filial", atendimento.valores())
            .key("CODIGO")
            .key("COD_FILIAL")
            .editable({"AVISAR"})
            .open();
        Conteudo.of(qrAviso)
            .row(mmoComentario.bind("COMENTARIO").label("Comentário").lines(7))
            .row(edtTipo.bind("tipoAtendimento").label("Tipo de Atendimento"), edtData.bind("DATA").label("Data"),
                 edtHora.bind("HORA").label("Hora"))
            .row(edtFilial.bind("APELIDO").label("Filial"), edtUsuario.bind("NOME").label("Usuário"))
            .row(edtCnpj.bind("CNPJ").label("CNPJ/CPF"), edtNome.bind("NOME_CLIENTE").label("Cliente"))
            .row(cbxNaoExibir.says("Não exibir este atendimento novamente"));
        BtGravar.hide();
        BtCancelar.setText("Sair");
        FormCreate();
    }

    void BtCancelarClick() override
    {
        if (cbxNaoExibir.isChecked() && qrAviso.refreshRow()) { // a call that was deleted meanwhile is told no more
            qrAviso.edit();
            qrAviso.setFlag("AVISAR", false);
            descricao_auditoria =
                QStringLiteral("Marcou para não exibir o aviso da duplicata de %1 %2, tipo %3, número "
                               "%4, na filial %5")
                    .arg(qrAviso.string("CNPJ"), qrAviso.string("NOME_CLIENTE"), edtTipo.text(),
                         qrAviso.string("CODIGO"), edtFilial.text());
            PostaComAuditoria(qrAviso);
        }
        TfrmTelaComum::BtCancelarClick();
    }

    QUERIES(qrAviso)
    CONTROLS(Memo, mmoComentario)
    CONTROLS(Edit, edtTipo, edtData, edtHora, edtFilial, edtUsuario, edtCnpj, edtNome)
    CONTROLS(CheckBox, cbxNaoExibir)
};

void MostraAvisosDaDuplicata(Duplicatas::Chave duplicata)
{
    Query avisos(Dados->IB_Frelvano);
    avisos.select("select A.CODIGO, A.COD_FILIAL from DUPLICATA_ATENDIMENTO A join TIPO_ATENDIMENTO T "
                  "on T.COD_TIPO_ATENDIMENTO = A.COD_TIPO_ATENDIMENTO where A.COD_DUPLICATA = :numero "
                  "and A.COD_FILIAL_DUPLICATA = :filial and A.AVISAR = 'T' and T.COD_FILIAL is not null order by "
                  "A.DATA, A.HORA");
    Duplicatas::Abre(avisos, duplicata);
    for (bool mais = avisos.first(); mais; mais = avisos.next())
        TfrmAvisoAtendimentoDuplicata(Duplicatas::Chave::de(avisos, "CODIGO")).exec();
}
