// A remittance while it is written: what its records ask for, and the way out. Its counts are those of the records that
// were really written, so trailers can't be wrong and nothing is left over for the next file.
#pragma once

#include "boleto/leiaute.h"

#include <QSet>
#include <QTime>

class QIODevice;

namespace Boleto {

class Remessa
{
public:
    Remessa(const TBrBoleto &boleto, const LeiauteRemessa &leiaute, int numero, QIODevice &saida);
    void escreve();

    const int Numero;
    const QDate Hoje;
    const QTime Agora;

    // Of the record that is being written.
    int Sequencia() const { return m_registros + 1; }
    int SequenciaNoLote() const { return m_registros - 1; } // two headers come before the first

    // For trailers, which count themselves.
    int RegistrosDoLote() const { return m_registros; } // all but the file's own header
    int RegistrosDoArquivo() const { return m_registros + 1; }
    int Titulos = 0;
    Money Total;

private:
    void escreve(const std::vector<Parte> &partes, const TBrTitulo *titulo = nullptr);
    void escreve(const Parte &parte, const Origem &origem);
    void confere(const TBrTitulo &titulo);

    const TBrBoleto &m_boleto;
    QIODevice &m_saida;
    const LeiauteRemessa &m_leiaute;
    Linha m_linha;
    int m_registros = 0;
    QSet<std::pair<QString, int>> m_numeros; // with the instruction and the instalment
};

} // namespace Boleto
