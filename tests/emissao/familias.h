// The issued families behind one face, so that each case is written once and runs for both.
#pragma once

#include "base/clock.h"
#include "base/message.h"
#include "cte/componente.h"
#include "dfe/oficiais.h"
#include "dfe/pasta.h"
#include "mdfe/componente.h"
#include "sefaz/sefaz.h"

#include "../cte/exemplos.h"
#include "../mdfe/exemplos.h"

#include <gmock/gmock.h>

using enum TdfeTpEvento;

// One station of the carrier, with a component of its own.
class Estacao
{
public:
    struct Conteudo
    {
        int numero = 123, codigo = 10203040;
        bool mudado = false; // has a group more
        TdfeTipoEmissao emissao = {};
    };

    virtual ~Estacao() = default;
    virtual TEmissorDFe &componente() = 0;
    virtual TDocumentoEmitido &novo(const Conteudo &conteudo) = 0; // in place of those at hand
    virtual TDocumentoEmitido &carregar(const QString &arquivo) = 0;
    virtual bool mudado() = 0; // what the first one's model says
    virtual void mudar() = 0;
    virtual void evento(TdfeTpEvento tipo, const QString &texto) = 0; // teCancelamento, or one that can be repeated
    virtual TdfeTpEvento repetivel() = 0;
    virtual void impressorQueFalha() = 0;
};

class EstacaoDeCTe : public Estacao, cte::TBrCTeDACTEClass
{
public:
    cte::TBrCTe m_componente;

    TEmissorDFe &componente() override { return m_componente; }
    cte::Conhecimento &novo(const Conteudo &conteudo) override
    {
        m_componente.Conhecimentos.Clear();
        cte::TCTe &cte = m_componente.Conhecimentos.Add().CTe = simples();
        cte.ide.dhEmi = Clock::today().startOfDay();
        cte.ide.tpAmb = m_componente.Configuracoes.WebServices.Ambiente;
        cte.ide.nCT = conteudo.numero;
        cte.ide.cCT = conteudo.codigo;
        cte.ide.tpEmis = conteudo.emissao;
        cte.autXML.assign(conteudo.mudado, {"52998224725"});
        return m_componente.Conhecimentos[0];
    }
    cte::Conhecimento &carregar(const QString &arquivo) override
    {
        m_componente.Conhecimentos.Clear();
        m_componente.Conhecimentos.LoadFromFile(arquivo);
        return m_componente.Conhecimentos[0];
    }
    bool mudado() override { return !m_componente.Conhecimentos[0].CTe.autXML.empty(); }
    void mudar() override { m_componente.Conhecimentos[0].CTe.autXML.push_back({"52998224725"}); }
    void evento(TdfeTpEvento tipo, const QString &texto) override
    {
        m_componente.EventoCTe.Evento.clear();
        cte::TInfEvento &evento = m_componente.EventoCTe.Evento.emplace_back().InfEvento;
        evento.tpEvento = tipo;
        evento.dhEvento = Clock::now();
        evento.detEvento.xJust = texto;
        evento.detEvento.infCorrecao = {{"compl", "xObs", texto, 0}};
    }
    TdfeTpEvento repetivel() override { return teCCe; }
    void impressorQueFalha() override { m_componente.setDACTE(this); }

private:
    void ImprimirDACTe(const cte::TCTe *) override { throw std::runtime_error("Sem papel"); }
    void ImprimirDACTePDF(const cte::TCTe *) override {}
};

class EstacaoDeMDFe : public Estacao, mdfe::TBrMDFeDAMDFeClass
{
public:
    mdfe::TBrMDFe m_componente;

    TEmissorDFe &componente() override { return m_componente; }
    mdfe::Manifesto &novo(const Conteudo &conteudo) override
    {
        m_componente.Manifestos.Clear();
        mdfe::TMDFe &mdfe = m_componente.Manifestos.Add().MDFe = exemplos_mdfe::simples();
        mdfe.Ide.tpAmb = m_componente.Configuracoes.WebServices.Ambiente;
        mdfe.Ide.nMDF = conteudo.numero;
        mdfe.Ide.cMDF = conteudo.codigo;
        mdfe.Ide.tpEmis = conteudo.emissao;
        mdfe.autXML.assign(conteudo.mudado, {"52998224725"});
        return m_componente.Manifestos[0];
    }
    mdfe::Manifesto &carregar(const QString &arquivo) override
    {
        m_componente.Manifestos.Clear();
        m_componente.Manifestos.LoadFromFile(arquivo);
        return m_componente.Manifestos[0];
    }
    bool mudado() override { return !m_componente.Manifestos[0].MDFe.autXML.empty(); }
    void mudar() override { m_componente.Manifestos[0].MDFe.autXML.push_back({"52998224725"}); }
    void evento(TdfeTpEvento tipo, const QString &texto) override
    {
        m_componente.EventoMDFe.Evento.clear();
        mdfe::TInfEvento &evento = m_componente.EventoMDFe.Evento.emplace_back().InfEvento;
        evento.tpEvento = tipo;
        evento.dhEvento = Clock::now();
        evento.detEvento.xJust = evento.detEvento.xNome = texto;
        evento.detEvento.CPF = "52998224725";
    }
    TdfeTpEvento repetivel() override { return teInclusaoCondutor; }
    void impressorQueFalha() override { m_componente.setDAMDFE(this); }

private:
    void ImprimirDAMDFe(const mdfe::TMDFe *) override { throw std::runtime_error("Sem papel"); }
    void ImprimirDAMDFePDF(const mdfe::TMDFe *) override { m_arquivo = pdf("damdfe.pdf"); }
    void ImprimirEVENTO() override {}
    void ImprimirEVENTOPDF() override { m_arquivo = pdf("evento.pdf"); }
    static QString pdf(const char *nome)
    {
        Paths::writeWhole(Paths::real(nome), "%PDF");
        return Paths::real(nome);
    }
};

// A program folder and its authority. Pauses take no time.
class ComSefaz
{
protected:
    ComSefaz() { sefaz.confere = false; } // the samples' content is of their own time
    template <class Acao> static QString erroDe(Acao &&acao)
    {
        try {
            return acao() ? "" : "falso";
        } catch (const EBrDFeException &erro) {
            return erro.message();
        }
    }
    static QString lido(const QString &arquivo) { return TextoDoArquivo(arquivo); }

    // Passes where the official schemas are absent.
    static testing::AssertionResult oficial(const QString &xml, const QString &familia, const QString &esquema)
    {
        if (!QFileInfo(inSchemas(familia)).isDir()) return testing::AssertionSuccess();
        return valeNoOficial(xml, familia, esquema);
    }

    PastaDoPrograma pasta;
    const Clock::Fixed relogio{QFileInfo(pasta.arquivo("Autoridades.pem")).lastModified()}; // as files are dated
    Message::Script disse;
    Sefaz sefaz;
};

MATCHER_P(Diz, trecho, "") { return arg.contains(QString(trecho)); }
