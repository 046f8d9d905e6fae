// Which setting stands on which page.
#include "admin/Configuracao.h"

#include "admin/CamposDaTabela.h"
#include "admin/sync/Sincronizacao.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "finance/invoices/Duplicata.h"

namespace {

// Choices that several tables have.
const QList<Choice> ambientes{"Homologação", "Produção"};
const QList<Choice> preImpressos{{"Impressão Pré-impressa - Quorvel", "Impressao Pré Impresso - Quorvel"},
                                 {"Impressão Pré-impressa - Ostavira", "Impressão Pré Impresso - Ostavira"}};
const QList<Choice> loginsDeEmail{
    {"Automático", "AlsmtpClientAuthAutoSelect"}, {"Nenhum", "AlsmtpClientAuthNone"},
    {"Plain", "AlsmtpClientAuthPlain"},           {"Login", "AlsmtpClientAuthLogin"},
    {"CRAM-MD5", "AlsmtpClientAuthCramMD5"},      {"CRAM-SHA1", "AlsmtpClientAuthCramSha1"}};

QList<Choice> teclas()
{
    QList<Choice> keys;
    for (int code = 1; code < 256; ++code)
        if (const QString name = NomeTecla(code); !name.isEmpty()) keys << Choice(name);
    return keys;
}

CamposDaTabela::Lista cadastro(const char *tabela, const char *chave, const char *descricao = "DESCRICAO")
{
    return [=](Query &lista) -> Query & { return Listas::Cadastro(lista, tabela, chave, descricao); };
}

// Nobody can work in the others: the system would open in the first one.
Query &filiaisAtivas(Query &lista)
{
    Listas::Filiais(lista).where("FILIAL.STATUS = 'T'").reopen();
    return lista;
}

// The next document gets the number after the typed one, and would be refused if that is taken.
auto seguinteEstaLivre(const char *tabela, const char *codigo)
{
    const QString sql = QStringLiteral("select 1 from %1 where %2 = :seguinte and COD_FILIAL = :filial")
                            .arg(QLatin1String(tabela), QLatin1String(codigo));
    return [sql](const QString &numero) {
        return Dados->IB_Frelvano
            .value(sql, {{"seguinte", numero.toLongLong() + 1}, {"filial", Dados->tbConfig.value("COD_FILIAL")}})
            .isNull();
    };
}

// A number that was passed is never given again.
bool proximaTera(const QString &numero)
{
    const qint64 proxima = numero.toLongLong();
    return Duplicatas::ProximoNumero(proxima) == proxima;
}

// To the authority "001" is the series "1"; the books and the voiding of numbers would take it for another one. Bills
// on paper may have a letter.
bool serieDoCtrc(const QString &serie) { return serie.size() < 2 || !serie.startsWith(u'0'); }
bool serieDoMdfe(const QString &serie) { return QString::number(serie.toUInt()) == serie && serie.size() <= 3; }

} // namespace

ListaMarcada &TfrmConfiguracao::lista(const QString &nome, const ListaMarcada::Fatos &fatos)
{
    return *m_listas.emplace_back(std::make_unique<ListaMarcada>(*this, nome, fatos));
}

