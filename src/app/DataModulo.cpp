#include "app/DataModulo.h"

#include "app/FaixaDeCodigos.h"
#include "app/IniConf.h"
#include "app/Registros.h"
#include "app/RotinasSistema.h"
#include "app/UserControl.h"
#include "app/inicio/Atualizacao.h"
#include "app/inicio/DefineBD.h"
#include "app/inicio/Manutencao.h"
#include "base/paths.h"
#include "base/secret.h"
#include "base/settings.h"
#include "data/catalog.h"

#include <QDir>
#include <QRegularExpression>
#include <QStandardPaths>

#include <stdexcept>

TDados *Dados = nullptr;

namespace {

constexpr auto semAcesso = "Não foi possível configurar o acesso à base de dados do sistema.\r"
                           "Execute o sistema novamente e verifique se os dados estão corretos.\r"
                           "Se necessário, entre em contato com a equipe de desenvolvimento do\rsistema.";

constexpr auto semAuxiliar =
    "Ocorreu um erro sério.\r\n\r\nNão foi possível realizar a conexão\r\n"
    "com o banco de dados auxiliar.\r\n\r\nVerifique se o arquivo \"FRELVANO AUXILIAR.FDB\"\r\n"
    "está na pasta do banco de dados.\r\n\r\nSem este arquivo, infelizmente, o sistema não vai funcionar.";

void defaults(Query &query, const QVariant &value, const QString &columns)
{
    for (const QString &column : columns.split(u' ')) query.column(column).defaultValue = value;
}

void labels(Query &query, std::initializer_list<std::pair<const char *, const char *>> texts)
{
    for (const auto &[column, label] : texts) query.column(QLatin1String(column)).label = QString::fromUtf8(label);
}

// Passwords and tokens never reach the database in clear, those of older installations from their next save on.
void encryptSecrets(DataSet &row)
{
    if (!row.isEditing()) return;
    for (const Column &column : row.columns())
        if (Registros::ColunaSecreta(column.table, column.name))
            row.set(column.name, Secret::encrypt(row.string(column.name)));
}

// The data model calls what is alike by the same name.
void standardLooks(Column &column)
{
    static const QRegularExpression codes(
        "CHAVE(?!_TABELA)|RNTRC|CIOT|^VALE_PEDAGIO_COMPROVANTE$|^NCM$|^CNH$|^NUMERO_CONVENIO$");
    static const struct
    {
        QRegularExpression name;
        const char *mask;
    } masks[] = {
        {QRegularExpression("(^|_)(CNPJ|CPF)(_|$)"),
         "999\\.999\\.999\\-99;0|999999999999;0|99\\.999\\.999\\/9999\\-99;0"},
        {QRegularExpression("(^|_)CEP(_|$)"), "99999\\-999;0"},
        {QRegularExpression("(^|_)(TELE|FONE|TELEFONE|FAX)\\d?$"), "(99)9999\\-9999;0|(99)99999\\-9999;0"},
    };
    if (column.type != Column::Type::Text || column.flag) return;
    if (column.name == u"EMAIL") column.letters = Column::Case::Lower;
    for (const auto &[name, mask] : masks)
        if (name.match(column.name).hasMatch()) column.editMask = QString::fromLatin1(mask);
    if (codes.match(column.name).hasMatch()) column.digits = Column::Digits::Code;
    if (column.table == u"NOTAS_FISCAIS_CTRC" && (column.name == u"NUM_NOTA" || column.name == u"SERIE"))
        column.digits = Column::Digits::Number;
}

// A failure is told, and the program starts with what there is.
void tellingFailure(const std::function<void()> &step)
{
    try {
        step();
    } catch (const std::exception &error) {
        Message::error(QString::fromUtf8(error.what()));
    }
}

bool makeFolder(const QString &path) { return QDir().mkpath(path) && QFileInfo(path).isWritable(); }

} // namespace

