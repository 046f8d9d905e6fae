// A CT-e component as the program sets it up, in a program folder of its own.
#pragma once

#include "cte/componente.h"

#include "../dfe/pasta.h"
#include "esquemas.h"
#include "exemplos.h"

#include <QDir>

class Componente : public testing::Test
{
protected:
    Componente() { configurar(m_cte); }

    static void configurar(cte::TBrCTe &cte)
    {
        cte.Configuracoes.Certificados.DadosPFX = Autoridade::pfxDaEmpresa();
        cte.Configuracoes.Certificados.Senha = QString("1234");
        cte.Configuracoes.Geral.setSSLLib(TSSLLib::libOpenSSL);
        cte.Configuracoes.Arquivos.setPathSalvar("cte\\GERADOS\\");
        cte.Configuracoes.Arquivos.PathEvento = "cte\\CCe\\";
        cte.Configuracoes.Arquivos.setPathSchemas(pastaDosEsquemas());
    }

    cte::Conhecimento &novo(const char *nome, int numero = 123) { return novo(m_cte, nome, numero); }
    static cte::Conhecimento &novo(cte::TBrCTe &cte, const char *nome, int numero = 123)
    {
        cte::Conhecimento &conhecimento = cte.Conhecimentos.Add();
        const auto ambiente = conhecimento.CTe.ide.tpAmb;
        conhecimento.CTe = exemplo(nome);
        conhecimento.CTe.ide.tpAmb = ambiente;
        conhecimento.CTe.ide.nCT = numero;
        conhecimento.CTe.signature = {};
        conhecimento.CTe.infCTeSupl = {};
        return conhecimento;
    }

    QStringList arquivos(const char *pasta) const
    {
        return QDir(m_pasta.arquivo(pasta)).entryList(QDir::Files, QDir::Name);
    }

    PastaDoPrograma m_pasta;
    cte::TBrCTe m_cte;
};
