// A carrier in which nothing coincides. In most of them a customer is billed where he receives, a branch stands where
// its routes begin, and agreement, bank and account are all number 1: whatever reads one for the other goes unseen.
// Here any two columns that may differ do.
#include "variado.h"

#include "app/DataModulo.h"

namespace {

// Another code for a register's row, and for whatever refers to it.
void renumera(const char *tabela, const char *chave, int de, int para)
{
    Connection &banco = Dados->IB_Frelvano;
    const QVariantMap codigos{{"de", de}, {"para", para}};
    const QString outras = banco
                               .value("select list(trim(F.RDB$FIELD_NAME)) from RDB$RELATION_FIELDS F "
                                      "where F.RDB$RELATION_NAME = :tabela and F.RDB$FIELD_NAME <> :chave",
                                      {{"tabela", tabela}, {"chave", chave}})
                               .toString();
    banco.execute(QStringLiteral("insert into %1 (%2, %3) select cast(:para as integer), %3 from %1 where %2 = :de")
                      .arg(tabela, chave, outras),
                  codigos);
    for (const DataRow &dela : banco.rows(
             "select trim(C.RDB$RELATION_NAME) as TABELA, trim(S.RDB$FIELD_NAME) as COLUNA "
             "from RDB$RELATION_CONSTRAINTS P "
             "join RDB$REF_CONSTRAINTS R on R.RDB$CONST_NAME_UQ = P.RDB$CONSTRAINT_NAME "
             "join RDB$RELATION_CONSTRAINTS C on C.RDB$CONSTRAINT_NAME = R.RDB$CONSTRAINT_NAME "
             "join RDB$INDEX_SEGMENTS S on S.RDB$INDEX_NAME = C.RDB$INDEX_NAME where P.RDB$RELATION_NAME = :tabela",
             {{"tabela", tabela}}))
        banco.execute(QStringLiteral("update %1 set %2 = :para where %2 = :de")
                          .arg(dela["TABELA"].toString(), dela["COLUNA"].toString()),
                      codigos);
    banco.execute(QStringLiteral("delete from %1 where %2 = :de").arg(tabela, chave), {{"de", de}});
}

const char *const diferencas[] = {
    // A branch stands outside the town from which its routes begin.
    "update FILIAL set CIDADE = 'VALINHOS', ENDERECO_CIDADE_IBGE = '3556206', CEP = '13270000' where COD_FILIAL = 1",
    "update FILIAL set CIDADE = 'SÃO JOSÉ DOS PINHAIS', ENDERECO_CIDADE_IBGE = '4125506', CEP = '83005000' "
    "where COD_FILIAL = 2",
    "insert into CONTABILIDADE (COD_CONTABILIDADE, FILIAL, RAZAO_SOCIAL, CNPJ, CPF, CRC, ENDERECO_LOGRADOURO, "
    "ENDERECO_NUMERO, ENDERECO_BAIRRO, ENDERECO_CIDADE, ENDERECO_CIDADE_IBGE, ENDERECO_CEP, ENDERECO_COD_UF, "
    "DATA_INICIO) values (7, 2, 'PINHEIRO CONTADORES', '90820012000155', '90061071072', 'PR654321', 'RUA DAS FLORES', "
    "'12', 'CENTRO', 'CURITIBA', '4106902', '80020000', 41, date '2024-01-01')",
    // Customers are billed in another state than that in which they receive, and have other prices and sellers.
    "update CLIENTE set NOMEFANTASIA = 'LOJAS ' || left(RAZAOSOCIAL, 20), "
    "EMAIL_PARA_CTE = 'cte@' || CNPJ || '.example', COD_FILIAL = 2, "
    "ENDERECO_COBRANCA_LOGRADOURO = 'AVENIDA DO ESCRITÓRIO', ENDERECO_COBRANCA_NUMERO = '9', "
    "ENDERECO_COBRANCA_COMPLEMENTO = 'SALA 41', ENDERECO_COBRANCA_BAIRRO = 'ABADIA', "
    "ENDERECO_COBRANCA_CIDADE = 'UBERABA', ENDERECO_COBRANCA_CIDADE_IBGE = '3170107', "
    "ENDERECO_COBRANCA_CEP = '38025000', ENDERECO_COBRANCA_COD_UF = 31 where TIPO_CADASTRO <> 'E'",
    "insert into VENDEDOR (CPF_VENDEDOR, COD_FILIAL, COD_SETOR, NOME, PERCENTUAL_COMISSAO) "
    "values ('90060070056', 2, 2, 'SÍLVIA ROCHA', 4)",
    "update CLIENTE set CPF_VENDEDOR = '90060070056' where CNPJ in ('90730003000173', '90740004000107')",
    "update CLIENTE set PERCENTUAL_COMISSAO = 1.5 where CNPJ = '90740004000107'",
    "update CLIENTE set COD_TABELA = 0 where CNPJ = '90740004000107'",
    "update CLIENTE set COD_ROTA_PADRAO = iif(COD_ROTA_PADRAO = 1, 4, 1)",
    "update DUPLICATA set ENDERECO_COBRANCA = 'AVENIDA DO ESCRITÓRIO 9 SALA 41', BAIRRO_COBRANCA = 'ABADIA', "
    "CIDADE_COBRANCA = 'UBERABA', CEP_COBRANCA = '38025000', UF_COBRANCA = 'MG'",
    // A trailer isn't his who owns the lorry.
    "insert into PROPRIETARIO_VEICULO (CPF, COD_FILIAL_DE_TRABALHO, NOME, ENDERECO_CIDADE, COD_UF, NUM_DEPENDETES) "
    "values ('90061071072', 2, 'HELENA PRADO', 'LONDRINA', 41, 3)",
    "update VEICULO set CPF_PROPRIETARIO = '90061071072', RNTRC = '90061071' where PLACA = 'SRC1A03'",
    "update MOTORISTA set CNH = reverse(CPF), COD_FILIAL_TRABALHO = 2",
    // The bank knows the carrier by one account and pays into another.
    "update CONVENIO_COBRANCA set AGENCIA = '4321', AGENCIA_DV = '5', CONTA = '0098765', CONTA_DV = '1', "
    "COD_CEDENTE = '7654321'",
    "insert into CONVENIO_COBRANCA (COD_CONVENIO, COD_BANCO, COD_CONTA_BANCARIA, STATUS, NUMERO_CONVENIO, AGENCIA, "
    "AGENCIA_DV, CONTA, CONTA_DV, COD_CEDENTE, CARTEIRA, CARTEIRA_MODALIDADE, TIPO_CARTEIRA, LOCAL_PAGAMENTO, "
    "INSTRUCAO, MULTA_VALOR, JUROS_VALOR, PADRAO_ARQUIVO_REMESSA, PADRAO_ARQUIVO_RETORNO, "
    "LOCAL_ARQ_REMESSA, LOCAL_ARQ_RETORNO, "
    "NUM_ULTIMA_REMESSA, GERA_REMESSA, VERSAO_ARQUIVO, VERSAO_LOTE, DESCRICAO) "
    "select 32, COD_BANCO, COD_CONTA_BANCARIA, STATUS, '7171717', '8765', '4', '0011223', '7', '8181818', CARTEIRA, "
    "'027', TIPO_CARTEIRA, LOCAL_PAGAMENTO, INSTRUCAO, MULTA_VALOR, JUROS_VALOR, PADRAO_ARQUIVO_REMESSA, "
    "PADRAO_ARQUIVO_RETORNO, LOCAL_ARQ_REMESSA, LOCAL_ARQ_RETORNO, 40, GERA_REMESSA, VERSAO_ARQUIVO, VERSAO_LOTE, "
    "'COBRANÇA DO COMÉRCIO' from CONVENIO_COBRANCA",
    "update GRUPO_FATURAMENTO set COD_CONVENIO_COBRANCA = 32 where COD_GRUPO_FATURAMENTO = 2",
    "update PARAMETROS_FATURAMENTO set NUM_DUPLICATA = 7000", "update PARAMETROS_COLETA set NUMERO = 8000"};

} // namespace

