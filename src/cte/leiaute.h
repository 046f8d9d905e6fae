// The published layout of the CT-e, the CT-e OS and the GTV-e, versions 2.00 and 3.00: every group and field once, in
// the order in which it stands in the document. It serves the writer and the reader (dfe/leiaute.h tells how).
#pragma once

#include "cte/modelo.h"
#include "dfe/leiaute.h"

#include <initializer_list>

namespace cte {

class LeiauteCTe : public Leiaute
{
public:
    LeiauteCTe(TGerador &gerador, const OpcoesDocumento &opcoes, TCTe &cte) : Leiaute(gerador, opcoes), CTe(cte) {}
    LeiauteCTe(TLeitor &leitor, TCTe &cte) : Leiaute(leitor, "infCte"), CTe(cte) {}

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
    void infRespTec();

    // leiaute_normal.cpp: the normal CT-e, its cargo and papers
    void infCTeNorm();
    void infCarga();
    void unidadeDeMedida(TUnidMed &unidade);
    void documentos();
    template <class Documento> void unidades(int id, Documento &documento);
    void unidadesDeCarga(int id, TinfUnidCargaCollection &unidades);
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
    template <class Endereco> void endereco(const char *tag, int id, Endereco &ender, bool escrever = true);
    void local(const char *tag, TLocal &local);
    void dataHora(QAnyStringView id, QAnyStringView tag, QDateTime &valor,
                  QAnyStringView descricao = "Data de emissão");
    void hora(QAnyStringView id, QAnyStringView tag, QTime &valor, QAnyStringView descricao);
    void indicador(QAnyStringView id, QAnyStringView tag, TIndicador &valor, QAnyStringView descricao);
    bool cst(QAnyStringView id, TdfeCSTIcms &valor, std::initializer_list<TdfeCSTIcms> aceitos);
    void rntrc(QAnyStringView id, QString &valor);
    void lacres(QAnyStringView tag, QAnyStringView id, QAnyStringView idLacre, TLacreCollection &lacres,
                const char *limite = nullptr, QAnyStringView descricao = {});

    bool v3() const { return CTe.infCTe.versao >= 3; }
    bool modelo(int modelo) const { return CTe.ide.modelo == modelo; }

    TCTe &CTe;
};

// The identifier of a field by its number: "#005".
class Id
{
public:
    explicit Id(int numero, int largura = 3)
    {
        for (; numero > 0 || largura > 0; numero /= 10, --largura) m_texto[--m_inicio] = char('0' + numero % 10);
        m_texto[--m_inicio] = '#';
    }
    operator QAnyStringView() const { return QLatin1StringView(m_texto + m_inicio, int(sizeof m_texto) - m_inicio); }

private:
    int m_inicio = 16;
    char m_texto[16];
};

inline bool cheio(const QString &texto) { return !QStringView(texto).trimmed().isEmpty(); }

} // namespace cte
