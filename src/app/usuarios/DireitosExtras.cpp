#include "app/usuarios/DireitosExtras.h"

#include "base/message.h"

#include <QAbstractButton>

namespace {

using Componentes = std::vector<ComponenteControlado>;
constexpr bool ausente = false; // the right can be granted, but its window has nothing of this name

// What every record form has, and then its own.
Componentes padrao(const Componentes &outros = {})
{
    Componentes all{
        {"BtEditar", "Detalhar"}, {"BtInserir", "Novo"}, {"BtExcluir", "Excluir"}, {"btnEditar2", "Editar"}};
    all.insert(all.end(), outros.begin(), outros.end());
    return all;
}

} // namespace

const std::vector<GrupoDeDireitos> &DireitosExtras()
{
    static const std::vector<GrupoDeDireitos> groups{
        {"Alterar Filial", "frmAlterarFilial", {{"edtFilial", "Alterar Filial"}}},
        {"Agenda Telefônica", "frmAgenda", padrao()},
        {"Cadastro de Bancos", "frmCadBanco", padrao()},
        {"Cadastro de CFOP", "frmCadCFOP", padrao()},
        {"Coletas", "frmCadColeta", padrao({{"btnImprimir", "Imprimir"}})},
        {"Cadastro de Compromissos", "frmCadCompromisso", padrao()},
        {"Cotação de Frete", "frmCadCotacao",
         padrao({{"btnImprimir", "Imprimir"}, {"btnEmail", "Enviar por E-mail", ausente}})},
        {"Cadastro de Destinos", "frmCadDestino", padrao()},
        {"Cadastro de Espécie de Embalagem", "frmCadEspecieMercadoria", padrao()},
        {"Cadastro de Filiais", "frmCadFilial", padrao()},
        {"Cadastro de Fornecedor", "frmCadFornecedor", padrao()},
        {"Cadastro de GRIS", "frmCadGris", padrao()},
        {"Cadastro de Impressoras", "frmCadImpressoras", padrao()},
        {"Cadastro de Itens do CTRC", "frmCadItensCTRC", padrao()},
        {"Manifesto", "frmCadManifesto", padrao({{"btnImprimir", "Imprimir"}})},
        {"Cadastro de Motoristas", "frmCadMotorista", padrao()},
        {"Cadastro de Perfil de Usuários", "frmCadPerfilUsuario", padrao({{"btnAcesso", "Acessos"}})},
        {"Cadastro de Rotas", "frmCadRota", padrao()},
        {"Cadastro de Setores", "frmCadSetor", padrao()},
        {"Cadastro de Status do Cliente", "frmCadStatusCliente", padrao()},
        {"Cadastro de Tabelas", "frmCadTabela",
         padrao({{"btnImprimir", "Imprimir"}, {"btnEmail", "Enviar por E-mail"}})},
        {"Cadastro de Tipos de Atendimento", "frmCadTipoAtendimento", padrao()},
        {"Cadastro de Tipos de Mercadorias", "frmCadTipoMercadoria", padrao()},
        {"Cadastro de Transportadores", "frmCadTransportadores", padrao()},
        {"Cadastro de Usuários", "frmCadUsuario", padrao({{"btnAcesso", "Acessos"}})},
        {"Cadastro de Veículos", "frmCadVeiculo", padrao()},
        {"Cadastro de Vendedores", "frmCadVendedor", padrao()},
        {"Cadastro de Tipos de Documentos", "frmCadTipoDocumento", padrao()},
        {"Lançamento de Entrada no Estoque", "FrModeloCadastro1", padrao()},
        {"Notas Fiscais CTRC", "frmNotasFiscaisCTRC", padrao()},
        {"CTRC - Conhecimento de Transporte", "frmCadCTRC",
         padrao({{"btnImprimir", "Imprimir"}, {"btnComplemento", "Gerar Complemento"}})},
        {"Cadastro de Clientes",
         "frmCadCliente",
         {{"BtEditar", "Detalhar"},
          {"BtInserir", "Novo"},
          {"BtExcluir", "Excluir"},
          {"btnEditar2", "Editar"},
          {"btnEditarAtendimento", "Detalhar Atendimento"},
          {"btnRegistrarAtendimento", "Registrar Atendimento"},
          {"btnNovaColeta", "Registrar Coleta"},
          {"EditarColeta", "Detalhar Coleta"},
          {"btnNovoCTRC", "Registrar CTRC"},
          {"btnDetalharCTRC", "Detalhar CTRC"},
          {"btnNovoContato", "Novo Contato"},
          {"btnDetalharContato", "Detalhar Contato"},
          {"btnEcluirContato", "Excluir Contato"},
          {"edtTabela", "Alterar Tabela"},
          {"btnRegistrarDuplicata", "Registrar Duplicata"},
          {"btnDetalharDuplicata", "Detalhar Duplicata"},
          {"btnListagemDuplicata", "Imprimir Listagem de Duplicata"},
          {"btnRegistraPendenciaFaturamento", "Registrar Pendência Faturamento"},
          {"btnDetalharPendenciaFaturamento", "Detalhar Pendência Faturamento"},
          {"btnExcluirPendenciaFaturamento", "Excluir Pendência Faturamento"},
          {"edtRotaPadrao", "Alterar Rota Padrão"},
          {"pnlEnderecoCobranca", "Alterar Endereço de Cobrança"},
          {"edtGrupoFaturamento", "Alterar Grupo de Faturamento"},
          {"edtCpfVendedor", "Alterar Vendedor"}}},
        {"Cadastro de Minutas", "frmCadMinuta",
         padrao({{"btnImprimir", "Imprimir"}, {"VerMinutasImpressas", "Ver Minutas Impressas", ausente}})},
        {"Tela Inicial",
         "frmPrincipal",
         {{"btnCliente", "Clientes"},
          {"btnCTRC", "CTRC"},
          {"btnRecebeMercadoria", "Receber Mercadoria"},
          {"btnColeta", "Coletas"},
          {"btnDuplicata", "Duplicatas"},
          {"btnIntegracaDados", "Sincronização"},
          {"btnNfEntrada", "Entradas de NFs"}}},
        {"Saída para Entrega", "frmCadSaidaEntrega", padrao()},
        {"Duplicatas", "frmCadDuplicata",
         padrao({{"btnDetalharMovimentacao", "Detalhar Movimentação"},
                 {"AddCtrcManual", "Adicionar CTRC"},
                 {"btnRemoverCtrc", "Remover CTRC"},
                 {"btnEcluirAtendimento", "Excluir Atendimento"},
                 {"btnRecebimento", "Receber"},
                 {"btnRegistrarAtendimento", "Registrar Atendimento"},
                 {"btnImprimir", "Imprimir"},
                 {"btnEstornar", "Estornar Pgto"}})},
    };
    return groups;
}

QString SemAcesso(const GrupoDeDireitos &grupo, const ComponenteControlado &componente)
{
    return QStringLiteral("Você não tem acesso a \"%1\" em \"%2\".")
        .arg(QString::fromUtf8(componente.titulo), QString::fromUtf8(grupo.titulo));
}

bool Permitido(const QAbstractButton &botao)
{
    if (!botao.isEnabled()) Message::warning(botao.toolTip()); // it names the right
    return botao.isEnabled();
}

QString TelaDosDireitos(const QString &tela)
{
    // Windows that took the place of others keep the rights granted for those.
    if (tela == u"frmCadColetaNova") return QStringLiteral("frmCadColeta");
    if (tela == u"frmCadEstoqueEntrada") return QStringLiteral("FrModeloCadastro1");
    return tela;
}
