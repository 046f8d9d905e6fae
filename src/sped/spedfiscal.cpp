#include "sped/spedfiscal.h"

#include <QScopeGuard>

namespace Sped {

namespace {

// The blocks in the order of the file, with the day from which each belongs to it.
constexpr struct
{
    char bloco;
    Dia desde;
} blocos[] = {{'0', {0, 0, 0}},    {'B', {2019, 1, 1}}, {'C', {0, 0, 0}},    {'D', {0, 0, 0}}, {'E', {0, 0, 0}},
              {'G', {2011, 1, 1}}, {'H', {0, 0, 0}},    {'K', {2016, 1, 1}}, {'1', {0, 0, 0}}};

// Registers whose message names the whole chain up to what is missing, from the top.
constexpr struct
{
    const char *registro, *falta, *cadeia;
} cadeias[] = {{"C321", "C300", "de um registro C320 filho de um registro C300"},
               {"C330", "C300", "de um registro C321 filho de um registro C320 filho de um registro C300"},
               {"C330", "C320", "do registro C321 filho de um registro C320"}};

} // namespace

No &TBrSPEDFiscal::ultimo(Codigo pai, Codigo filho) const
{
    // It must stand under the last registers of all kinds above it.
    const auto noFim = [this](const No *no) {
        while (no && m_ultimos.value(no->tipo.codigo) == no) no = no->pai;
        return !no;
    };
    No *const no = m_ultimos.value(pai);
    if (no && noFim(no)) return *no;
    for (const auto &[registro, falta, cadeia] : cadeias) {
        No *const acima = m_ultimos.value(codigoDe(falta));
        if (filho == codigoDe(registro) && !(acima && noFim(acima)))
            throw EBrSPEDFiscalException(QStringLiteral("O registro %1 deve ser filho %2, e não existe nenhum %3 pai")
                                             .arg(registro, cadeia, falta));
    }
    throw EBrSPEDFiscalException(
        QStringLiteral("O registro %1 deve ser filho do registro %2, e não existe nenhum %2 pai")
            .arg(textoDe(filho), textoDe(pai)));
}

void TBrSPEDFiscal::confereAberto(Codigo codigo) const
{
    if (m_escrita && m_escrita->gravado(blocoDe(codigo)))
        throw EBrSPEDFiscalException(
            QStringLiteral("O registro %1 veio depois de gravado o seu bloco").arg(textoDe(codigo)));
}

void TBrSPEDFiscal::confereVez(Codigo codigo, bool primeiro) const
{
    const Codigo gravado = m_gravadoAte.value(blocoDe(codigo));
    if (codigo < gravado || (primeiro && codigo == gravado))
        throw EBrSPEDFiscalException(QStringLiteral("O registro %1 veio depois de gravado o registro %2")
                                         .arg(textoDe(codigo), textoDe(gravado)));
}

void TBrSPEDFiscal::IniciaGeracao()
{
    if (m_escrita) return;
    if (!DT_INI.isValid())
        throw EBrSPEDFiscalException(QStringLiteral("Informe a data inicial das informações contidas no arquivo"));
    if (!DT_FIN.isValid())
        throw EBrSPEDFiscalException(QStringLiteral("Informe a data final das informações contidas no arquivo"));
    if (Arquivo.trimmed().isEmpty())
        throw EBrSPEDFiscalException(QStringLiteral("Caminho ou nome do arquivo não informado"));

    m_escrita = std::make_unique<Escrita>(Arquivo, DT_INI, DT_FIN, formato, m_eventos);
    m_escrita->OnError = OnError;
    if (DT_INI.day() != 1)
        m_escrita->falha("CHECAGEM INICIAL: A data inicial deve corresponder ao primeiro dia do mês informado");
    if (DT_FIN < DT_INI) m_escrita->falha("CHECAGEM INICIAL: A data final deve ser maior que a data inicial");
    if (DT_FIN.day() != DT_FIN.daysInMonth())
        m_escrita->falha("CHECAGEM INICIAL: A data final deve corresponder ao último dia do mês informado");
}

void TBrSPEDFiscal::WriteBloco(char bloco, bool fecha)
{
    if (!m_escrita) throw EBrSPEDFiscalException(QStringLiteral("Método \"IniciaGeracao\" não foi executado"));
    auto limpa = qScopeGuard([this] { CancelaGeracao(); }); // half a tree is of no use
    if (bloco != '9' && std::ranges::none_of(blocos, [&](const auto &b) { return b.bloco == bloco; }))
        throw EBrSPEDFiscalException(QStringLiteral("Não existe o bloco %1").arg(QChar::fromLatin1(bloco)));
    for (const auto &[letra, desde] : blocos) {
        if (!m_escrita->desde(desde)) m_escrita->pula(letra);
        if (!m_escrita->gravado(letra)) grava(letra, fecha || letra != bloco);
        if (letra == bloco) return limpa.dismiss();
    }
    m_escrita->encerra();
}

void TBrSPEDFiscal::grava(char bloco, bool fecha)
{
    if (bloco == '0' && !m_escrita->aberto(bloco)) {
        m_escrita->avulso(raiz<Registro0000>());
        raiz<Registro0001>(); // there is always something in this block
    }
    const auto abertura = m_raizes.find(codigoDe(bloco, "001"));
    No *const no = abertura == m_raizes.end() ? nullptr : abertura->second.get();
    Codigo maior = m_gravadoAte.value(bloco);
    if (no)
        for (const auto &filho : no->filhos) maior = std::max(maior, filho->tipo.codigo);
    m_escrita->parte(bloco, no, fecha);
    if (no && no->filhos.empty()) m_gravadoAte[bloco] = maior;
    // What was written is gone; only the opening registers stay.
    m_ultimos.removeIf([&](const auto &u) { return blocoDe(u.key()) == bloco && !m_raizes.contains(u.key()); });
}

void TBrSPEDFiscal::SaveFileTXT()
{
    const auto limpa = qScopeGuard([this] { CancelaGeracao(); });
    IniciaGeracao();
    WriteBloco('9');
}

void TBrSPEDFiscal::CancelaGeracao()
{
    m_escrita.reset();
    m_raizes.clear();
    m_ultimos.clear();
    m_gravadoAte.clear();
}

} // namespace Sped
