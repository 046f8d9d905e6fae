// The data sets that a template reads a document from: a list of names, each with the function that fills it.
// Templates that carriers have know these names and those of the fields: add, never rename.
//
//     ConjuntosDeDados<TMDFe, Impressor> dados{{"Emitente", Emitente}, {"Percurso", Percurso}};
//     dados.anexar(relatorio);
//     dados.carregar(mdfe, impressor);          // for each document
//
// Like impresso.h it stands in its header: dfe itself doesn't link the report engine.
#pragma once

#include "dfe/chave.h"
#include "dfe/conversao.h"
#include "report/filledtable.h"
#include "report/report.h"

#include <list>

template <class... Fontes> class ConjuntosDeDados
{
public:
    using Carga = void(FilledTable &tabela, const Fontes &...fontes);

    ConjuntosDeDados(std::initializer_list<std::pair<const char *, Carga *>> conjuntos)
    {
        for (const auto &[nome, carga] : conjuntos) m_conjuntos.emplace_back(nome, carga);
    }

    void anexar(Report &relatorio)
    {
        for (Conjunto &conjunto : m_conjuntos) relatorio.data(QLatin1String(conjunto.nome), conjunto.tabela);
    }
    void carregar(const Fontes &...fontes)
    {
        for (Conjunto &conjunto : m_conjuntos)
            conjunto.tabela.fill([&] { conjunto.carga(conjunto.tabela, fontes...); });
    }
    const FilledTable &operator[](const char *nome) const
    {
        for (const Conjunto &conjunto : m_conjuntos)
            if (qstrcmp(conjunto.nome, nome) == 0) return conjunto.tabela;
        throw std::out_of_range(nome);
    }

private:
    struct Conjunto
    {
        Conjunto(const char *nome, Carga *carga) : nome(nome), carga(carga) {}
        const char *nome;
        Carga *carga;
        FilledTable tabela;
    };
    std::list<Conjunto> m_conjuntos;
};

namespace Impresso {

// What every event sheet shows, whatever the family and the kind of event.
struct Evento
{
    QString titulo, chave;
    int cOrgao = 0;
    TdfeTipoAmbiente tpAmb = {};
    QDateTime dhEvento;
    QString tipo, descricao;
    int nSeqEvento = 0;
    QString versao;
    int cStat = 0; // from here on the authority's answer
    QString xMotivo, nProt;
    QDateTime dhRegEvento;
};

// The first fields of a row of "Eventos"; the family's details follow.
inline void campos(FilledTable &t, const Evento &evento)
{
    const QString &chave = evento.chave;
    const bool producao = evento.tpAmb == TdfeTipoAmbiente::taProducao;
    t.text("DescricaoTipoEvento", 150, evento.titulo);
    t.text("Modelo", 2, chave.mid(20, 2));
    t.text("Serie", 3, chave.mid(22, 3));
    t.text("Numero", 9, chave.mid(25, 9));
    t.text("MesAno", 5, chave.mid(4, 2) + u'/' + chave.mid(2, 2));
    t.text("Barras", 44, chave);
    t.text("ChaveAcesso", 60, ChaveAcessoEmGrupos(chave));
    t.number("cOrgao", evento.cOrgao);
    t.text("tpAmb", 100, producao ? "PRODUÇÃO" : "HOMOLOGAÇÃO - SEM VALOR FISCAL");
    t.moment("dhEvento", evento.dhEvento);
    t.text("TipoEvento", 6, evento.tipo);
    t.text("DescEvento", 100, evento.descricao);
    t.number("nSeqEvento", evento.nSeqEvento);
    t.text("versaoEvento", 10, evento.versao);
    t.number("cStat", evento.cStat);
    t.text("xMotivo", 100, evento.xMotivo);
    t.text("nProt", 20, evento.nProt);
    t.moment("dhRegEvento", evento.dhRegEvento);
}

} // namespace Impresso