void TfrmConfiguracao::montaGeral()
{
    CamposDaTabela geral(*this, Dados->tbConfig);
    geral.lista("COD_FILIAL", filiaisAtivas, "APELIDO");
    geral.escolhas(
        "TIPO_PESQUISA",
        {{"No início", "NO INICIO"}, {"Em qualquer parte", "QUALQUER PARTE"}, {"Palavra inteira", "PALAVRA COMPLETA"}});
    for (const char *acao : {"INCLUIR", "EDITAR", "SALVAR", "CANCELAR", "EXCLUIR", "PESQUISA", "IMPRIMIR"})
        geral.escolhas(QStringLiteral("ATALHO_") + acao, teclas());
    geral.escolhas("EMAIL_TIPO_AUTENTIC_USER_CONTRO", loginsDeEmail);
    geral.escolhas("CONSULTA_RECEITA_LOCAL",
                   {{"Receita Federal", "lcReceita_Federal"}, {"ReceitaWS", "lcReceitaWS"}, {"CNPJá", "lcCnpjJa"}});
    geral.escolhas("MODELO_ARQUIVO_SEGURADORA",
                   {"Tokio Marine (LAYOUT CITNET TXT)", "Planilha do Excel", {"Exporta XML", "Exporta Xml"}});
    geral.soLeitura("EM_MANUTENCAO DATA_ULTIMO_BKP"); // the program's own notes
    geral.obrigatorios("COD_FILIAL");                 // else every bill would be another branch's
    geral.pastas("PASTA_TEMPORARIA");

    tabGeral.section("Empresa").row(
        together(edtRegime.lists(Listas::Regimes(qrRegime), "DESCRICAO")
                     .bind(Dados->qrRegistro, "CODIGO_REGIME_TRIBUTACAO")
                     .label("Regime de tributação")
                     .columns(6)
                     .hint("As alíquotas de Cadastro, Transporte, Impostos não mudam com ele")
                     .onChange([this] {
                         if (Dados->qrRegistro.isModified("CODIGO_REGIME_TRIBUTACAO"))
                             edtRegimeDesde.setDate(PrimeiroDoMes(Clock::today()));
                     }),
                 btnRegimes
                     .action({}, "editar",
                             [this] {
                                 FormRegistry::open("TfrmCadRegimeTributacao");
                                 qrRegime.reopen();
                             })
                     .hint("Cadastro de regimes de tributação")),
        edtRegimeDesde.bind(Dados->qrRegistro, "REGIME_DESDE")
            .label("Vale desde")
            .hint("Os meses de antes ficam com o regime anterior. Vazio: vale para todos"));
    geral.monta(tabGeral, R"(
  COD_FILIAL
Pesquisa nos cadastros
  TIPO_PESQUISA ORDENAR_RGISTRO_PESQUISA
Teclas de atalho
  ATALHO_INCLUIR(Novo) ATALHO_EDITAR(Editar) ATALHO_SALVAR(Salvar) ATALHO_CANCELAR(Cancelar)
  ATALHO_EXCLUIR(Excluir) ATALHO_PESQUISA(Pesquisar) ATALHO_IMPRIMIR(Imprimir)
Pastas e cópias de segurança
  PASTA_TEMPORARIA
  CAMINHO_BACKUP DATA_ULTIMO_BKP CONTROLAR_BACKUP EM_MANUTENCAO
)");
    geral.monta(tabEmail, R"(
Conta da empresa
  EMAIL_HOST(Servidor SMTP) EMAIL_PORTA(Porta) EMAIL_SSL(SSL) EMAIIL_TLS(STARTTLS)
  EMAIL_LOGIN(Usuário) EMAIL_SENHA(Senha)
  EMAIL_REMETENTE_NOME EMAIL_REMENTENTE_EMAIL
Cópia dos e-mails enviados
  EMAIL_IMAP_HOST(Servidor IMAP) EMAIL_IMAP_PORTA(Porta) EMAIL_IMAP_ITENS_ENVIADO(Pasta)
Avisos aos usuários
  EMAIL_TIPO_AUTENTIC_USER_CONTRO(Autenticação) ENVIA_MAIL_INCLUSAO_USUARIO(Ao incluir o usuário)
    ENVIA_EMAIL_ALTERACAO_SENHA_USU(Ao trocar a senha)
Suporte
  EMAIL_SUPORTE(E-mail do suporte)
)");
    geral.monta(tabServicos, R"(
Consulta de CNPJ
  CONSULTA_RECEITA_LOCAL(Serviço) TOKEN_CONSULTA_RECEITA(Token)
    TIMEOUT_CONSULTA_RECEITA(Tempo limite em segundos) DIAS_CONSULTA_RECEITA_WS(Validade em dias)
Outros programas
  CAMINHO_SERVIDOR_UNIX MODELO_ARQUIVO_SEGURADORA
)");
}

