// Plain text for a dot-matrix printer, placed by blanks so that it falls into the boxes of a pre-printed form.
//
//     FolhaPreImpressa folha(Dados->tbParametro_Coleta, 36);
//     folha.poe(15, 11, AjustaTexto(nome, 64, true)).poe(15, 78, telefone);
//     folha.imprime();
#pragma once

#include <QStringList>

class DataSet;

class FolhaPreImpressa
{
public:
    // `parametros`: a row with COD_IMPRESSORA, MARGEM_TOPO, MARGEM_ESQUERDA and IMPRIME_ACENTUADOS.
    FolhaPreImpressa(const DataSet &parametros, int linhas);

    // Lines and columns count from 1, after the margins. A line is filled from left to right.
    FolhaPreImpressa &poe(int linha, int coluna, const QString &texto);
    FolhaPreImpressa &junta(int linha, const QString &texto); // at the end of the line as it is, without a margin
    QString margem() const { return QString(m_esquerda, u' '); }

    // False: there is no printer, and the user knows. Throws std::runtime_error for one that does not take the text.
    bool imprime() const;

private:
    QStringList m_linhas;
    qint64 m_impressora;
    int m_topo, m_esquerda;
    bool m_semAcentos;
};

// Many sheets as one print, for as long as it lives: in a printer that is a text file, the first one replaces what the
// file held and the others follow it.
class ImpressaoEmSerie
{
public:
    ImpressaoEmSerie() { s_atual = this; }
    ~ImpressaoEmSerie() { s_atual = nullptr; }
    Q_DISABLE_COPY_MOVE(ImpressaoEmSerie)

private:
    friend FolhaPreImpressa;
    static inline ImpressaoEmSerie *s_atual = nullptr;
    bool m_comecou = false;
};

struct SaidaDeImpressao
{
    QString nome; // a port without its colon, a share, a print queue or a file
    bool arquivo = false;
};
SaidaDeImpressao SaidaDaImpressora(qint64 codImpressora);
bool PortaResponde(const QString &porta); // it is a print queue, or a device that can be opened