TDados::TDados() : UserControl1(std::make_unique<TUserControl>(ConexaoUserControl))
{
    Dados = this;
    DataSet::setStandardLooks(standardLooks);

    tbConfig.select("SELECT * FROM CONFIGURACAO").key("COD_CONFIG").editable();
    qrUsuario.select("SELECT USUARIO.* FROM USUARIO").key("COD_USUARIO");
    qrFilial
        .select("SELECT FILIAL.*, UF.DESCRICAO AS UF FROM FILIAL LEFT JOIN UF ON UF.COD_UF = FILIAL.COD_UF "
                "where FILIAL.status = 'T'")
        .key("COD_FILIAL")
        .orderedBy("COD_FILIAL", "Código")
        .orderedBy("CNPJ")
        .orderedBy("APELIDO", "Apelido")
        .orderedBy("RAZAO_SOCIAL", "Razão Social")
        .orderedBy("RESPONSAVEL", "Responsável")
        .orderedBy("TELEFONE1", "Telefone")
        .orderedBy("CIDADE", "Cidade")
        .orderedBy("UF");
    qrRegistro.select("SELECT * FROM REGISTRO").key("CNPJ").editable();
    qrImpressoras.select("SELECT IMPRESSORAS.* FROM IMPRESSORAS");

    // ---- Parameters: one row each ----
    tbParametro_CTRC.select("SELECT PARAMETROS_CTRC.* FROM PARAMETROS_CTRC").key("CODIGO_PARAMETRO_CTRC").editable();
    tbParametro_Coleta.select("SELECT PARAMETROS_COLETA.* FROM PARAMETROS_COLETA")
        .key("CODIGO_PARAMETRO_COLETA")
        .editable();
    tbParametro_Cliente.select("SELECT PARAMENTROS_CLIENTE.* FROM PARAMENTROS_CLIENTE")
        .key("COD_PARAMETRO_CLIENTE")
        .orderedBy("COD_PARAMETRO_CLIENTE")
        .orderedBy("EXPORTADO")
        .orderedBy("COD_STATUS_INICIAL")
        .editable();
    tbParametroFaturamento.select("SELECT * FROM PARAMETROS_FATURAMENTO").key("COD_PARAMETRO_FATURAMENTO").editable();
    tbParametro_Manifesto.select("SELECT * FROM PARAMETROS_MANIFESTO").key("COD_PARAMETRO_MANIFESTO").editable();
    qrImportaExpotaDados.select("SELECT CONFIG_IMPORTACAO_EXPORTACAO.* FROM CONFIG_IMPORTACAO_EXPORTACAO")
        .key("CODIGO")
        .editable();
    defaults(tbParametro_CTRC, 1, "CODIGO_PARAMETRO_CTRC");
    defaults(tbParametro_Coleta, 1, "CODIGO_PARAMETRO_COLETA");
    defaults(tbParametro_Coleta, "T",
             "PESO_OBRIGATORIO VOLUME_OBRIGATORIO NOTA_FISCAL_OBRIGATORIO DATA_NOTA_FISCAL_OBRIGATORIO "
             "SOLICITANTE_OBRIGATORIO DESTINATARIO_OBRIGATORIO TIPO_MERCADORIA_OBRIGATORIO CFOP_OBRIGATORIO "
             "OBS_OBRIGATORIO");
    defaults(tbParametro_Cliente, 1, "COD_PARAMETRO_CLIENTE");
    defaults(tbParametro_Cliente, "F",
             "CEP_TRANS_OBRIG ENDERECO_TRANS_OBRIG NUMERO_TRANS_OBRIG COMPLEMENTO_TRANS_OBRIG BAIRRO_TRANSE_OBRIG "
             "CIDADE_TRANS_OBRIG ESTADO_TRANS_OBRIG CONTATO_TRANS_OBRIG TABELA_TRANS_OBRIG MAPA_TRANS_OBRIG "
             "HORARIO_FUNC_TRANS_OBRIG OBS_TRANS_OBRIG CEP_COBRAN_OBRIG NUMERO_COBRAN_OBRIG COMPLEMENTO_COBRAN_OBRIG "
             "BAIRRO_COBRAN_OBRIG CIDADE_COBRAN_OBRIG ESTADO_COBRAN_OBRIG CONTATO_COBRAN_OBRIG OBS_COBRAN_OBRIG "
             "ENDERECO_COBRAN_OBRIG NOME_FANTASIA_OBRIG EMAIL_OBRIG TELE1_OBRIG TELE2_OBRIG CNAE_OBRIG EXPORTADO");
    defaults(qrImportaExpotaDados, 1, "CODIGO");

    // ---- Reports ----
    qrRelatorioNoSistema.select("SELECT RELATORIO_SISTEMA.* from RELATORIO_SISTEMA")
        .key("COD_RELATORIO_SISTEMA")
        .editable();
    defaults(qrRelatorioNoSistema, "F",
             "DESCRICAO1 DESCRICAO2 DESCRICAO3 DATA1 DATA2 DATA3 HORA1 HORA2 HORA3 INTEIRO1 INTEIRO2 INTEIRO3 "
             "VALOR1_R$ VALOR2_R$ VALOR3_R$");
    qrParamRelatorio.select("SELECT PARAMETRO_RELATORIO.* FROM PARAMETRO_RELATORIO").editable();

    // ---- Synchronisation between branches ----
    qrTabelasExportacao.select("select NOME_TABELA from INTEGRACAO_TABELAS_EXPORTAR order by NOME_TABELA");

    // ---- Lists ----
    qrDatasComemorativas.select("SELECT first 3 * FROM DATAS_COMEMORATIVAS where data = :data").key("CODIGO");
    qrVerifiquenciaSequenciaCTe.select(
        "select N.NUMERO from (select min(CODIGO) MENOR, max(CODIGO) MAIOR from CTRC "
        "where COD_FILIAL = :cod_filial and DATA_EMISSAO between :DATA_INICIAL and :DATA_FINAL) B "
        "left join NUMEROS_DA_FILIAL(:cod_filial, B.MENOR, B.MAIOR) N on true "
        "where N.NUMERO is not null "
        "and not exists (select 1 from CTRC C where C.COD_FILIAL = :cod_filial and C.CODIGO = N.NUMERO) "
        "and not exists (select 1 from CTRC_PULADOS P where P.CODIGO = N.NUMERO)");

    // ---- Postal codes ----
    qrCep.select("SELECT * FROM V_CEP(:cep, :Rua, :Cidade, :UF)");
    labels(qrCep, {{"CEP", "CEP"},
                   {"RUA", "Rua"},
                   {"BAIRRO", "Bairro"},
                   {"CIDADE", "Cidade"},
                   {"UF", "UF"},
                   {"TIPO", "Tipo"},
                   {"COMENTARIO", "Complem."},
                   {"COD_UF_IBGE", "UF IBGE"},
                   {"COD_CIDADE_IBGE", "Cidade IBGE"}});
    qrCep.column("CEP").editMask = "99999-999;0";
    // What lies abroad has a code, too, and nobody knows it by heart.
    qrPesquisaCidade
        .select("select LOC_NU, LOC_NO, UFE_SG, MUN_NU from (select LOC_NU, LOC_NO, UFE_SG, MUN_NU "
                "from LOG_LOCALIDADE union all select 9999999, 'EXTERIOR', 'EX', '9999999' "
                "from RDB$DATABASE)")
        .key("LOC_NU")
        .orderedBy("LOC_NO", "Cidade")
        .orderedBy("UFE_SG", "UF")
        .orderedBy("MUN_NU", "IBGE");

    for (Query *query : {&tbConfig, &tbParametro_CTRC, &qrImportaExpotaDados})
        query->beforeWrite.push_back(encryptSecrets);

    Registros::Replica(script, IB_Frelvano);
    Registros::Replica(qrRegistro); // the tax regime is the company's, though it stands among each branch's settings
}