void TfrmConfiguracao::montaClientes()
{
    CamposDaTabela cliente(*this, Dados->tbParametro_Cliente);
    cliente.lista("COD_STATUS_INICIAL", cadastro("STATUS_CLIENTE", "COD_STATUS"));
    cliente.lista("COD_TABELA", Listas::Tabelas);
    cliente.lista("COD_GRUPO_FATURAMENTO_PADRAO", cadastro("GRUPO_FATURAMENTO", "COD_GRUPO_FATURAMENTO"));
    cliente.monta(tabClientes, R"(
Cliente novo
  COD_STATUS_INICIAL COD_TABELA COD_GRUPO_FATURAMENTO_PADRAO
Dados obrigatórios
  NOME_FANTASIA_OBRIG(Nome fantasia) EMAIL_OBRIG(E-mail) TELE1_OBRIG(Telefone 1) TELE2_OBRIG(Telefone 2)
  CNAE_OBRIG(CNAE) TABELA_TRANS_OBRIG(Tabela de frete)
Dados obrigatórios do transporte
  CEP_TRANS_OBRIG(CEP) ENDERECO_TRANS_OBRIG(Endereço) NUMERO_TRANS_OBRIG(Número) COMPLEMENTO_TRANS_OBRIG(Complemento)
  BAIRRO_TRANSE_OBRIG(Bairro) CIDADE_TRANS_OBRIG(Cidade) ESTADO_TRANS_OBRIG(Estado) CONTATO_TRANS_OBRIG(Contato)
  HORARIO_FUNC_TRANS_OBRIG(Horário) OBS_TRANS_OBRIG(Observação)
Dados obrigatórios da cobrança
  CEP_COBRAN_OBRIG(CEP) ENDERECO_COBRAN_OBRIG(Endereço)
    NUMERO_COBRAN_OBRIG(Número) COMPLEMENTO_COBRAN_OBRIG(Complemento)
  BAIRRO_COBRAN_OBRIG(Bairro) CIDADE_COBRAN_OBRIG(Cidade) ESTADO_COBRAN_OBRIG(Estado) CONTATO_COBRAN_OBRIG(Contato)
  OBS_COBRAN_OBRIG(Observação)
)");
}

void TfrmConfiguracao::montaOperacoes()
{
    CamposDaTabela coleta(*this, Dados->tbParametro_Coleta), manifesto(*this, Dados->tbParametro_Manifesto);
    coleta.lista("COD_STATUS_COLETA", cadastro("COLETA_STATUS", "COD_STATUS_COLETA"));
    coleta.lista("COD_CFOP", Listas::Cfops, "NOME");
    coleta.lista("COD_ROTA", Listas::Rotas);
    coleta.lista("COD_IMPRESSORA", cadastro("IMPRESSORAS", "COD_IMPRESSORA", "NOME"), "NOME");
    coleta.escolhas("MODELO_IMPRESSAO_COLETA", preImpressos);
    coleta.confere("NUMERO", seguinteEstaLivre("COLETAS", "COD_COLETA"),
                   "A coleta seguinte a este número já existe. Informe o número da última coleta.");
    coleta.monta(tabColetas, R"(
Coleta nova
  COD_STATUS_COLETA(Situação) COD_CFOP COD_ROTA
  NUMERO(Número da última) ULTIMA_IMPRESSA(Última impressa) DIAS_REVER_CADASTRO MOSTRA_OBS_CLIENTE
Dados obrigatórios em toda coleta
  CFOP_OBRIGATORIO(CFOP) OBS_OBRIGATORIO(Observação)
Dados obrigatórios na coleta registrada pelo cadastro do cliente
  SOLICITANTE_OBRIGATORIO(Solicitante) DESTINATARIO_OBRIGATORIO(Destinatário)
    PESO_OBRIGATORIO(Peso) VOLUME_OBRIGATORIO(Volume)
  NOTA_FISCAL_OBRIGATORIO(Nota fiscal) DATA_NOTA_FISCAL_OBRIGATORIO(Data da nota fiscal)
    TIPO_MERCADORIA_OBRIGATORIO(Tipo de mercadoria)
Impressão
  MODELO_IMPRESSAO_COLETA(Modelo) COD_IMPRESSORA MARGEM_TOPO MARGEM_ESQUERDA
  IMPRIME_ACENTUADOS
)");
    manifesto.pastas("LOCAL_EXPORTA_XML");
    manifesto.obrigatorios("MODELO");
    manifesto.confere("SERIE", serieDoMdfe, "A série do MDF-e é um número de 0 a 999, sem zeros à esquerda.");
    manifesto.escolhas("HAMBIENTE", ambientes);
    manifesto.escolhas("TIPO_EMISSAO", {{"Normal", "NORMAL"}, {"Contingência", "CONTINGENCIA"}});
    manifesto.monta(tabManifesto, R"(
MDF-e
  MODELO SERIE HAMBIENTE TIPO_EMISSAO
  LOCAL_EXPORTA_XML(Pasta dos XMLs exportados para a seguradora)
Programa anterior
  ORIGEM_MANIFESTO_ANTIGO REDE UNIDADE
)");
}

