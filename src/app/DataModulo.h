// The main data module: the connections of the program, the transaction that every window shares, and the queries that
// all of them read: settings, logged user, working branch, parameters. One object, `Dados`, for the whole run.
#pragma once

#include "app/Script.h"
#include "data/connection.h"
#include "data/query.h"

#include <memory>

class TUserControl;
struct IniConf;

class TDados : public QObject
{
    Q_OBJECT

public:
    TDados();
    ~TDados() override;

    // Finds and opens the databases and prepares everything below. False: the program has to end; the user knows why.
    bool DataModuleCreate();
    void AbreTabelas();
    // The working branch becomes that of the settings; false, and the first one, if closed.
    bool SelecionaFilialConfigurada();
    void DefineEnderecos(const IniConf &conf); // closes what is open elsewhere
    void AnunciaParametros();                  // to all stations, which read the settings anew
    bool ManutencaoPorAvisar();                // it has begun, and this run has not dealt with it yet
    void Desconecta();

    bool digitou_senha_manutencao = false; // this run has dealt with a maintenance notice

    // ---- Databases ----
    Connection IB_Frelvano;        // all business data
    Connection IB_Cep;             // postal codes; opened by the first query that needs it
    Connection IB_ConexaoAuxiliar; // audit trail, replication scripts, error log, sent mail
    Connection ConexaoUserControl; // the main database once more, for passwords and rights: never part of `transacao`
    Transaction &transacao = IB_Frelvano.transaction();

    Script script{IB_Frelvano}; // statements of one's own; those on shared tables go to the other branches
    Script script_auxiliar{IB_ConexaoAuxiliar}; // nothing of these does

    // ---- Open from the start ----
    Query tbConfig{IB_Frelvano};                   // CONFIGURACAO, one row
    Query qrRegistro{IB_Frelvano};                 // the company: CNPJ and tax regime
    Query tbParametro_CTRC{IB_Frelvano};           // bills of lading and CT-e, with the counter NUMERO
    Query tbParametro_Manifesto{IB_Frelvano};      // manifests
    Query tbParametroFaturamento{IB_Frelvano};     // duplicatas, with the counter NUM_DUPLICATA
    Query qrUsuario{IB_Frelvano};                  // all users; the current row is the logged one
    Query qrImpressoras{IB_Frelvano};              // printers
    Query qrFilial{IB_Frelvano};                   // the active branches; the current row is the working branch
    Query qrRelatorioNoSistema{IB_Frelvano};       // reports of the menu "Personalizados"
    Query qrTabelasExportacao{IB_ConexaoAuxiliar}; // tables whose changes go to the other branches

    // ---- Opened by the windows that need them ----
    Query tbParametro_Coleta{IB_Frelvano};  // collections, with the counter NUMERO
    Query tbParametro_Cliente{IB_Frelvano}; // which fields of a customer are required
    Query qrParamRelatorio{IB_Frelvano};    // the parameters that a stored report reads
    Query qrImportaExpotaDados{IB_Frelvano};
    Query qrDatasComemorativas{IB_Frelvano};        // :data, "25/12"
    Query qrVerifiquenciaSequenciaCTe{IB_Frelvano}; // :cod_filial, :DATA_INICIAL, :DATA_FINAL
    Query qrCep{IB_Cep};                            // :cep, :Rua, :Cidade, :UF
    Query qrPesquisaCidade{IB_Cep};

    // Login and rights: include app/UserControl.h.
    const std::unique_ptr<TUserControl> UserControl1;

private:
    void preparaPastas();
};

extern TDados *Dados;