TDados::~TDados() { Dados = nullptr; }

bool TDados::DataModuleCreate()
{
    tellingFailure(Settings::prepare);
    if (!IniConf::existe()) {
        if (TFrDefineBD().exec() != QDialog::Accepted) Message::error(semAcesso);
        return false;
    }
    DefineEnderecos(IniConf::le());
    if (!RetomaRestauracao()) return false;

    try {
        IB_Frelvano.open();
        if (ManutencaoPorAvisar()) {
            IB_Frelvano.close();
            if (!TfrmManutencao::PedeCodigoAoIniciar()) return false;
            digitou_senha_manutencao = true;
            IB_Frelvano.open();
        }
    } catch (const DatabaseError &error) {
        TFrDefineBD(error.message()).exec();
        return false;
    }
    try {
        IB_ConexaoAuxiliar.open();
    } catch (const DatabaseError &error) {
        Desconecta(); // it may be that somebody restores them, and waits for that
        Message::warning(semAuxiliar + ("\r\n\r\n" + error.message()));
        return false;
    }
    if (!AtualizaBancos()) return false;
    // Without these nobody could work: what is entered would belong to no branch.
    try {
        AbreTabelas();
    } catch (const DatabaseError &error) {
        Message::error(error.message() + "\n\nO sistema não pode trabalhar sem estes dados. Abra-o novamente.");
        return false;
    }
    tellingFailure([this] { preparaPastas(); });
    return true;
}