void TfrmConfiguracao::montaCtrc()
{
    CamposDaTabela ctrc(*this, Dados->tbParametro_CTRC);
    ctrc.lista("COD_CFOP", Listas::Cfops, "NOME");
    ctrc.lista("COD_ROTA", Listas::Rotas);
    ctrc.lista("COD_TIPO_MERCADORIA", Listas::TiposMercadoria);
    ctrc.lista("ITEM_CTRC_PADRAO", Listas::ItensFrete);
    ctrc.lista("CNPJ_SEGURADORA_PADRAO", cadastro("SEGURADORA", "CNPJ", "RAZAO_SOCIAL"), "RAZAO_SOCIAL");
    for (const char *coluna : {"COD_IMPRESSORA", "COD_IMPRESSORA_RECEBIMENTO"})
        ctrc.lista(coluna, cadastro("IMPRESSORAS", "COD_IMPRESSORA", "NOME"), "NOME");
    ctrc.escolhas("CIF_FOB_PADRAO", {{"CIF", "C"}, {"FOB", "F"}});
    ctrc.escolhas("MODELO_IMPRESSAO_CTRC", QList<Choice>{{"Impressão CT-e", "Impressão CTe"}} + preImpressos);
    ctrc.escolhas("MODELO_CONTROLE_ENTREGA", {{"Padrão", ""}, "Modelo Ostavira"});
    ctrc.escolhas("HAMBIENTE_CTE", ambientes);
    ctrc.escolhas("TIPO_EMISSAO", {{"Normal", "teNormal"},
                                   {"FSDA", "teFSDA"},
                                   {"SVC-RS (AP, MS, MT, PE, RR, SP)", "teSVCRS"},
                                   {"SVC-SP (os outros estados)", "teSVCSP"}});

    ctrc.confere("NUMERO", seguinteEstaLivre("CTRC", "CODIGO"),
                 "O CTRC seguinte a este número já foi emitido. Informe o número do último CTRC emitido.");
    ctrc.confere("SERIE_CTRC", serieDoCtrc, "Informe a série sem zeros à esquerda.");

    const auto pagina = [&](const char *titulo, const char *texto) -> Page & {
        auto *page = new Page(this, titulo);
        ctrc.monta(*page, QString::fromUtf8(texto));
        pgCtrc.page(*page, titulo);
        return *page;
    };
    pagina("Emissão", R"(
Numeração
  MODELO_CTRC(Modelo) SERIE_CTRC(Série) NUMERO(Número do último)
    ULTIMO_RECEBIDO(Último recebimento)
CTRC novo
  COD_CFOP COD_ROTA COD_TIPO_MERCADORIA
  CNPJ_SEGURADORA_PADRAO ITEM_CTRC_PADRAO CIF_FOB_PADRAO(Frete)
  SEMPRE_IR_PARA_REDESPACHO
  MSG_PADRAO
Cliente e impostos
  DIAS_REVER_CADASTRO MOSTRA_OBS_CLIENTE MOSTRA_OBS_CLIENTE_CALCULO
  IMBUTIR_ICMS(Embutir ICMS no valor do cálculo do frete)
  ICMS_POR_REGIME_TRIBUTACAO(Calcular o imposto pela nova regra, olhando para o regime de tributação do tomador do frete)
)");
    Page &changes = pagina("Alterações", R"(
Bloqueios
  CTRC_MES_ANTERIOR_BLOQUEADO DIA_CTRC_MES_ANTERIOR_BLOQUEADO
  NAO_ALTERAR_CTRC_LIVRO TRAVAR_EMISSAO_FORA_DO_MES PERMITE_FORCAR_VALOR_TOTAL
Depois de emitido, podem ser alterados
  TIPO_MERCADORIA_APTO_ALTERACAO(Tipos de mercadoria) NOTAS_FISCAIS_APTO_ALTERACAO(Notas fiscais)
    ITEM_CALCULO_APTO_ALTERACAO(Itens do cálculo, nos de papel)
)");
    ListaMarcada &fields = lista(
        "grdCamposCtrc", {.todos = ColunasDe("CTRC"),
                          .tabela = "CTRC_CAMPOS_APTOS_CORRECAO",
                          .coluna = "NOME_CAMPO",
                          .inclui = "insert into CTRC_CAMPOS_APTOS_CORRECAO (CODIGO, NOME_CAMPO, DESCRICAO_CAMPO) "
                                    "values (:codigo, :chave, :descricao)"});
    ListaMarcada &users = lista(
        "grdUsuariosCtrc",
        {.todos = "select COD_USUARIO as CHAVE, NOME as DESCRICAO from USUARIO where UCTYPEREC = 'U' order by NOME",
         .tabela = "CTRC_USUARIO_APTO_ALTERACAO",
         .coluna = "COD_USUARIO",
         .inclui = "insert into CTRC_USUARIO_APTO_ALTERACAO (COD_USUARIO) values (:chave)"});
    changes.row(fields.grid.label("Campos que podem ser corrigidos"),
                users.grid.label("Usuários que alteram CTRCs transmitidos"));
    pagina("Impressão", R"(
CTRC
  MODELO_IMPRESSAO_CTRC COD_IMPRESSORA
  MARGEM_TOPO MARGEM_ESQUERDA IMPRIME_ACENTUADOS
Etiquetas e entregas
  COD_IMPRESSORA_RECEBIMENTO MODELO_CONTROLE_ENTREGA
)");
    pagina("CT-e", R"(
Receita
  HAMBIENTE_CTE TIPO_EMISSAO
  WS_MENSAGEM
E-mail dos documentos
  EMAIL_CTE_SMTP(Servidor SMTP) EMAIL_CTE_PORTA(Porta)
    EMAIL_CTE_CONEXAO_SEGURA(SSL) EMAIL_CTE_AUTENTICACAO_SEGURA(STARTTLS)
  EMAIL_CTE_USUARIO(Usuário) EMAIL_CTE_SENHA(Senha) EMAIL_CTE_EMAIL(E-mail do remetente)
  EMAIL_CTE_MENSAGEM(Mensagem)
)");
    tabCtrc.row(pgCtrc);
}

