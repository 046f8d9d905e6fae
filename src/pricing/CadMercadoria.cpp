// Goods types, by which freight is priced, and packaging species: both a description and its abbreviation.
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"

class TfrmCadMercadoria : public TFrModeloCadastro
{
protected:
    TfrmCadMercadoria(const QString &tabela, const QString &titulo, const QString &oQue)
    {
        const QString key = "COD_" + tabela;
        Titulo(titulo);
        TbPrincipal.select("SELECT * FROM " + tabela)
            .key(key)
            .editable()
            .orderedBy(key, "Código")
            .orderedBy("DESCRICAO", "Descrição")
            .orderedBy("ABREVIATURA", "Abreviatura");
        Gera_Codigo = true;
        DescricaoUnica("DESCRICAO");
        Maiusculas();
        Sentenca(oQue, {key, "DESCRICAO"});
        Manutencao.row(edtCodigo.bind(key).readOnly(),
                       edtDescricao.bind("DESCRICAO").required("Informe a descrição", Message::Kind::Information),
                       edtAbreviatura.bind("ABREVIATURA").required("Informe a abreviatura").rule([this] {
                           return !Repetido("ABREVIATURA") || edtAbreviatura.refuse("Abreviatura já cadastrada");
                       }));
    }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao, edtAbreviatura)
};

class TfrmCadTipoMercadoria : public TfrmCadMercadoria
{
public:
    TfrmCadTipoMercadoria()
        : TfrmCadMercadoria("TIPO_MERCADORIA", "Cadastro Tipo de Mercadoria", "O TIPO DE MERCADORIA")
    {
        TbPrincipal.setOrderingItem(2);
        AoInserir(FilialDeTrabalho);
        FormCreate();
    }
};
REGISTER_FORM(TfrmCadTipoMercadoria);

class TfrmCadEspecieMercadoria : public TfrmCadMercadoria
{
public:
    TfrmCadEspecieMercadoria()
        : TfrmCadMercadoria("ESPECIE_MERCADORIA", "Cadastro Espécie Embalagem", "A ESPÉCIE DE MERCADORIA")
    {
        FormCreate();
    }
};
REGISTER_FORM(TfrmCadEspecieMercadoria);
