// The collection calls, as a list.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloRelatorio.h"
#include "ui/keyedit.h"

class TfrmRelat_Duplicata_Atendimento : public TfrmModeloRelatorio
{
public:
    TfrmRelat_Duplicata_Atendimento()
    {
        Titulo("Relatório de Atendimento de Duplicatas");
        Listas::TiposDeAtendimento(qrTipoAtendimento);
        edtCliente.lists(Listas::Clientes(qrCliente), "RAZAOSOCIAL", {"CNPJ", "ENDERECO_ENTREGA_CIDADE"})
            .search("Pesquisa Clientes");
        rdgAvisar.choices({"Todos", "Que avisam", "Que não avisam"}).setIndex(0);
        rdgOrdem
            .choices({{"Tipo de Atendimento", "T.DESCRICAO"},
                      {"Data do Atendimento", "A.DATA"},
                      {"Nº da duplicata", "A.COD_DUPLICATA"},
                      {"Por cliente", "D.NOME_CLIENTE"}})
            .setIndex(2);
        Conteudo
            .row(edtDataInicio.label("Atendimentos registrados entre").columns(3), edtDataFim.label("e").columns(3),
                 edtEmissaoInicio.label("Duplicatas emitidas entre").columns(3), edtEmissaoFim.label("e").columns(3))
            .row(edtTipo.lists(qrTipoAtendimento, "DESCRICAO")
                     .search("Pesquisa Tipo de Atendimento")
                     .label("Tipo de Atendimento"),
                 edtUsuario.lists(Listas::Usuarios(qrUsuario), "NOME").search("Pesquisa Usuários").label("Usuário"))
            .row(edtCnpj.of(edtCliente, "CNPJ").shared("Pesquisa Clientes").label("CNPJ/CPF do Cliente").columns(3),
                 edtCliente.label("Cliente").columns(9))
            .row(edtEndereco.bind(qrCliente, "ENDERECO_ENTREGA_LOGRADOURO").label("Endereço").columns(6),
                 edtNumero.bind(qrCliente, "ENDERECO_ENTREGA_NUMERO").label("Número").columns(3),
                 edtBairro.bind(qrCliente, "ENDERECO_ENTREGA_BAIRRO").label("Bairro").columns(3))
            .row(edtCidade.bind(qrCliente, "ENDERECO_ENTREGA_CIDADE").label("Cidade").columns(5),
                 edtUf.bind(qrCliente, "ENDERECO_ENTREGA_UF").label("UF").columns(1),
                 edtCep.bind(qrCliente, "ENDERECO_ENTREGA_CEP").label("CEP").columns(3),
                 edtTelefone.bind(qrCliente, "TELEFONE1").label("Telefone").columns(3))
            .row(rdgAvisar.label("Avisos"))
            .row(rdgOrdem.label("Ordenar por"));
        filtros.igual(edtTipo, "A.COD_TIPO_ATENDIMENTO", "Tipo de Atendimento: %1; ")
            .periodo(edtDataInicio, edtDataFim, "A.DATA", "Registrados entre %1 e %2; ")
            .periodo(edtEmissaoInicio, edtEmissaoFim, "D.DATA_EMISSAO", "Duplicatas emitidas entre %1 e %2; ")
            .igual(edtUsuario, "A.COD_USUARIO", "Usuário: %1")
            .opcoes(
                rdgAvisar,
                {{}, {"A.AVISAR = 'T'", "Marcadas para avisar; "}, {"A.AVISAR = 'F'", "Marcadas para não avisar; "}})
            .com(edtCnpj, "D.CNPJ = :valor")
            .com(edtCliente, {}, " Cliente: %1");
        tipoSemResultado = Message::Kind::Information;
        FormCreate();
    }

    QUERIES(qrTipoAtendimento, qrUsuario, qrCliente)
    CONTROLS(DateEdit, edtDataInicio, edtDataFim, edtEmissaoInicio, edtEmissaoFim)
    CONTROLS(LookupBox, edtTipo, edtUsuario, edtCliente)
    CONTROLS(DocumentEdit, edtCnpj)
    CONTROLS(Edit, edtEndereco, edtNumero, edtBairro, edtCidade, edtUf, edtCep, edtTelefone)
    CONTROLS(RadioGroup, rdgAvisar, rdgOrdem)

protected:
    Listagem Escolhida() override
    {
        return {.titulo = "Atendimento de Duplicatas",
                .modelo = "finance/invoices/atendimentos",
                .sql = "select A.COD_DUPLICATA, A.DATA, A.COMENTARIO, D.CNPJ, D.NOME_CLIENTE, T.DESCRICAO "
                       "from DUPLICATA_ATENDIMENTO A join TIPO_ATENDIMENTO T on T.COD_TIPO_ATENDIMENTO = "
                       "A.COD_TIPO_ATENDIMENTO join DUPLICATA D on D.COD_DUPLICATA = A.COD_DUPLICATA "
                       "and D.COD_FILIAL = A.COD_FILIAL_DUPLICATA "
                       "join USUARIO U on U.COD_USUARIO = A.COD_USUARIO",
                .ordem = rdgOrdem.value().toString() + ", A.DATA, A.HORA"}; // the calls as they were made
    }
};
REGISTER_FORM(TfrmRelat_Duplicata_Atendimento);
