// Looks a customer up at the source of the settings, and lets the user choose what of it he takes.
#pragma once

#include "app/forms/TelaComum.h"
#include "customers/consulta/Fontes.h"
#include "data/memorytable.h"

#include <optional>

// `cliente` is the row as it is being typed; what the user leaves unticked comes back as it stands there. Nothing when
// he gives up or the source fails, and he is told why.
std::optional<DadosCadastrais> Realizar_Consulta(const DataSet &cliente);

// The registry page's captcha.
class TfrmBuscaDadosReceitaFederal : public TfrmTelaComum
{
public:
    explicit TfrmBuscaDadosReceitaFederal(const QString &cnpj); // fetches the first picture, or throws
    void BtGravarClick() override;

    DadosCadastrais Resultado;
    CONTROLS(Picture, imgCaptcha)
    CONTROLS(Edit, edtCaptcha)
    CONTROLS(Label, LabAtualizarCaptcha)

private:
    void AtualizaCaptcha();
    void Visita(const std::function<void()> &pedido);

    QString m_cnpj;
    std::stop_source m_desistencia;
    TBrConsultaCNPJ m_pagina;
};

// What was found beside what is registered; the rows that differ are ticked.
class TfrmConsulta_Dados_Cadastrais_Resultado : public TfrmTelaComum
{
public:
    explicit TfrmConsulta_Dados_Cadastrais_Resultado(const QString &titulo);
    void Inclui(const QString &descricao, const QString &consultado, const QString &atual);

    MemoryTable cdsConsulta;
    CONTROLS(Grid, grdConsulta)
    CONTROLS(Button, btnMarcarTodos, btnDesmarcarTodos, btnMarcarDivergentes)

private:
    void MarcaDivergentes();
};
