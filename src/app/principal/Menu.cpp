#include "app/principal/Menu.h"

#include "app/FormRegistry.h"
#include "base/rotinas.h"

#include <QRegularExpression>

namespace {

// After the entry's text, and the name in brackets by which the rights know it where that isn't made of the text:
//   -                        does nothing
//   -> TfrmX                 shows the window modally
//   >> TfrmX                 makes it do its work (BtGravar) without showing it
//   -> :comando TfrmX        a command of the main window, which may need a window
// and then, divided by "|", which may begin a line, what is done with the window before, each by the name of a control
// or field:
//   campo=T                  ticked            campo=#2            the third of its choices
//   botao!                   pressed           campo-              greyed out
//   inicio..fim=semana       the dates of a period; "pergunta" asks for them first, and cancelling that ends it all
//   campo?                   ends it all while the field is empty
//   consulta@COLUNA          stands on the working branch
//   consulta: condição       shows only these rows
constexpr auto menuText = R"(
Cadastro
  Clientes                               -
  Clientes Corporativos                  -> TfrmCadCliente | Cliente_Corporativo=T | BtInserir! | OutraTela=T
  Clientes Exterior                      -> TfrmCadCliente | Cliente_Exterior=T | OutraTela=T | BtInserir! | edtCnpj-
  Fornecedores                           -> TfrmCadFornecedor
  Filiais                                -> TfrmCadFilial
  Setores                                -> TfrmCadSetor
  Transporte
    GRIS                                 -> TfrmCadGris
    CFO&P                                -> TfrmCadCFOP
    Rotas                                -> TfrmCadRota
    Destino                              -> TfrmCadDestino
    Tabelas
      Tabelas                            -> TfrmCadTabela
      Regras Padrão [RegrasPadroes]      -> TfrmTabelaRegraPadrao
      Avançado                           -> TfrmCadTabelaAvancado
      Fora Perímetro                     -
      Ordenar Impressão                  -> TfrmTabelaOrdenacaoImpressao
      Reajuste de Valores                -> TfrmReajusteTabelaCalculoFrete
    Motoristas                           -> TfrmCadMotorista
    Proprietário de Veículo              -> TfrmCadProprietarioVeiculo
    Carreteiros                          -
    Mercadorias
      Tipo Mercadoria                    -> TfrmCadTipoMercadoria
      Embalagem                          -> TfrmCadEspecieMercadoria
    Cubagem
      Calcular                           -
      Cadastrar Variações                -> TfrmCubagemVariacao
    Veículos
      Cadastro de Veículo                -> TfrmCadVeiculo
      Categoria de Veículos              -> TfrmCadCategoriaVeiculo
      Tipo de Veículo                    -> TfrmCadTipoVeiculo
      Tipo de Combustível                -> TfrmCadTipoCombustivel
    Transportadores                      -> TfrmCadTransportadores
    Seguradoras                          -> TfrmCadSeguradora
    Impostos
      Regras para Impostos               -> TfrmRegraImposto
      Tipos de Imposto                   -
  Financeiro
    Tipos de Itens Fiscais               -> TfrmCadTipoItensFiscais
    Tabela de Imposto                    -> TfrmTabelaImposto | OutraTela=T | BtEditar! | btnEditar2!
    Tipos de Documentos                  -> TfrmCadTipoDocumento
    Conta Bancária                       -> TfrmCadContasBancarias
    Status Conta                         -> TfrmStatusConta
    Plano de Contas                      -> TfrmCadPlanoConta
    Grupo de Custos                      -> TfrmCadGrupoCusto
    Centro de Custos                     -> TfrmCadCentroCusto
    Grupo de Contas                      -> TfrmCadGrupoConta
    Contabilidades                       -> TfrmCadContabilidade
  Faturamento
    Bancos                               -> TfrmCadBanco
    Convênios                            -> TfrmConvenio
    Grupo de Faturamento                 -> TfrmCadGrupoFaturamento
    Forma de Pagamento                   -> TfrmCadFormaPagamento
    Local de Pagamento                   -> TfrmCadLocalPagamento
    Tipo de Movimentação de Duplicatas   -> TfrmCadTipoMovimentacaoDuplicata
  Status do Cliente                      -> TfrmCadStatusCliente
  Tipo de Atendimento                    -> TfrmCadTipoAtendimento
  Vendedores                             -> TfrmCadVendedor
  Estoque
    Entrada                              -> TfrmCadEstoqueEntrada
    Saída                                -> TfrmEstoqueSaida
    Produtos                             -> TfrmCadProduto
    Grupo de Produtos                    -> TfrmCadGrupoProduto
  &Usuários
    Cadastro                             -> TfrmCadUsuario
    Atividades                           -
    Perfil de Acesso                     -> TfrmCadPerfilUsuario
    Trocar Senha                         -> :trocarSenha
    Logoff                               -> :logoff
  Envelopes e Cheques                    -> TfrmCadEnvelopeCheques
  &Sair                                  -> :sair
Transporte
  &Recebe Mercadoria                     -
  Coletas
    Cadastrar                            -> TfrmCadColetaNova | BtInserir! | OutraTela=T
    Imprimir                             -> TfrmImpressaoColeta
    Consultar                            -> TfrmCadColetaNova
    Status das Coletas                   -> TfrmCadColetaStatus
    Alterar Status                       -> TfrmAlterarStatusColeta
  CTRC
    Cadastrar
      CTRC                               -> TfrmCadCTRC
      Itens CTRC                         -> TfrmCadItensCTRC
    Imprimir                             -> TfrmImpressaoCTRC
    Cancelar                             -> TfrmCTRC_Cancelamento
    Enviar XML por E-mail [EnviarXmlPorEmail] -> TfrmEnviar_XmlCte_por_Email_por_Intervalo
    Inutilizar Numeração                 -> TfrmInutilizarNumeracao
    Ações em Lote                        -> TfrmValidarCTe
  Manifesto
    Cadastrar                            -> TfrmCadManifesto
    Imprimir                             -> TfrmImprimirManifesto
    Ferramentas                          -> TfrmFerramentasMDFE
  NF-e [NFe]
    Cadastro                             -> TfrmCadNFe
    Distribuídas para Transportadora     -> TfrmCadLoteNFe
  Redespacho                             -
  Minutas de Despacho                    -> TfrmCadMinuta
  Manutenção de Minutas                  -> TfrmExcluirMinuta
  Cotação                                -> TfrmCadCotacao
  Carta de Correção                      -> TfrmCadCartaCorrecao
  Averbação                              -> TfrmAverbacao
  Controle de Entregas
    Controle de Saída para Entregas      -> TfrmCadSaidaEntrega
    Mercadorias Entregues por Motoristas -> TfrmEntregasPorMotorista
    Entregar Mercadorias                 -> TfrmCadEntregaMercadoria
  Exportar CTRCs
    Para Seguradora                      -> TfrmExportaParaSeguradora
    Para Arquivo Compactado              -> TfrmExporta_CTRC
Financeiro
  Contas a Pagar                         -> TfrmCadContasPagar
  Caixa
    Ajustes                              -> TfrmCadAjusteCaixa
    Transferência                        -> TfrmCaixaTransferenciaEntreContas
  NF Entrada                             -> TfrmLancamentoNotasEntrada
  Cheques
    Cadastro / Consulta                  -> TfrmCadCheque
    Cheques Emitidos                     -> TfrmCadChequeEmitido
    Baixar Cheques pelo Extrato          -
    Impressão de Cheques                 -> TfrmChequeImpressao
  RPA                                    -> TfrmCadRPA
  Banco
    Importar Extrato Bancário            >> TfrmImportaExtratoBancario | btnLocalizarExtrato! | edtCaminho?
    Extrato Bancário                     -> TfrmImportaExtratoBancario
Faturamento
  Duplicatas
    Cadastro                             -> TfrmCadDuplicata
    Baixar                               -> TfrmRecebimentoDuplicatas
    Imprimir                             -> TfrmImpressaoDuplicatas
    Previsão/Geração de Duplicatas       -> TfrmPrevisaoFaturamento
    Cancelar                             -> TfrmDuplicataCancelamento | btnpesquisaDuplicata!
    Alteração Avançada                   -> TfrmDuplicataAlteracaoAvancada
  Borderô                                -
  Remessa
    Cadastrar                            -
    Listar                               -
    Gerar                                -
  Livros de Registros
    De Entrada                           -> TfrmLivroRegistroEntrada
    De Saída                             -> TfrmLivroRegistroSaida
    Apuração                             -> TfrmLivroApuracao
  Bloquear CTRC                          -> TfrmCadCtrcBloqueado
  Gera Sintegra                          -> TfrmGeraSintegra
  Exportar para Contabilidade            -> TfrmExportaContabilidade
  Movimento de Duplicatas                -> TfrmCadMovimentacaoDuplicata
  Processar Retornos                     -> TfrmProcessaRetorno
  SPED Fiscal [SpedFiscal]               -> TfrmSPEDFiscal
Comercial
  Minha Área                             -> TfrmMinhaAreaVendedor
&Relatórios
  Personalizados                         -> :personalizados
  &Clientes
    Melhores Clientes
      Desta Semana                       >> TfrmRelatMelhoresClientes
                                            | edtDataMovimentacaoInicio..edtDataMovimentacaoFim=semana
      Da Semana Passada                  -> TfrmRelatMelhoresClientes
                                            | edtDataMovimentacaoInicio..edtDataMovimentacaoFim=semana passada
      Dos Últimos 15 Dias                >> TfrmRelatMelhoresClientes
                                            | edtDataMovimentacaoInicio..edtDataMovimentacaoFim=15 dias
      Deste Mês                          >> TfrmRelatMelhoresClientes
                                            | edtDataMovimentacaoInicio..edtDataMovimentacaoFim=mês
      Do Mês Passado                     >> TfrmRelatMelhoresClientes
                                            | edtDataMovimentacaoInicio..edtDataMovimentacaoFim=mês passado
      Dos Últimos 6 Meses                >> TfrmRelatMelhoresClientes
                                            | edtDataMovimentacaoInicio..edtDataMovimentacaoFim=6 meses
      Filtro Avançado                    -> TfrmRelatMelhoresClientes
    Filtro Avançado                      -> TfrmRelatFiltroCliente
  CTRC
    Bloqueados para Faturamento          >> TfrmRelatCTRC
                                            | rdbBloqueados=T | rdgOrdem=#2 | rdbRelaBloqueadosFaturamento=T
    Emitidos no Período e não Cancelados >> TfrmRelatCTRC
                                            | edtDataInicio..edtDataFim=pergunta | rdbRelatResumido=T
                                            | rdbNaoCancelado=T | qrFilial@COD_FILIAL
    Por Cidade de Coleta                 -
    Movimentação                         -> TfrmRelatMovimentacaoCte
    Filtro                               -> TfrmRelatCTRC
  Fiscal
    Sintegra                             -
    Registro Saída                       -> TfrmLivroRegistroSaida
    Registro Entrada                     -> TfrmLivroRegistroEntrada
    Apuração ICMS [ApuracaoICM]          -> TfrmLivroApuracao
  Vendas
    Comissão                             -> TfrmRelatComissaoVendedor
  Tabelas
    Tabelas Especiais
      Cliente com Tabela                 >> TfrmRelatTabela | rdgTipoTabela=#0 | rdgTipoRelatorio=#1
      Tabela com Clientes                >> TfrmRelatTabela | rdgTipoTabela=#0 | rdgTipoRelatorio=#0
      Tabela com Regras                  >> TfrmRelatTabela | rdgTipoTabela=#0 | rdgTipoRelatorio=#2
    Tabela Comum
      Cliente com Tabela                 >> TfrmRelatTabela | rdgTipoTabela=#1 | rdgTipoRelatorio=#1
      Tabela com Clientes                >> TfrmRelatTabela | rdgTipoTabela=#1 | rdgTipoRelatorio=#0
      Tabela com Regras                  >> TfrmRelatTabela | rdgTipoTabela=#1 | rdgTipoRelatorio=#2
    Opções                               -> TfrmRelatTabela
    Filtro                               -> TfrmTabelaFiltro
  Notas de Entrada
    Simples                              -> TfrmRelatNF_Entrada
    Prévia do Livro de Registro          -> TfrmPreviaLivroEntrada
  Estoque
    Produtos                             -> TfrmRelatProduto
  Faturamento
    Atendimento de Duplicatas            -> TfrmRelat_Duplicata_Atendimento
    Duplicatas com Descontos             >> TfrmRelatDuplicata
                                            | edtEmissaoInicio..edtEmissaoFim=pergunta | cbxComDesconto=T
    Filtro Duplicatas                    -> TfrmRelatDuplicata
  RPA                                    -> TfrmRelatRpa
  Manifestos
    Hoje                                 >> TfrmRelatManifesto | edtDataInicio..edtDataFim=hoje
    Esta Semana                          >> TfrmRelatManifesto | edtDataInicio..edtDataFim=semana
    Semana Passada                       >> TfrmRelatManifesto | edtDataInicio..edtDataFim=semana passada
    Este Mês                             >> TfrmRelatManifesto | edtDataInicio..edtDataFim=mês
    Mês Anterior                         >> TfrmRelatManifesto | edtDataInicio..edtDataFim=mês passado
    Período                              >> TfrmRelatManifesto | edtDataInicio..edtDataFim=pergunta
    Filtro Avançado                      -> TfrmRelatManifesto
  Minutas
    Filtro                               -> TfrmRelatorioMinuta
  Financeiro
    Cheques
      Pré-datado para esta semana        >> TfrmRelatCheque | edtPreInicio..edtPreFim=semana
      Pré-datado para este mês           >> TfrmRelatCheque | edtPreInicio..edtPreFim=mês
      Pré-datados e vencidos             >> TfrmRelatCheque | edtPreInicio..edtPreFim=240 meses | rdbNaoCompensado=T
      Não pré-datado e não compensado [NaoPreDatatoENaoCompensado] >> TfrmRelatCheque
                                            | rdbNaoDepositado=T | qrRelat: CADASTRO_CHEQUE.BOM_PARA is null
      Compensados                        >> TfrmRelatCheque | rdbCompesado=T
      Não compensados                    >> TfrmRelatCheque | rdbNaoCompensado=T
      Cadastrados neste mês              >> TfrmRelatCheque | edtDataCadInicio..edtDataCadFim=mês
      Depositados neste mês              >> TfrmRelatCheque | edtDeposidadoInicio..edtDepositadoFim=mês
      Compensados neste mês              >> TfrmRelatCheque | edtCompensadoInicio..edtCompensadoFim=mês
      Filtro Avançado                    -> TfrmRelatCheque
    Movimento de Contas                  -> TfrmRelatMovimentoConta
    Contas a Pagar / Receber
      Contas a Pagar
        Vencidas                         -
        Vencendo hoje                    -
        A vencer nesta semana            -
        A vencer nos próximos 15 dias    -
        A vencer neste mês               -
        A vencer no próximo mês          -
      Contas a Receber
        Vencidas                         -
        Vencendo hoje                    -
        A vencer nesta semana            -
        A vencer nos próximos 15 dias    -
        A vencer neste mês               -
        A vencer no próximo mês          -
        Filtro Avançado                  -
      Filtro Avançado                    -> TfrmRelatContas_Pagar_Receber
  Entregas                               -> TfrmRelatEntrega
&Ferramentas
  Enviar E-mail                          -> TfrmEnviaEmail
  E-mails Enviados                       -> TfrmEmailEnviado
  C&alculadora                           -
  &Calendário                            -
  &Backup
    Configurar                           -
  Integrar Filiais [IntegrarFilliais]
    &Sincronizar Dados                   -> TfrmImportacaoExportacao
    Configurar Exportação                -> TfrmConfigExportacao
  Parâmetros                             -> :parametros TfrmConfiguracao
  Impressoras                            -> TfrmCadImpressoras
  Integrar Unix
    Importa Unix                         -> TfrmImportaUnix
    Exporta Unix                         -> TfrmExportaUnix
  Enviar Mensagem na Rede                -> TfrmEnviarMensagem
&Ajuda
  &Conteúdo                              -
  &Sobre                                 -
  E-mail Suporte                         -> TfrmEmailSuporte
ADM
  Scripts SQL                            -> TfrmScriptSql
  Auditoria
    Dados                                -> TfrmAuditoria
  Configura Conexão                      -> TFrDefineBD
  Gerador de Relatórios
    Construir                            -> :registrarRelatorios TfrmDesenhar_Relatorio
    Registrar                            -> :registrarRelatorios TfrmCadRelatorioSistema
  Em Manutenção                          -> :emManutencao
  Tirar Manutenção                       -> :tirarManutencao
  Manutenção do Banco de Dados           -
  Ações com XML do CT-e [AcoesComXmlDoCtE] -> TfrmValidarCTe
  Rotinas do Programador                 -> TfrmRotinasDoProgramador
)";

