// A register on SETOR as any floor would write it, with a detail list, for the tests of the base forms.
#pragma once

#include "../programa.h"

struct TfrmCadTeste : TFrModeloCadastro
{
    TfrmCadTeste()
    {
        Titulo("Cadastro de Teste");
        TbPrincipal.select("SELECT * FROM SETOR")
            .key("COD_SETOR")
            .editable()
            .orderedBy("COD_SETOR", "Código")
            .orderedBy("DESCRICAO", "Descrição")
            .orderedBy("COD_FILIAL", "Filial");
        TbPrincipal.setOrderingItem(2);
        qrDetalhe.select("SELECT * FROM FRASES").key("COD_FRASE").editable();
        Gera_Codigo = true;
        DescricaoUnica("DESCRICAO");
        Maiusculas();
        Sentenca("O SETOR", {"COD_SETOR", "DESCRICAO"});
        Manutencao.row(edtCodigo.bind("COD_SETOR").readOnly(),
                       edtDescricao.bind("DESCRICAO").required("Informe a descrição"), edtFilial.bind("COD_FILIAL"),
                       btnAjuda.whileEditing());
        FormCreate();
        qrDetalhe.open();
    }
    void AtualizaTela() override { ++atualizacoes; }

    QUERIES(qrDetalhe)
    CONTROLS(NumberEdit, edtCodigo, edtFilial)
    CONTROLS(Edit, edtDescricao)
    CONTROLS(Button, btnAjuda)
    int atualizacoes = 0;
};

class Cadastro : public Programa
{
protected:
    Cadastro()
    {
        banco.execute("delete from SETOR");
        setor(1, "VENDAS");
        setor(2, "ANSILVA");
        setor(3, "SILO");
        form = std::make_unique<TfrmCadTeste>();
    }
    void setor(int codigo, const char *descricao)
    {
        banco.execute("insert into SETOR (COD_SETOR, DESCRICAO) values (:codigo, :descricao)",
                      {{"codigo", codigo}, {"descricao", descricao}});
    }
    void configura(const char *coluna, const char *valor)
    {
        dados.tbConfig.edit();
        dados.tbConfig.set(coluna, valor);
        dados.tbConfig.post();
    }
    QStringList listados() const
    {
        QStringList names;
        for (int row = 0; row < form->TbPrincipal.countRows(); ++row)
            names << form->TbPrincipal.displayText(row, form->TbPrincipal.columnIndex(u"DESCRICAO"));
        return names;
    }
    QStringList scripts()
    {
        QStringList texts;
        for (const DataRow &row : dados.IB_ConexaoAuxiliar.rows("select SCRIPT from SCRIPT_EXPORTACAO order by CODIGO"))
            texts << row["SCRIPT"].toString();
        return texts;
    }

    std::unique_ptr<TfrmCadTeste> form;
};
