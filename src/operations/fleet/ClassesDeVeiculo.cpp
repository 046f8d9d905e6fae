// The three lists that classify vehicles.
#include "app/FormRegistry.h"
#include "app/forms/CadDescricao.h"

struct TfrmCadCategoriaVeiculo : TfrmCadDescricao
{
    TfrmCadCategoriaVeiculo() : TfrmCadDescricao("Categoria de Veículo", "CATEGORIA_VEICULO", "CODIGO")
    {
        Maiusculas();
        FormCreate();
    }
};
REGISTER_FORM(TfrmCadCategoriaVeiculo);

struct TfrmCadTipoVeiculo : TfrmCadDescricao
{
    TfrmCadTipoVeiculo() : TfrmCadDescricao("Tipo de Veículos", "TIPO_VEICULO", "CODIGO") { FormCreate(); }
};
REGISTER_FORM(TfrmCadTipoVeiculo);

struct TfrmCadTipoCombustivel : TfrmCadDescricao
{
    TfrmCadTipoCombustivel() : TfrmCadDescricao("Tipo de Combustível", "TIPO_COMBUSTIVEL", "CODIGO")
    {
        Maiusculas();
        FormCreate();
    }
};
REGISTER_FORM(TfrmCadTipoCombustivel);