void Variado::separaTudo()
{
    for (const char *diferenca : diferencas) Dados->IB_Frelvano.execute(QString::fromUtf8(diferenca));
    renumera("CONVENIO_COBRANCA", "COD_CONVENIO", 1, 31);
    renumera("CONTA_BANCARIA", "COD_CONTA_BANCARIA", std::exchange(movimento, 41), 41);
    renumera("CONTA_BANCARIA", "COD_CONTA_BANCARIA", std::exchange(caixa, 42), 42);
    renumera("TABELA", "COD_TABELA", 1, 51);
    for (const char *parte : {"REMETENTE", "DESTINATARIO", "CONSIGNATARIO", "REDESPACHO"})
        Dados->IB_Frelvano.execute(
            QStringLiteral("update CTRC_DADOS_IMPRESSOS set %1_TABELA = 51 where %1_TABELA = 1").arg(parte));
    for (const qint64 grupo : numeros("select COD_GRUPO_FATURAMENTO from GRUPO_FATURAMENTO"))
        renumera("GRUPO_FATURAMENTO", "COD_GRUPO_FATURAMENTO", int(grupo), int(60 + grupo));
    for (const qint64 lugar : numeros("select COD_DESTINO from DESTINO"))
        renumera("DESTINO", "COD_DESTINO", int(lugar), int(200 + lugar));
    for (Query *tabela : {&Dados->qrFilial, &Dados->tbParametroFaturamento}) tabela->reopen();
    Dados->SelecionaFilialConfigurada();
}

void Variado::trabalhaNa(int filial)
{
    Escritorio::trabalhaNa(filial);
    contaDaqui();
}

// Its branches have had databases of their own, in which each counts its bills from 1.
void Variado::contaDaqui()
{
    const qint64 aqui = Dados->qrFilial.integer("COD_FILIAL");
    if (!m_nadaCoincide || m_contando == aqui || m_contando == 0) return;
    m_contadores[m_contando] = consulta("select NUMERO from PARAMETROS_CTRC").toInt();
    Dados->IB_Frelvano.execute("update PARAMETROS_CTRC set NUMERO = :numero", {{"numero", m_contadores[aqui]}});
    Dados->tbParametro_CTRC.reopen();
    m_contando = aqui;
}

void Variado::contaPorTodas()
{
    m_contando = 0;
    Dados->IB_Frelvano.execute("update PARAMETROS_CTRC set NUMERO = (select max(CODIGO) from CTRC)");
    Dados->tbParametro_CTRC.reopen();
}

// The nota is some days old, its sender has moved since, or the goods go to another town than that of who buys them.
void Variado::difere(Carga &carga)
{
    NotaDeTeste &nota = carga.nota;
    nota.emissao = nota.emissao.addDays(-sorteia(0, 6));
    if (umaEm(5)) nota.emitente.nro = QString::number(sorteia(1, 999));
    if (nota.destinatario.UF == u"SP" && umaEm(3)) nota.entrega = "3518800";
}
