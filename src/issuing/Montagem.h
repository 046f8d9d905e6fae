// The CT-e of a bill and the MDF-e of a manifest, as functions of their rows. Both fill a new document, which has the
// layout's version and the environment from its component.
#pragma once

#include "cte/modelo.h"
#include "issuing/Linha.h"
#include "issuing/Telefone.h"
#include "mdfe/modelo.h"

struct DadosDoCTe
{
    Linha ctrc;                    // of PROC_CTE
    std::vector<Linha> notas;      // NOTAS_FISCAIS_CTRC
    std::vector<Linha> composicao; // CTRC_COMPOSICAO
};
Linha LeCTRC(qint64 cod_ctrc, qint64 cod_filial);                  // throws when there is no such bill
inline QString ChaveDoCTe(const Linha &ctrc, bool doComplementado) // else its own
{
    return ctrc.texto(doComplementado ? "CTRC_CHAVE_ACESSO_CTE_COMPLEMEN" : "CTRC_CHAVE_ACESSO");
}
DadosDoCTe LeDadosDoCTe(const Linha &ctrc);
inline QString SerieDoCTe(const QString &doCtrc) // whoever had a single one on paper has kept its name
{
    return doCtrc == u"U" || doCtrc == u"I" ? QStringLiteral("1") : doCtrc;
}
QString Observacoes(const Linha &ctrc, int cabem); // the clerk's, in the room that the law's leave
void CTe_Montar(cte::TCTe &CTe, const DadosDoCTe &dados, TdfeTipoEmissao emissao);

// Whoever may pay: the built document by the code of `ide.toma03`.
struct ParteDoCTe
{
    QString nome; // "remetente"
    const QString &CNPJCPF, &IE, &xNome;
    const cte::TEndereco &endereco;

    bool existe() const { return !CNPJCPF.isEmpty() || !xNome.isEmpty(); }
};
std::vector<ParteDoCTe> PartesDoCTe(const cte::TCTe &CTe);
bool LevaNotas(cte::TcteTipoServico servico); // those of the previous carrier's CT-e are named by that one

struct DadosDoMDFe
{
    qint64 numero = 0;
    Linha manifesto;             // of PROC_MDFE
    std::vector<Linha> ctrcs;    // CODIGO, COD_FILIAL, CHAVE_ACESSO, PROTOCOLO_TRANSMISSAO
    std::vector<Linha> percurso; // UF
    QString RNTRC;               // the branch's
    QString NCM{};               // of a single bill: typed, or that of the nota
    std::vector<Linha> fretes{}; // by payer, of a single bill, or in a self-employed carrier's lorry
    Linha banco{};               // where they are paid: COD_BANCO, AGENCIA
};
Linha LeManifesto(qint64 cod_manifesto, qint64 cod_filial); // throws when there is no such electronic manifest
DadosDoMDFe LeDadosDoMDFe(qint64 cod_manifesto, qint64 cod_filial);
void MDFe_Montar(mdfe::TMDFe &MDFe, const DadosDoMDFe &dados); // throws for a bill that has no authorised CT-e

// ---- What the two have in common ----

inline constexpr auto versaoDoEmissor = "4.0";

// Who has none but has to fill the field types a dash, and a single character is refused.
inline QString NomeFantasia(const Linha &linha, const QString &coluna)
{
    const QString nome = linha.texto(coluna, 60);
    return nome.size() > 1 ? nome : QString();
}

template <class Emitente> void MontaEmitente(Emitente &emitente, const Linha &linha) // all but its number
{
    emitente.IE = linha.texto("TRANS_INSCR_ESTADUAL");
    emitente.xNome = linha.texto("TRANS_NOME", 60);
    emitente.xFant = NomeFantasia(linha, "TRANS_FANTASIA");
    auto &endereco = emitente.enderEmit;
    endereco.xLgr = linha.texto("TRANS_END_LOGRADOURO", 60);
    endereco.nro = linha.texto("TRANS_END_NUMERO");
    endereco.xCpl = linha.texto("TRANS_END_COMPLEMENTO", 60);
    endereco.xBairro = linha.texto("TRANS_END_BAIRRO", 60);
    endereco.cMun = linha.numero("TRANS_END_COD_IBGE_CIDADE");
    endereco.xMun = linha.texto("TRANS_END_CIDADE", 60);
    endereco.CEP = linha.numero("TRANS_END_CEP");
    endereco.UF = linha.texto("TRANS_END_UF");
    endereco.fone = Telefone(linha.texto("TRANS_TELEFONE"));
}