void TfrmConfiguracao::montaFaturamento()
{
    CamposDaTabela fatura(*this, Dados->tbParametroFaturamento);
    fatura.confere("NUM_DUPLICATA", proximaTera,
                   "A próxima duplicata não teria este número: já existe uma com ele, ou com um maior.");
    fatura.monta(tabFaturamento, R"(
Duplicatas
  NUM_DUPLICATA(Próximo número de duplicata e boleto) ULTIMA_DUPLICATA_IMPRESSA
    DIAS_NA_DATA_MEDIA(Dias somados à data média, sem dia no grupo)
  SEMPRE_REGISTRAR_ATENDIMENTO
Depois de enviada ao banco, é permitido
  ALTERAR_FORMA_FATURAMENTO(Alterar a forma de faturamento) INCLUIR_REMOVER_CTRC(Incluir e remover CTRCs)
)");
    ListaMarcada &fields = lista(
        "grdCamposDuplicata",
        {.todos = ColunasDe("DUPLICATA", Duplicatas::registradoNoBanco), // the others can always be changed, or never
         .tabela = "DUPLICATA_CAMPOS_ALTERACAO",
         .coluna = "NOME_CAMPO",
         .inclui = "insert into DUPLICATA_CAMPOS_ALTERACAO (CODIGO, NOME_CAMPO, DESCRICAO_CAMPO) "
                   "values (:codigo, :chave, :descricao)"});
    ListaMarcada &required = lista(
        "grdDadosCliente",
        {.todos = ColunasDe("CLIENTE"),
         .tabela = "FATURAMENTO_DADOS_CLIENTE_OBRIG",
         .coluna = "NOME_CAMPO",
         .inclui = "insert into FATURAMENTO_DADOS_CLIENTE_OBRIG (NOME_CAMPO, DESCRICAO) values (:chave, :descricao)"});
    tabFaturamento.row(fields.grid.label("Campos da duplicata que podem ser alterados"),
                       required.grid.label("Dados do cliente obrigatórios para faturar"));
}