// What rights tables know it by: no accents, blanks or signs, each word with a capital.
QString nameOf(const QString &title)
{
    QString name;
    bool start = true;
    for (QChar c : TiraAcentos(title)) {
        if (c == u'&' || c == u'\'') continue;
        if (c.isLetterOrNumber()) name += start ? c.toUpper() : c;
        start = !c.isLetterOrNumber();
    }
    return name;
}

} // namespace

const std::vector<ItemMenu> &MenuPrincipal()
{
    static const std::vector<ItemMenu> items = LeMenu(QString::fromUtf8(menuText));
    return items;
}

std::vector<ItemMenu> LeMenu(const QString &texto)
{
    static const QRegularExpression pattern(
        QStringLiteral("^( *)(.+?)(?: \\[(\\w+)\\])?(?: +(-|->|>>)(?: (?::(\\w+) ?)?(\\w+)?(?: \\| (.+))?)?)?$"));
    static const QRegularExpression goesOn(QStringLiteral("\n +(?=\\|)"));
    std::vector<ItemMenu> items;
    QStringList path;
    for (const QString &line : QString(texto).replace(goesOn, " ").split(u'\n', Qt::SkipEmptyParts)) {
        const QRegularExpressionMatch match = pattern.match(line);
        ItemMenu item;
        item.nivel = int(match.capturedLength(1) / 2);
        item.titulo = match.captured(2);
        path = path.first(item.nivel) << (match.hasCaptured(3) ? match.captured(3) : nameOf(item.titulo));
        item.nome = path.join(u'.');
        item.comando = match.captured(5);
        item.janela = match.captured(6);
        item.passos = match.captured(7).split(QStringLiteral(" | "), Qt::SkipEmptyParts);
        const QString arrow = match.captured(4);
        if (!item.comando.isEmpty()) item.acao = ItemMenu::Comando;
        else if (arrow == u"->") item.acao = ItemMenu::Mostra;
        else if (arrow == u">>") item.acao = ItemMenu::Executa;
        else if (arrow == u"-") item.acao = ItemMenu::Nenhuma;
        items.push_back(std::move(item));
    }
    return items;
}

bool ItemMenu::temTela() const { return acao != Nenhuma && (janela.isEmpty() || FormRegistry::has(janela)); }