void TDados::AnunciaParametros() { IB_Frelvano.execute("execute block as begin post_event 'PARAMETROS'; end"); }

// Not through tbConfig: somebody may be in the middle of changing the settings.
bool TDados::ManutencaoPorAvisar()
{
    return !digitou_senha_manutencao && IB_Frelvano.value("select EM_MANUTENCAO from CONFIGURACAO") == "T";
}

void TDados::DefineEnderecos(const IniConf &conf)
{
    Desconecta();
    IB_Frelvano.setAddress(conf.principal());
    IB_Cep.setAddress(conf.postal());
    IB_ConexaoAuxiliar.setAddress(conf.auxiliar());
    ConexaoUserControl.setAddress(conf.principal());
}

void TDados::AbreTabelas()
{
    const QList<Query *> tables{
        &tbConfig,  &qrRegistro,    &tbParametro_CTRC, &tbParametro_Manifesto, &tbParametroFaturamento,
        &qrUsuario, &qrImpressoras, &qrFilial,         &qrRelatorioNoSistema};
    QStringList names;
    for (const Query *query : tables) names << query->table();
    Catalog::learn(IB_Frelvano, names);
    for (Query *query : tables) query->open();
    qrTabelasExportacao.open();
    SelecionaFilialConfigurada();
    if (!qrTabelasExportacao.isEmpty()) FaixaDeCodigos::PassaSequencias();
}

bool TDados::SelecionaFilialConfigurada()
{
    if (qrFilial.locate("COD_FILIAL", tbConfig.value("COD_FILIAL"))) return true;
    qrFilial.first();
    return false;
}

// Each computer has its own folder below the configured one. Where nobody chose that, it is the first station's, or
// that of an installation which has moved since: all take their own.
void TDados::preparaPastas()
{
    const QString own = PastaSistema() + QStringLiteral("TMP\\");
    const QString stored = tbConfig.isActive() ? tbConfig.string("PASTA_TEMPORARIA") : QString();
    const auto below = [](const QString &folder) { return Paths::real(folder + u'/' + NomeComputador() + u'/'); };
    const bool chosen = !stored.isEmpty() && !stored.endsWith(u"/TMP\\");
    const QString wanted = below(chosen ? stored : own);
    const QString cache = QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation) + "/frelvano/TMP";
    for (const QString &folder : {wanted, below(own), below(cache)}) {
        PastaTemporaria = folder;
        if (makeFolder(folder)) break;
    }
    PastaRetornos = Paths::real(PastaSistema() + QStringLiteral("Processamento de Retornos/"));

    for (const QString &folder : {chosen ? wanted : PastaTemporaria, PastaRetornos})
        if (!QDir().mkpath(folder)) Message::error("Não foi possível criar a pasta " + folder);
    if (tbConfig.isActive() && stored.isEmpty()) {
        tbConfig.edit();
        tbConfig.set("PASTA_TEMPORARIA", own);
        tbConfig.post();
    }
}

void TDados::Desconecta()
{
    for (Connection *connection : {&IB_Frelvano, &IB_Cep, &IB_ConexaoAuxiliar, &ConexaoUserControl})
        connection->close();
}
