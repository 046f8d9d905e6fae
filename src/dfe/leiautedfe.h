// What the layouts of the transport documents (CT-e, MDF-e) share: each family's layout derives from LeiauteDFe and
// declares only its own groups. Where a function takes one `id`, those of its fields follow each other from there.
#pragma once

#include "dfe/auxiliar.h"
#include "dfe/grupos.h"
#include "dfe/leiaute.h"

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

class LeiauteDFe : public Leiaute
{
public:
    using Leiaute::Leiaute;

protected:
    // Stands in the document only when it says yes.
    void indicador(QAnyStringView id, QAnyStringView tag, TIndicador &valor, QAnyStringView descricao = {});
    // From 3.00 on (`comFuso`) with the offset from UTC of the issuer's state.
    void momento(QAnyStringView id, QAnyStringView tag, QDateTime &valor, bool comFuso, int cUF,
                 QAnyStringView descricao);

    void lacres(const char *tag, QAnyStringView id, QAnyStringView idLacre, TLacreCollection &lacres,
                const char *limite = nullptr, QAnyStringView descricao = {});
    void unidadesDeTransporte(int id, TinfUnidTranspCollection &unidades);
    void unidadesDeCarga(int id, TinfUnidCargaCollection &unidades);
    void autXML(int id, TautXMLCollection &autorizados, QAnyStringView descricao = {});
    void infRespTec(TinfRespTec &responsavel, bool escrever);

    // The fields of a dangerous product, inside its group.
    template <class Produto> void produtoPerigoso(int id, Produto &produto);
    // With a country, or in Brazil with a telephone; that of a railway has neither and may lack number and district.
    template <class Endereco> void endereco(const char *tag, int id, Endereco &ender, bool escrever = true);
};

template <class Produto> void LeiauteDFe::produtoPerigoso(int id, Produto &produto)
{
    campo(tcStr, Id(id, 2), "nONU", 1, 4, 1, produto.nONU, "Número ONU/UN");
    campo(tcStr, Id(id + 1, 2), "xNomeAE", 1, 150, 1, produto.xNomeAE, "Nome apropriado para embarque do produto");
    campo(tcStr, Id(id + 2, 2), "xClaRisco", 1, 40, 1, produto.xClaRisco, "Classe e Risco secundário");
    campo(tcStr, Id(id + 3, 2), "grEmb", 1, 6, 0, produto.grEmb, "Grupo de Embalagem");
    campo(tcStr, Id(id + 4, 2), "qTotProd", 1, 20, 1, produto.qTotProd, "Quantidade total por produto");
    campo(tcStr, Id(id + 5, 2), "qVolTipo", 1, 60, 0, produto.qVolTipo, "Quantidade e tipo de volumes");
}

template <class Endereco> void LeiauteDFe::endereco(const char *tag, int id, Endereco &ender, bool escrever)
{
    constexpr bool comPais = requires { ender.cPais; };
    constexpr bool comFone = requires { ender.fone; };
    constexpr bool comEmail = requires { ender.email; }; // the issuer of an MDF-e
    constexpr bool completo = comPais || comFone;
    constexpr int largura = completo ? 3 : 2;
    const auto g = grupo(tag, Id(id, largura), escrever);
    if (!g) return;

    int cPais = 1058;
    if constexpr (comPais) cPais = ender.cPais;
    Municipio escrito = normalizado(ender.cMun, ender.xMun, ender.UF, cPais);
    campo(tcStr, Id(id + 1, largura), "xLgr", 2, comFone ? 60 : 255, 1, ender.xLgr, "Logradouro");
    campo(tcStr, Id(id + 2, largura), "nro", 1, 60, completo, ender.nro, "Número");
    campo(tcStr, Id(id + 3, largura), "xCpl", 1, 60, 0, ender.xCpl, "Complemento (Endereço)");
    campo(tcStr, Id(id + 4, largura), "xBairro", 2, 60, completo, ender.xBairro, "Bairro");
    campo(tcInt, Id(id + 5, largura), "cMun", 7, 7, 1, escrito.cMun, "Código do Município");
    alerta(Id(id + 5, largura), "cMun", "Código do Município", MunicipioValido(ender.cMun));
    campo(tcStr, Id(id + 6, largura), "xMun", comEmail ? 1 : 2, 60, 1, escrito.xMun, "Nome do Município");
    campo(tcInt, Id(id + 7, largura), "CEP", 8, 8, 0, ender.CEP, "CEP");
    uf(Id(id + 8, largura), "UF", escrito.UF);
    if constexpr (comPais) {
        campo(tcInt, Id(id + 9), "cPais", 4, 4, 0, ender.cPais, "Código do País");
        campo(tcStr, Id(id + 10), "xPais", 2, 60, 0, ender.xPais, "Nome do País");
    }
    if constexpr (comFone) fone(Id(id + 9), ender.fone);
    if constexpr (comEmail) campo(tcStr, Id(id + 10), "email", 1, 60, 0, ender.email, "Endereço de e-mail");
    if (lendo()) {
        ender.cMun = escrito.cMun;
        ender.xMun = escrito.xMun;
        ender.UF = escrito.UF;
    }
}
