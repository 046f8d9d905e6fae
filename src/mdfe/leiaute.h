// The published layout of the MDF-e, versions 1.00 and 3.00: every group and field once, in the order in which it
// stands in the document. It serves the writer and the reader (dfe/leiaute.h tells how).
#pragma once

#include "dfe/leiautedfe.h"
#include "mdfe/modelo.h"

namespace mdfe {

// The payments of the freight, which the payment events carry too.
class LeiauteDePagamentos : public LeiauteDFe
{
public:
    using LeiauteDFe::LeiauteDFe;

protected:
    void infPag(TinfPagCollection &pagamentos);
    // A party by its CNPJ or CPF, or by the identification that it has abroad.
    template <class Parte> void parte(QAnyStringView idCNPJ, QAnyStringView idCPF, Parte &parte, QAnyStringView fora)
    {
        campo(tcStr, "#", "xNome", 2, 60, 0, parte.xNome, "Razão Social ou Nome");
        campo(tcStr, "#", "idEstrangeiro", 2, 20, 0, parte.idEstrangeiro, fora);
        if (parte.idEstrangeiro.isEmpty()) cnpjCpf(idCNPJ, idCPF, parte.CNPJCPF);
    }
    void infPrazo(TInfPrazoCollection &parcelas);
    void infBanc(TinfBanc &banco);
};

class LeiauteMDFe : public LeiauteDePagamentos
{
public:
    LeiauteMDFe(TGerador &gerador, const OpcoesDocumento &opcoes, TMDFe &mdfe)
        : LeiauteDePagamentos(gerador, opcoes), MDFe(mdfe)
    {
    }
    LeiauteMDFe(TLeitor &leitor, TMDFe &mdfe) : LeiauteDePagamentos(leitor, "infMDFe"), MDFe(mdfe) {}

    void infMDFe(); // what stands inside it

private:
    // leiaute.cpp: identification, issuer, the documents carried, insurance, totals
    void ide();
    void emitente();
    void infDoc();
    void conhecimentos(TinfMunDescargaCollectionItem &municipio);
    void notas(TinfMunDescargaCollectionItem &municipio);
    void manifestos(TinfMunDescargaCollectionItem &municipio);
    template <class Documento> void carga(Documento &documento, QAnyStringView idDoLimite);
    void seg();
    void averbacoes(TAverCollection &averbacoes);
    void prodPred();
    void local(const char *tag, TinfLocal &local);
    void tot();
    void infAdic();

    // leiaute_rodo.cpp
    void rodo();
    void infANTT();
    void valePed(TvalePed &vales);
    void veicTracao();
    void veicReboque();
    void prop(QAnyStringView idGrupo, int id, Tprop &dono);
    void rntrc(QAnyStringView id, int ocorrencias, QString &valor);
    void ufDoVeiculo(QAnyStringView id, QString &valor);

    // leiaute_modal.cpp: the other modes of transport
    void infModal();
    void aereo();
    void aquav();
    void listasDoAquav();
    void ferrov();

    void dataHora(QAnyStringView id, QAnyStringView tag, QDateTime &valor, QAnyStringView descricao)
    {
        momento(id, tag, valor, v3(), MDFe.Ide.cUF, descricao);
    }
    // Only 3.00 itself is written in that layout; what is later is read as it.
    bool v3() const { return lendo() ? desde3() : MDFe.infMDFe.versao == 3; }
    bool desde3() const { return MDFe.infMDFe.versao >= 3; }
    bool modal(TModalMDFe modal) const { return MDFe.Ide.modal == modal; }

    TMDFe &MDFe;
};

} // namespace mdfe
