// The published layout of the CT-e, the CT-e OS and the GTV-e, versions 2.00 and 3.00: every group and field once, in
// the order in which it stands in the document. It serves the writer and the reader (dfe/leiaute.h tells how).
#pragma once

#include "cte/modelo.h"
#include "dfe/leiautedfe.h"

#include <initializer_list>

namespace cte {

class LeiauteCTe : public LeiauteDFe
{
public:
    LeiauteCTe(TGerador &gerador, const OpcoesDocumento &opcoes, TCTe &cte) : LeiauteDFe(gerador, opcoes), CTe(cte) {}
    LeiauteCTe(TLeitor &leitor, TCTe &cte) : LeiauteDFe(leitor, "infCte"), CTe(cte) {}

    void infCte(); // what stands inside it

private:
    // leiaute.cpp: identification, parties, values and the groups around the normal CT-e
    void ide();
    void percurso();
    void tomador();
    void complemento();
    void entrega();
    void emitente();
    void partes();
    void vPrest();
    void imp();
    void ICMS();
    void ICMSUFFim();
    void infTribFed();
    void infCteComp();
    void infCteAnu();
    void autXML();

    // leiaute_normal.cpp: the normal CT-e, its cargo and papers
    void infCTeNorm();
    void infCarga();
    void unidadeDeMedida(TUnidMed &unidade);
    void documentos();
    template <class Documento> void unidades(int id, Documento &documento);
    void docAnt();
    void seg();
    void peri();
    void veicNovos();
    void cobr();
    void infCteSub();
    void tomaICMS();
    void infServVinc();
    void infServico();
    void infDocRef();
    void infGTVe();

    // leiaute_modal.cpp: the modes of transport, the valuables of a GTV-e
    void infModal();
    void rodo();
    void occ();
    void veic();
    void rodoOS();
    void veicOS();
    void autorizacao(QAnyStringView idTAF, QAnyStringView idRegistro, QString &TAF, QString &NroRegEstadual);
    void aereo();
    void tarifa();
    void natCarga();
    void periAereo();
    void aquav();
    void detCont();
    void ferrov();
    void ferroEnv();
    void duto();
    void multimodal();
    void detGTV();

    // What several groups share. The identifiers of these groups follow each other from `id` on.
    template <class Parte, class Endereco>
    void parte(const char *tag, int id, Parte &parte, const char *tagEndereco, Endereco &ender);
    template <class Pessoa, class Endereco>
    void pessoa(int idCNPJ, int idIE, Pessoa &pessoa, QString &xNome, const char *tagEndereco, Endereco &ender);
    void local(const char *tag, TLocal &local);
    void dataHora(QAnyStringView id, QAnyStringView tag, QDateTime &valor,
                  QAnyStringView descricao = "Data de emissão");
    void hora(QAnyStringView id, QAnyStringView tag, QTime &valor, QAnyStringView descricao);
    bool cst(QAnyStringView id, TdfeCSTIcms &valor, std::initializer_list<TdfeCSTIcms> aceitos);
    void rntrc(QAnyStringView id, QString &valor);

    bool v3() const { return CTe.infCTe.versao >= 3; }
    bool modelo(int modelo) const { return CTe.ide.modelo == modelo; }

    TCTe &CTe;
};

} // namespace cte
