#include "operations/collections/ColetaDestinos.h"

#include "app/Listas.h"
#include "base/rotinas.h"
#include "dfe/chave.h"

Query &DestinosDaColeta(Query &destinos)
{
    return destinos
        .select("SELECT COLETAS_DESTINOS.*, CLIENTE.CNPJ, CLIENTE.RAZAOSOCIAL, CLIENTE.NOMEFANTASIA "
                "FROM COLETAS_DESTINOS "
                "LEFT JOIN CLIENTE ON CLIENTE.COD_CLIENTE = COLETAS_DESTINOS.COD_CLIENTE_DESTINO "
                "WHERE COLETAS_DESTINOS.COD_COLETA = :cod_coleta AND COLETAS_DESTINOS.COD_FILIAL = :cod_filial "
                "ORDER BY COD_COLETAS_DESTINO")
        .key("COD_COLETAS_DESTINO")
        .editable();
}

TfrmColetaDestinos::TfrmColetaDestinos(qint64 coleta, qint64 filial, const QString &cliente) : m_cliente(cliente)
{
    Titulo("Destinos e NFs");
    DestinosDaColeta(TbPrincipal)
        .parameter("cod_coleta", coleta)
        .parameter("cod_filial", filial)
        .orderedBy("COD_COLETAS_DESTINO", "Código");
    Gera_Codigo = true;
    ParteDeQuemAbre();
    AoGravar([=, this](DataSet &destino) {
        destino.set("COD_COLETA", coleta);
        destino.set("COD_FILIAL", filial);
        destino.set("COD_CLIENTE_DESTINO", qrCliente.value("COD_CLIENTE"));
    });
    MontaPagina();
    FormCreate();
}

void TfrmColetaDestinos::MontaPagina()
{
    const auto doCliente = [this](Edit &campo, const char *parte, const char *nome) -> Edit & {
        return campo.bind(qrCliente, QStringLiteral("ENDERECO_ENTREGA_") + parte).label(nome).readOnly();
    };
    edtTipoMercadoria.lists(Listas::TiposMercadoria(qrTipoMercadoria), "DESCRICAO")
        .bind("NOTA_TIPO_MERCADORIA")
        .search("Pesquisa Tipo Mercadoria");
    edtCodTipomercadoria.of(edtTipoMercadoria, "COD_TIPO_MERCADORIA", "O código informado não é válido",
                            "Tipo de mercadoria não disponível");
    Manutencao.section("Destinatário")
        .row(together(edtCnpj.columns(4), btnPesquisaCliente), edtRazaoSocial.columns(8))
        .row(edtNomeFantasia.columns(6), edtTelefone1.columns(3), edtTelefone2.columns(3))
        .row(doCliente(edtCep, "CEP", "CEP").columns(2), doCliente(edtLogradouro, "LOGRADOURO", "Endereço").columns(5),
             doCliente(edtNumero, "NUMERO", "Número").columns(2),
             doCliente(edtComplemento, "COMPLEMENTO", "Complemento").columns(3))
        .row(doCliente(edtBairro, "BAIRRO", "Bairro").columns(5), doCliente(edtCidade, "CIDADE", "Cidade").columns(5),
             edtUF.bind(qrCliente, "UF").label("UF").readOnly().columns(2))
        .section("Nota Fiscal")
        .row(
            edtChaveNfe.bind("NOTA_CHAVE_NFE").label("Chave da NF-e").columns(12).onExit([this] { edtChaveNfeExit(); }))
        .row(edtNumeroNota.bind("NOTA_NUMERO").label("Nº Nota").columns(2),
             edtModelo.bind("NOTA_MODELO").label("Modelo").columns(1),
             edtSerie.bind("NOTA_SERIE").label("Série").columns(2),
             edtDataEmissao.bind("NOTA_DATA_EMISSAO").label("Data Emissão").columns(3),
             edtCfop.bind("NOTA_CFOP").label("CFOP").columns(2),
             edtValor.noNegatives().bind("NOTA_VALOR").label("Valor").columns(2))
        .row(edtPeso.places(4).noNegatives().bind("NOTA_PESO").label("Peso").columns(2),
             edtVolumes.noNegatives().bind("NOTA_VOLUMES").label("Volume").columns(2),
             edtCodTipomercadoria.label("Código").columns(2), edtTipoMercadoria.label("Tipo de Mercadoria").columns(6));
}

// Where the recipient is the customer himself, his collection of today is this one.
bool TfrmColetaDestinos::AceitaOutraDeHoje()
{
    return qrCliente.string("CNPJ") == m_cliente || TfrmComCliente::AceitaOutraDeHoje();
}

void TfrmColetaDestinos::edtChaveNfeExit()
{
    if (!Editando() || edtChaveNfe.isEmpty()) return;
    const QString digitos = TbPrincipal.string("NOTA_CHAVE_NFE");
    const ChaveAcesso chave = DesmembraChaveAcesso(digitos);
    TbPrincipal.set("NOTA_NUMERO", chave.numero);
    TbPrincipal.set("NOTA_MODELO", chave.modelo);
    TbPrincipal.set("NOTA_SERIE", chave.serie);
    // The key only names the issuer. When that is the customer, the recipient has to be typed.
    const QString emitente = DocumentoEmitenteDaChave(digitos);
    if (!edtCnpj.isEmpty() || emitente == m_cliente) return;
    edtCnpj.setValue(emitente);
    edtCnpjExit();
}
