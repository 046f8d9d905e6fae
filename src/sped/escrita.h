// The tax file while it is being written: the layout in force, the line under construction, and the count of what has
// been written. Fields and the rules of registers work with it; everyone else uses TBrSPEDFiscal.
#pragma once

#include "base/money.h"
#include "base/wholefile.h"
#include "sped/enumeracoes.h"

#include <QDate>
#include <QSet>
#include <QString>

#include <array>
#include <functional>
#include <map>
#include <stdexcept>
#include <vector>

namespace Sped {

class EBrSPEDFiscalException : public std::runtime_error
{
public:
    explicit EBrSPEDFiscalException(const QString &mensagem) : std::runtime_error(mensagem.toStdString()) {}
    QString mensagem() const { return QString::fromUtf8(what()); }
};

// The four characters of a register's code as one number, so that codes sort as they stand in the file.
using Codigo = quint32;
constexpr Codigo codigoDe(const char *texto)
{
    Codigo c = 0;
    for (int i = 0; i < 4; ++i) c = c << 8 | uchar(texto[i]);
    return c;
}
constexpr Codigo codigoDe(char bloco, const char (&numero)[4])
{
    return codigoDe(std::array{bloco, numero[0], numero[1], numero[2]}.data());
}
QString textoDe(Codigo codigo);
constexpr char blocoDe(Codigo codigo) { return char(codigo >> 24); }

// A day on which the layout changed.
struct Dia
{
    int numero;
    constexpr Dia(int ano, int mes, int dia) : numero(ano * 10000 + mes * 100 + dia) {}
};

// What a caller may do as registers of one kind are written: change each line (an emptied one is left out), add lines
// before and after each list of them, also an empty list, or refuse single registers.
struct Eventos
{
    std::function<void(QString &linha)> antes, linha, depois;
    std::function<bool(const void *registro)> aceita;
    Codigo pai = 0;
};
using ListaDeEventos = std::map<Codigo, Eventos>;

struct Formato
{
    QChar delimitador = u'|';
    bool trimString = true;
    int casas = 2; // decimals of amounts; -1: bare digits, with the decimals that the field names
};

class No;

class Escrita
{
public:
    Escrita(const QString &arquivo, QDate inicio, QDate fim, const Formato &formato, const ListaDeEventos &eventos);

    // ---- The layout in force, from the period and register 0000

    const QDate DT_INI, DT_FIN;
    TBrVersaoLeiauteSPEDFiscal COD_VER = vlVersao100;
    TBrIndPerfil IND_PERFIL = pfNenhum;
    TBrIndAtiv IND_ATIV = atOutros;
    QString UF;
    TBrIndTipoLeiaute IND_TIPO_LEIAUTE = itlCompleto; // of the stock control
    QSet<QString> itens;                              // the codes in 0200

    bool desde(Dia dia) const { return m_inicio >= dia.numero; }
    bool desde(TBrVersaoLeiauteSPEDFiscal versao) const { return COD_VER >= versao; }

    // ---- Fields, each after its delimiter

    bool cancelado = false;  // the document of this line was cancelled, denied or voided
    bool consumidor = false; // it is a coupon to a consumer

    void vazio() { m_texto += m_formato.delimitador; }
    void texto(QStringView valor, int tamanho = 0); // cut to its first characters, or with zeros before it
    void inteiro(qint64 valor, int tamanho = 0);
    void data(QDate valor);                                                      // no date is an empty field
    void quantia(Money valor, int casas, int tamanho = 0, bool semZero = false); // by the file's format
    void mascara(Money valor, int casas);                                        // always with these decimals
    void decimal(double valor, int casas);

    // ---- Rules

    bool primeiro = false;                     // this register opens its list
    QString codigo() const;                    // its code
    template <class R> const R &acima() const; // the register of that kind above this one
    // Tells the user what is wrong, with values for %1, %2 and so on. The line is written all the same.
    template <class... T> void falha(const char *mensagem, const T &...valores) const;
    std::function<void(const QString &mensagem)> OnError;

    // ---- The file

    void avulso(No &no); // one register that no other holds
    // Writes the registers that a block holds now and frees them; with `fecha`, then its closing line.
    void parte(char bloco, No *raiz, bool fecha);
    void pula(char bloco) { m_gravados.insert(bloco); } // it has no place in this layout
    bool aberto(char bloco) const { return m_abertos.contains(bloco); }
    bool gravado(char bloco) const { return m_gravados.contains(bloco); }
    void encerra(); // block 9; only now does the file take the place of an older one

private:
    bool entra(const No &no) const;
    const Eventos &eventosDe(Codigo codigo) const;
    void comeca(Codigo codigo);
    void termina(Codigo codigo);
    void conta(Codigo codigo);
    void acrescenta(QStringView linha);
    void numerada(Codigo codigo, qint64 valor);
    void registro(No &no); // with everything under it
    void filhos(No &no);
    void avisa(const std::function<void(QString &)> &evento);
    void fechaContagem();
    void descarrega();

    const Formato m_formato;
    const ListaDeEventos &m_eventos;
    const int m_inicio; // DT_INI as a number
    WholeFile m_arquivo;
    QString m_texto;       // lines on their way to the file
    qsizetype m_linha = 0; // where the last one begins
    const No *m_no = nullptr;

    QSet<char> m_abertos, m_gravados;
    std::map<Codigo, int> m_contagem; // lines of the block being written
    std::vector<std::pair<Codigo, int>> m_totais;
    int m_linhas = 0;
};

template <class... T> void Escrita::falha(const char *mensagem, const T &...valores) const
{
    const auto texto = [](const auto &valor) {
        if constexpr (std::convertible_to<decltype(valor), QString>) return QString(valor);
        else return QString::number(valor);
    };
    if (!OnError) return;
    if constexpr (sizeof...(valores) == 0) OnError(QString::fromUtf8(mensagem));
    else OnError(QString::fromUtf8(mensagem).arg(texto(valores)...));
}

} // namespace Sped
