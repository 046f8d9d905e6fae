// One run of GeraArquivoSped. The tables of block 0 may list only what the other blocks use, so that block waits in
// memory until the entries and the towns are known; the bills, which are many, then pass straight into the file.
#pragma once

#include "fiscal/arquivos/ArquivoSped.h"
#include "sped/spedfiscal.h"

#include <QSet>

class EscritorSped
{
public:
    EscritorSped(const Periodo &periodo, bool retificadora, Geracao &geracao);
    void gera(const QString &arquivo, const Apuracao &apuracao);

private:
    // ---- ArquivoSped.cpp: the branch, its partners, its tax ----
    void empresa();
    void contador();
    void clientes();
    static QString colunasDoEndereco(const char *inicio); // for a query's list, under the names that these read:
    Sped::Registro0150 &participante(const Linhas &pessoa);
    void noBrasil(const Linhas &pessoa);
    void unidade(const QString &sigla);
    void valorAdicionado();
    void imposto(const Apuracao &apuracao);

    // ---- SpedDocumentos.cpp ----
    void entradas();
    void notaFiscal(const Linhas &nota, const QString &modelo, const QString &chave);
    void item(const Linhas &nota, const Linhas &item, int numero, Money valor, Money desconto);
    void conhecimentoRecebido(const Linhas &nota, const QString &modelo, const QString &chave);
    void conhecimentos();
    void conhecimento(const Linhas &ctrc);

    Sped::TBrSPEDFiscal sped;
    const Periodo m_periodo;
    const bool m_retificadora;
    Geracao &m_geracao;
    Linhas m_filial;
    QSet<QString> m_fornecedores;
    int m_conhecimentos = 0, m_itens = 0;
};