void TfrmConfiguracao::montaFiliais()
{
    CamposDaTabela troca(*this, Dados->qrImportaExpotaDados);
    troca.pastas("CAMINHO_LOCAL_EXPORTACAO CAMINHO_LOCAL_IMPORTACAO");
    troca.monta(tabFiliais, R"(
Troca de dados entre as filiais
  EXPORTA_INSERT EXPORTA_UPDATE EXPORTA_DELETE
  EXPORTAR_PARA_TODAS_FILIAIS
Por FTP
  USA_FTP
  FTP_HOST(Servidor) FTP_USUARIO(Usuário) FTP_SENHA(Senha)
  FTP_PASTA_EXPORTACAO(Pasta de exportação) FTP_PASTA_IMPORTACAO(Pasta de importação)
Por pasta compartilhada
  CAMINHO_LOCAL_EXPORTACAO(Pasta de exportação) CAMINHO_LOCAL_IMPORTACAO(Pasta de importação)
)");
    ListaMarcada &branches =
        lista("grdFiliais",
              {.todos = "select COD_FILIAL as CHAVE, APELIDO as DESCRICAO from FILIAL order by APELIDO",
               .tabela = "INTEGRACAO_FILIAIS_EXPORTAR",
               .coluna = "COD_FILIAL",
               .inclui = "insert into INTEGRACAO_FILIAIS_EXPORTAR (CODIGO, COD_FILIAL) values (:codigo, :chave)"});
    ListaMarcada &tables =
        lista("grdTabelas", {.todos = TabelasCompartilhaveis,
                             .tabela = "INTEGRACAO_TABELAS_EXPORTAR",
                             .coluna = "NOME_TABELA",
                             .inclui = "insert into INTEGRACAO_TABELAS_EXPORTAR (NOME_TABELA) values (:chave)",
                             .auxiliar = true,
                             .exige = Troca::Acompanham});
    tabFiliais.row(branches.grid.label("Filiais que recebem os dados"),
                   tables.grid.label("Cadastros e lançamentos enviados"));
}
