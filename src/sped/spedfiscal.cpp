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
    throw EBrSPEDFiscalException(
        QStringLiteral("O registro %1 deve ser filho do registro %2, e não existe nenhum %2 pai!")
            .arg(textoDe(filho), textoDe(pai)));
}

void TBrSPEDFiscal::confereAberto(Codigo codigo) const
{
    if (m_escrita && m_escrita->gravado(blocoDe(codigo)))
        throw EBrSPEDFiscalException(
            QStringLiteral("O registro %1 veio depois de gravado o seu bloco!").arg(textoDe(codigo)));
}

void TBrSPEDFiscal::IniciaGeracao()
{
    if (m_escrita) return;
    if (!DT_INI.isValid())
        throw EBrSPEDFiscalException(QStringLiteral("Informe a data inicial das informações contidas no arquivo!"));
    if (!DT_FIN.isValid())
        throw EBrSPEDFiscalException(QStringLiteral("Informe a data final das informações contidas no arquivo!"));
    if (Arquivo.trimmed().isEmpty())
        throw EBrSPEDFiscalException(QStringLiteral("Caminho ou nome do arquivo não informado!"));

    m_escrita = std::make_unique<Escrita>(Arquivo, DT_INI, DT_FIN, formato, m_eventos);
    m_escrita->OnError = OnError;
    if (DT_INI.day() != 1)
        m_escrita->falha("CHECAGEM INICIAL: A data inicial deve corresponder ao primeiro dia do mês informado!");
    if (DT_FIN < DT_INI) m_escrita->falha("CHECAGEM INICIAL: A data final deve se maior que a data inicial!");
    if (DT_FIN.day() != DT_FIN.daysInMonth())
        m_escrita->falha("CHECAGEM INICIAL: A data final deve corresponder ao último dia do mês informado!");
}

void TBrSPEDFiscal::WriteBloco(char bloco, bool fecha)
{
    if (!m_escrita) throw EBrSPEDFiscalException(QStringLiteral("Métodos \"IniciaGeracao\" não foi executado"));
    for (const auto &[letra, desde] : blocos) {
        if (!m_escrita->desde(desde)) m_escrita->pula(letra);
        if (!m_escrita->gravado(letra)) grava(letra, fecha || letra != bloco);
        if (letra == bloco) return;
    }
}

void TBrSPEDFiscal::grava(char bloco, bool fecha)
{
    if (bloco == '0' && !m_escrita->aberto(bloco)) {
        m_escrita->avulso(raiz<Registro0000>());
        raiz<Registro0001>(); // there is always something in this block
    }
    const auto abertura = m_raizes.find(codigoDe(bloco, "001"));
    m_escrita->parte(bloco, abertura == m_raizes.end() ? nullptr : abertura->second.get(), fecha);
    // What was written is gone; only the opening registers stay.
    m_ultimos.removeIf([&](const auto &u) { return blocoDe(u.key()) == bloco && !m_raizes.contains(u.key()); });
}

void TBrSPEDFiscal::SaveFileTXT()
{
    const auto limpa = qScopeGuard([this] { CancelaGeracao(); });
    IniciaGeracao();
    WriteBloco('1');
    m_escrita->encerra();
}

void TBrSPEDFiscal::CancelaGeracao()
{
    m_escrita.reset();
    m_raizes.clear();
    m_ultimos.clear();
}

} // namespace Sped
